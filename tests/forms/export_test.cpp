/*
 * Checks that an export's file is on disk even when the desktop's opener fails: while ExportGrid
 * runs, PATH holds just the test folder, where a fake xdg-open exits with 3.
 */
#include "forms/export_grid.h"
#include "forms_test.h"
#include <QFile>

TEST_F(FormsTest, AnExportThatNoProgramOpensCanBeSaved)
{
    struct Clerk : TestObserver {
        QString AskFile(const FileQuestion& question) override
        {
            // A slash can't stand in a file name, so the title "Ceník 12/2026" is proposed with an
            // underscore.
            EXPECT_EQ(question.folder, "Ceník 12_2026.txt");
            return file;
        }
        QString file;
    };
    OpenMainWindow();
    GetForms()->OpenForm("frmItems");
    QFile opener(folder.filePath("xdg-open"));
    ASSERT_TRUE(opener.open(QFile::WriteOnly));
    opener.write("#!/bin/sh\nexit 3\n"); // no program for it
    opener.close();
    opener.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", folder.path().toLocal8Bit());
    {
        Clerk clerk;
        clerk.file = folder.filePath("items.txt");
        ExportGrid(*Items()->grid, GridExport::Text, true, "Ceník 12/2026");
        EXPECT_TRUE(kit::becomes([&] { return QFile::exists(clerk.file); }));
    }
    // From here the fixture's observer answers again, as clerk ended with the block.
    SetObserver(&observer);
    qputenv("PATH", path);
}
