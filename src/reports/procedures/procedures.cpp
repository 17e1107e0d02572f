#include "reports/procedures/procedures.h"
#include <QRegularExpression>
#include <algorithm>
#include <iterator>

namespace {

constexpr ReportProcedure kProcedures[] = {
    {"pam605", Pam605Data},
    {"pam650 pam652", Pam650Data},
    {"pam700 pam701", Pam701Data},
    {"pam705", Pam705Data},
    {"pam7932", Pam790Data},
    {"pam792 pam7931 pam7934 pam7935", Pam7931Data},
    {"pam7921 pam7922 pam7941 pam7942 pam7943 pmlusatin01", Pam7941Data},
    {"pamhromadnyprikaz", PamHromadnyPrikazData},
};

}

const ReportProcedure* FindReportProcedure(const QString& code)
{
    const auto serves = [&](const ReportProcedure& procedure) {
        return QString::fromLatin1(procedure.codes).split(' ').contains(code, Qt::CaseInsensitive);
    };
    const auto found = std::find_if(std::begin(kProcedures), std::end(kProcedures), serves);
    return found == std::end(kProcedures) ? nullptr : &*found;
}

QString SheetValue(QString expression)
{
    static const QRegularExpression kColumn("(vkd\\w+)");
    return expression.replace(kColumn, "ISNULL(\\1,0)");
}
