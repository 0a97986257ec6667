// Construction points and measures, and the drawn lines and circles.
#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/create.h"
#include "corpa/objects/place.h"
#include "corpa/objects/reach.h"
#include "corpa/objects/rules.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model {

using namespace objects;

namespace {

// Reach is judged on the global point, so the conversion comes first. Gives the new id, or 0 where
// the point is out of reach.
int drawPoint(const Vector_c& local, int kind) {
    const Vector_c p = geometry::ToGlobal(local);
    return IsWithinReach(p) ? InsertPoint(p, kind) : 0;
}

// Counts the points made, where CreatePoint gives an id. One out of reach is passed over and the
// rest are still drawn.
int draw(const std::vector<Vector_c>& points) {
    int made = 0;
    for (const Vector_c& p : points) made += drawPoint(p, 1) > 0;
    return made;
}

// Works on a global copy, so the caller's record keeps its own coordinates and gets the type and
// id. One point out of reach refuses the whole and leaves the record as it came.
int construction(db_construction_s& record, int type, double least) {
    if (Distance(record.p[0], record.p[1]) < least) return 0;
    db_construction_s stored = record;
    stored.type = type;
    stored.id = 0;
    productmodel::ToGlobal(stored);
    if (!std::ranges::all_of(stored.p, IsWithinReach)) return 0;
    record.type = type;
    return record.id = Insert(stored);
}

// atan2 gives -180 to 180, and the negative half is lifted by 360: straight down is -90, so 270.
double degreesOf(const Vector_c& from, const Vector_c& to) {  // in the XY plane
    const double angle = std::atan2(to.y - from.y, to.x - from.x) * 180 / M_PI;
    return angle < 0 ? angle + 360 : angle;
}

}  // namespace

int ObjectCreation_i::CreatePoint(const Vector_c& p, int kind) { return drawPoint(p, kind); }
int ObjectCreation_i::StorePoint(const Vector_c& p, int) { return CreatePoint(p, Model_i::Get()->GetEditContext() ? 4 : 3); }

int ObjectCreation_i::CreateConstructionLine(db_construction_s& line) { return construction(line, DB_LINE, 0.01); }
int ObjectCreation_i::CreateConstructionCircle(db_construction_s& circle) { return construction(circle, DB_CIRCLE, 0.01); }

// Turns the start anticlockwise in the XY plane and keeps its height: round 0,0 by 90 degrees,
// 100,0 comes to 0,100.
int ObjectCreation_i::CreateArcPoints(const Vector_c& centre, const Vector_c& start, double degrees) {
    const double angle = degrees * M_PI / 180, x = start.x - centre.x, y = start.y - centre.y;
    if (std::hypot(x, y) < PointTolerance) return 0;
    return draw({{centre.x + x * std::cos(angle) - y * std::sin(angle), centre.y + x * std::sin(angle) + y * std::cos(angle), start.z}});
}

int ObjectCreation_i::CreateDividingPoints(const Vector_c& a, const Vector_c& b, int count) {
    if (Distance(a, b) < PointTolerance || count < 1 || count > 10000) return 0;
    std::vector<Vector_c> points;
    // The ends get no point: a count of 3 gives the shares 1/4, 2/4 and 3/4. Without the cast each
    // share would be 0.
    for (int i = 1; i <= count; ++i) points.push_back(a + (b - a) * (double(i) / (count + 1)));
    return draw(points);
}

int ObjectCreation_i::CreateExtensionPoint(const Vector_c& a, const Vector_c& b, double distance) {
    return Distance(a, b) < PointTolerance ? 0 : draw({b + Normalised(b - a) * distance});
}

int ObjectCreation_i::CreateParallelPoints(const Vector_c& a, const Vector_c& b, double distance) {
    // The line turned a quarter anticlockwise in plan, so a positive distance lies to the left. An
    // upright line has no such direction.
    const Vector_c left = Normalised(Vector_c{a.y - b.y, b.x - a.x, 0});
    return Length(left) < 0.5 ? 0 : draw({a + left * distance, b + left * distance});
}

int ObjectCreation_i::CreateProjectionPoint(const Vector_c& a, const Vector_c& b, const Vector_c& p) {
    const Vector_c along = Normalised(b - a);
    return Length(along) < 0.5 ? 0 : draw({a + along * Dot(p - a, along)});
}

