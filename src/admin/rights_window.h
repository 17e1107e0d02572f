// "Uživatelská práva": groups, users and rights beside each other. The one chosen last is what the marks of the other two lists speak of,
// and a click on a mark changes it at once.
#pragma once
#include "controls/tree_list.h"
#include "core/app.h"
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"

class QLabel;

class TfrmRights final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmRights() override;

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    bool RefreshData(bool soft) override;

private:
    enum What { Groups, Users, Rights, Nothing };
    struct List {
        TfwDBTreeList* tree = nullptr;
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
        QHash<QString, Right> marks; // by key; those that are missing have none
    };

    void AddList(What what, const char* name, const QString& caption, QWidget& parent);
    void Choose(What what);
    void FocusMoved(What what);
    void TellSubject(); // above the lists
    void ReadMarks();
    void ReadMarks(What what, const QString& sql);
    Right MarkOf(What what, TfwTreeListNode node) const;
    bool MayMark(What what, TfwTreeListNode node) const;
    Right NextMark(What what, TfwTreeListNode node) const;
    void Mark(What what, TfwTreeListNode node);
    void ToggleAdminFlag(TfwTreeListNode node);

    QString KeyOf(What what, TfwTreeListNode node) const;
    QString FocusedKey(What what) const { return KeyOf(what, lists_[what].tree->FocusedNode()); }
    void Reload(What what, const QString& key);
    void Edit(What what, bool isNew);
    void Delete(What what);
    void ConfigureStart(What what);

    List lists_[3];
    QLabel* told_ = nullptr;
    What subject_ = Nothing;
    bool loading_ = true, showsAllRights_ = false;
};
