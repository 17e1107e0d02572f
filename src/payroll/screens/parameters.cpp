#include "payroll/screens/parameters.h"
#include "base/formats.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "controls/label_edit.h"
#include "controls/lists.h"
#include "core/db.h"
#include "core/pump.h"
#include "forms/screen_controls.h"
#include "payroll/calc/parameters.h"
#include "payroll/registers/parameter_values.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/month_detail.h"
#include "payroll/screens/packed_parameters.h"
#include "payroll/screens/payroll_data.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>

namespace parameter = payroll::parameter;

namespace {

constexpr int kUserParameter = 2; // sysTypMzdParams.tpType
constexpr int kTypesWidth = 870, kChoiceSpacing = 12;
constexpr char kEditColumn[] = "btnEditace";
constexpr char kEntriesSQL[] = "SELECT cisId AS xID, cisPopis AS xLook FROM cisCisel WHERE cis_tcId=10 ORDER BY cisPopis";
constexpr char kTypesSQL[] =
    "SELECT * FROM (SELECT tpId, tpDesc, tpSort, tpType, tpValType, tpSql, tpPlatiOd, tpPlatiDo, CONVERT(BIT, CASE tpType WHEN 1 THEN 1 "
    "ELSE 0 END) AS Syst, CASE WHEN #OBDOBI# BETWEEN tpPlatiOd AND tpPlatiDo THEN 1 ELSE 0 END AS tpExist, CASE WHEN parId IS NULL THEN 0 "
    "ELSE 1 END AS parExist, parPlatiOd, parPlatiDo, parValText, parValDate, parValBool, parValNum, cisPopis FROM sysTypMzdParams LEFT "
    "JOIN mzdParams ON parId=dbo.ParameterRow(tpId, #OBDOBI#) LEFT JOIN cisCisel ON cisId=parValFkId WHERE tpGroup=100) T "
    "#PLATNOST# ORDER BY tpSort, tpId";
constexpr char kOnlyExisting[] = "WHERE tpExist=1";

constexpr GridColumn kTypeColumns[] = {
    {"tpDesc", "Popis", 326},
    {"tpId", "Kód", 38},
    {"tpSort", "Pořadí", 46},
    {"Syst", "Syst", 38, "", nullptr, "TfwCheckBoxProperties"},
    {"tpPlatiOd", "Platí od", 54, "Parametr"},
    {"tpPlatiDo", "Platí do", 54, "Parametr"},
    {"Hodnota", "Hodnota", 108, "Platná hodnota"},
    {"parPlatiOd", "Platí od", 80, "Platná hodnota", nullptr, "TfwDateEditProperties"},
    {"parPlatiDo", "Platí do", 80, "Platná hodnota", nullptr, "TfwDateEditProperties"},
};
constexpr GridColumn kValueColumns[] = {
    {"CalcAktualObd", "Platný", 48, "", nullptr, "TfwCheckBoxProperties"},
    {"parPlatiOd", "Od", 78, "", nullptr, "TfwDateEditProperties"},
    {"parPlatiDo", "Do", 78, "", nullptr, "TfwDateEditProperties"},
    {"parValText", "Hodnota", 105},
    {"parValDate", "Hodnota", 105, "", nullptr, "TfwDateEditProperties"},
    {"parValBool", "Hodnota", 105, "", nullptr, "TfwCheckBoxProperties"},
    {"parValNum", "Hodnota", 105, "", "0.######"},
    {"LookField", "Hodnota", 105, "", nullptr, "TfwLookupComboBoxProperties"},
};

const TfwStyle kMissing{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}},
    kFixedCell{.Color = QColor(0xC0, 0xC0, 0xC0), .TextColor = {}, .Bold = {}};

