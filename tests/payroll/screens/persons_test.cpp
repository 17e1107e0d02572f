// Persons: what must hold for them, how they are taken on, changed and deleted.
#include "controls/custom_edit.h"
#include "payroll/registers/person_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/chip_reader.h"
#include "payroll/screens/person_edit.h"
#include "payroll/screens/persons_viewer.h"
#include <QProcess>
#include <QTemporaryDir>
#include <payroll_test.h>

namespace {

constexpr char kPersons[] = "SELECT O.*,E.*,S.* FROM cisSubject S,kdOsoba O,EntityItem E WHERE kdoId=sub_kdoId AND kdoEntityID=eitId AND ";

std::unique_ptr<TfwDataSet> OpenPerson(const QString& condition)
{
    auto person = std::make_unique<TfwDataSet>(kPersons + condition, TfwDataSetOptions{.table = "kdOsoba", .keyField = "kdoEntityID"});
    person->GetDataSet().OnNewRecord = StartPerson;
    IfwDEO& data = person->GetDataSet();
    person->BeforePostHook = [&data](DataSet& row) { return CompletePerson(row, data.Refusal); };
    person->Refresh();
    return person;
}

void StartNew(IfwDEO& row, int number, const QString& surname)
{
    row.Append();
    row.SetValue("kdoOsCis", number);
    row.SetValue("kdoPrijmeni", surname);
    row.SetValue("kdoJmeno", "Jan");
    row.SetValue("kdoDatNar", QDate(1991, 3, 4));
}

Variant AddPerson(int number, const QString& surname)
{
    const auto person = OpenPerson("1=0");
    IfwDEO& row = person->GetDataSet();
    StartNew(row, number, surname);
    return row.Post() ? row.Value("kdoId") : Variant();
}

}

TEST_F(PayrollTest, APersonStandsInThreeTables)
{
    const Variant id = AddPerson(7001, "Novák");
    const QString all =
        "SELECT kdoInternalName,kdoRodJmeno,kdoPohlavi,kdo_czemKod,kdoArchiv,subNazev,subPojKod,sub_tsId,eitName,eit_entID,"
        "eitValid FROM kdOsoba,cisSubject,EntityItem WHERE sub_kdoId=kdoId AND sub_pperId=kdoEntityID AND eitID=kdoEntityID "
        "AND kdoId="
        + id.ToText();
    EXPECT_EQ(Rows(all), QStringList("Novák Jan|Novák|M|CZ|False|Novák Jan|7001|1|Novák Jan|3312|True"));

    const auto person = OpenPerson("kdoId=" + id.ToText());
    IfwDEO& row = person->GetDataSet();
    row.Edit();
    row.SetValue("kdoTitul", "Ing.");
    row.SetValue("kdoTitulZa", "Ph.D.");
    EXPECT_TRUE(NameNeedsUpdate(row));
    EXPECT_EQ(ComposeInternalName(row), "Novák Jan, Ing., Ph.D.");
    row.SetValue("kdoInternalName", "Novák (dílna)"); // typed by the user
    EXPECT_FALSE(NameNeedsUpdate(row));
    EXPECT_TRUE(row.Post());
    EXPECT_EQ(Rows("SELECT subNazev,eitName FROM cisSubject,EntityItem WHERE sub_pperId=eitID AND sub_kdoId=" + id.ToText()),
        QStringList("Novák (dílna)|Novák (dílna)"));
}

TEST_F(PayrollTest, TwoClerksChangeWhatTheOtherLeftAlone)
{
    const auto one = OpenPerson("kdoId=1027"), other = OpenPerson("kdoId=1027");
    const auto change = [](TfwDataSet& person, const char* field, const char* value) {
        person.SetAutoCreateUpdateUser("kdoWhenCreated", "kdoWhoCreated", "kdoWhoUpdated", "kdoWhenUpdated");
        person.GetDataSet().Edit();
        person.GetDataSet().SetValue(field, value);
        person.GetDataSet().Post();
    };
    change(*one, "kdoRodJmeno", "Malá");
    change(*other, "kdoRodMisto", "Brno");
    EXPECT_THROW(change(*one, "kdoRodMisto", "Praha"), Error);
    EXPECT_EQ(Rows("SELECT kdoRodJmeno,kdoRodMisto FROM kdOsoba WHERE kdoId=1027"), QStringList("Malá|Brno"));
}

