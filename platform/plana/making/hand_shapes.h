#pragma once

// What the user has measured from a line of his own, or points to with a leader line, goes along with that line. For the library's own
// sources.

#include <optional>
#include <vector>

#include "plana/records.h"

namespace drawings {

class HandShapes_c {
public:
    explicit HandShapes_c(int world);  // as they stand before an update
    // Of what lay on one of them, or in the middle of a circle; none: nothing of them was there
    std::optional<Vector_c> PlaceNow(const Vector_c& before) const;

private:
    std::vector<drGraphic_s> shapes;
};

}  // namespace drawings
