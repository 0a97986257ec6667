#include "corpa/objects/splices.h"

#include <algorithm>

#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"

namespace model::objects {

namespace {

struct End_s {
    Vector_c middle;
    std::vector<BarLine_s> sleeves;
};

std::vector<End_s> endsOf(int id) {  // where its bars start, and where they end; or none
    const db_rebar_s* rebar = read<db_rebar_s>(id);
    if (!rebar) return {};
    std::vector<End_s> ends(2);
    const auto add = [](End_s& end, const Vector_c& tip, const Vector_c& before, double diameter) {
        end.middle += tip;
        end.sleeves.push_back({{tip, tip + geometry::Normalised(before - tip) * 3 * diameter}, 1.5 * diameter, {}});
    };
    for (const reinforcement::Bar_s& bar : MakeBars(*rebar).longitudinal) {
        if (bar.points.size() < 2) continue;
        add(ends[0], bar.points[0], bar.points[1], bar.diameter);
        add(ends[1], bar.points.back(), bar.points.end()[-2], bar.diameter);
    }
    if (ends[0].sleeves.empty()) return {};
    for (End_s& end : ends) end.middle = end.middle / double(end.sleeves.size());
    return ends;
}

}  // namespace

std::optional<SpliceJoint_s> JointOfSplice(const db_splice_s& splice) {
    std::optional<SpliceJoint_s> joint;
    double nearest = 0;
    const std::vector<End_s> others = endsOf(splice.second);
    for (const End_s& first : endsOf(splice.first))
        for (const End_s& second : others) {
            const double gap = geometry::Distance(first.middle, second.middle);
            if (joint && gap >= nearest) continue;
            nearest = gap;
            joint = {(first.middle + second.middle) / 2, first.sleeves};
            joint->sleeves.insert(joint->sleeves.end(), second.sleeves.begin(), second.sleeves.end());
        }
    return joint;
}

}  // namespace model::objects
