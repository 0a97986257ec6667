#pragma once

#include <string>

// The component that the user has chosen: how it takes its parts, and what it is.
int jointGetUserInputKind();
int jointGetUserComponentType();
std::string cmd_component_cursor_kind();  // of the component that is being created; "" when it wants none of its own
