// Load groups and their combinations.

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>
#include <utility>

#include "calvix/changes.h"
#include "calvix/generation.h"
#include "calvix/state.h"
#include "corpa/records/load.h"
#include "fundora/file.h"
#include "fundora/json.h"
#include "fundora/log.h"

using nlohmann::json;

// The number of a kind is the index into the table, so 9 gives "ULS_NL". Numbers outside it, and
// the gaps within it, give an empty text, by which LoadCombinations refuses a kind. The texts also
// begin the names that GenerateCombinations makes and decide IsOfServiceability, so moving or
// renaming an entry changes more than what is displayed.
std::string CombinationKindText(int kind) {
    constexpr const char* texts[] = {"",         "LG",       "ULS",      "SLS_RC",   "SLS_QP",    "",         "",         "SLS",
                                     "",         "ULS_NL",   "ULS_EL",   "SLS_D",    "ACC",       "SLS_NL",   "ULS_UL",   "ACC_UL",
                                     "LFPSS",    "LFPSSWS",  "LFSS",     "LFSSWS",   "LFPCS",     "LFPCSWS",  "LFCS",     "LFCSWS",
                                     "LFPS",     "LFPSWS",   "LFNPS",    "LFNPSWS",  "ACITBL1 ",  "ACITBL2 ", "ACITBL3 ", "ACITBL4 ",
                                     "ACITBL5 ", "ACITBL6 ", "ACITBL7 ", "ACITBL8 ", "EARTHQUAKE"};
    return kind < 0 || kind >= static_cast<int>(std::size(texts)) ? "" : texts[kind];
}

// Goes by the prefix of the text, so ACC, LG and kinds without a text are no serviceability.
// GetUncombinedGroups uses the answer as an index of 0 or 1.
bool IsOfServiceability(int kind) { return CombinationKindText(kind).starts_with("SLS"); }

// A combination
// ------------------------------------------------------------------------------------------------------------------------------------

bool LoadCombination_c::IsValid() const {
    // A combination needs a name and at least one entry whose product is not zero; one without
    // entries is not valid.
    return !name.empty() && std::ranges::any_of(entries, [](const CombinationEntry_s& e) { return e.Product() != 0; });
}

bool LoadCombination_c::SetFactors(int group, double a, double b, double c) {
    if (group <= 0) return false;
    // An entry the group already has is overwritten, so a second call for the same group replaces
    // its factors and does not add to them.
    const auto found = std::ranges::find(entries, group, &CombinationEntry_s::group);
    (found == entries.end() ? entries.emplace_back() : *found) = {group, a, b, c};
    return true;
}

std::vector<std::pair<int, long>> LoadCombination_c::Products() const {
    // The form in which combinations are compared. Products are rounded to whole millionths, so
    // that small floating-point differences do not make two combinations unequal: 1.35 becomes
    // 1350000. What rounds to zero is left out, as if the group were not in the combination.
    std::vector<std::pair<int, long>> all;
    for (const CombinationEntry_s& entry : entries)
        if (const long product = std::lround(entry.Product() * 1e6)) all.emplace_back(entry.group, product);
    // Ordered by group, so that the order in which entries were added does not count in a
    // comparison.
    std::ranges::sort(all);
    return all;
}

bool LoadCombination_c::HasSameFactors(const LoadCombination_c& other) const {
    return kind == other.kind && Products() == other.Products();
}

