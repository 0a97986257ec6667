// Copying and moving sets of objects.
#include <algorithm>
#include <functional>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "corpa/members/axes.h"
#include "corpa/members/held.h"
#include "corpa/model/analysis_callbacks.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/awaited_parts.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/copying_by_hand.h"
#include "corpa/objects/duplicates.h"
#include "corpa/objects/floors.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/magnets.h"
#include "corpa/objects/mirrored.h"
#include "corpa/objects/misfits.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/moved_bars.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/on_concrete.h"
#include "corpa/objects/own_deletions.h"
#include "corpa/objects/own_places.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/part_details.h"
#include "corpa/objects/partner_lists.h"
#include "corpa/objects/parts_of_grids.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/stand_ins.h"
#include "corpa/objects/ties.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/objects/views_on_grid.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/rebar.h"
#include "corpa/store/as.h"
#include "corpa/store/own_records.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "tables/numbered.h"

namespace model {

using namespace objects;

namespace {

using Set_t = std::unordered_set<int>;
using Copies_t = tables::Numbered_c<int>;  // by their originals; 0: it gets none

// The objects with all that goes along: what hangs on them, their points, their members, and what joins only objects of the set.
Ids_t complete(const Ids_t& ids, bool moving) {
    Ids_t all;
    tables::Numbers_c known, chosen;
    for (const int id : ids) chosen.Insert(id);
    const auto take = [&](int id) {
        if (find(id) && known.Insert(id)) all.push_back(id);
    };
    const auto isChosen = [&](int member) {  // by itself or in its assembly
        if (chosen.Contains(member)) return true;
        const db_part_s* part = read<db_part_s>(member);
        for (int assembly = part ? part->assembly : 0, depth = 0; assembly && depth < 100; ++depth) {
            if (chosen.Contains(assembly)) return true;
            const db_assembly_s* own = read<db_assembly_s>(assembly);
            assembly = own ? own->parent : 0;
        }
        return false;
    };
    const auto staysBehind = [&](const store::Object_s& piece, int father) {
        // A copy without its connection is whole, or else the next one could not make it longer. Nor has it the connection's bars.
        const bool isOfConnection = piece.type == DB_FITTING || piece.type == DB_CUT || piece.type == DB_ANTIMATERIAL ||
                                    piece.type == DB_WELD_CUT || piece.type == DB_REBAR;
        return isOfConnection && !moving && piece.father != father && IsComponentType(typeOf(piece.father)) &&
               std::ranges::none_of(db().Children(piece.father), isChosen);
    };
    const auto joinsOnlyThese = [&](int connector) {
        const auto isKnown = [&](int partner) { return known.Contains(partner); };
        const auto isLoose = [&](int member) { return chosen.Contains(member); };  // chosen by itself: cut loose from its component
        return std::ranges::all_of(Model_i::Get()->GetConnection(connector).parts, isKnown) &&
               !(IsComponentType(typeOf(connector)) && std::ranges::any_of(db().Children(connector), isLoose));
    };
    const auto isOfWholeConnection = [&](int component) {  // as bolts between a girder and one of the two purlins on it
        return read<db_joint_c_tag>(component) && !known.Contains(component) && std::ranges::none_of(db().Children(component), isChosen);
    };
    for (const int id : ids) take(id);
    for (size_t i = 0; i < all.size(); ++i) {
        if (i % 256 == 0 && CancellableChange_c::IsCancelled()) return {};
        const int id = all[i];
        const store::Object_s* row = find(id);
        if (row->type == DB_POINT) continue;
        if (IsComponentType(row->type)) {
            for (const int member : db().Children(id))
                if (typeOf(member) != DB_ASSEMBLY) take(member);  // it would take along what the user has welded to its parts
            for (const int point : Model_i::Get()->GetRelated(id, INPUT_POINTS)) take(point);
        }
        for (const int point : TiedTo(*row->record, Role_e::StandsAt)) take(point);
        const Roles_c anyway = row->type == DB_ASSEMBLY ? Roles_c{Role_e::BelongsTo, Role_e::IsUnder} : moving ? Role_e::LiesIn : Roles_c{};
        for (const int user : db().Referrers(id)) {
            if (known.Contains(user)) continue;
            const store::Object_s& other = *find(user);
            const Roles_c living = other.type == DB_REBAR ? Roles_c{Role_e::LivesOn, Role_e::LiesIn} : Role_e::LivesOn;
            const Roles_c roles = RolesTowards(*other.record, id, anyway | connecting | living);
            const bool isBetween = roles.Has(connecting) && joinsOnlyThese(user);
            if (isBetween && !moving && isOfWholeConnection(other.father))
                take(other.father);  // its copy joins what there is of its parts
            else if (isBetween || roles.Has(anyway) || (roles.Has(living) && !staysBehind(other, row->father)))
                take(user);
        }
    }
    return all;
}

// The copy of a grid line is one more line of its grid.
void joinGrid(db_plane_s& copy, const db_plane_s& original) {
    const db_grid_s* grid = read<db_grid_s>(original.grid);
    const int axis = grid && (!copy.grid || copy.grid == original.grid) ? AxisOfPlane(*grid, copy) : -1;
    if (axis < 0) return;
    copy.grid = original.grid;
    copy.axis = axis;
    if (!copy.name.empty()) copy.name += '\'';
    TakeLineOf(copy);
}

bool isByHand = false;

int currentPhase() { return std::max(Model_i::Get()->GetCurrentPhase(), 1); }

// Cuts don't tell where a connection is: that in a post is as long as the rail that passes through it.
bool holds(int type) { return type == DB_PART || type == DB_SCREW || type == DB_WELDING || IsComponentType(type); }

std::vector<Vector_c> reachOf(int id) {
    if (!IsComponentType(typeOf(id))) return HullOf(id);
    std::vector<Vector_c> points;
    for (const int member : db().Children(id)) {
        if (!holds(typeOf(member))) continue;
        const std::vector<Vector_c> more = reachOf(member);
        points.insert(points.end(), more.begin(), more.end());
    }
    return points.empty() ? HullWithMembers(id) : points;
}

geometry::Extrema_c boxAround(const std::vector<Vector_c>& points, const geoMatrix4x3_t& by) {
    geometry::Extrema_c box;
    for (const Vector_c& p : points) box.Add(geometry::TransformPoint(by, p));
    return box;
}

bool wouldTouch(const std::vector<Vector_c>& own, const geoMatrix4x3_t& by, int outside) {
    const std::vector<Vector_c> other = HullOf(outside);
    if (other.empty()) return true;  // without a body: nothing speaks against it
    if (own.empty()) return false;
    const auto overlap = [&](const geoMatrix4x3_t& toSystem) {
        geometry::Extrema_c there = boxAround(own, geometry::After(toSystem, by));
        there.Grow(1);
        return there.Overlaps(boxAround(other, toSystem));
    };
    geoTransformation_t along;  // a skew beam fills little of its box along the axes of the model
    return overlap(geoTransformation_t().toLocal) && (!FrameOf(outside, along) || overlap(along.toLocal));
}

bool reaches(int original, const geoMatrix4x3_t& by, int outside) {  // would its copy still touch the object?
    return wouldTouch(reachOf(original), by, outside);
}

bool staysOn(int original, const geoMatrix4x3_t& by, int outside) {  // would its copy join the object?
    return reaches(original, by, outside) && !RefuseShape(outside, original);
}

// A connection reaches to the axis of what it joins: so it fits itself to a much smaller one there.
void reachAxisOf(int outside, std::vector<Vector_c>& points) {
    PartAxes_s bar;
    const size_t own = IsBar(outside, bar) ? points.size() : 0;
    for (size_t i = 0; i < own; ++i)
        points.push_back(bar.frame.start + bar.frame.x * geometry::Dot(points[i] - bar.frame.start, bar.frame.x));
}

int nextAlike(int original, const geoMatrix4x3_t& by, int outside) {  // the equal one that its copy joins as it does this one; 0: none
    const int type = typeOf(original);
    const bool isConnector = type == DB_SCREW || type == DB_WELDING || IsComponentType(type);
    std::vector<Vector_c> own = isConnector && typeOf(outside) == DB_PART ? reachOf(original) : std::vector<Vector_c>();
    if (own.empty()) return 0;
    if (IsComponentType(type)) reachAxisOf(outside, own);
    geometry::Extrema_c there = boxAround(own, by);
    there.Grow(1);
    int other = StandInFor(outside, by, there, IsComponentType(type), [&](int part) { return wouldTouch(own, by, part); });
    if (!other && type == DB_SCREW) other = AlikeThroughWhich(*read<db_bolt_s>(original), by, outside);
    return other && !RefuseShape(other, original) ? other : 0;
}

int partnerThere(int original, const geoMatrix4x3_t& by, int outside) {  // whom its copy joins in place of one that gets none; 0: nobody
    return staysOn(original, by, outside) ? outside : nextAlike(original, by, outside);
}

int keptAbove(int assembly, const geoMatrix4x3_t& by, int above) {  // that of an embedded plate whose copy is in the same wall
    const int main = read<db_assembly_s>(assembly)->mainObject;
    const Ids_t members = MembersOf(above);
    return std::ranges::any_of(members, [&](int id) { return typeOf(id) == DB_PART && reaches(main, by, id); }) ? above : 0;
}

class Remap_c : public store::FieldVisitor_i {  // references of a copy
public:
    Remap_c(int original, const Copies_t& copies, const geoMatrix4x3_t& by)
        : original(original), type(typeOf(original)), copies(copies), by(by) {}

private:
    int Of(int id, Roles_c role) const {
        if (const int* copy = copies.Find(id)) return *copy;
        if (role.Has(Role_e::Knows) || !find(id)) return id;
        return partnerThere(original, by, id);
    }
    void Reference(std::string_view name, int32_t& id) override {
        if (!id) return;
        const Roles_c role = RoleOf(type, name);
        if (role.Has(Role_e::BelongsTo))
            id = copies.Contains(id) ? *copies.Find(id) : 0;
        else if (role.Has(Role_e::IsUnder) && type == DB_ASSEMBLY)
            id = copies.Contains(id) ? *copies.Find(id) : keptAbove(original, by, id);
        else
            id = Of(id, role);
    }
    void References(std::string_view name, std::vector<int32_t>& ids) override {
        Ids_t now;
        const auto isHeldAlready = [&](int to) { return (type == DB_JOINT || type == DB_SCREW) && has(now, to); };
        for (const int32_t id : ids) {
            int to = Of(id, RoleOf(type, name));
            // Two beams ended where one passes; but in a row of plates, each of which holds the next one's place, the last is new.
            if (to && isHeldAlready(to)) to = has(ids, to) ? nextAlike(original, by, to) : 0;
            if (to && !isHeldAlready(to)) now.push_back(to);
        }
        ids = now;
    }

