/*
 * Loads and saves named sets of dialog values. The work goes by the dialog's row in the table or,
 * without a row, through a function registered for that dialog. For a row, a hook may take over
 * the whole job; otherwise the record file, the fields and the ".more" file follow one another,
 * with further hooks between them, and the listeners get the result at the end. Many steps change
 * the kit's current dialog or the current object dialog, which all callers share, so scopes put
 * them back and some steps select their dialog anew.
 */
#include "dialogs/attributes/attribute_sets.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "base/attributes/attribute_files.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/touched_fields.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "corpa/model/model.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/attributes/more_files.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/current_dialog_object.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/records.h"
#include "dialogs/object/object_dialogs.h"
#include "dialogs/views/grid_dialogs.h"
#include "dialogs/views/view_openers.h"
#include "dialogs/views/view_settings.h"
#include "fundora/log.h"
#include "groups/object_group_dialog.h"
#include "os/text.h"
#include "shell/settings/attribute_set_hooks.h"

namespace {

using Functions_t = std::map<std::string, diaAttributeSetFunction_t>;

Functions_t loadFunctions, saveFunctions;
// A listener registered twice stands here twice: it is called twice for one event and has to be
// unregistered twice.
std::vector<diaLoadAllCallback_t> loadListeners;
std::vector<diaSaveAllCallback_t> saveListeners;

// Uses find and not the index operator, which would add a null entry that
// diaLoadAttributeSetIntoDialogs would later call.
diaAttributeSetFunction_t functionOf(const Functions_t& functions, const char* dialog) {
    const auto found = functions.find(dialog);
    return found == functions.end() ? nullptr : found->second;
}

int reportUnknown(const char* dialog) {
    logPrintf(1, "Unknown dialog '%s'\n", dialog);
    return 0;
}

template <class Listener>
bool removeFirst(std::vector<Listener>& listeners, Listener listener) {
    const auto found = std::ranges::find(listeners, listener);
    if (found == listeners.end()) return false;
    listeners.erase(found);
    return true;
}

class CurrentDialogsScope_c {  // the kit's current dialog and the current object dialog are so again at its end
public:
    explicit CurrentDialogsScope_c(const char* dialog = nullptr) : kitDialog(dialog) {}
    // This body runs before the members end, so the object dialog is put back first and the kit's
    // dialog after it.
    ~CurrentDialogsScope_c() {
        if (object) od_make_object_current(object);
    }
    explicit operator bool() const { return bool(kitDialog); }

private:
    diaCurrentDialogScope_c kitDialog;
    od_object_s* object = od_get_current_object_ptr(od_current_object_dialog());
};

// --- The user-defined attributes of an object dialog, in a file beside that of its record

std::string moreFileOf(const dia_attr_dialog_t& row, const char* set) {  // empty: the set has none
    // The ending is extended, not replaced: "prt" becomes "prt.more". A name that is empty or
    // begins with a blank counts as no name.
    return *set && *set != ' ' ? SanitizeAttributeFileName(std::string(row.extension) + ".more", set) : "";
}

// Fills one layer per call, so a caller that wants two layers reads the file twice. False means
// that the file could not be opened and the layer is untouched.
bool diaReadMoreFile(const std::string& file, const std::string& kitDialog, od_layer_e layer) {
    ToolFile_c* stream = OpenAttributeFileByName(file, "r");
    if (!stream) return false;
    od_read_attribute_file(stream, 1, kitDialog.c_str(), layer);
    CloseAttributeFile(stream, file, "r");
    return true;
}

}  // namespace