QString ShownValue(const DataSet& type)
{
    if (!type.Value("parExist").ToBool()) return QStringLiteral("nedefinováno");
    switch (ParameterKind(type.Value("tpValType").ToInt())) {
    case ParameterKind::Date: return Formats::Current().FormatDateTime(type.Value("parValDate").ToDateTime(), "dd/mm/yyyy");
    case ParameterKind::YesNo: return type.Value("parValBool").ToBool() ? QStringLiteral("ANO") : QStringLiteral("NE");
    case ParameterKind::Number: return Formats::Current().FormatNumber(type.Value("parValNum").ToDouble());
    case ParameterKind::Entry: return type.Value("cisPopis").ToText();
    default: return type.Value("parValText").ToText();
    }
}

}

TfrmParams::~TfrmParams()
{
    for (DataSource* source : {&srcTypes_, &srcValues_, &srcEntries_}) source->SetDataSet(nullptr);
    delete grdMaster_; // their columns read the lists
    delete grdDetail_;
}

bool TfrmParams::InitForm(const TfwParams&)
{
    ShdGlob().Lists().Refresh("periods");
    if (ShdGlob().Lists().Get("periods").IsEmpty()) {
        FwMessageDlg(QStringLiteral("Nebylo zpracováno žádné období"), DialogType::Information);
        return false;
    }
    period_ = ShdGlob().CurrentPeriod().obdId;
    entries_ = std::make_unique<TfwDataSet>(kEntriesSQL, TfwDataSetOptions{.keyField = "xID", .editable = false});
    entries_->Refresh();
    srcEntries_.SetDataSet(&entries_->GetDataSet());
    MakeTypes();
    MakeValues();
    LayOut();
    RegisterGrids({grdMaster_, grdDetail_});
    grdMaster_->ActiveView()->OptionsData.Editing = false;
    grdMaster_->ActiveView()->OptionsBehavior.IncSearch = true;
    valuesBar_->SetGrid(grdDetail_);
    return true;
}

void TfrmParams::MakeTypes()
{
    types_ = std::make_unique<TfwDataSet>(kTypesSQL, TfwDataSetOptions{.keyField = "tpId", .editable = false});
    Types().SetMacros(QStringLiteral("OBDOBI=%1;PLATNOST=").arg(period_));
    types_->AddField(FieldType::String, "Hodnota", 255);
    Types().setObjectName("dstMaster");
    Types().OnCalcFields = [](DataSet& type) { type.SetValue("Hodnota", ShownValue(type)); };
    Types().BeforeScroll = [this](DataSet&) { return MayLeaveValues(); };
    Types().AfterScroll = [this](DataSet&) { ReadValues(); };
    srcTypes_.SetDataSet(&Types());
    grdMaster_ = new TfwGrid(&Client());
    grdMaster_->setObjectName("grdMaster");
    TfwGridView& view = grdMaster_->AddView("TfwGridDBBandedTableView", "grdMasterView");
    AddGridColumns(view, kTypeColumns);
    view.DataController.SetDataSource(&srcTypes_);
    view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn* column) { return StyleOfType(record, column); };
}

