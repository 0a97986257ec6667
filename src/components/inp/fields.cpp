/*
 * Creates dialog fields through one function, inp_add_field, on which the other helpers build by
 * adding a format, a value, options or a callback. Two pieces of state link the calls: the group
 * kept here, which inp_set_page chooses, and the engine's current attribute, which the setters act
 * on. So a page is selected first, then a field is made, then its properties are set before the
 * next field follows. If a field cannot be made, the current attribute is cleared, which keeps
 * later setters off the field before it.
 */
#include "components/inp/fields.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "dialogs/controls/value_formats.h"
#include "dialogs/object/engine/building.h"
#include "dialogs/object/engine/buttons.h"
#include "dialogs/object/engine/unit_kinds.h"

namespace {

// Unit kinds that inp_fill_default_options tells apart by number, next to the named ones; case
// labels need them as constants.
constexpr int hookUnit = 62, crossBarUnit = 63;
constexpr const char* holdsNumber = "QZ_MACRO";  // tells a formatter that the value is a number in internal units

// Goes into each field that inp_add_field makes, so it has to agree with the page; inp_set_page
// sets both together.
InpGroup_e group = INP_MAIN_DIALOG;

void fillList(int initial, int highest, int fallback, bool isOffset, std::initializer_list<InpOption_s> options) {
    for (const InpOption_s& option : options) od_add_option_value(option.label, option.value);
    // An initial value outside 0 to highest gives way to the fallback, and a negative fallback
    // selects nothing. With highest 3 and fallback 0, an initial 7 becomes 0; with fallback -1 it
    // leaves the list without a selection.
    if (initial < 0 || initial > highest) initial = fallback;
    if (initial >= 0) {
        od_set_attribute_value(initial);
        od_set_attribute_default_option(initial);
    }
    od_set_attribute_option_offset(isOffset);
}

}  // namespace

void inp_set_page(int page) {
    od_set_new_attribute_tab(page);
    // Any page other than the two boards belongs to the main dialog.
    group = page == OD_BOLT_BOARD ? INP_BOLT_DIALOG : page == OD_WELD_BOARD ? INP_WELD_DIALOG : INP_MAIN_DIALOG;
}

InpExtent_s inp_group_extent(InpGroup_e measured) {
    InpExtent_s extent;
    od_sub_dialog_extent(measured, &extent.right, &extent.bottom);
    return extent;
}

bool inp_add_field(int valueType, int unitKind, const std::string& name, InpPlace_s place, const InpBox_s& box, const InpLabel_s& label) {
    // The flag asks for a check box of the field's own. The name of the box is passed even when
    // the flag is off, so that a field can follow a box made by another.
    if (!od_create_attribute({valueType, unitKind, group, name, label.key, label.width, box.isOwned && !box.name.empty(), box.name, place.x,
                              place.y, place.width, place.height}))
        *od_current_attribute() = nullptr;
    return *od_current_attribute();
}

bool inp_add_label(const std::string& name, const std::string& key, InpPlace_s place, int labelWidth) {
    return inp_add_field(OD_LABEL, OD_UNIT_NOTHING, name, place, {}, {key, labelWidth});
}

bool inp_add_button(const std::string& name, const std::string& key, InpPlace_s place, da_handler_t callback, const char* parameter,
                    const InpBox_s& box) {
    // The callback is set only if the button was made; the result is false if either step fails.
    return inp_add_field(OD_PUSHBUTTON, OD_UNIT_NOTHING, name, place, box, {key}) && od_set_field_callback(callback, parameter);
}

bool inp_add_distance(const std::string& name, InpPlace_s place, const InpBox_s& box, const InpLabel_s& label) {
    if (!inp_add_field(OD_FLOAT, OD_UNIT_DISTANCE, name, place, box, label)) return false;
    inp_format_as_length();
    return true;
}

bool inp_add_unset_distance(const std::string& name, InpPlace_s place, const InpBox_s& box, const InpLabel_s& label) {
    return inp_add_distance(name, place, box, label) && od_set_attribute_value(OD_UNSET_DOUBLE);
}

bool inp_add_menu(const std::string& name, InpPlace_s place, const InpBox_s& box, std::initializer_list<InpOption_s> options,
                  int unitKind) {
    // No option is selected here. The menu stays current, so callers can add options or set a
    // value right after.
    if (!inp_add_field(OD_OPTION, unitKind, name, place, box)) return false;
    for (const InpOption_s& option : options) od_add_option_value(option.label, option.value);
    return true;
}

bool inp_add_check_box(const std::string& name, InpPlace_s place, const InpBox_s& box, bool isOn) {
    return inp_add_field(OD_TOGGLE, OD_UNIT_NOTHING, name, place, box) && od_set_attribute_value(int(isOn));
}

void inp_add_hole_menus(InpPlace_s type, const InpLabel_s& typeLabel, InpPlace_s direction, const InpLabel_s& directionLabel) {
    // Only the callback needs the check, since the setters do nothing without a current attribute.
    if (inp_add_field(OD_OPTION, OD_UNIT_HOLE_TYPE, "holetype", type, {"holetype_en"}, typeLabel))
        od_attach_list_callback_by_unit_kind(OD_UNIT_HOLE_TYPE, "holetype");
    od_set_attribute_default_option(OD_UNSET_INTEGER);
    inp_add_field(OD_OPTION, OD_UNIT_HOLE_DIRECTION, "holedirection", direction, {"holedirection_en"}, directionLabel);
    od_set_attribute_default_option(OD_UNSET_INTEGER);
}

