// Layouts of the payslips.
#include "reports/procedures/payslip_layouts.h"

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
        At = 0 480 7800 350
        Text = '[VKD.HS]'
      end
      object ZP: Text
        At = 7900 480 5000 350
        Text = '[VKD.ZP]'
      end
      object Org: Text
        At = 13000 480 6000 350
        Align = 'Right'
        Text = '[Organizace.orgNazev]'
      end
      object Cara: Line
        At = 0 920 19000 0
      end
      object Nadpis1: Text
        At = 800 1000 3900 300
        Size = 7
        Bold = True
        Text = 'Příjmy'
      end
      object Nadpis2: Text
        At = 4700 1000 550 300
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'dny'
      end
      object Nadpis3: Text
        At = 5300 1000 900 300
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'hodiny'
      end
      object Nadpis4: Text
        At = 6250 1000 1600 300
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'Kč'
      end
      object Nadpis5: Text
        At = 9050 1000 3900 300
        Size = 7
        Bold = True
        Text = 'Srážky a platby'
      end
      object Nadpis6: Text
        At = 12950 1000 1600 300
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'Kč'
      end
      object Nadpis7: Text
        At = 14850 1000 4150 300
        Size = 7
        Bold = True
        Text = 'Rekapitulace'
      end
    end
    object Radky: List
      Data = 'VPA'
      Room = 11200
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
          At = 4700 0 550 350
          Align = 'Right'
          Format = '0.##;-0.##;#'
          Text = '[VPA.vpaPD]'
        end
        object vpaHod: Text
          At = 5300 0 900 350
          Align = 'Right'
          Format = '0.0#;-0.0#;#'
          Text = '[VPA.vpaHod]'
        end
        object vpaPen: Text
          At = 6250 0 1600 350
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
          Format = '#,##0.##'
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
        At = 0 450 6400 350
        Text = '[VKD.HS]'
      end
      object Org: Text
        At = 6400 450 6400 350
        Align = 'Right'
        Text = '[Organizace.orgNazev]'
      end
      object ZP: Text
        At = 0 800 12800 350
        Text = '[VKD.ZP]'
      end
      object Cara: Line
        At = 0 1200 12800 0
      end
      object Nadpis1: Text
        At = 800 1250 4150 300
        Size = 7
        Bold = True
        Text = 'Položka'
      end
      object Nadpis2: Text
        At = 5000 1250 600 300
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'dny'
      end
      object Nadpis3: Text
        At = 5650 1250 950 300
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'hodiny'
      end
      object Nadpis4: Text
        At = 6650 1250 1700 300
        Align = 'Right'
        Size = 7
        Bold = True
        Text = 'Kč'
      end
      object Nadpis5: Text
        At = 8650 1250 4150 300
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
          At = 5000 0 600 350
          Align = 'Right'
          Format = '0.##;-0.##;#'
          Text = '[VPA.vpaPD]'
        end
        object vpaHod: Text
          At = 5650 0 950 350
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
          Format = '#,##0.##'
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

}

QString PayslipLayout(const QString& code)
{
    const QString name = code.toLower();
    if (name == "pam7931") return kTwoColumns;
    if (name == "pam7934") return QString(kOneColumn).arg(name, "Landscape", "Across = 2\n    Step = 14900", "385", "17325");
    if (name == "pam7935") return QString(kOneColumn).arg(name, "A5", "NewPage = True", "485", "16975");
    return {};
}
