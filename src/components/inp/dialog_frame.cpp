/*
 * Builds the frame of a dialog around the fields of the current object: generated tabs, pictures,
 * tab pages and the rows of buttons above and below. An InpDialogState_s chooses the parts, and
 * settings of the object such as screwType, flags and iconMenuNumber refine the choice. The fields
 * have to exist before the frame, because the file row and the tab pages are sized by the extent
 * of the main group. Dialogs without a definition file take the same path through
 * build_generated_tabs, but get no weld or bolt dialogs.
 */
#include "components/inp/dialog_frame.h"

#include <algorithm>

#include "base/options/opt_options.h"
#include "components/inp/fields.h"
#include "components/inp/generated_tabs.h"
#include "components/inp/input_definitions.h"
#include "components/inp/tokens.h"
#include "components/inp/weld_dialog.h"
#include "dialogs/object/connections/component_dialogs.h"
#include "dialogs/object/engine/buttons.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/object_dialog_scope.h"
#include "misc/dstv_dialog.h"

namespace {

// The usual settings start with type 1, so a bolt dialog appears only if the type has been changed
// since. The same test decides on the button and on the frame behind it.
bool hasBoltDialog(const od_object_s& object) { return object.screwType != 1 && object.screwType != 9 && object.screwType != 30; }

bool dynamic_input_file_enabled() {
    // Being static, the option is read at the first call, and a later change has no effect while
    // the program runs.
    static const bool isOn = optOptions_c::Get().GetBool("QZ_DYNAMIC_INPUT_FILE");
    return isOn;
}

// The group is a template argument because da_bind takes the function itself, so each sub-dialog
// needs one of its own. If the dialog cannot be selected, nothing opens.
template <InpGroup_e group>
int showSubDialog(const char* dialog) {
    if (od_select_class_of_kit_dialog(dialog)) od_open_object_dialog(group);
    return 0;
}

int reload(const char* dialog) {
    appl_reload_input_definitions(dialog);
    return 0;
}

void add_name_enable_menu() {
    inp_set_page(OD_SECOND_ROW_ABOVE);
    inp_add_menu("name_enable", {16, 0, 205}, {}, {{"jd_ignore_other_types", 0}, {"jd_modify_joint_type", 1}});
    // Names no field, so it has to follow the menu directly. The value 1 is the entry
    // jd_modify_joint_type.
    od_set_attribute_value(1);
}

// The places are fixed, so a button that is left out leaves a gap. A standardJoint other than 0
// and 1 is reported, but the dialog is still built.
void add_sub_dialog_buttons(const od_object_s& object, int weldCount) {
    inp_set_page(OD_SECOND_ROW_ABOVE);
    if (hasBoltDialog(object))
        inp_add_button("screws", "jd_Bolts___", {258, 0, 80}, da_bind<showSubDialog<INP_BOLT_DIALOG>>, "", {"bolts_enable"});
    if (weldCount) inp_add_button("welds", "jd_Welds___", {374, 0, 80}, da_bind<showSubDialog<INP_WELD_DIALOG>>, "", {"welds_enable"});
    if (object.standardJoint == 1) {
        inp_add_button("dstv1", "jd_Dstv___", {480, 0, 90}, da_bind<dia_show_dstv_dialog>);
        inp_add_field(OD_STRING, OD_UNIT_TEXT, "dstv_type", {578, 0, 90});
    } else if (object.standardJoint) {
        inp_reject("unknown dstv type %d \n", object.standardJoint);
    }
}

void add_save_load_row(bool hasHelp) {
    inp_set_page(OD_ROW_ABOVE);
    inp_add_button("save", "jd_Save", {16, 16, 76}, da_bind<od_save_attribute_file_cb>);
    inp_add_button("load", "jd_Load", {100, 16, 76}, da_bind<od_load_attribute_file_cb>);
    const int right = std::max(inp_group_extent(INP_MAIN_DIALOG).right, 480);  // less would leave no room for the name
    // The menu and the name field share what the buttons leave. With right = 480, half is 98: the
    // menu spans 184 to 282, Save as 290 to 366, the name field 374 to 450, and Help starts at
    // 460.
    const int half = (right - 284) / 2;
    inp_add_field(OD_STRING_OPTION, OD_UNIT_NOTHING, "get_menu", {184, 16, half});
    inp_add_button("saveas", "jd_Save_as", {half + 192, 16, 76}, da_bind<od_save_attribute_file_as_cb>);
    inp_add_field(OD_STRING, OD_UNIT_TEXT, "saveas_file", {half + 276, 16, right - half - 306});
    // Applies to the field added just before, so nothing may come between them.
    od_set_text_length(79);
    if (hasHelp) inp_add_button("joint_help", "jd_Help___", {right - 20, 16, 80}, da_bind<od_component_help_cb>);
}

void add_user_defined_tab_picture(const std::vector<InpTab_s>& tabs) {
    for (const InpTab_s& tab : tabs) {
        inp_set_page(tab.number);
        for (const auto& [name, x, y, width, height] : tab.pictures)
            if (!name.empty()) inp_add_label(name + "_lb", name, {x, y, width, height});
    }
}

void add_generated_tab_pages(const InpDialogState_s& state) {
    const InpExtent_s extent = inp_group_extent(INP_MAIN_DIALOG);
    const int top = state.isOfObject ? 5 : -46;
    // Width and height follow the fields. For a component with right = 500 and bottom = 400, the
    // width is 580 + 8 = 588 and the height 400 + 46 + 8 = 454.
    const InpPlace_s place{8, top, std::max(extent.right, 580) + 8, extent.bottom - top + 8};
    // Components have level 0 and get "jointtab". The analysis page and the added picture page
    // below use "tab" regardless.
    const std::string prefix = state.level ? "tab" : "jointtab";
    const auto add = [&](const std::string& name, int page, const std::string& title) { inp_add_tab_page(name, page, title, place); };

    if (state.kind == INP_ASSEMBLY_DIALOG && state.assemblyType >= 1 && state.assemblyType <= 3)
        add(prefix, INP_ASSEMBLY_PAGE, state.assemblyType == 1 ? "albl_Assembly" : "albl_Cast_unit");
    if (state.kind == INP_POSITIONED_DIALOG) add(prefix, INP_POSITION_PAGE, "albl_Position");
    if (state.kind == INP_JOINT_DIALOG) {
        add(prefix, INP_GENERAL_PAGE, "jd_General");
        add("tab", INP_ANALYSIS_PAGE, "jd_Analysis");
    }
    // Starts at 1 because the first tab is added after the picture page. Tabs A, B and C without a
    // picture page among them come out as B, C, Picture, A.
    for (size_t index = 1; index < state.tabs.size(); ++index) add(prefix, state.tabs[index].number, state.tabs[index].label);
    if (!std::ranges::count(state.tabs, int(INP_PICTURE_PAGE), &InpTab_s::number)) add("tab", INP_PICTURE_PAGE, "jd_Picture");
    if (!state.tabs.empty()) add(prefix, state.tabs[0].number, state.tabs[0].label);

    // Attributes and notches that stand directly in the body have no tab_page line to show them.
    for (const auto& [page, title] : {std::pair{INP_ATTRIBUTE_PAGE, "jd_Parameters"}, {INP_NOTCH_PAGE, "jd_Notch"}})
        if (od_count_tab_fields(INP_MAIN_DIALOG, page)) add(prefix, page, title);
}

// Create takes the place of OK only if the state allows it, the object has no input steps and it
// is no listed macro. A listed macro gets On/off and Get even when iconMenuNumber is 0.
void add_dialog_buttons(const od_object_s& object, bool hasCreate) {
    inp_set_page(OD_ROW_BELOW);
    const bool isImport = object.flags & OD_LISTED_MACRO, canModify = object.iconMenuNumber > 0;
    if (!isImport && hasCreate && object.inputSteps.empty())
        inp_add_button("create_button", "jd_Create", {10, 0, 80}, da_bind<diaComponentModifyCB>);
    else
        inp_add_button("OK_button", "jd_OK", {10, 0, 80}, da_bind<od_main_ok_cb>);
    if (isImport || canModify) {
        inp_add_button("on_off_button", inp_on_off_label(), {400, 0, 80}, da_bind<od_main_on_off_cb>);
        inp_add_button("get_button", "jd_Get", {300, 0, 80}, da_bind<od_get_cb>);
    }
    if (isImport) {
        inp_add_button("modify_and_close_button", "jd_OK", {10, 0, 80}, da_bind<od_modify_cb>, "CLOSE");
        inp_add_button("modify_button", "jd_Apply", {100, 0, 80}, da_bind<od_modify_cb>);
    } else if (canModify) {
        inp_add_button("modify_button", "jd_Modify", {200, 0, 80}, da_bind<od_modify_cb>);
    }
    inp_add_button("apply_button", "jd_Apply", {100, 0, 80}, da_bind<od_main_apply_cb>);
    inp_add_button("CANCEL_button", "jd_Cancel", {500, 0, 80}, da_bind<od_main_cancel_cb>);
    if (dynamic_input_file_enabled()) inp_add_button("update_button", "Update", {600, 0, 80}, da_bind<reload>);
}

}  // namespace

