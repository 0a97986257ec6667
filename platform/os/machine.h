#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace os {

struct Machine_s {  // empty texts when unknown
    std::string system, release, architecture, graphics, host;
    uint64_t memoryBytes = 0;
    int processors = 0;
};
Machine_s DescribeMachine();
uint64_t UsedMemory();               // bytes of this process
void DebugOutput(std::string_view);  // to standard error, when QZT_DEBUG_OUTPUT is set

}  // namespace os
