#include "admin/tools/settings_pages.h"
#include "admin/tools/documents.h"
#include "controls/blob_edit.h"
#include "controls/check_box.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "core/app.h"
#include "core/db.h"
#include "core/password_policy.h"
#include "core/secrets.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace {

constexpr int kPolicyActive = 15001;

constexpr PageSetting kPasswordSettings[] = {{kPolicyActive, "chkPwdCheckActive"}, {15002, "sgnMinPwdLength"}, {15003, "chkPwdCapital"},
    {15004, "chkPwdDigit"}, {15005, "chkPwdSpecial"}, {15006, "sgnPwdExpiryDays"}};
constexpr PageSetting kLinkSettings[] = {{12001, "edOsoba"}, {12002, "edPrPom"}, {12003, "edPrPoz"}};
constexpr PageSetting kHelpdeskHash{13004, "edHDHash", true};
constexpr PageSetting kServiceSettings[] = {{13001, "edFSServer"}, {13002, "edHDServer"}, {13003, "edHDID"}, kHelpdeskHash};
constexpr PageSetting kGatewaySettings[] = {{14001, "edURLVrepWS"}, {14002, "edURLVrepPOX"}};

int GroupOf(int code) { return code / 1000; }

Node Line(const char* editor, const char* caption) { return Text(editor, QString::fromUtf8(caption)).Free().Wide(); }

Node Rule(const char* editor, const char* caption) { return Control("TfwCheckBox", editor, QString::fromUtf8(caption)).Wide(); }

Node Count(const char* editor, const char* caption, int least, int most)
{
    return Edit("TfwSpinEditProperties", editor, QString::fromUtf8(caption)).Free().Set("MinValue", least).Set("MaxValue", most);
}

// Those from before it was encrypted are stored as they are.
QString ReadSecret(const QString& stored)
{
    try {
        return UnscrambleHex(stored);
    } catch (const Error&) {
        return stored;
    }
}

Variant ReadSetting(const PageSetting& setting)
{
    const Variant value = GetApp().GetParam(GroupOf(setting.code), setting.code);
    return setting.isSecret && !value.IsNull() ? Variant(ReadSecret(value.ToText())) : value;
}

// Once: a picture that the action has is never replaced.
void StoreLinkPicture(const QByteArray& picture)
{
    if (!picture.isEmpty())
        GetDB().Run("UPDATE _Actions SET actIcon16=@picture WHERE actName='actMFiles_XXX' AND actIcon16 IS NULL", {{"picture", picture}});
}

}

QString GetHelpdeskHash() { return ReadSetting(kHelpdeskHash).ToText(); }

CustomEdit& TfrmSettingsPage::Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }

void TfrmSettingsPage::Build(const QString& caption, const std::vector<Node>& groups, std::span<const PageSetting> settings)
{
    setWindowTitle(caption);
    settings_ = settings;
    auto* const rows = new QVBoxLayout(this);
    FormBuilder builder([](const QString&) { return nullptr; });
    for (const Node& group : groups) rows->addWidget(builder.Build(group, this));
    rows->addStretch(1);
    for (const PageSetting& setting : settings_) {
        CustomEdit& editor = Editor(setting.editor);
        editor.SetEditValue(ReadSetting(setting));
        shown_.push_back(editor.EditValue());
        editor.OwnProperties().OnChange = [this](CustomEdit&) { Changed(); };
        editor.OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Changed(); };
    }
}

bool TfrmSettingsPage::Save()
{
    bool isChanged = false;
    for (size_t i = 0; i < settings_.size(); ++i) {
        const PageSetting& setting = settings_[i];
        const Variant value = Editor(setting.editor).EditValue();
        if (value.IsSame(shown_[i]) || (value.IsEmpty() && shown_[i].IsEmpty()) || !IsKept(setting)) continue;
        const Variant stored = setting.isSecret && !value.IsEmpty() ? Variant(ScrambleHex(value.ToText())) : value;
        if (!GetApp().SetParam(GroupOf(setting.code), setting.code, stored))
            throw Error(QStringLiteral("Nastavení %1 se nepodařilo uložit.").arg(setting.code));
        shown_[i] = value;
        isChanged = true;
    }
    return isChanged;
}

