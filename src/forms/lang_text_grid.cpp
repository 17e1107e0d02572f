#include "forms/lang_text_grid.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "forms/mdi_form.h"
#include <algorithm>

namespace {

constexpr LangTextKind kLangTextKinds[] = {
    {"lntShortcut", &TfwLangText::shortcut, "Zkratka", "Shortcut", 120, 255},
    {"lntShortText", &TfwLangText::shortText, "Název", "Name", 220, 255},
    {"lntLongText", &TfwLangText::longText, "Popis", "Description", 300, 0},
};

LangTextsByPlace ReadTextsWhere(const QString& condition, const std::vector<SqlParameter>& parameters)
{
    LangTextsByPlace texts;
    for (QueryRows row(
             "SELECT lntObjectID,lnt_lngID,lntShortcut,lntShortText,lntLongText FROM _LangText WHERE lnt_obtID=@type AND " + condition,
             parameters);
         row.Next();) {
        const int language = row.Int("lnt_lngID");
        texts[{row.Text("lntObjectID"), language}] = {
            language, row["lntShortcut"].ToText(), row["lntShortText"].ToText(), row["lntLongText"].ToText()};
    }
    return texts;
}

Variant TextOrNull(const QString& text) { return text.isEmpty() ? Variant() : Variant(text); }

}

std::span<const LangTextKind> LangTextKinds() { return kLangTextKinds; }

LangTextsByPlace ReadLangTexts(int objectType, const QString& object)
{
    return ReadTextsWhere("lntObjectID=@object", {{"type", objectType}, {"object", object}});
}

LangTextsByPlace ReadLangTexts(int objectType, int language)
{
    return ReadTextsWhere("lnt_lngID=@language", {{"type", objectType}, {"language", language}});
}

void SaveLangTexts(int objectType, const LangTextsByPlace& stored, const LangTextsByPlace& texts, std::span<const LangTextKind> kinds)
{
    QString assignments, columns, values;
    for (const LangTextKind& kind : kinds) {
        const QString column = kind.column;
        assignments += column + "=@" + column + ',';
        columns += column + ',';
        values += '@' + column + ',';
    }
    TfwLangTextLog log;
    GetDB().RunInTransaction([&] {
        for (const auto& [place, text] : texts) {
            const auto known = stored.find(place);
            const TfwLangText before = known == stored.end() ? TfwLangText{place.second, {}, {}, {}} : known->second;
            if (std::ranges::all_of(kinds, [&](const LangTextKind& kind) { return text.*kind.text == before.*kind.text; })) continue;
            std::vector<SqlParameter> parameters{{"type", objectType}, {"object", place.first}, {"language", place.second}};
            for (const LangTextKind& kind : kinds) parameters.push_back({kind.column, TextOrNull(text.*kind.text)});
            GetDB().Run("UPDATE _LangText SET " + assignments
                    + "lntLastUpdated=GETDATE() WHERE lnt_obtID=@type AND lnt_lngID=@language AND lntObjectID=@object"
                      " IF @@ROWCOUNT=0 INSERT INTO _LangText ("
                    + columns + "lnt_obtID,lnt_lngID,lntObjectID,lntLastUpdated) VALUES (" + values + "@type,@language,@object,GETDATE())",
                parameters);
            log.AddItem() = {place.first, before, text};
        }
        return true;
    });
    if (TfwMDIForm* const form = GetActiveMDIForm(); form && log.Count() > 0) form->ActionNotify("can_LangTextLog", log);
}

