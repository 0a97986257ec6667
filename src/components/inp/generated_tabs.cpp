/*
 * Builds the pages whose content is fixed in code: general, analysis, position, assembly and
 * notch. Each builder selects its page first and then adds fields from top to bottom, with labels
 * as separate fields beside them. The current dialog object decides on details such as the number
 * of secondary parts, the fields that are greyed and whether the third handle appears. On the
 * analysis page one field holds the values of several parts, packed as decimal digits in menus and
 * separated by semicolons in texts. The notch page alone is driven by a line of input.
 */
#include "components/inp/generated_tabs.h"

#include <algorithm>

#include "base/messages/message.h"
#include "components/inp/tokens.h"
#include "dialogs/controls/value_formats.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/engine/unit_kinds.h"
#include "dialogs/object/field_callbacks.h"
#include "fundora/text.h"

namespace {

// Fields of this height, 24, leave a gap of 4 between rows.
constexpr int fieldX = 374, rowHeight = 28;

// Has to run after the fields are made, since it looks them up by name. Names that are not found
// are skipped, so ac_root may be listed for kinds that lack it.
void grey(std::initializer_list<const char*> fields) {  // without effect here
    for (const char* name : fields)
        if (od_attribute_s* field = od_find_attribute(name)) field->isReadOnly = true;
}

// --- General

void addPositionToggle(const std::string& name, int x, int y, da_handler_t callback = da_bind<od_position_toggle_cb>,
                       const std::string& label = {}) {
    // The toggles do not own their check box; the DefinitionAxis label makes it, so that label has
    // to be added as well.
    inp_add_field(OD_TOGGLE, OD_UNIT_NOTHING, name, {x, y, 24}, {"DefinitionAxis_en", false}, {label});
    od_set_field_callback(callback, "");
    od_set_toggle_offset(-141, -58);
}

void addDefinitionAxis(InpComponentKind_e kind) {
    struct Toggle_s {
        const char* name;
        int seamX, seamY, x, y;
    };
    // Every toggle has two places, one on the slanted seam picture and one on a plain grid with
    // columns 194, 249, 304 and rows 140, 191, 240. The middle toggle is missing here because it
    // is added on its own.
    constexpr Toggle_s around[] = {{"TopLeft", 190, 172, 194, 140},      {"TopMiddle", 241, 199, 249, 140},
                                   {"TopRight", 289, 220, 304, 140},     {"MiddleLeft", 190, 208, 194, 191},
                                   {"MiddleRight", 271, 245, 304, 191},  {"BottomLeft", 190, 244, 194, 240},
                                   {"BottomMiddle", 223, 259, 249, 240}, {"BottomRight", 255, 273, 304, 240}};
    const bool isSeam = kind == INP_SEAM;
    inp_add_field(OD_LABEL, OD_UNIT_NOTHING, "DefinitionAxis", {44, 112, 360}, {"DefinitionAxis_en"},
                  {kind == INP_DETAIL ? "jd_detail_definition_axis" : "jd_definition_axis"});
    addPositionToggle("MiddleMiddle", isSeam ? 231 : 249, isSeam ? 230 : 191);
    // Means MiddleMiddle, the toggle just made; it is the one position that starts selected.
    od_set_attribute_value(1);
    // Details get a second column of three toggles with a picture of the plate.
    if (kind == INP_DETAIL) {
        addPositionToggle("UpMiddleLeft", 83, 160);
        addPositionToggle("UpMiddleMiddle", 83, 191);
        addPositionToggle("UpMiddleRight", 83, 223);
        inp_add_label("mdl_plate_axis", "mdl_plate_collplane.xbm", {21, 162, 200, 150});
    }
    for (const Toggle_s& toggle : around)
        addPositionToggle(toggle.name, isSeam ? toggle.seamX : toggle.x, isSeam ? toggle.seamY : toggle.y);

    inp_add_label("vertical_offset_lb", "jd_vertical_offset", {fieldX, 140, 120});
    inp_add_label("horizontal_offset_lb", "jd_horizontal_offset", {fieldX, 168, 120});
    inp_add_distance("vertical_offset", {520, 140, 112}, {"vertical_offset_en"});
    inp_add_distance("horizontal_offset", {520, 168, 112}, {"horizontal_offset_en"});
    inp_add_field(OD_INTEGER, OD_UNIT_NUMBER, "horizontal_position", {520, 196, 112}, {"DefinitionAxis_en", false});
    inp_add_field(OD_INTEGER, OD_UNIT_NUMBER, "vertical_position", {520, 224, 112}, {"DefinitionAxis_en", false});
    // Both branches use the name mdl_axis for a different picture, of which one is made.
    if (isSeam) {
        inp_add_label("Exact positions", "jd_Exact_positions", {216, 335, 360});
        // Unlike the other toggles, this one has a callback of its own.
        addPositionToggle("exact_positions", 190, 335, da_bind<od_exact_positions_cb>);
        inp_add_label("mdl_axis", "mdl_seam_collplanes.xbm", {105, 135, 200, 150});
    } else {
        inp_add_label("mdl_axis", "mdl_profile_collplane.xbm", {211, 162, 200, 150});
    }
}

void addPlainField(int valueType, const std::string& name, InpPlace_s place, const InpBox_s& box, const model::store::Value_t& value) {
    // The value has to suit the value type: callers pass an int with OD_INTEGER and a std::string
    // with OD_STRING.
    const int unitKind = valueType == OD_STRING ? OD_UNIT_TEXT : OD_UNIT_NUMBER;
    // Leaves before the formatter and the value if the name is taken.
    if (!inp_add_field(valueType, unitKind, name, place, box)) return;
    od_set_attribute_formatter_by_unit_kind(valueType, unitKind);
    od_set_attribute_value(value);
}

void addRuleGroup(const std::string& name, const std::string& labelName, const std::string& label, int y) {
    inp_add_label(labelName, label, {44, y, 200});
    if (!inp_add_field(OD_STRING_OPTION, OD_UNIT_NOTHING, name, {fieldX, y, 280}, {name + "_en"})) return;
    // The list starts with this single entry, which is also the selected value.
    od_add_option_text("albl_no_root", "albl_no_root");
    od_set_attribute_value(std::string("albl_no_root"));
}

// --- Analysis

int digitsOfParts(int main, int secondary, int secondaries) {
    while (secondaries-- > 0) main = 10 * main + secondary;
    // Packs one decimal digit per part, the main part first: 2 and 4 with three secondaries grow
    // from 2 over 24 and 244 to 2444. Without secondaries the main digit stands alone. A digit
    // must stay below 10, or it would spill into its neighbour.
    return main;
}

// The menu is still current on return, so callers can append options to it. The value may be a
// plain choice or the packed digits of digitsOfParts.
void addPartMenu(const std::string& name, InpPlace_s place, std::initializer_list<InpOption_s> options, int value, da_handler_t callback,
                 const std::string& parameter = {}) {
    inp_add_menu(name, place, {name + "_en"}, options, OD_UNIT_ANALYSIS_RESTRAINT);
    od_set_attribute_value(value);
    od_set_field_callback(callback, parameter.c_str());
}

void addPartTexts(const std::string& name, InpPlace_s place, const InpBox_s& box, const std::string& entry, int secondaries) {
    // One entry per part, main part included: "0.0" with two secondaries becomes "0.0;0.0;0.0".
    std::string text = entry;
    while (secondaries-- > 0) text += ';' + entry;
    inp_add_field(OD_STRING, OD_UNIT_ANALYSIS_RESTRAINT, name, place, box);
    od_set_attribute_value(text);
}

void add_restraints_sec_field(int secondaries) {
    inp_add_label("restraints_sec_lb", "jd_Restraints_sec", {44, 56, 250});
    // Value 0 is the primary part; the loop below appends the secondaries to the same menu under
    // their numbers.
    addPartMenu("restraints_sec", {fieldX, 56, 224}, {{"jd_Primary", 0}}, 0, da_bind<dia_restraint_section_cb>);
    const char* const key = "jd_Secondary";
    const char* text = msgLookupTranslation("j_d", key);
    // With a translation the entries are numbered, as in "1. " and the text. Without one, the bare
    // key is shown for every secondary and the values alone tell them apart.
    for (int part = 1; part <= secondaries; ++part) od_add_option_value(text ? std::to_string(part) + ". " + text : key, part);
}

const void* formatRotationSpring(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    constexpr int partialRelease = 3;  // holds the share that is kept
    const std::string name = field ? field : "";
    // The spring finds its type field by the part of its name before the underscore: rx_spring
    // reads rx_type. The meaning of the number depends on that type, so the format is chosen anew
    // at each call.
    const bool isShare = od_read_field(name.substr(0, name.find('_')) + "_type") == partialRelease;
    return isShare ? diaFormatQuantity<400>(dialog, field, type, value, typeName)
                   : diaFormatQuantity<210>(dialog, field, type, value, typeName);
}

// texts: jd_ux_type jd_uy_type jd_uz_type jd_rx_type jd_ry_type jd_rz_type
void addRelease(const std::string& axis, int y, int secondaries) {
    // Rotations differ from displacements in three ways: the free state is called pinned, partial
    // release is offered, and the spring gets a format that depends on the type.
    const bool isRotation = axis[0] == 'r';
    const std::string type = axis + "_type", upper = tools::AsciiUpper(axis);
    const da_handler_t changed = da_bind<dia_restraint_type_or_spring_cb>;
    // All parts start as fixed: with two secondaries the value is 111.
    const int fixed = digitsOfParts(1, 1, secondaries);
    inp_add_label(type + "_lb", "jd_" + type, {308, y, 30});
    addPartMenu(type, {fieldX, y, 112}, {{isRotation ? "jd_Pinned" : "jd_Free", 0}, {"jd_Fixed", 1}, {"jd_Spring", 2}}, fixed, changed,
                upper + "_TYPE");
    // Must come straight after addPartMenu, while the menu is still current.
    if (isRotation) od_add_option_value("jd_PartialRelease", 3);
    // Shares the check box that addPartMenu made for the type, so type and spring are enabled
    // together.
    addPartTexts(axis + "_spring", {490, y, 108}, {type + "_en", false}, "0.0", secondaries);
    // Type and spring use the same callback and are told apart by the parameter, for example
    // UX_TYPE and UX_SPRING.
    od_set_field_callback(changed, (upper + "_SPRING").c_str());
    od_set_format_callback(isRotation ? da_bind<formatRotationSpring> : da_bind<diaFormatQuantity<112>>, "QZ_MACRO");
}

// --- Position

void addPositionRow(const std::string& name, const char* label, int y, std::initializer_list<InpOption_s> options) {
    inp_add_label("/*" + name + "*/", label, {16, y, 100});
    inp_add_menu(name, {176, y, 112}, {name + "Enable"}, options, OD_UNIT_NUMBER);
    // Added last on purpose: the format that build_position_tab sets after each row is meant for
    // this value field.
    inp_add_field(OD_FLOAT, OD_UNIT_NUMBER, name + "Value", {292, y, 340}, {name + "Enable", false});
}

// --- Notches

// texts: jd_notch1_1 jd_notch1_2 jd_notch1_3 jd_notch1_4
void add_notch_widgets(int type) {
    // Higher types get a message and no fields. read_notch_line lets types up to 10 through to
    // here and goes on to its bracket check afterwards.
    if (type > 2) return void(inp_reject("add_notch_widgets: unknown type = %d \n", type));
    if (type == 2) inp_add_label("jnt_notch2_lb", "jnt_notch2.xbm", {44, 0, 120, 80}, 200);
    for (int row = 1; row <= 4; ++row) {
        const std::string name = "notch1_" + std::to_string(row);
        // Type 1 explains each distance with a text, type 2 with the one picture above. Both use
        // the same four names, so a second notch line in a dialog adds no further distances.
        inp_add_unset_distance(name, {480, 24 * row, 80}, {name + "_enable"}, type == 1 ? InpLabel_s{"jd_" + name, 470} : InpLabel_s{});
    }
}

}  // namespace

