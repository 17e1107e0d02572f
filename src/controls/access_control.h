// The access byte for controls that are no editors: buttons and lists.
#pragma once
#include "controls/access.h"
#include <QWidget>

// Adds the access byte to a widget and makes faVisible a condition of being seen: without it
// SetAccess hides the widget and a later show() has no effect. Showing it again is left to
// AccessChanged.
template <typename Widget> class AccessControl : public Widget, public IfwControlAccess {
public:
    using Widget::Widget;
    void SetAccess(AccessFlags flags) override
    {
        access_ = flags;
        if (!(flags & faVisible)) this->hide();
        AccessChanged();
    }
    AccessFlags GetAccess() const override { return access_; }
    void SetStyle(const TfwStyle&) override { }
    void setVisible(bool visible) override { Widget::setVisible(visible && (access_ & faVisible)); }

protected:
    virtual void AccessChanged() { }

private:
    AccessFlags access_ = FwDefaultAccess;
};
