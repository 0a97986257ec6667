/*
 * Hands the fields of the larger drawing records and settings to a visitor under the names of
 * their members, so these names are part of what the visitor sees.
 */
#include "plana/records.h"

using model::store::FieldVisitor_i;

void db_drawing_c_tag::Visit(FieldVisitor_i& v) {
    // Identifiers of other records go through Ref and Refs, plain values through VISIT_FIELDS.
    v.Ref("object", object);
    v.Refs("objects", objects);
    VISIT_FIELDS(v, key, name, kind, sheet, flags, lock, issue, status, bits, exists, width, height, created, modified, plotted, file,
                 layout);
}

void db_drawing_link_s::Visit(FieldVisitor_i& v) {
    v.Ref("source", source);
    v.Ref("target", target);
    VISIT_FIELDS(v, view, states);
}

// Turns a row of the lists included below into one visited field; type and start are not needed
// here.
#define DR_FIELD(type, name, start) v.Field(#name, name);

void drLayoutSet_s::Visit(FieldVisitor_i& v) {
#include "plana/records/layout_settings.inc"
    v.Field("take", take);
}

void drViews_s::Visit(FieldVisitor_i& v) {
#include "plana/records/view_settings.inc"
    VISIT_FIELDS(v, table, label);
}

void drPartDimensioning_s::Visit(FieldVisitor_i& v) {
#include "plana/records/part_dimensioning.inc"
    v.Field("RebarDimensionMark", RebarDimensionMark);
}

void drDimensionSettings_s::Visit(FieldVisitor_i& v) {
#include "plana/records/dimension_settings.inc"
    v.Field("placing", placing);
}
