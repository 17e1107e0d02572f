// Another version of the program ships other screens: what it corrects arrives, what administrators changed stays.
#include "core/app_status_controller.h"
#include "data/database.h"
#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <test_session.h>
#include <testkit.h>

namespace {

// The program's scripts, of which some texts are replaced.
void CopyScripts(const QString& target, const std::vector<std::pair<QString, QString>>& changes)
{
    // Replacements run in list order, each on the text that the earlier ones left. `missing`
    // starts with all texts to be replaced, and a text leaves it once a script contains it.
    // Without the check at the end, a reworded script would turn a replacement into nothing and a
    // test could pass without its change.
    const QDir source(kit::source("database"));
    QStringList missing;
    for (const auto& [from, to] : changes) missing.append(from);
    for (QDirIterator file(source.path(), {"*.sql", "version"}, QDir::Files, QDirIterator::Subdirectories); file.hasNext();) {
        QFile script(file.next());
        ASSERT_TRUE(script.open(QFile::ReadOnly));
        QString text = QString::fromUtf8(script.readAll());
        for (const auto& [from, to] : changes) {
            if (text.contains(from)) missing.removeOne(from);
            text.replace(from, to);
        }
        // The path below the source folder is kept, because the upgrade is given the copy in place
        // of the original folder.
        const QString path = QDir(target).filePath(source.relativeFilePath(script.fileName()));
        ASSERT_TRUE(QDir().mkpath(QFileInfo(path).path()));
        QFile copy(path);
        ASSERT_TRUE(copy.open(QFile::WriteOnly) && copy.write(text.toUtf8()) >= 0);
    }
    EXPECT_EQ(missing, QStringList()) << "no longer in the scripts";
}

}

// Plays the administrator first and the new version second: rows are changed by hand, then the
// upgrade runs with altered scripts, then a table of queries tells which side won. The order
// matters, as the upgrade has to find the manual changes already in the database.
TEST_F(DatabaseTest, NewDefinitionsKeepWhatAdministratorsChanged)
{
    // Used as a single value, so the query may give one row only. DISTINCT folds controls of the
    // same field with equal captions into one; captions that differ would make the statement fail.
    const QString caption = "(SELECT DISTINCT lntShortText FROM _LangText INNER JOIN _FormControls ON frcID=lntObjectID "
                            "WHERE lnt_obtID=4 AND lnt_lngID=1029 AND frcFieldName='%1')";
    const QString entries = "(SELECT COUNT(*) FROM _ActionStruct INNER JOIN _Actions ON actID=acs_actID WHERE actName='%1' AND acsValid=1)";
    const QString granted = "(SELECT COUNT(*) FROM _UsrGrpRights INNER JOIN _RightObjects ON rigID=ugr_rigID INNER JOIN _Actions ON "
                            "actID=rigObjectID WHERE actName='%1')";
    const QString hotKey = "(SELECT actHotKey FROM _Actions WHERE actName='%1')";
    for (const char* change : {
             "UPDATE _LangText SET lntShortText='narozen' WHERE lntShortText='Narozen'",
             "UPDATE _Actions SET actHotKey='Ctrl+U' WHERE actName='actSave'",
             "DELETE FROM _ActionStruct WHERE acs_actID=(SELECT actID FROM _Actions WHERE actName='actZdravPoj')",
             "DELETE FROM _UsrGrpRights WHERE ugr_rigID=(SELECT rigID FROM _RightObjects INNER JOIN _Actions ON actID=rigObjectID WHERE "
             "actName='actOsoby')",
             "INSERT INTO _Forms (frmID,frmName,frmNote,frm_otgID) SELECT 'OWN','frmOsobaViewer','own',sogID FROM _Organization",
         })
        GetDB().Run(change);

    const QTemporaryDir scripts;
    // Two of these pairs meet a manual change, the caption 'Narozen' and the shortcut 'Ctrl+S',
    // and must lose to it. Replacing the AddListColumn call with "--" turns the rest of its line
    // into a comment, so the column is no longer described.
    CopyScripts(scripts.path(),
        {{"'Narozen', 'Born'", "'Datum narození', 'Born'"}, {"'Osobní číslo'", "'OSOBNÍ číslo'"}, {"'Ctrl+S'", "'Ctrl+Shift+S'"},
            {"'Ctrl+N'", "NULL"}, {"ORDER BY subPojKod", "ORDER BY subNazev"},
            {"EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subICO'", "--"},
            {"@menu='actPayrollMenu'", "@menu='actMonthlyMenu'"},
            {"@menu='actCodeListsMenu', @rights=1", "@menu='actCodeListsMenu', @rights=0"}});
    const QString file = folder.filePath("Korvat.db");
    // The first run names the part that it renewed. The second gets the same scripts and must find
    // nothing to do, otherwise an upgrade would be repeated at later starts.
    EXPECT_EQ(UpgradeEmbeddedDatabase(file, scripts.path()), QStringList("definitions"));
    EXPECT_EQ(UpgradeEmbeddedDatabase(file, scripts.path()), QStringList());

    // Each row is a reason, an SQL expression and its expected text. ISNULL tells a shortcut that
    // was taken back (NULL) from an empty one. The comparison is case-sensitive, so 'OSOBNÍ číslo'
    // passes only if a change of case alone was written.
    const std::tuple<const char*, QString, QString> cases[] = {
        {"a changed caption stays", caption.arg("kdoDatNar"), "narozen"},
        {"another one is corrected, if only in its case", caption.arg("kdoOsCis"), "OSOBNÍ číslo"},
        {"a changed shortcut stays", hotKey.arg("actSave"), "Ctrl+U"},
        {"another one is taken back", "ISNULL(" + hotKey.arg("actNew") + ",'none')", "none"},
        {"a corrected query arrives",
            "(SELECT COUNT(*) FROM _SqlCommands WHERE sqcCommand LIKE '%ORDER BY subNazev' AND sqcKeyField='subId')", "1"},
        {"a column is no longer described", "(SELECT COUNT(*) FROM _FormControls WHERE frcFieldName='subICO' AND frcValid=1)", "0"},
        {"a deleted menu entry stays away", entries.arg("actZdravPoj"), "0"},
        {"a moved one stands in one place", entries.arg("actVypocetDoplatkuMzdy"), "1"},
        {"rights that were taken stay taken", granted.arg("actOsoby"), "0"},
        {"what was guarded stays guarded", granted.arg("actZdravPoj"), "2"},
        {"the installation's own form stays", "(SELECT frmNote+frmName FROM _Forms WHERE frmID='OWN' AND frmValid=1)", "ownfrmOsobaViewer"},
        {"nothing is there twice", "(SELECT COUNT(*) FROM (SELECT actName FROM _Actions GROUP BY actName HAVING COUNT(*)>1) A)", "0"},
    };
    for (const auto& [what, value, expected] : cases)
        EXPECT_EQ(GetDB().Run("SELECT " + value).sets.at(0).At(0, 0).ToText(), expected) << what;

    // The first version again: what it ships comes back.
    EXPECT_EQ(UpgradeEmbeddedDatabase(file, kit::source("database")), QStringList("definitions"));
    // The row of the column outlived the upgrade that dropped it or was made anew; either way it
    // must be valid again, where the table above counted no valid one.
    EXPECT_EQ(GetDB().Run("SELECT frcValid FROM _FormControls WHERE frcFieldName='subICO'").sets.at(0).At(0, 0).ToInt(), 1);
}

