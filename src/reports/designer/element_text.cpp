/*
 * Lets the user edit the "Text" value of one layout element in a modal dialog and writes it back
 * only on OK. EditElementText picks the dialog: a rich text editor for formatted texts, otherwise
 * a plain one that also shows a sample of what will print. Both have a tree of fields and
 * functions, whose choice InsertInto puts at the cursor. EditIn runs either of them and stores the
 * result, so the element stays as it was while a dialog is open.
 */
#include "reports/designer/element_text.h"
#include "base/error.h"
#include "base/formats.h"
#include "base/system.h"
#include "controls/button.h"
#include "core/observer.h"
#include "reports/designer/field_tree.h"
#include "reports/printing/text_editors.h"
#include "richtext/rtf.h"
#include "shell/dialog.h"
#include <QBoxLayout>
#include <QImage>
#include <QLabel>
#include <QPlainTextEdit>
#include <QScreen>
#include <QSplitter>
#include <QTextEdit>

namespace {

// Between brackets that are open it is a part of what stands there.
template <typename Edit> void InsertInto(Edit& edit, const QString& chosen)
{
    if (chosen.isEmpty()) return;
    QTextCursor cursor = edit.textCursor();
    // Taken from the start of the selection, because insertText replaces what is selected.
    const QString before = edit.toPlainText().left(cursor.selectionStart());
    // The last bracket before the cursor decides: after "[A + " it is inside, after "[A] + " it is
    // not. With no brackets both searches give -1, so it is outside.
    const bool isInside = before.lastIndexOf('[') > before.lastIndexOf(']');
    cursor.insertText(isInside ? chosen : '[' + chosen + ']');
    // The cursor ends up just behind the opening parenthesis. "Sum()" has 5 characters with "(" at
    // 3, so it goes back 5 - 3 - 1 = 1 place, or 2 in "[Sum()]", where the added "]" must be
    // passed too.
    if (chosen.endsWith(')')) // what the function wants comes next
        cursor.movePosition(QTextCursor::Left, QTextCursor::MoveAnchor, int(chosen.size() - chosen.indexOf('(')) - 1 + (isInside ? 0 : 1));
    edit.setTextCursor(cursor);
    edit.setFocus();
}

// By Escape or the window's frame, where a slip would cost a long text.
bool MayDiscard(const QString& text, const QString& before)
{
    return text == before
        || FwMessageDlg(QStringLiteral("Přejete si zrušit změny?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
}

// Keeps references to the element and the samples, so both must outlive it.
class ElementTextDialog final : public ShellDialog {
public:
    ElementTextDialog(const LayoutNode& element, const std::vector<ReportSet>& sets, SampleTexts& samples, QWidget* parent)
        : ShellDialog(TitleOf(element), parent)
        , element_(element)
        , samples_(samples)
    {
        setObjectName("frmElementText");
        auto* const parts = new QSplitter(Qt::Vertical);
        parts->setChildrenCollapsible(false);
        text_ = new QPlainTextEdit(element.values.value("Text"), parts);
        text_->setObjectName("edtText");
        text_->setTabChangesFocus(true);
        connect(text_, &QPlainTextEdit::textChanged, this, [this] { ShowSample(); });
        auto* const fields = new FieldTree(sets, FieldTree::Offers::Functions, parts);
        // Shared by the tree and the Insert button, so both ways of choosing act alike.
        const auto insert = [this, fields] { InsertInto(*text_, fields->Text()); };
        fields->OnChosen = insert;
        parts->setSizes({130, 330});
        Rows()->addWidget(parts, 1);
        sample_ = new QLabel;
        sample_->setObjectName("lblSample");
        sample_->setTextFormat(Qt::PlainText);
        sample_->setWordWrap(true);
        Rows()->addWidget(sample_);
        AddButton("btnOk", "OK", [this] { accept(); });
        AddButton("btnInsert", InsertCaption(), insert);
        if (element.kind == "Image")
            AddButton("btnFile", InLanguage("&Obrázek ze souboru...", "&Picture from a file..."), [this] { ReadPicture(); });
        AddButton("btnCancel", InLanguage("Zrušit", "Cancel"), [this] { done(Rejected); });
        // At most nine tenths of the free screen: with 800 x 600 available it opens at 720 x 540.
        resize(QSize(820, 640).boundedTo(screen()->availableSize() * 9 / 10));
        // The signal doesn't report the initial text, which was set before connecting, and the
        // label had to exist first.
        ShowSample();
        text_->setFocus();
    }
    QString Text() const { return text_->toPlainText(); }

    static QString TitleOf(const LayoutNode& element) { return InLanguage("Text prvku %1", "Text of %1").arg(element.name); }
    static QString InsertCaption() { return InLanguage("&Vložit do textu", "&Insert into the text"); }

private:
    // Escape and closing the window come here, and a No keeps the dialog open. The Cancel button
    // calls done() directly, so it discards without asking.
    void reject() override
    {
        if (MayDiscard(Text(), element_.values.value("Text"))) ShellDialog::reject();
    }
    void ReadPicture()
    {
        constexpr char kPictures[] = "(*.png,*.jpg,*.bmp,*.gif,*.svg)|*.png;*.jpg;*.jpeg;*.bmp;*.gif;*.svg";
        const QString name = GetObserver().AskFile({.filter = InLanguage("Obrázky ", "Pictures ") + kPictures});
        if (name.isEmpty()) return;
        const QByteArray bytes = ReadFile(name);
        // Checked before the text is touched, so an unreadable file leaves it unchanged.
        if (QImage::fromData(bytes).isNull()) throw Error("Obrázek nelze přečíst.");
        // The picture replaces the whole text, as Base64, and the change refreshes the sample.
        text_->setPlainText(QString::fromLatin1(bytes.toBase64()));
    }
    void ShowSample()
    {
        constexpr int kMost = 200;
        // The sample is made from a copy, since the element itself may change only after OK.
        LayoutNode changed = element_;
        changed.values["Text"] = Text();
        const SampleTexts::Sample sample = samples_.Of(changed);
        sample_->setText(sample.error.isEmpty() ? InLanguage("Vytiskne se: ", "Prints: ") + sample.text.left(kMost)
                                                : InLanguage("Chyba: ", "Error: ") + sample.error);
    }

    const LayoutNode& element_;
    SampleTexts& samples_;
    QPlainTextEdit* text_;
    QLabel* sample_;
};

// Formatted text with fields in it
class ElementRichTextDialog final : public TextEditorForm {
public:
    ElementRichTextDialog(const LayoutNode& element, const std::vector<ReportSet>& sets, QWidget* parent)
        : TextEditorForm("frmElementRichText", ElementTextDialog::TitleOf(element))
    {
        // The flags are passed again because setParent without them would turn the window into a
        // child widget inside its parent.
        setParent(parent, windowFlags());
        auto* const parts = new QSplitter(Qt::Vertical);
        parts->setChildrenCollapsible(false);
        text_ = AddEditor(parts, "edtText");
        text_->SetEditValue(element.values.value("Text"));
        auto* const fields = new FieldTree(sets, FieldTree::Offers::Functions, parts);
        fields->OnChosen = [this, fields] { InsertInto(text_->Area(), fields->Text()); };
        parts->setSizes({260, 200});
        Rows()->addWidget(parts, 1);
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        AddButton(*buttons, *this, "btnOk", "OK", [this] { accept(); });
        AddButton(*buttons, *this, "btnInsert", ElementTextDialog::InsertCaption(), fields->OnChosen);
        AddButton(*buttons, *this, "btnCancel", InLanguage("Zrušit", "Cancel"), [this] { done(Rejected); });
        Rows()->addLayout(buttons);
        text_->Area().setFocus();
        // Compared in the form WriteRtf gives, not with the stored value, which may spell the same
        // formatting differently and would then count as a change.
        before_ = Text();
    }
    QString Text() const { return WriteRtf(*text_->Area().document()); }

private:
    void reject() override
    {
        if (MayDiscard(Text(), before_)) TextEditorForm::reject();
    }
    QString before_;
    TfwRichEdit* text_;
};

// Takes a temporary dialog, which lives until the call ends, so its text can still be read after
// exec() returns.
template <typename Dialog> bool EditIn(Dialog&& dialog, LayoutNode& element)
{
    if (dialog.exec() != QDialog::Accepted) return false;
    element.values["Text"] = dialog.Text();
    return true;
}

}

bool EditElementText(LayoutNode& element, const std::vector<ReportSet>& sets, SampleTexts& samples, QWidget* parent)
{
    // A rich element holding "[Name]" is edited as plain text, while an empty one gets the rich
    // editor.
    const bool isField = element.values.value("Text").startsWith('['); // of rich texts
    if (element.kind == "Rich" && !isField) return EditIn(ElementRichTextDialog(element, sets, parent), element);
    return EditIn(ElementTextDialog(element, sets, samples, parent), element);
}
