/*
 * Runs an edit screen over the table saaProfese, with a second grid below for the bonus steps in
 * sabPremRad that belong to the current profession. InitForm lets the base build its list first
 * and then hangs the scale under it as a detail data set linked by sab_saaId. The way of paying,
 * read as a number through a hidden lookup column, decides which fields of a record can be edited
 * and whether the scale is enabled. Saving a profession whose way of paying has no scale deletes
 * its steps, after which RowSaved reloads the lower grid.
 */
#include "payroll/screens/professions.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "core/query_rows.h"
#include "forms/screen_controls.h"
#include "payroll/registers/profession_rules.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"
#include <QVBoxLayout>

namespace {

// ZvNumKodLook looks up the same key as ZvLook but brings the number instead of the text. It stays
// hidden because it is there for MethodOf, not for the user. The captions of the surcharges are
// used a second time, by CaptionOf for the record page.
constexpr EditColumn kProfessionColumns[] = {
    Band("Profese"),
    {"saaProfCis", "Číslo", 60},
    {"saaProfNazev", "Název", 190},
    EditColumn{"KategLook", "Kategorie", 170}.Picks("saaKateg_cisId", "cis100", "cisKodPopis"),
    EditColumn{"ZvLook", "Zp. výpočtu", 200}.Picks("saaZv_cisId", "cis110", "cisKodPopis"),
    EditColumn{"ZvNumKodLook", ""}.Picks("saaZv_cisId", "cis110", "cisNumKod").Hidden(),
    Band("Tarif"),
    {"saaTarifStupen", "Stupeň", 60},
    {"saaTarifTrida", "Třída", 60},
    {"saaTarif", "Tarif", 70},
    {"saaTarifSm", "Smíšený", 70},
    {"saaTarifPrum", "Průměrný", 70},
    {"saaProcPrem", "% prémie", 70},
    Band("Příplatky"),
    {"saaS_ceta", "Vedení čety", 90},
    {"saaS_smena", "Odpolední", 80},
    {"saaS_smena2", "Odpolední 2", 90},
    {"saaS_noc", "Noční", 70},
    {"saaS_zasnoc", "Pouze v noci", 95},
    {"saaS_prostr", "Prostředí", 80},
    {"saaS_prostr2", "Prostředí 2", 90},
    {"saaS_prostr3", "Prostředí 3", 90},
    {"saaS_namah", "Fyzická námaha", 115},
    {"saaS_ridic", "Námaha řidičů", 105},
    {"saaS_vysky", "Práce ve výškách", 120},
    {"saaS_vysky2", "Výšky 2", 70},
    {"saaS_pausal", "Paušální příplatek", 125},
    {"saaS_delsm", "Dělené směny", 100},
    {"saaS_ost", "Ostatní", 70},
    {"saaS_pohot", "Pohotovost", 85},
    {"saaS_pohot2", "Pohotovost 2", 95},
    {"saaS_pohot3", "Pohotovost 3", 95},
    {"saaS_mzv", "Práce v So+Ne", 105},
};

struct Surcharge {
    const char* field;
    int mdkodId; // under whose code it is paid
};
// Each field here must also stand in kProfessionColumns, as its caption is taken from there. The
// order is that of the edits on the record page.
constexpr Surcharge kSurcharges[] = {{"saaS_ceta", 1540}, {"saaS_smena", 1550}, {"saaS_smena2", 1551}, {"saaS_noc", 1560},
    {"saaS_zasnoc", 1561}, {"saaS_prostr", 1580}, {"saaS_prostr2", 1581}, {"saaS_prostr3", 1582}, {"saaS_namah", 1590},
    {"saaS_ridic", 1600}, {"saaS_vysky", 1610}, {"saaS_vysky2", 1611}, {"saaS_pausal", 1620}, {"saaS_delsm", 1630}, {"saaS_ost", 1790},
    {"saaS_pohot", 1801}, {"saaS_pohot2", 1806}, {"saaS_pohot3", 1807}, {"saaS_mzv", 1515}};

constexpr int kRecordHeight = 580, kScaleHeight = 140;
constexpr GridColumn kScaleColumns[] = {{"sabMzPrem", "Mez", 120}, {"sabProcPrem", "% prémie", 120}};

// Entries without a field are skipped before the comparison. A field that isn't in the table gives
// an empty caption, not an error.
QString CaptionOf(const char* field)
{
    for (const EditColumn& column : kProfessionColumns)
        if (column.field && qstrcmp(column.field, field) == 0) return QString::fromUtf8(column.caption);
    return {};
}

// Labels each surcharge with its caption and the wage code it is paid under: saaS_noc goes with
// 1560, so its label is "Noční" followed by that row's mdkodKod in brackets.
std::vector<Node> SurchargeEdits()
{
    QStringList ids;
    for (const Surcharge& surcharge : kSurcharges) ids.append(QString::number(surcharge.mdkodId));
    std::map<int, QString> codes;
    // One query fetches the codes of all surcharges. The map makes the order of its rows
    // irrelevant, and an id that the query doesn't find leaves the brackets empty.
    for (QueryRows row("SELECT mdkodId, mdkodKod FROM mdkodZVP WHERE mdkodId IN (" + ids.join(',') + ')'); row.Next();)
        codes[row.Int("mdkodId")] = row.Text("mdkodKod");
    std::vector<Node> edits;
    for (const Surcharge& surcharge : kSurcharges)
        edits.push_back(Money(surcharge.field, QStringLiteral("%1 (%2)").arg(CaptionOf(surcharge.field), codes[surcharge.mdkodId])));
    return edits;
}

}

