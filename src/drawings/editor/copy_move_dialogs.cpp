/*
 * Runs four dialogs that mirror or rotate the selected drawing objects, either moving or copying
 * them. Each has a row in dialogs, which ties its name, definition, mode and record together.
 * gr_move_copy_rotate_mirror writes picked points into the fields of an open dialog, and the
 * callbacks later read the fields back and pass them to the drawing library through apply. The row
 * also keeps the last picked origin, so that the rounding of the fields doesn't get into the
 * result.
 */
#include "drawings/editor/copy_move_dialogs.h"

#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/misc.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

struct gr_mirror_dialog_t {
    double x0 = 0, y0 = 0, angle = 0;
};
struct dia_gr_move_rotate_dialog_t {
    double x0 = 0, y0 = 0, angle = 0;
};
struct dia_gr_copy_rotate_dialog_t {
    double x0 = 0, y0 = 0, angle = 0;
    int32_t no_of_copies = 1;
};
DA_RECORD(gr_mirror_dialog_t);
DA_RECORD(dia_gr_move_rotate_dialog_t);
DA_RECORD(dia_gr_copy_rotate_dialog_t);

constexpr da_field_t mirrorFields[] = {
    DA_FIELD(gr_mirror_dialog_t, "x0", x0), DA_FIELD(gr_mirror_dialog_t, "y0", y0), DA_FIELD(gr_mirror_dialog_t, "angle", angle), {}};
constexpr da_field_t moveRotateFields[] = {DA_FIELD(dia_gr_move_rotate_dialog_t, "x0", x0),
                                           DA_FIELD(dia_gr_move_rotate_dialog_t, "y0", y0),
                                           DA_FIELD(dia_gr_move_rotate_dialog_t, "angle", angle),
                                           {}};
constexpr da_field_t copyRotateFields[] = {DA_FIELD(dia_gr_copy_rotate_dialog_t, "x0", x0),
                                           DA_FIELD(dia_gr_copy_rotate_dialog_t, "y0", y0),
                                           DA_FIELD(dia_gr_copy_rotate_dialog_t, "angle", angle),
                                           DA_FIELD(dia_gr_copy_rotate_dialog_t, "no_of_copies", no_of_copies),
                                           {}};
DA_DIALOG(gr_move_mirror, mirrorFields);
DA_DIALOG(gr_copy_mirror, mirrorFields);
DA_DIALOG(gr_move_rotate, moveRotateFields);
DA_DIALOG(gr_copy_rotate, copyRotateFields);

gr_mirror_dialog_t moveMirror, copyMirror;
dia_gr_move_rotate_dialog_t moveRotate;
dia_gr_copy_rotate_dialog_t copyRotate;

enum Mode_e { MOVE = 1, COPY = 2 };
struct Dialog_s {
    const char *name, *definition, *mode;
    Mode_e how;
    void* record;
    Vector_c origin, shown;  // as picked last, and as the fields show it, rounded
};
Dialog_s dialogs[] = {{"grMoveMirror", "gr_move_mirror", "MOVE_MIRROR", MOVE, &moveMirror, {}, {}},
                      {"grCopyMirror", "gr_copy_mirror", "COPY_MIRROR", COPY, &copyMirror, {}, {}},
                      {"grMoveRotate", "gr_move_rotate", "MOVE_ROTATE", MOVE, &moveRotate, {}, {}},
                      {"grCopyRotate", "gr_copy_rotate", "COPY_ROTATE", COPY, &copyRotate, {}, {}}};

// The member pointer chooses the column to compare, so one search serves both dialog names and
// modes. A null text finds nothing.
Dialog_s* find(const char* text, const char* Dialog_s::*by) {
    for (Dialog_s& dialog : dialogs)
        if (text && std::string_view(text) == dialog.*by) return &dialog;
    return nullptr;
}

double number(const char* field) {
    double value = 0;
    diaGetFieldValue(field, &value);
    return value;
}

Vector_c shownOrigin() { return {number("x0"), number("y0"), 0}; }

