// Shows every editor kind: free, bound, read-only and mandatory; and a form of the usual make. For people to look at.
// gallery [--page N] [--font POINTS] [--shot FILE]: with --shot it saves a picture and ends.
#include "controls/blob_edit.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/edit_kinds.h"
#include "controls/form_builder.h"
#include "controls/glyphs.h"
#include "controls/label_edit.h"
#include "controls/lists.h"
#include "controls/look.h"
#include "controls/page_control.h"
#include "controls/rich_edit.h"
#include "controls/search_combo.h"
#include "controls/tree_popup_edit.h"
#include <QApplication>
#include <QBuffer>
#include <QCommandLineParser>
#include <QGridLayout>

namespace {
// Used for the cells of the first page and for the pages that FormBuilder makes, so that both mark
// mandatory fields alike.
const QColor kMandatory(0xFF, 0xFF, 0xC0);

// One row of the page of kinds: the class name by which FindEditKind finds the editor, the caption
// in UTF-8, and the field of the sample person that gives the value.
struct Shown {
    const char* propertiesClass;
    const char* caption;
    const char* field;
};
// The rows appear in this order. Several kinds share a field on purpose of comparison: Stredisko
// is shown by four of them. Each field named here has to be defined in SampleData.
const Shown kShown[] = {
    {"TfwMaskEditProperties", "Text", "Prijmeni"},
    {"TfwButtonEditProperties", "Text s tlačítkem", "Prijmeni"},
    {"TfwNumberEditProperties", "Číslo", "Hodiny"},
    {"TfwCurrencyEditProperties", "Částka", "Mzda"},
    {"TfwCalcEditProperties", "Kalkulačka", "Mzda"},
    {"TfwSpinEditProperties", "Počet", "Deti"},
    {"TfwDateEditProperties", "Datum", "Narozen"},
    {"TfwTimeEditProperties", "Čas", "Zacatek"},
    {"TfwCheckBoxProperties", "Zaškrtnutí", "Vojak"},
    {"TfwRadioGroupProperties", "Přepínač", "Smena"},
    {"TfwComboBoxProperties", "Seznam textů", "Titul"},
    {"TfwImageComboBoxProperties", "Seznam s obrázky", "Smena"},
    {"TfwCheckComboBoxProperties", "Více hodnot", "Smena"},
    {"TfwColorComboBoxProperties", "Barva", "Barva"},
    {"TfwLookupComboBoxProperties", "Číselník", "Stredisko"},
    {"TfwExtLookupComboBoxProperties", "Číselník s tabulkou", "Stredisko"},
    {"TfwTreePopupEditProperties", "Strom", "Stredisko"},
    {"TfwSearchComboBoxProperties", "Hledání", "Stredisko"},
    {"TfwPopupEditProperties", "Vlastní okno", "Prijmeni"},
    {"TfwBlobEditProperties", "Uložený obsah", "Poznamka"},
    {"TfwLabelProperties", "Popisek", "Prijmeni"},
    {"TfwProgressBarProperties", "Průběh", "Hotovo"},
    {"TfwMemoProperties", "Poznámka", "Poznamka"},
    {"TfwRichEditProperties", "Formátovaný text", "Text"},
    {"TfwImageProperties", "Obrázek", "Foto"},
};

// Encodes a drawn glyph as PNG in memory, so the gallery needs no picture file. The buffer isn't
// opened beforehand, because Qt's image writer opens a closed device itself.
QByteArray SamplePicture()
{
    QByteArray content;
    QBuffer buffer(&content);
    CalendarGlyph().pixmap(48).save(&buffer, "PNG");
    return content;
}

// The records that the gallery shows.
class SampleData {
public:
    SampleData()
    {
        persons_.Define({{"Prijmeni", FieldType::String, 40}, {"Jmeno", FieldType::String, 30}, {"Titul", FieldType::String, 20},
            {"Hodiny", FieldType::Float}, {"Mzda", FieldType::Float}, {"Deti", FieldType::Integer}, {"Narozen", FieldType::Date},
            {"Zacatek", FieldType::Time}, {"Vojak", FieldType::Boolean}, {"Smena", FieldType::Integer}, {"Barva", FieldType::Integer},
            {"Stredisko", FieldType::Integer}, {"Poznamka", FieldType::Memo}, {"Hotovo", FieldType::Float}, {"Text", FieldType::Memo},
            {"Foto", FieldType::Graphic}, {"Obec", FieldType::String, 40}, {"Psc", FieldType::String, 6}});
        // The values go by position and have to follow the order of the 18 fields defined above.
        // Stredisko is 20, the Kod of a unit below, and the RTF text has escaped Czech letters to
        // show that they are decoded.
        persons_.AppendRow({"Šťastná Černohorská", "Žofie", "Ing.", 162.5, 48250.0, 2, QDate(1987, 4, 23), DateTime(0.25), true, 1,
            ColorValue(QColor("steelblue")), 20, "Dohoda o srážkách\nze dne 3. 2. 2026.", 64.0,
            "{\\rtf1\\ansi\\ansicpg1250{\\b Upozorn\\'ecn\\'ed:} p\\'f8\\'edplatek je {\\i jen} za leden.\\par}", SamplePicture(),
            "Žďár nad Sázavou", "591 01"});
        persons_.Open();
        units_.Define({{"Kod", FieldType::Integer}, {"Nazev", FieldType::String, 40}, {"Vedouci", FieldType::String, 40},
            {"Nadrizene", FieldType::Integer}});
        // The last value is the Kod of the unit above, or empty for a root. So 10 and 40 are
        // roots, 30 belongs under 10 and 20 under 40, which is added only after it.
        units_.AppendRow({10, "Čerpací stanice", "Řehoř", Variant()});
        units_.AppendRow({20, "Mzdová účtárna", "Dvořáková", 40});
        units_.AppendRow({30, "Údržba", "Ťažký", 10});
        units_.AppendRow({40, "Správa", "Žižková", Variant()});
        units_.Open();
        // The search editor filters its list by what is typed. It gets a copy, because a filter on
        // units_ would shorten the lists of the other lookup editors too.
        found_.CopyFrom(units_);
        persons.SetDataSet(&persons_);
        units.SetDataSet(&units_);
        found.SetDataSet(&found_);
    }

private:
    // The tables are declared before the sources that point to them, so they are destroyed after
    // them.
    MemTable persons_, units_, found_;

public:
    DataSource persons, units, found;
};

// Gives an editor the lists and settings that its kind needs. The tests don't exclude each other:
// properties that match several of the classes get the settings of each, and those that match none
// stay as they were made.
void AddItems(CustomEdit& edit, SampleData& data)
{
    EditProperties& properties = edit.OwnProperties();
    if (auto* combo = dynamic_cast<TfwComboBoxProperties*>(&properties)) combo->Items = {"Bc.", "Ing.", "Mgr.", "MUDr."};
    if (auto* radio = dynamic_cast<TfwRadioGroupProperties*>(&properties)) {
        radio->Items = {{"ranní", {}}, {"noční", {}}};
        radio->Columns = 2;
    }
    if (auto* images = dynamic_cast<TfwImageComboBoxProperties*>(&properties)) {
        images->SetImages({CalendarGlyph(), CalculatorGlyph()});
        // Each item ties a value to a text and to a picture from the line above. The sample's
        // Smena of 1 therefore shows as the night shift with the calculator.
        images->Items = {{0, "ranní směna", 0}, {1, "noční směna", 1}};
    }
    if (auto* checks = dynamic_cast<TfwCheckComboBoxProperties*>(&properties))
        checks->Items = {{"ranní", 0}, {"odpolední", 1}, {"noční", 2}};
    if (auto* colors = dynamic_cast<TfwColorComboBoxProperties*>(&properties)) colors->ShowDescriptions = true;
    if (auto* lookup = dynamic_cast<LookupProperties*>(&properties)) {
        lookup->ListSource = QPointer<DataSource>(&data.units);
        // The stored value is the Kod of a unit, so 20 leads to "Mzdová účtárna"; the list offers
        // its name and its head.
        lookup->KeyFieldNames = "Kod";
        lookup->ListFieldNames = "Nazev;Vedouci";
    }
    if (auto* tree = dynamic_cast<TfwTreePopupEditProperties*>(&properties)) tree->ListParentFieldName = "Nadrizene";
    if (auto* search = dynamic_cast<TfwSearchComboBoxProperties*>(&properties)) {
        search->GridDataSource = QPointer<DataSource>(&data.found);
        search->KeyFieldName = "Kod";
        search->ListFieldNames = "Nazev;Vedouci";
        search->ListFieldWidths = "140;90";
        // The filter keeps its own copy of the text, since it is used after this call has
        // returned. Typing "účt" leaves only "Mzdová účtárna"; an empty text matches every unit.
        search->OnSetSearchGridQuery = [](CustomEdit&, DataSet* list, const QString& text) {
            list->OnFilterRecord = [text](const DataSet& unit) { return unit.Value("Nazev").ToText().contains(text, Qt::CaseInsensitive); };
            list->SetFiltered(true);
        };
        // The name is looked up in the unfiltered units, because the filter on the search list may
        // just be hiding the row of this key.
        search->OnGetResultListValue = [&data](const Variant& key, Variant& shown) {
            shown = data.units.GetDataSet()->LookupValue("Kod", {key}, "Nazev");
        };
    }
    // The list box is a child of the editor and is deleted with it; the QPointer only refers to
    // it.
    if (auto* popup = dynamic_cast<PopupProperties*>(&properties)) popup->PopupControl = QPointer<QWidget>(new TfwListBox(&edit));
    if (auto* check = dynamic_cast<TfwCustomCheckBox*>(&edit)) check->SetCaption("voják");
}

// One row a kind; the columns are free, bound, read-only and mandatory.
QWidget* KindsPage(SampleData& data, TfwPageControl& pages)
{
    auto* sheet = new TfwTabSheet(&pages);
    sheet->SetCaption("Druhy polí");
    auto* grid = new QGridLayout(sheet);
    grid->setContentsMargins(14, 12, 14, 12);
    grid->setHorizontalSpacing(14);
    grid->setVerticalSpacing(5);
    const QStringList headers = {"", "volné", "vázané na data", "jen pro čtení", "povinné"};
    for (int column = 0; column < headers.size(); ++column) {
        auto* header = new TfwLabel(sheet);
        // The style is changed in place, so UpdateAccessStyle is called afterwards to apply it to
        // the label.
        header->Style().Own.Bold = true;
        header->UpdateAccessStyle();
        header->SetCaption(headers[column]);
        grid->addWidget(header, 0, column);
        // Column 0 gets no stretch, so the captions stay narrow and the four editor columns share
        // the remaining width equally.
        if (column > 0) grid->setColumnStretch(column, 1);
    }
    TfwStyle mandatory;
    mandatory.Color = kMandatory;
    int row = 0;
    for (const Shown& shown : kShown) {
        auto* label = new TfwLabel(sheet);
        label->SetCaption(QString::fromUtf8(shown.caption));
        // The row number goes up before its first use, as row 0 holds the headers.
        grid->addWidget(label, ++row, 0);
        for (int column = 1; column < headers.size(); ++column) {
            // The result is used without a test, so every class named in kShown has to be a
            // registered kind.
            const EditKind* kind = FindEditKind(shown.propertiesClass);
            CustomEdit* edit = kind->createFree(sheet);
            // The lists come before the value or the binding, so that an editor already has the
            // items among which to find its value.
            AddItems(*edit, data);
            edit->SetStyle(mandatory);
            // The free editor in column 1 gets a copy of the field's value once; the other three
            // are bound to the field itself.
            if (column > 1)
                edit->BindTo(&data.persons, shown.field);
            else
                edit->SetEditValue(data.persons.GetDataSet()->Value(shown.field));
            // All columns get the same style and differ only in binding and access: 1 and 2 are
            // plainly visible, 3 adds read-only and 4 adds mandatory.
            edit->SetAccess(column == 3 ? faVisible | faReadOnly : column == 4 ? faVisible | faMandatory : faVisible);
            // Editors that would take all the height they can get, such as those for longer
            // content, are held to three lines of text: with a font height of 15 that makes 51
            // pixels.
            if (edit->sizePolicy().verticalPolicy() == QSizePolicy::Expanding) edit->setFixedHeight(edit->fontMetrics().height() * 3 + 6);
            grid->addWidget(edit, row, column);
        }
    }
    // An empty row below the last kind takes the spare height, so the rows above stay close
    // together.
    grid->setRowStretch(row + 1, 1);
    return sheet;
}

Node PersonPage()
{
    // This is only a description; the controls come into being when main passes it to AddPages.
    // The name "units" in the lookup is resolved by the function given to FormBuilder there.
    return Page("tabOsobniUdaje", "Osobní údaje",
        {Group("grpZaklUdaje", "Základní údaje",
             {Text("Prijmeni", "Příjmení").Mandatory(), Text("Jmeno", "Jméno").Mandatory(),
                 Choice("Titul", "Titul", {"Bc.", "Ing.", "Mgr."}), Date("Narozen", "Datum narození"), Whole("Deti", "Počet dětí"),
                 Check("Vojak", "Voják v záloze")}),
            Group("grpPomer", "Pracovní poměr",
                {Lookup("Stredisko", "Středisko", "units", "Kod", "Nazev"), Time("Zacatek", "Začátek směny"), Money("Mzda", "Měsíční mzda"),
                    Number("Hodiny", "Fond hodin").ReadOnly()}),
            Group("grpAdresa", "Adresa a poznámky",
                {Text("Obec", "Obec"), Text("Psc", "PSČ").Mask("000 00;1;_"), Notes("Poznamka", "Poznámka"),
                    Button("btnOverit", "Ověřit adresu", [] {}).Free()})});
}

Node OtherPage()
{
    // These controls have no field. They are made by class name and filled in the With callbacks,
    // which get a plain QWidget; the casts are to references, so a wrong class name throws instead
    // of leaving an empty control.
    return Page("tabOstatni", "Ostatní prvky",
        {Group("grpSeznamy", "Seznamy",
             {Control("TfwListBox", "Seznam", "").With([](QWidget& w) {
                  dynamic_cast<TfwListBox&>(w).SetItems({"Čáslav", "Chomutov", "Ústí nad Labem"});
              }),
                 Control("TfwCheckListBox", "Volby", "").With([](QWidget& w) {
                     for (const char* text : {"výplatní páska", "mzdový list", "přehled pojistného"}) {
                         // The flag is true only for "mzdový list", so that the list shows both
                         // states.
                         dynamic_cast<TfwCheckListBox&>(w).AddItem(text, text[0] == 'm');
                     }
                 })}),
            Group("grpTabulka", "Tabulka textů", {Control("TfwAdvStringGrid", "Texty", "").Wide(6).With([](QWidget& w) {
                auto& grid = dynamic_cast<TfwAdvStringGrid&>(w);
                grid.SetColCount(3);
                grid.SetRowCount(3);
                const char* const texts[3][3] = {
                    {"Jazyk", "Název", "Zkratka"}, {"čeština", "Hrubá mzda", "HM"}, {"angličtina", "Gross wage", "GW"}};
                for (int row = 0; row < 3; ++row) {
                    // SetCell takes the column first, while the array has the row first: "HM" in
                    // texts[1][2] goes to column 2, row 1.
                    for (int column = 0; column < 3; ++column) grid.SetCell(column, row, texts[row][column]);
                }
                // The first row and the first column hold headings, so they are fixed.
                grid.SetFixed(1, 1);
            })})});
}
}

