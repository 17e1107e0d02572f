/*
 * Asks for the parameters of a payment export and runs a screen for the IFS link. The dialog hands
 * back a payment way and a due date, or nothing if it is cancelled. The screen has one page for
 * the items that define the link and one for the batches in the interface tables. A single item
 * list serves the types in turn: ChooseType changes its type, and the query, the columns and the
 * right to edit follow from that. One button does the work of the page in front, either creating a
 * definition or moving the batch numbering.
 */
#include "exports/screens/accounting_interface.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "controls/mask_edit.h"
#include "core/db.h"
#include "exports/screens/parts.h"
#include "forms/input_dialogs.h"
#include "payroll/monthly/choice_bar.h"
#include "shell/guard.h"
#include <QFormLayout>

namespace {

constexpr char kNoPaymentWay[] = "POLOŽKA NENALEZENA", kMissing[] = "??????????";
// Marks the header row of type D. Sides that can be picked lie below it, see GetLookupFilter.
constexpr int kHeader = 9; // ifsStrana
const TfwStyle kMissingStyle{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}};

// StranaLook and TypLook show names for the codes in ifsStrana and ifsPMItemType. ifsStrana thus
// stands here twice, as a number and as a name; FitToType shows the number for type Z and the name
// for type D, so the two do not appear together.
constexpr EditColumn kItemColumns[] = {
    Band("Položka IFS"),
    EditColumn{"ifsId", "Ident", 60}.Format("0").ReadOnly(),
    {"ifsItem", "Název", 200},
    EditColumn{"ifsStrana", "Pořadí", 70}.Format("0").ReadOnly(),
    EditColumn{"StranaLook", "Strana", 100}.Picks("ifsStrana", "sides", "cisPopis"),
    Band("Položka KORVAT"),
    EditColumn{"TypLook", "Typ", 130}.Picks("ifsPMItemType", "itemTypes", "cisPopis"),
    {"ifsPMItem", "Obsah", 260},
};
constexpr EditColumn kBatchColumns[] = {
    EditColumn{"EXECUTE_BATCH_ID", "Dávka", 70}.Format("0"),
    {"IS_IMPORT", "Import", 60},
    {"CREATED_DATE", "Vytvořena", 130},
    {"DESCRIPTION", "Popis", 230},
    {"SYSTEM_ID", "Systém", 90},
    {"SCHEMA_ID", "Schéma", 220},
    {"RowCnt", "Počet řádků", 90},
};

// Changes the display alone: an empty value is shown as question marks and stays empty in the
// data.
class TextOrMissing final : public TfwMaskEditProperties {
public:
    QString DisplayText(const Variant& value, const ValueContext& context) const override
    {
        return value.IsEmpty() ? QString::fromUtf8(kMissing) : TfwMaskEditProperties::DisplayText(value, context);
    }
};

}

// Payments

std::optional<IfsPayment> ShowIfsPaymentParams()
{
    // An empty result means the user cancelled. A payment that does come back has passed the
    // checks in accept().
    TfrmIfsPlatby dialog;
    return dialog.Execute() ? std::optional(dialog.Payment()) : std::nullopt;
}

TfrmIfsPlatby::TfrmIfsPlatby()
    : TfwModalForm("frmIfsPlatby")
{
    setWindowTitle(QStringLiteral("Parametry exportu"));
    const QStringList ways = IfsPaymentWays();
    auto* const rows = new QVBoxLayout(this);
    rows->setSizeConstraint(QLayout::SetFixedSize);
    auto* const fields = new QFormLayout;
    FormBuilder builder({});
    const auto add = [&](const char* caption, const Node& node) {
        auto* const edit = dynamic_cast<CustomEdit*>(builder.Build(node.Free(), this));
        edit->setMinimumWidth(fontMetrics().height() * 10);
        fields->addRow(QString::fromUtf8(caption), edit);
        return edit;
    };
    edtSplatnost_ = add("Datum splatnosti", Date("edtSplatnost", {}));
    cboZpusob_ = add("Způsob platby", Choice("cboZpusob", {}, ways));
    rows->addLayout(fields);
    // The day comes from the server, as it does in accept(), so a wrong clock on the workstation
    // cannot make the proposed date fail the check.
    edtSplatnost_->SetEditValue(GetDB().GetServerDay().Date());
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    TfwButton* const ok = AddButton(*buttons, *this, "btnExport", "&Export", [this] { accept(); });
    ok->setDefault(true);
    AddButton(*buttons, *this, "btnZavrit", "&Zavřít", [this] { reject(); });
    rows->addLayout(buttons);
    if (!ways.isEmpty()) {
        const QString last = LastIfsPaymentWay();
        // A single way is filled in at once. Among several the last one used is proposed if it is
        // still on offer: with A and B to choose from and C used last, the box stays empty, and
        // accept() then insists on a choice.
        cboZpusob_->SetEditValue(ways.size() == 1 ? ways[0] : ways.contains(last) ? last : QString());
        return;
    }
    cboZpusob_->SetEditValue(QString::fromUtf8(kNoPaymentWay));
    cboZpusob_->OwnProperties().Alignment = HorzAlign::Center;
    cboZpusob_->Style().Own = {.Color = {}, .TextColor = QColor(Qt::red), .Bold = true};
    cboZpusob_->UpdateAccessStyle();
    cboZpusob_->setEnabled(false);
    // The text set above is an ordinary value of the box, and accept() checks just that the way is
    // not empty. The disabled button keeps it from being taken for a payment way.
    ok->setEnabled(false);
}

