/*
 * Parts concrete into the pieces that are cast at one time, along the planes of its pour joints.
 * PartByJoints has Cells_c cut the solid by each whole plane, then closes those sides between
 * cells through which a joint really goes and unites the cells across all others. Whether a joint
 * goes through is judged by Joint_c and Area_s, which measure faces and sections as rectangles in
 * the plane of the joint. The same measures serve to sort joints, to tell whether one meets
 * separate pieces, and to find the outlines a joint has in a part, which LayCopiedJoint carries
 * over to a copy. Joints are closed in the order given, and an earlier one can stop a later one.
 */
#include "corpa/objects/pour_pieces.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <numeric>
#include <span>
#include <tuple>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/cut_depths.h"
#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "geometry/current_system.h"
#include "geometry/polygons.h"
#include "voluma/pieces.h"
#include "voluma/query_interface.h"

namespace model::objects {

using geometry::Cross, geometry::Dot, geometry::Normalised;
using solids::Solid_t;
using Points_t = std::vector<Vector_c>;

namespace {

// Starts inside out, so that the first Add sets it and adding an empty one changes nothing.
// Direction 0 runs along the first edge of the joint, 1 across it.
struct Area_s {  // in the plane of a joint
    double low[2] = {1e300, 1e300}, high[2] = {-1e300, -1e300};

    void Add(const Area_s& other) {
        for (int i = 0; i < 2; ++i) {
            low[i] = std::min(low[i], other.low[i]);
            high[i] = std::max(high[i], other.high[i]);
        }
    }
    double Length(int i) const { return high[i] - low[i]; }
    double Size() const { return Length(0) * Length(1); }
    // Negative where the two lie apart: the width of the gap.
    double Common(const Area_s& other, int i) const { return std::min(high[i], other.high[i]) - std::max(low[i], other.low[i]); }
    // Gaps below 1 are bridged: 0 to 100 and 100.5 to 200 have -0.5 in common, and touch.
    bool Touches(const Area_s& other) const { return Common(other, 0) > -1 && Common(other, 1) > -1; }
};

// A joint parts what most of its face lies in, or what that covers for the most part: the concrete may have got smaller or larger since.
// It also parts what its line crosses by more than a wall is thick, whatever stands on that. One that only ends a little way into its
// neighbour, as that of a wall whose foot stands in the floor, doesn't part that.
bool isPartedBy(const Area_s& face, const Area_s& section, const Area_s& common) {
    // A face of 600 by 3000 and a section of 6000 by 300 share 600 by 300, a tenth of either,
    // which is too little by size. But 600 is more than 500, and 300 is more than 0.9 * 300, so
    // the joint goes across. At a width of 400 it would not.
    constexpr double most = 0.4, whole = 0.9, thick = 500;
    const auto isAcross = [&](int i, int k) {
        return common.Length(i) > thick && common.Length(k) > whole * std::min(section.Length(k), face.Length(k));
    };
    // Must come before the sizes are compared: where nothing is shared both lengths may be
    // negative, and their product would be positive.
    if (common.Length(0) < 1 || common.Length(1) < 1) return false;
    return common.Size() > most * std::min(face.Size(), section.Size()) || isAcross(0, 1) || isAcross(1, 0);
}

// Cuts a closed loop by a plane and keeps the side to which `inward` points. Corners on the plane
// stay. The result is empty if the whole loop lies beyond.
Points_t leftOf(const Points_t& loop, const Vector_c& on, const Vector_c& inward) {
    Points_t left;
    for (size_t i = 0; i < loop.size(); ++i) {
        const Vector_c &a = loop[i], &b = loop[(i + 1) % loop.size()];
        const double from = Dot(a - on, inward), to = Dot(b - on, inward);
        if (from >= 0) left.push_back(a);
        // With 30 before the plane and 10 behind it, the new corner lies 30 / 40 along the edge.
        // The divisor can't be 0, as the two have different sides.
        if ((from >= 0) != (to >= 0)) left.push_back(a + (b - a) * (from / (from - to)));
    }
    return left;
}

// A pour joint with axes in its plane: x along its first edge, y square to that and to the normal.
// What is to be compared with its face goes through AreaOf first.
class Joint_c {
public:
    explicit Joint_c(const db_pour_break_s& joint) : plane(PlaneOf(joint)) {
        if (joint.vertices.size() > 1) x = Normalised(joint.vertices[1] - joint.vertices[0]);
        y = Cross(plane.normal, x);
        // Only now, because AreaOf measures along x and y.
        face = AreaOf(joint.vertices);
    }

