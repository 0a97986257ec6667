/*
 * Makes parts, bolts, welds and cuts out of picked points and the values of dialogs. Except for
 * the twin profile, the part commands fill a record, let the model create the object and pass both
 * to a common ending, which applies the user attributes and then asks about duplicates and the
 * view. Plates, line cuts and fittings may switch the current coordinate system to that of the
 * view, so they hold a scope that puts it back. Line cuts and fittings settle their plane first,
 * then try the parts one by one.
 */
#include "model/operations/part_creation.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

#include "base/messages/error_listener.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/seams.h"
#include "dialogs/parts/bolt_attributes.h"
#include "dialogs/parts/bolt_checks.h"
#include "dialogs/parts/part_values.h"
#include "dialogs/parts/tapered_parts.h"
#include "dialogs/parts/weld_attributes.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"
#include "model/copy_move/bars_in_openings.h"
#include "model/copy_move/placement_checks.h"
#include "model/operations/object_creation.h"
#include "view/libio/draw_views.h"
#include "view/world/world_coordinates.h"
#include "voluma/pieces.h"
#include "voluma/queries.h"
#include "voluma/query_interface.h"

namespace {

const char* nameOr(const char* dialog, const char* usual) { return dialog && *dialog ? dialog : usual; }

// Enters the system that is current already, just to have it restored at the end of the scope, on
// early returns too.
class KeepSystem_c : geometry::SystemScope {  // the conversion to a view changes it
public:
    KeepSystem_c() : SystemScope(geometry::Current()) {}
};

bool CheckNewPart(int id) {  // true: it was a duplicate, and the user has taken it away
    int answer = 0;
    return cmdCheckDuplicates({&id, 1}, CMD_CREATING, &answer) && answer >= CMD_DELETE_DUPLICATES;
}

// Takes the id from the creating call, 0 when that failed. The attributes go to the id within the
// record, so that call must have filled it in. After the duplicate question the part may be gone.
int finishPart(int id, db_part_s& part, const char* dialog) {
    if (!id) return 0;
    ApplyCreationDialog(part, dialog);
    if (CheckNewPart(id)) return 0;
    const int created[] = {id};
    cmdAskExpandForObjects(created, cmdGetPlacementFlags(created));
    return id;
}

// In a view from aside a plate lies rather in the work plane than in that of the view. Then its front is that of a beam drawn there.
// Where it stands on both, its front looks up or to the right in the view, whichever way its corners run.
Vector_c frontOfPlate(const std::vector<Vector_c>& corners, const Vector_c& workPlane) {
    const Vector_c view{0, 0, 1}, up{0, 1, 0}, right{1, 0, 0}, normal = geometry::NormalOf(corners);
    const auto share = [&](const Vector_c& front) { return std::abs(geometry::Dot(normal, front)); };
    constexpr double none = 1e-6;
    // The shares have no sign, so the order of the corners doesn't matter. At 45 degrees to both,
    // the tolerance lets the view win; a plate seen edge-on that lies in the work plane has 1
    // against 0 and takes the work plane.
    if (share(workPlane) > share(view) + none) return workPlane;
    return share(view) > none ? view : share(up) > none ? up : right;
}

int createPlate(int kind, std::vector<Vector_c>& points, int view, const char* dialog) {
    const KeepSystem_c system;
    // Taken as a global direction before the points are converted, since the conversion makes the
    // view's system current; below it is turned into that system.
    const Vector_c workPlane = geometry::DirectionToGlobal({0, 0, 1});
    if (!wrld_points_to_view_coordinates(view, static_cast<int>(points.size()), points.data())) return 0;
    db_part_s plate;
    dia_new_plate_from_variant(kind, plate);
    plate.up = frontOfPlate(points, geometry::DirectionToLocal(workPlane));
    return finishPart(models().CreatePlate(plate, points, kind), plate, dialog);
}

// count_if calls the change once for each part, so the work is done while counting and one failure
// doesn't stop the rest.
int countParts(const Ids_t& parts, auto change) { return static_cast<int>(std::ranges::count_if(parts, change)); }

// Cuts and fittings stand upright on the plane in which their line is drawn, which becomes the current one: that of a plane view, in others
// the work plane. Where it sees no line, or the third point on it, the other of the two may.
bool FaceLine(int view, std::span<Vector_c> p) {
    const auto isLine = [p] {
        const Vector_c line = p[1] - p[0], side = p.back() - p[0];
        const double length = std::hypot(line.x, line.y), area = std::abs(line.x * side.y - line.y * side.x);
        // Measured in x and y alone: a line towards the viewer has no length here. Area over
        // length is the third point's distance from the line: (0,0), (100,0) and (50,0.05) give 5
        // / 100 = 0.05, too near to tell a side. The length test also keeps the division from
        // zero.
        return length >= 1 && (p.size() < 3 || area / length >= 0.1);
    };
    const geoTransformation_t workPlane = geometry::Current();
    const int count = static_cast<int>(p.size());
    if (io_get_view_mode_word(view) && isLine()) return true;
    if (wrld_points_to_view_coordinates(view, count, p.data()) && isLine()) return true;
    // Brings the points back from the view and makes the work plane current again, for the last
    // try.
    geo_change_transformation(workPlane, count, p.data());
    if (!isLine()) {
        msgShowMessageDialog("dialog_err", "no_line_to_cut");
        return false;
    }
    return true;
}

// Whether some of the part lies to the right of the line. What has no solid may.
bool IsCutBy(int part, const Vector_c& start, const Vector_c& end) {
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
    const Vector_c out = geometry::Normalised({end.y - start.y, start.x - end.x, 0});
    return !solid || std::ranges::any_of(solid->vertices, [&](const Vector_c& corner) {
        // Solid corners are global and have to be brought into the system of the line. From (0,0)
        // to (100,0) out is (0,-1,0): a corner at y = -5 gives 5 and counts, one that merely
        // touches the line doesn't.
        return geometry::Dot(geometry::ToLocal(corner) - start, out) > 0.1;
    });
}

void tellOfUselessWeld(int id) {  // it stays, too
    db_weld_s weld;
    const geometry::SystemScope global{geoTransformation_t()};
    if (models().ReadObjectRecord(id, DB_WELDING, weld) && model::objects::HasNoLength(weld)) msgShowWarning("welds_join_nothing");
}

void tellOfSecondWeld(int id) {  // it stays, as another one in the same place may be meant
    db_weld_s weld, other;
    // Both welds are read in the global system, so that their middles can be measured against each
    // other whatever the work plane is.
    const geometry::SystemScope global{geoTransformation_t()};
    if (!models().ReadObjectRecord(id, DB_WELDING, weld)) return;
    const std::optional<Vector_c> place = model::objects::MiddleOfSeam(weld);
    const auto isInItsPlace = [&](int one) {
        if (one == id || !models().ReadObjectRecord(one, DB_WELDING, other) || other.logical) return false;
        // The pair is compared without order: a weld of 5 to 8 matches one of 8 to 5.
        if (std::minmax(other.main, other.secondary) != std::minmax(weld.main, weld.secondary)) return false;
        const std::optional<Vector_c> its = model::objects::MiddleOfSeam(other);
        return its && geometry::Distance(*its, *place) < 1;
    };
    if (place && std::ranges::any_of(models().GetWelds(weld.main), isInItsPlace)) msgShowWarning("welded_there_already");
}

// A line along a straight part never ends it.
bool isFittedBy(int part, const Vector_c& start, const Vector_c& end) {
    db_part_s record;
    const std::vector<Vector_c> axis = models().GetAxisPoints(part);
    // Plates, curved parts and what can't be read pass untested, as the test below needs one
    // straight axis.
    if (!models().ReadObjectRecord(part, DB_PART, record) || !record.contour.empty() || record.radius != 0 || axis.size() < 2) return true;
    const Vector_c across = geometry::Normalised({end.y - start.y, start.x - end.x, 0});
    // Compares the axis with the normal of the cutting plane. An axis along x gives 0 with a line
    // along x and is refused, but 1 with a line along y. An axis upright on the work plane gives 0
    // as well: the cut would run along it.
    return std::abs(geometry::Dot(geometry::Normalised(axis[1] - axis[0]), across)) > 0.001;
}

}  // namespace

