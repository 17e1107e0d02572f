// One pass over a window: the stored description of its controls, then the user's rights on them.
#include "base/condition.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "core/app.h"
#include "core/ds.h"
#include "core/query_rows.h"
#include "core/repository_items.h"
#include "forms/control_metadata.h"
#include "forms/edit_form.h"
#include "forms/forms_impl.h"
#include "forms/modal_form.h"
#include "forms/named_parts.h"
#include "shell/guard.h"
#include <QRegularExpression>
#include <QSet>

namespace {

void Notify(QWidget& form, const QString& name)
{
    bool handled = false;
    if (auto* const edit = dynamic_cast<TfwEditForm*>(&form))
        edit->ActionNotify(name, {}, handled);
    else if (auto* const screen = dynamic_cast<IfwScreen*>(&form))
        screen->ActionNotify(name, {});
    else if (auto* const dialog = dynamic_cast<IfwActionNotify*>(&form))
        dialog->ActionNotify(name, {});
}

// Sent also when the pass fails.
class LocalizeNotice {
public:
    explicit LocalizeNotice(QWidget& form)
        : form_(form)
    {
        Notify(form_, QStringLiteral("can_BeforeLocalize"));
    }
    ~LocalizeNotice()
    {
        Guarded([this] { Notify(form_, QStringLiteral("can_AfterLocalize")); });
    }

private:
    QWidget& form_;
};

struct ControlRight {
    QString component;
    Right right;
};

// Throws when they can't be read. The names stand in the texts of any language: a missing translation opens nothing.
std::vector<ControlRight> ReadControlRights(const QString& formName)
{
    std::vector<ControlRight> rights;
    if (GetApp().IsAdmin()) return rights;
    for (QueryRows row(
             "SELECT DISTINCT L.lntShortText,U.readOnly FROM _RightObjects P INNER JOIN _Forms F ON P.rigObjectID=F.frmID AND P.rig_obtID=3"
             " INNER JOIN _RightObjects C ON C.rigParent_rigID=P.rigID INNER JOIN _LangText L ON L.lntObjectID=C.rigID AND L.lnt_obtID=2"
             " LEFT JOIN ("
                 + EffectiveRightsSQL(GetApp().GetUserID()) + ") U ON U.rigID=C.rigID WHERE F.frmName=@form AND C.rigValid<>0",
             {{"form", formName}});
         row.Next();) {
        const Variant& readOnly = row["readOnly"];
        rights.push_back({row["lntShortText"].ToText(),
            readOnly.IsNull()       ? Right::None
                : readOnly.ToBool() ? Right::ReadOnly
                                    : Right::Full});
    }
    return rights;
}

// With a record type its own rows, and the default ones for all other controls.
std::vector<ControlRow> ReadControlRows(const QString& view, const QString& recordType, int language)
{
    const SqlResult result = GetDB().Run(
        "SELECT C.frcParentGrid,C.frcParentForm,C.frcFieldName,C.frcVisible,C.frcEditable,C.frcMandatory,C.frcMassUpdate,C.frcDefValue,"
        "C.frcValidation,F.fryType,F.fryFormat,L.lntShortText,L.lntShortcut,L.lntLongText,C.frcRecordType,C.frcDefault"
            + FromDescribedControls(),
        {{"view", view}, {"language", language ? language : GetApp().GetLanguageID()}});
    const ResultSet& rows = result.sets.at(0);
    const auto text = [&](int row, int column) { return rows.At(row, column).ToText(); };
    const QString typeMark = '/' + recordType + '/';
    std::vector<ControlRow> found;
    QSet<QString> ofType;
    for (const bool typed : {true, false}) {
        if (typed && recordType.isEmpty()) continue;
        for (int row = 0; row < rows.Rows(); ++row) {
            const QString key = ControlKey{text(row, 0), text(row, 1), text(row, 2)}.ToText();
            if (typed ? !text(row, 14).contains(typeMark, Qt::CaseInsensitive) : !rows.At(row, 15).ToBool() || ofType.contains(key))
                continue;
            if (typed) ofType.insert(key);
            found.push_back({.parentGrid = text(row, 0).trimmed(),
                .parentForm = text(row, 1).trimmed(),
                .fieldName = text(row, 2),
                .visible = rows.At(row, 3).ToBool(),
                .editable = rows.At(row, 4).ToBool(),
                .mandatory = rows.At(row, 5).ToBool(),
                .massUpdate = rows.At(row, 6).ToBool(),
                .shortText = text(row, 11),
                .shortcut = text(row, 12),
                .longText = text(row, 13),
                .defValue = text(row, 7),
                .validation = text(row, 8),
                .formatType = text(row, 9),
                .format = text(row, 10)});
        }
    }
    return found;
}

// The rule is looked up when a value is checked, so that passes may change it.
void HookValidation(QObject& control)
{
    EditProperties* const properties = GetControlProperties(&control);
    constexpr char kHooked[] = "storedValidation";
    if (!properties || properties->property(kHooked).toBool()) return;
    properties->setProperty(kHooked, true);
    properties->OnValidate = [component = QPointer(&control), before = properties->OnValidate.Handler()](
                                 CustomEdit& edit, Variant& value, QString& text, bool& error) {
        const IfwDEO* const engine = component ? GetDEOIntf(GetControlDataSet(component), true) : nullptr;
        for (const TfwUserValid& rule : engine ? engine->ValidationRules : std::vector<TfwUserValid>()) {
            if (rule.component.compare(component->objectName(), Qt::CaseInsensitive) != 0 || EvaluateCondition(rule.condition, value))
                continue;
            static const QRegularExpression name(QStringLiteral("\\bValue\\b"), QRegularExpression::CaseInsensitiveOption);
            text = QStringLiteral("Nebyla splněna validační podmínka: %1.").arg(QString(rule.condition).replace(name, rule.caption));
            error = true;
            return;
        }
        if (before) before(edit, value, text, error);
    };
}

class LocalizePass {
public:
    LocalizePass(QWidget& form, const TfwStyle& mandatoryStyle, bool recordType)
        : form_(form)
        , parts_(form)
        , mandatoryStyle_(mandatoryStyle)
        , reveal_(recordType)
    {
    }

