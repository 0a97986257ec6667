/*
 * Writes what has changed in the model or the library since the baseline into a store file, and
 * loads and checks such files before they are read in. What the changed objects cannot tell goes
 * beside them as lines of text: references to objects that stay behind, deletions, and for the
 * model also lists, dragged points and imports. writePacket names the state that it builds on and
 * the one that it leads to, and loadPacket compares both before it hands out the files. The
 * functions at the end turn the texts back into maps and identifiers; readLists needs the objects
 * to be in the model already.
 */
#include "corpa/model/packet_files.h"

#include <algorithm>
#include <memory>
#include <sstream>
#include <vector>

#include "corpa/model/agreed.h"
#include "corpa/model/baseline.h"
#include "corpa/model/events.h"
#include "corpa/model/library_of_both.h"
#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/shared_marks.h"
#include "corpa/model/state.h"
#include "corpa/model/texts.h"
#include "corpa/records/service_records.h"
#include "fundora/directory.h"

namespace model {

namespace {

constexpr const char *sequences = "sequences", *patternList = "surface_patterns", *pattern = "surface_pattern:";

// Copies the texts as they stand. The list of pattern names goes along with one text for each
// pattern, so that readLists can take over a single pattern by its name. An empty text is left
// out, and textIn reads it as empty again.
void writeLists(store::Store_c& file) {
    std::vector<std::string> keys{sequences, listKey(patternList)};
    for (const std::string& name : listIn(metaText(listKey(patternList)))) keys.push_back(listKey(pattern + name));
    for (const std::string& key : keys)
        if (const std::string text = metaText(key); !text.empty()) file.SetMeta(key, text);
}

// writePacket sets this to "1", and nameLotsByRow leaves a file that has it alone, as its lots are
// listed under "elsewhere" already.
constexpr const char* lotsByRow = "lots_by_row";

// Earlier versions left in each object the identifier that its lot has at the writer's. Lots that all know have the same one here.
void nameLotsByRow(store::Store_c& file) {
    if (!file.Extra(lotsByRow).empty()) return;
    std::string elsewhere = file.Extra("elsewhere");
    std::map<int, int> rows;  // of the packet, by lot
    for (const int id : file.Ids()) {
        const auto* object = recordOf<db_object_s>(file.Find(id));
        if (!object || !object->lot) continue;
        // The first object of a lot decides for the others. If objects 5 and 9 have lot 12, the
        // lot gets one new number, say 40, with one line in "elsewhere", and both objects then
        // name 40. If 12 is no lot here, the number stays 0 and both come without a lot.
        const auto [row, isNew] = rows.try_emplace(object->lot, 0);
        if (const store::Object_s* lot = isNew ? db().Find(object->lot) : nullptr; lot && lot->type == DB_LOT) {
            row->second = file.NextId();
            elsewhere += std::to_string(row->second) + " " + lot->guid.Text() + "\n";
        }
        const std::shared_ptr<store::Record_s> copy = object->Clone();
        dynamic_cast<db_object_s&>(*copy).lot = row->second;
        store::HeaderChange_s header;
        header.modified = file.Find(id)->modified;
        file.Update(*copy);
        file.SetHeader(id, header);
    }
    file.SetExtra("elsewhere", elsewhere);
}

}  // namespace

bool writePacket(const Packet_s& packet, const std::string& folder, const std::string& text, const std::string& next) {
    store::Store_c file;
    const store::Store_c& database = db(packet.database);
    std::string elsewhere;  // objects that the packet only refers to: identifier in it, GUID
    Transfer_s t{database, file, {}, {}, false, {}, {}, {}, {}};
    for (const int lot : db().Ids(DB_LOT)) file.Reserve(lot);  // earlier versions look for it under the identifier that it has here
    // Lots keep their own identifier and anything else gets the next one of the file. The lots are
    // reserved above before the first number is given out, so that the two cannot meet.
    t.number = [&](int id) { return db().Get<db_lot_c_tag>(id) ? id : file.NextId(); };
    // For references to objects that are not among the changed ones. The first database that knows
    // the identifier wins; if none does, the reference becomes 0 and no line is written.
    t.outside = [&](int id) {
        for (const auto number : {store::DB_MODEL, store::DB_LIBRARY, store::DB_DRAWINGS})
            if (const store::Object_s* row = db(number).Find(id)) {
                const int here = t.number(id);
                elsewhere += std::to_string(here) + " " + row->guid.Text() + "\n";
                return here;
            }
        return 0;
    };
    if (!transfer(t, changedSince(stampOfBaseline(), database))) return false;
    // The type goes along with the GUID, as another kind of object may have taken the same GUID
    // over; the reader drops an object only if both agree.
    std::string deleted;
    for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), packet.database))
        deleted += trace->guid + " " + std::to_string(trace->objectType) + "\n";
    file.SetExtra("elsewhere", elsewhere);
    file.SetExtra("deleted", deleted);
    file.SetExtra("text", text);
    file.SetExtra(lotsByRow, "1");
    // If this model stands at state A and the packet leads to B, "previous" is A and "baseline" is
    // B. loadPacket then takes the packet only in a model whose own baseline is A.
    file.SetMeta("previous", metaText(baselineKey));
    file.SetMeta("baseline", next);
    file.SetMeta("writer", db_get_username());
    if (packet.database == store::DB_MODEL) {
        writeLists(file);
        std::string dragged;
        for (const int id : OnlyDraggedHere()) dragged += db().Find(id)->guid.Text() + "\n";
        file.SetExtra(draggedByGrid, dragged);
        file.SetExtra("imports", importsAfter(stampOfBaseline()));
        WriteMarks(file, changedSince(stampOfBaseline(), database));
    }
    if (packet.database == store::DB_LIBRARY) writeWholeLists(file);
    return static_cast<bool>(file.Save(tool_create_full_filename(folder, packet.file)));
}

