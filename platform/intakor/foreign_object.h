#pragma once

// The bodies of a reference file, as the clash check wants them.

#include <vector>

#include "intakor/reference_file.h"

namespace Intakor {

class ForeignObjectSolid {  // u32 points, u32 faces, the points as three doubles each, and for each face u32 holes, u32 n and n indices
public:
    int type = 3;  // 2 closed, 3 open
    std::vector<uint8_t> bytes;
};

ForeignObjectSolid SolidOf(const ReferenceFile&, int foreignObject);  // in its place; without bytes when it has no faces

}  // namespace Intakor