    void Apply(const ControlRow& row)
    {
        read_.insert(ControlKey{row.parentGrid, row.parentForm, row.fieldName}.ToText(), QStringList{row.shortText, row.shortcut});
        if (row.parentGrid.isEmpty() && row.parentForm.isEmpty() && ApplyToBand(row)) return;
        QObject* const control = parts_.Find({row.parentGrid, row.parentForm, row.fieldName});
        const QString name = (row.parentForm.isEmpty() ? row.parentGrid : row.parentForm) + row.fieldName;
        if (QObject* const label = parts_["lbl" + name]) ApplyControlRow(*label, row, mandatoryStyle_, reveal_);
        if (!control) return;
        ApplyControlRow(*control, row, mandatoryStyle_, reveal_);
        if (IfwDEO* const engine = GetDEOIntf(GetControlDataSet(control), true)) ApplyRules(*engine, *control, row);
        if (auto* const dialog = dynamic_cast<TfwModalForm*>(&form_); dialog && row.mandatory)
            dialog->RegisterMandatoryControl(*control, row.Caption());
    }

    const ReadTexts& Read() const { return read_; }

    void Narrow(const std::vector<ControlRight>& rights)
    {
        for (const ControlRight& right : rights)
            for (const QString& name : {right.component, "lbl" + right.component})
                if (QObject* const control = parts_[name]) NarrowAccess(*control, right.right);
    }

private:
    // "grdOsobyView_Band_2"
    bool ApplyToBand(const ControlRow& row)
    {
        const qsizetype at = row.fieldName.indexOf(QLatin1StringView("_Band_"), 0, Qt::CaseInsensitive);
        bool isNumber = false;
        const int number = row.fieldName.mid(at + 6).toInt(&isNumber);
        if (at <= 0 || !isNumber || number < 0) return false;
        auto* const view = dynamic_cast<TfwGridView*>(parts_[row.fieldName.left(at)]);
        if (!view || view->GetKind() != TfwGridView::Kind::Banded || number >= view->Bands.Count()) return true;
        TfwGridBand& band = view->Bands.Items(number);
        band.Caption = row.shortText;
        band.Visible = row.visible && (reveal_ || band.Visible());
        return true;
    }

