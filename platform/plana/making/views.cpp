// Which views a drawing of an object gets, and what they show.

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <numbers>
#include <optional>
#include <ranges>
#include <set>
#include <span>
#include <sstream>
#include <string>

#include "corpa/model/model.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/records/reference.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "indexa/bolts.h"
#include "plana/cast_units.h"
#include "plana/firm_options.h"
#include "plana/list.h"
#include "plana/making/along_arc.h"
#include "plana/making/climbing.h"
#include "plana/making/clip.h"
#include "plana/making/curve.h"
#include "plana/making/cut_faces.h"
#include "plana/making/cut_views.h"
#include "plana/making/details.h"
#include "plana/making/family.h"
#include "plana/making/features.h"
#include "plana/making/lean_to.h"
#include "plana/making/loose_pieces.h"
#include "plana/making/making.h"
#include "plana/making/own_grid.h"
#include "plana/making/pour_joints.h"
#include "plana/making/recesses.h"
#include "plana/making/reference_bodies.h"
#include "plana/making/ring.h"
#include "plana/making/round_walls.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/sheet.h"
#include "plana/making/sides.h"
#include "plana/making/stirrups.h"
#include "plana/making/taper.h"
#include "plana/making/unfolded.h"
#include "plana/making/whole_flights.h"
#include "plana/making_progress.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/text_store.h"
#include "plana/trees/signs.h"
#include "plana/view_bits.h"
#include "plana/view_filters.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

using geometry::Cross;
using geometry::Dot;
using geometry::Normalised;

