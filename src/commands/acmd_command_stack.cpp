#include "commands/acmd_command_stack.h"

#include <algorithm>
#include <new>
#include <optional>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/options/opt_options.h"
#include "commands/model/command_dialogs.h"
#include "commands/model/pick_helpers.h"
#include "commands/model/user_commands.h"
#include "corpa/model/model.h"
#include "fenestra/commands.h"
#include "fundora/process.h"
#include "model/components/component_commands.h"
#include "openapi/interaction/synchronization.h"
#include "plana/drawings.h"
#include "view/libio/autosave.h"
#include "view/libio/highlight.h"
#include "view/manipulation/direct_manipulation.h"
#include "view/manipulation/notices.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/highlight_views.h"
#include "view/snapping/snap_toolbar.h"
#include "view/windows/interaction.h"
#include "view/world/current_world.h"

namespace {

std::vector<acmd_stack_frame_t> frames;  // the innermost last
int depth = 0;                           // commands that the dialog kit has begun and not ended
struct LastPick_s {
    Vector_c point;
    int editor;  // from one in the model nothing counts on a sheet
};
std::optional<LastPick_s> lastPick;  // of any command

// What "repeat" starts again.
struct LastCommand_s {
    std::string name, parameter;
};
std::optional<LastCommand_s> lastCommand;
struct LastCallback_s {
    std::string action;
    da_handler_t function;
    std::string parameter;
};
std::optional<LastCallback_s> lastCallback;
bool isCallbackNewer = false;  // than the command

acmd_cursor_t* topCursor() { return frames.empty() ? nullptr : frames.back().context->cursor.get(); }

const acmd_pick_t* findPick(int index) {
    const acmd_cursor_t* cursor = topCursor();
    if (!cursor) return nullptr;
    const int count = static_cast<int>(cursor->picks.size());
    if (index < 0) index += count;
    return index >= 0 && index < count ? &cursor->picks[index] : nullptr;
}

// Typed distances from the last pick count for one point.
void resetTypedOffsets() {
    diaClearSnapOverride();
    dia_snap_numeric_values_t values;
    diaNumericSnapGetValues(&values);
    if (!values.lock_relative) return;
    if (values.lock_x) values.x = 0;
    if (values.lock_y) values.y = 0;
    if (values.lock_z) values.z = 0;
    diaNumericSnapSetValues(diaSnapX | diaSnapY | diaSnapZ, &values);
}

constexpr int ofCommand = diaSnapAll & ~diaSnapOrtho;  // what each command begins anew

int editorMode() { return drawings::Drawings_i::Get()->GetEditorMode(); }

}  // namespace

int acmd_get_context_depth() { return depth; }
const acmd_stack_frame_t* acmd_stack_get_top() { return frames.empty() ? nullptr : &frames.back(); }
const char* acmd_stack_get_command_name() { return frames.empty() ? "" : frames.back().command.c_str(); }
const char* acmd_stack_get_input_parameter() { return frames.empty() ? nullptr : frames.back().state.parameter.c_str(); }

bool acmd_stack_set_input_state(acmd_input_state_t state) {
    if (frames.empty()) return false;
    frames.back().state = std::move(state);
    return true;
}

void acmd_stack_push(const char* command, acmd_context_t& context) {
    acmd_stack_frame_t frame{command ? command : "", &context, {}, {}};
    diaNumericSnapGetValues(&frame.numericSnap);
    diaNumericSnapResetValues(ofCommand, editorMode());
    frames.push_back(std::move(frame));
}

void acmd_stack_pop() {
    if (frames.empty()) return;
    diaNumericSnapSetValues(ofCommand, &frames.back().numericSnap);
    frames.pop_back();
    glSetState(frames.empty() ? nullptr : &frames.back().state);
}

// --- Picks ---------------------------------------------------------------------------------------

bool acmd_stack_add_pick(const Vector_c& point, int id) {
    acmd_cursor_t* cursor = topCursor();
    if (!cursor) return false;
    cursor->picks.push_back({point, id});
    resetTypedOffsets();
    acmd_set_last_pick_point(point);
    return true;
}

