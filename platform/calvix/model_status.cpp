// Whether results, parts and loads are up to date.

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "calvix/calculating/engine_input.h"
#include "calvix/calculating/warnings.h"
#include "calvix/changes.h"
#include "calvix/state.h"
#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"

using nlohmann::json;

namespace analysis {

namespace {

// Anything in the list, whatever its own status, gives OUT_OF_DATE; isAny only matters for an
// empty list.
int worstOf(const std::vector<StatusEntry_s>& changed, bool isAny) { return !changed.empty() ? OUT_OF_DATE : isAny ? UP_TO_DATE : EMPTY; }
// Entries that are all NOT_INCLUDED give NOT_INCLUDED; a single one of another status makes the
// whole OUT_OF_DATE. The empty list is ruled out first, because any_of is false for it too.
int worstOrNotIncluded(const std::vector<StatusEntry_s>& entries, bool isAny) {
    const bool isAnyChanged = std::ranges::any_of(entries, [](const StatusEntry_s& entry) { return entry.status != NOT_INCLUDED; });
    return !entries.empty() && !isAnyChanged ? NOT_INCLUDED : worstOf(entries, isAny);
}

}  // namespace

// Compares vectors, not just sizes, so a load carried in a wrong direction is lost as well. Of
// 1000 N, 985 N carried in the same direction leave a distance of 15 N, more than the 1 % of 10 N,
// and the load is listed with 985. A load with no entry in carried is listed with 0; one whose
// whole or carried force sums to zero is not compared.
std::vector<LostLoad_s> AnalysisModel_i::GetLostLoads() {
    const std::map<int, CarriedLoad_s> carried = carriedOf(data->Frame(), data->Loads());
    std::vector<LostLoad_s> lost;
    for (const int load : GetLoads()) {
        const Vector_c whole = resultantOf(load);
        const double size = geometry::Length(whole);
        const auto found = carried.find(load);
        if (found == carried.end())
            lost.push_back({load, 0, size});
        else if (const double sum = geometry::Length(found->second.force);
                 sum > 0 && size > 0 && geometry::Distance(whole, found->second.force) > 0.01 * size)
            lost.push_back({load, sum, size});
    }
    for (const int load : data->LaterLoads()) lost.push_back({load, 0, geometry::Length(resultantOf(load)), true});
    return lost;
}

bool AnalysisModel_i::LacksLoads() {
    return !GetUncombinedGroups().empty() || !GetIncompleteCombinations().empty() || !GetLostLoads().empty();
}

// What a user draws once the parts were chosen, as braces, doesn't come into the model by itself.
Ids_t AnalysisModel_i::GetLaterParts() {
    constexpr int ofAll = 1;
    const std::vector<Bar_s>& bars = data->Frame().bars;
    Ids_t& later = data->laterParts;
    // The list is kept in data and reused until the frame revision changes. Callers get a
    // reference to it, which a later call may refill.
    if (data->laterPartsRevision == data->frameRevision) return later;
    data->laterPartsRevision = data->frameRevision;
    later.clear();
    if (GetCreationMethod() == ofAll) return later;
    const geometry::SystemScope global{geoTransformation_t()};
    const geoBoxIndex_c boxes = boxesOf(bars);
    for (const int id : db().Ids(DB_PART)) {
        // Parts with a father, parts already in the model, plates and parts without extrema are
        // left out. Of the rest only those count whose box finds the box of a bar.
        const model::store::Object_s* const row = data->IsLater(id) ? db().Find(id) : nullptr;
        geometry::Extrema_c box;
        if (row && !row->father && !HasPart(id) && !state().model->IsPlate(id) && state().model->GetExtrema(id, 0, box) &&
            !boxes.Find(box).empty())
            later.push_back(id);
    }
    return later;
}

bool AnalysisModel_i::HasResults() { return !data->ResultsBelongTo().empty(); }

// Frozen ones may be older than the model, too.
bool AnalysisModel_i::AreResultsUpToDate() {
    const std::string of = data->ResultsBelongTo();
    const bool isAsWanted = HoldsWhatIsWanted() && beyond(*this).empty();
    if (of.empty() || !isAsWanted) return false;
    // Building the whole input comes last, once the other checks have passed.
    const json input = EngineInput_c(*this, data->Frame(), data->Loads()).input;
    return of == stateOf(*this, input) || of == stateOf(input);  // models of before remember less
}

bool AnalysisModel_i::CheckStatus(int& code) { return GetCalculationStatus(code); }
// Calculates nothing itself: both revisions get the largest 64-bit value, so that they no longer
// match an earlier one.
void AnalysisModel_i::RecheckStatus() { data->frameRevision = data->loadsRevision = ~uint64_t(0); }
bool AnalysisModel_i::UpdateStatus(int, int& code) { return GetCalculationStatus(code); }

bool AnalysisModel_i::GetCalculationStatus(int& code) {
    // The order decides: a model without parts is EMPTY even where results exist, and the results
    // are compared only if there are some. The return value is true in any case, the answer is in
    // code.
    code = GetParts().empty() ? EMPTY : !HasResults() ? NOT_CALCULATED : AreResultsUpToDate() ? CALCULATED : OUT_OF_DATE;
    return true;
}

bool AnalysisModel_i::GetCombinationStatus(int& code) {
    const bool isChanged = HasResults() && areCombinationsChanged(GetFolder(), digestOfCombinations(*this));
    // The first that applies wins: outdated kinds hide a mere change since the calculation, and
    // MODIFIED needs results to differ from.
    code = !GetCombinationCount() ? NOT_DEFINED : !GetOutdatedCombinationKinds().empty() ? OUT_OF_DATE : isChanged ? MODIFIED : DEFINED;
    return true;
}
bool AnalysisModel_i::GetAttributeStatus(int& code) {
    code = GetParts().empty() ? EMPTY : HasResults() && areSettingsChanged(GetFolder(), data->Read()) ? MODIFIED : UP_TO_DATE;
    return true;
}

bool AnalysisModel_i::GetPartsStatus(int& code) {
    const std::vector<StatusEntry_s> entries = PartsStatus();
    // PartsStatus puts changed and later parts into one list, so equal counts mean that none has
    // changed. With 3 later parts, 3 entries give NOT_INCLUDED, 4 give OUT_OF_DATE.
    const bool isOnlyLeftOut = !entries.empty() && entries.size() == GetLaterParts().size();
    code = isOnlyLeftOut ? NOT_INCLUDED : worstOf(entries, !GetParts().empty());
    return true;
}

bool AnalysisModel_i::GetLoadsStatus(int& code) {
    code = worstOrNotIncluded(LoadsStatus(), !GetLoads().empty());
    return true;
}

bool AnalysisModel_i::GetLoadGroupsStatus(int& code) {
    code = worstOrNotIncluded(LoadGroupsStatus(), !loadGroupsOf(*this).empty());
    return true;
}

std::vector<StatusEntry_s> AnalysisModel_i::PartsStatus() {
    // Without results there is nothing to compare with. GetPartsStatus then answers UP_TO_DATE, or
    // EMPTY for a model without parts.
    if (!HasResults()) return {};
    std::vector<StatusEntry_s> all = changedParts(GetFolder(), data->Read(), data->Frame());
    for (const int part : GetLaterParts()) all.push_back({part, NOT_INCLUDED, 0});
    return all;
}

std::vector<StatusEntry_s> AnalysisModel_i::LoadsStatus() {
    if (!HasResults()) return {};
    std::vector<StatusEntry_s> all = changedLoads(GetFolder(), data->Read());
    // A load that has changed and is lost as well keeps its first entry, so no load is added twice
    // and the change prevails.
    for (const LostLoad_s& load : GetLostLoads())
        if (!std::ranges::count(all, load.id, &StatusEntry_s::id)) all.push_back({load.id, NOT_INCLUDED, 0});
    return all;
}

std::vector<StatusEntry_s> AnalysisModel_i::LoadGroupsStatus() {
    if (!HasResults()) return {};
    std::vector<StatusEntry_s> all = changedLoadGroups(GetFolder(), loadGroupsOf(*this));
    // As with loads, only groups not yet listed are added; if uncombined ones are all there is,
    // GetLoadGroupsStatus gives NOT_INCLUDED.
    for (const vamLoadGroup_c& group : GetUncombinedGroups())
        if (!std::ranges::count(all, group.id, &StatusEntry_s::id)) all.push_back({group.id, NOT_INCLUDED, 0});
    return all;
}

}  // namespace analysis
