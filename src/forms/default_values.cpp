/*
 * Keeps default values for new records, as one binary image per form view: one for everybody in
 * _FormView and one per user in _UserDefValues. SetFormView or SetForm comes first and loads the
 * image into sets_, where data set name and condition together find a list of "Field=Value" lines.
 * ApplyDefaults writes such a list into a record being edited, and SaveDefaults makes one from the
 * current record. Both do nothing unless loaded_ is set, so an image that couldn't be read is not
 * overwritten by saving. ImportTable and ExportTable turn an image into table rows and back, for
 * editing.
 */
#include "forms/default_values.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/db.h"
#include "core/tools.h"
#include "forms/forms_sys.h"
#include "forms/mdi_form.h"
#include "shell/guard.h"
#include <QDataStream>

namespace {

// Read refuses an image that doesn't begin with this.
constexpr quint32 kImageMark = 0x4B564456; // "KVDV"
constexpr QLatin1StringView kLineBreak("/nr/");

bool IsMemo(const Field& field) { return field.Type() == FieldType::Memo || field.Type() == FieldType::FormattedMemo; }
// The list needs a slash at both ends: "/Name/City/" lists City, and because of the slashes
// "/CityCode/" doesn't.
bool IsListed(const QString& list, const Field& field) { return list.contains('/' + field.Name() + '/', Qt::CaseInsensitive); }
bool KeepsForAll() { return GetApp().IsAdmin() || GetApp().CanEditDefaults(); }

// A key tells one record from all others: a new one that began with it would belong to somebody else.
bool IsKey(const Field& field)
{
    // A data set without this interface has no known keys, so none of its fields counts as one.
    const IfwDEO* const data = GetDEOIntf(&field.GetDataSet(), true);
    return data && data->GetTableKeys().contains(field.Name(), Qt::CaseInsensitive);
}

bool ConfirmsSaving()
{
    // The question must name the same owner that SaveDefaults writes to; both ask KeepsForAll.
    const QString forWhom = KeepsForAll()
        ? InLanguage("všem uživatelům, kteří nemají vlastní. Smazat je lze v okně „Výchozí hodnoty“: vyberte tam sebe.",
            "for all users who have none of their own. They can be deleted in \"Default values\": choose yourself there.")
        : InLanguage("jen vám. Smazat je může správce v okně „Výchozí hodnoty“.",
            "for you only. An administrator can delete them in \"Default values\".");
    return FwMessageDlg(InLanguage("Uložit hodnoty tohoto záznamu jako výchozí? Nové záznamy jimi budou začínat ",
                            "Save the values of this record as default ones? New records will begin with them ")
                   + forWhom,
               DialogType::Confirmation, mbYesNo)
        == DialogResult::Yes;
}

bool IsStorable(const Field& field)
{
    // Numbers given by the database and binary contents are left out, as are fields of another
    // kind than Data.
    switch (field.Type()) {
    case FieldType::AutoInc:
    case FieldType::Bytes:
    case FieldType::VarBytes:
    case FieldType::Blob:
    case FieldType::Graphic: return false;
    default: return field.Kind() == FieldKind::Data;
    }
}

// Whoever reads it back may use other formats: numbers have a point, dates are written as 2026-05-31T08:00:00.
QString ToStoredText(const Field& field)
{
    const Variant value = field.Value();
    switch (value.GetType()) {
    // QString::number ignores the locale. Fifteen digits hide the rounding of binary fractions:
    // 0.1 + 0.2 is stored as 0.3, not as 0.30000000000000004.
    case Variant::Type::Double: return QString::number(value.ToDouble(), 'g', 15);
    case Variant::Type::Boolean: return value.ToBool() ? QStringLiteral("1") : QStringLiteral("0");
    case Variant::Type::DateTime: return value.ToDateTime().ToQDateTime().toString(Qt::ISODate);
    default: break;
    }
    return ToStoredLine(value.ToText());
}

Variant FromStoredText(const Field& field, QString text)
{
    // A text such as #X# asks for the current value of macro X; "##" is too short and stays text.
    // An unknown macro throws, and ApplyDefaults then skips that field.
    if (text.size() > 2 && text.startsWith('#') && text.endsWith('#')) {
        Variant value;
        if (!GetTools().GetMacroValue(text.mid(1, text.size() - 2), value, GetActiveMDIForm()))
            throw Error(QStringLiteral("Unknown macro %1").arg(text));
        return value;
    }
    // A text that isn't an ISO date falls through and is given to the field as it stands.
    if (IsDateType(field.Type()))
        if (const QDateTime date = QDateTime::fromString(text, Qt::ISODate); date.isValid()) return date;
    return IsMemo(field) || IsTextType(field.Type()) ? FromStoredLine(text) : text;
}

}

