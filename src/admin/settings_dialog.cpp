#include "admin/settings_dialog.h"
#include "base/formats.h"
#include "base/named_items.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "forms/modal_form.h"
#include <QBoxLayout>
#include <algorithm>

namespace {

using Kind = AskedSetting::Kind;

Node EditorOf(const AskedSetting& asked)
{
    const QString name = QString::fromLatin1(asked.name);
    const Node editor = asked.kind == Kind::Box ? Check(name, asked.caption)
        : asked.kind == Kind::Whole ? Whole(name, asked.caption).Set("Nullable", false).Set("MinValue", 0).Set("MaxValue", asked.highest)
                                    : Text(name, asked.caption);
    return asked.shown ? editor.Free().Wide() : editor.Free().Wide().Hidden();
}

Variant ShownValue(const AskedSetting& asked, const QString& value)
{
    return asked.kind == Kind::Box ? Variant(value.toInt() == 1) : asked.kind == Kind::Whole ? Variant(value.toInt()) : Variant(value);
}

QString StoredValue(const AskedSetting& asked, const Variant& value)
{
    return asked.kind == Kind::Text ? value.ToText() : QString::number(asked.kind == Kind::Box ? value.ToBool() : value.ToInt());
}

}

bool EditSettings(const char* form, const QString& title, const std::vector<AskedSetting>& asked, QString& text)
{
    NamedItems settings(text);
    TfwModalForm dialog(QString::fromLatin1(form));
    dialog.setWindowTitle(title);
    auto* const rows = new QVBoxLayout(&dialog);
    std::vector<Node> nodes;
    for (const AskedSetting& setting : asked) nodes.push_back(EditorOf(setting));
    rows->addWidget(FormBuilder({}).Build(Group({}, title, nodes), &dialog));
    std::vector<CustomEdit*> editors;
    for (const AskedSetting& setting : asked) {
        editors.push_back(&RequireControl<CustomEdit>(dialog, QString::fromLatin1(setting.name)));
        editors.back()->SetEditValue(ShownValue(setting, settings[QString::fromLatin1(setting.name)]));
    }

    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, dialog, "btnOK", "&OK", [&] {
        if (std::ranges::all_of(editors, [](CustomEdit* editor) { return editor->PostEditValue(); })) dialog.accept();
    })->setDefault(true);
    AddButton(*buttons, dialog, "btnCancel", InLanguage("&Storno", "&Cancel"), [&] { dialog.reject(); });
    rows->addLayout(buttons);
    if (!dialog.Execute()) return false;
    for (size_t i = 0; i < asked.size(); ++i)
        settings.Set(QString::fromLatin1(asked[i].name), StoredValue(asked[i], editors[i]->EditValue()));
    text = settings.ToText();
    return true;
}
