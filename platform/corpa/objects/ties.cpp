/*
 * Reads and edits the fields by which a record refers to other objects, chosen by role and not by
 * field name. The reading functions pass a callback to eachTie, which visits the record and hands
 * over each matching field as a span. IsLost and IsWhole build on this to judge whether enough of
 * the references remain for the record to keep its meaning.
 */
#include "corpa/objects/ties.h"

#include <algorithm>
#include <span>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"

namespace model::objects {

namespace {

// Keeps look by reference, so it must not outlive the call of eachTie that made it.
template <class Look>
class Ties_c : public store::FieldVisitor_i {
public:
    Ties_c(int type, Roles_c any, Look& look) : type(type), any(any), look(look) {}

private:
    // Zero means no object and becomes an empty span, so look still learns that the field exists.
    void Reference(std::string_view name, int32_t& id) override { Take(name, {&id, id ? size_t(1) : 0}); }
    void References(std::string_view name, std::vector<int32_t>& ids) override { Take(name, ids); }
    void Take(std::string_view name, std::span<const int> ids) {
        if (const Roles_c role = RoleOf(type, name); role.Has(any)) look(role, ids);
    }
    const int type;
    const Roles_c any;
    Look& look;
};

// Calls look(role, ids) for each field that refers to others in one of these roles: a list, one identifier or none.
template <class Look>
void eachTie(const store::Record_s& record, Roles_c any, Look look) {
    if (!RolesOf(record.type).Has(any)) return;  // most records need not be gone through
    Ties_c<Look> ties(record.type, any, look);
    const_cast<store::Record_s&>(record).Visit(ties);  // this visitor changes nothing
}

constexpr Roles_c needing{Role_e::StandsAt, Role_e::LivesOn, Role_e::IsAbout, Role_e::Contains, Role_e::Joins, Role_e::Bolts};

// How many of the objects in one field must be left for the record to have a meaning?
size_t neededOf(Roles_c role, size_t count) {
    // A field with IsAbout needs all its objects, one with Bolts two and others one. Of 5 bolted
    // objects 2 must stay; the minimum keeps a field with fewer, or none, from needing more than
    // it had.
    return role.Has(Role_e::IsAbout) ? count : std::min<size_t>(count, role.Has(Role_e::Bolts) ? 2 : 1);
}

}  // namespace

void EachList(store::Record_s& record, Roles_c any, const std::function<void(Ids_t&)>& change) {
    struct Lists_c : store::FieldVisitor_i {
        Lists_c(int type, Roles_c any, const std::function<void(Ids_t&)>& change) : type(type), any(any), change(change) {}
        // Only lists are overridden here, so change is not called for fields with a single
        // identifier.
        void References(std::string_view name, std::vector<int32_t>& ids) override {
            if (RoleOf(type, name).Has(any)) change(ids);
        }
        const int type;
        const Roles_c any;
        const std::function<void(Ids_t&)>& change;
    } lists(record.type, any, change);
    if (RolesOf(record.type).Has(any)) record.Visit(lists);
}

Ids_t TiedTo(const store::Record_s& record, Roles_c any) {
    Ids_t ids;
    eachTie(record, any, [&](Roles_c, std::span<const int> field) { ids.insert(ids.end(), field.begin(), field.end()); });
    return ids;
}

std::optional<int> FirstTie(const store::Record_s& record, Roles_c any) {
    std::optional<int> first;
    eachTie(record, any, [&](Roles_c, std::span<const int> field) {
        // Goes on past empty fields to the first identifier that is not 0. The result is 0 if
        // matching fields exist but name nothing, and empty if there are none.
        if (!first.value_or(0)) first = field.empty() ? 0 : field.front();
    });
    return first;
}

// An unknown identifier gives 0, as does an object that lives on nothing.
int CarrierOf(int id) {
    const store::Object_s* row = find(id);
    if (!row) return 0;
    if (row->type == DB_POINT) return Model_i::Get()->GetPointOwners(id).first;
    return IsComponentType(row->type) ? row->father : FirstTie(*row->record, Role_e::LivesOn).value_or(0);
}

Roles_c RolesTowards(const store::Record_s& record, int other, Roles_c any) {
    Roles_c towards{};
    eachTie(record, any, [&](Roles_c role, std::span<const int> field) {
        if (std::ranges::find(field, other) != field.end()) towards.Add(role);
    });
    return towards;
}

bool IsLost(const store::Record_s& record, const std::function<bool(int)>& isGone) {
    bool isLost = false;
    eachTie(record, needing, [&](Roles_c role, std::span<const int> field) {
        const auto left = std::ranges::count_if(field, [&](int id) { return !isGone(id); });
        // One field with too few objects left is enough to lose the record, however full the
        // others are.
        isLost |= static_cast<size_t>(left) < neededOf(role, field.size());
    });
    return isLost;
}

bool IsWhole(const store::Record_s& copy, const store::Record_s& original) {
    std::vector<size_t> needed, left;  // in each field
    eachTie(original, needing, [&](Roles_c role, std::span<const int> field) { needed.push_back(neededOf(role, field.size())); });
    eachTie(copy, needing, [&](Roles_c, std::span<const int> field) { left.push_back(field.size()); });
    // Fields are compared by position, and a different number of fields also fails. If the
    // original bolts 4 objects, a copy with 2 passes; if it is about 3, a copy with 2 does not.
    // The order of the arguments matters, as left must be at least needed.
    return std::ranges::equal(left, needed, std::greater_equal<>());
}

}  // namespace model::objects
