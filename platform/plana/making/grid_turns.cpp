/*
 * Finds by what turn and shift a grid has moved since a view was drawn, by comparing the stored
 * grid lines with the planes now in the model. For a plan, GridTurns_c gathers the lines grid by
 * grid, and turnOf reduces them to one turn about a crossing, or to none, and then their ways
 * count as standing. For an elevation, turnWithLine takes the movement from the lines that cross
 * it and hands it to turnInModel. Both read the stored lines as the old state, so they must run
 * before these are replaced.
 */
#include "plana/making/grid_turns.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <optional>

#include "corpa/objects/movement.h"
#include "corpa/records/grid.h"
#include "geometry/matrix_math.h"
#include "plana/making/cut_views.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Cross;
using geometry::Dot;

namespace drawings {

namespace {

// Limit for the sine between two ways of length 1; opposite ways pass as parallel too.
constexpr double sameWay = 1e-4;

bool areParallel(const Vector_c& a, const Vector_c& b) { return std::abs(Cross(a, b).z) < sameWay; }

struct Line_s {
    Vector_c on, way;
    bool Holds(const Vector_c& p) const { return std::abs(Cross(way, p - on).z) < 1; }
};

struct Both_s {  // of one line
    Line_s before, now;
};

std::optional<Line_s> lineNow(int planeId, const geoTransformation_t& system) {
    const auto* plane = model().Get<db_plane_s>(planeId);
    if (!plane || !plane->grid) return {};
    const Vector_c normal = geometry::TransformDirection(system.toLocal, Cross(plane->p[1] - plane->p[0], plane->p[2] - plane->p[0]));
    const Vector_c on = geometry::TransformPoint(system.toLocal, plane->p[0]);
    return Line_s{{on.x, on.y, 0}, geometry::Normalised(Vector_c{-normal.y, normal.x, 0})};
}

// Divides by the sine between the ways, so callers rule out parallel lines first. From (0,0) along
// (1,0) and through (5,3) along (0,1) the factor is 5 / 1, the point (5,0).
Vector_c crossing(const Line_s& a, const Line_s& b) { return a.on + a.way * (Cross(b.on - a.on, b.way).z / Cross(a.way, b.way).z); }

// None: it stands, or its lines have gone different ways.
std::optional<GridTurn_s> turnOf(const std::vector<Both_s>& lines) {
    const Both_s& first = lines.front();
    const auto isAcross = [&first](const Both_s& line) { return !areParallel(line.before.way, first.before.way); };
    const auto across = std::ranges::find_if(lines, isAcross);
    if (across == lines.end() || areParallel(first.now.way, across->now.way)) return {};
    GridTurn_s turn;
    turn.before = crossing(first.before, across->before);
    turn.now = crossing(first.now, across->now);
    // Stays within a quarter turn to either side, because the sign of a line's way means nothing.
    turn.angle = std::atan(Cross(first.before.way, first.now.way).z / Dot(first.before.way, first.now.way));
    for (const Both_s& line : lines) turn.ways.push_back(line.before.way);
    const auto isTurned = [&turn](const Both_s& line) { return areParallel(turn.Of(line.before.way), line.now.way); };
    if (std::abs(turn.angle) < sameWay || !std::ranges::all_of(lines, isTurned)) return {};
    GridTurn_s further = turn;  // a line looks the same from its other end
    further.angle = std::remainder(turn.angle + std::numbers::pi, 2 * std::numbers::pi);
    // Both candidates bring the first two crossing lines into place, so the others decide; on a
    // tie the smaller turn stays. A grid turned by 210 degrees gives 30 above and -150 as the
    // further one.
    const auto inPlace = [&lines](const GridTurn_s& by) {
        return std::ranges::count_if(lines, [&by](const Both_s& line) { return line.now.Holds(by.Place(line.before.on)); });
    };
    return inPlace(further) > inPlace(turn) ? further : turn;
}

}  // namespace

Vector_c GridTurn_s::Of(const Vector_c& way) const {
    const double c = std::cos(angle), s = std::sin(angle);
    return {way.x * c - way.y * s, way.x * s + way.y * c, way.z};
}

bool GridTurn_s::Explains(const Vector_c& was, const Vector_c& is) const {
    const Vector_c from = geometry::Normalised(was), to = geometry::Normalised(is);
    // The tolerance shrinks with the change: at 30 degrees the ways lie 0.52 apart, which allows
    // 0.052, some 3 degrees. A way that has not changed is never explained.
    return geometry::Distance(Of(from), to) < 0.1 * geometry::Distance(from, to);
}

GridTurns_c::GridTurns_c(const drView_s& plan) {
    if (plan.part_id || !plan.curve.empty() || !isFromAbove(plan)) return;
    const geoTransformation_t system = systemOf(plan.system);
    std::map<int, std::vector<Both_s>> grids;
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, plan.world)) {
        const auto* drawn = state().current->store.Get<drGridLine_s>(id);
        const auto now = drawn ? lineNow(drawn->model, system) : std::nullopt;
        if (!now || drawn->points[0] == drawn->points[1]) continue;
        const Line_s before{drawn->points[0], geometry::Normalised(drawn->points[1] - drawn->points[0])};
        grids[model().Get<db_plane_s>(drawn->model)->grid].push_back({before, *now});
    }
    for (const auto& [grid, lines] : grids) {
        if (const auto turn = turnOf(lines))
            turns.push_back(*turn);
        else
            for (const Both_s& line : lines) standing.push_back(line.before.way);
    }
}

