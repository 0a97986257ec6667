#pragma once

#include <string>

bool edobDeleteCrossSectionSketch(const std::string& name);  // of the open model; false: there is none
