/*
 * Shows and edits the kdMesSazby rows that belong to the master's record. Each rate refers to a
 * wage code, and the RateType found through that code decides which cells can be edited, which are
 * grey, what the captions say and which amounts are cleared. The base class builds the data sets
 * and the grid in InitForm; derived classes supply the SQL and the owner's key. When the master
 * moves, a callback runs RegisterRatesGrid, which in TfrmMesSazbyRO reloads the rates before the
 * column rules are applied.
 */
#include "payroll/core/month_rates.h"
#include "controls/check_box.h"
#include "controls/grid.h"
#include "controls/lookup_edit.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/core/lookups.h"
#include "payroll/core/screen_controls.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/sql_texts.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace {

// Lookup fields that InitForm adds to the rates from the wage codes; they aren't columns of
// kdMesSazby. The grid's columns and the style rules find them by these names.
constexpr char kRateCode[] = "MdkodNazevLook", kRateCodeHolds[] = "MdkodPlatiLook", kRateTypeField[] = "MdkodKlKdmTypLook";

// The values are band indexes in the grid and positions in the captions below, so both must keep
// the same order. The last one is their count.
enum RateBand { kRateValidity, kRateItem, kRateTariff, kRateAmounts, kRateBands };
constexpr const char* kRateBandCaptions[kRateBands] = {"Platnost", "", "Tarif", "Sazba"};

struct RateGridColumn {
    const char *field, *caption, *editor;
    int width;
    RateBand band;
    const char* format = nullptr; // zeros are left blank
    double most = 0; // a slip of the finger beyond it is refused
};
// The order here is the order in which the columns are created. Width 0 marks a column that the
// user doesn't see. With the format "0.00;-0.00; " 12.5 shows as 12.50 and 0 as a blank, from the
// third section.
constexpr RateGridColumn kRateGridColumns[] = {
    {"kdmDatZac", "od", "TfwDateEditProperties", 85, kRateValidity},
    {"kdmDatKonec", "do", "TfwDateEditProperties", 85, kRateValidity},
    {"Plati", "Platné", "TfwCheckBoxProperties", 55, kRateValidity},
    {"x_mdkodID", "", "TfwNumberEditProperties", 0, kRateItem},
    {kRateTypeField, "", "TfwMaskEditProperties", 0, kRateItem},
    {kRateCodeHolds, "", "TfwCheckBoxProperties", 0, kRateItem},
    {kRateCode, "Položka", "TfwLookupComboBoxProperties", 260, kRateItem},
    {"xSkupPraci", "skupina prací", "TfwMaskEditProperties", 90, kRateTariff},
    {"xTarifStupen", "tarifní stupeň", "TfwMaskEditProperties", 90, kRateTariff},
    {"xTarifTrida", "tarifní třída", "TfwMaskEditProperties", 90, kRateTariff},
    {"xProcento", "%", "TfwNumberEditProperties", 80, kRateAmounts, "0.00;-0.00; ", 9999.99},
    {"xSazbaHod", "Kč/hod", "TfwNumberEditProperties", 80, kRateAmounts, "0.00;-0.00; ", 99999.99},
    {"xSazbaMes", "Kč/měs", "TfwNumberEditProperties", 90, kRateAmounts, ",0.##;-,0.##; ", 9999999.99},
    {"xParametr", "", "TfwCheckBoxProperties", 85, kRateAmounts},
};

// In place of a box that nobody can tick.
class NoBoxShown final : public TfwCheckBoxProperties {
public:
    // No box is painted and, with the empty text below, nothing stands in its place, so the cell
    // looks empty.
    bool PaintsItself() const override { return false; }
    QString DisplayText(const Variant&, const ValueContext&) const override { return {}; }
};

const TfwStyle kUnusedRate{.Color = QColor(Qt::lightGray), .TextColor = {}, .Bold = {}};
const TfwStyle kEndedRateCode{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}};

}

TfrmMesSazbyBase::~TfrmMesSazbyBase()
{
    // The sources let go of the data sets first. The grid is deleted here because Qt would delete
    // it as a child only after the members, and so after rates_, were gone.
    srcMesSazby_.SetDataSet(nullptr);
    srcCodes_.SetDataSet(nullptr);
    delete grdMesSazby_; // its columns read the rates
}

TfwGridView& TfrmMesSazbyBase::View() const { return *grdMesSazby_->ActiveView(); }

