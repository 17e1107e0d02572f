#include "reports/designer/designer_window.h"
#include "base/formats.h"
#include "controls/roomy_rows.h"
#include "core/app.h"
#include "core/pump.h"
#include "core/services.h"
#include "core/tools.h"
#include "forms/forms.h"
#include "forms/mdi_form.h"
#include "reports/designer/element_text.h"
#include "reports/designer/field_tree.h"
#include "reports/designer/properties_panel.h"
#include "reports/manager/catalogue.h"
#include "reports/manager/layout_storage.h"
#include "reports/manager/report_definitions.h"
#include "reports/printing/page_view.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include "shell/main_form.h"
#include <QApplication>
#include <QClipboard>
#include <QCloseEvent>
#include <QLabel>
#include <QMenuBar>
#include <QScreen>
#include <QSpinBox>
#include <QSplitter>
#include <QStackedWidget>
#include <QStatusBar>
#include <QToolBar>
#include <QTreeWidget>

namespace {

constexpr int kPath = Qt::UserRole;
constexpr char kSettings[] = "Designer";

QString SettingsFile() // of the user, beside his other settings
{
    const QString file = GetApp().GetUserIniFile();
    return file.left(file.lastIndexOf('.')) + "_rpt.ini";
}

struct ElementKind {
    const char *kind, *action, *picture, *values; // what a new one has: "Key=Value;..."
    double width, height;
};
constexpr ElementKind kElementKinds[] = {
    {"Text", "actAddText", "designText", "Text=Text", 3000, 336},
    {"Rich", "actAddRich", "designRich", "Text=Text", 6000, 900},
    {"Line", "actAddLine", "designLine", "", 6000, 0},
    {"Box", "actAddBox", "designBox", "", 4000, 1000},
    {"Check", "actAddCheck", "designCheck", "Text=[true]", 336, 336},
    {"Image", "actAddImage", "designImage", "Text=", 3000, 2000},
    {"Code", "actAddCode", "designCode", "Text=123456;Code=QR", 2000, 2000},
};

LayoutNode NewElement(const ElementKind& kind)
{
    LayoutNode element{kind.kind, kind.kind, {}, {}};
    for (const QString& value : QString(kind.values).split(';', Qt::SkipEmptyParts))
        element.values.insert(value.section('=', 0, 0), value.section('=', 1));
    return element;
}

QVariant PathValue(const NodePath& path)
{
    QVariantList numbers;
    for (const int number : path) numbers.append(number);
    return numbers;
}

NodePath PathOf(const QTreeWidgetItem& item)
{
    NodePath path;
    for (const QVariant& number : item.data(0, kPath).toList()) path.push_back(number.toInt());
    return path;
}

}

TfrmReportDesigner::TfrmReportDesigner(DesignedReport report)
    : report_(std::move(report))
    , document_(report_.layout)
    , samples_(report_.data->sets, report_.data->program)
{
    setObjectName("frmReportDesigner");
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_QuitOnClose, false); // the main window ends the program
    setWindowIcon(GetPicture("korvat"));
    setWindowTitle(InLanguage("Návrhář sestav", "Report designer") + " – " + report_.title + "[*]");
    resize(QSize(1400, 950).boundedTo(screen()->availableSize() - QSize(0, 30)));
    ArrangeParts();
    RestorePlacement();
    AddActions();
    AddMenus();
    AddToolBar();
    constexpr int kSmallest = 80, kWhole = 100, kRoom = 50;
    const double page = PaperSize(document_.Layout().values.value("Paper")).width() / 2540 * logicalDpiX();
    SetZoom(std::clamp(int((middle_->width() - kRoom) / page * 20) * 5, kSmallest, kWhole)); // its whole width, if letters can be read
    document_.OnChanged = [this] { Refresh(); };
    document_.Select({NodePath()});
    Refresh();
    view_->setFocus();
    if (auto* const main = dynamic_cast<QObject*>(GetMainFormIntf())) { // what isn't saved keeps the program open
        main->installEventFilter(this);
        connect(main, &QObject::destroyed, this, [this] { delete this; });
    }
}

