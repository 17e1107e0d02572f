// The sample company in a folder of its own: where benches of the payroll begin.
#pragma once
#include "core/app.h"
#include "core/db.h"
#include "core/new_database.h"
#include "payroll/calc/sample_months.h"
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <cstdio>

class SampleCompany {
public:
    explicit SampleCompany(const decltype(NewDatabase::sample)& months = payroll::LiveSampleMonths)
    {
        MakeDatabase({PathOf("Korvat.db"), FindDatabaseScripts(), kPassword, months});
        GetApp().SetIniPath(PathOf("ini"));
        GetApp().SetDataPath(folder_.path());
    }
    QString PathOf(const char* file) const { return folder_.filePath(file); }
    void LogIn() const
    {
        GetDBSys().Connect("Host=file\nDatabase=Korvat");
        if (GetAppSys().LoginUser({.userName = "admin", .password = kPassword}) != LoginResult::OK) throw Error("No login");
    }

private:
    static constexpr char kPassword[] = "heslo123";
    const QTemporaryDir folder_;
};

// `work` answers how many rows it was about.
template <typename Work> void MeasureRows(const char* what, const Work& work)
{
    QElapsedTimer timer;
    timer.start();
    const auto count = qint64(work());
    std::printf("%-28s %7.3f s, %lld\n", what, double(timer.elapsed()) / 1000, count);
}
