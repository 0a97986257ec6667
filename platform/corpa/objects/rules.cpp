/*
 * Keeps parts, their points, bars, connectors and assemblies consistent when records are inserted,
 * changed or erased. Calls that come through Rules_c are checked first and then reach the same
 * Insert, Update and erase that the other functions here use; those store the record and bring
 * along what depends on it. Welds and bolts decide which parts share an assembly: JoinedBy names
 * their parts, join merges, release and LeaveAssembly split, and DropEmptyAssembly clears up
 * behind them. The store is the shared state, so ids and old records have to be taken before a
 * step that changes it.
 */
#include "corpa/objects/rules.h"

#include <cmath>
#include <optional>
#include <sstream>
#include <unordered_set>
#include <utility>

#include "ambra/attributes.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/attributes.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bolted_where.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/components.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/groups.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/lost_joints.h"
#include "corpa/objects/magnets.h"
#include "corpa/objects/mirrored.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/place.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/site_joints.h"
#include "corpa/objects/solid_source.h"
#include "corpa/objects/ties.h"
#include "corpa/objects/views_on_grid.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"
#include "corpa/records/schedule.h"
#include "corpa/records/sketch.h"
#include "corpa/store/as.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace model::objects {

namespace {

Model_i& model() { return *Model_i::Get(); }

// A running component comes before the edit context. With 0 for both nothing owns what is made
// now, and definitionPoint then picks another kind of point.
int currentFather() {
    const int running = RunningComponent();
    return running ? running : model().GetEditContext();
}

int definitionPoint() { return currentFather() ? 4 : 3; }  // the kind of points that define other objects

bool isFree(int point) {  // a stored point that defines nothing yet
    const db_point_s* found = read<db_point_s>(point);
    return found && found->kind != 1 && db().Referrers(point).empty();
}

int bearerOf(int part) {  // of added material the part that has it
    const db_part_s* material = read<db_part_s>(part);
    return material && material->type == DB_ADDMATERIAL ? material->part : part;
}

// The part itself comes last, after the material added to it. What is welded to added material
// refers to that and not to the part, so the referrers of the part alone would not show it.
Ids_t bodiesOf(int part) {
    Ids_t bodies = db().Referrers(part, DB_ADDMATERIAL);
    bodies.push_back(part);
    return bodies;
}

double volumeOf(int part) { return model().GetMass(part).volume; }

bool isCastUnit(const db_assembly_s* assembly) { return assembly && assembly->kind != ASSEMBLY_STEEL; }

std::ptrdiff_t partsIn(int assembly) {
    return std::ranges::count_if(MembersOf(assembly), [](int id) { return typeOf(id) == DB_PART; });
}

constexpr const char* partedFromAttribute = "__parted_from";  // the assembly from which another one has come loose

// What has come loose for a while, as when its parts are moved one after the other, comes back to its main part, mark and drawing.
bool hasPartedFrom(const db_assembly_s& loose, int whole) {
    // Counts only while the loose assembly has no number. Once numbered it is treated like any
    // other, even if it came from there.
    const store::Value_t* from = find(loose.id)->Attribute(partedFromAttribute);
    return !loose.number.number && from && *from == store::Value_t(int32_t(whole));
}

// The part that a weld or bolt names first stays or becomes the main part. But an assembly of several parts keeps its own, unless that is
// the smaller one, and what lies in concrete or belongs to a larger assembly stays there.
bool takesIn(const db_assembly_s* own, const db_assembly_s* next) {
    // With only one of them present, that one takes in the other: a missing `own` gives false, and
    // join then connects the other way round.
    if (!own || !next) return own;
    if (isCastUnit(own) != isCastUnit(next)) return isCastUnit(own);
    // The parent serves as the answer: if just one of the two has a parent, the one that has it
    // stays.
    if (!own->parent != !next->parent) return own->parent;
    if (hasPartedFrom(*next, own->id)) return true;
    if (hasPartedFrom(*own, next->id)) return false;
    // A second assembly of a single part gives way here. Otherwise the first needs a main part
    // more than 0.1 percent larger: against 1000 it wins from above 1001, so with two equal main
    // parts the assembly of the second one is kept.
    return partsIn(next->id) < 2 || volumeOf(own->mainObject) > volumeOf(next->mainObject) * 1.001;
}

// The series goes along with the main part, else the assembly would keep the numbering of the part
// that led before.
void letLead(const db_part_s& lead, const db_assembly_s& whole) {
    db_assembly_s changed = whole;
    changed.mainObject = lead.id;
    changed.series = lead.assemblyNumber;
    db().Update(changed);
}

// Of two equal chords right above each other the lower one leads their truss, whichever was welded first: equal trusses have equal parts.
// What has its number keeps its main part.
void letLowerChordLead(int one, int other) {
    constexpr double level = 0.7, least = 50;  // up to 45 degrees
    const db_part_s *a = read<db_part_s>(one), *b = read<db_part_s>(other);
    const db_assembly_s* whole = a && b && a->assembly == b->assembly ? read<db_assembly_s>(a->assembly) : nullptr;
    if (!whole || whole->kind != ASSEMBLY_STEEL || whole->number.number || a->profile != b->profile) return;
    const auto lineOf = [](const db_part_s& part) { return std::pair(pointAt(part.start), pointAt(part.end)); };
    const auto [a0, a1] = lineOf(*a);
    const auto [b0, b1] = lineOf(*b);
    // `off` runs from the middle of one chord to that of the other, so it does not matter in which
    // direction each was drawn.
    const Vector_c along = a1 - a0, off = (b0 + b1 - a0 - a1) / 2;
    const double length = geometry::Length(along), run = std::hypot(along.x, along.y);
    if (run < level * length || std::abs(off.z) < least || std::abs(geometry::Length(b1 - b0) - length) > 1) return;
    // Cross(along, off).z divided by run is the sideways distance in plan. With a chord of 6000
    // along x and off = (0, 30, -1200) it is 180000 against 50 * 6000 = 300000: the two count as
    // above each other, and the second leads as the lower one.
    if (std::abs(geometry::Cross(along, off).z) > least * run) return;  // one beside the other
    const db_part_s& lower = off.z < 0 ? *b : *a;
    // Needs a third part in the assembly, so nothing changes while the two chords are its only
    // parts.
    if (whole->mainObject == lower.id || partsIn(whole->id) < 3) return;
    letLead(lower, *whole);
}

// Of the equal stringers of a stair the left one leads, as one goes up, whichever way its treads were drawn: equal stairs have equal marks.
void letLeftStringerLead(int one, int other) {
    constexpr double flattest = 0.2, steepest = 0.95, equal = 1, widest = 3000;
    const db_part_s *a = read<db_part_s>(one), *b = read<db_part_s>(other);
    const db_assembly_s* whole = a && b && a->assembly == b->assembly ? read<db_assembly_s>(a->assembly) : nullptr;
    if (!RunningComponent() || !whole || whole->kind != ASSEMBLY_STEEL || whole->number.number || a->profile != b->profile) return;
    // Turns each line so that it rises, which makes left and right the same for either drawing
    // direction.
    const auto lineUp = [](const db_part_s& part) {
        const Vector_c start = pointAt(part.start), end = pointAt(part.end);
        return start.z < end.z ? std::pair(start, end) : std::pair(end, start);
    };
    const auto [footA, headA] = lineUp(*a);
    const auto [footB, headB] = lineUp(*b);
    const Vector_c up = headA - footA, off = footB - footA;
    // The lower limit keeps a line without length from dividing by zero; its slope comes out as 0
    // and is refused below.
    const double slope = up.z / std::max(geometry::Length(up), equal);
    const bool areBeside = geometry::Distance(headB - headA, off) < equal && std::abs(off.z) < equal && geometry::Length(off) < widest;
    if (slope < flattest || slope > steepest || !areBeside || partsIn(whole->id) < 3) return;
    // Seen from above, a positive z means that b lies left of a when going up: up = (3000, 0,
    // 2000) and off = (0, 900, 0) give 2700000, so b leads. The slope there is 2000 / 3606 = 0.55
    // and within the limits.
    const db_part_s& left = geometry::Cross(up, off).z > 0 ? *b : *a;
    if (whole->mainObject != left.id) letLead(left, *whole);
}

// Of two rails that their connection welds end to end the longer one leads, whichever was drawn first: lists tell its length.
void letLongerRailLead(int one, int other) {
    constexpr double near = 50, longer = 1;
    const db_part_s *a = read<db_part_s>(one), *b = read<db_part_s>(other);
    const db_assembly_s* whole = a && b && a->assembly == b->assembly ? read<db_assembly_s>(a->assembly) : nullptr;
    if (!RunningComponent() || !whole || whole->kind != ASSEMBLY_STEEL || whole->number.number || a->profile != b->profile) return;
    const std::array first{pointAt(a->start), pointAt(a->end)}, second{pointAt(b->start), pointAt(b->end)};
    const auto meets = [&](const Vector_c& end) {
        return std::ranges::any_of(second, [&](const Vector_c& p) { return geometry::Distance(end, p) < near; });
    };
    // Positive if the second is longer: rails of 2400 and 3600 give 1200, so b leads. Below a
    // difference of 1 the main part stays as it is.
    const double by = geometry::Distance(second[0], second[1]) - geometry::Distance(first[0], first[1]);
    const db_part_s& lead = by > 0 ? *b : *a;
    if (std::abs(by) < longer || whole->mainObject == lead.id || std::ranges::none_of(first, meets)) return;
    letLead(lead, *whole);
}

// The first part is the reference for the others but need not win, as takesIn decides pair by
// pair. Parts under the same top assembly are left alone, so a weld within the whole does not pull
// a part out of its sub-assembly.
void join(const Ids_t& parts) {
    const auto assemblyOf = [](int part) { return common(part) ? common(part)->assembly : 0; };
    const auto topOf = [](int part) { return model().GetAssemblyService()->GetTopAssembly(part); };
    for (size_t i = 1; i < parts.size(); ++i) {
        if (topOf(parts[0]) == topOf(parts[i])) continue;
        const int own = assemblyOf(parts[0]), next = assemblyOf(parts[i]);
        const db_assembly_s *first = read<db_assembly_s>(own), *second = read<db_assembly_s>(next);
        const bool isFirst = takesIn(first, second);
        // Taken before the merge, as ConnectAssemblies may erase one of the two assemblies and
        // with it the record that tells its main part.
        const int chords[] = {first ? first->mainObject : 0, second ? second->mainObject : 0};
        ConnectAssemblies(parts[isFirst ? 0 : i], {parts[isFirst ? i : 0]});
        letLowerChordLead(chords[0], chords[1]);
        letLeftStringerLead(chords[0], chords[1]);
        letLongerRailLead(chords[0], chords[1]);
    }
}

int assemblyKind(const db_part_s& part) {
    return isConcretePart(part) ? (part.castUnitType == 1 ? ASSEMBLY_IN_SITU : ASSEMBLY_PRECAST) : ASSEMBLY_STEEL;
}

// Bars and treatments belong to the assembly of their part; those on added material to that of the part that has it.
int hostOf(const store::Record_s& record) {
    const auto* rebar = dynamic_cast<const db_rebar_s*>(&record);
    const auto* surface = dynamic_cast<const db_surface_s*>(&record);
    return bearerOf(rebar ? rebar->part : surface ? surface->part : 0);
}

// Looks at the part and at the material added to it. hostOf has the last word: a bar that refers
// to a body is kept only if its own part leads back to `part`.
Ids_t hostedBy(int part) {
    Ids_t hosted;
    for (const int body : bodiesOf(part))
        for (const int type : {DB_REBAR, DB_SURFACING})
            for (const int id : db().Referrers(body, type))
                if (hostOf(*db().Find(id)->record) == part) addOnce(hosted, id);
    return hosted;
}

void setCommon(int object, int db_object_s::*field, int value) {
    const std::shared_ptr<store::Record_s> copy = common(object)->Clone();  // of the whole record: only its base is known here
    dynamic_cast<db_object_s&>(*copy).*field = value;
    db().Update(*copy);
}

// Does not look after the assembly that the object leaves. The callers move their whole group
// first and then call DropEmptyAssembly, else the old assembly would pick a new main part among
// those that are about to go, too.
void setAssembly(int object, int assembly) {
    const db_object_s* now = common(object);
    if (!now || now->assembly == assembly) return;
    const int before = now->assembly;
    setCommon(object, &db_object_s::assembly, assembly);
    if (typeOf(object) == DB_PART) NoteRegrouped(object);
    for (const int id : hostedBy(object)) {
        const int own = common(id)->assembly;
        setAssembly(id, assembly);
        if (own != before && own != assembly) DropEmptyAssembly(own);  // in older models some lie in another one than their part
    }
}

// Parts that hold together with `part` through the connectors that are left.
Ids_t heldTogether(int part, int assembly) {
    // `found` grows while it is walked, so the search spreads until no connector leads to a new
    // part. With welds between 1 and 2 and between 2 and 3 it finds all three from any of them; a
    // part of another assembly ends the chain.
    Ids_t found = {part};
    for (size_t i = 0; i < found.size(); ++i)
        for (const int body : bodiesOf(found[i]))
            for (const int id : db().Referrers(body))
                for (const int other : JoinedBy(*db().Find(id)->record))
                    if (const db_object_s* object = common(other); object && object->assembly == assembly) addOnce(found, other);
    return found;
}

bool isWithin(int assembly, int other) {
    // An assembly counts as within itself. The limit of 100 steps ends the climb should parents
    // form a circle.
    for (int depth = 0; assembly && assembly != other && depth < 100; ++depth) {
        const db_assembly_s* one = read<db_assembly_s>(assembly);
        assembly = one ? one->parent : 0;
    }
    return assembly == other;
}

// Those that hang together with it when nothing holds them to their main part any more
Ids_t looseWith(int part) {
    // An empty answer means that nothing has to leave: the part leads the assembly, is still
    // connected to the main part, or has no assembly with a main part.
    const db_part_s* now = read<db_part_s>(part);
    const db_assembly_s* assembly = now ? read<db_assembly_s>(now->assembly) : nullptr;
    if (!assembly || !assembly->mainObject || assembly->mainObject == part) return {};
    Ids_t together = heldTogether(part, now->assembly);
    if (has(together, assembly->mainObject)) together.clear();
    return together;
}

void release(int part) {
    // The largest of the loose ones leads the new assembly; LeaveAssembly takes the others along,
    // as they are still connected to it.
    if (const Ids_t loose = looseWith(part); !loose.empty()) LeaveAssembly(std::ranges::max(loose, {}, volumeOf));
}

// Leaves out points that were drawn for themselves, so that collect does not take them along with
// the object that stands on them.
Ids_t definitionPoints(const store::Record_s& record) {
    Ids_t points = TiedTo(record, {Role_e::StandsAt, Role_e::Joins});
    std::erase_if(points, [](int id) {
        constexpr int drawn = 1;
        const db_point_s* point = read<db_point_s>(id);
        return !point || point->kind == drawn;
    });
    return points;
}

// In the order found: what hangs on an object comes after it.
Ids_t collect(int first) {
    Ids_t found = {first};
    std::unordered_set<int> gone = {first};
    const auto isGone = [&](int id) { return gone.contains(id); };
    const auto take = [&](int id) {
        // The insertion both marks and tests, so an id is listed once even if several paths lead
        // to it. Ids up to 10 are left alone.
        if (id > 10 && gone.insert(id).second) found.push_back(id);
    };
    for (size_t i = 0; i < found.size(); ++i) {
        const store::Object_s* row = db().Find(found[i]);
        if (!row) continue;
        // A point that another object still uses has a second referrer and stays.
        for (const int point : definitionPoints(*row->record))
            if (db().Referrers(point).size() <= 1) take(point);
        if (IsComponentType(row->type))
            for (const int child : db().Children(row->id)) take(child);
        if (row->type == DB_ASSEMBLY) continue;  // dissolved: its members stay
        for (const int bars : row->type == DB_PART ? db().Referrers(row->id, DB_REBAR) : Ids_t()) take(bars);  // nobody would bend them
        // Whether something is lost depends on all that has gone so far. An object that refers to
        // two others may stay at the first look and is looked at again when the second one comes
        // up in `found`.
        for (const int id : db().Referrers(found[i]))
            if (const store::Object_s* other = db().Find(id); other && !isGone(id) && IsLost(*other->record, isGone)) take(id);
    }
    return found;
}

// Writes over the stored record instead of adding one, so references to its id go on working. If
// either the record or its header is not accepted, the result is 0, as for a failed insertion.
int fill(store::Record_s& record) {  // the place of an object that the component made before
    const Quiet_c quiet;
    store::HeaderChange_s change;
    change.father = currentFather();
    record.state = 1;
    return db().Update(record) && db().SetHeader(record.id, change) ? record.id : 0;
}

// A record that came through another coordinate system has lost the last digits of its places. Those that did not move keep them.
class Places_c : public store::FieldVisitor_i {
public:
    // Addresses within the visited record, in the order in which it shows its fields. They hold
    // only as long as that record lives and its lists keep their size.
    std::vector<double*> numbers;

private:
    void Places(std::string_view, Vector_c* p, size_t count, bool) override {
        for (size_t i = 0; i < count; ++i) numbers.insert(numbers.end(), {&p[i].x, &p[i].y, &p[i].z});
    }
    void Frame(std::string_view, geoTransformation_t& system) override {
        // Indices 0 to 8 are the rotation, three to a row, so 5 is r[1][2]; 9 to 11 are the shift.
        for (geoMatrix4x3_t* matrix : {&system.toGlobal, &system.toLocal})
            for (int i = 0; i < 12; ++i)
                numbers.push_back(i < 9 ? &matrix->r[i / 3][i % 3] : i == 9 ? &matrix->t.x : i == 10 ? &matrix->t.y : &matrix->t.z);
    }
};

void settle(store::Record_s& record, const store::Record_s& stored) {
    Places_c now, before;
    record.Visit(now);
    const_cast<store::Record_s&>(stored).Visit(before);  // this visitor only reads
    // Values are paired by position. With another number of points the pairs would not belong
    // together, so nothing is restored. Else 1200.0000004 goes back to a stored 1200 while 1200.01
    // stays, and the tests for exact equality in Update see just what has moved.
    if (now.numbers.size() != before.numbers.size()) return;
    for (size_t i = 0; i < now.numbers.size(); ++i)
        if (std::abs(*now.numbers[i] - *before.numbers[i]) < 1e-6) *now.numbers[i] = *before.numbers[i];
}

bool isDefined(const store::Record_s& record) {  // has it what an object of its kind cannot be without?
    const auto onPlane = [](const std::array<Vector_c, 3>& p) {
        // The cross product is zero if the three points lie in one line, where they span no plane.
        return geometry::Length(geometry::Cross(p[1] - p[0], p[2] - p[0])) > 1e-6;
    };
    const auto known = [](int id) { return isPart(typeOf(id)); };
    if (const auto* bolt = dynamic_cast<const db_bolt_s*>(&record))
        return !bolt->parts.empty() && std::ranges::all_of(bolt->parts, known) && find(bolt->start) && find(bolt->end);
    // A weld may name the same part twice only if it has a polygon of its own.
    if (const auto* weld = dynamic_cast<const db_weld_s*>(&record))
        return (weld->main != weld->secondary || !weld->polygon.empty()) && known(weld->main) && known(weld->secondary);
    if (const auto* cut = dynamic_cast<const db_cut_s*>(&record)) return known(cut->part) && onPlane(cut->p);
    if (const auto* chamfer = dynamic_cast<const db_chamfer_s*>(&record))
        return known(chamfer->part) && geometry::Distance(chamfer->start, chamfer->end) > PointTolerance;
    if (const auto* surface = dynamic_cast<const db_surface_s*>(&record)) return known(surface->part);
    if (const auto* plane = dynamic_cast<const db_plane_s*>(&record)) return onPlane(plane->p);
    if (const auto* line = dynamic_cast<const db_construction_s*>(&record))
        return geometry::Distance(line->p[0], line->p[1]) > PointTolerance;
    if (const auto* splice = dynamic_cast<const db_splice_s*>(&record))
        return splice->first != splice->second && typeOf(splice->first) == DB_REBAR && typeOf(splice->second) == DB_REBAR;
    if (const auto* rebar = dynamic_cast<const db_rebar_s*>(&record)) {
        // Kinds 0 and 7 need one polygon, the others two. A first polygon with a single point is
        // enough just for kind 3, which still needs a second polygon.
        const bool isLine = rebar->kind == 0 || rebar->kind == 7;
        return rebar->polygons.size() >= (isLine ? 1 : 2) && !rebar->polygons[0].points.empty() &&
               (rebar->kind == 3 || rebar->polygons[0].points.size() > 1);
    }
    return true;
}

// A mesh with more wires than are made. The user is told, also of a group whose bars will lie farther apart.
bool isRefused(const store::Record_s& record, const store::Record_s* stored = nullptr) {
    const auto isTooFine = [](const store::Record_s* of) {
        const auto* rebar = dynamic_cast<const db_rebar_s*>(of);
        return rebar && IsTooFine(*rebar);
    };
    if (!isTooFine(&record) || isTooFine(stored)) return false;  // an old model may hold one
    // The cast cannot fail, as isTooFine is true for rebar records only.
    const bool isMesh = IsMesh(dynamic_cast<const db_rebar_s&>(record));
    callbacks().ShowMessageByKey("info", isMesh ? "mesh_has_too_many_wires" : "group_has_too_many_bars", 1);
    return isMesh;
}

// What ends the part from which a cut was made ends the cut, too. Views do not show that plane again: it goes with the end that it shapes.
void takePlanesAlong(int cut, const Vector_c& end, const Vector_c& otherEnd, const Vector_c& to) {
    for (const int id : PlanesOf(cut))
        edit<db_cut_s>(id, [&](db_cut_s& plane) {
            // The order of the three points gives the side to which the normal points, and so the
            // end to which a plane belongs. For an end at x = 1000 and the other at 0, a normal of
            // (1, 0, 0) gives 1 and the plane moves along; (-1, 0, 0) gives -1 and it stays.
            const Vector_c out = geometry::Normalised(geometry::Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0]));
            if (geometry::Dot(out, geometry::Normalised(end - otherEnd)) < 0.1) return false;  // the other end, or along the cut
            for (Vector_c& p : plane.p) p += to - end;
            return true;
        });
}