IfsPayment TfrmIfsPlatby::Payment() const { return {cboZpusob_->EditValue().ToText(), edtSplatnost_->EditValue().ToDate()}; }

void TfrmIfsPlatby::accept()
{
    // Text still being typed is posted first, because Enter can press the default button while the
    // cursor is in a box. If a box refuses its text, the dialog stays open.
    if (!edtSplatnost_->PostEditValue() || !cboZpusob_->PostEditValue()) return;
    const IfsPayment payment = Payment();
    // A payment due today is accepted, one due yesterday is not.
    if (payment.way.trimmed().isEmpty() || !payment.due.isValid() || payment.due < GetDB().GetServerDay().Date())
        FwMessageDlg(QStringLiteral("Nejsou zadány povinné parametry"), DialogType::Warning);
    else
        TfwModalForm::accept();
}

// Items

EditedGrid::Setup InterfaceItems::GetSetup() const { return {"IfsParams", "ifsParams", "ifsId", kItemColumns}; }

QString InterfaceItems::GetSQL() const
{
    return QStringLiteral("SELECT * FROM ifsParams WHERE ifsParamType='%1' ORDER BY ifsId").arg(type);
}

void InterfaceItems::MakeLists()
{
    const QString list = QStringLiteral("SELECT cisNumKod, cisPopis FROM cisCisel WHERE cis_tcId=320 AND cisKod='%1' ORDER BY cisNumKod");
    AddList("sides", list.arg('S'), "cisNumKod");
    AddList("itemTypes", list.arg('H'), "cisNumKod");
}

// A header and flags come with the definition.
std::optional<QString> InterfaceItems::GetLookupFilter(const QString& column) const
{
    // With kHeader at 9 the sides on offer are those with cisNumKod<9, so no second header can be
    // picked; item types start at 1.
    return column == "StranaLook" ? QStringLiteral("cisNumKod<%1").arg(kHeader) : QStringLiteral("cisNumKod>0");
}

void InterfaceItems::FinishGrid()
{
    // Switches are kept as the texts True and False, and a row without a value looks unticked.
    auto tick = std::make_shared<TfwCheckBoxProperties>();
    tick->ValueChecked = Variant("True");
    tick->ValueUnchecked = Variant("False");
    tick->NullStyle = NullStyle::Unchecked;
    // The properties are chosen cell by cell: ifsPMItem gets a tick box in a switch row, while
    // ifsItem stays text. The handler holds both objects through its captures, so the plain
    // pointers it returns stay valid as long as the column keeps the handler.
    for (const char* const name : {"ifsItem", "ifsPMItem"})
        FindItem(name)->OnGetProperties = [this, tick, text = std::make_shared<TextOrMissing>()](
                                              TfwGridColumn& column, int record) -> EditProperties* {
            if (column.FieldName() == "ifsItem" || !IsSwitch(record)) return text.get();
            return tick.get();
        };
    FitToType();
}

void InterfaceItems::FitToType()
{
    HideColumns({"StranaLook"}, type != "D");
    HideColumns({"TypLook"}, !IsTypedHere());
    HideColumns({"ifsStrana"}, type != "Z");
}

bool InterfaceItems::IsHeader(int record) const { return type == "D" && ValueAt(record, "ifsStrana").ToInt() == kHeader; }

bool InterfaceItems::IsSwitch(int record) const
{
    // In type Z each row is a switch, in type S just the three names below, in whatever case they
    // are written; other types have none.
    if (type != "S") return type == "Z";
    const QString name = ValueAt(record, "ifsItem").ToText().toUpper();
    return name == "UCTO" || name == "PLATBY" || name == "ZAMEST";
}

FieldUse InterfaceItems::UseOf(const QString& field, int record) const
{
    // The content can be edited in any row. Another field needs a type whose items are typed here
    // and a row that is not the header, and ifsStrana needs type D as well. In the header of type
    // D the content is therefore the one thing that can be changed.
    const bool isTyped = field == "ifsPMItem" || (IsTypedHere() && !IsHeader(record) && (field != "ifsStrana" || type == "D"));
    return isTyped ? FieldUse::Edited : FieldUse::Shown;
}

