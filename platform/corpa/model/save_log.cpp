/*
 * Keeps a text log beside the model and reads it back to tell who made a change. Commits pass
 * through noteDeletions, which gathers for each model what has vanished; appendSaveLog writes the
 * save and then empties that collection. userOfChangeAt takes the saves from savesOf, which parses
 * the log again only when it has changed. The writer and the parser share one layout, time, tab,
 * user, so they must be changed together.
 */
#include "corpa/model/save_log.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <map>
#include <set>
#include <sstream>
#include <tuple>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/model/packets.h"
#include "corpa/model/state.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/as.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"

namespace model {

namespace {

struct Save_s {
    int64_t moment = 0;
    std::string user;
};

struct Deletions_s {  // since the last save
    // Ids of objects that no save has seen; deleting them isn't worth a line.
    std::set<int> made;
    std::map<int, std::pair<std::string, std::string>> deleted;  // by whom, and what; not what was made since then, or is back again
};

std::string nameOf(const store::Object_s& object) {  // empty: the log doesn't tell it
    if (object.father) return {};                    // the pieces of a connection come and go with its changes
    if (const auto* part = store::As<db_part_s>(object.record.get())) return part->name + ' ' + part->profile;
    const auto* joint = store::As<db_joint_c_tag>(object.record.get());
    return joint ? "connection " + std::to_string(joint->joint_no) : "";
}

std::string takeDeletions() {  // a line for each user
    std::map<std::string, std::map<std::string, int>> counts;
    // The exchange leaves both collections empty, so the next save starts afresh and nothing is
    // reported twice.
    for (const auto& [id, entry] : std::exchange(perModel<Deletions_s>(), {}).deleted) ++counts[entry.first][entry.second];
    std::string lines;
    for (const auto& [user, kinds] : counts) {
        lines += "\tDeleted by " + user + ':';
        // The separator is a blank once and a comma afterwards, as in " 3 x connection 11, 1 x
        // connection 12".
        for (const char* separator = " "; const auto& [kind, count] : kinds)
            lines += std::exchange(separator, ", ") + std::to_string(count) + " x " + kind;
        lines += '\n';
    }
    return lines;
}

std::string logOf(const std::string& path) { return path + ".log"; }

int64_t changedAt(const std::string& path) {  // 0: there is no such file
    std::error_code missing;
    const auto written = std::filesystem::last_write_time(path, missing);
    return missing ? 0
                   : std::chrono::duration_cast<std::chrono::seconds>(std::chrono::file_clock::to_sys(written).time_since_epoch()).count();
}

// Holds the log of one path at a time. The reference stays valid, but its content changes when
// another path is asked for.
const std::vector<Save_s>& savesOf(const std::string& path) {  // a list asks for each of its rows
    static std::vector<Save_s> saves;
    static std::tuple<std::string, int64_t, uintmax_t> known;
    std::error_code missing;
    // Times are in whole seconds, so the size tells apart two saves within the same second.
    const std::tuple now(path, changedAt(logOf(path)), std::filesystem::file_size(logOf(path), missing));
    if (known == now) return saves;
    known = now;
    saves.clear();
    std::istringstream lines(missing ? "" : tools::LoadFile(logOf(path)).value_or(""));
    for (std::string line; std::getline(lines, line);) {
        std::tm time{};
        const size_t user = line.find('\t');
        // Lines about deletions begin with a tab and a word where a day is expected, so they are
        // skipped here.
        if (user == line.npos || std::sscanf(line.c_str(), "%2d.%2d.%4d %2d:%2d:%2d", &time.tm_mday, &time.tm_mon, &time.tm_year,
                                             &time.tm_hour, &time.tm_min, &time.tm_sec) != 6)
            continue;
        // std::tm counts months from 0 and years from 1900: month 3 becomes 2, year 2000 becomes
        // 100.
        --time.tm_mon;
        time.tm_year -= 1900;
        // Lets mktime find out whether daylight saving time applied.
        time.tm_isdst = -1;
        // The text between the first two tabs. Without a second tab the length is huge, and substr
        // stops at the end of the line.
        saves.push_back({std::mktime(&time), line.substr(user + 1, line.find('\t', user + 1) - user - 1)});
    }
    return saves;
}

}  // namespace

void noteDeletions(std::span<const store::Change_s> changes) {
    auto& [made, deleted] = perModel<Deletions_s>();
    const std::string writer = WriterOfPacket();
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL || (change.type != DB_PART && change.type != DB_JOINT)) continue;
        // An object that comes back, as after an undo, is struck from the deleted ones and not
        // counted as made: the last save had it.
        if (!change.before && !deleted.erase(change.id)) made.insert(change.id);
        // Goes on only for deletions of objects that are older than the last save.
        if (!change.before || change.after || made.contains(change.id)) continue;
        const std::string name = nameOf(*change.before);
        if (!name.empty()) deleted[change.id] = {writer.empty() ? db_get_username() : writer, name};
    }
}

void appendSaveLog(const std::string& path) {
    const State_s& s = state();
    ToolFilePtr log = tool_open(logOf(path), "a");
    // Leaves before takeDeletions empties the collection, so the deletions wait for the next save
    // that can write.
    if (!log) return;
    const std::string time = tools::get_date_time_string(tools::current_time_ms() / 1000);
    tool_fprintf(log.get(), "%s\t%s\t%s\t%s\t%s\n", time.c_str(), db_get_username().c_str(), unx_get_version_text().c_str(),
                 s.revisionCode.c_str(), s.comment.c_str());
    tool_fprintf(log.get(), "%s", takeDeletions().c_str());
    if (!tool_close(log)) printError("Warning: could not write %s.log\n", path.c_str());
}

std::string userOfChangeAt(int64_t moment) {
    const std::string& path = state().path;
    if (!state().open || Model_i::Get()->IsShared()) return {};
    const std::vector<Save_s>& saves = savesOf(path);
    // Saves are appended, so the first that isn't earlier is the one that took the change in: with
    // saves at 100 and 200, a change at 150 belongs to the second.
    const auto next = std::ranges::find_if(saves, [=](const Save_s& save) { return save.moment >= moment; });
    if (next != saves.end()) return next->user;
    // A model file older than the change means that it is still unsaved.
    return changedAt(path) < moment ? db_get_username() : std::string();
}

}  // namespace model
