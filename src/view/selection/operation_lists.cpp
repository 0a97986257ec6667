/*
 * Turns rows of the selection into the lists that commands work on. For copying and moving, rows
 * are sorted, tasks and assemblies are opened up, and members become their top fathers. What
 * another row carries is then taken out, followed by grids and analysis parts, and what remains of
 * grid lines turns into rows of their own objects. Copying to another object shares the opening
 * step but has its own rules for what falls out. The steps pass rows on by value or change their
 * own list, so their order decides the result.
 */
#include "view/selection/operation_lists.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "calvix/part.h"
#include "corpa/objects/ties.h"
#include "corpa/records/types.h"
#include "fundora/log.h"
#include "plana/types.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

constexpr int inComponent = 100;  // added to most selection types
// Identifiers up to 10 count as no objects here: both ways of choosing objects drop them.
constexpr int lastReservedId = 10;

int typeOf(int id) { return models().dbGetObjectType(id); }
// Matches a type inside and outside components: for a grid, 54 and 154 both count.
bool isOfType(const drSelected_s& row, int type) { return row.type == type || row.type == type + inComponent; }

Ids_t membersOf(int assembly) { return models().GetAssemblyService()->GetAssemblyObjects(assembly); }  // also of its sub-assemblies
// The father decides between the plain type and the one inside a component, so an object that is
// its own father gets the plain type.
drSelected_s rowOf(int id, int sub = 0) { return {id, sub, sel_get_select_type(id, typeOf(id), models().GetFather(id))}; }

// Members that a component has made are copied by copying the component.
drSelection_t expandToTops(const drSelection_t& selected) {
    // Tasks are opened in a pass of their own, so that an assembly found in a task is still opened
    // by the loop below.
    drSelection_t rows, expanded;
    for (const drSelected_s& row : selected)
        if (typeOf(row.id) != DB_TASK)
            rows.push_back(row);
        else
            for (const int object : models().GetRelated(row.id, DB_TASK)) rows.push_back({object, 0, sel_get_object_select_type(object)});
    // Checked just for members of assemblies. Rows that were selected directly go in as they are,
    // so two handles of one part both stay.
    std::unordered_set<int> listed;
    for (const drSelected_s& row : rows) {
        const Ids_t members = typeOf(row.id) == DB_ASSEMBLY ? membersOf(row.id) : Ids_t();
        // An assembly without members stays as a row of its own here.
        if (members.empty()) {
            expanded.push_back(row);
            listed.insert(row.id);
        }
        // Members 31 and 32 of component 30 both have the top father 30: the first adds 30, the
        // second finds it listed. The piece is handed on where the member is its own top, since it
        // means nothing on another object.
        for (const int member : members)
            if (const int top = models().GetTopFather(member); listed.insert(top).second)
                expanded.push_back(rowOf(top, top == member ? row.sub : 0));
    }
    return expanded;
}

// Answers whether a row has to be handled itself or goes along with another one. It copies what it
// needs from the full list beforehand, so the answers stay the same while rows are being erased
// from that list.
class Candidates_c {
public:
    explicit Candidates_c(const drSelection_t& rows) {
        for (const drSelected_s& row : rows) {
            all.insert(row.id);
            // A selected handle does not bring along what its object carries, so such rows are
            // kept out of this set.
            if (!row.sub) whole.insert(row.id);
            // One handle is enough to mark the connection: a whole member and a handle give false
            // | true, which is true. The entry is under the direct father, while StandsForItself
            // looks up the top father.
            if (const int father = models().GetFather(row.id); father != row.id && typeOf(father) == DB_JOINT)
                handlesByConnection[father] |= row.sub != 0;
        }
    }

    bool StandsForItself(int id) const {
        const int type = typeOf(id), top = models().GetTopFather(id);
        if (id <= lastReservedId || type == DB_ASSEMBLY) return false;
        // A member of a component in the list comes with that component, and would otherwise be
        // taken twice.
        if (top != id && all.contains(top) && (typeOf(top) == DB_JOINT || typeOf(top) == DB_MACRO)) return false;
        if (liesInSelectedOwner(id)) return false;
        if (type == DB_FOREIGN_OBJECT && models().GetOwner(DB_FOREIGN_OBJECT, id)) return false;
        // A connection of the system takes its place and shape from the parts that it joins, not from handles of its members. These go with
        // it where both are selected, as the objects of a phase are.
        const auto connection = handlesByConnection.find(top);
        // The end() test has to come first, as there is no entry to read otherwise. Whole members
        // leave the entry false, and so they stay.
        return connection == handlesByConnection.end() || !connection->second || models().IsCustomComponent(top);
    }

private:
    // Climbs from carrier to carrier, and from each of them up through its fathers. If carrier 20
    // belongs to component 30, both 20 and 30 are looked up, and either one selected whole is
    // enough.
    bool liesInSelectedOwner(int id) const {
        constexpr int deepest = 100;  // a damaged model may have circles
        // The climb begins above the object, so its own row in the list does not count as its
        // owner.
        int owner = model::objects::CarrierOf(id);
        for (int depth = 0; owner > 0 && owner != id && depth < deepest; ++depth, owner = model::objects::CarrierOf(owner))
            for (int object = owner, below = 0, level = 0; object && object != below && level < deepest; ++level) {
                if (whole.contains(object)) return true;
                // An object that is its own father ends the climb: object and below are then
                // equal.
                below = std::exchange(object, models().GetFather(object));
            }
        return false;
    }

