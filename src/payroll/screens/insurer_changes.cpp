#include "payroll/screens/insurer_changes.h"
#include "base/texts.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr EditColumn kChangeColumns[] = {
    Band("Parametry hlášení"),
    EditColumn{"OsCisloLook", "Osobní číslo", 85}.Picks("kdzp_kdoId", "persons", "kdoOsCis").ReadOnly(),
    EditColumn{"JmenoLook", "Jméno", 160}.Picks("kdzp_kdoId", "persons", "kdoInternalName").ReadOnly(),
    EditColumn{"ZdrPojLook", "Zdravotní pojišťovna", 330}.Picks("kdzpCisloZP_subId", "insurers", "CisNazPoj"),
    EditColumn{"VZPKodLook", "Kód", 45}.Picks("kdzpKodVzp_cisId", "codes", "cisKod;cisPopis"),
    EditColumn{"VZPTxtLook", "Text", 210}.Picks("kdzpKodVzp_cisId", "codes", "cisPopis").Beside(),
    {"kdzpCisPoj", "Číslo pojištěnce", 105},
    {"kdzpDatOd", "Datum změny", 95},
    Band("Stav hlášení"),
    {"kdzpKOdeslani", "K odeslání", 75},
    {"kdzpOdeslano", "Odesláno", 75},
    {"kdzpDtOdeslani", "Dt.Odeslaní", 95},
    {"kdzpPozn", "Pozn", 170},
};

}

TfrmOwnedList::Setup TfrmZmenyZdrPojBase::GetSetup() const { return {"ZmenyZP", "kdZmenyPoj", "kdzpId", kChangeColumns}; }

void TfrmZmenyZdrPojBase::MakeLists() { AddList("codes", CodeListSQL(250, QStringLiteral("cisKod")), "cisId"); }

FieldUse TfrmZmenyZdrPojBase::UseOf(const QString& field, int record) const
{
    const bool isTold = field == "kdzpCisloZP_subId" || field == "kdzpKodVzp_cisId" || field == "kdzpDatOd";
    return isTold && IsSent(record) ? FieldUse::Shown : FieldUse::Edited;
}

bool TfrmZmenyZdrPojBase::IsSent(int record) const
{
    const bool isTyped = record == CurrentRecord() && Rows().IsEditing(); // what he ticks now, he may take back
    return (isTyped ? Rows().FieldByName("kdzpOdeslano").OldValue() : ValueAt(record, "kdzpOdeslano")).ToBool();
}

namespace {

bool IsUpdateWanted()
{
    return FwMessageDlg(QStringLiteral("Aktualizovat údaje osoby?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
}

}

bool TfrmZmenyZdrPojBase::AskBeforePost(DataSet& change)
{
    update_ = FindInsuredPersonUpdate(change);
    if (update_ && !IsUpdateWanted()) update_ = {};
    return true;
}

bool TfrmZmenyZdrPojBase::CheckBeforePost(DataSet& change)
{
    if (const QStringList missing = MissingOfChange(change); !missing.isEmpty())
        return Refuse("Nejsou vyplněny povinné údaje ! (" + missing.join(", ") + ')');
    NoteInsuredPersonUpdate(change, update_);
    return true;
}

void TfrmZmenyZdrPojBase::AfterPostHook(DataSet&)
{
    if (!update_) return;
    UpdateInsuredPerson(update_);
    RefreshMaster();
}

void TfrmZmenyZdrPojBase::DeleteRecord()
{
    const std::vector<int> chosen = IsInserting() ? std::vector<int>() : View().DataController.SelectedRecords();
    const auto sent = std::ranges::count_if(chosen, [this](int record) { return IsSent(record); });
    if (sent > 0
        && !ConfirmRisk(chosen.size() == 1 ? QStringLiteral("Pojišťovna už toto oznámení má. Smazat ho přesto?")
                                           : FillText("Pojišťovna už má %d z vybraných oznámení. Smazat je přesto?", {int(sent)})))
        return;
    withdrawn_.clear();
    const int before = Rows().RecordCount();
    TfrmOwnedList::DeleteRecord();
    const auto former = [](const WrittenInsurance& written) { return bool(FindFormerInsurance(written)); };
    if (Rows().RecordCount() == before || std::ranges::none_of(withdrawn_, former) || !IsUpdateWanted()) return;
    for (const WrittenInsurance& written : withdrawn_) UpdateInsuredPerson(FindFormerInsurance(written)); // one may lead to the next
    RefreshMaster();
}

bool TfrmZmenyZdrPojBase::DeleteCurrentRecord()
{
    const std::optional<WrittenInsurance> written = IsInserting() ? std::nullopt : GetWrittenInsurance(Rows());
    if (!TfrmOwnedList::DeleteCurrentRecord()) return false;
    if (written) withdrawn_.push_back(*written);
    return true;
}

// Of a person

bool TfrmOsobaZdrPoj::InitForm(const TfwParams& params)
{
    if (!TfrmZmenyZdrPojBase::InitForm(params)) return false;
    HideColumns({"OsCisloLook", "JmenoLook", "kdzpKOdeslani"});
    return TakePerson(params);
}

void TfrmOsobaZdrPoj::InitNewRow(DataSet& change)
{
    const Variant key = GetPersonKey();
    const InsuredPerson person = GetInsuredPerson(key);
    change.SetValue("kdzp_kdoId", key);
    change.SetValue("kdzpCisloZP_subId", person.insurer);
    change.SetValue("kdzpCisPoj", person.number);
}
