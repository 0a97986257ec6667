/*
 * Converts colour components to and from bytes and rounds doubles to int within limits.
 */
#include "view/kit/dzx_types.h"

#include <algorithm>
#include <cmath>

// 0.5 gives 127.5 and so 128.
unsigned char dzx_colourtobyte(double component) { return (unsigned char)dzx_roundtoint(std::clamp(component, 0.0, 1.0) * 255); }

float dzx_bytetocolour(unsigned char byte) { return byte / 255.0f; }

int dzx_roundtoint(double value) {
    constexpr double limit = 2147483647;
    // NaN is tested first: clamp would let it through to the cast, which is undefined for it. -2.5
    // becomes -3.
    return std::isnan(value) ? 0 : int(std::clamp(value + (value < 0 ? -0.5 : 0.5), -limit, limit));
}