TfrmReportDesigner::~TfrmReportDesigner() { document_.OnChanged = {}; }

void TfrmReportDesigner::ArrangeParts()
{
    auto* const parts = sides_ = new QSplitter(this);
    parts->setChildrenCollapsible(false);
    auto* const left = left_ = new QSplitter(Qt::Vertical, parts);
    left->setChildrenCollapsible(false);
    tree_ = new QTreeWidget(left);
    tree_->setObjectName("partsTree");
    tree_->setHeaderLabel(InLanguage("Části sestavy", "Parts of the report"));
    tree_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    fields_ = MakeFields(left);

    middle_ = new QStackedWidget(parts);
    view_ = new TfwLayoutView(document_, samples_, middle_);
    view_->SetShowsValues(report_.data->code != "xNoData"); // else there are none
    printed_ = new TfwPageView(middle_);
    middle_->addWidget(view_);
    middle_->addWidget(printed_);
    properties_ = new PropertiesPanel(document_, report_.data->sets, parts);
    properties_->OnEditText = [this] { // by a button in the editor that is handed over
        Later(this, [this] {
            Guarded([this] {
                if (TakeInput()) EditText();
            });
        });
    };
    const int side = std::min(250, width() / 4), more = std::min(300, width() / 4);
    parts->setSizes({side, width() - side - more, more});
    parts->setStretchFactor(0, 0);
    parts->setStretchFactor(1, 1);
    parts->setStretchFactor(2, 0);
    setCentralWidget(parts);
    middle_->resize(width() - side - more, height());
    tree_->setItemDelegate(new RoomyRows(tree_));
    tree_->setIconSize({16, 16});
    status_ = new QLabel;
    statusBar()->addWidget(status_, 1);

    view_->OnEdit = [this] { Guarded([this] { EditText(); }); };
    view_->OnPlace = [this](const QString& text) { status_->setText(text); };
    view_->OnZoom = [this] { SetZoom(view_->Zoom()); };
    view_->OnDropField = [this](const QString& field, const NodePath& band, QPointF place) {
        Guarded([&] {
            const ReportFieldInfo info = FindReportField(report_.data->sets, field);
            if (info.caption.isEmpty())
                document_.Insert({"Strana", "Text", {{"Text", '[' + field + ']'}}, {}}, band, QRectF(place, QSizeF(1500, 336)));
            else
                document_.InsertField(info.name, info.heading, info.isNumber, band, place);
            activateWindow();
            view_->setFocus();
        });
    };
    connect(tree_, &QTreeWidget::itemSelectionChanged, this, [this] {
        if (isRefreshing_) return;
        std::vector<NodePath> paths;
        for (const QTreeWidgetItem* item : tree_->selectedItems()) paths.push_back(PathOf(*item));
        document_.Select(paths);
        view_->ShowSelected();
    });
    connect(tree_, &QTreeWidget::itemActivated, this, [this] { Guarded([this] { EditText(); }); });
}

FieldTree* TfrmReportDesigner::MakeFields(QWidget* parent)
{
    auto* const fields = new FieldTree(report_.data->sets, FieldTree::Offers::Fields, parent);
    fields->setHeaderHidden(false);
    fields->setHeaderLabel(InLanguage("Data: přetáhněte je na stránku", "Data: drag them onto the page"));
    fields->OnChosen = [this] { Guarded([this] { InsertChosenField(); }); };
    return fields;
}

void TfrmReportDesigner::RenameSet(const QString& from, const QString& to)
{
    const auto rename = [&](QString& name) {
        const bool isIt = name.compare(from, Qt::CaseInsensitive) == 0;
        if (isIt) name = to;
        return isIt;
    };
    bool isUsed = false;
    for (ReportSet& set : report_.data->sets) {
        isUsed |= rename(set.name);
        rename(set.master);
    }
    if (!isUsed) return;
    RenameSetInLayout(report_.original, from, to);
    report_.stored = ReadStoredLayout(report_.repID);
    FieldTree* const before = std::exchange(fields_, MakeFields(nullptr));
    left_->replaceWidget(left_->indexOf(before), fields_);
    delete before;
    document_.Follow([&](LayoutNode& layout) { RenameSetInLayout(layout, from, to); });
}

