/*
 * Answers questions about objects of the model: whether two of them clash or come too near, which
 * ones are copies of others at the same place, which lie far away, whether bars can be bent, and
 * whether a command may be done. Clash and distance tests go through askOnce, which keeps answers
 * by the forms of both solids, so that equal pairs are worked out once. The search for duplicates
 * turns records into Places_c and looks these up by coarse cells in a PlaceIndex_c. The bolt
 * extras are shared by a whole clash run and last until FinishClashCheck.
 */
#include "corpa/model/checks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <numbers>
#include <ranges>
#include <tuple>
#include <unordered_map>

#include "corpa/members/seats.h"
#include "corpa/model/compare.h"
#include "corpa/model/hooks.h"
#include "corpa/model/model.h"
#include "corpa/model/round_bodies.h"
#include "corpa/model/rows.h"
#include "corpa/model/same_places.h"
#include "corpa/model/thin_clashes.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/divided_bars.h"
#include "corpa/objects/loaded_points.h"
#include "corpa/objects/mirrored.h"
#include "corpa/objects/place.h"
#include "corpa/objects/ties.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"
#include "corpa/store/as.h"
#include "fundora/common.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/segments.h"
#include "indexa/catalogs.h"
#include "indexa/reinforcement.h"
#include "tables/numbered.h"
#include "voluma/form.h"
#include "voluma/known_answers.h"
#include "voluma/overlap.h"
#include "voluma/query_interface.h"

namespace model {

namespace {

constexpr double sameplace = 1.0;  // mm

BoltExtras_s& boltExtras() {
    static BoltExtras_s extras;
    return extras;
}

// All places of an object, with those of the points that define it, and the texts that tell what it is.
class Places_c : public store::FieldVisitor_i {
public:
    // Visit fills points, hosts and profile through the private overrides below. What follows
    // corrects that by kind, so it has to come after: bolts and loads put other points in place of
    // the visited ones, components replace the profile, and bars and surfaces add their layer to
    // it. The hosts are sorted because Matches compares them in order.
    static Places_c Of(const store::Record_s& record) {
        Places_c places;
        places.id = record.id;
        places.type = record.type;
        const_cast<store::Record_s&>(record).Visit(places);  // reads only
        if (const auto* bolts = store::As<db_bolt_s>(record)) places.points = ofBolts(*bolts);
        if (const auto* part = store::As<db_part_s>(record)) places.aside = asideOf(*part);
        if (const auto* load = store::As<db_load_s>(record)) places.TakeLoad(*load);
        if (const auto* bars = store::As<db_rebar_s>(record)) places.profile += layerOf(*bars);
        if (const auto* surface = store::As<db_surface_s>(record)) places.profile += layerOf(*surface);
        if (const auto* component = dynamic_cast<const db_component_fields_s*>(&record))
            places.profile = tools::FormatText("%d %d", component->joint_no, component->definition);
        std::ranges::sort(places.hosts);
        return places;
    }
    int id = 0, type = 0;
    Ids_t hosts;  // what it cuts, holds, joins or loads. At the same place in another part it does something else
    std::vector<Vector_c> points;
    Vector_c aside;  // from the points of a part to its middle: twin profiles share their points, and so do half rings
    std::string profile;
    std::vector<objects::LoadedPoint_s> sizes;  // of a load, from whichever corner it was drawn

    geometry::Extrema_c Box() const {
        geometry::Extrema_c box;
        for (const Vector_c& p : points) box.Add(p);
        return box;
    }

