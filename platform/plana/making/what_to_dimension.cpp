#include "plana/making/what_to_dimension.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <numbers>
#include <optional>
#include <set>

#include "armora/bars.h"
#include "corpa/model/model.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/firm_options.h"
#include "plana/making/along_arc.h"
#include "plana/making/bar_rows.h"
#include "plana/making/climbing.h"
#include "plana/making/cut_bars.h"
#include "plana/making/making.h"
#include "plana/making/places.h"
#include "plana/making/ring.h"
#include "plana/making/round_walls.h"
#include "plana/making/settings.h"
#include "plana/making/taper.h"
#include "plana/making/unfolded.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Extrema_c;

namespace drawings {

Feature_s cornerOf(int object, const Extrema_c& box, bool right, bool top) {
    return {object, top ? (right ? 3 : 4) : (right ? 2 : 1), {right ? box.max.x : box.min.x, top ? box.max.y : box.min.y, 0}};
}

namespace {

using Axis_t = double Vector_c::*;
constexpr Axis_t X = &Vector_c::x, Y = &Vector_c::y;
constexpr double same = 0.05;       // millimetres of the model
constexpr double square = 0.99999;  // cosine: what stands more askew would get shorter distances than it has
const double askew = std::sqrt(1 - square * square);
constexpr double farthestArc = 120;  // on paper: a rafter that is welded to its small ridge plate is far longer than any sheet

constexpr size_t fewestInRow = 3;

enum Ways_e { Along = 1, Across = 2 };
int waysOf(int setting) { return setting == 0 ? 0 : setting == 2 ? Along : setting == 3 ? Across : Along | Across; }

Vector_c directionOf(const drView_s& view, Axis_t axis) {  // in the model
    Vector_c unit;
    unit.*axis = 1;
    return geometry::TransformDirection(systemOf(view.system).toGlobal, unit);
}

bool shows(const drView_s& view, const Vector_c& direction) {
    return std::ranges::any_of(std::array{X, Y}, [&](Axis_t axis) { return std::abs(Dot(directionOf(view, axis), direction)) > 0.9999; });
}

class Gatherer_c : public ToTell_s {
public:
    Gatherer_c(const drView_s& view, const drPartDimensioning_s& s) : view(view), map(view), settings(s) {
        parts = partsIn(view);
        if (parts.empty() || !extentIn(view.system, parts.front(), main)) return;
        for (const int part : parts)
            if (Extrema_c own; extentIn(view.system, part, own)) whole.Add(own);
        if (isSection(view) && state().modelLibrary->IsConcrete(parts.front()))
            for (const int part : parts) {
                const CutArea_s area = sectionOf(part, view);
                std::ranges::copy(area.corners, std::back_inserter(section));
                for (const int word : area.chords) chords.emplace(part, word);
            }
        if (!section.empty()) main = Extrema_c();
        for (const Feature_s& corner : section) main.Add(corner.point);
        for (const auto axis : {X, Y})
            if (!section.empty()) {
                whole.min.*axis = std::max(whole.min.*axis, view.box.min.*axis);
                whole.max.*axis = std::min(whole.max.*axis, view.box.max.*axis);
            }
        AddNeighbours();
        things = bendTextsIn(view, parts.front());
        if (settings.main_part_shape) {
            GatherCuts();
            LeaveOutContained();
            JoinNotches();
            GatherTaper();
            GatherFigures();
            GatherJoints();
        }
        GatherHoles();
        if (settings.pos_sec != 2) {
            GatherRings();
            GatherSecondaries();
        }
        LeaveOutTreads();
        LeaveOutRepeated();
        JoinRows();
        if (settings.RebarDimensioningOn) {
            GatherBars();
            GatherStrands();
        }
        JoinNeighbours();
        if (settings.pos_sec != 2) LeaveMainBetweenHoles();
        GatherGrid();
        section.empty() ? GatherOverall() : GatherSection();
    }

private:
    void AddNeighbours() {  // lines stand beyond them, too, and beyond the starters of the part
        for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
            const auto* part = state().current->store.Get<drPart_s>(id);
            const bool isBar = part && part->kind == GR_K_REBAR;
            Extrema_c own;
            if (!part || !(isBar ? !part->neighbour : part->neighbour && part->kind == GR_K_PART) ||
                !extentIn(view.system, part->model, own) || (isBar && !IsStarter(own)))
                continue;
            for (const auto axis : {X, Y}) {
                own.min.*axis = std::max(own.min.*axis, view.box.min.*axis);
                own.max.*axis = std::min(own.max.*axis, view.box.max.*axis);
            }
            whole.Add(own);
        }
    }
    bool IsStarter(const Extrema_c& bars) const {
        constexpr double least = 150;
        return std::ranges::any_of(std::array{X, Y}, [&](Axis_t axis) {
            return bars.min.*axis < main.min.*axis - least || bars.max.*axis > main.max.*axis + least;
        });
    }

    void Add(Chain_s chain) {  // the ends of the main part need no dimension of their own
        std::erase_if(chain.points, [&](const Feature_s& f) {
            const double at = f.point.*chain.axis;
            return std::abs(at - main.min.*chain.axis) < same || std::abs(at - main.max.*chain.axis) < same;
        });
        if (!chain.points.empty()) chains.push_back(chain);
    }

    void AddSkewed(const Skewed_s& group) {  // unless an equal one lies before or behind it
        const auto isThere = [&](const Skewed_s& other) {
            return Dot(other.along, group.along) > square &&
                   std::ranges::equal(other.points, group.points, [](const auto& a, const auto& b) {
                       return std::hypot(a.point.x - b.point.x, a.point.y - b.point.y) < same;
                   });
        };
        if (std::ranges::none_of(skewed, isThere)) skewed.push_back(group);
    }

    void Occupy(const Extrema_c& box) {
        const Vector_c a = map.ToPaper(box.min), b = map.ToPaper(box.max);
        things.push_back({std::min(a.x, b.x), a.y, std::max(a.x, b.x), b.y});
    }

    void GatherCuts() {
        Chain_s upper{.kind = Chain_s::Gathered, .axis = X}, lower{.kind = Chain_s::Gathered, .axis = X, .below = true};
        std::vector<Chain_s> shortLegs;
        const bool isToldFlat = hasFlatPattern(view), withRoundOnes = !isTurnedOff("QZ_CREATE_ROUND_HOLE_DIMENSIONS");
        std::vector<Feature_s> ofCuts;
        std::map<int, bool> isCutLow;
        const auto cutOf = [](const Feature_s& corner) { return corner.word / cornersOfACut; };
        for (const int part : parts) {
            if (part != parts.front() && !IsCastWithMain(part)) continue;
            std::map<int, std::vector<Cut_s>> seenIn;  // by view
            for (const Cut_s& cut : cutsOf(part, view.system)) {
                Occupy(cut.box);
                if (cut.name != "bend" && isToldFlat) continue;
                if (IsRound(cut) && (!withRoundOnes || cut.name == "s")) continue;  // a round plate is told by its diameter
                int most = 0;                                                       // faces that one of the views sees edge-on
                const bool here = isBestView(view, [&](const drView_s& other) {
                    const auto [cuts, isNew] = seenIn.try_emplace(other.id);
                    if (isNew) cuts->second = cutsOf(part, other.system);
                    for (const Cut_s& seen : cuts->second)
                        if (seen.name == cut.name) {
                            const int clearness = seen.openings.empty() ? seen.edgeOn : seen.LooksThrough();
                            most = std::max(most, clearness);
                            return scoreIn(other, seen.box, clearness);
                        }
                    return unseen;
                });
                const bool hasOwnBends = cut.name == "bend" && !isBentIn(part, view.system);  // of a part that is bent in space
                if (!here && !hasOwnBends && (most || !IsFirstToShowDepth())) continue;  // an end that is skewed both ways needs both views
                if (!cut.corners.empty())
                    isCutLow[cutOf(cut.corners.front())] = cut.box.max.y < main.max.y - same && cut.box.min.y < main.min.y + same;
                if (!cut.openings.empty()) {
                    TellOpenings(cut, upper, lower);
                    continue;
                }
                for (const Feature_s& corner : Telling(cut, X)) {
                    const bool isCast = part == parts.front() && state().modelLibrary->IsConcrete(part);
                    if (cut.name != "s") {
                        ofCuts.push_back(corner);
                        continue;
                    }
                    const bool isLow =
                        isCast ? isOnLowerSide(part, view.system, corner.point) : corner.point.y < (main.min.y + main.max.y) / 2;
                    (isLow ? lower : upper).points.push_back(corner);
                }
                Chain_s across{Chain_s::OfOne, Y, Telling(cut, Y)};
                across.beyond = cut.name == "bend";                                                             // angles stand there
                if (const Stair_s stair = cut.name == "s" ? StairOf(part) : Stair_s(); !stair.slope.empty()) {  // risers, and its waist
                    Chain_s soffit = across;
                    const auto isLow = [&](const Feature_s& f) { return isOnLowerSide(part, view.system, f.point); };
                    std::erase_if(across.points, isLow);
                    std::erase_if(soffit.points, std::not_fn(isLow));
                    const Vector_c along = geometry::Normalised(stair.slope[1].point - stair.slope[0].point);
                    if (!stair.inner.empty())
                        AddSkewed({{stair.slope[0], stair.inner[stair.inner.size() / 2]}, {-along.y, along.x, 0}, along, 0});
                    else  // it is not equally thick all along
                        Add(soffit);
                }
                Add(across);
                if (cut.name == "bend") GatherShortLegs(part, cut, shortLegs);
            }
        }
        std::vector<Feature_s> makers = ofCuts;  // where an opening runs into another one its side is told with its own
        tieToMakers(makers, view, {1, 0, 0});
        for (size_t i = 0; i < ofCuts.size(); ++i) {
            const auto maker = isCutLow.find(cutOf(makers[i]));
            const bool isLow = maker != isCutLow.end() ? maker->second : isCutLow[cutOf(ofCuts[i])];
            (isLow ? lower : upper).points.push_back(maker != isCutLow.end() ? makers[i] : ofCuts[i]);
        }
        for (Chain_s* chain : {&upper, &lower}) {
            std::set<int> cuts;
            for (const Feature_s& corner : chain->points) cuts.insert(corner.word / 1000);
            if (const int count = int(cuts.size()); areCutsAlike(settings, count)) chain->alike = {ALIKE_CUTS, count, {parts.front()}, {}};
            chain->side = settings.part_prefered_side;
            Add(*chain);
        }
        chains.insert(chains.end(), shortLegs.begin(), shortLegs.end());  // last: the others would leave out the corners that these tell
    }

    // Who marks them out turns the tube over between them: above it stands where the one in front lies, below it the one behind.
    void TellOpenings(const Cut_s& cut, Chain_s& upper, Chain_s& lower) {
        const auto isAt = [](double place, double low, double high) {
            return std::min(std::abs(place - low), std::abs(place - high)) < same;
        };
        const Extrema_c& first = cut.openings.front();
        for (const Extrema_c& opening : cut.openings) {
            const bool isFirst = &opening == &first;
            std::vector<Feature_s> corners = cut.corners;
            std::erase_if(corners, [&](const Feature_s& f) {
                return !isAt(f.point.x, opening.min.x, opening.max.x) || !isAt(f.point.y, opening.min.y, opening.max.y);
            });
            std::ranges::copy(corners, std::back_inserter((isFirst ? upper : lower).points));
            const bool isLevel = isAt(opening.min.y, first.min.y, first.min.y) && isAt(opening.max.y, first.max.y, first.max.y);
            if (isFirst || !isLevel) Add({.kind = Chain_s::OfOne, .axis = Y, .points = corners, .below = !isFirst});
        }
    }

