/*
 * Stores a file that the user picks as a row of sszPrilohy, which belongs to a task and a record,
 * and writes a record's stored files into a filing's XML. One table of types decides which files
 * are accepted, gives their MIME types and yields the list of endings shown to the user. The
 * contents are stored as Base64, so they go into the XML without further coding.
 */
#include "efiling/attachments.h"
#include "base/system.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/db.h"
#include <QFileInfo>
#include <algorithm>

namespace {

struct AttachmentType {
    const char *ending, *mimeType;
};
constexpr AttachmentType kTypes[] = {
    {".doc", "application/msword"},
    {".docx", "application/vnd.openxmlformats-officedocument.wordprocessingml.document"},
    {".rtf", "application/rtf"},
    {".xls", "application/vnd.ms-excel"},
    {".xlsx", "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"},
    {".pdf", "application/pdf"},
    {".jpg", "image/jpeg"},
    {".txt", "text/plain"},
};

// Returns false so that a caller can give the reason and leave in one statement.
bool Refuse(const QString& reason)
{
    FwMessageDlg(reason, DialogType::Information);
    return false;
}

}

QString SupportedAttachmentsText()
{
    QStringList endings;
    for (const AttachmentType& type : kTypes) endings.append(type.ending);
    return QStringLiteral("Přílohy (podporované formáty: %1)").arg(endings.join(", "));
}

bool AddFilingAttachment(const QString& task, int record)
{
    const QFileInfo file(GetObserver().AskFile({}));
    if (file.filePath().isEmpty()) return false;
    // Only the last ending counts: "scan.old.pdf" gives ".pdf". A name without one gives a lone
    // dot, which fits no type.
    const QString ending = '.' + file.suffix();
    const auto type = std::ranges::find(kTypes, ending, [](const AttachmentType& known) { return QString::fromLatin1(known.ending); });
    if (type == std::end(kTypes)) return Refuse(FillText("Nepodporovaný typ přílohy (%s)", {ending}));
    const QString there =
        QStringLiteral("SELECT COUNT(*) FROM sszPrilohy WHERE sszprilUloha='%1' AND sszpril_ParentId=%2").arg(task).arg(record);
    // With 8 rows there a ninth still gets in; with 9 the next is refused.
    if (GetDB().GetInt(there) >= kMostAttachments) return Refuse(FillText("Záznam může mít nejvýše %d příloh.", {kMostAttachments}));
    try {
        // Read before the INSERT, so that a failure here leaves no row.
        const QByteArray bytes = ReadFile(file.filePath());
        GetDB().Run("INSERT INTO sszPrilohy (sszprilUloha, sszpril_ParentId, sszprilFileName, sszprilFileType, sszprilMimeType, "
                    "sszprilBase64Data, sszprilFileDate, sszprilFileSize, sszprilWhoIns, sszprilWhenIns) VALUES (@task, @record, @name, "
                    "@ending, @mimeType, @data, @date, @size, @user, GETDATE())",
            {{"task", task}, {"record", record}, {"name", file.fileName()}, {"ending", ending}, {"mimeType", type->mimeType},
                {"data", QString::fromLatin1(bytes.toBase64())}, {"date", file.lastModified()}, {"size", bytes.size()},
                {"user", GetApp().GetUserLogin()}});
        return true;
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

void WriteAttachments(XmlText& xml, const FilingRecords& records)
{
    const std::vector<FilingAttachment> files = records.Attachments();
    // Without files the element is left out, not written empty.
    if (files.empty()) return;
    constexpr int kLongest = 100;
    const XmlText::Element list(xml, "attachs");
    // A long name loses its beginning, so that the ending stays: of 104 characters the first 4 go.
    // A note loses its end.
    for (const FilingAttachment& file : files)
        xml.Add("attach", {}, {{"name", file.fileName.right(kLongest)}, {"desc", file.note.left(kLongest)}, {"data", file.base64}});
}