void takePlanesAlong(const db_part_s& before, const db_part_s& now) {  // the ends of a polybeam
    const std::vector<db_corner_s>& old = before.contour;
    const std::vector<db_corner_s>& corners = now.contour;
    if (old.size() < 2 || old.size() != corners.size()) return;
    const size_t last = old.size() - 1;
    // Only an end whose neighbour stood still counts as drawn out or shortened. If both have
    // moved, the planes are not dragged here. The corners are compared exactly, which is why
    // settle has to restore lost digits first.
    for (const auto& [end, next] : {std::pair(size_t(0), size_t(1)), {last, last - 1}})
        if (!(old[end].p == corners[end].p) && old[next].p == corners[next].p)
            takePlanesAlong(now.id, old[end].p, old[next].p, corners[end].p);
}

// RefuseReshaping comes first in Insert and Update, with null in place of the stored record for a
// new one. The other functions here call objects::Insert and objects::Update directly, so what
// follows from an accepted change is not asked about again.
class Rules_c : public productmodel::RecordRules_i {
public:
    bool Insert(store::Record_s& record) override {
        if (RefuseReshaping(nullptr, &record)) return false;
        if (auto* part = dynamic_cast<db_part_s*>(&record)) {
            // A part with a contour gets its definition points from the first and the last corner,
            // so it may come without them. One without a contour must name two points that exist.
            const bool contour = part->contour.size() > 1;
            if (!contour && (!find(part->start) || !find(part->end))) return false;
            return InsertPart(*part, contour ? part->contour.front().p : pointAt(part->start),
                              contour ? part->contour.back().p : pointAt(part->end)) != 0;
        }
        return isDefined(record) && !isRefused(record) && objects::Insert(record) != 0;
    }
    bool Update(const store::Record_s& record) override {
        const store::Object_s* row = find(record.id);
        if (!row) return false;
        // In the global system nothing was converted, so there are no lost digits to restore.
        if (geometry::Current().toGlobal == geoMatrix4x3_t())
            return !RefuseReshaping(row->record.get(), &record) && objects::Update(record);
        const std::shared_ptr<store::Record_s> settled = record.Clone();
        settle(*settled, *row->record);
        return !RefuseReshaping(row->record.get(), settled.get()) && objects::Update(*settled);
    }
    bool Delete(int id) override { return EraseUnlessHeld(id); }
    bool ReadPosition(int id, int kind, db_frame_s& frame) override { return objects::ReadPosition(id, kind, frame); }
};

}  // namespace

