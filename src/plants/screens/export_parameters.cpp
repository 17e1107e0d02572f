/*
 * Lets the user choose what goes into a plant's transfer file: period, advances or final pay,
 * tables and folder. A change of period or kind leads to OfferTables, which counts rows in the
 * database and ticks the tables that have some. A tick by the user goes through Ticked, which
 * keeps the common box of wages and the single ones in step. Handlers do nothing while export_ is
 * null, that is during construction, and isOffering_ mutes Ticked while the code itself sets the
 * boxes.
 */
#include "plants/screens/export_parameters.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/form_builder.h"
#include "core/fw_data_set.h"
#include "exports/batch.h"
#include "exports/screens/parts.h"
#include "forms/modal_form.h"
#include <QDir>
#include <QRadioButton>
#include <QScopedValueRollback>
#include <QStandardPaths>

namespace {

constexpr char kPeriod[] = "cboObdobi", kAdvances[] = "rbtZaloha", kFinalPay[] = "rbtDoplatek", kFolder[] = "edbPath", kWages[] = "ckbMzdy";

struct ExportBox { // a table that can be chosen
    // The prefix must be one of PlantTables(), because the export picks its tables by it. `rows`
    // is what follows SELECT COUNT(*) FROM, and may use @period and @advances.
    const char *name, *caption, *prefix, *rows;
    bool isOfWages = false;
};
constexpr ExportBox kBoxes[] = {
    {"ckbVkd", "vkd", "vkd", "vkdMzdList WHERE vkd_obdId=@period", true},
    {"ckbVpa", "vpa", "vpa", "vpaVyplPaska WHERE vpa_obdId=@period", true},
    {"ckbVpn", "vpn", "vpn", "vpnDavkyNP WHERE vpn_obdId=@period", true},
    {"ckbVhp", "Platební příkazy", "vhp", "vhpPriBanka WHERE vhp_obdId=@period AND ISNULL(vhpZaloha,0)=@advances"},
    {"ckbIspv", "Podklady pro ISPV (Trexima)", "ispv", "ispvTREX WHERE ispv_obdId=@period"},
};

// Advances of the month that is still open may leave before its wages are calculated.
QString PeriodsSQL()
{
    const Variant advances = GetDB().Value("SELECT MAX(vhp_obdId) FROM vhpPriBanka WHERE vhpZaloha=1");
    // Without any advances the maximum is null, the comparison finds no period, and the stricter
    // condition below applies.
    const bool isOpen = GetDB().Exists("cisObdobi WHERE obdId=@period AND obdStav<2", {{"period", advances}});
    // While the latest month with advances is below state 2, the current period is offered even in
    // state 0. Otherwise a period needs a state above 0 and a calculation whose end lies after its
    // start.
    return QStringLiteral(
        "SELECT obdId, obdStav, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE %1 ORDER BY obdId DESC")
        .arg(isOpen ? "(obdStav>0 OR obdAktualni=1)" : "obdStav>0 AND obdVypocetDo>obdVypocetOd");
}

// The kind is what LogTransfer stored in eipHodnS2. Empty when nothing of that kind was exported
// yet.
QString LastFolder(const char* kind)
{
    const QString file =
        GetDB()
            .Value(
                "SELECT TOP 1 eipFileName FROM eiParams WHERE eip_eifId=@format AND eipHodnS1='E' AND eipHodnS2=@kind ORDER BY eipId DESC",
                {{"format", GetTransferFormat()}, {"kind", kind}})
            .ToText();
    return file.isEmpty() ? QString() : QFileInfo(file).path();
}

class TfrmPZExportZZPar final : public TfwModalForm {
public:
    TfrmPZExportZZPar()
        : TfwModalForm("frmPZExportZZPar")
        , periods_(PeriodsSQL(), TfwDataSetOptions{.keyField = "obdId", .editable = false})
        , folders_{LastFolder("DOP"), LastFolder("ZAL")}
    {
        setWindowTitle(QStringLiteral("Parametry exportu"));
        periods_.Refresh();
        periodSource_.SetDataSet(&periods_.GetDataSet());
        // A kind without an earlier export borrows the folder of the other. If neither has one,
        // OfferTables falls back to the user's documents.
        if (folders_[0].isEmpty()) folders_[0] = folders_[1];
        if (folders_[1].isEmpty()) folders_[1] = folders_[0];
        auto* const rows = new QVBoxLayout(this);
        rows->setSizeConstraint(QLayout::SetFixedSize);
        MakePeriod(*rows);
        FormBuilder builder([](const QString&) { return nullptr; });
        std::vector<Node> boxes{Box(kWages, "Podklady pro podnikové sestavy").Wide()};
        for (const ExportBox& box : kBoxes) boxes.push_back(box.isOfWages ? Box(box.name, box.caption) : Box(box.name, box.caption).Wide());
        rows->addWidget(builder.Build(Group("", QStringLiteral("Přenášené soubory"), boxes), this));
        rows->addWidget(builder.Build(
            Group("", QStringLiteral("Výstupní soubor uložit do"),
                {Edit("TfwButtonEditProperties", kFolder, QStringLiteral("Složka")).Free().Wide().With([this](QWidget& control) {
                    control.setMinimumWidth(fontMetrics().height() * 24);
                    dynamic_cast<CustomEdit&>(control).OwnProperties().OnButtonClick = [this](CustomEdit&, int) { AskForFolder(); };
                })}),
            this));
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        // Once export_ is set the handlers begin to act, so the boxes and the folder they touch
        // have to be built above.
        export_ = AddButton(*buttons, *this, "btnExport", "&Export", [this] { Confirm(); });
        export_->setDefault(true);
        AddButton(*buttons, *this, "btnStorno", "&Storno", [this] { reject(); });
        rows->addLayout(buttons);
        if (!periods_.IsEmpty()) Editor(kPeriod).SetEditValue(periods_.GetDataSet().Value("obdId"));
        // Called here as well, because with an empty list no period is set and nothing else would
        // bring the boxes into their first state.
        PeriodChanged();
    }
    // Members are destroyed before QWidget deletes its children, so without this the lookup would
    // outlive periods_ and periodSource_.
    ~TfrmPZExportZZPar() override { delete period_; } // its editor reads the periods

