// The texts of many objects in two languages, and the files in which they go to a translator and come back.
#pragma once
#include "forms/lang_text_grid.h"
#include <QSet>

enum class TranslatedTexts { All, ShortcutAndName, Name };

class Translation {
public:
    Translation(int objectType, TranslatedTexts shown, QStringList objects);
    void SetLanguages(int source, int target); // reads both, but for imported texts that aren't saved yet; throws
    int Target() const { return target_; }
    bool Modified() const { return !imported_.isEmpty(); }
    void Save(); // the target texts that are shown; throws, and then nothing is written

    // As the panel and the files show them, headings first: object, object type, internal name, source texts, target texts.
    using Table = std::vector<QStringList>;
    Table Cells() const;
    static constexpr int kKeyColumns = 3;
    const std::vector<LangTextKind>& Kinds() const { return kinds_; }

    void Export(const QString& file) const; // a workbook, and beside it a text file of the same name; throws
    static QString TextFileOf(const QString& workbook);
    void Import(const QString& file); // either of them; takes the target texts of known objects; throws

private:
    QString SheetName() const;
    Table ReadTextFile(const QString& file) const;

    const int objectType_;
    std::vector<LangTextKind> kinds_;
    const QStringList objects_;
    std::map<QString, QString> internalNames_;
    int source_ = 0, target_ = 0;
    LangTextsByPlace sourceTexts_, targetTexts_;
    QSet<QString> imported_; // objects whose texts are still to be saved
};