TEST_F(PayrollTest, PersonsAreToldApartByTheirNumbers)
{
    GetDB().Run("UPDATE kdOsoba SET kdoNickName='novak' WHERE kdoId=1001");
    const auto person = OpenPerson("kdoId=1002");
    IfwDEO& row = person->GetDataSet();
    const struct {
        const char* field;
        Variant value;
        const char* problem;
    } cases[] = {
        {"kdoOsCis", 1001, "Zadané osobní číslo již existuje v seznamu"},
        {"kdoOsCis", 1002, ""}, // his own
        {"kdoRodCislo", "7402231573", "Osoba s uvedeným rodným číslem je již zařazena v seznamu osob !"},
        {"kdoRodCislo", "", ""},
        {"kdoNickName", "Novak", "Zadaná přezdívka již existuje v seznamu"},
    };
    for (const auto& c : cases) EXPECT_EQ(CheckPersonNumber(row, c.field, c.value), c.problem) << c.field;

    row.Edit();
    row.SetValue("kdoOsCis", 1001); // whoever asks nobody before is refused by the post
    EXPECT_FALSE(row.Post());
    EXPECT_EQ(observer.messages, QStringList("Zadané osobní číslo již existuje v seznamu"));
    row.Cancel();
    EXPECT_EQ(Value("SELECT kdoOsCis FROM kdOsoba WHERE kdoId=1002"), 1002);

    row.Edit();
    row.SetValue("kdoRodCislo", "0555104055");
    FollowBirthNumber(row, "kdoRodCislo");
    EXPECT_EQ(row.Value("kdoDatNar").ToDate(), QDate(2005, 5, 10));
    EXPECT_EQ(row.Value("kdoPohlavi"), "F");
    EXPECT_EQ(SameBirthday(row), ""); // the number tells them apart
    row.SetValue("kdoRodCislo", {});
    EXPECT_EQ(SameBirthday(row), "Nalezeno shodné datum narození u\r\n\r\n 1008 Trnkářová Kateřina\r\n\r\nPotvrdit ???");

    GetDB().Run("DROP TABLE kdaPracPom"); // a failed query is no free way
    EXPECT_THROW(EmploymentWithNumber(7001), DatabaseError);
    EXPECT_THROW(PreparePersonDeletion(1002), DatabaseError);
}

// Benefits and documents of a deleted person stay; they must never belong to the next one.
TEST_F(PayrollTest, KeysOfDeletedPersonsAreNotGivenAgain)
{
    const Variant first = AddPerson(7001, "Novák");
    GetDB().Run("INSERT INTO cisAdresy (adr_subId,adrMisto) SELECT subId,'Brno' FROM cisSubject WHERE sub_kdoId=@id", {{"id", first}});
    GetDB().Run("INSERT INTO kdSrazky (kds_kdoId) VALUES (@id),(@id)", {{"id", first}});
    GetDB().Run("INSERT INTO EntityExtenders (eexID,eexIntName,eexTableName,eex_entID) VALUES ('X','X','ZatimNeni',3312)");
    GetDB().Run("INSERT INTO OsobaDoplnky (ID) SELECT kdoEntityID FROM kdOsoba WHERE kdoId=@id", {{"id", first}});
    const PersonDeletion deletion = PreparePersonDeletion(first);
    EXPECT_TRUE(deletion.allowed);
    EXPECT_EQ(deletion.dependents, "\r\nSrážky/Přípočty (2)\r\nAdresy (1)");

    GetDB().Run("INSERT INTO kddRodPrisl (kdd_kdoId) VALUES (@id)", {{"id", first}}); // after the user was asked
    EXPECT_FALSE(DeletePerson(first, deletion));
    EXPECT_EQ(Value("SELECT COUNT(*) FROM kdSrazky WHERE kds_kdoId=" + first.ToText()), 2);

    GetDB().Run("CREATE TABLE drzi (id INT REFERENCES kdOsoba(kdoId))"); // the last of all deletions fails
    GetDB().Run("INSERT INTO drzi VALUES (@id)", {{"id", first}});
    EXPECT_THROW(DeletePerson(first, PreparePersonDeletion(first)), DatabaseError);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM kdSrazky WHERE kds_kdoId=" + first.ToText()), 2);
    GetDB().Run("DELETE FROM drzi");

    EXPECT_TRUE(DeletePerson(first, PreparePersonDeletion(first)));
    EXPECT_EQ(
        Rows(QString("SELECT (SELECT COUNT(*) FROM cisSubject WHERE sub_kdoId=@@), (SELECT COUNT(*) FROM kdSrazky WHERE kds_kdoId=@@), "
                     "(SELECT COUNT(*) FROM OsobaDoplnky WHERE ID NOT IN (SELECT kdoEntityID FROM kdOsoba)), "
                     "(SELECT COUNT(*) FROM cisAdresy WHERE adrMisto='Brno' AND adr_subId NOT IN (SELECT subId FROM cisSubject))")
                 .replace("@@", first.ToText())),
        QStringList("0|0|0|0"));
    EXPECT_GT(AddPerson(7001, "Nováček").ToInt(), first.ToInt());

    EXPECT_FALSE(PreparePersonDeletion(1001).allowed); // has an employment
    EXPECT_FALSE(DeletePerson(1001, {.allowed = true, .dependents = PreparePersonDeletion(1001).dependents}));
}

