/*
 * Gives reinforcement objects checked setters and getters over one shared record, db_rebar_s.
 * Picks arrive through SetInput: for a bar, index 0 takes the part and indexes from 1 take
 * polygons. CoverFromPicks needs both, since it probes the concrete around the polygons to find
 * which way is inside, where up is and how the ends are faced. Bars are not stored:
 * GetBarPolylines and some bar counts have MakeBars work them out from the record. Splices differ
 * in that they take two bars as input.
 */
#include "corpa/objects/co_rebar.h"

#include <numeric>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_visitor.h"
#include "corpa/objects/round_bars.h"
#include "corpa/objects/splices.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

using namespace model::objects;

namespace {

// Bounds the index as well as the count, because SetPolygon grows the list up to the index it is
// given.
constexpr size_t MaxPolygons = 1000;

// Assigns when the value fits and otherwise leaves the old one, returning which of the two
// happened. The arguments are worked out before the test, so a conversion in the call runs even
// for a refused value.
bool set(auto& field, const auto& value, bool fit = true) {
    if (fit) field = value;
    return fit;
}

// The flags may be fewer than the bars, or missing as for cross bars; a bar without a flag counts
// as bonded.
void addLines(std::vector<BarLine_s>& lines, const std::vector<reinforcement::Bar_s>& bars, const std::vector<char>& debonded = {}) {
    for (size_t i = 0; i < bars.size(); ++i)
        lines.push_back({bars[i].points, bars[i].diameter, bars[i].radii, i < debonded.size() && debonded[i]});
}

// Bars go on into the next part, as starters do, and legs of a stair into its landing.
struct Concrete_s {
    // Takes the picks in local coordinates and gathers the solids once, so that the many probes
    // that follow need not create them again. The search box holds the picks at both ends of the
    // row, as bars lie in between.
    Concrete_s(int part, const std::vector<Vector_c>& picks, const Vector_c& row) : own(solids::GetQueryInterface()->sol_create(part)) {
        geometry::Extrema_c around;
        for (const Vector_c& p : picks) {
            around.Add(geometry::ToGlobal(p));
            around.Add(geometry::ToGlobal(p + row));
        }
        // Wider than the 50 that CoverFromPicks probes, so a neighbour within reach of a pick is
        // found.
        around.Grow(100);
        for (const int id : model::Model_i::Get()->ObjectsInBox(around))
            if (id != part && typeOf(id) == DB_PART && model::Model_i::Get()->IsConcrete(id))
                if (const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id)) others.push_back(solid);
    }

    // On a line off a bar. That of the others counts where its own part lies on neither side.
    double Between(const Vector_c& from, const Vector_c& to) const {
        // Gives 0 when there is no solid, so a part without one simply counts as no concrete.
        const auto lengthIn = [&from](const solids::Solid_t& solid, const Vector_c& end) {
            std::vector<Vector_c> crossings;
            double inside = 0;
            if (solid) solids::IntersectLine(solid, from, end, crossings, &inside);
            return inside;
        };
        double length = lengthIn(own, to);
        // from * 2 - to is the end mirrored to the other side: from 10 to 60 gives -40. If the
        // bar's own part lies on either side, its length decides, even when it is 0. A neighbour
        // touching the face would otherwise make the outside look like inside.
        if (length > 0 || lengthIn(own, from * 2 - to) > 0) return length;
        // The longest stretch in one neighbour counts, not the sum: 30 and 20 give 30.
        for (const solids::Solid_t& other : others) length = std::max(length, lengthIn(other, to));
        return length;
    }

    const solids::Solid_t own;
    std::vector<solids::Solid_t> others;
};

}  // namespace

coRebar_c::coRebar_c(int kind) { Record().kind = kind; }
bool coRebar_c::Accept(coVisitor_c& visitor) { return visitor.VisitRebar(this); }
int coRebar_c::GetKind() const { return Record().kind; }

