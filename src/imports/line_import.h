// Takes over what an earlier program left: each line of a text file writes something, or says why not. All of them are written or none.
#pragma once
#include "imports/readers.h"
#include <functional>

struct LineImport {
    // Runs in a transaction, and may run twice: before the user is asked, and when he agreed. Answers whether the line counts.
    std::function<bool(const LineFields& fields, ImportProtocol& protocol)> write;
    std::function<void()> begin = {}; // before the first line
    std::function<void()> done = {}; // once all is stored
    std::function<void(int line, int lines)> step = {};
    std::function<void(const ImportProtocol& protocol)> found = {}; // what is wrong, and what will be written: before the question
    int headerLines = 0;

    enum class When { Never, AfterProblems, Always };
    When asks = When::Always;
    QString question = QStringLiteral("Počet záznamů k zápisu: %d.\r\nZapsat do databáze? ");
    When offersLog = When::Never;
    QString logQuestion = QStringLiteral("Zapsat chybový log?");
    QString logPrefix = QStringLiteral("Import_");
    QString end = QStringLiteral("Konec. Počet záznamů k zápisu: %d"); // of the protocol; empty: nothing
};

// Asks and tells by itself; errors too. Answers how many lines were written.
int RunLineImport(const QString& file, const LineImport& import, ImportProtocol& protocol);
