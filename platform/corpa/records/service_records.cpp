/*
 * Passes the fields of the model-wide records to a visitor. Unlike the records derived from
 * ObjectOf, these call no base Visit and begin with their own fields. Arrays and maps are handed
 * over whole under one name. Numbers that point to something go as plain fields, except the
 * drawing of a revision.
 */
#include "corpa/records/service_records.h"

using model::store::FieldVisitor_i;

void db_project_c_tag::Visit(FieldVisitor_i& v) {
    v.Field("number", number);
    v.Field("description", description);
    v.Field("text", text);
    v.Field("guid", guid);
}

void db_revision_c_tag::Visit(FieldVisitor_i& v) {
    // Its role is Knows: when the drawing is deleted, the revision stays and this is emptied.
    v.Ref("drawing", drawing);
    v.Field("number", number);
    v.Field("date", date);
    v.Field("mark", mark);
    v.Field("text", text);
}

void db_lot_c_tag::Visit(FieldVisitor_i& v) {
    v.Field("number", number);
    v.Field("name", name);
    v.Field("max_weight", max_weight);
}

void db_phase_c_tag::Visit(FieldVisitor_i& v) {
    v.Field("number", number);
    v.Field("name", name);
}

void db_numbering_s::Visit(FieldVisitor_i& v) {
    v.Field("prefix", prefix);
    v.Field("start", start);
    v.Field("kind", kind);
    v.Field("family", family);
    v.Field("numbers", numbers);
    // Object ids stand in this map as keys, yet it goes through Field, so the call itself does not
    // mark them as references.
    v.Field("seen", seen);
}

void db_text_s::Visit(FieldVisitor_i& v) {
    v.Field("kind", kind);
    v.Field("name", name);
    v.Field("text", text);
}

void db_plan_s::Visit(FieldVisitor_i& v) {
    v.Field("kind", kind);
    v.Field("name", name);
    v.Field("file", file);
    v.Field("values", values);
}

void db_deleted_s::Visit(FieldVisitor_i& v) {
    // A plain number and not a Ref, since the object is gone and the trace must keep its id.
    v.Field("object", object);
    v.Field("objectType", objectType);
    v.Field("stamp", stamp);
    v.Field("guid", guid);
}

void applView_t::Visit(FieldVisitor_i& v) {
    v.Field("view_number", view_number);
    v.Field("view_type", view_type);
    v.Field("visibility", visibility);
    v.Field("projection", projection);
    v.Field("limit_ranges", limit_ranges);
    v.Field("plane_flag", plane_flag);
    v.Field("depth_up", depth_up);
    v.Field("depth_down", depth_down);
    v.Field("rotate_z", rotate_z);
    v.Field("rotate_x", rotate_x);
    v.Field("view_system", view_system);
    v.Field("display_system", display_system);
    // Eleven numbers in one array: two values and three points of three coordinates, 2 + 3 × 3.
    // Passed as Field, the points are not marked as places.
    v.Field("plane", plane);
    // The corners of the work area also go as plain fields, unlike the place within a pour, which
    // goes through Point.
    v.Field("box_min", box_min);
    v.Field("box_max", box_max);
    v.Field("flags_a", flags_a);
    v.Field("flags_b", flags_b);
    v.Field("flags_c", flags_c);
    v.Field("flags_d", flags_d);
    v.Field("joint_text", joint_text);
    v.Field("point_type", point_type);
    v.Field("text_value", text_value);
    v.Field("name", name);
    v.Field("geometry", geometry);
    v.Field("flags_e", flags_e);
    v.Field("limits", limits);
    v.Field("share", share);
    v.Field("representation", representation);
    v.Field("view_filter", view_filter);
    v.Field("filter_number", filter_number);
}

void db_applwindow_s::Visit(FieldVisitor_i& v) {
    v.Field("kind", kind);
    // Names the view by its number, without an object reference; a view passes its own number
    // under the same field name.
    v.Field("view_number", view_number);
    v.Field("window_number", window_number);
    v.Field("area", area);
    v.Field("placement", placement);
    v.Field("title", title);
}
