#include "dialogs/views/copy_move_dialogs.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string_view>

#include "base/expressions/equation.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "base/undo_steps.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/views/grid_followers.h"
#include "dialogs/views/point_dialogs.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "model/copy_move/movement.h"
#include "model/copy_move/placement_checks.h"
#include "model/lifecycle/warnings.h"
#include "model/operations/copy_move.h"
#include "model/operations/whole_change.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"
#include "view/world/view_moves.h"

namespace {

// --- The records. A dialog that moves has the fields of the one that copies, but for the number of copies and the step between them.

struct dia_copy_dialog_t {
    char dx[256] = "0.0", dy[256] = "0.0", dz[256] = "0.0";  // millimetres, or "=" and an expression in the user's unit
    int32_t usesX = 1, usesY = 1, usesZ = 1;
    int32_t copies = 1;
};
struct dia_copy_mirror_dialog_t {
    double x0 = 0, y0 = 0, degrees = 0;
};
struct dia_copy_rotate_dialog_t {
    double x0 = 0, y0 = 0, z0 = 0, x1 = 0, y1 = 0, z1 = 0;
    double degrees = 180, dz = 0;
    int32_t isAroundLine = 0;  // else around the vertical through the first point
    int32_t copies = 1;
};
using dia_move_dialog_t = dia_copy_dialog_t;
using dia_move_mirror_dialog_t = dia_copy_mirror_dialog_t;
using dia_move_rotate_dialog_t = dia_copy_rotate_dialog_t;

constexpr da_field_t linearFields[] = {DA_FIELD(dia_copy_dialog_t, "dx", dx),
                                       DA_FIELD(dia_copy_dialog_t, "dy", dy),
                                       DA_FIELD(dia_copy_dialog_t, "dz", dz),
                                       DA_FIELD(dia_copy_dialog_t, "copy_x_direction_enable", usesX),
                                       DA_FIELD(dia_copy_dialog_t, "copy_y_direction_enable", usesY),
                                       DA_FIELD(dia_copy_dialog_t, "copy_z_direction_enable", usesZ),
                                       DA_FIELD(dia_move_dialog_t, "move_x_direction_enable", usesX),
                                       DA_FIELD(dia_move_dialog_t, "move_y_direction_enable", usesY),
                                       DA_FIELD(dia_move_dialog_t, "move_z_direction_enable", usesZ),
                                       DA_FIELD(dia_copy_dialog_t, "no_of_copies", copies),
                                       {}};
constexpr da_field_t mirrorFields[] = {DA_FIELD(dia_copy_mirror_dialog_t, "x0", x0),
                                       DA_FIELD(dia_copy_mirror_dialog_t, "y0", y0),
                                       DA_FIELD(dia_copy_mirror_dialog_t, "angle", degrees),
                                       {}};
constexpr da_field_t rotateFields[] = {DA_FIELD(dia_copy_rotate_dialog_t, "x0", x0),
                                       DA_FIELD(dia_copy_rotate_dialog_t, "y0", y0),
                                       DA_FIELD(dia_copy_rotate_dialog_t, "z0", z0),
                                       DA_FIELD(dia_copy_rotate_dialog_t, "x1", x1),
                                       DA_FIELD(dia_copy_rotate_dialog_t, "y1", y1),
                                       DA_FIELD(dia_copy_rotate_dialog_t, "z1", z1),
                                       DA_FIELD(dia_copy_rotate_dialog_t, "rot_angle", degrees),
                                       DA_FIELD(dia_copy_rotate_dialog_t, "dz", dz),
                                       DA_FIELD(dia_copy_rotate_dialog_t, "rot_around", isAroundLine),
                                       DA_FIELD(dia_copy_rotate_dialog_t, "no_of_copies", copies),
                                       {}};
DA_RECORD(dia_copy_dialog_t);
DA_RECORD(dia_move_dialog_t);
DA_RECORD(dia_copy_mirror_dialog_t);
DA_RECORD(dia_move_mirror_dialog_t);
DA_RECORD(dia_copy_rotate_dialog_t);
DA_RECORD(dia_move_rotate_dialog_t);
DA_DIALOG(dia_copy, linearFields);
DA_DIALOG(dia_move, linearFields);
DA_DIALOG(dia_copy_mirror, mirrorFields);
DA_DIALOG(dia_move_mirror, mirrorFields);
DA_DIALOG(dia_copy_rotate, rotateFields);
DA_DIALOG(dia_move_rotate, rotateFields);

dia_copy_dialog_t linears[2];  // to copy, to move
dia_copy_mirror_dialog_t mirrors[2];
dia_copy_rotate_dialog_t rotations[2];

struct Dialog_s {
    const char *name, *definition, *caseName;
    cmdMovement_t::Kind_e kind;
    bool isMove;
    void* record;
};
constexpr Dialog_s dialogs[] = {
    {"Copy", "dia_copy", "COPY_CASE", cmdMovement_t::Translate, false, &linears[0]},
    {"Move", "dia_move", "MOVE_CASE", cmdMovement_t::Translate, true, &linears[1]},
    {"Copy/mirror", "dia_copy_mirror", "COPY_MIRROR", cmdMovement_t::Mirror, false, &mirrors[0]},
    {"Move/mirror", "dia_move_mirror", "MOVE_MIRROR", cmdMovement_t::Mirror, true, &mirrors[1]},
    {"Copy/rotate", "dia_copy_rotate", "COPY_ROTATE", cmdMovement_t::Rotate, false, &rotations[0]},
    {"Move/rotate", "dia_move_rotate", "MOVE_ROTATE", cmdMovement_t::Rotate, true, &rotations[1]},
};

const Dialog_s* find(const char* text, const char* Dialog_s::*key = &Dialog_s::name) {
    const auto found = std::ranges::find(dialogs, std::string_view(text ? text : ""), key);
    return found == std::end(dialogs) ? nullptr : found;
}

constexpr double radiansPerDegree = std::numbers::pi / 180;
constexpr Vector_c up{0, 0, 1};

// --- Showing, and what fills the fields

int enableSecondPoint() {
    int32_t isAroundLine = 0;
    diaGetFieldValue("rot_around", &isAroundLine);
    for (const char* field : {"x1", "y1", "z1"}) diaFieldSetAttribute0(field, isAroundLine);
    return 0;
}

int show(const char* name) {
    const Dialog_s& dialog = *find(name);
    if (const diaCurrentDialogScope_c displayed{name}) diaGetFieldValues();  // what was typed into it stays
    if (!diaShowKitDialog(name, dialog.definition, dialog.record)) return 0;
    kit_dad_setdefaultbutton((dialog.definition + std::string("_apply")).c_str());  // Enter does it; else it would only close
    if (dialog.kind == cmdMovement_t::Rotate) {
        kit_dao_setattributes(diaFindKitObject(diaFindDialogObject(name), "rot_around"), {{"PCALLBACK", da_bind<enableSecondPoint>}});
        enableSecondPoint();
    }
    return 1;
}

int toggleDirections(const std::string& prefix) {
    const bool wasOn = diaIsCheckBoxOn((prefix + "_x_direction_enable").c_str());
    for (const char* axis : {"_x", "_y", "_z"}) diaFieldSetInt(prefix + axis + "_direction_enable", !wasOn);
    diaGetFieldValues();
    return 0;
}

int dia_copy_all_values_cb() { return toggleDirections("copy"); }
int dia_move_all_values_cb() { return toggleDirections("move"); }

bool diaPickPositionsForCopyBCB() { return kit_das_startcommand("ail_copy_translate", nullptr) == FNK_ERROR_OK; }
bool diaPickPositionsForMoveBCB() { return kit_das_startcommand("ail_move_translate", nullptr) == FNK_ERROR_OK; }

int dia_clear_copy_dialog_fields_cb(const char* name) {
    const Dialog_s* dialog = find(name);
    const diaCurrentDialogScope_c displayed{name};
    if (!dialog || !displayed) return 0;
    if (dialog->kind == cmdMovement_t::Translate) linears[dialog->isMove] = {};
    if (dialog->kind == cmdMovement_t::Mirror) mirrors[dialog->isMove] = {};
    if (dialog->kind == cmdMovement_t::Rotate) rotations[dialog->isMove] = {};
    diaSetFieldValues();
    return dialog->kind == cmdMovement_t::Rotate ? enableSecondPoint() : 0;
}

// --- From the fields to the movement

double millimetresOfUnit() {
    constexpr int length = 10;  // quantity
    return units::GetConversionFactor(untGetUnitSettings(), length);
}

// In a formula plain numbers count in the user's unit, so what names its own has to come in that one, too: =imp(10,0,0,1)+2
class OffsetFunctions_c : public eqFunctionStore_ci {
public:
    bool CallFunction(toolTypedValue_c* result, const DString_c& name, int count, const toolTypedValue_c* arguments, int* code,
                      intptr_t userData) const override {
        const bool isDone = eqFunctionStore_ci::CallFunction(result, name, count, arguments, code, userData);
        const bool hasUnit = name.CompareNoCase("imp") == 0 || name.CompareNoCase("vwu") == 0 || name.CompareNoCase("valuewithunit") == 0;
        if (isDone && hasUnit) *result /= millimetresOfUnit();
        return isDone;
    }
};

double readOffset(const char* text) {  // not a number when the expression has an error: nothing is moved by a guess
    if (*text != '=') return tool_atof(text);
    static bool hasError;
    static OffsetFunctions_c functions;
    static eqConstantStore_ci constants;
    const auto tellError = [](int, const DString_c&) { hasError = true; };
    const auto knowNoName = [](toolTypedValue_c*, const DString_c&, intptr_t, int* code, DString_c*) {  // else it would count 0
        *code = EQ_ERROR_UNKNOWN_VARIABLE;
        return true;
    };
    const eqEquationInfo_ci info(+tellError, +knowNoName, &functions, &constants);
    hasError = false;
    toolTypedValue_c value;
    if (!eqParse(text + 1, &info)->Evaluate(&value) || hasError) return std::nan("");
    return value.AsDouble() * millimetresOfUnit();
}

Vector_c dia_copy_read_translation(const dia_copy_dialog_t& r) {
    return {r.usesX ? readOffset(r.dx) : 0, r.usesY ? readOffset(r.dy) : 0, r.usesZ ? readOffset(r.dz) : 0};
}

cmdMovement_t dia_copy_get_transformation(const Dialog_s& dialog) {
    cmdMovement_t movement{.kind = dialog.kind, .isMove = dialog.isMove};
    if (dialog.kind == cmdMovement_t::Translate) {
        movement.by = dia_copy_read_translation(linears[dialog.isMove]);
        movement.copies = linears[dialog.isMove].copies;
    } else if (dialog.kind == cmdMovement_t::Mirror) {
        const dia_copy_mirror_dialog_t& r = mirrors[dialog.isMove];
        movement.x = r.x0;
        movement.y = r.y0;
        movement.radians = r.degrees * radiansPerDegree;
    } else {
        const dia_copy_rotate_dialog_t& r = rotations[dialog.isMove];
        movement.axis[1] = {r.x0, r.y0, r.z0};
        movement.axis[0] = r.isAroundLine ? Vector_c{r.x1, r.y1, r.z1} : movement.axis[1] + up;
        movement.radians = r.degrees * radiansPerDegree;
        movement.rise = r.dz;
        movement.copies = r.copies;
    }
    return movement;
}

bool isInPlace(const cmdMovement_t& m) {
    return m.kind == cmdMovement_t::Translate && std::abs(m.by.x) < 0.001 && std::abs(m.by.y) < 0.001 && std::abs(m.by.z) < 0.001;
}

bool confirmViewMove() {
    return optOptions_c::Get().GetBool("QZ_MOVE_VIEW_WITHOUT_QUESTIONS") ||
           cmdAskWarning("albl_Confirm_view_move", diaGetLabelText("albl_View_move_question"), "albl__Yes", "albl__No") == 1;
}

cmdCopyMoveResult_t dia_copy_move_execute(const Dialog_s& dialog) {
    const cmdMovement_t movement = dia_copy_get_transformation(dialog);
    if (!movement.isMove) {
        if (movement.copies < 1) {
            msgShowInfo("info", "no_copies_asked_for");
            return {};
        }
        if (isInPlace(movement) && !dia_copy_confirm_zero_translation()) return {};
        return cmdCopyMoveSelected(cmdGetObjectsToCopy(), movement);
    }
    if (const int view = selt_count_selected(true) == 1 ? viewGetSelectedViewId() : 0)
        return {.isChanged = confirmViewMove() && wrld_move_view(view, movement.by), .isMove = true};
    if (isInPlace(movement)) {
        msgShowByMode("info", "no_way_to_move", msgPromptAndBell);
        return {};
    }
    drSelection_t selected = cmdGetObjectsToMove();
    if (movement.kind != cmdMovement_t::Translate) cmdReplacePartHandlesByPoints(selected);  // handles only know how to be shifted
    return cmdCopyMoveSelected(selected, movement);
}

bool dia_copy_move_apply(const char* name) {
    const Dialog_s* dialog = find(name);
    if (!qzAssert(dialog, "Unexpected dialog")) return false;
    if (selt_get_selected_ids().empty()) {
        if (selt_has_rows())
            msgShowByMode("info", "select_objects_of_the_model", msgPromptAndBell);
        else
            msgShowNumbered(msgSelectObjectsFirst, msgInfo);
        return false;
    }
    cmdCopyMoveResult_t result;
    const auto tellOfLines = dialog->isMove ? diaWatchSelectedLines() : [] {};
    const bool isKept = mopChangeWhole(dialog->isMove ? "albl_Moving_objects" : "albl_Copying_objects", [&] {
        result = dia_copy_move_execute(*dialog);
        drawings::Drawings_i::Get()->DispatchEvents();
        if (result.isChanged && result.hasRun) cmdCheckCopiedObjects(result.isMove ? CMD_MOVING : CMD_COPYING, result.objects);
        cmdCloseUndoStep();
    });
    if (isKept) tellOfLines();
    return isKept && result.isChanged;
}

}  // namespace

