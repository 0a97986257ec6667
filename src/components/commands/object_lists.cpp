/*
 * Fills the caller's fixed-size lists with ids that the model, the assembly service or the
 * selection gives. Commands gather the ids first and then pass them through put, which leaves
 * hidden objects out, or putUnfiltered, which doesn't. Two commands hand out long results in
 * portions and keep their place between calls in typeCache and selectionPass. There is one of each
 * for the whole process, so passes of the same command can't be interleaved.
 */
#include "components/commands/object_lists.h"

#include <unordered_set>

#include "base/messages/message_status.h"
#include "components/commands/library_access.h"
#include "components/rpc/command.h"
#include "corpa/members/held.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "fundora/log.h"
#include "plana/types.h"
#include "view/selection/selection_table.h"

using namespace component;

namespace {

// Taken from the array itself, so the limits below follow if its size changes.
constexpr int capacity = std::tuple_size_v<decltype(qz_list_t::items)>;

Ids_t typeCache;  // of the running pass of ucmdSelectObjectIds

struct SelectionPass_s {  // stays open between two full lists, so that the next one need not begin at the first row
    int cursor = 0, rows = 0;

    // Harmless when nothing is open. The row count goes back to 0 with the cursor, since it means
    // nothing without it.
    void Close() {
        if (cursor) sel_close_cursor(cursor);
        *this = {};
    }
} selectionPass;

// Ids beyond the capacity are dropped, and the count is that of the ids stored.
int putUnfiltered(std::span<const int> ids, qz_list_t& list) { return list.count = ucmdCopyOut(ids, std::span<int>(list.items)); }

// Hidden ids take up no room, so visible ones behind them still get in; the loop ends at the first
// id that the list refuses. The first item is cleared so that an empty list starts with 0.
int put(std::span<const int> ids, qz_list_t& list) {
    list.count = list.items[0] = 0;
    for (const int id : ids)
        if (!ucmdIsHidden(id) && !list.Add(id)) break;
    return list.count;
}

Ids_t ucmd_collect_ids_by_type(int type) {
    Ids_t ids = productmodel::Structural().ObjectIds(type);
    // Drops ids whose type in the model is not the one asked for.
    std::erase_if(ids, [&](int id) { return models().dbGetObjectType(id) != type; });
    return ids;
}

Ids_t membersOf(int assembly) {
    return models().dbGetObjectType(assembly) == DB_ASSEMBLY ? models().GetAssemblyService()->GetAssemblyObjects(assembly) : Ids_t();
}

// Goes by the assembly of the object, so the commands below accept the id of a part in the cast
// unit.
bool isInCastUnit(int id) { return models().IsCastUnit(models().GetAssemblyOf(id)); }

}  // namespace

int ucmd_select_objects(int type, qz_list_t& list) {
    put(ucmd_collect_ids_by_type(type), list);
    return 1;
}

int ucmd_xc_select_model_parts(qz_list_t& list) { return ucmd_select_objects(DB_PART, list); }
int ucmd_xc_select_model_assemblies(qz_list_t& list) { return ucmd_select_objects(DB_ASSEMBLY, list); }

// The cursor counts places in the cache, hidden objects included. With 25,000 ids it goes to
// 10,000, 20,000 and 25,000. A portion may come out short, or even empty, because its objects are
// hidden, so callers must watch the cursor and not the length. The type counts only in the call
// with cursor 0.
int ucmdSelectObjectIds(int& cursor, int type, qz_list_t& list) {
    if (cursor == 0) typeCache = ucmd_collect_ids_by_type(type);
    // Also ends a pass: the cache is empty by then, so a cursor above 0 lies beyond it and stays
    // as it is.
    if (cursor < 0 || cursor > std::ssize(typeCache)) return list.count = 0;
    const std::span<const int> batch = ucmdFirst(std::span<const int>(typeCache).subspan(cursor), capacity);
    put(batch, list);
    cursor += int(batch.size());
    if (cursor == std::ssize(typeCache)) typeCache = Ids_t();
    return list.count;
}