void UseRules() { productmodel::SetRecordRules(std::make_unique<Rules_c>()); }

void Install() {
    static bool installed = false;
    if (std::exchange(installed, true)) return;  // also while it runs: what is called here may come back
    UseRules();
    FollowChanges();
    WatchBolts();
    FollowGroups();
    GiveSolids();
}

int InsertPoint(const Vector_c& p, int kind) {
    db_point_s point;
    point.p = p;
    point.kind = kind;
    return Insert(point);
}

int Insert(store::Record_s& record) {
    ChangeBracket bracket;
    if (auto* object = dynamic_cast<db_object_s*>(&record)) {
        object->phase = PhaseOfNew();
        if (object->label.empty()) object->label = model().GetObjectLabel();
        // A bar or treatment takes assembly and phase from its part, over the phase set just
        // before. For other kinds hostOf gives 0, and the phase of new objects stays.
        if (const db_part_s* host = read<db_part_s>(hostOf(record))) {
            object->assembly = host->assembly;
            object->phase = host->phase;
        }
    }
    int old = IsTakenOver(record.id) ? record.id : 0;
    if (!old && (old = TakeOver(record.type))) IsTakenOver(old);
    if (old) {
        // From here on the record has the id of the object whose place it takes; fill writes to
        // that id.
        record.id = old;
        KeepJoining(record);
    }
    auto* weld = dynamic_cast<db_weld_s*>(&record);
    const bool isOnSite = weld && KeepOnSite(*weld);
    const int id = old ? fill(record) : db().Insert(record, currentFather());
    if (isOnSite && id) NoteOnSite(id);
    if (const auto* grid = dynamic_cast<const db_grid_s*>(&record); grid && id) MakePlanes(*grid);
    // Comes after storing, since heldTogether finds connections by looking up connectors in the
    // store.
    if (id) join(JoinedBy(record));
    return id;
}