TfrmProfese::~TfrmProfese()
{
    // The members die before the base class deletes its child widgets, so the grid has to go here,
    // while the source and the data set it shows still exist. If MakeScale never ran, the pointer
    // is null and the delete does nothing.
    srcScale_.SetDataSet(nullptr);
    delete grdScale_;
}

// Making it

bool TfrmProfese::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    // The steps go before their profession does, so that none is left pointing to a deleted row.
    FwRows().AddSubDataSet(TfwDataSet::SubKind::BeforeDelete, "DELETE FROM sabPremRad WHERE sab_saaId=#saaId#");
    Rows().AfterDelete = [](DataSet&) { ShdGlob().Lists().Refresh("professions"); };
    // Needs what the base's InitForm has made: the main rows as master, and the widget in the
    // client area that moves into the splitter.
    MakeScale();
    return true;
}

TfrmEditList::Setup TfrmProfese::GetSetup() const { return {"Profese", "saaProfese", "saaId", kProfessionColumns}; }

QString TfrmProfese::GetSQL() const { return QStringLiteral("SELECT * FROM saaProfese ORDER BY saaProfCis"); }

std::vector<Node> TfrmProfese::MakeRecordPage()
{
    return {Group("grpProfese", "Profese",
                {Whole("saaProfCis", "Číslo profese"), Text("saaProfNazev", "Název profese"), Picker("KategLook", "Kategorie"),
                    Picker("ZvLook", "Způsob výpočtu")}),
        Group("grpTarif", "Tarif",
            {Text("saaTarifStupen", "Tarifní stupeň"), Text("saaTarifTrida", "Tarifní třída"), Money("saaTarif", "Tarif Kč/hod"),
                Money("saaTarifSm", "- z toho časová složka"), Money("saaTarifPrum", "Průměrný tarif"), Money("saaProcPrem", "% prémie")}),
        Group("grpPriplatky", "Příplatky (mzdový kód)", SurchargeEdits())};
}

void TfrmProfese::MakeScale()
{
    scale_ = std::make_unique<TfwDataSet>(
        "SELECT * FROM sabPremRad ORDER BY sabMzPrem", TfwDataSetOptions{.table = "sabPremRad", .keyField = "sabID"});
    scale_->PrepareFields();
    scale_->SetMasterDataSet(&FwRows(), "sab_saaId");
    IfwDEO& scale = scale_->GetDataSet();
    scale.setObjectName("dstPremRad");
    // A step can begin only under an existing profession that isn't just being edited and whose
    // way of paying has a scale. CheckBeforePost counts on this when it skips the deletion for a
    // new profession.
    scale.BeforeInsert = [this](DataSet&) { return !Rows().IsEmpty() && !Rows().IsEditing() && HasBonusScale(MethodOf(CurrentRecord())); };
    srcScale_.SetDataSet(&scale);

    auto* const split = new TfwSplitter(&Client());
    split->setOrientation(Qt::Vertical);
    auto* const part = new QWidget(split);
    auto* const place = new QVBoxLayout(part);
    place->setContentsMargins(0, 0, 0, 0);
    grdScale_ = new TfwGrid(part);
    grdScale_->setObjectName("grdPremRad");
    place->addWidget(grdScale_);
    TfwGridView& view = grdScale_->AddView("TfwGridDBTableView", "grdPremRadView");
    AddGridColumns(view, kScaleColumns);
    view.DataController.SetDataSource(&srcScale_);
    RegisterGrids({grdScale_});
    view.OptionsData.Appending = true;
    scaleBar_ = &AddToolBar(*part);
    scaleBar_->SetGrid(grdScale_);

    QLayout& client = *Client().layout();
    // Moves the record part, until now alone in the client area, to the top of the splitter, which
    // then takes its place in the layout.
    split->insertWidget(0, client.itemAt(0)->widget());
    client.addWidget(split);
    // When the window grows, the record part gets the extra height and the scale keeps its own.
    split->setStretchFactor(0, 1);
    split->setSizes({kRecordHeight, kScaleHeight});
}

