#include "corpa/model/exchange.h"

#include <algorithm>
#include <array>
#include <bit>
#include <filesystem>
#include <numeric>
#include <optional>
#include <ranges>
#include <set>
#include <sstream>
#include <unordered_set>
#include <utility>

#include "corpa/model/agreed.h"
#include "corpa/model/back_to_agreed.h"
#include "corpa/model/bars_of_pieces.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/component_names.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/details_of_both.h"
#include "corpa/model/dump.h"
#include "corpa/model/events.h"
#include "corpa/model/grids_of_both.h"
#include "corpa/model/grids_of_copy.h"
#include "corpa/model/issued_marks.h"
#include "corpa/model/lists_of_both.h"
#include "corpa/model/lock.h"
#include "corpa/model/locks_of_others.h"
#include "corpa/model/made_twice.h"
#include "corpa/model/made_unlike.h"
#include "corpa/model/mark_text.h"
#include "corpa/model/marks_of_copy.h"
#include "corpa/model/merge.h"
#include "corpa/model/merge_fields.h"
#include "corpa/model/model.h"
#include "corpa/model/news.h"
#include "corpa/model/number_run.h"
#include "corpa/model/numbers_apart.h"
#include "corpa/model/packets.h"
#include "corpa/model/phase_of.h"
#include "corpa/model/pieces_of_both.h"
#include "corpa/model/place_of_record.h"
#include "corpa/model/rows.h"
#include "corpa/model/saved_entries.h"
#include "corpa/model/shared_marks.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/model/sketch_solver.h"
#include "corpa/model/sketch_users.h"
#include "corpa/model/state.h"
#include "corpa/model/texts.h"
#include "corpa/model/transfer.h"
#include "corpa/model/yielding_runs.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/awaited_parts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/co_component.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/divided_bars.h"
#include "corpa/objects/divisions.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/joined_ends.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/part_details.h"
#include "corpa/objects/partner_lists.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/taken_in.h"
#include "corpa/objects/ties.h"
#include "corpa/objects/views_on_grid.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "corpa/records/roles.h"
#include "corpa/store/follow_up.h"
#include "corpa/store/snapshot.h"
#include "corpa/store/walk.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "tables/memora.h"

namespace model {

// ---- Sharing. The baseline is the state that all who share the model know; what changed since goes into the next packet.

constexpr const char* baselineKey = "baseline";
constexpr const char* baselineStamp = "baseline_stamp";

int stampOfBaseline() {
    const store::Value_t stored = db().Meta(baselineStamp, 0);
    const auto* stamp = std::get_if<int32_t>(&stored);
    return stamp ? *stamp : 0;
}

// Views, plans and drawings are everybody's own, but for views that are named and shared. So are the series of numbers: the next numbering
// looks at what a packet has brought.
bool travels(int type) {
    constexpr int own[] = {DB_VIEW, DB_WINDOW, DB_PLAN, DB_NUMBERING_SERIES, DB_DELETED_TRACE, DB_DRAWING, DB_REVISION, DB_DRAWING_LINK};
    return std::ranges::find(own, type) == std::end(own);
}

bool isForAll(const store::Object_s& row) {
    const auto* view = recordOf<applView_t>(&row);
    return view ? view->share && !view->name.empty() : travels(row.type);
}

namespace {

void setQuietly(const char* key, std::optional<store::Value_t> value) {  // not undone
    const store::UnloggedScope_c apart(db().Journal());
    db().SetMeta(key, std::move(value));
}

Ids_t changedSince(int stamp, const store::Store_c& database) {
    Ids_t ids = changedHereAfter(stamp);
    std::erase_if(ids, [&](int id) { return !database.Find(id) || !isForAll(*database.Find(id)); });
    return ids;
}

std::vector<const db_deleted_s*> deletedSince(int stamp, int database) {
    std::vector<const db_deleted_s*> traces;
    if (database == store::DB_MODEL)
        for (const int id : db().Ids(DB_DELETED_TRACE))
            if (const auto* trace = db().Get<db_deleted_s>(id); trace && trace->stamp > stamp && !isForeign(trace->stamp) &&
                                                                (trace->objectType == DB_VIEW || travels(trace->objectType)) &&
                                                                !hasComeBack(*trace))
                traces.push_back(trace);
    return traces;
}

struct Packet_s {
    const char* item;
    const char* file;
    store::DbNumber_e database;
};
constexpr Packet_s packets[] = {{"Model", "model.db", store::DB_MODEL}, {"Library", "library.db", store::DB_LIBRARY}};

struct ReadIn_s {
    int mark = 0;
    std::string baseline;  // that the packet brings
    std::string writer;
    std::string imports;             // of copies, by the writer
    Ids_t going;                     // deleted by others, while other objects here still name them
    Ids_t torn;                      // came without what they cannot be without, as it was deleted here
    Ids_t released;                  // parts that came without their assembly
    std::map<int, Agreed_s> merged;  // of which something is as it was here: as they have come
    std::map<int, int> reborn;       // parts that have become material of another one: as that, and as they were, or 0
    Ids_t headless;                  // assemblies that came without their main part
    Ids_t unknown;                   // definitions and sketches in use here that others have deleted
    Ids_t renamed;                   // definitions, phases and lots with their objects, as one that came has their name or number
    std::map<int, Stamps_s> ours;    // of phases, lots and their objects that have only got another number here
    int currentPhase = 0;            // its row
    std::set<int> changed;           // by others
    std::set<int> contested;  // changed here, too, before theirs came, and components that made what one deleted and the other changed
    Sides_s sides;
    GridsHere_s grids;
    std::vector<Conflict_s> conflicts;
    Noticed_s noticed;
    std::set<int> goneHere;                    // what others have changed: to have it back as it was would take that away
    std::map<int, Agreed_s> goneAsOthersHave;  // what was deleted here, and has come or was deleted there, too
};
ReadIn_s& readIn() { return perModel<ReadIn_s>(); }

// This user has changed a grid, or built in one that others have changed. That is brought together once, when all packets are in.
struct Waiting_s {
    std::optional<GridsHere_s> grids;
    std::string writer;                                 // who has changed a grid last
    std::set<int> toRun, newConnections;                // components
    std::map<int, int> states;                          // of connections that have come, as they were here; 0 of new ones
    std::map<int, std::array<Vector_c, 2>> endsBefore;  // of parts that were moved here
    bool isNextToCome = false;
};
Waiting_s& waiting() { return perModel<Waiting_s>(); }

using Views_t = std::unique_ptr<objects::ViewsWhileOthersCome_c>;  // in which this user looks at the grid
Views_t& views() { return perModel<Views_t>(); }

// ---- What a model knows beside its objects: which attributes are running numbers, and patterns of surfaces

constexpr const char *sequences = "sequences", *patternList = "surface_patterns", *pattern = "surface_pattern:";

std::string textIn(const store::Store_c& file, const std::string& key) {
    const store::Value_t value = file.Meta(key, std::string());
    const auto* text = std::get_if<std::string>(&value);
    return text ? *text : std::string();
}

void writeLists(store::Store_c& file) {
    std::vector<std::string> keys{sequences, listKey(patternList)};
    for (const std::string& name : listIn(metaText(listKey(patternList)))) keys.push_back(listKey(pattern + name));
    for (const std::string& key : keys)
        if (const std::string text = metaText(key); !text.empty()) file.SetMeta(key, text);
}

// A number that has come with an object is given, whoever gave it.
void readLists(const store::Store_c& file, const Transfer_s& t) {
    std::map<std::string, bool> numbered;  // and whether it is known here
    std::istringstream lines(textIn(file, sequences));
    for (std::string name; std::getline(lines, name);) numbered[name] = false;
    for (const Sequence_s& sequence : Model_i::Get()->Sequences()) numbered[sequence.name] = true;
    Ids_t came = t.inserted;
    came.insert(came.end(), t.updated.begin(), t.updated.end());
    for (const auto& [name, isKnown] : numbered)
        for (const int id : isKnown ? came : db().Ids()) {
            const store::Object_s* row = db().Find(id);
            const int* const number = row ? std::get_if<int32_t>(row->Attribute(name)) : nullptr;
            if (number && *number > 0) Model_i::Get()->SetSequenceNumber({name, id, *number}, true);
        }

    std::vector<std::string> patterns = listIn(metaText(listKey(patternList)));
    for (const std::string& name : listIn(textIn(file, listKey(patternList)))) {
        if (std::ranges::find(patterns, name) != patterns.end()) continue;
        patterns.push_back(name);
        db().SetMeta(listKey(pattern + name), textIn(file, listKey(pattern + name)));
        Model_i::Get()->StoreNamedList(patternList, patterns);
    }
}

// What the library has, beside what has changed in it: so the others see what was deleted.
Ids_t definitions() {
    Ids_t ids;
    for (const DefinitionRow_s& row : Model_i::Get()->GetDefinitions()) ids.push_back(row.id);
    return ids;
}
Ids_t sketches() {  // of the user: those of a component come and go with it
    Ids_t ids = db(store::DB_LIBRARY).Ids(DB_SKETCH);
    std::erase_if(ids, [](int id) { return db(store::DB_LIBRARY).Find(id)->father != 0; });
    return ids;
}
constexpr std::pair<const char*, Ids_t (*)()> wholeLists[] = {{"definitions", definitions}, {"sketches", sketches}};

std::string guidsOf(const Ids_t& ids) {  // begins with a word, so that none at all is not the same as no list
    std::string text = "all\n";
    for (const int id : ids) text += db(store::DB_LIBRARY).Find(id)->guid.Text() + "\n";
    return text;
}

constexpr const char* lotsByRow = "lots_by_row";

// Earlier versions left in each object the identifier that its lot has at the writer's. Lots that all know have the same one here.
void nameLotsByRow(store::Store_c& file) {
    if (!file.Extra(lotsByRow).empty()) return;
    std::string elsewhere = file.Extra("elsewhere");
    std::map<int, int> rows;  // of the packet, by lot
    for (const int id : file.Ids()) {
        const auto* object = recordOf<db_object_s>(file.Find(id));
        if (!object || !object->lot) continue;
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

constexpr const char* draggedByGrid = "dragged";  // what has only followed a grid

bool writePacket(const Packet_s& packet, const std::string& folder, const std::string& text, const std::string& next) {
    store::Store_c file;
    const store::Store_c& database = db(packet.database);
    std::string elsewhere;  // objects that the packet only refers to: identifier in it, GUID
    Transfer_s t{database, file, {}, {}, false, {}, {}, {}, {}};
    for (const int lot : db().Ids(DB_LOT)) file.Reserve(lot);  // earlier versions look for it under the identifier that it has here
    t.number = [&](int id) { return db().Get<db_lot_c_tag>(id) ? id : file.NextId(); };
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
    std::string deleted;
    for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), packet.database))
        deleted += trace->guid + " " + std::to_string(trace->objectType) + "\n";
    file.SetExtra("elsewhere", elsewhere);
    file.SetExtra("deleted", deleted);
    file.SetExtra("text", text);
    file.SetExtra(lotsByRow, "1");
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
    for (const auto& [name, list] : wholeLists)
        if (packet.database == store::DB_LIBRARY) file.SetExtra(name, guidsOf(list()));
    return static_cast<bool>(file.Save(tool_create_full_filename(folder, packet.file)));
}

// Both must be readable, belong together and build on what this model knows, before anything changes. 0, or the error of a read-in.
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

std::string writtenInFull(const store::Object_s& lost) {  // nothing vanishes unseen
    std::ostringstream text;
    text << lost.guid.Text() << " " << TypeName(lost.type) << " " << lost.id << "\n";
    for (const std::string& line : fieldsAsText(*lost.record, [](int other) { return std::to_string(other); }))
        text << "  " << line << "\n";
    if (lost.attributes)
        lost.attributes->Each([&](const std::string& name, const store::Attributes_t::Held_t& value) {
            std::visit([&](const auto& held) { text << "  " << name << " = " << held << "\n"; }, value);
        });
    return text.str();
}

bool isPieceOfComponent(const store::Object_s& row) {
    const store::Object_s* const father = db().Find(row.father);
    return father && IsComponentType(father->type);
}

bool hasOwnValues(const store::Object_s& piece) { return !objects::OwnFields(piece.attributes.get()).empty(); }

bool goesWithAPart(const store::Object_s& lost) {  // which stands for its points and its assembly
    const auto* point = recordOf<db_point_s>(&lost);
    const auto* assembly = recordOf<db_assembly_s>(&lost);
    return (point && point->kind != 1) || (assembly && assembly->mainObject);
}

// A connection that is gone stands for what it has made. One that lives has made it anew, without what a user had changed on it. `goneWith`
// answers the father of an object that has gone with it, the object itself where that one can't be told, and null for a father that lives.
using GoneWith_t = std::function<const store::Object_s*(const store::Object_s&)>;
void tellLost(Conflict_s::What_e what, const store::Object_s& lost, const GoneWith_t& goneWith, std::vector<Conflict_s>& conflicts) {
    if (goesWithAPart(lost) || (lost.father && !hasOwnValues(lost))) return;
    const store::Object_s* told = &lost;
    while (told->father) {
        const store::Object_s* const father = goneWith(*told);
        if (!father && !hasOwnValues(*told)) return;
        if (!father || father == told) break;
        told = father;
    }
    conflicts.push_back(LostConflict(what, *told));
}

bool standsForItself(int type) { return type != DB_POINT && type != DB_ASSEMBLY; }  // goes with no other

// One has made a part material of another one, and the other that one material of the first. Answers what was done here.
Ids_t attachedCrosswise(const std::set<int>& changedByOthers) {
    Ids_t ours;
    for (const int id : changedByOthers) {
        const auto* material = db().Get<db_part_s>(id);
        Ids_t way;
        for (; material && material->type == DB_ADDMATERIAL && way.size() < 100; material = db().Get<db_part_s>(material->part)) {
            if (material->id == id && !way.empty()) break;
            way.push_back(material->id);
        }
        if (!material || material->id != id || way.size() < 2) continue;
        const auto own = std::ranges::find_if(way, [&](int one) { return !changedByOthers.contains(one); });
        if (own != way.end() && std::ranges::find(ours, *own) == ours.end()) ours.push_back(*own);
    }
    return ours;
}

// Others have worked on what was deleted here: a connection has lost its column, a plate the assembly that it was welded into.
void findBereaved(const Transfer_s& t) {
    const std::unordered_set<int> inserted(t.inserted.begin(), t.inserted.end());
    for (const auto& [there, here] : t.ids) {
        const store::Object_s *original = t.from.Find(there), *copy = t.to.Find(here);
        if (!original || !copy || original->type != copy->type) continue;
        const store::Record_s &before = *original->record, &after = *copy->record;
        const auto *partBefore = recordOf<db_part_s>(original), *partAfter = recordOf<db_part_s>(copy);
        const auto *assemblyBefore = recordOf<db_assembly_s>(original), *assemblyAfter = recordOf<db_assembly_s>(copy);
        const auto *barBefore = recordOf<db_rebar_s>(original), *barAfter = recordOf<db_rebar_s>(copy);
        const bool hasLostItsConcrete = barBefore && barAfter && barBefore->part && !barAfter->part,
                   hasLostItsComponent = original->father && !copy->father && standsForItself(copy->type);
        const bool isTakenApart = hasLostItsComponent && !inserted.contains(here);  // here, where it was a piece as well
        if (isTakenApart) readIn().renamed.push_back(here);                         // so that the next packet tells
        if (!objects::IsWhole(after, before) || hasLostItsConcrete || (hasLostItsComponent && !isTakenApart))
            readIn().torn.push_back(here);
        else if (partBefore && partAfter && partBefore->assembly && !partAfter->assembly)
            readIn().released.push_back(here);
        else if (assemblyBefore && assemblyAfter && assemblyBefore->mainObject && !assemblyAfter->mainObject)
            readIn().headless.push_back(here);
    }
}

// ---- Definitions and sketches that were made apart under one name: parts and connections know them by that alone

constexpr const char* formerGuid = "former_guid:";  // of a definition or sketch that goes under that of its namesake

std::string contentOf(const store::Store_c& database, const Ids_t& rows) {  // whatever their identifiers
    const auto place = [&](int id) { return std::to_string(std::ranges::find(rows, id) - rows.begin()); };
    std::string text;
    for (const int id : rows)
        for (const std::string& line : fieldsAsText(*database.Find(id)->record, place)) text += line + '\n';
    return text;
}

struct Namesake_s {
    int id = 0;
    Ids_t theirs{}, ours{};  // with their members, in one order when they are the same
    bool isSame = false;
};
Namesake_s namesakeOf(const store::Store_c& file, int id) {
    const store::Store_c& library = db(store::DB_LIBRARY);
    const store::Object_s& row = *file.Find(id);
    const std::string name = TextField_c::Of(*row.record, "name");
    Namesake_s found;
    if (row.type == DB_JOINT || row.type == DB_MACRO) found.id = Model_i::Get()->FindDefinition(name);
    for (const int sketch : row.type == DB_SKETCH ? library.Ids(DB_SKETCH) : Ids_t())
        if (!found.id && library.Get<db_sketch_s>(sketch)->name == name) found.id = sketch;
    if (!found.id) return found;
    found.theirs = withMembers(file, {id});
    found.ours = withMembers(library, {found.id});
    found.isSame = row.type == library.Find(found.id)->type && found.theirs.size() == found.ours.size() &&
                   contentOf(file, found.theirs) == contentOf(library, found.ours);
    return found;
}

// True: what has this name here stands for it. A sketch does so also when it differs, and the user is told.
bool takeNamesake(const store::Store_c& file, int id, std::map<int, int>& ids) {
    const store::Object_s& row = *file.Find(id);
    const Namesake_s known = namesakeOf(file, id);
    if (!known.id || (!known.isSame && row.type != DB_SKETCH)) return false;
    ids[id] = known.id;
    if (!known.isSame) TellConflicts({LostConflict(Conflict_s::Replaced, row)}, {});
    return true;
}

struct Renamed_s {
    std::map<int, std::string> before;
};
std::map<int, std::string>& formerNames() { return perModel<Renamed_s>().before; }
std::string whyNotImported;

struct Arrivals_s {
    Ids_t ids;
    Ids_t deletedInCopy, goneHere;
    std::vector<std::string> drawingsInCopy;
    std::set<int> changed;  // though the other model has deleted them
    bool areFromACopy = false;
};
Arrivals_s& arrivals() { return perModel<Arrivals_s>(); }

void noteArrivals(std::initializer_list<const Transfer_s*> transfers) {
    arrivals().ids.clear();
    for (const Transfer_s* t : transfers)
        for (const Ids_t* ids : {&t->inserted, &t->updated}) std::ranges::copy(*ids, std::back_inserter(arrivals().ids));
}

// Catalogs and dialogs know a component by its name. `file` may bring others. Answers the records that only this user has: where others
// have them, too, they do the same.
Ids_t giveFreeName(int definition, const store::Store_c& file) {
    store::Store_c& library = db(store::DB_LIBRARY);
    const std::string name = TextField_c::Of(*library.Find(definition)->record, "name");
    std::string free;
    const auto isTaken = [&](int id) {
        return tools::AsciiLower(TextField_c::Of(*file.Find(id)->record, "name")) == tools::AsciiLower(free);
    };
    for (int number = 2; free.empty() || Model_i::Get()->FindDefinition(free) || std::ranges::any_of(file.Ids(), isTaken); ++number)
        free = name + "_" + std::to_string(number);
    formerNames()[definition] = name;
    Ids_t own;
    for (store::Store_c* database : {&library, &db()}) {
        Ids_t rows = database->Referrers(definition);
        rows.push_back(definition);
        for (const int id : rows) {
            const auto* known = recordOf<db_component_fields_s>(database->Find(id));
            if (!known || (id != definition && known->definition != definition)) continue;
            const std::shared_ptr<store::Record_s> copy = database->Find(id)->record->Clone();
            dynamic_cast<db_component_fields_s&>(*copy).name = free;
            const bool isOwn = changedHereAfter(id, stampOfBaseline());
            if (database->Update(*copy) && isOwn) own.push_back(id);
        }
    }
    return own;
}

// After definitions, and then instances, have come from another model, whose definitions are in `library`.
void nameApart(const Transfer_s& definitions, const Transfer_s& instances) {
    for (const Ids_t& came : {definitions.inserted, definitions.updated})
        for (const int id : came) {
            const auto* fields = recordOf<db_component_fields_s>(definitions.to.Find(id));
            if (fields && Model_i::Get()->IsDefinition(id) && Model_i::Get()->FindDefinition(fields->name) != id)
                giveFreeName(id, definitions.from);
        }
    for (const Ids_t& came : {instances.inserted, instances.updated})
        for (const int id : came) {  // of a definition that has got its free name earlier
            const auto* fields = recordOf<db_component_fields_s>(db().Find(id));
            const store::Object_s* definition = fields ? definitions.to.Find(fields->definition) : nullptr;
            const int named = definition ? Model_i::Get()->FindDefinition(fields->name) : 0;
            if (!named || named == definition->id) continue;
            const std::shared_ptr<store::Record_s> copy = db().Find(id)->record->Clone();
            dynamic_cast<db_component_fields_s&>(*copy).name = TextField_c::Of(*definition->record, "name");
            db().Update(*copy);
        }
}

// The one that has come first to the others holds for all. A component of other content goes by another name: its instances stay as they
// are.
void joinNamesakes(const store::Store_c& file, std::string& conflicts) {
    store::Store_c& library = db(store::DB_LIBRARY);
    for (const int id : file.Ids()) {
        const store::Object_s& incoming = *file.Find(id);
        const Namesake_s present = incoming.father || library.Find(incoming.guid) ? Namesake_s() : namesakeOf(file, id);
        if (!present.id || file.Find(library.Find(present.id)->guid)) continue;
        if (!present.isSame && incoming.type != DB_SKETCH) {
            const Ids_t renamed = giveFreeName(present.id, file);
            readIn().renamed.insert(readIn().renamed.end(), renamed.begin(), renamed.end());
            const store::Object_s& ours = *library.Find(present.id);
            Conflict_s conflict = LostConflict(Conflict_s::Replaced, ours);
            conflict.fields = {{"name", formerNames()[present.id], TextField_c::Of(*ours.record, "name")}};
            readIn().conflicts.push_back(std::move(conflict));
            continue;
        }
        if (!present.isSame && std::ranges::any_of(present.ours, [](int own) { return changedHereAfter(own, stampOfBaseline()); })) {
            Conflict_s conflict = LostConflict(Conflict_s::Replaced, incoming);
            conflict.fields = {{"contour", {}, {}}};
            readIn().conflicts.push_back(std::move(conflict));
            conflicts += writtenInFull(*library.Find(present.id));
        }
        db().SetMeta(formerGuid + library.Find(present.id)->guid.Text(), present.id);
        store::HeaderChange_s header;
        for (size_t i = 0; i < (present.isSame ? present.ours.size() : 1); ++i) {
            header.guid = file.Find(present.theirs[i])->guid;
            library.SetHeader(present.ours[i], header);
        }
    }
}

// Who saves a definition or a sketch makes its members anew. Those that it had here go with the state that has been replaced.
void dropFormerMembers(const Transfer_s& t, std::string& conflicts) {
    std::set<int> came(t.inserted.begin(), t.inserted.end()), stored;
    came.insert(t.updated.begin(), t.updated.end());
    for (const int id : t.inserted) {
        int top = id;
        while (const int father = t.to.Find(top)->father) top = father;
        if (top != id) stored.insert(top);
    }
    for (const int top : stored) {
        const Ids_t members = withMembers(t.to, t.to.Children(top));
        for (auto id = members.rbegin(); id != members.rend(); ++id) {
            if (came.contains(*id)) continue;
            if (changedHereAfter(*id, stampOfBaseline())) conflicts += writtenInFull(*t.to.Find(*id));
            t.to.Erase(*id);
        }
    }
}

bool isInUse(int definition) {  // or sketch
    const store::Object_s& row = *db(store::DB_LIBRARY).Find(definition);
    const std::string name = TextField_c::Of(*row.record, "name");
    if (row.type == DB_SKETCH) return IsSketchInUse(name);
    return !db().Referrers(definition).empty() || !Model_i::Get()->GetInstances(name, row.type).empty() ||
           !componentsContaining(definition).empty();
}

// Who writes a packet has all that others have sent. A definition or a sketch that he lacks was deleted there; one that is in use here goes
// to him again.
void dropDeletedDefinitions(const store::Store_c& file) {
    store::Store_c& library = db(store::DB_LIBRARY);
    Ids_t deleted;
    for (const auto& [name, list] : wholeLists) {
        std::set<std::string> there;
        std::istringstream lines(file.Extra(name));
        for (std::string line; std::getline(lines, line);) there.insert(line);
        const auto isDeleted = [&](int id) {
            return !there.contains(library.Find(id)->guid.Text()) &&
                   std::ranges::none_of(withMembers(library, {id}), [](int one) { return changedHereAfter(one, stampOfBaseline()); });
        };
        if (!there.empty()) std::ranges::copy_if(list(), std::back_inserter(deleted), isDeleted);
    }
    const auto isFree = [&](int id) {
        if (isInUse(id)) return false;
        const Ids_t rows = withMembers(library, {id});
        for (auto row = rows.rbegin(); row != rows.rend(); ++row) library.Erase(*row);
        return true;
    };
    while (std::erase_if(deleted, isFree)) {  // then those that they have used
    }
    std::ranges::copy(deleted, std::back_inserter(readIn().unknown));
}

// ---- Phases and lots that one has deleted, as they were empty, while the other has put something into them

bool isPhaseOrLot(int type) { return type == DB_PHASE || type == DB_LOT; }

bool isSomethingIn(const store::Record_s& phaseOrLot) {
    const auto* phase = dynamic_cast<const db_phase_c_tag*>(&phaseOrLot);
    return std::ranges::any_of(db().Ids(), [&](int id) {
        const store::Object_s* row = db().Find(id);
        const auto* object = isPhaseOrLot(row->type) || !Model_i::Get()->KindHasPhase(row->type) ? nullptr : recordOf<db_object_s>(row);
        return object && (phase ? object->phase == phase->number : object->lot == phaseOrLot.id);
    });
}

void keepForBoth(int id) {
    readIn().renamed.push_back(id);  // so that the next packet has it
    readIn().conflicts.push_back(LostConflict(Conflict_s::Kept, *db().Find(id)));
}

int bringBack(const db_deleted_s& trace) {  // 0: nobody knows any more what it was
    const Agreed_s* const before = agreedOn(trace.object);
    if (!before || hasComeBack(trace)) return 0;
    const std::shared_ptr<store::Record_s> record = before->record->Clone();
    record->id = 0;
    const int id = db().Insert(*record);
    store::HeaderChange_s header;
    header.guid = store::Guid_s::Parse(trace.guid);
    db().SetHeader(id, header);
    keepForBoth(id);
    return id;
}

void bringBackPhasesInUse() {
    for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), store::DB_MODEL)) {
        const Agreed_s* const before = trace->objectType == DB_PHASE ? agreedOn(trace->object) : nullptr;
        if (before && !twinOf(db(), *before->record) && isSomethingIn(*before->record)) bringBack(*trace);
    }
}

