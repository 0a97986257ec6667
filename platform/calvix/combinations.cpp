// Load groups and their combinations.

#include <algorithm>
#include <cmath>
#include <fstream>
#include <functional>
#include <nlohmann/json.hpp>
#include <set>

#include "calvix/state.h"
#include "corpa/records/load.h"
#include "fundora/log.h"

using nlohmann::json;

std::string CombinationKindText(int kind) {
    constexpr const char* texts[] = {"",         "LG",       "ULS",      "SLS_RC",   "SLS_QP",    "",         "",         "SLS",
                                     "",         "ULS_NL",   "ULS_EL",   "SLS_D",    "ACC",       "SLS_NL",   "ULS_UL",   "ACC_UL",
                                     "LFPSS",    "LFPSSWS",  "LFSS",     "LFSSWS",   "LFPCS",     "LFPCSWS",  "LFCS",     "LFCSWS",
                                     "LFPS",     "LFPSWS",   "LFNPS",    "LFNPSWS",  "ACITBL1 ",  "ACITBL2 ", "ACITBL3 ", "ACITBL4 ",
                                     "ACITBL5 ", "ACITBL6 ", "ACITBL7 ", "ACITBL8 ", "EARTHQUAKE"};
    return kind < 0 || kind >= static_cast<int>(std::size(texts)) ? "" : texts[kind];
}

// A combination
// ------------------------------------------------------------------------------------------------------------------------------------

bool LoadCombination_c::IsValid() const {
    return !name.empty() && std::ranges::any_of(entries, [](const CombinationEntry_s& e) { return e.a != 0 || e.b != 0 || e.c != 0; });
}

bool LoadCombination_c::GetFactors(int group, double& a, double& b, double& c) const {
    const auto found = std::ranges::find(entries, group, &CombinationEntry_s::group);
    if (found == entries.end()) return false;
    a = found->a, b = found->b, c = found->c;
    return true;
}

bool LoadCombination_c::SetFactors(int group, double a, double b, double c) {
    if (group <= 0) return false;
    const auto found = std::ranges::find(entries, group, &CombinationEntry_s::group);
    (found == entries.end() ? entries.emplace_back() : *found) = {group, a, b, c};
    return true;
}

bool LoadCombination_c::HasSameFactors(const LoadCombination_c& other) const {
    const auto sorted = [](const LoadCombination_c& from) {
        std::vector<CombinationEntry_s> all = from.entries;
        std::erase_if(all, [](const CombinationEntry_s& e) { return e.a == 0 && e.b == 0 && e.c == 0; });
        std::ranges::sort(all, {}, &CombinationEntry_s::group);
        return all;
    };
    return kind == other.kind && sorted(*this) == sorted(other);
}

