// Files and accounts of the machine.
#pragma once
#include <QString>

QByteArray ReadFile(const QString& name); // throws Error
void WriteFile(const QString& name, const QByteArray& bytes); // whole or not at all; throws Error

// A file or folder that belongs to the program: beside it or, while it is developed, above its folder. Empty: it isn't there.
QString FindBesideProgram(const QString& name);

// What became of a call of the system, in the words of the program's language: "Na zařízení není žádný volný úložný prostor"
QString SystemErrorText(int error); // errno

// Deletes the matching files, no folders; true when all went or none matched, false when the folder can't be read.
bool DeleteFilesByMask(const QString& folder, const QString& mask);

// Who is signed in, as the system knows it: environment variables have no say.
struct TfwDomainInfo {
    static QString GetComputerDnsDomain(); // the computer's name
    static QString GetUserNameSamCompatible(); // "DOMAIN\name"; the computer's name stands for the domain of a local account
    static bool IsDomainAccountOfOtherMachine(); // an account of a domain, not of this computer
    static QString FindDomainAccount(const QString& name); // as "DOMAIN\name"; empty when only this computer knows it, or nobody
};