    const int original, type;
    const Copies_t& copies;
    const geoMatrix4x3_t& by;
};

void keepSides(int id, const Section_s& section, const geoMatrix4x3_t& by) {
    const std::shared_ptr<const store::Record_s> before = find(id)->record;
    KeepSides(id, section, by);
    FollowFrame(*before);
    if (!Mirrors(by)) return;
    MirrorOwnPlaces(id);
    MirrorDeletions(id);
}

// Welds and bolts of older models have not always made one assembly of what they join. Copies of these parts are delivered as they are.
bool isBetweenAssemblies(int connector) {
    const Ids_t parts = JoinedBy(*find(connector)->record);
    const auto isElsewhere = [&](int part) { return common(part) && common(part)->assembly != common(parts[0])->assembly; };
    return !parts.empty() && common(parts[0]) && std::ranges::any_of(parts, isElsewhere);
}

using Choice_t = std::function<bool(int)>;

Choice_t isAmong(const Ids_t& ascending) {
    return [&ascending](int id) { return std::ranges::binary_search(ascending, id); };
}

// Bolts and welds that lie between parts of the next bay already. 0: none
int sameConnectorThere(int id, const Choice_t& isNew) {
    if (IsComponentType(typeOf(find(id)->father))) return 0;
    const Ids_t parts = Model_i::Get()->GetConnection(id).parts;
    geometry::Extrema_c own, other;
    if (parts.empty() || std::ranges::any_of(parts, isNew) || !Model_i::Get()->GetExtrema(id, GlobalBox, own)) return 0;
    for (const int there : db().Referrers(parts[0], typeOf(id))) {
        constexpr double alike = 0.5;
        if (there == id || isNew(there) || Model_i::Get()->GetConnection(there).parts != parts) continue;
        if (!Model_i::Get()->GetExtrema(there, GlobalBox, other)) continue;
        if (geometry::Distance(own.min, other.min) <= alike && geometry::Distance(own.max, other.max) <= alike) return there;
    }
    return 0;
}

// Where a new connection joins the next bay, another one holds that already: it takes what is new, and no part gets a second plate.
// 0: the new one stays, for what it alone holds.
int takeIntoConnectionThere(int id, const Choice_t& isNew) {
    const db_joint_c_tag joint = *read<db_joint_c_tag>(id);
    if (joint.joint_no <= 0 || joint.definition || joint.secondaries.empty() || isNew(joint.main)) return 0;
    for (const int there : Model_i::Get()->GetComponents(joint.main)) {
        const auto* other = read<db_joint_c_tag>(there);
        const auto isHeld = [&](int part) { return has(other->secondaries, part) && !isNew(part); };
        if (!other || there == id || other->joint_no != joint.joint_no || other->main != joint.main || HasFailed(there) ||
            std::ranges::none_of(joint.secondaries, isHeld))
            continue;
        Ids_t others = joint.secondaries;
        std::erase_if(others, isHeld);
        const bool isSame = others.empty() && joint.secondaries.size() == other->secondaries.size();
        if (isSame && HasOwnValues(id) && !HasOwnValues(there) && !productmodel::RefuseLocked(there)) {
            Erase(there);  // the user copies what he has changed
            return 0;
        }
        const auto isTaken = [&] {
            store::SavePoint_c whole(db().Journal());
            Erase(id);  // its bolts would be in the way
            if (!others.empty() && !TakesToo(there, others)) return false;
            whole.Keep();
            return true;
        };
        if (isTaken()) return there;
        edit<db_joint_c_tag>(id, [&](db_joint_c_tag& left) { left.secondaries = others; });
        return 0;
    }
    return TakeOpposite(id);
}

std::optional<Vector_c> placeOf(const db_joint_c_tag& detail) {  // where it was picked; none: only its parts tell
    const Ids_t picked = Model_i::Get()->GetRelated(detail.id, INPUT_POINTS);
    if (!picked.empty()) return pointAt(picked[0]);
    return detail.points.empty() ? std::nullopt : std::optional(detail.points[0]);
}

// None of the parts that a detail is on moves. Would it still be on them? Selected by itself, it may go anywhere on them. One that a window
// has caught with others stays at the end of its part, and goes along it elsewhere, as a stiffener below a beam that moves.
bool staysOnParts(const db_joint_c_tag& detail, const Ids_t& parts, const geoMatrix4x3_t& by, bool isAlone) {
    if (isAlone) return std::ranges::all_of(parts, [&](int part) { return reaches(detail.id, by, part); });
    const Vector_c before = *placeOf(detail), now = geometry::TransformPoint(by, before);
    return std::ranges::all_of(parts, [&](int id) {
        const auto* part = read<db_part_s>(id);
        if (!part || !part->contour.empty()) return reaches(detail.id, by, id);
        const Vector_c start = pointAt(part->start), axis = pointAt(part->end) - start, x = geometry::Normalised(axis);
        const auto isBetweenEnds = [&](const Vector_c& p) {
            const double along = geometry::Dot(p - start, x);
            return along > 1 && along < geometry::Length(axis) - 1;
        };
        const Vector_c shift = now - before, aside = shift - x * geometry::Dot(shift, x);
        return isBetweenEnds(before) && isBetweenEnds(now) && geometry::Length(aside) < 1;
    });
}

Ids_t partsOf(const db_joint_c_tag& joint) {
    Ids_t parts{joint.main};
    std::ranges::copy(joint.secondaries, std::back_inserter(parts));
    std::erase_if(parts, [](int id) { return !read<db_part_s>(id); });
    return parts;
}

double toNearerEnd(int part, const Vector_c& p) {
    const auto* record = read<db_part_s>(part);
    return std::min(geometry::Distance(pointAt(record->start), p), geometry::Distance(pointAt(record->end), p));
}

bool saws(const db_joint_c_tag& detail, int part) {
    return std::ranges::any_of(db().Children(detail.id), [part](int id) {
        const auto* cut = read<db_cut_s>(id);
        return cut && cut->part == part;
    });
}

// None of the parts that a connection joins is copied. What could its copy join? Another pair of parts, or a place on one part. A base
// plate saws off what is below it, so it needs the free foot of a column.
bool joinsOthers(const db_joint_c_tag& original, const db_joint_c_tag& copy, const geoMatrix4x3_t& by, bool isAlone) {
    const Ids_t parts = partsOf(original), now = partsOf(copy);
    if (parts.size() > 1) return now != parts && now.size() > 1 && std::ranges::count(now, now[0]) == 1;
    const std::optional<Vector_c> place = placeOf(original);
    if (now.empty() || !place) return !now.empty() && now != parts;
    if (!saws(original, parts[0])) return now != parts || staysOnParts(original, parts, by, isAlone);
    constexpr double near = 1, sameFoot = 50;
    const Vector_c there = geometry::TransformPoint(by, *place);
    return toNearerEnd(now[0], there) <= toNearerEnd(parts[0], *place) + near &&
           std::ranges::none_of(Model_i::Get()->GetComponents(now[0]), [&](int id) {
               const auto* other = read<db_joint_c_tag>(id);
               return other && geometry::Distance(other->frame[0], there) < sameFoot;
           });
}

// Who selects a beam and its end plate, or what cuts it, as by a phase, means the connection that has made them.
Ids_t withTheirConnections(const Ids_t& ids) {
    tables::Numbers_c chosen, connections;
    for (const int id : ids) chosen.Insert(id);
    const auto connectionOf = [&](int member) {
        const store::Object_s* row = find(member);
        const auto* joint = row && row->father && !chosen.Contains(row->father) ? read<db_joint_c_tag>(row->father) : nullptr;
        return joint ? joint->id : 0;
    };
    const auto areOfOne = [](int part, int member) {
        if (typeOf(member) == DB_PART) return common(part)->assembly && common(part)->assembly == common(member)->assembly;
        return has(TiedTo(*find(member)->record, {Role_e::LivesOn, Role_e::Joins, Role_e::Bolts}), part);
    };
    Ids_t all;
    for (const int id : ids) {
        const int connection = connectionOf(id);
        const Ids_t joined = connection ? partsOf(*read<db_joint_c_tag>(connection)) : Ids_t();
        const auto isMeant = [&](int part) { return chosen.Contains(part) && areOfOne(part, id); };
        if (std::ranges::any_of(joined, isMeant) && connections.Insert(connection)) all.push_back(connection);
    }
    std::ranges::copy_if(ids, std::back_inserter(all), [&](int id) { return !connections.Contains(connectionOf(id)); });
    return all;
}

// Who selects a frame and the bay before it, by clicks or a rectangle, has the connections at one end of that bay. Those at the other end
// come along where something stands for them to join, as the frame that is copied. So do those by which a beam or a rung ends at others.
Ids_t withOtherEnds(Ids_t ids, const geoMatrix4x3_t& by) {
    tables::Numbers_c chosen, held;
    for (const int id : ids) chosen.Insert(id);
    const auto isChosen = [&](int id) { return chosen.Contains(id); };
    const auto hold = [&](const db_joint_c_tag& joint, bool isMeant) {
        Ids_t parts = partsOf(joint);
        const size_t all = parts.size();
        std::erase_if(parts, std::not_fn(isChosen));
        const bool comesAlong = all > 1 && parts.size() == all;  // though nobody has selected it
        for (const int part : isMeant || comesAlong ? parts : Ids_t()) held.Insert(part);
    };
    for (const int id : ids) {
        if (const auto* joint = read<db_joint_c_tag>(id)) hold(*joint, true);
        for (const int connection : typeOf(id) == DB_PART && !held.Contains(id) ? db().Referrers(id, DB_JOINT) : Ids_t())
            hold(*read<db_joint_c_tag>(connection), false);
    }
    const auto joinsThere = [&](int connection) {  // on a girder at a bend the purlin of the bay before may have no like
        const db_joint_c_tag& joint = *read<db_joint_c_tag>(connection);
        Ids_t there = partsOf(joint);
        std::erase_if(there, [&](int part) { return !isChosen(part) && !partnerThere(connection, by, part); });
        return has(there, joint.main) && there.size() > 1 && !std::ranges::all_of(there, isChosen);
    };
    for (size_t i = 0, count = ids.size(); i < count; ++i) {
        if (typeOf(ids[i]) != DB_PART) continue;
        for (const int connection : db().Referrers(ids[i], DB_JOINT))
            if (!isChosen(connection) && (held.Contains(ids[i]) || (isByHand && read<db_joint_c_tag>(connection)->main != ids[i])) &&
                std::ranges::none_of(db().Children(connection), isChosen) && joinsThere(connection)) {
                chosen.Insert(connection);
                ids.push_back(connection);
            }
    }
    return ids;
}

bool areBoltsThere(int group, const geoMatrix4x3_t& by, const Ids_t& parts) {  // as where a splice gets its second plate
    const db_bolt_s& bolts = *read<db_bolt_s>(group);
    const Vector_c axis = geometry::TransformDirection(by, geometry::TransformDirection(BoltSystem(bolts).toGlobal, {0, 0, 1}));
    std::vector<Vector_c> places = BoltPoints(bolts);
    for (Vector_c& place : places) place = geometry::TransformPoint(by, place);
    const auto isTaken = [&](const Vector_c& other) {
        return std::ranges::any_of(places, [&](const Vector_c& place) {
            const Vector_c off = other - place;
            return geometry::Length(off - axis * geometry::Dot(off, axis)) < bolts.hole;
        });
    };
    return std::ranges::any_of(parts, [&](int part) {
        const Ids_t groups = db().Referrers(part, DB_SCREW);
        return std::ranges::any_of(groups, [&](int other) { return std::ranges::any_of(BoltPoints(*read<db_bolt_s>(other)), isTaken); });
    });
}

// Symbols of welds and bolts are small, and a rectangle may miss them. Who copies a gusset wants it welded to the chord that lies there,
// and a bracket bolted to its column.
Ids_t withWeldsAndBolts(Ids_t ids, const geoMatrix4x3_t& by, int source) {
    tables::Numbers_c chosen;
    for (const int id : ids) chosen.Insert(id);
    const auto isWanted = [&](int connector) {
        Ids_t others = Model_i::Get()->GetConnection(connector).parts, there;
        std::erase_if(others, [&chosen](int part) { return chosen.Contains(part); });
        for (const int part : others) there.push_back(part == source ? part : partnerThere(connector, by, part));
        return !others.empty() && !has(there, 0) && !(typeOf(connector) == DB_SCREW && areBoltsThere(connector, by, there));
    };
    for (size_t i = 0, count = ids.size(); i < count; ++i)
        for (const int type : {DB_WELDING, DB_SCREW})
            for (const int connector : typeOf(ids[i]) == DB_PART ? db().Referrers(ids[i], type) : Ids_t()) {
                if (find(connector)->father || chosen.Contains(connector) || !isWanted(connector)) continue;
                chosen.Insert(connector);
                ids.push_back(connector);
            }
    return ids;
}

bool standsBesideOthers(int basePlate, const auto& cameAlong) {  // which it may meet
    const auto* const joint = read<db_joint_c_tag>(basePlate);
    return joint && !std::ranges::all_of(BasePlatesBeside(*joint), cameAlong);
}

class Copy_c {  // of a set of objects
public:
    explicit Copy_c(const Ids_t& ids, const geoMatrix4x3_t& by, int source = 0)
        : ids(ids),
          wanted(withWeldsAndBolts(withOtherEnds(withTheirConnections(ids), by), by, source)),
          by(by),
          isAlone(std::ranges::all_of(ids, [](int id) { return IsComponentType(typeOf(id)); })) {}
    Copy_c(const Ids_t& ids, const geoMatrix4x3_t& by, int source, int target)
        : Copy_c(ids, by, source) {  // which is the copy of the source
        copies[source] = target;
        if (const db_part_s* part = read<db_part_s>(source)) assemblyOfSource = part->assembly;
    }

