// The authority's numbers of persons (kdoOsobaID) and employments (kdaPpvID), which it hands over in a file: lines of fields between ";".
#pragma once
#include <QStringList>

struct IdentifierChoice {
    int place; // of the field in a line, from 1
    bool isWanted = true;
    bool clears = false; // those known before, all at once
    bool replaces = false; // one that differs
};

struct IdentifierColumns {
    int headerLines = 1;
    int birthNumber = 1, surname = 2, firstName = 3, activity = 6;
    IdentifierChoice employments{9}, persons{10};

    QString FindFault() const; // empty: it can be read
};

struct ImportedIdentifiers {
    QStringList protocol;
    int findings = 0; // lines of it that say what was not taken over
    int persons = 0, employments = 0; // that got theirs
};
// Only of those whom the user may see; all of it or nothing. Throws Error.
ImportedIdentifiers ImportIdentifiers(const QString& file, const IdentifierColumns& columns);

enum class IdentifierOwner { Person, Employment };
bool HasIdentifiers(IdentifierOwner owner); // some are known

QStringList ListIdentifiers(const QString& xmlFile); // the authority's other form of the file, as lines. Throws Error
QString SaveIdentifierProtocol(const QStringList& protocol, const QString& file); // beside the file, for this user alone; answers its name
