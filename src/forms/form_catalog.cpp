/*
 * Reads forms, their rights, containers, field calls and styles from the database and keeps them
 * by name. One entry per form joins two sources: the class registered through FindForRegistering
 * and the row that LoadForms reads, in whichever order they come. Entries are never removed from
 * forms_, so containers can keep pointers to them; Reset only empties the row's part, and the next
 * Find reads it again. Forms are looked up after ResolveAlias, so aliases must be loaded first,
 * and containers before the field calls that are split by them.
 */
#include "forms/form_catalog.h"
#include "base/error.h"
#include "base/named_items.h"
#include "controls/combo_edit.h"
#include "core/app.h"
#include "core/query_rows.h"
#include <algorithm>

namespace {

std::vector<SqlParameter> SessionParameters() { return {{"user", GetApp().GetUserID()}, {"language", GetApp().GetLanguageID()}}; }

}

bool TfwFormRegInfo::IsAvailable() const
{
    // Tells only whether there is something to open the form with; the user's rights and a missing
    // view are kept in notAvailable. A viewer that names no class of its own passes without one.
    if (kind == FormKind::SingleGrid) return bool(dataSetBuilder);
    if (kind == FormKind::Viewer) return extInfo.isEmpty() || GetFormsSys().FindViewerClass(extInfo);
    return mdiClass || modalClass || editClass;
}

void FormCatalog::Load()
{
    // Forms aren't cleared, since their entries also hold the registered classes. A row that was
    // already loaded is kept, so a changed one needs Reset.
    aliases_.clear();
    for (QueryRows row("SELECT fraAlias,fraForm FROM [_FormAlias]"); row.Next();)
        aliases_.emplace_back(row.Text("fraAlias"), row.Text("fraForm"));
    LoadForms({});
    LoadContainers();
    LoadCallItems();
    LoadStyles();
}

// Of several rows of one name the first counts: the installation's own before the shipped ones, then the one that the user may
// use, then the one that he may change.
void FormCatalog::LoadForms(const QString& name)
{
    std::vector<SqlParameter> parameters = SessionParameters();
    parameters.push_back({"name", name});
    const QString counted = QString(" AND ") + kCountedGroup;

    std::map<QString, QString> views;
    // The first view of each form is kept: by the lowest group level, then the view whose ID
    // equals the form's, then the smallest ID. Views on which the user has a valid read-only right
    // are left out. That inner list must hold no NULL, because NOT IN would then be true for no
    // row.
    for (QueryRows row("SELECT V.frv_frmID,V.frvID FROM _FormView V INNER JOIN _ObjectGroup O ON V.frv_otgID=O.otgID"
                 + QString(name.isEmpty() ? "" : " INNER JOIN _Forms F ON F.frmID=V.frv_frmID AND F.frmName=@name") + " WHERE V.frvValid<>0"
                 + counted
                 + " AND V.frvID NOT IN (SELECT R.rigObjectID FROM _RightObjects R INNER JOIN _UsrGrpRights U ON U.ugr_rigID=R.rigID"
                   " INNER JOIN _Users2Groups G ON G.u2g_usgID=U.ugr_usgID WHERE R.rig_obtID=27 AND R.rigObjectID IS NOT NULL"
                   " AND R.rigValid<>0 AND U.ugrValid<>0 AND U.ugrReadOnly<>0 AND G.u2gValid<>0 AND G.u2gUser_usgID=@user)"
                   " ORDER BY O.otgLevel,CASE WHEN V.frvID=V.frv_frmID THEN 0 ELSE 1 END,V.frvID",
             parameters);
         row.Next();)
        views.emplace(row.Text("frv_frmID"), row.Text("frvID"));

    // A form with several rights comes in several rows. Of a read-only, a changeable and an
    // ungranted one, the changeable sorts first: the CASE puts the ungranted last, and then
    // readOnly 0 stands before 1.
    QueryRows row(
        "SELECT F.frmName,F.frmID,F.frmType,F.frm_pkgID,F.frmExtInfo,F.frmEverybody,L.lntShortText,R.rigID,U.readOnly FROM _Forms F"
        " INNER JOIN _ObjectGroup O ON F.frm_otgID=O.otgID"
        " LEFT JOIN _LangText L ON L.lntObjectID=F.frmID AND L.lnt_obtID=3 AND L.lnt_lngID=@language"
        " LEFT JOIN _RightObjects R ON R.rigObjectID=F.frmID AND R.rig_obtID=3 AND R.rigValid<>0"
        " LEFT JOIN ("
            + EffectiveRightsSQL(GetApp().GetUserID()) + ") U ON U.rigID=R.rigID WHERE F.frmValid<>0" + counted
            + (name.isEmpty() ? "" : " AND F.frmName=@name")
            + " ORDER BY O.otgLevel,CASE WHEN R.rigID IS NOT NULL AND U.readOnly IS NULL THEN 1 ELSE 0 END,U.readOnly",
        parameters);
    constexpr int kStoredViewer = 3;
    while (row.Next()) {
        auto& form = forms_[row.Text("frmName")];
        if (!form) {
            form = std::make_unique<TfwFormRegInfo>();
            form->formName = row.Text("frmName");
        }
        // The entry may exist because of a registered class or because of an earlier row of the
        // same name; only in the second case is this row skipped.
        if (form->rowLoaded) continue;
        form->rowLoaded = true;
        form->formID = row.Text("frmID");
        form->packageID = row.Text("frm_pkgID").trimmed();
        form->caption = row.Text("lntShortText");
        form->needsEverybody = row["frmEverybody"].ToBool();
        // Only this type gets its kind from the row; the others keep what registration gave them.
        if (row["frmType"].ToInt() == kStoredViewer) {
            form->kind = FormKind::Viewer;
            form->extInfo = row.Text("frmExtInfo").trimmed();
        }
        const auto view = views.find(form->formID);
        form->viewID = view == views.end() ? QString() : view->second;
        form->notAvailable = form->viewID.isEmpty();
        form->access = {};
        // Access stays empty where no right guards the form. Otherwise it is true for an
        // administrator or a right to change and false for a read-only one, and without a grant
        // the form isn't available. A missing view counts for administrators too.
        if (row["rigID"].IsNull()) continue;
        const bool admin = GetApp().IsAdmin();
        if (admin || !row["readOnly"].IsNull())
            form->access = admin || !row["readOnly"].ToBool();
        else
            form->notAvailable = true;
    }
}

