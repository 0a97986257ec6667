/*
 * Works out the name of the popup menu from the kinds and numbers of the selected objects, and
 * keeps one name for the drawing editor and one for the model. An update first picks the side by
 * the editor mode, then chooses flags or bits for what can be done, and joins the matching name
 * parts in a fixed order. The same choice enables or disables the command that shows properties.
 * The getters and grdrAttachModePopup read the stored name, so an update has to run after the
 * selection changes and before they are called.
 */
#include "drawings/editor/popup_menus.h"

#include <algorithm>
#include <initializer_list>
#include <numeric>
#include <string>
#include <string_view>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "drawings/editor/command_groups.h"
#include "fenestra/menus.h"
#include "model/components/component_editor.h"
#include "plana/drawings.h"

// A menu's name tells what can be done with the selection: "gr_del_prp_popup". The kit puts such a menu together from its parts.

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// The getters return pointers into these strings, so a pointer should not be kept past the next
// update, which assigns new names.
std::string modelPopup = "mdl_popup", drawingPopup = "gr_popup";

struct Part_s {
    const char* name;
    bool isThere;
};
// The order of the parts belongs to the name: with del and prt set, the drawing's menu is
// gr_del_prt_popup, and a menu must be defined under just that spelling.
std::string menuOf(const char* prefix, std::initializer_list<Part_s> parts) {
    std::string name = prefix;
    for (const auto& [part, isThere] : parts)
        if (isThere) name += part;
    return name;
}

// --- The drawing editor

bool has(const char* kind) { return gr_group_value(("gr_" + std::string(kind) + "_selected_w_group").c_str()); }
// For "rebar" this asks the group gr_one_rebar_selected_w_group.
bool hasOne(const char* kind) { return has(("one_" + std::string(kind)).c_str()); }
bool isOn(const char* group) { return gr_group_enabled(group); }

// The flags stand for name parts, except hasProperties, which goes to the command. The neighbour
// and additional flags also help to choose the ending for the drawing type.
struct DrawingChoice_s {
    bool del = false, prp = false, frp = false, prt = false, neighbour = false, additional = false, scr = false, wld = false, rbr = false;
    bool brk = false, dim = false, mm = false, sm = false, al = false, cp = false, dwg = false;
    bool hasProperties = false;
};

// The first branch that fits decides, so the order of the tests is a ranking: drawing objects come
// before parts and surfaces, then bars, bolts and welds. With parts and bolts selected the menu is
// that of the parts, and the bolts only take the properties out of it.
DrawingChoice_s chooseForDrawing() {
    DrawingChoice_s c;
    const bool bars = has("rebars") || has("rebar_meshes"), parts = has("parts"), bolts = has("screws"), welds = has("weld");
    const bool surfaces = has("surfacings"), views = has("view"), one = gr_group_value("gr_dummy_w_group");
    c.hasProperties = true;
    if (isOn("gr_drawing_object_selected_f_group")) {
        c.del = true;
        // The kinds listed here hold the properties back, even when the group for one object is
        // set.
        c.prp = one && !bars && !parts && !bolts && !welds && !has("pourbreak");
        c.prt = parts;
        c.neighbour = has("neighbor_parts");
        c.additional = has("additional_parts");
        c.al = one && views && !bars && !parts && !bolts && !surfaces && !welds;
        c.cp = isOn("gr_copy_objects_selected_f_group");
        c.frp = isOn("gr_free_objects_selected_f_group");
        c.dim = isOn("gr_dim_set_selected_f_group") || isOn("gr_dim_set_3_selected_f_group") || isOn("gr_parallel_dim_sets_f_group");
        c.sm = gr_get_counter(42) || gr_get_counter(45);
        c.mm = gr_get_counter(43) > 1 || gr_get_counter(46) + gr_get_counter(45) > 1 || gr_get_counter(69) >= 2;
    } else if (parts || surfaces) {
        c.prp = (hasOne("part") || hasOne("surfacing")) && !bolts && !bars && !welds;
        c.prt = true;
        c.neighbour = has("neighbor_parts");
        c.additional = has("additional_parts");
    } else if (bars) {
        c.rbr = true;
        c.prp = (hasOne("rebar") || hasOne("rebar_mesh")) && !bolts && !welds;
    } else if (bolts) {
        c.scr = true;
        c.prp = hasOne("screw") && !welds;
    } else if (welds) {
        c.wld = true;
        c.prp = hasOne("weld");
    } else if (has("csym") || has("detailsymbols") || has("note")) {
        // The first kind present answers for the others: with one csym and several notes selected,
        // properties are still offered.
        c.prp = has("csym") ? hasOne("csym") : has("detailsymbols") ? hasOne("detailsymbol") : hasOne("note");
    } else if (has("pourbreak")) {
        c.brk = true;
        c.prp = hasOne("pourbreak");
    } else {
        c.dwg = true;
    }
    return c;
}

