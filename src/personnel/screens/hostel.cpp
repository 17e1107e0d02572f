/*
 * Runs a hostel screen with three tabs: residents in a grid, buildings with rooms and beds in a
 * tree, and settings. Saving or deleting a resident calls Changed, through which the screen reads
 * the tree again, since it shows who has which bed. A new place in the tree takes its level from
 * the parent that AddRoom leaves in newParent_ before appending. ReadColours loads colours_, which
 * the styles of both the grid and the tree use, and runs again after the settings are saved.
 */
#include "personnel/screens/hostel.h"
#include "controls/combo_edit.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "controls/tree_list.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/select_grid.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "payroll/screens/sheets.h"
#include "personnel/hostel.h"
#include "shell/guard.h"

namespace {

// Organisation and employee flag come from the same picked row, so choosing the organisation also
// decides whether IsEmployee is true.
constexpr EditColumn kResidentColumns[] = {
    EditColumn{"OrganizLook", "Organizace", 130}.Picks("uboOrg_subId", "organisations", "subZkracNazev;subNazev"),
    EditColumn{"ZamVERBOSLook", "Zaměstnanec", 90}.Picks("uboOrg_subId", "organisations", "ZamestVERBOS").ReadOnly(),
    ButtonColumn("BtnVyber", "Výběr"),
    EditColumn{"uboCislo", "Číslo", 70}.ReadOnly(),
    {"uboJmeno", "Příjmení a jméno", 170},
    EditColumn{"CZEMLook", "CZEM", 60}.Picks("ubo_czemKod", "countries", "czemKod;czemNazev"),
    {"uboCisp", "Cisp", 80},
    EditColumn{"LuzkoLook", "Ubyt.místo", 90}.Picks("ubo_ubpId", "beds", "Luzko"),
    {"uboDtOd", "Ubytován od"},
    {"uboDtDo", "Ubytován do"},
    EditColumn{"Aktualni", "Aktuální", 75}.ReadOnly(),
    {"uboZadost", "Čis.žádosti", 90},
    EditColumn{"uboSazba", "Sazba/den"}.Learns(),
    {"uboUbytPopl", "Poplatek", 75},
};

struct HostelColour {
    const char *key, *caption, *editor; // key of _GraphicInfo
};
// The order matters: the styles in colours_ use the same indexes, 0 for a building, 1 for a room,
// 2 for a free bed and 3 for a taken one.
constexpr HostelColour kColours[] = {{"137A77B1370841C9BC4D3DBC3D7CA419", "Budova", "cboBudova"},
    {"F43BB31C1D2043E199AE77BBC895F5AF", "Pokoj", "cboPokoj"}, {"0AFBA333FEAE49CDA02F728490467ED0", "Volné lůžko", "cboVolne"},
    {"05F629A8E5C449B3A1C15139223376C6", "Obsazené lůžko", "cboObsazene"}};
constexpr size_t kTakenBed = 3;

constexpr int kHostelSettings = 11; // their group
// MakeSettings reads and SaveRecord writes by this one table, so a setting added here is covered
// both ways once its editor exists in grpFaktury.
constexpr std::pair<int, const char*> kInvoiceSettings[] = {
    {11001, "edPoplatek"}, {11002, "edDPH"}, {11003, "edText1"}, {11004, "edText2"}};

constexpr const char* kNewNames[] = {"Lůžko č.", "Pokoj č.", "Budova č."}; // by level

}

// Residents

EditedGrid::Setup HostelResidents::GetSetup() const { return {"UbytovnaO", "VERBOS_ubOsoby", "uboId", kResidentColumns}; }
QString HostelResidents::GetSQL() const { return HostelResidentsSQL(); }

void HostelResidents::MakeLists()
{
    // The list names must match those in Picks above. RowSaved also asks for the beds by name.
    AddList("organisations", HostelOrganisationsSQL(), "subId");
    AddList("beds", HostelBedsSQL(), "ubpId");
}

// The flag belongs to the organisation chosen for the resident, not to the resident.
bool HostelResidents::IsEmployee(int record) const { return ValueAt(record, "ZamVERBOSLook").ToBool(); }

std::optional<QString> HostelResidents::GetLookupFilter(const QString& column) const
{
    // Whoever lives there today can only be given a free bed. For a stay that is over or still to
    // come, today's occupancy says nothing, so all beds are offered.
    return column == "LuzkoLook" && LivesThereToday(Rows()) ? QStringLiteral("Volna = 1") : QString();
}

