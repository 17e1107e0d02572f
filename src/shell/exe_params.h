// The command line: words of the form name:value.
#pragma once
#include "base/properties.h"
#include <QStringList>

class TfwExeParams {
public:
    virtual ~TfwExeParams() = default;
    bool Parse(const QStringList& words); // without the program's own path; IsValid afterwards
    const TfwParams& Bag() const { return bag_; } // words that are not known here

protected:
    virtual bool AcceptParam(const QString&, const QString&) { return true; } // true: it goes into the bag
    virtual bool IsValid() const { return true; }

private:
    TfwParams bag_;
};

class TfwCoreExeParams : public TfwExeParams {
public:
    QString user; // "User"
    QString action; // "Action": runs after the start
    int database = -1; // "DbId": number of the entry in DB.ini
    bool domainLogin = false; // "DomainLogin", whatever its value, for an account of a domain
    int language = 0; // "Lang"

protected:
    bool AcceptParam(const QString& name, const QString& value) override;
    bool IsValid() const override;
};
