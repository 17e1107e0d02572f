// What one kind of editor is: its settings by name, its events, and how a value becomes text, picture and value again.
// The same object serves a control, a grid column and a repository item.
#pragma once
#include "controls/access.h"
#include "controls/named_properties.h"
#include "data/field.h"
#include <QIcon>
#include <QPointer>
#include <functional>
#include <memory>
#include <vector>

class CustomEdit;
class QPainter;
class QWidget;

// An event's handler; calling it without one does nothing.
template <typename... Args> class Event : public NamedProperty {
public:
    using Function = std::function<void(Args...)>;
    Event(PropertyOwner* owner, const char* name)
        : NamedProperty(*owner, name)
    {
    }
    void operator=(Function handler) { handler_ = std::move(handler); }
    explicit operator bool() const { return bool(handler_); }
    const Function& Handler() const { return handler_; }
    void operator()(Args... args) const
    {
        const Function handler = handler_; // it may replace itself while it runs
        if (handler) handler(args...);
    }
    void CopyFrom(const NamedProperty& other) override
    {
        if (auto* same = dynamic_cast<const Event*>(&other)) handler_ = same->handler_;
    }

private:
    Function handler_;
};

enum class HorzAlign { ByValue, Left, Right, Center }; // by value: numbers right, boxes in the middle, the rest left
constexpr const char* kHorzAlignNames[] = {"", "taLeftJustify", "taRightJustify", "taCenter", nullptr};
template <> inline constexpr const char* const* kEnumNames<HorzAlign> = kHorzAlignNames;

enum class VertAlign { Top, Bottom, Center };
constexpr const char* kVertAlignNames[] = {"taTop", "taBottom", "taVCenter", nullptr};
template <> inline constexpr const char* const* kEnumNames<VertAlign> = kVertAlignNames;

struct EditButton {
    enum class Kind { DropDown, Ellipsis, Text, Glyph, Up, Down };
    EditButton(Kind kind = Kind::Ellipsis, QString caption = {})
        : kind(kind)
        , caption(std::move(caption))
    {
    }
    Kind kind;
    QString caption;
    QString hint;
    QIcon glyph;
    bool visible = true;
    bool enabled = true;
    int width = 0; // 0: by kind and caption
    bool operator==(const EditButton& b) const
    {
        return kind == b.kind && caption == b.caption && hint == b.hint && glyph.cacheKey() == b.glyph.cacheKey() && visible == b.visible
            && enabled == b.enabled && width == b.width;
    }
};

// Where a value is shown or read: its field, when there is one, and whether somebody edits it right now.
struct ValueContext {
    const Field* field = nullptr;
    bool focused = false;
};

// How a grid wants a cell painted; the painter brings font and background.
struct CellLook {
    QColor textColor = Qt::black;
    const Field* field = nullptr;
    bool readOnly = false;
};

class EditProperties : public QObject, public PropertyOwner, public IfwPropertiesAccess {
public:
    EditProperties();
    ~EditProperties() override;

    virtual QString ClassName() const = 0;
    virtual QString Description() const = 0; // the name under which designers offer the kind
    // A fresh editor of the kind with settings of its own; see CreateInPlaceEdit for one that shares these.
    CustomEdit* CreateEdit(QWidget* parent) const;
    std::unique_ptr<EditProperties> Clone() const;

    // Takes over every setting and event that both kinds have; the access flags too when the kind is the same.
    virtual void Assign(const EditProperties& source);

    void SetAccess(AccessFlags flags) override { access_ = flags; }
    AccessFlags GetAccess() const override { return access_; }
    virtual bool CarriesAccess() const { return true; }

    // Value and text, both ways. Reading answers false with a text for the user when the text means no value of this kind.
    virtual QString DisplayText(const Variant& value, const ValueContext& context = {}) const;
    virtual bool ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context = {}) const;
    Qt::Alignment TextAlignment(const Field* field) const;
    virtual bool ShowsOtherText() const { return false; } // not the value but what it stands for, as a name for a key
    virtual QIcon ValueIcon(const Variant&) const { return {}; } // a picture before the text
    // Kinds that show more than their text in a cell; the others get DisplayText painted.
    virtual bool PaintsItself() const { return false; }
    virtual void Paint(QPainter& painter, const QRect& cell, const Variant& value, const CellLook& look) const;

    virtual bool OpensToRead() const { return false; } // also where nothing may be typed: a cell has no room for the value

    virtual QIcon ButtonGlyph() const { return {}; } // in place of the arrow on the first, the drop-down button

    // Several changes, one notice.
    void BeginUpdate() { ++updating_; }
    void EndUpdate();
    void Changed();
    void PropertyChanged(const NamedProperty&) override { Changed(); }
    void Listen(const void* who, std::function<void()> changed);
    void Forget(const void* who);

    Property<bool> ReadOnly{this, "ReadOnly"};
    Property<HorzAlign> Alignment{this, "Alignment.Horz"};
    Property<VertAlign> AlignmentVert{this, "Alignment.Vert"}; // in grid cells higher than one line
    Property<std::vector<EditButton>> Buttons{this, "Buttons"};
    Property<int> ClearKey{this, "ClearKey"}; // key with modifiers that empties the editor; 0: none
    Property<bool> ImmediatePost{this, "ImmediatePost"}; // what is chosen goes to the data at once, not on leaving
    Property<bool> ValidateOnEnter{this, "ValidateOnEnter", true};

    Event<CustomEdit&> OnChange{this, "OnChange"}; // with every letter
    Event<CustomEdit&> OnEditValueChanged{this, "OnEditValueChanged"};
    // May alter the value; setting `error` refuses it and keeps the focus, with a text for the user.
    Event<CustomEdit&, Variant& /*value*/, QString& /*text*/, bool& /*error*/> OnValidate{this, "OnValidate"};
    Event<CustomEdit&, int /*button*/> OnButtonClick{this, "OnButtonClick"};
    Event<CustomEdit&> OnInitPopup{this, "OnInitPopup"};
    Event<CustomEdit&> OnCloseUp{this, "OnCloseUp"};

protected:
    virtual Qt::Alignment UsualAlignment(const Field* field) const;

private:
    std::vector<std::pair<const void*, std::function<void()>>> listeners_;
    AccessFlags access_ = FwDefaultAccess;
    int updating_ = 0;
    bool changed_ = false;
};

// Editor settings that several columns and editors share.
class EditRepositoryItem : public QObject {
public:
    EditRepositoryItem(std::unique_ptr<EditProperties> properties, QObject* owner)
        : QObject(owner)
        , properties_(std::move(properties))
    {
    }
    EditProperties& GetProperties() const { return *properties_; }

private:
    std::unique_ptr<EditProperties> properties_;
};
