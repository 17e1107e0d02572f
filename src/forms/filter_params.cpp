/*
 * Asks the user for the values of query parameters and filter conditions and turns the answers
 * into SQL literals. The questions live in params_, and record i of the grid shows params_[i] with
 * an editor of its own; hidden_ holds parameters that are never shown. Edits in the grid go
 * straight into params_, while changes made in code are followed by ShowRows. AskAndApply is the
 * full path: it loads the questions, runs the dialog and writes the answers into the filter's SQL.
 * A cancelled dialog puts the earlier values back.
 */
#include "forms/filter_params.h"
#include "controls/blob_edit.h"
#include "controls/date_edit.h"
#include "controls/edit_kinds.h"
#include "controls/grid.h"
#include "controls/look.h"
#include "controls/tree_popup_edit.h"
#include "core/db.h"
#include "forms/filter_question.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include "shell/guard.h"
#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QPushButton>
#include <QVBoxLayout>

// The dialog borrows the panel while it is shown.
class TfrmFilterDialog final : public TfwModalForm {
public:
    explicit TfrmFilterDialog(TfrmFilterParams& panel);
    bool AppliesFormMetadata() const override { return false; }
    void accept() override
    {
        // The cell being edited is posted first; if its value is refused, the dialog stays open.
        if (panel_.PostEditing()) TfwModalForm::accept();
    }
    bool eventFilter(QObject* site, QEvent* event) override;

private:
    TfrmFilterParams& panel_;
};

TfrmFilterDialog::TfrmFilterDialog(TfrmFilterParams& panel)
    : TfwModalForm(QStringLiteral("frmFilterDialog"))
    , panel_(panel)
{
    constexpr int kMargin = 15, kButtonWidth = 85, kButtonHeight = 24;
    setWindowTitle(QStringLiteral("Parametry filtru"));
    setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint);
    setMinimumSize(350, 250);
    resize(380, 280);
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
    for (QAbstractButton* button : buttons->buttons()) {
        button->setFixedSize(ForLetters(kButtonWidth), ForLetters(kButtonHeight));
        button->setIcon({});
    }
    connect(buttons, &QDialogButtonBox::accepted, this, [this] { accept(); });
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(kMargin, kMargin, kMargin, 7);
    column->setSpacing(13);
    // The layout makes the panel a child of the dialog. RunDialog has to take it back before the
    // dialog is destroyed, as Qt deletes a widget's children with it.
    column->addWidget(&panel, 1);
    column->addWidget(buttons);
    panel.show();
    panel.FocusFirst();
    // Qt drops the filter together with the dialog, so nothing has to be undone on the panel.
    panel.grid_->Site()->installEventFilter(this);
}

// Enter goes from answer to answer; on the last one it confirms them, and F2 or a letter changes it.
bool TfrmFilterDialog::eventFilter(QObject* site, QEvent* event)
{
    const auto* const key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
    const TfwGridDataController& answers = panel_.grid_->ActiveView()->DataController;
    const bool isEnter = key && (key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter);
    // With three questions the last row is 2. Enter on rows 0 and 1 goes on to the grid, which
    // moves to the next answer by its GoToNextCellOnEnter.
    if (!isEnter || answers.FocusedRow() != answers.RowCount() - 1) return TfwModalForm::eventFilter(site, event);
    accept();
    // The key is used up here, so the grid doesn't handle it as well.
    return true;
}

// Values

Variant GetFilterValueVariant(const TfwFilterValue& value)
{
    // Only text answers are masks to be turned into LIKE patterns; other values pass unchanged.
    return value.isText ? Variant(GetDB().MaskToLike(value.value.ToText())) : value.value;
}

// A text answer is always written as a string. Other values are written by their type, with null
// first replaced by the default for that type; when the type is Unknown, the value itself decides
// the form.
QString FormatFilterValue(const TfwFilterValue& value, const IfwSQLFormatter& formatter)
{
    if (value.isText) return formatter.FormatString(GetFilterValueVariant(value).ToText());
    const Variant known = GetDB().NullToDefault(value.value, value.type);
    return value.type == FieldType::Unknown ? formatter.FormatVariant(known) : formatter.FormatValue(known, value.type);
}

