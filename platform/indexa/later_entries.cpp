/*
 * Brings into a shared model's own catalogs the entries that the catalogs of all models have
 * gained, comparing the files as lines of text. The constructor loads the list of entries already
 * seen, Take compares one pair of catalogs and adds what is neither here nor seen, and the
 * destructor writes the list back. Without a ModelSharing folder the list has no path and Take
 * does nothing.
 */
#include <algorithm>
#include <sstream>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "indexa/catalog_file.h"
#include "indexa/loading.h"
#include "indexa/state.h"

namespace catalogs {

namespace {

// Kind and name, with which each line begins. A grade of bars has a line for each size and usage.
std::string entryOf(const std::string& line) {
    size_t end = line.find(',');
    // For a bar the cut is at the third comma, so the key takes in two more members than the
    // grade. Otherwise the sizes of one grade would overwrite each other in linesIn.
    for (int more = line.starts_with(R"({"grade":)") ? 2 : 0; more > 0 && end != std::string::npos; --more) end = line.find(',', end + 1);
    return line.substr(0, end);
}

std::map<std::string, std::string> linesIn(const std::string& text) {  // by entry
    std::map<std::string, std::string> lines;
    std::istringstream all(text);
    for (std::string line; std::getline(all, line);) {
        // The carriage return has to go first, as it stands after the comma.
        if (line.ends_with('\r')) line.pop_back();
        if (line.ends_with(',')) line.pop_back();
        if (line.starts_with("{\"") && !line.starts_with(R"({"format")") && !line.starts_with(R"({"rule")")) lines[entryOf(line)] = line;
    }
    return lines;
}

bool addLines(const std::string& path, std::string text, const std::vector<std::string>& lines) {
    constexpr std::string_view end = "\n]}\n";
    if (!text.ends_with(end)) return false;  // damaged: its reader tells
    text.resize(text.size() - end.size());
    for (const std::string& line : lines) text += ",\n" + line;
    return SaveCatalogFile(path, text + std::string(end));
}

std::string nameIn(const std::string& line) {
    const Json_t entry = Json_t::parse(line, nullptr, false);
    if (!entry.is_object() || entry.empty() || !entry.begin()->is_string()) return {};
    const std::string name = *entry.begin();
    const auto size = entry.find("size");
    return entry.contains("grade") && size != entry.end() && size->is_string() ? size->get<std::string>() + ' ' + name : name;
}

}  // namespace

LaterEntries_c::LaterEntries_c(const std::string& modelFolder) {
    const std::string sharing = tool_create_full_filename(modelFolder, "ModelSharing");
    if (modelFolder.empty() || !tool_exist_directory(sharing)) return;
    list = tool_create_full_filename(sharing, "catalogs.txt");
    std::istringstream lines(tools::LoadFile(list).value_or(""));
    for (std::string entry; std::getline(lines, entry);) seen.insert(entry);
}

void LaterEntries_c::Take(const std::string& own, const std::string& ofAllModels,
                          const std::function<bool(const std::string& path)>& read) {
    if (list.empty()) return;
    const std::string text = tools::LoadFile(own).value_or("");
    const auto there = linesIn(tools::LoadFile(ofAllModels).value_or("")), here = linesIn(text);
    const auto isHere = [&here](const auto& entry) { return here.contains(entry.first); };
    // Of 10 entries there, 4 here are too few (8 < 10) and 5 are enough. Leaving here marks
    // nothing as seen, nor does a failure further down, so the next opening tries again.
    if (std::ranges::count_if(there, isHere) * 2 < std::ssize(there)) return;  // those of the other units
    std::vector<std::string> later;
    for (const auto& [entry, line] : there)
        if (!here.contains(entry) && !seen.contains(entry)) later.push_back(line);
    if (!later.empty()) {
        if (!read(ofAllModels) || IsDamaged(ofAllModels)) return;
        std::set<std::string> added;
        std::ranges::transform(later, std::inserter(added, added.end()), nameIn);
        // The profile catalog has a function of its own for this; the others get the lines
        // appended to their text.
        if (!(own.ends_with("profdb.bin") ? TakeProfiles(own, ofAllModels, added) : addLines(own, text, later))) return;
        names.merge(added);
    }
    // Entries that are here already are marked too, so that one deleted from the model later
    // doesn't come back.
    for (const auto& [entry, line] : there) haveChanged |= seen.insert(entry).second;
}

LaterEntries_c::~LaterEntries_c() {
    if (!haveChanged) return;
    std::string text;
    for (const std::string& entry : seen) text += entry + "\n";
    tools::SaveFile(list, text);
}

}  // namespace catalogs
