#include "forms/connection_edit.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "core/fw_data_set.h"
#include "core/secrets.h"
#include "forms/modal_form.h"
#include <QBoxLayout>
#include <QLabel>

namespace {

class TfrmEditConnection : public TfwModalForm {
public:
    TfrmEditConnection()
        : TfwModalForm("frmEditConnection")
    {
        constexpr int kLines = 5;
        setWindowTitle(InLanguage("Připojovací řetězec", "Connection string"));
        auto* const rows = new QVBoxLayout(this);
        rows->addWidget(
            FormBuilder({}).Build(Group("", InLanguage("Cizí databáze", "Outside database"),
                                      {Notes("conConnection", InLanguage("Spojení", "Connection"), kLines).Free(),
                                          Text("conLogin", InLanguage("Uživatel", "User")).Free().Wide(),
                                          Text("conPass", InLanguage("Heslo", "Password")).Set("EchoMode", "eemPassword").Free().Wide()}),
                this));
        auto* const hint = new QLabel(InLanguage("Například: Host=server;Database=Dochazka;Login=#LOGIN#;Pswd=#PASS#\n#LOGIN# a #PASS# "
                                                 "zastupují uživatele a heslo z polí výše.",
                                          "For example: Host=server;Database=Attendance;Login=#LOGIN#;Pswd=#PASS#\n#LOGIN# and #PASS# "
                                          "stand for the user and the password above."),
            this);
        hint->setWordWrap(true);
        rows->addWidget(hint);
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        AddButton(*buttons, *this, "btnOK", "&OK", [this] { accept(); })->setDefault(true);
        AddButton(*buttons, *this, "btnCancel", InLanguage("&Storno", "&Cancel"), [this] { reject(); });
        rows->addLayout(buttons);
        resize(fontMetrics().height() * 36, sizeHint().height());
    }
    CustomEdit& Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }
    void Show(const char* name, const QString& text) { Editor(name).SetEditValue(text.isEmpty() ? Variant() : Variant(text)); }
    QString TextOf(const char* name) const { return Editor(name).EditValue().ToText(); }
};

constexpr const char* kSecrets[] = {"conLogin", "conPass"};

// One that this installation's key doesn't open has to be entered anew.
QString ReadSecret(const Variant& stored)
{
    try {
        return UnscrambleHex(stored.ToText().trimmed());
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Warning);
        return {};
    }
}

}

bool EditConnectionRecord(DataSet& row)
{
    TfrmEditConnection dialog;
    dialog.Show("conConnection", row.Value("conConnection").ToText());
    for (const char* field : kSecrets) dialog.Show(field, ReadSecret(row.Value(field)));
    if (!dialog.Execute() || (!row.IsEditing() && !row.Edit())) return false;
    row.SetValue("conConnection", dialog.TextOf("conConnection"));
    for (const char* field : kSecrets) {
        const QString secret = dialog.TextOf(field);
        row.SetValue(field, secret.isEmpty() ? Variant() : Variant(ScrambleHex(secret)));
    }
    return true;
}

bool EditConnectionByID(const QString& connection)
{
    TfwDataSet data(
        "SELECT * FROM [_Connections] WHERE conID=" + VarToQuotedStr(connection), {.table = "_Connections", .keyField = "conID"});
    data.AddAutoFill("conLastUpdated", AutoFill::AlwaysNow);
    data.Refresh();
    return !data.IsEmpty() && EditConnectionRecord(data.GetDataSet()) && data.GetDataSet().Post();
}
