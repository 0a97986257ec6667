/*
 * Carries a change of section of walls, beams and columns on to the concrete parts, floors and
 * level steel beams that were flush with them or ended at them. Parts are first measured as they
 * were before the change, as faces with a distance gone outwards. FlushParts_c starts from the
 * thickened parts and hands these distances from face to face, round after round, until no part
 * takes a new one. Records are written after the last round, so contacts are found between old
 * positions. Changed parts that then stand out over a floor edge are kept per model until
 * TakeStandingOut fetches them.
 */
#include "corpa/objects/concrete_ends.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/storey_walls.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "voluma/unroll.h"

using geometry::Dot;

namespace model::objects {

namespace {

// Same is the slack within which two faces count as lying in one plane. A side that moved by
// Farthest or more is taken as not having moved, so nothing follows it.
constexpr double Same = 1, Farthest = 500;
constexpr double WidestJoint = 20;  // of precast concrete
// Largest z of a unit direction that still counts as level, about 1.1 degrees.
constexpr double Upright = 0.02;

struct Range_s {
    double low = 0, high = 0;
    double Length() const { return high - low; }
    // Negative when the two are apart, and then it is the gap: 0 to 10 and 15 to 20 give 10 - 15 =
    // -5. Callers compare it with -WidestJoint to let a joint lie between.
    double CommonWith(const Range_s& o) const { return std::min(high, o.high) - std::max(low, o.low); }
};

// Measured from the global origin, so ranges compare only when taken along the same direction. The
// points must not be empty, and the direction must have unit length for the result to be a length.
Range_s rangeOf(const std::vector<Vector_c>& points, const Vector_c& direction) {
    const auto place = [&direction](const Vector_c& p) { return Dot(p, direction); };
    const auto [low, high] = std::ranges::minmax(points, {}, place);
    return {place(low), place(high)};
}

// The corners stay at the old position while by grows, so contacts don't depend on how far the
// rounds have got.
struct Face_s {  // an upright one, as it was
    Vector_c outwards;
    std::vector<Vector_c> corners;
    // Negative is inwards. Zero also stands for undecided: follow() gives a way only to faces that
    // still have zero, which is what ends the rounds.
    double by = 0;           // so far it has gone outwards
    int curve = IsStraight;  // else this is a chord of that one, and meets nothing itself

    static constexpr int IsStraight = -1;

    // Level, and reversed for a face that looks the other way. Two opposite faces must therefore
    // both be measured along one of them, as contactOf does.
    Vector_c Along() const { return geometry::Cross(outwards, {0, 0, 1}); }
    Range_s Length() const { return rangeOf(corners, Along()); }
};

// The same on an arc: a side of a curved wall, or an edge of a floor.
struct CurvedFace_s {
    solids::Arc_s arc;     // of the corners of a floor, or of the line on which a wall was drawn
    double radius = 0;     // as it was
    bool isOuter = false;  // it looks away from the centre
    Range_s height;
    double by = 0;  // so far it has gone outwards