void inp_add_tab_page(const std::string& prefix, int page, const std::string& title, InpPlace_s place) {
    // A page gets one tab, however often it is asked for. In that case the current page does not
    // change, so callers must select it themselves.
    for (const auto& attribute : od_current_object()->attributes)
        if (attribute->value_type == OD_TAB_PAGE && attribute->tab == page) return;
    inp_set_page(page);
    inp_add_field(OD_TAB_PAGE, OD_UNIT_NOTHING, prefix + std::to_string(page), place, {}, {title});
    // The callback learns from its parameter which page the tab stands for.
    od_set_field_callback(da_bind<od_tab_changed_cb>, std::to_string(page).c_str());
}

void build_general_tab(bool allowsMultiple, InpComponentKind_e kind) {
    inp_set_page(INP_GENERAL_PAGE);
    inp_add_menu(
        "zsuunta", {fieldX, 0, 112}, {"zsuunta_en"},
        {{"jd_auto", 7}, {"jd_plus_y", 6}, {"jd_minus_y", 5}, {"jd_minus_x", 4}, {"jd_plus_x", 3}, {"jd_plus_z", 2}, {"jd_minus_z", 1}});
    // 7 is the automatic direction, the first option of the menu just made.
    od_set_attribute_value(7);
    inp_add_label("zsuunta_lb", "jd_Zdir", {44, 0, 112});
    inp_add_label("rotation_angles", "mdl_user_detail_angles.xbm", {229, 23, 200, 150});
    for (int row = 1; row <= 2; ++row) {
        const std::string name = "zang" + std::to_string(row);
        inp_add_field(OD_FLOAT, OD_UNIT_NUMBER, name, {fieldX, rowHeight * row, 112}, {name + "_en"});
        inp_format_as_angle();
    }
    // Seams and details have the axis in any case, seam details never, and other kinds only if
    // they allow several.
    const bool hasAxis = (allowsMultiple && kind != INP_SEAM_DETAIL) || kind == INP_SEAM || kind == INP_DETAIL;
    if (hasAxis) addDefinitionAxis(kind);

    // The axis block needs the space down to row 14, y 392; without it the next field follows the
    // two angles at row 4, y 112.
    int y = rowHeight * (hasAxis ? 14 : 4);
    if (kind == INP_DETAIL) {
        inp_add_label("detail_type_lb", "jd_Detail_type", {44, y, 150});
        inp_add_menu("detail_type", {fieldX, y, 280}, {"detail_type_en"},
                     {{"jd_End_detail", 0}, {"jd_Intermediate_detail", 1}, {"jd_Intermediate_detail_rev", 2}});
        y += rowHeight;
    }
    inp_add_label("OBJECT_LOCKED_lb", "jd_Locked", {44, y, 112});
    inp_add_menu("OBJECT_LOCKED", {fieldX, y, 112}, {"OBJECT_LOCKED_en"}, {{"jd_No", 1}, {"jd_Yes", 2}});
    // Both setters mean the lock menu and have to stay ahead of the next label.
    od_set_attribute_default_option(0);
    od_set_attribute_option_offset(1);
    y += rowHeight;
    inp_add_label("group_lb", "jd_Group", {44, y, 112});
    addPlainField(OD_INTEGER, "group_no", {fieldX, y, 112}, {"group_no_en"}, 99);
    y += rowHeight;
    inp_add_label("joint_code_lb", "jd_Joint_code", {44, y, 112});
    addPlainField(OD_STRING, "joint_code", {fieldX, y, 112}, {"joint_code_en"}, std::string());
    // y is advanced inside the call, so the group below can use y + rowHeight. Without axis and
    // detail type the rows are 112 for the lock, 140 for the group, 168 for the joint code, 196
    // and 224 for the rule groups.
    addRuleGroup("ad_root", "zovevurazoru_lb", "jd_Zovevurazoru_rule_group", y += rowHeight);
    if (kind != INP_SEAM && kind != INP_DETAIL && kind != INP_SEAM_DETAIL)
        addRuleGroup("ac_root", "autoconnection_lb", "jd_Autoconnection_rule_group", y + rowHeight);
    grey({"ac_root"});  // a placed one stays what it is
    const od_object_s& object = *od_current_object();
    // The object decides what can be edited: without a direction, the direction menu and both
    // angles are greyed.
    if (object.autodirType == INP_NO_DIRECTION) grey({"zsuunta", "zang1", "zang2"});
    if (object.originType == INP_AT_END_PLANE) grey({"detail_type"});
    od_set_field_callback(da_bind<od_trim_field_cb>, "22");
}

