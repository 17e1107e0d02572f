#include "reports/procedures/matrix_payslips.h"
#include "base/formats.h"
#include "base/texts.h"
#include "reports/procedures/procedures.h"
#include <QRegularExpression>
#include <algorithm>
#include <cmath>

namespace {

constexpr int kItemRows = 27;
constexpr int kTotalsColumn = 111, kTotalsWidth = 25;

// "column field format", in the order in which they are printed. Formats: "7.0" is a number of 7 characters and 0 decimals, for which
// point and decimals need room besides; "t9" a text of 9 characters, "month" MM/RRRR. Behind it stands when: "?Field" is not 0,
// "!Field" is 0, "@2007-2008" the years.
constexpr const char* kFormRows[] = {
    "1 orgZkracNazev t25",

    "28 PriplPrescas1Hod 6.2  37 PriplPrescas1Pen 7.0  47 OdmMimoradne 9.0  59 InfPripocetDan 9.0  71 DanZakonPoj 9.0",

    "2 VS t9  20 Obdobi month  28 PriplPrescas2Hod 6.2  37 PriplPrescas2Pen 7.0  47 OdmFV 9.0  59 InfPripocetSOZ 9.0  71 DanZakladni 9.0",

    "2 CisStred t6  9 ZpCisloNazev t9  20 CisPrac 7.0  28 PriplMzvHod 6.2  37 PriplMzvPen 7.0  47 OdmVyroci 9.0  59 InfZakladSOZ 9.0  "
    "71 DanZalohova 9.0",

    "28 PriplSvatekHod 6.2  37 PriplSvatekPen 7.0  47 OdmOstatni 9.0  59 InfZakladVZP 9.0  71 DanPausalni 9.0  "
    "69 txtDanZvyhod t4!DanPausalni?DanPreplatek  74 DanZvyhod 6.0!DanPausalni?DanPreplatek",

    "1 JmenoSlozene t25  28 PriplOdpSmenaHod 6.2  37 PriplOdpSmenaPen 7.0  47 OdmDalsi 9.0  59 InfOdpZakladni 9.0  "
    "69 txtVratkaDane t4!DanPausalni?DanPreplatek  74 DanPreplatek 6.0!DanPausalni?DanPreplatek  "
    "69 txtDanZvyhod t4?DanPausalni  74 DanPreplatek_a_Zvyhod 6.0?DanPausalni  "
    "69 txtDanZvyhod t4!DanPausalni!DanPreplatek  74 DanPreplatek_a_Zvyhod 6.0!DanPausalni!DanPreplatek",

    "28 PriplNocniHod 6.2  37 PriplNocniPen 7.0  47 OdmDohody 9.0  59 InfOdpPojSOZ 9.0  71 DanCelkem 9.0",

    "28 PriplProstrediHod 6.2  37 PriplProstrediPen 7.0  59 InfOdpPojVZP 9.0",

    "0 Prof1Cislo t5  5 Prof1Hod 4.2  12 Prof1ZaklMzda 7.0  19 Prof1Premie 7.0  28 PriplOsobniHod 6.2  37 PriplOsobniPen 7.0  "
    "47 OstStravne 9.0  59 InfOdpDeti 9.0!InfPripPojDan  57 txtPripPojDan t11?InfPripPojDan  71 SrazZaloha 9.0",

    "0 Prof2Cislo t5  5 Prof2Hod 4.2  12 Prof2ZaklMzda 7.0  19 Prof2Premie 7.0  28 PriplVedeniHod 6.2  37 PriplVedeniPen 7.0  "
    "47 OstCestovne 9.0  59 InfOdpOstatni 9.0@0-2006  59 InfPripPojDan 9.0@2007-2007  58 InfPripPojDan 7.2@2008-2008  "
    "59 InfPripPojDan 9.0@2009-99999  71 SrazZalohaMimoradna 9.0",

    "0 Prof3Cislo t5  5 Prof3Hod 4.2  12 Prof3ZaklMzda 7.0  19 Prof3Premie 7.0  28 PriplJazykyHod 6.2  37 PriplJazykyPen 7.0  "
    "47 OstUhradaRezie 9.0  59 InfZakladDanZaloha 9.0  71 SrazPohledavky 9.0",

    "5 ProstojCisteniHod 4.2  12 ProstojCisteniPen 7.0  28 PriplPausal1Hod 6.2  37 PriplPausal1Pen 7.0  47 OstOdskodneni 9.0  "
    "59 InfZakladDanPausalni 9.0  71 SrazPujckyBanka 9.0",

    "5 NeplacPrescasHod 4.2  12 NeplacPrescasPen 7.0  28 PriplPausal2Hod 6.2  37 PriplPausal2Pen 7.0  47 OstSocFond 9.0  "
    "57 InfPrispevekTxt t5?InfPrispevek  62 InfPrispevek 6.0  71 SrazPujckySF 9.0",

    "28 PriplDelenaSmenaHod 6.2  37 PriplDelenaSmenaPen 7.0  47 OstPrijmy 9.0  71 SrazPojistne 9.0",

    "3 NahrDovolHod 6.2  12 NahrDovolDny 6.0  18 NahrDovolPen 8.0  28 PriplOstatniHod 6.2  37 PriplOstatniPen 7.0  47 OstSrazkyHM 9.0  "
    "59 NDnemocPen 9.0  71 SrazNajemne 9.0",

    "3 NahrSvatekHod 6.2  12 NahrSvatekDny 6.0  18 NahrSvatekPen 8.0  28 PriplDoPrumeruHod 6.2  37 PriplDoPrumeruPen 7.0  "
    "59 NDocrPen 9.0  71 SrazSporeni 9.0",

    "3 NahrRefundHod 6.2  12 NahrRefundDny 6.0  18 NahrRefundPen 8.0  27 txtKontoPd t10  37 KontoPDPen 7.0  47 CelkemPrijemZdan 9.0  "
    "59 NDvptmPen 9.0  69 txtOdbory t5  74 SrazOdbory 6.0",

    "3 NahrOstatniHod 6.2  12 NahrOstatniDny 6.0  18 NahrOstatniPen 8.0  28 PriplMinMzdaHod 6.2  37 PriplMinMzdaPen 7.0  "
    "47 CelkemPrijemNezdan 9.0  59 NDmatDovPen 9.0  71 SrazOstatni 9.0",

    "3 NDnemocHod 6.2  12 NDnemocDny 6.0  18 NahrNemocPen 8.0  28 PriplPohotovostHod 6.2  37 PriplPohotovostPen 7.0  47 CelkemPrijmy 9.0  "
    "59 NDcelkemPen 9.0  71 SrazCelkem 9.0",

    "3 NDocrHod 6.2  12 NDocrDny 6.0  30 udajTarifPlat 10.0?udajKlPlat  30 udajTarifPlat 7.2!udajKlPlat  43 udajHodOdprac 6.2  "
    "56 udajPrumerDen 6.2",

    "3 NeplacHod 6.2  12 NeplacDny 6.0  30 udajZbytekDovolene 8.1  43 udajOdpracDny 9.0  56 udajPrumerHod 6.2  71 Kvyplate 9.0",

    "3 NeomlHod 6.2  12 NeomlDny 6.0  30 udajInfoPrumer 7.2  43 udajCistaMzda 9.0  56 udajPrumerND 6.2  66 txtKvyplate t14",
};

struct FormPlace {
    int column = 0;
    QString field;
    int width = 0, decimals = -1; // -1: a text
    QStringList conditions = {};
};

FormPlace ReadPlace(const QString& column, const QString& field, const QString& format)
{
    static const QRegularExpression kCondition("[?!@][\\w-]+");
    FormPlace place{.column = column.toInt(), .field = field};
    for (auto found = kCondition.globalMatch(format); found.hasNext();) place.conditions.append(found.next().captured());
    const QString kind = format.section(QRegularExpression("[?!@]"), 0, 0);
    if (kind == "month") return place;
    if (kind.startsWith('t')) {
        place.width = kind.mid(1).toInt();
        return place;
    }
    place.decimals = kind.section('.', 1).toInt();
    place.width = kind.section('.', 0, 0).toInt() + (place.decimals > 0 ? place.decimals + 1 : 0);
    return place;
}

using FormRow = std::vector<FormPlace>;
const std::vector<FormRow>& Form()
{
    static const std::vector<FormRow> form = [] {
        std::vector<FormRow> rows;
        for (const char* text : kFormRows) {
            const QStringList words = QString::fromLatin1(text).split(' ', Qt::SkipEmptyParts);
            FormRow& row = rows.emplace_back();
            for (int i = 0; i + 2 < words.size(); i += 3) row.push_back(ReadPlace(words[i], words[i + 1], words[i + 2]));
        }
        return rows;
    }();
    return form;
}

Variant ValueOf(const ReportSet& set, int row, const QString& field)
{
    return set.data->ValueAt(row, set.data->FieldByName(field).Index());
}

// An amount never runs into its neighbour: too long a one loses the blanks between its thousands, then its decimals. Who still has no room
// sees so.
QString Fitted(QString number, int width)
{
    const Formats& formats = Formats::Current();
    if (number.size() > width) number.remove(formats.group);
    if (double value = 0; number.size() > width && formats.ReadNumber(number, value)) number = formats.FormatNumber(value, "0");
    return number.size() > width ? QString(width, '#') : number.rightJustified(width);
}

QString AmountText(double amount) { return Formats::Current().FormatNumber(amount, amount == std::floor(amount) ? ",0" : ",0.00"); }

bool Holds(const QString& condition, const ReportSet& set, int row)
{
    const QString what = condition.mid(1);
    if (condition[0] != '@') return (ValueOf(set, row, what).ToDouble() != 0) == (condition[0] == '?');
    const int year = int(ValueOf(set, row, "Rok").ToInt());
    return year >= what.section('-', 0, 0).toInt() && year <= what.section('-', 1).toInt();
}

bool IsCode(const QString& code, const char* known) { return code.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; }

}

