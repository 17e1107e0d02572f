// A screen of filings in the program's window, and an office that answers.
#pragma once
#include "base/system.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "efiling/certificates.h"
#include "efiling/screens/package.h"
#include "exports/screens/package.h"
#include "forms/forms.h"
#include "payroll/monthly/package.h"
#include <QDir>
#include <QMenu>
#include <QPushButton>
#include <filing_gateway.h>
#include <payroll_test.h>

struct FilingScreenTest : PayrollTest {
    struct Files : ShellObserver {
        QString file;
        QString AskFile(const FileQuestion&) override { return file; }
    } files;
    std::optional<kit::HttpServer::Answer> answer; // of the office, in place of its own
    kit::FilingGateway gateway{[this](const kit::FilingGateway::Filing& filing, const QByteArray& number) {
        return answer.value_or(kit::FilingGateway::Taken(filing, number));
    }};
    TfwGrid* list = nullptr; // hidden while a record is shown

    explicit FilingScreenTest(const char* action = "actCSSZVPDPP", const char* grid = "grdVPDPP")
        : PayrollTest({MonthlyPart(), ExportsPart(), FilingsPart()})
    {
        qputenv("XDG_DATA_HOME", folder.filePath("user").toUtf8());
        const QString authorities = GetCertificateFolders().authorities;
        QDir().mkpath(authorities);
        QFile::copy(gateway.At("root.pem"), authorities + "/root.pem");
        EXPECT_TRUE(GetApp().SetParam(14, 14003, gateway.Address()));
        OpenMainWindow();
        EXPECT_TRUE(kit::shown(main.get()));
        SetObserver(&files);
        main->RunAction(action);
        Work();
        list = Shown<TfwGrid>(grid);
    }
    ~FilingScreenTest() override { SetObserver(&shell); }

    TfwGridView& List() const { return *list->ActiveView(); }
    DataSet& Records() const { return *List().DataController.GetDataSet(); }
    void OpenRecord(const char* key, const Variant& value)
    {
        ASSERT_TRUE(Records().Locate(key, {value}));
        RunAction(*main, "actFormPage");
        Work();
    }
    static void Build(const char* kind)
    {
        for (QAction* action : Shown<QPushButton>("btnSestavit")->menu()->actions())
            if (action->text() == kind) action->trigger();
        Work();
    }
    bool AddCertificate(const char* name)
    {
        files.file = gateway.At(name);
        return Press("btnPridat");
    }
    void SelectAll() const
    {
        List().DataController.SelectAll();
        Work();
    }
    void HaveCertificates() const
    {
        for (const char* file : {"clerk.p12", "office.pem"})
            ::AddCertificate(ImportCertificate(ReadFile(gateway.At(file)), "heslo"), GetCertificateFolders().own);
    }
    // What is chosen goes to the office, which takes it.
    static void Send()
    {
        {
            Steps steps({[] {
                             if (!TypeInto("edHesloKlice", "heslo")) return false;
                             QApplication::activeModalWidget()->findChild<QPushButton*>("btnExport")->click(); // the screen has one, too
                             return true;
                         },
                [] { return Answer("převedeno", "OK"); }});
            Press("btnExport");
        }
        Work();
    }
    static void Accept() // today
    {
        Steps steps({[] { return Press("OkButton"); }});
        Press("btnPrijato");
        Work();
    }
};
