#include "personnel/screens/competence_replacement.h"
#include "controls/button.h"
#include "controls/look.h"
#include "core/observer.h"
#include "forms/modal_form.h"
#include "payroll/screens/sheets.h"
#include "personnel/competence_tree.h"

namespace {

constexpr int kPathLines = 6, kWidth = 380;
constexpr const char* kSides[][3] = {
    {"grpZe", "Ze způsobilosti", "btnZe"}, {"grpNa", "Na způsobilost", "btnNa"}}; // its memo, its caption, its button

}

TfrmPerQualifSys::TfrmPerQualifSys(QWidget* parent, std::function<CompetencePath()> focused, std::function<void()> replaced)
    : QDialog(parent, Qt::Tool | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint)
    , focused_(std::move(focused))
    , replaced_(std::move(replaced))
{
    setObjectName("frmPerQualifSys");
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(QStringLiteral("Záměna způsobilostí v evidenci"));
    setFixedWidth(ForLetters(kWidth));
    auto* const rows = new QVBoxLayout(this);
    FormBuilder builder([](const QString&) { return nullptr; });
    for (int side = 0; side < 2; ++side) {
        const auto& [name, caption, button] = kSides[side];
        auto* const line = new QHBoxLayout;
        line->addWidget(builder.Build(
            Group(name, QString::fromUtf8(caption), {Notes("memo", {}, kPathLines).Free().ReadOnly().Wide(kPathLines)}), this));
        AddButton(*line, *this, button, ">>", [this, side] { Take(side); })->setMaximumWidth(40);
        rows->addLayout(line);
        memos_[side] = &RequireControl<CustomEdit>(*this, QString(name) + "memo");
    }
    QWidget* const which = builder.Build(
        Group("grpZamenit", " Zaměnit ", {FreeRadio("rgrZamenit", {"Všechny evidence", "Vybrané evidence"}).With([](QWidget& control) {
            dynamic_cast<TfwCustomRadioGroup&>(control).SetItemIndex(0);
        })}),
        this);
    which->setEnabled(false); // records aren't chosen here
    rows->addWidget(which);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    replace_ = AddButton(*buttons, *this, "btnZamen", "&Zaměň", [this] { Replace(); });
    AddButton(*buttons, *this, "btnStorno", "&Storno", [this] { close(); });
    rows->addLayout(buttons);
    ShowState();
}

void TfrmPerQualifSys::Take(int side)
{
    const CompetencePath chosen = focused_();
    if (chosen.node.IsNull()) return;
    QStringList lines;
    for (const QString& name : chosen.names) lines.append(QString(lines.size() * 2, ' ') + name);
    nodes_[side] = chosen.node;
    memos_[side]->SetEditValue(lines.join('\n'));
    ShowState();
}

void TfrmPerQualifSys::ShowState() { replace_->setEnabled(!nodes_[0].IsNull() && !nodes_[1].IsNull() && !(nodes_[0] == nodes_[1])); }

void TfrmPerQualifSys::Replace()
{
    const CursorGuard busy(CursorKind::Hourglass);
    ReplaceCompetence(nodes_[0], nodes_[1]);
    replaced_();
    FwMessageDlg(QStringLiteral("Záměna proběhla úspěšně."), DialogType::Information);
}
