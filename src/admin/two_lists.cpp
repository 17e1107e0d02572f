#include "admin/two_lists.h"
#include "controls/lists.h"
#include "core/db.h"
#include "forms/forms.h"
#include <QVBoxLayout>

TwoListsForm::~TwoListsForm() { DeleteGrids(); }

void TwoListsForm::DeleteGrids()
{
    for (List* const list : {&lower_, &upper_}) {
        list->source.SetDataSet(nullptr);
        delete std::exchange(list->grid, nullptr);
    }
}

void TwoListsForm::MakeList(List& list, const char* name, const QString& table, const QString& prefix, int objectType, const QString& order,
    const QString& condition)
{
    list.objectType = objectType;
    const QString key = prefix + "ID";
    list.data =
        std::make_unique<TfwDataSet>(QStringLiteral("SELECT * FROM %1 INNER JOIN _LangText ON lntObjectID=%2 WHERE %3%4 ORDER BY %5")
                                         .arg(table, key, TextsOf(objectType), condition, order),
            TfwDataSetOptions{.table = table, .keyField = key});
    list.data->AddAutoFill(key, AutoFill::NewKey);
    list.data->AddLangText(objectType, key, true, true);
    list.Rows().setObjectName("dst" + QString::fromLatin1(name));
    list.source.SetDataSet(&list.Rows());
    list.grid = new TfwGrid(&Client());
    list.grid->setObjectName("grd" + QString::fromLatin1(name));
    list.grid->AddView("TfwGridDBTableView", list.grid->objectName() + "View").DataController.SetDataSource(&list.source);
}

void TwoListsForm::LayOut(const char* masterField)
{
    upper_.data->PrepareFields();
    lower_.data->PrepareFields();
    lower_.data->SetMasterDataSet(upper_.data.get(), QString::fromLatin1(masterField));
    lower_.Rows().BeforeInsert = [this](DataSet&) { return HasUpperRecord(); };

    auto* const client = new QVBoxLayout(&Client());
    client->setContentsMargins(0, 0, 0, 0);
    auto* const split = new TfwSplitter(&Client());
    split->setOrientation(Qt::Vertical);
    client->addWidget(split);
    split->addWidget(upper_.grid);
    auto* const part = new QWidget(split);
    auto* const rows = new QVBoxLayout(part);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(lower_.grid);
    RegisterGrids({upper_.grid, lower_.grid});
    for (const List* const list : {&upper_, &lower_}) list->View().OptionsData.Appending = true;
    upper_.toolbar = &ToolBar();
    lower_.toolbar = &AddToolBar(*part);
    lower_.toolbar->SetGrid(lower_.grid);
}

void TwoListsForm::FormClosing()
{
    for (const List* const list : {&lower_, &upper_})
        if (list->data) list->data->Close();
}

void TwoListsForm::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    const bool hasLanguages = GetDB().GetLanguages().RecordCount() > 1;
    for (const List* const list : {&upper_, &lower_})
        for (IfwAction* const action : {&list->toolbar->GetEditLangTextAction(), &list->toolbar->GetTranslatePanelAction()}) {
            action->SetVisible(hasLanguages);
            action->SetEnabled(!list->toolbar->IsReadOnly() && !list->Rows().IsEmpty() && list->Rows().State() != DataSetState::Insert);
        }
    if (!HasUpperRecord()) lower_.toolbar->GetNewAction().SetEnabled(false);
}

// Behind the last cell the next row begins: one that nobody touched isn't meant.
void TwoListsForm::SaveRecord()
{
    IfwDEO& rows = ActiveList().Rows();
    if (rows.State() == DataSetState::Insert && rows.IsUntouched())
        rows.Cancel();
    else
        TfwMDIForm::SaveRecord();
}

void TwoListsForm::EditLangText()
{
    const List& list = ActiveList();
    if (CheckPendingChanges(true) && !list.Rows().IsEmpty())
        GetForms()->EditRowLangTexts(list.View().DataController, list.objectType, "lntObjectID");
}

void TwoListsForm::TranslatePanel()
{
    const List& list = ActiveList();
    if (CheckPendingChanges(true) && !list.Rows().IsEmpty())
        GetForms()->ShowRowTranslationPanel(list.View().DataController, list.objectType, translated_, "lntObjectID");
}
