/*
 * Draws lines, filled shapes, symbols and handles through the kit's pen, and keeps a stack of the
 * coordinate systems that were current before each push. The current system itself is global
 * state, shared with all other drawing code, so each successful push needs its pop, or a Reset,
 * which the destructor also does. Curved figures are first turned into chords and then pass
 * through MoveTo and LineTo, or through FillPolygon, which converts corners to the display and
 * needs a view. The pen position is held in global coordinates and converted when asked for.
 */
#include "view/space/co_view_space.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <numbers>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "corpa/records/types.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "geometry/geo_offset.h"
#include "geometry/geo_relation.h"
#include "geometry/geo_transformation.h"
#include "plana/drawings.h"
#include "view/dgl/handle_symbols.h"
#include "view/drawers/dr_handles.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length;

namespace {

constexpr double shortestEdge = 0.0001;

void drawLine(const Vector_c& from, const Vector_c& to) {
    ndr_move_to(from);
    ndr_draw_to(to);
}

// Two wings from the tip, back and to both sides. False when the side is no direction.
bool drawWings(const Vector_c& tip, const Vector_c& back, Vector_c side, double width) {
    // Both wings are drawn even when there is no side; the result only reports it.
    const bool hasSide = geoSetLength(side);
    drawLine(tip, tip + back + side * width);
    drawLine(tip, tip + back - side * width);
    return hasSide;
}

// The line at this distance to one side, as it is seen from a direction; mitred at its corners.
std::vector<Vector_c> parallelTo(const std::vector<Vector_c>& line, const Vector_c& view, double distance) {
    const auto along = [&](size_t leg) {
        // A very short leg gives no reliable direction, so the one to the point after it is used,
        // unless it is the last leg.
        const bool isShort = Distance(line[leg], line[leg + 1]) < shortestEdge && leg + 2 < line.size();
        return (line[leg + 1 + isShort] - line[leg]).GetNormal();
    };
    const auto side = [&](size_t leg) { return Cross(along(leg), view).GetNormal(); };
    // Needs at least two points, as the first side already reads the second one.
    std::vector<Vector_c> result{line.front() + side(0) * distance};
    for (size_t i = 1; i < line.size(); ++i) {
        Vector_c offset = side(i - 1) * distance;
        const double turn = i + 1 < line.size() ? Dot(side(i), along(i - 1)) : 0;
        // Slides the corner along the incoming leg until it is also at the distance from the
        // outgoing one. Seen along z, with a leg along x, then one along y, and a distance of 5,
        // the offset starts as (0, -5, 0), turn is 1, and 5 is added along x, which gives (5, -5,
        // 0). On a straight run turn is about 0, and the plain offset serves without a division by
        // it.
        if (std::abs(turn) > 0.0001) offset += along(i - 1) * ((distance - Dot(offset, side(i))) / turn);
        result.push_back(line[i] + offset);
    }
    return result;
}

// Marks the end that matters: the last point of a pour break, the first of two points of an
// analysis part or load, and otherwise piece 1 or the piece that the model names as handle 1.
int handleColour(int object, int selectType, int piece, size_t index, size_t count) {
    constexpr int marked = 6, plain = 7;
    if (selectType == SEL_POUR_BREAK) return index + 1 == count ? marked : plain;
    if (selectType == SEL_ANALYSIS_PART || selectType == SEL_LOAD) return index == 0 && count == 2 ? marked : plain;
    return piece == 1 || piece == models().GetHandleNumber(object, 1) ? marked : plain;
}

}  // namespace

int coViewSpace_c::CreateSegment(int object, int piece, int segmentClass) { return dr_create_segment(object, piece, segmentClass); }
int coViewSpace_c::CloseSegment() { return dr_close_segment(); }
int coViewSpace_c::DeleteSegment(int object, int piece) { return drDeleteObjectSegment(object, piece); }

// Coordinate systems

void coViewSpace_c::Push(const geoTransformation_t& system, Carried_t points) {
    saved.push_back(geometry::Current());
    // The points are handed over with the change so that their coordinates are rewritten for the
    // new system while their places in the model stay the same.
    geo_change_transformation(system, static_cast<int>(points.size()), points.data());
}

