/*
 * Edits one employment together with data of the person who holds it. Handlers hung on the fields
 * fill in what follows from a chosen person, number or position. ShowRecord sets which pages and
 * editors are open, so it has to run after a record is loaded, begun, cancelled or reloaded.
 * Saving checks the row, stores it and reads it again when it was new or the primary employment
 * has changed. In a stored row, fields written by requests may be locked, and the buttons beside
 * them follow the same rule.
 */
#include "payroll/screens/employment_edit.h"
#include "base/formats.h"
#include "controls/control_data.h"
#include "controls/page_control.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/lookups.h"
#include "payroll/registers/birth_numbers.h"
#include "payroll/registers/employment_record.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/vacations.h"
#include "personnel/requests.h"
#include "shell/guard.h"
#include <QScopedValueRollback>

namespace {

constexpr const char* kFirstPage = "tabPPV";
constexpr const char* kPersonPages[] = {"tabPojisteni", "tabDan", "tabOdbory"}; // they show the person of a stored row
// They belong to the person and are changed on his primary employment only.
constexpr const char* kOfPrimary[] = {"grpJMHZkdoOsobaID", "grpDan", "grpSlevy", "grpZdravotniZdrPojLook", "grpZdravotnikdoRodCisZp",
    "grpZdravotniZvVZPLook", "grpSocialniZvSOZLook", "grpSocialnikdoCisloPojSZ", "grpSocialnikdoCisloCiziPoj",
    "grpSocialniKodSlevySozLook"};

constexpr char kWhyLocked[] = "Mění se jen žádostí: „Změna pracovního poměru“ nebo „Ukončení pracovního poměru“.";

}

std::unique_ptr<TfwDataSet> TfrmPracPomerEdit::MakeDataSet()
{
    auto data = MakeEmploymentDataSet();
    // The handlers are set at each opening of the data, because HookFields finds the fields by
    // name in the opened set.
    data->GetDataSet().AfterOpen = [this](DataSet&) { HookFields(); };
    data->GetDataSet().AfterPost = [this](DataSet&) { TellContainer(); };
    return data;
}

void TfrmPracPomerEdit::HookFields()
{
    Data().FieldByName("kda_kdoId").OnChange = [this](Field&) { FollowPerson(Data()); };
    Data().FieldByName("kdaCisPrac").OnChange = [this](Field&) { FollowEmploymentNumber(Data()); };
    Data().FieldByName("kda_pwpId").OnChange = [this](Field&) {
        // AcceptLookupValue writes the position along with two fields that belong to it. Following
        // the position in the middle of that would work on a half-filled row, so it is held back
        // by the flag.
        if (!choosingPosition_) FollowWorkPosition(Data());
    };
    Data().FieldByName("RodCisloLook").OnGetText = [](const Field&, const Variant& value, QString& text, bool) {
        text = FormatRodneCislo(value.ToText());
    };
}

DataSource* TfrmPracPomerEdit::FindSource(const QString& name) { return ShdGlob().Lists().Source(name); }

// Nothing of the place of work: who takes somebody on chooses a position, and what he finds filled in would be kept in its stead.
QStringList TfrmPracPomerEdit::SharedFields() const
{
    return {"kdaPPVDruh_cisId", "kdaPPVDoba_cisId", "kdaSkupPrac_cisId", "kdaSmeny_cisId", "kdaPdDruh_cisId", "kdaDruhCinSoz_cisId",
        "kda_icseKod", "kda_ckspKod", "kdaPracoviste_adrId", "kdaMisto", "kda_pkaId", "kdaAgentura_subId", "kdaZakazka", "kdaPremieSk",
        "kdaPdRozvrh", "kdaPdSkut", "kdaPdZakon", "kdaDovPocTydnu"};
}

bool TfrmPracPomerEdit::InitEditForm()
{
    if (!TfwRecordForm::InitEditForm()) return false;
    auto& pages = *findChild<TfwPageControl*>();
    pages.SetActivePage(&RequireControl<TfwTabSheet>(*this, kFirstPage));
    // The handler is set after the first page has been activated, so that this switch is not put
    // to LeavePage.
    pages.OnPageChanging = [this](TfwPageControl&, TfwTabSheet& next) { return LeavePage(next); };
    return true;
}

// The person's own data can be seen once the row is stored; where something is missing, the user is told and stays.
bool TfrmPracPomerEdit::LeavePage(QWidget& next)
{
    const bool ofPerson =
        std::any_of(std::begin(kPersonPages), std::end(kPersonPages), [&](const char* page) { return next.objectName() == page; });
    // A page that does not show the person, or a row already stored, needs no saving first.
    if (!ofPerson || !IsInserting()) return true;
    Guarded([this] {
        if (PostFocusedEditor()) Host().SaveRecord();
    });
    // The state of the row is asked instead of the result of the save. Whether an editor, a check
    // or an error stopped it, the row is still new and the user stays on his page.
    if (IsInserting()) return false;
    FocusFirstEditor(next); // it was disabled when the page opened
    return true;
}

