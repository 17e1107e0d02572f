// How payment orders call people and payees.
#pragma once
#include "exports/order_items.h"
#include <unordered_map>

class People {
public:
    explicit People(int period); // as they were in that month

    struct Person {
        QString name; // with his number
        QString number, birthNumber;
    };
    const Person& Find(int person) const;
    QString NameOf(const OrderItem& item) const; // of its person, else of its payee

private:
    std::unordered_map<int, Person> persons_;
    std::unordered_map<int, QString> payees_;
};