    Vector_c Centre() const { return arc.middle - arc.out * arc.radius; }
    Vector_c OutwardsAt(const Vector_c& p) const {
        const Vector_c away = p - Centre();
        return geometry::Normalised(Vector_c{away.x, away.y, 0}) * (isOuter ? 1 : -1);
    }
    // In radians, as arc.half is a length on the arc. Length() uses the radius of the face
    // instead: with an arc radius of 1000, a half of 500 and a face radius of 1100 the angle is
    // 0.5 and the length 1100.
    double HalfAngle() const { return arc.half / arc.radius; }
    double Length() const { return 2 * HalfAngle() * radius; }
};

// Made once per part by partNow. Only the ways in it change afterwards: by of the faces and
// curves, and asWhole.
struct Part_s {
    Shapes_t legs;                           // as they were
    std::vector<Face_s> ends, edges, sides;  // of a member, of a floor; sides in pairs
    std::vector<CurvedFace_s> curves;
    std::vector<Face_s> ofCorbel;  // both ends of a short piece, which may be one
    // Once set, the part is moved without changing its length, and follow() takes no further way
    // for it.
    Vector_c asWhole = {};         // so far that has gone
    // False when the part's own ends or contour differ from before, so that no way is added to a
    // change already made there. Its faces still count for its neighbours.
    bool mayFollow = false;        // it still ends where it did
    bool isThicker = false, isSteel = false, isWall = false;
    bool isSteady = false;  // a column, or a wall as high as a storey: it keeps its place on a floor, whatever becomes of that
};

// Where a face lies flush with that of another part, or ends at it.
struct Contact_s {
    enum Place_e { Beside, Below, Above } place = Beside;  // the other one
    bool isFlush = false;
    bool isOfEnd = false, isSteady = false;  // the other one
    Range_s length;                          // along the face
    double way = 0;                          // so far the face goes outwards to follow
};
// Finds how one straight face touches another, from their old positions. Faces looking the same
// way can be flush; opposite ones let the face end at the other. If a wall side goes out by 20, a
// floor edge that ends at it gets way 20 * -1 = -20, so it draws back, while a flush edge gets
// +20.
std::optional<Contact_s> contactOf(const Face_s& face, const Face_s& other) {
    constexpr double parallel = 0.9999;
    const double facing = Dot(face.outwards, other.outwards);
    if (std::abs(facing) < parallel || face.curve != Face_s::IsStraight || other.curve != Face_s::IsStraight) return {};
    const Range_s place = rangeOf(face.corners, other.outwards);
    // How far the face lies in front of the other one. A face ending at x = 100 before a side at x
    // = 110 that looks towards it has a gap of 10, within the 21 allowed for a joint. Flush faces
    // get 1.
    const double gap = place.low - Dot(other.corners.front(), other.outwards);
    const bool isFlush = facing > 0;
    if (place.Length() > Same || gap < -Same || gap > (isFlush ? Same : WidestJoint + Same)) return {};
    const Range_s own = face.Length(), its = rangeOf(other.corners, face.Along()), height = rangeOf(face.corners, {0, 0, 1}),
                  itsHeight = rangeOf(other.corners, {0, 0, 1});
    const bool isBeside = height.CommonWith(itsHeight) > Same;
    // Parts on top of each other may have a joint between them in height. Flush ones beside each
    // other may have it lengthwise: 0 to 3000 and 3015 to 6000 overlap by -15 and still touch.
    // Otherwise a real overlap is needed.
    if (height.CommonWith(itsHeight) < -WidestJoint || own.CommonWith(its) < (isBeside && isFlush ? -WidestJoint : Same)) return {};
    // Across such a joint the length runs backwards, from 3015 to 3000. wayOfEdge counts that as
    // zero length.
    Contact_s contact{.isFlush = isFlush, .length = {std::max(own.low, its.low), std::min(own.high, its.high)}, .way = other.by * facing};
    if (!isBeside) contact.place = itsHeight.low < height.low ? Contact_s::Below : Contact_s::Above;
    return contact;
}

// The same for arcs, which must share their centre in plan. The gap is then the difference of the
// radii: an outer face of radius 5000 before an inner one of 5010 has 10. Unlike straight faces,
// flush arcs need a real overlap in length.
std::optional<Contact_s> contactOf(const CurvedFace_s& face, const CurvedFace_s& other) {
    Vector_c aside = other.Centre() - face.Centre();
    aside.z = 0;
    const bool isFlush = face.isOuter == other.isOuter;
    const double gap = (other.radius - face.radius) * (face.isOuter ? 1 : -1);
    if (geometry::Length(aside) > Same || gap < -Same || gap > (isFlush ? Same : WidestJoint + Same)) return {};
    // Signed angle in plan from the middle of this arc to the middle of the other. Lengths count
    // from the middle of this face: with turn 0.2, both halves 0.5 and radius 1000 the contact
    // goes from -300 to 500.
    const double turn = std::atan2(Dot(geometry::Cross(face.arc.out, other.arc.out), {0, 0, 1}), Dot(face.arc.out, other.arc.out)),
                 half = face.HalfAngle(), itsHalf = other.HalfAngle();
    const Range_s length{std::max(-half, turn - itsHalf) * face.radius, std::min(half, turn + itsHalf) * face.radius};
    const double common = face.height.CommonWith(other.height);
    if (length.Length() < Same || common < -WidestJoint) return {};
    Contact_s contact{.isFlush = isFlush, .length = length, .way = isFlush ? other.by : -other.by};
    if (common <= Same) contact.place = other.height.low < face.height.low ? Contact_s::Below : Contact_s::Above;
    return contact;
}

// Keeps the sign of the one with the larger size; of two equally large ones the second wins.
double farther(double a, double b) { return std::abs(a) > std::abs(b) ? a : b; }

// Compares the start of the first leg along its own axis only, so a part that was shifted sideways
// still counts as ending where it did.
bool isAsLong(const Shapes_t& was, const Shapes_t& is) {  // it ends where it did
    return AreAlike(was, is) && was.front().corners == is.front().corners && std::abs(was.back().high.x - is.back().high.x) < Same &&
           geometry::Distance(was.front().x * Dot(was.front().origin, was.front().x), is.front().x * Dot(is.front().origin, is.front().x)) <
               Same;
}

// Start first, then end. moveMember relies on this order.
std::vector<Face_s> endsOf(const Shapes_t& legs) {
    std::vector<Face_s> ends;
    const auto add = [&ends](const Shape_s& leg, double at, const Vector_c& outwards) {
        ends.push_back({outwards, {}});
        for (const double y : {leg.low.y, leg.high.y})
            for (const double z : {leg.low.z, leg.high.z}) ends.back().corners.push_back(leg.origin + leg.DirectionToGlobal({at, y, z}));
    };
    add(legs.front(), legs.front().low.x, -legs.front().x);
    add(legs.back(), legs.back().high.x, legs.back().x);
    return ends;
}

// Edge i runs from corner i to the next, and its first corner is corner i. addCurvedEdges and
// moveEdges find contour points by that.
std::vector<Face_s> edgesOf(const Shape_s& plate) {
    const size_t count = plate.corners.size();
    double area = 0;
    for (size_t i = 0; i < count; ++i) {
        const Vector_c &a = plate.corners[i], &b = plate.corners[(i + 1) % count];
        // Sums up to twice the signed area, of which only the sign is used: it tells the sense of
        // the contour, and with it which side of an edge is outside. The square 0,0 10,0 10,10
        // 0,10 gives 200, so its directions are turned round.
        area += a.x * b.y - b.x * a.y;
    }
    std::vector<Face_s> edges;
    for (size_t i = 0; i < count; ++i) {
        edges.push_back({plate.DirectionToGlobal(EdgeOf(plate.corners, i).Aside()) * (area > 0 ? -1 : 1), {}});
        for (const Vector_c& corner : {plate.corners[i], plate.corners[(i + 1) % count]})
            for (const double z : {plate.low.z, plate.high.z})
                edges.back().corners.push_back(plate.origin + plate.DirectionToGlobal({corner.x, corner.y, z}));
    }
    return edges;
}

// Both ends must be less than 1000 high and their planes less than 1000 apart. Other than two
// ends, as an upright plate of another form may have, makes it no corbel.
bool isCorbelLong(const std::vector<Face_s>& ends) {
    constexpr double longest = 1000;
    const auto isNear = [&ends](const Face_s& end) {
        return rangeOf(end.corners, {0, 0, 1}).Length() < longest &&
               std::abs(Dot(end.corners.front() - ends.front().corners.front(), end.outwards)) < longest;
    };
    return ends.size() == 2 && std::ranges::all_of(ends, isNear);
}

// Adds the two faces across each level axis of the section, the negative one first. A level beam
// or wall thus gets two sides per leg and a plumb column four; follow() and addCurvedSides tell
// them apart by that count.
void addSides(std::vector<Face_s>& sides, const Shape_s& leg, const Shape_s* now) {  // that leg, if it has got another section
    for (const Axis_t axis : {&Vector_c::y, &Vector_c::z}) {
        const Vector_c way = leg.DirectionToGlobal(Unit(axis));
        if (std::abs(way.z) > Upright) continue;
        for (const double sign : {-1.0, 1.0}) {
            const auto at = [&](const Shape_s& of) { return sign > 0 ? of.high.*axis : of.low.*axis; };
            Face_s side{way * sign, {}};
            for (const double x : {leg.low.x, leg.high.x})
                for (const double other : {-1.0, 1.0}) {
                    // Gives the corner its place on the remaining axis; the next two lines
                    // overwrite the other two coordinates.
                    Vector_c corner = other > 0 ? leg.high : leg.low;
                    corner.x = x;
                    corner.*axis = at(leg);
                    side.corners.push_back(leg.origin + leg.DirectionToGlobal(corner));
                }
            // A side counts as moved only if the width itself changed. A part that was merely
            // shifted keeps by at 0 and draws nothing along.
            const bool isThicker = now && std::abs(now->high.*axis - now->low.*axis - leg.high.*axis + leg.low.*axis) > PointTolerance;
            // The shift of the leg plus that of the face within it. A width going from 200 to 300
            // about its middle gives 50 on both sides; if the leg is also shifted by 50 towards
            // the second side, the sides get 0 and 100.
            const double by = isThicker ? (Dot(now->origin - leg.origin, way) + at(*now) - at(leg)) * sign : 0;
            if (std::abs(by) > PointTolerance && std::abs(by) < Farthest) side.by = by;
            sides.push_back(side);
        }
    }
}

bool isOnArc(const db_corner_s& corner) { return corner.chamfer == geometry::CornerArcPoint; }

// Gives none for an arc that isn't level, since the curved faces are compared in plan. The radius
// starts as that of the line; addCurvedSides alters it for a wall.
std::optional<CurvedFace_s> curveThrough(const Vector_c& start, const Vector_c& between, const Vector_c& end) {
    constexpr double upright = 0.999;
    CurvedFace_s curve;
    if (!solids::ArcThrough(start, between, end, curve.arc) || std::abs(curve.arc.up.z) < upright) return {};
    curve.radius = curve.arc.radius;
    return curve;
}

// An arc point and its two neighbours make one curve in place of two chords. The contour must have
// as many corners as the part has edges, which partNow checks.
void addCurvedEdges(Part_s& part, const std::vector<db_corner_s>& contour) {
    const size_t count = contour.size();
    for (size_t i = 0; i < count; ++i) {
        const size_t before = (i + count - 1) % count, next = (i + 1) % count;
        // Where two arc points follow each other, no curve is made around them and their edges
        // stay straight.
        if (!isOnArc(contour[i]) || isOnArc(contour[before]) || isOnArc(contour[next])) continue;
        const auto cornerOf = [&](size_t corner) { return part.edges[corner].corners.front(); };
        std::optional<CurvedFace_s> curve = curveThrough(cornerOf(before), cornerOf(i), cornerOf(next));
        if (!curve) continue;
        curve->isOuter = Dot(part.edges[i].outwards, curve->arc.out) > 0;
        curve->height = rangeOf(part.edges[i].corners, {0, 0, 1});
        // Takes both chords out of the straight contacts. The curve gets the way instead, and
        // wayAt reads it back from here.
        part.edges[before].curve = part.edges[i].curve = int(part.curves.size());
        part.curves.push_back(*curve);
    }
}

// Of a wall or beam, from the sides of its legs. `on`: a point of the line that the arc follows, in the first leg.
void addCurvedSides(Part_s& part, size_t leg, const Vector_c& on, const std::optional<CurvedFace_s>& line) {
    // Needs exactly two sides per leg, because they are found by the number of the leg.
    if (!line || part.sides.size() != 2 * part.legs.size()) return;
    for (const Face_s& side : {part.sides[2 * leg], part.sides[2 * leg + 1]}) {
        CurvedFace_s& curve = part.curves.emplace_back(*line);
        curve.isOuter = Dot(side.outwards, on - line->Centre()) > 0;
        // From the drawn line to the side itself. With a line of radius 5000 in the middle of a
        // wall 200 wide, both sides lie 100 outwards from it, which gives 5100 outside and 4900
        // inside.
        curve.radius += Dot(side.corners.front() - on, side.outwards) * (curve.isOuter ? 1 : -1);
        curve.height = rangeOf(side.corners, {0, 0, 1});
        curve.by = side.by;
    }
}

void addCurvedSides(Part_s& part, const db_part_s& record) {
    if (!isPolybeam(record)) {
        const Shape_s &first = part.legs.front(), &last = part.legs.back();
        // Such a part bends evenly over its whole length, so its start, the beginning of the
        // middle leg and its end fix the arc.
        if (record.radius != 0 && part.legs.size() > 2)
            addCurvedSides(part, 0, first.origin,
                           curveThrough(first.origin, part.legs[part.legs.size() / 2].origin, last.origin + last.x * last.high.x));
        return;
    }
    const std::vector<db_corner_s>& line = record.contour;
    // Point i is where leg i - 1 ends, so that leg supplies the sides. If the number of legs
    // doesn't fit the points, no curves are made.
    for (size_t i = 1; i + 1 < line.size() && line.size() == part.legs.size() + 1; ++i)
        if (isOnArc(line[i])) addCurvedSides(part, i - 1, line[i - 1].p, curveThrough(line[i - 1].p, line[i].p, line[i + 1].p));
}

// Objects that have a father are left out too. The part is measured as it was before the change,
// or as it is when ShapesBefore knows nothing of it.
std::optional<Part_s> partNow(int id) {  // none: neither concrete nor a straight level beam
    const auto* const record = typeOf(id) == DB_PART && !find(id)->father ? read<db_part_s>(id) : nullptr;
    if (!record) return {};
    const Shapes_t was = ShapesBefore(id), is = ShapeOf(*record, pointAt(record->start), pointAt(record->end));
    Part_s part;
    part.legs = was.empty() ? is : was;
    part.isSteel = !isConcretePart(*record);
    if (part.legs.empty()) return {};
    const Shape_s& first = part.legs.front();
    if (part.isSteel && (part.legs.size() > 1 || !first.corners.empty() || std::abs(first.x.z) > Upright)) return {};
    part.mayFollow = !is.empty() && (was.empty() || isAsLong(was, is));
    if (!first.corners.empty()) {
        constexpr double level = 0.999;
        // moveEdges changes contour points by the number of the edge, so a plate whose corners
        // don't match its contour one to one gets no edges and stays put.
        if (std::abs(first.z.z) > level && first.corners.size() == record->contour.size()) {
            part.edges = edgesOf(first);
            addCurvedEdges(part, record->contour);
        }
        // An upright plate may be a corbel as well. Of its edges only those that look sideways can
        // be its ends.
        if (!part.isSteel && std::abs(first.z.z) < Upright) {
            part.ofCorbel = edgesOf(first);
            std::erase_if(part.ofCorbel, [](const Face_s& edge) { return std::abs(edge.outwards.z) > Upright; });
            if (!isCorbelLong(part.ofCorbel)) part.ofCorbel.clear();
        }
        // Plates get no sides, so a change of their thickness starts nothing.
        return part;
    }
    constexpr double parapet = 1500;
    part.isWall = IsUprightWall(id, {0, 0, 1});
    // Steeper than 30 degrees is taken as a column. A lower wall, such as a parapet, isn't steady
    // and goes with what it stands on.
    part.isSteady = std::abs(first.x.z) > 0.5 || (part.isWall && first.high.y - first.low.y > parapet);
    // Steel gets no ends, so it can go aside with its neighbours but isn't made longer or shorter.
    if (!part.isSteel) part.ends = endsOf(part.legs);
    if (part.legs.size() == 1 && !part.isSteady && std::abs(first.x.z) < Upright && isCorbelLong(part.ends)) part.ofCorbel = part.ends;
    // The new leg is passed on only when it can be compared with the old one; otherwise the sides
    // stay at 0 and nothing follows them.
    for (size_t i = 0; i < part.legs.size(); ++i)
        addSides(part.sides, part.legs[i], AreAlike(was, is) && !IsTurned(was[i], is[i]) ? &is[i] : nullptr);
    part.isThicker = std::ranges::any_of(part.sides, [](const Face_s& side) { return side.by != 0; });
    addCurvedSides(part, *record);
    return part;
}

struct StandingOut_s {
    std::set<int> ids;
};
std::set<int>& standingOut() { return perModel<StandingOut_s>().ids; }

class FlushParts_c {
public:
    // Starts from those parts that had another section before; the rest of the set is ignored.
    explicit FlushParts_c(const std::set<int>& changed) {
        for (const int id : changed) {
            Part_s* const part = ShapesBefore(id).empty() ? nullptr : partOf(id);
            if (!part || !part->isThicker) continue;
            moved.insert(id);
            // Has to cover the largest change and a joint: a side that went 50 makes the search
            // reach 71 around a box.
            for (const Face_s& side : part->sides) reach = std::max(reach, std::abs(side.by) + WidestJoint + Same);
        }
    }

