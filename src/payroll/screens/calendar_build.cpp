/*
 * Asks for the span of days, the shift pattern and whether to add holidays, and returns them as a
 * CalendarBuild, or nothing if the window is cancelled. The standard pattern makes its sequence
 * from the first day and the shift length; the other one parses text that the user types or picks
 * from saved sequences. Build copies the editors into build_, checks the days and then the
 * sequence, and closes the window when neither has a problem.
 */
#include "payroll/screens/calendar_build.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "core/query_rows.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "shell/guard.h"
#include <QBoxLayout>

namespace {

constexpr int kShiftSequences = 60; // code list of those that were used before
// Counted after the current month, so 14 months are allowed in all. If the current period starts
// on 1 January 2024, adding 14 months gives 1 March 2025, and a day less makes 28 February 2025
// the last day.
constexpr int kMonthsAhead = 13;
enum Pattern { kStandardPattern, kOtherPattern };

QString DayText(QDate day) { return Formats::Current().FormatDateTime(DateTime(day)); }

class TfrmPracKalPar : public TfwModalForm {
public:
    TfrmPracKalPar(const CalendarBuild& proposed, double firstShift)
        : TfwModalForm("frmPracKalPar")
        , build_(proposed)
        , firstShift_(firstShift)
        , earliest_(ShdGlob().CurrentPeriod().from)
        , latest_(earliest_.addMonths(kMonthsAhead + 1).addDays(-1))
    {
        setWindowTitle(QStringLiteral("Parametry pro sestavení kalendáře"));
        auto* const rows = new QVBoxLayout(this);
        rows->setSizeConstraint(QLayout::SetFixedSize);
        // The limit stands here as a hint. A day beyond it can still be entered and is refused by
        // CheckDays when the user builds.
        const auto date = [this](const char* name, const char* caption, const char* limit, QDate day) {
            return Date(name, QString::fromUtf8(caption))
                .Free()
                .Hint(QString::fromUtf8(limit).arg(DayText(day)))
                .With([this](QWidget& control) {
                    dynamic_cast<CustomEdit&>(control).OwnProperties().OnEditValueChanged = [this](CustomEdit& changed) {
                        MoveOther(changed);
                    };
                });
        };
        FormBuilder builder([](const QString&) { return nullptr; });
        for (const Node& group : {Group("", "Období", {date("datOd", "Od", "Min. %1", earliest_), date("datDo", "Do", "Max. %1", latest_)}),
                 Group("", "Harmonogram",
                     {PatternNode().Wide(), SequenceNode().Wide(),
                         Button("btnSmazat", "Smazat sekvenci", [this] { Guarded([this] { DeleteSaved(); }); }),
                         Check("chkSvatky", "Doplnit svátky").Free()})})
            rows->addWidget(builder.Build(group, this));
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        AddButton(*buttons, *this, "btnSestavit", "&Sestavit", [this] { Build(); });
        AddButton(*buttons, *this, "btnStorno", "Storno", [this] { reject(); });
        rows->addLayout(buttons);
        // This looks up the sequence editor, so it has to follow the building of the rows. The
        // values come next, and FollowPattern goes last because it reads the pattern set just
        // before it.
        ReadSaved();
        Editor("datOd").SetEditValue(build_.from);
        Editor("datDo").SetEditValue(build_.to);
        Editor("rbtDruh").SetEditValue(kStandardPattern);
        Editor("chkSvatky").SetEditValue(true);
        FollowPattern();
    }
    const CalendarBuild& Result() const { return build_; }

private:
    Node PatternNode()
    {
        return Edit("TfwRadioGroupProperties", "rbtDruh", "Druh").Free().With([this](QWidget& control) {
            auto& group = dynamic_cast<TfwCustomRadioGroup&>(control);
            group.GetProperties().Items =
                std::vector<RadioItem>{{QStringLiteral("Standardní (Po - Pá)"), kStandardPattern}, {QStringLiteral("Jiný"), kOtherPattern}};
            group.GetProperties().Columns = 2;
            group.GetProperties().ImmediatePost = true;
            group.GetProperties().OnEditValueChanged = [this](CustomEdit&) { FollowPattern(); };
        });
    }
    Node SequenceNode()
    {
        return Edit("TfwComboBoxProperties", "cboSekvence", "Sekvence")
            .Free()
            .Hint(QStringLiteral("Uveďte nejkratší opakující se sekvenci pracovních směn a dnů volna.\r\nDny oddělujte středníkem"))
            .With([this](QWidget& control) {
                auto& settings = dynamic_cast<TfwCustomComboBox&>(control).GetProperties();
                settings.CharCase = CharCase::Upper;
                settings.OnChange = [this](CustomEdit&) { ShowWhetherSaved(); };
                settings.OnEditValueChanged = [this](CustomEdit&) { ShowWhetherSaved(); };
            });
    }
    CustomEdit& Editor(const char* name) { return RequireControl<CustomEdit>(*this, name); }
    QDate Day(const char* name) { return Editor(name).EditValue().ToDate(); }
    QString Sequence() { return Editor("cboSekvence").Text().trimmed(); }
    TfwComboBoxProperties& SavedSequences() { return dynamic_cast<TfwCustomComboBox&>(Editor("cboSekvence")).GetProperties(); }
    bool IsStandard() { return Editor("rbtDruh").EditValue().ToInt() == kStandardPattern; }