namespace drawings {

namespace {

drCoordinateSystem_s systemWith(const Vector_c& origin, const Vector_c& x, const Vector_c& y) { return {origin, origin + x, origin + y}; }

struct Axes_s {
    Vector_c x, y, z;
};
Axes_s axesOf(const drCoordinateSystem_s& s) {
    const geoTransformation_t t = systemOf(s);
    const auto column = [&t](int i) { return Vector_c{t.toGlobal.r[0][i], t.toGlobal.r[1][i], t.toGlobal.r[2][i]}; };
    return {column(0), column(1), column(2)};
}

bool isPadFooting(int id) { return familyOf(id) == Family_e::PadFooting; }

bool isCastWhereItStands(int id) {  // a column whose formwork is upright
    const auto* part = model().Get<db_part_s>(id);
    return part && familyOf(*part) == Family_e::Column && part->castUnitType == 1 && state().modelLibrary->IsConcrete(id);
}

void turn(Vector_c& a, Vector_c& b, double degrees) {  // in their plane
    const double c = std::cos(degrees * std::numbers::pi / 180), s = std::sin(degrees * std::numbers::pi / 180);
    const Vector_c before = a;
    a = a * c + b * s;
    b = b * c - before * s;
}

// Which way the corners of an outline lie from their mirror images; of several ways the one that leans least against an axis, by angle.
std::optional<double> mirroredAlong(const std::vector<db_corner_s>& contour, const Vector_c& x, const Vector_c& y) {
    constexpr double same = 1;
    const size_t count = contour.size();
    std::optional<double> least;
    for (size_t pairing = 0; pairing < count; ++pairing) {
        const auto imageOf = [&](size_t i) { return contour[(pairing + count - i) % count].p; };
        Vector_c way;
        for (size_t i = 0; i < count; ++i)
            if (const Vector_c to = imageOf(i) - contour[i].p; geometry::Length(to) > geometry::Length(way)) way = to;
        const Vector_c along = Normalised(way), middle = contour[0].p + imageOf(0);
        const auto isMirrored = [&](size_t i) {
            const Vector_c to = imageOf(i) - contour[i].p;
            return geometry::Length(Cross(to, along)) < same && std::abs(Dot(contour[i].p + imageOf(i) - middle, along)) < 2 * same;
        };
        const double lean = std::remainder(std::atan2(Dot(along, y), Dot(along, x)), std::numbers::pi / 2) * 180 / std::numbers::pi;
        if ((!least || std::abs(lean) < std::abs(*least)) && std::ranges::all_of(std::views::iota(size_t{0}, count), isMirrored))
            least = lean;
    }
    return least;
}

// A plate whose outline was begun at a clipped corner lies square to its sides all the same, as its NC file has it. So does one that was
// begun along a side which hardly leans, as those of webs with a kink and of tapered flanges do, or on an arc.
void squareToSides(const db_part_s& plate, const Vector_c& origin, Vector_c& x, Vector_c& y) {
    constexpr double clearly = 1.1, hardly = 3;  // degrees
    model::objects::PlateFrame_s sides;
    geometry::Extrema_c askew, square;
    if (!model::objects::isPlate(plate) || !model::objects::LayPlate(plate, sides) ||
        !extentIn(systemWith(origin, x, y), plate.id, askew) || !extentIn(systemWith(origin, sides.x, sides.y), plate.id, square))
        return;
    const auto areaOf = [](const geometry::Extrema_c& box) { return (box.max.x - box.min.x) * (box.max.y - box.min.y); };
    const double quarter = std::numbers::pi / 2, angle = std::atan2(Dot(sides.x, y), Dot(sides.x, x)),
                 least = std::remainder(angle, quarter) * 180 / std::numbers::pi;
    const bool isBegunOnArc = std::ranges::any_of(std::span(plate.contour).first(2),
                                                  [](const db_corner_s& corner) { return corner.chamfer == geometry::CornerArcPoint; });
    if (!isBegunOnArc && std::abs(least) > hardly && areaOf(askew) < clearly * areaOf(square)) return;
    turn(x, y, least);
    constexpr double mostLeaning = 15;  // slabs that follow a curve may have no side that lies square to their axis
    const auto lean = state().modelLibrary->IsConcrete(plate.id) ? mirroredAlong(plate.contour, x, y) : std::nullopt;
    if (lean && std::abs(*lean) < mostLeaning) turn(x, y, *lean);
}

bool isSeen(int type) {
    constexpr int seen[] = {DB_PART, DB_SCREW, DB_REBAR, DB_SURFACING, DB_WELDING, DB_POUR_BREAK};
    return std::ranges::count(seen, type) != 0;
}

}  // namespace

std::vector<int> objectsOf(int kind, int object) {
    if (!state().modelLibrary || !object) return {};
    const auto withChamfers = [](std::vector<int> all) {  // along edges of these parts
        for (const int part : std::vector(all))
            std::ranges::copy_if(model().Referrers(part), std::back_inserter(all), [](int id) { return model().Get<db_chamfer_s>(id); });
        return all;
    };
    if (kind == KIND_SINGLE_PART) {
        std::vector<int> all{object};
        for (const int treatment : state().modelLibrary->GetRelated(object, DB_SURFACING)) all.push_back(treatment);
        if (boolOption("QZ_SHOW_STUDS_IN_WORKSHOP_DRAWINGS"))
            std::ranges::copy_if(state().modelLibrary->GetBolts(object), std::back_inserter(all), isStud);
        return withChamfers(all);
    }
    const int main = state().modelLibrary->GetMainPart(object);
    std::vector<int> all;
    if (main) all.push_back(main);
    const auto add = [&all](int id) {
        const model::store::Object_s* row = model().Find(id);
        if (row && isSeen(row->type) && !std::ranges::count(all, id)) all.push_back(id);
    };
    for (const int member : state().modelLibrary->GetAssemblyService()->GetAssemblyObjectsAll(object)) add(member);
    const std::vector<int> members = all;
    const bool withSiteStuds = !isTurnedOff("QZ_SHOW_SITE_STUDS_IN_ASSEMBLY_DRAWINGS");
    const auto isSiteStud = [](int id) {
        constexpr int site = 0;
        const auto* bolts = model().Get<db_bolt_s>(id);
        return bolts && bolts->assemblyType == site && isStud(id);
    };
    for (const int part : members) {  // connectors that lie inside
        for (const std::vector<int>& connectors : {state().modelLibrary->GetBolts(part), state().modelLibrary->GetWelds(part)})
            for (const int connector : connectors) {
                const std::vector<int> joined = state().modelLibrary->GetConnection(connector).parts;
                const bool isInside = std::ranges::all_of(joined, [&](int id) { return std::ranges::count(members, id) > 0; });
                if (isInside && (withSiteStuds || !isSiteStud(connector))) add(connector);
            }
        for (const int bar : state().modelLibrary->GetRebars(part)) add(bar);
    }
    if (kind == KIND_CAST_UNIT || kind == KIND_CAST_UNIT_ALONE)
        for (const int joint : jointsThrough(members)) add(joint);
    return withChamfers(all);
}

// coord_sys: 0 as the object stands, turned so that it reads from left to right or from below; 1 along the axes of the model; 2 and above
// the object's own system as it is.
drCoordinateSystem_s mainSystem(int object, const drViews_s& settings) {
    const geometry::SystemScope global{geoTransformation_t()};
    const int of = mainPartOf(object);
    Vector_c p[3];
    if (!state().modelLibrary->GetCoordinateSystem(of, p)) return {};
    Vector_c x = Normalised(p[1] - p[0]);
    Vector_c z = Normalised(Cross(x, p[2] - p[0]));
    Vector_c y = Cross(z, x);
    if (const auto* part = model().Get<db_part_s>(of); part && settings.coord_sys == 0) {
        model::objects::LayOnChord(*part, x, y, z);
        if (model::objects::isPolybeam(*part) && state().modelLibrary->IsConcrete(of)) model::objects::LayOnLongestLeg(*part, x, y, z);
    }
    const bool isBuiltUpright = isPadFooting(of) || isCastWhereItStands(of);
    const bool plate = !isBuiltUpright && (state().modelLibrary->IsPlate(of) || state().modelLibrary->IsContourPlate(of));
    if (settings.coord_sys == 1) {
        x = {1, 0, 0};
        y = {0, 0, 1};
        if (std::abs(Normalised(p[1] - p[0]).y) > 0.7) x = {0, 1, 0};
    } else if (settings.coord_sys == 0 && !plate) {
        const bool upright = std::abs(x.z) > 0.7;
        if (upright && isBuiltUpright) {  // stands, seen from where x goes to the right
            x = std::abs(y.x) > std::abs(z.x) - 1e-6 ? y : z;
            y = {0, 0, 1};
            if (x.x < 0) x = -x;
        } else {  // columns from a workshop lie with their foot on the left
            const bool backwards = upright ? x.z < 0 : std::abs(x.x) > 0.7 ? x.x < 0 : x.y < 0;
            if (backwards) {
                x = -x;
                z = Cross(x, y);
            }
            if (!upright && y.z < -0.1) y = -y;
        }
        z = Cross(x, y);
    }
    const bool isStair = std::abs(z.z) < 0.01 && state().modelLibrary->IsContourPlate(of) && state().modelLibrary->IsConcrete(of);
    if (settings.coord_sys == 0 && isStair) {  // stands as it is built
        y = {0, 0, 1};
        x = Normalised(Cross(y, z));
        if (std::abs(x.x) > 0.7 ? x.x < 0 : x.y < 0) x = -x;
    }
    const auto* part = model().Get<db_part_s>(of);
    if (settings.coord_sys == 0 && part && model::objects::IsReadLevel(*part, z)) {
        y = {0, 0, 1};
        x = Cross(y, z);
    }
    Vector_c top[4];
    if (settings.coord_sys == 0 && part && part->topFace > 0 && state().modelLibrary->GetTopInFormFace(of, top)) {  // as in the form
        const Vector_c up = Normalised(Cross(top[1] - top[0], top[3] - top[0]));
        if (const Vector_c level = x - up * geometry::Dot(x, up); geometry::Length(level) > 0.5) {
            x = Normalised(level);
            y = Cross(up, x);
        }
    }
    // Slabs and plates of steel lie lengthwise, whichever edge was picked first.
    const bool isWorkedFlat = plate && (std::abs(z.z) > 0.99 || !state().modelLibrary->IsConcrete(of));
    const bool isSteel = plate && !state().modelLibrary->IsConcrete(of);
    if (settings.coord_sys == 0 && of == object && isSteel && model::objects::TreatedSide(of, z) < 0) {  // its ribs are seen
        y = -y;
        z = -z;
    }
    if (settings.coord_sys == 0 && isWorkedFlat) squareToSides(*part, p[0], x, y);
    geometry::Extrema_c flat;
    if (settings.coord_sys == 0 && isWorkedFlat && extentIn(systemWith(p[0], x, y), of, flat) &&
        flat.max.y - flat.min.y > 1.05 * (flat.max.x - flat.min.x))
        turn(x, y, 90);
    const bool isFloor = plate && z.z > 0.99 && part && !part->topFace && state().modelLibrary->IsConcrete(of);
    const bool isTurnedRound = std::abs(x.x) > 0.01 ? x.x < 0 : x.y < 0;  // against the plans, by the order of its corners
    if (settings.coord_sys == 0 && isFloor && isTurnedRound) turn(x, y, 180);
    const bool isUpright = std::abs(z.z) < 0.1 && plate && !state().modelLibrary->IsConcrete(of);
    const bool isUpsideDown = std::abs(y.z) > 0.1 ? y.z < 0 : x.z < 0;  // by the order in which its corners were picked
    if (settings.coord_sys == 0 && of != object && isUpright && isUpsideDown) turn(x, y, 180);
    z = Cross(x, y);
    if (settings.coord_sys_x_rotate) turn(y, z, settings.coord_sys_x_rotate);
    if (settings.coord_sys_y_rotate) turn(z, x, settings.coord_sys_y_rotate);
    if (settings.coord_sys_z_rotate != 0) turn(x, y, settings.coord_sys_z_rotate);
    return systemWith(p[0], x, y);
}

namespace {

// Whether members of an assembly stand out of its main one towards the viewer, not up or down: a girder would be seen edge-on.
bool isSeenEdgeOn(int assembly, const drCoordinateSystem_s& main) {
    const int chord = mainPartOf(assembly);
    const auto isMember = [](int id) {
        return model().Get<db_part_s>(id) && !state().modelLibrary->IsPlate(id) && !state().modelLibrary->IsContourPlate(id) &&
               !state().modelLibrary->IsConcrete(id);
    };
    geometry::Extrema_c strip;
    if (!isMember(chord) || !extentIn(main, chord, strip)) return false;
    double shown = 0, hidden = 0;  // lengths of members
    for (const int id : state().modelLibrary->GetAssemblyService()->GetAssemblyObjectsAll(assembly)) {
        geometry::Extrema_c own;
        if (id == chord || !isMember(id) || !extentIn(main, id, own)) continue;
        const Vector_c above = own.max - strip.max, below = strip.min - own.min, size = own.max - own.min;
        const double up = std::max({above.y, below.y, 0.0}), out = std::max({above.z, below.z, 0.0});
        (out > up ? hidden : shown) += out == up ? 0 : std::max({size.x, size.y, size.z});
    }
    return hidden > shown + (strip.max.x - strip.min.x) / 2;
}

// A round tube has no sides of its own: it lies so that its slots are seen square, turned as little as that takes.
drCoordinateSystem_s squareToSlots(int tube, const drCoordinateSystem_s& lying) {
    const solids::Solid_t solid = isRoundBar(tube) && state().solids ? state().solids->sol_create(tube) : nullptr;
    const auto [x, y, z] = axesOf(lying);
    for (const solids::Face_s& face : solid ? solid->faces : std::vector<solids::Face_s>()) {
        if (face.surface || !face.name.starts_with('c') || std::abs(Dot(face.normal, x)) > 0.001) continue;
        const double quarter = std::numbers::pi / 2, angle = std::remainder(std::atan2(Dot(face.normal, z), Dot(face.normal, y)), quarter);
        return systemWith(lying.origin, x, y * std::cos(angle) + z * std::sin(angle));
    }
    return lying;
}

// A rod with lugs, which all lie in one plane, however that leans in the roof
drCoordinateSystem_s squareToLugs(int assembly, const drCoordinateSystem_s& lying) {
    const int rod = mainPartOf(assembly);
    if (rod == assembly || !isRoundBar(rod)) return lying;
    std::optional<double> turn;
    for (const int lug : state().modelLibrary->GetAssemblyService()->GetAssemblyObjectsAll(assembly)) {
        if (lug == rod || !model().Get<db_part_s>(lug)) continue;
        constexpr double same = 0.002;
        const auto normal = normalOf(lug, lying);
        if (!normal || std::abs(normal->x) > same) return lying;
        const double angle = std::remainder(std::atan2(normal->z, normal->y), std::numbers::pi / 2);
        if (turn && std::abs(std::remainder(angle - *turn, std::numbers::pi / 2)) > same) return lying;
        if (!turn) turn = angle;
    }
    const auto [x, y, z] = axesOf(lying);
    return turn ? systemWith(lying.origin, x, y * std::cos(*turn) + z * std::sin(*turn)) : lying;
}

}  // namespace

drCoordinateSystem_s squareToJoints(int object, const drCoordinateSystem_s& lying, const drViews_s& settings) {
    const bool isAsItComes = settings.coord_sys == 0 && !settings.coord_sys_x_rotate;
    return isAsItComes ? squareToLugs(object, squareToSlots(mainPartOf(object), lying)) : lying;
}

namespace {

drCoordinateSystem_s frontOfNew(int object, const drViews_s& settings) {
    const drCoordinateSystem_s main = squareToJoints(object, mainSystem(object, settings), settings);
    if (settings.coord_sys != 0 || settings.coord_sys_x_rotate || model().Get<db_part_s>(object)) return main;
    auto [x, y, z] = axesOf(main);
    const auto* stringer = model().Get<db_part_s>(mainPartOf(object));
    if (stringer && model::objects::isPolybeam(*stringer) && !state().modelLibrary->IsConcrete(stringer->id)) {
        model::objects::LayOnLongestLeg(*stringer, x, y, z);
        if (std::abs(x.x) > 0.7 ? x.x < 0 : x.y < 0) turn(z, x, 180);
    }
    const bool isStair = (std::abs(z.z) < 0.1 && std::abs(y.z) > 0.1 && std::abs(y.z) < 0.9) ||  // which is read from its side
                         (stringer && model::objects::IsReadLevel(*stringer, z));
    const drCoordinateSystem_s lying = systemWith(main.origin, x, y);
    return isStair || !isSeenEdgeOn(object, lying) ? lying : systemWith(main.origin, x, z.z > 0.1 ? z : -z);
}

}  // namespace

drCoordinateSystem_s frontSystem(int object, const drViews_s& settings) {
    const auto lies = [](const drViews_s& s) {
        return std::tuple(s.coord_sys, s.coord_sys_x_rotate, s.coord_sys_y_rotate, s.coord_sys_z_rotate);
    };
    if (lies(settings) == lies(state().current->Properties().views))
        for (const int id : all().GetViews())
            if (const drView_s& view = *state().current->ViewById(id); view.part_id == object && view.view_type == GR_V_FRONT)
                return view.system;
    return frontOfNew(object, settings);
}

void turnView(drView_s& view, double aboutX, double aboutY) {
    auto [x, y, z] = axesOf(view.system);
    turn(y, z, -view.turn_x);
    turn(z, x, -view.turn_y);
    turn(z, x, aboutY);
    turn(y, z, aboutX);
    view.turn_x = aboutX;
    view.turn_y = aboutY;
    view.system = view.display_system = systemWith(view.system.origin, x, y);
}

bool isSeenFromAbove(int object, const drCoordinateSystem_s& system) {
    return axesOf(system).z.z > 0.9 && state().modelLibrary->IsConcrete(mainPartOf(object));
}

drCoordinateSystem_s systemOfView(const drCoordinateSystem_s& front, int viewType) {
    const auto [x, y, z] = axesOf(front);
    switch (viewType) {
        case GR_V_UP: return systemWith(front.origin, x, -z);
        case GR_V_DOWN: return systemWith(front.origin, x, z);
        case GR_V_BACK: return systemWith(front.origin, x, -y);
        case GR_V_LEFT:
        case GR_V_SIDE: return systemWith(front.origin, z, y);
        case GR_V_RIGHT:
        case GR_V_SECTION:
        case GR_V_MIDDLE_SECTION: return systemWith(front.origin, -z, y);
        case GR_V_3D: {
            const Vector_c toward = Normalised(z * 1.2 - x + y * 0.8);
            const Vector_c across = Normalised(Cross(y, toward));
            return systemWith(front.origin, across, Cross(toward, across));
        }
        default: return front;
    }
}

// Settings
// --------------------------------------------------------------------------------------------------------------------------------------

void takeSettings(drView_s& view, const drDrawing_s& d) {
    view.parts.Take(d.parts);
    view.neighbours.Take(d.neighbours);
    view.surfacing.Take(d.surfacing);
    view.bars.Take(d.bars);
    view.neighbour_bars.Take(d.neighbour_bars);
    view.meshes.Take(d.meshes);
    view.neighbour_meshes.Take(d.neighbour_meshes);
    view.part_mark.Take(d.part_mark);
    view.neighbour_mark.Take(d.neighbour_mark);
    view.bolt_mark.Take(d.bolt_mark);
    view.connection_mark.Take(d.connection_mark);
    view.rebar_mark.Take(d.rebar_mark);
    view.neighbour_rebar_mark.Take(d.neighbour_rebar_mark);
    view.surfacing_mark.Take(d.surfacing_mark);
    view.weld_marks.Take(d.weld_marks);
    view.welds.Take(d.welds);
    view.bolts.Take(d.bolts);
    view.grid.Take(d.grid);
    view.references.Take(d.references);
    view.pour_breaks.Take(d.pour_breaks);
    view.label.Take(view.placement & DR_VIEW_DETAIL ? d.detail.label : view.view_type == GR_V_SECTION ? d.cut.label : d.views.label);
    if (followsFilter(view, false)) view.filter = d.filter;
    if (followsFilter(view, true)) view.neighbour_filter = d.neighbour_filter;
    visitTexts(view, [](int& text) { text = all().CopyText(text); });  // so that the drawing keeps its own when those of the view change
}

void takeScope(drView_s& view, const drViews_s& s) {
    view.scale = s.main_scale > 0 ? s.main_scale : 10;
    view.np_extrema_size = s.np_extrema_size;
    view.cut_on = view.view_type == GR_V_3D ? 0 : s.ViewShorteningOn;
    view.cut_length = s.cut_length;
    view.cut_min_dist = s.cut_min_dist;
    view.cut_skew_parts = s.cut_skew_parts;
    view.elevation_datum = s.Elevation_datum_point;
    view.datum_switch = s.ElevationDatumSwitch;
    view.flags = (s.Unfolded ? DR_VIEW_UNFOLDED : 0u) | (s.Unwarped ? DR_VIEW_UNWARPED : 0u) | (s.Reflected ? DR_VIEW_REFLECTED : 0u) |
                 (s.HoleSymbol ? DR_VIEW_HOLE_SYMBOL : 0u);
}

void takeSettings(drSectionMark_s& mark, const drSectionSet_s& s) {
    mark.WidthOffset1.Take(s.WidthOffset1);
    mark.WidthOffset2.Take(s.WidthOffset2);
    mark.LengthOffset.Take(s.LengthOffset);
    mark.ArrowLength.Take(s.ArrowLength);
    mark.ArrowWidth.Take(s.ArrowWidth);
    mark.line_colour.Take(s.line_colour);
    mark.symbol_colour.Take(s.SectionMarkSymbolColor);
    mark.left.Take(s.left);
    mark.right.Take(s.right);
    for (size_t i = 0; i < mark.tags.size(); ++i) {
        drContent_s& own = mark.tags[i];
        const drContent_s& tag = s.tags[i];
        if (own.take_offsets) {
            own.HorizontalOffset = tag.HorizontalOffset;
            own.VerticalOffset = tag.VerticalOffset;
        }
        if (own.take_content) own.content = all().StoreText(own.content, all().GetStoredText(tag.content));
        if (own.take_rotation) own.TextRotation = tag.TextRotation;
        if (own.take_flags) own.flags = tag.flags;
    }
}

namespace {

void takeViewSettings(drPart_s& part, const drView_s& view) {
    const drParts_s& s = isNeighbour(part) ? view.neighbours.value : view.parts.value;
    switch (part.kind) {
        case GR_K_BOLT:
            if (part.neighbour) {
                part.draw_as.Take(s.BoltDrawAs);
                part.sym_hole.Take(s.bolt_hole);
                part.sym_axis.Take(s.bolt_axis);
                part.line_colour.Take(s.bolt_colour);
                return;
            }
            part.draw_as.Take(view.bolts.value.draw_as);
            part.sym_hole.Take(view.bolts.value.sym_hole);
            part.sym_axis.Take(view.bolts.value.sym_axis);
            part.line_colour.Take(view.bolts.value.line_colour);
            return;
        case GR_K_SURFACING: {
            const drSurfacing_s& t = view.surfacing.value;
            part.draw_as.Take(t.draw_as);
            part.draw_hidden.Take(t.draw_hidden);
            part.draw_own.Take(t.draw_own);
            part.visible_colour.Take(t.visible_colour);
            part.hidden_colour.Take(t.hidden_colour);
            part.visible_linetype.Take(t.visible_linetype);
            part.hidden_linetype.Take(t.hidden_linetype);
            part.switches.Take(static_cast<uint32_t>(t.show_pattern));
            return;
        }
        case GR_K_REBAR:
            part.bars.Take(isNeighbour(part) ? view.neighbour_bars.value : view.bars.value);
            part.mesh.Take(isNeighbour(part) ? view.neighbour_meshes.value : view.meshes.value);
            return;
        case GR_K_POUR_BREAK: {
            const drPourBreaks_s& b = view.pour_breaks.value;
            part.draw_hidden.Take(b.HiddenLines);
            part.visible_colour.Take(b.VisibleLineColor);
            part.hidden_colour.Take(b.HiddenLineColor);
            part.visible_linetype.Take(b.VisibleLineType);
            part.hidden_linetype.Take(b.HiddenLineType);
            return;
        }
        case GR_K_REFERENCE: {
            const drReference_s& r = view.references.value;
            part.draw_as.Take(r.draw_as);
            part.draw_hidden.Take(r.draw_hidden);
            part.visible_colour.Take(r.visible_colour);
            part.hidden_colour.Take(r.hidden_colour);
            part.visible_linetype.Take(r.visible_linetype);
            part.hidden_linetype.Take(r.hidden_linetype);
            return;
        }
        case GR_K_CHAMFER:
            part.visible_colour.Take(s.visible_colour);
            part.visible_linetype.Take(s.visible_linetype);
            return;
        case GR_K_WELD: part.weld.Take(view.welds.value); return;
        default: break;
    }
    part.draw_as.Take(s.draw_as);
    part.draw_hidden.Take(s.draw_hidden);
    part.draw_own.Take(s.draw_own);
    part.visible_colour.Take(s.visible_colour);
    part.hidden_colour.Take(s.hidden_colour);
    part.reference_colour.Take(s.reference_colour);
    part.visible_linetype.Take(s.visible_linetype);
    part.hidden_linetype.Take(s.hidden_linetype);
    part.reference_linetype.Take(s.reference_linetype);
    part.offset.Take(s.offset);
    part.hatch.Take(s.part);
    part.section_hatch.Take(s.section);
    part.presentation.Take(s.presentation);

    // The centre and reference lines of its class: beams, plates, polygon plates, each as main or secondary part
    model::Model_i* library = state().modelLibrary;
    const bool main = library && library->GetMainPart(library->GetAssemblyOf(part.model)) == part.model;
    const bool polygon = library && library->IsContourPlate(part.model), plate = library && library->IsPlate(part.model);
    const size_t index = (polygon ? 4u : plate ? 2u : 0u) + (main ? 0u : 1u);
    const uint32_t lines = s.classes.classes[index] & 5u, general = s.classes.classes[0];
    part.switches.Take(lines | (general & 2 ? 0x10u : 0u) | (general & (8u | 0x40u | 0x2000u | 0x4000u)));
}

}  // namespace

void takeSettings(drPart_s& part, const drView_s& view) {
    const OwnSettings_e type = part.kind == GR_K_BOLT        ? OWN_BOLT
                               : part.kind == GR_K_WELD      ? OWN_WELD
                               : part.kind == GR_K_SURFACING ? OWN_SURFACING
                               : part.kind == GR_K_REBAR     ? (isNeighbour(part) ? OWN_NEIGHBOUR_REBAR : OWN_REBAR)
                                                             : (isNeighbour(part) ? OWN_NEIGHBOUR : OWN_PART);
    drView_s own;
    takeViewSettings(part, viewFor(type, part.model, view, own));
    if (view.view_type == GR_V_3D && !view.part_id)  // of a whole building they would be a tangle
        for (drOwn<int32_t>* hidden : {&part.draw_hidden, &part.draw_own}) hidden->Take(0);
}

bool isOfSubAssembly(const drView_s& view, int object) {
    model::AssemblyService_c* assemblies = state().modelLibrary ? state().modelLibrary->GetAssemblyService() : nullptr;
    const int assembly = assemblies ? state().modelLibrary->GetAssemblyOf(object) : 0;
    return assembly && assembly != view.part_id && object != view.part_id && assemblies->GetLevel(assembly) > 0;
}

bool doBoltsHoldMain(int bolts) {
    const auto* row = model().Get<db_bolt_s>(bolts);
    model::Model_i* library = state().modelLibrary;
    const auto isMain = [library](int part) {  // a corbel is cast with it
        return library->IsConcrete(part) || library->GetMainPart(library->GetAssemblyOf(part)) == part;
    };
    return !row || !library || std::ranges::any_of(row->parts, isMain);
}

drPart_s partIn(const drView_s& view, int object, bool neighbour) {
    drPart_s part;
    part.view = view.world;
    part.model = object;
    part.neighbour = neighbour;
    const int kind = all().GetModelObjectKind(object);
    part.kind = kind ? kind : static_cast<int>(GR_K_PART);
    if (part.kind == GR_K_WELD) part.type = GR_O_DRAWING_PART_WELD;
    const auto isAdditionalIn = [&](int id) {
        drPart_s there;
        return all().ReadPartRecord(object, state().current->ViewById(id)->world, there) && isAdditional(there);
    };
    if (neighbour && std::ranges::any_of(all().GetViews(), isAdditionalIn)) part.flags |= DR_PART_SHOWN_AS_CAST_UNIT;
    takeSettings(part, view);
    return part;
}

// Boxes and gaps
// ----------------------------------------------------------------------------------------------------------------------------------

void fitBox(drView_s& view, const std::vector<int>& objects) {
    geometry::Extrema_c box;
    for (const int object : objects) {
        geometry::Extrema_c own;
        const int type = model().Find(object) ? model().Find(object)->type : 0;
        const auto* bolts = model().Get<db_bolt_s>(object);
        constexpr int site = 0;
        const bool isLeftOut = bolts && (bolts->structure & 1 || (bolts->assemblyType == site && !isStud(object)));  // holes alone, anchors
        const bool isNothing = type == DB_WELDING || isLeftOut;
        if (!isNothing && extentIn(view.system, object, own)) box.Add(own);
    }
    if (box.IsEmpty()) return;
    const drParts_s& neighbours = view.neighbours.value;
    const double room = std::max(view.np_extrema_size, neighbours.extension);  // in which neighbours show
    box.Grow(room < 1 && neighbours.np_which > 1 ? 200.0 : std::max(room, 1.0));
    view.box = box;
    view.display_system = view.system;
    view.display_box = view.box;
}

namespace {
geometry::Extrema_c gridExtent(const drView_s& view) {  // in x and y; with room for the ends of its lines
    const geoTransformation_t system = systemOf(view.system);
    geometry::Extrema_c extent, x, y;
    for (const int id : model().Ids(DB_PLANE)) {
        const auto* plane = model().Get<db_plane_s>(id);
        if (!plane || !plane->visible || !plane->grid) continue;
        const Vector_c normal = geometry::TransformDirection(system.toLocal,
                                                             Normalised(Cross(plane->p[1] - plane->p[0], plane->p[2] - plane->p[0]))),
                       on = geometry::TransformPoint(system.toLocal, plane->p[0]);
        if (std::abs(normal.z) < 0.01) (std::abs(normal.x) > std::abs(normal.y) ? x : y).Add(on);
    }
    if (x.IsEmpty() || y.IsEmpty()) return extent;
    extent.Add(Vector_c{x.min.x, y.min.y, view.box.min.z});
    extent.Add(Vector_c{x.max.x, y.max.y, view.box.max.z});
    extent.Grow(1000);
    return extent;
}

// What others have built right beside the parts belongs to the picture, or as far as the view has room for neighbours. Where it goes on far
// beyond that it is cut off.
geometry::Extrema_c withPiecesBeside(const drView_s& view, const std::vector<int>& objects, const geometry::Extrema_c& content) {
    const double reach = std::max(1000.0, view.np_extrema_size);
    const geoTransformation_t system = systemOf(view.system);
    geometry::Extrema_c near = content, whole = content;
    near.Grow(1);
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        near.min.*axis -= reach;
        near.max.*axis += reach;
    }
    for (const int object : objects)
        for (int piece = 1, count = model().Get<db_reference_s>(object) ? model::GetReferencePieceCount(object) : 0; piece <= count;
             ++piece) {
            const geometry::Extrema_c global = model::GetReferenceBox(object, piece);
            const geometry::Extrema_c box = global.IsEmpty() ? global : geometry::TransformBox(system.toLocal, global);
            if (box.IsEmpty() || !box.Overlaps(near)) continue;
            for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
                if (box.min.*axis > near.min.*axis) whole.min.*axis = std::min(whole.min.*axis, box.min.*axis);
                if (box.max.*axis < near.max.*axis) whole.max.*axis = std::max(whole.max.*axis, box.max.*axis);
            }
        }
    return whole;
}

