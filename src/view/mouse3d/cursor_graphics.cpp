/*
 * Draws what follows the pointer while the user picks. glDrawPickCursor derives a kind from the
 * cursor's name, and a Cursor_c that lives for one call gathers segments from the picks so far and
 * the pointer, then hands them to the window in one go. Parts that don't move with the pointer are
 * placed as a symbol instead and renewed only when the number of picks changes. A callback for
 * clip planes, while set, replaces all of this drawing.
 */
#include "view/mouse3d/cursor_graphics.h"

#include <numbers>
#include <string_view>
#include <utility>

#include "commands/acmd_command_stack.h"
#include "model/operations/view_commands.h"
#include "view/dgl/snap_symbols.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/toleration.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/snapping/cursor_symbols.h"
#include "view/snapping/direction_guides.h"
#include "view/table/view_table.h"
#include "view/windows/interaction.h"

using namespace snapping;
using geometry::Cross, geometry::Distance, geometry::Normalised;

namespace {

enum Kind_e { Plain, Angle, Circle, Hardware, Line, Polygon, Plane, PlaneCut, Projection, ProjectedBox, Rectangle, Section };

int (*clipPlaneMove)(const GlWindowRow&, const Vector_c&) = nullptr;
int (*clipPlaneEnd)(bool) = nullptr;
// Must go back to 0 whenever the symbols are removed; otherwise the same number of picks would not
// place them again.
size_t pointsInSymbol = 0;  // of the polygon or the cut that stands in the views

// The first beginning that fits decides, and names of fewer than five characters are Plain. The
// plane_cursor is compared in full beforehand, as it would otherwise match "pl" and become a
// PlaneCut.
Kind_e kindOf(std::string_view name) {
    static constexpr std::pair<std::string_view, Kind_e> beginnings[] = {
        {"a", Angle},     {"c", Circle},      {"h", Hardware},      {"l", Line},      {"m", Polygon},
        {"pl", PlaneCut}, {"po", Projection}, {"pr", ProjectedBox}, {"r", Rectangle}, {"s", Section}};
    if (name == "plane_cursor") return Plane;
    for (const auto& [beginning, kind] : beginnings)
        if (name.size() >= 5 && name.starts_with(beginning)) return kind;
    return Plain;
}

class Cursor_c {  // the lines that follow the pointer
public:
    Cursor_c(const GlWindowRow& window, const Vector_c& point) : window(window), point(point), picks(acmd_stack_get_cursor_points()) {
        applGetViewTransformation(window.ViewNum, plane);
        applGetViewDisplayTransformation(window.ViewNum, display);
    }

    void DrawCross() {
        const double size = 2 * glGetWorldPickTolerance(&point);
        for (const Vector_c& arm : {Vector_c{size, 0, 0}, {0, size, 0}, {0, 0, size}}) Add(point - arm, point + arm);
    }

    void Draw(Kind_e kind) {
        // These kinds don't need a pick. The others use the first one, so they draw nothing until
        // it exists.
        if (kind == Plain || kind == Angle || kind == Line) return DrawRubberBand();
        if (picks.empty()) return;
        switch (kind) {
            case Circle: return DrawCircle(picks[0]);
            case Polygon: return DrawPolygon();
            case Plane: return DrawPlane();
            case PlaneCut: return DrawPlaneCut();
            case Projection: return DrawProjection();
            case ProjectedBox: return DrawProjectedBox(into(plane, picks[0]), into(plane, point));
            case Rectangle: return DrawProjectedBox(seen(into(plane, picks[0])), seen(into(plane, point)));
            case Section: return DrawSection(picks[0]);
            default: return;
        }
    }

