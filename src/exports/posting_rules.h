// Which accounts a wage code is posted to, and for whom. Accounting entries and payment orders ask here.
#pragma once
#include <QString>
#include <array>
#include <map>
#include <optional>
#include <unordered_set>
#include <vector>

// A cost centre's code as accounting knows it; `alias` is that of cisStred.
inline QString CentreCodeSQL(const QString& alias = QStringLiteral("cisStred"))
{
    return QStringLiteral("CASE WHEN LTRIM(ISNULL(%1.hsU,''))='' THEN %1.hsCislo ELSE %1.hsU END").arg(alias);
}

struct PostingAccount { // a row of ucaSeznam
    int id = 0;
    QString number;
    bool hasCentre = false, hasOrder = false, hasPerson = false; // what entries on it are told apart by
    int centre = 0; // always this one; 0: that of the payslip line
    QString centreCode; // of that centre, as accounting knows it
    QString order; // always this one; empty: that of the payslip line
};

struct PostingPair { // a row of ucUctySeznam
    int id = 0;
    std::optional<int> position;
    QString name;
    const PostingAccount *debit = nullptr, *credit = nullptr; // nullptr: there is no such account
};

constexpr int kPayeeWithoutNumber = -1; // an address or an account is all that is known; he is in no condition's list

struct PostedFor { // 0: empty
    int centre = 0, category = 0, group = 0, employment = 0, payee = 0;
};

class PostingRules {
public:
    PostingRules(); // reads them; throws DatabaseError
    PostingRules(const PostingRules&) = delete;

    // Of several rules the last one that holds counts: rules with conditions come behind those without.
    const PostingPair* FindPair(int code, const PostedFor& item) const; // nullptr: the item can't be posted
    // The account that a payment settles. Only conditions on groups of employees and on payees count.
    const PostingAccount* FindSettledAccount(int code, const PostedFor& item) const;
    const PostingAccount* FindAccount(const QString& number) const;

private:
    struct Condition {
        bool isListed = false; // the value has to be in the list, else it must not
        std::unordered_set<int> ids; // empty: holds always
    };
    static constexpr int kConditions = 5;
    struct Rule {
        int id = 0;
        const PostingPair* pair = nullptr;
        bool isConditional = false;
        std::array<Condition, kConditions> conditions; // in the order of PostedFor
    };
    const Rule* FindRule(int code, const PostedFor& item, std::initializer_list<int> counted) const;

    std::map<int, PostingAccount> accounts_;
    std::map<int, PostingPair> pairs_;
    std::map<int, std::vector<Rule>> rules_; // by wage code
};
