#include "forms/config_form.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "controls/label_edit.h"
#include "controls/page_control.h"
#include "controls/roomy_rows.h"
#include "core/app.h"
#include "forms/forms.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include "shell/main_settings.h"
#include "shell/side_bar.h"
#include <QBoxLayout>
#include <QListWidget>

namespace {

struct Option {
    const char* editor;
    bool MainSettings::*value;
    const char *caption, *englishCaption;
    bool confirms = false;
};
constexpr Option kOptions[] = {
    {"edConfirmSave", &MainSettings::confirmEdit, "Uložení", "Confirm save", true},
    {"edConfirmDelete", &MainSettings::confirmDelete, "Smazání", "Confirm delete", true},
    {"edConfirmAppClose", &MainSettings::closeConfirm, "Ukončení programu", "Confirm application close", true},
    {"edOpenExport", &MainSettings::directOpenExport, "Exporty přímo otevírat", "Direct open export"},
    {"edInitShowStartPanel", &MainSettings::initShowStartPanel, "Po spuštění ukázat panel Start", "Init show Start panel"},
    {"edShowExitToolBtn", &MainSettings::showExitToolButton, "Tlačítko Konec na lištách", "Show Exit toolbar button"},
};
constexpr char kLaunch[] = "edLaunch";

// Of the whole company, in group 0.
struct GlobalOption {
    const char* editor;
    int code;
};
constexpr GlobalOption kGlobalOptions[] = {{"edPDFDirectSend", 50}, {"edExternalExcelGeneratorPath", 51}};

std::vector<Option> OwnOptions()
{
    std::vector<Option> all(std::begin(kOptions), std::end(kOptions));
    if (GetMainFormIntf() && GetMainFormIntf()->GetFeatures() & kCompactFormToolbars) // they have no place for that button
        std::erase_if(all, [](const Option& option) { return option.value == &MainSettings::showExitToolButton; });
    return all;
}

// In a row of its own, from the left edge on.
Node CheckRow(const char* name, const char* caption, const char* englishCaption)
{
    return Control("TfwCheckBox", name, InLanguage(caption, englishCaption)).Wide();
}

// Its editors bear their own names alone.
Node NamedGroup(const char* name, const QString& caption, std::vector<Node> editors)
{
    return Group("", caption, std::move(editors)).With([name](QWidget& group) { group.setObjectName(name); });
}

Node LaunchChoice()
{
    std::vector<ImageComboItem> actions{{Variant(), QString()}};
    if (GetMainFormIntf())
        for (const TfwSideBarItemData& action : VisibleCandidates(GetMainFormIntf()->Actions()))
            if (action.opensForm) actions.push_back({action.name, QString(action.caption).remove('&')});
    return Control("TfwImageComboBox", kLaunch, {}).Wide().With([actions](QWidget& control) {
        auto& properties = dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties();
        properties.Items = actions;
        properties.DropDownListStyle = DropDownStyle::EditFixedList;
    });
}

}

void TfwConfigPage::Changed()
{
    for (QWidget* above = parentWidget(); above; above = above->parentWidget())
        if (auto* const form = dynamic_cast<TfwConfigForm*>(above)) return form->Changed();
}

TfrmConfig::TfrmConfig(MainSettings& settings, std::function<void()> save, const std::vector<ConfigPageInfo>& pages)
    : TfwConfigForm("frmConfig")
    , settings_(settings)
    , save_(std::move(save))
    , list_(new QListWidget(this))
    , caption_(new TfwLabel(this))
    , pages_(new TfwPageControl(this))
{
    setWindowTitle(InLanguage("Nastavení", "Settings"));
    list_->setObjectName("trvConfig");
    list_->setItemDelegate(new RoomyRows(list_));
    list_->setFixedWidth(fontMetrics().averageCharWidth() * 28);
    caption_->setObjectName("lblCaption");
    caption_->Style().Own.Bold = true;
    caption_->UpdateAccessStyle();
    pages_->setObjectName("pgcConfig");
    pages_->SetHideTabs(true);

    auto* const rows = new QVBoxLayout(this);
    auto* const columns = new QHBoxLayout;
    columns->addWidget(list_);
    auto* const right = new QVBoxLayout;
    right->addWidget(caption_);
    right->addWidget(pages_, 1);
    columns->addLayout(right, 1);
    rows->addLayout(columns, 1);
    BuildOwnPage();
    for (const ConfigPageInfo& page : pages) AddPage(page);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOk", "&OK", [this] {
        Apply();
        accept();
    })->setDefault(true);
    apply_ = AddButton(*buttons, *this, "btnApply", InLanguage("&Použít", "&Apply"), [this] { Apply(); });
    AddButton(*buttons, *this, "btnClose", InLanguage("&Zavřít", "&Close"), [this] { reject(); });
    rows->addLayout(buttons);

    connect(list_, &QListWidget::currentRowChanged, this, [this](int row) {
        if (row < 0) return;
        pages_->setCurrentIndex(row);
        caption_->SetCaption(list_->item(row)->text());
    });
    list_->setCurrentRow(0);
    ShowSettings();
    apply_->setEnabled(false);
    resize(fontMetrics().height() * 42, std::max(sizeHint().height(), fontMetrics().height() * 28));
}

