#include "components/inp/input_definitions.h"

#include <chrono>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "components/editor/component_dialog_files.h"
#include "components/inp/definition_files.h"
#include "components/inp/dialog_frame.h"
#include "components/inp/tokens.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/definition_check.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/object_values.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"

namespace {

constexpr const char* objectKinds[][2] = {
#include "components/inp/object_kinds.inc"
};

int reloads = 0;
bool isReloading = false;

// By name and number, because reading may replace the dialog object.
struct Selection_s {
    std::string dialog = od_get_current_class_name(od_current_object_dialog());
    int number = od_get_current_object_index();

    void Restore() const {
        if (od_select_object_dialog(dialog)) od_select_object(number);
    }
};

// It stands in for components whose definition is missing.
od_object_s& addLibraryObject(const char* dialog, const char* extension) {
    od_find_or_create_object_dialog(dialog, extension, "");
    od_object_s* object = od_find_dialog_object(-1, "");
    od_make_object_current(object ? object : od_create_object(-1, std::string("library_") + dialog, 0));
    inp_set_usual_class_settings();
    od_current_object()->iconMenuNumber = 1;
    return *od_current_object();
}

void reopen(const std::string& kitDialog, int number) {
    for (const char* shared : {"macro", "joint"}) {
        if (kitDialog.find(shared) == std::string::npos) continue;
        if (od_select_object_dialog(shared) && od_select_object(number)) od_open_object_dialog(1);
        return;
    }
    if (kitDialog.find('_') == std::string::npos) return;
    const std::string name = od_get_object_dialog_name(kitDialog);
    if (diaReloadCustomComponentDialog(name) || !od_select_object_dialog(name) || !od_select_object(1)) return;
    od_applied_attr_to_dial_attr(1, od_current_object_dialog());
    od_open_object_dialog(1);
    od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog());
}

// Who writes attributes of his own must hear that they are missing, and why.
void readOwnAttributes(const std::string& path, int level) {
    if (!appl_read_object_parameters(path, level) && tool_exist_file(appl_get_preferred_file_name(path)))
        od_tell_definition_fault(inp_first_fault());
}

}  // namespace

bool LoadInputDefinitionFiles() {
    const Selection_s before;
    const auto start = std::chrono::steady_clock::now();
    od_find_or_create_object_dialog("jointtab", ".t", "");
    addLibraryObject("joint", ".j");
    od_object_s& macro = addLibraryObject("macro", ".m");
    macro.dependMenuNumber = 1;
    macro.heightFactor = macro.widthFactor = 100;

    bool isRead = false, isPlugin = false;
    int pageCounter = 0;
    for (const InpApplication_s& record : inp_applications()) {
        logPrintf(1, "Reading '%s' by %s...\n", record.file.c_str(), appl_get_developer_name(record.groupNumber / 10).c_str());
        isPlugin |= record.application.find("plugins") != std::string::npos;
        const std::string path = appl_get_input_file_path(record.file, record.application);
        isRead = applReadInputParameters({record.file, path, record.groupNumber, isPlugin}, pageCounter);
        logPrintf(1, "'%s' read %s\n", record.file.c_str(), isRead ? "OK" : "failed");
    }
    before.Restore();
    const auto elapsed = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - start);
    logPrintf(1, "Loaded %zu inp files in %d ms.\n", inp_applications().size(), int(elapsed.count()));
    return isRead;
}

bool appl_register_pages() {
    int numbered = 0;
    bool isAnyTaken = false;
    for (InpPage_s page : inp_pages()) {
        const bool isList = page.number == INP_LIST_PAGE;
        if (!od_register_page(isList ? INP_LIST_PAGE : numbered + 1, page.name, page.icons, !isList)) continue;
        isAnyTaken = true;
        numbered += !isList;
    }
    od_set_component_toolbar_count(numbered);
    return isAnyTaken;
}

