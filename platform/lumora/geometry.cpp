/*
 * Gathers the triangles, lines and sticks of one object into a shape around the centre of its box,
 * and tests and cuts geometry against convex volumes. The builder's box grows with each corner and
 * line end; finishing takes the centre from it, rewrites positions as floats relative to that
 * centre and empties the builder. The finished shape is then looked up by the hash of its bytes,
 * so objects that look the same share one. The table holds weak pointers, and a shape's deleter
 * takes its entry out again.
 */
#include "lumora/geometry.h"

#include <cmath>
#include <map>
#include <numbers>
#include <string_view>
#include <unordered_map>

namespace lumora {

using geometry::Cross;
using geometry::Dot;
using geometry::Length;
using geometry::Normalised;

// Comparisons with not-a-number are false, so the test is written as what must hold; infinities
// fail it, too.
bool IsUsable(DxPoint_s p) {  // false for not-a-number
    constexpr double far = 1e9;
    return std::abs(p.x) <= far && std::abs(p.y) <= far && std::abs(p.z) <= far;
}

// The direction (1, 1, 0) becomes 90, 90, 0, because 0.7071 * 127 is 89.8. The last part stays 0
// until a line stores its kind there.
Normal_t Packed(DxPoint_s n) {
    n = Normalised(n) * 127;
    const auto part = [](double v) { return int8_t(std::lround(v)); };
    return {part(n.x), part(n.y), part(n.z), 0};
}

namespace {

// The bytes of all its numbers: none of these structs has gaps.
template <class Work_t>
void eachPiece(const Shape_s& s, Work_t&& work) {
    // The thickness is not among the pieces: a shape that equals a known one gets the thickness of
    // that one.
    const auto piece = [&](const auto& list) {
        work(std::string_view(reinterpret_cast<const char*>(list.data()), list.size() * sizeof list[0]));
    };
    piece(s.vertices);
    piece(s.triangles);
    piece(s.lines);
    piece(s.uv);
    piece(s.sticks);
}

size_t hashOf(const Shape_s& s) {
    size_t hash = 0;
    // The multiplication comes before the exclusive or, so the order of the lists counts. Overflow
    // merely wraps around, as the type is unsigned.
    eachPiece(s, [&](std::string_view bytes) { hash = hash * 1000003 ^ std::hash<std::string_view>()(bytes); });
    return hash;
}

bool isEqual(const Shape_s& a, const Shape_s& b) {
    // One place for each list that eachPiece hands out; another list there needs another place
    // here. The views point into the first shape and copy nothing.
    std::array<std::string_view, 5> pieces;
    size_t i = 0;
    eachPiece(a, [&](std::string_view bytes) { pieces[i++] = bytes; });
    i = 0;
    bool same = true;
    eachPiece(b, [&](std::string_view bytes) { same = same && pieces[i++] == bytes; });
    return same;
}

// The shape, or an equal one that something else has already. A shape leaves the table with its last user.
std::shared_ptr<const Shape_s> shared(Shape_s&& shape) {
    using Table_t = std::unordered_multimap<size_t, std::weak_ptr<const Shape_s>>;
    static Table_t& known = *new Table_t;  // outlives every layer
    const size_t hash = hashOf(shape);
    // Different shapes may have the same hash, so the bytes decide. Locking keeps the other shape
    // alive while it is compared.
    for (auto [i, end] = known.equal_range(hash); i != end; ++i)
        if (auto other = i->second.lock(); other && isEqual(*other, shape)) return other;
    // When the deleter runs, the last user is gone and the weak pointer has expired, which is how
    // the entry is recognised. The hash is captured so that only entries with this hash are
    // searched.
    const std::shared_ptr<const Shape_s> own(new Shape_s(std::move(shape)), [hash](const Shape_s* gone) {
        for (auto [i, end] = known.equal_range(hash); i != end;) i = i->second.expired() ? known.erase(i) : std::next(i);
        delete gone;
    });
    // Stored as a weak pointer: a shared one would keep the shape alive for good, and the deleter
    // would not run.
    known.emplace(hash, own);
    return own;
}

}  // namespace

// Triangles of a face come one after the other, so a corner is looked for among the last ones only.
uint32_t Builder_c::corner(const Corner_s& c) {
    const size_t count = corners.size();
    // Looks at the last four corners. The triangles 0 1 2 and 0 2 3 of a flat face thus need four
    // vertices instead of six. The normal must agree as well, so sharp edges keep separate
    // vertices. Once there are texture coordinates nothing is reused, since one position may carry
    // different ones.
    for (size_t i = count; uv.empty() && i > 0 && count - i < 4; --i)
        if (corners[i - 1].p == c.p && corners[i - 1].n == c.n) return uint32_t(i - 1);
    corners.push_back(c);
    box.Add(c.p);
    return uint32_t(count);
}

bool Builder_c::Triangle(const DxPoint_s p[3], const DxPoint_s n[3], const float* uv6) {
    // Checked before anything is added, so a refused triangle leaves the builder as it was.
    if (!IsUsable(p[0]) || !IsUsable(p[1]) || !IsUsable(p[2])) return false;
    // Fills up with zeros for triangles that came without texture coordinates: after three such
    // corners the list grows to six numbers, and the new six belong to corners 3 to 5.
    if (uv6) uv.resize(corners.size() * 2);
    const DxPoint_s face = Cross(p[1] - p[0], p[2] - p[0]);
    for (int i = 0; i < 3; ++i) triangles.push_back(corner({p[i], Packed(n && IsUsable(n[i]) && Length(n[i]) > 0 ? n[i] : face)}));
    if (uv6) uv.insert(uv.end(), uv6, uv6 + 6);
    return true;
}

bool Builder_c::Line(Line_s::Kind kind, DxPoint_s a, DxPoint_s b, DxPoint_s n1, DxPoint_s n2) {
    if (!IsUsable(a) || !IsUsable(b)) return false;
    Way_s way{a, b, Packed(IsUsable(n1) ? n1 : DxPoint_s{}), Packed(IsUsable(n2) ? n2 : DxPoint_s{})};
    // The kind travels in the spare part of the first normal, where GetKind reads it. It is part
    // of the bytes compared, so lines of different kinds make different shapes.
    way.n1[3] = kind;
    ways.push_back(way);
    box.Add(a);
    box.Add(b);
    return true;
}

bool Builder_c::Tube(const std::vector<DxPoint_s>& axis, double radius) {
    // Written as a negation so that a radius that is not a number is refused, too.
    if (axis.size() < 2 || !(radius > 0) || !std::ranges::all_of(axis, IsUsable)) return false;
    constexpr int sides = 8;
    std::vector<DxPoint_s> before, spokesBefore;
    DxPoint_s side;  // carried along the axis, so that the tube does not twist
    for (size_t i = 0; i < axis.size(); ++i) {
        // At the first point the way in has no length, at the last the way out, so the sum is the
        // direction of the only leg there. In between, the ring stands square to the mean of both
        // directions.
        const DxPoint_s in = Normalised(axis[i] - axis[i ? i - 1 : 0]), out = Normalised(axis[std::min(i + 1, axis.size() - 1)] - axis[i]);
        const DxPoint_s along = Normalised(in + out);
        if (Length(along) == 0) continue;
        // Any direction across the axis will do to begin with. Near the vertical, the cross
        // product with z would shrink to nothing, so x takes its place.
        if (i == 0) side = std::abs(along.z) < 0.9 ? Cross(along, {0, 0, 1}) : Cross(along, {1, 0, 0});
        // Takes out the part that lies along the new direction; what remains is the old side,
        // turned as little as needed.
        side = Normalised(side - along * Dot(side, along));
        const DxPoint_s other = Cross(along, side);
        std::vector<DxPoint_s> ring, spokes;
        for (int k = 0; k < sides; ++k) {
            const double angle = 2 * std::numbers::pi * k / sides;
            spokes.push_back(side * std::cos(angle) + other * std::sin(angle));
            ring.push_back(axis[i] + spokes.back() * radius);
        }
        // The first ring has none before it, and so no wall. At k = 7 the next spoke is 0, which
        // closes the round. The spokes serve as normals, so that eight flat sides are shaded as a
        // round surface.
        for (int k = 0; k < sides && !before.empty(); ++k) {
            const int next = (k + 1) % sides;
            const DxPoint_s one[]{before[k], before[next], ring[next]}, two[]{before[k], ring[next], ring[k]};
            const DxPoint_s oneNormals[]{spokesBefore[k], spokesBefore[next], spokes[next]},
                twoNormals[]{spokesBefore[k], spokes[next], spokes[k]};
            Triangle(one, oneNormals);
            Triangle(two, twoNormals);
        }
        // A fan of six triangles from the first point of the ring. The order of corners is the
        // same at both ends, so the outward normal is given explicitly.
        for (int k = 1; k + 1 < sides && (i == 0 || i + 1 == axis.size()); ++k) {  // the ends
            const DxPoint_s lid[]{ring[0], ring[k], ring[k + 1]}, normal = i ? along : -along, normals[]{normal, normal, normal};
            Triangle(lid, normals);
        }
        before = std::move(ring);
        spokesBefore = std::move(spokes);
        if (i) {
            Line(Line_s::Plain, axis[i - 1], axis[i]);
            Stick(axis[i - 1], axis[i], radius);
        }
    }
    return true;
}

bool Builder_c::Stick(DxPoint_s a, DxPoint_s b, double radius) {
    if (!IsUsable(a) || !IsUsable(b) || !(radius > 0)) return false;
    // The box is left alone: Finish tells by an empty box that the object has nothing but sticks.
    sticks.push_back({a, b, radius});
    return true;
}

bool Builder_c::Mesh(const DxMesh_s& mesh) {
    const size_t count = mesh.points.size() / 3;
    const auto point = [&](int i) { return mesh.origin + DxPoint_s{mesh.points[3 * i], mesh.points[3 * i + 1], mesh.points[3 * i + 2]}; };
    const auto isVertex = [count](int i) { return i >= 0 && size_t(i) < count; };
    // All indices are checked before the first triangle is added, because the code below reads the
    // points without further tests.
    for (const auto list : {mesh.triangles, mesh.strips, mesh.fans, mesh.lines})
        if (!std::ranges::all_of(list, isVertex)) return false;

    // Normals and texture coordinates count only if there are enough for every point; otherwise
    // they are ignored altogether.
    const bool hasNormals = mesh.normals.size() >= count * 3, hasUv = mesh.uv.size() >= count * 2;
    bool good = true;
    const auto triangle = [&](int a, int b, int c) {
        const int corner[]{a, b, c};
        DxPoint_s p[3], n[3];
        float uv6[6];
        for (int i = 0; i < 3; ++i) {
            p[i] = point(corner[i]);
            if (hasNormals) n[i] = {mesh.normals[3 * corner[i]], mesh.normals[3 * corner[i] + 1], mesh.normals[3 * corner[i] + 2]};
            if (hasUv) {
                uv6[2 * i] = mesh.uv[2 * corner[i]];
                uv6[2 * i + 1] = mesh.uv[2 * corner[i] + 1];
            }
        }
        // The call stands before the &&, so that the remaining triangles are still added after one
        // was refused.
        good = Triangle(p, hasNormals ? n : nullptr, hasUv ? uv6 : nullptr) && good;
    };
    for (size_t i = 2; i < mesh.triangles.size(); i += 3) triangle(mesh.triangles[i - 2], mesh.triangles[i - 1], mesh.triangles[i]);
    const auto runs = [&](DxSpan<const int> list, DxSpan<const int> counts, bool fan) {
        size_t start = 0;
        for (const int length : counts) {
            if (length < 0 || start + length > list.size()) return false;
            const DxSpan<const int> run = list.subspan(start, length);
            // Every second triangle of a strip swaps its first two corners to keep the same sense
            // of rotation: 0 1 2 3 gives 0 1 2 and 2 1 3. A fan gives 0 1 2 and 0 2 3.
            for (int i = 2; i < length; ++i)
                fan     ? triangle(run[0], run[i - 1], run[i])
                : i % 2 ? triangle(run[i - 1], run[i - 2], run[i])
                        : triangle(run[i - 2], run[i - 1], run[i]);
            start += length;
        }
        return true;
    };
    if (!runs(mesh.strips, mesh.stripCounts, false) || !runs(mesh.fans, mesh.fanCounts, true)) return false;
    for (size_t i = 1; i < mesh.lines.size(); i += 2) good = Line(Line_s::Edge, point(mesh.lines[i - 1]), point(mesh.lines[i])) && good;
    return good;
}

// The sticks that were given, as far as they lie at the object; without any, the long axis of its box.
void Builder_c::addSticks(Shape_s& shape, DxPoint_s centre) const {
    const DxPoint_s half = box.max - centre;
    // The box is widened by its smallest half on every side: halves of 3, 0.2 and 0.1 reach to
    // 3.1, 0.3 and 0.2. The small addition leaves a flat box some depth.
    const double room = std::min({half.x, half.y, half.z}) + 1e-6;
    const DxPoint_s reach = half + DxPoint_s{room, room, room};
    const Volume_s around{
        {{1, 0, 0, reach.x}, {-1, 0, 0, reach.x}, {0, 1, 0, reach.y}, {0, -1, 0, reach.y}, {0, 0, 1, reach.z}, {0, 0, -1, reach.z}}};
    std::vector<DxPoint_s> ends;
    for (const Stick_s& stick : sticks)
        if (DxPoint_s a = stick.a - centre, b = stick.b - centre; around.Clip(a, b)) ends.insert(ends.end(), {a, b});
    if (ends.empty()) {
        const DxPoint_s axis = half.x >= std::max(half.y, half.z) ? DxPoint_s{half.x, 0, 0}
                               : half.y >= half.z                 ? DxPoint_s{0, half.y, 0}
                                                                  : DxPoint_s{0, 0, half.z};
        ends = {-axis, axis};
    }
    const size_t count = ends.size() / 2;
    double farthest = 0;
    size_t last = 0;  // vertices that follow each other mostly lie at the same stick, or the next
    const auto measure = [&](DxPoint_s p) {
        double nearest = std::numeric_limits<double>::max();
        // Only the largest of the nearest distances is wanted. As soon as a stick is no farther
        // away than that, the vertex cannot raise it, and the search ends.
        for (size_t k = 0, from = last; k < count && nearest > farthest; ++k) {
            const size_t i = (from + k) % count;
            const DxPoint_s a = ends[2 * i], way = ends[2 * i + 1] - a;
            // The clamp keeps the foot on the stick: for a stick from 0 to 10 and a vertex at 12
            // on its axis, 1.2 becomes 1 and the distance is 2. The lower bound avoids dividing by
            // zero for a stick without length.
            const double distance = Length(p - a - way * std::clamp(Dot(p - a, way) / std::max(Dot(way, way), 1e-18), 0.0, 1.0));
            if (distance < nearest) {
                nearest = distance;
                last = i;
            }
        }
        farthest = std::max(farthest, nearest);
    };
    for (const Corner_s& c : corners) measure(c.p - centre);
    for (const Way_s& w : ways) {
        measure(w.a - centre);
        measure(w.b - centre);
    }
    shape.thickness = 2 * farthest;
    for (const DxPoint_s& p : ends) shape.sticks.push_back({float(p.x), float(p.y), float(p.z)});
}

Geometry_s Builder_c::Finish(bool withSticks) {
    // Tube adds sticks of its own, so the list is moved out first; otherwise it would grow while
    // it is being walked through.
    if (box.IsEmpty())
        for (const Stick_s& stick : std::exchange(sticks, {})) Tube({stick.a, stick.b}, stick.radius);
    if (box.IsEmpty()) return {};
    const DxPoint_s centre = (box.min + box.max) / 2;
    const auto relative = [centre](DxPoint_s p) {  // without negative zeros: equal shapes have equal bytes
        // Subtracted in doubles and only then made a float: at 4,000,000 a float moves in steps of
        // 0.25.
        p = p - centre;
        return std::array{float(p.x) + 0, float(p.y) + 0, float(p.z) + 0};
    };
    Shape_s shape;
    shape.vertices.reserve(corners.size());
    for (const Corner_s& c : corners) {
        const auto [x, y, z] = relative(c.p);
        shape.vertices.push_back({x, y, z, c.n});
    }
    shape.triangles = triangles;  // a copy has no room to spare
    if (withSticks && !triangles.empty()) addSticks(shape, centre);
    shape.lines.reserve(ways.size());
    for (const Way_s& w : ways) {
        const auto a = relative(w.a), b = relative(w.b);
        shape.lines.push_back({{a[0], a[1], a[2]}, {b[0], b[1], b[2]}, w.n1, w.n2});
    }
    // Covers triangles without texture coordinates that came after the last one with them.
    if (!uv.empty()) uv.resize(corners.size() * 2);
    shape.uv = std::move(uv);
    // Centre and box belong to this object alone, only the shape is shared. All is taken over
    // before the builder is cleared for the next object.
    Geometry_s geometry{centre, box, shared(std::move(shape))};
    *this = {};
    return geometry;
}

const std::vector<uint8_t>& Shape_s::VisibleEdges() const {
    if (visibleEdges) return *visibleEdges;
    visibleEdges.emplace(triangles.size(), uint8_t(1));
    struct Known_s {
        size_t edge;
        DxPoint_s normal;
    };
    // Neighbouring triangles may have separate vertices for the same place, so indices would not
    // find the common edge. The smaller end comes first, because neighbours often run along it in
    // opposite directions.
    std::map<std::array<float, 6>, Known_s> open;  // by the positions of its ends
    for (size_t i = 0; i < triangles.size(); ++i) {
        // Edge i runs from corner i to the next of its triangle: 3 to 4, 4 to 5, and 5 back to 3.
        const size_t first = i / 3 * 3, next = i % 3 == 2 ? first : i + 1;
        const Vertex_s &a = vertices[triangles[i]], &b = vertices[triangles[next]];
        const DxPoint_s normal = Normalised(Cross(Corner(first + 1) - Corner(first), Corner(first + 2) - Corner(first)));
        const std::array<float, 3> from{a.x, a.y, a.z}, to{b.x, b.y, b.z};
        const auto& [low, high] = std::minmax(from, to);
        const auto [place, isNew] = open.try_emplace({low[0], low[1], low[2], high[0], high[1], high[2]}, Known_s{i, normal});
        // An edge vanishes on both sides when the faces differ by less than about 2.6 degrees; the
        // sign is ignored, so the order of corners does not matter. An edge with one triangle
        // stays visible.
        if (!isNew && std::abs(Dot(place->second.normal, normal)) > 0.999) (*visibleEdges)[i] = (*visibleEdges)[place->second.edge] = 0;
    }
    return *visibleEdges;
}

// If even that corner is outside one plane, the whole box is. A box outside near the meeting of
// two planes may still pass.
bool Volume_s::Touches(const Box_t& box) const {  // by the corner that lies furthest inside
    for (const DxPlane_s& q : planes)
        if (Side(q, {q.a > 0 ? box.max.x : box.min.x, q.b > 0 ? box.max.y : box.min.y, q.c > 0 ? box.max.z : box.min.z}) < 0) return false;
    return true;
}

// Here the corner that lies furthest outside decides, the opposite of the one that Touches takes.
bool Volume_s::Encloses(const Box_t& box) const {
    for (const DxPlane_s& q : planes)
        if (Side(q, {q.a > 0 ? box.min.x : box.max.x, q.b > 0 ? box.min.y : box.max.y, q.c > 0 ? box.min.z : box.max.z}) < 0) return false;
    return true;
}

bool Volume_s::Clip(DxPoint_s& a, DxPoint_s& b) const {
    for (const DxPlane_s& q : planes) {
        const double sa = Side(q, a), sb = Side(q, b);
        if (sa < 0 && sb < 0) return false;
        // With sides of -1 and 3 the end moves a quarter of the way, onto the plane. After false
        // the ends may already have been moved by earlier planes.
        if (sa < 0) a = a + (b - a) * (sa / (sa - sb));
        if (sb < 0) b = b + (a - b) * (sb / (sb - sa));
    }
    return true;
}

bool Volume_s::Holds(DxPoint_s p) const {
    return std::ranges::all_of(planes, [p](const DxPlane_s& q) { return Side(q, p) >= 0; });
}

bool Volume_s::Touches(const DxPoint_s triangle[3]) const {
    for (const DxPlane_s& q : planes)
        if (Side(q, triangle[0]) < 0 && Side(q, triangle[1]) < 0 && Side(q, triangle[2]) < 0) return false;
    // A large triangle can pass through the volume with all corners outside, so the cut has the
    // last word.
    return Holds(triangle[0]) || !Cut(triangle).empty();
}

std::vector<DxPoint_s> Volume_s::Cut(const DxPoint_s triangle[3]) const {  // plane by plane
    std::vector<DxPoint_s> left(triangle, triangle + 3), cut;
    for (const DxPlane_s& q : planes) {
        cut.clear();
        // Starts with the edge from the last corner to the first, which closes the polygon. The
        // list is not empty here, since an empty result returns at once.
        for (size_t i = 0, before = left.size() - 1; i < left.size(); before = i++) {
            const double from = Side(q, left[before]), to = Side(q, left[i]);
            // The crossing goes in before the corner it leads to, which keeps the corners in order
            // around the polygon.
            if ((from < 0) != (to < 0)) cut.push_back(left[before] + (left[i] - left[before]) * (from / (from - to)));
            if (to >= 0) cut.push_back(left[i]);
        }
        if (cut.empty()) return {};
        left.swap(cut);
    }
    return left;
}

std::vector<DxPoint_s> BentAxis(int count, const DxPoint_s* points, const double* bendRadii) {
    std::vector<DxPoint_s> axis;
    for (int i = 0; i < count; ++i) {
        const double radius = bendRadii ? bendRadii[i] : 0;
        // The ends have just one leg and cannot be bent; a radius that is zero, negative or not a
        // number leaves the corner sharp.
        if (i == 0 || i + 1 == count || !(radius > 0)) {
            axis.push_back(points[i]);
            continue;
        }
        const DxPoint_s in = Normalised(points[i] - points[i - 1]), out = Normalised(points[i + 1] - points[i]);
        // Rounding can push the product slightly beyond 1, where acos gives no number.
        const double turn = std::acos(std::clamp(Dot(in, out), -1.0, 1.0));
        // The bend begins this far before the corner, at most in the middle of a leg that is bent at its other end, too.
        const double room =
            std::min(Length(points[i] - points[i - 1]) / (i == 1 ? 1 : 2), Length(points[i + 1] - points[i]) / (i + 2 == count ? 1 : 2));
        // A right angle with radius 0.1 begins 0.1 before the corner. The turn is limited to 3
        // because the tangent grows without bound towards a full reversal.
        const double tangent = std::min(radius * std::tan(std::min(turn, 3.0) / 2), room);
        if (turn < 0.01 || tangent <= 0) {
            axis.push_back(points[i]);
            continue;
        }
        // The radius that fits the way actually available: with room for only 0.05 at a right
        // angle, 0.1 shrinks to 0.05.
        const double bend = tangent / std::tan(std::min(turn, 3.0) / 2);
        const DxPoint_s start = points[i] - in * tangent, inward = Normalised(out - in * Dot(in, out));
        const DxPoint_s centre = start + inward * bend;
        constexpr double farthestAside = 0.002;  // of chords: a ring bar stays in its wall
        // A chord over the angle s lies about bend * s * s / 8 inside the arc; this is solved for
        // s. A radius of 1 gives 0.126, so 13 pieces for a right angle; 0.1 would give 0.4 and is
        // held to 0.3, so 6.
        const double step = std::min(0.3, 2 * std::sqrt(2 * farthestAside / bend));
        const int pieces = std::max(2, int(std::ceil(turn / step)));
        for (int k = 0; k <= pieces; ++k) {
            const double angle = turn * k / pieces;
            // Angle 0 gives the start on the first leg, the full turn the matching point on the
            // second. The corner itself is not on the axis any more.
            axis.push_back(centre + in * (bend * std::sin(angle)) - inward * (bend * std::cos(angle)));
        }
    }
    return axis;
}

}  // namespace lumora