// The cursor is the number of rows read so far. If it matches the open pass, reading goes on from
// there. Otherwise the selection is opened anew and rows are skipped up to it: with cursor 300,
// the first 300 are fetched and passed over.
int ucmd_get_all_selected_objects(int& cursor, qz_list_t& list) {
    SelectionPass_s& pass = selectionPass;
    if (!pass.cursor || pass.rows != cursor) {
        pass.Close();
        pass.cursor = selt_open_select_cursor();
    }
    std::unordered_set<int> listed;  // an object may have several rows
    list.count = 0;
    // The capacity is tested before the fetch, so no row is taken from the pass without being
    // looked at.
    for (int id = 0, type = 0; list.count < capacity && selt_fetch_row(pass.cursor, &id, nullptr, &type);)
        if (++pass.rows > cursor && type < GR_O_TEXT && !ucmdIsHidden(id) && listed.insert(id).second) list.Add(id);
    // Stays put when nothing was listed, which is how the caller learns of the end.
    if (list.count) cursor = pass.rows;
    // A list with room left means that the rows have run out; a full one keeps the pass open for
    // the next call.
    if (list.count < capacity) pass.Close();
    return list.count;
}

int ucmd_get_selected_objects(qz_list_t& list) {
    int cursor = 0;
    if (ucmd_get_all_selected_objects(cursor, list) == capacity) msgShowNumbered(msgTooManySelected, msgPromptAndBell);
    // The local cursor is lost here, so nobody could go on with a pass that a full list has left
    // open.
    selectionPass.Close();
    return list.count;
}

int ucmdUnselectAllObjects() {
    selt_unselect_all();
    return 1;
}

int ucmd_get_object_father(int id, int type) { return models().GetOwner(type, id); }

int ucmd_get_object_children(int id, int type, qz_list_t& list) {
    put(models().GetChildren(id, type == DB_JOINT || type == DB_MACRO ? 0 : type), list);
    return 1;
}

int ucmd_get_subobjects(int id, int withConnectors, qz_list_t& list) {
    Ids_t ids = models().GetChildren(id);
    if (withConnectors == 1)
        for (const Ids_t& more : {models().GetBolts(id), models().GetWelds(id)}) ids.insert(ids.end(), more.begin(), more.end());
    // Sorted before the list is filled, so if it overflows, the lowest ids are the ones kept.
    std::ranges::sort(ids);
    return put(ids, list);
}

int ucmd_get_part_joints(int part, int& asMain, qz_list_t& list) { return put(models().GetComponents(part, &asMain), list); }
int ucmd_get_joined_parts(int part, int exceptBy, int beside, int alsoByHand, qz_list_t& list) {
    using namespace model::objects;
    return put(JoinedBeside(part, exceptBy, beside, alsoByHand ? AlsoByHand : ByComponentsAlone), list);
}
int ucmd_get_connected_masters(int id, int type, qz_list_t& list) { return put(models().GetConnectedMasters(id, type), list); }

int ucmd_get_master_connections(int id, int type, qz_list_t& list) {
    const Ids_t masters = models().GetMasterConnections(id, type);
    // The cut to 100 comes before hidden objects are left out, so fewer may remain although there
    // are more masters.
    return put(ucmdFirst(std::span(masters), 100), list);
}

// Takes any object of the assembly. Neither list is filtered, so types and members run in step:
// the type at place 3 is that of the member at place 3. When there are too many members, the
// answer is the count that the list came with.
int ucmd_get_assembly_list(int id, qz_list_t& list, qz_list_t& types) {
    const Ids_t members = membersOf(models().GetAssemblyOf(id));
    if (std::ssize(members) > capacity) {
        logPrintf(1, "Assembly list does not fit inside qz_list_t (size: %d)\n", int(members.size()));
        mainReportAssert("0", "ucmd_tools", __LINE__);
        return list.count;
    }
    types.count = 0;
    for (const int member : members) types.Add(models().dbGetObjectType(member));
    return putUnfiltered(members, list);
}

int ucmd_xc_select_assembly_parts(int assembly, qz_list_t& list) {
    put(membersOf(assembly), list);
    return 1;
}

