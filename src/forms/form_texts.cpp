// Texts of records in all languages, as screens call their editors.
#include "core/ds.h"
#include "forms/forms_impl.h"
#include "forms/lang_text_edit.h"
#include "forms/translation_panel.h"

namespace {

DataSet& DataSetOf(const TfwGridDataController& rows)
{
    if (!rows.GetDataSet()) throw Error("Parameter AController.DataSource.DataSet not assigned.");
    return *rows.GetDataSet();
}

}

bool TfwFormsImpl::EditLangTexts(int objectType, const QString& object) { return TfrmLngEditLocal().Execute(objectType, object); }

bool TfwFormsImpl::EditRowLangTexts(TfwGridDataController& rows, int objectType, const QString& keyField)
{
    DataSet& dataSet = DataSetOf(rows);
    if (dataSet.IsEmpty() || !EditLangTexts(objectType, dataSet.Value(keyField).ToText())) return false;
    if (IfwDS* const stored = GetDSIntf(&dataSet, true)) stored->RefreshRecords();
    return true;
}

bool TfwFormsImpl::ShowTranslationPanel(DataSet& objects, int objectType, TranslatedTexts shown, const QString& keyField)
{
    if (IfwDEO* const engine = GetDEOIntf(&objects, true); engine && engine->HasMoreRows()) engine->FetchMore(true);
    const int key = objects.FieldByName(keyField).Index();
    QStringList keys;
    for (int row = 0; row < objects.RecordCount(); ++row) keys += objects.ValueAt(row, key).ToText().trimmed();
    keys.removeDuplicates();
    return TfrmLngEditGlobal(objectType, keys, shown).Execute();
}

bool TfwFormsImpl::ShowRowTranslationPanel(TfwGridDataController& rows, int objectType, TranslatedTexts shown, const QString& keyField)
{
    DataSet& dataSet = DataSetOf(rows);
    const bool accepted = ShowTranslationPanel(dataSet, objectType, shown, keyField);
    if (IfwDS* const stored = GetDSIntf(&dataSet, true)) stored->Reopen(true); // some may be saved though it was cancelled in the end
    return accepted;
}
