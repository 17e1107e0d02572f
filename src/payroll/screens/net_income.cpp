/*
 * Shows in a modal window what one person earned net in each of the last few periods, and prints
 * it. The user picks the last period and a number of months; Calculate turns them into a query
 * through NetIncomeSQL and loads it into income_, which feeds the banded grid by way of source_.
 * All arithmetic happens in the SQL, so the grid and the printout merely display its columns.
 * Printing stays disabled until a calculation has returned rows, and shownSQL_ remembers which
 * query the grid stands for.
 */
#include "payroll/screens/net_income.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "controls/grid_print.h"
#include "core/fw_data_set.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QPrintDialog>
#include <QPrinter>

namespace {

constexpr int kUsualMonths = 3;

// The field must be an alias produced by NetIncomeSQL, and band is an index into kBands, so
// neither array can be reordered on its own.
struct IncomeColumn {
    const char* field;
    const char* caption;
    int band;
    bool deducted; // in red
};
constexpr const char* kBands[] = {"", "Příjem zdaněný zálohou", "Příjem zdaněný srážkou", "Ostatní příjmy", "Čistý příjem"};
constexpr IncomeColumn kIncomeColumns[] = {
    {"Obdobi", "Období", 0, false},
    {"PrijDanZal", "Příjem", 1, false},
    {"OdpPoj", "Pojistné", 1, true},
    {"DanZal", "Daň", 1, true},
    {"DanSleva", "Slevy", 1, false},
    {"DanBonus", "Bonus", 1, false},
    {"PrijDanSraz", "Příjem", 2, false},
    {"OdpPojSr", "Pojistné", 2, true},
    {"DanSraz", "Daň", 2, true},
    {"PrijNezd", "Nezdaněné", 3, false},
    {"NemDav", "Nemocenské dávky", 3, false},
    {"PrijCist", "Bez bonusu", 4, false},
    {"PrijCistB", "S bonusem", 4, false},
};

class TfrmCistyPrijem : public TfwModalForm {
public:
    // The data set starts with a query for person 0 and period 0; Calculate puts the real one in
    // its place before it loads anything.
    TfrmCistyPrijem(int kdoId, const QString& caption)
        : TfwModalForm("frmCistyPrijem")
        , kdoId_(kdoId)
        , income_(NetIncomeSQL(0, 0, 1), {.editable = false})
    {
        setWindowTitle(caption);
        resize(fontMetrics().height() * 65, fontMetrics().height() * 28);
        SharedLists& lists = ShdGlob().Lists();
        FormBuilder builder([&](const QString& name) { return lists.Source(name); });
        auto* rows = new QVBoxLayout(this);
        rows->addWidget(builder.Build(Group("", "Výběr období",
                                          {Lookup("cboObdobi", "Období do", "usedPeriods", "obdId", "Obdobi").Free(),
                                              Whole("edPocMes", "Počet měsíců").Set("MinValue", 1).Free(),
                                              Button("btnVypocet", "&Výpočet", [this] { Guarded([this] { Calculate(); }); }),
                                              Button("btnTisk", "&Tisk", [this] { Guarded([this] { Print(); }); })}),
            this));
        rows->addWidget(MakeGrid(), 1);
        // The list is refreshed before its first row is read, as that row becomes the proposed
        // last period. With no periods at all the choice stays unset.
        lists.Refresh("usedPeriods");
        const DataSet& periods = lists.Get("usedPeriods").GetDataSet();
        if (!periods.IsEmpty()) Edit("cboObdobi").SetEditValue(periods.ValueAt(0, periods.FieldByName("obdId").Index()));
        Edit("edPocMes").SetEditValue(kUsualMonths);
        // Calculate enables it once there are rows to print.
        RequireControl(*this, "btnTisk").setEnabled(false);
    }

private:
    CustomEdit& Edit(const char* name) { return RequireControl<CustomEdit>(*this, name); }
    QWidget* MakeGrid()
    {
        grid_ = new TfwGrid(this);
        grid_->setObjectName("grdSeznam");
        TfwGridView& view = grid_->AddView("TfwGridDBBandedTableView", "grdSeznamView");
        source_.SetDataSet(&income_.GetDataSet());
        view.DataController.SetDataSource(&source_);
        while (view.Bands.Count() < int(std::size(kBands))) view.Bands.Add();
        // The captions go by position, so the view needs its five bands before this loop and
        // before a column is assigned to one.
        for (int band = 0; band < view.Bands.Count(); ++band) view.Bands.Items(band).Caption = QString::fromUtf8(kBands[band]);
        for (const IncomeColumn& column : kIncomeColumns) {
            TfwGridColumn& item = view.CreateColumn(QString::fromLatin1(column.field));
            item.Caption = QString::fromUtf8(column.caption);
            item.SetBandIndex(column.band);
            // The tag carries the deducted flag over to OnGetContentStyle below, which sees only
            // the grid's column and not kIncomeColumns.
            item.Tag = column.deducted;
            // Band 0 holds the period, which is text, so it gets no number format.
            if (column.band == 0) continue;
            item.SetPropertiesClass("TfwNumberEditProperties");
            // Groups thousands and shows at most two decimals, without trailing zeros: 12500.50
            // ends in a single 5 after the decimal separator.
            item.GetProperties().Find("DisplayFormat")->Set(",0.##");
        }
        view.OptionsData.Editing = false;
        view.Styles.OnGetContentStyle = [this](TfwGridView& shown, int record, TfwGridColumn* column) {
            // The column may be null, hence the test before its tag is read. A deduction of zero
            // keeps the normal colour, so red marks only amounts that really lower the income.
            const bool deducted = column && column->Tag() && shown.DataController.Value(record, column->Data()).ToDouble() != 0;
            return deducted ? &red_ : nullptr;
        };
        if (GetForms()) GetForms()->SetupBrowseGrid(*grid_);
        return grid_;
    }
    void Calculate()
    {
        // Posting moves what is still being typed into the edit values read below; if either
        // editor refuses its text, the grid keeps its present content.
        if (!Edit("cboObdobi").PostEditValue() || !Edit("edPocMes").PostEditValue()) return;
        const int last = int(Edit("cboObdobi").EditValue().ToInt()), months = int(Edit("edPocMes").EditValue().ToInt());
        const QString sql = NetIncomeSQL(kdoId_, last, months);
        // Comparing the whole query text covers the period and the count at once, so pressing the
        // button again without a change costs no trip to the database.
        if (last == 0 || months < 1 || shownSQL_ == sql) return; // the same as before
        income_.SetSQL(sql);
        income_.Refresh();
        // Remembered only after Refresh has returned: if it throws, the same choice can be tried
        // again instead of being taken for the one shown.
        shownSQL_ = sql;
        grid_->ActiveView()->ApplyBestFit();
        RequireControl(*this, "btnTisk").setEnabled(!income_.IsEmpty());
        if (income_.IsEmpty()) FwMessageDlg(QStringLiteral("není žádný příjem"), DialogType::Information);
    }
    void Print()
    {
        QPrinter printer(QPrinter::HighResolution);
        printer.setPageSize(QPageSize(QPageSize::A4));
        // The paper is laid out for the grid before the dialog opens, so the user starts from
        // those settings and can still change them. Cancelling prints nothing.
        LayPaper(*grid_->ActiveView(), printer);
        if (QPrintDialog(&printer, this).exec() != QDialog::Accepted) return;
        PrintOn(printer, [&] { PrintGrid(*grid_->ActiveView(), printer, {.title = windowTitle()}); });
    }
    const int kdoId_;
    TfwDataSet income_;
    QString shownSQL_; // empty until a query has succeeded
    DataSource source_;
    // A member rather than a local, because the style handler returns a pointer to it.
    const TfwStyle red_{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}};
    TfwGrid* grid_ = nullptr;
};

}

