// Files about drawings, for developers: what a drawing shows, compared with what it showed before, and what its tables hold.

#include <algorithm>
#include <filesystem>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "drawings/editor/background_drawing.h"
#include "drawings/editor/drawing_commands.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/editor/test_commands.h"
#include "drawings/output/plot_file_names.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "lineara/presenter.h"
#include "lineara/worlds.h"
#include "pixela/raster.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"

namespace {

namespace fs = std::filesystem;

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

void tell(const std::string& text) { kit_daf_setstatusbartext("main_frame", "status_text_1", text.c_str()); }

// Empty when the drawing's entry can't be read or no name can be made from its key; callers take
// an empty name as a reason to skip the drawing or use a substitute.
std::string plotName(int drawing, bool withFolder) {
    db_drawing_c_tag entry;
    std::string file;
    return plana().ReadDrawingEntry(drawing, entry) && gr_plot_file_name_cb(drawing, entry.key, file, withFolder) ? file : std::string();
}

// The prefix goes directly in front of the plot name: with "TestReference" and a drawing named A1
// the result is PlotFiles/TestReferenceA1.xmlgr05, a path relative to the current folder.
std::string testFile(const std::string& prefix) {  // of the open drawing; empty: there is none
    const int drawing = plana().gr_get_drawing_visibility() ? plana().GetActiveDrawingId() : 0;
    const std::string name = drawing ? plotName(drawing, false) : std::string();
    return name.empty() ? name : "PlotFiles/" + prefix + name + ".xmlgr05";
}

// Reports
// -------------------------------------------------------------------------------------------------------------------------------------------

bool writeRowCounts(const std::string& file) {
    std::string text = "\n\nDrawing db table row counts:\n\n";
    bool isAny = false;
    // Both ends are included, which makes 72 table types. A negative count leaves the type out,
    // whereas an empty table is listed with 0. When no type gives a count, no file is written.
    for (int type = 254; type <= 325; ++type)
        if (const int count = plana().GetRowCount(type); count >= 0) {
            text += tools::FormatText("%30s    Count:%5d\n", plana().GetTableName(type).c_str(), count);
            isAny = true;
        }
    return isAny && tools::SaveFile(file, text + '\n');
}

bool writeInsertionPoints(const std::string& file) {
    std::string text = "\n\nDrawing object insertion points :\n\n";
    for (const int id : plana().GetObjectIds(0)) {
        const auto object = plana().GetObjectById(id);
        // Objects of other classes, and placeable ones that give no position, are left out. Unlike
        // the row counts, the file is written even when no object remains.
        const auto* placed = dynamic_cast<const grclaPlaceable_c*>(object.get());
        Vector_c at;
        if (!placed || !placed->GetPosition(at)) continue;
        const std::string label = tools::FormatText("ID:  %d Type:  %d:", id, object->GetType());
        text += tools::FormatText("%30s    X:%8.1f  Y:%8.1f \n", label.c_str(), at.x, at.y);
    }
    return tools::SaveFile(file, text + '\n');
}

// The background drawing stays open until the end of the if statement, so write can ask plana()
// for the contents of that drawing. Drawings that don't open or have no plot name are skipped, and
// the answer is 1 all the same.
template <class Write>
int forAllDrawings(const Write& write) {
    for (const int drawing : plana().GetAllDrawingIds())
        if (const grBackgroundDrawing_c open(drawing); open)
            if (const std::string name = plotName(drawing, true); !name.empty()) write(name);
    return 1;
}

}  // namespace

// A name that is given is used as it is and the entry is not read; only an empty one is replaced
// by the key from the database. On failure file is left empty.
bool gr_plot_file_name_cb(int drawing, const std::string& name, std::string& file, bool withFolder) {
    db_drawing_c_tag entry;
    if (name.empty() && !plana().ReadDrawingEntry(drawing, entry)) {
        file.clear();
        return false;
    }
    file = plotfile_make_name(drawing, name.empty() ? entry.key : name, "", false, false, withFolder);
    return !file.empty();
}

int grcmdTestSaveTestData(const char* prefix) {
    const std::string file = testFile(prefix);
    if (file.empty()) return 1;
    std::error_code ignored;
    // The error is ignored because a folder that is really missing shows up as a failed write in
    // the next step.
    fs::create_directories(fs::path(file).parent_path(), ignored);
    tell(plana().WritePresentationData(file) ? "Test Data file created." : "Could not create Test Data file.");
    return 1;
}