bool IsBentByCamber(const db_part_s& part) {
    // InsertPart and Update set the attribute where a part gets its camber, so only a stored part
    // that has camber without it counts as bent.
    const store::Object_s* row = part.cambering != 0 ? find(part.id) : nullptr;
    return row && !row->Attribute(LiesStraight);
}

int InsertPart(db_part_s& part, const Vector_c& a, const Vector_c& b) {
    ChangeBracket bracket;
    // A record that was read from another part and inserted anew must not share that part's points, assembly and number.
    if (!isFree(part.start)) part.start = InsertPoint(a, definitionPoint());
    // Both ends must not share one point, or moving one end would move the other as well.
    if (!isFree(part.end) || part.end == part.start) part.end = InsertPoint(b, definitionPoint());
    part.number = {};
    part.twin = 0;
    part.assembly = 0;
    part.id = 0;
    if (part.type == DB_PART) {
        part.part = 0;
        part.id = TakeOver(DB_PART);
        // The id has to be known before the part is stored, since the assembly is made first and
        // names it as its main object.
        if (!part.id) part.id = db().NextId();
        part.assembly = NewAssembly(part.id, assemblyKind(part), part.assemblyNumber);
    }
    const int id = Insert(part);
    if (id && part.cambering != 0) db().SetAttribute(id, LiesStraight, store::Value_t(1));
    if (!id) {
        // Nothing may stay behind without its part. This also erases free points that the caller
        // passed in; the zeros in the record tell that they are gone.
        for (const int leftOver : {part.assembly, part.start, part.end})
            if (leftOver) db().Erase(leftOver);
        part.assembly = part.start = part.end = 0;
    }
    return id;
}

