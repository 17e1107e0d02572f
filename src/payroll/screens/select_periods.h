// "Výběr parametrů": processed periods, wage codes and whose results a screen shall show.
//
//   TfrmVpaVyberPar dialog;
//   dialog.SettingsKey = "MzdovePolozky"; // choices can be kept under names
//   dialog.AddPaid(PayItemCodesSQL()); // or AddPeriod and AddCode one by one
//   if (dialog.Execute()) Show(dialog.GetCheckedLists(CheckedKind::Periods).ids, dialog.GetPersonChoice());
#pragma once
#include "forms/modal_form.h"

class QRadioButton;
class TfwButton;
class TfwCheckListBox;

struct TPole { // one that can be ticked
    int Id = 0;
    QString Text;
    bool Selected = false;
};
using TTabPole = std::vector<TPole>;

enum class CheckedKind { Periods, Codes };
enum class PersonChoice { All, Chosen, ChooseNow };

class TfrmVpaVyberPar : public TfwModalForm {
public:
    explicit TfrmVpaVyberPar(QWidget* parent = nullptr);

    bool ShowPeriods = true, ShowCodes = true, ShowPersonChoice = true;
    QString SettingsKey; // empty: nothing can be kept
    void AddPeriod(int obdId, const QString& text);
    void AddCode(int mdkodId, const QString& text, const QString& shown);
    void AddPaid(const QString& codes = {}); // all processed periods, and the codes of a query with mdkodId, mdkodKod and KodNazev
    void OfferChosenPersons(bool offer); // those of the last choice, and proposes them again

    struct Checked {
        QString ids, texts; // joined by ","
    };
    Checked GetCheckedLists(CheckedKind kind); // notes in Periods and Codes what is ticked
    void SetCheckedFromList(CheckedKind kind, const QString& ids); // the others lose their ticks
    PersonChoice GetPersonChoice() const; // what it means is the caller's business
    TTabPole Periods, Codes;

    bool HandlesEnterKey() const override; // until all is ticked that has to be; then Enter is OK

protected:
    void showEvent(QShowEvent* event) override;

private:
    struct Panel {
        QWidget* place = nullptr;
        TfwCheckListBox* list = nullptr;
    };
    Panel AddPanel(const char* name, const char* caption, const char* list);
    QWidget* AddPersonChoice();
    void CheckAll(TfwCheckListBox& list, bool checked);
    void SaveSelection();
    void LoadSelection();
    void UpdateOk();
    const Panel& PanelOf(CheckedKind kind) const { return kind == CheckedKind::Periods ? periods_ : codes_; }
    TTabPole& ItemsOf(CheckedKind kind) { return kind == CheckedKind::Periods ? Periods : Codes; }

    Panel periods_, codes_;
    QWidget* persons_;
    std::vector<QRadioButton*> choices_; // in the order of PersonChoice
    TfwButton *save_, *load_, *ok_;
};

// Whose results the user wants: keys joined by ",", empty for everybody, "0" for nobody. `offered` is the query of those whom he may pick,
// with their keys in "Id"; `before` held until now.
QString TakeChosenPersons(const TfrmVpaVyberPar& dialog, const QString& offered, const QString& before);
