/*
 * Connects the common, model, drawing and analysis libraries with the system. The model, drawing
 * and analysis libraries and the catalogs are given the same options instance, and the adapters
 * for drawings and analysis get the same model object. The catalogs have no public function of
 * their own: they are registered along with the model library.
 */
#include "shell/callbacks/registration.h"

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "corpa/model/model.h"
#include "corpa/model/shown_texts.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/crud.h"
#include "indexa/bolts.h"
#include "indexa/catalogs.h"
#include "plana/drawings.h"
#include "plana/startup.h"
#include "shell/callbacks/analysis_callbacks.h"
#include "shell/callbacks/catalog_callbacks.h"
#include "shell/callbacks/drawings_callbacks.h"
#include "shell/callbacks/model_callbacks.h"
#include "testing/struct_crud.h"
#include "view/drawers/shown_change.h"
#include "view/libio/shown_texts.h"
#include "voluma/query_interface.h"

namespace {

template <class Callbacks_t>
Callbacks_t* theOnly() {  // however often it is registered; never destroyed, for libraries call it while the process ends
    // Each Callbacks_t has a static pointer of its own, set at the first call, and later calls
    // return the same object. A static object in place of the pointer would be destroyed at exit.
    static Callbacks_t* const callbacks = new Callbacks_t;
    return callbacks;
}

void applRegisterCatalogs() {
    // The options go first, so that they are in place should a catalog ask for one when it is
    // fetched.
    catalogs::options::SetInstance(&optOptions_c::Get());
    model::Model_i::Get()->SetProfileCatalogs(catalogs::ProfileCatalogs_i::Get());
    model::Model_i::Get()->SetMaterialCatalog(catalogs::MaterialCatalog_i::Get());
    model::Model_i::Get()->SetBoltCatalog(catalogs::BoltCatalog_i::Get());
    catalogs::ProfileCatalogsCB_i::RegisterProfileCatalogsCB(theOnly<ProfileCatalogsCB_c>());
}

}  // namespace

// The libraries keep their callback object for the life of the process.

bool applRegisterCommonLibrary() {
    // Static, because the library goes on using the object after this function has returned. The
    // local type adds nothing to its base.
    static struct CommonCB_ci final : common::CommonCB_c {
    } callbacks;
    return common::Register(callbacks);
}

bool applRegisterModelLibrary() {
    // A failure is kept for the return value; the steps below run all the same.
    const bool isRegistered = model::ModelCB_i::RegisterModelCB(theOnly<ModelCB_c>());
    model::SetTextsShown(io_views_tell_texts);
    model::SetShownSince(drObjectsToShowAgain);
    model::options::SetInstance(&optOptions_c::Get());
    model::ModelAnalysisCB_i::RegisterModelAnalysisCB(theOnly<ModelAnalysisCB_c>());
    applRegisterCatalogs();
    // The idle functions are set only if the callbacks were registered, since && stops at the
    // first false.
    return isRegistered && model::Model_i::Get()->SetIdleFunctions(applAddIdleFunction, applRemoveIdleFunction);
}

bool applRegisterDrawingsLibrary() {
    static DrawingsCB_c callbacks;
    drawings::Register(callbacks);
    drawings::ModelAdapter_c::Register(model::Model_i::Get(), model::GetCoCreatorInterface(), solids::GetQueryInterface(),
                                       qztGetStructCrud(), &productmodel::Structural());
    drawings::options::SetInstance(&optOptions_c::Get());
    drawings::BoltCatalogAdapter_c::RegisterBoltCatalog(catalogs::BoltCatalog_i::Get());
    drawings::ProfileCatalogAdatapter_c::RegisterProfileCatalog(catalogs::ProfileCatalogs_i::Get());
    // These two come last, when the adapters, the options and the catalogs are in place for them
    // to use.
    drawings::Drawings_i::Get()->InitialiseServices();
    drawings::Drawings_i::Get()->InitialiseTables();
    return true;
}

bool applRegisterAnalysisLibrary() {
    analysis::ModelAdapter_c::Register(model::Model_i::Get(), model::GetCoCreatorInterface(), &productmodel::Structural());
    analysis::ProfileAdapter_c::Register(catalogs::ProfileCatalogs_i::Get());
    // The options are set even if this fails; only the return value tells of it.
    const bool isRegistered = analysis::AnalysisCB_i::RegisterAnalysisCB(theOnly<AnalysisCB_c>());
    analysis::options::SetInstance(&optOptions_c::Get());
    return isRegistered;
}

void applSetConcreteLabelOption() { optOptions_c::Get().SetString("albl_Concrete", kit_das_getstring("albl_Concrete")); }
