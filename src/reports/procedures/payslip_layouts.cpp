// Layouts of the payslips.
#include "reports/procedures/payslip_layouts.h"
#include "reports/engine/layout.h"

namespace {

// Two on a page: earnings and deductions side by side
constexpr const char* kTwoColumns = R"(
object pam7931: FwReport
  Version = 1
  object Pasky: List
    Data = 'VKD'
    Together = True
    NewPage = 'Sestava.ParamI_1 == 1'
    object Hlava: Row
      Height = 1450
      object JmenoSlozene: Text
        At = 0 0 11000 420
        Size = 10
        Bold = True
        Text = '[VKD.CisPrac]  [VKD.JmenoSlozene]'
      end
      object Obdobi: Text
        At = 11000 0 8000 420
        Align = 'Right'
        Size = 10
        Bold = True
        Text = 'Výplatní páska  [Sestava.Obdobi]'
      end
      object HS: Text
        At = 0 480 6700 350
        Text = '[VKD.HS]'
      end
      object ZP: Text
        At = 6800 480 2700 350
        Text = '[VKD.ZP]'
      end
      object Org: Text
        At = 9600 480 9400 350
        Align = 'Right'
        Stretch = True
        Text = '[Organizace.orgNazev]'
      end
      object Cara: Line
        At = 0 920 19000 0
      end
      object Nadpis1: Text
        At = 800 1000 3900 450
        Size = 7
        Bold = True
        Text = 'Příjmy'
      end
      object Nadpis2: Text
        At = 4650 1000 550 450
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'dny'
      end
      object Nadpis3: Text
        At = 5250 1000 900 450
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'hodiny'
      end
      object Nadpis4: Text
        At = 6250 1000 1700 450
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'Kč'
      end
      object Nadpis5: Text
        At = 9050 1000 3900 450
        Size = 7
        Bold = True
        Text = 'Srážky a platby'
      end
      object Nadpis6: Text
        At = 12950 1000 1600 450
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'Kč'
      end
      object Nadpis7: Text
        At = 14850 1000 4150 450
        Size = 7
        Bold = True
        Text = 'Rekapitulace'
      end
    end
    object Radky: List
      Data = 'VPA'
      Room = 12650
      object Radek: Row
        Height = 400
        object vpaKod: Text
          At = 0 0 750 350
          Text = '[VPA.vpaKod]'
        end
        object vpaNaz: Text
          At = 800 0 3850 350
          Stretch = True
          Text = '[VPA.vpaNaz]'
        end
        object vpaPD: Text
          At = 4650 0 550 350
          Align = 'Right'
          Format = '0.##;-0.##;#'
          Text = '[VPA.vpaPD]'
        end
        object vpaHod: Text
          At = 5250 0 900 350
          Align = 'Right'
          Format = '0.0#;-0.0#;#'
          Text = '[VPA.vpaHod]'
        end
        object vpaPen: Text
          At = 6250 0 1700 350
          Align = 'Right'
          Format = '#,##0.00;-#,##0.00;#'
          Text = '[VPA.vpaPen]'
        end
        object vpaKod_S: Text
          At = 8250 0 750 350
          Text = '[VPA.vpaKod_S]'
        end
        object vpaNaz_S: Text
          At = 9050 0 3850 350
          Stretch = True
          Text = '[VPA.vpaNaz_S]'
        end
        object vpaPen_S: Text
          At = 12950 0 1600 350
          Align = 'Right'
          Format = '#,##0.00;-#,##0.00;#'
          Text = '[VPA.vpaPen_S]'
        end
        object RekapText: Text
          At = 14850 0 2650 350
          Text = '[VPA.RekapText]'
        end
        object RekapHodn: Text
          At = 17500 0 1500 350
          Align = 'Right'
          Text = '[VPA.RekapHodn]'
        end
      end
    end
    object Zpravy: List
      Data = 'ZPR'
      object Zprava: Row
        Height = 400
        object zprZprava: Text
          At = 0 0 19000 380
          Text = '[ZPR.zprZprava]'
        end
      end
    end
    object Mezera: Row
      Height = 1200
    end
  end
end
)";

