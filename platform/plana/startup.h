#pragma once

// What the application gives the drawing library when it starts, and what it calls around the opening of a model.
// Nothing is owned unless it comes as a std::unique_ptr, everything is kept for the life of the process, and everything is optional.

#include <functional>
#include <memory>

#include "plana/current_system_callback.h"

namespace model {
class Model_i;
class ModelCoCreator_i;
}  // namespace model
namespace solids {
class Query_i;
}
namespace productmodel {
class DbStructCrud_i;
class StructuralPM_i;
}  // namespace productmodel
namespace common {
struct Option_i;
}
namespace catalogs {
class BoltCatalog_i;
class ProfileCatalogs_i;
}  // namespace catalogs
struct DrawingsStatusBarFeedback_i;
class grprDrawer_c;
class grprPresentationPluginCaller_c;

namespace drawings {

class DrawingsCB_i;

bool Register(DrawingsCB_i&);

struct ModelAdapter_c {  // the roads into the model
    static void Register(model::Model_i*, model::ModelCoCreator_i*, solids::Query_i*, productmodel::DbStructCrud_i*,
                         productmodel::StructuralPM_i*);
};
struct BoltCatalogAdapter_c {
    static void RegisterBoltCatalog(catalogs::BoltCatalog_i*);
};
struct ProfileCatalogAdatapter_c {  // callers spell it so
    static void RegisterProfileCatalog(catalogs::ProfileCatalogs_i*);
};
namespace options {
void SetInstance(common::Option_i*);  // asked at each use
}

class DrawingStartup_i {
public:
    void InitialiseServices();  // once, right after the adapters
    void InitialiseTables();    // then this

    void SetSnapshotHandler(std::function<int(const char* option, const char* file)>);  // takes the picture of a window; 1 done
    void SetModelNotifier(std::function<void(int id, int type)>);                       // a drawing object has changed
    void SetFrameSizeQuery(std::function<bool(int& width, int& height)>);               // of the main frame
    void SetStatusBarFeedback(std::unique_ptr<DrawingsStatusBarFeedback_i>);
    void SetPresentationDrawer(grprDrawer_c*);                                 // null draws nothing
    void SetDrawingPresentationPluginCaller(grprPresentationPluginCaller_c*);  // null: the library's own presentations only
    void PrepareDrawingSide();                                                 // these two when the drawing side of the application starts
    void FinishDrawingSide();

    // Around the opening of a model
    void ModelOpenBegin();  // drops open drawings
    void SetOpenMode(int);
    void LoadSurfacingSchema();
    void LoadAttributeDefinitions();
    void LoadDrawingList();
    void ModelOpenEnd();
};

}  // namespace drawings
