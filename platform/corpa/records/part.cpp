/*
 * Presents the fields of points, parts, cuts, chamfers and surfaces to a visitor, the common part
 * first in each. Whether a field goes as a reference, as geometry or as a plain value decides what
 * a change of coordinate system does to it.
 */
#include "corpa/records/part.h"

using model::store::FieldVisitor_i;

void db_point_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Point("p", p);
    // ShownObjectIds leaves out points whose kind is 1.
    v.Field("kind", kind);
}

void db_part_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("part", part);
    v.Field("kind", kind);
    // Start and end are identifiers of stored points. Transforming the part's record does not move
    // them: the points are records of their own and have to be moved themselves.
    v.Ref("start", start);
    v.Ref("end", end);
    v.Direction("up", up);
    v.Field("name", name);
    v.Field("profile", profile);
    v.Field("material", material);
    v.Field("finish", finish);
    v.Field("group", group);
    v.Field("partNumber", partNumber);
    v.Field("assemblyNumber", assemblyNumber);
    v.Field("place", place);
    v.Field("contour", contour);
    v.Field("radius", radius);
    v.Field("curvePlane", curvePlane);
    v.Field("segments", segments);
    v.Field("warping1", warping1);
    v.Field("warping2", warping2);
    v.Field("cambering", cambering);
    v.Field("shortening", shortening);
    v.Field("cover", cover);
    v.Field("castUnitType", castUnitType);
    v.Field("pourPhase", pourPhase);
    v.Field("assemblyType", assemblyType);
    v.Field("topFace", topFace);
    // The line holds coordinates and moves along with the record; the axis after it is only an
    // identifier.
    v.Points("deformingLine", deformingLine);
    v.Ref("deformingAxis", deformingAxis);
    v.Ref("twin", twin);
    v.Field("cutByFatherCuts", cutByFatherCuts);
    v.Field("number", number);
}

void db_cut_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("part", part);
    // Coordinates held by the cut itself, so they are turned between local and global with it.
    v.Points("p", p);
}

void db_chamfer_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("part", part);
    // Unlike those of a part, these ends are coordinates in the record, not identifiers.
    v.Point("start", start);
    v.Point("end", end);
    v.Field("kind", kind);
    v.Field("x", x);
    v.Field("y", y);
    v.Field("offset", offset);
    v.Field("bevel", bevel);
    v.Field("endType1", endType1);
    v.Field("endType2", endType2);
    v.Field("name", name);
}

void db_surface_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("part", part);
    v.Field("kind", kind);
    v.Field("name", name);
    v.Field("surfacingName", surfacingName);
    v.Field("code", code);
    v.Field("material", material);
    v.Field("group", group);
    v.Field("treatment", treatment);
    v.Field("thickness", thickness);
    v.Field("depth", depth);
    v.Field("face", face);
    v.Field("pattern", pattern);
    v.Field("patternX", patternX);
    v.Field("patternY", patternY);
    v.Field("rotation", rotation);
    v.Field("cutByFatherCuts", cutByFatherCuts);
    v.Field("colour", colour);
    v.Field("plane", plane);
    // Offsets are plain values: they read the same in whatever coordinate system is current.
    v.Field("planeOffset", planeOffset);
    v.Field("depthOffset", depthOffset);
    v.Field("contour", contour);
}