    Ids_t Make() {  // the copy of each, 0 without one; nothing when the user has cancelled it
        ChangeBracket bracket;
        Collect();
        if (!Clone()) return {};
        DropLostPoints();
        if (!Insert()) return {};
        for (const int id : assemblies) FreeSecondaries(copies[id]);
        if (Mirrors(by))
            for (const int id : all)
                if (read<db_part_s>(id) && copies[id]) TreatedFaces_c(id).Follow(copies[id], by);
        if (Turns(by))
            for (const int id : all)
                if (IsComponentType(typeOf(id)) && copies[id]) keepSides(copies[id], SectionUnder(id), by);
        for (const int id : hosted) {
            FollowHost(copies[id]);  // one without its part is on the original's
            const db_rebar_s* bars = read<db_rebar_s>(id);
            if (!bars || !bars->part || std::ranges::binary_search(all, bars->part)) continue;
            if (!copies.Contains(bars->part)) SettleWhereItHasCome(copies[id]);
            keepPhase(*bars, copies[id]);
        }
        Ids_t fresh, joining;
        for (const int id : all) {
            if (!copies[id]) continue;
            fresh.push_back(copies[id]);
            if (!isBetweenAssemblies(id)) joining.push_back(copies[id]);
        }
        std::ranges::sort(fresh);
        const auto isFresh = [&fresh](int one) { return std::ranges::binary_search(fresh, one); };
        JoinNew(joining, isFresh);
        for (const int id : all) {
            if (!IsComponentType(typeOf(id)) || !copies[id] || copies.Contains(find(id)->father)) continue;
            const bool meetsOthers = standsBesideOthers(copies[id], isFresh) && MisfitWithNeighbours(copies[id]);
            const bool fits = isWhole(id) && !StandsOnOtherFloors(copies[id]) && !meetsOthers && !MeetsEdgeOtherwise(copies[id], isFresh) &&
                              !LiesOtherwise(copies[id]);
            fits ? NoteConcreteBelow(copies[id]) : MarkForRun(copies[id]);
            if (fits) MarkNeighbours(copies[id]);  // which it may have left behind
        }
        for (const int id : all)
            if (copies[id] && typeOf(id) == DB_JOINT)
                joinConnectionThere(id, fresh);
            else if (copies[id] && (typeOf(id) == DB_SCREW || typeOf(id) == DB_WELDING))
                dropDouble(id, fresh);
        const auto copyOf = [&](int id) {
            const int* copy = copies.Find(id);
            return copy ? *copy : 0;
        };
        Ids_t result;
        for (const int id : ids) {  // what a connection has made may have gone into the one that is there
            const int father = find(id) ? find(id)->father : 0;
            result.push_back(copyOf(id) || typeOf(father) != DB_JOINT ? copyOf(id) : copyOf(father));
        }
        return result;
    }
    CopiedParts_s Parts() {
        CopiedParts_s copied{{}, by};
        for (const int id : all)
            if (copies[id] && typeOf(id) == DB_PART)
                copied.parts.push_back({id, copies[id], read<db_part_s>(copies[id])->start != copies[read<db_part_s>(id)->start]});
        return copied;
    }

private:
    // All that a component joins and all that it has made stand to each other as before, perhaps in a mirror: another run would make the
    // same.
    bool isWhole(int component) const {
        const auto isCopied = [this](int id) {
            const int* copy = copies.Find(id);
            return copy && *copy;
        };
        return std::ranges::all_of(TiedTo(*find(component)->record, Role_e::Joins), isCopied) &&
               std::ranges::all_of(Model_i::Get()->GetRelated(component, INPUT_POINTS), isCopied) &&
               std::ranges::all_of(db().Children(component), isCopied);
    }