    // The rectangle around the points, seen along the normal: how far they lie from the plane
    // doesn't count, and an outline that isn't square to the axes gets more than its own area.
    Area_s AreaOf(const Points_t& points) const {
        Area_s area;
        for (const Vector_c& p : points) {
            const double u = Dot(p - plane.on, x), v = Dot(p - plane.on, y);
            area.Add({{u, v}, {u, v}});
        }
        return area;
    }

    std::vector<solids::SectionPolygon_s> SectionOf(const Solid_t& solid) const {
        // The plane is given in global coordinates, so the current system is set aside until the
        // section is made.
        const geometry::SystemScope global{geoTransformation_t()};
        return SectionBetween(solid, plane.on, x, y);
    }

    // Clips the loop at the four sides of the rectangle around the face; the result may be empty.
    Points_t WithinFace(Points_t loop) const {
        for (const auto& [way, low, high] : {std::tuple(x, face.low[0], face.high[0]), {y, face.low[1], face.high[1]}}) {
            loop = leftOf(loop, plane.on + way * low, way);
            loop = leftOf(loop, plane.on + way * high, way * -1);
        }
        return loop;
    }

    solids::Cut_s Cut(int joint, bool takesFront) const {
        solids::Cut_s cut;
        // Faces made by the cut are found again by this number: findSides and addFacesAt look for
        // "c" followed by it.
        cut.source = joint;
        cut.p[0] = plane.on;
        // Swapping the two axes turns the plane over, and with it the side that is taken away.
        cut.p[1] = plane.on + (takesFront ? x : y) * 1000;
        cut.p[2] = plane.on + (takesFront ? y : x) * 1000;
        return cut;
    }

    bool LiesInPlaneOf(const Joint_c& other) const {
        // Planes that face opposite ways count as one too. The normals may differ by about 0.08
        // degrees and the planes lie less than 1 apart.
        return std::abs(Dot(plane.normal, other.plane.normal)) > 1 - 1e-6 && std::abs(Dot(other.plane.on - plane.on, plane.normal)) < 1;
    }
    // Where face and outline lie apart, the common area gets a negative length, which isPartedBy
    // turns down.
    bool Parts(const Points_t& outline) const {
        const Area_s section = AreaOf(outline);
        Area_s common;
        for (int i = 0; i < 2; ++i) {
            common.low[i] = std::max(section.low[i], face.low[i]);
            common.high[i] = std::min(section.high[i], face.high[i]);
        }
        return isPartedBy(face, section, common);
    }

    BreakPlane_s plane;
    Area_s face;

private:
    Vector_c x, y;
};

// Concrete that merely touches the plane, or passes it by no more than 1, isn't on both sides.
bool isOnBothSides(const Points_t& points, const BreakPlane_s& plane) {
    const auto height = [&](const Vector_c& p) { return Dot(p - plane.on, plane.normal); };
    return std::ranges::any_of(points, [&](const Vector_c& p) { return height(p) > 1; }) &&
           std::ranges::any_of(points, [&](const Vector_c& p) { return height(p) < -1; });
}

struct Meeting_s {  // of a joint and what other joints have left of a part
    Area_s face, section, common;

