/*
 * Finds out which floor plates lie on the beams of a connection, and keeps the answer as
 * attributes of that connection. FloorsUnderPost_c looks for plates between a post and its beam,
 * while hasFloor and meetsOther look at what lies over or under beams with end plates. The Note
 * functions store what is found now; StandsOnOtherFloors and ConnectionsUnder compare the model
 * with those notes to tell which connections a changed plate affects. The notes therefore have to
 * be renewed after a change, or the same connections are reported again. Heights are read along z,
 * hence the global system scopes.
 */
#include "corpa/objects/floors.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "corpa/members/axes.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"

using geometry::Cross, geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr const char *floorAttribute = "__floor", *belowAttribute = "__below";
// The length of this list also limits how many plates Find returns, so that each of them has a
// place to be noted.
constexpr std::array underPostAttributes{"__under_post", "__under_post_2", "__under_post_3", "__under_post_4"};  // at a corner four meet
constexpr const char* throughAttribute = "__bolted_through";
constexpr double ofFloor = 16;  // at least as thick are gratings, which are opened
constexpr int splice = 33;

bool maybeFloor(int id) {
    const db_part_s* part = read<db_part_s>(id);
    const store::Object_s* row = find(id);
    // A plate whose father is a connection belongs to that connection's own steelwork and must not
    // pass for a floor.
    const bool isOfConnection = row && row->father && typeOf(row->father) == DB_JOINT;
    return part && part->type == DB_PART && isPlate(*part) && !isOfConnection;
}

// Over the middle of the beam, or over one half where the next floor begins. Of what stands upright there only an edge is above one of two.
bool liesOn(int id, const PartAxes_s& beam, const Vector_c& inside, const Vector_c& up) {
    constexpr double mostSunk = 2, highest = 9;
    // A quarter of the size across the beam, which is its width if y is the upright axis and its
    // height if not. On a beam 200 wide the middle is tested at 50 to both sides, and one half at
    // 25 and 75.
    const Vector_c side = Cross(beam.frame.x, up) * (std::abs(Dot(up, beam.frame.y)) > 0.7 ? beam.width : beam.height) / 4;
    const double top = (std::abs(Dot(up, beam.frame.y)) > 0.7 ? beam.height : beam.width) / 2;
    const auto isAbove = [&](const Vector_c& aside) {
        std::vector<Vector_c> met;
        const Vector_c from = inside + aside;
        Model_i::Get()->IntersectLine(id, from, from + up * (top + 2 * highest), met);
        // Starting at the limit makes a line that meets nothing fail the test below. The lowest
        // hit decides, so a plate that reaches more than 2 down into the beam does not lie on it.
        double lowest = highest;
        for (const Vector_c& p : met) lowest = std::min(lowest, Dot(p - from, up) - top);
        return lowest > -mostSunk && lowest < highest;
    };
    const auto coversHalf = [&](const Vector_c& half) { return isAbove(half * 0.5) && isAbove(half * 1.5); };
    return (isAbove(side) && isAbove(-side)) || coversHalf(side) || coversHalf(-side);
}

// Its foot plate lies right where a plate at the end of the beam would rise over that.
bool isUnderPost(int beam, const Vector_c& top) {
    constexpr double beside = 60, above = 20, upright = 0.999;
    geometry::Extrema_c around;
    around.Add(top);
    around.Grow(beside);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        const db_part_s* part = id == beam || typeOf(id) != DB_PART ? nullptr : read<db_part_s>(id);
        PartAxes_s post;
        if (!part || isPlate(*part) || isItem(*part) || typeOf(find(id)->father) == DB_JOINT || !PlacePart(*part, post)) return false;
        // The lower end of the post, whichever way it was drawn. The box search reaches 60 in
        // height too, so the tighter limit of 20 has to be tested here.
        const Vector_c off = (post.frame.x.z > 0 ? post.frame.start : post.frame.end) - top;
        return std::abs(post.frame.x.z) > upright && std::abs(off.z) < above && std::hypot(off.x, off.y) < beside;
    });
}

