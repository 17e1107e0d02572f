// Settings in one text: "UsePages=1;RefreshTimer=30". Names are compared without letter case.
#pragma once
#include <QString>
#include <vector>

class NamedItems {
public:
    // What stands in double quotes is one piece, be it a value or a whole item, except where quotes mean nothing.
    enum class Separator { Semicolon, SemicolonOrBlank, SemicolonInQuotesToo };
    struct Item {
        QString name, value;
        QString written; // in the text
    };

    NamedItems() = default;
    explicit NamedItems(const QString& text, Separator separator = Separator::Semicolon);
    QString operator[](const QString& name) const; // empty when missing
    const std::vector<Item>& All() const { return items_; }
    void Set(const QString& name, const QString& value);
    QString ToText() const; // items that nobody set stand there as they were

private:
    QString Written(const QString& value) const;
    std::vector<Item> items_;
    Separator separator_ = Separator::Semicolon;
};
