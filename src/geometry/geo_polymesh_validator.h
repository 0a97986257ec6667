#pragma once

// Whether a mesh is fit to be a surface, as a pour break must be: plane faces without crossing edges, holes that turn against their
// outline, neighbours that turn alike, one piece.

#include <map>

#include "geometry/geo_polymesh.h"

namespace geometry {

enum PolymeshCheck_e {  // add up
    PolymeshCheckCorners = 1,
    PolymeshCheckOuterPlane = 2,
    PolymeshCheckOuterCrossing = 4,
    PolymeshCheckInnerPlane = 8,
    PolymeshCheckInnerCrossing = 16,
    PolymeshCheckInnerDirection = 32,
    PolymeshCheckSharedEdges = 64,
    PolymeshCheckOnePiece = 128,
    PolymeshCheckAll = 255,
};

enum PolymeshFaceStatus_e : uint32_t {
    PolymeshFaceValid = 0,
    PolymeshFaceTooFewCorners = 1,
    PolymeshFaceOuterNotPlane = 7,
    PolymeshFaceInnerNotPlane = 8,
    PolymeshFaceOuterCrossing = 9,
    PolymeshFaceInnerCrossing = 10,
    PolymeshFaceInnerDirection = 11,   // a hole turns like its outline
    PolymeshFaceSharedEdge = 12,       // a neighbour runs through the same edge in the same direction
    PolymeshFaceOverlappingEdge = 13,  // or through a part of it
    PolymeshFaceSeparate = 14,         // the mesh has several pieces: all faces
    PolymeshFaceUnknown = 0xffffffff,
};

class PolymeshValidator_c {  // of one mesh, which must live as long
public:
    using VertexMap_t = std::map<uint32_t, std::vector<uint32_t>>;  // face to positions in its outer loop

    explicit PolymeshValidator_c(const Polymesh_c&);

    bool Validate(int checks);  // PolymeshCheck_e. The mesh as a whole is looked at only when all faces pass
    void Reset();               // before it is validated anew

    // Appends the loops at fault to the polygons.
    uint32_t GetFaceStatus(size_t face, std::vector<Polygon_c>& polygons) const;
    size_t GetFailedFaceCount() const;
    static bool IsOuterLoopStatus(uint32_t status);

    // Vertices that are no corners, found by PolymeshCheckCorners: on the line between their neighbours, or at the tip of a fold.
    std::vector<uint32_t> GetCollinearVertices(uint32_t face) const;
    std::vector<uint32_t> GetFoldBackVertices(uint32_t face) const;
    const VertexMap_t& GetCollinearVertexMap() const { return collinear; }
    const VertexMap_t& GetFoldBackVertexMap() const { return foldBack; }
    VertexMap_t GetRemovableVertices() const;  // both, ascending
    bool RemoveVertices(Polymesh_c&) const;    // from the validated mesh or a copy of it

private:
    uint32_t CheckFace(uint32_t face, int checks);
    bool HasCorners(uint32_t face, const std::vector<Vector_c>& loop);
    bool CheckSharedEdges();

    const Polymesh_c* mesh;
    std::vector<uint32_t> statuses;
    VertexMap_t collinear, foldBack;
};

}  // namespace geometry
