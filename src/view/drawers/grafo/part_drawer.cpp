/*
 * Puts parts and surface treatments into a 2-D view. drDrawPart switches to the display system,
 * reads the record and its three points, and gives them to a PartDrawing_c, whose constructor
 * settles what depends on profile, size and curve. Draw then replaces the old segment with solid
 * edges, an outline or a bare line, and adds centre line and label while the new one is open.
 * Steps that cannot draw the profile leave a flag that later steps go by, so their order matters.
 */
#include "view/drawers/grafo/part_drawer.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/arcs.h"
#include "corpa/records/types.h"
#include "geometry/geo_matrix.h"
#include "indexa/profile_items.h"
#include "plana/drawings.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_label_drawer.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/cut_shortening.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/grafo/part_pieces.h"
#include "view/drawers/object_colours.h"
#include "view/selection/chamfer_handles.h"
#include "view/space/view_state.h"
#include "view/table/label_content.h"
#include "view/table/view_table.h"

namespace {

enum Representation_e { FAST = 1, EXACT = 2, LINE = 4 };
enum ProfileType_e { CONTOUR_PLATE = 51, FOLDED_PLATE = 52 };
constexpr unsigned showsLabels = 1, showsCentreLines = 2;

// Depth does not count: (0, 0, 0) to (0.5, 0.5, 3000) is end-on, however long the part is.
bool isSeenEndOn(const Vector_c& a, const Vector_c& b) { return std::abs(b.x - a.x) < 1 && std::abs(b.y - a.y) < 1; }
bool isPolybeam(const db_part_s& part) { return part.kind % 10 == 4; }

bool showsChamfers() { return !optOptions_c::Get().GetBool("QZ_NO_CHAMFERS_IN_EXACT_MODE") && sel_chamfer_handle_mode() != 2; }

// From 100 before the start to 100 beyond the end.
void drawCentreLine(const drPoints_t& p) {
    if (isSeenEndOn(p[0], p[1])) return;
    // The direction is flattened, so the overshoot stays in the view plane: 0 to 3000 along x is
    // drawn from -100 to 3100. The check above keeps a near-zero vector from being normalised.
    const Vector_c beyond = Vector_c{p[1].x - p[0].x, p[1].y - p[0].y, 0}.GetNormal() * 100;
    ndr_polyline(std::array{p[0] - beyond, p[1] + beyond}, 3);
}

void drawLabel(int id, const drPoints_t& p) {
    std::string content;
    if (!wrld_view_mask_c_test(showsLabels) || !applIsLabelContentObject(applGetViewRowId(wrld_get_draw_world()), content)) return;
    drXLabelDrawer_ci label;
    if (!drawings::Drawings_i::Get()->ComposeLabel(label, id, content, {}, {}, 0, 0, 3, 0, 1)) return;
    const Vector_c along = isSeenEndOn(p[0], p[1]) ? Vector_c() : Vector_c{p[1].x - p[0].x, p[1].y - p[0].y, 0};
    // A quarter of the seen length from the start, but at least 500: a length of 6000 gives 1500,
    // one of 1200 gives 500. End-on, atan2(0, 0) leaves the text horizontal.
    drDrawLabelText(label, p[0] + along.GetNormal() * std::max(geometry::Length(along) / 4, 500.0), std::atan2(along.y, along.x));
}

model::OutlineRequest_s outlineRequest(const db_object_s& object, const drPoints_t& p, int ends) {
    model::OutlineRequest_s request{.id = object.id, .type = object.type, .p = {p[0], p[1], p[2]}, .ends = ends};
    std::ranges::copy(drViewAxisMeasures(p), request.measures);
    return request;
}

// One part on its way into the view.
class PartDrawing_c {
public:
    PartDrawing_c(const db_part_s& part, const drPoints_t& points) : part(part), p(points) {
        const gdGeometryData_s profile = gdGeometryDataProvider_c(part.type, part.kind).GetData(part.profile).geometry;
        profileType = profile.type;
        // The largest of the three decides, so a part 300 long with a profile value of 1200 does
        // not count as small.
        const double size = std::max({geometry::Distance(p[0], p[1]), profile.data.values[0][0], profile.data.values[1][0]});
        detailLimit = wrld_view_level_percent(size < 1000);
        models().GetCurve(part.id, radius, curvePlane, segments);
        isCurved = std::abs(radius) > 0.001 && !isPlate();
    }

