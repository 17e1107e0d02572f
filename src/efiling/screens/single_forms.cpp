/*
 * Builds the XML of a single filing from what the user enters, and offers a picker of employments
 * that can be used by itself. The chosen kind of form rules the rest: ChooseKind empties the
 * fields that depend on it and enables those the form asks for. People and a target file are then
 * picked in either order, and UpdateActionStates opens the build button once kind, people and file
 * are all present. BuildFile gathers the values and hands them to BuildFormXml.
 */
#include "efiling/screens/single_forms.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "controls/page_control.h"
#include "efiling/filing.h"
#include "exports/screens/parts.h"
#include "forms/select_grid.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "shell/guard.h"
#include "text/czech_order.h"

namespace {

// Each name is the group's name followed by the control's: grpTyp and cboTyp give grpTypcboTyp.
// Renaming a group or control in InitForm needs the same change here, or the lookup by name fails.
constexpr char kKind[] = "grpTypcboTyp", kRoot[] = "grpTypedRoot", kFrom[] = "grpParametrycboObdobiOd", kTo[] = "grpParametrycboObdobiDo",
               kCode[] = "grpParametrycboKod", kContactPerson[] = "grpVystavilcboKontakt", kPlace[] = "grpVystaviledKde",
               kDay[] = "grpVystaviledDne", kNames[] = "grpZaznamyedVybrani", kPick[] = "grpZaznamybtnVyber", kFile[] = "grpSouboredSoubor",
               kBuild[] = "grpSouborbtnSestavit";
constexpr char kNoKind[] = "<vyberte typ formuláře >";

}

// The condition is placed right behind the last WHERE term, so it has to be empty or begin with
// AND. Cancelling returns empty lists; otherwise keys and names come from the same selected rows.
PickedEmployments PickEmployments(const QString& condition, bool several)
{
    // Archived employments and those without an activity kind aren't offered, and the inner joins
    // drop those without a person or a unit.
    TfwDataSet offered(
        "SELECT kdaId, kdaCisPrac, kdoInternalName, hsCislo, kdaDatVzPV, kdaDatKonPV FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId "
        "INNER JOIN cisStred ON hsId=kdaHs_hsId WHERE kdaDruhCinSoz_cisId IS NOT NULL AND ISNULL(kdaArchiv, 0)=0"
            + condition + VisibleEmploymentsCondition() + " ORDER BY kdoInternalName, kdaId",
        {.keyField = "kdaId", .editable = false});
    // The dialog has kdaId among its columns and is asked for its values at the end, so the key
    // has to stay available.
    offered.HideKeyField = false;
    offered.Refresh();
    TfrmShdSelectGrid dialog;
    dialog.srcVyber.SetDataSet(&offered.GetDataSet());
    dialog.MultiSelect = several;
    dialog.Columns = {{"kdaId", {}, true}, {"kdaCisPrac", QStringLiteral("Číslo PPV")},
        {"kdoInternalName", QStringLiteral("Příjmení a jméno, titul")}, {"hsCislo", "HS"}, {"kdaDatVzPV", "Dt.vzniku PV"},
        {"kdaDatKonPV", QStringLiteral("Dt.ukončení PV")}};
    dialog.SetColumns();
    PickedEmployments picked;
    if (dialog.Execute()) picked = {dialog.SelectedValues("kdaId"), dialog.SelectedValues("kdoInternalName")};
    // The data set is local to this function, so the dialog lets go of it before both are
    // destroyed.
    dialog.srcVyber.SetDataSet(nullptr);
    return picked;
}

// Members are destroyed before the base class deletes its child widgets, so without this the pages
// would outlive periods_ and codes_.
TfrmCSSZDalsiXML::~TfrmCSSZDalsiXML() { delete pages_; } // its editors read the lists

CustomEdit& TfrmCSSZDalsiXML::Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }

