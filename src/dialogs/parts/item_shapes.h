#pragma once

// Dialogs show the shape of an item by its name; the item holds the shape's identifier in place of a profile. The two shapes that
// new items have at first go by their names while the model has no shape of that name.

#include <string>

std::string dia_shape_to_profile(const std::string& name);       // empty: there is no such shape
std::string dia_shape_from_profile(const std::string& profile);  // the same
