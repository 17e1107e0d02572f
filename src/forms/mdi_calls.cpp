// Screens that call others: to pick a value there, or as context views; and the values that they read from each other.
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/lookup_edit.h"
#include "controls/tree_list.h"
#include "core/app.h"
#include "core/pump.h"
#include "core/query_rows.h"
#include "forms/form_container.h"
#include "forms/toolbar_proxy.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QMdiArea>
#include <QMenu>

// What belongs to the current record, offered in the toolbar.
struct TfwMDIForm::ContextView {
    QString caption;
    QString target; // a form, or "Container.Form"
    // Travels to the opened screen as CtxDefaultFilter, where InitContext stores it before the
    // toolbars apply their default filters.
    Variant filterID;
    QString ctxFilter;
    QString visibilityCondition; // "field=value"
    bool noDefaultFilter;
    // The entry in the toolbar's menu; ShowFittingContextViews shows or hides it each time the
    // menu opens.
    QAction* action;
};

namespace {

constexpr QLatin1StringView kArrow(" -> ");

// A closed list holds nothing, so ListOffers goes on to read it again instead of looking into it.
bool ListHolds(DataSet& list, const QString& keyField, const Variant& value)
{
    return list.Active() && !list.Lookup(keyField, {value}, keyField).empty();
}

// The list holds more than it offers for this record: other people's, too.
bool IsOffered(IfwDS& list, const LookupProperties& lookup, const QString& keyField, const Variant& value)
{
    // The condition is SQL text over the list's own columns. No callback or an empty text means
    // that every row is offered, and the database is not asked.
    const QString condition = lookup.OfferedRows ? lookup.OfferedRows() : QString();
    // The list's query becomes a derived table, so its ORDER BY is cut off first. Finding one row
    // is enough: no row gives a null value, and the record counts as not offered.
    return condition.isEmpty()
        || !GetDB()
                .Value(QStringLiteral("SELECT 1 FROM (%1) InterParse WHERE (%2) AND %3=@key")
                           .arg(GetSQLWithoutOrderBy(list.GetExpandedSQL()), condition, keyField),
                    {{"key", value}})
                .IsNull();
}

// A record made just now in the called form is not in the caller's list yet: that is read again once.
bool ListOffers(QObject* column, const Field& field, const Variant& value)
{
    // A column that is no lookup has no list to check against, so any value passes.
    const auto* const lookup = dynamic_cast<LookupProperties*>(GetControlProperties(column));
    if (!lookup) return true;
    // The list belongs either to the control or, if that names none, to the lookup field. Data set
    // and key must come from the same side, which is why both lines below test this.
    const bool ofField = !lookup->ListSource() && field.Kind() == FieldKind::Lookup;
    DataSet* const list = ofField ? field.LookupDataSet.data() : lookup->ListSource() ? lookup->ListSource()->GetDataSet() : nullptr;
    const QString key = ofField ? field.LookupKeyFields : lookup->KeyFieldNames();
    if (!list || key.isEmpty()) return true;
    IfwDS* const stored = GetDSIntf(list, true);
    // Looks first, and reads again only on a miss. A list without a stored data set cannot be read
    // again, so there a miss is final; so is a failed reopening.
    if (!ListHolds(*list, key, value) && (!stored || !stored->ReopenChecked(true) || !ListHolds(*list, key, value))) return false;
    return !stored || IsOffered(*stored, *lookup, key, value);
}

// "Korvat - [Osoby]" is "Korvat": the work area adds a maximised window.
int MainTitleLength()
{
    if (!GetMainFormIntf()) return 0;
    const QString title = GetMainFormIntf()->GetWorkArea().window()->windowTitle();
    // For "Korvat - [Osoby]" the child part starts at 6, so 6 characters count. A title without it
    // counts whole.
    const qsizetype child = title.indexOf(QLatin1StringView(" - ["));
    return int(child < 0 ? title.size() : child);
}

}

