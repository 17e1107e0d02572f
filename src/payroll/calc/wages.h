// What the steps of worked time, basic wage and premiums hand to each other for one employment.
#pragma once
#include "payroll/calc/payslip_lines.h"
#include <map>

namespace payroll {

// The same cost centre, profession and order for lines that don't carry the entered amount.
inline TVetaProf WithoutAmount(TVetaProf key)
{
    key.penRuc = 0;
    key.spocit = false;
    return key;
}

// Output that belongs to the work of one cost centre, profession and order.
template <typename Row> bool IsOfGroup(const Row& row, const TVetaProf& key)
{
    return row.mdv_hsId == key.hsId && row.mdv_saaId == key.saaId && row.mdvZakazka.trimmed() == key.zakazka.trimmed();
}

// Hours and amounts that are paid with one basic wage: the first that follows them.
struct WageExtras {
    double kod920 = 0; // base amount, paid by the percentage of code 921
    double kod922 = 0; // added to the salary
    double castka1280 = 0;
    double odpracDny = 0; // codes 1010 to 1090
    double hod11x = 0;
    double hod123 = 0;
    double hod130 = 0; // paid by the hour
    double castka130 = 0;
    double hodPrescas = 0;
    double zakladPrescas = 0; // basic pay of overtime hours
    double hodBanka = 0; // overtime-bank hours already paid, with their amount
    double castkaBanka = 0;
};

// What was paid already and must not be paid again with another basic wage of the month.
struct PaidOnce {
    std::vector<const PieceWork*> ukoly{};
    bool pevnePriplatky = false; // standing premiums with a whole monthly amount
};

// What the month's inputs say about the basic wage of one cost centre, profession and order.
struct WageRecord : WageExtras {
    std::map<int, double> sazby{}; // kSharedRates that were entered
    double kod921 = 0;
    double kod990 = 0; // standard hours
    PaidOnce zaplaceno{};

    double Sazba(int code) const
    {
        const auto found = sazby.find(code);
        return found == sazby.end() ? 0 : found->second;
    }
};

// The overtime bank of one employment in one month.
struct OvertimeBank {
    bool active = false;
    bool settle = false;
    double hodMesic = 0; // code 500 of this month
    double hodMinule = 0; // earlier periods of the year
};

enum class WageMode {
    Single, // one row
    Summed, // a row that is folded into a total
    Total // the closing call after summed rows
};

struct BasicWage {
    const Profession* profese = nullptr;
    TVetaProf key{};
    WageMode mode = WageMode::Single;
    bool zadano = false;
    int mdkodId = codes::kBasicWage;
    double pen = 0; // grows by the line's amount
    double hod = 0; // comes back without the hours that are paid otherwise
    double hodNadFond = 0; // of a total: its hours above the own fund of a part-time salary
};

// What the premiums rest on, once a basic wage is valued.
struct PremiumBase {
    int typ = 0; // remuneration type
    int mdkodId = 0; // line code of the basic wage
    double mzda = 0; // before the entered amount
    double prescasVeMzde = 0; // overtime's basic pay within it
    double prescasNaRadku = 0; // ... or on a line of its own
    double hod123 = 0; // hours of codes 123x among the wage's hours
    double mzdaTarif = 0;
    double smenovaCast = 0;
    double vykon = 0; // performance in percent
    double procStupnice = 0; // from the premium scale
};

struct MonthlyRate {
    int mdkodId = 0;
    TVetaProf key{};
    bool hodinova = false; // an amount an hour, else a month
    char metoda = 'H'; // H by hours, E by working days
    double sazba = 0;
};

} // namespace payroll