int diaShowCopyDialog() { return show("Copy"); }
int diaShowCopyMirrorDialog() { return show("Copy/mirror"); }
int diaShowCopyRotateDialog() { return show("Copy/rotate"); }
int diaShowMoveDialog() { return show("Move"); }
int diaShowMoveMirrorDialog() { return show("Move/mirror"); }
int diaShowMoveRotateDialog() { return show("Move/rotate"); }

[[maybe_unused]] static const bool areForgotten = diaForgetWithModel([] {
    for (const Dialog_s& dialog : dialogs)
        if (diaIsDialogDisplayed(dialog.name)) diaDeleteKitDialog(dialog.name);
    std::ranges::fill(linears, dia_copy_dialog_t{});
    std::ranges::fill(mirrors, dia_copy_mirror_dialog_t{});
    std::ranges::fill(rotations, dia_copy_rotate_dialog_t{});
});

int dia_copy_rotate_point_count(const char* caseName) {
    const Dialog_s* dialog = find(caseName, &Dialog_s::caseName);
    if (!dialog || dialog->kind != cmdMovement_t::Rotate) return 2;
    int32_t isAroundLine = 1;
    if (const diaCurrentDialogScope_c displayed{dialog->name}) diaGetFieldValue("rot_around", &isAroundLine);
    return isAroundLine ? 2 : 1;
}