void TfrmParams::MakeValues()
{
    values_ = std::make_unique<TfwDataSet>("SELECT * FROM mzdParams WHERE par_tpId=#TYP# ORDER BY parPlatiOd DESC",
        TfwDataSetOptions{.table = "mzdParams", .keyField = "parId"});
    Values().SetMacro("TYP", "0");
    values_->AddLookup("LookField", "parValFkId", "xLook", entries_->GetDataSet());
    values_->AddField(FieldType::Boolean, "CalcAktualObd");
    Values().setObjectName("dstDetail");
    values_->BeforePostHook = [this](
                                  DataSet&) { return CompleteParameterValue(Values(), ParameterKind(Types().Value("tpValType").ToInt())); };
    Values().OnCalcFields = [this](DataSet& value) {
        const int from = DateToObdobi(value.Value("parPlatiOd"), kLastObdobi), to = DateToObdobi(value.Value("parPlatiDo"), kLastObdobi);
        value.SetValue("CalcAktualObd", from <= period_ && period_ <= to);
    };
    Values().OnNewRecord = [this](DataSet& value) {
        value.SetValue("par_tpId", TypeId());
        if (ParameterKind(Types().Value("tpValType").ToInt()) == ParameterKind::YesNo)
            value.SetValue("parValBool", false); // as the box shows
    };
    Values().BeforeInsert = Values().BeforeEdit = [this](DataSet&) { return IsUserParameter(); };
    Values().BeforeDelete = [this](DataSet& value) {
        if (IsUserParameter()) ContinueFormerValue(value);
        return IsUserParameter();
    };
    Values().AfterPost = [this](DataSet& value) {
        if (Values().GetPostingNew()) EndFormerValue(value);
        Later(this, [this] { Guarded([this] { ValuesChanged(); }); });
    };
    Values().AfterDelete = [this](DataSet&) { Later(this, [this] { Guarded([this] { ValuesChanged(); }); }); };
    srcValues_.SetDataSet(&Values());

    grdDetail_ = new TfwGrid(&Client());
    grdDetail_->setObjectName("grdDetail");
    TfwGridView& view = grdDetail_->AddView("TfwGridDBTableView", "grdDetailView");
    AddGridColumns(view, kValueColumns);
    view.GetColumnByFieldName("CalcAktualObd")->Options.Editing = false;
    view.GetColumnByFieldName("parValNum")->GetProperties().Find("DecimalPlaces")->Set(6);
    auto& entry = dynamic_cast<LookupProperties&>(view.GetColumnByFieldName("LookField")->GetProperties());
    entry.ListSource = QPointer<DataSource>(&srcEntries_);
    entry.KeyFieldNames = QStringLiteral("xID");
    entry.ListFieldNames = QStringLiteral("xLook");
    TfwGridColumn& button = view.CreateColumn();
    button.setObjectName(kEditColumn);
    button.Caption = QStringLiteral("Editace");
    button.Width = 64;
    button.SetPropertiesClass("TfwButtonEditProperties");
    button.Options.ShowEditButtons = ShowEditButtons::Always;
    button.GetProperties().ReadOnly = true;
    const auto edit = [this] { Later(this, [this] { Guarded([this] { EditPacked(); }); }); };
    button.GetProperties().OnButtonClick = [edit](CustomEdit&, int) { edit(); }; // Enter has led into the cell
    view.DataController.SetDataSource(&srcValues_);
    view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn* column) {
        return column && record >= 0 && (!IsUserParameter() || column->FieldName() == "CalcAktualObd") ? &kFixedCell : nullptr;
    };
    view.OnCellClick = [edit](TfwGridView&, const GridCell& cell) {
        const bool isButton = cell.item && cell.item->FieldName().isEmpty();
        if (isButton) edit();
        return isButton;
    };
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn& cell, int) { // a new value ends before the next one
        return cell.FieldName() == "parPlatiDo" && Values().State() == DataSetState::Insert ? CellUse::Passed : CellUse::Typed;
    };
    grdDetail_->OnEnter = [this](TfwGrid&) { entered_ = true; };
}

void TfrmParams::LayOut()
{
    auto* const rows = new QVBoxLayout(&Client());
    FormBuilder builder([](const QString& name) { return ShdGlob().Lists().Source(name); });
    const auto follow = [this](QWidget& control) {
        EditProperties& settings = dynamic_cast<CustomEdit&>(control).OwnProperties();
        settings.ImmediatePost = true;
        settings.OnEditValueChanged = [this](CustomEdit&) { Later(this, [this] { Guarded([this] { PeriodChanged(); }); }); };
    };
    auto* const choice = new QHBoxLayout;
    choice->setSpacing(kChoiceSpacing);
    choice->addWidget(new QLabel(QStringLiteral("Období platnosti:"), &Client()));
    choice->addWidget(builder.Build(Lookup("cboVyberOBD", {}, "periods", "obdId", "Obdobi").Free().With(follow), &Client()));
    choice->addWidget(builder.Build(Check("ckbZobrazVse", "Zobrazit všechny parametry").Free().With(follow), &Client()));
    choice->addStretch(1);
    rows->addLayout(choice);
    auto* const split = new TfwSplitter(&Client());
    split->addWidget(grdMaster_);
    auto* const part = new QWidget(split);
    auto* const history = new QVBoxLayout(part);
    history->setContentsMargins(0, 0, 0, 0);
    description_ = new TfwLabel(part);
    description_->setObjectName("lblPopis");
    static_cast<TfwLabelProperties&>(description_->OwnProperties()).WordWrap = true;
    auto* const title = new TfwLabel(part);
    title->SetCaption(QStringLiteral("Historie / editace parametru"));
    history->addWidget(description_);
    history->addWidget(title);
    history->addWidget(grdDetail_, 1);
    valuesBar_ = &AddToolBar(*part);
    split->setSizes({kTypesWidth, 400});
    rows->addWidget(split, 1);
}