    // Keeps the two days in order by moving the one that the user didn't touch. With 1 May to 31
    // May, entering 10 June as the start moves the end to 10 June as well. If that assignment
    // reports a change in turn, the days are equal by then and the call returns at once.
    void MoveOther(CustomEdit& changed)
    {
        CustomEdit &from = Editor("datOd"), &to = Editor("datDo");
        if (from.EditValue().IsNull() || to.EditValue().IsNull() || Day("datOd") <= Day("datDo")) return;
        (&changed == &from ? to : from).SetEditValue(changed.EditValue());
    }
    void FollowPattern()
    {
        const bool standard = IsStandard();
        // The standard pattern goes with holidays filled in, so the box is ticked as well as
        // locked. Going to the other pattern unlocks it and leaves the tick as it is.
        if (standard) Editor("chkSvatky").SetEditValue(true);
        Editor("chkSvatky").setEnabled(!standard);
        Editor("cboSekvence").setEnabled(!standard);
        ShowWhetherSaved();
    }
    // Deleting is offered when the trimmed text matches a saved sequence. This has to be called
    // again whenever the text, the pattern or the saved items change.
    void ShowWhetherSaved() { RequireControl(*this, "btnSmazat").setEnabled(!IsStandard() && SavedSequences().IndexOf(Sequence()) >= 0); }
    void ReadSaved()
    {
        std::vector<ComboItem> items;
        for (QueryRows row("SELECT cisId, cisPopis FROM cisCisel WHERE cis_tcId=@type ORDER BY cisPopis", {{"type", kShiftSequences}});
             row.Next();)
            items.emplace_back(row["cisPopis"].ToText(), row["cisId"].ToInt());
        SavedSequences().Items = std::move(items);
    }
    void DeleteSaved()
    {
        // The index is looked up anew from the text, and a text that isn't saved deletes nothing.
        const int index = SavedSequences().IndexOf(Sequence());
        if (index < 0) return;
        GetDB().Run("DELETE FROM cisCisel WHERE cisId=@id", {{"id", SavedSequences().Items()[size_t(index)].object}});
        Editor("cboSekvence").Clear();
        // The items are read again so that the deleted sequence is no longer offered or recognised
        // as saved.
        ReadSaved();
        ShowWhetherSaved();
    }

    QString CheckDays()
    {
        const QDate from = build_.from, to = build_.to;
        // An invalid QDate compares as less than a valid one. An empty start is therefore kept out
        // of this test, and an empty start or end is caught by the last one as a wrong interval.
        if (from.isValid() && from < earliest_) return QStringLiteral("Datum OD nesmí být menší než %1").arg(DayText(earliest_));
        if (to > latest_) return QStringLiteral("Datum DO nesmí být větší než %1").arg(DayText(latest_));
        return from.isValid() && from <= to ? QString() : QStringLiteral("Chybný interval období");
    }
    // Fills build_.sequence and returns the problem, or an empty text. build_.from must be set
    // already, as the standard week is made from it.
    QString ReadSequence()
    {
        if (IsStandard()) {
            build_.sequence = StandardWeek(build_.from, firstShift_);
            return {};
        }
        const QString text = Sequence();
        const bool isSaved = SavedSequences().IndexOf(text) >= 0;
        if (text.isEmpty()) return QStringLiteral("Není uveden harmonogram");
        QStringList wrong;
        build_.sequence = ReadShiftSequence(text, wrong);
        // A sequence that matches a saved one is used as parsed, without a report on its elements
        // or another offer to save it.
        if (isSaved) return {};
        if (!wrong.isEmpty()) return QStringLiteral("Chyba na pozici prvku č.%1.").arg(wrong.join(','));
        // Answering No just leaves the sequence out of the code list; it is still used for this
        // build.
        if (FwMessageDlg(QStringLiteral("Uložit zadanou sekvenci ?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes)
            GetDB().Run("INSERT INTO cisCisel (cis_tcId, cisPopis, cisPouzit, cisPristup, cisObdobiOd, cisObdobiDo) VALUES (@type, @text, "
                        "1, 0, @from, @to)",
                {{"type", kShiftSequences}, {"text", text}, {"from", kFirstObdobi}, {"to", kLastObdobi}});
        return {};
    }
    void Build()
    {
        // Text still being typed has to become the editor's value before it is read below. An
        // editor that refuses its text keeps the window open.
        for (const char* editor : {"datOd", "datDo", "cboSekvence"})
            if (!Editor(editor).PostEditValue()) return;
        build_.from = Day("datOd");
        build_.to = Day("datDo");
        build_.withHolidays = Editor("chkSvatky").EditValue().ToBool();
        QString problem = CheckDays();
        // The sequence comes after the days because reading it may ask a question and save a row,
        // which shouldn't happen for a span that is refused anyway.
        if (problem.isEmpty()) problem = ReadSequence();
        if (problem.isEmpty()) return accept();
        FwMessageDlg(problem, DialogType::Error);
    }

    // Starts as a copy of the proposal, so whatever the window doesn't ask about, such as the
    // calendar, is returned as it came. After a refused attempt it may be partly filled, but the
    // next one sets the days and the holidays again.
    CalendarBuild build_;
    const double firstShift_;
    // The order matters: members are initialised as declared, and latest_ is computed from
    // earliest_.
    const QDate earliest_, latest_;
};

}

std::optional<CalendarBuild> AskCalendarBuild(const CalendarBuild& proposed, double firstShift)
{
    TfrmPracKalPar dialog(proposed, firstShift);
    if (!dialog.Execute()) return {};
    return dialog.Result();
}
