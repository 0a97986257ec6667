/*
 * Keeps the records that parts and their end points had in a save, once they change after it.
 * noteSaved gets each commit and files the record from before it under the object and the last
 * save; LookAsSaved puts such records in the place of the present ones while a callback runs. The
 * records are read from an extra block of the store at first use, live in the state of the model
 * from then on, and storeSaved writes them back.
 */
#include "corpa/model/as_saved.h"

#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <sstream>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "corpa/model/copied.h"
#include "corpa/model/state.h"
#include "corpa/records/part.h"
#include "corpa/store/body.h"
#include "corpa/store/former_rows.h"

namespace model {

namespace {

constexpr char block[] = "as_saved";  // lines "id save type body"

using Records_t = std::map<std::pair<int, int>, std::shared_ptr<const store::Record_s>>;  // by objects and saves (their last commits)

Records_t readSaved() {
    Records_t records;
    std::istringstream lines(db().Extra(block));
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        int id = 0, save = 0, type = 0;
        std::string body;
        // The body is the rest of the line, blanks included. A line that lacks a word, has another
        // type or can't be read as a body is left out, and the others still count.
        if (!(words >> id >> save >> type) || !std::getline(words >> std::ws, body)) continue;
        const std::shared_ptr<store::Record_s> record = type == DB_PART || type == DB_POINT ? store::MakeRecord(type) : nullptr;
        store::Unknown_t unknown;
        if (!record || !store::ReadBody(body, *record, unknown)) continue;
        record->id = id;
        records.emplace(std::pair(id, save), record);
    }
    return records;
}

struct Saved_s {
    Records_t records;
    bool isRead = false, isStored = true;
};

Saved_s& saved() {
    Saved_s& all = perModel<Saved_s>();
    // The flag is set with the first call, so the block is read once for each model; after that
    // the records in memory are what counts.
    if (!std::exchange(all.isRead, true)) all.records = readSaved();
    return all;
}

bool isOther(const store::Record_s& before, const store::Record_s& after) {  // as files tell them
    static constexpr std::string_view others[] = {"number", "assembly", "phase", "lot", "label", "partNumber", "assemblyNumber"};
    return &before != &after && !store::SameBody(before, after, others);
}

void dropOldest(Records_t& records) {
    constexpr size_t most = 20000;
    if (records.size() <= most) return;
    std::vector<int> saves;
    for (const auto& [key, record] : records) saves.push_back(key.second);
    // Cuts between saves, not within one: all records of the save at the limit stay, even if that
    // leaves more than 20000. A save that lost only some of its records would be shown as a
    // mixture of two states.
    const auto first = saves.end() - most;
    std::ranges::nth_element(saves, first);
    std::erase_if(records, [last = *first](const auto& one) { return one.first.second < last; });
}

}  // namespace

void noteSaved(std::span<const store::Change_s> changes) {
    CopiedSave_s last;
    for (const store::Change_s& change : changes) {
        const bool isOfPart = change.type == DB_PART || change.type == DB_POINT;
        if (!isOfPart || change.db != store::DB_MODEL || !change.before || !change.after || change.before->father) continue;
        if (change.before->type != change.after->type || !isOther(*change.before->record, *change.after->record)) continue;
        if (!last.commit) last = lastSave();
        if (!last.commit) return;
        // emplace leaves a record that is there already. So the first change after a save keeps
        // what was saved, and a second one before the next save adds nothing. Ids from firstFree
        // on are passed over.
        if (change.id < last.firstFree && saved().records.emplace(std::pair(change.id, last.commit), change.before->record).second)
            saved().isStored = false;
    }
}

bool LookAsSaved(int part, int commit, const std::function<void(int)>& look) {
    const auto* const now = db().Get<db_part_s>(part);
    if (!now) return false;
    const std::array ids{part, now->start, now->end};
    const Records_t& records = saved().records;
    std::set<int, std::greater<>> saves;
    for (const int id : ids)
        for (auto it = records.lower_bound({id, commit}); it != records.end() && it->first.first == id; ++it)
            saves.insert(it->first.second);
    for (const int save : saves) {
        std::vector<store::Object_s> rows;
        for (const int id : ids) {
            // A record under a later save holds for this one, too, as the object didn't change in
            // between. With records under saves 5 and 9, save 7 takes that of 9. If none follows,
            // the object still is as it was then, and its present row stays.
            const auto record = records.lower_bound({id, save});
            const store::Object_s* const row = db().Find(id);
            if (record == records.end() || record->first.first != id || !row) continue;
            rows.push_back(*row);
            rows.back().record = record->second;
        }
        std::vector<store::Change_s> changes;
        // The changes point into `rows`, so these must be complete first: another push_back could
        // move them.
        for (const store::Object_s& row : rows) changes.push_back({store::DB_MODEL, row.id, row.type, store::Change_s::Updated, &row});
        const store::FormerRows_c former(db(), changes);
        look(save);
    }
    return !saves.empty();
}

void storeSaved() {
    Saved_s& all = saved();
    if (std::exchange(all.isStored, true)) return;
    dropOldest(all.records);
    std::string text;
    for (const auto& [key, record] : all.records) {
        text += std::to_string(key.first) + ' ' + std::to_string(key.second) + ' ' + std::to_string(record->type) + ' ';
        store::WriteBody(*record, text);
        text += '\n';
    }
    db().SetExtra(block, text);
}

}  // namespace model