// Needs a current object, which it does not check. The readers call it after creating the object
// and before read_object, so that these values are only defaults for the body.
void inp_set_usual_class_settings(InpComponentKind_e kind) {
    od_object_s& object = *od_current_object();
    object.screwType = 1;
    object.standardJoint = 0;
    object.originType = 0;
    object.autodirType = 1;
    // readComponent copies this count into the secondaries of the icons after the body has been
    // read.
    object.repeatCount = kind == INP_DETAIL || kind == INP_SEAM_DETAIL ? 0 : 1;
}

// The order counts: the tabs add their fields first, then the file row and the tab pages measure
// the main group. Moved forward, they would be sized without those fields.
void build_generated_tabs(const InpDialogState_s& state) {
    const od_object_s& object = *od_current_object();
    if (state.kind == INP_JOINT_DIALOG) {
        build_general_tab(state.allowsMultiple, state.componentKind);
        if (state.allowsMultiple || state.componentKind == INP_DETAIL || state.componentKind == INP_SEAM) od_sync_position_toggles();
        build_analysis_tab();
    }
    if (state.kind == INP_POSITIONED_DIALOG) build_position_tab();
    if (state.kind == INP_ASSEMBLY_DIALOG) build_assembly_tab(state.assemblyType);
    if (state.hasModeMenu) add_name_enable_menu();
    // Bolt, weld and DSTV buttons are left to plain and joint dialogs of components.
    if (!state.isOfObject && state.kind != INP_POSITIONED_DIALOG && state.kind != INP_ASSEMBLY_DIALOG)
        add_sub_dialog_buttons(object, state.weldCount);
    if (state.hasFileRow) add_save_load_row(state.hasHelp);
    add_user_defined_tab_picture(state.tabs);
    add_generated_tab_pages(state);
    add_dialog_buttons(object, state.hasCreate);
}

