#include "tables/memora.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <deque>
#include <map>

#include "tables/lexo.h"

namespace dbv {
namespace {

constexpr int nothingToDo = -1001;
constexpr size_t maxSteps = 1000;

struct Step_s {
    std::string name;
    std::vector<std::unique_ptr<LoggedChange_i>> changes;
};

class OwnLog_c : public Journal_i {  // of a database whose tables live here
public:
    void Add(std::unique_ptr<LoggedChange_i> change) { open.changes.push_back(std::move(change)); }

    void Commit(std::string name) {
        if (open.changes.empty()) return;
        open.name = std::move(name);
        steps.resize(done);  // a new change ends what could be repeated
        steps.push_back(std::exchange(open, {}));
        done++;
        if (steps.size() > maxSteps) DropFirst(1);
    }

    int Step(int direction) override;

    LogInfo_s Info(int direction) override {
        LogInfo_s info;
        const bool isOpen = !open.changes.empty();
        if (direction == 0 ? !isOpen && done == 0 : isOpen || done == steps.size()) return info;
        const Step_s& step = direction == 0 ? (isOpen ? open : steps[done - 1]) : steps[done];
        info.name = step.name;
        info.count = static_cast<int>(step.changes.size());
        for (const auto& change : step.changes) {
            info.ids.push_back(change->row);
            info.types.push_back(change->tableNumber);
        }
        return info;
    }

    int Savepoint() override {
        Commit({});
        savepoints[++lastSavepoint] = dropped + done;
        return lastSavepoint;
    }
    void ClearTo(int savepoint) override {
        const auto found = savepoints.find(savepoint);
        if (found != savepoints.end() && found->second > dropped) DropFirst(std::min(found->second - dropped, steps.size()));
    }
    void Release(int savepoint) override { savepoints.erase(savepoint); }

    void Forget(const void* table) {
        for (Step_s& step : steps) mark(step, table);
        mark(open, table);
        if (CurrentPhase() == FirstTime) DropForgotten();
    }

private:
    static void mark(Step_s& step, const void* table) {  // only marked: one of them may be running
        for (const auto& change : step.changes)
            if (change->table == table) change->table = nullptr;
    }
    void DropForgotten() {
        const auto isForgotten = [](const auto& change) { return !change->table; };
        std::erase_if(open.changes, isForgotten);
        for (size_t i = steps.size(); i-- > 0;) {
            std::erase_if(steps[i].changes, isForgotten);
            if (!steps[i].changes.empty()) continue;
            steps.erase(steps.begin() + static_cast<ptrdiff_t>(i));
            if (i < done) done--;
        }
    }
    void DropFirst(size_t count) {
        steps.erase(steps.begin(), steps.begin() + static_cast<ptrdiff_t>(count));
        dropped += count;
        done -= std::min(done, count);
    }

    std::deque<Step_s> steps;  // the first `done` can be taken back, the others repeated
    size_t done = 0, dropped = 0;
    Step_s open;
    int lastSavepoint = 0;
    std::map<int, size_t> savepoints;  // steps ever made before each
};

struct Database_s {
    std::unique_ptr<Journal_i> journal;
    OwnLog_c own;
    Journal_i& Log() { return journal ? *journal : own; }
};

struct State_s {
    State_s() { databases["Model"]; }

    std::map<std::string, Database_s, std::less<>> databases;
    std::string current = "Model";
    Phase_e phase = FirstTime;
    std::map<int, std::unique_ptr<RowSource_i>> rows;
};

State_s& state() {
    static State_s& all = *new State_s;  // tables that live to the end of the process still sign off
    return all;
}

Database_s& current() { return state().databases.find(state().current)->second; }

int OwnLog_c::Step(int direction) {
    Commit({});
    if (state().phase != FirstTime || (direction == 0 ? done == 0 : done == steps.size())) return nothingToDo;
    const size_t step = direction == 0 ? done - 1 : done;
    state().phase = direction == 0 ? Undoing : Redoing;
    const size_t count = steps[step].changes.size();
    for (size_t i = 0; i < count; i++) {
        LoggedChange_i& change = *steps[step].changes[direction == 0 ? count - 1 - i : i];
        if (change.table) change.Apply(direction == 0);
    }
    state().phase = FirstTime;
    done = direction == 0 ? done - 1 : done + 1;
    DropForgotten();
    return 0;
}

std::string pad(std::string text, const std::string& flags, size_t width) {
    if (text.size() >= width) return text;
    return flags.find('-') == std::string::npos ? text.insert(0, width - text.size(), ' ') : text.append(width - text.size(), ' ');
}

std::string plainText(const Value_t& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const int* number = std::get_if<int>(&value)) return std::to_string(*number);
    char buffer[32];
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, std::get<double>(value)).ptr};
}

