/*
 * Works out which ends of two sets of bars face each other, whether they lie near enough for a
 * splice, and where the joint goes. EndsOfSplice compares the axes of both records and picks one
 * end of each. CanBeSpliced and JointOfSplice rest on that choice: the one measures between single
 * bars there, the other averages their tips and collects a sleeve over each.
 */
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
    // Both ends get their bar in the same call, so the two lists stay equally long. With diameter
    // 20 the line runs from the tip 60 back into the bar.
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

struct Tip_s {
    Vector_c at, outward;
    double length, diameter;  // of its bar
};

std::vector<Tip_s> tipsOf(db_rebar_s bars, bool atEnd) {
    // The record came by value and keeps its own hooks. With them the last leg would be that of
    // the hook, and outward would point aside.
    bars.startHook = bars.endHook = {};
    std::vector<Tip_s> tips;
    for (const reinforcement::Bar_s& bar : MakeBars(bars).longitudinal) {
        if (bar.points.size() < 2) continue;
        const Vector_c &tip = atEnd ? bar.points.back() : bar.points.front(), &inner = atEnd ? bar.points.end()[-2] : bar.points[1];
        tips.push_back({tip, geometry::Normalised(tip - inner), reinforcement::Length(bar), bar.diameter});
    }
    return tips;
}

bool areWithinLap(const Tip_s& one, const Tip_s& other) {
    constexpr double aside = 150, longestLap = 60;  // how far apart bars may lie that are tied together; a lap in diameters
    const Vector_c link = other.at - one.at;
    // gap is how far the other tip lies ahead, less than zero where the bars overlap. With
    // diameters 16 and 20 it may be up to 60 * 20 = 1200.
    const double gap = geometry::Dot(link, one.outward), across = geometry::Distance(link, one.outward * gap);
    // An overlap as long as the shorter bar, less 1, is no lap: they run side by side.
    const bool liesBeside = -gap >= std::min(one.length, other.length) - 1;
    return across <= aside && gap <= longestLap * std::max(one.diameter, other.diameter) && !liesBeside;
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
            // Ends that face each other point in opposite ways, so the product is near -1. Without
            // legs the nearest ends simply count as meeting.
            const bool doMeet = !areStraight || geometry::Dot(outward(one, end), outward(other, otherEnd)) < -inLine;
            const double gap = geometry::Distance(tip(one, end), tip(other, otherEnd));
            const bool isFirst = end && !otherEnd;
            // The first pair, end to start, is taken as it is. After that one that meets beats one
            // that doesn't, however near, and among equals the nearer wins.
            if (!isFirst && (doMeet < found.doMeet || (doMeet == found.doMeet && gap >= nearest))) continue;
            nearest = gap;
            found = {end, otherEnd, doMeet};
        }
    return found;
}

bool CanBeSpliced(int first, int second) {
    const db_rebar_s *one = read<db_rebar_s>(first), *other = read<db_rebar_s>(second);
    const SpliceEnds_s ends = EndsOfSplice(first, second);
    // doMeet is true only when both axes were found, so neither pointer is null beyond it.
    if (!ends.doMeet || one->kind == REBAR_CIRCLE || other->kind == REBAR_CIRCLE) return false;
    const std::vector<Tip_s> tips = tipsOf(*one, ends.isEndOfFirst), others = tipsOf(*other, ends.isEndOfSecond);
    if (tips.empty() || others.empty()) return false;
    // The rows may run against each other, and one may be the shorter one.
    return std::ranges::any_of(others, [&](const Tip_s& tip) { return areWithinLap(tips[0], tip); }) ||
           std::ranges::any_of(tips, [&](const Tip_s& tip) { return areWithinLap(tip, others[0]); });
}

std::optional<SpliceJoint_s> JointOfSplice(const db_splice_s& splice) {
    const std::vector<End_s> firsts = endsOf(splice.first), others = endsOf(splice.second);
    if (firsts.empty() || others.empty()) return {};
    const SpliceEnds_s ends = EndsOfSplice(splice.first, splice.second);
    // The bool is the index: endsOf puts the starts at 0 and the ends at 1.
    const End_s &first = firsts[ends.isEndOfFirst], &second = others[ends.isEndOfSecond];
    SpliceJoint_s joint{(first.middle + second.middle) / 2, first.sleeves};
    joint.sleeves.insert(joint.sleeves.end(), second.sleeves.begin(), second.sleeves.end());
    return joint;
}

}  // namespace model::objects
