/*
 * Lets the user tick periods and wage codes and say whose results are wanted, and hands the ticks
 * back as ids joined by commas. Periods and Codes run parallel to the rows of the two check lists,
 * tied together by index alone. Each click leads to UpdateOk, which reads the ticks anew and
 * enables OK once every visible list has one. A nested dialog keeps ticks under a name in the
 * user's report settings and brings them back. TakeChosenPersons turns the choice of persons into
 * keys, opening the picker if needed.
 */
#include "payroll/screens/select_periods.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "controls/lists.h"
#include "core/db.h"
#include "core/fw_data_set.h"
#include "forms/screen_controls.h"
#include "payroll/registers/report_settings.h"
#include "payroll/screens/select_people.h"
#include <QBoxLayout>
#include <QLineEdit>
#include <QRegularExpressionValidator>
#include <QShowEvent>

namespace {

constexpr char kPeriodsKey[] = "Obdobi", kCodesKey[] = "Kody"; // in the user's settings of reports
constexpr int kWidthOfBoth = 620, kListHeight = 480;

// Keeps what is ticked under a name, and finds it again.
class TfrmVpaVyberParLoadSave : public TfwModalForm {
public:
    enum class Mode { Save, Load };
    // When saving, the caller passes the ticked ids. When loading, both lists start empty and are
    // filled from the section of the name that the user picks.
    TfrmVpaVyberParLoadSave(Mode mode, const QString& prefix, const QString& periods = {}, const QString& codes = {})
        : TfwModalForm("frmVpaVyberParLoadSave")
        , saves_(mode == Mode::Save)
        , prefix_(prefix)
    {
        setWindowTitle(saves_ ? QStringLiteral("Uložit parametry") : QStringLiteral("Načíst parametry"));
        auto* const rows = new QVBoxLayout(this);
        rows->setSizeConstraint(QLayout::SetFixedSize);
        FormBuilder builder([](const QString&) { return nullptr; });
        rows->addWidget(builder.Build(Group("", "Výběr",
                                          {Choice("cboNazev", "Název", {}).Free().Wide(), Check("chkObdobi", "Období").Free().Wide(),
                                              Check("chkKody", "Kódy").Free().Wide()}),
            this));
        auto* const buttons = new QHBoxLayout;
        auto* const left = new QHBoxLayout;
        buttons->addLayout(left);
        buttons->addStretch(1);
        ok_ = AddButton(*buttons, *this, "btnOk", saves_ ? "Uložit" : "Načíst", [this] { Confirm(); });
        ok_->setDefault(true);
        AddButton(*buttons, *this, "btnStorno", "Storno", [this] { reject(); });
        delete_ = AddButton(*left, *this, "btnSmazat", "Smazat", [this] { Erase(); }); // last, or Enter would end there
        rows->addLayout(buttons);
        SetUpName();
        for (TfwCustomCheckBox* box : {&Box("chkObdobi"), &Box("chkKody")}) {
            box->OwnProperties().Find("ImmediatePost")->Set(true);
            box->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { UpdateButtons(); };
        }
        // Comes before ReadNames, which ends by updating the buttons from the ticks set here.
        ShowLists(periods, codes);
        ReadNames();
    }
    bool HandlesEnterKey() const override { return !ok_->isEnabled(); } // a name and Enter: done
    // Empty also when the user has unticked the box. Confirm then writes no such key, and
    // LoadSelection leaves that list as it was.
    QString Periods() { return Box("chkObdobi").Checked() ? periods_ : QString(); }
    QString Codes() { return Box("chkKody").Checked() ? codes_ : QString(); }

private:
    TfwCustomCheckBox& Box(const char* name) { return RequireControl<TfwCustomCheckBox>(*this, name); }
    TfwCustomComboBox& Name() { return RequireControl<TfwCustomComboBox>(*this, "cboNazev"); }
    // With the prefix "MzdovePolozky/" and the name "leden" the section is "MzdovePolozky/leden".
    QString Section() { return prefix_ + Name().Text(); }

