// One export, from the question to the finished file:
//
//     RunFormatExport({.group = "PLATBY", .subgroup = "HPU", .period = 202605});
//
// The file is written beside its place, the orders in it are marked as sent and compared with it, and only when all that is stored it
// gets its name. So there is never a finished file whose orders still wait, whatever happens in between.
#pragma once
#include "exports/content.h"
#include <functional>

// The employer's monthly report leaves in bundles of forms, and may refer to one that was accepted.
struct ReportBundle {
    int count = 1, number = 1;
    int forms = 0, formsInBundle = 0; // forms in all bundles, in this one
    QStringList references = {}; // submissions to choose from; none: it refers to none
};

struct ExportRequest {
    QString group, subgroup;
    int period = 0;
    bool central = false;
    std::vector<int> ids = {}; // the chosen rows, where the screen lets the user choose
    int fkId = 0; // a fund or an insurer; 0: the account that the user chooses
    QString fileName = {}; // proposed, for formats that have no names of their own
    QString subject = {}; // what leaves, where the format doesn't say it
    ReportBundle bundle = {};
    std::function<void()> prepare = {}; // comes first in the export's transaction: what must stand or fall with it
    std::function<QString(int records)> describe = {}; // what the user is told in the end; none: the usual
    QString addendum = {}; // what follows it
};

// What the user answered in the dialog of parameters. The rest stands in the batch, which the dialog writes by AddBatch.
struct ExportChoice {
    int batchId = 0; // 0: he cancelled
    // Of submissions to an office
    bool toGateway = false; // else into a file
    bool isSigned = false; // and encrypted
    bool isPacked = false; // the file
    int signingCertificate = -1, encryptionCertificate = -1; // places in the list of certificates, see submissions.h
    QString keyPassword = {}; // of the signing certificate. No password is ever stored
    QString gatewayUser = {}, gatewayPassword = {};
    ReportBundle bundle = {}; // its references: the chosen one
    // For those who look for a mistake
    std::optional<int> coding = {}; // of the document, instead of the usual one: 0 none said, 1 Windows-1250, 2 UTF-8
    bool savesSteps = false; // what would be posted goes into files instead
};

// The dialog belongs to the screens: their package hands it over. Tests hand over an answer.
using ExportDialog = std::function<ExportChoice(const ExportRequest& request)>;
void SetExportDialog(ExportDialog dialog);
ExportChoice AskForExport(const ExportRequest& request); // by the dialog alone, for those who write the document themselves

// Some files are handed over with a sheet of paper that says what is in them: this prints the report of a batch. It belongs to the screens,
// too.
using CoverSheetPrinter = std::function<void(const QString& report, int batchId)>;
void SetCoverSheetPrinter(CoverSheetPrinter printer);

struct FinishedExport {
    int batchId = 0; // 0: nothing was tried
    bool isDone = false; // a file was written
    explicit operator bool() const { return isDone; }
};
// Asks, writes, marks; tells the user how it ended. Never within a transaction: the file would have its name before the marks are stored.
FinishedExport RunFormatExport(const ExportRequest& request);

struct ExportResult {
    int records = 0;
    std::optional<qint64> hellers; // nothing when the format has no amounts
};
// The same for a batch that is there, without a word. Throws Error: then all orders wait as before, and an older file of that name is
// whole.
ExportResult ExportFormatToTextFile(const ExportBatch& batch, const ExportRequest& request);

// Exports that were interrupted between the marks and the file's name: their orders wait again. Answers how many. Each export
// begins with it; the screen of payment orders calls it when it opens.
int ReturnInterruptedOrders();