    void Follow() {
        const std::set<int> changed = moved;
        // A part comes back into moved only when one of its faces takes a way, and a face takes
        // one at most once, so the rounds end. Within a round, a part already sees the ways taken
        // by those with lower numbers.
        while (!moved.empty()) {
            std::set<int> beside;
            for (const int id : moved) {
                const Ids_t its = near(BoxAround(partOf(id)->legs), id);
                beside.insert(its.begin(), its.end());
            }
            moved.clear();
            for (const int id : beside)
                if (Part_s& part = *partOf(id); part.mayFollow && follow(id, part)) moved.insert(id);
        }
        // Judged after the last round, when it is known which floors have followed, and only for
        // the parts that changed by themselves.
        for (const int id : changed)
            if (std::ranges::any_of(partOf(id)->sides,
                                    [&](const Face_s& side) { return side.by > Same && (standsOut(id, side) || passesEdge(id, side)); }) ||
                std::ranges::any_of(partOf(id)->curves, [&](const CurvedFace_s& side) { return side.by > Same && standsOut(id, side); }))
                standingOut().insert(id);
        // Written last: parts are measured when first met, and moving records earlier would mix
        // new positions with old ones.
        for (const auto& [id, part] : parts) {
            if (!part || !part->mayFollow) continue;
            if (geometry::Length(part->asWhole) > PointTolerance)
                moveWhole(id, part->asWhole);
            else
                part->edges.empty() ? moveMember(id, *part) : moveEdges(id, *part);
        }
    }

private:
    // Keeps the answer none as well, so a part is measured once. References to entries stay valid
    // while near() adds others, because a map doesn't move its elements; follow() and Flush_s
    // depend on that.
    Part_s* partOf(int id) {
        const auto [entry, isNew] = parts.try_emplace(id);
        if (isNew) entry->second = partNow(id);
        return entry->second ? &*entry->second : nullptr;
    }

