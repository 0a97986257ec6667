/*
 * Packs the mesh of one object into the bytes of a ForeignObjectSolid, its points already moved to
 * where the object stands.
 */
#include "intakor/foreign_object.h"

#include "geometry/vector_math.h"

namespace Intakor {

ForeignObjectSolid SolidOf(const ReferenceFile& file, int id) {
    ForeignObjectSolid solid;
    const int index = file.GetObject(id).mesh;
    // The negative index of an object without a mesh must not reach GetMesh. Lines alone give no
    // bytes either.
    if (index < 0 || file.GetMesh(index).triangles.empty()) return solid;
    const Mesh_s& mesh = file.GetMesh(index);
    const geoMatrix4x3_t& place = file.GetPlacement(id);
    const auto add = [&](auto value) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(&value);
        solid.bytes.insert(solid.bytes.end(), bytes, bytes + sizeof value);
    };
    solid.type = mesh.closed ? 2 : 3;
    add(static_cast<uint32_t>(mesh.points.size() / 3));
    add(static_cast<uint32_t>(mesh.triangles.size() / 3));
    for (size_t i = 0; i + 2 < mesh.points.size(); i += 3) {
        // The stored floats are relative to the mesh's origin, which has to be added before the
        // placement applies.
        const Vector_c p = geometry::TransformPoint(place, mesh.origin + Vector_c{mesh.points[i], mesh.points[i + 1], mesh.points[i + 2]});
        add(p.x);
        add(p.y);
        add(p.z);
    }
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
        add(uint32_t(0));
        add(uint32_t(3));
        for (int corner = 0; corner < 3; ++corner) add(mesh.triangles[i + corner]);
    }
    return solid;
}

}  // namespace Intakor