// Expects weldCount and screwType to be final, so it runs after the whole body has been read.
// Without welds neither the picture nor the frame is built.
void inp_build_class_dialog(const InpDialogState_s& state) {
    build_generated_tabs(state);
    if (state.weldCount) {
        add_weld_picture(state.weldPicture);
        build_weld_dialog_frame();
    }
    if (hasBoltDialog(*od_current_object())) inp_add_sub_dialog_buttons("bolt", INP_BOLT_DIALOG);
}

// coJointUserJoint gives INP_NO_KIND just like an unknown class, which is why
// inp_set_custom_dialog_kind has to test for it by name.
InpComponentKind_e inp_custom_component_kind(const std::string& className) {
    if (className == "coJointUserDetail") return INP_DETAIL;
    if (className == "coJointUserSeam") return INP_SEAM;
    return className == "coJointUserSeamDetail" ? INP_SEAM_DETAIL : INP_NO_KIND;
}

bool inp_set_custom_dialog_kind(const std::string& className, InpDialogState_s& state) {
    // Set before the class is looked at, so both stay on even when the result is false.
    state.hasFileRow = state.hasModeMenu = true;
    if (className == "coMacroUserMacro")
        state.kind = INP_PLAIN_DIALOG;
    else if (className == "coCustomPart")
        state.kind = INP_POSITIONED_DIALOG;
    else if (className == "coJointUserJoint" || inp_custom_component_kind(className) != INP_NO_KIND)
        state.kind = INP_JOINT_DIALOG;
    else
        return false;
    return true;
}

bool appl_create_custom_component_dialog(const std::string& className, const std::string& dialog, bool allowsMultiple) {
    // Has to stand before the dialog is created, since that changes the current dialog and object
    // that the caller must find again.
    const diaObjectDialogScope_c scope{nullptr};
    if (!od_find_or_create_object_dialog(dialog, ".p_", "") || !od_create_object(1, dialog, 0)) return false;
    InpDialogState_s state{.allowsMultiple = allowsMultiple, .componentKind = inp_custom_component_kind(className)};
    inp_set_usual_class_settings(state.componentKind);
    od_current_object()->iconMenuNumber = 1;
    // The result is not needed: an unknown class keeps INP_PLAIN_DIALOG and still gets a file row
    // and a mode menu.
    inp_set_custom_dialog_kind(className, state);
    build_generated_tabs(state);
    return true;
}

bool appl_build_object_dialog(const std::string& dialog, const std::string& description, int assemblyType) {
    const diaObjectDialogScope_c scope{dialog.c_str()};
    if (!scope || !od_select_object(1)) return false;
    inp_set_usual_class_settings();
    od_object_s& object = *od_current_object();
    object.name = od_cut_text(description, 81);
    object.iconMenuNumber = 1;
    // Overrides the 1 that the usual settings have just given, so it must stay behind that call.
    object.repeatCount = 0;
    // With no tabs in the state, a picture page is always added. The assembly page appears only
    // for types 1 to 3.
    build_generated_tabs({.kind = INP_ASSEMBLY_DIALOG, .hasFileRow = true, .isOfObject = true, .assemblyType = assemblyType});
    return true;
}