    Ids_t near(geometry::Extrema_c box, int own) {
        box.Grow(reach);  // they may have got thinner, too
        Ids_t ids = Model_i::Get()->ObjectsInBox(box);
        std::erase_if(ids, [&](int id) { return id == own || !partOf(id); });
        return ids;
    }

    std::vector<Contact_s> contactsOf(int id, const Face_s& face) {
        geometry::Extrema_c box;
        for (const Vector_c& corner : face.corners) box.Add(corner);
        std::vector<Contact_s> contacts;
        for (const int other : near(box, id))
            for (const std::vector<Face_s>* const faces : {&partOf(other)->ends, &partOf(other)->edges, &partOf(other)->sides})
                for (const Face_s& its : *faces)
                    if (auto contact = contactOf(face, its)) {
                        contact->isOfEnd = faces == &partOf(other)->ends;
                        contact->isSteady = partOf(other)->isSteady;
                        // What merely rests on the part and hasn't moved has no say, or a beam
                        // lying on a floor would hold its edge back.
                        const bool isLyingOnIt = contact->place == Contact_s::Above && !contact->isSteady && contact->way == 0;
                        if (!isLyingOnIt) contacts.push_back(*contact);
                    }
        return contacts;
    }

    std::vector<Contact_s> contactsOf(int id, const CurvedFace_s& face) {
        std::vector<Contact_s> contacts;
        for (const int other : near(BoxAround(partOf(id)->legs), id))
            for (const CurvedFace_s& its : partOf(other)->curves)
                if (auto contact = contactOf(face, its)) {
                    contact->isSteady = partOf(other)->isSteady;
                    const bool isLyingOnIt = contact->place == Contact_s::Above && !contact->isSteady && contact->way == 0;
                    if (!isLyingOnIt) contacts.push_back(*contact);
                }
        return contacts;
    }

