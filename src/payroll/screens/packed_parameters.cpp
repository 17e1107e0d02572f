#include "payroll/screens/packed_parameters.h"
#include "controls/button.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "core/fw_data_set.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include "payroll/calc/parameters.h"
#include "payroll/registers/parameter_values.h"
#include <QBoxLayout>
#include <optional>

namespace parameter = payroll::parameter;

namespace {

// Fields for the parts of a text, "Zapsat" and "Storno".
class PackedParameterForm : public TfwModalForm {
public:
    PackedParameterForm(const char* name, const char* caption, const QString& stored, const char* problem)
        : TfwModalForm(name)
        , stored_(stored)
        , problem_(problem)
    {
        setWindowTitle(QString::fromUtf8(caption));
    }
    const QString& Packed() const { return packed_; }

protected:
    virtual std::optional<QString> Pack() const = 0; // nothing: not valid
    void Build(const Node& group, const FormBuilder::Sources& sources = {})
    {
        auto* const rows = new QVBoxLayout(this);
        rows->setSizeConstraint(QLayout::SetFixedSize);
        rows->addWidget(FormBuilder(sources).Build(group, this));
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        AddButton(*buttons, *this, "btnZapsat", "&Zapsat", [this] { Write(); });
        AddButton(*buttons, *this, "btnStorno", "Storno", [this] { reject(); });
        rows->addLayout(buttons);
    }
    CustomEdit& Editor(const QString& name) const { return RequireControl<CustomEdit>(*this, name); }
    double NumberOf(const QString& name) const { return Editor(name).EditValue().ToDouble(); }

private:
    void Write()
    {
        for (CustomEdit* edit : DescendantsOf<CustomEdit>(*this))
            if (!edit->PostEditValue()) return;
        const std::optional<QString> packed = Pack();
        if (!packed) {
            FwMessageDlg(QString::fromUtf8(problem_), DialogType::Error);
            return;
        }
        packed_ = *packed;
        packed_ == stored_ ? reject() : accept();
    }
    const QString stored_;
    const char* const problem_;
    QString packed_;
};

constexpr char kWrongParameters[] = "Chybně zadané parametry";

class TfrmParam85 final : public PackedParameterForm {
public:
    TfrmParam85(int year, const QString& stored)
        : PackedParameterForm("frmParam85VERBOS", "Parametry krácení mzdy", stored, kWrongParameters)
        , before_(stored)
        , months_("SELECT mesId, mesNazev FROM cisMesic ORDER BY mesId", {.keyField = "mesId", .editable = false})
    {
        months_.Refresh();
        source_.SetDataSet(&months_.GetDataSet());
        const auto month = [](const char* name, const char* caption) {
            return Lookup(name, QString::fromUtf8(caption), "months", "mesId", "mesNazev").Free();
        };
        const auto percent = [](const char* name, const char* caption) { return Number(name, QString::fromUtf8(caption)).Free(); };
        Build(
            Group("", QStringLiteral("Platnost pro rok %1").arg(year),
                {month("cboKraceni", "Měsíc krácení"), percent("edKraceni", "Krácení v %"), month("cboSplatka", "Měsíc první splátky"),
                    percent("edSplatka", "První splátka v %"), month("cboDoplatek", "Měsíc doplatku"), percent("edUrok", "Úrok v % p.a.")}),
            [this](const QString&) { return &source_; });
        const WageReduction shown = WageReduction::Read(stored);
        const std::pair<const char*, double> values[] = {{"cboKraceni", shown.month}, {"edKraceni", shown.percent},
            {"cboSplatka", shown.firstPaymentMonth}, {"edSplatka", shown.firstPaymentPercent}, {"cboDoplatek", shown.lastPaymentMonth},
            {"edUrok", shown.interest}};
        for (const auto& [name, value] : values) Editor(name).SetEditValue(value == 0 && name[0] == 'c' ? Variant() : Variant(value));
    }

private:
    std::optional<QString> Pack() const override
    {
        const WageReduction typed{int(NumberOf("cboKraceni")), NumberOf("edKraceni"), int(NumberOf("cboSplatka")), NumberOf("edSplatka"),
            int(NumberOf("cboDoplatek")), NumberOf("edUrok")};
        return typed.IsValid() || typed.Pack() == before_ ? std::optional(typed.Pack()) : std::nullopt;
    }
    const QString before_;
    TfwDataSet months_;
    DataSource source_;
};

class TfrmParam89 final : public PackedParameterForm {
public:
    explicit TfrmParam89(const QString& stored)
        : PackedParameterForm("frmParam89NORDEM", "Procenta prémií", stored, kWrongParameters)
    {
        std::vector<Node> editors;
        for (int i = 0; i < kPercents; ++i) editors.push_back(Number(NameOf(i), QString::fromUtf8(kCaptions[i])).Free().Wide());
        Build(Group("", "Prémie v %", std::move(editors)));
        for (int i = 0; i < kPercents; ++i) Editor(NameOf(i)).SetEditValue(payroll::PackedNumber(stored.split(';'), i));
    }

private:
    static constexpr const char* kCaptions[] = {
        "Přímí: plnění výkonových norem", "Přímí: kvalita", "Přímí: hodnocení mistrem", "Nepřímí: kvalita", "Nepřímí: hodnocení mistrem"};
    static constexpr int kPercents = int(std::size(kCaptions));
    static QString NameOf(int place) { return QStringLiteral("edProcento%1").arg(place + 1); }