// Actions

QAction* TfrmReportDesigner::Add(
    const char* name, const QString& text, const char* picture, const QKeySequence& key, std::function<void()> run)
{
    auto* const action = new QAction(GetPicture(picture), text, this);
    action->setObjectName(name);
    action->setShortcut(key);
    const QString hint = QString(text).remove('&');
    action->setToolTip(key.isEmpty() ? hint : hint + " (" + key.toString(QKeySequence::NativeText) + ')');
    connect(action, &QAction::triggered, this, [this, run = std::move(run)] {
        Guarded([&] {
            if (TakeInput()) run();
        });
    });
    actions_[name] = action;
    addAction(action);
    return action;
}

void TfrmReportDesigner::OnPage(std::initializer_list<QAction*> actions)
{
    for (QAction* action : actions) {
        removeAction(action);
        action->setShortcutContext(Qt::WidgetShortcut);
        view_->addAction(action);
        tree_->addAction(action);
    }
}

void TfrmReportDesigner::AddActions()
{
    Add("actSave", InLanguage("&Uložit", "&Save"), "actSave", QKeySequence::Save, [this] { Save(); });
    Add("actPreview", InLanguage("&Náhled stránek", "&Preview of pages"), "actGridPreview", Qt::Key_F9, [this] {
        ShowPages(actions_["actPreview"]->isChecked());
    })->setCheckable(true);
    Add("actClose", InLanguage("&Zavřít", "&Close"), "actExit", QKeySequence("Ctrl+W"), [this] { close(); });
    designing_ = {
        Add("actUndo", InLanguage("&Zpět", "&Undo"), "actEditUndo", QKeySequence("Ctrl+Z"), [this] { document_.Undo(); }),
        Add("actRedo", InLanguage("Z&novu", "&Redo"), "redo", QKeySequence("Ctrl+Y"), [this] { document_.Redo(); }),
        Add("actText", InLanguage("&Text prvku...", "&Text of the element..."), "actEdit", Qt::Key_F2, [this] { EditText(); }),
        Add("actSum", InLanguage("&Součet", "&Sum"), "designSum", QKeySequence("Ctrl+Shift+S"), [this] { document_.AddSums(); }),
        Add("actEarlier", InLanguage("Posunout &výš", "Move &up"), "sortUp", QKeySequence("Ctrl+PgUp"),
            [this] { document_.MoveInOrder(-1); }),
        Add("actLater", InLanguage("Posunout &níž", "Move &down"), "sortDown", QKeySequence("Ctrl+PgDown"),
            [this] { document_.MoveInOrder(1); }),
    };
    const auto copy = [this] {
        const QString copied = document_.CopySelected();
        if (!copied.isEmpty()) QApplication::clipboard()->setText(copied);
        return !copied.isEmpty();
    };
    const auto cut = [this, copy] {
        if (copy()) document_.DeleteSelected();
    };
    const std::initializer_list<QAction*> page{Add("actCut", InLanguage("Vyjmou&t", "Cu&t"), "actEditCut", QKeySequence::Cut, cut),
        Add("actCopy", InLanguage("&Kopírovat", "&Copy"), "actEditCopy", QKeySequence::Copy, copy),
        Add("actPaste", InLanguage("&Vložit", "&Paste"), "actEditPaste", QKeySequence::Paste,
            [this] { document_.Paste(QApplication::clipboard()->text()); }),
        Add("actDelete", InLanguage("&Odstranit", "&Delete"), "actDelete", QKeySequence::Delete, [this] { document_.DeleteSelected(); }),
        Add("actSelectAll", InLanguage("Vybr&at vše", "Select &all"), "actEditSelectAll", QKeySequence::SelectAll, [this] {
            document_.Select(document_.ElementsIn({-1e6, -1e6, 1e7, 1e7}));
        })};
    OnPage(page);
    for (const char* name : {"actText", "actSum"}) view_->addAction(actions_[name]);
    view_->setContextMenuPolicy(Qt::ActionsContextMenu);
    designing_.insert(designing_.end(), page);
    for (const ElementKind& kind : kElementKinds)
        designing_.push_back(Add(kind.action, PartCaption(kind.kind), kind.picture, {}, [this, &kind] {
            InsertElement(NewElement(kind), {kind.width, kind.height});
        }));
    using Edge = LayoutDocument::Edge;
    for (const auto& [name, text, picture, edge] :
        {std::tuple("actAlignLeft", InLanguage("Zarovnat &vlevo", "Align &left edges"), "designLeft", Edge::Left),
            {"actAlignRight", InLanguage("Zarovnat v&pravo", "Align &right edges"), "designRight", Edge::Right},
            {"actAlignTop", InLanguage("Zarovnat &nahoru", "Align &top edges"), "designTop", Edge::Top},
            {"actAlignBottom", InLanguage("Zarovnat &dolů", "Align &bottom edges"), "", Edge::Bottom},
            {"actSameWidth", InLanguage("Stejná šíř&ka", "Same &width"), "designWidth", Edge::Width},
            {"actSameHeight", InLanguage("Stejná &výška", "Same &height"), "", Edge::Height}})
        designing_.push_back(Add(name, text, picture, {}, [this, edge = edge] { document_.Align(edge); }));
    QAction* const values = Add("actValues", InLanguage("&Hodnoty místo názvů polí", "&Values in place of names"), "views", Qt::Key_F8,
        [this] { view_->SetShowsValues(actions_["actValues"]->isChecked()); });
    values->setCheckable(true);
    values->setChecked(view_->ShowsValues());
    designing_.push_back(values);
    Add("actZoomIn", InLanguage("Z&většit", "Zoom &in"), "zoomPage", QKeySequence::ZoomIn, [this] { SetZoom(percentage_->value() + 10); });
    Add("actZoomOut", InLanguage("Z&menšit", "Zoom &out"), "", QKeySequence::ZoomOut, [this] { SetZoom(percentage_->value() - 10); });
    Add("actNextPart", InLanguage("&Další část okna", "&Next part of the window"), "", Qt::Key_F6, [this] {
        const std::vector<QWidget*> parts{middle_->currentWidget(), properties_, tree_, fields_};
        const auto now = std::find_if(parts.begin(), parts.end(),
            [](QWidget* part) { return part == QApplication::focusWidget() || part->isAncestorOf(QApplication::focusWidget()); });
        QWidget* const next = now == parts.end() || now + 1 == parts.end() ? parts.front() : *(now + 1);
        (next == properties_ && properties_->Site() ? static_cast<QWidget*>(properties_->Site()) : next)->setFocus(Qt::ShortcutFocusReason);
    });
}