bool TfrmCSSZDalsiXML::InitForm(const TfwParams&)
{
    periods_ = std::make_unique<TfwDataSet>(
        "SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE (obdStav>0 OR obdAktualni=1) ORDER BY "
        "obdId DESC",
        TfwDataSetOptions{.keyField = "obdId", .editable = false});
    codes_ = std::make_unique<TfwDataSet>(CompensationCodesSQL(true), TfwDataSetOptions{.keyField = "mdkodId", .editable = false});
    // Each list is loaded before its source is connected, and both are ready before the lookups
    // that use them are built below.
    for (const auto& [list, source] : {std::pair(periods_.get(), &srcPeriods_), {codes_.get(), &srcCodes_}}) {
        list->Refresh();
        source->SetDataSet(&list->GetDataSet());
    }
    // The first item has an empty value and stands for no choice; Chosen() turns it into nullptr.
    std::vector<ImageComboItem> kinds{{QString(), QString::fromUtf8(kNoKind)}};
    std::vector<SingleForm> forms(SingleForms().begin(), SingleForms().end());
    // A copy is sorted by Czech rules, which place letters with diacritics differently from a
    // plain comparison of characters.
    std::ranges::sort(forms, [](const SingleForm& a, const SingleForm& b) { return text::Compare(a.caption, b.caption) < 0; });
    for (const SingleForm& form : forms) kinds.push_back({QString(form.root), QString::fromUtf8(form.caption)});
    const Node kind = Edit("TfwImageComboBoxProperties", "cboTyp", "Typ e-podání").Free().Wide().With([&](QWidget& control) {
        auto& properties = dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties();
        properties.Items = kinds;
        properties.ImmediatePost = true;
        properties.OnValidate = [](CustomEdit&, Variant& value, QString& text, bool& error) {
            error = value.IsEmpty();
            if (error) text = QStringLiteral("Vyberte typ formuláře");
        };
        // Set before the change handler is attached: ChooseKind looks up editors that haven't been
        // built at this point.
        dynamic_cast<CustomEdit&>(control).SetEditValue(QString());
        properties.OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ChooseKind(); }); };
    });
    const Node file = Edit("TfwButtonEditProperties", "edSoubor", "Uložit do").Free().Wide().With([this](QWidget& control) {
        EditProperties& properties = dynamic_cast<CustomEdit&>(control).OwnProperties();
        // The path can't be typed; it comes from ChooseFile alone.
        properties.ReadOnly = true;
        properties.OnButtonClick = [this](CustomEdit&, int) { Guarded([this] { ChooseFile(); }); };
    });
    // Two lists belong to this form; any other name is looked up among the shared ones, as with
    // contactPersons.
    FormBuilder builder([this](const QString& name) {
        return name == "formPeriods" ? &srcPeriods_ : name == "formCodes" ? &srcCodes_ : ShdGlob().Lists().Source(name);
    });
    auto* const pages = new TfwPageControl(&Client());
    pages_ = pages;
    builder.AddPages({Page("tabPodani", {},
                         {Group("grpTyp", " Typ e-podání ", {kind, Text("edRoot", "Formulář").Free().ReadOnly()}),
                             Group("grpParametry", " Parametry e-podání ",
                                 {Lookup("cboObdobiOd", "Období (Obdobi od)", "formPeriods", "obdId", "Obdobi").Free(),
                                     Lookup("cboObdobiDo", "Období do", "formPeriods", "obdId", "Obdobi").Free(),
                                     Lookup("cboKod", "Mzdová složka", "formCodes", "mdkodId", "KodNazev").Free().Wide()}),
                             Group("grpVystavil", " Vystavil ",
                                 {Lookup("cboKontakt", "Kontaktní osoba", "contactPersons", "kdoId", "KontaktJmeno").Free(),
                                     Text("edKde", "V(e)").Free(), Date("edDne", "Dne").Free()}),
                             Group("grpZaznamy", " Vybrané záznamy ",
                                 {Text("edVybrani", "Zaměstnanci").Free().ReadOnly().Wide(),
                                     Button("btnVyber", "Výběr", [this] { Guarded([this] { PickFormEmployees(); }); })}),
                             Group("grpSoubor", "XML soubor ",
                                 {file, Button("btnSestavit", "Sestavit XML", [this] { Guarded([this] { BuildFile(); }); })})})},
        *pages);
    // There is just one page, so its tab would only take up room.
    pages->SetHideTabs(true);
    Filled(Client()).addWidget(pages);
    // Puts the editors into their starting state: with no kind chosen, the parameters, the people,
    // the file and the build button are disabled.
    ChooseKind();
    return true;
}