    // True: one of its faces goes along now.
    bool follow(int id, Part_s& part) {
        // Looks at the part as a corbel first, then at its ends, its edges and arcs, and last at a
        // shift sideways.
        if (geometry::Length(part.asWhole) > PointTolerance) return false;
        if (const Vector_c way = wayOfCorbel(id, part); geometry::Length(way) > PointTolerance) {
            if (productmodel::RefuseLocked(id)) return false;
            part.asWhole = way;
            // Passes the move on to its faces, so that neighbours can follow the corbel in the
            // next round.
            for (std::vector<Face_s>* const faces : {&part.ends, &part.sides})
                for (Face_s& face : *faces) face.by = Dot(way, face.outwards);
            return true;
        }
        bool isFollowing = false;
        const auto take = [&](auto& face, double way) {
            if (way == 0 || productmodel::RefuseLocked(id)) return;
            face.by = way;
            isFollowing = true;
        };
        for (Face_s& end : part.ends)
            if (end.by == 0 && std::abs(end.outwards.z) < Upright) take(end, wayOfEnd(part, contactsOf(id, end)));
        for (Face_s& edge : part.edges)
            if (edge.by == 0) take(edge, wayOfEdge(edge.Length().Length(), contactsOf(id, edge)));
        // Arcs of walls are left out, since addCurvedSides has already given them the way of their
        // sides.
        if (!part.edges.empty())
            for (CurvedFace_s& curve : part.curves)
                if (curve.by == 0) take(curve, wayOfEdge(curve.Length(), contactsOf(id, curve)));
        // Shifts a part of one leg as it is: with way 30 the first side goes -30 and the second
        // +30, so the width stays. A part whose own section changed has a side with a way already
        // and is passed over.
        if (part.sides.size() == 2 && part.sides[0].by == 0 && part.sides[1].by == 0) {
            const double way = wayAside(id, part);
            take(part.sides[0], -way);
            take(part.sides[1], way);
        }
        return isFollowing;
    }