// Tries the same upgrade twice, first beside a living session and then beside one that has gone
// quiet, and afterwards starts a session of this program, which is now older than the database.
TEST_F(DatabaseTest, ANewVersionComesWhenNobodyWorksAndEndsOlderPrograms)
{
    const QTemporaryDir scripts;
    CopyScripts(scripts.path(), {});
    QFile version(scripts.filePath("version"));
    // Opening for writing empties the copied file, so 99 is its whole content. It has to be closed
    // before the upgrade reads it, or the number might still be in the buffer.
    ASSERT_TRUE(version.open(QFile::WriteOnly) && version.write("99") > 0);
    version.close();
    TfwAppStatusController session(GetDBSys().CloneForSession());
    ASSERT_TRUE(session.Start());
    const QString file = folder.filePath("Korvat.db");
    // Stays empty if the upgrade is not refused, and the check below then fails.
    QString refusal;
    try {
        UpgradeEmbeddedDatabase(file, scripts.path());
    } catch (const Error& error) {
        refusal = error.Text();
    }
    EXPECT_TRUE(refusal.contains(GetApp().GetUserName() + ". Ukončete program")) << refusal.toStdString();

    const auto sessions = OpenEmbeddedDatabase(file, {.sessions = true});
    // The session is never ended, only its last sign of life is moved 71 seconds back. That is
    // enough for it to stop holding up the upgrade, which would otherwise throw again on the next
    // line.
    sessions->Execute("UPDATE _AppSessions SET aseLastActivityTime=DATEADD(second,-71,GETDATE())"); // a laptop that sleeps
    UpgradeEmbeddedDatabase(file, scripts.path());
    EXPECT_FALSE(TfwAppStatusController(GetDBSys().CloneForSession()).Start());
    EXPECT_TRUE(observer.messages.last().contains("novější verze"));
}
