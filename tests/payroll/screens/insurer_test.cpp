// An insurer's PDF forms, with a script in place of the program that fills them.
#include "controls/custom_edit.h"
#include "core/app.h"
#include "payroll/registers/insurer_forms.h"
#include "payroll/screens/insurer_pdf.h"
#include <QJsonDocument>
#include <payroll_test.h>

namespace {
// Stands in for the file dialog: it keeps the last part of the suggested path in proposed and
// returns file, the value after the comma, as the user's choice.
struct Saver : TestObserver { // chooses where files go
    QString file, proposed;
    QString AskFile(const FileQuestion& question) override { return proposed = QFileInfo(question.folder).fileName(), file; }
};
}

// Goes from the period arithmetic through a run without the program and two runs with it to one
// where it fails. The later runs build on the files and messages left by the earlier ones.
TEST_F(PayrollTest, AnInsurersFormIsFilledByItsProgram)
{
    // Period 202502 lies in January to March, so the quarter before is October to December 2024,
    // across the turn of the year. A number without a month gives an invalid date.
    EXPECT_EQ(TPreviousQuartalDates(202502).from, QDate(2024, 10, 1));
    EXPECT_EQ(TPreviousQuartalDates(202502).to, QDate(2024, 12, 31));
    EXPECT_EQ(TPreviousQuartalDates(202512).from, QDate(2025, 7, 1));
    EXPECT_FALSE(TPreviousQuartalDates(2025).from.isValid());

    // An injury in February, and what was earned in the quarter before
    const int job = int(Value("SELECT kdaId FROM kdaPracPom WHERE kdaCisPrac=1021").ToInt());
    // Document 77 is one injury in two monthly rows, 15 and 5 days. Document 12 and the row with
    // code 6900 must stay out of the sums. Only the 202501 copy of this job gets the 160 hours and
    // the pay; the others hold 72 hours, so a wrong period shows in the results.
    GetDB().Run(
        "INSERT INTO vpnDavkyNP (vpn_kdaId,vpn_mdkodId,vpn_obdId,vpnCisDokl,vpnNemocenOd,vpnNemocenDo,vpnPd,vpnPenNahrVd) VALUES "
        "(@job,6903,202502,77,'2025-02-10','2025-02-28',15,1234.5),(@job,6903,202503,77,'2025-03-01','2025-03-09',5,0),"
        "(@job,6903,202401,12,'2024-01-02','2024-01-05',4,0),(@job,6900,202502,78,'2025-02-01','2025-02-02',1,9);"
        "INSERT INTO cisObdobi (obdId) VALUES (202410),(202501),(202502);"
        "EXEC CopyTable 'kdaPracPom','zkdaPracPom','kda_obdId',202502; EXEC CopyTable 'kdaPracPom','zkdaPracPom','kda_obdId',202410;"
        "EXEC CopyTable 'kdaPracPom','zkdaPracPom','kda_obdId',202501; UPDATE zkdaPracPom SET kdaPdOdprac=9,kdaHodOdprac=72;"
        "UPDATE zkdaPracPom SET kdaPdOdprac=21,kdaHodOdprac=160,kdaHodQ=500,kdaPenZ=32000,kdaPenQ4=1000 WHERE kdaId=@job AND "
        "kda_obdId=202501",
        {{"job", job}});

    OpenMainWindow();
    Saver saver;
    saver.file = folder.filePath("formulář.pdf");
    const QString bin = folder.filePath("Vospar/bin/"), copy = bin + "job.json";
    // With a null document no steps are queued, as that form asks for none; otherwise the date
    // typed picks the injury.
    const auto fill = [&](const char* form, const char* document) {
        std::vector<std::function<bool()>> steps;
        if (document)
            steps = {[=] { return TypeInto("edValue", document); },
                [] { return kit::key(QApplication::activePopupWidget(), Qt::Key_Return), Press("OkButton"); }};
        const Steps user(steps);
        FillInsurerPdfForm(form, job);
    };
    fill("HOD-BOL-GEN", nullptr);
    EXPECT_EQ(saver.proposed, "hodnoceni-bolestneho-vyplneno-1021.pdf");
    EXPECT_TRUE(saver.messages.last().contains("Vospar.exe nenalezen, kontaktujte technickou podporu."));

    QDir().mkpath(bin);
    QFile program(bin + "Vospar.exe");
    ASSERT_TRUE(program.open(QIODevice::WriteOnly));
    // The script copies the job file it is given next to itself, because the temporary one is gone
    // after the run. Its exit code is read from the file answer, or is 0 while that does not
    // exist.
    program.write("#!/bin/sh\ncp \"$1\" \"$(dirname \"$0\")/job.json\"\nexit $(cat \"$(dirname \"$0\")/answer\" 2>/dev/null || echo 0)\n");
    program.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    program.close();
    const auto written = [&] {
        QFile file(copy);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return QJsonDocument::fromJson(file.readAll()).object();
    };
    saver.messages.clear();
    fill("HOD-BOL-GEN", nullptr);
    EXPECT_EQ(written()["Configuration"].toObject()["output_pdf"].toString(), saver.file);
    EXPECT_EQ(written()["FieldValues"].toObject()["oso_prijmeni_jmeno_titul"].toString(), "Bartoník Karel");

    fill("POT-ZTR-VYD", "10.02.2025");
    EXPECT_EQ(saver.proposed, "potvrzeni-ztrata-vydelku-vyplneno-1021-77.pdf");
    const QJsonObject values = written()["FieldValues"].toObject();
    // Amounts are padded to eight characters. The share of the quarterly pay is 1000 * 160 / 500 =
    // 320; with 32000 it makes 32320, over 160 hours 202 an hour, and for eight hours 1616 a day.
    const std::pair<const char*, const char*> expected[] = {{"datum_urazu", "10.02.2025"}, {"datum_prac_neschop_do", "09.03.2025"},
        {"vyplacena_nahrada_mzdy", " 1234.50"}, {"toggle_kalend_ctvrt_pred_skodou", "1"}, {"toggle_jine_rozhodne_obdobi", "0"},
        {"datum_ctvrtleti_pred_od", "01.10.2024"}, {"datum_ctvrtleti_pred_do", "31.12.2024"}, {"odprac_doba_v_hod", "  500.00"},
        {"pocet_hod_celkem", "  160.00"}, {"pomerna_cast_mzdy", "  320.00"}, {"hruba_mzda_celkem", "32320.00"},
        {"prumerny_hod_vydelek", "  202.00"}, {"prum_hruby_denni_vydelek", " 1616.00"}, {"toggle_prac_doba_pet", "1"},
        {"firma_ico", "09917985"}, {"jine_rozhod_obdobi_od", ""}};
    // The default text tells a field that is absent from one that is present but empty, such as
    // jine_rozhod_obdobi_od.
    for (const auto& [field, value] : expected) EXPECT_EQ(values[field].toString("missing"), QString(value)) << field;
    EXPECT_EQ(values["pocet_prac_dnu_neschopnosti"].toInt(), 20);
    EXPECT_EQ(saver.messages, QStringList());
    EXPECT_FALSE(QFile::exists(GetApp().GetTempFolder() + "Vospar.json"));

    QFile answer(bin + "answer");
    ASSERT_TRUE(answer.open(QIODevice::WriteOnly));
    // The script now exits with 3, and a code other than zero must give exactly one message.
    answer.write("3");
    answer.close();
    fill("HOD-BOL-GEN", nullptr);
    EXPECT_EQ(saver.messages, QStringList("Při volání Vospar došlo k chybě. Více informací naleznete v logu."));
}