bool coViewSpace_c::PushCoordinateSystem(const Vector_c& origin, const Vector_c& x, const Vector_c& y, Carried_t points) {
    const geoTransformation_t before = geometry::Current();
    if (!geo_set_transformation_by_three_points(origin, x, y, static_cast<int>(points.size()), points.data())) return false;
    // Saved only after the change has succeeded. A refused push leaves the stack alone, so the
    // caller must not pop for it.
    saved.push_back(before);
    return true;
}

bool coViewSpace_c::PushCoordinateSystemGlobal(const Vector_c& origin, const Vector_c& x, const Vector_c& y, Carried_t points) {
    // Converted with the system that is current now, because the push below expects its three
    // points in that one.
    return PushCoordinateSystem(geometry::ToLocal(origin), geometry::ToLocal(x), geometry::ToLocal(y), points);
}

void coViewSpace_c::PushGlobalCoordinateSystem(Carried_t points) { Push(geoTransformation_t(), points); }

void coViewSpace_c::PushViewCoordinateSystem(Carried_t points) {
    // Starts as the current system, so that a lookup that leaves it untouched still pushes
    // something valid and the caller's pop matches.
    geoTransformation_t display = geometry::Current();
    drGetDisplaySystem(wrld_get_current_world(), display);
    Push(display, points);
}

void coViewSpace_c::PopCoordinateSystem() {
    if (saved.empty()) return;
    geometry::SetCurrent(saved.back());
    saved.pop_back();
}

void coViewSpace_c::Reset() {
    // The bottom entry is what was current before the first push, so one step undoes them all.
    if (!saved.empty()) geometry::SetCurrent(saved.front());
    saved.clear();
}

bool coViewSpace_c::GetViewDirection(Vector_c& direction) const {
    direction = {0, 0, 1};
    geoTransformation_t display;
    if (!drGetDisplaySystem(wrld_get_current_world(), display)) return false;
    // The third axis of the display system, turned from global into the current system.
    direction = geometry::DirectionToLocal(geoMatrixAxis(display.toGlobal, 2));
    return true;
}

// The pen

Vector_c coViewSpace_c::PenAtStart() { return geometry::ToGlobal({}); }
Vector_c coViewSpace_c::GetPenPosition() const { return geometry::ToLocal(globalPen); }

void coViewSpace_c::SetColor(int colour) { drawings::Drawings_i::Get(0)->SetPenColour(colour); }
void coViewSpace_c::SetLineType(int type) { drawings::Drawings_i::Get(0)->SetPenLineType(type); }
// Rounds to the nearest whole width for positive values: 2.4 gives 2 and 2.5 gives 3.
void coViewSpace_c::SetLineWidth(double width) { kit_dxg_setlinewidth(static_cast<int>(width + 0.5)); }
void coViewSpace_c::SetFill(int colour, int style) { drawings::Drawings_i::Get(0)->SetPenFill(colour, style); }

void coViewSpace_c::SetTextAttributes(const std::string& font, int colour, double height) {
    ndr_set_text_attributes(font.c_str(), colour, 0, 0, height, 0.75, 0);
}

int coViewSpace_c::MoveTo(const Vector_c& point) {
    globalPen = geometry::ToGlobal(point);
    return ndr_move_to(point);
}

int coViewSpace_c::LineTo(const Vector_c& point) {
    globalPen = geometry::ToGlobal(point);
    return ndr_draw_to(point);
}

// Figures

void coViewSpace_c::FillPolygon(std::span<const Vector_c> points, std::span<const double> given) {
    if (Vector_c direction; points.size() < 3 || !GetViewDirection(direction)) return;
    std::vector<double> x, y, arcs(given.begin(), given.end());
    // Corners without a given arc get 0, and surplus arcs are dropped, so all three arrays passed
    // on have the same length.
    arcs.resize(points.size());
    for (const Vector_c& point : points) {
        const Vector_c shown = drToDisplay(point);
        x.push_back(shown.x);
        y.push_back(shown.y);
    }
    kit_dxg_fill_world(static_cast<int>(points.size()), x.data(), y.data(), arcs.data());
}

