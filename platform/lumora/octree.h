#pragma once

// Boxes in space, found by a convex volume. Each lies in the smallest cube that is at least as large as itself, by its centre; a cube is
// divided when it holds too many. For the kit's own sources only.

#include "lumora/geometry.h"

namespace lumora {

class Octree_c {
public:
    Octree_c();
    ~Octree_c();
    void Insert(int key, const Box_t&);  // an empty box is not kept; a known key moves
    void Remove(int key);
    std::vector<int> Find(const Volume_s&) const;  // whose boxes touch it

private:
    struct Tree_s;
    std::unique_ptr<Tree_s> tree;
};

}  // namespace lumora