// Others have placed what was deleted here. Their next packet brings it again.
constexpr const char* missingDefinition = "missing_definition:";  // of an instance: GUID

void findMissingDefinitions() {
    for (const int type : {DB_JOINT, DB_MACRO})
        for (const int id : db().Ids(type)) {
            const store::Object_s* row = db().Find(id);
            const auto* fields = recordOf<db_component_fields_s>(row);
            if (!fields || fields->definition || fields->joint_no >= 0) continue;
            const std::string key = missingDefinition + std::to_string(id);
            const store::Object_s* definition = db(store::DB_LIBRARY).Find(store::Guid_s::Parse(metaText(key)));
            if (!definition && Model_i::Get()->IsCustomComponent(id))  // one that was changed where its definition was deleted
                definition = db(store::DB_LIBRARY).Find(Model_i::Get()->FindDefinition(fields->name, row->type));
            if (!definition) continue;
            const std::shared_ptr<store::Record_s> copy = row->record->Clone();
            dynamic_cast<db_component_fields_s&>(*copy).definition = definition->id;
            db().Update(*copy);
            db().SetMeta(key, std::nullopt);
        }
}

// A connection that falls with one of its parts takes along what it has made. Who has taken it apart meanwhile has that as his own.
bool goesWithPartsOfItsComponent(int piece, const std::set<int>& going, const std::function<bool(int)>& livesThere) {
    const auto isPartGone = [&going](int id) {
        const Agreed_s* const before = agreedOn(id);
        return db().Find(id) ? going.contains(id) && db().Get<db_part_s>(id)
                             : before && dynamic_cast<const db_part_s*>(before->record.get());
    };
    const Agreed_s* const before = agreedOn(piece);
    const Agreed_s* const component = before && !db().Find(before->father) ? agreedOn(before->father) : nullptr;
    return component && !livesThere(before->father) && std::ranges::any_of(referencesOf(*component->record), isPartGone);
}

Ids_t draggedIn(const store::Store_c& file) {
    Ids_t ids;
    std::istringstream lines(file.Extra(draggedByGrid));
    for (std::string guid; lines >> guid;)
        if (const store::Object_s* const row = file.Find(store::Guid_s::Parse(guid))) ids.push_back(row->id);
    return ids;
}

// Others have only changed the grid, and a part has followed; this user has moved it himself. His place holds, and follows the grid, too.
Ids_t movedHereAndDraggedThere(const store::Store_c& file) {
    Ids_t points;
    for (const int id : draggedIn(file)) {
        const store::Object_s *const row = file.Find(id), *const present = db().Find(row->guid);
        const auto* const here = recordOf<db_point_s>(present);
        const Agreed_s* const before = here && changedHereAfter(present->id, stampOfBaseline()) ? agreedOn(present->id) : nullptr;
        const auto* const was = before ? dynamic_cast<const db_point_s*>(before->record.get()) : nullptr;
        if (was && !(was->p == here->p)) points.push_back(row->id);
    }
    return points;
}

std::set<int> builtHere() {  // connections whose pieces have changed
    std::set<int> components;
    const auto add = [&components](int father) {
        const store::Object_s* const component = db().Find(father);
        if (component && IsComponentType(component->type) && !component->father) components.insert(father);
    };
    for (const int id : db().Ids())
        if (const int father = db().Find(id)->father; father && isContentChangedHere(id)) add(father);
    for (const auto& [id, guid] : BackToAgreed_c::Deleted_t(BackToAgreed_c().Deleted())) add(agreedOn(id)->father);
    return components;
}

std::map<int, store::Guid_s> elsewhereIn(const store::Store_c& file) {  // what a packet names without bringing it
    std::map<int, store::Guid_s> guids;
    std::istringstream lines(file.Extra("elsewhere"));
    int id = 0;
    for (std::string guid; lines >> id >> guid;) guids[id] = store::Guid_s::Parse(guid);
    return guids;
}

// Those whose pieces the others have changed, too, and not only numbered.
std::set<int> builtByBoth(const std::set<int>& ours, const store::Store_c& file) {
    if (ours.empty()) return ours;
    std::map<int, store::Guid_s> elsewhere = elsewhereIn(file);
    const auto guidOf = [&](int foreign) {
        const store::Object_s* const row = file.Find(foreign);
        return row ? row->guid : elsewhere[foreign];
    };
    const auto nameThere = [&](int foreign) { return foreign ? guidOf(foreign).Text() : std::string(); };
    const auto nameHere = [](int own) { return db().Find(own) ? db().Find(own)->guid.Text() : std::string(); };
    const auto shapeOf = [](const store::Record_s& record, const NameOf_t& nameOf) {
        std::vector<std::string> all = fieldsAsText(record, nameOf);
        std::erase_if(all, [](const std::string& line) { return line.starts_with("number."); });
        return all;
    };
    std::set<int> components;
    for (const int foreign : file.Ids()) {
        const store::Object_s &row = *file.Find(foreign), *const component = row.father ? db().Find(guidOf(row.father)) : nullptr;
        if (!component || !ours.contains(component->id) || components.contains(component->id)) continue;
        const store::Object_s* const present = db().Find(row.guid);
        const Agreed_s* const agreed = present ? agreedOn(present->id) : nullptr;
        const std::shared_ptr<const store::Record_s> before = agreed ? agreed->record : present ? present->record : nullptr;
        if (!before || shapeOf(*before, nameHere) != shapeOf(*row.record, nameThere)) components.insert(component->id);
    }
    std::istringstream deleted(file.Extra("deleted"));
    int type = 0;
    for (std::string guid; deleted >> guid >> type;)
        if (const store::Object_s* const row = db().Find(store::Guid_s::Parse(guid)); row && ours.contains(row->father))
            components.insert(row->father);
    // What we have moved off its joint stays off it when the lines of others take both along.
    const bool hasGrid = std::ranges::any_of(file.Ids(), [&file](int one) { return file.Get<db_grid_s>(one) != nullptr; });
    if (hasGrid) std::erase_if(components, [](int component) { return objects::HasLetGo(component); });
    return components;
}

// Those at parts that others have locked while our lines took them along: these are back, and their plates belong there.
std::set<int> builtWhereOthersLock(const std::set<int>& ours, const store::Store_c& file) {
    const auto& taken = (waiting().grids ? *waiting().grids : readIn().grids).taken;
    std::set<int> components;
    for (const int foreign : ours.empty() ? Ids_t() : file.Ids()) {
        const store::Object_s& row = *file.Find(foreign);
        const auto* const part = IsLocked(row) ? recordOf<db_part_s>(db().Find(row.guid)) : nullptr;
        const auto wasTakenAlong = [&](int id) { return taken.contains(id); };
        if (part && (wasTakenAlong(part->start) || wasTakenAlong(part->end)))
            std::ranges::copy_if(db().Referrers(part->id), std::inserter(components, components.end()),
                                 [&](int id) { return ours.contains(id); });
    }
    return components;
}

// The parts of a connection that we have moved stood elsewhere when its pieces were made.
void noteEndsBefore(int component) {
    for (const int id : referencesIn(db(), component)) {
        const auto* const part = db().Get<db_part_s>(id);
        if (!part || !part->start || !part->end) continue;
        const auto before = [](int point) {
            const Agreed_s* const agreed = isContentChangedHere(point) ? agreedOn(point) : nullptr;
            const auto* const was = agreed ? dynamic_cast<const db_point_s*>(agreed->record.get()) : nullptr;
            return was ? was->p : db().Get<db_point_s>(point)->p;
        };
        const std::array ends{before(part->start), before(part->end)};
        if (ends != std::array{db().Get<db_point_s>(part->start)->p, db().Get<db_point_s>(part->end)->p})
            waiting().endsBefore.try_emplace(id, ends);
    }
}

// Others have moved these parts, and lines that were moved here take them along next: their connections see both as one way, and where the
// parts are cut goes with them.
void noteEndsBefore(const std::map<int, store::Object_s>& former) {
    const auto placeOf = [&former](int id) {
        const auto was = former.find(id);
        const auto* const point = recordOf<db_point_s>(was == former.end() ? db().Find(id) : &was->second);
        return point ? point->p : Vector_c{};
    };
    std::set<int> parts;
    for (const auto& [id, was] : former)
        if (recordOf<db_point_s>(&was)) std::ranges::copy(db().Referrers(id, DB_PART), std::inserter(parts, parts.end()));
    const objects::Quiet_c quiet;
    for (const int part : parts) {
        const auto* const record = db().Get<db_part_s>(part);
        if (!record->start || !record->end) continue;
        const std::array before{placeOf(record->start), placeOf(record->end)};
        const Vector_c by = db().Get<db_point_s>(record->start)->p - before[0];
        objects::NoteEndsBefore(part, before);
        for (const int plane : objects::PlanesOf(part)) {
            if (!isPieceOfComponent(*db().Find(plane))) continue;
            db_cut_s cut = *db().Get<db_cut_s>(plane);
            for (Vector_c& p : cut.p) p += by;
            db().Update(cut);
        }
    }
}

struct Shown_s {  // where a user has a view open
    int number = 0, visibility = 0;
    std::string geometry;
};

class PacketReader_c {
public:
    PacketReader_c(const Packet_s& packet, const store::Store_c& file, std::string& conflicts, std::set<int>& touched)
        : isModel(packet.database == store::DB_MODEL), number(packet.database), file(file), conflicts(conflicts), touched(touched) {
        for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), number)) {
            deletedHere[trace->object] = trace->guid;
            gone[store::Guid_s::Parse(trace->guid)] = trace->object;
        }
        t.mergesTwins = true;
        t.outside = std::bind_front(&PacketReader_c::Outside, this);
        t.replaces = std::bind_front(&PacketReader_c::Replaces, this);
        t.change = std::bind_front(&PacketReader_c::Change, this);
        t.changeAttributes = std::bind_front(&PacketReader_c::ChangeAttributes, this);
    }
    PacketReader_c(const PacketReader_c&) = delete;
    PacketReader_c& operator=(const PacketReader_c&) = delete;

    bool Read() {
        if (isModel) MakeWay();
        LeaveDeletedHere();
        if (isModel)
            TakeFreeNumbers();
        else
            joinNamesakes(file, conflicts);
        FindGoing();
        if (!transfer(t, incoming)) return false;
        NoteGoneAsOthersHave();
        HandOverToWholes();
        for (const int id : t.updated) going.erase(id);  // a phase or lot in whose place another one of its number has come
        if (isModel) {
            KeepWhatIsNeeded();
            NoteWhatHappens();
        }
        for (const auto& [there, before] : former) readIn().reborn[t.ids[there]] = before;
        if (!isModel) dropFormerMembers(t, conflicts);
        TellDeletedByOthers();
        DropGoing();
        NoteChanged();
        if (isModel) FinishModel();
        return true;
    }

