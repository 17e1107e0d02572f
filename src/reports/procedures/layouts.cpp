// Layouts that come with the program. A report without one gets its layout at the run.
#include "reports/engine/layout.h"
#include "reports/procedures/payslip_layouts.h"
#include "reports/procedures/procedures.h"
#include <algorithm>
#include <iterator>

namespace {

struct Layout {
    const char* code;
    const char* text;
};
constexpr Layout kLayouts[] = {
    {"xNoData", R"(
object xNoData: FwReport
  object Duvod: Title
    Height = 3000
    object Nazev: Text
      At = 0 0 19000 700
      Size = 14
      Bold = True
      Text = '[Sestava.Nazev]'
    end
    object ParamS_1: Text
      At = 0 1200 19000 600
      Size = 11
      Stretch = True
      Text = '[Sestava.ParamS_1]'
    end
    object ParamS_2: Text
      At = 0 1900 19000 600
      Size = 11
      Stretch = True
      Text = '[Sestava.ParamS_2]'
    end
  end
end
)"},
    {"pamHromadnyPrikaz", R"(
object pamHromadnyPrikaz: FwReport
  object Prijemci: List
    Data = 'Prijemce'
    Group = 'List'
    NewPage = True
    object Hlava: GroupHeader
      Height = 3000
      object ReportName: Text
        At = 0 0 14000 700
        Size = 14
        Bold = True
        Text = 'Hromadný příkaz k úhradě'
      end
      object List: Text
        At = 14000 100 5000 500
        Size = 10
        Align = 'Right'
        Text = 'List [Prijemce.List]'
      end
      object Platce: Text
        At = 0 900 19000 450
        Size = 10
        Text = 'Plátce: [Organizace.orgNazev]'
      end
      object Splatnost: Text
        At = 0 1500 19000 450
        Size = 10
        Text = 'Datum splatnosti: [Sestava.ParamS_1]'
      end
      object lblUcet: Text
        At = 0 2500 4200 400
        Bold = True
        Align = 'Left'
        Text = 'Číslo účtu'
      end
      object lblBanka: Text
        At = 4400 2500 1400 400
        Bold = True
        Align = 'Left'
        Text = 'Banka'
      end
      object lblCastka: Text
        At = 6000 2500 2900 400
        Bold = True
        Align = 'Right'
        Text = 'Částka'
      end
      object lblVariabilni: Text
        At = 9400 2500 2900 400
        Bold = True
        Align = 'Left'
        Text = 'Variabilní s.'
      end
      object lblKonstantni: Text
        At = 12500 2500 2600 400
        Bold = True
        Align = 'Left'
        Text = 'Konstantní s.'
      end
      object lblSpecificky: Text
        At = 15300 2500 2900 400
        Bold = True
        Align = 'Left'
        Text = 'Specifický s.'
      end
      object Cara: Line
        At = 0 2950 19000 0
      end
    end
    object Radek: Row
      Height = 430
      object Ucet: Text
        At = 0 0 4200 400
        Align = 'Left'
        Text = '[Prijemce.Ucet]'
      end
      object Banka: Text
        At = 4400 0 1400 400
        Align = 'Left'
        Text = '[Prijemce.Banka]'
      end
      object Castka: Text
        At = 6000 0 2900 400
        Align = 'Right'
        Format = ',0.00'
        Text = '[Prijemce.Castka]'
      end
      object Variabilni: Text
        At = 9400 0 2900 400
        Align = 'Left'
        Text = '[Prijemce.Variabilni]'
      end
      object Konstantni: Text
        At = 12500 0 2600 400
        Align = 'Left'
        Text = '[Prijemce.Konstantni]'
      end
      object Specificky: Text
        At = 15300 0 2900 400
        Align = 'Left'
        Text = '[Prijemce.Specificky]'
      end
    end
    object Soucet: GroupFooter
      Height = 3200
      object Cara2: Line
        At = 0 50 19000 0
      end
      object Celkem: Text
        At = 0 150 5800 400
        Bold = True
        Text = 'Celkem'
      end
      object sumCastka: Text
        At = 5500 150 3400 400
        Bold = True
        Align = 'Right'
        Format = ',0.00'
        Text = '[sum(Prijemce.Castka)]'
      end
      object Misto: Text
        At = 0 2300 9000 400
        Text = '[Sestava.ParamS_2]'
      end
      object Podpis: Line
        At = 11500 2350 7500 0
      end
      object lblPodpis: Text
        At = 11500 2450 7500 400
        Align = 'Center'
        Text = 'Podpis a razítko plátce'
      end
    end
  end
end
)"},
};

// Sheets that are cut or peeled apart: so many records side by side, each with these lines, the first one in bold.
struct LabelSheet {
    const char *code, *set;
    int across, width, height;
    std::vector<const char*> lines;
};
const std::vector<LabelSheet> kLabelSheets{
    {"pam609", "Adresy", 3, 7000, 3700, {"[Adresy.JmenoSlozene]", "[Adresy.AdrRadek_1]", "[Adresy.AdrRadek_2]"}},
    {"pam610", "AdresyStitky", 3, 7000, 3700,
        {"[AdresyStitky.JmenoSlozene]", "Číslo [AdresyStitky.CisPrac]   HS [AdresyStitky.HS]", "Období [AdresyStitky.Obdobi]",
            "Fond pracovní doby [fwRoundTo(AdresyStitky.Fond, 2)] h"}},
    {"pam782", "Poukazky", 1, 21000, 7400,
        {"[Poukazky.Jmeno]", "[Poukazky.Ulice || Poukazky.CastObce || ''] [Poukazky.Cislo]", "[Poukazky.PSC]  [Poukazky.Obec]",
            "Částka [Poukazky.Castka] Kč",
            "Odesílatel [Organizace.orgNazev], [Organizace.adrUlice] [Organizace.adrCislo], [Organizace.pscKod] [Organizace.adrMisto]",
            "Období [Sestava.Obdobi]"}},
};

LayoutNode LayoutOf(const LabelSheet& sheet)
{
    constexpr int kInset = 500, kTop = 800, kLine = 550;
    LayoutNode label{"Stitek", "Row", {{"Height", QString::number(sheet.height)}}, {}};
    for (const char* const line : sheet.lines) {
        const int number = int(label.children.size());
        label.children.push_back({QStringLiteral("Radek%1").arg(number + 1), "Text",
            {{"At", QStringLiteral("%1 %2 %3 450").arg(kInset).arg(kTop + number * kLine).arg(sheet.width - 2 * kInset)}, {"Size", "10"},
                {"Bold", number == 0 ? "True" : "False"}, {"Stretch", "True"}, {"Text", QString::fromUtf8(line)}},
            {}});
    }
    const LayoutNode nothing{"Prazdne", "Text", {{"At", "1000 1000 17000 450"}, {"Size", "10"}, {"Text", kNoRows}}, {}};
    const LayoutNode labels{"Stitky", "List",
        {{"Data", sheet.set}, {"Across", QString::number(sheet.across)}, {"Step", QString::number(sheet.width)}, {"Together", "True"}},
        {label, {"Empty", "Empty", {{"Height", "1500"}}, {nothing}}}};
    return {sheet.code, "FwReport", {{"Margin", "0"}, {"Offset", "[acMarginLeft()] [acMarginTop()]"}}, {labels}};
}

template <typename Known> const Known* FindLayout(const Known* first, const Known* end, const QString& code)
{
    const auto found = std::find_if(
        first, end, [&](const Known& layout) { return code.compare(QLatin1StringView(layout.code), Qt::CaseInsensitive) == 0; });
    return found == end ? nullptr : found;
}

}

QString ShippedLayout(const QString& code)
{
    if (const Layout* const layout = FindLayout(std::begin(kLayouts), std::end(kLayouts), code)) return QString::fromUtf8(layout->text);
    const LabelSheet* const first = kLabelSheets.data();
    if (const LabelSheet* const sheet = FindLayout(first, first + kLabelSheets.size(), code)) return WriteLayout(LayoutOf(*sheet));
    return PayslipLayout(code);
}
