#pragma once

#include <string>

bool customComponentAskVersionUpdate(const std::string& component);  // its definition has changed: is the instance to follow?
