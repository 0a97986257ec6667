/*
 * Converts the priority and connectivity rules of analysis models between three forms: the
 * dialog's records with fixed text fields, the library's structures, and blocks of text in
 * .adrules files. Reading splits each line into a key and a value and stores the value in the rule
 * begun by the latest type line; appending writes blocks that the reader accepts. Separately, the
 * last stored rules are held in memory for the whole program, with a flag that tells whether they
 * count as stored.
 */
#include "analysis/dialogs/model_rules.h"

#include <cstdlib>

#include "dialogs/attributes/attribute_files.h"
#include "fundora/file.h"
#include "fundora/text.h"

namespace {

constexpr char extension[] = ".adrules";
// The numbers are written to files after the word type, so changing them would make existing files
// read differently.
enum Block_e { NONE, PRIORITY, CONNECTIVITY };

adPriorityRules_t priorities;
adConnectivityRules_t connectivity;
bool isStored = false;

// Base 0 lets the prefix decide: 0x10 gives 16, 010 gives 8 and 10 gives 10. Text without a
// leading number gives 0.
int integer(const std::string& text) { return static_cast<int>(std::strtol(text.c_str(), nullptr, 0)); }  // also 0x10 and 010

template <class Rule, class... Members>
void set(Rule& rule, std::string_view wanted, const std::string& value, std::pair<const char*, Members>... members) {
    // Tried for every key in turn; the one that matches picks the conversion from the type of its
    // member. An unknown key matches nothing and is passed over. A real number that can't be read
    // becomes 0.
    const auto take = [&](const char* key, auto member) {
        if (wanted != key) return;
        auto& target = rule.*member;
        using Target_t = std::remove_reference_t<decltype(target)>;
        if constexpr (std::is_same_v<Target_t, int>)
            target = integer(value);
        else if constexpr (std::is_same_v<Target_t, double>)
            target = tools::ReadNumber(value).value_or(0);
        else
            tools::CopyUtf8(target, value);
    };
    (take(members.first, members.second), ...);
}
// Makes the key in the file from the member's name. The reader lowers the keys it finds, so these
// members must have names in lower case.
#define KEY(record, name) std::pair(#name, &record::name)

}  // namespace

std::vector<ConnectivityRule_s> adRulesForLibrary(const adConnectivityRules_t& rules) {
    std::vector<ConnectivityRule_s> result;
    // Filled by position; the order must follow the members of ConnectivityRule_s.
    for (const auto& r : rules) result.push_back({r.group1, r.group2, r.status, r.magneticdistance, r.linkage1, r.linkage2});
    return result;
}
adConnectivityRules_t adRulesFromLibrary(const std::vector<ConnectivityRule_s>& rules) {
    adConnectivityRules_t result;
    for (const ConnectivityRule_s& r : rules) {
        // The rule is added first and filled in place, so the reference must not be used after the
        // next emplace_back.
        adConnectivityRule_t& rule = result.emplace_back();
        tools::CopyUtf8(rule.group1, r.group1);
        tools::CopyUtf8(rule.group2, r.group2);
        rule.status = r.status;
        rule.magneticdistance = r.distance;
        rule.linkage1 = r.linkage1;
        rule.linkage2 = r.linkage2;
    }
    return result;
}
std::vector<PriorityRule_s> adPrioritiesForLibrary(const adPriorityRules_t& rules) {
    std::vector<PriorityRule_s> result;
    for (const auto& r : rules) result.push_back({r.group, r.priority, r.keepaxis, r.mergedistance, r.exactconnectivity});
    return result;
}
adPriorityRules_t adPrioritiesFromLibrary(const std::vector<PriorityRule_s>& rules) {
    adPriorityRules_t result;
    for (const PriorityRule_s& r : rules) {
        adPriorityRule_t& rule = result.emplace_back();
        tools::CopyUtf8(rule.group, r.group);
        rule.priority = r.priority;
        rule.keepaxis = r.keepAxis;
        rule.mergedistance = r.mergeDistance;
        rule.exactconnectivity = r.exactConnectivity;
    }
    return result;
}

