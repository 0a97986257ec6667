/*
 * Brings the object lists of a model and of its returning copy together, so that neither side's
 * own entries get lost. The constructor keeps the model's listing records before the transfer, and
 * Join later compares them with the rows as the transfer left them and adds what is missing. Ids
 * differ between both stores, so objects are matched by guid, or by the transfer's table of ids.
 */
#include "corpa/model/lists_of_both.h"

#include <algorithm>
#include <functional>
#include <set>
#include <vector>

#include "corpa/model/state.h"
#include "corpa/records/roles.h"
#include "corpa/records/types.h"

namespace model {

namespace {

using EachList_t = std::function<void(std::string_view field, std::vector<int>& ids)>;

// The visitor passes on the ids by reference, so a callback that changes them changes the record
// itself. Fields that ListsObjects refuses for this type are skipped.
void eachList(store::Record_s& record, const EachList_t& visit) {
    struct Lists_c : store::FieldVisitor_i {
        Lists_c(int type, const EachList_t& visit) : type(type), visit(visit) {}
        void References(std::string_view field, std::vector<int>& ids) override {
            if (ListsObjects(type, field)) visit(field, ids);
        }
        const int type;
        const EachList_t& visit;
    } lists(record.type, visit);
    record.Visit(lists);
}

// Visiting hands out changeable lists, so a clone is visited and the const record stays untouched.
// A field that isn't found gives an empty list.
std::vector<int> listOf(const store::Record_s& record, std::string_view wanted) {
    std::vector<int> list;
    eachList(*record.Clone(), [&](std::string_view field, const std::vector<int>& ids) {
        if (field == wanted) list = ids;
    });
    return list;
}

}  // namespace

ListsOfBoth_c::ListsOfBoth_c(const store::Store_c& copy) : copy(copy) {
    for (int type = 1; type < DB_OBJECT; ++type)
        for (const int id : HasLists(type) ? db().Ids(type) : Ids_t()) before.emplace(id, db().Find(id)->record);
}

// Compares sets of guids, so order and duplicates don't count, and objects that only one store has
// are left out. With A, B, C here and B, A, D in the copy, where C and D are each unknown to the
// other side, both come to A, B and are alike.
bool ListsOfBoth_c::AreAlike(const store::Object_s& present, const store::Object_s& incoming, const std::string& field) const {
    if (!ListsObjects(present.type, field)) return false;
    const auto known = [&](const store::Object_s& row, const store::Store_c& its, const store::Store_c& others) {
        std::set<store::Guid_s> guids;
        for (const int id : listOf(*row.record, field))
            if (const store::Object_s* const listed = its.Find(id); listed && others.Find(listed->guid)) guids.insert(listed->guid);
        return guids;
    };
    return known(present, db(), copy) == known(incoming, copy, db());
}

// Needs the transfer to be finished, since it looks up the new objects by their ids in this model.
void ListsOfBoth_c::Join(const Transfer_s& came) const {
    const std::set<int> isNew(came.inserted.begin(), came.inserted.end());
    for (const auto& [id, ours] : before) {
        const store::Object_s *const row = db().Find(id), *const theirs = row ? copy.Find(row->guid) : nullptr;
        // Rows that are gone by now, that the copy doesn't have or that have another type there
        // keep the list they have.
        if (!theirs || theirs->type != row->type) continue;
        const std::shared_ptr<store::Record_s> joined = row->record->Clone();
        bool isChanged = false;
        eachList(*joined, [&](std::string_view field, std::vector<int>& ids) {
            const auto add = [&](int one) {
                if (std::ranges::count(ids, one)) return;
                ids.push_back(one);
                isChanged = true;
            };
            // Puts back only what the copy doesn't know at all. An object that both have may have
            // been taken off the list in the copy, and that isn't undone here.
            for (const int one : listOf(*ours, field))
                if (const store::Object_s* const listed = db().Find(one); listed && !copy.Find(listed->guid)) add(one);
            // The copy's ids mean nothing here until came.ids translates them, and only objects
            // the transfer has inserted are added.
            for (const int one : listOf(*theirs->record, field))
                if (const auto here = came.ids.find(one); here != came.ids.end() && isNew.contains(here->second) && db().Find(here->second))
                    add(here->second);
        });
        if (isChanged) db().Update(*joined);
    }
}

}  // namespace model