    // With the face of the only column or wall out of which it sticks: it keeps its length.
    Vector_c wayOfCorbel(int id, const Part_s& part) {
        // A short piece that rests on something is a beam or wall of its own, and goes by the
        // rules for ends and sides.
        if (part.ofCorbel.empty() || standsOnOther(id, part)) return {};
        const Ids_t around = near(BoxAround(part.legs), id);
        // Either end may be the one in the column. The first moved side it sticks out of decides,
        // and if its outer end isn't free it doesn't move as a whole.
        for (const size_t first : {0, 1}) {
            const Face_s &inner = part.ofCorbel[first], &outer = part.ofCorbel[1 - first];
            for (const int other : around)
                for (const Face_s& side : partOf(other)->isSteady ? partOf(other)->sides : std::vector<Face_s>())
                    if (side.by != 0 && sticksOut(inner, outer, side))
                        return isFree(id, outer, around) ? side.outwards * side.by : Vector_c();
        }
        return {};
    }

    // The inner end may lie up to 500 behind the side or, with a joint, less than 21 before it;
    // the outer end must be more than 1 before it. With a side at 300, ends at 310 and 600 fit,
    // ends at -300 and 600 don't.
    static bool sticksOut(const Face_s& inner, const Face_s& outer, const Face_s& side) {
        constexpr double parallel = 0.9999;
        const auto before = [&side](const Face_s& end) { return Dot(end.corners.front() - side.corners.front(), side.outwards); };
        const auto heightOf = [](const Face_s& face) { return rangeOf(face.corners, {0, 0, 1}); };
        return Dot(outer.outwards, side.outwards) > parallel && before(inner) < WidestJoint + Same && before(inner) > -Farthest &&
               before(outer) > Same && heightOf(inner).CommonWith(heightOf(side)) > Same &&
               rangeOf(inner.corners, side.Along()).CommonWith(side.Length()) > Same;
    }

    // Floor edges are asked for separately, because contactsOf leaves out an unmoved floor above.
    // The middle of the end must also lie in no neighbour's box.
    bool isFree(int id, const Face_s& end, const Ids_t& around) {
        geometry::Extrema_c box;
        for (const Vector_c& corner : end.corners) box.Add(corner);
        const Vector_c middle = (box.min + box.max) / 2;
        return contactsOf(id, end).empty() && flushWith(id, end, &Part_s::edges).empty() &&
               std::ranges::none_of(around, [&](int other) { return BoxAround(partOf(other)->legs).Contains(middle); });
    }

    // Its underside must be within 20 of the other's top, and in plan the boxes must overlap by
    // more than 10 both ways.
    bool standsOnOther(int id, const Part_s& part) {
        constexpr double least = 10;
        const geometry::Extrema_c box = BoxAround(part.legs);
        return std::ranges::any_of(near(box, id), [&](int other) {
            const geometry::Extrema_c its = BoxAround(partOf(other)->legs);
            const auto overlap = [&](Axis_t axis) {
                return std::min(box.max.*axis, its.max.*axis) - std::max(box.min.*axis, its.min.*axis);
            };
            return std::abs(its.max.z - box.min.z) < WidestJoint && overlap(&Vector_c::x) > least && overlap(&Vector_c::y) > least;
        });
    }

    // Takes the farthest way of what the end meets. Walls and columns don't listen to another
    // storey, and other parts only where they are flush with it. If something there stays, an end
    // won't draw back: -20 becomes 0, +20 remains.
    static double wayOfEnd(const Part_s& part, const std::vector<Contact_s>& contacts) {
        double way = 0;
        bool isHeld = false;  // by the other storey
        for (const Contact_s& contact : contacts) {
            if (contact.place != Contact_s::Beside && (!contact.isFlush || part.isSteady)) continue;
            way = farther(contact.way, way);
            isHeld |= contact.place != Contact_s::Beside && contact.way == 0;
        }
        return isHeld ? std::max(way, 0.0) : way;
    }

    // With most of what it meets, but not inwards off the walls and columns of the other storey, nor with a single column.
    static double wayOfEdge(double edge, std::vector<Contact_s> contacts) {
        std::ranges::sort(contacts, {}, [](const Contact_s& contact) { return contact.length.low; });
        const auto lengthOf = [&contacts](const auto& isCounted) {
            // Length covered by the chosen contacts, with overlaps counted once. This needs the
            // order by low: 0 to 400 and 300 to 600 give 400 + 200 = 600.
            double length = 0, end = -geometry::Extrema_c::big;
            for (const Contact_s& contact : contacts) {
                if (!isCounted(contact)) continue;
                length += std::max(contact.length.high - std::max(contact.length.low, end), 0.0);
                end = std::max(end, contact.length.high);
            }
            return length;
        };
        const double half = edge / 2, out = lengthOf([](const Contact_s&contact) { return contact.way > 0; }),
                     in = lengthOf([](const Contact_s&contact) { return contact.way < 0; }),
                     staying = lengthOf([](const Contact_s&contact) { return contact.way == 0; }),
                     below = lengthOf([](const Contact_s&contact) { return contact.way == 0 && contact.place != Contact_s::Above; }),
                     ofStorey = lengthOf([](const Contact_s&contact) { return contact.way == 0 && contact.isSteady; });
        // Outwards wins if it covers more than inwards and also more than what stays beside or
        // below, or more than half the edge. With an edge of 6000, 2500 going out against 2000
        // staying is enough; against 4000 it isn't.
        const bool isOut = out > std::max(in, Same) && out > std::min(below - Same, half);
        // Inwards must also outweigh the steady parts that stay, or the edge would leave a wall it
        // is flush with.
        if (!isOut && (in <= std::max(out, ofStorey) || in <= std::min(staying, half))) return 0;
        std::erase_if(contacts, [isOut](const Contact_s& contact) { return isOut ? contact.way <= 0 : contact.way >= 0; });
        if (!areAlong(edge, contacts)) return 0;
        return std::ranges::max(contacts, {}, [](const Contact_s& contact) { return std::abs(contact.way); }).way;
    }

