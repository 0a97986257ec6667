#include "calvix/spread.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <optional>
#include <ranges>
#include <set>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "calvix/bodies.h"
#include "calvix/connectivity.h"
#include "calvix/generation.h"
#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/geo_box_index.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"
#include "indexa/catalogs.h"

using geometry::Distance;
using geometry::Dot;

namespace analysis {

namespace {

constexpr double gravity = 9.81;

class Spreader_c {
public:
    Spreader_c(const Frame_s& frame, const Ids_t& loads, int weightGroup)
        : frame(frame), ids(loads), group(weightGroup), every(frame.bars.size()), floorBoxes(boxesOfFloors(frame)) {
        std::iota(every.begin(), every.end(), 0);
        for (const int i : every)
            for (const Bar_s& bar = frame.bars[static_cast<size_t>(i)]; const int part : {bar.part, bar.twin})
                if (part) barsOf[part].push_back(i);
        for (const Link_s& link : frame.links) {
            linked.emplace(link.node[0], link.node[1]);
            linked.emplace(link.node[1], link.node[0]);
        }
        FindWalls();
    }

    std::vector<Load_s> Spread() {
        AddWeights();
        for (const int id : ids)
            if (const auto* load = db().Get<db_load_s>(id)) {
                const size_t before = result.size();
                isOnWall = false;
                Add(*load);
                if (result.size() == before && isOnWall)
                    Make(LOAD_SURFACE, 0, load).polygon = load->points;  // all of it goes to the ground
            }
        if (!grounded.empty())
            logText(2, "Nothing but the ground is below these plates, slabs and walls, which carries them:" + grounded + '\n');
        for (const Wall_s& wall : walls)
            if (!wall.columns.empty()) Make(LOAD_HANGING, wall.part, nullptr);
        for (const int part : carryingBelow) Make(LOAD_OF_SLAB_ABOVE, part, nullptr);
        for (const int part : spanned)
            if (!carryingBelow.contains(part)) Make(LOAD_SPANNED, part, nullptr);
        for (const auto& [key, sum] : intoGround) {
            Load_s& made = result.emplace_back();
            made.kind = LOAD_GROUND;
            std::tie(made.object, made.load, made.group) = key;
            made.force = sum.force;
            made.polygon = {sum.size > 0 ? sum.turned / sum.size : Vector_c()};
        }
        return std::move(result);
    }

    Ids_t Acting() {
        Ids_t acting;
        for (const int id : ids) {
            const auto* const load = db().Get<db_load_s>(id);
            result.clear();
            if (load) Add(*load);
            const auto surface = std::ranges::find(result, LOAD_SURFACE, &Load_s::kind);
            const auto isOn = [&](const Load_s& piece) {  // what lies metres beside these parts stands on others
                constexpr double beside = 1000;
                if (piece.kind != LOAD_BAR || surface == result.end()) return piece.kind != LOAD_SURFACE;
                const Bar_s& bar = frame.bars[static_cast<size_t>(piece.object)];
                return touches(surface->polygon, bar.a, bar.b, beside + std::max(bar.reach, 0.0));
            };
            if (std::ranges::any_of(result, isOn)) acting.push_back(id);
        }
        return acting;
    }

private:
    // The part that a load is attached to, where that is one of bars. What lies on a slab goes to the bars around.
    int CarrierOf(const db_load_s& load) const {
        const auto found = barsOf.find(load.part);
        return found == barsOf.end()
                   ? 0
                   : frame.bars[static_cast<size_t>(found->second.front())].part;  // of twins the one that stands for both
    }
    const std::vector<int>& BarsFor(const db_load_s* load) const {  // among which its carriers are
        const int carrier = load ? CarrierOf(*load) : 0;
        return carrier ? barsOf.at(carrier) : every;
    }

    // Whether the part may take the load: that to which it is attached, else those that its filter lets
    bool Passes(const db_load_s& load, int part) const {
        if (const int carrier = CarrierOf(load)) return carrier == part;
        if (load.filter.empty()) return true;
        const auto [known, isNew] = passes.try_emplace({load.id, part}, true);
        if (isNew) {
            const bool isByName = load.filterMode < 2;
            const auto* record = db().Get<db_part_s>(part);
            const bool isMet = isByName ? record && HasName(load.filter, record->name)
                                        : !state().callbacks.passesFilter || state().callbacks.passesFilter(load.filter, part);
            known->second = isMet == (load.filterMode % 2 == 0);
        }
        return known->second;
    }
    // Names are separated by blanks, and may have some themselves: all words of one follow each other there
    static bool HasName(const std::string& names, const std::string& name) {
        const std::vector<std::string> all = wordsOf(names), one = wordsOf(name);
        return !one.empty() && !std::ranges::search(all, one, tools::EqualIgnoringCase).empty();
    }
    static std::vector<std::string> wordsOf(const std::string& text) {  // and the signs that some put between names
        std::vector<std::string> words;
        bool isInWord = false;
        for (const char c : text) {
            const bool isSign = c == ',' || c == ';' || c == '"', isBlank = std::isspace(static_cast<unsigned char>(c));
            if (!isBlank && (isSign || !isInWord)) words.emplace_back();
            if (!isBlank) words.back() += isSign ? ';' : c;
            isInWord = !isBlank && !isSign;
        }
        return words;
    }

    static constexpr double besideFloor = 100;                                     // what lies there is on it, too
    static std::vector<geometry::Extrema_c> boxesOfFloors(const Frame_s& frame) {  // with what lies on them; on the ground: none
        std::vector<geometry::Extrema_c> boxes;
        for (const Area_s& area : frame.areas) {
            const auto* part = db().Get<db_analysis_part_s>(area.analysisPart);
            geometry::Extrema_c& box = boxes.emplace_back();
            const double around = area.thickness + 200;
            if (part && !part->isOnGround && area.corners.size() > 2)
                for (const Vector_c& corner : area.corners) {
                    box.Add(corner - Vector_c{besideFloor, besideFloor, around});
                    box.Add(corner + Vector_c{besideFloor, besideFloor, around});
                }
        }
        return boxes;
    }

    static constexpr int ground = -2;  // in place of a bar: a wall takes the force there
    struct Hit_s {
        int bar = -1;
        double place = 0, distance = 1e300;
        bool isBeyond = false;  // the bar has left the plane of the load
        int wall = 0;           // the part that takes it into the ground
        Vector_c at = {};       // on a wall
        bool isBelow = false;   // the slab doesn't touch the bar
        bool Exists() const { return bar != -1; }
    };
    using Shares_t = std::vector<std::pair<Hit_s, double>>;  // who takes a force, and how much of it
    // The bar that takes a force at p: the nearest within the load's reach, or of the part that it is attached to
    static bool runsAlong(const Bar_s& bar, const Vector_c& line) {
        return std::abs(Dot(geometry::Normalised(bar.b - bar.a), line)) >= 0.9998;
    }
    Hit_s BarAt(const Vector_c& p, const db_load_s* load, const Vector_c* along = nullptr) const {  // along: only bars that run so
        Hit_s best;
        const int carrier = load ? CarrierOf(*load) : 0;
        const double more = along ? 200 : 0;  // a slab may lie between
        for (const int i : BarsFor(load)) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            if (load && !carrier && !Passes(*load, bar.part)) continue;
            if (along && !runsAlong(bar, *along)) continue;
            const double place = geometry::PlaceOnSegment(p, bar.a, bar.b);
            Vector_c away = bar.At(place) - p;
            if (geometry::Length(away + bar.toMiddle) < geometry::Length(away)) away += bar.toMiddle;  // on top of the part
            const double distance = geometry::Length(away);
            if (load && !carrier &&
                (std::abs(away.x) > load->reach[0] + bar.reach || std::abs(away.y) > load->reach[1] + bar.reach ||
                 std::abs(away.z) > load->reach[2] + bar.reach + more))
                continue;
            if (distance < best.distance) best = {i, place, distance};
        }
        return best;
    }

    // Of the bent part to which the hit belongs that piece which lies over or under p, as the force acts: the nearest one may be far aside,
    // at the crown or at a foot of an arch. Beyond its ends, and of straight parts: none
    Hit_s PieceAt(const Vector_c& p, const Vector_c& force, const Hit_s& hit) const {
        Hit_s best;
        const Bar_s* const of = hit.bar < 0 ? nullptr : &frame.bars[static_cast<size_t>(hit.bar)];
        if (!of || !of->IsBent() || !of->part || !(geometry::Length(force) > 0)) return best;
        const Vector_c way = geometry::Normalised(force);
        const auto across = [&way](const Vector_c& v) { return v - way * Dot(v, way); };
        for (const int i : barsOf.at(of->part)) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const Vector_c a = across(bar.a - p), b = across(bar.b - p);
            if (Distance(a, b) < 0.01 * bar.Length()) continue;  // it runs along the force
            const double place = geometry::PlaceOnSegment({}, a, b), aside = geometry::Length(a + (b - a) * place);
            if (aside > bar.reach + 200) continue;
            const double distance = aside + 1e-3 * Distance(bar.At(place), p);
            if (distance < best.distance) best = {i, place, distance};
        }
        return best;
    }
    Hit_s BarUnder(const Vector_c& force, const Vector_c& p, const db_load_s* load) const {
        const Hit_s nearest = BarAt(p, load), piece = PieceAt(p, force, nearest);
        return piece.bar < 0 ? nearest : piece;
    }

    Load_s& Make(int kind, int object, const db_load_s* load) {
        Load_s& made = result.emplace_back();
        made.kind = kind;
        made.object = object;
        if (load) {
            made.group = load->loadGroup;
            made.load = load->id;
        }
        return made;
    }

