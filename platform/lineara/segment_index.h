#pragma once

// The segments of a group by their boxes. For the kit's own sources only.

#include <memory>
#include <vector>

#include "lineara/shape.h"

namespace lineara {

class SegmentIndex_c {
public:
    SegmentIndex_c();
    ~SegmentIndex_c();
    void Insert(const Box_s&, dxksegment_s*);  // an empty box is not kept
    void Remove(const Box_s&, dxksegment_s*);  // the box it was inserted with
    void Clear();
    std::vector<dxksegment_s*> Find(const Box_s&);  // touching counts

private:
    struct Tree_s;
    std::unique_ptr<Tree_s> tree;
};

}  // namespace lineara