void TfrmReportDesigner::AddMenus()
{
    const auto add = [this](const QString& caption, std::initializer_list<const char*> names) {
        QMenu* const menu = menuBar()->addMenu(caption);
        for (const char* name : names) {
            if (*name)
                menu->addAction(actions_.at(name));
            else
                menu->addSeparator();
        }
        return menu;
    };
    add(InLanguage("&Soubor", "&File"), {"actSave", "actPreview", "", "actClose"});
    add(InLanguage("Úpr&avy", "&Edit"),
        {"actUndo", "actRedo", "", "actCut", "actCopy", "actPaste", "actDelete", "", "actSelectAll", "actText"});
    QMenu* const insert = add(InLanguage("&Vložit", "&Insert"),
        {"actAddText", "actAddRich", "actAddLine", "actAddBox", "actAddCheck", "actAddImage", "actAddCode", "", "actSum", ""});
    lists_ = insert->addMenu(InLanguage("&Seznam záznamů", "&List of records"));
    for (const ReportSet& set : report_.data->sets)
        lists_->addAction(set.name, this, [this, name = set.name] { Guarded([&] { document_.AddList(name); }); });
    bands_ = insert->addMenu(InLanguage("&Pás", "&Band"));
    connect(bands_, &QMenu::aboutToShow, this, [this] {
        bands_->clear();
        const QString list = document_.Selected().empty() ? QString() : document_.ListOf(document_.Selected().front());
        const auto offer = [this](const LayoutNode& parent) {
            for (const QString& kind : BandKindsOf(parent))
                bands_->addAction(PartCaption(kind), this, [this, kind] { Guarded([&] { document_.AddBand(kind); }); });
        };
        if (!list.isEmpty()) {
            bands_->addSection(list);
            offer({{}, "List", {}, {}});
        }
        bands_->addSection(PartCaption("FwReport"));
        offer(document_.Layout());
    });
    add(InLanguage("U&spořádat", "&Arrange"),
        {"actAlignLeft", "actAlignRight", "actAlignTop", "actAlignBottom", "", "actSameWidth", "actSameHeight", "", "actEarlier",
            "actLater"});
    add(InLanguage("&Zobrazit", "Vie&w"), {"actValues", "", "actZoomIn", "actZoomOut", "", "actNextPart"});
}

