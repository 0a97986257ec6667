/*
 * Answers the buttons of object dialogs. A callback receives the name of a kit dialog, makes the
 * dialog object behind it current, mostly through withObjectOf, and then chooses the work by the
 * name of the object dialog, the sub-dialog number and the object's flags. Get copies values from
 * the first suitable selected object into the fields; Modify goes the other way, first reading the
 * fields and then changing the selected objects. OK and Apply take the values without touching the
 * selection, and the sub-dialogs for bolts and welds share the same get and modify paths.
 */
#include "dialogs/object/engine/buttons.h"

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/tool_fields.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "components/master/component_numbers.h"
#include "corpa/records/types.h"
#include "dialogs/frame/help.h"
#include "dialogs/frame/help_viewer.h"
#include "dialogs/model/plan_dialogs.h"
#include "dialogs/object/assembly_dialogs.h"
#include "dialogs/object/connections/component_dialogs.h"
#include "dialogs/object/connections/component_sets.h"
#include "dialogs/object/connections/connection_dialog.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/engine/kit_dialogs.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/engine/object_files.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/object/user_attribute_values.h"
#include "dialogs/object/user_attributes.h"
#include "geometry/current_system.h"
#include "model/operations/whole_change.h"
#include "view/selection/selection_table.h"

namespace {

// Runs an action with the dialog object of a kit dialog as the current one. 0
template <class Action>
int withObjectOf(const char* dialog, Action action) {
    // Declared before the class is selected, so its destructor runs after the action is over. If
    // no class belongs to the dialog, the action is skipped and the answer is still 0, so callers
    // can't tell the difference.
    const diaObjectDialogScope_c restoring(nullptr);
    if (od_select_class_of_kit_dialog(dialog)) action(*od_current_object());
    return 0;
}

// Works on whichever object dialog is current, so callers select theirs first.
void closeWithCatalogs() {
    od_close_profile_selection();
    od_close_material_selection();
    od_close_object_kit_dialogs();
}

// The first toggle decides for the whole sub-dialog, so mixed ticks become equal: on, off, on
// turns to all off, and the next click turns all on.
void flipToggles(int subDialog) { od_set_row_toggle_fields(subDialog, !od_first_toggle_value(subDialog), od_current_object_dialog()); }

// Names must match exactly. get and modify test some of these names earlier, for special
// treatment, so the order of their branches matters.
bool isOfPartsOrKin(std::string_view name) {
    constexpr std::string_view names[] = {
        "part",           "beam",          "beamortho",   "column",        "twinprofile",     "contourplate",
        "foldedplate",    "rebar",         "pad_footing", "strip_footing", "concrete_column", "concrete_beam",
        "concrete_panel", "concrete_slab", "item",        "concrete_item", "reference",       "reference_part",
        "surfacing",      "grid",          "grid_plane",  "chamfer",       "pour_break",      "rebar_splice"};
    return std::ranges::count(names, name);
}

// Hands the first selected object of each selection type, also inside a component, to the reader, until that answers true.
template <class Reader>
void readFirstSelected(std::initializer_list<int> types, Reader read) {
    // The order of the types outweighs the order of selection: with {SEL_PART, SEL_SURFACE} a part
    // is read even if a surface was selected before it. When the reader refuses, the search goes
    // on with the next type, not with the next object of the same type.
    for (const int wanted : types) {
        int id = 0, sub = 0, type = 0;
        // Tested before each fetch, so the loop stops on the match and id and sub still belong to
        // it.
        bool isFound = false;
        const int cursor = selt_open_select_cursor();
        while (!isFound && selt_fetch_row(cursor, &id, &sub, &type)) isFound = type == wanted || type == wanted + 100;
        // Closed before the reader runs, so no cursor is left open when the reader returns early
        // or uses the selection itself.
        sel_close_cursor(cursor);
        if (isFound && read(id, sub)) return;
    }
}

void get(const od_object_s& object, const char* dialog) {
    const std::string& name = object.objectDialog->name;
    const int subDialog = od_sub_dialog_of_kit_dialog(dialog);
    const auto readAttributes = [&](int id, int sub) {
        const int type = get_object_type_by_name(name);
        // A plane inside a component is read by the id of the sub-object; everything else is read
        // by the id of the selected object. The result goes back to readFirstSelected, so a
        // refusal lets the next type have its turn.
        return uda_read_object_into_dialog(type == DB_PLANE && sub ? models().GetSubObject(id, sub) : id, 1, type);
    };
    if (name == "joint")
        return readFirstSelected({SEL_JOINT}, [=](int id, int) {
            dia_set_dialog_from_joint(id, subDialog);
            return true;
        });
    // Must come before the general macro branch: a listed macro takes its values from the selected
    // plan, and without a plan nothing happens.
    if (name == "macro" && (object.flags & OD_LISTED_MACRO)) {
        if (const int plan = diaPlanGetSelectedPlan()) diaPlanShowProperties(plan);
        return;
    }
    if (name == "macro")
        return readFirstSelected({SEL_MACRO}, [=](int id, int) {
            dia_set_dialog_from_macro(id, subDialog);
            return true;
        });
    if (od_is_assembly_dialog_name(name))
        return readFirstSelected({SEL_ASSEMBLY}, [&](int id, int) {
            od_get_assembly_values(id, name);
            return true;
        });
    if (name == "pour_object")
        return readFirstSelected({SEL_POUR}, [](int id, int) { return id > 10 && dia_set_pour_dialog_from_object(id); });
    // Has to stand before isOfPartsOrKin, which knows this name too but would search other types.
    if (name == "rebar_splice") return readFirstSelected({SEL_SPLICE}, readAttributes);
    if (isOfPartsOrKin(name))
        return readFirstSelected({SEL_PART, SEL_SURFACE, SEL_COMPONENT, SEL_REBAR, SEL_REFERENCE, SEL_GRID, SEL_GRID_PLANE, SEL_POUR_BREAK,
                                  SEL_PLANE, SEL_POUR_PART},
                                 readAttributes);
    if (name == "bolt" || name == "welding") return readFirstSelected({name == "bolt" ? SEL_BOLTS : SEL_WELD}, readAttributes);
    if (name == "project") return uda_read_project_into_dialog();
    if (od_is_drawing_dialog_name(name)) return uda_refresh_from_selection(get_object_type_by_name(name));
    if (od_is_drawing_plugin_dialog(name)) return grDrawingPluginDialogGet(dialog);
    // Whatever no branch above has claimed is treated as a plugin dialog.
    readFirstSelected({SEL_JOINT, SEL_MACRO, SEL_GRID_INSIDE}, [=](int id, int) {
        dia_get_plugin_dialog(dialog, id);
        return true;
    });
}

void modify(const od_object_s& object, const char* dialog, int subDialog) {
    const std::string& name = object.objectDialog->name;
    if (name == "joint") return void(dia_modify_joints(subDialog));
    // Only the main fields of a listed macro go to the plan; its other sub-dialogs fall through to
    // the next line like those of any macro.
    if (name == "macro" && subDialog == 1 && (object.flags & OD_LISTED_MACRO)) return void(dia_modify_plan_macro(1));
    if (name == "macro") return void(dia_modify_macros(subDialog));
    if (name == "part" || name == "bolt" || name == "welding") return void(ModifySelectedObjects(subDialog));
    // From here on only the main dialog can change anything. The names above are those whose bolt
    // or weld dialogs have a Modify of their own, and they pass the sub-dialog number on.
    if (subDialog != 1) return;
    if (isOfPartsOrKin(name)) return void(ModifySelectedObjects(1));
    if (od_is_assembly_dialog_name(name)) return void(od_modify_selected_assemblies(1));
    if (name == "project") return void(uda_modify_project_class1());
    if (od_is_drawing_dialog_name(name)) return uda_modify_selected_drawings();
    if (name == "pour_object") return void(dia_modify_pour_objects());
    od_is_drawing_plugin_dialog(name) ? grDrawingPluginDialogModify(dialog) : void(dia_modify_plugin_dialog(dialog));
}

bool modifySelected(const od_object_s& object, const char* dialog, int subDialog) {  // true: others keep what the user hasn't changed
    // Has to come first, since modify works with the values that are read from the fields here.
    od_find_class_and_apply(subDialog, od_current_object_dialog());                  // with its ticks
    const bool isOfProject = object.objectDialog->name == "project";                 // whatever is selected
    // Made before the change and kept alive until after it, because its state is the answer. A
    // project passes an empty list, so the selected objects play no part in it.
    const od_without_untouched_c othersKeepTheirs(isOfProject ? Ids_t() : models().MapSelection(selt_get_selected_ids()));
    modify(object, dialog, subDialog);
    return bool(othersKeepTheirs);
}

void noteGiven(const char* dialog, bool areOthersKept) {
    diaNoteTakenFields(dialog);
    if (areOthersKept) diaTellOfUntouched();
}

// Reads the main fields first, so the file gets what is on the screen even if Apply was never
// pressed.
int save(const char* dialog, bool isSaveAs) {
    return withObjectOf(dialog, [=](const od_object_s&) {
        od_read_sub_dialog_fields(dialog, 1);  // new objects take them after OK or Apply only
        od_save_attributes_common(dialog, isSaveAs);
    });
}

void showHelp(const od_object_s& object, const char* dialog) {
    const std::string& name = object.objectDialog->name;
    const int number = object.number, shown = models().GetComponentNumber(number);
    const auto jump = [](const char* book, const std::string& topic, int count) {
        diaWinHelpJump(book, (topic + '_' + std::to_string(count)).c_str(), "help");
    };
    const auto ofDialog = [=] { diaShowHelpTopic("help", "", diaGetHelpUrl(dialog, "").c_str(), dialog, "", ""); };
    // A topic of the object's own comes before all rules by number, including the one
    // od_build_object_kit_dialog fills in for pour dialogs.
    if (!object.helpText.empty()) return ofDialog();
    if (name == "joint") {
        constexpr const char* topics[] = {"joint", "detail", "user_joint", "user_detail"};
        // Kinds 1 and 2 are found in the book "joint", 3 and 4 in "usrjoint": kind 2 with number
        // 14 opens "detail_14". Any other kind opens nothing.
        if (const int kind = jntmGetComponentKind(number); kind >= 1 && kind <= 4)
            jump(kind <= 2 ? "joint" : "usrjoint", topics[kind - 1], jntmGetComponentNumberInKind(number));
        return;
    }
    // These numbers have fixed topics and must be caught before the general rules below, which
    // would build a topic from the number.
    if (number == 1000005 || number == 1000008 || number == 1000012) return void(diaWinHelpJump("bramix", "File_interface", "model"));
    if (number == 1000004 || number == 1000007 || number == 1000011) return void(diaWinHelpJump("bramix", "File", "export"));
    // A macro with number 1000023 leads to "macro_23" here.
    if (shown > 1000000) return jump("joint", name, number - 1000000);
    object.flags& OD_PLUGIN_DIALOG ? ofDialog() : jump("usrjoint", name, shown);
}

}  // namespace