bool IsMatrixForm(const QString& code) { return IsCode(code, "pam7921") || IsCode(code, "pam7922"); }
bool IsMatrixPayslip(const QString& code) { return IsCode(code, "pam792") || IsMatrixForm(code); }

// One payslip on its way to the printer, row by row from its top
class MatrixPayslips::Sheet {
public:
    Sheet(TMatrixPrinter& printer, int margin)
        : printer_(printer)
        , margin_(margin)
    {
        printer_.ResetPosition();
    }
    void Text(int column, const QString& text) { printer_.PrintAt(row_, margin_ + column, text); }
    void Text(int column, int width, const QString& text, bool right = false)
    {
        if (!text.isEmpty() && text != "0") Text(column, PadStr(text, width, ' ', right));
    }
    void Number(int column, int width, int decimals, double value)
    {
        if (value != 0)
            Text(column, Fitted(Formats::Current().FormatNumber(value, decimals > 0 ? "0." + QString(decimals, '0') : "0"), width));
    }
    void Amount(int column, int width, double amount)
    {
        if (amount != 0) Text(column, Fitted(AmountText(amount), width));
    }
    void NextRow(int count = 1)
    {
        printer_.NewLines(count);
        row_ += count;
    }
    void Condense(bool on) { on ? printer_.CondensedOn() : printer_.CondensedOff(); }

private:
    TMatrixPrinter& printer_;
    const int margin_;
    int row_ = 0;
};

