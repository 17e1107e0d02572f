#include "payroll/core/package.h"
#include "core/app.h"
#include "payroll/core/additions.h"
#include "payroll/core/address_book.h"
#include "payroll/core/addresses.h"
#include "payroll/core/average_bases.h"
#include "payroll/core/bank_accounts.h"
#include "payroll/core/benefits.h"
#include "payroll/core/calendars.h"
#include "payroll/core/code_lists.h"
#include "payroll/core/cost_centres.h"
#include "payroll/core/dated_codes.h"
#include "payroll/core/deductions.h"
#include "payroll/core/dependants.h"
#include "payroll/core/employment_edit.h"
#include "payroll/core/employment_lists.h"
#include "payroll/core/employments_viewer.h"
#include "payroll/core/identity_documents.h"
#include "payroll/core/insurer_changes.h"
#include "payroll/core/insurers.h"
#include "payroll/core/minimum_wages.h"
#include "payroll/core/month_rates.h"
#include "payroll/core/number_register.h"
#include "payroll/core/organisation.h"
#include "payroll/core/organisation_lists.h"
#include "payroll/core/other_incomes.h"
#include "payroll/core/parameters.h"
#include "payroll/core/payroll_data.h"
#include "payroll/core/person_edit.h"
#include "payroll/core/persons_viewer.h"
#include "payroll/core/professions.h"
#include "payroll/core/shared_package.h"
#include "payroll/core/sickness_documents.h"
#include "payroll/core/support_periods.h"
#include "payroll/core/tax_reliefs.h"
#include "payroll/core/wage_codes.h"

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
