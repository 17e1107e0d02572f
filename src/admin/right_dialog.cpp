/*
 * Lets the user choose a right's parent, object type and object in three lookups and name it in a
 * grid of languages, then writes it in one transaction. The constructor fills the lists, builds
 * the controls and shows a stored right while isShowing_ holds back the handlers. Later a new type
 * or parent may reread the objects through the SQL stored for that type, and UpdateState then
 * decides what can be edited and whether OK is on. Save hands over the open input, checks a new
 * right and calls Write; only after success does right_ take the new key, which Key() gives to the
 * caller.
 */
#include "admin/right_dialog.h"
#include "admin/rights.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "core/query_rows.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>

namespace {

constexpr int kFirstOwnType = 100; // from here on an application has defined the type
// The grid and SaveLangTexts get this same list, so what is shown and what is saved stay the same
// kind of text.
constexpr LangTextKind kRightName[] = {{"lntShortText", &TfwLangText::shortText, "Název", "Name", 320, 100}};

// The type and object of each right are read along with its name because IsActionOnScreen and
// ReadObjects look them up here for the chosen parent. A parent that the user may not see isn't
// offered.
QString VisibleParents()
{
    return QStringLiteral("SELECT rigID,lntShortText,Struct,rig_obtID,rigObjectID FROM dbo.RightNames(%1) INNER JOIN "
                          "dbo.RightObjectStruct(%1) S ON S.ID=rigID WHERE rigID IN (SELECT ID FROM dbo.VisibleRights(%2)) ORDER BY Struct")
        .arg(GetApp().GetLanguageID())
        .arg(VarToQuotedStr(GetApp().GetUserID()));
}

TfwDataSetOptions ListOf(const char* key) { return {.keyField = QString::fromLatin1(key), .editable = false}; }

}

// objects_ starts with one row of nulls: the lookup needs the fields ID and txtName before a type
// has supplied a list of its own.
TfrmRightsEdit::TfrmRightsEdit(const QString& right, const QString& parent)
    : TfwModalForm("frmRightsEdit")
    , right_(right)
    , parents_(VisibleParents(), ListOf("rigID"))
    , types_(
          "SELECT obtID,obtName,obtDescription,sqcCommand FROM _ObjectType LEFT JOIN _SqlCommands ON sqcID=obtItemList WHERE obtRights<>0 "
          "ORDER BY obtName",
          ListOf("obtID"))
    , objects_("SELECT CAST(NULL AS char(32)) AS ID,CAST(NULL AS varchar(255)) AS txtName", ListOf("ID"))
{
    setWindowTitle(InLanguage("Právo", "Right"));
    for (const auto& [data, source] : {std::pair(&parents_, &parentSource_), {&types_, &typeSource_}, {&objects_, &objectSource_}}) {
        data->Refresh();
        source->SetDataSet(&data->GetDataSet());
    }
    LayOut();
    // Setting the stored type would otherwise run TypeChosen, which clears the object and the
    // texts.
    isShowing_ = true;
    if (right_.isEmpty())
        Find("cboParentID").SetEditValue(parent.isEmpty() ? Variant() : Variant(parent));
    else
        ShowStored();
    isShowing_ = false;
    UpdateState();
}

CustomEdit& TfrmRightsEdit::Find(const char* name) const { return RequireControl<CustomEdit>(*this, name); }

