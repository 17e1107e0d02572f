#include "payroll/screens/identity_documents.h"
#include "controls/combo_edit.h"
#include "controls/grid_view.h"
#include "forms/screen_controls.h"
#include "payroll/registers/identity_documents.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr EditColumn kDocumentColumns[] = {
    EditColumn{"TypPrukazuLook", "Typ dokladu", 160}.Picks("pieType_cisId", "cis1022", "cisPopis"),
    EditColumn{"TypPrukazuKodLook", "Kód dokladu"}.Picks("pieType_cisId", "cis1022", "cisKod").Hidden(),
    {"pieDocNo", "Evidenční číslo", 120},
    {"pieDateFrom", "Dt.vydání"},
    {"pieDateTo", "Platnost do"},
    EditColumn{"pieName", "Vydal", 150}.Learns(),
    EditColumn{"VydalStatLook", "Stát", 170}.Picks("pie_czemKod", "countries", "czemNazevKod"),
    {"pieDesc", "Poznámka", 200},
    EditColumn{"Plati", "Platné"}.ReadOnly(),
};

}

TfrmOwnedList::Setup TfrmOsobaPrukazy::GetSetup() const { return {"Info", "pInfo2Entity", "pieID", kDocumentColumns}; }

// Valid until today holds all day.
QString TfrmOsobaPrukazy::GetSQL() const
{
    return QStringLiteral("SELECT P.*, CASE WHEN CONVERT(DATE, GETDATE()) BETWEEN dbo.acfGetNull2Date(pieDateFrom,0) AND "
                          "dbo.acfGetNull2Date(pieDateTo,1) THEN CONVERT(BIT, 1) END AS Plati FROM pInfo2Entity P WHERE pie_pinId=%1 AND "
                          "pie_kdoID=%2")
        .arg(group_)
        .arg(KeyText(GetPersonKey()));
}

bool TfrmOsobaPrukazy::InitForm(const TfwParams& params)
{
    group_ = GetDocumentsGroup();
    if (!TfrmOwnedList::InitForm(params) || !TakePerson(params)) return false;
    FillComboItemsSQL(dynamic_cast<TfwComboBoxProperties&>(FindItem("pieName")->GetProperties()), // the table has other groups too
        QStringLiteral("SELECT DISTINCT pieName FROM pInfo2Entity WHERE pie_pinId=%1 AND pieName IS NOT NULL ORDER BY pieName")
            .arg(group_));
    Rows().AfterPostLast = [](DataSet&) { ShdGlob().Lists().Refresh("identityDocuments"); };
    Rows().BeforeDeleteLast = [this](DataSet& document) {
        former_ = {document.Value("pie_kdoId"), document.Value("pieType_cisId"), document.Value("pieDocNo")};
        return true;
    };
    Rows().AfterDeleteLast = [this](DataSet&) {
        ShdGlob().Lists().Refresh("identityDocuments");
        FollowFormerDocument();
    };
    return true;
}

bool TfrmOsobaPrukazy::GetParamValue(const QString& name, Variant& value)
{
    if (name.compare(QLatin1StringView(":Filter"), Qt::CaseInsensitive) != 0) return TfrmOwnedList::GetParamValue(name, value);
    value = GetFieldValue("pieID");
    return true;
}

void TfrmOsobaPrukazy::InitNewRow(DataSet& document)
{
    document.SetValue("pie_pinId", group_);
    document.SetValue("pie_kdoId", GetPersonKey());
}

bool TfrmOsobaPrukazy::CheckBeforePost(DataSet& document)
{
    former_ = {document.Value("pie_kdoId"), document.FieldByName("pieType_cisId").OldValue(), document.FieldByName("pieDocNo").OldValue()};
    return TfrmOwnedList::CheckBeforePost(document);
}

void TfrmOsobaPrukazy::AfterPostHook(DataSet& document)
{
    FollowFormerDocument();
    const Variant type = document.Value("pieType_cisId");
    if (type != former_.type && CopyDocumentToPerson(document.Value("pie_kdoId"), type)) RefreshMaster();
}

void TfrmOsobaPrukazy::FollowFormerDocument()
{
    if (!former_.type.IsNull() && CopyDocumentToPerson(former_.person, former_.type, former_.number)) RefreshMaster();
}

QString TfrmOsobaPrukazy::WhyKept() const { return IsReferenced("pieID", Rows().Value("pieID")) ? QString(kIsReferenced) : QString(); }