bool HostelResidents::CheckBeforePost(DataSet& resident)
{
    // An empty text from CheckResident means the row may be saved; otherwise the text becomes the
    // refusal.
    const QString fault = CheckResident(resident);
    return fault.isEmpty() || Refuse(fault);
}

// A saved stay may take or free a bed, so the list behind the bed column is renewed before the
// screen is told. Delete calls this too, for the same reason.
void HostelResidents::RowSaved()
{
    EditedGrid::RowSaved();
    GetList("beds").Refresh();
    if (Changed) Changed();
}

// Lets the user pick a person from the register for a resident who is an employee. For other
// organisations the button does nothing.
void HostelResidents::ButtonPressed(const QString&)
{
    if (!IsEmployee(CurrentRecord())) return;
    TfwDataSet people("SELECT kdoEntityID, kdoOsCis, kdoInternalName, kdo_czemKod FROM kdOsoba WHERE 1=1" + VisiblePersonsCondition()
            + " ORDER BY kdoInternalName",
        {.keyField = "kdoEntityID", .editable = false});
    people.HideKeyField = false;
    people.Refresh();
    TfrmShdSelectGrid dialog;
    dialog.setWindowTitle(QStringLiteral("Výběr zaměstnance"));
    dialog.MultiSelect = false;
    dialog.srcVyber.SetDataSet(&people.GetDataSet());
    dialog.Columns = {{"kdoEntityID", "", true}, {"kdoOsCis", "Číslo"}, {"kdoInternalName", "Jméno"}};
    dialog.SetColumns();
    // The order of the tests matters: the row is put into editing only after a person was really
    // chosen, so a cancelled dialog leaves it unchanged.
    const bool isChosen = dialog.Execute() && !people.IsEmpty() && (Rows().IsEditing() || Rows().Edit());
    // Number, name and country are copied into the row beside the person's key, so the row holds
    // its own values of them.
    if (isChosen)
        for (const auto& [field, source] : {std::pair("uboOsoba_eitId", "kdoEntityID"), {"uboCislo", "kdoOsCis"},
                 {"uboJmeno", "kdoInternalName"}, {"ubo_czemKod", "kdo_czemKod"}})
            Rows().SetValue(field, people.GetDataSet().Value(source));
    dialog.srcVyber.SetDataSet(nullptr);
}

const TfwStyle* HostelResidents::StyleOf(int record, const TfwGridColumn&) const
{
    // Null means the usual look. The row is coloured only while the stay is current and a colour
    // has been set.
    return CurrentStyle && CurrentStyle->Color && ValueAt(record, "Aktualni").ToBool() ? CurrentStyle : nullptr;
}

void HostelResidents::Delete(const QStringList& residents)
{
    // The rows are deleted by a statement past the grid's data set, so the grid has to be read
    // again afterwards. RowSaved then renews the beds and the tree.
    GetDB().RunInTransaction([&] {
        GetDB().Run("DELETE FROM VERBOS_ubOsoby WHERE uboId IN (" + residents.join(',') + ')');
        return true;
    });
    Read();
    RowSaved();
}

// The screen

TfrmVERBOSUbytovna::~TfrmVERBOSUbytovna()
{
    delete residents_.GetGrid().data(); // they tell the screen, of which only the base would be left
    delete dtrPokoje_;
    // The source lets go of the rooms before the members are destroyed, so their order of
    // destruction does not matter.
    srcRooms_.SetDataSet(nullptr);
}

bool TfrmVERBOSUbytovna::InitForm(const TfwParams&)
{
    pages_ = new TfwPageControl(&Client());
    TfwTabSheet& residents = *AddSheet(*pages_, "tabOsoby", "Evidence ubytovaných");
    residents_.MakeGrid(residents);
    residents_.FwRows().AddAutoInc("VERBOS_ubOsoby", "uboId");
    residents_.Changed = [this] { ReadRooms(); };
    // This is a pointer into colours_, so colours loaded later by ReadColours reach the grid
    // without setting it again.
    residents_.CurrentStyle = &colours_[kTakenBed];
    Filled(residents).addWidget(residents_.GetGrid());
    MakeRooms(*AddSheet(*pages_, "tabPokoje", "Evidence pokojů"));
    MakeSettings(*AddSheet(*pages_, "tabParametry", "Paramerty"));
    Filled(Client()).addWidget(pages_);
    // The colours are also put into their editors, so the settings tab must have been made before
    // this call.
    ReadColours();
    RegisterGrids({residents_.GetGrid(), dtrPokoje_});
    dtrPokoje_->View().OptionsData.Editing = true;
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    pages_->OnChange = [this](TfwPageControl&) {
        Guarded([this] {
            // The array follows the order of the tabs, on which GetPage relies as well. The
            // settings have no grid, so the toolbar gets null there.
            ToolBar().SetGrid(std::array<QWidget*, 3>{residents_.GetGrid(), dtrPokoje_, nullptr}.at(GetPage()));
            UpdateToolbar();
        });
    };
    return true;
}

