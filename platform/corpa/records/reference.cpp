/*
 * Passes the fields of a reference record to a visitor after those of its base; model and parent
 * go as references, found under these names in the role table.
 */
#include "corpa/records/reference.h"

using model::store::FieldVisitor_i;

void db_reference_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("kind", kind);
    v.Ref("model", model);
    v.Ref("parent", parent);
    v.Field("file", file);
    v.Field("externalGuid", externalGuid);
    v.Point("p", p);
    v.Field("scale", scale);
    v.Field("rotation", rotation);
    v.Field("display", display);
    v.Field("texts", texts);
    v.Field("layer", layer);
    v.Field("revision", revision);
}
