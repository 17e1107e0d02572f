// Right objects that the program knows by their keys. database/definitions/050_named_rights.sql ships them, a line for each.
#pragma once

namespace rights {

// Above all others; above those of all forms, actions and reports
constexpr char kAll[] = "FA6390FC5ACD428F99A7D3E7B256C282", kForms[] = "588398DF3A554E85B1581DA2A797570A",
               kActions[] = "75AEDEE606594216BBB042B0F1C4583D", kReports[] = "F3DCF73B9DC5429EA1EBF408F0C59C41";
constexpr char kOverviews[] = "CD87A6643DF04C01988F18502C43FF01"; // only databases of earlier years have it

// What they allow
// Logging in by name and password. Not shipped: where a company has this right, everybody else logs in by his domain.
constexpr char kNoDomainLoginNeeded[] = "A86EDBB4A0A94D37A81FF27FF5C79C44";
constexpr char kEditDefaults[] = "4E9E4D784A3A40D794D4B345D54FE585"; // layouts and default values for everybody
constexpr char kPublicDefaults[] = "1ADE0783617449E7B43892AF90A37651"; // default filters for everybody
constexpr char kAdministerReports[] = "58C1D3EEFBF5460188341FAFD37D3372"; // stored filters and orders
constexpr char kViewerRight1[] = "055D51C577CC4C57B2AEBBC7A5B235F4"; // layouts of grids
constexpr char kViewerRight2[] = "4E3D7679CAFD45E7960D0FA328BB8B2F"; // layouts of forms
constexpr char kOpenSheets[] = "F0B668082B144AE4AF6482A1A8534E06"; // changing the sheets of workbooks that reports make
constexpr char kPayslipAddress[] = "E5F2E41B7CE5406093059B979CACE09F"; // where a person's payslips are mailed to

}
