/*
 * Holds the one state object that the library's sources share, and fills it with what the
 * application hands over. The setters store pointers and callbacks, and the option functions ask
 * the stored registry anew at each call, with a fallback when there is none. When another model is
 * about to open, the open drawings are closed and what belonged to the old model is dropped, while
 * everything given by the application stays.
 */
#include "plana/startup.h"

#include <cstdlib>

#include "fundora/common.h"
#include "plana/drawer.h"
#include "plana/firm_options.h"
#include "plana/hatches.h"
#include "plana/layer_records.h"
#include "plana/making/unfolded.h"
#include "plana/state.h"

namespace drawings {

// Built at the first call, so it can be used from any source regardless of the order in which
// statics are initialised.
State_s& state() {
    static State_s state;
    return state;
}

// Options: read at each use. What the registry does not define is nobody's wish
// ------------------------------------------------------------

std::string option(const char* name) { return state().options ? state().options->GetString(name) : std::string(); }
std::string option(const char* name, const char* otherwise) { return state().options ? state().options->GetString(name) : otherwise; }
// Being defined is asked first, so a 0 that was really set is returned as 0 and not replaced by
// the default.
int intOption(const char* name, int otherwise) {
    return state().options && state().options->IsIntegerDefined(name) ? state().options->GetInt(name) : otherwise;
}
bool boolOption(const char* name) { return state().options && state().options->GetBool(name); }
// Only the exact text FALSE counts. An empty value, or no registry at all, leaves the option on.
bool isTurnedOff(const char* name) { return option(name) == "FALSE"; }
// Differs from boolOption only without a registry: there this one answers true.
bool isTurnedOn(const char* name) { return !state().options || state().options->GetBool(name); }
double doubleOption(const char* name, double otherwise) {
    return state().options && state().options->IsDoubleDefined(name) ? state().options->GetDouble(name) : otherwise;
}
// The option is asked only when the font is empty or "romsim"; any other font wins over it. An
// empty option gives back the font as it came.
std::string fontOption(const char* name, const std::string& own) {
    const std::string wanted = own.empty() || own == "romsim" ? option(name) : std::string();
    return wanted.empty() ? own : wanted;
}
// "bramix@12" has its sign at 6 and the first digit at 7, giving "bramix" and 12. "@12", "bramix@"
// and "bramix@-1" fail one of the tests and give an empty library with number -1.
OptionSymbol_s symbolOption(const char* name) {
    const std::string text = option(name);
    const size_t sign = text.find('@');
    if (sign == std::string::npos || sign == 0 || text.find_first_of("0123456789", sign) != sign + 1) return {};
    return {text.substr(0, sign), std::atoi(text.c_str() + sign + 1)};
}
// Only a positive pen is converted. Zero, negative or undefined gives the fallback, which is
// returned unconverted.
int penOption(const char* name, int otherwise) {
    const int pen = intOption(name, 0);
    return pen > 0 ? all().ConvertColour(pen) : otherwise;
}
std::string viewTitle(int drawingKind) {
    switch (drawingKind) {
        case KIND_SINGLE_PART: return option("QZ_SINGLE_PART_DRAWING_VIEW_TITLE");
        case KIND_ASSEMBLY: return option("QZ_ASSEMBLY_DRAWING_VIEW_TITLE");
        case KIND_GENERAL: return option("QZ_GA_DRAWING_VIEW_TITLE");
        case KIND_MULTI: return option("QZ_MULTI_DRAWING_VIEW_TITLE");
        default: return {};
    }
}
// An option set to an empty text also gives the usual sign.
std::string degreeSign() {
    const std::string own = option("QZ_ANGLE_DEGREE_SIGN");
    return own.empty() ? "°" : own;
}

void options::SetInstance(common::Option_i* registry) { state().options = registry; }

// All five are replaced together, so a null argument clears what was registered before.
void ModelAdapter_c::Register(model::Model_i* library, model::ModelCoCreator_i* creator, solids::Query_i* solids,
                              productmodel::DbStructCrud_i* crud, productmodel::StructuralPM_i* structural) {
    State_s& s = state();
    s.modelLibrary = library;
    s.creator = creator;
    s.solids = solids;
    s.crud = crud;
    s.structural = structural;
}

void BoltCatalogAdapter_c::RegisterBoltCatalog(catalogs::BoltCatalog_i* catalog) { state().bolts = catalog; }
void ProfileCatalogAdatapter_c::RegisterProfileCatalog(catalogs::ProfileCatalogs_i* catalogs) { state().profiles = catalogs; }

void DrawingStartup_i::InitialiseServices() {
    model::store::RegisterRecords<db_drawing_c_tag, db_drawing_link_s, drDrawing_s, drSheet_s, drView_s, drViewFilter_s, drPart_s, drText_s,
                                  drMark_s, drLeaderLine_s, drWeldMark_s, drDimension_s, drDimensionSet_s, drDimensionLink_s, drGraphic_s,
                                  drForeignObject_s, drPlugin_s, drStoredText_s, drLayer_s, drLayerRule_s, drGrid_s, drGridLine_s,
                                  drSectionMark_s, drDetailMark_s>();
}
void DrawingStartup_i::InitialiseTables() { expLineTypeCollection_c::GetInstance(); }

void DrawingStartup_i::SetSnapshotHandler(std::function<int(const char*, const char*)> handler) { state().snapshot = std::move(handler); }
void DrawingStartup_i::SetModelNotifier(std::function<void(int, int)> notifier) { state().notifyModel = std::move(notifier); }
void DrawingStartup_i::SetFrameSizeQuery(std::function<bool(int&, int&)> query) { state().frameSize = std::move(query); }
void DrawingStartup_i::SetStatusBarFeedback(std::unique_ptr<DrawingsStatusBarFeedback_i> feedback) {
    state().statusBar = std::move(feedback);
}
void DrawingStartup_i::SetPresentationDrawer(grprDrawer_c* drawer) { state().drawer = drawer; }
// Set the drawer first: the caller gets the one held at this moment, and SetPresentationDrawer
// does not pass a later one on.
void DrawingStartup_i::SetDrawingPresentationPluginCaller(grprPresentationPluginCaller_c* caller) {
    state().plugins = caller;
    if (caller) caller->SetDrawer(state().drawer);
}
void DrawingStartup_i::PrepareDrawingSide() {}
void DrawingStartup_i::FinishDrawingSide() {}

// The loop ends only because close() takes the drawing out of the list, the last one first.
void DrawingStartup_i::ModelOpenBegin() {
    State_s& s = state();
    while (!s.open.empty()) close(s.open.back().get());
    // These lists hold bare pointers to drawings and own none, so they must not outlive the
    // closing above.
    s.before.clear();
    s.aside.clear();
    s.asideNames.clear();
    s.name.clear();
    s.afterNumbering.clear();
    s.templates.reset();
    forgetSegments();
    releaseFlatShapes();
    all().FiltersChanged();  // files of the same name stand in each model's folder
}
void DrawingStartup_i::SetOpenMode(int) {}
void DrawingStartup_i::LoadSurfacingSchema() {}       // surface treatments and attribute definitions are asked for
void DrawingStartup_i::LoadAttributeDefinitions() {}  // where they are kept, at each use
void DrawingStartup_i::ModelOpenEnd() {}

}  // namespace drawings