void build_analysis_tab() {
    inp_set_page(INP_ANALYSIS_PAGE);
    // The primary part adds the ninth digit. A tenth would not fit: 2444444444 is above
    // 2147483647, the largest 32-bit integer.
    const int secondaries = std::min(od_current_object()->repeatCount, 8);  // nine digits fill an integer
    inp_add_label("use_restraints_lb", "jd_Use_restraints", {44, 0, 250});
    addPartMenu("use_restraints", {fieldX, 0, 224}, {{"jd_No", 0}, {"jd_Yes", 1}}, 1, da_bind<dia_use_restraints_cb>);
    add_restraints_sec_field(secondaries);
    inp_add_label("restraint_comb_lb", "jd_Restraint_comb", {88, 112, 250});
    // The primary part starts with option 2 and the secondaries with 4, the custom one; two
    // secondaries give 244.
    addPartMenu("restraint_comb", {fieldX, 112, 224},
                {{"beam_end_fixed_supported.xbm", 0},
                 {"beam_end_pinned_supported.xbm", 1},
                 {"beam_end_fixed_connected.xbm", 2},
                 {"beam_end_pinned_connected.xbm", 3},
                 {"beam_end_custom.xbm", 4}},
                digitsOfParts(2, 4, secondaries), da_bind<dia_restraint_combination_cb>);
    inp_add_label("support_condition_lb", "jd_Support_condition", {88, 168, 250});
    addPartMenu("support_condition", {fieldX, 168, 224}, {{"jd_Connected", 0}, {"jd_Supported", 1}}, digitsOfParts(1, 1, secondaries),
                da_bind<dia_support_condition_cb>);
    // Both pictures are added at the same place, beside the column of releases.
    for (const std::string picture : {"beam_end_supported", "beam_end_connected"})
        inp_add_field(OD_LABEL, OD_UNIT_ANALYSIS_RESTRAINT, picture, {166, 196, 250}, {}, {picture + ".xbm"});
    // Six rows from 196 to 336, which end at 360 and so clear the offset field at 392.
    for (int y = 196; const char* axis : {"ux", "uy", "uz", "rx", "ry", "rz"}) {
        addRelease(axis, y, secondaries);
        y += rowHeight;
    }

    inp_add_label("analysis_offset_x_lb", "jd_analysis_offset_x", {88, 392, 250});
    addPartTexts("analysis_offset_x", {fieldX, 392, 224}, {"analysis_offset_x_en"}, "0.0", secondaries);
    inp_format_as_length();
    inp_add_label("analysis_profile_lb", "jd_analysis_profile", {88, 420, 250});
    // The check box is named after the label and not after the field, so it is passed in full.
    addPartTexts("AD_profile", {fieldX, 420, 224}, {"analysis_profile_en"}, "", secondaries);
    od_set_text_length(59);
    // The field ends at 374 + 224 = 598; the button follows after a gap of 6.
    inp_add_select_button(OD_UNIT_PROFILE, "AD_profile", 604, 420);
    inp_add_label("analysis_profile_len_lb", "jd_analysis_profile_length", {88, 448, 250});
    addPartTexts("AD_profile_len", {fieldX, 448, 224}, {"analysis_profile_len_en"}, "0.0", secondaries);
    inp_format_as_length();
}

