// Bolts, welds, reinforcement: what joins parts or lies in them.
#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/bar_pieces.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/create.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/reach.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/splices.h"
#include "corpa/records/rebar.h"
#include "geometry/current_system.h"

using geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model {

using namespace objects;

namespace {

constexpr double ShortestGroup = 1.5;  // between the two points of a bolt group

// Repeated ids are taken once. As an empty list also comes back for an empty one, CreateBolts has
// to tell the two cases apart itself.
Ids_t existing(const Ids_t& ids) {  // empty when one of them is no part
    Ids_t parts;
    for (const int id : ids) {
        if (!isPart(typeOf(id))) return {};
        addOnce(parts, id);
    }
    return parts;
}

// UngroupRebars refuses these kinds; SplitRebar divides them along their outline unless the mesh
// is bent.
bool isMesh(int kind) { return kind >= 6; }

}  // namespace

std::vector<Vector_c> ObjectCreation_i::MakeBoltPositions(const std::string& x, const std::string& y, int shape) {
    return objects::MakeBoltPositions(x, y, shape);
}
void ObjectCreation_i::DescribeBoltPositions(const std::vector<Vector_c>& positions, std::string& x, std::string& y, int& shape,
                                             double offset[2]) {
    objects::DescribeBoltPositions(positions, x, y, shape, offset);
}

// Parts named by the caller take precedence over those in the record. Positions already in the
// record take precedence over its distance texts.
int ObjectCreation_i::CreateBolts(db_bolt_s& bolt, const Ids_t& given, const Vector_c& a, const Vector_c& b) {
    // Written as a negation so that a distance that is not a number is refused too.
    if (!(Distance(a, b) >= ShortestGroup) || bolt.size <= 0) return 0;
    if (!IsWithinReach(geometry::ToGlobal(a)) || !IsWithinReach(geometry::ToGlobal(b))) return 0;
    db_bolt_s stored = bolt;
    stored.id = 0;
    stored.parts = existing(given.empty() ? bolt.parts : given);
    // An empty result is accepted if neither list named a part; then they are searched for below.
    // A list with a wrong id is refused rather than replaced by a search.
    if (stored.parts.empty() && !(given.empty() && bolt.parts.empty())) return 0;
    if (stored.positions.empty()) stored.positions = objects::MakeBoltPositions(bolt.distX, bolt.distY, bolt.shape);
    if (stored.positions.empty() || stored.positions.size() > MostBolts) return 0;
    if (stored.hole <= 0) stored.hole = stored.size;
    productmodel::ToGlobal(stored);
    const Vector_c from = geometry::ToGlobal(a), to = geometry::ToGlobal(b);
    // Has to follow the conversion above, as `up` and the axis must be in the same system.
    StandInPlane(stored.up, to - from);

    ChangeBracket bracket;
    // Both points are stored before the parts are looked for: the record tells its axis through
    // them.
    stored.start = InsertPoint(from, 0);
    stored.end = InsertPoint(to, 0);
    if (stored.parts.empty()) stored.parts = PartsAlong(stored);
    const int id = stored.parts.empty() || RefuseReshaping(nullptr, &stored) ? 0 : Insert(stored);
    if (!id) {
        // The points were stored ahead of the group, so a refusal has to take them back.
        Erase(stored.start);
        Erase(stored.end);
        return 0;
    }
    // The caller gets the whole record back in its own coordinates, including the parts that were
    // found, the positions and the hole size.
    productmodel::ToLocal(stored);
    bolt = stored;
    return id;
}

// Replaces the whole list. An empty one is refused, as no search along the axis takes place here.
bool ObjectCreation_i::SetBoltParts(int id, const Ids_t& given) {
    const db_bolt_s* bolt = read<db_bolt_s>(id);
    const Ids_t parts = existing(given);
    if (!bolt || parts.empty() || productmodel::RefuseLocked(id)) return false;
    db_bolt_s changed = *bolt;
    changed.parts = parts;
    // The rule is asked with the record before and after the change; a creation passes a null
    // pointer for the former.
    return !RefuseReshaping(bolt, &changed) && Update(changed);
}

bool ObjectCreation_i::RemoveBolt(int id, int n) {
    const db_bolt_s* bolt = read<db_bolt_s>(id);
    if (!bolt || n < 1 || size_t(n) > bolt->positions.size() || productmodel::RefuseLocked(id)) return false;
    if (bolt->positions.size() == 1) return EraseUnlessHeld(id);
    db_bolt_s changed = *bolt;
    // The bolts behind it move up: after number 2 of 4 is gone, the former 3 and 4 are 2 and 3.
    changed.positions.erase(changed.positions.begin() + n - 1);
    return !RefuseReshaping(bolt, &changed) && Update(changed);
}

bool ObjectCreation_i::MoveBolt(int id, int n, const Vector_c& by) {
    const db_bolt_s* bolt = read<db_bolt_s>(id);
    if (!bolt || n < 1 || size_t(n) > bolt->positions.size() || productmodel::RefuseLocked(id)) return false;
    db_bolt_s changed = *bolt;
    // Positions are kept in the group's own system, so the move goes from the current system to
    // the global one and from there into the group. As a direction it is turned but not shifted by
    // any origin.
    Vector_c moved = geometry::TransformDirection(BoltSystem(changed).toLocal, geometry::DirectionToGlobal(by));
    moved.z = 0;  // bolts stay in the plane of their group
    changed.positions[n - 1] += moved;
    return !RefuseReshaping(bolt, &changed) && Update(changed);
}

// Also true for an id that is no bolt group and for a number outside 1 to the count, so n = 0
// means the group.
bool ObjectCreation_i::IsWholeGroup(int id, int n) {
    const db_bolt_s* bolt = read<db_bolt_s>(id);
    return !bolt || n < 1 || size_t(n) > bolt->positions.size() || bolt->positions.size() == 1;
}

int ObjectCreation_i::CreateWeld(db_weld_s& weld, int main, int secondary) {
    if (!isPart(typeOf(main)) || !isPart(typeOf(secondary))) return 0;
    if (main == secondary && weld.polygon.empty()) return 0;  // a line on one part is told by its points
    db_weld_s stored = weld;
    stored.id = 0;
    stored.main = main;
    stored.secondary = secondary;
    // The copy is converted, the caller's polygon stays in the current system; ids alone go back
    // to it.
    productmodel::ToGlobal(stored);
    const int id = RefuseReshaping(nullptr, &stored) ? 0 : Insert(stored);
    if (id) {
        weld.id = id;
        weld.main = main;
        weld.secondary = secondary;
    }
    return id;
}

int ObjectCreation_i::CreatePolygonWeld(db_weld_s& weld, int main, int secondary, const std::vector<Vector_c>& points) {
    if (points.size() < 2) return 0;
    // Compares neighbours, not the first with the last, so a weld line may close on itself.
    for (size_t i = 1; i < points.size(); ++i)
        if (Distance(points[i - 1], points[i]) < PointTolerance) return 0;
    // Set before CreateWeld, which accepts one part as both main and secondary when there is a
    // polygon.
    weld.polygon = points;
    return CreateWeld(weld, main, secondary);
}

bool ObjectCreation_i::LinkWeld(int logical, int id) {
    const db_weld_s* head = read<db_weld_s>(logical);
    // The head must not hang on another weld itself, and the one to be linked must not be a head
    // already; either would make a chain.
    if (!head || !read<db_weld_s>(id) || head->logical || id == logical || IsLogicalWeld(id)) return false;  // one level only
    return edit<db_weld_s>(id, [&](db_weld_s& weld) { weld.logical = logical; });
}

bool ObjectCreation_i::UnlinkWeld(int logical, int id) {
    return edit<db_weld_s>(id, [&](db_weld_s& weld) {
        // A weld that hangs on another head, or on none, is left as it is when the head named is a
        // different one.
        if (weld.logical != logical) return false;
        weld.logical = 0;
        return true;
    });
}

bool ObjectCreation_i::IsLogicalWeld(int id) {
    // A head carries no mark of its own. It is known by the welds that refer to it, and `logical`
    // is compared because a weld may refer to another by other fields.
    return read<db_weld_s>(id) &&
           std::ranges::any_of(db().Referrers(id, DB_WELDING), [&](int other) { return read<db_weld_s>(other)->logical == id; });
}

bool ObjectCreation_i::IsPartOfLogicalWeld(int id) {
    const db_weld_s* weld = read<db_weld_s>(id);
    return weld && weld->logical;
}

// Points (0,0) and (100,50.5) give "0.000 0.000;100.000 50.500"; z is left out, and no separator
// follows the last pair.
std::string ObjectCreation_i::MakeCustomCrossSectionText(const std::vector<Vector_c>& points) {
    std::string text;
    char pair[80];
    for (const Vector_c& p : points) {
        std::snprintf(pair, sizeof pair, "%s%.3f %.3f", text.empty() ? "" : ";", p.x, p.y);
        text += pair;
    }
    return text;
}

namespace {

// Needs at least one bar, and as many points in the first as in the others. Each bar has to be the
// first one shifted along the line from the first to the last, farther than the one before it.
// Distances 200, 400 pass; 400, 200 do not.
bool isRowOfEqualBars(const std::vector<db_polygon_s>& bars) {  // one behind the other, in the order of the list
    const auto step = [&](size_t i, size_t point) { return bars[i].points[point] - bars[0].points[point]; };
    const Vector_c whole = step(bars.size() - 1, 0);
    double reached = 0;
    for (size_t i = 1; i < bars.size(); ++i) {
        const double at = geometry::Length(step(i, 0));
        // The first test also refuses two bars in the same place. The second compares the shift
        // with a point equally far along the whole row.
        if (at <= reached || Distance(step(i, 0), whole * (at / geometry::Length(whole))) > PointTolerance) return false;
        for (size_t point = 1; point < bars[i].points.size(); ++point)
            if (Distance(step(i, point), step(i, 0)) > PointTolerance) return false;
        reached = at;
    }
    return true;
}

bool setHost(int bar, int host) {
    const db_rebar_s* rebar = read<db_rebar_s>(bar);
    if (!rebar || productmodel::RefuseLocked(bar)) return false;
    db_rebar_s changed = *rebar;
    changed.part = host;
    // The bar follows the phase of its new host; where `host` is no part, as on detaching, it
    // keeps the one it had.
    if (const db_part_s* part = read<db_part_s>(host)) changed.phase = part->phase;
    return Update(changed);
}

// Two bars without a host count as cast together, since both ids are 0.
bool areCastAsOne(int part, int other) {
    if (part == other) return true;
    const db_part_s *one = read<db_part_s>(part), *two = read<db_part_s>(other);
    if (!one || !two) return false;
    constexpr int inPlace = 1;
    const bool areInPlace = one->castUnitType == inPlace && two->castUnitType == inPlace;
    // Parts without an assembly both have 0 there, which must not pass for a common one. The
    // solids are compared last, and for parts cast in place alone.
    return (one->assembly && one->assembly == two->assembly) ||
           (areInPlace && Model_i::Get()->TestSolids(part, other) != solids::SolidsApart);
}

}  // namespace

// Cuts and added material are records of the same kind with another type; the test of the type
// keeps them from becoming a host.
bool ObjectCreation_i::AttachRebar(int host, int bar) { return typeOf(host) == DB_PART && setHost(bar, host); }

bool ObjectCreation_i::DetachRebar(int bar) {
    const db_rebar_s* rebar = read<db_rebar_s>(bar);
    return rebar && rebar->part && setHost(bar, 0);
}

bool ObjectCreation_i::CreateRebarGroup(const Ids_t& ids, int& group) {
    // The single bars become the sections of one group; between them it has no bars of its own.
    group = 0;
    std::vector<const db_rebar_s*> bars;
    for (const int id : ids) {
        const db_rebar_s* bar = read<db_rebar_s>(id);
        if (!bar || bar->kind != 0 || bar->polygons.empty() || productmodel::RefuseLocked(id)) return false;
        // Each bar is compared with the first. Equal point counts matter later, when the row test
        // goes through the points by index.
        if (!bars.empty() &&
            (bar->size != bars[0]->size || bar->grade != bars[0]->grade ||
             bar->polygons[0].points.size() != bars[0]->polygons[0].points.size() || !areCastAsOne(bars[0]->part, bar->part)))
            return false;
        bars.push_back(bar);
    }
    if (bars.size() < 2) return false;
    ChangeBracket bracket;
    // What the bars may differ in, hooks for instance, is taken from the first one.
    db_rebar_s made = *bars[0];
    made.id = 0;
    made.kind = 1;
    made.form = 4;
    made.number = {};
    made.polygons.clear();
    made.spacings.clear();
    for (const db_rebar_s* bar : bars) {
        db_rebar_s bare = *bar;
        // The sections are to be the bars' axes without hooks; the group carries the hooks of the
        // first bar itself.
        bare.startHook = bare.endHook = {};
        const Bars_s axis = MakeBars(bare);
        if (axis.longitudinal.empty()) return false;
        const std::vector<Vector_c>& points = axis.longitudinal[0].points;
        // Measured between first points, one spacing fewer than there are bars: at 0, 150 and 350
        // they are 150 and 200.
        if (!made.polygons.empty()) made.spacings.push_back(Distance(made.polygons.back().points[0], points[0]));
        made.polygons.push_back({points});
    }
    PutOnAxis(made);
    made.spacingType = 1;
    if (isRowOfEqualBars(made.polygons)) {  // then it is a plain one, and gets the mark of such bars
        made.form = 0;
        // A plain row is told by one shape and a line from the first bar to the last. The spacings
        // found above stay, so the bars keep their places.
        made.polygons = {made.polygons.front(), {{made.polygons.front().points[0], made.polygons.back().points[0]}}};
    }
    group = Insert(made);
    if (!group) return false;
    // Origin and attributes are taken from the first bar, so this has to happen before the bars
    // are erased.
    IsPieceOf(group, ids.front());
    if (const auto& attributes = find(ids.front())->attributes) db().SetAttributes(group, store::Attributes_t(*attributes));
    for (const int id : ids) Erase(id);
    return true;
}

// Refuses single bars and meshes. The group is erased after its bars are stored, and it stays if
// it yielded none.
bool ObjectCreation_i::UngroupRebars(int id, Ids_t& made) {
    made.clear();
    const db_rebar_s* group = read<db_rebar_s>(id);
    if (!group || group->kind == 0 || isMesh(group->kind) || productmodel::RefuseLocked(id)) return false;
    ChangeBracket bracket;
    for (db_rebar_s& bar : SingleBars(*group)) {
        made.push_back(Insert(bar));
        IsPieceOf(made.back(), id);
    }
    return !made.empty() && Erase(id);
}

namespace {

void handOnSplices(int from, int to, const std::function<bool(const db_splice_s&)>& goes) {
    for (const int id : db().Referrers(from, DB_REBAR_SPLICE))
        if (const db_splice_s splice = *read<db_splice_s>(id); goes(splice)) Redirect(id, from, to);
}

// Is the joint where the bars end, rather than where they begin?
bool isAtEnd(const db_splice_s& splice, const db_rebar_s& rebar) {
    const std::vector<reinforcement::Bar_s> bars = MakeBars(rebar).longitudinal;
    const auto joint = JointOfSplice(splice);
    if (!joint || bars.empty()) return false;
    Vector_c start, end;
    // Averages over all bars give the middle of each end, so a joint in the middle of a wide row
    // is not assigned by a single bar. Without a known joint the answer is false and the splice
    // stays where it is.
    for (const reinforcement::Bar_s& bar : bars) {
        start += bar.points.front() / double(bars.size());
        end += bar.points.back() / double(bars.size());
    }
    return Distance(joint->position, end) < Distance(joint->position, start);
}

}  // namespace

// The first piece keeps the id and the second becomes a new record, whose id is the answer. 0
// means that nothing was divided.
int objects::DivideStoredBars(int id, const Vector_c& on, std::span<const Vector_c> normals, Joint_e joint) {
    const db_rebar_s* rebar = read<db_rebar_s>(id);
    std::optional<BarPieces_s> pieces = rebar && !productmodel::RefuseLocked(id) ? DivideBars(*rebar, on, normals, joint) : std::nullopt;
    if (!pieces) return 0;
    // If the end of the bars has moved, they were cut through; if not, the row was parted between
    // them and the splices stay.
    const bool isAcross = pieces->first.polygons[0].points.back() != rebar->polygons[0].points.back();
    pieces->second.id = 0;
    pieces->second.number = {};
    ChangeBracket bracket;
    const int made = Insert(pieces->second);
    IsPieceOf(made, id);
    if (!made) return 0;
    if (isAcross)  // the far ends are those of the new bars
        handOnSplices(id, made, [&](const db_splice_s& splice) { return isAtEnd(splice, *read<db_rebar_s>(id)); });
    Update(pieces->first);
    return made;
}

namespace {

// Of a row, those bars that a line meets: they become a group of their own where it ends between others.
int takeOutOfRow(int id, const Vector_c& on, const Vector_c& line) {
    // Answers the group that holds the bars met, which may be a new one, or the same id where
    // nothing has to be taken out. `line` needs its full length, as its extent along the row is
    // what counts.
    Vector_c start, end;
    if (ShapeCount(*read<db_rebar_s>(id)) != 1 || !Distribution(*read<db_rebar_s>(id), start, end)) return id;
    const Vector_c row = SquareToBars(read<db_rebar_s>(id)->polygons[0].points, end - start);
    const double along = Dot(line, row), from = std::min(along, 0.0), to = std::max(along, 0.0);
    // Reads the stored bars each time, since every division changes them. Places are counted along
    // the row from the start of the line and sorted.
    const auto places = [&](int bars) {
        std::vector<double> found;
        for (const reinforcement::Bar_s& bar : MakeBars(*read<db_rebar_s>(bars)).longitudinal)
            found.push_back(Dot(bar.points[0] - on, row));
        std::ranges::sort(found);
        return found;
    };
    const auto isMet = [&](double place) { return place > from && place < to; };
    if (std::ranges::none_of(places(id), isMet)) return id;
    int met = id;
    for (const double border : {from, to}) {
        // Bars at -500, -300, -100, 100, 300 and 500 with a line from 0 to 400: the first border
        // parts the row at 0, the second at 400, halfway between 300 and 500. The bars at 100 and
        // 300 remain as the group met.
        const std::vector<double> all = places(met);
        const auto next = std::ranges::upper_bound(all, border);
        constexpr double nearly = 50;  // to the last one, which was meant, too
        const double left = border == from ? border - all.front() : all.back() - border;
        if (next == all.begin() || next == all.end() || left < nearly) continue;
        const int rest = DivideStoredBars(met, on + row * ((next[-1] + next[0]) / 2), {&row, 1}, Joint_e::OfSteel);
        // The new group may lie on either side of the border, so the one that still has bars under
        // the line is looked up.
        if (rest && std::ranges::any_of(places(rest), isMet)) met = rest;
    }
    return met;
}

}  // namespace

int ObjectCreation_i::SplitRebar(int id, const Vector_c& a, const Vector_c& b) {
    const db_rebar_s* rebar = read<db_rebar_s>(id);
    if (!rebar || rebar->polygons.empty() || rebar->polygons[0].points.size() < 2 || productmodel::RefuseLocked(id)) return 0;
    // Divided by a plane through the line: the one that stands upright in the current plane; or, as lines are also drawn on the face of a
    // wall, the one that the bars or their row cross most squarely.
    const Vector_c on = geometry::ToGlobal(a), line = Normalised(geometry::DirectionToGlobal(b - a));
    // Without its share along the line, the direction is the normal of a plane that contains the
    // line.
    const auto squareTo = [&](const Vector_c& way) { return way - line * Dot(way, line); };
    const std::vector<Vector_c>& shape = rebar->polygons[0].points;
    if (isMesh(rebar->kind) && rebar->kind != REBAR_MESH_BENT) {  // it lies in that face
        const std::vector<Vector_c> outline = MeshOutline(*rebar);
        if (outline.size() < 4) return 0;
        // The inner cross product is the normal of the mesh; the outer one lies in the mesh,
        // square to the line, and is the normal of the dividing plane.
        const Vector_c acrossMesh = geometry::Cross(line, Normalised(geometry::Cross(outline[1] - outline[0], outline[2] - outline[1])));
        return DivideStoredBars(id, on, {&acrossMesh, 1}, Joint_e::OfSteel);
    }
    Vector_c start, end;
    Distribution(*rebar, start, end);
    const Vector_c normals[] = {geometry::Cross(line, geometry::DirectionToGlobal({0, 0, 1})), squareTo(Normalised(shape[1] - shape[0])),
                                squareTo(Normalised(end - start))};
    // A trial that stores nothing: it shows whether the bars are cut through or the row is parted
    // between them.
    const std::optional<BarPieces_s> pieces = DivideBars(*rebar, on, normals, Joint_e::OfSteel);
    const bool isAcross = pieces && pieces->first.polygons[0].points != shape;
    // When bars of a group are cut through, those beyond the ends of the line must stay whole, so
    // they are separated first. The line is passed with its length here, not as the unit vector.
    const int met = isAcross && rebar->kind == REBAR_GROUP ? takeOutOfRow(id, on, geometry::DirectionToGlobal(b - a)) : id;
    return DivideStoredBars(met, on, normals, Joint_e::OfSteel);
}

// The first bar survives with its id and takes the joined shape; the second is erased once that
// update has succeeded.
int ObjectCreation_i::CombineRebars(int a, int b) {
    const db_rebar_s *one = read<db_rebar_s>(a), *other = read<db_rebar_s>(b);
    if (!one || !other || a == b || productmodel::RefuseLocked(a) || productmodel::RefuseLocked(b)) return 0;
    if (!areCastAsOne(one->part, other->part)) return 0;
    const std::optional<db_rebar_s> joined = JoinBars(*one, *other);
    if (!joined) return 0;
    ChangeBracket bracket;
    // A splice between these two is left out, as it would join the bar to itself. The others move
    // before b is erased.
    handOnSplices(b, a, [&](const db_splice_s& splice) { return splice.first != a && splice.second != a; });
    return Update(*joined) && Erase(b) ? a : 0;
}

bool ObjectCreation_i::SetAdaptivity(int id, int mode) {
    return mode >= 0 && mode <= 2 && Model_i::Get()->SetAttribute(id, AdaptivityAttribute, mode) > 0;
}
bool ObjectCreation_i::SetAdaptivityToDefault(int id) {
    if (!find(id)) return false;
    Model_i::Get()->RemoveAttribute(id, AdaptivityAttribute);
    return !productmodel::RefuseLocked(id);
}

}  // namespace model
