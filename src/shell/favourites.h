// The actions that a user or a group has in the panel Start.
#pragma once
#include <QByteArray>
#include <QStringList>
#include <vector>

struct TfwSideBarItemData { // an action that may be a favourite
    QString name, caption, hint;
    QByteArray icon;
    bool opensForm = false;
};
std::vector<TfwSideBarItemData> ReadCandidates(); // by the working user's rights, in the order of their captions

QStringList ReadFavourites(const QString& holder); // of the user or group itself
QStringList ReadGroupFavourites(const QString& user); // of all groups that he is in
void SaveFavourites(const QString& holder, const QStringList& names);

// What a dialog that offers only `offered` makes of a list: names that it can't show stay where they were.
QStringList MergeFavourites(const QStringList& before, const QStringList& offered, const QStringList& chosen);
