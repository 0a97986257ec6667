#include "corpa/objects/movement.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/place.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/reference.h"
#include "corpa/store/as.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

enum Halves_e { UPPER_AND_LOWER, LEFT_AND_RIGHT };

bool isSymmetric(const std::string& profile, Halves_e halves) {                   // is one the image of the other?
    const ProfileOutline_s outline = Model_i::Get()->GetProfileOutline(profile);  // height along x
    const double x = halves == UPPER_AND_LOWER ? -1 : 1;
    return std::ranges::all_of(outline.outer, [&](const Vector_c& p) {
        return std::ranges::any_of(outline.outer,
                                   [&](const Vector_c& q) { return std::abs(q.x - x * p.x) < 0.1 && std::abs(q.y + x * p.y) < 0.1; });
    });
}

double opposite(double value) { return value == 0 ? 0 : -value; }  // a record that has -0 in place of 0 would count as changed

void mirrorPlace(db_place_s& place) {  // left becomes right
    if (place.plane)
        place.plane = 3 - place.plane;
    else
        place.planeOffset = opposite(place.planeOffset);
    place.rotation = (4 - place.rotation) % 4;
    place.rotationOffset = opposite(place.rotationOffset);
    place.d1[1] = opposite(place.d1[1]);
    place.d2[1] = opposite(place.d2[1]);
}

// A section that has two equal halves is its own image: they change places. Of two ways that do it, this takes the one that leaves the
// upper side above.
void mirrorSection(db_part_s& part, Halves_e halves) {
    mirrorPlace(part.place);
    if (halves == LEFT_AND_RIGHT) part.place.rotation = (part.place.rotation + 2) % 4;
    if (part.curvePlane ? halves == LEFT_AND_RIGHT : halves == UPPER_AND_LOWER) part.radius = opposite(part.radius);
    part.warping1 = opposite(part.warping1);
    part.warping2 = opposite(part.warping2);
    const int side = halves == LEFT_AND_RIGHT ? 0 : 2;
    std::swap(part.cover[side], part.cover[side + 1]);
}

Vector_c outwardOf(const db_part_s& part, size_t leg) {
    return solids::PlacePart(part.contour[leg].p, part.contour[leg + 1].p, part.up, {}, 0, 0).z;
}

// The section of a bent part goes along its corners without twist. Where they don't lie in one plane, `up` leads elsewhere at its end.
Vector_c upAtEnd(const db_part_s& part) {
    Vector_c outward = outwardOf(part, 0);
    const size_t last = part.contour.size() - 2;
    for (size_t leg = 1; leg <= last; ++leg) {
        const Vector_c &corner = part.contour[leg].p, before = corner - part.contour[leg - 1].p, behind = part.contour[leg + 1].p - corner;
        const Vector_c axis = geometry::Cross(before, behind);
        if (geometry::Length(geometry::Cross(geometry::Normalised(before), geometry::Normalised(behind))) < 1e-9) continue;
        const double angle = std::atan2(geometry::Length(axis), geometry::Dot(before, behind));
        outward = geometry::TransformDirection(Rotation({}, axis, angle), outward);
    }
    return geometry::Distance(outward, outwardOf(part, last)) < 1e-6 ? part.up : outward;
}

// Seen from the other end, left and right of the section stay what they are.
void turnRound(db_part_s& part) {
    if (part.contour.size() > 2) {  // with corners all of it runs beside its line as its start does
        part.up = upAtEnd(part);
        std::copy_n(part.place.d1.begin() + 1, 2, part.place.d2.begin() + 1);
    }
    std::swap(part.start, part.end);
    std::ranges::reverse(part.contour);
    for (db_corner_s& corner : part.contour)  // x lies before the corner, y behind it
        if (corner.y > 0) std::swap(corner.x, corner.y);
    std::swap(part.place.d1, part.place.d2);
    part.place.d1[0] = opposite(part.place.d1[0]);
    part.place.d2[0] = opposite(part.place.d2[0]);
    std::swap(part.warping1, part.warping2);
    std::swap(part.cover[4], part.cover[5]);
}

bool rememberUp(Vector_c& up, const Vector_c& a, const Vector_c& b) {  // of what lies between them
    const Vector_c way = geometry::Normalised(b - a);
    if (geometry::Length(geometry::Cross(way, geometry::Normalised(up))) > 1e-6 || geometry::Length(way) < 0.5) return false;
    up = solids::PlacePart(a, b, up, {}, 0, 0).z;
    return true;
}

