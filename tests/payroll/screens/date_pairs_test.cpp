// No record ends before it begins, whichever screen or rule posts it.
#include <payroll_test.h>

TEST_F(PayrollTest, NoRecordEndsBeforeItBegins)
{
    const struct {
        const char *table, *from, *to;
        const char* refusal = "Chybný interval od - do";
    } pairs[] = {
        {"mdNemDav WHERE mdn_kdaId=1052", "mdnNemocenOd", "mdnNemocenDo"},
        {"mdaMesData", "mdaOd", "mdaDo"},
        {"kdMesSazby", "kdmDatZac", "kdmDatKonec"},
        {"rdaRokVyrDan", "rdaZamestnanOd", "rdaZamestnanDo"},
        {"relVynetiES", "relvDatumOd2", "relvDatumDo2"},
        {"pOrgStructure", "posFrom", "posTo"},
        {"pHistory", "pphDate1", "pphDate2"},
        {"pEmtChanges", "etchDate", "etchDatKonPV"},
        {"kdaPracPom", "kdaDatVZPV", "kdaDatKonPV", "Datum ukončení PPV je menší než datum vzniku PPV!"},
        {"kdSrazky", "kdsDatZac", "kdsDatKonec", "Chybně zadaná platnost od - do!"},
    };
    for (const auto& pair : pairs) {
        SCOPED_TRACE(pair.table);
        const auto rows = GetDB().CreateDS(QStringLiteral("SELECT TOP 1 * FROM %1").arg(pair.table), true);
        rows->Open();
        if (rows->IsEmpty()) rows->Append();
        if (!rows->IsEditing()) rows->Edit();
        rows->SetValue(pair.from, QDate(2026, 5, 11));
        rows->SetValue(pair.to, QDate(2026, 2, 22));
        observer.messages.clear();
        EXPECT_FALSE(rows->Post());
        EXPECT_EQ(observer.messages.join('|'), pair.refusal);
        rows->Cancel();
    }

    // A sickness that went on into this month, and of which somebody tells late that it ended in the last one
    GetDB().Run("UPDATE mdNemDav SET mdnDatumOd='2026-04-20',mdnNemocenOd='2026-05-01',mdnNemocenDo=NULL WHERE mdn_kdaId=1040");
    const auto sickness = GetDB().CreateDS("SELECT * FROM mdNemDav WHERE mdn_kdaId=1040", true);
    sickness->Open();
    for (const auto& [end, fits] : {std::pair(QDate(2026, 4, 19), false), {QDate(2026, 4, 28), true}}) {
        sickness->Edit();
        sickness->SetValue("mdnNemocenDo", end);
        EXPECT_EQ(sickness->Post(), fits) << end.toString().toStdString();
        sickness->Cancel();
    }

    // What was stored so long ago keeps nobody from changing the rest of it, but either date has to fit the other one now.
    GetDB().Run("UPDATE kdMesSazby SET kdmDatZac='2026-05-11',kdmDatKonec='2026-02-22' WHERE kdmId=(SELECT MIN(kdmId) FROM kdMesSazby)");
    const auto rate = GetDB().CreateDS("SELECT TOP 1 * FROM kdMesSazby ORDER BY kdmId", true);
    rate->Open();
    rate->Edit();
    rate->SetValue("kdmSazbaMes", 31000);
    EXPECT_TRUE(rate->Post());
    rate->Edit();
    rate->SetValue("kdmDatZac", QDate(2026, 2, 23));
    EXPECT_FALSE(rate->Post());
}
