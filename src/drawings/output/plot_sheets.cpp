/*
 * Plots one drawing, as a single sheet or as a grid of sheets when multisheet output is on.
 * plot_drawing_sheets passes its sheet loop to plotWithOpenDrawing, which makes the drawing
 * current, hides the view frames, sets up line clipping and then runs the loop. Guard objects
 * bring the frames back and remove the clip callback on every way out. The plot date is noted only
 * when the whole loop has succeeded.
 */
#include "drawings/output/plot_sheets.h"

#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "drawings/output/drawing_writer.h"
#include "drawings/output/former_prints.h"
#include "drawings/output/plot_file_names.h"
#include "drawings/output/printing.h"
#include "drawings/production/drawing_notes.h"
#include "fundora/cancel.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "lineara/output.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

int plot_lineclip_cb(double* x0, double* y0, double* x1, double* y1, dxksegment_s* segment) {
    return plana().ClipLine(x0, y0, x1, y1, segment);
}

class FramesHidden_c {  // frames of views help in the editor and belong on no paper
public:
    FramesHidden_c() { Show(false); }
    ~FramesHidden_c() { Show(true); }
    FramesHidden_c(const FramesHidden_c&) = delete;
    FramesHidden_c& operator=(const FramesHidden_c&) = delete;

private:
    void Show(bool on) const {
        if (arePlotted) return;
        plana().ShowViewFrames(on);
        plana().DispatchEvents();
    }
    // Read once, before the constructor body runs, so that the destructor shows the frames exactly
    // when the constructor has hidden them, even if the option changes in between.
    const bool arePlotted = optOptions_c::Get().GetBool("QZ_PLOT_VIEW_FRAMES");
};

class LinesClipped_c {
public:
    explicit LinesClipped_c(bool isOn) {
        if (isOn) plana().PrepareLineClip();
        plana().SetLineClip(!isOn);
        ziv_out_setuserlineclip(isOn ? plot_lineclip_cb : nullptr);
    }
    ~LinesClipped_c() { ziv_out_setuserlineclip(nullptr); }
    LinesClipped_c(const LinesClipped_c&) = delete;
    LinesClipped_c& operator=(const LinesClipped_c&) = delete;
};

}  // namespace

bool plotWithOpenDrawing(int drawing, bool clipsLines, const std::function<bool()>& work) {
    const auto run = [&] {
        grNoteMissingLayout();
        const LinesClipped_c clip(clipsLines);
        return work();
    };
    const FramesHidden_c frames;
    // A drawing that is already active is plotted as it stands and must not be closed afterwards,
    // so this case returns before the open and close below.
    if (plana().GetActiveDrawingId() == drawing) return !cncl_cancel_pressed() && run();
    if (!plana().IsNumberingUpToDate(drawing)) msgShowMessageDialog("info", "drawing_numbering_not_up_to_date");
    constexpr int readOnly = 3;
    bool isDone = false;
    if (plana().OpenDrawing(drawing, readOnly)) {
        isDone = !cncl_cancel_pressed() && run();
        // Reached also after a cancel or failed work: whatever was opened here is closed here.
        plana().CloseBackgroundDrawing();
    }
    plana().AfterBackgroundOpen();
    return isDone;
}

bool plot_drawing_sheets(int drawing, const std::string& nameKey, const std::string& file, const plotChoice_s& choice) {
    const ntprnSheets_s counts = ntprn_get_multisheet() ? ntprn_get_sheet_counts() : ntprnSheets_s{};
    const int count = counts.x * counts.y;
    const bool isDone =
        plotWithOpenDrawing(drawing, optOptions_c::Get().GetBool("QZ_USE_LINECLIP"), [&] {  // from the right, each column upwards
            grNoteViewsBeyondSheet(drawing);
            grNoteViewsUnderTables(drawing);
            for (int k = 0; k < count; ++k) {
                // With 3 by 2 sheets, k = 0 gives column 2, row 0; k = 1 column 2, row 1; k = 2
                // column 1, row 0; and k = 5 column 0, row 1.
                const plotSheet_s sheet{counts.x, counts.y, counts.x - 1 - k / counts.y, k % counts.y};
                const std::string name = plotfile_take(plot_sheet_file_name(file, k, count), nameKey);
                // A cancel or a refused file ends the whole plot: later sheets are not tried, and
                // no plot date is set.
                if (cncl_cancel_pressed() || (ntprn_file_output_allowed() && !plotfile_may_write(name))) return false;
                const plotFormerPrint_c former(ntprn_file_output_allowed() ? name : "", nameKey);
                if (!plot_out_drawing(drawing, nameKey, name, choice, sheet)) return false;
                former.KeepIfOther();
            }
            return true;
        });
    plana().AfterSheets();
    if (isDone) plot_set_plot_date(drawing);
    return isDone;
}

std::string plot_sheet_file_name(const std::string& file, int sheet, int count) {
    if (count < 2) return file;
    const std::string extension = tools::GetFileNameExtension(file);
    return file.substr(0, file.size() - extension.size()) + '_' + std::to_string(sheet + 1) + extension;
}

void plot_set_plot_date(int drawing) {
    if (!optOptions_c::Get().GetBool("QZ_DISABLE_DRAWING_PLOT_DATE")) plana().NotePlotted(drawing);
}
