#include "payroll/core/employment_lists.h"
#include "controls/grid.h"
#include "controls/mask_edit.h"
#include "core/app.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "payroll/core/lookups.h"
#include "payroll/core/screen_controls.h"
#include "payroll/core/shared_package.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/shared_data.h"
#include "shell/guard.h"
#include <QScopedValueRollback>
#include <QVBoxLayout>

namespace {

constexpr const char kEmploymentsSQL[] =
    "SELECT kdaId, kdaEntityId, kda_kdoId, kda_pwpId, kda_saaId, kdaHs_hsId, kda_posId, kdaAgentura_subId, kdaPpvDruh_cisId, "
    "kdaPpvDoba_cisId, kdaEsDruh_cisId, kdaSkupPrac_cisId, kdaPremieSk, kdaCisPrac, kdaPrimarniPP, kdaArchiv, kdaPozn, kdaDatVzPV, "
    "kdaDatKonPV, kdaBezPPV, kdaPrumerPPU, (SELECT cisPopis FROM cisCisel WHERE cisId=kdaPpvDruh_cisId) AS PPVDruh, (SELECT cisPopis FROM "
    "cisCisel WHERE cisId=kdaPpvDoba_cisId) AS PPVDoba, (SELECT cisPopis FROM cisCisel WHERE cisId=CASE WHEN kdaBezPPV=1 THEN "
    "kdaSkupPrac_cisId ELSE kdaEsDruh_cisId END) AS MimoES, dbo.acfPlatnost(kdaDatVzPV, kdaDatKonPV, #OBDOBI#) AS Platnost, CONVERT(BIT, "
    "CASE dbo.acfPlatnost(kdaDatVzPV, kdaDatKonPV, #OBDOBI#) WHEN 1 THEN 1 ELSE 0 END) AS Plati FROM kdaPracPom WHERE kda_kdoId=#OSOBA# "
    "#PODMINKA# #PLATNOST# ORDER BY kdaCisPrac";
constexpr const char kStillCurrent[] = "AND (dbo.acfPlatnost(kdaDatVzPV, kdaDatKonPV, #OBDOBI#) > 0 OR kdaPrimarniPP = 1)";

enum EmploymentBand { kOwnBand, kValidityBand, kPlaceBand, kKindBand, kEmploymentBands };

struct EmploymentColumn {
    const char *field, *caption, *editor;
    int width;
    EmploymentBand band = kOwnBand;
    const char *keyField = nullptr, *list = nullptr, *shown = nullptr; // of lookups
};
constexpr const char kEmploymentButton[] = "btnPP", kPositionButton[] = "btnPM"; // columns without a field
constexpr const char kListLookup[] = "TfwLookupComboBoxProperties";
constexpr EmploymentColumn kEmploymentColumns[] = {
    {"kdaCisPrac", "Číslo", "TfwNumberEditProperties", 70},
    {"kdaPozn", "Poznámka", "TfwMaskEditProperties", 150},
    {"kdaPrimarniPP", "Primární", "TfwCheckBoxProperties", 60},
    {"kdaArchiv", "V archivu", "TfwCheckBoxProperties", 65},
    {kEmploymentButton, "PP", "TfwButtonEditProperties", 56},
    {"kdaDatVzPV", "Od", "TfwDateEditProperties", 85, kValidityBand},
    {"kdaDatKonPV", "Do", "TfwDateEditProperties", 85, kValidityBand},
    {"Plati", "Aktivní", "TfwCheckBoxProperties", 55, kValidityBand},
    {kPositionButton, "PM", "TfwButtonEditProperties", 56, kPlaceBand},
    {"PracPozKodLook", "Kód prac.pozice", kListLookup, 100, kPlaceBand, "kda_pwpId", "workPlaces", "pwpCode;pwpName"},
    {"PracPozNazevLook", "Název prac.pozice", kListLookup, 150, kPlaceBand, "kda_pwpId", "workPlaces", "pwpName;pwpCode"},
    {"ProfCisloLook", "Číslo profese", kListLookup, 90, kPlaceBand, "kda_saaId", "professions", "saaProfCis;saaProfNazev"},
    {"ProfNazevLook", "Název profese", kListLookup, 140, kPlaceBand, "kda_saaId", "professions", "saaProfNazev;saaProfCis"},
    {"HSCisloLook", "Číslo HS", kListLookup, 70, kPlaceBand, "kdaHs_hsId", "costCentres", "hsCislo;hsNazev"},
    {"HSNazevLook", "Název HS", kListLookup, 140, kPlaceBand, "kdaHs_hsId", "costCentres", "hsNazev;hsCislo"},
    {"OrgStruNazevLook", "Pracoviště", kListLookup, 120, kPlaceBand, "kda_posId", "orgStructure", "posName;posCode"},
    {"PPVDruh", "Druh PPV", "TfwMaskEditProperties", 150, kKindBand},
    {"PPVDoba", "Sjednaná doba", "TfwMaskEditProperties", 110, kKindBand},
    {"MimoES", "Mimoevidenční stav", "TfwMaskEditProperties", 150, kKindBand},
    {"AgenturaLook", "Agentura", kListLookup, 120, kKindBand, "kdaAgentura_subId", "agencies", "subZkracNazev"},
    {"kdaPremieSk", "Prac.lístky", "TfwNumberEditProperties", 70, kKindBand},
    {"kdaPrumerPPU", "Tarif", "TfwNumberEditProperties", 80, kKindBand},
};
constexpr const char* kEditedEverywhere[] = {"kdaCisPrac", "kdaPozn", "kdaPrimarniPP", "kdaArchiv"};
constexpr const char* kEditedInPositions[] = {"kdaDatVzPV", "kdaDatKonPV", kPositionButton, "PracPozKodLook", "PracPozNazevLook",
    "ProfCisloLook", "ProfNazevLook", "HSCisloLook", "HSNazevLook", "AgenturaLook", "kdaPremieSk", "kdaPrumerPPU"};

template <size_t Count> bool IsOneOf(const char* const (&names)[Count], const QString& name)
{
    return std::any_of(std::begin(names), std::end(names), [&](const char* one) { return name == one; });
}

// In place of what is nobody's business here.
class NothingShown final : public TfwMaskEditProperties {
public:
    QString DisplayText(const Variant&, const ValueContext&) const override { return {}; }
};

}

