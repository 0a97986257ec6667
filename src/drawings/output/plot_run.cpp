/*
 * Sends the drawings chosen in the editor or in the drawing list to a plot device, on paper or
 * into files, and reports the outcome. The dialog's callback turns the dialog record into
 * plotSettings_s, lets the user decide about outdated drawings, then takes one drawing after
 * another through device choice, file path and sheets. The print functions for other callers
 * handle a single drawing without dialog or questions and meet the same path in plot(). Selection,
 * list mode and printing flags are shared state, which scope objects change and put back.
 */
#include "drawings/output/plot_run.h"

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "dialogs/questions/questions.h"
#include "drawings/output/drawing_writer.h"
#include "drawings/output/former_prints.h"
#include "drawings/output/plot_dialog.h"
#include "drawings/output/plot_file_names.h"
#include "drawings/output/plot_settings.h"
#include "drawings/output/plot_sheets.h"
#include "drawings/output/printing.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_notes.h"
#include "drawings/production/drawing_services.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Holds the two printing modes for one scope. The setters return the former value, which the
// destructor puts back in reverse order, so an early return can't leave a mode switched on. It
// isn't copyable, as a second destructor would restore once more.
class PrintingFlags_c {
public:
    PrintingFlags_c(bool isMultisheet, bool isToFile)
        : wasMultisheet(ntprn_set_multisheet(isMultisheet)), wasToFile(ntprn_set_print_to_file(isToFile)) {}
    ~PrintingFlags_c() {
        ntprn_set_print_to_file(wasToFile);
        ntprn_set_multisheet(wasMultisheet);
    }
    PrintingFlags_c(const PrintingFlags_c&) = delete;
    PrintingFlags_c& operator=(const PrintingFlags_c&) = delete;

private:
    const bool wasMultisheet, wasToFile;
};

// Silent when printing on paper, where the name of a plot file doesn't matter to the user.
void warn(const char* message) {
    if (plotdip_record().plot_to_file) diaShowWarningMessage("plot_warning", "albl_Warning", message, "warning");
}

// The text after the first "@": "plotter@out" gives "out", while "plotter" gives an empty string.
std::string behindAt(const std::string& text) {
    const size_t at = text.find('@');
    return at == text.npos ? "" : text.substr(at + 1);
}

// Without a folder behind "@", or when prdb_is_of_model() is false, there is nothing to ask and
// the answer is yes.
bool mayWriteTo(const std::string& device) {
    const std::string folder = prdb_is_of_model() ? behindAt(device) : "";
    return folder.empty() || diaMayWriteForModel(folder);
}

// In the folder that the name tells, else the one behind "@" in the name of the device.
std::string plotdip_plot_file_path(const std::string& asked, const PlotDeviceEntry& device) {
    const std::string name = tools::GetFileName(asked), given = tool_get_dir_from_filename(asked);
    // A given folder may itself have the form "device@folder"; then just the part behind "@"
    // counts.
    const std::string ownFolder = given.find('@') == given.npos ? given : behindAt(given), folderOfDevice = behindAt(device.command_string);
    if (!tool_is_valid_filename(name)) {
        warn("albl_Invalid_plot_file_name");
        return "";
    }
    std::string folder;
    // The first folder that exists wins, so the one in the name goes before the one of the device.
    // A missing folder in the name is passed over if that of the device exists.
    for (const std::string& candidate : {ownFolder, folderOfDevice})
        if (folder.empty() && !candidate.empty() && tool_exist_directory(candidate)) folder = candidate;
    // Fails only if a folder was named and none of them exists. With no folder named at all, the
    // bare file name is returned.
    if (folder.empty() && !(ownFolder.empty() && folderOfDevice.empty())) {
        warn("albl_Folder_not_found");
        return "";
    }
    return plotfile_add_extension(folder.empty() ? name : applJoinPath(folder, name), device.extension);
}

// The device must be set up before the sheets are drawn; if that fails, nothing is drawn.
bool plot(int drawing, const std::string& nameKey, const std::string& file, const plotChoice_s& choice, int copies) {
    return plotdip_setup_device(choice.device, choice.paper, copies) && plot_drawing_sheets(drawing, nameKey, file, choice);
}

