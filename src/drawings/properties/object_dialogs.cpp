/*
 * Picks the property dialog that suits a drawing object, shows it and has it filled from that
 * object. A double click brings the object's id and type, which small lookup functions narrow down
 * to a dialog name by asking the drawing interface for the exact kind. Some types go elsewhere:
 * links open their target, layout tables lead to the template editor, plugins have their own
 * dialog. The menu route takes the first selected object and joins the same path. The callbacks
 * keep the fields of an open dialog consistent, greying those that don't apply and restoring a
 * choice that may not be left empty.
 */
#include "drawings/properties/object_dialogs.h"

#include <algorithm>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/enter_key.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "components/rpc/launch.h"
#include "dialogs/controls/font_chooser.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/plugin_dialogs.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/properties/object_attributes.h"
#include "drawings/properties/views/view_modification.h"
#include "drawings/selection/selection_info.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "os/path.h"
#include "os/process.h"
#include "os/text.h"
#include "plana/drawing_links.h"
#include "plana/drawings.h"
#include "reports/content/template_files.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

const char* dialogOfText(int id) {
    switch (plana().GetTextKind(id)) {
        case GR_T_LEVEL_MARK: return "level_dial";
        case GR_T_REVISION_MARK: return "revision_dial";
        case GR_T_SYMBOL: return "symbol_dial";
        case GR_T_NOTE: return "note_dial";
        default: return "text_dial";
    }
}

const char* dialogOfPart(int id) {  // something of the model
    const int object = plana().GetModelObject(id);
    switch (plana().GetModelObjectKind(object)) {
        case GR_K_PART: return "part_dial";
        case GR_K_SURFACING: return "surfacing_dial";
        // Group kinds from 6 up count as meshes: 5 gives rebar_dial, 6 gives rebar_mesh_dial.
        case GR_K_REBAR: return plana().GetRebarGroupKind(object) >= 6 ? "rebar_mesh_dial" : "rebar_dial";
        case GR_K_REFERENCE: return "refobj_dial";
        case GR_K_CHAMFER: return "edge_chamfer_dial";
        case GR_K_POUR_BREAK: return "pour_break_dial";
        case GR_K_WELD: return "weldobject_dial";
        // Shared by screws and every model object kind not listed above, so a new kind lands here
        // without an assert.
        default: return "screw_dial";
    }
}

const char* dialogOfMark(int id) {
    switch (plana().GetMarkKind(id)) {
        case 0:
        case 3: return "pmark_dial";
        case 2: return "jmark_dial";
        case 4: return plana().IsMergedMark(id) ? "mrm_dial" : "rebar_mark_dial";
        case 7: return "surf_mark_dial";
        default: return "smark_dial";
    }
}

const char* dialogOfGraphic(int id) {
    // Indexed by the graphic kind, so the order of the entries must not change. Kinds 4 and 11
    // share the polygon dialog. Kind 0 and anything outside the table, such as 12, give a null
    // pointer, which the double click handler reports as an unknown type.
    constexpr const char* dialogs[] = {nullptr,           "go_line_dial",     "go_circle_dial",    "go_rectangle_dial",
                                       "go_polygon_dial", "go_polyline_dial", "go_arc_dial",       "fo_link_dial",
                                       "fo_asc_dial",     "fo_dwg_dial",      "link_drawing_dial", "go_polygon_dial"};
    const int shape = plana().GetGraphicKind(id);
    return shape > 0 && shape < int(std::size(dialogs)) ? dialogs[shape] : nullptr;
}

const char* dialogOf(int id, int type) {
    switch (type) {
        case GR_O_TEXT: return dialogOfText(id);
        case GR_O_DIMENSION:
        case GR_O_DIM_SET: return "dim_dial";
        case GR_O_DRAWING_PART: return dialogOfPart(id);
        case GR_O_DRAWING_PART_WELD: return "weldobject_dial";
        case GR_O_DRAWING_VIEWS: return "view_dial";
        case GR_O_MARK: return dialogOfMark(id);
        case GR_O_SECTION_MARK: return "csym_dial";
        case GR_O_WELD: {
            // Without a weld mark, or with one whose weld id is zero, there is no model weld
            // behind it and wld_dial is used.
            const auto mark = plana().GetWeldMark(id);
            return mark && mark->GetWeldId() ? "weld_dial" : "wld_dial";
        }
        case GR_O_GRAPHIC_OBJECT:
        case GR_O_FOREIGN_OBJECT: return dialogOfGraphic(id);
        // The same grid line opens either dialog: the current selection level decides whether the
        // whole grid or the single line is meant.
        case GR_O_GRID_LINE: return plana().GetGridSelectionLevel() == GR_O_GRID ? "grid_dial" : "grid_line_dial";
        case GR_O_DETAIL_MARK: return "detail_dial";
        default: return nullptr;
    }
}

