/*
 * Decides whether bars travel as one load and, if not, where to part them with the cheapest joints
 * on site. Load_c measures a growing group in a box along its own bars. PiecesForLorry turns the
 * touching pairs into joints with a cost, lines the bars up in one or more orders, cuts each order
 * at the least cost, then moves single bars across the cuts and keeps the cheapest result. Costs
 * are summed from both sides of a joint, so they serve for comparing and not as counts.
 */
#include "corpa/objects/freight.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>
#include <optional>
#include <queue>

#include "corpa/objects/hanging_together.h"
#include "geometry/plain.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

// What is narrow may be longer than a lorry, as a ladder with its rungs is.
bool fitsOnLorry(const Vector_c& size, Load_e kind) {
    constexpr double longest = 13600, widest = 3700, narrow = 1000;
    std::array sides{size.x, size.y, size.z};
    std::ranges::sort(sides);
    const double across = std::hypot(sides[0], sides[1]);
    return (kind == LADDER && across <= narrow) || (sides[2] <= longest && across <= widest);
}

// Takes the straight way between first and last point, so a bent bar counts as its chord here,
// while boxOf sees all its points. The line must not be empty.
Vector_c along(const Freight_s& bar) { return bar.line.back() - bar.line.front(); }
double lengthOf(const Freight_s& bar) { return geometry::Length(along(bar)); }
geometry::Extrema_c boxOf(const Freight_s& bar) {
    geometry::Extrema_c box;
    for (const Vector_c& p : bar.line) box.Add(p);
    return box;
}
Vector_c middleOf(const Freight_s& bar) { return (bar.line.front() + bar.line.back()) * 0.5; }

// The box of some bars lies along the longest of them, and along the longest that leads away from that.
class Load_c {
public:
    // Keeps a reference, so the bars must outlive the load.
    explicit Load_c(const std::vector<Freight_s>& bars) : bars(bars) {}

    // The axes change only with a new longest bar or one that leads farther aside than any before;
    // then the box is measured anew from all loaded bars. Otherwise the new bar just widens it. A
    // bar without length is never the longest, which also keeps the division by length from being
    // one by zero.
    void Add(size_t bar) {
        loaded.push_back(bar);
        const geometry::Extrema_c own = boxOf(bars[bar]);
        if (!FitsOnLorry(bars[bar])) tooLarge = own;
        all.Add(own.min);
        all.Add(own.max);
        const double length = lengthOf(bars[bar]);
        if (length > longest) {
            longest = length;
            x = along(bars[bar]) / length;
            Measure();
        } else if (geometry::Length(Beside(bar)) > widest) {
            Measure();
        } else {
            Enclose(bar);
        }
    }
    // Fewer than two bars fit in any case, even one that is too large by itself. cutInOrder relies
    // on this: a cut after each bar is always possible, so it finds an answer.
    bool Fits(Load_e kind) const { return loaded.size() < 2 || fitsOnLorry(box.max - box.min, kind) || LieAlongTooLarge(); }

private:
    // Asks how far the load sticks out beyond the box of the too large bar on any side. With posts
    // 1200 high on a level beam 16000 long it fits; with posts of 1600 it doesn't.
    bool LieAlongTooLarge() const {  // a bar that has to be split first: its posts come with it
        constexpr double beside = 1500;
        if (!tooLarge) return false;
        const Vector_c below = tooLarge->min - all.min, above = all.max - tooLarge->max;
        return std::max({below.x, below.y, below.z, above.x, above.y, above.z}) < beside;
    }
    // The part of the bar's direction across the longest bar; where the bar lies doesn't matter.
    Vector_c Beside(size_t bar) const {
        const Vector_c way = along(bars[bar]);
        return way - x * Dot(way, x);
    }
    void Enclose(size_t bar) {
        const Vector_c z = Cross(x, y);
        for (const Vector_c& p : bars[bar].line) box.Add(Vector_c{Dot(p, x), Dot(p, y), Dot(p, z)});
    }
    void Measure() {
        constexpr double parallel = 1;
        // Bars that lead aside by no more than this count as parallel and do not set the second
        // axis.
        widest = parallel;
        // Serves when all bars are parallel. The helping direction changes for steep bars, because
        // the cross product of an upright one with the vertical would be zero.
        y = Normalised(Cross(x, std::abs(x.z) > 0.7 ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1}));
        for (const size_t bar : loaded)
            if (const Vector_c aside = Beside(bar); geometry::Length(aside) > widest) {
                widest = geometry::Length(aside);
                y = aside / widest;
            }
        // The old box was measured along the old axes, so it can't be widened and has to be built
        // again.
        box = {};
        for (const size_t bar : loaded) Enclose(bar);
    }

    const std::vector<Freight_s>& bars;
    std::vector<size_t> loaded;
    geometry::Extrema_c box, all;  // along the bars, and as they stand
    std::optional<geometry::Extrema_c> tooLarge;
    Vector_c x{1, 0, 0}, y{0, 1, 0};
    double longest = 0, widest = 0;
};

