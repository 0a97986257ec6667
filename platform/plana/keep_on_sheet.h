#pragma once

// A change of views in the current drawing.

#include <functional>

namespace drawings {

// Where they would stand beyond the sheet or on each other after it, that gets larger, if its size is as the content needs.
void KeepViewsOnSheet(const std::function<void()>& change);

}  // namespace drawings
