/*
 * Collects the lines and triangles of reference objects in a square around the pointer. The kit's
 * picker reports to a listener, first the box of an object and then its primitives, and the
 * listener passes them to a PrimitiveStore. Once the run is over, Gather takes from the store what
 * is left, attaches it to the objects and sorts these by depth.
 */
#include "view/mouse3d/clipped_lines.h"

#include <algorithm>

#include "corpa/records/types.h"
#include "view/mouse3d/pick_regions.h"
#include "view/mouse3d/primitive_store.h"
#include "view/mouse3d/scene_hits.h"
#include "view/scene/scene_tables.h"

namespace {

constexpr int mostPrimitives = 10000;

class FetchClippedLinesContext : public glPickListener_i {
public:
    FetchClippedLinesContext(const GlWindowRow& window, const glCamera_t& camera) : window(window), camera(camera), store(camera) {}

    int OnBox(const DxHit_s& hit, const Vector_c& origin, const Vector_c& size) override {
        // The limit is tested only when a new object begins, so the object that exceeds it is
        // still taken in full.
        const auto found = primitives <= mostPrimitives ? glFindSceneObjectRow(window, hit) : std::nullopt;
        if (!found || found->record.type != SEL_REFERENCE) return 1;
        // OnLine and OnTriangle add to this number, so it has to be set before they come. It is
        // also the index into objects, which is why both must grow together.
        current = store.AddObject(found->faceOpacity < 0.95f, found->isTwoSided);
        glClippedObject_t& object = objects.emplace_back();
        object.id = found->record.id;
        object.sub = found->record.sub;
        object.box = {origin, origin + size};
        return 0;
    }

    int OnLine(const DxHit_s&, const Vector_c (&inside)[2], const Vector_c (&whole)[2]) override {
        ++primitives;
        store.AddLine(current, std::to_array(inside), std::to_array(whole));
        return 0;
    }

    int OnTriangle(const DxHit_s&, const Vector_c (&corners)[3]) override {
        ++primitives;
        store.AddTriangle(current, std::to_array(corners));
        return 0;
    }

    // Moves the objects out, so the context is spent afterwards.
    std::vector<glClippedObject_t> Gather() && {
        // Depth is measured along the viewing direction, and the nearest point counts. For lines
        // that is the visible part, though the whole line is handed out.
        const auto lower = [&](double& depth, const auto& points) {
            for (const Vector_c& point : points) depth = std::min(depth, geometry::Dot(camera.direction, point - camera.eye));
        };
        for (const auto& [number, visible, whole] : store.Lines()) {
            lower(objects[number].lineDepth, visible);
            objects[number].lines.push_back(whole);
        }
        for (const auto& [number, corners] : store.Triangles()) {
            lower(objects[number].triangleDepth, corners);
            objects[number].triangles.push_back(corners);
        }
        // Only now may objects be removed, since the loops above find them by their index.
        std::erase_if(objects, [](const glClippedObject_t& object) { return object.lines.empty() && object.triangles.empty(); });
        // An object without lines keeps a line depth of 1e40 and so comes last, where the
        // triangles decide the order.
        std::ranges::stable_sort(objects, {},
                                 [](const glClippedObject_t& object) { return std::pair(object.lineDepth, object.triangleDepth); });
        return std::move(objects);
    }

private:
    const GlWindowRow& window;
    const glCamera_t camera;
    PrimitiveStore store;
    std::vector<glClippedObject_t> objects;  // by their numbers in the store
    int current = 0, primitives = 0;
};

}  // namespace

std::vector<glClippedObject_t> glFetchClippedLines(const GlWindowRow& window, double halfSize) {
    const auto pointer = glInteractorGetState(window);
    const auto camera = glGetCamera(window);
    if (!pointer || pointer->GlWindow != window.GlWindow || !camera) return {};
    // Half a pixel leads to the middle of the pointer's pixel. A pointer at 100 with a half size
    // of 4.6, rounded to 5, gives 95.5 to 105.5; a negative size counts as 0.
    const double x = pointer->x + 0.5, y = pointer->y + 0.5, half = std::max(std::round(halfSize), 0.0);
    const glPickRegion_t region = glBuildAreaPickRegion(window, x - half, y - half, x + half, y + half);
    FetchClippedLinesContext context(window, *camera);
    if (!region.empty())
        glGetKitPicker().Run(window, region, glKitPicker_c::Boxes | glKitPicker_c::Lines | glKitPicker_c::Triangles, context);
    return std::move(context).Gather();
}