void TfrmVERBOSUbytovna::MakeRooms(QWidget& page)
{
    rooms_ = std::make_unique<TfwDataSet>(HostelRoomsSQL(), TfwDataSetOptions{.table = "VERBOS_ubPokoje", .keyField = "ubpId"});
    rooms_->HideKeyField = false;
    rooms_->PrepareFields();
    rooms_->AddAutoInc("VERBOS_ubPokoje", "ubpId");
    IfwDEO& rooms = rooms_->GetDataSet();
    rooms.setObjectName("dstUbytovnaP");
    // Fills a new place from newParent_, which must be set before the row is appended. Under a
    // room of level 1 the new row gets level 0 and the text \"Lůžko č.\". When no parent is found,
    // the row becomes a building.
    rooms.OnNewRecord = [this](DataSet& room) {
        const Variant above = GetDB().Value("SELECT ubpUroven FROM VERBOS_ubPokoje WHERE ubpId=@id", {{"id", newParent_}});
        const int level = above.IsNull() ? int(HostelLevel::Building) : int(above.ToInt()) - 1;
        room.SetValue("ubpParent_ubpId", newParent_.ToInt());
        room.SetValue("ubpUroven", level);
        // A level outside 0 to 2 has no name in kNewNames, so question marks are written instead
        // of reading past the table.
        room.SetValue("ubpPopis", level >= 0 && level < int(std::size(kNewNames)) ? kNewNames[level] : "?????");
        room.SetValue("ubpCislo", 0);
    };
    rooms_->BeforePostHook = [&rooms](DataSet& room) {
        // New rows start with number 0, so this stops only a number that the user has emptied.
        if (!room.Value("ubpCislo").IsNull()) return true;
        rooms.Refusal = QStringLiteral("Položka %1 musí být vyplněna!").arg("Číslo");
        return false;
    };
    // A place that other rows still refer to is kept, and the text says why. An empty text lets
    // the deletion go on.
    rooms.WhyKept = [&rooms] { return IsReferenced("ubpId", rooms.Value("ubpId")) ? QString(kIsReferenced) : QString(); };
    srcRooms_.SetDataSet(&rooms);

    dtrPokoje_ = new TfwDBTreeList(&page);
    dtrPokoje_->setObjectName("dtrPokoje");
    dtrPokoje_->Bind(&srcRooms_, "ubpId", "ubpParent_ubpId", 0);
    // Only the description and the number can be edited. The last three columns are technical, and
    // ActionNotify shows them to the built-in administrator alone.
    for (const auto& [field, caption, width, edited] :
        {std::tuple("ZnakC", "Druh", 70, false), {"ubpPopis", "Popis", 160, true}, {"ubpCislo", "Číslo", 70, true},
            {"uboJmeno", "Ubytovaný", 180, false}, {"OrgNazev", "Organizace", 180, false}, {"uboZadost", "Čis.žádosti", 100, false},
            {"ubpUroven", "Úroveň", 60, false}, {"ubpId", "Id", 60, false}, {"ubpParent_ubpId", "Nadřízený", 70, false}}) {
        TfwGridColumn& column = dtrPokoje_->CreateColumn(field);
        column.Caption = QString::fromUtf8(caption);
        column.Width = width;
        column.Options.Editing = edited;
    }
    dtrPokoje_->View().Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn* column) -> const TfwStyle* {
        const DataSet& rows = rooms_->GetDataSet();
        // The tree may ask for a style while the rows are closed or fewer than before, so the
        // index is checked before a value is read.
        if (record < 0 || !rows.Active() || record >= rows.RecordCount()) return nullptr;
        const auto level = HostelLevel(rows.ValueAt(record, rows.FieldByName("ubpUroven").Index()).ToInt());
        if (level == HostelLevel::Building) return &colours_[0];
        if (level == HostelLevel::Room) return &colours_[1];
        const bool isMark = column && column->FieldName() == "ZnakC"; // of a bed, the mark alone is coloured
        // A bed without a resident has a null uboId and takes style 2, free; with a resident it
        // takes style 3.
        return isMark ? &colours_[rows.ValueAt(record, rows.FieldByName("uboId").Index()).IsNull() ? kTakenBed - 1 : kTakenBed] : nullptr;
    };
    Filled(page).addWidget(dtrPokoje_);
}

