/*
 * A dialog that takes identifiers of persons and employments from a file the user picks. The
 * constructor puts the settings on the left, with the places of values in a line and a group of
 * boxes for either kind of identifier, and a read-only protocol on the right. Import() gathers the
 * settings into an IdentifierColumns, stops if that finds a fault, asks before existing
 * identifiers are cleared, and shows the protocol that ImportIdentifiers() gives back. Controls
 * are found by name, so the names used while building and while reading must agree.
 */
#include "efiling/screens/identifiers.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "controls/look.h"
#include "core/progress.h"
#include "exports/screens/parts.h"
#include "forms/open_file.h"
#include "shell/guard.h"
#include <QPlainTextEdit>

namespace {

constexpr char kPersons[] = "O", kEmployments[] = "P"; // ends of their boxes' names

// Serves for a column's place and for the number of header lines alike: a number from 0 to 99,
// which starts at the default held by IdentifierColumns.
Node Place(const char* name, const char* caption, int usual)
{
    constexpr int kMostFields = 99;
    return Edit("TfwSpinEditProperties", name, QString::fromUtf8(caption))
        .Free()
        .Set("MinValue", 0)
        .Set("MaxValue", kMostFields)
        .With([usual](QWidget& control) { dynamic_cast<CustomEdit&>(control).SetEditValue(usual); });
}

Node Box(const QString& name, const char* caption, bool isTicked)
{
    return Check(name, QString::fromUtf8(caption)).Free().Wide().Set("ImmediatePost", true).With([isTicked](QWidget& control) {
        dynamic_cast<CustomEdit&>(control).SetEditValue(isTicked);
    });
}

// The letter ends the name of each box, so "P" gives ckbImportP, ckbSmazatP and ckbPrepsatP, the
// names that ReadChoice() and OfferChanges() put together again. Importing is ticked at first,
// while the two choices that touch existing values are not.
Node ChoiceGroup(const char* letter, const char* caption, const Node& place)
{
    return Group("", QString::fromUtf8(caption),
        {Box(QString("ckbImport") + letter, "Importovat", true), place, Box(QString("ckbSmazat") + letter, "Vymazat existující", false),
            Box(QString("ckbPrepsat") + letter, "Nahradit existující", false).Hint("Přepíše již zadaný identifikátor, pokud se liší")});
}

}

TfrmJMHZImportID::TfrmJMHZImportID()
    : TfwModalForm("frmJMHZImportID")
{
    constexpr QSize kSize(900, 560);
    constexpr int kSettingsWidth = 330; // captions of boxes can be read whole
    const IdentifierColumns usual;
    setWindowTitle(QStringLiteral("Import identifikačních čísel zaměstnanců pro JMHZ"));
    auto* const parts = new QHBoxLayout(this);
    auto* const settings = new QWidget(this);
    settings->setFixedWidth(ForLetters(kSettingsWidth));
    QBoxLayout& rows = Filled(*settings);
    FormBuilder builder([](const QString&) { return nullptr; });
    rows.addWidget(builder.Build(
        Group("", "",
            {Group("", "Pozice položek v řádku",
                 {Place("edRodneCislo", "Rodné číslo*", usual.birthNumber).Wide(), Place("edPrijmeni", "Příjmení*", usual.surname).Wide(),
                     Place("edJmeno", "Jméno*", usual.firstName).Wide(), Place("edCinKod", "Druh činnosti - kód", usual.activity).Wide(),
                     Place("edPocRadZahl", "Počet řádků záhlaví", usual.headerLines).Wide()}),
                ChoiceGroup(kEmployments, "ID zaměstnání", Place("edIDZam", "ID zaměstnání", usual.employments.place).Wide()),
                ChoiceGroup(kPersons, "OIČ", Place("edOIC", "OIČ", usual.persons.place).Wide())}),
        settings));
    rows.addStretch(1);
    auto* const buttons = new QHBoxLayout;
    TfwButton* const import = AddButton(*buttons, *this, "btnImport", "&Import", [this] { Guarded([this] { Import(); }); });
    import->setAutoDefault(true); // Enter presses it
    AddButton(*buttons, *this, "btnShowData", "Z&obraz data", [] {
        if (const QString file = GetObserver().AskFile({}); !file.isEmpty()) OpenFileOutside(file, QStringLiteral("Zobraz data"));
    });
    AddButton(*buttons, *this, "btnXML", "&XML", [this] { Guarded([this] { ShowXml(); }); });
    rows.addLayout(buttons);
    memProtokol_ = new QPlainTextEdit(this);
    memProtokol_->setObjectName("memProtokol");
    memProtokol_->setReadOnly(true);
    memProtokol_->setLineWrapMode(QPlainTextEdit::NoWrap);
    parts->addWidget(settings);
    parts->addWidget(memProtokol_, 1);
    // Has to follow the building of the settings, because it looks the boxes up by name among the
    // controls of this form.
    OfferChanges(kPersons, IdentifierOwner::Person);
    OfferChanges(kEmployments, IdentifierOwner::Employment);
    resize(kSize);
    import->setFocus();
}

