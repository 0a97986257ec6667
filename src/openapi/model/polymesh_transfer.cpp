/*
 * Turns the integers and points of a client into one mesh, and a list of meshes back into integers
 * and points. Going in, the counts in the record cut the integers into loops per face and vertices
 * per loop, and the rest is read as indices. Going out, one pass over the meshes gathers the
 * parts, which are then joined in a fixed order. Nothing in the integers marks where a part ends,
 * so the counts and the order have to agree.
 */
#include "openapi/model/polymesh_transfer.h"

#include "geometry/geo_polymesh_builders.h"

namespace {

constexpr double sameVertex = 0.01;

class Reader_c {  // takes integers one after the other; 0 behind the end
public:
    explicit Reader_c(std::span<const int32_t> list) : rest(list) {}
    int Next() {
        if (rest.empty()) return 0;
        const int value = rest.front();
        rest = rest.subspan(1);
        return value;
    }
    bool IsAtEnd() const { return rest.empty(); }
    // Clamped to what is left: a negative count takes nothing, and one that is too large takes the
    // rest.
    std::span<const int32_t> Take(int count) {
        const auto taken = rest.first(std::clamp<int64_t>(count, 0, int64_t(rest.size())));
        rest = rest.subspan(taken.size());
        return taken;
    }

private:
    std::span<const int32_t> rest;
};

}  // namespace

std::unique_ptr<geometry::Polymesh_c> dotPolymeshFromLists(const dotPolymeshTransfer_t& record) {
    const std::vector<int32_t> ints = dotEnterClient(record.client).ints;
    const std::vector<Vector_c> vertices = dotTakeClientPoints(record.client);
    if (!qzAssert(ints.size() > 2, "IntegerData.GetCount() > 2") || !qzAssert(record.nPolymeshes == 1, "1 == Input.nPolymeshes")) return {};

    // With faceCount 1, loopCount 2 and the integers 2, 4, 4, 0 to 7, the one face gets the outer
    // loop 0 to 3 and the hole 4 to 7.
    Reader_c all(ints);
    Reader_c loopsOfFaces(all.Take(record.faceCount)), sizes(all.Take(record.loopCount));
    std::vector<geometry::PolymeshFace_t> faces;
    const auto takeLoop = [&] {
        const auto indices = all.Take(sizes.Next());
        return geometry::PolymeshLoop_t(indices.begin(), indices.end());
    };
    // A face with a loop count of 0 or less ends the reading, just as the end of the list does.
    for (int loops; (loops = loopsOfFaces.Next()) > 0;) {
        geometry::PolymeshFace_t& face = faces.emplace_back();
        face.outerLoop = takeLoop();
        for (int hole = 1; hole < std::min(loops, record.loopCount) && !sizes.IsAtEnd(); ++hole) face.innerLoops.push_back(takeLoop());
    }
    int error = 0;
    return geometry::CreatePolymesh(vertices, faces, sameVertex, error);
}

void dotPolymeshesToLists(const std::vector<const geometry::Polymesh_c*>& meshes, dotPolymeshTransfer_t& record) {
    std::vector<int32_t> faceCounts, vertexCounts, loopCounts, sizes, indices;
    std::vector<Vector_c> vertices;
    const auto addLoop = [&](const geometry::PolymeshLoop_t& loop) {
        sizes.push_back(int32_t(loop.size()));
        indices.insert(indices.end(), loop.begin(), loop.end());
    };
    for (const geometry::Polymesh_c* mesh : meshes) {
        faceCounts.push_back(int32_t(mesh->GetFaceCount()));
        vertexCounts.push_back(int32_t(mesh->GetVertexCount()));
        vertices.insert(vertices.end(), mesh->GetVertices().begin(), mesh->GetVertices().end());
        for (const geometry::PolymeshFace_t& face : mesh->GetFaceRecords()) {
            // Indices are copied unshifted, so with several meshes the vertex counts are needed to
            // find the points of each.
            addLoop(face.outerLoop);
            for (const geometry::PolymeshLoop_t& hole : face.innerLoops) addLoop(hole);
            loopCounts.push_back(int32_t(1 + face.innerLoops.size()));
        }
    }
    record.nPolymeshes = int32_t(meshes.size());
    record.faceCount = int32_t(loopCounts.size());
    record.loopCount = int32_t(sizes.size());
    std::vector<int32_t> ints;
    // One box with 8 vertices and 6 four-sided faces gives 1 + 1 + 6 + 6 + 24 = 38 integers.
    for (const auto* part : {&faceCounts, &vertexCounts, &loopCounts, &sizes, &indices})
        ints.insert(ints.end(), part->begin(), part->end());
    dotPutClientInts(record.client, std::move(ints));
    dotPutClientPoints(record.client, std::move(vertices));
}