    // Reads the editors themselves, so the dialog must still exist. The common box of wages adds
    // no table of its own.
    PlantExport Result() const
    {
        PlantExport result{.period = Period(), .advances = IsOfAdvances(), .folder = Folder()};
        for (const ExportBox& box : kBoxes)
            if (IsTicked(box.name)) result.tables.append(box.prefix);
        return result;
    }

private:
    CustomEdit& Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }
    QString Folder() const { return Editor(kFolder).Text().trimmed(); }
    int Period() const { return int(Editor(kPeriod).EditValue().ToInt()); }
    bool IsTicked(const char* box) const { return Editor(box).EditValue().ToBool(); }
    bool IsOfAdvances() const { return advances_->isChecked(); }
    int Count(const char* rows, bool advances) const
    {
        // The text comes from the literals above; period and kind go as parameters, also where the
        // text doesn't use @advances.
        return int(GetDB()
                       .Value(QStringLiteral("SELECT COUNT(*) FROM %1").arg(rows), {{"period", Period()}, {"advances", int(advances)}})
                       .ToInt());
    }

    void MakePeriod(QBoxLayout& rows)
    {
        FormBuilder builder([this](const QString&) { return &periodSource_; });
        period_ =
            builder.Build(Group("", QStringLiteral("Období"),
                              {Lookup(kPeriod, QStringLiteral("Období"), "periods", "obdId", "Obdobi").Free().Set("ImmediatePost", true)}),
                this);
        Editor(kPeriod).OwnProperties().OnEditValueChanged = [this](CustomEdit&) {
            if (export_) PeriodChanged();
        };
        auto* const kinds = new QHBoxLayout;
        for (const auto& [button, name, caption] : {std::tuple(&advances_, kAdvances, "Záloha"), {&finalPay_, kFinalPay, "Doplatek"}}) {
            *button = new TfwRadioButton(QString::fromUtf8(caption), this);
            (*button)->setObjectName(name);
            kinds->addWidget(*button);
            // A switch turns one button off and the other on, and both signal it. Only the one
            // turned on refreshes the boxes.
            connect(*button, &QRadioButton::toggled, this, [this](bool isOn) {
                if (isOn && export_) OfferTables();
            });
        }
        kinds->addStretch(1);
        rows.addWidget(period_);
        rows.addLayout(kinds);
    }
    Node Box(const char* name, const char* caption)
    {
        // The handler keeps the pointer, not a copy of the name; Ticked relies on that when it
        // compares it with kWages.
        return Check(name, QString::fromUtf8(caption)).Free().Set("ImmediatePost", true).With([this, name](QWidget& control) {
            dynamic_cast<CustomEdit&>(control).OwnProperties().OnEditValueChanged = [this, name](CustomEdit&) { Ticked(name); };
        });
    }

