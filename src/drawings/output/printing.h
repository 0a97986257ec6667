#pragma once

// The printers of the machine as plots use them. Each keeps the settings that were last chosen for it; one of them is current, by set: the
// plot run has set 0, others may use set 1 meanwhile. And what belongs to one run: printing to files, and on several sheets.

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "os/printer.h"

struct NtDevice_s;

bool ntprn_select_printer(const std::string& name = {});  // without a name the default one. False: it is not there
std::string ntprn_default_printer_name();
int ntprn_use_printer_set(int set);                   // the set before
std::unique_ptr<NtDevice_s> ntprn_create_dc();        // of the current printer; null: there is none, or the user has cancelled
bool ntprn_print_dialog();                            // the user chooses printer and settings; false: cancelled
std::map<std::string, std::string>* ntprn_options();  // of the current printer, as "sides", for its next documents; null: there is none
bool ntprn_port_is_file(std::string_view printer);
bool ntprn_writes_file(std::string_view printer);  // by itself, or as printing to files is on
bool ntprn_file_output_allowed();                  // the same of the current one
std::vector<std::string> ntprn_list_printers();    // the local ones first

// Settings of the current printer; false when there is none. Lengths in millimetres.
bool ntprn_set_orientation(bool portrait);
bool ntprn_set_copies(int);
bool ntprn_set_scale(double);
bool ntprn_set_custom_paper(double width, double height);
bool ntprn_set_paper(int deviceCode, double height, double width);  // a code of the device table; the size counts for papers of one's own
bool ntprn_get_paper_size(double& width, double& height);           // as it is turned; false and A4 when it has none
bool ntprn_paper_size_mm(int code, int& width, int& height);        // false and 0: unknown

// The run. Setters answer the value before.
bool ntprn_set_print_to_file(bool);
bool ntprn_set_multisheet(bool);
bool ntprn_get_multisheet();
struct ntprnSheets_s {
    int x = 1, y = 1;
};
void ntprn_set_sheet_counts(ntprnSheets_s);
ntprnSheets_s ntprn_get_sheet_counts();
struct ntprnBorder_s {  // by which neighbouring sheets overlap, once on each of them
    double x = 0, y = 0;
};
ntprnBorder_s ntprn_multisheet_border();
