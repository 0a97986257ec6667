// What a view shows: the object with all that belongs to it, or a part of the building, and the neighbours.

#include "plana/making/views/content.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/curve.h"
#include "plana/making/features.h"
#include "plana/making/lean_to.h"
#include "plana/making/loose_pieces.h"
#include "plana/making/making.h"
#include "plana/making/pour_joints.h"
#include "plana/making/reference_bodies.h"
#include "plana/making/shapes.h"
#include "plana/making/whole_flights.h"
#include "plana/making_progress.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"

using geometry::Normalised;

namespace drawings {

// Gathers the objects that a view shows and stores them with it. For a view of an object,
// objectsOf follows the relations in the model; for a view of the building, shownIn searches the
// box instead. The view's filter then takes objects away, and neighboursOf finds parts joined to
// the object or near it. addView has to store the view first, as the part records that follow are
// made from its stored fields.
bool isSeen(int type) {
    constexpr int seen[] = {DB_PART, DB_SCREW, DB_REBAR, DB_SURFACING, DB_WELDING, DB_POUR_BREAK};
    return std::ranges::count(seen, type) != 0;
}

// The part itself, or the main part if there is one, comes first in the list, which makeViews
// relies on when it takes objects.front(). Object 0 gives an empty list.
std::vector<int> objectsOf(int kind, int object) {
    if (!state().modelLibrary || !object) return {};
    const auto withChamfers = [](std::vector<int> all) {  // along edges of these parts
        // Goes through a copy, because `all` grows within the loop.
        for (const int part : std::vector(all))
            std::ranges::copy_if(model().Referrers(part), std::back_inserter(all), [](int id) { return model().Get<db_chamfer_s>(id); });
        return all;
    };
    if (kind == KIND_SINGLE_PART) {
        std::vector<int> all{object};
        for (const int treatment : state().modelLibrary->GetRelated(object, DB_SURFACING)) all.push_back(treatment);
        if (boolOption("QZ_SHOW_STUDS_IN_WORKSHOP_DRAWINGS"))
            std::ranges::copy_if(state().modelLibrary->GetBolts(object), std::back_inserter(all), isStud);
        return withChamfers(all);
    }
    const int main = state().modelLibrary->GetMainPart(object);
    std::vector<int> all;
    if (main) all.push_back(main);
    // Connectors are met once from each part that they join, so those already listed are passed
    // over, as are ids that the model lacks and types that aren't seen.
    const auto add = [&all](int id) {
        const model::store::Object_s* row = model().Find(id);
        if (row && isSeen(row->type) && !std::ranges::count(all, id)) all.push_back(id);
    };
    for (const int member : state().modelLibrary->GetAssemblyService()->GetAssemblyObjectsAll(object)) add(member);
    // Fixed before connectors and bars come in: the loop below must not run over a growing list,
    // and only true members decide whether a connector lies inside.
    const std::vector<int> members = all;
    const bool withSiteStuds = !isTurnedOff("QZ_SHOW_SITE_STUDS_IN_ASSEMBLY_DRAWINGS");
    const auto isSiteStud = [](int id) {
        constexpr int site = 0;
        const auto* bolts = model().Get<db_bolt_s>(id);
        return bolts && bolts->assemblyType == site && isStud(id);
    };
    for (const int part : members) {  // connectors that lie inside
        for (const std::vector<int>& connectors : {state().modelLibrary->GetBolts(part), state().modelLibrary->GetWelds(part)})
            for (const int connector : connectors) {
                const std::vector<int> joined = state().modelLibrary->GetConnection(connector).parts;
                // A bolt that also holds a part of another assembly has one joined part outside
                // and is left out here; neighboursOf may still bring it in.
                const bool isInside = std::ranges::all_of(joined, [&](int id) { return std::ranges::count(members, id) > 0; });
                if (isInside && (withSiteStuds || !isSiteStud(connector))) add(connector);
            }
        for (const int bar : state().modelLibrary->GetRebars(part)) add(bar);
    }
    if (kind == KIND_CAST_UNIT || kind == KIND_CAST_UNIT_ALONE)
        for (const int joint : jointsThrough(members)) add(joint);
    return withChamfers(all);
}

std::vector<int> withNeighbours(const drView_s& view, std::vector<int> objects) {
    const std::vector<int> neighbours = neighboursOf(view, objects);
    objects.insert(objects.end(), neighbours.begin(), neighbours.end());
    return objects;
}

// Changes the list in place; a view without rules keeps all of it.
void leaveOutFiltered(std::vector<int>& objects, const drView_s& view) {
    const std::string rules = all().GetStoredText(view.filter);
    if (rules.empty()) return;
    std::erase_if(objects, [&](int object) { return !callbacks().PassesFilter(rules, object); });
    // Taken after the first pass, so that it holds what is left. If a weld joins 12 and 15 and the
    // rules hide 15, the weld goes too, even if it passes the rules itself.
    const std::set<int> left(objects.begin(), objects.end());
    std::erase_if(objects, [&left](int object) {  // nothing joins what isn't there
        const auto* weld = model().Get<db_weld_s>(object);
        return weld && !(left.contains(weld->main) && left.contains(weld->secondary));
    });
}

// Three cases: a view along a curve, a view of an area without an object, and a view of an object.
// The curve is asked first because it holds for both kinds, and extents are then measured through
// the view rather than through its flat system.
std::vector<int> shownIn(const drView_s& view, int kind) {
    if (const Curve_c curve(view); curve) {
        std::vector<int> objects =
            view.part_id ? objectsOf(model().Get<db_part_s>(view.part_id) ? static_cast<int>(KIND_SINGLE_PART) : kind, view.part_id)
                         : objectsNear(view.system, curve.Around(view), "");
        leaveOutFiltered(objects, view);
        std::erase_if(objects, [&](int object) {
            geometry::Extrema_c own;
            return !extentIn(view, object, own) || !overlap(own, view.box);
        });
        return objects;
    }
    if (!view.part_id) {
        const std::string rules = all().GetStoredText(view.filter);
        const std::vector<int> found =
            withWholeFlights(seenWithin(objectsInArea(view.system, view.box, rules), view.system, view.box), view.system, view.box, rules);
        const auto* d = state().current->store.Get<drDrawing_s>(state().current->PropertiesId());
        if (d && d->views.IsAnchorPlanDrawing) {
            std::vector<int> ofBases = ofAnchorPlan(found);
            if (view.view_type == GR_V_BOLT && !isFromAbove(view))
                std::ranges::copy(concreteUnderBases(found), std::back_inserter(ofBases));
            // The rules were applied to `found`, but not yet to what was gathered from it for the
            // anchor plan.
            leaveOutFiltered(ofBases, view);
            return ofBases;
        }
        std::vector<int> shown = withWholeRoofs(withoutLoosePieces(found, view), view, rules);
        std::ranges::copy(referencesIn(view, rules), std::back_inserter(shown));
        return shown;
    }
    std::vector<int> objects = objectsOf(model().Get<db_part_s>(view.part_id) ? static_cast<int>(KIND_SINGLE_PART) : kind, view.part_id);
    leaveOutFiltered(objects, view);
    // Unless the view cuts something out or has a size of its own, the object is shown with all
    // that belongs to it, wherever the box ends.
    const bool isLimited = cutsOut(view) || view.placement & DR_VIEW_OWN_SIZE;
    return isLimited ? seenWithin(within(objects, view.system, view.box), view.system, view.box) : objects;
}

// Parts outside the object, found through joints and, if so set, in the box. They are then sifted
// by kind, filter and skew, get their bars, and are limited to the box. Views of the building and
// views along a curve have none.
std::vector<int> neighboursOf(const drView_s& view, const std::vector<int>& objects) {
    const drParts_s& s = view.neighbours.value;
    if (!view.part_id || s.np_which <= 1 || !state().modelLibrary || Curve_c(view)) return {};
    model::Model_i* library = state().modelLibrary;
    std::set<int> found, connectors;
    std::set<int> own(objects.begin(), objects.end());
    const int kind = model().Get<db_part_s>(view.part_id) ? KIND_SINGLE_PART : KIND_ASSEMBLY;
    for (const int object : objectsOf(kind, view.part_id)) own.insert(object);  // what a filter hides is no neighbour, but it has some
    for (const int object : own)
        for (const Ids_t& joints : {library->GetBolts(object), library->GetWelds(object)})
            for (const int joint : joints)
                for (const int part : library->GetConnection(joint).parts)
                    if (!own.contains(part) && model().Get<db_part_s>(part)) {
                        found.insert(part);
                        if (s.np_use_bolts && model().Get<db_bolt_s>(joint) && !own.contains(joint)) connectors.insert(joint);
                    }
    const std::string filter = all().GetStoredText(view.neighbour_filter);
    // Adds to the parts found through joints and doesn't replace them. These have passed the
    // filter already; the others meet it further down.
    if (s.np_collect_by == 1)
        for (const int part : objectsNear(view.system, view.box, filter))
            if (!own.contains(part) && model().Get<db_part_s>(part)) found.insert(part);
    const geoTransformation_t system = systemOf(view.system);
    // A part is straight if its x axis runs nearly along an axis of the view. The default of 0.81
    // degrees gives about 0.9999: a part turned by 0.5 degrees has 0.99996 and passes, one turned
    // by 2 has 0.9994 and is skewed.
    const double straight = std::cos(std::clamp(doubleOption("QZ_NEIGHBOUR_PART_SKEW_LIMIT", 0.81), 0.01, 90.0) * std::numbers::pi / 180);
    const auto isSkewed = [&](int part) {
        Vector_c p[3];
        const geometry::SystemScope global{geoTransformation_t()};
        // A part without a system counts as straight and so is kept.
        if (!library->GetCoordinateSystem(part, p)) return false;
        const Vector_c x = geometry::TransformDirection(system.toLocal, Normalised(p[1] - p[0]));
        return std::max({std::abs(x.x), std::abs(x.y), std::abs(x.z)}) < straight;
    };
    std::vector<int> neighbours;
    for (const int part : found) {
        const bool main = library->GetMainPart(library->GetAssemblyOf(part)) == part;
        // With 2 just the main parts of assemblies are kept, with 3 just the others, and with a
        // higher value both.
        if ((main ? s.np_which == 3 : s.np_which == 2) || !callbacks().PassesFilter(filter, part)) continue;
        if (s.np_use_skew || !isSkewed(part)) neighbours.push_back(part);
    }
    for (const int part : std::vector(neighbours)) std::ranges::copy(library->GetRebars(part), std::back_inserter(neighbours));
    // The bolts are added after this, so they are not tested against the box.
    neighbours = within(neighbours, view.system, view.box);
    neighbours.insert(neighbours.end(), connectors.begin(), connectors.end());
    return neighbours;
}

// Returns the new id, or 0 if the view could not be stored. `view` is brought up to date with the
// stored fields, so the caller's copy has the id as well.
int addView(drView_s& view, const std::vector<int>& objects) {
    grclaView_c handle;
    handle.Fields().Assign(view);
    if (!handle.Insert()) return 0;
    view = handle.Fields();
    // The settings are applied to the stored view, so it is read again before any part record is
    // made from it.
    if (view.detailed_settings && callbacks().ApplyObjectLevelSettingsFile(view.style, view.world))  // before it gets its parts
        view = *state().current->ViewById(view.id);
    // Cancelling ends this loop but leaves the view with the parts it has so far. Progress is the
    // share done: the third of eight objects reports 0.25.
    for (size_t i = 0; i < objects.size() && !isMakingCancelled(); ++i) {
        drPart_s part = partIn(view, objects[i]);
        state().current->Insert(part);
        tellMaking(Making_e::Objects, double(i) / double(objects.size()));
    }
    for (const int object : neighboursOf(view, objects)) {
        drPart_s part = partIn(view, object, true);
        state().current->Insert(part);
    }
    return view.id;
}

}  // namespace drawings