bool appl_reload_input_definitions(std::string kitDialog) {
    od_select_class_of_kit_dialog(kitDialog.c_str());
    const Selection_s before;
    isReloading = true;
    diaDeleteKitDialog(kitDialog.c_str());
    od_delete_object_dialog("jointtab");
    od_free_common_tabs();
    const bool isRead = LoadInputDefinitionFiles();  // components that it replaces take their kit dialogs with them
    reopen(kitDialog, before.number);
    ++reloads;
    isReloading = false;
    before.Restore();
    return isRead;
}

int inp_reload_count() { return reloads; }
bool inp_is_reloading() { return isReloading; }

void appl_set_drawing_dialog_names() {
    const bool areOld = optOptions_c::Get().GetBool("QZ_USE_OLD_DRAWING_CREATION_SETTINGS");
    od_set_cast_unit_drawing_dialog_name(areOld ? "castunitdrawing" : "cudraw_dial");
    od_set_assembly_drawing_dialog_name(areOld ? "assemblydrawing" : "adraw_dial");
    od_set_single_drawing_dialog_name(areOld ? "singledrawing" : "wdraw_dial");
}

namespace {

std::vector<std::string> dialogsOfObjects() {
    std::vector<std::string> names{od_single_drawing_dialog_name(), od_assembly_drawing_dialog_name(), od_cast_unit_drawing_dialog_name()};
    for (const auto& kind : objectKinds) names.push_back(kind[0]);
    return names;
}

}  // namespace

void appl_read_objects_files(bool keepsValues) {
    od_start_definition_check();
    appl_set_drawing_dialog_names();
    od_find_or_create_object_dialog("tab", ".t", "");
    optOptions_c& options = optOptions_c::Get();
    int level = 0;
    for (const std::string& folder : {db_get_project_directory_name(), options.GetString("QZ_PROJECT"), options.GetString("QZ_FIRM")}) {
        ++level;
        if (!folder.empty()) readOwnAttributes(applJoinPath(folder, "objects.inp"), level);
    }
    for (const char* list : {"QZ_SYSTEM", "QZ_INP"}) {
        ++level;
        for (const std::string& folder : applSplitAtSeparator(options.GetString(list), ';'))
            if (const std::string path = applJoinPath(folder, "objects.inp"); tool_exist_file(path))
                appl_read_object_parameters(path, level);
    }
    od_finish_definition_check();
    std::vector<std::string> grown;  // these dialogs lack the new fields
    for (const std::string& name : dialogsOfObjects())
        if (const od_class_s* dialog = od_find_object_dialog(name))
            for (const auto& object : dialog->objects) {
                if (keepsValues && object->attributes.size() > object->defined.size()) grown.push_back(name + "_1");
                if (!keepsValues) od_take_defined_values(*object);
                for (size_t i = object->defined.size(); i < object->attributes.size(); ++i)
                    object->defined.emplace_back(object->attributes[i]->applied, object->attributes[i]->dialog);
            }
    const Selection_s before;
    for (const std::string& kitDialog : grown) {
        const bool isOpen = diaIsDialogDisplayed(kitDialog);
        od_forget_kit_dialog(kitDialog);
        if (isOpen) reopen(kitDialog, 1);
    }
    before.Restore();
}

void appl_delete_object_dialogs() {
    for (const std::string& name : dialogsOfObjects()) od_delete_object_dialog(name);
    for (const char* name : {"rebar_splice", "tab"}) od_delete_object_dialog(name);
    od_free_common_tabs();
}

void appl_refresh_product_components() {
    for (const auto& definition : models().GetDefinitions()) diaRefreshCustomComponentDialog(definition.id);
}

void appl_delete_product_object_dialogs() {
    for (const auto& definition : models().GetDefinitions()) {
        const std::string& name = definition.name;  // a model may name one like the dialogs that are read only at start-up
        if (name != "joint" && name != "macro" && name != "jointtab") od_delete_object_dialog(name);
    }
}
