/*
 * Turns the selected parts of a layout into rows of a settings grid and writes what is typed back
 * to the document. Refresh looks at the first selected node, and its kind decides which rows are
 * built. A row joins a caption with a shared editor, a function that reads the value and one that
 * writes it. Reading goes to the first selected node again at each call, while writing hands the
 * value to the document without naming a node. Which rows exist is settled only in Refresh, so it
 * has to run again after a change of the selection or of a value that rows depend on.
 */
#include "reports/designer/properties_panel.h"
#include "base/formats.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/mask_edit.h"
#include "controls/number_edit.h"
#include "reports/designer/layout_view.h"
#include "richtext/rtf.h"
#include "shell/guard.h"

PropertiesPanel::PropertiesPanel(LayoutDocument& document, const std::vector<ReportSet>& sets, QWidget* parent)
    : TfwGrid(parent)
    , document_(document)
    , sets_(sets)
    , list_(AddView("TfwGridTableView", "grdProperties"))
{
    setObjectName("propertiesPanel");
    TfwGridView& view = *ActiveView();
    view.OptionsView.ColumnAutoWidth = true;
    view.Items(0).Width = 145;
    view.Items(1).Width = 155;
    // Takes the raw pointer before the editor is moved away. It keeps the concrete type, which Add
    // would lose, so that the caller can still set options such as DecimalPlaces.
    const auto make = [this](auto editor) {
        auto* const made = editor.get();
        Add(std::move(editor));
        return made;
    };
    text_ = make(std::make_unique<TfwMaskEditProperties>());
    // Both have a button that opens the text in a window. OnEditText is looked up at the click, so
    // it may be set after the panel is built or stay empty.
    for (EditProperties** const text : {&longText_, &windowText_}) {
        *text = make(std::make_unique<TfwButtonEditProperties>());
        (*text)->OnButtonClick = [this](CustomEdit&, int) {
            if (OnEditText) OnEditText();
        };
    }
    // It shows a shortened, plain form of the text, which must not be typed over the real one.
    windowText_->ReadOnly = true;
    flag_ = make(std::make_unique<TfwCheckBoxProperties>());
    auto* const length = make(std::make_unique<TfwSpinEditProperties>());
    length->ValueType = SpinValue::Float;
    length->DecimalPlaces = 2;
    length_ = length;
    auto* const number = make(std::make_unique<TfwSpinEditProperties>());
    // Counts and sizes can't be negative. The editor of lengths gets no such limit, because Place
    // rows share it and pass on negative positions too; Length cuts those off itself.
    number->MinValue = Variant(0);
    number_ = number;
    // Comes last: the rows take the editor pointers set above, which have no value before that.
    Refresh();
}

// Takes ownership. The editors are held by pointer, so their addresses stay the same when the
// vector grows, and members, choices_ and rows can keep them as long as the panel lives.
EditProperties* PropertiesPanel::Add(std::unique_ptr<EditProperties> editor)
{
    editor->Alignment = HorzAlign::Left;
    editor->ImmediatePost = true;
    editors_.push_back(std::move(editor));
    return editors_.back().get();
}

// Keeps one editor for each list of values, so that repeated calls of Refresh don't pile up new
// ones. The key is the values joined, such as "A3|A4|A5|A6|". Captions are not part of it: lists
// with equal values share the editor, and the captions, of the first.
EditProperties* PropertiesPanel::ChoiceOf(const std::vector<Choice>& choices)
{
    QString key;
    for (const Choice& choice : choices) key += choice.value + '|';
    // A reference into the map: a new key starts as null here and is filled by the assignment in
    // the last line.
    EditProperties*& editor = choices_[key];
    if (editor) return editor;
    auto combo = std::make_unique<TfwImageComboBoxProperties>();
    std::vector<ImageComboItem> items;
    for (const Choice& choice : choices) items.push_back({choice.value, choice.caption});
    combo->Items = items;
    return editor = Add(std::move(combo));
}

// With nothing selected this is the node at the empty path, so the panel has something to show
// even then. Call it anew instead of keeping the reference, as the getters of the rows do.
const LayoutNode& PropertiesPanel::First() const
{
    return document_.At(document_.Selected().empty() ? NodePath() : document_.Selected().front());
}

// The row keeps the key as a bare pointer, here as in Flag and Length, so it must be a string
// literal or outlive the rows.
SettingRow PropertiesPanel::Value(const QString& caption, const char* key, EditProperties* editor) const
{
    return {caption, editor, [this, key] { return Variant(First().values.value(key)); },
        [this, key](const Variant& value) { document_.SetValue(key, value.ToText()); }};
}

SettingRow PropertiesPanel::Flag(const QString& caption, const char* key) const
{
    // Only "True" counts as ticked. Unticking writes an empty value, not "False".
    return {caption, flag_, [this, key] { return Variant(First().values.value(key) == "True"); },
        [this, key](const Variant& value) { document_.SetValue(key, value.ToBool() ? "True" : QString()); }};
}

