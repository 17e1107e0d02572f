/*
 * Lists and edits the bank accounts of one subject, with a variant for a subject that the caller
 * names. Saving passes AskBeforePost, which may show a message about the typed IBAN or the bank
 * details, and CheckBeforePost, which refuses or completes the row. The kind of subject decides
 * which columns are shown and which kinds of payment are offered.
 */
#include "payroll/screens/bank_accounts.h"
#include "payroll/registers/bank_details.h"
#include "payroll/registers/references.h"
#include "payroll/registers/subjects.h"

namespace {

constexpr char kAccountPaymentKind[] = "DruhPlatbyLook";

constexpr EditColumn kAccountColumns[] = {
    Band("Účet"),
    {"cucUcet1", "Předčíslí"},
    {"cucUcet2", "Číslo", 100},
    EditColumn{"BankaKodLook", "Banka", 70}.Picks("cuc_banId", "banks", "banKod;banNazev"),
    {"cucIBAN", "IBAN", 200},
    Band("Symboly"),
    {"cucVariabilni", "Variabilní", 90},
    {"cucKonstantni", "Konstantní", 80},
    {"cucSpecificky", "Specifický", 90},
    Band("Použití"),
    EditColumn{kAccountPaymentKind, "Druh platby", 190}.Picks("cucDruhPlatce_cisId", "cis360", "cisPopis"),
    {"cucDefault", "Výchozí", 70},
    {"cucVlastnik", "Cizí"},
    {"cucPopis", "Komentář", 160},
};

}

TfrmOwnedList::Setup TfrmBankaUctyBase::GetSetup() const { return {"BankaUcty", "cisUcet", "cucId", kAccountColumns}; }

QString TfrmBankaUctyBase::GetSQL() const { return "SELECT * FROM cisUcet WHERE cuc_subId=" + KeyText(GetSubjectKey()); }

bool TfrmBankaUctyBase::AskBeforePost(DataSet& account)
{
    // A non-empty text is the reason why the typed IBAN can't be taken: focus goes back to it and
    // the row isn't saved.
    if (const QString fault = FollowTypedIban(account); !fault.isEmpty()) {
        account.FieldByName("cucIBAN").FocusControl();
        FwMessageDlg(fault, DialogType::Error);
        return false;
    }
    // A foreign account passes without KontrolaBankSpojeni, whose answer decides for the others.
    return IsForeignAccount(account) || KontrolaBankSpojeni(account, "cuc", false);
}

bool TfrmBankaUctyBase::CheckBeforePost(DataSet& account)
{
    if (!IsSubjectVisible(account.Value("cuc_subId"))) return Refuse(kSubjectGone);
    CompleteAccount(account);
    return true;
}

QString TfrmBankaUctyBase::WhyKept() const
{
    // An empty result means that nothing found here keeps the row from being deleted.
    if (!IsSubjectVisible(Rows().Value("cuc_subId"))) return kSubjectGone;
    return IsReferenced("cucId", Rows().Value("cucId")) ? QString(kIsReferenced) : QString();
}

std::optional<QString> TfrmBankaUctyBase::GetLookupFilter(const QString& column) const
{
    return column == kAccountPaymentKind ? PaymentKindsOf(GetSubjectKind(GetSubjectKey()).payee) : QString();
}

// Of a subject

bool TfrmSubBankaUcty::ApplyCallParams(const TfwParams& params, bool repeated)
{
    // The subject is taken first; if that fails, the base class doesn't get the parameters at all.
    return TakeSubject(params) && TfrmBankaUctyBase::ApplyCallParams(params, repeated);
}

int TfrmSubBankaUcty::GetOwnerKind() const { return GetSubjectKind(GetSubjectKey()).type; }

void TfrmSubBankaUcty::FitColumns(int subjectType)
{
    HideColumns({"cucVlastnik"}, subjectType != kPerson);
    HideColumns({kAccountPaymentKind}, subjectType != kPayee);
}

bool TfrmSubBankaUcty::CheckBeforePost(DataSet& account)
{
    const SubjectKind subject = GetSubjectKind(account.Value("cuc_subId"));
    // Payees whose kind is below kOtherPayee need a kind of payment. For another payee or another
    // type of subject it may stay empty.
    if (subject.type == kPayee && subject.payee < kOtherPayee && account.Value("cucDruhPlatce_cisId").IsNull())
        return Refuse(QStringLiteral("Není uveden druh platby !!!"), "cucDruhPlatce_cisId");
    return TfrmBankaUctyBase::CheckBeforePost(account);
}