// The pair must be replaced first: "a\r\nb" becomes "a/nr/b", whereas replacing single characters
// first would give two marks.
QString ToStoredLine(QString text) { return text.replace("\r\n", kLineBreak).replace('\n', kLineBreak).replace('\r', kLineBreak); }
// Whatever kind of line break was stored, it comes back as "\r\n".
QString FromStoredLine(QString text) { return text.replace(kLineBreak, QLatin1StringView("\r\n"), Qt::CaseInsensitive); }

// The image

TfwDefValuesStore::Sets TfwDefValuesStore::Read(const Variant& image)
{
    Sets sets;
    // Nothing stored yet is no error: it gives no sets, and saving can start from there.
    if (image.IsNull()) return sets;
    QDataStream stream(image.ToBytes());
    // Must be the version that Write sets, since the layout of streamed strings and lists depends
    // on it.
    stream.setVersion(QDataStream::Qt_6_0);
    quint32 mark = 0, count = 0;
    stream >> mark >> count;
    // The count comes from the image itself, so the stream is asked before each set: an image that
    // says 5 sets but ends in the third stops there, and the test below throws instead of
    // returning a part.
    for (quint32 i = 0; mark == kImageMark && i < count && stream.status() == QDataStream::Ok; ++i) {
        QString id, condition;
        QStringList lines;
        stream >> id >> condition >> lines;
        sets[{id, condition}] = lines;
    }
    if (mark != kImageMark || stream.status() != QDataStream::Ok) throw Error(QStringLiteral("The stored values are damaged."));
    return sets;
}

// Mark, count, then name, condition and lines of each set: Read expects exactly this order.
QByteArray TfwDefValuesStore::Write(const Sets& sets)
{
    QByteArray image;
    QDataStream stream(&image, QIODevice::WriteOnly);
    stream.setVersion(QDataStream::Qt_6_0);
    stream << kImageMark << quint32(sets.size());
    for (const auto& [key, lines] : sets) stream << key.first << key.second << lines;
    return image;
}

// An empty user means the values for everybody. No row gives nullopt, while a row without an image
// gives a null Variant; CurrentImage treats both as no values of one's own.
std::optional<Variant> TfwDefValuesStore::ReadImage(const QString& formView, const QString& user)
{
    const SqlResult result =
        GetDB().Run(user.isEmpty() ? "SELECT frvDefValues FROM _FormView WHERE frvID=@view AND frvValid<>0"
                                   : "SELECT udvDefValues FROM _UserDefValues WHERE udv_frvID=@view AND udv_usgID=@user",
            {{"view", formView}, {"user", user}});
    return result.sets.at(0).Rows() > 0 ? std::optional(result.Value()) : std::nullopt;
}

bool TfwDefValuesStore::WriteImage(const QString& formView, const QString& user, const Variant& image)
{
    const std::vector<SqlParameter> parameters{
        {"image", image}, {"view", formView}, {"user", user}, {"node", GetApp().GetNodeID()}, {"now", DateTime::Now()}};
    // Updating and, if no row was hit, inserting belong together, hence the transaction. For
    // everybody there is only the update: a view without a row gives false, which SaveDefaults
    // reports.
    return GetDB().RunInTransaction([&] {
        if (user.isEmpty())
            return GetDB().Run("UPDATE _FormView SET frvDefValues=@image,frvLastUpdated=@now WHERE frvID=@view", parameters).affected > 0;
        if (GetDB()
                .Run("UPDATE _UserDefValues SET udvDefValues=@image,udvLastNodeID=@node,udvLastUpdated=@now WHERE udv_frvID=@view AND"
                     " udv_usgID=@user",
                    parameters)
                .affected
            <= 0)
            GetDB().Run("INSERT INTO _UserDefValues (udv_frvID,udv_usgID,udvDefValues,udvLastNodeID,udvLastUpdated) VALUES"
                        " (@view,@user,@image,@node,@now)",
                parameters);
        return true;
    });
}

// Whoever keeps the values of everybody works with them too, also when he once had his own.
Variant TfwDefValuesStore::CurrentImage() const
{
    const std::optional<Variant> own = KeepsForAll() ? std::nullopt : ReadImage(formView_, GetApp().GetUserID());
    return own && !own->IsNull() ? *own : ReadImage(formView_, {}).value_or(Variant());
}

void TfwDefValuesStore::SetFormView(const QString& formView)
{
    // An empty view is allowed: Reload then leaves no sets and loaded_ false.
    formView_ = formView;
    Reload();
}