// --- The main dialog

int od_main_ok_cb(const char* dialog, const char*, int isForced) {
    // The values are taken before isForced is looked at, so a forced OK still tries to take them
    // and then closes whatever the result.
    if (od_select_object_dialog_for_dialog(dialog) && (od_take_dialog_values(dialog) || isForced)) closeWithCatalogs();
    return 0;
}

int od_main_apply_cb(const char* dialog, const char*, int isForced) {
    if (!dialog) return 0;
    const bool isTaken = od_take_dialog_values(dialog);
    // The message is meant for dialogs that show attributes of parts, and only after their values
    // were accepted.
    if (isTaken && std::ranges::count(uda_dialogs_of_object_type(DB_PART), od_get_object_dialog_name(dialog)))
        msgShowInfo("info", "own_attributes_taken");
    // 1 tells the caller that the values were refused; isForced turns that into 0.
    return !isTaken && !isForced;
}

int od_main_cancel_cb(const char* dialog) {
    if (od_select_object_dialog_for_dialog(dialog)) closeWithCatalogs();
    return 0;
}

int od_main_on_off_cb(const char* dialog) {
    return withObjectOf(dialog, [](const od_object_s&) { flipToggles(1); });
}

int od_get_cb(const char* dialog) {
    return withObjectOf(dialog, [=](const od_object_s& object) { get(object, dialog); });
}