void TfrmRightsEdit::LayOut()
{
    // Whatever is neither "parents" nor "types" gets the objects, so a further lookup needs a
    // branch of its own here.
    const FormBuilder::Sources lists = [this](const QString& name) {
        return name == "parents" ? &parentSource_ : name == "types" ? &typeSource_ : &objectSource_;
    };
    const auto choice = [](const char* name, const QString& caption, const char* list, const char* key, const char* fields) {
        return Lookup(QString::fromLatin1(name), caption, QString::fromLatin1(list), QString::fromLatin1(key), QString::fromLatin1(fields))
            .Set("ImmediatePost", true)
            .Free()
            .Wide();
    };
    auto* const rows = new QVBoxLayout(this);
    rows->addWidget(FormBuilder(lists).Build(
        Group("", InLanguage("Právo", "Right"),
            {choice("cboParentID", InLanguage("Nadřazené", "Parent"), "parents", "rigID", "lntShortText;Struct"),
                choice("cboObjectTypeID", InLanguage("Typ objektu", "Object type"), "types", "obtID", "obtName;obtDescription"),
                choice("cboObjectID", InLanguage("Objekt", "Object"), "objects", "ID", "txtName")}),
        this));
    rows->addWidget(new QLabel(InLanguage("Název práva", "Right name"), this));
    texts_ = new LangTextGrid("grdLang", kRightName, this, true);
    // Keeps the name in the user's language current at each change, so that OK follows the typing
    // before the grid has taken the text over. Typing in another language leaves typedText_ as it
    // is.
    texts_->ActiveView()->Items(1).GetProperties().OnChange = [this](CustomEdit& edit) {
        if (texts_->FocusedLanguage() == GetApp().GetLanguageID()) typedText_ = edit.Text();
        UpdateState();
    };
    rows->addWidget(texts_, 1);
    auto* const buttons = new QHBoxLayout;
    // Copying may change the text in the user's language without any typing, so typedText_ is read
    // again from the grid.
    copy_ = AddButton(*buttons, *this, "btnCopy", InLanguage("Zkopírovat aktuální do všech", "Copy to all from current"), [this] {
        texts_->CopyToAll();
        typedText_ = texts_->TextIn(GetApp().GetLanguageID()).shortText;
        UpdateState();
    });
    buttons->addStretch(1);
    ok_ = AddButton(*buttons, *this, "btnOK", "&OK", [this] { Save(); });
    ok_->setDefault(true);
    AddButton(*buttons, *this, "btnCancel", InLanguage("&Storno", "&Cancel"), [this] { reject(); });
    rows->addLayout(buttons);
    // The handlers are set once the controls and the grid exist, since UpdateState, which they end
    // in, touches all of them. The first two may run SQL and therefore go through Guarded.
    Find("cboParentID").OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ParentChosen(); }); };
    Find("cboObjectTypeID").OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { TypeChosen(); }); };
    Find("cboObjectID").OwnProperties().OnEditValueChanged = [this](CustomEdit&) { UpdateState(); };
    resize(fontMetrics().height() * 42, fontMetrics().height() * 26);
}

void TfrmRightsEdit::ShowStored()
{
    // The order counts: ReadObjects needs the parent and the type already in their boxes, and the
    // object is set only when its list has been read.
    QueryRows stored("SELECT rigParent_rigID,rig_obtID,rigObjectID FROM _RightObjects WHERE rigID=@id", {{"id", right_}});
    if (!stored.Next()) throw Error(QStringLiteral("Právo už neexistuje."));
    Find("cboParentID").SetEditValue(stored["rigParent_rigID"]);
    Find("cboObjectTypeID").SetEditValue(stored["rig_obtID"]);
    ReadObjects();
    Find("cboObjectID").SetEditValue(stored["rigObjectID"]);
    if (!HasOwnTexts()) return;
    std::vector<TfwLangText> texts;
    for (const auto& [place, text] : ReadLangTexts(obt::kRightObject, right_)) texts.push_back(text);
    texts_->SetTexts(texts);
    typedText_ = texts_->TextIn(GetApp().GetLanguageID()).shortText;
}

int TfrmRightsEdit::Type() const { return int(Find("cboObjectTypeID").EditValue().ToInt()); }
QString TfrmRightsEdit::Parent() const { return Find("cboParentID").EditValue().ToText(); }
// A right of type kRightObject has nothing but its name. Types from 100 on have both an object and
// texts.
bool TfrmRightsEdit::HasOwnTexts() const { return Type() == obt::kRightObject || Type() >= kFirstOwnType; }

bool TfrmRightsEdit::IsActionOnScreen() const
{
    if (Type() != obt::kAction) return false;
    // The chosen right's type comes from the list already loaded, without another query. With no
    // parent chosen the lookup has nothing to match, and the answer is no.
    const Variant parent = parents_.GetDataSet().LookupValue("rigID", {Parent()}, "rig_obtID");
    return parent == obt::kForm || parent == obt::kDataSet;
}

void TfrmRightsEdit::TypeChosen()
{
    if (isShowing_) return;
    // The object and texts belonged to the previous type. They are cleared before the list is
    // read, so that UpdateState doesn't find an old object and turn OK on.
    Find("cboObjectID").SetEditValue({});
    texts_->SetTexts({});
    typedText_.clear();
    ReadObjects();
    UpdateState();
}