// --- Parts ---------------------------------------------------------------------------------------

int cmdCreateColumn(const char* dialog, const Vector_c& point) {
    db_part_s column;
    double bottom, top;
    if (!dia_new_column_from_object_name(dialog, column, bottom, top)) return 0;
    Vector_c base = point, up{0, 0, 1000};  // levels are global heights
    geo_transform_point_to_global(base);
    // The foot is put at global height 0 in line with the picked point, whose own height has no
    // effect: one picked at 3000 gives the same column as one at 0.
    base.z = 0;
    geo_transform_point_to_local(base);
    geo_transform_vector_to_local(up);
    return finishPart(models().CreateColumn(column, base, up, bottom, top), column, nameOr(dialog, "column"));
}

int cmdCreateBeamByTwoPoints(const char* dialog, const Vector_c& start, const Vector_c& end) {
    db_part_s beam;
    if (!dialog || !dia_new_part_from_object_name(dialog, beam)) return 0;
    const int id = finishPart(models().CreateBeam(beam, start, end), beam, nameOr(dialog, "beam"));
    if (id) diaTellOfTaper(beam);
    return id;
}

int cmdCreateBeamByThreePoints(const Vector_c& start, const Vector_c& between, const Vector_c& end) {
    db_part_s beam;
    if (!dia_construct_curved_part_by_settings(beam, start, between, end)) return 0;
    return finishPart(models().CreateBeam(beam, start, end), beam, "beam");
}

