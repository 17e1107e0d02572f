// Submissions to the social security administration: through its gateway, or into a file.
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/label_edit.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "exports/screens/parameter_pages.h"
#include "exports/submissions.h"
#include "forms/input_dialogs.h"
#include "shell/guard.h"

namespace {

// The query in OfferUsed relies on these numbers too: it finds earlier gateway batches by
// eipHodnI1=0.
enum Channel { kToGateway = 0, kToFile = 1 }; // as batches store them
constexpr char kChannel[] = "rbtKanal", kGateway[] = "cboNameSpace", kSigning[] = "cboPodpisovy", kEncryption[] = "cboSifrovaci",
               kUser[] = "cboUzivatel", kPassword[] = "edHeslo", kSigned[] = "ckbPodepsat", kKeyPassword[] = "edHesloKlice",
               kKeyCaption[] = "Heslo k podpisovému", kProblem[] = "lblProblem";
// Kinds of certificates. Joined into one string they tell LoadCertificates what to load, and one
// by one they sort the result into the two boxes.
constexpr QChar kSigner = 'P', kOffice = 'S';
// Places in certificates_ start at 0, so a negative one can mean that none was found.
constexpr int kNoCertificate = -1;
constexpr char kAnyUser[] = "SenderID", kAnyPassword[] = "Password"; // the gateway asks for both and checks neither

// What both pages share: the choice of channel, gateway and certificates. The constructor collects
// the gateways, Show fills the editors and then prefers what was used before, and Store and Answer
// read the editors back. A derived page decides through IsSigned when certificates matter and
// through FollowChannel which editors can be used. The certificate boxes hold places in
// certificates_, so whoever reloads that list must refill both boxes.
class SubmissionPage : public ParameterPage {
public:
    explicit SubmissionPage(const Context& context)
        : ParameterPage(context)
    {
        // Without services both lists stay empty, CanSend is false and the page is left with
        // writing a file.
        if (!services_) return;
        const bool testing = GetApp().IsDeveloperMode();
        for (const FilingGateway& gateway : services_->GetGateways(gatewayProblem_))
            if (testing || !gateway.isTest) gateways_.push_back(gateway);
        // false sorts before true, so gateways whose isTest equals testing come first. In
        // developer mode a test gateway gives true != true, that is false, and precedes the real
        // ones; otherwise just real ones are in the list and their order stays. Show takes the
        // front one.
        std::ranges::stable_sort(gateways_, {}, [&](const FilingGateway& gateway) { return gateway.isTest != testing; }); // the usual one
    }
    bool WritesFile() const override { return Editor(kChannel).EditValue().ToInt() == kToFile; }
    QWidget* FirstEditor() const override { return CanSend() ? Editor(kKeyPassword).Input() : nullptr; } // all else is known
    // The signer is stored by name, since his place may differ after the next load. For a batch
    // that is sent, the file name holds the gateway. OfferUsed looks for both in the same fields.
    void Store(ExportBatch& batch) const override
    {
        ParameterPage::Store(batch);
        if (IsSigned()) batch.values["eipHodnS3"] = NameOf(kSigning);
        if (!WritesFile()) batch.fileName = TextOf(kGateway);
    }
    // Certificates are handed over as places in the loaded list, the same numbers that OpensKey
    // takes. An unsigned file leaves the key password and both certificates of the choice
    // untouched.
    void Answer(ExportChoice& choice) const override
    {
        choice.toGateway = !WritesFile();
        choice.isSigned = IsSigned();
        if (!choice.isSigned) return;
        choice.keyPassword = KeyPassword();
        choice.signingCertificate = int(Editor(kSigning).EditValue().ToInt());
        choice.encryptionCertificate = int(Editor(kEncryption).EditValue().ToInt());
    }

protected:
    virtual bool IsSigned() const = 0;
    // Sets which editors can be used for the chosen channel. It runs when the channel changes and
    // after certificates are loaded, so it must cope with being called repeatedly.
    virtual void FollowChannel() = 0;
    std::vector<Parameter> GetParameters() const override { return {{kChannel, "eipHodnI1", kToFile}}; }
    // The order matters: the first gateway is a fallback that OfferUsed may replace, and OfferUsed
    // can select a signer only after OfferCertificates has loaded the list.
    void Show() override
    {
        if (!gateways_.empty()) Editor(kGateway).SetEditValue(gateways_.front().name);
        OfferCertificates();
        OfferUsed();
    }
    Node ChannelNode()
    {
        return Edit("TfwRadioGroupProperties", kChannel, QStringLiteral("Odeslat")).Free().Wide().With([this](QWidget& control) {
            auto& settings = dynamic_cast<TfwCustomRadioGroup&>(control).GetProperties();
            settings.Items = std::vector<RadioItem>{{QStringLiteral("e-podání"), kToGateway}, {QStringLiteral("do souboru"), kToFile}};
            settings.Columns = 2;
            settings.ImmediatePost = true;
            settings.OnEditValueChanged = [this](CustomEdit&) {
                FollowChannel();
                Changed();
            };
        });
    }
    // The name is also the value of the box, which lets OfferUsed select a gateway by the name
    // stored with a batch.
    Node GatewayNode() const
    {
        QStringList names;
        for (const FilingGateway& gateway : gateways_) names.append(gateway.name);
        return Choice(kGateway, QStringLiteral("Úložiště dat"), names).Free();
    }
    Node CertificatesNode()
    {
        const auto certificate = [this](const char* name, const char* caption) {
            return Edit("TfwImageComboBoxProperties", name, QString::fromUtf8(caption)).Free().Wide().With([this](QWidget& control) {
                auto& settings = dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties();
                settings.ImmediatePost = true;
                settings.OnEditValueChanged = [this](CustomEdit& edit) {
                    // An empty box, as when the user still has to say who signs, reads as
                    // kNoCertificate and clears the tip, so at() isn't reached with a negative
                    // place.
                    const qint64 place = edit.EditValue().ToInt(kNoCertificate);
                    edit.setToolTip(place < 0 ? QString() : certificates_.at(size_t(place)).description);
                };
            });
        };
        return Group("", QStringLiteral("Certifikáty"),
            {certificate(kSigning, "Podpisový"), certificate(kEncryption, "Šifrovací"),
                Button("btnPridat", QStringLiteral("Přidat…"), [this] { Guarded([this] { AddCertificate(); }); }),
                Text(kKeyPassword, QString::fromUtf8(kKeyCaption)).Free().Set("EchoMode", "eemPassword"),
                ::Control("TfwLabel", kProblem, {}).Wide()});
    }
    // The editors are checked first, so the key is tried only with a password filled in. A wrong
    // password is refused here, at its editor, before anything is made with the certificate.
    bool RequireCertificates() const
    {
        if (!RequireAll({{kSigning, "Podpisový"}, {kEncryption, "Šifrovací"}, {kKeyPassword, kKeyCaption}})) return false;
        return services_->OpensKey(int(Editor(kSigning).EditValue().ToInt()), KeyPassword())
            || Refuse(QStringLiteral("Heslo k podpisovému certifikátu nesouhlasí."), kKeyPassword);
    }
    QString KeyPassword() const { return Editor(kKeyPassword).EditValue().ToText(); }
    // all_of stops at the first empty editor, so the user is told of one at a time, in the order
    // of the list.
    bool RequireAll(std::initializer_list<std::pair<const char*, const char*>> editors) const
    {
        return std::ranges::all_of(
            editors, [&](const auto& editor) { return !TextOf(editor.first).isEmpty() || RefuseMissing(editor.first, editor.second); });
    }
    // Sending needs a gateway and a certificate of each kind. Signing a file needs just the
    // certificates, hence the separate HasCertificates.
    bool CanSend() const { return !gateways_.empty() && HasCertificates(); }
    bool HasCertificates() const { return CountCertificates(kSigner) > 0 && CountCertificates(kOffice) > 0; }
    // Does nothing here, as a page may have no editor for the user; MonthlyReportPage has none.
    virtual void OfferUser(const QString&) { }

private:
    long CountCertificates(QChar kind) const { return std::ranges::count(certificates_, kind, &FilingCertificate::kind); }
    // Gives the place in the whole list, not among its kind, or a null Variant when there is none.
    // With an office certificate at 0 and signers at 1 and 2, the name of the second signer gives
    // 2.
    Variant FindCertificate(QChar kind, const QString& name = {}) const // an empty name: the first one
    {
        const auto found = std::ranges::find_if(
            certificates_, [&](const FilingCertificate& known) { return known.kind == kind && (name.isEmpty() || known.name == name); });
        return found == certificates_.end() ? Variant() : Variant(int(found - certificates_.begin()));
    }
    // Also called after a certificate is added. It replaces the list, which makes the old places
    // void, then refills both boxes and chooses the channel again by what is now possible.
    void OfferCertificates()
    {
        const CursorGuard busy;
        QString problem;
        if (services_) certificates_ = services_->LoadCertificates(QString(kSigner) + kOffice, problem);
        for (const auto& [editor, kind] : {std::pair(kSigning, kSigner), {kEncryption, kOffice}}) {
            std::vector<ImageComboItem> items;
            // Items keep their place in the whole list: for kinds S, P, P the signing box gets 1
            // and 2 and the encryption box gets 0.
            for (size_t place = 0; place < certificates_.size(); ++place)
                if (certificates_[place].kind == kind) items.push_back({int(place), certificates_[place].name});
            // Counted before the item for "not found" is added, which would otherwise pass for a
            // single signer. One signer is preselected; with two the box stays empty and
            // RequireCertificates insists on a choice; with none the "not found" item is shown.
            const bool isPlain = kind == kOffice || items.size() == 1; // else the user says who signs
            if (items.empty()) items.push_back({kNoCertificate, QStringLiteral("NENALEZEN / NEPLATNÝ")});
            dynamic_cast<TfwCustomImageComboBox&>(Editor(editor)).GetProperties().Items = items;
            Editor(editor).SetEditValue(isPlain || items.front().value.ToInt() == kNoCertificate ? items.front().value : Variant());
        }
        auto& label = RequireControl<TfwLabel>(Panel(), kProblem);
        // A missing gateway is reported before trouble with certificates, because without one no
        // certificate would make sending possible.
        label.SetCaption(gateways_.empty() ? gatewayProblem_ : problem);
        label.setVisible(!CanSend());
        Editor(kChannel).setEnabled(CanSend());
        Editor(kChannel).SetEditValue(CanSend() ? kToGateway : kToFile);
        // Called directly as well: a reload may leave the channel as it was, yet what can be used
        // also depends on the certificates.
        FollowChannel();
    }
    void AddCertificate()
    {
        if (!services_) return;
        const QString file = GetObserver().AskFile({.filter = QStringLiteral("Certifikáty|*.p12;*.pfx;*.cer;*.crt;*.pem")});
        if (file.isEmpty()) return;
        // The password is asked for by a callback. Cancelling the dialog throws instead of
        // returning an empty password, which could be taken for the user's answer.
        services_->AddCertificate(file, [] {
            QString password;
            if (!InputTextDlg(QStringLiteral("Certifikát"), QStringLiteral("Heslo"), password, kSecret | kRequired)) throw SilentAbort();
            return password;
        });
        OfferCertificates();
        // FirstEditor is null while sending still isn't possible, for instance when a certificate
        // of the other kind is missing; the focus then isn't moved.
        if (QWidget* const first = FirstEditor()) first->setFocus();
    }
    // An empty name stands for no choice and for "not found", so at() gets only places from 0 up.
    QString NameOf(const char* editor) const
    {
        const Variant place = Editor(editor).EditValue();
        return place.ToInt(kNoCertificate) < 0 ? QString() : certificates_.at(size_t(place.ToInt())).name;
    }
    // Goes through earlier gateway batches of the same group, the user's own first and newer
    // before older. Gateway and signer are each taken from the first row whose value is still on
    // offer, so they may come from different rows. If the newest row names a gateway that is gone
    // and the next one a known gateway, the next one counts. Without a match the choice made
    // before stays.
    void OfferUsed() // what was sent before, by this user first
    {
        QueryRows used(
            "SELECT TOP 500 eipHodnS3, eipHodnS4, eipFileName FROM eiParams INNER JOIN eiFormats ON eifId=eip_eifId WHERE "
            "eifSkupina=@group AND eipHodnI1=0 AND eipHodnS4 IS NOT NULL ORDER BY CASE WHEN eipUserName=@user THEN 0 ELSE 1 END, "
            "eipId DESC",
            {{"group", Format().group}, {"user", GetApp().GetUserLogin()}});
        bool hasGateway = false, hasCertificate = false;
        while (used.Next()) {
            const QString gateway = used.Text("eipFileName"), certificate = used.Text("eipHodnS3");
            if (!hasGateway && std::ranges::count(gateways_, gateway, &FilingGateway::name) > 0) {
                Editor(kGateway).SetEditValue(gateway);
                hasGateway = true;
            }
            // A null place means no name in the row, a signer already found or one no longer in
            // the list; in the last case later rows are still tried.
            const Variant place = certificate.isEmpty() || hasCertificate ? Variant() : FindCertificate(kSigner, certificate);
            if (!place.IsNull()) {
                Editor(kSigning).SetEditValue(place);
                hasCertificate = true;
            }
            // Runs for each row, even after gateway and signer are settled, to gather the users
            // for the box.
            OfferUser(used.Text("eipHodnS4"));
        }
    }

