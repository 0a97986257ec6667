/*
 * Lets plates, short bars and the like go along when the members they are welded or bolted to
 * move, change their section or are cut anew. NoteFaces and NoteEndFaces keep the former state of
 * members and cuts, so they have to be called before that state is lost. FollowFaces hands both to
 * a Followers_c, which compares each face as it was with the present one and turns the difference
 * into wishes for the pieces touching it. A group moves as a whole if one way fulfils the wishes,
 * otherwise its pieces are stretched one by one. ForgetFaces drops what was noted.
 */
#include "corpa/objects/pieces_at_faces.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/dragged.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/former_members.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"
#include "voluma/form.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double Touching = 3;    // with the root of a weld
constexpr double Farthest = 500;  // who moves a member by more wants it elsewhere
// As a cosine this allows about 0.8 degrees.
constexpr double Parallel = 0.9999;

using Planes_t = std::vector<db_cut_s>;

FormerMembers_c former;                              // parts that have changed
// Copies of the planes, as the cuts themselves may be replaced before they are compared.
std::map<std::pair<int, int>, Planes_t> formerCuts;  // by connection and member
// Both keep NoteFaces from noting. The first is set while pieces are being followed, the second
// stays set until ForgetFaces.
bool isFollowing = false, isOfGrid = false;          // which takes pieces along by its own rules

Planes_t cutsOf(int connection, int member) {
    Planes_t planes;
    for (const int id : db().Children(connection))
        if (const auto* const cut = read<db_cut_s>(id); cut && cut->part == member) planes.push_back(*cut);
    return planes;
}

// ---- What is held by whom

Ids_t ownConnectorsOf(int part) {
    // Own means without a father: welds and bolts that belong to a component are left out.
    Ids_t found = db().Referrers(part);
    std::erase_if(found, [](int id) { return find(id)->father || (typeOf(id) != DB_WELDING && typeOf(id) != DB_SCREW); });
    return found;
}

// What isn't a weld is taken to be a bolt without a check, so pass only one of the two.
Ids_t partsOf(int connector) {
    if (const auto* const weld = read<db_weld_s>(connector)) return {weld->main, weld->secondary};
    return read<db_bolt_s>(connector)->parts;
}

// Only straight bars without contour or radius have axes here. The axes are to be used only after
// a true result.
bool placeBar(int id, PartAxes_s& axes) {
    const auto part = MemberNow(id).part;
    return part && part->contour.empty() && part->radius == 0 && !isItem(*part) && PlacePart(*part, axes);
}

// Like a rail on its crane beam: nothing holds it but heavier members in line with it, and plates. However long it is, it has its place
// there.
bool liesAlongHolder(int bar) {
    const auto sizeOf = [](const PartAxes_s& axes) { return axes.height * axes.width; };
    PartAxes_s own;
    // A bar with a joint is held by that, so it doesn't count as lying along something.
    if (!db().Referrers(bar, DB_JOINT).empty() || !placeBar(bar, own)) return false;
    bool hasHolder = false;
    const auto mayHold = [&](int other) {
        PartAxes_s axes;
        if (const auto* const part = read<db_part_s>(other); other == bar || (part && isPlate(*part))) return true;
        // Something that isn't in line with the bar, or can't be placed as a bar, holds it in its
        // own way and rules this case out.
        if (!placeBar(other, axes) || std::abs(Dot(axes.frame.x, own.frame.x)) < Parallel) return false;
        // One holder has to be really heavier. Two equal bars side by side pass the test below,
        // but neither is the holder of the other.
        hasHolder |= sizeOf(axes) > sizeOf(own);
        return sizeOf(axes) >= sizeOf(own);
    };
    // The order matters: mayHold sets hasHolder while the connectors are gone through, so it is
    // read last.
    return std::ranges::all_of(ownConnectorsOf(bar), [&](int id) { return std::ranges::all_of(partsOf(id), mayHold); }) && hasHolder;
}

// Cut from a section and welded along its rafter
bool isHaunch(int bar) {
    // A cosine of 0.8 allows about 37 degrees between haunch and rafter.
    constexpr double steepest = 0.8, longest = 0.5;  // cosine; share of the rafter
    PartAxes_s own;
    if (db().Referrers(bar, DB_JOINT).size() > 1 || !HasOwnCuts(bar) || !placeBar(bar, own)) return false;
    const auto lengthOf = [](const PartAxes_s& axes) { return Distance(axes.frame.start, axes.frame.end); };
    const auto isRafter = [&](int other) {
        PartAxes_s rafter;
        return other != bar && placeBar(other, rafter) && std::abs(Dot(own.frame.x, rafter.frame.x)) > steepest &&
               lengthOf(own) < longest * lengthOf(rafter);
    };
    const Ids_t connectors = ownConnectorsOf(bar);
    // One bolt among its own connectors is enough to rule a haunch out.
    return std::ranges::all_of(connectors, [](int id) { return typeOf(id) == DB_WELDING; }) &&
           std::ranges::any_of(connectors, [&](int id) { return std::ranges::any_of(partsOf(id), isRafter); });
}

bool isPlatePiece(int id) {
    const db_part_s* const part = read<db_part_s>(id);
    return part && isPlate(*part);
}

// A bent part is measured along its contour, from first to last corner without closing it: legs of
// 1000 and 1200 give 2200, which is short. With two joints or more it is a member that spans
// between others, whatever its length.
bool isShort(const MemberState_s& now) {
    constexpr double longest = 2500;
    const std::vector<Vector_c> corners = pointsOf(now.part->contour);
    double length = corners.empty() ? Distance(now.start, now.end) : 0;
    for (size_t i = 1; i < corners.size(); ++i) length += Distance(corners[i - 1], corners[i]);
    return length < longest && db().Referrers(now.part->id, DB_JOINT).size() < 2;
}

