/*
 * Carries along what lies on magnetic planes and lines once these have moved. Drag pairs each
 * former record with its present one as a Slide_s, gathers parallel planes into one step, and lets
 * every step find its parts before the first of them moves anything. A step then moves parts whole
 * or drags single points, and follow gives the new place of a point. Last, dragBound shifts what
 * hangs on a plane by a distance, magnetic or not. The records must already be changed when Drag
 * is called.
 */
#include "corpa/objects/magnets.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <span>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/parts_of_grids.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/rules.h"
#include "corpa/records/assembly.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double Endless = 1e9;

struct Magnet_s {
    // A line uses the first two only, a plane all three.
    std::array<Vector_c, 3> p;
    bool line = false, on = false;
    double reach = 0;          // beyond the grid, or beyond the ends of a line
    geometry::Extrema_c area;  // empty: without limits
};

// The grid is read as it is now, even for a former record. The caller gives the area that it had
// before, and the lines of today widen that.
Magnet_s magnetOf(const store::Record_s& record, const geometry::Extrema_c& formerArea = {}) {
    Magnet_s magnet;
    if (const auto* plane = dynamic_cast<const db_plane_s*>(&record)) {
        magnet = {plane->p, false, plane->magnetic != 0, plane->magneticExtension, formerArea};
        if (const db_grid_s* grid = read<db_grid_s>(plane->grid))
            for (const GridLine_s& line : LinesOf(*grid)) {
                magnet.area.Add(line.a);
                magnet.area.Add(line.b);
            }
    } else if (const auto* line = dynamic_cast<const db_construction_s*>(&record)) {
        magnet = {line->p, true, line->magnetic != 0 && record.type == DB_LINE, 0, {}};
        magnet.area.Add(line->p[0]);
        magnet.area.Add(line->p[1]);
    }
    magnet.area.Grow(magnet.reach + 1);
    const Vector_c across = Normalised(Cross(magnet.p[1] - magnet.p[0], magnet.p[2] - magnet.p[0]));
    // A plane whose normal has no share in z stands upright.
    const bool isUpright = !magnet.line && std::abs(across.z) < 1e-9;
    // An area that is still empty has no limits anyway and must stay empty, as holds and Area test
    // for that.
    if (isUpright && !magnet.area.IsEmpty()) {  // what stands on a line of the plan goes with it above and below the levels, too
        magnet.area.min.z = -Endless;
        magnet.area.max.z = Endless;
    }
    return magnet;
}

// Takes the line or plane as endless; limits are left to holds.
bool liesOn(const Magnet_s& magnet, const Vector_c& p) {
    const Vector_c x = Normalised(magnet.p[1] - magnet.p[0]), out = p - magnet.p[0];
    if (magnet.line) return geometry::Length(out - x * Dot(out, x)) < PointTolerance;
    return std::abs(Dot(out, Normalised(Cross(x, magnet.p[2] - magnet.p[0])))) < PointTolerance;
}

// One point within the area is enough for all that lie on the magnet: a beam that ends beyond the last line stays straight.
bool holds(const Magnet_s& magnet, const std::vector<Vector_c>& points) {
    geometry::Extrema_c held;
    for (const Vector_c& p : points)
        if (liesOn(magnet, p)) held.Add(p);
    // Compares the box around all points that lie on the magnet with its area, not each point by
    // itself.
    return !held.IsEmpty() && (magnet.area.IsEmpty() || magnet.area.Overlaps(held));
}

// Points slide with the magnet, but not along it.
Vector_c follow(const Magnet_s& before, const Magnet_s& after, const Vector_c& p) {
    const Vector_c x0 = Normalised(before.p[1] - before.p[0]), x1 = Normalised(after.p[1] - after.p[0]), by = after.p[0] - before.p[0];
    // 1 if the second end has stayed, otherwise 0.
    const int pivot = before.p[1] == after.p[1];  // a line turns about the end that stays
    // A line that keeps its direction moves points only by the share across it. One that turns
    // keeps their distance from the pivot: if the end at 1000, 0 goes to 0, 1000 about the origin,
    // a point at 400, 0 comes to 0, 400.
    if (before.line) return Distance(x0, x1) < 1e-9 ? p + by - x0 * Dot(by, x0) : after.p[pivot] + x1 * Dot(p - before.p[pivot], x0);
    const Vector_c n0 = Normalised(Cross(x0, before.p[2] - before.p[0])), n1 = Normalised(Cross(x1, after.p[2] - after.p[0]));
    // A plane that stays parallel moves points along its normal only: if the plane x = 0 goes by
    // 300, 50, 0, they go by 300 in x.
    if (Distance(n0, n1) < 1e-9) return p + n0 * Dot(by, n0);
    // A tilted plane takes its points along as if they were fixed in its own system.
    return geometry::TransformPoint(FromTo(SystemThrough(before.p.data()), SystemThrough(after.p.data())), p);
}