namespace analysis {

std::unique_ptr<LoadCombination_c> Analysis_i::NewLoadCombination() { return std::make_unique<LoadCombination_c>(); }

// Load groups: those of the loads in the model
// ---------------------------------------------------------------------------------------------------------

bool AnalysisModel_i::BeginLoadGroups() {
    std::set<int> groups;
    for (const int id : GetLoads())
        if (const auto* load = db().Get<db_load_s>(id); load && db().Get<db_loadgroup_s>(load->loadGroup)) groups.insert(load->loadGroup);
    data->walked.assign(groups.begin(), groups.end());
    data->cursor = 0;
    return true;
}
int AnalysisModel_i::NextLoadGroup(vamLoadGroup_c& group) {
    if (data->cursor >= data->walked.size()) return 0;
    group.id = data->walked[data->cursor++];
    const auto* record = db().Get<db_loadgroup_s>(group.id);
    group.name = record ? record->name : "";
    return group.id;
}
void AnalysisModel_i::EndLoadGroups() { data->walked.clear(); }

bool AnalysisModel_i::GetLoadGroup(int id, LoadGroup_s& group) {
    const auto* record = db().Get<db_loadgroup_s>(id);
    if (record) group = {record->kind, record->direction, record->compatible, record->name, record->incompatible};
    return record;
}
int AnalysisModel_i::GetCurrentLoadGroup() { return data->Read().currentLoadGroup; }
bool AnalysisModel_i::SetCurrentLoadGroup(int id) {
    if (id && !db().Get<db_loadgroup_s>(id)) return false;
    if (id != GetCurrentLoadGroup()) data->Write().currentLoadGroup = id;
    return true;
}

// The combinations of the model
// -------------------------------------------------------------------------------------------------------------------------

namespace {

std::map<int, int> rowsOf(int model) {  // number → record
    std::map<int, int> rows;
    for (const int id : db().Referrers(model, DB_LOAD_COMBINATION))
        if (const auto* row = db().Get<db_load_combination_s>(id)) rows[row->number] = id;
    return rows;
}

LoadCombination_c read(const db_load_combination_s& row) {
    LoadCombination_c combination;
    combination.id = row.number, combination.kind = row.kind, combination.name = row.name, combination.entries = row.entries;
    return combination;
}

bool write(int model, const LoadCombination_c& combination, int number, int record) {
    db_load_combination_s row;
    row.id = record;
    row.analysisModel = model;
    row.number = number, row.kind = combination.kind, row.name = combination.name, row.entries = combination.entries;
    return record ? db().Update(row) : db().Insert(row) != 0;
}

}  // namespace

bool AnalysisModel_i::BeginCombinations() {
    data->walked.clear();
    for (const auto& [number, record] : rowsOf(GetId())) data->walked.push_back(number);
    data->cursor = 0;
    return true;
}
int AnalysisModel_i::NextCombination(LoadCombination_c& combination) {
    while (data->cursor < data->walked.size())
        if (GetCombination(data->walked[data->cursor++], combination)) return combination.id;
    return 0;
}
void AnalysisModel_i::EndCombinations() { data->walked.clear(); }

bool AnalysisModel_i::GetCombination(int id, LoadCombination_c& combination) {
    const std::map<int, int> rows = rowsOf(GetId());
    const auto found = rows.find(id);
    if (found == rows.end()) return false;
    combination = read(*db().Get<db_load_combination_s>(found->second));
    return true;
}
bool AnalysisModel_i::InsertCombination(const LoadCombination_c& combination, int id) {
    return id > 0 && GetId() && !rowsOf(GetId()).contains(id) && write(GetId(), combination, id, 0);
}
bool AnalysisModel_i::ReplaceCombination(const LoadCombination_c& combination) {
    const std::map<int, int> rows = rowsOf(GetId());
    const auto found = rows.find(combination.id);
    return found != rows.end() && write(GetId(), combination, combination.id, found->second);
}
bool AnalysisModel_i::DeleteCombination(int id) {
    const std::map<int, int> rows = rowsOf(GetId());
    const auto found = rows.find(id);
    return found != rows.end() && db().Erase(found->second);
}
bool AnalysisModel_i::HasEqualCombination(const LoadCombination_c& combination) {
    for (const auto& [number, record] : rowsOf(GetId()))
        if (read(*db().Get<db_load_combination_s>(record)).HasSameFactors(combination)) return true;
    return false;
}
int AnalysisModel_i::GetCurrentCombination() { return data->Read().currentCombination; }
bool AnalysisModel_i::SetCurrentCombination(int id) {
    if (id && !rowsOf(GetId()).contains(id)) return false;
    if (id != GetCurrentCombination()) data->Write().currentCombination = id;
    return true;
}
bool AnalysisModel_i::BeginCombinationEditing() { return GetId(); }
int AnalysisModel_i::GetCombinationCount() { return static_cast<int>(rowsOf(GetId()).size()); }
bool AnalysisModel_i::MayRunWithoutCombinations() { return true; }  // each load group is calculated by itself

// Generating
// ------------------------------------------------------------------------------------------------------------------------------------------

namespace {

enum Nature_e { PERMANENT, VARIABLE, ACCIDENTAL, SEISMIC };

Nature_e natureOf(int type) {
    constexpr int permanent[] = {1002, 1003, 1015, 1021, 1025, 2002, 3002, 5000, 6001, 7001, 8001, 9001, 9101};
    constexpr int seismic[] = {1019, 5001, 6006, 6007, 7006, 8010, 9011, 9105};
    if (std::ranges::count(permanent, type)) return PERMANENT;
    if (std::ranges::count(seismic, type)) return SEISMIC;
    return type == 1018 || type == 7007 ? ACCIDENTAL : VARIABLE;
}

struct Group_s {
    int id;
    Nature_e nature;
    const vamCombinationFactor_t* factor;
};
struct Action_s {  // groups that act together
    std::vector<Group_s> groups;
    bool bothWays = false;
    std::set<int> excludes;  // incompatibility numbers
    Nature_e nature;
};

class Generator_c {
public:
    static constexpr size_t most = 5000;
    using Factor_t = std::function<double(const vamCombinationFactor_t&)>;

