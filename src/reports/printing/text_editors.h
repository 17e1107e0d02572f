// Windows in which people write the longer texts of reports: those of one run, and those of an element in all languages.
#pragma once
#include "controls/page_control.h"
#include "controls/rich_edit.h"
#include "forms/modal_form.h"
#include "reports/manager/report_run.h"

class QComboBox;
class QFontComboBox;
class QMenu;
class QMenuBar;
class QToolBar;
class QVBoxLayout;

// Menus and a toolbar for what letters and paragraphs look like. They mean the text that had the focus last.
class TextEditorForm : public TfwModalForm {
protected:
    TextEditorForm(const char* name, const QString& caption);
    TfwRichEdit* AddEditor(QWidget* parent, const QString& name);
    void Follow(QTextEdit& text);
    void SetFormatting(bool offered);
    void ReturnToText(); // once the event is over
    QVBoxLayout* Rows() const { return rows_; }
    QMenuBar* Menus() const { return menus_; }

private:
    void AddFormats();
    void AddFonts();
    void ShowFormat();
    void UseFont();
    void UseSize();
    bool eventFilter(QObject* watched, QEvent* event) override;

    QVBoxLayout* rows_;
    QMenuBar* menus_;
    QMenu* styles_ = nullptr;
    QToolBar* tools_;
    QFontComboBox* font_;
    QComboBox* size_;
    std::vector<std::pair<QAction*, bool (*)()>> marks_;
    std::vector<QAction*> formats_;
    QPointer<QTextEdit> text_;
};

// The rich texts of a report, a page each, changed for one run.
class TfrmRtfEditors final : public TextEditorForm {
public:
    TfrmRtfEditors();
    void LoadTexts(const ReportTexts& texts);
    void SaveTexts(ReportTexts& texts) const; // into those of the same names
    void reject() override; // asks: closing is the only way out

private:
    TfwPageControl* pages_;
    std::vector<TfwRichEdit*> editors_;
};

struct TfwTextItem {
    int language = 0;
    QString code; // "cs"
    QString text = {};
};

// One text in all active languages.
class TfwRtfMultiLangEditor {
public:
    TfwRtfMultiLangEditor();
    bool RichText = true; // they are RTF; else plain
    void SetText(int language, const QString& text); // a language without an item changes nothing
    QString GetText(int language) const;
    const std::vector<TfwTextItem>& Items() const { return items_; }
    bool Execute(); // false: cancelled; the texts may be other ones even so

private:
    friend class TfrmRtfMultiLangEditor;
    std::vector<TfwTextItem> items_;
};