    void SetUpName()
    {
        TfwComboBoxProperties& settings = Name().GetProperties();
        settings.ImmediatePost = true;
        // Saving accepts a new name or an old one to overwrite, while loading offers just the
        // names that exist.
        settings.DropDownListStyle = saves_ ? DropDownStyle::EditList : DropDownStyle::FixedList;
        settings.OnChange = [this](CustomEdit&) { UpdateButtons(); };
        settings.OnEditValueChanged = [this](CustomEdit&) {
            // Only loading takes the lists from the picked name. When saving, an old name may be
            // picked without losing the ticks that are to be stored under it.
            if (!saves_) ReadSelection();
            UpdateButtons();
        };
        // The name becomes part of a section's heading in the ini file, so brackets, slashes and
        // spaces are kept out: "leden_1" can be typed, "leden 1" can't. The pattern lets an empty
        // name pass, which UpdateButtons catches.
        if (auto* const line = qobject_cast<QLineEdit*>(Name().Input()); line && saves_)
            line->setValidator(new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[A-Za-z0-9_-]*")), line));
    }
    void ReadNames()
    {
        QStringList names;
        // The prefix ends with a slash, so the key "Mzdy" doesn't pick up sections of "MzdyRok/".
        // What follows the prefix is the name shown.
        for (const QString& section : GetReportsIni().ReadSections())
            if (section.startsWith(prefix_, Qt::CaseInsensitive)) names.append(section.mid(prefix_.size()));
        names.sort(Qt::CaseInsensitive);
        Name().GetProperties().Items = std::vector<ComboItem>(names.begin(), names.end());
        UpdateButtons();
    }
    void ReadSelection()
    {
        const IniFile ini = GetReportsIni();
        ShowLists(ini.ReadString(Section(), kPeriodsKey), ini.ReadString(Section(), kCodesKey));
    }
    // A list without ids gets an unticked, disabled box, as there is nothing to keep or to load.
    // The tooltip shows the ids themselves.
    void ShowLists(const QString& periods, const QString& codes)
    {
        periods_ = periods;
        codes_ = codes;
        for (const auto& [name, list] : {std::pair("chkObdobi", periods_), {"chkKody", codes_}}) {
            Box(name).SetChecked(!list.isEmpty());
            Box(name).setEnabled(!list.isEmpty());
            Box(name).setToolTip(list);
        }
    }
    void UpdateButtons()
    {
        const bool isNamed = !Name().Text().isEmpty();
        // A name alone isn't enough to confirm, since a section without either list would hold
        // nothing. Deleting needs no more than the name.
        ok_->setEnabled(isNamed && (Box("chkObdobi").Checked() || Box("chkKody").Checked()));
        delete_->setEnabled(isNamed);
    }
    void Confirm()
    {
        if (saves_)
            IniFile::Change(GetReportsIni().FileName(), [this](IniFile& ini) {
                // The old section goes first. Otherwise a list that is unticked this time would
                // survive from an earlier save under the same name.
                ini.EraseSection(Section());
                if (!Periods().isEmpty()) ini.WriteString(Section(), kPeriodsKey, Periods());
                if (!Codes().isEmpty()) ini.WriteString(Section(), kCodesKey, Codes());
            });
        accept();
    }
    void Erase()
    {
        // Section() reads the name from the combo box, so the name may be cleared only after the
        // section is erased. The dialog stays open for another choice.
        IniFile::Change(GetReportsIni().FileName(), [this](IniFile& ini) { ini.EraseSection(Section()); });
        Name().Clear();
        ReadNames();
    }

    const bool saves_;
    const QString prefix_;
    QString periods_, codes_;
    TfwButton *ok_ = nullptr, *delete_ = nullptr;
};

}

TfrmVpaVyberPar::TfrmVpaVyberPar(QWidget* parent)
    : TfwModalForm("frmVpaVyberPar", parent)
{
    setWindowTitle(QStringLiteral("Výběr parametrů"));
    auto* const rows = new QVBoxLayout(this);
    auto* const lists = new QHBoxLayout;
    periods_ = AddPanel("pnlObdobi", "Období", "clbObdobi");
    codes_ = AddPanel("pnlKody", "Kódy", "clbKody");
    lists->addWidget(periods_.place, 2);
    lists->addWidget(codes_.place, 3);
    rows->addLayout(lists, 1);
    setTabOrder(periods_.list, codes_.list); // their buttons come behind both
    rows->addWidget(persons_ = AddPersonChoice());
    auto* const buttons = new QHBoxLayout;
    save_ = AddButton(*buttons, *this, "btnUlozit", "&Uložit parametry", [this] { SaveSelection(); });
    load_ = AddButton(*buttons, *this, "btnNacist", "&Načíst parametry", [this] { LoadSelection(); });
    buttons->addStretch(1);
    ok_ = AddButton(*buttons, *this, "btnOk", "&Potvrdit", [this] { accept(); });
    ok_->setDefault(true);
    AddButton(*buttons, *this, "btnStorno", "&Storno", [this] { reject(); });
    rows->addLayout(buttons);
    ok_->setEnabled(false);
}

// Both panels give their buttons the same object names, and only the group box around them tells
// them apart. The Qt parents own all the widgets, so the returned pointers are just for access.
TfrmVpaVyberPar::Panel TfrmVpaVyberPar::AddPanel(const char* name, const char* caption, const char* list)
{
    auto* const place = new TfwGroupBox(this);
    place->setObjectName(name);
    place->SetCaption(QString::fromUtf8(caption));
    auto* const rows = new QVBoxLayout(place);
    auto* const items = new TfwCheckListBox(place);
    items->setObjectName(list);
    items->OnClickCheck = [this](TfwCheckListBox&, int) { UpdateOk(); };
    rows->addWidget(items);
    auto* const buttons = new QHBoxLayout;
    AddButton(*buttons, *place, "btnVse", "Vybrat vše", [this, items] { CheckAll(*items, true); });
    AddButton(*buttons, *place, "btnNic", "Zrušit výběr", [this, items] { CheckAll(*items, false); });
    rows->addLayout(buttons);
    return {place, items};
}

QWidget* TfrmVpaVyberPar::AddPersonChoice()
{
    auto* const place = new TfwGroupBox(this);
    place->SetCaption(QStringLiteral("Výběr osob"));
    auto* const row = new QHBoxLayout(place);
    for (const auto& [name, caption] : {std::pair("rbtnVse", "Všichni"), {"rbtnVybrane", "Vybraní"}, {"rbtnNovyVyber", "Výběr"}}) {
        choices_.push_back(new TfwRadioButton(QString::fromUtf8(caption), place));
        choices_.back()->setObjectName(name);
        row->addWidget(choices_.back());
    }
    row->addStretch(1);
    choices_.front()->setChecked(true);
    return place;
}

void TfrmVpaVyberPar::showEvent(QShowEvent* event)
{
    // The public switches are read at this moment, so the caller has to set them before the dialog
    // is shown.
    periods_.place->setVisible(ShowPeriods);
    codes_.place->setVisible(ShowCodes);
    persons_->setVisible(ShowPersonChoice);
    for (TfwButton* button : {save_, load_}) button->setVisible(!SettingsKey.isEmpty());
    // A spontaneous event comes from the window system, for example after minimizing, and must not
    // undo a size the user has chosen. With both lists the dialog is at least 620 wide, with one
    // it takes its minimum width.
    if (!event->spontaneous()) resize(std::max(minimumSizeHint().width(), ShowPeriods && ShowCodes ? kWidthOfBoth : 0), kListHeight);
    UpdateOk();
    TfwModalForm::showEvent(event);
}

bool TfrmVpaVyberPar::HandlesEnterKey() const { return !ok_->isEnabled(); }

// The entry and its row are added together. Anything added to one side only would shift the
// indexes by which GetCheckedLists and SetCheckedFromList match them.
void TfrmVpaVyberPar::AddPeriod(int obdId, const QString& text)
{
    Periods.push_back({obdId, text});
    periods_.list->AddItem(text);
}

// The user sees `shown`, but GetCheckedLists returns `text`.
void TfrmVpaVyberPar::AddCode(int mdkodId, const QString& text, const QString& shown)
{
    Codes.push_back({mdkodId, text});
    codes_.list->AddItem(shown);
}

void TfrmVpaVyberPar::AddPaid(const QString& codes)
{
    // Runs a query and hands over the rows of its first result set one by one. The callers read
    // columns by position, so the order in the SELECT matters: id, text and, for codes, the text
    // shown.
    const auto each = [](const QString& sql, const std::function<void(const ResultSet&, int)>& add) {
        const SqlResult found = GetDB().Run(sql);
        for (int row = 0; row < found.sets.at(0).Rows(); ++row) add(found.sets[0], row);
    };
    each("SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') FROM cisObdobi WHERE obdStav>0 ORDER BY obdId DESC",
        [this](const ResultSet& rows, int row) { AddPeriod(int(rows.At(row, 0).ToInt()), rows.At(row, 1).ToText()); });
    // Without a query for codes only the periods are added, and the list of codes stays as it was.
    if (codes.isEmpty()) return;
    each(codes, [this](const ResultSet& rows, int row) {
        AddCode(int(rows.At(row, 0).ToInt()), rows.At(row, 1).ToText(), rows.At(row, 2).ToText());
    });
}

void TfrmVpaVyberPar::OfferChosenPersons(bool offer)
{
    choices_[size_t(PersonChoice::Chosen)]->setEnabled(offer);
    // When nothing is offered, the choice falls back to everybody, so that the disabled button
    // can't stay the checked one.
    choices_[size_t(offer ? PersonChoice::Chosen : PersonChoice::All)]->setChecked(true);
}

// The ids come in the order of the rows: with 12, 11 and 10 listed and the first and last ticked,
// the result is "12,10". Nothing ticked gives empty strings, which is what UpdateOk tests for.
TfrmVpaVyberPar::Checked TfrmVpaVyberPar::GetCheckedLists(CheckedKind kind)
{
    QStringList ids, texts;
    TTabPole& items = ItemsOf(kind);
    for (int i = 0; i < int(items.size()); ++i) {
        TPole& item = items[size_t(i)];
        item.Selected = PanelOf(kind).list->Checked(i);
        if (!item.Selected) continue;
        ids.append(QString::number(item.Id));
        texts.append(item.Text);
    }
    return {ids.join(','), texts.join(',')};
}

void TfrmVpaVyberPar::SetCheckedFromList(CheckedKind kind, const QString& ids)
{
    // Whole ids are compared, so "12" doesn't tick 1 or 2. Ids that aren't in the list any more
    // are passed over, and an empty text clears all ticks.
    const QStringList wanted = ids.split(',');
    const TTabPole& items = ItemsOf(kind);
    for (int i = 0; i < int(items.size()); ++i) PanelOf(kind).list->SetChecked(i, wanted.contains(QString::number(items[size_t(i)].Id)));
    UpdateOk();
}

PersonChoice TfrmVpaVyberPar::GetPersonChoice() const
{
    const auto chosen = std::ranges::find_if(choices_, [](const QRadioButton* choice) { return choice->isChecked(); });
    // The position of the checked button is the value of the enum: the second button has index 1,
    // which is Chosen. The constructor checks the first one, so there is a choice from the start.
    return PersonChoice(chosen - choices_.begin());
}

void TfrmVpaVyberPar::CheckAll(TfwCheckListBox& list, bool checked)
{
    for (int i = 0; i < list.count(); ++i) list.SetChecked(i, checked);
    UpdateOk();
}

void TfrmVpaVyberPar::UpdateOk()
{
    // A list that isn't shown counts as done, or OK would wait for ticks that the user has no way
    // to make.
    const auto isChosen = [this](bool shown, CheckedKind kind) { return !shown || !GetCheckedLists(kind).ids.isEmpty(); };
    ok_->setEnabled(isChosen(ShowPeriods, CheckedKind::Periods) && isChosen(ShowCodes, CheckedKind::Codes));
}

void TfrmVpaVyberPar::SaveSelection()
{
    TfrmVpaVyberParLoadSave(TfrmVpaVyberParLoadSave::Mode::Save, SettingsKey + '/', GetCheckedLists(CheckedKind::Periods).ids,
        GetCheckedLists(CheckedKind::Codes).ids)
        .Execute();
}

void TfrmVpaVyberPar::LoadSelection()
{
    TfrmVpaVyberParLoadSave dialog(TfrmVpaVyberParLoadSave::Mode::Load, SettingsKey + '/');
    if (!dialog.Execute()) return;
    // An empty answer means that this list wasn't kept or was unticked in the dialog, so the
    // present ticks stay instead of being cleared.
    if (!dialog.Periods().isEmpty()) SetCheckedFromList(CheckedKind::Periods, dialog.Periods());
    if (!dialog.Codes().isEmpty()) SetCheckedFromList(CheckedKind::Codes, dialog.Codes());
}

QString TakeChosenPersons(const TfrmVpaVyberPar& dialog, const QString& offered, const QString& before)
{
    // Only ChooseNow needs the picker and the query. The other two choices are answered at once,
    // Chosen with what held before.
    if (dialog.GetPersonChoice() != PersonChoice::ChooseNow) return dialog.GetPersonChoice() == PersonChoice::All ? QString() : before;
    TfwDataSet people(offered, {.keyField = "Id", .editable = false});
    people.HideKeyField = false;
    people.Refresh();
    TfrmHromVybOsob picker;
    picker.srcVyber.SetDataSet(&people.GetDataSet());
    if (!picker.Execute()) return before;
    const QStringList chosen = picker.CollectSelected();
    // Picking every row offered is the same as everybody, so it returns the empty text instead of
    // a long list of keys.
    if (chosen.size() == people.GetDataSet().RecordCount()) return {};
    // Picking nobody must not return an empty text, as that would mean everybody. Three persons
    // picked out of forty give their keys, such as "7,9,15".
    return chosen.isEmpty() ? QStringLiteral("0") : chosen.join(',');
}
