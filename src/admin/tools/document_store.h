// Documents of persons and employments. Their files lie in a document store, a service outside; FileStoreTab says which there are.
#pragma once
#include "payroll/registers/stored_documents.h"

// The service at the address of the settings. All but the test throw Error.
bool TestFileStore(const QString& address, bool showErrors); // whether it answers within 3 s
QString FileStorePutFile(const QString& parentId, const QString& detailId, const QString& file); // its identifier; empty: nobody known
void FileStoreGetFile(const QString& id, const QString& target); // there whole, or as it was before
void FileStoreDeleteFile(const QString& id);
QString FileStoreGetFiles(const QString& parentId); // a line each: identifier;name;size;date;detailId

struct DocumentOwner {
    QString parentId = "0"; // kdoId
    QString detailId = "0"; // kdaId; "0": the person himself
};

// What users do with documents. They ask and tell by themselves. False: nothing has changed.
bool UploadDocument(const DocumentOwner& owner);
bool OpenDocument(const QString& id);
bool SaveDocumentAs(const QString& id);
bool InvalidateDocument(const QString& id);
bool RestoreDocuments(const DocumentOwner& owner); // rows for what the service has and the table lacks

QString VisibleDocumentsCondition(); // " AND .." on FileStoreTab: only of those whom the user may see; empty: everybody's
void OpenWithExplorer(const QString& file); // in the program that the desktop has for it