// All items below each other: %1 code, %2 paper, %3 how records stand on it, %4 height of a row, %5 of all
constexpr const char* kOneColumn = R"(
object %1: FwReport
  Version = 1
  Paper = '%2'
  object Pasky: List
    Data = 'VKD'
    %3
    object Hlava: Row
      Height = 1650
      object JmenoSlozene: Text
        At = 0 0 8600 420
        Size = 10
        Bold = True
        Text = '[VKD.CisPrac]  [VKD.JmenoSlozene]'
      end
      object Obdobi: Text
        At = 8600 0 4200 420
        Align = 'Right'
        Size = 10
        Bold = True
        Text = 'Výplatní páska  [Sestava.Obdobi]'
      end
      object HS: Text
        At = 0 450 12800 350
        Text = '[VKD.HS]'
      end
      object Org: Text
        At = 3500 800 9300 350
        Align = 'Right'
        Stretch = True
        Text = '[Organizace.orgNazev]'
      end
      object ZP: Text
        At = 0 800 3400 350
        Text = '[VKD.ZP]'
      end
      object Cara: Line
        At = 0 1200 12800 0
      end
      object Nadpis1: Text
        At = 800 1250 4150 400
        Size = 7
        Bold = True
        Text = 'Položka'
      end
      object Nadpis2: Text
        At = 5000 1250 560 400
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'dny'
      end
      object Nadpis3: Text
        At = 5580 1250 920 400
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'hodiny'
      end
      object Nadpis4: Text
        At = 6650 1250 1700 400
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'Kč'
      end
      object Nadpis5: Text
        At = 8650 1250 4150 400
        Size = 7
        Bold = True
        Text = 'Rekapitulace'
      end
    end
    object Radky: List
      Data = 'VPA'
      Room = %5
      object Radek: Row
        Height = %4
        object vpaKod: Text
          At = 0 0 750 350
          Text = '[VPA.vpaKod]'
        end
        object vpaNaz: Text
          At = 800 0 4200 350
          Stretch = True
          Text = '[VPA.vpaNaz]'
        end
        object vpaPD: Text
          At = 5000 0 560 350
          Align = 'Right'
          Format = '0.##;-0.##;#'
          Text = '[VPA.vpaPD]'
        end
        object vpaHod: Text
          At = 5580 0 920 350
          Align = 'Right'
          Format = '0.0#;-0.0#;#'
          Text = '[VPA.vpaHod]'
        end
        object vpaPen: Text
          At = 6650 0 1700 350
          Align = 'Right'
          Format = '#,##0.00;-#,##0.00;#'
          Text = '[VPA.vpaPen]'
        end
        object RekapText: Text
          At = 8650 0 2600 350
          Text = '[VPA.RekapText]'
        end
        object RekapHodn: Text
          At = 11250 0 1550 350
          Align = 'Right'
          Text = '[VPA.RekapHodn]'
        end
      end
    end
    object Zpravy: List
      Data = 'ZPR'
      object Zprava: Row
        Height = %4
        object zprZprava: Text
          At = 0 0 12800 350
          Text = '[ZPR.zprZprava]'
        end
      end
    end
  end
end
)";

// The row that tells what is paid out stands out: it has a band of its own.
QString WithBoldPayout(const QString& text)
{
    // Both rows test this one field, one of them negated, so each VPA record meets exactly one of
    // the two conditions and prints once, either plain or as the payout.
    const QString isPayout = QStringLiteral("VPA.JeVyplata");
    // The layout goes from text to a tree and back, so the second row is derived from the first
    // instead of being written out in each text; a change to the cells of Radek reaches the payout
    // row by itself.
    LayoutNode layout = ReadLayout(text);
    // The path goes by position, not by name: child 0 of the report is Pasky, and child 1 of Pasky
    // is Radky, after Hlava. A new object put before either of them in a layout text would shift
    // this to the wrong node. A missing child makes at() throw std::out_of_range.
    std::vector<LayoutNode>& lines = layout.children.at(0).children.at(1).children;
    // A copy, not a reference: the cells and the name are changed below while the ordinary row
    // keeps its own, and push_back may move the elements of the vector.
    LayoutNode payout = lines.at(0);
    lines[0].values.insert("If", '!' + isPayout);
    payout.name += "Vyplata";
    payout.values.insert("If", isPayout);
    // Only RekapText and RekapHodn turn bold; the code, name and amount cells keep their letters.
    // Each copied cell gets the suffix too, so no name in the payout row repeats one from Radek.
    for (LayoutNode& cell : payout.children) {
        if (cell.name.startsWith("Rekap")) cell.values.insert("Bold", "True");
        cell.name += "Vyplata";
    }
    // From here Radky holds two rows, Radek and RadekVyplata, with opposite conditions.
    lines.push_back(payout);
    return WriteLayout(layout);
}

