// The only ways to write a payslip line. Each appends one row to the employment's lines and fills it by a fixed rule; a line
// that can't be written becomes a finding and a gross defect.
#pragma once
#include "payroll/calc/state.h"

namespace payroll {

// What the lines of one group of inputs share.
struct TVetaProf {
    int hsId = 0;
    int saaId = 0;
    int kategorie = 0;
    QString zakazka{};
    double penRuc = 0; // the entered amount
    bool spocit = false; // ... is final
};

// The home cost centre, profession, category and order of an employment.
TVetaProf HomeKey(const EmploymentState& employment);

struct WageLine {
    int mdkodId = 0;
    TVetaProf key{};
    bool zadano = false;
    double pen = 0;
    double dny = 0;
    double hod = 0;
    double sazba = 0;
    double procento = 0;
    bool fiktivni = false;
    int druhPomeru = 0; // 0: the employment's
    int kdoId = 0; // 0: the person's
};
// A line of worked time, wage, surcharge or insurance, with its profession.
void Profese(EmploymentState& employment, const WageLine& line);
// The same without percentage, rate and the codes' special columns.
void ProfVse(EmploymentState& employment, const WageLine& line);

struct PlainLine {
    int mdkodId = 0;
    double pen = 0;
    double penRuc = 0;
    bool spocit = false;
    bool zadano = false;
    double procento = 0;
};
// An amount on the home cost centre; nothing when both amounts are 0.
void Ostatni(EmploymentState& employment, const PlainLine& line);
// A contribution, with the payee of its row.
void Pripoj(EmploymentState& employment, const PlainLine& line, const Deduction& addition);

struct HeadcountLine {
    int mdkodId = 0;
    TVetaProf key{};
    int dnyKd = 0;
    double dny = 0;
    double hod = 0;
    double pocet = 0;
    QDate from{};
    QDate to{};
};
// Evidence of a state in or out of register. Collected apart: the pass over the company moves it into the payslip lines.
void PocetZam(EmploymentState& employment, const HeadcountLine& line);
// Moves what PocetZam collected into the payslip lines.
void PresunVpaES(EmploymentState& employment);
// A count of persons or a share of one.
void vES(EmploymentState& employment, int mdkodId, const TVetaProf& key, double pocet);

struct AbsenceLine {
    int mdkodId = 0;
    int hsId = 0;
    QDate from{};
    QDate to{};
    double penRuc = 0;
    bool spocit = false;
    bool zadano = false;
    QString zakazka{};
    double pen = 0;
    double dnyKd = 0;
    double dny = 0;
    double hod = 0;
};
// A line of days and hours; adds them to the wage sheet's counters of the code's group.
void VetaNahrad(EmploymentState& employment, const AbsenceLine& line);

// Lines of one benefit row; answers their amount. asCompensation: written under the codes 310x instead of the benefit's own.
double VetaDavky(EmploymentState& employment, const BenefitRow& benefit, bool asCompensation);

struct DeductionLine {
    int mdkodId = 0;
    double pen = 0;
    double penRuc = 0;
    bool spocit = false;
    bool zadano = false;
    const Deduction* srazka = nullptr; // whom it is paid to
};
// A deduction that is taken in any case; 0 writes nothing.
void Srazky(EmploymentState& employment, const DeductionLine& line);

struct LimitedDeduction {
    int mdkodId = 0;
    QString nazev{}; // empty: the wage code's name
    double pocitano = 0; // a figure that makes a line even when nothing is deducted: the debt before this month
    double penRuc = 0; // the entered part
    double srazit = 0; // what is to be deducted
    bool spocit = false;
    bool zadano = false;
    bool castecne = false; // takes what is left where the pay doesn't reach; others are made whole or not at all
    double reserved = 0; // of the pay that is left, for what comes later and goes before
    QString rada{}; // what the clerk does when it can't be made: that marks the finding
    const Deduction* srazka = nullptr;
};
// A deduction that is taken only as far as there is pay left; answers whether it was made whole.
bool SrazkyStaci(EmploymentState& employment, const LimitedDeduction& line);

// Payee, account and reference numbers of a deduction.
void EditUcty(PayslipLine& line, const Deduction* srazka);

// "(Doklad ...)" or "(účet ...)": tells claims of one code apart.
QString ReferenceOf(const Deduction& srazka);

// "exekuce, změna dluhu na ..." and its like: what became of an enforcement's debt.
QString ZprExekuce(EmploymentState& employment, const Deduction& srazka, double castka);

} // namespace payroll
