// States of the commands for components, macros, plug-ins and common objects. What has to be picked depends on the component: some states
// answer with it (transition cases), others hand over what was picked.

#include "model/components/component_commands.h"

#include <algorithm>
#include <array>
#include <memory>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/tool_strlist.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/user_connections.h"
#include "commands/menu/idle_actions.h"
#include "commands/model/command_dialogs.h"
#include "commands/model/common_object.h"
#include "commands/model/pick_helpers.h"
#include "commands/model/picks.h"
#include "commands/model/user_commands.h"
#include "components/editor/custom_object_wizard.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "dialogs/model/sequencer_dialog.h"
#include "dialogs/object/current_user_joint.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "model/components/component_editor.h"
#include "model/components/component_input.h"
#include "model/components/macro_commands.h"
#include "model/components/macro_input.h"
#include "model/copy_move/placement_checks.h"
#include "model/operations/common_objects.h"
#include "model/operations/external_tools.h"
#include "model/operations/prompts.h"
#include "view/dgl/temporary_materials.h"
#include "view/libio/highlight.h"
#include "view/selection/selection_table.h"
#include "view/snapping/snap_toolbar.h"

namespace {

std::string_view textOf(const char* text) { return text ? text : ""; }
// Null, an empty text and one that can't be read as a number all give 0.
int numberOf(const char* text) { return tools::ReadInteger(textOf(text)).value_or(0); }

// The result of a state travels through the transition case, not through the return value, which
// is 0 here in any case. The texts have to match the cases that the states expect, letter for
// letter.
int answer(const char* transition) {
    kit_das_settransitioncase(transition);
    return 0;
}

void complete() { model::Model_i::Get()->CommitChanges(); }

// --- What the component takes --------------------------------------------------------------------

enum Input_e { OneSecondary = 1, ManySecondaries = 2, Detail = 3, SeamDetail = 4, DetailWithoutPoint = 5 };
// The values answered by jointGetPolygonInputKind. The numbers must stay as they are, because
// plain ints are compared with them.
enum Points_e { TwoPoints = 1, ManyPoints = 2, NoPoints = 3 };

// The texts stand in the order of Input_e, which starts at 1: a Detail is 3 and takes cases[2],
// "JOINT_DETAIL". A new input type needs its text in the same place and a new upper bound. A type
// outside the range is logged and sets no transition case.
int acmd_current_joint_input_type() {
    constexpr const char* cases[] = {"JOINT_ONE_SEC", "JOINT_MANY_SECS", "JOINT_DETAIL", "SEAM_DETAIL", "JOINT_INPUT_NO_POINTS"};
    const int type = jointGetComponentInputType();
    if (type >= OneSecondary && type <= DetailWithoutPoint) return answer(cases[type - 1]);
    logPrintf(1, "Unknown joint input type\n");
    return 0;
}

// The input type is asked first, since for both kinds of detail it settles the number of points by
// itself. The kind of polygon matters only for the other types, and an unknown kind falls back to
// a text as well, so a case is set on each path.
int acmdNumberOfJointInputPoints() {
    const int type = jointGetComponentInputType();
    if (type == Detail) return answer("JOINT_INPUT_ONE_POINT");
    if (type == DetailWithoutPoint) return answer("JOINT_INPUT_NO_POINTS");
    switch (jointGetPolygonInputKind()) {
        case TwoPoints: return answer("JOINT_INPUT_TWO_POINTS");
        case ManyPoints: return answer("JOINT_INPUT_N_POINTS");
        case NoPoints: return answer("JOINT_INPUT_ONE_POINT");
    }
    return answer("JOINT_INPUT_NO_POINTS");
}

// Unlike acmdNumberOfJointInputPoints, this has no fallback: with a kind outside Points_e no
// transition case is set.
int acmdCurrentJointInputPolygon() {
    switch (jointGetPolygonInputKind()) {
        case TwoPoints: return answer("POLYGON_TWO_POINTS");
        case ManyPoints: return answer("POLYGON_N_POINTS");
        case NoPoints: return answer("POLYGON_NO_POINTS");
    }
    return 0;
}

// A name selects that component first; without one the questions below are about the component
// chosen earlier. The first test that holds decides, so a component with direct manipulation
// answers "DM_FEATURE" even if it is a connection or a seam as well.
int acmd_get_current_user_joint_type(acmd_context_t*, void*, const char* name) {
    if (name && *name) jointSelectUserComponent(name);
    const std::string chosen = dia_get_current_user_joint_name();
    // True only for a known definition that allows no secondaries. The test for the definition
    // keeps an unknown name, whose limit would mean nothing, from passing as a seam of one part.
    const bool hasMainOnly = models().FindDefinition(chosen, DB_JOINT) && models().GetMaxSecondaries(chosen) == 0;
    return answer(jointUserComponentHasDirectManipulation() ? "DM_FEATURE"
                  : jointIsUserConnection()                 ? "USER_JOINT"
                  : jointIsUserDetail()                     ? "USER_DETAIL"
                  : jointIsUserSeam()                       ? hasMainOnly ? "USER_SEAM_OF_ONE" : "USER_SEAM"
                  : jointIsUserMacro()                      ? "USER_MACRO"
                                                            : "END");
}

int acmd_set_current_joint_type(acmd_context_t*, void*, const char* number) {
    jointSetComponentDialogClass(numberOf(number));
    return 0;
}

// The class has to be set first: the question about direct manipulation takes no argument and is
// about the current component.
int acmdCreateJointOrMacroUsingDirectManipulation(acmd_context_t*, void*, const char* number) {
    jointSetComponentDialogClass(numberOf(number));
    return answer(jointHasDirectManipulationFeature() ? "TRUE" : "FALSE");
}

// Three outcomes: "ERROR" if the plug-in can't be selected, otherwise "OK_DM" or "OK". The
// selection has to come first, because the question after it is about the selected component.
int acmd_dotInitializeJointPlugin(acmd_context_t*, void*, const char* plugin) {
    if (!jointSelectPluginComponent(plugin)) return answer("ERROR");
    return answer(jointUserComponentHasDirectManipulation() ? "OK_DM" : "OK");
}

int acmd_check_macro_continuous() { return answer(macroInputDefCount() ? "CONTINUOUS" : "NOT_CONTINUOUS"); }

int acmd_check_plugin_continuous(acmd_context_t*, void*, const char* plugin) {
    return answer(macroPluginIsContinuous(plugin) ? "CONTINUOUS" : "NOT_CONTINUOUS");
}

// Only the kind of the first entry counts. The list is there because the call needs somewhere to
// put the values, and it isn't used afterwards.
int acmdCheckCommonObjectInput() {
    constexpr int unreadable = 13;
    std::vector<int> values;
    return answer(macroInputDefFirstEntry(values) == unreadable ? "ERROR" : "OK");
}

// --- Connections, details, seams -----------------------------------------------------------------

// The points that the component takes, from an input on: single ones, or a list.
bool getComponentPoints(const acmd_context_t* context, int input, std::vector<Vector_c>& points) {
    points.clear();
    const int kind = jointGetPolygonInputKind();
    // With ManyPoints one input holds the whole list. With TwoPoints two inputs in a row hold one
    // point each: from input 3 on, that is 3 and 4.
    if (kind == ManyPoints) return acmd_context_get_points(context, input, points);
    // A component that takes no points succeeds with an empty list. False is kept for points that
    // were expected and aren't there.
    if (kind != TwoPoints) return true;
    points.resize(2);
    return acmd_context_get_point(context, input, points[0]) && acmd_context_get_point(context, input + 1, points[1]);
}

// Nothing is connected with itself, though it may have been picked again.
int connect(int main, Ids_t secondaries, const std::vector<Vector_c>& points, int type) {
    // The list is a copy, so the caller's stays as it was. With main 5 and secondaries 5, 7 and 9,
    // this leaves 7 and 9.
    std::erase(secondaries, main);
    if (secondaries.empty()) return 0;
    // With ManySecondaries one component takes the whole list; otherwise there is one for each
    // secondary, so 7 and 9 give two.
    if (type == ManySecondaries) return cmdKeepUnlessDouble(jointCreateComponent(main, secondaries, points));
    int made = 0;
    // The results are joined with |=, so made only tells whether anything was created. It mixes
    // the bits of several numbers and must not be used as the id of a component.
    for (const int secondary : secondaries) made |= cmdKeepUnlessDouble(jointCreateComponentFromDialog(main, {secondary}, points));
    return made;
}

// Input 1 holds the main part. Input 2 holds the secondaries or, for a detail, its place. The
// points of the polygon start at input 3. The inputs are read before the change begins, and each
// early return clears the picks so that none are left for the next command.
int acmd_create_joint(acmd_context_t* context) {
    Picks_c picks(context);
    const int type = jointGetComponentInputType();
    // Seam details and details without a point aren't made here; acmdCreateSeamConnection and
    // acmd_create_user_joint take other inputs for them.
    if (type < OneSecondary || type > Detail) {
        picks.Clear();
        return 0;
    }
    const int main = picks.Object(1);
    const Ids_t secondaries = type == Detail ? Ids_t() : picks.Objects(2);
    const Vector_c place = type == Detail ? picks.Point(2) : Vector_c();
    std::vector<Vector_c> points;
    if (!getComponentPoints(context, 3, points)) {
        picks.Clear();
        return 0;
    }
    return picks.Change([&] {
        if (type == Detail) return cmdKeepUnlessDouble(jointCreateComponentAtPoint(main, &place, points));
        return connect(main, secondaries, points, type);
    });
}

// Does the same for custom components, without polygon points: an empty list is passed in each
// case. A detail without a point passes null as its place, a detail with one reads it from input
// 2, and other types connect the main part with the secondaries.
int acmd_create_user_joint(acmd_context_t* context) {
    Picks_c picks(context);
    const int type = jointGetComponentInputType(), main = picks.Object(1);
    if (type == DetailWithoutPoint)
        return picks.Change([&] { return cmdKeepUnlessDouble(jointCreateComponentAtPoint(main, nullptr, {})); });
    if (type == Detail) {
        const Vector_c place = picks.Point(2);
        return picks.Change([&] { return cmdKeepUnlessDouble(jointCreateComponentAtPoint(main, &place, {})); });
    }
    const Ids_t secondaries = picks.Objects(2);
    return picks.Change([&] { return connect(main, secondaries, {}, type); });
}

// Input 1 may hold several parts, and each gets a detail of its own. With type Detail they share
// the one point from input 2.
int acmd_create_details(acmd_context_t* context) {
    Picks_c picks(context);
    const int type = jointGetComponentInputType();
    if (type != Detail && type != DetailWithoutPoint) {
        picks.Clear();
        return 0;
    }
    Ids_t parts = picks.Objects(1);
    std::erase_if(parts, [](int id) { return models().dbGetObjectType(id) != DB_PART; });  // a macro may name anything
    const Vector_c place = type == Detail ? picks.Point(2) : Vector_c();
    return picks.Change([&] {
        int made = 0;
        for (const int part : parts) {
            // With a point, it is handed over twice: as the place of the detail and as the only
            // entry of its list of points.
            const int detail =
                type == Detail ? jointCreateComponentAtPoint(part, &place, {place}) : jointCreateComponentAtPoint(part, nullptr, {});
            // Each detail is checked by itself, so one that isn't kept doesn't stop the others. As
            // in connect, made is a yes or no and not an id.
            made |= cmdKeepUnlessDouble(detail);
        }
        return made;
    });
}

int acmdCreateSeamConnection(acmd_context_t* context) {
    Picks_c picks(context);
    const int main = picks.Object(1);
    Ids_t secondaries;
    // Secondaries are optional and move the points along. With a main part and two points, the
    // points are inputs 2 and 3; with secondaries at 2, the points start at 3.
    const int next = acmd_context_get_objects(context, 2, secondaries) ? 3 : 2;
    std::vector<Vector_c> points(2);
    const bool areSingle = acmd_context_get_point(context, next, points[0]) && acmd_context_get_point(context, next + 1, points[1]);
    // Two single points are tried first, whatever the component says about its polygon. If they
    // aren't there, getComponentPoints reads by that kind. It clears the list first, so a point
    // from the failed try doesn't stay behind.
    if (!areSingle && !getComponentPoints(context, next, points)) {
        picks.Clear();
        return 0;
    }
    return picks.Change([&] { return cmdKeepUnlessDouble(jointCreateComponent(main, secondaries, points)); });
}

// --- Macros and plug-ins -------------------------------------------------------------------------

void unknownInput(const acmd_input_t& input) { logPrintf(1, "Unknown context object type %d\n", input.type); }

// The two lists run in parallel: the number at a position belongs to the id at the same position.
std::pair<std::vector<int>, std::vector<int>> idsAndNumbers(const acmd_input_t& input) {
    std::pair<std::vector<int>, std::vector<int>> lists;
    for (const acmd_entry_t& entry : input.entries) {
        lists.first.push_back(entry.id);
        lists.second.push_back(entry.number);
    }
    return lists;
}

// Copies the picked inputs, in their order, into the buffer that the macro is run with. The buffer
// is cleared first so that nothing remains from an earlier run. Inputs that are empty or can't be
// read are left out, and unknown types are logged.
void collectMacroInput(const acmd_context_t& context) {
    macroInput_t& buffer = macroInputClear();
    for (int i = 1; i <= acmd_context_count(&context); ++i) {
        // The acmd_context functions count inputs from 1, the vector counts from 0.
        const acmd_input_t& input = context.inputs[i - 1];
        Vector_c point;
        std::vector<Vector_c> points;
        switch (input.type) {
            case ACMD_OBJECT:
                if (!input.entries.empty()) macroInputAddOneItem(buffer, input.entries[0].id, input.entries[0].number);
                break;
            case ACMD_POINT:
                if (acmd_context_get_point(&context, i, point)) macroInputAddPoint(buffer, point);
                break;
            case ACMD_OBJECTS: {
                const auto [ids, numbers] = idsAndNumbers(input);
                macroInputAddItems(buffer, ids, numbers);
                break;
            }
            case ACMD_POINTS:
                if (acmd_context_get_points(&context, i, points)) macroInputAddPoints(buffer, points);
                break;
            default: unknownInput(input);
        }
    }
}

// A component that only made reinforcement hides behind its part: that one becomes transparent.
void showBehind(int part, int component) {
    io_redraw_highlighted();
    // Arrays of one element, because the highlighting takes a list of objects.
    const int behind[] = {part}, made[] = {component};
    io_highlight_objects(behind, true, 2);
    dglSetTemporaryMaterial(part, 0, 10, 1);
    // The pours related to the part get the same material, as they could cover the bars just like
    // the part itself.
    for (const int pour : model::Model_i::Get()->GetRelated(part, DB_POUR_OBJECT)) dglSetTemporaryMaterial(pour, 0, 10, 1);
    io_highlight_objects(made, true, 1);
}

// Component 0 ends the test before the database is asked, and the flags are looked at only after
// the record was read. The pointer owns the reader and frees it on return.
bool hasMadeBarsOnly(int component) {
    const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    db_macro_c_tag record;
    record.id = component;
    return component && records->Read(record) && record.classFlags & 0x200;
}

// Runs the macro or plug-in with what was picked, either once for each object or once with the
// whole input. Afterwards it clears the context and commits, also when nothing was made, and it
// always answers 0.
int acmd_create_macro(acmd_context_t* context, void*, const char* name) {
    if (!context) return 0;
    acmd_context_drop_unused(*context);
    constexpr int oneObject = 4;
    // Taken before anything runs, so that at the end it can be seen whether the user was already
    // told something in the meantime.
    const int told = acmdToldSoFar();
    int made = 0;
    std::vector<int> values;
    // Holds for a definition with a single entry that asks for one object. If the user picked
    // three objects, the macro then runs three times.
    if (macroInputDefCount() == 1 && macroInputDefFirstEntry(values) == oneObject) {  // once for each object
        Ids_t ids, numbers;
        acmd_context_get_objects(context, 1, ids, &numbers);
        for (size_t i = 0; i < ids.size(); ++i) {
            // Cleared for each object; otherwise the second run would get the first object again.
            macroInput_t& buffer = macroInputClear();
            macroInputAddOneItem(buffer, ids[i], numbers[i]);
            made = cmdKeepUnlessDouble(macroRunPluginOrMacro(buffer, nullptr, nullptr));
        }
    } else {
        collectMacroInput(*context);
        made = cmdKeepUnlessDouble(macroRunPluginOrMacro(macroInputBuffer(), name, nullptr));
    }
    acmd_context_clear(*context);
    complete();
    if (!made) acmdTellOfIdleCommand(told);
    // After several runs, made and the buffer both belong to the last one, so the part made
    // transparent fits the component. If the first record holds no object, there is no part to
    // show through.
    const std::vector<macroInputRecord_t>& given = macroInputBuffer().records;
    if (hasMadeBarsOnly(made) && !given.empty() && !given[0].first.empty()) showBehind(given[0].first[0], made);
    return 0;
}

int acmd_create_user_macro(acmd_context_t* context) {
    if (!acmd_context_count(context)) return 0;
    acmd_context_drop_unused(*context);
    std::vector<Vector_c> points;
    Vector_c point;
    // The points come either as one list in input 1 or as single points spread over the inputs. In
    // the second case inputs that aren't points are passed over.
    if (!acmd_context_get_points(context, 1, points))
        for (int i = 1; i <= acmd_context_count(context); ++i)
            if (acmd_context_get_point(context, i, point)) points.push_back(point);
    return Picks_c(context).Change([&] { return cmdKeepUnlessDouble(macroRunUserMacroWithPoints(points)); });
}

// If the command can't be run, the interrupt ends what would otherwise go on to ask for input.
int acmd_initialize_macro_input(acmd_context_t*, void*, const char* name) {
    if (macroRunCommand(name)) return 0;
    return acmd_interrupt();
}

// The input definition is set up even without a context. Only the snapping to corners needs one,
// and commands that begin with "loadm_" go without it.
int acmd_initialize_common_object_input(acmd_context_t* context, void*, const char* command) {
    macroInputDefInitCommonObject(command);
    const bool isLoad = textOf(command).starts_with("loadm_");
    if (context && !isLoad) {  // bars, joints, chamfers and treatments are drawn from corner to corner of their part
        diaSetCommandSnapAddition(GR_HIT_GEOMETRY);
        context->snapsToCorners = true;
    }
    return 0;
}

int acmd_dotStartPlugin(acmd_context_t* context, void*, const char* plugin) {  // it makes custom parts at what was picked
    if (acmd_context_count(context)) {
        // The name has to be set first: acmd_create_user_macro passes on points only, so the
        // component to be made is the current one.
        dia_set_current_user_joint_name(plugin);
        return acmd_create_user_macro(context);
    }
    // Nothing was picked yet, so the plug-in is started in the way that asks for its own input.
    macroStartPluginWithInput(plugin, 1);
    return 0;
}

// --- Loads, planes, bars and other common objects ------------------------------------------------

acmd_last_common_object_t lastCommonObject;

// Hands input i, counted from 1, to the object being made. False means that the input was empty,
// unreadable or refused, or of an unknown type. For lists of objects only the ids are passed on,
// without their numbers; points go with the world setting of their input.
bool addCommonInput(const acmd_context_t& context, int i) {
    const acmd_input_t& input = context.inputs[i - 1];
    Vector_c point;
    std::vector<Vector_c> points;
    switch (input.type) {
        case ACMD_OBJECT: return !input.entries.empty() && AddCommonObjectObjectInput(input.entries[0].id, input.entries[0].number);
        case ACMD_POINT: return acmd_context_get_point(&context, i, point) && AddCommonObjectPointInput(point, input.world);
        case ACMD_OBJECTS: return !input.entries.empty() && AddCommonObjectObjectListInput(idsAndNumbers(input).first);
        case ACMD_POINTS: return acmd_context_get_points(&context, i, points) && AddCommonObjectPointListInput(points, input.world);
    }
    unknownInput(input);
    return false;
}

// Unlike most handlers here it answers with the id of what was made, or 0. The context is cleared
// and the changes are committed on both outcomes.
int acmd_create_common_object(acmd_context_t* context, void*, const char* parameter) {
    if (!context) return 0;
    acmd_context_drop_unused(*context);
    const int told = acmdToldSoFar();
    BeginCommonObjectInput();
    // Starts as false so that a context without inputs creates nothing. After the loop it holds
    // the result of the last input tried, and the loop stops at the first that fails.
    bool isComplete = false;
    for (int i = 1; i <= acmd_context_count(context); ++i)
        if (!(isComplete = addCommonInput(*context, i))) break;
    acmd_context_clear(*context);
    const int created = isComplete ? CreateCommonObject() : 0;
    complete();
    if (!created) acmdTellOfIdleCommand(told);
    model::Model_i& library = *model::Model_i::Get();
    // Bars lie inside their part, so that part is made transparent. The warning comes after the
    // bars exist and doesn't undo them. Bars without an owner skip both.
    if (created && library.dbGetObjectType(created) == DB_REBAR)
        if (const int part = library.GetOwner(DB_REBAR, created)) {
            showBehind(part, created);
            if (!library.IsConcrete(part)) msgShowWarning("bars_not_in_concrete");
        }
    // Stored after a failure too, with id 0, so a reader doesn't mistake an older object for the
    // result of this command.
    lastCommonObject = {created, std::string(textOf(parameter))};
    return created;
}

// --- Components in the model ---------------------------------------------------------------------

template <class Show_t>
int showEach(acmd_context_t* context, Show_t show) {
    // Shared by the commands that only show something: they go through Do, while those that alter
    // the model use Change or TryChange.
    Picks_c picks(context);
    const Ids_t components = picks.Objects(1);
    picks.Do([&] { std::ranges::for_each(components, show); });
    return 0;
}

int acmd_display_joint(acmd_context_t* context) { return showEach(context, io_display_joint); }
int acmd_show_joint_content(acmd_context_t* context) { return showEach(context, io_show_joint_content); }

int acmd_explode_joint(acmd_context_t* context) {
    Picks_c picks(context);
    const Ids_t components = picks.Objects(1);
    return picks.Change([&] { return jointExplodeComponentList(components); });
}

int acmdChangeJointTypeTo(acmd_context_t* context, void*, const char* type) {
    Picks_c picks(context);
    const Ids_t components = picks.Objects(1);
    // Only the first of the picked components is changed, however many there are.
    return picks.Do([&] { return jointChangeTypeOf({components.front()}, type) != 0; });
}

int acmdChangeJointTypeToCallback() { return jointChangeTypeOfSelected(); }

// A picked component goes before a name, and only it is edited as a change of the model. Without
// picks the name is used if there is one; otherwise the picks are just cleared.
int acmdEditCustomComponentDialogBox(acmd_context_t* context, void*, const char* name) {
    Picks_c picks(context);
    const int component = picks.Object(1);
    if (picks.AreThere()) return picks.TryChange([&] { return cmdEditCustomComponentDialog(component, nullptr); });
    if (name && *name) cmdEditCustomComponentDialog(0, name);
    picks.Clear();
    return 0;
}

int acmdEditSelectedCustomComponentDialogBox() {
    // Neither a component nor a name is given, so the function called has to find its subject
    // itself. Changes are committed only when it reports success.
    if (cmdEditCustomComponentDialog(0, nullptr)) complete();
    return 0;
}

int acmdEditLibraryConnection(acmd_context_t* context) {
    Picks_c picks(context);
    const int component = picks.Object(1);
    return picks.TryChange([&] { return jointEditLibraryConnection(component); });
}

int acmdEditSelectedLibraryConnection() {
    if (jointEditSelectedLibraryConnection()) complete();
    return 0;
}

int acmdOpenCustomComponentEditor(acmd_context_t*, void*, const char* name) {
    cmdOpenCustomComponentEditor(name);
    return 0;
}

int acmdDeleteCustomComponent(acmd_context_t*, void*, const char* name) {
    // An empty name is dropped here, so the delete function isn't called without a component to
    // delete.
    if (name && *name) dia_delete_user_joint(name);
    return 0;
}

int acmdPublishSelectedComponentInCatalog() {
    catalogShowPublishInCatalogDialog();
    return 0;
}

int acmdPrintAdjacencyMap() {
    model::Model_i& library = *model::Model_i::Get();
    // Prints if the object is a connection or a macro, and answers whether it was one, so that
    // printing and counting happen in one pass.
    const auto print = [&](int id) {
        const int type = library.dbGetObjectType(id);
        const bool isComponent = type == DB_JOINT || type == DB_MACRO;
        if (isComponent) library.PrintAdjacency(id);
        return isComponent;
    };
    // count_if visits the whole selection, so each selected component is printed; any_of would
    // stop at the first. If there was none, the component open in the editor is tried instead.
    if (!std::ranges::count_if(selt_get_selected_ids(), print)) print(jointGetEditedCustomComponentId());
    return 0;
}

// --- Places of components that are being defined -------------------------------------------------

template <class Send_t>
int sendPosition(acmd_context_t* context, Send_t send) {
    Picks_c picks(context);
    const Vector_c point = picks.Point(1);
    if (picks.AreThere()) send(point);
    picks.Clear();
    return 0;
}

int acmdSelectCustomObjectPosition(acmd_context_t* context) { return sendPosition(context, diaCustomObjectSavePosition); }
int acmdSelectCustomObjectPositionOne(acmd_context_t* context) { return sendPosition(context, diaCustomObjectSavePositionOne); }
int acmdSelectCustomObjectPositionTwo(acmd_context_t* context) { return sendPosition(context, diaCustomObjectSavePositionTwo); }

int acmdSelectCustomObjectTwoPositions(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c first = picks.Point(1), second = picks.Point(2);
    // The two save functions answer 0 on success. The && keeps their order and leaves out the
    // second if the first fails, so the finish button becomes active only once both positions are
    // stored.
    const bool isDone = picks.AreThere() && diaCustomObjectSavePositionOne(first) == 0 && diaCustomObjectSavePositionTwo(second) == 0;
    if (isDone) diaSetCustomObjectFinishButtonActiveCallback();
    picks.Clear();
    return isDone;
}

// --- Dialogs and prompts -------------------------------------------------------------------------

int acmdDisplayComponentDialog(const char* number) {
    // Goes through the table of command dialogs, so the number may also have the form "S12" for a
    // system component. The connection dialog below reads plain digits only.
    acmd_display_command_dialog("ail_create_macro", number);
    return 0;
}

int acmdDisplayConnectionDialog(const char* number) {
    acmd_display_command_dialog("ail_create_joint", number);
    return 0;
}

int acmdDisplayWindLoadDialog() {
    const int told = acmdToldSoFar();
    acmd_display_command_dialog("ail_create_macro", "10000028");
    // If the count hasn't moved while the dialog was being opened, the user has heard nothing yet
    // and gets the general message.
    if (acmdToldSoFar() == told) msgShowInfo("idle", "WindLoad");
    return 0;
}

int acmdDisplayDWGProfileMacroDialog() {
    acmd_open_component_dialog_and_start(80000006);
    return 0;
}

int acmdDisplayPlateProfileMacroDialog() {
    acmd_open_component_dialog_and_start(80000010);
    return 0;
}

int acmd_display_prompt(acmd_context_t*, void*, const char* key) {
    ShowPrompt(key);
    return 0;
}

int acmdDisplayAilPrompt(acmd_context_t*, void*, const char* label) { return label ? ShowLabelPrompt(label) : 0; }
// 1 says that the prompt was passed on, 0 that there was no key.
int acmdDisplayPickSecondaryPartsPrompt(acmd_context_t*, void*, const char* key) {
    if (!key) return 0;
    cmdShowSecondaryPartsPrompt(key);
    return 1;
}

// Handles three keys whose prompt depends on the situation. For any other key, or null, it shows
// nothing and answers 0, so the caller can tell that no prompt was given.
int acmdDisplayConditionalPrompt(acmd_context_t*, void*, const char* key) {
    const std::string_view prompt = textOf(key);
    if (prompt == "Pick_plane") {
        cmdShowPickPlanePrompt();
        return 1;
    }
    // Both keys share one function, which gets the key itself and can tell the two apart by it.
    if (prompt == "Pick_main_object" || prompt == "Pick_main_object_or_area") {
        cmdShowMainObjectPrompt(key);
        return 1;
    }
    return 0;
}

int acmdDeletePrompt() {
    msgClearInfo();
    return 0;
}

int acmdDeleteErrorMessage() {
    msgClearPrompt();
    return 0;
}

int acmd_display_sequencer_dialog() {
    diaSequencerShow();
    ShowPrompt("Pick_part");
    return 0;
}

}  // namespace