// Part 0 is accepted and takes the father away; any other id must be that of a part.
bool coRebar_c::SetFather(int part) { return set(Record().part, part, part == 0 || isPart(typeOf(part))); }
int coRebar_c::GetFather() const { return Record().part; }
bool coRebar_c::SetName(const std::string& name) { return set(Record().name, name); }
std::string coRebar_c::GetName() const { return Record().name; }
// Empty and "0" are refused, so the old size stays.
bool coRebar_c::SetSize(const std::string& size) { return set(Record().size, size, !size.empty() && size != "0"); }
std::string coRebar_c::GetSize() const { return Record().size; }
bool coRebar_c::SetGrade(const std::string& grade) { return set(Record().grade, grade, !grade.empty() && grade != "0"); }
std::string coRebar_c::GetGrade() const { return Record().grade; }

bool coRebar_c::SetSeries(const std::string& prefix, int start) {
    if (start < 0) return false;
    Record().series.prefix = prefix;
    Record().series.start = start;
    return true;
}
bool coRebar_c::GetSeries(std::string& prefix, int& start) const {
    prefix = Record().series.prefix;
    start = Record().series.start;
    return true;
}

bool coRebar_c::SetClass(int number) { return set(Record().group, number, number >= 0); }
int coRebar_c::GetClass() const { return Record().group; }
bool coRebar_c::SetStartHook(const db_hook_s& hook) {
    // The hook goes in through HookOfCatalog and comes out through CompleteHook, both with the
    // record as it is at that moment. What is read back can therefore differ from what was given.
    return set(Record().startHook, HookOfCatalog(Record(), hook), hook.shape >= 0 && hook.shape <= 4);
}
db_hook_s coRebar_c::GetStartHook() const { return CompleteHook(Record(), Record().startHook); }
bool coRebar_c::SetEndHook(const db_hook_s& hook) {
    return set(Record().endHook, HookOfCatalog(Record(), hook), hook.shape >= 0 && hook.shape <= 4);
}
db_hook_s coRebar_c::GetEndHook() const { return CompleteHook(Record(), Record().endHook); }
bool coRebar_c::SetBendingRadii(const std::vector<double>& radii) { return set(Record().bendingRadii, radii); }
std::vector<double> coRebar_c::GetBendingRadii() const { return Record().bendingRadii; }
bool coRebar_c::SetOnPlaneOffsets(const std::vector<double>& offsets) { return set(Record().onPlaneOffsets, offsets); }
std::vector<double> coRebar_c::GetOnPlaneOffsets() const { return Record().onPlaneOffsets; }
bool coRebar_c::SetFromPlaneOffset(double offset) { return set(Record().fromPlaneOffset, offset); }
double coRebar_c::GetFromPlaneOffset() const { return Record().fromPlaneOffset; }
bool coRebar_c::SetSecondFromPlaneOffset(double offset) {
    const int kind = GetKind();
    // For the other kinds the call returns false and the field keeps its value.
    return set(Record().secondFromPlaneOffset, offset,
               kind == REBAR_GROUP || kind == REBAR_CURVE || kind == REBAR_CIRCLE || kind == REBAR_MESH_BENT);
}
double coRebar_c::GetSecondFromPlaneOffset() const { return Record().secondFromPlaneOffset; }
bool coRebar_c::SetStartOffsetType(int type) { return set(Record().startOffsetType, type); }
int coRebar_c::GetStartOffsetType() const { return Record().startOffsetType; }
bool coRebar_c::SetStartOffset(double offset) { return set(Record().startOffset, offset); }
double coRebar_c::GetStartOffset() const { return Record().startOffset; }
bool coRebar_c::SetEndOffsetType(int type) { return set(Record().endOffsetType, type); }
int coRebar_c::GetEndOffsetType() const { return Record().endOffsetType; }
bool coRebar_c::SetEndOffset(double offset) { return set(Record().endOffset, offset); }
double coRebar_c::GetEndOffset() const { return Record().endOffset; }
bool coRebar_c::SetCreationMethod(int method) { return set(Record().creationMethod, method); }

