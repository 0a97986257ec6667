/*
 * Finds reinforcing bars that lie nearer to a concrete face than the part asks for, or that leave
 * the concrete. The faces of a part are classed by side, its bars become centre lines, and
 * Concrete_c tells where there is concrete, that of parts cast with it included. Stretches outside
 * are looked for first, then short covers; both go to the log, starters last. A run checks the
 * selected parts, then others into which their bars reach, and the worst verdict chooses the
 * closing message. Coordinate system and solid mode must be set before solids and bars are
 * fetched.
 */
#include "model/components/cover_check.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <map>
#include <memory>
#include <numeric>
#include <optional>
#include <ranges>
#include <set>
#include <string>
#include <vector>

#include "armora/bars.h"
#include "base/kit/callback.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/inquire/content_value.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/cancel.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_point_in_polygon.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "model/operations/clash_logs.h"
#include "model/operations/selected_objects.h"
#include "os/path.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace {

constexpr double tolerance = 0.01;
constexpr double negligible = 0.05;  // of a cover, which is told with one decimal
constexpr double unround = 0.7;      // the same beside a facet of a round opening, where the bar may be nearest to the next one
constexpr double touching = 1;       // a bar that ends so near to a face is flush with it
constexpr unsigned checkedMode = 0x105F;

// --- Log and history: opened for each line, so that nothing is lost when the program ends

std::string pathOf(const char* option) {
    // An option without a value gives an empty path, and `write` then skips that file; other names
    // are completed with the project folder.
    const std::string name = optOptions_c::Get().GetString(option);
    return name.empty() ? name : tool_create_full_filename(db_get_project_directory_name(), name);
}

// The mode reaches the log alone: "w" at the start of a run empties it, while the history is
// appended to whatever is passed.
void write(const std::string& line, const char* logMode = "a") {
    for (const auto& [option, mode] :
         {std::pair("QZ_COVER_THICKNESS_CHECK_LOG", logMode), std::pair("QZ_COVER_THICKNESS_CHECK_HISTORY", "a")}) {
        const std::string path = pathOf(option);
        FILE* file = path.empty() ? nullptr : os::Fopen(path, mode);
        if (!file) continue;
        std::fputs(line.c_str(), file);
        std::fclose(file);
    }
}

std::string now() {
    optOptions_c& options = optOptions_c::Get();
    return tools::get_current_date_string(options.IsImperialDate()) + " " + tools::get_current_time_string(options.IsImperialTime());
}

// --- Faces

struct Face_s {
    std::vector<Vector_c> polygon;
    // Points into the concrete, so its product with the way from a corner of the face to a point
    // is the depth of that point: positive inside, negative before the face.
    Vector_c inward;
    int side = 0;
    bool isOfCut = false;   // of an opening or a notch
    bool isHollow = false;  // as a facet of a round opening is
    Vector_c across;        // of a facet of a round surface; none: it is flat
    double middle = 0;      // across the facet
    double radius = 0, halfWidth = 0;

    double BulgeAt(const Vector_c& p) const {  // how far the round surface lies before the facet
        // A facet is a chord, and the round surface stands out furthest over its middle. With
        // radius 100 and half width 20 that is 100 - 97.98 = 2.02 at the middle and 0 at the
        // edges; points further aside are taken as lying on the edge. A flat face has radius 0 and
        // gives 0.
        const double aside = std::min(std::abs(Dot(p, across) - middle), halfWidth);
        return radius > 0 ? std::sqrt(radius * radius - aside * aside) - std::sqrt(radius * radius - halfWidth * halfWidth) : 0;
    }
};

int sideOf(const Vector_c& inward, const Vector_c& x, const Vector_c& y) {  // the axis that the face looks along most
    const double limit = std::sqrt(0.5);                                    // 45 degrees
    // The face at the start looks inward along x and gets 1, the one at the end 2; along y it is 6
    // at the bottom and 5 at the top. x is tried first. An inward direction with 0.6 along x and
    // 0.8 along y fails the first test, as 0.6 is below 0.707, and gives 6. What passes neither
    // test is 3 or 4.
    if (const double along = Dot(inward, x); std::abs(along) >= limit) return along > 0 ? 1 : 2;
    if (const double along = Dot(inward, y); std::abs(along) >= limit) return along > 0 ? 6 : 5;
    return Dot(inward, Cross(x, y)) > 0 ? 3 : 4;
}

struct Axes_s {
    Vector_c along, up;
};

// Slabs and pad footings have their top where one stands on them, however they were drawn; other parts turn with their section.
Axes_s axesOf(int part, const Vector_c (&system)[3]) {
    const Vector_c x = Normalised(system[1] - system[0]), toPlane = system[2] - system[0];
    // The third point needn't lie square to the first axis: its share along x is taken away, which
    // leaves y perpendicular.
    const Vector_c y = Normalised(toPlane - x * Dot(toPlane, x));
    const int family = models().GetPartCode(part) / 10;
    constexpr int padFooting = 3, slab = 8;
    if (family != padFooting && family != slab) return {x, y};
    // Of the three axes the steepest becomes `up`, turned over if it points down. A slab drawn in
    // plan has x and y level, so the cross product is the steepest and x stays `along`; if x
    // itself is the steepest, y takes its place.
    const Vector_c highest = std::ranges::max({x, y, Cross(x, y)}, {}, [](const Vector_c& axis) { return std::abs(axis.z); });
    return {highest == x ? y : x, highest.z < 0 ? -highest : highest};
}