    // The last leg of a bent beam, where another one reaches further: what the whole part measures doesn't tell it.
    void GatherShortLegs(int part, const Cut_s& bend, std::vector<Chain_s>& legs) const {
        const model::ProfileSize_s& size = model::GetProfileSize(model().Get<db_part_s>(part)->profile);
        const double outside = state().modelLibrary->IsPlate(part) ? std::min(size.height, size.width) / 2 : 0;  // kinks of folded plates
        for (const Feature_s& end : legEndsOf(part, view.system))
            for (const auto& [along, across] : {std::pair(X, Y), std::pair(Y, X)}) {
                const auto away = [&end](const Feature_s& kink, Axis_t axis) { return std::abs(kink.point.*axis - end.point.*axis); };
                const double at = end.point.*along;
                if (std::min(at - main.min.*along, main.max.*along - at) < outside + same) continue;
                const auto isOnLeg = [&](const Feature_s& kink) {
                    return away(kink, across) < outside + same && away(kink, along) > outside + same;
                };
                std::vector<Feature_s> kinks;
                std::ranges::copy_if(bend.corners, std::back_inserter(kinks), isOnLeg);
                if (kinks.empty()) continue;
                const Feature_s kink = *std::ranges::min_element(kinks, {}, [&](const Feature_s& f) { return away(f, along); });
                const bool isLow = end.point.*across < (main.min.*across + main.max.*across) / 2;
                legs.push_back(
                    {.kind = Chain_s::OfOne, .axis = along, .points = {kink, end}, .below = isLow, .inside = true, .ofSize = true});
            }
    }

    struct Stair_s {
        std::vector<Feature_s> slope;  // below the steps, from its lower end to the upper one; empty: it is no stair
        std::vector<Feature_s> inner;  // corners between steps, as long as they lie equally far from the slope
    };
    Stair_s StairOf(int part) const {
        Stair_s stair;
        const bool isUpright = directionOf(view, Y).z > 0.9999;
        if (!isUpright || !state().modelLibrary->IsConcrete(part) || !state().modelLibrary->IsContourPlate(part)) return stair;
        std::vector<Feature_s> corners = featuresOf(part, view);
        std::erase_if(corners, [](const Feature_s& f) { return f.word < FIRST_PLATE_CORNER || f.word >= GRID_LOW; });
        constexpr size_t leastCorners = 8;  // of three steps
        if (corners.size() < leastCorners) return stair;
        const auto length = [&](size_t i) { return geometry::Distance(corners[i].point, corners[(i + 1) % corners.size()].point); };
        size_t longest = 0;
        for (size_t i = 1; i < corners.size(); ++i)
            if (length(i) > length(longest)) longest = i;
        Feature_s low = corners[longest], high = corners[(longest + 1) % corners.size()];
        if (low.point.y > high.point.y) std::swap(low, high);
        const Vector_c along = geometry::Normalised(high.point - low.point), across{-along.y, along.x, 0};
        constexpr double least = 0.2;
        if (std::min(std::abs(along.x), along.y) < least) return stair;
        stair.slope = {low, high};
        const auto away = [&](const Feature_s& f) { return std::abs(Dot(f.point - low.point, across)); };
        std::ranges::sort(corners, {}, away);
        size_t first = 2;  // after those of the slope itself
        while (first + 2 < corners.size() && away(corners[first + 2]) - away(corners[first]) > 1) ++first;
        if (first + 2 >= corners.size()) return stair;
        std::ranges::copy_if(corners, std::back_inserter(stair.inner),
                             [&](const Feature_s& f) { return std::abs(away(f) - away(corners[first])) < 1; });
        std::ranges::sort(stair.inner, {}, [](const Feature_s& f) { return f.point.x; });
        return stair;
    }

    // A notch whose places across the part another cut tells with its own needs no line for them.
    void LeaveOutContained() {
        const auto placesOf = [](const Chain_s& chain) {
            std::set<std::pair<int, long>> places;
            for (const Feature_s& f : chain.points) places.emplace(f.object, std::lround(f.point.*chain.axis / same));
            return places;
        };
        const auto isTold = [&](const Chain_s& chain, const Chain_s& by) {
            const auto own = placesOf(chain), others = placesOf(by);
            return chain.axis == by.axis && by.kind == Chain_s::OfOne && !by.beyond && others.size() > own.size() &&
                   std::ranges::includes(others, own);
        };
        std::erase_if(chains, [&, all = chains](const Chain_s& chain) {
            return chain.kind == Chain_s::OfOne && std::ranges::any_of(all, [&](const Chain_s& by) { return isTold(chain, by); });
        });
    }

    // Notches of a profile above one another, at the same end, share the line that tells how deep they are.
    void JoinNotches() {
        if (state().modelLibrary->IsContourPlate(parts.front())) return;
        const auto reach = [](const Chain_s& chain) {
            const auto [first, last] = std::ranges::minmax(chain.points, {}, [](const Feature_s& f) { return f.point.x; });
            return std::pair(first.point.x, last.point.x);
        };
        std::vector<Chain_s> joined;
        for (const Chain_s& chain : chains) {
            const auto isAbove = [&](const Chain_s& other) {
                const auto [from, to] = reach(chain);
                const auto [otherFrom, otherTo] = reach(other);
                const bool isAtSameEnd = std::max(from, otherFrom) < main.min.x + same || std::min(to, otherTo) > main.max.x - same;
                return isAtSameEnd && chain.kind == Chain_s::OfOne && other.kind == Chain_s::OfOne && chain.axis == Y && other.axis == Y &&
                       !chain.beyond && !other.beyond && chain.points.front().object == other.points.front().object;
            };
            if (const auto other = std::ranges::find_if(joined, isAbove); other != joined.end())
                other->points.insert(other->points.end(), chain.points.begin(), chain.points.end());
            else
                joined.push_back(chain);
        }
        chains = joined;
    }

    void GatherTaper() {  // how high or wide the small end is
        const auto taper = taperOf(parts.front(), view.system);
        const bool here = taper && isBestView(view, [&](const drView_s& other) {
                              const auto seen = taperOf(parts.front(), other.system);
                              return seen && seen->name == taper->name ? scoreIn(other, seen->box, seen->edgeOn) : unseen;
                          });
        if (!here) return;
        for (const Axis_t axis : {X, Y}) Add({Chain_s::OfOne, axis, taper->corners});
    }

    // At the edge of the box there is no steel below or above these: the workshop measures them from the axis.
    void SetByAxis(Chain_s& across) const {
        const Vector_c at = across.points.front().point;
        const auto height = taperOf(parts.front(), view.system) ? heightAt(parts.front(), view.system, at.x) : std::nullopt;
        const double middle = (main.min.y + main.max.y) / 2;
        const auto isOnAxis = [middle](const Feature_s& f) { return std::abs(f.point.y - middle) < same; };
        if (!height || height->first < main.min.y + 1 || std::abs(height->first + height->second - 2 * middle) > 2 * same ||
            std::ranges::all_of(across.points, isOnAxis))
            return;
        across.points.push_back({parts.front(), MIDDLE_LINE, {at.x, middle, 0}});
        across.inside = true;
    }

    // Nobody marks a curve by points that lie closer together than this along the axis: of such, the outermost stay.
    std::vector<Feature_s> Telling(const Cut_s& whole, Axis_t axis) const {
        if (const auto line = lineOfEnd(whole)) return *line;
        if (!whole.isCurved) return whole.corners;
        Cut_s cut = whole;
        if (settings.main_part_radius_dims) LeaveToRadii(cut, axis);
        constexpr double little = 2;
        const double middle = (cut.box.min.*axis + cut.box.max.*axis) / 2;
        std::vector<Feature_s> corners = cut.corners, told;
        std::ranges::stable_sort(corners, std::greater(), [&](const Feature_s& f) { return std::abs(f.point.*axis - middle); });
        std::vector<double> places{main.min.*axis, main.max.*axis};
        for (const Feature_s& corner : corners) {
            const double at = corner.point.*axis;
            const auto isAt = [at](double place) { return std::abs(at - place) < same; };
            const auto isBeside = [at](double place) { return std::abs(at - place) < little; };
            if (std::ranges::none_of(places, isAt) && std::ranges::any_of(places, isBeside)) continue;
            places.push_back(at);
            told.push_back(corner);
        }
        return told;
    }

    // Of a skewed end that the view shows as a line its outermost points tell all: those of the web between them lie on it. Bends may lie
    // in a line, too, as those of a flat pattern, and each has its place.
    static std::optional<std::vector<Feature_s>> lineOfEnd(const Cut_s& cut) {
        if (cut.isCurved || !cut.edgeOn || cut.corners.size() < 3 || cut.name == "bend") return {};
        const Vector_c &low = cut.box.min, &high = cut.box.max;
        for (const auto& [a, b] : {std::pair(low, high), std::pair(Vector_c{low.x, high.y, 0}, Vector_c{high.x, low.y, 0})}) {
            const Vector_c along = geometry::Normalised(Vector_c{b.x - a.x, b.y - a.y, 0}), across{-along.y, along.x, 0};
            const auto isOnLine = [&](const Feature_s& f) { return std::abs(Dot(f.point - Vector_c{a.x, a.y, 0}, across)) < same; };
            if (!std::ranges::all_of(cut.corners, isOnLine)) continue;
            const auto [first, last] = std::ranges::minmax(cut.corners, {}, [&](const Feature_s& f) { return Dot(f.point, along); });
            return std::vector{first, last};
        }
        return {};
    }

    // Between two square edges a rounding is told by its radius, and its edges by where they lie: not by where they end.
    void LeaveToRadii(Cut_s& cut, Axis_t axis) const {
        if (cut.corners.empty()) return;
        const Axis_t other = axis == X ? Y : X;
        const int part = cut.corners.front().object, word = cut.corners.front().word / cornersOfACut;
        const double largest = doubleOption("QZ_MAX_AUTOMATIC_RADIUS_DIMENSION", 0);
        std::vector<Feature_s> left = cut.corners;
        for (const Round_s& round : roundsOf(part, view.system)) {
            if (round.word / cornersOfACut != word || (largest > 0 && round.radius > largest)) continue;
            const auto isEndOf = [&](Axis_t along, Axis_t across) {  // of the edge along this axis
                return [&, along, across](const Feature_s& f) {
                    return std::abs(f.point.*along - round.centre.*along) < same &&
                           std::abs(std::abs(f.point.*across - round.centre.*across) - round.radius) < same;
                };
            };
            const auto ends = isEndOf(axis, other);
            if (std::ranges::count_if(cut.corners, ends) == 1 && std::ranges::count_if(cut.corners, isEndOf(other, axis)) == 1)
                std::erase_if(left, ends);
        }
        cut.corners = left;
    }

    static bool IsRound(const Cut_s& cut) {  // it is told by how far it reaches on each side
        const auto isTold = [&cut](const Feature_s& corner, Axis_t axis) {
            const double low = cut.box.min.*axis, high = cut.box.max.*axis, at = corner.point.*axis;
            return std::min({std::abs(at - low), std::abs(at - high), std::abs(at - (low + high) / 2)}) < same;
        };
        return cut.isCurved && cut.corners.size() == 4 &&
               std::ranges::all_of(cut.corners, [&](const Feature_s& corner) { return isTold(corner, X) && isTold(corner, Y); });
    }

    // A corbel has no drawing of its own: the mould is built from that of the cast unit.
    bool IsCastWithMain(int part) const {
        return state().modelLibrary->IsConcrete(parts.front()) && state().modelLibrary->IsConcrete(part) && IsPositionWanted(part);
    }

