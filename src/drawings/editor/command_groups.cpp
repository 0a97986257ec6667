/*
 * Turns changes of the selection, the windows and the open drawing into enabled or disabled
 * commands and buttons. A change arrives in gr_set_counter as a numbered kind and adjusts an entry
 * of counters; evaluate then runs the rules of the groups that follow this entry, and these switch
 * kit actions or buttons of open dialogs. gr_update_command_dependence translates a picked object
 * into one or more such kinds. The lists of dimension sets and concrete parts are shared state
 * beside the counters, and both resets clear them too. The resets run no rules, so commands keep
 * their state until their counters are evaluated again.
 */
#include "drawings/editor/command_groups.h"

#include <algorithm>
#include <array>
#include <map>
#include <numeric>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "corpa/objects/assemblies.h"
#include "corpa/records/rebar.h"
#include "drawings/editor/dependent_buttons.h"
#include "drawings/editor/popup_menus.h"
#include "drawings/production/cloning_dialog.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fundora/log.h"
#include "plana/cast_units.h"
#include "plana/drawings.h"
#include "plana/types.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// --- Counters

enum Counter_e {
    DRAWINGS = 1,
    SINGLE_PART_DRAWINGS = 2,
    ASSEMBLY_DRAWINGS = 3,
    GENERAL_DRAWINGS = 4,
    DIMENSIONS = 8,
    DIMENSION_SETS = 9,
    DIMENSIONS_OF_SETS = 10,
    ARE_PARALLEL = 11,
    VIEWS_OF_MODEL = 24,
    VIEWS_OF_DRAWING = 25,
    MAIN_VIEWS = 26,
    CAN_BE_LINKED = 61,
    ARE_LINKED = 62,
    COUNTERS = 84
};

// ARE_PARALLEL rests at 1 and the other counters at 0, because fewer than two selected sets pass
// as parallel in compareSelectedSets. The resets restore the same state.
constexpr int restOf(int counter) { return counter == ARE_PARALLEL; }

std::array<int, COUNTERS> counters = [] {
    std::array<int, COUNTERS> all{};
    all[ARE_PARALLEL] = restOf(ARE_PARALLEL);
    return all;
}();
std::vector<int> selectedSets;   // of dimensions
// Unselecting subtracts the size stored here and not the current one, so DIMENSIONS_OF_SETS goes
// down by what it went up, even when the set has gained or lost members in between.
std::map<int, int> countedSets;  // with as many dimensions as they had when they were selected
std::set<int> concreteParts;     // selected; one that has been deleted can't be asked any more

// --- Groups

struct Group_s {
    const char* name;
    // The order matters as well as the contents: rules address these counters by position through
    // Count, so inserting one in the middle shifts the meaning of those behind it.
    std::vector<int> follows;  // counters
    void (*rule)(Group_s&);
    int isEnabled = 0, value = 0;
    bool isKnown = false;  // to the kit, which enables everything at first

    // A position past the end of the list reads as 0, so a rule can ask for more counters than a
    // group names.
    int Count(size_t i) const { return i < follows.size() ? counters[follows[i]] : 0; }
    bool HasAny() const {
        return std::ranges::any_of(follows, [](int counter) { return counters[counter] != 0; });
    }
    bool HasAll() const {
        return std::ranges::all_of(follows, [](int counter) { return counters[counter] != 0; });
    }
    // As isEnabled starts at 0, a first Enable(false) would look like no change and the action
    // would stay on; isKnown forces that call through. After it only real changes reach the kit.
    void Enable(bool on) {
        if (std::exchange(isKnown, true) && isEnabled == on) return;
        isEnabled = on;
        kit_dam_setactionenabled(name, on);
    }
    // Unlike Enable, this doesn't skip an unchanged value: a dialog opened since the last call has
    // yet to get it, and gr_w_group_set_attribute reaches displayed dialogs only.
    void SetButtons(bool on) { gr_w_group_set_attribute(name, diaFieldSensitive, value = on); }
};

void setListButtons(std::initializer_list<const char*> buttons, bool on) {
    const diaCurrentDialogScope_c list{drawingListDialog};
    if (!list) return;
    for (const char* button : buttons) diaSetFieldAttributeFlag(button, diaFieldSensitive, on);
}

void any(Group_s& group) { group.Enable(group.HasAny()); }
void someZero(Group_s& group) { group.Enable(!group.HasAll()); }

