/*
 * Lets the user pick staged rows in a grid and turns the choice into an SQL condition. A radio
 * group switches between two queries over the same period and data type, and each switch loads a
 * new data set into the grid. SelectStagedRows runs the dialog and builds the condition from the
 * selected keys, or throws when nothing comes of it.
 */
#include "imports/screens/staged_rows.h"
#include "controls/check_box.h"
#include "controls/form_builder.h"
#include "core/db.h"
#include "core/ds.h"
#include "exports/screens/parts.h"
#include "forms/select_grid.h"
#include "shell/guard.h"

namespace {

// %1 in rows takes the dialog's condition. key must be a column that the query returns, as the
// selected keys are read from it and it then stands in the resulting condition.
struct Choice {
    const char *caption, *key, *rows;
};
constexpr Choice kChoices[] = {
    {"Výběr HS", "eidI2", "SELECT eidI2, eidI2 AS CISLO_HS, COUNT(*) AS POCET_RAD FROM eiDataLine WHERE %1 GROUP BY eidI2 ORDER BY eidI2"},
    {"Výběr řádků", "eidId",
        "SELECT eidId, eidI1 AS CISLO, eidS1 AS JMENO, eidI2 AS HS, eidI3 AS PROFESE, eidI4 AS KOD, eidN1 AS DNY, eidN2 AS HOD, eidN3 AS "
        "KC FROM "
        "eiDataLine WHERE %1 ORDER BY eidI1, eidI4, eidId"},
};

class TfrmImportDatVyber final : public TfrmShdSelectGrid {
public:
    explicit TfrmImportDatVyber(const QString& condition)
        : TfrmShdSelectGrid("frmImportDatVyber")
        , condition_(condition)
    {
        setWindowTitle(QStringLiteral("Výběr řádků k importu"));
        View().OptionsView.GroupByBox = true;
        const Node choices = Edit("TfwRadioGroupProperties", "rbtVyber", {}).Free().With([this](QWidget& control) {
            auto& settings = dynamic_cast<TfwCustomRadioGroup&>(control).GetProperties();
            std::vector<RadioItem> items;
            for (const Choice& choice : kChoices) items.push_back({QString::fromUtf8(choice.caption), int(items.size())});
            settings.Items = items;
            settings.ImmediatePost = true;
            settings.OnEditValueChanged = [this](CustomEdit& edit) { Guarded([&] { Show(kChoices[edit.EditValue().ToInt()]); }); };
        });
        FormBuilder builder([](const QString&) { return nullptr; });
        auto* const choice = dynamic_cast<CustomEdit*>(builder.Build(choices, &ParamsPanel()));
        Filled(ParamsPanel()).addWidget(choice);
        ParamsPanel().show();
        // Should this already raise the change event and load the first choice, the Show below
        // finds it shown and returns, so the query runs once either way.
        choice->SetEditValue(0);
        Show(kChoices[0]);
    }
    // rows_ is destroyed before the base class with its srcVyber, so the source has to let go of
    // the data set first.
    ~TfrmImportDatVyber() override { srcVyber.SetDataSet(nullptr); }

    QString Chosen() const
    {
        const QString keys = SelectedKeys(shown_->key);
        if (keys.isEmpty()) throw Error(QStringLiteral("Nebyl vybrán žádný řádek pro import"));
        // With the centres 10 and 20 selected this gives "eidI2 IN (10,20)". The period and data
        // type of condition_ are not part of it.
        return QStringLiteral("%1 IN (%2)").arg(shown_->key, keys);
    }

private:
    void Show(const Choice& choice)
    {
        // Comparing addresses is enough, because the callers pass elements of kChoices itself.
        if (shown_ == &choice) return;
        shown_ = &choice;
        std::unique_ptr<IfwDEO> rows = GetDB().CreateDS(QString::fromUtf8(choice.rows).arg(condition_));
        rows->Open();
        // The source gets the new data set before the move below frees the old one; the other way
        // round it would point at a destroyed object for a moment.
        srcVyber.SetDataSet(rows.get());
        rows_ = std::move(rows);
        // The two queries return different columns, so the grid's columns are made anew each time.
        CreateAllColumns(true);
    }

    const QString condition_;
    std::unique_ptr<IfwDEO> rows_;
    const Choice* shown_ = nullptr;
};

}

QString SelectStagedRows(int period, int dataType)
{
    TfrmImportDatVyber dialog(QStringLiteral("eidObdobi=%1 AND eidTypDat=%2").arg(period).arg(dataType));
    if (!dialog.Execute()) throw Error(QStringLiteral("Import stornován"));
    return dialog.Chosen();
}
