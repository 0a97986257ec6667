#include "openapi/model/enumeration.h"

#include <map>
#include <memory>
#include <set>

#include "base/options/opt_options.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "corpa/store/walk.h"
#include "geometry/current_system.h"
#include "intakor/reference_file.h"
#include "view/dgl/object_highlight.h"
#include "view/selection/filters/filter_classes.h"
#include "view/selection/object_kinds.h"
#include "view/selection/operation_lists.h"
#include "view/selection/selection_table.h"

namespace {

struct dotEnumerationEntry_s {
    int id = 0, second = 0, type = 0;
    int guid = -1;  // which of the texts
};
struct Entries_s {
    std::vector<dotEnumerationEntry_s> rows;
    std::vector<std::string> guids;

    void Add(int id, int second, int type, std::string guid = {}) {
        rows.push_back({id, second, type, guid.empty() ? -1 : int(guids.size())});
        if (!guid.empty()) guids.push_back(std::move(guid));
    }
};

int typeOf(int id, int second = 0) {
    dotObjectType_t type{};
    return dotGetDotType({id, second, {}}, type) ? type.type : 0;
}

class KnownTypes_c {  // of objects that are asked for in ascending order: without a look at them, where their kind tells it; else 0
public:
    KnownTypes_c() {
        for (const int kind : {DB_POINT, DB_ASSEMBLY, DB_FITTING, DB_CUT})
            lists.push_back({model::store::Db().Ids(kind), 0, dotGetDotTypeOfKind(kind)});
    }
    int Of(int id) {
        for (List_s& list : lists) {
            while (list.next < list.ids.size() && list.ids[list.next] < id) ++list.next;
            if (list.next < list.ids.size() && list.ids[list.next] == id) return list.type;
        }
        return 0;
    }

private:
    struct List_s {
        Ids_t ids;
        size_t next;
        int type;
    };
    std::vector<List_s> lists;
};

int modelTypeOf(int type) {  // 0: not known beforehand
    static const std::map<int, int> modelTypes = {{DOT_BEAM, DB_PART},
                                                  {DOT_POLYBEAM, DB_PART},
                                                  {DOT_CONTOUR_PLATE, DB_PART},
                                                  {DOT_BREP, DB_PART},
                                                  {DOT_WELD, DB_WELDING},
                                                  {DOT_POLYGON_WELD, DB_WELDING},
                                                  {DOT_ASSEMBLY, DB_ASSEMBLY},
                                                  {DOT_BOLT_ARRAY, DB_SCREW},
                                                  {DOT_BOLT_CIRCLE, DB_SCREW},
                                                  {DOT_BOLT_LIST, DB_SCREW},
                                                  {DOT_SINGLE_REBAR, DB_REBAR},
                                                  {DOT_REBAR_GROUP, DB_REBAR},
                                                  {DOT_REBAR_MESH, DB_REBAR},
                                                  {DOT_REBAR_STRAND, DB_REBAR},
                                                  {DOT_CIRCLE_REBAR_GROUP, DB_REBAR},
                                                  {DOT_CURVED_REBAR_GROUP, DB_REBAR},
                                                  {DOT_CONTROL_PLANE, DB_PLANE},
                                                  {DOT_GRID_PLANE, DB_PLANE},
                                                  {DOT_CONNECTION, DB_JOINT},
                                                  {DOT_SEAM, DB_JOINT},
                                                  {DOT_DETAIL, DB_JOINT},
                                                  {DOT_COMPONENT, DB_MACRO},
                                                  {DOT_CUSTOM_PART, DB_MACRO},
                                                  {DOT_REFERENCE_MODEL, DB_FOREIGN_OBJECT},
                                                  {DOT_TASK, DB_TASK}};
    const auto known = modelTypes.find(type);
    return known == modelTypes.end() ? 0 : known->second;
}

// Objects that can be of these types, ascending. Where the model's own type tells, the others are not even looked at.
Ids_t candidatesOf(std::span<const int32_t> types) {
    std::set<int> wanted;
    for (const int type : types) {
        const int known = modelTypeOf(type);
        if (!known) return productmodel::Structural().ObjectIds();
        wanted.insert(known);
    }
    Ids_t ids;
    for (const int type : wanted) std::ranges::copy(model::store::Db().Ids(type), std::back_inserter(ids));
    if (wanted.size() > 1) std::ranges::sort(ids);
    return ids;
}

class Collector_c {
public:
    explicit Collector_c(const dotEnumerateObjectsRecord_s& record) : record(record), object(record.object.id) {}
    Entries_s entries;

