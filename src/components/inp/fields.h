#pragma once

// Fields that the system adds to the dialog of the current dialog object. Each becomes the current attribute, which the engine's setters
// mean. A name that is taken makes no field and leaves no current attribute, so that the setters behind it do nothing.

#include <initializer_list>
#include <span>
#include <string>

#include "dialogs/object/engine/definitions.h"

enum InpPage_e {
    INP_PICTURE_PAGE = 1,
    INP_PARTS_PAGE = 2,
    INP_ATTRIBUTE_PAGE = 3,
    INP_GENERAL_PAGE = 4,
    INP_NOTCH_PAGE = 5,
    INP_ANALYSIS_PAGE = 32,
    INP_POSITION_PAGE = 64,
    INP_ASSEMBLY_PAGE = 100,
};
enum InpGroup_e { INP_MAIN_DIALOG = 1, INP_BOLT_DIALOG, INP_WELD_DIALOG };

struct InpPlace_s {
    int x = 0, y = 0, width = 0, height = 24;
};
struct InpBox_s {  // the check box that enables a field
    std::string name{};
    bool isOwned = true;
};
struct InpLabel_s {  // in front of a field
    std::string key{};
    int width = 0;
};
struct InpOption_s {
    const char* label;
    int value;
};
struct InpExtent_s {
    int right = 0, bottom = 0;
};

void inp_set_page(int page);  // for the fields to come; OD_BOLT_BOARD and OD_WELD_BOARD are dialogs of their own
InpExtent_s inp_group_extent(InpGroup_e);

bool inp_add_field(int valueType, int unitKind, const std::string& name, InpPlace_s, const InpBox_s& = {}, const InpLabel_s& = {});
bool inp_add_label(const std::string& name, const std::string& key, InpPlace_s, int labelWidth = 0);  // the key may name a picture
bool inp_add_button(const std::string& name, const std::string& key, InpPlace_s, da_handler_t, const char* parameter = "",
                    const InpBox_s& = {});
bool inp_add_distance(const std::string& name, InpPlace_s, const InpBox_s&, const InpLabel_s& = {});        // begins at 0
bool inp_add_unset_distance(const std::string& name, InpPlace_s, const InpBox_s&, const InpLabel_s& = {});  // begins empty
bool inp_add_menu(const std::string& name, InpPlace_s, const InpBox_s&, std::initializer_list<InpOption_s>, int unitKind = OD_UNIT_NOTHING);
bool inp_add_check_box(const std::string& name, InpPlace_s, const InpBox_s&, bool isOn);
void inp_add_hole_menus(InpPlace_s type, const InpLabel_s& typeLabel, InpPlace_s direction, const InpLabel_s& directionLabel);
void inp_add_sub_dialog_buttons(const std::string& prefix, InpGroup_e);  // "bolt_OK_button" and five more, below all its fields

void inp_format_as_length();
void inp_format_as_angle();
void inp_format_as_distance_list();
void inp_add_select_button(int unitKind, const std::string& field, int x, int y);  // the field stays the current attribute

class InpTextLengthScope_c {  // of the text fields that are made meanwhile
public:
    explicit InpTextLengthScope_c(int length) : before(od_set_default_text_length(length)) {}
    ~InpTextLengthScope_c() { od_set_default_text_length(before); }
    InpTextLengthScope_c(const InpTextLengthScope_c&) = delete;
    InpTextLengthScope_c& operator=(const InpTextLengthScope_c&) = delete;

private:
    int before;
};

const char* inp_on_off_label();  // a text or a picture, by QZ_JOINT_DIALOG_USE_ON_OFF_TEXT as it was when first asked for

// --- Ready-made lists for the current attribute; each takes the initial value

#define OPTION_LIST(name, ...) void name(int initial);
#include "components/inp/option_lists.inc"
#undef OPTION_LIST

// The list or the button that belongs to the unit kind. The place is that of the button.
void inp_fill_default_options(int unitKind, const std::string& field, int x, int y, int selection, bool isParameter);
void inp_fill_analysis_application_options();
