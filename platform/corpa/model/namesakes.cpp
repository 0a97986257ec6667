/*
 * Settles what happens when a definition or sketch of another store has a name that the library
 * already uses. namesakeOf finds the present one and compares the contents; the other functions
 * act on its answer. takeNamesake lets the present one stand for the other, nameApart renames what
 * has already come in, and joinNamesakes prepares the library for a file by sharing GUIDs or
 * renaming ours. Renaming goes through giveFreeName, which notes the old name in formerNames().
 */
#include "corpa/model/namesakes.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "corpa/model/baseline.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/dump.h"
#include "corpa/model/events.h"
#include "corpa/model/lost_work.h"
#include "corpa/model/model.h"
#include "corpa/model/read_in.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/model/transfer.h"
#include "corpa/records/component.h"
#include "corpa/records/sketch.h"
#include "fundora/text.h"

namespace model {

namespace {

// References are written as places in `rows`, so that two stores can be compared: with rows 40 and
// 41, a reference to 41 reads "1", as does one to 9 with rows 7 and 9. One that leads outside
// reads as the number of rows, whatever it points to. Both lists must have the same order.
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
// Only joints, macros and sketches can have a namesake; for other types, or when nothing has the
// name, `id` stays 0 and both lists empty. `id` must be a row of `file`.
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

struct Renamed_s {
    std::map<int, std::string> before;
};

// Catalogs and dialogs know a component by its name. `file` may bring others. Answers the records that only this user has: where others
// have them, too, they do the same.
Ids_t giveFreeName(int definition, const store::Store_c& file) {
    store::Store_c& library = db(store::DB_LIBRARY);
    const std::string name = TextField_c::Of(*library.Find(definition)->record, "name");
    std::string free;
    const auto isTaken = [&](int id) {
        return tools::AsciiLower(TextField_c::Of(*file.Find(id)->record, "name")) == tools::AsciiLower(free);
    };
    // The first round always builds a name, as `free` is still empty: "Plate" becomes "Plate_2",
    // then "Plate_3" if that is taken here or, whatever the case of its letters, in `file`.
    for (int number = 2; free.empty() || Model_i::Get()->FindDefinition(free) || std::ranges::any_of(file.Ids(), isTaken); ++number)
        free = name + "_" + std::to_string(number);
    formerNames()[definition] = name;
    Ids_t own;
    for (store::Store_c* database : {&library, &db()}) {
        // Instances carry the name of their definition in their own record, so they are renamed
        // with it, in the library and in the open model. Referrers that are no component of this
        // definition are left as they are.
        Ids_t rows = database->Referrers(definition);
        rows.push_back(definition);
        for (const int id : rows) {
            const auto* known = recordOf<db_component_fields_s>(database->Find(id));
            if (!known || (id != definition && known->definition != definition)) continue;
            const std::shared_ptr<store::Record_s> copy = database->Find(id)->record->Clone();
            dynamic_cast<db_component_fields_s&>(*copy).name = free;
            // Must be asked before the update, which itself changes the row.
            const bool isOwn = changedHereAfter(id, stampOfBaseline());
            if (database->Update(*copy) && isOwn) own.push_back(id);
        }
    }
    return own;
}

}  // namespace

std::map<int, std::string>& formerNames() { return perModel<Renamed_s>().before; }
const std::map<int, std::string>& FormerNames() { return formerNames(); }

bool takeNamesake(const store::Store_c& file, int id, std::map<int, int>& ids) {
    const store::Object_s& row = *file.Find(id);
    const Namesake_s known = namesakeOf(file, id);
    // For a joint or macro of other content the answer is false, and `ids` stays as it was. A
    // sketch goes on, and below the incoming one is told as replaced.
    if (!known.id || (!known.isSame && row.type != DB_SKETCH)) return false;
    ids[id] = known.id;
    if (!known.isSame) TellConflicts({LostConflict(Conflict_s::Replaced, row)}, {});
    return true;
}

void nameApart(const Transfer_s& definitions, const Transfer_s& instances) {
    for (const Ids_t& came : {definitions.inserted, definitions.updated})
        for (const int id : came) {
            const auto* fields = recordOf<db_component_fields_s>(definitions.to.Find(id));
            // The name leads to another definition, so the one that has just come gives way. This
            // loop has to run before that over the instances, which copy the name their definition
            // has by then.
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

void joinNamesakes(const store::Store_c& file, std::string& conflicts) {
    store::Store_c& library = db(store::DB_LIBRARY);
    for (const int id : file.Ids()) {
        const store::Object_s& incoming = *file.Find(id);
        // Members go with their father, and a GUID that the library knows means the same object,
        // not a namesake.
        const Namesake_s present = incoming.father || library.Find(incoming.guid) ? Namesake_s() : namesakeOf(file, id);
        // The file also has our object under its own GUID, so the two are different things there
        // and must not become one.
        if (!present.id || file.Find(library.Find(present.id)->guid)) continue;
        // A component of other content keeps its GUID, and ours gets a free name. The conflict
        // tells the old name and the new one.
        if (!present.isSame && incoming.type != DB_SKETCH) {
            const Ids_t renamed = giveFreeName(present.id, file);
            readIn().renamed.insert(readIn().renamed.end(), renamed.begin(), renamed.end());
            const store::Object_s& ours = *library.Find(present.id);
            Conflict_s conflict = LostConflict(Conflict_s::Replaced, ours);
            conflict.fields = {{"name", formerNames()[present.id], TextField_c::Of(*ours.record, "name")}};
            readIn().conflicts.push_back(std::move(conflict));
            continue;
        }
        // The sketch of the file will hold. If this user has changed ours since the baseline, that
        // work is written out in full first.
        if (!present.isSame && std::ranges::any_of(present.ours, [](int own) { return changedHereAfter(own, stampOfBaseline()); })) {
            Conflict_s conflict = LostConflict(Conflict_s::Replaced, incoming);
            conflict.fields = {{"contour", {}, {}}};
            readIn().conflicts.push_back(std::move(conflict));
            conflicts += writtenInFull(*library.Find(present.id));
        }
        // Has to come before the header is set, which overwrites the GUID that is noted here.
        db().SetMeta(formerGuid + library.Find(present.id)->guid.Text(), present.id);
        store::HeaderChange_s header;
        // With the same content both lists run in one order, so members take over GUIDs pair by
        // pair. Otherwise members do not correspond, and only the sketch itself does so.
        for (size_t i = 0; i < (present.isSame ? present.ours.size() : 1); ++i) {
            header.guid = file.Find(present.theirs[i])->guid;
            library.SetHeader(present.ours[i], header);
        }
    }
}

}  // namespace model
