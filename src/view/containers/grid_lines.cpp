/*
 * Draws sets of dashed lines with a text at either end, and slides those texts along their lines
 * so that they stay inside the window. A set holds its lines as plain data and, for a scene
 * context it is attached to, a view with its own layers, materials, font and kit objects. Adding,
 * deleting or restating a line changes the data and then the views, so the two must keep the same
 * line ids. Texts start at the ends of their lines and move only in glGridUpdateLabels, which
 * works from the camera as it is at that moment. Sets live in one global map, and ids count up
 * from 1, leaving 0 for none.
 */
#include "view/containers/grid_lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"
#include "view/containers/bitmap_fonts.h"
#include "view/kit/dzx_cameras.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_objects.h"
#include "view/kit/dzx_scenes.h"
#include "view/kit/dzx_symbols.h"
#include "view/kit/dzx_windows.h"

using geometry::Cross, geometry::Dot;

namespace {

struct Line_s {
    // The order counts: dashes start at ends[0], and a label's index here is its index in
    // ShownLine_s too.
    std::array<glGridEnd_t, 2> ends;
    int state = 0;
};

struct Label_s {
    int text = 0;
    // Text extents count y upwards and window pixels count it downwards, so top comes from the
    // box's y1 and bottom from its y0.
    int left = 0, right = 0, top = 0, bottom = 0;  // the pixels that its point keeps from the sides of the window
};

struct ShownLine_s {
    // 0 for a line without dashes, as when both ends are the same point; its labels exist all the
    // same.
    int object = 0;
    std::array<Label_s, 2> labels;
};

struct View_s {  // a set in one scene context
    // An id of 0 means not made yet, which lets release clear up a view that was only partly
    // built.
    int kit = 0;
    int lineLayer = 0, labelLayer = 0, index = 0, style = 0, font = 0;
    std::array<int, 3> materials{};  // by state
    std::map<int, ShownLine_s> lines{};
};

struct Grid_s {
    int kit, characterSet;
    // Each key here is also a key in the lines of every view. The at() and mapped() calls further
    // down rely on it.
    std::map<int, Line_s> lines{};
    std::map<std::pair<int, int>, View_s> views{};  // by scene and scene context
};

std::map<int, Grid_s> grids;
// Line ids run on across the sets, so no two lines share one, even in different sets.
int lastGrid = 0, lastLine = 0;

template <class Map_t>
Map_t::mapped_type* find(Map_t& map, const typename Map_t::key_type& key) {
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

View_s* findView(int grid, int scene, int context) { return grids.contains(grid) ? find(grids.at(grid).views, {scene, context}) : nullptr; }
Line_s* findLine(int grid, int line) { return grids.contains(grid) ? find(grids.at(grid).lines, line) : nullptr; }
bool isState(int state) { return state >= 0 && state <= 2; }

// ---- Lines and labels in the kit

std::vector<float> dashesAlong(const Vector_c& way) {  // pairs of points
    constexpr double dash = 0.2, dot = 0.05, gap = 0.13;
    constexpr size_t mostDashes = 32768;  // 8 km; the rest is one stroke
    const double length = geometry::Length(way);
    std::vector<float> points;
    double from = 0;
    // Even strokes are dashes and odd ones dots, and the last is cut at the end. A line of 0.6
    // gives 0 to 0.2, 0.33 to 0.38 and 0.51 to 0.6. Length 0 gives no points, so there is no
    // division by it.
    for (size_t count = 0; from < length; ++count) {
        const double to = count == mostDashes ? length : std::min(from + (count % 2 ? dot : dash), length);
        for (const Vector_c& p : {way * (from / length), way * (to / length)})
            points.insert(points.end(), {float(p.x), float(p.y), float(p.z)});
        from = to + gap;
    }
    return points;
}

int createDashes(const View_s& view, const Line_s& line) {
    const std::vector<float> points = dashesAlong(line.ends[1].point - line.ends[0].point);
    std::vector<int> pairs(points.size() / 3);
    std::iota(pairs.begin(), pairs.end(), 0);
    DxMesh_s mesh;
    mesh.points = points;
    mesh.lines = pairs;
    // Points are floats measured from the first end, and the origin carries the large coordinates,
    // so lines far from zero keep their precision.
    mesh.origin = line.ends[0].point;

    int object = 0;
    if (points.empty() || dzx_layercreateobject(view.kit, view.lineLayer, &object)) return 0;
    dzx_layerobjectsetmaterial(view.kit, view.lineLayer, object, view.materials[line.state]);
    dzx_layercreatecompiledobject(view.kit, view.lineLayer, object, mesh);
    dzx_layerindexattachobject(view.kit, view.lineLayer, view.index, object);
    return object;
}

Label_s createLabel(const View_s& view, const glGridEnd_t& end) {
    const int text = glTextCreate(view.font, end.label, end.point, 0, 0);
    // The text is first made without an offset, because its size must be known before it can be
    // centred on dx and dy. With dx 4 and a box up to x1 = 30, the offset becomes 4 - 15 = -11.
    // The second measurement then gives the margins around the shifted box.
    glTextExtents_t box;
    if (glTextGetExtents(text, box)) return {};
    glTextSetOffset(text, std::floor(end.dx - box.x1 / 2), std::floor(end.dy - box.y1 / 2));  // whole pixels keep the letters sharp
    glTextGetExtents(text, box);
    return {text, 6 - int(box.x0), int(box.x1) + 4, int(box.y1) + 2, 2 - int(box.y0)};
}

// Overwrites the record of this id, so objects already shown for it must go through erase first,
// or their ids are lost.
void show(View_s& view, int id, const Line_s& line) {
    view.lines[id] = {createDashes(view, line), {createLabel(view, line.ends[0]), createLabel(view, line.ends[1])}};
}

// Removes only the kit objects. The entry in view.lines stays, and the caller drops or overwrites
// it.
void erase(const View_s& view, const ShownLine_s& line) {
    for (const Label_s& label : line.labels) glTextDelete(label.text);
    if (!line.object) return;
    dzx_layerindexdetachobject(view.kit, view.lineLayer, view.index, line.object);
    dzx_layerdeleteobject(view.kit, view.lineLayer, line.object);
}

// Lines refer to the material of their state, so changing it here restyles those in that state
// without touching their objects.
void setLook(const View_s& view, int state, int width, dzxColour_s colour) {
    dzx_layermaterialsetcolourb(view.kit, view.lineLayer, view.style, view.materials[state], 0, colour);
    dzx_layermaterialsetmode(view.kit, view.lineLayer, view.style, view.materials[state], 0, width);
}

// Stops at the first failure and leaves the ids made so far in the view, for the caller to hand to
// release.
bool createLayers(View_s& view) {
    const int kit = view.kit;
    if (dzx_createmodelobjectlayer(kit, &view.lineLayer) || dzx_layercreateindex(kit, view.lineLayer, &view.index) ||
        dzx_createsymbollibrarylayer(kit, &view.labelLayer) || dzx_layercreatestyle(kit, view.lineLayer, &view.style))
        return false;
    dzx_symbollibrarysetscale(kit, view.labelLayer, 10);
    for (int state = 0; isState(state); ++state) {
        if (dzx_layercreatematerial(kit, view.lineLayer, &view.materials[state])) return false;
        setLook(view, state, state ? 2 : 1, state == 2 ? dzxColour_s{1, 1, 1, 1} : dzxColour_s{0.5f, 0.5f, 0.5f, 1});
        for (const auto set : {dzx_layermaterialsetswitcha, dzx_layermaterialsetswitchf, dzx_layermaterialsetswitchg})
            set(kit, view.lineLayer, view.style, view.materials[state], 0, false);
    }
    return true;
}

// Goes from the inside out: lines and texts, then the font, style and index, and last the layers
// that held them. The view's entry in its set is left to the caller, and the view must not be used
// again.
void release(const View_s& view, int scene) {  // whatever it has got so far
    for (const auto& [id, line] : view.lines) erase(view, line);
    glTextDeleteFont(view.font);
    if (view.style) dzx_layerdeletestyle(view.kit, view.lineLayer, view.style);
    if (view.index) dzx_layerdeleteindex(view.kit, view.lineLayer, view.index);
    for (const int layer : {view.lineLayer, view.labelLayer})
        if (layer) {
            dzg_scenedetachlayer(view.kit, scene, layer);
            dzx_deletelayer(view.kit, layer);
        }
}

void hide(const View_s& view, int scene, int context) {
    for (const int layer : {view.lineLayer, view.labelLayer}) dzx_scenecontextsetlayervisibility(view.kit, scene, context, layer, false);
}

// ---- Keeping labels in sight

bool clip(dzxSegment_s& segment, std::span<const DxPlane_s> planes, bool& isClipped) {  // false: nothing is left
    // Inside is where the plane's value is positive. Each plane cuts what the ones before it left,
    // hence the new way and slope every time.
    for (const DxPlane_s& plane : planes) {
        const Vector_c normal{plane.a, plane.b, plane.c}, way = segment.end - segment.start;
        const double start = Dot(normal, segment.start) + plane.d, slope = Dot(normal, way);
        const bool isStartIn = start > 1e-10, isEndIn = start + slope > 1e-10;
        if (!isStartIn && !isEndIn) return false;
        // Here one end is in and one out, and the crossing replaces the outer one. Values of -2 at
        // the start and 6 at the end give a slope of 8, so the start moves a quarter of the way
        // along. A very small slope is skipped, as dividing by it would throw the point far off.
        if (isStartIn == isEndIn || std::abs(slope) <= 1e-5) continue;
        (isStartIn ? segment.end : segment.start) = segment.start - way * (start / slope);
        isClipped = true;
    }
    return true;
}

// The sides are planes through the edges of the picture with their normals pointing inwards, as
// clip expects. Left to bottom are window pixels and can lie outside the window.
struct Sight_s {  // what a window shows, or a picture of other proportions that is made from it
    int kit, window;
    double left = 0, top = 0, right = 0, bottom = 0;
    std::array<DxPlane_s, 4> sides{};

    struct Ray_s {
        Vector_c origin, direction;
    };
    Ray_s RayAt(double x, double y) const {
        Ray_s ray;
        dzx_camerascreentoworld(kit, window, 0, x, y, &ray.origin, &ray.direction);
        return ray;
    }
};

std::optional<Sight_s> sightOf(int kit, int window, int pictureWidth, int pictureHeight) {
    int width = 0, height = 0;
    if (dzx_cameragetpixelsize(kit, window, 0, &width, &height) || width < 1 || height < 1) return std::nullopt;
    Sight_s sight{kit, window};
    // Without a picture size the whole window counts. A window of 800 x 1000 with a picture of
    // aspect 0.5 keeps 500 columns: left is 150 and right 650. At 400 x 1000 left is -50, as the
    // picture then shows more than the window. If one is upright and the other wide, nothing is
    // cut.
    if (pictureWidth > 0 && pictureHeight > 0) {
        const double aspect = double(pictureWidth) / pictureHeight;
        if (width <= height && aspect < 1) sight.left = std::trunc((width - height * aspect) / 2);
        if (width > height && aspect > 1) sight.top = std::trunc((height - width / aspect) / 2);
    }
    sight.right = width - sight.left;
    sight.bottom = height - sight.top;

    const Sight_s::Ray_s middle = sight.RayAt(width / 2.0, height / 2.0),
                         corners[] = {sight.RayAt(sight.left, sight.top), sight.RayAt(sight.right, sight.top),
                                      sight.RayAt(sight.right, sight.bottom), sight.RayAt(sight.left, sight.bottom)};
    // Neighbouring corners span a side, so the corners must stay in order round the picture. With
    // parallel rays the directions alone would give a null cross product; the step between the
    // origins prevents that.
    for (int i = 0; i < 4; ++i) {
        const Sight_s::Ray_s &a = corners[i], &b = corners[(i + 1) % 4];
        Vector_c normal = geometry::Normalised(Cross(a.direction, b.origin - a.origin + b.direction));  // with parallel rays, too
        // The ray through the middle of the window settles which way is inwards, whatever the
        // handedness of the camera.
        if (Dot(normal, middle.origin - a.origin + middle.direction) < 0) normal = -normal;
        sight.sides[i] = {normal.x, normal.y, normal.z, -Dot(normal, a.origin)};
    }
    return sight;
}

// The segment must begin at the label's own end. After clipping, its start is the visible point
// nearest to that end, and the label goes there. A line wholly out of sight sends its label to the
// far end, which is noted before clip can change it.
void place(const Label_s& label, dzxSegment_s fromItsEnd, const Sight_s& sight) {
    const Vector_c farEnd = fromItsEnd.end;
    bool isClipped = false;
    double x = 0, y = 0, depth = 0;
    if (!clip(fromItsEnd, sight.sides, isClipped) || dzx_cameraworldtoscreen(sight.kit, sight.window, 0, fromItsEnd.start, &x, &y, &depth))
        return void(glTextMove(label.text, farEnd));
    // Keeps the whole text in the picture: with a right side at 800 and a margin of 19, x stops at
    // 781. If the text is wider than the picture, the right margin wins, and likewise the bottom
    // one.
    x = std::min(std::max(x, sight.left + label.left), sight.right - label.right);
    y = std::min(std::max(y, sight.top + label.top), sight.bottom - label.bottom);
    const auto [origin, direction] = sight.RayAt(std::floor(x + 0.5), std::floor(y + 0.5));
    // Goes back from the pixel to the depth of the point on the line, so the label shifts across
    // the view but not towards the viewer. The dot product is a distance along the ray only if the
    // direction has length 1.
    glTextMove(label.text, origin + direction * Dot(fromItsEnd.start - origin, direction));
}

// Every character is an instance of its own, so a hit on any letter counts as the label.
bool hasInstance(const Label_s& label, int instance) {
    for (int i = glTextCountCharacters(label.text); i-- > 0;)
        if (glTextGetInstance(label.text, i) == instance) return true;
    return false;
}

}  // namespace

// ---- Sets

int glGridCreate(int glWorld, int characterSet) { return grids.emplace(++lastGrid, Grid_s{glWorld, characterSet}).first->first; }

// The set leaves the map before its views are released, but the node keeps them alive until the
// end.
int glGridDelete(int grid) {
    const auto gone = grids.extract(grid);
    if (!gone) return 1;
    for (const auto& [where, view] : gone.mapped().views) release(view, where.first);
    return 0;
}

int glGridAttach(int grid, int scene, int sceneContext) {
    Grid_s* set = find(grids, grid);
    if (!set) return 2;
    if (findView(grid, scene, sceneContext)) return 1;
    // Built as a local and put into the set only when complete, so a failed attempt leaves the set
    // unchanged.
    View_s view{set->kit};
    if (!createLayers(view) || dzg_sceneattachlayer(view.kit, scene, view.lineLayer) ||
        dzg_sceneattachlayer(view.kit, scene, view.labelLayer) ||
        dzx_scenecontextsetlayerstyle(view.kit, scene, sceneContext, view.lineLayer, view.style)) {
        release(view, scene);
        return 1;
    }
    // Layers are attached to a whole scene, so two contexts of it would show each other's copies.
    // Each view is therefore hidden in the other's context.
    for (const auto& [where, other] : set->views)
        if (where.first == scene) {
            hide(other, scene, sceneContext);
            hide(view, scene, where.second);
        }

    view.font = glTextCreateFont(view.kit, view.labelLayer, 9, {0, 1, 0, 1}, {0, 1, 0, 0}, "", set->characterSet);
    for (const auto& [id, line] : set->lines) show(view, id, line);
    set->views[{scene, sceneContext}] = std::move(view);
    return 0;
}

int glGridDetach(int grid, int scene, int sceneContext) {
    const View_s* view = findView(grid, scene, sceneContext);
    if (!view) return 1;
    // Release comes first, as view points into the map entry that is erased next.
    release(*view, scene);
    grids.at(grid).views.erase({scene, sceneContext});
    return 0;
}

int glGridSetFont(int grid, int scene, int sceneContext, const std::string& face, int size, dzxColour_s text, dzxColour_s background) {
    View_s* view = findView(grid, scene, sceneContext);
    // The new font is made before anything is removed, so a failure costs nothing. Texts of the
    // old font go before the font itself, and show then overwrites the old records. Labels are
    // back at their line ends until the next glGridUpdateLabels.
    const int font = view ? glTextCreateFont(view->kit, view->labelLayer, size, text, background, face, grids.at(grid).characterSet) : 0;
    if (!font) return 1;  // the old one stays
    for (const auto& [id, line] : view->lines) erase(*view, line);
    glTextDeleteFont(std::exchange(view->font, font));
    for (const auto& [id, line] : grids.at(grid).lines) show(*view, id, line);
    return 0;
}

int glGridSetLineColour(int grid, int scene, int sceneContext, int state, int width, dzxColour_s colour) {
    const View_s* view = findView(grid, scene, sceneContext);
    if (!view || !isState(state)) return 1;
    setLook(*view, state, width, colour);
    return 0;
}

// ---- Lines

int glGridAddLabel(int grid, const glGridEnd_t& start, const glGridEnd_t& end) {
    Grid_s* set = find(grids, grid);
    // A length that is infinite or not a number is refused, since the dashes are worked out by
    // dividing by it. Equal ends are accepted and give labels without a line.
    if (!set || !std::isfinite(geometry::Distance(start.point, end.point))) return 0;
    const Line_s& line = set->lines[++lastLine] = {{start, end}};
    for (auto& [where, view] : set->views) show(view, lastLine, line);
    return lastLine;
}

int glGridDeleteLabel(int grid, int line) {
    if (!findLine(grid, line)) return 1;
    // The record is taken out of each view as its objects are erased, so views and set lose the id
    // together.
    for (auto& [where, view] : grids.at(grid).views) erase(view, view.lines.extract(line).mapped());
    grids.at(grid).lines.erase(line);
    return 0;
}

int glGridSetLabelState(int grid, int line, int state) {
    Line_s* found = findLine(grid, line);
    if (!found) return 1;
    // A state out of range changes nothing and still returns 0. The check also guards the index
    // into the materials.
    if (!isState(state)) return 0;
    found->state = state;
    for (const auto& [where, view] : grids.at(grid).views)
        if (const int object = view.lines.at(line).object)
            dzx_layerobjectsetmaterial(view.kit, view.lineLayer, object, view.materials[state]);
    return 0;
}

// To be called again whenever the camera or the window size has changed. Width and height are
// those of a picture to be made from the window; 0 stands for the window itself.
int glGridUpdateLabels(int glWorld, int glWindow, int width, int height) {
    int scene = 0, context = 0;
    const auto sight = sightOf(glWorld, glWindow, width, height);
    if (!sight || dzx_windowgetscene(glWorld, glWindow, &scene, &context)) return 1;
    for (auto& [id, grid] : grids) {
        const View_s* view = grid.kit == glWorld ? find(grid.views, {scene, context}) : nullptr;
        if (!view) continue;
        for (const auto& [line, shown] : view->lines) {
            const auto& ends = grid.lines.at(line).ends;
            // A label slides from its own end towards the other one, so the second label gets the
            // segment reversed. Ends that are not shown are passed over.
            for (const int i : {0, 1})
                if (ends[i].isShown) place(shown.labels[i], {ends[i].point, ends[1 - i].point}, *sight);
        }
    }
    return 0;
}

// ---- Picking

int glGridFindPicked(int glWorld, int layer, int picked, int& grid, int& line) {
    for (const auto& [gridId, set] : grids)
        for (const auto& [where, view] : set.views) {
            // A picked id of 0 must be refused, since lines without dashes have object 0 and would
            // match it.
            if (set.kit != glWorld || !picked || (layer != view.lineLayer && layer != view.labelLayer)) continue;
            for (const auto& [lineId, shown] : view.lines)
                if (layer == view.lineLayer ? shown.object == picked
                                            : hasInstance(shown.labels[0], picked) || hasInstance(shown.labels[1], picked)) {
                    grid = gridId;
                    line = lineId;
                    return 0;
                }
        }
    return 3;
}
