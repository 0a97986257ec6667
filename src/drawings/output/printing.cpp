/*
 * Keeps the settings of the printers in memory and turns those of the current one into a device
 * for output. Printers are added when first selected or chosen in the print dialog, and the
 * setters then change the stored settings of the current one. ntprn_create_dc reads them last, so
 * paper, orientation, scale and copies have to be set before it. The two printer sets are
 * separate, whereas file output, multisheet and sheet counts are shared by both.
 */
#include "drawings/output/printing.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <utility>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "lineara/output.h"

namespace {

// Bits of PrinterSettings_s::fields that tell which values were set on purpose.
// ntprn_get_paper_size, for one, uses the stored lengths only when both their bits are set.
enum Field_e : uint32_t { ORIENTATION = 1, PAPER_SIZE = 2, PAPER_LENGTH = 4, PAPER_WIDTH = 8, SCALE = 0x10, COPIES = 0x100 };
constexpr int ownSize = 256;

struct Set_s {
    std::map<std::string, os::PrinterSettings_s, std::less<>> printers;  // by name
    std::string current;                                                 // empty: none
};
std::array<Set_s, 2> sets;
size_t active = 0;

bool isToFile = false, isMultisheet = false;
ntprnSheets_s sheets;

Set_s& set() { return sets[active]; }

enum DialogMode_e { NO_DIALOG, AT_FIRST_USE, EVERY_TIME };
DialogMode_e dialogMode() {
    const std::string option = optOptions_c::Get().GetString("QZ_USE_PRINTDLG");
    return option.empty() ? NO_DIALOG : option.find("EVERY") == option.npos ? AT_FIRST_USE : EVERY_TIME;
}

// Selects the default printer when none is current, which may bring up the print dialog. The
// pointer is to the printer that is current now, so it has to be fetched again after anything that
// can choose another.
os::PrinterSettings_s* current() {
    if (set().current.empty() && !ntprn_select_printer()) return nullptr;
    return &set().printers[set().current];
}

// Changes the stored settings in place, so they hold for later plots on the same printer and in
// the same set. Without a printer the change isn't run and the result is false.
template <class Change>
bool change(Change change) {
    os::PrinterSettings_s* settings = current();
    if (settings) change(*settings);
    return settings;
}

bool isValid(os::PrinterSettings_s& settings) {
    return optOptions_c::Get().GetBool("QZ_DO_NOT_VALIDATE_DEVMODE") || os::Validate(settings);
}

}  // namespace

// --- Printers

std::string ntprn_default_printer_name() { return os::DefaultPrinter(); }

// A printer that is known already is just made current, with its earlier settings. For a new one
// the system's settings are taken, and the dialog may then change them.
bool ntprn_select_printer(const std::string& asked) {
    const std::string name = asked.empty() ? os::DefaultPrinter() : asked;
    if (!set().printers.contains(name)) {
        const auto settings = os::GetSettings(name);
        if (settings) {
            set().printers[name] = *settings;
            set().current = name;
        }
        // The printer is already current at this point, so the dialog starts with it and its
        // settings. Cancelling keeps the system's settings and is no failure.
        const bool isChosen = dialogMode() == AT_FIRST_USE && ntprn_print_dialog();
        if (settings) set().current = name;  // the dialog sets printers up; which one a plot goes to is the device's choice
        if (!settings && !isChosen) logPrintf(2, "Warning: there is no printer \"%s\"\n", name.c_str());
        return settings || isChosen;  // no other printer stands in for one that is gone
    }
    set().current = name;
    return true;
}

// Any number other than 1 means set 0. Hand the result back in a second call to restore the
// earlier set.
int ntprn_use_printer_set(int wanted) { return static_cast<int>(std::exchange(active, wanted == 1 ? 1u : 0u)); }

