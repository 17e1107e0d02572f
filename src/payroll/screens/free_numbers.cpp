#include "payroll/screens/free_numbers.h"
#include "controls/check_box.h"
#include "controls/form_builder.h"
#include "controls/memo.h"
#include "controls/number_edit.h"
#include "core/query_rows.h"
#include "forms/modal_form.h"
#include "shell/guard.h"
#include <QScopeGuard>
#include <QVBoxLayout>

namespace {

struct NumberColumn {
    const char* table;
    const char* column;
    const char* who; // in the window's caption
};
constexpr NumberColumn kColumns[] = {
    {"kdOsoba", "kdoOsCis", "osobních"},
    {"kdaPracPom", "kdaCisPrac", "pracovních"},
    {"(SELECT kdoOsCis AS Cislo FROM kdOsoba UNION SELECT kdaCisPrac AS Cislo FROM kdaPracPom) t", "Cislo", ""},
};

QString NumbersSQL(const char* what, NumberKind kind)
{
    const NumberColumn& from = kColumns[int(kind)];
    return QString::fromLatin1(what).arg(QString::fromLatin1(from.column), QString::fromLatin1(from.table));
}

void AddGap(QStringList& result, int first, int last)
{
    first = std::max(first, 1);
    if (first == last) result.append(QString::number(first));
    if (first < last) result.append(QStringLiteral("%1..%2").arg(first).arg(last));
}

class TfrmVolnaOsCisPrac : public TfwModalForm {
public:
    explicit TfrmVolnaOsCisPrac(NumberKind kind)
        : TfwModalForm("frmVolnaOsCisPrac")
        , kind_(kind)
    {
        setWindowTitle(QStringLiteral("Seznam volných %1 čísel").arg(QString::fromUtf8(kColumns[int(kind)].who)));
        FormBuilder builder([](const QString&) { return nullptr; });
        const auto number = [](const char* name, const char* caption) { return Whole(name, QString::fromUtf8(caption)).Free(); };
        const Node kinds = Edit("TfwRadioGroupProperties", "rbtTyp", "Zobrazit čísla").Free().ReadOnly().With([kind](QWidget& control) {
            auto& group = dynamic_cast<TfwCustomRadioGroup&>(control);
            group.GetProperties().Items = std::vector<RadioItem>{{"Osobní", 0}, {"Pracovní", 1}};
            group.GetProperties().Columns = 2;
            group.SetItemIndex(int(kind));
        });
        auto* rows = new QVBoxLayout(this);
        rows->addWidget(builder.Build(Group("", "Rozsah",
                                          {kinds.Wide(3), number("MinCis", "Nejnižší použité").ReadOnly(),
                                              number("MaxCis", "Nejvyšší použité").ReadOnly(), number("spnOd", "Od"), number("spnDo", "Do"),
                                              Button("btnStart", "Start", [this] { Guarded([this] { ShowNumbers(); }); }),
                                              Notes("memCisla", "Volná čísla", 14).Free().ReadOnly()}),
            this));
        const auto read = [&](const char* sql) { return GetDB().Value(NumbersSQL(sql, kind)); };
        const Variant lowest = read("SELECT MIN(%1) FROM %2"), highest = read("SELECT MAX(%1) FROM %2");
        for (const auto& [name, value] : {std::pair("MinCis", lowest), {"spnOd", lowest}, {"MaxCis", highest}, {"spnDo", highest}}) {
            Find(name).SetEditValue(value);
            Find(name).OwnProperties().Find("MinValue")->Set(lowest);
            Find(name).OwnProperties().Find("MaxValue")->Set(highest);
        }
    }

private:
    CustomEdit& Find(const char* name) { return RequireControl<CustomEdit>(*this, name); }
    void ShowNumbers()
    {
        if (!Find("spnOd").PostEditValue() || !Find("spnDo").PostEditValue()) return;
        QStringList numbers;
        const auto show = qScopeGuard([&] { Find("memCisla").SetEditValue(numbers.join('\n')); });
        FindFreeNumbers(numbers, kind_, false, int(Find("spnDo").EditValue().ToInt()), int(Find("spnOd").EditValue().ToInt()));
    }
    const NumberKind kind_;
};

}

void FindFreeNumbers(QStringList& result, NumberKind kind, bool wholeColumn, int upper, int lower)
{
    const auto sayNone = qScopeGuard([&] {
        if (result.isEmpty()) result.append(QStringLiteral("Žádná volná čísla"));
    });
    int start = lower;
    bool isFirst = true;
    for (QueryRows used(NumbersSQL("SELECT DISTINCT %1 AS number FROM %2 WHERE %1 IS NOT NULL ORDER BY %1", kind)); used.Next();
         isFirst = false) {
        const int number = used.Int("number");
        if (!wholeColumn && (number < lower || number > upper)) continue;
        if (!isFirst || !wholeColumn) AddGap(result, start, number - 1);
        start = number + 1;
    }
    AddGap(result, start, upper);
}

void ShowFreeNumbers(NumberKind kind) { TfrmVolnaOsCisPrac(kind).Execute(); }
