/*
 * Highlights assemblies in the view with a colour for each kind of member. Objects are first
 * turned into the assemblies they belong to; each of these becomes a list with its main part in
 * front, and asmHighlightMemberList colours that list one member at a time. The main part is known
 * by its place in the list alone, so the order matters.
 */
#include "misc/objects/assembly_highlight.h"

#include <set>
#include <unordered_set>

#include "base/model_library.h"
#include "base/tools/progress.h"
#include "model/operations/selected_objects.h"
#include "view/libio/highlight.h"
#include "view/selection/selection_scopes.h"

namespace {

enum Colour_e { STEEL_MAIN = 2, TREATMENT = 3, REINFORCEMENT = 4, CONCRETE_PART = 5, STEEL_PART = 6, CONCRETE_MAIN = 7 };
// Bolts share the colour of steel parts, and components that of a concrete main part.
constexpr int boltColour = STEEL_PART, componentColour = CONCRETE_MAIN;

// A set, because a bolt that joins two members is met once for each. Bolts that are no assembly
// connectors stay out.
std::set<int> objectsOf(int assembly) {  // with the bolts that hold it together
    std::set<int> objects;
    for (const int member : models().GetAssemblyService()->GetAssemblyObjectsAll(assembly)) {
        objects.insert(member);
        for (const int bolts : models().GetBolts(member))
            if (models().IsAssemblyConnector(bolts)) objects.insert(bolts);
    }
    return objects;
}

}  // namespace

// Components are opened into their objects first. Each assembly is listed once, in the order it
// first turns up, and objects without one are skipped.
Ids_t asmAssembliesOf(const Ids_t& objects) {
    Ids_t assemblies;
    std::unordered_set<int> seen;
    for (const int object : mopOpenComponents(objects))
        if (const int assembly = models().GetAssemblyOf(object); assembly && seen.insert(assembly).second) assemblies.push_back(assembly);
    return assemblies;
}

// No value means the member is not highlighted at all.
std::optional<int> asmHighlightColourOf(int member) {
    switch (models().GetObjectType(member)) {
        case DB_PART: return models().IsConcrete(member) ? CONCRETE_PART : STEEL_PART;
        case DB_SURFACING: return TREATMENT;
        case DB_SCREW: return boltColour;
        case DB_COMPONENT: return componentColour;
        case DB_REBAR: return REINFORCEMENT;
        default: return std::nullopt;
    }
}

int asmHighlightMemberList(const Ids_t& members) {
    int count = 0;
    // Must be a reference: the first member is recognised by its address, and a copy would never
    // match it.
    for (const int& member : members) {
        const std::optional<int> colour = &member != &members.front()   ? asmHighlightColourOf(member)
                                          : models().IsConcrete(member) ? CONCRETE_MAIN
                                                                        : STEEL_MAIN;
        if (!colour) continue;
        io_highlight_objects({&member, 1}, true, *colour);
        ++count;
    }
    return count;
}

bool asmHighlightAssemblyMembers(int assembly) {
    const int main = models().GetMainPart(assembly);
    if (!main) return false;
    // The set is sorted by ID, so the main part is put in front by hand and skipped below: 3, 7
    // and 9 with main part 7 become 7, 3, 9.
    Ids_t members{main};
    for (const int object : objectsOf(assembly))
        if (object != main) members.push_back(object);
    return asmHighlightMemberList(members) > 0;
}

bool asmHighlightAssembliesOf(const Ids_t& objects) {
    const Ids_t assemblies = asmAssembliesOf(objects);
    // Leaves before the redraw, so without an assembly the view stays as it is.
    if (assemblies.empty()) return true;
    const seltSharedContexts_c contexts;
    io_redraw_highlighted();
    Progress_c progress({}, assemblies.size());
    for (const int assembly : assemblies) {
        // Stopping early keeps the assemblies highlighted so far, and the answer is still true.
        if (!progress.Next()) break;
        asmHighlightAssemblyMembers(assembly);
    }
    return true;
}

// Takes a member as well as an assembly, since the ID goes through asmAssembliesOf; the answer is
// 1 in every case.
int asmHighlightAssembly(int object) { return asmHighlightAssembliesOf({object}); }