void TfrmRightsEdit::ParentChosen()
{
    // Only a new right can still change its object. The list depends on the parent in two ways:
    // through #ParentObjectID# in its SQL, or, for an action, through the ActGroup macro.
    if (!isShowing_ && right_.isEmpty() && (listFollowsParent_ || Type() == obt::kAction)) {
        ReadObjects();
        // What isn't offered any more can't stay chosen.
        CustomEdit& object = Find("cboObjectID");
        if (objects_.GetDataSet().LookupValue("ID", {object.EditValue()}, "ID").IsNull()) object.SetEditValue({});
    }
    UpdateState();
}

void TfrmRightsEdit::ReadObjects()
{
    const QString sql = types_.GetDataSet().LookupValue("obtID", {Type()}, "sqcCommand").ToText();
    // Set before the return, so that a type without a command doesn't keep the answer of the type
    // before it.
    listFollowsParent_ = sql.contains(QLatin1StringView("#ParentObjectID#"), Qt::CaseInsensitive);
    if (sql.isEmpty()) return;
    IfwDEO& objects = objects_.GetDataSet();
    objects.SetSQL(sql);
    objects.SetMacro("Lang", QString::number(GetApp().GetLanguageID()));
    // The group is "2" for an action below a form or data set and "1" in the other cases, hence
    // the reread in ParentChosen when the parent changes.
    objects.SetMacro("ActGroup", IsActionOnScreen() ? "2" : "1");
    objects.SetMacro("ParentObjectID", VarToQuotedStr(parents_.GetDataSet().LookupValue("rigID", {Parent()}, "rigObjectID")));
    objects_.Refresh();
}

void TfrmRightsEdit::UpdateState()
{
    // OK needs an object where the type guards one, and a name in the user's language for
    // kRightObject. Type 100, for example, guards an object, so its texts can be edited but may
    // stay blank. For a stored right, type and object are fixed; parent and texts aren't.
    const bool isNew = right_.isEmpty(), guards = Type() != 0 && Type() != obt::kRightObject;
    Find("cboObjectTypeID").setEnabled(isNew);
    Find("cboObjectID").setEnabled(isNew && guards);
    texts_->setEnabled(HasOwnTexts());
    copy_->setEnabled(HasOwnTexts());
    ok_->setEnabled(guards ? !Find("cboObjectID").EditValue().IsNull() : Type() != 0 && !typedText_.trimmed().isEmpty());
}

void TfrmRightsEdit::Save()
{
    // First of all, since a text still in the cell's editor would be missing from GetTexts.
    if (!texts_->HandOver()) return;
    if (right_.isEmpty() && !CheckNewRight(Type(), Find("cboObjectID").EditValue().ToText(), Parent())) return;
    // The key is kept apart until the transaction succeeds. Were right_ set earlier, a second try
    // after a failure would take the right for a stored one and move it instead of adding it.
    const QString id = right_.isEmpty() ? CreateGuidID() : right_;
    if (!GetDB().RunInTransaction([&] { return Write(id); })) return;
    right_ = id;
    accept();
}

bool TfrmRightsEdit::Write(const QString& id)
{
    std::vector<TfwLangText> texts;
    if (HasOwnTexts()) texts = texts_->GetTexts();
    // A language left blank gets no text at all, not an empty one. For a type without texts the
    // list is empty from the start.
    std::erase_if(texts, [](const TfwLangText& text) { return text.shortText.trimmed().isEmpty(); });
    if (right_.isEmpty())
        return GetDB().AddRightObject(id, Parent(), Type(), Find("cboObjectID").EditValue().ToText())
            && (texts.empty() || GetDB().GetLangTexts(obt::kRightObject, id, false, texts));
    // A stored right changes only its place and its names. The names are keyed by right and
    // language, the form in which ReadLangTexts gives the stored ones, and both sets go to
    // SaveLangTexts.
    MoveRight(id, Parent());
    LangTextsByPlace names;
    for (const TfwLangText& text : texts) names[{id, text.language}] = text;
    SaveLangTexts(obt::kRightObject, ReadLangTexts(obt::kRightObject, id), names, kRightName);
    return true;
}