    void ApplyRules(IfwDEO& engine, QObject& control, const ControlRow& row)
    {
        if (!met_.contains(&engine)) {
            met_.insert(&engine);
            engine.MandatoryFields.clear();
            engine.DefaultValues.clear();
            engine.ValidationRules.clear();
            engine.MassUpdateFields.clear();
        }
        Field* const known = engine.FindField(row.fieldName);
        if (known && known->DisplayLabel.isEmpty()) known->DisplayLabel = row.shortText; // messages name it so
        const Field* const bound = known ? known : GetControlField(&control);
        const QString field = bound ? bound->Name() : row.fieldName;
        if (row.mandatory) engine.MandatoryFields.push_back({field, row.shortText});
        if (row.massUpdate) engine.MassUpdateFields += ",#" + field + '#';
        if (!row.defValue.trimmed().isEmpty()) engine.DefaultValues.push_back({field, row.defValue});
        if (row.validation.trimmed().isEmpty()) return;
        engine.ValidationRules.push_back({control.objectName(), row.validation, row.shortText, {}});
        HookValidation(control);
    }

    QWidget& form_;
    const NamedParts parts_;
    const TfwStyle& mandatoryStyle_;
    const bool reveal_;
    QSet<const IfwDEO*> met_;
    ReadTexts read_;
};

}

bool TfwFormsImpl::LocalizeForm(QWidget& form, const QString& formName, const QString& recordType, int language)
{
    const LocalizeNotice notice(form);
    std::vector<ControlRight> rights;
    try {
        rights = ReadControlRights(ResolveAlias(formName));
    } catch (const Error& error) { // the window keeps the rights that it had; a new one has none yet
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
    LocalizePass pass(form, *GetStyle(FormCatalog::kDefaultStyle), !recordType.isEmpty());
    try {
        const TfwFormRegInfo& info = catalog_.Find(formName);
        if (!info.caption.isEmpty() && !dynamic_cast<TfwMDIForm*>(&form)) form.setWindowTitle(info.caption);
        const QString view = info.viewID.isEmpty() ? info.formID : info.viewID;
        if (!view.isEmpty())
            for (const ControlRow& row : ReadControlRows(view, recordType, language)) pass.Apply(row);
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
    } catch (const SilentAbort&) {
    }
    pass.Narrow(rights);
    form.setProperty(kReadTexts, QVariant::fromValue(pass.Read()));
    return true;
}

bool TfwFormsImpl::GetItemRepositoryText(const QString& code, int language, QString& text)
{
    const SqlResult result =
        GetDB().Run("SELECT L.lntShortText FROM _LangText L WHERE L.lnt_lngID=@language AND L.lnt_obtID=17 AND L.lntObjectID="
                + RepositoryItemOf("@code"),
            {{"code", code}, {"language", language ? language : GetApp().GetLanguageID()}});
    if (result.sets.at(0).Rows() == 0) return false;
    text = result.Value().ToText();
    return true;
}

QStringList TfwFormsImpl::ListRepositoryItemColumns(const QString& formID)
{
    QStringList columns;
    if (formID.isEmpty()) return columns;
    for (QueryRows row("SELECT C.frcParentGrid,C.frcFieldName FROM _FormControls C INNER JOIN _FormView V ON V.frvID=C.frc_frvID"
                       " WHERE V.frv_frmID=@form AND C.frcValid<>0 AND C.frcIryCode IS NOT NULL",
             {{"form", formID}});
         row.Next();)
        columns.append(row.Text("frcParentGrid") + row.Text("frcFieldName"));
    return columns;
}