// Joins the caller's caption and the called form's into one path and shortens it to the space left
// beside the main title. What gives way depends on the lengths: first the steps in the middle,
// then the end of the first step, and at last both ends of the path.
QString CaptionPath(const QString& left, const QString& right)
{
    constexpr int kRoom = 115;
    const int room = kRoom - MainTitleLength();
    const int rightLength = int(right.size());
    const qsizetype split = left.indexOf(kArrow);
    // Without an arrow the split is -1, and left(-1) returns the whole text, so the head is then
    // the full caption.
    const QString head = left.left(split);
    // The 18 are ten characters of the head, two pairs of dots and the arrow of four. With room
    // for 109, a right part of 94 leaves 11 and comes here: it keeps 91 characters, 109 in all. A
    // negative count would return the whole text, hence the lower limit of 0.
    if (room - int(kArrow.size()) - rightLength <= 11) return head.left(10) + ".." + kArrow + right.left(std::max(0, room - 18)) + "..";
    if (left.size() + rightLength + kArrow.size() <= room) return left + kArrow + right;
    // Either there is no middle to drop, or dropping it is not enough. The 6 are the dots and the
    // arrow: with room for 109 and a right part of 20, the head keeps 83 characters.
    if (split < 0 || head.size() + rightLength + kArrow.size() > room)
        return head.left(std::max(0, room - 6 - rightLength)) + ".." + kArrow + right;
    QString tail = left.mid(split + kArrow.size());
    // The middle loses characters from its front, so the steps nearest to the new form stay
    // readable. The clamp keeps the cut between nothing and the whole middle.
    tail = tail.mid(std::clamp<qsizetype>(head.size() + rightLength + tail.size() + 9 - room, 0, tail.size()));
    while (!tail.isEmpty() && QStringLiteral(" ->").contains(tail.front())) tail.remove(0, 1);
    // The result reads like "A -> ..C -> D".
    return head + kArrow + ".." + tail + kArrow + right;
}

// A called form shows the path from its caller and no window number. Other windows get a number
// only above 0, as in "Osoby (2)".
QString OpeningCaption(const QString& own, int instance, const TfwFormCreationInfo& context, const TfwParams& params)
{
    const auto* const caller = dynamic_cast<IfwCallerForm*>(context.Caller.data());
    if (!caller) return instance > 0 ? own + QStringLiteral(" (%1)").arg(instance) : own;
    // Only a context view may bring its own caption this way; for other calls the parameter is
    // ignored.
    const Variant given = context.ContextView ? params.GetValue(QStringLiteral("_FormCaption_")) : Variant();
    return CaptionPath(caller->GetCallerCaption(), given.IsEmpty() ? own : given.ToText());
}

// Being called

IfwCallerForm* TfwMDIForm::Caller() const { return dynamic_cast<IfwCallerForm*>(creation_.context.Caller.data()); }

// Runs after the data are opened, because the value to return is read from the data set that the
// form has by then.
void TfwMDIForm::BindCaller()
{
    if (!IsCalledForm()) return;
    returnKeyField_ = creation_.context.CallerFieldName;
    // The key field goes in by reference, so whoever makes the data may change it. Without a data
    // set there are no data, and the action that returns a value stays disabled.
    ownData_ = CreateAbstractData(GetDataSet(), returnKeyField_);
    ApplyCalledFormState();
    for (QWidget* grid : grids_) {
        auto* const tree = dynamic_cast<TfwCustomTreeList*>(grid);
        TfwGridView* const view = tree     ? &tree->View()
            : dynamic_cast<TfwGrid*>(grid) ? dynamic_cast<TfwGrid*>(grid)->ActiveView()
                                           : nullptr;
        // A double click that the form handles itself is left alone. The answer of ChooseRow tells
        // the grid whether the click was used.
        if (view && !view->OnCellDblClick) view->OnCellDblClick = [this](TfwGridView&, const GridCell&) { return ChooseRow(); };
    }
}

void TfwMDIForm::ApplyCalledFormState() { ApplyGridEditing(true); }

std::unique_ptr<IfwAbstractData> TfwMDIForm::CreateAbstractData(DataSet* dataSet, QString&)
{
    return dataSet ? std::make_unique<TfwDSAbstractData>(*dataSet) : nullptr;
}

void TfwMDIForm::UpdateReturnValueAction()
{
    IfwAction& action = ownToolbar_->GetReturnValueAction();
    // With an active context filter the form has a caller too, but it serves for looking, not for
    // choosing a value. ChooseRow relies on both states set here.
    action.SetVisible(Caller() && !IsContextFilterActive());
    action.SetEnabled(ownData_ && !returnKeyField_.isEmpty() && !ownData_->IsDataEmpty());
}