SettingRow PropertiesPanel::Length(const QString& caption, const char* key) const
{
    return {caption, length_, [this, key] { return Variant(First().values.value(key).toDouble() / kMillimetre); },
        [this, key](const Variant& value) {
            // Negative input becomes 0, so -3 is stored like 0.
            const long length = std::lround(std::max(0., value.ToDouble()) * kMillimetre);
            // A 0 is written as "0" only where the first node already has the key; otherwise an
            // empty value is passed, so that a length nobody had set doesn't turn into an explicit
            // zero.
            document_.SetValue(key, length > 0 || First().values.contains(key) ? QString::number(length) : QString());
        }};
}

// Shows one measure of the first node's rectangle, but the setter is applied to each rectangle
// that SetPlaces hands over, so several elements can get the same left edge or width at once.
SettingRow PropertiesPanel::Place(const QString& caption, double (QRectF::*get)() const, void (*set)(QRectF&, double)) const
{
    return {caption, length_, [this, get] { return Variant((PlaceIn(First()).*get)() / kMillimetre); },
        [this, set](const Variant& value) { document_.SetPlaces([&](QRectF& place) { set(place, value.ToDouble() * kMillimetre); }); }};
}

void PropertiesPanel::Refresh()
{
    const std::vector<NodePath>& selected = document_.Selected();
    const LayoutNode& first = First();
    std::vector<SettingRow> rows;
    const QString kind = PartCaption(first.kind);
    // A row of caption alone serves as the heading: the number of parts when there are several,
    // else the kind of the one.
    rows.push_back({selected.size() > 1 ? InLanguage("Vybráno prvků: %1", "Selected elements: %1").arg(selected.size()) : kind});
    // The name row needs exactly one selected part, and not the one at the empty path.
    if (selected.size() == 1 && !selected[0].empty())
        rows.push_back({InLanguage("Název", "Name"), text_, [this] { return Variant(First().name); },
            [this](const Variant& value) {
                Guarded([&] {
                    // Spaces around the name are dropped before it is compared. Only elements are
                    // checked against the columns of all sets; a band may be called like a column.
                    const QString name = value.ToText().trimmed();
                    const auto hasColumn = [&](const ReportSet& set) { return set.data->FindField(name); };
                    if (IsElement(First()) && std::ranges::any_of(sets_, hasColumn)) // texts of both are kept by that name
                        throw Error(InLanguage("%1 je sloupec dat, prvek se musí jmenovat jinak.",
                            "%1 is a column of the data: an element needs "
                            "another name.")
                                        .arg(name));
                    document_.Rename(name);
                });
                Refresh(); // the old name, when the new one was refused
            }});
    // In a mixed selection too, the first node alone decides. What is neither report, list nor
    // band is treated as an element.
    if (first.kind == "FwReport")
        AddReport(rows);
    else if (first.kind == "List")
        AddList(rows);
    else if (IsBand(first)) {
        rows.push_back(Length(InLanguage("Výška (mm)", "Height (mm)"), "Height"));
        rows.push_back(Value(InLanguage("Tisknout, když", "Print if"), "If", text_));
    } else
        AddElement(rows);
    list_.Show(std::move(rows));
}

void PropertiesPanel::AddReport(std::vector<SettingRow>& rows)
{
    // Both are words of one value: "A5 Landscape"
    const auto words = [this] { return First().values.value("Paper").split(' ', Qt::SkipEmptyParts); };
    // Size and direction are always written together, so each of the two rows passes the present
    // value of the other. A4 is the default and left out: A4 across gives "Landscape", A5 upright
    // gives "A5 Portrait".
    const auto write = [this](const QString& size, bool isAcross) {
        document_.SetValue("Paper", (size == "A4" ? QString() : size + ' ') + (isAcross ? "Landscape" : "Portrait"));
    };
    // The first word that starts with "A" is the size; without one, as in "Landscape" or an empty
    // value, it is A4.
    const auto sizeOf = [words] {
        for (const QString& word : words())
            if (word.startsWith('A')) return word;
        return QString("A4");
    };
    // The lambdas are copied into the rows, which outlive this method. That works because they
    // capture nothing but this and each other.
    rows.push_back({InLanguage("Papír", "Paper"), ChoiceOf({{"A3", "A3"}, {"A4", "A4"}, {"A5", "A5"}, {"A6", "A6"}}),
        [sizeOf] { return Variant(sizeOf()); }, [=](const Variant& size) { write(size.ToText(), words().contains("Landscape")); }});
    rows.push_back({InLanguage("Na šířku", "Landscape"), flag_, [words] { return Variant(words().contains("Landscape")); },
        [=](const Variant& isAcross) { write(sizeOf(), isAcross.ToBool()); }});
    rows.push_back(Flag(InLanguage("Obsah vedle náhledu", "Outline in the preview"), "Outline"));
    rows.push_back(Value(InLanguage("Posun (mm)", "Offset (mm)"), "Offset", text_));
}