// Fills the caller's lists, which are cleared only once a file has been found. An empty name is
// never looked up.
bool adReadModelRulesFile(const std::string& set_, adPriorityRules_t& priorityRules, adConnectivityRules_t& connectivityRules) {
    const std::string path = set_.empty() ? std::string() : diaFindAttributeFile(extension, set_.c_str());
    if (path.empty()) return false;
    priorityRules.clear();
    connectivityRules.clear();
    int block = NONE;
    for (std::string line : tool_read_lines(path)) {
        // Tabs become blanks so that one search finds the end of the key. A line "Priority", tab,
        // "3" gives the key priority and the value 3.
        for (char& c : line)
            if (c == '\t') c = ' ';
        line = tools::Trimmed(line);
        const size_t blank = line.find(' ');
        // Skips comments, empty lines and keys without a value. A rule with an empty group is
        // written as "group " and trimmed to "group", so it is skipped here and the group keeps
        // its empty default.
        if (line.starts_with('!') || blank == line.npos) continue;
        const std::string key = tools::AsciiLower(line.substr(0, blank)), value(tools::Trimmed(line.substr(blank)));
        if (key == "type") {
            // Each type line begins a new rule, which is why back() below always has one to fill.
            // After another number, such as 3, lines are ignored until the next type; so are those
            // before the first type, which may be the dialog's own fields.
            block = integer(value);
            if (block == PRIORITY) priorityRules.emplace_back();
            if (block == CONNECTIVITY) connectivityRules.emplace_back();
        } else if (block == PRIORITY) {
            using Rule_t = adPriorityRule_t;
            set(priorityRules.back(), key, value, KEY(Rule_t, group), KEY(Rule_t, priority), KEY(Rule_t, keepaxis),
                KEY(Rule_t, mergedistance), KEY(Rule_t, exactconnectivity));
        } else if (block == CONNECTIVITY) {
            using Rule_t = adConnectivityRule_t;
            set(connectivityRules.back(), key, value, KEY(Rule_t, group1), KEY(Rule_t, group2), KEY(Rule_t, status),
                KEY(Rule_t, magneticdistance), KEY(Rule_t, linkage1), KEY(Rule_t, linkage2));
        }
    }
    return true;
}

// Opens the file for appending, so what it already holds stays in front. Each rule becomes a block
// of its own that starts with its type.
bool adAppendModelRules(const std::string& set, const adPriorityRules_t& priorityRules, const adConnectivityRules_t& connectivityRules) {
    const std::string path = set.empty() ? std::string() : diaFindAttributeFile(extension, set.c_str());
    ToolFile_c* file = path.empty() ? nullptr : tool_fopen(path, "a");
    if (!file) return false;
    std::string text;
    for (const adPriorityRule_t& r : priorityRules)
        text += tools::FormatText("type %d\ngroup %s\npriority %d\nkeepaxis %d\nmergedistance %.8f\nexactconnectivity %d\n\n", PRIORITY,
                                  r.group, r.priority, r.keepaxis, r.mergedistance, r.exactconnectivity);
    for (const adConnectivityRule_t& r : connectivityRules)
        text += tools::FormatText("type %d\ngroup1 %s\ngroup2 %s\nstatus %d\nmagneticdistance %.8f\nlinkage1 %d\nlinkage2 %d\n\n",
                                  CONNECTIVITY, r.group1, r.group2, r.status, r.magneticdistance, r.linkage1, r.linkage2);
    const bool isWritten = tool_fwrite(text, file);
    // Closing comes first in the condition so that the file is closed even when writing failed;
    // success needs both.
    return tool_fclose(&file) && isWritten;
}

bool adRulesStored() { return isStored; }
// Changes the flag only; the stored lists stay as they are.
void adSetRulesStored(bool on) { isStored = on; }
// Takes the lists by value and moves them in, replacing the earlier ones and setting the flag.
void adStoreRules(adPriorityRules_t priorityRules, adConnectivityRules_t connectivityRules) {
    isStored = true;
    priorities = std::move(priorityRules);
    connectivity = std::move(connectivityRules);
}
const adPriorityRules_t& adGetStoredPriorityRules() { return priorities; }
const adConnectivityRules_t& adGetStoredConnectivityRules() { return connectivity; }