    // An object without points matches nothing, not even its like. Bolts and loads may have their
    // points in another order. Others need the same order or the exact reverse: A B C matches C B
    // A, but not B C A.
    bool Matches(const Places_c& other) const {
        if (points.empty() || type != other.type || points.size() != other.points.size() || profile != other.profile ||
            hosts != other.hosts)
            return false;
        const auto near = [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) <= sameplace; };
        if (!near(aside, other.aside)) return false;
        if (type == DB_SCREW) return std::ranges::is_permutation(points, other.points, near);
        const auto actAlike = [&near](const objects::LoadedPoint_s& a, const objects::LoadedPoint_s& b) {
            return near(a.at, b.at) && isSameSize(a.force, b.force) && isSameSize(a.moment, b.moment);
        };
        if (!sizes.empty()) return std::ranges::is_permutation(sizes, other.sizes, actAlike);
        return std::ranges::equal(points, other.points, near) ||
               std::equal(points.begin(), points.end(), other.points.rbegin(), near);  // drawn from the other end
    }

private:
    // For a plate this is the way from its contour to the middle of its thickness: from 0 to 20
    // gives 10 along the normal, from -10 to 10 gives nothing. So two plates on either side of one
    // contour stay apart. Items, and parts that can't be placed, answer zero.
    static Vector_c asideOf(const db_part_s& part) {
        if (objects::PlateFrame_s plate; objects::isPlate(part))
            return objects::PlacePlate(part, plate) ? plate.normal * ((plate.from + plate.to) / 2) : Vector_c();
        objects::PartAxes_s axes;
        if (objects::isItem(part) || !objects::PlacePart(part, axes)) return {};
        Vector_c way = (axes.frame.start - axes.a + axes.frame.end - axes.b) / 2;
        // Two half rings between the same ends bulge to opposite sides. The way from the middle of
        // the chord to the curve tells them apart, which the ends alone could not.
        if (part.contour.empty() && part.radius != 0) way += objects::CurvePoints(part, 2)[1] - (axes.a + axes.b) / 2;
        const Vector_c along = geometry::Normalised(axes.b - axes.a);
        // Takes out the share along the part: a way of (3, 4, 0) on a part along x becomes (0, 4,
        // 0). Parts that differ in that share alone still match.
        return way - along * geometry::Dot(way, along);  // wherever its ends are
    }
    // Not the line that they are drawn along: both ends of a brace may have theirs on the same one. Two points show the way of each.
    static std::vector<Vector_c> ofBolts(const db_bolt_s& bolts) {
        // A bolt at height 0 with its axis along z gives the heights -10 and 10. One put in from
        // the other side gives the same two, and Matches takes them in whatever order, so neither
        // the direction nor the order of the bolts counts.
        const Vector_c axis = geometry::TransformDirection(objects::BoltSystem(bolts).toGlobal, {0, 0, 10});
        std::vector<Vector_c> points;
        for (const Vector_c& p : objects::BoltPoints(bolts)) points.insert(points.end(), {p - axis, p + axis});
        return points;
    }
    // The profile gathered by Visit is replaced by the group and the temperatures. A temperature
    // load ends there and keeps its visited points, by which Matches then compares it. For other
    // loads the points become those at which the forces act, so that Box and the index follow them
    // as well.
    void TakeLoad(const db_load_s& load) {  // several may act on one line
        profile = std::to_string(load.loadGroup);
        for (const double change : load.temperatures) profile += tools::FormatText(" %g", change);
        if (load.type == DB_TEMPERATURE_LOAD) return;
        sizes = objects::SizesOfLoad(load);
        points.clear();
        for (const objects::LoadedPoint_s& one : sizes) points.push_back(one.at);
    }
    // The tolerance grows with the values: 1000 and 1000.001 differ by 0.001, which is less than
    // the 0.002 allowed, and count as the same. Two zero vectors have no tolerance at all and
    // match only because of the equals sign.
    static bool isSameSize(const Vector_c& a, const Vector_c& b) {
        return geometry::Distance(a, b) <= 1e-6 * (geometry::Length(a) + geometry::Length(b));
    }
    // Bars, and treatments of a face, are drawn on one line for several layers.
    static std::string layerOf(const db_rebar_s& bars) {
        // Layers are compared as text, and %g writes six significant digits: 1234.567 and 1234.568
        // both become 1234.57 and count as one layer.
        std::string layer = tools::FormatText("%g %g", bars.fromPlaneOffset, bars.secondFromPlaneOffset);
        for (const std::vector<double>* values : {&bars.onPlaneOffsets, &bars.spacings})
            for (const double value : *values) layer += tools::FormatText(" %g", value);
        return layer;
    }
    static std::string layerOf(const db_surface_s& surface) {
        return tools::FormatText("%g %d %g ", surface.thickness, surface.depth, surface.depthOffset) + surface.surfacingName;
    }
    // Objects that differ in texts with other names can still be duplicates. The bar after each
    // value keeps "A" and "BC" from reading like "AB" and "C".
    void Value(std::string_view name, std::string& value) override {
        if (name == "profile" || name == "size" || name == "standard" || name == "file") profile += value + "|";
    }
    // A point counts by where it is, not by its id, since two copies may each have points of their
    // own. A host counts by its id. References that lead nowhere are passed over.
    void Reference(std::string_view name, int32_t& target) override {
        const store::Object_s* row = target ? db().Find(target) : nullptr;
        if (!row) return;
        if (row->type == DB_POINT)
            points.push_back(static_cast<const db_point_s&>(*row->record).p);
        else if (RoleOf(type, name).Has(objects::hanging))
            hosts.push_back(target);
    }
    void References(std::string_view name, std::vector<int32_t>& targets) override {
        if (!RoleOf(type, name).Has(objects::hanging)) return;
        // Points in the list are left out: their ids would make two copies with different points
        // look as if they had different hosts.
        std::ranges::copy_if(targets, std::back_inserter(hosts), [](int target) { return !db().Get<db_point_s>(target); });
    }
    // Directions are no places. Among the points they would pull the box, and with it the anchor
    // in the index, towards the origin.
    void Places(std::string_view, Vector_c* p, size_t count, bool directions) override {
        if (!directions) points.insert(points.end(), p, p + count);
    }
};

using Cell_t = std::array<double, 3>;  // whole numbers
Cell_t cellOf(const Vector_c& p, double size) { return {std::floor(p.x / size), std::floor(p.y / size), std::floor(p.z / size)}; }

// Objects by their place, so that one is compared with few others however many of them overlap.
class PlaceIndex_c {
public:
    void Add(Places_c places) {
        // What has no usable anchor is dropped here without notice, and FindMatch answers 0 for
        // it, so callers needn't sort such objects out first.
        if (Vector_c at; findAnchor(places, at)) cells[cellOf(at, cellSize)].push_back(std::move(places));
    }

    int FindMatch(const Places_c& places) const {  // 0: none
        Vector_c at;
        if (!findAnchor(places, at)) return 0;
        const Vector_c reach{sameplace, sameplace, sameplace};
        // The search reaches 1 mm to both sides and a cell is 4 mm wide, so it meets at most two
        // cells on an axis and eight in all. At x = 4.5 it goes from 3.5 to 5.5 and meets the
        // cells 0 and 1; at x = 6 it stays in cell 1.
        const Cell_t low = cellOf(at - reach, cellSize), high = cellOf(at + reach, cellSize);
        for (int corner = 0; corner < 8; ++corner) {
            Cell_t cell = low;
            bool isKnown = false;
            for (size_t axis = 0; axis < 3; ++axis)
                if (corner & (4 >> axis)) {
                    // Where low and high are the same on an axis, the corner with high there would
                    // be a cell that was searched before, so it is left out.
                    isKnown |= low[axis] == high[axis];
                    cell[axis] = high[axis];
                }
            const auto found = isKnown ? cells.end() : cells.find(cell);
            if (found == cells.end()) continue;
            for (const Places_c& other : found->second | std::views::reverse)  // a copy is most like the one before it
                if (places.Matches(other)) return other.id;
        }
        return 0;
    }

private:
    static constexpr double cellSize = 4 * sameplace;