void TfrmReportDesigner::AddToolBar()
{
    QToolBar* const bar = addToolBar(QString());
    bar->setMovable(false);
    bar->setContextMenuPolicy(Qt::PreventContextMenu);
    for (const char* name : {"actSave", "", "actUndo", "actRedo", "", "actCut", "actCopy", "actPaste", "actDelete", "", "actAddText",
             "actAddRich", "actAddLine", "actAddBox", "actAddCheck", "actAddImage", "actAddCode", "", "actSum", "", "actAlignLeft",
             "actAlignRight", "actAlignTop", "actSameWidth", "", "actValues", "actPreview", ""}) {
        if (!*name) {
            bar->addSeparator();
            continue;
        }
        bar->addAction(actions_.at(name));
        bar->widgetForAction(actions_.at(name))->setObjectName(QString(name).replace("act", "btn"));
    }
    percentage_ = new QSpinBox;
    percentage_->setObjectName("edtZoom");
    percentage_->setRange(50, 300);
    percentage_->setSingleStep(10);
    percentage_->setSuffix(" %");
    percentage_->setValue(100);
    percentage_->setKeyboardTracking(false);
    percentage_->setMinimumWidth(60);
    connect(percentage_, &QSpinBox::valueChanged, this, [this](int value) { SetZoom(value); });
    bar->addWidget(percentage_);
}

void TfrmReportDesigner::SetZoom(int percentage)
{
    if (view_->Zoom() != percentage) view_->SetZoom(percentage);
    printed_->SetZoomPercentage(view_->Zoom());
    const QSignalBlocker quiet(percentage_);
    percentage_->setValue(view_->Zoom());
}

// What is shown

void TfrmReportDesigner::Refresh()
{
    isRefreshing_ = true;
    view_->Refresh();
    if (!(shown_ == document_.Layout())) FillTree();
    SelectInTree();
    properties_->Refresh();
    status_->clear();
    view_->TellPlace();
    ShowActions();
    isRefreshing_ = false;
}

void TfrmReportDesigner::FillTree()
{
    shown_ = document_.Layout();
    std::map<NodePath, bool> wasExpanded;
    for (const auto& [path, item] : parts_) wasExpanded[path] = item->isExpanded();
    tree_->setUpdatesEnabled(false);
    tree_->clear();
    parts_.clear();
    auto* const top = new QTreeWidgetItem(tree_, {PartCaption("FwReport")});
    top->setData(0, kPath, QVariantList());
    FillBranch(shown_, {}, top);
    for (const auto& [path, item] : parts_) {
        const auto known = wasExpanded.find(path);
        item->setExpanded(known == wasExpanded.end() ? path.size() < 2 : known->second);
    }
    tree_->setUpdatesEnabled(true);
}

