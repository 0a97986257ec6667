/*
 * Answers what an object hangs on, what created it, what it joins and what uses it, and locks
 * objects into groups. Links forward are read from the father of the row and the reference fields
 * of its record; links backward come from the store's referrer lists. The queries build on each
 * other: children of a part come from its attached objects, which are checked against GetOwner,
 * and both queries about main parts filter GetComponents. An unknown number gives 0 or an empty
 * result. Only the two group methods write, through SetGroup.
 */
#include "corpa/objects/relations.h"

#include <algorithm>
#include <cstring>
#include <iterator>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/groups.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/ties.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"
#include "corpa/records/schedule.h"
#include "corpa/records/sketch.h"
#include "corpa/store/as.h"
#include "corpa/store/defining_points.h"
#include "corpa/store/referrers.h"
#include "tables/numbered.h"

namespace model {

using namespace objects;

namespace {

// A point is hidden if the store has it as a defining point or if its kind is not 1; for other
// objects the store alone decides.
bool isHiddenPoint(int id) {  // defines another object
    if (store::IsDefiningPoint(db(), id)) return true;
    const db_point_s* point = typeOf(id) == DB_POINT ? read<db_point_s>(id) : nullptr;
    return point && point->kind != 1;
}

int rank(int id) {  // what has to go first has the lowest
    switch (typeOf(id)) {
        case DB_FITTING:
        case DB_CUT:
        case DB_ANTIMATERIAL:
        case DB_WELD_CUT:
        case DB_ADDMATERIAL:
        case DB_CHAMFER:
        case DB_SURFACING: return 0;
        case DB_REBAR_SPLICE:
        case DB_SCREW:
        case DB_WELDING: return 1;
        case DB_REBAR: return 2;
        case DB_PART: return 3;
        case DB_POINT:
        case DB_PLANE: return 4;
        case DB_RASTER: return 5;
        case DB_JOINT:
        case DB_MACRO:
        case DB_COMPONENT: {
            int depth = 0;  // inner components before those around them
            // The limit of 50 ends a loop of fathers and keeps components at 50 or more, behind
            // all single objects. A component with one component around it gets 99, the outer one
            // 100.
            for (const store::Object_s* row = find(id); row && row->father && row->father != row->id && depth < 50; row = find(row->father))
                ++depth;
            return 100 - depth;
        }
        case DB_ASSEMBLY: return 200;
        default: return 6;
    }
}

}  // namespace

int ObjectRelations_i::GetOwner(int type, int id) {
    const store::Object_s* row = find(id);
    // For these two types `type` is the component looked for, not the object's own type. Fathers
    // of other types are stepped over, and a father without a row ends the search with 0.
    if (row && (type == DB_JOINT || type == DB_MACRO)) {  // the component of this type that created it
        for (int father = row->father, depth = 0; father && depth < 100; ++depth) {
            const store::Object_s* component = find(father);
            if (!component || component->type == type) return component ? father : 0;
            father = component->father;
        }
        return 0;
    }
    // Part types stand for each other, so asking with one accepts an object of another; 0 accepts
    // any type.
    if (!row || (type && type != row->type && !(isPart(type) && isPart(row->type)))) return 0;
    if (row->type == DB_PART) return 0;
    if (row->type == DB_POINT) return GetPointOwners(id).first;
    if (IsComponentType(row->type) || row->type == DB_DISTANCE || row->type == DB_EQUATION) return row->father;
    if (row->type == DB_ASSEMBLY) return read<db_assembly_s>(id)->parent;
    if (const auto* cut = store::As<db_cut_s>(row->record.get())) return cut->part;  // most that is asked for; they hang on nothing else
    if (const auto* cut = store::As<db_part_s>(row->record.get())) return cut->part;
    if (const auto* node = read<db_hierarchic_s>(id); node && node->parent) return node->parent;
    // What no branch above has answered goes by its first hanging tie, and without one by the
    // component that created it.
    const int holder = FirstTie(*row->record, hanging).value_or(row->father);
    // A splice goes one step further: the answer is the owner of what it hangs on.
    return row->type == DB_REBAR_SPLICE ? GetOwner(0, holder) : holder;
}

int ObjectRelations_i::GetFather(int id, int* kind) {
    const store::Object_s* row = find(id);
    if (!row) return 0;
    // A father that has no row counts as none. The object then stands for itself, `kind` is its
    // own type, and GetTopFather knows by this that it has arrived. For an unknown `id`, `kind`
    // stays as it was.
    const int father = row->father && find(row->father) ? row->father : id;
    if (kind) *kind = typeOf(father);
    return father;
}

int ObjectRelations_i::GetTopFather(int id) {
    // The limit ends the walk if fathers ever form a ring.
    for (int depth = 0; depth < 100; ++depth) {
        const int father = GetFather(id);
        if (father == id) break;
        id = father;
    }
    return id;
}

Ids_t ObjectRelations_i::WithMembers(std::span<const int> objects) {
    Ids_t all;
    tables::Numbers_c known;
    const auto take = [&](std::span<const int> ids) {
        std::ranges::copy_if(ids, std::back_inserter(all), [&](int id) { return known.Insert(id); });
    };
    take(objects);
    // The list grows while it is walked, hence the index and no iterator. `known` admits a number
    // once, so rings of components end too. If component J made K and K made part P, {J} becomes
    // J, K, P; what hangs on P is not followed, since P is no component.
    for (size_t i = 0; i < all.size(); ++i)
        if (IsComponentType(typeOf(all[i]))) take(GetChildren(all[i]));
    return all;
}

Ids_t ObjectRelations_i::GetChildren(int id, int type) {
    const store::Object_s* row = find(id);
    if (!row) return {};
    Ids_t result = db().Children(id);
    // Cuts and the like refer to the part without having it as father, so they are added here;
    // addOnce keeps out those that the first list has already.
    if (isPart(row->type))
        for (const int attached : GetAttachedObjects(id, true)) addOnce(result, attached);
    if (row->type == DB_RASTER)
        for (const int plane : db().Referrers(id, DB_PLANE)) addOnce(result, plane);
    if (row->type == DB_SKETCH)
        for (const int item : db().Referrers(id)) addOnce(result, item);
    // Points and assemblies came with the parts.
    std::erase_if(result, [&](int child) {
        // Without a type, hidden points and assemblies are left out; asked for by their type they
        // do come.
        return child == id || (type ? typeOf(child) != type : isHiddenPoint(child) || typeOf(child) == DB_ASSEMBLY);
    });
    std::ranges::sort(result);
    return result;
}

Ids_t ObjectRelations_i::GetRelated(int id, int code) {
    const store::Object_s* row = find(id);
    if (!row) return {};
    const store::Record_s& record = *row->record;
    // A case that does not fit the object's record breaks out to the general lookup below. So
    // DB_SURFACING gives the part when asked of a surface, and the surfaces when asked of a part.
    switch (code) {
        case MEMBERS_OF_ASSEMBLY: {
            const db_object_s* object = common(id);
            return object && object->assembly ? MembersOf(object->assembly) : Ids_t();
        }
        case DB_WELDING:
            if (const auto* weld = dynamic_cast<const db_weld_s*>(&record)) {
                // A weld without a logical weld is its own. For weld 7 with logical weld 5 the
                // result is 5 and the other welds that refer to 5, without 7.
                const int logical = weld->logical ? weld->logical : id;
                Ids_t result = db().Referrers(logical, DB_WELDING);
                addOnce(result, logical);
                std::erase(result, id);
                return result;
            }
            break;
        case INPUT_POINTS: {
            Ids_t points;
            for (const int input : IsComponentType(row->type) ? TiedTo(record, Role_e::Joins) : Ids_t())
                if (typeOf(input) == DB_POINT) addOnce(points, input);
            return points;
        }
        case DB_TASK:
            if (const auto* task = dynamic_cast<const db_task_s*>(&record)) return task->objects;
            break;
        case OBJECTS_OF_DEFINITION: {
            Ids_t result;
            // Referrers may also use the definition in another way, so the field itself is
            // compared.
            for (const int node : db().Referrers(id))
                if (const db_hierarchic_s* one = read<db_hierarchic_s>(node); one && one->definition == id)
                    for (const int object : one->objects) addOnce(result, object);
            return result;
        }
        case OBJECTS_OF_NODE:
            if (const auto* node = dynamic_cast<const db_hierarchic_s*>(&record)) return node->objects;
            break;
        case DB_SURFACING:
            if (const auto* surface = dynamic_cast<const db_surface_s*>(&record)) return surface->part ? Ids_t{surface->part} : Ids_t();
            break;
    }
    // Ends early when the model has no object of this type, before any list is built.
    if (!db().Count(code)) return {};
    Ids_t result = db().Referrers(id, code);
    // The other direction: objects of the type that this record itself refers to.
    for (const int other : store::ReferencesOf(record))
        if (typeOf(other) == code) addOnce(result, other);
    std::ranges::sort(result);
    return result;
}

int ObjectRelations_i::GetRelatedCount(int id, int code) { return int(GetRelated(id, code).size()); }

Connection_s ObjectRelations_i::GetConnection(int id, int type) {
    const store::Object_s* row = find(id);
    if (!row || (type && row->type != type)) return {};
    Ids_t parts;
    for (const int one : TiedTo(*row->record, connecting))
        if (typeOf(one) != DB_POINT) addOnce(parts, one);
    // With no tied object but points, the owner takes the first place, as for something that hangs
    // on a single part.
    if (parts.empty()) addOnce(parts, GetOwner(0, id));
    return {parts};
}

Ids_t ObjectRelations_i::GetBolts(int part) { return find(part) ? db().Referrers(part, DB_SCREW) : Ids_t(); }
Ids_t ObjectRelations_i::GetWelds(int part) { return find(part) ? db().Referrers(part, DB_WELDING) : Ids_t(); }
Ids_t ObjectRelations_i::GetRebars(int part) { return find(part) ? db().Referrers(part, DB_REBAR) : Ids_t(); }

Ids_t ObjectRelations_i::GetComponents(int part, int* asMain) {
    Ids_t result;
    // Set before the first return, so the caller has a count even for an unknown part.
    if (asMain) *asMain = 0;
    if (!find(part)) return result;
    for (const int type : {DB_JOINT, DB_MACRO, DB_COMPONENT})
        for (const int id : db().Referrers(part, type)) {
            result.push_back(id);
            const auto* component = dynamic_cast<const db_component_fields_s*>(find(id)->record.get());
            if (asMain && component && component->main == part) ++*asMain;
        }
    std::ranges::sort(result);
    return result;
}

Ids_t ObjectRelations_i::GetAttachedObjects(int part, bool all) {
    static constexpr int attached[]{DB_FITTING, DB_CUT, DB_ANTIMATERIAL, DB_WELD_CUT, DB_ADDMATERIAL, DB_CHAMFER, DB_SURFACING, DB_REBAR};
    Ids_t result = store::ReferrersOf(db(), part, attached);
    // An object may refer to the part without hanging on it, so GetOwner has to name this very
    // part. Without `all`, whatever a component created is dropped as well.
    std::erase_if(result, [&](int id) { return (!all && find(id)->father) || GetOwner(0, id) != part; });
    return result;
}

// Gives the components themselves, unlike GetMasterConnections, which gives their main parts.
Ids_t ObjectRelations_i::GetConnectedMasters(int id, int kind) {
    Ids_t result;
    for (const int component : GetComponents(id))
        if (const auto* fields = dynamic_cast<const db_component_fields_s*>(find(component)->record.get());
            fields && fields->main == id && (!kind || typeOf(component) == kind))
            result.push_back(component);
    return result;
}

Ids_t ObjectRelations_i::GetMasterConnections(int id, int kind) {
    Ids_t result;
    // A part joined to the same main part by several components gets it once.
    for (const int component : GetComponents(id))
        if (const auto* fields = dynamic_cast<const db_component_fields_s*>(find(component)->record.get());
            fields && fields->main != id && (!kind || typeOf(component) == kind))
            addOnce(result, fields->main);
    return result;
}

std::pair<int, int> ObjectRelations_i::GetPointOwners(int point) {
    if (typeOf(point) != DB_POINT) return {};
    // The first referrer stands for all, even if several objects use the point. The second number
    // is 0 if no component made that object.
    const Ids_t owners = db().Referrers(point);
    if (owners.empty()) return {};
    const store::Object_s* owner = find(owners.front());
    return {owner->id, owner->father};
}

int ObjectRelations_i::GetTwin(int part) {
    const db_part_s* one = read<db_part_s>(part);
    return one ? one->twin : 0;
}

// Goes one step only: dependants of the dependants are not followed.
Ids_t ObjectRelations_i::Dependants(int id) {
    const store::Object_s* row = find(id);
    if (!row) return {};
    Ids_t result;
    const store::Record_s* record = row->record.get();
    const auto take = [&](int other) {
        if (other != id) addOnce(result, other);
    };
    if (const auto* bolt = store::As<db_bolt_s>(record)) {
        for (const int part : bolt->parts) take(part);  // they have its holes
    } else if (row->type == DB_POINT || row->type == DB_PLANE || row->type == DB_LINE) {
        for (const int user : db().Referrers(id)) {
            // A distance is no end in itself: the object it places is what has to follow.
            const db_distance_s* distance = read<db_distance_s>(user);
            take(distance ? distance->object : user);
        }
        if (const auto* plane = store::As<db_plane_s>(record); plane && plane->grid) take(plane->grid);  // which draws its label
    } else if (row->type != DB_WELDING && !IsComponentType(row->type) && row->type != DB_ASSEMBLY) {
        take(GetOwner(0, id));  // of a cut, fitting, chamfer, added material, weld cut
    }
    // Types not named here are passed over, so a component that has the part as input is not
    // reported.
    if (isPart(row->type))
        for (const int user : db().Referrers(id)) switch (typeOf(user)) {
                case DB_SCREW:
                case DB_WELDING:
                case DB_SURFACING:
                case DB_REBAR:
                case DB_DISTANCE:
                case DB_ANALYSIS_PART:
                case DB_POUR_OBJECT:
                case DB_FITTING:
                case DB_CUT:
                case DB_ANTIMATERIAL:
                case DB_WELD_CUT:
                case DB_ADDMATERIAL:
                case DB_CHAMFER: take(user);
            }
    if (row->type == DB_REBAR)
        for (const int splice : db().Referrers(id, DB_REBAR_SPLICE)) take(splice);
    return result;
}

bool ObjectRelations_i::HasDependants(int id) { return !Dependants(id).empty(); }
// A screw has rank 1 and a part 3, so for (screw, part) the result is 2 and the screw goes first.
// Equal ranks give 0.
int ObjectRelations_i::DeletionOrder(int a, int b) { return rank(b) - rank(a); }

bool ObjectRelations_i::GroupObjects(const Ids_t& ids) {
    Ids_t known;
    for (const int id : ids)
        if (find(id)) addOnce(known, id);
    // All objects are checked before the first one is written, so a refusal leaves no half-made
    // group.
    if (known.size() < 2 || std::ranges::any_of(known, productmodel::RefuseLocked)) return false;
    // A number that no other group has, nor one that a partner makes meanwhile
    int group = 0;
    std::memcpy(&group, store::Guid_s::Make().bytes.data() + 12, sizeof group);  // its random end
    // Clearing the top bit keeps the number from being negative, and setting the lowest keeps it
    // from being 0, which ReleaseGroup writes for no group.
    group = (group & 0x7fffffff) | 1;
    for (size_t done = 0; const int id : known) {
        if (CancellableChange_c::IsCancelled(++done, known.size())) break;
        SetGroup(id, group);
    }
    return true;
}

bool ObjectRelations_i::ReleaseGroup(const Ids_t& ids) {
    bool released = false;
    for (const int id : ids)
        for (const int member : GroupOf(id)) released |= SetGroup(member, 0);
    return released;
}

}  // namespace model
