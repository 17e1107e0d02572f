/*
 * Edits the rows of cisSubject for one type of subject at a time, chosen in a lookup above the
 * grid. The current type_ steers the query, the list of payment kinds, the columns with their
 * captions, and whether rows may be changed. A choice of another type first settles pending
 * changes, then resets the lists and reads the rows again. If the form has a container, its
 * details are told through TellDetails after a scroll, a cancel, a delete, a save or a change of
 * type.
 */
#include "payroll/screens/address_book.h"
#include "controls/grid_view.h"
#include "controls/look.h"
#include "controls/lookup_edit.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/forms_sys.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/subjects.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>

namespace {

constexpr int kTypeWidth = 220;
constexpr char kPaymentKind[] = "DruhPlatbyLook";

constexpr EditColumn kSubjectColumns[] = {
    {"subPojKod", "Kód", 80},
    {"subNazev", "Název", 330},
    {"subZkracNazev", "Zkrácený název", 170},
    {"subICO", "IČO", 90},
    {"subDIC", "DIČ", 110},
    EditColumn{kPaymentKind, "Druh platby", 240}.Picks("sub_cisId", "kinds", "cisPopis"),
    {"subHromPl", "Hromadně", 75},
};

// What a type's columns are called, nullptr: not shown. Others are shown as usual.
constexpr struct TypeColumns {
    int type;
    // An empty text shows the column under the caption it already has. `numbers` serves both
    // subICO and subDIC.
    const char *code, *name, *shortName, *numbers, *paymentKind, *bulk;
} kColumnsOfTypes[] = {
    {kPerson, "Číslo", "Příjmení a jméno, titul", nullptr, nullptr, nullptr, nullptr},
    {kHealthInsurer, "Kód", "Název", "Zkrácený název", nullptr, nullptr, nullptr},
    {kUnion, nullptr, "Název", "Zkrácený název", "", "Výpočet podle OS", nullptr},
    {kPayee, nullptr, "Název", "Zkrácený název", "", "Druh platby", "Hromadně"},
};
constexpr TypeColumns kUsualColumns{0, nullptr, "Název", "Zkrácený název", "", nullptr, nullptr};

}

bool TfrmAdresar::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    DeleteSubjectWithParts(FwRows());
    Rows().AfterScrollLast = [this](DataSet&) { TellDetails(); };
    Rows().AfterCancelLast = [this](DataSet&) { TellDetails(); };
    Rows().AfterDeleteLast = [this](DataSet&) {
        RefreshSubjectLists(type_);
        TellDetails(); // also when there is none left
    };
    if (Container()) {
        Container()->SetMasterDataSet(&Rows());
        Rows().OnEditStateChange = [this](DataSet&) { Container()->ActionNotify("can_EditStateChanged", {}); };
    }
    FormBuilder builder([this](const QString& name) { return FindListSource(name); });
    // Keeps the control in cboTypSubj_, on which ChooseType and ApplyCallParams rely. A change is
    // posted at once, so the type switches without the user leaving the field.
    const auto follow = [this](QWidget& control) {
        control.setFixedWidth(ForLetters(kTypeWidth));
        cboTypSubj_ = dynamic_cast<CustomEdit*>(&control);
        EditProperties& settings = cboTypSubj_->OwnProperties();
        settings.ImmediatePost = true;
        settings.OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ChooseType(); }); };
        settings.OnCloseUp = [this](CustomEdit&) { Later(this, [this] { GetMainGrid()->setFocus(); }); };
    };
    auto* const choice = new QHBoxLayout;
    choice->setContentsMargins(8, 8, 8, 8);
    choice->addWidget(new QLabel(QStringLiteral("Typ subjektu"), &Client()));
    choice->addWidget(builder.Build(Lookup("cboTypSubj", {}, "subjectTypes", "tsId", "tsNazev").Free().With(follow), &Client()));
    choice->addStretch(1);
    dynamic_cast<QBoxLayout&>(*Client().layout()).insertLayout(0, choice);
    return true;
}

void TfrmAdresar::MakeLists()
{
    // The employer, and types numbered below it, are not offered here.
    AddList("subjectTypes", QStringLiteral("SELECT * FROM sysTypSubj WHERE tsId>%1 ORDER BY tsId").arg(kEmployer), "tsId");
    // This is only a start: ShowType gives the list another query for each type.
    AddList("kinds", CodeListSQL(0), "cisId");
}

bool TfrmAdresar::ApplyCallParams(const TfwParams& params, bool repeated)
{
    if (repeated) return true; // the window comes forward as it is
    Variant type = params.GetValue("TypCis");
    if (IsCalledForm() && type.IsNull()) throw Error(QStringLiteral("Nepředán parametr \"xCP_TypCis\""));
    DataSet& types = GetList("subjectTypes").GetDataSet();
    // A form opened on its own begins with health insurers, or with the current row of the list of
    // types if they aren't in it. A called form never gets here without a type, and its choice is
    // locked below.
    if (type.IsNull()) type = types.Lookup("tsId", {kHealthInsurer}, "tsId").empty() ? types.Value("tsId") : Variant(kHealthInsurer);
    // Sets type_ before the editor gets its value, so that ChooseType finds nothing to do if the
    // editor reports a change.
    ShowType(int(type.ToInt()));
    cboTypSubj_->SetEditValue(type_);
    cboTypSubj_->setEnabled(!IsCalledForm());
    return TfrmEditList::ApplyCallParams(params, repeated);
}

// Types