// Decides what follows and what is followed. Concrete parts and parts that no longer exist are no
// pieces.
bool isPiece(int id) {
    const MemberState_s now = MemberNow(id);
    if (!now.part || isConcretePart(*now.part)) return false;
    return isPlate(*now.part) || isShort(now) || liesAlongHolder(id) || isHaunch(id);
}

// A piece itself to longer members, but with others on it, as the channels of a machine base have them
bool mayHoldPieces(int bar) {
    PartAxes_s axes;
    return !isPlatePiece(bar) && placeBar(bar, axes) && isPiece(bar) && !liesAlongHolder(bar) && !isHaunch(bar);
}

// Squarely, from either side
bool endsAtPlate(const PartAxes_s& bar, const PlateFrame_s& plate) {
    // Both ends are measured along the normal of the plate. For a plate from 0 to 20 a bar from 20
    // to 520 stands on it, as its low end is at `to`, and one from -500 to 0 ends at it from
    // below.
    const double start = Dot(bar.frame.start - plate.origin, plate.normal), end = Dot(bar.frame.end - plate.origin, plate.normal);
    const auto [low, high] = std::minmax(start, end);
    return std::abs(Dot(bar.frame.x, plate.normal)) > Parallel &&
           (std::abs(low - plate.to) < Touching || std::abs(high - plate.from) < Touching);
}

struct Group_s {  // pieces that hang together, and what they hang on
    Ids_t pieces, holders, connectors;
    Ids_t rails{};  // that hang on nothing else; they are among the pieces
};

// Walks from connector to connector, and the list of pieces grows while it is walked. With a cleat
// on a beam, bolted to a plate on a column, both plates become pieces, and beam and column the
// holders. The walk doesn't go on beyond a holder.
Group_s groupOf(int piece) {
    Group_s group{{piece}, {}, {}};
    for (size_t i = 0; i < group.pieces.size(); ++i)
        for (const int id : ownConnectorsOf(group.pieces[i])) {
            addOnce(group.connectors, id);
            for (const int other : partsOf(id))
                if (!has(group.pieces, other)) addOnce(isPiece(other) ? group.pieces : group.holders, other);
        }
    return group;
}

// To cleats, by nothing but bolts; these are welded to what carries it.
bool isBoltedToPieces(int rail) {
    // A rail is no piece by itself, as it may be long, but here it hangs on pieces alone. A weld,
    // a joint or a bolt to another member makes it stay a holder.
    const MemberState_s now = MemberNow(rail);
    if (!now.part || isConcretePart(*now.part) || !now.part->contour.empty() || !db().Referrers(rail, DB_JOINT).empty()) return false;
    return std::ranges::all_of(ownConnectorsOf(rail), [rail](int id) {
        const auto isOther = [rail](int part) { return part != rail && !isPiece(part); };
        return typeOf(id) == DB_SCREW && std::ranges::none_of(partsOf(id), isOther);
    });
}

// With the rails on its cleats, and the other cleats of these
Group_s withRails(Group_s group) {
    // Merging further groups adds holders at the end of the list, so rails found on the way are
    // looked at as well.
    for (size_t i = 0; i < group.holders.size(); ++i) {
        const int rail = group.holders[i];
        if (!isBoltedToPieces(rail)) continue;
        addOnce(group.rails, rail);
        addOnce(group.pieces, rail);
        for (const int id : ownConnectorsOf(rail))
            for (const int other : partsOf(id)) {
                if (has(group.pieces, other)) continue;
                // A cleat at the far end of the rail brings its own pieces and holders, since all
                // of them must be able to go the same way.
                const Group_s next = groupOf(other);
                for (const auto list : {&Group_s::pieces, &Group_s::holders, &Group_s::connectors})
                    for (const int one : next.*list) addOnce(group.*list, one);
            }
    }
    // Done at the end, because the group of each further cleat names the rail as a holder again.
    std::erase_if(group.holders, [&group](int id) { return has(group.rails, id); });
    return group;
}

// ---- Faces

struct Range_s {
    // Starts inside out, so that the first value sets both ends and an empty range has nothing in
    // common with another.
    double low = geometry::Extrema_c::big, high = -geometry::Extrema_c::big;
    void Add(double at) {
        low = std::min(low, at);
        high = std::max(high, at);
    }
    // Negative for a gap: 0 to 100 and 80 to 200 have 20 in common, 0 to 100 and 130 to 200 have
    // -30.
    double CommonWith(const Range_s& other) const { return std::min(high, other.high) - std::max(low, other.low); }
};

struct Body_s {
    std::vector<Vector_c> points, ends;  // the latter of a bar, as drawn
};

// Vertices come from the solid, moved by its offset. A part without a solid has no points, but a
// bar still has its ends.
Body_s bodyOf(int piece) {
    const solids::Like_s like = solids::FindLike(piece);
    const auto& [part, start, end] = MemberNow(piece);
    Body_s body;
    for (const Vector_c& p : like ? like.solid->vertices : std::vector<Vector_c>()) body.points.push_back(p + like.by);
    if (part && part->contour.empty()) body.ends = {start, end};
    return body;
}

struct Face_s {                       // as it was
    Vector_c on, normal;              // out of the steel
    std::optional<double> by;         // so far it has gone along its normal. None: it has turned, or is gone
    // The first way runs along the member for side faces. OffLineOf relies on this when it looks
    // beyond the ends.
    std::array<Vector_c, 2> ways{};   // along which it reaches from corner to corner
    std::vector<Vector_c> corners{};  // none: it ends nowhere