// The editors here are not bound to a data set, so their values are put in by hand and written
// back by SaveRecord.
void TfrmVERBOSUbytovna::MakeSettings(QWidget& page)
{
    std::vector<Node> colours;
    for (const HostelColour& colour : kColours)
        colours.push_back(Edit("TfwColorComboBoxProperties", colour.editor, QString::fromUtf8(colour.caption)).Free());
    auto* const rows = new QVBoxLayout(&page);
    FormBuilder builder([](const QString&) { return nullptr; });
    rows->addWidget(builder.Build(Group("grpFaktury", "Podklady k fakturaci",
                                      {Money("edPoplatek", "Ubytovací poplatek").Free(), Number("edDPH", "Procento DPH").Free(),
                                          Text("edText1", "Text1").Free().Wide(), Text("edText2", "Text2").Free().Wide()}),
        &page));
    rows->addWidget(builder.Build(Group("grpBarvy", "Barvy", std::move(colours)), &page));
    rows->addStretch(1);
    // A control's full name is its group followed by its own name, such as grpFakturyedDPH.
    for (const auto& [code, editor] : kInvoiceSettings)
        RequireControl<CustomEdit>(page, QStringLiteral("grpFaktury") + editor).SetEditValue(GetApp().GetParam(kHostelSettings, code));
}

void TfrmVERBOSUbytovna::ReadColours()
{
    for (size_t i = 0; i < std::size(kColours); ++i) {
        const Variant colour = GetDB().Value("SELECT griBgdColor FROM _GraphicInfo WHERE griID=@key", {{"key", kColours[i].key}});
        // A colour that is null in the database leaves the style without one, and StyleOf then
        // falls back to the usual look.
        colours_[i] = {.Color = colour.IsNull() ? std::nullopt : std::optional(ColorFromValue(colour)), .TextColor = {}, .Bold = {}};
        if (i < kTakenBed - 1) colours_[i].Bold = true; // buildings and rooms
        RequireControl<CustomEdit>(*this, QStringLiteral("grpBarvy") + kColours[i].editor).SetEditValue(colour);
    }
}

void TfrmVERBOSUbytovna::ReadRooms()
{
    rooms_->Refresh();
    // Reading the rows again would otherwise leave it to the user to open the branches.
    dtrPokoje_->ExpandAll(true);
}

bool TfrmVERBOSUbytovna::ApplyCallParams(const TfwParams&, bool repeated)
{
    // The data are read at the first call only. Calling the open screen again keeps its rows and
    // the user's place in them.
    if (repeated) return true;
    residents_.Read();
    ReadRooms();
    return true;
}

void TfrmVERBOSUbytovna::FormClosing()
{
    if (!pages_) return;
    // Changes are settled while the data sets are still open; after closing there would be no row
    // left to save.
    CheckPendingChanges(false);
    residents_.FwRows().Close();
    rooms_->Close();
}

void TfrmVERBOSUbytovna::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if (name == "can_AfterLocalize" && dtrPokoje_)
        for (const char* const column : {"ubpUroven", "ubpId", "ubpParent_ubpId"})
            dtrPokoje_->GetColumnByFieldName(column)->SetVisible(GetApp().IsBuiltInAdmin());
}

TfrmVERBOSUbytovna::Page TfrmVERBOSUbytovna::GetPage() const { return Page(pages_->currentIndex()); }

QWidget& TfrmVERBOSUbytovna::FocusPanel() { return *pages_->currentWidget(); }

// Other organisations are chosen from the address book; an employee stays with the employer.
bool TfrmVERBOSUbytovna::PrepareCalledForm(FormCall& call)
{
    return !residents_.IsEmployee(residents_.CurrentRecord()) && TfwMDIForm::PrepareCalledForm(call);
}