void markCuts(int part, std::vector<Face_s>& faces) {  // they lie in no face of the part as it is without cuts
    constexpr double sameDirection = 0.9999;
    const solids::SolidMode mode(checkedMode & ~unsigned(solids::ModeCutParts));
    const solids::Solid_t whole = solids::GetQueryInterface()->sol_create(part);
    // isOfCut then stays false for the whole list.
    if (!whole) return;
    // A face belongs to the uncut part if a face there looks the same way, within about 0.8
    // degrees, and lies in a plane less than 1 away from this one's first corner. The other normal
    // points outward and `inward` doesn't, hence the minus.
    for (Face_s& face : faces)
        face.isOfCut = std::ranges::none_of(whole->faces, [&](const solids::Face_s& other) {
            const Vector_c& on = whole->vertices[whole->loops[other.firstLoop].vertices[0]];
            return -Dot(other.normal, face.inward) > sameDirection && std::abs(Dot(on - face.polygon[0], other.normal)) < 1;
        });
}

// Learns how a facet is curved from the first neighbour that shares its surface and isn't level
// with it. A facet of a hollow surface gets the flag alone: its radius stays 0, so BulgeAt adds
// nothing to its cover.
void roundOff(Face_s& facet, const solids::Solid_c& solid, const solids::Face_s& face) {
    if (!face.surface) return;
    for (const int index : solid.loops[face.firstLoop].edges) {
        const solids::Edge_s& edge = solid.edges[index];
        const solids::Face_s& next = solid.faces[edge.left == face.index ? edge.right : edge.left];
        const Vector_c &a = solid.vertices[edge.a], along = Normalised(solid.vertices[edge.b] - a);
        const double sine = geometry::Length(Cross(face.normal, next.normal));
        if (next.surface != face.surface || sine < 1e-6) continue;
        const Vector_c across = Cross(along, face.normal);
        const auto [low, high] =
            std::ranges::minmax(facet.polygon | std::views::transform([&](const Vector_c& p) { return Dot(p, across); }));
        // On a convex surface the neighbour's normal leans towards the side on which the shared
        // edge lies, and the product is positive. On a hollow one it leans back over the facet,
        // and the product is negative.
        const bool isHollow = Dot(next.normal, across) * (Dot(a, across) - (low + high) / 2) < 0;
        facet.isHollow = isHollow;
        if (isHollow) return;
        facet.across = across;
        facet.middle = (low + high) / 2;
        facet.halfWidth = (high - low) / 2;
        // Half the angle between the two normals spans half the facet: at 30 degrees and a half
        // width of 10 the radius is 10 / sin 15 = 38.6. The min keeps rounding from taking the
        // argument of asin above 1.
        facet.radius = facet.halfWidth / std::sin(std::asin(std::min(sine, 1.0)) / 2);
        return;
    }
}

std::vector<Face_s> facesOf(int part) {
    std::vector<Face_s> faces;
    Vector_c system[3];
    const solids::SolidMode mode(checkedMode);
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
    if (!solid || !models().GetCoordinateSystem(part, system)) return faces;
    const Axes_s axes = axesOf(part, system);
    for (const solids::Face_s& face : solid->faces) {
        Face_s& found = faces.emplace_back();
        for (const int vertex : solid->loops[face.firstLoop].vertices) found.polygon.push_back(solid->vertices[vertex]);
        found.inward = -face.normal;
        found.side = sideOf(found.inward, axes.along, axes.up);
        roundOff(found, *solid, face);
    }
    markCuts(part, faces);
    return faces;
}

// --- Bars, as they are bent

struct Bars_s {
    int id = 0;
    bool isStrand = false;  // cut flush with the ends
    double cover = 0;       // that they were given
    std::vector<BarLine_s> lines;
    solids::Solid_t owner = nullptr;  // of those that reach into another part, as starters do: what lies in both is covered by this one
};

Bars_s barsOf(int rebar) {
    const std::unique_ptr<coCommonObject_c> object(model::GetCoCreatorInterface()->CreateFromObject(rebar));
    const auto* bars = dynamic_cast<const coRebar_c*>(object.get());
    // An object that is no coRebar_c keeps its number but has no lines, so the checks find nothing
    // on it.
    if (!bars) return {.id = rebar, .lines = {}};
    const std::vector<double> covers = bars->GetOnPlaneOffsets();
    Bars_s found{.id = rebar,
                 .isStrand = bars->GetKind() == REBAR_STRAND,
                 .cover = std::max(covers.empty() ? 0 : std::ranges::max(covers), bars->GetFromPlaneOffset()),
                 .lines = bars->GetBarPolylines(31)};
    constexpr double chordError = 0.04;  // chords of a ring lie nearer to the inner face: by less than is negligible
    for (BarLine_s& bar : found.lines) bar.points = reinforcement::CentreLine({bar.points, bar.bends, bar.diameter}, chordError);
    return found;
}

// --- Concrete

double lengthInside(const solids::Solid_t& solid, const Vector_c& a, const Vector_c& b) {
    std::vector<Vector_c> crossings;
    double inside = 0;
    solids::IntersectLine(solid, a, b, crossings, &inside);
    return inside;
}

// A part and what is cast with it: bars of the one may reach into the next.
class Concrete_c {
public:
    // `reach` spans the part and its bars, with 1 to spare: FindOthers looks there for concrete
    // that a bar enters far from the part itself.
    Concrete_c(int part, const std::vector<Bars_s>& bars) : part(part), own(solids::GetQueryInterface()->sol_create(part)) {
        models().GetExtrema(part, 0, reach);
        for (const Bars_s& one : bars)
            for (const BarLine_s& line : one.lines)
                for (const Vector_c& point : line.points) reach.Add(point);
        reach.Grow(1);
    }