void firstOnly(Group_s& group) {
    if (group.Count(0) && !group.Count(1)) group.Enable(true);
}

// Position 0 is taken as the number of selected dimensions. With whole sets of 3 and 2 selected
// both sides are 5; one more dimension of a third set, not its first, makes it 6 against 5. With
// nothing selected 0 equals 0, so the rules that use this also test the number of sets.
bool areWholeSets(const Group_s& group) { return group.Count(0) == counters[DIMENSIONS_OF_SETS]; }
void parallelSets(Group_s& group) { group.Enable(areWholeSets(group) && group.Count(1) > 1 && counters[ARE_PARALLEL]); }
void linkableSets(Group_s& group) { group.Enable(areWholeSets(group) && group.Count(1) == 2 && counters[CAN_BE_LINKED]); }
void linkedSets(Group_s& group) { group.Enable(areWholeSets(group) && group.Count(1) > 0 && counters[ARE_LINKED]); }

void anyForButtons(Group_s& group) { group.SetButtons(group.HasAny()); }
void allForButtons(Group_s& group) { group.SetButtons(group.HasAll()); }

// The sum has to be exactly 1: counters of 1, 0, 0 switch the buttons on, while 1, 1, 0 or 2, 0, 0
// switch them off.
void oneForButtons(Group_s& group) {
    group.SetButtons(std::accumulate(group.follows.begin(), group.follows.end(), 0, [](int sum, int c) { return sum + counters[c]; }) == 1);
}

void oneDimensionLine(Group_s& group) {  // a click selects it with all its dimensions
    group.SetButtons(group.Count(0) == 1 || (areWholeSets(group) && group.Count(1) == 1));
}

void openDrawing(Group_s& group) {
    group.Enable(group.Count(0) == 1 && (group.Count(1) || group.Count(2) || group.Count(3) || group.Count(4) || group.Count(5)));
    // isEnabled holds the result even when Enable returned early, so the list gets its button
    // state on every evaluation, also when it was opened after the last real change.
    setListButtons({"dia_draw_open"}, group.isEnabled);
}

void updates(Group_s& group) {
    any(group);
    setListButtons({"dia_draw_select_update"}, group.isEnabled);
}

void drawingsSelected(Group_s& group) {
    any(group);
    setListButtons({"dia_draw_select_delete", "dia_draw_issue_on", "dia_draw_issue_off"}, group.isEnabled);
}

void cloning(Group_s& group) {  // one drawing is the pattern for selected parts and assemblies, or for a view
    const bool isOne = group.Count(0) == 1, isOfObjects = isOne && (group.Count(2) || group.Count(3) || group.Count(4));
    const bool isOfModel = isOne && group.Count(6);
    const bool hasObjects = group.Count(5) || group.Count(8) || group.Count(9);
    // The first argument tells whether the one drawing can be a pattern, the second whether there
    // is a target too. For a drawing of objects any of the counters at 5, 8 and 9 will do; only
    // otherwise does the one at 7 matter, and it must be 1.
    gr_set_cloning_dialog_buttons(isOfObjects || isOfModel, isOfObjects ? hasObjects : isOfModel && group.Count(7) == 1);
}

void nothing(Group_s&) {}

std::vector<Group_s>& groups() {
    static std::vector<Group_s> all{
#include "drawings/editor/command_groups.inc"
    };
    return all;
}

// Runs the rules of the groups that list this counter. The reverse table is built once, on the
// first call, so follows must not change afterwards; a group with follows {8, 9} is entered under
// both and its rule runs for either. The counter indexes the table unchecked and has to be from 0
// to COUNTERS - 1.
void evaluate(int counter) {
    static const auto followers = [] {
        std::array<std::vector<size_t>, COUNTERS> all;
        for (size_t i = 0; i < groups().size(); ++i)
            for (const int followed : groups()[i].follows) all[followed].push_back(i);
        return all;
    }();
    for (const size_t i : followers[counter]) groups()[i].rule(groups()[i]);
}

void count(int counter, int by) {
    constexpr int many = 3;  // from here on only the rules for dimension sets tell the numbers apart
    const int before = std::exchange(counters[counter], std::max(counters[counter] + by, 0));
    // The smaller of the old and the new number decides: from 2 to 3 or back it is 2 and the rules
    // run, from 3 to 4 or back it is 3 and they are skipped. This spares the work while a large
    // selection grows.
    if (std::min(before, counters[counter]) < many || counter == DIMENSIONS || counter == DIMENSION_SETS) evaluate(counter);
}