struct Slide_s {
    Magnet_s from, to;
    Vector_c Normal() const { return Normalised(Cross(from.p[1] - from.p[0], from.p[2] - from.p[0])); }
    // True if the magnet has only been stretched or shifted within itself. Its own points then
    // stay where they are under follow, and so would all others that lie on it.
    bool IsAlongItself() const {
        return std::ranges::all_of(std::span(from.p).first(from.line ? 2 : 3),
                                   [this](const Vector_c& p) { return Distance(follow(from, to, p), p) < 1e-9; });
    }
};

// The outer one stands for a step of the move. Those in held are cut down to the slides that one
// object lies on, and serve just to place its points.
class Slides_c {  // of lines that never cross, so that no point lies on two of them
public:
    explicit Slides_c(std::vector<Slide_s> all) : all(std::move(all)) {}

    // Lines always get a step of their own. For planes a comparison with the first is enough, as
    // all that were added are parallel to that.
    bool TakesToo(const Slide_s& other) const {
        return !other.from.line && !all[0].from.line && geometry::Length(Cross(all[0].Normal(), other.Normal())) < 1e-9;
    }
    void Add(const Slide_s& other) { all.push_back(other); }

    // Parts and loads whose ends or corners lie there. Their own box finds them: the definition points stand in no search.
    void Find(const std::unordered_set<int>& moving) {
        std::unordered_set<int> known;
        for (const int there : Model_i::Get()->ObjectsInBox(Area())) {
            const int id = BearerOf(there);
            // What is moving already would go twice. Several finds can lead to the same bearer, so
            // known lets each through once.
            if (!id || moving.contains(there) || moving.contains(id) || !known.insert(id).second) continue;
            const std::vector<Vector_c> points = PointsThatLie(id);
            std::vector<Slide_s> under;
            std::ranges::copy_if(all, std::back_inserter(under), [&](const Slide_s& slide) { return holds(slide.from, points); });
            if (!under.empty()) held.emplace_back(id, Slides_c(std::move(under)));
        }
    }

    void Drag(const std::unordered_set<int>& moving) const {
        std::vector<std::pair<Vector_c, Ids_t>> whole;
        // Keeps the points as they were before the whole parts move, so that the last loop can
        // tell whether one has gone along with them. The reference is into held, which doesn't
        // change meanwhile.
        struct Reshaped_s {
            int id;
            std::vector<Vector_c> points;
            const Slides_c& under;
        };
        std::vector<Reshaped_s> reshaped;
        for (const auto& [id, under] : held) {
            // Read again here and not kept from Find, since an earlier step may have moved them.
            const std::vector<Vector_c> points = PointsThatLie(id);
            if (points.empty()) continue;  // it has gone with an earlier step
            const Vector_c by = under.Place(points[0]) - points[0];
            // A part may go whole only if all its points make the same move. With both ends on a
            // plane that goes by 300 it is shifted; with one end on a plane that stays, the ends
            // go by 300 and 0 and it is reshaped.
            const auto isShifted = [&](const Vector_c& p) { return Distance(under.Place(p), p + by) < PointTolerance; };
            if (!CanMoveWhole(id, moving) || !std::ranges::all_of(points, isShifted)) {
                reshaped.push_back({id, points, under});
            } else if (geometry::Length(by) > 1e-9) {
                // Parts with the same shift are gathered, so that one call moves them together.
                const auto alike = std::ranges::find_if(whole, [&](const auto& one) { return Distance(one.first, by) < 1e-6; });
                (alike == whole.end() ? whole.emplace_back(by, Ids_t()) : *alike).second.push_back(id);
            }
        }
        for (auto& [by, ids] : whole) {
            // Asked before the move and added to the same call, so that what is fastened keeps its
            // place against its main part.
            const Ids_t fastened = FastenedTo(ids, moving);
            ids.insert(ids.end(), fastened.begin(), fastened.end());
            // The shift is measured in global coordinates, so no other system may be current
            // during the move.
            const geometry::SystemScope global{geoTransformation_t()};
            Model_i::Get()->MoveObjects(ids, by);
        }
        for (const auto& [id, points, under] : reshaped)
            if (PointsThatLie(id) == points)
                DragPoints(
                    id, [&](const Vector_c& p) { return under.Place(p); }, moving);  // else it went along
    }

private:
    // What is welded or bolted to them in the workshop and lies on no line itself. A truss of which one member changes its length stays as
    // it is for the rest.
    Ids_t FastenedTo(const Ids_t& parts, const std::unordered_set<int>& moving) const {
        std::unordered_set<int> onLines;
        for (const auto& [id, under] : held) onLines.insert(id);
        const std::unordered_set<int> whole(parts.begin(), parts.end());
        Ids_t fastened;
        for (const int id : parts) {
            const db_part_s* part = read<db_part_s>(id);  // none: a component
            const db_assembly_s* assembly = part ? read<db_assembly_s>(part->assembly) : nullptr;
            // Only the main part of an assembly takes the others with it. A lesser member that
            // lies on the line goes alone.
            if (!assembly || assembly->mainObject != id) continue;
            Ids_t members = MembersOf(assembly->id);
            // Members with a father are left out, as are those that move in this call already and
            // would be in it twice.
            std::erase_if(members, [&](int member) { return typeOf(member) != DB_PART || find(member)->father || whole.contains(member); });
            // One member that lies on a line or moves by itself is enough, and none of the others
            // are taken along.
            if (std::ranges::any_of(members, [&](int member) { return onLines.contains(member) || moving.contains(member); })) continue;
            fastened.insert(fastened.end(), members.begin(), members.end());
        }
        return fastened;
    }