    void Show() const { glSetCursorLines(window, lines); }

private:
    static Vector_c Flat(const geoTransformation_t& system, const Vector_c& p) { return outOf(system, seen(into(system, p))); }
    void Add(const Vector_c& a, const Vector_c& b) { glAppendSegment(lines, a, b); }
    void AddLoop(std::initializer_list<Vector_c> corners) {
        // Starts from the last corner, so the closing segment comes first: A, B, C gives CA, AB,
        // BC. The list must not be empty.
        for (const Vector_c* before = corners.end() - 1; const Vector_c& corner : corners) Add(*std::exchange(before, &corner), corner);
    }

    // The caller says how long the arrow is to be taken for, which may differ from its length in
    // space. Up to twice the tolerance it gets no head, which also keeps zero out of the division.
    // Otherwise the head reaches back three tolerances: with 10 and a measured 100, the base lies
    // 0.3 of the way back to the start.
    void AddArrow(const Vector_c& start, const Vector_c& end, const geoTransformation_t& seenIn, double measured) {
        const double size = glGetWorldPickTolerance();
        Add(start, end);
        if (measured <= 2 * size) return;
        const Vector_c base = end + (start - end) * (3 * size / measured), side = Normalised(Cross(end - start, normalOf(seenIn))) * size;
        AddLoop({end, base + side, base - side});
    }
    void AddScreenArrow(const Vector_c& a, const Vector_c& b) { AddArrow(a, b, display, Distance(Flat(display, a), Flat(display, b))); }

    void DrawRubberBand() {
        if (IsSnapModeActive()) DrawCross();
        if (const auto origin = glGetCursorOrigin()) Add(*origin, point);
    }

    // Forty chords of 9 degrees. The radius is the full distance from the centre to the pointer,
    // while the points are flattened into the view's plane.
    void DrawCircle(const Vector_c& centre) {
        constexpr int segments = 40;
        const auto at = [&](int i) {
            const double angle = 2 * std::numbers::pi * i / segments;
            return outOf(plane, into(plane, centre) + Vector_c{std::cos(angle), std::sin(angle), 0} * Distance(centre, point));
        };
        Add(centre, point);
        for (int i = 0; i < segments; ++i) Add(Flat(plane, at(i)), Flat(plane, at(i + 1)));
    }

    void DrawPolygon() {  // of several rings: the pick after the one that closes a ring begins the next
        glCursorLines_t edges;
        bool isClosed = false;
        // Picks A, B, C, A, D, E give the edges AB, BC, CA and DE: the second A closes the ring,
        // so D only starts a new one.
        for (size_t first = 0, i = 1; i < picks.size(); ++i) {
            if (std::exchange(isClosed, false)) {
                first = i;
                continue;
            }
            edges.push_back({picks[i - 1], picks[i]});
            const Vector_c gap = picks[i] - picks[first];
            // A ring is closed when each coordinate is within 0.01 of its first pick.
            isClosed = std::max({std::abs(gap.x), std::abs(gap.y), std::abs(gap.z)}) <= 0.01;
        }
        // The finished edges don't depend on the pointer, so moving it doesn't place them again.
        if (std::exchange(pointsInSymbol, picks.size()) != picks.size()) glPlaceCursorSymbol(GL_CURSOR_PATH, edges);
        // After a closed ring the next pick is free, so no line leads to the pointer.
        if (!isClosed) Add(picks.back(), point);
    }

    // Two arrows start at the first pick, and until the third pick one of them ends at the
    // pointer. With exactly three picks nothing follows the pointer; with four a line leads to it
    // from the last.
    void DrawPlane() {
        for (size_t i = 1; i < std::min<size_t>(picks.size(), 3); ++i) AddScreenArrow(picks[0], picks[i]);
        if (picks.size() < 3) AddScreenArrow(picks[0], point);
        if (picks.size() == 4) Add(picks[3], point);
    }

    void DrawPlaneCut() {
        if (picks.size() == 1) Add(point, picks[0]);
        // The number of picks is tested first, so that pointsInSymbol changes only when the symbol
        // is really placed.
        if (picks.size() == 2 && std::exchange(pointsInSymbol, 2) != 2) glPlaceCursorSymbol(GL_CURSOR_PATH, {{picks[0], picks[1]}});
    }