// True if the drawing was plotted. An empty path counts as a failure, as it means that
// plotdip_plot_file_path rejected the name or the folder.
bool plotdip_prepare_drawing(const gr_drawing_list_table_t& row, const std::string& name, const plotSettings_s& settings,
                             plotWritten_s& written) {
    plotChoice_s choice;
    if (!plotdip_choose_device(row.id, settings, choice)) return false;
    const std::string path = plotdip_plot_file_path(name, choice.device);
    if (!path.empty() && plot(row.id, row.key, path, choice, settings.copies)) {
        // A drawing spread over 3 by 2 sheets is noted in `written` with 6.
        const ntprnSheets_s sheets = ntprn_get_multisheet() ? ntprn_get_sheet_counts() : ntprnSheets_s{};
        if (ntprn_file_output_allowed()) written.Add(row.id, row.key, path, sheets.x * sheets.y);
        return true;
    }
    // No failure message after a cancel or a refused overwrite, since the user has caused those.
    if (!cncl_cancel_pressed() && !plotfile_is_refused()) msgShowTextByMode("plotdip", "makedrfail", row.key, msgPromptAndBell);
    return false;
}

// The visible area applies only to a drawing in the editor, whatever the dialog says. Copies are
// kept within 1 to 999: 0 becomes 1 and 1200 becomes 999.
plotSettings_s settingsOf(const plotdip_dialog_t& dialog, bool isInEditor) {
    return {.devices = plotdip_selected_devices(),
            .isScaleGiven = dialog.scale_radio != 0,
            .scale = dialog.plotscale,
            .orientation = dialog.orientation_om,
            .isMultisheet = dialog.print_on_multiple_sheets != 0,
            .isVisibleArea = isInEditor && dialog.plot_area != 0,
            .copies = std::clamp<int>(dialog.copies_om, 1, 999)};
}

enum Result_e { SOME_PLOTTED, NOTHING_TO_PLOT, NONE_PLOTTED, STAYS_OPEN = -1 };

// `run` comes first, so that its destructor brings the selection back after the notes scope has
// ended. The early returns rely on these destructors, too.
Result_e plotChosenDrawings() {
    const plotRun_c run;
    const grDrawingNotesScope_c notes;
    if (const diaCurrentDialogScope_c dialog{plotDialog}) {
        diaGetFieldValues();
        // Saves a copy whose to-file value comes from plotdip_print_to_file_choice(); the record
        // in use is not changed by this.
        plotdip_dialog_t kept = plotdip_record();
        kept.plot_to_file = plotdip_print_to_file_choice();
        plotdip_save_dialog_values(kept);
    }
    gr_drawing_list_t list;
    // plotGetChosenDrawings stands first because it also fills the list; behind a condition that
    // is false it would be skipped. No drawings found means not in the editor.
    const bool isInEditor = plotGetChosenDrawings(list, plotdip_is_of_list()) && plana().GetActiveDrawingId() && !plotdip_is_of_list();
    const plotSettings_s settings = settingsOf(plotdip_record(), isInEditor);
    plot_set_area_mode(settings.isVisibleArea);
    // Asked before any output and before the cancel dialog opens. The first refused folder ends
    // the whole run.
    if (settings.devices.empty() || !std::ranges::all_of(settings.devices, mayWriteTo)) return NONE_PLOTTED;
    // The check may shorten the list, so the loop, the progress and the "only one" test below use
    // this count.
    const int count = plotdip_check_drawings(list);
    if (!count) {
        ShowMessageByKey("plotdip", "nodrawings", true);
        return NOTHING_TO_PLOT;
    }

    cncl_display_cancel_dialog(1, "albl_Press_button_to_cancel_print_command_");
    int plotted = 0;
    std::vector<int> shown;
    plotWritten_s written;
    {
        // The block ends before the closing messages, so the printing flags are back to their
        // former values by then.
        const PrintingFlags_c flags(settings.isMultisheet, plotdip_record().plot_to_file);
        // A cancel takes effect between drawings; one that fails doesn't stop those after it.
        for (int i = 0; i < count && !cncl_cancel_pressed(); ++i) {
            const std::string name = plotdip_make_plot_file_name(list[i].id, list[i].key, count == 1, true);
            if (plotdip_prepare_drawing(list[i], name, settings, written)) shown.push_back(list[i].id);
            plotted = static_cast<int>(shown.size());
            // Progress counts successes: 3 plotted of 8 gives 37 percent.
            cncl_set_progress_pos(1, plotted * 100 / count);
        }
        if (cncl_cancel_pressed()) msgShowMessage1Dialog("cancel", "plot_canceled", std::to_string(plotted), msgMessage);
    }
    cncl_delete_cancel_dialog();
    // The folder is named only if every drawing was plotted and files were written. Otherwise the
    // message tells complete from partial runs, and there is none if nothing was plotted.
    if (plotted == count && !written.folder.empty())
        msgShowInfoText("drawing", "drawings_written_to", written.Text());
    else if (plotted)
        ShowMessageByKey("plotdip", plotted == count ? "syscomexec" : "syscomntsc", false);
    plotWarnOfSameRevision(shown);
    return plotted ? SOME_PLOTTED : NONE_PLOTTED;
}

