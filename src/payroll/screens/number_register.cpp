/*
 * Lets personal and employment numbers be edited in a grid, with three lists of unused numbers
 * beside it to choose from. The rows come from NumberRegisterSQL, and before a row is stored
 * CheckNumbers has to accept them. After storing, the personal number is passed on, and RowSaved
 * brings the rows, the free numbers and the shared lists up to date. Rows can be neither added nor
 * deleted here, which is enforced in the grid, the data set and the toolbar.
 */
#include "payroll/screens/number_register.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "controls/look.h"
#include "controls/memo.h"
#include "payroll/registers/number_register.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/free_numbers.h"
#include <QBoxLayout>
#include <QLabel>

namespace {

// Only the two numbers lack ReadOnly; the other columns help to recognise the person and the
// employment. Each Band heads the columns that follow it, up to the next one.
constexpr EditColumn kNumberColumns[] = {
    Band("Osoba"),
    {"kdoOsCis", "Osobní číslo", 90},
    EditColumn{"kdoInternalName", "Jméno", 170}.ReadOnly(),
    EditColumn{"PerStatus", "Stav", 100}.Picks("kdo_ppsId", "personStatuses", "ppsName").ReadOnly(),
    EditColumn{"kdoArchiv", "Archiv", 55}.ReadOnly(),
    Band("Pracovní poměr"),
    {"kdaCisPrac", "Pracovní číslo", 100},
    EditColumn{"DruhPPV", "Druh", 150}.ReadOnly(),
    EditColumn{"kdaDatVzPV", "Od"}.ReadOnly(),
    EditColumn{"kdaDatKonPV", "Do"}.ReadOnly(),
    EditColumn{"kdaPrimarniPP", "Primární", 65}.ReadOnly(),
    EditColumn{"kdaArchiv", "Archiv", 55}.ReadOnly(),
    Band("Středisko"),
    EditColumn{"hsCislo", "Číslo", 60}.ReadOnly(),
    EditColumn{"hsNazev", "Název", 130}.ReadOnly(),
    Band("Pracovní místo"),
    EditColumn{"pwpCode", "Kód", 60}.ReadOnly(),
    EditColumn{"pwpName", "Název", 130}.ReadOnly(),
};

constexpr int kFreeNumbersWidth = 104;
struct FreeNumbers {
    NumberKind kind;
    const char *name, *caption;
};
// ShowFreeNumbers pairs these entries with free_ by index, so InitForm must create the memos in
// this order.
constexpr FreeNumbers kFreeNumbers[] = {{NumberKind::Personal, "memOsobni", "Volná osobní"},
    {NumberKind::Employment, "memPracovni", "Volná pracovní"}, {NumberKind::Both, "memSpolecna", "Volná v obou"}};

}

bool TfrmEvidKDCisla::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    View().OptionsData.Appending = false;
    View().OptionsData.Deleting = false;
    // The grid option stops only the grid's own deleting; this veto holds for deletions that reach
    // the data set in another way.
    Rows().BeforeDelete = [](DataSet&) { return false; };

    auto* const split = new TfwSplitter(&Client());
    auto* const panel = new QWidget(split);
    auto* const thirds = new QHBoxLayout(panel);
    thirds->setContentsMargins(4, 4, 4, 4);
    for (const FreeNumbers& numbers : kFreeNumbers) {
        auto* const third = new QVBoxLayout;
        auto* const list = new TfwMemo(panel);
        list->setObjectName(numbers.name);
        list->GetProperties().ReadOnly = true;
        list->setMinimumWidth(ForLetters(kFreeNumbersWidth));
        free_.push_back(list);
        third->addWidget(new QLabel(QString::fromUtf8(numbers.caption), panel));
        third->addWidget(list, 1);
        thirds->addLayout(third, 1);
    }
    QLayout& client = *Client().layout();
    // Inserting the register's widget into the splitter gives it a new parent and so takes it out
    // of the client layout, where the splitter then takes its place. Index 0 puts it before the
    // panel.
    split->insertWidget(0, client.itemAt(0)->widget());
    client.addWidget(split);
    split->setStretchFactor(0, 1); // the rest of the window is the register's
    ShowFreeNumbers();
    return true;
}

// A person with two employments has two rows with the same kdoId, so it takes both keys to
// identify a row.
TfrmEditList::Setup TfrmEvidKDCisla::GetSetup() const { return {"EvidKDCisla", "kdOsoba", "kdoId;kdaId", kNumberColumns}; }

QString TfrmEvidKDCisla::GetSQL() const { return NumberRegisterSQL(); }

FieldUse TfrmEvidKDCisla::UseOf(const QString& field, int record) const
{
    // The personal number can be edited in each row, the employment number only where there is an
    // employment: with a null kdaId there is no record that could hold it.
    return field == "kdoOsCis" || (field == "kdaCisPrac" && !ValueAt(record, "kdaId").IsNull()) ? FieldUse::Edited : FieldUse::Shown;
}

// The check gets the whole data set, not just the row being posted.
bool TfrmEvidKDCisla::CheckBeforePost(DataSet&) { return CheckNumbers(Rows()); }

void TfrmEvidKDCisla::AfterPostHook(DataSet& row) { PassOnPersonalNumber(row); }

void TfrmEvidKDCisla::RowSaved()
{
    TfrmEditList::RowSaved(); // the same person may stand in several rows
    ShowFreeNumbers();
    // These shared lists hold persons and employments for other screens too, which would otherwise
    // go on offering the old numbers.
    for (const char* list : {"persons", "employments"}) ShdGlob().Lists().Refresh(list);
}

void TfrmEvidKDCisla::ShowFreeNumbers()
{
    for (size_t i = 0; i < free_.size(); ++i) {
        // A new list for each kind, so that numbers of one kind don't run into the next memo. Each
        // number gets a line of its own.
        QStringList numbers;
        FindFreeNumbers(numbers, kFreeNumbers[i].kind, true, 0, 0);
        free_[i]->SetEditValue(numbers.join('\n'));
    }
}

void TfrmEvidKDCisla::UpdateActionStates()
{
    // The base comes first, as it sets the states that are overridden here.
    TfrmEditList::UpdateActionStates();
    for (const char* name : {"actNew", "actDelete"}) {
        ToolBar().GetAction(name).SetVisible(false);
        ToolBar().GetAction(name).SetEnabled(false);
    }
}
