/*
 * Draws one sketch item into a view space, with a routine chosen by the item's kind. The global
 * coordinate system is pushed first; the routines then check that the item has the points they
 * need before they open its segment through a scope object. That scope replaces the item's former
 * segment, sets the pen and closes the segment on leaving. Dimensions hand their text on as a
 * number format, so it is prepared for that first.
 */
#include "view/drawers/grafo/sketch_items.h"

#include <cmath>
#include <numbers>

#include "base/options/opt_options.h"
#include "catalogs/sketch/positioning_planes.h"
#include "corpa/model/sketches.h"
#include "fundora/conversion.h"
#include "geometry/vector_math.h"
#include "misc/construction/help_dimensions.h"
#include "view/drawers/dr_vectors.h"
#include "view/drawers/sketch_drawers.h"
#include "view/space/co_view_space.h"

namespace {

using Item_t = model::SketchFigure_s;

class ItemScope_c {  // its segment is open, and the pen set
public:
    // The old segment has the same id and must go before the new one is created. Colour, line type
    // and width are set once the new one is open.
    ItemScope_c(coViewSpace_c& space, const Item_t& item, int colour, int lineType, double width) : space(space) {
        space.DeleteSegment(item.id, 0);
        space.CreateObjectSegment(item.id, 95);
        space.SetColor(colour);
        space.SetLineType(lineType);
        space.SetLineWidth(width);
    }
    // Runs on each way out of a routine, so a segment can't stay open. The width goes back to 0
    // first.
    ~ItemScope_c() {
        space.SetLineWidth(0);
        space.CloseSegment();
    }

private:
    coViewSpace_c& space;
};

bool drawGeometry(const Item_t& item, coViewSpace_c& space) {
    if (item.points.size() < 2) return false;
    // Line type 2 is for chamfered lines and arcs; a circle keeps type 1 even when chamfered.
    const ItemScope_c open(space, item, 1, item.isChamfered && item.kind != SKETCH_CIRCLE ? 2 : 1, 2);  // the outline shows what remains
    drDrawPolyline(space, item.points);
    return true;
}

// The sides of a rectangle, each 300 longer at both ends. One without a width or a height is a single line.
bool drawPositionLines(const Item_t& item, coViewSpace_c& space, int colour) {
    if (item.points.size() != 2) return false;
    geometry::Extrema_c box;
    // The two points are opposite corners in either order; the box sorts them.
    for (const Vector_c& corner : item.points) box.Add(corner);
    const bool isWide = box.max.x > box.min.x, isHigh = box.max.y > box.min.y;
    const ItemScope_c open(space, item, colour, 1, 2);
    for (const Vector_c& side : {box.min, box.max}) {
        // Corners (0, 0) and (1000, 500) give uprights at x 0 and 1000 from y -300 to 800, and
        // level lines at y 0 and 500 from x 1300 to -300.
        if (isHigh) drDrawPolyline(space, std::array<Vector_c, 2>{{{side.x, box.min.y - 300, 0}, {side.x, box.max.y + 300, 0}}});
        if (isWide) drDrawPolyline(space, std::array<Vector_c, 2>{{{box.max.x + 300, side.y, 0}, {box.min.x - 300, side.y, 0}}});
        // A flat rectangle has both sides in the same place, so a second pass would draw the same
        // line again.
        if (!isWide || !isHigh) break;
    }
    return isWide || isHigh;
}

bool drawCoincidence(const Item_t& item, coViewSpace_c& space) {
    if (item.about.size() < 2 || item.anchors.empty()) return false;
    // Nothing to mark counts as done, so the answer is true without a symbol.
    if (item.isAboutHidden || item.about[0] == item.about[1]) return true;
    // A copy, because it is handed over by address below and the item must stay as it is.
    Vector_c at = item.anchors[0];
    space.PushViewCoordinateSystem({&at, 1});
    const ItemScope_c open(space, item, 6, 1, 1);
    space.DrawSymbol(optOptions_c::Get().GetString("GRK_SYMBOLPATH"), "ConstraintSymbols.sym", 1, at, 5, 0, false);
    return true;
}

// The text becomes part of a printf format, so a percent sign in it is doubled: "50%" turns into
// "50%% (%.2f)" and comes out as 50% with the measured value in brackets.
std::string textFormat(const Item_t& dimension) {
    std::string format;
    for (const char letter : dimension.text) format.append(letter == '%' ? 2 : 1, letter);
    return format + " (%.2f)";
}

bool drawLength(const Item_t& item, coViewSpace_c& space) {
    if (item.points.size() != 2) return false;
    // A global setting, changed for this dimension and put back at the end. A return added in
    // between would have to restore it as well.
    const int fractions = conversion::get_max_fractions();
    conversion::set_max_fractions(128);
    const ItemScope_c open(space, item, 6, 1, 1);
    const Vector_c along = item.points[1] - item.points[0];
    // The direction is judged by x, and by y only where the points are within 0.01 of upright.
    // From (500, 0) to (100, 0) along.x is -400, so the ends change places and the dimension runs
    // left to right. A radius keeps its direction.
    const bool isBackwards = item.kind != SKETCH_RADIUS && (std::abs(along.x) > 0.01 ? along.x < 0 : along.y < 0);  // a text on its head
    const Vector_c &from = item.points[isBackwards], &to = item.points[!isBackwards];
    drHelpDimension("o", from, to, from, 6, true, textFormat(item).c_str(), item.kind == SKETCH_RADIUS);
    // Anchors belong to points by index, in the stored order, whichever way the dimension runs.
    if (item.anchors.size() == 2)
        for (const size_t end : {0, 1}) drDrawPolyline(space, std::array{item.anchors[end], item.points[end]});
    conversion::set_max_fractions(fractions);
    return true;
}

bool drawAngle(const Item_t& item, coViewSpace_c& space) {
    if (item.points.size() != 3) return false;
    const Vector_c vertex = item.points[0], first = (item.points[1] - vertex).GetNormal() * 120;
    Vector_c second = first;
    // The second arm is the first, 120 long, turned by the value in degrees about the normal of
    // both arms. Up to 0.9 degrees it stays on the first arm, where the cross product would be too
    // short for a dependable axis.
    if (std::abs(item.value) > 0.9)
        RotateVectorAboutAxis(second, geometry::Cross(first, item.points[2] - vertex), item.value * std::numbers::pi / 180);
    const ItemScope_c open(space, item, 6, 1, 1);
    drHelpAngleDimension(vertex, vertex + first, vertex + second, textFormat(item).c_str());
    return true;
}

}  // namespace

