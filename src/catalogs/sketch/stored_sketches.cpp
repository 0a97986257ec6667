#include "catalogs/sketch/stored_sketches.h"

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/objects/co_objects.h"
#include "corpa/store/store.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"
#include "indexa/profile_manager.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_tables.h"

namespace {

constexpr int sketchFormat = 2;

// Both stores change, or none.
bool store(int sketch, const std::string& name, bool isKnown) {
    model::store::SavePoint_c whole(model::store::Db().Journal());
    int stored = 0, version = 0;
    const bool isStored =
        models().CopySketchBetweenStores(sketch, model::store::DB_MODEL, model::store::DB_LIBRARY) &&
        profiles()->FindSketch(name, stored, version) &&
        (isKnown ? profiles()->ReplaceCrossSectionWithSketch(stored, name) : profiles()->AddSketchAsCrossSection(stored, name));
    if (isStored) whole.Keep();
    return isStored;
}

}  // namespace

void edobShowIllegalCrossSectionMessage(const char* message) {
    diaQuestion_c question;
    question.SetThirdText("warning");
    question.SetTitle("albl_IllegalCrossSectionDefinition");
    question.SetMessage(message);
    question.SetButton1("albl__Close", 1);
    question.Ask();
}

bool edobCheckSketchPolygon(const coSketch_c& sketch) {
    if (model::IsSketchOutlineLegal(sketch.GetId())) return true;
    edobShowIllegalCrossSectionMessage("albl_CheckPolygon");
    return false;
}

bool edobConfirmReplaceCrossSection(const std::string& name) {
    diaQuestion_c question;
    question.SetThirdText("warning");
    question.SetTitle("albl_Replace_confirmation");
    question.SetMessage(
        (name + "\n" + diaGetLabelText("albl_Er_CrossSectionAlreadyExists") + "\n" + diaGetLabelText("albl_Er_UpdateProfiles")).c_str());
    question.SetButton1("albl__Yes", 0);
    question.SetButton2("albl__No", 1);
    return question.Ask() == 0;
}

bool edobSaveSketchToCatalog() {
    coSketch_c* const sketch = edobGetCurrentSketch();
    std::string name;
    if (!sketch || !edobCheckSketchPolygon(*sketch) || !sketch->GetProperty("proNAME", name) || !profiles()) return false;
    const bool isKnown = coUserSection_c().Find(name) != 0;
    if (isKnown && !edobConfirmReplaceCrossSection(name)) return false;
    if (!sketch->SetProperty("proSketchVersion", sketchFormat) || !sketch->Modify() || !store(sketch->GetId(), name, isKnown)) return false;
    models().CommitChanges();
    diaProfileCatalogCacheRelease();
    if (isKnown) {  // parts have this profile
        models().DropSolids();
        glRefreshWindowsOfCurrentWorld();
        io_redraw_all_views_default(0);
    }
    diaCloseDialogByName("diaCrossSectionSketchDialog");
    return true;
}

bool edobDeleteCrossSectionSketch(const std::string& name) {
    coUserSection_c sections;
    if (!sections.Find(name)) return true;
    if (profiles()) profiles()->RemoveCrossSection(name, true);
    return sections.Remove(name);
}