TfwFilterValues TfrmFilterParams::Values(unsigned kinds) const
{
    TfwFilterValues values{dataSetName_, {}};
    for (const auto& param : params_) {
        // A condition is text only under a "like" operator, so "=" on a string column compares the
        // value as typed, without masks. A data set parameter is text whenever its type is String.
        const bool isText = param->kind == fpCondition ? param->isLike : param->type == FieldType::String;
        if (param->kind & kinds) values.items.push_back({param->name, param->type, isText, param->value});
    }
    return values;
}

TfwFilterValues TfrmFilterParams::GetDataSetValues() const
{
    TfwFilterValues values = Values(fpDataSetParam);
    // Hidden ones come last, so a search by name, as in GetParamValue, meets a shown parameter
    // first.
    values.items.insert(values.items.end(), hidden_.begin(), hidden_.end());
    return values;
}

void TfrmFilterParams::ApplyDataSetParams(IfwDEO& dataSet) const
{
    for (const TfwFilterValue& value : GetDataSetValues().items) {
        // The literal is written by the data set's own factory, as its connection may differ from
        // the main one.
        const QString literal = FormatFilterValue(value, dataSet.GetFactory());
        // Comparing first keeps a data set open when no answer has changed.
        if (dataSet.GetMacro(value.name) != literal) dataSet.SetMacro(value.name, literal); // which closes it
    }
}

// Accepts both ":Name" and "Name" and gives the finished SQL literal, where GetFilterParamValue
// gives the plain value. For an unknown name it returns false and leaves `value` alone.
bool TfrmFilterParams::GetParamValue(const QString& name, Variant& value)
{
    const QString bare = name.startsWith(':') ? name.mid(1) : name;
    for (const TfwFilterValue& known : GetDataSetValues().items)
        if (known.name.compare(bare, Qt::CaseInsensitive) == 0) {
            value = FormatFilterValue(known, GetDB());
            return true;
        }
    return false;
}

// Looks through the shown questions only; hidden parameters are not found. The pointer holds until
// the question is removed.
TfrmFilterParams::TfwFilterParam* TfrmFilterParams::Find(const QString& name) const
{
    for (const auto& param : params_)
        if (param->name.compare(name, Qt::CaseInsensitive) == 0) return param.get();
    return nullptr;
}

Variant TfrmFilterParams::GetFilterParamValue(const QString& name) const
{
    const TfwFilterParam* const param = Find(name);
    return param ? param->value : Variant();
}

void TfrmFilterParams::SetFilterParamValue(const QString& name, const Variant& value)
{
    // An unknown name is ignored. The question's onChange isn't called here.
    if (TfwFilterParam* const param = Find(name)) param->value = value;
    ShowRows();
}

void TfrmFilterParams::ResetValues()
{
    // The initial value is the one the question was added with, not one that LoadValues brought
    // later.
    for (const auto& param : params_) param->value = param->initial;
    ShowRows();
}

void TfrmFilterParams::SaveValues(TfwBaseProperties& bag, unsigned kinds) const
{
    bag.Clear();
    for (const auto& param : params_)
        if (param->kind & kinds) bag.SetValue(param->name, param->value);
}

// Values are matched by name, so answers survive a reload of the questions. A question that the
// bag doesn't know keeps its value.
void TfrmFilterParams::LoadValues(const TfwBaseProperties& bag, unsigned kinds)
{
    for (const auto& param : params_)
        if ((param->kind & kinds) && bag.Exists(param->name)) param->value = bag.GetValue(param->name);
    ShowRows();
}

QString TfrmFilterParams::GetFilterText() const
{
    QStringList texts;
    for (size_t i = HasReportHandler ? 1 : 0; i < params_.size(); ++i) { // a report's first question is its language
        const TfwFilterParam& param = *params_[i];
        texts.append(param.caption + ' ' + param.operation + ' ' + param.editor->DisplayText(param.value));
    }
    return texts.join(QLatin1StringView(", "));
}

// Questions