    // Of bars without their part: these are in the phase of the part where they have come, unless somebody had put them into another one.
    static void keepPhase(const db_rebar_s& original, int copy) {
        const db_part_s *before = read<db_part_s>(original.part), *now = read<db_part_s>(read<db_rebar_s>(copy)->part);
        const bool isWithPart = before && now && before->phase == original.phase;
        edit<db_rebar_s>(copy, [&](db_rebar_s& bars) { bars.phase = isWithPart ? now->phase : currentPhase(); });
    }

    void dropDouble(int id, const Ids_t& fresh) {
        if (const int there = sameConnectorThere(copies[id], isAmong(fresh))) {
            Erase(copies[id]);
            copies[id] = there;
        }
    }

    void joinConnectionThere(int id, const Ids_t& fresh) {
        const int there = takeIntoConnectionThere(copies[id], isAmong(fresh));
        if (!there) return;
        for (const int member : db().Children(id))
            if (copies.Contains(member)) copies[member] = 0;
        copies[id] = there;
    }

    void Collect() {
        all = complete(wanted, false);
        std::erase_if(all, [&](int id) { return copies.Contains(id); });
        std::ranges::sort(all);
        // Parts take their assemblies along, as far as these are in the set.
        for (const int id : all)
            if (const db_part_s* part = read<db_part_s>(id); part && part->assembly && !std::ranges::binary_search(all, part->assembly))
                assemblies.push_back(part->assembly);
        std::ranges::sort(assemblies);
        assemblies.erase(std::ranges::unique(assemblies).begin(), assemblies.end());
        all.insert(all.end(), assemblies.begin(), assemblies.end());
        std::ranges::sort(all);
        if (std::ranges::binary_search(all, assemblyOfSource)) assemblies.push_back(assemblyOfSource);  // in whose copy it is missing
    }

