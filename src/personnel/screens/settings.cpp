#include "personnel/screens/settings.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "controls/page_control.h"
#include "core/app.h"
#include "payroll/registers/shared_data.h"
#include "personnel/requests.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace {

struct RequestSetting {
    int code;
    const char* editor;
};
constexpr RequestSetting kProperties[] = {
    {10003, "cboPostup"}, {10021, "chkNovyPP"}, {10022, "chkZmenaPP"}, {10002, "chkUtvar"}, {10020, "chkProfese"}};
constexpr int kFirstText = 10008, kTextsOfKind = 4;
constexpr const char* kKinds[] = {"Vznik pracovního poměru", "Změna pracovního poměru", "Ukončení pracovního poměru"};

QString TextEditor(int code) { return QStringLiteral("edText%1").arg(code); }

Node Rule(const char* editor, const char* caption) { return Control("TfwCheckBox", editor, QString::fromUtf8(caption)).Wide(); }

template <typename Work> void ForEachSetting(Work work)
{
    for (const RequestSetting& setting : kProperties) work(setting.code, "grpVychozi" + QString(setting.editor));
    for (int kind = 0; kind < int(std::size(kKinds)); ++kind)
        for (int i = 0; i < kTextsOfKind; ++i) {
            const int code = kFirstText + kind * kTextsOfKind + i;
            work(code, QStringLiteral("grpTexty%1").arg(kind) + TextEditor(code));
        }
}

}

TfrmPerConfigRPP::TfrmPerConfigRPP()
    : TfwModalForm("frmPerConfigRPP")
{
    setWindowTitle(QStringLiteral("Konfigurace - Řízení pracovních poměrů"));
    auto* const rows = new QVBoxLayout(this);
    rows->setSizeConstraint(QLayout::SetFixedSize);
    auto* const pages = new TfwPageControl(this);
    const Node procedure =
        Edit("TfwImageComboBoxProperties", "cboPostup", QStringLiteral("Postup při realizaci")).Free().Wide().With([](QWidget& control) {
            auto& settings = dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties();
            settings.Items = std::vector<ImageComboItem>{{0, "Kompletní"}, {1, "Vynechat schválení"}, {2, "Přímo realizovat"}};
            settings.DropDownListStyle = DropDownStyle::EditFixedList;
        });
    std::vector<Node> texts;
    for (int kind = 0; kind < int(std::size(kKinds)); ++kind) {
        std::vector<Node> captions;
        for (int i = 0; i < kTextsOfKind; ++i)
            captions.push_back(Text(TextEditor(kFirstText + kind * kTextsOfKind + i), QStringLiteral("Text %1").arg(i + 1)).Free());
        texts.push_back(Group(QStringLiteral("grpTexty%1").arg(kind), QString::fromUtf8(kKinds[kind]), std::move(captions)));
    }
    FormBuilder builder([](const QString&) { return nullptr; });
    builder.AddPages({Page("tabVlastnosti", "Nastavení vlastností",
                          {Group("grpVychozi", " Výchozí hodnoty ",
                              {procedure, Rule("chkNovyPP", "Nový pracovní poměr pouze přes ŘPP"),
                                  Rule("chkZmenaPP", "Změna pracovního poměru pouze přes ŘPP"),
                                  Rule("chkUtvar", "Pracovní pozice je pevně svázána s útvarem"),
                                  Rule("chkProfese", "Pracovní pozice je pevně svázána s profesí")})}),
                         Page("tabTexty", "Nastavení textů", std::move(texts))},
        *pages);
    rows->addWidget(pages);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOk", "&Ok", [this] { accept(); });
    AddButton(*buttons, *this, "btnApply", "&Použít", [this] { Guarded([this] { Save(); }); });
    AddButton(*buttons, *this, "btnStorno", "&Storno", [this] { reject(); });
    rows->addLayout(buttons);
    ForEachSetting([this](int code, const QString& editor) {
        RequireControl<CustomEdit>(*this, editor).SetEditValue(GetApp().GetParam(kRequestSettings, code));
    });
}

void TfrmPerConfigRPP::Save()
{
    ForEachSetting([this](int code, const QString& editor) {
        auto& edit = RequireControl<CustomEdit>(*this, editor);
        edit.PostEditValue(); // a button pressed by its letter leaves the focus there
        GetApp().SetParam(kRequestSettings, code, edit.EditValue());
    });
    ShdGlob().LoadSettings(TdmoShdGlob::Settings::Group10);
}
