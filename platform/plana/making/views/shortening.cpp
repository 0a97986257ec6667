// Lengths that a view leaves out, for nothing happens there.

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/trees/signs.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

using geometry::Normalised;

namespace drawings {

namespace {

// A record of the part in this view decides; only without one do the switches of class 0 in the
// view's part settings count.
bool showsPopMarks(const drView_s& view, int part) {
    drPart_s shown;
    const uint32_t switches = all().ReadPartRecord(part, view.world, shown) ? shown.switches.value : view.parts.value.classes.classes[0];
    return switches & PART_POP_MARKS;
}

// Where the user has drawn a section across the axis, and where details are taken from: here or in a view beside this one, so that both go
// on standing in line
std::vector<std::pair<double, double>> cutByHand(const drView_s& view, double Vector_c::*axis) {
    // Each pair is a stretch from low to high along the axis, in the coordinates of view; a
    // section gives one of no length.
    std::vector<std::pair<double, double>> places;
    const geoTransformation_t own = systemOf(view.system);
    // A view without an id yields no places at all.
    for (const int other : view.id ? all().GetViews() : std::vector<int>()) {
        const drView_s& source = *state().current->ViewById(other);
        // Marks of another view count only if both show the same part and cutsOut agrees for both;
        // a view without a part looks at its own marks alone.
        if (other != view.id && (!view.part_id || source.part_id != view.part_id || cutsOut(source) != cutsOut(view))) continue;
        const geoTransformation_t from = systemOf(source.system);
        Vector_c way;
        way.*axis = 1;
        // Turns the axis into the other view and looks at its depth there. Seen from above, the x
        // axis has z = 0 and the view is used; seen from the end it has 1, and a point on that
        // sheet couldn't tell where along the axis it lies.
        const bool isSeenFromItsEnd =
            std::abs(geometry::TransformDirection(from.toLocal, geometry::TransformDirection(own.toGlobal, way)).z) > 0.01;
        if (isSeenFromItsEnd) continue;
        const auto along = [&](const Vector_c& p) {
            return geometry::TransformPoint(own.toLocal, geometry::TransformPoint(from.toGlobal, {p.x, p.y, 0})).*axis;
        };
        for (const int id : all().GetObjectIds(GR_O_SECTION_MARK, source.world)) {
            const drSectionMark_s& mark = *state().current->store.Get<drSectionMark_s>(id);
            const drView_s* made = state().current->ViewById(mark.made_view);
            // Sections whose view exists and was not placed by hand are passed over. Both ends
            // must also agree along the axis to less than 1, so that the line runs across it.
            if ((!made || made->placement & DR_VIEW_PLACED_BY_HAND) && std::abs(along(mark.start) - along(mark.end)) < 1)
                places.emplace_back(along(mark.start), along(mark.start));
        }
        for (const int id : all().GetObjectIds(GR_O_DETAIL_MARK, source.world)) {
            grclaDetailMark_c mark;
            mark.Fields().Assign(*state().current->store.Get<drDetailMark_s>(id));
            // Ordered anew, since the axis may run the other way in the other view.
            places.push_back(std::minmax(along(mark.GetMinimum()), along(mark.GetMaximum())));
        }
    }
    return places;
}

// What is left of the gaps on both sides of a cut; those over which a detail reaches wholly stay.
std::vector<drGap_s> leaveFree(const std::vector<drGap_s>& gaps, const std::pair<double, double>& cut, double room) {
    std::vector<drGap_s> left;
    for (const drGap_s& gap : gaps) {
        const auto isInside = [&gap](double at) { return at > gap.from - 1 && at < gap.to + 1; };
        // With room 50, a cut at 2000 splits a gap from 1000 to 5000 into 1000 to 1950 and 2050 to
        // 5000. A cut from 500 to 2000 gives a first piece from 1000 to 450; shorten drops such
        // reversed pieces at its end.
        if (!isInside(cut.first) && !isInside(cut.second))
            left.push_back(gap);
        else
            left.insert(left.end(), {{gap.from, std::min(gap.to, cut.first - room)}, {std::max(gap.from, cut.second + room), gap.to}});
    }
    return left;
}

}  // namespace

// Old cuts are cleared before anything else, so a view that is switched off, empty or curved ends
// up with none. If the view has a part, objects must begin with it.
void shorten(drView_s& view, const std::vector<int>& objects) {
    view.cuts_x.clear();
    view.cuts_y.clear();
    if (!view.cut_on || objects.empty() || !view.curve.empty()) return;
    const geoTransformation_t system = systemOf(view.system);
    std::vector<Vector_c> marks;
    if (view.part_id && showsPopMarks(view, objects.front())) {
        // The points are compared with view coordinates below, so the library is asked while the
        // system of the view is current.
        const geometry::SystemScope own(system);
        state().modelLibrary->GetPopMarkPoints(objects.front(), marks);
    }
    const auto along = [&](double Vector_c::*axis) {
        std::vector<std::pair<double, double>> busy;  // where something happens
        const double first = view.box.min.*axis, last = view.box.max.*axis;
        // Both ends of the box count as busy, so that empty stretches next to them are found and
        // busy.front() exists.
        busy.push_back({first, first});
        busy.push_back({last, last});
        const auto spare = [&](const geometry::Extrema_c& box) { busy.push_back({box.min.*axis, box.max.*axis}); };
        const int main = view.part_id ? objects.front() : 0;  // a plan has none: there only empty space is left out
        for (const int object : objects)
            if (geometry::Extrema_c own; object != main && !model().Get<db_weld_s>(object) && extentIn(view.system, object, own))
                spare(own);
        for (const Holes_s& holes : holesOf({main}, view.system)) spare(holes.box);
        for (const Vector_c& mark : marks) busy.push_back({mark.*axis, mark.*axis});
        for (const Cut_s& cut : cutsOf(main, view.system))
            if (cut.name != "s") spare(cut.box);
        if (const solids::Solid_t solid = plainSolid(main))  // its corners; a slope would get a step
            for (const solids::Edge_s& edge : solid->edges) {
                const Vector_c a = geometry::TransformPoint(system.toLocal, solid->vertices[edge.a]),
                               b = geometry::TransformPoint(system.toLocal, solid->vertices[edge.b]);
                // An edge along the axis only makes its two ends busy, one at an angle its whole
                // stretch: with a direction of 0.8 along the axis nothing is cut between its
                // corners, unless cut_skew_parts allows it.
                const bool slopes = std::abs(Normalised(b - a).*axis) < 1 - 1e-9 && !view.cut_skew_parts;
                if (slopes) busy.push_back(std::minmax(a.*axis, b.*axis));
                busy.insert(busy.end(), {{a.*axis, a.*axis}, {b.*axis, b.*axis}});
            }
        // The sweep below relies on rising starts.
        std::ranges::sort(busy);
        std::vector<drGap_s> gaps;
        const double kept = view.cut_min_dist / 4;  // beside what happens
        double reached = busy.front().second;
        for (const auto& [from, to] : busy) {
            // With cut_min_dist 200, kept is 50 and the free stretch must exceed 300. Between 1000
            // and 3000 the gap runs from 1050 to 2950.
            if (from - reached > view.cut_min_dist + 2 * kept) gaps.push_back({reached + kept, from - kept});
            // The maximum matters where a long stretch encloses a later, shorter one.
            reached = std::max(reached, to);
        }
        // What is left shall still look like the object: `slender` times as long as it is high or deep, so that its views agree.
        constexpr double slender = 5;
        const Vector_c size = view.box.max - view.box.min;
        const double across = std::max(axis == &Vector_c::x ? size.y : size.x, size.z);
        double left = last - first, out = 0;
        for (const drGap_s& gap : gaps) out += gap.to - gap.from;
        left -= out;
        // Take a length of 12000, 500 across, with gaps of 10000: 2000 would be left, 2500 are
        // wanted, so share is 500 / 10000 = 0.05 and a single gap shrinks by 250 at each end to
        // 9500. The whole length is the upper limit; there share is 1 and the gaps close.
        const double wanted = std::min(slender * across, left + out);
        const double share = out > 0 ? std::max(wanted - left, 0.0) / out : 0;  // of each gap that stays after all
        for (drGap_s& gap : gaps) {
            const double side = (gap.to - gap.from) * share / 2;
            gap.from += side;
            gap.to -= side;
        }
        // Done after the shrinking, so that the room beside each mark is measured from the final
        // gaps.
        for (const std::pair<double, double>& cut : cutByHand(view, axis)) gaps = leaveFree(gaps, cut, kept);
        // Shrinking and splitting can leave gaps that are too short or reversed; both go here.
        std::erase_if(gaps, [&](const drGap_s& gap) { return gap.to - gap.from < view.cut_min_dist; });
        return gaps;
    };
    // A cut_on of 2 shortens along x only, 3 along y only, other nonzero values along both.
    if (view.cut_on != 3) view.cuts_x = along(&Vector_c::x);
    if (view.cut_on != 2) view.cuts_y = along(&Vector_c::y);
}

}  // namespace drawings