// With the option off the dialog stays open whatever the result, even if nothing was plotted.
int plotdip_okCB(const char* dialog) {
    const Result_e result = plotChosenDrawings();
    if (!optOptions_c::Get().GetBool("QZ_CLOSE_PLOT_DIALOG_AFTER_PLOTTING")) return STAYS_OPEN;
    diaDeleteKitDialog(dialog);
    return result;
}

// Has no plotRun_c, so the selection is left alone and plotfile_begin_run must be called here.
// `file` goes to plot() unchanged, without the folder search and the extension of the dialog's
// path.
bool plotdip_plot_drawing_list(int drawing, const plotSettings_s& settings, bool isToFile, const std::string& file) {
    gr_drawing_list_t list;
    plotChoice_s choice;
    plot_set_area_mode(settings.isVisibleArea);
    // list[0] is read only after the drawing was added. An outdated drawing is turned down without
    // a question.
    if (!gr_drawing_list_add_drawing(drawing, list) || !plotdip_is_up_to_date(list[0])) return false;
    const PrintingFlags_c flags(settings.isMultisheet, isToFile);
    plotfile_begin_run();
    return plotdip_choose_device(drawing, settings, choice) && plot(drawing, list[0].key, file, choice, settings.copies);
}

}  // namespace

DA_CALLBACK(plotdip_okCB);

// The selection must be stored before it is cleared, as the destructor adds it back from this
// copy.
plotRun_c::plotRun_c() {
    selt_get_selected_list(selected);
    selt_unselect_all();
    gr_drawing_list_set_output_mode(true);
    plotfile_begin_run();
}

plotRun_c::~plotRun_c() {
    gr_drawing_list_set_output_mode(false);
    selt_add_list(selected, false);
}

// A list of accepted states: a status not named here counts as outdated.
bool plotdip_is_up_to_date(const gr_drawing_list_table_t& row) {
    constexpr int right[] = {drawings::CHANGE_NONE, drawings::CHANGE_UPDATED, drawings::CHANGE_CLONED, drawings::CHANGE_DRAWING_UPDATED,
                             drawings::CHANGE_PARTS_CHECK};
    return std::ranges::count(right, row.status) > 0;
}

// The open drawing goes first unless isOfList is set; returns how many were found.
int plotGetChosenDrawings(gr_drawing_list_t& list, bool isOfList) {
    return plana().GetActiveDrawingId() && !isOfList ? gr_get_current_drawing(list) : gr_get_selected_drawings(list);
}

// Changes the caller's list to what may be plotted. An empty list raises no question and gives 0.
int plotdip_check_drawings(gr_drawing_list_t& list) {
    if (!std::ranges::all_of(list, plotdip_is_up_to_date)) {
        const std::string question = std::string(diaGetLabelText("albl_Drawings_not_up_to_date_question_1")) + '\n' +
                                     diaGetLabelText("albl_Drawings_not_up_to_date_question_2");
        // The values follow the order of the buttons, Yes then No. Any other answer, such as
        // Cancel, empties the list.
        enum { ALL = 1, UP_TO_DATE = 2 };
        const int answer = kit_dad_displayquestiondialog("albl_Drawings_not_up_to_date", nullptr, "warning", question.c_str(), "albl__Yes",
                                                         "albl__No", "albl__Cancel", nullptr, nullptr, nullptr);
        if (answer == UP_TO_DATE) std::erase_if(list, [](const auto& row) { return !plotdip_is_up_to_date(row); });
        if (answer != ALL && answer != UP_TO_DATE) list.clear();
    }
    return static_cast<int>(list.size());
}

bool plotdip_print_drawing(int drawing, const plotSettings_s& settings) { return plotdip_plot_drawing_list(drawing, settings, false, ""); }

bool plotdip_print_drawing_to_file(int drawing, const std::string& file, const plotSettings_s& settings) {
    return plotdip_plot_drawing_list(drawing, settings, true, file);
}