bool coRebar_c::SetPolygonCount(int count) {
    if (count < 1 || size_t(count) > MaxPolygons) return false;
    db_rebar_s& rebar = Record();
    const bool single = rebar.kind == REBAR_SINGLE || IsMesh(rebar);
    // For these kinds the count is only checked; record and form stay untouched.
    if (single) return count == 1;
    // The form says how the polygons are to be taken; one that does not fit the count gives way.
    const bool one = rebar.form == 0 || rebar.form == 5;
    // Forms 0 and 5 go with one polygon. Form 0 with a count of 3 becomes 2, and with 4 or more it
    // becomes 4.
    if (one != (count == 1)) rebar.form = count == 1 ? 0 : count == 2 ? 1 : count == 3 ? 2 : 4;
    // With one shape a second polygon may stay, as it can hold the range of the bars. The list can
    // thus be longer than the count, which is why GetPolygonCount asks ShapeCount and not the
    // size.
    rebar.polygons.resize(count == 1 ? std::min<size_t>(rebar.polygons.size(), 2) : count);
    return true;
}
int coRebar_c::GetPolygonCount() const { return ShapeCount(Record()); }

bool coRebar_c::SetPolygon(int i, const std::vector<Vector_c>& points) {
    // Numbers start at 1. One point is enough for a strand, while other bars need a leg and so two
    // points.
    if (i < 1 || size_t(i) > MaxPolygons || points.empty() || (GetKind() != REBAR_STRAND && points.size() < 2)) return false;
    std::vector<db_polygon_s>& polygons = Record().polygons;
    // Setting polygon 3 first leaves empty ones before it until they are given.
    if (polygons.size() < size_t(i)) polygons.resize(i);
    // What is kept for the legs goes by their number, so it is dropped when the first polygon gets
    // another number of points. Moving the same corners keeps it. The comparison has to come
    // before the new points are stored.
    if (i == 1 && polygons[0].points.size() != points.size()) {
        ForgetLegs(Record());
        Record().startFace = Record().endFace = {};
    }
    polygons[i - 1].points = points;
    return true;
}
std::vector<Vector_c> coRebar_c::GetPolygon(int i) const {
    const std::vector<db_polygon_s>& polygons = Record().polygons;
    return i < 1 || size_t(i) > polygons.size() ? std::vector<Vector_c>() : polygons[i - 1].points;
}
bool coRebar_c::GetDistribution(Vector_c& a, Vector_c& b) const { return Distribution(Record(), a, b); }

// Joins the polygons in order, with no mark where one ends and the next begins.
std::vector<Vector_c> coRebar_c::GetPolygonPoints() const {
    std::vector<Vector_c> all;
    for (int i = 1; i <= GetPolygonCount(); ++i)
        for (const Vector_c& p : GetPolygon(i)) all.push_back(p);
    return all;
}

std::vector<BarLine_s> coRebar_c::GetBarPolylines(int) const {
    const Bars_s bars = MakeBars(Record(), true);
    std::vector<BarLine_s> lines;
    addLines(lines, bars.longitudinal, bars.debonded);
    addLines(lines, bars.cross);
    return lines;
}

