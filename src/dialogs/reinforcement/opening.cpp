// The ways to the reinforcement dialogs: from menus and commands, from an object, and from their own fields.

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "corpa/records/rebar.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/value_formats.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/rebar_dialogs.h"
#include "dialogs/object/user_attributes.h"
#include "fundora/log.h"

namespace {

struct Dialog_s {
    int type;
    const char *name, *definition;
};
// Types 6, 7 and 8 share the mesh dialog. A type that is not listed, such as 2, has no dialog, and
// dialogOf then returns null.
constexpr Dialog_s dialogs[] = {
    {0, "single_rebar", "rebar_attrib"},    {1, "rebar_group", "rebar_attrib"},    {3, "rebar_strand_pattern", "rebar_strand_pattern_attr"},
    {4, "rebar_curve", "rebar_attrib"},     {5, "rebar_circle", "rebar_attrib"},   {6, "rebar_mesh", "rebar_mesh_attrib"},
    {7, "rebar_mesh", "rebar_mesh_attrib"}, {8, "rebar_mesh", "rebar_mesh_attrib"}};

const Dialog_s* dialogOf(int type) {
    const auto found = std::ranges::find(dialogs, type, &Dialog_s::type);
    return found == std::end(dialogs) ? nullptr : found;
}

// A null value chooses the command without a value, which reaches a different handler of the
// dialog. Without a manager or a dialog name nothing is sent.
bool send(const char* dialog, const char* command, const char* value = nullptr) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !dialog) return false;
    return value ? manager->SendCommandValue(dialog, command, value) : manager->SendCommand(dialog, command);
}

// The toggle is handled only after the dialog has accepted the command; a mesh dialog that can't
// read its fields answers false, and the field is left alone.
int diaCreationMethodChangedCB(const char* dialog, const char* field, const char* toggle) {
    return send(dialog, "CREATION_METHOD_CHANGED") ? diaEnableOnCB(dialog, field, toggle) : 0;
}

int diaRebarMeshFormCB(const char* dialog, const char* field, const char* toggle) {
    return send(dialog, "MESH_FORM_CHANGED") ? diaEnableOnCB(dialog, field, toggle) : 0;
}

int diaRebarGroupTypeChangedCB(const char* dialog) {
    send(dialog, "REBAR_GROUP_TYPE_CHANGED");
    return 0;
}

// Here the field is enabled first, and the command follows whatever came of that.
int diaFromPlaneOffsetChangedCB(const char* dialog, const char* field, const char* toggle) {
    diaEnableOnCB(dialog, field, toggle);
    send(dialog, "FROM_PLANE_OFFSET_CHANGED", toggle);
    return 0;
}

// Without an end there is no telling which hook changed, so nothing is sent.
int diaRebarHookChangedCB(const char* dialog, const char*, const char* end) {
    end&& send(dialog, "HOOK_CHANGED", end);
    return 0;
}

int diaSelectSizeGradeAndRadiusBCB(const char* dialog) {
    send(dialog, "SELECT_SIZE_GRADE_AND_RADIUS");
    return 0;
}

const void* diaInputHookAngleFormatCB(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    constexpr int toValue = 2;
    constexpr double most = 270;
    // Static because its address is returned; the next call overwrites it, so the caller has to
    // use the value before that.
    static double angle;
    const void* const answer = diaFormatQuantity<5>(dialog, field, type, value, typeName);
    if (type != toValue || !answer) return answer;
    // Limited only on the way from text to value: a typed 300 becomes 270 and -300 becomes -270.
    angle = std::clamp(*static_cast<const double*>(answer), -most, most);
    return &angle;
}

const void* diaInputStrandForceFormatCB(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    constexpr int toText = 1, toValue = 2, force = 100;
    constexpr double newtons = 1000;  // in a kilonewton, as strands keep it
    static double converted;
    // The formatter works in newtons and the record in kilonewtons, so 150 goes in as 150000 here,
    // and a typed value is divided by the same 1000 on its way back.
    if (type == toText && value) {
        converted = *static_cast<const double*>(value) * newtons;
        value = &converted;
    }
    const void* const answer = diaFormatQuantity<force>(dialog, field, type, value, typeName);
    if (type != toValue || !answer) return answer;
    converted = *static_cast<const double*>(answer) / newtons;
    return &converted;
}

int diaRebarLoadAttrCB(const char* dialog) {
    dia_load_attr_value_cb(dialog);
    const diaCurrentDialogScope_c scope{dialog};
    // Read before the command, because the dialog may show its record anew and with it an older
    // set name; the name is put back at the end.
    const std::string set = diaFieldText("get_menu");
    if (!send(dialog, "VALUES_LOADED")) return 0;
    return diaShowAttributeSetName(dialog, set.c_str());  // the record names the set that was shown when its file was saved
}

}  // namespace

DA_CALLBACK(diaCreationMethodChangedCB);
DA_CALLBACK(diaRebarMeshFormCB);
DA_CALLBACK(diaRebarGroupTypeChangedCB);
DA_CALLBACK(diaFromPlaneOffsetChangedCB);
DA_CALLBACK(diaRebarHookChangedCB);
DA_CALLBACK(diaSelectSizeGradeAndRadiusBCB);
DA_CALLBACK(diaInputHookAngleFormatCB);
DA_CALLBACK(diaInputStrandForceFormatCB);
DA_CALLBACK(diaRebarLoadAttrCB);
// Loading works by the dialog name it is given, so the strand pattern dialog shares the function
// under a name of its own.
DA_CALLBACK_AS(diaStrandPatternLoadAttrCB, diaRebarLoadAttrCB);

bool diaDisplayRebarDialog(int type) {
    const Dialog_s* const wanted = dialogOf(type);
    if (!wanted) {
        logPrintf(1, "Illegal rebar type %i, dialog can not been displayed\n", type);
        return false;
    }
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager) return false;
    // The scope lives as long as this if statement, so ShowDialog runs after it has ended. If no
    // rebar object could be selected, the dialog opens without this transfer.
    if (const diaObjectDialogScope_c scope{"rebar"}; scope && od_select_rebar_object(wanted->name))
        od_applied_attr_to_dial_attr(1, od_current_object_dialog());
    return manager->ShowDialog(wanted->name, wanted->definition);
}

// Opens the dialog that fits a rebar of the model and has it read that rebar. Ids up to 10,
// records that can't be read and kinds without a dialog give 0.
int dia_set_dialog_from_rebar(int id, const char* mode) {
    db_rebar_s rebar;
    if (id <= 10 || !models().ReadObjectRecord(id, DB_REBAR, rebar)) return 0;
    // This mode loads values for the object dialog and opens nothing, hence it returns before the
    // kind of the rebar matters.
    if (mode && std::string_view(mode) == "object_attr") {
        od_load_dialog_values("", "rebar");
        return 0;
    }
    const Dialog_s* const dialog = dialogOf(rebar.kind);
    if (!dialog || !diaDisplayRebarDialog(rebar.kind)) return 0;
    // The manager is there, as the dialog could not have been displayed without it. The address is
    // that of a local parameter, valid just during this call, so the receiver must not keep it.
    return diaGetDialogManager()->SendCommandData(dialog->name, "COMMAND_GET", &id);
}
