/*
 * Takes pictures of view windows, either as they stand on the screen or rendered at a chosen size,
 * to a PNG file or the clipboard. The snapshot dialog and its dialog of options share one static
 * record. The callbacks first read whichever of the two is shown, then change the record, and let
 * showMode write it back and enable what fits the choice. Setting a view decides the kind of
 * picture and fits the size to the proportions of its window.
 */
#include "dialogs/views/snapshot.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/replace_question.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/directory.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/view_pictures.h"

// Bound to the fields of both dialogs by member name. The initial width of 0 means that no size
// has been set yet, which setView uses to derive one from the window.
struct dia_snapshot_t {
    double width = 0, height = 0;  // millimetres
    int dpi = 72;
    int snapshot_selection = 0, target_selection = 1;
    int smooth_lines_enabled = 0, line_width = 1, white_bg_enabled = 0, show_with_viewer_enabled = 0;
    char filename[257]{}, viewname[61]{};
};

namespace {

constexpr char dialog[] = "snapshot_dialog", optionDialog[] = "snapshot_option_dialog";
constexpr double inch = 25.4;
enum Mode_e { WindowPicture, ClientPicture, Rendered };
enum Target_e { Clipboard, File };

dia_snapshot_t record;

#define FIELD(member) DA_FIELD(dia_snapshot_t, #member, member)
constexpr da_field_t fields[] = {FIELD(snapshot_selection), FIELD(target_selection), FIELD(show_with_viewer_enabled),
                                 FIELD(filename),           FIELD(viewname),         {}};
constexpr da_field_t optionFields[] = {FIELD(width),      FIELD(height),           FIELD(dpi), FIELD(smooth_lines_enabled),
                                       FIELD(line_width), FIELD(white_bg_enabled), {}};
#undef FIELD

int viewOfPicture() { return applGetViewNumberFromName(record.viewname); }
// Only a view of type 1 can be rendered; for others setView and showMode leave just the pictures
// of the window.
bool canRender() { return applGetViewType(viewOfPicture()) == 1; }

double proportion() {  // width : height of the view's window; 0 without one
    int width = 0, height = 0;
    return kit_daw_getworkareasize(record.viewname, &width, &height) == FNK_ERROR_OK && height > 0 ? double(width) / height : 0;
}

std::string newFileName() {  // empty when its folder can't be made
    const std::string set = optOptions_c::Get().GetString("QZ_SNAPSHOT_DIRECTORY");
    // Without the option the folder is that of the project itself.
    const std::string folder = tool_create_full_filename(db_get_project_directory_name(), set.empty() ? "." : set);
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    return error ? "" : tool_create_unique_filename(tool_create_full_filename(folder, "snap_"), ".png", 12, false);
}

void enable(std::initializer_list<const char*> names, bool on) {
    for (const char* name : names) diaSetFieldAttributeFlag(name, diaFieldSensitive, on);
}

// Brings both dialogs in line with the record; one that isn't shown gives a false scope and is
// skipped. It overwrites the fields, so callers read the dialogs first or lose what was typed.
void showMode() {
    const bool hasView = *record.viewname, isRendered = hasView && record.snapshot_selection == Rendered;
    // Only a rendered picture can go to the clipboard, so the other kinds put the target back to
    // the file.
    if (!isRendered) record.target_selection = File;
    const bool toFile = hasView && record.target_selection == File;
    if (const diaCurrentDialogScope_c scope{dialog}) {
        diaSetFieldValues();
        enable({"snapshot_selection"}, hasView && canRender());
        enable({"options", "target_selection"}, isRendered);
        enable({"filename", "browse", "show_with_viewer_enabled"}, toFile);
        enable({"take_snapshot"}, hasView);
    }
    if (const diaCurrentDialogScope_c scope{optionDialog}) {
        diaSetFieldValues();
        enable({"width", "height", "dpi", "smooth_lines_enabled", "line_width", "white_bg_enabled", "option_ok"}, isRendered);
    }
}

void readDialogs() {
    for (const char* name : {dialog, optionDialog})
        if (const diaCurrentDialogScope_c scope{name}) diaGetFieldValues();
}

// Makes a window the subject of the next picture. A null name leaves the view empty, and showMode
// then disables taking one.
void setView(const char* workarea) {
    tools::CopyUtf8(record.viewname, workarea ? workarea : "");
    record.snapshot_selection = canRender() ? Rendered : WindowPicture;
    int width = 0, height = 0;
    // Only the first size comes from the window: 1000 by 500 pixels at 72 dpi give about 352.8 by
    // 176.4 mm. Later views start from the size already in the record.
    if (record.width <= 0 && record.dpi > 0 && kit_daw_getworkareasize(record.viewname, &width, &height) == FNK_ERROR_OK) {
        record.width = width * inch / record.dpi;
        record.height = height * inch / record.dpi;
    }
    // Fits the picture into the present width and height, so neither side grows. From 300 by 200
    // mm, a ratio of 2 gives 300 by 150, and a ratio of 1 gives 200 by 200.
    if (const double ratio = proportion(); ratio > 0) {
        record.width = std::min(record.width, record.height * ratio);
        record.height = record.width / ratio;
    }
}

bool mayReplace(const std::string& file) { return diaMayReplaceFile(file, diaGetLabelText("albl_Screenshot")); }

// Hands its first argument back, so that callers can report and return in one step. An empty file
// name stands for the clipboard.
bool tell(bool isTaken, const std::string& file) {
    if (isTaken)
        file.empty() ? msgShowInfo("info", "snapshot_taken_to_clipboard") : msgShowInfoText("info", "snapshot_taken", file);
    else
        msgShowInfo("info", "snapshot_not_taken");
    return isTaken;
}

bool renderView(const std::string& file) {  // without a name: to the clipboard
    const int view = viewOfPicture();
    // The file takes the size in millimetres with the dpi, whereas the clipboard needs pixels: 254
    // mm at 72 dpi are 720. The line width is limited to 1 to 16 and matters to the file alone.
    if (!file.empty())
        return glWriteLargeBitmap(view, record.dpi, record.width, record.height, record.smooth_lines_enabled,
                                  std::clamp(record.line_width, 1, 16), record.white_bg_enabled, file);
    const auto pixels = [](double millimetres) { return static_cast<int>(std::lround(millimetres * record.dpi / inch)); };
    return glRenderWindowBitmap(view, pixels(record.width), pixels(record.height), record.smooth_lines_enabled, record.white_bg_enabled);
}

int diaDisplaySnapshotDialog() {
    if (!diaShowKitDialog(dialog, dialog, &record)) return 0;
    setView(dau_getactiveworkareaname());
    static std::string folder;  // of the model that the name was made for
    // A name is kept between showings while the project stays the same; in another project it
    // would still point into the old one.
    if (!*record.filename || folder != db_get_project_directory_name()) tools::CopyUtf8(record.filename, newFileName());
    folder = db_get_project_directory_name();
    showMode();
    return 0;
}

int diaSnapshotTypeCB() {
    readDialogs();
    showMode();
    return 0;
}

int diaSnapshotTargetCB() {
    readDialogs();
    showMode();
    return 0;
}

int diaSnapshotOptionsCB() {
    diaShowKitDialog(optionDialog, optionDialog, &record);
    // Enables the option fields just shown by the kind of picture; until then showMode had no such
    // dialog to set.
    showMode();
    return 0;
}

int diaSnapshotCalculateSizeCB(const char*, const char*, const char* changed) {  // the picture keeps the proportions of the view
    readDialogs();
    if (const double ratio = proportion(); ratio > 0 && changed)
        std::string_view(changed) == "height" ? record.width = record.height* ratio : record.height = record.width / ratio;
    showMode();
    return 0;
}

int diaSnapshotOptionOkCB() {
    constexpr int most = 500;
    readDialogs();
    const double megabytes = record.height * record.width * record.dpi / 3e6;
    // Only informs and stops nothing. The number shown is rounded down to hundreds, so 1234
    // becomes 1200.
    if (megabytes > most)
        msgShowMessage1Dialog("info", "screenshot_will_use_x_megabytes", std::to_string(static_cast<long long>(megabytes / 100) * 100), 3);
    return 0;
}

int takeChosenFile(const char* path) {
    std::string file = path ? path : "";
    // A null, empty or one-character path counts as no choice and leaves the record alone.
    if (file.size() < 2) return 0;
    if (!file.ends_with(".png")) file += ".png";
    // If replacing is refused, the earlier name stays.
    if (mayReplace(file)) tools::CopyUtf8(record.filename, file);
    showMode();
    return 0;
}

int diaSnapshotBrowseFileCB() {
    readDialogs();
    const std::string folder = std::filesystem::path(record.filename).parent_path().string();
    kit_dad_setfileselectionparameters(folder.empty() ? "." : folder.c_str(), "PNG files (*.png)|*.png||", "png");
    kit_dad_displayfileselectionbox(diaGetLabelText("albl_Save"), takeChosenFile);
    return 0;
}

int diaSnapshotCaptureCB() {
    readDialogs();
    // The window may have been closed since the dialog took its name.
    if (!kit_daw_getworkareastate(record.viewname)) {
        msgShowInfo("info", "snapshot_view_is_closed");
        return 0;
    }
    const bool isRendered = record.snapshot_selection == Rendered, toFile = !isRendered || record.target_selection == File;
    std::string file;
    if (toFile) {
        // A typed name is completed with the project directory; an emptied field gets a new unique
        // name.
        file = *record.filename ? tool_create_full_filename(db_get_project_directory_name(), record.filename) : newFileName();
        if (!file.empty() && !tools::AsciiLower(file).ends_with(".png")) file += ".png";  // it is one, whatever was typed
        std::error_code error;
        std::filesystem::create_directories(std::filesystem::path(file).parent_path(), error);
        // Ends before any picture is made if there is no name, no folder or no consent to replace.
        // For the clipboard this whole block is skipped and the name stays empty, which renderView
        // takes as its sign.
        if (file.empty() || error || !mayReplace(file)) {
            tell(false, "");
            return 0;
        }
    }
    const bool isTaken = isRendered ? renderView(file) : glWriteWindowPicture(record.viewname, file);
    if (tell(isTaken, file) && toFile && record.show_with_viewer_enabled) tools::OpenDocument(file);
    // Prepares a fresh name so that the next picture doesn't meet this file, unless the option
    // asks to keep the old one.
    if (toFile && !optOptions_c::Get().GetBool("QZ_SNAPSHOT_USE_OLD_FILENAME")) tools::CopyUtf8(record.filename, newFileName());
    showMode();
    return 0;
}

int dia_snapshot_cb(const char* option) {
    // If no folder could be made, the new name is empty and diaSnapshotToFile reports the failure.
    diaSnapshotToFile(option ? option : "", newFileName().c_str());
    return 0;
}

}  // namespace