// Call it after the father and the polygons are set. It makes a first guess of the inside from the
// middle of the part, corrects it by probing, and then settles up and the end faces on a global
// copy.
void coRebar_c::CoverFromPicks() {
    CoverInSpace(Record());
    geometry::Extrema_c part, picked;
    for (const Vector_c& p : GetPolygonPoints()) picked.Add(p);
    // Without extents of the part the rest is left out, and inside, up and the end faces are not
    // set from here on.
    if (!model::Model_i::Get()->GetExtrema(Record().part, 0, part)) return;
    // The vector from the middle of the picks to the middle of the part. On one axis, a part from
    // 0 to 300 with picks from 40 to 60 gives (300 - 100) / 2 = 100.
    Record().inside = (part.min + part.max - picked.min - picked.max) / 2;

    // The middle of an angled wall lies beside it: from the face one looks where there is concrete.
    const Vector_c row = RowOf(Record());
    const Concrete_s concrete(Record().part, GetPolygonPoints(), row);
    constexpr double reach = 50;
    Vector_c found;
    for (int i = 1; i <= GetPolygonCount(); ++i) {
        const std::vector<Vector_c> points = GetPolygon(i);
        for (size_t leg = 1; leg < points.size(); ++leg)
            for (const auto& [along, inRow] : PlacesOnBars)
                for (int way = 0; way < 27; ++way) {
                    // The number is read as three digits of base 3, each less 1, which gives the
                    // 26 directions to the faces, edges and corners of a cube. Way 5 gives (1, 0,
                    // -1) before it is normalised. Way 13 gives the zero vector and is left out
                    // below.
                    const Vector_c direction = geometry::Normalised({way % 3 - 1.0, way / 3 % 3 - 1.0, way / 9 - 1.0}),
                                   from = points[leg - 1] + (points[leg] - points[leg - 1]) * along + row * inRow;
                    // Each direction counts by the length of concrete found along it, so equal
                    // concrete on opposite sides cancels out and a free face pushes the sum
                    // inwards. Dividing by the number of places keeps the sum from growing with
                    // them.
                    if (way != 13) found += direction * (concrete.Between(from, from + direction * reach) / double(PlacesOnBars.size()));
                }
    }
    // Deep in the concrete the probes nearly cancel, and such a short sum says little; the guess
    // from the middle then stays.
    if (geometry::Length(found) > reach) Record().inside = found;
    // Copied after inside is settled, so that the copy carries the final value.
    db_rebar_s stored = Record();  // upwards is elsewhere in a work plane
    productmodel::ToGlobal(stored);
    // The copy is global while Between works in local coordinates, so the points are turned back
    // before each probe.
    const auto concreteBetween = [&](const Vector_c& from, const Vector_c& to) {
        return concrete.Between(geometry::ToLocal(from), geometry::ToLocal(to));
    };
    HookIntoConcrete(stored, concreteBetween);
    CoverLegs(stored, concreteBetween);
    CoverRound(stored, concreteBetween);
    FindSkewEnds(stored, [&](const Vector_c& from, const Vector_c& direction) {
        constexpr double far = 500;
        std::vector<Vector_c> crossings;
        const Vector_c start = geometry::ToLocal(from);
        if (concrete.own) solids::IntersectLine(concrete.own, start, geometry::ToLocal(from + direction * far), crossings, nullptr);
        // Starts at the full reach, so a line without crossings gives 500. Crossings at 120 and
        // 340 give 120.
        double nearest = far;
        for (const Vector_c& crossing : crossings) nearest = std::min(nearest, geometry::Distance(start, crossing));
        return nearest;
    });
    // These are directions, so they are turned but not shifted, as a point would be.
    Record().up = geometry::DirectionToLocal(stored.up);
    Record().startFace = geometry::DirectionToLocal(stored.startFace);
    Record().endFace = geometry::DirectionToLocal(stored.endFace);
}

// Index 0 is the part, and only the first id counts.
int coRebar_c::SetInput(int index, const Ids_t& ids) { return index == 0 && !ids.empty() && SetFather(ids[0]); }
int coRebar_c::SetInput(int index, const std::vector<Vector_c>& points) {
    // Each pick is compared with the last one kept, so a run of equal picks leaves one. Picks that
    // return to an earlier place after another point stay.
    std::vector<Vector_c> apart;  // two picks of one point are one
    for (const Vector_c& point : points)
        if (apart.empty() || geometry::Distance(apart.back(), point) >= 0.01) apart.push_back(point);
    // The first polygon of a strand may be a single point, but a later one is a range and needs
    // two different points.
    const bool isRangeOfStrands = GetKind() == REBAR_STRAND && index > 1;
    return (!isRangeOfStrands || apart.size() > 1) && SetPolygon(index, apart);
}