int ObjectCreation_i::CreateTangentPoint(const Vector_c& centre, const Vector_c& on, const Vector_c& from, const Vector_c& side) {
    const double radius = std::hypot(on.x - centre.x, on.y - centre.y), x = from.x - centre.x, y = from.y - centre.y,
                 distance = std::hypot(x, y);
    if (radius < PointTolerance || distance < radius) return 0;
    // The radius stands square to the tangent, so radius over distance is the cosine at the
    // centre: 50 against 100 turns 60 degrees to either side.
    const double turn = std::acos(radius / distance), towards = std::atan2(y, x);
    Vector_c best;
    double nearest = -1;
    for (const double angle : {towards + turn, towards - turn}) {
        const Vector_c p = {centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle), centre.z};
        // Of both tangent points the one nearer to side is kept; the negative start lets the first
        // one in.
        if (const double away = Distance(p, side); nearest < 0 || away < nearest) {
            nearest = away;
            best = p;
        }
    }
    return draw({best});
}

int ObjectCreation_i::CreateLineIntersection(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& d) {
    // On the first line, where it passes the second one nearest: lines that were picked hardly ever meet exactly.
    const Vector_c u = b - a, v = d - c, w = a - c;
    const double uu = Dot(u, u), uv = Dot(u, v), vv = Dot(v, v), denominator = uu * vv - uv * uv;
    // The denominator is uu * vv times the squared sine between the lines, so the limit is one of
    // angle, whatever their lengths: about a millionth of a radian.
    if (uu == 0 || vv == 0 || denominator < 1e-12 * uu * vv) return 0;
    return draw({a + u * ((uv * Dot(v, w) - vv * Dot(u, w)) / denominator)});
}

int ObjectCreation_i::CreateCircleIntersections(const Vector_c& centre, const Vector_c& on, const Vector_c& a, const Vector_c& b) {
    const double radius = std::hypot(on.x - centre.x, on.y - centre.y), length = std::hypot(b.x - a.x, b.y - a.y);
    if (radius < PointTolerance || length < PointTolerance) return 0;
    // Divided by the length in plan, so that foot and half can be measured in plan while the
    // points still climb with a sloping line.
    const Vector_c along = (b - a) / length;
    const double foot = (centre.x - a.x) * along.x + (centre.y - a.y) * along.y;
    const double off = std::hypot(a.x + along.x * foot - centre.x, a.y + along.y * foot - centre.y);
    if (off > radius + 0.001) return 0;
    const double half = std::sqrt(std::max(0.0, radius * radius - off * off));
    if (half < 0.001) return draw({a + along * foot});
    return draw({a + along * (foot - half), a + along * (foot + half)});
}

int ObjectCreation_i::CreatePlaneIntersection(const Vector_c p[3], const Vector_c& a, const Vector_c& b) {
    const Vector_c normal = Normalised(Cross(p[1] - p[0], p[2] - p[0]));
    const double towards = Dot(normal, b - a);
    // A line nearly within the plane would divide by next to nothing. A short normal means that
    // the three points lie in a row and span no plane.
    if (std::abs(towards) < 1e-9 * Distance(a, b) || Length(normal) < 0.5) return 0;
    return draw({a + (b - a) * (Dot(normal, p[0] - a) / towards)});
}

int ObjectCreation_i::CreatePartIntersections(int part, const Vector_c& a, const Vector_c& b) {
    std::vector<Vector_c> points;
    const Vector_c along = Normalised(b - a) * 1e6;  // the whole line, not only between the picks
    return Model_i::Get()->IntersectLine(part, a - along, b + along, points) ? draw(points) : 0;
}

int ObjectCreation_i::CreateBoltPoints(int bolt) {
    const db_bolt_s* group = read<db_bolt_s>(bolt);
    if (!group) return 0;
    std::vector<Vector_c> points;
    // Turned to the current system, because draw turns its points to global again.
    for (const Vector_c& p : BoltPoints(*group)) points.push_back(geometry::ToLocal(p));
    return draw(points);
}

// Anticlockwise from a to b in plan: a at 350 degrees and b at 10 give -340, so 20.
double ObjectCreation_i::GetAngle(const Vector_c& vertex, const Vector_c& a, const Vector_c& b) {
    const double angle = degreesOf(vertex, b) - degreesOf(vertex, a);
    return angle < 0 ? angle + 360 : angle;
}

