/*
 * Draws the temporary lines and length texts that accompany the pointer while points are picked.
 * The drawing functions work out lines from the snap state or the pick stack and hand them to
 * glPlaceCursorSymbol or glAddLengthLabels, which remove the earlier ones of the same kind before
 * they place new ones. An empty list is therefore the way to erase. View 0 stands for all window
 * views. No state is kept here between calls: earlier symbols are found again by number, kind and
 * view.
 */
#include "view/snapping/cursor_symbols.h"

#include "base/tools/unit_settings.h"
#include "commands/acmd_command_stack.h"
#include "view/dgl/snap_symbols.h"
#include "view/dgl/view_colors.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/toleration.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/snapping/direction_guides.h"
#include "view/snapping/extension_snap.h"
#include "view/snapping/snap_corrections.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/windows/interaction.h"
#include "view/windows/view_windows.h"

using namespace snapping;
using geometry::Cross, geometry::Distance, geometry::Normalised;

namespace {

// In model units, except in prolongedOnScreen, which compares it with a length in pixels.
constexpr double tooShort = 0.01;

struct Look_s {
    int object;
    glColour_t colour;
    int width = 1, style = GL_STYLE_SOLID;
};

Look_s lookOf(glCursorSymbol_e kind) {
    switch (kind) {
        case GL_CURSOR_PATH: return {123123123, {3, 9, 4}};
        case GL_CURSOR_GUIDE: return {123123124, {0, 10, 0}};
        case GL_CURSOR_EXTENSIONS: return {123123125, {2, 2, 9}, 1, GL_STYLE_DASHED};
        case GL_CURSOR_RIGHT_ANGLES: return {123123126, {0, 10, 0}};
        case GL_CURSOR_DIMENSIONS: return {123123127, dglGetDimensionLineColour()};
        case GL_CURSOR_HELP_PATH: return {123123127, {10, 0, 0}};
        case GL_CURSOR_PICKED_LINE: return {123123129, {10, 10, 0}, 2};
        // GL_CURSOR_LAST_LEG ends here. It shares its number with GL_CURSOR_GUIDE and differs in
        // kind and colour.
        default: return {123123124, {10, 10, 0}};
    }
}

std::vector<int> viewsOf(int view) { return view ? std::vector{view} : glListWindowViewNums(); }

Vector_c directionOf(int view) {
    const GlWindowRow* window = glSelectWindowRow(view);
    return window ? glGetCamera(*window).value_or(glCamera_t()).direction : Vector_c();
}

// Needs at least one line, since the first point of the first line becomes the origin;
// glPlaceCursorSymbol sees to that.
void place(glCursorSymbol_e kind, const glCursorLines_t& lines, int view) {
    const Look_s look = lookOf(kind);
    const auto object = glNewObject(look.object, kind, 0, look.object, 0, view, GL_LAYER_VIEW_LIBRARY);
    GlLayerRow* layer = object ? glSelectLayerOfType(*object, GL_LAYER_VIEW_LIBRARY) : nullptr;
    if (!layer) return;
    // The lines are stored relative to this origin and the instance is put there. Near 1,000,000 a
    // float moves in steps of 0.0625, which would make short lines visibly jump.
    const Vector_c origin = lines[0][0];  // symbols have single precision
    glCursorLines_t own;
    for (const auto& [a, b] : lines) own.push_back({a - origin, b - origin});
    const SymbolTemplateRow symbol = glNewSymbol(look.object, kind, 0, *layer);
    if (!symbol.symbol) return;
    glAddSymbolTemplate(symbol);
    glSetSymbolMaterial(symbol, glGetLayerTypeMaterial(layer, 0, look.colour, look.width, 2, 2));
    look.style == GL_STYLE_SOLID ? glAddSymbolLines(symbol, own) : glAddSymbolStyledSegments(symbol, own, look.style);
    glAddSymbolInstanceToObject(*object, {kind, 0, GL_LAYER_VIEW_LIBRARY}, symbol.symbol, {origin});
}

// Clears both kinds first, because the previous call may have drawn either. A perpendicular snap
// gives one line from the reference point to the picked point; otherwise the guide is drawn only
// with ortho on and the point on it.
void drawDirectionGuide(const Vector_c& point) {
    glPlaceCursorSymbol(GL_CURSOR_GUIDE, {});
    glPlaceCursorSymbol(GL_CURSOR_LAST_LEG, {});
    const Vector_c* origin = glGetSnappingReferencePoint();
    if (!origin) return;
    const glSnapIndicator_t& guide = glSnapIndicator();
    const auto& [from, to, g1, g2, g3, g4] = guide.points;
    // The guide must start where the current leg starts; one left from another origin is not
    // drawn.
    const bool isOwn = guide.kind && Distance(from, glGetCursorOrigin().value_or(*origin)) <= 0.0001;
    glCursorLines_t lines;
    if (glGetSnapSymbolId() & GR_HIT_PERPENDICULAR)
        lines = {{*origin, glGetPickedPoint()}};
    else if (io_is_ortho_on() && isOwn && distanceToLine(point, {from, to}) <= 0.0001)
        lines = {{from, point}, {g1, g2}, {g2, g3}, {from, g4}};
    // Only the ortho case has more than one line, so a perpendicular is shown as GL_CURSOR_GUIDE
    // even while the guide is of the last leg.
    if (!lines.empty() && lengthOf(lines[0]) >= tooShort)
        glPlaceCursorSymbol(lines.size() > 1 && guide.kind == GL_GUIDE_LAST_LEG ? GL_CURSOR_LAST_LEG : GL_CURSOR_GUIDE, lines);
}

void drawPickedLine() {
    glPlaceCursorSymbol(GL_CURSOR_PICKED_LINE, {});
    Vector_c ends[2];
    if (!(glGetSnapSymbolId() & GR_HIT_LINE) || !glGetPickPointPair(ends) || Distance(ends[0], ends[1]) <= tooShort) return;
    const auto& [a, b] = ends;
    for (const int view : viewsOf(0)) {
        // The arrow head is built for each view from its camera direction, so that it opens across
        // the line of sight. With a line of 1000 its strokes go back 66 from the end b, one to
        // each side.
        const Vector_c head = (b - a) * 0.066, side = Cross(head, directionOf(view));
        glPlaceCursorSymbol(GL_CURSOR_PICKED_LINE, {{a, b}, {b, b - head - side}, {b, b - head + side}}, view);
    }
}

// Lengthens the line by 50 pixels as seen in the view under the mouse, whatever the zoom. An end
// at pixel (400, 300) with the start at (100, 300) leads to (450, 300); the model line under that
// pixel is then met with the given line. Where a conversion fails or the line is seen end on, the
// old end is kept.
Vector_c prolongedOnScreen(const Line_t& line) {  // its new end
    constexpr double pixels = 50;
    const GlWindowRow* window = glSelectWindowRow(glGetViewUnderMouse());
    Line_t shown = line;
    if (!window || !glModelPointToWindow(*window, shown[0]) || !glModelPointToWindow(*window, shown[1])) return line[1];
    const Vector_c way = seen(shown[1] - shown[0]), beyond = shown[1] + Normalised(way) * pixels;
    Vector_c on, direction;
    if (geometry::Length(way) < tooShort || !glWindowPointToModelLine(*window, beyond.x, beyond.y, on, direction)) return line[1];
    const auto met = meetingOf(line, {on, on + Normalised(direction) * 1000});
    // Taking the point by its parameter on the given line keeps the new end on that line, not
    // merely near it.
    return met ? pointAt(line, met->t) : line[1];
}

Vector_c dimensionOffset(const Line_t& line, int view) {
    // The offset stands at right angles to the line. It stays in the work plane when both ends lie
    // in it, and otherwise lies across the view direction, so that the dimension is not seen edge
    // on.
    geoTransformation_t plane;
    wrld_get_work_plane(plane);
    const bool isInPlane = std::abs(into(plane, line[0]).z) <= 0.0001 && std::abs(into(plane, line[1]).z) <= 0.0001;
    const double length = lengthOf(line);
    return Normalised(Cross(line[1] - line[0], isInPlane ? normalOf(plane) : directionOf(view))) * (length < 300 ? length / 3 : 300);
}

}  // namespace

