// "Výběr položek k odeslání": banks, wage codes or pay centres whose orders are to be sent.
#pragma once
#include "forms/modal_form.h"

class QLabel;
class TfwButton;
class TfwCheckListBox;
class TfwCustomRadioGroup;

class TfrmPrikazyVybKOdes : public TfwModalForm {
public:
    // `orders`: the query of the list. Central orders can be chosen by plants.
    TfrmPrikazyVybKOdes(const QString& orders, bool central, bool withPayCentres, QWidget* parent);

    QString Column; // after OK: where the values stand
    QStringList Values;

    void accept() override;
    bool HandlesEnterKey() const override { return false; } // Space ticks, Enter is OK

private:
    struct Choice;
    static const Choice kChoices[];
    void ShowChoice();
    void ShowTotal();

    const QString orders_;
    std::vector<const Choice*> choices_;
    QStringList ids_;
    std::vector<double> amounts_;
    TfwCustomRadioGroup* grpVolby_;
    TfwCheckListBox* chbVyber_;
    QLabel* total_;
    TfwButton* btnPotvrdit_ = nullptr;
};
