/*
 * Hands the fields of bolt groups, seams and welds to whatever visitor comes, so that one list of
 * fields serves each kind of walk over a record. The call used for a field tells how it behaves:
 * Ref is an identifier, Points and Direction are geometry that follows a change of coordinate
 * system, Field is a plain value.
 */
#include "corpa/records/connectors.h"

using model::store::FieldVisitor_i;

void db_bolt_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Refs("parts", parts);
    v.Ref("start", start);
    v.Ref("end", end);
    // A direction, not a point: moving the record turns the normal but does not shift it.
    v.Direction("up", up);
    v.Field("place", place);
    v.Field("standard", standard);
    v.Field("group", group);
    v.Field("size", size);
    v.Field("hole", hole);
    v.Field("length", length);
    v.Field("perfLength", perfLength);
    v.Field("extraLength", extraLength);
    v.Field("cutLength", cutLength);
    v.Field("slotX", slotX);
    v.Field("slotY", slotY);
    v.Field("slotDirection", slotDirection);
    v.Field("slotType", slotType);
    // A bit mask: 5 has bits 0 and 2 set, hence slots in parts 1 and 3.
    v.Field("slots", slots);
    v.Field("structure", structure);
    v.Field("assemblyType", assemblyType);
    v.Field("threadIn", threadIn);
    v.Field("connectAssemblies", connectAssemblies);
    v.Field("shape", shape);
    v.Field("distX", distX);
    v.Field("distY", distY);
    // A plain Field although it holds vectors: they lie in the group's own system, so a change of
    // the current system must leave them alone.
    v.Field("positions", positions);
}

void db_seam_s::Visit(FieldVisitor_i& v) {
    v.Field("prefix", prefix);
    v.Field("section", section);
    v.Field("type", type);
    v.Field("contour", contour);
    v.Field("finish", finish);
    v.Field("intermittent", intermittent);
    v.Field("increments", increments);
    v.Field("size", size);
    v.Field("size2", size2);
    v.Field("angle", angle);
    v.Field("length", length);
    v.Field("pitch", pitch);
    v.Field("rootFace", rootFace);
    v.Field("rootOpening", rootOpening);
    v.Field("throat", throat);
}

void db_weld_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("main", main);
    v.Ref("secondary", secondary);
    v.Field("seams", seams);
    // The polygon is shifted and turned with the weld, the direction after it only turned.
    v.Points("polygon", polygon);
    v.Direction("direction", direction);
    v.Field("reference", reference);
    v.Field("around", around);
    v.Field("shop", shop);
    v.Field("process", process);
    v.Field("electrodeClass", electrodeClass);
    v.Field("inspection", inspection);
    v.Field("connectAssemblies", connectAssemblies);
    v.Field("number", number);
    v.Ref("logical", logical);
    v.Field("electrodeStrength", electrodeStrength);
    v.Field("electrodeCoefficient", electrodeCoefficient);
}