    bool Collect() {
        const auto isPart = [](int type) { return modelTypeOf(type) == DB_PART; };
        const bool areParts = record.kind == ENUMERATE_TYPES && std::all_of(record.types, std::ranges::find(record.types, 0), isPart);
        if (!areParts) dotBuildWaitingConnections("");  // who lists parts may move one after the other
        switch (record.kind) {
            case ENUMERATE_SELECTED: return Selected();
            case ENUMERATE_ALL: return All();
            case ENUMERATE_CHILDREN: return Children();
            case ENUMERATE_FILTER: return Filtered(0);
            case ENUMERATE_COMPONENTS:
                Add(models().GetRelated(object, DB_JOINT));
                Add(models().GetRelated(object, DB_MACRO));
                return true;
            case ENUMERATE_BOX:
            case ENUMERATE_BOX_IN_VIEW: return InBox();
            case ENUMERATE_TYPES: return OfTypes();
            case ENUMERATE_REFERENCE: return ReferenceContent();
            case ENUMERATE_MEMBERS: return Members();
            case ENUMERATE_DEPENDANTS: Add(models().Dependants(object)); return !entries.rows.empty();
            case ENUMERATE_CONNECTED: return Connected();
            case ENUMERATE_CHANGED: return Changed();
            case ENUMERATE_TYPE_AND_FILTER: return record.parameter == DOT_LOAD_GROUP ? CollectCommonObjects() : Filtered(record.parameter);
            case ENUMERATE_DELETED: return Deleted();
            default: return false;
        }
    }

private:
    void Add(int id, int second, int type, std::string text = {}) {
        if (type && PassesEnumerationFilter(id, type)) entries.Add(id, second, type, std::move(text));
    }
    void Add(int id) { Add(id, 0, typeOf(id)); }
    void Add(const Ids_t& ids) {
        for (const int id : ids) Add(id);
    }

    static bool PassesEnumerationFilter(int id, int type) {  // what lies on added material belongs to that
        if (type != DOT_SURFACE_TREATMENT) return true;
        const Ids_t parts = models().GetRelated(id, DB_SURFACING);
        return parts.empty() || models().dbGetObjectType(parts.front()) != DB_ADDMATERIAL;
    }

    bool Selected() {
        for (auto [id, sub, type] : sel_get_selected_rows()) {
            if (sub && (type == SEL_GRID || type == SEL_GRID_INSIDE)) {  // a line of a grid
                id = models().GetSubObject(id, sub);
                sub = 0;
            }
            const int kind = typeOf(id);
            const bool isInReference = kind == DOT_REFERENCE_MODEL && sub > 0;
            Add(id, isInReference ? sub : 0, isInReference ? int(DOT_REFERENCE_MODEL_OBJECT) : kind);
        }
        return !entries.rows.empty();
    }

    bool All() {
        const Ids_t ids = productmodel::Structural().ObjectIds();
        entries.rows.reserve(ids.size());
        KnownTypes_c known;
        std::vector<int> types;
        types.reserve(ids.size());
        Ids_t others;
        for (const int id : ids)
            if (types.push_back(known.Of(id)); !types.back()) others.push_back(id);
        size_t at = 0;
        model::store::Walk(model::store::Db(), others, [&](int id) {
            while (ids[at] != id) ++at;
            types[at] = typeOf(id);
        });
        for (size_t i = 0; i < ids.size(); ++i)
            if (types[i] != DOT_REFERENCE_MODEL_OBJECT && types[i] != DOT_LOAD_GROUP) Add(ids[i], 0, types[i]);
        CollectCommonObjects();
        return !ids.empty();
    }

    bool CollectCommonObjects() {  // the load groups
        const Ids_t groups = productmodel::Structural().ObjectIds(DB_LOADGROUP);
        for (const int id : groups) entries.Add(id, 0, DOT_LOAD_GROUP);
        return !groups.empty();
    }

    Ids_t ChildrenOfClass(int type) const {
        switch (type) {
            case DB_TASK: return models().GetRelated(object, DB_TASK);
            case DB_HIERARCHIC_DEFINITION: return models().GetRelated(object, model::OBJECTS_OF_DEFINITION);
            case DB_HIERARCHIC_OBJECT: return models().GetRelated(object, model::OBJECTS_OF_NODE);
            case DB_ASSEMBLY: return models().GetAssemblyService()->GetAssemblyObjects(object);
            default: return models().GetChildren(object);
        }
    }