void TfrmPracPomerEdit::TellContainer()
{
    if (!Host().Container()) return;
    // This is called from AfterPost, while the saving is still under way. The callbacks are put
    // off so that listeners do not start their own work in the middle of it.
    Later(this, [this] { Guarded([this] { Host().Container()->FireCallbacks(QStringLiteral("AfterMasterChange")); }); });
}

// Showing a record

void TfrmPracPomerEdit::MakeReadOnly(const char* control, bool readOnly)
{
    RequireControl<CustomEdit>(*this, control).OwnProperties().ReadOnly = readOnly;
}

void TfrmPracPomerEdit::ShowRecord()
{
    if (!Data().Active() || Data().IsEmpty()) return;
    const bool hasPerson = !Data().Value("kdoId").IsNull(); // not when he works elsewhere by now, where the user may not see him
    // Both conditions are needed: on a secondary employment the person's pages can be opened, but
    // the controls in kOfPrimary stay disabled.
    const bool ofPrimary = hasPerson && Data().Value("kdaPrimarniPP").ToBool();
    for (const char* page : kPersonPages) Enable(page, hasPerson);
    for (const char* control : kOfPrimary) Enable(control, ofPrimary);
    // The person can be chosen only while the row is new; a stored employment keeps its owner.
    for (const char* control : {"OsCisloLook", "CeleJmenoLook"}) MakeReadOnly(control, !IsInserting());
    LeaveToRequests(!IsInserting() && AreChangesLeftToRequests());
    // This must follow LeaveToRequests, which sets ReadOnly in both directions and could open
    // these two editors again.
    if (ShdGlob().PositionFixesCostCentre())
        for (const char* control : {"grpPracMistoPmCisloLook", "grpPracMistoPmNazevLook"}) MakeReadOnly(control, true);
    RequireControl<CustomEdit>(*this, "grpZdravotniStavZapoctu")
        .SetEditValue(IsInserting() ? QString() : InsurerState(Data().Value("kda_kdoId"), Data().Value("kdoCisloZP_subId")));
}

// What requests write is locked; each editor says why.
void TfrmPracPomerEdit::LeaveToRequests(bool leave)
{
    for (CustomEdit* const edit : DescendantsOf<CustomEdit>(*this)) {
        const Field* const field = edit->Binding() ? edit->Binding()->GetField() : nullptr;
        // A lookup field is judged by its key fields, because a request writes the key and not the
        // text shown. Editors without a bound field are passed over.
        if (!field || !IsWrittenByRequests(field->Kind() == FieldKind::Lookup ? field->KeyFields : field->Name())) continue;
        // The value is written for unlocking too, since the same editors serve a locked stored row
        // and then a new one.
        edit->OwnProperties().ReadOnly = leave;
        edit->setToolTip(leave ? QString(kWhyLocked) : QString());
    }
    LockButtons();
    RequireControl(*this, kLeftToRequests).setVisible(leave);
}

void TfrmPracPomerEdit::LockButtons()
{
    Enable("grpNarokDovbtnPrepocet", !isReadOnly_);
    // The state is worked out here, not passed in, because SetReadOnly calls this as well. In a
    // writable form with a stored row left to requests, the recount button is enabled while the
    // two position buttons are not.
    const bool isLeft = !IsInserting() && AreChangesLeftToRequests();
    for (const char* const button : {"grpPracMistobtnCall", "grpPracMistobtnDelete"})
        if (QWidget* const found = FindControl(*this, button)) found->setEnabled(!isReadOnly_ && !isLeft);
}

void TfrmPracPomerEdit::SetReadOnly(bool readOnly)
{
    TfwRecordForm::SetReadOnly(readOnly);
    // The flag is kept because ShowRecord sets the buttons again for the next record, through
    // LeaveToRequests.
    isReadOnly_ = readOnly;
    LockButtons();
}

bool TfrmPracPomerEdit::LoadRecord(const TfwParams& params)
{
    ShdGlob().Lists().Refresh("taxReliefs"); // other windows change them
    if (!TfwRecordForm::LoadRecord(params)) {
        FwMessageDlg(InLanguage("Upravovaný záznam nebyl nalezen.", "Editing record not found."), DialogType::Error);
        return false;
    }
    ShowRecord();
    return true;
}

bool TfrmPracPomerEdit::NewRecord(const TfwParams& params)
{
    if (!TfwRecordForm::NewRecord(params)) return false;
    findChild<TfwPageControl*>()->setCurrentIndex(0);
    ShowRecord();
    Later(this, [this] { RequireControl<CustomEdit>(*this, "OsCisloLook").Input()->setFocus(); });
    return true;
}