bool hasFloor(int beam, const PartAxes_s& main) {
    PartAxes_s own;
    const db_part_s* part = read<db_part_s>(beam);
    // x.z is the sine of the slope, so beams steeper than 30 degrees are left out.
    if (!part || !PlacePart(*part, own) || std::abs(own.frame.x.z) > 0.5) return false;
    const auto toMain = [&](const Vector_c& end) { return geometry::DistanceToSegment(end, main.frame.start, main.frame.end); };
    const bool atStart = toMain(own.frame.start) < toMain(own.frame.end);
    const Vector_c &end = atStart ? own.frame.start : own.frame.end, inwards = atStart ? own.frame.x : -own.frame.x;
    const Vector_c upright = std::abs(own.frame.y.z) > std::abs(own.frame.z.z) ? own.frame.y : own.frame.z,
                   up = upright.z < 0 ? -upright : upright;
    const double half = (std::abs(Dot(up, own.frame.y)) > 0.7 ? own.height : own.width) / 2;
    if (isUnderPost(beam, end + up * half)) return true;
    for (const double beyond : {50.0, 150.0}) {  // it may be cut out around a column
        // Counted from the end of the beam, past half of the main part: with a main part of 300
        // the spots lie at 200 and 300. A floor at one of them is enough.
        const Vector_c inside = end + inwards * (std::max(main.height, main.width) / 2 + beyond);
        geometry::Extrema_c above;
        above.Add(inside + up * (std::max(own.height, own.width) / 2));
        above.Grow(std::max(own.height, own.width) / 2);
        if (std::ranges::any_of(Model_i::Get()->ObjectsInBox(above), [&](int id) { return maybeFloor(id) && liesOn(id, own, inside, up); }))
            return true;
    }
    return false;
}

// Fills main as well as answering, so callers must ask this before they use main. It is false for
// other joint numbers and for a main part that is missing or cannot be placed.
bool hasEndPlates(const db_joint_c_tag& joint, PartAxes_s& main) {
    constexpr int endPlates[] = {33, 101, 141, 144};
    const db_part_s* part = std::ranges::count(endPlates, joint.joint_no) ? read<db_part_s>(joint.main) : nullptr;
    return part && PlacePart(*part, main);
}

bool liesFloorOn(const db_joint_c_tag& joint) {
    PartAxes_s main;
    const geometry::SystemScope global{geoTransformation_t()};
    return hasEndPlates(joint, main) && std::ranges::any_of(joint.secondaries, [&](int beam) { return hasFloor(beam, main); });
}

// None must stay 0, as the value is tested as a condition, and Below and Above are stored in the
// attribute as 1 and 2.
enum Side_e { None = 0, Below, Above };

// Does the head of a column, or a rafter, lie right under two beams that are spliced there? Or a diagonal on two chords of tube?
bool meetsOther(const db_joint_c_tag& joint, const PartAxes_s& main, Side_e where) {
    constexpr double reach = 60, touching = 1;  // of the plates
    PartAxes_s next;
    const db_part_s* part = joint.secondaries.empty() ? nullptr : read<db_part_s>(joint.secondaries[0]);
    if (!part || !PlacePart(*part, next) || std::abs(main.frame.x.z) > 0.5) return false;
    const auto toNext = [&](const Vector_c& end) { return std::min(Distance(end, next.frame.start), Distance(end, next.frame.end)); };
    const Vector_c& end = toNext(main.frame.start) < toNext(main.frame.end) ? main.frame.start : main.frame.end;
    const bool isUpright = std::abs(main.frame.y.z) > std::abs(main.frame.z.z);
    // For Above this vector points upwards, and bottom then lies at the top of the beam. If up.z
    // is positive, Below turns it round and Above keeps it; if negative, the reverse. bottom sits
    // 1 inside the section, so that a part that just touches the beam is still hit.
    const Vector_c up = isUpright ? main.frame.y : main.frame.z, down = (up.z > 0) == (where == Below) ? -up : up,
                   bottom = end + down * ((isUpright ? main.height : main.width) / 2 - touching);
    geometry::Extrema_c below;
    below.Add(bottom);
    below.Add(bottom + down * reach);
    below.Grow(reach);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(below), [&](int id) {
        const store::Object_s* row = find(id);
        if (!row || row->type != DB_PART || id == joint.main || has(joint.secondaries, id) || typeOf(row->father) == DB_JOINT) return false;
        PartAxes_s column;
        geometry::Extrema_c box;
        const db_part_s& other = *read<db_part_s>(id);
        const bool isColumn = !isPlate(other) && !isItem(other) && PlacePart(other, column) && std::abs(column.frame.x.z) > 0.999;
        // The box of the column is tested 30 beyond the beam, because a line through the middle of
        // a tube could meet no wall.
        if (isColumn) return Model_i::Get()->GetExtrema(id, 0, box) && box.Contains(bottom + down * (reach / 2));  // a tube is hollow there
        return std::ranges::any_of(std::array{-reach / 2, 0.0, reach / 2}, [&](double aside) {
            std::vector<Vector_c> met;
            const Vector_c from = bottom + main.frame.x * aside;
            Model_i::Get()->IntersectLine(id, from, from + down * reach, met);
            return std::ranges::any_of(met, [&](const Vector_c& p) { return Dot(p - from, down) >= 0 && Dot(p - from, down) < reach; });
        });
    });
}