// --- What changes them

struct Pair_s {
    int more, less, counter;
} constexpr pairs[] = {
#include "corpa/records/types.h"
#include "drawings/editor/counter_kinds.inc"
};

// Refreshes the three answers about the selected sets without running a rule, so callers evaluate
// DIMENSION_SETS afterwards. The library is asked only when the number of sets fits: parallel and
// linked from two on, linkable with exactly two.
void compareSelectedSets() {
    counters[ARE_PARALLEL] = selectedSets.size() < 2 || plana().AreDimensionSetsParallel(selectedSets);
    counters[CAN_BE_LINKED] = selectedSets.size() == 2 && plana().IsDimensionSetLinkable(selectedSets);
    counters[ARE_LINKED] = selectedSets.size() > 1 && plana().AreDimensionSetsLinked(selectedSets);
}

void countDimensionSet(int set, bool isMore) {
    // Erasing first keeps a set that is reported twice from standing in the list twice.
    std::erase(selectedSets, set);
    if (isMore) selectedSets.push_back(set);
    // The answers must be renewed before count, since that runs the rules which read them.
    compareSelectedSets();
    count(DIMENSION_SETS, isMore ? 1 : -1);
}

// Indexed by direction, so 2 gives counter 20. The leading 0 only fills the unused place; loops
// over the whole table touch counter 0 as well.
constexpr int counterOfDirection[] = {0, 18, 20, 21, 19};  // front, top, back, bottom

void countMainView(int direction, int by) {
    counters[MAIN_VIEWS] += by;
    if (direction < 1 || direction > 4) return;
    evaluate(MAIN_VIEWS);
    count(counterOfDirection[direction], by);
}

}  // namespace

// Takes a change in one of three forms: some kinds store the value outright, those in the switch
// use it as an id, a direction or an amount, and the pairs ignore it and count by one. Kind 40
// with value 2, for example, puts 2 into counter 29. A kind found nowhere changes nothing and
// still returns 1.
int gr_set_counter(int kind, int value) {
    constexpr std::array<std::array<int, 2>, 7> settings = {
        {{1, DRAWINGS}, {2, SINGLE_PART_DRAWINGS}, {3, ASSEMBLY_DRAWINGS}, {4, GENERAL_DRAWINGS}, {5, 5}, {40, 29}, {83, 44}}};
    for (const auto& [setting, counter] : settings)
        if (kind == setting) {
            counters[counter] = value;
            evaluate(counter);
            return 1;
        }
    switch (kind) {
        case 14:
        case 15: countDimensionSet(value, kind == 14); return 1;
        case GR_WINDOW_SHOWN:
        case GR_WINDOW_DELETED: count(value <= 9 ? VIEWS_OF_MODEL : VIEWS_OF_DRAWING, kind == GR_WINDOW_SHOWN ? 1 : -1); return 1;
        case 34:
        case 35: countMainView(value, kind == 34 ? 1 : -1); return 1;
        // No rule runs for 41 and 42. countDimension sends 14 or 15 right after them, and that
        // evaluates DIMENSION_SETS with the new amount in place.
        case 41: counters[DIMENSIONS_OF_SETS] += value; return 1;
        case 42: counters[DIMENSIONS_OF_SETS] -= value; return 1;
    }
    for (const Pair_s& pair : pairs)
        if (kind == pair.more || kind == pair.less) {
            count(pair.counter, kind == pair.more ? 1 : -1);
            return 1;
        }
    return 1;
}

void gr_dimension_links_have_changed() {
    // The number of sets is the same as before, so no count would run the rules; they are run
    // directly once the answers are renewed.
    compareSelectedSets();
    evaluate(DIMENSION_SETS);
}

void gr_count_drawing_views() {
    // Counts from zero and runs the rules only after the loop, so that they see finished numbers.
    // A drawing that isn't visible leaves all of these at 0, and a view without an object counts
    // in VIEWS_OF_DRAWING but in no direction.
    counters[VIEWS_OF_DRAWING] = counters[MAIN_VIEWS] = 0;
    for (const int counter : counterOfDirection) counters[counter] = 0;
    if (plana().gr_get_drawing_visibility())
        for (const int id : plana().GetViews(false)) {
            const auto view = plana().GetViewObject(id, 0);
            ++counters[VIEWS_OF_DRAWING];
            if (const int direction = view ? view->GetKind() : 0; direction >= GR_V_FRONT && direction <= GR_V_DOWN) {
                ++counters[MAIN_VIEWS];
                ++counters[counterOfDirection[direction]];
            }
        }
    for (const int counter : {VIEWS_OF_DRAWING, MAIN_VIEWS}) evaluate(counter);
    for (const int counter : counterOfDirection) evaluate(counter);
}

