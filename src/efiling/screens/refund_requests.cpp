/*
 * Keeps a list of refund requests of the last months, makes new ones for picked employees and
 * writes the selected ones into one XML file. The menu of the build button offers the kinds of
 * documents found in the database, and the kind chosen there goes with the picked employments to
 * CreateFilingRecords. Period, contact person and wage code are then chosen on the record page.
 * Writing checks the records before it asks for a file. Both actions first settle unsaved changes,
 * since they work with stored records.
 */
#include "efiling/screens/refund_requests.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "controls/label_edit.h"
#include "controls/page_control.h"
#include "core/query_rows.h"
#include "efiling/documents/single_forms.h"
#include "efiling/filing.h"
#include "efiling/screens/single_forms.h"
#include "exports/screens/parts.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/visible_people.h"
#include "shell/guard.h"
#include <QMenu>

namespace {

constexpr char kRequestPeriod[] = "ObdobiLook", kRequestContact[] = "KontaktLook", kRequestCode[] = "SlozkaLook"; // picked from lists
constexpr int kMonthsShown = 3;

// Employee and document data are read-only here. The three columns with Picks can be changed: each
// shows a text from a list and stores its key in the column named first.
constexpr EditColumn kRequestColumns[] = {EditColumn{"oepTyp", "Typ ePodání", 90}.ReadOnly(),
    EditColumn{"oepDtVyhotoveni", "Dt.vyhotovení", 130}.ReadOnly(), EditColumn{"kdoInternalName", "Zaměstnanec", 180}.ReadOnly(),
    EditColumn{"kdaCisPrac", "číslo", 55}.ReadOnly(), EditColumn{"hsCislo", "HS", 50}.ReadOnly(),
    EditColumn{"hsNazev", "Název HS", 150}.ReadOnly(), EditColumn{kRequestPeriod, "Období", 80}.Picks("oep_obdId", "usedPeriods", "Obdobi"),
    EditColumn{kRequestContact, "Kontaktní osoba", 150}.Picks("oepKontakt_kdoId", "contactPersons", "KontaktJmeno"),
    EditColumn{kRequestCode, "Mzdová složka", 200}.Picks("oep_mdkodId", "campCodes", "KodNazev")};

}

TfrmCSSZOstatniXML::Setup TfrmCSSZOstatniXML::GetSetup() const { return {"OstatniXML", "sszOstatniXML", "oepId", kRequestColumns}; }

QString TfrmCSSZOstatniXML::GetSQL() const
{
    // Requests of archived employments are left out, as are those older than three months: on 31
    // May the list starts at 29 or 28 February, since addMonths stops at the month's end. The
    // condition on visible employments stands right behind the date, so it has to bring its own
    // AND.
    return QStringLiteral(
        "SELECT X.*, kdaCisPrac, kdoInternalName, hsCislo, hsNazev FROM sszOstatniXML X INNER JOIN kdaPracPom ON kdaId=oep_kdaId AND "
        "ISNULL(kdaArchiv, 0)=0 INNER JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN cisStred ON hsId=kdaHs_hsId WHERE oepDtVyhotoveni>='%1'%2 "
        "ORDER BY oepDtVyhotoveni DESC, kdoInternalName, oepId")
        .arg(GetDB().GetServerDay().Date().addMonths(-kMonthsShown).toString(Qt::ISODate), VisibleEmploymentsCondition());
}

void TfrmCSSZOstatniXML::MakeLists() { AddList("campCodes", CompensationCodesSQL(true), "mdkodId"); }

std::optional<QString> TfrmCSSZOstatniXML::GetLookupFilter(const QString&) const { return {}; } // these lists know no validity

std::vector<Node> TfrmCSSZOstatniXML::MakeRecordPage()
{
    return {Group("grpPodani", "Podklady",
        {Text("oepTyp", "Typ ePodání"), Picker(kRequestPeriod, "Období"), Picker(kRequestContact, "Kontaktní osoba"),
            Picker(kRequestCode, "Mzdová složka")})};
}