TfrmFilterParams::TfrmFilterParams(QWidget* owner)
    : QWidget(owner)
    , grid_(new TfwGrid(this))
{
    setObjectName("frmFilterParams");
    grid_->setObjectName("grdParamsMain");
    TfwGridView& view = grid_->AddView(QStringLiteral("TfwGridTableView"), QStringLiteral("grdParams"));
    const auto column = [&](const char* name, const char* caption, int width) {
        TfwGridColumn& item = view.CreateItem();
        item.setObjectName(name);
        item.Caption = QString::fromUtf8(caption);
        item.Width = width;
        return &item;
    };
    name_ = column("colParamName", "Parametr", 130);
    operation_ = column("colParamOper", "Operátor", 60);
    value_ = column("colParamValue", "Hodnota", 140);
    // The focus can only rest on answers, which lets Enter go straight from one to the next.
    for (TfwGridColumn* item : {name_, operation_}) {
        item->Options.Editing = false;
        item->Options.Focusing = false;
    }
    // The shared defaults come first, so the settings below win over them.
    if (GetForms()) GetForms()->ApplyGridDefaults(*grid_);
    view.OptionsData.Editing = true;
    view.OptionsView.ColumnAutoWidth = true;
    view.OptionsView.GroupByBox = false;
    // Rows stay in the order of the questions, on which the dialog's test for the last one relies.
    view.OptionsCustomize.ColumnSorting = false;
    view.OptionsBehavior.GoToNextCellOnEnter = true;
    // Each row gets the editor of its own question. The bounds test covers calls for a record
    // without one.
    value_->OnGetProperties = [this](TfwGridColumn&, int record) {
        return record >= 0 && record < int(params_.size()) ? params_[size_t(record)]->editor.get() : nullptr;
    };
    view.OnEditValueChanged = [this](TfwGridView& shown, TfwGridColumn& item) {
        const int record = shown.DataController.FocusedRecord();
        TfwFilterParam& param = *params_.at(size_t(record));
        param.value = shown.DataController.Value(record, item.Data());
        // The function is copied before it runs, because it may reload the questions and so
        // destroy the one that holds it.
        if (const std::function<void()> changed = param.onChange) Guarded(changed);
    };
    auto* const whole = new QVBoxLayout(this);
    whole->setContentsMargins(0, 0, 0, 0);
    whole->addWidget(grid_);
    // The panel starts hidden; its owner or the dialog shows it.
    hide();
}

TfrmFilterParams::~TfrmFilterParams()
{
    // Otherwise the grid would be deleted by the QWidget base, after the members and with them the
    // editors are gone.
    delete grid_; // it paints with the questions' editors
}

// Rewrites the whole grid from params_, so it must follow every change to the questions or their
// values made in code.
void TfrmFilterParams::ShowRows()
{
    TfwGridView& view = *grid_->ActiveView();
    view.BeginUpdate();
    view.DataController.SetRecordCount(int(params_.size()));
    for (int i = 0; i < int(params_.size()); ++i) {
        const TfwFilterParam& param = *params_[size_t(i)];
        view.DataController.SetValue(i, name_->Data(), param.caption);
        view.DataController.SetValue(i, operation_->Data(), param.operation);
        view.DataController.SetValue(i, value_->Data(), param.value);
    }
    view.EndUpdate();
}

void TfrmFilterParams::AddParam(FilterParamKind kind, const TfwParamCreateInfo& description, FieldType type)
{
    // The question lives on the heap because its editor keeps a pointer to its `source`, which
    // must not move when the vector grows. Sharing also lets AskAndApply hold on to the old
    // questions.
    auto param = std::make_shared<TfwFilterParam>();
    param->kind = kind;
    param->name = description.name;
    param->caption = description.caption;
    param->operation = description.operation.isEmpty() ? QStringLiteral("=") : description.operation;
    param->type = type;
    // "LIKE" and "not like" both count, so their answers go through the mask conversion.
    param->isLike = description.operation.contains(QLatin1StringView("like"), Qt::CaseInsensitive);
    param->initial = param->value = description.value;
    param->ask = description.ask;
    param->extra = description.extra;
    param->onChange = description.onChange;
    // May still change the type: a list whose type is Unknown takes that of its key field.
    MakeEditor(*param, description);
    params_.push_back(std::move(param));
    ShowRows();
}

