/*
 * Keeps an index from group number to the ids that carry it, so that GroupOf needs no walk over
 * the model. The attribute on each object is what counts and the index follows it: change by
 * change from the store, and built anew on a reload. SetGroup writes the attribute alone and
 * leaves the index to the listener, so FollowGroups has to come first.
 */
#include "corpa/objects/groups.h"

#include <map>
#include <set>

#include "corpa/objects/access.h"
#include "corpa/store/walk.h"

namespace model::objects {

namespace {

constexpr std::string_view groupAttribute = "__LOCK_GROUP";

// 0 means no group, and it also comes back for a null row, a missing attribute or one of another
// type.
int groupOf(const store::Object_s* row) {
    const store::Value_t* value = row ? row->Attribute(groupAttribute) : nullptr;
    const int32_t* number = value ? std::get_if<int32_t>(value) : nullptr;
    return number ? *number : 0;
}

class Groups_c : public store::StoreListener_i {
public:
    std::map<int, std::set<int>> members;

    void OnChange(const store::Change_s& change) override {
        if (change.db != store::DB_MODEL) return;
        // A null row on either side counts as group 0, so joining, leaving and changing groups
        // take this one path.
        const int before = groupOf(change.before), after = groupOf(change.after);
        if (before == after) return;
        if (before) Leave(before, change.id);
        if (after) members[after].insert(change.id);
    }
    void OnReload() override {
        members.clear();
        const store::Store_c& model = store::Db(store::DB_MODEL);
        store::Walk(model, model.Ids(), [&](int id) {
            if (const auto& attributes = model.Find(id)->attributes)
                attributes->Each([&](const std::string& name, const store::Attributes_t::Held_t& value) {  // which leaves them packed
                    const int32_t* group = name == groupAttribute ? std::get_if<int32_t>(&value) : nullptr;
                    if (group && *group) members[*group].insert(id);
                });
        });
    }

private:
    void Leave(int group, int id) {
        const auto found = members.find(group);
        if (found == members.end()) return;
        found->second.erase(id);
        // No empty set stays behind, so a group that is found has members.
        if (found->second.empty()) members.erase(found);
    }
};

Groups_c& groups() {
    static Groups_c all;
    return all;
}

}  // namespace

void FollowGroups() {
    store::Db(store::DB_MODEL).AddListener(&groups());
    groups().OnReload();
}

Ids_t GroupOf(int id) {
    const auto found = groups().members.find(groupOf(find(id)));
    return found == groups().members.end() ? Ids_t() : Ids_t(found->second.begin(), found->second.end());
}

bool SetGroup(int id, int group) {
    return db().SetAttribute(id, groupAttribute, group ? std::optional<store::Value_t>(group) : std::nullopt);
}

}  // namespace model::objects
