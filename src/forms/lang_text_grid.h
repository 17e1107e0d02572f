// The texts of objects in all languages: which there are, how they are saved, and the grid in which those of one object are typed.
#pragma once
#include "controls/grid.h"
#include "core/lang_text_log.h"
#include <map>
#include <span>

struct LangTextKind {
    const char* column; // of _LangText
    QString TfwLangText::*text;
    const char *caption, *englishCaption;
    int width;
    int longest; // letters
};
std::span<const LangTextKind> LangTextKinds(); // shortcut, name, description

// Of all objects of a type: of one object, or in one language.
using LangTextsByPlace = std::map<std::pair<QString, int>, TfwLangText>; // by object and language
LangTextsByPlace ReadLangTexts(int objectType, const QString& object);
LangTextsByPlace ReadLangTexts(int objectType, int language);
// Writes what differs from `stored`, all or nothing; kinds that aren't given stay as they are. Throws. The active screen hears of it.
void SaveLangTexts(int objectType, const LangTextsByPlace& stored, const LangTextsByPlace& texts, std::span<const LangTextKind> kinds);

// One row for each active language.
class LangTextGrid : public TfwGrid {
public:
    // `ownFirst`: the user's language stands above the others; without `own` it isn't there.
    LangTextGrid(const char* name, std::span<const LangTextKind> kinds, QWidget* parent, bool ownFirst = false, bool own = true);
    std::vector<TfwLangText> GetTexts() const; // of all languages, in their order
    void SetTexts(const std::vector<TfwLangText>& texts); // a language without one is emptied
    bool HandOver(); // what is being typed; false: it was refused
    void CopyToAll(); // the texts of the current row
    int FocusedText() const; // its kind's place; -1 on the language
    int FocusedLanguage() const; // 0: none
    TfwLangText TextIn(int language) const;

private:
    std::span<const LangTextKind> kinds_;
    std::vector<int> languages_; // row by row
};
