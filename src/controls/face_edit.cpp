/*
 * Joins an editor to a child widget that paints the value and receives the mouse. The child keeps
 * only a reference to its editor: painting runs through PaintFace to the active settings, and
 * mouse events go to MouseOnFace, which derived kinds override.
 */
#include "controls/face_edit.h"
#include <QMouseEvent>
#include <QPainter>

class FaceEdit::Face : public QWidget {
public:
    explicit Face(FaceEdit& edit)
        : QWidget(&edit)
        , edit_(edit)
    {
        // Qt then repaints the face when the mouse enters or leaves, which a look that depends on
        // Hot() needs.
        setAttribute(Qt::WA_Hover);
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        edit_.PaintFace(painter, rect());
    }
    void mousePressEvent(QMouseEvent* event) override { Mouse(event); }
    void mouseMoveEvent(QMouseEvent* event) override { Mouse(event); }
    void mouseReleaseEvent(QMouseEvent* event) override { Mouse(event); }

private:
    void Mouse(QMouseEvent* event)
    {
        bool used = false;
        // If MouseOnFace does not get to return, used stays false and the event is left ignored,
        // so Qt offers it to the parent.
        edit_.Try([&] { used = edit_.MouseOnFace(*event); });
        event->setAccepted(used);
    }
    FaceEdit& edit_;
};

FaceEdit::FaceEdit(QWidget* parent, std::unique_ptr<EditProperties> properties)
    : CustomEdit(parent, std::move(properties))
{
    SetInput(new Face(*this));
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void FaceEdit::TakeFocus()
{
    Input()->setFocusPolicy(Qt::StrongFocus);
    setFocusPolicy(Qt::StrongFocus);
}

bool FaceEdit::Hot() const { return Input()->underMouse(); }
bool FaceEdit::LooksReadOnly() const { return ActiveProperties().ReadOnly() || (Binding() && !Binding()->CanModify()); }

void FaceEdit::PaintFace(QPainter& painter, const QRect& rect)
{
    CellLook look{
        Input()->palette().color(isEnabled() ? QPalette::Active : QPalette::Disabled, QPalette::WindowText), CurrentField(), !CanModify()};
    ActiveProperties().Paint(painter, rect, ShownValue(), look);
}