int main(int argc, char** argv)
{
    QApplication app(argc, argv);
    SetUpLook(app);
    QCommandLineParser options;
    options.addOptions({{"page", "which page", "number", "0"}, {"font", "size of the letters", "points", "9"},
        {"shot", "save a picture and end", "file"}});
    options.process(app);
    QFont font = QApplication::font();
    font.setPointSize(options.value("font").toInt());
    // Set before any widget is made, because the heights of the taller editors and the width of
    // the window are worked out from the font.
    QApplication::setFont(font);

    // Declared before the window, so that it outlives the editors that are bound to it and the
    // search callback that refers to it.
    SampleData data;
    TfwPageControl window;
    // The returned sheet isn't needed, as it belongs to the window. Being made first, it is page 0
    // for --page; the personal data follow as 1 and the other controls as 2.
    KindsPage(data, window);
    // Every name but "units" leads to the sample person, so fields that name no source of their
    // own find their data there.
    FormBuilder builder([&](const QString& name) { return name == "units" ? &data.units : &data.persons; });
    builder.MandatoryStyle.Color = kMandatory;
    builder.AddPages({PersonPage(), OtherPage()}, window);
    window.setCurrentIndex(options.value("page").toInt());
    window.setWindowTitle("Ovládací prvky");
    // The window is at least 100 pixels wide per point of the font, so 900 for the usual 9; the 0
    // leaves the height to the size hint.
    window.resize(window.sizeHint().expandedTo(QSize(font.pointSize() * 100, 0)));
    window.show();
    if (!options.isSet("shot")) return QApplication::exec();
    // The event loop isn't run for a picture, so the waiting layout and paint events are handled
    // here before the window is grabbed. The exit code is 1 if the file can't be saved.
    QApplication::processEvents();
    return window.grab().save(options.value("shot")) ? 0 : 1;
}
