#include "tables/memora.h"

#include <map>

namespace dbv {
namespace {

constexpr int nothingToDo = -1001;

struct State_s {
    std::map<std::string, std::unique_ptr<Journal_i>, std::less<>> journals{};  // by database
    std::string current = "Model";
};

State_s& state() {
    static State_s& all = *new State_s;  // journals are never deleted at the end of the process, when what they belong to may be gone
    return all;
}

Journal_i* currentJournal() { return state().journals[state().current].get(); }

}  // namespace

void AttachJournal(std::string_view database, std::unique_ptr<Journal_i> journal) {
    state().journals[std::string(database)] = std::move(journal);
}

void DetachJournal(std::string_view database) {
    const auto found = state().journals.find(database);
    if (found == state().journals.end()) return;
    if (state().current == database) state().current = "Model";  // a closed drawing has nothing to undo
    state().journals.erase(found);
}

std::string GetVirtualDatabase() { return state().current; }

std::string SetVirtualDatabase(std::string_view database) {
    if (database == state().current || (database != "Model" && !state().journals.contains(database))) return {};
    return std::exchange(state().current, std::string(database));
}

}  // namespace dbv

int dbv_undo(int direction) {
    dbv::Journal_i* journal = dbv::currentJournal();
    return journal ? journal->Step(direction) : dbv::nothingToDo;
}

int dbv_getloginfo(int direction, int, int, dbv::LogInfo_s& out) {
    dbv::Journal_i* journal = dbv::currentJournal();
    out = journal ? journal->Info(direction) : dbv::LogInfo_s();
    return out.count > 0 ? 0 : dbv::nothingToDo;
}

bool dbv_maystep(int direction, std::string_view besides) {
    dbv::Journal_i* journal = dbv::currentJournal();
    return !journal || journal->MayStep(direction, besides);
}

int dbv_savepoint() {
    dbv::Journal_i* journal = dbv::currentJournal();
    return journal ? journal->Savepoint() : 1;
}

int dbv_clearlogtosavepoint(int savepoint) {
    if (dbv::Journal_i* journal = dbv::currentJournal()) journal->ClearTo(savepoint);
    return 0;
}

int dbv_deletesavepoint(int savepoint) {
    if (dbv::Journal_i* journal = dbv::currentJournal()) journal->Release(savepoint);
    return 0;
}

bool dbv_createdatabase(std::string_view name) { return dbv::state().journals.try_emplace(std::string(name)).second; }

// ---- GUIDs

static constexpr std::string_view guidForm = "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";

std::string dbv_guidtostring(std::span<const std::byte, 16> guid) {
    std::string text(guidForm);
    size_t digit = 0;
    for (char& c : text)
        if (c == 'x') {
            c = "0123456789ABCDEF"[std::to_integer<int>(guid[digit / 2]) >> (digit % 2 ? 0 : 4) & 15];
            digit++;
        }
    return text;
}