void TfrmFilterParams::MakeEditor(TfwFilterParam& param, const TfwParamCreateInfo& description)
{
    // Indexed by FilterEditor, so the order must match that enumeration. The list from SQL and the
    // list of a field share one class and differ only in where their rows come from.
    static constexpr const char* kClasses[] = {"TfwMaskEditProperties", "TfwNumberEditProperties", "TfwDateEditProperties",
        "TfwTimeEditProperties", "TfwCheckBoxProperties", "TfwLookupComboBoxProperties", "TfwLookupComboBoxProperties",
        "TfwTreePopupEditProperties", "TfwBlobEditProperties"};
    param.editor = CreateEditProperties(QLatin1StringView(kClasses[int(description.editor)]));
    param.editor->ImmediatePost = true; // a choice counts as soon as it is made
    if (auto* const date = dynamic_cast<TfwDateEditProperties*>(param.editor.get())) {
        date->SaveTime = description.withTime;
        date->ShowTime = description.withTime;
    }
    if (auto* const memo = dynamic_cast<TfwBlobEditProperties*>(param.editor.get())) memo->BlobEditKind = BlobKind::Memo;
    if (auto* const list = dynamic_cast<LookupProperties*>(param.editor.get())) {
        list->ListSource = &param.source;
        list->KeyFieldNames = description.keyField;
        list->ListFieldNames = description.listFields;
    }
    if (description.editor == FilterEditor::SqlList || description.editor == FilterEditor::SqlTree) OpenList(param, description);
    const Field* const field = description.editor == FilterEditor::FieldList ? description.lookupField : nullptr;
    // This list comes from the field's own lookup data set and needs no query here.
    if (field && field->LookupDataSet) SetUpFieldList(*field, param.source, dynamic_cast<LookupProperties&>(*param.editor));
}

void TfrmFilterParams::OpenList(TfwFilterParam& param, const TfwParamCreateInfo& description)
{
    if (description.lookupSQL.trimmed().isEmpty()) return; // nobody has written its query yet
    param.list.Open(
        {description.lookupSQL, description.connection, description.keyField, description.listFields, description.listWidths}, this);
    // With an integer key in the list the answer is later written as an integer. A type already
    // known, such as that of a filter's column, is kept.
    if (const Field* const key = param.list.Data()->FindField(description.keyField); key && param.type == FieldType::Unknown)
        param.type = key->Type();
    auto& properties = dynamic_cast<LookupProperties&>(*param.editor);
    param.list.SetUp(properties);
    if (auto* const tree = dynamic_cast<TfwTreePopupEditProperties*>(&properties)) tree->ListParentFieldName = QStringLiteral("ParentID");
}

void TfrmFilterParams::RefreshFilterLookups()
{
    // Only lists that were opened by a query of their own are read again, and only those of data
    // set parameters, not of conditions.
    for (const auto& param : params_)
        if (param->kind == fpDataSetParam && param->list.Data()) param->list.Data()->Reopen(true);
}

void TfrmFilterParams::ClearParams(unsigned kinds, bool withExtra)
{
    // The open cell and the rows go first, because they use editors that the next step destroys.
    CancelEditing();
    grid_->ActiveView()->DataController.SetRecordCount(0);
    // With `withExtra`, questions marked as extra go whatever their kind.
    std::erase_if(params_, [&](const auto& param) { return (param->kind & kinds) || (withExtra && param->extra); });
    if (kinds & fpDataSetParam) hidden_.clear();
    ShowRows();
}

int TfrmFilterParams::CountParams(unsigned kinds, Count count) const
{
    // A condition always counts; a data set parameter with a usable default doesn't count as open.
    // With one condition, two parameters of which one must be asked, and three hidden ones, Open
    // gives 2, Shown 3 and WithHidden 6.
    const auto shown = std::count_if(params_.begin(), params_.end(),
        [&](const auto& param) { return (param->kind & kinds) && (param->kind != fpDataSetParam || param->ask || count != Count::Open); });
    return int(shown) + (count == Count::WithHidden && (kinds & fpDataSetParam) ? int(hidden_.size()) : 0);
}