private:
    // --- Names in the other store and in this one

    static std::string NameOf(const store::Object_s& row) {  // users know lots by their numbers
        const auto* lot = recordOf<db_lot_c_tag>(&row);
        return lot ? std::to_string(lot->number) : row.guid.Text();
    }
    std::string NameHere(int id) const {
        const store::Object_s* row = database.Find(id);
        const auto deleted = row ? deletedHere.end() : deletedHere.find(id);
        return row ? NameOf(*row) : deleted == deletedHere.end() ? std::string() : deleted->second;
    }
    std::string NameThere(int id) const {
        const auto found = elsewhere.find(id);
        const store::Object_s* row = found == elsewhere.end() ? file.Find(id) : database.Find(found->second);
        return row ? NameOf(*row) : found != elsewhere.end() ? found->second.Text() : std::string();
    }
    void NoteLost(Conflict_s::What_e what, const store::Object_s& lost, const GoneWith_t& goneWith) {
        conflicts += writtenInFull(lost);
        tellLost(what, lost, goneWith, readIn().conflicts);
    }

    // --- What comes as the others have it, also where it names what was deleted here

    int IdHere(int foreign) const {
        if (const auto known = t.ids.find(foreign); known != t.ids.end() && known->second) return known->second;
        const store::Object_s* const row = file.Find(foreign);
        const auto other = elsewhere.find(foreign);
        const store::Guid_s guid = row ? row->guid : other == elsewhere.end() ? store::Guid_s() : other->second;
        for (const auto one : {store::DB_MODEL, store::DB_LIBRARY})
            if (const store::Object_s* const present = db(one).Find(guid)) return present->id;
        const auto deleted = gone.find(guid);
        return deleted == gone.end() ? 0 : deleted->second;
    }
    Agreed_s AsOthersHave(const store::Object_s& row, int here) const {
        const auto idHere = [this](int foreign) { return IdHere(foreign); };
        const std::shared_ptr<store::Record_s> record = renumbered(*row.record, idHere);
        record->id = here;
        store::Attributes_t attributes = row.attributes ? *row.attributes : store::Attributes_t();
        objects::RenumberPartners(attributes, idHere);
        return {record, std::make_shared<store::Attributes_t>(std::move(attributes)), row.father ? IdHere(row.father) : 0};
    }
    std::shared_ptr<const store::Record_s> RecordOfOthers(const store::Record_s& came) const {
        const store::Object_s* const row = file.Find(database.Find(came.id)->guid);
        return row && row->type == came.type ? AsOthersHave(*row, came.id).record : came.Clone();
    }

    // --- For the transfer

    int Outside(int foreign) {
        const auto found = elsewhere.find(foreign);
        const store::Object_s* const own = found == elsewhere.end() ? file.Find(foreign) : nullptr;
        if (const auto whole = wholes.find(own                        ? own->guid
                                           : found == elsewhere.end() ? store::Guid_s()
                                                                      : found->second);
            whole != wholes.end()) {
            takenIn.insert(foreign);
            return whole->second;
        }
        if (found == elsewhere.end()) return 0;
        for (const auto other : {store::DB_MODEL, store::DB_LIBRARY, store::DB_DRAWINGS})
            if (const store::Object_s* row = db(other).Find(found->second)) return row->id;
        const store::Value_t joined = db().Meta(formerGuid + found->second.Text(), 0);
        const int* const id = std::get_if<int32_t>(&joined);
        if (id && db(store::DB_LIBRARY).Find(*id)) return *id;
        for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), number))
            if (trace->objectType == DB_LOT && store::Guid_s::Parse(trace->guid) == found->second) return bringBack(*trace);
        return 0;
    }

    std::optional<FieldMerge_c> MergeOf(const store::Object_s& present, const store::Object_s& theirs) const {
        const Agreed_s* const before = isModel ? agreedOn(present.id) : nullptr;
        if (!before) return std::nullopt;
        FieldMerge_c both(fieldsAsText(*before->record, nameHere), fieldsAsText(*present.record, nameHere),
                          fieldsAsText(*theirs.record, nameThere));
        both.SetLists(before->record, [&present](const std::string& field) { return ListsObjects(present.type, field); });
        both.SetAttributes(before->attributes.get(), present.attributes.get(), theirs.attributes.get());
        if (isPieceOfComponent(present)) both.SetPiece(present.attributes.get(), theirs.attributes.get());
        return both;
    }

    bool Replaces(const store::Object_s& present, const store::Object_s& theirs) {
        if (const auto* view = recordOf<applView_t>(&present)) {
            shown[present.id] = {view->view_number, view->visibility, view->geometry};
            return true;
        }
        const bool isOfBoth = changedHereAfter(present.id, stampOfBaseline()) && !sameContent(database, present, file, theirs);
        if (isOfBoth && !yielded.contains(present.id)) {
            if (isModel && WasLockedHere(present)) TellChangedBeforeLock(present, theirs);
            MergeBoth(present, theirs);
        }
        if (isModel) {
            marks[present.id] = numberedMark(present.id);
            readIn().sides.ours[present.id] = {present.record, present.attributes};
        }
        return true;
    }
    void TellChangedBeforeLock(const store::Object_s& present, const store::Object_s& theirs) const {
        Conflict_s conflict = ReplacedConflict(database, present, nameHere, theirs, nameThere, [](const std::string& field) {
            return field != "OBJECT_LOCKED" && !field.starts_with("__");
        });
        conflict.what = Conflict_s::ChangedBeforeLock;
        if (!conflict.fields.empty()) readIn().conflicts.push_back(std::move(conflict));
    }
    void MergeBoth(const store::Object_s& present, const store::Object_s& theirs) {
        const int changed = stampsOf(present.id).content;
        const bool isOnlyNumbered = changed <= stampOfBaseline() || isForeign(changed);
        if (isModel && !isOnlyNumbered) readIn().contested.insert(present.id);
        const FieldMerge_c* merge = nullptr;
        if (std::optional<FieldMerge_c> both = MergeOf(present, theirs))
            merge = &merges.emplace(present.id, std::move(*both)).first->second;
        if (!merge || merge->IsDisputed()) {
            conflicts += writtenInFull(present);
            readIn().conflicts.push_back(ReplacedConflict(database, present, nameHere, theirs, nameThere,
                                                          [&](const std::string& field) { return !merge || merge->IsDisputed(field); }));
        }
        if (merge && !merge->DisputedRules().empty())
            readIn().conflicts.push_back(
                {Conflict_s::Replaced, present.guid.Text() + numberingRules, "Numbering settings", {}, merge->DisputedRules()});
    }

    void Change(store::Record_s& record) {
        if (auto* view = dynamic_cast<applView_t*>(&record)) {
            const auto before = shown.find(view->id);
            const auto [shownAs, visibility, geometry] = before == shown.end() ? Shown_s{-view->id, 0, ""} : before->second;
            view->view_number = shownAs;
            view->visibility = visibility;
            view->geometry = geometry;
        }
        if (isModel && readIn().contested.contains(record.id)) readIn().sides.theirs[record.id] = {record.Clone(), nullptr};
        const auto merge = merges.find(record.id);
        if (merge == merges.end() || !merge->second.KeepsOurs()) return;
        readIn().merged[record.id] = {RecordOfOthers(record), nullptr};
        merge->second.Merge(*database.Find(record.id)->record, record);
    }
    void ChangeAttributes(int id, store::Attributes_t& attributes) {
        if (const auto both = readIn().sides.theirs.find(id); isModel && both != readIn().sides.theirs.end())
            both->second.attributes = std::make_shared<store::Attributes_t>(attributes);
        const auto merge = merges.find(id);
        if (merge == merges.end() || !merge->second.KeepsOurs()) return;
        readIn().merged[id].attributes = std::make_shared<store::Attributes_t>(attributes);
        const store::Object_s& ours = *database.Find(id);
        merge->second.Merge(ours.attributes.get(), attributes);
    }

    // --- The steps, in their order

    void MakeWay() {  // what was made here is taken back as far as it is built again with what comes
        JoinMadeAlike(MadeHere(), file, nameThere);
        yielded = YieldToLocks(file, nameHere, readIn().conflicts);
        LeaveWhereMoved(false);
        std::set<int> yielding;
        for (const int foreign : incoming) {
            const store::Object_s& row = *file.Find(foreign);
            const store::Object_s* const present = row.type == DB_POINT || row.type == DB_PART ? database.Find(row.guid) : nullptr;
            if (!present || present->father || !changedHereAfter(present->id, stampOfBaseline())) continue;
            if (const auto both = MergeOf(*present, row); both && !both->KeepsOurs()) yielding.insert(present->id);
        }
        TakeBackRuns(yielding);
        const std::set<int> builtByUs = builtHere();
        std::set<int> again = builtByBoth(builtByUs, file);
        again.merge(builtWhereOthersLock(builtByUs, file));
        for (const int id : TakeBackToBuildAgain(again)) {
            readIn().contested.insert(id);
            noteEndsBefore(id);
        }
        LeaveWhereMoved(true);  // those of the others are as they have come, as a lock may keep them from being built again
        std::erase_if(deletedHere, [&](const auto& deleted) { return database.Find(deleted.first) != nullptr; });
    }
    void LeaveWhereMoved(bool arePieces) {
        for (const int foreign : movedHereAndDraggedThere(file)) {
            const store::Object_s &row = *file.Find(foreign), &present = *database.Find(row.guid);
            if ((present.father != 0) != arePieces) continue;
            const std::shared_ptr<store::Record_s> there = row.record->Clone();
            there->id = present.id;
            readIn().merged[present.id] = readIn().sides.theirs[present.id] = {there, row.attributes};
            readIn().sides.dragged.insert(present.id);
            readIn().contested.insert(present.id);
            t.ids[foreign] = present.id;
            std::erase(incoming, foreign);
        }
    }

    // What was deleted here and changed there stays deleted: the next packet takes it away there, too.
    void LeaveDeletedHere() {
        std::set<std::string> goneHere;
        for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), number)) goneHere.insert(trace->guid);
        const GoneWith_t fatherThere = [&](const store::Object_s& row) -> const store::Object_s* {
            if (!goneHere.contains(NameThere(row.father))) return nullptr;
            const store::Object_s* father = file.Find(row.father);
            return father ? father : &row;  // it has not changed there
        };
        for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), number))
            if (const store::Object_s* row = file.Find(store::Guid_s::Parse(trace->guid)); row && row->type == trace->objectType)
                LeaveDeleted(*trace, *row, fatherThere);
            else if (const Agreed_s* const before = row ? nullptr : agreedOn(trace->object); before && standsForItself(trace->objectType))
                TellMovedThere(*trace, *before, fatherThere);
    }
    void LeaveDeleted(const db_deleted_s& trace, const store::Object_s& row, const GoneWith_t& fatherThere) {
        if (!row.father && goesWithPartsOfItsComponent(trace.object, {}, livesThere)) return;  // it comes again
        if (const store::Object_s* now = database.Find(row.guid)) {
            conflicts += writtenInFull(row);
            t.ids[row.id] = now->id;
            readIn().reborn[now->id] = 0;
        } else {
            NoteLost(Conflict_s::DeletedHere, row, fatherThere);
            readIn().goneHere.insert(trace.object);
            const store::Object_s* component = row.father ? database.Find(store::Guid_s::Parse(NameThere(row.father))) : nullptr;
            if (component && !hasOwnValues(row)) readIn().contested.insert(component->id);  // it makes the piece again, as here
        }
        std::erase(incoming, row.id);
    }
    void TellMovedThere(const db_deleted_s& trace, const Agreed_s& before, const GoneWith_t& fatherThere) {  // by its points alone
        const auto isMovedThere = [&](int point) {
            const auto deleted = deletedHere.find(point);
            const store::Object_s* its = deleted == deletedHere.end() ? nullptr : file.Find(store::Guid_s::Parse(deleted->second));
            return its && its->type == DB_POINT && !its->father;
        };
        if (!std::ranges::any_of(referencesOf(*before.record), isMovedThere)) return;
        store::Object_s lost;
        lost.id = trace.object;
        lost.type = trace.objectType;
        lost.guid = store::Guid_s::Parse(trace.guid);
        lost.record = before.record;
        lost.attributes = before.attributes;
        NoteLost(Conflict_s::DeletedHere, lost, fatherThere);
    }

    void TakeFreeNumbers() {
        for (const int id : MoveNumbersApart(file, stampOfBaseline(), readIn().conflicts)) {
            readIn().renamed.push_back(id);
            readIn().ours.emplace(id, stampsOf(id));
        }
    }

    void FindGoing() {  // what others have deleted
        std::istringstream deleted(file.Extra("deleted"));
        int type = 0;
        for (std::string guid; deleted >> guid >> type;) {
            const store::Object_s *row = database.Find(store::Guid_s::Parse(guid)), *instead = row ? file.Find(row->guid) : nullptr;
            if (!row || row->type != type || (instead && instead->type == type)) continue;
            going.insert(row->id);
            store::HeaderChange_s header;
            header.guid = store::Guid_s::Make();
            if (!instead) continue;
            database.SetHeader(row->id, header);  // a part that has become material of another one keeps its GUID
            former[instead->id] = row->id;
        }
    }

    void NoteGoneAsOthersHave() {
        std::istringstream deleted(file.Extra("deleted"));
        int type = 0;
        for (std::string guid; deleted >> guid >> type;) {
            const auto both = gone.find(store::Guid_s::Parse(guid));
            const Agreed_s* const before = both == gone.end() ? nullptr : agreedOn(both->second);
            if (!before) continue;
            Agreed_s& now = readIn().goneAsOthersHave[both->second] = *before;
            now.isGoneForAll = true;
        }
        for (const auto& [guid, id] : gone)
            if (const store::Object_s* const row = file.Find(guid)) readIn().goneAsOthersHave[id] = AsOthersHave(*row, id);
    }

    void HandOverToWholes() {  // of parts that have been combined
        for (const auto& [there, here] : t.ids)
            if (std::ranges::any_of(referencesIn(file, there), [&](int id) { return takenIn.contains(id); }))
                readIn().renamed.push_back(here);  // so that the next packet tells
        const std::map<store::Guid_s, int> combined = isModel ? objects::Wholes() : std::map<store::Guid_s, int>();
        for (const int id : going)
            if (const auto whole = combined.find(database.Find(id)->guid); whole != combined.end()) {
                std::ranges::copy(database.Referrers(id), std::back_inserter(readIn().renamed));
                objects::HandOverTo(whole->second, id);
            }
    }

    void KeepWhatIsNeeded() {
        std::erase_if(going, [&](int id) {
            const store::Object_s& row = *database.Find(id);
            const bool isNeeded = isPhaseOrLot(row.type) && isSomethingIn(*row.record);
            if (isNeeded) keepForBoth(id);
            return isNeeded;
        });
        bringBackPhasesInUse();
        Ids_t own;
        std::ranges::copy_if(going, std::back_inserter(own),
                             [&](int id) { return !database.Find(id)->father && goesWithPartsOfItsComponent(id, going, livesThere); });
        for (const int id : own) going.erase(id);
        std::ranges::copy(own, std::back_inserter(readIn().renamed));  // so that the next packet brings it again
    }

    void NoteWhatHappens() {  // for the user to be told at the end
        Noticed_s& noticed = readIn().noticed;
        for (const int id : going) {
            const store::Object_s& row = *database.Find(id);
            noticed.before.push_back(row);
            if (row.father || !database.Get<db_part_s>(id)) continue;
            Conflict_s one = LostConflict(Conflict_s::Deleted, row);
            one.object = one.object.substr(0, one.object.find(" id:"));
            noticed.going[row.guid.Text()] = one;
        }
        for (const int id : t.inserted) noticed.made.push_back(database.Find(id)->guid);
        std::istringstream followers(file.Extra(draggedByGrid));
        for (std::string guid; followers >> guid;) {
            noticed.dragged.insert(guid);
            if (const store::Object_s* const row = database.Find(store::Guid_s::Parse(guid))) readIn().sides.draggedThere.insert(row->id);
        }
        for (const int id : t.updated) {
            const auto ours = readIn().sides.ours.find(id);
            if (ours == readIn().sides.ours.end()) continue;
            store::Object_s before = *database.Find(id);
            before.record = ours->second.record;
            before.attributes = ours->second.attributes;
            noticed.before.push_back(std::move(before));
        }
    }

    void TellDeletedByOthers() {
        const auto fatherHere = [&](const store::Object_s& row) {
            return going.contains(row.father) ? database.Find(row.father) : nullptr;
        };
        const auto hasMovedHere = [&](const store::Object_s& row) {  // only its points know
            return standsForItself(row.type) && std::ranges::any_of(referencesIn(database, row.id), [&](int point) {
                       return going.contains(point) && database.Get<db_point_s>(point) && !database.Find(point)->father &&
                              changedHereAfter(point, stampOfBaseline());
                   });
        };
        for (const int id : going)
            if (const store::Object_s* row = database.Find(id);
                row && row->type != DB_VIEW && (changedHereAfter(id, stampOfBaseline()) || hasMovedHere(*row))) {
                if (isModel && row->father) readIn().contested.insert(row->father);
                NoteLost(Conflict_s::DeletedByOthers, *row, fatherHere);
            }
        touched.insert(going.begin(), going.end());
    }

    void DropGoing() {
        if (isModel) LeaveNamedToEnd();
        for (const int id : going)  // a connection that others have deleted may have made something new here
            for (const int piece : isModel ? database.Children(id) : Ids_t()) {
                if (going.contains(piece)) continue;
                if (standsForItself(database.Find(piece)->type)) readIn().torn.push_back(piece);
                database.SetHeader(piece, {.father = 0});
            }
        for (const int id : going) database.Erase(id);
    }
    // What bolts, cuts or drawings of this model still name goes at the end, as when the user deletes it: they change with it, and that
    // change is this model's own.
    void LeaveNamedToEnd() {
        Ids_t& named = readIn().going;
        for (const int id : going)
            if (std::ranges::any_of(database.Referrers(id), [&](int user) { return !going.contains(user); })) named.push_back(id);
        for (size_t i = 0; i < named.size(); ++i) {
            going.erase(named[i]);
            for (const int id : referencesIn(database, named[i]))  // its points
                if (going.erase(id)) named.push_back(id);
        }
    }

    void NoteChanged() {
        for (const Ids_t* const ids : {&t.inserted, &t.updated}) {
            touched.insert(ids->begin(), ids->end());
            readIn().changed.insert(ids->begin(), ids->end());
            if (isModel) readIn().sides.came.insert(ids->begin(), ids->end());
        }
    }

    void FinishModel() {
        for (const auto& [there, here] : t.ids)
            if (const auto* original = recordOf<db_component_fields_s>(file.Find(there)); original && original->definition)
                if (const auto* copy = recordOf<db_component_fields_s>(database.Find(here)); copy && !copy->definition)
                    db().SetMeta(missingDefinition + std::to_string(here), NameThere(original->definition));
        findMissingDefinitions();
        findBereaved(t);
        const std::unordered_set<int> numberedThere = NoteMarks(file, t, marks);
        noteNumbersOf(t, marks, [&](int id) { return numberedThere.contains(id); });
        readLists(file, t);
    }

    const bool isModel;
    const store::DbNumber_e number;
    const store::Store_c& file;
    std::string& conflicts;
    std::set<int>& touched;
    store::Store_c& database = db(number);
    Transfer_s t{file, database, {}, {}, false, {}, {}, {}, {}};
    Ids_t incoming = file.Ids();
    const std::map<int, store::Guid_s> elsewhere = elsewhereIn(file);
    const std::map<store::Guid_s, int> wholes = isModel ? objects::Wholes() : std::map<store::Guid_s, int>();
    std::set<int> takenIn;  // parts of the others that have been combined here
    std::map<int, std::string> deletedHere;
    std::map<store::Guid_s, int> gone;  // the same, with what is built here again
    std::map<int, std::string> marks;
    std::map<int, FieldMerge_c> merges;  // objects that both have changed
    std::set<int> yielded;
    std::map<int, Shown_s> shown;
    std::set<int> going;
    std::map<int, int> former;  // by what has come in their place
    const std::function<std::string(int)> nameHere = std::bind_front(&PacketReader_c::NameHere, this),
                                          nameThere = std::bind_front(&PacketReader_c::NameThere, this);
    const std::function<bool(int)> livesThere = [this](int component) {  // and has made its pieces anew for the parts that it still has
        const auto deleted = deletedHere.find(component);
        return deleted != deletedHere.end() && file.Find(store::Guid_s::Parse(deleted->second));
    };
};

// What was changed here and by others, too, as it was here. Without a trace of it nothing may be replaced.
bool keepConflicts(const std::string& conflicts) {
    if (conflicts.empty()) return true;
    const std::string path = tool_create_full_filename(tool_get_dir_from_filename(state().path), "conflict.log");
    ToolFilePtr log = tool_open(path, "a");
    if (const bool isKept = log && tool_fwrite(conflicts, log.get()); tool_close(log) && isKept) return true;
    printError("Error: %s cannot be written\n", path.c_str());
    return false;
}

// Hears what falls with an object that one has deleted while the other has built on it.
class Losses_c : public store::StoreListener_i {
public:
    Losses_c(const ReadIn_s& done, const Ids_t& superfluous) : changed(done.changed), known(done.going.begin(), done.going.end()) {
        known.insert(superfluous.begin(), superfluous.end());
        db().AddListener(this);
    }
    ~Losses_c() { db().RemoveListener(this); }
    Losses_c(const Losses_c&) = delete;
    Losses_c& operator=(const Losses_c&) = delete;

    std::string Text() const { return std::accumulate(lost.rbegin(), lost.rend(), std::string()); }  // what falls last stands for the rest

    std::vector<Conflict_s> Conflicts() const {
        std::vector<Conflict_s> all;
        const auto fatherOf = [this](const store::Object_s& row) {
            const auto father = components.find(row.father);
            return father == components.end() ? nullptr : &father->second;
        };
        for (const store::Object_s& row : fallen) tellLost(Conflict_s::Fallen, row, fatherOf, all);
        return all;
    }

    bool ofOthers = false;  // their work falls, not that of this model

private:
    void OnChange(const store::Change_s& change) override {
        if (change.db != store::DB_MODEL || change.kind != store::Change_s::Deleted || !travels(change.type)) return;
        if (IsComponentType(change.type) && !known.contains(change.id)) components.emplace(change.id, *change.before);
        const bool isLost = changedHereAfter(change.id, stampOfBaseline()) || (ofOthers && changed.contains(change.id));
        if (!isLost || known.contains(change.id)) return;
        lost.push_back(writtenInFull(*change.before));
        fallen.push_back(*change.before);
    }

    const std::set<int>& changed;
    std::unordered_set<int> known;  // told already
    std::vector<std::string> lost;
    std::vector<store::Object_s> fallen;
    std::map<int, store::Object_s> components;  // that have fallen, too
};

// ---- Other models

std::set<int> numbersIn(const std::string& text) {  // "1 3-5, 8"
    std::set<int> numbers;
    std::string blanks = text;
    std::ranges::replace_if(
        blanks, [](char c) { return c == ',' || c == ';'; }, ' ');
    std::istringstream words(blanks);
    for (std::string word; words >> word;) {
        const size_t dash = word.find('-', 1);
        const int first = std::atoi(word.c_str()), last = dash == std::string::npos ? first : std::atoi(word.c_str() + dash + 1);
        for (int number = first; number <= last && numbers.size() < 100000; ++number) numbers.insert(number);
    }
    return numbers;
}

// The definitions of custom components and the drawn sections that objects name. The same one here is used, and a section of the same name.
bool takeDefinitions(const store::Store_c& other, const std::set<int>& objects, Transfer_s& t) {
    const store::Store_c& library = t.from;
    std::map<int, int>& ids = t.ids;
    Ids_t rows;
    const auto want = [&](int id) {
        const store::Object_s* row = library.Find(id);
        if (!row || row->father || ids.contains(id) || std::ranges::find(rows, id) != rows.end()) return;
        if (const store::Object_s* present = db(store::DB_LIBRARY).Find(row->guid)) {
            ids[id] = present->id;
        } else if (!takeNamesake(library, id, ids)) {
            std::ranges::copy(withMembers(library, {id}), std::back_inserter(rows));
        }
    };
    const auto wantWhatItNames = [&](const store::Store_c& database, int id) {
        for (const int named : referencesIn(database, id)) want(named);
        const auto* part = database.Get<db_part_s>(id);
        for (const int sketch : part ? library.Ids(DB_SKETCH) : Ids_t())
            if (IsProfileOfSketch(part->profile, library.Get<db_sketch_s>(sketch)->name)) want(sketch);
    };
    for (const int id : objects) wantWhatItNames(other, id);
    for (size_t i = 0; i < rows.size(); ++i) wantWhatItNames(library, rows[i]);
    return transfer(t, rows);
}

void addPhasesAndLots(const store::Store_c& other, std::set<int>& objects) {  // in which they are; those of one number here are used
    std::set<int> phases;
    for (const int id : Ids_t(objects.begin(), objects.end()))
        if (const auto* object = recordOf<db_object_s>(other.Find(id))) {
            phases.insert(object->phase);
            if (other.Get<db_lot_c_tag>(object->lot)) objects.insert(object->lot);
        }
    for (const int id : other.Ids(DB_PHASE))
        if (phases.contains(other.Get<db_phase_c_tag>(id)->number)) objects.insert(id);
}

// ---- Import plans

constexpr unsigned ignored = 0x100, hidden = 0x200;

struct Plans_s {
    int selected = 0, open = 0, created = 0;       // created: has no file of its own yet
    std::map<std::string, store::Value_t> before;  // the decisions, when it was opened
};
Plans_s& plans() { return perModel<Plans_s>(); }

const db_plan_s* planOf(int id) { return db().Get<db_plan_s>(id); }
std::string planFile(const std::string& name) { return tool_create_full_filename(tool_get_dir_from_filename(state().path), name + ".db3"); }

std::string guidOfShown(int object) {  // in the plan, else in the model
    for (const auto number : {store::DB_COMPARE, store::DB_MODEL})
        if (const store::Object_s* row = db(number).Find(object)) return row->guid.Text();
    return {};
}

unsigned markOf(const std::string& guid) {
    const db_plan_s* plan = planOf(plans().open);
    if (!plan) return 0;
    const auto found = plan->values.find(guid);
    const auto* mark = found == plan->values.end() ? nullptr : std::get_if<int32_t>(&found->second);
    return mark ? static_cast<unsigned>(*mark) : 0;
}

bool setMark(int object, unsigned mark) {
    const db_plan_s* record = planOf(plans().open);
    const std::string guid = guidOfShown(object);
    if (!record || guid.empty()) return false;
    db_plan_s plan = *record;
    if (mark)
        plan.values[guid] = static_cast<int32_t>(mark);
    else
        plan.values.erase(guid);
    return db().Update(plan);
}

// An assembly, a cut or a bolt neither comes nor goes without the part that it names, when that one is rejected, ignored or stays.
bool followsWhatStays(int database, int id) {
    const store::Store_c &own = db(database), &other = db(database == store::DB_COMPARE ? store::DB_MODEL : store::DB_COMPARE);
    return std::ranges::any_of(referencesIn(own, id), [&](int named) {
        const store::Object_s* row = own.Find(named);
        return row && !other.Find(row->guid) && (markOf(row->guid.Text()) || difference(named) == (DELETED | CHANGED << 4));
    });
}

// So that nobody gets his own work back as that of others, or is asked twice, when both exchange their models again.
void noteTaken() {
    if (const std::string commit = lastCommitThere(); !commit.empty())
        db().SetAttribute(plans().open, takenNote + std::to_string(currentStamp() + 1), commit);
}
void noteSettled() {
    const db_plan_s* plan = planOf(plans().open);
    const auto isIgnored = [](const auto& decision) { return decision.second == store::Value_t(static_cast<int32_t>(ignored)); };
    if (const std::string commit = lastCommitThere(); plan && !commit.empty() && std::ranges::none_of(plan->values, isIgnored))
        db().SetAttribute(plans().open, settledNote, commit);
}

bool isDecided(const store::Guid_s& guid) { return markOf(guid.Text()) != 0; }