// Refers to the one stored object, which the next acmd_create_common_object overwrites. A caller
// that needs the values for longer has to copy them.
const acmd_last_common_object_t& acmd_last_common_object() { return lastCommonObject; }

// The handlers stand in the unnamed namespace, so registration is the way to reach them from
// outside. A new handler has no effect until it is added to this list.
DA_CALLBACK(acmd_current_joint_input_type);
DA_CALLBACK(acmdNumberOfJointInputPoints);
DA_CALLBACK(acmdCurrentJointInputPolygon);
DA_CALLBACK(acmd_get_current_user_joint_type);
DA_CALLBACK(acmd_set_current_joint_type);
DA_CALLBACK(acmdCreateJointOrMacroUsingDirectManipulation);
DA_CALLBACK(acmd_dotInitializeJointPlugin);
DA_CALLBACK(acmd_check_macro_continuous);
DA_CALLBACK(acmd_check_plugin_continuous);
DA_CALLBACK(acmdCheckCommonObjectInput);
DA_CALLBACK(acmd_create_joint);
DA_CALLBACK(acmd_create_user_joint);
DA_CALLBACK(acmd_create_details);
DA_CALLBACK(acmdCreateSeamConnection);
DA_CALLBACK(acmd_create_macro);
DA_CALLBACK(acmd_create_user_macro);
DA_CALLBACK(acmd_initialize_macro_input);
DA_CALLBACK(acmd_initialize_common_object_input);
DA_CALLBACK(acmd_dotStartPlugin);
DA_CALLBACK(acmd_create_common_object);
DA_CALLBACK(acmd_display_joint);
DA_CALLBACK(acmd_show_joint_content);
DA_CALLBACK(acmd_explode_joint);
DA_CALLBACK(acmdChangeJointTypeTo);
DA_CALLBACK(acmdChangeJointTypeToCallback);
DA_CALLBACK(acmdEditCustomComponentDialogBox);
DA_CALLBACK(acmdEditSelectedCustomComponentDialogBox);
DA_CALLBACK(acmdEditLibraryConnection);
DA_CALLBACK(acmdEditSelectedLibraryConnection);
DA_CALLBACK(acmdOpenCustomComponentEditor);
DA_CALLBACK(acmdDeleteCustomComponent);
DA_CALLBACK(acmdPublishSelectedComponentInCatalog);
DA_CALLBACK(acmdPrintAdjacencyMap);
DA_CALLBACK(acmdSelectCustomObjectPosition);
DA_CALLBACK(acmdSelectCustomObjectPositionOne);
DA_CALLBACK(acmdSelectCustomObjectPositionTwo);
DA_CALLBACK(acmdSelectCustomObjectTwoPositions);
DA_CALLBACK(acmdDisplayComponentDialog);
DA_CALLBACK(acmdDisplayConnectionDialog);
DA_CALLBACK(acmdDisplayWindLoadDialog);
DA_CALLBACK(acmdDisplayDWGProfileMacroDialog);
DA_CALLBACK(acmdDisplayPlateProfileMacroDialog);
DA_CALLBACK(acmd_display_prompt);
DA_CALLBACK(acmdDisplayAilPrompt);
DA_CALLBACK(acmdDisplayPickSecondaryPartsPrompt);
DA_CALLBACK(acmdDisplayConditionalPrompt);
DA_CALLBACK(acmdDeletePrompt);
DA_CALLBACK(acmdDeleteErrorMessage);
DA_CALLBACK(acmd_display_sequencer_dialog);
