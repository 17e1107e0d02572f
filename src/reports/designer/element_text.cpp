#include "reports/designer/element_text.h"
#include "base/error.h"
#include "base/formats.h"
#include "controls/rich_edit.h"
#include "core/observer.h"
#include "reports/designer/field_tree.h"
#include "richtext/rtf.h"
#include "shell/dialog.h"
#include <QBoxLayout>
#include <QFile>
#include <QImage>
#include <QLabel>
#include <QPlainTextEdit>
#include <QScreen>
#include <QSplitter>
#include <QTextEdit>

namespace {

class ElementTextDialog final : public ShellDialog {
public:
    ElementTextDialog(const LayoutNode& element, const std::vector<ReportSet>& sets, SampleTexts& samples, QWidget* parent)
        : ShellDialog(InLanguage("Text prvku %1", "Text of %1").arg(element.name), parent)
        , element_(element)
        , samples_(samples)
    {
        setObjectName("frmElementText");
        auto* const parts = new QSplitter(Qt::Vertical);
        parts->setChildrenCollapsible(false);
        if (element.kind == "Rich" && !element.values.value("Text").startsWith('[')) {
            rich_ = new TfwRichEdit(parts);
            rich_->setObjectName("edtText");
            rich_->SetEditValue(element.values.value("Text"));
        } else {
            plain_ = new QPlainTextEdit(element.values.value("Text"), parts);
            plain_->setObjectName("edtText");
            plain_->setTabChangesFocus(true);
            connect(plain_, &QPlainTextEdit::textChanged, this, [this] { ShowSample(); });
        }
        fields_ = new FieldTree(sets, FieldTree::Offers::Functions, parts);
        fields_->OnChosen = [this] { InsertChosen(); };
        parts->setSizes({130, 330});
        Rows()->addWidget(parts, 1);
        sample_ = new QLabel;
        sample_->setObjectName("lblSample");
        sample_->setTextFormat(Qt::PlainText);
        sample_->setWordWrap(true);
        Rows()->addWidget(sample_);
        AddButton("btnOk", "OK", [this] { accept(); });
        AddButton("btnInsert", InLanguage("&Vložit do textu", "&Insert into the text"), [this] { InsertChosen(); });
        if (element.kind == "Image")
            AddButton("btnFile", InLanguage("&Obrázek ze souboru...", "&Picture from a file..."), [this] { ReadPicture(); });
        AddButton("btnCancel", InLanguage("Zrušit", "Cancel"), [this] { reject(); });
        resize(QSize(820, 640).boundedTo(screen()->availableSize() * 9 / 10));
        ShowSample();
        Editor()->setFocus();
    }
    QString Text() const { return rich_ ? rich_->EditValue().ToText() : plain_->toPlainText(); }

private:
    QWidget* Editor() const { return rich_ ? static_cast<QWidget*>(&rich_->Area()) : plain_; }

    // Between brackets that are open it is a part of what stands there.
    void InsertChosen()
    {
        const QString chosen = fields_->Text();
        if (chosen.isEmpty()) return;
        QTextCursor cursor = rich_ ? rich_->Area().textCursor() : plain_->textCursor();
        const QString before = (rich_ ? rich_->Area().toPlainText() : plain_->toPlainText()).left(cursor.selectionStart());
        const bool isInside = before.lastIndexOf('[') > before.lastIndexOf(']');
        cursor.insertText(isInside ? chosen : '[' + chosen + ']');
        if (chosen.endsWith(')')) // what the function wants comes next
            cursor.movePosition(
                QTextCursor::Left, QTextCursor::MoveAnchor, int(chosen.size() - chosen.indexOf('(')) - 1 + (isInside ? 0 : 1));
        rich_ ? rich_->Area().setTextCursor(cursor) : plain_->setTextCursor(cursor);
        Editor()->setFocus();
    }
    void ReadPicture()
    {
        const QString name =
            GetObserver().AskFile({.filter = InLanguage("Obrázky (*.png,*.jpg,*.bmp,*.gif,*.svg)|*.png;*.jpg;*.jpeg;*.bmp;*.gif;*.svg",
                                       "Pictures (*.png,*.jpg,*.bmp,*.gif,*.svg)|*.png;*.jpg;*.jpeg;*.bmp;*.gif;*.svg")});
        if (name.isEmpty()) return;
        QFile file(name);
        if (!file.open(QIODevice::ReadOnly)) throw Error(file.errorString());
        const QByteArray bytes = file.readAll();
        if (QImage::fromData(bytes).isNull()) throw Error("Obrázek nelze přečíst.");
        plain_->setPlainText(QString::fromLatin1(bytes.toBase64()));
    }
    void ShowSample()
    {
        if (rich_) return sample_->hide();
        LayoutNode changed = element_;
        changed.values["Text"] = Text();
        const SampleTexts::Sample sample = samples_.Of(changed);
        sample_->setText(sample.error.isEmpty() ? InLanguage("Vytiskne se: ", "Prints: ") + sample.text.left(200)
                                                : InLanguage("Chyba: ", "Error: ") + sample.error);
    }

    const LayoutNode& element_;
    SampleTexts& samples_;
    TfwRichEdit* rich_ = nullptr;
    QPlainTextEdit* plain_ = nullptr;
    FieldTree* fields_;
    QLabel* sample_;
};

}

bool EditElementText(LayoutNode& element, const std::vector<ReportSet>& sets, SampleTexts& samples, QWidget* parent)
{
    ElementTextDialog dialog(element, sets, samples, parent);
    if (dialog.exec() != QDialog::Accepted) return false;
    element.values["Text"] = dialog.Text();
    return true;
}