// As a stair lies that has long posts: along the way between its ends
bool fitsLengthwise(const std::vector<Freight_s>& bars, Load_e kind) {
    std::vector<Vector_c> points;
    for (const Freight_s& bar : bars) points.insert(points.end(), bar.line.begin(), bar.line.end());
    const auto farthest = [&](const auto& distance) { return *std::ranges::max_element(points, {}, distance); };
    const auto farthestFrom = [&](const Vector_c& p) { return farthest([&](const Vector_c& other) { return Distance(p, other); }); };
    const Vector_c from = farthestFrom(points[0]), to = farthestFrom(from), x = Normalised(to - from);
    const auto aside = [&](const Vector_c& p) { return p - from - x * Dot(p - from, x); };
    const Vector_c widest = aside(farthest([&](const Vector_c& p) { return geometry::Length(aside(p)); }));
    if (geometry::Length(widest) < 1) return false;  // all in one line
    const Vector_c y = Normalised(widest), z = Cross(x, y);
    geometry::Extrema_c box;
    for (const Vector_c& p : points) box.Add(Vector_c{Dot(p, x), Dot(p, y), Dot(p, z)});
    return fitsOnLorry(box.max - box.min, kind);
}

// Upright, though its longest bar may be a brace
bool fitsAsItStands(const std::vector<Freight_s>& bars, Load_e kind) {
    return bars.size() <= MostFreight && std::ranges::any_of(bars, [&](const Freight_s& beside) {
               const Vector_c way{along(beside).x, along(beside).y, 0};
               if (geometry::Length(way) < 1) return false;
               const Vector_c y = Normalised(way);
               geometry::Extrema_c box;
               for (const Freight_s& bar : bars)
                   for (const Vector_c& p : bar.line) box.Add(Vector_c{Dot(p, y), Dot(p, {-y.y, y.x, 0}), p.z});
               return fitsOnLorry(box.max - box.min, kind);
           });
}

struct Joint_s {
    size_t other;
    // To make it on site: where several take as few, what is meant for one assembly stays together, and so do corners. Ridges part first,
    // as they are bolted anyway.
    double cost;
};
using Joints_t = std::vector<std::vector<Joint_s>>;  // of each bar

// Compares directions in plan with the full lengths, so steep bars hardly count: a level rail and
// an upright post are no turn, two level rails at a right angle are one.
bool turn(const Freight_s& one, const Freight_s& other) {  // as the rails at a corner of a railing do
    constexpr double least = 10 * M_PI / 180;
    const auto inPlan = [](const Freight_s& bar) { return Vector_c{along(bar).x, along(bar).y, 0}; };
    const Vector_c a = inPlan(one), b = inPlan(other);
    return geometry::Length(Cross(a, b)) > std::sin(least) * lengthOf(one) * lengthOf(other);
}

constexpr double Near = 20;  // ends that meet

// Slope is rise over length: a rafter at 30 degrees has 0.5 and counts, a diagonal at 45 degrees
// has about 0.71 and doesn't. Both must fall from upper ends that meet.
bool fallFromRidge(const Freight_s& one, const Freight_s& other) {
    constexpr double level = 0.02, steepest = 0.55;  // of rafters, not of diagonals that meet at a node
    const auto headOf = [](const Freight_s& bar) { return std::ranges::max(bar.line, {}, &Vector_c::z); };
    const auto falls = [&](const Freight_s& bar) {
        const double slope = std::abs(along(bar).z) / lengthOf(bar);
        return slope > level && slope < steepest;
    };
    return falls(one) && falls(other) && Distance(headOf(one), headOf(other)) < Near;
}

// A plain joint costs 1 and one inside a welded piece 100 more, so that such a piece parts last.
// Within one assembly, a corner costs 1.011, a ridge 0.96 and the corner of a railing 0.41. Every
// cost stays above zero, so no cut comes free. Pieces are compared by number alone: bars that are
// not welded together need different numbers.
Joints_t jointsOf(const std::vector<Freight_s>& bars, const Touching_t& touching, Load_e kind) {
    constexpr double welded = 100, sameAssembly = 0.01, corner = 0.001, ridge = -0.05, cornerOfRailing = -0.6;
    Joints_t joints(bars.size());
    for (const auto& [a, b] : touching) {
        const std::vector<Vector_c>&one = bars[a].line, &other = bars[b].line;
        const bool isCorner = std::min({Distance(one.front(), other.front()), Distance(one.front(), other.back()),
                                        Distance(one.back(), other.front()), Distance(one.back(), other.back())}) < Near;
        const double cost = 1 + welded * (bars[a].piece == bars[b].piece) + sameAssembly * (bars[a].assembly == bars[b].assembly) +
                            (kind == RAILING                   ? cornerOfRailing * turn(bars[a], bars[b])
                             : fallFromRidge(bars[a], bars[b]) ? ridge
                                                               : corner * isCorner);
        joints[a].push_back({b, cost});
        joints[b].push_back({a, cost});
    }
    return joints;
}

