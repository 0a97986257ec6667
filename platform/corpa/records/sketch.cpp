/*
 * Names the stored fields of sketches, their items and shapes to a visitor, so that writing,
 * reading and comparing a record run through one list. Each Visit passes the fields of the base
 * record first and then its own.
 */
#include "corpa/records/sketch.h"

using model::store::FieldVisitor_i;

void db_sketch_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("name", name);
    v.Field("description", description);
    v.Field("version", version);
    v.Field("order", order);
    v.Field("dimensions", dimensions);
}

void db_sketch_item_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    // An identifier of another record, so it goes through Ref and not Field, which would pass it
    // as a plain number.
    v.Ref("sketch", sketch);
    v.Field("kind", kind);
    v.Field("step", step);
    v.Refs("items", items);
    v.Field("handles", handles);
    v.Points("points", points);
    v.Field("value", value);
    v.Field("name", name);
    v.Field("formula", formula);
    v.Field("visible", visible);
}

void db_shape_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("name", name);
    v.Field("text1", text1);
    v.Field("text2", text2);
    v.Field("longText", longText);
    v.Field("box", box);
    v.Field("word", word);
    v.Field("solid", solid);
    v.Field("vertices", vertices);
    v.Field("faces", faces);
    v.Field("shapeGuid", shapeGuid);
}