void TfwDefValuesStore::SetForm(const QString& formName)
{
    const IfwFormRegInfo& form = GetFormsSys().GetFormRegInfo(formName);
    // A form without a view of its own keeps its values under its form ID.
    SetFormView(form.GetViewID().isEmpty() ? form.GetFormID() : form.GetViewID());
}

void TfwDefValuesStore::Reload()
{
    // Cleared before reading, so that after a failure the sets of the previous view can't be
    // applied to this one.
    sets_.clear();
    loaded_ = false;
    if (formView_.isEmpty()) return;
    try {
        sets_ = Read(CurrentImage());
        loaded_ = true;
    } catch (const Error& error) {
        FwMessageDlg("Error on restoring default values.\n" + error.Text(), DialogType::Information);
    }
}

// Filling in

void TfwDefValuesStore::ApplyDefaults(DataSet& dataSet, bool onlyEmpty, const QString& exclude, const QString& condition) const
{
    // Name and condition must both match exactly; there is no fallback to the set with an empty
    // condition.
    const auto lines = sets_.find({dataSet.objectName(), condition});
    if (!loaded_ || !dataSet.IsEditing() || lines == sets_.end()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    for (const QString& line : lines->second) {
        // Only the first equals sign divides: "Rule=a=b" gives field Rule the value "a=b". Lines
        // without a name and fields that no longer exist are passed over.
        const qsizetype equals = line.indexOf('=');
        Field* const field = equals > 0 ? dataSet.FindField(line.left(equals)) : nullptr;
        // Keys are tested here as well as on saving, because an image made by ImportTable may name
        // any field.
        if (!field || (onlyEmpty && !field->IsNull()) || IsListed(exclude, *field) || IsKey(*field)) continue;
        try {
            field->SetValue(FromStoredText(*field, line.mid(equals + 1)));
        } catch (const Error&) { // a value that the field can't hold any more
        }
    }
}

void TfwDefValuesStore::SaveDefaults(DataSet& dataSet, const QString& condition, const QString& include, const QString& exclude)
{
    if (!loaded_ || !ConfirmsSaving()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    try {
        // Read again from the database instead of using sets_, so that sets saved elsewhere since
        // loading aren't lost. A user without values of his own starts from those for everybody:
        // his first image holds a copy of them all, and later changes to the common ones no longer
        // reach him.
        Sets sets = Read(CurrentImage());
        QStringList lines;
        for (int i = 0; i < dataSet.FieldCount(); ++i) {
            const Field& field = dataSet.GetField(i);
            // An empty `include` means all fields, and `exclude` wins over it.
            if (IsStorable(field) && !field.IsNull() && !IsKey(field) && !IsListed(exclude, field)
                && (include.isEmpty() || IsListed(include, field)))
                lines.append(field.Name() + '=' + ToStoredText(field));
        }
        // Replaces the whole set: a field that is empty in this record loses the default it had.
        // Other sets stay.
        sets[{dataSet.objectName(), condition}] = lines;
        if (!WriteImage(formView_, KeepsForAll() ? QString() : GetApp().GetUserID(), Write(sets)))
            FwMessageDlg(QStringLiteral("Aktuální formulář nemá záznam v databázi. Nastavení nelze uložit."), DialogType::Information);
    } catch (const Error&) {
        FwMessageDlg(QStringLiteral("Chyba v ukládání nastavení."), DialogType::Warning);
    }
    // Also after a failure, so that sets_ shows what is really stored.
    Reload();
}

// Tables

QByteArray TfwDefValuesStore::ImportTable(const DataSet& table)
{
    // Rows with the same ID and Cond form one set, with its lines in the order of the rows.
    Sets sets;
    for (int row = 0; row < table.RecordCount(); ++row) {
        const auto text = [&](const char* field) { return table.ValueAt(row, table.FieldByName(field).Index()).ToText(); };
        sets[{text("ID"), text("Cond")}].append(text("Field") + '=' + text("Value"));
    }
    return Write(sets);
}

void TfwDefValuesStore::ExportTable(DataSet& table, const Variant& image)
{
    try {
        // Read before the table is emptied: a damaged image throws here and the old rows stay.
        const Sets sets = Read(image);
        while (!table.IsEmpty()) table.Delete();
        for (const auto& [key, lines] : sets)
            for (const QString& line : lines) {
                // One record per line, so a set without lines leaves no row and is gone after the
                // next import.
                table.Append();
                table.SetValue("ID", key.first);
                table.SetValue("Cond", key.second);
                table.SetValue("Field", line.left(line.indexOf('=')));
                table.SetValue("Value", line.mid(line.indexOf('=') + 1));
                table.Post();
            }
    } catch (const Error& error) {
        FwMessageDlg("Error on restoring default values.\n" + error.Text(), DialogType::Information);
    }
}
