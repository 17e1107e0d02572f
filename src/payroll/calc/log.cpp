#include "payroll/calc/log.h"
#include <exception>

namespace payroll {

void ZapisProtokol(RunLog& log, int kdaId, int obdId, const Finding& finding)
{
    ProtocolRow row;
    row.zpr_kdaId = kdaId;
    row.zpr_obdId = obdId;
    row.zprZprava = finding.zprava;
    row.zprZnak = QString::fromUtf8(finding.znak);
    row.zprPriznak = QString::fromUtf8(finding.priznak);
    row.zprUloha = QString::fromUtf8(finding.uloha ? finding.uloha : log.isOfCheck ? kCheckTask : kRunTask);
    row.zprDatumKdy = QDateTime::currentDateTime();
    if (finding.code > 0) {
        row.zprCode = finding.code;
        row.zprValue = finding.value;
    }
    log.rows.push_back(std::move(row));
    if (finding.defect) log.grossDefects = true;
}

bool GuardPhase(RunLog& log, int kdaId, int obdId, const QString& phase, const std::function<void()>& body)
{
    QString reason;
    try {
        body();
        return true;
    } catch (const std::exception& e) {
        reason = QString::fromUtf8(e.what());
    } catch (...) {
        reason = QStringLiteral("neznámá chyba");
    }
    const QString text = (log.isOfCheck ? QStringLiteral("chyba při kontrole ") : QStringLiteral("chyba při výpočtu ")) + phase;
    log.messages.append(text + "\r\n" + reason);
    ZapisProtokol(log, kdaId, obdId, {.zprava = text, .znak = log.isOfCheck ? "K" : "E", .priznak = kFault, .defect = true});
    return false;
}

QString FillText(const char* pattern, std::initializer_list<std::variant<int, double, QString>> values)
{
    const QString text = QString::fromUtf8(pattern);
    QString filled;
    auto value = values.begin();
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] != '%' || i + 1 == text.size()) {
            filled += text[i];
            continue;
        }
        int decimals = 2;
        ++i;
        if (text[i] == '.' && i + 2 < text.size()) {
            decimals = text[i + 1].digitValue();
            i += 2;
        }
        if (text[i] == '%') {
            filled += '%';
            continue;
        }
        if (value == values.end()) continue;
        if (const QString* word = std::get_if<QString>(&*value))
            filled += *word;
        else {
            const double number = std::holds_alternative<int>(*value) ? std::get<int>(*value) : std::get<double>(*value);
            filled += text[i] == 'f' ? QString::number(number, 'f', decimals).replace('.', ',') : QString::number(qint64(number));
        }
        ++value;
    }
    return filled;
}

QString DateText(QDate date) { return date.toString(QStringLiteral("dd.MM.yyyy")); }

} // namespace payroll