// Every object with a difference: those of the plan, then those that are only in the model.
struct Open_s {
    int database, id;
    unsigned what;
};
std::optional<Open_s> openDifference(int database, int id) {
    const store::DbGuard guard(database);
    const store::Object_s* row = store::Db().Find(id);
    if (!row || isOwnBusiness(row->type) || row->type == DB_POINT) return std::nullopt;
    const unsigned what = difference(id);
    const bool counts = what & DELETED || (database == store::DB_COMPARE && !(what & (EQUAL | DELETED << 4)));
    if (!counts || markOf(row->guid.Text()) || followsWhatStays(database, id)) return std::nullopt;
    return Open_s{database, id, what};
}

std::vector<Open_s> openDifferences() {
    std::vector<Open_s> all;
    for (const int database : {store::DB_COMPARE, store::DB_MODEL})
        for (const int id : db(database).Ids())
            if (const auto one = openDifference(database, id)) all.push_back(*one);
    return all;
}

int actionFor(unsigned what, const PlanActions_t& actions) {
    const int row = std::countr_zero(what & 0xf), column = what >> 4 & NEW ? 0 : what >> 4 & CHANGED ? 1 : 2;
    return actions[3 * row + column];
}

bool apply(const Open_s& one, const PlanActions_t& actions) {
    const int action = actionFor(one.what, actions);
    if (action == 0) return false;
    if (action == 3) {
        const store::DbGuard guard(store::DB_MODEL);
        return one.database == store::DB_MODEL && Model_i::Get()->DeleteObject(one.id);
    }
    return one.database == store::DB_COMPARE && takeOver({one.id}, isDecided);
}

// A new state of an object is to be decided anew.
db_plan_s withoutOldDecisions(db_plan_s plan, const store::Store_c& last, const store::Store_c& next) {
    std::erase_if(plan.values, [&](const auto& decision) {
        const store::Guid_s guid = store::Guid_s::Parse(decision.first);
        const store::Object_s *before = last.Find(guid), *after = next.Find(guid);
        return !before != !after || (before && !sameContent(last, *before, next, *after));
    });
    return plan;
}

}  // namespace

// ---- Sharing

int CheckPacket(const std::string& folder) {
    store::Store_c files[2];
    return loadPacket(folder, files);
}

PacketState_s StateOfPacket(const std::string& folder) {
    const auto text = [path = tool_create_full_filename(folder, packets[0].file)](const char* key) {
        const auto value = store::PeekMeta(path, key);
        const auto* found = value ? std::get_if<std::string>(&*value) : nullptr;
        return found ? *found : std::string();
    };
    return {text("previous"), text("baseline")};
}

std::string BaselineOf(const std::string& modelFile) {
    const auto baseline = store::PeekMeta(modelFile, baselineKey);
    const auto* text = baseline ? std::get_if<std::string>(&*baseline) : nullptr;
    return text ? *text : std::string();
}

bool TakeBackPackets(const std::vector<std::string>& folders) {
    if (folders.empty()) return false;
    Model_i::Get()->CommitChanges();
    store::SavePoint_c whole(db().Journal());
    std::set<std::string> deleted;
    for (const std::string& folder : folders)
        for (const Packet_s& packet : packets) {
            store::Store_c file, &database = db(packet.database);
            if (!file.Load(tool_create_full_filename(folder, packet.file))) return false;
            for (const int id : file.Ids())
                if (const store::Object_s* here = database.Find(file.Find(id)->guid)) database.SetHeader(here->id, {});
            std::istringstream lines(file.Extra("deleted"));
            int type = 0;
            for (std::string guid; lines >> guid >> type;) deleted.insert(guid);
        }
    for (const int id : db().Ids(DB_DELETED_TRACE))
        if (const auto* trace = db().Get<db_deleted_s>(id); trace && deleted.contains(trace->guid)) {
            db_deleted_s again = *trace;
            again.stamp = currentStamp() + 1;
            db().Update(again);
        }
    whole.Keep();
    Model_i::Get()->CommitChanges();
    setQuietly(baselineKey, store::Value_t(StateOfPacket(folders.back()).before));
    forgetAgreed();  // nobody knows any more what all had before them
    NoteIssuedLost();
    db().Journal().Clear();
    return true;
}

void AwaitNextPacket() { waiting().isNextToCome = true; }

bool HasCome(int id) { return readIn().changed.contains(id); }
const std::map<int, std::string>& FormerNames() { return formerNames(); }
const std::vector<int>& Arrivals() { return arrivals().ids; }
const std::vector<int>& DeletedInCopy() { return arrivals().deletedInCopy; }
const std::string& WhyNotImported() { return whyNotImported; }
const std::vector<std::string>& DrawingsOfCopy() { return arrivals().drawingsInCopy; }
bool IsDeletedAndChanged(int id) { return arrivals().changed.contains(id); }
const std::vector<int>& ArrivalsGoneHere() { return arrivals().goneHere; }
bool AreArrivalsFromACopy() { return arrivals().areFromACopy; }
std::string WriterOfPacket() { return readIn().writer; }
PacketState_s StateOfModel() { return {metaText(baselineKey), metaText("next_baseline")}; }

namespace {

constexpr int namingTypes[] = {DB_PART,  DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT,
                               DB_SCREW, DB_REBAR,        DB_SURFACING,   DB_POUR_OBJECT};  // which name entries of catalogs

class NamesOfObjects_c {
public:
    void Add(const store::Store_c& store, int id) {
        if (const auto* part = store.Get<db_part_s>(id)) {
            add(names.profiles, part->profile, profile);
            add(names.materials, part->material, material);
        } else if (const auto* bolts = store.Get<db_bolt_s>(id)) {
            add(names.boltAssemblies, bolts->standard, standard);
        } else if (const auto* bars = store.Get<db_rebar_s>(id)) {
            if (!bars->size.empty()) names.bars.emplace(bars->size, bars->grade);
        } else if (const auto* surface = store.Get<db_surface_s>(id)) {
            add(names.materials, surface->material, material);
        } else if (const auto* pour = store.Get<db_pour_s>(id)) {
            add(names.materials, pour->material, material);
        }
    }
    CatalogNames_s names;

private:
    static void add(std::set<std::string>& to, const std::string& name, std::string& last) {  // neighbours mostly have the same
        if (name.empty() || name == last) return;
        to.insert(name);
        last = name;
    }
    std::string profile, material, standard;
};

catalogs::EntryNames_s entriesOf(const store::Store_c& model, const auto& objects) {
    NamesOfObjects_c all;
    for (const int id : objects) all.Add(model, id);
    return {all.names.profiles, all.names.materials, all.names.boltAssemblies};
}

}  // namespace

CatalogNames_s CatalogNamesOfChanges() {
    NamesOfObjects_c all;
    for (const Packet_s& packet : packets)
        for (const int id : changedSince(stampOfBaseline(), db(packet.database))) all.Add(db(packet.database), id);
    return all.names;
}

CatalogNames_s CatalogNamesInUse() {
    NamesOfObjects_c all;
    for (const Packet_s& packet : packets)
        for (const int type : namingTypes) {
            const store::Store_c& store = db(packet.database);
            store::Walk(store, store.Ids(type), [&](int id) { all.Add(store, id); });
        }
    return all.names;
}

std::unique_ptr<SharingHandler_c> ModelExchange_i::CreateSharingHandler() {
    return state().open ? std::make_unique<SharingHandler_c>() : nullptr;
}

bool SharingHandler_c::Start(const std::string& text) {
    setQuietly(baselineKey, store::Value_t(store::Guid_s::Make().Text()));
    setQuietly(baselineStamp, store::Value_t(currentStamp()));
    db().SetExtra("sharing_text", text);
    NoteIssuedInPacket();
    NoteIssuedSent();
    Model_i::Get()->CommitChanges();
    db().Journal().Clear();  // nobody may undo what all others get
    return Model_i::Get()->ConvertToRuntimeIds();
}

bool SharingHandler_c::Exclude() {
    for (const char* key : {baselineKey, baselineStamp, "next_baseline"}) setQuietly(key, std::nullopt);
    return true;
}

SharingResult_s SharingHandler_c::WriteOut(int mode, const std::string& folder, const std::string& text) {
    SharingResult_s result;
    const std::string baseline = metaText(baselineKey);
    if (baseline.empty()) {
        result.error = 3;
        return result;
    }
    const std::string next = mode == 0 ? std::string() : store::Guid_s::Make().Text();
    if (mode != 0) {
        if (!tool_exist_directory(folder)) tool_mkdir(folder);
        for (const Packet_s& packet : packets)
            if (!writePacket(packet, folder, text, next)) {
                result.error = 4;
                return result;
            }
        setQuietly("next_baseline", store::Value_t(next));
        setQuietly("next_baseline_stamp", store::Value_t(currentStamp()));
    }
    for (const Packet_s& packet : packets) {
        const bool isChanged = !changedSince(stampOfBaseline(), db(packet.database)).empty() ||
                               !deletedSince(stampOfBaseline(), packet.database).empty() ||
                               (packet.database == store::DB_MODEL && HasConfirmed());
        result.items.push_back({packet.item, isChanged ? 1 : 0, baseline, next});
    }
    result.success = true;
    return result;
}

SharingResult_s SharingHandler_c::CommitWriteOut(int, bool success, const std::string&) {
    SharingResult_s result;
    const std::string next = metaText("next_baseline");
    if (success && !next.empty()) {
        setQuietly(baselineKey, store::Value_t(next));
        setQuietly(baselineStamp, db().Meta("next_baseline_stamp", 0));
        EndRemarked();
        forgetAgreed();
        db().Journal().Clear();  // nobody may undo what all others have
    }
    setQuietly("next_baseline", std::nullopt);
    setQuietly("next_baseline_stamp", std::nullopt);
    for (const Packet_s& packet : packets) result.items.push_back({packet.item, 0, metaText(baselineKey), {}});
    result.success = !metaText(baselineKey).empty();
    return result;
}

void SharingHandler_c::PrepareReadIn() {
    Model_i::Get()->CommitChanges();
    storeStamps();
    if (!views()) views() = std::make_unique<objects::ViewsWhileOthersCome_c>();
    state().readingIn = true;
    AwaitMarksOfOthers();
    readIn().mark = db().Journal().Mark();
    db_phase_c_tag current;
    current.number = Model_i::Get()->GetCurrentPhase();
    readIn().currentPhase = twinOf(db(), current);
    formerNames().clear();
}

namespace {

bool deletesGridChangedHere(const store::Store_c& file) {  // what has followed it here stays where it is
    std::istringstream deleted(file.Extra("deleted"));
    int type = 0;
    for (std::string guid; deleted >> guid >> type;)
        if (const store::Object_s* const grid = type == DB_RASTER ? db().Find(store::Guid_s::Parse(guid)) : nullptr;
            grid && changedHereAfter(grid->id, stampOfBaseline()))
            return true;
    return false;
}

}  // namespace

SharingResult_s SharingHandler_c::ReadIn(int, const std::string& folder, ObjectCallback_t changedDefinition, ProfileCallback_t profiles) {
    SharingResult_s result;
    std::string conflicts;
    std::set<int> touched;
    store::Store_c files[2];
    if ((result.error = loadPacket(folder, files)) != 0) return result;
    readIn().writer = textIn(files[0], "writer");
    readIn().imports = files[0].Extra("imports");
    const objects::Quiet_c quiet;  // what components have made of the changes comes along
    if (!waiting().grids && !deletesGridChangedHere(files[0])) readIn().grids = TakeGridsBack();
    std::set<int>& moved = (waiting().grids ? *waiting().grids : readIn().grids).moved;
    for (const int id : files[0].Ids())
        if (const store::Object_s* const here = db().Find(files[0].Find(id)->guid)) moved.erase(here->id);
    const auto leftToGrid = LeaveToGrid(files[0], draggedIn(files[0]));
    for (const auto& [id, dragged] : leftToGrid) moved.insert(id);
    {
        store::SavePoint_c whole(db().Journal());
        const bool isRead = PacketReader_c(packets[1], files[1], conflicts, touched).Read() &&  // definitions first: components name them
                            PacketReader_c(packets[0], files[0], conflicts, touched).Read() && (!profiles || profiles()) &&
                            keepConflicts(conflicts);
        if (!isRead) {
            result.error = 1;
            return result;
        }
        dropDeletedDefinitions(files[1]);
        whole.Keep();
        if (views()) views()->Leave(readIn().changed);
    }
    for (const auto& [id, dragged] : leftToGrid)  // what belongs to them has come as it is made for that place
        for (std::map<int, Agreed_s>* const known : {&readIn().sides.theirs, &readIn().merged})
            if (const auto its = known->find(id); its != known->end()) {
                its->second.record = AtPlaceOf(*its->second.record, *dragged);
                readIn().sides.dragged.insert(id);
            }
    for (const auto& [id, ours] : readIn().grids.taken) {
        if (!db().Get<db_part_s>(id) && !db().Get<db_point_s>(id)) continue;
        readIn().sides.ours[id] = ours;
        readIn().sides.came.insert(id);
        readIn().sides.dragged.insert(id);
    }

    const std::string next = textIn(files[0], "baseline");
    for (const Packet_s& packet : packets) result.items.push_back({packet.item, 1, metaText(baselineKey), next});
    readIn().baseline = next;
    state().viewsChanged = true;
    if (changedDefinition) {
        const store::DbGuard guard(store::DB_LIBRARY);
        for (const int id : touched) {
            const std::unique_ptr<coCommonObject_c> object(Model_i::Get()->GetObject(id));
            if (auto* custom = dynamic_cast<coCustomObject_c*>(object.get())) changedDefinition(custom);
        }
    }
    result.success = true;
    return result;
}

namespace {

class OwnSteps_c {  // nobody may undo what all others have; what this user has done himself beside it he may
public:
    OwnSteps_c(int mark, const std::set<int>& others) : mark(mark), others(others) {}
    ~OwnSteps_c() {
        if (!mark) return;
        store::KeepOwnSteps(db(), mark, others);
        db().Journal().Release(mark);
    }
    OwnSteps_c(const OwnSteps_c&) = delete;
    OwnSteps_c& operator=(const OwnSteps_c&) = delete;

private:
    const int mark;
    const std::set<int>& others;
};

class FollowingViews_c {  // all else is in its place by then
public:
    explicit FollowingViews_c(bool isNextToCome) : own(isNextToCome ? nullptr : std::move(views())) {}
    ~FollowingViews_c() {
        if (own) own->Follow();
    }
    FollowingViews_c(const FollowingViews_c&) = delete;
    FollowingViews_c& operator=(const FollowingViews_c&) = delete;

private:
    const Views_t own;
};

class AgreedOnGone_c {  // the next packet builds on what this one has brought. Until the end, what was before it is needed
public:
    explicit AgreedOnGone_c(std::map<int, Agreed_s>& asOthersHave) : asOthersHave(asOthersHave) {}
    ~AgreedOnGone_c() {
        for (auto& [id, agreed] : asOthersHave)
            if (!db().Find(id)) setAgreed(id, std::move(agreed));
        forgetAgreedOnUnchanged();
    }
    AgreedOnGone_c(const AgreedOnGone_c&) = delete;
    AgreedOnGone_c& operator=(const AgreedOnGone_c&) = delete;

private:
    std::map<int, Agreed_s>& asOthersHave;
};

void followGrids() {
    const Waiting_s together = std::exchange(waiting(), {});
    const WithoutLocks_c asTheyWentAlong(together.grids ? together.grids->lockedLater : std::set<int>());
    for (const auto& [part, ends] : together.endsBefore) objects::NoteEndsBefore(part, ends);
    const auto buildAgain = [&together] {
        for (const int id : together.toRun)
            if (db().Find(id)) objects::MarkForRun(id);
    };
    const bool areLinesOurs = together.grids && !together.grids->taken.empty();  // they take along what was built before
    if (areLinesOurs) {
        buildAgain();
        objects::Settle();
    }
    joinBehindWebs(together.newConnections, [baseline = stampOfBaseline()](int id) {
        const int stamp = stampsOf(id).content;
        return stamp > baseline && !isForeign(stamp) && !agreedOn(id);
    });
    if (together.grids && HaveGridsToFollow(*together.grids)) TellConflicts(ChangeGridsAgain(*together.grids), together.writer);
    if (!areLinesOurs) buildAgain();  // what is on lines that others have moved is there by now
}

// Who has changed something is told what has become of the connections there. So is whoever reads it in.
bool tellWorsened(const std::map<int, int>& states) {
    bool any = false;
    for (const auto& [id, before] : states) {
        const auto* const connection = recordOf<db_component_fields_s>(db().Find(id));
        if (!connection || connection->status <= before || db().Find(id)->father) continue;
        any = true;
        if (connection->status == ComponentWarns)
            objects::ReportWorsened(id);
        else
            Model_i::Get()->ReportFailedComponent({id, connection->name, objects::ReasonOfStatus(id)});
    }
    return any;
}

}  // namespace

void SharingHandler_c::CommitReadIn(bool success) {
    const bool isNextToCome = std::exchange(waiting().isNextToCome, false) && success;
    if (!success && readIn().mark) {
        db().Journal().RollbackTo(readIn().mark);
        db().Journal().Release(readIn().mark);
        restoreStamps();  // else our own changes would count as the packet's, and never be written out
        OfferStoredSketches();
    }
    if (success) {
        Model_i::Get()->CommitChanges();
        for (const auto& [id, stamps] : readIn().ours)  // else they would not go along with lines that others have moved
            if (db().Find(id) && !readIn().changed.contains(id)) setStamps(id, stamps);
        takeImportsOfOthers(readIn().imports);
        if (!readIn().baseline.empty()) setQuietly(baselineKey, store::Value_t(readIn().baseline));
    }
    ReadIn_s done = std::exchange(readIn(), {});
    const int mark = success ? done.mark : waiting().grids ? db().Journal().Mark() : 0;  // grids of earlier packets follow now
    const OwnSteps_c ownSteps(mark, done.goneHere);
    const FollowingViews_c following(isNextToCome);
    state().readingIn = false;
    if (!success) {  // but others may have come before it
        const std::map<int, int> states = std::exchange(waiting().states, {});
        {
            const ChangeBracket bracket;
            followGrids();
        }
        tellWorsened(states);
        Model_i::Get()->CommitChanges();
        reportOperation();
        return ForgetMarksOfPacket();
    }
    const AgreedOnGone_c agreedOnGone(done.goneAsOthersHave);
    Waiting_s& together = waiting();
    if (!together.grids) together.grids = std::move(done.grids);
    const bool haveGridsCome = std::ranges::any_of(done.changed, [](int id) { return db().Get<db_grid_s>(id); });
    if (haveGridsCome || together.writer.empty()) together.writer = done.writer;
    if (const auto* phase = db().Get<db_phase_c_tag>(done.currentPhase)) Model_i::Get()->SetCurrentPhase(phase->number);
    BringToTheirParts(done.sides, done.merged, done.conflicts);
    const bool haveDetailsMoved = db().Journal().HasOpenChanges(), haveGridsToFollow = HaveGridsToFollow(*together.grids);
    TellConflicts(done.conflicts, done.writer);
    for (store::Object_s& before : done.noticed.before)
        if (const auto ours = together.grids->taken.find(before.id); ours != together.grids->taken.end()) {
            before.record = ours->second.record;
            before.attributes = ours->second.attributes;
        }
    auto& then = together.grids->then;
    for (const store::Object_s& before : done.noticed.before) then.try_emplace(before.id, before.record);
    for (const store::Guid_s& made : done.noticed.made)
        if (const store::Object_s* const row = db().Find(made)) then.try_emplace(row->id, nullptr);
    TellNews(std::move(done.noticed), done.writer);
    std::set<int> changedThere = done.changed;
    changedThere.insert(done.contested.begin(), done.contested.end());
    for (const auto& [id, ours] : together.grids->taken) changedThere.insert(id);
    const auto isOurs = [&, baseline = stampOfBaseline()](int id) {
        const int stamp = stampsOf(id).content;
        return done.contested.contains(id) || (stamp > baseline && !isForeign(stamp));
    };
    std::ranges::copy(componentsOfBoth(changedThere, isOurs), std::inserter(together.toRun, together.toRun.end()));
    TellConflicts(BarsAndOpeningsOfBoth(done.changed, isOurs), done.writer);
    for (const int id : done.changed)
        if (db().Get<db_joint_c_tag>(id) && !done.sides.ours.contains(id)) together.newConnections.insert(id);
    for (const int id : done.changed) {
        const auto ours = done.sides.ours.find(id);
        const auto* const before =
            ours == done.sides.ours.end() ? nullptr : dynamic_cast<const db_component_fields_s*>(ours->second.record.get());
        if (recordOf<db_component_fields_s>(db().Find(id))) together.states.try_emplace(id, before ? before->status : 0);
    }
    std::map<int, int> states = std::exchange(together.states, {});
    const Ids_t crosswise = attachedCrosswise(done.changed);
    const Ids_t madeHere = MadeHere();
    const MadeTwice_s twice = FindMadeTwice(madeHere, done.changed);
    std::set<int> madeThere = done.changed;
    std::erase_if(madeThere, [&done](int id) { return done.sides.ours.contains(id); });
    NoteMadeByBoth(madeHere, madeThere, done.writer);
    TellConflicts(twice.conflicts, done.writer);
    TellConflicts(FindMembersInJoints(madeHere, done.changed), done.writer);
    Ids_t superfluous = twice.idle;
    for (const auto& [ours, theirs] : twice.alike) superfluous.push_back(ours);
    if (crosswise.empty() && done.going.empty() && done.torn.empty() && done.released.empty() && done.reborn.empty() &&
        done.headless.empty() && done.unknown.empty() && done.renamed.empty() && done.merged.empty() && together.toRun.empty() &&
        superfluous.empty() && together.newConnections.empty() && !haveDetailsMoved && !haveGridsToFollow) {
        together = {};
        if (isNextToCome)
            together.states = std::move(states);
        else if (tellWorsened(states))
            reportOperation();
        return;
    }
    {
        const ChangeBracket bracket;
        std::string replaced;
        for (const int id : superfluous) replaced += writtenInFull(*db().Find(id));
        if (!keepConflicts(replaced)) printError("Lost in reading in:\n%s", replaced.c_str());
        Losses_c losses(done, superfluous);
        for (const int id : superfluous) objects::Erase(id);
        for (const auto& [now, before] : done.reborn) objects::HandOver(before, now);
        for (const int id : crosswise) objects::ChangeMaterialKind(id, DB_PART, 0);  // a part again: who was first holds
        for (const int id : done.going) objects::Erase(id);
        losses.ofOthers = true;
        for (const int id : done.torn) objects::Erase(id);
        if (const std::string lost = losses.Text(); !keepConflicts(lost)) printError("Lost in reading in:\n%s", lost.c_str());
        TellConflicts(losses.Conflicts(), done.writer);
        for (const int id : done.released)
            if (const auto* part = db().Get<db_part_s>(id); part && !part->assembly) objects::LeaveAssembly(id);
        for (const auto& [now, before] : done.reborn)  // whoever was joined to the part belongs to the one that has it
            objects::JoinNew(db().Referrers(now), [&](int part) { return std::ranges::find(done.released, part) != done.released.end(); });
        for (const int id : done.headless) objects::DropEmptyAssembly(id);  // gets another one
        if (!isNextToCome || !haveGridsToFollow) followGrids();
    }
    if (isNextToCome)
        waiting().states = std::move(states);
    else
        tellWorsened(states);
    Model_i::Get()->CommitChanges();
    // So that the next packet has them. A component that has been built anew in the same step would take the mark away again.
    for (const int id : withMembers(db(store::DB_LIBRARY), done.unknown)) db(store::DB_LIBRARY).SetHeader(id, {});
    for (const int id : done.renamed) db(db().Find(id) ? store::DB_MODEL : store::DB_LIBRARY).SetHeader(id, {});
    for (const auto& [id, incoming] : done.merged) db().SetHeader(id, {});
    Model_i::Get()->CommitChanges();
    for (auto& [id, incoming] : done.merged) {
        if (const store::Object_s* const row = db().Find(id)) incoming.father = row->father;
        setAgreed(id, incoming);
    }
}

