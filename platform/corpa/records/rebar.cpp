/*
 * Passes the fields of bars, splices and their nested structs to a visitor, each under a name
 * unique within its struct. The two records begin with the fields of db_object_s; hooks, polygons
 * and unbondings have no base and pass only their own. The method called on the visitor tells it
 * what a value is: a reference, a direction, points or plain data.
 */
#include "corpa/records/rebar.h"

using model::store::FieldVisitor_i;

void db_hook_s::Visit(FieldVisitor_i& v) {
    v.Field("shape", shape);
    v.Field("angle", angle);
    v.Field("radius", radius);
    v.Field("length", length);
}

void db_polygon_s::Visit(FieldVisitor_i& v) { v.Points("points", points); }

void db_unbonding_s::Visit(FieldVisitor_i& v) {
    v.Field("strand", strand);
    v.Field("a", a);
    v.Field("b", b);
    v.Field("c", c);
    v.Field("d", d);
}

void db_rebar_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    // The role table in roles.cpp finds its row by this name. Renamed here alone, the field would
    // have no row, and RoleOf would answer Knows instead of LiesIn.
    v.Ref("part", part);
    v.Field("kind", kind);
    v.Field("name", name);
    v.Field("size", size);
    v.Field("grade", grade);
    v.Field("group", group);
    v.Field("series", series);
    v.Field("number", number);
    v.Field("startHook", startHook);
    v.Field("endHook", endHook);
    v.Field("bendingRadii", bendingRadii);
    v.Field("onPlaneOffsets", onPlaneOffsets);
    v.Field("fromPlaneOffset", fromPlaneOffset);
    v.Field("secondFromPlaneOffset", secondFromPlaneOffset);
    v.Field("startOffsetType", startOffsetType);
    v.Field("endOffsetType", endOffsetType);
    v.Field("startOffset", startOffset);
    v.Field("endOffset", endOffset);
    // Face normals are directions and not places: a shift of the bar moves its points but must
    // leave these unchanged.
    v.Direction("startFace", startFace);
    v.Direction("endFace", endFace);
    v.Field("creationMethod", creationMethod);
    v.Direction("inside", inside);
    v.Direction("up", up);
    v.Field("polygons", polygons);
    v.Field("form", form);
    v.Field("spacingType", spacingType);
    v.Field("spacings", spacings);
    v.Field("excludeType", excludeType);
    v.Field("crossSpacings", crossSpacings);
    v.Field("overhangs", overhangs);
    v.Field("crossSize", crossSize);
    v.Field("catalogName", catalogName);
    v.Field("length", length);
    v.Field("width", width);
    v.Field("crossBarLocation", crossBarLocation);
    v.Field("cutByFatherCuts", cutByFatherCuts);
    v.Field("tension", tension);
    v.Field("unbonding", unbonding);
}

void db_splice_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    // Both ends have the role Joins, so a splice does not outlive either of its bars.
    v.Ref("first", first);
    v.Ref("second", second);
    v.Field("jointType", jointType);
    v.Field("lapLength", lapLength);
    v.Field("offset", offset);
    v.Field("clearance", clearance);
    v.Field("barPositions", barPositions);
}