// Where an upright line there enters the part or leaves it, from below
std::vector<double> heightsAt(int id, const Vector_c& place, double reach) {
    std::vector<Vector_c> met;
    const Vector_c up{0, 0, reach};
    Model_i::Get()->IntersectLine(id, place - up, place + up, met);
    std::vector<double> heights;
    for (const Vector_c& p : met)
        if (std::abs(p.z - place.z) < reach) heights.push_back(p.z);
    // Callers rely on this order: the first height is the underside and the last one the top.
    std::ranges::sort(heights);
    return heights;
}

Ids_t notedUnderPost(int connection) {
    Ids_t plates;
    const auto add = [&](const char* attribute) {
        if (const store::Value_t* const noted = find(connection)->Attribute(attribute))
            if (const auto* const id = std::get_if<int32_t>(noted)) plates.push_back(*id);
    };
    std::ranges::for_each(underPostAttributes, add);
    add(throughAttribute);
    // Find sorts its result too, and the two lists are compared as they stand. The plate that is
    // bolted through is included for the same reason.
    std::ranges::sort(plates);
    return plates;
}

// Thickness is the extent in z, so the callers set the global system first. A plate of 200 by 400
// and 20 thick is one; a grating of 1000 by 1000 and 30 thick is not.
bool isBearing(int plate) {  // small and thick: bolts go through it
    constexpr double small = 300;
    geometry::Extrema_c box;
    return Model_i::Get()->GetExtrema(plate, 0, box) && box.max.z - box.min.z > ofFloor &&
           std::min(box.max.x - box.min.x, box.max.y - box.min.y) < small;
}

// The chequer plates and gratings that lie on a beam where a post stands: several, where they meet there. None where they end beside it.
class FloorsUnderPost_c {
public:
    FloorsUnderPost_c(int connection, const db_joint_c_tag& joint) : connection(connection), beamId(joint.main) {
        const db_part_s* const part = joint.secondaries.empty() ? nullptr : read<db_part_s>(joint.secondaries[0]);
        const db_part_s* const main = read<db_part_s>(joint.main);
        constexpr double upright = 0.98, level = 0.5;
        // post and beam are filled in only as far as this chain gets, so they may be used only if
        // isPost is true. The post may lean about 11 degrees and the beam slope less than 30.
        isPost = part && main && !isPlate(*main) && PlacePart(*part, post) && PlacePart(*main, beam) &&
                 std::abs(post.frame.x.z) > upright && std::abs(beam.frame.x.z) < level;
    }