// The row keeps what a failed post wrote into it; the key went back and somebody else got it.
TEST_F(PayrollTest, APersonSavedAtTheSecondTryGetsAKeyOfHisOwn)
{
    const auto person = OpenPerson("1=0");
    IfwDEO& row = person->GetDataSet();
    bool works = false;
    person->BeforePostHook = [&](DataSet& posted) { return CompletePerson(posted, row.Refusal) && works; };
    StartNew(row, 1001, "Nowák");
    EXPECT_FALSE(row.Post()); // the number is taken
    row.SetValue("kdoOsCis", 7001);
    row.SetValue("kdoPrijmeni", "Novák");
    EXPECT_FALSE(row.Post());
    const Variant other = AddPerson(7002, "Dvořák");
    works = true;
    row.SetValue("kdoOsCis", 7002);
    EXPECT_FALSE(row.Post()); // his number, though the keys look the same
    row.SetValue("kdoOsCis", 7001);
    EXPECT_TRUE(row.Post());
    EXPECT_GT(row.Value("kdoId").ToInt(), other.ToInt());
    EXPECT_EQ(row.Value("kdoInternalName"), "Novák Jan");
}

// The test starts itself once more: both processes add persons to one database at the same time.
TEST_F(PayrollTest, TwoProcessesGiveDifferentKeys)
{
    constexpr int kPersonsEach = 20;
    constexpr char kShared[] = "KORVAT_TEST_SHARED_FOLDER";
    const bool isOther = qEnvironmentVariableIsSet(kShared);
    QProcess other;
    if (isOther) {
        GetApp().SetDataPath(qEnvironmentVariable(kShared));
        GetDBSys().Connect("Host=file\nDatabase=Korvat");
        fputs("ready\n", stdout);
        fflush(stdout);
    } else {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(kShared, folder.path());
        other.setProcessEnvironment(environment);
        other.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=PayrollTest.TwoProcessesGiveDifferentKeys"});
        for (QByteArray said; !said.contains("ready"); said += other.readAllStandardOutput())
            ASSERT_TRUE(other.waitForReadyRead(-1)) << said.constData();
    }
    for (int i = 0; i < kPersonsEach; ++i) EXPECT_FALSE(AddPerson((isOther ? 7200 : 7100) + i, "Novák").IsNull());
    if (isOther) return;
    EXPECT_TRUE(other.waitForFinished(-1));
    EXPECT_EQ(other.exitCode(), 0) << other.readAllStandardOutput().constData();
    EXPECT_EQ(Value("SELECT COUNT(DISTINCT kdoId) FROM kdOsoba WHERE kdoOsCis>=7100"), 2 * kPersonsEach);
}