    Meeting_s(const Joint_c& joint, int part, const db_pour_s& piece) : face(joint.face) {
        const Solid_t solid = solids::GetQueryInterface()->sol_create(part);
        // Without a solid the joint is taken to meet concrete over its whole face.
        if (!solid) section = common = face;
        for (const solids::SectionPolygon_s& polygon : solid ? joint.SectionOf(solid) : std::vector<solids::SectionPolygon_s>()) {
            Points_t left = polygon.loops[0].points;
            // Breaks and sides go in pairs. The sign of a side picks the half in which the piece
            // lies; a side of 0 makes all distances 0 and so keeps the whole loop.
            for (size_t i = 0; i < piece.breaks.size(); ++i) {
                const BreakPlane_s between = PlaneOf(*read<db_pour_break_s>(piece.breaks[i]));
                left = leftOf(left, between.on, between.normal * piece.sides[i]);
            }
            section.Add(joint.AreaOf(left));
            // Clipped to the face before measuring, which is closer than the overlap of two
            // rectangles that Joint_c::Parts uses. The loop is given away here, so the section has
            // to be added first.
            common.Add(joint.AreaOf(joint.WithinFace(std::move(left))));
        }
    }

    bool IsParted() const { return isPartedBy(face, section, common); }
    // A joint drawn shallower than the concrete still crosses it, if its line covers more than 0.9
    // of the section's length.
    bool IsCrossed() const {
        return common.Length(0) > section.Length(0) * 0.9 && common.Length(1) > 1;
    }  // by the line, whatever its depth
};

// Sends a short line through the point, 0.0707 to either side, and asks for about half of its
// 0.1414 to lie in the solid. It is shorter than Beyond, so that a probe set off from a face by
// that much doesn't reach back through it.
bool hasInside(const Solid_t& solid, const Vector_c& p) {
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c reach{0.03, 0.04, 0.05};  // along no face
    std::vector<Vector_c> met;
    double inside = 0;
    solids::IntersectLine(solid, p - reach, p + reach, met, &inside);
    return inside > 0.07;
}

constexpr double Beyond = 0.1;  // a face, and much closer to it than to its edges: the concrete there may end askew

// The middle of a face may lie in a hole or, if it is L-shaped, outside. Hence a point 2 inward
// from the middle of the longest edge; the normal tells which way is inward.
Vector_c placeOn(const solids::Face_s& face) {  // beside its longest edge
    const solids::Solid_c& solid = *face.solid;
    const std::vector<int>& corners = solid.loops[size_t(face.firstLoop)].vertices;
    Vector_c place;
    double longest = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c &a = solid.vertices[size_t(corners[i])], &b = solid.vertices[size_t(corners[(i + 1) % corners.size()])];
        const double length = geometry::Distance(a, b);
        if (length <= longest) continue;
        longest = length;
        place = (a + b) / 2 + Normalised(Cross(face.normal, b - a)) * 2;
    }
    return place;
}

// Of the first loop alone: holes are left out, in the areas taken from it as well.
std::vector<Vector_c> cornersOf(const solids::Face_s& face) {
    std::vector<Vector_c> corners;
    for (const int corner : face.solid->loops[size_t(face.firstLoop)].vertices) corners.push_back(face.solid->vertices[size_t(corner)]);
    return corners;
}

Solid_t halfOf(const Solid_t& whole, const Joint_c& joint, int id, bool takesFront) {
    solids::Body_s body;
    body.shapes = {whole};
    body.cuts = {joint.Cut(id, takesFront)};
    return solids::Build(body);
}

// The pointers lead into the solid, which has to be kept as long as they are used. No solid adds
// none.
void addFacesAt(std::vector<const solids::Face_s*>& faces, const Solid_t& solid, int joint) {
    for (const solids::Face_s& face : solid ? std::span(solid->faces) : std::span<const solids::Face_s>())
        if (face.name == "c" + std::to_string(joint)) faces.push_back(&face);
}

// Where the concrete has a face in the plane of the joint, one of its halves has both as one.
Solid_t smallerAt(int joint, const Solid_t& one, const Solid_t& other) {
    const auto areaOf = [joint](const Solid_t& half) {
        std::vector<const solids::Face_s*> faces;
        addFacesAt(faces, half, joint);
        double area = 0;
        for (const solids::Face_s* const face : faces) area += geometry::Length(geometry::AreaVector(cornersOf(*face)));
        // A half without such a face must not win with an area of 0.
        return area > 0 ? area : 1e300;
    };
    return areaOf(one) > areaOf(other) ? other : one;
}

class Cells_c {  // between the planes of all joints
public:
    // Each plane cuts all cells through and through, even where the face of its joint doesn't
    // reach: two that cross in a block leave four cells. Join puts together again what was parted
    // for nothing.
    Cells_c(const Solid_t& whole, const std::vector<const db_pour_break_s*>& drawn) : cells{whole} {
        for (const db_pour_break_s* const joint : drawn) {
            const int id = joint->id;
            // Kept in step with `planes`: one index serves both, in findSides as in close.
            joints.push_back(id);
            planes.emplace_back(*joint);
            std::vector<Solid_t> smaller;
            for (const Solid_t& cell : cells)
                for (const bool takesFront : {false, true}) {
                    const Solid_t half = halfOf(cell, planes.back(), id, takesFront);
                    // One cut that could not be made spoils the whole division, and Join then
                    // returns nothing.
                    isSound &= !half || !(half->flags & solids::SolidCutLeftOut);
                    // A half may fall into lumps that don't hang together, and these can belong to
                    // different pours.
                    for (const Solid_t& piece : solids::PiecesOf(half)) smaller.push_back(piece);
                }
            cells = std::move(smaller);
        }
    }

