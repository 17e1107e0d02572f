/*
 * Turns a tree of nodes into finished widgets. Nodes are values whose setters return altered
 * copies, so calls can be chained and a description reused. The builder walks the tree: pages and
 * groups recurse, while fields and controls are created, configured, bound and placed in a grid
 * with two label-and-field pairs to a row. During the walk it collects the grids and the widest
 * label on each side, and evens them out once at the end of Build, so that groups built together
 * line up.
 */
#include "controls/form_builder.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/edit_kinds.h"
#include "controls/label_edit.h"
#include "controls/lists.h"
#include "controls/page_control.h"
#include <QGridLayout>
#include <QVBoxLayout>

namespace {
constexpr int kColumns = 5; // label, field, gap, label, field
constexpr int kGapColumn = 2;
constexpr int kLabelGap = 10; // between a label and its field
// Not a property of any editor but a marker in the settings list: Configure catches it and looks
// its value up as a data source name.
constexpr char kListProperty[] = "list source";
}

// Nodes

Node::Node(Kind kind, QString className, QString name, QString caption, std::vector<Node> children)
    : kind_(kind)
    , class_(std::move(className))
    , name_(std::move(name))
    , caption_(std::move(caption))
    , children_(std::move(children))
{
}

Node Node::Changed(const std::function<void(Node&)>& change) const
{
    Node copy = *this;
    change(copy);
    return copy;
}

Node Node::Set(const QString& property, const Variant& value) const
{
    // Settings are appended and later applied in this order, so the last one for a name wins:
    // Whole(...) followed by Set("DecimalPlaces", 1) ends with 1, not 0.
    return Changed([&](Node& n) { n.settings_.emplace_back(property, value); });
}
Node Node::Hidden() const
{
    return Changed([](Node& n) { n.access_ &= ~faVisible; });
}
Node Node::ReadOnly() const
{
    return Changed([](Node& n) { n.access_ |= faReadOnly; });
}
Node Node::Mandatory() const
{
    return Changed([](Node& n) { n.access_ |= faMandatory; });
}
Node Node::Free() const
{
    return Changed([](Node& n) { n.free_ = true; });
}
Node Node::Wide(int lines) const
{
    return Changed([&](Node& n) { n.wideLines_ = lines; });
}
Node Node::Source(const QString& dataSource) const
{
    return Changed([&](Node& n) { n.source_ = dataSource; });
}
Node Node::Hint(const QString& text) const
{
    return Changed([&](Node& n) { n.hint_ = text; });
}
Node Node::With(std::function<void(QWidget&)> setUp) const
{
    return Changed([&](Node& n) { n.setUps_.push_back(setUp); });
}

Node Page(const QString& name, const QString& caption, std::vector<Node> children)
{
    return {Node::Kind::Page, "TfwTabSheet", name, caption, std::move(children)};
}
Node Group(const QString& name, const QString& caption, std::vector<Node> children)
{
    return {Node::Kind::Group, "TfwGroupBox", name, caption, std::move(children)};
}
Node Edit(const QString& propertiesClass, const QString& field, const QString& caption)
{
    return {Node::Kind::Field, propertiesClass, field, caption};
}
Node Control(const QString& controlClass, const QString& name, const QString& caption)
{
    return {Node::Kind::Control, controlClass, name, caption};
}
Node Text(const QString& field, const QString& caption) { return Edit("TfwMaskEditProperties", field, caption); }
Node Number(const QString& field, const QString& caption, int decimals)
{
    return Edit("TfwNumberEditProperties", field, caption).Set("DecimalPlaces", decimals);
}
Node Money(const QString& field, const QString& caption)
{
    return Number(field, caption).Format(",0.00").Set("UseThousandSeparator", true);
}
Node Whole(const QString& field, const QString& caption) { return Number(field, caption, 0); }
Node Date(const QString& field, const QString& caption) { return Edit("TfwDateEditProperties", field, caption); }
Node Time(const QString& field, const QString& caption) { return Edit("TfwTimeEditProperties", field, caption); }
Node Check(const QString& field, const QString& caption) { return Edit("TfwCheckBoxProperties", field, caption); }
Node Notes(const QString& field, const QString& caption, int lines) { return Edit("TfwMemoProperties", field, caption).Wide(lines); }

Node Choice(const QString& field, const QString& caption, const QStringList& items)
{
    // The items are captured by value because this runs only during the build, when the caller's
    // list may be gone.
    return Edit("TfwComboBoxProperties", field, caption).With([items](QWidget& control) {
        auto& properties = dynamic_cast<TfwCustomComboBox&>(control).GetProperties();
        properties.Items = std::vector<ComboItem>(items.begin(), items.end());
        properties.DropDownListStyle = DropDownStyle::EditFixedList;
    });
}

Node Lookup(const QString& field, const QString& caption, const QString& list, const QString& keyField, const QString& listFields)
{
    return Edit("TfwLookupComboBoxProperties", field, caption)
        .Set(kListProperty, list)
        .Set("KeyFieldNames", keyField)
        .Set("ListFieldNames", listFields);
}