    bool IsInOwn(const Vector_c& a, const Vector_c& b) const { return lengthInside(own, a, b) > geometry::Distance(a, b) - tolerance; }
    bool Covers(const Bars_s& bars, const Vector_c& a, const Vector_c& b) const {  // this stretch of them
        // Without an owner these are the part's own bars, and the stretch counts wherever it lies.
        // For bars of another part it must lie wholly in this concrete and outside that of the
        // owner.
        return !bars.owner || (IsInOwn(a, b) && lengthInside(bars.owner, a, b) < tolerance);
    }
    double LengthInside(const Vector_c& a, const Vector_c& b) {  // more where the others lie in each other
        // If the part alone holds the stretch, the others needn't be looked for or built. The sum
        // may exceed the true length, so it is fit for comparing with a lower limit, as the
        // callers do.
        const double inside = lengthInside(own, a, b), length = geometry::Distance(a, b);
        return inside > length - tolerance ? length : inside + LengthInOthers(a, b);
    }
    std::vector<double> CrossingsOf(const Vector_c& a, const Vector_c& b) {  // with any surface, as lengths from a
        std::vector<Vector_c> points;
        solids::IntersectLine(own, a, b, points);
        if (!others) FindOthers();
        for (const solids::Solid_t& solid : *others) {
            std::vector<Vector_c> more;
            solids::IntersectLine(solid, a, b, more);
            points.insert(points.end(), more.begin(), more.end());
        }
        // The lengths are unsorted and may repeat where two solids share a face; findOutside sorts
        // them and passes over pieces of no length.
        std::vector<double> lengths;
        for (const Vector_c& point : points) lengths.push_back(geometry::Distance(a, point));
        return lengths;
    }
    bool GoesOnBeyond(const Vector_c& tip, const Vector_c& before) const {  // as on the other side of an opening
        constexpr double far = 1e5;
        // The last leg is followed beyond the tip. Concrete of the part itself further on means
        // that the bar ends in a gap of it, so findOutside doesn't take it for a starter.
        return lengthInside(own, tip, tip + geometry::Normalised(tip - before) * far) > tolerance;
    }
    bool IsInOpening(const Vector_c& p, const Vector_c& along) const {  // as a trimmer does from whose door the wall has gone
        constexpr double far = 1e5;
        Vector_c system[3];
        if (!models().GetCoordinateSystem(part, system)) return false;
        const Vector_c x = system[1] - system[0], y = system[2] - system[0];
        return std::ranges::any_of(std::array{x, y, Cross(x, y)}, [&](const Vector_c& axis) {
            const Vector_c aside = Normalised(axis) - along * Dot(Normalised(axis), along);
            // An axis within 30 degrees of the bar leaves less than 0.5 aside, as sin 30 is 0.5,
            // and tells nothing about what lies to its sides.
            if (geometry::Length(aside) < 0.5) return false;
            const Vector_c reach = Normalised(aside) * far;
            return lengthInside(own, p, p + reach) > tolerance && lengthInside(own, p, p - reach) > tolerance;
        });
    }
    bool IsBeside(const Vector_c& p, const Vector_c& along, double within) {  // as a bar is that was moved off its face to the wrong side
        // Two directions square to the bar. The helper axis changes for a nearly upright bar,
        // whose cross product with z would shrink to nothing.
        const Vector_c a = Normalised(std::abs(along.z) < 0.9 ? Cross(along, {0, 0, 1}) : Cross(along, {1, 0, 0})), b = Cross(along, a);
        const auto isConcrete = [&](const Vector_c& way) { return LengthInside(p, p + way * within) > tolerance; };
        return isConcrete(a) || isConcrete(-a) || isConcrete(b) || isConcrete(-b);
    }
    void AwaitNeighbours() { areNeighboursAwaited = true; }         // while one models, bars may end where a floor will come
    bool IsOtherConcreteAt(const Vector_c& a, const Vector_c& b) {  // cast with this one or not
        // Says yes without looking, so isJoint excuses a bar that ends at a face where nothing has
        // been modelled yet.
        if (areNeighboursAwaited) return true;
        if (!neighbours) FindNeighbours();
        return std::ranges::any_of(*neighbours, [&](const solids::Solid_t& solid) { return lengthInside(solid, a, b) > tolerance; });
    }
    double LengthInOthers(const Vector_c& a, const Vector_c& b) {
        if (!others) FindOthers();
        double sum = 0;
        for (const solids::Solid_t& solid : *others) sum += lengthInside(solid, a, b);
        return sum;
    }

private:
    void FindNeighbours() {
        // Set before the search, so that an empty result is remembered too and the search isn't
        // repeated.
        neighbours.emplace();
        geometry::Extrema_c around;
        models().GetExtrema(part, 0, around);
        around.Grow(touching);
        for (const int id : models().ObjectsInBox(around)) {
            if (id == part || models().dbGetObjectType(id) != DB_PART || !models().IsConcrete(id)) continue;
            if (const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id)) neighbours->push_back(solid);
        }
    }
    void FindOthers() {  // of its cast unit; of concrete that is cast in place, whatever touches it, or touches that, where its bars go
        others.emplace();
        const auto isInPlace = [](int id) {
            constexpr int inPlace = 1;
            const auto* record = model::store::Db().Get<db_part_s>(id);
            return record && record->castUnitType == inPlace;
        };
        Ids_t candidates = models().IsInCastUnit(part) ? model::GetListedMembers(models().GetAssemblyOf(part)) : Ids_t();
        if (isInPlace(part)) std::ranges::copy_if(models().ObjectsInBox(reach), std::back_inserter(candidates), isInPlace);
        // A part can come from the cast unit and from the box as well; left in twice, it would
        // count double in LengthInOthers.
        std::ranges::sort(candidates);
        const auto repeated = std::ranges::unique(candidates);
        candidates.erase(repeated.begin(), repeated.end());
        std::erase_if(candidates,
                      [this](int id) { return id == part || models().dbGetObjectType(id) != DB_PART || !models().IsConcrete(id); });
        // Spreads outward from the part: what touches it joins, then what touches that. With a
        // wall on a footing and a slab on the wall, the slab is reached from the footing through
        // the wall. Joined parts leave the candidates, so none joins twice and the loop ends.
        Ids_t joined{part};
        for (size_t i = 0; i < joined.size(); ++i) {
            geometry::Extrema_c around, box;
            models().GetExtrema(joined[i], 0, around);
            around.Grow(1);
            std::erase_if(candidates, [&](int id) {
                if (!models().GetExtrema(id, 0, box) || !box.Overlaps(around)) return false;
                if (const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id)) others->push_back(solid);
                joined.push_back(id);
                return true;
            });
        }
    }

    const int part;
    const solids::Solid_t own;
    geometry::Extrema_c reach;  // of the part with its bars
    std::optional<std::vector<solids::Solid_t>> others, neighbours;
    bool areNeighboursAwaited = false;
};