    // The line in which an object is dimensioned: that of those like it, or the one of all others.
    class Lines_c {
    public:
        Lines_c(const Chain_s& ofOthers, const std::map<int, Alike_s>& alike) : alike(alike), lines{std::pair(Alike_s(), ofOthers)} {}
        void Put(int object, const std::vector<Feature_s>& points, int count = 1) {
            const auto found = alike.find(object);
            const Alike_s own = found == alike.end() ? Alike_s() : found->second;
            auto line = std::ranges::find_if(lines, [&](const auto& l) { return l.first.IsWith(own); });
            if (line == lines.end()) {
                lines.emplace_back(own, lines.front().second);
                line = lines.end() - 1;
                line->second.points.clear();
                line->second.alike.kind = own.kind;
            }
            Chain_s& chain = line->second;
            chain.points.insert(chain.points.end(), points.begin(), points.end());
            if (!own.kind || std::ranges::count(chain.alike.items, own.item)) return;
            chain.alike.items.push_back(own.item);
            chain.alike.count += count;
        }
        // The nearest to the part first. Of parts that stand less than a millimetre apart one tells it: nobody welds by more.
        std::vector<Chain_s> AllToWeld() const {
            std::vector<Chain_s> chains = All();
            for (Chain_s& chain : chains) {
                std::vector<Feature_s> kept;
                for (const Feature_s& f : chain.points) {
                    const auto isBeside = [&](const Feature_s& other) {
                        const double apart = std::abs(other.point.*chain.axis - f.point.*chain.axis);
                        return other.object != f.object && apart > same && apart < 0.95;
                    };
                    if (std::ranges::none_of(kept, isBeside)) kept.push_back(f);
                }
                chain.points = kept;
            }
            return chains;
        }
        std::vector<Chain_s> All() const {
            std::vector<Chain_s> chains;
            for (size_t i = 1; i <= lines.size(); ++i) chains.push_back(lines[i % lines.size()].second);
            return chains;
        }

    private:
        const std::map<int, Alike_s> alike;
        std::vector<std::pair<Alike_s, Chain_s>> lines;
    };

    void GatherFigures() {
        const double largest = doubleOption("QZ_MAX_AUTOMATIC_RADIUS_DIMENSION", 0);
        std::set<std::pair<int, long>> falls;  // that upright sides of openings tell, each once
        for (const int part : parts) {
            std::vector<Turn_s> turns = turnsOf(part, view.system);
            const bool isCoped = part != parts.front() && isRoundBar(part) && !state().modelLibrary->IsPolybeam(part) && !isAlongArc(part);
            if (isCoped) std::erase_if(turns, [](const Turn_s& turn) { return !turn.IsAngle(); });  // by the tube on which it stands
            const bool hasFaces = std::ranges::any_of(turns, [part](const Turn_s& turn) { return radiusOf(part, turn) == RADIUS_OF_FACE; });
            for (const Turn_s& turn : turns) {
                if (turn.from != Turn_s::ANY && turn.from != (settings.main_part_bevel_angle == 1 ? Turn_s::LENGTH : Turn_s::SQUARE))
                    continue;
                if (!turn.IsAngle() && largest > 0 && geometry::Distance(turn.centre, turn.points[0]) > largest) continue;
                const RadiusOf_e of = radiusOf(part, turn);
                if (hasFaces && of == RADIUS_OF_LINE) continue;
                const bool isRadiusWanted = settings.main_part_radius_dims || of == RADIUS_OF_FACE;
                if (turn.IsAngle() ? settings.main_part_bevel != 2 || part != parts.front() : !isRadiusWanted) continue;
                const bool isPlate = state().modelLibrary->IsPlate(part) || state().modelLibrary->IsContourPlate(part);
                if (turn.IsAngle() && isPlate && boolOption("QZ_BEVEL_DIMENSIONS_FOR_PROFILES_ONLY")) continue;
                if (turn.IsAngle() && state().modelLibrary->IsConcrete(part) && IsSquare(turn)) continue;  // formwork is, unless told
                const bool here = isBestView(view, [&](const drView_s& other) {
                    const std::vector<Turn_s> seen = turnsOf(part, other.system);
                    Extrema_c box;
                    if (turn.isCompound && !LooksAlong(other)) return unseen;
                    if (!std::ranges::count(seen, turn.word, &Turn_s::word) || !extentIn(other.system, part, box)) return unseen;
                    return scoreIn(other, box, (box.max.x - box.min.x) * (box.max.y - box.min.y) / 10);
                });
                const bool isOfFloor = here && turn.IsAngle() && isPlate && state().modelLibrary->IsConcrete(part);
                if (const auto fall = isOfFloor ? FallBeside(turn) : std::nullopt; fall && !falls.emplace(part, *fall).second) continue;
                if (here) figures.push_back({part, turn});
            }
        }
    }

    std::optional<long> FallBeside(const Turn_s& upright) const {  // in hundredths of a degree; none: neither leg stands upright
        std::array<Vector_c, 2> legs;
        for (size_t i = 0; i < 2; ++i)
            legs[i] =
                geometry::TransformDirection(systemOf(view.system).toGlobal, geometry::Normalised(upright.points[i] - upright.centre));
        constexpr double plumb = 1 - 1e-6;
        if (std::ranges::none_of(legs, [](const Vector_c& leg) { return std::abs(leg.z) > plumb; })) return {};
        return std::lround(std::abs(std::asin(std::clamp(Dot(legs[0], legs[1]), -1., 1.))) * 18000 / std::numbers::pi);
    }

    static bool IsSquare(const Turn_s& turn) {
        return std::abs(Dot(geometry::Normalised(turn.points[0] - turn.centre), geometry::Normalised(turn.points[1] - turn.centre))) <
               0.001;
    }

    void GatherJoints() {  // between its pours
        for (const Axis_t axis : {X, Y}) {
            Chain_s joints{.axis = axis};
            for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
                const auto* const joint = state().current->store.Get<drPart_s>(id);
                Extrema_c box;
                if (!joint || joint->kind != GR_K_POUR_BREAK || !extentIn(view, joint->model, box)) continue;
                const Vector_c size = box.max - box.min;
                if (size.*axis < same && size.*(axis == X ? Y : X) > same)
                    std::ranges::copy(featuresOf(joint->model, view), std::back_inserter(joints.points));
            }
            if (IsFirstToShow(axis)) Add(joints);
        }
    }

    void GatherHoles() {
        Chain_s along{.kind = Chain_s::Gathered,
                      .axis = X,
                      .side = settings.screw_prefered_side,
                      .inside = !settings.main_part_screw_pos,
                      .ofHoles = true};
        Chain_s extreme{.kind = Chain_s::Overall, .axis = X, .side = settings.screw_prefered_side, .inside = true, .ofHoles = true};
        const std::vector<Holes_s> drilled = holesAndStudsIn(view);
        std::vector<int> bolts;
        std::vector<Feature_s> onArc;
        for (const Holes_s& holes : drilled) bolts.push_back(holes.bolts);
        Lines_c lines(along, findAlike(settings, bolts, view.world));
        const std::set<int> ofMain = BoltsInMain();
        for (const Holes_s& holes : drilled) {
            Occupy(holes.box);
            const bool inMain = ofMain.contains(holes.bolts);
            int ways = waysOf(inMain ? settings.screw_main_internal : settings.screw_sec_internal);
            if (const auto up = inMain && ways ? AxisOfArc() : std::nullopt; up && std::abs(Dot(holes.axis, *up)) < askew) {
                if (std::abs(up->z) > square) {
                    std::ranges::copy(holes.centres, std::back_inserter(onArc));
                    continue;
                }
                ways &= std::abs(up->x) > square ? Along : Across;  // the other one would be foreshortened
            }
            const bool isFromSides = inMain && state().modelLibrary->IsConcrete(parts.front()) && !IsFacedInAnyView(holes.bolts);
            if (isFromSides) ways &= (IsToldAcross(holes, X) ? Along : 0) | (IsToldAcross(holes, Y) ? Across : 0);
            if (!ways || !(isFromSides || isBestViewOfHoles(view, holes.bolts))) continue;
            const bool isAskew = !inMain && holes.facing > 0.5 && holes.facing < square;  // the view from its edge tells the rest
            if (isAskew) ways &= (std::abs(holes.axis.x) < askew ? Along : 0) | (std::abs(holes.axis.y) < askew ? Across : 0);
            std::vector<Feature_s> centres = holes.centres;
            const int how = inMain ? settings.MainSkewedBoltGroupDim : settings.SecSkewedBoltGroupDim;
            const Vector_c own = centres.size() > 1 ? geometry::Normalised(centres[1].point - centres[0].point) : Vector_c{};
            if (how && !isAskew && std::min(std::abs(own.x), std::abs(own.y)) > 0.002) {
                AddSkewed({centres, own});
                AddSkewed({centres, {-own.y, own.x, 0}});
                if (how == 1) centres.resize(1);
            }
            if (ways & Along && boolOption("QZ_DIMENSION_ALL_BOLT_GROUPS_SEPARATELY")) {
                Chain_s own = along;
                own.kind = Chain_s::OfOne;
                own.points = centres;
                Add(own);
            } else if (ways & Along) {
                lines.Put(holes.bolts, centres, int(holes.centres.size()));
            }
            if (ways & Across) {
                Chain_s across = along;
                across.kind = Chain_s::OfOne;
                across.axis = Y;
                across.points = centres;
                across.inside |= !settings.pos_cent_screw && IsCentred(holes.box);
                if (inMain && !across.inside) SetByAxis(across);
                Add(across);
            }
            if (settings.extreme_bolts == 2 || (settings.extreme_bolts == 1 && inMain))
                extreme.points.insert(extreme.points.end(), centres.begin(), centres.end());
        }
        if (!onArc.empty()) GatherAlongArc(onArc);
        for (Chain_s line : lines.All()) {
            line.inside |= IsOfLeg();
            const size_t known = chains.size();
            Add(line);
            if (IsOfLeg() && chains.size() > known) std::ranges::copy(EndsOfLeg(), std::back_inserter(chains.back().points));
        }
        if (extreme.points.size() < 2) return;
        const auto [first, last] = std::ranges::minmax(extreme.points, {}, [](const Feature_s& f) { return f.point.x; });
        extreme.points = {first, last};
        if (settings.bolts_to_work_points) std::ranges::copy(WorkPoints(), std::back_inserter(extreme.points));
        chains.push_back(extreme);
    }

    // As those for the dowels in a corbel: each view from aside tells how far they lie across it.
    bool IsFacedInAnyView(int bolts) const {
        constexpr double slantwise = 0.5;
        return std::ranges::any_of(all().GetViews(), [&](int id) {
            const drView_s* other = state().current->ViewById(id);
            if (!other || other->part_id != view.part_id || other->view_type == GR_V_3D) return false;
            const std::vector<Holes_s> seen = holesAndStudsIn(*other);
            const auto holes = std::ranges::find(seen, bolts, &Holes_s::bolts);
            return holes != seen.end() && holes->facing > slantwise && scoreIn(*other, holes->box, 0) != unseen;
        });
    }
    bool IsToldAcross(const Holes_s& holes, Axis_t axis) const {
        const Vector_c direction = directionOf(view, axis);
        return std::abs(holes.axis.*axis) < askew &&
               isBestView(view, [&](const drView_s& other) { return shows(other, direction) && !cutsOut(other) ? 0 : unseen; });
    }

    std::set<int> BoltsInMain() const {  // and in what is cast with it
        const bool isCast = state().modelLibrary->IsConcrete(parts.front());
        std::set<int> bolts;
        for (const int part : parts)
            if (part == parts.front() || (isCast && state().modelLibrary->IsConcrete(part)))
                std::ranges::copy(state().modelLibrary->GetBolts(part), std::inserter(bolts, bolts.end()));
        return bolts;
    }

    // Of a main part that is bent to an arc, in this view. None: it isn't, or no view shows the arc, along which holes are measured.
    std::optional<Vector_c> AxisOfArc() const {
        const auto* part = model().Get<db_part_s>(parts.front());
        const auto arc = part ? model::objects::ArcOf(*part) : std::nullopt;
        const auto upIn = [&](const drView_s& other) { return geometry::TransformDirection(systemOf(other.system).toLocal, arc->up); };
        const auto showsIt = [&](int id) {
            const drView_s& other = *state().current->ViewById(id);
            return other.part_id == view.part_id && other.view_type != GR_V_3D && !cutsOut(other) && std::abs(upIn(other).z) > square;
        };
        return arc && !cutsOut(view) && std::ranges::any_of(all().GetViews(), showsIt) ? std::optional(upIn(view)) : std::nullopt;
    }