    bool Children() {
        const int type = models().dbGetObjectType(object), sub = record.parameter;
        const auto addAll = [&](const Ids_t& ids) {
            Add(ids);
            return true;
        };
        switch (sub) {
            case 0:
            case 1: break;
            case 2: return addAll(models().GetRelated(object, DB_SCREW));
            case 3: return addAll(models().GetRelated(object, DB_WELDING));
            case 4: return addAll(models().GetRelated(object, DB_REBAR));
            case 5: return addAll(models().GetRelated(object, DB_SURFACING));
            case 8: return addAll(models().GetPourMembers(object));
            case 9: return addAll(models().GetRelated(object, DB_POUR_OBJECT));
            default: return false;
        }
        if (type == DB_FOREIGN_OBJECT) return ReferenceContent();
        const Ids_t ids = ChildrenOfClass(type);
        for (size_t i = 0; i < ids.size(); ++i) {
            if (i > 0 && ids[i] == ids[i - 1]) {
                logPrintf(1, "Duplicate relation dropped: %d -> %d\n", object, ids[i]);
                continue;
            }
            constexpr int cutting[] = {DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_CUT, DB_FITTING, DB_CHAMFER};
            if (sub == 0 || std::ranges::count(cutting, models().dbGetObjectType(ids[i]))) Add(ids[i]);
        }
        return !ids.empty();
    }

    bool Filtered(int wanted) {
        const std::string name = dotRead(record.filter);
        selSelectFilter_c filter;
        if (name.empty() || !filter.LoadByName(name)) return dotRefuse("there is no filter " + dotQuoted(name));
        const bool otherwise = optOptions_c::Get().GetBool("QZ_FILTER_UNUSED_TYPES_PASS_FILTER");
        selObjectCache_t cache;
        for (const int id : wanted ? candidatesOf({&wanted, 1}) : productmodel::Structural().ObjectIds()) {
            const int type = typeOf(id);
            if (type && (!wanted || type == wanted) && filter.PassesFilter(id, cache, otherwise)) Add(id, 0, type);
        }
        return true;
    }

    bool InBox() {
        if (!dotAreNumbers({&record.min.x, 6})) return false;
        geometry::Extrema_c local, global;
        local.Add(record.min);
        local.Add(record.max);
        for (const double x : {local.min.x, local.max.x})
            for (const double y : {local.min.y, local.max.y})
                for (const double z : {local.min.z, local.max.z}) global.Add(geometry::ToGlobal({x, y, z}));
        applView_t view;
        if (record.kind == ENUMERATE_BOX_IN_VIEW && !models().ReadView(record.view, view)) return true;
        for (const int id : models().ObjectsInBox(global)) {
            geometry::Extrema_c own;
            if (!models().GetExtrema(id, 4, own) || !own.Overlaps(local)) continue;
            if (record.kind == ENUMERATE_BOX || dglIsObjectShown(id, 0, sel_get_object_select_type(id), view.view_number)) Add(id);
        }
        return true;
    }

    bool OfTypes() {
        std::vector<int32_t> wanted(std::begin(record.types), std::ranges::find(record.types, 0));
        const bool haveGroups = std::erase(wanted, DOT_LOAD_GROUP) && CollectCommonObjects();
        if (wanted.empty()) return haveGroups;
        model::store::Walk(model::store::Db(), candidatesOf(wanted), [&](int id) {
            if (const int type = typeOf(id); type && std::ranges::count(wanted, type)) Add(id, 0, type);
        });
        return true;
    }

    bool ReferenceContent() {
        const auto* owner = model::store::Db().Get<db_reference_s>(object);
        if (!owner) return true;
        const int holder = owner->kind == 2 ? object : owner->model;
        const Ids_t known = model::store::Db().Referrers(holder, DB_FOREIGN_OBJECT);
        const auto file = models().GetContent(holder);
        if (owner->kind == 4 || !file) {  // a group of the user's, or there is no tree to go by
            for (const int id : known) {
                const auto* content = model::store::Db().Get<db_reference_s>(id);
                if (owner->kind == 2 ? content->model == object : owner->kind == 4 && content->parent == object)
                    entries.Add(id, 0, DOT_REFERENCE_MODEL_OBJECT);
            }
            return true;
        }
        const int number = record.object.second;
        const bool isWhole = owner->kind == 2 && number <= 0;
        const int parent = isWhole ? -1 : model::GetForeignObject(object, number);
        if (!isWhole && parent < 0) return true;
        std::map<int, int> own;  // pieces that are objects of the model; the others go by their number in the file
        for (const int id : known) own.emplace(model::GetForeignObject(id), id);
        for (const int child : file->GetChildren(parent)) {
            const auto found = own.find(child);
            if (found != own.end())
                entries.Add(found->second, 0, DOT_REFERENCE_MODEL_OBJECT);
            else
                entries.Add(holder, child - file->GetFirst() + 1, DOT_REFERENCE_MODEL_OBJECT);
        }
        return true;
    }

    bool Members() {
        const int type = models().dbGetObjectType(object);
        if (record.parameter == 7)
            Add(models().GetRelated(object, model::OBJECTS_OF_NODE));
        else if (record.parameter == 0 && type)
            Add(model::store::Db().Referrers(object, type));
        return !entries.rows.empty();
    }

    bool Connected() {
        for (const int id : selt_get_selected_ids()) Add(models().GetConnection(id).parts);
        return !entries.rows.empty();
    }

