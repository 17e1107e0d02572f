#include "forms/record_list.h"
#include "controls/grid.h"
#include "controls/look.h"
#include "core/db.h"
#include "forms/forms.h"
#include <QDialogButtonBox>
#include <QVBoxLayout>

TfrmRecordList::TfrmRecordList(const QString& sql)
    : TfwModalForm(QStringLiteral("frmRecordList"))
    , grid_(new TfwGrid(this))
{
    setWindowTitle(QStringLiteral("Výběr záznamu"));
    TfwGridView& view = grid_->AddView(QStringLiteral("TfwGridTableView"), QStringLiteral("grdRecordsView"));
    for (const char* caption : {"ID", "Kód", "Název"}) view.CreateItem().Caption = QString::fromUtf8(caption);
    view.Items(0).SetVisible(false);
    view.Items(2).Width = 260;
    const SqlResult result = GetDB().Run(sql);
    const ResultSet& rows = result.sets.at(0);
    view.DataController.SetRecordCount(rows.Rows());
    for (int row = 0; row < rows.Rows(); ++row)
        for (int column = 0; column < std::min(3, int(rows.columns.size())); ++column)
            view.DataController.SetValue(row, view.Items(column).Data(), rows.At(row, column));
    GetForms()->SetupBrowseGrid(*grid_);
    view.DataController.FocusRow(0);
    view.OnCellDblClick = [this](TfwGridView&, const GridCell&) {
        accept();
        return true;
    };

    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto* const column = new QVBoxLayout(this);
    column->addWidget(grid_);
    column->addWidget(buttons);
    resize(ForLetters(460), ForLetters(360));
}

int TfrmRecordList::RecordCount() const { return grid_->ActiveView()->DataController.RecordCount(); }

QString TfrmRecordList::GetSelectedID() const
{
    const TfwGridView& view = *grid_->ActiveView();
    const int record = RecordCount() == 1 ? 0 : view.DataController.FocusedRecord();
    return record < 0 ? QString() : view.DataController.Value(record, view.Items(0).Data()).ToText();
}

QString TfrmRecordList::Pick() { return RecordCount() == 1 || (RecordCount() > 1 && Execute()) ? GetSelectedID() : QString(); }
