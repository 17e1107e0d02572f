/*
 * Records a window in the metadata tables by comparing the parts found on it with the stored rows
 * of each valid view. The menu or a caller names the window, the right and a question are checked,
 * and ImportForm then runs one importer inside a transaction. The importer inserts missing rows,
 * moves rows whose control has changed its parent and refreshes captions; it deletes nothing. Once
 * the transaction is over, the catalog entry of the form is reset, so that the new description is
 * used, and the user may go on to the metadata editor. The flag isDescribing_ is shared by these
 * entry points and keeps them from overlapping.
 */
#include "forms/describe_form.h"
#include "base/formats.h"
#include "base/own_texts.h"
#include "base/sql_literals.h"
#include "controls/control_data.h"
#include "core/app.h"
#include "core/pump.h"
#include "core/query_rows.h"
#include "forms/forms_impl.h"
#include "forms/modal_form.h"
#include "forms/named_parts.h"
#include "forms/viewer.h"
#include "shell/guard.h"
#include <QApplication>
#include <QMenu>
#include <QScopedValueRollback>
#include <QSet>

namespace {

constexpr char kMetadataForm[] = "frmForms"; // of that container

// All writes stand in one transaction of the caller's. A new control gets its text in every language, an old one in the user's.
class TfwFormMetaDataImporter {
public:
    // An empty form ID means that the form isn't registered yet. isNew_ keeps that answer, because
    // AddForm fills formID_ later. A registered form without a view ID uses its own ID for the
    // view, the same pairing that AddForm creates. isNew_ is initialized from formID_, so formID_
    // has to stay declared before it.
    TfwFormMetaDataImporter(QWidget& form, QString formName, const IfwFormRegInfo& info)
        : form_(form)
        , formName_(std::move(formName))
        , formID_(info.GetFormID())
        , ownView_(info.GetViewID().isEmpty() ? info.GetFormID() : info.GetViewID())
        , isNew_(formID_.isEmpty())
        , parts_(ListDescribedParts(form))
        , names_(form)
        , read_(form.property(kReadTexts).value<ReadTexts>())
    {
    }

    // The order counts: AddForm supplies the IDs to which the data sets, texts and controls
    // written afterwards refer. Own view first, then the other valid views of the form.
    void Import()
    {
        if (isNew_) AddForm();
        AddDataSets();
        const bool isScreen = dynamic_cast<const TfwMDIForm*>(&form_); // they add a number or their caller to the title
        AddTexts(
            obt::kForm, formID_, isScreen || form_.windowTitle().isEmpty() ? GetForms()->GetFormCaption(formName_) : form_.windowTitle());
        AddTexts(obt::kFormView, ownView_, QStringLiteral("(1) Default"));
        DescribeView(ownView_);
        // A form added just now has this one view and a current time of change, so neither the
        // other views nor the update below concern it.
        if (isNew_) return;
        // In these views missing controls are added and moved ones are followed, but captions stay
        // as they are, see DescribeView.
        for (QueryRows other("SELECT frvID FROM _FormView WHERE frvID<>@view AND frv_frmID=@form AND frvValid<>0",
                 {{"view", ownView_}, {"form", formID_}});
             other.Next();)
            DescribeView(other.Text("frvID"));
        // Only data sets and controls that were added or moved count as a change here; a refreshed
        // caption alone doesn't touch the row of the form.
        if (changed_)
            GetDB().Run("UPDATE _Forms SET frmLastUpdated=GETDATE(),frmLastGenID=999999999 WHERE frmID=@form", {{"form", formID_}});
    }
    const QStringList& TakenDataSets() const { return takenDataSets_; } // left out: another form has their names

private:
    // One stored row of a view. Several rows may have the same key, since each record type can
    // have its own.
    struct KnownRow {
        QString id;
        ControlKey key;
        bool hasOwnText; // else it is the repository's
        QStringList texts; // in the user's language, as ReadTexts has them
        // Set as soon as a part of the window has claimed the row. MoveRows leaves such rows
        // alone.
        bool isUsed = false;
    };

