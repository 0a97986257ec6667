#pragma once

#include <string>

struct acmd_last_common_object_t {
    int id = 0;             // 0: the last one could not be made
    std::string parameter;  // of its command: what kind of object
};
const acmd_last_common_object_t& acmd_last_common_object();  // made by the last command for loads, planes, bars and the like