TfrmConfigSys::TfrmConfigSys(QWidget* owner)
    : TfrmSettingsPage(owner)
{
    EnsureDefaultParams();
    const Node rules = Group("", "Nastavení",
        {Count("sgnMinPwdLength", "Minimální délka hesla", kShortestPassword, 24),
            Rule("chkPwdCapital", "Heslo musí obsahovat velké písmeno"), Rule("chkPwdDigit", "Heslo musí obsahovat číslo"),
            Rule("chkPwdSpecial", "Heslo musí obsahovat speciální znak"),
            Count("sgnPwdExpiryDays", "Doba platnosti hesla", 0, 365).Hint("0 = platnost hesla je neomezená")});
    QWidget* rulesBox = nullptr;
    Build("Systémové nastavení",
        {Group("", "Kontrola síly hesel", {Rule("chkPwdCheckActive", "Aktivovat"), rules.With([&](QWidget& box) { rulesBox = &box; })})
                .With([](QWidget& area) { area.setEnabled(GetApp().IsAdmin()); })},
        kPasswordSettings);
    EditProperties& active = Editor("chkPwdCheckActive").OwnProperties();
    const auto follow = [this, rulesBox] { rulesBox->setEnabled(Editor("chkPwdCheckActive").EditValue().ToBool()); };
    active.ImmediatePost = true;
    active.OnEditValueChanged = [this, follow](CustomEdit&) {
        follow();
        Changed();
    };
    follow();
}

// While the check is off its rules stay for the next time.
bool TfrmConfigSys::IsKept(const PageSetting& setting) const
{
    return GetApp().IsAdmin() && (setting.code == kPolicyActive || Editor("chkPwdCheckActive").EditValue().ToBool());
}

TfrmConfigMFiles::TfrmConfigMFiles(QWidget* owner)
    : TfrmSettingsPage(owner)
{
    std::vector<Node> groups = {Group(
        "", "ID úložiště pohledů", {Line("edOsoba", "Osoby"), Line("edPrPom", "Pracovní poměry"), Line("edPrPoz", "Pracovní pozice")})};
    if (GetApp().IsBuiltInAdmin())
        groups.push_back(Group("", "Obrázek akce", {Control("TfwImage", "imgIcon", {}).With([](QWidget& box) {
            EditProperties& picture = dynamic_cast<CustomEdit&>(box).OwnProperties();
            picture.ImmediatePost = true;
            picture.OnEditValueChanged = [](CustomEdit& image) { Guarded([&] { StoreLinkPicture(image.EditValue().ToBytes()); }); };
        })}));
    Build("Nastavení M-Files", groups, kLinkSettings);
}

TfrmConfigVELDAN::TfrmConfigVELDAN(QWidget* owner)
    : TfrmSettingsPage(owner)
{
    Build("Nastavení KorvatAPI",
        {Group(
             "", "Helpdesk", {Line("edHDServer", "Server"), Line("edHDID", "ID"), Line("edHDHash", "Hash").Set("EchoMode", "eemPassword")}),
            Group("", "FileStore", {Line("edFSServer", "Server")})},
        kServiceSettings);
}

void TfrmConfigVELDAN::ApplySettings()
{
    if (Save()) FollowDocumentStore(true);
}

TfrmConfigGlobVar::TfrmConfigGlobVar(QWidget* owner)
    : TfrmSettingsPage(owner)
{
    Build("Globální proměnné",
        {Group("", "Rozhraní VREP", {Line("edURLVrepWS", "Adresa pro webové služby"), Line("edURLVrepPOX", "Adresa pro příjem e-podaní")})},
        kGatewaySettings);
}