TfrmContainerPrimarniPPBase::~TfrmContainerPrimarniPPBase()
{
    srcPrimarniPP_.SetDataSet(nullptr);
    delete grdPrimarniPP_; // its columns call the rows
}

TfwGridView& TfrmContainerPrimarniPPBase::View() const { return *grdPrimarniPP_->ActiveView(); }

bool TfrmContainerPrimarniPPBase::InitForm(const TfwParams&)
{
    dstPrimarniPP_ = std::make_unique<TfwDataSet>(kEmploymentsSQL, TfwDataSetOptions{.table = "kdaPracPom", .keyField = "kdaId"});
    for (const EmploymentColumn& column : kEmploymentColumns)
        if (column.list)
            dstPrimarniPP_->AddLookup(
                column.field, column.keyField, QString(column.shown).section(';', 0, 0), ShdGlob().Lists().Get(column.list).GetDataSet());
    dstPrimarniPP_->AddAutoFill("kdaEntityId", AutoFill::NewKey);
    dstPrimarniPP_->BeforePostHook = [this](DataSet& row) { return BeforePostRow(row); };
    Rows().setObjectName("dstPrimarniPP");
    Rows().AfterPost = [this](DataSet&) {
        AfterPostRow();
        Later(this, [this] { // other rows may have lost their mark, and this one has got its texts
            Guarded([this] {
                if (Rows().Active() && !Rows().IsEditing()) Rows().Reopen(true);
            });
        });
    };
    srcPrimarniPP_.SetDataSet(&Rows());
    BuildGrid();
    return true;
}

