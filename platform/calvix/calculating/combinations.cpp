// Load groups and combinations that count.

#include "calvix/calculating/warnings.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <string>

#include "calvix/changes.h"

using nlohmann::json;

namespace analysis {

// Gathers four lists of names first and warns once for each that isn't empty, so that many
// combinations with the same trouble make one message.
void tellOfCombinations(AnalysisModel_i& model) {
    constexpr const char *inUltimate = " in the ultimate limit state", *inService = " in serviceability";
    std::string outdated, uncombined, unexplained, incomplete;
    // The first name gets a blank before it, each later one a comma, so the list can follow the
    // colon of its message directly: A and B become ' "A", "B"'.
    const auto add = [](std::string& list, const std::string& name) { list += (list.empty() ? " \"" : ", \"") + name + '"'; };
    for (const int kind : model.GetOutdatedCombinationKinds()) add(outdated, CombinationKindText(kind));
    for (const UncombinedGroup_s& group : model.GetUncombinedGroups()) {
        add(uncombined, group.name);
        // A limit state of 0 adds nothing to the name. Any other than COMBINATION_SLS is told as
        // the ultimate one.
        if (group.limitState) uncombined += group.limitState == COMBINATION_SLS ? inService : inUltimate;
    }
    for (const LoadCombination_c& combination : model.GetUnexplainedCombinations()) add(unexplained, combination.name);
    for (const LoadCombination_c& combination : model.GetIncompleteCombinations()) add(incomplete, combination.name);
    if (!outdated.empty())
        warn(model, "load groups, their types or factors have changed since these load combinations were generated:" + outdated);
    if (!uncombined.empty()) warn(model, "no load combination counts these load groups, so what is greatest lacks them:" + uncombined);
    if (!unexplained.empty())
        warn(model, "these load combinations aren't those that would be generated today. If nobody has typed them, generate them again:" +
                        unexplained);
    if (!incomplete.empty()) warn(model, "these load combinations that were made by hand lack permanent loads:" + incomplete);
}

Ids_t loadGroupsOf(AnalysisModel_i& model) {
    Ids_t groups;
    model.BeginLoadGroups();
    for (vamLoadGroup_c group; model.NextLoadGroup(group);) groups.push_back(group.id);
    model.EndLoadGroups();
    return groups;
}

// Changes with a combination's number, name, kind or products, and with the order in which the
// model hands them out, too. Two digests can be compared only if that order is the same.
std::string digestOfCombinations(AnalysisModel_i& model) {
    json all = json::array();
    model.BeginCombinations();
    for (LoadCombination_c c; model.NextCombination(c);) all.push_back({c.id, c.name, c.kind, c.Products()});
    model.EndCombinations();
    return digestOf(all.dump());
}

// Combinations stand in the list with a minus: number 7 becomes -7. Whoever asks the model for one
// has to turn the sign again, as combinationsOfService does.
Ids_t combinationsThatCount(AnalysisModel_i& model) {
    Ids_t cases;
    model.BeginCombinations();
    for (LoadCombination_c combination; model.NextCombination(combination);)
        if (combination.kind != COMBINATION_LG) cases.push_back(-combination.id);
    model.EndCombinations();
    return cases;
}
Ids_t combinationsOfService(AnalysisModel_i& model) {
    Ids_t cases = combinationsThatCount(model);
    // Asks for each combination only after the walk through them has ended. One that the model
    // can't give drops out like one of another kind.
    std::erase_if(cases, [&model](int loadCase) {
        LoadCombination_c combination;
        return !model.GetCombination(-loadCase, combination) || !IsOfServiceability(combination.kind);
    });
    return cases;
}

}  // namespace analysis