    // Objects that match have it at the same place. Not the middle: that is common to all copies that were turned about it.
    static bool findAnchor(const Places_c& places, Vector_c& at) {
        const geometry::Extrema_c box = places.Box();
        // If the ends of the box are each off by up to 1 mm on an axis, this mixture is off by no
        // more than 0.25 + 0.75 = 1 mm. FindMatch relies on that for its reach: with weights that
        // add up to more, it could miss a match in the next cell.
        at = box.min * 0.25 + box.max * 0.75;
        return !box.IsEmpty() && std::isfinite(at.x + at.y + at.z);
    }
    struct Hash_s {
        size_t operator()(const Cell_t& cell) const {
            size_t hash = 0;
            for (const double one : cell) hash = hash * 1'000'003 + std::hash<double>()(one);
            return hash;
        }
    };

    std::unordered_map<Cell_t, std::vector<Places_c>, Hash_s> cells;
};

// What else lies near the objects, ascending. Those of about one size at about one place share a search, and so do all in a bay of many.
Ids_t neighboursOf(const std::vector<Places_c>& objects, const Ids_t& own) {
    constexpr size_t many = 1000;
    constexpr double bay = 16'384;
    const double least = objects.size() > many ? bay : 0;
    std::map<std::pair<double, Cell_t>, geometry::Extrema_c> areas;
    for (const Places_c& places : objects) {
        if (CancellableChange_c::IsCancelled()) return {};
        geometry::Extrema_c box = places.Box();
        if (geometry::Extrema_c body; Model_i::Get()->GetExtrema(places.id, 3, body)) box.Add(body);  // it may lie beside its points
        box.Grow(sameplace);
        // The diagonal is rounded up to a power of two, so that boxes of similar size fall under
        // one key: 5000 mm and 8000 mm both give 8192. Those whose lower corners share a cell of
        // that size are joined into one area. With more than 1000 objects no size is below the
        // bay, which keeps the number of searches down.
        const double size = std::max(std::exp2(std::ceil(std::log2(geometry::Distance(box.min, box.max)))), least);
        if (std::isfinite(size)) areas[{size, cellOf(box.min, size)}].Add(box);
    }
    // Insert tells whether the number is new. Putting in the own objects first keeps them out of
    // the answer, and an object found in two areas is listed once.
    tables::Numbers_c known;
    for (const int id : own) known.Insert(id);
    Ids_t neighbours;
    for (const geometry::Extrema_c& area : areas | std::views::values)
        std::ranges::copy_if(Model_i::Get()->ObjectsInBox(area), std::back_inserter(neighbours), [&](int id) { return known.Insert(id); });
    std::ranges::sort(neighbours);
    return neighbours;
}

// Looks one way only: whether the record of a names b. Callers that want both directions ask
// twice.
bool refersTo(int a, int b) {
    const store::Object_s* row = db().Find(a);
    if (!row) return false;
    const Ids_t ids = referencesOf(*row->record);
    return std::ranges::find(ids, b) != ids.end();
}

bool isPoured(int part) {  // not a leaf of insulation, which stands among the concrete
    const auto* record = db().Get<db_part_s>(part);
    int type = 0;
    return record && ::catalogs::MaterialCatalog_i::Get()->GetMaterialType(record->material, type) && type == 2;
}

// Ties go through insulation from one leaf to the other. What lies in it has missed its concrete.
bool goesThrough(int id, int leaf) {
    // Both solids are measured in the system of the leaf, and its thinnest direction counts. In a
    // leaf of 6000 x 3000 x 80 that is z: a tie from -50 to 130 goes through, a bar from 10 to 70
    // does not. One that ends flush with a face doesn't either, as both ends must stand out.
    geoTransformation_t system;
    const solids::Solid_t first = solids::GetQueryInterface()->sol_create(id), second = solids::GetQueryInterface()->sol_create(leaf);
    if (!first || !second || !objects::FrameOf(leaf, system)) return false;
    geometry::Extrema_c own, other;
    for (const Vector_c& p : first->vertices) own.Add(geometry::TransformPoint(system.toLocal, p));
    for (const Vector_c& p : second->vertices) other.Add(geometry::TransformPoint(system.toLocal, p));
    const Vector_c size = other.max - other.min;
    const auto across = size.x < std::min(size.y, size.z) ? &Vector_c::x : size.y < size.z ? &Vector_c::y : &Vector_c::z;
    return own.min.*across < other.min.*across && own.max.*across > other.max.*across;
}

// Embeds, their bolts and the bars of another part of the same cast unit: the concrete is poured about them.
bool isCastInto(int id, int concrete) {
    Model_i* const library = Model_i::Get();
    if (!library->IsConcrete(concrete) || library->IsConcrete(id)) return false;
    const auto* bar = db().Get<db_rebar_s>(id);
    const auto* bolt = db().Get<db_bolt_s>(id);
    // A bar or a bolt is judged by the parts it belongs to, other things by themselves. If one of
    // these owners is the concrete itself, the answer is false, and IsClashExempt decides by its
    // other tests.
    const Ids_t owners = bar ? Ids_t{bar->part} : bolt ? Ids_t(bolt->parts.begin(), bolt->parts.end()) : Ids_t{id};
    const auto unitOf = [library](int part) { return library->GetAssemblyService()->GetTopAssembly(part); };
    const int unit = unitOf(concrete);
    const auto isBeside = [&](int owner) { return owner != concrete && unitOf(owner) == unit; };
    // A top assembly of 0 joins nothing, and an empty list of owners would pass all_of, so both
    // are ruled out first. goesThrough has to make two solids and is asked last.
    return unit && !owners.empty() && std::ranges::all_of(owners, isBeside) && (isPoured(concrete) || goesThrough(id, concrete));
}

// A usualBend above zero marks a piece of a bend, and standInEachOther grants it more room. The
// box has the radius added, so boxes that don't overlap rule out contact.
struct Leg_s {  // of a bar, or a piece of its bend
    Vector_c from, to;
    double radius;
    double usualBend = 0;  // the inner radius of one there, as links have it
    geometry::Extrema_c box{};
};

// The catalog is asked for the bend of links, whatever the bar itself is used as. Without an entry
// it is twice the diameter: 24 for a bar of 12.
double usualBendOf(const db_rebar_s& bars) {
    constexpr int ofLinks = 2;
    ::catalogs::RebarCatalog_i* const catalog = ::catalogs::GetRebarCatalog();
    const ::catalogs::Rebar_s* const known = catalog ? catalog->Find(bars.grade, bars.size, ofLinks) : nullptr;
    return known && known->bendingRadius > 0 ? known->bendingRadius : 2 * objects::BarDiameter(bars.grade, bars.size);
}

enum Line_e { WITH_SHARP_CORNERS, AS_BENT };
std::vector<Leg_s> legsOf(const db_rebar_s& bars, Line_e line) {
    constexpr double exact = 0.1;
    std::vector<Leg_s> legs;
    const objects::Bars_s made = objects::MakeBars(bars);
    const double usualBend = usualBendOf(bars);
    for (const std::vector<reinforcement::Bar_s>* layer : {&made.longitudinal, &made.cross})
        for (const reinforcement::Bar_s& bar : *layer) {
            const std::vector<Vector_c> points = line == AS_BENT ? reinforcement::CentreLine(bar, exact) : bar.points;
            // A piece belongs to a bend if its middle is at least 0.1 away from every straight leg
            // of the drawn line. Pieces at the very start of an arc, still closer than that, count
            // as straight.
            const auto isInBend = [&bar](const Vector_c& p) {
                for (size_t i = 1; i < bar.points.size(); ++i)
                    if (geometry::DistanceToSegment(p, bar.points[i - 1], bar.points[i]) < exact) return false;
                return true;
            };
            for (size_t i = 1; i < points.size(); ++i) {
                const bool isBend = line == AS_BENT && isInBend((points[i - 1] + points[i]) / 2);
                Leg_s& leg = legs.emplace_back(points[i - 1], points[i], bar.diameter / 2, isBend ? usualBend : 0);
                leg.box.Add(leg.from);
                leg.box.Add(leg.to);
                leg.box.Grow(leg.radius);
            }
        }
    return legs;
}

// A bar that is tied into a bend lies against both legs. The bend cuts that corner by some millimetres, and nothing is in the way. Where
// it is wider than those of links, the bar has to go inwards.
bool standInEachOther(const Leg_s& leg, const Leg_s& other) {
    // A bar of radius 8 in a bend of inner radius 24 may come (24 - 8) * 0.414 + 1 = 7.6 closer
    // than the two radii. With a link of radius 6, the centre lines clash below 14 - 7.6 = 6.4;
    // between straight legs they do so below 13.95. A bar thicker than the bend gets the rounding
    // of 1 alone.
    constexpr double touch = 0.05, rounding = 1;
    const auto tied = [](const Leg_s& link, const Leg_s& bar) {
        return link.usualBend > 0 ? std::max(link.usualBend - bar.radius, 0.0) * (std::numbers::sqrt2 - 1) + rounding : touch;
    };
    return leg.box.Overlaps(other.box) && leg.radius + other.radius - std::max(tied(leg, other), tied(other, leg)) >
                                              geometry::DistanceOfSegments(leg.from, leg.to, other.from, other.to);
}

// True as well if the bars meet nowhere; what counts is that no legs stand in each other, neither
// with sharp corners nor as bent. The sharp line shows bars that run through the legs, the bent
// one those that stand in an arc beyond what is granted. Objects that are not both bars answer
// false and go on to the test of solids.
bool meetOnlyInBends(int a, int b) {
    const auto *first = db().Get<db_rebar_s>(a), *second = db().Get<db_rebar_s>(b);
    if (!first || !second) return false;
    return std::ranges::none_of(std::array{WITH_SHARP_CORNERS, AS_BENT}, [&](Line_e line) {
        const std::vector<Leg_s> legs = legsOf(*first, line);
        std::vector<Leg_s> others = legsOf(*second, line);
        geometry::Extrema_c box;
        for (const Leg_s& leg : legs) box.Add(leg.box);
        // Legs that lie outside the box of the first bar group can't touch it. Dropping them keeps
        // the comparison of pairs small for large groups.
        std::erase_if(others, [&](const Leg_s& other) { return !other.box.Overlaps(box); });
        return std::ranges::any_of(legs, [&](const Leg_s& leg) {
            return std::ranges::any_of(others, [&](const Leg_s& other) { return standInEachOther(leg, other); });
        });
    });
}

// Without a tolerance this asks for a clash, with one for a distance as well. A bar with 30 mm to
// the surface of its own part passes a tolerance of 25, one with 20 mm does not. If a solid can't
// be made the answer is false.
bool areTooNear(int rebar, int other, double tolerance) {
    if (tolerance <= 0 && meetOnlyInBends(rebar, other)) return false;  // or nowhere, as most do
    const solids::Solid_t first = solids::GetQueryInterface()->sol_create(rebar), second = solids::GetQueryInterface()->sol_create(other);
    if (!first || !second) return false;
    const int relation = solids::TestOverlap(first, second);
    if (relation == solids::SolidsOverlap) return true;
    // In its part it is as near to the surface as it has cover; a bar in another one is not covered by that.
    const bool isInside = relation == solids::FirstInside || relation == solids::SecondInside;
    if (isInside && (tolerance <= 0 || Model_i::Get()->dbGetObjectType(other) == DB_REBAR)) return true;
    return tolerance > 0 && solids::SurfaceDistance(first, second) < tolerance;
}

// The verdict depends on more than the forms, so both types and the tolerance are part of the key.
// If one of the objects has no form, the question is worked out anew and its answer isn't kept.
int askOnce(int a, int b, int accuracy, double tolerance, const std::function<int()>& ask) {
    using Question_t = std::tuple<solids::Pair_s, int, int, double>;  // with the types of both
    static solids::KnownAnswers_c<Question_t, int> known;
    const solids::Form_s first = solids::FormOfObject(a, accuracy), second = solids::FormOfObject(b, accuracy);
    if (!first || !second) return ask();
    const Question_t question{solids::PairOf(first, second), db().Find(a)->type, db().Find(b)->type, tolerance};
    return known.AskOnce(question, ask);
}

}  // namespace

