#pragma once

#include <set>

namespace model::objects {

// Mirrored parts lie a hair beside their twins, and rounding would part them: a measure counts as the first one near it.
class AlikeMeasures_c {
public:
    explicit AlikeMeasures_c(double near = 0.5) : near(near) {}

    double operator()(double measure) {
        const auto first = known.lower_bound(measure - near);
        return first != known.end() && *first < measure + near ? *first : *known.insert(measure).first;
    }

private:
    const double near;
    std::set<double> known;
};

}  // namespace model::objects
