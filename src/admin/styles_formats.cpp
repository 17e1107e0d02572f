#include "admin/styles_formats.h"
#include "admin/admin_lists.h"
#include "admin/settings_dialog.h"
#include "base/formats.h"
#include "base/named_items.h"
#include "base/texts.h"
#include "core/pump.h"
#include "core/query_rows.h"
#include "forms/input_dialogs.h"
#include "shell/guard.h"
#include <QColorDialog>

namespace {

constexpr const char* kColorFields[] = {"sryFgdColor", "sryBgdColor"};

std::unique_ptr<TfwDataSet> BuildRepository(const QString& sql, const char* table, const QString& prefix)
{
    auto data = std::make_unique<TfwDataSet>(sql, TfwDataSetOptions{.table = QString::fromLatin1(table), .keyField = prefix + "ID"});
    AddRecordRules(*data, prefix, true);
    return data;
}

// Of 240 steps round the colour circle. Grey has none and stands where blue does.
int HueOf(const QColor& color)
{
    constexpr int kSteps = 240, kGrey = 160;
    return color.hslHueF() < 0 ? kGrey : qRound(color.hslHueF() * kSteps);
}

bool EditFormatOf(const QString& type, QString& format)
{
    if (type == "NUMBER")
        return EditSettings("frmNumberFormatProperties", InLanguage("Vlastnosti formátu čísla", "Number format properties"),
            {{"DisplayFormat", InLanguage("Formát hodnoty", "Display format")},
                {"FooterFormat", InLanguage("Formát součtu", "Footer format")},
                {"GroupFooterFormat", InLanguage("Formát součtu skupiny", "Group footer format")}},
            format);
    if (type == "CHECK")
        return EditSettings("frmCheckFormatProperties", InLanguage("Vlastnosti formátu zaškrtávacího pole", "Check format properties"),
            {{"ValueChecked", InLanguage("Hodnota zaškrtnutého", "Value checked")},
                {"ValueUnchecked", InLanguage("Hodnota nezaškrtnutého", "Value unchecked")}},
            format);
    NamedItems settings(format);
    const QString prompt = InLanguage("Zvolte formát", "Select format");
    if (type == "DATETIME") {
        int kind = settings["Format"].toInt();
        if (!InputListIndexDlg(InLanguage("Vlastnosti formátu data a času", "DateTime type properties"), prompt,
                {InLanguage("Jen datum", "Date only"), InLanguage("Datum a čas", "Date and time"),
                    InLanguage("Hodiny a minuty", "Hour and minute"), InLanguage("Hodiny, minuty a sekundy", "Hour, minute and second"),
                    InLanguage("Datum, hodiny a minuty", "Date, hour and minute")},
                kind))
            return false;
        settings.Set("Format", QString::number(kind));
    } else if (type == "IMAGE") {
        QString kind = settings["Format"];
        if (!InputListTextDlg(InLanguage("Vlastnosti formátu obrázku", "Image type properties"), prompt, {"Bitmap", "Jpeg"}, kind))
            return false;
        settings.Set("Format", kind);
    }
    format = settings.ToText();
    return true;
}

}

// Styles

bool TfrmStyleRepository::InitForm(const TfwParams& params)
{
    auto data = BuildRepository("SELECT sryCode,sryFgdColor,sryBgdColor,sryBold,sryLastUpdated,sryID,sryValid FROM _StyleRepository WHERE "
                                "sryValid<>0 ORDER BY sryCode",
        "_StyleRepository", "sry");
    data->AddAutoFill("sryBold", AutoFill::Value, true, false);
    TfwParams withData = params;
    withData.SetObject("_SingleGridFormDataSet_", data.release());
    if (!TfrmSingleGrid::InitForm(withData)) return false;
    for (const char* const field : kColorFields) {
        TfwGridColumn& column = *View().GetColumnByFieldName(field);
        column.Width = 170;
        TfwColorComboBoxProperties& colors = SetColors(column);
        colors.Buttons = {EditButton(EditButton::Kind::DropDown), EditButton(EditButton::Kind::Ellipsis)};
        colors.OnButtonClick = [this, field](CustomEdit&, int button) {
            if (button == 1) Later(this, [this, field] { Guarded([&] { PickColor(field); }); });
        };
    }
    View().GetColumnByFieldName("sryCode")->Width = 220;
    ShowChangeTime(*View().GetColumnByFieldName("sryLastUpdated"));
    return true;
}