bool coRebarGroup_c::Accept(coVisitor_c& visitor) { return visitor.VisitRebarGroup(this); }
bool coRebarGroup_c::SetForm(int form) { return set(Record().form, form, form >= 0 && form <= 5); }
int coRebarGroup_c::GetForm() const { return Record().form; }
bool coRebarGroup_c::SetSpacingType(int type) { return set(Record().spacingType, type, type >= 0 && type <= 7); }
int coRebarGroup_c::GetSpacingType() const { return Record().spacingType; }
bool coRebarGroup_c::SetSpacings(const std::vector<double>& spacings) { return set(Record().spacings, spacings, !spacings.empty()); }
std::vector<double> coRebarGroup_c::GetSpacings() const {
    // For type 2 the field holds a number of bars and not distances, so the spacings are derived:
    // 5 bars over 1000 give four of 250. Fewer than 2 bars have no spacing.
    if (GetSpacingType() != 2) return Record().spacings;
    const int count = GetBarCount();  // the number of bars is given: equal spacings
    Vector_c a, b;
    if (count < 2 || !GetDistribution(a, b)) return {};
    return std::vector<double>(count - 1, geometry::Distance(a, b) / (count - 1));
}
// From type 3 on the first value is the spacing aimed at; for the types below, 0 says there is
// none.
double coRebarGroup_c::GetTargetSpacing() const { return GetSpacingType() >= 3 && !Record().spacings.empty() ? Record().spacings[0] : 0; }
bool coRebarGroup_c::SetBarCount(int count) {
    // Call SetSpacingType(2) first, as a count is refused for the other types.
    return set(Record().spacings, std::vector<double>{double(count)}, count > 0 && GetSpacingType() == 2);
}
int coRebarGroup_c::GetBarCount() const {
    if (GetSpacingType() == 2) return Record().spacings.empty() ? 0 : int(Record().spacings[0]);
    // Type 1 lists each gap, so three spacings mean four bars. For the remaining types the bars
    // are made just to be counted, which costs more than reading a field.
    return GetSpacingType() == 1 ? int(Record().spacings.size()) + 1 : int(MakeBars(Record(), true).longitudinal.size());
}
bool coRebarGroup_c::SetExcludeType(int type) { return set(Record().excludeType, type, type >= 1 && type <= 4); }
int coRebarGroup_c::GetExcludeType() const { return Record().excludeType; }

bool coRebarMesh_c::Accept(coVisitor_c& visitor) { return visitor.VisitRebarMesh(this); }
int coRebarMesh_c::GetMeshType() const { return GetKind() == REBAR_MESH_RECTANGLE ? 1 : GetKind() == REBAR_MESH_BENT ? 3 : 2; }
// The menu has its own order: 0, 1 and 2 become mesh types 2, 1 and 3, and anything else 0.
int coRebarMesh_c::MeshTypeOfForm(int menuValue) { return menuValue == 0 ? 2 : menuValue == 1 ? 1 : menuValue == 2 ? 3 : 0; }
bool coRebarMesh_c::SetSpacingType(int type) { return set(Record().spacingType, type, type >= 0 && type <= 8); }
int coRebarMesh_c::GetSpacingType() const { return Record().spacingType; }
bool coRebarMesh_c::SetSpacings(const std::vector<double>& spacings, int direction) {
    // 1 stands for the longitudinal bars and 2 for the cross bars. The getter is less strict and
    // takes any number but 2 as longitudinal.
    if (direction != 1 && direction != 2) return false;
    return set(direction == 1 ? Record().spacings : Record().crossSpacings, spacings, !spacings.empty());
}
std::vector<double> coRebarMesh_c::GetSpacings(int direction) const { return direction == 2 ? Record().crossSpacings : Record().spacings; }
bool coRebarMesh_c::SetOverhangs(double a, double b, double c, double d) {
    return set(Record().overhangs, std::array<double, 4>{a, b, c, d});
}
bool coRebarMesh_c::GetOverhangs(double& a, double& b, double& c, double& d) const {
    // tuple_cat makes a tuple of the array, so that tie can hand out the four values in the order
    // SetOverhangs took them.
    std::tie(a, b, c, d) = std::tuple_cat(Record().overhangs);
    return true;
}
bool coRebarMesh_c::SetSizeTexts(const std::string& longitudinal, const std::string& cross) {
    if (longitudinal.empty() || cross.empty()) return false;
    Record().size = longitudinal;
    Record().crossSize = cross;
    return true;
}
bool coRebarMesh_c::GetSizeTexts(std::string& longitudinal, std::string& cross) const {
    longitudinal = Record().size;
    // An empty cross size means that both directions have the same one.
    cross = Record().crossSize.empty() ? longitudinal : Record().crossSize;
    return true;
}
bool coRebarMesh_c::SetLengths(double longitudinal, double cross) {
    if (longitudinal < 0 || cross < 0) return false;
    Record().length = longitudinal;
    Record().width = cross;
    return true;
}
bool coRebarMesh_c::GetLengths(double& longitudinal, double& cross) const {
    longitudinal = Record().length;
    cross = Record().width;
    return true;
}
bool coRebarMesh_c::SetCatalogName(const std::string& name) { return set(Record().catalogName, name); }
std::string coRebarMesh_c::GetCatalogName() const { return Record().catalogName; }
bool coRebarMesh_c::SetCrossBarLocation(int where) { return set(Record().crossBarLocation, where, where == 0 || where == 1); }
int coRebarMesh_c::GetCrossBarLocation() const { return Record().crossBarLocation; }
bool coRebarMesh_c::SetCutByFatherCuts(int cut) { return set(Record().cutByFatherCuts, cut, cut == 0 || cut == 1); }
int coRebarMesh_c::GetCutByFatherCuts() const { return Record().cutByFatherCuts; }

