/*
 * Presents the fields of load groups and loads to a visitor. One struct serves five types of load,
 * and the type decides how the moments are treated.
 */
#include "corpa/records/load.h"

using model::store::FieldVisitor_i;

void db_loadgroup_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("name", name);
    v.Field("kind", kind);
    v.Field("direction", direction);
    v.Field("compatible", compatible);
    v.Field("incompatible", incompatible);
    v.Field("colour", colour);
}

void db_load_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("part", part);
    v.Ref("loadGroup", loadGroup);
    v.Points("points", points);
    // Forces turn with the coordinate system but are not shifted like the points.
    v.Directions("magnitudes", magnitudes);
    // The type must be set before the visit. Under a quarter turn about z, a moment (5, 0, 0)
    // stays as it is for a line load and becomes (0, 5, 0) for the others.
    if (type == DB_LINE_LOAD) {  // torsion about its own line, however that is turned
        v.Field("moment", moment);
        v.Field("moment2", moment2);
    } else {
        v.Direction("moment", moment);
        v.Direction("moment2", moment2);
    }
    v.Field("temperatures", temperatures);
    v.Field("form", form);
    v.Field("distances", distances);
    v.Field("reach", reach);
    v.Field("attachment", attachment);
    v.Field("spanning", spanning);
    v.Direction("primaryAxis", primaryAxis);
    v.Field("automaticAxisWeight", automaticAxisWeight);
    v.Field("axisWeight", axisWeight);
    v.Field("dispersionAngle", dispersionAngle);
    v.Field("createFixedSupports", createFixedSupports);
    v.Field("filterMode", filterMode);
    v.Field("filter", filter);
}
