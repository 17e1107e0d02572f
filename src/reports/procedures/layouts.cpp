// Layouts that come with the program. A report without one gets its layout at the run.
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
};

}

QString ShippedLayout(const QString& code)
{
    const auto found = std::find_if(std::begin(kLayouts), std::end(kLayouts),
        [&](const Layout& layout) { return code.compare(QLatin1StringView(layout.code), Qt::CaseInsensitive) == 0; });
    return found == std::end(kLayouts) ? PayslipLayout(code) : QString::fromUtf8(found->text);
}
