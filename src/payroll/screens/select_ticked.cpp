/*
 * Builds a modal list of check boxes from a query's rows, ticks those the caller already holds and
 * hands back the ticked ones on OK. ids_, codes_ and the list are filled together, so one row
 * number leads to the same row in each of them. Ids is read when the dialog is shown, so the
 * caller sets it between construction and Execute(). It is rewritten in accept() alone, so Storno
 * leaves the caller's choice as it was.
 */
#include "payroll/screens/select_ticked.h"
#include "controls/button.h"
#include "controls/label_edit.h"
#include "controls/lists.h"
#include "core/db.h"
#include "forms/screen_controls.h"
#include <QBoxLayout>

TfrmHromVyber::TfrmHromVyber(const QString& caption, const QString& sql, QWidget* parent)
    : TfwModalForm("frmHromVyber", parent)
    , list_(new TfwCheckListBox(this))
{
    setWindowTitle(caption);
    const int unit = fontMetrics().height();
    // With a line height of 16 and a caption 400 pixels wide the second width wins: 16 * 9 + 500 =
    // 644 against 16 * 26 = 416.
    resize(std::max(unit * 26, unit * 9 + fontMetrics().horizontalAdvance(caption) * 5 / 4), unit * 30); // the whole title
    list_->setObjectName("CheckListBox1");
    list_->OnClickCheck = [this](TfwCheckListBox&, int) { EnableOk(); };
    if (!sql.isEmpty()) {
        const SqlResult found = GetDB().Run(sql);
        const ResultSet& rows = found.sets.at(0);
        const int id = rows.Find("Id"), text = rows.Find("Text"), code = rows.Find("Kod");
        for (int row = 0; row < rows.Rows(); ++row) {
            ids_.append(rows.At(row, id).ToText());
            // Without a Kod column codes_ stays empty, and accept() then leaves Codes empty too.
            if (code >= 0) codes_.append(rows.At(row, code).ToText());
            list_->AddItem(rows.At(row, text).ToText());
        }
    }

    auto* const ticks = new QHBoxLayout;
    auto* const label = new TfwLabel(this);
    label->SetCaption(QStringLiteral("Vybrat"));
    ticks->addWidget(label);
    TfwButton* const all = AddButton(*ticks, *this, "btnVse", "vše", [this] { TickAll(true); });
    TfwButton* const none = AddButton(*ticks, *this, "btnNic", "nic", [this] { TickAll(false); });
    ticks->addStretch(1);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    ok_ = AddButton(*buttons, *this, "btnOk", "Ok", [this] { accept(); });
    ok_->setDefault(true);
    AddButton(*buttons, *this, "btnStorno", "Storno", [this] { reject(); });

    auto* const rows = new QVBoxLayout(this);
    if (ids_.isEmpty()) {
        auto* const empty = new TfwLabel(this);
        empty->SetCaption(QStringLiteral("Seznam neobsahuje žádnou položku"));
        rows->addWidget(empty, 1, Qt::AlignCenter);
    }
    rows->addWidget(list_, 1);
    rows->addLayout(ticks);
    rows->addLayout(buttons);
    for (QWidget* const one : std::initializer_list<QWidget*>{list_, label, all, none}) one->setVisible(!ids_.isEmpty());
}

void TfrmHromVyber::showEvent(QShowEvent* event)
{
    // Ticks are set from Ids at each showing; an id in Ids that has no row here is dropped on OK.
    for (int row = 0; row < ids_.size(); ++row) list_->SetChecked(row, Ids.contains(ids_[row]));
    if (!ids_.isEmpty()) {
        list_->SetItemIndex(0);
        list_->setFocus();
    }
    EnableOk();
    TfwModalForm::showEvent(event);
}

void TfrmHromVyber::TickAll(bool ticked)
{
    for (int row = 0; row < ids_.size(); ++row) list_->SetChecked(row, ticked);
    EnableOk();
}

void TfrmHromVyber::EnableOk()
{
    bool isAnyTicked = false;
    // No rows means nothing ticked, so OK stays disabled for an empty list.
    for (int row = 0; row < ids_.size(); ++row) isAnyTicked = isAnyTicked || list_->Checked(row);
    ok_->setEnabled(isAnyTicked);
}

void TfrmHromVyber::accept()
{
    Ids.clear();
    Codes.clear();
    for (int row = 0; row < ids_.size(); ++row) {
        if (!list_->Checked(row)) continue;
        Ids.append(ids_[row]);
        if (!codes_.isEmpty()) Codes.append(codes_[row]);
    }
    TfwModalForm::accept();
}
