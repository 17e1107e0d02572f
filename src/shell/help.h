// F1 opens the help page of the window in use.
#pragma once
#include <QObject>
#include <QString>

// Windows are told apart by their form's class: "TfrmOsobaEdit". A form that is no C++ class of that name is given it here.
void SetFormClass(QWidget& form, const QString& name);
QString FormClassOf(const QWidget& widget); // empty: no form

QString CurrentHelpTopic(); // empty: there is none
void ShowHelpTopic(const QString& topic); // HELP/<topic>.html beside the program

class HelpKey : public QObject { // as long as it lives
public:
    explicit HelpKey(QObject* owner);

private:
    bool eventFilter(QObject* receiver, QEvent* event) override;
};
