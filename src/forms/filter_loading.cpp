// Which questions the database holds for filters, parameters and reports.
#include "core/app.h"
#include "core/query_rows.h"
#include "core/select_parser.h"
#include "forms/filter_condition.h"
#include "forms/filter_question.h"
#include "forms/forms.h"
#include <QScopeGuard>

namespace {

// LoadDataSetParams compares only with Always and Never. So -1, like any other stored number,
// means that the parameter counts as open only while its default is null.
enum class AskParam { WithoutDefault = -1, Always = 0, Never = 1 }; // dspAsk

// The first value that a stored query gives.
QString GetSqlValue(const QString& commandID)
{
    QueryRows stored("SELECT sqcCommand,sqc_conID FROM _SqlCommands WHERE sqcID=@id", {{"id", commandID}});
    // An unknown ID gives empty text, which DefaultText passes on as if no default were set.
    if (!stored.Next()) return {};
    // Macros are replaced before the test for blank text, so a command that consists only of
    // macros with empty values is not run either.
    const QString command = GetTools().ReplaceMacros(stored["sqcCommand"].ToText()), connection = stored.Text("sqc_conID");
    if (command.trimmed().isEmpty()) return {};
    // The query runs on the connection it names, and on the main database when it names none.
    return (connection.isEmpty() ? GetDB().Value(command) : GetDB().ConnectFactoryByID(connection)->Value(command)).ToText();
}

// A default query wins over the fixed value, even when the query gives nothing. It runs again at
// each load of the questions.
QString DefaultText(const Variant& value, const Variant& commandID)
{
    return commandID.IsEmpty() ? value.ToText() : GetSqlValue(commandID.ToText());
}

// "#DATE#" and "#DATE+1#" stand for today and tomorrow.
Variant DateDefault(const QString& text, bool special, const Variant& fallback)
{
    // The two words count only when the stored value type marks them as special. In a constant
    // they go through the ordinary conversion below and end as the fallback if that gives null.
    if (special && text.compare(QLatin1StringView("#DATE#"), Qt::CaseInsensitive) == 0) return QDate::currentDate();
    if (special && text.compare(QLatin1StringView("#DATE+1#"), Qt::CaseInsensitive) == 0) return QDate::currentDate().addDays(1);
    // Empty text stays null and does not become the fallback, so a question stored without a
    // default starts without an answer.
    if (text.isEmpty()) return {};
    const Variant date = FilterValueFromText(text, FieldType::DateTime);
    return date.IsNull() ? fallback : date;
}

bool Names(const QStringList& macros, const QString& code) { return macros.contains(code, Qt::CaseInsensitive); }

}

// Captions of a form view's fields, as its controls show them.
struct FieldCaptions {
    // Pairs of field name and caption in the order the query gives them. A field may occur more
    // than once, and Of takes the first.
    std::vector<std::pair<QString, QString>> byField;

    FieldCaptions(const QString& viewID, const QString& recordType)
    {
        // Besides the default controls, those count whose record types contain the given one
        // between slashes. For the type "X" the pattern is "%/X/%", which finds "/W/X/" but not
        // "/XY/".
        for (QueryRows control("SELECT C.frcFieldName,C.frcIryCode,L.lntShortText FROM _FormControls C"
                               " LEFT JOIN _LangText L ON L.lntObjectID=C.frcID AND L.lnt_obtID=4 AND L.lnt_lngID=@language"
                               " WHERE C.frc_frvID=@view AND C.frcValid<>0 AND (C.frcDefault<>0 OR C.frcRecordType LIKE @type)",
                 {{"language", GetApp().GetLanguageID()}, {"view", viewID}, {"type", "%/" + recordType + "/%"}});
             control.Next();) {
            QString text = control["lntShortText"].ToText();
            // The shared repository text is only a substitute: it is looked up when the control
            // has no text of its own in the user's language.
            if (text.isEmpty() && !control["frcIryCode"].IsEmpty())
                GetForms()->GetItemRepositoryText(control.Text("frcIryCode"), GetApp().GetLanguageID(), text);
            // A control without any text is left out, so that Of answers with the caller's
            // fallback and not with an empty caption.
            if (!text.isEmpty()) byField.emplace_back(control.Text("frcFieldName"), text);
        }
    }
    QString Of(const QString& field, const QString& fallback) const
    {
        for (const auto& [name, caption] : byField)
            if (name.compare(field, Qt::CaseInsensitive) == 0) return caption;
        return fallback;
    }
};

