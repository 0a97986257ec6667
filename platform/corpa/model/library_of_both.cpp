/*
 * Compares whole lists of GUIDs to find what a sender no longer has in his library.
 * writeWholeLists puts the lists into the extras of a file. dropDeletedDefinitions reads them back
 * and erases here what is neither listed, nor in use, nor changed since the baseline.
 * dropFormerMembers clears out old members once rows have been transferred, and
 * findMissingDefinitions ties instances in the model to definitions that the library has again.
 */
#include "corpa/model/library_of_both.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <set>
#include <sstream>
#include <utility>

#include "corpa/model/baseline.h"
#include "corpa/model/component_names.h"
#include "corpa/model/events.h"
#include "corpa/model/lost_work.h"
#include "corpa/model/model.h"
#include "corpa/model/read_in.h"
#include "corpa/model/rows.h"
#include "corpa/model/sketch_users.h"
#include "corpa/model/state.h"
#include "corpa/records/component.h"

namespace model {

namespace {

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

// A definition is in use when a row of the model refers to it, when instances have its name and
// type, or when another component contains it. A sketch is looked up by its name alone.
bool isInUse(int definition) {  // or sketch
    const store::Object_s& row = *db(store::DB_LIBRARY).Find(definition);
    const std::string name = TextField_c::Of(*row.record, "name");
    if (row.type == DB_SKETCH) return IsSketchInUse(name);
    return !db().Referrers(definition).empty() || !Model_i::Get()->GetInstances(name, row.type).empty() ||
           !componentsContaining(definition).empty();
}

}  // namespace

void writeWholeLists(store::Store_c& file) {
    for (const auto& [name, list] : wholeLists) file.SetExtra(name, guidsOf(list()));
}

void dropFormerMembers(const Transfer_s& t, std::string& conflicts) {
    std::set<int> came(t.inserted.begin(), t.inserted.end()), stored;
    came.insert(t.updated.begin(), t.updated.end());
    for (const int id : t.inserted) {
        int top = id;
        while (const int father = t.to.Find(top)->father) top = father;
        // Only tops that have got a new member are cleaned. One that was merely updated itself
        // keeps all its members.
        if (top != id) stored.insert(top);
    }
    for (const int top : stored) {
        const Ids_t members = withMembers(t.to, t.to.Children(top));
        for (auto id = members.rbegin(); id != members.rend(); ++id) {
            if (came.contains(*id)) continue;
            // This must come before the row is erased, as the text is made from it.
            if (changedHereAfter(*id, stampOfBaseline())) conflicts += writtenInFull(*t.to.Find(*id));
            t.to.Erase(*id);
        }
    }
}

void dropDeletedDefinitions(const store::Store_c& file) {
    store::Store_c& library = db(store::DB_LIBRARY);
    Ids_t deleted;
    for (const auto& [name, list] : wholeLists) {
        std::set<std::string> there;
        std::istringstream lines(file.Extra(name));
        for (std::string line; std::getline(lines, line);) there.insert(line);
        // A change made here to any member after the baseline keeps the whole definition, though
        // the sender doesn't list it.
        const auto isDeleted = [&](int id) {
            return !there.contains(library.Find(id)->guid.Text()) &&
                   std::ranges::none_of(withMembers(library, {id}), [](int one) { return changedHereAfter(one, stampOfBaseline()); });
        };
        // An empty set means that the file has no such list, so nothing counts as deleted. The
        // list of an empty library still has its first line, and then all that is unchanged here
        // does.
        if (!there.empty()) std::ranges::copy_if(list(), std::back_inserter(deleted), isDeleted);
    }
    const auto isFree = [&](int id) {
        if (isInUse(id)) return false;
        const Ids_t rows = withMembers(library, {id});
        for (auto row = rows.rbegin(); row != rows.rend(); ++row) library.Erase(*row);
        return true;
    };
    // If B contains A and both were deleted, A is in use until B has been erased, so passes are
    // repeated until one erases nothing. What is left then is in use here and is noted as unknown
    // to the sender.
    while (std::erase_if(deleted, isFree)) {  // then those that they have used
    }
    std::ranges::copy(deleted, std::back_inserter(readIn().unknown));
}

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
            // The cast can't fail: recordOf has found this type in the record that was cloned.
            dynamic_cast<db_component_fields_s&>(*copy).definition = definition->id;
            db().Update(*copy);
            db().SetMeta(key, std::nullopt);
        }
}

}  // namespace model