    // Either two or more vertices lie at the plane and overlap the face, or a drawn end of a bar
    // lies on it. What reaches deeper than the tolerance behind a bounded face passes through it
    // and doesn't end there. An endless face counts as passed only by a body on both sides of it.
    bool Touches(const Body_s& body) const {
        const Range_s depth = DepthOf(body.points);
        const bool passes = depth.low < -Touching && (depth.high > Touching || !corners.empty());
        return (!passes && Near(body.points).size() > 1 && Meets(Near(body.points))) ||
               std::ranges::any_of(Near(body.ends), [this](const Vector_c& p) { return Meets({p}); });
    }
    // How far a plate lies off it that carries a flange on, as a stiffener behind the one that ends there. None: it doesn't
    std::optional<double> OffLineOf(const Body_s& plate) const {
        constexpr double thickest = 60, farthest = 600;
        Range_s depth;
        for (const Vector_c& p : plate.points) depth.Add(Dot(p - on, normal));
        // The outer side of the plate has to be flush with the face, and the plate has to lie
        // behind it. One from -15 to 0.5 is in line with an offset of 0.5. Along the member it may
        // be up to `farthest` beyond the end of the face.
        const bool isInLine = std::abs(depth.high) < Touching && depth.low > -thickest && Meets(Near(plate.points), farthest);
        return isInLine ? std::optional(std::abs(depth.high)) : std::nullopt;
    }

private:
    Range_s Along(size_t way, const std::vector<Vector_c>& points) const {
        Range_s range;
        for (const Vector_c& p : points) range.Add(Dot(p, ways[way]));
        return range;
    }
    // Points that lie off the face sideways are left out, so a body that passes beside it isn't
    // taken for one that goes through.
    Range_s DepthOf(const std::vector<Vector_c>& points) const {  // where they lie beside it
        Range_s depth;
        for (const Vector_c& p : points)
            if (Meets({p})) depth.Add(Dot(p - on, normal));
        return depth;
    }
    std::vector<Vector_c> Near(std::vector<Vector_c> points) const {
        std::erase_if(points, [this](const Vector_c& p) { return std::abs(Dot(p - on, normal)) > Touching; });
        return points;
    }
    // The points have to overlap the face by about 1 in both ways, or by half their own extent if
    // that is less. A single point has no extent, so it may lie on the very edge; `play` allows
    // for rounding there.
    bool Meets(const std::vector<Vector_c>& points, double beyondEnds = 0) const {
        constexpr double play = 0.01;
        return corners.empty() || std::ranges::all_of(std::array<size_t, 2>{0, 1}, [&](size_t way) {
                   const Range_s own = Along(way, corners), its = Along(way, points);
                   return own.CommonWith(its) + (way ? 0 : beyondEnds) > std::min(1.0, (its.high - its.low) / 2) - play;
               });
    }
};

// The shift is counted along the former normal only: a top face going from 300 to 360 gives 60,
// however far it went sideways. A reversed normal counts as turned.
std::optional<double> wayOf(const Vector_c& on, const Vector_c& normal, const Vector_c& onNow, const Vector_c& normalNow) {
    return Dot(normal, normalNow) > Parallel ? std::optional(Dot(onNow - on, normal)) : std::nullopt;
}

using Outline_t = std::vector<std::vector<Vector_c>>;
// Runs counterclockwise like the outer loop of a section, so facesOf finds the outer side in the
// same way.
Outline_t boxOf(const Shape_s& leg) {
    const double h = leg.high.y, b = leg.high.z;
    return {{{-h, -b, 0}, {h, -b, 0}, {h, b, 0}, {-h, b, 0}}};
}
Outline_t outlineOf(const db_part_s& part, const Shape_s& leg) {
    Outline_t loops = SectionOf(part.profile).loops;
    return loops.empty() ? boxOf(leg) : loops;
}

double areaOf(const std::vector<Vector_c>& loop) {  // negative when it runs clockwise
    double area = 0;
    for (size_t i = 0; i < loop.size(); ++i) area += Cross(loop[i], loop[(i + 1) % loop.size()]).z / 2;
    return area;
}

struct Cut_s {  // at the end of a member, as it was
    Vector_c on, out;
    std::optional<double> by;  // as of a face
};

// From end to end, as the member was cut
Range_s lengthOf(const Shape_s& was, const std::vector<Cut_s>& cuts) {
    constexpr double mostSlanted = 0.3;
    Range_s length{0, was.high.x};
    for (const Cut_s& cut : cuts) {
        const double slant = Dot(cut.out, was.x);
        // A plane nearly along the member, its normal more than about 72 degrees off the axis,
        // cuts no end, and dividing by such a slant would put the end far away.
        if (std::abs(slant) < mostSlanted) continue;
        // For a member of 6000, a square cut through x = 5990 facing along x gives 5990 / 1, which
        // becomes the new high end.
        const double at = Dot(cut.on - was.origin, cut.out) / slant;
        slant > 0 ? length.high = std::min(length.high, at) : length.low = std::max(length.low, at);
    }
    return length;
}