void build_position_tab() {
    inp_set_page(INP_POSITION_PAGE);
    addPositionRow("OnPlane", "jd_On_plane", 0, {{"albl_Middle", 0}, {"albl_Right", 2}, {"albl_Left", 1}});
    // Formats OnPlaneValue, the last field of the row, and not the menu; the same holds for the
    // two rows below.
    inp_format_as_length();
    addPositionRow("Rotation", "jd_Rotation", 28, {{"albl_Front", 0}, {"albl_Top", 1}, {"albl_Back", 2}, {"albl_Below", 3}});
    inp_format_as_angle();
    addPositionRow("AtDepth", "jd_At_depth", 56, {{"albl_Middle", 0}, {"albl_Front", 1}, {"albl_Behind", 2}});
    inp_format_as_length();
    // Dialogs of plugins end here and have no third handle.
    if (od_current_object()->flags & OD_PLUGIN_DIALOG) return;
    inp_add_label("ThirdHandleLabel", "albl_ShowThirdHandle_", {16, 112, 150});
    inp_add_menu("ThirdHandle", {222, 112, 112}, {"ThirdHandleEnable"}, {{"albl_No", 0}, {"albl_Above", 1}, {"albl_OnTheLeft", 2}},
                 OD_UNIT_NUMBER);
    grey({"ThirdHandle"});  // views show two
}