// By Enter or a double click; while the list is edited they belong to its cells.
bool TfwMDIForm::ChooseRow()
{
    // Answering false leaves the key or click to its usual work; keyPressEvent then tries to go to
    // the next control.
    if (!Caller() || GetMainGrid() != ownToolbar_->GetGrid() || !ownToolbar_->IsReadOnly()) return false;
    if (const IfwAction& choose = ownToolbar_->GetReturnValueAction(); !choose.GetVisible() || !choose.GetEnabled()) return false;
    // ReturnValue may close this form, so it waits until the grid has finished with the present
    // event.
    Later(this, [this] { Guarded([this] { ReturnValue(); }); });
    return true;
}

void TfwMDIForm::ReturnValue()
{
    IfwCallerForm* const caller = Caller();
    // The check of pending changes stands last because it may ask the user, which is pointless if
    // there is nothing to return. It comes before the value is read, so the caller gets the saved
    // state.
    if (!caller || !ownData_ || returnKeyField_.isEmpty() || ownData_->IsDataEmpty() || !CheckPendingChanges(true)) return;
    // If the caller refuses the value, the form stays open and another row can be chosen.
    if (!caller->AcceptLookupValue(*ownData_, returnKeyField_, true)) return;
    if (Container())
        Container()->CloseForm();
    else
        CloseForm();
}

// Calling

bool TfwMDIForm::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    Field* field = GetControlField(lookupColumn_);
    if (!field) return true;
    const Variant value = data.GetFieldValue(keyField);
    // Only a caller that wants the check gets it. The value is tested before the record is put
    // into editing, so a refusal leaves the record untouched.
    if (check && !ListOffers(lookupColumn_, *field, value)) {
        FwMessageDlg(QStringLiteral("Zvolený záznam nelze použít."), DialogType::Warning);
        return false;
    }
    DataSet& dataSet = field->GetDataSet();
    if (!dataSet.IsEditing() && !dataSet.Edit()) return false;
    // A lookup field only shows what its key field points to, so the value is written to the key
    // field. If that is not found, the answer is false.
    if (field->Kind() == FieldKind::Lookup) field = dataSet.FindField(field->KeyFields);
    return field && field->SetValue(value);
}

// A column starts the waiting and nullptr ends it: the caller's window is disabled in between.
// DoClose of the called form sends the nullptr; without it the window would stay disabled.
void TfwMDIForm::SetLookupColumn(QObject* column)
{
    if (column && !calledForm_) return; // what was called is closed again, as dialogs are
    const bool waited = std::exchange(waits_, column != nullptr);
    // Kept as a guarded pointer, because the control may be destroyed before the delayed step
    // below runs.
    const QPointer<QObject> before = std::exchange(lookupColumn_, column);
    // In a container the whole window waits, not just the inner form that called.
    TfwAdvancedForm* const window = Container() ? static_cast<TfwAdvancedForm*>(Container()) : this;
    window->setEnabled(!column);
    // A nullptr without a wait before it, as from a form that failed to open, enables the window
    // but moves neither window nor focus.
    if (column || !waited) return;
    window->BringToFront();
    Later(this, [this, before] { // once the called window is gone; the user goes on where he called it
        const auto* const edit = dynamic_cast<CustomEdit*>(before.data());
        if (QWidget* const focus = edit ? edit->Input() : ViewerFlag() ? nullptr : GetMainGrid()) focus->setFocus();
    });
}

void TfwMDIForm::ClearCalledForm(TfwAdvancedForm* form)
{
    // Only the form that is still noted is forgotten, so one that closes late does not erase its
    // successor.
    if (calledForm_ == form) calledForm_ = nullptr;
}

QString TfwMDIForm::GetCallerCaption() const { return Container() ? Container()->windowTitle() : windowTitle(); }

TfwAdvancedForm& TfwMDIForm::GetFrontForm()
{
    // Follows the chain of calls to its end: if A called B and B called C, A answers with C. A
    // form that is closing is passed over.
    if (calledForm_ && !calledForm_->IsClosing()) return calledForm_->GetFrontForm();
    return Container() ? static_cast<TfwAdvancedForm&>(*Container()) : *this;
}

// Values for SQL texts

