/*
 * Translates between the controls of a window and the keys of its stored description. PartLister
 * walks the widgets and gives each described part a key and a caption; NamedParts indexes objects
 * by name, and its Find leads from a key back to the object. The key functions split a name into
 * parent and field and Find joins them again, so a change to one side needs the same change on the
 * other. PartLister also uses the index to pair labels with controls.
 */
#include "forms/named_parts.h"
#include "controls/chart_view.h"
#include "controls/control_data.h"
#include "controls/label_edit.h"
#include "controls/lists.h"
#include "controls/org_chart.h"
#include "controls/pivot_grid.h"
#include "controls/tree_list.h"
#include "forms/config_form.h"
#include "forms/control_metadata.h"
#include "forms/edit_form.h"
#include "forms/entity_extender.h"
#include <QLabel>
#include <QTabBar>
#include <QToolBar>
#include <functional>

namespace {

constexpr QLatin1StringView kLabel("lbl"), kQtOwn("qt_");

bool IsSame(const QString& one, const QString& other) { return one.compare(other, Qt::CaseInsensitive) == 0; }

// Goes depth first, each level before those below it. The level passed in isn't called itself.
void ForEachLevel(TfwGridLevel& above, const std::function<void(TfwGridLevel&)>& call)
{
    for (int i = 0; i < above.Count(); ++i) {
        call(above.Items(i));
        ForEachLevel(above.Items(i), call);
    }
}

// Lists whose columns or fields are described one by one.
bool ShowsColumns(QWidget* control)
{
    // Charts and organization charts are lists too, but they go on as single controls.
    return MakeListControl(control) && !dynamic_cast<TfwDBChart*>(control) && !dynamic_cast<TfwOrgChart*>(control);
}

bool IsLabel(const QObject& part) { return dynamic_cast<const TfwCustomLabel*>(&part) || qobject_cast<const QLabel*>(&part); }

// A part that fails this test gets no entry, yet Walk still looks inside it.
bool CanBeDescribed(const QWidget& part)
{
    return dynamic_cast<const IfwControlAccess*>(&part) || dynamic_cast<const TfwTabSheet*>(&part)
        || dynamic_cast<const TfwGroupBox*>(&part) || qobject_cast<const QAbstractButton*>(&part) || IsLabel(part);
}

// Has no description here: it belongs to another form or to none, or is described by rows of its own.
bool StandsApart(const QWidget& part)
{
    // Walk skips such a part with everything in it, and IsPartOf stops at it on the way up. Both
    // must use the same test.
    return part.isWindow() || dynamic_cast<const TfwEditForm*>(&part) || dynamic_cast<const TfwMDIForm*>(&part)
        || dynamic_cast<const TfwConfigPage*>(&part) || dynamic_cast<const TfwEntityExtender*>(&part)
        || qobject_cast<const QToolBar*>(&part) || qobject_cast<const QTabBar*>(&part);
}

// "grpAdresaadrMisto" on grpAdresa is its adrMisto.
ControlKey KeyOfControl(const QWidget& form, const QWidget& control)
{
    const QString name = control.objectName();
    // Unnamed parents, such as plain layout widgets, are passed over.
    const QWidget* parent = control.parentWidget();
    while (parent && parent != &form && parent->objectName().isEmpty()) parent = parent->parentWidget();
    const QString above = parent && parent != &form ? parent->objectName() : QString();
    // The name must be longer than the prefix, or the field would be empty. A control "adrMisto"
    // on grpAdresa doesn't start with it and keeps its whole name as the field.
    if (!above.isEmpty() && name.size() > above.size() && name.startsWith(above, Qt::CaseInsensitive))
        return {.parentForm = above, .fieldName = name.mid(above.size())};
    return {.fieldName = name};
}

ControlKey KeyOfColumn(const TfwGridColumn& column)
{
    const QString name = column.objectName(), field = column.FieldName();
    // Column "grdOsobyJmeno" with field "Jmeno" gives list "grdOsoby". The minimum keeps the cut
    // within the name: a field longer than the name leaves the list empty, and the whole name
    // becomes the key.
    const QString list = name.chopped(std::min(field.size(), name.size()));
    if (!field.isEmpty() && !list.isEmpty() && name.endsWith(field, Qt::CaseInsensitive)) return {.parentGrid = list, .fieldName = field};
    return {.fieldName = name};
}

class PartLister {
public:
    explicit PartLister(const QWidget& form)
        : form_(form)
        , names_(form)
    {
        Walk(form);
        // Labels come after all other parts. "lblMesto" is left out if something is named "Mesto",
        // because its text already serves there as the caption. A label called just "lbl" looks up
        // an empty name, which is never indexed, so it is listed.
        for (const QWidget* label : labels_) {
            const QString name = label->objectName();
            if (!name.startsWith(kLabel) || !names_[name.mid(kLabel.size())]) Add(KeyOfControl(form_, *label), DescribedCaption(*label));
        }
    }
    // Moves the list out, so it can be taken once.
    std::vector<DescribedPart> Take() { return std::move(parts_); }

private:
    void Walk(const QWidget& above)
    {
        for (QObject* const child : above.children()) {
            auto* const part = qobject_cast<QWidget*>(child);
            if (!part || StandsApart(*part)) continue;
            // A list is entered only through its columns, fields, bands and levels; its inner
            // widgets aren't walked.
            if (ShowsColumns(part)) {
                AddList(*part);
                continue;
            }
            // Qt names inner widgets this way, for example the viewport of a scroll area. They get
            // no entry, but their children are still visited.
            const bool isNamed = !part->objectName().isEmpty() && !part->objectName().startsWith(kQtOwn);
            if (isNamed && IsLabel(*part)) {
                if (GetControlFieldName(part).isEmpty()) labels_.push_back(part); // else it shows data
            } else if (isNamed && CanBeDescribed(*part))
                AddControl(*part);
            // An editor is one part, whatever widgets it is made of.
            if (!dynamic_cast<CustomEdit*>(part)) Walk(*part);
        }
    }