int acmd_stack_pick_count() {
    const acmd_cursor_t* cursor = topCursor();
    return cursor ? static_cast<int>(cursor->picks.size()) : 0;
}

bool acmd_stack_get_pick(int index, Vector_c& point) {
    const acmd_pick_t* pick = findPick(index);
    if (pick) point = pick->point;
    return pick;
}

int acmd_stack_get_pick_id(int index) {
    const acmd_pick_t* pick = findPick(index);
    return pick ? pick->id : -1;
}

bool acmd_stack_get_last_pick(Vector_c& point) {
    if (acmd_stack_get_pick(-1, point)) return true;
    if (!lastPick || lastPick->editor != editorMode()) return false;
    point = lastPick->point;
    return true;
}

bool acmd_stack_clear_last_pick_id() {
    if (!acmd_stack_pick_count()) return false;
    topCursor()->picks.back().id = 0;
    return true;
}

bool acmd_stack_remove_last_pick() {
    if (!acmd_stack_pick_count()) return false;
    topCursor()->picks.pop_back();
    return true;
}

void acmd_set_last_pick_point(const Vector_c& point) { lastPick = {point, editorMode()}; }
void acmd_forget_last_pick_point() { lastPick.reset(); }

void acmd_stack_add_polygon_point(const Vector_c& point) {
    if (frames.empty()) return;
    acmd_context_add_polygon_point(*frames.back().context, point, 1, wrld_get_current_world(), 0);
    if (acmd_cursor_t* cursor = topCursor(); cursor && !acmd_get_pick_modifier()) acmd_cursor_add_point(*cursor, point);
}

// --- Cursors -------------------------------------------------------------------------------------

std::span<const Vector_c> acmd_stack_get_cursor_points() {
    const acmd_cursor_t* cursor = topCursor();
    return cursor ? std::span<const Vector_c>(cursor->points) : std::span<const Vector_c>();
}

void acmd_stack_clear_cursor_state() {
    if (acmd_cursor_t* cursor = topCursor()) acmd_cursor_clear(*cursor);
}

void acmd_stack_erase_cursors() {
    for (auto frame = frames.rbegin(); frame != frames.rend(); ++frame)
        if (acmd_cursor_t* cursor = frame->context->cursor.get()) acmd_cursor_erase(*cursor);
}

// --- Begin and end of a command ------------------------------------------------------------------