DA_RECORD(dia_snapshot_t);
DA_DIALOG(snapshot_dialog, fields);
DA_DIALOG(snapshot_option_dialog, optionFields);

// Works without the dialog and its record: it takes the active window as it is on the screen. The
// option is only checked for null.
int diaSnapshotToFile(const char* option, const char* file) {
    const char* workarea = dau_getactiveworkareaname();
    if (!option || !file || !*file || !workarea) return tell(false, "");
    return tell(glWriteWindowPicture(workarea, file), file);
}

void diaSnapshotSetView(int view) {
    // Reading first keeps what the user has typed, as showMode writes the fields anew.
    readDialogs();
    setView(applGetViewFirstWindowName(view).c_str());
    showMode();
}

DA_CALLBACK(diaDisplaySnapshotDialog);
DA_CALLBACK(diaSnapshotTypeCB);
DA_CALLBACK(diaSnapshotTargetCB);
DA_CALLBACK(diaSnapshotOptionsCB);
DA_CALLBACK(diaSnapshotCalculateSizeCB);
DA_CALLBACK(diaSnapshotOptionOkCB);
DA_CALLBACK(diaSnapshotBrowseFileCB);
DA_CALLBACK(diaSnapshotCaptureCB);
DA_CALLBACK(dia_snapshot_cb);