// A custom part stands upright until it is turned. From then on its record tells where up has gone.
void rememberUp(db_macro_c_tag& part, const geoMatrix4x3_t& by) {
    const auto stays = [&](const Vector_c& way) { return geometry::Distance(geometry::TransformDirection(by, way), way) < 1e-9; };
    if (!part.definition || (stays({1, 0, 0}) && stays({0, 1, 0}) && stays({0, 0, 1})) || geometry::Length(part.up) > 0.01) return;
    const Vector_c way = part.points.size() > 1 ? part.points[1] - part.points[0] : part.frame[1] - part.frame[0];
    const bool isUpright = geometry::Length(geometry::Cross({0, 0, 1}, geometry::Normalised(way))) < 1e-6;
    part.up = isUpright ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1};
}

// A plate that stands on the plane in which it was placed has no side by that, but by the way of its corners, which a mirror turns round,
// or by the last digits of their places. Where its image would lie on the other side, its record tells from now on.
void keepSide(db_part_s& plate, const Vector_c& normal, const geoMatrix4x3_t& by) {
    const Vector_c wanted = geometry::TransformDirection(by, normal);
    PlateFrame_s image;
    if (PlacePlate(plate.contour, plate.up, 0, 0, 0, image) && geometry::Dot(image.normal, wanted) < 0) plate.up = wanted;
}

}  // namespace

void SwapEnds(db_chamfer_s& chamfer) {
    std::swap(chamfer.start, chamfer.end);
    std::swap(chamfer.offset[0], chamfer.offset[1]);
    std::swap(chamfer.bevel[0], chamfer.bevel[1]);
    std::swap(chamfer.endType1, chamfer.endType2);
}

bool Turns(const geoMatrix4x3_t& by) {
    return std::ranges::any_of(std::array<Vector_c, 3>{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, [&](const Vector_c& axis) {
        return geometry::Distance(geometry::TransformDirection(by, axis), axis) > 1e-9;
    });
}

bool Mirrors(const geoMatrix4x3_t& m) {
    const auto& r = m.r;
    return r[0][0] * (r[1][1] * r[2][2] - r[1][2] * r[2][1]) - r[0][1] * (r[1][0] * r[2][2] - r[1][2] * r[2][0]) +
               r[0][2] * (r[1][0] * r[2][1] - r[1][1] * r[2][0]) <
           0;
}

geoMatrix4x3_t Translation(const Vector_c& by) {
    geoMatrix4x3_t m;
    m.t = by;
    return m;
}

geoMatrix4x3_t Rotation(const Vector_c& on, const Vector_c& axis, double radians) {
    const Vector_c u = geometry::Normalised(axis);
    const double c = std::cos(radians), s = std::sin(radians), k = 1 - c;
    geoMatrix4x3_t m;
    m.r[0][0] = c + u.x * u.x * k;
    m.r[0][1] = u.x * u.y * k - u.z * s;
    m.r[0][2] = u.x * u.z * k + u.y * s;
    m.r[1][0] = u.y * u.x * k + u.z * s;
    m.r[1][1] = c + u.y * u.y * k;
    m.r[1][2] = u.y * u.z * k - u.x * s;
    m.r[2][0] = u.z * u.x * k - u.y * s;
    m.r[2][1] = u.z * u.y * k + u.x * s;
    m.r[2][2] = c + u.z * u.z * k;
    m.t = on - geometry::TransformDirection(m, on);
    return m;
}

geoMatrix4x3_t Reflection(const Vector_c& on, const Vector_c& normal) {
    const Vector_c n = geometry::Normalised(normal);
    const double v[3] = {n.x, n.y, n.z};
    geoMatrix4x3_t m;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) m.r[i][j] -= 2 * v[i] * v[j];
    m.t = on - geometry::TransformDirection(m, on);
    return m;
}

geoMatrix4x3_t FromTo(const geoTransformation_t& from, const geoTransformation_t& to) { return geometry::After(to.toGlobal, from.toLocal); }

void StandInPlane(Vector_c& up, const Vector_c& way) {
    if (geometry::Length(geometry::Cross(geometry::Normalised(way), geometry::Normalised(up))) < 1e-6)
        up = geometry::DirectionToGlobal({0, 1, 0});
}

bool RememberUp(db_part_s& part, const Vector_c& a, const Vector_c& b) { return rememberUp(part.up, a, b); }

bool RememberUp(store::Record_s& record, const store::Record_s& original) {
    const auto remember = [&original]<class R>(R* turned) {
        const auto* from = store::As<R>(&original);
        return turned && from && read<db_point_s>(from->start) && read<db_point_s>(from->end) &&
               rememberUp(turned->up, pointAt(from->start), pointAt(from->end));
    };
    if (auto* part = store::As<db_part_s>(record)) return part->contour.empty() && remember(part);
    return remember(store::As<db_bolt_s>(record));
}

