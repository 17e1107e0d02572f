#include "admin/form_lists.h"
#include "admin/admin_lists.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/form_container.h"
#include "forms/stored_filters.h"

// Lists

std::unique_ptr<TfwDataSet> TfrmFormDst::BuildDataSet()
{
    auto data =
        std::make_unique<TfwDataSet>("SELECT dstID,dst_frmID,dstName,dstType,dst_otgID,dstValid,dstLastUpdated FROM _DataSets WHERE "
                                     "dstValid<>0 AND dstType=1 ORDER BY dstName",
            TfwDataSetOptions{.table = "_DataSets", .keyField = "dstID"});
    AddRecordRules(*data, "dst");
    data->AddAutoFill("dstType", AutoFill::Value, false, 1);
    data->HiddenFields = "dst_otgID";
    return data;
}

bool TfrmFormDst::InitForm(const TfwParams& params)
{
    if (!TfrmSingleGrid::InitForm(params)) return false;
    const auto mayChange = [this](DataSet&) { return MayChange(); };
    Rows().BeforeInsertFirst = Rows().BeforeEdit = mayChange;
    constexpr int kNameWidth = 320;
    View().GetColumnByFieldName("dstName")->Width = kNameWidth;
    View().OnGetCellUse = [this](TfwGridView&, TfwGridColumn&, int) { return MayChange() ? CellUse::Typed : CellUse::Passed; };
    return true;
}

bool TfrmFormDst::MayChange() const
{
    return IsInDetailContainer() && GetApp().CanModifyObjectGroup(Container()->GetMasterFieldValue("frm_otgID").ToText());
}

void TfrmFormDst::AfterInsertRecord(DataSet& list)
{
    list.SetValue("dst_otgID", Container()->GetMasterFieldValue("frm_otgID"));
    TfrmSingleGrid::AfterInsertRecord(list);
}

void TfrmFormDst::UpdateActionStates()
{
    TfrmSingleGrid::UpdateActionStates();
    if (MayChange()) return;
    for (IfwAction* const action :
        {&ToolBar().GetNewAction(), &ToolBar().GetDeleteAction(), &ToolBar().GetSaveAction(), &ToolBar().GetCancelAction()})
        action->SetEnabled(false);
}

bool TfrmFormDst::DeleteCurrentRecord()
{
    return (IsInserting() || GetDBSys().DeleteDataSet(Rows().Value("dstID").ToText())) && TfrmSingleGrid::DeleteCurrentRecord();
}

// Filters

bool TfrmFormFilters::InitForm(const TfwParams& params)
{
    if (!TfrmSingleGrid::InitForm(params)) return false;
    for (int i = 0; i < View().ItemCount(); ++i) {
        const QString field = View().Items(i).FieldName();
        View().Items(i).Options.Editing = field == "fleOrder" || field == "fleHidden" || field == "fltDefault";
    }
    TfwGridColumn& condition = *View().GetColumnByFieldName("fltFilter");
    constexpr int kConditionWidth = 360;
    condition.SetPropertiesClass("TfwMemoProperties");
    condition.Width = kConditionWidth;
    // Anybody's filter can be put elsewhere or hidden; which one applies by itself is up to its owner.
    const auto mayChange = [](const TfwGridColumn& column, const Variant& owner) {
        return column.FieldName() != "fltDefault" || GetApp().CanModifyObjectGroup(owner.ToText());
    };
    View().OnEditing = [this, mayChange](TfwGridView&, TfwGridColumn& column) { return mayChange(column, Rows().Value("flt_otgID")); };
    View().OnGetCellUse = [this, mayChange](TfwGridView&, TfwGridColumn& column, int record) {
        return mayChange(column, Rows().ValueAt(record, Rows().FieldByName("flt_otgID").Index())) ? CellUse::Typed : CellUse::Passed;
    };
    return true;
}

bool TfrmFormFilters::BeforePostRecord(DataSet& filter)
{
    const Field& isDefault = filter.FieldByName("fltDefault");
    const auto text = [&](const char* field) { return filter.Value(QString::fromLatin1(field)).ToText(); };
    if (isDefault.AsBoolean() && !isDefault.OldValue().ToBool() && filter.Value("fltPublic").ToBool()
        && HasPublicDefault(text("fltObjectID"), text("fltID"), text("flt_otgID"))) {
        Rows().Refusal = OneDefaultOnly();
        return false;
    }
    return TfrmSingleGrid::BeforePostRecord(filter);
}