bool SharingHandler_c::CreateBackup(const std::string& folder) {
    if (!tool_exist_directory(folder)) tool_mkdir(folder);
    store::Snapshot_c content(db());
    addStamps(content);
    return static_cast<bool>(content.Save(tool_create_full_filename(folder, "model.db1")));
}

bool SharingHandler_c::RestoreBackup(const std::string& folder) {
    return static_cast<bool>(db().Load(tool_create_full_filename(folder, "model.db1")));
}

bool SharingHandler_c::TakeText(const std::string& text) {
    db().SetExtra("sharing_text", text);
    return true;
}

bool SharingHandler_c::GiveText(std::string& text) {
    text = db().Extra("sharing_text");
    return !text.empty();
}

bool ModelExchange_i::GetSharingVersions(const std::string& fullModelName, int& a, int& b) {
    if (!Model_i::Get()->ReadDatabaseVersion(fullModelName, a, b)) return false;
    b = BaselineOf(fullModelName).empty() ? 0 : a;
    return true;
}

bool ModelExchange_i::IsShared() { return state().open && !metaText(baselineKey).empty(); }
bool ModelExchange_i::HasRuntimeIds() { return state().open && dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled(); }

bool ModelExchange_i::CheckModel(const std::string& fullModelName) {
    int first = 0, second = 0;
    return Model_i::Get()->ReadDatabaseVersion(fullModelName, first, second) && first <= Model_i::Get()->GetDatabaseVersion();
}

bool ModelExchange_i::ConvertToRuntimeIds() {
    if (!state().open) return false;
    setQuietly("runtime_ids", store::Value_t(1));
    return dbv::ModelSharingInterface_c::s_RuntimeIdEnabled = true;
}

void ModelExchange_i::RefreshDerivedData() { Model_i::Get()->DropSolids(); }

void ModelExchange_i::RefreshCatalogs() {
    if (state().open) openCatalogs(tool_get_dir_from_filename(state().path));
}

void ModelExchange_i::ResetCaches(int) {
    Model_i::Get()->DropSolids();
    Model_i::Get()->ResetFaceTracking();
}

// ---- Other models

namespace {

using IsNewer_t = std::function<bool(const store::Object_s& present, const store::Object_s& incoming)>;

// An older copy still has what a connection, which stays as it is here, has given up since: bolts, and their points.
void leaveFormerPieces(const store::Store_c& other, const IsNewer_t& isNewer, Ids_t& ids) {
    const std::unordered_set<store::Guid_s> deleted = deletedIn(db());
    const auto isGone = [&](int id) {
        const store::Guid_s& guid = other.Find(id)->guid;
        return !db().Find(guid) && deleted.contains(guid);
    };
    const auto isNeeded = [&](int id) {  // by something new
        return std::ranges::any_of(other.Referrers(id), [&](int user) { return !db().Find(other.Find(user)->guid) && !isGone(user); });
    };
    std::unordered_set<int> left;
    for (const int id : deleted.empty() ? Ids_t() : ids) {
        const store::Object_s* father = other.Find(other.Find(id)->father);
        const store::Object_s* present = father ? db().Find(father->guid) : nullptr;
        if (present && !isNewer(*present, *father) && isGone(id) && !isNeeded(id)) left.insert(id);
    }
    // What the user had put on them went with them.
    const auto falls = [&](int id) {
        const store::Record_s& before = *other.Find(id)->record;
        const std::shared_ptr<store::Record_s> after = before.Clone();
        const auto isLeft = [&](int reference) { return left.contains(reference); };
        objects::EraseBesideReferences(*after, isLeft);
        store::MapReferences(*after, [&](int reference) { return isLeft(reference) ? 0 : reference; });
        return !objects::IsWhole(*after, before);
    };
    Ids_t open(left.begin(), left.end());
    for (size_t i = 0; i < open.size(); ++i) {
        const auto leave = [&](int id) {
            if (!left.contains(id) && isGone(id) && !isNeeded(id)) {
                left.insert(id);
                open.push_back(id);
            }
        };
        for (const int user : other.Referrers(open[i]))
            if (falls(user)) leave(user);
        for (const int made : other.Children(open[i])) leave(made);
    }
    const std::unordered_set<int> pieces = left;
    for (const int piece : pieces)
        for (const int point : referencesIn(other, piece))
            if (other.Get<db_point_s>(point) && isGone(point) &&
                std::ranges::all_of(other.Referrers(point), [&](int user) { return pieces.contains(user); }))
                left.insert(point);
    std::erase_if(ids, [&](int id) { return left.contains(id); });
}

// And the other way round: connections that are as they are there. One that has only run again there has not come itself.
void dropFormerPieces(const store::Store_c& other, const Ids_t& connections, bool isQuiet) {
    const std::unordered_set<store::Guid_s> deleted = deletedIn(other);
    Ids_t former;
    for (const int father : deleted.empty() ? Ids_t() : connections)
        std::ranges::copy_if(db().Children(father), std::back_inserter(former), [&](int id) {
            const store::Guid_s& guid = db().Find(id)->guid;
            return deleted.contains(guid) && !other.Find(guid);
        });
    if (former.empty()) return;
    const ChangeBracket bracket;
    std::optional<objects::Quiet_c> quiet;
    if (isQuiet) quiet.emplace();
    for (const int id : former)
        if (db().Find(id)) objects::Erase(id);
}

// A part that was made material of another one there, or a part again, keeps its GUID as an object of another kind. The one here gives way:
// by what comes in its place.
std::map<int, int> giveWay(const store::Store_c& other, const Ids_t& ids, const IsNewer_t& replaces) {
    std::map<int, int> former;
    for (const int id : ids) {
        const store::Object_s* const incoming = other.Find(id);
        const store::Object_s* const present = db().Find(incoming->guid);
        if (!present || present->type == incoming->type || !replaces(*present, *incoming)) continue;
        former[id] = present->id;
        store::HeaderChange_s header;
        header.guid = store::Guid_s::Make();
        db().SetHeader(present->id, header);
    }
    return former;
}

// A stranger's grid that stands here, too, such as the one with which models begin, doesn't come along.
void knowGrids(const store::Store_c& other, Ids_t& ids, std::map<int, int>& known) {
    const auto lineLike = [](const store::Store_c& database, int grid, const db_plane_s& line) {
        const Ids_t lines = database.Referrers(grid, DB_PLANE);
        const auto found = std::ranges::find_if(lines, [&](int id) {
            const auto& one = *database.Get<db_plane_s>(id);
            return one.axis == line.axis && one.name == line.name && geometry::Distance(one.p[0], line.p[0]) < 0.1;
        });
        return found == lines.end() ? 0 : *found;
    };
    std::set<int> left;
    for (const int theirs : other.Ids(DB_RASTER))
        for (const int ours : db().Ids(DB_RASTER)) {
            if (left.contains(theirs) || !sameContent(db(), *db().Find(ours), other, *other.Find(theirs))) continue;
            std::map<int, int> lines;
            for (const int line : other.Referrers(theirs, DB_PLANE)) lines[line] = lineLike(db(), ours, *other.Get<db_plane_s>(line));
            if (lines.size() != db().Referrers(ours, DB_PLANE).size() || std::ranges::count(lines | std::views::values, 0)) continue;
            lines[theirs] = ours;
            for (const auto& [there, here] : lines) left.insert(there);
            known.merge(lines);
        }
    std::erase_if(ids, [&](int id) { return left.contains(id); });
}

void dropFormer(const std::map<int, int>& former, const std::map<int, int>& ids) {
    const ChangeBracket bracket;
    for (const auto& [there, before] : former) objects::HandOver(before, ids.at(there));
    for (const auto& [there, before] : former) objects::Erase(before);
}

bool isNewer(const store::Object_s& present, const store::Object_s& incoming) { return incoming.modified > present.modified; }

// Of connections that were made here and there. The same one of them stays wherever both meet.
void leaveOneOfTwo(const Ids_t& madeHere, const Ids_t& came) {
    MadeTwice_s twice = FindMadeTwice(madeHere, {came.begin(), came.end()});
    const ChangeBracket bracket;
    for (const int id : twice.idle) objects::Erase(id);
    for (const auto& [ours, theirs] : twice.alike) {
        const store::Guid_s own = db().Find(ours)->guid, other = db().Find(theirs)->guid;
        objects::Erase(own < other ? theirs : ours);
        for (Conflict_s& conflict : twice.conflicts)
            if (own < other && conflict.guid == own.Text()) conflict.what = Conflict_s::Stayed;
    }
    TellConflicts(twice.conflicts, {});
    TellConflicts(FindMembersInJoints(madeHere, {came.begin(), came.end()}), {});
    NoteMadeByBoth(madeHere, {came.begin(), came.end()}, {});
}

// The other model may have given them to something else. A shape that it has by another number was given that by both.
std::vector<KnownNumber_s> ofShapesUnknownTo(const store::Store_c& other, std::vector<KnownNumber_s> numbers) {
    std::map<SeriesName_s, const db_numbering_s*> series;
    for (const int id : other.Ids(DB_NUMBERING_SERIES)) {
        const auto* const record = other.Get<db_numbering_s>(id);
        series.emplace(SeriesName_s{record->kind, record->prefix, record->start}, record);
    }
    std::erase_if(numbers, [&series](const KnownNumber_s& one) {
        const auto there = series.find(one.series);
        return one.shape.empty() || (there != series.end() && there->second->numbers.contains(one.shape));
    });
    return numbers;
}

// Of the marks that these objects had, those on issued drawings or in NC files: all that had them is gone, or has `changed`.
std::vector<KnownNumber_s> marksMade(const store::Store_c& model, const Issued_c& issued, const Numbers_t& before,
                                     const std::unordered_set<int>& changed) {
    std::set<std::tuple<int, std::string, int>> marks;
    for (const auto& [id, number] : before)
        if (const store::Object_s* const row = model.Find(id); row && number.number && issued.Has(id, number))
            marks.emplace(numberingKind(row->type), number.prefix, number.number);
    if (marks.empty()) return {};
    std::vector<KnownNumber_s> made = numbersWithoutObject(model, changed);
    std::erase_if(made, [&marks](const KnownNumber_s& one) {
        return one.shape.empty() || !marks.contains({one.series.kind, one.series.prefix, one.number});
    });
    return made;
}

db_number_s numberIn(const std::string& mark) {  // "P/12"
    const size_t slash = mark.rfind('/');
    return {mark.substr(0, slash), std::atoi(mark.c_str() + slash + 1), 0, 0};
}

std::vector<KnownNumber_s> marksMadeHere(const Issued_c& issued, const std::map<int, std::string>& marksBefore,
                                         const std::unordered_set<int>& arrived, std::unordered_set<int> changed) {
    std::ranges::copy_if(objectsOfKind(ASSEMBLIES), std::inserter(changed, changed.end()), [](int id) { return !areMembersUpToDate(id); });
    Numbers_t before;
    for (const int id : changed)
        if (const auto mark = marksBefore.find(id); mark != marksBefore.end())
            before.emplace(id, numberIn(mark->second));
        else if (positionOf(id) && !arrived.contains(id))
            before.emplace(id, *positionOf(id));
    return marksMade(db(), issued, before, changed);
}

// Of an object that was changed in one model only, that state holds; else the later one, and the user hears what the other one was.
class ChangedInBoth_c {
public:
    explicit ChangedInBoth_c(const store::Store_c& copy) : copy(copy), lists(copy), parting(partingFrom(copy)) {
        for (const int id : parting ? db().Ids() : Ids_t())
            if (isChangedHere(*db().Find(id))) changedHere.insert(id);
        for (const int type : {DB_JOINT, DB_MACRO})
            for (const int id : parting ? db().Ids(type) : Ids_t())
                if (const auto* component = secondariesOf(db().Find(id)); component) beams[id] = *component;
        for (const auto& [id, its] : beams)
            if (const auto cutOff = objects::CutOffWhenLetGo(*db().Find(id))) partedHere[id] = {*cutOff, partsCutBy(db(), id)};
        if (parting) DecideRuns();
        for (const int id : changedHere) NoteShaped(id);
    }

    const std::optional<Parting_s>& Parting() const { return parting; }
    const std::map<int, store::Object_s>& Former() const { return former; }

    bool IsReplaced(const store::Object_s& present, const store::Object_s& incoming) const {
        if (isHeld(present) || joinsHeld(present)) return false;
        if (const std::optional<bool> isRunReplaced = runOf(present)) return *isRunReplaced;
        const bool isOurs = isOwnHere(present), isTheirs = isOwnThere(incoming);
        if (isOurs != isTheirs) return isTheirs;
        if (isChangedHere(present) != isChangedThere(incoming)) return isChangedThere(incoming);  // by the lines of a grid
        const bool hasOurs = hasOwnValues(present), hasTheirs = hasOwnValues(incoming);           // the connection gives the others anew
        if (!isOurs) return isNewer(present, incoming);
        return present.father && hasOurs != hasTheirs ? hasTheirs : isLaterThere(*parting, present, incoming);
    }

    using GivenNumber_t = std::tuple<int, std::string, int>;  // kind of objects, prefix and number

    // Marks are given once for both: one that was given there to what is as it was here, or was taken from here, comes along.
    void TakeMarks(const Transfer_s& came, const std::map<int, std::string>& marksBefore) const {
        const int known = parting ? parting->knownThere : 0;
        const auto isMarkedHere = [&](int id) {
            const int stamp = stampsOf(id).position;
            return stamp > known && !parting->takenFromIt.contains(stamp);
        };
        const auto isGivenHere = [&](int id) {  // the mark, since both went on apart
            const int stamp = stampsOf(id).position;
            return parting && stamp > parting->stamp && !parting->takenFromIt.contains(stamp);
        };
        const auto isShapedHere = [&](int id) { return stampsOf(id).content > known || shapedHere.contains(id); };
        const auto setNumber = [](int id, const db_number_s& number) {
            const std::shared_ptr<store::Record_s> record = db().Find(id)->record->Clone();
            const_cast<db_number_s&>(*numberOf(record.get())) = number;
            db().Update(*record);
        };
        std::unordered_set<int> arrived(came.inserted.begin(), came.inserted.end());
        arrived.insert(came.updated.begin(), came.updated.end());
        std::vector<Conflict_s> told;
        const auto tell = [&told](Conflict_s::What_e what, int id, const db_number_s& before, const db_number_s& now) {
            const auto text = [id](const db_number_s& one) { return one.number ? markText(numberingKindOf(id), one, id) : std::string(); };
            told.push_back(LostConflict(what, *db().Find(id)));
            told.back().fields = {{"mark", text(before), text(now)}};
        };
        std::set<std::string> marks;  // equal parts share one
        std::set<GivenNumber_t> marksThere;
        Ids_t marked;
        Ids_t outdated;
        std::unordered_set<int> outdatedThere;
        Numbers_t othersThere;  // marks there of what is something else here, or gone
        std::vector<const db_numbering_s*> series;
        for (const int id : copy.Ids(DB_NUMBERING_SERIES)) series.push_back(copy.Get<db_numbering_s>(id));
        const auto hasKeptMark = [&series](int there, int here) {  // when it was numbered there as it has come
            return std::ranges::any_of(series, [&](const db_numbering_s* one) {
                const int* const seen = one->seen.Find(there);
                return seen && *seen == stateOf(here);
            });
        };
        std::unordered_set<int> others;  // than what their marks there are for
        for (const auto& [there, here] : came.ids)
            if (positionOf(here) && !db().Get<db_assembly_s>(here) && isShapedHere(here) && !hasKeptMark(there, here)) others.insert(here);
        const auto hasOthers = [&others](int here) {
            const auto isOther = [&others](int member) { return others.contains(member); };
            return db().Get<db_assembly_s>(here) &&
                   (std::ranges::any_of(membersOf(here), isOther) || std::ranges::any_of(membersBelow(here), isOther));
        };
        const auto isAnotherOne = [&](int there, int here) {
            if (!db().Get<db_assembly_s>(here)) return others.contains(here);
            return hasOthers(here) || (isShapedHere(here) && !hasKeptMark(there, here));
        };
        std::set<GivenNumber_t> carried;  // by what is as it was here
        for (const int kind : {PARTS, BARS, ASSEMBLIES})
            for (const int id : objectsOfKind(kind))
                if (!arrived.contains(id)) carried.emplace(kind, positionOf(id)->prefix, positionOf(id)->number);
        MarksOfCopy_s given{parting ? parting->knownThere : 0};
        given.basis = Basis_s::Of(copy).Text();
        for (const db_numbering_s* const one : series) given.series.emplace(SeriesName_s{one->kind, one->prefix, one->start}, *one);
        const Issued_c issuedThere(copy), issuedHere(db());
        for (const auto& [there, here] : came.ids) {
            const db_number_s* const theirs = positionOf(here) ? numberOf(copy.Find(there)->record.get()) : nullptr;
            const bool isIssuedThere = theirs && issuedThere.Has(there, *theirs);
            if (theirs && parting && parting->markedThere.contains(there)) given.there[here] = *theirs;
            const auto replaced = marksBefore.find(here);
            const std::string ours = replaced != marksBefore.end() ? replaced->second : arrived.contains(here) ? "" : numberedMark(here);
            const bool isSettled = parting && parting->marksTakenBefore.contains(there);  // it has the mark that it got then
            if (isSettled) given.settled.insert(here);
            if (theirs && theirs->number && hasKeptMark(there, here)) given.current.push_back(here);
            const bool isAnother = isAnotherOne(there, here);
            const auto was = former.find(here);
            std::optional<db_number_s> before;
            if (was != former.end() && numberOf(was->second.record.get()))
                before = *numberOf(was->second.record.get());
            else if (replaced != marksBefore.end() && (isSettled || isAnother))
                before = numberIn(replaced->second);
            if (theirs && isAnother) othersThere.emplace(there, *theirs);
            const bool isIssuedHere =  // and is still that piece
                before && !isIssuedThere && issuedHere.Has(here, *before) && isNumberUpToDate(here);
            const bool isOursKept = before && arrived.contains(here) && positionOf(here) && (isAnother || isIssuedHere || isSettled);
            if (isOursKept) setNumber(here, *before);
            if (isIssuedThere || (isOursKept && isIssuedHere)) given.issued.insert(here);
            if (!theirs || !theirs->number || ours.empty()) {
                // new here, or nobody there has numbered it
            } else if (theirs->prefix + "/" + std::to_string(theirs->number) == ours) {
                given.alike.insert(here);
            } else if (isOursKept) {
                const auto nameOf = [here](const db_number_s& one) { return GivenNumber_t{numberingKindOf(here), one.prefix, one.number}; };
                const bool isMarkedThere = before->number && parting && parting->markedThere.contains(there);
                const bool getsNewOne = isAnother && carried.contains(nameOf(*before));
                if (isMarkedThere && marksThere.insert(nameOf(*theirs)).second)
                    tell(Conflict_s::RemarkedThere, here, *theirs, getsNewOne ? db_number_s() : *before);
            } else if (arrived.contains(here) && !ours.ends_with("/0") && isGivenHere(here) && marks.insert(ours).second) {
                tell(Conflict_s::Remarked, here, numberIn(ours), *theirs);
            }
            const db_number_s* const number = positionOf(here);
            const bool isOursAlone = !arrived.contains(here) || (theirs && !theirs->number);
            if (!number || !number->number || !parting || (isOursAlone && isNumberUpToDate(here))) continue;
            const bool isOfBoth = isAnother && numberingKindOf(here) != ASSEMBLIES;  // these are known by their parts
            const bool isLast = !isOfBoth && parting->numberedLastThere.contains(there),
                       isChanged = !isLast && (!arrived.contains(here) || parting->changedThere.contains(there));
            if (isLast || (isChanged && hasKeptMark(there, here)))
                given.given[here] = *number;
            else if (isChanged && outdatedThere.insert(there).second)
                outdated.push_back(here);
        }
        if (parting) {
            given.pieces = IssuedPieces_c(copy).Untold();
            const bool areOfOneBasis = Basis_s::Of(copy) == Basis_s::Stored();
            const std::vector<KnownNumber_s> there = numbersWithoutObject(copy, outdatedThere);
            if (areOfOneBasis) {
                given.gone = ofShapesUnknownTo(db(), numbersWithoutObject(copy, {}));
                std::unordered_set<int> changed = arrived;
                for (const int kind : {PARTS, BARS, ASSEMBLIES})
                    std::ranges::copy_if(objectsOfKind(kind), std::inserter(changed, changed.end()),
                                         [](int id) { return !isNumberUpToDate(id); });
                for (const int type : {DB_PART, DB_REBAR, DB_ASSEMBLY})
                    for (const int id : copy.Ids(type))
                        if (!came.ids.contains(id) || !db().Find(came.ids.at(id)))
                            othersThere.emplace(id, *numberOf(copy.Find(id)->record.get()));
                const auto idsThere = othersThere | std::views::keys;
                given.made = marksMade(copy, issuedThere, othersThere, {idsThere.begin(), idsThere.end()});
                std::ranges::move(marksMadeHere(issuedHere, marksBefore, arrived, changed), std::back_inserter(given.made));
                std::vector<KnownNumber_s> here = ofShapesUnknownTo(copy, numbersWithoutObject(db(), changed));
                std::set<std::pair<int, std::string>> known;  // to the copy, which may have given them to something else; or not gone
                for (const auto& [id, mark] : marksBefore)
                    if (!isMarkedHere(id) || numberedMark(id) == mark) known.emplace(numberingKindOf(id), mark);
                std::erase_if(here, [&known](const KnownNumber_s& one) {
                    return known.contains({one.series.kind, one.series.prefix + "/" + std::to_string(one.number)});
                });
                std::ranges::move(here, std::back_inserter(given.gone));
            }
            learnNumbers(there, areOfOneBasis);
        }
        noteChangedByOthers(outdated);
        for (const auto& [there, here] : came.ids) {
            const bool isNew =
                parting && !arrived.contains(here) && db().Find(here) && !parting->marksTakenBefore.contains(there) &&
                (parting->markedThere.contains(there) || !isMarkedHere(here));  // it has seen ours, and another one holds there
            const db_number_s* const theirs = isNew ? numberOf(copy.Find(there)->record.get()) : nullptr;
            const db_number_s* const ours = theirs ? positionOf(here) : nullptr;
            if (!ours || !theirs->number || isAnotherOne(there, here)) continue;
            if (theirs->number == ours->number && theirs->prefix == ours->prefix) continue;
            const bool isKept = isMarkedHere(here) || lockOfMark(here);
            if (isKept || parting->numberedLastThere.contains(there) || given.given.contains(here)) given.given[here] = *theirs;
            if (ours->number && (isKept || isGivenHere(here)) && marks.insert(numberedMark(here)).second)
                tell(isKept ? Conflict_s::Stayed : Conflict_s::Remarked, here, *ours, *theirs);
            if (isKept) continue;
            setNumber(here, *theirs);
            marked.push_back(here);
        }
        noteNumbersOfOthers(marked);
        TellConflicts(told, {});
        NoteMarksOfCopy(std::move(given));
    }