// The stored settings go in as text and come back as text. If that can't be read, the chosen
// printer's usual settings are taken; if there are none either, nothing is stored and the current
// printer stays.
bool ntprn_print_dialog() {
    std::string printer = set().current, text = printer.empty() ? "" : set().printers[printer].ToText();
    if (dad_chooseprinter("main_frame", &printer, &text) != 1 || printer.empty()) return false;
    const auto chosen = os::PrinterSettings_s::FromText(text);
    const auto usual = chosen ? chosen : os::GetSettings(printer);
    if (!usual) return false;
    set().printers[printer] = *usual;
    set().printers[printer].printer = printer;
    set().current = printer;
    return true;
}

std::unique_ptr<NtDevice_s> ntprn_create_dc() {
    os::PrinterSettings_s* settings = current();
    // Asks the user when there are no settings, when the option wants it each time, or when the
    // settings are not valid. Only in these cases does a cancel mean that there is no device.
    if ((!settings || dialogMode() == EVERY_TIME || !isValid(*settings)) && !ntprn_print_dialog()) return nullptr;
    // The dialog may have made another printer current, so the earlier pointer must not be used
    // any more.
    settings = current();
    double width = 0, height = 0;
    // The result is ignored on purpose: for unknown paper the sizes are those of A4, already
    // turned for landscape.
    ntprn_get_paper_size(width, height);
    auto device = std::make_unique<NtDevice_s>();
    device->printer = set().current;
    device->port = ntprn_port_is_file(set().current) ? "FILE:" : "";
    device->paperWidth = width;
    device->paperHeight = height;
    device->orientation = settings->orientation == 2 ? 2 : 1;
    device->copies = std::max(settings->copies, 1);
    device->scalePercent = settings->scale > 0 ? settings->scale : 100;
    device->options = settings->options;
    return device;
}

std::map<std::string, std::string>* ntprn_options() {
    os::PrinterSettings_s* settings = current();
    return settings ? &settings->options : nullptr;
}

bool ntprn_port_is_file(std::string_view printer) {
    return std::ranges::any_of(os::ListPrinters(), [&](const auto& p) { return p.name == printer && p.port.starts_with("FILE:"); });
}

bool ntprn_writes_file(std::string_view printer) { return isToFile || ntprn_port_is_file(printer); }
bool ntprn_file_output_allowed() { return ntprn_writes_file(set().current); }

std::vector<std::string> ntprn_list_printers() {
    std::vector<os::Printer_s> printers = os::ListPrinters();
    // Puts true before false, and being stable keeps the system's order within local and other
    // printers. Of equal names the first stays.
    std::ranges::stable_sort(printers, std::greater(), &os::Printer_s::local);
    std::vector<std::string> names;
    for (const os::Printer_s& printer : printers)
        if (!std::ranges::count(names, printer.name)) names.push_back(printer.name);
    return names;
}

// --- Settings

bool ntprn_set_orientation(bool portrait) {
    return change([=](auto& s) {
        s.fields |= ORIENTATION;
        s.orientation = portrait ? 1 : 2;
    });
}
bool ntprn_set_copies(int copies) {
    return change([=](auto& s) {
        s.fields |= COPIES;
        s.copies = copies;
    });
}
bool ntprn_set_scale(double scale) {
    return change([=](auto& s) {
        s.fields |= SCALE;
        s.scale = static_cast<int>(scale * 100);
    });
}
bool ntprn_set_custom_paper(double width, double height) {
    return change([=](auto& s) {
        // The paper size bit is cleared, as the lengths now define the paper. They are kept in
        // tenths of a millimetre: 210.5 becomes 2105.
        s.fields = (s.fields & ~PAPER_SIZE) | PAPER_LENGTH | PAPER_WIDTH;
        s.paperWidth = static_cast<int>(std::lround(10 * width));
        s.paperLength = static_cast<int>(std::lround(10 * height));
    });
}

