#include "corpa/objects/freight.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>
#include <queue>

#include "geometry/plain.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

// What is narrow may be longer than a lorry, as a ladder with its rungs is.
bool fitsOnLorry(const Vector_c& size, bool mayBeLong) {
    constexpr double longest = 13600, widest = 3700, narrow = 1000;
    std::array sides{size.x, size.y, size.z};
    std::ranges::sort(sides);
    const double across = std::hypot(sides[0], sides[1]);
    return (mayBeLong && across <= narrow) || (sides[2] <= longest && across <= widest);
}

Vector_c along(const Freight_s& bar) { return bar.line.back() - bar.line.front(); }
double lengthOf(const Freight_s& bar) { return geometry::Length(along(bar)); }
Vector_c middleOf(const Freight_s& bar) { return (bar.line.front() + bar.line.back()) * 0.5; }

// The box of some bars lies along the longest of them, and along the longest that leads away from that.
class Load_c {
public:
    explicit Load_c(const std::vector<Freight_s>& bars) : bars(bars) {}

    void Add(size_t bar) {
        loaded.push_back(bar);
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
    bool Fits(bool mayBeLong) const { return loaded.size() < 2 || fitsOnLorry(box.max - box.min, mayBeLong); }

private:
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
        widest = parallel;
        y = Normalised(Cross(x, std::abs(x.z) > 0.7 ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1}));
        for (const size_t bar : loaded)
            if (const Vector_c aside = Beside(bar); geometry::Length(aside) > widest) {
                widest = geometry::Length(aside);
                y = aside / widest;
            }
        box = {};
        for (const size_t bar : loaded) Enclose(bar);
    }

    const std::vector<Freight_s>& bars;
    std::vector<size_t> loaded;
    geometry::Extrema_c box;
    Vector_c x{1, 0, 0}, y{0, 1, 0};
    double longest = 0, widest = 0;
};

struct Joint_s {
    size_t other;
    double cost;  // to make it on site: where several take as few, what is meant for one assembly stays together, and so do corners
};
using Joints_t = std::vector<std::vector<Joint_s>>;  // of each bar

Joints_t jointsOf(const std::vector<Freight_s>& bars, const Touching_t& touching) {
    constexpr double sameAssembly = 0.01, corner = 0.001, near = 20;
    Joints_t joints(bars.size());
    for (const auto& [a, b] : touching) {
        const std::vector<Vector_c>&one = bars[a].line, &other = bars[b].line;
        const bool isCorner = std::min({Distance(one.front(), other.front()), Distance(one.front(), other.back()),
                                        Distance(one.back(), other.front()), Distance(one.back(), other.back())}) < near;
        const double cost = 1 + sameAssembly * (bars[a].assembly == bars[b].assembly) + corner * isCorner;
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
        if (isDone[bar]) continue;
        isDone[bar] = true;
        order.push_back(bar);
        for (const Joint_s& joint : joints[bar])
            if (const double there = way[bar] + Distance(middleOf(bars[bar]), middleOf(bars[joint.other])); there < way[joint.other])
                next.emplace(way[joint.other] = there, joint.other);
    }
    return order;
}

std::vector<size_t> cutInOrder(const std::vector<size_t>& order, const std::vector<Freight_s>& bars, const Joints_t& joints,
                               bool mayBeLong) {
    const size_t count = order.size();
    std::vector<size_t> place(bars.size());
    for (size_t i = 0; i < count; ++i) place[order[i]] = i;
    std::vector<double> cut(count + 1);  // joints between what comes before, and the rest
    for (size_t i = 0; i < count; ++i) {
        cut[i + 1] = cut[i];
        for (const Joint_s& joint : joints[order[i]]) cut[i + 1] += place[joint.other] > i ? joint.cost : -joint.cost;
    }
    std::vector<double> least(count + 1, std::numeric_limits<double>::infinity());
    std::vector<size_t> begin(count + 1);
    least[0] = 0;
    for (size_t i = 0; i < count; ++i) {
        Load_c load(bars);
        for (size_t k = i; k < count; ++k) {
            load.Add(order[k]);
            if (const double cost = least[i] + cut[i]; cost < least[k + 1] && load.Fits(mayBeLong)) {
                least[k + 1] = cost;
                begin[k + 1] = i;
            }
        }
    }
    std::vector<size_t> pieces(bars.size());
    for (size_t end = count; end > 0; end = begin[end])
        for (size_t i = begin[end]; i < end; ++i) pieces[order[i]] = begin[end];
    return pieces;
}

// A post near the place where they part may have come to the wrong side.
void moveToNeighbours(std::vector<size_t>& pieces, const std::vector<Freight_s>& bars, const Joints_t& joints, bool mayBeLong) {
    constexpr int mostRounds = 10;
    const auto costIn = [&](size_t bar, size_t piece) {
        return std::accumulate(joints[bar].begin(), joints[bar].end(), 0.0,
                               [&](double sum, const Joint_s& joint) { return sum + (pieces[joint.other] != piece ? joint.cost : 0); });
    };
    const auto hasRoom = [&](size_t bar, size_t piece) {
        Load_c load(bars);
        for (size_t i = 0; i < bars.size(); ++i)
            if (i == bar || pieces[i] == piece) load.Add(i);
        return load.Fits(mayBeLong);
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

}  // namespace

std::vector<size_t> PiecesForLorry(const std::vector<Freight_s>& bars, const Touching_t& touching, bool mayBeLong) {
    Load_c whole(bars);
    for (size_t i = 0; i < bars.size(); ++i) whole.Add(i);
    if (whole.Fits(mayBeLong)) return std::vector<size_t>(bars.size());
    if (bars.size() > MostFreight) return {};
    const Joints_t joints = jointsOf(bars, touching);
    const size_t farEnd = inOrderFrom(0, bars, joints).back();
    std::vector<size_t> pieces = cutInOrder(inOrderFrom(farEnd, bars, joints), bars, joints, mayBeLong);
    moveToNeighbours(pieces, bars, joints, mayBeLong);
    const auto onSite = std::ranges::count_if(touching, [&](const auto& joint) { return pieces[joint.first] != pieces[joint.second]; });
    return size_t(onSite) * 3 > touching.size() ? std::vector<size_t>() : pieces;
}

}  // namespace model::objects