// Drawings come from other firms: what they link to is neither made nor run. Pages and documents open in the user's programs for them.
bool openDocument(const std::string& link) {
    // Lower case serves the comparison only; the link is opened as it was written, since paths in
    // an address can depend on case.
    const std::string address = os::ToLower(link);
    for (const char* start : {"https://", "http://", "mailto:"})
        if (address.starts_with(start)) return os::OpenWithDesktop(link);
    constexpr std::string_view documents[] = {".pdf", ".txt", ".csv",  ".md",  ".png",  ".jpg", ".jpeg", ".tif", ".tiff", ".bmp",
                                              ".gif", ".doc", ".docx", ".xls", ".xlsx", ".odt", ".ods",  ".dwg", ".dxf",  ".ifc"};
    const auto file = os::FindPath(tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), link));
    // A folder can carry a name like "plans.pdf" too, so the extension alone is not enough.
    if (!file || !std::filesystem::is_regular_file(*file)) return false;
    return std::ranges::count(documents, os::ToLower(std::filesystem::path(*file).extension().string())) &&
           os::OpenWithDesktop(std::filesystem::absolute(*file).string());
}

// False means nothing was opened, and the caller then goes on to show the properties of the link
// object.
bool openLink(int id) {
    drForeignObject_s link;
    if (!plana().GetForeignObject(id, link) || link.identifier.empty()) return false;
    constexpr int drawingLink = 4;
    if (link.file_type != drawingLink) return openDocument(link.identifier);  // a hyperlink, or the file that is shown
    const int drawing = drawings::FindLinkedDrawing(link.identifier);
    if (drawing) gr_open_drawing_by_id(drawing);
    return drawing;
}

int gr_part_draw_as_cb(const char* dialog, const char* field) {  // outlines without depth have no lines of their own
    const diaCurrentDialogScope_c scope{dialog};
    int32_t how = 0;
    if (!diaGetFieldValue(field, &how)) return 1;
    // The mask 0x7D leaves out bit 0x02, so values 0 and 2 grey these fields, while 1 or 3 (3 &
    // 0x7D = 1) enable them.
    for (const char* dependent : {"draw_own_en", "draw_own", "draw_cl_en", "draw_cl", "connecting_side_mark_en", "connecting_side_mark",
                                  "AddPopMarks_en", "AddPopMarks", "AddChamfers_en", "AddChamfers", "inner_contours", "inner_contours_en"})
        diaSetFieldAttributeFlag(dependent, diaFieldSensitive, (how & 0x7D) != 0);
    diaEnableOnCB(dialog, field, "draw_as_en");
    return 1;
}

int gr_dp_draw_as_cb(const char* dialog, const char* field) { return diaEnableOnCB(dialog, field, "draw_as_en"); }

int gr_mkpl_quarter_cb(const char* dialog, const char* field, const char* enable) {  // one of them remains
    const diaCurrentDialogScope_c scope{dialog};
    // Any quarter still ticked is enough to accept the change. If the last one was just cleared,
    // the loop finds none, the clicked field is ticked again and 0 is returned without touching
    // the enable switch.
    for (const char* quarter : {"quarter_1", "quarter_2", "quarter_3", "quarter_4"})
        if (diaIsCheckBoxOn(quarter)) return diaEnableOnCB(dialog, field, enable);
    const int32_t on = 1;
    diaSetFieldValue(field, &on);
    return 0;
}

int gr_symbol_mode_cb(const char* dialog, const char* field, const char* enable) {  // bolts as symbols have more to choose
    const diaCurrentDialogScope_c scope{dialog};
    int32_t how = 0;
    // If the field can't be read, how stays 0 and the dependent fields are greyed.
    diaGetFieldValue(field, &how);
    for (const char* dependent : {"sym_en", "sym_hole", "sym_axis"}) diaSetFieldAttributeFlag(dependent, diaFieldSensitive, how != 0);
    return diaEnableOnCB(dialog, field, enable);
}

int gr_dimpl_direction_cb(const char* dialog, const char* field, const char* enable) {  // one of both remains
    const diaCurrentDialogScope_c scope{dialog};
    const int32_t on = 1;
    // Clearing "negative" while "positive" is already off ticks "negative" again. Unlike the
    // quarters, the enable switch is still handled afterwards.
    if (!diaIsCheckBoxOn("positive") && !diaIsCheckBoxOn("negative")) diaSetFieldValue(field, &on);
    return diaEnableOnCB(dialog, field, enable);
}