bool Update(const store::Record_s& given) {
    const store::Object_s* row = find(given.id);
    if (!row || isRefused(given, row->record.get())) return false;
    std::shared_ptr<store::Record_s> placed;
    if (const auto* component = dynamic_cast<const db_component_fields_s*>(&given)) {  // with other inputs it stands elsewhere
        const auto* old = dynamic_cast<const db_component_fields_s*>(row->record.get());
        const auto same = [](const db_input_s& a, const db_input_s& b) { return a.kind == b.kind && a.values == b.values; };
        if (old && (component->main != old->main || component->secondaries != old->secondaries || component->points != old->points ||
                    !std::ranges::equal(component->inputs, old->inputs, same))) {
            // The given record is const, so the new place goes into a copy. With unchanged inputs
            // the record is stored as the caller gave it.
            placed = given.Clone();
            PlaceComponent(dynamic_cast<db_component_fields_s&>(*placed), MirroredSides(db(), given.id));
        }
    }
    const store::Record_s& record = placed ? *placed : given;
    ChangeBracket bracket;
    // Holds on to the old record, which the steps after db().Update still compare with.
    const std::shared_ptr<const store::Record_s> before = row->record;
    const Ids_t parts = JoinedBy(record), partsBefore = JoinedBy(*before);
    Ids_t held;  // that may hang on this weld or bolt alone
    // Has to be asked before the update. A part that was loose already, because it was put into
    // the assembly by hand, is not listed and so stays there.
    if (parts != partsBefore) std::ranges::copy_if(partsBefore, std::back_inserter(held), [](int id) { return looseWith(id).empty(); });
    const auto views = record.type == DB_RASTER || record.type == DB_PLANE ? std::optional<ViewsOnGrid_c>(std::in_place) : std::nullopt;
    if (!db().Update(record)) return false;
    NoteOwnValues(*before, record);
    if (const auto* cutter = dynamic_cast<const db_part_s*>(&record); cutter && IsCutter(*cutter) && isPolybeam(*cutter))
        takePlanesAlong(static_cast<const db_part_s&>(*before), *cutter);
    if (placed) FollowFrame(*before);
    if (const auto* part = dynamic_cast<const db_part_s*>(&record)) {
        if (part->cambering != 0 && static_cast<const db_part_s&>(*before).cambering == 0)
            db().SetAttribute(part->id, LiesStraight, store::Value_t(1));
        // Polybeams and plates: the definition points stand at the first and the last corner.
        if (part->contour.size() > 1)
            for (const auto& [id, corner] : {std::pair(part->start, part->contour.front()), std::pair(part->end, part->contour.back())})
                if (const db_point_s* point = read<db_point_s>(id); point && !(point->p == corner.p))
                    edit<db_point_s>(id, [&](db_point_s& p) { p.p = corner.p; });
        const db_assembly_s* assembly = read<db_assembly_s>(part->assembly);
        // A secondary part does not touch its assembly. The main part passes on its kind each
        // time, as it may have turned from steel to concrete.
        if (assembly && assembly->mainObject == part->id) {
            db_assembly_s changed = *assembly;
            changed.kind = assemblyKind(*part);
            const db_series_s &was = static_cast<const db_part_s&>(*before).assemblyNumber, &now = part->assemblyNumber;
            if (was.prefix != now.prefix || was.start != now.start) changed.series = now;  // else it keeps one that the user gave it
            db().Update(changed);
        }
    } else if (hostOf(record) != hostOf(*before)) {
        FollowHost(record.id);
    } else if (const auto* grid = dynamic_cast<const db_grid_s*>(&record)) {
        FollowGrid(static_cast<const db_grid_s&>(*before), *grid);
    } else if (record.type == DB_PLANE || record.type == DB_LINE) {
        if (const auto* plane = dynamic_cast<const db_plane_s*>(before.get())) FollowPlane(*plane);
        DragWithLines({before}, TakeLeftBehind());
    } else if (const auto* point = dynamic_cast<const db_point_s*>(&record)) {
        // The reverse of the step for contours above: here the point has moved, and the corner
        // follows. Storing through db().Update does not come back through the part branch.
        for (const int owner : db().Referrers(point->id))
            if (const db_part_s* owned = read<db_part_s>(owner); owned && owned->contour.size() > 1) {
                db_part_s changed = *owned;
                (changed.start == point->id ? changed.contour.front() : changed.contour.back()).p = point->p;
                db().Update(changed);
            } else if (owned && IsCutter(*owned)) {
                // `before` tells where the moved end was, and the other end gives the direction by
                // which takePlanesAlong picks the planes of this end.
                const int other = owned->start == point->id ? owned->end : owned->start;
                takePlanesAlong(owner, static_cast<const db_point_s&>(*before).p, pointAt(other), point->p);
            }
    } else {
        // Release judges by the connector as it is stored now, so a part that it still names is
        // found connected and stays. Only then is the new set joined.
        for (const int id : held) release(id);
        if (parts != partsBefore) join(parts);
    }
    if (views) views->Follow();
    return true;
}

std::shared_ptr<store::Record_s> Redirected(const store::Record_s& record, int from, int to) {
    const std::shared_ptr<store::Record_s> copy = record.Clone();
    // Where `to` is already listed, `from` is dropped, or mapping would list `to` twice: {7, 9}
    // with 7 replaced by 9 becomes {9}. This has to happen before MapReferences, after which the
    // two cannot be told apart.
    EachList(*copy, listing, [&](Ids_t& ids) {
        if (has(ids, to)) std::erase(ids, from);
    });
    if (auto* bolt = dynamic_cast<db_bolt_s*>(copy.get()); bolt && has(bolt->parts, to))
        WithoutParts(*bolt, [&](int part) { return part == from; });
    if (auto* component = dynamic_cast<db_component_fields_s*>(copy.get())) {
        // Main 5 with secondaries {8} and 5 replaced by 8 becomes main 8 without secondaries, so
        // that no part is both.
        if (component->main == from) std::erase(component->secondaries, to);
        if (component->main == to || has(component->secondaries, to)) std::erase(component->secondaries, from);
    }
    store::MapReferences(*copy, [&](int id) { return id == from ? to : id; });
    return copy;
}