std::vector<std::vector<Vector_c>> coRebarMesh_c::GetOutlines() const { return {MeshOutline(Record())}; }

int coRebarMesh_c::SetInput(int index, const std::vector<Vector_c>& points) {
    // Two picks of a rectangular mesh are handled here; other input is taken as for any bar.
    if (GetKind() != REBAR_MESH_RECTANGLE || index != 1 || points.size() != 2) return coRebar_c::SetInput(index, points);
    const Vector_c along = points[1] - points[0];
    // Square to the picks and level: picks 3000 apart along x give (0, 3000, 0), the side leading
    // to the third corner.
    Vector_c left = geometry::Cross({0, 0, 1}, along);
    // For upright picks the cross product vanishes, so the side is laid along y with the same
    // length.
    if (geometry::Length(left) < 0.01) left = {0, geometry::Length(along), 0};
    // The first polygon gets three corners, and the two picks themselves become the second.
    return SetPolygon(1, {points[0], points[1], points[1] + left}) && SetPolygon(2, points);
}

bool coRebarStrand_c::Accept(coVisitor_c& visitor) { return visitor.VisitRebarStrand(this); }
bool coRebarStrand_c::SetTension(double tension) { return set(Record().tension, tension); }
double coRebarStrand_c::GetTension() const { return Record().tension; }
// The rows replace the former ones as a whole; an empty list clears them.
bool coRebarStrand_c::SetUnbonding(const std::vector<db_unbonding_s>& rows) { return set(Record().unbonding, rows); }
std::vector<db_unbonding_s> coRebarStrand_c::GetUnbonding() const { return Record().unbonding; }

bool coRebarSplice_c::Accept(coVisitor_c& visitor) { return visitor.VisitRebarSplice(this); }
bool coRebarSplice_c::SetJointType(int type) { return set(Record().jointType, type); }
int coRebarSplice_c::GetJointType() const { return Record().jointType; }
// 0 is allowed, a negative length is not.
bool coRebarSplice_c::SetLapLength(double length) { return set(Record().lapLength, length, length >= 0); }
double coRebarSplice_c::GetLapLength() const { return Record().lapLength; }
bool coRebarSplice_c::SetOffset(double offset) { return set(Record().offset, offset); }
double coRebarSplice_c::GetOffset() const { return Record().offset; }
bool coRebarSplice_c::SetBarPositions(int positions) { return set(Record().barPositions, positions); }
int coRebarSplice_c::GetBarPositions() const { return Record().barPositions; }

int coRebarSplice_c::SetInput(int index, const Ids_t& ids) {
    // Takes exactly one reinforcing bar for each index, 0 for the first and 1 for the second.
    if (index < 0 || index > 1 || ids.size() != 1 || typeOf(ids[0]) != DB_REBAR) return 0;
    // The second bar is tested against the first, so index 0 has to be given before index 1.
    if (index && !CanBeSpliced(Record().first, ids[0])) return 0;
    (index ? Record().second : Record().first) = ids[0];
    return 1;
}