int gr_check_text_font_cb(const char* dialog, const char* field, const char* enable) {
    const diaCurrentDialogScope_c scope{dialog};
    char name[256] = "";
    std::string font = diaGetFieldValue(field, name) ? name : "";
    // On a failed check the field receives what the string holds after the call, so the string
    // must not be made const or checked as a copy.
    if (!plana().CheckFont(font)) diaSetFieldValue(field, font.c_str());
    return diaEnableOnCB(dialog, field, enable);
}

void editTemplate(int table) {
    std::string name, file;
    double version = 0;
    // Tables without a template name, or whose template file isn't found, end here without a
    // message.
    if (!plana().GetTemplateName(table, name) || !TemplateHasVersion3(name, tplDrawingTemplate, file, version)) return;
    if (kit_dad_displayquestiondialog("Vorsk Girdex", "main_frame", "win_message", diaGetLabelText("albl_Template_editor_question_yes_no"),
                                      diaGetLabelText("albl_Yes"), diaGetLabelText("albl_No"), nullptr, nullptr, nullptr, nullptr) == 1)
        LaunchTemplateEditor(file.c_str(), nullptr);
}

}  // namespace

DA_CALLBACK(gr_part_draw_as_cb);
DA_CALLBACK(gr_dp_draw_as_cb);
DA_CALLBACK(gr_mkpl_quarter_cb);
// Three callback names share this handler, so a change to it affects the quarter fields of all of
// them.
DA_CALLBACK_AS(gr_txpl_quarter_cb, gr_mkpl_quarter_cb);
DA_CALLBACK_AS(gr_wldpl_quarter_cb, gr_mkpl_quarter_cb);
DA_CALLBACK(gr_symbol_mode_cb);
DA_CALLBACK(gr_dimpl_direction_cb);
DA_CALLBACK(gr_check_text_font_cb);
DA_CALLBACK_AS(gratPanelCheckTextFontCB, gr_check_text_font_cb);

// The order of the checks matters: types with their own handling must return before dialogOf,
// which knows neither plugins nor layout tables and would end in the assert.
void gr_display_object_attr_on_double_click(int id, int, int type, double x, double y) {
    const diaEnterModifies_c enterModifies;
    if (!type) return void(ShowOpenDrawingProperties());
    if (type == GR_O_LEADERLINE) return;
    if (type == GR_O_PLUGIN) return OpenDialogOfPluginObject(id);
    if (type == GR_O_LAYOUT_TABLE && optOptions_c::Get().GetBool("QZ_DISABLE_TEMPLATE_DOUBLE_CLICK"))
        return void(ShowOpenDrawingProperties());
    if (type == GR_O_LAYOUT_TABLE) return editTemplate(id);
    // Coordinates 0, 0 stand for a call without a click, as gr_display_selected_object_attr makes
    // it. A link is then not followed, which leaves a way to reach its properties.
    if ((type == GR_O_GRAPHIC_OBJECT || type == GR_O_FOREIGN_OBJECT) && (x != 0 || y != 0) && openLink(id)) return;
    const char* dialog = dialogOf(id, type);
    if (!dialog) return void(mainReportAssert("!\"Unknown object type\"", "gr_click", __LINE__));
    gr_show_attr_dialog_cb(dialog);
    if (type == GR_O_DRAWING_VIEWS) return void(gr_view_fill_dialog(dialog, id));
    // A dimension set is represented by its first member; an empty set falls back to its own id.
    gr_fill_attr_dialog_from_object(dialog, type == GR_O_DIM_SET && !plana().GetMembers(id).empty() ? plana().GetMembers(id).front() : id);
    // Must come after the filling, because the greyed fields depend on the draw_as value just
    // loaded.
    if (std::string_view(dialog) == "part_dial") gr_part_draw_as_cb(dialog, "draw_as");
}

int gr_display_selected_object_attr() {
    if (!plana().gr_get_drawing_visibility()) return 0;  // the selection is one of the model
    constexpr int firstOfDrawings = 254;
    const drSelection_t selected = grseSelectionInfo_c().Items();
    // With nothing selected a default item is used; a type of zero passes the check below and
    // leads to the properties of the drawing itself.
    const drSelected_s first = selected.empty() ? drSelected_s() : selected.front();
    // Type 253 returns 0 and leaves the request to the caller, 254 is handled here.
    if (first.type && first.type < firstOfDrawings) return 0;  // picked in a view of the model beside the drawing
    gr_display_object_attr_on_double_click(first.id, first.sub, first.type, 0, 0);
    return 1;
}

// Shows the dialog with the values it already has, no object being read, but the dependent fields
// still have to be matched to draw_as.
int gr_display_part_attr(const char* dialog) {
    gr_show_attr_dialog_cb(dialog);
    gr_part_draw_as_cb(dialog, "draw_as");
    return 0;
}

int gr_display_rebar_attr(const char* dialog) {
    gr_show_attr_dialog_cb(dialog);
    return 0;
}