int gr_get_counter(int counter) { return counter >= 0 && counter < COUNTERS ? counters[counter] : 0; }

void gr_update_command_groups_for_selection(const char* dialog) {
    // The set merges the counters of the dialog's groups, so a counter shared by several of them
    // is evaluated once.
    std::set<int> concerned;
    for (const std::string_view name : gr_w_group_names(dialog))
        for (const Group_s& group : groups())
            if (name == group.name) concerned.insert(group.follows.begin(), group.follows.end());
    for (const int counter : concerned) evaluate(counter);
}

// Runs the rules even at zero, which lets the first Enable tell the kit what to switch off. A
// group is reached only through its counters, so a new one needs at least one of them in this
// list.
void gr_init_command_groups() {
    for (const int counter :
         {1, 2, 3, 4, 5, 22, 23, 18, 19, 20, 21, 24, 25, 26, 9, 13, 8, 12, 29, 32, 31, 35, 33, 38, 40, 44, 65, 66, 73, 74, 80, 81, 82})
        evaluate(counter);
}

void gr_counters_reset() {
    selectedSets.clear();
    concreteParts.clear();
    countedSets.clear();
    for (int counter = 0; counter < COUNTERS; ++counter)
        if (counter != VIEWS_OF_MODEL && counter != VIEWS_OF_DRAWING) counters[counter] = restOf(counter);
}

// Expects the listed counters to be at rest already: a leftover is logged, then put back. Negative
// ones are logged as errors, others as warnings; ARE_PARALLEL at 0 is also a leftover, because it
// rests at 1.
void gr_counters_check_reset() {
    selectedSets.clear();
    concreteParts.clear();
    countedSets.clear();
    for (const int counter : {6,  34, 7,  8,  9,  10, 11, 12, 13, 73, 74, 14, 15, 39, 16, 17, 22, 23, 28, 30, 31, 32, 35, 33, 38,
                              40, 54, 55, 57, 58, 59, 61, 62, 63, 64, 65, 66, 67, 68, 69, 76, 72, 70, 71, 77, 78, 80, 81, 82, 83}) {
        const int value = std::exchange(counters[counter], restOf(counter));
        if (value != restOf(counter))
            logPrintf(1, "%s: gr_counters[%d] = %d (!= %d)\n", value < 0 ? "Error" : "Warning", counter, value, restOf(counter));
    }
}

// Only rules that go through Enable write isEnabled. Groups driven by SetButtons keep their result
// in value and read 0 here.
int gr_group_enabled(const char* name) {
    const auto group = std::ranges::find_if(groups(), [=](const Group_s& g) { return std::string_view(g.name) == name; });
    return group == groups().end() ? 1 : group->isEnabled;
}

int gr_group_value(const char* name) {
    const auto group = std::ranges::find_if(groups(), [=](const Group_s& g) { return std::string_view(g.name) == name; });
    return group == groups().end() ? 1 : group->value;
}

// --- The selection

namespace {

struct Change_s {
    int id, sub;
    bool isSelected;

