/*
 * Walks the objects under Root() and copies their names and shown texts into plain values. The
 * list functions start from the direct children of Root(), while NoticeIn and QuestionIn both go
 * through MessageIn, which sums up a dialog's visible things in a Message_s. Nothing is cached, so
 * a result is a snapshot and a later call walks the objects again.
 */
#include "fenestra/overview.h"

#include <algorithm>
#include <set>

#include "fenestra/inside/fields.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/rows.h"
#include "fundora/text.h"

namespace fenestra::drive {
namespace {

// Parents come before their children, in tree order, and parent itself is not added. A child that
// is not visible cuts off its whole branch, even if things below it are switched visible.
void Gather(Object_s& parent, std::vector<Object_s*>& visible) {
    for (Object_s* child : parent.children)
        if (child->Switch("VISIBLE", true)) {
            visible.push_back(child);
            Gather(*child, visible);
        }
}

struct Message_s {  // what a dialog says
    std::string title, text;
    std::set<std::string> signs;
    std::vector<Named_s> buttons;
    bool hasSwitches = false, takesValues = false;  // others than switches
};

Message_s MessageIn(std::string_view frame) {
    Message_s message;
    Object_s* const dialog = FindDialog(frame);
    // An unknown dialog gives an empty message without signs, which NoticeIn and QuestionIn both
    // turn into no result.
    if (!dialog) return message;
    std::vector<Object_s*> things;
    Gather(*dialog, things);
    message.title = dialog->parent->Text("TITLE");
    for (Object_s* thing : things) {
        if (thing->Is("pushbutton")) message.buttons.push_back({thing->Name(), ShownLabel(thing->Text("LABEL"))});
        // The else keeps a checkbutton out of takesValues even if it holds a value; QuestionIn
        // relies on this to accept dialogs with switches.
        if (thing->Is("checkbutton"))
            message.hasSwitches = true;
        else if (!thing->Is("textlabel"))
            message.takesValues |= HoldsValue(*thing) || HoldsRows(*thing) || thing->Is("treecontrol");
        if (!thing->Is("textlabel")) continue;
        message.signs.insert(thing->Text("BITMAP"));
        const std::string text(tools::Trimmed(ShownText(*thing)));
        // The line break goes only between texts: labels "A", "" and "B" give "A\nB".
        if (!text.empty()) message.text += (message.text.empty() ? "" : "\n") + text;
    }
    return message;
}

}  // namespace

std::vector<Named_s> OpenDialogs() {
    std::vector<Named_s> dialogs;
    for (const Object_s* frame : Root().children)
        if (const Frame_s* state = frame->Is("frame") ? FrameState(frame) : nullptr;
            state && state->kind == Frame_s::Dialog && !state->isHidden)
            dialogs.push_back({frame->Name(), frame->Text("TITLE")});
    return dialogs;
}

std::vector<Named_s> OpenWorkAreas() {
    std::vector<Named_s> areas;
    for (Object_s* frame : Root().children) {
        const Frame_s* state = frame->Is("frame") ? FrameState(frame) : nullptr;
        if (!state || state->kind != Frame_s::WorkArea || state->isHidden) continue;
        // A frame in which no work area is found is left out. The label is the title of the frame,
        // not of the area.
        if (const Object_s* area = SearchObject(*frame, "workarea", {})) areas.push_back({area->Name(), frame->Text("TITLE")});
    }
    return areas;
}

std::vector<Named_s> Actions() {
    std::vector<Named_s> actions;
    for (const Object_s* action : Root().children)
        if (action->Is("action")) actions.push_back({action->Name(), ShownLabel(action->Text("LABEL"))});
    return actions;
}

std::vector<std::string> CommandsWithStep(std::string_view callback) {
    std::vector<std::string> commands;
    for (const Object_s* command : Root().children) {
        if (!command->Is("command") && !command->Is("subcommand")) continue;
        const auto calls = [&](const Object_s* state) { return state->Is("state") && state->Text("CALLBACK") == callback; };
        if (std::ranges::any_of(command->children, calls)) commands.push_back(command->Name());
    }
    return commands;
}

std::optional<Notice_s> NoticeIn(std::string_view frame) {
    const Message_s message = MessageIn(frame);
    const bool isWarning = message.signs.contains("warning");
    if (message.takesValues || message.hasSwitches ||
        !(isWarning || message.signs.contains("caution") || message.signs.contains("win_message")))
        return {};
    return Notice_s{isWarning, message.title, message.text};
}

std::optional<OpenQuestion_s> QuestionIn(std::string_view frame) {
    const Message_s message = MessageIn(frame);
    // Unlike NoticeIn, this does not test hasSwitches.
    if (message.takesValues || !message.signs.contains("win_question")) return {};
    return OpenQuestion_s{std::string(frame), message.title, message.text, message.buttons};
}

}  // namespace fenestra::drive