    bool Clone() {  // false: cancelled
        const Set_t chosen(wanted.begin(), wanted.end());
        const auto isAssembly = [](int id) { return typeOf(id) == DB_ASSEMBLY; };
        const bool areAssemblies = std::ranges::any_of(wanted, isAssembly);  // with all that they have
        const auto isFatherLost = [&](int id) {                              // a member is here for its component only
            const store::Object_s* row = find(id);
            const int* father = copies.Find(row->father);
            if (!father || *father || areAssemblies || chosen.contains(id)) return false;
            constexpr int drawn = 1;
            const db_point_s* point = read<db_point_s>(id);
            if (row->type == DB_ASSEMBLY || (point && point->kind != drawn)) return false;  // they leave with what they are for
            const Ids_t on = Model_i::Get()->GetConnection(id).parts;                       // what is on a chosen member stays on it
            return std::ranges::none_of(on,
                                        [&](int part) { return chosen.contains(part) && find(part) && find(part)->father == row->father; });
        };
        for (const int id : all) copies[id] = db().NextId();
        made.resize(all.size());
        std::vector<size_t> again;  // made before something that they refer to turned out to be lost
        const auto make = [&](size_t place) {
            const int id = all[place];
            if (!copies[id]) return;
            made[place] = isFatherLost(id) ? nullptr : CopyOf(id);
            if (made[place]) return;
            copies[id] = 0;
            for (const Ids_t& users : {db().Referrers(id), db().Children(id)})
                for (const int user : users) {
                    const auto found = std::ranges::lower_bound(all, user);
                    if (found != all.end() && *found == user && made[size_t(found - all.begin())])
                        again.push_back(size_t(found - all.begin()));
                }
        };
        for (size_t i = 0; i < all.size(); ++i) {
            if (i % 256 == 0 && CancellableChange_c::IsCancelled(i + 1, 2 * all.size())) return false;
            make(i);
        }
        while (!again.empty()) {
            const size_t place = again.back();
            again.pop_back();
            make(place);
        }
        return true;
    }

    std::shared_ptr<store::Record_s> CopyOf(int id) const {  // null: it has lost its meaning
        const std::shared_ptr<const store::Record_s> original = find(id)->record;
        std::shared_ptr<store::Record_s> copy = original->Clone();
        EraseBesideReferences(*copy, [&](int other) {
            const int* known = copies.Find(other);
            return known ? *known == 0 : find(other) && !partnerThere(id, by, other);
        });
        Remap_c remap(id, copies, by);
        copy->Visit(remap);
        const bool isLeft = IsWhole(*copy, *original) || original->type == DB_PLANE;  // which may stand without a grid
        const auto* joint = store::As<db_joint_c_tag>(original.get());
        const bool isBetweenOthers = joint && std::ranges::none_of(partsOf(*joint), [this](int part) { return copies.Contains(part); });
        if (isBetweenOthers && isLeft && !joinsOthers(*joint, static_cast<const db_joint_c_tag&>(*copy), by, isAlone)) return nullptr;
        return isLeft ? copy : nullptr;
    }

    void DropLostPoints() {  // that defined an object which got no copy
        const Set_t chosen(wanted.begin(), wanted.end());
        const auto isCopied = [&](int id) {
            const int* copy = copies.Find(id);
            return copy && *copy;
        };
        for (size_t i = 0; i < all.size(); ++i) {
            constexpr int drawn = 1;
            auto* point = made[i] ? store::As<db_point_s>(*made[i]) : nullptr;
            if (!point || point->kind == drawn || std::ranges::any_of(db().Referrers(all[i]), isCopied)) continue;
            if (chosen.contains(all[i])) {  // asked for by itself
                point->kind = drawn;
            } else {
                copies[all[i]] = 0;
                made[i] = nullptr;
            }
        }
    }