struct Outside_s {
    std::vector<double> lengths;  // of each stretch of a bar that lies outside
    bool isStarter = false;       // it only goes on beyond a face, to be lapped there: that concrete needn't be modelled yet
    bool isBeside = false;        // but there is some, from which it lies as far as it should lie in it

    double Sum() const { return std::accumulate(lengths.begin(), lengths.end(), 0.0); }
};

// Cuts a leg that isn't wholly in the part at the surfaces it meets, keeps the pieces outside the
// concrete and joins those that follow on each other. Positions run along the whole bar, bends
// included. Cancelling ends the loop with what was found so far.
Outside_s findOutside(Concrete_c& concrete, const BarLine_s& bar, double cover) {
    constexpr double shortestLap = 10;  // in diameters
    struct Stretch_s {
        double begin, end;  // along the bar
        bool isInOpening;
        double beside;  // how much of it lies beside concrete
    };
    std::vector<Stretch_s> stretches;
    double along = 0;
    for (size_t i = 1; i < bar.points.size() && !cncl_cancel_pressed(); ++i) {
        const Vector_c &a = bar.points[i - 1], &b = bar.points[i];
        const double length = geometry::Distance(a, b), before = along;
        along += length;
        if (length < tolerance || concrete.IsInOwn(a, b)) continue;
        std::vector<double> ends = concrete.CrossingsOf(a, b);
        // The ends of the leg complete the list: a leg of 1000 that meets a surface at 300 gives
        // the pieces 0 to 300 and 300 to 1000.
        ends.insert(ends.end(), {0, length});
        std::ranges::sort(ends);
        for (size_t end = 1; end < ends.size(); ++end) {
            const auto at = [&](double where) { return a + (b - a) * (where / length); };
            const double from = ends[end - 1], to = ends[end];
            // Between two crossings a piece lies either in or out, so half its length parts the
            // two cases with plenty of room for rounding.
            if (to - from < tolerance || concrete.LengthInside(at(from), at(to)) > (to - from) / 2) continue;
            const bool isInOpening = concrete.IsInOpening(at((from + to) / 2), Normalised(b - a)),
                       isBeside = concrete.IsBeside(at((from + to) / 2), Normalised(b - a), cover + bar.diameter);
            const double beside = isBeside ? to - from : 0;
            // A piece that starts where the last stretch ended belongs to it, also past a bend. It
            // is then told as one length, which remembers if a piece of it lay in an opening.
            if (!stretches.empty() && stretches.back().end > before + from - tolerance) {
                stretches.back().end = before + to;
                stretches.back().isInOpening |= isInOpening;
                stretches.back().beside += beside;
            } else {
                stretches.push_back({before + from, before + to, isInOpening, beside});
            }
        }
    }
    // Done after the joining, or a longer stretch made up of small pieces would be lost.
    std::erase_if(stretches, [](const Stretch_s& one) { return one.end - one.begin <= touching; });
    Outside_s outside;
    for (const Stretch_s& one : stretches) outside.lengths.push_back(one.end - one.begin);
    // A starter has one stretch outside, at an end of the bar, with more than 1 of the bar left
    // inside and no concrete of the part further on. With diameter 16 it must stand out by at
    // least 160; a shorter one counts as leaving the concrete. The count is tested first, as the
    // other conditions read stretches[0].
    outside.isStarter = stretches.size() == 1 && !stretches[0].isInOpening && outside.lengths[0] >= shortestLap * bar.diameter &&
                        outside.lengths[0] < along - touching &&
                        ((stretches[0].begin < touching && !concrete.GoesOnBeyond(bar.points[0], bar.points[1])) ||
                         (stretches[0].end > along - touching && !concrete.GoesOnBeyond(bar.points.back(), bar.points.end()[-2])));
    outside.isBeside = outside.isStarter && stretches[0].beside > outside.lengths[0] / 2;
    return outside;
}