    // Who bends the bar marks its holes along the flange, from where that ends.
    void GatherAlongArc(const std::vector<Feature_s>& holes) {
        const auto centre = featureAt(parts.front(), ARC_CENTRE, view), start = featureAt(parts.front(), WORK_START, view);
        const solids::Solid_t solid = centre && start ? plainSolid(parts.front()) : nullptr;
        if (!solid) return;
        const Vector_c middle = (main.min + main.max) / 2, from = *start - *centre;
        const double radius = geometry::Distance(holes.front().point, *centre);
        const double way = geometry::Cross(from, Vector_c{middle.x, middle.y, 0} - *centre).z < 0 ? -1 : 1;
        const auto placeOf = [&](const Vector_c& p) {  // along the arc, from where its line begins
            const Vector_c to = p - *centre;
            const double angle = std::atan2(way * (from.x * to.y - from.y * to.x), from.x * to.x + from.y * to.y);
            return radius * (angle < -std::numbers::pi / 2 ? angle + 2 * std::numbers::pi : angle);
        };
        std::vector<Vector_c> flange;
        constexpr double thickness = 40;
        for (const Vector_c& vertex : solid->vertices) {
            const Vector_c p = geometry::TransformPoint(systemOf(view.system).toLocal, vertex);
            if (std::abs(std::hypot(p.x - centre->x, p.y - centre->y) - radius) < thickness) flange.push_back({p.x, p.y, 0});
        }
        if (flange.empty()) return;
        const auto [first, last] = std::ranges::minmax(flange, {}, placeOf);
        std::vector<Feature_s> points = holes;
        std::erase_if(points, [&](const Feature_s& f) { return std::abs(geometry::Distance(f.point, *centre) - radius) > thickness; });
        points.push_back(placeOn(parts.front(), first, view));
        points.push_back(placeOn(parts.front(), last, view));
        std::ranges::stable_sort(points, {}, [&](const Feature_s& f) { return placeOf(f.point); });
        const auto isBeside = [&](const Feature_s& a, const Feature_s& b) { return placeOf(b.point) - placeOf(a.point) < same; };
        points.erase(std::ranges::unique(points, isBeside).begin(), points.end());
        points.push_back({parts.front(), ARC_CENTRE, *centre});
        skewed.push_back({points, {}, {}, 8, false, true});
    }

    bool IsOfLeg() const {  // a section along one leg of a bent part: the other ones only stand in its way
        return section.empty() && isSection(view) && state().modelLibrary->IsPolybeam(parts.front()) &&
               (main.min.x < view.box.min.x - 1 || main.max.x > view.box.max.x + 1);
    }
    std::vector<Feature_s> EndsOfLeg() const {  // where it is sawn off, else where it is bent
        std::vector<Feature_s> ends;
        if (main.min.x > view.box.min.x - 1) ends.push_back(cornerOf(parts.front(), main, false, true));
        if (main.max.x < view.box.max.x + 1) ends.push_back(cornerOf(parts.front(), main, true, true));
        for (const Cut_s& cut : ends.empty() ? cutsOf(parts.front(), view.system) : std::vector<Cut_s>())
            for (const Feature_s& corner : cut.corners)
                if (ends.empty() && cut.name == "bend" && corner.point.x > view.box.min.x && corner.point.x < view.box.max.x)
                    ends.push_back(corner);
        return ends;
    }

    bool IsCentred(const Extrema_c& box) const {  // on the main part, across it
        return std::abs(box.min.y + box.max.y - main.min.y - main.max.y) < 2 * same;
    }

    // Things that lie near one another along the part share the line that tells where they are across it.
    void JoinNeighbours() {
        if (!settings.prog_no) return;
        const auto fits = [](const Chain_s& c) { return c.kind == Chain_s::OfOne && c.axis == Y && !c.beyond && !c.bars; };
        const auto reach = [](const Chain_s& c) {
            const auto [first, last] = std::ranges::minmax(c.points, {}, [](const Feature_s& f) { return f.point.x; });
            return std::pair(first.point.x, last.point.x);
        };
        const auto rest = std::ranges::stable_partition(chains, fits);
        std::vector<Chain_s> joined, others(rest.begin(), rest.end());
        chains.erase(rest.begin(), rest.end());
        std::ranges::stable_sort(chains, {}, reach);
        for (const Chain_s& chain : chains) {
            const auto [from, to] = reach(chain);
            const auto isNear = [&](const Chain_s& before) {
                const auto [first, last] = reach(before);
                return before.inside == chain.inside && from - last <= settings.subgroup_distance && to - first <= settings.subgroup_length;
            };
            const auto near = std::ranges::find_if(joined, isNear);
            if (near == joined.end()) {
                joined.push_back(chain);
                continue;
            }
            near->points.insert(near->points.end(), chain.points.begin(), chain.points.end());
            near->ofHoles &= chain.ofHoles;
        }
        joined.insert(joined.end(), others.begin(), others.end());
        chains = joined;
    }

    // Holes of an end plate, alike on both sides of the main part: how far they are apart is what the other side must fit.
    void LeaveMainBetweenHoles() {
        const Vector_c sight = geometry::TransformDirection(systemOf(view.system).toGlobal, {0, 0, 1});
        if (std::abs(Dot(sight, directionOf(FirstView(), X))) < 0.9999) return;
        for (Chain_s& chain : chains) {
            if (!chain.ofHoles || chain.inside) continue;
            const auto at = [axis = chain.axis](const Feature_s& f) { return f.point.*axis; };
            const auto [first, last] = std::ranges::minmax(chain.points, {}, at);
            const double before = main.min.*chain.axis - at(first), behind = at(last) - main.max.*chain.axis;
            chain.inside = before > same && std::abs(before - behind) < same &&
                           std::ranges::all_of(chain.points, [&](const Feature_s& f) { return IsInCentredPlate(f.object, chain.axis); });
        }
    }
    bool IsInCentredPlate(int bolts, Axis_t axis) const {
        return std::ranges::all_of(state().modelLibrary->GetConnection(bolts).parts, [&](int part) {
            Extrema_c own;
            return !std::ranges::count(parts, part) || !extentIn(view.system, part, own) ||
                   std::abs(own.min.*axis + own.max.*axis - main.min.*axis - main.max.*axis) < 2 * same;
        });
    }

    std::vector<Feature_s> WorkPoints() const { return EndsOf(parts.front()); }

    // Parts that stand round a tube at all angles are set from its end: the first one by its distance from the axis, each by the angle to
    // the one before it.
    void GatherRings() {
        const Vector_c length = directionOf(FirstView(), X);
        int endView = 0;
        for (const int id : all().GetViews()) {
            const drView_s* other = state().current->ViewById(id);
            const bool isOfIt = other && other->part_id == view.part_id && other->view_type != GR_V_3D && !cutsOut(*other);
            if (isOfIt && !endView && std::abs(geometry::TransformDirection(systemOf(other->system).toLocal, length).z) > 0.9999)
                endView = id;
        }
        for (const std::vector<int>& ring : endView ? ringsOf(parts) : std::vector<std::vector<int>>()) {
            turned.insert(ring.begin(), ring.end());
            if (endView == view.id) GatherRing(ring);
        }
    }

    void GatherRing(const std::vector<int>& ring) {
        const Feature_s axis{parts.front(), CENTRE, {(main.min.x + main.max.x) / 2, (main.min.y + main.max.y) / 2, 0}};
        std::vector<Feature_s> middles, corners;
        double reach = 0;
        for (const int part : ring) {
            middles.push_back({part, SPOKE, featureAt(part, SPOKE, view).value_or(axis.point)});
            for (int word = TURNED_CORNER; word < TURNED_CORNER + 4; ++word)
                if (const auto corner = featureAt(part, word, view)) {
                    reach = std::max(reach, geometry::Distance(*corner, axis.point));
                    if (part == ring.front()) corners.push_back({part, word, *corner});
                }
        }
        const Vector_c out = geometry::Normalised(middles.front().point - axis.point), aside{-out.y, out.x, 0};
        constexpr double beyond = 6;  // on paper
        angleLine = std::max(reach / view.scale, angleLine) + beyond;
        const auto angleOf = [&](const Feature_s& f) {
            return std::lround(std::atan2(f.point.y - axis.point.y, f.point.x - axis.point.x) * 1000);
        };
        const auto add = [&](const Feature_s& a, const Feature_s& b) {  // once: the next turn of a stair stands over the last one
            if (angleOf(a) == angleOf(b) || !angles.emplace(angleOf(a), angleOf(b)).second) return;
            const bool isLeftTurn = geometry::Cross(a.point - axis.point, b.point - axis.point).z > 0;
            skewed.push_back({{isLeftTurn ? a : b, isLeftTurn ? b : a, axis}, {}, {}, angleLine, true});
        };
        for (size_t i = 1; i < middles.size(); ++i) add(middles[i - 1], middles[i]);
        angleLine += beyond;
        const auto isSquare = [&](const Feature_s& f) {
            return std::min(std::abs(f.point.x - axis.point.x), std::abs(f.point.y - axis.point.y)) < 1;
        };
        if (std::ranges::none_of(middles, isSquare))  // else one sees how they stand
            add({parts.front(), 0, axis.point + Vector_c{out.x < 0 ? -reach : reach, 0, 0}}, middles.front());
        if (corners.empty()) return;
        const auto [near, far] = std::ranges::minmax(corners, {}, [&](const Feature_s& f) { return Dot(f.point, out); });
        const auto [right, left] = std::ranges::minmax(corners, {}, [&](const Feature_s& f) { return Dot(f.point, aside); });
        AddSkewed({{axis, OnOutline(near, out), OnOutline(far, out)}, out});
        AddSkewed({{OnOutline(right, aside), axis, OnOutline(left, aside)}, aside, out, 4 * beyond});  // outside of the angles
    }

    // Where the plate has no corner in this one of its box, the nearest that lies as far along the way.
    Feature_s OnOutline(const Feature_s& ofBox, const Vector_c& along) const {
        std::vector<Feature_s> outline = featuresOf(ofBox.object, view);
        std::erase_if(outline,
                      [&](const Feature_s& f) { return f.word < FIRST_CUT_CORNER || std::abs(Dot(f.point - ofBox.point, along)) > same; });
        const auto away = [&](const Feature_s& f) { return geometry::Distance(f.point, ofBox.point); };
        const auto nearest = std::ranges::min_element(outline, {}, away);
        return nearest == outline.end() || away(*nearest) < same ? ofBox : *nearest;
    }