    bool Insert() {  // false: cancelled
        const int phase = currentPhase(), context = Model_i::Get()->GetEditContext();
        for (size_t i = 0; i < all.size(); ++i) {
            if (i % 256 == 0 && CancellableChange_c::IsCancelled(all.size() + i, 2 * all.size())) return false;
            const std::shared_ptr<store::Record_s> copy = std::move(made[i]);
            if (!copy) continue;
            const int id = all[i];
            const store::Object_s* row = find(id);
            const int* known = copies.Find(row->father);
            const int father = known ? *known : 0;
            store::Attributes_t attributes = AttributesOfCopy(*row);
            if (const store::Value_t* mark = father ? row->Attribute(runAttribute) : nullptr) attributes.Set(runAttribute, *mark);
            if (!attributes.empty())
                RenumberPartners(attributes, [&](int other) {
                    const int* partner = copies.Find(other);
                    return partner ? *partner : find(other) && reaches(id, by, other) ? other : 0;
                });
            if (Turns(by)) RememberUp(*copy, *row->record);
            Move(*copy, by);
            BeginAnew(id, *copy, phase);
            copy->id = copies[id];
            copy->state = 0;
            copies[id] = store::InsertOwn(db(), copy, father ? father : context, std::move(attributes));
        }
        return true;
    }

    void BeginAnew(int original, store::Record_s& copy, int phase) {  // what only the original has
        if (auto* object = dynamic_cast<db_object_s*>(&copy)) {
            object->phase = phase;
            object->lot = 0;  // nobody has found room for it there
        }
        if (copy.type == DB_POINT) return;  // there are so many
        if (auto* plane = store::As<db_plane_s>(copy)) joinGrid(*plane, *read<db_plane_s>(original));
        if (auto* part = store::As<db_part_s>(copy)) part->number = {};
        if (auto* assembly = store::As<db_assembly_s>(copy)) assembly->number = {};
        if (auto* rebar = store::As<db_rebar_s>(copy)) rebar->number = {};
        if (auto* weld = store::As<db_weld_s>(copy)) weld->number = 0;
        if (copy.type == DB_REBAR || copy.type == DB_SURFACING) hosted.push_back(original);
    }

