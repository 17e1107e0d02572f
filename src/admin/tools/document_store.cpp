#include "admin/tools/document_store.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/db.h"
#include "core/http_client.h"
#include "forms/open_file.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include <QDateTime>
#include <QFileInfo>
#include <QSaveFile>
#include <QUrl>

namespace {

constexpr int kTestMs = 3000; // a dead address must not hold up the start
constexpr char kAllFiles[] = "Všechny soubory (*.*)|*.*";
enum DocumentType { kOfPerson = 1, kOfEmployment };

struct Document {
    QString id, name;
    Variant size, date;
};

QString Path(const char* operation, const QString& id) { return operation + QString::fromLatin1(QUrl::toPercentEncoding(id)); }

QByteArray Ask(const QString& path, const QByteArray& contentType = {}, const QByteArray& body = {}, QIODevice* target = nullptr)
{
    const QString address = FileStoreAddress();
    if (address.isEmpty()) throw Error(QStringLiteral("Adresa úložiště dokumentů není nastavena."));
    const CursorGuard cursor(CursorKind::Hourglass);
    return SendHttp({.url = address + path, .contentType = contentType, .body = body, .target = target});
}

QString Unquoted(const QByteArray& answer) { return QString::fromUtf8(answer).remove('"').trimmed(); }

// Another server's page isn't taken for one.
bool IsIdentifier(const QString& id)
{
    constexpr int kLongest = 100;
    return !id.isEmpty() && id.size() <= kLongest
        && std::ranges::none_of(id, [](QChar c) { return c.isSpace() || !c.isPrint() || c == '<' || c == '>'; });
}

// The service and other clients say what a file is called, never where it goes.
QString BareName(const QString& name)
{
    constexpr int kMostBytes = 240, kLongestEnding = 10; // with room for what a temporary name adds
    const QString bare = TextToFileName(name.mid(std::max(name.lastIndexOf('/'), name.lastIndexOf('\\')) + 1));
    const qsizetype dot = bare.lastIndexOf('.');
    const QString ending = dot > 0 && bare.size() - dot <= kLongestEnding ? bare.mid(dot) : QString();
    QString stem = bare.chopped(ending.size()).left(kMostBytes);
    while ((stem + ending).toUtf8().size() > kMostBytes) stem.chop(1);
    return bare.isEmpty() ? QStringLiteral("dokument") : stem + ending;
}

QString HistoryLine(char action, const QString& detail = {})
{
    const QString line = QStringLiteral("%1;%2;%3")
                             .arg(QChar(action), GetApp().GetUserName(), Formats::Current().FormatDateTime(DateTime::Now(), "ddddd t"));
    return (detail.isEmpty() ? line : line + ';' + detail) + '\n';
}

QString NameOf(const QString& id)
{
    const Variant name = GetDB().Value("SELECT fstFileName FROM FileStoreTab WHERE fstId=@id" + VisibleDocumentsCondition(), {{"id", id}});
    if (name.IsNull()) throw Error(QStringLiteral("Dokument nebyl nalezen."));
    return BareName(name.ToText());
}

// In the database: another user's line may have come meanwhile.
void AddHistory(const QString& id, const QString& line, bool deletes = false)
{
    GetDB().Run("UPDATE FileStoreTab SET fstHistory=ISNULL(fstHistory,'')+@line,fstDeleted=CASE WHEN @deletes=1 THEN 1 ELSE fstDeleted END "
                "WHERE fstId=@id",
        {{"id", id}, {"line", line}, {"deletes", int(deletes)}});
}

void TellUnknown(const DocumentOwner& owner)
{
    FwMessageDlg(QStringLiteral("Nenalezeno ID zaměstnance (%1)").arg(owner.parentId), DialogType::Error);
}

// kdoEntityID; null for documents that belong to nobody. False: the user may not see that person or employment, or it is gone.
bool FindOwner(const DocumentOwner& owner, Variant& entity)
{
    if (owner.parentId == "0") return true;
    const QString condition = owner.detailId == "0"
        ? VisiblePersonsCondition()
        : " AND EXISTS (SELECT 1 FROM kdaPracPom WHERE kdaId=@detail AND kda_kdoId=kdoId" + VisibleEmploymentsCondition() + ')';
    const SqlResult found = GetDB().Run(
        "SELECT kdoEntityID FROM kdOsoba WHERE kdoId=@parent" + condition, {{"parent", owner.parentId}, {"detail", owner.detailId}});
    if (found.sets.at(0).Rows() == 0) return false;
    entity = found.sets[0].At(0, 0);
    return true;
}

bool AddRow(const Document& document, const DocumentOwner& owner, const Variant& entity, const QString& history)
{
    return GetDB()
               .Run("INSERT INTO FileStoreTab (fstId,fstObjType,fstObjectGuid,fstParentId,fstDetailId,fstFileName,fstFileSize,fstFileDate,"
                    "fstHistory,fstDeleted) SELECT @id,@type,@entity,@parent,@detail,@name,@size,@date,@history,0 "
                    "WHERE NOT EXISTS (SELECT 1 FROM FileStoreTab WHERE fstId=@id)",
                   {{"id", document.id}, {"type", int(owner.detailId == "0" ? kOfPerson : kOfEmployment)}, {"entity", entity},
                       {"parent", owner.parentId.toInt()}, {"detail", owner.detailId.toInt()}, {"name", document.name},
                       {"size", document.size}, {"date", document.date}, {"history", history}})
               .affected
        > 0;
}

// Names may hold semicolons, what stands round them doesn't.
Document ReadListed(const QString& line)
{
    const QString size = line.section(';', -3, -3).trimmed(), date = line.section(';', -2, -2).trimmed();
    Document document{line.section(';', 0, 0).trimmed(), BareName(line.section(';', 1, -4)), {}, {}};
    bool isNumber = false;
    if (const qint64 bytes = size.toLongLong(&isNumber); isNumber) document.size = bytes;
    if (DateTime changed; Formats::Current().ReadDateTime(date, changed))
        document.date = changed;
    else if (const QDateTime iso = QDateTime::fromString(date, Qt::ISODate); iso.isValid())
        document.date = DateTime(iso.toLocalTime());
    return document;
}

}