// Leaves the page on the board of the sub-dialog; fields for another page need a new inp_set_page.
void inp_add_sub_dialog_buttons(const std::string& prefix, InpGroup_e dialog) {
    inp_set_page(dialog == INP_BOLT_DIALOG ? OD_BOLT_BOARD : OD_WELD_BOARD);
    // Measured once before the first button, as the buttons themselves would push the bottom down
    // and each would land lower than the last. A bottom of 300 puts the whole row at 320.
    const int y = inp_group_extent(dialog).bottom + 20;
    inp_add_button(prefix + "_OK_button", "jd_OK", {10, y, 80}, da_bind<od_sub_dialog_ok_cb>);
    inp_add_button(prefix + "_CANCEL_button", "jd_Cancel", {500, y, 80}, da_bind<od_sub_dialog_cancel_cb>);
    inp_add_button(prefix + "_on_off_button", inp_on_off_label(), {400, y, 80}, da_bind<od_sub_dialog_on_off_cb>);
    inp_add_button(prefix + "_get_button", "jd_Get", {300, y, 80}, da_bind<od_sub_dialog_get_cb>);
    inp_add_button(prefix + "_modify_button", "jd_Modify", {200, y, 80}, da_bind<od_sub_dialog_modify_cb>);
    inp_add_button(prefix + "_apply_button", "jd_Apply", {100, y, 80}, da_bind<od_sub_dialog_apply_cb>);
}

// These three act on the current attribute and so must directly follow the field they format.
void inp_format_as_length() { od_set_format_callback(da_bind<diaFormatLength<10>>, holdsNumber); }
void inp_format_as_angle() { od_set_format_callback(da_bind<diaFormatQuantity<5>>, holdsNumber); }
void inp_format_as_distance_list() { od_set_format_callback(da_bind<diaFormatList<10>>, ""); }

void inp_add_select_button(int unitKind, const std::string& field, int x, int y) {
    // Remembered and put back, so that setters after the button still reach the field. Without a
    // field there is no button either.
    od_attribute_s* attribute = *od_current_attribute();
    if (!attribute) return;
    od_add_browse_button_by_unit_kind(unitKind, field, x, y);
    *od_current_attribute() = attribute;
}

const char* inp_on_off_label() {
    static const bool isText = optOptions_c::Get().GetBool("QZ_JOINT_DIALOG_USE_ON_OFF_TEXT");
    return isText ? "jd_On_off" : "on_off_button.bmp";
}

// The header expands the same list into declarations and this expands it into definitions, so a
// new entry in option_lists.inc yields both. The options are variadic because their braces contain
// commas.
#define OPTION_LIST(name, highest, fallback, isOffset, ...) \
    void name(int initial) { fillList(initial, highest, fallback, isOffset, {__VA_ARGS__}); }
#include "components/inp/option_lists.inc"
#undef OPTION_LIST

void inp_fill_default_options(int unitKind, const std::string& field, int x, int y, int selection, bool isParameter) {
    // Without this check a taken name would still get the button and callback of a field that was
    // not made.
    if (!*od_current_attribute()) return;
    if (od_unit_kind_has_browse_button(unitKind)) inp_add_select_button(unitKind, field, x, y);
    // The hook kind gets the list callback whatever od_unit_kind_has_list says about it.
    if (od_unit_kind_has_list(unitKind) || unitKind == hookUnit) od_attach_list_callback_by_unit_kind(unitKind, field);
    switch (unitKind) {
        case OD_UNIT_BOLT_SIZE:
        case OD_UNIT_STUD_SIZE:
        // Sizes and lengths begin empty instead of at 0.
        case OD_UNIT_STUD_LENGTH: od_set_attribute_value(OD_UNSET_DOUBLE); break;
        case OD_UNIT_HOLE_TYPE:
        case OD_UNIT_HOLE_DIRECTION:
        case OD_UNIT_BOLT_TYPE:
            // Fields that are not parameters keep the default option they have.
            if (isParameter) od_set_attribute_default_option(OD_UNSET_INTEGER);
            break;
        case OD_UNIT_YES_NO:
            if (isParameter) inp_fill_yes_no_options(selection);
            break;
        case OD_UNIT_WELD_TYPE: return weld_type_options(selection);
        case OD_UNIT_CHAMFER_TYPE: return inp_fill_chamfer_options(selection);
        case OD_UNIT_WELDING_SITE: return weld_site_picture_options(selection);
        case hookUnit: return inp_fill_hook_options(selection);
        case crossBarUnit: return inp_fill_crossbar_options(selection);
    }
}

void inp_fill_analysis_application_options() {
    if (!*od_current_attribute()) return;
    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    // An engine is offered only if its FEMimport property can be read and is exactly "1". The user
    // sees the display name with a translated suffix, while the option stores the internal name.
    for (const Engine_s& engine : library.GetEngines())
        if (std::string imports; library.GetEngineProperty(engine.name, "FEMimport", imports) && imports == "1")
            od_add_option_text(engine.displayName + " (" + diaGetLabelText("albl_ad_analysis_application") + ")", engine.name);
}
