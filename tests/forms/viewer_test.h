// Stored lists over the table t(id, name, amount, kind), with an edit form for its rows.
#pragma once
#include "base/sql_literals.h"
#include "forms/record_form.h"
#include "forms/viewer.h"
#include "forms_test.h"

class TfrmItemEdit : public TfwRecordForm {
public:
    using TfwRecordForm::TfwRecordForm;
    static inline QString refused; // a name that can't be saved
    static inline int undeletable = 0;
    static inline int entity = 0;
    int Entity() const override { return entity; }
    bool PrepareDelete(const TfwParams& params) override { return params.GetValue("ID") != undeletable; }
    bool DeleteRecord(const TfwParams& params) override
    {
        return params.GetValue("ID") != -undeletable && TfwRecordForm::DeleteRecord(params);
    }
    std::unique_ptr<TfwDataSet> MakeDataSet() override
    {
        auto data = std::make_unique<TfwDataSet>(
            "SELECT id,name,amount,kind FROM t WHERE id=#ID#", TfwDataSetOptions{.table = "t", .keyField = "id"});
        data->BeforePostHook = [](DataSet& item) { return item.Value("name") != refused; };
        return data;
    }
    std::vector<Node> MakePages() override
    {
        return {
            Page("tabItem", "Položka", {Group("grpItem", "Položka", {Whole("id", "ID"), Text("name", "Název"), Whole("kind", "Druh")})})};
    }
};

struct ViewerTest : FormsTest {
    struct Level {
        QString sql;
        int type = 1;
        QString extInfo = {}, above = {}, name = "Items";
    };
    ViewerTest()
    {
        TfrmItemEdit::refused.clear();
        TfrmItemEdit::undeletable = TfrmItemEdit::entity = 0;
        StoreForm("frmItemEdit", "Položka");
    }
    // Answers the level's key.
    QString StoreLevel(const QString& form, const Level& level)
    {
        const QString id = CreateGuidID();
        GetDB().Run("INSERT INTO _SqlCommands (sqcID,sqcCommand,sqcKeyField) VALUES (@id,@sql,'id')"
                    " INSERT INTO _ViewerStructure (vwsID,vws_frmID,vws_vwsID,vws_sqcID,vwsName,vwsType,vwsEditForm,vwsExtInfo) VALUES"
                    " (@id,@form,@above,@id,@name,@type,'frmItemEdit',@info)",
            {{"id", id}, {"sql", level.sql}, {"form", form.isEmpty() ? Variant() : Variant(form)},
                {"above", level.above.isEmpty() ? Variant() : Variant(level.above)}, {"name", level.name}, {"type", level.type},
                {"info", level.extInfo}});
        return id;
    }
    // "frmAll". Type 1: `masters` with their details; the other types make no difference.
    void StoreContainer(const QStringList& details, const QStringList& masters = {"frmList"}, const QString& properties = {}, int type = 1)
    {
        GetDB().Run("DELETE FROM _Containers; DELETE FROM _ContainerRegister; DELETE FROM _LangText WHERE lntObjectID='C';"
                    "INSERT INTO _Containers (cnsID,cnsName,cnsType,cns_otgID,cnsProperties) VALUES ('C','frmAll',@type,@group,@properties)"
                    " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (5,1029,'C','Vše')",
            {{"group", kBaseObjectGroupID}, {"properties", properties}, {"type", type}});
        int order = 0;
        for (const QString& name : masters + details)
            GetDB().Run(
                "INSERT INTO _ContainerRegister (ctrID,ctr_cnsID,ctrFrmName,ctrIsMaster,ctrOrder) VALUES (@name,'C',@name,@master,@order)",
                {{"name", name}, {"master", masters.contains(name)}, {"order", ++order}});
    }
    QString StoreViewer(const Level& level, const QString& name = "frmList")
    {
        const QString form = StoreForm(name, "Seznam");
        GetDB().Run("UPDATE _Forms SET frmType=3 WHERE frmID=@id", {{"id", form}});
        return StoreLevel(form, level);
    }
    TfwViewer* Open(const TfwParams& params = {})
    {
        if (!main) {
            OpenMainWindow();
            GetForms()->RegisterEditForm<TfrmItemEdit>("frmItemEdit");
        }
        const CreationContext click({.NewWindow = false});
        GetForms()->OpenForm("frmList", params);
        Settle();
        return dynamic_cast<TfwViewer*>(GetForms()->FindOpenForm("frmList"));
    }
    static TfrmItemEdit& Form(TfwViewer& viewer) { return dynamic_cast<TfrmItemEdit&>(*viewer.GetEditForm()); }
    static void Type(TfwViewer& viewer, const QString& name)
    {
        IfwDEO& data = *GetDEOIntf(dynamic_cast<CustomEdit*>(FindControl(Form(viewer), "grpItemname"))->Binding()->GetDataSet());
        if (!data.IsEditing()) data.Edit();
        data.SetValue("name", name);
    }
    static QString NameOf(int id)
    {
        QString name;
        GetDB().GetStr("SELECT name FROM t WHERE id=" + QString::number(id), name);
        return name;
    }
    static TfwGridView& View(TfwViewer& viewer) { return *viewer.RootLevel().View(); }
};
