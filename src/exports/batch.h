// Export formats and batches: a format is one form of file that a group of data can leave in, a batch is one file that left or was
// to leave. Its row is written before anything is read and stays when the export fails.
#pragma once
#include "base/variant.h"
#include <QString>
#include <map>
#include <optional>
#include <vector>

struct ExportFormat { // a row of eiFormats
    int id = 0;
    QString group, subgroup; // "PLATBY" and "HPU"; database/seed/290_export_formats.sql has them all
    QString code; // of a built-in format, "API", or "USER"
    QString description;
    QString pattern; // eifSqlOri
    QString query; // eifSqlUsr, trimmed: takes the place of the built-in one
    QString bank; // code of the only bank that takes it; else empty

    bool IsForProgram() const { return query.isEmpty() && code == QLatin1StringView("API"); } // that reads the rows itself: no file
};

std::vector<ExportFormat> ReadExportFormats(const QString& group, const QString& subgroup); // as the user chooses from them

struct ExportBatch { // a row of eiParams
    int id = 0;
    ExportFormat format = {};
    int period = 0; // 202605; 0 when the data belong to none
    bool central = false; // of all plants: payments come from GvhpPriBanka
    int fkId = 0; // what it is about: the payer's account, a fund, an insurer, the collecting payment
    DateTime created = {}; // also the time at which its orders count as sent: no two batches have the same
    QString user = {}; // login name
    QString fileName; // full path, "API", or the gateway
    QString contents = {}; // #EIPID# becomes its number when it is added
    std::optional<int> exported = {}; // records; nothing when it failed
    std::map<QString, Variant> values = {}; // "eipHodnS1" to "eipHodnD3": what they hold depends on the format

    Variant Value(const QString& column) const; // null when it has none
    QString OrderTable() const { return central ? QStringLiteral("GvhpPriBanka") : QStringLiteral("vhpPriBanka"); }
};

// Throw DatabaseError; ReadBatch also when there is no such batch.
int AddBatch(ExportBatch batch); // answers its number; the time and the user are filled in
ExportBatch ReadBatch(int id);
void RemoveBatch(int id); // for those who keep no failed ones

struct BatchQuestion {
    QString group, subgroup;
    bool central = false;
    int formatId = 0; // 0: any
    int fkId = 0; // 0: any
};
// The newest one, failed or not: what was typed then is offered again.
std::optional<ExportBatch> FindLastBatch(const BatchQuestion& question);