    SubmissionServices* const services_ = GetSubmissionServices();
    std::vector<FilingCertificate> certificates_;
    std::vector<FilingGateway> gateways_;
    QString gatewayProblem_;
};

// A submission through the gateway is signed and encrypted without asking, while for a file the
// user decides by a tick. The tick box holds the answer in both cases, so IsSigned needs to look
// nowhere else. This page alone asks for a user and password, and it has a group of settings for
// developer mode.
class SocialSecurityPage final : public SubmissionPage {
    static constexpr char kSavesSteps[] = "ckbSaveToFiles", kCoding[] = "cboKodovani";

public:
    using SubmissionPage::SubmissionPage;
    // User and password aren't required: User and Answer fill in kAnyUser and kAnyPassword for
    // empty ones.
    bool Check() override
    {
        if (WritesFile()) return !IsSigned() || RequireCertificates();
        return RequireAll({{kGateway, "Úložiště dat"}}) && RequireCertificates();
    }
    // Stored just for batches that are sent. OfferUsed skips rows without eipHodnS4 and offers its
    // value as a user next time.
    void Store(ExportBatch& batch) const override
    {
        SubmissionPage::Store(batch);
        if (!WritesFile()) batch.values["eipHodnS4"] = User();
    }
    void Answer(ExportChoice& choice) const override
    {
        SubmissionPage::Answer(choice);
        // MakeGroups adds these editors in developer mode only, so they must not be looked up
        // without the same condition.
        if (GetApp().IsDeveloperMode()) {
            choice.savesSteps = IsTicked(kSavesSteps);
            // The box starts empty, and an empty one leaves the coding of the choice as it was.
            if (const Variant coding = Editor(kCoding).EditValue(); !coding.IsNull()) choice.coding = int(coding.ToInt());
        }
        if (WritesFile()) return;
        const QString password = Editor(kPassword).EditValue().ToText();
        choice.gatewayUser = User();
        choice.gatewayPassword = password.isEmpty() ? QString(kAnyPassword) : password;
    }

private:
    std::vector<Node> MakeGroups() override
    {
        const QString optional = QStringLiteral("Pro VREP nepovinné");
        std::vector<Node> groups{
            Group("", QStringLiteral("Export"),
                {ChannelNode(), GatewayNode(),
                    Edit("TfwComboBoxProperties", kUser, QStringLiteral("Uživatelský identifikátor")).Free().Hint(optional),
                    Text(kPassword, QStringLiteral("Heslo")).Free().Hint(optional).Set("EchoMode", "eemPassword"),
                    ::Check(kSigned, QStringLiteral("Podepsat a šifrovat")).Free().Wide().With([this](QWidget& control) {
                        dynamic_cast<CustomEdit&>(control).OwnProperties().OnEditValueChanged = [this](CustomEdit&) { FollowSigned(); };
                    })}),
            CertificatesNode()};
        if (GetApp().IsDeveloperMode()) groups.push_back(DeveloperNode());
        return groups;
    }
    static Node DeveloperNode() // for those who look for a mistake
    {
        return Group("", QStringLiteral("Ladění"),
            {::Check(kSavesSteps, QStringLiteral("SaveToFiles ?")).Free().With([](QWidget& control) {
                 dynamic_cast<CustomEdit&>(control).SetEditValue(false);
             }),
                Edit("TfwImageComboBoxProperties", kCoding, QStringLiteral("Kódování")).Free().With([](QWidget& control) {
                    dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties().Items = std::vector<ImageComboItem>{
                        {0, QStringLiteral("nic")}, {1, QStringLiteral("Windows-1250")}, {2, QStringLiteral("UTF-8")}};
                })});
    }
    // For the gateway the tick is set and locked. For a file without certificates it is cleared
    // and locked. For a file with certificates it can be changed and keeps its state, so it stays
    // ticked after a switch from the gateway until the user clears it.
    void FollowChannel() override
    {
        const bool sends = !WritesFile();
        for (const char* editor : {kGateway, kUser, kPassword}) Editor(editor).setEnabled(sends);
        if (sends || !HasCertificates()) Editor(kSigned).SetEditValue(sends);
        Editor(kSigned).setEnabled(!sends && HasCertificates());
        // Needed even if the tick didn't change, since its handler may then not have run.
        FollowSigned();
    }
    void FollowSigned()
    {
        for (const char* editor : {kSigning, kEncryption, kKeyPassword}) Editor(editor).setEnabled(IsSigned());
    }
    // Drops empty names and repeats. The first user added is also selected, which by the order in
    // OfferUsed is one of the user's own batches if there are any: rows A, B, A give the list A, B
    // with A chosen.
    void OfferUser(const QString& user) override
    {
        auto& combo = dynamic_cast<TfwCustomComboBox&>(Editor(kUser));
        std::vector<ComboItem> items = combo.GetProperties().Items();
        if (user.isEmpty() || std::ranges::count(items, user, &ComboItem::text) > 0) return;
        items.emplace_back(user);
        combo.GetProperties().Items = items;
        if (items.size() == 1) combo.SetEditValue(user);
    }
    bool IsSigned() const override { return IsTicked(kSigned); }
    QString User() const { return TextOf(kUser).isEmpty() ? QString(kAnyUser) : TextOf(kUser); }
};

// Signing follows the channel here: what is sent is signed, a file isn't and may be compressed
// instead. For one subgroup the page also shows the numbers of the bundle and a reference to an
// earlier submission. These start from the request and can be changed before Answer hands them
// over.
class MonthlyReportPage final : public SubmissionPage {
public:
    using SubmissionPage::SubmissionPage;
    // A file needs neither gateway nor certificates, but the reference is required on both
    // channels once the request brings some.
    bool Check() override
    {
        if (!WritesFile() && !(RequireAll({{kGateway, "Úložiště dat"}}) && RequireCertificates())) return false;
        return !Refers() || RequireAll({{kReference, kReferenceCaption}});
    }
    void Store(ExportBatch& batch) const override
    {
        SubmissionPage::Store(batch);
        if (WritesFile()) return;
        // It must not be null either, or OfferUsed would pass over the batch and forget its
        // gateway and signer.
        batch.values["eipHodnS4"] = "XXXXXX"; // the gateway knows the sender by his certificate
        batch.values["eipHodnB1"] = false;
    }
    void Answer(ExportChoice& choice) const override
    {
        SubmissionPage::Answer(choice);
        // The tick survives when the box is hidden for the gateway, so the channel is asked as
        // well.
        choice.isPacked = WritesFile() && IsTicked(kPacked);
        // The request's bundle is the starting point. Without bundle editors it goes on unchanged,
        // and with them just the edited values are replaced.
        choice.bundle = Request().bundle;
        if (!HasBundles()) return;
        // The order must match kBundle, as the editors are paired with these by position; the same
        // holds for the numbers in Show.
        int* const numbers[] = {&choice.bundle.count, &choice.bundle.number, &choice.bundle.forms, &choice.bundle.formsInBundle};
        for (size_t i = 0; i < std::size(kBundle); ++i) *numbers[i] = int(Editor(kBundle[i].first).EditValue().ToInt());
        // The one reference chosen replaces the whole list that came with the request.
        if (Refers()) choice.bundle.references = {TextOf(kReference)};
    }

private:
    static constexpr char kPacked[] = "ckbZIP";
    static constexpr char kReference[] = "cboIDPodani", kReferenceCaption[] = "Odkaz na ID řádného podání (Guid JMH)";
    static constexpr std::pair<const char*, const char*> kBundle[] = {{"edPocetBaliku", "Počet balíků"},
        {"edPoradiBaliku", "Pořadí balíku"}, {"edPocetFormCelkem", "Počet formulářů celkem"}, {"edPocetForm", "Počet formulářů v balíku"}};