void dia_set_copy_fields_from_points(const Vector_c& first, const Vector_c& second, const char* caseName) {
    const Dialog_s* dialog = find(caseName, &Dialog_s::caseName);
    const diaCurrentDialogScope_c displayed{dialog ? dialog->name : nullptr};
    if (!dialog || !displayed) return;
    const Vector_c by = second - first;
    if (dialog->kind == cmdMovement_t::Translate) {
        for (const auto& [axis, offset] : {std::pair('x', by.x), std::pair('y', by.y), std::pair('z', by.z)}) {
            diaFieldSetString(std::string("d") + axis, tool_ftoa_trimmed(1, 8, offset));
            if (offset != 0)
                diaFieldSetInt(std::string(dialog->isMove ? "move_" : "copy_") + axis + "_direction_enable", 1);  // as if typed
        }
    } else if (dialog->kind == cmdMovement_t::Mirror) {
        diaFieldSetDouble("angle", std::atan2(by.y, by.x) / radiansPerDegree);
        diaFieldSetDouble("x0", first.x);
        diaFieldSetDouble("y0", first.y);
    } else if (const Vector_c tip = dia_copy_rotate_point_count(caseName) == 2 ? second : first + up;
               geometry::Distance(first, tip) < 0.0001) {
        msgShowNumbered(msgNotCarriedOut, msgPromptAndBell);
    } else {
        diaSetPointFields({"x0", "y0", "z0"}, first);
        diaSetPointFields({"x1", "y1", "z1"}, tip);
    }
    diaGetFieldValues();
}

bool dia_copy_confirm_zero_translation() {
    return cmdAskWarning("albl_Vorsk_Girdex__Copy", diaGetLabelText("albl_copy_translate_confirm_text"), "albl__OK", "albl__Cancel") == 1;
}

DA_CALLBACK(dia_copy_all_values_cb);
DA_CALLBACK(dia_move_all_values_cb);
DA_CALLBACK(diaPickPositionsForCopyBCB);
DA_CALLBACK(diaPickPositionsForMoveBCB);
DA_CALLBACK(dia_clear_copy_dialog_fields_cb);
DA_CALLBACK_AS(dia_copy_dialog_apply_callback, dia_copy_move_apply);
DA_CALLBACK_AS(dia_copy_mirror_dialog_apply_cb, dia_copy_move_apply);
DA_CALLBACK_AS(dia_copy_rotate_dialog_apply_cb, dia_copy_move_apply);
