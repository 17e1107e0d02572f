// "Podniková ubytovna": its residents, its rooms, and what invoices need.
#pragma once
#include "forms/edited_grid.h"
#include "forms/mdi_form.h"
#include <array>

class TfwDBTreeList;
class TfwPageControl;

class HostelResidents final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;
    void Delete(const QStringList& residents); // all or none; throws
    bool IsEmployee(int record) const;
    std::function<void()> Changed; // who lives where
    const TfwStyle* CurrentStyle = nullptr; // of those who live there now

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CheckBeforePost(DataSet& resident) override;
    void RowSaved() override;
    void ButtonPressed(const QString& column) override; // picks an employee
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
};

class TfrmVERBOSUbytovna final : public TfwMDIForm {
public:
    explicit TfrmVERBOSUbytovna(const FormCreation& creation)
        : TfwMDIForm(creation)
        , residents_(*this)
    {
    }
    ~TfrmVERBOSUbytovna() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    void NewRecord() override;
    void NewChildRecord() override;
    void SaveRecord() override;
    void DeleteRecord() override;
    QWidget& FocusPanel() override;
    bool PrepareCalledForm(FormCall& call) override;

private:
    enum Page { Residents, Rooms, Settings };
    Page GetPage() const;
    void MakeRooms(QWidget& page);
    void MakeSettings(QWidget& page);
    void AddRoom(const Variant& parent);
    bool HasRoomsBelow() const; // the focused node
    void ReadColours();
    void ReadRooms();

    HostelResidents residents_;
    std::unique_ptr<TfwDataSet> rooms_;
    DataSource srcRooms_;
    QPointer<TfwDBTreeList> dtrPokoje_;
    TfwPageControl* pages_ = nullptr;
    Variant newParent_; // of the node that is being added
    std::array<TfwStyle, 4> colours_; // building, room, free bed, taken bed
};
