/*
 * Holds the settings for the frames, fold marks and layers of drawings, and hands the frames to
 * the drawing library. The two records are shared: callers get pointers to them, and the dialog is
 * displayed with the same record of frames. On OK that record goes through framesOf to the
 * library, which may refuse it; the standard frames go through framesOf too, but come from a file
 * and leave the shared record alone.
 */
#include "dialogs/options/drawing_frames.h"

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/framework/da_dialogs.h"
#include "plana/drawings.h"

namespace {

constexpr char dialog[] = "dia_drframe_dialog";
dia_drframe_dialog_t frames;
dia_layer_dialog_t layers;

// Both tables below come from this one list, so a member added here reaches the dialog and the
// files together.
#define FRAME_FIELDS(F)                                                                                                           \
    F(drframe1_en), F(drframe2_en), F(fold_en), F(x1), F(y1), F(x2), F(y2), F(pen), F(x1_2), F(y1_2), F(x2_2), F(y2_2), F(pen_2), \
        F(fold_width), F(fold_height), F(fold_pen)
#define IN_DIALOG(member) DA_FIELD(dia_drframe_dialog_t, #member, member)
#define IN_FILE(member) GR_FIELD(dia_drframe_dialog_t, member)
constexpr da_field_t dialogFields[] = {FRAME_FIELDS(IN_DIALOG), {}};
constexpr gr_resource_field_t frameFields[] = {FRAME_FIELDS(IN_FILE)};

using L = dia_layer_dialog_t;
constexpr gr_resource_field_t layerFields[] = {GR_FIELD(L, layer_enable),     GR_FIELD(L, layer_view), GR_FIELD(L, layer_sheet),
                                               GR_FIELD(L, layer_text),       GR_FIELD(L, layer_dim),  GR_FIELD(L, layer_part_vis),
                                               GR_FIELD(L, layer_part_unvis), GR_FIELD(L, layer_mark), GR_FIELD(L, layer_line),
                                               GR_FIELD(L, layer_cut),        GR_FIELD(L, layer_grid), GR_FIELD(L, layer_weld)};

// Index 0 and 1 are the two frames, 2 is the fold marks, whose width and height travel as x1 and
// y1: a fold_width of 210 becomes x1[2] = 210. For x2 and y2 the fold marks have no value.
drFrames_s framesOf(const dia_drframe_dialog_t& f) {
    return {.enable = {f.drframe1_en, f.drframe2_en, f.fold_en},
            .x1 = {f.x1, f.x1_2, f.fold_width},
            .y1 = {f.y1, f.y1_2, f.fold_height},
            .x2 = {f.x2, f.x2_2},
            .y2 = {f.y2, f.y2_2},
            .pen = {f.pen, f.pen_2, f.fold_pen}};
}

int dia_display_drframe_dialog() {
    diaDisplayKitDialog(dialog, dialog, &frames);
    FillAttributeFileOptionMenu("get_menu", ".fms");
    return 1;
}

// The result is 0 even when the library refused the frames; the user learns of that from the
// message.
int dia_drframe_ok_cb() {
    if (!diaApplyDrawingFrames()) msgShowByMode("info", "frames_need_drawing", msgPromptAndBell);
    return 0;
}

}  // namespace

dia_drframe_dialog_t* diaGetDrawingFrameRecord() { return &frames; }
gr_resource_t diaDrawingFrameLayout() { return {"dia_drframe_dialog_t", frameFields}; }
dia_layer_dialog_t* diaGetLayerRecord() { return &layers; }
gr_resource_t diaLayerLayout() { return {"dia_layer_dialog_t", layerFields}; }

// The library is updated only after it has taken the frames.
bool diaApplyDrawingFrames() {
    drawings::Drawings_i& library = *drawings::Drawings_i::Get();
    const bool isDone = library.SetDrawingFrames(framesOf(frames));
    if (isDone) library.Update();
    return isDone;
}

bool diaGetStandardDrawingFrames(drFrames_s& standard) {
    // A record of its own keeps the dialog's settings as they are, and standard is not touched
    // when reading fails.
    dia_drframe_dialog_t saved;
    if (!diaReadDialogAttributeFile("dia_drframe", &saved, "standard", ".fms")) return false;
    standard = framesOf(saved);
    return true;
}

DA_RECORD(dia_drframe_dialog_t);
DA_DIALOG(dia_drframe_dialog, dialogFields);
DA_CALLBACK(dia_display_drframe_dialog);
DA_CALLBACK(dia_drframe_ok_cb);