    // New pieces there of components that stay as they are here.
    void LeavePieces(Ids_t& ids) const {
        std::erase_if(ids, [this](int id) {
            const store::Object_s* row = copy.Find(id);
            const bool isNew = row->father && !db().Find(row->guid);
            while (row && row->father) row = copy.Find(row->father);
            const store::Object_s* const component = isNew && row ? db().Find(row->guid) : nullptr;
            return component && runOf(*component) == false;
        });
    }
    // And the other way round.
    void DropPieces() const {
        const ChangeBracket bracket;
        const objects::Quiet_c quiet;
        for (const auto& [component, isReplaced] : runs)
            for (const int piece : isReplaced ? withMembers(db(), db().Children(component)) : Ids_t())
                if (const store::Object_s* const row = db().Find(piece); row && !copy.Find(row->guid)) objects::Erase(piece);
    }

    void Note(const store::Object_s& present, const store::Object_s& incoming, bool isReplaced) {
        if (isReplaced && (present.type == DB_PART || present.type == DB_POINT || isChangedHere(present)))
            former.emplace(present.id, present);
        const bool isRefusedThere = isReplaced && parting && parting->keptThere.contains(incoming.id);
        const bool isOfBoth = isOwnHere(present) && isOwnThere(incoming);
        if (isOfBoth) contested.insert(present.id);
        const bool isRefused = isChangedThere(incoming) && isHeld(present);
        if (!isRefused && ((!isOfBoth && !isRefusedThere) || runOf(present))) return;
        const bool isMadeAnew = present.father && !(hasOwnValues(present) && hasOwnValues(incoming));
        if (isMadeAnew || followsParts(present) || sameContent(db(), present, copy, incoming)) return;
        const Conflict_s conflict = ReplacedConflict(
            db(), present, [](int id) { return nameIn(db(), id); }, incoming, [this](int id) { return nameIn(copy, id); },
            [&](const std::string& field) { return !IsComponentType(present.type) || !isPlaceOfComponent(field); });
        if (IsComponentType(present.type) && conflict.fields.empty()) return;
        conflicts.push_back(conflict);
        if (isReplaced)
            replaced += writtenInFull(present);
        else
            conflicts.back().what = isRefused ? Conflict_s::LockedHere : Conflict_s::Stayed;
    }

    // What only one of them has changed stays, field by field. None: one of them has it as it was, or holds as a whole. `isPlaceLeft`: that
    // of a grid, whose lines are joined afterwards.
    std::optional<bool> Merge(const store::Object_s& present, const store::Object_s& incoming, bool isPlaceLeft) {
        const bool isOfBoth = parting && parting->areFieldsKnown && isChangedHere(present) && isChangedThere(incoming);
        if (!isOfBoth || present.father || present.type == DB_POINT || present.type != incoming.type || isHeld(present) || runOf(present))
            return std::nullopt;
        const bool isReplaced = IsReplaced(present, incoming);
        const auto here = parting->fieldsHere.find(present.id), there = parting->fieldsThere.find(incoming.id);
        const ChangedFields_s none, &ours = here == parting->fieldsHere.end() ? none : here->second,
                                    &theirs = there == parting->fieldsThere.end() ? none : there->second;
        const auto changedBy = [&](const std::string& field) {
            if (isPlaceLeft && IsPlaceOfGrid(field)) return FieldMerge_c::Ours;
            const bool followsParts = IsComponentType(present.type) && isPlaceOfComponent(field);
            if (followsParts) return isReplaced ? FieldMerge_c::Theirs : FieldMerge_c::Ours;
            for (const auto set : {&ChangedFields_s::own, &ChangedFields_s::dragged}) {
                const bool isOurs = (ours.*set).contains(field), isTheirs = (theirs.*set).contains(field);
                if (isOurs && isTheirs && set == &ChangedFields_s::own && !lists.AreAlike(present, incoming, field))
                    return FieldMerge_c::Both;
                if (isOurs != isTheirs) return isOurs ? FieldMerge_c::Ours : FieldMerge_c::Theirs;
            }
            return isReplaced ? FieldMerge_c::Theirs : FieldMerge_c::Ours;
        };
        const NameOf_t nameHere = [](int id) { return nameIn(db(), id); }, nameThere = [this](int id) { return nameIn(copy, id); };
        FieldMerge_c merge(fieldsAsText(*present.record, nameHere), fieldsAsText(*incoming.record, nameThere), changedBy);
        merge.SetAttributes(present.attributes.get(), incoming.attributes.get(), changedBy);
        contested.insert(present.id);
        if (merge.IsDisputed()) {
            conflicts.push_back(ReplacedConflict(db(), present, nameHere, incoming, nameThere,
                                                 [&](const std::string& field) { return merge.IsDisputed(field); }));
            if (isReplaced)
                replaced += writtenInFull(present);
            else
                conflicts.back().what = Conflict_s::Stayed;
        }
        if (!merge.TakesTheirs() && !(merge.IsDisputed() && isReplaced)) return false;
        if (!isReplaced) merge.LetOursHold();
        former.emplace(present.id, present);
        merges.emplace(present.id, std::move(merge));
        return true;
    }
    void KeepOurs(store::Record_s& theirs) const {
        if (const auto merge = merges.find(theirs.id); merge != merges.end()) merge->second.Merge(*former.at(theirs.id).record, theirs);
    }
    void KeepOurs(int id, store::Attributes_t& theirs) const {
        if (const auto merge = merges.find(id); merge != merges.end()) merge->second.Merge(former.at(id).attributes.get(), theirs);
    }

    void JoinLists(const Transfer_s& came) const { lists.Join(came); }

    bool Tell() const {  // false: nothing may be replaced
        if (!keepConflicts(replaced)) return false;
        TellConflicts(conflicts, {});
        return true;
    }

    // So that what has come doesn't count as changed here next time, and the other model knows that its changes were seen.
    void Remember(bool hasTaken) const {
        if (!parting || (!hasTaken && conflicts.empty())) return;
        const std::string note = std::to_string(hasTaken ? currentStamp() + 1 : -currentStamp()) + ' ' + parting->lastThere + '\n';
        if (hasTaken)
            db().SetMeta(importNotes, metaText(importNotes) + note);
        else
            setQuietly(importNotes, store::Value_t(metaText(importNotes) + note));
    }

    bool HasWorkHere() const {
        return std::ranges::any_of(changedHere, [](int id) { return !isOwnBusiness(db().Find(id)->type); });
    }

    // Connections that have only gone along with lines there do so here, too.
    void LeaveRunsToLines() {
        for (const auto& [id, its] : beams) {
            const store::Object_s &component = *db().Find(id), *const other = copy.Find(component.guid);
            if (component.father || !other) continue;
            const Ids_t all = withMembers(copy, {other->id});
            const auto isDragged = [this](int one) { return parting->draggedThere.contains(one); };
            const auto isLeft = [&](int one) { return isDragged(one) || !parting->changedThere.contains(one); };
            if (std::ranges::any_of(all, isDragged) && std::ranges::all_of(all, isLeft)) runs[id] = false;
            if (!runs.contains(id) && HasOnlyFollowedLines(id, *other)) runs[id] = false;
        }
    }

    // What the other one has made anew for his parts stands at places where these are no longer: it is built again for the parts of both.
    bool HasOnlyFollowedLines(int id, const store::Object_s& other) const {
        const Ids_t ours = withMembers(db(), {id}), theirs = withMembers(copy, {other.id});
        const auto isDragged = [this](int one) { return parting->draggedHere.contains(one); };
        const auto isLeft = [&](int one) { return isDragged(one) || !isChangedHere(*db().Find(one)); };
        const auto hasOwn = [](const store::Store_c& database, const Ids_t& all) {
            return std::ranges::any_of(all, [&](int piece) { return database.Find(piece)->father && hasOwnValues(*database.Find(piece)); });
        };
        return std::ranges::any_of(ours, isDragged) && std::ranges::all_of(ours, isLeft) && !hasOwn(copy, theirs) &&
               !objects::CutOffWhenLetGo(other) && !objects::HasLostParts(other) &&
               ValuesOfComponent(*db().Find(id), [](int one) { return nameIn(db(), one); }) ==
                   ValuesOfComponent(other, [this](int one) { return nameIn(copy, one); });
    }

    Ids_t ConnectionsAsThere(const Transfer_s& came) const {
        std::set<int> all(came.updated.begin(), came.updated.end());
        const auto isNew = [this](int stamp) { return stamp > parting->knownThere && !parting->takenFromIt.contains(stamp); };
        for (const auto& [id, its] : beams) {
            const store::Object_s* const row = db().Find(id);
            if (row && copy.Find(row->guid) && !changedHere.contains(id) && !isNew(stampsOf(id).members)) all.insert(id);
        }
        return {all.begin(), all.end()};
    }

    // They were made for neither what has come alone nor what was here alone. `isAllOurs`: lines will take along what is here.
    Ids_t Components(const Transfer_s& came, bool isAllOurs) const {
        if (changedHere.empty()) return {};
        std::set<int> changedByOthers = contested;
        for (const Ids_t& some : {came.inserted, came.updated}) changedByOthers.insert(some.begin(), some.end());
        return componentsOfBoth(changedByOthers, [&](int id) { return isAllOurs || changedHere.contains(id); });
    }

    void LeaveLockedParts(const Transfer_s& came) {
        const std::set<int> refused = OnHeldParts(came.inserted, [this](const store::Object_s& part) { return isHeld(part); });
        if (refused.empty()) return;
        const ChangeBracket bracket;
        for (const int id : refused) {
            if (!db().Find(id)) continue;
            conflicts.push_back(LostConflict(Conflict_s::LockedHere, *db().Find(id)));
            objects::Erase(id);
        }
    }

    // What one has moved off its joint stays off it, though the connection of the other one still holds it.
    void LeaveParted(const Transfer_s& came) const {
        const objects::Quiet_c quiet;  // it is built again with all others
        std::map<int, int> here = came.ids;
        for (const auto& [id, its] : beams) {
            const store::Object_s *const row = db().Find(id), *const other = row ? copy.Find(row->guid) : nullptr;
            const auto ours = partedHere.find(id);
            const std::optional<double> cutOffThere = other ? objects::CutOffWhenLetGo(*other) : std::nullopt;
            if (!row || (!cutOffThere && ours == partedHere.end())) continue;
            std::set<int> held;  // by the one who has moved the other parts away
            if (cutOffThere)
                for (const int part : partsCutBy(copy, other->id)) held.insert(here[part]);
            else
                held = ours->second.held;
            for (const int part : partsCutBy(db(), id))
                if (!held.contains(part)) objects::LetGoOf(id, part, cutOffThere ? *cutOffThere : ours->second.cutOff);
        }
    }

    void JoinBehindWebs(const Transfer_s& came) const {
        const std::set<int> inserted(came.inserted.begin(), came.inserted.end());
        joinBehindWebs(inserted, [this](int id) { return changedHere.contains(id) && !copy.Find(db().Find(id)->guid); });
    }

    // A connection keeps a beam that only one side has: the other one has deleted it, or not heard of it yet. Answers those that have got
    // one.
    Ids_t JoinBeamsOfBoth(const Transfer_s& came) const {
        const std::unordered_set<int> inserted(came.inserted.begin(), came.inserted.end());
        Ids_t joined;
        for (const auto& [there, here] : came.ids) {
            const auto ours = beams.find(here);
            const Ids_t* const theirs = secondariesOf(copy.Find(there));
            const Ids_t* const present = ours == beams.end() ? nullptr : secondariesOf(db().Find(here));
            if (!theirs || !present) continue;
            const bool isOursNew = hasOtherBeams(parting->fieldsHere, here), isTheirsNew = hasOtherBeams(parting->fieldsThere, there);
            Ids_t all;
            if (isOursNew == isTheirsNew) all = *present;
            const size_t most = std::max(ours->second.size(), theirs->size());  // it may have room for no more
            const auto add = [&](int beam) {
                if (all.size() < most) objects::addOnce(all, beam);
            };
            for (const int beam : ours->second)
                if (const store::Object_s* row = db().Find(beam); row && (isOursNew > isTheirsNew || !copy.Find(row->guid))) add(beam);
            for (const int beam : *theirs)
                if (const auto found = came.ids.find(beam);
                    found != came.ids.end() && db().Find(found->second) && (isTheirsNew > isOursNew || inserted.contains(found->second)))
                    add(found->second);
            if (all == *present) continue;
            const std::shared_ptr<store::Record_s> record = db().Find(here)->record->Clone();
            dynamic_cast<db_component_fields_s&>(*record).secondaries = all;
            if (db().Update(*record)) joined.push_back(here);
        }
        return joined;
    }

    // Both had them when the copy was made, and nobody has touched them there: what was undone here leaves no trace.
    Ids_t GoneHere(const Transfer_s& came) const {
        const std::unordered_set<int> inserted(came.inserted.begin(), came.inserted.end());
        Ids_t gone;
        for (const auto& [there, here] : came.ids)
            if (parting && inserted.contains(here) && !parting->changedThere.contains(there) && !copy.Find(there)->father)
                gone.push_back(here);  // pieces go with their connection
        return gone;
    }

    std::set<int> ChangedOf(const Ids_t& objects) const {  // or moved
        std::set<int> changed;
        const auto isOurs = [this](int id) { return changedHere.contains(id); };
        for (const int id : objects)
            if (std::ranges::any_of(objects::WithTheirPoints({id}), isOurs)) changed.insert(id);
        return changed;
    }
    std::set<int> ChangedThereOf(const Transfer_s& came) const {  // new here, and old there
        const std::unordered_set<int> inserted(came.inserted.begin(), came.inserted.end());
        std::set<int> changed;
        for (const auto& [there, here] : came.ids)
            if (parting && inserted.contains(here) && parting->changedThere.contains(there) && deletedHere.contains(copy.Find(there)->guid))
                changed.insert(here);
        return changed;
    }

    // What one has put on a part follows what the other has done to it.
    void BringDetailsToTheirParts(const Transfer_s& came, bool areAllLeft) {
        std::set<int> arrived(came.inserted.begin(), came.inserted.end()), parts, details;
        arrived.insert(came.updated.begin(), came.updated.end());
        std::map<int, int> there;
        for (const auto& [foreign, here] : came.ids) there.emplace(here, foreign);
        for (const Ids_t& some : {came.inserted, came.updated, Ids_t(changedHere.begin(), changedHere.end())})
            for (const int id : some) {
                const store::Object_s* const row = db().Find(id);
                const Ids_t its = !row                    ? Ids_t()
                                  : row->type == DB_POINT ? db().Referrers(id, DB_PART)
                                  : row->type == DB_PART  ? Ids_t{id}
                                                          : Ids_t();
                parts.insert(its.begin(), its.end());
                if (row && areAllLeft && !row->father && !IsComponentType(row->type))  // something new on a part that is as here
                    std::ranges::copy_if(referencesIn(db(), id), std::inserter(parts, parts.end()),
                                         [](int one) { return db().Find(one) && db().Find(one)->type == DB_PART; });
            }
        for (const int part : parts) MoveAndLengthen(part, there);
        const std::set<int> shared = ShareWithPieces(came, there, areAllLeft);
        for (const int part : parts)
            for (const int id : objects::DetailsOf(part))
                if (!shared.contains(id)) details.insert(id);
        Ids_t ours, theirs;
        for (const int id : details) {
            const std::set<int> all = objects::WithTheirPoints({id});
            const auto isIn = [&](const auto& some) { return std::ranges::any_of(all, [&](int one) { return some.contains(one); }); };
            if (isIn(arrived))
                theirs.push_back(id);
            else if (isIn(changedHere))
                ours.push_back(id);
        }
        Ids_t left = objects::FollowParts(ours, [&](int part) { return placeHere(part); });
        std::ranges::copy(objects::FollowParts(theirs, [&](int part) { return placeThere(part, there); }), std::back_inserter(left));
        for (const int id : left) conflicts.push_back(LostConflict(Conflict_s::LeftBehind, *db().Find(id)));
        objects::ForgetShapes();  // else they would follow once more
        std::ranges::copy(BarsAndOpeningsOfBoth(arrived, [this](int id) { return changedHere.contains(id); }),
                          std::back_inserter(conflicts));
    }

    Ids_t DeletedThere() const {
        Ids_t deleted;
        for (const int id : parting ? copy.Ids(DB_DELETED_TRACE) : Ids_t()) {
            const auto* trace = copy.Get<db_deleted_s>(id);
            const store::Guid_s guid = store::Guid_s::Parse(trace->guid);
            const store::Object_s* row = trace->stamp > parting->stamp && !copy.Find(guid) ? db().Find(guid) : nullptr;
            if (row && row->type == trace->objectType && !row->father) deleted.push_back(row->id);
        }
        return deleted;
    }

    // Of two parts that have been combined here, the copy may have something new on the second one: it comes on the whole.
    void KnowTakenIn(Ids_t& ids, std::map<int, int>& known) const {
        const std::map<store::Guid_s, int> wholes = parting ? objects::Wholes() : std::map<store::Guid_s, int>();
        std::set<int> left;
        for (const int id : wholes.empty() ? Ids_t() : copy.Ids(DB_PART)) {
            const auto whole = wholes.find(copy.Find(id)->guid);
            if (whole == wholes.end() || db().Find(whole->first) || parting->changedThere.contains(id)) continue;
            known[id] = whole->second;
            left.insert(id);
        }
        const auto isLeft = [&](int id) { return left.contains(id); };
        const std::set<int> parts = left;
        for (const int part : parts)
            for (const int its : referencesIn(copy, part)) {  // its points and its assembly
                const Ids_t users = copy.Referrers(its);
                const bool isOnlyIts = std::ranges::all_of(users, isLeft) || (copy.Get<db_assembly_s>(its) && users.size() == 1);
                if (isOnlyIts && !db().Find(copy.Find(its)->guid)) left.insert(its);
            }
        std::erase_if(ids, isLeft);
    }
    // And the other way round. Answers what has gone with that.
    std::set<int> HandOverTakenIn(const Ids_t& deletedThere) const {
        const ChangeBracket bracket;
        const std::map<store::Guid_s, int> wholes = parting ? objects::Wholes() : std::map<store::Guid_s, int>();
        std::set<int> gone;
        for (const int id : deletedThere) {
            const store::Object_s* const row = db().Find(id);
            const auto whole = row ? wholes.find(row->guid) : wholes.end();
            if (whole == wholes.end() || changedHere.contains(id)) continue;
            objects::HandOverTo(whole->second, id);
            objects::Erase(id);
            gone.insert(id);
        }
        return gone;
    }

    std::vector<std::string> DrawingsThere() const {  // that have been made or changed since the last import
        std::vector<std::string> names;
        for (const int id : parting ? copy.Ids(DB_DRAWING) : Ids_t()) {
            const store::Object_s &row = *copy.Find(id), *const present = db().Find(row.guid);
            const auto contentOf = [](const store::Object_s& drawing) { return TextField_c::Of(*drawing.record, "file"); };
            if (!parting->drawnThere.contains(id) || (present && contentOf(*present) == contentOf(row))) continue;
            std::string name;
            std::istringstream words(TextField_c::Of(*row.record, "key") + ' ' + TextField_c::Of(*row.record, "name"));
            for (std::string word; words >> word;) name += (name.empty() ? "" : " ") + word;
            names.push_back(name);
        }
        return names;
    }

private:
    void NoteShaped(int id) {  // the parts that it drills, cuts or ends, and their assemblies
        const store::Object_s& row = *db().Find(id);
        if (isOwnBusiness(row.type)) return;  // a drawing shows parts
        Ids_t shaped{id};
        if (!IsComponentType(row.type)) std::ranges::copy(referencesIn(db(), id), std::back_inserter(shaped));
        for (const int user : row.type == DB_POINT ? db().Referrers(id) : Ids_t())
            if (!IsComponentType(db().Find(user)->type)) {
                shaped.push_back(user);
                std::ranges::copy(referencesIn(db(), user), std::back_inserter(shaped));
            }
        for (const int one : shaped) {
            if (!db().Get<db_part_s>(one) && !db().Get<db_rebar_s>(one)) continue;
            shapedHere.insert(one);
            const Ids_t above = assembliesAbove(one);
            shapedHere.insert(above.begin(), above.end());
        }
    }

