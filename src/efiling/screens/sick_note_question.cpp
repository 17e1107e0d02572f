/*
 * Puts together a request for sick notes: the certificates and passwords, the range of days and
 * the variable symbol. The constructor builds the editors and fills in defaults, and
 * OfferCertificates fills the three certificate boxes, which hold positions in certificates_
 * rather than certificates, so list and boxes have to be renewed together. accept() closes the
 * dialog only once its checks have passed. Question() reads the chosen certificates without
 * testing them, so a caller may use it only after the dialog has been accepted.
 */
#include "efiling/screens/sick_note_question.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "controls/lists.h"
#include "core/db.h"
#include "efiling/openssl_objects.h"
#include "efiling/services.h"
#include "exports/global_settings.h"
#include "exports/submissions.h"
#include "forms/input_dialogs.h"
#include "payroll/registers/shared_data.h"
#include "shell/guard.h"
#include <QFormLayout>
#include <openssl/err.h>

namespace {

constexpr int kNoneChosen = -1, kMostDays = 30;

// The password is tested by really opening the private key in the PEM text; only the outcome is
// returned.
bool OpensKey(const TRecCert& certificate, const QString& password)
{
    const PrivateKey key = OpenKey(certificate.pem, password.toUtf8());
    // OpenSSL keeps the errors of a failed attempt in a queue of the thread; left there, they
    // could be taken for errors of a later call.
    ERR_clear_error();
    return key != nullptr;
}

bool Tell(const QString& text, CustomEdit& where)
{
    FwMessageDlg(text, DialogType::Information);
    where.setFocus();
    return false;
}

}

TfrmCSSZDZDPNPar::TfrmCSSZDZDPNPar(bool asksAgain)
    : TfwModalForm("frmCSSZDZDPNPar")
    , asksAgain_(asksAgain)
{
    setWindowTitle(QStringLiteral("E-neschopenky - synchronizace"));
    auto* const rows = new QVBoxLayout(this);
    FormBuilder builder({});
    // Makes an editor that isn't bound to a data field and adds it as a captioned row. The node
    // has to build a CustomEdit, as the result of the cast is used at once.
    const auto add = [&](QFormLayout& fields, const char* caption, const Node& node) {
        auto* const edit = dynamic_cast<CustomEdit*>(builder.Build(node.Free(), this));
        // The width follows the font: a line height of 16 pixels gives at least 288.
        edit->setMinimumWidth(fontMetrics().height() * 18);
        fields.addRow(QString::fromUtf8(caption), edit);
        return edit;
    };
    auto* const group = new TfwGroupBox(this);
    group->SetCaption(QStringLiteral(" Certifikáty (sériové číslo) "));
    auto* const certificates = new QFormLayout(group);
    const auto box = [](const char* name) { return Edit("TfwImageComboBoxProperties", name, {}); };
    const auto password = [](const char* name) { return Text(name, {}).Set("EchoMode", "eemPassword"); };
    signer_ = add(*certificates, "Podpisový", box("cboPodpisovy"));
    signerPassword_ = add(*certificates, "Heslo k podpisovému", password("edHesloPodpis"));
    office_ = add(*certificates, "Šifrovací DIS.CSSZ", box("cboSifrovaciCSSZ"));
    reader_ = add(*certificates, "Šifrovací komerční", box("cboSifrovaci"));
    readerPassword_ = add(*certificates, "Heslo k šifrovacímu", password("edHesloSifra"));
    rows->addWidget(group);
    auto* const interval = new QFormLayout;
    from_ = add(*interval, "Datum od", Date("edDatumOd", {}));
    to_ = add(*interval, "Datum do", Date("edDatumDo", {}));
    symbol_ = add(*interval, "Variabilní symbol", Text("edVS", {}));
    rows->addLayout(interval);
    auto* const buttons = new QHBoxLayout;
    AddButton(*buttons, *this, "btnPridat", "Přidat certifikát…", [this] { Guarded([this] { AddCertificate(); }); });
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnStart", "Start", [this] { accept(); })->setDefault(true);
    AddButton(*buttons, *this, "btnStorno", "Storno", [this] { reject(); });
    rows->addLayout(buttons);
    // The server's day is the default, and accept() compares with the same clock, so a wrong date
    // on the workstation doesn't matter.
    const QDate today = GetDB().GetServerDay().Date();
    from_->SetEditValue(FirstDayToAskFor(today));
    to_->SetEditValue(today);
    symbol_->SetEditValue(ShdGlob().Employer().orgVariabilni);
    // When answers are asked for again, the days are shown but locked, and accept() skips their
    // checks.
    for (CustomEdit* const edit : {from_, to_, symbol_}) edit->setEnabled(!asksAgain);
    OfferCertificates();
    signerPassword_->setFocus();
}