    // Measures from the first contact to the last, gaps included. Two columns at 0 to 300 and 5700
    // to 6000 span an edge of 6000, while one of them alone doesn't. Without contacts the span is
    // negative, so the answer is no.
    static bool areAlong(double length, const std::vector<Contact_s>& contacts) {
        Range_s all{geometry::Extrema_c::big, -geometry::Extrema_c::big};
        for (const Contact_s& contact : contacts) all = {std::min(all.low, contact.length.low), std::max(all.high, contact.length.high)};
        return all.Length() > length / 2;
    }

    struct Flush_s {
        int id;
        const Face_s* face;
    };
    // Unlike contactsOf, this keeps unmoved parts that lie above. The faces found belong to the
    // entries in parts, so their by is the current one.
    std::vector<Flush_s> flushWith(int id, const Face_s& side, const std::vector<Face_s> Part_s::*faces) {
        geometry::Extrema_c box;
        for (const Vector_c& corner : side.corners) box.Add(corner);
        std::vector<Flush_s> found;
        for (const int other : near(box, id))
            for (const Face_s& its : partOf(other)->*faces)
                if (const auto contact = contactOf(side, its); contact && contact->isFlush) found.push_back({other, &its});
        return found;
    }
    bool isOuter(int id, const Face_s& side) { return !flushWith(id, side, &Part_s::edges).empty(); }

    // Of a floor, or of what is flush with its edge.
    bool standsOut(int id, const Face_s& side) {
        // The other face has gone more than Same less far outwards than this side, so the side now
        // projects beyond it.
        const auto stays = [&side](const Flush_s& other) { return other.face->by < side.by - Same; };
        return std::ranges::any_of(flushWith(id, side, &Part_s::edges), stays) ||
               std::ranges::any_of(flushWith(id, side, &Part_s::sides),
                                   [&](const Flush_s& other) { return stays(other) && isOuter(other.id, *other.face); });
    }

    bool standsOut(int id, const CurvedFace_s& side) {
        const Ids_t around = near(BoxAround(partOf(id)->legs), id);
        return std::ranges::any_of(around, [&](int floor) {
            // Having edges tells a floor from a curved wall, which has curves too.
            return !partOf(floor)->edges.empty() && std::ranges::any_of(partOf(floor)->curves, [&side](const CurvedFace_s& edge) {
                const auto contact = contactOf(side, edge);
                return contact && contact->isFlush && edge.by < side.by - Same;
            });
        });
    }

    // Of a floor within which it stood, and beyond which there is nothing.
    bool passesEdge(int id, const Face_s& side) {
        constexpr double parallel = 0.9999;
        geometry::Extrema_c box;
        for (const Vector_c& corner : side.corners) box.Add(corner);
        const Range_s length = side.Length(), height = rangeOf(side.corners, {0, 0, 1});
        for (const int floor : near(box, id))
            for (const Face_s& edge : partOf(floor)->edges) {
                // Distance from the side out to the edge, both as they were; below Same they were
                // flush, which is a matter for standsOut. With 30 to an edge that stays, a side
                // going out 50 ends 20 beyond it.
                const double inside = Dot(edge.corners.front() - side.corners.front(), side.outwards);
                if (edge.curve != Face_s::IsStraight || Dot(edge.outwards, side.outwards) < parallel || inside < Same ||
                    inside + edge.by > side.by - Same)
                    continue;
                if (height.CommonWith(rangeOf(edge.corners, {0, 0, 1})) < -WidestJoint || length.CommonWith(edge.Length()) < Same) continue;
                // Something ends at the edge along this very stretch, another floor for instance,
                // so the side doesn't come out into the open there.
                const auto goesOn = [&length](const Contact_s& next) {
                    return !next.isFlush && next.place == Contact_s::Beside && length.CommonWith(next.length) > Same;
                };
                if (std::ranges::none_of(contactsOf(floor, edge), goesOn)) return true;
            }
        return false;
    }