void updateDrawingPopup() {
    const DrawingChoice_s c = chooseForDrawing();
    kit_dam_setactionenabled("acmd_display_selected_drawing_object_dialog", c.hasProperties);
    constexpr int singlePart = 2, assembly = 3, general = 1, castUnit = 5, castUnitAlone = 6;  // editor types
    const int type = plana().GetOpenDrawingType();
    // The type takes the neighbour part out of the name in general and single-part drawings, but
    // the flag itself stays set and still counts for the ending below.
    std::string name = menuOf("gr_", {{"del_", c.del},
                                      {"prp_", c.prp},
                                      {"frp_", c.frp},
                                      {"prt_", c.prt},
                                      {"neighbor_", c.neighbour && type != general && type != singlePart},
                                      {"additional_", c.additional},
                                      {"scr_", c.scr},
                                      {"wld_", c.wld},
                                      {"rbr_", c.rbr},
                                      {"brk_", c.brk},
                                      {"dim_", c.dim},
                                      {"mm_", c.mm},
                                      {"sm_", c.sm},
                                      {"al_", c.al},
                                      {"cp_", c.cp},
                                      {"dwg_", c.dwg}});
    // The whole name is compared, so only parts with nothing else but properties count as isPart;
    // gr_del_prt_ does not. One selected part gives gr_prp_prt_wdr_popup in an assembly drawing
    // and gr_prp_prt_ga_popup in a general one.
    const bool isPart = name == "gr_prt_" || name == "gr_prp_prt_", isOther = c.neighbour || c.additional;
    if ((isPart || isOther) && (type == singlePart || type == assembly))
        name += "wdr_";
    else if (isOther && (type == castUnit || type == castUnitAlone))
        name += "cudr_";
    else if (isPart && type == general)
        name += "ga_";
    drawingPopup = name + "popup";
}

// --- The model

int countOf(std::initializer_list<int> counters) {
    return std::accumulate(counters.begin(), counters.end(), 0, [](int sum, int counter) { return sum + gr_get_counter(counter); });
}

