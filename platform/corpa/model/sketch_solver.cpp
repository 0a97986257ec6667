/*
 * Moves the points of a sketch until its constraints hold, computes its dimensions from formulas,
 * and strings its visible items together into closed contours. Everything reads points through
 * `sketchHandle`, so that lines, arcs, circles and position lines can be tied to each other alike.
 * `isSketchItemSound` is the gate: the other functions look items up and index their points
 * without asking again. `evaluateDimensions` only writes values; it takes a later `solveSketch` to
 * make the geometry follow them.
 */
#include "corpa/model/sketch_solver.h"

#include <Eigen/Dense>
#include <algorithm>
#include <cmath>
#include <set>

#include "corpa/model/sketches.h"
#include "expression/expression.h"
#include "geometry/vector_math.h"

namespace model {

namespace {

// The first is the largest error left in a solved constraint, the second the distance below which
// two points count as one. Solved corners therefore meet well within what the contours ask for.
constexpr double accuracy = 1e-6, touching = 1e-3;  // mm
constexpr double degree = 3.14159265358979323846 / 180;

Vector_c flat(const Vector_c& p) { return {p.x, p.y, 0}; }
double cross(const Vector_c& a, const Vector_c& b) { return a.x * b.y - a.y * b.x; }

// The centre of the circle through three points, worked out relative to a. For (0, 0), (2, 0) and
// (1, 1), d is 4, uu 4 and vv 2, which gives (1, 0). Three points in a line have no such circle;
// the middle of a and b stands in, so that nothing is divided by zero.
Vector_c centreOfArc(const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    const Vector_c u = b - a, v = c - a;
    const double d = 2 * cross(u, v), uu = geometry::Dot(u, u), vv = geometry::Dot(v, v);
    if (std::fabs(d) < 1e-12) return (a + b) * 0.5;
    return a + Vector_c{(v.y * uu - u.y * vv) / d, (u.x * vv - v.x * uu) / d, 0};
}

size_t pointsOf(int kind) {
    switch (kind) {
        case SKETCH_LINE:
        case SKETCH_CIRCLE: return 2;
        case SKETCH_ARC: return 3;
        case SKETCH_POSITION_X:
        case SKETCH_POSITION_Y: return 1;
        default: return 0;
    }
}

// The two points that a constraint is about: handles of two items, or the ends of one.
std::pair<Vector_c, Vector_c> ends(const db_sketch_item_s& constraint, const SketchItems_t& items) {
    const db_sketch_item_s& first = items.at(constraint.items[0]);
    if (constraint.items.size() == 1) return {sketchHandle(first, 0), sketchHandle(first, 1)};
    const db_sketch_item_s& second = items.at(constraint.items[1]);
    // A constraint may have fewer handles than items; those left out mean the start.
    const auto handle = [&](size_t i) { return i < constraint.handles.size() ? constraint.handles[i] : 0; };
    std::pair<Vector_c, Vector_c> points{sketchHandle(first, handle(0)), sketchHandle(second, handle(1))};
    // Taking over the other point's y leaves only the distance in x: from a position line at x = 0
    // to the point (30, 40) it is 30, not 50.
    if (first.kind == SKETCH_POSITION_X || second.kind == SKETCH_POSITION_X)
        points.first.y = points.second.y;  // such a plane is everywhere
    if (first.kind == SKETCH_POSITION_Y || second.kind == SKETCH_POSITION_Y) points.first.x = points.second.x;
    return points;
}

Vector_c direction(int item, const SketchItems_t& items) { return sketchHandle(items.at(item), 1) - sketchHandle(items.at(item), 0); }
double radius(const db_sketch_item_s& item) { return geometry::Length(sketchHandle(item, 0) - sketchHandle(item, 2)); }
double angleBetween(const db_sketch_item_s& constraint, const SketchItems_t& items) {  // signed, radians
    const Vector_c a = sketchLeg(constraint, 0, items), b = sketchLeg(constraint, 1, items);
    return std::atan2(cross(a, b), geometry::Dot(a, b));
}

// Lists the coordinates of all geometry as unknowns and the remaining items as equations, then
// solves them together by repeated linear steps. It holds raw pointers into the points of `items`,
// so while it lives no item may be added or removed and no vector of points may be reallocated.
class Equations_c {
public:
    explicit Equations_c(SketchItems_t& items, int held) : items(items) {
        for (auto& [id, item] : items) {
            for (size_t i = 0; i < pointsOf(item.kind); ++i)
                for (double Vector_c::*const axis : {&Vector_c::x, &Vector_c::y}) {
                    const bool isCentre = item.kind == SKETCH_CIRCLE && i == 0;  // takes its circle along, and stays when that grows
                    // The mobility weighs both the slope and the step, so it counts squared: if a
                    // held point and a free one must close a gap of 10 mm, the held one moves
                    // about 0.001 mm and the other the rest.
                    unknowns.push_back({&(item.points[i].*axis), isCentre ? &(item.points[1].*axis) : nullptr, id == held ? 0.01 : 1});
                }
            if (pointsOf(item.kind)) continue;
            constraints.push_back(&item);
            sides.push_back(SideOf(item));
        }
    }