    geometry::Extrema_c Area() const {
        geometry::Extrema_c area;
        for (const Slide_s& slide : all) {
            // One magnet without limits makes the whole search endless.
            if (slide.from.area.IsEmpty()) return {{-Endless, -Endless, -Endless}, {Endless, Endless, Endless}};
            area.Add(slide.from.area.min);
            area.Add(slide.from.area.max);
        }
        return area;
    }

    // A point that lies on none of them stays. As the planes of a step are parallel, the first
    // that fits is the one.
    Vector_c Place(const Vector_c& p) const {
        const auto under = std::ranges::find_if(all, [&](const Slide_s& slide) { return liesOn(slide.from, p); });
        return under == all.end() ? p : follow(under->from, under->to, p);
    }

    std::vector<Slide_s> all;
    std::vector<std::pair<int, Slides_c>> held;  // each with those that it lies on
};

// What is bound to it by a distance.
void dragBound(int id, const Slide_s& slide, const std::unordered_set<int>& moving) {
    for (const int bond : db().Referrers(id, DB_DISTANCE)) {
        const db_distance_s* distance = read<db_distance_s>(bond);
        // What moves by itself gets no second shift.
        if (!distance || distance->kind != 0 || distance->plane != id || moving.contains(distance->object)) continue;
        // Only the share along the direction of the distance counts: a plane that goes by 300, 50,
        // 0 takes what is bound in x along by 300.
        const Vector_c direction = Normalised(distance->direction), by = direction * Dot(slide.to.p[0] - slide.from.p[0], direction);
        if (geometry::Length(by) < 1e-9) continue;
        const geometry::SystemScope global{geoTransformation_t()};
        // With a sub-object, that one alone is moved and not the whole object.
        if (distance->subObject)
            Model_i::Get()->MoveSubObject(distance->object, distance->subObject, 0, by);
        else
            Model_i::Get()->MoveObjects({distance->object}, by);
    }
}

std::unordered_set<int>& leftBehind() {
    static std::unordered_set<int> ids;
    return ids;
}

}  // namespace

// Gathers over several calls, each id once, until TakeLeftBehind hands them over and starts again
// with none.
void LeaveBehind(const Ids_t& ids) { leftBehind().insert(ids.begin(), ids.end()); }
std::unordered_set<int> TakeLeftBehind() { return std::exchange(leftBehind(), {}); }

void Drag(const std::vector<std::shared_ptr<const store::Record_s>>& before, const std::unordered_set<int>& moving,
          const geometry::Extrema_c& formerArea) {
    std::vector<Slides_c> steps;
    std::vector<std::pair<int, Slide_s>> slides;
    for (const std::shared_ptr<const store::Record_s>& magnet : before) {
        // Each magnet must still be in the model, as its present record is read here. The former
        // area goes to the first state only, because the search and holds look at no other.
        const Slide_s slide{magnetOf(*magnet, formerArea), magnetOf(*find(magnet->id)->record)};
        if (slide.IsAlongItself()) continue;
        // Noted before the test for magnetism, since distances bind to a plane that is not
        // magnetic as well.
        slides.emplace_back(magnet->id, slide);
        if (!slide.from.on) continue;
        const auto step = std::ranges::find_if(steps, [&](const Slides_c& one) { return one.TakesToo(slide); });
        if (step == steps.end())
            steps.emplace_back(std::vector{slide});
        else
            step->Add(slide);
    }
    // All steps search while everything still stands in its old place. A column at 0, 0 is thus
    // found by x = 0 and by y = 0; if these go by 300 and 200, it comes to 300, 0 and then to 300,
    // 200.
    for (Slides_c& step : steps) step.Find(moving);
    // Where lines of both directions move, what lies on their crossings goes first with the one and then with the other.
    for (size_t i = 0; i < steps.size(); ++i) {
        if (i) Settle();
        steps[i].Drag(moving);
    }
    for (const auto& [id, slide] : slides) dragBound(id, slide, moving);
}

}  // namespace model::objects
