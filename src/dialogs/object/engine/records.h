#pragma once

// Dialogs that are made from input definitions. An object dialog ("beam", "joint") holds dialog objects: its only one, or one for each
// component. These hold attributes, each at once the definition of a field and its values. Operations mean the current dialog object of
// the current object dialog; who changes these for a while uses diaObjectDialogScope_c.

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "corpa/model/settings.h"
#include "dialogs/object/current_dialog_object.h"
#include "dialogs/object/engine/value_types.h"
#include "dialogs/object/object_dialogs.h"
#include "fenestra/binding.h"

struct od_callback_s {
    da_handler_t function = nullptr;  // da_bind<f>
    std::string parameter;
};

struct od_option_s {
    std::string label;  // or the name of a bitmap
    int value = 0;
    std::string text;  // the value in an OD_STRING_OPTION
};

enum od_row_e { OD_ROW_ABOVE = 1001, OD_SECOND_ROW_ABOVE, OD_ROW_BELOW, OD_BOLT_BOARD, OD_WELD_BOARD };  // in the place of a tab number

struct od_attribute_s {
    std::string name, label;
    int labelWidth = 0;
    std::string toggleName;  // of the check box that enables it; several attributes may share one
    bool hasToggle = false;  // the check box stands beside this one
    od_value_type_e value_type = OD_INTEGER;
    od_unit_kind_e unitKind = OD_UNIT_NOTHING;
    int flagA = 0, flagB = 0;
    bool isReadOnly = false;
    int x = 0, y = 0, width = 0, height = 0, toggleDx = 0, toggleDy = 0;  // in the units of definitions
    int textLength = 19;
    int subDialog = 1;  // 1 the dialog itself, 2 its bolts, 3 its welds
    int tab = 0;
    int kitObject = 0;
    od_value_s applied, dialog;
    std::vector<od_option_s> options;
    int optionOffset = 0;    // 1: the menu's values are one above the attribute's, and its 0 means unset
    int defaultOption = -1;  // an index
    od_callback_s fieldCallback, formatCallback;

    od_kind_e Kind() const { return od_storage_kind(value_type); }
    bool OwnsToggle() const { return hasToggle && !toggleName.empty(); }
    int DefaultValue() const {  // of its menu; -1: none
        const bool isListed = !optionOffset && defaultOption >= 0 && defaultOption < int(options.size());
        return isListed ? options[defaultOption].value : defaultOption;
    }
};

enum od_object_flag_e { OD_SYSTEM_NUMBER = 1, OD_LISTED_MACRO = 2, OD_PLUGIN_DIALOG = 0x400 };

struct od_object_s {
    ~od_object_s();  // takes its kit dialogs with it

    od_class_s* objectDialog = nullptr;
    int number = 0;  // of the component; -1 counts as 1 in names
    int flags = 0;
    std::string name, secondText, helpText;
    int iconMenuNumber = -1, symbolNumber = 0;
    double heightFactor = 0, widthFactor = 0, rotation = 0, slant = 0;
    int repeatCount = 0;  // how many secondary parts
    int inputType = 0, pointCount = 0;
    int dependMenuNumber = 0, screwType = 0, standardJoint = 0, originType = 0, autodirType = 0;  // as the definition gives them
    bool switchA = false, switchB = false;
    std::vector<std::pair<int, int>> inputSteps;             // type of command, count
    bool valuesLoaded = true;                                // false: the file "standard" is read before the next use
    std::vector<std::pair<od_value_s, od_value_s>> defined;  // applied and dialog values of the attributes, as the first reading found them
    int kitHandle = 0;
    model::RestraintValues_c restraints;  // what its dialog shows one section of

    std::vector<std::unique_ptr<od_attribute_s>> attributes;                // in the order of fields and files; walk od_attributes
    std::unordered_map<std::string, od_attribute_s*> byName, byToggleName;  // the first of each name; of toggles their owner
};

struct od_class_s {
    std::string name;
    std::string extension;      // of its attribute files, with the dot
    std::string kitDialogName;  // empty: each dialog object has its own, by its number
    std::vector<std::unique_ptr<od_object_s>> objects;
    od_object_s* current = nullptr;
    int shownNumber = 0;  // of the dialog object whose kit dialogs are on the screen
};

// --- The registry

const std::map<std::string, std::unique_ptr<od_class_s>>& od_object_dialogs();
od_class_s* od_find_object_dialog(const std::string& name);  // null without one; nothing becomes current
bool od_object_dialog_exists(const std::string& name);
od_class_s* od_find_or_create_object_dialog(const std::string& name, const std::string& extension, const std::string& kitDialogName);
int od_delete_object_dialog(const std::string& name);  // closes it first. When it was current, the first by name is. 0: there is none

inline od_class_s** odGetCurrentClass() { return od_current_object_dialog(); }
od_object_s* od_current_object();         // null without one
od_attribute_s** od_current_attribute();  // the one that was defined last

// --- The current object dialog

od_object_s* od_object_by_number(int number);  // or else number 0
int od_select_object(int number);              // the same; 0 leaves the dialog without a current object
int od_select_object_by_kit_name(const std::string& kitDialog);
int od_get_current_object_index();
std::string od_get_attribute_file_extension();

// --- Its current dialog object

void od_load_object_values(od_object_s&);                         // from the file "standard", unless they are loaded
void od_take_defined_values(od_object_s&);                        // as its definition has them. At the first call it learns them
std::vector<od_attribute_s*> od_attributes(int subDialog = 0);    // after that; 0: of all. Empty without a current object
od_attribute_s* od_find_attribute(const std::string& name);       // menus and labels also without their prefix ("j12_")
od_attribute_s* od_label_attribute(const std::string& field);     // the field, or else its label
od_attribute_s* od_attribute_by_toggle_name(const std::string&);  // that owns this check box
std::string od_decorated_name(const std::string& name);           // "m12_name", "j12_name", "fa_extension_name"
bool od_attribute_has_menu_alias(int valueType, int subDialog, const std::string& name);
int od_count_tab_fields(int subDialog, int tab);

// --- Names of kit dialogs

std::string od_kit_dialog_name(const std::string& base, int number, bool isNumbered);
std::string od_object_kit_dialog_name(int number);                    // of the current object dialog: its fixed name, or the numbered one
std::string od_sub_dialog_kit_name(int subDialog);                    // of the dialog object last shown: "joint_12", "joint_12_bolt"
std::string od_sub_dialog_kit_name(int subDialog, int number);        // of any
std::string od_get_object_dialog_name(const std::string& kitDialog);  // and back: "joint"

// --- Kit dialogs that were built from attributes

void od_remember_kit_dialog(const std::string& name, int handle);
int od_created_kit_dialog(const std::string& name);  // -1 without one
int od_forget_kit_dialog(const std::string& name);   // deletes it in the kit; 1 when there was one