// One of x and y in kind sets the other offset to 0; both give the length in plan, neither the
// length in space. From 0,0 to 3,4, x gives 3 and xy gives 5.
bool ObjectCreation_i::GetMeasure(const std::string& kind, const Vector_c& a, const Vector_c& b, double& x, double& y, double& total) {
    x = kind.find('y') != std::string::npos && kind.find('x') == std::string::npos ? 0 : std::abs(b.x - a.x);
    y = kind.find('x') != std::string::npos && kind.find('y') == std::string::npos ? 0 : std::abs(b.y - a.y);
    total = x == 0 || y == 0 ? x + y : std::hypot(x, y);
    if (kind.find_first_of("xy") == std::string::npos) total = Distance(a, b);
    return total > 0;
}

int ObjectCreation_i::i3d_part_plane_intersect(Vector_c outline[10], int& count, int part, const Vector_c& a, const Vector_c& b,
                                               const Vector_c& c) {
    const Vector_c plane[3] = {a, b, c};
    const solids::Section_s section = Model_i::Get()->IntersectPlane(part, plane);
    count = 0;
    if (section.polygons.empty() || section.polygons[0].loops.empty()) return 0;
    // The first outline alone, and at most the ten points that the caller's array holds.
    for (const Vector_c& p : section.polygons[0].loops[0].points)
        if (count < 10) outline[count++] = p;
    return count > 0;
}

int ObjectCreation_i::mnc_check_screw_edge_distances(int id, double minimum, double& edge, double& end, int& part) {
    edge = end = 0;
    part = 0;
    const db_bolt_s* stored = read<db_bolt_s>(id);
    if (!stored) return 0;
    const db_bolt_s bolt = *stored;
    const Vector_c through = geometry::TransformDirection(BoltSystem(bolt).toGlobal, {0, 0, 1});
    const std::vector<BoltStack_s> stacks = StacksOf(id);
    bool found = false;
    for (size_t k = 0; k < bolt.parts.size(); ++k) {
        const int one = bolt.parts[k];
        const db_part_s* record = read<db_part_s>(one);
        PartAxes_s axes;
        if (!record || isPlate(*record) || !PlacePart(*record, axes)) continue;
        const double length = Distance(axes.frame.start, axes.frame.end);
        const bool isFlange = std::abs(Dot(through, axes.frame.y)) > std::abs(Dot(through, axes.frame.z));  // it lies along the width
        const Vector_c across = isFlange ? axes.frame.z : axes.frame.y;
        const double half = (isFlange ? axes.width : axes.height) / 2;
        const std::vector<Vector_c> points = BoltPoints(bolt);
        for (size_t i = 0; i < points.size(); ++i) {
            if (GoesThroughTwin(stacks, i, k)) continue;
            const Vector_c p = points[i] - axes.frame.start;
            // Below 0 for a bolt beyond the end or edge. In a bar 1000 long and 200 wide, one 40
            // from the start and 30 off the axis has 40 and 70.
            const double along = Dot(p, axes.frame.x), toEnd = std::min(along, length - along), toEdge = half - std::abs(Dot(p, across));
            // Has to come before both are lowered, as it compares with the least so far. Edge and
            // end may come from different bolts; part has the smallest of either.
            if (!found || std::min(toEnd, toEdge) < std::min(end, edge)) part = one;
            edge = found ? std::min(edge, toEdge) : toEdge;
            end = found ? std::min(end, toEnd) : toEnd;
            found = true;
        }
    }
    return found && edge >= minimum && end >= minimum;
}

int ObjectCreation_i::jts_find_diagon(int& a, int& b, int& c) {
    // The diagonal is the one that stands square to neither of the others.
    int* const ids[3] = {&a, &b, &c};
    Vector_c along[3];
    for (int i = 0; i < 3; ++i) {
        PartAxes_s axes;
        const db_part_s* part = read<db_part_s>(*ids[i]);
        if (!part || !PlacePart(*part, axes)) return 0;
        along[i] = axes.frame.x;
    }
    const auto isSkew = [&](int i, int j) {
        // Near 0 is square and near 1 is parallel; what counts as skew lies between about 1.1 and
        // 88.9 degrees.
        const double cosine = std::abs(Dot(along[i], along[j]));
        return cosine > 0.02 && cosine < 0.9998;
    };
    for (int i = 0; i < 3; ++i)
        if (isSkew(i, (i + 1) % 3) && isSkew(i, (i + 2) % 3)) {
            // The ids point at the caller's variables: the diagonal ends up in a, and what was
            // there takes its place.
            std::swap(a, *ids[i]);
            return 1;
        }
    return 0;
}

}  // namespace model