int od_modify_cb(const char* dialog, const char*, const char* command) {
    // The identity transformation makes global coordinates current until the callback returns,
    // whatever system was set before.
    const geometry::SystemScope global{geoTransformation_t()};
    const diaModifyRuns_c runs(dialog);
    // Lives outside the change, because it is filled inside and needed after it.
    bool areOthersKept = false;
    const bool isDone = mopChangeWhole({}, [&] {
        withObjectOf(dialog, [&](const od_object_s& object) {
            areOthersKept = modifySelected(object, dialog, 1);
            // command may be null, and a string_view must not be made from null, hence the test
            // before the comparison. Closing comes after the modification, which still needs the
            // dialog.
            if (command && command == std::string_view("CLOSE") && od_select_object_dialog_for_dialog(dialog))
                od_close_object_kit_dialogs();
        });
        models().CommitChanges();
    });
    // Fields are noted, and the user told, only after the whole change has succeeded.
    if (isDone) noteGiven(dialog, areOthersKept);
    return 0;
}

int od_component_help_cb(const char* dialog) {
    return withObjectOf(dialog, [=](const od_object_s& object) { showHelp(object, dialog); });
}

int od_save_attribute_file_cb(const char* dialog) { return save(dialog, false); }
int od_save_attribute_file_as_cb(const char* dialog) { return save(dialog, true); }