bool TfrmVERBOSUbytovna::HasRoomsBelow() const { return dtrPokoje_->FocusedNode() && dtrPokoje_->FocusedNode().HasChildren(); }

// Adjusts the base's states to the tab. A child can be added only below a node higher than a bed,
// and a place with others below it can't be deleted. On the settings tab only saving remains.
void TfrmVERBOSUbytovna::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    if (!pages_) return;
    IfwAction& child = ToolBar().GetNewChildAction();
    child.SetVisible(true);
    const bool ofRooms = GetPage() == Rooms, hasNode = ofRooms && dtrPokoje_->FocusedNode();
    child.SetEnabled(hasNode && rooms_->GetDataSet().Value("ubpUroven").ToInt() > int(HostelLevel::Bed));
    if (ofRooms && HasRoomsBelow()) ToolBar().GetDeleteAction().SetEnabled(false);
    if (GetPage() != Settings) return;
    for (const char* const action : {"actNew", "actDelete", "actCancel"}) ToolBar().GetAction(action).SetEnabled(false);
    ToolBar().GetSaveAction().SetEnabled(IsEditable());
}

// The parent has to be noted before Append, because OnNewRecord reads it while the row is being
// made. Pending changes come first, so that a refused save stops the new row. The cursor ends on
// the number, which starts at 0.
void TfrmVERBOSUbytovna::AddRoom(const Variant& parent)
{
    if (!CheckPendingChanges(true)) return;
    newParent_ = parent;
    if (!rooms_->GetDataSet().Append()) return;
    dtrPokoje_->setFocus();
    dtrPokoje_->View().Controller.SetFocusedItem(dtrPokoje_->GetColumnByFieldName("ubpCislo"));
}

void TfrmVERBOSUbytovna::NewRecord()
{
    if (GetPage() == Rooms)
        AddRoom(rooms_->GetDataSet().IsEmpty() ? Variant() : rooms_->GetDataSet().Value("ubpParent_ubpId"));
    else if (GetPage() == Residents)
        TfwMDIForm::NewRecord();
}

void TfrmVERBOSUbytovna::NewChildRecord()
{
    if (GetPage() == Rooms && !rooms_->GetDataSet().IsEmpty()) AddRoom(rooms_->GetDataSet().Value("ubpId"));
}

void TfrmVERBOSUbytovna::SaveRecord()
{
    if (GetPage() != Settings) return TfwMDIForm::SaveRecord();
    // All typed values are posted before the first write, so one that is not accepted stops the
    // whole save.
    for (CustomEdit* const edit : DescendantsOf<CustomEdit>(FocusPanel()))
        if (!edit->PostEditValue()) return;
    // Invoice settings and colours are written in one transaction, so they are not saved by
    // halves.
    GetDB().RunInTransaction([&] {
        for (const auto& [code, editor] : kInvoiceSettings)
            GetApp().SetParam(kHostelSettings, code, RequireControl<CustomEdit>(*this, QStringLiteral("grpFaktury") + editor).EditValue());
        for (const HostelColour& colour : kColours)
            GetDB().Run("UPDATE _GraphicInfo SET griBgdColor=@colour WHERE griID=@key",
                {{"colour", RequireControl<CustomEdit>(*this, QStringLiteral("grpBarvy") + colour.editor).EditValue()},
                    {"key", colour.key}});
        return true;
    });
    // The styles are loaded again from what was just saved, so the lists use the new colours.
    ReadColours();
}

void TfrmVERBOSUbytovna::DeleteRecord()
{
    if (GetPage() == Settings) return;
    // The delete button is already disabled in this case, but the check is repeated for calls that
    // come another way.
    if (GetPage() == Rooms && HasRoomsBelow()) {
        FwMessageDlg(QStringLiteral("Nelze zrušit nadřízenou úroveň"), DialogType::Information);
        return;
    }
    // Only residents can be deleted several at a time. For fewer than two chosen rows, and for
    // places in the tree, the base deletes the current row.
    const QStringList chosen = GetPage() == Residents ? residents_.SelectedKeys() : QStringList();
    if (chosen.size() < 2) return TfwMDIForm::DeleteRecord();
    if (!residents_.ConfirmDeleteSelected()) return;
    const CursorGuard busy(CursorKind::Hourglass);
    residents_.Delete(chosen);
}
