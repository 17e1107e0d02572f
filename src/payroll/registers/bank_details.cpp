#include "payroll/registers/bank_details.h"
#include "core/observer.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/texts.h"

namespace {

constexpr int kShortestPart = 2, kLongestPrefix = 6, kLongestNumber = 10, kBankCode = 4;
constexpr int kLongestConstant = 4, kLongestSymbol = 10;

bool IsDigits(const QString& text)
{
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c >= '0' && c <= '9'; });
}

// Weights 1, 2, 4 ... from the last digit on.
bool HasValidCheckSum(const QString& digits)
{
    int sum = 0;
    for (int place = 0; place < digits.size(); ++place) sum += digits[digits.size() - 1 - place].digitValue() << place;
    return sum % 11 == 0;
}

bool IsAccountPart(const QString& digits, int longest)
{
    return digits.size() >= kShortestPart && digits.size() <= longest && IsDigits(digits) && HasValidCheckSum(digits);
}

// Letters count as two digits, A as 10. -1: a character that can't stand in an IBAN.
int Remainder97(const QString& text)
{
    int remainder = 0;
    for (const QChar c : text) {
        const int value = c >= '0' && c <= '9' ? c.digitValue() : c >= 'A' && c <= 'Z' ? c.unicode() - 'A' + 10 : -1;
        if (value < 0) return -1;
        remainder = (remainder * (value > 9 ? 100 : 10) + value) % 97;
    }
    return remainder;
}

}

bool IsAccountPrefix(const QString& prefix) { return prefix.trimmed().isEmpty() || IsAccountPart(prefix.trimmed(), kLongestPrefix); }
bool IsAccountNumber(const QString& number) { return IsAccountPart(number.trimmed(), kLongestNumber); }

bool IsPaymentSymbol(const QString& text, PaymentSymbol kind, bool allowPlaceholders)
{
    const bool isConstant = kind == PaymentSymbol::Constant;
    QString digits = text.trimmed();
    if (digits.size() > (isConstant ? kLongestConstant : kLongestSymbol)) return false; // placeholders are as long as what they stand for
    if (allowPlaceholders)
        for (const char* placeholder : {"rrrr", "rr", "r", "mm"}) digits.remove(QLatin1StringView(placeholder), Qt::CaseInsensitive);
    return IsDigits(digits) && !(isConstant && digits.endsWith('9'));
}

bool KontrolaCislaUctu(const Field& account)
{
    return account.Name().endsWith('1') ? IsAccountPrefix(account.AsString()) : IsAccountNumber(account.AsString());
}

bool KontrolaKoduBanky(const Field& bank, DataSet* banks)
{
    DataSet& list = banks ? *banks : ShdGlob().Lists().Get("banks").GetDataSet();
    if (!list.Active()) list.Open();
    const bool byCode = bank.Name().compare(QLatin1StringView("vhpBanka"), Qt::CaseInsensitive) == 0;
    if (bank.IsNull()) return false;
    return list.LookupValue(byCode ? "banKod" : "banId", {bank.Value()}, "banKod").ToText().size() == kBankCode;
}

bool KontrolaSymbolu(const Field& symbol, bool allowPlaceholders)
{
    const bool isConstant = symbol.Name().contains(QLatin1StringView("Konstantni"), Qt::CaseInsensitive);
    return IsPaymentSymbol(symbol.AsString(), isConstant ? PaymentSymbol::Constant : PaymentSymbol::Variable, allowPlaceholders);
}

bool KontrolaBankSpojeni(DataSet& record, const QString& prefix, bool allowPlaceholders)
{
    const auto field = [&](const char* name) -> Field& { return record.FieldByName(prefix + name); };
    const bool bankByCode = prefix.compare(QLatin1StringView("vhp"), Qt::CaseInsensitive) == 0;
    Field &account = field("Ucet1"), &number = field("Ucet2"), &bank = field(bankByCode ? "Banka" : "_banId"),
          &constant = field("Konstantni"), &variable = field("Variabilni"), &specific = field("Specificky");
    const auto check = [](bool valid, Field& checked, const char* problem) {
        if (valid) return true;
        checked.FocusControl();
        FwMessageDlg(QString::fromUtf8(problem), DialogType::Error);
        return false;
    };
    return check(KontrolaCislaUctu(account), account, "Chybné předčíslí účtu!")
        && check(KontrolaCislaUctu(number), number, "Chybné číslo účtu!") && check(KontrolaKoduBanky(bank), bank, "Chybný kód banky!")
        && check(KontrolaSymbolu(constant, false), constant, "Chybný konstantní symbol!")
        && check(KontrolaSymbolu(variable, allowPlaceholders), variable, "Chybný variabilní symbol!")
        && check(KontrolaSymbolu(specific, allowPlaceholders), specific, "Chybný specifický symbol!");
}

QString MakeIban(const QString& bban, const QString& countryCode)
{
    const int remainder = Remainder97(bban + countryCode + "00");
    if (remainder < 0) return {};
    return countryCode + PadLeft(QString::number(98 - remainder), 2, '0') + bban;
}

bool KontrolaIBAN(const QString& iban) { return iban.size() > 4 && MakeIban(iban.mid(4), iban.left(2)) == iban; }

QString SestavIBAN(const QString& accountPrefix, const QString& accountNumber, const QString& bankCode)
{
    return MakeIban(
        PadLeft(bankCode, kBankCode, '0') + PadLeft(accountPrefix, kLongestPrefix, '0') + PadLeft(accountNumber, kLongestNumber, '0'),
        "CZ");
}
