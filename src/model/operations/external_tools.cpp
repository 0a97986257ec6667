/*
 * Opens the description file of a custom component for editing. A given name decides which one;
 * without it the component number does, or else the first selected object. The file goes to the
 * dialog editor, and if that doesn't start, to the shell.
 */
#include "model/operations/external_tools.h"

#include <filesystem>
#include <memory>
#include <string>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "dialogs/object/component_dialog_file.h"
#include "model/operations/selected_objects.h"
#include "model/operations/tool_launchers.h"

namespace {

std::string dialogFileOf(int component, const char* name) {
    std::string wanted = name ? name : "";
    if (wanted.empty()) {
        const Ids_t selected = component > 0 ? Ids_t{component} : mopGetSelectedObjects();
        const std::unique_ptr<coCommonObject_c> object(selected.empty() ? nullptr : models().GetObject(selected[0]));
        if (!object || !models().IsCustomComponent(object->GetId()) || !object->GetProperty("proNAME", wanted) || wanted.empty()) return "";
    }
    std::error_code error;
    const std::string path = componentDialogFilePath(wanted);
    // The overload with an error code doesn't throw, so a path that can't be examined counts as no
    // file.
    return std::filesystem::exists(path, error) ? path : "";
}

}  // namespace

int cmdEditCustomComponentDialog(int component, const char* name) {
    const std::string path = dialogFileOf(component, name);
    // The quotes keep a path with spaces one argument. Without a path the editor starts empty.
    if (LaunchApplicationTool("model/CustomComponentDialogEditor.exe", path.empty() ? "" : '"' + path + '"', true)) return 1;
    if (path.empty()) {
        msgShowInfoLabel("albl_No_dialog_of_a_custom_component");
        return 0;
    }
    return ShellOpen(path.c_str());  // a text that any editor can change
}
