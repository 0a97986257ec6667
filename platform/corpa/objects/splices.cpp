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

std::vector<Vector_c> axisOf(int id) {
    const db_rebar_s* rebar = read<db_rebar_s>(id);
    return rebar && !rebar->polygons.empty() && rebar->polygons[0].points.size() > 1 ? rebar->polygons[0].points : std::vector<Vector_c>();
}

bool hasLegs(int id) {  // else its points tell no direction
    const db_rebar_s* rebar = read<db_rebar_s>(id);
    constexpr int spiral = 5;
    return rebar && (rebar->kind == REBAR_SINGLE || (rebar->kind == REBAR_GROUP && rebar->form != spiral));
}

}  // namespace

SpliceEnds_s EndsOfSplice(int first, int second) {
    SpliceEnds_s found;
    const std::vector<Vector_c> one = axisOf(first), other = axisOf(second);
    if (one.empty() || other.empty() || first == second) return found;
    const auto tip = [](const std::vector<Vector_c>& bar, bool end) { return end ? bar.back() : bar.front(); };
    const auto outward = [&](const std::vector<Vector_c>& bar, bool end) {
        return geometry::Normalised(tip(bar, end) - (end ? bar.end()[-2] : bar[1]));
    };
    const bool areStraight = hasLegs(first) && hasLegs(second);
    constexpr double inLine = 0.95;  // 18 degrees
    double nearest = 0;
    for (const bool end : {true, false})
        for (const bool otherEnd : {false, true}) {
            const bool doMeet = !areStraight || geometry::Dot(outward(one, end), outward(other, otherEnd)) < -inLine;
            const double gap = geometry::Distance(tip(one, end), tip(other, otherEnd));
            const bool isFirst = end && !otherEnd;
            if (!isFirst && (doMeet < found.doMeet || (doMeet == found.doMeet && gap >= nearest))) continue;
            nearest = gap;
            found = {end, otherEnd, doMeet};
        }
    return found;
}

std::optional<SpliceJoint_s> JointOfSplice(const db_splice_s& splice) {
    const std::vector<End_s> firsts = endsOf(splice.first), others = endsOf(splice.second);
    if (firsts.empty() || others.empty()) return {};
    const SpliceEnds_s ends = EndsOfSplice(splice.first, splice.second);
    const End_s &first = firsts[ends.isEndOfFirst], &second = others[ends.isEndOfSecond];
    SpliceJoint_s joint{(first.middle + second.middle) / 2, first.sleeves};
    joint.sleeves.insert(joint.sleeves.end(), second.sleeves.begin(), second.sleeves.end());
    return joint;
}

}  // namespace model::objects
