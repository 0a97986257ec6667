// Points, cuts, chamfers, construction objects, distances and grids.

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "reports/inquiry/kind_reports.h"

namespace {

std::string label(const char* key) { return diaGetLabelText(key); }

void addHeading(const char* key, io_inquire_lines_t& lines) { lines.insert(lines.end(), {label(key), ""}); }
// Writes p as it is given, so the caller converts it first when local coordinates are wanted.
// withUnit is false where a heading above already names the unit.
void addPoint(const char* key, const Vector_c& p, io_inquire_lines_t& lines, bool withUnit = true) {
    io_inquire_add_coordinates_line(lines, label(key), withUnit, p, IO_LABEL_WIDTH, false);
}

// The pointer leads into the store, and callers must test it for null before they use it.
template <class Record>
const Record* read(int id) {
    return model::store::Db().Get<Record>(id);
}

}  // namespace

// Fittings and other cuts share one record type. The type changes the heading, and the rest is the
// same.
void io_inquire_fitting(int id, io_inquire_lines_t& lines) {
    const auto* cut = read<db_cut_s>(id);
    if (!cut) return;
    addHeading(cut->type == DB_FITTING ? "albl_Fitting" : "albl_Cut2", lines);
    io_inquire_add_coordinate_system(cut->p, lines);
}

// The up direction isn't stored but worked out from the part's extents. If those can't be had, up
// keeps its default value and the report is written all the same.
void io_inquire_chamfer(int id, io_inquire_lines_t& lines) {
    constexpr int global = 3;
    if (!read<db_chamfer_s>(id)) return;
    const db_chamfer_s chamfer = *read<db_chamfer_s>(id);
    geometry::Extrema_c part;
    Vector_c up;  // away from the part
    if (models().GetExtrema(chamfer.part, global, part)) {
        // Goes from the middle of the part's box to the start of the edge, then takes off the
        // share along the edge. For a box from (0,0,0) to (10,10,10) and an edge from (0,10,10) to
        // (10,10,10), out is (-5,5,5), the share along x is -5, and (0,5,5) remains to be
        // normalised.
        const Vector_c along = geometry::Normalised(chamfer.end - chamfer.start), out = chamfer.start - (part.min + part.max) * 0.5;
        up = geometry::Normalised(out - along * geometry::Dot(along, out));
    }
    addHeading("albl_Chamfer", lines);
    lines.push_back(label("albl_Coordinates") + io_inquire_unit_suffix(IO_LENGTH));
    addPoint("albl_Start_point", geometry::ToLocal(chamfer.start), lines, false);
    addPoint("albl_End_point", geometry::ToLocal(chamfer.end), lines, false);
    addPoint("albl_Up_direction", geometry::DirectionToLocal(up), lines, false);
}

void io_inquire_point(int id, io_inquire_lines_t& lines) {
    const auto* point = read<db_point_s>(id);
    if (!point) return;
    addHeading("albl_Point", lines);
    // The record holds global coordinates, so this line needs the conversion and the global one
    // below doesn't.
    addPoint("albl_Local_coordinates", geometry::ToLocal(point->p), lines);
    lines.emplace_back();
    addPoint("albl_Global_coordinates", point->p, lines);
}

void io_inquire_construction_circle(int id, io_inquire_lines_t& lines) {
    const auto* circle = read<db_construction_s>(id);
    if (!circle) return;
    addHeading("albl_Construction_circle", lines);
    // p[0] is the centre and p[1] a point on the circle, so their distance is the radius: (0,0,0)
    // and (3,4,0) give 5.
    io_inquire_add_quantity_line(lines, "albl_Radius", IO_LENGTH, geometry::Distance(circle->p[0], circle->p[1]), true);
    lines.insert(lines.end(), {"", label("albl_Local_coordinates")});
    addPoint("albl_Center_point", geometry::ToLocal(circle->p[0]), lines);
    lines.insert(lines.end(), {"", label("albl_Global_coordinates")});
    addPoint("albl_Center_point", circle->p[0], lines);
}

void io_inquire_construction_line(int id, io_inquire_lines_t& lines) {
    constexpr double shortest = 0.1;
    const auto* line = read<db_construction_s>(id);
    // The length is tested before the direction is worked out, since a line of almost no length
    // has none. Such a line appends nothing, not even a heading.
    if (!line || geometry::Distance(line->p[0], line->p[1]) < shortest) return;
    // The extension is added at both ends: a line from (0,0,0) to (100,0,0) with an extension of
    // 50 is told as running from (-50,0,0) to (150,0,0).
    const Vector_c beyond = geometry::Normalised(line->p[1] - line->p[0]) * line->extension;
    const Vector_c start = line->p[0] - beyond, end = line->p[1] + beyond;  // as it is drawn
    addHeading("albl_Construction_line", lines);
    lines.push_back(label("albl_Local_coordinates"));
    addPoint("albl_Start_point", geometry::ToLocal(start), lines);
    addPoint("albl_End_point", geometry::ToLocal(end), lines);
    lines.insert(lines.end(), {"", label("albl_Global_coordinates")});
    addPoint("albl_Start_point", start, lines);
    addPoint("albl_End_point", end, lines);
}

// The length is the value kept in the constraint, not one measured here.
void io_inquire_distance(int id, io_inquire_lines_t& lines) {
    const auto* distance = read<db_distance_s>(id);
    if (!distance) return;
    addHeading("albl_DistanceConstraint", lines);
    io_inquire_add_labelled_text(lines, "albl_Name", distance->name);
    io_inquire_add_quantity_line(lines, "albl_Length", IO_LENGTH, distance->value, true);
}

void io_inquire_grid(int, io_inquire_lines_t& lines) { addHeading("albl_Grid", lines); }  // its template tells the coordinates

// The heading is written before the record is read, so it stays even if there is no record. An
// empty name leaves out the name line.
void io_inquire_grid_plane(int id, io_inquire_lines_t& lines) {
    addHeading("albl_GridPlane", lines);
    if (const auto* plane = read<db_plane_s>(id); plane && !plane->name.empty())
        io_inquire_add_labelled_text(lines, "albl_Name", plane->name);
}
