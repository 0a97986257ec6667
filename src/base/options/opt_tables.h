#pragma once

// The options that the system knows from the start, in two constant tables, and the lists in which the advanced options dialog shows them.

#include <span>

enum optType_e { optBool = 1, optInt, optDouble, optString };
enum optLevel_e { optSystem = 1, optUser, optModel, optDrawings };  // model and drawings options exist while a model is open

enum optFlags_e {
    optHidden = 1,      // in no list; files and dumps show it only when it differs from its default
    optNumbering = 256  // affects numbering
};
enum optUndefined_e {
    optAlwaysDefined = 0,
    optEmptyUnlessTrue = 1,     // the text of a boolean is "TRUE" or empty
    optUndefinedIfMinusOne = 2  // -1 means that the option has no value
};

struct optOptionEntry_t {
    const char* pVariable;  // its label key is "albl_" and this name, its description key "desc_" and this name
    optType_e type;
    optLevel_e level;
    const char* defaultText;  // "TRUE" or "FALSE" for booleans
    int scope = 1;            // a change takes effect: 1 at once, 2 when the model is opened again, 3 at the next start
    int flags = 0;
    optUndefined_e undefinedMode = optAlwaysDefined;
};
std::span<const optOptionEntry_t> optMainTable();
std::span<const optOptionEntry_t> optDialogTable();  // the settings of the model options dialog

struct optOptionCategory_t {
    const char *labelKey, *option;
};
std::span<const optOptionCategory_t> optCategories();  // the options of a category stand together