void coViewSpace_c::DrawEllipse(const Vector_c& centre, const Vector_c& axis1, const Vector_c& axis2, int mode, double tolerance) {
    constexpr double turn = 2 * std::numbers::pi;
    // Measured before the push, while the three points are still in the caller's system.
    // Afterwards the first axis is x; the second point gives only the side of the plane and the
    // length of the other radius, even if it is not square to the first.
    const double rx = Distance(centre, axis1), ry = Distance(centre, axis2);
    if (!PushCoordinateSystem(centre, axis1, axis2)) return;
    // A chord over the angle s departs from a circle of radius r by r * (1 - cos(s / 2)), and this
    // solves that for s. Radius 100 and tolerance 1 give 2 * acos(0.99), about 0.283, so 23
    // chords. The lower bound keeps a tolerance of 0 from giving a step of 0; the cap of 0.999
    // keeps acos in its range for a large one, which ends at the minimum of 8 chords.
    const double step = std::max(2 * std::acos(1 - std::min(std::abs(tolerance / rx), 0.999)), 0.031415926535897934);
    const int count = std::clamp(static_cast<int>(turn / step) + 1, 8, 200);
    std::vector<Vector_c> points{{rx, 0, 0}};
    for (int i = 1; i <= count; ++i) points.push_back({rx * std::cos(i * turn / count), ry * std::sin(i * turn / count), 0});
    if (mode != 1)
        for (size_t i = 0; i < points.size(); ++i) i ? LineTo(points[i]) : MoveTo(points[i]);
    if (mode != 0) FillPolygon(points);
    PopCoordinateSystem();
}

void coViewSpace_c::DrawArc(const Vector_c& p0, const Vector_c& p1, const Vector_c& p2, double angle, double radius, double tolerance) {
    std::vector<Vector_c> points;
    if (!geo_corner_arc_points(p0, p1, p2, angle, radius, tolerance, points)) return;
    for (size_t i = 0; i < points.size(); ++i) i ? LineTo(points[i]) : MoveTo(points[i]);
}

void coViewSpace_c::DrawWideArc(const Vector_c& p0, const Vector_c& p1, const Vector_c& p2, double width, double angle, double radius,
                                double tolerance) {
    std::vector<Vector_c> points;
    // One point has no direction, and parallelTo needs a leg to start from.
    if (!geo_corner_arc_points(p0, p1, p2, angle, radius, tolerance, points) || points.size() < 2) return;
    Vector_c view;
    GetViewDirection(view);
    std::vector<Vector_c> band = parallelTo(points, view, width / 2);
    const std::vector<Vector_c> back = parallelTo(points, view, -width / 2);
    // Goes out along one side and back along the other, so that the two lines form one closed
    // outline. A width of 10 puts them 5 to either side of the arc.
    band.insert(band.end(), back.rbegin(), back.rend());
    FillPolygon(band);
}

bool coViewSpace_c::DrawArrow(const Vector_c& from, const Vector_c& to, const Vector_c& normal, double headRatio, bool hasDoubleHead) {
    drawLine(from, to);
    // The head is a share of the whole arrow: with a length of 100 and a ratio of 0.2 it is 20
    // long, and a second head has its tip 20 behind the first.
    const Vector_c back = (from - to) * headRatio;
    const double size = Length(back);
    const auto drawHead = [&](const Vector_c& tip) {
        // One pair of wings spreads along the normal and the other square to it, so the head is
        // visible from more than one side. The second pair decides the result, since its cross
        // product vanishes when the normal is zero or runs along the arrow.
        drawWings(tip, back, normal, size);
        return drawWings(tip, back, Cross(normal.GetNormal() * size, back), size);
    };
    const bool isDrawn = drawHead(to);
    if (isDrawn && hasDoubleHead) drawHead(to + back);
    return isDrawn;
}

