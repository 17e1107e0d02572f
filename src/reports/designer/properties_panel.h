// What can be set of the selected parts of a layout, each with the editor that suits it.
#pragma once
#include "controls/grid.h"
#include "controls/settings_list.h"
#include "reports/designer/layout_document.h"
#include "reports/engine/report_set.h"

class PropertiesPanel : public TfwGrid {
public:
    PropertiesPanel(LayoutDocument& document, const std::vector<ReportSet>& sets, QWidget* parent = nullptr); // not owned
    void Refresh();
    std::function<void()> OnEditText; // in a window with fields and functions

private:
    struct Choice {
        QString value, caption;
    };
    EditProperties* Add(std::unique_ptr<EditProperties> editor);
    EditProperties* ChoiceOf(const std::vector<Choice>& choices);
    SettingRow Value(const QString& caption, const char* key, EditProperties* editor) const;
    SettingRow Flag(const QString& caption, const char* key) const;
    SettingRow Length(const QString& caption, const char* key) const; // in millimetres
    SettingRow Place(const QString& caption, double (QRectF::*get)() const, void (*set)(QRectF&, double)) const;
    const LayoutNode& First() const;

    void AddReport(std::vector<SettingRow>& rows);
    void AddList(std::vector<SettingRow>& rows);
    void AddElement(std::vector<SettingRow>& rows);

    LayoutDocument& document_;
    const std::vector<ReportSet>& sets_;
    SettingsList list_;
    std::vector<std::unique_ptr<EditProperties>> editors_;
    std::map<QString, EditProperties*> choices_;
    EditProperties *text_, *longText_, *windowText_, *flag_, *length_, *number_;
};