void diaLoadMoreFile(const dia_attr_dialog_t& row, const char* set) {
    const CurrentDialogsScope_c scope;
    const std::string file = moreFileOf(row, set);
    // The selection makes this object dialog the current one, on which the od_ calls below work.
    // Without an object dialog or a set name nothing has been changed yet.
    if (!od_select_object_dialog_by_kit_dialog_name(row.dialog, row.extension) || file.empty()) return;
    const std::string kitDialog = od_current_kit_dialog();
    if (od_object_s* object = od_current_object()) od_take_defined_values(*object);  // for what this set has no value for, or no file
    if (const diaCurrentDialogScope_c isOpen{kitDialog.c_str()}) od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog());
    // For a dialog that is not displayed the && skips this read, and the file reaches only the
    // applied layer. So isChosen is true only for a displayed dialog whose set has a ".more" file.
    const bool isChosen = diaIsDialogDisplayed(row.dialog) && diaReadMoreFile(file, kitDialog, OD_DIALOG_LAYER);
    diaReadMoreFile(file, kitDialog, OD_APPLIED_LAYER);
    // Defaults that come with a model are for new objects. A chosen set gives Modify what it has, and empties nothing.
    od_set_toggles_to_applied_and_dial_attr(1, isChosen);
    // Has to follow the setting of the toggles, which it overrides. The test looks at the dialog
    // layer alone, but an unset value turns the toggle off in both layers.
    for (od_attribute_s* attribute : od_attributes(1))
        if (od_is_unset(attribute->dialog.Get(attribute->Kind()))) attribute->dialog.toggle = attribute->applied.toggle = 0;
    // Switches without a scope of its own, because the one at the top of the function puts the
    // earlier dialog back.
    if (diaSetCurrentDialog(kitDialog.c_str())) od_set_row_toggle_fields(1, isChosen, od_current_object_dialog());
}

bool diaSaveMoreFile(const dia_attr_dialog_t& row, const char* set) {
    const CurrentDialogsScope_c scope;
    if (!od_select_object_dialog_by_kit_dialog_name(row.dialog, row.extension)) return true;
    const std::string file = moreFileOf(row, set);
    // The dialog has attributes to save but no name to save them under, so this is a failure,
    // unlike the case above.
    if (file.empty()) return false;
    ToolFile_c* stream = OpenAttributeFile(file, "w");
    if (stream) od_write_attribute_file(stream, 1, od_current_kit_dialog().c_str());
    // When closing reports a failure the user decides, and the answer to go on makes the save
    // count as done.
    return CloseAttributeFile(stream, file, "w") || diaAskContinueAfterFailedSave();
}

// --- Dialogs of the table

namespace {

// Reads the record only and fills no field, so it also serves diaCreateStandardGridAndView. The
// hook runs just after a successful read, before the caller uses the new values.
bool readRecord(const dia_attr_dialog_t& row, const char* set) {
    if (!row.Record() || !diaReadDialogAttributeFile(row.record, row.Record(), set, row.extension)) return false;
    diaAfterRecordRead(row);
    return true;
}

int loadSet(const dia_attr_dialog_t& row, const char* set) {
    // What counts is whether the hook gives a value: even a 0 in it ends the load here, and none
    // of the steps below run.
    if (const auto own = diaLoadSetOfOwnKind(row, set)) return *own;
    if (!readRecord(row, set)) return 0;
    // If the dialog can't be made current, its fields are left out, but the record is loaded and
    // the result is still 1.
    if (const diaCurrentDialogScope_c scope{row.dialog}) {
        kit_dad_setfieldvalues();
        diaAfterFieldsLoaded(row);
    }
    diaLoadMoreFile(row, set);
    diaAfterSetLoaded(row, set);
    return 1;
}

int saveSet(const dia_attr_dialog_t& row, const char* set) {
    if (const auto own = diaSaveSetOfOwnKind(row, set)) return *own;
    if (!row.Record()) return 0;
    diaBeforeRecordSaved(row);
    // Each file is written only when the one before it succeeded. A failure at the ".more" file
    // gives 0 although the record's file has already been written.
    return diaWriteDialogAttributeFile(row.record, row.Record(), set, row.extension) && diaSaveBesideRecord(row, set) &&
           diaSaveMoreFile(row, set);
}

// Gives an empty name when the field can't be read, since diaFieldGetString then leaves the text
// alone.
std::string setNameIn(const char* field) {
    std::string name;
    diaFieldGetString(field, name);
    return name;
}

}  // namespace

int diaLoadAllAttributes(const char* dialog, const char* set) {
    if (!dialog || !set) return 0;
    const dia_attr_dialog_t* row = diaFindAttributeDialogEntry(dialog);
    const diaAttributeSetFunction_t load = functionOf(loadFunctions, dialog);
    // A row goes before a registered function. An unknown dialog is logged and gives 0, which the
    // listeners below still hear of.
    const int result = row ? loadSet(*row, set) : load ? load(dialog, set) : reportUnknown(dialog);
    if (result) {
        diaSendCommandToDialog(dialog, "COMMAND_LOAD", set);
        diaShowAttributeSetName(dialog, set);
    }
    diaRunLoadAllCallbacks(dialog, set, result);
    return result;
}

