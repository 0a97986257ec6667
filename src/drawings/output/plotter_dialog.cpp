// The printer catalog: the user's plot devices, and the pens of each.

#include <cmath>
#include <numeric>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/editor/drawing_window.h"
#include "drawings/output/output_dialogs.h"
#include "drawings/output/plot_devices.h"
#include "drawings/output/plot_dialog.h"
#include "drawings/output/printing.h"
#include "fundora/text.h"
#include "model/lifecycle/model_state.h"
#include "plana/drawings.h"

// The buffer that the kit fills fields from and reads them into, by the field tables further down.
// The orientation has no entry in those tables, so it only travels from the catalog entry and
// back.
struct plotdev_dialog_t {
    char command_string[61], device[61], plottype[14];
    int32_t orientation;
    double size_h = 200, size_b = 287, txt_OffsetX, txt_OffsetY;
    char extension[12];
    int32_t pens[14];
    int32_t colour_mode;
};
struct plotdip_savedb_dialog_t {
    int32_t save_choice = PRDB_MODEL_FOLDER;
};

namespace {

constexpr const char *mainDialog = "Plotter database handling", *penDialog = "Color table", *printerDialog = "SelectPrinter",
                     *saveDialog = "plotdip_savedb_dialog", *deviceList = "component_list", *printerList = "printer_list";

plotdev_dialog_t record{};
plotdip_savedb_dialog_t saving;
PlotDeviceEntry entry{};  // what the fields were filled from; its pens change only when the pen map is applied
bool isChanged = false;   // since the dialog was opened

// Turns what the fields hold into the form of the catalog. It works on the buffer alone, so the
// fields have to be read first, as readValues does.
void recordToRow() {
    tools::CopyUtf8(entry.command_string, record.command_string);
    tools::CopyUtf8(entry.device, record.device);
    tools::CopyUtf8(entry.extension, record.extension);
    prdb_set_paper(entry, record.plottype, record.colour_mode);
    entry.orientation = record.orientation;
    // Fractions are cut towards zero and the range is limited before the cast, as converting a
    // double that doesn't fit an int32_t is undefined: 287.9 becomes 287, -3.7 becomes -3, and 5e9
    // becomes 1000000.
    const auto whole = [](double value) { return static_cast<int32_t>(std::clamp(std::trunc(value), -1e6, 1e6)); };
    entry.size_h = whole(record.size_h);
    entry.size_b = whole(record.size_b);
    entry.xoffset = whole(record.txt_OffsetX);
    entry.yoffset = whole(record.txt_OffsetY);
    std::ranges::copy(record.pens, entry.pens);
}

// The counterpart of recordToRow. A member that is added to one of them belongs in the other too,
// or the next Update writes a stale value into the entry.
void rowToRecord() {
    tools::CopyUtf8(record.command_string, entry.command_string);
    tools::CopyUtf8(record.device, entry.device);
    tools::CopyUtf8(record.extension, entry.extension);
    // The field holds text, so the paper code is written as a number in letters; prdb_set_paper
    // takes it back in that form.
    tools::CopyUtf8(record.plottype, std::to_string(prdb_paper_code(entry)));
    record.orientation = entry.orientation;
    record.size_h = entry.size_h;
    record.size_b = entry.size_b;
    record.txt_OffsetX = entry.xoffset;
    record.txt_OffsetY = entry.yoffset;
    std::ranges::copy(entry.pens, record.pens);
    record.colour_mode = prdb_colour_mode(entry);
}

// Both dialogs share one buffer. One that isn't open gives no scope and is passed over, so the pen
// table may be closed here.
void showValues() {
    for (const char* name : {penDialog, mainDialog})
        if (const diaCurrentDialogScope_c dialog{name}) diaSetFieldValues();
}

void readValues() {  // also pens that are typed and not applied yet
    for (const char* name : {mainDialog, penDialog})
        if (const diaCurrentDialogScope_c dialog{name}) diaGetFieldValues();
    recordToRow();
}

// A name that isn't in the catalog leaves the fields as they are, but older messages are cleared
// in either case.
void showDevice(const std::string& name) {
    if (prdb_find(name, entry)) {
        rowToRecord();
        showValues();
    }
    msgClearPromptAndInfo();
}

// The keys are the indices into names, which is how the selected row is found again below. The
// texts are pointers into names, so the vector must stay unchanged until the list has been filled.
void fillList(const char* list, const std::vector<std::string>& names, const std::string& selected) {
    std::vector<const char*> texts;
    for (const std::string& name : names) texts.push_back(name.c_str());
    std::vector<int> keys(texts.size());
    std::iota(keys.begin(), keys.end(), 0);
    kit_dad_listsetitems(list, texts.data(), keys.data(), static_cast<int>(keys.size()));
    for (const int key : keys)
        if (names[key] == selected) kit_dad_listselectitems(list, &key, 1);
}

void fillDevices(const std::string& selected) {
    const std::vector<std::string> names = prdb_device_names();
    if (names.empty()) ShowMessageByKey("prdb", "notfnd", false);
    if (const diaCurrentDialogScope_c dialog{mainDialog}) fillList(deviceList, names, selected);
}

// Gives the first selected row when there are several, and an empty string when there is none.
std::string selectedIn(const char* list) {
    std::vector<int> keys;
    std::vector<std::string> names;
    dad_listgetselecteditems(list, &keys);
    if (!keys.empty()) kit_dad_listitemstostrings(list, keys.data(), 1, &names);
    return names.empty() ? "" : names[0];
}

int plotdip_listCB() {
    if (const std::string name = selectedIn(deviceList); !name.empty()) showDevice(name);
    return 0;
}

// A refused insert leaves the list, the fields and isChanged as they were, so the user can correct
// the values and try again.
int plotdip_insert_plotterCB() {
    readValues();
    if (!prdb_insert(entry)) return 0;
    isChanged = true;
    // Copied, as showDevice has entry filled anew while it still needs the name.
    const std::string name = entry.command_string;
    fillDevices(name);
    showDevice(name);
    return 0;
}

int plotdip_update_plotterCB() {
    readValues();
    if (prdb_update(entry)) {
        isChanged = true;
        // Shows the entry as the catalog now has it, which need not be what was typed: sizes, for
        // example, have lost their fractions.
        showDevice(std::string(entry.command_string));
    }
    return 0;
}

int plotdip_delete_plotterCB() {
    readValues();
    if (!prdb_delete(entry)) return 0;
    isChanged = true;
    // Cleared before the list is filled, so that a message from fillDevices about an empty catalog
    // is not wiped out here.
    msgClearPromptAndInfo();
    fillDevices("");
    return 0;
}

// --- The output: a CAD file or a printer

std::string endingOf(std::string_view output) {  // that its files usually have
    if (output == "DWG") return "dwg";
    return output == "DXF" ? "dxf" : "pdf";
}

// Puts the output picked in the list into the main dialog. The selection is read before the list's
// dialog is deleted, and the main dialog's fields are read before they are written, so that other
// typed values survive.
int takeOutput() {
    const std::string output = selectedIn(printerList);
    diaDeleteKitDialog(printerDialog);
    const diaCurrentDialogScope_c dialog{mainDialog};
    if (output.empty() || !dialog) return 0;
    diaGetFieldValues();
    const std::string ending = tools::AsciiLower(record.extension);
    // Compared with the old device, so this has to come before the device is replaced. Going from
    // a printer with "PDF" to DXF gives "dxf", while an ending of the user's own, such as "plt",
    // stays.
    if (ending.empty() || ending == endingOf(record.device)) tools::CopyUtf8(record.extension, endingOf(output));
    tools::CopyUtf8(record.device, output);
    // A new entry without a name gets that of its output; a name that was typed is kept.
    if (!*record.command_string) tools::CopyUtf8(record.command_string, output);
    diaSetFieldValues();
    return 0;
}

// Serves two buttons: with "chosen" it takes the selection over, with anything else or null it
// opens the list.
int plotdipBrowsePlotter(const char*, const char*, const char* parameter) {
    if (parameter && std::string_view(parameter) == "chosen") return takeOutput();
    std::vector<std::string> outputs{"DWG", "DXF"};
    for (const std::string& printer : ntprn_list_printers()) outputs.push_back(printer);
    diaShowKitDialog(printerDialog, "plotdip_select_printer", nullptr);
    if (const diaCurrentDialogScope_c dialog{printerDialog}) fillList(printerList, outputs, record.device);
    return 0;
}

// --- Pens

int plotdip_penmapCB() {
    diaShowKitDialog(penDialog, "plotdip_penmap", &record);
    return 0;
}

// "ok" and "apply" make the typed pens those of the entry. Any other button, also null, puts the
// entry's pens back into the buffer, as the next Insert or Update would otherwise save the
// discarded ones.
int plotdip_penmapokCB(const char*, const char*, const char* button) {
    const std::string_view pressed = button ? button : "";
    if (pressed == "ok" || pressed == "apply") {
        if (const diaCurrentDialogScope_c dialog{penDialog}) diaGetFieldValues();
        std::ranges::copy(record.pens, entry.pens);
    } else {
        std::ranges::copy(entry.pens, record.pens);
    }
    if (pressed != "apply") diaDeleteKitDialog(penDialog);
    return 0;
}

// --- Closing

int plotdip_ok_plotterCB() {
    // Ends the catalog dialog. Without changes there is nothing to save and it stops after
    // refilling the devices; otherwise the question where to save follows.
    for (const char* dialog : {printerDialog, penDialog, mainDialog}) diaDeleteKitDialog(dialog);
    plotdip_refill_devices();
    if (!isChanged) return 0;
    // Pens may have changed, and with them the line widths that a visible drawing shows.
    if (drawings::Drawings_i::Get()->gr_get_drawing_visibility()) gr_show_line_widths();
    if (saving.save_choice == PRDB_NOWHERE) saving = {};  // "Not now" is a choice for once
    // Comes after the reset above, since that brings back the model folder, which can't be chosen
    // while no model folder exists.
    if (!cmdHasModelFolder()) saving.save_choice = PRDB_DRIVER_FOLDER;
    diaShowKitDialog(saveDialog, "plotdip_savedb_dialog", &saving);
    return 0;
}

// When saving fails, the dialog stays open and the changes remain in memory.
int plotdip_ok_savedb() {
    if (const diaCurrentDialogScope_c dialog{saveDialog}) diaGetFieldValues();
    if (saving.save_choice != PRDB_NOWHERE && !prdb_save_to_folder(saving.save_choice)) return FNK_ERROR_REFUSED;  // another place may do
    diaDeleteKitDialog(saveDialog);
    return 0;
}

int plotdipDisplayPrinterInstancesDialogBCB(const char*, const char*, const char* parameter) {
    prdb_display_dialog(parameter);
    return 1;
}

// The member's name is also the field's name in the dialog definition, so renaming a member cuts
// its field off.
#define PLOTTER_FIELD(member) DA_FIELD(plotdev_dialog_t, #member, member)
// Fields count from 1 and the array from 0: PEN_FIELD(3) ties "pen3" to pens[2].
#define PEN_FIELD(number) DA_FIELD(plotdev_dialog_t, "pen" #number, pens[number - 1])
constexpr da_field_t fields[] = {
    PLOTTER_FIELD(command_string), PLOTTER_FIELD(device),      PLOTTER_FIELD(plottype),  PLOTTER_FIELD(size_h),      PLOTTER_FIELD(size_b),
    PLOTTER_FIELD(txt_OffsetX),    PLOTTER_FIELD(txt_OffsetY), PLOTTER_FIELD(extension), PLOTTER_FIELD(colour_mode), {}};
constexpr da_field_t penFields[] = {PEN_FIELD(1),  PEN_FIELD(2),  PEN_FIELD(3),  PEN_FIELD(4),  PEN_FIELD(5),
                                    PEN_FIELD(6),  PEN_FIELD(7),  PEN_FIELD(8),  PEN_FIELD(9),  PEN_FIELD(10),
                                    PEN_FIELD(11), PEN_FIELD(12), PEN_FIELD(13), PEN_FIELD(14), {}};
constexpr da_field_t saveFields[] = {DA_FIELD(plotdip_savedb_dialog_t, "save_choice", save_choice), {}};

}  // namespace