int gridOf(const GridPlace_s& place) { return model().Get<db_plane_s>(place.plane)->grid; }

// Beams often end short of the axis of their columns: they are set out from its line all the same. So is what stands beside the building,
// as long as a tape reaches there.
void reachGridLines(const drView_s& view, geometry::Extrema_c& content) {
    constexpr double tape = 50'000;
    const bool hasGrid = !view.part_id && view.grid.value.grid_on && view.view_type != GR_V_3D && view.curve.empty();
    if (!hasGrid) return;
    const drBox_s area = content;
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        const std::vector<GridPlace_s> places = ownGridPlaces(view.system, axis, area);
        std::set<int> grids;
        const auto reach = [&](const GridPlace_s& line) {
            content.min.*axis = std::min(content.min.*axis, line.at);
            content.max.*axis = std::max(content.max.*axis, line.at);
            grids.insert(gridOf(line));
        };
        const auto away = [box = content, axis](const GridPlace_s& line) {
            return std::max(box.min.*axis - line.at, line.at - box.max.*axis);
        };
        const auto nearest = std::ranges::min_element(places, {}, away);
        if (nearest != places.end() && away(*nearest) < tape) reach(*nearest);
        for (const double end : {content.min.*axis, content.max.*axis})
            if (const GridPlace_s* line = nearestOf(places, end)) reach(*line);
        if (!state().current->Properties().views.IsAnchorPlanDrawing) continue;
        for (const GridPlace_s& place : places)  // the walls of a building may stand on several levels: each plan tells how far apart
            if (grids.contains(gridOf(place))) reach(place);
    }
}
}  // namespace

namespace {

bool isSlope(int id) {  // a ramp, a stair or a brace: most of it may lie beyond the storey of a plan
    constexpr double level = 0.03, steep = 2;
    if (!model().Get<db_part_s>(id)) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    if (state().modelLibrary->IsContourPlate(id)) {
        const std::vector<db_corner_s> contour = state().modelLibrary->GetContour(id);
        if (contour.size() < 3) return false;
        const Vector_c normal = Cross(contour[1].p - contour[0].p, contour[2].p - contour[0].p);
        const double rise = std::hypot(normal.x, normal.y), run = std::abs(normal.z);
        return rise > level * run && rise < steep * run;
    }
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(id);
    const Vector_c way = line.empty() ? Vector_c() : line.back() - line.front();
    const double rise = std::abs(way.z), run = std::hypot(way.x, way.y);
    return rise > level * run && rise < steep * run;
}

}  // namespace

void limitBox(drView_s& view, const std::vector<int>& objects) {
    geometry::Extrema_c content, references;  // what others have drawn may reach far beyond
    const bool isOfBuilding = !view.part_id && view.curve.empty(),
               isThroughBuilding = isOfBuilding && (isSection(view) || !isFromAbove(view));
    const auto standsOut = [&view](const geometry::Extrema_c& box) { return box.min.z < view.box.min.z || box.max.z > view.box.max.z; };
    std::vector<int> slopes;
    const bool isStorey = isOfBuilding && !isThroughBuilding && isFromAbove(view);
    for (const int object : objects) {
        geometry::Extrema_c own, piece;
        if (!extentIn(view, object, own)) continue;
        const auto* bars = model().Get<db_rebar_s>(object);
        if (isStorey && standsOut(own) && isSlope(bars ? bars->part : object)) {
            if (!bars) slopes.push_back(object);  // they lie in it
            continue;
        }
        if (isThroughBuilding && standsOut(own) && extentBetween(view, object, piece)) own = piece;  // of a slope
        (model().Get<db_reference_s>(object) ? references : content).Add(own);
    }
    for (const int object : slopes) {
        geometry::Extrema_c own, piece;
        extentIn(view, object, own);
        const bool isWithin = !content.IsEmpty() && own.min.x >= content.min.x && own.min.y >= content.min.y &&
                              own.max.x <= content.max.x && own.max.y <= content.max.y;
        const bool isWhole = own.min.z > bottomShownOf(view, object) && own.max.z < topShownOf(view, object);
        content.Add(!isWithin && !isWhole && extentBetween(view, object, piece) ? piece : own);
    }
    if (!content.IsEmpty() && isOfBuilding) content = withPiecesBeside(view, objects, content);
    if (content.IsEmpty()) content = references;
    if (content.IsEmpty()) content = gridExtent(view);
    if (content.IsEmpty()) return;
    reachGridLines(view, content);
    content.Grow(1);
    for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        view.box.min.*axis = std::max(view.box.min.*axis, content.min.*axis);
        view.box.max.*axis = std::min(view.box.max.*axis, content.max.*axis);
    }
}