void Redirect(int user, int from, int to) {
    const store::Object_s* row = find(user);
    if (!row) return;
    const std::shared_ptr<store::Record_s> changed = Redirected(*row->record, from, to);
    if ((typeOf(to) == DB_PART || typeOf(to) == DB_ADDMATERIAL) && !JoinedBy(*changed).empty()) {
        Update(*changed);  // what is welded to a part belongs to its assembly
    } else {
        // Nothing is joined on this way, which DropEmptyAssembly also takes with `to` = 0.
        // FollowHost then acts on bars and treatments alone.
        db().Update(*changed);
        FollowHost(user);
    }
}

void HandOver(int from, int to) {
    // Assemblies are passed over, so the old object keeps its place in them until it is erased.
    for (const int user : db().Referrers(from))
        if (typeOf(user) != DB_ASSEMBLY) Redirect(user, from, to);
}

int ChangeMaterialKind(int id, int type, int part) {
    const db_part_s* now = read<db_part_s>(id);
    if (!now || now->type == type) return 0;
    ChangeBracket bracket;
    db_part_s changed = *now;
    const Vector_c a = pointAt(changed.start), b = pointAt(changed.end);
    const std::shared_ptr<const store::Attributes_t> attributes = find(id)->attributes;
    // Read while the old object is still there but set after Erase, so that two objects do not
    // have the same guid at one time.
    store::HeaderChange_s header;
    header.guid = find(id)->guid;
    header.created = find(id)->created;
    changed.type = type;
    changed.part = part;
    // Zero is not a free point, so InsertPart makes two new ones at the old places, and the old
    // points can go with the old object.
    changed.start = changed.end = 0;
    const int made = InsertPart(changed, a, b);
    if (!made) return 0;
    IsPieceOf(made, id);
    // IsPieceOf has left out what belongs to one object alone, such as locks. Here the same object
    // lives on under another id, so all its attributes are set again.
    if (attributes) db().SetAttributes(made, *attributes);
    // What uses the old object must have moved on before Erase, which would take it along or clear
    // its reference.
    HandOver(id, made);
    Erase(id);
    db().SetHeader(made, header);
    return made;
}

bool PlacePoint(int point, const Vector_c& at) {
    const db_point_s* stored = read<db_point_s>(point);
    if (!stored) return false;
    db_point_s moved = *stored;
    moved.p = at;
    // Goes through Update, so that the contour corner or the planes of a cutter follow the point.
    Update(moved);
    return true;
}

namespace {

using Gone_t = std::unordered_set<int>;

// The values of the objects that leave the list
void eraseBeside(const Ids_t& ids, std::vector<int>& values, const std::function<bool(int)>& isGone) {
    // `values` runs parallel to `ids`: with ids {4, 5, 6}, values {1, 0, 1} and 5 gone, {1, 1} is
    // left. Values beyond the end of `ids` are kept.
    std::vector<int> kept;
    for (size_t i = 0; i < values.size(); ++i)
        if (i >= ids.size() || !isGone(ids[i])) kept.push_back(values[i]);
    values = std::move(kept);
}

}  // namespace

// Has to run before the references are cleared, since the ids still in the record tell which
// entries go.
void EraseBesideReferences(store::Record_s& record, const std::function<bool(int)>& isGone) {
    if (record.type == DB_POINT) return;  // first, as there are so many
    if (auto* bolt = dynamic_cast<db_bolt_s*>(&record)) WithoutParts(*bolt, isGone);
    if (auto* pour = dynamic_cast<db_pour_s*>(&record)) eraseBeside(pour->breaks, pour->sides, isGone);
    if (auto* component = dynamic_cast<db_component_fields_s*>(&record))
        for (db_input_s& input : component->inputs) eraseBeside(input.values, input.seconds, isGone);
}

store::Attributes_t AttributesOfCopy(const store::Object_s& original) {
    if (!original.attributes) return {};
    store::Attributes_t all = *original.attributes;
    for (const char* personal : {"OBJECT_LOCKED", "__LOCK_GROUP", runAttribute}) all.Set(personal, std::nullopt);
    const store::Value_t sequences = db().Meta("sequences", std::string());
    // One name a line. Only an integer under such a name is taken for a running number; a text is
    // kept.
    std::istringstream names(std::get<std::string>(sequences));
    for (std::string name; std::getline(names, name);)  // running numbers, which only one object has
        if (std::get_if<int32_t>(original.Attribute(name))) all.Set(name, std::nullopt);
    if (const environment::envAttributes_c* definitions = all.empty() ? nullptr : environment::Attributes()) {
        // Collected first, since Set within Each would change the attributes while they are being
        // walked.
        std::vector<std::string> unique;
        all.Each([&](const std::string& name, const auto&) {
            if (definitions->IsUnique(name)) unique.push_back(name);
        });
        for (const std::string& name : unique) all.Set(name, std::nullopt);
    }
    return all;
}

void IsPieceOf(int made, int original) {
    const store::Object_s* row = find(original);
    const db_object_s* whole = common(original);
    if (!row || !whole || !find(made)) return;
    const int phase = whole->phase;
    store::HeaderChange_s header;
    header.father = row->father;
    db().SetAttributes(made, AttributesOfCopy(*row));
    Ids_t all{made};
    if (const db_part_s* part = read<db_part_s>(made)) {
        // The definition points get the same father and phase, and so does the assembly if the
        // piece leads it. One to which it merely belongs is left as it is.
        all.insert(all.end(), {part->start, part->end});
        if (const db_assembly_s* own = read<db_assembly_s>(part->assembly); own && own->mainObject == made) all.push_back(own->id);
    }
    for (const int id : all) {
        db().SetHeader(id, header);
        setCommon(id, &db_object_s::phase, phase);
    }

    const db_part_s *part = read<db_part_s>(original), *piece = read<db_part_s>(made);
    const db_assembly_s* unit = part && piece ? read<db_assembly_s>(part->assembly) : nullptr;
    if (!unit || piece->type != DB_PART) return;
    // The search starts with the part itself, so a main part counts as held. A piece of a held
    // part keeps its own assembly, which is just put under the same parent.
    const bool isHeld = has(heldTogether(original, unit->id), unit->mainObject);
    if (!isHeld) {  // the user has put it into the unit
        JoinAssembly(made, unit->id);
    } else if (db_assembly_s own = *read<db_assembly_s>(piece->assembly); unit->parent) {
        own.parent = unit->parent;
        db().Update(own);
    }
}

