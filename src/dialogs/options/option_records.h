#pragma once

// The options dialog edits some 640 options through four records: its fields are bound to them, and files of options (option_files.h) keep
// them field by field. Reading fills a record from the options, writing sets those options that differ.

#define OPTION_INT(member, field, option, value) int member = value;
#define OPTION_BOOL OPTION_INT
#define OPTION_DOUBLE(member, field, option, value) double member = value;
#define OPTION_TEXT(member, size, field, option, value) char member[size] = value;
#define OPTION_LABEL OPTION_TEXT
struct dia_option_settings_t {
#include "dialogs/options/general_options.inc"
};
struct dia_autosave_dialog_t {
#include "dialogs/options/autosave_options.inc"
};
struct dia_units_t {
#include "dialogs/options/unit_options.inc"
};
struct dia_combination_attributes_t {  // its analysis code is the place in the dialog's menu, from 1
#include "dialogs/options/load_options.inc"
};
#undef OPTION_INT
#undef OPTION_BOOL
#undef OPTION_DOUBLE
#undef OPTION_TEXT
#undef OPTION_LABEL

#include <span>
#include <string_view>

#include "base/attributes/attribute_resources.h"

struct diaOptionRecords_s {
    dia_option_settings_t general;
    dia_units_t units;
    dia_combination_attributes_t loads;
    dia_autosave_dialog_t autosave;
};
diaOptionRecords_s& diaOptionRecords();  // those of the dialog

void ReadGeneralOptions(dia_option_settings_t&);
void ReadAutosaveOptions(dia_autosave_dialog_t&);
void ReadUnitOptions(dia_units_t&);
void ReadLoadModellingOptions(dia_combination_attributes_t&);
void ReadAllOptions(diaOptionRecords_s&);

// The user's own options, of snapping and autosave, are only written with force: by the dialog. Then the model asks to be saved, too.
void WriteGeneralOptions(const dia_option_settings_t&, bool force);
void WriteAutosaveOptions(const dia_autosave_dialog_t&, bool force);
void WriteUnitOptions(const dia_units_t&, bool force);
void WriteLoadModellingOptions(const dia_combination_attributes_t&, bool force);
void WriteAllOptions(const diaOptionRecords_s&, bool force);

struct diaOptionField_s {
    std::string_view member, field, option;        // the last two may be empty
    enum { Int, Bool, Double, Text, Label } kind;  // a label's text may be a key, which the user sees translated
    int offset, size;
};
std::span<const diaOptionField_s> diaGeneralOptionFields();
std::span<const diaOptionField_s> diaAutosaveOptionFields();
std::span<const diaOptionField_s> diaUnitOptionFields();
std::span<const diaOptionField_s> diaLoadOptionFields();
std::span<const gr_resource_t> diaOptionLayouts();  // of the four records, for files

bool diaHasOptionEffect(std::string_view option);  // whether anything in the program asks for it