// ---- Clashes

namespace {

// Such parts are tested with fine arcs, and collisionOf lets a thin common sheet at the saddle
// pass as a touch.
bool isCutByRound(int part) {  // as a saddle, which lies on the round part and not on its chords
    return std::ranges::any_of(db().Referrers(part, DB_ANTIMATERIAL), [](int id) {
        const auto* cutter = db().Get<db_part_s>(id);
        return cutter && isRoundProfile(cutter->profile);
    });
}

bool isSheet(const solids::Solid_t& solid, double thickness) {  // which goes through others with all of its thickness
    const solids::Mass_s mass = solids::GetMass(solid);
    return 2 * mass.volume < thickness * mass.area;
}

enum Told_e { ALSO_TOUCHES, OVERLAPS, CLASHES };  // the last ones without those by rounding

int collisionOf(int a, int b, bool exact, int solidOptions, Told_e told) {
    // Zero for the options keeps the mode in force. The mode is set before askOnce, because the
    // forms that make up the key are taken there, and it lasts until the answer is there.
    const solids::SolidMode mode(solidOptions ? static_cast<unsigned>(solidOptions) : solids::GetSolidMode());
    const bool isSaddled = isCutByRound(a) || isCutByRound(b);
    const int accuracy = exact || isSaddled ? -1 : 0;  // -1: with fine arcs
    // Told becomes -1, -2 or -3 in place of a tolerance. TestDistance hands over nothing below
    // zero, so the answers of both kinds can't be mixed up in the shared store of answers.
    return askOnce(a, b, accuracy, -1 - told, [&] {
        const auto solidOf = [](int id, int fineness) { return solids::GetQueryInterface()->sol_create(id, fineness); };
        const solids::Solid_t first = solidOf(a, accuracy), second = solidOf(b, accuracy);
        if (!first || !second) return int(UNKNOWN_SOLID);
        solids::Overlap_s common;
        const int relation = told == ALSO_TOUCHES ? solids::TestSolids(first, second) : solids::TestOverlap(first, second, common);
        if (relation != solids::SolidsOverlap) return relation;
        const auto haveOnlySheetsInCommon = [&](double thickness, int fineness) {
            // After TestOverlap the pieces may be known already, and then they are used as they
            // are. They are looked for here only if there are none, which is so after TestSolids.
            if (common.pieces.empty() && !solids::FindOverlap(solidOf(a, fineness), solidOf(b, fineness), common)) return false;
            const auto isThin = [thickness](const auto& piece) { return piece.width < thickness; };
            return common.relation == solids::SolidsOverlap && std::ranges::all_of(common.pieces, isThin);
        };
        // Turned about the round part, as the treads of a spiral stair, its copies don't have their chords where that has its own.
        constexpr double ofFineChords = 0.2, byRounding = 1;
        // A common piece 0.5 wide between two thick parts is a touch for CLASHES, but an overlap
        // for OVERLAPS unless one of them is saddled. Sheets are excepted, since whatever goes
        // right through one has only a thin piece in common with it and would be missed.
        const bool mayBeRounded = told == CLASHES && !isSheet(first, byRounding) && !isSheet(second, byRounding);
        const bool onlyTouch =
            (isSaddled && haveOnlySheetsInCommon(ofFineChords, accuracy)) || (mayBeRounded && haveOnlySheetsInCommon(byRounding, 0));
        return onlyTouch ? int(TOUCHING) : relation;
    });
}

// An answer other than APART from the quick test says nothing yet, because the common piece may
// lie where a hole will be. Then the full test with holes decides.
int collisionWithoutTouches(int a, int b, bool exact, int solidOptions, Told_e told) {
    const unsigned mode = solidOptions ? unsigned(solidOptions) : solids::GetSolidMode(),
                   withoutHoles = mode & ~unsigned(solids::ModeBoltHoles);
    // Who keeps apart from a part without its holes does so from one with them, and many take long to make.
    const bool mayTakeLong = mode != withoutHoles && (objects::HasManyBolts(a) || objects::HasManyBolts(b));
    if (mayTakeLong && collisionOf(a, b, exact, int(withoutHoles), OVERLAPS) == APART) return APART;
    return collisionOf(a, b, exact, int(mode), told);
}

}  // namespace

