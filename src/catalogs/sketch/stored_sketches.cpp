#include "catalogs/sketch/stored_sketches.h"

#include <algorithm>
#include <utility>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_tables.h"

namespace {

constexpr int sketchFormat = 2, definedProfile = 999;

using Dimensions_t = std::vector<pdbProfileParameter_t>;  // in the order in which profiles name them

Dimensions_t dimensionsOf(const std::string& name) {
    Dimensions_t dimensions;
    if (int id = 0; profiles()->FindParametricCrossSection(name, id)) profiles()->GetDefaultProperties(definedProfile, id, dimensions);
    return dimensions;
}

// Where each of them stood before. A renamed one keeps its place; -1: it is new.
std::vector<int> placesBefore(const Dimensions_t& before, const Dimensions_t& now) {
    const auto placeIn = [](const Dimensions_t& all, const std::string& name) {
        const auto found = std::ranges::find(all, name, &pdbProfileParameter_t::name);
        return found == all.end() ? -1 : int(found - all.begin());
    };
    std::vector<int> places;
    for (size_t i = 0; i < now.size(); ++i) {
        const int place = placeIn(before, now[i].name);
        places.push_back(place < 0 && i < before.size() && placeIn(now, before[i].name) < 0 ? int(i) : place);
    }
    return places;
}

std::string nameOf(const std::string& sketch, const std::vector<std::string>& values, const std::vector<int>& places,
                   const Dimensions_t& now) {
    std::string name = sketch, missing;  // until another one follows that the part has
    for (size_t i = 0; i < now.size(); ++i) {
        const bool isGiven = places[i] >= 0 && places[i] < int(values.size());
        missing += (i ? "*" : "") + (isGiven ? values[size_t(places[i])] : tools::ShortestNumber(now[i].value));
        if (isGiven) name += std::exchange(missing, "");
    }
    return name;
}

// "ANG120*10" has its dimensions by their order. Parts get another name when that has changed; new ones at its end may be missing there.
void renameProfiles(const std::string& sketch, const Dimensions_t& before, const Dimensions_t& now) {
    const std::vector<int> places = placesBefore(before, now);
    bool isSame = now.size() >= before.size();
    for (size_t i = 0; isSame && i < before.size(); ++i) isSame = places[i] == int(i);
    if (isSame) return;
    for (const int where : {model::store::DB_MODEL, model::store::DB_LIBRARY})  // also those that components are made of
        for (const int type : {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT})
            for (const int id : model::store::Db(where).Ids(type)) {
                const auto* part = model::store::Db(where).Get<db_part_s>(id);
                std::string prefix;
                std::vector<std::string> values, separators;
                if (!part || !profiles()->SplitProfileName(part->profile, prefix, values, separators) ||
                    !tools::EqualIgnoringCase(prefix, sketch))
                    continue;
                db_part_s renamed = *part;
                renamed.profile = nameOf(sketch, values, places, now);
                model::store::Db(where).Update(renamed);
            }
}

// Both stores change, or none.
bool store(int sketch, const std::string& name, bool isKnown) {
    model::store::SavePoint_c whole(model::store::Db().Journal());
    int stored = 0, version = 0;
    const Dimensions_t before = dimensionsOf(name);
    const bool isStored =
        models().CopySketchBetweenStores(sketch, model::store::DB_MODEL, model::store::DB_LIBRARY) &&
        profiles()->FindSketch(name, stored, version) &&
        (isKnown ? profiles()->ReplaceCrossSectionWithSketch(stored, name) : profiles()->AddSketchAsCrossSection(stored, name));
    if (isStored && isKnown) renameProfiles(name, before, dimensionsOf(name));
    if (isStored) whole.Keep();
    return isStored;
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
    if (const std::string users = profilesMadeOf(name); !users.empty()) {
        msgShowMessage2Dialog("dialog_err", "sketch_part_of_profiles", name, users, msgWarning);
        return false;
    }
    if (profiles()) profiles()->RemoveCrossSection(name, false);
    return sections.Remove(name);
}