// The form's lines, block by block: a caption with hours, days or the like, and an amount.
constexpr int kFormLine = 440; // from one to the next
// Ordinary size, and also the threshold for bold: AddLine prints a line bold when its size is
// above this, even if it is not a heading.
constexpr int kFormLetters = 7;
// Taken from the value's own width, not added to it: a column of 1200 gives a cell that starts 100
// further right and is 1100 wide, so its right edge stays where the widths put it.
constexpr int kValueGap = 100; // before each value: an amount of millions stands apart from its neighbour

// Holds bare pointers and owns no text. The table below points to literals; AddProfessions points
// to local buffers, which live only until its call of AddLine returns. A FormLine built like that
// must not be stored.
struct FormLine {
    const char* caption; // may be a field
    // Matched by index with the widths of the block, so a block may have three widths at most.
    // Places left out are null and, like "", leave their column blank without moving the next
    // ones.
    const char* values[3] = {}; // fields, or what stands above them
    // In a heading the values are printed as they stand, such as "Kč"; in other lines they are
    // field names that AddLine wraps as [VyplPaska.name].
    bool isHeading = false;
    // The last member, so a line that sets it must spell out isHeading as well, as "K výplatě"
    // does with false, 9.
    int size = kFormLetters; // larger ones stand out
};
// A column of the form, in the same units as At. Its right edge is left + captionWidth + the sum
// of widths and has to stay below the left of the next block: the first one ends at 0 + 1750 + 920
// + 1350 + 1340 = 5360 and the second starts at 5630. The last one ends at 16050 + 1750 + 1200 =
// 19000, the right edge of the header line.
struct FormBlock {
    int left, captionWidth;
    std::vector<int> widths; // of the values
    std::vector<FormLine> lines;
};
// The table is built on the first call and kept for the life of the program, so the returned
// reference stays valid and callers share one copy.
const std::vector<FormBlock>& FormBlocks()
{
    // The block with left 0 must open with the professions heading, because FormLayout inserts the
    // professions right after its first line. The longest block has 26 lines, so its last one
    // stands at 1000 + 25 * 440 = 12000 and ends at 12300, within the row height of 13850. With up
    // to five professions added to its 20 lines, the first block reaches 25. Captions in brackets
    // are expressions: some go blank when their total is empty, and txtOdbory falls back to a
    // fixed word.
    static const std::vector<FormBlock> kBlocks = {
        {0, 1750, {920, 1350, 1340},
            {{"Profese", {"hodiny", "mzda", "prémie"}, true}, {"Prostoj, čištění", {"ProstojCisteniHod", "", "ProstojCisteniPen"}},
                {"Ve mzdě", {"NeplacPrescasHod", "", "NeplacPrescasPen"}}, {"Náhrady", {"hodiny", "dny", "Kč"}, true},
                {"Dovolená", {"NahrDovolHod", "NahrDovolDny", "NahrDovolPen"}},
                {"Svátek", {"NahrSvatekHod", "NahrSvatekDny", "NahrSvatekPen"}},
                {"Refundace", {"NahrRefundHod", "NahrRefundDny", "NahrRefundPen"}},
                {"Ostatní", {"NahrOstatniHod", "NahrOstatniDny", "NahrOstatniPen"}},
                {"Nemoc", {"NDnemocHod", "NDnemocDny", "NahrNemocPen"}}, {"Ošetřování", {"NDocrHod", "NDocrDny", ""}},
                {"Neplaceno", {"NeplacHod", "NeplacDny", ""}}, {"Neomluveno", {"NeomlHod", "NeomlDny", ""}}, {"Údaje", {}, true},
                {"Plat nebo tarif", {"", "", "udajTarifPlat"}}, {"Odpracováno", {"udajHodOdprac", "udajOdpracDny", ""}},
                {"Zbývá dovolené", {"udajZbytekDovolene", "", ""}}, {"Výdělek/hod", {"", "", "udajInfoPrumer"}},
                {"Průměr/hod", {"", "", "udajPrumerHod"}}, {"Průměr/den", {"", "", "udajPrumerDen"}},
                {"Průměr nemoc", {"", "", "udajPrumerND"}}}},
        {5630, 1600, {920, 1200},
            {{"Příplatky", {"hodiny", "Kč"}, true}, {"Přesčas", {"PriplPrescas1Hod", "PriplPrescas1Pen"}},
                {"Přesčas 2", {"PriplPrescas2Hod", "PriplPrescas2Pen"}}, {"Víkend", {"PriplMzvHod", "PriplMzvPen"}},
                {"Svátek", {"PriplSvatekHod", "PriplSvatekPen"}}, {"Odpolední", {"PriplOdpSmenaHod", "PriplOdpSmenaPen"}},
                {"Noční práce", {"PriplNocniHod", "PriplNocniPen"}}, {"Prostředí", {"PriplProstrediHod", "PriplProstrediPen"}},
                {"Osobní", {"PriplOsobniHod", "PriplOsobniPen"}}, {"Vedení", {"PriplVedeniHod", "PriplVedeniPen"}},
                {"Jazyky", {"PriplJazykyHod", "PriplJazykyPen"}}, {"Paušál 1", {"PriplPausal1Hod", "PriplPausal1Pen"}},
                {"Paušál 2", {"PriplPausal2Hod", "PriplPausal2Pen"}}, {"Dělená směna", {"PriplDelenaSmenaHod", "PriplDelenaSmenaPen"}},
                {"Ostatní", {"PriplOstatniHod", "PriplOstatniPen"}}, {"Do průměru", {"PriplDoPrumeruHod", "PriplDoPrumeruPen"}},
                {"Konto PD", {"KontoPDhod", "KontoPDPen"}}, {"Do min. mzdy", {"PriplMinMzdaHod", "PriplMinMzdaPen"}},
                {"Pohotovost", {"PriplPohotovostHod", "PriplPohotovostPen"}}}},
        {9620, 1780, {1200},
            {{"Odměny", {"Kč"}, true}, {"Mimořádné", {"OdmMimoradne"}}, {"Fond vedoucího", {"OdmFV"}}, {"Výročí", {"OdmVyroci"}},
                {"Ostatní", {"OdmOstatni"}}, {"Další", {"OdmDalsi"}}, {"Dohody", {"OdmDohody"}}, {"Ostatní příjmy", {"Kč"}, true},
                {"Stravné", {"OstStravne"}}, {"Cestovné", {"OstCestovne"}}, {"Náhrada režie", {"OstUhradaRezie"}},
                {"Odškodnění", {"OstOdskodneni"}}, {"Sociální fond", {"OstSocFond"}}, {"Další příjmy", {"OstPrijmy"}},
                {"Příjmy celkem", {"Kč"}, true}, {"Zdaněné", {"CelkemPrijemZdan"}}, {"Nezdaněné", {"CelkemPrijemNezdan"}},
                {"Celkem", {"CelkemPrijmy"}}, {"Zaměstnavatel", {"Kč"}, true}, {"Soc. pojištění", {"fyPojSOZ"}},
                {"Zdrav. pojištění", {"fyPojVZP"}}, {"Odpovědnost", {"fyPojOdpovednosti"}}, {"Penzijní přísp.", {"fyPrispPenze"}},
                {"Životní pojištění", {"fyPrispZivot"}}, {"Ostatní", {"fyPrispOst"}}, {"Celkem", {"fyCelkem"}}}},
        {12870, 1700, {1200},
            {{"Základy", {"Kč"}, true}, {"Soc. pojištění", {"InfZakladSOZ"}}, {"Zdrav. pojištění", {"InfZakladVZP"}},
                {"Přípočet k dani", {"InfPripocetDan"}}, {"Přípočet k SP", {"InfPripocetSOZ"}}, {"Záloha na daň", {"InfZakladDanZaloha"}},
                {"Srážková daň", {"InfZakladDanPausalni"}}, {"Další poměry", {"InfPrispevek"}}, {"Slevy na dani", {"Kč"}, true},
                {"Základní", {"InfSnizZakladni"}}, {"Na děti", {"InfDanZvyhod"}}, {"Ostatní", {"InfSnizOstatni"}}, {"Dávky", {"Kč"}, true},
                {"Nemoc", {"NDnemocPen"}}, {"Ošetřování", {"NDocrPen"}}, {"Vyrovnávací", {"NDvptmPen"}}, {"Mateřská", {"NDmatDovPen"}},
                {"Celkem", {"NDcelkemPen"}}, {"[VyplPaska.CelkPrijem ? 'Od začátku roku' : '']", {}, true},
                {"[VyplPaska.CelkPrijem ? 'Příjem' : '']", {"CelkPrijem"}}, {"[VyplPaska.CelkHod ? 'Hodiny' : '']", {"CelkHod"}},
                {"[VyplPaska.CelkPrumHod ? 'Na hodinu' : '']", {"CelkPrumHod"}},
                {"[VyplPaska.CelkPrumMes ? 'Na měsíc' : '']", {"CelkPrumMes"}}}},
        {16050, 1750, {1200},
            {{"Pojištění a daň", {"Kč"}, true}, {"Pojištění", {"DanZakonPoj"}}, {"Záloha na daň", {"DanZakladni_a_Zalohova"}},
                {"Srážková daň", {"DanPausalni"}}, {"Sleva na dani", {"DanSleva"}}, {"Sleva na děti", {"DanSlevaDeti"}},
                {"Daňový bonus", {"DanBonus"}}, {"Daň celkem", {"DanCelkem"}}, {"Vrácení daně", {"DanPreplatek"}}, {"Srážky", {"Kč"}, true},
                {"Záloha", {"SrazZaloha"}}, {"Další záloha", {"SrazZalohaMimoradna"}}, {"Pohledávky", {"SrazPohledavky"}},
                {"Půjčky bance", {"SrazPujckyBanka"}}, {"Půjčky SF", {"SrazPujckySF"}}, {"Pojistné", {"SrazPojistne"}},
                {"Nájemné", {"SrazNajemne"}}, {"Spoření", {"SrazSporeni"}}, {"Obědy", {"SrazObedy"}},
                {"[VyplPaska.txtOdbory || 'Odbory']", {"SrazOdbory"}}, {"Ostatní", {"SrazOstatni"}}, {"Celkem", {"SrazCelkem"}},
                {"Čistá mzda", {"udajCistaMzda"}}, {"K výplatě", {"Kvyplate"}, false, 9}}},
    };
    return kBlocks;
}

