/*
 * Presents the fields of grids, planes and construction lines and circles to a visitor, the common
 * part first. Points and the grid's frame follow a change of coordinate system; extensions and
 * flags do not.
 */
#include "corpa/records/grid.h"

using model::store::FieldVisitor_i;

void db_grid_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("coordinates", coordinates);
    v.Field("labels", labels);
    v.Point("origin", origin);
    v.Field("extensions", extensions);
    v.Field("magneticExtension", magneticExtension);
    v.Field("colour", colour);
    v.Field("magnetic", magnetic);
    v.Field("locked", locked);
    // A movement rebuilds the frame as a whole; origin is moved separately, as a point.
    v.System("frame", frame);
}

void db_plane_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("kind", kind);
    v.Ref("grid", grid);
    v.Field("axis", axis);
    v.Field("colour", colour);
    v.Field("magnetic", magnetic);
    v.Field("visible", visible);
    v.Field("locked", locked);
    v.Field("automaticDimensioning", automaticDimensioning);
    v.Field("depth", depth);
    v.Field("name", name);
    v.Points("p", p);
    v.Field("extensions", extensions);
    v.Field("magneticExtension", magneticExtension);
}

void db_construction_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    // All three points are moved, also for a line, which uses two.
    v.Points("p", p);
    v.Field("group", group);
    v.Field("magnetic", magnetic);
    v.Field("extension", extension);
}