// By the way from one of them, through those that touch each other
std::vector<size_t> inOrderFrom(size_t first, const std::vector<Freight_s>& bars, const Joints_t& joints) {
    std::vector<double> way(bars.size(), std::numeric_limits<double>::infinity());
    std::vector<size_t> order;
    std::vector<bool> isDone(bars.size());
    std::priority_queue<std::pair<double, size_t>, std::vector<std::pair<double, size_t>>, std::greater<>> next;
    next.emplace(way[first] = 0, first);
    while (!next.empty()) {
        const size_t bar = next.top().second;
        next.pop();
        // A bar is queued again when a shorter way to it turns up; the longer entries are passed
        // over here.
        if (isDone[bar]) continue;
        isDone[bar] = true;
        order.push_back(bar);
        for (const Joint_s& joint : joints[bar])
            if (const double there = way[bar] + Distance(middleOf(bars[bar]), middleOf(bars[joint.other])); there < way[joint.other])
                next.emplace(way[joint.other] = there, joint.other);
    }
    return order;
}

// Next comes what is nearest to the last one: so the way leads round a closed railing once, not from both sides.
std::vector<size_t> inOrderRound(size_t first, const std::vector<Freight_s>& bars, const Joints_t& joints) {
    std::vector<size_t> order{first}, next;
    std::vector<bool> isKnown(bars.size());
    isKnown[first] = true;
    while (true) {
        // Only the last bar can bring new neighbours, as those of the earlier ones are in next
        // already.
        for (const Joint_s& joint : joints[order.back()])
            if (!isKnown[joint.other]) {
                isKnown[joint.other] = true;
                next.push_back(joint.other);
            }
        if (next.empty()) return order;
        const Vector_c last = middleOf(bars[order.back()]);
        const auto nearest = std::ranges::min_element(next, {}, [&](size_t bar) { return Distance(last, middleOf(bars[bar])); });
        order.push_back(*nearest);
        next.erase(nearest);
    }
}

// Builds up the cheapest way to cut the first bars of the order: least[n] is the cost for the
// first n, and begin[n] is where their last piece starts. All pieces are runs of neighbours in the
// order.
std::vector<size_t> cutInOrder(const std::vector<size_t>& order, const std::vector<Freight_s>& bars, const Joints_t& joints, Load_e kind) {
    const size_t count = order.size();
    std::vector<size_t> place(bars.size());
    for (size_t i = 0; i < count; ++i) place[order[i]] = i;
    std::vector<double> least(count + 1, std::numeric_limits<double>::infinity());
    std::vector<size_t> begin(count + 1);
    least[0] = 0;
    for (size_t i = 0; i < count; ++i) {
        Load_c load(bars);
        double leaving = 0;  // joints with what comes before or after it
        // Goes on after a load that doesn't fit, because a longer one may fit again, as when the
        // too large bar joins its posts.
        for (size_t k = i; k < count; ++k) {
            load.Add(order[k]);
            // Keeps the cost of the joints that leave the run. In a chain of three bars with
            // joints of cost 1 it is 1 after the first, 1 after the second and 0 after the third.
            for (const Joint_s& joint : joints[order[k]]) {
                const bool isLoaded = place[joint.other] >= i && place[joint.other] < k;
                leaving += isLoaded ? -joint.cost : joint.cost;
            }
            if (const double cost = least[i] + leaving; cost < least[k + 1] && load.Fits(kind)) {
                least[k + 1] = cost;
                begin[k + 1] = i;
            }
        }
    }
    std::vector<size_t> pieces(bars.size());
    // Walks back from the end. With five bars, begin[5] = 3 and begin[3] = 0, places 3 and 4 get
    // the number 3 and places 0 to 2 the number 0.
    for (size_t end = count; end > 0; end = begin[end])
        for (size_t i = begin[end]; i < end; ++i) pieces[order[i]] = begin[end];
    return pieces;
}

// What came side by side in that order, as two trusses do without what joins them, is no piece yet.
std::vector<size_t> thatHangTogether(const std::vector<size_t>& pieces, const Joints_t& joints) {
    return HangingTogether(pieces.size(), [&](size_t bar, const auto& reach) {
        for (const Joint_s& joint : joints[bar])
            if (pieces[joint.other] == pieces[bar]) reach(joint.other);
    });
}

