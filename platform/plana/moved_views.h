#pragma once

#include <functional>
#include <string>

struct drView_s;

namespace drawings {

// Views that came from the current drawing and stand in another one, by the name that they have there. False: none was changed.
bool ChangeMovedView(int drawing, const std::string& name, const std::function<void(drView_s&)>& change);

}  // namespace drawings