    const drPoints_t& Draw() {
        const bool isMaterial = part.type != DB_PART, wantsLine = !isMaterial && (hasDetail || representation == LINE);
        drSetColour(drGetPartRecordColour(part));
        drDeleteObjectSegment(part.id, 0);
        if (!isMaterial && representation == LINE) {
            dr_create_segment(part.id, 0, part.selectType);
        } else if ((!isMaterial && representation == EXACT) || ((representation == FAST || isMaterial) && isBeyondOutlines())) {
            drawExact();
        } else {
            dr_create_segment(part.id, 0, part.selectType);
            showWhenNear();
            drawOutline();
        }
        // These tests come after the shape, because drawInsteadOfProfile sets isSymbol and
        // isUndrawn on the way. A symbol stands alone; an undrawn part gets its centre line even
        // when the view's mask leaves centre lines out.
        if (wantsLine && !isSymbol) drawSubstituteLine();
        if ((wrld_view_mask_c_test(showsCentreLines) || isUndrawn) && !isSymbol) drawReferenceLine();
        if (!isMaterial && !isSymbol) drawLabel(part.id, p);
        if (hasDetail) drShowAtEveryZoom();
        dr_close_segment();
        return p;
    }

private:
    bool isPlate() const { return profileType == CONTOUR_PLATE || profileType == FOLDED_PLATE; }
    bool isBeyondOutlines() const {
        return isCurved || isPolybeam(part) || profileType == FOLDED_PLATE || (profileType >= 102 && profileType <= 106) ||
               profileType == pdbDefinedProfile;
    }
    void showWhenNear() const {
        if (hasDetail) dxg_setvisiblerange(detailLimit, 0);
    }

    void drawExact() {
        if (hasDetail) drSetObjectVisibleRange(detailLimit, 0);
        const bool isDrawn = models().DrawExact(part.id, representation == FAST);
        drSetObjectVisibleRange(-1, -1);
        dr_extend_segment(part.id, 0, part.selectType);
        showWhenNear();
        if (!isDrawn) {
            drawInsteadOfProfile();
        } else if (profileType == CONTOUR_PLATE && showsChamfers()) {
            drawOutline();
        } else if (isPolybeam(part)) {
            drDrawPolybeam(part.id, 0, POLYBEAM_CORNERS);
            // The corner marks have each set their own number as pick id, so the part's is put
            // back for what follows.
            dr_set_segment_pick_id(part.id);
        }
    }

    // Changes p itself, so Draw returns the shortened points. Both values are added along the
    // axis, so the one for the end has to be negative to shorten: 10 and -10 turn 0..1000 into
    // 10..990. The third point moves with the start, which keeps the plane as it was.
    void shorten() {
        const drCutShortening_t by = drComputeCutShortening(part.id);
        const Vector_c along = (p[1] - p[0]).GetNormal();
        p = {p[0] + along * by.start, p[1] + along * by.end, p[2] + along * by.start};
    }

    void drawOutline() {
        if (!isCurved && !isPlate() && part.selectType % 100 == SEL_CUT && drShortenCutPartsEnabled()) shorten();
        const int count = isCurved ? segments : 1;
        for (int i = 0; i < count; ++i) {
            drPoints_t leg = p;
            if (isCurved) models().GetSegmentSystem(part.id, i, 0, leg.data());
            // The value 1 marks the first leg and 2 the last: a straight part gets 3, four legs of
            // a curve get 1, 0, 0 and 2.
            model::OutlineRequest_s request = outlineRequest(part, leg, (i == 0) + 2 * (i == count - 1));
            request.radius = radius;
            request.curve = curvePlane;
            model::PenLines_s lines = models().GetOutline(request);
            // One leg without lines ends the whole loop; legs already played stay in the segment.
            if (lines.commands.empty()) return drawInsteadOfProfile();
            if (std::abs(radius) <= 0.001) models().AdjustOutline(request, lines);
            drPlayPenLines(lines, leg, part.type == DB_PART ? 0 : 4);
        }
    }

    void drawInsteadOfProfile() {
        isSymbol = part.profile.starts_with("SYMBOL");
        isUndrawn = !isSymbol;
        if (isSymbol)
            ndr_draw_symbol(1, p[0], 1, 10, 10);
        else
            std::printf("profile can not be drawn '%s'\n", part.profile.c_str());
    }

    void drawSubstituteLine() {  // all that is seen from afar. Of a part that is seen end-on, the outline has to do
        // The counterpart of showWhenNear: both ranges meet at detailLimit, so the line takes over
        // where the outline stops. In LINE mode there is no outline to take over from, so the
        // limit is left out.
        if (hasDetail) dxg_setvisiblerange(drGetVisibleRangeUnlimitedFirst(), representation == LINE ? 0 : detailLimit);
        if (!drDrawPartReferenceLine(part) && !isUndrawn) drawOutline();
    }