void TfrmReportDesigner::FillBranch(const LayoutNode& node, const NodePath& path, QTreeWidgetItem* parent)
{
    parts_[path] = parent;
    std::vector<int> order = PrintedOrder(node);
    for (int i = 0; IsBand(node) && i < int(node.children.size()); ++i) order.push_back(i);
    for (const int i : order) {
        const LayoutNode& child = node.children[size_t(i)];
        NodePath inner = path;
        inner.push_back(i);
        const bool isElement = IsElement(child);
        const QString kind = PartCaption(child.kind);
        auto* const item = new QTreeWidgetItem(parent,
            {isElement                     ? child.name
                    : child.kind == "List" ? kind + ' ' + child.values.value("Data")
                                           : kind});
        item->setData(0, kPath, PathValue(inner));
        if (isElement) {
            item->setToolTip(0, child.values.value("Text").left(100));
            for (const ElementKind& known : kElementKinds)
                if (child.kind == QLatin1StringView(known.kind)) item->setIcon(0, GetPicture(known.picture));
        }
        FillBranch(child, inner, item);
    }
}

void TfrmReportDesigner::SelectInTree()
{
    tree_->clearSelection();
    for (const NodePath& path : document_.Selected()) {
        const auto item = parts_.find(path);
        if (item == parts_.end()) continue;
        if (path == document_.Selected().front()) {
            tree_->setCurrentItem(item->second, 0, QItemSelectionModel::NoUpdate);
            tree_->scrollToItem(item->second);
        }
        item->second->setSelected(true);
    }
}

void TfrmReportDesigner::ShowActions()
{
    const bool designs = middle_->currentWidget() == view_;
    for (QAction* action : designing_) action->setEnabled(designs);
    for (QWidget* part : {static_cast<QWidget*>(tree_), static_cast<QWidget*>(fields_), static_cast<QWidget*>(properties_)})
        part->setEnabled(designs);
    lists_->setEnabled(designs);
    bands_->setEnabled(designs);
    setWindowModified(document_.IsModified());
    const auto step = [&](const char* name, bool can, const QString& text, const QString& what) {
        actions_[name]->setEnabled(designs && can);
        actions_[name]->setText(what.isEmpty() ? text : text + ": " + what);
    };
    step("actUndo", document_.CanUndo(), InLanguage("&Zpět", "&Undo"), document_.UndoName());
    step("actRedo", document_.CanRedo(), InLanguage("Z&novu", "&Redo"), document_.RedoName());
    const std::vector<NodePath> elements = document_.SelectedElements();
    const auto enable = [&](std::initializer_list<const char*> names, bool can) {
        for (const char* name : names) actions_[name]->setEnabled(designs && can);
    };
    enable({"actCut", "actCopy"}, !elements.empty());
    enable({"actText"}, elements.size() == 1 && document_.At(elements[0]).kind != "Line" && document_.At(elements[0]).kind != "Box");
    enable({"actDelete", "actEarlier", "actLater"}, !document_.Selected().empty() && !document_.Selected()[0].empty());
    enable({"actSum"}, document_.CanAddSums());
    enable({"actAlignLeft", "actAlignRight", "actAlignTop", "actAlignBottom", "actSameWidth", "actSameHeight"}, elements.size() > 1);
}

// What is done

void TfrmReportDesigner::InsertElement(const LayoutNode& element, QSizeF size)
{
    document_.Insert(element, {}, QRectF(QPointF(), size));
    view_->ShowSelected();
    view_->setFocus();
}

void TfrmReportDesigner::InsertChosenField()
{
    view_->OnDropField(fields_->Text(), {}, {0, 0});
    view_->ShowSelected();
}

void TfrmReportDesigner::EditText()
{
    const std::vector<NodePath> elements = document_.SelectedElements();
    if (elements.size() != 1 || !actions_["actText"]->isEnabled()) return;
    LayoutNode element = document_.At(elements[0]);
    if (EditElementText(element, report_.data->sets, samples_, this)) document_.SetValue("Text", element.values.value("Text"));
}

