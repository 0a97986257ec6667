/*
 * Passes the fields of pours and pour breaks to a visitor, the base record's first; parts and
 * breaks go through Refs, which marks them as object references.
 */
#include "corpa/records/pour.h"

using model::store::FieldVisitor_i;

void db_pour_break_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Points("vertices", vertices);
    v.Field("faces", faces);
}

void db_pour_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Refs("parts", parts);
    v.Field("pourPhase", pourPhase);
    v.Field("number", number);
    v.Field("kind", kind);
    v.Field("material", material);
    v.Refs("breaks", breaks);
    v.Field("sides", sides);
    v.Point("within", within);
}
