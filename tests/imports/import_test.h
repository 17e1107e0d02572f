// Imports into the sample company's May, by schemas that each test defines.
#pragma once
#include "imports/import_run.h"
#include "payroll/calc/sample_months.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/wage_code_rules.h"
#include <QFile>
#include <test_session.h>

struct ImportTest : DatabaseTest {
    std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob();

    ImportTest()
        : DatabaseTest(payroll::LiveSampleMonths)
    {
        UseInstallation(0);
    }
    void UseInstallation(int type) const
    {
        GetDB().Run("UPDATE _Organization SET sogType=@type", {{"type", type}});
        shared->SetCurrentPeriod();
        shared->LoadSettings();
        UpdateWageCodeVisibility(false);
    }

    struct Column {
        const char* field;
        QString place; // position, "start+length", letters or the name of a staged column
        int wageCode = 0;
    };
    // Answers its isaId.
    static int MakeSchema(int dataType, ImportFormat format, const std::vector<Column>& columns, const QString& settings = {})
    {
        const int id = int(GetDB()
                               .Run("INSERT INTO importSchema (isaNazev, isaTypDat, isaFormat, isaTxdOddelovac, isaTxdUvozovac, isaKdoKda) "
                                    "VALUES ('test', @type, @format, ';', '\"', 1)",
                                   {{"type", dataType}, {"format", int(format)}})
                               .identity.ToInt());
        for (const Column& column : columns) {
            const QStringList parts = column.place.split('+');
            GetDB().Run(
                "INSERT INTO importUsrDef (isu_isaId, isu_isId, isuFieldPos, isuFieldStart, isuFieldLen, isuDbfField, isuXlsColumn, "
                "isuImport, isuMdKodContain, isu_mdkodId) SELECT @schema, isId, @number, @number, @length, @name, LEFT(@name,3), 1, "
                "@isOfCode, NULLIF(@code,0) FROM importStruct WHERE isTyp=@type AND isFieldName=@field",
                {{"schema", id}, {"number", parts[0].toInt()}, {"length", parts.value(1).toInt()}, {"name", column.place},
                    {"isOfCode", column.wageCode > 0}, {"code", column.wageCode}, {"type", dataType}, {"field", column.field}});
        }
        if (!settings.isEmpty()) GetDB().Run("UPDATE importSchema SET " + settings + " WHERE isaId=@id", {{"id", id}});
        return id;
    }
    // What the protocol says of single rows and codes
    static QStringList Findings(const ImportResult& result)
    {
        QStringList lines = result.protocol.split("\r\n");
        lines.removeIf([](const QString& line) { return line.isEmpty() || line.startsWith("*****"); });
        return lines;
    }
    static ImportResult Import(int schema, const ImportSource& source) { return RunDataImport(ReadImportSchema(schema), source); }
    QString Write(const QString& text) const { return WriteBytes(text.toUtf8()); } // into a file, whose name it answers
    QString WriteBytes(const QByteArray& bytes) const
    {
        QFile file(folder.filePath("data.txt"));
        if (!file.open(QFile::WriteOnly) || file.write(bytes) < 0) ADD_FAILURE() << "no file";
        return file.fileName();
    }
};
