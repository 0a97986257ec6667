/*
 * Shows the saved snapshot of a drawing in a separate window, without opening the drawing. The
 * file is read into a list of pieces with a title and a paper size, which are painted in the
 * window's world and, on request, in the model's 3-D views too. The list is kept while it is on
 * display, because the same pieces are needed to take them out of the views again; removal
 * therefore comes before the list is replaced or emptied. The first piece is the watermark, or the
 * notice that there is no snapshot, and it stays out of the views.
 */
#include "drawings/editor/snapshot_preview.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <memory>
#include <numbers>
#include <string>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "drawings/editor/drawing_window.h"
#include "drawings/production/drawing_list_dialog.h"
#include "lineara/segments.h"
#include "lineara/worlds.h"
#include "os/input.h"
#include "plana/drawings.h"
#include "plana/kit_painter.h"
#include "plana/presentation_file.h"
#include "shell/settings/appl_frame_callbacks.h"
#include "view/dgl/presentation_world.h"
#include "view/world/current_world.h"

namespace {

constexpr char window[] = "PreviewWindow_UniqueName435345", world[] = "DrawingPreviewWorld_UniqueName234723";

// The default size is the sheet for the notice shown without a snapshot, whose lines and text are
// placed for 800 by 600.
struct Snapshot_s {
    std::string title;
    double width = 800, height = 600;
    std::vector<std::unique_ptr<grprPrimitive_c>> pieces;
};

std::string fontName() {
    const std::string font = optOptions_c::Get().GetString("QZ_DEFAULT_FONT");
    return font.empty() ? "Lucida Sans Unicode" : font;
}

std::unique_ptr<grprGraphicalSegment_ci> segment(int colour) {
    grprDrawState state;
    grprDrawState_Init(state);
    return std::make_unique<grprGraphicalSegment_ci>(1, uint8_t(colour), 1, 1, state);
}

std::string timeOf(const std::string& file) {
    std::error_code error;
    const auto written = std::filesystem::last_write_time(file, error);
    // The file clock may count from another starting point than the system clock, so the time is
    // converted before it becomes a time_t.
    const std::time_t when = std::chrono::system_clock::to_time_t(std::chrono::file_clock::to_sys(written));
    char text[64] = "";
    std::strftime(text, sizeof text, "%x %X", std::localtime(&when));
    return error ? std::string() : text;
}

// Across the sheet, so that nobody takes it for the drawing itself.
std::unique_ptr<grprPrimitive_c> watermark(const Snapshot_s& shown) {
    constexpr int colour = 254;
    // The colour is redefined for each snapshot as a grey near the background: dark at 0.15 when
    // the option for a black background is on, light at 0.9 otherwise.
    const double shade = optOptions_c::Get().GetBool("QZ_BLACK_DRAWING_BACKGROUND") ? 0.15 : 0.9;
    dxw_definecolor_rgb(colour, shade, shade, shade);
    auto text = segment(colour);
    // The text rises at 45 degrees from a third of the width and height. On an 800 by 600 sheet it
    // starts near (267, 200), with 120 and 40 as its sizes.
    text->Add(std::make_unique<grprTextPrimitive_ci>(diaGetLabelText("albl_Snapshot_"), fontName(),
                                                     Vector_c{shown.width / 3, shown.height / 3, 0}, std::numbers::pi / 4, shown.height / 5,
                                                     shown.width / 20, true));
    return text;
}

// Gives something to show in either case: the snapshot, or a crossed-out sheet with a hint on how
// to make one.
Snapshot_s load(const std::string& file) {
    Snapshot_s loaded;
    std::ifstream stream(file, std::ios::binary);
    grprBinarySerializer_c snapshot(stream);
    // The stream is tested after the header has been read, so a missing file and one too short for
    // its header both end at the notice, as does version 0.
    if (const grprBinaryHeader_s header = snapshot.DeserializeHeader(); stream && header.version) {
        loaded.width = header.width;
        loaded.height = header.height;
        loaded.title = header.GetDrawingName() + "   " + diaGetLabelText("albl_Snapshot_created_") + ' ' + timeOf(file);
        // The watermark goes in first, so that the drawing is painted over it and visitDrawing can
        // leave it out by its index.
        loaded.pieces.push_back(watermark(loaded));
        while (auto piece = snapshot.Deserialize()) loaded.pieces.push_back(std::move(piece));
        // A file with a header but no pieces leaves the watermark alone in the list; it counts as
        // no snapshot, and the size and title already set are reset.
        if (loaded.pieces.size() > 1) return loaded;
        loaded = {};
    }
    loaded.title = diaGetLabelText("albl_No_snapshot_available");
    auto missing = segment(154);
    missing->Add(std::make_unique<grprLineSegmentPrimitive_ci>(Vector_c{-10, -10, 0}, Vector_c{810, 610, 0}));
    missing->Add(std::make_unique<grprLineSegmentPrimitive_ci>(Vector_c{-10, 610, 0}, Vector_c{810, -10, 0}));
    const char* hint = diaGetLabelText("albl_To_create_a_snapshot_open_and_save_the_drawing_");
    constexpr double size = 25;
    const double length = drawings::Drawings_i::Get()->GetTextWidth(hint, drFont_c(drFont_s{fontName(), 153, size}));
    // The hint is centred by its measured width: a length of 500 starts at (800 - 500) / 2 = 150,
    // and one longer than the sheet starts at 0.
    missing->Add(
        std::make_unique<grprTextPrimitive_ci>(hint, fontName(), Vector_c{std::max((800 - length) / 2, 0.0), 325, 0}, 0, size, size));
    loaded.pieces.push_back(std::move(missing));
    return loaded;
}

std::string selectedFile() {  // empty unless one drawing is selected
    std::vector<int> drawings;
    gr_get_selected_drawings(drawings);
    return drawings.size() == 1 ? drawings::Drawings_i::Get()->GetSnapshotName(drawings.front()) : std::string();
}

bool isOpen() { return kit_daw_getworkareastate(window); }

Snapshot_s shown;        // in the window
bool isInViews = false;  // and the drawing itself in the 3-D views, at the size of its paper
constexpr int control = 17;

void visitDrawing(grprConstPrimitiveVisitor_c& visitor) {
    for (size_t i = 1; i < shown.pieces.size(); ++i) shown.pieces[i]->Accept(visitor);  // without the watermark
}

// With an empty list the loop does not run, so this can be called before anything has been shown.
void removeFromViews() { visitDrawing(lumoraPresentationWorld_c::Get().GetUnplotVisitor()); }

int forget(const char*) {  // its window, or the program's, is closed
    removeFromViews();
    shown = {};
    return 1;
}

void createWindow() {
    constexpr int place[] = {200, 200, 800, 600}, paper = 150;
    kit_daw_createworkarea(window, nullptr, place, world, "");
    kit_daw_displayworkarea(window, nullptr);  // makes the world
    dxw_setworldbackground(kit_daw_getworldpointer(world), paper);
    for (const char* frame : {"main_frame", window}) {
        // The window can be closed and created again, so the callback is removed before it is
        // added, to keep it from being registered twice.
        applRemoveFrameCallback(frame, forget);
        applAddFrameCallback(frame, forget);
    }
}

void show(Snapshot_s snapshot) {
    removeFromViews();
    shown = std::move(snapshot);
    // The world that was current is set again after painting. The pointer is tested first, since a
    // string cannot be made from null.
    const std::string before = kit_daw_getcurrentworld() ? kit_daw_getcurrentworld() : "";
    kit_daf_setframetitle(window, shown.title.c_str());
    kit_daw_setcurrentworld(world);
    ziv_w_dsegworld();
    for (const auto& piece : shown.pieces) grprPaint(*piece);
    gr_fit_sheet_to_window(window, shown.width, shown.height);
    ziv_w_flush();
    if (!before.empty()) kit_daw_setcurrentworld(before.c_str());
    // The part below is for the 3-D views; it switches the current world for the drawing and then
    // puts the former one back.
    if (!isInViews) return;
    const int current = wrld_get_current_world();
    constexpr int firstView = 1;  // of the model: into the drawing editor's world nothing is drawn
    wrld_set_current_world(firstView);
    visitDrawing(lumoraPresentationWorld_c::Get().GetDrawVisitor());
    wrld_set_current_world(current);
}

int grdrShowPreviewDrawingCB() {
    const std::string file = selectedFile();
    if (file.empty()) return 0;
    // Must be set before the snapshot is shown, as show reads it. The choice holds until the
    // command is used again, so snapshots that follow the selection appear in the views as well.
    isInViews = os::GetKeyState(control);
    gr_show_drawing_snapshot(file);
    return 0;
}

}  // namespace

DA_CALLBACK(grdrShowPreviewDrawingCB);

void gr_show_drawing_snapshot(const std::string& file) {
    if (!isOpen()) createWindow();
    show(load(file));
}

void gr_drawing_snapshot_show_selected() {
    // The preview follows the selection only while its window is open; with none or several
    // drawings selected, the last snapshot stays.
    if (!isOpen()) return;
    if (const std::string file = selectedFile(); !file.empty()) show(load(file));
}