// Empty: it is no straight member
std::vector<Face_s> facesOf(const MemberState_s& then, const MemberState_s& now, const std::vector<Cut_s>& cuts) {
    const Shapes_t before = ShapeOf(*then.part, then.start, then.end), after = ShapeOf(*now.part, now.start, now.end);
    // Faces are compared leg by leg, so only members with a single straight leg, before and after,
    // have them.
    if (before.size() != 1 || after.size() != 1 || !before[0].corners.empty()) return {};
    const Shape_s &was = before[0], &is = after[0];
    Outline_t outline = outlineOf(*then.part, was), outlineNow = outlineOf(*now.part, is);
    // Points of both outlines are paired by their index, which makes sense only with equal numbers
    // of loops and of points in them.
    if (!std::ranges::equal(outline, outlineNow, {}, &std::vector<Vector_c>::size, &std::vector<Vector_c>::size)) {
        outline = boxOf(was);  // of another kind of section: what stands at its outer faces knows them again
        outlineNow = boxOf(is);
    }
    const auto place = [](const Shape_s& of, const Vector_c& p, double x) { return of.origin + of.x * x + of.y * p.x + of.z * p.y; };
    const Range_s length = lengthOf(was, cuts);
    std::vector<Face_s> faces;
    for (size_t loop = 0; loop < outline.size(); ++loop) {
        // Turns the normal out of the steel. Going round counterclockwise, the lower edge runs
        // along y, and y crossed with x points to -z, away from the section. In a hollow the steel
        // is on the other side.
        const double side = (areaOf(outline[loop]) > 0) == (loop == 0) ? 1 : -1;  // the others are hollow
        for (size_t i = 0, count = outline[loop].size(); i < count; ++i) {
            const size_t next = (i + 1) % count;
            const Vector_c &a = outline[loop][i], &b = outline[loop][next], &aNow = outlineNow[loop][i], &bNow = outlineNow[loop][next];
            // An edge this short gives no dependable direction, and normalising one of no length
            // would fail.
            if (Distance(a, b) < 1 || Distance(aNow, bNow) < 1) continue;
            const Vector_c along = Normalised(place(was, b, 0) - place(was, a, 0)), normal = Cross(along, was.x) * side,
                           normalNow = Cross(Normalised(place(is, bNow, 0) - place(is, aNow, 0)), is.x) * side,
                           on = place(was, a, length.low);
            // Two opposite corners are enough, because Meets looks only at their extent along the
            // two ways.
            faces.push_back(
                {on, normal, wayOf(on, normal, place(is, aNow, 0), normalNow), {was.x, along}, {on, place(was, b, length.high)}});
        }
    }
    const std::vector<Vector_c> section{place(was, {was.low.y, was.low.z, 0}, 0), place(was, {was.high.y, was.high.z, 0}, 0)};
    const auto addEnd = [&](const Vector_c& on, const Vector_c& out, const Vector_c& onNow, const Vector_c& outNow) {
        faces.push_back({on, out, wayOf(on, out, onNow, outNow), {was.y, was.z}, section});
    };
    // The end of the bare member is a face only where no cut has shortened it. Otherwise the plane
    // of the cut, added below, is where things end.
    if (length.low <= 0) addEnd(was.origin, -was.x, is.origin, -is.x);
    if (length.high >= was.high.x) addEnd(was.origin + was.x * was.high.x, was.x, is.origin + is.x * is.high.x, is.x);
    // Planes of cuts get neither ways nor corners, so they are endless.
    for (const Cut_s& cut : cuts) faces.push_back({cut.on, cut.out, cut.by});
    return faces;
}

std::vector<Cut_s> cutsOfMember(int member, const std::map<std::pair<int, int>, Planes_t>& former) {
    std::vector<Cut_s> cuts;
    for (const int connection : db().Referrers(member, DB_JOINT)) {
        // Without noted planes the present ones serve as the former, so their shift comes out as
        // 0.
        const auto then = former.find({connection, member});
        const Planes_t now = cutsOf(connection, member), &planes = then == former.end() ? now : then->second;
        for (const db_cut_s& plane : planes) {
            Cut_s& cut = cuts.emplace_back(plane.p[0], OutOf(plane));
            // Each former plane is paired with the parallel one that has moved least: of shifts of
            // 5 and 390 the 5 is taken. If none lies within `Farthest`, the shift stays empty and
            // the face counts as gone.
            for (const db_cut_s& other : now)
                if (const auto by = wayOf(cut.on, cut.out, other.p[0], OutOf(other));
                    by && std::abs(*by) < std::abs(cut.by.value_or(Farthest)))
                    cut.by = by;
        }
    }
    return cuts;
}

// ---- Ways

struct Wish_s {  // of what ends at a face: to go so far along its normal
    Vector_c normal;
    // `at` is the former place of the face, measured along the normal from the origin. It serves
    // to find the face nearest to a point.
    double at = 0, by = 0;
};
using Wishes_t = std::vector<Wish_s>;

// How much two wishes for the same direction may differ before they contradict each other.
constexpr double Roughly = 0.5, Exactly = 0.05;

// The way nearest to `usual` that fulfils them all. None: there is none
std::optional<Vector_c> wayFor(const Wishes_t& wishes, const Vector_c& usual, double same = Roughly) {
    constexpr double leastSlant = 0.05;
    Vector_c way = usual;
    std::vector<Vector_c> settled;
    // Each wish corrects the way only in the direction that earlier ones have left free, so these
    // stay fulfilled. From no movement, 60 along z and then 10 along x give (10, 0, 60).
    for (const Wish_s& wish : wishes) {
        Vector_c free = wish.normal;
        for (const Vector_c& known : settled) free -= known * Dot(free, known);
        const double missing = wish.by - Dot(way, wish.normal);
        // With no free direction left the wish must already be met. After 60 along z, a wish for
        // 60.3 there passes as `Roughly` but not as `Exactly`.
        if (geometry::Length(free) > leastSlant) {
            settled.push_back(Normalised(free));
            // The free direction may be slanted to the normal, so the step is lengthened until its
            // share along the normal makes up what is missing.
            way += settled.back() * (missing / Dot(settled.back(), wish.normal));
        } else if (std::abs(missing) > same) {
            return std::nullopt;
        }
    }
    return way;
}

