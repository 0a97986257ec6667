#pragma once

// Meshes in the lists of a client. Integers of what the system gives: faces of each mesh, vertices of each mesh, loops of each face,
// vertices of each loop, indices; of the one mesh that .NET code gives: loops of each face, vertices of each loop, indices. The points are
// the vertices.

#include "geometry/geo_polymesh.h"
#include "openapi/model/list_handlers.h"

struct dotPolymeshTransfer_t {
    int32_t nPolymeshes, faceCount, loopCount;
    dotClientId_t client;
};

std::unique_ptr<geometry::Polymesh_c> dotPolymeshFromLists(const dotPolymeshTransfer_t&);  // null when the lists describe none
void dotPolymeshesToLists(const std::vector<const geometry::Polymesh_c*>&, dotPolymeshTransfer_t&);