int ModelChecks_i::TestCollision(int a, int b, bool exact, int solidOptions) {
    return collisionOf(a, b, exact, solidOptions, ALSO_TOUCHES);
}
int FindCollision(int a, int b, bool exact, int solidOptions) { return collisionWithoutTouches(a, b, exact, solidOptions, OVERLAPS); }
int FindClash(int a, int b, bool exact, int solidOptions) {
    // Cuts have the record of a part too, so the type is asked as well. If one of the two is
    // something else, the finer rule for rounding isn't used.
    const auto isPart = [](int id) { return db().Get<db_part_s>(id) && db().Find(id)->type == DB_PART; };
    return collisionWithoutTouches(a, b, exact, solidOptions, isPart(a) && isPart(b) ? CLASHES : OVERLAPS);
}

// The pair may come in either order, so the tests that look one way are made both ways. A splice,
// or a bolt group of nested purlins, names both objects, and one look from the first is enough.
bool ModelChecks_i::IsClashExempt(int a, int b) {
    // Whether bolts are tested against the parts that they join is the user's choice, which the caller applies.
    const auto belongs = [](int one, int other) {
        const store::Object_s* row = db().Find(one);
        return row && (row->father == other || (row->type != DB_SCREW && refersTo(one, other)));
    };
    const auto isAnchorIn = [](int bolt, int concrete) {
        const auto* anchors = db().Get<db_bolt_s>(bolt);
        return anchors && objects::AreAnchors(*anchors) && isPoured(concrete);
    };
    const auto areSpliced = [](int one, int other) {  // lapped bars are tied to each other
        return std::ranges::any_of(db().Referrers(one, DB_REBAR_SPLICE), [other](int splice) { return refersTo(splice, other); });
    };
    const auto areLappedMeshes = [](int one, int other) {
        const auto *mesh = db().Get<db_rebar_s>(one), *next = db().Get<db_rebar_s>(other);
        return mesh && next && objects::IsMesh(*mesh) && objects::AreDividedFromOne(one, other);
    };
    const auto areBoltedNested = [](int one, int other) {  // purlins that lap
        return std::ranges::any_of(db().Referrers(one, DB_SCREW), [other](int bolts) { return refersTo(bolts, other); }) &&
               objects::AreNested(one, other);
    };
    const bool isInCoat = objects::IsCoat(a) || objects::IsCoat(b);  // bolts and posts stand in it everywhere
    return a == b || isInCoat || areSpliced(a, b) || areLappedMeshes(a, b) || areBoltedNested(a, b) || belongs(a, b) || belongs(b, a) ||
           isAnchorIn(a, b) || isAnchorIn(b, a) || isCastInto(a, b) || isCastInto(b, a);
}
// Tolerances below zero are kept under 0, as areTooNear treats them alike.
bool ModelChecks_i::TestDistance(int rebar, int other, int, double tolerance) {
    return askOnce(rebar, other, 0, std::max(tolerance, 0.0), [&] { return int(areTooNear(rebar, other, tolerance)); });
}
// Zero stands for an extra that is switched off. The values stay for later tests until they are
// set again or FinishClashCheck clears them, so one run doesn't leave them to the next.
void ModelChecks_i::SetBoltExtras(bool diameter, double diameterValue, bool length, double lengthValue) {
    boltExtras() = {diameter ? diameterValue : 0, length ? lengthValue : 0};
}
BoltExtras_s ModelChecks_i::GetBoltExtras() { return boltExtras(); }
void ModelChecks_i::FinishClashCheck() { boltExtras() = {}; }