LangTextGrid::LangTextGrid(const char* name, std::span<const LangTextKind> kinds, QWidget* parent, bool ownFirst, bool own)
    : TfwGrid(parent)
    , kinds_(kinds)
{
    constexpr int kCodeWidth = 70;
    setObjectName(name);
    TfwGridView& view = AddView("TfwGridTableView", objectName() + "View");
    TfwGridColumn& code = view.CreateItem();
    code.Caption = InLanguage("Jazyk", "Language");
    code.Options.Editing = false;
    code.Width = kCodeWidth;
    for (const LangTextKind& kind : kinds) {
        TfwGridColumn& column = view.CreateItem();
        column.Caption = InLanguage(kind.caption, kind.englishCaption);
        column.Width = kind.width;
        column.SetPropertiesClass(kind.longest ? "TfwMaskEditProperties" : "TfwMemoProperties");
        if (kind.longest) column.GetProperties().Find("MaxLength")->Set(kind.longest);
    }
    GetForms()->SetupEditGrid(*this);
    view.OptionsCustomize.ColumnSorting = false;
    view.OptionsCustomize.ColumnMoving = false;
    view.OptionsView.ColumnAutoWidth = true;

    const DataSet& languages = GetDB().GetLanguages();
    const int id = languages.FieldByName("lngID").Index(), codes = languages.FieldByName("lngLangCode").Index();
    std::vector<std::pair<int, Variant>> rows;
    for (int row = 0; row < languages.RecordCount(); ++row)
        rows.emplace_back(int(languages.ValueAt(row, id).ToInt()), languages.ValueAt(row, codes));
    if (!own) std::erase_if(rows, [](const auto& row) { return row.first == GetApp().GetLanguageID(); });
    if (ownFirst) std::stable_partition(rows.begin(), rows.end(), [](const auto& row) { return row.first == GetApp().GetLanguageID(); });
    view.DataController.SetRecordCount(int(rows.size()));
    for (const auto& [language, name] : rows) {
        view.DataController.SetValue(int(languages_.size()), code.Data(), name);
        languages_.push_back(language);
    }
    view.Controller.GoToFirst();
    view.Controller.SetFocusedItem(&view.Items(1));
}

std::vector<TfwLangText> LangTextGrid::GetTexts() const
{
    const TfwGridView& view = *ActiveView();
    std::vector<TfwLangText> texts;
    for (int row = 0; row < int(languages_.size()); ++row) {
        TfwLangText& text = texts.emplace_back(TfwLangText{languages_[size_t(row)], {}, {}, {}});
        for (int kind = 0; kind < int(kinds_.size()); ++kind)
            text.*kinds_[size_t(kind)].text = view.DataController.Value(row, view.Items(kind + 1).Data()).ToText();
    }
    return texts;
}

void LangTextGrid::SetTexts(const std::vector<TfwLangText>& texts)
{
    TfwGridView& view = *ActiveView();
    view.BeginUpdate();
    for (int row = 0; row < int(languages_.size()); ++row) {
        const auto known = std::ranges::find(texts, languages_[size_t(row)], &TfwLangText::language);
        for (int kind = 0; kind < int(kinds_.size()); ++kind) {
            const LangTextKind& shown = kinds_[size_t(kind)];
            const QString text = known == texts.end() ? QString() : (*known).*shown.text;
            view.DataController.SetValue(row, view.Items(kind + 1).Data(), TextOrNull(shown.longest ? text.left(shown.longest) : text));
        }
    }
    view.EndUpdate();
}

int LangTextGrid::FocusedLanguage() const
{
    const int row = ActiveView()->DataController.FocusedRecord();
    return row < 0 ? 0 : languages_[size_t(row)];
}

TfwLangText LangTextGrid::TextIn(int language) const
{
    const std::vector<TfwLangText> texts = GetTexts();
    const auto found = std::ranges::find(texts, language, &TfwLangText::language);
    return found == texts.end() ? TfwLangText{} : *found;
}

bool LangTextGrid::HandOver() { return Site()->HandOverInput() && ActiveView()->DataController.Post(); }

void LangTextGrid::CopyToAll()
{
    const int current = ActiveView()->DataController.FocusedRecord();
    if (!HandOver() || current < 0) return;
    std::vector<TfwLangText> texts = GetTexts();
    for (TfwLangText& text : texts) {
        const int language = text.language;
        text = texts[size_t(current)];
        text.language = language;
    }
    SetTexts(texts);
}

int LangTextGrid::FocusedText() const
{
    const TfwGridColumn* const item = ActiveView()->Controller.FocusedItem();
    return item ? item->Index() - 1 : -1;
}