int od_load_attribute_file_cb(const char* dialog) {
    return withObjectOf(dialog, [=](const od_object_s&) {
        od_component_get_menu_selected(dialog);
        // The fields now show a file and no longer a model object, so the shown object is reset to
        // 0.
        od_note_shown_object(0);
    });
}

// --- The dialogs of its bolts and welds

int od_sub_dialog_apply_cb(const char* dialog) {
    return withObjectOf(dialog, [=](const od_object_s&) { od_read_sub_dialog_fields(dialog, od_sub_dialog_of_kit_dialog(dialog)); });
}

int od_sub_dialog_ok_cb(const char* dialog) {
    // The fields must be read first, as the cancel callback deletes the kit dialog that holds
    // them.
    od_sub_dialog_apply_cb(dialog);
    return od_sub_dialog_cancel_cb(dialog);
}

int od_sub_dialog_cancel_cb(const char* dialog) {
    diaDeleteKitDialog(dialog);
    return 0;
}

int od_sub_dialog_get_cb(const char* dialog) {
    od_get_cb(dialog);
    // Makes this sub-dialog the current one again after od_get_cb has filled it.
    diaSetCurrentDialog(dialog);
    return 0;
}

int od_sub_dialog_on_off_cb(const char* dialog) {
    return withObjectOf(dialog, [=](const od_object_s&) { flipToggles(od_sub_dialog_of_kit_dialog(dialog)); });
}

// The name of the kit dialog tells whether bolts or welds are meant; modify passes that number on.
// The commit follows once withObjectOf has returned.
int od_sub_dialog_modify_cb(const char* dialog) {
    withObjectOf(
        dialog, [=](const od_object_s& object) { noteGiven(dialog, modifySelected(object, dialog, od_sub_dialog_of_kit_dialog(dialog))); });
    models().CommitChanges();
    return 0;
}

DA_CALLBACK_AS(help_CB, od_component_help_cb);  // the name by which descriptions ask for it
