/*
 * A grid of people with their payslip address and PDF password, of which just the last three
 * columns can be edited. Passwords are stored encrypted: PdfPasswordCell turns them into dots or
 * readable text for display and encrypts what is typed. MakePasswords fills in generated ones for
 * the selected rows, and ApplyRowRules refills the list of offered addresses when the current
 * person changes. isBusy_ holds that refill back while MakePasswords walks through the rows.
 */
#include "reports/printing/mail_people.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "controls/mask_edit.h"
#include "core/db.h"
#include "forms/screen_controls.h"
#include "payroll/registers/visible_people.h"
#include "reports/mailing/payslip_lists.h"
#include "reports/mailing/pdf_passwords.h"

namespace {

constexpr char kEmail[] = "kdoVPEmail", kPassword[] = "kdoHeslo4PDF";

constexpr EditColumn kPeopleColumns[] = {
    Band("Zaměstnanci"),
    EditColumn{"oswOsCis", "Osobní číslo", 80}.ReadOnly(),
    EditColumn{"oswInternalName", "Jméno", 180}.ReadOnly(),
    EditColumn{"oswStatus", "Status", 90}.ReadOnly(),
    EditColumn{"kdaDatVZPV", "PPV od"}.ReadOnly(),
    EditColumn{"kdaDatKonPV", "PPV do"}.ReadOnly(),
    EditColumn{"hsCislo", "Číslo HS", 65}.ReadOnly(),
    EditColumn{"hsNazev", "Název HS", 140}.ReadOnly(),
    Band("Výplatní pásky e-mailem"),
    {"kdoVPSend", "Odesílat", 65},
    {kEmail, "E-mail", 260},
    {kPassword, "Heslo", 110},
};

}

// Dots, but the password itself while it is edited.
class PdfPasswordCell final : public TfwMaskEditProperties {
public:
    PdfPasswordCell() { MaxLength = 40; } // encrypted it is more than twice as long
    // The number of dots is fixed, so it doesn't give away the password's length. An empty cell
    // stays blank, which tells people without a password from the others.
    QString DisplayText(const Variant& stored, const ValueContext& context) const override
    {
        if (stored.IsEmpty()) return {};
        return context.focused ? ReadablePdfPassword(stored.ToText()) : QString(6, QChar(0x2022));
    }
    // The stored value changes just when the typed text differs from the readable password. With
    // "abc" stored, " abc " is trimmed and the old value kept; an emptied cell gives null. A
    // password that can't be read reads as empty, so leaving its cell blank keeps it instead of
    // erasing it.
    bool ReadText(const QString& text, Variant& value, QString&, const ValueContext& context) const override
    {
        const QString typed = text.trimmed();
        const Variant before = context.field ? context.field->Value() : Variant();
        if (typed != ReadablePdfPassword(before.ToText()))
            value = typed.isEmpty() ? Variant() : Variant(StoredPdfPassword(typed));
        else
            value = before;
        return true;
    }
};

MailPeople::MailPeople(TfwMDIForm& form)
    : EditedGrid(form)
    , password_(std::make_unique<PdfPasswordCell>())
{
}

MailPeople::~MailPeople() { delete GetGrid(); } // before what its cells are painted with

EditedGrid::Setup MailPeople::GetSetup() const { return {"VyberOsob", "kdOsoba", "kdoId", kPeopleColumns}; }

QString MailPeople::GetSQL() const { return MailSettingsSQL(); }

void MailPeople::SetUp()
{
    View().OptionsSelection.MultiSelect = true;
    FwRows().SetAutoCreateUpdateUser({}, {}, "kdoWhoUpdated", "kdoWhenUpdated");
    FindItem(kEmail)->SetPropertiesClass("TfwComboBoxProperties");
    FindItem(kPassword)->GetProperties().Find("EchoMode")->Set("eemPassword"); // for whatever doesn't ask the cell
    // The grid gets a bare pointer, and password_ remains the owner; that is why the destructor
    // deletes the grid first.
    FindItem(kPassword)->OnGetProperties = [this](TfwGridColumn&, int) { return password_.get(); };
}

