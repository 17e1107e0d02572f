// Values that are only shown: labels and progress bars.
#pragma once
#include "controls/face_edit.h"

class TfwLabelProperties : public KindProperties<EditProperties, "TfwLabelProperties", "fwLabel"> {
public:
    bool CarriesAccess() const override { return false; }
    void Paint(QPainter& painter, const QRect& cell, const Variant& value, const CellLook& look) const override;
    Property<bool> WordWrap{this, "WordWrap"};
};

// The caption is the edit value itself, so text set by SetCaption and a value set by SetEditValue
// take the same path and both end up in the size hint.
class TfwCustomLabel : public EditOf<TfwLabelProperties, FaceEdit> {
public:
    explicit TfwCustomLabel(QWidget* parent);
    QString Caption() const { return EditValue().ToText(); }
    void SetCaption(const QString& caption) { SetEditValue(caption); }
    void SetBuddy(QWidget* buddy) { buddy_ = buddy; } // a click on the label goes there
    QSize sizeHint() const override;
    // The same size as the hint, so that a layout doesn't squeeze the label below its text.
    QSize minimumSizeHint() const override { return sizeHint(); }
    bool CanModify() const override { return false; }

protected:
    void ShowValue() override;
    void PaintFace(QPainter& painter, const QRect& rect) override;
    bool MouseOnFace(QMouseEvent& event) override;

private:
    // Not owned. It turns null when the widget is destroyed, which the click handler checks.
    QPointer<QWidget> buddy_;
};
using TfwLabel = FreeEdit<TfwCustomLabel, "TfwLabel">;
using TfwDBLabel = BoundEdit<TfwCustomLabel, "TfwDBLabel">;
using TfwEditRepositoryLabel = RepositoryItem<TfwLabelProperties, "TfwEditRepositoryLabel">;

enum class ProgressText { Percent, Position, None };
// The names stand in the order of the enum values, so a new value needs its name at the same
// place. The list carries no length; nullptr ends it.
constexpr const char* kProgressTextNames[] = {"cxtsPercent", "cxtsPosition", "cxtsNone", nullptr};
template <> inline constexpr const char* const* kEnumNames<ProgressText> = kProgressTextNames;

class TfwProgressBarProperties : public KindProperties<EditProperties, "TfwProgressBarProperties", "fwProgressBar"> {
public:
    bool CarriesAccess() const override { return false; }
    bool PaintsItself() const override { return true; }
    // The context isn't used, and its default lets Paint ask for the text with the value alone.
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    void Paint(QPainter& painter, const QRect& cell, const Variant& value, const CellLook& look) const override;

    // Max has to be greater than Min; otherwise the bar stays empty and the text falls back to the
    // plain position.
    Property<double> Min{this, "Min"}, Max{this, "Max", 100};
    // Compared with the value itself, not with the percentage: if Max is 200, the default of 80 is
    // reached at 40 %.
    Property<double> OverloadValue{this, "OverloadValue", 80}; // from here on the bar is red, with ShowOverload
    Property<bool> ShowOverload{this, "ShowOverload"}, ShowText{this, "ShowText", true};
    // None empties DisplayText for every caller, whereas ShowText set to false only keeps Paint
    // from drawing the text.
    Property<ProgressText> ShowTextStyle{this, "ShowTextStyle"};

protected:
    Qt::Alignment UsualAlignment(const Field*) const override { return Qt::AlignHCenter; }
};

class TfwCustomProgressBar : public EditOf<TfwProgressBarProperties, FaceEdit> {
public:
    using EditOf::EditOf;
    double Position() const { return EditValue().ToDouble(); }
    void SetPosition(double position) { SetEditValue(position); }
    // Refuses modification as an edit; the program moves the bar through SetPosition.
    bool CanModify() const override { return false; }
};
using TfwProgressBar = FreeEdit<TfwCustomProgressBar, "TfwProgressBar">;
using TfwEditRepositoryProgressBar = RepositoryItem<TfwProgressBarProperties, "TfwEditRepositoryProgressBar">;