// Bit i belongs to partNames[i], so a new entry must take the same place in both.
// PROPERTIES_ALLOWED is bit 28, one past the last name at index 27, and so enables the command
// without adding to the name.
enum Bit_e : uint64_t {  // what the menu offers, in the order of its name
    NONE = 0,
    CP = 1,
    DEL = 2,
    COG = 4,
    HIDE = 8,
    PRP = 0x10,
    INQ = 0x20,
    INQA = 0x40,
    INQW = 0x80,
    INQJ = 0x100,
    EC = 0x200,
    EXPL = 0x400,
    CHANGE = 0x800,
    CLSH = 0x1000,
    CMP = 0x2000,
    ESP = 0x4000,
    VIEW = 0x8000,
    WINDOW = 0x10000,
    UNGROUP = 0x20000,
    RBR = 0x40000,
    SPLICE = 0x80000,
    BIND = 0x100000,
    SURF = 0x200000,
    CAST = 0x400000,
    SUB_ASSEMBLY = 0x800000,
    ROOT_ASSEMBLY = 0x1000000,
    SUB_ASSEMBLIES = 0x2000000,
    ROOT_ASSEMBLIES = 0x4000000,
    WELD = 0x8000000,
    PROPERTIES_ALLOWED = 0x10000000  // by the command; or the menu of its kind has them
};
constexpr const char* partNames[] = {
    "cp_",  "del_",    "cog_",    "hide_", "prp_",  "inq_",          "inqa_",          "inqw_",           "inqj_",
    "ec_",  "expl_",   "change_", "clsh_", "cmp_",  "esp_",          "view_",          "window_",         "ungroup_",
    "rbr_", "splice_", "bind_",   "surf_", "cast_", "sub_assembly_", "root_assembly_", "sub_assemblies_", "root_assemblies_",
    "weld_"};

// For several objects the option decides whether the menu itself offers the properties; without it
// the command is still enabled.
uint64_t ofMany() { return optOptions_c::Get().GetBool("QZ_SHOW_PROPERTIES_WHEN_MANY_OBJECTS_SELECTED") ? PRP : PROPERTIES_ALLOWED; }

// The argument is the sum made in updateModelPopup, so isAll holds when everything counted is of
// one kind. Assemblies are tested before that and win over whatever else is selected.
uint64_t chooseForModel(int all) {
    const auto isAll = [all](int counter) { return gr_get_counter(counter) == all; };
    const bool one = all == 1;
    const uint64_t usual = CP | DEL | (one ? PRP | INQ : ofMany());
    // One in counter 65 and none in 66 gives the menu for a single sub-assembly; one in each gives
    // the one for several.
    if (const int subs = gr_get_counter(65)) return PROPERTIES_ALLOWED | (subs == 1 && !gr_get_counter(66) ? SUB_ASSEMBLY : SUB_ASSEMBLIES);
    if (const int roots = gr_get_counter(66)) return PROPERTIES_ALLOWED | (roots == 1 ? ROOT_ASSEMBLY : ROOT_ASSEMBLIES);
    // This has to come before the isAll tests: with a sum of 0 each empty counter would equal it.
    // Counter 40 is not part of the sum, so it can be set here.
    if (all < 1) return gr_get_counter(40) ? PRP | VIEW : WINDOW;
    if (isAll(22) || isAll(55)) {
        // One object in counter 22, with counter 60 empty, ends as
        // mdl_cp_del_cog_hide_prp_inq_inqa_inqw_popup. Two of them lose the inquiries and get
        // clsh_ and cmp_; from three on cmp_ goes too.
        uint64_t bits = CP | DEL | COG | HIDE | (isAll(55) ? SURF : NONE) | (gr_get_counter(60) ? CAST : NONE);
        if (one) return bits | PRP | INQ | (isAll(55) ? 0 : INQA | INQW);
        return bits | ofMany() | CLSH | (all == 2 ? CMP : NONE);
    }
    if (isAll(31)) return one ? usual | ESP : usual;
    if (isAll(32) || isAll(50)) {
        const uint64_t bits = CP | DEL | EXPL | (isAll(50) ? EC : NONE);
        return one ? bits | PRP | INQ | INQJ | (gr_get_counter(56) ? CHANGE : NONE) : bits | ofMany();
    }
    if (isAll(36) || isAll(48) || isAll(37)) return usual;
    if (isAll(41)) {
        const uint64_t bits = CP | DEL | RBR | (gr_get_counter(79) ? UNGROUP : NONE);
        return one ? bits | PRP | INQ | (gr_get_counter(75) ? CHANGE : NONE) : bits | ofMany() | (all == 2 ? CMP : NONE);
    }
    if (isAll(67)) return DEL | PRP | INQ | SPLICE;
    if (isAll(47)) return CP | DEL;
    // From here to counter 30 the kinds have fixed menus in modelMenu, so only the two property
    // bits matter. Several objects in counter 80 or 77 leave the properties command disabled,
    // several in 70, 71, 72, 78 or 30 enable it.
    if (isAll(80)) return CP | DEL | BIND | (one ? PRP | INQ : 0);
    if (isAll(70) || isAll(71) || isAll(72) || isAll(78)) return CP | DEL | (one ? PRP | INQ : PROPERTIES_ALLOWED);
    if (isAll(77)) return one ? PRP | INQ : 0;
    if (isAll(30)) return WELD | (one ? PRP | INQ : PROPERTIES_ALLOWED);
    // Mixed selections end here, as do kinds without a test of their own.
    return one ? usual | BIND : usual;
}