Outside_s findWorst(Concrete_c& concrete, const Bars_s& bars) {
    Outside_s worst;
    int beside = 0, starters = 0;  // the first of a row may well lie beside a wall that crosses the next one
    for (const BarLine_s& bar : bars.lines) {
        const Outside_s one = findOutside(concrete, bar, bars.cover);
        starters += one.isStarter;
        beside += one.isBeside;
        // A bar that leaves the concrete ranks above a starter whatever their lengths: 5 outside
        // outranks a starter of 800. Within the same class the greater sum wins, and a bar that
        // stays inside doesn't replace the empty result.
        const auto rank = [](const Outside_s& of) { return std::pair(!of.lengths.empty() && !of.isStarter, of.Sum()); };
        if (rank(one) > rank(worst)) worst = one;
    }
    // With 3 of 5 starters beside concrete, 6 exceeds 5 and the row no longer passes as starters;
    // with 2 of 5 it still does.
    worst.isStarter &= 2 * beside <= starters;
    return worst;
}

// --- Cover

// How far the surface of the bar reaches from its axis: nowhere where the bar ends squarely before the face, or nearly so, as a curved one
// does before the end of its wall.
double reachTowards(const Vector_c& inward, const BarLine_s& bar, size_t leg) {  // that ends at this point
    constexpr double square = 0.1;
    // Leg i runs from point i - 1 to point i. Numbers off either end give 0, so the caller may ask
    // for the legs before and after without testing.
    if (leg < 1 || leg >= bar.points.size()) return 0;
    // The sine of the angle between the leg and the inward direction. A bar along the face has 1
    // and reaches by its full radius; at 30 degrees a diameter of 20 reaches 0.5 * 10 = 5. Below
    // 0.1, some 6 degrees, it counts as square.
    const double aside = geometry::Length(Cross(Normalised(bar.points[leg] - bar.points[leg - 1]), inward));
    return aside < square ? 0 : aside * bar.diameter / 2;
}

// The stretches of a line that lie behind the face, from one share of it to another.
std::vector<std::pair<double, double>> behind(const Face_s& face, const Vector_c& a, const Vector_c& b) {
    // The shares at which the line passes the edges of the face, seen square to it. Over a face
    // with a notch there may be several stretches.
    std::vector<double> shares{0, 1};
    std::vector<std::pair<double, double>> stretches;
    for (size_t i = 0; i < face.polygon.size(); ++i) {
        const Vector_c &corner = face.polygon[i], &next = face.polygon[(i + 1) % face.polygon.size()];
        const Vector_c across = Cross(next - corner, face.inward);
        const double along = Dot(b - a, across), share = std::abs(along) > 1e-9 ? Dot(corner - a, across) / along : 0;
        if (share > 0 && share < 1) shares.push_back(share);
    }
    std::ranges::sort(shares);
    // No edge is passed within a piece, so its middle speaks for the whole of it.
    for (size_t i = 1; i < shares.size(); ++i)
        if (geo_point_in_polygon_3d(a + (b - a) * ((shares[i - 1] + shares[i]) / 2), static_cast<int>(face.polygon.size()),
                                    face.polygon.data(), tolerance))
            stretches.emplace_back(shares[i - 1], shares[i]);
    return stretches;
}

// The face may lie between two parts. One that is cast apart covers only bars that end flush with it, and those of others.
bool isJoint(const Face_s& face, const Vector_c& point, double depth, const Bars_s& bars, Concrete_c& concrete) {
    // A test stretch of length 1, from 0.5 to 1.5 outside the face and opposite the point,
    // whatever its depth.
    const Vector_c before = point - face.inward * (depth + 0.5), further = before - face.inward;
    const bool isAnyConcrete = bars.owner || std::abs(depth) < touching;
    return concrete.LengthInOthers(before, further) >= 0.5 || (isAnyConcrete && concrete.IsOtherConcreteAt(before, further));
}

// Gives the smallest cover that falls short, or nothing when the cover suffices. Points beyond the
// face and places where the bar passes through it are left out, as these are a matter of leaving
// the concrete; so are places where the face is a joint.
std::optional<double> smallestShortCover(const Face_s& face, const Bars_s& bars, double required, Concrete_c& concrete) {
    std::optional<double> smallest;
    for (const BarLine_s& bar : bars.lines) {
        if (cncl_cancel_pressed()) break;
        const auto depthOf = [&](const Vector_c& point) { return Dot(point - face.polygon[0], face.inward); };
        const bool goesOnBeyond = std::ranges::any_of(bar.points, [&](const Vector_c& point) { return depthOf(point) < -touching; });
        for (size_t i = 1; i < bar.points.size(); ++i) {
            const Vector_c &a = bar.points[i - 1], &b = bar.points[i];
            // A cheap sorting out before the polygon is looked at: the whole leg is deep enough
            // even if it reaches by its full radius, or it lies wholly beyond the face.
            if (std::min(depthOf(a), depthOf(b)) - bar.diameter / 2 >= required || std::max(depthOf(a), depthOf(b)) < -touching) continue;
            const auto consider = [&](double share) {
                const Vector_c point = a + (b - a) * share;
                double reach = reachTowards(face.inward, bar, i);
                // At a corner of the bar two legs meet, and the one that reaches further towards
                // the face counts.
                if (share == 0) reach = std::max(reach, reachTowards(face.inward, bar, i - 1));
                if (share == 1) reach = std::max(reach, reachTowards(face.inward, bar, i + 1));
                // At depth 35 a bar of diameter 20 along a flat face has 35 + 0 - 10 = 25; with 30
                // required it is 5 short.
                const double depth = depthOf(point), cover = depth + face.BulgeAt(point) - reach;
                const double slack = face.isHollow && face.isOfCut ? unround : negligible;
                if (depth < -touching || required - cover <= slack || cover >= smallest.value_or(required)) return;
                // Stands last because it cuts solids: by now the point is known to be short, and
                // shorter than those before it.
                if ((depth < tolerance && goesOnBeyond) || isJoint(face, point, depth, bars, concrete)) return;
                // Keeps a tiny negative value from being told as -0.0, and lets shortestCovers see
                // a bar that just touches the face as having 0.
                smallest = std::abs(cover) < negligible ? 0 : cover;
            };
            for (const auto& [from, to] : behind(face, a, b)) {
                const auto at = [&](double place) { return a + (b - a) * std::lerp(from, to, place); };
                if (!concrete.Covers(bars, at(0.49), at(0.51))) continue;
                // Depth changes evenly along a leg and the bulge falls off towards the edges of a
                // facet, so the smallest cover lies at an end of the stretch.
                consider(from);
                consider(to);
                const bool isAlongFace = std::abs(depthOf(at(0)) - depthOf(at(1))) < touching;
                if (isAlongFace) consider((from + to) / 2);  // both ends may lie at joints
            }
        }
    }
    return smallest;
}

