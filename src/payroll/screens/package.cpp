#include "payroll/screens/package.h"
#include "core/app.h"
#include "payroll/screens/additions.h"
#include "payroll/screens/address_book.h"
#include "payroll/screens/addresses.h"
#include "payroll/screens/average_bases.h"
#include "payroll/screens/bank_accounts.h"
#include "payroll/screens/benefits.h"
#include "payroll/screens/calendars.h"
#include "payroll/screens/code_lists.h"
#include "payroll/screens/cost_centres.h"
#include "payroll/screens/dated_codes.h"
#include "payroll/screens/deductions.h"
#include "payroll/screens/dependants.h"
#include "payroll/screens/employment_edit.h"
#include "payroll/screens/employment_lists.h"
#include "payroll/screens/employments_viewer.h"
#include "payroll/screens/identity_documents.h"
#include "payroll/screens/insurer_changes.h"
#include "payroll/screens/insurers.h"
#include "payroll/screens/minimum_wages.h"
#include "payroll/screens/month_rates.h"
#include "payroll/screens/number_register.h"
#include "payroll/screens/organisation.h"
#include "payroll/screens/organisation_lists.h"
#include "payroll/screens/other_incomes.h"
#include "payroll/screens/parameters.h"
#include "payroll/screens/payroll_data.h"
#include "payroll/screens/person_edit.h"
#include "payroll/screens/persons_viewer.h"
#include "payroll/screens/professions.h"
#include "payroll/screens/shared_package.h"
#include "payroll/screens/sickness_documents.h"
#include "payroll/screens/support_periods.h"
#include "payroll/screens/tax_reliefs.h"
#include "payroll/screens/wage_codes.h"

void RegisterPayrollForms()
{
    IfwForms& forms = *GetForms();
    forms.RegisterViewerClass<TfrmPracPomerViewer>("TfrmPracPomerViewer");
    forms.RegisterEditForm<TfrmPracPomerEdit>("frmPracPomerEdit");
    forms.RegisterMDIForm<TfrmOsobaPrimarniPP>("frmOsobaPrimarniPP");
    forms.RegisterMDIForm<TfrmOsobaSrazky>("frmOsobaSrazky");
    forms.RegisterMDIForm<TfrmOsobaPripocty>("frmOsobaPripocty");
    forms.RegisterMDIForm<TfrmOsobaBenefity>("frmOsobaBenefity");
    forms.RegisterMDIForm<TfrmOsobaAdresy>("frmOsobaAdresy");
    forms.RegisterMDIForm<TfrmOsobaPrukazy>("frmOsobaPrukazy");
    forms.RegisterMDIForm<TfrmOsobaRodPris>("frmOsobaRodPris");
    forms.RegisterMDIForm<TfrmOsobaDuchod>("frmOsobaDuchod");
    forms.RegisterMDIForm<TfrmOsobaZPS>("frmOsobaZPS");
    forms.RegisterMDIForm<TfrmOsobaZdrPoj>("frmOsobaZdrPoj");
    forms.RegisterMDIForm<TfrmOsobaPodklRVD>("frmOsobaPodklRVD");
    forms.RegisterMDIForm<TfrmPracPomerPrimarniPP>("frmPracPomerPrimarniPP");
    forms.RegisterMDIForm<TfrmPracPomerZmenaEs>("frmPracPomerZmenaEs");
    forms.RegisterEditForm<TfrmZdravPojEdit>("frmZdravPojEdit");
    forms.RegisterMDIForm<TfrmPracPomerMesSazby>("frmPracPomerMesSazby");
    forms.RegisterMDIForm<TfrmPracPomerNemDavky>("frmPracPomerNemDavky");
    forms.RegisterMDIForm<TfrmPracPomerPodklPD>("frmPracPomerPodklPD");
    forms.RegisterMDIForm<TfrmPracPomerPodklPV>("frmPracPomerPodklPV");
    forms.RegisterMDIForm<TfrmPracPomerSrazky>("frmPracPomerSrazky");
    forms.RegisterMDIForm<TfrmPracPomerPripocty>("frmPracPomerPripocty");
    forms.RegisterMDIForm<TfrmPracPomerDanSlevy>("frmPracPomerDanSlevy");
    forms.RegisterMDIForm<TfrmCisel>("frmCisel");
    forms.RegisterMDIForm<TfrmPracKal>("frmPracKal");
    forms.RegisterMDIForm<TfrmParams>("frmParams");
    forms.RegisterMDIForm<TfrmMdkod>("frmMdkod");
    forms.RegisterMDIForm<TfrmMinMzda>("frmMinMzda");
    forms.RegisterMDIForm<TfrmAdresar>("frmAdresar");
    forms.RegisterMDIForm<TfrmSubAdresy>("frmSubAdresy");
    forms.RegisterMDIForm<TfrmSubBankaUcty>("frmSubBankaUcty");
    forms.RegisterMDIForm<TfrmOrganiz>("frmOrganiz");
    forms.RegisterMDIForm<TfrmOrgAdresy>("frmOrgAdresy");
    forms.RegisterMDIForm<TfrmOrgBankaUcty>("frmOrgBankaUcty");
    forms.RegisterMDIForm<TfrmOrgZastupci>("frmOrgZastupci");
    forms.RegisterMDIForm<TfrmOrgKontOsoby>("frmOrgKontOsoby");
    forms.RegisterMDIForm<TfrmOrgDatVyplat>("frmOrgDatVyplat");
    forms.RegisterMDIForm<TfrmProfese>("frmProfese");
    forms.RegisterMDIForm<TfrmSeznamHS>("frmSeznamHS");
    forms.RegisterMDIForm<TfrmEvidKDCisla>("frmEvidKDCisla");
}

void RegisterSharedForms()
{
    IfwForms& forms = *GetForms();
    forms.RegisterViewerClass<TfrmOsobaViewer>("TfrmOsobaViewer");
    forms.RegisterEditForm<TfrmOsobaEdit>("frmOsobaEdit");
}

// The payroll comes first: it opens the period that everything else reads.
void RegisterPayrollPackage(std::vector<PackagePart> parts)
{
    const auto shared = std::make_shared<SharedPackage>();
    GetApp().RegisterActionNotifyCatcher(std::make_shared<TdmoAppGlob>(std::move(parts)), QStringLiteral("MZDL"));
    GetApp().RegisterActionNotifyCatcher(shared, QStringLiteral("SHDL"));
}
