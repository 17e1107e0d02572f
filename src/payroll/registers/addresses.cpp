#include "payroll/registers/addresses.h"
#include "core/db.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/repeated_values.h"

namespace {

constexpr char kHome[] = "CZ";

QString HouseNumber(const QString& ofBuilding, const QString& inStreet)
{
    return inStreet.isEmpty() ? ofBuilding : ofBuilding + '/' + inStreet;
}

}

bool CompleteAddress(IfwDEO& address, const QString& defaultCaption)
{
    const auto text = [&](const char* field) { return address.Value(field).ToText().trimmed(); };
    if (address.Value("adrCizinecCR").ToBool() && text("adr_czemKod") != kHome) address.SetValue("adr_czemKod", kHome);
    if (address.Value("adrRezidence").ToBool() && text("adr_czemKod") == kHome) address.SetValue("adr_czemKod", {});

    QStringList missing;
    for (const auto& [field, caption] : {std::pair("adr_czemKod", "Stát"), {"adrMisto", "Obec"}})
        if (text(field).isEmpty()) {
            address.FieldByName(field).FocusControl(); // the municipality comes first in the row
            missing.append(QString::fromUtf8(caption));
        }
    if (!missing.isEmpty()) {
        address.Refusal = MissingValuesText(missing);
        return false;
    }

    const bool isDefault = address.Value("adrDefault").ToBool();
    const qint64 others = GetDB()
                              .Value("SELECT COUNT(*) FROM cisAdresy WHERE adrDefault=1 AND adr_subId=@subject AND adrId<>@id",
                                  {{"subject", address.Value("adr_subId")}, {"id", address.Value("adrId").ToInt()}})
                              .ToInt();
    if (others + isDefault > 1) {
        const QString onlyOne = QStringLiteral("Pouze jedna adresa smí být označena jako \"%1\"!").arg(defaultCaption);
        (isDefault ? address.Refusal : address.Notice) = onlyOne;
        if (isDefault) return false;
    }

    if (address.FieldByName("adrCisloPopis").IsChanged() || address.FieldByName("adrCisloOrient").IsChanged())
        address.SetValue("adrCislo", HouseNumber(text("adrCisloPopis"), text("adrCisloOrient")));
    PassOnAddress(address);
    return true;
}