using Covers_t = std::array<double, 6>;  // by side

bool readCovers(int part, Covers_t& required) {
    double stored[6] = {};  // right, left, bottom, top, end, start
    if (!models().GetRequiredCover(part, stored)) return false;
    // Brought into the order of the side numbers, one less than the number being the place: TOP is
    // 5, so its cover goes from stored[3] to place 4.
    required = {stored[5], stored[4], stored[1], stored[0], stored[3], stored[2]};
    return true;
}

bool asksForCover(int part) {
    double cover[6] = {};
    return models().GetRequiredCover(part, cover) && std::ranges::max(cover) > 0;
}

std::vector<Bars_s> allBarsOf(int part) {
    std::vector<Bars_s> bars;
    for (const int rebar : models().GetRebars(part)) bars.push_back(barsOf(rebar));
    return bars;
}

struct Short_s {
    double cover;
    int side;
};
constexpr int atOpening = 0;                                   // a round one has many faces
using Shortest_t = std::map<std::pair<size_t, int>, Short_s>;  // of each bar on each side

// `leaving`: those that are known to leave the concrete.
Shortest_t shortestCovers(int part, const std::vector<Bars_s>& rebars, const Covers_t& required, Concrete_c& concrete,
                          const std::set<size_t>& leaving) {
    Shortest_t shortest;
    for (const Face_s& face : facesOf(part))
        for (size_t i = 0; i < rebars.size(); ++i) {
            if (cncl_cancel_pressed()) break;
            const bool isEnd = face.side == 1 || face.side == 2;
            if (face.side < 1 || (rebars[i].isStrand && isEnd)) continue;
            const auto cover = smallestShortCover(face, rebars[i], required[size_t(face.side - 1)], concrete);
            // A bar known to leave the concrete through an opening also touches or crosses its
            // edge; telling that again would repeat its first line.
            const bool isToldAlready = cover && *cover <= 0 && face.isOfCut && leaving.contains(i);
            if (!cover || isToldAlready) continue;
            // Faces of cuts share the key 0, which is no side's number. try_emplace leaves an
            // entry that is already there as it is, and the next line lowers it: 25 followed by 22
            // becomes 22, with the side where 22 was found.
            Short_s& known = shortest.try_emplace({i, face.isOfCut ? atOpening : face.side}, *cover, face.side).first->second;
            if (*cover < known.cover) known = {*cover, face.side};
        }
    return shortest;
}

std::string textOf(const char* content, int id, const char* field) {
    const auto value = model::GetContentValue(content, id, field);
    const auto* const text = value ? std::get_if<std::string>(&*value) : nullptr;
    return text ? *text : std::string();
}

std::string marksAndNames(int rebar, int part) {  // "R\\5 STIRRUP in W\\1 WALL"
    return textOf("REBAR", rebar, "POS") + ' ' + textOf("REBAR", rebar, "NAME") + " in " +
           textOf("ASSEMBLY", models().GetAssemblyOf(part), "ASSEMBLY_POS") + ' ' + textOf("PART", part, "NAME");
}

std::string lineOf(const char* word, int rebar, int part, const std::string& what) {
    return std::string(word) + " -> " + models().GetIdentificationText(rebar) + " <-> " + models().GetIdentificationText(part) + " " +
           what + "  (" + marksAndNames(rebar, part) + ")\n";
}

bool tellShortest(int part, const std::vector<Bars_s>& rebars, const Covers_t& required, const Shortest_t& shortest) {
    for (const auto& [where, found] : shortest) {
        const std::string place = where.second == atOpening ? " at an opening" : "";
        write(lineOf(
            "Failing", rebars[where.first].id, part,
            tools::FormatText("%s - %.1f < %.1f", coverCheckSideName(found.side), found.cover, required[size_t(found.side - 1)]) + place));
    }
    return !shortest.empty();
}

// --- Bars that reach into other parts, as starters do

geometry::Extrema_c insideOf(int part) {  // what only touches it lies beside it
    geometry::Extrema_c box;
    models().GetExtrema(part, 0, box);
    box.Grow(-5);
    return box;
}

