// Payroll cases as tests: those of this folder, or the files and folders named as arguments.
#include "case_runner.h"
#include <QApplication>
#include <QDir>
#include <testkit.h>

namespace {

cases::Runner& SharedRunner()
{
    static cases::Runner runner;
    return runner;
}

class PayrollCase : public testing::Test {
public:
    explicit PayrollCase(const cases::Case& wanted)
        : case_(wanted)
    {
    }
    void TestBody() override
    {
        try {
            const QStringList faults = SharedRunner().Run(case_);
            if (!faults.isEmpty()) ADD_FAILURE() << faults.join('\n').toStdString();
        } catch (const Error& error) {
            ADD_FAILURE() << error.Text().toStdString();
        }
    }

private:
    const cases::Case case_;
};

QStringList FilesOf(const QString& path)
{
    if (!QFileInfo(path).isDir()) return {path};
    QStringList files;
    for (const QFileInfo& file : QDir(path).entryInfoList({QStringLiteral("*.case")}, QDir::Files, QDir::Name))
        files.append(file.filePath());
    return files;
}

// False: a file can't be understood.
bool Register(const QString& file)
{
    try {
        for (const cases::Case& read : cases::ReadCases(file, SharedRunner().KnownColumns()))
            testing::RegisterTest(QFileInfo(file).completeBaseName().toUtf8(), read.name.toUtf8(), nullptr, nullptr, file.toUtf8(),
                read.line, [read]() -> testing::Test* { return new PayrollCase(read); });
        return true;
    } catch (const cases::CaseError& error) {
        fprintf(stderr, "%s\n", qPrintable(error.Text()));
        return false;
    }
}

}

int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication app(argc, argv);
    QStringList paths = app.arguments().mid(1);
    if (!paths.isEmpty()) // only the named cases
        testing::GTEST_FLAG(filter) = "-PayrollRun.*:MonthClosing.*:SampleMonth.*:Version.*:YearlyChanges.*";
    if (paths.isEmpty()) paths.append(kit::source("tests/payroll"));
    bool isUnderstood = true;
    for (const QString& path : paths)
        for (const QString& file : FilesOf(path)) isUnderstood &= Register(file);
    const int failed = RUN_ALL_TESTS();
    return isUnderstood ? failed : 1;
}
