/*
 * Draws and deletes the separately picked pieces of an object, each kept in a segment under the
 * object's id and the piece number. drDrawSelectedPartPiece chooses by kind: corner or handle of a
 * polybeam, end handle of a part without contour, or edge of one with a contour. Corner numbers
 * come from the model counted from 0 and are raised by one, so that 0 can mean the whole polybeam.
 * Deleting has to go through the same numbers that drawing used.
 */
#include "view/drawers/grafo/part_pieces.h"

#include <algorithm>
#include <cstdio>
#include <optional>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "corpa/records/types.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "view/drawers/dr_handles.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/bolt_drawer.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/object_colours.h"
#include "view/selection/chamfer_handles.h"
#include "view/selection/selection_table.h"
#include "view/world/current_world.h"

namespace {

constexpr int startColour = 6, endColour = 7;

bool isPolybeam(int id) { return models().GetPartCode(id) % 10 == 4; }

// With legs of 1000 and 500 the mark reaches 80 back and 40 ahead. If the next point belongs to
// the same corner, the stretch to it is drawn in full, which joins the points into one mark.
void drawCornerMark(const Vector_c& before, const Vector_c& corner, const Vector_c& next, bool isNextTheSame) {
    constexpr double share = 0.08;  // of each leg
    drDrawLine(std::array{corner + (before - corner) * share, corner, isNextTheSame ? next : corner + (next - corner) * share});
}

}  // namespace

int drDrawPolybeam(int id, int piece, unsigned flags) {
    db_part_s part;
    const std::vector<Vector_c> points = models().GetReferenceLine(id);
    if (points.empty() || !drReadRecord(id, part)) return 0;
    const auto setPen = [&] {
        drSetColour(drGetPartRecordColour(part));
        kit_ziv_g_setlt(1);
    };
    setPen();
    if (flags & POLYBEAM_LINE) drDrawLine(points);

    const Ids_t numbers = models().GetCornerNumbers(id);
    // A corner needs a neighbour on both sides and each point needs its number; otherwise the
    // line, if asked for, is all that is drawn.
    if (!(flags & (POLYBEAM_CORNERS | POLYBEAM_HANDLES)) || points.size() < 3 || numbers.size() != points.size())
        return (flags & POLYBEAM_LINE) != 0;

    // Stays empty until the wanted corner turns up, so a piece that is not found leaves no segment
    // behind. Several points of one corner share it, and it closes on return.
    std::optional<drSegmentScope_c> own;
    for (size_t i = 0; i < points.size(); ++i) {
        const int number = numbers[i] + 1;
        if (piece && number != piece) continue;
        const bool isSelected = selt_is_object_selected(id, number, 0), isLast = numbers[i] == numbers.back();
        // Ends get a handle, inner corners a mark. Numbers 0, 1, 1, 2 give handle 1, two strokes
        // for corner 2 and handle 3. Since the first and last points always end up here, points[i
        // - 1] and points[i + 1] below exist.
        if (i == 0 || number == 1 || isLast) {
            if (!(flags & POLYBEAM_HANDLES)) continue;
            if (kit_dxw_getcurrentsegment()) dr_set_segment_pick_id(0);  // under this number it is found again
            dr_suspend_segment();
            drDrawHandle(id, number, part.selectType, isSelected, isLast ? endColour : startColour, points[i]);
            dr_resume_segment();
            // The handle was drawn in a colour of its own, so the part's pen is set again for the
            // next mark.
            setPen();
        } else if (flags & POLYBEAM_CORNERS) {
            if (piece && !own) own.emplace(id, number, part.selectType);
            dr_set_segment_pick_id(number);
            if (isSelected) kit_dxg_setlinewidth(3);
            drawCornerMark(points[i - 1], points[i], points[i + 1], numbers[i + 1] == numbers[i]);
            if (isSelected) kit_dxg_setlinewidth(1);
        }
    }
    return 1;
}

