// Editors of pictures and other stored content, and the editor that opens any control of a form.
#pragma once
#include "controls/drop_down_edit.h"
#include "controls/face_edit.h"

class QPlainTextEdit;

class TfwImageProperties : public KindProperties<EditProperties, "TfwImageProperties", "fwImage"> {
public:
    bool PaintsItself() const override { return true; }
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    void Paint(QPainter& painter, const QRect& cell, const Variant& value, const CellLook& look) const override;
    Property<QString> GraphicClassName{this, "GraphicClassName"}; // stored settings name it; every picture is recognised by itself
    Property<bool> Stretch{this, "Stretch"};
    Property<QString> Caption{this, "Caption"}; // where there is no picture

protected:
    Qt::Alignment UsualAlignment(const Field*) const override { return Qt::AlignHCenter; }
};

// Its value is the picture's file content. Copy and paste by keys or the menu, which a right click or Ctrl+Return opens.
class TfwCustomImage : public EditOf<TfwImageProperties, FaceEdit> {
public:
    explicit TfwCustomImage(QWidget* parent);
    bool LoadFromFile(const QString& file); // false: no picture, and the user was told

protected:
    bool HasFrame() const override { return true; }
    int Lines() const override { return 5; }
    bool MouseOnFace(QMouseEvent& event) override;
    bool HandleKey(QKeyEvent& key) override;
    void CopySelection() override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    void Paste();
    void Menu(const QPoint& at);
    void MenuBelow();
};
using TfwImage = FreeEdit<TfwCustomImage, "TfwImage">;
using TfwDBImage = BoundEdit<TfwCustomImage, "TfwDBImage">;
using TfwEditRepositoryImageItem = RepositoryItem<TfwImageProperties, "TfwEditRepositoryImageItem">;

enum class BlobKind { Auto, Memo, Pict, Ole, Blob, None };
constexpr const char* kBlobKindNames[] = {"bekAuto", "bekMemo", "bekPict", "bekOle", "bekBlob", "bekNone", nullptr};
template <> inline constexpr const char* const* kEnumNames<BlobKind> = kBlobKindNames;

// Shows what kind of content there is; texts open in a memo, pictures in a window.
class TfwBlobEditProperties : public KindProperties<DropDownProperties, "TfwBlobEditProperties", "fwBlobEdit"> {
public:
    TfwBlobEditProperties()
    {
        AutoSelect = false; // nothing is typed here
        PopupWidth = 320;
        PopupHeight = 200;
        DropDownSizeable = true;
    }
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    QIcon ValueIcon(const Variant& value) const override;
    bool PaintsItself() const override { return true; }
    bool OpensToRead() const override { return BlobEditKind() != BlobKind::Blob; }
    BlobKind KindOf(const Variant& value, const Field* field) const;
    Property<BlobKind> BlobEditKind{this, "BlobEditKind"};
};

class TfwCustomBlobEdit : public EditOf<TfwBlobEditProperties, CustomDropDownEdit> {
public:
    using EditOf::EditOf;

protected:
    QWidget* PopupContent() override;
    bool PreparePopup() override;
    void PopupCancelled() override { PreparePopup(); }
    void PopupClosed() override;
    bool ContentTakesKeys() const override { return true; }
    bool MayDropDown() const override { return true; } // to look
    void ApplyLook() override { Line().setReadOnly(true); }

private:
    QWidget* panel_ = nullptr;
    QPlainTextEdit* memo_ = nullptr;
    TfwImage* image_ = nullptr;
    BlobKind kind_ = BlobKind::None;
};
using TfwBlobEdit = FreeEdit<TfwCustomBlobEdit, "TfwBlobEdit">;
using TfwDBBlobEdit = BoundEdit<TfwCustomBlobEdit, "TfwDBBlobEdit">;
using TfwEditRepositoryBlobItem = RepositoryItem<TfwBlobEditProperties, "TfwEditRepositoryBlobItem">;

class PopupProperties : public DropDownProperties {
public:
    Property<QPointer<QWidget>> PopupControl{this, "PopupControl"}; // what opens; the editor borrows it
    Property<bool> PopupAutoSize{this, "PopupAutoSize", true}; // by the control's wish, not PopupWidth and PopupHeight
};
class TfwPopupEditProperties : public KindProperties<PopupProperties, "TfwPopupEditProperties", "fwPopupEdit"> { };

class PopupEdit : public CustomDropDownEdit {
public:
    using CustomDropDownEdit::CustomDropDownEdit;

protected:
    QWidget* PopupContent() override;
    bool PreparePopup() override;
    bool ContentTakesKeys() const override { return true; }
    void ApplyProperties() override;

private:
    const PopupProperties& Settings() const { return static_cast<const PopupProperties&>(ActiveProperties()); }
    QWidget* frame_ = nullptr;
};
using TfwCustomPopupEdit = EditOf<TfwPopupEditProperties, PopupEdit>;
using TfwPopupEdit = FreeEdit<TfwCustomPopupEdit, "TfwPopupEdit">;
using TfwEditRepositoryPopupItem = RepositoryItem<TfwPopupEditProperties, "TfwEditRepositoryPopupItem">;
