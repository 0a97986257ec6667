// Which objects get marks by the settings of their view.

#include "plana/making/marks/wanted.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/cast_units.h"
#include "plana/making/bearer.h"
#include "plana/making/features.h"
#include "plana/making/loose_pieces.h"
#include "plana/making/making.h"
#include "plana/making/settings.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// Decides which objects of a view get a mark and from which settings. wantsMark asks isFor, which
// weighs the role of a part, found by roleOf, and its slope to the view. When the main part of an
// assembly is not drawn in an arrangement, bearerOfMark chooses another member, and standsForMain
// lets that one pass as the main part. markSetFor finds the settings that apply to one object,
// which are then handed to these tests.
bool drawnIn(int object, const drView_s& view) { return all().GetDrawingObjectOf(object, view.world) != 0; }

bool standsForMain(const drPart_s& part, const drView_s& view) {
    model::Model_i* library = state().modelLibrary;
    const int assembly = view.part_id || part.kind != GR_K_PART || !library ? 0 : library->GetAssemblyOf(part.model);
    const int main = assembly ? library->GetMainPart(assembly) : 0;
    // Without a model library main is 0 and the answer falls here, before bearerOfMark, which
    // needs the library.
    if (!main || main == part.model || drawnIn(main, view) || isFitting(part.model, main, view.system)) return false;
    return bearerOfMark(assembly, view) == part.model;
}

bool isInPlane(int part, const drView_s& view) {  // or nearly so
    // From here on the model answers in the system of the view, so z is the direction of sight.
    const geometry::SystemScope inView(systemOf(view.system));
    const std::vector<Vector_c> axis = state().modelLibrary->GetAxisPoints(part);
    const Vector_c along = axis.size() < 2 ? Vector_c() : geometry::Normalised(axis.back() - axis.front());
    const double limit = doubleOption("QZ_OMIT_MARKS_OF_PARTS_OUT_OF_VIEW_PLANE_LIMIT_ANGLE", 10);
    // At the usual limit of 10 degrees the sine is 0.174: a beam that rises by 5 degrees has 0.087
    // and is in the plane, an upright column in a plan has 1 and is not. The small addition keeps
    // rounding from deciding at limits of 0 and 90.
    return std::abs(along.z) <= std::sin(std::clamp(limit, 0.0, 90.0) * std::numbers::pi / 180) + 1e-9;
}

}  // namespace

bool isPlan(const drView_s& view) { return !view.part_id && view.view_type != GR_V_BOLT; }

int markKindOf(int modelKind) {
    switch (modelKind) {
        case GR_K_PART: return 0;
        case GR_K_BOLT: return 1;
        case GR_K_JOINT: return 2;
        case GR_K_REBAR: return 4;
        case GR_K_SURFACING: return 7;
        default: return -1;
    }
}

drMarkSet_s markSetFor(const drView_s& view, const drPart_s& part) {
    // The type and the member must always be changed together: viewFor looks for own settings by
    // the type, and the member is then read from the view that it answers.
    OwnSettings_e type = isNeighbour(part) ? OWN_NEIGHBOUR_MARK : OWN_PART_MARK;
    drOwn<drMarkSet_s> drView_s::*set = isNeighbour(part) ? &drView_s::neighbour_mark : &drView_s::part_mark;
    switch (part.kind) {
        case GR_K_BOLT:
            type = OWN_BOLT_MARK;
            set = &drView_s::bolt_mark;
            break;
        case GR_K_JOINT:
            type = OWN_JOINT_MARK;
            set = &drView_s::connection_mark;
            break;
        case GR_K_REBAR:
            type = isNeighbour(part) ? OWN_NEIGHBOUR_REBAR_MARK : OWN_REBAR_MARK;
            set = isNeighbour(part) ? &drView_s::neighbour_rebar_mark : &drView_s::rebar_mark;
            break;
        case GR_K_SURFACING:
            type = OWN_SURFACING_MARK;
            set = &drView_s::surfacing_mark;
            break;
        default: break;
    }
    drView_s own;
    // The set is answered as a copy, so it does not depend on own, which ends here.
    return (viewFor(type, part.model, view, own).*set).value;
}

bool isConcrete(int part) { return state().modelLibrary && state().modelLibrary->IsConcrete(part); }

int bearerOfMark(int assembly, const drView_s& view) {
    model::Model_i* library = state().modelLibrary;
    const int main = library->GetMainPart(assembly);
    if (!main || drawnIn(main, view)) return main;
    const auto lengthOf = [&view](int id) {
        geometry::Extrema_c box;
        return model().Get<db_part_s>(id) && drawnIn(id, view) && extentIn(view.system, id, box) ? geometry::Length(box.max - box.min) : 0;
    };
    std::vector<int> members = library->GetAssemblyService()->GetAssemblyObjectsAll(assembly);
    std::ranges::sort(members);
    // The longest drawn member wins. Sorting makes the lowest number win among equals: lengths 0,
    // 300, 300 for the members 40, 41, 42 give 41. Members that are not drawn have length 0, so if
    // none is drawn the lowest number is answered.
    return members.empty() ? 0 : std::ranges::max(members, {}, lengthOf);
}

bool isMain(const drPart_s& part) {
    model::Model_i* library = state().modelLibrary;
    return library && library->GetMainPart(library->GetAssemblyOf(part.model)) == part.model;
}

Role_e roleOf(const drPart_s& part, const drView_s& view) {
    const bool isBelow = part.kind == GR_K_PART && !part.neighbour && isOfSubAssembly(view, part.model);
    return isMain(part) || standsForMain(part, view) ? (isBelow ? MAIN_BELOW : MAIN) : isBelow ? SECONDARY_BELOW : SECONDARY;
}

bool isFor(const drMarkSet_s& set, const drPart_s& part, const drView_s& view) {
    const bool areBoltsChosen = set.for_main || set.for_sec;  // views of cast units were saved with neither, and mark them all
    if (part.kind == GR_K_BOLT && !part.neighbour && areBoltsChosen) return doBoltsHoldMain(part.model) ? set.for_main : set.for_sec;
    if (part.kind != GR_K_PART || !state().modelLibrary) return true;
    // In the order of Role_e, by which it is indexed.
    const int roles[] = {set.for_main, set.for_sec, set.ForSubassMain, set.ForSubassSecondary};
    return roles[roleOf(part, view)] && (set.out_of_plane || isInPlane(part.model, view));
}
bool wantsMark(const drMarkSet_s& set, const drPart_s& part, const drView_s& view) { return set.create && isFor(set, part, view); }

}  // namespace drawings