// Compares the files that grcmdTestSaveTestData writes when it is given the prefixes TestReference
// and TestComparison. The contents must be equal to the last character; the message names both
// files but doesn't show where they differ.
int grcmdTestCompareTestData() {
    const std::string reference = testFile("TestReference"), comparison = testFile("TestComparison");
    // Checking one is enough: both names are built from the same open drawing, so they are empty
    // together.
    if (reference.empty()) {
        tell("Could not find Test Data files!");
        return 1;
    }
    const auto before = tools::LoadFile(reference), now = tools::LoadFile(comparison);
    if (!before || !now) {
        tell("Both Test Data files not found!");
        return 1;
    }
    tell(*before == *now ? "No diffs found between Test Data files." : "The Test Data files differ: " + reference + ", " + comparison);
    return 1;
}

// Each drawing gets three files next to each other that differ only in their ending, with the
// folder of its plot file.
int grcmdTestGenerateAllReports() {
    return forAllDrawings([](const std::string& name) {
        writeRowCounts(name + ".gr01");
        writeInsertionPoints(name + ".gr03");
        plana().WritePresentationData(name + ".xmlgr05");
    });
}

int grcmdTestWriteRowCountFiles() {
    return forAllDrawings([](const std::string& name) { writeRowCounts(name + ".gr01"); });
}

// Works on every drawing that can be opened and saves each one together with the model. Drawings
// that are refused, for example locked ones, are passed over and don't appear in the counts.
int grcmdTestDeleteAllMarks() {
    int deleted = 0, left = 0;
    for (const int drawing : plana().GetAllDrawingIds()) {
        if (!gr_open_drawing(drawing, true)) continue;
        for (const int id : plana().GetObjectIds(GR_O_MARK)) {
            const auto object = plana().GetObjectById(id);
            auto* mark = dynamic_cast<grclaMark_c*>(object.get());
            // The conditional picks the counter to raise: deleted only when the mark agrees to be
            // prepared and is then really deleted, left in all other cases.
            if (mark) ++(mark->PrepareDelete() && plana().DeleteObjectById(id) ? deleted : left);
        }
        plana().Update();
        // Must happen before the next round, because opening the next drawing closes this one with
        // "no" and drops what isn't saved.
        gr_save_open_drawing();
    }
    gr_close_drawing_editor();
    tell(tools::FormatText("DeleteAllMarks: %d deleted marks, %d marks that were not deleted.", deleted, left));
    return 1;
}

int grcmdTestTakeScreenshot() {  // the whole sheet, 1000 pixels along its longer side
    double width = 0, height = 0;
    const auto sheet = plana().GetSheet();
    if (!sheet || !sheet->GetSize(width, height)) return 0;
    // A sheet of 841 by 594 gives a scale of about 1.189 and a window of 1000 by 706 pixels;
    // adding 0.5 below rounds to the nearest pixel instead of cutting off.
    const double scale = 1000 / std::max(width, height);
    dxkwindow_s* window = dxw_createwindow(kit_daw_getworldpointer(plana().GetDrawingWorldName().c_str()), "rip");
    if (!window) return 0;
    dxw_setwindowsize(window, int(width * scale + 0.5), int(height * scale + 0.5));
    dxw_setwindowarea(window, 0, 0, width, height);
    ras_image_s* picture = lineara::Picture(window);
    // The window is needed only until the picture is taken, and going before the check means it is
    // also released when there is no picture. The picture itself is destroyed after writing,
    // whatever the result.
    dxw_deletewindow(window);
    if (!picture) return 0;
    const std::string folder = tool_create_full_filename(db_get_project_directory_name(), "snapshots");
    tool_mkdir(folder);
    constexpr int png = 25;
    // The file is named after the drawing alone, so a further snapshot of the same drawing goes to
    // the same path.
    const std::string name = plotName(plana().GetActiveDrawingId(), false);
    const std::string file = tool_create_full_filename(folder, (name.empty() ? "drawing" : name) + ".png");
    const bool isWritten = ras_write(picture, file.c_str(), png) == 0;
    ras_destroy(picture);
    isWritten ? msgShowInfoText("info", "snapshot_taken", file) : msgShowInfo("info", "snapshot_not_taken");
    return isWritten;
}
