// payroll DATABASE [PERSON...]: calculates the current month, for everybody or for the personal numbers given.
#include "core/app.h"
#include "core/databases.h"
#include "core/factory.h"
#include "core/pump.h"
#include "payroll/calc/run.h"
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTextStream>

namespace {

constexpr const char* kUsage = "payroll DATABASE [PERSON...]\n"
                               "DATABASE is a file, or the number of an entry in DB.ini.\n"
                               "Calculates the wages of the current month. Without personal numbers: of everybody.\n";

// The command itself is the answer to whether the run may start. Nobody can answer anything else: No.
struct CommandObserver : payroll::RunObserver {
    bool Interrupted() override
    {
        Pump(); // the session's heartbeat
        return false;
    }
    bool Ask(const QString& question) override
    {
        if (question == QString::fromUtf8(payroll::kStartQuestion)) return true;
        QTextStream(stderr) << question << " Ne\n";
        return false;
    }
};

std::vector<int> FindPersons(const QStringList& numbers)
{
    std::vector<int> persons;
    for (const QString& number : numbers) {
        bool isNumber = false;
        const int personalNumber = number.toInt(&isNumber);
        const Variant person = GetDB().Value("SELECT kdoId FROM kdOsoba WHERE kdoOsCis=@number", {{"number", personalNumber}});
        if (!isNumber || person.IsNull()) throw Error(QStringLiteral("Osobní číslo %1 neexistuje.").arg(number));
        persons.push_back(int(person.ToInt()));
    }
    return persons;
}

void Print(const payroll::RunResult& result, double seconds)
{
    QTextStream out(stdout);
    for (const payroll::ProtocolRow& row : result.findings)
        out << QStringLiteral("%1 %2 %3  %4\n")
                   .arg(row.zprZnak, -1)
                   .arg(row.zprPriznak, -5)
                   .arg(row.zpr_kdaId, 6)
                   .arg(row.zprZprava.trimmed());
    for (QString message : result.messages) out << message.remove('\r').trimmed() << '\n';
    if (result.outcome != payroll::RunOutcome::Done) return;
    out << QStringLiteral("%1: osob %2, pracovních poměrů %3, řádků výplatních pásek %4, hlášení %5\n")
               .arg(result.obdId)
               .arg(result.persons)
               .arg(result.employments)
               .arg(result.lines)
               .arg(result.findings.size());
    out << QStringLiteral("%1 s: načtení %2, výpočet %3, zápis %4\n")
               .arg(seconds, 0, 'f', 2)
               .arg(result.loadSeconds, 0, 'f', 2)
               .arg(result.computeSeconds, 0, 'f', 2)
               .arg(result.writeSeconds, 0, 'f', 2);
}

int RunPayroll(const QString& database, const QStringList& numbers)
{
    ConnectTo(database);
    if (!GetAppSys().StartSession()) return 1;

    payroll::RunRequest request;
    request.persons = FindPersons(numbers);
    request.installationType = GetApp().GetInstallationType();
    request.userId = QString::fromLatin1(kSystemUserID); // nobody logged in, and a month that nobody calculated can't be closed
    request.userName = qEnvironmentVariable("USER");
    request.sessionId = GetDB().GetFactoryID();
    CommandObserver observer;
    QElapsedTimer timer;
    timer.start();
    auto& connection = static_cast<TfwDSFactory&>(*GetDBSys().GetDefaultFactory());
    const payroll::RunResult result = connection.With([&](Database& open) { return payroll::Run(request, open, observer); });
    Print(result, double(timer.elapsed()) / 1000);
    return result.outcome == payroll::RunOutcome::Done ? 0 : 1;
}

}

int main(int argc, char** argv)
{
    QCoreApplication app(argc, argv);
    const QStringList arguments = app.arguments().mid(1);
    if (arguments.isEmpty() || arguments[0].startsWith('-')) {
        QTextStream(stderr) << kUsage;
        return 2;
    }
    try {
        return RunPayroll(arguments[0], arguments.mid(1));
    } catch (const Error& error) {
        QTextStream(stderr) << error.Text() << '\n';
    } catch (const SilentAbort&) {
    }
    return 1;
}