    Ids_t Find() {
        if (!isPost) return {};
        constexpr double ofPlate = 60, joint = 15;  // beside the post; between two floors
        const geometry::SystemScope global{geoTransformation_t()};
        foot = footOnBeam();
        const double half = std::max(post.height, post.width) / 2;
        geometry::Extrema_c around;
        around.Add(foot);
        around.Grow(half + ofPlate);
        Ids_t floors;
        for (const int id : Model_i::Get()->ObjectsInBox(around))
            if (maybeFloor(id) && !isConcretePart(*read<db_part_s>(id))) floors.push_back(id);
        if (floors.empty()) return {};
        const Ids_t middle = laidAt(floors, {});
        const auto meetAt = [&](const Vector_c& side) { return !laidAt(floors, side).empty() && !laidAt(floors, -side).empty(); };
        const std::vector<Vector_c> sides{{1, 0, 0}, {0, 1, 0}, {1, 1, 0}};
        // The middle of the post may stand over the gap between two floors. Then plates must lie
        // 15 away on opposite sides, along the beam, across it or diagonally; a floor on one side
        // alone merely ends beside the post.
        if (middle.empty() && std::ranges::none_of(sides, [&](const Vector_c& side) { return meetAt(side * joint); })) return {};
        Ids_t found = middle;
        // More than one floor nearby: the surroundings are probed for the others. A post 200 deep
        // gives distances of 15, 130 and 160. Across the beam 15 to either side is tried in place
        // of 0, so that a gap along the beam's middle does not hide the floors beside it.
        for (const double away : floors.size() > 1 ? std::vector{joint, half + ofPlate / 2, half + ofPlate} : std::vector<double>())
            for (const double x : {-away, 0.0, away})
                for (const double y : {-away, -joint, joint, away})
                    for (const int id : laidAt(floors, {x, y, 0})) addOnce(found, id);
        std::ranges::sort(found);
        // The list is sorted by now, so of several bearing plates the one with the lowest id
        // stays, and the choice is the same each time.
        if (const auto bearing = std::ranges::find_if(found, isBearing); bearing != found.end())  // only one can carry it
            found.erase(std::remove_if(bearing + 1, found.end(), isBearing), found.end());
        found.resize(std::min(found.size(), underPostAttributes.size()));
        return found;
    }

private:
    Vector_c footOnBeam() const {  // down to which the connection draws the post, wherever that ends since its beam has moved
        const auto& [lower, higher] =
            post.frame.x.z > 0 ? std::pair(post.frame.start, post.frame.end) : std::pair(post.frame.end, post.frame.start);
        const Vector_c level{beam.frame.x.x, beam.frame.x.y, 0};
        // The foot is projected onto the beam in plan, and the height of the beam's axis is taken
        // there, so that sloping beams work as well. The divisor is 1 for a level beam and cannot
        // come near 0, as isPost limits the slope to x.z below 0.5.
        const double along = Dot(lower - beam.frame.start, level) / Dot(level, level),
                     top = beam.frame.start.z + beam.frame.x.z * along + HalfDepth(beam, {0, 0, 1}) / Dot(level, level);
        // A post whose middle is not above the beam's top hangs from it or passes it, and keeps
        // its own lower end.
        return (lower.z + higher.z) / 2 > top ? Vector_c{lower.x, lower.y, top} : lower;
    }

    Ids_t laidAt(const Ids_t& floors, const Vector_c& beside) const {  // so far along the beam and across
        constexpr double thickest = 100, touching = 2;
        const Vector_c along = geometry::Normalised(beam.frame.x - Vector_c{0, 0, beam.frame.x.z}),
                       place = foot + along * beside.x + Vector_c{-along.y, along.x, 0} * beside.y;
        // Empty where the probe misses the beam; then no floor counts there, not even one that was
        // opened.
        const std::vector<double> below = heightsAt(beamId, place, 2 * thickest);
        Ids_t laid;
        for (const int id : below.empty() ? Ids_t() : floors) {
            const std::vector<double> floor = heightsAt(id, place, 2 * thickest);
            // The line must enter and leave once, with the underside within 2 of the beam's top.
            // For a plate from 3100 to 3108 the foot may lie between 3098 and 3118, as a thin
            // plate is allowed for as if it were 16 thick.
            const bool isThere = floor.size() == 2 && floor[1] - floor[0] < thickest && std::abs(floor[0] - below.back()) < touching &&
                                 foot.z > floor[0] - touching && foot.z < std::max(floor[0] + ofFloor, floor[1]) + touching;
            if (isThere || isOpened(id)) laid.push_back(id);
        }
        return laid;
    }

    // Once the connection has cut its opening, a line at the post no longer meets that floor.
    // Without this test the floor would seem gone and the connection would differ from its own
    // notes.
    bool isOpened(int floor) const {  // around the post, by this connection
        const Ids_t noted = notedUnderPost(connection);
        return has(noted, floor) &&
               std::ranges::any_of(db().Referrers(floor, DB_ANTIMATERIAL), [this](int cut) { return find(cut)->father == connection; });
    }

    const int connection, beamId;
    bool isPost = false;
    PartAxes_s post, beam;
    Vector_c foot;
};

Ids_t floorsUnderPost(int connection) {
    const auto* const joint = read<db_joint_c_tag>(connection);
    return joint && joint->joint_no > 0 ? FloorsUnderPost_c(connection, *joint).Find() : Ids_t();
}

}  // namespace

