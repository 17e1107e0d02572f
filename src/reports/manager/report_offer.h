// What the window of reports offers: a list of reports, and for each the parameters that it asks for, with what they are at first and
// what may be chosen.
#pragma once
#include "base/variant.h"
#include <vector>

enum class ReportOffer { Everybody, Own, Plants }; // all reports; those that the user has; those of all plants together

// Their groups, codes and titles. The column `OfferField` says whether the window shows one.
QString OfferedReportsSQL(ReportOffer offer);
const char* OfferField(ReportOffer offer);

struct ReportOption {
    Variant value;
    QString text;
    bool operator==(const ReportOption& other) const { return value.IsSame(other.value) && text == other.text; }
};

struct ReportParameter {
    int id = 0; // spId
    QString code, name; // spKod, by which the run knows it; for people
    QChar type; // spTyp
    bool isStorable = false;
    Variant value = {}; // wage codes: their ids, joined by ","
    Variant first = {}; // what it was before anybody chose
    std::vector<ReportOption> options = {}; // of a list
    int least = 0; // of a number

    bool IsTime() const; // a day, a month or a year
};

struct ReportParameters {
    QString report = {}; // its code
    std::vector<ReportParameter> all = {};
    bool canRun = true; // false: there is no period or year to run it for

    // What a list offers now: no first period behind the last one.
    std::vector<ReportOption> Options(const ReportParameter& parameter) const;
    QString WhyRefused(const ReportParameter& parameter, const Variant& value) const; // empty: it may have the value
    void Set(int id, const Variant& value);
    // Reads the lists again; false: nothing new. What was chosen stays where it is still offered, a month that nobody chose follows.
    bool Renew();
    bool IsAnyStorable() const;

    // Kept for the user on this machine, between runs of the program.
    void Load(); // those whose type is still the same, and whose list still has them
    void Save() const;
    static void Forget(const QString& report);

private:
    const ReportParameter* Find(int id) const;
};
ReportParameters ReadReportParameters(const QString& report);