bool TfrmMesSazbyBase::InitForm(const TfwParams&)
{
    // The codes must exist before the rates, whose lookups read from them.
    codes_ = std::make_unique<TfwDataSet>(RateCodesSQL(), TfwDataSetOptions{.keyField = "mdkodId", .editable = false});
    codes_->Refresh();
    srcCodes_.SetDataSet(&codes_->GetDataSet());

    // "0" is the key used without a master's record; ShowRates puts in the real SQL later.
    rates_ = std::make_unique<TfwDataSet>(GetRatesSQL("0"), TfwDataSetOptions{.table = "kdMesSazby", .keyField = "xID"});
    for (const auto& [name, result] :
        {std::pair(kRateCode, "NazevKod"), {kRateCodeHolds, "mdkodPlati"}, {kRateTypeField, "mdkodKl_kdmTyp"}})
        rates_->AddLookup(name, "x_mdkodID", result, codes_->GetDataSet());
    rates_->SetAutoCreateUpdateUser({}, {}, "kdmZmeKdo", "kdmZmeKdy");
    rates_->BeforePostHook = [this](DataSet& rate) { return CheckRateRow(rate); };
    Rates().setObjectName("dstMesSazby");
    // ShowRates closes and opens the set for each owner, so the field's handler is set again at
    // every opening.
    Rates().AfterOpen = [this](DataSet&) {
        Rates().FieldByName("x_mdkodID").OnChange = [this](Field&) {
            // The type already belongs to the newly chosen code, so amounts that this code doesn't
            // use go at once and not only at the post.
            if (Rates().IsEditing()) ClearUnusedRates(Rates(), RateType(Rates().Value(kRateTypeField).ToText()));
            Later(this, [this] { ApplyColumnRules(); }); // the cell's editor is still writing
        };
    };
    Rates().AfterPost = [this](DataSet&) {
        Later(this, [this] { // its validity may be another one
            Guarded([this] {
                // This runs after the post has finished. By then the set may be closed or a row
                // may be in edit again, and a refresh must not touch either.
                if (Rates().Active() && !Rates().IsEditing()) Rates().RefreshRecords();
            });
        });
    };
    srcMesSazby_.SetDataSet(&Rates());
    BuildRatesGrid();
    return true;
}

void TfrmMesSazbyBase::BuildRatesGrid()
{
    grdMesSazby_ = new TfwGrid(&Client());
    grdMesSazby_->setObjectName("grdMesSazby");
    auto* const column = new QVBoxLayout(&Client());
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(grdMesSazby_);
    TfwGridView& view = grdMesSazby_->AddView("TfwGridDBBandedTableView", "grdMesSazbyView");
    while (view.Bands.Count() < kRateBands) view.Bands.Add();
    for (int band = 0; band < kRateBands; ++band) view.Bands.Items(band).Caption = QString::fromUtf8(kRateBandCaptions[band]);
    for (const RateGridColumn& one : kRateGridColumns) {
        TfwGridColumn& item = view.CreateColumn(one.field);
        item.Caption = QString::fromUtf8(one.caption);
        item.SetPropertiesClass(one.editor);
        item.SetBandIndex(one.band);
        if (one.format) item.GetProperties().Find("DisplayFormat")->Set(QString(one.format));
        if (one.most > 0) item.GetProperties().Find("MaxValue")->Set(one.most);
        if (one.width > 0)
            item.Width = one.width;
        else {
            item.SetVisible(false);
            item.SetHidden(true);
        }
    }
    for (const char* box : {"Plati", "xParametr"}) // empty means no
        dynamic_cast<TfwCheckBoxProperties&>(view.GetColumnByFieldName(box)->GetProperties()).NullStyle = NullStyle::Unchecked;
    // Validity is read again after a post and not typed, so the cell can be neither edited nor
    // entered.
    view.GetColumnByFieldName("Plati")->Options.Editing = false;
    view.GetColumnByFieldName("Plati")->Options.Focusing = false;
    auto& code = dynamic_cast<LookupProperties&>(view.GetColumnByFieldName(kRateCode)->GetProperties());
    code.ListSource = QPointer<DataSource>(&srcCodes_);
    code.KeyFieldNames = QStringLiteral("mdkodId");
    code.ListFieldNames = QStringLiteral("NazevKod");
    OfferOnlyValidRows(code);
    // The box is chosen for each record: nullptr keeps the column's own properties. The handler
    // holds the shared pointer, so the raw one it returns stays valid as long as the handler does.
    view.GetColumnByFieldName("xParametr")->OnGetProperties = [this, none = std::make_shared<NoBoxShown>()](
                                                                  TfwGridColumn& item, int record) -> EditProperties* {
        return TypeOf(record).Uses(item.FieldName()) ? nullptr : none.get();
    };

    view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn* item) { return StyleOfCell(record, item); };
    // Editing and captions are set for a whole column, not for a cell, so they have to be set
    // again whenever another row gets the focus.
    view.OnFocusedRecordChanged = [this](TfwGridView&) { ApplyColumnRules(); };
    view.OnCellDblClick = [this](TfwGridView&, const GridCell& cell) {
        // False leaves the double click to the grid; true says it was dealt with, even if opening
        // the form failed inside Guarded.
        if (!cell.item || !GetForms()->HasFormCallForControl(cell.item)) return false;
        Guarded([&] { GetForms()->CallFormFromControl(*this, cell.item, true); });
        return true;
    };
    // The data come last, when the columns and their handlers are ready.
    view.DataController.SetDataSource(&srcMesSazby_);
    RegisterGrids({grdMesSazby_});
}