    void AddForm()
    {
        // One GUID serves as the ID of both the form and its first view, so both inserts and all
        // later rows can use it without reading anything back.
        formID_ = ownView_ = CreateGuidID();
        GetDB().Run("INSERT INTO _Forms (frmID,frmName,frmType,frmNote,frmValid,frmLastUpdated,frm_otgID)"
                    " VALUES (@id,@name,0,NULL,1,GETDATE(),@group)"
                    " INSERT INTO _FormView (frvID,frv_frmID,frv_otgID,frvValid,frvLastUpdated) VALUES (@id,@id,@group,1,GETDATE())",
            {{"id", formID_}, {"name", formName_}, {"group", GetApp().GetUserObjectGroupID()}});
    }

    // Languages that have a text keep it.
    void AddTexts(int objectType, const QString& object, const QString& shown)
    {
        const OwnText text = FindOwnText(shown);
        // One statement serves all active languages: 1029 is Czech and gets the Czech text, the
        // others get the English one. If Czech, English and German are active and Czech has a text
        // already, two rows are added, both in English.
        GetDB().Run("INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated)"
                    " SELECT @type,lngID,@object,CASE WHEN lngID=1029 THEN @czech ELSE @english END,GETDATE() FROM _Language"
                    " WHERE lngActive<>0"
                    " AND lngID NOT IN (SELECT lnt_lngID FROM _LangText WHERE lnt_obtID=@type AND lntObjectID=@object)",
            {{"type", objectType}, {"object", object}, {"czech", text.czech}, {"english", text.english}});
    }

    // A name that this form has registered is skipped. If another form has it, a new form leaves
    // it out and reports it through TakenDataSets, while a form registered before still gets a row
    // of its own.
    void AddDataSets()
    {
        QSet<QString> met;
        for (const DataSource* source : DescendantsOf<DataSource>(form_)) {
            if (!IsPartOf(form_, *source)) continue;
            const QString name = source->GetDataSet() ? source->GetDataSet()->objectName() : QString();
            // Names are compared in upper case here and in the query, so "Main" and "MAIN" on one
            // window make one row.
            if (name.isEmpty() || met.contains(name.toUpper())) continue;
            met.insert(name.toUpper());
            const ResultSet users =
                GetDB()
                    .Run("SELECT dst_frmID FROM _DataSets WHERE UPPER(dstName)=@name AND dstValid<>0", {{"name", name.toUpper()}})
                    .sets.at(0);
            bool isOwn = false;
            // Several forms may have registered the name, so every row is looked at before the
            // form counts as not having it.
            for (int row = 0; row < users.Rows(); ++row) isOwn = isOwn || users.At(row, 0).ToText() == formID_;
            if (isOwn) continue;
            if (isNew_ && users.Rows() > 0) {
                takenDataSets_.append(name);
                continue;
            }
            GetDB().Run("INSERT INTO _DataSets (dstID,dst_frmID,dstType,dstName,dstValid,dstLastUpdated,dst_otgID)"
                        " VALUES (@id,@form,1,@name,1,GETDATE(),@group)",
                {{"id", CreateGuidID()}, {"form", formID_}, {"name", name}, {"group", GetApp().GetUserObjectGroupID()}});
            changed_ = true;
        }
    }

