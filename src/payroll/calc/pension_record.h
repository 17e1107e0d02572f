// The course of insurance in a pension record: which lines a year's wage sheets give. Whoever files or prints them reads the rows, ordered
// by employment, and asks for one employment at a time; what the office has already is an argument.
//
//     const PensionRecord record = MakePensionRecord(employment, QDate(2026, 1, 1), QDate(2026, 5, 31));
#pragma once
#include <QDate>
#include <QString>
#include <array>
#include <optional>
#include <vector>

namespace payroll {

struct PensionBenefit { // a row of vpnDavkyNP
    int document = 0, code = 0;
    QDate from, to;
    int days = 0, unpaidDays = 0; // calendar days
};

struct PensionMonth { // a wage sheet; days are calendar days
    int obdId = 0;
    double base = 0;
    int days = 0, insured = 0; // vkdKdCelk, vkdKdDZ
    int compensated = 0, protectedDays = 0; // vkdKdNahr, vkdKdOchrLh
    int paidMaternity = 0, parental = 0, unpaid = 0, unexcused = 0, custody = 0, military = 0;
    int absent = 0; // without pay, by the payslip's lines
    QString activity; // vkdDruhCinSoz
    bool isSmallScope = false;
    int kind = 0, term = 0, category = 0; // vkdPPVDruh, vkdPPVDoba, vkdSkupPrac
    std::vector<PensionBenefit> benefits{};
};

struct PensionChild {
    QDate born, careFrom, careTo; // the care that it was born in
};

struct ExcludedPeriod { // "V" and "C": service, "M": maternity leave
    QString kind;
    QDate from, to;
};

struct PensionEmployment {
    QDate insuredFrom, endsOn; // null: it lasts
    bool endsByDeath = false;
    bool isStatutory = false; // paid as a member of a statutory body
    // Since when; a null day: always
    std::optional<QDate> pensionAge{}, oldAgePension{};
    int firstMonth = 0; // behind what earlier records cover; 0: there are none
    std::vector<PensionMonth> months{}; // in their order
    std::vector<PensionChild> children{};
    // For years before 2009
    std::optional<QString> registeredActivity{};
    std::vector<ExcludedPeriod> excluded{};
};

struct PensionLine {
    QString activity, kind = "+", group = "+"; // the three codes; kind is one of + D M N P R V
    bool isSmallScope = false, isDoubtful = false; // its days don't suit its dates
    QDate from, to; // null on the line of what was paid after the end
    int days = 0, excluded = 0, deducted = 0;
    double base = 0;
    std::array<bool, 12> marks{}; // months that don't count
};

struct PensionRecord { // without lines: there is nothing to tell
    QString type; // "01" the employment lasts, "02" it ended, "03" by death
    int firstMonth = 0;
    std::vector<PensionLine> lines{};
    std::vector<ExcludedPeriod> excluded{};
};

PensionRecord MakePensionRecord(const PensionEmployment& employment, const QDate& from, const QDate& until);

// pension_record_before_2009.cpp
constexpr int kActivitiesTold = 2009; // the first year in which sheets name their kind of activity
QString ActivityBefore2009(const PensionEmployment& employment, const PensionMonth& month, const QString& before);
std::vector<ExcludedPeriod> ExcludedBefore2009(const PensionEmployment& employment, const QDate& end);

} // namespace payroll
