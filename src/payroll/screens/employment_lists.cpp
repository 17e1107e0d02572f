/*
 * Shows the kdaPracPom rows of one person in a grid and lets some of their columns be edited
 * there. A row with kdaBezPPV set counts as a position, any other as an employment, and UseOf
 * decides from that which cells can be changed. The base class builds the query, handles the row
 * buttons and reopens the rows after a save. One subclass stands below a person and also adds and
 * deletes positions; the other stands below an employment and keeps its master in step.
 * CheckBeforePost leaves notes in rate_ and tellsMaster_ for the steps that follow the post.
 */
#include "payroll/screens/employment_lists.h"
#include "controls/grid.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/lookups.h"
#include "forms/screen_controls.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "payroll/screens/shared_package.h"
#include "shell/guard.h"
#include <QScopedValueRollback>
#include <QVBoxLayout>

namespace {

// Averages of employments are nobody's business here, so they aren't read.
constexpr const char kEmploymentsSQL[] =
    "SELECT kdaId, kdaEntityId, kda_kdoId, kda_pwpId, kda_saaId, kdaHs_hsId, kda_posId, kdaAgentura_subId, kdaPpvDruh_cisId, "
    "kdaPpvDoba_cisId, kdaEsDruh_cisId, kdaSkupPrac_cisId, kdaPremieSk, kdaCisPrac, kdaPrimarniPP, kdaArchiv, kdaPozn, kdaDatVzPV, "
    "kdaDatKonPV, kdaBezPPV, CASE WHEN kdaBezPPV=1 THEN kdaPrumerPPU END AS kdaPrumerPPU, (SELECT cisPopis FROM cisCisel WHERE "
    "cisId=kdaPpvDruh_cisId) AS PPVDruh, (SELECT cisPopis FROM "
    "cisCisel WHERE cisId=kdaPpvDoba_cisId) AS PPVDoba, (SELECT cisPopis FROM cisCisel WHERE cisId=CASE WHEN kdaBezPPV=1 THEN "
    "kdaSkupPrac_cisId ELSE kdaEsDruh_cisId END) AS MimoES, dbo.acfPlatnost(kdaDatVzPV, kdaDatKonPV, #OBDOBI#) AS Platnost, CONVERT(BIT, "
    "CASE dbo.acfPlatnost(kdaDatVzPV, kdaDatKonPV, #OBDOBI#) WHEN 1 THEN 1 ELSE 0 END) AS Plati FROM kdaPracPom WHERE kda_kdoId=#OSOBA# "
    "#PODMINKA# #PLATNOST# ORDER BY kdaCisPrac";
// Wider than the Plati column, which is set for the result 1 alone: a row with the result 2 stays
// in the list but shows as not active. A primary row stays whatever its dates.
constexpr const char kStillCurrent[] = "AND (dbo.acfPlatnost(kdaDatVzPV, kdaDatKonPV, #OBDOBI#) > 0 OR kdaPrimarniPP = 1)";

constexpr const char kEmploymentButton[] = "btnPP", kPositionButton[] = "btnPM";
// The names passed to Picks are the stored key, the shared list and the texts shown. Columns that
// share a key, such as the code and the name of a position, are two views of one value and change
// together.
constexpr EditColumn kEmploymentColumns[] = {
    Band(""),
    {"kdaCisPrac", "Číslo", 70},
    {"kdaPozn", "Poznámka", 150},
    {"kdaPrimarniPP", "Primární"},
    {"kdaArchiv", "V archivu", 65},
    ButtonColumn(kEmploymentButton, "PP"),
    ValidityBand(),
    {"kdaDatVzPV", "Od"},
    {"kdaDatKonPV", "Do"},
    {"Plati", "Aktivní", 55},
    Band(""),
    ButtonColumn(kPositionButton, "PM"),
    EditColumn{"PracPozKodLook", "Kód prac.pozice", 100}.Picks("kda_pwpId", "workPlaces", "pwpCode;pwpName"),
    EditColumn{"PracPozNazevLook", "Název prac.pozice"}.Picks("kda_pwpId", "workPlaces", "pwpName;pwpCode"),
    EditColumn{"ProfCisloLook", "Číslo profese", 90}.Picks("kda_saaId", "professions", "saaProfCis;saaProfNazev"),
    EditColumn{"ProfNazevLook", "Název profese", 140}.Picks("kda_saaId", "professions", "saaProfNazev;saaProfCis"),
    EditColumn{"HSCisloLook", "Číslo HS", 70}.Picks("kdaHs_hsId", "costCentres", "hsCislo;hsNazev"),
    EditColumn{"HSNazevLook", "Název HS", 140}.Picks("kdaHs_hsId", "costCentres", "hsNazev;hsCislo"),
    EditColumn{"OrgStruNazevLook", "Pracoviště", 120}.Picks("kda_posId", "orgStructure", "posName;posCode"),
    Band(""),
    {"PPVDruh", "Druh PPV", 150},
    {"PPVDoba", "Sjednaná doba", 110},
    {"MimoES", "Mimoevidenční stav", 150},
    EditColumn{"AgenturaLook", "Agentura", 120}.Picks("kdaAgentura_subId", "agencies", "subZkracNazev"),
    {"kdaPremieSk", "Prac.lístky", 70},
    {"kdaPrumerPPU", "Tarif"},
};
constexpr const char* kEditedEverywhere[] = {"kdaCisPrac", "kdaPozn", "kdaPrimarniPP", "kdaArchiv"};
// These are added to the columns above for positions. An employment shows the same columns without
// letting them be changed here.
constexpr const char* kEditedInPositions[] = {"kdaDatVzPV", "kdaDatKonPV", kPositionButton, "kda_pwpId", "kda_saaId", "kdaHs_hsId",
    "kdaAgentura_subId", "kdaPremieSk", "kdaPrumerPPU"};

template <size_t Count> bool IsOneOf(const char* const (&names)[Count], const QString& name)
{
    return std::any_of(std::begin(names), std::end(names), [&](const char* one) { return name == one; });
}

}

