/*
 * Finds which links of a row still have concrete around them after their column has moved, and
 * cuts the row down to the longest unbroken run of those. LeaveOutLinks compares the row as drawn
 * in the former slab with the moved row in the present one, changes the moved row in place and
 * notes its id in one record shared by all calls. TakeCrampedLinks hands out that record and
 * empties it; ForgetCrampedLinks drops it unread.
 */
#include "corpa/objects/links_at_columns.h"

#include <algorithm>
#include <array>
#include <utility>

#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bars_at_openings.h"
#include "geometry/polygons.h"

namespace model::objects {

namespace {

CrampedLinks_s cramped;

bool holds(const Shapes_t& body, const Vector_c& p) {
    return std::ranges::any_of(body, [&p](const Shape_s& one) {
        const Vector_c at = one.ToLocal(p);
        return one.corners.empty() ? IsInside({one}, p, 0.1) : at.z > one.low.z && at.z < one.high.z && geometry::IsInPlan(at, one.corners);
    });
}

struct Concrete_s {
    const Shapes_t& slab;
    std::vector<const Shapes_t*> openings;

    bool Surrounds(const std::vector<Vector_c>& link, double cover) const {  // at half the depth: a recess is no opening
        const Shape_s& axes = slab[0];
        const std::array around{axes.x * cover, -axes.x * cover, axes.y * cover, -axes.y * cover};
        return std::ranges::all_of(link, [&](Vector_c p) {
            // Brings the point to the middle of the slab's depth: with low.z 0, high.z 200 and a
            // local z of 30 it goes up by 70.
            p += axes.z * ((axes.low.z + axes.high.z) / 2 - axes.ToLocal(p).z);
            return std::ranges::all_of(around, [&](const Vector_c& aside) {
                const auto isOpen = [&](const Shapes_t* opening) { return holds(*opening, p + aside); };
                return holds(slab, p + aside) && std::ranges::none_of(openings, isOpen);
            });
        });
    }
};

struct Run_s {
    size_t from = 0, to = 0;
    size_t Count() const { return to - from; }
};

Run_s longestRunIn(const Concrete_s& concrete, const std::vector<reinforcement::Bar_s>& links, double cover) {
    Run_s longest, run;
    for (size_t i = 0; i < links.size(); ++i) {
        // Links 1, 2 and 3 with room give from 1 and to 4, a count of 3. A link without room
        // starts an empty run behind itself. Of two equally long runs the first stays, since only
        // a longer one replaces it.
        if (concrete.Surrounds(links[i].points, cover))
            run.to = i + 1;
        else
            run = {i + 1, i + 1};
        if (run.Count() > longest.Count()) longest = run;
    }
    return longest;
}

void keepOnly(const Run_s& run, db_rebar_s& row, const std::vector<reinforcement::Bar_s>& links) {
    // Each end of the range moves by what is lost on its side. The run mustn't be empty, or
    // links[run.to - 1] would be the wrong link or none.
    const Vector_c start = links[run.from].points[0] - links.front().points[0], end = links[run.to - 1].points[0] - links.back().points[0];
    for (Vector_c& p : row.polygons[0].points) p += start;
    row.polygons[1].points[0] += start;
    row.polygons[1].points[1] += end;
    const int method = SpacingOf(row).method;
    if (method == reinforcement::Spacing_s::ByNumber) row.spacings = {double(run.Count())};
    // Between n links lie n - 1 distances: for from 1 and to 4 entries 1 and 2 stay. A list too
    // short for that is left as it is.
    if (method == reinforcement::Spacing_s::ByList && row.spacings.size() + 1 >= run.to)
        row.spacings = {row.spacings.begin() + long(run.from), row.spacings.begin() + long(run.to) - 1};
}

}  // namespace

bool LeaveOutLinks(db_rebar_s& moved, const db_rebar_s& drawn, const Change_s& slab, const std::vector<Change_s>& openings) {
    Concrete_s before{slab.before, {}}, now{slab.now, {}};
    for (const Change_s& opening : openings) {
        before.openings.push_back(&opening.before);
        now.openings.push_back(&opening.now);
    }
    const std::vector<reinforcement::Bar_s> were = MakeBars(drawn).longitudinal, links = MakeBars(moved).longitudinal;
    const auto hadAll = [&](double cover) { return longestRunIn(before, were, cover).Count() == were.size(); };
    // Offsets of 30 and 25 and a diameter of 10 ask for 35 around the axis. If the drawn row
    // didn't have that everywhere, only the axis itself has to lie in concrete.
    const double ownCover = drawn.onPlaneOffsets.empty() ? 0 : std::max(std::ranges::max(drawn.onPlaneOffsets), 0.0),
                 usual = ownCover + BarDiameter(drawn.grade, drawn.size) / 2, cover = hadAll(usual) ? usual : 0;
    if (!hadAll(cover)) return true;  // they were drawn so
    const Run_s run = longestRunIn(now, links, cover);
    if (run.Count() == links.size()) {
        cramped.left.erase(drawn.id);
        return true;
    }
    const bool isRow = !LastOfRow(moved).empty();
    (isRow && run.Count() > 0 ? cramped.fewer : cramped.left).insert(drawn.id);
    if (!isRow || run.Count() == 0) return false;
    keepOnly(run, moved, links);
    return true;
}

CrampedLinks_s TakeCrampedLinks() {
    CrampedLinks_s taken = std::exchange(cramped, {});
    const auto isGone = [](int id) { return !read<db_rebar_s>(id); };
    std::erase_if(taken.fewer, isGone);
    // A row noted as both is told only as having fewer links.
    std::erase_if(taken.left, [&](int id) { return isGone(id) || taken.fewer.contains(id); });
    return taken;
}

void ForgetCrampedLinks() { cramped = {}; }

}  // namespace model::objects