// A post near the place where they part may have come to the wrong side.
void moveToNeighbours(std::vector<size_t>& pieces, const std::vector<Freight_s>& bars, const Joints_t& joints, Load_e kind) {
    constexpr int mostRounds = 10;
    const auto costIn = [&](size_t bar, size_t piece) {
        return std::accumulate(joints[bar].begin(), joints[bar].end(), 0.0,
                               [&](double sum, const Joint_s& joint) { return sum + (pieces[joint.other] != piece ? joint.cost : 0); });
    };
    const auto hasRoom = [&](size_t bar, size_t piece) {
        Load_c load(bars);
        for (size_t i = 0; i < bars.size(); ++i)
            if (i == bar || pieces[i] == piece) load.Add(i);
        return load.Fits(kind);
    };
    bool hasMoved = true;
    for (int round = 0; hasMoved && round < mostRounds; ++round) {
        hasMoved = false;
        for (size_t bar = 0; bar < bars.size(); ++bar)
            for (const Joint_s& joint : joints[bar]) {
                const size_t there = pieces[joint.other];
                if (there == pieces[bar] || costIn(bar, there) >= costIn(bar, pieces[bar]) || !hasRoom(bar, there)) continue;
                pieces[bar] = there;
                hasMoved = true;
            }
    }
}

double costOf(const std::vector<size_t>& pieces, const Joints_t& joints) {
    double cost = 0;
    for (size_t bar = 0; bar < joints.size(); ++bar)
        for (const Joint_s& joint : joints[bar])
            if (pieces[joint.other] != pieces[bar]) cost += joint.cost;
    return cost;
}

}  // namespace

bool FitsOnLorry(const Freight_s& bar) {
    // The box of a leaning bar would mislead: one that goes 4000 along and 4000 up has 4000 across
    // in its box and would fail, though it is just about 5657 long.
    if (bar.line.size() == 2) return fitsOnLorry({lengthOf(bar), 0, 0}, FRAME);  // however it leans
    const geometry::Extrema_c box = boxOf(bar);
    return fitsOnLorry(box.max - box.min, FRAME);
}

bool FitOnLorry(const std::vector<Freight_s>& bars, Load_e kind) {
    Load_c whole(bars);
    for (size_t i = 0; i < bars.size(); ++i) whole.Add(i);
    // The first test answers yes for no bars at all, which keeps fitsLengthwise from reading a
    // first point that isn't there.
    return whole.Fits(kind) || fitsLengthwise(bars, kind) || fitsAsItStands(bars, kind);
}

std::vector<size_t> PiecesForLorry(const std::vector<Freight_s>& bars, const Touching_t& touching, Load_e kind) {
    Load_c whole(bars);
    for (size_t i = 0; i < bars.size(); ++i) whole.Add(i);
    // All zeros: one piece for all.
    if (whole.Fits(kind) || fitsAsItStands(bars, kind)) return std::vector<size_t>(bars.size());
    if (bars.size() > MostFreight) return {};
    const Joints_t joints = jointsOf(bars, touching, kind);
    // The last bar in the order from any start lies at an end, so the order used for cutting runs
    // from one end to the other.
    const size_t farEnd = inOrderFrom(0, bars, joints).back();
    std::vector<std::vector<size_t>> orders{inOrderFrom(farEnd, bars, joints)};
    if (kind == RAILING) {
        constexpr size_t starts = 24;
        const size_t step = std::max<size_t>(1, bars.size() / starts);
        // An order always begins with a new piece, and a closed railing has no natural end, so
        // several starts are tried. 100 bars give a step of 4 and 25 starts; below 48 bars each
        // bar is one.
        for (size_t i = 0; i < bars.size(); i += step) orders.push_back(inOrderRound(i, bars, joints));
    }
    std::vector<size_t> best;
    double least = std::numeric_limits<double>::infinity();
    for (const std::vector<size_t>& order : orders) {
        std::vector<size_t> pieces = thatHangTogether(cutInOrder(order, bars, joints, kind), joints);
        moveToNeighbours(pieces, bars, joints, kind);
        // Compared after the moves, since these may change which order is best. With equal costs
        // the earlier order stays.
        if (const double cost = costOf(pieces, joints); cost < least) {
            least = cost;
            best = std::move(pieces);
        }
    }
    const auto onSite = std::ranges::count_if(touching, [&](const auto& joint) { return best[joint.first] != best[joint.second]; });
    // Joints are counted here, whatever they cost. Of 10 joints, 3 on site are accepted (9 is not
    // above 10) and 4 are not (12 is).
    return kind != RAILING && size_t(onSite) * 3 > touching.size() ? std::vector<size_t>() : best;
}

}  // namespace model::objects