    std::optional<bool> runOf(const store::Object_s& row) const {
        const store::Object_s* top = &row;
        while (const store::Object_s* const father = db().Find(top->father)) top = father;
        const auto found = runs.find(top->id);
        return found == runs.end() ? std::nullopt : std::optional(found->second);
    }

    // The copy has had what was made here, and has something else now.
    bool HasSeenOther(int component, int there) const {
        Ids_t all = withMembers(db(), {component});
        const Ids_t others = withMembers(copy, {there});
        const auto isAsThere = [&](int id) {
            const store::Object_s *const row = db().Find(id), *const other = copy.Find(row->guid);
            return other && sameContent(db(), *row, copy, *other);
        };
        if (parting->knownThere == parting->stamp || (all.size() == others.size() && std::ranges::all_of(all, isAsThere))) return false;
        for (const int input : referencesIn(db(), component)) {
            all.push_back(input);
            std::ranges::copy(referencesIn(db(), input), std::back_inserter(all));
        }
        return std::ranges::none_of(all, [this](int id) { return db().Find(id) && isChangedHere(*db().Find(id)); });
    }

    // Both have moved one column, and one place holds: with it what connections have made there, unless a user has changed that.
    void DecideRuns() {
        const auto here = [](int id) { return nameIn(db(), id); };
        const auto there = [this](int id) { return nameIn(copy, id); };
        std::map<store::Guid_s, bool> moved, alone;  // by both: whether the copy's holds; by one: whether that was there
        const auto isSame = [&](const store::Object_s& one, const store::Object_s& other) {
            return fieldsAsText(*one.record, here) == fieldsAsText(*other.record, there);
        };
        const auto look = [&](const store::Object_s* present, const store::Object_s* incoming) {
            if (!present || !incoming) {
                alone[(present ? present : incoming)->guid] = !present;
                return;
            }
            const bool isOurs = isChangedHere(*present), isTheirs = isChangedThere(*incoming) && !isHeld(*present);
            if ((!isOurs && !isTheirs) || isSame(*present, *incoming)) return;
            if (isOurs && isTheirs)
                moved[present->guid] = isLaterThere(*parting, *present, *incoming);
            else
                alone[present->guid] = isTheirs;
        };
        for (const auto& [id, its] : beams) {
            const store::Object_s &component = *db().Find(id), *const other = copy.Find(component.guid);
            if (component.father || !other || (!isChangedHere(component) && !isChangedThere(*other))) continue;
            if (HasSeenOther(id, other->id)) {
                runs[id] = true;
                continue;
            }
            moved.clear();
            alone.clear();
            for (const store::Store_c* const database : {&static_cast<const store::Store_c&>(db()), &copy})
                for (const int input : referencesIn(*database, database == &copy ? other->id : id)) {
                    Ids_t all{input};
                    for (const int point : referencesIn(*database, input))
                        if (database->Get<db_point_s>(point)) all.push_back(point);
                    for (const int one : all)
                        if (const store::Object_s* const row = database->Find(one)) look(db().Find(row->guid), copy.Find(row->guid));
                }
            const auto isOneSided = [](const auto& some, bool isTheirs) {
                return std::ranges::all_of(some, [&](const auto& one) { return one.second == isTheirs; });
            };
            const bool isReplaced = !moved.empty() && moved.begin()->second;
            const auto hasOwn = [](const store::Store_c& database, int top) {
                return std::ranges::any_of(withMembers(database, database.Children(top)),
                                           [&](int piece) { return hasOwnValues(*database.Find(piece)); });
            };
            if (moved.empty() || !isOneSided(moved, isReplaced) || !isOneSided(alone, isReplaced)) continue;
            if (ValuesOfComponent(component, here) != ValuesOfComponent(*other, there) || hasOwn(db(), id) || hasOwn(copy, other->id))
                continue;
            runs[id] = isReplaced;
        }
    }

    // And not only dragged by a grid: that follows the grid as it will be.
    bool isOwnHere(const store::Object_s& row) const { return isChangedHere(row) && !parting->draggedHere.contains(row.id); }
    bool isOwnThere(const store::Object_s& row) const { return isChangedThere(row) && !parting->draggedThere.contains(row.id); }

    bool isChangedThere(const store::Object_s& row) const { return parting && parting->changedThere.contains(row.id); }
    bool isChangedHere(const store::Object_s& row) const {
        const int stamp = parting ? stampsOf(row.id).content : 0;
        if (parting && parting->areFieldsKnown && parting->fieldsHere.contains(row.id))
            return true;  // and joined with what came from there
        return parting && stamp > parting->knownThere && !parting->takenFromIt.contains(stamp);
    }

    // By a lock that the copy doesn't know. What an import has locked gets the next state of it.
    bool isHeld(const store::Object_s& row) const {
        if (row.type != DB_POINT) return IsLocked(row) && isChangedHere(row);
        return std::ranges::any_of(db().Referrers(row.id, DB_PART), [this](int part) { return isHeld(*db().Find(part)); });
    }

    bool joinsHeld(const store::Object_s& row) const {  // a component or its piece: it would give the part another shape
        const int component = IsComponentType(row.type) ? row.id : row.father;
        const store::Object_s* const maker = component ? db().Find(component) : nullptr;
        return maker && IsComponentType(maker->type) && std::ranges::any_of(referencesIn(db(), component), [&](int input) {
                   return db().Get<db_part_s>(input) && isHeld(*db().Find(input));
               });
    }

    bool followsParts(const store::Object_s& row) const {  // the point at which a detail stands
        const auto isMovedHere = [this](int point) { return changedHere.contains(point); };
        const auto isMovedThere = [this](int point) {
            const store::Object_s* const there = db().Find(point) ? copy.Find(db().Find(point)->guid) : nullptr;
            return there && isChangedThere(*there);
        };
        const auto isMovedByBoth = [&](int part) {
            const auto& one = *db().Get<db_part_s>(part);
            const std::array ends{one.start, one.end};
            return std::ranges::any_of(ends, isMovedHere) && std::ranges::any_of(ends, isMovedThere);
        };
        const Ids_t users = row.type == DB_POINT ? db().Referrers(row.id) : Ids_t();
        return !users.empty() && std::ranges::all_of(users, [&](int user) {
            return IsComponentType(db().Find(user)->type) && std::ranges::any_of(objects::PartsUnder(user), isMovedByBoth);
        });
    }

    static std::set<int> partsCutBy(const store::Store_c& database, int component) {
        std::set<int> parts;
        for (const int id : database.Children(component))
            if (const auto* const plane = database.Get<db_cut_s>(id)) parts.insert(plane->part);
        return parts;
    }

    static const Ids_t* secondariesOf(const store::Object_s* row) {  // null: it is no connection
        const auto* const component = row ? dynamic_cast<const db_component_fields_s*>(row->record.get()) : nullptr;
        return component ? &component->secondaries : nullptr;
    }

    static bool hasOtherBeams(const std::map<int, ChangedFields_s>& changed, int connection) {
        const auto fields = changed.find(connection);
        return fields != changed.end() && fields->second.own.contains("secondaries");
    }

    static std::string nameIn(const store::Store_c& database, int id) {
        const store::Object_s* row = database.Find(id);
        const auto* lot = row ? recordOf<db_lot_c_tag>(row) : nullptr;
        return lot ? std::to_string(lot->number) : row ? row->guid.Text() : std::string();
    }

    static std::optional<objects::PartThen_s> placeIn(const store::Store_c& database, int id, int here,
                                                      const std::map<int, store::Object_s>& former) {
        const auto recordOf = [&](int one) {
            const auto found = former.find(one);
            const store::Object_s* const row = found == former.end() ? database.Find(one) : &found->second;
            return row ? row->record : nullptr;
        };
        const auto part = std::dynamic_pointer_cast<const db_part_s>(recordOf(id));
        const auto start = part ? std::dynamic_pointer_cast<const db_point_s>(recordOf(part->start)) : nullptr,
                   end = part ? std::dynamic_pointer_cast<const db_point_s>(recordOf(part->end)) : nullptr;
        if (!part || !start != !part->start || !end != !part->end) return std::optional<objects::PartThen_s>();
        const auto copy = std::dynamic_pointer_cast<db_part_s>(std::shared_ptr<store::Record_s>(part->Clone()));
        copy->id = here;
        const auto found = former.find(part->start);
        const store::Object_s* const point = found == former.end() ? database.Find(part->start) : &found->second;
        return std::optional(objects::PartThen_s{copy, start ? start->p : Vector_c(), end ? end->p : Vector_c(),
                                                 point && objects::WasMirrored(point->attributes.get())});
    }

    std::optional<objects::PartThen_s> placeHere(int part) const {
        const auto divided = dividedHere.find(part);
        return divided == dividedHere.end() ? placeIn(db(), part, part, former) : std::optional(divided->second);
    }
    std::optional<objects::PartThen_s> placeThere(int part, const std::map<int, int>& there) const {
        if (const auto divided = dividedThere.find(part); divided != dividedThere.end()) return divided->second;
        const auto found = there.find(part);
        return found == there.end() ? std::nullopt : placeIn(copy, found->second, part, {});
    }

    Ids_t detailsOfBoth(int piece) const {
        const auto division = objects::DivisionOf(piece);
        Ids_t details;
        for (const int part : division ? Ids_t{division->original, piece} : Ids_t())
            for (const int id : db().Referrers(part)) {
                const int type = db().Find(id)->type;
                const bool isDetail = type == DB_SCREW || type == DB_REBAR || type == DB_ANTIMATERIAL;
                if (isDetail && contested.contains(id) && !db().Find(id)->father) objects::addOnce(details, id);
            }
        return details;
    }

    // Who divides a part changes what lies on it. As the other one has it, it will be divided with the part once more.
    bool takeVersion(int id, int piece, bool isTheirs, const std::map<int, int>& idsHere, const std::map<int, int>& there,
                     BarsOfPieces_c& ofPieces) {
        const auto foreign = there.find(id);
        const auto kept = former.find(id);
        const store::Object_s* const row = !isTheirs                ? kept == former.end() ? db().Find(id) : &kept->second
                                           : foreign == there.end() ? nullptr
                                                                    : copy.Find(foreign->second);
        if (!row) return false;
        const std::shared_ptr<store::Record_s> record = row->record->Clone();
        const std::shared_ptr<const store::Attributes_t> attributes = row->attributes;
        record->id = id;
        if (isTheirs)
            store::MapReferences(*record, [&](int reference) {
                const auto here = idsHere.find(reference);
                return here == idsHere.end() ? 0 : here->second;
            });
        const objects::Quiet_c quiet;
        const store::Object_s* const ofDivider = isTheirs                 ? kept == former.end() ? db().Find(id) : &kept->second
                                                 : foreign == there.end() ? nullptr
                                                                          : copy.Find(foreign->second);
        const std::shared_ptr<store::Record_s> whole = ofDivider ? ofDivider->record->Clone() : nullptr;
        if (whole) whole->id = id;
        for (const int other : db().Referrers(piece, DB_REBAR)) {
            if (other == id || objects::WholeOfDivided(other) != id) continue;
            ofPieces.Note(piece, other, whole.get());
            objects::Erase(other);
        }
        db().Update(*record);
        db().SetAttributes(id, attributes ? *attributes : store::Attributes_t());
        for (Conflict_s& one : conflicts)
            if (one.guid == db().Find(id)->guid.Text()) one.what = isTheirs ? Conflict_s::Replaced : Conflict_s::Stayed;
        return true;
    }

    // One has divided a part. Answers what the other one had put on it, which has found its piece.
    std::set<int> ShareWithPieces(const Transfer_s& came, const std::map<int, int>& there, bool areAllLeft) {
        const std::unordered_set<int> inserted(came.inserted.begin(), came.inserted.end());
        const auto isNewHere = [&](int id) { return changedHere.contains(id) && !copy.Find(db().Find(id)->guid); };
        const auto isNewThere = [&](int id) { return inserted.contains(id) && there.contains(id); };
        const auto versionOf = [](const store::Object_s* row) {
            return row ? Agreed_s{row->record, row->attributes, row->father} : Agreed_s();
        };
        std::set<int> shared;
        std::map<bool, std::map<int, objects::PartThen_s>> known;  // by whose they are: ours
        for (const bool isOurs : {false, true}) {
            Dividing_s both;
            const auto isNewPiece = [&](int id) {  // and not one that only one of them still has
                const store::Guid_s& guid = db().Find(id)->guid;
                return isOurs ? isNewHere(id) && !deletedThere.contains(guid)
                              : isNewThere(id) && !deletedHere.contains(guid) && parting && parting->changedThere.contains(there.at(id));
            };
            std::ranges::copy_if(db().Ids(DB_PART), std::back_inserter(both.pieces), isNewPiece);
            if (both.pieces.empty()) continue;
            std::set<int> taken;
            BarsOfPieces_c ofPieces;
            for (const int piece : both.pieces)
                for (const int id : detailsOfBoth(piece))
                    if (takeVersion(id, piece, isOurs, came.ids, there, ofPieces)) taken.insert(id);
            both.isOfOther = [&](int id) { return taken.contains(id) || (isOurs ? isNewThere(id) : isNewHere(id)); };
            both.parts = [&](int part) { return isOurs ? placeHere(part) : placeThere(part, there); };
            both.partsOfOther = [&](int part) { return isOurs ? placeThere(part, there) : placeHere(part); };
            const auto versionThere = [&](int part) { return there.contains(part) ? versionOf(copy.Find(there.at(part))) : Agreed_s(); };
            const auto versionHere = [&](int part) {
                const auto found = former.find(part);
                return versionOf(found == former.end() ? db().Find(part) : &found->second);
            };
            both.versionOfDivider = [&](int part) { return isOurs ? versionHere(part) : versionThere(part); };
            both.versionOfOther = [&](int part) {  // and the user is told that it holds
                if (!contested.contains(part)) return Agreed_s();
                for (Conflict_s& one : conflicts)
                    if (one.guid == db().Find(part)->guid.Text()) one.what = isOurs ? Conflict_s::Replaced : Conflict_s::Stayed;
                return isOurs ? versionThere(part) : versionHere(part);
            };
            both.isPlacedByOther = [&](int part) {
                const db_part_s& now = *db().Get<db_part_s>(part);
                return std::ranges::any_of(std::array{now.start, now.end}, [&](int point) {
                    return isOurs ? there.contains(point) && parting && parting->changedThere.contains(there.at(point))
                                  : changedHere.contains(point);
                });
            };
            both.hasGoneWithLines = [&](int part) {
                const auto foreign = there.find(part);
                const auto kept = former.find(part);
                const auto* const record = recordOf<db_part_s>(!isOurs ? kept == former.end() ? db().Find(part) : &kept->second
                                                               : foreign == there.end() ? nullptr
                                                                                        : copy.Find(foreign->second));
                if (!record || !areAllLeft) return false;
                const auto& dragged = isOurs ? parting->draggedThere : parting->draggedHere;
                const auto isPlaced = [&](int point) {
                    return (isOurs ? parting->changedThere : changedHere).contains(point) && !dragged.contains(point);
                };
                const std::array ends{record->start, record->end};
                return std::ranges::any_of(ends, [&](int point) { return dragged.contains(point); }) &&
                       std::ranges::none_of(ends, isPlaced);
            };
            both.beforeChange = [&](int id) { former.try_emplace(id, *db().Find(id)); };
            const Divided_s divided = model::ShareWithPieces(both, conflicts);
            const Ids_t left = objects::FollowParts(divided.details, [&](int part) {
                const auto found = divided.parts.find(part);
                return found == divided.parts.end() ? both.partsOfOther(part) : std::optional(found->second);
            });
            for (const int id : left) conflicts.push_back(LostConflict(Conflict_s::LeftBehind, *db().Find(id)));
            ofPieces.SetAgain();
            shared.insert(divided.details.begin(), divided.details.end());
            known[!isOurs] = divided.parts;
        }
        dividedThere = std::move(known[false]);
        dividedHere = std::move(known[true]);
        return shared;
    }

    // One moves a beam and the other makes it longer: both, or it would stand askew. Nobody knows any more how long it was, but the one who
    // has moved it has left that as it was, and the other one its direction.
    void MoveAndLengthen(int part, const std::map<int, int>& there) {
        const db_part_s now = *db().Get<db_part_s>(part);
        const auto foreign = there.find(part);
        if (!now.start || !now.end || !now.contour.empty() || db().Find(part)->father || foreign == there.end()) return;
        const auto isOurs = [&](int point) { return changedHere.contains(point) && !parting->draggedHere.contains(point); };
        const auto isTheirs = [&](int point) {
            const auto foreign = there.find(point);
            return foreign != there.end() && parting && parting->changedThere.contains(foreign->second) &&
                   !parting->draggedThere.contains(foreign->second);
        };
        const int ofUs = isOurs(now.start) + isOurs(now.end), ofThem = isTheirs(now.start) + isTheirs(now.end);
        if (ofUs + ofThem != 3) return;
        const auto ours = placeIn(db(), part, part, former), theirs = placeIn(copy, foreign->second, part, {});
        if (!ours || !theirs) return;
        const objects::PartThen_s &moved = ofUs == 2 ? *ours : *theirs, &longer = ofUs == 2 ? *theirs : *ours;
        const bool isStartNew = ofUs == 2 ? isTheirs(now.start) : isOurs(now.start);
        objects::PartThen_s before = longer;
        const Vector_c way = geometry::Normalised(longer.end - longer.start) * geometry::Distance(moved.start, moved.end);
        if (isStartNew)
            before.start = before.end - way;
        else
            before.end = before.start + way;
        const auto both = objects::MovedAndShaped(before, *ours, *theirs);
        if (!both) return;
        for (const auto& [point, place] : {std::pair(now.start, both->start), {now.end, both->end}}) {
            former.try_emplace(point, *db().Find(point));
            db_point_s changed = *db().Get<db_point_s>(point);
            changed.p = place;
            db().Update(changed);
        }
        const std::string guid = db().Find(part)->guid.Text();
        std::erase_if(conflicts, [&](const Conflict_s& one) {
            return one.guid == guid &&
                   std::ranges::all_of(one.fields, [](const auto& field) { return field.name == "start" || field.name == "end"; });
        });
    }

    const store::Store_c& copy;
    const ListsOfBoth_c lists;
    const std::optional<Parting_s> parting;
    std::unordered_set<int> changedHere;  // before anything came
    std::unordered_set<int> shapedHere;   // with it: what is numbered, and no longer as both had it
    std::map<int, Ids_t> beams;           // of connections, then
    struct Parted_s {
        double cutOff = 0;
        std::set<int> held;  // what the connection still cuts
    };
    std::map<int, Parted_s> partedHere;  // connections that have let go of a part, then
    std::map<int, bool> runs;            // of components that are as one of both has them: whether that is in the copy
    const std::unordered_set<store::Guid_s> deletedHere = deletedIn(db()), deletedThere = deletedIn(copy);
    std::set<int> contested;
    std::map<int, store::Object_s> former;  // parts and points in whose place others have come
    std::map<int, FieldMerge_c> merges;     // objects that are partly as here, partly as there
    std::map<int, objects::PartThen_s> dividedHere,
        dividedThere;  // parts as one has them, that the other one has divided: as if he had, too
    std::vector<Conflict_s> conflicts;
    std::string replaced;
};

// Groups of loads of one name and kind are the same in all models.
void knowLoadGroups(const store::Store_c& other, std::map<int, int>& known) {
    for (const int there : other.Ids(DB_LOADGROUP))
        for (const int here : db().Ids(DB_LOADGROUP)) {
            const auto *theirs = other.Get<db_loadgroup_s>(there), *ours = db().Get<db_loadgroup_s>(here);
            if (theirs->name == ours->name && theirs->kind == ours->kind) known.try_emplace(there, here);
        }
}

void nameLoadGroupsApart(const Ids_t& came) {  // users choose them by their names
    for (const int id : came) {
        const auto* group = db().Get<db_loadgroup_s>(id);
        if (!group) continue;
        db_loadgroup_s renamed = *group;
        const auto isTaken = [&](int other) { return other != id && db().Get<db_loadgroup_s>(other)->name == renamed.name; };
        for (int number = 2; std::ranges::any_of(db().Ids(DB_LOADGROUP), isTaken); ++number)
            renamed.name = group->name + " (" + std::to_string(number) + ')';
        if (renamed.name != group->name) db().Update(renamed);
    }
}

// A definition or a sketch comes whole, or not at all. Answers the rows that are to come.
Ids_t chooseDefinitions(Transfer_s& definitions, const std::function<bool(int)>& takeDefinition) {
    const store::Store_c& library = definitions.from;
    Ids_t wanted;
    for (const int id : library.Ids()) {
        const store::Object_s* row = library.Find(id);
        if (row->father) continue;
        const store::Object_s* present = definitions.to.Find(row->guid);
        const bool isDefinition = row->type == DB_JOINT || row->type == DB_MACRO,
                   isRefused = isDefinition && takeDefinition && !takeDefinition(id);
        if (isRefused || (present && !isNewer(*present, *row))) {
            if (present) definitions.ids[id] = present->id;
            continue;
        }
        if (!present && takeNamesake(library, id, definitions.ids)) continue;
        const Ids_t old = present ? withMembers(definitions.to, definitions.to.Children(present->id)) : Ids_t();
        for (auto member = old.rbegin(); member != old.rend(); ++member) definitions.to.Erase(*member);
        const Ids_t rows = withMembers(library, {id});
        wanted.insert(wanted.end(), rows.begin(), rows.end());
    }
    return wanted;
}

Ids_t joinMadeByBoth(const store::Store_c& other) {  // answers what was made here
    const std::unordered_set<store::Guid_s> deletedThere = deletedIn(other);
    Ids_t madeHere = db().Ids();
    std::erase_if(madeHere, [&](int id) { return other.Find(db().Find(id)->guid) || deletedThere.contains(db().Find(id)->guid); });
    const auto nameThere = [&other](int id) { return other.Find(id) ? other.Find(id)->guid.Text() : std::string(); };
    JoinMadeAlike(madeHere, other, nameThere);
    JoinConnectionsMadeAlike(madeHere, other, nameThere);
    return madeHere;
}

// What another copy of the model brings into this one, beside its definitions
class ObjectsOfCopy_c {
public:
    ObjectsOfCopy_c(const store::Store_c& other, Ids_t madeHere) : other(other), madeHere(std::move(madeHere)) {}
    ObjectsOfCopy_c(const ObjectsOfCopy_c&) = delete;
    ObjectsOfCopy_c& operator=(const ObjectsOfCopy_c&) = delete;