    std::unordered_set<int> all, whole;
    std::unordered_map<int, bool> handlesByConnection;  // those with a selected member: is it only a handle of one?
};

void leaveOutGrids(drSelection_t& rows) {
    // A list of nothing but grids stays as it is, and so does an empty one. In a mixed list the
    // grids fall out, and the message appears just when some were erased.
    const auto isGrid = [](const drSelected_s& row) { return isOfType(row, SEL_GRID) || sel_is_grid_plane(row.id); };
    if (!std::ranges::all_of(rows, isGrid) && std::erase_if(rows, isGrid))
        msgShowByMode("info", "grids_or_gridlines_not_moved_or_copied", msgInfo);
}

void leaveOutAnalysisParts(drSelection_t& rows) {  // they follow their parts; a window takes the ends of others that reach into it
    std::unordered_set<int> listed;
    // Gathered before the erasing starts, as the test needs the parts of the complete list,
    // whatever their position.
    for (const drSelected_s& row : rows) listed.insert(row.id);
    std::erase_if(rows, [&](const drSelected_s& row) {
        if (row.type != SEL_ANALYSIS_PART) return false;
        if (row.sub) return true;
        coAnalysisPart_c part;
        // If the record can't be read, the row stays.
        return part.Select(row.id) && listed.contains(part.GetPartId());
    });
}

void replaceGridLines(drSelection_t& rows) {
    // The type keeps its 100 for components: 154 - 54 + SEL_PLANE is SEL_PLANE + 100. A row for
    // which no object is found stays a grid row.
    for (drSelected_s& row : rows)
        if (const int object = isOfType(row, SEL_GRID) ? models().GetSubObject(row.id, row.sub) : 0)
            row = {object, 0, row.type - SEL_GRID + SEL_PLANE};
}

// The length includes what was there before: 3 rows and 2 new ones give 5.
int append(drSelection_t& list, const drSelection_t& rows) {
    list.insert(list.end(), rows.begin(), rows.end());
    return static_cast<int>(list.size());
}

}  // namespace

int sel_get_select_type(int id, int modelType, int father) {
    struct Row_s {
        int modelType, own, inComponent;
    };
    static constexpr Row_s table[] = {{DB_PART, SEL_PART, SEL_PART_INSIDE},
                                      {DB_JOINT, SEL_JOINT, SEL_JOINT_INSIDE},
                                      {DB_MACRO, SEL_MACRO, SEL_MACRO_INSIDE},
                                      {DB_FITTING, SEL_FITTING, SEL_FITTING_INSIDE},
                                      {DB_SCREW, SEL_BOLTS, SEL_BOLTS_INSIDE},
                                      {DB_CUT, SEL_CUT, SEL_CUT_INSIDE},
                                      {DB_ANTIMATERIAL, SEL_CUT, SEL_CUT_INSIDE},
                                      {DB_WELD_CUT, SEL_CUT, SEL_CUT_INSIDE},
                                      {DB_WELDING, SEL_WELD, SEL_WELD_INSIDE},
                                      {DB_REBAR, SEL_REBAR, SEL_REBAR_INSIDE},
                                      {DB_ADDMATERIAL, SEL_ADDED_PART, SEL_ADDED_PART_INSIDE},
                                      {DB_SURFACING, SEL_SURFACE, SEL_SURFACE_INSIDE},
                                      {DB_POUR_BREAK, SEL_POUR_BREAK, 0},
                                      {DB_POUR_OBJECT, SEL_POUR, 0},
                                      {DB_POUR_PART, SEL_POUR_PART, 0}};
    const auto row = std::ranges::find(table, modelType, &Row_s::modelType);
    // The column follows from the father: a part with itself as father gets SEL_PART, one with
    // another father SEL_PART_INSIDE. Pours and pour breaks have 0 in the second column, so with
    // another father they end like an unknown type.
    const int type = row == std::end(table) ? 0 : id == father ? row->own : row->inComponent;
    qzAssert(type != 0, "false");
    return type;
}

