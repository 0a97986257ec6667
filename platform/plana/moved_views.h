#pragma once

#include <functional>
#include <string>

struct drView_s;

namespace drawings {

// The view that a section or detail mark of the current drawing has made, once it was moved to another one. The name tells it where the
// mark doesn't, in drawings of December 2026 and before. False: none was changed.
bool ChangeMovedView(int drawing, int mark, const std::string& name, const std::function<void(drView_s&)>& change);

}  // namespace drawings