bool drDrawSketchItem(const Item_t& item, coViewSpace_c& space) {
    space.PushGlobalCoordinateSystem();  // a sketch lies in its XY plane
    switch (item.kind) {
        case SKETCH_LINE:
        case SKETCH_ARC:
        case SKETCH_CIRCLE: return drawGeometry(item, space);
        // With its position lines switched off the item is not drawn, and the answer is false.
        case SKETCH_POSITION_X: return edobPartPositionLinesShown() && drawPositionLines(item, space, 4);
        case SKETCH_POSITION_Y: return edobConnectionPositionLinesShown() && drawPositionLines(item, space, 3);
        case SKETCH_COINCIDENT:
        case SKETCH_CHAMFER: return drawCoincidence(item, space);
        case SKETCH_DISTANCE:
        case SKETCH_HORIZONTAL_DISTANCE:
        case SKETCH_VERTICAL_DISTANCE:
        case SKETCH_RADIUS: return drawLength(item, space);
        case SKETCH_ANGLE: return drawAngle(item, space);
        case SKETCH_PARALLEL:
        case SKETCH_PERPENDICULAR:
        case SKETCH_FIXED:
        case SKETCH_HORIZONTAL:
        // These have no sign, which is a success; only a kind that is not listed here fails.
        case SKETCH_VERTICAL: return true;
        default: return false;
    }
}