Ids_t barsOfOthersIn(int part) {
    Ids_t found = asksForCover(part) ? models().ObjectsInBox(insideOf(part)) : Ids_t();
    std::erase_if(found, [part](int id) {
        // Objects that aren't bars are given this part as owner and so fall out together with its
        // own bars; bars without an owner go too.
        const int owner = models().dbGetObjectType(id) == DB_REBAR ? models().GetFatherOfType(DB_REBAR, id) : part;
        return !owner || owner == part;
    });
    return found;
}

std::vector<Bars_s> withTheirOwners(const Ids_t& rebars) {
    std::vector<Bars_s> bars;
    for (const int id : rebars) {
        bars.push_back(barsOf(id));
        bars.back().owner = solids::GetQueryInterface()->sol_create(models().GetFatherOfType(DB_REBAR, id));
    }
    // With a null owner, Covers would take them for the part's own bars.
    std::erase_if(bars, [](const Bars_s& one) { return !one.owner; });
    return bars;
}

// Each stretch needs the cover that the concrete around it asks for.
coverVerdict_e checkBarsOfOthers(int part, const Ids_t& ids) {
    Covers_t required;
    if (ids.empty() || !readCovers(part, required)) return coverIsEnough;
    const geometry::SystemScope global({});
    const solids::SolidMode mode(checkedMode);
    const std::vector<Bars_s> rebars = withTheirOwners(ids);
    Concrete_c concrete(part, rebars);
    return tellShortest(part, rebars, required, shortestCovers(part, rebars, required, concrete, {})) ? coverIsShort : coverIsEnough;
}

Ids_t partsBeyond(int rebar, const std::set<int>& known) {  // other ones into which it may reach
    geometry::Extrema_c box;
    if (!models().GetExtrema(rebar, 0, box)) return {};
    Ids_t parts = models().ObjectsInBox(box);
    std::erase_if(parts, [&](int id) {
        return known.contains(id) || !coverCheckIsConcretePart(id) || !asksForCover(id) || !insideOf(id).Overlaps(box);
    });
    return parts;
}

// In parts that are not checked themselves
std::map<int, Ids_t> barsBeyond(const Ids_t& checked) {
    // Checked parts look for bars of others themselves in coverCheckPart; leaving them out here
    // keeps a bar from being told twice.
    const std::set<int> known(checked.begin(), checked.end());
    std::map<int, Ids_t> found;
    for (const int part : checked)
        for (const int rebar : coverCheckIsConcretePart(part) ? models().GetRebars(part) : Ids_t())
            for (const int other : partsBeyond(rebar, known)) found[other].push_back(rebar);
    return found;
}

}  // namespace

const char* coverCheckSideName(int side) {
    static constexpr const char* names[] = {"START", "END", "LEFT", "RIGHT", "TOP", "BOTTOM"};
    return side >= 1 && side <= 6 ? names[side - 1] : "";
}

bool coverCheckIsConcretePart(int object) {
    const int kind = models().GetPartCode(object) / 10;
    return kind >= 3 && kind <= 8;
}

Ids_t coverCheckBarsTooNear(int part) {
    Covers_t required;
    if (!asksForCover(part) || !readCovers(part, required)) return {};
    const geometry::SystemScope global({});
    const std::vector<Bars_s> rebars = allBarsOf(part);
    if (rebars.empty()) return {};
    const solids::SolidMode mode(checkedMode);
    Concrete_c concrete(part, rebars);
    concrete.AwaitNeighbours();
    Ids_t found;
    for (const auto& [where, cover] : shortestCovers(part, rebars, required, concrete, {}))
        if (!std::ranges::count(found, rebars[where.first].id)) found.push_back(rebars[where.first].id);
    return found;
}

bool coverCheckLacksBeyond(int rebar) {
    const geometry::SystemScope global({});
    const solids::SolidMode mode(checkedMode);
    const std::vector<Bars_s> bars = withTheirOwners({rebar});
    // The bar's own part is passed as known and so left out; the first other part with too little
    // cover settles the answer.
    return !bars.empty() && std::ranges::any_of(partsBeyond(rebar, {models().GetFatherOfType(DB_REBAR, rebar)}), [&](int part) {
        Covers_t required;
        if (!readCovers(part, required)) return false;
        Concrete_c concrete(part, bars);
        return !shortestCovers(part, bars, required, concrete, {}).empty();
    });
}

bool coverCheckIsNearer(int rebar, int part, double cover) {
    const geometry::SystemScope global({});
    const solids::SolidMode mode(checkedMode);
    const bool isOwn = models().GetFatherOfType(DB_REBAR, rebar) == part;
    // An own bar keeps a null owner, by which Covers and isJoint tell it from one of another part.
    const std::vector<Bars_s> bars = isOwn ? std::vector{barsOf(rebar)} : withTheirOwners({rebar});
    if (bars.empty()) return false;
    Covers_t required;
    required.fill(cover);
    Concrete_c concrete(part, bars);
    if (!shortestCovers(part, bars, required, concrete, {}).empty()) return true;
    const Outside_s outside = isOwn ? findWorst(concrete, bars[0]) : Outside_s();
    return !outside.lengths.empty() && !outside.isStarter;
}