    std::optional<QString> Pack() const override
    {
        std::vector<Variant> percents;
        for (int i = 0; i < kPercents; ++i) percents.push_back(Editor(NameOf(i)).EditValue());
        if (std::ranges::any_of(percents, [](const Variant& percent) { return percent.ToDouble() < 0; })) return {};
        return PackNumbers(percents);
    }
};

class TfrmParam101 final : public PackedParameterForm {
public:
    explicit TfrmParam101(const QString& stored)
        : PackedParameterForm("frmParam101ALL", "Pořadí dovolené", stored, "Chybně zadané pořadí")
    {
        constexpr const char* kCaptions[] = {"Minulá (MIN)", "Běžná (BEZ)", "Další (DAL)", "Dodatková (DOD)"};
        std::vector<Node> editors;
        for (size_t i = 0; i < std::size(kVacationKinds); ++i)
            editors.push_back(Edit("TfwSpinEditProperties", kVacationKinds[i], QString::fromUtf8(kCaptions[i]))
                                  .Free()
                                  .Set("MinValue", 1)
                                  .Set("MaxValue", 4)
                                  .Wide());
        Build(Group("", "Pořadí", std::move(editors)));
        const VacationOrder places = ReadVacationOrder(stored);
        for (size_t i = 0; i < places.size(); ++i) Editor(kVacationKinds[i]).SetEditValue(places[i]);
    }

private:
    std::optional<QString> Pack() const override
    {
        VacationOrder places;
        for (size_t i = 0; i < places.size(); ++i) places[i] = int(NumberOf(kVacationKinds[i]));
        const QString packed = PackVacationOrder(places);
        return packed.isEmpty() ? std::nullopt : std::optional(packed);
    }
};

std::unique_ptr<PackedParameterForm> MakeEditor(int tpId, int year, const QString& packed)
{
    switch (tpId) {
    case parameter::wageReduction: return std::make_unique<TfrmParam85>(year, packed);
    case parameter::bonusCriteria: return std::make_unique<TfrmParam89>(packed);
    case parameter::vacationOrder: return std::make_unique<TfrmParam101>(packed);
    default: return nullptr;
    }
}

}

bool HasParameterEditor(int tpId)
{
    return tpId == parameter::wageReduction || tpId == parameter::bonusCriteria || tpId == parameter::vacationOrder;
}

bool EditPackedParameter(int tpId, int year, QString& packed)
{
    const std::unique_ptr<PackedParameterForm> editor = MakeEditor(tpId, year, packed);
    if (!editor || !editor->Execute()) return false;
    packed = editor->Packed();
    return true;
}