// The queries are nested because SQL Server can't use an alias within the SELECT list that defines
// it: S sums each period, T derives PrijCist from these sums, and the outermost query adds the
// bonus. Reliefs and bonus change sign in S, so they are added later. For example, income 30000,
// insurance 3480, tax 4500 and relief 2570 give 30000-3480-4500+2570 = 24590; a bonus of 500 makes
// PrijCistB 25090.
QString NetIncomeSQL(int kdoId, int lastObdobi, int months)
{
    // ISNULL guards each amount, since one NULL would make the whole sum of its row NULL. The
    // final WHERE drops periods in which all four kinds of income are zero, even if they have
    // deductions.
    return QStringLiteral(
        "SELECT T.*, PrijCist+DanBonus AS PrijCistB FROM (SELECT S.*, "
        "PrijDanZal-OdpPoj-DanZal+DanSleva+PrijDanSraz-OdpPojSr-DanSraz+PrijNezd"
        "+NemDav AS PrijCist FROM (SELECT dbo.acfGetObdText(vkd_obdId,'RRRR/MM') AS Obdobi, "
        "SUM(ISNULL(vkdPrijDanTab,0)+ISNULL(vkdPrijDanZal,0)) AS PrijDanZal, SUM(ISNULL(vkdPojistne,0)) AS OdpPoj, "
        "SUM(ISNULL(vkdDanTab,0)+ISNULL(vkdDanZal,0)+ISNULL(vkdDanSolid,0)) AS DanZal, "
        "-SUM(ISNULL(vkdDanSleva,0)+ISNULL(vkdDanSlevaDeti,0)) AS DanSleva, -SUM(ISNULL(vkdDanBonus,0)) AS DanBonus, "
        "SUM(ISNULL(vkdPrijDanSraz,0)) AS PrijDanSraz, SUM(ISNULL(vkdPojistneSr,0)) AS OdpPojSr, SUM(ISNULL(vkdDanSraz,0)) AS DanSraz, "
        "SUM(ISNULL(vkdPrijNezd,0)-ISNULL(vkdPrevod,0)) AS PrijNezd, SUM(ISNULL(vkdPrijNemDav,0)) AS NemDav "
        "FROM vkdMzdList WHERE vkd_kdoId=%1 AND vkd_obdId BETWEEN %2 AND %3 GROUP BY vkd_obdId) S) T "
        "WHERE PrijDanZal<>0 OR PrijDanSraz<>0 OR PrijNezd<>0 OR NemDav<>0 ORDER BY Obdobi")
        .arg(kdoId)
        .arg(IncObdobi(lastObdobi, 1 - months))
        .arg(lastObdobi);
}

// The temporary window lives until Execute returns, so nothing needs to be freed.
void ShowNetIncome(int kdoId, const QString& caption) { TfrmCistyPrijem(kdoId, caption).Execute(); }