    // What presses a column beside its axis bends it, and what a clamped beam carries on a bracket twists it. What was drawn at a beam's
    // edge or lies on a floor gives no torsion, nor does what the ends may not take: `aside` tells how far away that is.
    Vector_c BesideAxis(const Hit_s& hit, const Vector_c& p, const Vector_c& force, const db_load_s& load, double& aside) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(hit.bar)];
        if (bar.IsBent() || !(geometry::Length(force) > 0)) return {};
        const Vector_c fromAxis = p - bar.At(hit.place), fromMiddle = fromAxis - bar.toMiddle, way = geometry::Normalised(force);
        const Vector_c lever = geometry::Length(fromMiddle) < geometry::Length(fromAxis) ? fromMiddle : fromAxis;
        const Vector_c along = geometry::Normalised(bar.b - bar.a), moment = geometry::Cross(lever, force);
        if (std::abs(Dot(along, way)) >= 0.9) return moment;
        const Vector_c across = geometry::Normalised(geometry::Cross(along, way));
        const double distance = std::abs(Dot(lever, across));
        constexpr double atEdge = 50;
        if (distance <= bodyOf(bar).HalfAlong(across) + atEdge || FloorAt(load, way, p)) return {};
        if (isClamped(bar)) return along * Dot(moment, along);
        aside = distance;
        return {};
    }
    static bool isClamped(const Bar_s& bar) {  // by a support of its own
        const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
        const auto holds = [](const db_end_condition_s& end) {
            return end.kind == 1 && std::all_of(end.support.code.begin() + 3, end.support.code.end(), [](int code) { return code == 0; });
        };
        constexpr std::array rods{ANALYSIS_TRUSS, ANALYSIS_TENSION, ANALYSIS_COMPRESSION};
        return part && !std::ranges::count(rods, part->analysisType) && (holds(part->start) || holds(part->end));
    }

    // A force in one place: at a node, or between two
    void AddForce(const Vector_c& p, const Vector_c& force, const Vector_c& moment, const db_load_s& load) {
        if (const Hit_s hit = BarUnder(force, p, &load); hit.bar >= 0) {
            double aside = 0;
            Put(hit, force, moment + BesideAxis(hit, p, force, load, aside), &load);
            result.back().aside = aside;
            return;
        }
        if (CarrierOf(load) || !(geometry::Length(force) > 0)) return Miss(&load);
        const Panel_s panel = PanelAt(load, p, geometry::Normalised(force), {1, 0, 0}, every);  // between bars
        for (const auto& [hit, share] : SharesOf(panel, load, p, true)) Put(hit, force * share, moment * share, &load);
    }
    void TakeIntoGround(const Hit_s& hit, const Vector_c& force, const db_load_s& load) {
        Grounded_s& sum = intoGround[{hit.wall, std::max(load.id, 0), load.loadGroup}];  // areas with their weight have an id below 0
        sum.force += force;
        sum.turned += hit.at * geometry::Length(force);
        sum.size += geometry::Length(force);
    }
    void Put(const Hit_s& hit, const Vector_c& force, const Vector_c& moment, const db_load_s* load) {
        if (hit.bar == ground) return TakeIntoGround(hit, force, *load);
        const Bar_s& bar = frame.bars[static_cast<size_t>(hit.bar)];
        const auto isAside = [&](int node) {  // of a bar that keeps its axis
            return bar.keepsAxis && Distance(frame.nodes[static_cast<size_t>(node)].at, bar.At(hit.place)) > 10;
        };
        for (const auto& [place, node] : bar.nodes)
            if (std::abs(place - hit.place) * bar.Length() < 10 && !isAside(node)) {
                Load_s& made = Make(LOAD_NODE, node, load);
                made.force = force;
                made.moment = moment;
                return;
            }
        Load_s& made = Make(LOAD_BAR, hit.bar, load);
        made.from = made.to = hit.place;
        made.force = force;
        made.moment = moment;
    }

    // Forces of pieces, gathered in tenths of the bars that take them: their sums, and where in the tenth these act
    struct Tenths_s {
        struct Sum_s {
            Vector_c force, turned;
        };
        std::map<std::pair<int, int>, Sum_s> forces;  // bar and tenth
        // half: how far along the bar the piece reaches to each side, as a share of the bar
        void Add(const Hit_s& hit, const Vector_c& force, double half = 0) {
            if (hit.bar == ground) return;
            half = std::min({half, hit.place, 1 - hit.place});
            const auto tenthOf = [](double place) { return std::clamp(static_cast<int>(place * 10), 0, 9); };
            const double from = hit.place - half, to = hit.place + half;
            const int first = tenthOf(from), last = tenthOf(to);
            for (int tenth = first; tenth <= last; ++tenth) {
                const double begin = std::max(from, tenth / 10.0), end = std::min(to, (tenth + 1) / 10.0);
                const double share = first == last ? 1 : std::max(end - begin, 0.0) / (2 * half);
                if (share < 1e-6) continue;
                Sum_s& sum = forces[{hit.bar, tenth}];
                sum.force += force * share;
                sum.turned += force * (share * ((begin + end) * 5 - tenth));
            }
        }
    };
    // Each a straight course with the same sum and middle. What acts near an end of its tenth gets a shorter one, or it would pull there
    // and push beyond.
    void AddTenths(const Tenths_s& tenths, const db_load_s* load) {
        const size_t first = result.size();
        for (const auto& [place, sum] : tenths.forces) {
            const double whole = 0.1 * frame.bars[static_cast<size_t>(place.first)].Length(), shortest = std::min(10 / whole, 1.0);
            const double square = Dot(sum.force, sum.force), middle = square > 0 ? Dot(sum.turned, sum.force) / square : 0.5;
            const bool hasOneWay = Distance(sum.turned, sum.force * middle) <= 0.01 * std::sqrt(square) && middle >= 0 && middle <= 1;
            const double share = hasOneWay ? std::clamp(3 * std::min(middle, 1 - middle), shortest, 1.0) : 1;
            const double begin = middle < 0.5 ? 0 : 1 - share, length = share * whole;
            const Vector_c turned = hasOneWay ? sum.force * std::clamp((middle - begin) / share, 1 / 3.0, 2 / 3.0) : sum.turned;
            Load_s made;
            made.object = place.first;
            made.from = (place.second + begin) / 10;
            made.to = (place.second + begin + share) / 10;
            made.force = (sum.force * 4 - turned * 6) / length;
            made.forceTo = (turned * 6 - sum.force * 2) / length;
            if (result.size() > first && GoesOn(result.back(), made)) {
                result.back().to = made.to;
                result.back().forceTo = made.forceTo;
                continue;
            }
            Load_s& kept = Make(LOAD_BAR, place.first, load);
            kept.from = made.from;
            kept.to = made.to;
            kept.force = made.force;
            kept.forceTo = made.forceTo;
        }
    }
    static bool GoesOn(const Load_s& course, const Load_s& next) {  // straight on
        if (course.object != next.object || std::abs(course.to - next.from) > 1e-9) return false;
        const double least = 1e-5 * std::max(geometry::Length(next.force), geometry::Length(next.forceTo));
        const Vector_c expected = course.forceTo + (course.forceTo - course.force) * ((next.to - next.from) / (course.to - course.from));
        return Distance(course.forceTo, next.force) <= least && Distance(expected, next.forceTo) <= least;
    }

    struct Line_s {  // a line load without what its ends leave free
        const db_load_s& load;
        Vector_c along, a, b;
        double Length() const { return Distance(a, b); }
        Vector_c Way() const {
            const Vector_c force = load.magnitudes[0] + load.magnitudes[1];
            return geometry::Length(force) > 0 ? geometry::Normalised(force) : Vector_c{0, 0, -1};
        }
        Vector_c ForceAt(const Vector_c& p) const {  // for each millimetre
            const double place = std::clamp(Dot(p - a, along) / Length(), 0.0, 1.0);
            return load.magnitudes[0] * (1 - place) + load.magnitudes[1] * place;
        }
    };

    void AddLine(const db_load_s& load) {
        if (load.points.size() < 2) return Miss(&load);
        constexpr int roof = 1004;
        if (load.form == roof) return AddRoof(load);
        const double length = Distance(load.points[0], load.points[1]);
        if (length - load.distances[0] - load.distances[1] < 1) return Miss(&load);
        const Vector_c along = (load.points[1] - load.points[0]) / length;
        const Line_s line{load, along, load.points[0] + along * load.distances[0], load.points[1] - along * load.distances[1]};
        if (load.moment.x != 0 || load.moment2.x != 0) AddTorsion(line);
        if (!AddToBarsAlong(line)) AddInPieces(line);
    }

    void AddRoof(const db_load_s& load) {  // rises to its middle
        const Vector_c along = geometry::Normalised(load.points[1] - load.points[0]);
        const Vector_c middle = (load.points[0] + load.points[1] + along * (load.distances[0] - load.distances[1])) / 2;
        for (const int half : {0, 1}) {
            db_load_s part = load;
            part.form = 1002;
            part.points[1 - half] = middle;
            part.distances[1 - half] = 0;
            if (half) {
                std::swap(part.magnitudes[0], part.magnitudes[1]);
                std::swap(part.moment, part.moment2);
            }
            AddLine(part);
        }
    }

    void AddTorsion(const Line_s& line) {  // about itself
        const int pieces = std::clamp(static_cast<int>(line.Length() / 250), 20, 500);
        std::vector<Vector_c> places;
        std::vector<Shares_t> takers;
        for (int i = 0; i < pieces; ++i) {
            places.push_back(line.a + (line.b - line.a) * ((i + 0.5) / pieces));
            const Hit_s hit = BarAt(places.back(), &line.load);
            takers.push_back(hit.bar < 0 ? Shares_t() : Shares_t{{hit, 1}});
        }
        if (!FillGaps(takers)) takers = SharesBetween(line, places);
        for (size_t i = 0; i < takers.size(); ++i) {
            const double moment = std::lerp(line.load.moment.x, line.load.moment2.x, (i + 0.5) / pieces) * line.Length() / pieces;
            for (const auto& [hit, share] : takers[i]) Put(hit, {}, line.along * (moment * share), &line.load);
        }
    }

    // Where nobody takes a piece of a line, those do that take the nearest other one. False: there is none
    static bool FillGaps(std::vector<Shares_t>& takers) {
        const std::vector<Shares_t> known = takers;
        const auto isTaken = [](const Shares_t& shares) { return !shares.empty(); };
        if (std::ranges::none_of(known, isTaken)) return false;
        for (auto i = known.begin(); i != known.end(); ++i) {
            const auto next = std::find_if(i, known.end(), isTaken);
            const auto last = std::find_if(std::reverse_iterator(i), known.rend(), isTaken);  // behind it
            const bool isNext = last == known.rend() || (next != known.end() && next - i <= i - last.base() + 1);
            takers[static_cast<size_t>(i - known.begin())] = isNext ? *next : *last;
        }
        return true;
    }

    // Which bars on both sides of the line take its pieces. Beyond the ends of the bars, these do at their ends.
    std::vector<Shares_t> SharesBetween(const Line_s& line, const std::vector<Vector_c>& places) {
        std::vector<Shares_t> takers(places.size());
        if (CarrierOf(line.load)) return takers;
        const Panel_s panel = PanelAt(line.load, line.a, line.Way(), line.along, every);
        for (size_t i = 0; i < places.size(); ++i) takers[i] = SharesOf(panel, line.load, places[i], true);
        FillGaps(takers);
        return takers;
    }

    // Exactly, on bars that run along it. False, and nothing is added, when these don't take all of it, or some of it twice.
    bool AddToBarsAlong(const Line_s& line) {
        const size_t first = result.size();
        std::vector<std::pair<double, double>> covered;  // from and to, along the line
        for (const int i : BarsFor(&line.load)) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            if (!runsAlong(bar, line.along)) continue;
            const Vector_c run = geometry::Normalised(bar.b - bar.a);
            double from = Dot(line.a - bar.a, run) / bar.Length(), to = Dot(line.b - bar.a, run) / bar.Length();
            if (from > to) std::swap(from, to);
            from = std::clamp(from, 0.0, 1.0);
            to = std::clamp(to, 0.0, 1.0);
            const auto onLine = [&](const Vector_c& p) { return line.a + line.along * Dot(p - line.a, line.along); };
            const Vector_c toLine = onLine(bar.At(from)) - bar.At(from);
            const double aside = std::min(geometry::Length(toLine), geometry::Length(toLine - bar.toMiddle));
            if ((to - from) * bar.Length() < 1 || aside > bar.reach + 200) continue;
            if (BarAt(onLine(bar.At((from + to) / 2)), &line.load, &line.along).bar != i) continue;  // another is nearer
            Load_s& made = Make(LOAD_BAR, i, &line.load);
            made.from = from;
            made.to = to;
            made.force = line.ForceAt(bar.At(from));
            made.forceTo = line.ForceAt(bar.At(to));
            covered.push_back(std::minmax({Dot(bar.At(from) - line.a, line.along), Dot(bar.At(to) - line.a, line.along)}));
        }
        std::ranges::sort(covered);
        double reached = 0, amiss = 0;
        for (const auto& [from, to] : covered) {
            amiss += std::abs(from - reached);
            reached = to;
        }
        if (amiss + std::abs(line.Length() - reached) < 0.001 * line.Length()) return true;
        result.resize(first);
        return false;
    }

    // Between two beams side by side a floor spans squarely, also where a line crosses them askew.
    std::pair<Hit_s, Hit_s> SquarelyTo(const Vector_c& p, Hit_s one, Hit_s other) const {
        if (one.bar < 0 || other.bar < 0) return {one, other};
        const Bar_s &first = frame.bars[static_cast<size_t>(one.bar)], &second = frame.bars[static_cast<size_t>(other.bar)];
        const double onFirst = geometry::PlaceOnSegment(p, first.a, first.b), onSecond = geometry::PlaceOnSegment(p, second.a, second.b);
        const auto isWithin = [](double place) { return place > 0 && place < 1; };
        if (runsAlong(first, geometry::Normalised(second.b - second.a)) && isWithin(onFirst) && isWithin(onSecond)) {
            one.place = onFirst;
            other.place = onSecond;
        }
        return {one, other};
    }

    // What a line crosses takes it in one place. Beside that the line lies on the floor, though it may still be within reach.
    void KeepCrossings(std::vector<Hit_s>& hits, const Vector_c& along) const {
        for (auto first = hits.begin(); first != hits.end();) {
            const auto end = std::find_if(first, hits.end(), [&](const Hit_s& hit) { return hit.bar != first->bar; });
            const Bar_s* const bar = first->bar < 0 ? nullptr : &frame.bars[static_cast<size_t>(first->bar)];
            const bool isCrossed = bar && !bar->IsBent() && std::abs(Dot(geometry::Normalised(bar->b - bar->a), along)) < 0.9;
            const auto crossing = std::min_element(first, end, [](const Hit_s& a, const Hit_s& b) { return a.distance < b.distance; });
            for (; first != end; ++first)
                if (isCrossed && first != crossing) *first = {};
        }
    }

    void AddInPieces(const Line_s& line) {
        const db_load_s& load = line.load;
        Tenths_s tenths;
        const int pieces = std::clamp(static_cast<int>(line.Length() / 100), 200, 1000);
        const auto add = [&](const Hit_s& hit, const Vector_c& force) {
            if (hit.bar == ground) return TakeIntoGround(hit, force, load);
            const Bar_s& bar = frame.bars[static_cast<size_t>(hit.bar)];
            const double onBar = std::abs(Dot(geometry::Normalised(bar.b - bar.a), line.along)) * line.Length() / pieces;
            tenths.Add(hit, force, onBar / 2 / bar.Length());
        };
        struct Piece_s {
            Vector_c at, force;
        };
        std::vector<Piece_s> all, loose;  // over no part: the line rests on the parts before and behind, by the law of the lever
        Hit_s last;
        Vector_c lastAt;
        db_load_s along = load;
        along.primaryAxis = line.along;
        std::optional<Panel_s> around;
        const auto sharesAtAnEnd = [&](const Vector_c& at) {  // of what lies there, or of the bars on both sides; beyond them: none
            if (const Floor_s* floor = FloorAt(along, line.Way(), at)) return SharesOn(*floor, at);
            if (CarrierOf(load)) return Shares_t();
            if (!around) around = PanelAt(load, line.a, line.Way(), line.along, every);
            return SharesAt(*around, load, at, true);
        };
        const auto settle = [&](const Hit_s& next, const Vector_c& nextAt) {
            for (const auto& [at, force] : std::exchange(loose, {})) {
                const Hit_s before = PieceAt(at, force, last), over = before.bar < 0 ? PieceAt(at, force, next) : before;
                if (over.bar >= 0) {
                    add(over, force);
                    continue;
                }
                if (const Shares_t shares = last.bar < 0 || next.bar < 0 ? sharesAtAnEnd(at) : Shares_t(); !shares.empty()) {
                    for (const auto& [hit, share] : shares) add(hit, force * share);
                    continue;
                }
                const double share = last.bar < 0 ? 1 : next.bar < 0 ? 0 : Distance(lastAt, at) / Distance(lastAt, nextAt);
                const auto [one, other] = SquarelyTo(at, last, next);
                if (next.bar >= 0) add(other, force * share);
                if (last.bar >= 0) add(one, force * (1 - share));
            }
        };
        std::vector<Hit_s> hits;
        for (int i = 0; i < pieces; ++i) {
            const Vector_c p = line.a + (line.b - line.a) * ((i + 0.5) / pieces);
            all.push_back({p, line.ForceAt(p) * (line.Length() / pieces)});
            hits.push_back(BarUnder(all.back().force, p, &load));
        }
        KeepCrossings(hits, line.along);
        for (size_t i = 0; i < all.size(); ++i) {
            if (hits[i].bar < 0) {
                loose.push_back(all[i]);
                continue;
            }
            settle(hits[i], all[i].at);
            add(hits[i], all[i].force);
            last = hits[i];
            lastAt = all[i].at;
        }
        if (last.bar >= 0) {
            settle({}, {});
        } else {
            std::vector<Vector_c> places;
            for (const Piece_s& piece : all) places.push_back(piece.at);
            const std::vector<Shares_t> takers = SharesBetween(line, places);
            for (size_t i = 0; i < takers.size(); ++i)
                for (const auto& [hit, share] : takers[i]) add(hit, all[i].force * share);
        }
        if (tenths.forces.empty()) return Miss(&load);
        AddTenths(tenths, &load);
    }

    // A wall that stands on the ground, or on such a wall: floors rest on it as on a bar.
    struct Wall_s {
        int part = 0;
        double thickness = 0;
        std::vector<std::array<Vector_c, 2>> posts;  // its foot and its top, from one end to the other
        std::vector<int> columns;                    // on which it hangs, and which take its load
        double Foot() const { return posts.front()[0].z; }
        double Top() const { return posts.front()[1].z; }
    };
    static bool isColumn(const Bar_s& bar) { return std::abs(bar.b.z - bar.a.z) > 0.9 * bar.Length(); }
    static double awayInPlan(const Vector_c& p, const Vector_c& a, const Vector_c& b) {
        return geometry::DistanceToSegment({p.x, p.y, 0}, {a.x, a.y, 0}, {b.x, b.y, 0});
    }
    static Vector_c middleOf(const Wall_s& wall) { return (wall.posts.front()[0] + wall.posts.back()[0]) / 2; }
    const Wall_s* WallBelow(const Wall_s& wall) const {
        const Vector_c middle = middleOf(wall);
        const double slab = 500;  // between them
        for (const Wall_s& below : walls)
            for (size_t i = 0; i + 1 < below.posts.size(); ++i)
                if (std::abs(below.posts[i][1].z - wall.Foot()) < slab &&
                    awayInPlan(middle, below.posts[i][1], below.posts[i + 1][1]) < wall.thickness + below.thickness)
                    return &below;
        return nullptr;
    }
    static bool isOnGround(const Wall_s& wall, const std::vector<Vector_c>& feet) {
        const Vector_c middle = middleOf(wall);
        const auto away = [&middle](const Vector_c& foot) { return awayInPlan(middle, foot, foot); };
        return wall.Foot() < std::ranges::min(feet, {}, away).z + 1000;
    }
    // The columns beside a wall, if it hangs on them: it is fixed to them, or has no ground under its foot. What stands on it or lies below
    // holds it no more than a column whose foot is beside its own.
    std::vector<int> HoldersOf(const Wall_s& wall, const Area_s& area, const Wall_s* below) {
        std::vector<int> beside, tied;
        double ground = 1e300;
        for (const int i : Touched(area)) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const auto [foot, head] = std::minmax({bar.a.z, bar.b.z});
            constexpr double joint = 200;
            if (!isColumn(bar) || foot > wall.Top() - joint || head < wall.Foot() + joint) continue;
            beside.push_back(i);
            if (areTied(wall.part, bar.part)) tied.push_back(i);
            ground = std::min(ground, foot);
        }
        if (!tied.empty()) return tied;
        if (below) return below->columns.empty() || beside.empty() ? below->columns : beside;
        constexpr double step = 500;
        return wall.Foot() < ground + step ? std::vector<int>() : beside;
    }
    void FindWalls() {
        constexpr int panel = 3;
        std::vector<std::pair<Wall_s, const Area_s*>> found;
        for (const Area_s& area : frame.areas) {
            const auto* part = db().Get<db_analysis_part_s>(area.analysisPart);
            const size_t count = area.corners.size();
            if (!part || !area.part || part->analysisClass != panel || count < 4 || count % 2) continue;
            Wall_s wall{area.part, area.thickness, {}, {}};
            for (size_t i = 0; i < count / 2; ++i) {
                std::array post{area.corners[i], area.corners[count - 1 - i]};
                if (post[0].z > post[1].z) std::swap(post[0], post[1]);
                if (post[1].z - post[0].z > 0.9 * Distance(post[0], post[1])) wall.posts.push_back(post);
            }
            if (wall.posts.size() == count / 2) found.emplace_back(std::move(wall), &area);
        }
        if (found.empty()) return;
        std::ranges::sort(found, {}, [](const auto& one) { return one.first.Foot(); });
        std::vector<Vector_c> feet;  // of columns on the ground
        for (const Bar_s& bar : frame.bars) {
            if (!isColumn(bar) || bar.nodes.empty()) continue;
            const Node_s& foot = frame.nodes[static_cast<size_t>((bar.a.z < bar.b.z ? bar.nodes.front() : bar.nodes.back()).second)];
            if (foot.supported) feet.push_back(foot.at);
        }
        if (feet.empty()) feet.push_back(found.front().first.posts.front()[0]);
        for (auto& [wall, area] : found) {
            const Wall_s* const below = WallBelow(wall);
            if (!below && !isOnGround(wall, feet)) continue;
            wall.columns = HoldersOf(wall, *area, below);
            walls.push_back(std::move(wall));
        }
    }
    struct Side_s {  // where a wall meets the plane of a load
        const Wall_s* wall;
        Vector_c a, b;
    };

    // The bars under a surface load, seen along its normal
    struct Panel_s {
        Vector_c normal, primary, secondary;
        std::vector<int> bars;
        std::vector<int>
            near;  // those of them within the margin of the load: a bar found there at no greater distance is the nearest of all
        double margin = 0;
        double reach = 0;              // how far from its plane bars may lie
        std::set<int> leaving;         // bars that only come up to the plane, or brace it: they carry where nothing else does
        std::array<double, 2> ends{};  // of the load, along the primary direction
        std::set<int> arching;         // pieces of arches, which carry at whatever height
        std::set<int> sloping;         // so do rafters that leave its plane, and their purlins
        std::set<int> ceiling;         // below the roof on which the load lies
        std::set<int> joists;          // purlins and rails, too; known where the load doesn't say how it spans
        std::set<int> below;           // what the slab doesn't touch, though it may be meant to carry that
        std::set<int> spanned;         // and over what it goes, from one part that it touches to another
        std::vector<Side_s> sides;
        const Wall_s* standing = nullptr;  // its own weight goes into the ground with it
        struct Rows_s {                    // the bars by where they lie across a direction: who looks along it meets those of one row
            double first = 0, width = 1;
            std::vector<std::vector<int>> bars;
        };
        bool CarriesAtAnyHeight(int bar) const { return arching.contains(bar) || sloping.contains(bar); }
        mutable std::array<Rows_s, 2> rows;  // along the primary and the secondary direction; made when somebody looks
    };
    struct Floor_s {  // that carries a load
        db_load_s load;
        Panel_s panel;
        Vector_c corner;
    };
    std::vector<Side_s> SidesOf(const db_load_s& load, const Panel_s& panel, const Vector_c& origin) const {
        std::vector<Side_s> sides;
        if (std::abs(panel.normal.z) < 0.7) return sides;
        const Vector_c up = panel.normal.z > 0 ? panel.normal : -panel.normal;
        for (const Wall_s& wall : walls) {
            const double reach = panel.reach + wall.thickness / 2 + 100;
            std::vector<Vector_c> met;
            for (const auto& [foot, top] : wall.posts) {
                const double below = Dot(origin - foot, up), above = Dot(top - origin, up);
                if (below < reach + 500 || above < -reach) break;  // it stands on the floor, or doesn't come up to it
                met.push_back(foot + (top - foot) * std::min(below / (below + above), 1.0));
            }
            if (met.size() < wall.posts.size() || !Passes(load, wall.part)) continue;
            for (size_t i = 0; i + 1 < met.size(); ++i) sides.push_back({&wall, met[i], met[i + 1]});
        }
        return sides;
    }
    // Bars that have a node there, or one that is linked to it
    std::vector<std::pair<int, int>> MetAt(int node) const {  // bar and its node
        std::vector<std::pair<int, int>> met;
        const auto add = [&](int at) {
            for (const int i : frame.nodes[static_cast<size_t>(at)].bars) met.emplace_back(i, at);
        };
        add(node);
        for (auto [link, end] = linked.equal_range(node); link != end; ++link) add(link->second);
        return met;
    }
    // And those that come to one of the deeper ones beside it, as the last purlin to its rafter, or to the column above or below it, as the
    // beams of a floor whose bracing lies a little lower. n: across their plane
    std::vector<std::pair<int, int>> MetAround(int node, double depth, const Vector_c& n) const {
        std::vector<std::pair<int, int>> met = MetAt(node);
        const Vector_c& at = frame.nodes[static_cast<size_t>(node)].at;
        for (const auto& [i, own] : MetAt(node)) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            constexpr double most = 500;
            const bool runsAcross = std::abs(Dot(WayOf(i), n)) > 0.9;
            if (!runsAcross && (bar.reach <= depth || isColumn(bar))) continue;
            for (const auto& [place, other] : bar.nodes)
                if (other != own && Distance(frame.nodes[static_cast<size_t>(other)].at, at) < most)
                    for (const auto& beside : MetAt(other))
                        if (beside.first != i) met.push_back(beside);
        }
        return met;
    }
    static bool liesIn(const Bar_s& bar, const Vector_c& n) { return std::abs(Dot(geometry::Normalised(bar.b - bar.a), n)) < 0.02; }
    bool IsHinged(const Bar_s& bar) const {
        if (!bar.IsFirst() || !bar.IsLast() || bar.members.empty()) return false;
        for (const size_t end : {0u, 1u}) {
            const int member = end ? bar.members.back() : bar.members.front();
            const auto& code = frame.members[static_cast<size_t>(member)].release[end].code;
            if (code[4] == 0 || code[5] == 0) return false;
        }
        return true;
    }
    // Whether another brace comes to the same place of a deeper bar that runs on there, from the same side. What comes there squarely,
    // beside one that slants, is a purlin, and so is what runs along it, as above a beam of the ceiling.
    bool IsTipOfChevron(const Bar_s& bar, int node, const Vector_c& way, const Vector_c& n) const {
        const auto met = MetAt(node);
        const auto isEnd = [](const Bar_s& other, int at) { return at == other.nodes.front().second || at == other.nodes.back().second; };
        for (const auto& [i, at] : met) {
            const Bar_s& girder = frame.bars[static_cast<size_t>(i)];
            if (girder.reach <= bar.reach || isEnd(girder, at) || !liesIn(girder, n)) continue;
            const Vector_c aside = geometry::Cross(girder.b - girder.a, n), along = geometry::Normalised(girder.b - girder.a);
            const auto slantOf = [&along](const Vector_c& v) { return std::abs(Dot(geometry::Normalised(v), along)); };
            for (const auto& [k, end] : met) {
                const Bar_s& other = frame.bars[static_cast<size_t>(k)];
                const Vector_c its = end == other.nodes.front().second ? other.b - other.a : other.a - other.b;
                if (&other != &bar && other.reach < girder.reach && isEnd(other, end) && liesIn(other, n) && IsHinged(other) &&
                    Dot(its, aside) * Dot(way, aside) > 0 && slantOf(way) >= 0.4 * slantOf(its) &&
                    !runsAlong(other, geometry::Normalised(way)))
                    return true;
            }
        }
        return false;
    }
    // Whether an end of the bar is in a corner between deeper ones that lie in the same plane, at the foot of one, or meets its like on one
    enum End_e { FREE, AT_FOOT, IN_CORNER, AT_TIP };
    End_e EndOf(const Bar_s& bar, bool isStart, const db_load_s& load, const Vector_c& n) const {
        const int node = (isStart ? bar.nodes.front() : bar.nodes.back()).second;
        const Vector_c way = isStart ? bar.b - bar.a : bar.a - bar.b;
        double left = 360, right = 360;  // degrees to the next ones
        const auto see = [&](const Vector_c& along) {
            const double angle = std::atan2(Dot(geometry::Cross(way, along), n), Dot(way, along)) * 57.29578;
            double& least = angle > 0 ? left : right;
            least = std::min(least, std::abs(angle));
        };
        for (const auto& [i, at] : MetAround(node, bar.reach, n)) {
            const Bar_s& other = frame.bars[static_cast<size_t>(i)];
            if (other.reach <= bar.reach || !liesIn(other, n) || !Passes(load, other.part)) continue;
            if (runsAlong(other, geometry::Normalised(way))) continue;  // a beam of the ceiling right below it
            if (at != other.nodes.back().second) see(other.b - other.a);
            if (at != other.nodes.front().second) see(other.a - other.b);
        }
        if (left + right < 135) return IN_CORNER;
        if (frame.nodes[static_cast<size_t>(node)].supported && std::min(left, right) < 90) return AT_FOOT;
        return IsTipOfChevron(bar, node, way, n) ? AT_TIP : FREE;
    }
    // Whether a bar only braces the plane of a load, as floors and sheeting don't rest on wind bracing: it is hinged, and goes from
    // corner to corner between deeper bars, or as one of two to the middle of one. Hips and valleys have these on one side only, or others
    // that end on them.
    bool IsBraceWithin(const db_load_s& load, const Vector_c& n, const Bar_s& bar) const {
        if (!MayBrace(bar, n)) return false;
        const End_e start = EndOf(bar, true, load, n), end = EndOf(bar, false, load, n);
        return start != FREE && end != FREE && (start != AT_FOOT || end != AT_FOOT);
    }
    // In a wall also what leans between two posts that are as high as it is, however slender these are. Gables and other roofs go above one
    // of them.
    void FindBracesOfWall(Panel_s& panel) const {
        const Vector_c& n = panel.normal;
        if (std::abs(n.z) > 0.7) return;
        const Vector_c aside = geometry::Normalised(geometry::Cross(n, {0, 0, 1})), up = geometry::Cross(aside, n);
        const auto riseOf = [&up](const Bar_s& bar) { return std::abs(Dot(geometry::Normalised(bar.b - bar.a), up)); };
        constexpr double level = 0.15, upright = 0.98;
        std::vector<const Bar_s*> posts;
        for (const int i : panel.bars)
            if (const Bar_s& bar = frame.bars[static_cast<size_t>(i)]; riseOf(bar) > upright) posts.push_back(&bar);
        const auto hasPostsAt = [&](const Vector_c& p) {
            bool isLeft = false, isRight = false;
            for (const Bar_s* post : posts) {
                const auto [foot, head] = std::minmax({Dot(post->a, up), Dot(post->b, up)});
                if (Dot(p, up) < foot || Dot(p, up) > head) continue;
                (Dot(post->a - p, aside) < 0 ? isLeft : isRight) = true;
            }
            return isLeft && isRight;
        };
        for (const int i : panel.bars) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const double rise = riseOf(bar);
            if (rise > level && rise < upright && MayBrace(bar, n) && hasPostsAt(bar.At(0.1)) && hasPostsAt(bar.At(0.9)))
                panel.leaving.insert(i);
        }
    }
    static double TopOf(const Bar_s& bar, const Vector_c& up) {
        const Body_s body = bodyOf(bar);
        return Dot(body.middle, up) + body.half[1] * std::abs(Dot(body.axes[1], up)) + body.half[2] * std::abs(Dot(body.axes[2], up));
    }
    // A floor or a roof rests on the bars that it touches, and not on bracing that lies lower between them: hinged, askew to all others,
    // with higher ones at both ends and on both sides.
    void FindBracesBelow(Panel_s& panel, const Vector_c& n) const {
        if (std::abs(n.z) < 0.7) return;
        const Vector_c up = n.z > 0 ? n : -n;
        const auto topOf = [&up](const Bar_s& bar) { return TopOf(bar, up); };
        const auto liesLower = [&](const Bar_s& bar) {
            constexpr double step = 20, near = 500;
            const Vector_c along = geometry::Normalised(bar.b - bar.a), aside = geometry::Cross(up, along);
            const double top = topOf(bar);
            std::array<bool, 2> atEnds{}, besides{};
            for (const int i : panel.bars) {
                const Bar_s& other = frame.bars[static_cast<size_t>(i)];
                if (panel.leaving.contains(i) || runsAlong(other, along)) continue;
                constexpr double square = 0.985;
                if (topOf(other) > top + step && std::abs(Dot(WayOf(i), aside)) > square) return false;  // a low joist of that beam
                for (const size_t k : {0u, 1u}) {
                    const Vector_c &p = k ? bar.b : bar.a, &end = k ? other.b : other.a;
                    const Vector_c away = other.At(geometry::PlaceOnSegment(p, other.a, other.b)) - p;
                    if (!atEnds[k] && geometry::Length(away - up * Dot(away, up)) < near) atEnds[k] = topOf(other) > top + step;
                    const double side = Dot(end - bar.a, aside), place = Dot(end - bar.a, along);
                    if (std::abs(side) > near && std::abs(side) < bar.Length() && place > -near && place < bar.Length() + near)
                        besides[side > 0] = true;
                }
            }
            return atEnds[0] && atEnds[1] && besides[0] && besides[1];
        };
        std::vector<std::vector<int>> ways;
        for (const int i : panel.bars) {
            if (panel.leaving.contains(i)) continue;
            const auto same = std::ranges::find_if(
                ways, [&](const auto& known) { return runsAlong(frame.bars[static_cast<size_t>(known.front())], WayOf(i)); });
            (same == ways.end() ? ways.emplace_back() : *same).push_back(i);
        }
        for (const std::vector<int>& parallel : ways)
            if (std::ranges::all_of(parallel, [&](int i) {
                    const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                    return MayBrace(bar, n) && liesLower(bar);
                }))
                panel.leaving.insert(parallel.begin(), parallel.end());
    }
    // A slab rests on the bars that it touches, and by them on those that carry these. Over what lies lower it spans, if it touches the
    // next ones on both sides. Else it may have been drawn too high above its joists, which then carry it.
    void FindBarsBelow(Panel_s& panel, const Area_s& slab) const {
        if (std::abs(panel.normal.z) < 0.7) return;
        const Vector_c up = panel.normal.z > 0 ? panel.normal : -panel.normal;
        const double underside = Dot(slab.corners[0], up) - slab.thickness / 2;
        std::map<int, double> gaps;
        for (const int i : panel.bars)
            if (!panel.leaving.contains(i)) gaps[i] = std::max(underside - TopOf(frame.bars[static_cast<size_t>(i)], up), 0.0);
        if (gaps.empty()) return;
        constexpr double step = 30;
        const double least = std::ranges::min(gaps | std::views::values);
        const auto isTouched = [&](int i) { return gaps.contains(i) && gaps.at(i) <= least + step; };
        const auto carriesTouched = [&](const Bar_s& bar) {
            for (size_t k = 1; k + 1 < bar.nodes.size(); ++k)
                if (std::ranges::any_of(MetAt(bar.nodes[k].second), isTouched, &std::pair<int, int>::first)) return true;
            return false;
        };
        std::vector<int> bars;
        for (const auto& [i, gap] : gaps) bars.push_back(i);
        for (const int i : bars) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            if (isTouched(i) || !liesIn(bar, panel.normal) || carriesTouched(bar)) continue;
            const Vector_c aside = geometry::Normalised(geometry::Cross(up, bar.b - bar.a));
            const auto isBetweenTouched = [&](double place) {
                return std::ranges::all_of(std::array{aside, -aside}, [&](const Vector_c& way) {
                    return isTouched(NextOf(bars, i, bar.At(place), way, panel.normal));
                });
            };
            (std::ranges::all_of(std::array{0.25, 0.5, 0.75}, isBetweenTouched) ? panel.spanned : panel.below).insert(i);
        }
        panel.leaving.insert(panel.spanned.begin(), panel.spanned.end());
    }
    // Of the bars the next one to p that way, seen along n; -1: none
    int NextOf(const std::vector<int>& bars, int except, const Vector_c& p, const Vector_c& way, const Vector_c& n) const {
        const Vector_c side = geometry::Cross(n, way);
        double least = 1e300;
        int next = -1;
        for (const int i : bars) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const double a = Dot(bar.a - p, side), b = Dot(bar.b - p, side);
            if (i == except || std::abs(a - b) < 1 || a * b > 0) continue;
            if (const double away = Dot(bar.At(a / (a - b)) - p, way); away > -1 && away < least) {
                least = away;
                next = i;
            }
        }
        return next;
    }
    bool MayBrace(const Bar_s& bar, const Vector_c& n) const {
        if (!liesIn(bar, n) || !IsHinged(bar)) return false;
        for (size_t k = 1; k + 1 < bar.nodes.size(); ++k)
            for (const auto& [i, at] : MetAt(bar.nodes[k].second))
                if (const Bar_s& other = frame.bars[static_cast<size_t>(i)];
                    &other != &bar && (at == other.nodes.front().second || at == other.nodes.back().second))
                    return false;
        return true;
    }
    Panel_s PanelAt(const db_load_s& load, const Vector_c& origin, const Vector_c& n, const Vector_c& edge,
                    const std::vector<int>& among) const {
        Panel_s panel;
        panel.normal = n;
        const auto inPanel = [&n](const Vector_c& v) { return v - n * Dot(v, n); };
        for (const Vector_c& way : {load.primaryAxis, edge, Vector_c{0, 1, 0}, Vector_c{0, 0, 1}})
            if (const Vector_c along = inPanel(way); geometry::Length(along) > 1e-3) {
                panel.primary = geometry::Normalised(along);
                break;
            }
        panel.secondary = geometry::Cross(n, panel.primary);
        panel.reach = std::abs(n.x) * load.reach[0] + std::abs(n.y) * load.reach[1] + std::abs(n.z) * load.reach[2];
        const auto isUpright = [&n](const Bar_s& bar) { return std::abs(Dot(geometry::Normalised(bar.b - bar.a), n)) > 0.7; };
        const auto awayOf = [&](const Bar_s& bar) {  // from its axis, or from the middle of the part
            const double a = Dot(bar.a - origin, n), b = Dot(bar.b - origin, n), beside = Dot(bar.toMiddle, n);
            return a * b < 0 ? 0 : std::min({std::abs(a), std::abs(b), std::abs(a + beside), std::abs(b + beside)});
        };
        double level = 1e300;  // what lies as near as one that the load reaches is reached, too, if it is less deep
        for (const int i : among) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            if (const double away = awayOf(bar);
                away < level && away <= panel.reach + bar.reach && !isUpright(bar) && Passes(load, bar.part))
                level = away;
        }
        if (level < 1e300) panel.reach = std::max(panel.reach, level);
        for (const int i : among) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const double a = Dot(bar.a - origin, n), b = Dot(bar.b - origin, n);
            if (isUpright(bar) || awayOf(bar) > panel.reach + bar.reach || !Passes(load, bar.part)) continue;
            panel.bars.push_back(i);
            const bool isSloping = std::abs(a - b) > 0.1 * bar.Length();
            const bool isLeaving = isSloping && std::max(std::abs(a), std::abs(b)) > panel.reach + std::max(bar.reach, 0.0);
            const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
            const bool isRod = part && part->analysisType == ANALYSIS_TENSION;
            if (isLeaving || isRod || IsBraceWithin(load, n, bar)) panel.leaving.insert(i);
        }
        FindBracesOfWall(panel);
        FindBracesBelow(panel, n);
        if (const int slab = load.id < 0 ? frame.Area(-load.id) : -1; slab >= 0)
            FindBarsBelow(panel, frame.areas[static_cast<size_t>(slab)]);
        SpanAcrossJoists(panel, load);
        // Who draws snow in the plane of the rafters, or wind in that of the columns, means the purlins on these and the rails before them.
        if (IsOnJoists(load, n) && panel.joists.empty()) {
            const Vector_c up = n.z > 0 ? n : -n;
            const auto isOnFallingRafter = [&](const Bar_s& bar) {  // of a roof above which the load was drawn
                return std::ranges::any_of(MetAt(bar.nodes.front().second), [&](const auto& met) {
                    return panel.leaving.contains(met.first) && frame.bars[static_cast<size_t>(met.first)].reach > bar.reach;
                });
            };
            double farthest = 0;
            for (const int i : among) {
                const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                const bool isAbove = std::abs(n.z) < 0.7 || Dot(bar.a - origin, up) > 0;
                if ((!isAbove && !isOnFallingRafter(bar)) || !liesIn(bar, n) || awayOf(bar) <= panel.reach + bar.reach ||
                    !Passes(load, bar.part) || !IsJoist(panel, i))
                    continue;
                farthest = std::max(farthest, awayOf(bar));
                for (const auto& [k, at] : MetAt(bar.nodes.front().second))  // up to the ridge of a roof below which the load was drawn
                    if (const Bar_s& rafter = frame.bars[static_cast<size_t>(k)];
                        rafter.reach > bar.reach && std::ranges::binary_search(panel.bars, k))
                        for (const Vector_c& end : {rafter.a, rafter.b})
                            farthest = std::max(farthest, std::abs(Dot(end - origin, n)) + rafter.reach + bar.reach);
            }
            if (farthest > 0) {
                db_load_s onJoists = load;
                onJoists.reach.fill(farthest);
                return PanelAt(onJoists, origin, n, edge, among);
            }
        }
        TakeArches(panel);
        if (ChooseRoofOrCeiling(panel, load)) FollowSlope(panel, load);
        panel.sides = SidesOf(load, panel, origin);
        return panel;
    }
    // The direction that dialogs offer says nothing about a floor. Nor does that of a line, or one square to a wall.
    static bool saysHowItSpans(const db_load_s& load, const Vector_c& normal) {
        const Vector_c offered{1, 0, 0}, given = geometry::Normalised(load.primaryAxis);
        const bool isOwn = load.type == DB_LINE_LOAD && load.points.size() > 1 &&
                           std::abs(Dot(geometry::Normalised(load.points[1] - load.points[0]), given)) > 0.9998;
        return !isOwn && geometry::Length(given) > 0 && Distance(given, offered) > 1e-6 && std::abs(Dot(given, normal)) < 0.999;
    }
    static bool IsOnJoists(const db_load_s& load, const Vector_c& normal) {
        const bool isSurface = load.type == DB_AREA_LOAD || load.type == DB_UNIFORM_LOAD;
        return isSurface && load.spanning != twoWays && !saysHowItSpans(load, normal);
    }
    // A beam, a purlin or a rail that rests on others of the panel, with its ends or on deeper ones below it. At columns it may only tie
    // these.
    bool IsJoist(const Panel_s& panel, int i) const {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        if (!bar.part || bar.nodes.size() < 2 || panel.leaving.contains(i)) return false;
        const Vector_c along = geometry::Normalised(bar.b - bar.a);
        const auto rests = [&](int node, double least) {
            bool isCarried = false;
            for (const auto& [k, at] : MetAt(node)) {
                const Bar_s& other = frame.bars[static_cast<size_t>(k)];
                const Vector_c way = geometry::Normalised(other.b - other.a);
                if (std::abs(Dot(way, panel.normal)) > 0.7) return false;
                isCarried = isCarried || (std::abs(Dot(way, along)) < 0.9 && other.reach > least && at != other.nodes.front().second &&
                                          at != other.nodes.back().second && std::ranges::binary_search(panel.bars, k));
            }
            return isCarried;
        };
        int places = 0;
        for (const auto& [place, node] : bar.nodes) {
            const bool isEnd = node == bar.nodes.front().second || node == bar.nodes.back().second;
            places += rests(node, isEnd ? 0.7 * bar.reach : bar.reach);
        }
        return places > 1;
    }
    // Where nobody has said how a floor, a roof or a wall spans it does so square to its joists. Without these it goes by the direction of
    // its beams that is nearest to the one given, for the building may be turned.
    void SpanAcrossJoists(Panel_s& panel, const db_load_s& load) const {
        if (load.spanning == twoWays || saysHowItSpans(load, panel.normal)) return;
        for (const int i : panel.bars)
            if (IsJoist(panel, i)) panel.joists.insert(i);
        const Vector_c given = panel.primary;
        std::vector<std::pair<Vector_c, double>> ways;  // and the length of all that runs so, or square to it where there are no joists
        double whole = 0;
        const auto count = [&](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const Vector_c run = bar.b - bar.a, inPanel = run - panel.normal * Dot(run, panel.normal);
            const double length = geometry::Length(inPanel);
            if (length < 1 || panel.leaving.contains(i)) return;
            const Vector_c way = inPanel / length;
            const auto same = std::ranges::find_if(ways, [&](const auto& known) {
                const double cosine = std::abs(Dot(known.first, way));
                return cosine > 0.9998 || (panel.joists.empty() && cosine < 0.02);
            });
            if (same == ways.end())
                ways.emplace_back(way, length);
            else
                same->second += length;
            whole += length;
        };
        if (panel.joists.empty())
            std::ranges::for_each(panel.bars, count);
        else
            std::ranges::for_each(panel.joists, count);
        const auto most = std::ranges::max_element(ways, {}, &std::pair<Vector_c, double>::second);
        if (most == ways.end() || most->second < whole / 2) return;
        const Vector_c along = most->first, across = geometry::Cross(panel.normal, along);
        const bool isAcross = !panel.joists.empty() || std::abs(Dot(across, given)) > std::abs(Dot(along, given));
        panel.primary = isAcross ? across : along;
        if (Dot(panel.primary, given) < 0) panel.primary = -panel.primary;
        panel.secondary = geometry::Cross(panel.normal, panel.primary);
    }
    // A load lies on arches as on a plane, at the height of their feet or of their crowns. Where beams of a floor lie in its plane they
    // carry it, and not the arches above.
    void TakeArches(Panel_s& panel) const {
        std::set<int> arches;
        for (const int i : panel.bars)
            if (const Bar_s& bar = frame.bars[static_cast<size_t>(i)]; bar.IsBent() && bar.part) arches.insert(bar.part);
        const auto isArch = [&](int i) { return arches.contains(frame.bars[static_cast<size_t>(i)].part); };
        const auto isPurlin = [&](const Bar_s& bar) {  // from arch to arch
            return !bar.nodes.empty() && std::ranges::all_of(std::array{bar.nodes.front().second, bar.nodes.back().second}, [&](int node) {
                return std::ranges::any_of(MetAt(node), [&](const auto& met) {
                    const Bar_s& other = frame.bars[static_cast<size_t>(met.first)];
                    const Vector_c along = geometry::Normalised(bar.b - bar.a), across = geometry::Normalised(other.b - other.a);
                    return isArch(met.first) && std::abs(Dot(along, across)) < 0.3;
                });
            });
        };
        const auto isOfFloor = [&](int i) {
            return !isArch(i) && !panel.leaving.contains(i) && !isPurlin(frame.bars[static_cast<size_t>(i)]);
        };
        if (arches.empty() || std::ranges::any_of(panel.bars, isOfFloor)) return;
        std::erase_if(panel.bars, isArch);
        for (const int part : arches)
            for (const int i : barsOf.at(part)) {
                const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                if (std::abs(Dot(geometry::Normalised(bar.b - bar.a), panel.normal)) > 0.99) continue;
                panel.bars.push_back(i);
                panel.leaving.erase(i);
                panel.arching.insert(i);
            }
    }
    // Of a roof and the ceiling under its rafters snow, rain and wind lie on the roof, and all else that was drawn level on the ceiling.
    // Answers whether the roof may take the load.
    bool ChooseRoofOrCeiling(Panel_s& panel, const db_load_s& load) const {
        if (std::abs(panel.normal.z) < 0.7) return true;
        std::set<int> roof;
        std::vector<int> rafters;
        for (const int i : panel.bars)
            if (const std::vector<int> purlins = PurlinsOn(i); !purlins.empty()) {
                rafters.push_back(i);
                roof.insert(i);
                roof.insert(purlins.begin(), purlins.end());
            }
        std::set<int> ceiling;
        for (const int i : panel.bars)
            if (!roof.contains(i) && LiesUnder(i, rafters)) ceiling.insert(i);
        if (ceiling.empty()) return true;
        const auto* const group = db().Get<db_loadgroup_s>(load.loadGroup);
        const bool isWeather = group && natureOf(group->kind) & (ROOF | SNOW | RAIN | WIND);
        if (!isWeather && std::abs(panel.normal.z) < 0.9998) return true;
        std::erase_if(panel.bars, [&](int i) { return (isWeather ? ceiling : roof).contains(i); });
        if (isWeather) panel.ceiling = std::move(ceiling);
        return isWeather;
    }
    bool RunsAbove(int one, int other) const {  // in the same upright plane, as a brace and the beam that it crosses
        const auto inPlan = [this](int i) { return geometry::Normalised({WayOf(i).x, WayOf(i).y, 0}); };
        return std::abs(Dot(inPlan(one), inPlan(other))) > 0.99;
    }
    // A brace of a wall goes on below and above a floor, whose beams or columns go on behind it, too. On a rafter beams end, or stick out a
    // little, and columns end below it.
    bool CrossesFloor(int brace) const {
        constexpr double level = 0.02, least = 500;
        const Bar_s& of = frame.bars[static_cast<size_t>(brace)];
        const auto [foot, head] = std::minmax({of.a.z, of.b.z});
        for (size_t k = 1; k + 1 < of.nodes.size(); ++k) {
            const Vector_c at = of.At(of.nodes[k].first);
            if (at.z < foot + least || at.z > head - least) continue;
            double before = 0, behind = 0;
            for (const auto& [i, node] : MetAt(of.nodes[k].second)) {
                const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                if (isColumn(bar) && std::min(bar.a.z, bar.b.z) < at.z - least && std::max(bar.a.z, bar.b.z) > at.z + least) return true;
                if (std::abs(WayOf(i).z) > level || !RunsAbove(brace, i)) continue;
                for (const Vector_c& end : {bar.a, bar.b}) {
                    const double along = Dot(end - at, WayOf(brace));
                    before = std::min(before, along);
                    behind = std::max(behind, along);
                }
            }
            if (before < -least && behind > least) return true;
        }
        return false;
    }
    std::vector<int> PurlinsOn(int rafter) const {  // between its ends; none: it is no rafter
        constexpr double level = 0.02, steep = 0.7, even = 50;
        const auto slopeOf = [this](int i) { return std::abs(WayOf(i).z); };
        if (slopeOf(rafter) < level || slopeOf(rafter) > steep || CrossesFloor(rafter)) return {};
        const Bar_s& of = frame.bars[static_cast<size_t>(rafter)];
        std::vector<std::pair<double, int>> met;  // how far it lies below the rafter: the beams of a ceiling lie deeper than purlins
        for (size_t k = 1; k + 1 < of.nodes.size(); ++k)
            for (const auto& [i, at] : MetAt(of.nodes[k].second))
                if (slopeOf(i) < level && std::abs(Dot(WayOf(i), WayOf(rafter))) < 0.9 && !RunsAbove(rafter, i))
                    met.emplace_back(of.At(of.nodes[k].first).z - frame.bars[static_cast<size_t>(i)].a.z, i);
        std::vector<int> purlins;
        for (const auto& [depth, i] : met)
            if (depth < std::ranges::min(met).first + even) purlins.push_back(i);
        return purlins;
    }
    bool LiesUnder(int bar, const std::vector<int>& rafters) const {
        constexpr double beside = 300, touching = 20;
        const auto isUnder = [&](const Vector_c& p) {
            return std::ranges::any_of(rafters, [&](int rafter) {
                const Bar_s& over = frame.bars[static_cast<size_t>(rafter)];
                const Vector_c a{over.a.x, over.a.y, 0}, b{over.b.x, over.b.y, 0}, at{p.x, p.y, 0};
                const double place = geometry::PlaceOnSegment(at, a, b);
                return Distance(at, a + (b - a) * place) < beside && over.At(place).z > p.z + touching;
            });
        };
        const Bar_s& of = frame.bars[static_cast<size_t>(bar)];
        return std::ranges::any_of(of.nodes, [&](const auto& on) { return isUnder(of.At(on.first)); });
    }
    // A roof that gets another slope leaves the plane of its load, which lies on it all the same: on all purlins of the rafters whose first
    // ones it reaches.
    void FollowSlope(Panel_s& panel, const db_load_s& load) const {
        std::vector<int> rafters;
        Vector_c along;  // the purlins
        for (const int i : panel.bars) {
            const std::vector<int> under = RaftersUnder(panel, frame.bars[static_cast<size_t>(i)]);
            if (under.size() < 2) continue;
            rafters.insert(rafters.end(), under.begin(), under.end());
            along = WayOf(i);
        }
        if (rafters.empty()) return;
        const Vector_c roof = geometry::Normalised(geometry::Cross(along, WayOf(rafters.front())));
        for (const int i : panel.bars)
            if (IsBraceWithin(load, roof, frame.bars[static_cast<size_t>(i)])) panel.leaving.insert(i);
        FindBracesBelow(panel, roof);
        const auto take = [&](int i) {
            if (Passes(load, frame.bars[static_cast<size_t>(i)].part) && !panel.ceiling.contains(i)) panel.sloping.insert(i);
        };
        std::ranges::sort(rafters);
        rafters.erase(std::ranges::unique(rafters).begin(), rafters.end());
        std::set<int> seen(rafters.begin(), rafters.end());
        for (size_t next = 0; next < rafters.size(); ++next) {  // on to those that go on from them, as far as to the other eaves
            const int rafter = rafters[next];
            take(rafter);
            for (const auto& [place, node] : frame.bars[static_cast<size_t>(rafter)].nodes)
                for (const auto& [i, at] : MetAt(node)) {
                    if (!seen.insert(i).second) continue;
                    if (std::abs(Dot(WayOf(i), WayOf(rafter))) > 0.9)
                        rafters.push_back(i);
                    else if (runsAlong(frame.bars[static_cast<size_t>(i)], along))
                        take(i);
                }
        }
        panel.bars.insert(panel.bars.end(), panel.sloping.begin(), panel.sloping.end());
        std::ranges::sort(panel.bars);
        panel.bars.erase(std::ranges::unique(panel.bars).begin(), panel.bars.end());
    }
    Vector_c WayOf(int bar) const {
        return geometry::Normalised(frame.bars[static_cast<size_t>(bar)].b - frame.bars[static_cast<size_t>(bar)].a);
    }
    std::vector<int> RaftersUnder(const Panel_s& panel, const Bar_s& purlin) const {  // that leave the plane of the load
        std::vector<int> rafters;
        if (!liesIn(purlin, panel.normal)) return rafters;
        const Vector_c along = geometry::Normalised(purlin.b - purlin.a);
        for (const auto& [place, node] : purlin.nodes)
            for (const auto& [i, at] : MetAt(node)) {
                const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                const bool isAslant =
                    std::abs(Dot(bar.b - bar.a, panel.normal)) > panel.reach && std::abs(Dot(WayOf(i), panel.normal)) < 0.7;
                const bool passes = at != bar.nodes.front().second && at != bar.nodes.back().second;
                const bool isBrace = std::abs(panel.normal.z) > 0.7 && CrossesFloor(i);
                if (isAslant && passes && !isBrace && !bar.IsBent() && bar.reach > 0.7 * purlin.reach &&
                    std::abs(Dot(WayOf(i), along)) < 0.9)
                    rafters.push_back(i);
            }
        return rafters;
    }
    static double awayFrom(const std::vector<Vector_c>& corners, const Vector_c& normal, const Vector_c& p) {  // seen along it; 0 within
        const Vector_c x = geometry::Normalised(corners[1] - corners[0]), y = geometry::Cross(normal, x);
        bool isWithin = false;
        double least = 1e300;
        for (size_t k = 0; k < corners.size(); ++k) {
            const Vector_c a = corners[k] - p, b = corners[(k + 1) % corners.size()] - p;
            const double ax = Dot(a, x), ay = Dot(a, y), bx = Dot(b, x), by = Dot(b, y),
                         square = std::pow(bx - ax, 2) + std::pow(by - ay, 2);
            if ((ay > 0) != (by > 0) && std::lerp(ax, bx, ay / (ay - by)) > 0) isWithin = !isWithin;
            const double place = square > 0 ? std::clamp((ax * (ax - bx) + ay * (ay - by)) / square, 0.0, 1.0) : 0;
            least = std::min(least, std::hypot(std::lerp(ax, bx, place), std::lerp(ay, by, place)));
        }
        return isWithin ? 0 : least;
    }
    static bool touches(const std::vector<Vector_c>& corners, const Vector_c& a, const Vector_c& b, double reach) {
        const Vector_c normal = geometry::NormalOf(corners);
        const int steps = static_cast<int>(Distance(a, b) / reach) + 1;
        for (int i = 0; i <= steps; ++i)
            if (const Vector_c p = a + (b - a) * (i / double(steps));
                std::abs(Dot(p - corners[0], normal)) <= reach && awayFrom(corners, normal, p) <= reach)
                return true;
        return false;
    }
    static Vector_c Least(const Vector_c& a, const Vector_c& b) { return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)}; }
    static Vector_c Most(const Vector_c& a, const Vector_c& b) { return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}; }
    Panel_s PanelOf(const db_load_s& load, const std::vector<Vector_c>& p, const std::vector<int>& among) const {
        Panel_s panel = PanelAt(load, p[0], geometry::NormalOf(p), p[1] - p[0], among);
        Vector_c low = p[0], high = p[0];
        for (const Vector_c& corner : p) {
            low = Least(low, corner);
            high = Most(high, corner);
        }
        panel.margin = std::max(geometry::Length(high - low), 1000.0);
        LeaveOtherStoreys(panel, low.z, high.z);
        const auto [first, last] = std::ranges::minmax(p, {}, [&panel](const Vector_c& corner) { return Dot(corner, panel.primary); });
        panel.ends = {Dot(first, panel.primary), Dot(last, panel.primary)};
        const Vector_c around{panel.margin, panel.margin, panel.margin};
        low = low - around;
        high = high + around;
        for (const int i : panel.bars) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const Vector_c from = Least(bar.a, bar.b), to = Most(bar.a, bar.b);
            if (from.x <= high.x && from.y <= high.y && from.z <= high.z && to.x >= low.x && to.y >= low.y && to.z >= low.z)
                panel.near.push_back(i);
        }
        std::erase_if(panel.sides, [&](const Side_s& side) { return !IsBeside(side, low, high); });
        return panel;
    }
    // The plane of a roof goes on to the floors of the building beside it
    void LeaveOtherStoreys(Panel_s& panel, double low, double high) const {
        constexpr double storey = 2500;
        if (std::abs(panel.normal.z) < 0.7) return;
        std::erase_if(panel.bars, [&](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const auto [foot, head] = std::minmax({bar.a.z, bar.b.z});
            return !panel.CarriesAtAnyHeight(i) && (head < low - storey || foot > high + storey);
        });
    }
    static bool IsBeside(const Side_s& side, const Vector_c& low, const Vector_c& high) {  // of a box in plan
        const Vector_c from = Least(side.a, side.b), to = Most(side.a, side.b);
        return from.x <= high.x && from.y <= high.y && to.x >= low.x && to.y >= low.y;
    }
    Hit_s FirstOf(const Hit_s& bar, const Hit_s& wall) const {
        if (!bar.Exists() || !wall.Exists()) return bar.Exists() ? bar : wall;
        const double between = awayInPlan(frame.bars[static_cast<size_t>(bar.bar)].At(bar.place), wall.at, wall.at);
        return !bar.isBeyond && (bar.distance <= wall.distance || between < 500) ? bar : wall;  // a bar in a wall or along it carries
    }
    // The nearest bar or wall from p along the way, which lies in the panel
    Hit_s Towards(const Panel_s& panel, const Vector_c& p, const Vector_c& way) const {
        return FirstOf(TowardsOneOf(RowOf(panel, p, way), panel, p, way), TowardsWall(panel, p, way));
    }
    const std::vector<int>& RowOf(const Panel_s& panel, const Vector_c& p, const Vector_c& way) const {
        const bool isAlongPrimary = std::abs(Dot(way, panel.primary)) > 0.7;
        const Vector_c& side = isAlongPrimary ? panel.secondary : panel.primary;
        Panel_s::Rows_s& rows = panel.rows[isAlongPrimary ? 0 : 1];
        const auto rowAt = [&rows](double place) {
            return static_cast<size_t>(std::clamp((place - rows.first) / rows.width, 0.0, static_cast<double>(rows.bars.size() - 1)));
        };
        if (rows.bars.empty()) {
            double least = 1e300, most = -1e300;
            for (const int i : panel.bars)
                for (const Vector_c& end : {frame.bars[static_cast<size_t>(i)].a, frame.bars[static_cast<size_t>(i)].b}) {
                    least = std::min(least, Dot(end, side));
                    most = std::max(most, Dot(end, side));
                }
            constexpr size_t mostRows = 200;
            rows.bars.resize(std::clamp<size_t>(panel.bars.size() / 4, 1, mostRows));
            rows.first = least;
            rows.width = std::max((most - least) / static_cast<double>(rows.bars.size()), 1.0);
            for (const int i : panel.bars) {
                const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                const auto [from, to] = std::minmax({Dot(bar.a, side), Dot(bar.b, side)});
                for (size_t row = rowAt(from - 1); row <= rowAt(to + 1); ++row) rows.bars[row].push_back(i);
            }
        }
        return rows.bars[rowAt(Dot(p, side))];
    }
    Hit_s TowardsWall(const Panel_s& panel, const Vector_c& p, const Vector_c& way) const {
        double least = 1e300;
        const Wall_s* wall = nullptr;
        Vector_c at;
        const Vector_c aside = geometry::Cross(panel.normal, way);
        const double most = panel.margin > 0 ? panel.margin : 15000;
        for (const Side_s& side : panel.sides) {
            const double a = Dot(side.a - p, aside), b = Dot(side.b - p, aside);
            if (std::abs(a - b) < 1 || a * b > 0) continue;
            const Vector_c met = side.a + (side.b - side.a) * (a / (a - b));
            const double distance = Dot(met - p, way);
            if (distance < -side.wall->thickness / 2 || distance > most || distance >= least) continue;
            least = std::max(distance, 0.0);
            wall = side.wall;
            at = met;
        }
        return wall ? On(*wall, at, least) : Hit_s();
    }
    Hit_s NearestWall(const Panel_s& panel, const Vector_c& p) const {
        double least = 1e300;
        const Wall_s* wall = nullptr;
        Vector_c at;
        for (const Side_s& side : panel.sides) {
            const Vector_c met = side.a + (side.b - side.a) * geometry::PlaceOnSegment(p, side.a, side.b);
            if (const double distance = Distance(met, p); distance < least) {
                least = distance;
                wall = side.wall;
                at = met;
            }
        }
        return wall ? On(*wall, at, least) : Hit_s();
    }
    Hit_s On(const Wall_s& wall, const Vector_c& at, double distance) const {  // the column beside it, or the ground
        Hit_s best{ground, 0, distance, false, 0, at};
        double nearest = 1e300;
        for (const int i : wall.columns) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const double away = awayInPlan(at, bar.a, bar.b);
            if (away >= nearest || std::min(bar.a.z, bar.b.z) > at.z - 500 || std::max(bar.a.z, bar.b.z) < at.z - 500) continue;
            const double place = std::clamp((at.z - bar.a.z) / (bar.b.z - bar.a.z), 0.0, 1.0);
            nearest = away;
            best.bar = i;
            best.place = (std::min(std::floor(place * 10), 9.0) + 0.5) / 10;  // evenly over that tenth
        }
        if (best.bar == ground) best.wall = wall.part;
        return best;
    }
    Hit_s TowardsOneOf(const std::vector<int>& bars, const Panel_s& panel, const Vector_c& p, const Vector_c& way) const {
        Hit_s best, beyond;  // beyond: where it has left the plane
        double least = 1e300;
        const Vector_c side = geometry::Cross(panel.normal, way);
        for (const int i : bars) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const double a = Dot(bar.a - p, side), b = Dot(bar.b - p, side);
            if (std::abs(a - b) < 1 || a * b > 0) continue;
            const double place = a / (a - b), distance = Dot(bar.At(place) - p, way);
            const double above = Dot(bar.At(place) - p, panel.normal), beside = Dot(bar.toMiddle, panel.normal);
            const double away = panel.CarriesAtAnyHeight(i) ? 0 : std::min(std::abs(above), std::abs(above + beside));
            if (distance < 0) continue;
            if (panel.leaving.contains(i) || away > panel.reach + std::max(bar.reach, 0.0)) {
                if (distance < beyond.distance) beyond = {i, place, distance, true};
            } else if (distance + away < least) {  // of a beam and a brace below it, the beam
                best = {i, place, distance};
                least = distance + away;
            }
        }
        return best.bar >= 0 ? best : beyond;
    }
    Hit_s Nearest(const Panel_s& panel, const Vector_c& p) const {
        const Hit_s near = NearestOf(panel, panel.near, p);
        return FirstOf(near.distance <= panel.margin ? near : NearestOf(panel, panel.bars, p), NearestWall(panel, p));
    }
    Hit_s NearestOf(const Panel_s& panel, const std::vector<int>& bars, const Vector_c& p) const {
        Hit_s best, leaving;
        for (const int i : bars) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const auto inPlane = [&](const Vector_c& at) {
                return panel.CarriesAtAnyHeight(i) ? at - panel.normal * Dot(at - p, panel.normal) : at;
            };
            const double place = geometry::PlaceOnSegment(p, inPlane(bar.a), inPlane(bar.b));
            Hit_s& nearest = panel.leaving.contains(i) ? leaving : best;
            if (const double distance = Distance(inPlane(bar.At(place)), p); distance < nearest.distance) nearest = {i, place, distance};
        }
        return best.bar >= 0 ? best : leaving;
    }
    // Another bar that runs across it, as on the diagonal of a corner where both stick out: else their order would decide
    Hit_s EquallyNear(const Panel_s& panel, const Vector_c& p, const Hit_s& nearest) const {
        if (nearest.bar < 0) return {};
        const Vector_c along =
            geometry::Normalised(frame.bars[static_cast<size_t>(nearest.bar)].b - frame.bars[static_cast<size_t>(nearest.bar)].a);
        for (const int i : panel.near) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            if (i == nearest.bar || panel.leaving.contains(i) || runsAlong(bar, along)) continue;
            const double place = geometry::PlaceOnSegment(p, bar.a, bar.b), distance = Distance(bar.At(place), p);
            if (std::abs(distance - nearest.distance) < 1) return {i, place, distance};
        }
        return {};
    }
    // What holds a floor behind the bar or wall over which it reaches out to p, and how far behind that it is
    Hit_s Behind(const Panel_s& panel, const Vector_c& p, const Hit_s& hit) const {
        constexpr double least = 500;
        const Vector_c at = hit.bar < 0 ? hit.at : frame.bars[static_cast<size_t>(hit.bar)].At(hit.place);
        const Vector_c away = at - p, inPlane = away - panel.normal * Dot(away, panel.normal);
        const double reach = geometry::Length(inPlane);
        if (reach < 1 || !panel.arching.empty()) return {};
        const Vector_c way = inPlane / reach;
        for (const double gap : {std::max(least, reach), least}) {  // what is very near would be lifted by much more than there is
            const Vector_c from = p + way * (reach + gap);
            Hit_s next = FirstOf(TowardsOneOf(panel.bars, panel, from, way), TowardsWall(panel, from, way));
            if (!next.Exists() || next.isBeyond) continue;
            next.distance += gap;
            return next;
        }
        return {};
    }
    // How much of a floor that ends beyond the last beam of its span lies on that one, and not on what is at its sides: all, if it ends a
    // little beyond it, or if a beam behind holds it down; less and less where it reaches out by more than half of the way between the
    // sides.
    double ReachingOut(const Panel_s& panel, const Vector_c& p, const Hit_s& last, double way, const Hit_s& one, const Hit_s& other) const {
        constexpr double little = 0.25;
        if (!last.Exists() || last.isBeyond || panel.ends[0] >= panel.ends[1]) return 0;
        const double at = Dot(p, panel.primary), end = way > 0 ? at - panel.ends[0] : panel.ends[1] - at;
        const double reach = (end + last.distance) / std::max(one.distance + other.distance, 1e-6);
        if (reach < little) return 1;
        const bool isWall = std::abs(panel.normal.z) < 0.7;  // below its last rail it stands on the ground
        return !isWall && Behind(panel, p, last).Exists() ? std::clamp(2 - 2 * reach, 0.0, 1.0) : 0;
    }
    // What lies on a floor that spans both ways goes to the nearest beam around: lines of 45 degrees from its corners divide it.
    static constexpr int twoWays = 2;
    static bool isDividedAtCorners(const db_load_s& load) {
        return load.spanning == twoWays && load.automaticAxisWeight && (load.type == DB_AREA_LOAD || load.type == DB_UNIFORM_LOAD);
    }
    struct Around_s {
        std::array<Hit_s, 4> hits;  // before and behind, left and right
        Vector_c way;               // to the first one
    };
    std::array<double, 4> AwayFrom(const Panel_s& panel, const Around_s& around) const {  // square to each bar
        std::array<double, 4> away{};
        for (size_t i = 0; i < 4; ++i) {
            const Hit_s& hit = around.hits[i];
            const Vector_c way = i < 2 ? around.way : geometry::Cross(panel.normal, around.way);
            const std::optional<Vector_c> across = AcrossOf(panel, hit);
            away[i] = across ? hit.distance * std::abs(Dot(way, *across)) : hit.distance;
        }
        return away;
    }
    std::optional<Vector_c> AcrossOf(const Panel_s& panel, const Hit_s& hit) const {  // nothing for walls and what carries them
        const Bar_s* const bar = hit.bar < 0 ? nullptr : &frame.bars[static_cast<size_t>(hit.bar)];
        if (!bar || std::abs(Dot(geometry::Normalised(bar->b - bar->a), panel.normal)) > 0.9) return std::nullopt;
        return geometry::Normalised(geometry::Cross(bar->b - bar->a, panel.normal));
    }
    // The same seen across the nearest one, where beams run askew to the direction of the load
    Around_s SquareTo(const Panel_s& panel, const Vector_c& p, const Around_s& around) const {
        const std::array<double, 4> away = AwayFrom(panel, around);
        const auto across = AcrossOf(panel, around.hits[static_cast<size_t>(std::ranges::min_element(away) - away.begin())]);
        const double along = across ? std::abs(Dot(*across, around.way)) : 1;
        if (along > 0.9998 || along < 0.02) return around;
        const Vector_c way = *across, aside = geometry::Cross(panel.normal, way);
        const auto look = [&](const Vector_c& to) { return FirstOf(TowardsOneOf(panel.bars, panel, p, to), TowardsWall(panel, p, to)); };
        const Around_s square{{look(way), look(-way), look(aside), look(-aside)}, way};
        const auto isSure = [](const Hit_s& hit) { return hit.Exists() && !hit.isBeyond; };
        return std::ranges::all_of(square.hits, isSure) ? square : around;
    }
    static constexpr double twice = 2.01;  // as long as wide: then a bay spans the short way alone
    // In this bay a floor spans the other way than the whole, where nobody has said how: its joists run so, or it is far shorter.
    static bool SpansAside(const Panel_s& panel, const db_load_s& load, const std::array<Hit_s, 4>& hits) {
        const auto& [a, b, c, d] = hits;
        const auto haveJoist = [&panel](const Hit_s& one, const Hit_s& other) {
            return panel.joists.contains(one.bar) || panel.joists.contains(other.bar);
        };
        if (haveJoist(a, b)) return false;
        const bool isBetweenBeams = c.bar >= 0 && d.bar >= 0;  // beside a core some of it is short in any case
        return haveJoist(c, d) ||
               (isBetweenBeams && IsOnJoists(load, panel.normal) && a.distance + b.distance > twice * (c.distance + d.distance));
    }
    // Which bars take a force at p, and how much of it: those on both sides, by the law of the lever. mustSurround: else none, not the
    // nearest
    Shares_t SharesAt(const Panel_s& panel, const db_load_s& load, const Vector_c& p, bool mustSurround) {
        if (panel.standing) return {{On(*panel.standing, p, 0), 1}};
        if (panel.bars.empty() && panel.sides.empty()) return {};
        Shares_t shares;
        const auto give = [this, &shares, &panel](const Hit_s& hit, double share) {
            shares.push_back({hit, share});
            shares.back().first.isBelow = panel.below.contains(hit.bar);
            if (hit.wall) isOnWall = true;
        };
        const auto rest = [&give](const Hit_s& one, const Hit_s& other, double weight) {
            const double span = one.distance + other.distance, share = span > 1e-6 ? other.distance / span : 0.5;
            give(one, weight * share);
            give(other, weight * (1 - share));
        };
        const Hit_s a = Towards(panel, p, panel.primary), b = Towards(panel, p, -panel.primary);
        const Hit_s c = Towards(panel, p, panel.secondary), d = Towards(panel, p, -panel.secondary);
        bool isPrimary = a.Exists() && b.Exists(), isSecondary = c.Exists() && d.Exists();
        const bool isPrimarySure = isPrimary && !a.isBeyond && !b.isBeyond, isSecondarySure = isSecondary && !c.isBeyond && !d.isBeyond;
        if (isPrimarySure != isSecondarySure) {
            isPrimary = isPrimarySure;
            isSecondary = isSecondarySure;
        }
        const bool spans = load.spanning || mustSurround;
        const auto turn = [&](const Hit_s& hit, double weight) {  // the floor turns about it, and lifts what lies behind
            const Hit_s behind = spans && hit.Exists() ? Behind(panel, p, hit) : Hit_s();
            const double lever = behind.Exists() ? hit.distance / behind.distance : 0;
            give(hit, weight * (1 + lever));
            if (lever > 0) give(behind, -weight * lever);
        };
        if (isPrimary && isSecondary && isDividedAtCorners(load)) {
            const Around_s around = SquareTo(panel, p, {{a, b, c, d}, panel.primary});
            const auto& [one, other, left, right] = around.hits;
            const double length = one.distance + other.distance, width = left.distance + right.distance;
            if (length > twice * width) {
                rest(left, right, 1);
            } else if (width > twice * length) {
                rest(one, other, 1);
            } else {
                constexpr double seam = 300;  // about the lines both sides take some: pieces aren't cut there
                std::array<double, 4> weights = AwayFrom(panel, around);
                for (const double least = std::ranges::min(weights); double& weight : weights)
                    weight = std::max(1 - (weight - least) / seam, 0.0);
                const double sum = std::accumulate(weights.begin(), weights.end(), 0.0);
                for (size_t i = 0; i < 4; ++i)
                    if (weights[i] > 0) give(around.hits[i], weights[i] / sum);
            }
        } else if (isPrimary && isSecondary && load.spanning == twoWays) {  // strips that bend alike: by the fourth power of their spans
            const double first = std::pow(a.distance + b.distance, 4), second = std::pow(c.distance + d.distance, 4);
            const double weight =
                load.automaticAxisWeight ? second / std::max(first + second, 1e-9) : std::clamp(load.axisWeight, 0.0, 1.0);
            rest(a, b, weight);
            rest(c, d, 1 - weight);
        } else if (spans && isPrimary && isSecondary && SpansAside(panel, load, {a, b, c, d})) {
            rest(c, d, 1);
        } else if (spans && isPrimary) {
            rest(a, b, 1);
        } else if (spans && isSecondary) {
            const Hit_s& last = a.Exists() ? a : b;
            const double out = isPrimary || mustSurround ? 0 : ReachingOut(panel, p, last, a.Exists() ? 1 : -1, c, d);
            if (out > 0) turn(last, out);
            if (out < 1) rest(c, d, 1 - out);
        } else if (!mustSurround) {
            const Hit_s nearest = Nearest(panel, p), other = EquallyNear(panel, p, nearest);
            turn(nearest, other.Exists() ? 0.5 : 1);
            if (other.Exists()) turn(other, 0.5);
        }
        isBeside = !isPrimary && !isSecondary;
        return shares;
    }

    // What lies on a floor goes to what carries that, else to the bars of the panel
    Shares_t SharesOf(const Panel_s& panel, const db_load_s& load, const Vector_c& p, bool mustSurround) {
        const Floor_s* floor = FloorAt(load, panel.normal, p);
        return floor ? SharesOn(*floor, p) : SharesAt(panel, load, p, mustSurround);
    }
    Shares_t SharesOn(const Floor_s& floor, const Vector_c& p) {
        return SharesAt(floor.panel, floor.load, p - floor.panel.normal * Dot(p - floor.corner, floor.panel.normal), false);
    }
    const Floor_s* FloorAt(const db_load_s& load, const Vector_c& way, const Vector_c& p) {
        if (load.id < 0 || !load.filter.empty() || CarrierOf(load)) return nullptr;
        if (const std::pair now(load.id, load.primaryAxis); now != floorsOf) {
            floors.clear();
            floorsOf = now;
        }
        for (const uint32_t i : floorBoxes.FindAround(p, 1)) {
            const Area_s& area = frame.areas[i];
            const Vector_c normal = geometry::NormalOf(area.corners);
            if (std::abs(normal.z) < 0.7 || std::abs(Dot(normal, way)) < 0.7 || awayFrom(area.corners, normal, p) > besideFloor) continue;
            const auto [floor, isNew] = floors.try_emplace(static_cast<int>(i), Floor_s{load, {}, area.corners[0]});
            if (isNew) {
                if (load.type == DB_POINT_LOAD || load.type == DB_LINE_LOAD) floor->second.load.spanning = std::max(load.spanning, 1);
                floor->second.panel = PanelOn(area, floor->second.load, way);
            }
            const auto& [itsLoad, panel, corner] = floor->second;
            const size_t carriers = panel.bars.size() + panel.sides.size();
            if (carriers > 1 || (carriers && !itsLoad.filter.empty())) return &floor->second;  // else it is a loose plate
        }
        return nullptr;
    }

    void AddSurface(const db_load_s& load) {
        std::vector<Vector_c> p = load.points;
        if (p.size() == 2) p = {p[0], {p[1].x, p[0].y, p[0].z}, p[1], {p[0].x, p[1].y, p[1].z}};
        if (p.size() == 3)  // the fourth corner, of a triangle the third again
            p.push_back(load.form == 1003 || load.type == DB_UNIFORM_LOAD ? p[2] : p[0] + (p[2] - p[1]));
        if (p.size() < 4) return Miss(&load);
        carried = carriedAside = farthestAside = 0;
        const size_t first = result.size();
        const Vector_c toCarriers = WayToCarriers(load, p);
        for (Vector_c& corner : p) corner += toCarriers;
        const Panel_s panel = PanelOf(load, p, every);
        if (!SpreadPanel(load, p, panel)) return Miss(&load);
        Load_s& whole = Make(LOAD_SURFACE, 0, &load);
        whole.aside = carried > 0 ? carriedAside / carried : 0;
        whole.farthest = farthestAside;
        whole.away = geometry::Length(toCarriers);
        whole.polygon = p;
        whole.force = load.magnitudes[0];
        whole.passed = Passed(load, p, panel, first);
    }
    // A load that no longer reaches its roof, as that was raised, goes straight on to it. Spread square to its own plane it would shift.
    Vector_c WayToCarriers(const db_load_s& load, const std::vector<Vector_c>& p) {
        constexpr double farthest = 1500, slipping = 0.3;  // within a storey
        const Vector_c normal = geometry::NormalOf(p), force = load.magnitudes[0] + load.magnitudes[1] + load.magnitudes[2],
                       way = geometry::Normalised(force);
        const double slope = Dot(way, normal),
                     reach = std::abs(normal.x) * load.reach[0] + std::abs(normal.y) * load.reach[1] + std::abs(normal.z) * load.reach[2];
        if (std::abs(slope) < slipping || FloorAt(load, normal, std::accumulate(p.begin(), p.end(), Vector_c()) / double(p.size())))
            return {};
        double least = farthest;
        for (const int i : BarsFor(&load)) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            if (std::abs(Dot(WayOf(i), normal)) > 0.7 || !Passes(load, bar.part)) continue;
            for (const double place : {0.1, 0.3, 0.5, 0.7, 0.9}) {
                const Vector_c at = bar.At(place);
                const double toBar = Dot(at - p[0], normal) / slope, toMiddle = toBar + Dot(bar.toMiddle, normal) / slope;
                if (awayFrom(p, normal, at - way * toBar) > 0) continue;
                const double away = std::min(std::abs(toBar), std::abs(toMiddle)) * std::abs(slope);
                if (away <= reach + bar.reach || bar.IsBent()) return {};  // arches carry at any height
                if (std::abs(toBar) < std::abs(least)) least = toBar;
            }
        }
        return std::abs(least) < farthest ? way * least : Vector_c();
    }
    // Beams that end on those that carry a load, and get nothing of it, since it spans the way they run. Between columns they only tie.
    Ids_t Passed(const db_load_s& load, const std::vector<Vector_c>& p, const Panel_s& panel, size_t first) const {
        Ids_t passed;
        std::set<int> carrying;
        for (size_t i = first; i < result.size(); ++i)
            if (result[i].kind == LOAD_BAR && result[i].load == load.id) carrying.insert(result[i].object);
        const auto carries = [&](const auto& met) { return carrying.contains(met.first); };
        const auto isEndOf = [this](const std::pair<int, int>& met) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(met.first)];
            return met.second == bar.nodes.front().second || met.second == bar.nodes.back().second;
        };
        const auto isOfFloor = [&](const auto& met) {  // in a wall: where it comes to a floor, its beams are no rails
            const Bar_s& bar = frame.bars[static_cast<size_t>(met.first)];
            return std::abs(panel.normal.z) < 0.7 && std::abs(Dot(geometry::Normalised(bar.b - bar.a), panel.normal)) > 0.7;
        };
        const auto restsThere = [&](int node) {
            const auto all = MetAt(node);
            return std::ranges::none_of(all, isOfFloor) &&
                   std::ranges::any_of(all, [&](const auto& met) { return carries(met) && !isEndOf(met); });
        };
        const auto bearsThere = [&](int node, const Bar_s& bar) {  // what ends there, or goes on over it, as purlins do on a rafter
            return std::ranges::any_of(MetAt(node), [&](const auto& met) {
                return carries(met) && (isEndOf(met) || frame.bars[static_cast<size_t>(met.first)].reach < 0.8 * bar.reach);
            });
        };
        std::set<int> near(panel.near.begin(), panel.near.end());
        for (const auto& [area, floor] : floors) near.insert(floor.panel.near.begin(), floor.panel.near.end());
        for (const int i : near) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            if (!bar.part || bar.nodes.size() < 2 || carrying.contains(i) || panel.leaving.contains(i)) continue;
            if (spanned.contains(bar.part)) continue;  // which is told
            const auto isUnder = [&](double place) { return awayFrom(p, panel.normal, bar.At(place)) == 0; };
            if (!isUnder(0.3) || !isUnder(0.5) || !isUnder(0.7)) continue;
            bool bears = false;
            for (size_t k = 1; k + 1 < bar.nodes.size(); ++k) bears = bears || bearsThere(bar.nodes[k].second, bar);
            if (!bears && restsThere(bar.nodes.front().second) && restsThere(bar.nodes.back().second)) passed.push_back(bar.part);
        }
        return passed;
    }
    // A polygon in the two directions of its panel
    using Flat_t = std::vector<std::array<double, 2>>;
    static Flat_t Between(const Flat_t& polygon, size_t axis, double from, double to) {
        Flat_t left = polygon;
        for (const auto& [limit, sign] : {std::pair(from, 1.0), std::pair(to, -1.0)}) {
            const Flat_t before = std::exchange(left, {});
            for (size_t i = 0; i < before.size(); ++i) {
                const auto &p = before[i], &q = before[(i + 1) % before.size()];
                const double a = (p[axis] - limit) * sign, b = (q[axis] - limit) * sign;
                if (a >= 0) left.push_back(p);
                if (a * b < 0) left.push_back({std::lerp(p[0], q[0], a / (a - b)), std::lerp(p[1], q[1], a / (a - b))});
            }
        }
        return left;
    }
    struct Piece_s {
        double area = 0;  // less than 0 where a polygon turns the other way
        std::array<double, 2> middle{}, size{};
    };
    static Piece_s pieceOf(const Flat_t& polygon) {
        Piece_s piece;
        if (polygon.size() < 3) return piece;
        const auto& o = polygon[0];
        for (size_t i = 1; i + 1 < polygon.size(); ++i) {
            const auto &p = polygon[i], &q = polygon[i + 1];
            const double triangle = ((p[0] - o[0]) * (q[1] - o[1]) - (p[1] - o[1]) * (q[0] - o[0])) / 2;
            piece.area += triangle;
            for (size_t k = 0; k < 2; ++k) piece.middle[k] += (o[k] + p[k] + q[k]) / 3 * triangle;
        }
        for (size_t k = 0; k < 2; ++k) {
            const auto [least, most] = std::ranges::minmax(polygon, {}, [k](const auto& p) { return p[k]; });
            piece.size[k] = most[k] - least[k];
            piece.middle[k] = std::abs(piece.area) > 1e-6 ? piece.middle[k] / piece.area : o[k];
        }
        return piece;
    }
    // Where the pieces of a load end, along one direction of its panel: at the ends of the bars, where others begin to carry, and half way
    // between, where the nearest one changes. None is longer than `longest`.
    std::vector<double> EndsOfPieces(const Panel_s& panel, const Vector_c& way, double from, double to, double longest) const {
        const double least = std::max((to - from) / 500, 1.0);
        std::vector<double> ends{to};
        const auto add = [&](const Vector_c& p) {
            if (const double at = Dot(p, way); at > from + least && at < to - least) ends.push_back(at);
        };
        for (const int i : panel.near) {
            add(frame.bars[static_cast<size_t>(i)].a);
            add(frame.bars[static_cast<size_t>(i)].b);
        }
        for (const Side_s& side : panel.sides) {
            add(side.a);
            add(side.b);
        }
        std::ranges::sort(ends);
        std::vector<double> all{from};
        for (const double end : ends) {
            const double begin = all.back(), length = end - begin;
            if (length < least && end < to) continue;
            const int halves = std::max(static_cast<int>(std::ceil(length / longest / 2 - 1e-6)), 1);
            for (int k = 1; k <= 2 * halves; ++k) all.push_back(begin + length * k / (2 * halves));
        }
        return all;
    }
    // The place from 0 to 1 along the first two sides of a load with four corners
    static std::array<double, 2> placeWithin(const Flat_t& q, const std::array<double, 2>& p) {
        std::array<double, 2> place{0.5, 0.5};
        for (int round = 0; round < 20; ++round) {
            const auto& [u, v] = place;
            std::array<double, 2> off{}, alongU{}, alongV{};
            for (size_t k = 0; k < 2; ++k) {
                off[k] = std::lerp(std::lerp(q[0][k], q[1][k], u), std::lerp(q[3][k], q[2][k], u), v) - p[k];
                alongU[k] = std::lerp(q[1][k] - q[0][k], q[2][k] - q[3][k], v);
                alongV[k] = std::lerp(q[3][k] - q[0][k], q[2][k] - q[1][k], u);
            }
            const double det = alongU[0] * alongV[1] - alongU[1] * alongV[0];
            if (std::abs(det) < 1e-6 || std::hypot(off[0], off[1]) < 0.01) break;
            place = {std::clamp(u - (off[0] * alongV[1] - off[1] * alongV[0]) / det, 0.0, 1.0),
                     std::clamp(v - (alongU[0] * off[1] - alongU[1] * off[0]) / det, 0.0, 1.0)};
        }
        return place;
    }

    using Counts_t = std::function<bool(const Vector_c&)>;  // whether a piece of the load is there
    bool SpreadPanel(const db_load_s& load, const std::vector<Vector_c>& p, const Panel_s& panel, int pieces = 20,
                     const Counts_t& counts = {}) {
        Flat_t corners;
        double height = 0;  // of its plane
        for (const Vector_c& corner : p) {
            corners.push_back({Dot(corner, panel.primary), Dot(corner, panel.secondary)});
            height += Dot(corner, panel.normal) / static_cast<double>(p.size());
        }
        const auto& m = load.magnitudes;
        const bool isEven = load.type == DB_UNIFORM_LOAD || p.size() > 4;
        const Vector_c even = load.type == DB_UNIFORM_LOAD ? m[0] : (m[0] + m[1] + m[2] + m[3]) / 4;
        const auto endsAlong = [&](size_t axis, const Vector_c& way) {
            const auto [least, most] = std::ranges::minmax(corners, {}, [axis](const auto& corner) { return corner[axis]; });
            const double size = most[axis] - least[axis];
            constexpr double fine = 400;  // as lines cross its bays
            const double longest = isDividedAtCorners(load) ? std::max(std::min(size / pieces, fine), size / 200) : size / pieces;
            return EndsOfPieces(panel, way, least[axis], most[axis], longest);
        };
        const std::vector<double> columns = endsAlong(0, panel.primary), rows = endsAlong(1, panel.secondary);
        Tenths_s tenths;
        std::map<int, double> onBarsBelow;  // how much of the slab
        for (size_t j = 0; j + 1 < rows.size(); ++j) {
            const Flat_t row = Between(corners, 1, rows[j], rows[j + 1]);
            for (size_t i = 0; i + 1 < columns.size(); ++i) {
                const Piece_s piece = pieceOf(Between(row, 0, columns[i], columns[i + 1]));
                if (std::abs(piece.area) < 1e-3) continue;
                Vector_c at = panel.primary * piece.middle[0] + panel.secondary * piece.middle[1] + panel.normal * height, pressure = even;
                if (!isEven) {
                    const auto [u, v] = placeWithin(corners, piece.middle);
                    const auto mix = [u, v](const auto& all) {
                        return (all[0] * (1 - u) + all[1] * u) * (1 - v) + (all[3] * (1 - u) + all[2] * u) * v;
                    };
                    at = mix(p);
                    pressure = mix(m);
                }
                if (counts && !counts(at)) continue;
                const Vector_c force = pressure * piece.area;
                const Shares_t shares = SharesOf(panel, load, at, false);
                carried += geometry::Length(force);
                if (isBeside && !shares.empty()) {
                    const double beyond = shares.front().first.distance;
                    carriedAside += geometry::Length(force) * beyond;
                    farthestAside = std::max(farthestAside, beyond);
                }
                for (const auto& [hit, share] : shares) {
                    if (hit.bar == ground) {
                        TakeIntoGround(hit, force * share, load);
                        continue;
                    }
                    const Bar_s& bar = frame.bars[static_cast<size_t>(hit.bar)];
                    const Vector_c along = geometry::Normalised(bar.b - bar.a);
                    const double reach =
                        std::abs(Dot(along, panel.primary)) * piece.size[0] + std::abs(Dot(along, panel.secondary)) * piece.size[1];
                    tenths.Add(hit, force * share, reach / 2 / bar.Length());
                    if (hit.isBelow) onBarsBelow[hit.bar] += std::abs(piece.area * share);
                }
            }
        }
        AddTenths(tenths, &load);
        constexpr double sliver = 100;
        for (const auto& [i, area] : onBarsBelow)
            if (const Bar_s& bar = frame.bars[static_cast<size_t>(i)]; area > sliver * bar.Length()) carryingBelow.insert(bar.part);
        return !tenths.forces.empty();
    }

    // Of the parts whose middles lie in the box about the picked points; of bent ones that between their ends
    bool Covers(const db_load_s& load, const Bar_s& bar, const Vector_c& middle) const {
        if (load.part) return load.part == bar.part || load.part == bar.twin;
        if (load.points.size() < 2 || !Passes(load, bar.part)) return false;
        const Vector_c &a = load.points[0], &b = load.points[1];
        const auto isWithin = [&bar](double value, double one, double other, double reach) {
            return value >= std::min(one, other) - reach - bar.reach && value <= std::max(one, other) + reach + bar.reach;
        };
        return isWithin(middle.x, a.x, b.x, load.reach[0]) && isWithin(middle.y, a.y, b.y, load.reach[1]) &&
               isWithin(middle.z, a.z, b.z, load.reach[2]);
    }
    bool IsWarmed(int part, int group) const {
        return std::ranges::any_of(ids, [&](int id) {
            const auto* load = db().Get<db_load_s>(id);
            return load && load->type == DB_TEMPERATURE_LOAD && load->part == part && load->loadGroup == group;
        });
    }
    void AddTemperature(const db_load_s& load) {
        for (size_t i = 0, first = 0; i < frame.bars.size(); ++i) {
            const Bar_s& bar = frame.bars[i];
            if (bar.IsFirst()) first = i;
            size_t last = i;
            while (!frame.bars[last].IsLast()) ++last;
            if (!Covers(load, bar, (frame.bars[first].a + frame.bars[last].b) / 2)) continue;
            Load_s& made = Make(LOAD_TEMPERATURE, static_cast<int>(i), &load);
            const int twin = load.part && load.part == bar.twin ? bar.part : bar.twin;
            const double share = load.part && twin && IsWarmed(twin, load.loadGroup) ? 0.5 : 1;  // both have their own: the mean counts
            made.change = load.temperatures[0] * share;
            made.acrossY = load.temperatures[1] * share;
            made.acrossZ = load.temperatures[2] * share;
            made.strain = load.temperatures[3] * share / std::max(bar.whole, bar.Length()) * 1000;
        }
    }

    void Add(const db_load_s& load) {
        switch (load.type) {
            case DB_POINT_LOAD:
                if (!load.points.empty()) AddForce(load.points[0], load.magnitudes[0], load.moment, load);
                break;
            case DB_LINE_LOAD: AddLine(load); break;
            case DB_AREA_LOAD:
            case DB_UNIFORM_LOAD: AddSurface(load); break;
            case DB_TEMPERATURE_LOAD: AddTemperature(load); break;
            default: break;
        }
    }

    void AddWeights() {
        const auto densityOf = [](const db_analysis_part_s& part) {
            const double density = catalogs::MaterialCatalog_i::Get()->GetDensity(materialOf(part));
            return (density > 0 ? density : model::Model_i::Get()->IsConcrete(part.part) ? 2500 : 7850) * 1e-9;  // kg/mm³
        };
        std::map<std::string, double> areas;
        for (size_t i = 0; i < frame.bars.size(); ++i) {
            const auto* part = db().Get<db_analysis_part_s>(frame.bars[i].analysisPart);
            const std::string profile = part ? sectionOf(frame.bars[i]) : "";
            const auto [known, isNew] = areas.try_emplace(profile);
            if (isNew) known->second = areaOf(profile);
            const double area = part && part->selfWeight ? known->second : 0;
            if (!(area > 0)) continue;
            const auto add = [&](double from, double to, double areaFrom, double areaTo) {
                Load_s& made = Make(LOAD_SELF_WEIGHT, static_cast<int>(i), nullptr);
                made.group = group;
                made.from = from;
                made.to = to;
                const double weight = densityOf(*part) * gravity;
                made.force = {0, 0, -areaFrom * weight};
                made.forceTo = {0, 0, -areaTo * weight};
            };
            if (!changesAlong(profile)) {
                add(0, 1, area, area);
                continue;
            }
            const Bar_s& bar = frame.bars[i];
            constexpr int pieces = 8;
            const auto areaAt = [&](int piece) {
                CrossSection_s section;
                const double place = (bar.before + bar.Length() * piece / pieces) / std::max(bar.whole, bar.Length());
                return sectionAt(profile, std::min(place, 1.0), section) ? section.area : area;
            };
            for (int k = 0; k < pieces; ++k) add(k / double(pieces), (k + 1) / double(pieces), areaAt(k), areaAt(k + 1));
        }
        for (const Area_s& area : frame.areas) {
            const auto* part = db().Get<db_analysis_part_s>(area.analysisPart);
            if (!part || area.corners.size() < 3 || part->isOnGround) continue;
            if (part->selfWeight && area.thickness > 0) AddOnArea(area, *part, group, {0, 0, -area.thickness * densityOf(*part) * gravity});
            for (const auto& [id, pressure] : part->loadGeneration) {  // N/m²; along z it presses, and lifts where it is negative
                const auto* of = db().Get<db_loadgroup_s>(id);
                constexpr Vector_c ways[] = {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
                if (of) AddOnArea(area, *part, id, ways[std::clamp(of->direction, 0, 6)] * (pressure * 1e-6));
            }
        }
    }

    std::vector<int> Touched(const Area_s& area) {
        constexpr double size = 5000;
        const auto forEachCell = [](const Vector_c& low, const Vector_c& high, auto use) {
            const auto cell = [](double value) { return static_cast<int>(std::floor(value / size)); };
            for (int x = cell(low.x); x <= cell(high.x); ++x)
                for (int y = cell(low.y); y <= cell(high.y); ++y) use(std::pair(x, y));
        };
        const auto boxOf = [this](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const double reach = std::max(bar.reach, 0.0) + 200;
            const Vector_c around{reach, reach, reach};
            return std::pair(Least(bar.a, bar.b) - around, Most(bar.a, bar.b) + around);
        };
        if (cells.empty())
            for (const int i : every) forEachCell(boxOf(i).first, boxOf(i).second, [&](const auto& cell) { cells[cell].push_back(i); });
        Vector_c low = area.corners[0], high = low;
        for (const Vector_c& corner : area.corners) {
            low = Least(low, corner);
            high = Most(high, corner);
        }
        const Vector_c around{area.thickness, area.thickness, area.thickness};
        low = low - around;
        high = high + around;
        std::vector<int> found;
        forEachCell(low, high, [&](const auto& cell) {
            if (const auto bars = cells.find(cell); bars != cells.end())
                for (const int i : bars->second)
                    if (const auto [from, to] = boxOf(i);
                        from.x <= high.x && from.y <= high.y && from.z <= high.z && to.x >= low.x && to.y >= low.y && to.z >= low.z)
                        found.push_back(i);
        });
        std::ranges::sort(found);
        found.erase(std::ranges::unique(found).begin(), found.end());
        std::vector<int> close;  // the boxes of sloping and turned ones meet from afar
        std::ranges::copy_if(found, std::back_inserter(close), [&](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            return touches(area.corners, bar.a, bar.b, std::max(bar.reach, 0.0) + 200 + area.thickness);
        });
        return close.empty() ? found : close;
    }

    // Of the bars around a wall those that it stands on
    std::vector<int> Under(const Area_s& area, const std::vector<int>& touched) const {
        const double bottom = std::ranges::min(area.corners, {}, &Vector_c::z).z;
        std::vector<int> found;
        std::ranges::copy_if(touched, std::back_inserter(found), [&](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const double reach = std::max(bar.reach, 0.0) + 200;
            return std::max(bar.a.z, bar.b.z) < bottom + reach && std::abs(geometry::Normalised(bar.b - bar.a).z) < 0.7;
        });
        return found;
    }
    // And where it hangs or stands between columns, all but what stands on it
    std::vector<int> Below(const Area_s& area, const std::vector<int>& touched) const {
        std::vector<int> found = Under(area, touched);
        if (!found.empty()) return found;
        const double top = std::ranges::max(area.corners, {}, &Vector_c::z).z;
        std::ranges::copy_if(touched, std::back_inserter(found), [&](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const bool isStartLow = bar.b.z > bar.a.z;
            const double rise = std::abs(bar.b.z - bar.a.z), foot = std::min(bar.a.z, bar.b.z);
            if (rise < 0.1 * bar.Length() || foot < top - 200 || bar.nodes.empty()) return true;
            return !frame.nodes[static_cast<size_t>((isStartLow ? bar.nodes.front() : bar.nodes.back()).second)].supported;
        });
        const auto isColumnBeside = [&](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            return std::abs(bar.b.z - bar.a.z) > 0.9 * bar.Length() && std::min(bar.a.z, bar.b.z) < top - 200;
        };
        if (std::ranges::count_if(found, isColumnBeside) > 1)  // it stands between them, and doesn't hang on a beam above
            std::erase_if(found, [&](int i) {
                const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                return std::min(bar.a.z, bar.b.z) > top - 200;
            });
        return found;
    }

    // Columns that hold a slab where no beam is near
    std::vector<int> ColumnsWithin(const Area_s& area, const Panel_s& panel, const std::vector<int>& touched, const db_load_s& load) const {
        std::vector<int> found;
        std::ranges::copy_if(touched, std::back_inserter(found), [&](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const double rise = Dot(bar.b - bar.a, panel.normal), reach = std::max(bar.reach, 0.0);
            if (std::abs(rise) < 0.9 * bar.Length() || !Passes(load, bar.part)) return false;
            const Vector_c at = bar.At(std::clamp(Dot(area.corners[0] - bar.a, panel.normal) / rise, 0.0, 1.0));
            if (std::abs(Dot(at - area.corners[0], panel.normal)) > panel.reach + reach) return false;
            return awayFrom(area.corners, panel.normal, at) == 0 && Nearest(panel, at).distance > 500 + reach;
        });
        return found;
    }

    // A load on an area goes to the bars and walls that this touches, as that of a panel; one along it, or on columns alone, to the nearest
    // of them.
    Panel_s PanelOn(const Area_s& area, db_load_s& load, const Vector_c& way) {
        load.id = -area.id;
        load.reach.fill(area.thickness + 200);
        if (const auto* part = db().Get<db_analysis_part_s>(area.analysisPart)) {
            load.filterMode = part->loadPartNamesOn ? 0 : 1;
            load.filter = part->loadPartNames;
        }
        std::vector<int> touched = Touched(area);
        Panel_s panel = PanelOf(load, area.corners, touched);
        const bool isAcross = std::abs(Dot(panel.normal, way)) > 0.3;
        const auto isBrace = [&](int i) {  // it only comes up to the slab: what it meets there carries
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const double a = std::abs(Dot(bar.a - area.corners[0], panel.normal)), b = std::abs(Dot(bar.b - area.corners[0], panel.normal));
            const double slope = std::abs(Dot(geometry::Normalised(bar.b - bar.a), panel.normal));
            return slope > 0.1 && slope < 0.9 && std::max(a, b) > panel.reach + std::max(bar.reach, 0.0);
        };
        if (isAcross && !std::ranges::all_of(touched, isBrace)) {
            std::erase_if(touched, isBrace);
            std::erase_if(panel.bars, isBrace);
        }
        panel.near = panel.bars;
        for (const int i : panel.spanned) spanned.insert(frame.bars[static_cast<size_t>(i)].part);
        std::erase_if(panel.sides, [&](const Side_s& side) {
            return !isAcross || !touches(area.corners, side.a, side.b, area.thickness + 200 + side.wall->thickness);
        });
        if (!isAcross || panel.bars.empty() || panel.bars.size() + panel.sides.size() < 2) {
            std::vector<int> named;
            std::ranges::copy_if(touched, std::back_inserter(named),
                                 [&](int i) { return Passes(load, frame.bars[static_cast<size_t>(i)].part); });
            if (!named.empty()) touched = std::move(named);
            panel.bars = panel.near = isAcross || std::abs(way.z) < 0.7 ? touched : Below(area, touched);
            panel.leaving.clear();
            load.spanning = 0;
            const auto wall = std::ranges::find(walls, area.part, &Wall_s::part);
            const bool isWeight = !isAcross && std::abs(way.z) > 0.7 && load.filter.empty();
            if (isWeight && wall != walls.end() && Under(area, touched).empty()) {
                if (wall->columns.empty())
                    panel.standing = &*wall;
                else
                    panel.bars = panel.near = wall->columns;
            }
        } else if (const std::vector<int> columns = ColumnsWithin(area, panel, touched, load); !columns.empty()) {
            panel.bars.insert(panel.bars.end(), columns.begin(), columns.end());
            panel.near = panel.bars;
            load.spanning = 0;
        }
        return panel;
    }
    void AddOnArea(const Area_s& area, const db_analysis_part_s& part, int group, const Vector_c& pressure) {
        db_load_s load;
        load.type = DB_UNIFORM_LOAD;
        load.loadGroup = group;
        load.magnitudes.fill(pressure);
        load.spanning = part.loadSpanning;
        load.primaryAxis = part.primaryAxis;
        const Panel_s panel = PanelOn(area, load, geometry::Normalised(pressure));
        const size_t first = result.size();
        if (!panel.standing && (panel.bars.empty() || LiesBetweenFeet(area, panel))) {
            if (const std::string id = ' ' + std::to_string(area.part); !grounded.ends_with(id)) grounded += id;
            return;
        }
        SpreadPanel(load, area.corners, panel, panel.margin > 1000 ? 20 : load.spanning ? 4 : 2);
        TakeOpenings(area, load, panel);
        for (size_t i = first; i < result.size(); ++i) result[i].load = 0;
    }
    // A floor on the ground touches nothing but columns that stand there: it doesn't hang on them.
    bool LiesBetweenFeet(const Area_s& area, const Panel_s& panel) const {
        const Vector_c normal = geometry::NormalOf(area.corners);
        return panel.sides.empty() && std::abs(normal.z) > 0.7 && std::ranges::all_of(panel.bars, [&](int i) {
                   const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                   if (!isColumn(bar) || bar.nodes.empty()) return false;
                   const int node = (bar.a.z < bar.b.z ? bar.nodes.front() : bar.nodes.back()).second;
                   const Node_s& foot = frame.nodes[static_cast<size_t>(node)];
                   return foot.supported && std::abs(Dot(foot.at - area.corners[0], normal)) < area.thickness + 200;
               });
    }
    // Where a slab has been cut out it has no weight, and nothing lies on it: as much lifts there as would press.
    void TakeOpenings(const Area_s& area, const db_load_s& load, const Panel_s& panel) {
        const Vector_c normal = geometry::NormalOf(area.corners);
        const auto isWithin = [&normal](const std::vector<Vector_c>& corners, const Vector_c& p) {
            return awayFrom(corners, normal, p) == 0;
        };
        std::vector<std::vector<Vector_c>> taken;  // openings may overlap
        for (const Opening_s& opening : area.openings) {
            const double facing = Dot(geometry::NormalOf(opening.corners), normal);
            if (std::abs(facing) < 0.9) continue;  // a bevel
            std::vector<Vector_c> corners;
            for (const Vector_c& corner : opening.corners) corners.push_back(corner - normal * Dot(corner - area.corners[0], normal));
            if (facing * Dot(panel.normal, normal) < 0) std::ranges::reverse(corners);
            db_load_s lifting = load;
            const double share = area.thickness > 0 ? std::min(opening.depth / area.thickness, 1.0) : 1;
            for (Vector_c& pressure : lifting.magnitudes) pressure = pressure * -share;
            SpreadPanel(lifting, corners, panel, 20, [&](const Vector_c& p) {
                return isWithin(area.corners, p) && std::ranges::none_of(taken, [&](const auto& before) { return isWithin(before, p); });
            });
            taken.push_back(std::move(corners));
        }
    }

    void Miss(const db_load_s*) {}  // a load without a piece here is told before the calculation

    const Frame_s& frame;
    const Ids_t& ids;
    const int group;                                        // of the parts' weight
    std::vector<int> every;                                 // bar
    std::unordered_map<int, std::vector<int>> barsOf;       // each part
    std::multimap<int, int> linked;                         // nodes
    std::map<std::pair<int, int>, std::vector<int>> cells;  // bars by squares of the plan
    const geoBoxIndex_c floorBoxes;                         // by area
    std::vector<Wall_s> walls;                              // that stand on the ground, from below
    struct Grounded_s {
        Vector_c force, turned;  // each force by its place
        double size = 0;
    };
    std::map<std::tuple<int, int, int>, Grounded_s> intoGround;  // by wall, load and load group
    bool isOnWall = false;                                       // some of the present load
    bool isBeside = false;                                       // the last piece lies beyond the parts that carry it
    double farthestAside = 0;
    double carriedAside = 0, carried = 0;                // of the present load on a surface: each force by its way to them, and the forces
    std::map<int, Floor_s> floors;                       // area, of the present load
    std::pair<int, Vector_c> floorsOf;                   // its id and direction
    std::set<int> carryingBelow, spanned;                // parts that no slab touches: with a load of one, and without
    mutable std::map<std::pair<int, int>, bool> passes;  // load and part
    std::vector<Load_s> result;
    std::string grounded;
};

}  // namespace

std::vector<Load_s> spreadLoads(const Frame_s& frame, const Ids_t& loads, int weightGroup) {
    return Spreader_c(frame, loads, weightGroup).Spread();
}

Ids_t loadsOn(const Frame_s& frame, const Ids_t& loads) { return Spreader_c(frame, loads, 0).Acting(); }

}  // namespace analysis