    static std::vector<KnownRow> ReadRows(const QString& view)
    {
        // The left join keeps controls that have no text in the user's language; an inner join
        // would drop them, and DescribeView would then add them a second time.
        const ResultSet rows =
            GetDB()
                .Run("SELECT frcID,frcParentGrid,frcParentForm,frcFieldName,frcIryCode,lntShortText,lntShortcut"
                     " FROM _FormControls LEFT JOIN _LangText ON lnt_obtID=4 AND lnt_lngID=@language AND lntObjectID=frcID"
                     " WHERE frc_frvID=@view AND frcValid<>0",
                    {{"view", view}, {"language", GetApp().GetLanguageID()}})
                .sets.at(0);
        std::vector<KnownRow> known;
        for (int row = 0; row < rows.Rows(); ++row) {
            const auto text = [&](int column) { return rows.At(row, column).ToText(); };
            // The parents are trimmed because the key is compared as a whole with that of the
            // part. A row that has a repository code counts as having no text of its own.
            known.push_back({text(0), {text(1).trimmed(), text(2).trimmed(), text(3)}, rows.At(row, 4).IsEmpty(), {text(5), text(6)}});
        }
        return known;
    }

    // Works in two passes. First the parts claim the rows that have exactly their key, then the
    // parts left over look for rows to take along, and only a part that finds none gets a new row.
    // Moving during the first pass could take rows before it is known which of them are claimed.
    void DescribeView(const QString& view)
    {
        std::vector<KnownRow> rows = ReadRows(view);
        std::vector<const DescribedPart*> unknown;
        for (const DescribedPart& part : parts_) {
            bool isKnown = false;
            for (KnownRow& row : rows) { // one for each record type
                if (!(row.key == part.key)) continue;
                isKnown = row.isUsed = true;
                // Captions shown on the window belong to the view it was opened with, so other
                // views don't get them.
                if (view == ownView_) RefreshText(row, part.caption);
            }
            if (!isKnown) unknown.push_back(&part);
        }
        for (const DescribedPart* part : unknown)
            if (!MoveRows(rows, part->key)) AddControl(view, *part);
    }

    // Only what the form itself changed after it had read the row. A text that somebody stored since, or for another record type,
    // stays; so does one that can't be seen, of an editor without a label.
    void RefreshText(const KnownRow& row, const QString& caption)
    {
        // Example: the form read "Name" and shows "Title" now. If the row still holds "Name", it
        // gets "Title"; if it holds "Label" by now, it stays. A caption that equals the stored
        // text or shortcut changes nothing either.
        if (!row.hasOwnText || caption.isEmpty() || row.texts.contains(caption) || read_.value(row.key.ToText()) != row.texts) return;
        GetDB().Run("UPDATE _LangText SET lntShortText=@text,lntShortcut=NULL,lntLastUpdated=GETDATE()"
                    " WHERE lnt_obtID=4 AND lnt_lngID=@language AND lntObjectID=@id",
            {{"language", GetApp().GetLanguageID()}, {"id", row.id}, {"text", caption}});
        // The update reaches the user's language only. This adds the text for active languages
        // that have none, which includes the user's own if the update met no row.
        AddTexts(obt::kFormControl, row.id, caption);
    }

    // The control stands on another part of the form now: nothing is left where its rows look for it.
    bool MoveRows(std::vector<KnownRow>& rows, const ControlKey& key)
    {
        bool moved = false;
        for (KnownRow& row : rows) {
            // A row may move if no part has claimed it, the field is the same but for case, and no
            // control is found at its old place. All rows that fit move together, so the variants
            // for different record types stay side by side.
            if (row.isUsed || row.key.fieldName.compare(key.fieldName, Qt::CaseInsensitive) != 0 || names_.Find(row.key)) continue;
            GetDB().Run("UPDATE _FormControls SET frcParentGrid=@grid,frcParentForm=@part,frcLastUpdated=GETDATE() WHERE frcID=@id",
                {{"grid", NullIfEmpty(key.parentGrid)}, {"part", NullIfEmpty(key.parentForm)}, {"id", row.id}});
            // Marked as used, so that a second unknown part with the same field name can't take
            // the row away again and gets one of its own.
            row.isUsed = moved = changed_ = true;
        }
        return moved;
    }

