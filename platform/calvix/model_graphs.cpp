// Results along a member, and in the views.

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <ranges>
#include <set>
#include <string>
#include <vector>

#include "calvix/result_store.h"
#include "calvix/state.h"
#include "geometry/vector_math.h"

namespace analysis {

namespace {

using Curve_t = std::map<double, double>;  // by the place on a member

// Between two stored places the value is interpolated linearly; outside them it stays at that of
// the nearest end. With 10 at 0.2 and 30 at 0.6, the place 0.3 gives 10 + 0.25 * 20 = 15. The
// curve must hold at least one value.
double valueAt(const Curve_t& curve, double place) {
    const auto next = curve.lower_bound(place);
    if (next == curve.end()) return curve.rbegin()->second;
    if (next == curve.begin() || next->first == place) return next->second;
    const auto& [before, value] = *std::prev(next);
    return std::lerp(value, next->second, (place - before) / (next->first - before));
}

// Axial forces become stresses in the fibre that has most.
bool becomeStresses(Curve_t& curve, Curve_t aboutY, Curve_t aboutZ, const Frame_s& frame, const Member_s& member,
                    const std::string& section) {
    const Bar_s& bar = frame.bars[static_cast<size_t>(member.bar)];
    CrossSection_s s;
    if (!sectionAt(section, sectionPlaceOf(bar, member), s)) return false;
    const SkewSection_s skew = skewSectionAt(section, sectionPlaceOf(bar, member));
    const bool isTapered = changesAlong(section);
    for (auto& [place, value] : curve) {
        // A place runs from 0 to 1 along the member, so it is first brought to the bar: on a
        // member from 0.5 to 1 the place 0.5 becomes 0.75.
        if (isTapered) sectionAt(section, placeOnPart(bar, std::lerp(member.from, member.to, place)), s);
        // These values divide the forces and moments. On false the curve may be converted in part,
        // so the caller has to drop it.
        if (!(std::min({s.area, s.Wy, s.Wz}) > 0)) return false;
        // A place that a moment curve lacks counts as zero moment: operator[] adds it, to these
        // copies only.
        const double bending = bendingStress(s, skew, aboutY[place], aboutZ[place]);
        // Bending takes the sign of the axial force, so that the two add up in size: -100 / 50
        // with a bending stress of 3 gives -5.
        value = value / s.area + (value < 0 ? -bending : bending);
    }
    return true;
}

}  // namespace

// Reads a curve for each member and case, takes the envelope of the cases at each place and lays
// the members end to end. Since points is set last, each early return leaves it at 0.
bool AnalysisModel_i::ShowMemberGraph(int loadCase, int part, int kind, int& points) {
    constexpr int stress = 4;
    // Indexed by kind, so the first entry only fills place 0. Stress starts from the axial force
    // too.
    constexpr int types[] = {0, VALUE_BENDING_Y, VALUE_BENDING_Z, VALUE_TORSION, VALUE_AXIAL, VALUE_SHEAR_Z, VALUE_SHEAR_Y, VALUE_AXIAL};
    points = 0;
    data->graph = {};
    if (kind < 1 || kind > 7 || !HasResults()) return false;
    const ResultStore_c store = data->Results();
    const int current = GetCurrentCombination();
    const bool isOfAll = !loadCase && current == allCombinations;
    // Combinations are negative here and load groups positive: with combination 3 current and no
    // loadCase given, the list is {-3}.
    const std::vector<int> cases = isOfAll ? GetCasesOfForces()
                                           : std::vector{loadCase  ? loadCase
                                                         : current ? -current
                                                                   : GetCurrentLoadGroup()};
    if (cases.empty()) return false;
    int extremeCase = cases.front();
    double extreme = 0, before = 0;
    for (const int member : GetPartMembers(part)) {
        const std::vector<Vector_c> ends = GetMemberPoints(member);
        const double length = geometry::Distance(ends[0], ends[1]);
        const auto curveOf = [&](int wanted, int type) {
            Curve_t curve;
            int shown = wanted;
            for (const Row_s& row : store.Read(member, wanted, type)) {
                // Without a wanted case the first row decides which one is shown, so that a curve
                // never mixes two.
                if (!shown) shown = row.loadCase;
                if (row.loadCase == shown) curve[row.position] = row.value;
            }
            return curve;
        };
        std::vector<Curve_t> curves;
        std::set<double> places;
        for (const int wanted : cases) {
            // The reference holds only until the next emplace_back, which may move the curves.
            Curve_t& curve = curves.emplace_back(curveOf(wanted, types[kind]));
            if (kind == stress) {
                const Frame_s& frame = data->Frame();
                const Member_s& one = frame.members[static_cast<size_t>(frame.Member(member))];
                AnalysisMember_c its;
                if (!GetMember(member, its) || !becomeStresses(curve, curveOf(wanted, VALUE_BENDING_Y), curveOf(wanted, VALUE_BENDING_Z),
                                                               frame, one, its.start.section))
                    return false;
            }
            for (const auto& [place, value] : curve) {
                places.insert(place);
                // Of equal extremes the first one found gives its name to the graph.
                if (std::abs(value) <= extreme) continue;
                extreme = std::abs(value);
                extremeCase = wanted;
            }
        }
        // valueAt can't read an empty curve. If all are empty, there are no places either and the
        // next loop doesn't run.
        std::erase_if(curves, &Curve_t::empty);
        // Cases may have values at different places, so each curve is read at the places of all.
        for (const double place : places) {
            const auto [least, most] =
                std::ranges::minmax(curves | std::views::transform([place](const Curve_t& curve) { return valueAt(curve, place); }));
            // After a member of 3000, the middle of the next one, 2000 long, stands at 3000 + 0.5
            // * 2000 = 4000.
            data->graph.positions.push_back(before + place * length);
            data->graph.values.push_back(most);
            if (isOfAll) data->graph.least.push_back(least);
        }
        before += length;
    }
    LoadCombination_c combination;
    LoadGroup_s group;
    if (extremeCase < 0 && GetCombination(-extremeCase, combination)) data->graph.text = combination.name;
    if (extremeCase > 0 && GetLoadGroup(extremeCase, group)) data->graph.text = group.name;
    points = static_cast<int>(data->graph.values.size());
    return points;
}

MemberGraph_s AnalysisModel_i::GetLastGraph() { return data->graph; }

bool AnalysisModel_i::ViewResults(int& shown) {
    shown = HasResults() && call(state().callbacks.resultView, this, false);
    return shown;
}

bool AnalysisModel_i::ViewResultsForSelected() { return HasResults() && call(state().callbacks.resultView, this, true); }
void AnalysisModel_i::ShowResults(bool) {}  // what views ask for is read from the file each time
bool AnalysisModel_i::HideResults(int& hidden) {
    call(state().callbacks.closeResultView);
    hidden = 1;
    return true;
}

}  // namespace analysis
