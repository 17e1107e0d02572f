/*
 * Builds the package part that registers four windows under their names and ties one action to the
 * export of plant data, which runs inside Guarded and gets AskPlantExport as the function that
 * asks for the parameters.
 */
#include "plants/screens/package.h"
#include "forms/forms.h"
#include "plants/screens/export_parameters.h"
#include "plants/screens/plant_views.h"
#include "plants/screens/plants.h"
#include "shell/guard.h"

PackagePart PlantsPart()
{
    return {.registerForms =
                [] {
                    IfwForms& forms = *GetForms();
                    forms.RegisterMDIForm<TfrmPZSeznamZZ>("frmPZSeznamZZ");
                    forms.RegisterMDIForm<TfrmOrganizPZ>("frmOrganizPZ");
                    forms.RegisterMDIForm<TfrmPZVpaVyber>("frmPZVpaVyber");
                    forms.RegisterMDIForm<TfrmPrikazyPZ>("frmPrikazyPZ");
                },
        .actions = {{"actExportPodnikZpr", [] { Guarded([] { ExportPlantData(AskPlantExport); }); }}}};
}
