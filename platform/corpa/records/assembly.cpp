/*
 * Hands an assembly's fields to a visitor, the common object fields first, ids through Ref.
 */
#include "corpa/records/assembly.h"

using model::store::FieldVisitor_i;

void db_assembly_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("kind", kind);
    v.Ref("mainObject", mainObject);
    v.Ref("parent", parent);
    v.Field("name", name);
    v.Field("series", series);
    v.Field("number", number);
}