bool TfrmCSSZOstatniXML::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    GetForms()->SetupBrowseGrid(*GetGrid()); // records are changed on their page, and many can be picked
    View().OnCellDblClick = [this](TfwGridView&, const GridCell&) { return SwitchPage(1), true; };
    FindItem("oepDtVyhotoveni")->GetProperties().Find("ShowTime")->Set(true);
    QWidget& page = RequireControl(*this, "tabOstatniXMLG");
    ChoiceBar bar(page, {});
    QBoxLayout& line = bar.AddButtons();
    // The button does nothing by itself; its work is in the menu attached below.
    TfwButton* const build = AddButton(line, *this, "btnSestavit", "&Sestavit", [] {});
    auto* const menu = new QMenu(build);
    // The type is copied into each menu item, because the query and its row are gone by the time
    // an item is clicked.
    for (QueryRows types("SELECT Popis, xmlRoot FROM XmlTemplateInfo"); types.Next();)
        menu->addAction(types.Text("Popis"), this, [this, type = types.Text("xmlRoot")] { Guarded([&] { MakeRecords(type); }); });
    build->setMenu(menu);
    AddButton(line, *this, "btnXml", "&XML", [this] { Guarded([this] { WriteFile(); }); });
    bar.Finish();
    auto& record = RequireControl(*this, "tabOstatniXMLF");
    auto* const title = new TfwLabel(&record);
    title->setObjectName("pnlName");
    // Set after both buttons exist, since UpdateActionStates takes title_ as the sign that they
    // can be found.
    title_ = title;
    dynamic_cast<QBoxLayout&>(*record.layout()).insertWidget(0, title);
    return true;
}

void TfrmCSSZOstatniXML::RefreshFromMaster()
{
    GetList("usedPeriods").Refresh(); // a month may have been calculated
    TfrmEditList::RefreshFromMaster();
}

void TfrmCSSZOstatniXML::ApplyRowRules()
{
    // The base class can call this before InitForm has made the title. With no rows the last text
    // simply stays.
    if (title_ && !Rows().IsEmpty())
        title_->SetEditValue("     " + Rows().Value("kdaCisPrac").ToText() + ' ' + Rows().Value("kdoInternalName").ToText());
}

void TfrmCSSZOstatniXML::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    // Until the title is there the buttons may be missing too, and RequireControl below counts on
    // them.
    if (!title_) return;
    RequireControl(*this, "btnSestavit").setEnabled(IsEditable());
    RequireControl(*this, "btnXml").setEnabled(!Rows().IsEmpty());
}

void TfrmCSSZOstatniXML::MakeRecords(const QString& type)
{
    if (!CheckPendingChanges(true)) return;
    // Takes primary employments that have no end or ended on 2023-01-31 or later; one that ended
    // on 2023-01-30 isn't offered.
    const PickedEmployments picked = PickEmployments(" AND kdaPrimarniPP=1 AND (kdaDatKonPV IS NULL OR kdaDatKonPV>='2023-01-31')", true);
    if (picked.keys.isEmpty()) return;
    const int first = CreateFilingRecords(type, picked.keys);
    // The new rows must be in the list before TypeIntoNew can go to the first of them.
    RefreshFromMaster();
    TypeIntoNew(first);
}

void TfrmCSSZOstatniXML::WriteFile()
{
    if (!CheckPendingChanges(true)) return;
    std::vector<int> records;
    for (const QString& key : SelectedKeys()) records.push_back(key.toInt());
    // The current record goes along separately from the selection, to the check and to the writing
    // alike. Its type is also what the file is asked for with.
    const int current = int(Rows().Value("oepId").ToInt());
    CheckRefundRequests(records, current); // before a file is asked for
    const QString file = AskForXmlFile(Rows().Value("oepTyp").ToText());
    // No file chosen means that the user gave up; nothing has been written yet.
    if (file.isEmpty()) return;
    WriteRefundRequestFile(records, current, file);
    FwMessageDlg(FillText("Export úspěšně dokončen,\r\ruloženo do %s", {file}), DialogType::Information);
}
