#include "payroll/monthly/rate_choice.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/form_builder.h"
#include "controls/look.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include "payroll/registers/rate_types.h"
#include "payroll/registers/shared_data.h"
#include <QBoxLayout>

namespace {

constexpr char kCodeChoice[] = "cboVyberKod", kPeriod[] = "cboVyberObd";
constexpr int kEditorWidth = 320;

class TfrmMesSazbyPar : public TfwModalForm {
public:
    explicit TfrmMesSazbyPar(const RateChoice& choice)
        : TfwModalForm("frmMesSazbyPar")
        , codes_(RateCodesSQL(true), {.keyField = "mdkodId", .editable = false})
    {
        setWindowTitle(QStringLiteral("Výběr parametrů"));
        codes_.Refresh();
        srcCodes_.SetDataSet(&codes_.GetDataSet());
        auto* const rows = new QVBoxLayout(this);
        rows->setSizeConstraint(QLayout::SetFixedSize);
        FormBuilder builder([this](const QString& list) { return list == "codes" ? &srcCodes_ : ShdGlob().Lists().Source(list); });
        rows->addWidget(builder.Build(Group("", "Sazby", {Picker(kCodeChoice, "Položka", "codes", "mdkodId", "NazevKod;mdkodKod")}), this));
        for (const auto& [name, caption] : {std::pair("rbtnAktObd", "Platnost pro aktuální období"),
                 {"rbtnVybObd", "Výběr období platnosti"}, {"rbtnNoveSaz", "Nové sazby"}}) {
            modes_.push_back(new TfwRadioButton(QString::fromUtf8(caption), this));
            modes_.back()->setObjectName(name);
            rows->addWidget(modes_.back());
        }
        rows->addWidget(builder.Build(Group("", "Platnost", {Picker(kPeriod, "Období", "periods", "obdId", "Obdobi")}), this));
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        ok_ = AddButton(*buttons, *this, "btnOk", "&Potvrdit", [this] {
            if (Editor(kCodeChoice).PostEditValue() && Editor(kPeriod).PostEditValue() && IsComplete()) accept();
        });
        ok_->setDefault(true);
        AddButton(*buttons, *this, "btnStorno", "&Storno", [this] { reject(); });
        rows->addLayout(buttons);

        for (QRadioButton* mode : modes_)
            connect(mode, &QRadioButton::toggled, this, [this](bool chosen) {
                if (chosen) ModeChanged();
            });
        if (choice.code != 0) Editor(kCodeChoice).SetEditValue(choice.code);
        modes_[choice.mode == RateMode::None ? 0 : size_t(choice.mode) - 1]->setChecked(true);
        if (choice.mode != RateMode::None) Editor(kPeriod).SetEditValue(choice.obdId);
        UpdateOk();
    }
    RateChoice Result()
    {
        const int code = Value(kCodeChoice);
        const auto ofCode = [&](const char* field) { return codes_.GetDataSet().LookupValue("mdkodId", {code}, field).ToText(); };
        return {
            .code = code, .obdId = Value(kPeriod), .mode = Mode(), .codeText = ofCode("NazevKod"), .rateType = ofCode("mdkodKl_kdmTyp")};
    }

private:
    Node Picker(const char* name, const char* caption, const char* list, const char* key, const char* shown)
    {
        return Lookup(name, QString::fromUtf8(caption), list, key, shown).Free().Set("ImmediatePost", true).With([this](QWidget& control) {
            control.setMinimumWidth(ForLetters(kEditorWidth));
            dynamic_cast<CustomEdit&>(control).OwnProperties().OnEditValueChanged = [this](CustomEdit&) { UpdateOk(); };
        });
    }
    CustomEdit& Editor(const char* name) { return RequireControl<CustomEdit>(*this, name); }
    int Value(const char* name) { return int(Editor(name).EditValue().ToInt()); }
    RateMode Mode() const
    {
        const auto chosen = std::ranges::find_if(modes_, [](const QRadioButton* mode) { return mode->isChecked(); });
        return RateMode(chosen - modes_.begin() + 1);
    }
    void ModeChanged()
    {
        if (Mode() != RateMode::Chosen) Editor(kPeriod).SetEditValue(ShdGlob().CurrentPeriod().obdId);
        Editor(kPeriod).setEnabled(Mode() != RateMode::Current);
        UpdateOk();
    }
    bool IsComplete() // nothing new begins in a closed month
    {
        return Value(kCodeChoice) > 0 && Value(kPeriod) > (Mode() == RateMode::New ? ShdGlob().LastClosedPeriod().obdId : 0);
    }
    void UpdateOk() { ok_->setEnabled(IsComplete()); }

    TfwDataSet codes_;
    DataSource srcCodes_;
    std::vector<QRadioButton*> modes_; // in the order of RateMode
    TfwButton* ok_ = nullptr;
};

}

bool ChooseRates(RateChoice& choice)
{
    ShdGlob().Lists().Refresh("periods");
    TfrmMesSazbyPar dialog(choice);
    if (!dialog.Execute()) return false;
    choice = dialog.Result();
    return true;
}