bool followsArea(const drView_s& view) {
    return !view.part_id && !(view.restriction == drBox_s()) && view.curve.empty() && view.view_type != GR_V_BOLT &&
           view.view_type != GR_V_GRABBED && !(view.placement & DR_VIEW_OWN_SIZE);
}

std::vector<int> withNeighbours(const drView_s& view, std::vector<int> objects) {
    const std::vector<int> neighbours = neighboursOf(view, objects);
    objects.insert(objects.end(), neighbours.begin(), neighbours.end());
    return objects;
}

namespace {

bool showsPopMarks(const drView_s& view, int part) {
    drPart_s shown;
    const uint32_t switches = all().ReadPartRecord(part, view.world, shown) ? shown.switches.value : view.parts.value.classes.classes[0];
    return switches & PART_POP_MARKS;
}

}  // namespace

namespace {
// Where the user has drawn a section across the axis, and where details are taken from: here or in a view beside this one, so that both go
// on standing in line
std::vector<std::pair<double, double>> cutByHand(const drView_s& view, double Vector_c::*axis) {
    std::vector<std::pair<double, double>> places;
    const geoTransformation_t own = systemOf(view.system);
    for (const int other : view.id ? all().GetViews() : std::vector<int>()) {
        const drView_s& source = *state().current->ViewById(other);
        if (other != view.id && (!view.part_id || source.part_id != view.part_id || cutsOut(source) != cutsOut(view))) continue;
        const geoTransformation_t from = systemOf(source.system);
        Vector_c way;
        way.*axis = 1;
        const bool isSeenFromItsEnd =
            std::abs(geometry::TransformDirection(from.toLocal, geometry::TransformDirection(own.toGlobal, way)).z) > 0.01;
        if (isSeenFromItsEnd) continue;
        const auto along = [&](const Vector_c& p) {
            return geometry::TransformPoint(own.toLocal, geometry::TransformPoint(from.toGlobal, {p.x, p.y, 0})).*axis;
        };
        for (const int id : all().GetObjectIds(GR_O_SECTION_MARK, source.world)) {
            const drSectionMark_s& mark = *state().current->store.Get<drSectionMark_s>(id);
            const drView_s* made = state().current->ViewById(mark.made_view);
            if ((!made || made->placement & DR_VIEW_PLACED_BY_HAND) && std::abs(along(mark.start) - along(mark.end)) < 1)
                places.emplace_back(along(mark.start), along(mark.start));
        }
        for (const int id : all().GetObjectIds(GR_O_DETAIL_MARK, source.world)) {
            grclaDetailMark_c mark;
            mark.Fields().Assign(*state().current->store.Get<drDetailMark_s>(id));
            places.push_back(std::minmax(along(mark.GetMinimum()), along(mark.GetMaximum())));
        }
    }
    return places;
}

// What is left of the gaps on both sides of a cut; those over which a detail reaches wholly stay.
std::vector<drGap_s> leaveFree(const std::vector<drGap_s>& gaps, const std::pair<double, double>& cut, double room) {
    std::vector<drGap_s> left;
    for (const drGap_s& gap : gaps) {
        const auto isInside = [&gap](double at) { return at > gap.from - 1 && at < gap.to + 1; };
        if (!isInside(cut.first) && !isInside(cut.second))
            left.push_back(gap);
        else
            left.insert(left.end(), {{gap.from, std::min(gap.to, cut.first - room)}, {std::max(gap.from, cut.second + room), gap.to}});
    }
    return left;
}
}  // namespace

void shorten(drView_s& view, const std::vector<int>& objects) {
    view.cuts_x.clear();
    view.cuts_y.clear();
    if (!view.cut_on || objects.empty() || !view.curve.empty()) return;
    const geoTransformation_t system = systemOf(view.system);
    std::vector<Vector_c> marks;
    if (view.part_id && showsPopMarks(view, objects.front())) {
        const geometry::SystemScope own(system);
        state().modelLibrary->GetPopMarkPoints(objects.front(), marks);
    }
    const auto along = [&](double Vector_c::*axis) {
        std::vector<std::pair<double, double>> busy;  // where something happens
        const double first = view.box.min.*axis, last = view.box.max.*axis;
        busy.push_back({first, first});
        busy.push_back({last, last});
        const auto spare = [&](const geometry::Extrema_c& box) { busy.push_back({box.min.*axis, box.max.*axis}); };
        const int main = view.part_id ? objects.front() : 0;  // a plan has none: there only empty space is left out
        for (const int object : objects)
            if (geometry::Extrema_c own; object != main && !model().Get<db_weld_s>(object) && extentIn(view.system, object, own))
                spare(own);
        for (const Holes_s& holes : holesOf({main}, view.system)) spare(holes.box);
        for (const Vector_c& mark : marks) busy.push_back({mark.*axis, mark.*axis});
        for (const Cut_s& cut : cutsOf(main, view.system))
            if (cut.name != "s") spare(cut.box);
        if (const solids::Solid_t solid = plainSolid(main))  // its corners; a slope would get a step
            for (const solids::Edge_s& edge : solid->edges) {
                const Vector_c a = geometry::TransformPoint(system.toLocal, solid->vertices[edge.a]),
                               b = geometry::TransformPoint(system.toLocal, solid->vertices[edge.b]);
                const bool slopes = std::abs(Normalised(b - a).*axis) < 1 - 1e-9 && !view.cut_skew_parts;
                if (slopes) busy.push_back(std::minmax(a.*axis, b.*axis));
                busy.insert(busy.end(), {{a.*axis, a.*axis}, {b.*axis, b.*axis}});
            }
        std::ranges::sort(busy);
        std::vector<drGap_s> gaps;
        const double kept = view.cut_min_dist / 4;  // beside what happens
        double reached = busy.front().second;
        for (const auto& [from, to] : busy) {
            if (from - reached > view.cut_min_dist + 2 * kept) gaps.push_back({reached + kept, from - kept});
            reached = std::max(reached, to);
        }
        // What is left shall still look like the object: `slender` times as long as it is high or deep, so that its views agree.
        constexpr double slender = 5;
        const Vector_c size = view.box.max - view.box.min;
        const double across = std::max(axis == &Vector_c::x ? size.y : size.x, size.z);
        double left = last - first, out = 0;
        for (const drGap_s& gap : gaps) out += gap.to - gap.from;
        left -= out;
        const double wanted = std::min(slender * across, left + out);
        const double share = out > 0 ? std::max(wanted - left, 0.0) / out : 0;  // of each gap that stays after all
        for (drGap_s& gap : gaps) {
            const double side = (gap.to - gap.from) * share / 2;
            gap.from += side;
            gap.to -= side;
        }
        for (const std::pair<double, double>& cut : cutByHand(view, axis)) gaps = leaveFree(gaps, cut, kept);
        std::erase_if(gaps, [&](const drGap_s& gap) { return gap.to - gap.from < view.cut_min_dist; });
        return gaps;
    };
    if (view.cut_on != 3) view.cuts_x = along(&Vector_c::x);
    if (view.cut_on != 2) view.cuts_y = along(&Vector_c::y);
}

namespace {

bool overlap(const geometry::Extrema_c& a, const drBox_s& b) {
    return a.min.x < b.max.x && a.max.x > b.min.x && a.min.y < b.max.y && a.max.y > b.min.y && a.min.z < b.max.z && a.max.z > b.min.z;
}

bool liesBetweenBars(int group, const drCoordinateSystem_s& system, const drBox_s& box) {  // of stirrups, say
    const auto* bars = model().Get<db_rebar_s>(group);
    if (!bars) return false;
    const geoTransformation_t view = systemOf(system);
    const auto isOutside = [&](const reinforcement::Bar_s& bar) {
        geometry::Extrema_c own;
        for (const Vector_c& p : bar.points) own.Add(geometry::TransformPoint(view.toLocal, p));
        own.Grow(bar.diameter / 2);
        return !overlap(own, box);
    };
    const model::objects::Bars_s made = model::objects::MakeBars(*bars);
    return !made.longitudinal.empty() && std::ranges::all_of(made.longitudinal, isOutside) && std::ranges::all_of(made.cross, isOutside);
}

std::vector<int> within(std::vector<int> objects, const drCoordinateSystem_s& system, const drBox_s& box) {
    std::erase_if(objects, [&](int object) {
        geometry::Extrema_c own;
        if (!extentIn(system, object, own) || !overlap(own, box)) return true;
        const geometry::Extrema_c whole(box);
        return !(whole.Contains(own.min) && whole.Contains(own.max)) && liesBetweenBars(object, system, box);
    });
    return objects;
}

// Its box in the view tells whether it is in the area: all of it is, or it lies along the axes of the view.
bool isAsItsBox(int part, const drCoordinateSystem_s& system, const drCoordinateSystem_s& own, const drBox_s& area) {
    constexpr double clearly = 0.1;
    geometry::Extrema_c inView, room(area);
    room.Grow(-clearly);
    if (!extentIn(system, part, inView) || !room.Overlaps(inView)) return false;
    if (room.Contains(inView.min) && room.Contains(inView.max)) return true;
    const auto [x, y, z] = axesOf(own);
    const geoMatrix4x3_t toView = systemOf(system).toLocal;
    return std::ranges::all_of(std::array{x, y}, [&](const Vector_c& axis) {
        const Vector_c way = geometry::TransformDirection(toView, axis);
        return std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) > 1 - 1e-12;
    });
}

// What lies askew may pass by the area though the box around it reaches into it.
bool passesBy(int part, const drCoordinateSystem_s& system, const drBox_s& area) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::optional<drCoordinateSystem_s> own = model().Get<db_part_s>(part) ? ownSystem(part) : std::nullopt;
    geometry::Extrema_c box;
    if (!own || isAsItsBox(part, system, *own, area) || !extentIn(*own, part, box)) return false;
    const geoTransformation_t view = systemOf(system), turned = systemOf(*own);
    const Vector_c sides[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    const auto inView = [&](const Vector_c& p) {
        return geometry::TransformPoint(view.toLocal, geometry::TransformPoint(turned.toGlobal, p));
    };
    std::vector<Vector_c> apart(std::begin(sides), std::end(sides));  // if anything is between them, it shows along one of these
    for (const Vector_c& side : sides) {
        const Vector_c leaning = inView(side) - inView({});
        apart.push_back(leaning);
        for (const Vector_c& other : sides) apart.push_back(Cross(leaning, other));
    }
    const auto reach = [](const geometry::Extrema_c& box, const Vector_c& way, const auto& place) {
        std::pair<double, double> reach{1e300, -1e300};
        for (const double x : {box.min.x, box.max.x})
            for (const double y : {box.min.y, box.max.y})
                for (const double z : {box.min.z, box.max.z}) {
                    const double at = Dot(place(Vector_c{x, y, z}), way);
                    reach = {std::min(reach.first, at), std::max(reach.second, at)};
                }
        return reach;
    };
    return std::ranges::any_of(apart, [&](const Vector_c& way) {
        if (geometry::Length(way) < 1e-6) return false;
        const auto [from, to] = reach(box, way, inView);
        const auto [low, high] = reach(geometry::Extrema_c(area), way, std::identity());
        return to < low || from > high;
    });
}

std::vector<Vector_c> cornersOfBox(const drBox_s& box) {  // those that share an edge differ in one bit of their index
    std::vector<Vector_c> corners;
    for (const double z : {box.min.z, box.max.z})
        for (const double y : {box.min.y, box.max.y})
            for (const double x : {box.min.x, box.max.x}) corners.emplace_back(Vector_c{x, y, z});
    return corners;
}

// What turns a corner may leave the area free, too.
bool turnsBefore(int part, const drCoordinateSystem_s& system, const drBox_s& area) {
    const bool mayTurn = state().modelLibrary->IsContourPlate(part) || state().modelLibrary->IsPolybeam(part);
    const geometry::Extrema_c room(area);
    geometry::Extrema_c own;
    if (!mayTurn || !state().solids || !extentIn(system, part, own) || (room.Contains(own.min) && room.Contains(own.max))) return false;
    const solids::Solid_t solid = state().solids->sol_create(part);
    if (!solid) return false;
    const geoTransformation_t view = systemOf(system);
    const auto isWithin = [&](const solids::Edge_s& edge) {
        return drawings::within(area, geometry::TransformPoint(view.toLocal, solid->vertices[size_t(edge.a)]),
                                geometry::TransformPoint(view.toLocal, solid->vertices[size_t(edge.b)]))
            .has_value();
    };
    if (std::ranges::any_of(solid->edges, isWithin)) return false;
    const geometry::SystemScope scope(view);  // else it fills the area, or its faces go through the edges of that
    const std::vector<Vector_c> corners = cornersOfBox(area);
    for (size_t i = 0; i < corners.size(); ++i)
        for (const size_t axis : {1, 2, 4}) {
            std::vector<Vector_c> crossings;
            double inside = 0;
            if (i & axis) continue;
            solids::IntersectLine(solid, corners[i], corners[i | axis], crossings, &inside);
            if (inside > 0) return false;
        }
    return true;
}