// Case doesn't matter, and only the beginning counts: "Standard_2" takes the privilege,
// "my_standard" doesn't. For other names the model is not asked.
bool diaMaySaveAttributeSet(const char* set) {
    constexpr int operations = 901, granted = 4;
    return !os::ToLower(set).starts_with("standard") || model::Model_i::Get()->GetPrivilege(operations, "SaveStandard") == granted;
}

int diaSaveAllAttributes(const char* dialog, const char* set, bool isSaveAs) {
    // A refused name, like an unknown dialog below, returns before the listeners are called; they
    // hear only of saves that were tried.
    if (!dialog || !set || !diaMaySaveAttributeSet(set)) return 0;
    const dia_attr_dialog_t* row = diaFindAttributeDialogEntry(dialog);
    const diaAttributeSetFunction_t save = functionOf(saveFunctions, dialog);
    if (!row && !save) return reportUnknown(dialog);
    const int result = row ? saveSet(*row, set) : save(dialog, set);
    diaRunSaveAllCallbacks(dialog, set, result, isSaveAs);
    return result;
}

int diaSaveDialogAttributeSet(const char* dialog, const char* set) { return diaSaveAllAttributes(dialog, set, false); }

// A dialog may have just one of the two fields; setting one is enough for true.
bool diaShowAttributeSetName(const char* dialog, const char* set) {
    const diaCurrentDialogScope_c scope{dialog};
    bool isShown = false;
    for (const char* field : {"get_menu", "saveas_file"})
        if (scope && kit_dad_existfield(field)) isShown |= diaSetFieldValue(field, set);
    return isShown;
}

bool diaLoadAttributeSetIntoDialogs(const char* set, bool onlyObjectDialogs) {
    // Needed because the loop below selects one object dialog after another.
    const CurrentDialogsScope_c scope;
    bool isLoaded = false;
    // The |= evaluates its right side each time, so the loop goes on loading after the first
    // success.
    for (const dia_attr_dialog_t& row : diaAttributeDialogs())
        if (!onlyObjectDialogs || od_select_object_dialog_by_kit_dialog_name(row.dialog, nullptr))
            isLoaded |= diaLoadAllAttributes(row.dialog, set) != 0;
    for (const auto& [dialog, load] : loadFunctions) load(dialog.c_str(), set);
    return isLoaded;
}

bool diaLoadAttributeSetIntoAllDialogs(const char* set) { return diaLoadAttributeSetIntoDialogs(set, false); }
bool diaLoadAttributeSetIntoObjectDialogs(const char* set) { return diaLoadAttributeSetIntoDialogs(set, true); }

int diaCreateStandardGridAndView() {
    // Both dialogs must have a row in the table, as the found entry is used directly. A missing
    // grid set only leaves out the grid; the result depends on the view alone.
    if (readRecord(*diaFindAttributeDialogEntry("dia_grid_dialog"), "standard")) diaCreateGridFromDialog();
    if (!readRecord(*diaFindAttributeDialogEntry("dia_view_dialog"), "standard")) return 0;
    diaSyncViewSettingsAfterLoad();
    dia_create_view_create_cb();
    return 1;
}

// --- Buttons

int dia_load_attr_value_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const dia_attr_dialog_t* row = diaFindAttributeDialogEntry(dialog);
    if (!scope || (!row && !functionOf(loadFunctions, dialog))) return 0;
    const std::string set = setNameIn("get_menu");
    const bool isLoaded = diaLoadAllAttributes(dialog, set.c_str());
    // The hint is for an empty name or one of blanks only, in which the search finds no other
    // character. A proper name that fails to load gets no message here.
    if (!isLoaded && set.find_first_not_of(' ') == set.npos) msgShowInfo("info", "choose_values_to_load");
    // The load may have run hooks and listeners that changed the current dialog, so it is selected
    // again before its fields are filled.
    if (diaSetCurrentDialog(dialog)) {
        kit_dad_setfieldvalues();
        diaNoteShownObject(0);
    }
    // Repeated here because diaLoadAllAttributes shows the name only after a success, and the
    // fields have just been filled again.
    diaShowAttributeSetName(dialog, set.c_str());
    if (row) diaAfterLoadButton(*row);
    return 0;
}

