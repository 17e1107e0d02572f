/*
 * Reads the password rules from the settings, checks passwords by them and changes the working
 * user's own password. ReadPasswordPolicy gives the rules, CheckPassword a result for each of
 * them, and ShowPasswordPolicyError turns a broken one into a message. AcceptPassword joins these
 * steps for a new password, and ChangePassword calls it before it writes. The age of a password
 * matters only to ValidatePassword. Nothing is cached here: settings and stored passwords are read
 * from the database side at each call.
 */
#include "core/password_policy.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/db.h"
#include "core/observer.h"
#include "core/password.h"
#include "core/query_rows.h"
#include <algorithm>

namespace {

constexpr int kPolicyGroup = 15;
constexpr int kDaysOfAdministrators = 365;
// The codes count on from 15001, so kValidDays is 15006. They are stored in the database, so a
// rule put in between would shift the meaning of rows that exist already.
enum PolicyParam { kEnabled = 15001, kMinimumLength, kCapital, kDigit, kSpecial, kValidDays, kChipReaderPort = 15101 };
// Goes into paramValType and has to agree with the value columns listed in params.cpp: 1 is
// paramValText, 3 paramValBool and 4 paramValNum.
enum ParamType { kTextParam = 1, kFlagParam = 3, kNumberParam = 4 };

struct DefaultParam {
    int code;
    const char* description;
    ParamType type;
    const char* text;
    int number;
};
constexpr DefaultParam kDefaults[] = {
    {kEnabled, "Kontrola síly hesel", kFlagParam, "", 0},
    {kMinimumLength, "Minimální délka hesla", kNumberParam, "", kShortestPassword},
    {kCapital, "Heslo musí obsahovat velké písmeno", kFlagParam, "", 0},
    {kDigit, "Heslo musí obsahovat číslici", kFlagParam, "", 0},
    {kSpecial, "Heslo musí obsahovat speciální znak", kFlagParam, "", 0},
    {kValidDays, "Doba platnosti hesla", kNumberParam, "", 0},
    {kChipReaderPort, "ComPort pro čtečku čipů", kTextParam, "COM1", 0},
};

// A minimum of 0 or less falls back to kShortestPassword. The check and its message both ask here,
// so they name the same length.
int MinimumLength(const PasswordPolicy& policy) { return policy.minimumLength > 0 ? policy.minimumLength : kShortestPassword; }

template <typename Is> bool Any(const QString& text, Is is) { return std::any_of(text.begin(), text.end(), is); }

void Tell(const QString& text) { FwMessageDlg(text, DialogType::Information); }

// Rows from before the password had a date of its own fall back to the last change of the user.
DateTime PasswordSince()
{
    Variant changed;
    GetDB().GetValue(
        "SELECT ISNULL(usgPassChanged,usgLastUpdated) FROM [_UsersGroups] WHERE usgID=" + VarToQuotedStr(GetApp().GetUserID()), changed);
    // Without a date to go by, the password counts as set just now and so has no age.
    return changed.ToDateTime(DateTime::Now());
}

}

// Code 0 makes the six rules but not the chip reader's port, which has to be asked for by its own
// code. A code that is not in the table makes nothing. Settings that already have a value are left
// alone, so repeated calls do no harm.
void EnsureDefaultParams(int code)
{
    for (const DefaultParam& wanted : kDefaults) {
        const bool asked = code ? code == wanted.code : wanted.code != kChipReaderPort;
        if (!asked || !GetApp().GetParam(kPolicyGroup, wanted.code).IsNull()) continue;
        // Text, flag and number are all filled, and the type tells which of them is read later:
        // kMinimumLength has type 4, so its 6 is taken from paramValNum. The long validity lets
        // GetParam find the row on any present day.
        GetDB().Run("INSERT INTO _Params (paramId,paramCode,paramDesc,paramValType,paramType,paramGroup,paramValidityFrom,paramValidityTo,"
                    "paramValText,paramValDate,paramValBool,paramValNum,paramValFkId) VALUES "
                    "(@id,@code,@description,@type,1,@group,'2000-01-01','2100-01-01',@text,NULL,@flag,@number,'0')",
            {{"id", CreateGuidID()}, {"code", wanted.code}, {"description", wanted.description}, {"type", int(wanted.type)},
                {"group", kPolicyGroup}, {"text", wanted.text}, {"flag", wanted.type == kFlagParam && wanted.number},
                {"number", wanted.number}});
    }
}

PasswordPolicy ReadPasswordPolicy()
{
    const IfwApp& app = GetApp();
    const auto param = [&](PolicyParam code) { return app.GetParam(kPolicyGroup, code); };
    PasswordPolicy policy;
    policy.enabled = param(kEnabled).ToBool();
    // The other settings are not read when the policy is off, so a caller has to look at `enabled`
    // before it relies on them.
    if (!policy.enabled) return policy;
    policy.minimumLength = int(param(kMinimumLength).ToInt(policy.minimumLength));
    policy.needsCapital = param(kCapital).ToBool();
    policy.needsDigit = param(kDigit).ToBool();
    policy.needsSpecial = param(kSpecial).ToBool();
    // Administrators and sessions with the flag get 365 days whatever number is set, even for a 0
    // that means no limit to others. Only when the setting is missing does validDays stay 0 for
    // them too.
    if (const Variant days = param(kValidDays); !days.IsNull())
        policy.validDays = app.IsAdmin() || app.GetSessionFlag() ? kDaysOfAdministrators : int(days.ToInt());
    return policy;
}

