/*
 * Answers questions about load groups straight from the stored records, and builds simple meshes
 * in global coordinates to preview a shape. A load holds the id of its group, so the way from
 * group to loads runs backwards through the referrers.
 */
#include "corpa/objects/extras.h"

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/records/load.h"
#include "geometry/current_system.h"

namespace model {

using namespace objects;

int ObjectExtras_i::GetLoadGroup(int load) {
    const db_load_s* one = read<db_load_s>(load);
    return one ? one->loadGroup : 0;
}

Ids_t ObjectExtras_i::GetLoadsOfGroup(int group) {
    Ids_t loads = find(group) ? db().Referrers(group) : Ids_t();
    // Other records may refer to the group too. GetLoadGroup gives 0 for what is no load, which
    // never equals an existing group, so these drop out as well.
    std::erase_if(loads, [&](int id) { return GetLoadGroup(id) != group; });
    return loads;
}

int ObjectExtras_i::FindLoadGroup(const std::string& name) {
    for (const int id : db().Ids(DB_LOADGROUP))
        if (read<db_loadgroup_s>(id)->name == name) return id;
    return 0;
}

int ObjectExtras_i::GetWindLoadGroup(int type, int direction) {
    for (const int id : db().Ids(DB_LOADGROUP))
        if (const db_loadgroup_s* group = read<db_loadgroup_s>(id); group->kind == type && group->direction == direction) return id;
    return 0;
}

std::vector<geometry::PolymeshData_s> ObjectExtras_i::PreviewShape(int, const std::vector<Vector_c>& points, const Vector_c& direction) {
    // A line swept along the direction, to both sides; without a direction the polygon itself. Global, as meshes are.
    geometry::PolymeshData_s mesh;
    const Vector_c by = geometry::DirectionToGlobal(direction);
    // A direction shorter than the tolerance counts as none. A polygon then needs three points, a
    // swept line below only two; with fewer the result is empty.
    if (geometry::Length(by) < objects::PointTolerance) {
        if (points.size() < 3) return {};
        std::vector<int> loop;
        for (const Vector_c& p : points) {
            loop.push_back(int(mesh.vertices.size()));
            mesh.vertices.push_back(geometry::ToGlobal(p));
        }
        mesh.faces = {{loop}};
        return {mesh};
    }
    if (points.size() < 2) return {};
    // Point i gives vertex 2i on the negative side and 2i + 1 on the positive one; the faces below
    // rely on this order. A direction of length 100 makes a strip 200 wide.
    for (const Vector_c& p : points)
        for (const double side : {-1.0, 1.0}) mesh.vertices.push_back(geometry::ToGlobal(p) + by * side);
    // Each quad runs around its rim: for i = 1 it is 2, 4, 5, 3. Three points give six vertices
    // and two faces.
    for (int i = 0; i + 1 < int(points.size()); ++i) mesh.faces.push_back({{2 * i, 2 * i + 2, 2 * i + 3, 2 * i + 1}});
    return {mesh};
}

geometry::PolymeshData_s ObjectExtras_i::FinalShape(int, const geometry::PolymeshData_s& mesh) { return mesh; }

}  // namespace model
