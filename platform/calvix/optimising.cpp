// The lightest profiles that carry what they have to.

#include <algorithm>
#include <iterator>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "calvix/calculating/warnings.h"
#include "calvix/changes.h"
#include "calvix/state.h"
#include "fundora/directory.h"

namespace analysis {

namespace {

// The profiles of a series by their weight. The catalog is long, and stays as it is.
class Series_c {
public:
    static constexpr int mostFailures = 2;

    const std::string& Next(const std::string& profile, bool isLighter) {
        const auto [known, isNew] = next.try_emplace({profile, isLighter});
        if (isNew) known->second = Analysis_i::Get()->GetNextSection(profile, isLighter);
        return known->second;
    }

    // Which one to try next in place of one with this utilisation: of those that surely carry the lightest, else the first that may. One
    // that has failed may do it once the parts around it have changed, but not again and again.
    std::string Better(const std::string& profile, double utility, const std::map<std::string, int>& failures) {
        std::string better;
        const bool isLighter = utility <= 1;
        for (std::string one = Next(profile, isLighter); !one.empty(); one = Next(one, isLighter)) {
            if (const auto failed = failures.find(one); isLighter && failed != failures.end() && failed->second >= mostFailures) break;
            const auto [atLeast, atMost] = Compare(profile, one);
            const bool isSure = utility * atMost <= 1, isPossible = utility * atLeast <= 1;
            if (!isLighter || isSure || (isPossible && better.empty())) better = one;
            if (isLighter ? !isSure : isPossible) break;
        }
        return better;
    }

private:
    // By how much the utilisation grows, whatever it is that fails
    std::pair<double, double> Compare(const std::string& from, const std::string& to) {
        const CrossSection_s &a = Section(from), &b = Section(to);
        double least = 1e300, most = 0;
        for (double CrossSection_s::*value :
             {&CrossSection_s::area, &CrossSection_s::Wy, &CrossSection_s::Wz, &CrossSection_s::Iy, &CrossSection_s::Iz}) {
            const double ratio = a.*value / std::max(b.*value, 1e-9);
            least = std::min(least, ratio);
            most = std::max(most, ratio);
        }
        return {least, most};
    }
    const CrossSection_s& Section(const std::string& profile) {
        const auto [known, isNew] = sections.try_emplace(profile);
        if (isNew) sectionAt(profile, 0, known->second);
        return known->second;
    }
    std::map<std::pair<std::string, bool>, std::string> next;
    std::map<std::string, CrossSection_s> sections;
};

}  // namespace

void AnalysisModel_i::Data_s::WeighTrial() {
    const Frame_s& kept = frame;
    std::erase_if(loads, [](const Load_s& load) { return load.load == 0; });
    std::ranges::move(spreadLoads(kept, {}, WeightGroup()), std::back_inserter(loads));
    frameRevision = loadsRevision = sourcesRevision();
}

// Tries profiles of a series until each part has the lightest one that carries what it has to. Of all parts that have been looked at one is
// proposed, so that a group can take the largest; "FAILED" where the last of the series is too weak. The second order takes many times as
// long: it only confirms what the first one has found, and mends it where need be.
bool AnalysisModel_i::Optimise(const Ids_t& ids, int sls, bool byGroups) {
    std::map<std::string, std::map<std::string, int>> failures;  // how often, by group and profile
    std::map<int, db_analysis_part_s> before;                    // what is found is only proposed
    Series_c series;
    const auto setTrial = [this, sls](bool on) {  // the results of the model stay what they are
        tool_rmdir(GetFolder() + "/trial", true);
        data->isTrial = on;
        data->isOfService = on && sls;
        data->isOfFirstOrder = on && GetAnalysisMethod() == P_DELTA;
        tried.clear();
        data->ForgetResults();
    };
    const auto isOfSeries = [&](int part) {
        const auto* const found = db().Get<db_analysis_part_s>(FindPart(part));
        const std::string profile = found ? profileOf(*found) : "";
        return found && (!series.Next(profile, true).empty() || !series.Next(profile, false).empty());
    };
    const Ids_t wanted = ids.empty() ? GetParts() : ids;
    struct Group_s {  // that gets one profile
        Ids_t parts;
        std::string profile;
        double utility = 0;
    };
    const auto groupsOfLastRun = [&] {
        std::map<std::string, Group_s> groups;
        for (const int part : wanted) {
            const auto* found = db().Get<db_analysis_part_s>(FindPart(part));
            const auto utility = data->trialUtilities.find(part);  // of twins one has it
            if (!found || utility == data->trialUtilities.end()) continue;
            if (!isOfSeries(part)) continue;
            const std::string profile = profileOf(*found);
            const db_analysis_part_s& first = before.try_emplace(part, *found).first->second;
            Group_s& group = groups[byGroups ? Analysis_i::Get()->GetGroupText(part) + '\n' + profileOf(first) : std::to_string(part)];
            group.parts.push_back(part);
            group.profile = profile;
            group.utility = std::max(group.utility, utility->second);
        }
        return groups;
    };
    bool isConfirming = false;
    const auto change = [&](const std::map<std::string, Group_s>& groups) {  // true: others have to be tried
        bool isChanged = false;
        for (const auto& [name, group] : groups) {
            if (group.utility > 1) failures[name][group.profile] += isConfirming ? Series_c::mostFailures : 1;
            const std::string next = series.Better(group.profile, group.utility, failures[name]);
            for (const int part : next.empty() ? Ids_t() : group.parts) {
                db_analysis_part_s better = *db().Get<db_analysis_part_s>(FindPart(part));
                better.profile = next;
                isChanged |= db().Update(better);
            }
        }
        return isChanged;
    };
    setTrial(true);
    std::ranges::copy_if(wanted, std::back_inserter(tried), isOfSeries);
    std::map<int, std::string> settled;  // beside these none has to be changed
    bool success = true, again = true;
    int mostRounds = 40;
    for (int round = 0; again && Run(round ? whileOptimising : 0, success) && success; ++round) {
        const std::map<std::string, Group_s> groups = groupsOfLastRun();
        again = round < mostRounds && change(groups);
        if (!again && (round < mostRounds || settled.empty())) {
            const std::map<int, std::string> last = std::exchange(settled, {});
            for (const auto& [name, group] : groups)
                for (const int part : group.parts) settled[part] = group.utility > 1 ? "FAILED" : group.profile;
            if (settled != last && !isConfirming) {
                failures.clear();  // what failed beside other profiles may do beside these
                again = round < mostRounds && change(groups);
            }
        }
        if (!again && std::exchange(data->isOfFirstOrder, false)) {
            again = isConfirming = true;
            mostRounds += round;
        }
        if (again) data->WeighTrial();
    }
    setTrial(false);
    Ids_t parts;
    std::vector<std::string> groups;
    for (const auto& [part, old] : before) {
        constexpr int proposal = -10001;
        db().Update(old);
        if (!success) continue;
        call(state().callbacks.engineMessage, proposal, part, settled[part].c_str());
        parts.push_back(part);
        groups.push_back(Analysis_i::Get()->GetGroupText(part));
    }
    if (!parts.empty() && callbacks()) callbacks()->ExportAnalysisModelObjects(parts, groups);
    return !parts.empty();
}

int AnalysisModel_i::GetOptimisationStatus(int& status) {  // CALCULATED: there are results to go by
    return status = GetParts().empty() ? EMPTY : HasResults() ? CALCULATED : NOT_CALCULATED;
}

bool AnalysisModel_i::MayOptimiseSLS(int) { return !combinationsOfService(*this).empty(); }

}  // namespace analysis