bool TfrmStyleRepository::ApplyCallParams(const TfwParams& params, bool repeated)
{
    ownColors_.clear();
    for (QueryRows used("SELECT DISTINCT sryFgdColor AS sryColor FROM _StyleRepository WHERE sryFgdColor IS NOT NULL UNION "
                        "SELECT DISTINCT sryBgdColor FROM _StyleRepository WHERE sryBgdColor IS NOT NULL");
         used.Next();)
        if (const QColor color = ColorFromValue(used["sryColor"]); color.isValid()) ownColors_.push_back(color);
    OfferColors();
    return TfrmSingleGrid::ApplyCallParams(params, repeated);
}

void TfrmStyleRepository::OfferColors()
{
    std::ranges::stable_sort(ownColors_, {}, HueOf);
    for (const char* const field : kColorFields) {
        auto& column = dynamic_cast<TfwColorComboBoxProperties&>(View().GetColumnByFieldName(field)->GetProperties());
        column.Items = std::vector<ColorItem>(); // all named ones
        std::vector<ColorItem> offered;
        for (const QColor& color : ownColors_) offered.push_back({color, column.DisplayText(ColorValue(color))});
        for (const ColorItem& named : column.Colors()) offered.push_back(named);
        column.Items = offered;
    }
}

void TfrmStyleRepository::PickColor(const QString& field)
{
    const QColor before = ColorFromValue(Rows().Value(field));
    const QColor color = QColorDialog::getColor(before.isValid() ? before : Qt::white, this, InLanguage("Vlastní barva", "Custom colour"));
    if (!color.isValid() || !(Rows().IsEditing() || Rows().Edit())) return;
    Rows().SetValue(field, ColorValue(color));
    if (std::ranges::find(ownColors_, color) == ownColors_.end()) ownColors_.push_back(color);
    OfferColors();
}

// Queries name it in a column.
bool TfrmStyleRepository::BeforePostRecord(DataSet& row)
{
    row.SetValue("sryCode", TextToIdentifier(row.Value("sryCode").ToText()));
    return TfrmSingleGrid::BeforePostRecord(row);
}

// Formats

bool TfrmFormatRepository::InitForm(const TfwParams& params)
{
    TfwParams withData = params;
    withData.SetObject("_SingleGridFormDataSet_",
        BuildRepository(
            "SELECT fryCode,fryType,fryFormat,fryLastUpdated,fryID,fryValid FROM _FormatRepository WHERE fryValid=1 ORDER BY fryCode",
            "_FormatRepository", "fry")
            .release());
    if (!TfrmSingleGrid::InitForm(withData)) return false;
    SetChoices(*View().GetColumnByFieldName("fryType"),
        {{"PLAIN", InLanguage("Prostý", "Plain")}, {"NUMBER", InLanguage("Číslo", "Number")},
            {"DATETIME", InLanguage("Datum a čas", "DateTime")}, {"IMAGE", InLanguage("Obrázek", "Image")},
            {"CHECK", InLanguage("Zaškrtávací pole", "Checkbox")}});
    TfwGridColumn& format = *View().GetColumnByFieldName("fryFormat");
    SetEditButton(format, *this, [this] { EditFormat(); });
    format.OnGetProperties = [this](TfwGridColumn&, int record) { return HasSettings(record) ? nullptr : &noSettings_; };
    View().OnGetCellUse = [this](TfwGridView&, TfwGridColumn& cell, int record) {
        return cell.FieldName() != "fryFormat" || HasSettings(record) ? CellUse::Typed : CellUse::Closed;
    };
    ShowChangeTime(*View().GetColumnByFieldName("fryLastUpdated"));
    constexpr std::pair<const char*, int> kWidths[] = {{"fryCode", 200}, {"fryType", 150}, {"fryFormat", 420}};
    for (const auto& [field, width] : kWidths) View().GetColumnByFieldName(field)->Width = width;
    return true;
}

bool TfrmFormatRepository::HasSettings(int record) const
{
    if (record < 0 || record >= Rows().RecordCount()) return false;
    const Variant type = Rows().ValueAt(record, Rows().FieldByName("fryType").Index());
    return !type.IsEmpty() && type.ToText() != "PLAIN";
}

void TfrmFormatRepository::EditFormat()
{
    QString format = Rows().Value("fryFormat").ToText();
    if (EditFormatOf(Rows().Value("fryType").ToText(), format) && (Rows().IsEditing() || Rows().Edit()))
        Rows().SetValue("fryFormat", format);
}