void TfrmProfese::RefreshFromMaster()
{
    TfrmEditList::RefreshFromMaster();
    scale_->Refresh();
}

// The scale has its own source and toolbar, so both are locked here in addition to what the base
// does. The cast to a reference throws if the toolbar lacks that interface.
void TfrmProfese::ApplyCalledFormState()
{
    TfrmEditList::ApplyCalledFormState();
    SetDataSourceReadOnly(srcScale_, true);
    dynamic_cast<IfwToolBarSys&>(*scaleBar_).SetReadOnly(true);
}

void TfrmProfese::FormClosing()
{
    TfrmEditList::FormClosing();
    // The scale doesn't exist yet if the base's InitForm failed and MakeScale was never reached.
    if (scale_) scale_->Close();
}

// A profession

int TfrmProfese::MethodOf(int record) const
{
    // The lookup is null as long as no way of paying is picked. That case gets a value of its own
    // instead of whatever number a null would convert to.
    const Variant code = ValueAt(record, "ZvNumKodLook");
    return code.IsNull() ? kNoWayOfPaying : int(code.ToInt());
}

// Decided for each record: the same column can be editable in one row and unused in the next,
// depending on their ways of paying.
FieldUse TfrmProfese::UseOf(const QString& field, int record) const
{
    return TakesProfessionField(MethodOf(record), field) ? FieldUse::Edited : FieldUse::None;
}

std::optional<QString> TfrmProfese::GetLookupFilter(const QString& column) const
{
    return column == "ZvLook" ? OfferedWaysOfPaying() : QString();
}

void TfrmProfese::ApplyRowRules()
{
    // The grid is missing until MakeScale has run. UpdateActionStates later reads this enabled
    // state to decide about the toolbar.
    if (grdScale_) grdScale_->setEnabled(HasBonusScale(MethodOf(CurrentRecord())));
}

bool TfrmProfese::CheckBeforePost(DataSet& profession)
{
    for (const char* field : {"saaKateg_cisId", "saaZv_cisId"})
        if (profession.Value(field).IsNull())
            return Refuse(QStringLiteral("Položka \"Kategorie\" a \"Způsob výpočtu\" musí být vyplněna!"), field);
    // A profession changed to a way of paying without a scale loses its steps here, before it is
    // posted. A new one can't have any yet.
    if (profession.State() != DataSetState::Insert && !HasBonusScale(MethodOf(CurrentRecord())))
        GetDB().Run("DELETE FROM sabPremRad WHERE sab_saaId=@id", {{"id", profession.Value("saaId")}});
    return true;
}

void TfrmProfese::RowSaved()
{
    TfrmEditList::RowSaved();
    // CheckBeforePost may have deleted steps directly in the database, which the loaded scale
    // doesn't notice by itself.
    scale_->Refresh();
    ShdGlob().Lists().Refresh("professions");
}

QString TfrmProfese::WhyKept() const
{
    return IsReferenced("saaId", Rows().Value("saaId"), {"sab_saaId"}) ? QString::fromUtf8(kIsReferenced) : QString();
}

// Actions

bool TfrmProfese::IsInScale() const { return grdScale_ && GetMainGrid() == grdScale_; }

// Enter behind the last value has begun another step of the scale: it isn't one as long as it is empty.
void TfrmProfese::SaveRecord()
{
    IfwDEO& scale = scale_->GetDataSet();
    // All three conditions matter: a step with something typed in, a changed older step, or the
    // focus in the main list lead to the ordinary save.
    if (IsInScale() && scale.State() == DataSetState::Insert && !scale.Modified())
        scale.Cancel();
    else
        TfrmEditList::SaveRecord();
}

void TfrmProfese::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    // Comes after the base has set its states, which could otherwise switch these actions on again
    // for a disabled scale.
    if (!grdScale_->isEnabled())
        for (const char* action : {"actNew", "actSave", "actCancel", "actDelete"}) scaleBar_->GetAction(action).SetEnabled(false);
}