    void drawReferenceLine() {
        showWhenNear();
        // p alone would give only the chord of a curve. Any kind but 4, here 32, makes the
        // polyline follow the middle line instead of the picked points.
        if (isCurved || isPolybeam(part))
            drDrawPartReferencePolyline(part, 32, 4);
        else
            drawCentreLine(p);
    }

    const db_part_s& part;
    drPoints_t p;
    const int representation = wrld_view_part_mode();
    const bool hasDetail = wrld_view_detail_flag();  // the outline shows only up to a zoom, a line beyond it
    double detailLimit = 0, radius = 0;
    int profileType = 0, curvePlane = 0, segments = 1;
    bool isCurved = false, isSymbol = false, isUndrawn = false;
};

}  // namespace

int drDrawPartObject(const db_object_s& object) {
    drDrawPart(object);
    return 1;
}

drPoints_t drDrawPart(const db_object_s& object) {
    const drDisplayScope_c display;
    if (!display) return {};
    db_part_s part;
    drPoints_t points;
    if (!drReadRecord(object.id, part)) {
        std::printf("Internal error: Object %d not found (part table)\n", object.id);
        return points;
    }
    if (!models().GetCoordinateSystem(part.id, points.data())) {
        std::printf("Internal error: Object coordsys not found %d\n", part.id);
        return points;
    }
    // Draw returns a reference into the temporary, which is copied into the result before the
    // temporary dies.
    return PartDrawing_c(part, points).Draw();
}

int drDrawSurfaceTreatment(int id) {
    const drDisplayScope_c display;
    if (!display) return 0;
    db_surface_s surface;
    drPoints_t p;
    if (!drReadRecord(id, surface) || !models().GetCoordinateSystem(id, p.data())) {
        std::printf("Internal error: Object coordsys not found %d\n", id);
        return 0;
    }

    drSetColour(drGetPartRecordColour(surface));
    drDeleteObjectSegment(id, 0);
    const int representation = wrld_view_part_mode();
    const bool isExact = (representation == FAST || representation == EXACT) && models().DrawExact(id, representation == FAST);
    dr_extend_segment(id, 0, surface.selectType);
    // Over a solid the outline is added only if chamfers are shown; in LINE mode, or when
    // DrawExact fails, it is all there is.
    if (!isExact || showsChamfers()) drPlayPenLines(models().GetOutline(outlineRequest(surface, p, 3)), p);  // its polygon is its line
    if (wrld_view_mask_c_test(showsCentreLines)) drawCentreLine(p);
    drawLabel(id, p);
    return dr_close_segment();
}

int drDrawPartReferenceLine(const db_part_s& part) {
    dr_set_segment_pick_id(part.id);
    if (isPolybeam(part)) {
        drDrawPolybeam(part.id, 0, POLYBEAM_LINE);
        return 1;
    }
    const std::vector<Vector_c> line = models().GetReferenceLine(part.id);
    if (line.size() > 2) return drDrawPartReferencePolyline(part, 4, 1);
    kit_ziv_g_setlt(1);
    // The 0 tells drawSubstituteLine that the line would shrink to a dot, so that it draws the
    // outline instead.
    if (line.size() < 2 || isSeenEndOn(line[0], line[1])) return 0;
    drDrawLine(line);
    return 1;
}

int drDrawPartReferencePolyline(const db_part_s& part, int pointKind, int lineType) {
    std::vector<Vector_c> line = pointKind == 4 ? models().GetReferenceLine(part.id) : model::objects::MiddleLineOf(part.id);
    if (line.empty()) return 0;
    // Repeats the first point to close the polygon: four points become five.
    if (pointKind == 4 && models().IsContourPlate(part.id)) line.push_back(line.front());
    drSetColour(drGetPartRecordColour(part));
    kit_ziv_g_setlt(lineType);
    drDrawLine(line);
    return 1;
}

// Points (0, 0, 0), (1000, 0, 0) and (0, 1000, 0) give 1000000, 0, 0, as the normal is brought to
// length 1000 before the last factor. Raising the second point by 5 makes the last value 5000.
// Points nearly on one line have no usable normal, and 0 avoids dividing by a tiny length.
std::array<double, 3> drViewAxisMeasures(const drPoints_t& p) {
    const Vector_c normal = geometry::Cross(p[1] - p[0], p[2] - p[0]);
    const double length = geometry::Length(normal);
    return {length < 0.1 ? 0 : normal.z / length * 1000 * 1000, (p[2].z - p[0].z) * 1000, (p[1].z - p[0].z) * 1000};
}

bool drShortenCutPartsEnabled() { return optOptions_c::Get().GetBool("QZ_SHORTEN_CUT_PARTS"); }
