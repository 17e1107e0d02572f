// The program's message dialog. Everybody calls FwMessageDlg of core/observer.h; this is what it opens.
#pragma once
#include "core/observer.h"
#include <QDialog>
#include <QTimer>

class TMessageForm : public QDialog {
public:
    explicit TMessageForm(const Message& message, QWidget* parent = nullptr);
    DialogResult Result() const { return result_; } // after exec

    // Only b, i, u and br are markup: data and errors with < or & stay readable.
    static QString ToHtml(const QString& text);
    static QString ToPlainText(const QString& text);

protected:
    void keyPressEvent(QKeyEvent* event) override; // Ctrl+C copies the text

private:
    QPushButton* AddButton(const struct MessageButton& button);
    void ShowHelp();
    Message message_;
    DialogResult result_ = DialogResult::Cancel;
    QPushButton* meant_ = nullptr; // by the letter that was pressed
    QTimer typing_;
};