    void Count(int more, int less) const { gr_set_counter(isSelected ? more : less, 0); }
};

// Kinds of objects that count as themselves; pieces of them as pieces where the last value is set.
struct Plain_s {
    std::vector<int> types;
    // Two zeros mark types that are known but count as nothing; listing them keeps them from being
    // logged as unknown.
    int more, less;
    bool hasPieces = false;
};
const std::vector<Plain_s>& plainKinds() {
    static const std::vector<Plain_s> all{
        {{SEL_POINT, SEL_FITTING, SEL_LINE, SEL_GRID, SEL_BOLT, SEL_CORNER, SEL_POINT_INSIDE, SEL_FITTING_INSIDE, SEL_LINE_INSIDE,
          SEL_GRID_INSIDE, SEL_BOLT_INSIDE, SEL_CORNER_INSIDE},
         53,
         54},
        {{SEL_BOLTS, SEL_BOLTS_INSIDE}, 47, 48, true},
        {{SEL_ADDED_PART, SEL_ADDED_PART_INSIDE}, 138, 139},
        {{SEL_CUT, SEL_CUT_INSIDE}, 140, 141},
        {{SEL_LOAD, SEL_LOAD_INSIDE}, 55, 56},
        {{SEL_DISTANCE, SEL_SKETCH_ITEM, SEL_DISTANCE_INSIDE}, 67, 68},
        {{SEL_PLANE, SEL_PLANE_INSIDE}, 69, 70, true},
        {{SEL_SPLICE, SEL_SPLICE_INSIDE}, 112, 113},
        {{SEL_REFERENCE}, 57, 58},
        {{SEL_ANALYSIS_PART}, 122, 123},
        {{SEL_ANALYSIS_NODE}, 118, 119},
        {{SEL_ANALYSIS_LINK}, 120, 121},
        {{SEL_POUR_BREAK}, 134, 135, true},
        {{SEL_WELD, SEL_WELD_INSIDE}, 43, 44},
        {{GR_O_DRAWING_VIEWS}, 26, 27},
        {{GR_O_SECTION_MARK}, 38, 39},
        {{GR_O_GRAPHIC_OBJECT, GR_O_FOREIGN_OBJECT}, 51, 52},
        {{GR_O_DETAIL_MARK}, 100, 101},
        {{GR_O_PLUGIN}, 130, 131},
        {{SEL_HIERARCHY, SEL_HIERARCHY_NODE, SEL_TASK, SEL_SKETCH, GR_O_LAYOUT_TABLE, GR_O_LEADERLINE}, 0, 0}};
    return all;
}

constexpr int pieceSelected = 49, pieceUnselected = 50;

void countPart(const Change_s& change) {
    if (models().GetFather(change.id) != change.id) change.Count(30, 31);
    change.Count(28, 29);
    // Selecting asks the model and remembers the part, unselecting consults only the remembered
    // ones, so 105 is sent just for parts that sent 104 since the last reset. A part reported
    // twice as selected sends 104 once.
    if (change.isSelected ? models().IsConcrete(change.id) && concreteParts.insert(change.id).second : concreteParts.erase(change.id) > 0)
        change.Count(104, 105);
}

void countComponent(const Change_s& change) {
    const bool isCustom = models().IsCustomComponent(change.id);
    change.Count(isCustom ? 88 : 45, isCustom ? 89 : 46);
    change.Count(96, 97);
}

void countBars(const Change_s& change) {  // only groups and meshes can be taken apart, and only those of a part follow it
    // These two go out on every change; 136 and 128 follow only if bars have just been selected
    // and qualify.
    gr_set_counter(129, 0);
    gr_set_counter(137, 0);
    db_rebar_s bars;
    if (change.isSelected && models().ReadObjectRecord(change.id, DB_REBAR, bars) && bars.kind != 0 && bars.kind != 4)
        gr_set_counter(136, 0);
    if (change.isSelected && bars.part) gr_set_counter(128, 0);
    change.Count(65, 66);
}

// In a set with members 5, 6 and 7, selecting 6 sends only 10, while selecting 5 also sends 12,
// then 41 with 3 and 14 with the set. 41 has to come before 14, whose evaluation compares the
// selected dimensions with DIMENSIONS_OF_SETS. A set of one dimension sends no 12.
void countDimension(const Change_s& change) {
    change.Count(10, 11);
    const int set = plana().GetDimensionSetOf(change.id);
    const std::vector<int> members = plana().GetMembers(set);
    if (members.empty() || members.front() != change.id) return;  // the first one stands for its set
    int& size = countedSets[set];
    if (change.isSelected) size = static_cast<int>(members.size());
    if (size > 1) change.Count(12, 13);
    gr_set_counter(change.isSelected ? 41 : 42, size);
    // size refers into the map, so the entry can go only after its last use.
    if (!change.isSelected) countedSets.erase(set);
    gr_set_counter(change.isSelected ? 14 : 15, set);
}

void countDrawnPart(const Change_s& change) {
    switch (plana().GetModelObjectKind(change.id)) {
        case GR_K_BOLT: return change.Count(18, 19);
        case GR_K_REBAR: {
            // Kinds from 6 up count as meshes: 5 sends 59, 6 sends 106.
            const bool isMesh = plana().GetRebarGroupKind(plana().GetModelObject(change.id)) >= 6;
            return change.Count(isMesh ? 106 : 59, isMesh ? 107 : 60);
        }
        case GR_K_SURFACING: return change.Count(94, 95);
        case GR_K_POUR_BREAK: return change.Count(134, 135);
        default: break;
    }
    const auto part = plana().GetPart(change.id);
    if (part && drawings::isAdditional(part->Fields())) return change.Count(126, 127);
    // Additional parts have left above, so one that is a neighbour as well counts only as
    // additional. Without a part object it counts as 16.
    const bool isNeighbour = part && part->Fields().neighbour;
    change.Count(isNeighbour ? 124 : 16, isNeighbour ? 125 : 17);
}

void countMark(const Change_s& change) {
    switch (plana().GetMarkKind(change.id)) {
        case 1: return change.Count(24, 25);
        case 7: return change.Count(98, 99);
        case 4: {
            // A group mark counts only as that. The other marks of this kind count twice, in 22
            // and by whether they are merged; 71 pairs with 73 and 72 with 74.
            if (plana().IsGroupMark(change.id)) return change.Count(116, 117);
            const bool isMerged = plana().IsMergedMark(change.id);
            change.Count(22, 23);
            return change.Count(isMerged ? 71 : 72, isMerged ? 73 : 74);
        }
        default: change.Count(20, 21);
    }
}

}  // namespace