// The map is taken by value, so callers can pass a short list of extras and this function
// completes its own copy. At and Text are inserted last and replace any that came in with the
// extras.
LayoutNode TextNode(int left, int top, int width, const QString& text, QMap<QString, QString> values = {})
{
    // The height is fixed at 300, under the step of 440 between lines, so cells of neighbouring
    // lines do not overlap.
    values.insert("At", QStringLiteral("%1 %2 %3 300").arg(left).arg(top).arg(width));
    values.insert("Text", text);
    return {"Udaj", "Text", values, {}};
}

// Appends the caption and then a cell for each value that is filled in. The top comes from the
// caller, who also moves it on; nothing here checks that the line still fits in the row.
void AddLine(const FormBlock& block, const FormLine& line, int top, LayoutNode& form)
{
    const QString bold = line.isHeading || line.size > kFormLetters ? "True" : "False", size = QString::number(line.size);
    form.children.push_back(TextNode(block.left, top, block.captionWidth, line.caption, {{"Size", size}, {"Bold", bold}}));
    // Runs along the value columns. In the first block the cells start at 1850, 2770 and 4120,
    // that is 1750, 2670 and 4020 plus the gap, and are 820, 1250 and 1240 wide.
    int left = block.left + block.captionWidth;
    // The step to the next column sits in the loop header so that the continue below still makes
    // it. Moved to the end of the body, it would be skipped for an empty value, and the loop would
    // never get past it.
    for (size_t i = 0; i < block.widths.size(); left += block.widths[i++]) {
        const QString value = line.values[i];
        if (value.isEmpty()) continue;
        // Headings get the same alignment and right edge as the amounts below them, so the
        // captions of the columns line up with their values.
        form.children.push_back(
            TextNode(left + kValueGap, top, block.widths[i] - kValueGap, line.isHeading ? value : "[VyplPaska." + value + ']',
                {{"Size", size}, {"Bold", bold}, {"Align", "Right"}, {"Format", "#,##0.##;-#,##0.##;#"}}));
    }
}

