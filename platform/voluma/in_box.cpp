#include "voluma/in_box.h"

#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "voluma/mesh.h"

namespace solids {

Solid_t InBox(const Solid_t& solid, const geoTransformation_t& system, const geometry::Extrema_c& box, bool* isTooHard) {
    if (isTooHard) *isTooHard = false;
    if (!solid) return nullptr;
    const Vector_c origin = (solid->box.min + solid->box.max) / 2;  // near the body, so that far-away ones are as precise
    const Vector_c low = geometry::TransformPoint(system.toGlobal, box.min) - origin,
                   high = geometry::TransformPoint(system.toGlobal, box.max) - origin;
    Mesh_s mesh = MeshOf(*solid, origin);
    bool isWhole = true;
    for (const Vector_c& axis : {Vector_c{0, 0, 1}, {1, 0, 0}, {0, 1, 0}}) {
        const Vector_c up = geometry::TransformDirection(system.toGlobal, axis);
        for (const auto& [outward, corner] : {std::pair(up, high), {up * -1, low}}) {
            const Clip_e clip = ClipByPlane(mesh, outward, geometry::Dot(outward, corner), "");
            if (isTooHard) *isTooHard = clip == ClipFailed;
            if (clip == ClipAll || clip == ClipFailed) return nullptr;
            isWhole &= clip == ClipNothing;
        }
    }
    return isWhole ? solid : SolidOf(std::move(mesh), origin, solid->object, solid->flags, nullptr);
}

}  // namespace solids