    // First the sides between cells, then the joints that close them, then one number for all
    // cells linked by open sides. Empty if the division can't be relied on.
    std::vector<CastPiece_s> Join() {
        if (!isSound) return {};
        findSides();
        for (size_t joint = 0; joint < joints.size(); ++joint) close(joint);
        std::vector<size_t> pours(cells.size());  // the same number for those that are cast as one
        std::iota(pours.begin(), pours.end(), 0);
        // Gives all cells of one pour the number of the other. With cells 0, 1, 2 an open side
        // from 1 to 2 makes 0, 1, 1, and one from 0 to 1 then 0, 0, 0. The values are copied,
        // since the entries they come from change meanwhile.
        for (const Side_s& side : sides)
            if (!side.joint) std::ranges::replace(pours, size_t(pours[side.beyond]), size_t(pours[side.cell]));
        std::vector<CastPiece_s> pieces;
        for (size_t first = 0; first < cells.size(); ++first) {
            const size_t pour = pours[first];
            // Each pour is gathered once, at the first cell that has its number.
            if (std::ranges::find(pours, pour) - pours.begin() != std::ptrdiff_t(first)) continue;
            CastPiece_s& piece = pieces.emplace_back();
            for (size_t cell = first; cell < cells.size(); ++cell)
                if (pours[cell] == pour) add(piece, cells[cell]);
            for (const int joint : joints)
                if (std::ranges::any_of(sides, [&](const Side_s& side) {
                        return side.joint == joint && (pours[side.cell] == pour || pours[side.beyond] == pour);
                    }))
                    piece.joints.push_back(joint);
        }
        // Of several pieces each must be bounded by some joint. One that isn't lies apart for
        // another reason, and then there is no division at all. A single piece may do without.
        const bool areBounded = std::ranges::none_of(pieces, [](const CastPiece_s& piece) { return piece.joints.empty(); });
        return pieces.size() < 2 || areBounded ? pieces : std::vector<CastPiece_s>();
    }

private:
    struct Side_s {  // between two cells
        size_t cell, beyond, plane;
        Points_t corners;
        int joint = 0;  // that parts them. 0: they are cast as one
    };

