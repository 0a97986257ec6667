#pragma once

#include <cmath>
#include <iterator>
#include <map>

namespace model::objects {

// Mirrored parts lie a hair beside their twins, and rounding would part them: a measure counts as the first one near it, and goes on doing
// so whatever comes between them.
class AlikeMeasures_c {
public:
    explicit AlikeMeasures_c(double near = 0.5) : near(near) {}

    double operator()(double measure) {
        const auto next = countsAs.lower_bound(measure);
        if (next != countsAs.end() && next->first == measure) return next->second;
        const auto isNear = [&](const auto& known) { return std::abs(known->second - measure) < near; };
        double first = measure;
        if (next != countsAs.end() && isNear(next)) first = next->second;
        if (next != countsAs.begin() && isNear(std::prev(next))) first = std::prev(next)->second;
        countsAs.emplace_hint(next, measure, first);
        return first;
    }

private:
    const double near;
    std::map<double, double> countsAs;
};

}  // namespace model::objects