// Professions stand first: in one layout those that carry the costs, of which there are more.
void AddProfessions(const QString& prefix, int count, const FormBlock& block, int& top, LayoutNode& form)
{
    // The caller's top moves along with the loop and ends on the first free line after the last
    // profession, where the caller goes on with the rest of the block.
    for (int i = 1; i <= count; ++i, top += kFormLine) {
        const QString slot = prefix + QString::number(i);
        // For the slot Prof1 this gives Prof1Cislo as the caption and Prof1Hod, Prof1ZaklMzda and
        // Prof1Premie as values. The arrays need names of their own: FormLine keeps only the
        // pointers, and constData() of a temporary would dangle by the time AddLine reads it. Only
        // the caption carries its brackets here, as AddLine adds them to values but not to
        // captions.
        const QByteArray name = ("[VyplPaska." + slot + "Cislo]").toLatin1(), hours = (slot + "Hod").toLatin1(),
                         wage = (slot + "ZaklMzda").toLatin1(), premium = (slot + "Premie").toLatin1();
        AddLine(block, {name.constData(), {hours.constData(), wage.constData(), premium.constData()}}, top, form);
    }
}

// Builds the tree directly instead of filling in a text: one row per VyplPaska record, with each
// cell placed by its own coordinates inside it. The code must already be in lower case, since it
// is compared as it is and becomes the name of the report.
QString FormLayout(const QString& code)
{
    LayoutNode form{"Udaje", "Row", {{"Height", "13850"}}, {}};
    const bool isByCost = code == "pmlusatin01";
    // Assigns the whole list of children, so it has to come before the blocks, which append to it.
    // The header ends with the line at 920, and the blocks start below it at 1000.
    form.children = {TextNode(0, 0, 8500, "[VyplPaska.CisPrac]  [VyplPaska.JmenoSlozene]", {{"Size", "10"}, {"Bold", "True"}}),
        TextNode(9000, 0, 10000, "Výplatní páska  [Sestava.Obdobi]", {{"Size", "10"}, {"Bold", "True"}, {"Align", "Right"}}),
        TextNode(0, 480, 2000, "HS: [VyplPaska.CisStred]"), TextNode(2100, 480, 2700, "ZP: [VyplPaska.ZpCisloNazev]"),
        TextNode(4900, 480, 4600, "[VyplPaska.txtDruhES]"),
        TextNode(9600, 480, 9400, "[Organizace.orgNazev]", {{"Align", "Right"}, {"Stretch", "True"}}),
        {"Cara", "Line", {{"At", "0 920 19000 0"}}, {}}};
    // Each block starts again from the same top, so the blocks stand side by side and a longer one
    // does not push the others down.
    for (const FormBlock& block : FormBlocks()) {
        int top = 1000;
        for (const FormLine& line : block.lines) {
            AddLine(block, line, top, form);
            top += kFormLine;
            // True once, after the first line of the first block, when top is 1440. Three
            // professions then take 1440, 1880 and 2320 and leave top at 2760 for the next line;
            // five leave it at 3640. The step and the starting 1000 are repeated in this condition
            // and must change together with those above.
            if (block.left == 0 && top == 1000 + kFormLine)
                AddProfessions(isByCost ? "EkoProf" : "Prof", isByCost ? 5 : 3, block, top, form);
        }
    }
    return WriteLayout({code, "FwReport", {{"Version", "1"}}, {{"Pasky", "List", {{"Data", "VyplPaska"}}, {form}}}});
}

}

// The code is matched regardless of case, and its lower-case form names the report. An unknown
// code gives an empty string, which the caller has to tell from a layout.
QString PayslipLayout(const QString& code)
{
    const QString name = code.toLower();
    if (name == "pam7931") return WithBoldPayout(kTwoColumns);
    // One arg() call with all five strings fills every place at once, including both uses of %4,
    // in the item rows and in the messages. The third argument brings two properties, so it
    // carries its own line break and the indent of the place where it lands. The height for all
    // rows, 17850, holds 49 rows of 360; a row must not get lower than its cells of 350.
    if (name == "pam7934")
        return WithBoldPayout(QString(kOneColumn).arg(name, "Landscape", "Across = 2\n    Step = 14900", "360", "17850"));
    // Taller rows and one payslip after another: 17400 holds 38 rows of 450.
    if (name == "pam7935") return WithBoldPayout(QString(kOneColumn).arg(name, "A5", "NewPage = True", "450", "17400"));
    // Any code that begins with pam794 gets the same form with three professions; only pmlusatin01
    // switches to the five that carry costs.
    if (name.startsWith("pam794") || name == "pmlusatin01") return FormLayout(name);
    return {};
}