int cmdCreateOrthoBeam(const Vector_c& point) {
    db_part_s beam;
    double bottom, top;
    if (!dia_new_crosssection_part(beam, bottom, top)) return 0;
    // The point's own height is dropped: bottom -500 and top 1500 start the beam at -500 with a
    // length of 2000.
    return finishPart(models().CreateCrossSectionBeam(beam, {point.x, point.y, bottom}, {0, 0, top - bottom}), beam, "beamortho");
}

int cmdCreateTwinProfile(const Vector_c& start, const Vector_c& end) {
    db_part_s first;
    dia_new_twin_member(first);
    model::TwinSettings_s settings = dia_twin_profile_values(), usual;
    int second = 0;
    if (!models().CreateTwinProfile(first, start, end, settings.dx, settings.dy, second)) return 0;
    if (model::ReadTwinProfile(first.id, first, usual)) model::WriteTwinProfile(first, settings);
    Ids_t created{first.id, second};
    std::erase(created, 0);
    int answer = 0;
    // The user may have taken away one member and kept the other; a deleted object has no type any
    // more.
    if (cmdCheckDuplicates(created, CMD_CREATING, &answer)) std::erase_if(created, [](int id) { return !models().dbGetObjectType(id); });
    if (created.empty()) return 0;
    cmdAskExpandForObjects(created, cmdGetPlacementFlags(created));
    for (const int id : created) {
        // One record serves both members, with the id exchanged, and the attributes go to those
        // that stayed.
        first.id = id;
        ApplyCreationDialog(first, "twinprofile");
    }
    return created.front();
}

int cmdCreateContourPlate(const char* dialog, std::vector<Vector_c> points, int view) {
    dialog = nameOr(dialog, "contourplate");
    return createPlate(std::string_view(dialog) == "concrete_slab" ? model::PLATE_SLAB : model::PLATE_CONTOUR, points, view, dialog);
}

int cmdCreateFoldedPlate(std::vector<Vector_c> points, int view) { return createPlate(model::PLATE_FOLDED, points, view, "foldedplate"); }

int cmdCreatePolyBeam(const char* dialog, const std::vector<Vector_c>& points) {
    db_part_s beam;
    if (!dia_new_part_from_object_name(dialog, beam)) return 0;
    return finishPart(models().CreatePolybeam(beam, points), beam, nameOr(dialog, "beam"));
}

// --- Bolts and welds -----------------------------------------------------------------------------

int cmdCreateBoltGroup(const Ids_t& parts, const Vector_c& start, const Vector_c& direction) {
    db_bolt_s bolts;
    dia_screw_new_bolt_record(bolts);
    const int id = models().CreateBolts(bolts, parts, start, direction);
    if (!id) return 0;
    ApplyCreationDialog(bolts, "bolt");
    if (!dia_screw_tell_if_useless(id)) dia_screw_tell_of_steel({id});
    return id;
}