    // Each round solves the linearised equations and takes as much of that step as makes the
    // errors smaller. The decomposition also copes with redundant constraints and with too few of
    // them, where a plain inverse would not exist. Without constraints the loop is skipped and the
    // result is true; 100 rounds without success give false.
    bool Solve() {
        Eigen::VectorXd wrong = Errors();
        for (int step = 0; step < 100 && wrong.size(); ++step) {
            if (wrong.cwiseAbs().maxCoeff() < accuracy) return true;
            const Eigen::VectorXd move = Slopes(wrong).completeOrthogonalDecomposition().solve(-wrong);  // the shortest of all that help
            const SketchItems_t before = items;
            double part = 1;
            Eigen::VectorXd now;
            // Tries the full step, then half, a quarter and so on down to 1/512. If even that does
            // not reduce the errors, as happens when constraints contradict each other, the search
            // is given up.
            for (; part > 1e-3; part /= 2) {
                // Each try starts from the same points. They are copied into the existing vectors
                // because the unknowns point there.
                for (auto& [id, item] : items) std::ranges::copy(before.at(id).points, item.points.begin());
                for (size_t i = 0; i < unknowns.size(); ++i)
                    unknowns[i].Move(part * unknowns[i].mobility * move[static_cast<Eigen::Index>(i)]);
                now = Errors();
                if (now.norm() < wrong.norm()) break;
            }
            if (part <= 1e-3) return false;
            wrong = now;
        }
        return !wrong.size();
    }

private:
    struct Unknown_s {
        double *value, *follower;  // the second may be null
        double mobility;

        void Move(double by) const {
            *value += by;
            if (follower) *follower += by;
        }
    };

    // On which side a distance or angle is laid off: where it is now.
    double SideOf(const db_sketch_item_s& c) const {
        // Dimensions have no sign, so the side is noted before anything moves. If b lies 50 to the
        // left of a and the value becomes 80, the goal is -80, and the sketch does not flip over.
        // Zero counts as positive.
        double now = 1;
        if (c.kind == SKETCH_HORIZONTAL_DISTANCE || c.kind == SKETCH_VERTICAL_DISTANCE) {
            const auto [a, b] = ends(c, items);
            now = c.kind == SKETCH_HORIZONTAL_DISTANCE ? b.x - a.x : b.y - a.y;
        }
        if (c.kind == SKETCH_ANGLE) now = angleBetween(c, items);
        return now < 0 ? -1 : 1;
    }

    // The number and order of the entries must stay the same from call to call, since `Slopes`
    // subtracts one result from another.
    Eigen::VectorXd Errors() const {  // in mm
        std::vector<double> all;
        for (size_t i = 0; i < constraints.size(); ++i) Append(*constraints[i], sides[i], all);
        return Eigen::Map<Eigen::VectorXd>(all.data(), static_cast<Eigen::Index>(all.size()));
    }

    void Append(const db_sketch_item_s& c, double side, std::vector<double>& all) const {
        switch (c.kind) {
            case SKETCH_PARALLEL:
                // With only the first direction normalised, this is how far the second line strays
                // sideways over its length, in mm like the other errors.
                all.push_back(cross(geometry::Normalised(direction(c.items[0], items)), direction(c.items[1], items)));
                break;
            case SKETCH_PERPENDICULAR:
                all.push_back(geometry::Dot(geometry::Normalised(direction(c.items[0], items)), direction(c.items[1], items)));
                break;
            case SKETCH_RADIUS: all.push_back(radius(items.at(c.items[0])) - c.value); break;
            case SKETCH_ANGLE: {
                // The remainder takes the short way round: at -175° with 170° wanted, the
                // difference is -345°, which becomes 15°. Times the length of the second line it
                // turns into mm.
                const double difference = std::remainder(angleBetween(c, items) - side * c.value * degree, 360 * degree);
                all.push_back(difference * geometry::Length(direction(c.items[1], items)));
                break;
            }
            case SKETCH_FIXED: {
                const db_sketch_item_s& item = items.at(c.items[0]);
                for (size_t i = 0; i < std::min(pointsOf(item.kind), c.points.size()); ++i) {  // of a damaged one what there is
                    all.push_back(item.points[i].x - c.points[i].x);
                    all.push_back(item.points[i].y - c.points[i].y);
                }
                break;
            }
            default: {
                const auto [a, b] = ends(c, items);
                const Vector_c d = b - a;
                // A chamfer ties its two ends together like a coincidence; the corner itself is
                // cut only in the outlines.
                const bool meet = c.kind == SKETCH_COINCIDENT || c.kind == SKETCH_CHAMFER;
                if (meet || c.kind == SKETCH_VERTICAL) all.push_back(d.x);
                if (meet || c.kind == SKETCH_HORIZONTAL) all.push_back(d.y);
                if (c.kind == SKETCH_DISTANCE) all.push_back(geometry::Length(d) - c.value);
                if (c.kind == SKETCH_HORIZONTAL_DISTANCE) all.push_back(d.x - side * c.value);
                if (c.kind == SKETCH_VERTICAL_DISTANCE) all.push_back(d.y - side * c.value);
            }
        }
    }