// Between faces that go different ways each corner goes with the nearer one, and what lies in the middle with both.
Wishes_t nearestTo(const Vector_c& p, const Wishes_t& wishes) {
    // Keeps one wish per direction. Between flanges at 0 and 300, of which the upper goes by 60, a
    // corner at 300 gets 60, one at 0 gets 0 and one at 150 gets (0 + 60) / 2 = 30. Normals that
    // face each other make the sign of one turn round before averaging.
    constexpr double same = 1;
    Wishes_t nearest;
    const auto away = [&p](const Wish_s& wish) { return std::abs(Dot(p, wish.normal) - wish.at); };
    for (const Wish_s& wish : wishes) {
        const auto isAlong = [&wish](const Wish_s& other) { return std::abs(Dot(other.normal, wish.normal)) > Parallel; };
        const auto known = std::ranges::find_if(nearest, isAlong);
        if (known == nearest.end())
            nearest.push_back(wish);
        else if (away(wish) < away(*known) - same)
            *known = wish;
        else if (away(wish) < away(*known) + same)
            known->by = (known->by + (Dot(known->normal, wish.normal) > 0 ? wish.by : -wish.by)) / 2;
    }
    return nearest;
}

// Does the work of one pass over the noted changes. `members` and `cuts` are the former state and
// stay as they are, while faces are worked out when first asked for and then kept, so it must not
// be used again after other changes.
class Followers_c {
public:
    Followers_c(std::map<int, MemberState_s> members, std::map<std::pair<int, int>, Planes_t> cuts)
        : members(std::move(members)), cuts(std::move(cuts)) {
        // `this->` is needed, as the parameter of the same name has been emptied by the move.
        for (const auto& [ends, planes] : this->cuts) cutAnew.insert(ends.second);
    }

    void Follow() {
        // Neighbours joined to a changed member are looked at too: a stiffener on an unchanged
        // column may have to follow the flange of the beam that ends there.
        std::set<int> holders;
        for (const auto& [id, then] : members) {
            holders.insert(id);
            for (const int connection : db().Referrers(id, DB_JOINT))
                for (const int other : partsJoinedBy(connection)) holders.insert(other);
        }
        holders.insert(cutAnew.begin(), cutAnew.end());
        std::set<int> done;
        for (const int holder : holders)
            for (const int connector : MemberNow(holder).part && !isPiece(holder) ? ownConnectorsOf(holder) : Ids_t())
                for (const int piece : find(connector) ? partsOf(connector) : Ids_t()) {
                    if (done.contains(piece) || !isPiece(piece)) continue;
                    const Group_s group = groupOf(piece);
                    // Marked before the tests, so that a group that isn't to be followed isn't
                    // tried again from its next connector.
                    done.insert(group.pieces.begin(), group.pieces.end());
                    const auto hasChanged = [this](int one) { return members.contains(one); };
                    // A group with a changed member among its pieces is left alone, as that one
                    // has been given its place directly.
                    if (group.pieces.size() >= mostPieces || std::ranges::any_of(group.pieces, hasChanged)) continue;
                    // The larger group comes first. If its rails can't go along, nothing has been
                    // moved yet and the cleats are followed by themselves.
                    if (const Group_s larger = withRails(group); takeRailsAlong(larger))
                        done.insert(larger.pieces.begin(), larger.pieces.end());
                    else
                        follow(group);
                }
        // Comes after the long members. Its holders are pieces themselves, which the loop above
        // passes over.
        followShortMembers();
    }

private:
    static constexpr size_t mostPieces = 50;

    void followShortMembers() {
        // Only short members that kept their ends are treated, for example with another section.
        const auto isInPlace = [](const MemberState_s& then, const MemberState_s& now) {  // who moves a rail adjusts its posts
            return Distance(then.start, now.start) < PointTolerance && Distance(then.end, now.end) < PointTolerance;
        };
        std::set<int> done;
        for (const auto& [holder, then] : members)
            for (const int connector : isInPlace(then, MemberNow(holder)) && mayHoldPieces(holder) ? ownConnectorsOf(holder) : Ids_t())
                for (const int piece : partsOf(connector)) {
                    if (piece == holder || done.contains(piece) || !hangsOn(piece, holder)) continue;
                    const Group_s group = groupHangingOn(piece);
                    done.insert(group.pieces.begin(), group.pieces.end());
                    const auto hasChanged = [this](int one) { return members.contains(one); };
                    if (group.pieces.size() < mostPieces && std::ranges::none_of(group.pieces, hasChanged)) follow(group);
                }
    }

    // Plates hang on all that holds them. Bars do on what they run into, and flat ones also on what they lie flat on: others carry it, or
    // lie beside it.
    bool hangsOn(int piece, int holder) {
        // As a sine this is about 17 degrees between the bar and the face.
        constexpr double leastSlope = 0.3;
        PartAxes_s bar, other;
        if (!isPiece(piece) || isPlatePiece(piece)) return isPiece(piece);
        if (!placeBar(piece, bar)) return false;
        const bool isFlat = GetProfileSize(read<db_part_s>(piece)->profile).type == FlatProfile;
        // The direction in which the bar is thinner, so the normal of its flat side.
        const Vector_c broadSide = bar.height < bar.width ? bar.frame.y : bar.frame.z;
        const auto endsAt = [&](const Vector_c& normal) {
            return std::abs(Dot(bar.frame.x, normal)) > leastSlope || (isFlat && std::abs(Dot(broadSide, normal)) > Parallel);
        };
        if (PlateFrame_s plate; isPlatePiece(holder)) return PlacePlate(*read<db_part_s>(holder), plate) && endsAtPlate(bar, plate);
        if (!placeBar(holder, other)) return false;
        // Left without the drawn ends, so that only the solid decides whether the bar touches.
        const Body_s body{bodyOf(piece).points, {}};
        return std::ranges::any_of(facesOf(holder), [&](const Face_s& face) {
            // Sides of the holder only: a face whose normal runs along the holder is one of its
            // ends.
            return std::abs(Dot(face.normal, other.frame.x)) < leastSlope && endsAt(face.normal) && face.Touches(body);
        });
    }

