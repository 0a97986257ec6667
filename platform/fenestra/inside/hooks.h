#pragma once

#include <string>

#include "fenestra/services.h"

// The callbacks that the system registered, each null until then.

namespace fenestra {

struct Hooks_s {
    int (*event)(fnk_event_t*) = nullptr;
    int (*scroll)(const char*, int) = nullptr;
    int (*frameDeleted)(const char*) = nullptr;
    int (*toolbarDisplayed)(const char*) = nullptr;
    int (*toolbarDeleted)(const char*) = nullptr;
    int (*pick)(const char*, const double[3], int, int) = nullptr;
    int (*popup)(fnk_popup_event_t*) = nullptr;
    int (*menuEntry)(const char*, const char*) = nullptr;
    int (*help)(const char*, const char*, const char*, const char*, const char*, const char*) = nullptr;
};
Hooks_s& Hooks();

bool MayShowToolbar(const std::string& toolbar);
int Tolerance();  // pixels between a click and a drag

}  // namespace fenestra