void TfrmContainerPrimarniPPBase::BuildGrid()
{
    grdPrimarniPP_ = new TfwGrid(&Client());
    grdPrimarniPP_->setObjectName("grdPrimarniPP");
    auto* const column = new QVBoxLayout(&Client());
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(grdPrimarniPP_);
    TfwGridView& view = grdPrimarniPP_->AddView("TfwGridDBBandedTableView", "grdPrimarniPPView");
    while (view.Bands.Count() < kEmploymentBands) view.Bands.Add();
    for (const EmploymentColumn& one : kEmploymentColumns) {
        const bool isButton = !qstrcmp(one.field, kEmploymentButton) || !qstrcmp(one.field, kPositionButton);
        if (!qstrcmp(one.field, kPositionButton) && !EditsPositions()) continue;
        TfwGridColumn& item = view.CreateColumn(isButton ? QString() : QString(one.field));
        if (isButton) item.setObjectName(one.field);
        item.Caption = QString::fromUtf8(one.caption);
        item.SetPropertiesClass(one.editor);
        item.Width = one.width;
        item.SetBandIndex(one.band);
        if (!one.list) continue;
        auto& lookup = dynamic_cast<LookupProperties&>(item.GetProperties());
        lookup.ListSource = QPointer<DataSource>(ShdGlob().Lists().Source(one.list));
        lookup.KeyFieldNames = ShdGlob().Lists().Get(one.list).GetKeyField();
        lookup.ListFieldNames = one.shown;
        OfferOnlyValidRows(lookup);
    }
    view.DataController.SetDataSource(&srcPrimarniPP_);
    RegisterGrids({grdPrimarniPP_});

    for (int i = 0; i < view.ItemCount(); ++i) {
        TfwGridColumn& item = view.Items(i);
        if (!item.FieldName().isEmpty()) continue;
        item.Options.ShowEditButtons = ShowEditButtons::ForFocusedRecord;
        item.GetProperties().ReadOnly = true; // nothing is typed there
        item.GetProperties().OnButtonClick = [this, name = item.objectName()](CustomEdit&, int) { PressButton(name); };
    }
    view.OnCellClick = [this](TfwGridView&, const GridCell& cell) {
        const bool isButton = cell.item && cell.item->FieldName().isEmpty();
        if (isButton) PressButton(cell.item->objectName());
        return isButton;
    };
    view.OnEditing = [this](TfwGridView&, TfwGridColumn& item) {
        return CanEditField(item.FieldName().isEmpty() ? item.objectName() : item.FieldName());
    };
    view.OnBandHeaderClick = [this](TfwGridView&, TfwGridBand& band) {
        if (band.Index() == View().GetColumnByFieldName("Plati")->BandIndex()) Guarded([this] { ToggleCurrentOnly(); });
    };
    view.GetColumnByFieldName("kdaPrumerPPU")->OnGetProperties = [this, hidden = std::make_shared<NothingShown>()](
                                                                     TfwGridColumn&, int record) -> EditProperties* {
        const Field* const position = Rows().FindField("kdaBezPPV");
        const bool shown =
            EditsPositions() && position && record < Rows().RecordCount() && Rows().ValueAt(record, position->Index()).ToBool();
        return shown ? nullptr : hidden.get();
    };
}

void TfrmContainerPrimarniPPBase::PressButton(const QString& name)
{
    if (!CanEditField(name) || !CheckPendingChanges(true)) return;
    Later(this, [this, name] {
        Guarded([&] {
            if (name == kEmploymentButton)
                RowButtonPressed();
            else
                GetForms()->CallForm(*this, View().GetColumnByFieldName("PracPozKodLook"), true, "wpdummy", "wplist");
        });
    });
}

bool TfrmContainerPrimarniPPBase::CanEditField(const QString& field) const
{
    return IsOneOf(kEditedEverywhere, field) || (field == kEmploymentButton && !IsPosition());
}

bool TfrmContainerPrimarniPPBase::ApplyCallParams(const TfwParams&, bool)
{
    if (Container()) {
        Container()->Params().AddCallback("fc_AfterMasterSeek", this, &TfrmContainerPrimarniPPBase::FollowMaster);
        Container()->Params().AddCallback("AfterMasterChange", this, &TfrmContainerPrimarniPPBase::RefreshList);
    }
    ReloadList();
    return true;
}

void TfrmContainerPrimarniPPBase::FormClosing()
{
    if (Container()) {
        Container()->Params().RemoveCallback("fc_AfterMasterSeek", this, &TfrmContainerPrimarniPPBase::FollowMaster);
        Container()->Params().RemoveCallback("AfterMasterChange", this, &TfrmContainerPrimarniPPBase::RefreshList);
    }
    if (dstPrimarniPP_) dstPrimarniPP_->Close();
}

void TfrmContainerPrimarniPPBase::ReloadList()
{
    Rows().Close();
    const QString period = QString::number(ShdGlob().CurrentPeriod().obdId);
    Rows().SetMacro("OBDOBI", period);
    Rows().SetMacro("OSOBA", QString::number(GetPersonKey().ToInt()));
    Rows().SetMacro("PODMINKA", GetExtraCondition() + VisibleEmploymentsCondition());
    Rows().SetMacro("PLATNOST", currentOnly_ ? QString(kStillCurrent).replace("#OBDOBI#", period) : QString());
    Rows().Open();
}

