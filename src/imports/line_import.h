// Takes over what an earlier program left: each line of a text file writes something, or says why not. All of them are written or none.
#pragma once
#include "imports/readers.h"
#include <functional>

struct LineRefused { // why nothing is written for a line; the others are
    QString reason;
};

class LineFields { // parted by ";"
public:
    explicit LineFields(const QString& line)
        : fields_(line.trimmed().split(';'))
    {
    }
    QString Text(int column) const; // from 1; throws LineRefused when the line ends before it
    Variant Number(int column) const; // null for an empty field; throws Error for anything else than a number
    Variant Date(int column) const;
    int Whole(int column) const; // 0 for anything else

private:
    QStringList fields_;
};

struct LineImport {
    // Runs in a transaction, and may run twice: before the user is asked, and when he agreed. Answers whether the line counts.
    std::function<bool(const LineFields& fields, ImportProtocol& protocol)> write;
    std::function<void()> begin = {}; // before the first line
    int headerLines = 0;

    enum class When { Never, AfterProblems, Always };
    When asks = When::Always;
    QString question = QStringLiteral("Počet záznamů k zápisu: %d.\r\nZapsat do databáze? ");
    When offersLog = When::Never;
    QString logQuestion = QStringLiteral("Zapsat chybový log?");
    QString logPrefix = QStringLiteral("Import_");
    QString end = QStringLiteral("Konec. Počet záznamů k zápisu: %d");
};

// Asks and tells by itself; errors too. Answers how many lines were written.
int RunLineImport(const QString& file, const LineImport& import, ImportProtocol& protocol);