    const Ids_t& ids;
    const Ids_t wanted;
    const geoMatrix4x3_t& by;
    const bool isAlone;  // connections and nothing else: the user means them
    Copies_t copies;
    Ids_t all, assemblies;                               // all that is copied, ascending; assemblies that may lose their main part
    Ids_t hosted;                                        // bars and treatments that have got a copy
    std::vector<std::shared_ptr<store::Record_s>> made;  // of each, until it is stored. Null: it gets none
    int assemblyOfSource = 0;
};

void tellAnalysis(const std::vector<CopiedParts_s>& copied) {  // copies carry as their originals do
    analysisCallbacks().PartsCopied(copied);
    for (const auto& [parts, by] : copied)
        if (Turns(by))
            for (const CopiedParts_s::Part_s& part : parts) analysisCallbacks().PartTurned(part.copy, by, part.runsBack);
}

// A wall or column that is copied without what it stands on brings its starters, where it stands on concrete that has none for it.
void copyStarters(const CopiedParts_s& copied) {
    tables::Numbers_c originals;
    for (const CopiedParts_s::Part_s& part : copied.parts) originals.Insert(part.original);
    for (const CopiedParts_s::Part_s& part : copied.parts) {
        Ids_t starters = StartersIn(part.original);
        std::erase_if(starters, [&](int id) { return originals.Contains(read<db_rebar_s>(id)->part); });
        if (starters.empty() || !StartersIn(part.copy).empty()) continue;
        for (const int bars : Copy_c(starters, copied.by).Make()) {
            const int concrete = bars ? ConcreteOfStarters(bars, part.copy) : 0;
            if (!concrete)
                Erase(bars);
            else if (concrete != read<db_rebar_s>(bars)->part)
                Model_i::Get()->AttachRebar(concrete, bars);
        }
    }
}

Ids_t copy(const Ids_t& ids, const geoMatrix4x3_t& by, int times) {
    Ids_t result;
    std::vector<CopiedParts_s> copied;
    ChangeBracket bracket;
    geoMatrix4x3_t place = by;
    for (int i = 0; i < times; ++i, place = geometry::After(by, place)) {
        Copy_c copy(ids, place);
        const Ids_t made = copy.Make();
        if (made.empty()) continue;
        result.insert(result.end(), made.begin(), made.end());
        copied.push_back(copy.Parts());
        copyStarters(copied.back());
    }
    tellAnalysis(copied);  // at once: its models list all of their parts
    return result;
}

bool isLocked(int id) {  // also a point of a locked object, which would be dragged by it
    const auto isShaping = [](int one) { return RefuseReshaping(one); };
    const auto isHeld = [&](int one) {
        return productmodel::RefuseLocked(one) || std::ranges::any_of(Model_i::Get()->WithMembers(Ids_t{one}), isShaping);
    };
    return isHeld(id) || (typeOf(id) == DB_POINT && std::ranges::any_of(db().Referrers(id), isHeld));
}

struct Reaching_s {  // from a grid that moves to another one that stays
    GridArea_s from;
    Ids_t ids;
};

// Magnetic grids take along what stands in them.
Ids_t withGrids(const Ids_t& ids, const geoMatrix4x3_t& by, const Set_t& moving, std::vector<Reaching_s>& reaching) {
    const bool isOneGrid = std::ranges::count(ids, DB_RASTER, typeOf) == 1;
    Set_t known(ids.begin(), ids.end());
    Ids_t all = ids;
    for (const int id : ids) {
        const db_grid_s* grid = read<db_grid_s>(id);
        const Ids_t planes = grid ? db().Referrers(id, DB_PLANE) : Ids_t();
        if (planes.empty() || !std::ranges::all_of(planes, [](int plane) { return read<db_plane_s>(plane)->magnetic; })) continue;
        const GridArea_s area = AreaOf(*grid, LinesOf(*grid));
        Ids_t standing = StandingIn(area);
        std::erase_if(standing, [&](int held) { return moving.contains(held) || !known.insert(held).second; });
        const Ids_t held = isOneGrid && !Turns(by) ? HeldElsewhere(standing, by.t, area) : Ids_t();
        std::ranges::copy_if(standing, std::back_inserter(all), [&](int one) { return !has(held, one); });
        if (!held.empty()) reaching.push_back({area, held});
    }
    return all;
}

void add(tables::Numbers_c& numbers, const auto& ids) {
    for (const int id : ids) numbers.Insert(id);
}

bool move(const Ids_t& ids, const geoMatrix4x3_t& by) {
    ChangeBracket bracket;
    const Set_t leftBehind = TakeLeftBehind();
    std::vector<Reaching_s> reaching;
    const Ids_t wanted = withGrids(ids, by, leftBehind, reaching);
    Ids_t free = wanted;
    std::erase_if(free, [](int id) { return !find(id) || isLocked(id); });
    Ids_t all = complete(free, true);
    tables::Numbers_c known;
    add(known, all);
    const bool isAlone = std::ranges::all_of(free, [](int id) { return IsComponentType(typeOf(id)); });
    const auto staysWithParts = [&](int id) {
        if (!IsComponentType(typeOf(id))) return false;
        const Ids_t parts = Model_i::Get()->GetConnection(id).parts;
        const auto moving = std::ranges::count_if(parts, [&](int part) { return known.Contains(part); });
        const auto* joint = read<db_joint_c_tag>(id);
        if (moving > 0 || !joint || parts.empty()) return moving > 0 && moving < std::ssize(parts);
        if (!placeOf(*joint)) return parts.size() > 1;  // its next run would bring it back
        return !staysOnParts(*joint, parts, by, isAlone);
    };
    if (std::erase_if(free, staysWithParts)) {
        all = complete(free, true);
        known = {};
        add(known, all);
    }
    if (!Turns(by)) {  // starters follow both concretes
        tables::Numbers_c chosen;
        add(chosen, free);
        std::erase_if(all, [&](int id) {
            return typeOf(id) == DB_REBAR && !chosen.Contains(id) && StandInOthers(id, [&](int part) { return known.Contains(part); });
        });
    }
    tables::Numbers_c moving;
    add(moving, leftBehind);
    add(moving, all);
    std::vector<std::shared_ptr<const store::Record_s>> magnets;
    std::vector<std::pair<int, TreatedFaces_c>> faces;
    std::vector<std::pair<int, int>> turned;  // parts, and the points where they began
    if (Turns(by)) {
        RememberUp(all);
        for (const int id : all)
            if (typeOf(id) == DB_PART) turned.emplace_back(id, read<db_part_s>(id)->start);
    }
    const auto isBetweenOthers = [&](int component) {  // its next run brings it back there, as it was
        const Ids_t parts = Model_i::Get()->GetConnection(component).parts;
        return parts.size() > 1 && !std::ranges::all_of(parts, [&](int part) { return moving.Contains(part); });
    };
    std::vector<std::pair<int, Section_s>> components;
    if (Turns(by))
        for (const int id : all) {
            if (Mirrors(by) && read<db_part_s>(id)) faces.emplace_back(id, TreatedFaces_c(id));
            if (IsComponentType(typeOf(id)) && !isBetweenOthers(id)) components.emplace_back(id, SectionUnder(id));
        }
    Set_t toRun;  // because of earlier steps
    std::ranges::copy_if(all, std::inserter(toRun, toRun.end()), IsToRun);
    const bool movesGrid = std::ranges::any_of(all, [](int id) { return typeOf(id) == DB_PLANE; });
    const auto views = movesGrid ? std::optional<ViewsOnGrid_c>(std::in_place) : std::nullopt;
    if (!Turns(by) && (wanted.size() > ids.size() || !reaching.empty())) NoteContacts();  // a magnetic grid takes parts along
    const auto isMoving = [&](int one) { return moving.Contains(one); };
    for (size_t done = 0; const int id : all) {
        if (CancellableChange_c::IsCancelled(++done, all.size())) return false;
        if (typeOf(id) == DB_PLANE || typeOf(id) == DB_LINE) magnets.push_back(find(id)->record);
        if (standsBesideOthers(id, isMoving)) MarkNeighbours(id);
        const std::shared_ptr<store::Record_s> record = find(id)->record->Clone();
        Move(*record, by);
        // A point that moves without its object drags that object's corner.
        if (typeOf(id) == DB_POINT && std::ranges::none_of(db().Referrers(id), isMoving))
            Update(*record);
        else
            db().Update(*record);
    }
    for (const int id : all)
        if (const db_rebar_s* bars = read<db_rebar_s>(id); bars && bars->part && !moving.Contains(bars->part)) SettleWhereItHasCome(id);
    for (const auto& [part, start] : turned)
        if (Mirrors(by)) NoteMirrored(part);
    for (const auto& [part, start] : turned) analysisCallbacks().PartTurned(part, by, read<db_part_s>(part)->start != start);
    for (const auto& [part, before] : faces) before.Follow(part, by);
    for (const auto& [id, section] : components) keepSides(id, section, by);
    const auto hasLeftItsPlace = [&](int id) {  // with a part that it holds it only goes where its component would place it
        const int component = find(id)->father;
        return component && !isMoving(component) && std::ranges::none_of(Model_i::Get()->GetConnection(component).parts, isMoving);
    };
    for (const int id : free)
        if (hasLeftItsPlace(id)) NoteOwnPlace(id, by);
    for (const int id : all)
        if (IsComponentType(typeOf(id))) {
            if (!toRun.contains(id)) DropRun(id);
            TakeFormerFrame(id);  // it moved as a whole
            if (StandsOnOtherFloors(id) || (standsBesideOthers(id, isMoving) && MisfitWithNeighbours(id))) MarkForRun(id);
        }
    for (const auto& before : magnets)
        if (const auto* plane = store::As<db_plane_s>(before.get()); plane && !moving.Contains(plane->grid)) FollowPlane(*plane);
    add(moving, wanted);  // locked ones have been told already
    for (const Reaching_s& held : reaching) add(moving, held.ids);
    if (!magnets.empty() || !reaching.empty()) {
        Set_t gone;
        moving.Each([&gone](int id) { gone.insert(id); });
        DragWithLines(magnets, gone);
        for (const Reaching_s& held : reaching) MoveWithGrid(held.ids, by.t, held.from, gone);
    }
    if (views) views->Follow();
    for (const int id : all)
        if (find(id) && !IsToRun(id))
            MeetsEdgeOtherwise(id, isMoving) || LiesOtherwise(id) || HasComeBack(id) ? MarkForRun(id) : NoteConcreteBelow(id);
    return !all.empty();
}

geoMatrix4x3_t inGlobal(const geoMatrix4x3_t& local) {  // a movement that was described in the current system
    const geoTransformation_t current = geometry::Current();
    return geometry::After(current.toGlobal, geometry::After(local, current.toLocal));
}

bool betweenPlanes(const Vector_c p[6], geoMatrix4x3_t& by) {
    Vector_c global[6];
    for (int i = 0; i < 6; ++i) global[i] = geometry::ToGlobal(p[i]);
    for (int i = 0; i < 6; i += 3)
        if (geometry::Length(geometry::Cross(global[i + 1] - global[i], global[i + 2] - global[i])) < PointTolerance) return false;
    by = FromTo(SystemThrough(global), SystemThrough(global + 3));
    return true;
}

geoMatrix4x3_t rotation(const Vector_c& a, const Vector_c& b, double radians, double dz) {
    geoMatrix4x3_t by = Rotation(a, b - a, radians);
    by.t += geometry::Normalised(b - a) * dz;
    return inGlobal(by);
}

// What joins duplicates to others joins the originals to them. Between duplicates it is wanted where nothing joins the originals yet.
class HandingOver_c {
public:
    HandingOver_c(const Ids_t& duplicates, const Ids_t& originals) : all(duplicates) {
        for (size_t i = 0; i < duplicates.size(); ++i) originalOf[duplicates[i]] = originals[i];
    }

