// "Definice přístupu na střediska": users, and the cost centres whose people each may see.
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/fw_data_set.h"
#include "core/query_rows.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include "payroll/registers/visible_people.h"
#include "payroll/screens/cost_centres.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>

namespace {

constexpr char kUsersSQL[] =
    "SELECT usgID, usgName, paramValText, CASE WHEN paramId IS NULL THEN 'Bez omezení' ELSE 'Výběr' END AS Pristup FROM _UsersGroups "
    "INNER JOIN _ObjectGroup ON otgID=usg_otgID AND otgLevel=1 LEFT JOIN _Params ON paramCode=1010 AND paramValFkKod=usgID WHERE usgType=1 "
    "ORDER BY usgName";
constexpr GridColumn kUserColumns[] = {{"usgName", "Uživatel", 260}, {"Pristup", "Přístup na střediska", 180}};

class TfrmSeznamHSPrava final : public TfwModalForm {
public:
    TfrmSeznamHSPrava()
        : TfwModalForm("frmSeznamHSPrava")
        , users_(kUsersSQL, {.keyField = "usgID", .editable = false})
    {
        setWindowTitle(QStringLiteral("Definice přístupu na střediska"));
        const int unit = fontMetrics().height();
        resize(unit * 34, unit * 26);
        auto* const rows = new QVBoxLayout(this);
        users_.Refresh();
        source_.SetDataSet(&users_.GetDataSet());
        grid_ = new TfwGrid(this);
        grid_->setObjectName("grdUsers");
        TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdUsersView");
        AddGridColumns(view, kUserColumns);
        view.DataController.SetDataSource(&source_);
        view.OptionsData.Editing = false;
        if (GetForms()) GetForms()->SetupBrowseGrid(*grid_);
        rows->addWidget(grid_, 1);

        auto* const label = new QLabel(QStringLiteral("&Střediska, jejichž zaměstnance uživatel vidí"), this);
        centres_ = new TfwCheckComboBox(this);
        centres_->setObjectName("ccbVyberHS");
        label->setBuddy(centres_);
        rows->addWidget(label);
        rows->addWidget(centres_);
        auto* const close = new TfwButton(QStringLiteral("&Zavřít"), this);
        close->setObjectName("btnClose");
        close->setAutoDefault(false);
        connect(close, &QPushButton::clicked, this, &QDialog::reject);
        rows->addWidget(close, 0, Qt::AlignRight);
        ReadCentres();
        centres_->GetProperties().EmptySelectionText = QStringLiteral("Bez omezení");
        centres_->GetProperties().ImmediatePost = true;
        centres_->GetProperties().OnCloseUp = [this](CustomEdit&) { Guarded([this] { Store(); }); };
        users_.GetDataSet().AfterScroll = [this](DataSet&) { ShowCentres(); };
        ShowCentres();
    }
    ~TfrmSeznamHSPrava() override
    {
        source_.SetDataSet(nullptr);
        delete grid_;
    }

private:
    void ReadCentres()
    {
        std::vector<CheckComboItem> items;
        for (QueryRows centre("SELECT hsId, hsCislo+' '+ISNULL(hsNazev,'') AS name FROM cisStred ORDER BY hsCislo"); centre.Next();)
            items.push_back({centre["name"].ToText(), centre["hsId"]});
        centres_->GetProperties().Items = std::move(items);
    }
    const std::vector<CheckComboItem>& Items() const { return centres_->GetProperties().Items(); }
    QStringList Ticked() const
    {
        QStringList ticked;
        for (size_t i = 0; i < Items().size(); ++i)
            if (centres_->Checked(int(i))) ticked.append(Items()[i].value.ToText());
        return ticked;
    }
    void ShowCentres()
    {
        const QStringList stored = ReadVisibleCentres(users_.GetDataSet().Value("paramValText").ToText());
        for (size_t i = 0; i < Items().size(); ++i) centres_->SetChecked(int(i), stored.contains(Items()[i].value.ToText()));
        centres_->setEnabled(!users_.IsEmpty());
        shown_ = Ticked();
    }
    void Store()
    {
        const QStringList ticked = Ticked();
        if (ticked == shown_) return; // whoever only looks lifts no restriction
        SetVisibleCentres(users_.GetDataSet().Value("usgID").ToText(), ticked);
        users_.Refresh();
        ShowCentres();
    }

    TfwDataSet users_;
    DataSource source_;
    TfwGrid* grid_;
    TfwCheckComboBox* centres_;
    QStringList shown_;
};

}

void DefineVisibleCentres() { TfrmSeznamHSPrava().Execute(); }
