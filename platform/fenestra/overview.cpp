#include "fenestra/overview.h"

#include <algorithm>

#include "fenestra/inside/fields.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/rows.h"
#include "fundora/text.h"

namespace fenestra::drive {
namespace {

void Gather(Object_s& parent, std::vector<Object_s*>& visible) {
    for (Object_s* child : parent.children)
        if (child->Switch("VISIBLE", true)) {
            visible.push_back(child);
            Gather(*child, visible);
        }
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
    Object_s* dialog = FindDialog(frame);
    if (!dialog) return {};
    std::vector<Object_s*> things;
    Gather(*dialog, things);
    Notice_s notice{false, dialog->parent->Text("TITLE"), {}};
    bool hasSign = false;
    for (Object_s* thing : things) {
        if (!thing->Is("textlabel")) {
            if (HoldsValue(*thing) || HoldsRows(*thing) || thing->Is("treecontrol")) return {};
            continue;
        }
        const std::string bitmap = thing->Text("BITMAP"), text(tools::Trimmed(ShownText(*thing)));
        notice.isWarning |= bitmap == "warning";
        hasSign |= bitmap == "warning" || bitmap == "win_message";
        if (!text.empty()) notice.text += (notice.text.empty() ? "" : "\n") + text;
    }
    return hasSign ? std::optional(notice) : std::nullopt;
}

}  // namespace fenestra::drive