    void AddControl(const QWidget& control)
    {
        // Control "Mesto" takes its caption from "lblMesto" and its own only without such a label.
        const QObject* const label = names_[kLabel + control.objectName()];
        Add(KeyOfControl(form_, control), DescribedCaption(label ? *label : control));
    }

    void AddList(QWidget& list)
    {
        if (auto* const pivot = dynamic_cast<TfwDBPivotGrid*>(&list))
            for (int i = 0; i < pivot->Data.FieldCount(); ++i)
                if (const TfwPivotField& field = pivot->Data.Fields(i); !field.Hidden())
                    Add({.parentGrid = list.objectName(), .fieldName = field.objectName()}, DescribedCaption(field));
        for (const TfwGridView* view : MakeListControl(&list)->GetViews()) {
            for (int i = 0; i < view->ItemCount(); ++i)
                if (const TfwGridColumn& column = view->Items(i); !column.Hidden()) Add(KeyOfColumn(column), DescribedCaption(column));
            // A band is known by its view and number, as in "viewOsoby_Band_0", so a view without
            // a name can't describe its bands. Hidden bands are skipped but counted, so the
            // numbers of the others don't shift.
            if (view->GetKind() != TfwGridView::Kind::Banded || view->objectName().isEmpty()) continue;
            for (int band = 0; band < view->Bands.Count(); ++band)
                if (view->Bands.Items(band).Visible())
                    Add({.fieldName = BandName(view->objectName(), band)}, view->Bands.Items(band).Caption());
        }
        if (auto* const grid = dynamic_cast<TfwGrid*>(&list))
            ForEachLevel(grid->Levels(), [this](const TfwGridLevel& level) {
                // A level without a view shows nothing of its own and is left out.
                if (level.GridView()) Add({.fieldName = level.objectName()}, level.Caption);
            });
    }

    void Add(const ControlKey& key, const QString& caption)
    {
        // Of parts with equal keys the first keeps its caption. Parts without a field name are
        // dropped.
        const auto isKnown = [&](const DescribedPart& part) { return part.key == key; };
        if (!key.fieldName.isEmpty() && std::none_of(parts_.begin(), parts_.end(), isKnown)) parts_.push_back({key, caption});
    }

    const QWidget& form_;
    const NamedParts names_;
    std::vector<DescribedPart> parts_;
    std::vector<const QWidget*> labels_;
};

}

bool ControlKey::operator==(const ControlKey& other) const
{
    // All three pieces count: parentGrid "a" with field "x" differs from parentForm "a" with field
    // "x", though Find joins both to "ax".
    return IsSame(fieldName, other.fieldName) && IsSame(parentGrid, other.parentGrid) && IsSame(parentForm, other.parentForm);
}

QString BandName(const QString& view, int band) { return view + "_Band_" + QString::number(band); }

NamedParts::NamedParts(const QWidget& form)
{
    for (QObject* part : DescendantsOf<QObject>(form)) {
        Add(part, part->objectName());
        const std::unique_ptr<ListControl> list = MakeListControl(qobject_cast<QWidget*>(part));
        if (!list) continue;
        for (TfwGridView* view : list->GetViews()) {
            Add(view, view->objectName());
            for (int i = 0; i < view->ItemCount(); ++i) Add(&view->Items(i), view->Items(i).objectName());
        }
        if (auto* const grid = dynamic_cast<TfwGrid*>(part))
            ForEachLevel(grid->Levels(), [this](TfwGridLevel& level) { Add(&level, level.objectName()); });
        // Field "fldRok" of "pvtObrat" is indexed as "pvtObratfldRok", the name that Find joins
        // from parentGrid and fieldName.
        if (auto* const pivot = dynamic_cast<TfwDBPivotGrid*>(part))
            for (int i = 0; i < pivot->Data.FieldCount(); ++i)
                Add(&pivot->Data.Fields(i), pivot->objectName() + pivot->Data.Fields(i).objectName());
    }
}

void NamedParts::Add(QObject* part, const QString& name)
{
    // Lower case here must match the lookup in operator[]. The index doesn't own the objects, so
    // it holds only as long as they live.
    if (!name.isEmpty() && !parts_.contains(name.toLower())) parts_.insert(name.toLower(), part);
}

// A part that is a form of its own names its controls by itself.
QObject* NamedParts::Find(const ControlKey& key) const
{
    // For parentForm "grpAdresa" and field "adrMisto" this looks for "adrMisto" inside grpAdresa
    // first, then for "grpAdresaadrMisto" on the whole form, which undoes KeyOfControl. Each such
    // search builds a new index of the inner part.
    if (!key.parentForm.isEmpty())
        if (const auto* const part = qobject_cast<QWidget*>((*this)[key.parentForm]))
            if (QObject* const control = NamedParts(*part)[key.fieldName]) return control;
    return (*this)[(key.parentForm.isEmpty() ? key.parentGrid : key.parentForm) + key.fieldName];
}

bool IsPartOf(const QWidget& form, const QObject& part)
{
    // The climb starts at the parent, so an embedded form is itself part of the outer one while
    // its contents aren't. Reaching the top without meeting the form gives false.
    const QObject* above = part.parent();
    for (; above && above != &form; above = above->parent())
        if (const auto* const widget = qobject_cast<const QWidget*>(above); widget && StandsApart(*widget)) return false;
    return above;
}

std::vector<DescribedPart> ListDescribedParts(const QWidget& form) { return PartLister(form).Take(); }