void FreeSecondaries(int id) {
    const db_assembly_s* assembly = read<db_assembly_s>(id);
    // Does nothing while the main part is still in its assembly.
    if (!assembly || (common(assembly->mainObject) && common(assembly->mainObject)->assembly == id)) return;
    // Each part is read afresh, since LeaveAssembly takes connected parts along: those have
    // another assembly by the time their turn comes.
    for (const int member : db().Referrers(id))
        if (const db_part_s* part = read<db_part_s>(member); part && part->type == DB_PART && part->assembly == id) LeaveAssembly(member);
    DropEmptyAssembly(id);
}

namespace {

bool erase(int id, bool unlessHeld) {
    const store::Object_s* row = find(id);
    if (!row) return false;
    if (const db_point_s* point = read<db_point_s>(id); point && point->kind != 1 && !db().Referrers(id).empty())
        return false;  // it defines another object
    ChangeBracket bracket;

    // Works in stages: note what the records tell about assemblies and connections, clear the
    // references to them, erase, and settle the assemblies last. The later stages cannot ask the
    // erased records any more.
    const Ids_t going = collect(id);
    if (unlessHeld && RefuseErasing(going)) return false;
    const Gone_t gone(going.begin(), going.end());
    Ids_t assemblies, released, members;  // the last ones lose their assembly, which a component may have made for its own parts
    for (const int one : going) {
        const store::Object_s* object = db().Find(one);
        if (!object) continue;
        if (const db_assembly_s* assembly = read<db_assembly_s>(one)) {
            Ids_t own = MembersOf(one);
            std::ranges::stable_partition(own, [&](int id) { return id == assembly->mainObject; });  // it stays main part
            members.insert(members.end(), own.begin(), own.end());
        }
        if (const db_object_s* fields = common(one)) addOnce(assemblies, fields->assembly);
        // Parts that a connector held and that stay. Whether they still hang on their main part
        // can be told only after the connector is gone, so release comes at the end.
        for (const int part : JoinedBy(*object->record))
            if (!gone.contains(part)) addOnce(released, part);
    }
    for (const int one : going)
        for (const int other : db().Referrers(one)) {
            if (gone.contains(other)) continue;
            const std::shared_ptr<store::Record_s> copy = db().Find(other)->record->Clone();
            EraseBesideReferences(*copy, [&](int id) { return gone.contains(id); });
            // hostOf reads the reference to the part, so this has to come before MapReferences
            // sets it to 0.
            if (auto* object = dynamic_cast<db_object_s*>(copy.get()); object && gone.contains(hostOf(*copy))) object->assembly = 0;
            store::MapReferences(*copy, [&](int id) { return gone.contains(id) ? 0 : id; });
            db().Update(*copy);
        }
    for (const int one : going) {
        const db_plane_s* plane = read<db_plane_s>(one);
        // A grid that goes as well needs no change to its lines.
        const db_grid_s* of = plane && !gone.contains(plane->grid) ? read<db_grid_s>(plane->grid) : nullptr;
        if (!of) continue;
        db_grid_s grid = *of;  // its line goes with it
        if (WithoutLine(grid, *plane)) db().Update(grid);
    }
    // From back to front, so that what hangs on an object goes before the object itself.
    for (auto one = going.rbegin(); one != going.rend(); ++one)
        if (!GiveBack(*one)) db().Erase(*one);

    for (const int assembly : assemblies) DropEmptyAssembly(assembly);  // another part leads it where its main part is gone
    for (const int part : released) release(part);
    // Parts of a dissolved assembly have none now. The first to leave takes along those connected
    // with it, and the test then skips them. As the old main part stands first, it leads its group
    // again.
    for (const int member : members)
        if (typeOf(member) == DB_PART && !common(member)->assembly) LeaveAssembly(member);
    return true;
}

}  // namespace

// Goes ahead without asking RefuseErasing. EraseUnlessHeld asks it before anything is changed, so
// a refusal leaves the model as it was.
bool Erase(int id) { return erase(id, false); }
bool EraseUnlessHeld(int id) { return erase(id, true); }

int NewAssembly(int part, int kind, const db_series_s& series) {
    // That of a part that is built anew: its drawing and mark hold on to it, and so does what the user has joined to the part.
    if (const db_assembly_s* before = read<db_assembly_s>(AssemblyBefore(part));
        before && before->mainObject == part && common(part)->assembly != before->id) {
        // The old assembly is used again under its id, with its series; just the kind is set. One
        // in which the part lies now does not qualify, or LeaveAssembly could not take the part
        // out of it.
        db_assembly_s own = *before;
        own.kind = kind;
        db().Update(own);
        return own.id;
    }
    db_assembly_s assembly;
    assembly.kind = kind;
    assembly.mainObject = part;
    assembly.series = series;
    return Insert(assembly);
}

Ids_t MembersOf(int assembly) {
    Ids_t members;
    // Sub-assemblies and drawings refer to an assembly, too. Only an object that has it in its own
    // assembly field is a member, and sub-assemblies are left out even then.
    for (const int id : db().Referrers(assembly))
        if (const db_object_s* object = common(id); object && object->assembly == assembly && object->type != DB_ASSEMBLY)
            members.push_back(id);
    return members;
}

Ids_t JoinedBy(const store::Record_s& connector) {
    const auto* weld = store::As<db_weld_s>(connector);
    const auto* bolt = store::As<db_bolt_s>(connector);
    if (!(weld && weld->connectAssemblies) && !(bolt && bolt->connectAssemblies)) return {};
    // Keeps the order, as join starts from the first part. Added material is replaced by the part
    // that has it, so one part may come up twice; join skips it, as both lie in the same assembly.
    Ids_t parts = TiedTo(connector, connecting);
    std::ranges::transform(parts, parts.begin(), bearerOf);
    return parts;
}

bool Joins(int connector) {
    const store::Object_s* row = find(connector);
    return row && !JoinedBy(*row->record).empty();
}

void JoinAssembly(int object, int assembly) {
    const db_object_s* now = common(object);
    // Moves the object with its bars and treatments, but not what is welded to it. An assembly
    // that does not exist changes nothing.
    if (!now || now->assembly == assembly || !read<db_assembly_s>(assembly)) return;
    const int before = now->assembly;
    setAssembly(object, assembly);
    DropEmptyAssembly(before);
}

void FollowHost(int id) {
    const store::Object_s* row = find(id);
    if (!row || (row->type != DB_REBAR && row->type != DB_SURFACING)) return;
    const int host = hostOf(*row->record), before = common(id)->assembly;
    const db_part_s* part = read<db_part_s>(host);
    // With a host that is no part nothing is changed; without a host the record ends up in no
    // assembly.
    if (host && !part) return;
    setAssembly(id, part ? part->assembly : 0);
    if (common(id)->assembly != before) DropEmptyAssembly(before);
}