    std::vector<Node> MakeGroups() override
    {
        const Node packed = ::Check(kPacked, QStringLiteral("Zkomprimovat?")).Free().With([](QWidget& control) {
            dynamic_cast<CustomEdit&>(control).SetEditValue(false);
        });
        std::vector<Node> groups{Group("", QStringLiteral("Export"), {ChannelNode(), GatewayNode(), packed}), CertificatesNode()};
        if (!HasBundles()) return groups;
        std::vector<Node> numbers;
        for (const auto& [name, caption] : kBundle)
            numbers.push_back(Edit("TfwSpinEditProperties", name, QString::fromUtf8(caption)).Free().Set("MinValue", 0));
        groups.push_back(Group("", QStringLiteral("Balíky"), numbers));
        // Added even when the request has no references; Show then disables the box and Refers
        // keeps it from being required.
        groups.push_back(
            Group("", QString::fromUtf8(kReferenceCaption), {Choice(kReference, "ID", Request().bundle.references).Free().Wide()}));
        return groups;
    }
    // The base goes first to fill what both pages share. Its OfferCertificates already calls this
    // page's FollowChannel, which therefore must not count on the bundle values set below.
    void Show() override
    {
        SubmissionPage::Show();
        if (!HasBundles()) return;
        const ReportBundle& bundle = Request().bundle;
        const int numbers[] = {bundle.count, bundle.number, bundle.forms, bundle.formsInBundle};
        for (size_t i = 0; i < std::size(kBundle); ++i) Editor(kBundle[i].first).SetEditValue(numbers[i]);
        Editor(kReference).setEnabled(Refers());
        if (Refers()) Editor(kReference).SetEditValue(bundle.references[0]);
    }
    // The certificate editors go off with the gateway, because a file from this page isn't signed.
    // Compression is offered just for a file.
    void FollowChannel() override
    {
        for (const char* editor : {kGateway, kSigning, kEncryption, kKeyPassword}) Editor(editor).setEnabled(!WritesFile());
        Editor(kPacked).setVisible(WritesFile());
    }
    bool HasBundles() const { return Format().subgroup == "MESZEC"; }
    // Guards references[0] in Show against an empty list. It includes HasBundles because the
    // editor for the reference exists only then.
    bool Refers() const { return HasBundles() && !Request().bundle.references.isEmpty(); }
    bool IsSigned() const override { return !WritesFile(); }
};

}

std::unique_ptr<ParameterPage> MakeSocialSecurityPage(const ParameterPage::Context& context)
{
    return std::make_unique<SocialSecurityPage>(context);
}

std::unique_ptr<ParameterPage> MakeMonthlyReportPage(const ParameterPage::Context& context)
{
    return std::make_unique<MonthlyReportPage>(context);
}