// Reads any record without moving the current one, as painting needs. A closed set or an index out
// of range gives the type of an empty text.
RateType TfrmMesSazbyBase::TypeOf(int record) const
{
    const Field* const type = Rates().Active() ? Rates().FindField(kRateTypeField) : nullptr;
    return RateType(type && record >= 0 && record < Rates().RecordCount() ? Rates().ValueAt(record, type->Index()).ToText() : QString());
}

const TfwStyle* TfrmMesSazbyBase::StyleOfCell(int record, const TfwGridColumn* column) const
{
    if (!column || record < 0 || !Rates().Active() || record >= Rates().RecordCount()) return nullptr;
    // The first rule that fits wins: a cell unused by the code is grey, and only then is the
    // code's own cell tested for red.
    if (!TypeOf(record).Uses(column->FieldName())) return &kUnusedRate;
    if (column->FieldName() != kRateCode) return nullptr;
    const Variant holds = Rates().ValueAt(record, Rates().FieldByName(kRateCodeHolds).Index());
    // Null means that no validity was found for the code, as in a row where none is chosen yet; it
    // isn't marked as ended.
    return holds.IsNull() || holds.ToBool() ? nullptr : &kEndedRateCode;
}

void TfrmMesSazbyBase::ApplyColumnRules()
{
    if (!Rates().Active()) return;
    const RateType type(Rates().IsEmpty() ? QString() : Rates().Value(kRateTypeField).ToText());
    for (int i = 0; i < View().ItemCount(); ++i) {
        TfwGridColumn& item = View().Items(i);
        // A type without a caption for this column leaves the one it has.
        if (const QString caption = type.CaptionOf(item.FieldName()); !caption.isEmpty()) item.Caption = caption;
        // Dates, validity and the code itself keep their own settings. Without this, the ban on
        // editing "Plati" would be overwritten here.
        if (item.BandIndex() != kRateTariff && item.BandIndex() != kRateAmounts) continue;
        const bool used = type.Uses(item.FieldName());
        item.Options.Editing = used;
        item.Options.Focusing = used;
    }
}

// Runs as the hook before a post. The text in Refusal goes with the false result, and the focus
// moves to the missing code.
bool TfrmMesSazbyBase::CheckRateRow(DataSet& rate)
{
    if (rate.Value("x_mdkodID").ToInt() == 0) {
        Rates().Refusal = QStringLiteral("Položka %1 musí být vyplněna!").arg("Položka");
        rate.FieldByName("x_mdkodID").FocusControl();
        return false;
    }
    // The change handler clears only when the code changes; this also covers amounts that were in
    // the row without such a change.
    ClearUnusedRates(rate, RateType(rate.Value(kRateTypeField).ToText()));
    return true;
}

QString TfrmMesSazbyBase::OwnerKey(const char* masterField) const
{
    // The key goes through an integer, so the SQL it is joined to gets digits. No container, an
    // empty master or one that is inserting gives "0".
    return QString::number(Container() ? FieldValueOrNull(*Container(), masterField).ToInt() : 0);
}

void TfrmMesSazbyBase::ShowRates(const QString& sql)
{
    Rates().Close();
    // The order is added only here, so callers can still append conditions to their SQL. The key
    // xID comes last and settles the order of rates with the same code and start date.
    rates_->SetSQL(sql + " ORDER BY x_mdkodID, kdmDatZac, xID");
    Rates().Open();
}

void TfrmMesSazbyBase::RegisterRatesGrid()
{
    View().Controller.GoToFirst();
    // Called directly, since going to the first row needn't change the focused record and so may
    // not raise its event.
    ApplyColumnRules();
}

bool TfrmMesSazbyBase::ApplyCallParams(const TfwParams&, bool)
{
    // Wage codes may have changed since InitForm read them, so each call reads them again.
    codes_->Refresh();
    if (Container()) Container()->Params().AddCallback("fc_AfterMasterSeek", this, &TfrmMesSazbyBase::FollowMasterRecord);
    // The callback comes only with the master's next move, so the present record is shown from
    // here.
    RegisterRatesGrid();
    return true;
}