void LeaveAssembly(int part) {
    const db_part_s* now = read<db_part_s>(part);
    // What is no part gets no assembly of its own.
    if (!now) return setAssembly(part, 0);
    const int before = now->assembly;
    // Has to be found while the parts still carry the old assembly, to which heldTogether limits
    // its search.
    const Ids_t together = heldTogether(part, before);
    const int fresh = NewAssembly(part, assemblyKind(*now), now->assemblyNumber);
    for (const int id : together) setAssembly(id, fresh);
    // hasPartedFrom reads this when the part is joined again, and ArePiecesOfOne when both
    // assemblies have numbers.
    if (fresh != before) db().SetAttribute(fresh, partedFromAttribute, store::Value_t(int32_t(before)));
    DropEmptyAssembly(before);
}

bool ArePiecesOfOne(int part, int other) {
    const auto assemblyOf = [](int id) { return common(id) ? read<db_assembly_s>(common(id)->assembly) : nullptr; };
    const db_assembly_s *one = assemblyOf(part), *next = assemblyOf(other);
    if (!one || !next || one->id == next->id || !one->number.number || !next->number.number) return false;
    // If 41 and 42 have parted from 40, both have the origin 40 and belong together, as does
    // either of them with 40. Once 40 is erased each is its own origin, and 41 and 42 no longer
    // match.
    const auto originOf = [](const db_assembly_s& piece) {
        const store::Value_t* from = find(piece.id)->Attribute(partedFromAttribute);
        const auto* whole = from ? std::get_if<int32_t>(from) : nullptr;
        return whole && find(*whole) ? int(*whole) : piece.id;
    };
    return originOf(*one) == next->id || originOf(*next) == one->id || originOf(*one) == originOf(*next);
}

void ConnectAssemblies(int main, const Ids_t& others) {
    const db_part_s* target = read<db_part_s>(main);
    if (!target || !target->assembly) return;
    const int assembly = target->assembly;
    for (const int id : others) {
        const db_part_s* part = read<db_part_s>(id);
        if (!part || part->assembly == assembly) continue;
        const int before = part->assembly;
        const db_assembly_s* own = read<db_assembly_s>(before);
        // An existing assembly moves as a whole, also the members that no connector holds. Without
        // one, just those connected to the part come along.
        for (const int member : own ? MembersOf(before) : heldTogether(id, before)) setAssembly(member, assembly);
        // Its sub-assemblies go over to the target. One that contains the target keeps its parent
        // here, or the parents would form a circle.
        if (own)
            for (const int below : db().Referrers(before, DB_ASSEMBLY))
                if (db_assembly_s sub = *read<db_assembly_s>(below); sub.parent == before && !isWithin(assembly, below)) {
                    sub.parent = assembly;
                    db().Update(sub);
                }
        DropEmptyAssembly(before);
    }
}

void JoinNew(const Ids_t& connectors, const std::function<bool(int)>& isNew) {
    // Connectors among new parts alone come first. Take new parts 21 and 22 and an old part 5
    // welded to 21. If 21 went to 5 first, its assembly would have an old main part, and a weld
    // that names 22 before 21 would join nothing.
    for (const bool isAmongNew : {true, false})
        for (const int id : connectors) {
            const store::Object_s* row = find(id);
            Ids_t parts = row ? JoinedBy(*row->record) : Ids_t();
            // Parts that were there before come to the front, so the new ones go into their
            // assembly and not the other way round.
            std::ranges::stable_partition(parts, std::not_fn(isNew));
            if (parts.empty() || isNew(parts[0]) != isAmongNew) continue;
            for (const int part : parts) {  // with all that is in its assembly by now
                const db_part_s* record = read<db_part_s>(part);
                const db_assembly_s* own = record ? read<db_assembly_s>(record->assembly) : nullptr;
                if (own && isNew(own->mainObject))
                    ConnectAssemblies(parts[0], {own->mainObject});
                else if (!isNew(part))
                    join({parts[0], part});
            }
        }
}

void Resettle(const store::Record_s& old) {
    const auto* part = dynamic_cast<const db_part_s*>(&old);
    if (part && part->type == DB_PART) {
        for (const int id : hostedBy(part->id)) FollowHost(id);
        // Compares with the assembly in the old record, so this finds what stayed behind when the
        // part itself got another assembly.
        const auto isWhereItWas = [&](int id) { return common(id) && common(id)->assembly == part->assembly; };
        for (const int id : db().Referrers(part->id))  // welds and bolts that the user has set
            if (const store::Object_s* row = find(id); row && !isWhereItWas(part->id))
                if (const Ids_t joined = JoinedBy(*row->record); std::ranges::any_of(joined, isWhereItWas)) join(joined);
        DropEmptyAssembly(part->assembly);
        return;
    }
    // For a connector just the parts that it no longer names are released. If it is gone, that
    // goes for all of them.
    const store::Object_s* now = find(old.id);
    const Ids_t joined = now ? JoinedBy(*now->record) : Ids_t();
    for (const int id : JoinedBy(old))
        if (!has(joined, id)) release(id);
}

void DropEmptyAssembly(int assembly) {
    const db_assembly_s* now = read<db_assembly_s>(assembly);
    if (!now) return;
    // Nothing to do while the main part is still a member, so callers need not check first.
    if (const db_object_s* lead = common(now->mainObject); lead && lead->assembly == assembly) return;
    const int parent = now->parent;
    int main = 0, mainBelow = 0;
    bool used = false;
    for (const int id : db().Referrers(assembly)) {
        const db_object_s* object = common(id);
        const db_assembly_s* below = read<db_assembly_s>(id);
        // Sub-assemblies count by their parent, other objects by their assembly field. What merely
        // refers to the assembly, as a drawing does, does not keep it.
        if (below ? below->parent != assembly : !object || object->assembly != assembly) continue;
        used = true;
        if (!main && typeOf(id) == DB_PART) main = id;
        // A sub-assembly that has the same main part as this one wins over the first one found, so
        // that the main part does not change without need.
        if (below && (!mainBelow || below->mainObject == now->mainObject)) mainBelow = below->mainObject;
    }
    if (!main) main = mainBelow;  // it consists of sub-assemblies only
    if (!used) {
        for (const int other : db().Referrers(assembly)) Redirect(other, assembly, 0);  // its drawings stay
        db().Erase(assembly);
        // The parent may have lost its last member or its main part by this, so it is looked at in
        // turn.
        DropEmptyAssembly(parent);
    } else if (main != now->mainObject) {
        db_assembly_s changed = *now;
        changed.mainObject = main;
        // If neither parts nor sub-assemblies are left, as with bars alone, main is 0 and the
        // series stays as it was.
        if (const db_part_s* part = read<db_part_s>(main)) changed.series = part->assemblyNumber;
        db().Update(changed);
        DropEmptyAssembly(parent);
    }
}

}  // namespace model::objects