    Generator_c(int kind, std::vector<Action_s> actions) : kind(kind), all(std::move(actions)) {}

    // Permanent loads, and every set of variable actions that may act at once, each in both directions; `leader`: index of one of them.
    void Add(const std::vector<Factor_t>& permanents, const Action_s* leader, const Factor_t& leading, const Factor_t& others) {
        std::vector<const Action_s*> chosen;
        if (leader) chosen.push_back(leader);
        std::vector<const Action_s*> rest;
        for (const Action_s& action : all)
            if (&action != leader && action.nature == VARIABLE) rest.push_back(&action);
        Choose(rest, 0, chosen, [&] {
            const unsigned ways = 1u << std::ranges::count_if(chosen, &Action_s::bothWays);
            for (const Factor_t& permanent : permanents)
                for (unsigned way = 0; way < ways; ++way) {
                    LoadCombination_c combination;
                    for (const Action_s& action : all)
                        if (action.nature == PERMANENT)
                            for (const Group_s& g : action.groups) combination.SetFactors(g.id, permanent(*g.factor), 0, 0);
                    unsigned bit = 0;
                    for (const Action_s* action : chosen) {
                        const double sign = action->bothWays && way >> bit++ & 1u ? -1 : 1;
                        for (const Group_s& g : action->groups)
                            if (const double f = (action == leader ? leading : others)(*g.factor); f != 0)
                                combination.SetFactors(g.id, sign * f, 0, 0);
                    }
                    Keep(std::move(combination));
                }
        });
    }
    void Keep(LoadCombination_c combination) {
        combination.kind = kind;
        std::erase_if(combination.entries, [](const CombinationEntry_s& e) { return e.a == 0; });
        std::ranges::sort(combination.entries, {}, &CombinationEntry_s::group);
        std::vector<std::pair<int, double>> key;
        for (const CombinationEntry_s& e : combination.entries) key.emplace_back(e.group, e.a);
        if (key.empty() || made.size() > most || !known.insert(key).second) return;
        made.push_back(std::move(combination));
    }
    const std::vector<Action_s>& Actions() const { return all; }
    std::vector<LoadCombination_c> made;

private:
    // Of actions that exclude each other only one at a time; the others always.
    template <class Use>
    void Choose(const std::vector<const Action_s*>& rest, size_t i, std::vector<const Action_s*>& chosen, const Use& use) {
        if (made.size() > most) return;
        if (i == rest.size()) return use();
        const Action_s& action = *rest[i];
        const auto excluded = [&action](const Action_s* other) {
            return std::ranges::any_of(action.excludes, [other](int number) { return other->excludes.contains(number); });
        };
        const bool possible = std::ranges::none_of(chosen, excluded);
        if (possible) {
            chosen.push_back(&action);
            Choose(rest, i + 1, chosen, use);
            chosen.pop_back();
        }
        if (!possible || std::ranges::any_of(rest.begin() + static_cast<std::ptrdiff_t>(i) + 1, rest.end(), excluded))
            Choose(rest, i + 1, chosen, use);
    }
    int kind;
    std::vector<Action_s> all;
    std::set<std::vector<std::pair<int, double>>> known;
};

}  // namespace

bool AnalysisModel_i::GenerateCombinations(const vamCombinationGenerationParameters_t& parameters,
                                           std::span<const vamCombinationFactor_t> factors, int lastId) {
    std::vector<Action_s> actions;
    std::map<int, size_t> together;  // compatibility number → action
    BeginLoadGroups();
    for (vamLoadGroup_c walked; NextLoadGroup(walked);) {
        LoadGroup_s group;
        GetLoadGroup(walked.id, group);
        const auto factor = std::ranges::find(factors, group.type, &vamCombinationFactor_t::type);
        if (factor == factors.end()) continue;  // of another code, or undefined
        const Nature_e nature = natureOf(group.type);
        const auto known = nature == PERMANENT ? together.end() : together.find(group.compatible);
        if (known == together.end()) {
            if (group.compatible > 0 && nature != PERMANENT) together[group.compatible] = actions.size();
            actions.push_back({{}, false, {}, nature});
        }
        Action_s& action = known == together.end() ? actions.back() : actions[known->second];
        action.groups.push_back({walked.id, nature, &*factor});
        action.bothWays |= group.direction == 4;
        if (group.incompatible > 0) action.excludes.insert(group.incompatible);
    }
    EndLoadGroups();

    using F = vamCombinationFactor_t;
    Generator_c generator(parameters.kind, std::move(actions));
    const double reliability = parameters.reliability > 0 ? parameters.reliability : 1;
    const auto isEurocode = [](const F& f) { return f.type >= 1000 && f.type < 2000; };
    const Generator_c::Factor_t most = [=](const F&f) { return reliability * f.maxULS; }, least = [](const F&f) { return f.minULS; };
    // Accompanying actions: reduced, or by the smaller factor that other codes give for them
    const Generator_c::Factor_t companion = [=](const F& f) {
        if (isEurocode(f)) return reliability * f.maxULS * f.psi[0];
        return f.middleULS != 0 ? f.middleULS : f.minULS != 0 ? f.minULS : f.maxULS * f.psi[0];
    };
    const Generator_c::Factor_t service = [](const F&f) { return f.maxSLS; }, one = [](const F&) { return 1.0; };
    const auto psi = [](int i) -> Generator_c::Factor_t { return [i](const F& f) { return f.psi[i]; }; };
    const auto eachLeads = [&](const std::vector<Generator_c::Factor_t>& permanents, const Generator_c::Factor_t& leading,
                               const Generator_c::Factor_t& others) {
        bool any = false;
        for (const Action_s& action : generator.Actions())
            if (action.nature == VARIABLE) generator.Add(permanents, &action, leading, others), any = true;
        if (!any) generator.Add(permanents, nullptr, leading, others);
    };
    const auto withOneOf = [&](Nature_e nature) {  // an accident or an earthquake
        for (const Action_s& event : generator.Actions()) {
            if (event.nature != nature) continue;
            const bool seismic = nature == SEISMIC;
            const auto factor = [](const F& f) { return f.maxULS != 0 ? f.maxULS : 1.0; };
            if (seismic)
                generator.Add({one}, &event, factor, psi(2));
            else
                generator.Add({one}, &event, factor, psi(1));
        }
    };
    switch (parameters.kind) {
        case COMBINATION_LG:
            for (const Action_s& action : generator.Actions())
                for (const Group_s& group : action.groups) {
                    LoadCombination_c alone;
                    alone.SetFactors(group.id, 1, 0, 0);
                    generator.Keep(std::move(alone));
                }
            break;
        case COMBINATION_SLS_RC: eachLeads({service}, one, psi(0)); break;
        case COMBINATION_SLS_QP: generator.Add({service}, nullptr, one, psi(2)); break;
        case COMBINATION_SLS:
        case COMBINATION_SLS_D:
        case COMBINATION_SLS_NL: eachLeads({service}, service, [](const F& f) { return f.maxSLS * f.psi[0]; }); break;
        case COMBINATION_ACC:
        case COMBINATION_ACC_UL: withOneOf(ACCIDENTAL); break;
        case COMBINATION_EARTHQUAKE: withOneOf(SEISMIC); break;
        default:
            if (parameters.formula == 2) {  // without a leading action the permanent ones count in full
                const auto full = std::ranges::find(factors, 1025, &F::type);
                const double unreduced = full == factors.end() ? 0 : full->maxULS;
                generator.Add({[=](const F& f) { return reliability * std::max(f.maxULS, unreduced); }, least}, nullptr, companion,
                              companion);
            }
            eachLeads({most, least}, most, companion);
    }

    const std::string text = CombinationKindText(parameters.kind);
    const bool complete = generator.made.size() <= Generator_c::most;
    if (!complete) {
        generator.made.resize(Generator_c::most);
        logPrintf(2, "Warning: more than %zu load combinations of kind %s; the others were left out\n", Generator_c::most, text.c_str());
    }
    std::vector<LoadCombination_c> present;
    for (const auto& [number, record] : rowsOf(GetId())) present.push_back(read(*db().Get<db_load_combination_s>(record)));
    int number = 0;
    for (LoadCombination_c& combination : generator.made) {
        if (std::ranges::any_of(present, [&](const LoadCombination_c& known) { return known.HasSameFactors(combination); })) continue;
        combination.name = text + std::to_string(++number);
        write(GetId(), combination, ++lastId, 0);
    }
    return complete;
}

// Files: groups by name, so that another model can take them
// ------------------------------------------------------------------------------------------------

bool AnalysisModel_i::SaveCombinations(const std::string& path) {
    json list = json::array();
    BeginCombinations();
    for (LoadCombination_c c; NextCombination(c);) {
        json groups = json::array();
        for (const CombinationEntry_s& e : c.entries)
            if (const auto* group = db().Get<db_loadgroup_s>(e.group))
                groups.push_back({{"group", group->name}, {"factors", {e.a, e.b, e.c}}});
        list.push_back({{"id", c.id}, {"kind", c.kind}, {"name", c.name}, {"groups", groups}});
    }
    EndCombinations();
    std::ofstream file(path);
    file << json{{"combinations", list}}.dump(1) << '\n';
    return file.good();
}

bool AnalysisModel_i::LoadCombinations(const std::string& path) {  // in place of those that are there
    std::vector<std::pair<int, LoadCombination_c>> loaded;
    try {
        std::map<std::string, int> groups;
        for (const int id : db().Ids(DB_LOADGROUP))
            if (const auto* group = db().Get<db_loadgroup_s>(id)) groups[group->name] = id;
        const json file = json::parse(std::ifstream(path));
        for (const json& row : file.at("combinations")) {
            LoadCombination_c c;
            c.kind = row.at("kind"), c.name = row.at("name");
            for (const json& entry : row.at("groups")) {
                const json& f = entry.at("factors");
                if (const auto group = groups.find(entry.at("group")); group != groups.end())
                    c.SetFactors(group->second, f.at(0), f.at(1), f.at(2));
            }
            loaded.emplace_back(row.at("id").get<int>(), std::move(c));
        }
    } catch (const json::exception& error) {
        logPrintf(2, "Error: load combinations %s: %s\n", path.c_str(), error.what());
        return false;
    }
    for (const auto& [number, record] : rowsOf(GetId())) db().Erase(record);
    for (const auto& [id, combination] : loaded) InsertCombination(combination, id);
    return true;
}

}  // namespace analysis
