/*
 * Shows the plot dialog, fills its device list from the plot device table and keeps its fields in
 * step with plotdip_record. Selecting a device leads to plotdipListSelectCB, which forces output
 * to a file for CAD devices and gives the user's own choice back for printers. A second dialog
 * sets options of the selected printer, which are held in ntprn_options. Field functions work on
 * the current dialog, so code that is called from outside opens a diaCurrentDialogScope_c first.
 */
#include "drawings/output/plot_dialog.h"

#include <algorithm>
#include <numeric>
#include <string_view>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/output/output_dialogs.h"
#include "drawings/output/plot_devices.h"
#include "drawings/output/plot_settings.h"
#include "drawings/output/printing.h"
#include "drawings/production/drawing_commands.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

constexpr const char *deviceList = "component_list", *printerDialog = "Printer settings";
// The same words are keys of what a printer offers, keys in ntprn_options and names of the
// dialog's fields, so they must agree in all three.
constexpr const char* printerOptions[] = {"sides", "print-color-mode", "print-quality", "media-source", "media-type"};  // and fields

bool isFile = false;    // a CAD file is selected
bool isOfList = false;  // the dialog was asked for there
// Holds the user's plot_to_file while isFile is true; at other times the record itself has it.
int32_t choiceForPrinters = 0;

// Looks at the output of the device, not its name, and ignores capitals. A name that is not in the
// table counts as a printer.
bool isFileDevice(const std::string& name) {
    PlotDeviceEntry device;
    const std::string output = prdb_find(name, device) ? tools::AsciiLower(device.device) : "";
    return output == "dxf" || output == "dwg";
}

std::vector<std::string> selectedNames() {
    std::vector<int> keys;
    std::vector<std::string> names;
    dad_listgetselecteditems(deviceList, &keys);
    if (!keys.empty()) kit_dad_listitemstostrings(deviceList, keys.data(), static_cast<int>(keys.size()), &names);
    return names;
}

void fillDevices(int selected) {
    const std::vector<std::string> names = prdb_device_names();
    std::vector<const char*> texts;
    // The texts point into "names", which must stay unchanged until the list is filled.
    for (const std::string& name : names) texts.push_back(name.c_str());
    std::vector<int> keys(texts.size());
    // Keys are the places in the sorted names, counted from 0, so "selected" can be used as a key
    // below.
    std::iota(keys.begin(), keys.end(), 0);
    kit_dad_listsetitems(deviceList, texts.data(), keys.data(), static_cast<int>(keys.size()));
    if (names.empty()) return void(ShowMessageByKey("prdb", "notfnd", false));
    if (selected < 0 || selected >= static_cast<int>(names.size())) {  // at first a printer
        const auto printer = std::ranges::find_if_not(names, isFileDevice);
        // With nothing but CAD devices the first of them is taken.
        selected = printer == names.end() ? 0 : static_cast<int>(printer - names.begin());
    }
    kit_dad_listselectitems(deviceList, &selected, 1);
}

void enableFileFields() {
    // Goes by the record and not by the fields, so callers bring the two into step first.
    for (const char* field : {"file_name", "browse_file", "add_revision_info_to_filename"})
        diaSetFieldAttributeFlag(field, diaFieldSensitive, plotdip_record().plot_to_file);
}

// CAD files are files whatever the user has chosen for printers.
int plotdipListSelectCB() {
    const std::vector<std::string> names = selectedNames();
    if (names.empty()) return 0;
    // The record is touched just when the kind of device changes. If the user had 0 and selects a
    // CAD device, 0 is put aside and 1 is set; going on to another CAD device changes nothing, and
    // a printer brings the 0 back. Without the comparison the second CAD device would overwrite
    // the kept 0 with 1.
    const bool wasFile = std::exchange(isFile, std::ranges::any_of(names, isFileDevice));
    diaSetFieldAttributeFlag("setup_pb", diaFieldSensitive, !isFile);
    if (isFile == wasFile) return 0;
    // Fetches what the user has typed, which diaSetFieldValues below would otherwise replace by
    // older values of the record.
    diaGetFieldValues();
    int32_t& toFile = plotdip_record().plot_to_file;
    if (isFile)
        choiceForPrinters = std::exchange(toFile, 1);
    else
        toFile = choiceForPrinters;
    diaSetFieldValues();
    enableFileFields();
    return 0;
}

int plotdipPlotToFileChangedCB() {
    // The record must have the new state before the file fields are enabled by it.
    diaGetFieldValues();
    enableFileFields();
    return 0;
}