TEST_F(PayrollTest, RestrictedUsersReachOnlyTheirPeople)
{
    const auto status = [] { return Rows("SELECT kdo_ppsId FROM kdOsoba WHERE kdoId IN (1001,1009) ORDER BY kdoId").join('|'); };
    const auto keys = Rows("SELECT kdoEntityID FROM kdOsoba WHERE kdoId IN (1001,1009)");
    GetDB().Run("UPDATE kdOsoba SET kdo_ppsId=NULL WHERE kdoId=1001"); // gets one too
    SeeOnlyCentre("100");
    ChangePersonStatus({keys[0], keys[1]}, 3);
    EXPECT_EQ(status(), "3|1");
    EXPECT_THROW(PreparePersonDeletion(1009), Error);

    const QTemporaryDir photos;
    for (const char* name : {"1001.jpg", "1009.jpg", "+1001.jpg", "x.jpg"}) {
        QFile photo(photos.filePath(name));
        ASSERT_TRUE(photo.open(QIODevice::WriteOnly) && photo.write("jpg") == 3);
    }
    EXPECT_EQ(ImportPersonPhotos(photos.path()), 1);

    GetDB().Run("UPDATE _Params SET paramValText='' WHERE paramCode=1010"); // a restriction without centres allows nobody
    ShdGlob().LoadSettings();
    EXPECT_THROW(PreparePersonDeletion(1001), Error);
}

TEST(ChipReaders, SendTenCharactersForOneChip)
{
    ChipText chip;
    EXPECT_EQ(chip.Add("\x02"
                       "12345"),
        "");
    EXPECT_EQ(chip.Add("67890\r\n"), "001234567890");
    EXPECT_EQ(chip.Add("1"), ""); // more than one chip: nobody knows which
    chip.Clear();
    EXPECT_EQ(chip.Add("ABCDEFGHIJ"), "00ABCDEFGHIJ");
}

// An employee's values, stored as default ones, don't bring him back: neither those of earlier days, nor what is stored now.
TEST_F(PayrollTest, NewPersonsBeginWithWhatManyHaveAlike)
{
    const QString view = Value("SELECT dbo.FormName2FormID('frmOsobaEdit')").ToText();
    const Variant insurer = Value("SELECT MAX(kdoCisloZP_subId) FROM kdOsoba");
    MemTable values;
    values.Define(
        {{"ID", FieldType::String, 250}, {"Cond", FieldType::String, 250}, {"Field", FieldType::String, 250}, {"Value", FieldType::Memo}});
    values.Open();
    for (const auto& [field, value] : {std::pair("subId", Value("SELECT MIN(subId) FROM cisSubject WHERE sub_tsId=1")),
             {"kdoCisloZP_subId", insurer}, {"kdo_czemKod", Variant("SK")}, {"kdoOdbory_subId", insurer},
             {"kdoRodJmeno", Variant("Dřívější")}, {"kdoOsobaID", Variant("123")}})
        values.AppendRow({"dstOsobaEdit", "", field, value.ToText()});
    TfwDefValuesStore::WriteImage(view, {}, TfwDefValuesStore::ImportTable(values));

    OpenMainWindow();
    ASSERT_TRUE(main->RunAction("actOsoby"));
    auto* const list = dynamic_cast<TfrmOsobaViewer*>(GetActiveMDIForm());
    ASSERT_TRUE(list);
    {
        const Steps user({[] { return Press("OkButton"); }});
        list->NewRecord();
    }
    ASSERT_TRUE(kit::shown(main.get()));
    TypeInto("grpZaklUdajekdoOsCis", "70017001");
    EXPECT_EQ(Shown<CustomEdit>("grpZaklUdajekdoOsCis")->Text(), "70017001") << "one digit less is somebody else";
    for (const auto& [editor, text] : {std::pair("grpZaklUdajekdoOsCis", "7001"), {"grpZaklUdajekdoPrijmeni", "Nová"},
             {"grpZaklUdajekdoJmeno", "Jana"}, {"grpOsobUdajekdoRodCislo", "055510/4066"}})
        EXPECT_TRUE(TypeInto(editor, text));
    list->SaveRecord();
    EXPECT_EQ(
        Rows("SELECT subNazev,kdo_czemKod,kdoCisloZP_subId,kdoRodJmeno,kdoOsobaID,kdoOdbory_subId FROM cisSubject INNER JOIN kdOsoba ON "
             "sub_kdoId=kdoId WHERE "
             "kdoOsCis=7001"),
        QStringList("Nová Jana|SK|" + insurer.ToText() + "|Nová||"));

    EXPECT_TRUE(kit::answer("Ano", [&] { list->SaveDefValues(); }).contains("všem uživatelům"));
    TfwDefValuesStore::ExportTable(values, *TfwDefValuesStore::ReadImage(view, {}));
    EXPECT_TRUE(values.Locate("Field", {"kdoCisloZP_subId"}));
    for (const char* const own : {"subId", "eitID", "kdoId", "kdoOsCis", "kdoPrijmeni", "kdoRodCislo", "eitCode", "subNazev"})
        EXPECT_FALSE(values.Locate("Field", {own})) << own;
}