bool TfrmPracPomerEdit::SaveRecord(TfwSaveInfo& info)
{
    // The focused editor is posted first, so that a value still being typed gets into the row
    // before it is checked.
    if (!PostFocusedEditor()) return false;
    // Nothing to store counts as success.
    if (!Data().IsEditing()) return true;
    if (!CheckEmployment(Data())) return false;
    // Both facts are taken before the save, because afterwards the row is no longer new and its
    // changes can no longer be told. The second also goes into info.reload for the caller.
    const bool wasNew = IsInserting();
    const bool isPrimaryChanged = info.reload = IsPrimaryChanged(Data());
    if (!TfwRecordForm::SaveRecord(info)) return false;
    ShdGlob().Lists().Refresh("employments");
    if (!wasNew && !isPrimaryChanged) return true;
    TfwParams saved; // now with the person's columns
    saved.SetValue(QStringLiteral("ID"), GetKeyValue());
    // The base class is called directly, which avoids the message of this class's LoadRecord. If
    // the row cannot be read again the result is still true, since it has been stored.
    if (TfwRecordForm::LoadRecord(saved)) ShowRecord();
    return true;
}

void TfrmPracPomerEdit::CancelRecord()
{
    // This has to be read before the cancel, which ends the inserting.
    const bool wasNew = IsInserting();
    TfwRecordForm::CancelRecord();
    ShowRecord();
    if (!wasNew) return;
    Later(this, [this] { // back to the list, unless he has already begun another one
        // The conditions are tested when the postponed call runs, not when it is planned, so a
        // record begun in the meantime is not left.
        if (Host().ViewerFlag() && !IsInserting() && !IsEditing()) Guarded([this] { Host().SwitchPage(0); });
    });
}

// Called forms

void TfrmPracPomerEdit::CallForm(QObject* control, const char* keyField, const char* call, bool choose)
{
    GetForms()->CallForm(*this, control, choose, keyField, call);
}

bool TfrmPracPomerEdit::PrepareCalledForm(FormCall& call)
{
    const auto is = [&](const char* end) { return call.fieldNameEnd.compare(QLatin1StringView(end), Qt::CaseInsensitive) == 0; };
    const Variant person = GetFieldValue("kda_kdoId");
    // Other fields leave handled false. A call ending in _kdoId gets only the record to stand on,
    // _kdzpId only the person as a filter, and _pieId both.
    call.handled = is("_kdoId") || is("_kdzpId") || is("_pieId");
    if (is("_kdoId")) call.handler.SetLocateID(person);
    if (is("_kdzpId") || is("_pieId")) call.handler.SetMasterValue(QStringLiteral("WhereValue"), person);
    if (is("_pieId")) call.handler.SetLocateID(GetFieldValue("kdoPT_pieId"));
    return true;
}

bool TfrmPracPomerEdit::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    if (!ConfirmValidItem(data)) return false;
    // The key wpdummy is not a field of the row. It marks a chosen position, from which three
    // fields are filled at once.
    if (keyField != "wpdummy") return TfwRecordForm::AcceptLookupValue(data, keyField, check);
    if (!Data().IsEditing() && !Data().Edit()) return false;
    // The flag returns to its former value however the function is left, even by an exception.
    const QScopedValueRollback choosing(choosingPosition_, true);
    for (const auto& [field, source] : {std::pair("kda_pwpId", "pwpID"), {"kda_saaId", "saaID"}, {"kdaHs_hsId", "hsID"}})
        Data().SetValue(field, data.GetFieldValue(source));
    return true;
}

// Buttons

void TfrmPracPomerEdit::ShowInsurerChanges(CustomEdit& edit)
{
    CallForm(&edit, "kdzpId", "_kdzpId", false);
    const TfwMDIForm* const changes = GetActiveMDIForm();
    // If the host is still the active form, no other window has opened and there is nothing to
    // wait for.
    if (changes == &Host()) return;
    connect(changes, &QObject::destroyed, this, [this] { // the person may be insured elsewhere now
        Guarded([this] {
            // Rows are read again only when no edit is open, so that unsaved changes are not lost.
            // ShowRecord runs in both cases and renews the state of the insurer.
            if (!IsInserting() && !IsEditing()) Host().RefreshData(true);
            ShowRecord();
        });
    });
}

void TfrmPracPomerEdit::ClearPosition()
{
    if (FwMessageDlg(QStringLiteral("Opravdu chcete zrušit pracovní zařazení"), DialogType::Confirmation, mbYesNo) != DialogResult::Yes)
        return;
    // Unlike the choice of a position, this is done with the flag down, so FollowWorkPosition
    // reacts to the emptied field. The row stays in editing until it is saved.
    if (Data().IsEditing() || Data().Edit()) Data().SetValue("kda_pwpId", {});
}

void TfrmPracPomerEdit::RecountVacation()
{
    // The editor is posted before the question, so the recount works with what was typed last; a
    // refused value ends it without asking.
    if (PostFocusedEditor() && FwMessageDlg(QStringLiteral("Přepočítat nárok?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes)
        KontrolaNarokuDovolene(Data());
}