void TfrmAdresar::ChooseType()
{
    const Variant chosen = cboTypSubj_->EditValue();
    // Also ends the call that may follow when the old type is put back into the editor below.
    if (!chosen.IsNull() && chosen.ToInt() == type_) return;
    // The subject's own row is settled first, then the details. If either refuses, the editor
    // returns to type_ and nothing has been closed yet.
    if (chosen.IsNull() || !CheckPendingChanges(true) || (Container() && !Container()->SettleDetails(true)))
        return cboTypSubj_->SetEditValue(type_);
    ShowType(int(chosen.ToInt()));
    RefreshFromMaster();
    TellDetails();
}

void TfrmAdresar::ShowType(int type)
{
    type_ = type;
    TfwDataSet& kinds = GetList("kinds");
    // The rows pick sub_cisId from `kinds`, so they are closed before that list changes. They stay
    // closed here: reading them again is left to the caller, as ChooseType does with
    // RefreshFromMaster.
    Rows().Close();
    kinds.SetSQL(CodeListSQL(GetCodeListOfSubjects(type_)));
    kinds.Refresh();
}

void TfrmAdresar::FitColumns(int type)
{
    // A type without an entry of its own falls back to kUsualColumns, which hides the code, the
    // payment kind and the bulk column.
    const auto* const found = std::ranges::find(kColumnsOfTypes, type, &TypeColumns::type);
    const TypeColumns& shown = found == std::end(kColumnsOfTypes) ? kUsualColumns : *found;
    const auto fit = [this](const char* column, const char* caption) {
        HideColumns({column}, !caption);
        // An empty caption leaves the present one alone; nullptr has already hidden the column.
        if (caption && *caption) FindItem(column)->Caption = QString::fromUtf8(caption);
    };
    fit("subPojKod", shown.code);
    fit("subNazev", shown.name);
    fit("subZkracNazev", shown.shortName);
    for (const char* number : {"subICO", "subDIC"}) fit(number, shown.numbers);
    fit(kPaymentKind, shown.paymentKind);
    fit("subHromPl", shown.bulk);
}

void TfrmAdresar::TellDetails()
{
    if (Container()) Container()->FireCallbacks("fc_AfterMasterSeek");
}

// Subjects

TfrmEditList::Setup TfrmAdresar::GetSetup() const { return {"Subjekty", "cisSubject", "subId", kSubjectColumns}; }

QString TfrmAdresar::GetSQL() const
{
    return "SELECT subId, sub_tsId, sub_kdoId, sub_cisId, sub_pperId, subNazev, subZkracNazev, subPojKod, subICO, subDIC, subHromPl FROM "
           "cisSubject WHERE sub_tsId="
        + QString::number(type_) + VisibleSubjectsCondition() + " ORDER BY subNazev";
}

// People are added and changed as persons. Those with a kind of payment say what is deducted and how it is paid.
bool TfrmAdresar::CanAdd() const
{
    // A type without a code list asks for no further right; one with a list needs access to
    // frmSubBankaUcty. The answer also locks the fields in UseOf and the actions in
    // UpdateActionStates, so all three change together.
    return type_ > kPerson && (GetCodeListOfSubjects(type_) == 0 || GetFormsSys().GetFormRegInfo("frmSubBankaUcty").GetAccess().ToBool());
}

FieldUse TfrmAdresar::UseOf(const QString&, int) const { return CanAdd() ? FieldUse::Edited : FieldUse::Shown; }

bool TfrmAdresar::CheckBeforePost(DataSet& subject)
{
    // A kind of payment is required only for types that have a list of kinds. CompleteSubject runs
    // once the required values are there.
    if (!RequireValues({"subNazev"}) || (GetCodeListOfSubjects(type_) > 0 && !RequireValues({"sub_cisId"}))) return false;
    CompleteSubject(subject);
    return true;
}

void TfrmAdresar::AfterPostHook(DataSet& subject) { SubjectSaved(subject); }

void TfrmAdresar::RowSaved()
{
    TfrmEditList::RowSaved();
    RefreshSubjectLists(type_);
    if (Container()) Container()->FireCallbacks("AfterMasterPost");
    TellDetails(); // its payments may have other kinds now
}

QString TfrmAdresar::WhyKept() const
{
    // References are looked at only where the user may change rows at all; otherwise the reason
    // given is the missing right or the list of persons.
    if (CanAdd()) return WhySubjectKept(Rows().Value("subId"));
    return type_ > kPerson ? QStringLiteral("Komu se platí, mění jen ten, kdo smí měnit bankovní účty.")
                           : QStringLiteral("Osoby se odstraňují v seznamu osob.");
}

// Actions

void TfrmAdresar::UpdateActionStates()
{
    // The base sets the states first. In the opposite order it could switch these three on again.
    TfrmEditList::UpdateActionStates();
    if (CanAdd()) return;
    for (const char* action : {"actSave", "actCancel", "actDelete"}) ToolBar().GetAction(action).SetEnabled(false);
}

void TfrmAdresar::ActiveChanged(bool active)
{
    TfrmEditList::ActiveChanged(active);
    // Unions are among the types edited here, so their settings are loaded again when the user
    // leaves the window.
    if (!active) ShdGlob().LoadSettings(TdmoShdGlob::Settings::Unions);
}

bool TfrmAdresar::PrepareCalledForm(FormCall& call)
{
    if (call.fieldName.compare(QLatin1StringView("sub_cisId"), Qt::CaseInsensitive) != 0) return TfrmEditList::PrepareCalledForm(call);
    // The form called from the payment kind opens with the code list of the current type, the same
    // one from which ShowType fills `kinds`.
    call.handler.SetMasterValue("TypCis", GetCodeListOfSubjects(type_));
    return call.handled = true;
}