int drDrawPartHandle(const db_object_s& object, int handle) {
    const int first = models().GetHandleNumber(object.id, 1), second = models().GetHandleNumber(object.id, 2);
    // An end can be named by 1 or 2 or by the number the model gives it; the handle is drawn under
    // the number that was passed in.
    if (handle != 1 && handle != 2 && handle != first && handle != second) return 0;
    const std::vector<Vector_c> ends = models().GetAxisPoints(object.id);
    if (ends.size() != 2) return 0;
    const bool isStart = handle == 1 || handle == first;
    drDrawHandle(object.id, handle, object.selectType, selt_is_object_selected(object.id, handle, 0), isStart ? startColour : endColour,
                 ends[!isStart]);
    return 1;
}

int drDrawBoltHandles(const db_object_s& object) {
    if (object.selectType % 100 != SEL_BOLTS) return 0;
    for (const int end : {1, 2}) drDrawPartHandle(object, models().GetHandleNumber(object.id, end));
    return 1;
}

void drDrawSelectedPartPiece(int id, int piece, int segmentClass) {
    qzAssert(models().dbGetObjectType(id) != DB_SCREW, "type != DB_SCREW");
    db_part_s part;
    if (!drReadRecord(id, part)) return;
    if (isPolybeam(id))
        drDrawPolybeam(id, piece, POLYBEAM_CORNERS | POLYBEAM_HANDLES);
    else if (part.contour.empty())
        drDrawPartHandle(part, piece);
    else if (sel_chamfer_handle_mode() != 2)
        drDrawObjectEdges(id, part.type, piece, segmentClass, part.profile);
}

void drDrawObjectEdges(int id, int type, int piece, int segmentClass, const std::string& profile) {
    geoTransformation_t system = geometry::Current();
    // Has to come before the points are read: the measures in the request are z values in the
    // display system. The scope puts the former system back on return.
    drGetDisplaySystem(wrld_get_current_world(), system);
    const geometry::SystemScope display(system);
    drPoints_t p;
    models().GetCoordinateSystem(id, p.data());
    model::OutlineRequest_s request{.id = id, .type = type, .p = {p[0], p[1], p[2]}};
    std::ranges::copy(drViewAxisMeasures(p), request.measures);

    drSetSystemColour(1);
    const drSegmentScope_c segment(id, piece, -65);
    const model::PenLines_s edges = drQueryObjectEdges(request, segmentClass);
    if (edges.commands.empty()) std::printf("screw or chamfer can not be drawn '%s'\n", profile.c_str());
    drPlayPenLines(edges, p);
}

model::PenLines_s drQueryObjectEdges(const model::OutlineRequest_s& request, int segmentClass) {
    static constexpr int ofParts[] = {SEL_PART, SEL_CUT, SEL_SURFACE, SEL_PART_INSIDE, SEL_CUT_INSIDE, SEL_SURFACE_INSIDE};
    if (std::ranges::count(ofParts, segmentClass)) return models().GetEdgeLines(request);
    const model::BoltDisplay_s display = drBoltDisplaySettings();
    // Bolt settings are passed only for classes outside the list above; the pointer is to a local
    // and good for this call alone.
    return models().GetEdgeLines(request, &display);
}

int drDeletePartSegments(const db_object_s& object) {
    if (object.type == DB_SCREW) {
        for (const int end : {1, 2}) drDeleteObjectSegment(object.id, models().GetHandleNumber(object.id, end));
        return 0;
    }
    const int corners = models().GetCornerCount(object.id);
    if (corners && !isPolybeam(object.id)) return 0;
    // At least two, because a beam without corners still has its end handles 1 and 2; a polybeam
    // with five corners loses 1 to 5. Objects with corners that are not polybeams have left above.
    for (int piece = 1; piece <= std::max(corners, 2); ++piece) drDeleteObjectSegment(object.id, piece);
    return 1;
}
