/*
 * Answers what an object of the model is, given its identifier: its type and sub kind, texts for
 * logs and reports, GUID, times, its neighbours in the list of a type, and its sub-objects.
 * Lookups go to the current database at the time of the call, and an unknown identifier typically
 * gives 0, false or an empty text. The list in idsOf is kept between calls and shared by the
 * downward walks and the system number. SetGuid and CreateSubObject write to the model, while
 * CompleteRecord fills a record in memory and takes its stored header through ReadObjectRecord.
 */
#include "corpa/objects/identity.h"
#include "corpa/objects/reference_content.h"

#include <algorithm>
#include <limits>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/classes.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/groups.h"
#include "corpa/objects/rules.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"
#include "geometry/current_system.h"

namespace model {

using namespace objects;

namespace {

// Callers walk down a list one question at a time; the list is made once for each state of the model.
const Ids_t& idsOf(int type, int component) {
    // One list is held, not one for each type, so a question about another type or component
    // replaces it. The returned reference shows the same list only until such a call, or until one
    // that follows a change of the model.
    static Ids_t ids;
    static struct {
        int database = 0, type = 0, component = 0;
        uint64_t revision = 0;
    } now;
    // Database and revision belong to the key as well; without them the list could name objects of
    // another model, or miss those made since.
    if (now.database != store::CurrentDb() || now.type != type || now.component != component || now.revision != db().Revision()) {
        ids = component ? db().Children(component) : db().Ids(type);
        // Erasing keeps the order, which must be ascending for the binary searches in before() and
        // GetSystemNumber.
        if (component) std::erase_if(ids, [&](int id) { return typeOf(id) != type; });
        now = {store::CurrentDb(), type, component, db().Revision()};
    }
    return ids;
}

int lastOf(const Ids_t& ids) { return ids.empty() ? 0 : ids.back(); }
// The greatest identifier below `id`, which need not be in the list itself: in 12, 15, 20 both 15
// and 13 give 12, and 12 gives 0.
int before(const Ids_t& ids, int id) {
    const auto at = std::ranges::lower_bound(ids, id);
    return at == ids.begin() ? 0 : *(at - 1);
}

// The first cast that fits decides. A record of none of these kinds gives an empty text, and the
// callers then leave the name out.
std::string nameOf(const store::Record_s& record) {  // the text that tells one object of a kind from another
    if (const auto* part = dynamic_cast<const db_part_s*>(&record)) return Model_i::Get()->ProfileToCurrent(part->profile);
    if (const auto* bolt = dynamic_cast<const db_bolt_s*>(&record)) return bolt->standard;
    if (const auto* component = dynamic_cast<const db_component_fields_s*>(&record)) return component->name;
    if (const auto* rebar = dynamic_cast<const db_rebar_s*>(&record)) return rebar->size;
    if (const auto* assembly = dynamic_cast<const db_assembly_s*>(&record)) return assembly->name;
    if (const auto* plane = dynamic_cast<const db_plane_s*>(&record)) return plane->name;
    if (const auto* reference = dynamic_cast<const db_reference_s*>(&record)) return reference->file;
    return {};
}

std::string typeText(int type) {  // "Part", "Weld cut"
    std::string text(TypeName(type));
    std::ranges::replace(text, '_', ' ');
    // The first letter stays as it is. The cast is needed because std::tolower is undefined for
    // negative values, which a plain char may hold.
    for (size_t i = 1; i < text.size(); ++i) text[i] = char(std::tolower(static_cast<unsigned char>(text[i])));
    return text;
}

}  // namespace

int ObjectIdentity_i::dbGetObjectType(int id) { return typeOf(id); }

int ObjectIdentity_i::GetObjectType(int id, bool* inComponent) {
    // An object without a maker is its own father; find() keeps an unknown identifier from
    // counting as made by a component.
    if (inComponent) *inComponent = Model_i::Get()->GetFather(id) != id && find(id);
    return typeOf(id);
}

bool ObjectIdentity_i::GetKind(int id, int& kind, int& sub) {
    kind = typeOf(id);
    sub = SubKind(id);
    return kind != 0;
}

int ObjectIdentity_i::GetSubType(int id) { return SubKind(id); }

std::string ObjectIdentity_i::GetClassName(int id) {
    const Class_s* found = ClassOf(typeOf(id), SubKind(id));
    return found ? found->name : "";
}

coCommonObject_c* ObjectIdentity_i::GetObject(int id) { return GetCoCreatorInterface()->CreateFromObject(id); }

bool ObjectIdentity_i::ReadObjectRecord(int id, int type, store::Record_s& record) {
    record.id = id;
    // Type 0 leaves the type that the record already carries.
    if (type) record.type = type;
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    return crud->Read(record);
}

bool ObjectIdentity_i::CompleteRecord(store::Record_s& record) {
    if (auto* bolt = dynamic_cast<db_bolt_s*>(&record)) {
        // Only what the caller left open is derived: positions from the distances and the shape,
        // and the hole from the bolt size when it is zero or negative.
        if (bolt->positions.empty()) bolt->positions = MakeBoltPositions(bolt->distX, bolt->distY, bolt->shape);
        if (bolt->hole <= 0) bolt->hole = bolt->size;
    } else if (auto* component = dynamic_cast<db_component_fields_s*>(&record)) {
        // Input values that are identifiers of points become coordinates in the current system, in
        // the order of the inputs; other values are passed over.
        if (component->points.empty())
            for (const db_input_s& input : component->inputs)
                for (const int id : input.values)
                    if (read<db_point_s>(id)) component->points.push_back(geometry::ToLocal(pointAt(id)));
    }
    // For an object that is already in the model the stored header replaces what the caller put
    // there. A record that is not in the model yet keeps its own.
    if (const db_object_s* now = common(record.id))
        if (auto* object = dynamic_cast<db_object_s*>(&record)) {
            // The header is read into a record of its own, because reading into the caller's would
            // overwrite the very values that it was built to carry.
            db_object_s fields;
            fields.id = record.id;
            fields.type = 0;
            if (ReadObjectRecord(record.id, 0, fields)) {
                object->father = fields.father;
                object->flags = fields.flags;
                object->modification = fields.modification;
                object->guid = fields.guid;
                object->selectType = fields.selectType;
            }
            // The assembly comes from the row found above, so it is set even if the read fails.
            object->assembly = now->assembly;
        }
    return true;
}

int ObjectIdentity_i::GetObjectByGuid(const std::string& text) {
    const store::Guid_s guid = store::Guid_s::Parse(text);
    const store::Object_s* row = guid ? db().Find(guid) : nullptr;
    return row ? row->id : 0;
}

std::string ObjectIdentity_i::GetGuidText(int id) {
    const store::Object_s* row = find(id);
    return row ? row->guid.Text() : std::string();
}

bool ObjectIdentity_i::SetGuid(int id, const std::string& text) {
    const store::Guid_s guid = store::Guid_s::Parse(text);
    if (!guid || !find(id)) return false;
    const store::Object_s* other = db().Find(guid);
    // A GUID stays unique: if it is taken, the answer is true only when this object already has
    // it, and nothing is written.
    if (other) return other->id == id;
    store::HeaderChange_s change;
    change.guid = guid;
    return db().SetHeader(id, change);
}

std::string ObjectIdentity_i::GetIdentificationText(int id) {
    const store::Object_s* row = find(id);
    if (!row) return "Unknown id: " + std::to_string(id);
    const std::string name = nameOf(*row->record);
    return typeText(row->type) + " id: " + std::to_string(id) + (name.empty() ? "" : " " + name);
}

std::string ObjectIdentity_i::GetDescription(int id) {
    const store::Object_s* row = find(id);
    if (!row) return {};
    std::string text = typeText(row->type), position;
    if (const auto* part = dynamic_cast<const db_part_s*>(row->record.get())) {
        const int family = part->kind / 10;
        // The tens of the part's kind select the word: kind 31 gives 31 / 10 = 3, "Pad footing". A
        // family outside the table, or one with an empty entry, keeps the text of the type.
        static constexpr const char* families[] = {"Beam",  "Column", "", "Pad footing", "Strip footing", "Column", "Beam",
                                                   "Panel", "Slab",   "", "Item",        "Item"};
        if (row->type == DB_PART && family >= 0 && family < int(std::size(families)) && *families[family]) text = families[family];
        // Kind 2 falls into family 0 and has just been called "Beam", so this has to come after
        // the table.
        if (row->type == DB_PART && part->kind == 2) text = "Plate";
        // A part without a number yet is described by its name instead.
        position = part->number.number ? part->number.prefix + "/" + std::to_string(part->number.number) : part->name;
    } else {
        position = nameOf(*row->record);
    }
    return position.empty() ? text : text + " (" + position + ")";
}

int ObjectIdentity_i::GetSystemNumber(const db_object_s& object) {
    const int type = typeOf(object.id);
    if (!type) return 0;
    const Ids_t& ids = idsOf(type, 0);
    // Place in the ascending list, counted from 1: with 12, 15, 20 the object 15 is number 2.
    return int(std::ranges::lower_bound(ids, object.id) - ids.begin()) + 1;
}

int64_t ObjectIdentity_i::GetCreationTime(int id) {
    const store::Object_s* row = find(id);
    return row ? row->created : 0;
}

int64_t ObjectIdentity_i::GetModificationTime(int id) {
    const store::Object_s* row = find(id);
    return row ? row->modified : 0;
}

bool ObjectIdentity_i::PassesDateTest(int id, int64_t now, int64_t window, int user, int flags, const std::string& owner) {
    const store::Object_s* row = find(id);
    if (!row) return false;
    const int64_t time = flags & 1 ? row->created : row->modified;
    // The far edge of the window still counts. With `now` 1000 and `window` 60, a time of 940
    // passes, 939 does not, and neither does 1001, which lies in the future.
    if (time > now || now - time > window) return false;
    const std::string& name = row->owner;
    // User and owner are separate conditions; when both are given, both must hold.
    return (user < 1 || Model_i::Get()->GetUserId(name) == user) && (owner.empty() || owner == name);
}

// The largest int is cut down to the next free identifier in the call, so the walk starts at the
// newest object.
int ObjectIdentity_i::db_last_object_id(int type) { return db_previous_object_id(type, std::numeric_limits<int>::max()); }
int ObjectIdentity_i::db_previous_object_id(int type, int id) {
    // Mostly it is near. The list is for the long steps: a caller that changes the model on its way would have it made at each one.
    const int from = std::clamp(id, 11, db().PeekNextId());
    // Tries at most 999 identifiers, and none below 11: from 5000 it goes down to 4001 before the
    // list is asked. Type 0 accepts an object of whatever type.
    for (int other = from - 1; other > 10 && from - other < 1000; --other)
        if (const int found = typeOf(other); found && (found == type || !type)) return other;
    return before(idsOf(type, 0), id);
}
// Component 0 would make idsOf list the whole model instead of the members of a component, so
// identifiers up to 10 end the walk here.
int ObjectIdentity_i::db_last_joint_object_id(int component, int type) { return component > 10 ? lastOf(idsOf(type, component)) : 0; }
int ObjectIdentity_i::db_previous_joint_object_id(int component, int type, int id) {
    return component > 10 ? before(idsOf(type, component), id) : 0;
}

bool ObjectIdentity_i::HasSubObject(int id, int sub) {
    if (sub < 1) return false;
    if (const db_grid_s* grid = read<db_grid_s>(id)) return size_t(sub) <= LinesOf(*grid).size();
    // With 4 bolts the handles 1 to 4 count; 5 and 6 belong to the group as a whole and give
    // false.
    if (const db_bolt_s* bolt = read<db_bolt_s>(id)) return TranslateSubObject(*bolt, sub) > 0;
    // For a reference model this is true only once an object stands for the content, not merely
    // because the file contains it.
    return GetSubObject(id, sub) > 0;
}

int ObjectIdentity_i::GetSubObject(int id, int sub) {
    if (sub < 1) return 0;
    if (const db_grid_s* grid = read<db_grid_s>(id)) {
        const std::vector<GridLine_s> lines = LinesOf(*grid);
        // Sub-objects count from 1, the vector from 0.
        return size_t(sub) <= lines.size() ? lines[sub - 1].plane : 0;
    }
    if (read<db_reference_s>(id)) {
        // Content is recognised by its GUID in the file, and the object must also name this model
        // as its own, since the same GUID may occur in another one.
        const std::string key = ContentGuid(id, sub);
        if (key.empty()) return 0;
        for (const int content : db().Referrers(id, DB_FOREIGN_OBJECT))
            if (const db_reference_s* object = read<db_reference_s>(content); object && object->model == id && object->externalGuid == key)
                return content;
    }
    return 0;
}

int ObjectIdentity_i::CreateSubObject(int id, int sub) {
    const db_reference_s* model = read<db_reference_s>(id);
    // Whatever cannot get a new object is still looked up, so grid lines work through this call,
    // too.
    if (!model || model->kind != 2 || sub < 1) return GetSubObject(id, sub);
    // Looking first keeps a repeated call from making a second object for the same content.
    if (const int known = GetSubObject(id, sub)) return known;
    db_reference_s content;
    content.kind = 3;
    content.model = id;
    content.externalGuid = ContentGuid(id, sub);
    return content.externalGuid.empty() ? 0 : Insert(content);
}

int ObjectIdentity_i::TranslateSubObject(const db_bolt_s& bolt, int sub) {
    // Handles: 1 to n the bolts, n + 1 and n + 2 the points of the group.
    return sub >= 1 && size_t(sub) <= bolt.positions.size() ? sub : 0;
}

// Keeps the order of the selection, puts the rest of a group right behind its first member and
// drops duplicates. If 20 and 40 are grouped, the selection 20, 30, 40 becomes 20, 40, 30.
Ids_t ObjectIdentity_i::MapSelection(const Ids_t& ids) {
    Ids_t result;
    std::unordered_set<int> known;
    for (const int id : ids) {
        if (id <= 10 || !known.insert(id).second) continue;  // then its group is known too
        result.push_back(id);
        for (const int member : GroupOf(id))
            if (known.insert(member).second) result.push_back(member);
    }
    return result;
}

}  // namespace model