void TfrmContainerPrimarniPPBase::RefreshList(Variant&)
{
    if (Rows().Active() && !Rows().IsEditing()) Rows().Reopen(true);
}

void TfrmContainerPrimarniPPBase::ToggleCurrentOnly()
{
    if (!CheckPendingChanges(true)) return;
    const Variant current = Rows().IsEmpty() ? Variant() : Rows().Value("kdaId");
    currentOnly_ = !currentOnly_;
    ReloadList();
    Rows().Locate("kdaId", {current});
    ShowFilter();
}

void TfrmContainerPrimarniPPBase::ShowFilter()
{
    const int band = View().GetColumnByFieldName("Plati")->BandIndex();
    if (band < 0)
        FwMessageDlg(QStringLiteral("Smažte rozložení tabulky"), DialogType::Warning);
    else
        View().Bands.Items(band).Caption = QStringLiteral("Platnost (klik = %1)").arg(currentOnly_ ? "vše" : "neukončené/primární");
}

void TfrmContainerPrimarniPPBase::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if (name == "can_BeforePopup" && !Rows().IsEmpty()) PrepareDocumentLink(12002, Rows().Value("kdaId"));
    if (name != "can_AfterLocalize") return;
    TfwGridColumn& slips = *View().GetColumnByFieldName("kdaPremieSk");
    const bool shown = GetApp().IsBuiltInAdmin() || ShdGlob().Customer().hasWorkSlips;
    slips.SetVisible(slips.Visible() && shown);
    slips.SetHidden(!shown);
    ShowFilter();
}

bool TfrmContainerPrimarniPPBase::PrepareCalledForm(FormCall& call)
{
    if (call.fieldNameEnd.compare(QLatin1StringView("_kdaId"), Qt::CaseInsensitive) != 0 || Rows().IsEmpty()) return true;
    call.handler.SetMasterValue(QStringLiteral("WhereValue"), Rows().Value("kda_kdoId"));
    call.handler.SetLocateID(Rows().Value("kdaId"));
    call.handler.SetMasterValue(QStringLiteral("ShowRecord"), true);
    call.handled = true;
    return true;
}

bool TfrmContainerPrimarniPPBase::BeforePostRow(DataSet&) { return CompleteEmployment(Rows(), QStringLiteral("číslo")); }

// Of a person

namespace {

constexpr int kFromAgency = 5, kCooperating = 6; // pPersonStatus
constexpr int kPositionKind = 10, kPositionGroup = 14; // entries of the code lists 140 and 160
constexpr const char* kMandatoryInPositions[][2] = {{"kdaDatVzPV", "Od"}, {"kda_pwpId", "Název prac.pozice"}, {"kdaHs_hsId", "Číslo HS"}};

}

bool TfrmOsobaPrimarniPP::InitForm(const TfwParams& params)
{
    if (!TfrmContainerPrimarniPPBase::InitForm(params)) return false;
    Rows().OnNewRecord = [this](DataSet& row) { StartPosition(row); };
    Rows().AfterOpen = [this](DataSet&) {
        Rows().FieldByName("kda_pwpId").OnChange = [this](Field& position) {
            const Variant profession =
                ShdGlob().Lists().Get("workPlaces").GetDataSet().LookupValue("pwpId", {position.Value()}, "pwp_saaId");
            if (!choosingPosition_ && !profession.IsNull()) Rows().SetValue("kda_saaId", profession);
        };
    };
    return true;
}

Variant TfrmOsobaPrimarniPP::GetPersonKey() const { return Container() ? FieldValueOrNull(*Container(), "kdoId") : Variant(); }

void TfrmOsobaPrimarniPP::StartPosition(DataSet& position)
{
    const Variant person = GetPersonKey();
    position.SetValue("kda_kdoId", person);
    position.SetValue("kdaBezPPV", true);
    position.SetValue("kdaArchiv", false);
    position.SetValue("kdaPpvDruh_cisId", ShdGlob().FindCodeListId(140, kPositionKind));
    position.SetValue("kdaSkupPrac_cisId", ShdGlob().FindCodeListId(160, kPositionGroup));
    position.SetValue("kdaPremieSk", 1);
    position.SetValue("kdaCisPrac", FieldValueOrNull(*Container(), "kdoOsCis"));
    position.SetValue("kdaPrimarniPP", !HasPrimaryEmployment(person));
}