    // Towards its second side: of a beam or wall that lies flush on what is below it, or between columns, and of a panel that leans on them
    // with nothing behind it. One as wide as its columns goes with their outer faces.
    double wayAside(int id, const Part_s& part) {
        // Both sides' ways are kept as ways towards the second side, hence the change of sign for
        // the first, so that they can be compared.
        std::vector<double> ofSides[2], ofLeaning;
        bool isHeld = false, isLeaning = false, isFree = false;
        for (const size_t i : {0, 1}) {
            std::vector<Contact_s> flush, leaning;
            const std::vector<Contact_s> contacts = contactsOf(id, part.sides[i]);
            isFree |= contacts.empty();
            for (const Contact_s& contact : contacts) {
                const double way = i ? contact.way : -contact.way;
                // A part that isn't steady is held by what it lies on, and beside it by steady
                // parts. A steady one is held only by steady parts beside it.
                const bool isHolding = contact.place == Contact_s::Below ? !part.isSteady : contact.isSteady;
                if (contact.isFlush && isHolding && contact.place != Contact_s::Above) {
                    flush.push_back(contact);
                } else if (!contact.isFlush && way != 0 && !contact.isOfEnd && part.isWall) {
                    leaning.push_back(contact);
                    ofLeaning.push_back(way);
                }
            }
            for (const Contact_s& contact : flush) ofSides[i].push_back(i ? contact.way : -contact.way);
            isHeld |= areAlong(part.sides[i].Length().Length(), flush);
            isLeaning |= areAlong(part.sides[i].Length().Length(), leaning);
        }
        // A column that grew by 50 on both sides asks for -50 and +50, which would cancel the
        // move. If just one side was flush with a floor edge, that one decides.
        if (!ofSides[0].empty() && !ofSides[1].empty()) {
            const bool isFirstOuter = isOuter(id, part.sides[0]);
            if (isFirstOuter != isOuter(id, part.sides[1])) ofSides[isFirstOuter ? 1 : 0].clear();
        }
        std::vector<double> ways = ofSides[0];
        ways.insert(ways.end(), ofSides[1].begin(), ofSides[1].end());
        // Leaning counts only where nothing flush has a say and one side meets nothing, so that
        // there is room to go.
        if (ways.empty() && isFree) {
            ways = ofLeaning;
            isHeld = isLeaning;
        }
        // Unmoved columns are among the ways with 0, so a beam between a moved and an unmoved one
        // stays. isHeld is true only when there is at least one way, which keeps front() valid.
        const auto isOther = [&ways](double way) { return std::abs(way - ways.front()) > PointTolerance; };
        return isHeld && std::ranges::none_of(ways, isOther) ? ways.front() : 0;
    }

    static void moveWhole(int id, const Vector_c& by) {
        // The way is in global directions, so the move mustn't be read in whatever system is
        // current.
        const geometry::SystemScope global{geoTransformation_t()};
        Model_i::Get()->MoveObjects({id}, by);
    }

    static void moveMember(int id, const Part_s& part) {
        // In a thickened part the ways of the sides come from its own new section, which the
        // record already has; adding them would shift it a second time.
        const Vector_c aside = part.isThicker || part.sides.size() != 2 ? Vector_c() : part.sides[1].outwards * part.sides[1].by;
        const auto wayOf = [&](size_t end) { return part.ends.empty() ? aside : part.ends[end].outwards * part.ends[end].by + aside; };
        const Vector_c atStart = wayOf(0), atEnd = wayOf(1);
        if (geometry::Length(atStart) + geometry::Length(atEnd) < PointTolerance) return;
        db_part_s changed = *read<db_part_s>(id);
        // A polybeam takes its ends from its contour, other members from their two points. The
        // inner points of a polybeam stay.
        if (isPolybeam(changed)) {
            changed.contour.front().p += atStart;
            changed.contour.back().p += atEnd;
            Update(changed);
            return;
        }
        PlacePoint(changed.start, pointAt(changed.start) + atStart);
        PlacePoint(changed.end, pointAt(changed.end) + atEnd);
    }

    struct Way_s {
        Vector_c outwards;
        double by = 0;
    };
    // Where an edge begins or ends: on an arc it goes another way at each corner.
    static Way_s wayAt(const Part_s& part, const Face_s& edge, const Vector_c& corner) {
        // For a chord the way belongs to the curve, and its direction is taken at the corner, so
        // that the new points lie on an arc about the same centre.
        if (edge.curve == Face_s::IsStraight) return {edge.outwards, edge.by};
        const CurvedFace_s& curve = part.curves[size_t(edge.curve)];
        return {curve.OutwardsAt(corner), curve.by};
    }

    static void moveEdges(int id, const Part_s& part) {
        constexpr double sharpest = 0.1;
        const std::vector<Face_s>& edges = part.edges;
        const auto stays = [](const auto& edge) { return edge.by == 0; };
        if (std::ranges::all_of(edges, stays) && std::ranges::all_of(part.curves, stays)) return;
        db_part_s changed = *read<db_part_s>(id);
        for (size_t i = 0; i < edges.size(); ++i) {  // to where both edges meet now
            const Vector_c& corner = edges[i].corners.front();
            const Way_s before = wayAt(part, edges[(i + edges.size() - 1) % edges.size()], corner), next = wayAt(part, edges[i], corner);
            const Vector_c &a = before.outwards, &b = next.outwards;
            const double cosine = Dot(a, b), square = 1 - cosine * cosine;
            // Solves for the shift that goes before.by along a and next.by along b. With cosine
            // 0.5 and ways 30 and 0 it is 40 a - 20 b, which is 30 along a and 0 along b. Below a
            // sine of 0.1, about 6 degrees, the division would throw the corner far away, so it
            // takes the farther way along a.
            changed.contour[i].p += square < sharpest * sharpest
                                        ? a * farther(before.by, next.by)
                                        : a * ((before.by - next.by * cosine) / square) + b * ((next.by - before.by * cosine) / square);
        }
        Update(changed);
    }

    std::map<int, std::optional<Part_s>> parts;
    std::set<int> moved;
    // Set before the first search; near() would miss neighbours if it grew later.
    double reach = 0;
};

}  // namespace

// Must run while ShapesBefore still answers with the old shapes, since a part without one starts
// nothing.
void EndConcreteAtSides(const std::set<int>& changed) { FlushParts_c(changed).Follow(); }

// Empties the set as it answers, so a second call gives nothing until parts stand out again. The
// numbers come in rising order, without duplicates, from however many changes were made in
// between.
Ids_t TakeStandingOut() {
    const std::set<int> ids = std::exchange(standingOut(), {});
    return {ids.begin(), ids.end()};
}

}  // namespace model::objects