MatrixPayslips::MatrixPayslips(const ReportRun& run, const ReportWindows& windows, bool sample)
    : run_(run, windows)
{
    sample ? Pam7941Sample(run_) : FindReportProcedure(run_.RepCode)->fill(run_);
    sets_ = run_.Publish();
    slips_ = FindSet(IsMatrixForm(run_.RepCode) ? "VyplPaska" : "VKD");
    items_ = FindSet("VPA");
    organisation_ = ValueOf(*FindSet("Organizace"), 0, "orgZkracNazev").ToText();
    for (int row = 0; items_ && row < items_->data->RecordCount(); ++row)
        itemsOf_[int(ValueOf(*items_, row, "vpa_kdaId").ToInt())].push_back(row);
}

const ReportSet* MatrixPayslips::FindSet(const char* name) const
{
    const auto found = std::ranges::find_if(sets_, [&](const ReportSet& set) { return set.name == QLatin1StringView(name); });
    return found == sets_.end() ? nullptr : &*found;
}

int MatrixPayslips::Count() const { return slips_ ? slips_->data->RecordCount() : 0; }

void MatrixPayslips::Print(int number, TMatrixPrinter& printer, int margin) const
{
    Sheet sheet(printer, margin);
    IsMatrixForm(run_.RepCode) ? PrintForm(number, sheet) : PrintItems(number, sheet);
}

