#include "payroll/screens/period_range.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "core/fw_data_set.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include <QBoxLayout>

namespace {

class TfrmVyberObdobiOdDo : public TfwModalForm {
public:
    TfrmVyberObdobiOdDo(int first, int last, int from, int to)
        : TfwModalForm("frmVyberObdobiOdDo")
        , periods_(QStringLiteral("SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE obdId BETWEEN %1 AND "
                                  "%2 ORDER BY obdId DESC")
                       .arg(first)
                       .arg(last),
              {.keyField = "obdId", .editable = false})
    {
        setWindowTitle(QStringLiteral("Výběr období"));
        periods_.Refresh();
        source_.SetDataSet(&periods_.GetDataSet());
        auto* const rows = new QVBoxLayout(this);
        rows->setSizeConstraint(QLayout::SetFixedSize);
        FormBuilder builder([this](const QString&) { return &source_; });
        rows->addWidget(builder.Build(Group("", "Zobrazit", {Period("cboOd", "Od"), Period("cboDo", "Do")}), this));
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        ok_ = AddButton(*buttons, *this, "btnOk", "OK", [this] { accept(); });
        AddButton(*buttons, *this, "btnStorno", "Storno", [this] { reject(); });
        rows->addLayout(buttons);
        Editor("cboOd").SetEditValue(from);
        Editor("cboDo").SetEditValue(to);
        Follow();
    }
    int Value(const char* name) { return int(Editor(name).EditValue().ToInt()); }

private:
    Node Period(const char* name, const char* caption)
    {
        return Lookup(name, caption, "periods", "obdId", "Obdobi").Free().Set("ImmediatePost", true).With([this](QWidget& control) {
            dynamic_cast<CustomEdit&>(control).OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Follow(); };
        });
    }
    CustomEdit& Editor(const char* name) { return RequireControl<CustomEdit>(*this, name); }
    void Follow() { ok_->setEnabled(Value("cboOd") > 0 && Value("cboOd") <= Value("cboDo")); }

    TfwDataSet periods_;
    DataSource source_;
    TfwButton* ok_ = nullptr;
};

}

bool AskPeriodRange(int first, int last, int& from, int& to)
{
    TfrmVyberObdobiOdDo dialog(first, last, from, to);
    if (!dialog.Execute()) return false;
    from = dialog.Value("cboOd");
    to = dialog.Value("cboDo");
    return true;
}
