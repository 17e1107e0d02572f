// Texts in all languages, and the objects that rights guard.
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/db_impl.h"
#include "core/right_keys.h"
#include <QScopedValueRollback>
#include <algorithm>

namespace {

constexpr int kEnglish = 1033;

QString WhereText(int objectType, const QString& object)
{
    return " WHERE lnt_obtID=" + QString::number(objectType) + " AND lntObjectID=" + VarToQuotedStr(object);
}

QString InsertText(int objectType, const QString& object, int language, const TfwLangText& text)
{
    return "INSERT INTO [_LangText] (lnt_obtID,lnt_lngID,lntObjectID,lntShortcut,lntShortText,lntLongText,lntLastUpdated) VALUES ("
        + QString::number(objectType) + ',' + QString::number(language) + ',' + VarToQuotedStr(object) + ',' + VarToSQLStr(text.shortcut)
        + ',' + VarToSQLStr(text.shortText) + ',' + VarToSQLStr(text.longText) + ",GETDATE())";
}

const TfwLangText* TextOf(const std::vector<TfwLangText>& texts, int language)
{
    const auto found = std::find_if(texts.rbegin(), texts.rend(), [&](const TfwLangText& text) { return text.language == language; });
    return found == texts.rend() ? nullptr : &*found;
}

}

bool TfwDBImpl::WriteAll(const std::function<void()>& writes)
{
    if (writing_) { // a step of a larger removal, which tells and undoes the error
        writes();
        return true;
    }
    const QScopedValueRollback writing(writing_, true);
    try {
        return RunInTransaction([&] {
            writes();
            return true;
        });
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

bool TfwDBImpl::LangTextExists(int objectType, const QString& object)
{
    return GetBool("SELECT COUNT(*) FROM [_LangText]" + WhereText(objectType, object));
}

bool TfwDBImpl::LangTextExistsForLang(int objectType, const QString& object, int language)
{
    return GetBool("SELECT COUNT(*) FROM [_LangText]" + WhereText(objectType, object) + " AND lnt_lngID=" + QString::number(language));
}

bool TfwDBImpl::SetLangText(int objectType, const QString& object, const TfwLangText& text)
{
    if (!LangTextExistsForLang(objectType, object, text.language)) return ExecSQL(InsertText(objectType, object, text.language, text));
    return ExecSQL("UPDATE [_LangText] SET lntShortcut=" + VarToSQLStr(text.shortcut) + ",lntShortText=" + VarToSQLStr(text.shortText)
        + ",lntLongText=" + VarToSQLStr(text.longText) + ",lntLastUpdated=GETDATE()" + WhereText(objectType, object)
        + " AND lnt_lngID=" + QString::number(text.language));
}

// For languages without a text of their own: the English one of those given, else the first; without any, what the database holds.
TfwLangText TfwDBImpl::DefaultText(int objectType, const QString& object, const std::vector<TfwLangText>& texts)
{
    if (const TfwLangText* english = TextOf(texts, kEnglish)) return *english;
    if (!texts.empty()) return texts.front();
    const QString sql = "SELECT lntShortcut,lntShortText,lntLongText FROM _LangText" + WhereText(objectType, object) + " AND lnt_lngID=";
    for (int language : {kEnglish, GetApp().GetLanguageID()}) {
        const ResultSet found = Run(sql + QString::number(language)).sets.at(0);
        if (found.Rows()) return {language, found.At(0, 0).ToText(), found.At(0, 1).ToText(), found.At(0, 2).ToText()};
    }
    return {};
}

bool TfwDBImpl::GetLangTexts(int objectType, const QString& object, bool skipSessionLanguage, const std::vector<TfwLangText>& texts)
{
    return WriteAll([&] {
        const TfwLangText fallback = DefaultText(objectType, object, texts);
        const DataSet& languages = GetLanguages();
        const int column = languages.FieldByName("lngID").Index();
        for (int row = 0; row < languages.RecordCount(); ++row) {
            const int language = int(languages.ValueAt(row, column).ToInt());
            if (skipSessionLanguage && language == GetApp().GetLanguageID()) continue;
            const TfwLangText* own = TextOf(texts, language);
            // A language that has a text already keeps it.
            Run("IF NOT EXISTS(SELECT * FROM [_LangText]" + WhereText(objectType, object) + " AND lnt_lngID=" + QString::number(language)
                + ") " + InsertText(objectType, object, language, own ? *own : fallback));
        }
    });
}

bool TfwDBImpl::AddRightObject(const QString& rightObject, const QString& parent, int objectType, const QString& object, bool readOnly)
{
    return WriteAll([&] {
        const QString id = VarToQuotedStr(rightObject);
        Run("INSERT INTO [_RightObjects] (rigID,rigParent_rigID,rig_obtID,rigObjectID,rigAdmin,rigSystem,rigValid,rigLastUpdated) VALUES ("
            + id + ',' + VarToQuotedStr(parent) + ',' + QString::number(objectType) + ',' + VarToQuotedStr(object) + ",0,0,1,GETDATE())");
        Run("INSERT INTO [_UsrGrpRights] (ugr_usgID,ugr_rigID,ugrReadOnly,ugrValid,ugrLastUpdated) VALUES (" + VarToQuotedStr(kAdminGroupID)
            + ',' + id + (readOnly ? ",1" : ",0") + ",1,GETDATE())");
    });
}

bool TfwDBImpl::DeleteRightObject(const QString& rightObject)
{
    return WriteAll([&] {
        const QString id = VarToQuotedStr(rightObject);
        Run("DELETE FROM [_UsrGrpRights] WHERE ugr_rigID=" + id);
        Run("UPDATE [_RightObjects] SET rigParent_rigID=" + VarToQuotedStr(rights::kAll)
            + ",rigLastUpdated=GETDATE() WHERE rigParent_rigID=" + id);
        Run("DELETE FROM [_LangText]" + WhereText(obt::kRightObject, rightObject));
        Run("DELETE FROM [_RightObjects] WHERE rigID=" + id);
    });
}

bool TfwDBImpl::DeleteRightObjects(int objectType, const QString& object)
{
    return WriteAll([&] {
        const QString where = " WHERE rig_obtID=" + QString::number(objectType) + " AND rigObjectID=" + VarToQuotedStr(object);
        const QString those = "(SELECT rigID FROM [_RightObjects]" + where + ')';
        Run("DELETE FROM [_UsrGrpRights] WHERE ugr_rigID IN " + those);
        Run("UPDATE [_RightObjects] SET rigParent_rigID=" + VarToQuotedStr(rights::kAll)
            + ",rigLastUpdated=GETDATE() WHERE rigParent_rigID IN " + those);
        Run("DELETE FROM [_LangText] WHERE lnt_obtID=2 AND lntObjectID IN " + those);
        Run("DELETE FROM [_RightObjects]" + where);
    });
}
