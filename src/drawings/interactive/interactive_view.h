#pragma once

#include "drawings/interactive/interactive_object.h"

class grclaView_c;

class gruiView_ci {
public:
    static std::unique_ptr<gruiView_c> Create(std::unique_ptr<grclaView_c>);  // null without a view
};