Node Button(const QString& name, const QString& caption, std::function<void()> click)
{
    return Control("TfwButton", name, caption).With([click](QWidget& control) {
        // The control is also the context object, so the connection ends when the control is
        // destroyed.
        QObject::connect(&dynamic_cast<TfwButton&>(control), &QPushButton::clicked, &control, click);
    });
}

// Building

QWidget* FormBuilder::Build(const Node& node, QWidget* parent)
{
    // A single control gets no group prefix, no label and no grid, so there is nothing to align
    // afterwards.
    if (node.kind_ != Node::Kind::Page && node.kind_ != Node::Kind::Group) return MakeControl(node, parent, {});
    QWidget* container = BuildContainer(node, parent, {});
    AlignLabels();
    return container;
}

void FormBuilder::AddPages(const std::vector<Node>& pages, TfwPageControl& control)
{
    // Each page goes through its own Build, so labels line up within a page but not from one page
    // to the next.
    for (const Node& page : pages) Build(page, &control);
}

void FormBuilder::AlignLabels()
{
    for (QGridLayout* grid : grids_) {
        // Side 0 has its labels in column 0, side 1 in column 3. With a widest left label of 80
        // pixels, column 0 becomes at least 90 wide in every collected grid.
        for (const int side : {0, 1}) grid->setColumnMinimumWidth(side * (kGapColumn + 1), labelWidths_[side] + kLabelGap);
    }
    // The next Build must measure afresh and must not touch these grids, whose forms may be
    // deleted by then.
    grids_.clear();
    labelWidths_ = {};
}

QWidget* FormBuilder::BuildContainer(const Node& node, QWidget* parent, Place place)
{
    // Place came by value, so a source or group name set here reaches the nodes below but not the
    // siblings of this one.
    if (!node.source_.isEmpty()) place.source = node.source_;
    QWidget* container = nullptr;
    if (node.kind_ == Node::Kind::Page) {
        auto* sheet = new TfwTabSheet(parent);
        sheet->SetCaption(node.caption_);
        sheet->SetTabVisible(node.access_ & faVisible);
        container = sheet;
    } else {
        auto* group = new TfwGroupBox(parent);
        group->SetCaption(node.caption_);
        group->setVisible(node.access_ & faVisible);
        // Replaces the outer name instead of extending it: controls in a nested group bear only
        // the innermost group's name.
        place.group = node.name_;
        container = group;
    }
    container->setObjectName(node.name_);
    // The children come before the set-up functions, so those can already find and change what
    // stands inside.
    Fill(node.children_, node.kind_ == Node::Kind::Page ? (new PageArea(container))->widget() : container, place);
    for (const auto& setUp : node.setUps_) setUp(*container);
    return container;
}

void FormBuilder::Fill(const std::vector<Node>& children, QWidget* parent, const Place& place)
{
    const int unit = parent->fontMetrics().height();
    auto* column = new QVBoxLayout(parent);
    const bool group = dynamic_cast<TfwGroupBox*>(parent);
    column->setContentsMargins(group ? 0 : unit, group ? 0 : unit, group ? 0 : unit, group ? 0 : unit);
    column->setSpacing(unit);
    TfwPageControl* tabs = nullptr; // pages within this one
    QGridLayout* grid = nullptr; // of the fields since the last group
    int row = 0, side = 0;
    for (const Node& child : children) {
        if (child.kind_ == Node::Kind::Page) {
            // All pages directly below this parent share one tab control, made at the first of
            // them; the stretch of 1 gives it the spare height.
            if (!tabs) column->addWidget(tabs = new TfwPageControl(parent), 1);
            BuildContainer(child, tabs, place);
            // Fields that follow start a new grid below, which keeps the controls in the order of
            // the description.
            grid = nullptr;
            continue;
        }
        if (child.kind_ == Node::Kind::Group) {
            column->addWidget(BuildContainer(child, parent, place));
            grid = nullptr;
            continue;
        }
        if (!grid) {
            grid = new QGridLayout;
            grid->setHorizontalSpacing(0); // the grid would leave it out round the empty column
            grid->setVerticalSpacing(5);
            grid->setColumnMinimumWidth(kGapColumn, unit + kLabelGap);
            grids_.push_back(grid);
            // Both field columns take equal shares of spare width, while the label columns keep to
            // their minimum.
            grid->setColumnStretch(1, 1);
            grid->setColumnStretch(kColumns - 1, 1);
            column->addLayout(grid);
            row = side = 0;
        }
        QWidget* control = MakeControl(child, parent, place);
        const bool shown = child.access_ & faVisible;
        const bool wide = child.wideLines_ > 0;
        // A wide control needs a row of its own: if the left pair is already taken, it moves down
        // and the right half stays empty.
        if (wide && side == 1) {
            ++row;
            side = 0;
        }
        const int from = side * (kGapColumn + 1);
        // Check boxes show their caption themselves, as do buttons, so only the remaining fields
        // get a label.
        const bool captioned = child.kind_ == Node::Kind::Field && !dynamic_cast<TfwCustomCheckBox*>(control);
        if (captioned) {
            auto* label = new TfwLabel(parent);
            label->setObjectName("lbl" + control->objectName());
            label->SetCaption(child.caption_);
            label->SetBuddy(control);
            // The label follows the control's visibility alone; read-only or mandatory flags are
            // not passed on.
            label->SetAccess(shown ? faVisible : 0);
            labelWidths_[side] = std::max(labelWidths_[side], label->sizeHint().width());
            grid->addWidget(label, row, from, wide && child.wideLines_ > 1 ? Qt::AlignTop : Qt::Alignment());
        }
        // With a font height of 16, three lines give 16 * 3 + 10 = 58 pixels.
        if (wide && child.wideLines_ > 1) control->setFixedHeight(unit * child.wideLines_ + 10);
        if (wide)
            control->setSizePolicy(
                QSizePolicy::MinimumExpanding, control->sizePolicy().verticalPolicy()); // as wide as in a column, at least
        const bool button = dynamic_cast<QAbstractButton*>(control);
        const bool alone = child.kind_ == Node::Kind::Control && !button; // takes the label's place too
        // A normal field on the right has from 3, so it fills column 4 alone. A wide field spans
        // columns 1 to 4, a lone control on the left 0 to 1, and a wide lone control 0 to 4.
        const int last = wide ? kColumns - 1 : from + 1, first = alone ? from : from + 1;
        grid->addWidget(control, row, first, 1, last - first + 1, button ? Qt::AlignLeft : Qt::Alignment());
        // The hidden control is in the grid already, but row and side stay as they are, so the
        // next child is put in the same cells.
        if (!shown) continue; // keeps no place free
        // Must run before side changes. A left field keeps the row and moves to side 1; a right or
        // wide one goes to the next row at side 0.
        row += wide || side == 1;
        side = wide ? 0 : 1 - side;
    }
    // Without tabs to take the spare height, the stretch keeps the content at the top of the page.
    if (!group && !tabs) column->addStretch(1);
}

