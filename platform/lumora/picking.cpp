/*
 * Answers a pick: finds the objects of a scene that touch a volume bounded by planes and reports
 * their boxes, lines and triangles to the callbacks of a picking renderer. DrawScene adds the clip
 * planes of the scene context to the pick planes and asks each layer for candidates; pickObject
 * then tests the primitives and calls back. Callbacks are foreign code, so DrawScene works on
 * copies and looks its handles up again for each object.
 */
#include <cmath>

#include "lumora/kit.h"

namespace lumora {

namespace {

struct Points_s {  // doubles in a row, as the callbacks take them
    // A line sets two rows and leaves the third unset, as its callback takes two points; a
    // triangle sets all three.
    double v[3][3];
    void Set(int i, DxPoint_s p) {
        v[i][0] = p.x;
        v[i][1] = p.y;
        v[i][2] = p.z;
    }
};

// Whether all that the clip planes leave of the object lies in the pick volume. The box of a slanted one reaches further than itself.
bool isWhollyInside(const Item_s& item, const Volume_s& picked, const Volume_s& shown) {
    // The volume is convex, so nothing in a box that it encloses can stick out, and the primitives
    // need no look.
    if (picked.Encloses(item.box)) return true;
    const Geometry_s& g = item.geometry;
    const auto isPicked = [&](DxPoint_s p) { return picked.Holds(p); };
    // Clip shortens the line to what the clip planes leave. A line cut away entirely does not
    // count against the object.
    for (const Line_s& line : g.shape->lines)
        if (DxPoint_s a = item.place(g.Point(line.a)), b = item.place(g.Point(line.b)); shown.Clip(a, b) && !(isPicked(a) && isPicked(b)))
            return false;
    for (size_t i = 0; i < g.shape->triangles.size(); i += 3) {
        const DxPoint_s corners[]{item.place(g.Corner(i)), item.place(g.Corner(i + 1)), item.place(g.Corner(i + 2))};
        // The uncut corners are tried first; the cut is made just when one of them lies outside.
        if (!std::ranges::all_of(corners, isPicked) && !std::ranges::all_of(shown.Cut(corners), isPicked)) return false;
    }
    return true;
}

// The primitives of one object. The geometry is held, for a callback may delete the object.
void pickObject(const Renderer_c::Picker_s& picker, const Volume_s& volume, const Item_s& item, const DxHit_s& hit) {
    const Geometry_s& g = item.geometry;
    const bool inside = volume.Encloses(item.box);
    if (picker.box) {
        const double origin[]{item.box.min.x, item.box.min.y, item.box.min.z};
        const DxPoint_s size = item.box.max - item.box.min;
        const double extent[]{size.x, size.y, size.z};
        // The box is reported before any primitive is tested, so it may come for an object whose
        // primitives all miss the volume.
        if (picker.box(hit, picker.user, origin, 0, extent) != 0) return;
    }
    bool touched = false;
    for (const Line_s& line : g.shape->lines) {
        const DxPoint_s a = item.place(g.Point(line.a)), b = item.place(g.Point(line.b));
        DxPoint_s from = a, to = b;
        if (!inside && !volume.Clip(from, to)) continue;
        touched = true;
        Points_s whole, clipped;
        whole.Set(0, a);
        whole.Set(1, b);
        clipped.Set(0, from);
        clipped.Set(1, to);
        if (picker.segment) picker.segment(hit, picker.user, whole.v[0], whole.v[1], 0);
        if (picker.line) picker.line(hit, picker.user, clipped.v, whole.v);
    }
    for (size_t i = 0; i < g.shape->triangles.size(); i += 3) {
        // Without a triangle callback, triangles serve just to learn whether the object is
        // touched, and the first hit settles that.
        if (touched && !picker.triangle) break;
        const DxPoint_s corners[]{item.place(g.Corner(i)), item.place(g.Corner(i + 1)), item.place(g.Corner(i + 2))};
        if (!inside && !volume.Touches(corners)) continue;
        touched = true;
        if (!picker.triangle) continue;
        Points_s points;
        int visible[3];
        for (int k = 0; k < 3; ++k) {
            points.Set(k, corners[k]);
            visible[k] = g.shape->VisibleEdges()[i + k];
        }
        picker.triangle(hit, picker.user, points.v, visible);
    }
    if (touched && picker.object) picker.object(hit, picker.user);
}

}  // namespace

int Context_s::DrawScene(int sceneHandle, int contextHandle, int device, int renderer, int planeCount, const DxPlane_s planes[32]) {
    const Renderer_c* r = Renderer(device, renderer);
    if (!r || !r->picks || !SceneContext(sceneHandle, contextHandle) || planeCount < 0 || planeCount > 32) return 1;
    const Volume_s picked{{planes, planes + planeCount}};
    // A NaN or an infinity in one coefficient makes the sum non-finite, so one test covers all
    // four.
    for (const DxPlane_s& q : picked.planes)
        if (!std::isfinite(q.a + q.b + q.c + q.d)) return 10;
    Announce(sceneHandle, contextHandle, picked, {});
    r = Renderer(device, renderer);
    if (!r || !SceneContext(sceneHandle, contextHandle)) return 1;
    const Renderer_c::Picker_s picker = r->picker;  // callbacks may delete whatever they like: all is looked up again
    const std::vector<int> layersOfScene = scenes.Get(sceneHandle)->layers;
    const Volume_s shown{SceneContext(sceneHandle, contextHandle)->clipPlanes};
    Volume_s volume = picked;
    // The intersection of two convex volumes is bounded by the planes of both together.
    volume.planes.insert(volume.planes.end(), shown.planes.begin(), shown.planes.end());
    const Pixels_s pixels = PixelsOf(sceneHandle, contextHandle);

    for (const int layerHandle : layersOfScene) {
        const Layer_c* first = layers.Get(layerHandle);
        for (const int object : first ? first->Find(volume, pixels) : std::vector<int>()) {
            Layer_c* layer = layers.Get(layerHandle);
            SceneContext_c* sceneContext = SceneContext(sceneHandle, contextHandle);
            if (!layer || !sceneContext) return 0;
            const int index = sceneContext->VisibleIndex(*layer, object);
            // Index 0 means not visible in this scene context: the empty item has no geometry and
            // is passed over.
            const Item_s item = index ? layer->Get(object, pixels) : Item_s{};
            if (item.geometry && volume.Touches(item.box))
                pickObject(picker, volume, item, {handle, sceneHandle, layerHandle, index, object, isWhollyInside(item, picked, shown)});
        }
    }
    return 0;
}

}  // namespace lumora
