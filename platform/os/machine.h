#pragma once

#include <cstdint>
#include <string>

namespace os {

struct Machine_s {  // empty texts when unknown
    std::string system, release, architecture, graphics;
    uint64_t memoryBytes = 0;
};
Machine_s DescribeMachine();

}  // namespace os