    void findSides() {
        for (size_t cell = 0; cell < cells.size(); ++cell)
            for (const solids::Face_s& face : cells[cell]->faces)
                for (size_t i = 0; i < joints.size(); ++i) {
                    if (face.name != "c" + std::to_string(joints[i])) continue;
                    // Looks just outside the face, beside its edge. No cell there means that the
                    // face is on the outside of the concrete.
                    const size_t beyond = cellAt(placeOn(face) + face.normal * Beyond);
                    if (beyond != cells.size()) addSide({cell, beyond, i, cornersOf(face)});
                }
    }

    void addSide(Side_s side) {  // seen from both cells. In one of them it may be larger: with a face of the concrete in the same plane
        const Joint_c& joint = planes[side.plane];
        const Area_s area = joint.AreaOf(side.corners);
        for (Side_s& known : sides) {
            const Area_s other = joint.AreaOf(known.corners);
            // The same side seen from its other cell has the two indices swapped. Planes are
            // compared by place, not by index, because two joints may lie in one plane.
            if (known.cell != side.beyond || known.beyond != side.cell || !joint.LiesInPlaneOf(planes[known.plane]) || !other.Touches(area))
                continue;
            // The smaller outline is the one both cells share.
            if (area.Size() < other.Size()) known = std::move(side);
            return;
        }
        sides.push_back(std::move(side));
    }

    // A joint goes through all that hangs together with its face in its plane, as far as the joints before it.
    void close(size_t joint) {
        // Begins with the sides that the face itself parts and spreads from these to neighbours in
        // the same plane. Sides closed by an earlier joint stay with that one.
        std::vector<size_t> closed;
        const auto take = [&](size_t side) {
            sides[side].joint = joints[joint];
            closed.push_back(side);
        };
        const auto isOpen = [&](size_t side) { return !sides[side].joint && planes[joint].LiesInPlaneOf(planes[sides[side].plane]); };
        for (size_t i = 0; i < sides.size(); ++i)
            if (isOpen(i) && planes[joint].Parts(sides[i].corners)) take(i);
        // The list grows while it is walked, hence indices instead of iterators. It ends, since a
        // side that was taken is no longer open.
        for (size_t next = 0; next < closed.size(); ++next)
            for (size_t i = 0; i < sides.size(); ++i)
                if (isOpen(i) && hangTogether(sides[closed[next]], sides[i], planes[joint])) take(i);
    }

    // Touching in the plane isn't enough: a cell of one side must also be linked to its
    // counterpart at the other by a side that is still open. So a joint stops at one that was
    // closed before it.
    bool hangTogether(const Side_s& one, const Side_s& other, const Joint_c& joint) const {
        const auto areCastAsOne = [&](size_t a, size_t b) {
            return std::ranges::any_of(sides, [&](const Side_s& side) {
                return !side.joint && ((side.cell == a && side.beyond == b) || (side.cell == b && side.beyond == a));
            });
        };
        return joint.AreaOf(one.corners).Touches(joint.AreaOf(other.corners)) &&
               (areCastAsOne(one.cell, other.cell) || areCastAsOne(one.beyond, other.beyond));
    }

    // The number of cells if none has the point inside.
    size_t cellAt(const Vector_c& p) const {
        return size_t(std::ranges::find_if(cells, [&](const Solid_t& cell) { return hasInside(cell, p); }) - cells.begin());
    }

    // Cells that don't unite with any solid so far stay beside them as a further solid of the same
    // piece.
    static void add(CastPiece_s& piece, const Solid_t& cell) {
        for (Solid_t& solid : piece.solids)
            if (const Solid_t both = solids::Unite(solid, cell)) {
                solid = both;
                return;
            }
        piece.solids.push_back(cell);
    }

    Ids_t joints;
    std::vector<Joint_c> planes;
    std::vector<Solid_t> cells;
    std::vector<Side_s> sides;
    bool isSound = true;
};

}  // namespace