    void Do() {
        for (const int duplicate : all) {
            Ids_t staying;
            for (const int user : db().Referrers(duplicate)) {
                const int connector = ConnectorOf(user, duplicate);
                if (!connector || IsLeftBehind(connector, duplicate) || !Stays(connector)) continue;
                staying.push_back(user);
                addOnce(handedOver, connector);
            }
            for (const int user : staying) Redirect(user, duplicate, originalOf[duplicate]);
        }
    }

    void JoinThoseThere() {  // the originals may have the same connections already
        const auto isNew = [](int) { return false; };
        for (const int id : handedOver) {
            if (!find(id)) continue;  // went with another one
            if (!IsComponentType(typeOf(id))) {
                if (sameConnectorThere(id, isNew)) Erase(id);
            } else if (!read<db_joint_c_tag>(id) || !takeIntoConnectionThere(id, isNew)) {
                MarkForRun(id);
            }
        }
    }

private:
    static int ConnectorOf(int user, int part) {  // itself, or the connection that has made it. 0: neither joins the part
        int connector = 0;
        for (int id = user; find(id); id = find(id)->father)
            if (has(TiedTo(*find(id)->record, connecting), part)) connector = id;
        return connector;
    }

    static bool IsLeftBehind(int connector, int part) {  // where the part was before it was moved
        if (IsComponentType(typeOf(connector))) return Model_i::Get()->GetJointStatus(connector) == ComponentFailed;
        return !reaches(connector, Translation({}), part);
    }

    bool Stays(int connector) const {
        Ids_t parts = Model_i::Get()->GetConnection(connector).parts;
        const auto isDuplicate = [this](int part) { return originalOf.contains(part); };
        if (isDuplicate(connector)) return false;
        if (!std::ranges::all_of(parts, isDuplicate)) return true;
        for (int& part : parts) part = originalOf.at(part);
        return std::ranges::none_of(db().Referrers(parts[0]), [&](int other) {
            const Ids_t joined = TiedTo(*find(other)->record, connecting);
            const bool isAlike = parts.size() > 1 || typeOf(other) == typeOf(connector);
            return isAlike && std::ranges::all_of(parts, [&](int part) { return has(joined, part); });
        });
    }

    const Ids_t& all;
    std::unordered_map<int, int> originalOf;
    Ids_t handedOver;
};

}  // namespace

Ids_t ObjectChanges_i::CopyObjects(const Ids_t& ids, const Vector_c& by, int copies) {
    return copy(ids, Translation(geometry::DirectionToGlobal(by)), copies);
}
bool ObjectChanges_i::MoveObjects(const Ids_t& ids, const Vector_c& by) { return move(ids, Translation(geometry::DirectionToGlobal(by))); }

Ids_t ObjectChanges_i::RotateCopy(const Ids_t& ids, const Vector_c& a, const Vector_c& b, double radians, double dz, int copies) {
    return geometry::Distance(a, b) < PointTolerance ? Ids_t() : copy(ids, rotation(a, b, radians, dz), copies);
}
bool ObjectChanges_i::RotateMove(const Ids_t& ids, const Vector_c& a, const Vector_c& b, double radians, double dz) {
    return geometry::Distance(a, b) >= PointTolerance && move(ids, rotation(a, b, radians, dz));
}

Ids_t ObjectChanges_i::Mirror(const Ids_t& ids, int mode, double x, double y, double radians) {
    const geoMatrix4x3_t by = inGlobal(Reflection({x, y, 0}, {-std::sin(radians), std::cos(radians), 0}));
    if (mode == MIRROR_COPY) return copy(ids, by, 1);
    return move(ids, by) ? ids : Ids_t();
}

Ids_t ObjectChanges_i::CopyByPlanes(const Ids_t& ids, const Vector_c p[6]) {
    geoMatrix4x3_t by;
    return betweenPlanes(p, by) ? copy(ids, by, 1) : Ids_t();
}
bool ObjectChanges_i::MoveByPlanes(const Ids_t& ids, const Vector_c p[6]) {
    geoMatrix4x3_t by;
    return betweenPlanes(p, by) && move(ids, by);
}

Ids_t ObjectChanges_i::CopyBetween(int source, int target, const Ids_t& ids, bool copying) {
    geoTransformation_t from, to;
    if (source == target || !FrameOf(source, from) || !FrameOf(target, to)) return {};
    if (!copying) return move(ids, FromTo(from, to)) ? ids : Ids_t();
    Ids_t others = ids;
    std::erase(others, source);  // what belonged to the one belongs to the other
    ChangeBracket bracket;
    const geoMatrix4x3_t by = FromTo(from, to);
    Copy_c copy(others, by, source, target);
    const Ids_t made = copy.Make();
    if (!made.empty()) tellAnalysis({copy.Parts()});
    FitCopiedBars(source, target, by, made);
    for (size_t i = 0; i < made.size(); ++i) {
        const db_assembly_s* embedded = read<db_assembly_s>(Model_i::Get()->GetAssemblyOf(others[i]));
        if (!embedded || !embedded->parent || embedded->parent != Model_i::Get()->GetAssemblyOf(source)) continue;
        const int own = Model_i::Get()->GetAssemblyOf(made[i]), above = Model_i::Get()->GetAssemblyOf(target);
        const db_assembly_s* copied = read<db_assembly_s>(own);
        if (!copied || own == above || copied->parent == above) continue;
        const int before = copied->parent;
        edit<db_assembly_s>(own, [&](db_assembly_s& assembly) { assembly.parent = above; });
        DropEmptyAssembly(before);  // a copy of the source's assembly, which the target's takes the place of
    }
    return made;
}

objects::CopyingByHand_c::CopyingByHand_c() { isByHand = true; }
objects::CopyingByHand_c::~CopyingByHand_c() { isByHand = false; }

Ids_t objects::GoingAlong(int id) { return complete({id}, true); }

bool objects::ReplaceDuplicates(const Ids_t& duplicates, const Ids_t& originals) {
    ChangeBracket bracket;
    HandingOver_c connectors(duplicates, originals);
    connectors.Do();
    const bool areGone = Model_i::Get()->DeleteObjects(duplicates);
    connectors.JoinThoseThere();
    return areGone;
}

}  // namespace model
