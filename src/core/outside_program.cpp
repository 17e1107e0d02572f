/*
 * Runs another program with its output discarded and calls Pump between waits of at most 50
 * milliseconds until it has ended.
 */
#include "core/outside_program.h"
#include "core/pump.h"
#include <QProcess>

std::optional<int> RunOutsideProgram(const QString& program, const QStringList& arguments)
{
    constexpr int kPaintingMs = 50;
    QProcess process;
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    process.start(program, arguments);
    if (!process.waitForStarted()) return {};
    while (!process.waitForFinished(kPaintingMs) && process.state() != QProcess::NotRunning) Pump();
    // After a crash the exit code means nothing.
    if (process.exitStatus() != QProcess::NormalExit) return {};
    return process.exitCode();
}