void NoteFloorsUnderPost(int connection) {
    const geometry::SystemScope global{geoTransformation_t()};
    Ids_t floors = floorsUnderPost(connection);
    const auto bearing = std::ranges::find_if(floors, isBearing);
    // Stored before the bearing plates are erased below, for that invalidates the iterator. A
    // missing plate clears the attribute.
    db().SetAttribute(connection, throughAttribute,
                      bearing == floors.end() ? std::nullopt : std::optional<store::Value_t>(int32_t(*bearing)));
    std::erase_if(floors, isBearing);
    // Runs over all four names, so that places no longer needed are cleared and no old plate stays
    // noted.
    for (size_t i = 0; i < underPostAttributes.size(); ++i)
        db().SetAttribute(connection, underPostAttributes[i],
                          i < floors.size() ? std::optional<store::Value_t>(int32_t(floors[i])) : std::nullopt);
}

bool StandsOnOtherFloors(int connection) { return floorsUnderPost(connection) != notedUnderPost(connection); }

static void addBuiltOtherwise(int plate, Ids_t& connections) {
    constexpr double near = 20;
    // These ties are followed because the plate may have moved away from the post since; a search
    // around its present place would miss the connection that still refers to it.
    for (const int type : {DB_SCREW, DB_ANTIMATERIAL})  // bolted through it, or in its opening
        for (const int id : db().Referrers(plate, type))
            if (const int made = find(id)->father; typeOf(made) == DB_JOINT && has(notedUnderPost(made), plate)) addOnce(connections, made);
    geometry::Extrema_c box;
    if (!maybeFloor(plate) || !Model_i::Get()->GetExtrema(plate, GlobalBox, box)) return;
    const bool isConcrete = isConcretePart(*read<db_part_s>(plate));
    box.Grow(near);
    for (const int id : Model_i::Get()->ObjectsInBox(box))
        for (const int connection : typeOf(id) == DB_PART ? Model_i::Get()->GetComponents(id) : Ids_t()) {
            const auto* const joint = read<db_joint_c_tag>(connection);
            // The connection is reached through its secondaries only, and one already in the list
            // is not examined again.
            if (!joint || joint->joint_no <= 0 || !has(joint->secondaries, id) || has(connections, connection)) continue;
            const bool isUnderPost = !isConcrete && StandsOnOtherFloors(connection),
                       isCovered = !find(connection)->Attribute(floorAttribute) && liesFloorOn(*joint);
            // Noted at once, so that the next plate over the same beams does not find the floor
            // missing from the notes again.
            if (isCovered) NoteFloor(connection);
            if (isUnderPost || isCovered) connections.push_back(connection);
        }
}

Ids_t ConnectionsUnder(const std::set<int>& plates) {
    Ids_t connections;
    const auto isGone = [](int plate) { return !find(plate); };
    // An erased plate has neither a place nor referrers to start from, so the notes of all
    // connections are searched for ids that no longer exist. This costs a pass over the whole
    // model and is done only if a plate is gone.
    if (std::ranges::any_of(plates, isGone))
        for (const int id : db().Ids(DB_JOINT))
            if (std::ranges::any_of(notedUnderPost(id), isGone)) connections.push_back(id);
    for (const int plate : plates)
        if (!isGone(plate)) addBuiltOtherwise(plate, connections);
    return connections;
}

void NoteFloor(int connection) {
    const auto* joint = read<db_joint_c_tag>(connection);
    PartAxes_s main;
    if (!joint || !hasEndPlates(*joint, main)) return;
    const geometry::SystemScope global{geoTransformation_t()};
    const bool isThere = liesFloorOn(*joint);
    db().SetAttribute(connection, floorAttribute, isThere ? std::optional<store::Value_t>(1) : std::nullopt);
    NoteOtherBelow(connection);
}

void NoteOtherBelow(int connection) {
    const auto* joint = read<db_joint_c_tag>(connection);
    PartAxes_s main;
    if (!joint || !hasEndPlates(*joint, main)) return;
    const geometry::SystemScope global{geoTransformation_t()};
    const bool mayBeChord = IsTube(joint->main);
    // Below is tried first and wins if both hold. Above is considered only where the main part is
    // a tube, and joints other than the splice lose the attribute.
    const Side_e other = joint->joint_no != splice                       ? None
                         : meetsOther(*joint, main, Below)               ? Below
                         : mayBeChord && meetsOther(*joint, main, Above) ? Above
                                                                         : None;
    db().SetAttribute(connection, belowAttribute, other ? std::optional<store::Value_t>(int32_t(other)) : std::nullopt);
}

}  // namespace model::objects
