#include "imports/line_import.h"
#include "base/texts.h"
#include "core/db.h"
#include <QFile>
#include <QFileInfo>

namespace {

struct Walked {
    int written = 0, refused = 0;
    ImportProtocol protocol;
};

bool Holds(LineImport::When when, const Walked& walked)
{
    return when == LineImport::When::Always || (when == LineImport::When::AfterProblems && walked.refused > 0);
}

Walked Walk(const QStringList& lines, const LineImport& import, const ImportProtocol& heading)
{
    Walked walked{.protocol = heading};
    if (import.begin) import.begin();
    for (int line = import.headerLines; line < lines.size(); ++line) {
        if (import.step) import.step(line, int(lines.size()));
        if (lines[line].trimmed().isEmpty()) continue;
        try {
            walked.written += int(import.write(LineFields(lines[line], ';', line + 1), walked.protocol));
        } catch (const LineRefused& refused) {
            ++walked.refused;
            walked.protocol.AddOfRow(line + 1, refused.reason);
        } catch (const Error& error) {
            throw Error(FillText("Řádek %d: %s\r\n%s", {line + 1, lines[line].trimmed(), error.Text()}));
        }
    }
    return walked;
}

void OfferLog(const QString& file, const LineImport& import, const ImportProtocol& protocol)
{
    if (FwMessageDlg(import.logQuestion, DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    QFile log(QStringLiteral("%1/%2%3.log")
                  .arg(QFileInfo(file).absolutePath(), import.logPrefix, QDateTime::currentDateTime().toString("yyyyMMddhhmmss")));
    const QByteArray text = protocol.Text().replace("\r\n", "\n").toUtf8() + '\n';
    if (!log.open(QFile::WriteOnly) || log.write(text) != text.size() || !log.flush())
        FwMessageDlg(QStringLiteral("%1\r\n%2").arg(log.fileName(), log.errorString()), DialogType::Error);
}

}

int RunLineImport(const QString& file, const LineImport& import, ImportProtocol& protocol)
{
    protocol.Add(FillText("Import %s", {file}));
    const ImportProtocol heading = protocol;
    Walked walked{.protocol = heading};
    // Commits when the user agreed, or needn't be asked.
    const auto write = [&](const QStringList& lines, bool isAgreed) {
        const CursorGuard busy(CursorKind::Hourglass);
        return GetDB().RunInTransaction([&] {
            const int shown = std::exchange(walked, Walk(lines, import, heading)).written;
            if (isAgreed && walked.written != shown) throw Error(QStringLiteral("Údaje mezitím změnil jiný uživatel."));
            return isAgreed || (walked.written > 0 && !Holds(import.asks, walked));
        });
    };
    try {
        const QStringList lines = ReadLines(file);
        if (!write(lines, false) && walked.written > 0) {
            if (import.found) import.found(walked.protocol);
            const QString question = FillText(import.question.toUtf8().constData(), {walked.written});
            if (FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes || !write(lines, true)) walked.written = 0;
        }
    } catch (const Error& error) {
        walked.written = 0;
        FwMessageDlg(error.Text(), DialogType::Error);
    }
    try {
        if (walked.written > 0 && import.done) import.done();
    } catch (const Error& error) { // the lines are stored all the same
        FwMessageDlg(error.Text(), DialogType::Error);
    }
    protocol = walked.protocol;
    if (!import.end.isEmpty()) protocol.Add(FillText(import.end.toUtf8().constData(), {walked.written}));
    if (Holds(import.offersLog, walked)) OfferLog(file, import, protocol);
    return walked.written;
}