int dia_save_attr_cb(const char* dialog, const char*, const char* command) {
    const CurrentDialogsScope_c scope{dialog};
    if (!scope) return 0;
    // The values typed by the user must be taken over before anything is written, as saving works
    // from the stored values and not from the fields.
    kit_dad_getfieldvalues();
    const dia_attr_dialog_t* row = diaFindAttributeDialogEntry(dialog);
    // The condition also selects the object dialog, which the next call relies on. A dialog that
    // has both an object dialog and a row takes this branch and skips the hook.
    if (od_select_object_dialog_by_kit_dialog_name(dialog, nullptr))
        od_dial_attr_to_applied_attr(1, od_current_object_dialog());
    else if (row)
        diaAfterFieldsRead(*row);
    if (!row && !functionOf(saveFunctions, dialog)) return reportUnknown(dialog);

    const bool isSaveAs = command && std::string_view(command) == "save_as";
    // The steps above may have left another dialog current, and the name must come from a field of
    // this one.
    diaSetCurrentDialog(dialog);
    const std::string set = setNameIn(isSaveAs ? "saveas_file" : "get_menu");
    if (!diaIsSetNamed(set)) return 0;
    // diaSaveAllAttributes makes the same check but returns 0 silently; asking first allows a
    // message.
    if (!diaMaySaveAttributeSet(set.c_str())) {
        msgShowWarningDialog("insufficient_privileges_for_numbering_settings", "dialog_err", "insufficient_privileges");
        return 0;
    }
    diaSaveAllAttributes(dialog, set.c_str(), isSaveAs);
    if (!row || !diaSetCurrentDialog(dialog)) return 0;
    diaRefillSetMenu(*row);
    // Cutting at the last dot removes only the ending: "a.b.prt" gives "a.b". Without a dot the
    // whole name stays.
    const std::string file = SanitizeAttributeFileName(row->extension, set);  // the menu has the name that the file got
    diaSetFieldValue("get_menu", file.substr(0, file.rfind('.')).c_str());
    return 0;
}

DA_CALLBACK(dia_load_attr_value_cb);
DA_CALLBACK_AS(dia_load_attr_cb, dia_load_attr_value_cb);
DA_CALLBACK(dia_save_attr_cb);

// --- Listeners, and dialogs outside the table

int diaRegisterLoadAllCallback(diaLoadAllCallback_t listener) {
    if (!listener) return 0;
    loadListeners.push_back(listener);
    return 1;
}
int diaRegisterSaveAllCallback(diaSaveAllCallback_t listener) {
    if (!listener) return 0;
    saveListeners.push_back(listener);
    return 1;
}
bool diaUnregisterLoadAllCallback(diaLoadAllCallback_t listener) { return removeFirst(loadListeners, listener); }
bool diaUnregisterSaveAllCallback(diaSaveAllCallback_t listener) { return removeFirst(saveListeners, listener); }

// Works through a copy, since an addition to the vector during the loop could invalidate its
// iterators. A listener added meanwhile is first called at the next event, and one removed
// meanwhile is still called in this one.
bool diaRunLoadAllCallbacks(const char* dialog, const char* set, int result) {
    const std::vector listeners = loadListeners;  // one of them may register another
    for (const auto listener : listeners) listener(dialog, set, result);
    return !listeners.empty();
}

bool diaRunSaveAllCallbacks(const char* dialog, const char* set, int result, bool isSaveAs) {
    const std::vector listeners = saveListeners;
    for (const auto listener : listeners) listener(dialog, set, result, isSaveAs);
    return !listeners.empty();
}

// The map copies the name, so the caller's text needn't last. Null functions are refused, which
// lets the loop over all of them call each without a test.
int diaRegisterDialogLoadFunction(const char* dialog, diaAttributeSetFunction_t load) {
    if (!dialog || !load) return 0;
    loadFunctions[dialog] = load;
    return 1;
}

int diaRegisterDialogSaveFunction(const char* dialog, diaAttributeSetFunction_t save) {
    if (!dialog || !save) return 0;
    saveFunctions[dialog] = save;
    return 1;
}

int diaInitAttributeSetFunctions() {
    diaObjectGroupRegisterAttributeFunctions();
    return 0;
}