// Cuts at 1 before and 1 behind the plane and keeps the smaller section, since in the plane itself
// the concrete may have a face. At the outer face of a block one of the two is empty, and so is
// the result. The axes must be square unit vectors for the distance to be 1.
std::vector<solids::SectionPolygon_s> SectionBetween(const Solid_t& solid, const Vector_c& on, const Vector_c& x, const Vector_c& y) {
    std::vector<solids::SectionPolygon_s> least;
    double leastArea = 1e300;
    for (const double beside : {-1., 1.}) {
        const Vector_c from = on + Cross(x, y) * beside, points[] = {from, from + x * 1000, from + y * 1000};
        std::vector<solids::SectionPolygon_s> polygons = solids::IntersectPlane(solid, points).polygons;
        double area = 0;
        for (const solids::SectionPolygon_s& polygon : polygons) area += geometry::Length(geometry::AreaVector(polygon.loops[0].points));
        if (area >= leastArea) continue;
        leastArea = area;
        least = std::move(polygons);
    }
    return least;
}

bool MeetsSeveralPieces(const db_pour_break_s& one, const Ids_t& parts) {
    const Joint_c joint(one);
    std::vector<Area_s> apart;
    bool areSquare = true;
    for (const int id : parts) {
        if (!isOnBothSides(HullOf(id), joint.plane)) continue;
        for (const solids::SectionPolygon_s& polygon : joint.SectionOf(solids::GetQueryInterface()->sol_create(id))) {
            const Points_t& outline = polygon.loops[0].points;
            apart.push_back(joint.AreaOf(outline));
            // Square if the outline fills more than 0.98 of its rectangle; otherwise rectangles
            // could touch where the concrete doesn't.
            areSquare &= geometry::Length(geometry::AreaVector(outline)) > apart.back().Size() * 0.98;
        }
    }
    if (apart.size() < 2) return false;
    if (!areSquare) return true;  // only their solids tell whether they touch
    // Starts from one section and draws in whatever touches those already there, so that a chain
    // counts as one piece. What is left over at the end lies apart.
    std::vector<Area_s> together{apart.back()};
    apart.pop_back();
    for (size_t i = 0; i < together.size(); ++i)
        std::erase_if(apart, [&](const Area_s& area) {
            if (!area.Touches(together[i])) return false;
            together.push_back(Area_s(area));
            return true;
        });
    return !apart.empty();
}

bool GoesThrough(const db_pour_break_s& joint, int part, const db_pour_s& piece) {
    return Meeting_s(Joint_c(joint), part, piece).IsParted();
}

// Joints that cross a part along its whole section come first, those that end within it after
// them, so that the latter can end at the former. Within both groups the order given is kept.
Ids_t InOrderOfWork(const Ids_t& joints, const Ids_t& parts) {
    Ids_t through, ending;
    for (const int id : joints) {
        const Joint_c joint(*read<db_pour_break_s>(id));
        const bool isThrough = std::ranges::any_of(parts, [&](int part) {
            const Points_t hull = HullOf(part);
            // The tests of the hull come first because they are cheap: Meeting_s needs the solid.
            return isOnBothSides(hull, joint.plane) && joint.face.Touches(joint.AreaOf(hull)) && Meeting_s(joint, part, {}).IsCrossed();
        });
        (isThrough ? through : ending).push_back(id);
    }
    through.insert(through.end(), ending.begin(), ending.end());
    return through;
}

// Each id must be that of a joint in the model, as its record is used without asking.
std::vector<CastPiece_s> PartByJoints(const Solid_t& whole, const Ids_t& joints) {
    std::vector<const db_pour_break_s*> drawn;
    for (const int id : joints) drawn.push_back(read<db_pour_break_s>(id));
    return Cells_c(whole, drawn).Join();
}

bool ReachesTo(const db_pour_break_s& drawn, int concrete, const Vector_c& place) {
    const Joint_c joint(drawn);
    const Area_s at = joint.AreaOf({place});
    // Along the line of the joint its depth doesn't matter. Beyond its ends, the pours 2 before
    // and 2 behind the place decide.
    if (at.low[0] > joint.face.low[0] - 1 && at.low[0] < joint.face.high[0] + 1) return true;
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c beside = joint.plane.normal * 2;  // its line ends before, but the joint goes on
    return Model_i::Get()->GetPourAt(concrete, place - beside) != Model_i::Get()->GetPourAt(concrete, place + beside);
}

