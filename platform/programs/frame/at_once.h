#pragma once

// Work that all processors share

#include <cstddef>
#include <functional>

namespace frame {

// For each number below `count`, the first ones first. What finds no memory beside the others is done once these have ended.
void AtOnce(size_t count, const std::function<void(size_t)>& work);

}  // namespace frame
