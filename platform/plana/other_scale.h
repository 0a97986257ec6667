#pragma once

// A building or part that has grown or shrunk may need another scale on its sheet.

#include <optional>

namespace drawings {

struct OtherScale_s {
    double before = 0, now = 0;  // 50 is 1:50
};
// Of the first view of the drawing that was updated last, since the time before. Who asks takes it.
std::optional<OtherScale_s> TakeOtherScale();
// Of the current drawing: the largest scale up to `wanted`, but larger than it has, for which the layout has a sheet
std::optional<double> LargerScaleWithSheet(double wanted);

}  // namespace drawings
