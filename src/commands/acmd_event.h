#pragma once

#include <string>
#include <vector>

#include "fenestra/commands.h"

const char* acmd_event_name(int code);  // "FNK_EVENT_CLICK1"; "UNKNOWN"

// A copy of an event of the dialog kit that outlives the callback which brought it.
struct acmd_event_t {
    acmd_event_t() = default;
    explicit acmd_event_t(const fnk_event_t&);
    fnk_event_t Get();  // valid as long as this one, whose coordinates it shares

    int type = FNK_EVENT_NONE;
    std::string workarea, world;
    int object = 0, delta = 0, button = 0, keys = 0;
    std::vector<double> x, y;
};
