/*
 * Turns stored groups of bolts into places, sizes and lengths, and finds out which parts each bolt
 * goes through. Texts of distances become positions, and positions such texts again. Lines along
 * the group's z axis are cut with the bodies of the parts, which gives a stack for each bolt; its
 * grip and the catalogue then give length, head, washers and nuts. Distances along a bolt are
 * measured from its place, positive towards the head. Stacks and sizes are kept in static tables,
 * whose keys have to hold everything that the results depend on.
 */
#include "corpa/objects/bolts.h"

#include <xxhash.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <tuple>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/place.h"
#include "corpa/objects/reach.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/solid_source.h"
#include "fundora/common.h"
#include "fundora/conversion.h"
#include "geometry/current_system.h"
#include "indexa/bolts.h"
#include "tables/numbered.h"
#include "voluma/form.h"
#include "voluma/query_interface.h"

namespace model {

using namespace objects;

namespace objects {

namespace {

// Without bolt holes: a line along the axis of a bolt would otherwise run through the hole that
// this bolt has drilled, and miss the part.
constexpr unsigned BodyMode = solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts;

// Blank text is readable and gives no distances. An empty answer alone doesn't tell that from a
// text that can't be parsed, so callers have to look at `readable`.
std::vector<double> distancesOf(const std::string& text, bool& readable) {
    std::vector<double> values;
    readable = text.find_first_not_of(" \t") == std::string::npos || Model_i::Get()->ParseList(text, values);
    return values;
}

// Adds up the distances: 70, 70 and 0, 70, 70 both give the places 0, 70 and 140. An empty list
// gives the one place 0, so that an array has at least one row and one column.
std::vector<double> along(std::vector<double> distances) {  // a first distance of 0 is the first bolt itself
    if (!distances.empty() && std::abs(distances.front()) < 0.001) distances.erase(distances.begin());
    std::vector<double> at = {0};
    for (const double distance : distances) at.push_back(at.back() + distance);
    return at;
}

// Values less than 0.01 from one already taken are dropped, so that noise in the coordinates makes
// no rows or columns of its own.
std::vector<double> different(const std::vector<Vector_c>& points, double Vector_c::*axis) {
    std::vector<double> values;
    for (const Vector_c& p : points)
        if (std::ranges::none_of(values, [&](double v) { return std::abs(v - p.*axis) < 0.01; })) values.push_back(p.*axis);
    std::ranges::sort(values);
    return values;
}

// The reverse of along(): places 0, 70 and 140 give the distances 70 and 70. A single place gives
// "0", which along() reads as one bolt.
std::string distancesBetween(const std::vector<double>& at) {
    if (at.size() < 2) return "0";
    std::vector<double> distances;
    for (size_t i = 1; i < at.size(); ++i) distances.push_back(at[i] - at[i - 1]);
    return Model_i::Get()->FormatList(distances);
}

// Like parts may share one body, so this comes with the offset from there to the part itself.
// Callers subtract that offset from a point before they cut the body with a line through it.
solids::Like_s bodyOf(int part) {
    const solids::SolidMode mode(BodyMode);
    const solids::AsBuilt_c asBuilt;
    return solids::FindLike(part);
}

// Where a line through the bolt meets the part, along the group's z axis. Global.
bool hit(const solids::Solid_t& part, const Vector_c& at, const Vector_c& axis, const HoleReach_s& reach, double& low, double& high) {
    const geometry::SystemScope global{geoTransformation_t()};
    std::vector<Vector_c> points;
    // Fewer than two points mean that the line doesn't pass through the part.
    if (!part || !solids::IntersectLine(part, at + axis * reach.low, at + axis * reach.high, points) || points.size() < 2) return false;
    // From the first point to the last: both walls of a tube make one span, with the hollow
    // between them.
    low = geometry::Dot(points.front() - at, axis);
    high = geometry::Dot(points.back() - at, axis);
    if (low > high) std::swap(low, high);
    // A line that just grazes the part doesn't count.
    return high - low > 0.01;
}

// Low and high are distances from the bolt itself, so they need no moving back from the place of
// the shared body.
bool hit(const db_bolt_s& bolt, int part, const Vector_c& at, const Vector_c& axis, double& low, double& high) {
    const auto [body, by] = bodyOf(part);
    return hit(body, at - by, axis, ReachOfHole(bolt, body, at - by, axis), low, high);
}

constexpr double throughAnyPart = 10000;

// Answers true if the assembly has a rod in place of a screw, and fills in the nut for its upper
// end. If the catalogue lacks the row of either, the bolt isn't treated as a rod.
bool findRodsNut(double diameter, const ::catalogs::Assembly_s& assembly, ::catalogs::Screw_s& nut) {
    ::catalogs::BoltCatalog_i* catalog = ::catalogs::BoltCatalog_i::Get();
    ::catalogs::Screw_s screw;
    return catalog->FindScrew(screw, diameter, assembly.screw, 0) && screw.p1 <= 0 && catalog->FindScrew(nut, diameter, assembly.nut1, 0);
}

}  // namespace

// The meaning of the texts depends on the shape. In a circle x starts with the number of bolts and
// y with the diameter; in an array both are distances; otherwise they are coordinates. Unreadable
// text, too many bolts or places out of reach give an empty list, which callers have to take as a
// failure.
std::vector<Vector_c> MakeBoltPositions(const std::string& x, const std::string& y, int shape) {
    bool readableX = false, readableY = false;
    const std::vector<double> xs = distancesOf(x, readableX), ys = distancesOf(y, readableY);
    if (!readableX || !readableY) return {};
    std::vector<Vector_c> positions;
    if (shape == BOLTS_IN_CIRCLE) {
        // Limited before it becomes an int, which a huge number would overflow. One more than
        // allowed is let through, so that the check at the end still refuses it.
        const int count = xs.empty() ? 0 : int(std::min(std::abs(xs.front()), MostBolts + 1.0));
        const double radius = ys.empty() ? 0 : ys.front() / 2;
        for (int i = 0; i < count; ++i)
            positions.push_back({radius * std::cos(2 * M_PI * i / count), radius * std::sin(2 * M_PI * i / count), 0});
    } else if (shape == BOLTS_IN_ARRAY) {
        // Columns start at 0 while rows are centred: a y distance of 100 gives rows at -50 and 50.
        // DescribeBoltPositions makes up for this with its offset.
        const std::vector<double> columns = along(xs), rows = along(ys);
        if (columns.size() * rows.size() > MostBolts) return {};
        for (const double column : columns)
            for (const double row : rows) positions.push_back({column, row - rows.back() / 2, 0});
    } else {
        // The shorter list goes on with its last value: x of 0, 50, 100 with y of 30 gives three
        // bolts at y 30.
        for (size_t i = 0; i < std::max(xs.size(), ys.size()); ++i)
            positions.push_back({i < xs.size() ? xs[i]
                                 : xs.empty()  ? 0
                                               : xs.back(),
                                 i < ys.size() ? ys[i]
                                 : ys.empty()  ? 0
                                               : ys.back(),
                                 0});
        // Two blank texts mean one bolt at the origin.
        if (positions.empty()) positions.push_back({});
    }
    if (positions.size() > MostBolts || !std::ranges::all_of(positions, IsWithinReach)) positions.clear();
    return positions;
}

// The reverse of MakeBoltPositions. It tries an array first, then a circle, and lists the
// coordinates if neither fits. The texts alone describe an array or a circle about its own origin;
// `offset` is what has to be added to get the given positions.
void DescribeBoltPositions(const std::vector<Vector_c>& positions, std::string& x, std::string& y, int& shape, double offset[2]) {
    offset[0] = offset[1] = 0;
    const std::vector<double> columns = different(positions, &Vector_c::x), rows = different(positions, &Vector_c::y);
    // A full grid has as many bolts as columns times rows. Three bolts in an L have 2 columns and
    // 2 rows, which makes 4, so they are no array.
    if (!positions.empty() && columns.size() * rows.size() == positions.size()) {
        shape = BOLTS_IN_ARRAY;
        x = distancesBetween(columns);
        y = distancesBetween(rows);
        // The first column and the middle of the rows, since these are what MakeBoltPositions puts
        // at 0.
        offset[0] = columns.front();
        offset[1] = (rows.front() + rows.back()) / 2;
        return;
    }
    Vector_c centre;
    for (const Vector_c& p : positions) centre += p / double(positions.size());
    const double radius = positions.empty() ? 0 : geometry::Distance(positions.front(), centre);
    // The circle is made anew from its description and compared bolt by bolt, so the positions
    // have to start on the x axis and follow in the same order and turn.
    const std::vector<Vector_c> circle =
        MakeBoltPositions(std::to_string(positions.size()), Model_i::Get()->FormatList(std::vector{2 * radius}), BOLTS_IN_CIRCLE);
    bool onCircle = positions.size() > 2 && circle.size() == positions.size();
    for (size_t i = 0; onCircle && i < circle.size(); ++i) onCircle = geometry::Distance(circle[i] + centre, positions[i]) < 0.01;
    if (onCircle) {
        shape = BOLTS_IN_CIRCLE;
        x = std::to_string(positions.size());
        y = Model_i::Get()->FormatList(std::vector{2 * radius});
        offset[0] = centre.x;
        offset[1] = centre.y;
        return;
    }
    shape = BOLTS_LISTED;
    std::vector<double> xs, ys;
    for (const Vector_c& p : positions) {
        xs.push_back(p.x);
        ys.push_back(p.y);
    }
    x = Model_i::Get()->FormatList(xs);
    y = Model_i::Get()->FormatList(ys);
}

// Changes a listed group into an array if its bolts fill a grid, and leaves it alone otherwise.
void ToArray(int group) {
    const db_bolt_s* stored = read<db_bolt_s>(group);
    if (!stored || stored->shape != BOLTS_LISTED) return;
    db_bolt_s bolt = *stored;
    double offset[2];
    DescribeBoltPositions(stored->positions, bolt.distX, bolt.distY, bolt.shape, offset);
    if (bolt.shape != BOLTS_IN_ARRAY) return;
    bolt.positions = MakeBoltPositions(bolt.distX, bolt.distY, bolt.shape);
    // The new positions count from the first column and the middle row, so the points of the group
    // move by the offset and the bolts stay where they were. The direction is taken before a point
    // moves.
    const Vector_c by = geometry::TransformDirection(BoltSystem(bolt).toGlobal, {offset[0], offset[1], 0});
    for (const int point : {bolt.start, bolt.end}) PlacePoint(point, pointAt(point) + by);
    db().Update(bolt);
}

// Bit i of `slots` belongs to entry i of `parts`, so the bits have to move up with the parts. With
// slots in the first and third of three parts (binary 101), dropping the second leaves 11.
void WithoutParts(db_bolt_s& bolt, const std::function<bool(int)>& isGone) {
    Ids_t parts;
    int slots = 0;
    for (size_t i = 0; i < bolt.parts.size(); ++i) {
        if (isGone(bolt.parts[i])) continue;
        if (bolt.slots >> i & 1) slots |= 1 << parts.size();
        parts.push_back(bolt.parts[i]);
    }
    bolt.parts = std::move(parts);
    bolt.slots = slots;
}

// Begins with proportions of the diameter and replaces them by rows of the catalogue where these
// are found, so a bolt that the catalogue doesn't know still gets usable sizes. The length comes
// last, as it needs the washers and nuts.
static BoltSizes_s findSizes(const db_bolt_s& bolt, double grip, double tooShort) {
    BoltSizes_s sizes;
    const double d = sizes.diameter = bolt.size;
    sizes.head = 0.65 * d;
    sizes.headWidth = 1.7 * d;
    sizes.nutWidth = 1.7 * d;
    sizes.washerWidth = 2 * d;
    // Bits 1 to 3 of `structure` are the washers, bits 4 and 5 the nuts. Bit 0 stands for holes
    // without bolts and plays no part here.
    const bool has[6] = {bool(bolt.structure & 1), bool(bolt.structure & 2),  bool(bolt.structure & 4),
                         bool(bolt.structure & 8), bool(bolt.structure & 16), bool(bolt.structure & 32)};
    for (int i = 0; i < 3; ++i) sizes.washer[i] = has[i + 1] ? 0.18 * d : 0;
    for (int i = 0; i < 2; ++i) sizes.nut[i] = has[i + 4] ? 0.8 * d : 0;

    ::catalogs::BoltCatalog_i* catalog = ::catalogs::BoltCatalog_i::Get();
    sizes.stud = catalog->IsStudStandard(bolt.standard);
    sizes.countersunk = catalog->IsCountersunkStandard(bolt.standard);
    if (sizes.countersunk) sizes.washer[0] = 0;
    ::catalogs::Assembly_s assembly;
    double additional = 0;
    std::string screwStandard = bolt.standard;
    if (catalog->GetAssembly(assembly, bolt.standard, false) == 1) {
        screwStandard = assembly.screw;
        ::catalogs::Screw_s item, upperNut;
        sizes.rod = !sizes.stud && !sizes.countersunk && findRodsNut(d, assembly, upperNut);
        if (sizes.rod && (has[2] || has[3])) sizes.washer[0] = 0.18 * d;  // as under the nut at the other end
        const char* washers[3] = {assembly.washer1, assembly.washer2, assembly.washer3};
        constexpr int alike[3][3] = {{0, 1, 2}, {1, 2, 0}, {2, 1, 0}};  // where the assembly names none, it is as the nearest that it names
        for (int i = 0; i < 3; ++i)
            if (const int* named = std::ranges::find_if(alike[i], [&](int other) { return washers[other][0] != '\0'; });
                sizes.washer[i] > 0 && named != std::end(alike[i]) && catalog->FindScrew(item, d, washers[*named], 0)) {
                sizes.washer[i] = item.p1;
                sizes.washerWidth = item.p4;
                sizes.washerRow[i] = item;
            }
        const char* nuts[2] = {assembly.nut1, assembly.nut2};
        // A nut that the assembly doesn't name is taken to be like the other one.
        for (int i = 0; i < 2; ++i)
            if (sizes.nut[i] > 0 && catalog->FindScrew(item, d, nuts[nuts[i][0] ? i : 1 - i], 0)) {
                sizes.nut[i] = item.p1;
                sizes.nutWidth = item.p4;
                sizes.nutRow[i] = item;
            }
        if (sizes.rod) {
            // What stands above the washer: the upper nut and half a diameter of thread. For a
            // diameter of 20 and a nut of 16 that is 26.
            sizes.above = upperNut.p1 + d / 2;
            sizes.nutWidth = upperNut.p4;
            for (::catalogs::Screw_s& row : sizes.nutRow)
                if (!row.name[0]) row = upperNut;
        }
    }
    // A grip of 20 with 5 of extra length, a washer of 3 and a nut of 13 needs 41. For a rod the
    // extra length counts from its upper end only as far as it exceeds what stands above.
    double needed = grip + (sizes.rod ? std::max<double>(bolt.extraLength, sizes.above) : bolt.extraLength);
    for (const double washer : sizes.washer) needed += washer;
    for (const double nut : sizes.nut) needed += nut;
    const bool isAnchor = sizes.rod && bolt.extraLength > 0;  // so much of it is to be in the concrete, however little thread is left
    const double upToNut = bolt.extraLength + grip + sizes.washer[0] + sizes.above - d / 2;
    // Extra length, grip, washer and upper nut have to fit on an anchor in any case; the thread
    // above the nut is what may be missing.
    if (isAnchor) needed = std::max(needed, upToNut);
    // A stud clamps nothing, so grip, washers and nuts don't count for its length.
    if (sizes.stud) needed = bolt.extraLength > 0 ? bolt.extraLength : bolt.length;
    ::catalogs::Screw_s screw;
    // The tolerance makes the search ask for less: 41 with a tolerance of 1 is looked up as 40.
    if (catalog->FindScrew(screw, d, screwStandard, needed - tooShort)) {
        additional = screw.p6;
        // The row found may call for additional length, which is known only now, so the search is
        // made again with that added.
        if (additional > 0 && !sizes.stud) catalog->FindScrew(screw, d, screwStandard, needed + additional - tooShort);
        sizes.head = sizes.rod ? sizes.above - d / 2 : screw.p1;
        sizes.headWidth = screw.p4;
        sizes.length = screw.length;
        sizes.screwRow = screw;
    } else {
        // The catalogue has no such screw: the bolt gets just the length needed and keeps the head
        // from the proportions.
        sizes.length = needed;
    }
    // Lowers the upper end by the thread that is missing. With a diameter of 20 and 4 left beyond
    // the nut, 6 of the 10 are taken away.
    if (isAnchor) sizes.above -= d / 2 - std::clamp(sizes.length - upToNut, 0.0, d / 2);
    return sizes;
}

// Whether it is a rod doesn't depend on the grip, so 0 will do here.
bool AreAnchors(const db_bolt_s& bolts) { return bolts.parts.size() == 1 || (bolts.extraLength > 0 && SizesOf(bolts, 0).rod); }

// The reference points into the table and lasts until that is next cleared; whoever asks for other
// sizes meanwhile has to take a copy.
const BoltSizes_s& SizesOf(const db_bolt_s& bolt, double grip) {  // a building has thousands of groups, of few kinds
    using Kind_t = std::tuple<std::string, int, double, double, double, double, double>;
    static std::map<Kind_t, BoltSizes_s> known;
    static uint64_t catalog = 0;
    constexpr size_t most = 10'000;
    // New rows in the catalogue may change any size, so all are dropped with its revision. The
    // limit keeps the table from growing without end.
    if (const uint64_t now = ::catalogs::BoltCatalog_i::Get()->Revision(); now != catalog || known.size() >= most) {
        known.clear();
        catalog = now;
    }
    const double tooShort = options::Instance() ? std::max(options::Instance()->GetDouble("QZ_BOLT_LENGTH_EPSILON"), 0.0) : 0;
    grip = std::round(grip * 1e6) / 1e6;  // without the noise of where they stand
    static const decltype(known)::value_type* last = nullptr;
    // Clearing the table has destroyed the entry to which this points.
    if (known.empty()) last = nullptr;
    if (last && last->first == std::tie(bolt.standard, bolt.structure, bolt.size, bolt.length, bolt.extraLength, grip, tooShort))
        return last->second;
    // Everything that findSizes reads from the bolt has to be in this key, and in the comparison
    // above; a field left out would give one kind the sizes of another.
    const auto [entry, isNew] =
        known.try_emplace({bolt.standard, bolt.structure, bolt.size, bolt.length, bolt.extraLength, grip, tooShort});
    if (isNew) entry->second = findSizes(bolt, grip, tooShort);
    last = &*entry;
    return entry->second;
}

// Empty unless inches are set and the diameter is a whole number of sixteenths: 19.05 is 12 of
// them, while 20 is 0.64 away from the nearest.
std::string InchSizeOf(double diameter) {
    constexpr double sixteenth = 25.4 / 16;
    const bool isInInches = conversion::getenv_imperial() && std::abs(std::remainder(diameter, sixteenth)) < 0.01;
    return isInInches ? conversion::create_value_text(1, diameter, 16, true) : std::string();
}

double CutLengthOf(const db_bolt_s& bolt) {
    const double given = std::max(bolt.cutLength, bolt.perfLength);
    return given > 0 ? given : 100;
}

// Begins with the cut length to both sides and lets DrillThrough set the ends by the places where
// a far longer line meets the part. Point and body have to be in the same system, so callers take
// off the offset of a shared body first.
HoleReach_s ReachOfHole(const db_bolt_s& bolt, const solids::Solid_t& part, const Vector_c& at, const Vector_c& axis) {
    const double length = CutLengthOf(bolt);
    HoleReach_s reach{-length, length};
    const geometry::SystemScope global{geoTransformation_t()};
    std::vector<Vector_c> points;
    std::vector<double> places;
    solids::IntersectLine(part, at - axis * throughAnyPart, at + axis * throughAnyPart, points);
    for (const Vector_c& p : points) places.push_back(geometry::Dot(p - at, axis));
    solids::DrillThrough(places, reach.low, reach.high);
    return reach;
}

// How long the cut length has to be for each bolt to get through this part. The answer is 0 if
// there is no body or if one bolt misses it.
double CutLengthThrough(const db_bolt_s& bolt, int part) {
    const auto [body, by] = bodyOf(part);
    if (!body) return 0;
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c axis = geometry::TransformDirection(BoltSystem(bolt).toGlobal, {0, 0, 1});
    double longest = 0;
    for (const Vector_c& point : BoltPoints(bolt)) {
        const Vector_c at = point - by;
        std::vector<Vector_c> faces;
        solids::IntersectLine(body, at - axis * throughAnyPart, at + axis * throughAnyPart, faces);
        std::optional<double> nearest;
        for (size_t i = 0; i + 1 < faces.size(); i += 2) {
            // Faces come in pairs, in and out, and the farther of the two has to be reached. With
            // pairs at 10 to 20 and at 200 to 210 the nearest piece decides, which gives 20; of
            // several bolts the largest such value counts.
            const double reach = std::max(geometry::Distance(faces[i], at), geometry::Distance(faces[i + 1], at));
            nearest = std::min(nearest.value_or(reach), reach);
        }
        if (!nearest) return 0;
        longest = std::max(longest, *nearest);
    }
    return longest;
}

// Gives one stack for each point, in the same order, and in it one flag for each entry of `parts`.
// Bodies are fetched once per part, outside the loop over the points.
static std::vector<BoltStack_s> findStacks(const db_bolt_s& bolt, const std::vector<Vector_c>& points, const Vector_c& axis) {
    const bool isStud = ::catalogs::BoltCatalog_i::Get()->IsStudStandard(bolt.standard);
    std::vector<BoltStack_s> stacks(points.size(), {.isThrough = std::vector<bool>(bolt.parts.size())});
    for (size_t slot = 0; slot < bolt.parts.size(); ++slot) {
        const auto [body, by] = bodyOf(bolt.parts[slot]);
        for (size_t i = 0; i < points.size(); ++i) {
            BoltStack_s& stack = stacks[i];
            const Vector_c at = points[i] - by;
            double low = 0, high = 0;
            if (isStud) {  // it goes through nothing, and may stand over a web of any height
                // A stud counts a part that reaches to within 1 of its foot. It leaves isThrough
                // unset, and bottom, top and steel as they were.
                stack.parts += hit(body, at, axis, {-throughAnyPart, throughAnyPart}, low, high) && low < 1 && high > -1;
                continue;
            }
            if (!hit(body, at, axis, ReachOfHole(bolt, body, at, axis), low, high)) continue;
            // The first part met sets the range, as the initial values aren't measured. Parts at 5
            // to 15 and 20 to 30 give bottom 5, top 30 and a steel of 20, without the gap.
            stack.bottom = stack.parts ? std::min(stack.bottom, low) : low;
            stack.top = stack.parts ? std::max(stack.top, high) : high;
            stack.steel += high - low;
            stack.isThrough[slot] = true;
            ++stack.parts;
        }
    }
    return stacks;
}

// A building repeats its joints: what the bolts of one group go through, those of all others do whose parts lie to them as these do.
static std::vector<BoltStack_s> stacksAt(const db_bolt_s& bolt, const std::vector<Vector_c>& points) {
    static std::map<std::array<uint64_t, 2>, std::vector<BoltStack_s>> known;
    if (points.empty()) return {};
    const solids::AsBuilt_c asBuilt;
    // Places are taken from the first bolt, so the key is the same wherever in the building the
    // joint stands. The axis is in it as it is: a joint along another axis is measured on its own.
    const Vector_c axis = geometry::TransformDirection(BoltSystem(bolt).toGlobal, {0, 0, 1}), &origin = points.front();
    std::vector<int64_t> joint{::catalogs::BoltCatalog_i::Get()->IsStudStandard(bolt.standard)};
    const auto add = [&joint](const Vector_c& v, double cell) {
        // Rounded to whole cells, since noise in the last digits would make each joint a new one.
        // A distance of 70 becomes 7,000,000 cells.
        for (const double value : {v.x, v.y, v.z}) joint.push_back(std::llround(value / cell));
    };
    constexpr double ofPlaces = 1e-5, ofDirections = 1e-9;
    add({CutLengthOf(bolt), 0, 0}, ofPlaces);
    add(axis, ofDirections);
    for (const Vector_c& at : points) add(at - origin, ofPlaces);
    for (const int part : bolt.parts) {
        // The same mode as in bodyOf: the key has to describe the very body that is measured.
        const solids::Form_s form = FormIn(BodyMode, part);
        joint.insert(joint.end(), form.key.begin(), form.key.end());
        add(form.place - origin, ofPlaces);
    }
    const XXH128_hash_t hash = XXH3_128bits(joint.data(), joint.size() * sizeof joint[0]);
    constexpr size_t most = 50'000;  // some 10 MB
    if (known.size() >= most) known.clear();
    const auto [entry, isNew] = known.try_emplace({hash.high64, hash.low64});
    if (isNew) entry->second = findStacks(bolt, points, axis);
    return entry->second;
}

// The place needn't be one of the group's own bolts.
BoltStack_s StackOf(const db_bolt_s& bolt, const Vector_c& at) { return stacksAt(bolt, {at}).front(); }

// Looks in two steps. If nothing at all has changed since the last call, the stored stacks are
// returned at once; otherwise the stamps of the group and its parts tell whether this change
// concerned them. The reference points into a table that later calls may alter, so those who go on
// measuring keep a copy.
const std::vector<BoltStack_s>& StacksOf(int group) {
    struct Moment_s {
        uint64_t database, revision, dropped;
        bool operator==(const Moment_s&) const = default;
    };
    struct Known_s {
        uint64_t state = 0;
        std::vector<BoltStack_s> stacks;
        Moment_s moment{};  // when the state was looked up: lists ask a whole model many times
    };
    static tables::Scattered_c<Known_s> known;
    static const std::vector<BoltStack_s> none;

    const Moment_s now{uint64_t(store::CurrentDb()), db().Revision(), solids::DropRevision()};
    if (const Known_s* of = known.Find(group); of && of->moment == now) return of->stacks;
    const db_bolt_s* bolt = read<db_bolt_s>(group);
    if (!bolt) return none;
    uint64_t state = solids::DropRevision() * 31 + GeometryStamp(group);
    // Multiplying before each addition makes the order of the parts count, as the flags in a stack
    // follow that order.
    for (const int part : bolt->parts) state = state * 0x9E3779B97F4A7C15ull + GeometryStamp(part);
    if (Known_s* const of = known.Find(group); of && of->state == state) {
        // The change was elsewhere: the stacks stay, and the next call can take the short way
        // again.
        of->moment = now;
        return of->stacks;
    }
    std::vector<BoltStack_s> stacks = stacksAt(*bolt, BoltPoints(*bolt));  // which may ask for those of other groups
    return (known[group] = {state, std::move(stacks), now}).stacks;
}

bool HasManyBolts(int part) {
    constexpr size_t many = 8;  // groups
    return db().Referrers(part, DB_SCREW).size() >= many;
}

static bool isOfStuds(const db_bolt_s& bolts) { return ::catalogs::BoltCatalog_i::Get()->IsStudStandard(bolts.standard); }
// The same part may be listed more than once, so the length of the list doesn't tell. An empty
// list gives false.
static bool joinSeveral(const db_bolt_s& bolts) {
    return std::ranges::any_of(bolts.parts, [&](int part) { return part != bolts.parts.front(); });
}
static const db_bolt_s* joiningSeveral(int group) {  // null: it joins none, or is of studs
    const db_bolt_s* bolts = read<db_bolt_s>(group);
    return bolts && joinSeveral(*bolts) && !isOfStuds(*bolts) ? bolts : nullptr;
}

static bool areHolesAlone(const db_bolt_s& bolts) { return bolts.structure & 1; }

// Tells whether a bolt misses a part because it goes through another in its place. With two plates
// side by side, bolt 0 through the first and bolt 1 through the second, bolt 0 misses the second
// but holds its twin. `part` is a place in the group's list, not an id.
bool GoesThroughTwin(const std::vector<BoltStack_s>& stacks, size_t bolt, size_t part) {
    if (bolt >= stacks.size() || stacks[bolt].isThrough[part]) return false;
    const std::vector<bool>& held = stacks[bolt].isThrough;
    for (size_t twin = 0; twin < held.size(); ++twin)
        if (held[twin] && std::ranges::any_of(stacks, [&](const BoltStack_s& one) { return one.isThrough[part] && !one.isThrough[twin]; }))
            return true;
    return false;
}

// Real bolts may join whatever they list. Holes alone do so only where one of them goes through
// both parts; a part that isn't in the list gets a slot past its end, which is refused before the
// stacks are read.
bool MayJoin(int group, int part, int other) {
    const db_bolt_s* bolts = read<db_bolt_s>(group);
    if (!bolts || !areHolesAlone(*bolts)) return bolts;
    const auto slotOf = [&](int id) { return size_t(std::ranges::find(bolts->parts, id) - bolts->parts.begin()); };
    const size_t first = slotOf(part), second = slotOf(other);
    return std::max(first, second) < bolts->parts.size() &&
           std::ranges::any_of(StacksOf(group), [&](const BoltStack_s& one) { return one.isThrough[first] && one.isThrough[second]; });
}

// The rod of an anchor and the shaft of a stud end in the concrete, beyond the steel: most of it has to be there. The nut of a plain bolt
// can't, which stands just behind the steel.
static bool endsIn(const db_bolt_s& bolts, const BoltStack_s& stack, const Vector_c& at, int concrete) {
    if (areHolesAlone(bolts) || !Model_i::Get()->IsConcrete(concrete)) return false;
    const BoltSizes_s& sizes = SizesOf(bolts, stack.Grip());
    // A bolt with a nut and no extra length ends behind the steel, as said above.
    if (!sizes.stud && !sizes.rod && sizes.nut[0] + sizes.nut[1] > 0 && bolts.extraLength <= 0) return false;
    // The stretch beyond the steel, along the axis. A rod 300 long with steel from 0 to 20, a
    // washer of 4 and 26 above it goes from -250 to 0, so more than 125 of it has to be inside. A
    // stud counts with its whole length.
    const double from = sizes.stud ? 0 : stack.top + sizes.washer[0] + sizes.above - sizes.length,
                 to = sizes.stud ? sizes.length : stack.bottom;
    if (to - from < 1) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c axis = geometry::TransformDirection(BoltSystem(bolts).toGlobal, {0, 0, 1});
    // The concrete is taken without bolt holes, as a hole around the rod would leave nothing to
    // measure.
    const solids::SolidMode withoutHoles(solids::ModeUsual & ~solids::ModeBoltHoles);
    const solids::AsBuilt_c asBuilt;
    const auto [body, by] = solids::FindLike(concrete);
    std::vector<Vector_c> faces;
    double inside = 0;
    if (body) solids::IntersectLine(body, at - by + axis * from, at - by + axis * to, faces, &inside);
    return inside > (to - from) / 2;
}

// One bolt that ends there is enough.
bool EndIn(int group, int concrete) {
    const db_bolt_s* bolts = read<db_bolt_s>(group);
    const std::vector<Vector_c> points = bolts ? BoltPoints(*bolts) : std::vector<Vector_c>();
    const std::vector<BoltStack_s> stacks = bolts ? StacksOf(group) : std::vector<BoltStack_s>();
    for (size_t i = 0; i < std::min(points.size(), stacks.size()); ++i)
        if (endsIn(*bolts, stacks[i], points[i], concrete)) return true;
    return false;
}

// True as soon as one bolt holds too few parts and ends in none of the concrete ones.
bool HoldOnePart(int group) {
    const db_bolt_s* bolts = joiningSeveral(group);
    if (!bolts) return false;
    const int fewest = areHolesAlone(*bolts) && !find(group)->father ? 1 : 2;  // a row of holes may go on in the next piece
    const std::vector<BoltStack_s> stacks = StacksOf(group);
    const std::vector<Vector_c> points = BoltPoints(*bolts);
    for (size_t i = 0; i < stacks.size(); ++i) {
        const auto holds = [&](int part) { return endsIn(*bolts, stacks[i], points[i], part); };
        if (stacks[i].parts < fewest && std::ranges::none_of(bolts->parts, holds)) return true;
    }
    return false;
}

// For a group with one part, however often that is listed: true if at least one bolt meets
// nothing.
bool MissTheirOnlyPart(int group) {
    const db_bolt_s* bolts = read<db_bolt_s>(group);
    return bolts && !bolts->parts.empty() && !joinSeveral(*bolts) && !isOfStuds(*bolts) &&
           std::ranges::any_of(StacksOf(group), [](const BoltStack_s& one) { return !one.parts; });
}

Ids_t PartsMissedBy(int group) {
    Ids_t missed;
    const db_bolt_s* bolts = read<db_bolt_s>(group);
    if (!bolts || !joinSeveral(*bolts)) return missed;
    const bool areStuds = isOfStuds(*bolts);  // they go through nothing, and may miss concrete alone
    const std::vector<BoltStack_s> stacks = StacksOf(group);
    // No stacks, no answer: none_of is true for an empty list, which would report parts as missed
    // that weren't measured.
    for (size_t slot = 0; slot < (stacks.empty() ? 0 : bolts->parts.size()); ++slot) {
        const int part = bolts->parts[slot];
        const auto isThrough = [slot](const BoltStack_s& one) { return one.isThrough[slot]; };
        const bool mayMiss = areStuds ? Model_i::Get()->IsConcrete(part) : std::ranges::none_of(stacks, isThrough);
        if (mayMiss && !EndIn(group, part)) missed.push_back(part);
    }
    return missed;
}

// Looks along each bolt for the part that reaches highest, as the head lies on that one. The
// answer holds the places on its surface, and is empty if the heads lie on other parts. Of two
// equally high the earlier in the list counts.
std::vector<Vector_c> HeadsOn(const db_bolt_s& bolt, int part) {
    const Vector_c axis = geometry::TransformDirection(BoltSystem(bolt).toGlobal, {0, 0, 1});
    std::vector<Vector_c> heads;
    for (const Vector_c& at : BoltPoints(bolt)) {
        int first = 0;
        double top = 0, low = 0, high = 0;
        for (const int other : bolt.parts)
            if (hit(bolt, other, at, axis, low, high) && (!first || high > top)) {
                first = other;
                top = high;
            }
        if (first == part) heads.push_back(at + axis * top);
    }
    return heads;
}

// Moves the bolts by the given matrix and looks for a part there that they go through as they go
// through this one: same profile and material, and both faces within 5 at each bolt. Plates,
// groups without bolts and a search without result give 0.
int AlikeThroughWhich(const db_bolt_s& bolt, const geoMatrix4x3_t& by, int part) {
    constexpr double farthestOff = 5, aside = 1;
    const auto* const own = read<db_part_s>(part);
    const Vector_c axis = geometry::TransformDirection(BoltSystem(bolt).toGlobal, {0, 0, 1}),
                   axisThere = geometry::TransformDirection(by, axis);
    const std::vector<Vector_c> places = BoltPoints(bolt);
    if (!own || isPlate(*own) || places.empty()) return 0;
    const auto holds = [&](int other, const Vector_c& at) {
        double low = 0, high = 0, lowThere = 0, highThere = 0;
        return hit(bolt, part, at, axis, low, high) && hit(bolt, other, geometry::TransformPoint(by, at), axisThere, lowThere, highThere) &&
               std::max(std::abs(low - lowThere), std::abs(high - highThere)) < farthestOff;
    };
    // A box around the first bolt is enough, since a part that fits has to hold this one, too.
    geometry::Extrema_c box;
    box.Add(geometry::TransformPoint(by, places[0]));
    box.Grow(CutLengthOf(bolt) + aside);
    for (const int id : Model_i::Get()->ObjectsInBox(box)) {
        const auto* const other = id != part && typeOf(id) == DB_PART ? read<db_part_s>(id) : nullptr;
        if (other && other->profile == own->profile && other->material == own->material &&
            std::ranges::all_of(places, [&](const Vector_c& at) { return holds(id, at); }))
            return id;
    }
    return 0;
}

// Sorted from the head downwards: the upper face is stored negated, so a part that reaches to 30
// comes before one that reaches to 10. At equal height the lower id comes first.
Ids_t PartsAlong(const db_bolt_s& bolt) {
    const Vector_c axis = geometry::TransformDirection(BoltSystem(bolt).toGlobal, {0, 0, 1});
    const double reach = CutLengthOf(bolt);
    std::vector<std::pair<double, int>> found;
    for (const Vector_c& at : BoltPoints(bolt)) {
        geometry::Extrema_c box;
        box.Add(at - axis * reach);
        box.Add(at + axis * reach);
        for (const int part : Model_i::Get()->ObjectsInBox(box)) {
            double low = 0, high = 0;
            // A part counts once, with the height at the first bolt that goes through it.
            if (typeOf(part) != DB_PART || std::ranges::find(found, part, &std::pair<double, int>::second) != found.end()) continue;
            if (hit(bolt, part, at, axis, low, high)) found.push_back({-high, part});
        }
    }
    std::ranges::sort(found);
    Ids_t parts;
    for (const auto& [distance, part] : found) parts.push_back(part);
    return parts;
}

namespace {

// Of a part that is shown as it is before it is bent: where its holes are drilled then. A bolt may go through several of its legs.
std::vector<BoltPlace_s> laidFlat(int part, const db_bolt_s& bolt, const std::vector<BoltPlace_s>& places) {
    std::vector<solids::Cut_s> holes;
    const double reach = CutLengthOf(bolt);
    for (const BoltPlace_s& place : places) {
        solids::Cut_s& hole = holes.emplace_back();
        hole.kind = solids::Cut_s::Hole;
        // The index of the place, by which the bolt is found again: flattening may give several
        // holes for one bolt.
        hole.source = int(holes.size()) - 1;
        hole.size = place.hole;
        const Vector_c at = geometry::ToGlobal(place.at), axis = geometry::DirectionToGlobal(place.axis);
        hole.p[0] = at - axis * reach;
        hole.p[1] = at + axis * reach;
        // A hole is carried over by its points, so the reference direction goes along as a third
        // point and is recovered from the difference.
        hole.p[2] = hole.p[0] + geometry::DirectionToGlobal(place.reference);
    }
    std::vector<BoltPlace_s> flat;
    for (const solids::Cut_s& hole : HolesOnFlatPart(part, std::move(holes))) {
        // A copy of the bolt as it was, of which place and directions are then replaced; sizes and
        // counts stay.
        BoltPlace_s& place = flat.emplace_back(places[size_t(hole.source)]);
        place.at = geometry::ToLocal((hole.p[0] + hole.p[1]) / 2);
        place.axis = geometry::DirectionToLocal(geometry::Normalised(hole.p[1] - hole.p[0]));
        place.reference = geometry::DirectionToLocal(geometry::Normalised(hole.p[2] - hole.p[0]));
    }
    return flat;
}

}  // namespace

}  // namespace objects

std::vector<BoltPlace_s> ObjectGeometry_i::GetBoltPositions(int id, std::vector<HoleEntry_s>* holes) {
    std::vector<BoltPlace_s> result;
    const db_bolt_s* stored = read<db_bolt_s>(id);
    if (!stored) return result;
    const db_bolt_s bolt = *stored;
    if (holes) {
        holes->clear();
        // Two equal entries for each part, in the order of the list.
        for (size_t i = 0; i < bolt.parts.size(); ++i)
            holes->insert(holes->end(), 2,
                          {{}, (bolt.slots >> i & 1) && (bolt.slotX > 0 || bolt.slotY > 0), bolt.slotDirection, bolt.slotType == 1});
    }
    const geoMatrix4x3_t system = BoltSystem(bolt).toGlobal;
    const Vector_c axis = geometry::TransformDirection(system, {0, 0, 1}), reference = geometry::TransformDirection(system, {1, 0, 0});
    const std::vector<Vector_c> points = BoltPoints(bolt);
    const std::vector<BoltStack_s> stacks = StacksOf(id);
    std::optional<double> grip;  // of the bolt before: mostly they are alike
    BoltSizes_s sizes;
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector_c& at = points[i];
        const BoltStack_s& stack = stacks[i];
        if (const double own = stack.Grip(); grip != own) {
            sizes = SizesOf(bolt, own);
            grip = own;
        }
        const bool holesOnly = bolt.structure & 1;
        BoltPlace_s& place = result.emplace_back();
        place.at = geometry::ToLocal(at);
        place.axis = geometry::DirectionToLocal(axis);
        place.reference = geometry::DirectionToLocal(reference);
        place.hole = bolt.hole > 0 ? bolt.hole : bolt.size;
        place.slotX = bolt.slotX;
        place.slotY = bolt.slotY;
        place.parts = stack.parts;
        // The upper nut of a rod isn't among the two of the structure, so it is added here.
        place.nuts = (sizes.nut[0] > 0) + (sizes.nut[1] > 0) + sizes.rod;
        place.length = holesOnly ? stack.top - stack.bottom : sizes.length;
        place.head = holesOnly ? 0 : sizes.headWidth;
        place.cross = holesOnly ? 0 : sizes.headWidth;
        // Front is how far the bolt reaches beyond its place on the side of the head. A
        // countersunk head lies within the steel and adds nothing.
        place.front = stack.top + (holesOnly || sizes.countersunk ? 0 : sizes.washer[0] + std::max(sizes.head, sizes.above));
        // Back is the same on the other side: a length of 50 with a top at 10 and a washer of 3
        // leaves 37. For holes it is the lower face of the steel.
        place.back = holesOnly ? -stack.bottom : sizes.length - stack.top - sizes.washer[0] - sizes.above;
        if (sizes.stud) {
            // A stud stands on its place and goes one way only.
            place.front = sizes.length;
            place.back = 0;
        }
    }
    // A part shown flat decides for the whole group: its holes replace the places found so far,
    // and the move below is left out.
    if (const auto flat = std::ranges::find_if(bolt.parts, IsSeenFlat); flat != bolt.parts.end()) return laidFlat(*flat, bolt, result);
    if (const geoMatrix4x3_t way = bolt.parts.empty() ? geoMatrix4x3_t() : solids::WayBesideAsMade(bolt.parts.front());
        way != geoMatrix4x3_t())
        for (BoltPlace_s& place : result) {
            // The way is a global one, so each value is taken out of the current system, moved and
            // put back.
            place.at = geometry::ToLocal(geometry::TransformPoint(way, geometry::ToGlobal(place.at)));
            for (Vector_c* const v : {&place.axis, &place.reference})
                *v = geometry::DirectionToLocal(geometry::TransformDirection(way, geometry::DirectionToGlobal(*v)));
        }
    return result;
}