int plotdipShowDirectoryBrowserCB() {
    diaGetFieldValues();
    plotdip_dialog_t& record = plotdip_record();
    // The browser starts at the folder in the field, or at the model's when that is empty.
    const std::string start = *record.file_name ? record.file_name : db_get_project_directory_name();
    char folder[sizeof record.file_name] = "";
    // A cancelled browser or an empty answer leaves the name as it was. The buffer has the size of
    // the record's field, so the folder fits.
    if (kit_dad_directorybrowser(diaGetLabelText("albl_Folder"), start.c_str(), folder, sizeof folder) == 1 && *folder)
        tools::CopyUtf8(record.file_name, folder);
    diaSetFieldValues();
    return 0;
}

// --- How the printer of the selected device prints

std::string printerToSet;

const char* textOf(const os::PrinterChoice_s& choice) {  // printers have names of their own only for what is special to them
    static constexpr std::pair<const char*, const char*> usual[] = {{"one-sided", "albl_One_side"},
                                                                    {"two-sided-long-edge", "albl_Both_turned_over_the_long_edge"},
                                                                    {"two-sided-short-edge", "albl_Both_turned_over_the_short_edge"},
                                                                    {"auto", "albl_Automatic"},
                                                                    {"color", "albl_In_colour"},
                                                                    {"monochrome", "albl_Black_and_white"},
                                                                    {"3", "albl_Draft"},
                                                                    {"4", "albl_Normal"},
                                                                    {"5", "albl_High"}};
    // A text that equals its value is no real name, so "4" is shown as the label for normal
    // quality, while a printer's own wording is kept. Values that are not in the table are shown
    // as they are. The result may point into the choice, which has to outlive its use.
    if (choice.text == choice.value)
        for (const auto& [value, label] : usual)
            if (choice.value == value) return diaGetLabelText(label);
    return choice.text.c_str();
}

void fillChoices(const os::PrinterChoices_t& offered) {
    const std::map<std::string, std::string>* chosen = ntprn_options();
    for (const char* option : printerOptions) {
        // The first choice has an empty value and stands for no option at all; takeChoices erases
        // the option for it.
        std::vector<const char*> texts{diaGetLabelText("albl_As_the_printer_is_set")}, values{""};
        if (const auto found = offered.find(option); found != offered.end())
            for (const os::PrinterChoice_s& choice : found->second) {
                texts.push_back(textOf(choice));
                values.push_back(choice.value.c_str());
            }
        diaSetOptionMenuStrings(option, texts.data(), values.data(), static_cast<int>(texts.size()));
        // A printer that does not offer an option leaves just the first choice, and the field is
        // disabled.
        diaSetFieldAttributeFlag(option, diaFieldSensitive, texts.size() > 1);
        diaFieldSetString(option, chosen && chosen->contains(option) ? chosen->at(option).c_str() : "");
    }
}

// Works on the printer for which the settings were opened, whatever device is selected in the list
// by now.
int takeChoices() {
    if (const diaCurrentDialogScope_c dialog{printerDialog}; dialog && ntprn_select_printer(printerToSet))
        for (const char* option : printerOptions) {
            std::string value;
            diaFieldGetString(option, value);
            if (value.empty())
                ntprn_options()->erase(option);
            else
                (*ntprn_options())[option] = value;
        }
    return 0;
}

// Serves both dialogs: called with the name of the settings dialog it takes the choices over,
// otherwise it opens that dialog for the first selected device.
int plotdip_setupCB(const char* dialog) {
    if (dialog && std::string_view(dialog) == printerDialog) return takeChoices();
    PlotDeviceEntry device;
    const std::vector<std::string> names = selectedNames();
    if (names.empty() || !prdb_find(names[0], device)) return 0;
    const os::PrinterChoices_t offered = os::ListChoices(device.device);
    // Without choices, or when the printer cannot be selected, a message takes the place of the
    // dialog.
    if (offered.empty() || !ntprn_select_printer(device.device)) {
        msgShowInfoText("plotdip", "no_settings", device.device);
        return 0;
    }
    printerToSet = device.device;
    diaShowKitDialog(printerDialog, "plotdip_printer_settings", nullptr);
    // Makes the settings dialog the current one, so that label and choices go there and not into
    // the plot dialog.
    if (const diaCurrentDialogScope_c scope{printerDialog}) {
        kit_dad_labeltext("printer", device.device);
        fillChoices(offered);
    }
    return 0;
}

// The record is left alone here; the next opening puts it in order.
int plotdip_cancelCB() {
    diaDeleteKitDialog(printerDialog);
    diaDeleteKitDialog(plotDialog);
    return 0;
}