    // Unlike groupOf this has a direction: from each piece it goes on to what hangs on that piece,
    // and the rest become holders.
    Group_s groupHangingOn(int piece) {
        Group_s group{{piece}, {}, {}};
        for (size_t i = 0; i < group.pieces.size(); ++i) {
            const int one = group.pieces[i];
            for (const int id : ownConnectorsOf(one)) {
                addOnce(group.connectors, id);
                for (const int other : partsOf(id))
                    if (!has(group.pieces, other)) addOnce(hangsOn(other, one) ? group.pieces : group.holders, other);
            }
        }
        // A part may be a holder as seen from one piece and yet hang on another. Then it goes
        // along and must not count as holding the group.
        std::erase_if(group.holders, [&group](int id) { return has(group.pieces, id); });
        return group;
    }

    static Ids_t partsJoinedBy(int connection) {
        const auto& joint = *read<db_joint_c_tag>(connection);
        Ids_t parts = joint.secondaries;
        parts.push_back(joint.main);
        return parts;
    }

    // An unchanged member has gone by nothing. If both ends moved alike, that is the way. If they
    // differ only along the axis, as for a start moved by (0, 0, 60) and an end by (500, 0, 60) on
    // a member along x, the shift aside remains: (0, 0, 60).
    std::optional<Vector_c> wayOfMember(int id) const {  // none: it has turned, or got another length
        const auto then = members.find(id);
        const MemberState_s now = MemberNow(id);
        if (then == members.end() || !now.part) return Vector_c();
        const Shapes_t was = ShapeOf(*then->second.part, then->second.start, then->second.end), is = ShapeOf(*now.part, now.start, now.end);
        if (was.size() != 1 || is.size() != 1) return std::nullopt;
        const auto endOf = [](const Shape_s& one) { return one.origin + one.x * one.high.x; };
        const Vector_c &x = was[0].x, atStart = is[0].origin - was[0].origin, atEnd = endOf(is[0]) - endOf(was[0]);
        if (Distance(atStart, atEnd) < PointTolerance) return atStart;
        const Vector_c aside = atStart - x * Dot(atStart, x);
        return Distance(aside, atEnd - x * Dot(atEnd, x)) < PointTolerance ? std::optional(aside) : std::nullopt;
    }

    const std::vector<Face_s>& facesOf(int member) {
        const auto [known, isNew] = faces.try_emplace(member);
        const MemberState_s now = isNew ? MemberNow(member) : MemberState_s();
        const auto then = members.find(member);
        // For an unchanged member the former state is the present one, so its sides have a shift
        // of 0 and hold a piece in place. Its cuts may still have moved. The namespace is needed
        // to reach the free function behind this one of the same name.
        if (now.part) known->second = objects::facesOf(then == members.end() ? now : then->second, now, cutsOfMember(member, cuts));
        return known->second;
    }

    Ids_t connectedTo(int holder) const {  // of those that have changed
        Ids_t others;
        for (const int connection : db().Referrers(holder, DB_JOINT))
            for (const int other : partsJoinedBy(connection))
                if (other != holder && members.contains(other)) addOnce(others, other);
        return others;
    }

    bool isChanged(int holder) const { return members.contains(holder) || cutAnew.contains(holder); }

    // None: one of those faces has turned.
    std::optional<Wishes_t> wishesOf(int piece, const Group_s& group) {
        Wishes_t wishes;
        const Body_s body = bodyOf(piece);
        // Adds the wish even for a face that has turned, but then returns false, upon which the
        // caller gives up the whole list.
        const auto add = [&wishes](const Face_s& face) {
            wishes.push_back({face.normal, Dot(face.on, face.normal), face.by.value_or(0)});
            return face.by.has_value();
        };
        Ids_t others;
        // First the faces of the holders themselves, while the changed members joined to them are
        // collected for the second step.
        for (const int holder : group.holders) {
            for (const int other : connectedTo(holder))
                if (!has(group.holders, other)) addOnce(others, other);
            for (const Face_s& face : facesOf(holder))
                if (face.Touches(body) && !add(face)) return std::nullopt;
        }
        for (const int other : others) {
            const Face_s* inLine = nullptr;
            // A member joined to a holder counts where it touches the piece, or else by the one
            // face that is most nearly flush with it. A beam flange that moves by 60 thus takes
            // the stiffener behind it along.
            for (const Face_s& face : facesOf(other)) {
                if (face.Touches(body) && (!add(face) || std::abs(*face.by) > Farthest)) return std::nullopt;
                const auto off = face.OffLineOf(body);
                if (off && (!inLine || *off < *inLine->OffLineOf(body))) inLine = &face;
            }
            if (inLine && inLine->by) add(*inLine);
        }
        return wishes;
    }

    // Bolts through what stays, as the brace on a gusset.
    Ids_t fixedBoltsOf(const Group_s& group) const {
        Ids_t fixed = group.connectors;
        std::erase_if(fixed, [&](int id) {
            // Fixed is a part that is neither in the group nor changed. Welds are dropped from the
            // list, and so are bolts without such a part.
            const auto isFixed = [&](int part) { return !has(group.pieces, part) && !isChanged(part); };
            return !read<db_bolt_s>(id) || std::ranges::none_of(partsOf(id), isFixed);
        });
        return fixed;
    }