    void DrawProjection() {
        if (picks.size() == 1) Add(picks[0], point);
        if (picks.size() == 2) {
            Add(picks[0], picks[1]);
            // A perpendicular from the line through both picks to the pointer.
            Add(footOf(point, {picks[0], picks[1]}), point);
        }
    }

    void DrawProjectedBox(const Vector_c& a, const Vector_c& b) {
        // The corners between a and b take their depth from a.
        AddLoop({outOf(plane, a), outOf(plane, {b.x, a.y, a.z}), outOf(plane, b), outOf(plane, {a.x, b.y, a.z})});
    }

    void DrawSection(const Vector_c& start) {
        const double size = glGetWorldPickTolerance(&start);
        // A section that is too short has no usable direction to build the arrows across it from.
        if (Distance(start, point) <= 2 * size) return;
        const Vector_c across = Normalised(Cross(normalOf(plane), point - start)) * (7 * size);
        Add(start, point);
        // Both arrows point to the same side, square to the section line and within the view's
        // plane.
        for (const Vector_c& end : {start, point}) AddArrow(end, end + across, plane, 7 * size);
    }

    const GlWindowRow& window;
    const Vector_c point;
    // A view of the command stack's points, not a copy, so a Cursor_c must not be kept beyond the
    // call.
    const std::span<const Vector_c> picks;
    geoTransformation_t plane, display;
    std::vector<Vector_c> lines;
};

}  // namespace

void glDrawPickCursor(const GlWindowRow& window, const Vector_c& point) {
    if (clipPlaneMove) return void(clipPlaneMove(window, point));
    dglClearSnapSymbol(window.ViewNum);
    // While dragging, the cursor's name doesn't count.
    const Kind_e kind = glIsDragActive() ? Plain : kindOf(glGetCursorName());
    if (kind != Hardware) glDrawSnapGuides(point);
    if (kind != Hardware && kind != ProjectedBox) glDrawExtensionLines(point);
    if (kind == Plain || kind == Angle) glDrawCreationDistance(window.ViewNum, point);
    Cursor_c cursor(window, point);
    cursor.Draw(kind);
    // Shown even when nothing was drawn, since an empty list takes away the lines of the move
    // before.
    cursor.Show();
}

void glDrawFreeCursor(const GlWindowRow& window, const Vector_c& point) {
    Cursor_c cursor(window, point);
    cursor.DrawCross();
    cursor.Show();
}

void glRemoveCursorGraphics() {
    pointsInSymbol = 0;
    glRemoveCursorSymbols();
    for (const int view : glListWindowViewNums()) {
        glSetCursorLines(*glSelectWindowRow(view), {});
        dglClearSnapSymbol(view);
    }
}

bool glRefreshDimensionCursors() {
    glRemoveCursorGraphics();
    // Not a final end, so a callback can tell a refresh from the end of the command.
    glNotifyClipPlaneCursorEnd(false);
    bool isDrawn = false;
    // The |= has every window updated, even after one has already drawn.
    for (const int view : glListWindowViewNums()) isDrawn |= glUpdateDimensionCursor(*glSelectWindowRow(view));
    return isDrawn;
}

bool glUpdateDimensionCursor(const GlWindowRow& window) {
    return acmd_stack_pick_count() > 1 && glIsCopyWithDialog() && glDrawPickSegments(window.ViewNum);
}

void glSetClipPlaneCursorMoveCallback(int (*callback)(const GlWindowRow&, const Vector_c&)) { clipPlaneMove = callback; }
void glSetClipPlaneCursorEndCallback(int (*callback)(bool)) { clipPlaneEnd = callback; }

void glNotifyClipPlaneCursorEnd(bool isFinal) {
    // The callback may clear this pointer while it runs, because it isn't read again afterwards.
    if (clipPlaneEnd) clipPlaneEnd(isFinal);
}
