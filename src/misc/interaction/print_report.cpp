// The dialog that prints reports and other text files.

#include <filesystem>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/model_values.h"
#include "drawings/output/printing.h"
#include "drawings/output/report_pages.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "lineara/output.h"
#include "misc/interaction/small_dialogs.h"
#include "os/printer.h"

namespace {

// Prints a text file chosen in a dialog. The file is laid out as pages in a temporary PDF, which
// goes to the printer set aside for reports and is then removed. The dialog's static record keeps
// the file name between calls, until the model is left; the font is kept in the registry. A
// successful print closes the dialog, a failed one leaves it open for another try.
constexpr const char* dialogName = "print_report_dialog";

struct dia_print_report_t {
    // A blank stands for no file: dia_print_cb trims it to an empty text and asks for a report.
    char dia_print_filename[255] = " ";
} record;
// Exists only for its initialisation, which registers the reset of the record at program start.
[[maybe_unused]] const bool isForgotten = diaForgetWithModel([] { record = {}; });

constexpr da_field_t fields[] = {DA_FIELD(dia_print_report_t, "dia_print_filename", dia_print_filename), {}};

// Switches to the set for reports and puts back the former one when the scope ends, so that the
// early returns of printPages restore it as well.
class PrinterScope_c {  // plots keep a printer of their own
public:
    PrinterScope_c() : before(ntprn_use_printer_set(1)) {}
    ~PrinterScope_c() { ntprn_use_printer_set(before); }

private:
    int before;
};

bool printPages(const std::string& file, const std::string& font) {
    const std::optional<std::string> text = tools::LoadFile(file);
    if (!text) {
        msgShowMessageDialogWithArgument("print_report_failed", "dialog_err", "report_file_not_found", file, msgError);
        return false;
    }
    const PrinterScope_c reports;
    const std::unique_ptr<NtDevice_s> device = ntprn_create_dc();
    if (!device) return false;
    // The hash of the path keeps the pages of different reports apart, while printing the same one
    // again uses the same name.
    const std::filesystem::path pages =
        std::filesystem::temp_directory_path() / ("report-" + std::to_string(std::hash<std::string>()(file)) + ".pdf");
    // Starts from the printer's own settings, or from defaults if they can't be had; then what was
    // chosen for reports takes precedence.
    os::PrinterSettings_s settings = os::GetSettings(device->printer).value_or(os::PrinterSettings_s());
    settings.printer = device->printer;
    settings.orientation = device->orientation;
    settings.copies = device->copies;
    settings.options = device->options;
    const std::string title = std::filesystem::path(file).stem().string();
    // If the pages can't be written, nothing is sent to the printer.
    const bool isPrinted =
        WriteTextGrid(pages.string(), *text, font, GetPrintReportGrid(*device, *text)) && os::PrintFile(settings, pages.string(), title);
    // With an error code the removal doesn't throw, and a file left behind doesn't turn a
    // successful print into a failure.
    std::error_code ignored;
    std::filesystem::remove(pages, ignored);
    if (isPrinted)
        msgShowInfoText("info", "report_printed", device->printer);
    else
        msgShowMessageDialogWithArgument("print_report_failed", "dialog_err", "report_not_printed", device->printer, msgError);
    return isPrinted;
}

int dia_print_browse_cb() {
    diaFileSelection box;
    box.SetTitleKey("albl_Print_report");
    box.SetFolder(".");
    box.filter = (std::string(diaGetLabelText("albl_Report_files")) + "|*.qzr|" + diaGetLabelText("albl_All_files") + "|*||").c_str();
    box.Show([](const char* path) {
        diaFieldSetString("dia_print_filename", path);
        return 0;
    });
    return 0;
}

int dia_print_cb() {
    const diaCurrentDialogScope_c scope{dialogName};
    if (!scope || !diaGetFieldValues()) return 0;
    std::string font;
    diaFieldGetString("dia_print_font", font);
    // Stored before the file is checked, so the choice of font is remembered even if nothing gets
    // printed.
    diaSetRegistryString("GUI", dialogName, "dia_print_font", font.c_str());
    const std::string file(tools::Trimmed(record.dia_print_filename));
    if (file.empty()) {
        logPrintf(1, "No file to plot.\n");
        msgShowInfo("info", "choose_a_report_to_print");
        return 0;
    }
    if (printPages(file, font)) diaDeleteKitDialog(dialogName);
    return 0;
}

// The scope makes the printer dialog work on the set for reports, not on that for plots.
int dia_print_setup_cb() {
    const PrinterScope_c reports;
    ntprn_print_dialog();
    return 0;
}

int dia_print_cancel_cb() { return 0; }

}  // namespace

DA_RECORD(dia_print_report_t);
DA_DIALOG(print_report_dialog, fields);
DA_CALLBACK(dia_print_browse_cb);
DA_CALLBACK(dia_print_cb);
DA_CALLBACK(dia_print_setup_cb);
DA_CALLBACK(dia_print_cancel_cb);

int dia_print_report(const char* file) {
    // Without a file the name from the last time stays in the dialog.
    if (file && *file) tools::CopyUtf8(record.dia_print_filename, file);
    diaDisplayKitDialog(dialogName, dialogName, &record);
    std::string font = diaGetRegistryText("GUI", dialogName, "dia_print_font");
    // The font used last goes before the option; if neither is set, the field stays as the dialog
    // shows it.
    if (font.empty()) font = optOptions_c::Get().GetString("QZ_PRINT_REPORT_FONT");
    if (const diaCurrentDialogScope_c scope{dialogName}; scope && !font.empty()) diaFieldSetString("dia_print_font", font.c_str());
    return 1;
}
