/*
 * Turns the rows the user has selected into lists of model objects for commands with different
 * needs. The basic step reads the rows and drops duplicates; the next replaces components by what
 * they have made. On top of these, the variants resolve drawn parts, drop objects beside the
 * model, break assemblies down into members or keep just what stands for a frame or a whole
 * assembly.
 */
#include "model/operations/selected_objects.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "base/model_library.h"
#include "corpa/records/beside_model.h"
#include "plana/drawings.h"
#include "plana/types.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/selection_table.h"

Ids_t mopGetSelectedObjects(std::initializer_list<int> types) {
    Ids_t objects;
    std::unordered_set<int> seen;  // several pieces of an object may be selected
    // A cursor of its own, which has to be closed below: don't leave the loop by a return.
    const int cursor = selt_open_select_cursor();
    for (int id = 0, type = 0; selt_fetch_row(cursor, &id, nullptr, &type);) {
        // Without given types, whatever lies below GR_O_TEXT counts as an object of the model.
        const bool isWanted = types.size() ? std::ranges::find(types, type) != types.end() : type < GR_O_TEXT;
        if (isWanted && seen.insert(id).second) objects.push_back(id);
    }
    sel_close_cursor(cursor);
    return objects;
}

Ids_t mopOpenComponents(const Ids_t& objects) {
    Ids_t all = models().WithMembers(objects);
    const std::unordered_set<int> chosen(objects.begin(), objects.end());
    const bool areSeveral = objects.size() > 1;  // a component that is chosen alone is opened whatever the filter says
    std::erase_if(all, [&](int id) {
        // Say component C made P1 and P2, and the filter refuses P2. C selected together with part
        // Q gives P1 and Q, but C alone gives both. An object that was chosen itself passes
        // whatever the filter says.
        const bool isLeftOut = areSeveral && !chosen.contains(id) && !sel_passes_select_filter(id);
        return isLeftOut || IsComponentType(models().dbGetObjectType(id));
    });
    return all;
}

static Ids_t openSelection() {
    Ids_t selected = mopGetSelectedObjects();
    // A drawn part is replaced by the object it shows; one that shows none gives 0 and is left
    // out.
    for (const int part : mopGetSelectedObjects({GR_O_DRAWING_PART}))
        if (const int shown = drawings::Drawings_i::Get()->GetModelObject(part)) selected.push_back(shown);
    return mopOpenComponents(selected);
}

Ids_t mopGetSelectedAssembliesToo() {
    Ids_t selected = openSelection();
    std::erase_if(selected, productmodel::IsBesideModel);
    return selected;
}

Ids_t mopGetSelectedForAssemblies() {
    Ids_t opened = mopGetSelectedAssembliesToo(), objects;
    const std::unordered_set<int> all(opened.begin(), opened.end());
    const auto isMeant = [&](int id) {
        // A plate made by a selected connection stays if the main part of its assembly is in the
        // list as well. If the tie it belongs to isn't selected, the plate alone doesn't bring in
        // that tie.
        return models().dbGetObjectType(id) == DB_ASSEMBLY || selt_is_object_selected(id, 0, 0) || all.contains(models().GetMainPart(id));
    };
    std::ranges::copy_if(opened, std::back_inserter(objects), isMeant);
    // With nothing but connections selected the test may leave nothing; then their parts do count.
    return objects.empty() ? opened : objects;
}

static Ids_t contentOf(const Ids_t& selected) {
    Ids_t content;
    std::unordered_set<int> seen;
    const auto add = [&](const Ids_t& ids) {
        // A part that is selected itself and also belongs to a selected assembly stays at its
        // first place.
        std::ranges::copy_if(ids, std::back_inserter(content), [&](int id) { return seen.insert(id).second; });
    };
    for (const int id : selected)
        add(models().dbGetObjectType(id) == DB_ASSEMBLY ? models().GetAssemblyService()->GetAssemblyObjectsAll(id) : Ids_t{id});
    return content;
}

Ids_t mopGetSelectedContent() { return contentOf(mopGetSelectedAssembliesToo()); }
Ids_t mopGetSelectedShown() { return contentOf(openSelection()); }

Ids_t mopGetSelectedForFrame() {
    const Ids_t selected = mopGetSelectedObjects();
    const std::unordered_set<int> known(selected.begin(), selected.end());
    Ids_t objects;
    std::unordered_set<int> seen;
    const auto isMember = [](int id) { return models().dbGetObjectType(id) == DB_PART && !models().IsPlate(id); };
    const bool isFrame = std::ranges::any_of(selected, isMember);  // else its plates are what the user wants
    const auto isChosen = [&](int id) {
        // Plates, bolts and the like come in just when selected themselves. If a beam is selected
        // too, a selected plate whose father is a component is still left out, as part of a
        // connection.
        return known.contains(id) && !(isFrame && IsComponentType(models().dbGetObjectType(models().GetFather(id))));
    };
    const auto add = [&](int id) {
        const bool isWanted = (isMember(id) || isChosen(id)) && !productmodel::IsBesideModel(id);
        if (isWanted && seen.insert(id).second) objects.push_back(id);
    };
    for (const int id : mopOpenComponents(selected))
        if (models().dbGetObjectType(id) == DB_ASSEMBLY)
            std::ranges::for_each(models().GetAssemblyService()->GetAssemblyObjectsAll(id), add);
        else
            add(id);
    return objects;
}

Ids_t mopGetSelectedForNumbers(bool assemblies) {
    const Ids_t selected = mopGetSelectedObjects();
    // Components are opened just when the selection yields no part or assembly to search for;
    // otherwise it is returned untouched.
    return models().ToSearchList(selected, assemblies).empty() ? mopOpenComponents(selected) : selected;
}