void PropertiesPanel::AddList(std::vector<SettingRow>& rows)
{
    // The empty first choice of fields stands for no grouping.
    std::vector<Choice> sets, fields{{"", ""}};
    const QString data = First().values.value("Data");
    for (const ReportSet& set : sets_) {
        sets.push_back({set.name, set.name});
        // The name is compared in the loop condition, so the loop ends at once for all sets but
        // the one that the list prints. If none matches, only the empty choice remains.
        for (int i = 0; set.name.compare(data, Qt::CaseInsensitive) == 0 && i < set.data->FieldCount(); ++i)
            fields.push_back({set.data->GetField(i).Name(), set.data->GetField(i).Name()});
    }
    rows.push_back(Value(InLanguage("Data", "Data"), "Data", ChoiceOf(sets)));
    rows.push_back(Value(InLanguage("Seskupit podle", "Group by"), "Group", ChoiceOf(fields)));
    // "NewPage" holds either a flag or a condition, and two rows share it. With a condition in it,
    // the flag shows as unticked and this returns the text; a plain "True" or "False" gives an
    // empty text here.
    const auto script = [this] { // in place of "True" or "False"
        const QString page = First().values.value("NewPage");
        return page == "True" || page == "False" ? QString() : page;
    };
    rows.push_back(Flag(InLanguage("Na nové stránce", "On a new page"), "NewPage"));
    // The condition is offered only while the flag is off and the list isn't grouped.
    if (First().values.value("NewPage") != "True" && First().values.value("Group").isEmpty())
        rows.push_back({InLanguage("Nová stránka, když", "New page if"), text_, [script] { return Variant(script()); },
            [this](const Variant& value) { document_.SetValue("NewPage", value.ToText().trimmed()); }});
    rows.push_back(Flag(InLanguage("Nedělit záznamy", "Keep records together"), "Together"));
    rows.push_back(Value(InLanguage("Záznamů vedle sebe", "Records side by side"), "Across", number_));
    rows.push_back(Length(InLanguage("Jejich rozestup (mm)", "How far apart (mm)"), "Step"));
    rows.push_back(Length(InLanguage("Prostor (mm)", "Room (mm)"), "Room"));
}

void PropertiesPanel::AddElement(std::vector<SettingRow>& rows)
{
    const QString kind = First().kind;
    const bool hasText = kind != "Line" && kind != "Box", hasLetters = kind == "Text" || kind == "Rich";
    if (hasText) {
        const QString caption = hasLetters ? InLanguage("Text", "Text") : InLanguage("Hodnota", "Value");
        const QString text = First().values.value("Text"), plain = IsRtf(text) ? PlainTextOfRtf(text) : text;
        constexpr qsizetype kLine = 500; // longer ones are pictures
        // "a\nb" is shown as "a b", and the setter of this row does nothing, so the shortened text
        // can't replace the full one. Formatted, multi-line and long texts change through the
        // button.
        if (plain != text || text.contains('\n') || text.size() > kLine) // one line couldn't keep it as it is
            rows.push_back({caption, windowText_, [plain] { return Variant(plain.left(kLine).simplified()); }, [](const Variant&) {}});
        else
            rows.push_back(Value(caption, "Text", longText_));
    }
    // moveLeft and moveTop shift the rectangle and keep its size, whereas setWidth and setHeight
    // below keep its upper left corner.
    rows.push_back(Place(InLanguage("Vlevo (mm)", "Left (mm)"), &QRectF::x, [](QRectF& place, double x) { place.moveLeft(x); }));
    rows.push_back(Place(InLanguage("Nahoře (mm)", "Top (mm)"), &QRectF::y, [](QRectF& place, double y) { place.moveTop(y); }));
    rows.push_back(
        Place(InLanguage("Šířka (mm)", "Width (mm)"), &QRectF::width, [](QRectF& place, double width) { place.setWidth(width); }));
    rows.push_back(
        Place(InLanguage("Výška (mm)", "Height (mm)"), &QRectF::height, [](QRectF& place, double height) { place.setHeight(height); }));
    if (kind == "Code")
        rows.push_back(
            Value(InLanguage("Druh kódu", "Kind of code"), "Code", ChoiceOf({{"QR", "QR"}, {"Code128", "Code 128"}, {"EAN", "EAN"}})));
    if (kind == "Code" || kind == "Text") rows.push_back(Value(InLanguage("Formát hodnoty", "Format of the value"), "Format", text_));
    if (!hasLetters) return;
    // A missing size reads as 8. The editor allows 0, so the setter raises it to 1.
    rows.push_back(
        {InLanguage("Velikost písma", "Size of letters"), number_, [this] { return Variant(First().values.value("Size", "8").toInt()); },
            [this](const Variant& size) { document_.SetValue("Size", QString::number(std::max(qint64(1), size.ToInt()))); }});
    rows.push_back(Flag(InLanguage("Tučně", "Bold"), "Bold"));
    // Alignment and more lines are offered for "Text" only.
    if (kind == "Rich") return;
    rows.push_back({InLanguage("Zarovnání", "Alignment"),
        ChoiceOf({{"Left", InLanguage("vlevo", "left")}, {"Center", InLanguage("na střed", "centred")},
            {"Right", InLanguage("vpravo", "right")}}),
        [this] { return Variant(First().values.value("Align", "Left")); },
        [this](const Variant& side) { document_.SetValue("Align", side.ToText()); }});
    rows.push_back(Flag(InLanguage("Více řádků", "More lines"), "Stretch"));
}
