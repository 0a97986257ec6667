#pragma once

// Tables on the sheet grow with what they tell, each new revision say, and may come to stand on a view.

#include <string>
#include <vector>

namespace drawings {

std::vector<std::string> ViewsUnderTables();  // names of those in the current drawing of which one hides parts, figures or texts
// Such views go elsewhere, on a larger sheet if it must be. A drawing that isn't open is saved. False: there was nothing to do.
bool MakeRoomForTables(int drawing);

}  // namespace drawings