void FormCatalog::LoadContainers()
{
    containers_.clear();
    // Of valid containers with one name, only those in the group of the lowest level count: with
    // levels 1 and 2, the second is not read. Both queries use this condition, so that forms are
    // added to the same containers that the first one read.
    const QString winning = QString(" C.cnsValid<>0 AND C.cns_otgID=(SELECT TOP 1 W.cns_otgID FROM _Containers W INNER JOIN _ObjectGroup O"
                                    " ON W.cns_otgID=O.otgID WHERE W.cnsName=C.cnsName AND W.cnsValid<>0 AND ")
        + kCountedGroup + " ORDER BY O.otgLevel)";
    for (QueryRows row("SELECT C.cnsID,C.cnsName,C.cnsType,C.cnsProperties,L.lntShortText FROM _Containers C"
                       " LEFT JOIN _LangText L ON L.lnt_obtID=5 AND L.lnt_lngID=@language AND L.lntObjectID=C.cnsID WHERE"
                 + winning,
             SessionParameters());
         row.Next();) {
        ContainerInfo& container = containers_[row.Text("cnsName")];
        const NamedItems properties(row.Text("cnsProperties"));
        container.id = row.Text("cnsID");
        container.name = row.Text("cnsName");
        container.caption = row["lntShortText"].IsEmpty() ? container.name : row.Text("lntShortText");
        container.type = int(row["cnsType"].ToInt());
        container.hideSinglePage = properties["HideSinglePage"].toInt() == 1;
        container.usePages = properties["UsePages"].toInt() == 1;
        container.refreshTimer = properties["RefreshTimer"].toInt();
        container.fixedTabWidth = properties["FixedTabWidth"].toInt();
    }
    for (QueryRows row("SELECT C.cnsName,F.frmName,R.ctrGroup,R.ctrIsMaster,R.ctrTabColor FROM _ContainerRegister R"
                       " INNER JOIN _Containers C ON R.ctr_cnsID=C.cnsID INNER JOIN _Forms F ON F.frmID=dbo.FormName2FormID(R.ctrFrmName)"
                       " LEFT JOIN _LangText L ON L.lnt_obtID=3 AND L.lnt_lngID=@language AND F.frmID=L.lntObjectID"
                       " WHERE R.ctrValid<>0 AND"
                 + winning + " ORDER BY C.cnsName,R.ctrIsMaster DESC,R.ctrOrder,L.lntShortText",
             SessionParameters());
         row.Next();) {
        TfwFormRegInfo& form = Find(row.Text("frmName"));
        // The rows come masters first, then by ctrOrder and caption, and push_back keeps that
        // order for whoever walks through the forms.
        containers_[row.Text("cnsName")].forms.push_back(
            {form.formName, row.Text("ctrGroup"), row["ctrIsMaster"].ToBool(), form.packageID, ColorFromValue(row["ctrTabColor"]), &form});
    }
}

void FormCatalog::LoadCallItems()
{
    callItems_.clear();
    for (QueryRows row("SELECT fcrFormName,fcrFieldNameEnd FROM _FormCallRegister WHERE fcrValid=1"); row.Next();) {
        TfwFormToCallItem item{row.Text("fcrFormName"), {}, {}, row.Text("fcrFieldNameEnd")};
        if (SplitContainerName(item.formName, item.container, item.form)) callItems_.push_back(item);
    }
}