void TfrmReportDesigner::ShowPages(bool shown)
{
    actions_["actPreview"]->setChecked(false); // unless all goes well
    printed_->SetPages(nullptr);
    if (shown) {
        const CursorGuard busy(CursorKind::Hourglass);
        pages_ = Compose(document_.Layout(), report_.data->sets, false, report_.data->program);
        printed_->SetPages(&pages_);
        printed_->SetZoomPercentage(view_->Zoom());
        status_->setText(InLanguage("Stran: %1", "Pages: %1").arg(pages_.pages.size()));
    }
    actions_["actPreview"]->setChecked(shown);
    middle_->setCurrentWidget(shown ? static_cast<QWidget*>(printed_) : view_);
    middle_->currentWidget()->setFocus();
    ShowActions();
}

bool TfrmReportDesigner::Save()
{
    const QByteArray there = ReadStoredLayout(report_.repID);
    if (there != report_.stored || (!there.isEmpty() && StoredLayout(there).isEmpty())) {
        const QString question = !StoredLayout(there).isEmpty()
            ? InLanguage("Vzhled sestavy mezitím změnil někdo jiný. Chcete jeho změny nahradit?",
                "Somebody else has changed the layout meanwhile. Do you want to replace his changes?")
            : InLanguage("Sestava má uložený vzhled z jiného programu. Chcete ho nahradit?",
                "The report has a layout of another program. Do you want to replace it?");
        if (!ConfirmRisk(question)) return false;
    }
    {
        const CursorGuard busy(CursorKind::Hourglass);
        SaveLayout(report_.repID, document_.Layout(), report_.language, there, report_.original, document_.RenamedSinceSaved());
        report_.stored = ReadStoredLayout(report_.repID);
        document_.SetSaved();
    }
    ShowActions();
    status_->setText(InLanguage("Uloženo", "Saved"));
    if (auto* const administration = GetForms() ? dynamic_cast<TfwMDIForm*>(GetForms()->FindOpenForm("frmRepMan")) : nullptr)
        administration->ActionNotify("RefreshModified", report_.repID);
    return true;
}

// Place and closing

void TfrmReportDesigner::RestorePlacement()
{
    const auto read = [](const char* name) {
        return QByteArray::fromBase64(GetTools().ReadIniValue(kSettings, name, QString(), SettingsFile()).ToText().toLatin1());
    };
    if (const QByteArray place = read("Window"); !place.isEmpty()) restoreGeometry(place);
    if (const QByteArray parts = read("Parts"); !parts.isEmpty()) sides_->restoreState(parts);
    if (const QByteArray left = read("Left"); !left.isEmpty()) left_->restoreState(left);
}

void TfrmReportDesigner::StorePlacement() const
{
    const auto text = [](const QByteArray& state) { return Variant(QString::fromLatin1(state.toBase64())); };
    GetTools().WriteIniValues(kSettings,
        {{"Window", text(saveGeometry())}, {"Parts", text(sides_->saveState())}, {"Left", text(left_->saveState())}}, IniErrors::Ignore,
        SettingsFile());
}

// What is being typed among the properties belongs to the layout too.
bool TfrmReportDesigner::TakeInput() const { return properties_->Site()->HandOverInput(); }

bool TfrmReportDesigner::MayClose()
{
    if (!TakeInput()) return false;
    if (!document_.IsModified()) return true;
    raise();
    activateWindow();
    const DialogResult answer = FwMessageDlgDef(
        QStringLiteral("Přejete si uložit změny?"), DialogType::Confirmation, mbYesNoCancel, windowTitle().remove("[*]")); // of several
    return answer == DialogResult::No || (answer == DialogResult::Yes && Save());
}

void TfrmReportDesigner::closeEvent(QCloseEvent* event)
{
    event->ignore();
    Guarded([&] {
        if (!MayClose()) return;
        event->accept();
        StorePlacement();
    });
}

bool TfrmReportDesigner::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() != QEvent::Close || !isVisible() || close()) return QMainWindow::eventFilter(watched, event);
    event->ignore();
    return true;
}