const GridTurn_s* GridTurns_c::Of(const Vector_c& way) const {
    const auto runsSo = [&way](const Vector_c& line) { return areParallel(line, way); };
    // One line that stands and runs this way is enough for null: the way alone does not tell which
    // grid a thing follows.
    if (std::ranges::any_of(standing, runsSo)) return nullptr;
    const auto turn = std::ranges::find_if(turns, [&runsSo](const GridTurn_s& one) { return std::ranges::any_of(one.ways, runsSo); });
    return turn == turns.end() ? nullptr : &*turn;
}

void turnWithLine(int viewId, const GridLine_s& line) {
    const drView_s view = *state().current->ViewById(viewId);
    const geoMatrix4x3_t toGlobal = systemOf(view.system).toGlobal;
    const Vector_c up{0, 0, 1}, along = geometry::Normalised(line.b - line.a), was = geometry::TransformDirection(toGlobal, {1, 0, 0});
    struct Crossing_s {
        Vector_c before, now;
    };
    std::vector<Crossing_s> crossings;  // with the lines across it, as they are drawn and in the model
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        const auto* drawn = state().current->store.Get<drGridLine_s>(id);
        const auto now = drawn && std::abs(drawn->points[0].x - drawn->points[1].x) < 1 ? lineNow(drawn->model, {}) : std::nullopt;
        if (!now || areParallel(now->way, along)) continue;
        crossings.push_back({geometry::TransformPoint(toGlobal, {drawn->points[0].x, 0, 0}), crossing({line.a, along}, *now)});
    }
    if (crossings.empty()) {
        // With no line across it, the view's origin goes to the nearest point of the line.
        const Vector_c origin = toGlobal.t;
        crossings.push_back({origin, line.a + along * Dot(origin - line.a, along)});
    }
    const auto [first, last] = std::pair(crossings.front(), crossings.back());
    // Negative if the crossings now follow each other the other way round along the line. Drawn at
    // 0 and 6000 and now at 8000 and 2000, they give 6000 * -6000, so the way is reversed. A
    // single crossing gives 0, and then the smaller turn is taken.
    const double order = Dot(last.before - first.before, was) * Dot(last.now - first.now, along);
    const Vector_c is = (std::abs(order) > 1 ? order : Dot(was, along)) < 0 ? -along : along;
    const double angle = std::atan2(Cross(was, is).z, Dot(was, is));
    const Vector_c way = first.now - first.before;
    // The turn leaves first.before where it is, so the shift brings it onto first.now; z is left
    // out, which keeps the view's height.
    turnInModel(viewId, geometry::After(model::objects::Translation({way.x, way.y, 0}), model::objects::Rotation(first.before, up, angle)));
}

}  // namespace drawings
