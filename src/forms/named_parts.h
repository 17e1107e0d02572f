// The names by which the stored description of a window knows its controls: the importer writes them, the localizer looks for them.
#pragma once
#include <QHash>
#include <QStringList>
#include <vector>

class QObject;
class QWidget;

// As in _FormControls. The parents may be empty.
struct ControlKey {
    QString parentGrid = {}, parentForm = {}, fieldName = {};
    bool operator==(const ControlKey& other) const; // letter case ignored
    QString ToText() const { return QStringList{parentGrid, parentForm, fieldName}.join('.').toLower(); }
};

// What a window read of its description: by the control's key its text and shortcut. Somebody may have stored others since.
using ReadTexts = QHash<QString, QStringList>;
constexpr char kReadTexts[] = "readTexts"; // its property

// Everything on a form that has a name: controls, views of lists with their columns and levels, fields of pivots. The first of a
// name counts.
class NamedParts {
public:
    explicit NamedParts(const QWidget& form);
    QObject* operator[](const QString& name) const { return parts_.value(name.toLower()); }
    QObject* Find(const ControlKey& key) const; // nullptr: there is none

private:
    void Add(QObject* part, const QString& name);
    QHash<QString, QObject*> parts_;
};

QString BandName(const QString& view, int band); // of a banded view

struct DescribedPart {
    ControlKey key;
    QString caption;
};
bool IsPartOf(const QWidget& form, const QObject& part); // and of no form embedded in it

// What can be described of a window, in its order. Embedded forms have descriptions of their own.
std::vector<DescribedPart> ListDescribedParts(const QWidget& form);