// A clerk takes somebody on, corrects his name and deletes him again.
TEST_F(PayrollTest, AClerkKeepsPersonsWithTheKeyboard)
{
    OpenMainWindow();
    ASSERT_TRUE(main->RunAction("actOsoby"));
    auto* const list = dynamic_cast<TfrmOsobaViewer*>(GetActiveMDIForm());
    ASSERT_TRUE(list);
    {
        const Steps user({[] { return Press("OkButton"); }}); // an employee
        list->NewRecord();
    }
    ASSERT_TRUE(kit::shown(main.get()));
    const auto save = [&](std::vector<std::function<bool()>> steps) {
        const Steps user(std::move(steps));
        list->SaveRecord();
        kit::shown(main.get()); // a message took the focus away
    };
    ASSERT_TRUE(TypeInto("grpZaklUdajekdoOsCis", "7001"));
    EXPECT_TRUE(TypeInto("grpZaklUdajekdoPrijmeni", "Nováková"));
    save({[] { return Answer("musí být vyplněna:\r\n\r\nJméno\r\nDt.narození", "OK"); }});
    EXPECT_TRUE(TypeInto("grpZaklUdajekdoJmeno", "Jana"));
    EXPECT_TRUE(TypeInto("grpOsobUdajekdoRodCislo", "055510/4066"));
    save({});
    EXPECT_EQ(Rows("SELECT kdoInternalName,kdoRodCislo,kdoPohlavi,kdo_ppsId FROM kdOsoba WHERE kdoOsCis=7001"),
        QStringList("Nováková Jana|0555104066|F|1"));
    EXPECT_EQ(Shown<CustomEdit>("grpOsobUdajekdoRodCislo")->Text(), "055510/4066");
    EXPECT_FALSE(Shown("grpOsobUdajekdoDatNar")->isEnabled());

    EXPECT_TRUE(TypeInto("grpZaklUdajekdoPrijmeni", "Dvořáková"));
    auto* const state = Shown<CustomEdit>("grpOsobUdajeStatObcanLook"); // shows a text, keeps its key
    state->SetDroppedDown(true);
    ASSERT_TRUE(state->DroppedDown());
    kit::type(QApplication::activePopupWidget(), "Slovenská");
    kit::key(QApplication::activePopupWidget(), Qt::Key_Return);
    EXPECT_EQ(state->Text(), "Slovenská republika (SK)");
    save({[] { return Answer("Opravit interní jméno ?", "Yes"); }, [] { return Answer("„Nováková“ zapsáno chybně?", "Yes"); }});
    EXPECT_EQ(Rows("SELECT kdo_czemKod, kdoInternalName, kdoRodJmeno FROM kdOsoba WHERE kdoOsCis=7001"),
        QStringList("SK|Dvořáková Jana|Dvořáková"));

    const Steps user({[] { return Answer("\"7001 - Dvořáková Jana\"\r\n\r\nZrušit osobu?", "Yes"); }});
    list->DeleteRecord();
    EXPECT_EQ(Value("SELECT COUNT(*) FROM kdOsoba WHERE kdoOsCis=7001"), 0);
    EXPECT_FALSE(list->ViewerFlag());
}