bool ModelChecks_i::GetRequiredCover(int id, double cover[6]) {
    const auto* part = db().Get<db_part_s>(id);
    if (!part) return false;
    std::ranges::copy(part->cover, cover);
    return true;
}

// ---- Duplicates and outliers

bool ModelChecks_i::FindDuplicates(std::span<const int> objects, int, Ids_t& remove, Ids_t& keep) {
    remove.clear();
    keep.clear();
    // Sorted, so that the lowest id of several copies comes first and stays. An id given twice
    // would otherwise find itself in the index and be removed as its own copy.
    Ids_t own(objects.begin(), objects.end());
    std::ranges::sort(own);
    own.erase(std::ranges::unique(own).begin(), own.end());
    std::vector<Places_c> placed;
    std::set<int> types;
    size_t seen = 0;
    // Two loops below go over the objects once each, hence twice their number as the whole.
    const auto isCancelled = [&] { return CancellableChange_c::IsCancelled(++seen, 2 * own.size()); };
    for (const int id : own) {
        if (isCancelled()) return false;
        const store::Object_s* row = db().Find(id);
        if (!row || row->type == DB_POINT || row->type == DB_ASSEMBLY) continue;
        if (Places_c places = Places_c::Of(*row->record); !places.points.empty()) placed.push_back(std::move(places));
        types.insert(row->type);
    }
    // Say that part 20 is a copy of part 10, and both have the same cut. Part 20 is found first
    // and noted with its original. The cut of 20 then gets 10 as its host, matches the cut of 10
    // and goes too. In the other order the hosts would differ and that cut would stay. The stable
    // partition keeps the ids ascending within both groups.
    std::ranges::stable_partition(placed, [](const Places_c& places) { return places.hosts.empty(); });  // parts before their cuts
    std::map<int, int> originals;
    PlaceIndex_c staying;
    // Neighbours that were not chosen go into the index before the loop, so a chosen object gives
    // way to them and they are not removed themselves. Types that don't occur among the chosen
    // can't match and are left out.
    for (const int id : neighboursOf(placed, own))
        if (const store::Object_s* row = db().Find(id); row && types.contains(row->type)) staying.Add(Places_c::Of(*row->record));
    for (Places_c& places : placed) {  // of two new ones the later goes
        if (isCancelled()) return false;
        for (int& host : places.hosts)
            if (const auto found = originals.find(host); found != originals.end()) host = found->second;
        // An exchanged host may stand at the wrong place now, and Matches compares the lists in
        // order.
        std::ranges::sort(places.hosts);
        if (const int original = staying.FindMatch(places)) {
            // What is removed doesn't enter the index. An original is therefore an object that
            // stays, and no chain of originals has to be followed.
            originals[places.id] = original;
            remove.push_back(places.id);
            keep.push_back(original);
        } else {
            staying.Add(std::move(places));
        }
    }
    // The entries of remove and keep belong together by position. False means that nothing was
    // found or that it was cancelled; after a cancel the lists may hold some pairs already.
    return !remove.empty();
}