void glPlaceCursorSymbol(glCursorSymbol_e kind, const glCursorLines_t& lines, int only) {
    for (const int view : viewsOf(only)) {
        const bool wasThere = glDeleteSymbolTemplate(lookOf(kind).object, kind, 0, view);
        if (!lines.empty()) place(kind, lines, view);
        // Redraws only where something went or came, so erasing what isn't there costs nothing.
        if (wasThere || !lines.empty()) glInvalidateWindow(view);
    }
}

void glAddLengthLabels(glCursorLabels_e id, std::span<const glLengthLabel_t> labels, int only) {
    constexpr int length = 10;
    const glColour_t colour = dglGetDimensionTextColour();
    for (const int view : viewsOf(only)) {
        // The removal must stand first in the condition: after a true left side || would skip it,
        // and the old texts would stay beside the new.
        if (glDeleteObjectFromWorlds(id, 0, id, view, GL_LAYER_VIEW_CONTAINERS) || !labels.empty()) glInvalidateWindow(view);
        const auto object = labels.empty() ? nullptr : glNewObject(id, 0, 0, id, 0, view, GL_LAYER_VIEW_CONTAINERS);
        if (!object) continue;
        // Texts are numbered from 1 within the object. Colour parts are divided by 10, so 10
        // becomes 1.0 and 5 becomes 0.5.
        for (int sub = 0; const glLengthLabel_t& label : labels)
            glAddTextObject(*object, ++sub, GL_LAYER_VIEW_CONTAINERS, untFormatUnitValue(length, label.length, 1), label.at, 0, 0, 10,
                            {colour.red / 10.f, colour.green / 10.f, colour.blue / 10.f, 1});
    }
}