    // A plate is set by one face and by its edges: along the main part in the first view, across it where it shows most of itself.
    void GatherSecondaries() {
        const Vector_c length = directionOf(FirstView(), X);
        Chain_s along{.kind = Chain_s::Gathered, .axis = X, .below = true, .side = settings.part_prefered_side};
        along.backwards = settings.position_from == 1;
        const std::vector<int> others(parts.begin() + 1, parts.end());
        const std::set<int> climbing = climbingAmong(parts, FirstView().system);
        std::vector<Chain_s> sizes;
        const bool isToLeadingEdge =
            boolOption("QZ_PART_POSITION_TO_LEADING_EDGE") &&
            (!state().modelLibrary->IsColumn(parts.front()) || boolOption("QZ_PART_POSITION_TO_LEADING_EDGE_IN_COLUMNS_ALSO"));
        Lines_c lines(along, findAlike(settings, others, view.world));
        std::vector<Layers_s> layers, infill[2];  // infill: below and above a post
        for (const int part : others) {
            Extrema_c own;
            if (!extentIn(view.system, part, own)) continue;
            Occupy(own);
            if (!IsPositionWanted(part)) continue;
            const Vector_c size = own.max - own.min, normal = normalOf(part, view.system).value_or(Vector_c{});
            const bool isTurned = turned.contains(part);  // its angle is told
            const bool isEdgeAskew = !isTurned && std::abs(normal.z) < askew && std::min(std::abs(normal.x), std::abs(normal.y)) > askew;
            const bool isAtEnd = IsAtEnd(own) && !(isEdgeAskew && (StandsOnSide(own) || IsOneOfFlight(part, normal)));
            if (isEdgeAskew) GatherAskew(part, normal, isAtEnd);
            if (const bool isLengthwise = std::abs(Dot(directionOf(view, X), length)) > 0.9999; isLengthwise && isEdgeAskew && !isAtEnd) {
                if (IsSeenEdgeOn(part)) GatherTread(part, own, lines);
                continue;
            }
            if (IsBarAskew(part) && !isTurned) TellSlantOfBar(part);
            for (const Axis_t axis : {X, Y}) {
                if (isEdgeAskew ? isAtEnd : std::abs(normal.z) > 0.5 && std::abs(normal.*axis) > askew) continue;
                const Vector_c direction = directionOf(view, axis);
                const bool lengthwise = std::abs(Dot(direction, length)) > 0.9999;
                if (isTurned && !lengthwise) continue;
                const bool here = isBestView(view, [&](const drView_s& other) {
                    Extrema_c seen;
                    if (!shows(other, direction) || !extentIn(other.system, part, seen)) return unseen;
                    if (lengthwise) return cutsOut(other) ? unseen : 0;
                    return scoreIn(other, seen, (seen.max.x - seen.min.x) * (seen.max.y - seen.min.y) / 10);
                });
                const bool isStep = climbing.contains(part);  // in the first view one line tells the heights of all
                if (!(isStep && axis == Y ? view.id == FirstView().id : here) ||
                    (!lengthwise && settings.pos_sec == 1 && settings.sec_part_dim_dir == 1))
                    continue;
                std::vector<Feature_s> points{cornerOf(part, own, false, false), cornerOf(part, own, axis == X, axis == Y)};
                const bool isThickness = size.*axis <= std::min({size.x, size.y, size.z}) + same;
                const bool isToldByMark = isThickness && !IsCastWithMain(part);
                if (settings.part_internal && settings.PartPositionTo && !isThickness) {
                    Chain_s ownSize{.kind = Chain_s::OfOne, .axis = axis, .points = points, .below = true};
                    ownSize.inside = ownSize.ofSize = true;
                    sizes.push_back(ownSize);
                }
                enum Edge_e { FIRST = 1, MIDDLE = 2, LAST = 3 };
                const int to = lengthwise && isToLeadingEdge ? (along.backwards ? LAST : FIRST) : int(settings.PartPositionTo);
                if (to == MIDDLE)
                    points = {{part, CENTRE, (own.min + own.max) / 2}};
                else if (to)
                    points = {points[to == FIRST ? 0 : 1]};
                else if (isThickness && isRoundBar(part))
                    points = {{part, CENTRE, (own.min + own.max) / 2}};
                else if (const auto heights = axis == Y && isThickness ? HeightsOfInclined(part, normal) : std::vector<Feature_s>();
                         !heights.empty())
                    points = heights;
                else if (isToldByMark)
                    points.erase(points.begin() + (own.min.*axis > main.max.*axis - same ? 0 : 1));
                else if (lengthwise == (axis == X) && IsBarAskew(part))  // a diagonal: by its line
                    points = EndsOf(part);
                if (isStep && points.size() > 1) points.resize(1);
                Chain_s one{.kind = Chain_s::OfOne, .axis = axis, .points = points, .below = true};
                one.inside = settings.pos_cent_part && axis == Y && IsCentred(own);
                if (axis == Y && !one.inside) SetByAxis(one);
                if (axis == X && lengthwise && StandsBetween(part, own)) continue;
                if (axis == X && lengthwise)
                    lines.Put(part, points);
                else if (axis == Y && isThickness && !one.inside && IsCastWithMain(part))
                    Put(one, own, layers);
                else if (axis == Y && !lengthwise && IsBarBeside(part, own))
                    Put(one, own, infill[own.min.y > main.min.y]);
                else
                    Add(one);
            }
        }
        for (const auto* found : {&infill[0], &infill[1], &layers})
            for (const Layers_s& some : *found) Add(some.chain);
        for (const Chain_s& line : lines.AllToWeld()) Add(line);
        std::ranges::copy(sizes, std::back_inserter(chains));  // last: they run from the edges by which the parts are set
    }

    // A gusset that leans along the main part and across it, as for the brace of a sloping roof: no view shows it from its edge. It is set
    // by the heights of its foot, at both ends, and of the corner that stands out furthest.
    std::vector<Feature_s> HeightsOfInclined(int plate, const Vector_c& normal) const {
        constexpr double seen = 0.035;  // 2 degrees
        if (!state().modelLibrary->IsContourPlate(plate) || std::min(std::abs(normal.x), std::abs(normal.z)) < seen) return {};
        std::vector<Vector_c> outline;
        {
            const geometry::SystemScope scope(systemOf(view.system));
            for (const db_corner_s& corner : state().modelLibrary->GetContour(plate)) outline.push_back(corner.p);
        }
        if (outline.size() < 3) return {};
        const double middle = (main.min.z + main.max.z) / 2;
        std::ranges::stable_sort(outline, {}, [middle](const Vector_c& p) { return std::abs(p.z - middle); });
        const double thickness = model::GetProfileSize(model().Get<db_part_s>(plate)->profile).Thickness();
        std::vector<Feature_s> edges = featuresOf(plate, view), heights;
        std::erase_if(edges, [](const Feature_s& f) { return f.word < FIRST_CUT_CORNER; });
        for (const Vector_c& corner : {outline[0], outline[1], outline.back()}) {  // of its lower face
            const auto isOther = [&](const Feature_s& f) { return std::hypot(f.point.x - corner.x, f.point.y - corner.y) > thickness + 1; };
            std::vector<Feature_s> own = edges;
            std::erase_if(own, isOther);
            if (own.empty()) return {};
            heights.push_back(*std::ranges::min_element(own, {}, [](const Feature_s& f) { return f.point.y; }));
        }
        return heights;
    }

    bool IsAtEnd(const Extrema_c& box) const { return box.min.x < main.min.x + same || box.max.x > main.max.x - same; }

    bool StandsOnSide(const Extrema_c& box) const {  // of the main part, as a plate that leans out over its end
        const double shared = std::min(box.max.y, main.max.y) - std::max(box.min.y, main.min.y);
        return !IsSeenAlongMain() && shared < (main.max.y - main.min.y) / 4;
    }

    // The first or last tread may reach the end of its stringer, as an end plate does.
    bool IsOneOfFlight(int part, const Vector_c& normal) const {
        const std::string mark = all().GetPositionText(part, 2);
        return !mark.empty() && std::ranges::any_of(parts, [&](int other) {
            Extrema_c own;
            if (other == part || all().GetPositionText(other, 2) != mark || !extentIn(view.system, other, own) || IsAtEnd(own))
                return false;
            const auto its = normalOf(other, view.system);
            return its && std::abs(Dot(*its, normal)) > square;
        });
    }

    // A knee rail from post to post: these set its ends.
    bool StandsBetween(int part, const Extrema_c& box) const {
        const auto isBar = [](int id) {
            return model().Get<db_part_s>(id) && !state().modelLibrary->IsPlate(id) && !state().modelLibrary->IsContourPlate(id) &&
                   !state().modelLibrary->IsConcrete(id);
        };
        const auto isPostAt = [&](int other, double end) {
            Extrema_c post;
            if (other == part || other == parts.front() || !isBar(other) || !extentIn(view.system, other, post)) return false;
            const Vector_c size = post.max - post.min;
            post.Grow(same);
            return size.y > 2 * size.x && end > post.min.x && end < post.max.x && post.Overlaps(box);
        };
        const auto isAtPost = [&](double end) { return std::ranges::any_of(parts, [&](int other) { return isPostAt(other, end); }); };
        return isBar(part) && isAtPost(box.min.x) && isAtPost(box.max.x);
    }

    // As the infill of a railing runs along its post
    bool IsBarBeside(int part, const Extrema_c& box) const {
        constexpr double slender = 10;
        const Vector_c size = box.max - box.min;
        const bool isBeside = box.min.y > main.max.y - same || box.max.y < main.min.y + same;
        return isBeside && size.x > slender * std::max(size.y, size.z) && !state().modelLibrary->IsContourPlate(part);
    }

    // The leaves of a wall, or the bars of one layer: what reaches equally far across the line that measures them shares that line.
    struct Layers_s {
        double from, to;  // across the line
        Chain_s chain;
    };
    static void Put(const Chain_s& one, const Extrema_c& box, std::vector<Layers_s>& layers) {
        const Axis_t across = one.axis == X ? Y : X;
        const auto isBeside = [&](const Layers_s& other) {
            return other.chain.axis == one.axis && std::abs(other.from - box.min.*across) < same &&
                   std::abs(other.to - box.max.*across) < same;
        };
        if (const auto found = std::ranges::find_if(layers, isBeside); found != layers.end())
            found->chain.points.insert(found->chain.points.end(), one.points.begin(), one.points.end());
        else
            layers.push_back({box.min.*across, box.max.*across, one});
    }

    // One that slants across the main part, as the tread of a stair: where it begins, and how high its ends lie.
    void GatherTread(int part, const Extrema_c& own, Lines_c& lines) {
        enum Edge_e { MIDDLE = 2, LAST = 3 };
        Feature_s left = cornerOf(part, own, false, false);
        const Feature_s right = cornerOf(part, own, true, false);
        if (const auto foot = IsSteep(part) ? featureAt(part, TURNED_CORNER, view) : std::nullopt) left = {part, TURNED_CORNER, *foot};
        lines.Put(part, {settings.PartPositionTo == MIDDLE ? Feature_s{part, CENTRE, (own.min + own.max) / 2}
                         : settings.PartPositionTo == LAST ? right
                                                           : left});
        if (settings.pos_sec == 1 && settings.sec_part_dim_dir == 1) return;
        Chain_s across{.kind = Chain_s::OfOne, .axis = Y, .points = {left, cornerOf(part, own, false, true)}, .below = true};
        across.beyond = true;
        Add(across);
        treads[all().GetPositionText(part, 2)].push_back(left);
    }

    // Steps are rarely quite parallel to their stringer. Where they go evenly, the first and the last tell where all of them lie.
    void LeaveOutTreads() {
        constexpr double even = 0.5;
        for (auto& [mark, row] : treads) {
            std::ranges::sort(row, {}, [](const Feature_s& f) { return f.point.x; });
            const Feature_s &first = row.front(), &last = row.back();
            const Vector_c way = last.point - first.point;
            const auto isOnLine = [&](const Feature_s& f) {
                return std::abs(first.point.y + (f.point.x - first.point.x) / way.x * way.y - f.point.y) < even;
            };
            if (row.size() < 3 || way.x < 1 || !std::ranges::all_of(row, isOnLine)) {
                TellLean(row);
                continue;
            }
            TellSteps(row);
            TellSlope(row);
            std::set<int> told{first.object, last.object}, others;
            if (std::abs(way.y) < even) told = {std::ranges::min(row, {}, &Feature_s::object).object};
            for (const Feature_s& f : row)
                if (!told.contains(f.object)) others.insert(f.object);
            std::erase_if(chains, [&](const Chain_s& chain) {
                return chain.kind == Chain_s::OfOne && chain.axis == Y && others.contains(chain.points.front().object);
            });
        }
    }

    // Equal steps have a line of their own, which tells the distance once: among posts and rails nobody would see that they are equal.
    void TellSteps(const std::vector<Feature_s>& row) {
        constexpr double even = 0.5;
        const double step = (row.back().point.x - row.front().point.x) / double(row.size() - 1);
        for (size_t i = 1; i < row.size(); ++i)
            if (std::abs(row[i].point.x - row[i - 1].point.x - step) > even) return;
        const auto isStep = [&row](const Feature_s& f) { return std::ranges::count(row, f.object, &Feature_s::object) > 0; };
        const auto common = std::ranges::find_if(chains, [&](const Chain_s& chain) {
            return chain.kind == Chain_s::Gathered && chain.axis == X && std::ranges::any_of(chain.points, isStep);
        });
        if (common == chains.end() || std::ranges::all_of(common->points, isStep)) return;
        Chain_s own = *common;
        std::erase_if(own.points, std::not_fn(isStep));
        own.ofSteps = true;
        std::erase_if(common->points, isStep);
        chains.insert(common, own);
    }

