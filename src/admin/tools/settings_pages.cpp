#include "admin/tools/settings_pages.h"
#include "admin/tools/documents.h"
#include "base/formats.h"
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
constexpr PageSetting kGatewaySettings[] = {{14001, "edURLVrepWS"}, {14002, "edURLVrepPOX"}, {14003, "edURLVrepTest"},
    {14005, "edNamespaceISPV"}, {14006, "edNamespaceISP"}, {14007, "edPlantPhrase", true}};

int GroupOf(int code) { return code / 1000; }

Node Line(const char* editor, const QString& caption) { return Text(editor, caption).Free().Wide(); }

Node Rule(const char* editor, const QString& caption) { return Control("TfwCheckBox", editor, caption).Wide(); }

Node Count(const char* editor, const QString& caption, int least, int most)
{
    return Edit("TfwSpinEditProperties", editor, caption).Free().Set("MinValue", least).Set("MaxValue", most);
}

// Empty when it was encrypted with another installation's key: then it has to be typed again.
QString ReadSecret(const QString& stored)
{
    try {
        return UnscrambleHex(stored);
    } catch (const Error&) {
        return {};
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
    const Node rules = Group("", InLanguage("Nastavení", "Settings"),
        {Count("sgnMinPwdLength", InLanguage("Minimální délka hesla", "Minimum password length"), kShortestPassword, 24),
            Rule("chkPwdCapital", InLanguage("Heslo musí obsahovat velké písmeno", "A password must contain a capital letter")),
            Rule("chkPwdDigit", InLanguage("Heslo musí obsahovat číslo", "A password must contain a digit")),
            Rule("chkPwdSpecial", InLanguage("Heslo musí obsahovat speciální znak", "A password must contain a special character")),
            Count("sgnPwdExpiryDays", InLanguage("Doba platnosti hesla", "Password validity in days"), 0, 365)
                .Hint(InLanguage("0 = platnost hesla je neomezená", "0 = passwords are valid without limit"))});
    QWidget* rulesBox = nullptr;
    Build("Systémové nastavení",
        {Group("", InLanguage("Kontrola síly hesel", "Password strength check"),
            {Rule("chkPwdCheckActive", InLanguage("Aktivovat", "Activate")), rules.With([&](QWidget& box) { rulesBox = &box; })})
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
    std::vector<Node> groups = {Group("", InLanguage("ID úložiště pohledů", "IDs of the view store"),
        {Line("edOsoba", InLanguage("Osoby", "Persons")), Line("edPrPom", InLanguage("Pracovní poměry", "Employments")),
            Line("edPrPoz", InLanguage("Pracovní pozice", "Work positions"))})};
    if (GetApp().IsBuiltInAdmin())
        groups.push_back(
            Group("", InLanguage("Obrázek akce", "Picture of the action"), {Control("TfwImage", "imgIcon", {}).With([](QWidget& box) {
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
    const QString ofSchema = InLanguage("Stojí ve schématu šetření (targetNamespace)", "Stands in the survey's schema (targetNamespace)");
    Build("Globální proměnné",
        {Group("", InLanguage("Rozhraní VREP", "VREP interface"),
             {Line("edURLVrepWS", InLanguage("Adresa pro webové služby", "Address of web services")),
                 Line("edURLVrepPOX", InLanguage("Adresa pro příjem e-podaní", "Address that receives e-filings")),
                 Line("edURLVrepTest", InLanguage("Testovací adresa pro příjem e-podaní", "Address for trying e-filings"))}),
            Group("", InLanguage("Jmenné prostory statistických šetření", "Namespaces of surveys for the statisticians"),
                {Line("edNamespaceISPV", "ISPV")
                        .Hint(ofSchema + InLanguage("; %s zastupuje rok struktury", "; %s stands for the structure's year")),
                    Line("edNamespaceISP", "ISP").Hint(ofSchema)}),
            Group("", InLanguage("Závody a ústředí", "Plants and headquarters"),
                {Line("edPlantPhrase", InLanguage("Heslo předávaných souborů", "Pass phrase of their files"))
                        .Set("EchoMode", "eemPassword")})},
        kGatewaySettings);
}