bool IsPartedBy(const Solid_t& whole, const Points_t& face) {
    db_pour_break_s joint;
    // It must not be 0 either, which marks a side as open. The number serves for the names of the
    // cut faces as well.
    joint.id = -1;  // it isn't in the model yet
    joint.vertices = face;
    joint.faces = {{{0, 1, 2, 3}}};
    return Cells_c(whole, {&joint}).Join().size() > 1;
}

Solid_t ConcreteOf(const Ids_t& parts, int accuracy, std::vector<Solid_t>& beside) {
    constexpr unsigned cast = solids::ModeUsual & ~solids::ModeBoltHoles;
    Solid_t whole;
    for (const int part : parts) {
        // Holds while the solid of this part is made, so that bolt holes don't count as missing
        // concrete.
        const solids::SolidMode mode(cast);
        const Solid_t solid = solids::GetQueryInterface()->sol_create(part, accuracy);
        // The first solid becomes the whole, and later ones are united with it or put beside it.
        // Those put beside aren't tried again, so the order of the parts matters.
        if (const Solid_t both = whole && solid ? solids::Unite(whole, solid) : solid)
            whole = both;
        else if (solid)
            beside.push_back(solid);
    }
    return whole;
}

std::vector<Vector_c> WhereCut(const Solid_t& solid, const BreakPlane_s& plane) {
    std::vector<Vector_c> met;
    for (const solids::Edge_s& edge : solid ? solid->edges : std::vector<solids::Edge_s>()) {
        const Vector_c &a = solid->vertices[size_t(edge.a)], &b = solid->vertices[size_t(edge.b)];
        const double before = Dot(a - plane.on, plane.normal), behind = Dot(b - plane.on, plane.normal);
        // An end on the plane counts as behind it, so an edge within the plane gives nothing, and
        // the divisor can't be 0. The points come in the order of the edges, not around the
        // section.
        if ((before > 0) != (behind > 0)) met.push_back(a + (b - a) * (before / (before - behind)));
    }
    return met;
}

void LayCopiedJoint(int copy, int joint, const std::vector<std::vector<Vector_c>>& outlines) {
    struct Axes_s {
        Vector_c at, x, y;
    };
    const auto axesOf = [](const Points_t& corners) {  // of the face, which may have been turned or mirrored
        Axes_s axes{corners[0], Normalised(corners[1] - corners[0]), {}};
        // The second axis points to the corner farthest from the first edge instead of following
        // from a normal. In a mirrored copy it is mirrored too, and outlines land on the right
        // side.
        const Vector_c farthest =
            std::ranges::max(corners, {}, [&](const Vector_c& p) { return geometry::Length(Cross(axes.x, p - axes.at)); });
        axes.y = Normalised(farthest - axes.at - axes.x * Dot(farthest - axes.at, axes.x));
        return axes;
    };
    const db_pour_break_s *const drawn = read<db_pour_break_s>(joint), *const copied = read<db_pour_break_s>(copy);
    if (!drawn || !copied || drawn->vertices.size() < 3 || copied->vertices.size() < 3 || outlines.empty()) return;
    const Axes_s from = axesOf(drawn->vertices), to = axesOf(copied->vertices);
    // Outlines are measured from the first corner of the original and laid out from that of the
    // copy. Their common rectangle becomes the new face, whatever shape they had.
    Area_s area;
    for (const Points_t& outline : outlines)
        for (const Vector_c& p : outline) {
            const double u = Dot(p - from.at, from.x), v = Dot(p - from.at, from.y);
            area.Add({{u, v}, {u, v}});
        }
    edit<db_pour_break_s>(copy, [&](db_pour_break_s& one) {
        one.vertices.clear();
        for (const auto& [u, v] :
             {std::pair(area.low[0], area.low[1]), {area.high[0], area.low[1]}, {area.high[0], area.high[1]}, {area.low[0], area.high[1]}})
            one.vertices.push_back(to.at + to.x * u + to.y * v);
        one.faces = {{{0, 1, 2, 3}}};
    });
}

