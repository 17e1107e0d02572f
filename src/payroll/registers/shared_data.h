// What the whole payroll reads: the current period, the employer, the installation's settings and the shared lists.
#pragma once
#include "payroll/calc/customer_rules.h"
#include "payroll/registers/shared_lists.h"
#include <QDate>

struct PayrollPeriod {
    int obdId = 0; // 0: none
    int year = 0, month = 0;
    QDate from, to;
    int state = 0; // 0 open, 1 calculated, 2 closed
};

struct Organisation { // named like the columns; empty: not filled in
    QString orgNazev, orgICO, orgDIC, orgVOJ, orgVariabilni, orgOSSZKod, orgOSSZNazev;
    QString adrKodZUJ, adrUlice, adrCisloPopis, adrCisloOrient, adrCislo, adr_pscKod, adrMisto, adr_czemKod, adrOsoba, adrEmail, adrPopis;
    QString telephone; // the mobile number, else the other one
};

// The one refusal of all that only whoever sees all employees may open or do
constexpr char kNeedsEverybody[] =
    "To smí jen ten, kdo vidí všechny zaměstnance; nastaví to správce v okně „Hospodářská střediska“ příkazem „Přístup na střediska...“.";

class TdmoShdGlob final {
public:
    ~TdmoShdGlob();
    const PayrollPeriod& CurrentPeriod() const { return current_; }
    const PayrollPeriod& LastClosedPeriod() const { return lastClosed_; }
    const Organisation& Employer() const { return employer_; }
    const payroll::CustomerRules& Customer() const { return customer_; }
    // hsId of the cost centres whose people the user may see, joined by ","; empty: everybody's.
    const QString& VisibleCostCentres() const { return costCentres_; }
    bool SeesEverybody() const { return costCentres_.isEmpty(); }
    bool RequireEverybody() const; // for what an office or a bank needs whole, and what adds up everybody's money; says why not
    bool PositionFixesCostCentre() const { return positionFixesCostCentre_ && hasWorkPlaces_; } // setting 10002
    bool PositionFixesProfession() const { return positionFixesProfession_; } // setting 10020
    bool HasWorkPlaces() const { return hasWorkPlaces_; } // work positions are bound to cost centres
    bool HasUnions() const { return hasUnions_; }
    bool HasDocumentStore() const { return hasDocumentStore_; } // it answered when it was last asked
    void SetHasDocumentStore(bool answers) { hasDocumentStore_ = answers; }

    SharedLists& Lists() { return lists_; }
    int FindCodeListId(int type, int numKod); // cisId; 0: no such entry

    enum class Settings { All, Group10, WorkPlaces, Unions };
    void LoadSettings(Settings part = Settings::All);
    void SetCurrentPeriod(bool checkToday = false); // reads it again; may ask. Throws Error when there is none
    void LoadOrganizace();
    QString AppCaption() const; // of the main window
    bool EnsureObdobi(int year, int month); // the period alone, without months of calendars; false after an error, which was shown

private:
    void ProposeToday();

    PayrollPeriod current_, lastClosed_;
    Organisation employer_;
    payroll::CustomerRules customer_;
    QString costCentres_;
    bool positionFixesCostCentre_ = false, positionFixesProfession_ = false, hasWorkPlaces_ = false, hasUnions_ = false,
         hasDocumentStore_ = false;
    SharedLists lists_;
};

TdmoShdGlob& ShdGlob(); // throws Error while nobody holds one
std::shared_ptr<TdmoShdGlob> MakeShdGlob(); // whoever works on a database holds it: the package in the program, else the command

QString GetKodZakaznika(); // the customer's name, "4ALL" for most

// Whether the employer's mandatory data are there; the user is told what is missing.
bool CheckOrganizace(bool withAddress);

// Photographs named by personal numbers ("1001.jpg"), of persons whom the user may see. Answers how many got one; throws.
int ImportPersonPhotos(const QString& folder);