    // Shifts one unknown at a time by a little and sees how the errors change. The old values are
    // written back rather than subtracted again, so that no rounding piles up in the points.
    Eigen::MatrixXd Slopes(const Eigen::VectorXd& errors) const {
        constexpr double little = 1e-5;
        Eigen::MatrixXd slopes(errors.size(), static_cast<Eigen::Index>(unknowns.size()));
        for (size_t i = 0; i < unknowns.size(); ++i) {
            const Unknown_s& unknown = unknowns[i];
            const double value = *unknown.value, following = unknown.follower ? *unknown.follower : 0;
            unknown.Move(little);
            slopes.col(static_cast<Eigen::Index>(i)) = (Errors() - errors) * (unknown.mobility / little);
            *unknown.value = value;
            if (unknown.follower) *unknown.follower = following;
        }
        return slopes;
    }

    SketchItems_t& items;
    std::vector<Unknown_s> unknowns;
    std::vector<double> sides;
    std::vector<const db_sketch_item_s*> constraints;
};

// Looks up names for the formulas, and evaluates a dimension when another first asks for it. `Get`
// and `ValueOf` call each other through the expression, and finished results stay in `values`.
// Those given from outside are there from the start and so win over formulas.
struct Dimensions_s : expression::Names_i {
    std::optional<expression::Value_t> Get(const std::string& name) override {
        if (const auto known = values.find(name); known != values.end()) return known->second;
        const auto item = formulas.find(name);
        if (item == formulas.end()) return {};
        constexpr size_t longestChain = 150;  // each link of it takes some of the stack
        // `running` has the names whose evaluation has begun but not ended. If A is B + 1 and B is
        // A + 1, asking for A leads to B and back to A, which cannot be inserted twice. The 0 only
        // lets the evaluation end; `circle` tells that it failed.
        if (running.size() == longestChain || !running.insert(name).second) {
            circle = true;
            return 0.0;
        }
        const double value = ValueOf(*item->second);
        running.erase(name);
        return values[name] = value;
    }
    double ValueOf(const db_sketch_item_s& item) {
        const std::string_view formula = item.formula;
        const auto parsed = expression::Expression_c::Parse(formula.substr(formula.starts_with('=') ? 1 : 0), nullptr, expression::Degrees);
        std::string unknown;
        // Without a formula, or with one that cannot be parsed, the stored value stands.
        const double value = !formula.empty() && parsed ? expression::Number(parsed->Evaluate(this, &unknown)) : item.value;
        return unknown.empty() ? value : item.value;  // it spoke of a line that was deleted
    }
    std::map<std::string, double> values;
    std::map<std::string, const db_sketch_item_s*> formulas;
    std::set<std::string> running;
    bool circle = false;
};

}  // namespace

bool isSketchGeometry(int kind) { return pointsOf(kind) > 0; }

bool isSketchDimension(int kind) {
    return kind == SKETCH_DISTANCE || kind == SKETCH_HORIZONTAL_DISTANCE || kind == SKETCH_VERTICAL_DISTANCE || kind == SKETCH_RADIUS ||
           kind == SKETCH_ANGLE;
}

// Handles that a kind lacks fall back on a point that it has: on a circle 0 and 1 both give the
// point on it, and a position line has the same point for all. The result is flat whatever z was
// stored.
Vector_c sketchHandle(const db_sketch_item_s& item, int handle) {
    const auto point = [&](size_t i) { return flat(item.points[i]); };
    switch (item.kind) {
        case SKETCH_ARC: return handle == 2 ? centreOfArc(point(0), point(1), point(2)) : point(handle == 1);
        case SKETCH_CIRCLE: return point(handle != 2);
        case SKETCH_POSITION_X:
        case SKETCH_POSITION_Y: return point(0);
        default: return point(handle == 1);
    }
}

bool isSketchItemSound(const db_sketch_item_s& item, const SketchItems_t& items) {
    if (isSketchGeometry(item.kind)) {
        if (item.points.size() < pointsOf(item.kind)) return false;
        return item.points.size() < 2 || geometry::Length(flat(item.points[1]) - flat(item.points[0])) > touching;
    }
    const auto kindOf = [&](size_t i) {
        const auto found = items.find(item.items[i]);
        return found == items.end() ? 0 : found->second.kind;
    };
    for (size_t i = 0; i < item.items.size(); ++i)
        if (!isSketchGeometry(kindOf(i))) return false;
    switch (item.kind) {
        case SKETCH_PARALLEL:
        case SKETCH_PERPENDICULAR:
        case SKETCH_ANGLE:
            // The size is tested first because `kindOf` indexes the items unchecked. An angle of a
            // line with itself is refused, as no movement could change it.
            return item.items.size() == 2 && kindOf(0) == SKETCH_LINE && kindOf(1) == SKETCH_LINE && item.items[0] != item.items[1];
        case SKETCH_COINCIDENT:
        case SKETCH_CHAMFER: return item.items.size() == 2;
        case SKETCH_FIXED: return item.items.size() == 1;
        case SKETCH_RADIUS: return item.items.size() == 1 && (kindOf(0) == SKETCH_ARC || kindOf(0) == SKETCH_CIRCLE);
        case SKETCH_DISTANCE:
        case SKETCH_HORIZONTAL_DISTANCE:
        case SKETCH_VERTICAL_DISTANCE:
        case SKETCH_HORIZONTAL:
        case SKETCH_VERTICAL: return item.items.size() == 2 || (item.items.size() == 1 && kindOf(0) == SKETCH_LINE);
        default: return false;
    }
}

double measuredValue(const db_sketch_item_s& dimension, const SketchItems_t& items) {
    if (dimension.kind == SKETCH_RADIUS) return radius(items.at(dimension.items[0]));
    if (dimension.kind == SKETCH_ANGLE) return std::fabs(angleBetween(dimension, items)) / degree;
    const auto [a, b] = ends(dimension, items);
    return dimension.kind == SKETCH_HORIZONTAL_DISTANCE ? std::fabs(b.x - a.x)
           : dimension.kind == SKETCH_VERTICAL_DISTANCE ? std::fabs(b.y - a.y)
                                                        : geometry::Length(b - a);
}

// Named dimensions go through `Get`, so each formula is worked out once; it finds them all, as
// their names have just been entered. The values are written even when the result is false, so a
// caller that wants the old ones needs a copy.
bool evaluateDimensions(SketchItems_t& items, const std::map<std::string, double>& given) {
    Dimensions_s dimensions;
    dimensions.values = given;
    for (const auto& [id, item] : items)
        if (!item.name.empty() && isSketchDimension(item.kind)) dimensions.formulas[item.name] = &item;
    std::map<int, double> values;  // all from the old ones, whatever the order
    for (const auto& [id, item] : items)
        if (isSketchDimension(item.kind))
            values[id] = item.name.empty() ? dimensions.ValueOf(item) : expression::Number(*dimensions.Get(item.name));
    for (const auto& [id, value] : values) items[id].value = value;
    return !dimensions.circle;
}

std::pair<Vector_c, Vector_c> sketchEnds(const db_sketch_item_s& constraint, const SketchItems_t& items) { return ends(constraint, items); }

Vector_c sketchLeg(const db_sketch_item_s& angle, size_t leg, const SketchItems_t& items) {
    const Vector_c drawn = direction(angle.items[leg], items);
    // For a line from (0, 0) to (100, 0) whose end is at the vertex, the leg is (-100, 0).
    return angle.handles.size() > 2 && angle.handles[leg] == 1 ? drawn * -1.0 : drawn;
}

// Works on a copy that replaces the items only after success, so a failure leaves them as they
// were.
bool solveSketch(SketchItems_t& items, int held) {
    SketchItems_t moved = items;
    if (!Equations_c(moved, held).Solve()) return false;
    for (const auto& [id, item] : moved)  // a line without length fulfils every angle
        if (isSketchGeometry(item.kind) && !isSketchItemSound(item, moved)) return false;
    items = std::move(moved);
    return true;
}

::catalogs::Outlines_t sketchOutlines(const SketchItems_t& items, int* outer) {
    using ::catalogs::OutlinePoint_s;
    Vector_c origin;
    std::vector<const db_sketch_item_s*> open, chamfers;
    std::vector<std::pair<int, std::vector<OutlinePoint_s>>> closed;  // by the item where they begin
    for (const auto& [id, item] : items) {
        if (item.kind == SKETCH_POSITION_X) origin.x = item.points[0].x;
        if (item.kind == SKETCH_POSITION_Y) origin.y = item.points[0].y;
        if (item.kind == SKETCH_CHAMFER) chamfers.push_back(&item);
        if (item.visible && (item.kind == SKETCH_LINE || item.kind == SKETCH_ARC || item.kind == SKETCH_CIRCLE)) open.push_back(&item);
    }
    // Outline points are relative to the crossing of the position lines; without these the origin
    // is (0, 0).
    const auto point = [&](const Vector_c& p, int chamfer = 0) {
        OutlinePoint_s made;
        made.y = p.x - origin.x;
        made.z = p.y - origin.y;
        made.chamfer = chamfer;
        return made;
    };
    const auto corner = [&](const Vector_c& p) {
        OutlinePoint_s made = point(p);
        // A chamfer is found by place: its first end has to lie on this corner. That presumes a
        // solved sketch, where both of its ends are together.
        for (const db_sketch_item_s* chamfer : chamfers)
            if (!chamfer->points.empty() && geometry::Length(ends(*chamfer, items).first - p) < touching) {
                made.chamfer = static_cast<int>(chamfer->points[0].x);
                made.chamfer1 = chamfer->points[0].y;
                made.chamfer2 = chamfer->points[0].z;
                made.radius = made.chamfer == 20 ? made.chamfer1 : 0;
            }
        return made;
    };
    // Starts at the last open item and keeps adding one that touches the current end. Each item is
    // taken out of `open` when used, so the walk ends and no item is in two contours.
    while (!open.empty()) {
        const db_sketch_item_s* item = open.back();
        const int first = item->id;
        open.pop_back();
        std::vector<OutlinePoint_s> loop;
        if (item->kind == SKETCH_CIRCLE) {
            const Vector_c centre = sketchHandle(*item, 2);
            const double r = radius(*item);
            // Four points a quarter turn apart, each second one marked 30 like the middle of an
            // arc. With a radius of 50 that is two half circles, from (50, 0) over (0, 50) to
            // (-50, 0) and back over (0, -50).
            const Vector_c around[] = {{r, 0, 0}, {0, r, 0}, {-r, 0, 0}, {0, -r, 0}};
            for (int i = 0; i < 4; ++i) loop.push_back(point(centre + around[i], i % 2 ? 30 : 0));
            closed.emplace_back(first, std::move(loop));
            continue;
        }
        const Vector_c start = sketchHandle(*item, 0);
        Vector_c at = start;
        for (;;) {
            loop.push_back(corner(at));
            if (item->kind == SKETCH_ARC) loop.push_back(point(flat(item->points[2]), 30));
            // Goes to the opposite end: to 1 if the item's start is here, else to 0. Items of one
            // contour may thus be drawn in either direction.
            at = sketchHandle(*item, geometry::Length(sketchHandle(*item, 0) - at) < touching);
            const auto next = std::ranges::find_if(open, [&](const db_sketch_item_s* other) {
                return other->kind != SKETCH_CIRCLE && (geometry::Length(sketchHandle(*other, 0) - at) < touching ||
                                                        geometry::Length(sketchHandle(*other, 1) - at) < touching);
            });
            if (geometry::Length(at - start) < touching) {
                closed.emplace_back(first, std::move(loop));
                break;
            }
            if (next == open.end()) break;  // not closed: no part of the section
            item = *next;
            open.erase(next);
        }
    }
    const auto size = [](const auto& entry) {
        const std::vector<OutlinePoint_s>& loop = entry.second;
        const auto [low, high] = std::ranges::minmax(loop, {}, &OutlinePoint_s::y);
        const auto [bottom, top] = std::ranges::minmax(loop, {}, &OutlinePoint_s::z);
        return (high.y - low.y) * (top.z - bottom.z);
    };
    // The contour with the largest bounding box comes first and counts as the outer one. Equal
    // sizes keep their order, so the result does not vary between calls.
    std::ranges::stable_sort(closed, std::greater(), size);
    if (outer) *outer = closed.empty() ? 0 : closed.front().first;
    ::catalogs::Outlines_t outlines;
    for (auto& [begin, loop] : closed) outlines.push_back(std::move(loop));
    return outlines;
}

}  // namespace model