std::vector<int> seenWithin(std::vector<int> objects, const drCoordinateSystem_s& system, const drBox_s& area) {
    std::erase_if(objects, [&](int object) { return passesBy(object, system, area) || turnsBefore(object, system, area); });
    return objects;
}

}  // namespace

bool cutsOut(const drView_s& view) {
    return view.view_type == GR_V_SECTION || view.view_type == GR_V_MIDDLE_SECTION || view.view_type == GR_V_GRABBED;
}

bool endsInParts(const drView_s& view) { return cutsOut(view) || view.view_type == GR_V_BOLT; }

bool isEndView(const drView_s& view) { return view.view_type == GR_V_LEFT || view.view_type == GR_V_RIGHT; }

std::vector<int> objectsNear(const drCoordinateSystem_s& area, const drBox_s& box, const std::string& filter) {
    const geoTransformation_t system = systemOf(area);
    geometry::Extrema_c global;
    for (const double x : {box.min.x, box.max.x})
        for (const double y : {box.min.y, box.max.y})
            for (const double z : {box.min.z, box.max.z}) global.Add(geometry::TransformPoint(system.toGlobal, {x, y, z}));
    std::vector<int> objects;
    for (const int object : state().modelLibrary->ObjectsInBox(global))
        if (isSeen(model().Find(object)->type) && callbacks().PassesFilter(filter, object)) objects.push_back(object);
    return objects;
}

std::vector<int> objectsInArea(const drCoordinateSystem_s& system, const drBox_s& box, const std::string& filter) {
    return within(objectsNear(system, box, filter), system, box);
}

namespace {

void filter(std::vector<int>& objects, const drView_s& view) {
    const std::string rules = all().GetStoredText(view.filter);
    if (rules.empty()) return;
    std::erase_if(objects, [&](int object) { return !callbacks().PassesFilter(rules, object); });
    const std::set<int> left(objects.begin(), objects.end());
    std::erase_if(objects, [&left](int object) {  // nothing joins what isn't there
        const auto* weld = model().Get<db_weld_s>(object);
        return weld && !(left.contains(weld->main) && left.contains(weld->secondary));
    });
}

}  // namespace

std::vector<int> shownIn(const drView_s& view, int kind) {
    if (const Curve_c curve(view); curve) {
        std::vector<int> objects =
            view.part_id ? objectsOf(model().Get<db_part_s>(view.part_id) ? static_cast<int>(KIND_SINGLE_PART) : kind, view.part_id)
                         : objectsNear(view.system, curve.Around(view), "");
        filter(objects, view);
        std::erase_if(objects, [&](int object) {
            geometry::Extrema_c own;
            return !extentIn(view, object, own) || !overlap(own, view.box);
        });
        return objects;
    }
    if (!view.part_id) {
        const std::string rules = all().GetStoredText(view.filter);
        const std::vector<int> found =
            withWholeFlights(seenWithin(objectsInArea(view.system, view.box, rules), view.system, view.box), view.system, view.box, rules);
        const auto* d = state().current->store.Get<drDrawing_s>(state().current->PropertiesId());
        if (d && d->views.IsAnchorPlanDrawing) {
            std::vector<int> ofBases = ofAnchorPlan(found);
            if (view.view_type == GR_V_BOLT && !isFromAbove(view))
                std::ranges::copy(concreteUnderBases(found), std::back_inserter(ofBases));
            filter(ofBases, view);
            return ofBases;
        }
        std::vector<int> shown = withWholeRoofs(withoutLoosePieces(found, view), view, rules);
        std::ranges::copy(referencesIn(view, rules), std::back_inserter(shown));
        return shown;
    }
    std::vector<int> objects = objectsOf(model().Get<db_part_s>(view.part_id) ? static_cast<int>(KIND_SINGLE_PART) : kind, view.part_id);
    filter(objects, view);
    const bool isLimited = cutsOut(view) || view.placement & DR_VIEW_OWN_SIZE;
    return isLimited ? seenWithin(within(objects, view.system, view.box), view.system, view.box) : objects;
}

std::vector<int> neighboursOf(const drView_s& view, const std::vector<int>& objects) {
    const drParts_s& s = view.neighbours.value;
    if (!view.part_id || s.np_which <= 1 || !state().modelLibrary || Curve_c(view)) return {};
    model::Model_i* library = state().modelLibrary;
    std::set<int> found, connectors;
    std::set<int> own(objects.begin(), objects.end());
    const int kind = model().Get<db_part_s>(view.part_id) ? KIND_SINGLE_PART : KIND_ASSEMBLY;
    for (const int object : objectsOf(kind, view.part_id)) own.insert(object);  // what a filter hides is no neighbour, but it has some
    for (const int object : own)
        for (const Ids_t& joints : {library->GetBolts(object), library->GetWelds(object)})
            for (const int joint : joints)
                for (const int part : library->GetConnection(joint).parts)
                    if (!own.contains(part) && model().Get<db_part_s>(part)) {
                        found.insert(part);
                        if (s.np_use_bolts && model().Get<db_bolt_s>(joint) && !own.contains(joint)) connectors.insert(joint);
                    }
    const std::string filter = all().GetStoredText(view.neighbour_filter);
    if (s.np_collect_by == 1)
        for (const int part : objectsNear(view.system, view.box, filter))
            if (!own.contains(part) && model().Get<db_part_s>(part)) found.insert(part);
    const geoTransformation_t system = systemOf(view.system);
    const double straight = std::cos(std::clamp(doubleOption("QZ_NEIGHBOUR_PART_SKEW_LIMIT", 0.81), 0.01, 90.0) * std::numbers::pi / 180);
    const auto isSkewed = [&](int part) {
        Vector_c p[3];
        const geometry::SystemScope global{geoTransformation_t()};
        if (!library->GetCoordinateSystem(part, p)) return false;
        const Vector_c x = geometry::TransformDirection(system.toLocal, Normalised(p[1] - p[0]));
        return std::max({std::abs(x.x), std::abs(x.y), std::abs(x.z)}) < straight;
    };
    std::vector<int> neighbours;
    for (const int part : found) {
        const bool main = library->GetMainPart(library->GetAssemblyOf(part)) == part;
        if ((main ? s.np_which == 3 : s.np_which == 2) || !callbacks().PassesFilter(filter, part)) continue;
        if (s.np_use_skew || !isSkewed(part)) neighbours.push_back(part);
    }
    for (const int part : std::vector(neighbours)) std::ranges::copy(library->GetRebars(part), std::back_inserter(neighbours));
    neighbours = within(neighbours, view.system, view.box);
    neighbours.insert(neighbours.end(), connectors.begin(), connectors.end());
    return neighbours;
}

int addView(drView_s& view, const std::vector<int>& objects) {
    grclaView_c handle;
    handle.Fields().Assign(view);
    if (!handle.Insert()) return 0;
    view = handle.Fields();
    if (view.detailed_settings && callbacks().ApplyObjectLevelSettingsFile(view.style, view.world))  // before it gets its parts
        view = *state().current->ViewById(view.id);
    for (size_t i = 0; i < objects.size() && !isMakingCancelled(); ++i) {
        drPart_s part = partIn(view, objects[i]);
        state().current->Insert(part);
        tellMaking(Making_e::Objects, double(i) / double(objects.size()));
    }
    for (const int object : neighboursOf(view, objects)) {
        drPart_s part = partIn(view, object, true);
        state().current->Insert(part);
    }
    return view.id;
}

// Which views are needed
// --------------------------------------------------------------------------------------------------------------------------

