// What the shell's own dialogs have in common.
#pragma once
#include "base/formats.h" // InLanguage
#include <QDialog>
#include <functional>

class QAbstractButton;

class ShellDialog : public QDialog {
public:
    explicit ShellDialog(const QString& caption, QWidget* parent = nullptr);

protected:
    // A row of buttons at the bottom; the first one answers to Enter.
    QAbstractButton* AddButton(const QString& name, const QString& caption, std::function<void()> click);
    class QVBoxLayout* Rows() const { return rows_; } // everything above the buttons

private:
    class QVBoxLayout* rows_;
    class QHBoxLayout* buttons_;
};
