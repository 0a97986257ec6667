#pragma once

// Elements of marks that are no texts: how a bar is bent, and templates filled with the values of the marked object.

#include <memory>

#include "plana/presentation.h"
#include "plana/texts.h"

namespace drawings {

inline constexpr int bendingPicture = 60, markTemplate = 89;  // kinds of elements

struct ContentPicture_s {
    std::shared_ptr<const grprPrimitive_c> drawn;  // its lower left corner is (0, 0). Null: there is nothing to show
    double width = 0, height = 0;
};
ContentPicture_s pictureOf(const drMarkElement_s&, int object, int world);

}  // namespace drawings