CustomEdit& TfrmConfig::Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }

void TfrmConfig::BuildOwnPage()
{
    std::vector<Node> confirmations, nodes;
    for (const Option& option : OwnOptions())
        (option.confirms ? confirmations : nodes).push_back(CheckRow(option.editor, option.caption, option.englishCaption));
    nodes.insert(nodes.begin(), NamedGroup("grpConfirm", InLanguage("Potvrzovat", "Confirmation"), confirmations));
    if (GetApp().IsAdmin()) nodes.push_back(CheckRow("edPDFDirectSend", "Odesílat PDF přímo", "PDF Direct send"));
    nodes.push_back(NamedGroup("grpLaunch", InLanguage("Otevřít po spuštění", "Launch on Startup"), {LaunchChoice()}));
    if (GetApp().IsAdmin())
        nodes.push_back(NamedGroup("grpExternalExcelGeneratorPath",
            InLanguage("Cesta k externímu generátoru Excelu", "Path to External Excel Generator"),
            {Control("TfwMaskEdit", "edExternalExcelGeneratorPath", {}).Wide()}));
    FormBuilder({}).AddPages({Page("tabFunction", {}, nodes)}, *pages_);
    list_->addItem(QStringLiteral("Výchozí"));
    for (CustomEdit* editor : DescendantsOf<CustomEdit>(*pages_))
        if (!dynamic_cast<TfwCustomLabel*>(editor)) {
            editor->OwnProperties().OnChange = [this](CustomEdit&) { Changed(); };
            editor->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Changed(); };
        }
}

// One that can't be made is told of; the others are there all the same.
void TfrmConfig::AddPage(const ConfigPageInfo& info)
{
    if (!GetForms()->HasFormRight(info.formName, true)) return;
    std::unique_ptr<TfwTabSheet> sheet(new TfwTabSheet);
    try {
        TfwConfigPage* const page = info.create(sheet.get());
        if (page->objectName().isEmpty()) page->setObjectName(info.formName);
        auto* const rows = new QVBoxLayout(sheet.get());
        rows->setContentsMargins(0, 0, 0, 0);
        rows->addWidget(page);
        if (!GetForms()->LocalizeForm(*page, info.formName)) return;
        list_->addItem(page->windowTitle().isEmpty() ? info.formName : page->windowTitle());
        created_.push_back(page);
    } catch (const Error& error) {
        FwMessageDlg(QStringLiteral("Chyba během vytváření stránky %1").arg(info.formName) + '\n' + error.Text(), DialogType::Warning);
        return;
    }
    sheet.release()->SetPageControl(pages_);
}

void TfrmConfig::ShowSettings()
{
    for (const Option& option : OwnOptions()) Editor(option.editor).SetEditValue(settings_.*option.value);
    Editor(kLaunch).SetEditValue(settings_.launchOnStartup.isEmpty() ? Variant() : Variant(settings_.launchOnStartup));
    if (!GetApp().IsAdmin()) return;
    globalSettings_.clear();
    for (const GlobalOption& option : kGlobalOptions) {
        const Variant value = GetApp().GetParam(0, option.code);
        Editor(option.editor).SetEditValue(value);
        globalSettings_.push_back(Editor(option.editor).EditValue());
    }
}

void TfrmConfig::Changed()
{
    if (apply_) apply_->setEnabled(true);
}

QWidget& TfrmConfig::GetActivePage()
{
    const int page = pages_->currentIndex() - 1;
    return page < 0 ? static_cast<QWidget&>(*this) : *created_.at(size_t(page));
}

// Throws when something can't be kept, or stands in an editor that refuses it.
void TfrmConfig::Apply()
{
    for (CustomEdit* editor : DescendantsOf<CustomEdit>(*this))
        if (!editor->PostEditValue()) throw SilentAbort();
    if (!apply_->isEnabled()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    for (const Option& option : OwnOptions()) settings_.*option.value = Editor(option.editor).EditValue().ToBool();
    settings_.launchOnStartup = Editor(kLaunch).EditValue().ToText();
    save_();
    for (TfwConfigPage* page : created_) page->ApplySettings();
    if (GetApp().IsAdmin()) ApplyGlobalSettings();
    apply_->setEnabled(false);
}

// Only what was changed here: somebody else may have changed the others meanwhile.
void TfrmConfig::ApplyGlobalSettings()
{
    for (size_t i = 0; i < globalSettings_.size(); ++i) {
        const Variant value = Editor(kGlobalOptions[i].editor).EditValue();
        if (value.IsSame(globalSettings_[i])) continue;
        if (!GetApp().SetParam(0, kGlobalOptions[i].code, value))
            throw Error(QStringLiteral("Nastavení %1 se nepodařilo uložit.").arg(kGlobalOptions[i].code));
        globalSettings_[i] = value;
    }
}

void TfrmConfig::done(int result)
{
    bool mayClose = true;
    const bool asks = apply_->isEnabled() && !(GetMainFormIntf() && GetMainFormIntf()->IsConnectionLost());
    if (asks && FwMessageDlg(QStringLiteral("Přejete si uložit změny?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes) {
        mayClose = false;
        Guarded([&] {
            Apply();
            mayClose = true;
        });
    }
    if (mayClose) TfwConfigForm::done(result);
}
