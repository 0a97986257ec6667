// What a picture looks like. That needs solids, and is asked only when the records are others.

#include "plana/digests/digest.h"

#include <algorithm>
#include <string>
#include <vector>

#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/rebar.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/digests/answers.h"
#include "plana/making/making.h"
#include "plana/making/plan_detail.h"
#include "plana/making/reference_bodies.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/form.h"
#include "voluma/query_interface.h"

namespace drawings {

// Hashes how a picture looks, so that records may change without the drawing being out of date.
// The first function describes one object by its number, its texts and the corners of its solid,
// in the system it is given. The second goes through the sources, adds the place of each, and
// joins the hashes of the objects in each view with its marks, attributes and references. With
// Sizes_e::Apart the solids of parts and the polygons of welds are left out, since
// areSizesAsTheyWere compares sizes within a tolerance.
uint64_t shapeOf(int object, const geoTransformation_t& system, unsigned solidMode, double dot, Sizes_e sizes) {
    Hash_c hash;
    addNumber(hash, object);
    if (const auto* weld = model().Get<db_weld_s>(object)) {
        // Only these four fields are copied into a fresh record. The others keep their initial
        // values there, so a change in them doesn't count.
        db_weld_s told;
        told.seams = weld->seams;
        told.reference = weld->reference;
        told.around = weld->around;
        told.shop = weld->shop;
        hash.Add(told);
        for (const Vector_c& p : sizes == Sizes_e::Told ? weld->polygon : std::vector<Vector_c>())
            hash.Add(geometry::TransformPoint(system.toLocal, p));
        return hash.value;
    }
    if (const auto* part = model().Get<db_part_s>(object))
        for (const std::string& text : {part->profile, part->material, part->name, part->finish}) hash.Add(text);
    if (const auto* bolts = model().Get<db_bolt_s>(object)) {
        hash.Add(bolts->standard);
        hash.AddLength(bolts->size);
        if (isLessThanDot(*bolts, dot)) {  // dimensions may still tell them
            // No solid is asked for such bolts. Where they sit still counts, by the ends in the
            // view's system and the positions as recorded.
            for (const int end : {bolts->start, bolts->end})
                if (const auto* point = model().Get<db_point_s>(end)) hash.Add(geometry::TransformPoint(system.toLocal, point->p));
            for (const Vector_c& p : bolts->positions) hash.Add(p);
            return hash.value;
        }
    }
    if (const auto* bars = model().Get<db_rebar_s>(object)) {
        hash.Add(bars->size);
        hash.Add(bars->grade);
    }
    if (const auto* joint = model().Get<db_joint_c_tag>(object))
        for (const std::string& text : {joint->code, joint->name, joint->description}) hash.Add(text);
    // The number and texts of a part are in the hash by now, so a change of profile is noticed
    // even with sizes apart.
    if (sizes == Sizes_e::Apart && model().Get<db_part_s>(object)) return hash.value;
    // It lives until the function returns, so it has to stand before the solid is asked for.
    const solids::SolidMode mode(solidMode);
    // The solid found may belong to a like object, and adding the offset puts its corners in
    // place. Without a solid only what was added above counts.
    if (const auto [solid, by] = state().solids ? solids::FindLike(object) : solids::Like_s(); solid) {
        // Each corner is hashed by itself and the results are summed, as a sum is the same in any
        // order; overflow just wraps around.
        uint64_t corners = 0;  // in any order
        for (const Vector_c& p : solid->vertices) {
            Hash_c corner;
            corner.Add(geometry::TransformPoint(system.toLocal, p + by));
            corners += corner.value;
        }
        hash.Add(corners);
    }
    return hash.value;
}

uint64_t shapeOf(const std::vector<Source_s>& sources, Sizes_e sizes) {
    const geometry::SystemScope global{geoTransformation_t()};
    Hash_c hash;
    const std::vector<std::string> attributes = attributesIn(sources);
    // If a source without an object tells the grid, addPlace has added its lines, and they needn't
    // be added again for each area below.
    const bool isGridTold = std::ranges::any_of(sources, [](const Source_s& s) { return s.kind == GRIDS && !s.object; });
    const auto marks = std::ranges::find(sources, MARKS, &Source_s::kind);
    const bool areHolesLeftOut = std::ranges::count(sources, NO_HOLES, &Source_s::kind) != 0;
    const double dot = largestDot(sources);
    for (const Source_s& source : sources) {
        addPlace(hash, source);
        if (source.kind < 0) continue;
        addWayOfDrilling(hash, source);
        // Only views of an area lose the bolt holes; a view of an object shows them even if the
        // drawing also has a source of that kind.
        const unsigned mode = areHolesLeftOut && !source.object ? solids::ModeUsual & ~unsigned(solids::ModeBoltHoles) : solids::ModeUsual;
        // Corners are taken in the object's own system where it has one. An assembly that moves
        // 6000 mm as a whole keeps the same local corners, and so the same shape. An area has no
        // object and uses the system of the view.
        const geoTransformation_t system = systemOf(ownSystem(source.object).value_or(source.system));
        addNumber(hash, source.object);
        uint64_t shapes = 0;
        for (const int object : objectsIn(source)) {
            // Summed like the corners, so the order of objectsIn doesn't matter. The id goes in
            // first, so two objects of the same look can't stand in for each other.
            Hash_c one;
            one.Add(uint64_t(object));  // dimensions and marks are tied to it
            one.Add(shapeOf(object, system, mode, source.object ? 0 : dot, sizes));
            addAttributes(one, object, attributes);
            addOrder(one, object, attributes);
            if (marks != sources.end() && !source.object) addMarkOfPiece(one, object, *marks);
            shapes += one.value;
        }
        hash.Add(shapes);
        if (source.object) continue;
        if (!isGridTold) hash.Add(gridLinesText(source.system, source.box));  // as drawings of earlier releases were noted
        drView_s plan;
        plan.system = source.system;
        plan.box = source.box;
        // References are hashed by their whole record, not by a shape, so any change in what is
        // stored of them counts.
        for (const int reference : referencesIn(plan, source.filter)) hash.Add(*model().Find(reference)->record);
    }
    return hash.value;
}

}  // namespace drawings