TfrmOwnedList::Setup TfrmContainerPrimarniPPBase::GetSetup() const { return {"PrimarniPP", "kdaPracPom", "kdaId", kEmploymentColumns}; }

QString TfrmContainerPrimarniPPBase::GetSQL() const
{
    // The validity condition has to go in first, because it brings another #OBDOBI# that the next
    // step fills. Text put in by the last step is no longer searched for placeholders.
    return QString(kEmploymentsSQL)
        .replace("#PLATNOST#", IsOnlyNotEnded() ? kStillCurrent : "")
        .replace("#OBDOBI#", QString::number(ShdGlob().CurrentPeriod().obdId))
        .replace("#OSOBA#", KeyText(GetPersonKey()))
        .replace("#PODMINKA#", GetExtraCondition() + VisibleEmploymentsCondition());
}

bool TfrmContainerPrimarniPPBase::InitForm(const TfwParams& params)
{
    if (!TfrmOwnedList::InitForm(params)) return false;
    FwRows().AddAutoFill("kdaEntityId", AutoFill::NewKey);
    // The "PM" button needs both a list that edits positions and a form registered for wplist; if
    // either is missing, the column is hidden.
    HideColumns({kPositionButton}, !EditsPositions() || !GetForms()->HasFormCallForField("wplist"));
    return true;
}

void TfrmContainerPrimarniPPBase::ButtonPressed(const QString& column)
{
    // The use of the cell is asked first, so a button that doesn't apply to the row, such as "PP"
    // in a position, does nothing and raises no question about pending changes.
    if (UseOf(column, CurrentRecord()) != FieldUse::Edited || !CheckPendingChanges(true)) return;
    // The column is captured by value because the deferred call runs after this method has
    // returned. The key wpdummy is the one by which AcceptLookupValue recognises a chosen
    // position.
    Later(this, [this, column] {
        Guarded([&] {
            if (column == kEmploymentButton)
                RowButtonPressed();
            else
                GetForms()->CallForm(*this, FindItem("PracPozKodLook"), true, "wpdummy", "wplist");
        });
    });
}

FieldUse TfrmContainerPrimarniPPBase::UseOf(const QString& field, int record) const
{
    const bool edited = IsOneOf(kEditedEverywhere, field) || (field == kEmploymentButton && !IsPosition(record));
    return edited ? FieldUse::Edited : FieldUse::Shown;
}

bool TfrmContainerPrimarniPPBase::ApplyCallParams(const TfwParams& params, bool repeated)
{
    // Lets the list follow changes of the master. FormClosing removes the callback with the same
    // name and method, so the two calls must stay matched. A list without a container has nothing
    // to register with.
    if (Container()) Container()->Params().AddCallback("AfterMasterChange", this, &TfrmContainerPrimarniPPBase::RefreshList);
    return TfrmOwnedList::ApplyCallParams(params, repeated);
}

void TfrmContainerPrimarniPPBase::FormClosing()
{
    if (Container()) Container()->Params().RemoveCallback("AfterMasterChange", this, &TfrmContainerPrimarniPPBase::RefreshList);
    TfrmOwnedList::FormClosing();
}

void TfrmContainerPrimarniPPBase::RefreshList(Variant&)
{
    // A row that is being edited is left alone, since reopening would take the unsaved values
    // away.
    if (Rows().Active() && !Rows().IsEditing()) Rows().Reopen(true);
}

void TfrmContainerPrimarniPPBase::RowSaved() // other rows may have lost their mark, and this one has got its texts
{
    if (Rows().Active() && !Rows().IsEditing()) Rows().Reopen(true);
}

