/*
 * Stores the edited sketch as a profile of the open model, takes sketches out of packages and
 * deletes them, while guarding profile names whose sizes count by place. Saving checks the
 * outline, asks about a replacement, settles the order of the dimensions and then writes to both
 * stores within one save point. Imports and trial looks also change the store inside a save point,
 * read names or shapes, and then keep or drop the change. One shared record of dimension ids lets
 * a later save recognise dimensions that were renamed.
 */
#include "catalogs/sketch/stored_sketches.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <vector>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/entries_in_use.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/model/package.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/model/sketch_solver.h"
#include "corpa/model/sketch_users.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/sketch.h"
#include "corpa/store/store.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"
#include "indexa/name_dimensions.h"
#include "indexa/profile_manager.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_tables.h"

namespace {

constexpr int sketchFormat = 2;

// "ANG120*10" has its dimensions by their order, and not only parts have such names: variables and formulas of components do, too, and
// others who share the model. So a dimension keeps its place, whatever the sketch shows. New ones follow at the end.

using Names_t = std::vector<std::string>;

// An id outlives a rename. If h has id 17 and becomes height, the entry h still leads to 17, whose
// name is now height. One profile is remembered at a time.
struct Known_s {
    std::string profile;
    std::map<std::string, int> dimensions;  // of the edited sketch, by the names that the profile has or had for them
};
Known_s known;

// Null for an id that is gone or isn't a dimension, so callers can pass the children of a sketch
// unfiltered.
const db_sketch_item_s* dimension(int id) {
    const auto* item = model::store::Db(model::store::DB_MODEL).Get<db_sketch_item_s>(id);
    return item && model::isSketchDimension(item->kind) ? item : nullptr;
}

// Falls back to the old name when another profile is remembered, the name is unknown or its
// dimension is gone. A deleted dimension then drops out in orderDimensions, unless a shown one has
// taken over its name and with it the place.
std::string nameNow(const std::string& profile, const std::string& before) {
    const auto found = known.dimensions.find(before);
    const db_sketch_item_s* item = known.profile == profile && found != known.dimensions.end() ? dimension(found->second) : nullptr;
    return item ? item->name : before;
}

// `renamed`: those of `before` under the names that they have now. Variable profiles know them by these names, others by their places.
std::optional<catalogSizeChange_s> findSizeChange(const std::string& profile, const Names_t& before, const Names_t& renamed,
                                                  const Names_t& now) {
    // Stops at the first differing name or at the end of the shorter list. For {h, b, t} against
    // {h, t} it points to b, place 1; against {h, b, t, r} it reaches the end, so additions at the
    // end pass this test.
    const auto other = std::ranges::mismatch(before, now).in1;
    if (const std::string users = other == before.end() ? "" : model::ProfilesMadeOfSketch(profile); !users.empty())
        return catalogSizeChange_s{static_cast<size_t>(other - before.begin()), users};
    return catalogFindSizeChange(profile, renamed, now);
}

// Puts them into the order that names of the profile have. False: it would give parts other sizes, and the user is told.
bool orderDimensions(coSketch_c& sketch, const std::string& profile) {
    // For example, the profile has {h, b}, and its sketch shows b, t and height, which was h. Then
    // renamed is {height, b} and order becomes {height, b, t}.
    Names_t shown, renamed, order;
    // A hidden dimension, or one with a formula, gets no place in the names.
    for (const int id : models().GetChildren(sketch.GetId()))
        if (const db_sketch_item_s* item = dimension(id); item && item->visible && item->formula.empty()) shown.push_back(item->name);
    const Names_t before = catalogs::NameSymbols(profile);
    for (const std::string& name : before) renamed.push_back(nameNow(profile, name));
    std::ranges::copy_if(renamed, std::back_inserter(order), [&](const std::string& name) { return std::ranges::count(shown, name) != 0; });
    std::ranges::copy_if(shown, std::back_inserter(order), [&](const std::string& name) { return !std::ranges::count(renamed, name); });

    const auto change = findSizeChange(profile, before, renamed, order);
    // renamed has one entry for each of before, so a place in one list fits the other.
    if (change) msgShowMessage2Dialog("dialog_err", "sketch_dimension_in_use", before[change->place], change->user, msgWarning);
    if (!change) sketch.Record().dimensions = order;
    return !change;
}

// Both stores change, or none.
bool store(int sketch, const std::string& name, bool isKnown) {
    // Leaving without Keep takes back what was done since this point, so a failure to make the
    // cross section also undoes the copy to the library.
    model::store::SavePoint_c whole(model::store::Db().Journal());
    // The cross section is made from the id that FindSketch gives for the library, not from
    // sketch, which is an id in the model store.
    int stored = 0, version = 0;
    const bool isStored =
        models().CopySketchBetweenStores(sketch, model::store::DB_MODEL, model::store::DB_LIBRARY) &&
        profiles()->FindSketch(name, stored, version) &&
        (isKnown ? profiles()->ReplaceCrossSectionWithSketch(stored, name) : profiles()->AddSketchAsCrossSection(stored, name));
    if (isStored) whole.Keep();
    return isStored;
}

// An empty export means that nothing came out of the package. The sketches are offered anew so
// that names and outlines read next include this one; whoever drops the save point has to offer
// them again.
bool take(model::PackageReader_i& package, int sketch) {
    const int id[] = {sketch};
    if (package.ExportSketches(id, nullptr).empty()) return false;
    model::OfferStoredSketches();
    return true;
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
    // Yes has the value 0, so zero means consent here.
    question.SetButton1("albl__Yes", 0);
    question.SetButton2("albl__No", 1);
    return question.Ask() == 0;
}

void edobNoteStoredDimensions(const std::string& profile) {
    // For the same profile the old entries stay, so former names still lead to their ids. A name
    // that is used again gets the new id.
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
    // The order has to be in the record before Modify saves it and store copies the sketch to the
    // library.
    if (!orderDimensions(*sketch, name)) return false;
    if (!sketch->SetProperty("proSketchVersion", sketchFormat) || !sketch->Modify() || !store(sketch->GetId(), name, isKnown)) return false;
    // Noted after success, because from now on these names are those of the stored profile.
    edobNoteStoredDimensions(name);
    models().CommitChanges();
    diaProfileCatalogCacheRelease();
    catalogRefreshComponentCatalog();
    if (isKnown) {  // parts have this profile
        // Solids with the old outline have to go before the redraw, or the views would still show
        // them.
        models().DropSolids();
        glRefreshWindowsOfCurrentWorld();
        io_redraw_all_views_default(0);
    }
    diaCloseDialogByName("diaCrossSectionSketchDialog");
    edobNoteSketchSaved();
    return true;
}

bool edobImportSketch(model::PackageReader_i& package, int sketch, const std::string& name, bool mayChangeSizes, std::string& error) {
    // Read before the import, since afterwards the name gives the dimensions of the new sketch.
    const Names_t before = catalogs::NameSymbols(name);
    {
        model::store::SavePoint_c whole(model::store::Db().Journal());
        const bool isTaken = take(package, sketch);
        // before also serves as renamed, because the ids remembered for the editor say nothing
        // about a sketch from a package.
        const auto change = isTaken && !mayChangeSizes ? findSizeChange(name, before, before, catalogs::NameSymbols(name)) : std::nullopt;
        if (isTaken && !change) {
            whole.Keep();
            return true;
        }
        error = isTaken ? catalogTextOf(*change, before) : "the sketch is damaged";
    }
    // This stands outside the block because the save point must have restored the store before the
    // sketches are offered again.
    model::OfferStoredSketches();  // as it was
    return false;
}

namespace {

// The first look gives seen its type and remains the result when nothing can be taken; the callers
// then compare the model with itself. trial is never kept, so the store is restored before the
// second offer.
template <class Look>
auto lookInPackage(model::PackageReader_i& package, int sketch, const Look& look) {  // as if the sketch had been imported
    auto seen = look();
    {
        const model::store::SavePoint_c trial(model::store::Db().Journal());
        if (take(package, sketch)) seen = look();
    }
    model::OfferStoredSketches();
    return seen;
}

}  // namespace

bool edobAreNamesLikeInPackage(model::PackageReader_i& package, int sketch, const std::string& name) {
    const auto names = [&name] { return catalogs::NameSymbols(name); };
    // The arguments may be evaluated in either order, as lookInPackage leaves the store as it
    // found it.
    return catalogAreNamesAlike(lookInPackage(package, sketch, names), names());
}

bool edobAreShapesLikeInPackage(model::PackageReader_i& package, int sketch, const std::set<std::string>& profiles) {
    // The set has a fixed order and the outer contour goes behind the holes, so the two looks are
    // compared contour by contour.
    const auto shapes = [&profiles] {
        std::vector<std::vector<std::vector<Vector_c>>> all;
        for (const std::string& profile : profiles) {
            const model::ProfileOutline_s outline = models().GetProfileOutline(profile);
            all.push_back(outline.holes);
            all.back().push_back(outline.outer);
        }
        return all;
    };
    return profiles.empty() || lookInPackage(package, sketch, shapes) == shapes();
}

bool edobDeleteCrossSectionSketch(const std::string& name) {
    coUserSection_c sections;
    if (!sections.Find(name)) return true;
    // The refusal comes before the first removal, so nothing has changed when it returns false.
    if (const std::string users = model::ProfilesMadeOfSketch(name); !users.empty()) {
        msgShowMessage2Dialog("dialog_err", "sketch_part_of_profiles", name, users, msgWarning);
        return false;
    }
    if (profiles()) profiles()->RemoveCrossSection(name, false);
    return sections.Remove(name);
}
