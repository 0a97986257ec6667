/*
 * Saves a store as an SQLite file with a checksum, loads it again, and exchanges changes with
 * other copies through JSON packets. Derived classes supply the rows and entries, while the
 * sharing state is kept here: baseline names the state that the next packet starts from, changed
 * the entries edited since, and inPacket with nextBaseline a write-out that awaits its commit.
 * Edits go through NoteChange, WriteOut and CommitWriteOut; another copy takes them with ReadIn
 * and arrives at the same baseline. An empty baseline means that the store isn't shared, and then
 * no changes are noted.
 */
#include "ambra/store.h"

#include <tinyxml2.h>

#include <algorithm>
#include <bit>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <nlohmann/json.hpp>
#include <ranges>

#include "ambra/database.h"
#include "ambra/packets.h"
#include "ambra/whole_file.h"
#include "fundora/common.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/json.h"
#include "fundora/misc.h"

namespace environment {
namespace {

using nlohmann::json;

std::string pathOf(std::string_view folder, std::string_view file) { return (std::filesystem::path(folder) / file).string(); }

std::string joinLines(const auto& names) {
    std::string text;
    for (const std::string& name : names) text += name + '\n';
    return text;
}

// Of everything in the file but itself. Files of version 1 have none: whoever has edited one on purpose says PRAGMA user_version = 1
// and deletes the entry.
std::string checksumOf(Database_c& database) {
    uint64_t sum = 0xcbf29ce484222325;
    const auto add = [&](const std::string& bytes) {
        // The length after each piece keeps the borders apart: "ab", "c" adds ab|2c|1, but "a",
        // "bc" adds a|1bc|2.
        for (const unsigned char byte : bytes + '|' + std::to_string(bytes.size())) sum = (sum ^ byte) * 0x100000001b3;
    };
    for (Statement_c tables(database,
                            "SELECT name, format('SELECT * FROM \"%w\"', name) FROM sqlite_schema WHERE type = 'table' ORDER BY name");
         tables.Next();) {
        const std::string table = tables.Text(0);
        add(table);
        for (Statement_c rows(database, tables.Text(1).c_str()); rows.Next();) {
            // Save computes the sum before it inserts this row, so the row must be left out when
            // the sum is checked.
            if (table == "meta" && rows.Text(0) == "checksum") continue;
            // Doubles count by their bits, so no rounding to text can hide or feign a difference.
            // The type is asked before Text, which may convert the value.
            for (int i = 0; i < rows.Columns(); ++i)
                add(rows.Type(i) == SQLITE_FLOAT ? std::to_string(std::bit_cast<uint64_t>(rows.Real(i))) : rows.Text(i));
        }
    }
    return std::to_string(sum);
}

bool isWhole(Database_c& database) {
    const auto answer = [&](const char* sql) {
        Statement_c row(database, sql);
        return row.Next() ? row.Text(0) : std::string();
    };
    if (answer("PRAGMA quick_check(1)") != "ok") return false;
    const std::string written = answer("SELECT value FROM meta WHERE key = 'checksum'");
    // A file without a checksum passes only as version 1; Save writes version 2. Without a meta
    // table the query above can't be prepared, and IsGood makes the answer false.
    return (written.empty() ? answer("PRAGMA user_version") == "1" : written == checksumOf(database)) && database.IsGood();
}

}  // namespace

bool IsWholeFile(const std::string& path) {
    Database_c database(path, SQLITE_OPEN_READONLY);
    return isWhole(database);
}

bool SharedStore_c::Save(std::string_view folder, std::string_view file, bool unsavedChanges, bool systemSave, bool perUser) const {
    if (file.empty()) return false;
    const std::string path = pathOf(folder, file);
    std::error_code ignored;
    // The tables are created anew below, which would fail in a file that already has them.
    std::filesystem::remove(path, ignored);
    bool isWritten = false;
    {
        Database_c database(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
        database.Execute(
            "PRAGMA journal_mode = OFF; PRAGMA synchronous = FULL; PRAGMA user_version = 2; BEGIN;"
            "CREATE TABLE meta(key TEXT PRIMARY KEY, value)");
        Statement_c meta(database, "INSERT INTO meta VALUES(?, ?)");
        meta.Run("saved_by", db_get_username());
        // Bind has no overload for 64-bit integers; a double holds whole seconds exactly.
        meta.Run("saved_at",
                 static_cast<double>(
                     std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch()).count()));
        meta.Run("unsaved_changes", int{unsavedChanges});
        meta.Run("system_save", int{systemSave});
        meta.Run("per_user", int{perUser});
        meta.Run("baseline", baseline);
        meta.Run("passed", joinLines(passed));
        meta.Run("changed", joinLines(changed));
        meta.Run("next_baseline", nextBaseline);
        meta.Run("in_packet", joinLines(inPacket));
        WriteRows(database);
        // This must be the last row written, since the sum covers all the others, those of
        // WriteRows included.
        meta.Run("checksum", checksumOf(database));
        database.Execute("COMMIT");
        isWritten = database.IsGood();
    }
    // With the journal off there is no rollback to rely on, so a failed file is removed. The block
    // above has ended the database object by then.
    if (!isWritten) std::filesystem::remove(path, ignored);
    return isWritten;
}

bool SharedStore_c::LoadFile(std::string_view folder, std::string_view file) {
    const std::string path = pathOf(folder, file);
    std::error_code error;
    if (file.empty() || !std::filesystem::is_regular_file(path, error)) return false;
    Database_c database(path, SQLITE_OPEN_READONLY);
    if (!isWhole(database)) return false;
    // Everything is read into locals first. Until place() runs, each failure returns with the
    // store as it was.
    std::string readBaseline, readNext;
    std::vector<std::string> readPassed;
    std::set<std::string, std::less<>> readChanged, readInPacket;
    const auto readLines = [](std::string_view text, auto& names) {
        std::istringstream lines{std::string(text)};
        // Inserting at the end works for the vector, which keeps its order, and for the sets,
        // where the position is only a hint. Empty text gives no names.
        for (std::string line; std::getline(lines, line);) names.insert(names.end(), line);
    };
    Statement_c meta(database, "SELECT key, value FROM meta");
    while (meta.Next()) {
        const std::string key(meta.Text(0));
        if (key == "baseline") readBaseline = meta.Text(1);
        if (key == "next_baseline") readNext = meta.Text(1);
        if (key == "passed") readLines(meta.Text(1), readPassed);
        if (key == "changed") readLines(meta.Text(1), readChanged);
        if (key == "in_packet") readLines(meta.Text(1), readInPacket);
    }
    const std::function<void()> place = ReadRows(database);
    if (!database.IsGood()) return false;
    place();
    baseline = std::move(readBaseline);
    passed = std::move(readPassed);
    changed = std::move(readChanged);
    nextBaseline = std::move(readNext);
    inPacket = std::move(readInPacket);
    return true;
}

// ---- Sharing. A packet is a JSON text: the baselines that it leads from and to, and the changed entries, null for deleted ones.

static int scopesWithoutNotes = 0;
// A counter and not a flag, so that scopes can nest: with two alive it is 2, and notes resume when
// both have ended. It holds for all stores at once.
WithoutNotes_c::WithoutNotes_c() { ++scopesWithoutNotes; }
WithoutNotes_c::~WithoutNotes_c() { --scopesWithoutNotes; }

void SharedStore_c::NoteChange(std::string_view name) {
    // A set of names is enough, because WriteOut fetches the values: an option edited three times
    // goes out once, with its last value.
    if (!baseline.empty() && scopesWithoutNotes == 0) changed.emplace(name);
}

bool SharedStore_c::StartSharing() {
    // What the store holds now is taken as the common start; an entry goes into a packet only once
    // it is changed after this.
    baseline = mainGUIDCreator::CreateGuid();
    passed.clear();
    nextBaseline.clear();
    changed.clear();
    inPacket.clear();
    return true;
}

bool SharedStore_c::ExcludeFromSharing() {
    baseline.clear();
    passed.clear();
    nextBaseline.clear();
    changed.clear();
    inPacket.clear();
    return true;
}

bool SharedStore_c::Collect(common::SharingItem_s& item) const {
    // The item is filled even when the result is false, and AcceptsPacket and ReadIn use it so.
    // The number is 1 when anything waits to go out, also from a write-out without a commit.
    item = {sharingName, changed.empty() && inPacket.empty() ? 0 : 1, baseline, {}};
    return !baseline.empty();
}

bool SharedStore_c::WriteOut(common::SharingItem_s& item, std::string_view folder, std::string_view file) {
    if (!Collect(item)) return false;
    inPacket.merge(changed);  // also what a write-out that was never committed had taken
    // merge leaves behind the names that inPacket already had: {a} merged with {a, b} gives {a,
    // b}, but a stays in changed.
    changed.clear();
    json entries = json::object();
    for (const std::string& name : inPacket) {
        const std::optional<std::string> entry = GetEntry(name);
        entries[name] = entry ? json(*entry) : json();
    }
    // The baseline itself stays until CommitWriteOut. A repeated write-out thus starts from the
    // same baseline but leads to a new one.
    item.after = nextBaseline = mainGUIDCreator::CreateGuid();
    const json packet = {{"store", sharingName}, {"before", baseline}, {"after", nextBaseline}, {"entries", std::move(entries)}};
    return tools::SaveFile(pathOf(folder, file), packet.dump(1, ' ', false, json::error_handler_t::replace));
}

void SharedStore_c::GoOnTo(const std::string& next) {
    constexpr size_t mostPassed = 50;  // more than any backup lacks
    passed.push_back(baseline);
    // The oldest stands first and goes when there are 51. HasTaken no longer knows a packet that
    // led to a dropped baseline.
    if (passed.size() > mostPassed) passed.erase(passed.begin());
    baseline = next;
}

bool SharedStore_c::CommitWriteOut(common::SharingItem_s& item, bool success) {
    if (baseline.empty() || nextBaseline.empty()) {
        Collect(item);
        return false;
    }
    item = {sharingName, 0, baseline, nextBaseline};
    if (success)
        GoOnTo(nextBaseline);
    else
        changed.merge(inPacket);
    inPacket.clear();
    nextBaseline.clear();
    return true;
}

namespace {

json loadPacket(const std::string& path, const std::string& sharingName, const std::string& baseline) {  // null: not to be read in
    json packet = tools::TryReadJson(path);
    // The test for an object comes first, because value() throws on other kinds of JSON. A missing
    // field reads as null and fails its test.
    if (!packet.is_object() || packet.value("store", json()) != sharingName || !packet.value("before", json()).is_string() ||
        !packet.value("after", json()).is_string() || !packet.value("entries", json()).is_object())
        return {};
    // An empty baseline skips this test; HasTaken and TakeBack pass one in order to look at a
    // packet from any point.
    if (!baseline.empty() && packet["before"] != baseline) return {};  // a packet between is missing
    return packet;
}

}  // namespace

// Makes the same test as ReadIn does at its start, but changes nothing in the store.
bool AcceptsPacket(const SharedStore_c& store, std::string_view folder, std::string_view file) {
    common::SharingItem_s item;
    store.Collect(item);
    return !loadPacket(pathOf(folder, file), item.name, item.before).is_null();
}

bool SharedStore_c::HasTaken(common::SharingItem_s& item, std::string_view packetFolder, std::string_view file) const {
    const json packet = loadPacket(pathOf(packetFolder, file), sharingName, {});
    if (packet.is_null() || baseline.empty()) return false;
    const std::string after = packet["after"];
    item = {sharingName, 0, packet["before"], after};
    return after == baseline || std::ranges::find(passed, after) != passed.end();
}

bool SharedStore_c::TakeBack(std::string_view packetFolder, std::string_view file) {
    const json packet = loadPacket(pathOf(packetFolder, file), sharingName, {});
    if (packet.is_null()) return false;
    // The values stay as they are; only the names are marked. After a packet from A to B, the
    // baseline is A again, and the next write-out sends these entries with their present values.
    for (const auto& [name, entry] : packet["entries"].items()) changed.insert(name);
    baseline = packet["before"];
    passed.clear();
    return true;
}

bool SharedStore_c::ReadIn(common::SharingItem_s& item, std::string_view packetFolder, std::string_view file, std::string_view changeFolder,
                           std::string_view changeFile, const std::function<bool(const std::string& name, ObjectOperation_e)>& onChange) {
    Collect(item);
    const json packet = loadPacket(pathOf(packetFolder, file), sharingName, baseline);
    if (packet.is_null()) return false;

    tinyxml2::XMLDocument list;
    list.InsertEndChild(list.NewDeclaration());
    tinyxml2::XMLElement* root = list.NewElement("Changes");
    root->SetAttribute("store", sharingName.c_str());
    list.InsertEndChild(root);
    for (const auto& [name, entry] : packet["entries"].items()) {
        // An entry that we have changed too wins over theirs. Its name stays in changed or
        // inPacket, so our value still goes out. onChange hears of it only when the values differ,
        // and the change list doesn't show it.
        if (changed.contains(name) || inPacket.contains(name)) {
            if (onChange && GetEntry(name) != (entry.is_string() ? std::optional(entry.get<std::string>()) : std::nullopt))
                onChange(name, Kept);
            continue;
        }
        // Asked before SetEntry, since afterwards an inserted entry can't be told from a changed
        // one.
        const bool existed = GetEntry(name).has_value();
        // Passes over the deletion of an entry that we don't have, and over anything that is
        // neither null nor a string.
        if (entry.is_null() ? !existed : !entry.is_string()) continue;
        if (!SetEntry(name, entry.is_null() ? std::nullopt : std::optional(entry.get<std::string>()))) continue;
        const ObjectOperation_e operation = entry.is_null() ? Deleted : existed ? Changed : Inserted;
        tinyxml2::XMLElement* change = root->InsertNewChildElement("Change");
        change->SetAttribute("name", name.c_str());
        change->SetAttribute("operation", static_cast<int>(operation));
        if (onChange) onChange(name, operation);
    }
    // The baseline moves on even when entries were kept or passed over, so that the next packet in
    // the row fits.
    item.after = packet["after"];
    GoOnTo(item.after);
    std::error_code ignored;
    std::filesystem::create_directories(changeFolder, ignored);
    tinyxml2::XMLPrinter printer;
    list.Print(&printer);
    tools::SaveFile(pathOf(changeFolder, changeFile), printer.CStr());  // only tells: without it the changes hold all the same
    return true;
}

}  // namespace environment
