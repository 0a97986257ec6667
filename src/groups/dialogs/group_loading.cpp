/*
 * Brings named files into the dialogs of object groups and, for the selection toolbar, also into
 * force as the selection filter. The attribute framework calls the loaders with a dialog and a
 * file name, once diaObjectGroupRegisterAttributeFunctions has registered them. They look up the
 * file by the extension of the dialog's kind and send its path, or rules as text, to the dialog as
 * commands. Filters in an older format are either rewritten as a group file or turned into rule
 * text for the dialog.
 */
#include "groups/dialogs/group_loading.h"

#include "base/attributes/attribute_files.h"
#include "base/kit/callback.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/framework/dialog_manager.h"
#include "drawings/production/drawing_filters.h"
#include "fundora/log.h"
#include "groups/dialogs/object_group.h"
#include "groups/dialogs/saving_options.h"
#include "groups/object_group_dialog.h"
#include "groups/object_group_files.h"
#include "groups/object_group_kinds.h"
#include "groups/selection_filter.h"
#include "view/selection/filters/legacy_filters.h"
#include "view/selection/filters/view_filters.h"

namespace {

constexpr const char* toolbar = "diaSelectObjectGroupToolbar";

bool send(const char* dialog, const char* command) { return diaGetDialogManager() && diaGetDialogManager()->SendCommand(dialog, command); }

bool send(const char* dialog, const char* command, const std::string& value) {
    return diaGetDialogManager() && diaGetDialogManager()->SendCommandValue(dialog, command, value);
}

bool ConvertOldSelectionFilter(const char* name) {  // into a group of the same name
    dia_select_filter_dialog_t record{};
    if (!diaReadSelectFilterFile(name, &record)) return false;
    const ObjectGroupRules_t rows = sel_rules_from_select_record(record);
    // Without rules no file is written, so a filter that yields none leaves no empty group behind.
    return !rows.empty() && WriteObjectGroupFile(GetObjectGroupSavePath(name, ".SObjGrp"), rows);
}

int LoadSelectionFilterFile(const char* dialog, const char* name) {
    // No name means no file: the dialog then shows the rules of the selection filter in force.
    if (!*name) {
        if (dialog == std::string_view(toolbar)) SetSelectionToolbarFilter("");
        return send(diaSelectGroupDialog, "SetRuleTable", sel_copy_select_filter()->GetRowsAsText());
    }
    // Converts only if no group of that name exists, so an existing group file is not overwritten.
    if (FindObjectGroupFile(name, ".SObjGrp").empty()) ConvertOldSelectionFilter(name);
    // The toolbar applies the file first; if that fails, the dialog keeps its rules.
    if (dialog == std::string_view(toolbar) && !ApplySelectionFilterFile(name)) return 0;
    const bool isLoaded = LoadObjectGroupIntoDialog(diaSelectGroupDialog, name, ".SObjGrp");
    send(diaSelectGroupDialog, "SetFilterSavingCheckBoxes");
    return isLoaded;
}

int LoadGroupFile(const char* dialog, const char* name) {
    // Needs the name of a known kind, as the result is used without a check. The registration
    // below passes only such names.
    const diaObjectGroupProperties_ci& kind = *FindDialogKindByName(dialog);
    const bool isOfDrawings = kind.IsOfDrawings() || dialog == std::string_view(diaDrawingSelectionGroupDialog);
    bool isLoaded = false;
    // The contents decide which reader is used, since old and new files of drawings share an
    // extension.
    if (isOfDrawings && !IsObjectGroupFile(diaFindAttributeFile(kind.extension, name)))
        isLoaded = LoadOldFilterIntoDialog(dialog, name, kind.extension);
    else
        isLoaded = LoadObjectGroupIntoDialog(dialog, name, kind.extension);
    // Logged only for a missing file, not for one that was found but could not be read.
    if (!isLoaded && dialog == std::string_view(diaViewGroupDialog) && FindObjectGroupFile(name, kind.extension).empty())
        logPrintf(1, "Error: Filter file not found: %s. Maybe your environment files are not found (QZDATADIR incorrect)?\n", name);
    send(dialog, "SetFilterSavingCheckBoxes");
    return isLoaded;
}

}  // namespace

void diaObjectGroupRegisterAttributeFunctions() {
    for (const diaObjectGroupProperties_ci& kind : diaObjectGroupKinds()) {
        diaRegisterDialogLoadFunction(kind.dialog, LoadGroupFile);
        diaRegisterDialogSaveFunction(kind.dialog, SaveObjectGroupOfOwnKind);
    }
    for (const char* dialog : {diaSelectGroupDialog, toolbar}) diaRegisterDialogLoadFunction(dialog, LoadSelectionFilterFile);
}

bool SaveObjectGroupFile(const char* dialog, const std::string& name, const char* extension) {
    // The dialog must be open because the rules are taken from its table. It refuses to write
    // while their parentheses do not match.
    return diaFindObjectGroupDialog(dialog) && diaMaySaveAttributeSet(name.c_str()) &&
           send(dialog, "SaveAttributesToFile", GetObjectGroupSavePath(name, extension));
}

bool LoadObjectGroupIntoDialog(const char* dialog, const std::string& name, const char* extension) {
    const std::string path = FindObjectGroupFile(name, extension);
    // With the dialog closed there is nothing to fill, so the answer is whether the file exists.
    if (!diaFindObjectGroupDialog(dialog)) return !path.empty();
    if (send(dialog, "ReadFileDataToDialog", path)) return send(dialog, "RuleTableChanged");
    // The table still holds other rules than the file named; marked as changed, they do not pass
    // for that file's.
    send(dialog, "TableChanged");
    return false;
}

bool LoadOldFilterIntoDialog(const char* dialog, const std::string& name, const char* extension) {
    if (name.empty() || !diaFindObjectGroupDialog(dialog) || diaFindAttributeFile(extension, name.c_str()).empty()) return false;
    std::string rules;
    if (dialog == std::string_view(diaDrawingSelectionGroupDialog))
        rules = gratReadOldFilterText(SanitizeAttributeFileName(extension, name));
    else if (dia_select_filter_dialog_t record{}; diaReadDialogAttributeFile("gr_select_filter", &record, name.c_str(), extension))
        rules = sel_rules_to_text(sel_rules_from_select_record(record));
    return send(dialog, "SetRuleTable", rules) && send(dialog, "RuleTableChanged");
}

// The answer tells whether the dialog took the two commands, not whether the file was read.
bool ShowPresentationGroupFile(const char* name) {
    diaLoadAllAttributes(diaPresentationGroupDialog, name);
    return send(diaPresentationGroupDialog, "SetSaveLoadField", name) && send(diaPresentationGroupDialog, "RemoveLoad");
}

int diaLoadSelectedSelectObjectGroupCB(const char* frame) {
    const std::string name = GetSelectionToolbarFilter();
    if (!diaLoadAllAttributes(frame && std::string_view(frame) == "main_frame" ? toolbar : diaSelectGroupDialog, name.c_str())) return 0;
    send(diaSelectGroupDialog, "SetSaveLoadField", name);
    // Here the rules came from the filter in force, while the field now reads "standard". Marking
    // the table as changed keeps that name from being reported for them.
    if (name.empty()) send(diaSelectGroupDialog, "TableChanged");
    return 0;
}

DA_CALLBACK(diaLoadSelectedSelectObjectGroupCB);