namespace analysis {

// Load groups: those of the loads in the model, those of what lies on whole slabs, and that of the weight of its parts
// ---------------------------------------------------------------------------------------------------------

bool AnalysisModel_i::BeginLoadGroups() {
    // The set keeps each group once and in rising order of identifier. Groups whose record no
    // longer exists are not taken in.
    std::set<int> groups;
    for (const int id : GetLoads())
        if (const auto* load = db().Get<db_load_s>(id); load && db().Get<db_loadgroup_s>(load->loadGroup)) groups.insert(load->loadGroup);
    const auto hasWeight = [](int part) {
        const auto* record = db().Get<db_analysis_part_s>(part);
        return record && record->selfWeight;
    };
    const Ids_t parts = db().Referrers(GetId(), DB_ANALYSIS_PART);
    for (const int id : parts)
        if (const auto* part = db().Get<db_analysis_part_s>(id); part && part->analysisType != ANALYSIS_IGNORED)
            for (const auto& [group, pressure] : part->loadGeneration)
                if (pressure != 0 && db().Get<db_loadgroup_s>(group)) groups.insert(group);
    // WeightGroup returns 0 where there is no group for dead load, and then the weight adds no
    // group to the walk.
    if (std::ranges::any_of(parts, hasWeight))
        if (const int group = data->WeightGroup()) groups.insert(group);
    // The walk over combinations uses the same list and cursor. One walk has to be finished before
    // the other begins, which is why groupsOf and combinationsOf first copy what they walk over.
    data->walked.assign(groups.begin(), groups.end());
    data->cursor = 0;
    return true;
}
int AnalysisModel_i::NextLoadGroup(vamLoadGroup_c& group) {
    // Returns 0 at the end and then leaves the caller's group as it was.
    if (data->cursor >= data->walked.size()) return 0;
    group.id = data->walked[data->cursor++];
    const auto* record = db().Get<db_loadgroup_s>(group.id);
    group.name = record ? record->name : "";
    return group.id;
}
void AnalysisModel_i::EndLoadGroups() { data->walked.clear(); }

bool AnalysisModel_i::GetLoadGroup(int id, LoadGroup_s& group) {
    const auto* record = db().Get<db_loadgroup_s>(id);
    // An unknown identifier leaves the caller's group untouched and returns false.
    if (record) group = {record->kind, record->direction, record->compatible, record->name, record->incompatible};
    return record;
}
// A group chosen with SetCurrentLoadGroup outranks the stored one. Choosing 0 does so too, because
// the optional then holds a value.
int AnalysisModel_i::GetCurrentLoadGroup() { return data->shownLoadGroup.value_or(data->Read().currentLoadGroup); }
bool AnalysisModel_i::SetCurrentLoadGroup(int id) {
    if (id && !db().Get<db_loadgroup_s>(id)) return false;
    data->shownLoadGroup = id;
    return true;
}

// The combinations of the model
// -------------------------------------------------------------------------------------------------------------------------

namespace {

// Models of before kept one factor in place of the product of three.
CombinationEntry_s asProduct(const CombinationEntry_s& e) { return e.a != 0 && e.b == 0 && e.c == 0 ? e.FromOne(e.group, e.a) : e; }

// The id of the result is the number within the model, not the identifier of the database record.
// Only the map from Combinations() leads from one to the other.
LoadCombination_c read(const db_load_combination_s& row) {
    LoadCombination_c combination;
    combination.id = row.number;
    combination.kind = row.kind;
    combination.name = row.name;
    combination.source = row.source;
    for (const CombinationEntry_s& entry : row.entries) combination.entries.push_back(asProduct(entry));
    return combination;
}

}  // namespace

const std::map<int, int>& AnalysisModel_i::Data_s::Combinations() {
    // Maps the number of a combination to its record and is rebuilt once the database has another
    // revision. The callers that read a row through this map without testing for null rely on
    // that. Being a map, it also gives the walks their rising order of numbers.
    if (combinationsRevision != db().Revision()) {
        combinations.clear();
        for (const int id : db().Referrers(Read().id, DB_LOAD_COMBINATION))
            if (const auto* row = db().Get<db_load_combination_s>(id)) combinations[row->number] = id;
        combinationsRevision = db().Revision();
    }
    return combinations;
}

// Best that which most combinations count, else one that has loads: a new load in another group takes the weight out of no combination.
int AnalysisModel_i::Data_s::WeightGroup() {
    // Builds the candidates in order of preference: first the groups that loads of this model use,
    // then all groups of the database. Duplicates do no harm, as only the first of the best is
    // taken.
    Ids_t groups;
    for (const int id : Read().loads)
        if (const auto* load = db().Get<db_load_s>(id)) groups.push_back(load->loadGroup);
    std::ranges::sort(groups);
    const Ids_t all = db().Ids(DB_LOADGROUP);
    groups.insert(groups.end(), all.begin(), all.end());
    std::erase_if(groups, [](int id) {
        const auto* group = db().Get<db_loadgroup_s>(id);
        return !group || !isDeadLoadType(group->kind);
    });
    if (groups.empty()) return 0;
    std::map<int, int> counted;
    // Counts in how many combinations each group has a factor that is not zero.
    for (const auto& [number, id] : Combinations())
        for (const auto& [group, factor] : read(*db().Get<db_load_combination_s>(id)).Products()) ++counted[group];
    // Of several that count alike the oldest: it may have nothing but the weight, and would leave the combinations with it.
    if (!counted.empty()) std::ranges::sort(groups);
    // max_element returns the first of several equals, so the order of the candidates settles a
    // tie. With dead load groups 3 and 7 and loads only in 7, no combinations give 7, as it comes
    // first. If two combinations count both groups, the list has been sorted and 3 is taken.
    return *std::ranges::max_element(groups, {}, [&counted](int group) { return counted[group]; });
}

bool AnalysisModel_i::Data_s::StoreCombination(const LoadCombination_c& combination, int number) {
    const auto known = Combinations().find(number);
    db_load_combination_s row;
    // An identifier of 0 marks a new row. The row takes its number from the parameter, not from
    // the id of the combination.
    row.id = known == combinations.end() ? 0 : known->second;
    row.analysisModel = record.id;
    row.number = number;
    row.kind = combination.kind;
    row.name = combination.name;
    row.entries = combination.entries;
    row.source = combination.source;
    // Update gives true or false, so the product is the identifier of the record on success and 0
    // on failure, as a failed Insert also has to give.
    const int stored = row.id ? db().Update(row) * row.id : db().Insert(row);
    if (stored) combinations[number] = stored;
    combinationsRevision = db().Revision();  // nothing else has changed
    return stored;
}

bool AnalysisModel_i::Data_s::EraseCombination(int number) {
    const auto known = Combinations().find(number);
    // The row goes from the database first. If that fails, the map still has the combination and
    // agrees with the database.
    if (known == combinations.end() || !db().Erase(known->second)) return false;
    combinations.erase(known);
    // The map was changed by hand to match, so taking over the new revision spares a rebuild.
    combinationsRevision = db().Revision();
    return true;
}

bool AnalysisModel_i::BeginCombinations() {
    data->walked.clear();
    // Record identifiers are kept, not numbers, in rising order of the numbers.
    for (const auto& [number, record] : data->Combinations()) data->walked.push_back(record);
    data->cursor = 0;
    return true;
}
int AnalysisModel_i::NextCombination(LoadCombination_c& combination) {
    // Rows that were deleted since BeginCombinations are passed over and do not end the walk.
    while (data->cursor < data->walked.size())
        if (const auto* row = db().Get<db_load_combination_s>(data->walked[data->cursor++])) return (combination = read(*row)).id;
    return 0;
}
void AnalysisModel_i::EndCombinations() { data->walked.clear(); }

bool AnalysisModel_i::GetCombination(int id, LoadCombination_c& combination) {
    const auto found = data->Combinations().find(id);
    if (found == data->combinations.end()) return false;
    combination = read(*db().Get<db_load_combination_s>(found->second));
    return true;
}
bool AnalysisModel_i::InsertCombination(const LoadCombination_c& combination, int id) {
    // The number has to be positive and not yet used, because StoreCombination would update a
    // known number in place. ReplaceCombination asks for the opposite.
    return id > 0 && GetId() && !data->Combinations().contains(id) && data->StoreCombination(combination, id);
}
bool AnalysisModel_i::ReplaceCombination(const LoadCombination_c& combination) {
    return data->Combinations().contains(combination.id) && data->StoreCombination(combination, combination.id);
}
bool AnalysisModel_i::DeleteCombination(int id) { return data->EraseCombination(id); }
bool AnalysisModel_i::HasEqualCombination(const LoadCombination_c& combination) {
    // Compares kind and products only; name, number and source may differ.
    return std::ranges::any_of(data->Combinations(), [&](const auto& row) {
        return read(*db().Get<db_load_combination_s>(row.second)).HasSameFactors(combination);
    });
}
int AnalysisModel_i::GetCurrentCombination() { return data->shownCombination.value_or(data->Read().currentCombination); }
bool AnalysisModel_i::SetCurrentCombination(int id) {
    // Besides the numbers in the model, 0 and allCombinations can be chosen.
    if (id && id != allCombinations && !data->Combinations().contains(id)) return false;
    data->shownCombination = id;
    return true;
}
int AnalysisModel_i::GetCombinationCount() { return static_cast<int>(data->Combinations().size()); }
bool AnalysisModel_i::MayRunWithoutCombinations() { return true; }  // each load group is calculated by itself

// Generating
// ------------------------------------------------------------------------------------------------------------------------------------------

namespace {

std::vector<LoadCombination_c> combinationsOf(AnalysisModel_i& model) {
    // Returns copies, so that callers can store and erase combinations while they go through the
    // list.
    std::vector<LoadCombination_c> all;
    model.BeginCombinations();
    for (LoadCombination_c combination; model.NextCombination(combination);) all.push_back(combination);
    model.EndCombinations();
    return all;
}

std::vector<CombinedGroup_s> groupsOf(AnalysisModel_i& model) {
    std::vector<CombinedGroup_s> groups;
    model.BeginLoadGroups();
    for (vamLoadGroup_c walked; model.NextLoadGroup(walked);) model.GetLoadGroup(walked.id, groups.emplace_back(walked.id).group);
    model.EndLoadGroups();
    return groups;
}

using Products_t = std::vector<std::pair<int, long>>;
// Being a set, it merges combinations with the same products and puts them in the order that
// std::ranges::includes needs in stillHold.
std::set<Products_t> productsOf(const std::vector<LoadCombination_c>& combinations) {
    std::set<Products_t> all;
    for (const LoadCombination_c& combination : combinations) all.insert(combination.Products());
    return all;
}

// The same only for sets that count the same load groups by the same factors, also on the machines of others who share the model
std::string sourceOf(const std::vector<LoadCombination_c>& generated) {
    // Products are ordered by local identifiers, which can differ from one database to the next.
    // Terms are therefore written with the GUID of the group, as in GUID*1350000, and sorted as
    // text, first within a row and then the rows. Each group must still have its record, as Find
    // is not tested for null.
    std::set<std::set<std::string>> rows;
    for (const Products_t& products : productsOf(generated)) {
        std::set<std::string> row;
        for (const auto& [group, product] : products) row.insert(db().Find(group)->guid.Text() + '*' + std::to_string(product));
        rows.insert(std::move(row));
    }
    std::string text;
    for (const std::set<std::string>& row : rows) {
        for (const std::string& term : row) text += term + ' ';
        text += '\n';
    }
    return digestOf(text);
}

// What would be generated today
class Generator_c {
public:
    explicit Generator_c(AnalysisModel_i& model) : groups(groupsOf(model)) {
        // Factors and parameters come from a callback, by the code for load modelling. Where it
        // fails, isReady stays false, and the callers then judge nothing by what Make would give.
        isReady = call(state().callbacks.combinationFactors, model.GetLoadModellingCode(), factors, parameters);
    }
    bool IsReady() const { return isReady; }
    const std::vector<CombinedGroup_s>& Groups() const { return groups; }
    std::optional<std::vector<LoadCombination_c>> Make(int kind) { return Make(kind, groups); }  // nullopt: too many
    bool Counts(int kind, const CombinedGroup_s& group) {                                        // where it acts alone
        // Makes the combinations of this kind as if the model had no other group. The group counts
        // if one of them keeps a product that is not zero.
        const std::optional<std::vector<LoadCombination_c>> made = isReady ? Make(kind, {group}) : std::nullopt;
        return made && std::ranges::any_of(*made, [](const LoadCombination_c& one) { return !one.Products().empty(); });
    }

private:
    std::optional<std::vector<LoadCombination_c>> Make(int kind, const std::vector<CombinedGroup_s>& of) {
        std::vector<LoadCombination_c> made;
        // Only the kind changes from call to call; the other parameters stay as the callback gave
        // them.
        parameters.kind = kind;
        return makeCombinations(parameters, factors, of, made) ? std::optional(std::move(made)) : std::nullopt;
    }
    std::vector<CombinedGroup_s> groups;
    std::vector<vamCombinationFactor_t> factors;
    vamCombinationGenerationParameters_t parameters;
    bool isReady = false;
};

}  // namespace

std::vector<UncombinedGroup_s> AnalysisModel_i::GetUncombinedGroups() {
    constexpr int seismicMass = 5002;
    // Indexed by IsOfServiceability: 0 for the ultimate limit state, which here also takes kinds
    // such as ACC, and 1 for serviceability.
    struct Set_s {
        int limitState;
        std::set<int> kinds, groups;
    } sets[]{{COMBINATION_ULS, {}, {}}, {COMBINATION_SLS, {}, {}}};
    std::set<int> combined;
    for (const LoadCombination_c& combination : combinationsOf(*this)) {
        if (combination.kind == COMBINATION_LG) continue;
        Set_s& set = sets[IsOfServiceability(combination.kind)];
        set.kinds.insert(combination.kind);
        for (const auto& [group, product] : combination.Products()) {
            set.groups.insert(group);
            combined.insert(group);
        }
    }
    std::vector<UncombinedGroup_s> left;
    // While no combination counts a group, there is nothing to compare with, and no group is
    // reported.
    if (combined.empty()) return left;
    Generator_c generator(*this);
    for (const CombinedGroup_s& group : generator.Groups()) {
        if (group.group.type == seismicMass) continue;
        // A group that no combination counts is reported once, without a limit state. The others
        // are tested for each limit state below.
        if (!combined.contains(group.id)) {
            left.push_back({{group.id, group.group.name}});
            continue;
        }
        // A group is missing from a limit state only if a kind that the model has there would
        // count it. With ULS and SLS_QP present, a group found only in ULS is reported for
        // serviceability if SLS_QP counts it when alone. A limit state without combinations has no
        // kinds and reports nothing.
        for (const Set_s& set : sets)  // wind counts in no quasi-permanent combination, and an accident in none of serviceability
            if (!set.groups.contains(group.id) && std::ranges::any_of(set.kinds, [&](int kind) { return generator.Counts(kind, group); }))
                left.push_back({{group.id, group.group.name}, set.limitState});
    }
    return left;
}

std::vector<LoadCombination_c> AnalysisModel_i::GetIncompleteCombinations() {
    std::set<int> permanent;
    for (const CombinedGroup_s& group : groupsOf(*this))
        if (isDeadLoadType(group.group.type)) permanent.insert(group.id);
    std::vector<LoadCombination_c> incomplete = combinationsOf(*this);
    // Left are combinations, not generated, that count some of the permanent groups but not all of
    // them. With permanent groups 1 and 2, one that counts only group 1 stays in the list; one
    // that counts both, or neither, is dropped.
    std::erase_if(incomplete, [&permanent](const LoadCombination_c& combination) {
        const Products_t products = combination.Products();
        const auto counted = std::ranges::count_if(products, [&](const auto& one) { return permanent.contains(one.first); });
        return combination.IsGenerated() || combination.kind == COMBINATION_LG || !counted || counted == std::ssize(permanent);
    });
    return incomplete;
}

// Where a load group has lost its last load, as when that went to another one, combinations that were made with it still count all others.
static bool stillHold(AnalysisModel_i& model, int kind, const std::vector<LoadCombination_c>& wanted) {
    // Takes the groups now without loads out of the present combinations of this kind and looks
    // whether all wanted ones are among the rest. If group 3 lost its loads, a combination of
    // groups 1, 2 and 3 is compared as one of 1 and 2.
    std::set<int> used;
    for (const CombinedGroup_s& group : groupsOf(model)) used.insert(group.id);
    // The record of the group must still exist. The products of a deleted group stay in, so
    // combinations that count it do not match.
    const auto isEmpty = [&used](const auto& one) { return !used.contains(one.first) && db().Get<db_loadgroup_s>(one.first); };
    std::set<Products_t> left;
    bool isAnyEmpty = false;
    for (const LoadCombination_c& combination : combinationsOf(model)) {
        if (combination.kind != kind) continue;
        Products_t products = combination.Products();
        isAnyEmpty |= std::erase_if(products, isEmpty) > 0;
        left.insert(std::move(products));
    }
    // Without an emptied group the answer is false, since the change then has another cause.
    // Combinations beyond the wanted ones do not matter.
    return isAnyEmpty && std::ranges::includes(left, productsOf(wanted));
}

std::vector<int> AnalysisModel_i::GetOutdatedCombinationKinds() {
    // The sources are gathered as a set for each kind, so that combinations left from different
    // runs show up as more than one source.
    std::map<int, std::set<std::string>> sources;
    for (const LoadCombination_c& combination : combinationsOf(*this))
        if (combination.IsGenerated()) sources[combination.kind].insert(combination.source);
    std::vector<int> outdated;
    if (sources.empty()) return outdated;
    Generator_c generator(*this);
    // Without factors nothing can be compared, and no kind is called out of date.
    if (!generator.IsReady()) return outdated;
    for (const auto& [kind, known] : sources) {
        const std::optional<std::vector<LoadCombination_c>> made = generator.Make(kind);
        // A kind is up to date if its only source equals the digest of what would be made today,
        // or if stillHold accepts it. A kind that would now give too many combinations counts as
        // out of date.
        if (!made || (known != std::set{sourceOf(*made)} && !stillHold(*this, kind, *made))) outdated.push_back(kind);
    }
    return outdated;
}

std::vector<LoadCombination_c> AnalysisModel_i::GetUnexplainedCombinations() {
    std::vector<LoadCombination_c> unexplained = combinationsOf(*this);
    // Only combinations without a source are looked at; one with any source is already explained.
    std::erase_if(unexplained, [](const LoadCombination_c& combination) { return !combination.source.empty(); });
    if (unexplained.empty()) return unexplained;
    Generator_c generator(*this);
    if (!generator.IsReady()) return {};
    std::map<int, std::set<Products_t>> today;
    // Each kind is generated once, however many combinations ask for it. Too many gives an empty
    // set, and then those of that kind all stay unexplained.
    for (const LoadCombination_c& combination : unexplained)
        if (!today.contains(combination.kind))
            today[combination.kind] = productsOf(generator.Make(combination.kind).value_or(std::vector<LoadCombination_c>()));
    std::erase_if(unexplained, [&today](const LoadCombination_c& one) { return today[one.kind].contains(one.Products()); });
    return unexplained;
}

bool AnalysisModel_i::GenerateCombinations(const vamCombinationGenerationParameters_t& parameters,
                                           std::span<const vamCombinationFactor_t> factors, int lastId) {
    // Everything is made before the model is touched, so that exceeding the limit leaves the
    // present combinations as they are.
    std::vector<LoadCombination_c> made;
    const std::string text = CombinationKindText(parameters.kind);
    if (!makeCombinations(parameters, factors, groupsOf(*this), made)) {
        logPrintf(2, "Error: more than %zu load combinations of kind %s; none was made\n", mostCombinations, text.c_str());
        return false;
    }
    const std::string source = sourceOf(made);
    const std::set<Products_t> wanted = productsOf(made);
    std::set<Products_t> known;
    std::set<std::string> names;
    std::vector<int> freed;  // numbers of those that are replaced
    for (LoadCombination_c& present : combinationsOf(*this)) {
        const bool isOfKind = present.kind == parameters.kind, isWanted = isOfKind && wanted.contains(present.Products());
        // Generated combinations of this kind that are no longer wanted are erased, and their
        // numbers are kept for new ones. Their names are not recorded either, so these become free
        // as well.
        if (isOfKind && present.IsGenerated() && !isWanted) {
            data->EraseCombination(present.id);
            freed.push_back(present.id);
            continue;
        }
        // A wanted combination stays, with its number and name, and takes the new source, also if
        // it had none. One marked as made by hand keeps its mark. The exchange returns the old
        // source, so a row is written only if that differs.
        if (isWanted && present.source != LoadCombination_c::byHand && std::exchange(present.source, source) != source)
            data->StoreCombination(present, present.id);
        if (isOfKind) known.insert(present.Products());
        names.insert(present.name);
    }
    auto nextFreed = freed.begin();
    for (LoadCombination_c& combination : made) {
        // Skips what the model already has in this kind, and also repeats within the new ones.
        if (!known.insert(combination.Products()).second) continue;
        // Freed numbers are used first, then those after lastId. With 3 and 5 freed and lastId 9,
        // three new combinations get 3, 5 and 10. lastId must not be below the highest number in
        // use, since StoreCombination would overwrite the combination there.
        combination.id = nextFreed == freed.end() ? ++lastId : *nextFreed++;
        combination.source = source;
        // Names are unique across all kinds. If "ULS7" is taken, number 7 is called "ULS8" or the
        // next free name, and keeps its number 7.
        for (int number = combination.id; !names.insert(combination.name = text + std::to_string(number)).second; ++number) {
        }
        data->StoreCombination(combination, combination.id);
    }
    return true;
}

// Files: groups by name, so that another model can take them
// ------------------------------------------------------------------------------------------------

bool AnalysisModel_i::SaveCombinations(const std::string& path) {
    json list = json::array();
    BeginCombinations();
    for (LoadCombination_c c; NextCombination(c);) {
        json groups = json::array();
        // An entry whose group no longer has a record is left out of the file, as it has no name
        // to be found by.
        for (const CombinationEntry_s& e : c.entries)
            if (const auto* group = db().Get<db_loadgroup_s>(e.group))
                groups.push_back({{"group", group->name}, {"id", e.group}, {"factors", {e.a, e.b, e.c}}});
        list.push_back({{"id", c.id}, {"kind", c.kind}, {"name", c.name}, {"groups", groups}, {"source", c.source}});
    }
    EndCombinations();
    return tools::SaveFile(path, json{{"combinations", list}}.dump(1) + '\n');
}

bool AnalysisModel_i::LoadCombinations(const std::string& path) {  // in place of those that are there; a file with a fault changes nothing
    std::map<int, LoadCombination_c> loaded;
    try {
        // Leads from name to identifier. Where groups share a name, emplace keeps the first one.
        std::map<std::string, int> groups;
        for (const int id : db().Ids(DB_LOADGROUP))
            if (const auto* group = db().Get<db_loadgroup_s>(id)) groups.emplace(group->name, id);
        const json file = tools::ReadJson(path);
        for (const json& row : file.at("combinations")) {
            LoadCombination_c c;
            c.id = row.at("id");
            c.kind = row.at("kind");
            c.name = row.at("name");
            c.source = row.value("source", std::string());  // those of another model count as out of date until they are generated there
            if (CombinationKindText(c.kind).empty()) throw std::runtime_error("combination \"" + c.name + "\" has no kind");
            for (const json& entry : row.at("groups")) {
                const json& f = entry.at("factors");
                const std::string name = entry.at("group");
                const auto* own = db().Get<db_loadgroup_s>(entry.value("id", 0));  // of this model, also when two have the same name
                // If the identifier in the file belongs to a group of the same name here, that
                // group is taken, and it also stands for the name in later entries. Otherwise the
                // name alone decides.
                const auto group = own && own->name == name ? groups.insert_or_assign(name, own->id).first : groups.find(name);
                if (group == groups.end()) throw std::runtime_error("this model has no load group \"" + name + '"');
                const CombinationEntry_s e = asProduct({group->second, f.at(0), f.at(1), f.at(2)});
                // A group that is listed twice in one combination keeps the factors of its last
                // entry.
                c.SetFactors(e.group, e.a, e.b, e.c);
            }
            // Numbers must be positive and occur once in the file, as they become the numbers in
            // the model.
            if (c.id < 1 || !loaded.emplace(c.id, c).second)
                throw std::runtime_error("identifier " + std::to_string(c.id) + " is no new one");
        }
        if (loaded.size() > mostCombinations) throw std::runtime_error("too many combinations");
    } catch (const std::exception& error) {
        logPrintf(2, "Error: load combinations %s: %s\n", path.c_str(), error.what());
        return false;
    }
    // Goes through a copy, because EraseCombination removes entries from the map itself. This
    // point is reached only after the whole file has been read and checked.
    for (const auto& [number, record] : std::map(data->Combinations())) data->EraseCombination(number);
    for (const auto& [id, combination] : loaded) data->StoreCombination(combination, id);
    return true;
}

}  // namespace analysis
