/*
 * Edits the piece-work earnings of groups, one profession at a time. The choice in cboMaster_
 * becomes profession_, which filters the query and is written into each new row. ChooseProfession
 * changes it only after pending changes are posted; RefreshFromMaster then starts the defaults
 * afresh from the last row, and each posted row renews them. Rows of cost centres that the user
 * may not see are neither listed nor accepted.
 */
#include "payroll/monthly/group_earnings.h"
#include "controls/custom_edit.h"
#include "controls/grid.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/monthly/piece_work.h"
#include "payroll/registers/visible_people.h"
#include "shell/guard.h"

namespace {

constexpr char kGroupTotal[] = "KolCelkem", kGroupOrder[] = "mdvZakazka";
constexpr PlaceFields kGroupPlace = {"mdv_hsId", "mdv_saaId", kGroupOrder};

// Takes codes 20 to 29 and 40 to 49: 27 / 10 floors to 2 and is listed, 34 gives 3 and isn't.
constexpr char kSharingProfessionsSQL[] =
    "SELECT P.* FROM saaProfese P, cisCisel C WHERE P.saaZv_cisId=C.cisId AND FLOOR(C.cisNumKod/10) IN (2,4) ORDER BY saaProfNazev";

constexpr EditColumn kGroupEarningsColumns[] = {
    Band("Hospodářské středisko"),
    EditColumn{"CisHSLook", "Číslo", 60}.Picks("mdv_hsId", "costCentres", "hsCislo;hsNazev"),
    EditColumn{"HSLook", "Název", 200}.Picks("mdv_hsId", "costCentres", "hsNazev").Beside(),
    Band(""),
    EditColumn{kGroupOrder, "Zakázka", 100}.Learns(),
    Band("Kolektivní výdělek"),
    {"mdvSazba", "Sazba", 90},
    {"mdvVykon", "Výkon", 90},
    EditColumn{kGroupTotal, "Celkem", 100}.ReadOnly(),
};

const TfwStyle kSharedTotal{.Color = QColor(Qt::lightGray), .TextColor = {}, .Bold = {}};

}

TfrmKolVyd::~TfrmKolVyd()
{
    delete cboMaster_; // it reads the professions
}

TfrmEditList::Setup TfrmKolVyd::GetSetup() const
{
    return {.name = "Master", .table = "mdVydelky", .keyField = "mdvID", .columns = kGroupEarningsColumns};
}

QString TfrmKolVyd::GetSQL() const
{
    return QStringLiteral("SELECT * FROM mdVydelky WHERE mdvTyp=%1 AND mdv_saaId=%2").arg(int(PieceWorkKind::OfGroup)).arg(profession_)
        + OfVisibleCentres("mdv_hsId");
}

bool TfrmKolVyd::CheckBeforePost(DataSet& row)
{
    return IsVisibleCentre(row.Value(kGroupPlace.costCentre)) || Refuse(QString::fromUtf8(kNotYourCentre), kGroupPlace.costCentre);
}

void TfrmKolVyd::AddFields(TfwDataSet& rows) { AddPieceWorkTotal(rows, kGroupTotal); }

bool TfrmKolVyd::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    GoOnBehind(kGroupTotal);
    // The order is the only column under its band, so hiding the band hides it.
    FindItem(kGroupOrder)->Band()->Visible = TakesPieceWorkOrders();
    professions_ = std::make_unique<TfwDataSet>(kSharingProfessionsSQL, TfwDataSetOptions{.keyField = "saaID", .editable = false});
    srcProfessions_.SetDataSet(&professions_->GetDataSet());
    ChoiceBar bar(Client(), [this](const QString&) { return &srcProfessions_; });
    cboMaster_ = bar.Add("Profese", Lookup("cboMaster", {}, "professions", "saaID", "saaProfNazev;saaProfCis"), 320);
    bar.Finish();
    // Posts the open row on entering the choice, before another profession can be picked.
    cboMaster_->OnEnter = [this](CustomEdit&) { CheckPendingChanges(false); };
    cboMaster_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ChooseProfession(); }); };
    return true;
}

bool TfrmKolVyd::ApplyCallParams(const TfwParams& params, bool repeated)
{
    professions_->Refresh();
    // The first profession is taken only while none is chosen, so a repeated call keeps the user's
    // choice.
    if (profession_ == 0 && !professions_->IsEmpty()) profession_ = int(professions_->GetDataSet().Value("saaID").ToInt());
    if (profession_ != 0) cboMaster_->SetEditValue(profession_);
    return TfrmEditList::ApplyCallParams(params, repeated);
}

// A row that can't be posted keeps the profession it belongs to.
void TfrmKolVyd::ChooseProfession()
{
    const int chosen = int(cboMaster_->EditValue().ToInt());
    // Also ends the calls that come from setting the editor to profession_, here on a refusal or
    // in ApplyCallParams, without reading the rows again.
    if (chosen == profession_) return;
    if (!CheckPendingChanges(false)) {
        cboMaster_->SetEditValue(profession_);
        return;
    }
    profession_ = chosen;
    RefreshFromMaster();
    UpdateToolbar();
}

void TfrmKolVyd::RefreshFromMaster()
{
    TfrmEditList::RefreshFromMaster();
    View().MissingChoice = profession_ != 0 ? QString() : QStringLiteral("Vyberte profesi.");
    defaults_ = {};
    if (Rows().IsEmpty()) return;
    // LearnDefaults reads the current row, so the last one has to be current first. If its cost
    // centre is 5, the next new row starts with 5.
    View().Controller.GoToLast();
    LearnDefaults(defaults_, Rows(), kGroupPlace);
}

void TfrmKolVyd::InitNewRow(DataSet& row)
{
    row.SetValue("mdvTyp", int(PieceWorkKind::OfGroup));
    // The profession comes from the choice, not from the defaults, or the new row could fall
    // outside the query's filter.
    row.SetValue(kGroupPlace.profession, profession_);
    row.SetValue(kGroupPlace.costCentre, defaults_.costCentre);
    row.SetValue(kGroupPlace.order, defaults_.order);
}

bool TfrmKolVyd::IsWorthless(const DataSet& row) const { return IsNewWithoutPieceWork(row); }

void TfrmKolVyd::AfterPostHook(DataSet& row) { LearnDefaults(defaults_, row, kGroupPlace); }

const TfwStyle* TfrmKolVyd::StyleOf(int, const TfwGridColumn& column) const
{
    return column.FieldName() == kGroupTotal ? &kSharedTotal : nullptr;
}

void TfrmKolVyd::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    // Without a profession a row would belong to none, so editing is switched off after the base
    // has set its own states. The list is still null until InitForm makes it.
    if (professions_ && !professions_->IsEmpty()) return;
    for (const char* action : {"actNew", "actSave", "actCancel", "actDelete"}) ToolBar().GetAction(action).SetEnabled(false);
}