// Gives the columns a user may filter by, in the order of the data set's fields. A field without a
// caption on the form is left out.
std::vector<FilterColumn> ReadFilterColumns(const DataSet& dataSet, const QString& viewID, const QString& recordType)
{
    const FieldCaptions captions(viewID, recordType);
    std::vector<FilterColumn> columns;
    for (int i = 0; i < dataSet.FieldCount(); ++i) {
        const Field& field = dataSet.GetField(i);
        // The empty fallback is what marks a field that no captioned control shows.
        if (const QString caption = captions.Of(field.Name(), {}); !caption.isEmpty()) columns.push_back(MakeFilterColumn(field, caption));
    }
    return columns;
}

// A lookup field is filtered by the key stored behind it, so the column takes the type of the key
// field: a name looked up by an integer key becomes an integer column. If the key field isn't
// found, the field is treated as a plain one with its own type. The result points into the data
// set's fields and must not outlive them.
FilterColumn MakeFilterColumn(const Field& field, const QString& caption)
{
    const bool isLookup = field.Kind() == FieldKind::Lookup;
    const Field* const key = isLookup ? field.GetDataSet().FindField(field.KeyFields) : nullptr;
    return {.field = field.Name(),
        .caption = caption,
        .type = (key ? *key : field).Type(),
        .keyField = key ? key->Name() : QString(),
        .lookup = key ? &field : nullptr};
}

// Builds the query of the report's default data set without opening it. Returns nullptr when there
// is none or its command is empty. It also sets dataSetName_, which Values hands out with the
// answers.
std::unique_ptr<IfwDEO> TfrmFilterParams::ReportDataSet(const QString& reportID)
{
    QueryRows stored("SELECT S.sqcCommand,S.sqcDefParams,D.dstName,S.sqc_conID FROM [_DataSets] D INNER JOIN [_Reports2DataSets] R ON"
                     " R.rep2dst_dstID=D.dstID INNER JOIN [_SqlCommands] S ON S.sqcID=D.dst_sqcID WHERE D.dstType=2 AND R.rep2dst_repID=@id"
                     " AND D.dstValid<>0 AND R.rep2dstValid=1 AND R.rep2dstDefault<>0",
        {{"id", reportID}});
    if (!stored.Next() || stored["sqcCommand"].IsEmpty()) return nullptr;
    dataSetName_ = stored.Text("dstName");
    const QString connection = stored.Text("sqc_conID");
    std::unique_ptr<IfwDEO> dataSet = connection.isEmpty() ? GetDB().CreateDS() : GetDB().ConnectFactoryByID(connection)->CreateDS();
    // The placeholder must become something the database can parse: "ID IN (#Filter#)" turns into
    // "ID IN (NULL)", which finds no rows but still has all the columns.
    const QString sql =
        GetTools().ReplaceMacros(stored["sqcCommand"].ToText()).replace("#Filter#", "NULL", Qt::CaseInsensitive); // no picked records
    dataSet->SetSQL(dataSet->SplitStatements(sql));
    // The stored defaults go in first and the current answers after them, so that an answer
    // replaces a default of the same name.
    dataSet->SetMacros(stored["sqcDefParams"].ToText());
    ApplyDataSetParams(*dataSet);
    return dataSet;
}