// The service

bool TestFileStore(const QString& address, bool showErrors)
{
    if (address.isEmpty()) return false;
    try {
        SendHttp({.url = address + "/api/Safe/GetTime", .timeout = kTestMs});
        return true;
    } catch (const Error& error) {
        if (showErrors) FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

QString FileStorePutFile(const QString& parentId, const QString& detailId, const QString& name)
{
    QFile file(name);
    if (!file.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("Soubor %1 nelze číst: %2").arg(name, file.errorString()));
    const QByteArray boundary = CreateGuidID().toLatin1(),
                     field = QFileInfo(name).fileName().toUtf8().replace('"', "%22").replace('\r', "%0D").replace('\n', "%0A");
    const QString id = Unquoted(Ask(Path("/api/Safe/PutFile/", parentId) + Path("/", detailId), "multipart/form-data; boundary=" + boundary,
        "--" + boundary + "\r\nContent-Disposition: form-data; name=\"" + field + "\"; filename=\"" + field
            + "\"\r\nContent-Type: application/octet-stream\r\n\r\n" + file.readAll() + "\r\n--" + boundary + "--\r\n"));
    if (!id.isEmpty() && !IsIdentifier(id)) throw Error(QStringLiteral("Odpověď úložiště dokumentů nelze přečíst. Dokument není uložený."));
    return id;
}

void FileStoreGetFile(const QString& id, const QString& target)
{
    QSaveFile file(target);
    const auto fail = [&](const char* what, const QString& reason) { throw Error(QString::fromUtf8(what) + '\n' + reason); };
    constexpr char kNotSaved[] = "Chyba při ukládání dokumnent";
    if (!file.open(QIODevice::WriteOnly)) fail(kNotSaved, file.errorString());
    try {
        Ask(Path("/api/Safe/GetFile/", id), {}, {}, &file);
    } catch (const Error& error) {
        fail(file.error() == QFileDevice::NoError ? "Dokument je nedostupný" : kNotSaved, error.Text());
    }
    if (!file.flush() || !file.commit()) fail(kNotSaved, file.errorString());
}

void FileStoreDeleteFile(const QString& id) { Ask(Path("/api/Safe/DeleteFile/", id)); }

QString FileStoreGetFiles(const QString& parentId)
{
    return Unquoted(Ask(Path("/api/Safe/GetFiles/", parentId))).replace("\\n", "\n").trimmed();
}

// What users do

QString VisibleDocumentsCondition()
{
    const QString persons = VisiblePersonsCondition();
    if (persons.isEmpty()) return {};
    return " AND (fstDetailId=0 AND EXISTS (SELECT 1 FROM kdOsoba WHERE kdoId=fstParentId" + persons
        + ") OR EXISTS (SELECT 1 FROM kdaPracPom WHERE kdaId=fstDetailId AND kda_kdoId=fstParentId" + VisibleEmploymentsCondition() + "))";
}

void OpenWithExplorer(const QString& file)
{
    StartOutside("xdg-open", {file}, [=](int result) {
        FwMessageDlg(
            QStringLiteral("Soubor \"%1\" se nepodařilo otevřít.\nReturnValue=%2").arg(file, QString::number(result)), DialogType::Error);
    });
}

bool UploadDocument(const DocumentOwner& owner)
{
    const QString file = GetObserver().AskFile({.filter = kAllFiles});
    if (file.isEmpty()) return false;
    Variant entity;
    const QString id = FindOwner(owner, entity) ? FileStorePutFile(owner.parentId, owner.detailId, file) : QString();
    if (id.isEmpty()) return TellUnknown(owner), false;
    const QFileInfo info(file);
    if (!AddRow({id, info.fileName(), info.size(), DateTime(info.lastModified())}, owner, entity, HistoryLine('P')))
        throw Error(QStringLiteral("Úložiště vrátilo identifikátor, který už patří jinému dokumentu (%1).").arg(id));
    return true;
}

bool OpenDocument(const QString& id)
{
    const QString name = NameOf(id), file = MakeHandoverFolder() + name;
    FileStoreGetFile(id, file);
    OpenWithExplorer(file);
    AddHistory(id, HistoryLine('G', name));
    return true;
}

bool SaveDocumentAs(const QString& id)
{
    const QString file = GetObserver().AskFile({.save = true, .filter = kAllFiles, .folder = NameOf(id)});
    if (file.isEmpty()) return false;
    FileStoreGetFile(id, file);
    AddHistory(id, HistoryLine('G', file));
    return true;
}

bool InvalidateDocument(const QString& id)
{
    NameOf(id); // throws when the user may not see it
    if (FwMessageDlg(QStringLiteral("Opravdu chcete dokument zneplatnit?"), DialogType::Confirmation, mbYesNo) != DialogResult::Yes)
        return false;
    FileStoreDeleteFile(id);
    AddHistory(id, HistoryLine('D'), true);
    return true;
}

bool RestoreDocuments(const DocumentOwner& owner)
{
    const auto isWanted = [](const QString& question) {
        return FwMessageDlg(question, DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
    };
    if (owner.parentId == "0" && !isWanted(QStringLiteral("Obnovit na ParentID=0 ?"))) return false;
    Variant entity;
    if (!FindOwner(owner, entity)) return TellUnknown(owner), false;
    const QString list = FileStoreGetFiles(owner.parentId);
    if (list.isEmpty()) {
        FwMessageDlg(QStringLiteral("Žádný dokument pro ID %1").arg(owner.parentId), DialogType::Information);
        return false;
    }
    QStringList kept;
    for (const QString& line : list.split('\n'))
        if (line.count(';') >= 4 && line.section(';', -1).trimmed() == owner.detailId && IsIdentifier(line.section(';', 0, 0).trimmed()))
            kept.append(line.trimmed());
    kept.sort();
    const QString all = ShdGlob().SeesEverybody() ? "GetFiles\n" + list + "\n\n" : QString(); // others' employments are among them
    const QString found = all + "SortFiles\n" + kept.join('\n');
    FwMessageDlg(found, DialogType::Information);
    if (kept.isEmpty() || !isWanted(found + "\n\nObnovit tabulku?")) return false;
    int added = 0;
    GetDB().RunInTransaction([&] {
        for (const QString& line : kept) added += AddRow(ReadListed(line), owner, entity, HistoryLine('O'));
        return true;
    });
    return added > 0;
}