// The tests have to keep their order: plain kinds with their own handling of pieces, then pieces
// of the other types, then whole objects. Only an isSelected of 1 is a selection, any other value
// counts as unselecting.
void gr_update_command_dependence(int type, int id, int sub, int isSelected) {
    const Change_s change{id, sub, isSelected == 1};
    const auto plain = std::ranges::find_if(plainKinds(), [type](const Plain_s& kind) { return std::ranges::count(kind.types, type) > 0; });
    if (plain != plainKinds().end()) {
        if (!plain->more) return;
        return plain->hasPieces && sub ? change.Count(pieceSelected, pieceUnselected) : change.Count(plain->more, plain->less);
    }
    // A positive sub is a piece for any type that gets here, a negative one only for the types
    // named. Selecting a pour with sub 3 thus sends 49, with -1 nothing and with 0 it sends 132.
    if (sub > 0 || (sub && (type == SEL_PART || type == SEL_COMPONENT || type == SEL_PART_INSIDE || type == SEL_SURFACE ||
                            type == SEL_SURFACE_INSIDE || type == SEL_REBAR || type == SEL_REBAR_INSIDE)))
        return change.Count(pieceSelected, pieceUnselected);
    switch (type) {
        case SEL_PART:
        case SEL_COMPONENT:
        case SEL_PART_INSIDE: return countPart(change);
        case SEL_SURFACE:
        case SEL_SURFACE_INSIDE:
            if (models().GetFather(id) != id) change.Count(30, 31);
            return change.Count(94, 95);
        case SEL_JOINT:
        case SEL_MACRO:
        case SEL_JOINT_INSIDE:
        case SEL_MACRO_INSIDE: return countComponent(change);
        case SEL_REBAR:
        case SEL_REBAR_INSIDE: return countBars(change);
        case SEL_ASSEMBLY:
        case SEL_ASSEMBLY_INSIDE: {
            // A topmost assembly is recognised by being its own parent.
            const bool isRoot = models().GetAssemblyService()->GetParentAssembly(id) == id;
            return change.Count(isRoot ? 110 : 108, isRoot ? 111 : 109);
        }
        case SEL_POUR: return sub ? void() : change.Count(132, 133);
        case SEL_VIEW: return id < 10 ? change.Count(63, 64) : void();
        case GR_O_TEXT: {
            const bool isNote = plana().IsNote(id) || plana().IsTextMark(id);
            return change.Count(isNote ? 102 : 8, isNote ? 103 : 9);
        }
        case GR_O_DIMENSION: return countDimension(change);
        case GR_O_DRAWING_PART: return countDrawnPart(change);
        case GR_O_DRAWING_PART_WELD: return change.Count(43, 44);
        case GR_O_MARK: return countMark(change);
        case GR_O_WELD: change.Count(144, 145); return change.Count(85, 87);
        case GR_O_GRID_LINE: {
            // What a line counts as depends on the selection level at the moment of the change,
            // not on the line itself.
            const bool isGrid = plana().GetGridSelectionLevel() == GR_O_GRID;
            return change.Count(isGrid ? 90 : 92, isGrid ? 91 : 93);
        }
        default: logPrintf(1, "Unknown object pick type %d gr_update_command_dependence\n", type);
    }
}