// The dialog

bool TfrmFilterParams::PostEditing() { return !grid_->Site() || grid_->Site()->CloseEditor(true); }

void TfrmFilterParams::FocusFirst()
{
    TfwGridView& view = *grid_->ActiveView();
    view.DataController.FocusRow(0);
    view.Controller.SetFocusedItem(value_);
    grid_->setFocus();
}

void TfrmFilterParams::CancelEditing()
{
    if (grid_->Site()) grid_->Site()->CloseEditor(false);
}

// True when there is nothing to ask or the user confirmed. `openOnly` decides only whether the
// dialog appears; once it does, it shows all the questions.
bool TfrmFilterParams::ShowDialog(bool openOnly)
{
    return CountParams(fpDataSetParam, openOnly ? Count::Open : Count::Shown) == 0 || RunDialog();
}

bool TfrmFilterParams::RunDialog()
{
    TfwProperties before;
    // Edits go into the questions at once, so all their values are noted here for a cancel.
    SaveValues(before, ~0u);
    QWidget* const home = parentWidget();
    // isHidden tells the panel's own state, whereas isVisible would also be false when only the
    // parent is hidden.
    const bool wasShown = !isHidden();
    bool accepted;
    {
        TfrmFilterDialog dialog(*this);
        accepted = dialog.Execute();
        if (!accepted) CancelEditing();
        // Must happen inside this block, before the dialog's destructor can delete the panel.
        setParent(home);
    }
    if (home && home->layout() && wasShown) home->layout()->addWidget(this);
    // setParent hides a widget, so the earlier state has to be set again.
    setVisible(wasShown);
    if (!accepted) LoadValues(before, ~0u);
    return accepted;
}

// Returns false when there is no engine, no filter or the user cancels, and then filterSQL is
// unchanged. It is also unchanged, with true, when nothing has to be asked.
bool TfrmFilterParams::AskAndApply(
    DataSet* dataSet, const QString& viewID, AskFlags flags, QString& filterSQL, const QString& filterID, const QString& objectID)
{
    IfwDEO* const engine = GetDEOIntf(dataSet, true);
    if (!engine || filterSQL.isEmpty()) return false;
    constexpr unsigned kAsked = fpCondition | fpDataSetParam;
    // Copies the pointers, not the questions. ClearParams only lets go of them, so after a cancel
    // they come back with their answers, editors and lists.
    const auto paramsBefore = params_;
    const auto hiddenBefore = hidden_;
    {
        const CursorGuard cursor(CursorKind::Hourglass);
        TfwProperties before;
        if (flags.keepValues) SaveValues(before, kAsked);
        ClearParams(kAsked);
        // Parameters named only in the filter are asked too, but are marked as extra. They are
        // loaded before the conditions, which may need them to open the data set.
        LoadDataSetParams(objectID.isEmpty() ? viewID : objectID, engine->GetBaseSQL(), false, filterSQL);
        LoadFilterParams(viewID, filterID, dataSet);
        // Without keepValues the bag is empty and the fresh defaults stay.
        LoadValues(before, kAsked);
    }
    if (CountParams(kAsked, flags.all ? Count::Shown : Count::Open) == 0) return true;
    if (!RunDialog()) {
        params_ = paramsBefore;
        hidden_ = hiddenBefore;
        ShowRows();
        return false;
    }
    filterSQL = WithAnswers(filterSQL, engine->GetFactory());
    return true;
}

QString TfrmFilterParams::WithAnswers(const QString& filterSQL, const IfwSQLFormatter& formatter) const
{
    const TfwFilterValues answers = GetFilterValues();
    return ReplaceMacros(filterSQL, [&](const QString& name, QString& value) {
        for (const TfwFilterValue& answer : answers.items) {
            // Answers are named with the hash signs and macros without them: the macro "Row3"
            // takes the answer "#Row3#".
            if (answer.name.compare('#' + name + '#', Qt::CaseInsensitive) != 0) continue;
            value = FormatFilterValue(answer, formatter);
            return true;
        }
        // A macro that belongs to no answer is left to ReplaceMacros.
        return false;
    });
}