void TfrmCSSZDZDPNPar::OfferCertificates()
{
    const CursorGuard busy;
    certificates_.clear();
    LoadCertificates("PSK", certificates_);
    // The last run that finished without error tells which certificates to offer. Both serial
    // numbers come as one text: "1A|2B" is split into signer 1A and reader 2B.
    const Variant last =
        GetDB().Value("SELECT TOP 1 ISNULL(dpnCert2, '')+'|'+ISNULL(dpnCert3, '') FROM sszDPNLog WHERE dpnDatHotovo IS NOT NULL AND "
                      "ISNULL(dpnJeChyba, 0)=0 AND dpnCert2 IS NOT NULL ORDER BY dpnId DESC");
    const QString signer = last.ToText().section('|', 0, 0), reader = last.ToText().section('|', 1, 1);
    for (const auto& [box, kind, used] : {std::tuple(signer_, 'P', signer), {office_, 'S', QString()}, {reader_, 'K', reader}}) {
        std::vector<ImageComboItem> items;
        int chosen = kNoneChosen;
        for (int i = 0; i < int(certificates_.size()); ++i) {
            const TRecCert& one = certificates_[size_t(i)];
            // A certificate of kind K is offered only with its private key. The item keeps i, the
            // position in certificates_, not its place in this shorter list, because Chosen()
            // looks it up there.
            if (one.kind != QLatin1Char(kind) || (kind == 'K' && !one.hasKey)) continue;
            items.push_back({i, QStringLiteral("%1 (%2)").arg(one.CommonName(), one.serial)});
            if (one.serial == used) chosen = i;
        }
        // Used when no serial number matched. A single item is taken whatever its kind; with
        // several, only kind S takes the first. Three certificates of kind P and no match
        // therefore leave the box empty, and the user has to decide.
        if (chosen == kNoneChosen && (items.size() == 1 || kind == 'S'))
            chosen = items.empty() ? kNoneChosen : int(items.front().value.ToInt());
        auto& properties = dynamic_cast<TfwCustomImageComboBox&>(*box).GetProperties();
        properties.Items = items;
        properties.ImmediatePost = true;
        properties.OnEditValueChanged = [this](CustomEdit& edit) {
            const TRecCert* const one = Chosen(edit);
            edit.setToolTip(one ? GetCertInfoText(*one) : QString());
        };
        box->SetEditValue(chosen == kNoneChosen ? Variant() : Variant(chosen));
    }
}

void TfrmCSSZDZDPNPar::AddCertificate()
{
    const QString file = GetObserver().AskFile({.filter = QStringLiteral("Certifikáty|*.p12;*.pfx;*.cer;*.crt;*.pem")});
    if (file.isEmpty()) return;
    // Cancelling the password prompt throws, so adding ends there instead of going on with an
    // empty password.
    GetSubmissionServices()->AddCertificate(file, [] {
        QString password;
        if (!InputTextDlg(QStringLiteral("Certifikát"), QStringLiteral("Heslo"), password, kSecret | kRequired)) throw SilentAbort();
        return password;
    });
    // The boxes are filled anew with the defaults, so choices made by hand before this are
    // replaced.
    OfferCertificates();
}

const TRecCert* TfrmCSSZDZDPNPar::Chosen(const CustomEdit& box) const
{
    // An empty box gives -1 and so nullptr. The pointer leads into certificates_ and is valid only
    // until OfferCertificates loads the list again.
    const qint64 place = box.EditValue().ToInt(kNoneChosen);
    return place < 0 ? nullptr : &certificates_.at(size_t(place));
}

SickNoteQuestion TfrmCSSZDZDPNPar::Question() const
{
    // An empty password for the reader's certificate means that the signer's password serves for
    // both; accept() tests the result of this rule, not the raw field.
    const QString own = readerPassword_->EditValue().ToText(), signing = signerPassword_->EditValue().ToText();
    GatewayLogin login = GetReportLogin(ReportGateway());
    // The gateway login is taken from the settings, but its key is the variable symbol entered
    // here.
    login.key = symbol_->EditValue().ToText();
    return {.from = from_->EditValue().ToDate(),
        .to = to_->EditValue().ToDate(),
        .symbol = symbol_->EditValue().ToText(),
        .channel = {.login = login, .signer = {*Chosen(*signer_), *Chosen(*office_), signing.toUtf8()}},
        .reader = *Chosen(*reader_),
        .readerPassword = (own.isEmpty() ? signing : own).toUtf8()};
}

void TfrmCSSZDZDPNPar::accept()
{
    Guarded([this] {
        // The boxes come first, because Question() below dereferences all three choices. The first
        // field that fails gets the focus and the dialog stays open.
        for (CustomEdit* const box : {signer_, office_, reader_})
            if (!Chosen(*box)) return void(Tell(QStringLiteral("Chybí povinný údaj"), *box));
        if (ReportGateway().isEmpty()) return void(Tell(WhyMissing(GlobalSetting::ReportGateway), *signer_));
        if (symbol_->EditValue().IsEmpty()) return void(Tell(QStringLiteral("Chybí povinný údaj"), *symbol_));
        const SickNoteQuestion question = Question();
        if (!OpensKey(question.channel.signer.signer, QString::fromUtf8(question.channel.signer.password)))
            return void(Tell(QStringLiteral("Heslo k podpisovému certifikátu nesouhlasí."), *signerPassword_));
        if (!OpensKey(question.reader, QString::fromUtf8(question.readerPassword)))
            return void(Tell(QStringLiteral("Heslo k šifrovacímu certifikátu nesouhlasí."), *readerPassword_));
        if (!asksAgain_) {
            if (!question.to.isValid() || question.to > GetDB().GetServerDay().Date())
                return void(Tell(QStringLiteral("Chybné datum do"), *to_));
            // daysTo doesn't count the first day, so 1 March to 31 March is 30 and passes, while 1
            // March to 1 April is 31 and is refused.
            if (!question.from.isValid() || question.from > question.to || question.from.daysTo(question.to) > kMostDays)
                return void(Tell(QStringLiteral("Chybný interval"), *from_));
            if (const QString why = WhyAskedTooSoon(question.from, question.to); !why.isEmpty()) return void(Tell(why, *from_));
        }
        TfwModalForm::accept();
    });
}