// Adds a question for each condition of the filter that is to be asked. Without a data set,
// objectID is a report: its query is built here and its form supplies the captions. Existing
// questions are kept, so callers that want to replace them call ClearParams first.
void TfrmFilterParams::LoadFilterParams(const QString& objectID, const QString& filterID, DataSet* dataSet)
{
    std::unique_ptr<IfwDEO> ofReport;
    QString viewID = objectID;
    if (!dataSet) {
        ofReport = ReportDataSet(objectID);
        if (!ofReport) return;
        dataSet = ofReport.get();
        viewID = GetDB().Value("SELECT rep_frmID FROM _Reports WHERE repID=@id", {{"id", objectID}}).ToText();
    }
    IfwDEO* const engine = GetDEOIntf(dataSet, true);
    // The conditions need the field types. A data set that is open or already has fields is used
    // as it stands, and only a closed one without fields is opened.
    const bool openForFields = !dataSet->Active() && dataSet->FieldCount() == 0 && engine;
    if (openForFields) {
        const bool before = engine->GetSQLIntf().GetFieldsOnly();
        // The parameters must be in the query before it opens, so the data set parameters have to
        // be loaded before the conditions.
        ApplyDataSetParams(*engine);
        engine->GetSQLIntf().SetFieldsOnly(true);
        // Puts the caller's setting back even when Open throws; otherwise the data set would go on
        // fetching fields without rows.
        const auto restore = qScopeGuard([&] { engine->GetSQLIntf().SetFieldsOnly(before); });
        try {
            engine->Open();
        } catch (const Error&) {
            if (!ofReport) throw; // a report's query tells whoever runs it, not whoever passes it by
        }
    }
    // Closes only what was opened here, and only after the conditions below have used its fields.
    const auto close = qScopeGuard([&] {
        if (openForFields) dataSet->Close();
    });
    const FieldCaptions captions(viewID, engine ? engine->RecordType : QString());
    // Only valid conditions marked to be asked become questions, in the order of their rows.
    for (QueryRows condition(
             "SELECT FC.flcRow,FC.flcColumn,FC.flcValueType,FC.flcValue,FC.flcDV_sqcID,FS.sqcCommand,FS.sqcListFields,"
             "FC.flcOperator,FS.sqcKeyField,FS.sqcListWidths,FS.sqc_conID FROM _FiltersColumn FC LEFT JOIN _SqlCommands FS ON"
             " FC.flc_sqcID=FS.sqcID WHERE FC.flc_fltID=@id AND FC.flcAsk<>0 AND FC.flcValid<>0 ORDER BY FC.flcRow",
             {{"id", filterID}});
         condition.Next();)
        AddCondition(condition, *dataSet, captions);
}

