/*
 * Lets the user tick groups of payment orders and adds up what would be sent. The query given to
 * the constructor becomes the inner query of the chosen grouping; ShowChoice() runs it and fills
 * ids_, amounts_ and the check list in step, so one index fits all three. Each tick leads to
 * ShowTotal(), which allows OK only for a sum above zero. accept() then leaves the grouping's
 * column and the ticked ids for the caller.
 */
#include "exports/screens/choose_orders.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/lists.h"
#include "core/db.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>

// `column` and the Id in `rows` have to mean the same value. Orders without a wage code are
// grouped under Id 0, and it takes ISNULL(vhp_mdkodId,0) to find them again by that 0.
struct TfrmPrikazyVybKOdes::Choice {
    const char *caption, *column, *rows; // %1: the orders
};

namespace {

constexpr int kMinimumWidth = 250, kMinimumHeight = 350;
constexpr char kAmounts[] = ",0.##";

}

// "Text", its "Id" as MarkOrders compares it, and the sum.
const TfrmPrikazyVybKOdes::Choice TfrmPrikazyVybKOdes::kChoices[] = {
    {"Banky", "vhpBanka",
        "SELECT banKod AS Id, banKod+' '+ISNULL(MAX(banNazev),REPLICATE('?',5)) AS Text, SUM(vhpCastka) AS Castka FROM (%1) t "
        "INNER JOIN cisBanka ON banKod=vhpBanka GROUP BY banKod ORDER BY Text"},
    {"Kody", "ISNULL(vhp_mdkodId,0)",
        "SELECT CONVERT(varchar(20),ISNULL(vhp_mdkodId,0)) AS Id, ISNULL(MAX(mdkodKod+' '+mdkodNazev),'bez kódu') AS Text, SUM(vhpCastka) "
        "AS Castka FROM (%1) t LEFT JOIN mdkodZVP ON mdkodId=vhp_mdkodId GROUP BY ISNULL(vhp_mdkodId,0) ORDER BY Text"},
    {"Závody", "vhp_gzzId",
        "SELECT CONVERT(varchar(20),vhp_gzzId) AS Id, MAX(gzzCislo+' '+gzzNazev) AS Text, SUM(vhpCastka) AS Castka FROM (%1) t "
        "INNER JOIN GSeznamZZ ON gzzId=vhp_gzzId GROUP BY vhp_gzzId ORDER BY Text"},
    {"VStř.", "ISNULL(vhpKmenHS,'0')",
        "SELECT ISNULL(vhpKmenHS,'0') AS Id, ISNULL(vhpKmenHS,'0') AS Text, SUM(vhpCastka) AS Castka FROM (%1) t "
        "GROUP BY ISNULL(vhpKmenHS,'0') ORDER BY Id"},
};

TfrmPrikazyVybKOdes::TfrmPrikazyVybKOdes(const QString& orders, bool central, bool withPayCentres, QWidget* parent)
    : TfwModalForm("frmPrikazyVybKOdes", parent)
    , orders_(orders)
    , choices_{&kChoices[0], &kChoices[1]}
    , grpVolby_(new TfwCustomRadioGroup(this))
    , chbVyber_(new TfwCheckListBox(this))
    , total_(new QLabel(this))
{
    setWindowTitle(QStringLiteral("Výběr položek k odeslání"));
    setMinimumSize(kMinimumWidth, kMinimumHeight);
    resize(fontMetrics().height() * 26, fontMetrics().height() * 28);
    if (central) choices_.push_back(&kChoices[2]);
    if (withPayCentres) choices_.push_back(&kChoices[3]);

    std::vector<RadioItem> items;
    // The value of a button is its position in choices_, not in kChoices: without central orders
    // but with pay centres, 2 stands for kChoices[3].
    for (int i = 0; i < int(choices_.size()); ++i) items.push_back({QString::fromUtf8(choices_[i]->caption), i});
    grpVolby_->setObjectName("grpVolby");
    grpVolby_->GetProperties().Items = items;
    grpVolby_->GetProperties().ImmediatePost = true;
    // Set before the handler is attached, so that ShowChoice() isn't called while the OK button is
    // still missing.
    grpVolby_->SetEditValue(0);
    grpVolby_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ShowChoice(); }); };
    chbVyber_->setObjectName("chbVyber");
    chbVyber_->OnClickCheck = [this](TfwCheckListBox&, int) { ShowTotal(); };
    total_->setObjectName("lblCelkem");

    auto* const sum = new QHBoxLayout;
    sum->addWidget(new QLabel(QStringLiteral("Vybráno k odeslání"), this));
    sum->addWidget(total_);
    sum->addStretch(1);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    btnPotvrdit_ = AddButton(*buttons, *this, "btnPotvrdit", "&Potvrdit", [this] { accept(); });
    btnPotvrdit_->setDefault(true);
    AddButton(*buttons, *this, "btnStorno", "&Storno", [this] { reject(); });
    auto* const rows = new QVBoxLayout(this);
    rows->addWidget(grpVolby_);
    rows->addWidget(chbVyber_, 1);
    rows->addLayout(sum);
    rows->addLayout(buttons);
    // Has to wait until btnPotvrdit_ exists, because ShowTotal() enables or disables it.
    ShowChoice();
    chbVyber_->setFocus();
}

void TfrmPrikazyVybKOdes::ShowChoice()
{
    const Choice& choice = *choices_[grpVolby_->EditValue().ToInt()];
    const SqlResult found = GetDB().Run(QString::fromUtf8(choice.rows).arg(orders_));
    const ResultSet& rows = found.sets.at(0);
    // All three are emptied together, so ticks made under the previous grouping are gone.
    ids_.clear();
    amounts_.clear();
    chbVyber_->clear();
    for (int row = 0; row < rows.Rows(); ++row) {
        // Columns are read by position, so each query has to give Id, Text and the sum in this
        // order.
        ids_.append(rows.At(row, 0).ToText());
        amounts_.push_back(rows.At(row, 2).ToDouble());
        chbVyber_->AddItem(
            QStringLiteral("%1 (%2 Kč)").arg(rows.At(row, 1).ToText(), Formats::Current().FormatNumber(amounts_.back(), kAmounts)));
    }
    if (!ids_.isEmpty()) chbVyber_->SetItemIndex(0);
    ShowTotal();
}

void TfrmPrikazyVybKOdes::ShowTotal()
{
    double total = 0;
    for (int row = 0; row < int(ids_.size()); ++row)
        if (chbVyber_->Checked(row)) total += amounts_[row];
    total_->setText(QStringLiteral("<b>%1</b> Kč").arg(Formats::Current().FormatNumber(total, kAmounts)));
    // Ticked groups of 1000 and 250 give 1250 and OK is enabled; with nothing ticked the sum is 0
    // and it is not.
    btnPotvrdit_->setEnabled(total > 0);
}

void TfrmPrikazyVybKOdes::accept()
{
    // Column and Values are taken from the same grouping, and before the base class ends the
    // dialog, so the caller finds both filled.
    Column = choices_[grpVolby_->EditValue().ToInt()]->column;
    Values.clear();
    for (int row = 0; row < int(ids_.size()); ++row)
        if (chbVyber_->Checked(row)) Values.append(ids_[row]);
    TfwModalForm::accept();
}