void glRemoveCursorSymbols() {
    // Relies on the kinds being consecutive from GL_CURSOR_PATH to GL_CURSOR_LAST_LEG; a kind
    // outside that range would not be erased.
    for (int kind = GL_CURSOR_PATH; kind <= GL_CURSOR_LAST_LEG; ++kind) glPlaceCursorSymbol(glCursorSymbol_e(kind), {});
    for (const glCursorLabels_e labels : {GL_PICK_LABELS, GL_DISTANCE_LABEL}) glAddLengthLabels(labels, {}, 0);
}

void glDrawSnapGuides(const Vector_c& point) {
    drawDirectionGuide(point);
    if (IsSnapSymbolDisplayOn())
        dglDrawSnapSymbol(glGetSnapSymbolId(), glGetPickedPoint(), glGetSnappingReferencePoint(), glGetViewUnderMouse());
    drawPickedLine();
}

void glDrawExtensionLines(const Vector_c& point) {
    glCursorLines_t lines, marks;
    for (const ioExtensionLine_t& extension : io_get_extension_lines()) {
        Line_t shown = extension.shown;
        // Without an extension snap every line is skipped, and the two calls at the end then erase
        // what was drawn before.
        if (!(glGetSnapSymbolId() & GR_HIT_EXTENSION) || distanceToLine(point, extension.line) > 0.002 || lengthOf(shown) <= tooShort)
            continue;
        if (extension.kind != IO_PARALLEL) shown[1] = prolongedOnScreen(shown);
        lines.push_back(shown);
        if (!extension.IsPerpendicular()) continue;
        // The mark for the right angle takes a fifth of the prolonged line, at most 1000: 2000
        // gives 400, 8000 gives 1000. Its two strokes meet at the corner opposite shown[0].
        const double size = std::min(lengthOf(shown) / 5, 1000.0);
        const Vector_c u = Normalised(shown[1] - shown[0]) * size, v = Normalised(extension.pair - extension.line[0]) * size;
        marks.insert(marks.end(), {{shown[0] + u, shown[0] + u + v}, {shown[0] + u + v, shown[0] + v}});
    }
    glPlaceCursorSymbol(GL_CURSOR_EXTENSIONS, lines);
    glPlaceCursorSymbol(GL_CURSOR_RIGHT_ANGLES, marks);
}

