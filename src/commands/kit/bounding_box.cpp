/*
 * Gathers a box from a tree of primitives as a visitor. Simple primitives give one or two points
 * to Add, while paths and groups send their children back through Accept, so nesting of any depth
 * ends at the same box. The box belongs to the caller and grows in place, so several primitives
 * can be visited one after another.
 */
#include "commands/kit/bounding_box.h"

#include <cmath>

#include "base/kit/groups.h"
#include "geometry/vector_math.h"

bool AxisAlignedBoundingBoxCalculator_c::Add(const Vector_c& p) {
    // Growth up to this much is ignored: with a high side of 10, 10.0005 changes nothing and
    // 10.002 becomes the new side.
    constexpr double least = 0.001;
    bool hasGrown = false;
    const auto add = [&](double value, double& low, double& high) {
        if (value > high + least) {
            high = value;
            hasGrown = true;
        }
        // Not an else: the first point of a box whose low side lies above its high one has to set
        // both.
        if (value < low - least) {
            low = value;
            hasGrown = true;
        }
    };
    add(p.x, m_Box.min.x, m_Box.max.x);
    add(p.y, m_Box.min.y, m_Box.max.y);
    add(p.z, m_Box.min.z, m_Box.max.z);
    return hasGrown;
}

bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprLineSegmentPrimitive_ci& line) {
    Add(line.m_Start);
    Add(line.m_End);
    return true;
}

bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprArcSegmentPrimitive_ci& arc) {
    Add(arc.m_Start);
    Add(arc.m_End);
    return true;
}

// The result tells of growth here, not of success; paths and groups ignore it.
bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprCirclePrimitive_ci& circle) { return Add(circle.m_Centre); }
bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprSymbolPrimitive_ci& symbol) { return Add(symbol.m_Position); }
bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprPointPrimitive_ci& point) { return Add(point.m_Position); }

bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprBitmapPrimitive_ci& bitmap) {
    Add(bitmap.m_Position + Vector_c{bitmap.m_Width, bitmap.m_Height, 0});
    return Add(bitmap.m_Position);
}

bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprTextPrimitive_ci& text) {
    // Must come before measuring, since the length call takes only the text and relies on the font
    // and size set here.
    kit_dxr_settext(text.m_Font.c_str(), text.m_Width, text.m_Height, 0, 0);
    const double length = kit_dxr_gettextlength(text.m_Text.c_str()), c = std::cos(text.m_Angle), s = std::sin(text.m_Angle);
    Add(text.m_Position);
    // The corner opposite the position, turned by the angle: length 30 and height 5 at a right
    // angle give (-5, 30).
    Add(text.m_Position + Vector_c{c * length - s * text.m_Height, s * length + c * text.m_Height, 0});
    return true;
}

bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprPathPrimitive_ci& path) {
    for (const auto& segment : path.m_Segments) segment->Accept(*this);
    return true;
}

bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprAreaPrimitive_ci& area) { return Visit(*area.m_Outer); }

bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprGraphicalPrimitiveGroup_ci& group) {
    for (const auto& child : group.m_Children) child->Accept(*this);
    return true;
}

bool AxisAlignedBoundingBoxCalculator_c::Visit(const grprGraphicalSegment_ci& segment) {
    // Without the cast the call would choose this same overload and never end.
    return Visit(static_cast<const grprGraphicalPrimitiveGroup_ci&>(segment));
}
