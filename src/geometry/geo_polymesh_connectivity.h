#pragma once

// Which faces of a mesh touch, and the pieces that they make. Holes take no part in it.

#include <functional>

#include "geometry/geo_polymesh.h"

namespace geometry {

enum geoPolymeshFaceRelationType_e {
    geoPolymeshFacesNotRelated = 0,
    geoPolymeshFacesShareVertex = 1,   // nothing but a corner, to 0.0001
    geoPolymeshFacesVertexOnEdge = 2,  // a corner of one inside an edge of the other
    geoPolymeshFacesEdgesOverlap = 3,  // edges run along each other over a part
    geoPolymeshFacesShareEdge = 4,     // an edge with the same two ends, in either direction
};

using geoPolymeshFaceRelation_t =
    std::function<bool(int firstFace, int secondFace, geoPolymeshFaceRelationType_e)>;  // the answer is ignored

class PolymeshFaceConnectivitySolver_i {
public:
    virtual ~PolymeshFaceConnectivitySolver_i() = default;
    virtual void Solve(const Polymesh_c&, const geoPolymeshFaceRelation_t&) const = 0;  // reports every pair of faces that touch
};

class PolymeshFaceConnectivitySolver_c : public PolymeshFaceConnectivitySolver_i {
public:
    void Solve(const Polymesh_c&, const geoPolymeshFaceRelation_t&) const override;  // the first face is the lower one; in ascending order
};

class PolymeshFaceConnectivity_c {  // the mesh must live as long
public:
    PolymeshFaceConnectivity_c(const Polymesh_c&, const PolymeshFaceConnectivitySolver_i&);

    std::vector<std::vector<uint32_t>> GetConnectedComponents() const;  // faces ascending, pieces by their first face
    std::vector<Polymesh_c> SplitIntoPolymeshes() const;                // without pieces that make no mesh of their own
    std::vector<uint32_t> GetNeighbourFaces(uint32_t face) const;       // ascending
    std::vector<uint32_t> GetFacesWithAtMostOneNeighbour() const;

private:
    const Polymesh_c* mesh;
    std::vector<std::vector<uint32_t>> neighbours;  // of each face, ascending
};

inline PolymeshFaceConnectivity_c CreatePolymeshFaceConnectivity(const Polymesh_c& mesh, const PolymeshFaceConnectivitySolver_i& solver) {
    return {mesh, solver};
}

}  // namespace geometry