bool TfrmParams::ApplyCallParams(const TfwParams&, bool repeated)
{
    if (repeated) return true;
    Editor("cboVyberOBD").SetEditValue(period_);
    Editor("ckbZobrazVse").SetEditValue(false);
    ReadTypes();
    return true;
}

CustomEdit& TfrmParams::Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }

void TfrmParams::FormClosing()
{
    for (TfwDataSet* data : {values_.get(), types_.get()}) data->Close();
    TdmoAppGlob::UpdateActionState("actKolektivVydelek");
}

// What holds in the period

void TfrmParams::ReadTypes()
{
    const int before = Types().Active() ? TypeId() : 0;
    const bool all = Editor("ckbZobrazVse").EditValue().ToBool();
    Types().Close();
    Types().SetMacro("OBDOBI", QString::number(period_));
    Types().SetMacro("PLATNOST", all ? QString() : QString(kOnlyExisting));
    Types().Open();
    if (before > 0) Types().Locate("tpId", {before});
    ReadValues();
}

void TfrmParams::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if (name == kMonthChanged && period_ == std::any_cast<int>(data)) Editor("cboVyberOBD").SetEditValue(ShdGlob().CurrentPeriod().obdId);
}

void TfrmParams::PeriodChanged()
{
    const Variant chosen = Editor("cboVyberOBD").EditValue();
    if (chosen.IsNull() || !CheckPendingChanges(true)) {
        Editor("cboVyberOBD").SetEditValue(period_);
        return;
    }
    period_ = int(chosen.ToInt());
    ReadTypes();
}

const TfwStyle* TfrmParams::StyleOfType(int record, const TfwGridColumn* column) const
{
    if (!column || record < 0 || !Types().Active() || record >= Types().RecordCount()) return nullptr;
    const QString name = column->FieldName();
    const char* const flag = name == "Hodnota" ? "parExist" : name.startsWith("tpPlati") ? "tpExist" : nullptr;
    return flag && Types().ValueAt(record, Types().FieldByName(flag).Index()).ToInt() == 0 ? &kMissing : nullptr;
}

// Values of a parameter

bool TfrmParams::IsUserParameter() const { return Types().Active() && Types().Value("tpType").ToInt() == kUserParameter; }

void TfrmParams::ReadValues()
{
    if (!Types().Active()) return;
    ChooseList();
    Values().Close();
    Values().SetMacro("TYP", QString::number(TypeId()));
    Values().Open();
    Values().Locate("CalcAktualObd", {true});
    entered_ = entered_ && TypeId() == shownType_;
    ShowFittingColumns();
    UpdateToolbar();
}

void TfrmParams::ChooseList()
{
    if (ParameterKind(Types().Value("tpValType").ToInt()) != ParameterKind::Entry) return;
    const QString own = Types().Value("tpSql").ToText().trimmed(), wanted = own.isEmpty() ? QString(kEntriesSQL) : own;
    if (entries_->GetDataSet().GetBaseSQL() == wanted) return;
    Values().Close();
    entries_->SetSQL(wanted);
    entries_->Refresh();
}