// Maps ids from `objects` to their match in `others`. Several objects may get the same twin, since
// a match isn't taken out of the index. The ids have to exist in the current store, as their
// records are read without a test.
std::map<int, int> TwinsAmong(std::span<const int> objects, std::span<const int> others) {
    const auto placesOf = [](int id) {
        const std::shared_ptr<const store::Record_s> record = db().Find(id)->record;
        const auto* const component = dynamic_cast<const db_component_fields_s*>(record.get());
        if (!component || !component->main) return Places_c::Of(*record);
        // The clone is placed anew from the parts as they are now, and the stored record keeps its
        // old place. A component without a main part is compared as it was stored.
        const std::shared_ptr<store::Record_s> placed = record->Clone();  // its parts may have moved since it was built
        objects::PlaceComponent(dynamic_cast<db_component_fields_s&>(*placed), objects::MirroredSides(db(), id));
        return Places_c::Of(*placed);
    };
    PlaceIndex_c there;
    for (const int id : others) there.Add(placesOf(id));
    std::map<int, int> twins;
    for (const int id : objects)
        if (const int twin = there.FindMatch(placesOf(id))) twins[id] = twin;
    return twins;
}

bool ModelChecks_i::WriteDistantObjects(const std::string& file) {
    constexpr double usual = 1e7;  // 10 km
    // A positive option replaces the 10 km; without options, or with zero or less, these hold.
    const int told = options::Instance() ? options::Instance()->GetInt("QZ_DISTANT_OBJECT_FINDER_TOLERANCE") : 0;
    const double far = told > 0 ? told : usual;
    std::vector<std::pair<int, Vector_c>> places;
    for (const int id : db().Ids()) {
        const store::Object_s* row = db().Find(id);
        if (!Model_i::Get()->KindHasPhase(row->type)) continue;
        if (const Places_c all = Places_c::Of(*row->record); !all.points.empty()) places.emplace_back(id, all.points.front());
    }
    if (places.size() < 2) return false;
    Vector_c middle;  // by the middle value of each axis, which a few outliers do not move
    // For the x values 0, 10, 20 and a stray one at 1e9 the middle is 20, whereas the mean would
    // be about 250 million, and then the good ones would be far from it too.
    for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        const auto half = places.begin() + static_cast<ptrdiff_t>(places.size() / 2);
        std::nth_element(places.begin(), half, places.end(), [&](const auto& a, const auto& b) { return a.second.*axis < b.second.*axis; });
        middle.*axis = half->second.*axis;
    }
    std::map<int, Vector_c> distant;
    // nth_element has shuffled the places, and the map brings them back into the order of their
    // ids for the text.
    for (const auto& [id, p] : places)
        if (geometry::Distance(p, middle) > far) distant.emplace(id, p);
    // False here means that nothing is distant, and no file is written then.
    if (distant.empty()) return false;
    std::string text;
    for (const auto& [id, p] : distant) text += Model_i::Get()->GetIdentificationText(id) + "\n";
    return tools::SaveFile(file, text);
}

// Pairs objects one to one by the text of their content. For A, A, B against A, B, B it finds two
// pairs and leaves the second A unmatched. The B left over in the target isn't reported.
bool ModelChecks_i::MatchContent(std::span<const int> source, std::span<const int> target, ContentMatch_s& match) {
    match = {};
    const numbering::Settings_s settings;
    Comparer_c comparer(settings);
    std::multimap<std::string, int> there;
    for (const int id : target) there.emplace(comparer.MemberText(id), id);
    for (const int id : source) {
        if (const auto found = there.find(comparer.MemberText(id)); found != there.end()) {
            match.pairs.emplace_back(id, found->second);
            // A target that has been used is taken out, so that a second source of the same
            // content needs another one.
            there.erase(found);
        } else {
            match.unmatched.push_back(id);
        }
    }
    return !match.pairs.empty();
}