    // The new control starts visible and editable and is valid for every record type, as
    // frcRecordType is NULL. If the repository has a valid item whose code equals the field name,
    // the row refers to it; RefreshText then leaves its caption alone in later imports.
    void AddControl(const QString& view, const DescribedPart& part)
    {
        const QString id = CreateGuidID();
        GetDB().Run("INSERT INTO _FormControls (frcID,frc_frvID,frcFieldName,frcVisible,frcEditable,frcDefault,frcParentGrid,frcParentForm,"
                    "frcRecordType,frcValid,frcLastUpdated,frcIryCode) VALUES (@id,@view,@field,1,1,1,@grid,@part,NULL,1,GETDATE(),"
                    "(SELECT TOP 1 iryCode FROM _ItemRepository WHERE iryCode=@field AND iryValid=1))",
            {{"id", id}, {"view", view}, {"field", part.key.fieldName}, {"grid", NullIfEmpty(part.key.parentGrid)},
                {"part", NullIfEmpty(part.key.parentForm)}});
        AddTexts(obt::kFormControl, id, part.caption);
        changed_ = true;
    }

    static Variant NullIfEmpty(const QString& text) { return text.isEmpty() ? Variant() : Variant(text); }

    QWidget& form_;
    const QString formName_;
    // Not const, because AddForm sets both for a new form.
    QString formID_, ownView_;
    const bool isNew_;
    // Stays unchanged after construction: DescribeView collects pointers to its elements.
    const std::vector<DescribedPart> parts_;
    const NamedParts names_;
    const ReadTexts read_;
    QStringList takenDataSets_;
    bool changed_ = false;
};

// The dialog in front, else the active screen. A stored list whose record page is in front stands for its edit form.
QWidget* FormInFront()
{
    // A modal dialog hides the screens behind it. If it is of neither kind, the result is nullptr
    // and not the screen below.
    if (QWidget* const dialog = QApplication::activeModalWidget()) {
        auto* const settings = dynamic_cast<TfrmConfig*>(dialog);
        return settings ? &settings->GetActivePage() : dynamic_cast<TfwModalForm*>(dialog);
    }
    TfwMDIForm* const form = GetActiveMDIForm();
    auto* const viewer = dynamic_cast<TfwViewer*>(form);
    return viewer && viewer->ViewerFlag() ? static_cast<QWidget*>(viewer->GetEditForm()) : form;
}

bool Ask(const QString& question, DialogType type = DialogType::Confirmation)
{
    return FwMessageDlg(question, type, mbYesNo) == DialogResult::Yes;
}

}

// The first cast that fits decides, so a class has to stay ahead of its bases in this list. Edit
// forms give their name without the number of a second window.
QString RegistryNameOf(const QWidget& form)
{
    if (const auto* const edit = dynamic_cast<const TfwEditForm*>(&form)) return edit->GetFormName();
    if (const auto* const screen = dynamic_cast<const TfwMDIForm*>(&form)) return screen->GetStoredName();
    if (const auto* const window = dynamic_cast<const TfwAdvancedForm*>(&form)) return window->GetFormName();
    if (const auto* const page = dynamic_cast<const TfwConfigPage*>(&form)) return page->objectName();
    const auto* const dialog = dynamic_cast<const TfwModalForm*>(&form);
    return dialog ? dialog->GetFormName() : QString();
}

bool MayDescribeForms()
{
    QString right;
    GetDB().GetStr("SELECT TOP 1 rigID FROM _RightObjects WHERE rig_obtID=3 AND rigValid<>0"
                   " AND rigObjectID=dbo.FormName2FormID('frmFormControls')",
        right);
    // If a valid right is attached to the form, full access to it is required, even from
    // administrators. Without one it is left to administrators.
    return right.isEmpty() ? GetApp().IsAdmin() : GetApp().GetRight(right) == Right::Full;
}

