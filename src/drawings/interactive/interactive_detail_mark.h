/*
 * Declares the factory that wraps a detail mark for interactive dragging.
 */
#pragma once

#include "drawings/interactive/interactive_object.h"

class grclaDetailMark_c;

class gruiDetailMark_ci {
public:
    static std::unique_ptr<gruiDetailMark_c> Create(std::unique_ptr<grclaDetailMark_c>);  // null without a mark
};