    // Who welds treads into a lying stringer sets them by their slope, and checks how high and how deep a step is.
    void TellSlope(const std::vector<Feature_s>& row) {
        const auto normal = normalOf(row.back().object, view.system);
        if (!normal) return;
        const Vector_c up = *normal * (normal->y < 0 ? -1.0 : 1.0), level{up.y, -up.x, 0};
        const auto edgeOf = [&](const Feature_s& tread, double side) {  // of its upper face
            Feature_s edge{tread.object, 0, {}};
            for (int word = TURNED_CORNER; word < TURNED_CORNER + 4; ++word)
                if (const auto at = featureAt(tread.object, word, view); at && (!edge.word || Dot(*at - edge.point, up + level * side) > 0))
                    edge = {tread.object, word, *at};
            return edge;
        };
        const Feature_s from = edgeOf(row.back(), -1), to = edgeOf(row.back(), 1);
        if (!from.word) return;
        TellAngle(from, to);
        if (std::abs(geometry::TransformDirection(systemOf(view.system).toGlobal, up).z) < 0.9999) return;
        const std::vector<Feature_s> step{edgeOf(row.end()[-3], -1), edgeOf(row.end()[-2], -1)};
        AddSkewed({step, level, up});
        AddSkewed({step, up, level * (level.y < 0 ? -1.0 : 1.0)});
    }

    // Plates that are no steps, such as the shear tabs of joists that hang plumb on a sloping girder: one tells it for all that lean alike.
    void TellLean(const std::vector<Feature_s>& row) {
        std::vector<Vector_c> told;
        for (const Feature_s& plate : row) {
            const auto normal = normalOf(plate.object, view.system);
            const auto isAlike = [&normal](const Vector_c& other) { return std::abs(Dot(other, *normal)) > square; };
            if (!normal || std::ranges::any_of(told, isAlike)) continue;
            told.push_back(*normal);
            const int foot = TURNED_CORNER + (IsSteep(plate.object) ? 1 : 3), tip = TURNED_CORNER + 2;
            const auto from = featureAt(plate.object, foot, view), to = featureAt(plate.object, tip, view);
            if (from && to) TellAngle({plate.object, foot, *from}, {plate.object, tip, *to});
        }
    }

    void TellAngle(const Feature_s& from, const Feature_s& to) {  // of an edge against the main part
        const double length = std::min(geometry::Distance(from.point, to.point), farthestArc * view.scale);
        const Feature_s along{parts.front(), 0, from.point + Vector_c{length, 0, 0}};
        const bool isLeftTurn = to.point.y > from.point.y;
        skewed.push_back({{isLeftTurn ? along : to, isLeftTurn ? to : along, from}, {}, {}, length / view.scale, true});
    }

    bool IsSteep(int plate) const {  // against the main part
        const auto normal = normalOf(plate, view.system);
        return normal && std::abs(normal->x) > std::abs(normal->y);
    }

    bool IsSeenEdgeOn(int plate) const {  // in this view before all others
        return isBestView(view, [plate](const drView_s& other) {
            const auto seen = normalOf(plate, other.system);
            return !cutsOut(other) && seen && std::abs(seen->z) < askew ? 0 : unseen;
        });
    }

    std::vector<Feature_s> EndsOf(int part) const {  // of its reference line
        std::vector<Feature_s> ends;
        for (const int word : {WORK_START, WORK_END})
            if (const auto at = featureAt(part, word, view)) ends.push_back({part, word, *at});
        return ends;
    }
    bool IsBarAskew(int part) const {
        const std::vector<Feature_s> ends = EndsOf(part);
        if (ends.size() < 2 || normalOf(part, view.system) || isAlongArc(part)) return false;
        const Vector_c way = ends[1].point - ends[0].point, along = geometry::Normalised(way);
        const bool isSeenFromItsEnd = std::hypot(way.x, way.y) < 1;
        return !isSeenFromItsEnd && std::min(std::abs(along.x), std::abs(along.y)) > askew && std::abs(along.z) < askew;
    }

    // Of one that stands on the main part and ends in the air. What holds both ends of others tells how they lie.
    void TellSlantOfBar(int part) {
        const auto isAlike = [this](const drView_s& other) { return LooksAlong(other) && !cutsOut(other) ? 0 : unseen; };
        if (state().modelLibrary->IsPolybeam(part) || state().modelLibrary->IsConcrete(part) || !isBestView(view, isAlike)) return;
        const geometry::SystemScope scope(systemOf(view.system));
        const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
        if (line.size() != 2 || std::abs(line[0].z - line[1].z) > 1) return;  // another view shows its angle
        const auto isAt = [&](int other, const Vector_c& end) {
            Extrema_c box;
            constexpr double near = 20;
            if (other == part || !extentIn(view.system, other, box)) return false;
            box.Grow(near);
            return std::ranges::all_of(std::array{X, Y, &Vector_c::z},
                                       [&](Axis_t axis) { return end.*axis > box.min.*axis && end.*axis < box.max.*axis; });
        };
        const std::vector<Feature_s> ends = EndsOf(part);
        const size_t foot = isAt(parts.front(), line[0]) ? 0 : 1, tip = 1 - foot;
        if (isAt(parts.front(), line[foot]) && std::ranges::none_of(parts, [&](int other) { return isAt(other, line[tip]); }))
            TellAngle(ends[foot], ends[tip]);
    }

    // Equal parts that stand alike across the main part: one of them tells it for all.
    void LeaveOutRepeated() {
        constexpr size_t row = 3;
        std::map<std::string, std::vector<int>> alike;
        const auto keyOf = [](const Chain_s& chain) {
            const int part = chain.points.front().object;
            const auto isOther = [part](const Feature_s& f) { return f.object != part; };
            std::string key = chain.kind == Chain_s::OfOne && chain.axis == Y && !std::ranges::any_of(chain.points, isOther) &&
                                      model().Get<db_part_s>(part)
                                  ? all().GetPositionText(part, 2)
                                  : "";
            if (!key.empty())
                for (const Feature_s& f : chain.points) key += ' ' + std::to_string(std::lround(f.point.y * 10));
            return key;
        };
        for (const Chain_s& chain : chains)
            if (const std::string key = keyOf(chain); !key.empty()) alike[key].push_back(chain.points.front().object);
        std::erase_if(chains, [&](const Chain_s& chain) {
            const auto found = alike.find(keyOf(chain));
            return found != alike.end() && found->second.size() >= row && chain.points.front().object != std::ranges::min(found->second);
        });
    }

    // Equal parts in a row that doesn't run along the main part, such as the bars of a railing behind its corner, share a line.
    void JoinRows() {
        const auto keyOf = [](const Chain_s& chain) {
            const int part = chain.points.front().object;
            const bool isPlain = chain.kind == Chain_s::OfOne && chain.points.size() == 1 && !chain.ofHoles && model().Get<db_part_s>(part);
            const std::string mark = isPlain ? all().GetPositionText(part, 2) : "";
            return mark.empty() ? mark : (chain.axis == X ? "x " : "y ") + mark;
        };
        std::map<std::string, std::vector<Feature_s>> rows;
        for (const Chain_s& chain : chains)
            if (const std::string key = keyOf(chain); !key.empty()) rows[key].push_back(chain.points.front());
        std::erase_if(rows, [](const auto& row) { return row.second.size() < fewestInRow; });
        std::erase_if(chains, [&](const Chain_s& chain) {
            const auto row = rows.find(keyOf(chain));
            return row != rows.end() && chain.points.front().object != row->second.front().object;
        });
        for (Chain_s& chain : chains)
            if (const auto row = rows.find(keyOf(chain)); row != rows.end()) {
                chain.points = row->second;
                chain.ofSteps = chain.beyond = true;
            }
    }

    // Of a row of equal plates the first one tells where their holes are.
    bool IsRepeated(int plate, double height) {
        constexpr double level = 5;
        const std::string mark = all().GetPositionText(plate, 2);
        const auto isLike = [&](const auto& told) { return told.first == mark && std::abs(told.second - height) < level; };
        if (!mark.empty() && std::ranges::any_of(askewPlates, isLike)) return true;
        askewPlates.emplace_back(mark, height);
        return false;
    }

    bool IsSeenAlongMain() const {
        const Vector_c length = directionOf(FirstView(), X);
        return std::max(std::abs(Dot(directionOf(view, X), length)), std::abs(Dot(directionOf(view, Y), length))) < askew;
    }

