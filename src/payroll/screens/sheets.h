// What screens are put together from: pages, places that are filled from the top, and what stands in them.
#pragma once
#include "controls/check_box.h"
#include "controls/control_data.h"
#include "controls/custom_edit.h"
#include "controls/form_builder.h"
#include "controls/page_control.h"
#include "core/observer.h"
#include <QBoxLayout>

inline QBoxLayout& Filled(QWidget& place)
{
    auto* const rows = new QVBoxLayout(&place);
    rows->setContentsMargins(0, 0, 0, 0);
    return *rows;
}

inline TfwTabSheet* AddSheet(TfwPageControl& pages, const char* name, const char* caption)
{
    auto* const page = new TfwTabSheet(&pages);
    page->setObjectName(name);
    page->SetCaption(QString::fromUtf8(caption));
    page->SetPageControl(&pages);
    return page;
}

// Without a field. Its value is the number of the button, from 0.
inline Node FreeRadio(const char* name, const QStringList& captions)
{
    return Edit("TfwRadioGroupProperties", name, {}).Free().Wide().With([captions](QWidget& control) {
        auto& settings = dynamic_cast<TfwCustomRadioGroup&>(control).GetProperties();
        std::vector<RadioItem> items;
        for (const QString& caption : captions) items.push_back({caption, int(items.size())});
        settings.Items = items;
        settings.ImmediatePost = true;
    });
}

// What is being typed counts; false: an editor refuses it.
inline bool PostEditors(const QWidget& place)
{
    return std::ranges::all_of(
        DescendantsOf<CustomEdit>(place), [](CustomEdit* edit) { return !edit->isEnabled() || edit->PostEditValue(); });
}

inline bool Asks(const QString& question) { return FwMessageDlg(question, DialogType::Confirmation, mbYesNo) == DialogResult::Yes; }