void glDrawCreationDistance(int view, const Vector_c& point) {
    // Erases in all views, since the pointer may have come from another one.
    glAddLengthLabels(GL_DISTANCE_LABEL, {}, 0);
    const auto origin = glGetCursorOrigin();
    if (!origin || !glShowDimensionsWhileCreating() || Distance(*origin, point) <= tooShort) return;
    Line_t shown{*origin, point};
    // Clipping moves only the label. If 0 to 10000 is visible from 6000 on, the text still says
    // 10000 but stands at 8000, the middle of the visible part.
    glClipSegmentToViewById(view, shown[0], shown[1]);
    glAddLengthLabels(GL_DISTANCE_LABEL, std::array{glLengthLabel_t{Distance(*origin, point), pointAt(shown, 0.5)}}, view);
}

// Each pick is joined to the next by a help line if a helping pick is involved, and each path pick
// to the next path pick by a leg. For path A, help H, path B this gives help lines A-H and H-B and
// the leg A-B with its dimension. Answers whether there are two picks or more, even if nothing was
// long enough to draw.
bool glDrawPickSegments(int view) {
    constexpr int ofPath = 0, onlyHelps = 1;  // flags of picks
    std::vector<acmd_pick_t> picks(acmd_stack_pick_count());
    for (int i = 0; i < std::ssize(picks); ++i) {
        acmd_stack_get_pick(i, picks[i].point);
        picks[i].id = acmd_stack_get_pick_id(i);
    }

    glCursorLines_t path, help, dimensions;
    std::vector<glLengthLabel_t> labels;
    // Written with i + 1 because size() - 1 would wrap round when there are no picks.
    for (size_t i = 0; i + 1 < picks.size(); ++i) {
        const Line_t step{picks[i].point, picks[i + 1].point};
        if (lengthOf(step) > tooShort && (picks[i].id == onlyHelps || (picks[i].id == ofPath && picks[i + 1].id == onlyHelps))) {
            help.push_back(step);
            labels.push_back({lengthOf(step), pointAt(step, 0.5)});
        }
        const auto next = std::ranges::find(picks.begin() + i + 1, picks.end(), ofPath, &acmd_pick_t::id);
        if (picks[i].id != ofPath || next == picks.end() || Distance(picks[i].point, next->point) <= tooShort) continue;
        const Line_t leg{picks[i].point, next->point};
        const Vector_c offset = dimensionOffset(leg, view);
        // A pick with another flag right after the first breaks the path line but not the
        // dimension: flags 0, 2, 0 give a dimension alone.
        if (picks[i + 1].id == ofPath || picks[i + 1].id == onlyHelps) path.push_back(leg);
        dimensions.insert(dimensions.end(), {{leg[0], leg[0] + offset}, {leg[0] + offset, leg[1] + offset}, {leg[1] + offset, leg[1]}});
        labels.push_back({lengthOf(leg), pointAt(leg, 0.5) + offset});
    }
    // Only the lists are emptied; the calls below still run and so erase dimensions and texts
    // drawn before the option was switched off.
    if (!glShowDimensionsWhileCreating()) {
        dimensions.clear();
        labels.clear();
    }
    glPlaceCursorSymbol(GL_CURSOR_HELP_PATH, help, view);
    glPlaceCursorSymbol(GL_CURSOR_PATH, path, view);
    glPlaceCursorSymbol(GL_CURSOR_DIMENSIONS, dimensions, view);
    glAddLengthLabels(GL_PICK_LABELS, labels, view);
    return picks.size() > 1;
}