    bool Bring(Transfer_s& definitions, const Ids_t& wanted) {  // false: the model has to be as it was
        if (grids.AreJoined()) both.LeaveRunsToLines();
        NoteWhatIsThere();
        Ids_t ids = other.Ids();
        std::erase_if(ids, [&](int id) { return isOwnBusiness(other.Find(id)->type); });
        leaveFormerPieces(other, std::bind_front(&ChangedInBoth_c::IsReplaced, &both), ids);
        both.LeavePieces(ids);
        const bool haveDefinitionsCome = transfer(definitions, wanted);
        came.ids = definitions.ids;  // components name their definition
        KnowWhatStandsHere(ids);
        former = giveWay(other, ids, came.replaces);
        if (grids.AreJoined()) untilInPlace.emplace();
        return haveDefinitionsCome && Transfer(ids) && both.Tell();
    }

    void JoinBoth() {  // what both have made of the same
        dropFormer(former, came.ids);
        both.JoinLists(came);
        leaveOneOfTwo(madeHere, came.inserted);
        const std::set<int> takenIn = both.HandOverTakenIn(arrivals().deletedInCopy);
        std::erase_if(arrivals().deletedInCopy, [&](int id) { return takenIn.contains(id); });
        nameLoadGroupsApart(came.inserted);
        Ids_t toRun = both.JoinBeamsOfBoth(came);
        std::ranges::copy(both.Components(came, grids.AreJoined()), std::back_inserter(toRun));  // also for pieces that fall now
        dropFormerPieces(other, both.ConnectionsAsThere(came), both.Parting() && !hasWorkHere);
        both.DropPieces();
        assemblies.insert(came.inserted.begin(), came.inserted.end());  // of parts that have been in another one here since
        for (const int id : assemblies) objects::DropEmptyAssembly(id);
        untilInPlace.reset();
        BuildAgain(std::move(toRun));
    }

    void NoteArrivals(const Transfer_s& definitions) {
        for (Ids_t* ids : {&came.inserted, &came.updated}) std::erase_if(*ids, [](int id) { return !db().Find(id); });
        noteNumbersOf(came, marks, [&](int id) { return !numberedHere.contains(id); });
        if (!both.Parting()) LeaveMarksOfGone(came.inserted);
        both.TakeMarks(came, marks);
        readLists(other, came);
        nameApart(definitions, came);
        noteArrivals({&definitions, &came});
        arrivals().goneHere = both.GoneHere(came);
        arrivals().changed.merge(both.ChangedThereOf(came));
        both.Remember(!Arrivals().empty());
    }

    bool HaveCome() const { return !came.inserted.empty() || !came.updated.empty(); }
    bool AreJoined() const { return isJoined; }  // with what stands here, which has changed by that

private:
    void NoteWhatIsThere() {
        arrivals().deletedInCopy = both.DeletedThere();
        std::erase_if(arrivals().deletedInCopy, [&](int id) { return grids.Joins(*db().Find(id)); });
        arrivals().changed = both.ChangedOf(arrivals().deletedInCopy);
        arrivals().drawingsInCopy = both.DrawingsThere();
        noteEntriesOfCopy(other);
        bringEntries(entriesOf(other, other.Ids()));
    }

    void KnowWhatStandsHere(Ids_t& ids) {
        std::map<int, int> loadGroups;
        knowLoadGroups(other, loadGroups);
        std::erase_if(loadGroups, [&](const auto& group) { return db().Find(other.Find(group.first)->guid); });  // of this very model
        std::erase_if(ids, [&](int id) { return loadGroups.contains(id); });
        came.ids.merge(loadGroups);
        both.KnowTakenIn(ids, came.ids);
        if (!both.Parting()) knowGrids(other, ids, came.ids);
    }

    bool Transfer(const Ids_t& ids) {
        {
            std::optional<objects::Quiet_c> quiet;  // where nothing has been done here, connections are as they have come
            if (both.Parting() && !hasWorkHere) quiet.emplace();
            if (!transfer(came, ids)) return false;
        }
        if (hasWorkHere) both.LeaveParted(came);
        const uint64_t asBrought = db().Revision();
        both.BringDetailsToTheirParts(came, grids.AreJoined());
        both.LeaveLockedParts(came);
        isJoined = db().Revision() != asBrought;
        return true;
    }

    bool Replaces(const store::Object_s& present, const store::Object_s& incoming) {
        if (!grids.Joins(present) && grids.IsOnlyDragged(incoming)) return false;
        const std::optional<bool> isMerged = both.Merge(present, incoming, grids.Joins(present));
        const bool isReplaced = isMerged.value_or(both.IsReplaced(present, incoming));
        if (!isMerged && !grids.Joins(present)) both.Note(present, incoming, isReplaced);
        const bool standsAlone = !present.father && !IsComponentType(present.type);  // else its pieces may differ
        if (!isReplaced || (standsAlone && present.type == incoming.type && sameContent(db(), present, other, incoming))) return false;
        grids.NotePlace(present, incoming);
        marks[present.id] = numberedMark(present.id);
        if (const auto* object = recordOf<db_object_s>(&present)) assemblies.insert(object->assembly);
        return true;
    }

    void KeepOurs(store::Record_s& record) {
        both.KeepOurs(record);
        grids.KeepPlace(record);
        const store::Object_s* const present = db().Find(record.id);
        const db_number_s *const theirs = numberOf(&record), *const ours = present ? numberOf(present->record.get()) : nullptr;
        if (!theirs || theirs->number || !ours || !ours->number) return;
        const_cast<db_number_s&>(*theirs) = *ours;
        numberedHere.insert(record.id);
    }

    void BuildAgain(Ids_t toRun) {
        const ChangeBracket bracket;
        if (grids.AreJoined()) noteEndsBefore(both.Former());
        std::ranges::copy(both.Components(came, grids.AreJoined()), std::back_inserter(toRun));
        for (const int id : toRun)
            if (db().Find(id)) objects::MarkForRun(id);
        both.JoinBehindWebs(came);
        const uint64_t before = db().Revision();
        TellConflicts(grids.Join(came, both.Former()), {});
        isJoined |= db().Revision() != before;
    }

    const store::Store_c& other;
    const Ids_t madeHere;
    ChangedInBoth_c both{other};
    const bool hasWorkHere = both.HasWorkHere();
    GridsOfCopy_c grids{other, both.Parting(), hasWorkHere};
    std::map<int, std::string> marks;
    std::set<int> assemblies;              // that may have lost what was in them
    std::unordered_set<int> numberedHere;  // and never there
    Transfer_s came{other, db(),  std::bind_front(&ObjectsOfCopy_c::Replaces, this),
                    {},    false, std::bind_front(&ObjectsOfCopy_c::KeepOurs, this),
                    {},    {},    {},
                    false, {},    [this](int id, store::Attributes_t& attributes) { both.KeepOurs(id, attributes); }};
    std::map<int, int> former;
    bool isJoined = false;
    std::optional<objects::Postponed_c> untilInPlace;  // what has come stands where the lines were
};

}  // namespace

bool IsOfThisModel(const std::string& folder) {
    store::Store_c other;
    if (!db().Count(DB_PART) || !other.Load(databaseIn(folder)) || !other.Count(DB_PART)) return true;
    return std::ranges::any_of(other.Ids(), [&other](int id) { return db().Find(other.Find(id)->guid); });
}

int ModelExchange_i::ImportModel(const std::string& folder, const std::function<bool(int)>& takeDefinition, unsigned& errorBits) {
    enum { DONE = 0, IMPOSSIBLE = 2, IDENTICAL = 3, AUTOSAVED = 6 };
    errorBits = 0;
    whyNotImported.clear();
    const std::string path = databaseIn(folder);
    if (!state().open || path == state().path) return state().open ? IDENTICAL : IMPOSSIBLE;
    if (!tool_exist_file(path)) return db_get_auto_save_full_dbname(path).empty() ? IMPOSSIBLE : AUTOSAVED;
    store::Store_c other, library(other, store::DB_LIBRARY);
    const store::LoadResult_s loaded = other.Load(path);
    errorBits = loaded.problems ? loaded.problems | 0x100 : 0;
    if (!loaded) {
        printError("Error: %s cannot be imported: %s\n", path.c_str(), loaded.error.c_str());
        whyNotImported = loaded.error;
        return IMPOSSIBLE;
    }

    callbacks().AutoSaveModel();
    formerNames().clear();
    store::SavePoint_c whole(db().Journal());
    objects::ViewsWhileOthersCome_c views;
    std::vector<Conflict_s> renumbered = TakeNumbersOfThere(other);
    const bool isRenumbered = !renumbered.empty();
    std::ranges::move(TakeNumbersOfHere(other), std::back_inserter(renumbered));
    Transfer_s definitions{library, db(store::DB_LIBRARY), isNewer, {}, false, {}, {}, {}, {}};
    const Ids_t wanted = chooseDefinitions(definitions, takeDefinition);
    ObjectsOfCopy_c objects(other, joinMadeByBoth(other));
    if (!objects.Bring(definitions, wanted)) return IMPOSSIBLE;
    objects.JoinBoth();
    views.Follow();
    objects.NoteArrivals(definitions);
    TellConflicts(renumbered, {});
    whole.Keep();
    OfferStoredSketches();
    state().viewsChanged = true;
    const bool hasCome = !definitions.inserted.empty() || !definitions.updated.empty() || objects.HaveCome();
    return hasCome || isRenumbered || objects.AreJoined() ? DONE : IDENTICAL;
}

namespace {

bool isCopied(const store::Object_s& row) { return Model_i::Get()->KindHasPhase(row.type); }

// The groups of loads that they need, and that this model lacks.
void addLoadGroups(const store::Store_c& other, std::set<int>& objects, std::map<int, int>& known) {
    for (const int id : Ids_t(objects.begin(), objects.end()))
        for (const int reference : referencesIn(other, id))
            if (other.Get<db_loadgroup_s>(reference) && !known.contains(reference)) objects.insert(reference);
}

// Combinations of loads with the analysis they are for.
void addNotesOn(const store::Store_c& other, int id, std::set<int>& objects) {
    const auto isNote = [&](int row) { return !recordOf<db_object_s>(other.Find(row)) && !isOwnBusiness(other.Find(row)->type); };
    if (isNote(id)) std::ranges::copy_if(other.Referrers(id), std::inserter(objects, objects.end()), isNote);
}

// A mark holds for a part with its holes and cuts, and for a whole assembly.
Ids_t comeWithAllOfTheirs(const Transfer_s& t) {
    const auto hasCome = [&t](int id) {
        const auto found = t.ids.find(id);
        const bool isPieceOfModel = recordOf<db_object_s>(t.from.Find(id)) && !isOwnBusiness(t.from.Find(id)->type);
        return !isPieceOfModel || (found != t.ids.end() && db().Find(found->second));
    };
    Ids_t whole;
    for (const auto& [there, here] : t.ids)
        if (db().Find(here) && std::ranges::all_of(t.from.Referrers(there), hasCome)) whole.push_back(here);
    return whole;
}

}  // namespace

int ModelExchange_i::CopyFromModel(const std::string& path, const std::string& phases, Ids_t& created) {
    created.clear();
    store::Store_c other, library(other, store::DB_LIBRARY);
    const std::string database = tool_exist_directory(path) ? databaseIn(path) : path;
    if (!state().open || !other.Load(database)) return 2;
    noteEntriesOfCopy(other);
    const std::set<int> numbers = numbersIn(phases);
    std::set<int> wanted;
    for (const int id : other.Ids()) {
        const store::Object_s* row = other.Find(id);
        const auto* object = dynamic_cast<const db_object_s*>(row->record.get());
        if (!object || isOwnBusiness(row->type) || !isCopied(*row)) continue;
        if (!numbers.empty() && !numbers.contains(PhaseIn(other, *row))) continue;
        wanted.insert(id);
    }
    for (const int id : Ids_t(wanted.begin(), wanted.end())) {  // with their points, assemblies and cuts
        const Ids_t references = referencesIn(other, id);
        for (const int reference : references) {
            const store::Object_s* row = other.Find(reference);
            if (row && (row->type == DB_POINT || row->type == DB_ASSEMBLY)) wanted.insert(reference);
        }
        for (const int cut : other.Referrers(id)) {
            const store::Object_s* row = other.Find(cut);
            if (!row || isCopied(*row) || isOwnBusiness(row->type) || row->type == DB_ASSEMBLY) continue;
            wanted.insert(cut);
            addNotesOn(other, cut, wanted);
            for (const int type : {DB_FITTING, DB_CUT})
                for (const int plane : other.Referrers(cut, type)) wanted.insert(plane);
            for (const int point : referencesIn(other, cut))
                if (const store::Object_s* defining = other.Find(point); defining && defining->type == DB_POINT) wanted.insert(point);
        }
    }
    bringEntries(entriesOf(other, wanted));
    store::SavePoint_c whole(db().Journal());
    const std::vector<Conflict_s> renumbered = TakeNumbersOfHere(other);
    addPhasesAndLots(other, wanted);
    Transfer_s t{other, db(), {}, {}, true, {}, {}, {}, {}};
    t.outside = [](int) { return 0; };
    formerNames().clear();
    Transfer_s definitions{library, db(store::DB_LIBRARY), {}, {}, false, {}, {}, {}, {}};
    if (wanted.empty() || !takeDefinitions(other, wanted, definitions)) return 0;
    t.ids = definitions.ids;  // components name their definition
    knowLoadGroups(other, t.ids);
    addLoadGroups(other, wanted, t.ids);
    if (!transfer(t, {wanted.begin(), wanted.end()})) return 0;
    nameApart(definitions, t);
    nameLoadGroupsApart(t.inserted);
    {
        // What has its partners in phases that stay away.
        ChangeBracket bracket;
        for (const auto& [there, here] : t.ids) {
            const store::Object_s *original = other.Find(there), *copy = db().Find(here);
            if (!original || !copy || objects::IsWhole(*copy->record, *original->record)) continue;
            if (!Model_i::Get()->ExplodeComponent(here)) objects::Erase(here);
        }
        for (const int id : t.inserted) objects::FreeSecondaries(id);
    }
    noteNumbersOfOthers(comeWithAllOfTheirs(t));
    LeaveMarksOfGone(t.inserted);
    noteArrivals({&definitions, &t});
    const auto isHereToo = [&](int id) { return other.Get<db_part_s>(id) && db().Find(other.Find(id)->guid); };
    arrivals().areFromACopy = std::ranges::any_of(wanted, isHereToo);
    TellConflicts(renumbered, {});
    whole.Keep();
    OfferStoredSketches();
    std::ranges::copy_if(t.inserted, std::back_inserter(created), [](int id) {
        const store::Object_s* row = db().Find(id);
        return row && isCopied(*row);
    });
    return created.empty() ? 0 : 1;
}

// ---- Comparison

bool ModelExchange_i::LoadComparison(const std::string& path) {
    const std::string database = tool_exist_directory(path) ? databaseIn(path) : path;
    if (!loadComparison(database)) return false;
    callbacks().SetComparisonDisplay(1);
    return true;
}

void ModelExchange_i::CloseComparison() {
    if (db(store::DB_COMPARE).Count() == 0) return;
    if (store::CurrentDb() == store::DB_COMPARE) store::SelectDb(store::DB_MODEL);
    db(store::DB_COMPARE).Clear();
    callbacks().SetComparisonDisplay(0);
}

unsigned ModelExchange_i::GetChangeFlags(int id) { return Plans().GetStatus(id); }
bool ModelExchange_i::IsKnownObject(int id) { return store::Db().Find(id); }

int ModelExchange_i::CompareDatabases(int a, int b) {
    const store::Store_c &one = db(a), &other = db(b);
    int different = 0;
    for (const int id : one.Ids()) {
        const store::Object_s *row = one.Find(id), *twin = other.Find(row->guid);
        different += !twin || !sameContent(one, *row, other, *twin);
    }
    for (const int id : other.Ids()) different += !one.Find(other.Find(id)->guid);
    return different;
}

// ---- Plans

PlanService_c& ModelExchange_i::Plans() {
    static PlanService_c service;
    return service;
}

int PlanService_c::Find(const std::string& name, int type) {
    for (const int id : db().Ids(DB_PLAN))
        if (const db_plan_s* plan = planOf(id); plan && plan->name == name && (type == 0 || plan->kind == type)) return id;
    return 0;
}

int PlanService_c::Create(const std::string& name, int type) {
    if (!tool_is_valid_filename(name + ".db3") || Find(name)) return 0;
    db_plan_s plan;
    plan.name = name;
    plan.file = name + ".db3";
    plan.kind = type;
    return plans().created = plans().selected = db().Insert(plan);
}

bool PlanService_c::Select(int plan) {
    if (plan && !planOf(plan)) return false;
    plans().selected = plan;
    return true;
}

bool PlanService_c::Import(const std::string& modelPath) { return ImportPlan(modelPath, {}); }

bool ImportPlan(const std::string& modelPath, const std::function<void(store::Store_c&)>& adapt) {
    const db_plan_s* plan = planOf(plans().selected);
    store::Store_c other;
    if (!plan || !other.Load(modelPath)) return false;
    if (adapt) adapt(other);
    const std::string file = planFile(plan->name);
    db_plan_s next = *plan;
    if (store::Store_c last; !plan->values.empty() && last.Load(file)) next = withoutOldDecisions(next, last, other);
    if (hooks().sessionItem) hooks().sessionItem(file);
    if (plans().created == plans().selected) plans().created = 0;
    return other.Save(file) && db().Update(next);
}

bool PlanService_c::Open(int id) {
    const db_plan_s* plan = planOf(id);
    if (!plan || !Model_i::Get()->LoadComparison(planFile(plan->name))) return false;
    plans().selected = plans().open = id;
    plans().before = plan->values;
    return true;
}

int PlanService_c::Execute(int plan) { return Open(plan); }
void PlanService_c::End(int) { Close(false); }

bool PlanService_c::Close(bool save) {
    const db_plan_s* plan = planOf(plans().open);  // none when Undo took it back meanwhile
    if (!plans().open) {                           // one that was just created gets its file, with nothing in it
        plan = planOf(plans().selected);
        return save && plan && (plans().selected != std::exchange(plans().created, 0) || store::Store_c().Save(planFile(plan->name)));
    }
    if (plan && !save) {  // what was accepted is in the model, what was rejected or ignored is open again
        db_plan_s undecided = *plan;
        if (undecided.values != plans().before) db().SetAttribute(undecided.id, settledNote, std::nullopt);
        undecided.values = plans().before;
        db().Update(undecided);
    }
    const bool isDone = plan || !save;  // its file is as it was: the decisions lie in the model
    if (db(store::DB_COMPARE).Count() == 0) callbacks().SetComparisonDisplay(0);
    plans().open = 0;
    Model_i::Get()->CloseComparison();
    return isDone;
}

int PlanService_c::Count(const PlanActions_t& actions) {
    return static_cast<int>(std::ranges::count_if(openDifferences(), [&](const Open_s& one) { return actionFor(one.what, actions) != 0; }));
}

bool PlanService_c::Accept(int object, const PlanActions_t& actions) {
    std::optional<Open_s> one = openDifference(store::DB_COMPARE, object);
    if (!one && store::CurrentDb() == store::DB_MODEL) one = openDifference(store::DB_MODEL, object);
    if (!one || !model::apply(*one, actions)) return false;
    noteTaken();
    return true;
}

int PlanService_c::AcceptAll(const PlanActions_t& actions) {
    store::SavePoint_c whole(db().Journal());
    bool isAllDone = true;
    Ids_t incoming;  // together, so that new objects find each other
    int done = 0;
    for (const Open_s& one : openDifferences()) {
        const int action = actionFor(one.what, actions);
        isAllDone &= action != 0 || one.what & DELETED;
        if (one.database == store::DB_COMPARE && (action == 1 || action == 2))
            incoming.push_back(one.id);
        else
            done += apply(one, actions);
    }
    if (!takeOver(incoming, isDecided)) return 0;
    whole.Keep();
    noteTaken();
    if (isAllDone) noteSettled();
    return done + static_cast<int>(incoming.size());
}

bool PlanService_c::Reject(int object) { return setMark(object, hidden); }

int PlanService_c::RejectAll() {
    const db_plan_s* record = planOf(plans().open);
    if (!record) return 0;
    db_plan_s plan = *record;
    const std::vector<Open_s> all = openDifferences();
    for (const Open_s& one : all) plan.values[db(one.database).Find(one.id)->guid.Text()] = static_cast<int32_t>(hidden);
    return db().Update(plan) ? static_cast<int>(all.size()) : 0;
}

bool PlanService_c::Ignore(int object) { return setMark(object, ignored); }
bool PlanService_c::Unignore(int object) { return setMark(object, 0); }

unsigned PlanService_c::GetStatus(int object) { return difference(object) | markOf(guidOfShown(object)); }

int PlanService_c::GetOpenPlan() const { return plans().open; }

}  // namespace model
