// Files of office programs (.xlsx, .docx): a zip of named parts.
#pragma once
#include <QByteArray>
#include <QStringList>
#include <pugixml.hpp>
#include <vector>

// As it stands, with all its blanks. Throws Error when it is damaged, or nested so deeply that no program wrote it.
pugi::xml_document ReadWholeXml(const QByteArray& part);
pugi::xml_document ReadXml(const QByteArray& part); // without the prefix that some programs write before every element; throws Error
QByteArray PrintXml(const pugi::xml_document& document); // as a part is stored
QByteArray PrintXml(const pugi::xml_node& node); // a piece of one

// Parts refer to others by a number that a part beside them explains.
struct PartRelation {
    QString id, type, part; // type: the last word of it
};
QString RelationsOf(const QString& part); // the name of that part
QString PartOf(const QString& owner, const QString& target); // which one a relation's target means

class OfficePackage {
public:
    OfficePackage() = default; // a new one, empty
    explicit OfficePackage(const QByteArray& file); // throws Error when it is none, or damaged
    QStringList Names() const; // in the file's order: "word/document.xml"
    bool Has(const QString& name) const { return Find(name); }
    QByteArray Read(const QString& name) const; // empty when there is none
    std::vector<PartRelation> Relations(const QString& part) const; // to others of this file
    void Write(const QString& name, const QByteArray& content); // replaces or adds it
    void Remove(const QString& name);
    QByteArray Save() const; // the file with all changes

private:
    struct Part {
        QString name;
        QByteArray content;
    };
    const Part* Find(const QString& name) const; // without regard to letter case
    std::vector<Part> parts_;
};