bool TfwMDIForm::GetParamValue(const QString& name, Variant& value)
{
    // A leading colon asks for text to be put straight into the SQL; without it the plain value is
    // wanted.
    const bool literal = name.startsWith(':');
    const QString bare = literal ? name.mid(1) : name;
    if (literal && bare.compare(QLatin1StringView("CtxFilter"), Qt::CaseInsensitive) == 0) {
        value = ContextFilter();
        return true;
    }
    // A detail asks its master and never the caller. Other forms ask the caller, if they were
    // called.
    const bool answered = IsInDetailContainer() ? MasterParam(name, value) : IsCalledForm() && CallerParam(name, value);
    // Only ":MDST_" is formatted here. For ":MINT_" the colon is passed on, so the screen that
    // answers does the formatting and it does not happen twice.
    if (answered && literal && bare.startsWith(QLatin1StringView("MDST_"), Qt::CaseInsensitive)) value = GetDB().FormatVariant(value);
    return answered;
}

QString TfwMDIForm::ContextFilter()
{
    if (!IsContextFilterActive()) return {};
    QString filter = ctxFilterText_;
    // The filter must not contain itself: its own placeholder is removed before the macros are
    // replaced with this form as the source of values.
    filter.remove(QLatin1StringView("#CtxFilter#"), Qt::CaseInsensitive);
    return GetTools().ReplaceMacros(filter, true, this);
}

namespace {

// "MDST_kdoId" reads a field of the other screen, "MINT_Obdobi" asks it for a parameter.
constexpr int kPrefixLength = 5;
enum class ParamKind { Field, Parameter, Other };

ParamKind SplitParam(const QString& name, QString& rest)
{
    const bool literal = name.startsWith(':');
    // The colon counts as 0 or 1 in the position. ":mint_Obdobi" gives the prefix "MINT_" and,
    // with the colon put back, the rest ":Obdobi"; ":MDST_kdoId" gives "kdoId".
    const QString prefix = name.mid(literal, kPrefixLength).toUpper();
    const ParamKind kind = prefix == "MDST_" ? ParamKind::Field : prefix == "MINT_" ? ParamKind::Parameter : ParamKind::Other;
    rest = kind == ParamKind::Other ? name : name.mid(literal + kPrefixLength);
    if (kind == ParamKind::Parameter && literal) rest.prepend(':');
    return kind;
}

}

bool TfwMDIForm::MasterParam(const QString& name, Variant& value) const
{
    QString rest;
    // The container is not tested, because GetParamValue comes here only for a detail, which has
    // one.
    const TfwFormContainer& container = *Container();
    // A name without a known prefix goes to the master too, unchanged. CallerParam leaves such a
    // name unanswered.
    if (SplitParam(name, rest) != ParamKind::Field)
        return container.GetMasterForm() && container.GetMasterForm()->GetParamValue(rest, value);
    if (!container.MasterFieldExists(rest)) return false;
    // While the master inserts, its record is not stored yet. The field then counts as answered,
    // with an empty value.
    value = container.IsMasterInserting() ? Variant() : container.GetMasterFieldValue(rest);
    return true;
}

bool TfwMDIForm::CallerParam(const QString& name, Variant& value) const
{
    QString rest;
    const ParamKind kind = SplitParam(name, rest);
    if (kind == ParamKind::Field) {
        const IfwAbstractData* const data = Caller() ? Caller()->GetAbstractData() : nullptr;
        if (!data || !data->FieldExists(rest)) return false;
        value = data->GetFieldValue(rest);
        return true;
    }
    auto* const provider = dynamic_cast<IfwParamProvider*>(creation_.context.Caller.data());
    return kind == ParamKind::Parameter && provider && provider->GetParamValue(rest, value);
}

void TfwMDIForm::ApplySQLMacros()
{
    // Before created_ is set the form is still being built, and the macros are not filled from
    // here.
    if (IfwDEO* const engine = GetDataEngine(); engine && created_ && !IsClosing()) engine->FillMacros(this);
}

// Context views