// Turns one stored condition into a question. The editor is chosen in this order: a stored list,
// the list of a lookup field, then by the type of the column. The value is converted again
// wherever the choice changes its type.
void TfrmFilterParams::AddCondition(QueryRows& row, DataSet& dataSet, const FieldCaptions& captions)
{
    const QString column = row["flcColumn"].ToText();
    const Field* const field = dataSet.FindField(column);
    // A column that the data set doesn't have is asked as text, under its own name if the form has
    // no caption for it.
    FieldType type = field ? field->Type() : FieldType::String;
    const auto valueType = FilterValueType(row["flcValueType"].ToInt());
    const bool special = valueType != FilterValueType::Constant;
    const QString text = DefaultText(row["flcValue"], row["flcDV_sqcID"]);

    TfwParamCreateInfo info;
    // Row 3 becomes "#Row3#". WithAnswers finds the answer for the macro in the filter's SQL by
    // this name, so the two must agree.
    info.name = '#' + QStringLiteral("Row") + row["flcRow"].ToText() + '#';
    info.caption = captions.Of(column, column);
    info.operation = row["flcOperator"].ToText().trimmed();
    info.value = FilterValueFromText(text, type);
    if (valueType == FilterValueType::List) {
        info.editor = FilterEditor::SqlList;
        info.lookupSQL = row["sqcCommand"].ToText();
        info.connection = row["sqc_conID"].ToText().trimmed();
        info.keyField = row["sqcKeyField"].ToText();
        info.listFields = row["sqcListFields"].ToText();
        info.listWidths = row["sqcListWidths"].ToText();
    } else if (field && field->Kind() == FieldKind::Lookup) {
        // The condition compares the key, so from here on the type is that of the key field and no
        // longer that of the displayed text.
        if (const Field* const key = dataSet.FindField(field->KeyFields)) type = key->Type();
        info.lookupField = field;
        // A special value on a lookup field stands for the signed-in user, so the ID is filled in
        // and no list is offered.
        if (special)
            info.value = GetApp().GetUserID();
        else {
            info.editor = FilterEditor::FieldList;
            // The value set above was converted by the type of the lookup field and has to be read
            // again by the type of the key.
            info.value = FilterValueFromText(text, type);
        }
    } else if (IsNumberType(type))
        info.editor = FilterEditor::Number;
    else if (type == FieldType::Time) {
        info.editor = FilterEditor::Time;
        info.value = DateDefault(text, false, DateTime::Now());
    } else if (IsDateType(type)) {
        info.editor = FilterEditor::Date;
        // Of the date types only a plain Date is asked without a time, and the fallback below
        // follows suit: today for a Date, the present moment for the others.
        info.withTime = type != FieldType::Date;
        info.value = DateDefault(text, special, info.withTime ? Variant(DateTime::Now()) : Variant(QDate::currentDate()));
    } else if (special)
        info.value =
            text.compare(QLatin1StringView("#USERNAME#"), Qt::CaseInsensitive) == 0 ? GetApp().GetUserLogin() : GetApp().GetUserName();
    AddParam(fpCondition, info, type);
}

// Adds the parameters of the object that `sql` or `extraSQL` mentions, and keeps those never asked
// in hidden_. With `all`, even the latter become questions and codes already present are skipped,
// so a second call can add to the first.
void TfrmFilterParams::LoadDataSetParams(const QString& objectID, const QString& sql, bool all, const QString& extraSQL)
{
    // `type` is for a parameter that is asked, `hidden` for one that is not. Lists start as
    // Unknown because OpenList takes the type from their key field; a hidden parameter opens no
    // list and so is given String.
    static constexpr struct { // by dspType
        FilterEditor editor;
        FieldType type, hidden;
    } kTypes[] = {{FilterEditor::Text, FieldType::String, FieldType::Unknown}, {FilterEditor::Text, FieldType::String, FieldType::String},
        {FilterEditor::Number, FieldType::Float, FieldType::Float}, {FilterEditor::Check, FieldType::Boolean, FieldType::Boolean},
        {FilterEditor::Date, FieldType::DateTime, FieldType::DateTime}, {FilterEditor::SqlList, FieldType::Unknown, FieldType::String},
        {FilterEditor::SqlTree, FieldType::Unknown, FieldType::String}, {FilterEditor::Memo, FieldType::Memo, FieldType::Unknown}};

    QueryRows row(
        "SELECT P.dspCode,P.dspType,P.dspAsk,P.dspDefValue,P.dspDV_sqcID,L.lntShortText,C.sqcCommand,C.sqcKeyField,C.sqcListFields,"
        "C.sqcListWidths,C.sqc_conID FROM _DataSetParams P INNER JOIN _LangText L ON L.lntObjectID=P.dspID INNER JOIN (SELECT dspo_dspID,"
        "dspoOrder FROM _Dsp2Object WHERE dspoObjectID=@object AND dspoValid=1) S ON S.dspo_dspID=P.dspID LEFT JOIN _SqlCommands C ON"
        " C.sqcID=P.dsp_sqcID WHERE L.lnt_obtID=25 AND L.lnt_lngID=@language AND P.dspValid<>0 ORDER BY S.dspoOrder",
        {{"object", objectID}, {"language", GetApp().GetLanguageID()}});
    const bool isOfProcedure = HasReportHandler && HasReportHandler(); // it asks for days
    const QStringList used = CollectMacroNames(ParametersToMacros(sql)), usedElsewhere = CollectMacroNames(ParametersToMacros(extraSQL));
    while (row.Next()) {
        const QString code = row["dspCode"].ToText();
        const qint64 number = row["dspType"].ToInt();
        // Numbers outside 1 to 7 use the first entry: 0, 8 and -1 are all asked as text.
        const auto& type = kTypes[number > 0 && number < qint64(std::size(kTypes)) ? number : 0];
        QString text = DefaultText(row["dspDefValue"], row["dspDV_sqcID"]);
        const auto ask = AskParam(row["dspAsk"].ToInt());
        // Any text but "0" is true, even an empty one. A check box therefore never has a null
        // value and is open only when it is always asked.
        const Variant value = type.type == FieldType::Boolean ? Variant(text != "0") : FilterValueFromText(text, type.type);
        // Hidden parameters are kept before the test for use below, so they are there even if
        // neither SQL text mentions them.
        if (!all && ask == AskParam::Never) {
            hidden_.push_back({code, type.hidden, false, value});
            continue;
        }
        const bool isUsed = Names(used, code);
        // A procedure's parameters need not occur in any SQL, so for it nothing is left out.
        if (!isUsed && !Names(usedElsewhere, code) && !isOfProcedure) continue;
        if (all && Find(code)) continue;
        TfwParamCreateInfo info;
        info.name = code;
        info.caption = row["lntShortText"].ToText();
        info.editor = type.editor;
        info.value = value;
        // A parameter with a default of 5 that needn't always be asked doesn't open the dialog by
        // itself, but it is shown when the dialog runs for another reason.
        info.ask = value.IsNull() || ask == AskParam::Always;
        info.withTime = !isOfProcedure;
        // Marks a question that the main query doesn't mention, so that ClearParams can drop it
        // when the filter changes and keep the others.
        info.extra = !isUsed;
        info.lookupSQL = row["sqcCommand"].ToText();
        info.connection = row["sqc_conID"].ToText().trimmed();
        info.keyField = row["sqcKeyField"].ToText();
        info.listFields = row["sqcListFields"].ToText();
        info.listWidths = row["sqcListWidths"].ToText();
        AddParam(fpDataSetParam, info, type.type);
    }
}