void TfrmParams::ShowFittingColumns()
{
    const int type = TypeId();
    if (std::exchange(shownType_, type) == type) return;
    description_->SetCaption(Types().Value("tpDesc").ToText());
    const QString valueField = Types().IsEmpty() ? QString() : QString(ValueField(ParameterKind(Types().Value("tpValType").ToInt())));
    TfwGridView& view = *grdDetail_->ActiveView();
    view.BeginUpdate();
    for (int i = 0; i < view.ItemCount(); ++i) {
        TfwGridColumn& item = view.Items(i);
        const QString field = item.FieldName() == "LookField" ? QStringLiteral("parValFkId") : item.FieldName();
        const bool isValue = field.startsWith("parVal");
        if (isValue) item.SetVisible(field == valueField);
        if (field.isEmpty()) item.SetVisible(HasParameterEditor(type));
        if (isValue) item.Options.Editing = !HasParameterEditor(type);
        if (field.startsWith("parPlati")) item.Options.Editing = type != parameter::wageReduction;
    }
    view.OptionsData.Editing = IsEditable() && IsUserParameter();
    view.EndUpdate();
}

void TfrmParams::ValuesChanged()
{
    if (!Values().Active() || Values().IsEditing()) return;
    const Variant from = Values().Value("parPlatiOd");
    Values().Refresh(); // the one before may have been ended
    Types().RefreshRecords(); // which leads to the value that holds now
    Values().Locate("parPlatiOd", {from});
}

bool TfrmParams::MayLeaveValues()
{
    if (!entered_ || !IsUserParameter() || !IsEditable()) return true;
    bool overlap = false;
    Guarded([&] { overlap = HaveValuesOverlap(TypeId()); });
    if (overlap) FwMessageDlg(QStringLiteral("Překrývající se období"), DialogType::Warning);
    return !overlap;
}

bool TfrmParams::CheckPendingChanges(bool ask) { return TfwMDIForm::CheckPendingChanges(ask) && MayLeaveValues(); }

void TfrmParams::NewRecord()
{
    TfwMDIForm::NewRecord();
    if (TypeId() == parameter::wageReduction && Values().State() == DataSetState::Insert) EditPacked();
}

void TfrmParams::EditPacked()
{
    if (!IsEditable() || !IsUserParameter() || Values().IsEmpty()) return;
    const int type = TypeId();
    const QDate from = Values().Value("parPlatiOd").ToDate(), today = GetDB().GetServerDay().Date();
    const int year = (from.isValid() ? from : today).year();
    QString packed = Values().Value("parValText").ToText();
    if (!EditPackedParameter(type, year, packed)) {
        if (type == parameter::wageReduction && Values().IsEditing()) Values().Cancel();
        return;
    }
    const bool waits = Values().IsEditing(); // for the user to save it
    if (!waits && !Values().Edit()) return;
    Values().SetValue("parValText", packed);
    if (type == parameter::wageReduction) {
        Values().SetValue("parPlatiOd", QDate(year, 1, 1));
        Values().SetValue("parPlatiDo", QDate(year, 12, 31));
        Values().SetValue("parValFkId", year);
    }
    if (!waits || type == parameter::wageReduction) Values().Post();
}

void TfrmParams::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    const auto take = [](IfwToolBar& bar, std::initializer_list<const char*> actions) {
        for (const char* action : actions) bar.GetAction(action).SetEnabled(false);
    };
    take(ToolBar(), {"actNew", "actSave", "actCancel", "actDelete", "actTreeState"});
    if (!IsUserParameter()) return take(*valuesBar_, {"actNew", "actSave", "actCancel", "actDelete", "actTreeState"});
    if (TypeId() != parameter::wageReduction) return;
    take(*valuesBar_, {"actSave", "actCancel"});
    const int year = GetDB().GetServerDay().Date().year();
    if (!Values().Lookup("parValFkId", {year}, "parId").empty()) take(*valuesBar_, {"actNew"});
}