// An analysis part has to be read, because just those with a part identifier were made for a part.
// Nodes and links count without a look at their record.
bool sel_is_made_for_analysed_part(int id) {
    const int type = typeOf(id);
    coAnalysisPart_c part;
    return type == DB_ANALYSIS_PART ? part.Select(id) && part.GetPartId() : type == DB_ANALYSIS_NODE || type == DB_ANALYSIS_NODELINK;
}

drSelection_t sel_get_selected_rows() {
    drSelection_t rows;
    // A cursor of its own leaves the shared pass of selt_fetch_selected where it stands. The
    // cursor filter applies to it as well.
    const int cursor = selt_open_select_cursor();
    for (drSelected_s row; selt_fetch_row(cursor, &row.id, &row.sub, &row.type);)
        if (row.type < GR_O_TEXT) rows.push_back(row);
    sel_close_cursor(cursor);
    return rows;
}

drSelection_t sel_with_group_members(drSelection_t rows) {
    Ids_t whole;
    for (const drSelected_s& row : rows)
        if (!row.sub) whole.push_back(row.id);
    // Just whole objects count as listed, so one that was selected by a handle can still be added
    // whole.
    const std::unordered_set<int> listed(whole.begin(), whole.end());
    for (const int id : models().MapSelection(whole))
        if (!listed.contains(id)) rows.push_back({id, 0, sel_get_object_select_type(id)});
    return rows;
}

drSelection_t sel_expand_assemblies(const drSelection_t& rows) {
    drSelection_t expanded;
    for (const drSelected_s& row : rows) {
        // The type of the row decides here, not the model as in expandToTops. An assembly without
        // members disappears from the result.
        if (!isOfType(row, SEL_ASSEMBLY))
            expanded.push_back(row);
        else
            for (const int member : membersOf(row.id)) expanded.push_back(rowOf(member));
    }
    return expanded;
}

drSelection_t sel_choose_objects_to_copy_or_move(drSelection_t rows) {
    // Gives the same order of objects whatever the order in which they were selected.
    std::ranges::sort(rows, {}, [](const drSelected_s& row) { return std::pair(row.id, row.sub); });
    rows = expandToTops(rows);
    // Has to see the complete expanded list, hence before the first erasing.
    const Candidates_c candidates(rows);
    std::erase_if(rows, [&](const drSelected_s& row) { return !candidates.StandsForItself(row.id); });
    // Has to run before replaceGridLines, which takes the grid type from the rows by which grids
    // are recognised here.
    leaveOutGrids(rows);
    leaveOutAnalysisParts(rows);
    replaceGridLines(rows);
    return rows;
}

int sel_get_selected_objects(drSelection_t& list) { return append(list, sel_expand_assemblies(sel_get_selected_rows())); }
int sel_get_objects_to_copy_or_move(drSelection_t& list) {
    return append(list, sel_choose_objects_to_copy_or_move(sel_get_selected_rows()));
}

bool sel_get_objects_for_copy_to_object(int object, Ids_t& content, int& reference, bool useSelection) {
    drSelection_t rows{{object, 0, 0}};
    // Clears the list first, so the given object is replaced by the selection and not added to it.
    if (useSelection) selt_get_selected_list(rows);
    std::erase_if(rows, [](const drSelected_s& row) {
        const bool isViewOrDrawn = row.id <= lastReservedId || row.type >= GR_O_TEXT;
        return isViewOrDrawn || sel_is_made_for_analysed_part(row.id);
    });
    if (rows.empty()) return false;
    // The selection comes sorted by identifier, so its front is the object with the smallest one.
    if (!reference) reference = models().GetMainPart(models().GetAssemblyOf(rows.front().id));

    Ids_t ids;
    for (const drSelected_s& row : expandToTops(rows)) ids.push_back(row.id);
    int fatherType = 0;
    if (const int father = models().GetFather(reference, &fatherType); fatherType == DB_MACRO) {  // its members in its place
        // The reference goes to the front and the other members to the end. The macro itself is
        // erased afterwards, as its members now stand for it.
        for (const int member : models().GetChildren(father)) ids.insert(member == reference ? ids.begin() : ids.end(), member);
        std::erase(ids, father);
    }
    content.insert(content.end(), ids.begin(), ids.end());
    return true;
}