void MatrixPayslips::PrintItems(int number, Sheet& sheet) const
{
    const auto text = [&](const char* field) { return ValueOf(*slips_, number, field).ToText(); };
    const QString period = text("Obdobi");
    sheet.Condense(false);
    sheet.Text(0, 27, text("JmenoSlozene"));
    sheet.Text(27, 27, text("HS"));
    sheet.Text(54, 26, organisation_, true);
    sheet.NextRow();
    sheet.Text(0, 27, text("CisPrac"));
    sheet.Text(27, 27, text("ZP"));
    sheet.Text(54, 26, period.left(4) + '/' + period.right(2), true);
    sheet.NextRow();
    sheet.Text(0, 27, text("EvidStav"));
    sheet.Text(27, 27, text("VS"));
    sheet.NextRow();
    sheet.Condense(true);
    sheet.Text(0,
        QStringLiteral("Mzdová složka__________________________KD_PD____Hod_______Kč  "
                       "Mzdová složka________________________________Kč  Rekapitulace_____________"));
    sheet.NextRow();

    const auto found = itemsOf_.find(int(ValueOf(*slips_, number, "kdaId").ToInt()));
    const std::vector<int> items = found == itemsOf_.end() ? std::vector<int>() : found->second;
    for (size_t i = 0; i < kItemRows; ++i, sheet.NextRow()) {
        if (i >= items.size()) continue;
        const auto value = [&](const char* field) { return ValueOf(*items_, items[i], field); };
        sheet.Text(0, 38, value("vpaNaz").ToText());
        sheet.Number(38, 3, 0, value("vpaKD").ToDouble());
        sheet.Number(41, 3, 0, value("vpaPD").ToDouble());
        sheet.Number(44, 7, 2, value("vpaHod").ToDouble());
        sheet.Amount(51, 9, value("vpaPen").ToDouble());
        sheet.Text(62, 38, value("vpaNaz_S").ToText());
        sheet.Amount(100, 9, value("vpaPen_S").ToDouble());
        const QString caption = value("RekapText").ToText();
        if (!caption.isEmpty())
            sheet.Text(
                kTotalsColumn, caption + ' ' + Fitted(value("RekapHodn").ToText().trimmed(), kTotalsWidth - 1 - int(caption.size())));
    }
    sheet.NextRow(5);
}

void MatrixPayslips::PrintForm(int number, Sheet& sheet) const
{
    for (const FormRow& row : Form()) {
        for (const FormPlace& place : row) {
            const auto holds = [&](const QString& condition) { return Holds(condition, *slips_, number); };
            if (!std::all_of(place.conditions.begin(), place.conditions.end(), holds)) continue;
            const bool isOrganisation = place.field == "orgZkracNazev";
            const Variant value = isOrganisation ? Variant(organisation_) : ValueOf(*slips_, number, place.field);
            if (place.decimals >= 0)
                sheet.Number(place.column, place.width, place.decimals, value.ToDouble());
            else if (place.width > 0)
                sheet.Text(place.column, place.width, value.ToText());
            else
                sheet.Text(place.column, value.ToText().right(2) + '/' + value.ToText().left(4));
        }
        sheet.NextRow();
    }
    sheet.NextRow(IsCode(run_.RepCode, "pam7921") ? 14 : 2);
}
