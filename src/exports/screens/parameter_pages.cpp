#include "exports/screens/parameter_pages.h"
#include "base/texts.h"
#include "controls/combo_edit.h"
#include "core/fw_data_set.h"
#include "core/observer.h"
#include "core/query_rows.h"
#include "exports/payment_orders.h"
#include "exports/screens/parts.h"
#include "forms/screen_controls.h"
#include "payroll/calc/log.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include <QBoxLayout>
#include <QFileInfo>

QWidget* ParameterPage::Build(QWidget* parent)
{
    auto* const panel = new QWidget(parent);
    auto* const rows = new QVBoxLayout(panel);
    rows->setContentsMargins(0, 0, 0, 0);
    FormBuilder builder([this](const QString& name) { return FindSource(name); });
    for (const Node& group : MakeGroups()) rows->addWidget(builder.Build(group, panel));
    panel_ = panel;
    for (const Parameter& parameter : GetParameters()) {
        const Variant before = parameter.isOffered && Last() ? Last()->Value(parameter.column) : Variant();
        Editor(parameter.editor).SetEditValue(before.IsNull() ? parameter.usual : before);
    }
    Show();
    return panel;
}

Node ParameterPage::Watched(const Node& editor) const
{
    return editor.Set("ImmediatePost", true).With([this](QWidget& control) {
        dynamic_cast<CustomEdit&>(control).OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Changed(); };
    });
}

bool ParameterPage::Refuse(const QString& problem, const char* editor) const
{
    FwMessageDlg(problem, DialogType::Error);
    Editor(editor).setFocus();
    return false;
}

bool ParameterPage::RefuseMissing(const char* editor, const char* name) const
{
    const QString problem = QStringLiteral("Nejsou zadány povinné parametry");
    return Refuse(name ? FillText("%s (%s)", {problem, QString::fromUtf8(name)}) : problem, editor);
}

bool ParameterPage::Check()
{
    for (const Parameter& parameter : GetParameters())
        if (parameter.isRequired && TextOf(parameter.editor).isEmpty()) return RefuseMissing(parameter.editor);
    return true;
}

void ParameterPage::Store(ExportBatch& batch) const
{
    for (const Parameter& parameter : GetParameters())
        if (!TextOf(parameter.editor).isEmpty()) batch.values[parameter.column] = Editor(parameter.editor).EditValue();
}