// Translates a code of the device table: -1 leaves the paper alone, 0 is a size of one's own, 1 to
// 18 stay as they are, and 19 to 24 are looked up, so 21 becomes 26. Other codes are logged and
// treated as one's own size.
bool ntprn_set_paper(int code, double height, double width) {
    if (code == -1) return current();
    static constexpr int further[] = {24, 25, 26, 39, 40, 41};  // the codes from 19 on
    int paper = code;
    if (code == 0) paper = optOptions_c::Get().GetBool("QZ_DO_NOT_USE_DMPAPER_USER") ? 0 : ownSize;
    if (code >= 19 && code <= 24) paper = further[code - 19];
    if (code < 0 || code > 24) {
        paper = ownSize;
        logPrintf(1, "Set papersize: unknown size\n");
    }
    const bool isSet = change([=](auto& s) {
        // Lengths of an earlier custom paper are removed, as ntprn_get_paper_size would prefer
        // them to the new code.
        s.fields = (s.fields & ~(PAPER_LENGTH | PAPER_WIDTH)) | PAPER_SIZE;
        s.paperSize = paper;
        s.paperLength = s.paperWidth = 0;
    });
    // Only one's own paper goes on to the lengths, and only if both are above zero. Mind the
    // order: height comes first here, but width in ntprn_set_custom_paper.
    return isSet && ((paper != 0 && paper != ownSize) || width <= 0 || height <= 0 || ntprn_set_custom_paper(width, height));
}

// Takes the translated code that is kept in paperSize, not the one of the device table. Sizes are
// whole millimetres, before any turning.
bool ntprn_paper_size_mm(int code, int& width, int& height) {
    static const std::map<int, std::pair<int, int>> sizes{
        {1, {215, 279}},  {2, {215, 279}},  {18, {215, 279}}, {3, {279, 431}},   {17, {279, 431}}, {4, {431, 279}},
        {5, {215, 355}},  {6, {139, 215}},  {7, {184, 266}},  {8, {297, 420}},   {9, {210, 297}},  {10, {210, 297}},
        {11, {148, 210}}, {12, {250, 354}}, {13, {182, 257}}, {14, {215, 330}},  {41, {215, 330}}, {15, {215, 275}},
        {16, {254, 355}}, {24, {431, 558}}, {25, {558, 863}}, {26, {863, 1117}}, {39, {377, 279}}, {40, {215, 304}}};
    const auto found = sizes.find(code);
    std::tie(width, height) = found == sizes.end() ? std::pair(0, 0) : found->second;
    return found != sizes.end();
}

// Lengths set on purpose win over the paper code, and A4 is the last resort. Turning comes at the
// end and applies to all three, so unknown paper in landscape gives 297 by 210 and false.
bool ntprn_get_paper_size(double& width, double& height) {
    const os::PrinterSettings_s* settings = current();
    width = height = 0;
    if (settings && (settings->fields & PAPER_LENGTH) && (settings->fields & PAPER_WIDTH)) {
        width = settings->paperWidth / 10.0;
        height = settings->paperLength / 10.0;
    } else if (int across = 0, along = 0; settings && ntprn_paper_size_mm(settings->paperSize, across, along)) {
        width = across;
        height = along;
    }
    const bool isKnown = width > 0 && height > 0;
    if (!isKnown) {
        width = 210;
        height = 297;
    }
    if (settings && settings->orientation == 2) std::swap(width, height);
    return isKnown;
}

// --- The run

bool ntprn_set_print_to_file(bool on) { return std::exchange(isToFile, on); }
bool ntprn_set_multisheet(bool on) { return std::exchange(isMultisheet, on); }
bool ntprn_get_multisheet() { return isMultisheet; }
void ntprn_set_sheet_counts(ntprnSheets_s counts) { sheets = counts; }
ntprnSheets_s ntprn_get_sheet_counts() { return sheets; }

// "5,8" gives 5 across and 8 along, and "5" alone gives 5 for both. Negative values count as 0.
ntprnBorder_s ntprn_multisheet_border() {
    const std::string option = optOptions_c::Get().GetString("QZ_PRINT_MULTISHEET_BORDER");
    const size_t comma = option.find(',');
    const double x = std::max(tool_atof(option.substr(0, comma).c_str()), 0.0);
    return {x, comma == option.npos ? x : std::max(tool_atof(option.substr(comma + 1).c_str()), 0.0)};
}
