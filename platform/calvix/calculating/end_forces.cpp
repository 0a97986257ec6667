// The greatest forces at the ends of parts, by which connections are designed.

#include "calvix/calculating/warnings.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <variant>
#include <vector>

#include "calvix/result_store.h"
#include "calvix/state.h"

namespace analysis {

namespace {

// Gives a pointer into the stored value, not a copy. It is null when the part is missing, lacks
// the attribute, or holds something other than a double there.
const double* heldBy(int part, const std::string& attribute) {
    const model::store::Object_s* const row = db().Find(part);
    const model::store::Value_t* const value = row ? row->Attribute(attribute) : nullptr;
    return value ? std::get_if<double>(value) : nullptr;
}

}  // namespace

// Works in two passes: the bars tell which member begins and which ends each part, then one walk
// over all results keeps the greatest value at those two places. A part without members gets no
// entry.
std::map<int, EndForces_t> endForcesOf(const Frame_s& frame, const ResultStore_c& results, const std::vector<int>& cases,
                                       const std::set<int>& wanted) {
    struct Part_s {
        int first = 0, last = 0;  // members
        // By end (0 start, 1 end), then by value type. Each number keeps its sign.
        double most[2][VALUE_BENDING_Z + 1] = {};
    };
    std::map<int, Part_s> parts;
    // The pointers stay valid while parts grows, because a std::map doesn't move its elements.
    std::map<int, Part_s*> byMember;
    std::map<int, int> twins;  // they have the forces of the part that stands for both
    for (const Bar_s& bar : frame.bars) {
        if (bar.members.empty() || !(wanted.contains(bar.part) || wanted.contains(bar.twin))) continue;
        if (bar.twin) twins[bar.twin] = bar.part;
        Part_s& part = parts[bar.part];
        const auto idOf = [&](int member) { return frame.members[static_cast<size_t>(member)].id; };
        // Relies on the bars of a part coming in order: the first one sets the start and each
        // later one moves the end. Bars with members 5, 6 and 7, 8 give first 5 and last 8. Member
        // 6 stays in byMember, and the test of the row's object below drops it.
        if (!part.first) byMember[part.first = idOf(bar.members.front())] = &part;
        byMember[part.last = idOf(bar.members.back())] = &part;
    }
    const std::set<int> counting(cases.begin(), cases.end());
    results.ForEach([&](const Row_s& row) {
        // The value type is an index into most, so this range check has to come first.
        if (row.valueType < VALUE_AXIAL || row.valueType > VALUE_BENDING_Z || (row.position != 0 && row.position != 1)) return;
        const auto found = counting.contains(row.loadCase) ? byMember.find(row.object) : byMember.end();
        if (found == byMember.end() || row.object != (row.position == 0 ? found->second->first : found->second->last)) return;
        double& most = found->second->most[row.position == 1][row.valueType];
        // Compares sizes but keeps the sign: -120 replaces 80.
        if (std::abs(row.value) > std::abs(most)) most = row.value;
    });
    std::map<int, EndForces_t> forces;
    for (const int id : wanted) {
        const auto twin = twins.find(id);
        const auto found = parts.find(twin == twins.end() ? id : twin->second);
        if (found == parts.end()) continue;
        for (const bool atEnd : {false, true}) {
            const auto& most = found->second.most[atEnd];
            const std::string end = atEnd ? "AD_end_" : "AD_start_";
            forces[id][end + "axial"] = most[VALUE_AXIAL];
            // The greater of the two directions, not their vector sum: 3 and 4 give 4. They may
            // come from different load cases.
            forces[id][end + "shear"] = std::max(std::abs(most[VALUE_SHEAR_Y]), std::abs(most[VALUE_SHEAR_Z]));
            forces[id][end + "moment"] = std::max(std::abs(most[VALUE_BENDING_Y]), std::abs(most[VALUE_BENDING_Z])) / 1000;  // Nm
        }
    }
    return forces;
}

// Connections are designed by what the parts were given after an earlier calculation.
void tellOfOldEndForces(AnalysisModel_i& model, const Frame_s& frame, const ResultStore_c& results) {
    std::set<int> holding;
    for (const int part : model.GetParts())
        if (heldBy(part, "AD_start_axial") || heldBy(part, "AD_end_axial")) holding.insert(part);
    if (holding.empty()) return;
    Ids_t old;
    for (const auto& [part, forces] : endForcesOf(frame, results, model.GetCountingCases(), holding))
        if (std::ranges::any_of(forces, [part = part](const auto& force) {
                const double* const held = heldBy(part, force.first);
                // For 50000 N the tolerance is 10 + 50 = 60 N. Moments are compared by the same
                // numbers, in Nm.
                return held && std::abs(*held - force.second) > 10 + 0.001 * std::abs(force.second);  // newtons
            }))
            old.push_back(part);
    if (!old.empty())
        warn(model,
             "these parts still have other end forces than this calculation gives. Get the results for them once more:" + listOf(old));
}

}  // namespace analysis