namespace {

using Context = ParameterPage::Context;

constexpr char kPayer[] = "cboUcetPlatce", kDue[] = "datSplatnost", kMade[] = "datPorizeni", kFileNumber[] = "edCisloSouboru";
constexpr char kCoverSheet[] = "ckbPruvodka", kCoverSheetText[] = "Tisk průvodky";
constexpr int kLongestDue = 60; // days from today
constexpr int kLongestShortName = 20, kLongestDesignation = 35; // what the banks' files have room for

constexpr char kOwnAccounts[] =
    "SELECT cucId, cucUcet2, banKod AS Banka, dbo.acfGetBankUcet(cucId,1,0,0) AS Platce, '' AS Podnik FROM cisUcet INNER JOIN cisBanka ON "
    "cuc_banId=banId WHERE cuc_subId IN (SELECT subId FROM cisSubject WHERE sub_tsId=0) ORDER BY ISNULL(cucDefault,0) DESC, cucId";

Node FreeText(const char* name, const char* caption) { return Text(name, QString::fromUtf8(caption)).Free(); }
Node FreeNumber(const char* name, const char* caption) { return Whole(name, QString::fromUtf8(caption)).Free(); }
Node FreeCheck(const char* name, const char* caption) { return Check(name, QString::fromUtf8(caption)).Free(); }

QString ShortNameOfEmployer()
{
    QueryRows rows("SELECT TOP 1 orgZkracNazev FROM sysOrganiz");
    return rows.Next() ? rows.Text("orgZkracNazev") : QString();
}

// Payments: from which account, and when
class PayerPage : public ParameterPage {
public:
    explicit PayerPage(const Context& context, const QString& accounts = kOwnAccounts)
        : ParameterPage(context)
        , accounts_(accounts, {.keyField = "cucId", .editable = false})
    {
        accounts_.Refresh();
        source_.SetDataSet(&accounts_.GetDataSet());
    }
    bool Check() override
    {
        if (OfAccount("cucId").IsNull()) return Refuse(QStringLiteral("Vyber účet plátce"), kPayer);
        if (!TakesBank(OfAccount("Banka").ToText())) return false;
        const QDate due = Editor(kDue).EditValue().ToDate(), last = today_.addDays(kLongestDue);
        if (due < today_ || due > last)
            return Refuse(
                FillText("Datum splatnosti není v povoleném rozsahu!!!\r(%s - %s)", {payroll::DateText(today_), payroll::DateText(last)}),
                kDue);
        return ParameterPage::Check();
    }
    void Store(ExportBatch& batch) const override
    {
        ParameterPage::Store(batch);
        if (batch.fkId < 1) batch.fkId = int(OfAccount("cucId").ToInt());
    }

protected:
    std::vector<Node> MakeGroups() override
    {
        std::vector<Node> editors{Watched(Lookup(kPayer, QStringLiteral("Účet plátce"), "accounts", "cucId", "Platce").Free()).Wide(),
            Date(kDue, QStringLiteral("Datum splatnosti")).Free(), Date(kMade, QStringLiteral("Datum pořízení")).Free().ReadOnly()};
        std::ranges::move(MakeFurther(), std::back_inserter(editors));
        return {Group("", QStringLiteral("Platba"), editors)};
    }
    std::vector<Parameter> GetParameters() const override { return {{kDue, "eipHodnD1", today_}}; }
    virtual std::vector<Node> MakeFurther() { return {}; }
    void Show() override
    {
        Editor(kMade).SetEditValue(today_);
        const int before = Last() ? Last()->fkId : 0;
        DataSet& accounts = accounts_.GetDataSet();
        const bool isKnown = !accounts.LookupValue("cucId", {before}, "cucId").IsNull();
        Editor(kPayer).SetEditValue(isKnown ? Variant(before)
                : accounts.IsEmpty()        ? Variant()
                                            : accounts.Value("cucId")); // the default one
    }
    DataSource* FindSource(const QString&) override { return &source_; }
    Variant OfAccount(const char* field) const { return accounts_.GetDataSet().LookupValue("cucId", {Editor(kPayer).EditValue()}, field); }
    virtual bool TakesBank(const QString& code)
    {
        if (Format().bank.toInt() <= 0 || Format().bank == code) return true;
        return ConfirmRisk(QStringLiteral("Banka plátce není kompatibilní se zvolených formátem !!!\rPoužít "));
    }
    const QDate& Today() const { return today_; }
    // Banks tell a day's files apart by it. A failed one leaves its number to the next.
    int NextNumber(int first) const
    {
        if (!Last() || Last()->created.ToQDateTime().date() != today_) return first;
        return std::max(first, int(Last()->Value("eipHodnI1").ToInt()) + (Last()->exported ? 1 : 0));
    }

private:
    TfwDataSet accounts_;
    DataSource source_;
    const QDate today_ = QDate::currentDate();
};

class NumberedPage : public PayerPage { // "ABO"
public:
    using PayerPage::PayerPage;

protected:
    std::vector<Node> MakeFurther() override { return {Watched(FreeNumber(kFileNumber, "Pořadové číslo souboru"))}; }
    std::vector<Parameter> GetParameters() const override
    {
        return {PayerPage::GetParameters()[0], {kFileNumber, "eipHodnI1", NextNumber(1), false, true}};
    }
};

class DailyNumberedPage final : public NumberedPage { // "CTB_LCY"
public:
    using NumberedPage::NumberedPage;
    QString FileName() const override
    {
        return QStringLiteral("LCY-%1-%2-%3.txt")
            .arg(OfAccount("cucUcet2").ToText().rightJustified(10, '0'), Today().toString("yyyyMMdd"),
                TextOf(kFileNumber).rightJustified(3, '0'));
    }
};

class MultiCashPage final : public PayerPage {
public:
    using PayerPage::PayerPage;

private:
    std::vector<Node> MakeFurther() override
    {
        const auto designation = [](const char* name, const char* caption) {
            return FreeText(name, caption).Max(kLongestDesignation).Set("CharCase", "ecUpperCase").Wide();
        };
        const Node heads = FreeCheck("ckbADZD", "Pole AD,ZD (w1se)");
        return {designation("edDI", "Označení plátce (DI)"), designation("edKI", "Označení příjemce (KI)"),
            FreeCheck("ckbS1S3", "Pole S1,S3 (kontrolní součty)").Wide(),
            ShdGlob().Customer().choosesPaymentHeads ? heads : heads.Hidden()};
    }
    std::vector<Parameter> GetParameters() const override
    {
        return {PayerPage::GetParameters()[0], {"edDI", "eipHodnS1", ShortNameOfEmployer().left(kLongestDesignation).toUpper(), true, true},
            {"edKI", "eipHodnS2", "X", true, true}, {"ckbS1S3", "eipHodnB1", true, true}, {"ckbADZD", "eipHodnB2", false, true}};
    }
};

// What a collecting bank pays out for the employer: the account is that of its payment.
class CollectingPage : public PayerPage {
public:
    explicit CollectingPage(const Context& context)
        : PayerPage(context, PaymentSQL(context.request))
    {
    }

protected:
    void Show() override
    {
        PayerPage::Show();
        Editor(kPayer).setEnabled(false);
    }
    bool TakesBank(const QString&) override { return true; }

private:
    static QString PaymentSQL(const ExportRequest& request)
    {
        return QStringLiteral(
            "SELECT TOP 1 vhpId AS cucId, vhpUcet2 AS cucUcet2, vhpBanka AS Banka, "
            "CASE WHEN ISNULL(NULLIF(vhpUcet1,''),'0')='0' THEN '' ELSE vhpUcet1+'-' END+vhpUcet2+'/'+vhpBanka AS Platce, "
            "RIGHT('00000'+ISNULL(vhpVariabilni,''),5) AS Podnik FROM %1 WHERE vhp_obdId=%2 AND vhp_mdkodId=%3 ORDER BY vhpId DESC")
            .arg(OrderSet{.central = request.central}.Table())
            .arg(request.period)
            .arg(payroll::codes::kBulkPayment);
    }
};

class NamedCollectingPage final : public CollectingPage { // "CS_NF"
public:
    using CollectingPage::CollectingPage;
    QString FileName() const override { return OfAccount("cucUcet2").ToText().rightJustified(10, '0').insert(8, '.') + 'A'; }
    bool KeepsFileName() const override { return true; }

private:
    std::vector<Node> MakeFurther() override
    {
        return {FreeNumber(kFileNumber, "Číslo souboru"), FreeNumber("edKodObratu", "Kód obratu"),
            FreeText("edNazevPodniku", "Název podniku").Max(kLongestShortName).With([](QWidget& control) {
                dynamic_cast<CustomEdit&>(control).OwnProperties().OnValidate = [](CustomEdit&, Variant& value, QString&, bool&) {
                    value = value.ToText().remove(' ');
                };
            }),
            FreeText("edCisloPodniku", "Číslo podniku"), FreeCheck(kCoverSheet, kCoverSheetText)};
    }
    std::vector<Parameter> GetParameters() const override
    {
        const int day = Today().dayOfWeek() % 7 + 1; // Sunday is the first
        return {CollectingPage::GetParameters()[0], {kFileNumber, "eipHodnI1", NextNumber(Today().weekNumber() * 100 + day * 10 + 1)},
            {"edKodObratu", "eipHodnI2", 65},
            {"edNazevPodniku", "eipHodnS1", ShortNameOfEmployer().remove(' ').left(kLongestShortName), true, true},
            {"edCisloPodniku", "eipHodnS2", {}, true}, {kCoverSheet, "eipHodnB1", true, true}};
    }
    void Show() override
    {
        CollectingPage::Show();
        if (TextOf("edCisloPodniku").isEmpty()) Editor("edCisloPodniku").SetEditValue(OfAccount("Podnik"));
    }
};

// Contributions to a pension company
class FundPage final : public ParameterPage {
public:
    explicit FundPage(const Context& context)
        : ParameterPage(context)
    {
        QueryRows fund("SELECT subZkracNazev, subICO FROM cisSubject WHERE subId=@id", {{"id", context.request.fkId}});
        if (!fund.Next()) return;
        name_ = fund.Text("subZkracNazev");
        number_ = fund.Text("subICO");
    }
    QString FileName() const override
    {
        return QStringLiteral("%1-%2.csv").arg(name_.isEmpty() ? QStringLiteral("PF") : TextToFileName(name_), TextOf("edMesic"));
    }
    bool Check() override { return IsTicked(kOfEmployer) || IsTicked(kOfPeople) ? ParameterPage::Check() : RefuseMissing(kOfEmployer); }

private:
    static constexpr char kOfEmployer[] = "ckbZamestnavatel", kOfPeople[] = "ckbUcastnici";
    std::vector<Node> MakeGroups() override
    {
        return {Group("", QStringLiteral("Fond"),
                    {FreeText("edZkrNazev", "Zkrácený název fondu").ReadOnly(), FreeText("edICO", "IČ fondu").ReadOnly(),
                        Watched(FreeNumber("edMesic", "Měsíc zpracování")).Hint(QStringLiteral("Uvádí se ve tvaru RRRRMM")),
                        FreeText("edKodZam", "Kód zaměstnavatele"), FreeNumber(kFileNumber, "Číslo souboru")}),
            Group("", QStringLiteral("Zahrnout příspěvky"), {FreeCheck(kOfEmployer, "zaměstnavatele"), FreeCheck(kOfPeople, "účastníků")})};
    }
    std::vector<Parameter> GetParameters() const override
    {
        return {{"edMesic", "eipHodnI1", QDate::currentDate().toString("yyyyMM").toInt(), false, true}, {"edKodZam", "eipHodnS1", {}, true},
            {kFileNumber, "eipHodnI2", 1}, {kOfEmployer, "eipHodnB1", false, true}, {kOfPeople, "eipHodnB2", false, true}};
    }
    void Show() override
    {
        Editor("edZkrNazev").SetEditValue(name_);
        Editor("edICO").SetEditValue(number_);
        for (const auto& [box, type] : {std::pair(kOfEmployer, order::kEmployersPensionItem), {kOfPeople, order::kPensionItem}}) {
            const bool isThere = HasPayments(type);
            Editor(box).setEnabled(isThere);
            if (!isThere) Editor(box).SetEditValue(false);
        }
    }
    bool HasPayments(int type) const
    {
        const QString table = OrderSet{.central = Request().central}.Table();
        return QueryRows("SELECT TOP 1 vhpId FROM " + table + " WHERE vhp_obdId=@period AND vhpTyp=@type AND vhp_subId=@fund",
                   {{"period", Request().period}, {"type", type}, {"fund", Request().fkId}})
                   .Count()
            > 0;
    }
    QString name_, number_;
};

class AccountingPage final : public ParameterPage { // "ORSOFT"
public:
    using ParameterPage::ParameterPage;

private:
    std::vector<Node> MakeGroups() override
    {
        return {Group("", QStringLiteral("Účetnictví"), {FreeText("edRada", "Dokladová řada"), FreeNumber("edDavka", "Dávka")})};
    }
    std::vector<Parameter> GetParameters() const override
    {
        return {{"edRada", "eipHodnS1", {}, true, true}, {"edDavka", "eipHodnI1", 1, true}};
    }
};

class SurveyPage final : public ParameterPage { // of earnings
public:
    using ParameterPage::ParameterPage;
    void Store(ExportBatch& batch) const override
    {
        ParameterPage::Store(batch);
        if (TextOf("edEmail") == kNoMail) batch.values.erase("eipHodnS2");
    }

private:
    static constexpr char kNoMail[] = "@";
    std::vector<Node> MakeGroups() override
    {
        return {Group("", QStringLiteral("Údaje o odesílateli:"),
            {FreeText("edOsoba", "Kontaktní osoba").Wide(), FreeText("edEmail", "E-mail"), FreeText("edTelefon", "Telefon"),
                Notes("memZprava", QStringLiteral("Zpráva"), 4).Free()})};
    }
    std::vector<Parameter> GetParameters() const override
    {
        return {{"edOsoba", "eipHodnS1", {}, true}, {"edEmail", "eipHodnS2", kNoMail, true}, {"edTelefon", "eipHodnS3", {}, true},
            {"memZprava", "eipHodnS4"}};
    }
};

// Changes and premiums for health insurers
class InsurerTextPage final : public ParameterPage {
public:
    using ParameterPage::ParameterPage;
    bool IsReady() const override { return !ShdGlob().Employer().orgICO.isEmpty(); }
    QString FileName() const override
    {
        const Organisation& employer = ShdGlob().Employer();
        return IsReady() ? employer.orgICO + '.' + employer.orgVOJ + (Format().subgroup == "PPZ" ? "p" : "") : QString();
    }

private:
    std::vector<Node> MakeGroups() override
    {
        return {Group("", QStringLiteral("Zdravotní pojišťovna"),
            {Edit("TfwImageComboBoxProperties", "cboKodovani", QStringLiteral("Kódování")).Free().Wide().With([](QWidget& control) {
                 dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties().Items =
                     std::vector<ImageComboItem>{{int(FileCoding::Latin2), QStringLiteral("PC Latin 2 (CP 852)")},
                         {int(FileCoding::Windows), QStringLiteral("Windows (CP 1250)")},
                         {int(FileCoding::Plain), QStringLiteral("bez diakritiky (do 6/2018)")}};
             }),
                FreeCheck(kCoverSheet, kCoverSheetText).Hidden()})};
    }
    std::vector<Parameter> GetParameters() const override
    {
        return {{"cboKodovani", "eipHodnI1", int(FileCoding::Latin2), true}, {kCoverSheet, "eipHodnB1", true}};
    }
};

class InsurerFormPage final : public ParameterPage { // data for the insurer's own PDF
public:
    using ParameterPage::ParameterPage;
    bool Check() override { return QFileInfo(TextOf(kForm)).isFile() || Refuse(QStringLiteral("Není uveden formulář PDF?"), kForm); }

private:
    static constexpr char kForm[] = "btnFormular";
    std::vector<Node> MakeGroups() override
    {
        return {Group("", QStringLiteral("Zdravotní pojišťovna"),
            {Edit("TfwButtonEditProperties", kForm, QStringLiteral("Formulář PDF:")).Free().Wide().With([](QWidget& control) {
                dynamic_cast<CustomEdit&>(control).OwnProperties().OnButtonClick = [](CustomEdit& editor, int) {
                    const QString form = GetObserver().AskFile({.filter = "Formulář PDF|*.pdf;*.PDF", .folder = editor.Text()});
                    if (!form.isEmpty()) editor.SetEditValue(form);
                };
            })})};
    }
    std::vector<Parameter> GetParameters() const override { return {{kForm, "eipHodnS1", {}, true}}; }
};

template <typename Page> std::unique_ptr<ParameterPage> Make(const Context& context) { return std::make_unique<Page>(context); }

struct FormatPage { // the first one that fits
    const char *group, *subgroup; // nullptr: any
    const char* code; // of the format; one that begins with "_" is its ending
    const char* fileName; // "*.x": only the ending
    std::unique_ptr<ParameterPage> (*make)(const Context&);
};
constexpr FormatPage kPages[] = {
    {"PLATBY", "HPU", "ABO", "ABO<time>.kpc", Make<NumberedPage>},
    {"PLATBY", "HPU", "CTB_LCY", "", Make<DailyNumberedPage>},
    {"PLATBY", "HPU", "MC_DP", "MC<time>.cfd", Make<MultiCashPage>},
    {"PLATBY", "HPU", "GE_GE", "GE<time>.mzd", Make<PayerPage>},
    {"PLATBY", "HPU", "GEMINI", "GEMINI<time>.txt", Make<PayerPage>},
    {"PLATBY", "HPU", "CITIDIRECT", "CitiDirect<time>.txt", Make<PayerPage>},
    {"PLATBY", "HPU", nullptr, "", Make<PayerPage>},
    {"PLATBY", "CS", "CS_NF", "", Make<NamedCollectingPage>},
    {"PLATBY", "CS", nullptr, "", Make<CollectingPage>},
    {"POJIST", "PRISP", "APF", "", Make<FundPage>},
    {"POJIST", "PRISP", "ZPCP", "*.cbd", nullptr},
    {"UCTO", "UCT", "AV20", "IPAM", nullptr},
    {"UCTO", "UCT", "ZZSOFT", "UCTDOK<period>.txt", nullptr},
    {"UCTO", "UCT", "ORSOFT", "AP<day>.obm", Make<AccountingPage>},
    {"UCTO", "HPU", "AV20_HPU", "ipampu", nullptr},
    {"UCTO", "HPU", "ZZSOFT_HPU", "DOP<period>.txt", nullptr},
    {"STATIS", "ISPV", nullptr, "ISPVDATA_<period>.XML", Make<SurveyPage>},
    {"ZDRPOJ", nullptr, "_TXT", "", Make<InsurerTextPage>},
    {"ZDRPOJ", nullptr, "_XDP", "<subgroup>_<insurer>_<period>_<time>.XDP", Make<InsurerFormPage>},
    {"ZDRPOJ", nullptr, "_XML", "<subgroup>_<insurer>_<period>_<time>.XML", nullptr},
    {"CSSZ", nullptr, nullptr, "<subgroup>_<time>.xml", MakeSocialSecurityPage},
    {"JMHZ", nullptr, nullptr, "*.XML", MakeMonthlyReportPage},
};

bool Fits(const FormatPage& page, const ExportFormat& format)
{
    const auto fits = [](const char* wanted, const QString& text) { return !wanted || text == QLatin1StringView(wanted); };
    const bool isEnding = page.code && page.code[0] == '_';
    return fits(page.group, format.group) && fits(page.subgroup, format.subgroup)
        && (isEnding ? format.code.contains(QLatin1StringView(page.code)) : fits(page.code, format.code));
}

QString InsurerCode(int insurer)
{
    QueryRows rows("SELECT subPojKod FROM cisSubject WHERE subId=@id", {{"id", insurer}});
    return rows.Next() ? rows.Text("subPojKod") : QString();
}

}

FormatParameters MakeFormatParameters(const Context& context)
{
    const auto found = std::ranges::find_if(kPages, [&](const FormatPage& page) { return Fits(page, context.format); });
    if (found == std::end(kPages)) return {.page = nullptr, .fileName = context.request.fileName, .ending = "txt"};
    const QDateTime now = QDateTime::currentDateTime();
    QString name = found->fileName;
    if (name.contains("<insurer>")) name.replace("<insurer>", InsurerCode(context.request.fkId));
    name.replace("<time>", now.toString("yyyyMMddhhmmss")).replace("<day>", now.toString("yyMMdd"));
    name.replace("<period>", QString::number(context.request.period)).replace("<subgroup>", context.format.subgroup);
    const QString ending = name.isEmpty() ? QStringLiteral("txt") : QFileInfo(name).suffix();
    if (name.isEmpty() || name.startsWith('*')) name = context.request.fileName;
    return {.page = found->make ? found->make(context) : nullptr, .fileName = name, .ending = ending};
}