    struct Ways_s {
        Vector_c usual;  // as all that hold it have gone
        Wishes_t all{};
        std::map<int, Wishes_t> ofPieces{};
    };
    // None: something that holds it has turned, or got another length.
    std::optional<Ways_s> waysOf(const Group_s& group) {
        std::optional<Vector_c> usual;
        for (const int holder : group.holders) {
            const std::optional<Vector_c> way = wayOfMember(holder);
            if (!way || geometry::Length(*way) > Farthest) return std::nullopt;
            // Once two holders disagree this is no movement. It stays so, because a later holder
            // either has no movement too or disagrees again.
            usual = !usual || Distance(*usual, *way) < PointTolerance ? *way : Vector_c();
        }
        Ways_s ways{usual.value_or(Vector_c())};
        for (const int piece : group.pieces) {
            const std::optional<Wishes_t> wishes = wishesOf(piece, group);
            if (!wishes) return std::nullopt;
            // Kept by piece for stretching and all together for moving the group as one.
            ways.ofPieces[piece] = *wishes;
            ways.all.insert(ways.all.end(), wishes->begin(), wishes->end());
        }
        return ways;
    }

    // Connectors are moved in the same call as the pieces they join.
    static void move(const Group_s& group, const Vector_c& way) {
        Ids_t moving = group.pieces;
        moving.insert(moving.end(), group.connectors.begin(), group.connectors.end());
        Model_i::Get()->MoveObjects(moving, way);
    }

    // Aside, where all their cleats go the same way
    bool takeRailsAlong(const Group_s& group) {
        const auto isFixed = [this](int one) { return members.contains(one) || IsLocked(one); };
        // Unlike in follow, one locked piece is enough to keep the whole group from moving.
        if (group.rails.empty() || group.pieces.size() >= mostPieces || std::ranges::any_of(group.pieces, isFixed)) return false;
        const std::optional<Ways_s> ways = waysOf(group);
        const std::optional<Vector_c> way = ways ? wayFor(ways->all, ways->usual) : std::nullopt;
        const auto goesAlong = [&way](int rail) {
            const MemberState_s now = MemberNow(rail);
            return std::abs(Dot(Normalised(now.end - now.start), *way)) > PointTolerance;
        };
        // The test for a missing way has to come first, as goesAlong reads it. A rail may move
        // square to its axis only.
        if (!way || geometry::Length(*way) < PointTolerance || std::ranges::any_of(group.rails, goesAlong)) return false;
        // A bolt through something that stays would be torn out of its place.
        if (!fixedBoltsOf(group).empty()) return false;
        move(group, *way);
        return true;
    }

    void follow(const Group_s& group) {
        std::optional<Ways_s> ways = waysOf(group);
        // Something has turned or gone too far, so the pieces stay where they are.
        if (!ways) return;
        const Vector_c& usual = ways->usual;
        const Ids_t fixed = fixedBoltsOf(group);
        // What each can do by itself is done exactly, as small steps add up. What hangs on other pieces alone has to go with these.
        const bool isEachHeld =
            std::ranges::all_of(ways->ofPieces, [](const auto& one) { return !isPlatePiece(one.first) || !one.second.empty(); });
        // The stricter limit applies if each plate has wishes of its own. Slightly different
        // shifts then lead to stretching, where each piece meets its own.
        const std::optional<Vector_c> way = wayFor(ways->all, usual, isEachHeld ? Exactly : Roughly);
        // Things are already as they should be, which also keeps the pieces from being stretched
        // for nothing.
        if (way && geometry::Length(*way) < PointTolerance) return;
        if (way && fixed.empty()) return move(group, *way);
        for (auto& [piece, wishes] : ways->ofPieces) {
            // A point of a fixed bolt asks for no movement along the normals of the faces. On a
            // gusset the corners near the flange then go with it, while those nearer to the bolts
            // of the brace stay. They are collected apart, as the loop reads the list they are
            // added to.
            Wishes_t held;
            for (const int bolts : fixed)
                for (const Vector_c& at : has(partsOf(bolts), piece) ? BoltPoints(*read<db_bolt_s>(bolts)) : std::vector<Vector_c>())
                    for (const Wish_s& wish : wishes) held.push_back({wish.normal, Dot(at, wish.normal), 0});
            wishes.insert(wishes.end(), held.begin(), held.end());
        }
        // Plates come first, because each one passes its shift on to the bars that end at it, and
        // these are stretched afterwards.
        for (auto& [piece, wishes] : ways->ofPieces)
            if (isPlatePiece(piece)) stretchEndPlate(piece, *ways);
        for (auto& [piece, wishes] : ways->ofPieces)
            if (!isPlatePiece(piece)) stretch(piece, wishes, usual);
    }

    // The bars that end at it go on doing so.
    static void stretchEndPlate(int id, Ways_s& ways) {
        // The place before stretching is needed twice: to measure the shift, and to find the bars
        // that ended at the plate, as they haven't followed yet.
        PlateFrame_s was, is;
        if (!PlacePlate(*read<db_part_s>(id), was)) return;
        stretch(id, ways.ofPieces.at(id), ways.usual);
        if (!PlacePlate(*read<db_part_s>(id), is)) return;
        // Measured along the former normal. If the plate wasn't changed this is 0, and the wish
        // holds the end of the bar where it is.
        const double at = Dot(was.origin, was.normal), by = Dot(is.origin, was.normal) - at;
        for (const int connector : ownConnectorsOf(id))
            for (const int bar : partsOf(connector)) {
                PartAxes_s axes;
                const auto known = ways.ofPieces.find(bar);
                if (known == ways.ofPieces.end() || isPlatePiece(bar) || !placeBar(bar, axes)) continue;
                if (endsAtPlate(axes, was)) known->second.push_back({was.normal, at, by});
            }
    }