namespace {

constexpr double nearEnd = 50;  // a plate this near to an end shows in the end view; a section is laid this far before its plate

// What can be seen from one side only: holes by their axes, secondary parts by where they are.
struct Sides_s {
    bool up = false, down = false, back = false, left = false, right = false;
    std::vector<geometry::Extrema_c> inner;                 // plates across the main part that no end view shows, one of each sort
    std::vector<std::vector<geometry::Extrema_c>> ofSorts;  // for each of these all of its sort
};

bool hasLegs(int part) {
    const auto* record = model().Get<db_part_s>(part);
    return record && record->contour.size() > 2 && !state().modelLibrary->IsContourPlate(part);
}

bool isAskewFromEnd(const Vector_c& normal) {  // of a plate along the main part
    constexpr double least = 0.03;
    return std::abs(normal.z) < least && std::min(std::abs(normal.x), std::abs(normal.y)) > least;
}

Sides_s sidesOf(const drCoordinateSystem_s& front, const std::vector<int>& objects, bool withSections, bool withEnds) {
    Sides_s sides;
    geometry::Extrema_c main;
    if (objects.empty() || !extentIn(front, objects.front(), main)) return sides;
    const Vector_c middle = (main.min + main.max) / 2;
    const auto middleAt = [&](const geometry::Extrema_c& box) {  // its height: an arch rises and falls
        return axisAt(objects.front(), front, (box.min + box.max) / 2, &Vector_c::y).value_or(middle).y;
    };
    const auto isInner = [&](const geometry::Extrema_c& box) {
        return withSections && box.min.x > main.min.x + nearEnd && box.max.x < main.max.x - nearEnd;
    };
    const auto isInMain = [&](int bolts) {  // in a leg of a bent one: no section is laid there
        const auto* record = model().Get<db_bolt_s>(bolts);
        return record && std::ranges::count(record->parts, objects.front());
    };
    const drCoordinateSystem_s top = systemOfView(front, GR_V_UP), end = systemOfView(front, GR_V_LEFT);
    const std::vector<Holes_s> holes = holesOf(objects, front), fromTop = holesOf(objects, top), fromEnd = holesOf(objects, end);
    for (size_t i = 0; i < holes.size() && i < fromTop.size() && i < fromEnd.size(); ++i) {
        const geometry::Extrema_c& box = holes[i].box;
        if (fromTop[i].facing > std::max(holes[i].facing, fromEnd[i].facing))
            (box.max.y < middleAt(box) - 1 ? sides.down : sides.up) = true;
        else if (fromEnd[i].facing > holes[i].facing && (!isInner(box) || isInMain(holes[i].bolts)))
            (box.min.x < middle.x ? sides.left : sides.right) = true;
    }
    for (const Holes_s& studs : studsOf(objects, top))
        if (studs.facing > 0.7) {
            const Vector_c at =
                geometry::TransformPoint(systemOf(front).toLocal, geometry::TransformPoint(systemOf(top).toGlobal, studs.box.min));
            (at.y < middleAt({at, at}) ? sides.down : sides.up) = true;
        }
    sides.up |= std::ranges::any_of(studsOf(objects, front), [](const Holes_s& studs) { return studs.facing > 0.7; });  // on which face?
    sides.up |= std::ranges::any_of(objects, [](int id) { return model().Find(id) && model().Find(id)->type == DB_REBAR; });
    const std::vector<Cut_s> cuts = cutsOf(objects.front(), front), cutsFromTop = cutsOf(objects.front(), top);
    for (const Cut_s& above : cutsFromTop)
        for (const Cut_s& cut : cuts)
            if (cut.name == above.name && (above.edgeOn > cut.edgeOn || (!above.edgeOn && !cut.edgeOn)))
                (cut.box.max.y < middleAt(cut.box) - 1 ? sides.down : sides.up) = true;
    sides.up |= isPadFooting(objects.front()) && isRoundBar(objects.front());  // no other view tells that it is round
    if (hasLegs(objects.front()))                                              // an opening in one that goes away from the viewer
        for (const Cut_s& opening : cutsOf(objects.front(), end)) {
            const auto isLessClear = [&opening](const Cut_s& cut) { return cut.name != opening.name || cut.edgeOn < opening.edgeOn; };
            const auto inFront = std::ranges::find(cuts, opening.name, &Cut_s::name);
            if (inFront != cuts.end() && std::ranges::all_of(cuts, isLessClear) && std::ranges::all_of(cutsFromTop, isLessClear))
                ((inFront->box.min.x + inFront->box.max.x) / 2 < middle.x ? sides.left : sides.right) = true;
        }
    for (const Cut_s& bevel : cutsOf(objects.front(), end))  // along the part: its end tells how deep and how wide it is
        sides.right |= bevel.edgeOn && model().Get<db_chamfer_s>(std::atoi(bevel.name.c_str() + 1)) != nullptr;
    const auto sizesOf = [](const Cut_s& taper) {
        std::set<std::pair<long, long>> sizes;
        for (const Feature_s& corner : taper.corners)
            sizes.emplace(std::lround(corner.point.x), std::lround(std::abs(2 * corner.point.y - taper.box.min.y - taper.box.max.y)));
        return sizes;
    };
    if (const auto width = taperOf(objects.front(), top)) {  // that of a cone is told by its height
        const auto height = taperOf(objects.front(), front);
        sides.up |= !height || sizesOf(*width) != sizesOf(*height);
    }
    if (model().Get<db_part_s>(objects.front()) && !isBentIn(objects.front(), front)) {
        if (isBentIn(objects.front(), top))
            sides.up = true;
        else if (isBentIn(objects.front(), end))
            sides.right = true;
        else if (hasLegs(objects.front()) && !isFlat(objects.front()))  // bent in space: no view alone tells how
            sides.up = sides.right = true;
    }
    std::set<int> turned;  // round a tube: one view from its end shows them all
    for (const std::vector<int>& ring : withEnds ? ringsOf(objects) : std::vector<std::vector<int>>()) {
        turned.insert(ring.begin(), ring.end());
        sides.right = true;
    }
    const std::set<int> climbing = climbingAmong(objects, front);
    std::map<std::tuple<std::string, long, long>, size_t> sorts;
    std::vector<int> pieces = objects;
    std::ranges::copy(model().Referrers(objects.front(), DB_ADDMATERIAL), std::back_inserter(pieces));  // as corbels attached to a column
    for (const int object : pieces) {
        geometry::Extrema_c own;
        if (object == objects.front() || turned.contains(object) || !model().Get<db_part_s>(object) || !extentIn(front, object, own))
            continue;
        if (const auto normal = normalOf(object, end); withEnds && normal && isAskewFromEnd(*normal))  // who welds it on needs its angle
            ((own.min.x + own.max.x) / 2 < middle.x ? sides.left : sides.right) = true;
        const Vector_c size = own.max - own.min;
        constexpr double equal = 0.01;
        const bool flatInFront = size.z <= size.x + equal && size.z <= size.y + equal;  // how deep it lies shows from above
        if (flatInFront || size.y < size.x)
            (own.max.y < middleAt(own) ? sides.down : sides.up) = true;
        else if (!isInner(own))
            ((own.min.x + own.max.x) / 2 < middle.x ? sides.left : sides.right) = true;
        else {
            const std::string position = all().GetPositionText(object, 2);
            const long height = climbing.contains(object) ? 0 : std::lround(own.min.y);
            const auto [sort, isNew] =
                sorts.try_emplace({position.empty() ? std::to_string(object) : position, height, std::lround(own.min.z)}, sorts.size());
            if (isNew) {
                sides.inner.push_back(own);
                sides.ofSorts.emplace_back();
            }
            sides.ofSorts[sort->second].push_back(own);
        }
    }
    return sides;
}

bool looksLeft(const drSectionSet_s& settings, const drBox_s& main, double x) {  // each third of the main part says it for itself
    const double third = (main.max.x - main.min.x) / 3;
    const int direction = x < main.min.x + third   ? settings.left_cut_dir
                          : x > main.max.x - third ? settings.right_cut_dir
                                                   : settings.middle_cut_dir;
    return direction == 1;
}

geometry::Extrema_c mainExtent(const drView_s& view) {  // however far the bars of the part go on
    geometry::Extrema_c main;
    return extentIn(view, mainPartOf(view.part_id), main) ? main : geometry::Extrema_c(view.box);
}

bool hasBars(int part) { return state().modelLibrary->IsConcrete(part) && !state().modelLibrary->GetRebars(part).empty(); }

// Where the longest leg stands that goes away from the viewer: only a section shows its face.
std::optional<double> legBehind(const drView_s& view, int part) {
    if (!hasLegs(part)) return {};
    const std::vector<db_corner_s>& corners = model().Get<db_part_s>(part)->contour;
    const geoTransformation_t system = systemOf(view.system);
    std::optional<double> at;
    double longest = 0;
    for (size_t i = 1; i < corners.size(); ++i) {
        const Vector_c from = geometry::TransformPoint(system.toLocal, corners[i - 1].p),
                       leg = geometry::TransformPoint(system.toLocal, corners[i].p) - from;
        if (std::abs(leg.z) < longest + 1 || std::abs(leg.z) < 2 * std::hypot(leg.x, leg.y)) continue;
        longest = std::abs(leg.z);
        at = from.x + leg.x / 2;
    }
    return at;
}

// From where to where a corbel that is cut at this place stands out farthest. None: none is cut there.
std::optional<std::pair<double, double>> corbelAt(const drView_s& view, const Vector_c& toward, double place) {
    const std::vector<int> parts = partsIn(view);
    const geometry::Extrema_c main = mainExtent(view);
    const Vector_c middle = (main.min + main.max) / 2;
    for (const int part : parts) {
        const solids::Solid_t solid = part != parts.front() && state().modelLibrary->IsConcrete(part) ? plainSolid(part) : nullptr;
        std::vector<std::pair<double, double>> corners;  // how far out, and where along the main part
        for (const Vector_c& vertex : solid ? solid->vertices : std::vector<Vector_c>()) {
            const Vector_c p = geometry::TransformPoint(systemOf(view.system).toLocal, vertex), way = p - middle,
                           across = way - toward * Dot(way, toward);
            corners.emplace_back(std::max(std::hypot(across.x, across.y), std::abs(across.z)), Dot(p, toward));
        }
        if (corners.empty()) continue;
        const auto along = [](const auto& corner) { return corner.second; };
        const auto [first, last] = std::ranges::minmax(corners, {}, along);
        if (place < first.second || place > last.second) continue;
        const double farthest = std::ranges::max(corners).first;
        std::erase_if(corners, [farthest](const auto& corner) { return corner.first < farthest - 1; });
        const auto [from, to] = std::ranges::minmax(corners, {}, along);
        return std::pair(from.second, to.second);
    }
    return {};
}

}  // namespace

double besideDoors(const drView_s& view, const Vector_c& toward, double wanted) {
    const geometry::Extrema_c main = mainExtent(view);
    const Vector_c across{-toward.y, toward.x, 0};
    const auto reach = [](const geometry::Extrema_c& box, const Vector_c& way) {
        return std::minmax({Dot(box.min, way), Dot(box.max, way)});
    };
    const auto [low, high] = reach(main, across);
    std::vector<std::pair<double, double>> doors;
    for (const Cut_s& cut : cutsOf(mainPartOf(view.part_id), view.system)) {
        const auto [from, to] = reach(cut.box, across);
        const bool isThrough = cut.box.min.z < main.min.z + 1 && cut.box.max.z > main.max.z - 1;
        if (cut.name.starts_with('c') && isThrough && (from < low + 1 || to > high - 1)) doors.push_back(reach(cut.box, toward));
    }
    std::ranges::sort(doors);
    constexpr double besideEdge = 600, narrow = 100;  // farther than the section looks
    const auto [begin, end] = reach(main, toward);
    double from = begin, place = wanted, least = std::numeric_limits<double>::max();
    doors.emplace_back(end, end);
    for (const auto& [first, last] : doors) {  // the wall before each of them
        if (const double width = first - from; width > narrow) {
            const double edge = std::min(besideEdge, width / 2), near = std::clamp(wanted, from + edge, first - edge);
            const double nearest = wanted > from && wanted < first ? wanted : near;
            if (std::abs(nearest - wanted) < least) {
                least = std::abs(nearest - wanted);
                place = nearest;
            }
        }
        from = std::max(from, last);
    }
    return place;
}