const SingleForm* TfrmCSSZDalsiXML::Chosen() const
{
    const QString root = Editor(kKind).EditValue().ToText();
    // A root that isn't empty comes from the items of the box, which were made from SingleForms().
    return root.isEmpty() ? nullptr : &FindSingleForm(root);
}

void TfrmCSSZDalsiXML::ChooseKind()
{
    const SingleForm* const form = Chosen();
    Editor(kRoot).SetEditValue(form ? QString(form->root) : QString());
    Editor(kKind).setToolTip(form ? QString::fromUtf8(form->caption) : QString());
    // Values chosen for another form mustn't carry over, so periods, code, people and file are
    // emptied. The contact person, place and day stay, ready for the next filing.
    for (const char* name : {kFrom, kTo, kCode, kNames, kFile}) Editor(name).SetEditValue({});
    employments_.clear();
    // Each form says which of the two periods and the code it wants; the rest stay empty and
    // disabled.
    for (const auto& [name, isAsked] : {std::pair(kFrom, form && form->from), {kTo, form && form->to}, {kCode, form && form->code}})
        Editor(name).setEnabled(isAsked);
    for (const char* name : {kContactPerson, kPlace, kDay, kNames, kPick, kFile}) RequireControl(*this, name).setEnabled(form);
    UpdateActionStates();
}

void TfrmCSSZDalsiXML::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    // pages_ is null until InitForm has built the editors, and looking one up before that would
    // fail.
    if (pages_) RequireControl(*this, kBuild).setEnabled(Chosen() && !employments_.isEmpty() && !Editor(kFile).EditValue().IsEmpty());
}

void TfrmCSSZDalsiXML::PickFormEmployees()
{
    // Chosen() is dereferenced untested: ChooseKind enables this button and the file field only
    // while a kind is chosen. The form also decides whether more than one employment can be
    // picked.
    const PickedEmployments picked = PickEmployments({}, Chosen()->several);
    // Cancelling keeps the earlier selection.
    if (picked.keys.isEmpty()) return;
    // The keys are what goes into the XML; the joined names only show the user who was picked.
    employments_ = picked.keys;
    Editor(kNames).SetEditValue(picked.names.join("; "));
    UpdateActionStates();
}

void TfrmCSSZDalsiXML::ChooseFile()
{
    const QString file = AskForXmlFile(Chosen()->root);
    if (file.isEmpty()) return;
    Editor(kFile).SetEditValue(file);
    // Setting the path may complete what the build button waits for.
    UpdateActionStates();
}

void TfrmCSSZDalsiXML::BuildFile()
{
    // A value still being typed is taken over first; if an editor refuses its value, nothing is
    // built.
    if (!PostEditors(*pages_)) return;
    const auto number = [this](const char* name) { return int(Editor(name).EditValue().ToInt()); };
    const QString file = Editor(kFile).EditValue().ToText();
    {
        // The block gives the normal cursor back before the message appears.
        const CursorGuard busy;
        BuildFormXml(*Chosen(),
            {.from = number(kFrom),
                .to = number(kTo),
                .code = number(kCode),
                .contact = number(kContactPerson),
                .place = Editor(kPlace).EditValue().ToText(),
                .day = Editor(kDay).EditValue().ToDate(),
                .employments = employments_},
            file);
    }
    FwMessageDlg(FillText("Export úspěšně dokončen,\r\ruloženo do %s", {file}), DialogType::Information);
}