void ShowDescribeMenu(const QPoint& at)
{
    if (!GetForms() || !MayDescribeForms()) return;
    QMenu menu;
    menu.addAction(InLanguage("Lokalizovat okno", "Localize window"), [] { GetFormsSys().ImportActiveForm(); });
    if (GetFormsSys().FindContainer(kMetadataEditor))
        menu.addAction(InLanguage("Zobrazit metadata formuláře", "Show form metadata"), [] { GetFormsSys().EditActiveFormMetadata(); });
    menu.exec(at);
}

// Returns false if the window has no name, if another import is running or if the database
// refused; the error has been shown by then.
bool TfwFormsImpl::ImportForm(QWidget& form)
{
    const QString name = ResolveAlias(RegistryNameOf(form));
    if (isDescribing_ || name.isEmpty()) return false;
    // The message boxes below run while this is set, and the menu could be reached from them. The
    // rollback clears the flag on each way out, errors included.
    const QScopedValueRollback busy(isDescribing_, true);
    QStringList taken;
    try {
        const CursorGuard cursor(CursorKind::SqlWait);
        TfwFormMetaDataImporter importer(form, name, catalog_.Find(name));
        GetDB().RunInTransaction([&] {
            importer.Import();
            return true;
        });
        taken = importer.TakenDataSets();
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
    // Reached only after success. Messages come after the transaction and the wait cursor have
    // ended, so nothing stays locked while somebody reads them.
    catalog_.Reset(name);
    for (const QString& dataSet : taken)
        FwMessageDlg(QStringLiteral("Pojmenování formulářové datové množiny '%1' již používá jiný formulář.\r\n"
                                    "Metadata této datové množiny nebudou vytvořena.")
                         .arg(dataSet),
            DialogType::Information);
    return true;
}

void TfwFormsImpl::ImportActiveForm()
{
    // The question lets events through, and the window may be destroyed meanwhile. That is why the
    // pointer is tested again after the answer.
    const QPointer<QWidget> form = FormInFront();
    const QString name = form ? RegistryNameOf(*form) : QString();
    if (isDescribing_ || name.isEmpty() || !MayDescribeForms()) return;
    if (!Ask(QStringLiteral("Přejete si importovat formulář %1 ?").arg(name), DialogType::Warning) || !form || !ImportForm(*form)) return;
    const QString done = QStringLiteral("Formulář %1 importován úspěšně.").arg(name);
    if (!catalog_.FindContainer(kMetadataEditor))
        FwMessageDlg(done, DialogType::Information);
    else if (Ask(done + QStringLiteral("\r\n\r\nPřejete si otevřít editor matadat pro importovaný formulář?")))
        OpenMetadataEditor(name);
}

void TfwFormsImpl::EditActiveFormMetadata()
{
    const QWidget* const form = FormInFront();
    // Only the name is needed after the question, so the window itself may be gone by then.
    const QString name = form ? RegistryNameOf(*form) : QString();
    if (isDescribing_ || name.isEmpty() || !MayDescribeForms()) return;
    if (Ask(QStringLiteral("Přejete si vyvolat editor metadat formuláře %1?").arg(name))) OpenMetadataEditor(name);
}

// Dialogs in front would lock it out. It opens when they are gone.
void TfwFormsImpl::OpenMetadataEditor(const QString& formName)
{
    const QWidgetList windows = QApplication::topLevelWidgets();
    for (QWidget* window : windows)
        if (auto* const dialog = qobject_cast<QDialog*>(window); dialog && dialog->isModal() && dialog->isVisible()) dialog->reject();
    // The ID is looked up now and kept in the callback as a value, since the reference to the name
    // ends with this call. The callback runs from the event loop, after the rejected dialogs have
    // returned from theirs.
    Later(&watcher_, [this, id = GetFormID(formName)] {
        TfwParams params;
        params.Text = kMetadataForm;
        params.SetValue(QStringLiteral("LocateID"), id);
        Guarded([&] { OpenContainer(kMetadataEditor, {}, {}, {params}); });
    });
}