// Gives 1 for a file that cannot be read, 2 for a foreign one or two files that do not lead to the
// same state, and 3 if the packet builds on another state than this model's. Lots are renamed in
// the loaded copies alone, after both files have passed.
int loadPacket(const std::string& folder, store::Store_c (&files)[2]) {
    for (size_t i = 0; i < 2; ++i)
        if (const store::LoadResult_s loaded = files[i].Load(tool_create_full_filename(folder, packets[i].file)); !loaded) {
            printError("Error: the packet %s cannot be read: %s\n", folder.c_str(), loaded.error.c_str());
            return loaded.problems & store::LoadResult_s::Foreign ? 2 : 1;
        }
    const std::string next = textIn(files[0], "baseline"), own = metaText(baselineKey);
    if (next.empty() || next != textIn(files[1], "baseline")) return 2;
    for (const store::Store_c& file : files)
        if (own.empty() || textIn(file, "previous") != own) {
            printError("Error: the packet %s does not follow the state of this model\n", folder.c_str());
            return 3;
        }
    for (store::Store_c& file : files) nameLotsByRow(file);
    return 0;
}

// A missing key and a value that is not text both give an empty string, so a caller cannot tell
// them from an empty text.
std::string textIn(const store::Store_c& file, const std::string& key) {
    const store::Value_t value = file.Meta(key, std::string());
    const auto* text = std::get_if<std::string>(&value);
    return text ? *text : std::string();
}

std::map<int, store::Guid_s> elsewhereIn(const store::Store_c& file) {  // what a packet names without bringing it
    std::map<int, store::Guid_s> guids;
    std::istringstream lines(file.Extra("elsewhere"));
    int id = 0;
    for (std::string guid; lines >> id >> guid;) guids[id] = store::Guid_s::Parse(guid);
    return guids;
}

Ids_t draggedIn(const store::Store_c& file) {
    // GUIDs without an object in the file are skipped, so callers can look up the identifiers
    // there without a check.
    Ids_t ids;
    std::istringstream lines(file.Extra(draggedByGrid));
    for (std::string guid; lines >> guid;)
        if (const store::Object_s* const row = file.Find(store::Guid_s::Parse(guid))) ids.push_back(row->id);
    return ids;
}

// A number that has come with an object is given, whoever gave it.
void readLists(const store::Store_c& file, const Transfer_s& t) {
    std::map<std::string, bool> numbered;  // and whether it is known here
    std::istringstream lines(textIn(file, sequences));
    for (std::string name; std::getline(lines, name);) numbered[name] = false;
    for (const Sequence_s& sequence : Model_i::Get()->Sequences()) numbered[sequence.name] = true;
    Ids_t came = t.inserted;
    came.insert(came.end(), t.updated.begin(), t.updated.end());
    // For a sequence that is known here, only the objects that came are looked at. For a new one
    // all objects are, as older ones may have had the attribute before it counted as a running
    // number.
    for (const auto& [name, isKnown] : numbered)
        for (const int id : isKnown ? came : db().Ids()) {
            const store::Object_s* row = db().Find(id);
            const int* const number = row ? std::get_if<int32_t>(row->Attribute(name)) : nullptr;
            if (number && *number > 0) Model_i::Get()->SetSequenceNumber({name, id, *number}, true);
        }

    std::vector<std::string> patterns = listIn(metaText(listKey(patternList)));
    // A pattern that exists here stays as it is, even if the packet has another one of that name.
    // With A and B here and B and C in the packet, only C is added.
    for (const std::string& name : listIn(textIn(file, listKey(patternList)))) {
        if (std::ranges::find(patterns, name) != patterns.end()) continue;
        patterns.push_back(name);
        db().SetMeta(listKey(pattern + name), textIn(file, listKey(pattern + name)));
        Model_i::Get()->StoreNamedList(patternList, patterns);
    }
}

}  // namespace model