// Goes with TextOrMissing: where that shows question marks for an empty value, this makes them
// red.
const TfwStyle* InterfaceItems::StyleOf(int record, const TfwGridColumn& column) const
{
    const bool isText = column.FieldName() == "ifsItem" || column.FieldName() == "ifsPMItem";
    return isText && ValueAt(record, column.FieldName().toUtf8().constData()).IsEmpty() ? &kMissingStyle : nullptr;
}

void InterfaceItems::InitNewRow(DataSet& row)
{
    // GetSQL filters by ifsParamType, so a row without the type would be missing after the next
    // read. Side 0 keeps a new row from counting as a header.
    row.SetValue("ifsParamType", type);
    row.SetValue("ifsPMItemType", 1);
    row.SetValue("ifsStrana", 0);
}

bool InterfaceItems::CheckBeforePost(DataSet& row)
{
    if (!RequireValues({"ifsItem", "ifsPMItem"})) return false;
    // A row gets its key when it is first saved, one above the highest in the table: 42 if that is
    // 41. A row that has a key keeps it.
    if (row.Value("ifsId").IsNull()) row.SetValue("ifsId", GetDB().GetMaxInt("ifsParams", "ifsId") + 1);
    return true;
}

QString InterfaceItems::WhyKept() const
{
    // A text returned here is the reason against deleting. The header has to go last: with three
    // more items the count is 4 and it stays, alone the count is 1 and it may go.
    return IsHeader(CurrentRecord()) && CountIfsItems(type) > 1 ? QStringLiteral("Definici položky 'záhlaví' nelze zrušit.") : QString();
}

// Batches

EditedGrid::Setup InterfaceBatches::GetSetup() const { return {"IfsDavky", "ie_execute_batch_tab", "EXECUTE_BATCH_ID", kBatchColumns}; }

QString InterfaceBatches::GetSQL() const
{
    // The LEFT JOIN keeps batches that have no lines; their schema and row count are empty. Lines
    // are counted per schema, so a batch with 10 lines in one schema and 5 in another gives two
    // rows, 10 and 5. The highest batch number comes first.
    return QStringLiteral(
        "SELECT B.EXECUTE_BATCH_ID, B.IS_IMPORT, B.CREATED_DATE, B.DESCRIPTION, B.SYSTEM_ID, L.SCHEMA_ID, L.RowCnt FROM "
        "ie_execute_batch_tab B LEFT JOIN (SELECT EXECUTE_BATCH_ID, SCHEMA_ID, COUNT(*) AS RowCnt FROM ie_data_line_tab "
        "GROUP BY EXECUTE_BATCH_ID, SCHEMA_ID) L ON B.EXECUTE_BATCH_ID=L.EXECUTE_BATCH_ID ORDER BY EXECUTE_BATCH_ID DESC");
}

// The screen

TfrmIfsParams::~TfrmIfsParams()
{
    // The casts give both pointers one type, which a braced list in a for loop needs.
    for (EditedGrid* const list : {static_cast<EditedGrid*>(&items_), static_cast<EditedGrid*>(&batches_)})
        delete list->GetGrid().data(); // they tell the screen, which is gone
}

bool TfrmIfsParams::InitForm(const TfwParams&)
{
    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcIfs");
    Filled(Client()).addWidget(pages_);
    TfwTabSheet& definition = *AddSheet(*pages_, "tabDefinice", "Definice vazby");
    types_ = new TfwTabControl(&definition);
    types_->setObjectName("tbcTypy");
    QStringList captions;
    for (const IfsDefinition& one : IfsDefinitions()) captions.append(QString::fromUtf8(one.caption));
    types_->SetTabs(captions);
    // Attached after the tabs are set, so filling them does not run ChooseType.
    types_->OnChange = [this](TfwTabControl& tabs) { Guarded([&] { ChooseType(tabs.TabIndex()); }); };
    Filled(definition).addWidget(types_);
    TfwTabSheet& batches = *AddSheet(*pages_, "tabPrevody", "Přehled převodů");
    // Makes the layout of this page, which the loop below reaches through layout(); the other page
    // got its layout along with the type tabs.
    Filled(batches);
    for (const auto& [page, list] : {std::pair(&definition, static_cast<EditedGrid*>(&items_)), {&batches, &batches_}}) {
        list->MakeGrid(*page);
        page->layout()->addWidget(list->GetGrid());
        RegisterGrids({list->GetGrid()});
    }
    items_.FinishGrid();
    // Batches are listed here but not added or deleted by hand.
    batches_.FwRows().InsertForbidden = batches_.FwRows().DeleteForbidden = true;
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };

    ChoiceBar bar(Client(), {});
    auto* const function = new QWidget(&Client());
    Filled(*function);
    // The caption stays empty until PageChanged sets the one for the page in front.
    btnFunkce_ = AddButton(*static_cast<QBoxLayout*>(function->layout()), *this, "btnFunkce", {}, [this] { RunFunction(); });
    btnFunkce_->setAutoDefault(true); // Enter presses it
    bar.Add(*function);
    bar.Finish();
    return true;
}