CustomEdit& TfrmJMHZImportID::Editor(const QString& name) const { return RequireControl<CustomEdit>(*this, name); }

IdentifierChoice TfrmJMHZImportID::ReadChoice(const char* letter, const char* place) const
{
    const auto isTicked = [&](const char* box) { return Editor(box + QString(letter)).EditValue().ToBool(); };
    // Given by position: the place, then whether to import, to clear and to replace.
    return {int(Editor(place).EditValue().ToInt()), isTicked("ckbImport"), isTicked("ckbSmazat"), isTicked("ckbPrepsat")};
}

// Also takes the ticks away, so after an import the next one does not clear or replace again
// unless the user ticks the box anew.
void TfrmJMHZImportID::OfferChanges(const char* letter, IdentifierOwner owner)
{
    for (const char* const box : {"ckbSmazat", "ckbPrepsat"}) {
        CustomEdit& edit = Editor(box + QString(letter));
        edit.SetEditValue(false);
        edit.setEnabled(HasIdentifiers(owner));
    }
}

void TfrmJMHZImportID::Import()
{
    // The values are read from the editors right after this, so nothing is imported when they
    // cannot be posted.
    if (!PostEditors(*this)) return;
    const auto place = [this](const char* name) { return int(Editor(name).EditValue().ToInt()); };
    IdentifierColumns columns{place("edPocRadZahl"), place("edRodneCislo"), place("edPrijmeni"), place("edJmeno"), place("edCinKod"),
        ReadChoice(kEmployments, "edIDZam"), ReadChoice(kPersons, "edOIC")};
    if (const QString fault = columns.FindFault(); !fault.isEmpty()) {
        FwMessageDlg(fault, DialogType::Error);
        return;
    }
    // Asks only about a kind that is both imported and to be cleared. A refusal just turns the
    // clearing off and the import goes on. The pairs hold pointers so that the answer changes
    // columns itself.
    for (const auto& [choice, what] : {std::pair(&columns.persons, "OIČ"), {&columns.employments, "ID zaměstnání"}})
        if (choice->isWanted && choice->clears)
            choice->clears = ConfirmRisk(QStringLiteral("Opravdu chcete vymazat již zadané %1?").arg(QString::fromUtf8(what)));
    const QString file = GetObserver().AskFile({});
    if (file.isEmpty()) return;
    ImportedIdentifiers imported;
    {
        // The block ends before the protocol is shown and the user is asked anything, so the busy
        // cursor and the progress window do not outlast the import.
        const CursorGuard busy;
        const ProgressForm progress(QStringLiteral("Import"));
        imported = ImportIdentifiers(file, columns);
    }
    memProtokol_->setPlainText(imported.protocol.join('\n'));
    // The import may have changed whether there are identifiers to clear or replace. A kind that
    // was not imported keeps its ticks.
    if (columns.persons.isWanted) OfferChanges(kPersons, IdentifierOwner::Person);
    if (columns.employments.isWanted) OfferChanges(kEmployments, IdentifierOwner::Employment);
    if (imported.findings == 0 || !Asks(QStringLiteral("Zapsat chybový log?"))) return;
    const QString log = SaveIdentifierProtocol(imported.protocol, file);
    FwMessageDlg(FillText("Zapsáno do \"%s\"", {log}), DialogType::Information);
}

void TfrmJMHZImportID::ShowXml()
{
    const QString file = GetObserver().AskFile({.filter = QStringLiteral("XML|*.xml")});
    // Takes the place of the last import's protocol in the same box; cancelling the choice of a
    // file leaves that as it was.
    if (!file.isEmpty()) memProtokol_->setPlainText(ListIdentifiers(file).join('\n'));
}
