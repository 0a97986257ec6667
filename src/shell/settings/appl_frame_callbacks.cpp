#include "shell/settings/appl_frame_callbacks.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "catalogs/sketch/sketch_editor.h"
#include "drawings/editor/drawing_session.h"
#include "fundora/process.h"
#include "shell/lifecycle/exit_program.h"
#include "shell/startup/appl_exit.h"
#include "shell/views/model_views.h"
#include "shell/windows/drawing_commands.h"
#include "view/table/view_table.h"

namespace {

struct Entry_s {
    std::optional<std::string> frame;  // nothing: every frame
    applFrameCallback_t function;
    bool operator==(const Entry_s&) const = default;
};
std::vector<Entry_s> applFrameCallbacks;  // the newest last

Entry_s entryOf(const char* frame, applFrameCallback_t function) {
    return {frame ? std::optional<std::string>(frame) : std::nullopt, function};
}

enum Key_e { Shift = 16, Ctrl = 17 };

bool isShortcut(Key_e key) {
    static const bool isEnabled = optOptions_c::Get().GetBool("QZ_ENABLE_FRAME_DELETION_MODIFIERS");
    return isEnabled && tools::getasynckeystate(key);
}

bool mayCloseMainFrame() {
    if (isShortcut(Shift)) {
        kit_dad_displaydialog("Calculator", "Calculator", nullptr);
        return false;
    }
    if (isShortcut(Ctrl)) {
        vgApplicationExit(0);
        return true;
    }
    return cmdExitProgram("") != 0;
}

bool mayCloseView(const std::string& frame) {
    const int view = applGetViewNumberFromName(frame.c_str());
    if (!applViewFrameMayClose(view)) {
        edobSketchToolbarCommand("SketchClose");
        return false;
    }
    return applViewFrameIsFree(view);
}

bool mayClose(const std::string& frame) {
    const std::vector<Entry_s> entries = applFrameCallbacks;  // a callback may add and remove some
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
        if (entry->frame.value_or(frame) == frame && entry->function(frame.c_str()) == 0) return false;

    if (frame == "main_frame") return mayCloseMainFrame();
    if (frame == "View_10 window_1") {  // the drawing editor, which removes its window itself
        isShortcut(Ctrl) ? gr_leave_editor_after("do_not_save") : acmd_close_drawing_editor("");
        return false;
    }
    return !frame.starts_with("View_") || mayCloseView(frame);
}

}  // namespace

int frame_deleted_cb(const char* frame) { return frame && !mayClose(frame); }

int applAddFrameCallback(const char* frame, applFrameCallback_t function) {
    if (!function) return 0;
    applFrameCallbacks.push_back(entryOf(frame, function));
    return 1;
}

int applRemoveFrameCallback(const char* frame, applFrameCallback_t function) {
    const auto found = std::find(applFrameCallbacks.rbegin(), applFrameCallbacks.rend(), entryOf(frame, function));
    if (found == applFrameCallbacks.rend()) return 0;
    applFrameCallbacks.erase(std::next(found).base());
    return 1;
}
