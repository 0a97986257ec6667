#include "catalogs/sketch/stored_sketches.h"

#include <algorithm>
#include <map>
#include <vector>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "catalogs/components/entries_in_use.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/model/sketch_solver.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/sketch.h"
#include "corpa/store/store.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"
#include "indexa/profile_manager.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_tables.h"

namespace {

constexpr int sketchFormat = 2, definedProfile = 999;

// "ANG120*10" has its dimensions by their order, and not only parts have such names: variables and formulas of components do, too, and
// others who share the model. So a dimension keeps its place, whatever the sketch shows. New ones follow at the end.

using Names_t = std::vector<std::string>;

struct Known_s {
    std::string profile;
    std::map<std::string, int> dimensions;  // of the edited sketch, by the names that the profile has or had for them
};
Known_s known;

const db_sketch_item_s* dimension(int id) {
    const auto* item = model::store::Db(model::store::DB_MODEL).Get<db_sketch_item_s>(id);
    return item && model::isSketchDimension(item->kind) ? item : nullptr;
}

std::string nameNow(const std::string& profile, const std::string& before) {
    const auto found = known.dimensions.find(before);
    const db_sketch_item_s* item = known.profile == profile && found != known.dimensions.end() ? dimension(found->second) : nullptr;
    return item ? item->name : before;
}

std::string profilesMadeOf(const std::string& sketch) {
    int id = 0;
    std::string names;
    if (!profiles() || !profiles()->FindParametricCrossSection(sketch, id)) return names;
    const auto isIt = [&](const pdbCrossSection_c& section) { return section.type == definedProfile && section.subType == id; };
    for (const std::string& name : profiles()->GetMultiCSProfileNames())
        if (const auto item = profiles()->GetProfileByName(name); item && std::ranges::any_of(item->sections, isIt))
            names += (names.empty() ? "" : ", ") + name;
    return names;
}

// Puts them into the order that names of the profile have. False: it would give parts other sizes, and the user is told.
bool orderDimensions(coSketch_c& sketch, const std::string& profile) {
    Names_t shown, order;
    for (const int id : models().GetChildren(sketch.GetId()))
        if (const db_sketch_item_s* item = dimension(id); item && item->visible && item->formula.empty()) shown.push_back(item->name);
    const Names_t before = edobGetDimensionsInNames(profile);
    for (size_t place = 0; place < before.size(); ++place) {
        const std::string name = nameNow(profile, before[place]);
        const bool isShown = std::ranges::count(shown, name) != 0;
        if (!isShown || name != before[place]) {
            std::string user = profilesMadeOf(profile);  // which know it by its name
            if (!isShown && user.empty()) user = catalogFindNameWithDimension(profile, place);
            if (!user.empty()) {
                msgShowMessage2Dialog("dialog_err", "sketch_dimension_in_use", before[place], user, msgWarning);
                return false;
            }
            if (!isShown && models().IsShared()) {
                msgShowMessage1Dialog("dialog_err", "sketch_dimension_shared", before[place], msgWarning);
                return false;
            }
        }
        if (isShown) order.push_back(name);
    }
    for (const std::string& name : shown)
        if (!std::ranges::count(order, name)) order.push_back(name);
    sketch.Record().dimensions = order;
    return true;
}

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

std::vector<std::string> edobGetDimensionsInNames(const std::string& profile) {
    std::vector<pdbProfileParameter_t> dimensions;
    if (int id = 0; profiles()->FindParametricCrossSection(profile, id)) profiles()->GetDefaultProperties(definedProfile, id, dimensions);
    std::vector<std::string> names;
    for (const pdbProfileParameter_t& one : dimensions) names.push_back(one.name);
    return names;
}

void edobNoteStoredDimensions(const std::string& profile) {
    if (known.profile != profile) known = {profile, {}};
    for (const int id : models().GetChildren(models().GetCurrentSketch()))
        if (const db_sketch_item_s* item = dimension(id)) known.dimensions[item->name] = id;
}

bool edobSaveSketchToCatalog() {
    coSketch_c* const sketch = edobGetCurrentSketch();
    std::string name;
    if (!sketch || !edobCheckSketchPolygon(*sketch) || !sketch->GetProperty("proNAME", name) || !profiles()) return false;
    const bool isKnown = coUserSection_c().Find(name) != 0;
    if (isKnown && !edobConfirmReplaceCrossSection(name)) return false;
    if (!orderDimensions(*sketch, name)) return false;
    if (!sketch->SetProperty("proSketchVersion", sketchFormat) || !sketch->Modify() || !store(sketch->GetId(), name, isKnown)) return false;
    edobNoteStoredDimensions(name);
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
    if (const std::string users = profilesMadeOf(name); !users.empty()) {
        msgShowMessage2Dialog("dialog_err", "sketch_part_of_profiles", name, users, msgWarning);
        return false;
    }
    if (profiles()) profiles()->RemoveCrossSection(name, false);
    return sections.Remove(name);
}