void RememberUp(const Ids_t& ids) {
    for (const int id : ids) {
        if (typeOf(id) == DB_POINT) continue;  // there are so many
        const std::shared_ptr<store::Record_s> record = find(id)->record->Clone();
        if (RememberUp(*record, *record) && !productmodel::RefuseLocked(id)) db().Update(*record);
    }
}

void Move(store::Record_s& record, const geoMatrix4x3_t& by) {
    if (auto* rebar = store::As<db_rebar_s>(record)) {
        const db_rebar_s before = *rebar;
        productmodel::Transform(record, by);
        return TurnWithPoints(*rebar, before, by);
    }
    auto* custom = store::As<db_macro_c_tag>(record);
    if (custom) rememberUp(*custom, by);
    if (auto* part = store::As<db_part_s>(record); part && isPolybeam(*part) && Turns(by))
        RememberUp(*part, part->contour[0].p, part->contour[1].p);
    auto* const plate = store::As<db_part_s>(record);
    PlateFrame_s before;
    const bool isPlaced = plate && isPlate(*plate) && PlacePlate(plate->contour, plate->up, 0, 0, 0, before);
    productmodel::Transform(record, by);
    if (isPlaced) keepSide(*plate, before.normal, by);
    if (auto* reference = store::As<db_reference_s>(record)) {  // it stands upright, so it only turns about the vertical
        const double angle = reference->rotation * M_PI / 180;
        const Vector_c x = geometry::TransformDirection(by, {std::cos(angle), std::sin(angle), 0});
        if (std::hypot(x.x, x.y) > 1e-6) reference->rotation = std::atan2(x.y, x.x) * 180 / M_PI;
    }
    if (auto* load = store::As<db_load_s>(record)) {  // it reaches the parts that it has reached
        const std::array<double, 3> before = load->reach;
        for (size_t i = 0; i < 3; ++i) {
            const auto& row = by.r[i];
            const double reach = std::hypot(row[0] * before[0], row[1] * before[1], row[2] * before[2]);  // a cube's doesn't grow
            load->reach[i] = std::round(reach * 1e6) / 1e6;
        }
    }
    if (!Mirrors(by)) return;
    if (auto* part = store::As<db_part_s>(record)) {
        if (isItem(*part)) return;
        if (isPlate(*part))
            std::swap(part->cover[2], part->cover[3]);
        else if (part->place.rotation % 2 && isSymmetric(part->profile, LEFT_AND_RIGHT))
            mirrorSection(*part, LEFT_AND_RIGHT);
        else if (isSymmetric(part->profile, UPPER_AND_LOWER))
            mirrorSection(*part, UPPER_AND_LOWER);
        else
            turnRound(*part);
    } else if (auto* cut = store::As<db_cut_s>(record)) {
        cut->p[1] = cut->p[0] * 2 - cut->p[1];                     // the normal still points to what goes away
    } else if (auto* chamfer = store::As<db_chamfer_s>(record)) {  // x lies to the left of the way
        SwapEnds(*chamfer);
    } else if (auto* bolt = store::As<db_bolt_s>(record)) {
        mirrorPlace(bolt->place);
        for (Vector_c& p : bolt->positions) p.y = opposite(p.y);
    } else if (auto* load = store::As<db_load_s>(record)) {  // what turns to the right turns to the left
        load->moment = -load->moment;
        load->moment2 = -load->moment2;
    } else if (auto* plane = store::As<db_plane_s>(record)) {
        // Its sides are those of its grid, which goes before it.
        const db_grid_s* grid = read<db_grid_s>(plane->grid);
        const Vector_c y = grid ? geometry::TransformDirection(grid->frame.toGlobal, {0, 1, 0}) : Vector_c();
        for (const int side : {1, 2})
            if (geometry::Dot(plane->p[side] - plane->p[0], y) < -1) {
                plane->p[side] = plane->p[0] * 2 - plane->p[side];
                std::swap(plane->extensions[2 * side - 2], plane->extensions[2 * side - 1]);
            }
    } else if (auto* grid = store::As<db_grid_s>(record)) {
        // A system that is its own mirror image does not exist: y points the other way, and so do its coordinates.
        const geoMatrix4x3_t& m = grid->frame.toGlobal;
        const Vector_c x = geometry::TransformDirection(m, {1, 0, 0}), y = geometry::TransformDirection(m, {0, 1, 0});
        grid->frame = geometry::CoordinateSystem(m.t, x, -y);  // so that z stays what it is
        std::vector<double> values;
        if (Model_i::Get()->ParseList(grid->coordinates[1], values)) {
            for (double& value : values) value = -value;
            grid->coordinates[1] = Model_i::Get()->FormatList(values);
        }
        std::swap(grid->extensions[0][0], grid->extensions[0][1]);  // the lines of x run along y
    }
}

}  // namespace model::objects