namespace {

coverVerdict_e checkOwnBars(int part) {
    Covers_t required;
    if (!readCovers(part, required)) return coverIsEnough;
    const geometry::SystemScope global({});
    const std::vector<Bars_s> rebars = allBarsOf(part);
    if (rebars.empty()) return coverIsEnough;

    const solids::SolidMode mode(checkedMode);
    Concrete_c concrete(part, rebars);
    coverVerdict_e verdict = coverIsEnough;
    std::set<size_t> leaving;           // bars that leave the concrete: that is told once
    std::vector<std::string> starters;  // told last: who expects them would overlook the others
    for (size_t i = 0; i < rebars.size(); ++i) {
        const Bars_s& bars = rebars[i];
        const Outside_s outside = findWorst(concrete, bars);
        if (outside.lengths.empty()) continue;
        // Starters are entered too, so that they aren't told again at an opening.
        leaving.insert(i);
        std::string lengths;
        for (const double length : outside.lengths) lengths += tools::FormatText(lengths.empty() ? "%.1f" : " and %.1f", length);
        lengths = "- " + lengths + " outside the concrete";
        if (outside.isStarter) {
            starters.push_back(lineOf("Starter", bars.id, part, lengths));
        } else {
            write(lineOf("Failing", bars.id, part, lengths));
            verdict = coverIsShort;
        }
    }
    if (tellShortest(part, rebars, required, shortestCovers(part, rebars, required, concrete, leaving))) verdict = coverIsShort;
    for (const std::string& line : starters) write(line);
    // Starters weigh less than a failure and become the verdict when nothing else was found.
    return verdict == coverIsEnough && !starters.empty() ? coverHasStarters : verdict;
}

}  // namespace

// Both checks run and write their lines, whatever the first one finds. std::max needs the verdicts
// to rise from enough through starters to short.
coverVerdict_e coverCheckPart(int part) { return std::max(checkOwnBars(part), checkBarsOfOthers(part, barsOfOthersIn(part))); }

int coverCheckRun() {
    const Ids_t objects = mopGetSelectedShown();
    if (objects.empty()) {
        msgShowInfo("info", "cover_check_needs_concrete");
        return 0;
    }
    write("*** Cover thickness check (" + db_get_username() + "): " + now() + "\n", "w");
    cncl_display_cancel_dialog(1000);
    coverVerdict_e worst = coverIsEnough;
    for (size_t done = 0; done < objects.size() && !cncl_cancel_pressed();) {
        if (coverCheckIsConcretePart(objects[done])) worst = std::max(worst, coverCheckPart(objects[done]));
        cncl_set_progress_pos(1, static_cast<int>(100 * ++done / objects.size()));
    }
    for (const auto& [part, bars] : barsBeyond(objects))
        if (!cncl_cancel_pressed()) worst = std::max(worst, checkBarsOfOthers(part, bars));
    const bool hasConcrete = std::ranges::any_of(objects, coverCheckIsConcretePart);
    // The first case that fits decides: without concrete nothing else matters, and a missing
    // requirement is told when the check itself found nothing.
    if (cncl_cancel_pressed())
        msgShowCancelled();
    else
        msgShowInfo("info", !hasConcrete                                  ? "cover_check_needs_concrete"
                            : worst == coverIsShort                       ? "cover_is_too_thin"
                            : worst == coverHasStarters                   ? "bars_go_on_beyond_the_concrete"
                            : std::ranges::none_of(objects, asksForCover) ? "cover_is_not_asked_for"
                                                                          : "cover_is_thick_enough");
    write((cncl_cancel_pressed() ? GetCancelledCheckNote() : "*** Operation finished: ") + now() + "\n\n");
    if (cncl_cancel_pressed()) NoteCancelledCheck("QZ_COVER_THICKNESS_CHECK_LOG");
    if (const std::string log = pathOf("QZ_COVER_THICKNESS_CHECK_LOG"); worst != coverIsEnough && !log.empty())
        qzShowReportInListDialog(log.c_str());
    cncl_delete_cancel_dialog();
    return worst != coverIsEnough;
}

bool coverCheckRebarExtent(int object, geometry::Extrema_c& box) {
    const std::unique_ptr<coCommonObject_c> handle(model::GetCoCreatorInterface()->CreateFromObject(object));
    const auto* mesh = dynamic_cast<const coRebarMesh_c*>(handle.get());
    geometry::Extrema_c found;
    if (mesh)
        for (const BarLine_s& bar : mesh->GetBarPolylines(31))
            for (const Vector_c& point : bar.points) found.Add(point);
    else if (!models().GetSolidExtrema(object, found))
        return false;
    if (found.IsEmpty()) return false;
    found.Grow(100);
    box = found;
    return true;
}

int coverCheckPairDistance(int a, int b, int code, double rebarTolerance, double otherTolerance, bool isCoverTested) {
    const auto isRebar = [](int id) { return models().dbGetObjectType(id) == DB_REBAR; };
    // Puts the bar first; if neither of the two is one, the answer is -1 and nothing is measured.
    if (!isRebar(a)) std::swap(a, b);
    if (!isRebar(a)) return -1;
    if (isRebar(b)) return models().TestDistance(a, b, code, rebarTolerance);
    int material = 0;
    std::string name;
    const std::unique_ptr<coCommonObject_c> other(model::GetCoCreatorInterface()->CreateFromObject(b));
    if (!isCoverTested && other && other->GetProperty("proMATERIAL", name) && models().GetMaterialCatalog() &&
        models().GetMaterialCatalog()->GetMaterialType(name, material) && material == 2)
        return -1;  // a bar lies in concrete
    // The tolerance for other objects applies when cover is tested; otherwise 0 takes its place.
    return models().TestDistance(a, b, code, isCoverTested ? otherTolerance : 0);
}

DA_CALLBACK_AS(acmdCheckCoverThickness, coverCheckRun);
