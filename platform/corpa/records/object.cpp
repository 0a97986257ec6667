/*
 * Presents the common part of model objects and the small structs that records embed. Those
 * structs have no identifier of their own and are visited through the record that holds them.
 */
#include "corpa/records/object.h"

using model::store::FieldVisitor_i;

// Father, flags, guid and the other members filled on reading are left out, so no visitor meets
// them.
void db_object_s::Visit(FieldVisitor_i& v) {
    v.Ref("assembly", assembly);
    v.Field("phase", phase);
    v.Field("lot", lot);
    v.Field("label", label);
}

const model::store::Record_s& db_object_s::Blank() const {
    static const db_object_s blank;
    return blank;
}

// A derived record passes the cast, and just its common part is copied. Any other record gives
// false and changes nothing.
bool db_object_s::Assign(const Record_s& from) {
    const auto* object = dynamic_cast<const db_object_s*>(&from);
    if (object) *this = *object;
    return object;
}

void db_series_s::Visit(FieldVisitor_i& v) {
    v.Field("prefix", prefix);
    v.Field("start", start);
}

void db_number_s::Visit(FieldVisitor_i& v) {
    v.Field("prefix", prefix);
    v.Field("number", number);
    v.Field("family", family);
    v.Field("familyNumber", familyNumber);
}

void db_place_s::Visit(FieldVisitor_i& v) {
    v.Field("plane", plane);
    v.Field("rotation", rotation);
    v.Field("depth", depth);
    v.Field("planeOffset", planeOffset);
    v.Field("rotationOffset", rotationOffset);
    v.Field("depthOffset", depthOffset);
    v.Field("d1", d1);
    v.Field("d2", d2);
}

// Only p is geometry; the chamfer's measures keep their values when the corner moves.
void db_corner_s::Visit(FieldVisitor_i& v) {
    v.Point("p", p);
    v.Field("chamfer", chamfer);
    v.Field("edge", edge);
    v.Field("x", x);
    v.Field("y", y);
    v.Field("dz1", dz1);
    v.Field("dz2", dz2);
}