// Decides for x and y separately whether the field still shows what the last pick put there. If
// 1234.5678 was picked and is shown as 1234.57, an untouched field gives 1234.5678, while a typed
// 1200 is taken as it is. Exact comparison works because both numbers were read from the field in
// the same way.
Vector_c origin(const Dialog_s& dialog) {
    const Vector_c now = shownOrigin();
    return {now.x == dialog.shown.x ? dialog.origin.x : now.x, now.y == dialog.shown.y ? dialog.origin.y : now.y, 0};
}

template <class Change>
int apply(const char* name, const Change& change) {
    const Dialog_s* dialog = find(name, &Dialog_s::name);
    // The scope must stand before origin and number are called, as they read the fields of the
    // current dialog.
    const diaCurrentDialogScope_c scope{name};
    if (!dialog || !scope) return 0;
    const grseHighlightPause_c pause;
    const bool isDone = change(*dialog, origin(*dialog), number("angle"));
    plana().Update();
    // Only a move that the library reports as not done gets the message; a copy just returns 0.
    if (!isDone && dialog->how == MOVE) msgShowInfo("info", "dimensions_stay_at_parts");
    return isDone;
}

int grCopyOrMoveMirrorCB(const char* name) {
    return apply(name, [](const Dialog_s& dialog, const Vector_c& origin, double angle) {
        return plana().MirrorSelected(dialog.how, origin, angle);
    });
}

int grCopyOrMoveRotateCB(const char* name) {
    return apply(name, [](const Dialog_s& dialog, const Vector_c& origin, double angle) {
        // The move dialog has no field for copies, so the number stays 1 there.
        int32_t copies = 1;
        if (dialog.how == COPY) diaGetFieldValue("no_of_copies", &copies);
        return plana().RotateSelected(dialog.how, origin, angle, copies);
    });
}

// The stored pick is left alone: a cleared 0 differs from the coordinate shown after the pick, so
// origin takes the 0 as typed.
int grClearCopyMoveDialogFieldsCB(const char* name) {
    const diaCurrentDialogScope_c scope{name};
    if (!name) return 0;
    const double zero = 0;
    const int32_t one = 1;
    for (const char* field : {"x0", "y0", "angle"}) diaSetFieldValue(field, &zero);
    if (std::string_view(name) == "grCopyRotate") diaSetFieldValue("no_of_copies", &one);
    diaGetFieldValues();
    return 1;
}

}  // namespace

DA_CALLBACK(grCopyOrMoveMirrorCB);
DA_CALLBACK(grCopyOrMoveRotateCB);
DA_CALLBACK(grClearCopyMoveDialogFieldsCB);

int grDisplayCopyMoveDialog(const char* name) {
    const Dialog_s* dialog = find(name, &Dialog_s::name);
    return dialog && diaShowKitDialog(dialog->name, dialog->definition, dialog->record);
}

int gr_move_copy_rotate_mirror(const Vector_c& point, int view, const Vector_c* second, int secondView, const char* mode) {
    Dialog_s* dialog = find(mode, &Dialog_s::mode);
    const diaCurrentDialogScope_c scope{dialog ? dialog->name : nullptr};
    if (!dialog || !scope) return 0;
    constexpr int sheet = 10;
    // Points are brought to the sheet first, because the two may come from different views and are
    // subtracted from each other below.
    const auto onSheet = [](Vector_c p, int from) {
        if (from != sheet) plana().ConvertPoint(from, sheet, p);
        return p;
    };
    dialog->origin = onSheet(point, view);
    diaSetFieldValue("x0", &dialog->origin.x);
    diaSetFieldValue("y0", &dialog->origin.y);
    // Has to be read back after both fields are set, since it records the pick as the fields show
    // it.
    dialog->shown = shownOrigin();
    if (!second) return 1;
    constexpr double shortest = 1;
    const Vector_c along = onSheet(*second, secondView) - dialog->origin;
    const double angle = tool_vector_angle(along, 1);
    // A second point too close to the first gives no dependable direction. Points at (0, 0) and
    // (0, 1) are exactly 1 apart, which isn't more than the limit, so the angle field keeps its
    // value.
    if (geometry::Length(along) > shortest) diaSetFieldValue("angle", &angle);
    return 1;
}
