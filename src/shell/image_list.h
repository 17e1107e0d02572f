// The pictures of the whole program by number: our own ones first, then those that actions bring along.
#pragma once
#include <QIcon>
#include <vector>

class TfwImageList {
public:
    TfwImageList(); // with all of our own pictures
    int Add(const QIcon& icon); // its number
    int Add(const QByteArray& picture); // PNG or SVG; -1 when it is none
    QIcon At(int index) const { return index >= 0 && index < int(icons_.size()) ? icons_[index] : QIcon(); }
    int Count() const { return int(icons_.size()); }

private:
    std::vector<QIcon> icons_;
};

int PictureOf(const QString& name); // the number of an action's own picture, or of one that windows know by name; -1: none
QIcon GetPicture(const QString& name);