namespace {

// Beside its middle a section would show a round opening lower than it is.
double throughRoundOpening(const drView_s& view, const Vector_c& toward, double wanted) {
    double place = wanted, least = std::numeric_limits<double>::max();
    for (const Turn_s& turn : turnsOf(mainPartOf(view.part_id), view.system)) {
        if (!turn.isWhole || turn.points.empty()) continue;
        const double middle = Dot(turn.centre, toward), away = std::abs(middle - wanted);
        if (away > geometry::Distance(turn.centre, turn.points.front()) || away >= least) continue;
        least = away;
        place = middle;
    }
    return place;
}

double throughRecess(const drView_s& view, const Vector_c& toward, double wanted) {
    double place = wanted, least = std::numeric_limits<double>::max();
    for (const Recess_s& recess : recessesIn(view)) {
        const auto [low, high] = std::minmax({Dot(recess.box.min, toward), Dot(recess.box.max, toward)});
        const double middle = (low + high) / 2, away = wanted > low + 1 && wanted < high - 1 ? 0 : std::abs(middle - wanted);
        if (away >= least) continue;
        least = away;
        place = away > 0 ? middle : wanted;
    }
    return place;
}

// A section through concrete is cut where its stirrups are seen, and not through the slope of a corbel. It looks so far behind its plane.
double placeOfCut(const drView_s& view, const Vector_c& toward, double middle, double depth) {
    const double wanted = throughRecess(view, toward, throughRoundOpening(view, toward, besideDoors(view, toward, middle)));
    const Stirrups_c stirrups(mainPartOf(view.part_id), view.system, toward);
    double usual = stirrups.Before(wanted);
    const double nearest = stirrups.Nearest(usual);  // as those of a footing beside the door above it
    if (!stirrups.Stand(usual - depth, usual) && besideDoors(view, toward, nearest) == nearest) usual = nearest;
    const auto corbel = corbelAt(view, toward, usual);
    const auto isInside = [&corbel](double place) { return place > corbel->first + 1 && place < corbel->second - 1; };
    if (!corbel || isInside(usual)) return usual;
    for (const double share : {0.5, 0.75, 0.25, 1.0, 0.0})
        if (const double place = stirrups.Before(std::lerp(corbel->first, corbel->second, share)); isInside(place)) return place;
    return usual;
}

struct NewSection_s {
    drView_s view;
    drSectionMark_s mark;
};
NewSection_s newSection(const drDrawing_s& d, const drView_s& source, const std::string& label) {  // as the settings want it
    NewSection_s made;
    drSectionMark_s& mark = made.mark;
    takeSettings(mark, d.cut);
    mark.text_colour.Take(d.cut.text_colour);
    mark.CutLineSide.Take(d.cut.CutLineSide);
    mark.view = source.world;
    drView_s& section = made.view;
    section.view_type = GR_V_SECTION;
    takeSettings(section, d);
    section.name = label;
    section.scale = d.cut.cut_scale > 0 ? d.cut.cut_scale : source.scale;
    section.cut_on = d.cut.cut_on;
    section.cut_skew_parts = d.cut.cut_skew_parts;
    section.cut_length = d.cut.cut_length;
    section.cut_min_dist = d.cut.cut_min_dist;
    section.np_extrema_size = d.cut.np_extrema_size;
    if (d.cut.DirMarksForSectionViews) section.placement |= DR_VIEW_DIRECTION_MARKS;
    section.direction_mark_height = d.cut.DirMarkHeight;
    return made;
}

// From the left or the right, before what is to be seen. The same ends: as deep as the settings say. Each of `plates` has one of its own.
int addSection(const drDrawing_s& d, int viewId, double from, double to, const std::string& label,
               std::span<const geometry::Extrema_c> plates = {}) {
    const drView_s source = *state().current->ViewById(viewId);
    const geometry::Extrema_c main = mainExtent(source);
    const bool isThroughConcrete = from == to && state().modelLibrary->IsConcrete(mainPartOf(source.part_id));
    const std::optional<double> leg = isThroughConcrete ? legBehind(source, mainPartOf(source.part_id)) : std::nullopt;
    const bool left = leg ? *leg < from : looksLeft(d.cut, source.box, (from + to) / 2);
    const double x = from == to ? from : left ? to + nearEnd : from - nearEnd;
    double last = left ? from - 1 : to + 1;
    if (from != to && hasBars(mainPartOf(source.part_id)))  // whose stirrups show, too, though they stand beside the plate
        last = left ? std::min(last, x - d.cut.cut_depth_plus) : std::max(last, x + d.cut.cut_depth_plus);
    for (const geometry::Extrema_c& next : plates)
        if (const double middle = (next.min.x + next.max.x) / 2; left && middle < from - 1)
            last = std::max(last, std::min(from - 1, next.max.x + 1));
        else if (!left && middle > to + 1)
            last = std::min(last, std::max(to + 1, next.min.x - 1));
    auto [section, mark] = newSection(d, source, label);
    mark.start = {x, source.box.max.y, 0};
    mark.end = {x, source.box.min.y, 0};
    if (left) std::swap(mark.start, mark.end);
    if (from == to && isCastWhereItStands(mainPartOf(source.part_id))) {  // through a column, seen from above
        const double height = (main.min.y + main.max.y) / 2;
        mark.start = {source.box.max.x, height, 0};
        mark.end = {source.box.min.x, height, 0};
    }
    if (from != to) {
        section.box.min = mark.start;
        section.box.max = {last, mark.start.y, 0};
    }
    const Vector_c along = geometry::Normalised(mark.end - mark.start), toward{along.y, -along.x, 0};
    const auto leavesOpening = [&](double by) {  // or a pocket; on its face one would see neither
        return std::ranges::any_of(cutsOf(mainPartOf(source.part_id), source.system), [&](const Cut_s& cut) {
            const auto [low, high] = std::minmax({geometry::Dot(cut.box.min, toward), geometry::Dot(cut.box.max, toward)});
            const auto holds = [low = low, high = high](double at) { return at > low + 1 && at < high - 1; };
            const double at = geometry::Dot(mark.start, toward);
            return holds(at) && !holds(at + by);
        });
    };
    if (leg) {
        section.box.min = mark.start;
        section.box.max = {left ? main.min.x - 1 : main.max.x + 1, mark.start.y, 0};
    } else if (isThroughConcrete &&
               (std::abs(geometry::Dot(main.max - main.min, toward)) < 2 * d.cut.cut_depth_minus + 1 ||  // not before a short part
                isRoundAcross(source, mainPartOf(source.part_id), toward) || leavesOpening(d.cut.cut_depth_minus))) {
        section.box.min = mark.start - toward * std::max(d.cut.cut_depth_plus, 1.0);
        section.box.max = mark.start;
    }
    if (isThroughConcrete) {
        const double depth = section.box.min == section.box.max ? d.cut.cut_depth_minus : 0, plane = Dot(mark.start, toward) + depth;
        const Vector_c shift = toward * (placeOfCut(source, toward, plane, std::max(d.cut.cut_depth_plus, 1.0) + depth) - plane);
        for (Vector_c* p : {&mark.start, &mark.end, &section.box.min, &section.box.max}) *p += shift;
    }
    if (!makeSection(section, mark)) return 0;
    if (isThroughConcrete) {  // the line lies where the hatched faces are cut
        mark.start += toward * section.box.max.z;
        mark.end += toward * section.box.max.z;
        state().current->store.Update(mark);
    }
    return section.id;
}

// Legs of a bent part that the view sees from their edge and askew, with holes square to them: their distances show in no other view.
struct SlantingLeg_s {
    Vector_c from, to;
};
std::vector<SlantingLeg_s> slantingLegs(const drCoordinateSystem_s& axes, int part) {
    constexpr double least = 0.02, near = 60;  // the latter: from the line by which it was drawn
    std::vector<SlantingLeg_s> legs;
    if (!hasLegs(part) || state().modelLibrary->IsConcrete(part) || needsFlatPattern(part, axes)) return legs;
    const std::vector<db_corner_s>& corners = model().Get<db_part_s>(part)->contour;
    const geoTransformation_t system = systemOf(axes);
    const std::vector<Holes_s> holes = holesOf({part}, axes);
    for (size_t i = 1; i < corners.size(); ++i) {
        const Vector_c a = geometry::TransformPoint(system.toLocal, corners[i - 1].p),
                       b = geometry::TransformPoint(system.toLocal, corners[i].p), along = geometry::Normalised(b - a);
        if (std::abs(along.z) > least || std::min(std::abs(along.x), std::abs(along.y)) < least) continue;
        const auto isInIt = [&](const Feature_s& hole) {
            const Vector_c way = Vector_c{hole.point.x, hole.point.y, 0} - Vector_c{a.x, a.y, 0};
            return Dot(way, along) > 0 && Dot(way, along) < geometry::Distance(a, b) && std::abs(geometry::Cross(along, way).z) < near;
        };
        const auto isSquareToIt = [&](const Holes_s& group) {
            return std::abs(Dot(group.axis, along)) < least && std::abs(group.axis.z) < least && std::ranges::any_of(group.centres, isInIt);
        };
        if (std::ranges::any_of(holes, isSquareToIt)) legs.push_back({{a.x, a.y, 0}, {b.x, b.y, 0}});
    }
    return legs;
}

// Of a wall: its windows are seen square there, upright, and from outside the corner.
int addViewOfLeg(const drDrawing_s& d, int viewId, const AskewLeg_s& leg) {
    constexpr double beside = 30;
    const drView_s source = *state().current->ViewById(viewId);
    auto [section, mark] = newSection(d, source, "");
    const Vector_c out = -Normalised(leg.inwards);
    const bool isForwards = Dot(leg.to - leg.from, {-out.y, out.x, 0}) > 0;
    const Vector_c line[] = {isForwards ? leg.from : leg.to, isForwards ? leg.to : leg.from};
    mark.start = Vector_c{line[0].x, line[0].y, 0} + out * beside;
    mark.end = Vector_c{line[1].x, line[1].y, 0} + out * beside;
    section.box.min = mark.start;
    section.box.max = mark.start - out * beside + leg.inwards;
    section.scale = source.scale;
    if (!makeSection(section, mark)) return 0;
    const Vector_c shorter = (mark.end - mark.start) / 6;  // at its corners begin the dimensions of the outline
    mark.start += shorter;
    mark.end -= shorter;
    state().current->store.Update(mark);
    return section.id;
}

std::string legKey(int view) { return "leg in view " + std::to_string(view); }  // as it lay when the view was made

int addViewOfLeg(const drDrawing_s& d, int viewId, const SlantingLeg_s& leg, const std::string& label) {
    constexpr double beside = 30, behind = 60;
    const drView_s source = *state().current->ViewById(viewId);
    auto [section, mark] = newSection(d, source, label);
    const Vector_c way = geometry::Normalised(leg.to - leg.from);
    const bool isAgainst = (way.x > 0) == (source.view_type != GR_V_UP);  // from above, in a top view from the front: right stays right
    const Vector_c out = Vector_c{-way.y, way.x, 0} * (isAgainst ? 1 : -1);
    mark.start = (isAgainst ? leg.to : leg.from) + out * beside;
    mark.end = (isAgainst ? leg.from : leg.to) + out * beside;
    section.box.min = mark.start;
    section.box.max = mark.start - out * (beside + behind);
    section.scale = source.scale;
    if (!makeSection(section, mark)) return 0;
    std::ostringstream place;
    place << source.id << ' ' << leg.from.x << ' ' << leg.from.y << ' ' << leg.to.x << ' ' << leg.to.y;
    state().current->store.SetMeta(legKey(section.id), place.str());
    return section.id;
}

// Plates on both sides of a web show in one section, also where they don't quite stand opposite each other.
geometry::Extrema_c withThoseBeside(geometry::Extrema_c plate, const Sides_s& sides) {
    constexpr double beside = 20;
    const geometry::Extrema_c first = plate;
    const auto isBehind = [&](const geometry::Extrema_c& other) {
        return other.min.z < first.max.z - 1 && other.max.z > first.min.z + 1 && other.min.y < first.max.y && other.max.y > first.min.y;
    };
    for (const auto& sort : sides.ofSorts)
        for (const geometry::Extrema_c& other : sort)
            if (other.min.x < first.max.x + beside && other.max.x > first.min.x - beside && !isBehind(other)) plate.Add(other);
    return plate;
}

// `along`: and looks that way, in the same view
bool hasSectionThrough(int viewId, const geometry::Extrema_c& plate, const Vector_c& along = {}) {
    const geoTransformation_t system = systemOf(state().current->ViewById(viewId)->system);
    const Vector_c wanted = Normalised(geometry::TransformDirection(system.toGlobal, along));
    const Vector_c middle = geometry::TransformPoint(system.toGlobal, (plate.min + plate.max) / 2);
    return std::ranges::any_of(all().GetViews(), [&](int id) {
        const drView_s& view = *state().current->ViewById(id);
        const Vector_c p = geometry::TransformPoint(systemOf(view.system).toLocal, middle);
        const bool looksThere = along == Vector_c() || std::abs(Dot(axesOf(view.system).z, wanted)) > 0.9999;
        return view.view_type == GR_V_SECTION && looksThere && geometry::Extrema_c(view.box).Contains(p);
    });
}

void addViewsOfLegs(const drDrawing_s& d, int viewId, std::vector<int>& made) {  // of the main part, that have none yet
    const drView_s source = *state().current->ViewById(viewId);
    for (const SlantingLeg_s& leg : slantingLegs(source.system, mainPartOf(source.part_id))) {
        geometry::Extrema_c middle;
        middle.Add((leg.from + leg.to) / 2);
        if (const int added = hasSectionThrough(viewId, middle) ? 0 : addViewOfLeg(d, viewId, leg, "")) made.push_back(added);
    }
}

// A section that was cut along a leg shows it no more when that lies elsewhere. The leg gets another one in its place.
std::vector<int> renewViewsOfLegs(const drDrawing_s& d) {
    constexpr double same = 1;
    std::set<int> sources;
    for (const int id : all().GetViews()) {
        const model::store::Value_t noted = state().current->store.Meta(legKey(id));
        const auto* text = std::get_if<std::string>(&noted);
        int sourceId = 0;
        SlantingLeg_s was;
        if (!text || !(std::istringstream(*text) >> sourceId >> was.from.x >> was.from.y >> was.to.x >> was.to.y)) continue;
        const drView_s* source = state().current->ViewById(sourceId);
        const auto isThere = [&was](const SlantingLeg_s& leg) {
            return geometry::Distance(leg.from, was.from) < same && geometry::Distance(leg.to, was.to) < same;
        };
        if (!source || holdsWorkOfTheUser(*state().current->ViewById(id)) ||
            std::ranges::any_of(slantingLegs(source->system, mainPartOf(source->part_id)), isThere))
            continue;
        deleteCutView(id);
        sources.insert(sourceId);
    }
    std::vector<int> made;
    for (const int id : sources) addViewsOfLegs(d, id, made);
    return made;
}

std::set<long> depthsOf(const std::vector<Recess_s>& recesses) {
    std::set<long> depths;
    for (const Recess_s& recess : recesses) depths.insert(recess.Depth());
    return depths;
}

// Those that are as deep as none through which a section goes
std::vector<Recess_s> recessesOfUntoldDepth(const drView_s& front) {
    std::vector<Recess_s> left = recessesBesideSections(front), told = recessesIn(front);
    std::erase_if(told, [&left](const Recess_s& recess) { return std::ranges::count(left, recess.cut, &Recess_s::cut) > 0; });
    std::erase_if(left, [depths = depthsOf(told)](const Recess_s& recess) { return depths.contains(recess.Depth()); });
    return left;
}

// One after the other, each through as many depths as it can tell
void addSectionsOfDepths(const drDrawing_s& d, int viewId, const std::string& label, std::vector<int>& made) {
    const drView_s front = *state().current->ViewById(viewId);
    std::vector<Recess_s> left = recessesOfUntoldDepth(front);
    while (!left.empty()) {
        const auto middleOf = [](const Recess_s& recess) { return (recess.box.min.x + recess.box.max.x) / 2; };
        const auto depthsAt = [&](const Recess_s& chosen) {
            std::set<long> depths;
            for (const Recess_s& recess : left)
                if (const double x = middleOf(chosen); x > recess.box.min.x + 1 && x < recess.box.max.x - 1) depths.insert(recess.Depth());
            return depths.size();
        };
        const double x = middleOf(*std::ranges::max_element(left, {}, depthsAt));
        made.push_back(addSection(d, viewId, x, x, label));
        const size_t before = left.size();
        left = recessesOfUntoldDepth(front);
        if (left.size() == before) return;
    }
}

bool isWalkedAround(int object, const drCoordinateSystem_s& front) {  // a building or a wall; other parts are turned over
    return !object || (axesOf(front).y.z > 0.9 && state().modelLibrary->IsConcrete(mainPartOf(object)));
}

drCoordinateSystem_s fromBehind(int object, const drCoordinateSystem_s& front) {  // in line with the front view
    const auto [x, y, z] = axesOf(front);
    geometry::Extrema_c own;
    const bool isKnown = object && extentIn(front, mainPartOf(object), own);
    return systemWith(front.origin + x * (isKnown ? own.min.x + own.max.x : 0), -x, y);
}

}  // namespace

std::string neededViews(int object) { return "views of " + std::to_string(object); }

int makeObjectView(const drDrawing_s& d, int object, const std::vector<int>& objects, int type, const grclaDrawingViewCreationRow_ci& row,
                   const std::function<void(drView_s&)>& change) {
    drView_s view;
    view.view_type = type;
    view.name = row.label;
    view.part_id = object;
    const drCoordinateSystem_s front = object ? frontSystem(object, d.views) : drCoordinateSystem_s{{}, {1, 0, 0}, {0, 0, 1}};
    view.system = systemOfView(front, type);
    if (type == GR_V_BACK && isWalkedAround(object, front)) view.system = fromBehind(object, front);
    takeScope(view, d.views);
    view.scale = allowedScale(d, view.scale);
    takeSettings(view, d);
    if (!row.file.empty()) {  // settings of its own
        grclaView_c handle;
        handle.Fields().Assign(view);
        if (callbacks().ApplyViewFileOfDrawing(row.file, handle)) view = handle.Fields();
        view.style = row.file;
    }
    if (change) change(view);
    if (view.name.empty()) view.name = viewTitle(model().Get<db_part_s>(object) ? static_cast<int>(KIND_SINGLE_PART) : d.kind);
    const Unfolded_c flat(view);
    std::vector<int> shown = objects;
    filter(shown, view);
    fitBox(view, shown);
    shorten(view, withNeighbours(view, shown));
    return addView(view, shown);
}

