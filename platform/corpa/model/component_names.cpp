/*
 * Finds joints and macros by name, ignoring the case of ASCII letters. An index from lower-cased
 * name to ids is built for a database when it is first asked, and from then on the store's change
 * events keep it in step. A reload drops the indexes, so that the next question builds them anew.
 * Apart from that, the library is walked from a definition up to the outermost components that use
 * it, directly or through others.
 */
#include "corpa/model/component_names.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>

#include "corpa/records/component.h"
#include "fundora/text.h"

namespace model {

namespace {

using Index_t = std::unordered_map<std::string, std::set<int>>;

const db_component_fields_s* fieldsOf(const store::Object_s* row) {
    return row && (row->type == DB_JOINT || row->type == DB_MACRO) ? dynamic_cast<const db_component_fields_s*>(row->record.get())
                                                                   : nullptr;
}

Index_t indexOf(const store::Store_c& database) {
    Index_t index;
    for (const int type : {DB_JOINT, DB_MACRO})
        for (const int id : database.Ids(type)) index[tools::AsciiLower(fieldsOf(database.Find(id))->name)].insert(id);
    return index;
}

struct Indexes_s : store::StoreListener_i {
    Indexes_s() { store::Db(store::DB_MODEL).AddListener(this); }

    void OnChange(const store::Change_s& change) override {
        const auto index = byDatabase.find(change.db);
        if (index == byDatabase.end()) return;
        // Old and new state are handled apart: a rename takes the id from one name to the other,
        // while a change with only one of the two states just erases or just inserts. Both names
        // are lowered as in lookUp, or the entry would not be found again.
        if (const auto* before = fieldsOf(change.before)) index->second[tools::AsciiLower(before->name)].erase(change.id);
        if (const auto* after = fieldsOf(change.after)) index->second[tools::AsciiLower(after->name)].insert(change.id);
    }
    void OnReload() override { byDatabase.clear(); }

    std::map<int, Index_t> byDatabase;  // each made when it is first asked
};

Ids_t lookUp(const Index_t& index, const std::string& name) {
    const auto found = index.find(tools::AsciiLower(name));
    return found == index.end() ? Ids_t() : Ids_t(found->second.begin(), found->second.end());
}

}  // namespace

Ids_t componentsNamed(const store::Store_c& database, const std::string& name) {
    if (database.Number() == store::DB_COMPARE) return lookUp(indexOf(database), name);  // another file, of whose changes nobody tells
    static Indexes_s& indexes = *new Indexes_s;                                          // outlives the store, which may still call it
    if (!indexes.byDatabase.contains(database.Number())) indexes.byDatabase[database.Number()] = indexOf(database);
    return lookUp(indexes.byDatabase[database.Number()], name);
}

std::vector<std::string> componentsContaining(int definition) {
    const store::Store_c& library = store::Db(store::DB_LIBRARY);
    std::vector<std::string> names;
    Ids_t found{definition};
    // The list grows while it is walked, which is how indirect users are reached; hence an index,
    // as push_back would invalidate iterators. It also serves as the set of those seen, so
    // definitions that use each other don't loop for ever.
    for (size_t i = 0; i < found.size(); ++i)
        for (int id : library.Referrers(found[i])) {
            // A referrer counts only when it is a component built from this very definition; other
            // kinds of reference are passed over.
            if (const auto* member = fieldsOf(library.Find(id)); !member || member->definition != found[i]) continue;
            while (const int father = library.Find(id)->father) id = father;
            const auto* user = fieldsOf(library.Find(id));
            if (!user || std::ranges::count(found, id)) continue;
            found.push_back(id);
            names.push_back(user->name);
        }
    return names;
}

}  // namespace model