// A model without bars counts as valid.
bool ModelChecks_i::AreRebarsValid() {
    return std::ranges::all_of(db().Ids(DB_REBAR), [this](int id) { return IsRebarValid(id); });
}
bool ModelChecks_i::IsRebarValid(int id) {
    const auto* bar = db().Get<db_rebar_s>(id);
    if (!bar || bar->polygons.empty()) return false;
    const std::vector<Vector_c>& points = bar->polygons.front().points;
    if (points.size() < 2 && bar->kind != REBAR_STRAND) return false;  // of strands each is a point
    // Points less than 0.01 apart would give a leg without a usable direction, so they are refused
    // before a bar is made of them.
    for (size_t i = 1; i < points.size(); ++i)
        if (geometry::Distance(points[i - 1], points[i]) < 0.01) return false;
    // Kinds 0 and 1 go on to the check of their bends, which needs the diameter and the radii.
    if (bar->kind > 1) return true;  // these have no bends between their points
    const double diameter = objects::BarDiameter(bar->grade, bar->size);
    return reinforcement::Check(reinforcement::MakeBar(points, bar->bendingRadii, diameter)) == reinforcement::BarFine;
}

}  // namespace model

// ---- May the command be done?

namespace {

// A reference with just a Title and a Code answers false; one further name outside the list is
// enough for true. Validate uses that to tell the two reasons for deleting references apart.
bool hasUsersAttributes(const model::store::Object_s& reference) {  // besides those that inserting it writes
    static constexpr std::string_view own[] = {"Author",          "Code",  "DateAndTime",    "Group", "RevisionPhase",
                                               "RevisionVersion", "Title", "ref_description"};
    return reference.attributes && std::ranges::any_of(*reference.attributes, [](const auto& attribute) {
               return !std::ranges::count(own, std::string_view(attribute.first.Text()));
           });
}

}  // namespace

// What CreateInstance gives belongs to the caller and goes back through DeleteInstance, so that
// new and delete stay in one place.
funCommandValidator_c* funCommandValidator_c::CreateInstance() { return new funCommandValidator_c; }
void funCommandValidator_c::DeleteInstance(funCommandValidator_c* validator) { delete validator; }

void funCommandValidator_c::Validate(std::span<const int> objects, int operation, int& code, std::set<int>& reasons) {
    // Both enums leave as plain numbers by their order. A new value in the middle would change the
    // meaning of those after it for the callers.
    enum Reason_e { DO_NOT_SPLIT, BAR, PART, PLATE, GRIDS, REFERENCES_WITH_ATTRIBUTES, REFERENCES, POURS };
    enum Code_e { ALLOWED, REFUSED, POUR_OBJECTS, TAPERED_GROUP, BAR_GEOMETRY, BAR_OF_COMPONENT };
    code = ALLOWED;
    // The first refusal stays: a tapered bar of a component, split outside an edit context,
    // answers BAR_OF_COMPONENT and not TAPERED_GROUP. The reasons, on the other hand, are gathered
    // from the objects one after the other, and the set isn't emptied first.
    const auto refuse = [&](int why) { code = code == ALLOWED ? why : code; };
    const bool editing = model::Model_i::Get()->GetEditContext() != 0;
    // Ids that are not found don't count against this, and neither does an empty selection. One
    // object of another type is enough to keep GRIDS out of the reasons.
    const bool areOnlyGrids = std::ranges::all_of(objects, [](int id) {  // they stay when other objects go
        const model::store::Object_s* row = model::db().Find(id);
        return !row || row->type == DB_RASTER;
    });
    for (const int id : objects) {
        const model::store::Object_s* row = model::db().Find(id);
        if (!row) continue;
        if (row->type == DB_POUR_OBJECT) {
            refuse(POUR_OBJECTS);
            if (operation == DELETE_OBJECTS || operation == COPY_MOVE) reasons.insert(POURS);
            // Pour objects get none of the reasons for splitting below; if nothing else is chosen,
            // the last line of the method adds it.
            continue;
        }
        const auto* bar = model::recordOf<db_rebar_s>(row);
        if (operation == DELETE_OBJECTS) {
            if (areOnlyGrids) reasons.insert(GRIDS);
            const auto* reference = model::recordOf<db_reference_s>(row);
            if (reference && reference->kind == 2) reasons.insert(hasUsersAttributes(*row) ? REFERENCES_WITH_ATTRIBUTES : REFERENCES);
        }
        if ((operation == SPLIT || operation == COMBINE) && bar) {
            if (row->father && !editing) refuse(BAR_OF_COMPONENT);
            if (bar->form == 1 || bar->form == 2 || bar->form == 3) refuse(TAPERED_GROUP);
            if (bar->kind != 0 && bar->kind != 1) refuse(BAR_GEOMETRY);  // strands, curved bars and meshes
        }
        if (operation != SPLIT) continue;
        const auto* part = model::recordOf<db_part_s>(row);
        // Only the last digit of the kind counts here: 2 and 12 are both handled as a plate. What
        // isn't a part gets -1, which fits none of the cases.
        const int geometry = part ? part->kind % 10 : -1;
        // The code belongs to the whole selection. Once an object is refused, that one and those
        // after it add DO_NOT_SPLIT, while reasons from earlier ones stay in the set.
        reasons.insert(code != ALLOWED                                   ? DO_NOT_SPLIT
                       : bar                                             ? BAR
                       : row->type != DB_PART                            ? DO_NOT_SPLIT
                       : geometry == 2                                   ? PLATE
                       : geometry == 0 || geometry == 3 || geometry == 4 ? PART
                                                                         : DO_NOT_SPLIT);
    }
    // Reached with no reason when the selection is empty, or when it holds nothing but pour
    // objects and ids that are not found. A split then still gets an answer.
    if (operation == SPLIT && reasons.empty()) reasons.insert(DO_NOT_SPLIT);
}