namespace {

int addFlatPattern(const drDrawing_s& d, int part, const std::vector<int>& objects, double leastScale) {
    const auto change = [&](drView_s& view) {
        view.flags = view.flags | DR_VIEW_UNFOLDED;
        view.scale = std::max(view.scale, leastScale);
        const Unfolded_c flat(view);
        const drCoordinateSystem_s front = view.system;
        double least = HUGE_VAL;
        for (const int type : {GR_V_FRONT, GR_V_UP, GR_V_LEFT})  // from above the sheet
            if (geometry::Extrema_c box; extentIn(systemOfView(front, type), part, box) && box.max.z - box.min.z < least - 1) {
                least = box.max.z - box.min.z;
                view.system = systemOfView(front, type);
            }
    };
    return makeObjectView(d, part, objects, GR_V_FRONT, {GR_V_FRONT, 1, callbacks().GetLabelString("albl_Flat_pattern"), ""}, change);
}

// `first`: the view that the drawing has of the object already; then only those are made that it needs and lacks.
std::vector<int> makeViews(const drDrawing_s& d, int object, const std::vector<int>& objects, int first) {
    const drCoordinateSystem_s front = frontSystem(object, d.views);
    std::vector<grclaDrawingViewCreationRow_ci> rows = all().ParseViewRows(all().GetStoredText(d.views.table));
    if (rows.empty()) {
        const drViews_s& v = d.views;
        rows = {{GR_V_FRONT, v.cre_front_view, v.aLabelFrontView, ""},
                {GR_V_UP, v.cre_top_view, v.aLabelTopView, ""},
                {GR_V_BACK, v.cre_back_view, v.aLabelBackView, ""},
                {GR_V_DOWN, v.cre_bottom_view, v.aLabelBottomView, ""},
                {GR_V_SECTION, v.cre_cuts, "", ""},
                {GR_V_SIDE, v.cre_end_views, "", ""},
                {GR_V_3D, v.Create3dView, "", v.aCreate3dViewAttrib}};
    }
    const bool withSections =
        !objects.empty() && std::ranges::any_of(rows, [](const auto& row) { return row.viewType == GR_V_SECTION && row.creation != 0; });
    const bool isIncluded = object != d.object && model().Get<db_part_s>(object);
    if (isIncluded && boolOption("QZ_NO_END_VIEWS_TO_INCLUDED_SINGLE_DRAWINGS"))
        std::erase_if(rows, [](const auto& row) { return row.viewType == GR_V_SIDE; });
    const bool withEnds = std::ranges::any_of(rows, [](const auto& row) { return row.viewType == GR_V_SIDE && row.creation != 0; });
    const Sides_s sides = sidesOf(first ? state().current->ViewById(first)->system : front, objects, withSections, withEnds);
    const bool adding = first != 0, isLying = isSeenFromAbove(object, front);
    const auto has = [object](int type) {
        return std::ranges::any_of(all().GetViews(), [&](int id) {
            const drView_s& view = *state().current->ViewById(id);
            return view.part_id == object && view.view_type == type;
        });
    };
    // Of a slab the first view from a side is the one in which its top stays up.
    const auto sideOf = [&](int type) { return !isLying ? type : has(GR_V_DOWN) ? GR_V_UP : GR_V_DOWN; };
    const auto isSideNeeded = [&](int type) {
        if (!isLying) return type == GR_V_UP ? sides.up : sides.down;
        const bool hasOne = has(GR_V_UP) || has(GR_V_DOWN);
        return hasOne ? sides.up && sides.down : sides.down || (sides.up && type == GR_V_UP);
    };
    // A view that was needed before and is missing has been deleted by the user.
    const std::string key = neededViews(object);
    std::string needs;
    for (const bool side : {sides.up, sides.down, sides.back, sides.left, sides.right}) needs += side ? '1' : '0';
    for (const geometry::Extrema_c& plate : sides.inner) needs += ' ' + std::to_string(std::lround(plate.min.x));
    for (const int type : {GR_V_FRONT, GR_V_UP})
        for (const SlantingLeg_s& leg :
             withSections ? slantingLegs(systemOfView(front, type), objects.front()) : std::vector<SlantingLeg_s>())
            needs += " /" + std::to_string(std::lround(leg.from.x));
    const std::vector<AskewLeg_s> askewWalls =
        withSections ? askewLegsOf(objects.front(), systemOfView(front, GR_V_UP)) : std::vector<AskewLeg_s>();
    for (const AskewLeg_s& leg : askewWalls) needs += " /" + std::to_string(std::lround(leg.from.x));
    drView_s fromFront;
    fromFront.system = front;
    fromFront.part_id = object;
    const std::set<long> depths = withSections ? depthsOf(recessesIn(fromFront)) : std::set<long>();
    if (depths.size() > 1)
        for (const long depth : depths) needs += " |" + std::to_string(depth);
    const bool isFlatNeeded = !d.views.Unfolded && needsFlatPattern(object, front);
    if (isFlatNeeded) needs += " flat";
    if (adding && state().current->store.Meta(key) == model::store::Value_t(needs)) return {};
    state().current->store.SetMeta(key, needs);
    std::vector<int> made;
    const auto make = [&](int type, const grclaDrawingViewCreationRow_ci& row) {
        if (adding && has(type)) return;
        const bool isMarked = (type == GR_V_LEFT || type == GR_V_RIGHT) && d.cut.DirMarksForEndViews;
        const auto change = [&](drView_s& view) {
            if (isMarked) {
                view.placement |= DR_VIEW_DIRECTION_MARKS;
                view.direction_mark_height = d.cut.DirMarkHeight;
            }
            if (adding) view.scale = std::max(view.scale, state().current->ViewById(first)->scale);  // at which they fit on the sheet
        };
        if (const int id = makeObjectView(d, object, objects, type, row, change)) made.push_back(id);
        if (!first && !made.empty()) first = made.front();
    };
    for (const auto& row : rows) {
        const bool always = row.creation == 2 && !adding, wanted = row.creation != 0;
        switch (row.viewType) {
            case GR_V_FRONT:
                if (wanted) make(GR_V_FRONT, row);
                break;
            case GR_V_UP:
            case GR_V_DOWN:
                if (always || (wanted && isSideNeeded(row.viewType))) make(sideOf(row.viewType), row);
                break;
            case GR_V_BACK:
                if (always || (wanted && sides.back)) make(GR_V_BACK, row);
                break;
            case GR_V_SIDE:
                if (always || (wanted && sides.left)) make(GR_V_LEFT, row);
                if (always || (wanted && sides.right)) make(GR_V_RIGHT, row);
                break;
            case GR_V_SECTION:
                if (!wanted || !first || state().current->ViewById(first)->view_type != GR_V_FRONT) break;
                for (const auto& sort : sides.ofSorts) {
                    if (std::ranges::any_of(sort, [&](const geometry::Extrema_c& plate) { return hasSectionThrough(first, plate); }))
                        continue;
                    const geometry::Extrema_c plates = withThoseBeside(sort.front(), sides);
                    made.push_back(addSection(d, first, plates.min.x, plates.max.x, row.label, sides.inner));
                }
                if (const auto main = mainExtent(*state().current->ViewById(first)); always && sides.inner.empty())
                    made.push_back(addSection(d, first, (main.min.x + main.max.x) / 2, (main.min.x + main.max.x) / 2, row.label));
                addSectionsOfDepths(d, first, row.label, made);
                std::erase(made, 0);
                break;
            case GR_V_3D:
                if (always) make(row.viewType, row);
                break;
        }
    }
    if (!first) make(GR_V_FRONT, {GR_V_FRONT, 2, "", ""});
    if (isFlatNeeded && first && !(state().current->ViewById(first)->flags & DR_VIEW_UNFOLDED) &&
        !hasFlatPattern(*state().current->ViewById(first)))
        if (const int id = addFlatPattern(d, object, objects, adding ? state().current->ViewById(first)->scale : 0)) made.push_back(id);
    for (const int id : withSections ? all().GetViews() : std::vector<int>()) {
        const drView_s view = *state().current->ViewById(id);
        const bool showsSlope =
            view.part_id == object && (view.view_type == GR_V_FRONT || view.view_type == GR_V_UP || view.view_type == GR_V_DOWN);
        if (showsSlope) addViewsOfLegs(d, id, made);
        if (view.part_id != object || view.view_type != GR_V_UP) continue;
        for (const AskewLeg_s& leg : askewWalls) {
            geometry::Extrema_c middle;
            middle.Add((leg.from + leg.to) / 2);
            if (const int added = hasSectionThrough(id, middle, leg.inwards) ? 0 : addViewOfLeg(d, id, leg)) made.push_back(added);
        }
    }
    return made;
}

// What the view from an end shows there: plates and holes, counted from the main part.
std::vector<geometry::Extrema_c> thingsAtEnd(const drView_s& view) {
    std::vector<geometry::Extrema_c> things;
    const std::vector<int> parts = partsIn(view);
    geometry::Extrema_c main;
    if (parts.empty() || !extentIn(view.system, parts.front(), main)) return things;
    const auto add = [&](geometry::Extrema_c box) {
        if (box.max.z < main.max.z - nearEnd) return;
        box.min -= main.min;
        box.max -= main.min;
        things.push_back(box);
    };
    for (const int part : parts)
        if (geometry::Extrema_c own; part != parts.front() && extentIn(view.system, part, own)) add(own);
    for (const Holes_s& holes : holesOf(parts, view.system))
        if (holes.facing > 0.7) add(holes.box);
    return things;
}

bool areEndsAlike(const drView_s& a, const drView_s& b) {
    std::vector<geometry::Extrema_c> left = thingsAtEnd(b);
    const auto isThere = [](const Vector_c& p, const Vector_c& other) {
        constexpr double same = 2;  // plates may lean a little
        return std::abs(p.x - other.x) < same && std::abs(p.y - other.y) < same;
    };
    for (const geometry::Extrema_c& thing : thingsAtEnd(a)) {
        const auto like = std::ranges::find_if(
            left, [&](const geometry::Extrema_c& other) { return isThere(thing.min, other.min) && isThere(thing.max, other.max); });
        if (like == left.end()) return false;
        left.erase(like);
    }
    return left.empty();
}

std::string freeViewName() {  // a letter, as sections have
    std::set<std::string> taken;
    for (const int id : all().GetViews()) taken.insert(state().current->ViewById(id)->name);
    const std::string first = state().current->Properties().cut.label_text;
    int number = nextCut(GR_V_SECTION, 0);
    while (taken.contains(nameOfCut(first, number))) number = nextCut(GR_V_SECTION, number);
    return nameOfCut(first, number);
}

}  // namespace

void nameEndViews(const drDrawing_s& d) {
    constexpr const char* named = "__named ends";
    Store_c& store = state().current->store;
    std::vector<drView_s> ends;
    for (const int id : all().GetViews())
        if (const drView_s& view = *state().current->ViewById(id); view.part_id == d.object && isEndView(view) && !view.father_drawing)
            ends.push_back(view);
    const auto hasNoName = [](const drView_s& view) { return view.name.empty(); };
    const model::store::Value_t done = 1;  // the user may take them off again
    if (ends.size() != 2 || !std::ranges::all_of(ends, hasNoName) || store.Meta(named) == done || areEndsAlike(ends[0], ends[1])) return;
    for (drView_s& view : ends) {
        view.name = freeViewName();
        view.placement |= DR_VIEW_DIRECTION_MARKS;
        view.direction_mark_height = d.cut.DirMarkHeight;
        store.Update(view);
        all().PostEvent(GR_E_REBUILD, 0, view.id, view.world, GR_O_DRAWING_VIEWS);
    }
    store.SetMeta(named, done);
}

std::vector<int> makeObjectViews(const drDrawing_s& d, int object, const std::vector<int>& objects) {
    const std::vector<int> made = makeViews(d, object, objects, 0);
    if (object == d.object) nameEndViews(d);
    return made;
}

std::vector<int> addMissingViews(const drDrawing_s& d) {
    std::vector<int> made = renewViewsOfLegs(d);
    for (const int id : all().GetViews())
        if (const drView_s& view = *state().current->ViewById(id); d.object && view.part_id == d.object && view.view_type == GR_V_FRONT) {
            const std::vector<int> objects = objectsOf(d.kind, d.object);
            if (!objects.empty()) std::ranges::copy(makeViews(d, d.object, objects, id), std::back_inserter(made));
            break;
        }
    return made;
}

}  // namespace drawings
