// What all editors share: value, validation, binding, access, buttons, and life inside a grid cell.
#pragma once
#include "controls/edit_properties.h"
#include "data/data_source.h"
#include <QWidget>
#include <optional>

class EditButtonBox;

// The grid round an editor that works inside a cell.
class InPlaceHost {
public:
    virtual ~InPlaceHost() = default;
    virtual bool MayTypeInPlace() const { return true; } // false: the editor is open to be read
    virtual bool BeginInPlaceEdit(CustomEdit&) { return true; } // before the first change; false refuses it
    virtual bool StoreInPlace(CustomEdit&, const Variant& value, QString& error) = 0; // see CustomEdit::WriteField
    // Keys that the editor has no use for right now: Tab, Enter, Escape, arrows. True when the grid used it.
    virtual bool InPlaceKey(CustomEdit&, QKeyEvent&) { return false; }
    virtual bool InPlaceDoubleClick(CustomEdit&) { return false; } // true when the grid has a handler, and ran it
    virtual void InPlaceMouseUp(CustomEdit&, QMouseEvent&) { }
    virtual void InPlaceMenuKey(CustomEdit&) { } // while nothing has been typed
};

class CustomEdit : public QWidget, public IfwControlAccess {
public:
    CustomEdit(QWidget* parent, std::unique_ptr<EditProperties> properties);
    ~CustomEdit() override;
    virtual QString ClassName() const; // of the flavour: "TfwMaskEdit", "TfwDBMaskEdit"

    EditProperties& OwnProperties() const { return *own_; }
    // Those in effect: of the grid column, else of the repository item, else its own.
    EditProperties& ActiveProperties() const;
    void SetRepositoryItem(EditRepositoryItem* item);
    EditRepositoryItem* RepositoryItem() const { return item_; }

    // The value as last accepted, not what is being typed. Setting it on a bound editor changes the field, if that may be changed.
    const Variant& EditValue() const { return value_; }
    void SetEditValue(const Variant& value);
    void Clear() { SetEditValue({}); }
    virtual QString Text() const; // as it stands in the editor
    bool ModifiedAfterEnter() const { return modified_; }
    // Checks and takes over what was entered. False: refused, and the user was told why.
    bool PostEditValue();
    void Reset(); // back to the last accepted value
    void ShowStored(const Variant& value); // in a cell, once its record holds another one; what is being typed stays
    const QString& ErrorText() const { return error_; }
    virtual void SelectAll() { }
    virtual bool DroppedDown() const { return false; }
    virtual void SetDroppedDown(bool) { }

    // Writes into the field, or into those that a lookup field follows. False with a text for the user when it is refused.
    virtual bool WriteField(Field& field, const Variant& value, QString& error);

    QString FieldCaption; // how messages name the field, which its column may call otherwise

    // The link to a field; null in free controls.
    FieldDataLink* Binding() const { return binding_.get(); }
    void BindTo(DataSource* source, const QString& field); // any editor can follow a field, also of a kind without a bound flavour
    const Field* CurrentField() const;

    void SetAccess(AccessFlags flags) override;
    AccessFlags GetAccess() const override { return access_; }
    void SetStyle(const TfwStyle& mandatory) override;
    EditStyle& Style() { return style_; } // call UpdateAccessStyle after a change
    void UpdateAccessStyle();
    std::function<void(CustomEdit&)> OnAccessChanged;
    void setVisible(bool visible) override { QWidget::setVisible(visible && (access_ & faVisible)); }
    // May the user change it? Asked before every change.
    virtual bool CanModify() const;

    bool InPlace() const { return host_; }
    bool IsFocused() const { return focused_; }
    QWidget* Input() const { return input_; } // the part that takes the keys
    std::function<void(CustomEdit&)> OnEnter, OnExit, OnDoubleClick;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    friend CustomEdit* CreateInPlaceEdit(EditProperties&, InPlaceHost&, const Field*, const Variant&, QWidget*);
    void Bind(); // makes the binding; for the bound flavour
    void Start(); // once the whole editor is there; for the flavours

    // For kinds. They show ShownValue(), call Typed() after a change of their input, or Choose() for a ready value.
    void SetInput(QWidget* input); // fills the editor and takes the focus
    virtual void ShowValue() = 0;
    virtual bool ReadInput(Variant& value, QString& error) const; // what was typed
    virtual void ApplyLook() { } // colours, font and read-only state of the input
    virtual void ApplyProperties() { } // settings other than that
    virtual bool HandleKey(QKeyEvent&) { return false; } // true when the kind used it
    virtual bool HandleWheel(QWheelEvent&) { return false; }
    virtual bool HandleDoubleClick() { return false; }
    virtual bool NeedsKey(const QKeyEvent&) const; // in a cell: keys that must not go to the grid
    virtual bool NeedsEnter() const { return false; } // it means a new line here
    virtual void CopySelection() { } // what Cut does where nothing may be changed
    virtual void ButtonClicked(int index);
    bool PressEllipsis(); // Ctrl+Enter does; false: there is none
    virtual void Entered() { ShowValue(); }
    virtual void Left() { ShowValue(); }
    virtual int Lines() const { return 1; }
    virtual bool HasFrame() const { return true; }
    virtual bool HoldsText() const { return true; }

    const Variant& ShownValue() const { return chosen_ ? *chosen_ : value_; }
    ValueContext Context() const { return {CurrentField(), focused_}; }
    bool Typed(); // false: the change is not allowed, and was taken back
    bool Choose(const Variant& value); // false: not allowed or refused
    bool Refuse(const QString& error); // shows the error, and answers false
    void Try(const std::function<void()>& action); // no error leaves an event handler: it is shown
    QColor Background() const;

    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent*) override;
    void changeEvent(QEvent* event) override;

private:
    bool BeginChange();
    bool Accept(const Variant& value);
    bool Store(const Variant& value, QString& error);
    void LoadFromField();
    void PropertiesChanged();
    void Enter(Qt::FocusReason reason);
    void Leave();
    bool KeyPressed(QKeyEvent& key);
    void AwaitReturn();
    void ClearError();

    std::unique_ptr<EditProperties> own_;
    QPointer<EditRepositoryItem> item_;
    QPointer<EditProperties> shared_; // of the grid column
    QPointer<EditProperties> watched_;
    InPlaceHost* host_ = nullptr;
    QPointer<DataSet> cellData_;
    QString cellField_; // by its name: fields go whenever the data set is opened anew
    std::unique_ptr<FieldDataLink> binding_;
    EditButtonBox* buttons_ = nullptr;
    QWidget* input_ = nullptr;
    Variant value_;
    std::optional<Variant> chosen_;
    QString error_;
    EditStyle style_;
    AccessFlags access_ = FwDefaultAccess;
    bool modified_ = false;
    bool focused_ = false;
    QMetaObject::Connection away_; // the focus is in another window
    bool busy_ = false; // the editor itself changes its field
};

// An editor for a cell: shares the column's settings, has no frame and tells the grid instead of a field.
// Show it, give it the focus and, when a key opened it, send that key to its Input().
CustomEdit* CreateInPlaceEdit(EditProperties& properties, InPlaceHost& host, const Field* field, const Variant& value, QWidget* parent);
