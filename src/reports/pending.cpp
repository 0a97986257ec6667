#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "reports/content/custom_properties.h"
#include "reports/content/template_drawer.h"
#include "reports/creators/creator_factory.h"
#include "reports/inquiry/kind_reports.h"
#include "reports/inquiry/reference_attributes.h"
#include "reports/inquiry/totals.h"

io_reference_group_map io_reference_get_row_groups(int) { return pendingCall("io_reference_get_row_groups"), io_reference_group_map(); }

// Content types without a creator yet: see the keywords in creators/creator_factory.cpp
std::unique_ptr<tplObjectCreator_c> tplCreatePendingCreator(const char*) { return pendingCall("tplCreatePendingCreator"), nullptr; }
bool tplGetCustomPropertyValue(tplObject_c&, const std::string&, int, Wenta::DtValue*) {
    return pendingCall("tplGetCustomPropertyValue"), false;
}
void tplDrawGraphicField(tplHandler_c&, Wenta::DtElement&, double, const Wenta::DtOrigin_s&) { pendingCall("tplDrawGraphicField"); }
bool tplPictureFileName(int, const std::string&, std::string&) { return pendingCall("tplPictureFileName"), false; }

// Inquiry: the reports of kinds of objects
void io_inquire_point(int, io_inquire_lines_t&) { pendingCall("io_inquire_point"); }
void io_inquire_joint(int, io_inquire_lines_t&) { pendingCall("io_inquire_joint"); }
void io_inquire_component(int, io_inquire_lines_t&) { pendingCall("io_inquire_component"); }
void io_inquire_grid(int, io_inquire_lines_t&) { pendingCall("io_inquire_grid"); }
void io_inquire_grid_plane(int, io_inquire_lines_t&) { pendingCall("io_inquire_grid_plane"); }
void io_inquire_fitting(int, io_inquire_lines_t&) { pendingCall("io_inquire_fitting"); }
void io_inquire_chamfer(int, io_inquire_lines_t&) { pendingCall("io_inquire_chamfer"); }
void io_inquire_construction_line(int, io_inquire_lines_t&) { pendingCall("io_inquire_construction_line"); }
void io_inquire_construction_circle(int, io_inquire_lines_t&) { pendingCall("io_inquire_construction_circle"); }
void io_inquire_distance(int, io_inquire_lines_t&) { pendingCall("io_inquire_distance"); }
void io_inquire_bolt(int, io_inquire_lines_t&) { pendingCall("io_inquire_bolt"); }
void io_inquire_weld(int, io_inquire_lines_t&) { pendingCall("io_inquire_weld"); }
void io_inquire_surfacing(int, io_inquire_lines_t&) { pendingCall("io_inquire_surfacing"); }
void io_inquire_rebar(int, io_inquire_lines_t&) { pendingCall("io_inquire_rebar"); }
void io_inquire_rebar_mesh(int, io_inquire_lines_t&) { pendingCall("io_inquire_rebar_mesh"); }
void io_inquire_rebar_splice(int, io_inquire_lines_t&) { pendingCall("io_inquire_rebar_splice"); }
void io_inquire_point_load(int, io_inquire_lines_t&) { pendingCall("io_inquire_point_load"); }
void io_inquire_line_load(int, io_inquire_lines_t&) { pendingCall("io_inquire_line_load"); }
void io_inquire_area_load(int, io_inquire_lines_t&) { pendingCall("io_inquire_area_load"); }
void io_inquire_uniform_load(int, io_inquire_lines_t&) { pendingCall("io_inquire_uniform_load"); }
void io_inquire_temperature_load(int, io_inquire_lines_t&) { pendingCall("io_inquire_temperature_load"); }
void io_inquire_analysis_part(int, io_inquire_lines_t&) { pendingCall("io_inquire_analysis_part"); }
void io_inquire_analysis_node(int, io_inquire_lines_t&) { pendingCall("io_inquire_analysis_node"); }
void io_inquire_analysis_node_link(int, io_inquire_lines_t&) { pendingCall("io_inquire_analysis_node_link"); }
void io_inquire_common_object(int, io_inquire_lines_t&) { pendingCall("io_inquire_common_object"); }
int io_inquire_reference(int id, int, io_inquire_lines_t&) { return pendingCall("io_inquire_reference"), id; }
void io_inquire_select_load_targets(int) { pendingCall("io_inquire_select_load_targets"); }
void io_inquire_sketch_item(int) { pendingCall("io_inquire_sketch_item"); }

int io_display_inquire_phases_dialog() { return pendingCall("io_display_inquire_phases_dialog"), 0; }
bool io_reference_get_attributes(int, int, bool, std::map<std::string, std::string>*) {
    return pendingCall("io_reference_get_attributes"), false;
}