std::vector<std::vector<Vector_c>> OutlinesOfJoint(int joint, int part) {
    const Solid_t solid = read<db_pour_break_s>(joint) ? solids::GetQueryInterface()->sol_create(part) : nullptr;
    Ids_t joints;
    for (const int pour : db().Referrers(part, DB_POUR_OBJECT))
        for (const int id : read<db_pour_s>(pour)->breaks)
            if (read<db_pour_break_s>(id)) addOnce(joints, id);
    // Nothing for a joint that bounds no pour of this part.
    if (!solid || !has(joints, joint)) return {};
    const Joint_c own(*read<db_pour_break_s>(joint));
    const Solid_t half = smallerAt(joint, halfOf(solid, own, joint, false), halfOf(solid, own, joint, true));
    std::vector<Solid_t> pieces = solids::PiecesOf(half);
    for (const int id : joints) {  // where it may end
        const Joint_c other(*read<db_pour_break_s>(id));
        // Leaves out the joint itself, and others in its plane, which can't end it.
        if (other.LiesInPlaneOf(own)) continue;
        std::vector<Solid_t> smaller;
        for (const Solid_t& piece : pieces)
            for (const bool takesFront : {false, true})
                std::ranges::copy(solids::PiecesOf(halfOf(piece, other, id, takesFront)), std::back_inserter(smaller));
        pieces = std::move(smaller);
    }
    const geometry::SystemScope global{geoTransformation_t()};
    // A face parts something only if different pours lie 0.1 before and behind it.
    const auto isBetweenPours = [&](const solids::Face_s* face) {
        const Vector_c on = placeOn(*face), step = face->normal * Beyond;
        return Model_i::Get()->GetPourAt(part, on + step) != Model_i::Get()->GetPourAt(part, on - step);
    };
    std::vector<const solids::Face_s*> faces;
    for (const Solid_t& piece : pieces) addFacesAt(faces, piece, joint);
    // If the joint goes through everywhere, the cuts by the others were needless, and the
    // undivided faces of the half give fewer outlines. Otherwise just those pieces stay at which
    // it really parts two pours.
    if (std::ranges::all_of(faces, isBetweenPours)) {
        faces.clear();
        addFacesAt(faces, half, joint);
    } else {
        std::erase_if(faces, std::not_fn(isBetweenPours));
    }
    std::vector<std::vector<Vector_c>> outlines;
    for (const solids::Face_s* const face : faces) outlines.push_back(cornersOf(*face));
    return outlines;
}

// Only the first side is asked. A pour without sides isn't such a one.
bool IsPartedByFaces(const db_pour_s& pour) { return !pour.sides.empty() && pour.sides[0] == 0; }

bool HasInside(const CastPiece_s& piece, const Vector_c& p) {
    return std::ranges::any_of(piece.solids, [&](const Solid_t& solid) { return hasInside(solid, p); });
}

// Halfway between a place on the first face and what the line inward from there meets: through a
// wall of 200 that is a depth of 100. The piece must have a solid.
Vector_c PlaceInside(const CastPiece_s& piece) {
    const geometry::SystemScope global{geoTransformation_t()};
    const solids::Face_s& face = piece.solids[0]->faces[0];
    const Vector_c on = placeOn(face);
    std::vector<Vector_c> met;
    constexpr double far = 1e6;
    // Starts 0.1 below the face, so as not to meet that one itself.
    solids::IntersectLine(piece.solids[0], on - face.normal * 0.1, on - face.normal * far, met);
    return met.empty() ? on : (on + met[0]) / 2;
}

}  // namespace model::objects
