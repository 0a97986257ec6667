/*
 * Decides whether two property values count as equal. Values of one kind are compared by the field
 * of that kind; values of different kinds can match only if both are integers, doubles or texts,
 * and are then compared as numbers. The tolerance is taken from the first argument, so the order
 * of the two can matter.
 */
#include "model/components/property_values.h"

#include <algorithm>
#include <cmath>

#include "base/tools/tool_dstring.h"
#include "geometry/vector_math.h"

namespace {

enum Kind_e { Integer = 0, Double = 1, Text = 2, Length = 3, Point = 4, List = 5, Points = 6, Quantity = 7, OtherQuantity = 8 };

bool isDouble(int kind) { return kind == Double || kind == Length || kind == Quantity || kind == OtherQuantity; }

double toDouble(const PropertyValue_s& value) {
    if (value.kind == Text) return tool_atof(value.text.c_str());
    return value.kind == Integer ? value.integer : value.number;
}

bool areSameKindEqual(const PropertyValue_s& a, const PropertyValue_s& b) {
    const auto isSamePoint = [](const auto& p, const auto& q) { return p.first == q.first && !PointsDiffer(p.second, q.second); };
    switch (a.kind) {
        case Integer: return a.integer == b.integer;
        case Text: return a.text == b.text;
        case Point: return !PointsDiffer(a.point, b.point);
        case List: return a.list == b.list;
        case Points: return std::ranges::equal(a.positions, b.positions, isSamePoint);
        default: return isDouble(a.kind) && std::abs(a.number - b.number) < a.tolerance;
    }
}

}  // namespace

bool PropertyValuesAreEqual(const PropertyValue_s& a, const PropertyValue_s& b) {
    if (a.kind == b.kind) return areSameKindEqual(a, b);
    const auto isPlain = [](int kind) { return kind == Integer || kind == Double || kind == Text; };
    if (!isPlain(a.kind) || !isPlain(b.kind)) return false;
    if (a.kind != Double && b.kind != Double)
        return static_cast<int>(toDouble(a)) == static_cast<int>(toDouble(b));  // a text and an integer
    // With a tolerance of 0.01 in a, the integer 5 equals a double of 5.005 but not one of 5.02.
    // The tolerance of b isn't read.
    return std::abs(toDouble(a) - toDouble(b)) < a.tolerance;
}

// The squared distance is held against 0.01 squared, which saves the root: points 0.009 apart give
// 0.000081 and count as the same.
bool PointsDiffer(const Vector_c& a, const Vector_c& b) { return geometry::Dot(a - b, a - b) > 0.0001; }