DA_RECORD(plotdev_dialog_t);
DA_RECORD(plotdip_savedb_dialog_t);
DA_DIALOG(plotdip_db_nt, fields);
DA_DIALOG(plotdip_penmap, penFields);
DA_DIALOG(plotdip_savedb_dialog, saveFields);
DA_CALLBACK(plotdip_listCB);
DA_CALLBACK(plotdip_insert_plotterCB);
DA_CALLBACK(plotdip_update_plotterCB);
DA_CALLBACK(plotdip_delete_plotterCB);
DA_CALLBACK(plotdipBrowsePlotter);
DA_CALLBACK(plotdip_penmapCB);
DA_CALLBACK(plotdip_penmapokCB);
DA_CALLBACK(plotdip_ok_plotterCB);
DA_CALLBACK(plotdip_ok_savedb);
DA_CALLBACK(plotdipDisplayPrinterInstancesDialogBCB);

void prdb_close_dialogs() {
    // Has to be asked before the dialogs are deleted. isChanged alone doesn't tell, as it stays
    // set after a save or "Not now"; by then both dialogs are gone, so nothing is saved twice.
    const bool isUnsaved = isChanged && (diaIsDialogDisplayed(mainDialog) || diaIsDialogDisplayed(saveDialog));
    for (const char* dialog : {printerDialog, penDialog, mainDialog, saveDialog}) diaDeleteKitDialog(dialog);
    if (isUnsaved && !cmdHasModelFolder()) msgShowMessageDialog("prdb", "printers_not_saved");
    if (isUnsaved && cmdHasModelFolder()) prdb_save_to_folder(PRDB_MODEL_FOLDER);
}

int prdb_display_dialog(const char* mode) {
    // Asked before the dialog is shown, as afterwards the answer would be yes in any case.
    const bool isOpen = diaIsDialogDisplayed(mainDialog), canEdit = mode && std::string_view(mode) == "edit";
    if (!diaShowKitDialog(mainDialog, "plotdip_db_nt", &record)) return 0;
    const diaCurrentDialogScope_c dialog{mainDialog};
    for (const char* field : {"update", "insert", "delete", "size_h", "size_b", "plottype", "device", "command_string", "extension",
                              "txt_OffsetX", "txt_OffsetY", "colour_mode", "browse_printer"})
        diaSetFieldAttributeFlag(field, diaFieldSensitive, canEdit);
    // A second call while the dialog is open only switches between viewing and editing. Going on
    // would overwrite typed values and forget that there are unsaved changes.
    if (isOpen) return 1;
    isChanged = false;
    const std::vector<std::string> names = prdb_device_names();
    const std::string first = names.empty() ? "" : names[0];
    fillDevices(first);
    showDevice(first);
    return 1;
}