// False, with `hole` left as it was, if there is no such group or the part isn't in it.
bool ObjectGeometry_i::GetHole(int id, int part, Hole_s& hole) {
    const db_bolt_s* bolt = read<db_bolt_s>(id);
    if (!bolt) return false;
    const auto at = std::ranges::find(bolt->parts, part);
    if (at == bolt->parts.end()) return false;
    hole = {};
    hole.slotted = (bolt->slots >> (at - bolt->parts.begin()) & 1) && (bolt->slotX > 0 || bolt->slotY > 0);
    hole.diameter = bolt->hole > 0 ? bolt->hole : bolt->size;
    // Only the part on which heads lie gets a countersink; the others keep a plain hole.
    if (::catalogs::BoltCatalog_i::Get()->IsCountersunkStandard(bolt->standard) && !HeadsOn(*bolt, part).empty()) {
        const BoltSizes_s sizes = SizesOf(*bolt, 0);
        const double width = hole.diameter + (hole.slotted && bolt->slotType == 1 ? bolt->slotX : 0);  // oversized
        hole.countersunk = sizes.headWidth > width + 0.01;
        hole.countersink[0] = sizes.headWidth;
        // The cone narrows from the head to the shank and meets a wider hole sooner. A head 10
        // high and 40 wide on a shank of 20 goes 9 deep in a hole of 22: 10 * 18 / 20.
        hole.countersink[1] = sizes.head * (sizes.headWidth - width) / (sizes.headWidth - sizes.diameter);
    }
    return true;
}

bool ObjectGeometry_i::AreSlotSizesSwapped(int id, int part) {  // slots of every second part are turned
    const db_bolt_s* bolt = read<db_bolt_s>(id);
    if (!bolt) return false;
    const auto at = std::ranges::find(bolt->parts, part);
    const bool even = (at - bolt->parts.begin()) % 2;  // the second, the fourth …
    // Direction 1 turns the second, fourth and so on, direction 2 the first, third and so on. Any
    // other value turns none, nor does a part that isn't in the group.
    return at != bolt->parts.end() && ((bolt->slotDirection == 1 && even) || (bolt->slotDirection == 2 && !even));
}

}  // namespace model
