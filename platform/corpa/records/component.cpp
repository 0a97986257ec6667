/*
 * Hands the fields of components, distances, parameters and equations to a visitor under fixed
 * names. Records that are objects pass the common object fields first, then their own. Ids of
 * other records go through Ref or Refs and plain values through Field, so the visitor can tell
 * them apart.
 */
#include "corpa/records/component.h"

using model::store::FieldVisitor_i;

void db_input_s::Visit(FieldVisitor_i& v) {
    v.Field("kind", kind);
    // These are ids, whereas seconds holds piece numbers and goes as a plain value.
    v.Refs("values", values);
    v.Field("seconds", seconds);
}

// Calls no base Visit, since this struct is no object itself: joints and macros call
// db_object_s::Visit and then this.
void db_component_fields_s::VisitComponent(FieldVisitor_i& v) {
    v.Field("joint_no", joint_no);
    v.Field("kind", kind);
    v.Field("group", group);
    v.Field("positionIndex", positionIndex);
    v.Field("detailType", detailType);
    v.Field("positionType", positionType);
    v.Field("classFlags", classFlags);
    v.Ref("definition", definition);
    v.Field("name", name);
    v.Field("code", code);
    v.Field("description", description);
    v.Field("ruleGroup", ruleGroup);
    v.Direction("up", up);
    v.Ref("main", main);
    v.Refs("secondaries", secondaries);
    v.Field("inputs", inputs);
    v.Points("points", points);
    v.Points("frame", frame);
    // Adds the whole block as one field, with only the values that are set.
    attributes.Visit(v);
    v.Field("conceptual", conceptual);
    v.Field("status", status);
}

void db_common_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("className", className);
    v.Field("name", name);
    v.Field("inputs", inputs);
    v.Points("points", points);
    v.Field("values", values);
}

void db_distance_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("object", object);
    v.Field("subObject", subObject);
    // Counts within the object and is no id of its own, hence Field.
    v.Ref("plane", plane);
    v.Field("face", face);
    v.Field("name", name);
    v.Field("value", value);
    v.Direction("direction", direction);
    v.Field("kind", kind);
    v.Field("visible", visible);
}

void db_parameter_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("name", name);
    v.Field("formula", formula);
    v.Field("value", value);
    v.Field("valueType", valueType);
    v.Field("number", number);
    v.Field("visibility", visibility);
}

void db_equation_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("object", object);
    v.Field("subObject", subObject);
    v.Field("property", property);
    v.Field("formula", formula);
    v.Refs("used", used);
}