// Ties the names of the fields to members of the record, for diaGetFieldValues and
// diaSetFieldValues. The empty entry ends the table.
constexpr da_field_t fields[] = {DA_FIELD(plotdip_dialog_t, "file_name", file_name),
                                 DA_FIELD(plotdip_dialog_t, "orientation_om", orientation_om),
                                 DA_FIELD(plotdip_dialog_t, "plotscale", plotscale),
                                 DA_FIELD(plotdip_dialog_t, "copies_om", copies_om),
                                 DA_FIELD(plotdip_dialog_t, "scale_radio", scale_radio),
                                 DA_FIELD(plotdip_dialog_t, "plot_area", plot_area),
                                 DA_FIELD(plotdip_dialog_t, "plot_to_file", plot_to_file),
                                 DA_FIELD(plotdip_dialog_t, "add_revision_info_to_filename", add_revision_info_to_filename),
                                 DA_FIELD(plotdip_dialog_t, "print_on_multiple_sheets", print_on_multiple_sheets),
                                 {}};

}  // namespace

DA_RECORD(plotdip_dialog_t);
DA_DIALOG(dia_plot_dialog, fields);
DA_CALLBACK(plotdipListSelectCB);
DA_CALLBACK(plotdipPlotToFileChangedCB);
DA_CALLBACK(plotdipShowDirectoryBrowserCB);
DA_CALLBACK(plotdip_setupCB);
DA_CALLBACK(plotdip_cancelCB);

bool plotdip_is_of_list() { return isOfList; }

int32_t plotdip_print_to_file_choice() { return isFile ? choiceForPrinters : plotdip_record().plot_to_file; }

std::vector<std::string> plotdip_selected_devices() {
    const diaCurrentDialogScope_c dialog{plotDialog};
    if (!dialog) return {};
    std::vector<int> places;
    kit_dad_listgetselectedpos(deviceList, &places);
    std::vector<std::string> names = selectedNames();
    if (names.empty()) ShowMessageByKey("plotdip", "noselected", true);
    // Places in the list count from 1 and fillDevices counts from 0, so place 1 is remembered as
    // 0.
    if (!places.empty()) plotdip_remember_device(places[0] - 1);
    return names;
}

void plotdip_refill_devices() {
    const diaCurrentDialogScope_c dialog{plotDialog};
    if (!dialog) return;
    const std::vector<std::string> before = selectedNames(), names = prdb_device_names();
    // The selection is found again by name, since a new device can shift the places. If the name
    // is gone, -1 makes fillDevices choose a printer.
    const auto same = before.empty() ? names.end() : std::ranges::find(names, before[0]);
    fillDevices(same == names.end() ? -1 : static_cast<int>(same - names.begin()));
    plotdipListSelectCB();
}

void plotdip_update_print_selection() {
    // With a drawing open and the dialog not asked for from the list, that drawing is printed and
    // the button needs no selection.
    const bool isInEditor = drawings::Drawings_i::Get()->GetActiveDrawingId() && !isOfList;
    std::vector<int> selected;
    gr_get_selected_drawings(selected);
    const diaCurrentDialogScope_c dialog{plotDialog};
    if (!dialog) return;
    diaSetFieldAttributeFlag("butPrint", diaFieldSensitive, isInEditor || !selected.empty());
    kit_dad_labeltext("lblSelectDrawings", diaGetLabelText(isInEditor ? "albl_Print_currently_open_drawing"
                                                                      : "albl_Print_drawings_selected_in_the_drawing_list"));
}

int plotdip_display_dialog(const char* parameter) {
    isOfList = std::string_view(parameter ? parameter : "") == "listed";
    // The initialiser of a static variable runs once, so the listener is added once however often
    // the dialog is shown.
    [[maybe_unused]] static const bool isListening = (gr_drawing_list_add_selection_listener(plotdip_update_print_selection), true);
    if (!drawings::Drawings_i::Get()->GetActiveDrawingId()) gr_show_drawing_list_dialog();
    const bool isOpen = diaIsDialogDisplayed(plotDialog);
    if (!isOpen) {
        // The dialog may have been closed with a CAD device selected, which leaves a forced 1 in
        // the record. The user's choice returns, and isFile starts as false so that
        // plotdipListSelectCB sees a CAD device as a change again.
        if (std::exchange(isFile, false)) plotdip_record().plot_to_file = choiceForPrinters;
        if (plotdip_remember_values()) plotdip_record() = {};  // what was tried and never printed is not remembered
        plotdip_load_remembered_values(plotdip_record());
    }
    if (!diaShowKitDialog(plotDialog, "dia_plot_dialog", &plotdip_record())) return 0;
    const diaCurrentDialogScope_c dialog{plotDialog};
    // A dialog that was open already keeps its list and selection.
    if (!isOpen) fillDevices(plotdip_remember_values() ? plotdip_remembered_device() : -1);
    plotdipListSelectCB();
    // Needed although plotdipListSelectCB can do it too, because that returns early when the kind
    // of device has not changed.
    enableFileFields();
    plotdip_update_print_selection();
    return 1;
}
