// Results, by part, member and load case.

#include <algorithm>
#include <iterator>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "calvix/calculating/warnings.h"
#include "calvix/result_store.h"
#include "calvix/state.h"
#include "fundora/log.h"

namespace analysis {

namespace {

// Gathers the rows of one load case into one result for each node and member. A result is looked
// for only at the end of its list, so the rows of an object must follow one another, or it gets a
// second entry. Sort orders by number and so comes after the last Add.
struct OfCase_s {
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;

    void Add(const Frame_s& frame, const Row_s& row) {  // of an object one after the other
        if (row.valueType == VALUE_REINFORCEMENT) return;
        // Nodes are asked first. A row whose object is neither a node nor a member of the frame
        // leaves no trace.
        if (const int place = frame.Node(row.object); place >= 0) {
            const Node_s& node = frame.nodes[static_cast<size_t>(place)];
            if (node.bars.empty() && !node.record) return;  // a corner of a plate, which moves with nothing
            NodeResult_s& result = resultOf(row.object, nodes);
            result.number = node.number;
            result.at = node.at;
            // The offset from the first type is the index: VALUE_REACTION_X + 2 fills reaction[2].
            // One such row is enough to mark the node as supported, even if its value is 0.
            if (row.valueType >= VALUE_REACTION_X && row.valueType < VALUE_REACTION_X + 6) {
                result.reaction[static_cast<size_t>(row.valueType - VALUE_REACTION_X)] = row.value;
                result.supported = true;
            } else if (row.valueType >= VALUE_MOVED_X && row.valueType < VALUE_MOVED_X + 6) {
                result.moved[static_cast<size_t>(row.valueType - VALUE_MOVED_X)] = row.value;
            }
        } else if (const int at = frame.Member(row.object); at >= 0) {
            const Member_s& member = frame.members[static_cast<size_t>(at)];
            MemberResult_s& result = resultOf(row.object, members);
            const Bar_s& bar = frame.bars[static_cast<size_t>(member.bar)];
            result.number = member.number;
            result.part = bar.part;
            if (row.valueType == VALUE_UTILITY) result.utility = row.value;
            // The value type itself names the cause: VALUE_BY_STRESS gives STRESS, the type after
            // it the next Cause_e. Both enumerations must therefore keep the same order.
            if (row.valueType >= VALUE_BY_STRESS && row.valueType <= VALUE_BY_BUCKLING_Z) {
                result.cause = static_cast<MemberResult_s::Cause_e>(MemberResult_s::STRESS + row.valueType - VALUE_BY_STRESS);
                result.bucklingLength = row.value;
            }
            // A member takes three components of movement, where a node takes six.
            if (row.valueType >= VALUE_MOVED_X && row.valueType < VALUE_MOVED_X + 3)
                result.moved[static_cast<size_t>(row.valueType - VALUE_MOVED_X)] = row.value;
            // From here on only internal forces count. A member may have several rows of one type,
            // and they widen its range: -5, 12 and 3 leave least at -5 or below and most at 12 or
            // above.
            if (row.valueType < VALUE_AXIAL || row.valueType > VALUE_BENDING_Z) return;
            const size_t i = static_cast<size_t>(row.valueType - VALUE_AXIAL);
            result.least[i] = std::min(result.least[i], row.value);
            result.most[i] = std::max(result.most[i], row.value);
        }
    }
    void Sort() {
        std::ranges::sort(nodes, {}, &NodeResult_s::number);
        std::ranges::sort(members, {}, &MemberResult_s::number);
    }

private:
    template <class Result>
    static Result& resultOf(int id, std::vector<Result>& list) {
        // The reference holds only until the next result is appended, so Add uses it at once and
        // does not keep it.
        return list.empty() || list.back().id != id ? list.emplace_back(id) : list.back();
    }
};

}  // namespace

// Looks the value up in a table of the greatest value for each kind and part, which is filled in
// one pass over the rows when the frame has another revision. On false the caller's value stays as
// it was.
bool AnalysisModel_i::GetResultValue(int kind, int part, double& value) {
    if ((kind != VALUE_UTILITY && kind != VALUE_REINFORCEMENT) || !HasResults()) return false;
    const Frame_s& frame = data->Frame();
    if (data->partValuesRevision != data->frameRevision) {  // reports and colours ask for each part
        data->partValues.clear();
        const std::vector<int> cases = GetCountingCases();
        const std::set<int> counting(cases.begin(), cases.end());
        data->Results().ForEach([&](const Row_s& row) {
            // Utility counts only in the cases that GetCountingCases names, reinforcement in
            // whatever case its row has.
            const bool isOfParts =
                (row.valueType == VALUE_UTILITY && counting.contains(row.loadCase)) || row.valueType == VALUE_REINFORCEMENT;
            const int member = isOfParts ? frame.Member(row.object) : -1;
            if (member < 0) return;
            const Bar_s& bar = frame.bars[static_cast<size_t>(frame.members[static_cast<size_t>(member)].bar)];
            // A member's value goes to its part and to the twin as well; 0 means that there is
            // none.
            for (const int owner : {bar.part, bar.twin}) {
                if (!owner) continue;
                // A new key starts with the row's own value and not with 0, so negative values
                // come out right. Rows of 0.4, 0.9 and 0.7 leave 0.9.
                double& most = data->partValues.try_emplace({row.valueType, owner}, row.value).first->second;
                most = std::max(most, row.value);
            }
        });
        // Noted even if no row matched, so that parts without values do not cause a new pass at
        // each call.
        data->partValuesRevision = data->frameRevision;
    }
    const auto found = data->partValues.find({kind, part});
    if (found == data->partValues.end()) return false;
    value = found->second;
    return true;
}

bool Analysis_i::GetResultValue(int kind, int part, double& value) {
    AnalysisModel_i* model = GetModelSet() ? GetModelSet()->Get(GetActiveModel()) : nullptr;
    return model && model->GetResultValue(kind, part, value);
}

// The greatest forces at each end over all cases that count
bool AnalysisModel_i::FetchResults(const Ids_t& ids, bool selectedOnly, int& count) {
    count = 0;
    if (!HasResults()) return false;
    // No ids means all parts of the model, but with selectedOnly an empty list stays empty.
    const Ids_t all = selectedOnly || !ids.empty() ? ids : GetParts();
    for (const auto& [part, forces] : endForcesOf(data->Frame(), data->Results(), GetCountingCases(), {all.begin(), all.end()})) {
        for (const auto& [attribute, force] : forces) db().SetAttribute(part, attribute, force);
        ++count;
    }
    return true;
}

std::vector<int> AnalysisModel_i::GetResultCases() { return HasResults() ? data->Results().LoadCases() : std::vector<int>(); }

std::vector<LoadCombination_c> AnalysisModel_i::GetCombinationsWithoutResults() {
    std::vector<LoadCombination_c> missing;
    const std::vector<int> cases = GetResultCases();
    // Results of a combination stand under its negative number: combination 5 is case -5. If no
    // case is negative, no combination was calculated, and none is reported as missing.
    const bool isAnyCalculated = std::ranges::any_of(cases, [](int loadCase) { return loadCase < 0; });
    BeginCombinations();
    for (LoadCombination_c combination; NextCombination(combination);)
        if (isAnyCalculated && !std::ranges::count(cases, -combination.id)) missing.push_back(combination);
    EndCombinations();
    return missing;
}

std::string AnalysisModel_i::GetCaseOfFall() {
    const std::vector<Row_s> falls = HasResults() ? data->Results().Read(0, 0, VALUE_FALL) : std::vector<Row_s>();
    return falls.empty() ? "" : withLoads("LOAD$" + std::to_string(falls.front().loadCase), *this);
}

std::string AnalysisModel_i::GetCaseOfProposedFall() { return data->caseOfTrialFall; }

// Leaves out combinations of serviceability. One that can no longer be found stays in, as its kind
// is unknown. If nothing remains, all counting cases are returned.
std::vector<int> AnalysisModel_i::GetCasesOfForces() {
    const std::vector<int> counting = GetCountingCases();
    std::vector<int> ofForces;
    std::ranges::copy_if(counting, std::back_inserter(ofForces), [this](int loadCase) {
        LoadCombination_c combination;
        return loadCase > 0 || !GetCombination(-loadCase, combination) || !IsOfServiceability(combination.kind);
    });
    return ofForces.empty() ? counting : ofForces;
}

// Combinations that still exist and are not of kind COMBINATION_LG go before everything else.
// Cases 1, 2, -1 and -2, with -2 of that kind, give -1 alone; without any such combination, all
// cases with results count.
std::vector<int> AnalysisModel_i::GetCountingCases() {
    std::vector<int> cases = GetResultCases(), counting;
    std::ranges::copy_if(cases, std::back_inserter(counting), [this](int loadCase) {
        LoadCombination_c combination;
        return loadCase < 0 && GetCombination(-loadCase, combination) && combination.kind != COMBINATION_LG;
    });
    return counting.empty() ? cases : counting;
}

// Both lists are emptied first, so after false they hold nothing from an earlier call.
bool AnalysisModel_i::GetResults(int loadCase, std::vector<NodeResult_s>& nodes, std::vector<MemberResult_s>& members) {
    nodes.clear();
    members.clear();
    if (!HasResults()) return false;
    const Frame_s& frame = data->Frame();
    OfCase_s results;
    data->Results().ForEachByCase(loadCase, [&](const Row_s& row) {
        results.Add(frame, row);
        return true;
    });
    results.Sort();
    nodes = std::move(results.nodes);
    members = std::move(results.members);
    return true;
}

// Reads all rows once and hands over each case when the first row of the next one turns up. The
// function ends the reading by returning false, and so does this method then.
bool AnalysisModel_i::ForEachResultCase(const OfCase_t& function) {
    if (!HasResults()) return false;
    const Frame_s frame = data->Frame();  // the function may ask for what computes it anew
    std::optional<int> loadCase;
    OfCase_s results;
    const auto tell = [&] {
        // Before the first row there is no case to tell, and the reading simply goes on.
        if (!loadCase) return true;
        results.Sort();
        const bool goesOn = function(*loadCase, results.nodes, results.members);
        // The next case must start with empty lists, or it would carry on with the objects of this
        // one.
        results = {};
        return goesOn;
    };
    bool goesOn = true;
    data->Results().ForEachByCase(std::nullopt, [&](const Row_s& row) {
        // An empty loadCase differs from every number, so the first row gets here too. With rows
        // of cases -2, -2 and -1, case -2 is told at the third row.
        if (loadCase != row.loadCase) goesOn = tell();
        loadCase = row.loadCase;
        if (goesOn) results.Add(frame, row);
        return goesOn;
    });
    // The last case has no row after it and is told here, unless the function has already stopped.
    return goesOn && tell();
}

void Analysis_i::FlushResults(bool) { ResultStore_c::Flush(); }

}  // namespace analysis
