/*
 * Shows the wage results of one employment month by month in a modal window that can't be edited,
 * and remembers how the user arranged its columns. The window builds the grid, restores the stored
 * arrangement and then makes the list of columns to tick. A tick is stored at once, whereas order
 * and widths are stored by ShowUVPHistorie after the window closes. The field names in kHistoryOf
 * tie together the grid, the tick list and the stored settings.
 */
#include "payroll/screens/wage_history.h"
#include "base/ini_file.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "core/fw_data_set.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include "payroll/registers/month_results.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>
#include <QScrollBar>

namespace {

// A bare field name is the key for whether the column shows, and the name with kWidthOf for its
// width; kOrder holds field names, each followed by a semicolon. Renaming a field in kHistoryOf
// therefore loses what users have stored for it.
constexpr char kSettings[] = "Software\\Korvat\\UVPHistorie", kOrder[] = "_Poradi", kWidthOf[] = "_W";

// The period has to stay first: it is left out of the tick list and is never hidden by a stored
// setting. Entry i of the tick list stands for kHistoryOf[i + 1].
constexpr GridColumn kHistoryOf[] = {
    {"vkd_obdId", "Období", 0, "", kYearMonth},
    {"vkdTarif", "Osobní tarif", 0, "", kPrecise},
    {"vkdPlat", "Měsíční mzda", 0, "", kAmount},
    {"vkdDovNevyb", "Zůstatek dovolené", 0, "", kAmount},
    {"vkdDovNevybPd", "ve dnech", 0, "", kAmount},
    {"vkdNormoHodSkut", "Měsíční fond hodin", 0, "", kAmount},
    {"vkdHodOdprac", "Odpracované hodiny", 0, "", kAmount},
    {"vkdPdOdprac", "Odpracované dny", 0, "", kAmount},
    {"vkdFlexiFond", "Flexi fond", 0, "", kAmount},
    {"PenZdan", "Příjmy zdaněné", 0, "", kAmount},
    {"vkdPenNezdan", "Příjmy nezdaněné", 0, "", kAmount},
    {"vkdZaklSoz", "Základ SOZ", 0, "", kAmount},
    {"SocPoj", "Sociální pojištění", 0, "", kAmount},
    {"vkdZaklVzp", "Základ VZP", 0, "", kAmount},
    {"ZdrPoj", "Zdravotní pojištění", 0, "", kAmount},
    {"vkdPripPojDan", "Zvýš. zákl. daň zal.", 0, "", kAmount},
    {"vkdZaklTab", "Zákl. daň zal.", 0, "", kAmount},
    {"Dan", "Daň zál. po slevě", 0, "", kAmount},
    {"vkdPripPojDanSr", "Zvýš. zákl. daň sr.", 0, "", kAmount},
    {"ZaklSrDPP", "Zákl. daň DPP", 0, "", kAmount},
    {"ZaklSrPaus", "Zákl. daň pauš.", 0, "", kAmount},
    {"ZaklSrOst", "Zákl. daň ost. sr.", 0, "", kAmount},
    {"ZaklSrNerez", "Zákl. daň odm. stat.", 0, "", kAmount},
    {"Nemoc", "Náhrada nemoc", 0, "", kAmount},
    {"OstatniPrijmy", "Ostatní příjmy", 0, "", kAmount},
    {"HrubaMzda", "Hrubá mzda", 0, "", kAmount},
    {"Srazky", "Srážky", 0, "", kAmount},
    {"CistaMzda", "Čistá mzda", 0, "", kAmount},
    {"KVyplate", "K výplatě", 0, "", kAmount},
    {"Odmeny", "Odměny celkem", 0, "", kAmount},
    {"DovDny", "Čerpaná dovolená - dny", 0, "", kAmount},
    {"DovHod", "Čerpaná dovolená - hodiny", 0, "", kAmount},
    {"NemDny", "Počet dnů nemoci", 0, "", kAmount},
};

class TfrmUVPHistorie : public TfwModalForm {
public:
    TfrmUVPHistorie(int kdaId, const QString& description)
        : TfwModalForm("frmUVPHistorie")
        , months_(WageHistorySQL(), {.editable = false})
    {
        const QString caption = QStringLiteral("Historie mzdových údajů");
        setWindowTitle(description.trimmed().isEmpty() ? caption : caption + " - " + description);
        resize(fontMetrics().height() * 72, fontMetrics().height() * 38);
        // The query needs the employment's key, so the macro is set before the first read.
        months_.GetDataSet().SetMacro("KDAID", QString::number(kdaId));
        months_.Refresh();
        auto* const rows = new QVBoxLayout(this);
        auto* const parts = new QHBoxLayout;
        rows->addLayout(parts, 1);
        parts->addWidget(MakeGrid(), 1);
        auto* const chooser = new QVBoxLayout;
        parts->addLayout(chooser);
        // Needs the columns that MakeGrid added, and has to precede MakeChooser, which takes its
        // ticks from their visibility.
        Restore();
        chooser->addWidget(new QLabel(QStringLiteral("Zobrazené sloupce:"), this));
        chooser->addWidget(MakeChooser(), 1);
        auto* const close = new TfwButton(QStringLiteral("&Zavřít"), this);
        close->setObjectName("btnZavrit");
        close->setDefault(true);
        connect(close, &QPushButton::clicked, this, &QDialog::accept);
        rows->addWidget(close, 0, Qt::AlignRight);
        grid_->setFocus();
    }
    ~TfrmUVPHistorie() override
    {
        // Members are destroyed before the base class deletes child widgets, so the grid would
        // outlive the data set and the source it is bound to. Hence the source is detached and the
        // grid deleted here; Qt then takes it off the window's children, and it isn't deleted
        // twice.
        source_.SetDataSet(nullptr);
        delete grid_; // it reads the months
    }