    static void stretch(int piece, const Wishes_t& wishes, const Vector_c& usual) {
        const db_part_s part = *read<db_part_s>(piece);
        // Locked and curved parts stay as they are, and so do bent ones, which are neither plates
        // nor bars without a contour.
        if (productmodel::RefuseLocked(piece) || part.radius != 0) return;
        if (isPlate(part))
            stretchPlate(part, wishes, usual);
        else if (part.contour.empty())
            stretchBar(part, wishes, usual);
    }

    static void stretchPlate(const db_part_s& part, const Wishes_t& wishes, const Vector_c& usual) {
        constexpr double flat = 0.7, same = 0.5;
        PlateFrame_s plate;
        if (!PlacePlate(part, plate)) return;
        // Corners are changed in a copy, so giving up halfway leaves the plate as it was.
        db_part_s changed = part;
        bool isChanged = false;
        std::optional<double> out;  // it goes there as a whole
        for (db_corner_s& corner : changed.contour) {
            const std::optional<Vector_c> way = wayFor(nearestTo(corner.p, wishes), usual);
            // All corners must go equally far along the normal of the plate, or it would no longer
            // be flat. The first corner sets the distance.
            if (!way || std::abs(Dot(*way, plate.normal) - out.value_or(Dot(*way, plate.normal))) > PointTolerance) return;
            out = Dot(*way, plate.normal);
            corner.p += *way;
            isChanged |= geometry::Length(*way) > PointTolerance;
        }
        // A face against the broad side of the plate wants something else than the plate does as a
        // whole, as when the faces on its two sides have gone apart. That would take another
        // thickness, so the plate isn't changed.
        const auto asksForThickness = [&](const Wish_s& wish) {
            const double slant = Dot(wish.normal, plate.normal);
            return std::abs(slant) > flat && std::abs(*out * slant - wish.by) > same;
        };
        if (isChanged && std::ranges::none_of(wishes, asksForThickness)) Update(changed);
    }

    static void stretchBar(const db_part_s& part, const Wishes_t& wishes, const Vector_c& usual) {
        constexpr double beside = 0.2, same = 0.5;
        std::array ends{pointAt(part.start), pointAt(part.end)};
        const Vector_c x = Normalised(ends[1] - ends[0]);
        Wishes_t across;  // which it goes through or ends at, not along
        // A face beside the bar can't be reached by lengthening it. If the usual way doesn't
        // satisfy such a face, the bar is left alone.
        for (const Wish_s& wish : wishes)
            if (std::abs(Dot(wish.normal, x)) > beside)
                across.push_back(wish);
            else if (std::abs(Dot(usual, wish.normal) - wish.by) > same)
                return;
        for (Vector_c& end : ends) {
            // The distance is taken along the bar, from its end to where its line meets the face.
            const auto away = [&](const Wish_s& wish) { return std::abs((wish.at - Dot(end, wish.normal)) / Dot(x, wish.normal)); };
            const auto nearest = std::ranges::min_element(across, {}, away);
            // Without a face across there is nothing to end at. This is found out at the first
            // end, before a point has been placed.
            if (nearest == across.end()) return;
            // Each end goes the usual way and then along the bar until its nearest face is met
            // again. With no usual way, a shift of 30 and a slant of 0.5 the end goes 30 / 0.5 =
            // 60 along the bar.
            end += usual + x * ((nearest->by - Dot(usual, nearest->normal)) / Dot(x, nearest->normal));
        }
        PlacePoint(part.start, ends[0]);
        PlacePoint(part.end, ends[1]);
    }

    const std::map<int, MemberState_s> members;
    const std::map<std::pair<int, int>, Planes_t> cuts;
    std::set<int> cutAnew;
    std::map<int, std::vector<Face_s>> faces;  // by member
};

}  // namespace

// Moving the pieces changes parts too, and these changes must not be taken for new ones to follow.
// The same goes for what a running component or a dragged grid does.
void NoteFaces(const store::Change_s& change) {
    isOfGrid |= IsGridDragging();
    if (!isFollowing && !isOfGrid && !RunningComponent()) former.Note(change);
}

// Reads the planes that the connection has at this moment, so it belongs before they are made
// anew.
void NoteEndFaces(int connection) {
    const auto* const joint = read<db_joint_c_tag>(connection);
    if (!joint || isOfGrid) return;
    Ids_t parts = joint->secondaries;
    parts.push_back(joint->main);
    // The first planes noted stay when the connection runs several times. Members without welds or
    // bolts of their own carry nothing that could follow.
    for (const int part : parts)
        if (!formerCuts.contains({connection, part}) && !ownConnectorsOf(part).empty())
            if (Planes_t planes = cutsOf(connection, part); !planes.empty())
                formerCuts.emplace(std::pair(connection, part), std::move(planes));
}

// Without its former state the member counts as unchanged, so its pieces aren't moved on its
// account.
void KeepPiecesOf(int member) { former.all.erase(member); }

// This also ends the time of a dragged grid, after which changes are noted again.
void ForgetFaces() {
    former.all.clear();
    formerCuts.clear();
    isOfGrid = false;
}

bool HasNotedFaces() { return !former.all.empty() || !formerCuts.empty(); }

void FollowFaces() {
    // Ways and normals are compared in global coordinates, whatever system the user has set.
    const geometry::SystemScope global{geoTransformation_t()};
    isFollowing = true;
    // Both stores are emptied as they are handed over, so a change is followed once.
    Followers_c(std::exchange(former.all, {}), std::exchange(formerCuts, {})).Follow();
    isFollowing = false;
}

}  // namespace model::objects
