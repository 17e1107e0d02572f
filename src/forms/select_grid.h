// The one dialog in which users pick rows from a list: persons, employments, documents.
//
//   TfrmShdSelectGrid dialog;
//   dialog.srcVyber.SetDataSet(&people.GetDataSet());
//   dialog.Columns = {{"kdoId", "", true}, {"kdoOsCis", "Číslo"}, {"kdoInternalName", "Jméno"}};
//   dialog.SetColumns();
//   if (dialog.Execute()) condition = "kdoId IN (" + dialog.SelectedKeys("kdoId") + ")";
#pragma once
#include "controls/grid.h"
#include "core/app.h"
#include "forms/modal_form.h"
#include <map>

class TfwButton;

class TfrmShdSelectGrid : public TfwModalForm {
public:
    explicit TfrmShdSelectGrid(const QString& formName = QStringLiteral("frmShdSelectGrid"), QWidget* parent = nullptr,
        const char* viewClass = "TfwGridDBTableView");

    struct Column {
        QString field, caption;
        bool hidden = false;
    };
    DataSource srcVyber; // the list, open by the time that the dialog is shown
    std::vector<Column> Columns;
    bool MultiSelect = true;
    void SetColumns(bool hideMode = !GetApp().IsBuiltInAdmin()); // hidden columns can't even be chosen
    void CreateAllColumns(bool hideFirst);

    QString SelectedKeys(const QString& keyField) const { return SelectedValues(keyField).join(','); }
    QStringList SelectedValues(const QString& field) const; // as texts, in the order shown
    TfwGridView& View() const { return *grid_->ActiveView(); }

protected:
    void showEvent(QShowEvent* event) override;
    QWidget& ParamsPanel() const { return *pnlParams_; } // above the list; hidden until a descendant shows it

private:
    const TfwStyle* StyleOf(int record);
    void Move(int button);
    QWidget* pnlParams_;
    TfwGrid* grid_;
    std::vector<TfwButton*> navigation_; // first, prior, next, last
    TfwButton* ok_;
    std::map<std::pair<qint64, qint64>, TfwStyle> styles_; // by text colour and background; -1: the usual one
};