QWidget* FormBuilder::MakeControl(const Node& node, QWidget* parent, const Place& place)
{
    const EditKind* kind = node.kind_ == Node::Kind::Field ? FindEditKind(node.class_) : nullptr;
    const bool bound = kind && !node.free_ && kind->createBound;
    // A field whose class is no known edit kind is still tried as a control class; the error comes
    // only when both fail. A kind without a bound version gets its free one.
    QWidget* control = kind ? (bound ? kind->createBound : kind->createFree)(parent) : CreateControl(node.class_, parent);
    if (!control) throw Error(QString("Neznámá třída ovládacího prvku „%1“.").arg(node.class_));
    control->setObjectName(place.group + node.name_);
    control->setToolTip(node.hint_);
    if (auto* edit = dynamic_cast<CustomEdit*>(control)) Configure(node, *edit, place);
    if (auto* check = dynamic_cast<TfwCustomCheckBox*>(control)) check->SetCaption(node.caption_);
    if (auto* button = dynamic_cast<QAbstractButton*>(control)) button->setText(node.caption_);
    if (auto* access = dynamic_cast<IfwControlAccess*>(control)) access->SetAccess(node.access_);
    // Runs last, so a set-up function can override the settings, caption and access given above.
    for (const auto& setUp : node.setUps_) setUp(*control);
    return control;
}

void FormBuilder::Configure(const Node& node, CustomEdit& edit, const Place& place)
{
    edit.SetStyle(MandatoryStyle);
    edit.FieldCaption = node.caption_;
    EditProperties& properties = edit.OwnProperties();
    for (const auto& [name, value] : node.settings_) {
        if (name == kListProperty) {
            dynamic_cast<LookupProperties&>(properties).ListSource = QPointer<DataSource>(sources_(value.ToText()));
            continue;
        }
        NamedProperty* property = properties.Find(name);
        // A value that the property refuses ends in the same error as an unknown name.
        if (!property || !property->Set(value)) throw Error(QString("%1 nemá vlastnost „%2“.").arg(properties.ClassName(), name));
    }
    // The node's own source wins over the one inherited from its containers; if both are empty,
    // the empty name asks for the form's own. Binding follows the settings, so the editor meets
    // its data already configured.
    if (!node.free_ && node.kind_ == Node::Kind::Field)
        edit.BindTo(sources_(node.source_.isEmpty() ? place.source : node.source_), node.name_);
}

QWidget* FindControl(const QWidget& form, const QString& name)
{
    // Searches all levels below the form and returns the first match; the form itself is not
    // considered.
    for (QWidget* control : form.findChildren<QWidget*>()) {
        if (control->objectName().compare(name, Qt::CaseInsensitive) == 0) return control;
    }
    return nullptr;
}

void ThrowMissingControl(const QWidget& form, const QString& name)
{
    throw Error(QStringLiteral("Na formuláři %1 chybí prvek „%2“.").arg(form.objectName(), name));
}