    void StoreArrangement()
    {
        Store([this](IniFile& ini) {
            QString order;
            // Only visible columns are listed, so a hidden one loses its place. Widths are stored
            // for hidden columns as well.
            for (const TfwGridColumn* column : View().VisibleItems()) order += column->FieldName() + ';';
            ini.WriteString(kSettings, kOrder, order);
            for (int i = 0; i < View().ItemCount(); ++i)
                ini.WriteInteger(kSettings, View().Items(i).FieldName() + kWidthOf, View().Items(i).Width());
        });
    }

private:
    TfwGridView& View() const { return *grid_->ActiveView(); }
    static void Store(const std::function<void(IniFile&)>& change) { IniFile::Change(RegistryValues::FileName(), change); }

    QWidget* MakeGrid()
    {
        grid_ = new TfwGrid(this);
        grid_->setObjectName("grdHistorie");
        TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdHistorieView");
        source_.SetDataSet(&months_.GetDataSet());
        AddGridColumns(view, kHistoryOf);
        view.DataController.SetDataSource(&source_);
        view.OptionsData.Editing = false;
        if (GetForms()) GetForms()->SetupBrowseGrid(*grid_);
        // Gives the widths that hold until the user has stored some: Restore falls back on them.
        view.ApplyBestFit();
        return grid_;
    }
    void Restore()
    {
        const IniFile ini(RegistryValues::FileName());
        for (int i = 0; i < View().ItemCount(); ++i) {
            TfwGridColumn& column = View().Items(i);
            // Columns without a stored value are shown, so a newly added one appears by itself.
            if (i > 0) column.SetVisible(ini.ReadBool(kSettings, column.FieldName(), true));
            column.Width = int(ini.ReadInteger(kSettings, column.FieldName() + kWidthOf, column.Width()));
        }
        // Goes up only for names that are found, so a stored name that no longer exists leaves no
        // gap. "HrubaMzda;vkd_obdId;" puts the gross wage at 0 and the period at 1.
        int place = 0;
        for (const QString& name : ini.ReadString(kSettings, kOrder).split(';', Qt::SkipEmptyParts))
            if (TfwGridColumn* const column = View().GetColumnByFieldName(name)) column->SetIndex(place++);
    }
    QWidget* MakeChooser()
    {
        auto* const chooser = new TfwCheckListBox(this);
        chooser->setObjectName("clbSloupce");
        // Follows the order of kHistoryOf, not that of the grid, which the user may have changed;
        // the handler below relies on this to get from an index to a field.
        for (const GridColumn& column : std::span(kHistoryOf).subspan(1))
            chooser->AddItem(QString::fromUtf8(column.caption), View().GetColumnByFieldName(column.field)->Visible());
        chooser->setFixedWidth(chooser->sizeHintForColumn(0) + 2 * chooser->verticalScrollBar()->sizeHint().width());
        chooser->OnClickCheck = [this](TfwCheckListBox& list, int index) {
            Guarded([&] {
                // Index 0 is vkdTarif, the entry after the period.
                View().GetColumnByFieldName(kHistoryOf[index + 1].field)->SetVisible(list.Checked(index));
                Store([&](IniFile& ini) {
                    // Writes the state of the whole list, not just of the column clicked.
                    for (int i = 0; i < list.count(); ++i) ini.WriteBool(kSettings, kHistoryOf[i + 1].field, list.Checked(i));
                });
            });
        };
        return chooser;
    }

    TfwDataSet months_;
    DataSource source_;
    TfwGrid* grid_ = nullptr;
};

}

void ShowUVPHistorie(int kdaId, const QString& description)
{
    // Without a valid key there is no employment to show, and no window opens.
    if (kdaId <= 0) return;
    TfrmUVPHistorie window(kdaId, description);
    window.Execute();
    // Runs however the window was closed, and while it still exists, since the arrangement is read
    // from its grid.
    window.StoreArrangement();
}