void TfwMDIForm::LoadContextViews()
{
    // InitContext sets the form's ID just before this call; a form without one has no views to
    // look up.
    if (formID_.isEmpty()) return;
    QMenu& menu = ownToolbar_->GetContextViewsMenu();
    // The inner join on the texts means that a view without a text in the user's language is not
    // offered.
    for (QueryRows row(
             "SELECT lntShortText,cxvContextView,cxv_fltID,cxvCtxFilter,cxvVisibilityCondition,cxvNoDefaultFilter,cxvIcon16 FROM "
             "_ContextViews"
             " INNER JOIN _LangText ON cxvID=lntObjectID AND lnt_obtID=33 AND lnt_lngID=@language WHERE cxvValid<>0 AND cxv_frmID=@form"
             " ORDER BY cxvOrder",
             {{"language", GetApp().GetLanguageID()}, {"form", formID_}});
         row.Next();) {
        QPixmap icon;
        icon.loadFromData(row["cxvIcon16"].ToBytes());
        QAction* const action = menu.addAction(icon, row["lntShortText"].ToText());
        // Each view has its own place in memory, so the pointer held by the action below stays
        // valid while the vector grows.
        contextViews_.push_back(std::make_shared<ContextView>(ContextView{row["lntShortText"].ToText(), row["cxvContextView"].ToText(),
            row["cxv_fltID"], row["cxvCtxFilter"].ToText(), row.Text("cxvVisibilityCondition"), row.Bool("cxvNoDefaultFilter"), action}));
        connect(action, &QAction::triggered, this, [this, view = contextViews_.back().get()] {
            Guarded([&] {
                if (CheckPendingChanges(true)) OpenContextView(*view);
            });
        });
    }
    ownToolbar_->ShowContextViews(!contextViews_.empty());
    if (contextViews_.empty()) return;
    // This entry must stay the last in the menu, because ShowFittingContextViews finds it by its
    // position.
    QAction* const none = menu.addAction(QStringLiteral("Pro zvolený záznam není určen žádný kontextový pohled"));
    none->setObjectName(QStringLiteral("NoContextView"));
    none->setEnabled(false);
    connect(&menu, &QMenu::aboutToShow, this, [this] { Guarded([this] { ShowFittingContextViews(); }); });
}

QMenu* TfwMDIForm::GetContextViewsMenu() const { return contextViews_.empty() ? nullptr : &ownToolbar_->GetContextViewsMenu(); }

void TfwMDIForm::ShowFittingContextViews()
{
    const bool empty = IsDataEmpty();
    bool any = false, wrong = false;
    for (const auto& view : contextViews_) {
        const QString& condition = view->visibilityCondition;
        const qsizetype equals = condition.indexOf('=');
        bool fits = !empty;
        if (fits && !condition.isEmpty()) {
            wrong = wrong || equals < 0;
            // For "Typ = a" the field is "Typ" and a value "A" fits, since spaces around both
            // parts and case do not count. A condition without "=" hides its view and leads to one
            // message after the loop, however many are wrong.
            fits = equals > 0
                && GetFieldValue(condition.left(equals).trimmed())
                        .ToText()
                        .compare(condition.mid(equals + 1).trimmed(), Qt::CaseInsensitive)
                    == 0;
        }
        view->action->setVisible(fits);
        any = any || fits;
    }
    ownToolbar_->GetContextViewsMenu().actions().back()->setVisible(!any);
    if (wrong) FwMessageDlg(QStringLiteral("Chybná podmínka pro zobrazení contextového pohledu."), DialogType::Warning);
}

void TfwMDIForm::OpenContextView(const ContextView& view)
{
    QString container, form;
    // A target without a container leaves that name empty, which decides below how the form is
    // opened.
    if (!GetFormsSys().SplitContainerName(view.target, container, form)) {
        FwMessageDlg(QStringLiteral("Chybějící informace o formuláři (%1).").arg(view.target), DialogType::Information);
        return;
    }
    TfwParams params;
    params.Text = form;
    params.SetValue(QStringLiteral("CtxNoDefaultFilter"), view.noDefaultFilter);
    params.SetValue(QStringLiteral("CtxDefaultFilter"), view.filterID);
    params.SetValue(QStringLiteral("CtxFilterText"), view.ctxFilter);
    params.SetValue(QStringLiteral("_FormCaption_"), view.caption);
    bool opened;
    {
        // The context must live while the form is created and is gone at the end of this block, so
        // later forms do not take this one for their caller.
        const CreationContext context({.CallingForField = true, .ContextView = true, .CallerFieldName = {}, .Caller = this});
        if (container.isEmpty())
            opened = GetForms()->OpenForm(form, params);
        else {
            // The container gets only the caption and the form to show first. The filter settings
            // go to the inner form with its own parameters.
            TfwParams ofContainer;
            ofContainer.SetValue(QStringLiteral("cp_ActiveInnerForm"), form);
            ofContainer.SetValue(QStringLiteral("_FormCaption_"), view.caption);
            opened = GetForms()->OpenContainer(container, {}, ofContainer, {params});
        }
    }
    // No column is being filled here, so the sentinel stands in for one and makes this window wait
    // until the view is closed.
    if (opened) SetLookupColumn(&contextViewSentinel_);
}