// When the id is no readable joint, main and count are 0 but number is left alone. The count never
// exceeds the room in secondaries.
int ucmd_get_joint_prim_and_secs(int id, int& number, int& main, int& count, std::span<int> secondaries) {
    main = count = 0;
    std::ranges::fill(ucmdFirst(secondaries, 1), 0);
    const std::optional<db_joint_c_tag> joint = ucmdRead<db_joint_c_tag>(id);
    if (!joint) return 0;
    number = joint->joint_no;
    main = joint->main;
    count = ucmdCopyOut(joint->secondaries, secondaries);
    // A single secondary that is a point is not counted, yet its id stays in secondaries[0] for
    // the caller to read.
    if (count == 1 && models().dbGetObjectType(secondaries[0]) == DB_POINT) count = 0;
    return 1;
}

int ucmdGetCastUnitComponentIds(int unit, qz_list_t& list) {
    if (!isInCastUnit(unit)) return 0;
    Ids_t components;
    for (const int part : models().GetConcreteObjects(unit, nullptr))
        for (const int component : models().GetComponents(part)) components.push_back(component);
    // Concrete parts may share a component, so it can turn up several times: 5, 7, 5 becomes 5, 5,
    // 7 and then 5, 7. The sort is needed because unique drops only neighbours.
    std::ranges::sort(components);
    components.erase(std::ranges::unique(components).begin(), components.end());
    putUnfiltered(components, list);
    return 1;
}

int ucmdGetCastUnitConcreteObjectIds(int unit, int& mainPart, qz_list_t& list) {
    if (!isInCastUnit(unit)) return 0;
    putUnfiltered(models().GetConcreteObjects(unit, &mainPart), list);
    return 1;
}

// Looks at the assemblies below that of the unit, passes over those that are cast units
// themselves, and lists the main part of the others.
int ucmdGetCastUnitOtherMaterialAssemblyMainPartIds(int unit, qz_list_t& list) {
    if (!isInCastUnit(unit)) return 0;
    Ids_t below, mains;
    models().GetAssemblyService()->GetSubAssemblies(models().GetAssemblyOf(unit), below);
    for (const int assembly : below)
        if (!models().IsCastUnit(assembly)) mains.push_back(models().GetMainPart(assembly));
    putUnfiltered(mains, list);
    return 1;
}

int umcdGetConcretePartRebarIds(int part, qz_list_t& list) {
    if (!models().IsConcrete(part)) return 0;
    putUnfiltered(models().GetRebars(part), list);
    return 1;
}

// Offers the same function under a second command name.
RPC_COMMAND_AS(ucmd_xc_get_object_father, ucmd_get_object_father);

RPC_COMMAND(ucmd_select_objects);
RPC_COMMAND(ucmd_xc_select_model_parts);
RPC_COMMAND(ucmd_xc_select_model_assemblies);
RPC_COMMAND(ucmdSelectObjectIds);
RPC_COMMAND(ucmd_get_all_selected_objects);
RPC_COMMAND(ucmd_get_selected_objects);
RPC_COMMAND(ucmdUnselectAllObjects);
RPC_COMMAND(ucmd_get_object_father);
RPC_COMMAND(ucmd_get_object_children);
RPC_COMMAND(ucmd_get_subobjects);
RPC_COMMAND(ucmd_get_part_joints);
RPC_COMMAND(ucmd_get_joined_parts);
RPC_COMMAND(ucmd_get_connected_masters);
RPC_COMMAND(ucmd_get_master_connections);
RPC_COMMAND(ucmd_get_assembly_list);
RPC_COMMAND(ucmd_xc_select_assembly_parts);
RPC_COMMAND(ucmd_get_joint_prim_and_secs);
RPC_COMMAND(ucmdGetCastUnitComponentIds);
RPC_COMMAND(ucmdGetCastUnitConcreteObjectIds);
RPC_COMMAND(ucmdGetCastUnitOtherMaterialAssemblyMainPartIds);
RPC_COMMAND(umcdGetConcretePartRebarIds);
