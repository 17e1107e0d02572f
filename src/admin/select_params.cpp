#include "admin/select_params.h"
#include "admin/admin_lists.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include <QBoxLayout>

namespace {

class TfrmSelectParams final : public TfwModalForm {
public:
    TfrmSelectParams();
    ~TfrmSelectParams() override;
    void LoadParams(const QString& object);

private:
    void Save();
    QString object_;
    MemTable dstParams;
    DataSource source_;
    TfwGrid* grid_;
};

TfrmSelectParams::TfrmSelectParams()
    : TfwModalForm("frmSelectParams")
    , grid_(new TfwGrid(this))
{
    setWindowTitle(InLanguage("Výběr parametrů", "Select parameters"));
    constexpr int kKeyLength = 38, kNameLength = 255;
    dstParams.Define({{"ID", FieldType::String, kKeyLength}, {"Selected", FieldType::Boolean}, {"Name", FieldType::String, kNameLength},
        {"Order", FieldType::Integer}});
    dstParams.Open();
    source_.SetDataSet(&dstParams);

    grid_->setObjectName("grdParams");
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdParamsView");
    AddColumns(view,
        {{"Selected", "Zobrazit", "Show", 40, "TfwCheckBoxProperties"}, {"Name", "Název", "Name", 340},
            {"Order", "Pořadí", "Order", 80, "TfwSpinEditProperties"}});
    view.Items(0).GetProperties().ImmediatePost = true;
    view.Items(1).Options.Focusing = false;
    view.Items(2).Options.ShowEditButtons = ShowEditButtons::Always;
    view.DataController.SetDataSource(&source_);
    GetForms()->SetupEditGrid(*grid_);
    view.OptionsView.Header = false;
    view.OptionsView.GroupByBox = false;
    view.OptionsView.ColumnAutoWidth = true;
    view.OptionsData.Inserting = false;
    view.OptionsData.Appending = false;
    view.OptionsData.Deleting = false;

    auto* const rows = new QVBoxLayout(this);
    rows->addWidget(grid_, 1);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnSave", InLanguage("&Uložit", "&Save"), [this] { Save(); });
    AddButton(*buttons, *this, "btnClose", InLanguage("&Zavřít", "&Close"), [this] { reject(); });
    rows->addLayout(buttons);
    resize(fontMetrics().height() * 30, fontMetrics().height() * 24);
}

TfrmSelectParams::~TfrmSelectParams()
{
    delete grid_;
    source_.SetDataSet(nullptr);
}

void TfrmSelectParams::LoadParams(const QString& object)
{
    const CursorGuard cursor;
    object_ = object;
    const ResultSet params =
        GetDB()
            .Run("SELECT P.dspID,CAST(CASE WHEN S.dspo_dspID IS NULL THEN 0 ELSE 1 END AS bit),L.lntShortText,S.dspoOrder FROM "
                 "_DataSetParams P INNER JOIN _LangText L ON L.lntObjectID=P.dspID LEFT JOIN _Dsp2Object S ON S.dspo_dspID=P.dspID AND "
                 "S.dspoObjectID=@object AND S.dspoValid=1 WHERE L.lnt_obtID=@type AND L.lnt_lngID=@language AND P.dspValid=1 ORDER BY "
                    + GetApp().GetCollationWrap(false) + "L.lntShortText" + GetApp().GetCollationWrap(true),
                {{"object", object}, {"type", obt::kDataSetParam}, {"language", GetApp().GetLanguageID()}})
            .sets.at(0);
    dstParams.EmptyTable();
    for (int row = 0; row < params.Rows(); ++row)
        dstParams.AppendRow({params.At(row, 0), params.At(row, 1), params.At(row, 2), params.At(row, 3)});
    dstParams.Resync();
    dstParams.First();
    grid_->ActiveView()->Controller.SetFocusedItem(&grid_->ActiveView()->Items(0));
    grid_->setFocus();
}

void TfrmSelectParams::Save()
{
    if (!grid_->Site()->HandOverInput() || (dstParams.IsEditing() && !dstParams.Post())) return;
    const CursorGuard cursor;
    GetDB().RunInTransaction([this] {
        const auto value = [this](int row, const char* field) { return dstParams.ValueAt(row, dstParams.FieldByName(field).Index()); };
        for (int row = 0; row < dstParams.RecordCount(); ++row) {
            const std::vector<SqlParameter> link{{"param", value(row, "ID")}, {"object", object_}, {"order", value(row, "Order")}};
            const QString condition = " WHERE dspo_dspID=@param AND dspoObjectID=@object";
            if (value(row, "Selected").ToBool())
                GetDB().Run("IF EXISTS (SELECT * FROM _Dsp2Object" + condition
                        + ") UPDATE _Dsp2Object SET dspoValid=1,dspoOrder=@order,dspoLastUpdated=GETDATE()" + condition
                        + " ELSE INSERT INTO _Dsp2Object (dspo_dspID,dspoObjectID,dspoOrder,dspoLastUpdated) VALUES "
                          "(@param,@object,@order,GETDATE())",
                    link);
            else
                GetDB().Run("DELETE FROM _Dsp2Object" + condition, link);
        }
        return true;
    });
    accept();
}

}

bool SelectParams(const QString& object)
{
    TfrmSelectParams dialog;
    dialog.LoadParams(object);
    return dialog.Execute();
}
