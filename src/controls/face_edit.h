// Editors that are a picture of their value and not a text line: what a grid cell paints is also what the control shows.
#pragma once
#include "controls/edit_flavours.h"

class FaceEdit : public CustomEdit {
public:
    FaceEdit(QWidget* parent, std::unique_ptr<EditProperties> properties);

protected:
    void TakeFocus(); // for kinds that can be changed
    void ShowValue() override { Input()->update(); }
    bool HasFrame() const override { return false; }
    bool HoldsText() const override { return false; }
    virtual void PaintFace(QPainter& painter, const QRect& rect);
    virtual bool MouseOnFace(QMouseEvent&) { return false; } // press, move and release; true when used
    bool Hot() const;
    bool LooksReadOnly() const; // by its settings or data; the access byte changes no look

private:
    class Face;
};
