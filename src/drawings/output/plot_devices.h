#pragma once

// The table of the user's plot devices: where drawings go, on which paper, with which pens. Empty at the start; the first question after a
// model was opened loads it from "plotdev.bin" in the folder of the model, the project, the firm or QZ_DRIVER.

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct PlotDeviceEntry {      // a row of the table and of its file
    char command_string[61];  // the name
    char device[61];          // "DWG", "DXF" or a printer
    char plottype[11];        // the paper as prdb_paper_code reads it; behind the 0 in byte 8 "=" and the colours
    int32_t orientation;
    int32_t size_h, size_b;  // of the paper in millimetres, where its code has none; 0: as large as the drawing
    char extension[11];      // of files
    int32_t pens[14];        // thickness of printed lines in tenths of a millimetre; in CAD files their colours
    int32_t xoffset, yoffset;
};
static_assert(sizeof(PlotDeviceEntry) == 224);

enum prdbColours_e { PRDB_BLACK = 0, PRDB_COLOURS = 1, PRDB_GREY = 2 };
int prdb_paper_code(const PlotDeviceEntry&);
int prdb_colour_mode(const PlotDeviceEntry&);
void prdb_set_paper(PlotDeviceEntry&, std::string_view code, int colours);

int prdb_create_tables();                                 // once, when the program starts
int prdb_load_db();                                       // 0: no table could be read
bool prdb_clear_table();                                  // when the model is closed
std::vector<std::string> prdb_device_names();             // "9" before "10", then by letters
int prdb_compare_names(const char* a, const char* b);     // that order
bool prdb_find(std::string_view name, PlotDeviceEntry&);  // false leaves the entry
bool prdb_is_of_model();                                  // the table lies in the model's folder

// 1 done; 0 after a message.
int prdb_insert(const PlotDeviceEntry&);
int prdb_update(const PlotDeviceEntry&);  // the one of that name
int prdb_delete(const PlotDeviceEntry&);
enum prdbFolder_e { PRDB_NOWHERE, PRDB_MODEL_FOLDER, PRDB_DRIVER_FOLDER };
int prdb_save_to_folder(int choice);

// For catalogs of other programs
bool plotdip_device_fields(std::string_view name, PlotDeviceEntry&);
inline std::vector<std::string> plotdip_device_names() { return prdb_device_names(); }

int ShowMessageByKey(std::string_view group, std::string_view key, bool isError);  // an error is a prompt, with the bell
void msgClearPromptAndInfo();