std::string modelMenu(int all, uint64_t bits) {
    // In the plan mode the bits do not reach the name, though the caller still uses them to enable
    // the properties command.
    if (plana().GetEditorMode() == drawings::EDITOR_PLAN) return gr_get_counter(22) ? "plan_part_popup" : "plan_popup";
    struct Own_s {
        int counter;
        const char *one, *more;
    } constexpr own[] = {{80, "mdl_addmaterial1_popup", "mdl_addmaterial_popup"},
                         {70, "mdl_analysis_node1_edit_popup", "mdl_analysis_node_edit_popup"},
                         {71, "mdl_analysis_nodelink1_edit_popup", "mdl_analysis_nodelink_edit_popup"},
                         {72, "mdl_analysis_part1_popup", "mdl_analysis_part_popup"},
                         {77, "mdl_pour_object1_popup", "mdl_pour_object_popup"},
                         {78, "mdl_pour_break1_popup", "mdl_pour_break_popup"},
                         {30, "mdl_weld1_popup", "mdl_weld_popup"}};
    // Without the test of the sum, an empty selection would match the first row, because 0 equals
    // 0.
    for (const Own_s& kind : own)
        if (all && gr_get_counter(kind.counter) == all) return all == 1 ? kind.one : kind.more;
    if (jointIsCustomComponentEditorOpen()) bits &= ~uint64_t(EC);
    std::string name = "mdl_";
    for (size_t i = 0; i < std::size(partNames); ++i)
        if (bits >> i & 1) name += partNames[i];
    return name + "popup";
}

void updateModelPopup() {
    // A kind that is not in this list goes unnoticed by the isAll tests. Two objects in counter 22
    // and one in 32 make 3, which neither counter equals, so the usual menu for several is chosen.
    const int all = countOf({22, 30, 31, 32, 33, 35, 36, 37, 41, 48, 49, 50, 55, 65, 66, 67, 70, 71, 72, 74, 77, 78, 80, 81, 82});
    const uint64_t bits = chooseForModel(all);
    modelPopup = modelMenu(all, bits);
    // With assemblies selected the group keeps the state it had.
    if (!gr_get_counter(65) && !gr_get_counter(66)) kit_dam_setactionenabled("object_visualization_grp", all > 0);
    kit_dam_setactionenabled("acmd_display_selected_object_dialog", (bits & (PRP | PROPERTIES_ALLOWED)) != 0);
}

}  // namespace

int gr_update_selection_dependent_commands(int) {
    // Every mode other than the drawing editor goes to the model side, the plan included.
    plana().GetEditorMode() == drawings::EDITOR_DRAWING ? updateDrawingPopup() : updateModelPopup();
    return 1;
}

const char* gr_get_model_popup_menu_name() { return modelPopup.c_str(); }
const char* gr_get_drawing_popup_menu_name() { return drawingPopup.c_str(); }

void grdrAttachModePopup() { dau_attachpopupmenu(plana().GetDrawingWindowName().c_str(), gr_get_drawing_popup_menu_name()); }