// Replaces the data set parameters with those of all valid data sets of the report, not just the
// default one. Conditions stay.
void TfrmFilterParams::LoadReportParams(const QString& reportID)
{
    ClearParams(fpDataSetParam);
    QStringList commands;
    for (QueryRows row("SELECT S.sqcCommand FROM [_DataSets] D INNER JOIN [_Reports2DataSets] R ON R.rep2dst_dstID=D.dstID"
                       " INNER JOIN [_SqlCommands] S ON S.sqcID=D.dst_sqcID WHERE D.dstType=2 AND R.rep2dst_repID=@id AND"
                       " D.dstValid<>0 AND R.rep2dstValid=1",
             {{"id", reportID}});
         row.Next();)
        commands.append(row["sqcCommand"].ToText());
    // The joined text is only searched for names and never run, so it needn't be valid SQL.
    LoadDataSetParams(reportID, commands.join(' '), false);
}

void TfrmFilterParams::LoadParamsForSql(const QString& objectID, const QString& sql)
{
    ClearParams(fpDataSetParam);
    LoadDataSetParams(objectID, sql, false);
}

// Changes the filter of a report while the answers to its own parameters stay. With the main SQL
// passed as empty, everything added is marked as extra and goes again at the next reload. The
// parameters come before the conditions, because LoadFilterParams puts them into the report's
// query to learn its fields.
void TfrmFilterParams::ReloadReportParams(const QString& reportID, const QString& filterID, const QString& sql)
{
    ClearParams(fpCondition, true);
    if (!sql.isEmpty()) LoadDataSetParams(reportID, {}, true, sql);
    if (!filterID.isEmpty()) LoadFilterParams(reportID, filterID, nullptr);
}