    void PeriodChanged()
    {
        const bool hasAdvances = Count("vhpPriBanka WHERE vhp_obdId=@period AND ISNULL(vhpZaloha,0)=@advances", true) > 0;
        // Open means state 0 here, whereas PeriodsSQL counts state 1 as open too.
        const bool isOpen = periods_.GetDataSet().LookupValue("obdId", {Period()}, "obdStav").ToInt() == 0;
        // Advances are preselected only if the period has some and is in state 0. Otherwise final
        // pay is checked, which also leaves advances when they have just been disabled.
        advances_->setEnabled(hasAdvances);
        (hasAdvances && isOpen ? advances_ : finalPay_)->setChecked(true);
        // setChecked signals only a change. Between two months of the same kind it is silent, so
        // the tables have to be counted again here.
        OfferTables();
    }
    void OfferTables()
    {
        // Without this each SetEditValue below could run Ticked on boxes that are only half
        // updated.
        const QScopedValueRollback offers(isOffering_, true);
        bool hasWages = false;
        for (const ExportBox& box : kBoxes) {
            // For advances only payment orders come into question, and the other tables aren't
            // even counted: with 40 advance orders and 300 rows of vkd, just vhp is ticked.
            const bool isOffered = (!IsOfAdvances() || !qstrcmp(box.prefix, "vhp")) && Count(box.rows, IsOfAdvances()) > 0;
            Editor(box.name).setEnabled(isOffered);
            Editor(box.name).SetEditValue(isOffered);
            hasWages |= isOffered && box.isOfWages;
        }
        Editor(kWages).setEnabled(hasWages);
        Editor(kWages).SetEditValue(hasWages);
        // The flag serves as the index: 0 for final pay, 1 for advances. The folder is set anew
        // with each change of period or kind.
        const QString& folder = folders_[IsOfAdvances()];
        Editor(kFolder).SetEditValue(folder.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) : folder);
        UpdateButton();
    }
    // The box above those of wages ticks them all, and follows them.
    void Ticked(const char* name)
    {
        if (isOffering_ || !export_) return;
        const QScopedValueRollback offers(isOffering_, true);
        bool hasWages = false;
        for (const ExportBox& box : kBoxes) {
            if (!box.isOfWages) continue;
            // Compares pointers, not texts, which holds because Box was given kWages itself.
            // Disabled boxes have no rows and are left alone: with vpn disabled, the common box
            // ticks vkd and vpa.
            if (name == kWages && Editor(box.name).isEnabled()) Editor(box.name).SetEditValue(IsTicked(kWages));
            hasWages |= IsTicked(box.name);
        }
        // Worked out from the single boxes, so it stays ticked while one of them is and goes off
        // with the last.
        Editor(kWages).SetEditValue(hasWages);
        UpdateButton();
    }
    void UpdateButton()
    {
        // The common box of wages isn't in kBoxes, so it can't enable the button by itself.
        export_->setEnabled(std::ranges::any_of(kBoxes, [this](const ExportBox& box) { return IsTicked(box.name); }));
    }
    void AskForFolder()
    {
        const QString chosen =
            GetObserver().AskFile({.isFolder = true, .folder = Folder(), .title = QStringLiteral("Výstupní soubor uložit do")});
        // An empty answer leaves the folder as it was.
        if (!chosen.isEmpty()) Editor(kFolder).SetEditValue(chosen);
    }
    void Confirm()
    {
        // Comes first, since the checks below read the editors.
        if (!PostEditors(*this)) return;
        // Only the first problem is shown, and the dialog stays open. The folder can be typed by
        // hand, so it has to prove an existing directory.
        const char* const problem = Result().tables.isEmpty()    ? "Není označen žádný soubor k přenosu !"
            : Folder().isEmpty() || !QFileInfo(Folder()).isDir() ? "Nesprávně zadaná cesta !"
                                                                 : nullptr;
        if (!problem) return accept();
        FwMessageDlg(QString::fromUtf8(problem), DialogType::Error);
    }

    TfwDataSet periods_;
    DataSource periodSource_;
    std::array<QString, 2> folders_; // of the last file with final pay, and with advances
    QWidget* period_ = nullptr;
    QRadioButton *advances_ = nullptr, *finalPay_ = nullptr;
    TfwButton* export_ = nullptr;
    bool isOffering_ = false;
};

}

// The result is read while the dialog still lives; nullopt when it was left without a confirmed
// choice.
std::optional<PlantExport> AskPlantExport()
{
    TfrmPZExportZZPar dialog;
    return dialog.Execute() ? std::optional(dialog.Result()) : std::nullopt;
}