// Each property is recorded whether or not it is asked for, and `valid` weighs just the required
// ones. With a minimum of 6 and only needsDigit, "abcdef1" has `capital` false and is valid all
// the same. `expired` is left false here.
PasswordCheck CheckPassword(const QString& password, const PasswordPolicy& policy)
{
    PasswordCheck check;
    check.length = password.size() >= MinimumLength(policy);
    // Compares with plain A to Z, so a capital with an accent, such as Č, does not count.
    check.capital = Any(password, [](QChar c) { return c >= 'A' && c <= 'Z'; });
    check.digit = Any(password, [](QChar c) { return c >= '0' && c <= '9'; });
    check.special = Any(password, [](QChar c) { return QStringLiteral("!#%&*@").contains(c); });
    check.valid = check.length && (check.capital || !policy.needsCapital) && (check.digit || !policy.needsDigit)
        && (check.special || !policy.needsSpecial);
    return check;
}

PasswordCheck ValidatePassword(const QString& password, const PasswordPolicy& policy)
{
    PasswordCheck check = CheckPassword(password, policy);
    // The cast drops a part of a day: with validDays 30, an age of 30.9 days becomes 30 and still
    // passes, while 31 is expired. With 0 valid days the date is not even queried.
    check.expired = policy.validDays > 0 && int(DateTime::Now().days - PasswordSince().days) > policy.validDays;
    check.valid = check.valid && !check.expired;
    return check;
}

void ShowPasswordPolicyError(const PasswordPolicy& policy, const PasswordCheck& check)
{
    if (!check.length)
        Tell(QStringLiteral("Přístupové heslo musí mít minimálně %1 znaků.").arg(MinimumLength(policy)));
    else if (policy.needsCapital && !check.capital)
        Tell(QStringLiteral("Přístupové heslo musí obsahovat min. 1 velké písmeno."));
    else if (policy.needsDigit && !check.digit)
        Tell(QStringLiteral("Přístupové heslo musí obsahovat min. 1 číslo."));
    else if (policy.needsSpecial && !check.special)
        Tell(QStringLiteral("Přístupové heslo musí obsahovat min. 1 speciální znak (!,#,%,&,*,@)."));
}

bool IsExemptFromPolicy(const QString& userID, const QString& objectGroup)
{
    const auto is = [](const QString& id, const char* known) { return id.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; };
    return is(userID, kSystemUserID) || is(objectGroup, kBaseObjectGroupID);
}

// The steps run from an empty password over the rules to the confirmation and stop at the first
// failure, so one message is shown at a time. With the policy off, users who are not exempt are
// held only to the first and the last step.
bool AcceptPassword(const QString& userID, const QString& objectGroup, const QString& wanted, const QString& confirmed)
{
    if (wanted.isEmpty()) {
        Tell(QStringLiteral("Zadejte přístupové heslo."));
        return false;
    }
    if (IsExemptFromPolicy(userID, objectGroup)) {
        if (wanted.size() < kShortestPassword) {
            Tell(QStringLiteral("Zadané přístupové heslo je krátké."));
            return false;
        }
    } else if (const PasswordPolicy policy = ReadPasswordPolicy(); policy.enabled) {
        const PasswordCheck check = CheckPassword(wanted, policy);
        if (!check.valid) {
            ShowPasswordPolicyError(policy, check);
            return false;
        }
    }
    if (wanted != confirmed) {
        Tell(QStringLiteral("Heslo k potvrzení je jiné než zadané."));
        return false;
    }
    return true;
}

bool ChangePassword(const QString& old, const QString& wanted, const QString& confirmed)
{
    const IfwApp& app = GetApp();
    const QString id = app.GetUserID();
    QueryRows stored("SELECT usgPass,usgAdmin FROM [_UsersGroups] WHERE usgID=@id", {{"id", id}});
    if (!stored.Next()) return false;
    // Only `pass` is compared, and it does not depend on the administrator flag, so false will do
    // here.
    if (stored.Text("usgPass") != StoredPassword::Of(id, old, false).pass) {
        FwMessageDlg(QStringLiteral("Chybné heslo"), DialogType::Warning);
        return false;
    }
    if (!AcceptPassword(id, app.GetUserObjectGroupID(), wanted, confirmed)) return false;
    const StoredPassword next = StoredPassword::Of(id, wanted, stored.Bool("usgAdmin")); // he may have become one since he logged in
    // NULLIF turns an empty `internal` into NULL and ISNULL then keeps the stored value, so only a
    // new binding replaces an old one. Setting usgPassChanged starts the age anew that
    // PasswordSince reads.
    GetDB().Run("UPDATE [_UsersGroups] SET usgPass=@pass,usgInternal=ISNULL(NULLIF(@internal,''),usgInternal),usgGenerated=0,"
                "usgPassChanged=GETDATE(),usgLastNodeID=@node,usgLastUpdated=GETDATE() WHERE usgID=@id",
        {{"pass", next.pass}, {"internal", next.internal}, {"node", app.GetNodeID()}, {"id", id}});
    return true;
}