void TfrmOsobaPrimarniPP::UpdateActionStates()
{
    TfrmContainerPrimarniPPBase::UpdateActionStates();
    const int status = Container() ? int(FieldValueOrNull(*Container(), "kdo_ppsId").ToInt()) : 0;
    if (status != kFromAgency && status != kCooperating) ToolBar().GetNewAction().SetEnabled(false);
    if (!IsPosition()) ToolBar().GetDeleteAction().SetEnabled(false);
}

bool TfrmOsobaPrimarniPP::CanEditField(const QString& field) const
{
    return TfrmContainerPrimarniPPBase::CanEditField(field) || (IsPosition() && IsOneOf(kEditedInPositions, field));
}

bool TfrmOsobaPrimarniPP::BeforePostRow(DataSet& row)
{
    if (row.Value("kdaBezPPV").ToBool()) {
        QStringList missing;
        for (const auto& [field, caption] : kMandatoryInPositions)
            if (row.Value(field).IsNull()) missing.append(QString::fromUtf8(caption));
        if (!missing.isEmpty()) {
            Rows().Refusal = MissingValuesText(missing);
            return false;
        }
        if (row.Value("kdaPremieSk").ToInt() != 1) row.SetValue("kdaPremieSk", row.Value("kdaPrumerPPU").ToDouble() > 0 ? 1 : 0);
    }
    return TfrmContainerPrimarniPPBase::BeforePostRow(row);
}

void TfrmOsobaPrimarniPP::DeleteRecord()
{
    if (Rows().State() == DataSetState::Insert) return TfrmContainerPrimarniPPBase::DeleteRecord();
    if (IsPosition() && CheckPendingChanges(true) && DeleteEmployment(int(Rows().Value("kdaId").ToInt()))) Rows().Reopen(true);
}

void TfrmOsobaPrimarniPP::RowButtonPressed()
{
    if (!Rows().IsEmpty()) GetForms()->CallForm(*this, View().GetColumnByFieldName("kdaCisPrac"), false, "kdaId", "_kdaId");
}

bool TfrmOsobaPrimarniPP::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    if (!ConfirmValidItem(data)) return false;
    if (keyField != "wpdummy") return TfrmContainerPrimarniPPBase::AcceptLookupValue(data, keyField, check);
    if (!Rows().IsEditing() && !Rows().Edit()) return false;
    const QScopedValueRollback choosing(choosingPosition_, true);
    for (const auto& [field, source] : {std::pair("kda_pwpId", "pwpID"), {"kda_saaId", "saaID"}, {"kdaHs_hsId", "hsID"}})
        Rows().SetValue(field, data.GetFieldValue(source));
    return true;
}

// Below an employment

Variant TfrmPracPomerPrimarniPP::GetPersonKey() const { return Container() ? FieldValueOrNull(*Container(), "kda_kdoId") : Variant(); }

void TfrmPracPomerPrimarniPP::ReloadList()
{
    TfrmContainerPrimarniPPBase::ReloadList();
    if (Container() && !Container()->IsMasterInserting()) Rows().Locate("kdaId", {FieldValueOrNull(*Container(), "kdaId")});
}

void TfrmPracPomerPrimarniPP::UpdateActionStates()
{
    TfrmContainerPrimarniPPBase::UpdateActionStates();
    ToolBar().GetNewAction().SetEnabled(false);
    ToolBar().GetDeleteAction().SetEnabled(false);
}

bool TfrmPracPomerPrimarniPP::BeforePostRow(DataSet& row)
{
    if (!TfrmContainerPrimarniPPBase::BeforePostRow(row)) return false;
    const Field& number = row.FieldByName("kdaCisPrac");
    tellsMaster_ = IsPrimaryChanged(row) || !number.Value().IsSame(number.OldValue());
    return true;
}

void TfrmPracPomerPrimarniPP::AfterPostRow()
{
    if (std::exchange(tellsMaster_, false) && Container()) Later(this, [this] { Guarded([this] { Container()->RefreshMaster(true); }); });
}

void TfrmPracPomerPrimarniPP::RowButtonPressed()
{
    DataSet* const master = Container() ? Container()->GetMasterDataSet() : nullptr;
    if (!master || Rows().IsEmpty() || master->Value("kdaId") == Rows().Value("kdaId")) return;
    if (!master->Locate("kdaId", {Rows().Value("kdaId")})) Rows().Locate("kdaId", {master->Value("kdaId")});
}