bool TfrmIfsParams::ApplyCallParams(const TfwParams&, bool repeated)
{
    // The items are read here, as PageChanged reads nothing but the batches, and those again at
    // each visit to their page.
    if (!repeated) items_.Read();
    return true;
}

void TfrmIfsParams::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    // The first page is in front from the start, with no change to report, so the toolbar and the
    // caption of the button are set by calling this directly.
    PageChanged();
    if (items_.Rows().IsEmpty())
        btnFunkce_->setFocus();
    else
        items_.GetGrid()->setFocus(); // not the tabs
}

bool TfrmIfsParams::ShowsBatches() const { return pages_->currentIndex() > 0; }

void TfrmIfsParams::PageChanged()
{
    if (ShowsBatches()) batches_.Read();
    ToolBar().SetActive(true);
    ToolBar().SetGrid(ShowsBatches() ? batches_.GetGrid() : items_.GetGrid());
    btnFunkce_->setText(ShowsBatches() ? QStringLiteral("Synchronizace dávek") : QStringLiteral("Založit novou definici"));
    UpdateToolbar();
}

void TfrmIfsParams::ChooseType(int index)
{
    // The tabs were made from IfsDefinitions() in the same order, so a tab index also finds its
    // definition.
    const QString chosen = QString::fromUtf8(IfsDefinitions()[size_t(index)].type);
    if (chosen == items_.type) return;
    if (!CheckPendingChanges(true)) {
        // The tab has already moved, so it is turned back to the type still shown. If that leads
        // here again, the comparison above ends it.
        const auto shown = std::ranges::find_if(IfsDefinitions(), [this](const IfsDefinition& one) { return items_.type == one.type; });
        types_->SetTabIndex(int(shown - IfsDefinitions().begin()));
        return;
    }
    // The type has to be set first: FitToType chooses the columns by it, and Read builds its query
    // from it.
    items_.type = chosen;
    items_.FitToType();
    items_.Read();
    UpdateToolbar();
}

void TfrmIfsParams::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    const bool isEditable = IsEditable() && !ShowsBatches();
    for (const char* const name : {"actNew", "actSave", "actCancel", "actDelete"}) ToolBar().GetAction(name).SetVisible(!ShowsBatches());
    if (!isEditable || !items_.CanAdd()) ToolBar().GetNewAction().SetEnabled(false);
    // On the batches page the button needs at least one batch, as there is otherwise no numbering
    // to bring into line; on the other page the right to edit is enough.
    btnFunkce_->setEnabled(IsEditable() && (!ShowsBatches() || !batches_.Rows().IsEmpty()));
}

void TfrmIfsParams::RunFunction()
{
    if (!CheckPendingChanges(true)) return;
    if (ShowsBatches())
        MoveNumbering();
    else
        CreateDefinition();
    UpdateToolbar();
}

void TfrmIfsParams::CreateDefinition()
{
    const IfsDefinition& shown = IfsDefinitions()[size_t(types_->TabIndex())];
    const bool isFirst = CountIfsItems() == 0;
    // The question comes when this type already has items. If there are items of other types
    // alone, the definition is created at once.
    if (!isFirst && CountIfsItems(shown.type) > 0
        && !ConfirmRisk(FillText("Definice %s je již založena. Založit znovu ?", {QString::fromUtf8(shown.subject)})))
        return;
    // While there are no items at all, no type is named; later it is the type of the tab in front.
    CreateIfsDefinition(isFirst ? QString() : QString::fromUtf8(shown.type));
    items_.Read();
    items_.GetGrid()->setFocus();
}

void TfrmIfsParams::MoveNumbering()
{
    // The next batch number is the proposal, which the user may overwrite; cancelling leaves the
    // numbering alone. The list is read again after a move, while the other two outcomes end with
    // a message.
    int number = NextIfsBatchId();
    if (!InputIntDlg(QStringLiteral("Synchronizace dávek"), QStringLiteral("Zadejte číslo fiktivní dávky"), number)) return;
    switch (MoveIfsNumbering(number)) {
    case BatchNumbering::Fits: FwMessageDlg(QStringLiteral("Dávky jsou v souladu"), DialogType::Information); break;
    case BatchNumbering::Taken: FwMessageDlg(QStringLiteral("Zadané číslo dávky již existuje"), DialogType::Information); break;
    case BatchNumbering::Moved: batches_.Read(); break;
    }
}