// A row is posted just for a person whom the user may see; otherwise Refuse gives the reason.
bool MailPeople::CheckBeforePost(DataSet& person)
{
    return IsVisiblePerson(person.Value("kdoId")) || Refuse(QStringLiteral("Osoba nebyla nalezena."));
}

void MailPeople::ApplyRowRules()
{
    const Variant person = ValueAt(CurrentRecord(), "kdoId");
    // offeredFor_ spares the query when the current person is still the same, for example when
    // another cell of the row is entered.
    if (isBusy_ || person.IsSame(offeredFor_)) return;
    offeredFor_ = person;
    auto& email = dynamic_cast<TfwComboBoxProperties&>(FindItem(kEmail)->GetProperties());
    // Emptied first, so that no address of the previous person can remain on offer.
    email.Items = std::vector<ComboItem>();
    FillComboItemsSQL(email, QString(kKnownAddressesSQL).replace("#KDOID#", KeyText(person)));
    std::vector<EditButton> buttons = email.Buttons();
    // Without known addresses the drop-down button is disabled, but an address can still be typed.
    // The buttons are changed in a copy and assigned back as a whole.
    if (!buttons.empty()) buttons[0].enabled = !email.Items().empty();
    email.Buttons = buttons;
}

// Readable passwords are left alone, empty ones are filled, and unreadable ones are replaced after
// a question. With five people selected, two readable, two empty and one unreadable, the question
// names 1; "Yes" makes three passwords, "No" makes none.
void MailPeople::MakePasswords()
{
    // Unreadable means that something is stored but decrypting it gives an empty text.
    const auto isLost = [](const Variant& stored) { return !stored.IsEmpty() && ReadablePdfPassword(stored.ToText()).isEmpty(); };
    TfwGridDBDataController& data = View().DataController;
    std::vector<Bookmark> selected; // a posted row may get another place
    int lost = 0;
    for (const int record : data.SelectedRecords()) {
        selected.push_back(data.BookmarkOf(record));
        lost += isLost(ValueAt(record, kPassword));
    }
    if (selected.empty()) {
        FwMessageDlg(QStringLiteral("Nikdo není vybrán!"), DialogType::Information);
        return;
    }
    // "No" makes none for the others, either: this computer's key would be wrong for them, too.
    if (lost > 0
        && !ConfirmRisk(QStringLiteral("Hesla, která nelze přečíst: %1. Byla uložena s jiným klíčem (ini/secrets.key).\r\n\r\nNahradit je "
                                       "novými? Pokud je jiný počítač přečte, odpovězte Ne a zkopírujte z něj složku ini.")
                            .arg(lost)))
        return;
    const CursorGuard cursor(CursorKind::Hourglass);
    QString problem;
    isBusy_ = true;
    Rows().DisableControls();
    // The try is inside the loop, so an error with one person cancels that row and goes on to the
    // next. Bookmarks that no longer lead to a row are skipped.
    for (const Bookmark person : selected) try {
            if (!Rows().GotoBookmark(person)) continue;
            const Variant stored = Rows().Value(kPassword);
            // The password is looked at again in the row itself, so a readable one isn't
            // overwritten.
            if ((!stored.IsEmpty() && !isLost(stored)) || !Rows().Edit()) continue;
            Rows().SetValue(kPassword, StoredPdfPassword(MakePdfPassword()));
            if (!Rows().Post()) Rows().Cancel();
        } catch (const Error& error) { // the others get theirs
            Rows().Cancel();
            problem = error.Text();
        }
    Rows().EnableControls();
    isBusy_ = false;
    // Makes up for the calls that isBusy_ suppressed, now that the current row may be another one.
    ApplyRowRules();
    // Thrown after the controls are enabled again; of several errors the last one is reported.
    if (!problem.isEmpty()) throw Error(problem);
}
