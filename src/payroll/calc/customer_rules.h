// All that differs for a customer, in the calculation as on screens: switched on by the type of the installation. Nobody else
// compares that number.
#pragma once
#include <map>
#include <vector>

namespace payroll {

struct CustomerRules {
    const char* name = "4ALL"; // most have none of their own
    std::map<int, bool> wageCodes{}; // those that only some customers have: does this one?
    std::vector<const char*> importProcedures{}; // that read his own files of monthly data

    // The calculation
    bool overtimeBank = false; // overtime hours are banked and settled once a year
    bool withheldOvertime = false; // overtime is paid three months later
    bool flexibleFund = false; // hours above the fund are carried, at most 50
    bool loyaltyBonus = false; // grows with every month without absence
    bool premiumCriteria = false; // premiums 951 to 953 are tested against criteria, the rest is withheld
    bool fullFundPremium = false;
    bool attendancePremium = false; // premium 1414 falls away after 8 hours of absence
    bool employeeLoans = false;
    bool sumBasicWages = false; // basic-wage rows of a group are valued one by one, allowances once on their sum
    bool capMonthlyPremiums = false;
    bool reportUndeducted = false; // payslip lines say what a deduction could not take
    bool singleShift = false; // never multi-shift
    bool centrePremium = false; // premium of the cost centre on the basic wage
    bool centrePremiumByCategory = false;
    bool checkShortTimeOvertime = false;
    bool checkClockedHours = false; // hours of code 100 hold over those the run composes
    bool fictitiousWage = false; // standing rate 800 gives a fictitious amount with the employer's insurance
    bool ordersFromEmployment = false; // lines without an order take the employment's
    bool splitByOrder = false; // employer's insurance is spread over orders too
    bool liabilityByProfession = false;
    bool liabilityByOrder = false;
    bool serviceVacation = false; // more vacation for every five years of service
    bool supplementaryVacationFirst = false; // it was drawn before all other vacation until March 2021
    bool quietCarryOver = false; // no message about vacation carried into the next year
    bool unionFeeWithoutSeverance = false;
    bool perMilleFromSocialBase = false; // deductions 7781 and 7782
    bool perMilleFromNet = false; // deduction 7781
    bool perMilleFromTaxedPay = false; // deduction 7780
    bool payOutInCrowns = false; // the rest is carried to the next month

    // Reports
    bool reportsOtherFunds = false; // wages paid from the fourth fund, and the wage codes' own numbers
    bool reportsFunctions = false; // of employees, in place of their positions
    bool reportsPremiumRates = false; // of professions
    bool payslipsShowCosts = false; // of the employer; others see them only as the built-in administrator
    bool payslipsPartEntered = false; // entered amounts aren't added to computed ones
    bool payslipsByKind = false; // lines stand in the order of their codes' kinds
    bool payslipsByCentre = false; // and profession: each has lines of its own
    bool payslipsNameProfessions = false; // in front of basic wages and premiums
    bool payslipsShowLoans = false; // what remains of them
    bool payslipsMarkUntaxed = false;
    bool payslipsInOneMail = false; // an e-mail may hold those of several people
    bool payslipsEndWithInsurer = false; // it stands in the last row, not in the heading
    bool payslipsWithYear = false; // what was earned since January
    bool payslipsWithLunches = false; // in the place of the union fee
    bool payslipsWithNotes = false;
    bool payslipsWithInputNotes = false; // those of the monthly inputs

    // Screens
    bool asksForToday = false; // proposes the period of today's date at the start
    bool hasOffices = false; // an employment's order is the number of an office
    bool hasChipReader = false;
    bool hasWorkSlips = false; // output is recorded on slips
    bool hasPayReports = false;
    bool hasStaffReport = false;
    bool hasTrainingCatalogue = false;
    bool hasDormitory = false;
    bool topsUpHours = false; // entered hours are filled up to those of the work calendar
    bool hasPayHistory = false; // beside an employee's month
    bool sortsWageCodes = false; // in an order of his own
    bool savesUnderJobNumbers = false; // in the company savings bank: other numbers stand in red
    bool choosesPaymentHeads = false; // whether MultiCash files have the lines AD and ZD

    // Imports of monthly data
    bool stagesImports = false; // a procedure of his database prepares the rows
    bool importsBankedHours = false; // as code 999, with the other sign
    bool importsClockedHours = false; // as code 10; hours of other work are what is left of them
    bool importsHoursOfOthers = false; // they are taken off those of the basic wage
    bool importsByCategory = false; // a row's profession follows from its code
    bool importsEmptyPremiums = false; // rows of premiums without a value

    // What outside systems get of employees
    bool hasAnet = false; // the attendance system ANET; most have terminals of Altec
    const char* anetCode = "XX"; // in the names of its files
    bool hasNoTerminals = false;
    bool hasPieceWorkers = false; // everybody of category A is one
    bool namesByPerson = false; // employees go by their personal numbers
    bool assignsCentres = false; // to cost centres instead of positions
    bool addsCentres = false; // beside the positions
    bool hasLateTitles = false; // in the column 19, not 20
    bool handsOverPersonalData = false;
    bool handsOverAgencies = false;

    bool KeepsHours() const { return overtimeBank || withheldOvertime || premiumCriteria; } // and amounts, in mdZadrzeno
};

CustomerRules RulesOfInstallation(int type);

} // namespace payroll