void TfrmContainerPrimarniPPBase::ActionNotify(const QString& name, const std::any& data)
{
    TfrmOwnedList::ActionNotify(name, data);
    if (name == "can_BeforePopup" && !Rows().IsEmpty()) PrepareDocumentLink(12002, Rows().Value("kdaId"));
    if (name != "can_AfterLocalize") return;
    TfwGridColumn& slips = *FindItem("kdaPremieSk");
    const bool shown = GetApp().IsBuiltInAdmin() || ShdGlob().Customer().hasWorkSlips;
    // Visibility can only be taken away here: a column that was already invisible stays so even
    // where work slips are used.
    slips.SetVisible(slips.Visible() && shown);
    slips.SetHidden(!shown);
}

bool TfrmContainerPrimarniPPBase::PrepareCalledForm(FormCall& call)
{
    // Other calls pass through untouched and still return true, which lets them go on. For this
    // one the target gets the person as its filter and the employment as the record to stand on,
    // both from the current row.
    if (call.fieldNameEnd.compare(QLatin1StringView("_kdaId"), Qt::CaseInsensitive) != 0 || Rows().IsEmpty()) return true;
    call.handler.SetMasterValue(QStringLiteral("WhereValue"), Rows().Value("kda_kdoId"));
    call.handler.SetLocateID(Rows().Value("kdaId"));
    call.handler.SetMasterValue(QStringLiteral("ShowRecord"), true);
    call.handled = true;
    return true;
}

bool TfrmContainerPrimarniPPBase::CheckBeforePost(DataSet&) { return CompleteEmployment(Rows(), QStringLiteral("číslo")); }

// Of a person

namespace {

constexpr int kFromAgency = 5, kCooperating = 6; // pPersonStatus
constexpr int kPositionKind = 10, kPositionGroup = 14; // entries of the code lists 140 and 160
constexpr const char* kMandatoryInPositions[][2] = {{"kdaDatVzPV", "Od"}, {"kda_pwpId", "Název prac.pozice"}, {"kdaHs_hsId", "Číslo HS"}};

}

void TfrmOsobaPrimarniPP::FieldChanged(Field& field)
{
    // While AcceptLookupValue copies a chosen position, the profession comes from the chosen data,
    // so it isn't looked up here.
    if (field.Name() != "kda_pwpId" || choosingPosition_) return;
    const Variant profession = ShdGlob().Lists().Get("workPlaces").GetDataSet().LookupValue("pwpId", {field.Value()}, "pwp_saaId");
    // A position without a profession leaves the one already in the row.
    if (!profession.IsNull()) Rows().SetValue("kda_saaId", profession);
}

void TfrmOsobaPrimarniPP::InitNewRow(DataSet& position)
{
    const Variant person = GetPersonKey();
    position.SetValue("kda_kdoId", person);
    // This flag makes the new row a position, and so opens the position columns in UseOf and
    // brings in the mandatory values of CheckBeforePost.
    position.SetValue("kdaBezPPV", true);
    position.SetValue("kdaArchiv", false);
    // The rows store ids, so the entry numbers are translated through their code lists first.
    position.SetValue("kdaPpvDruh_cisId", ShdGlob().FindCodeListId(140, kPositionKind));
    position.SetValue("kdaSkupPrac_cisId", ShdGlob().FindCodeListId(160, kPositionGroup));
    position.SetValue("kdaPremieSk", 1);
    position.SetValue("kdaCisPrac", MasterValue("kdoOsCis"));
    // The first row of a person becomes the primary one; if a primary employment exists, the new
    // position starts without the mark.
    position.SetValue("kdaPrimarniPP", !HasPrimaryEmployment(person));
}

bool TfrmOsobaPrimarniPP::CanAdd() const
{
    const qint64 status = MasterValue("kdo_ppsId").ToInt();
    return status == kFromAgency || status == kCooperating;
}

void TfrmOsobaPrimarniPP::UpdateActionStates()
{
    TfrmContainerPrimarniPPBase::UpdateActionStates();
    // Must follow the base call, which sets the states anew. Employments can't be deleted from
    // here, and DeleteRecord checks the same condition again.
    if (!IsPosition(CurrentRecord())) ToolBar().GetDeleteAction().SetEnabled(false);
}

FieldUse TfrmOsobaPrimarniPP::UseOf(const QString& field, int record) const
{
    return IsPosition(record) && IsOneOf(kEditedInPositions, field) ? FieldUse::Edited : TfrmContainerPrimarniPPBase::UseOf(field, record);
}

