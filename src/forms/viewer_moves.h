// Stored lists in which many rows are changed at once: one column of all selected rows, and nodes dragged below others.
#pragma once
#include "forms/viewer.h"

// Offers "actMassUpdate" in the popup menu of its list for the columns that a descendant allows.
class TfrmBaseMassUpdateViewer : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool HandleNotification(const QString& name, const std::any& data) override;

protected:
    virtual void MassUpdate(const QString& /*field*/, const QString& /*keys*/) { } // literals joined by ","
    virtual bool CanMassUpdateField(const QString& /*field*/) { return false; }
    virtual bool IsMassUpdateEnabled(const QString& /*field*/) { return true; }

private:
    void PrepareMassUpdate(const TfwGridColumn* column); // over which the menu opens
    void RunMassUpdate();
    QString massUpdateField_;
};

class TfrmBaseDnDViewer;

// What is being dragged, from whichever window.
struct TfwDragInfo {
    struct Record {
        Variant key;
        std::vector<Variant> dependents; // all that lies below it
    };
    QPointer<TfrmBaseDnDViewer> source;
    QString formName;
    Variant currentKey, parentKey; // of the source's current node
    std::vector<Record> records;

    bool Holds(const Variant& key) const; // it is dragged, or lies below one that is
    void DropDependents(); // those that follow another dragged record anyway
};

// A tree whose records can be dragged below others, while the user has switched that on.
class TfrmBaseDnDViewer : public TfrmBaseMassUpdateViewer {
public:
    using TfrmBaseMassUpdateViewer::TfrmBaseMassUpdateViewer;
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;
    bool HandleNotification(const QString& name, const std::any& data) override;
    void TreeStateChanged() override;

    void StartDrag();
    bool CanDropOn(TfwTreeListNode target); // no node: the top
    void MoveDragged(TfwTreeListNode target); // all or none

protected:
    virtual bool MoveRecord(const Variant& /*key*/, const Variant& /*parent*/) { return true; } // null: to the top; false undoes all
    virtual std::vector<Variant> CollectDependentKeys(const Variant& /*key*/) { return {}; }
    virtual void ShowDropMenu(TfwTreeListNode target, const QPoint& at);

private:
    TfwTreeList& Tree() const { return RootLevel().Tree()->List(); }
    void SetDragging(bool on);
    QPointer<QAction> dragState_;
};