    // Who welds a plate on sets it by the place of its foot on the face, and by the angle at which it stands there.
    void TellSlant(const Feature_s& low, const Feature_s& high) {
        constexpr double beyond = 5;  // on paper
        const Vector_c middle = (main.min + main.max) / 2;
        const auto isNearer = [&](const Feature_s& a, const Feature_s& b) {
            return std::hypot(a.point.x - middle.x, a.point.y - middle.y) < std::hypot(b.point.x - middle.x, b.point.y - middle.y);
        };
        const Feature_s &foot = isNearer(low, high) ? low : high, &tip = &foot == &low ? high : low;
        const Vector_c way = tip.point - foot.point;
        const bool isAside = std::abs(way.x) > std::abs(way.y);
        const Vector_c out = isAside ? Vector_c{way.x > 0 ? 1.0 : -1.0, 0, 0} : Vector_c{0, way.y > 0 ? 1.0 : -1.0, 0};
        const double length = std::min(std::hypot(way.x, way.y), farthestArc * view.scale);
        const Feature_s square{parts.front(), 0, foot.point + out * length};
        const bool isLeftTurn = geometry::Cross(square.point - foot.point, way).z > 0;
        skewed.push_back({{isLeftTurn ? square : tip, isLeftTurn ? tip : square, foot}, {}, {}, length / view.scale + beyond, true});
        const bool isRight = out.x > 0, isTop = out.y > 0;
        AddSkewed({{cornerOf(parts.front(), main, isAside && isRight, !isAside && isTop), foot,
                    cornerOf(parts.front(), main, !isAside || isRight, isAside || isTop)},
                   isAside ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0},
                   out * -1.0});
    }

    // A plate that the view sees from its edge, but not upright: along it lie its holes, and at an end how far it stands out over the main
    // part.
    void GatherAskew(int plate, const Vector_c& normal, bool isAtEnd) {
        const Vector_c along{-normal.y, normal.x, 0};
        const auto place = [&](const Feature_s& f) { return Dot(f.point, along); };
        std::vector<Feature_s> ends = featuresOf(plate, view), corners;
        std::erase_if(ends, [](const Feature_s& f) {
            return f.word != WORK_START && f.word != WORK_END && (f.word < FIRST_PLATE_CORNER || f.word >= FIRST_BOLT);
        });
        if (!IsSeenEdgeOn(plate) || ends.size() < 2) return;
        const auto length = [&] {
            const auto [first, last] = std::ranges::minmax(ends, {}, place);
            return place(last) - place(first);
        };
        if (length() < 1) {  // its reference line is seen as a point: by the corners of its outer face
            const double away = Dot(ends.front().point - (main.min + main.max) / 2, normal);
            ends.clear();
            for (int word = TURNED_CORNER; word < TURNED_CORNER + 4; ++word)
                if (const auto corner = featureAt(plate, word, view)) ends.push_back({plate, word, *corner});
            if (ends.size() < 4) return;
            std::ranges::sort(ends, std::greater(), [&](const Feature_s& f) { return Dot(f.point, normal) * away; });
            ends.resize(2);
        }
        if (length() < 1) return;
        const auto [low, high] = std::ranges::minmax(ends, {}, place);
        ends = {low, high};
        const Vector_c out = normal * (Dot(low.point - (main.min + main.max) / 2, normal) > 0 ? 1 : -1);
        std::vector<Feature_s> holes = ends;
        const Ids_t bolts = settings.screw_sec_internal ? state().modelLibrary->GetBolts(plate) : Ids_t();
        for (const Holes_s& group : holesOf({plate}, view.system))
            if (std::ranges::count(bolts, group.bolts)) std::ranges::copy(group.centres, std::back_inserter(holes));
        if (holes.size() > ends.size() && (isAtEnd || !IsRepeated(plate, (low.point.y + high.point.y) / 2)))
            AddSkewed({.points = holes, .along = along, .out = out, .mayTurn = true});
        if (!isAtEnd) return;
        if (IsSeenAlongMain()) TellSlant(low, high);
        constexpr double near = 50;  // its thickness, and where in it the reference line lies
        for (const Cut_s& cut : cutsOf(parts.front(), view.system))
            for (const Feature_s& corner : cut.corners)
                if (std::abs(Dot(corner.point - low.point, normal)) < near) corners.push_back(corner);
        if (corners.empty()) return;
        const auto [first, last] = std::ranges::minmax(corners, {}, place);
        AddSkewed({{low, high, first, last}, along, out, holes.size() > ends.size() ? 16.0 : 8.0});
    }

    bool IsPositionWanted(int part) const {
        constexpr int yes = 2;
        model::Model_i* library = state().modelLibrary;
        const auto isConcrete = [library](int id) { return library->IsConcrete(id); };
        if (settings.EmbeddedObjects != yes && isConcrete(parts.front()) && !isConcrete(part)) return false;
        if (!isOfSubAssembly(view, part) || boolOption("QZ_IGNORE_SUBASSEMBLY_HIERARCHY_IN_DIMENSIONING")) return true;
        return library->GetMainPart(library->GetAssemblyOf(part)) == part ? settings.SubassemblyPosition
                                                                          : settings.SubassemblySecondaryParts;
    }

    std::vector<std::pair<int, Extrema_c>> BarsInView() {
        std::vector<std::pair<int, Extrema_c>> found;
        const BarRows_c rows(view);
        for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
            drPart_s bars;
            Extrema_c own;
            if (!all().ReadRecord(id, bars) || bars.kind != GR_K_REBAR || bars.neighbour || !extentIn(view.system, bars.model, own))
                continue;
            if (const Extrema_c cut = barsAtCut(bars.model, view); !cut.IsEmpty()) own = cut;
            for (Vector_c* const corner : {&own.min, &own.max})  // the chords of a bend reach a little beyond it
                for (double* const place : {&corner->x, &corner->y, &corner->z})
                    if (const double whole = std::round(*place); std::abs(*place - whole) < 0.15) *place = whole;
            Occupy(own);
            if (!rows.IsInner(bars.model)) found.emplace_back(bars.model, own);
        }
        return found;
    }

    // Where bars end near a face, only the cover is told: once, in the section if there is one. All other ends are measured, those of a
    // layer in one line, which tells the length of their laps. A bar of which one end is measured tells the other one, too, unless the
    // cover does.
    void GatherBars() {
        const bool areMarked = !all().GetStoredText(settings.RebarDimensionMark.content[3]).empty();
        if (areMarked || !settings.CloseRebarDimMarkToFather) return GatherEachGroup(areMarked);
        const std::vector<std::pair<int, Extrema_c>> groups = BarsInView();
        std::array<std::vector<Feature_s>, 2> covered;
        struct Ends_s {
            std::vector<Feature_s> free, behindFace;
        };
        std::vector<std::array<Ends_s, 2>> ends(groups.size());
        for (const Axis_t axis : {X, Y}) {
            const std::vector<Face_s> faces = FacesAcross(axis);
            for (size_t i = 0; i < groups.size(); ++i) {
                const auto& [bars, own] = groups[i];
                if (!StrandsOf(bars).empty() || RunAskew(bars)) continue;  // each strand is told by itself, a diagonal lies across a corner
                for (const Feature_s& end : {cornerOf(bars, own, false, false), cornerOf(bars, own, axis == X, axis == Y)}) {
                    const auto isNearFace = [&, box = own](double depth) {
                        return std::ranges::any_of(faces, [&](const Face_s& face) {
                            return std::abs(end.point.*axis - face.at) < depth && face.IsBeside(box, axis == X ? Y : X);
                        });
                    };
                    constexpr double deepest = 100.5;
                    if (!isNearFace(deepest))
                        ends[i][axis == Y].free.push_back(end);
                    else if (!isNearFace(1))  // others begin on it, as what a lap goes on from
                        ends[i][axis == Y].behindFace.push_back(end);
                }
                std::ranges::copy(ends[i][axis == Y].behindFace, std::back_inserter(covered[axis == Y]));
            }
        }
        std::vector<Layers_s> layers;
        for (size_t i = 0; i < groups.size(); ++i)
            for (const Axis_t axis : {X, Y}) {
                const auto& [bars, own] = groups[i];
                auto& [points, behindFace] = ends[i][axis == Y];
                constexpr double oneLayer = 60;  // its thickness is no measure to work by
                const bool isThin = own.max.*axis - own.min.*axis < oneLayer;
                if (points.size() > 1 && isThin) points.pop_back();
                if (points.empty() || !IsFirstToShow(axis)) continue;
                if (!isThin && !behindFace.empty() && !IsOutermost(behindFace.front(), covered[axis == Y], axis))
                    points.push_back(behindFace.front());
                Chain_s chain{.kind = Chain_s::OfOne, .axis = axis, .points = points, .below = true};
                chain.bars = bars;
                Put(chain, own, layers);
            }
        for (const Layers_s& some : layers) Add(some.chain);
        for (const Axis_t axis : {X, Y}) GatherCover(covered[axis == Y], axis);
    }

    static bool IsOutermost(const Feature_s& end, const std::vector<Feature_s>& covered, Axis_t axis) {  // so the cover tells it
        const auto at = [axis](const Feature_s& f) { return f.point.*axis; };
        const auto [first, last] = std::ranges::minmax(covered, {}, at);
        return std::min(at(end) - at(first), at(last) - at(end)) < 1;
    }

    bool RunAskew(int group) const {  // and straight, as beside the corners of openings
        constexpr double slope = 0.05;
        const auto* record = model().Get<db_rebar_s>(group);
        const auto isAskew = [this](const reinforcement::Bar_s& bar) {
            const Vector_c along =
                geometry::TransformDirection(systemOf(view.system).toLocal, geometry::Normalised(bar.points.back() - bar.points.front()));
            return bar.points.size() == 2 && std::min(std::abs(along.x), std::abs(along.y)) > slope;
        };
        return record && !model::objects::IsMesh(*record) && std::ranges::all_of(model::objects::MakeBars(*record).longitudinal, isAskew);
    }

    std::vector<Feature_s> StrandsOf(int bars) const {  // that the view cuts
        std::vector<Feature_s> strands = featuresOf(bars, view);
        std::erase_if(strands, [](const Feature_s& f) { return f.word < FIRST_BOLT || f.word >= FIRST_CUT_CORNER; });
        return strands;
    }

    void GatherStrands() {  // where each lies, in one section
        for (const auto& [bars, own] : BarsInView()) {
            const std::vector<Feature_s> strands = StrandsOf(bars);
            for (const Axis_t axis : {X, Y}) {
                const Vector_c direction = directionOf(view, axis);
                const bool isHere = !strands.empty() && isBestView(view, [&](const drView_s& other) {
                    return isSection(other) && shows(other, direction) && LooksAlong(other) ? 0 : unseen;
                });
                if (!isHere) continue;
                Chain_s places{.kind = Chain_s::OfOne, .axis = axis, .below = true};
                std::set<long> told;
                for (const Feature_s& strand : strands)
                    if (told.insert(std::lround(strand.point.*axis)).second) places.points.push_back(strand);
                Add(places);
            }
        }
    }

    struct Face_s {  // of the concrete, also in its openings: where it lies, and from where to where on the other axis
        double at, from, to;
        bool IsBeside(const Extrema_c& box, Axis_t across) const { return to > box.min.*across - same && from < box.max.*across + same; }
    };
    std::vector<Face_s> FacesAcross(Axis_t axis) const {
        const Axis_t across = axis == X ? Y : X;
        constexpr double far = 1e300;
        std::vector<Face_s> faces;
        for (const Feature_s& corner : section) faces.push_back({corner.point.*axis, -far, far});
        for (const int part : section.empty() ? parts : std::vector<int>()) {
            const solids::Solid_t solid = state().modelLibrary->IsConcrete(part) ? plainSolid(part) : nullptr;
            for (const solids::Edge_s& edge : solid ? solid->edges : std::vector<solids::Edge_s>()) {
                const Vector_c a = geometry::TransformPoint(systemOf(view.system).toLocal, solid->vertices[size_t(edge.a)]),
                               b = geometry::TransformPoint(systemOf(view.system).toLocal, solid->vertices[size_t(edge.b)]);
                const auto [from, to] = std::minmax({a.*across, b.*across});
                if (std::abs(a.*axis - b.*axis) < same) faces.push_back({a.*axis, from, to});
            }
        }
        return faces;
    }

    void GatherCover(const std::vector<Feature_s>& ends, Axis_t axis) {
        const Vector_c direction = directionOf(view, axis);
        const auto hasBars = [](const drView_s& other) {
            return std::ranges::any_of(all().GetObjectIds(GR_O_DRAWING_PART, other.world), [](int id) {
                const auto* part = state().current->store.Get<drPart_s>(id);
                return part && part->kind == GR_K_REBAR && !part->neighbour;
            });
        };
        const bool isHere = !ends.empty() && isBestView(view, [&](const drView_s& other) {
            if (!shows(other, direction)) return unseen;
            return isSection(other) && hasBars(other) ? 10.0 : -10.0 * cutsOut(other);
        });
        if (!isHere) return;
        const auto at = [axis](const Feature_s& f) { return f.point.*axis; };
        const auto coverOf = [&](const std::vector<Feature_s>& bars) {
            const auto [first, last] = std::ranges::minmax(bars, {}, at);
            Chain_s cover{.kind = Chain_s::OfOne, .axis = axis, .points = {first, last}, .below = true};
            cover.bars = first.object;
            return cover;
        };
        if (section.empty()) return Add(coverOf(ends));
        const std::vector<std::vector<Feature_s>> leaves = LeavesAcross(axis);
        const auto nearestTo = [&](const Feature_s& f) {
            const auto away = [&](const auto& leaf) { return std::max({at(leaf.front()) - at(f), at(f) - at(leaf.back()), 0.0}); };
            return std::ranges::min_element(leaves, {}, away);
        };
        for (auto leaf = leaves.begin(); leaf != leaves.end(); ++leaf) {
            const Feature_s &low = leaf->front(), &high = leaf->back();
            std::vector<Feature_s> own;
            std::ranges::copy_if(ends, std::back_inserter(own), [&](const Feature_s& f) { return nearestTo(f) == leaf; });
            if (own.empty()) continue;
            Chain_s cover = coverOf(own);
            const Feature_s first = cover.points.front(), last = cover.points.back();
            cover.inside = cover.beyond = true;
            constexpr double narrow = 15;  // on paper: there the figure between the bars has no room
            const bool isNarrow = at(high) - at(low) < narrow * view.scale;
            cover.points = isNarrow ? std::vector{low, first} : std::vector{low, first, last, high};
            chains.push_back(cover);
            cover.points = {last, high};
            if (isNarrow) chains.push_back(cover);
        }
    }

    // The corners of what the section cuts, apart for each leaf of a sandwich panel: bars are covered by their own.
    std::vector<std::vector<Feature_s>> LeavesAcross(Axis_t axis) const {
        const auto at = [axis](const Feature_s& f) { return f.point.*axis; };
        std::map<int, std::vector<Feature_s>> ofParts;
        for (const Feature_s& corner : section) ofParts[corner.object].push_back(corner);
        std::vector<std::vector<Feature_s>> leaves;
        for (auto& [part, corners] : ofParts) {
            std::ranges::sort(corners, {}, at);
            leaves.push_back(corners);
        }
        std::ranges::sort(leaves, {}, [&](const auto& leaf) { return at(leaf.front()); });
        for (size_t i = 1; i < leaves.size();) {
            std::vector<Feature_s>& before = leaves[i - 1];
            if (at(leaves[i].front()) > at(before.back()) + 1) {
                ++i;
                continue;
            }
            before.insert(before.end(), leaves[i].begin(), leaves[i].end());
            std::ranges::sort(before, {}, at);
            leaves.erase(leaves.begin() + std::ptrdiff_t(i));
        }
        return leaves;
    }

    // A section is read alone: it tells the outline that it cuts, each side by the corners on it, and how large that is.
    void GatherSection() {
        for (const Axis_t axis : {X, Y}) {
            const Axis_t across = axis == X ? Y : X;
            const auto at = [axis](const Feature_s& f) { return f.point.*axis; };
            const auto [first, last] = std::ranges::minmax(section, {}, at);
            const auto [low, high] = std::ranges::minmax(section, {}, [across](const Feature_s& f) { return f.point.*across; });
            const double middle = (low.point.*across + high.point.*across) / 2;
            for (const bool isLow : {true, false}) {
                Chain_s shape{.kind = Chain_s::OfOne,
                              .axis = axis,
                              .points = {first, last},
                              .below = true,
                              .side = isLow == (axis == X) ? 3 : 2,
                              .inside = true};
                shape.beyond = true;
                std::set<long> places;
                for (const Feature_s& corner : section)
                    if ((corner.point.*across < middle) == isLow && !chords.contains({corner.object, corner.word}) &&
                        places.insert(std::lround(at(corner))).second)
                        shape.points.push_back(corner);
                constexpr size_t most = 12;  // of a curve nobody measures all
                if (settings.main_part_shape && places.size() > 2 && places.size() <= most) chains.push_back(shape);
            }
            if (settings.main_part_extrema || settings.assembly_extrema)
                chains.push_back({.kind = Chain_s::Overall,
                                  .axis = axis,
                                  .points = {first, last},
                                  .below = true,
                                  .side = std::max(settings.main_dimension_side - 1, 0)});
        }
    }

    void GatherEachGroup(bool areMarked) {  // how far each stays from the faces, in the first view that can tell
        std::vector<Layers_s> layers;
        for (const auto& [bars, own] : BarsInView()) {
            for (const Axis_t axis : {X, Y})
                if (IsFirstToShow(axis)) {
                    Chain_s chain{.kind = Chain_s::OfOne,
                                  .axis = axis,
                                  .points = {cornerOf(bars, own, false, false), cornerOf(bars, own, axis == X, axis == Y)},
                                  .below = true};
                    const double below = own.min.*axis - main.min.*axis, above = main.max.*axis - own.max.*axis;
                    constexpr double oneLayer = 60;  // its thickness is no measure to work by
                    if (own.max.*axis - own.min.*axis < oneLayer) chain.points.erase(chain.points.begin() + (below < above ? 1 : 0));
                    chain.bars = bars;
                    chain.inside = !settings.CloseRebarDimMarkToFather && chain.points.size() > 1;
                    if (axis == Y && chain.points.size() == 1 && !areMarked)
                        Put(chain, own, layers);
                    else
                        Add(chain);
                }
        }
        for (const Layers_s& some : layers) Add(some.chain);
    }

    bool LooksAlong(const drView_s& other) const {  // the line of sight of this view, from before or behind
        const Vector_c ahead{0, 0, 1};
        return std::abs(Dot(geometry::TransformDirection(systemOf(view.system).toGlobal, ahead),
                            geometry::TransformDirection(systemOf(other.system).toGlobal, ahead))) > 0.9999;
    }

    bool IsFirstToShowDepth() const {  // lengthwise, along this line of sight
        return std::abs(Dot(directionOf(view, X), directionOf(FirstView(), X))) > 0.9999 &&
               isBestView(view, [&](const drView_s& other) { return LooksAlong(other) && !cutsOut(other) ? 0 : unseen; });
    }

    bool IsFirstToShow(Axis_t axis) const {
        const Vector_c direction = directionOf(view, axis);
        return isBestView(view, [&](const drView_s& other) { return shows(other, direction) ? -10.0 * cutsOut(other) : unseen; });
    }

    void GatherOverall() {
        for (const Axis_t axis : {X, Y}) {
            if (!IsFirstToShow(axis) || IsOfLeg()) continue;
            const bool lengthwise = std::abs(Dot(directionOf(view, axis), directionOf(FirstView(), X))) > 0.9999;
            const int part = parts.front(), way = lengthwise ? Along : Across;  // the settings have the same bits
            if (lengthwise && settings.create_knock_off_dims) GatherKnockOff(axis);
            const int side = std::max(settings.main_dimension_side - 1, 0);
            const bool isToldInFront = !turned.empty() && std::abs(Dot(directionOf(view, X), directionOf(FirstView(), X))) < 0.01;
            const auto* record = model().Get<db_part_s>(part);
            const bool isTwisted = !lengthwise && record && record->warping1 != record->warping2;  // the box around it tells nothing
            if (settings.main_part_extrema & way && !isToldInFront && !isTwisted)                  // a tube is as wide as it is high
                chains.push_back({.kind = Chain_s::Overall,
                                  .axis = axis,
                                  .points = {cornerOf(part, main, false, false), cornerOf(part, main, axis == X, axis == Y)},
                                  .below = true,
                                  .side = side});
            if (lengthwise && settings.main_work_points) {
                Chain_s work{.kind = Chain_s::Overall, .axis = axis, .points = WorkPoints(), .below = true};
                const auto isOutside = [&](const Feature_s& f) {
                    return f.point.*axis < main.min.*axis - same || f.point.*axis > main.max.*axis + same;
                };
                if (!isTurnedOn("QZ_WORKING_POINTS_VALID_ALSO_OUTSIDE_PART")) std::erase_if(work.points, isOutside);
                const auto isEnd = [&](const Feature_s& f) {
                    return std::min(std::abs(f.point.*axis - main.min.*axis), std::abs(f.point.*axis - main.max.*axis)) < same;
                };
                if (!std::ranges::all_of(work.points, isEnd)) chains.push_back(work);
            }
            if (!(settings.assembly_extrema & way)) continue;
            Feature_s first = cornerOf(part, main, false, false), last = cornerOf(part, main, axis == X, axis == Y);
            for (const int other : parts) {
                Extrema_c own;
                if (!extentIn(view.system, other, own)) continue;
                if (own.min.*axis < first.point.*axis - same) first = cornerOf(other, own, false, false);
                if (own.max.*axis > last.point.*axis + same) last = cornerOf(other, own, axis == X, axis == Y);
            }
            Chain_s whole{.kind = Chain_s::Overall, .axis = axis, .points = {first, last}, .below = true};
            whole.isCheck = true;
            chains.push_back(whole);
        }
    }

    // Where the part lies between the lines of the grid, as long as all pieces lie there alike.
    void GatherGrid() {
        const bool isWanted = settings.GridDimension || settings.GridToPartEnds || settings.GridToCenterline || settings.FloorLevelToPart;
        if (!isWanted || !view.part_id) return;
        for (const Axis_t axis : {X, Y}) {
            const std::vector<GridPlace_s> places = gridPlaces(view.system, axis);
            if (places.empty() || !IsFirstToShow(axis) || !areEqualInGrid(view, axis)) continue;
            const bool lengthwise = std::abs(Dot(directionOf(view, axis), directionOf(FirstView(), X))) > 0.9999;
            Chain_s like{.kind = Chain_s::OfOne, .axis = axis, .below = true};
            like.inside = like.beyond = like.ofGrid = true;
            like.side = settings.GridDimensionSide > 1 ? settings.GridDimensionSide : axis == X ? 3 : 2;
            const bool isLow = (like.side == 3) == (axis == X);
            const auto pointOf = [&](const GridPlace_s& place) {
                const int word = isLow ? GRID_LOW : GRID_HIGH;
                return Feature_s{place.plane, word, featureAt(place.plane, word, view).value_or(Vector_c{})};
            };
            const auto add = [&](const std::vector<Feature_s>& points) {
                Chain_s chain = like;
                chain.points = points;
                const auto [first, last] = std::ranges::minmax(points, {}, [axis](const Feature_s& f) { return f.point.*axis; });
                if (last.point.*axis - first.point.*axis > 1) chains.push_back(chain);
            };
            const int part = parts.front();
            const Feature_s low = axis == X ? cornerOf(part, main, false, !isLow) : cornerOf(part, main, !isLow, false),
                            high = axis == X ? cornerOf(part, main, true, !isLow) : cornerOf(part, main, !isLow, true);
            const GridPlace_s *first = nearestOf(places, main.min.*axis), *last = nearestOf(places, main.max.*axis);
            if (places.front().isLevel ? settings.FloorLevelToPart : settings.GridToPartEnds && lengthwise) {
                const double toFirst = first ? std::abs(first->at - main.min.*axis) : 1e9,
                             toLast = last ? std::abs(last->at - main.max.*axis) : 1e9;
                if (first && last && first != last && std::max(toFirst, toLast) > 1)  // else its length tells all
                    add({pointOf(*first), low, high, pointOf(*last)});
                else if (first == last ? first != nullptr : !first || !last)
                    add(toFirst <= toLast ? std::vector{pointOf(*first), low} : std::vector{pointOf(*last), high});
            }
            if (settings.GridToCenterline && !lengthwise && !places.front().isLevel)
                if (const auto middle = featureAt(parts.front(), WORK_START, view))
                    if (const GridPlace_s* nearest = nearestOf(places, (*middle).*axis))
                        add({pointOf(*nearest), {parts.front(), WORK_START, *middle}});
            std::vector<Feature_s> lines;
            for (const GridPlace_s& place : places)
                if (place.at > main.min.*axis - gridReach && place.at < main.max.*axis + gridReach) lines.push_back(pointOf(place));
            if (settings.GridDimension && lines.size() > 1) add(lines);
        }
    }

    void GatherKnockOff(Axis_t axis) {  // how much the part is shorter than its reference line
        constexpr int onlyEnds = 1;
        Chain_s whole{.kind = Chain_s::OfOne, .axis = axis, .points = WorkPoints(), .below = true};
        whole.isKnockOff = true;
        if (settings.KnockOffDimensionsType != onlyEnds) return Add(whole);
        const double middle = (main.min.*axis + main.max.*axis) / 2;
        for (const Feature_s& f : WorkPoints()) {
            const bool isFar = f.point.*axis > middle;
            Chain_s end{.kind = Chain_s::OfOne,
                        .axis = axis,
                        .points = {f, cornerOf(parts.front(), main, isFar && axis == X, isFar && axis == Y)},
                        .below = true};
            end.inside = end.isKnockOff = true;
            if (std::abs(end.points[0].point.*axis - end.points[1].point.*axis) > same) chains.push_back(end);
        }
    }

    const drView_s& FirstView() const {
        for (const int id : all().GetViews())
            if (const drView_s* other = state().current->ViewById(id); other && other->part_id == view.part_id) return *other;
        return view;
    }

    const drView_s& view;
    const ViewMap_c map;
    const drPartDimensioning_s& settings;
    std::map<std::string, std::vector<Feature_s>> treads;       // by mark: their lower left corners
    std::vector<std::pair<std::string, double>> askewPlates{};  // marks and heights of those whose holes are told
    std::set<int> turned;                                       // parts that stand round a tube
    std::set<std::pair<long, long>> angles;                     // between them, as they are told
    double angleLine = 0;                                       // the outermost one, on paper from the axis of the tube
    std::vector<Feature_s> section;                             // corners of the concrete that the view cuts
    std::set<std::pair<int, int>> chords;                       // of these, by object and word: ends of chords of round openings
};

}  // namespace

ToTell_s whatToTell(const drView_s& view, const drPartDimensioning_s& settings) { return Gatherer_c(view, settings); }

}  // namespace drawings