namespace {

std::string textOf(const char* text) { return text ? text : ""; }

bool isTransient(const std::string& command) {
    std::string value;
    const int described = kit_dao_findobject(1, "command", command.c_str(), 0);
    return described && dao_getattributes(described, {{"TRANSIENT", &value}}) == FNK_ERROR_OK && value == "TRUE";
}

// A plug-in that was to take over a command takes over the next one with the same parameter as well.
bool askPluginAgain(const std::string& parameter) {
    struct Asked_s {
        dmPlugin_t plugin;
        std::string parameter;
    };
    static std::optional<Asked_s> last;
    if (dmPlugin_t waiting; GetDirectManipulationPlugin(waiting)) {
        last = {std::move(waiting), parameter};
        return false;
    }
    if (!last || last->parameter != parameter) return false;
    SetDirectManipulationPlugin({last->plugin.number, last->plugin.name, {jointGetUserInputKind(), jointGetUserComponentType()}});
    return true;
}

void announceCommands(bool isRunning) {
    diaNumericSnapSetFieldStates(isRunning, editorMode());
    for (const char* action : {"NextPosition", "PrevPosition"}) (isRunning ? kit_dam_enableaction : kit_dam_disableaction)(action);
    diaClearSnapOverride();
    sel_reset_hierarchic_level();
    (isRunning ? sel_suppress_selection_dimensions : sel_allow_selection_dimensions)();
}

int acmd_create_context(acmd_context_t* context) {
    if (!context) return 0;
    const std::string command = textOf(das_getcommandname()), parameter = textOf(das_getcommandparameter());
    if (command != "ailPickUserInput" && command != "ailGrPickUserInput") {
        lastCommand = {command, parameter};
        isCallbackNewer = false;
    }

    const bool isAskedAgain = askPluginAgain(parameter);
    dmNotifyCommandStarted(command.c_str(), parameter.c_str(), !isTransient(command));
    constexpr int shiftKey = 16;
    if (acmd_is_double_start(command.c_str(), parameter.c_str()) || tools::getasynckeystate(shiftKey))
        acmd_display_command_dialog(command.c_str(), parameter.c_str());
    glSetCommandFlags(command.c_str());

    new (context) acmd_context_t;  // it comes as a block of zeros
    context->cursor = std::make_unique<acmd_cursor_t>();
    acmd_stack_push(command.c_str(), *context);

    msgClearPrompt();
    io_redraw_highlighted();
    io_autosave_on_command();
    acmd_reset_tools_after_context();
    if (depth++ <= 0) announceCommands(true);
    if (isAskedAgain) ClearDirectManipulationPlugin();
    return 0;
}

int acmd_delete_context(acmd_context_t* context) {
    if (!context) return 0;
    const std::string command = acmd_stack_get_command_name();
    dmOnCommandEnd(command.c_str(), !isTransient(command));
    if (depth > 0) --depth;
    if (depth == 0) {
        model::Model_i::Get()->EndCursorFeedback();
        announceCommands(false);
        RunSynchronizationCallback();
    }
    if (context->isSnapLocked) diaSetCommandSnapOverride(0);
    if (context->snapsToCorners) diaSetCommandSnapAddition(0);
    acmd_context_clear(*context);
    if (context->cursor) acmd_cursor_erase(*context->cursor);
    diaForgetPrompt();
    acmd_stack_pop();
    *context = {};  // a callback that is still running may look at it
    return 0;
}

// --- Once more -----------------------------------------------------------------------------------

constexpr const char* neverRepeated[] = {"acmdRepeatLastCommand",
                                         "acmd_interrupt",
                                         "diaToggleSelectSwitch",
                                         "diaToggleSnapValueCB",
                                         "acmdKeyInCB",
                                         "diaDisplayElementCatalogDialogCB",
                                         "acmd_undo",
                                         "acmd_redo",
                                         "acmdUndoLastPolygonPick",
                                         "acmdFinishPolygonInput"};

void startAgain(const std::string& command, const std::string& parameter) {
    acmd_notify_repeat_last_command();
    kit_das_startcommand(command.c_str(), parameter.c_str());
}

void callAgain() {
    const LastCallback_s again = *lastCallback;              // it may start another
    if (!dam_isactionenabled(again.action.c_str())) return;  // no longer, such as a sketch while one is open
    const char* parameter = again.parameter.empty() ? nullptr : again.parameter.c_str();
    da_call(again.function, DA_ACTION, {0, 0, 0, reinterpret_cast<intptr_t>(parameter)});
}

int acmdRepeatLastCommand() {
    const bool repeatsCallbacks = !optOptions_c::Get().GetBool("QZ_REPEAT_ONLY_COMMANDS");
    if (lastCallback && (!lastCommand || (isCallbackNewer && repeatsCallbacks))) {
        callAgain();
    } else if (lastCommand) {
        const LastCommand_s again = *lastCommand;
        startAgain(again.name, again.parameter);
    }
    return 0;
}

}  // namespace

void acmd_note_started_action() {
    int action = 0;
    dao_getattributes(kit_dao_findobject(1, "globals", "globals", 0), {{"LASTACTIONID", &action}});
    std::string name, callback, parameter;
    dao_getobjectname(action, &name);
    dao_getattributes(action, {{"CALLBACK", &callback}});
    dao_getattributes(action, {{"CALLBACKPARAMETER", &parameter}});
    if (callback.empty() || std::ranges::count(neverRepeated, callback)) return;
    if (const da_handler_t function = da_findcallback(callback.c_str())) {
        lastCallback = {name, function, parameter};
        isCallbackNewer = true;
    }
}

DA_CALLBACK(acmd_create_context);
DA_CALLBACK(acmd_delete_context);
DA_CALLBACK(acmdRepeatLastCommand);