void TfrmMesSazbyBase::FormClosing()
{
    // Name, object and method must match those given in ApplyCallParams for the callback to be
    // found. Without the removal the master could call a closed form.
    if (Container()) Container()->Params().RemoveCallback("fc_AfterMasterSeek", this, &TfrmMesSazbyBase::FollowMasterRecord);
    if (rates_) rates_->Close();
}

void TfrmMesSazbyBase::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    // Localizing sets the captions anew, so those that depend on the wage code have to be put
    // back.
    if (name == "can_AfterLocalize") ApplyColumnRules();
}

// Only those that haven't ended

bool TfrmMesSazbyRO::InitForm(const TfwParams& params)
{
    if (!TfrmMesSazbyBase::InitForm(params)) return false;
    // The base class has built the grid by now, which View needs.
    if (IsReadOnly()) View().OptionsData.Editing = false;
    View().OnBandHeaderClick = [this](TfwGridView&, TfwGridBand& band) {
        if (band.Index() == View().GetColumnByFieldName("Plati")->BandIndex()) Guarded([this] { ToggleNotEnded(); });
    };
    return true;
}

// The condition starts with " AND", so GetRatesSQL must end inside a WHERE clause. For employment
// 15 with the switch on, the text ends "WHERE kdm_kdaId=15 AND Platnost > 0".
QString TfrmMesSazbyRO::GetFilteredSQL(const QString& ownerKey) const { return GetRatesSQL(ownerKey) + PlatnostCondition(onlyNotEnded_); }

void TfrmMesSazbyRO::RegisterRatesGrid()
{
    // The rates are loaded first, because the base class then goes to the first row and reads its
    // wage code.
    ShowRates(GetFilteredSQL(GetOwnerKey()));
    TfrmMesSazbyBase::RegisterRatesGrid();
}

void TfrmMesSazbyRO::ToggleNotEnded()
{
    // Reloading closes the set, so unsaved changes are settled first. If that fails, the switch
    // and the list stay as they are.
    if (!CheckPendingChanges(true)) return;
    onlyNotEnded_ = !onlyNotEnded_;
    RegisterRatesGrid();
    ShowValidityCaption();
}

void TfrmMesSazbyRO::ShowValidityCaption()
{
    const int band = View().GetColumnByFieldName("Plati")->BandIndex();
    // The caption names what a click will bring, not what is shown: while only rates that haven't
    // ended are listed, it offers "vše".
    if (band >= 0) View().Bands.Items(band).Caption = QStringLiteral("Platnost (klik = %1)").arg(onlyNotEnded_ ? "vše" : "neukončené");
}

void TfrmMesSazbyRO::ActionNotify(const QString& name, const std::any& data)
{
    TfrmMesSazbyBase::ActionNotify(name, data);
    if (name == "can_AfterLocalize") ShowValidityCaption();
}

void TfrmMesSazbyRO::TreeStateChanged()
{
    // A read-only list ignores the change; one that can be edited passes it on.
    if (!IsReadOnly()) TfrmMesSazbyBase::TreeStateChanged();
}

// Of an employment

bool TfrmPracPomerMesSazby::InitForm(const TfwParams& params)
{
    if (!TfrmMesSazbyRO::InitForm(params)) return false;
    // A new rate gets the same key that the query filters by, so it still belongs to this list
    // when it is read again.
    Rates().OnNewRecord = [this](DataSet& rate) { rate.SetValue("kdm_kdaId", GetOwnerKey().toInt()); };
    return true;
}

QString TfrmPracPomerMesSazby::GetRatesSQL(const QString& ownerKey) const
{
    // The period is taken at each call, so a reload after it changes uses the new one. The WHERE
    // stands last for the conditions that follow with AND.
    return EmploymentRatesSQL(ShdGlob().CurrentPeriod().obdId) + " WHERE kdm_kdaId=" + ownerKey;
}

void TfrmPracPomerMesSazby::UpdateActionStates()
{
    TfrmMesSazbyRO::UpdateActionStates();
    IfwAction* const fixedWage = ToolBar().FindAction("actPrumerKontoPd");
    if (!fixedWage) return;
    fixedWage->SetVisible(HasWorkingTimeAccount());
    // Visibility depends on the working time account alone, but the action can be used only on a
    // row with the code kAccountPay. Active is tested before the row is read.
    fixedWage->SetEnabled(HasWorkingTimeAccount() && Rates().Active() && Rates().Value("x_mdkodID").ToInt() == payroll::codes::kAccountPay);
}
