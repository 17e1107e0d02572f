// What stored queries and other screens ask of a stored list, and whether its row has documents.
#include "forms/viewer.h"
#include "forms/viewer_tree.h"

namespace {

// What a caller reads of a tree: its nodes are no data set.
class LevelData final : public IfwAbstractData {
public:
    explicit LevelData(TfwViewerLevel& level)
        : level_(level)
    {
    }
    bool IsDataEmpty() const override { return level_.IsDataEmpty(); }
    int GetRecordCount() const override { return level_.GetRecordCount(); }
    bool FieldExists(const QString& name) const override { return level_.FieldExists(name); }
    Variant GetFieldValue(const QString& name) const override { return level_.GetFieldValue(name); }
    bool LocateField(const QString& name, const Variant& value) override { return level_.LocateField(name, value); }
    IfwDEO* GetDataEngine() const override { return level_.GetDataEngine(); }

private:
    // The level is only borrowed, so it must outlive this object; each call reads whatever row the
    // level stands on at that moment.
    TfwViewerLevel& level_;
};

}

std::unique_ptr<IfwAbstractData> TfwViewer::CreateAbstractData(DataSet* dataSet, QString& keyField)
{
    // The argument works both ways: a caller that names no key field is told which one the current
    // level uses.
    if (keyField.isEmpty()) keyField = current_->Info().keyField;
    // For a tree the data set that was passed in is not looked at; the root level answers instead.
    if (IsTreeViewer()) return std::make_unique<LevelData>(*root_);
    return TfwMDIForm::CreateAbstractData(dataSet, keyField);
}

Variant TfwViewer::EntityItemValue() const
{
    const QString& field = current_->Info().entityItemField;
    // While a new record is being typed the list still stands on another row, whose entity item
    // must not be taken for that of the new one. A level without the field gives null as well.
    return IsInserting() || !current_->FieldExists(field) ? Variant() : current_->GetFieldValue(field);
}

bool TfwViewer::GetParamValue(const QString& name, Variant& value)
{
    const auto is = [&](const char* known) { return name.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; };
    if (is(":Condition") || is("Condition")) {
        value = GetFormID().isEmpty() ? QStringLiteral("0") : GetFormID();
        return true;
    }
    if (!current_) return TfwMDIForm::GetParamValue(name, value);
    if (is(":Filter") || is(":CONTEXT_ORDER_TABLE")) {
        const bool ordered = !is(":Filter");
        QStringList parts;
        // With the key literals 7 and 9, ":Filter" becomes "7,9" and the order table "(SELECT 7 AS
        // ID,0 AS ORD UNION SELECT 9 AS ID,1 AS ORD)". The count of parts so far serves as the
        // position, so the order of the selection survives the join.
        for (const Variant& key : SelectedKeys())
            parts.append(ordered ? QStringLiteral("SELECT %1 AS ID,%2 AS ORD").arg(current_->KeyLiteral(key)).arg(parts.size())
                                 : current_->KeyLiteral(key));
        value = ordered ? '(' + parts.join(QLatin1StringView(" UNION ")) + ')' : parts.join(',');
        return true;
    }
    if (is(":SeekID")) {
        value = root_->KeyLiteral(root_->GetKeyValue());
        return true;
    }
    if (is("MasterDMSKeyValue") || is(":MasterDMSKeyValue")) {
        // With a colon the value is a literal ready to stand in SQL text, without it the plain
        // value.
        value = name.startsWith(':') ? Variant(root_->KeyLiteral(EntityItemValue())) : EntityItemValue();
        return true;
    }
    return TfwMDIForm::GetParamValue(name, value);
}

// Documents: asked once the user rests on a row

void TfwViewer::PrepareDocumentsTest()
{
    IfwAction* const action = ToolBar().FindAction(QStringLiteral("actQuickDMS"));
    const QString& command = root_->Info().documentsCommand;
    if (action) action->SetVisible(!command.isEmpty());
    if (!action || command.isEmpty()) return;
    const TfwSelectParser query(GetTools().ReplaceMacros(ReadSqlCommand(command)));
    // The prefix stays in front of the outer SELECT and the other parts go inside EXISTS, so one
    // row with 1 or 0 comes back however many documents there are.
    documentsSQL_ = query.GetPrefix() + " SELECT CASE WHEN EXISTS(" + query.GetSelect() + query.GetFrom() + query.GetWhere()
        + query.GetGroupBy() + ") THEN 1 ELSE 0 END";
}

void TfwViewer::RestartDocumentsTest()
{
    documentsTimer_.stop();
    if (documentsSQL_.isEmpty()) return;
    // The button stays disabled until TestDocuments has an answer for this row. Stopping and
    // starting the timer on each move means that running quickly through the list asks nothing on
    // the way.
    ToolBar().GetAction(QStringLiteral("actQuickDMS")).SetEnabled(false);
    if (!IsClosing()) documentsTimer_.start();
}

void TfwViewer::TestDocuments()
{
    const std::unique_ptr<IfwDEO> test = GetDB().CreateDS(documentsSQL_);
    test->SetMacro(QStringLiteral("MasterDMSKeyValue"), GetDB().FormatVariant(EntityItemValue()));
    test->Open();
    ToolBar().GetAction(QStringLiteral("actQuickDMS")).SetEnabled(!test->IsEmpty() && test->GetField(0).AsBoolean());
}