// printf's meaning for one value, without handing a foreign format to it and whatever the locale.
std::string formatValue(std::string_view format, const Value_t& value) {
    const size_t start = format.find('%');
    if (start == std::string_view::npos) return plainText(value);
    size_t at = start + 1;
    const auto takeNumber = [&] {
        int number = 0;
        for (; at < format.size() && format[at] >= '0' && format[at] <= '9'; at++) number = std::min(number * 10 + (format[at] - '0'), 60);
        return number;
    };
    std::string flags;
    while (at < format.size() && std::string_view("-+ #0").find(format[at]) != std::string_view::npos) flags += format[at++];
    const auto width = static_cast<size_t>(takeNumber());
    int precision = -1;
    if (at < format.size() && format[at] == '.') at++, precision = takeNumber();
    while (at < format.size() && format[at] == 'l') at++;
    if (at == format.size()) return plainText(value);

    std::string text = plainText(value);
    const char conversion = format[at++];
    if (!std::holds_alternative<std::string>(value)) {
        const double number = std::holds_alternative<int>(value) ? std::get<int>(value) : std::get<double>(value);
        char buffer[512];
        const auto write = [&](std::chars_format form) {
            text.assign(buffer, std::to_chars(buffer, buffer + sizeof buffer, number, form, precision < 0 ? 6 : precision).ptr);
        };
        if (conversion == 'f') write(std::chars_format::fixed);
        if (conversion == 'e') write(std::chars_format::scientific);
        if (conversion == 'g') write(std::chars_format::general);
        if (conversion == 'd' || conversion == 'i')
            text.assign(buffer, std::to_chars(buffer, buffer + sizeof buffer, std::trunc(number), std::chars_format::fixed, 0).ptr);
    } else if (conversion == 's' && precision >= 0) {
        text.resize(std::min(text.size(), static_cast<size_t>(precision)));
    }
    return std::string(format.substr(0, start)) + pad(std::move(text), flags, width) + std::string(format.substr(at));
}

}  // namespace

// ---- Databases and their logs

void AttachJournal(std::string_view database, std::unique_ptr<Journal_i> journal) {
    state().databases[std::string(database)].journal = std::move(journal);
}

void DetachJournal(std::string_view database) {
    const auto found = state().databases.find(database);
    if (found == state().databases.end()) return;
    found->second.journal = nullptr;
    if (state().current == database) state().current = "Model";                             // a closed drawing has nothing to undo
    if (database != "Model" && state().phase == FirstTime) state().databases.erase(found);  // else its log may be at work
}

std::string GetVirtualDatabase() { return state().current; }

std::string SetVirtualDatabase(std::string_view database) {
    if (database == state().current || !state().databases.contains(database)) return {};
    return std::exchange(state().current, std::string(database));
}

void Commit(std::string name) { current().own.Commit(std::move(name)); }

Phase_e CurrentPhase() { return state().phase; }

void LogChange(const std::string& database, std::unique_ptr<LoggedChange_i> change) {
    state().databases[database].own.Add(std::move(change));
}

void ForgetChanges(const void* table) {
    for (auto& [name, database] : state().databases) database.own.Forget(table);
}

// ---- Views of rows

bool RegisterRows(int number, std::unique_ptr<RowSource_i> rows) {
    if (dbd_gettable(number)) return false;
    if (rows)
        state().rows[number] = std::move(rows);
    else
        state().rows.erase(number);
    return true;
}

RowSource_i* GetRows(int number) {
    const auto found = state().rows.find(number);
    return found == state().rows.end() ? nullptr : found->second.get();
}

std::vector<std::string> ColumnTexts(int number, std::string_view column, std::string_view format, std::string_view filterColumn,
                                     std::string_view filterText) {
    std::vector<std::string> texts;
    RowSource_i* rows = GetRows(number);
    for (size_t row = 0; rows && rows->Select(row); row++) {
        if (!filterColumn.empty() && plainText(rows->Get(filterColumn)) != filterText) continue;
        std::string text = formatValue(format, rows->Get(column));
        if (std::ranges::find(texts, text) == texts.end()) texts.push_back(std::move(text));
    }
    return texts;
}

}  // namespace dbv

bool dbv_createdatabase(std::string_view name) { return dbv::state().databases.try_emplace(std::string(name)).second; }

int dbv_undo(int direction) { return dbv::current().Log().Step(direction); }

int dbv_getloginfo(int direction, int, int, dbv::LogInfo_s& out) {
    out = dbv::current().Log().Info(direction);
    return out.count > 0 ? 0 : dbv::nothingToDo;
}

int dbv_savepoint() { return dbv::current().Log().Savepoint(); }

int dbv_clearlogtosavepoint(int savepoint) {
    dbv::current().Log().ClearTo(savepoint);
    return 0;
}

int dbv_deletesavepoint(int savepoint) {
    dbv::current().Log().Release(savepoint);
    return 0;
}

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

bool dbv_parseguidstring(std::string_view text, std::span<std::byte, 16> guid) {
    if (text.size() == guidForm.size() + 2 && text.front() == '{' && text.back() == '}') text = text.substr(1, guidForm.size());
    if (text.size() != guidForm.size()) return false;
    std::array<std::byte, 16> bytes{};
    size_t digit = 0;
    for (size_t i = 0; i < text.size(); i++) {
        if (guidForm[i] == '-') {
            if (text[i] != '-') return false;
            continue;
        }
        int value = 0;
        if (std::from_chars(&text[i], &text[i] + 1, value, 16).ptr != &text[i] + 1) return false;
        bytes[digit / 2] |= static_cast<std::byte>(digit % 2 ? value : value << 4);
        digit++;
    }
    std::ranges::copy(bytes, guid.begin());
    return true;
}