void build_assembly_tab(int assemblyType) {
    inp_set_page(INP_ASSEMBLY_PAGE);
    inp_add_label("/*Prefix*/", "j_Prefix", {16, 0, 200});
    addPlainField(OD_STRING, "AssemblyPrefix", {fieldX, 0, 160}, {"AssemblyPrefixEnable"}, std::string("A"));
    inp_add_label("/*StartNumber*/", "j_Start_number", {16, 28, 200});
    addPlainField(OD_INTEGER, "AssemblyStartNumber", {fieldX, 28, 160}, {"AssemblyStartNumberEnable"}, 1);
    // The type changes only the text of the label; the field is called AssemblyName in any case.
    const bool isCastUnit = assemblyType == 2 || assemblyType == 3;
    inp_add_label("/*name*/", assemblyType == 1 ? "j_Assembly_name" : isCastUnit ? "j_Cast_Unit_name" : "j_name", {16, 56, 200});
    addPlainField(OD_STRING, "AssemblyName", {fieldX, 56, 160}, {"AssemblyNameEnable"}, std::string("A"));
}

bool read_notch_line() {
    InpToken_s token;
    if (!inp_read_token(token)) return false;
    const int type = token.Integer();
    // Comparing the text with the printed number turns away input that merely begins with a number
    // or is written differently: "02" reads as 2 but differs from "2".
    if (type < 1 || type > 10 || token.text != std::to_string(type)) return inp_reject("Unknown notch type '%s'\n", token.text.c_str());
    // The page stays selected after the return, and the fields are made before the bracket is
    // checked, so a line without its bracket fails with its fields already in the dialog.
    inp_set_page(INP_NOTCH_PAGE);
    add_notch_widgets(type);
    return inp_expect(token, InpMissing_e::BracketAfter);
}