    bool Changed() {
        const auto [first, second] = ModIdsFromStamp(dotRead(record.stamp));
        for (const int id : productmodel::Structural().ObjectIds()) {
            const int type = typeOf(id);
            if (!type || (record.parameter && record.parameter != type)) continue;
            const bool isChanged = models().ChangedAfter(id, first, 0) || models().ChangedAfter(id, first, 1) ||
                                   models().ChangedAfter(id, second ? second : first, 2);
            if (isChanged) Add(id, 0, type, models().GetGuidText(id));
        }
        return !entries.rows.empty();
    }

    bool Deleted() {
        const auto [first, second] = ModIdsFromStamp(dotRead(record.stamp));
        const int wanted = record.parameter, kind = modelTypeOf(wanted);
        for (const model::StampEntry_s& entry : models().ListDeletedSince(first, second)) {  // all that may have been what is wanted
            const int type = dotGetDotTypeOfKind(entry.type);
            if (type && (!wanted || wanted == type || kind == entry.type)) entries.Add(entry.id, 0, wanted ? wanted : type, entry.guid);
        }
        return true;
    }

    const dotEnumerateObjectsRecord_s& record;
    const int object;
};

void deliver(const Entries_s& entries, dotEnumerateObjectsRecord_s& record) {
    const size_t start = std::min<size_t>(std::max(record.start, 0), entries.rows.size());
    record.count = int(std::min(entries.rows.size() - start, std::size(record.rows)));
    for (int i = 0; i < record.count; ++i) {
        const dotEnumerationEntry_s& entry = entries.rows[start + i];
        record.rows[i] = {entry.id, entry.second, {}};
        if (entry.guid >= 0) dotWrite(record.rows[i].guid, entries.guids[entry.guid]);
        record.types[i] = entry.type;
    }
    record.hasMore = start + record.count < entries.rows.size();
}

}  // namespace

int dotEnumerateObjects(dotEnumerateObjectsRecord_s& record) {
    static std::map<dotClientId_t, Entries_s> waiting;
    static bool isBusy = false;
    if (!qzAssert(!isBusy, "Recursive EnumerateObjects call")) return 0;
    struct Busy_s {
        Busy_s() { isBusy = true; }
        ~Busy_s() { isBusy = false; }
    } busy;

    auto list = waiting.find(record.client);
    if (record.start <= 0 || list == waiting.end()) {
        if (list != waiting.end()) waiting.erase(list);
        Collector_c collector(record);
        if (!collector.Collect()) return 0;
        list = waiting.emplace(record.client, std::move(collector.entries)).first;
    }
    deliver(list->second, record);
    if (!record.hasMore) waiting.erase(list);
    return 1;
}

std::string EncodeStaticPairGuid(int first, int second) {
    model::store::Guid_s guid;
    for (int i = 0; i < 4; ++i) {
        guid.bytes[8 + i] = uint8_t(uint32_t(second) >> (24 - 8 * i));
        guid.bytes[12 + i] = uint8_t(uint32_t(first) >> (24 - 8 * i));
    }
    const std::string text = guid.Text();
    return text.empty() ? "00000000-0000-0000-0000-000000000000" : text;
}

bool DecodeStaticPairGuid(const std::string& text, int& first, int& second) {
    const model::store::Guid_s guid = model::store::Guid_s::Parse(text);
    const bool isNull = text.find_first_not_of("0-{}") == std::string::npos && text.size() >= 36;
    if ((!guid && !isNull) || std::any_of(guid.bytes.begin(), guid.bytes.begin() + 8, [](uint8_t byte) { return byte != 0; })) return false;
    uint32_t numbers[2] = {};
    for (int i = 0; i < 8; ++i) numbers[i / 4] = numbers[i / 4] << 8 | guid.bytes[8 + i];
    second = int(numbers[0]);
    first = int(numbers[1]);
    return true;
}

std::pair<int, int> ModIdsFromStamp(const std::string& stamp) {
    if (stamp.empty()) return {};
    const bool isShared = models().HasRuntimeIds();
    if (const int time = isShared ? models().GetStampTimeId(stamp) : -1; time != -1) return {time, 0};
    int first = 0, second = 0;
    if (DecodeStaticPairGuid(stamp, first, second)) {
        if (isShared) qzAssert(second == 0, "ModIdsFromStamp: Multiuser stamp sent to ModelSharing model");
        return {first, second};
    }
    const std::string problem = isShared ? "ModIdsFromStamp: Guid not recognized as timeid or encoded static pair"
                                         : "ModIdsFromStamp: Model has Static Ids but Guid is not an encoded static pair";
    logPrintf(2, "%s: %s\n", problem.c_str(), stamp.c_str());
    qzAssert(false, problem);
    return {};
}
