// A form is a table: nodes say what stands on it, the builder makes, names, binds and lays out the controls.
//
//   Node PersonPage()
//   {
//       return Page("tabOsobniUdaje", "Osobní údaje", {
//           Group("grpZaklUdaje", "Základní údaje", {
//               Text("kdoOsCis", "Osobní číslo").Max(7),
//               Date("kdoDatNar", "Dt. narození"),
//               Check("kdoVojak", "Voják").Hidden() }) });
//   }
//
// A control bears its group's name and its field's name in one ("grpZaklUdajekdoOsCis"), its label "lbl" before that; this is
// how stored captions and rights find them.
#pragma once
#include "controls/custom_edit.h"
#include "controls/lookup_edit.h"
#include <array>

class QGridLayout;
class TfwPageControl;

class Node {
public:
    enum class Kind { Page, Group, Field, Control };
    Node(Kind kind, QString className, QString name, QString caption, std::vector<Node> children = {});

    Node Max(int letters) const { return Set("MaxLength", letters); }
    Node Format(const QString& pattern) const { return Set("DisplayFormat", pattern); }
    Node Mask(const QString& mask) const { return Set("EditMask", mask); }
    Node Set(const QString& property, const Variant& value) const;
    Node Hidden() const;
    Node ReadOnly() const;
    Node Mandatory() const;
    Node Free() const; // not bound to a field
    Node Wide(int lines = 1) const; // takes the whole row
    Node Source(const QString& dataSource) const; // another than the form's; for all below it
    Node Hint(const QString& text) const;
    Node With(std::function<void(QWidget&)> setUp) const; // the rest: events, items; after binding

private:
    friend class FormBuilder;
    Node Changed(const std::function<void(Node&)>& change) const;
    Kind kind_;
    QString class_, name_, caption_, source_, hint_;
    std::vector<Node> children_;
    std::vector<std::pair<QString, Variant>> settings_;
    std::vector<std::function<void(QWidget&)>> setUps_;
    AccessFlags access_ = FwDefaultAccess;
    int wideLines_ = 0; // 0: one pair of two in the row
    bool free_ = false;
};

Node Page(const QString& name, const QString& caption, std::vector<Node> children);
Node Group(const QString& name, const QString& caption, std::vector<Node> children);
Node Text(const QString& field, const QString& caption);
Node Number(const QString& field, const QString& caption, int decimals = 2);
Node Money(const QString& field, const QString& caption); // two decimals, grouped
Node Whole(const QString& field, const QString& caption); // a whole number
Node Date(const QString& field, const QString& caption);
Node Time(const QString& field, const QString& caption);
Node Check(const QString& field, const QString& caption);
Node Notes(const QString& field, const QString& caption, int lines = 3);
Node Choice(const QString& field, const QString& caption, const QStringList& items); // one of the texts
// The list is a data source by name; the first list field stands in the editor.
Node Lookup(const QString& field, const QString& caption, const QString& list, const QString& keyField, const QString& listFields);
Node Edit(const QString& propertiesClass, const QString& field, const QString& caption); // any kind
Node Control(const QString& controlClass, const QString& name, const QString& caption); // any control, without a field
Node Button(const QString& name, const QString& caption, std::function<void()> click);

class FormBuilder {
public:
    // Finds data sources by name; an empty name means the form's own.
    using Sources = std::function<DataSource*(const QString&)>;
    explicit FormBuilder(Sources sources)
        : sources_(std::move(sources))
    {
    }
    TfwStyle MandatoryStyle; // handed to every editor
    // Throws Error for an unknown class or property.
    QWidget* Build(const Node& node, QWidget* parent); // a page, a group or a single control
    void AddPages(const std::vector<Node>& pages, TfwPageControl& control);

private:
    struct Place {
        QString group;
        QString source;
    };
    void AlignLabels(); // of all groups built together
    QWidget* BuildContainer(const Node& node, QWidget* parent, Place place);
    void Fill(const std::vector<Node>& children, QWidget* parent, const Place& place);
    QWidget* MakeControl(const Node& node, QWidget* parent, const Place& place);
    void Configure(const Node& node, CustomEdit& edit, const Place& place);
    Sources sources_;
    std::vector<QGridLayout*> grids_;
    std::array<int, 2> labelWidths_{}; // left and right
};

QWidget* FindControl(const QWidget& form, const QString& name); // letter case ignored; nullptr when missing
[[noreturn]] void ThrowMissingControl(const QWidget& form, const QString& name);

// For code that can't do without the control: a misspelt name shows at once.
template <typename Class = QWidget> Class& RequireControl(const QWidget& form, const QString& name)
{
    auto* const found = dynamic_cast<Class*>(FindControl(form, name));
    if (!found) ThrowMissingControl(form, name);
    return *found;
}
