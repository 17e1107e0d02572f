// The sample company in a file of its own, and what a clerk does with its month.
#pragma once
#include "core/new_database.h"
#include "payroll/calc/run.h"
#include "payroll/calc/sample_months.h"
#include <QDir>
#include <QTemporaryDir>
#include <testkit.h>
#include <text_rows.h>

constexpr char kSession[] = "11111111111111111111111111111111";

struct RunObserver : payroll::RunObserver {
    int personsBeforeStop = -1;
    bool Ask(const QString& question) override { return question == QString::fromUtf8(payroll::kStartQuestion); }
    bool Interrupted() override { return personsBeforeStop >= 0 && personsBeforeStop-- == 0; }
};

// The sample company is made once; every test gets a copy of the file.
struct SampleMonth : testing::Test {
    QTemporaryDir folder;
    std::unique_ptr<Database> database;
    int installationType = 0;

    SampleMonth()
    {
        static const QTemporaryDir made;
        const QString file = made.filePath("sample.db");
        if (!QFile::exists(file)) MakeDatabase({file, kit::source("database"), "heslo", payroll::LiveSampleMonths});
        for (const QString& name : QDir(made.path()).entryList(QDir::Files)) QFile::copy(made.filePath(name), folder.filePath(name));
        database = OpenEmbeddedDatabase(folder.filePath("sample.db"));
    }

    payroll::RunResult Run(const std::vector<int>& persons = {}, int personsBeforeStop = -1)
    {
        RunObserver observer;
        observer.personsBeforeStop = personsBeforeStop;
        return payroll::Run(
            {.persons = persons, .installationType = installationType, .userId = "1", .sessionId = kSession}, *database, observer);
    }

    payroll::RunResult Check(const std::vector<int>& persons = {}, int personsBeforeStop = -1)
    {
        RunObserver observer;
        observer.personsBeforeStop = personsBeforeStop;
        return payroll::KontrolaMesicnichDat({.persons = persons, .userName = "Mzdová účetní"}, *database, observer);
    }

    QStringList Rows(const QString& query) { return TextRows(database->Execute(query)); }

    QStringList Period()
    {
        return Rows("SELECT obdStav,obdAkce,obdAkceSession,obdVypocetOd,obdVypocetDo,obdVypocetErr FROM cisObdobi WHERE obdAktualni=1");
    }
};