int cmdCreateWeld(int main, const Ids_t& secondaries) {
    int first = 0;
    for (const int secondary : secondaries) {
        db_weld_s weld;
        dia_welding_apply_to_new_weld(weld);
        const int id = models().CreateWeld(weld, main, secondary);
        if (id) {
            dia_welding_apply_codes_to_new_weld(id);
            ApplyCreationDialog(weld, "welding");
            tellOfUselessWeld(id);
            tellOfSecondWeld(id);
        }
        // A pair that fails doesn't stop the others: ids 0, 41 and 42 answer 41.
        if (!first) first = id;
    }
    return first;
}

int cmdCreatePolygonWeld(int main, int secondary, std::span<const Vector_c> points) {
    db_weld_s weld;
    dia_welding_apply_to_new_weld(weld);
    const int id = models().CreatePolygonWeld(weld, main, secondary, {points.begin(), points.end()});
    if (id) {
        dia_welding_apply_codes_to_new_weld(id);
        ApplyCreationDialog(weld, "welding");
        tellOfSecondWeld(id);
    }
    return id;
}

// --- Cuts ----------------------------------------------------------------------------------------

int cmdCutIfItMeets(int part, const std::function<int()>& makeCut) {
    // Called before and after the cut, so the solid has to be made anew; the callback must cut
    // this same part and return the new cut or 0.
    const auto solid = [part] { return solids::GetQueryInterface()->sol_create(part); };
    const solids::Solid_t before = solid();
    const int cut = makeCut();
    if (!cut || !before) return cut;
    const solids::Solid_t after = solid();
    constexpr double noVolume = 1;  // mm3
    // From 1000000 to 999999.5 is a difference of 0.5, so that cut is deleted before bars or
    // pieces are looked at.
    if (after && std::abs(solids::GetMass(after).volume - solids::GetMass(before).volume) <= noVolume) {
        models().DeleteObject(cut);
        return 0;
    }
    cmdBarsInOpenings_c::TellNew({cut});
    if (solids::CountPieces(after) > solids::CountPieces(before)) msgShowWarning("cut_leaves_pieces");
    return cut;
}

int cmdCreatePartCuts(const Ids_t& parts, const Ids_t& cutters) {
    int made = 0;
    // Each cutter meets the part as the ones before have left it, so a second cutter in the same
    // place takes nothing more and isn't counted.
    for (const int part : parts)
        made +=
            countParts(cutters, [&](int cutter) { return cmdCutIfItMeets(part, [&] { return models().CutPartWithPart(part, cutter); }); });
    return made;
}

int cmdCreatePolygonCut(int part, const std::vector<Vector_c>& points) {
    db_part_s cut;
    dia_new_cut_part(cut);
    const double extra = std::max(optOptions_c::Get().GetDouble("QZ_POLYGON_CUT_EXTRA_THICKNESS"), 5.0);
    return models().CreatePolygonCut(cut, part, points, 1, extra);
}

int cmdCreatePlaneCut(const Ids_t& parts, const Vector_c& start, const Vector_c& end, const Vector_c& side, int view) {
    const KeepSystem_c system;
    Vector_c p[] = {start, end, side};
    if (!FaceLine(view, p)) return 0;
    // The sign of a cross product: start (0,0), end (100,0) and side (50,20) give 2000, so the
    // third point is on the left. After the swap it lies on the right, the side that IsCutBy
    // tests.
    const bool isLeft = (p[2].y - p[0].y) * (p[1].x - p[0].x) - (p[1].y - p[0].y) * (p[2].x - p[0].x) > 0;
    if (isLeft) std::swap(p[0], p[1]);  // what lies on the side of the third point goes away
    // Built after the swap, from the new start. It overwrites the side point, which is used up,
    // and sets the plane upright in the system that FaceLine left current.
    p[2] = p[0] + Vector_c{0, 0, 1000};
    const int made = countParts(parts, [&](int part) { return IsCutBy(part, p[0], p[1]) && models().CreateLineCut(part, p); });
    if (!made) msgShowMessageDialog("dialog_err", "cut_misses");
    return made;
}

int cmdCreateFitting(const Ids_t& parts, const Vector_c& start, const Vector_c& end, int view) {
    const KeepSystem_c system;
    Vector_c p[] = {start, end, {}};
    // Two points only: the third is still zero and would be tested as a side point.
    if (!FaceLine(view, std::span(p, 2))) return 0;
    p[2] = p[0] + Vector_c{0, 0, 1000};
    return countParts(parts, [&](int part) { return isFittedBy(part, p[0], p[1]) && models().CreateFitting(part, p); });
}