bool coViewSpace_c::DrawArrowLine(const Vector_c& tip, const Vector_c& end, const Vector_c& normal, double headSize) {
    const Vector_c back = (end - tip).GetNormal() * headSize;
    drawLine(tip, end);
    return drawWings(tip, back, Cross(back, normal), headSize);
}

void coViewSpace_c::DrawPolygon(std::span<const Vector_c> p, const Vector_c& direction, bool withArrows, double arrowSize) {
    for (size_t i = 0; i < p.size(); ++i) drawLine(p[i], p[(i + 1) % p.size()]);
    if (!withArrows || p.size() != 4) return;

    // The base runs from the first corner to the last. The normal is built so that upright is
    // square to the base and points to the side where the first edge leads.
    const Vector_c base = p[3] - p[0], along = base.GetNormal(), first = p[1] - p[0];
    const bool hasFirst = Length(first) > shortestEdge;
    const Vector_c normal = Cross(hasFirst ? first : p[2] - p[1], along).GetNormal(), upright = Cross(along, normal).GetNormal();
    for (const auto& [tip, end] : {std::pair(p[0], p[1]), std::pair(p[3], p[2])})
        if (const Vector_c off = (end - tip).GetNormal() - upright; hasFirst && Dot(off, off) <= 0.0001)
            DrawArrowLine(tip, end, normal, arrowSize);

    // Three more arrows stand on the base at 1/4, 1/2 and 3/4 of it; on a base of 400 that is at
    // 100, 200 and 300. Each starts where the given direction meets the nearest of the other three
    // edges, and is left out if it meets none.
    for (int quarter = 1; quarter < 4; ++quarter) {
        const Vector_c tip = p[0] + base * (quarter / 4.0);
        std::vector<Vector_c> met;
        for (int i = 0; i < 3; ++i)
            if (Vector_c at;
                Distance(p[i], p[i + 1]) > shortestEdge && geo_line_intersection(tip, tip + direction, p[i], p[i + 1], at, 0.1))
                met.push_back(at);
        if (!met.empty())
            DrawArrowLine(tip, std::ranges::min(met, {}, [&](const Vector_c& at) { return Distance(tip, at); }), normal, arrowSize);
    }
}

bool coViewSpace_c::DrawSymbol(const std::string& searchPath, const std::string& library, int number, const Vector_c& at, double size,
                               double angle, bool isSizeInModel) {
    const std::string path = std::filesystem::path(library).has_parent_path() ? library : tools::LocateFile(searchPath, library);
    // The order matters: the library has to be set before the kit can be asked whether it has the
    // symbol, and nothing is drawn unless both succeed.
    return tool_exist_file(path) && kit_calls::dxg_setsymbollibrary(path.c_str()) == 0 && dxg_existsymbol(number) == 1 &&
           kit_dxg_symbol_world(number, at.x, at.y, !isSizeInModel, size, size, angle, 0) == 0;
}

// Handles

int coViewSpace_c::DrawHandles(int object, int firstPiece, int selectType, std::span<const Vector_c> points, int colour) {
    // Pieces count from 1 here, so a smaller number draws nothing and answers 0.
    if (firstPiece < 1 || points.empty()) return 0;
    for (size_t i = 0; i < points.size(); ++i) {
        const int piece = firstPiece + static_cast<int>(i);
        drDrawHandle(object, piece, selectType, selt_is_object_selected(object, piece, 0),
                     colour ? colour : handleColour(object, selectType, piece, i, points.size()), points[i]);
    }
    return 1;
}

int coViewSpace_c::EraseHandles(int object, int firstPiece, int selectType, int count) {
    const bool is3d = applGetViewType(wrld_get_current_world()) == 1;
    // Handles of 3-D views are erased by their own call, which needs the selection type; in other
    // views each one is a segment of the object.
    for (int piece = firstPiece; piece < firstPiece + count; ++piece)
        is3d ? dglEraseHandle(object, piece, selectType) : drDeleteObjectSegment(object, piece);
    return count > 0;
}