bool TfrmOsobaPrimarniPP::CheckBeforePost(DataSet& row)
{
    if (row.Value("kdaBezPPV").ToBool()) {
        QStringList missing;
        // Gathers every missing value before refusing, so the user gets one message with the
        // captions of all of them.
        for (const auto& [field, caption] : kMandatoryInPositions)
            if (row.Value(field).IsNull()) missing.append(QString::fromUtf8(caption));
        if (!missing.isEmpty()) return Refuse(MissingValuesText(missing));
        // Kept for AfterPostHook, because the query yields the rate as a computed column and not
        // as a plain one.
        rate_ = row.Value("kdaPrumerPPU");
        // A value of 1 stays even without a rate. Otherwise the rate decides: 2 with a rate of 150
        // becomes 1, and 2 with a rate of 0 becomes 0.
        if (row.Value("kdaPremieSk").ToInt() != 1) row.SetValue("kdaPremieSk", rate_.ToDouble() > 0 ? 1 : 0);
    }
    return TfrmContainerPrimarniPPBase::CheckBeforePost(row);
}

// A column that isn't read for everybody is written by nobody else.
void TfrmOsobaPrimarniPP::AfterPostHook(DataSet& row)
{
    // Without this condition, saving the note of an employment would overwrite its average with
    // whatever rate_ last held.
    if (row.Value("kdaBezPPV").ToBool())
        GetDB().Run("UPDATE kdaPracPom SET kdaPrumerPPU=@rate WHERE kdaId=@id", {{"rate", rate_}, {"id", row.Value("kdaId")}});
}

void TfrmOsobaPrimarniPP::DeleteRecord()
{
    // A row not yet saved has nothing in the database to delete, so the base class deals with it.
    if (Rows().State() == DataSetState::Insert) return TfrmContainerPrimarniPPBase::DeleteRecord();
    if (IsPosition(CurrentRecord()) && CheckPendingChanges(true) && DeleteEmployment(int(Rows().Value("kdaId").ToInt())))
        Rows().Reopen(true);
}

void TfrmOsobaPrimarniPP::RowButtonPressed()
{
    // The call name ends in _kdaId, which PrepareCalledForm answers with the person and the
    // employment of this row.
    if (!Rows().IsEmpty()) GetForms()->CallForm(*this, FindItem("kdaCisPrac"), false, "kdaId", "_kdaId");
}

bool TfrmOsobaPrimarniPP::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    if (!ConfirmValidItem(data)) return false;
    if (keyField != "wpdummy") return TfrmContainerPrimarniPPBase::AcceptLookupValue(data, keyField, check);
    if (!Rows().IsEditing() && !Rows().Edit()) return false;
    // Set before the first SetValue, since that one triggers FieldChanged. The rollback restores
    // the flag however the method is left.
    const QScopedValueRollback choosing(choosingPosition_, true);
    for (const auto& [field, source] : {std::pair("kda_pwpId", "pwpID"), {"kda_saaId", "saaID"}, {"kdaHs_hsId", "hsID"}})
        Rows().SetValue(field, data.GetFieldValue(source));
    return true;
}

// Below an employment

void TfrmPracPomerPrimarniPP::RefreshFromMaster()
{
    TfrmContainerPrimarniPPBase::RefreshFromMaster();
    // Puts the list on the employment that the master shows; a master record without a key yet
    // leaves the position as it is.
    if (const Variant employment = MasterValue("kdaId"); !employment.IsNull()) Rows().Locate("kdaId", {employment});
}

void TfrmPracPomerPrimarniPP::UpdateActionStates()
{
    TfrmContainerPrimarniPPBase::UpdateActionStates();
    ToolBar().GetDeleteAction().SetEnabled(false);
}

bool TfrmPracPomerPrimarniPP::CheckBeforePost(DataSet& row)
{
    if (!TfrmContainerPrimarniPPBase::CheckBeforePost(row)) return false;
    const Field& number = row.FieldByName("kdaCisPrac");
    // Noted before the post, because RowSaved reopens the rows before it looks at the flag.
    tellsMaster_ = IsPrimaryChanged(row) || number.IsChanged();
    return true;
}

void TfrmPracPomerPrimarniPP::RowSaved()
{
    TfrmContainerPrimarniPPBase::RowSaved();
    // The flag is cleared as it is read, so a later save that changes neither value doesn't
    // refresh the master again.
    if (std::exchange(tellsMaster_, false)) RefreshMaster();
}

void TfrmPracPomerPrimarniPP::RowButtonPressed()
{
    DataSet* const master = Container() ? Container()->GetMasterDataSet() : nullptr;
    if (!master || Rows().IsEmpty() || master->Value("kdaId") == Rows().Value("kdaId")) return;
    // Moves the master to the chosen employment. If the master can't find it, the list returns to
    // the master's own: with the master on 7 and a failed search for 9, the list goes back to 7.
    if (!master->Locate("kdaId", {Rows().Value("kdaId")})) Rows().Locate("kdaId", {master->Value("kdaId")});
}
