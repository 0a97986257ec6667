// What an object is: questions of menus, dialogs and the selection; names and numbers of tables.

#include <algorithm>

#include "corpa/records/rebar.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/object_fields.h"
#include "plana/state.h"

namespace drawings {

namespace {

// Reads a copy of the record, or nullopt when ReadRecord refuses the id; the questions below turn
// that into 0 or false instead of failing.
template <class R>
std::optional<R> read(int id) {
    R record;
    return all().ReadRecord(id, record) ? std::optional<R>(std::move(record)) : std::nullopt;
}

bool isCategory(int id, int category) {
    const auto text = read<drText_s>(id);
    return text && text->category == category;
}

}  // namespace

// 0 stands both for an id that does not read as a mark and for a mark whose kind is 0; GetTextKind
// and GetGraphicKind answer in the same way.
int DrawingObjects_i::GetMarkKind(int id) {
    const auto mark = read<drMark_s>(id);
    return mark ? mark->kind : 0;
}
int DrawingObjects_i::GetTextKind(int id) {
    const auto text = read<drText_s>(id);
    return text ? text->category : 0;
}
int DrawingObjects_i::GetGraphicKind(int id) {
    const auto graphic = read<drGraphic_s>(id);
    return graphic ? graphic->shape : 0;
}

// Takes an object of the model, not of a drawing; 0 when it is no reinforcement. Kinds from 6 on
// are kept but capped at 8, so 9 gives 8. Below 6 the form decides, moved up by one and held
// within 1 to 5: form 0 gives 1, form 7 gives 5. The two ranges therefore never overlap.
int DrawingObjects_i::GetRebarGroupKind(int modelObject) {
    const auto* bar = model().Get<db_rebar_s>(modelObject);
    if (!bar) return 0;
    return bar->kind >= 6 ? std::min(bar->kind, 8) : std::clamp(bar->form + 1, 1, 5);
}

// A note with a model reference counts as a mark. IsNote takes the remaining notes, so a text is
// never both.
bool DrawingObjects_i::IsTextMark(int id) {
    const auto text = read<drText_s>(id);
    return text && text->category == GR_T_NOTE && text->model;
}
bool DrawingObjects_i::IsNote(int id) { return isCategory(id, GR_T_NOTE) && !IsTextMark(id); }
bool DrawingObjects_i::IsLevelMark(int id) { return isCategory(id, GR_T_LEVEL_MARK); }
bool DrawingObjects_i::IsMergedMark(int id) {
    const auto mark = read<drMark_s>(id);
    return mark && !mark->merged.empty();
}
bool DrawingObjects_i::IsGroupMark(int id) { return IsMergedMark(id) && GetMarkKind(id) == 4; }
bool DrawingObjects_i::CanCarryNote(int id) {
    const int type = GetObjectType(id);
    return type == GR_O_DRAWING_PART || type == GR_O_DRAWING_PART_WELD || type == GR_O_GRAPHIC_OBJECT || type == GR_O_GRID_LINE;
}
// A view with a curve and the three container types are refused, and so is an id that is no view.
bool DrawingObjects_i::IsViewRotatable(int id) {
    const auto view = read<drView_s>(id);
    return view && view->curve.empty() && view->view_type != GR_V_CONTAINER && view->view_type != GR_V_LINKED_CONTAINER &&
           view->view_type != GR_V_COPIED_CONTAINER;
}

// Dimension sets
// ------------------------------------------------------------------------------------------------------------------------------

namespace {

// What two straight dimension sets need for a comparison: the view they stand in and their
// direction.
struct Straight_s {
    int view;
    Vector_c direction;
};
// The first member speaks for the whole set; the others are not read. There is no answer for an
// empty set, an unreadable first member or a main_type above 2.
std::optional<Straight_s> straightSet(int set) {
    const Ids_t members = all().GetMembers(set);
    const auto first = members.empty() ? std::nullopt : read<drDimension_s>(members.front());
    if (!first || first->main_type > 2) return std::nullopt;
    return Straight_s{first->view, first->direction};
}

}  // namespace

// Each set is compared with the first one, and a single set that is not straight makes the answer
// false. Fewer than two sets are never parallel.
bool DrawingObjects_i::AreDimensionSetsParallel(const Ids_t& sets) {
    std::optional<Straight_s> first;
    for (const int set : sets) {
        const auto one = straightSet(set);
        if (!one) return false;
        if (!first) first = one;
        // The length of the cross product grows with the sine of the angle, so opposite directions
        // pass as well. For unit vectors 1e-3 allows about 0.06 degrees.
        if (one->view != first->view || geometry::Length(geometry::Cross(one->direction, first->direction)) > 1e-3) return false;
    }
    return sets.size() > 1;
}

// A link counts only when both its ends are among the given sets, and then each set must be an end
// of such a link. For sets 1, 2 and 3 a link 1–2 alone gives false, because 3 is missing; with 2–3
// added the answer is true.
bool DrawingObjects_i::AreDimensionSetsLinked(const Ids_t& sets) {
    Ids_t joined;
    for (const int id : GetObjectIds(GR_O_DIMENSION_LINK))
        if (const auto link = read<drDimensionLink_s>(id))
            if (std::ranges::count(sets, link->first) && std::ranges::count(sets, link->second))
                joined.insert(joined.end(), {link->first, link->second});
    return sets.size() > 1 && std::ranges::all_of(sets, [&](int set) { return std::ranges::count(joined, set) > 0; });
}
// Sets that are linked only in part still pass. The parallel test already demands two sets, so the
// false that AreDimensionSetsLinked gives for a single set cannot make it linkable.
bool DrawingObjects_i::IsDimensionSetLinkable(const Ids_t& sets) { return AreDimensionSetsParallel(sets) && !AreDimensionSetsLinked(sets); }

// Selecting
// -----------------------------------------------------------------------------------------------------------------------------------

namespace {

// One set of switches for the whole process, created at the first use; it keeps its defaults until
// SetSelectSwitches replaces it as a whole.
grseSelectSwitches_s& switches() {
    static grseSelectSwitches_s switches;
    return switches;
}

}  // namespace

void DrawingObjects_i::SetSelectSwitches(const grseSelectSwitches_s& s) { switches() = s; }
// Single dimensions are picked only when their switch is on and that of the sets is off. With both
// on or both off the whole set wins; grids and grid lines follow the same rule.
int DrawingObjects_i::GetDimensionSelectionLevel() {
    return switches().dimension && !switches().dimensionSet ? GR_O_DIMENSION : GR_O_DIM_SET;
}
int DrawingObjects_i::GetGridSelectionLevel() { return switches().gridLine && !switches().grid ? GR_O_GRID_LINE : GR_O_GRID; }

// The set is selected through its members, one by one. The result tells only whether it had
// members, not what the selection did with them.
bool DrawingObjects_i::SelectDimensionSet(int set) {
    const Ids_t members = GetMembers(set);
    for (const int member : members) callbacks().AddToSelection(member, 0, GR_O_DIMENSION);
    return !members.empty();
}
bool DrawingObjects_i::UnselectDimensionSet(int set) {
    const Ids_t members = GetMembers(set);
    for (const int member : members) callbacks().UnselectObject(member, 0);
    return !members.empty();
}
// Strikes the selected objects off a copy of the member list; nothing may be left. Other selected
// objects do not matter: members 5 and 6 with 5, 6 and 9 selected give true. A set without members
// counts as not selected.
bool DrawingTexts_i::IsWholeSetSelected(int set) {
    Ids_t left = all().GetMembers(set);
    if (left.empty()) return false;
    for (const drSelected_s& s : selection()) std::erase(left, s.id);
    return left.empty();
}

// Test 1 asks whether the object is hidden, test 2 whether it is a merged mark; other tests
// exclude nothing. The lookup below is not checked, so it relies on owner() giving the database
// that holds the id.
bool DrawingObjects_i::IsExcludedFromSelectAll(int id, int test) {
    const DrawingDb_c* db = owner(id);
    if (!db) return false;
    const model::store::Record_s& record = *db->store.Find(id)->record;
    if (test == 1) {
        // hiddenField wants a record it could change, hence the cast; the flag is only read here.
        // A null pointer means that nothing is hidden.
        const uint32_t* hidden = hiddenField(const_cast<model::store::Record_s&>(record));
        return hidden && *hidden;
    }
    const auto* mark = dynamic_cast<const drMark_s*>(&record);
    return test == 2 && mark && db->IsMerged(*mark);
}

// Tables
// --------------------------------------------------------------------------------------------------------------------------------------

namespace {

struct Table_s {
    int type;
    // An empty table name marks a type without rows of its own; GetRowCount answers -1 for it.
    const char *name, *table;
};
constexpr Table_s tables[] = {{GR_O_TEXT, "GR_O_TEXT", "texts"},
                              {GR_O_DIMENSION, "GR_O_DIMENSION", "dimensions"},
                              {GR_O_DIM_SET, "GR_O_DIM_SET", "dimension sets"},
                              {GR_O_OBJECT_TYPES, "GR_O_OBJECT_TYPES", ""},
                              {GR_O_DRAWING_PART, "GR_O_DRAWING_PART", "parts"},
                              {GR_O_DRAWING_VIEWS, "GR_O_DRAWING_VIEWS", "views"},
                              {GR_O_MARK, "GR_O_MARK", "marks"},
                              {GR_O_SHEET, "GR_O_SHEET", "sheet"},
                              {GR_O_DRAWING, "GR_O_DRAWING", "drawing"},
                              {GR_O_SECTION_MARK, "GR_O_SECTION_MARK", "section marks"},
                              {GR_O_GRID, "GR_O_GRID", "grids"},
                              {GR_O_WELD, "GR_O_WELD", "weld marks"},
                              {GR_O_GRAPHIC_OBJECT, "GR_O_GRAPHIC_OBJECT", "graphics"},
                              {GR_O_FOREIGN_OBJECT, "GR_O_FOREIGN_OBJECT", "files and links"},
                              {GR_O_VIEW_FILTER, "GR_O_VIEW_FILTER", "view filters"},
                              {GR_O_GRID_LINE, "GR_O_GRID_LINE", "grid lines"},
                              {GR_O_DETAIL_MARK, "GR_O_DETAIL_MARK", "detail marks"},
                              {GR_O_PLUGIN, "GR_O_PLUGIN", "plug-ins"},
                              {GR_O_LEADERLINE, "GR_O_LEADERLINE", "leader lines"},
                              {GR_O_DIMENSION_LINK, "GR_O_DIMENSION_LINK", "dimension links"},
                              {GR_O_DRAWING_PART_WELD, "GR_O_DRAWING_PART_WELD", "welds"}};

// The result points into the constant array above and stays valid; null for a type that is not
// listed.
const Table_s* tableOf(int type) {
    const auto found = std::ranges::find(tables, type, &Table_s::type);
    return found == std::end(tables) ? nullptr : found;
}

}  // namespace

// The number counts from GR_O_MODEL_VIEW, while GetTableName and GetRowCount take the type itself.
// An unlisted type is named by its full number after "TYPE_".
std::string DrawingDatabase_i::GetTypeName(int typeLess251) {
    const Table_s* table = tableOf(typeLess251 + GR_O_MODEL_VIEW);
    return table ? table->name : "TYPE_" + std::to_string(typeLess251 + GR_O_MODEL_VIEW);
}
std::string DrawingDatabase_i::GetTableName(int type) {
    const Table_s* table = tableOf(type);
    return table ? table->table : "";
}
// -1 means that there is no such table, 0 that it is empty or no drawing is current. The type is
// judged first, so an unknown one gives -1 even without a drawing.
int DrawingDatabase_i::GetRowCount(int type) {
    const Table_s* table = tableOf(type);
    return !table || !*table->table ? -1 : state().current ? static_cast<int>(state().current->store.Count(type)) : 0;
}
void DrawingDatabase_i::ReportDatabase() {
    for (const Table_s& table : tables)
        if (const int rows = GetRowCount(table.type); rows > 0) logPrintf(1, "%-20s%8d\n", table.table, rows);
}

bool DrawingDatabase_i::RepairInvalidStrings() { return false; }  // the store keeps no text that is not UTF-8

// One coordinate that is infinite or not a number spoils the length, so the length tests all three
// at once. The result can be shorter than the input, and indices then no longer match.
std::vector<Vector_c> DrawingDatabase_i::GetZeroPoints(const std::vector<Vector_c>& points) {
    std::vector<Vector_c> zero;  // where the extension lines begin; a damaged point lies nowhere
    std::ranges::copy_if(points, std::back_inserter(zero), [](const Vector_c& p) { return std::isfinite(geometry::Length(p)); });
    return zero;
}

// The outputs are written in every case, with 0 for what is not found; drawings[0] can thus be
// filled although the result is false. True means that the outer view was found. Its number for
// the caller is world, whereas parent is resolved by ViewById.
bool DrawingDatabase_i::GetContainerDrawings(int view, int& container, int (&drawings)[2]) {
    const drView_s* found = state().current ? state().current->View(view) : nullptr;
    const drView_s* outer = found ? state().current->ViewById(found->parent) : nullptr;
    container = outer ? outer->world : 0;
    drawings[0] = found ? found->father_drawing : 0;
    drawings[1] = outer ? outer->father_drawing : 0;
    return outer;
}

}  // namespace drawings