void FormCatalog::LoadStyles()
{
    styles_.clear();
    styles_[kDefaultStyle] = {.Color = QColor(0xFF, 0xFF, 0xC0), .TextColor = QColor(Qt::black), .Bold = {}};
    for (QueryRows row("SELECT sryCode,sryBgdColor,sryFgdColor,sryBold FROM _StyleRepository WHERE sryValid<>0"); row.Next();) {
        TfwStyle& style = styles_[row.Text("sryCode")];
        // An invalid colour leaves what is there, so a row for the default style can change just
        // one of its colours. Bold can be switched on here but not off.
        if (const QColor color = ColorFromValue(row["sryBgdColor"]); color.isValid()) style.Color = color;
        if (const QColor color = ColorFromValue(row["sryFgdColor"]); color.isValid()) style.TextColor = color;
        if (row["sryBold"].ToBool()) style.Bold = true;
    }
}

TfwFormRegInfo& FormCatalog::Find(const QString& name)
{
    const QString resolved = ResolveAlias(name);
    const auto found = forms_.find(resolved);
    // An entry without a row isn't final: each Find asks the database for it again.
    if (found != forms_.end() && found->second->rowLoaded) return *found->second;
    if (!resolved.isEmpty()) LoadForms(resolved); // somebody may have stored it meanwhile
    auto& form = forms_[resolved];
    if (!form) {
        form = std::make_unique<TfwFormRegInfo>();
        form->formName = resolved;
    }
    if (!form->rowLoaded && form->kind == FormKind::Viewer) form->kind = FormKind::None; // it was deleted, or has another name now
    // Without its record nothing guards a shipped form. Dialogs that never had one stay open.
    if (!form->rowLoaded) form->notAvailable = GetDB().Exists("_Shipped WHERE shpTable='_Forms' AND shpName=@name", {{"name", resolved}});
    return *form;
}

TfwFormRegInfo& FormCatalog::FindForRegistering(const QString& name)
{
    const QString resolved = ResolveAlias(name);
    // An entry of kind None is free, as Find or LoadForms may have made it before the class came.
    // The caller has to set the kind, or a second registration would pass unnoticed.
    auto& form = forms_[resolved];
    if (!form) {
        form = std::make_unique<TfwFormRegInfo>();
        form->formName = resolved;
    } else if (form->kind != FormKind::None)
        throw Error(QStringLiteral("Duplication of form registration (form name \"%1\")!").arg(resolved));
    return *form;
}

void FormCatalog::Reset(const QString& name)
{
    const auto found = forms_.find(ResolveAlias(name));
    if (found == forms_.end()) return;
    TfwFormRegInfo& form = *found->second;
    form.rowLoaded = form.notAvailable = false;
    form.formID = form.viewID = form.packageID = form.caption = form.extInfo = QString();
    form.access = {};
}

QString FormCatalog::ResolveAlias(const QString& name) const
{
    // One step only: an alias that leads to another alias isn't followed.
    for (const auto& [alias, form] : aliases_)
        if (alias.compare(name, Qt::CaseInsensitive) == 0) return form;
    return name;
}

QString FormCatalog::AliasOf(const QString& name) const
{
    for (const auto& [alias, form] : aliases_)
        if (form.compare(name, Qt::CaseInsensitive) == 0) return alias;
    return name;
}

const ContainerInfo* FormCatalog::FindContainer(const QString& name) const
{
    const auto found = containers_.find(name);
    return found == containers_.end() ? nullptr : &found->second;
}

bool FormCatalog::SplitContainerName(const QString& text, QString& container, QString& form) const
{
    // With a container K that holds form F, "K.F" gives both parts, "K" an empty form, and "K.X"
    // fails with both parts still filled. Where X is no container, "F" and "X.F" both give form F
    // without a container. Neither output may be the string passed as text, which is read again
    // after the first assignment.
    const qsizetype dot = text.indexOf('.');
    // Without a dot the position is -1, for which left() returns the whole text.
    container = text.left(dot);
    form = dot < 0 ? QString() : text.mid(dot + 1);
    if (text.isEmpty()) return false;
    if (const ContainerInfo* info = FindContainer(container))
        return form.isEmpty() || std::any_of(info->forms.begin(), info->forms.end(), [&](const InnerFormInfo& inner) {
            return inner.formName.compare(ResolveAlias(form), Qt::CaseInsensitive) == 0;
        });
    if (form.isEmpty()) form = text;
    container.clear();
    return true;
}

const TfwStyle* FormCatalog::GetStyle(const QString& code) const
{
    // Codes are compared with case, unlike the names of forms and containers.
    const auto found = styles_.find(code);
    return found == styles_.end() ? nullptr : &found->second;
}
