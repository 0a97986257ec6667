/*
 * Builds and copies the trees of primitives that make up a presentation, and walks them to list,
 * measure or move their leaves. Groups, paths and areas own their parts, so copying one copies all
 * below it. To measure a tree, Walker_c finds the leaves and adds up the origins of the views
 * around them, and Box_c takes the size of each leaf at that origin. Placing is a recursion of its
 * own that changes the leaves where they are.
 */
#include "plana/presentation.h"

#include <algorithm>
#include <cmath>

#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "lineara/shape.h"
#include "lineara/text.h"
#include "os/text.h"
#include "plana/presentation_file.h"

namespace {

template <class T>
std::unique_ptr<T> copy(const T& primitive) {
    // Clone answers the base type. The cast relies on Clone making an object of the same type as
    // the one copied.
    return std::unique_ptr<T>(static_cast<T*>(primitive.Clone().release()));
}

// Walks a tree leaf by leaf. Views shift what is in them.
class Walker_c : public grprConstPrimitiveVisitor_c {
public:
    using Function_t = std::function<void(const grprPrimitive_c&, const grprGraphicalPrimitiveGroup_ci*)>;
    explicit Walker_c(const Function_t& function) : function(function) {}

    // The sum of the origins of all views around the present leaf; grprGetExtrema reads it during
    // the walk.
    Vector_c origin;

    bool Visit(const grprPrimitive_c& p) override { return Leaf(p); }
    bool Visit(const grprLineSegmentPrimitive_ci& p) override { return Leaf(p); }
    bool Visit(const grprArcSegmentPrimitive_ci& p) override { return Leaf(p); }
    bool Visit(const grprCirclePrimitive_ci& p) override { return Leaf(p); }
    // Paths and areas count as one leaf; the function receives them whole and not their segments.
    bool Visit(const grprPathPrimitive_ci& p) override { return Leaf(p); }
    bool Visit(const grprAreaPrimitive_ci& p) override { return Leaf(p); }
    bool Visit(const grprTextPrimitive_ci& p) override { return Leaf(p); }
    bool Visit(const grprSymbolPrimitive_ci& p) override { return Leaf(p); }
    bool Visit(const grprPointPrimitive_ci& p) override { return Leaf(p); }
    bool Visit(const grprBitmapPrimitive_ci& p) override { return Leaf(p); }
    // The cast picks the overload for groups; without it this method would call itself without
    // end.
    bool Visit(const grprGraphicalSegment_ci& p) override { return Visit(static_cast<const grprGraphicalPrimitiveGroup_ci&>(p)); }
    bool Visit(const grprGraphicalPrimitiveGroup_ci& p) override {
        const grprGraphicalPrimitiveGroup_ci* outer = state;
        state = &p;
        Children(p);
        // Put back so that what follows a nested group is again reported with the group that holds
        // it.
        state = outer;
        return true;
    }
    bool Visit(const grprView_ci& p) override {
        const Vector_c outer = origin;
        // Views within views add up: a view at 100 inside one at 20 shifts its leaves by 120. The
        // group reported with a leaf isn't changed by a view.
        origin += p.m_Origin;
        Children(p);
        origin = outer;
        return true;
    }

private:
    bool Leaf(const grprPrimitive_c& p) {
        function(p, state);
        return true;
    }
    void Children(const grprChildren_c& group) {
        for (const auto& child : group.m_Children) child->Accept(*this);
    }

    // Just a reference: the function must live until the walk is over.
    const Function_t& function;
    const grprGraphicalPrimitiveGroup_ci* state = nullptr;
};

// The width of these is asked from dxg_gettextlength, that of others from dxr_gettextlength.
bool isStrokeFont(const std::string& font) { return font == "romsim" || font == "romsim8" || font == "fixfont" || font == "romco"; }

// Grows one box over all leaves it visits. The origin must be set before each leaf, for it is
// added to every point.
class Box_c : public grprVisitorAdapter_c {
public:
    geometry::Extrema_c box;
    Vector_c origin;

    using grprVisitorAdapter_c::Visit;
    bool Visit(const grprLineSegmentPrimitive_ci& p) override {
        Add(p.m_Start);
        return Add(p.m_End);
    }
    bool Visit(const grprArcSegmentPrimitive_ci& p) override {
        Add(p.m_Start);
        Add(p.m_End);
        // The ends are enough for a straight piece. A curved one can reach beyond them, so its own
        // extent is added.
        if (std::abs(p.m_ArcValue) < lineara::straight) return true;
        lineara::Box_s flat;
        lineara::AddArc(flat, {p.m_Start.x, p.m_Start.y}, {p.m_End.x, p.m_End.y}, p.m_ArcValue);
        Add({flat.x0, flat.y0, p.m_Start.z});
        return Add({flat.x1, flat.y1, p.m_End.z});
    }
    bool Visit(const grprCirclePrimitive_ci& p) override {
        const Vector_c r{std::abs(p.m_Radius), std::abs(p.m_Radius), 0};
        Add(p.m_Centre - r);
        return Add(p.m_Centre + r);
    }
    bool Visit(const grprPathPrimitive_ci& p) override {
        // The segments go through the same visitor and so share its box and origin.
        for (const auto& segment : p.m_Segments) segment->Accept(*this);
        return true;
    }
    // The outer loop is enough, since inner ones are holes in it.
    bool Visit(const grprAreaPrimitive_ci& p) override { return Visit(*p.m_Outer); }
    bool Visit(const grprTextPrimitive_ci& p) override {
        double length;
        // If the library refuses a stroke font, the text is measured by the other way. Either way
        // the font and size set here stay set in the library afterwards.
        if (isStrokeFont(p.m_Font) && dxg_settext(p.m_Font.c_str(), 0, 1, 0, p.m_Width, p.m_Height, 0) == 0) {
            length = dxg_gettextlength(p.m_Text.c_str());
        } else {
            dxr_settext_font(p.m_Font.c_str());
            dxr_settext_size(p.m_Width, p.m_Height);
            length = dxr_gettextlength(p.m_Text.c_str());
        }
        return Rectangle(p.m_Position, {0, 0, 0}, {length, p.m_Height, 0}, p.m_Angle);
    }
    bool Visit(const grprSymbolPrimitive_ci& p) override {  // symbols fill a square around their position
        // The values are height, width and angle, in this order, so the second one belongs to x.
        const Vector_c half{p.m_Values[1] / 2, p.m_Values[0] / 2, 0};
        return Rectangle(p.m_Position, -half, half, p.m_Values[2]);
    }
    bool Visit(const grprPointPrimitive_ci& p) override { return Add(p.m_Position); }
    bool Visit(const grprBitmapPrimitive_ci& p) override {
        Add(p.m_Position);
        return Add(p.m_Position + Vector_c{p.m_Width, p.m_Height, 0});
    }

private:
    bool Add(const Vector_c& p) {
        box.Add(p + origin);
        return true;
    }
    // Turns the four corners about the position. A text 10 long and 2 high, turned by a quarter,
    // reaches from -2 to 0 in x and from 0 to 10 in y.
    bool Rectangle(const Vector_c& at, const Vector_c& from, const Vector_c& to, double angle) {
        const double c = std::cos(angle), s = std::sin(angle);
        for (const Vector_c& corner : {from, Vector_c{to.x, from.y, 0}, to, Vector_c{from.x, to.y, 0}})
            Add(at + Vector_c{c * corner.x - s * corner.y, s * corner.x + c * corner.y, 0});
        return true;
    }
};

}  // namespace

grprPathPrimitive_ci::grprPathPrimitive_ci(const grprPathPrimitive_ci& from) : grprPrimitiveOf_c(from) {
    for (const auto& segment : from.m_Segments) m_Segments.push_back(copy(*segment));
}

// Takes over ownership of the segment. Null isn't added and gives false, so walks over the
// segments needn't test for it.
bool grprPathPrimitive_ci::Add(grprPathable_c* segment) {
    if (segment) m_Segments.emplace_back(segment);
    return segment;
}

// A missing outer loop becomes an empty path, because copying, measuring and placing use m_Outer
// without a test.
grprAreaPrimitive_ci::grprAreaPrimitive_ci(std::unique_ptr<grprPathPrimitive_ci> outer)
    : m_Outer(outer ? std::move(outer) : std::make_unique<grprPathPrimitive_ci>()) {}

grprAreaPrimitive_ci::grprAreaPrimitive_ci(const grprAreaPrimitive_ci& from) : grprPrimitiveOf_c(from), m_Outer(copy(*from.m_Outer)) {
    for (const auto& loop : from.m_Inner) m_Inner.push_back(copy(*loop));
}

bool grprAreaPrimitive_ci::AddInner(std::unique_ptr<grprPathPrimitive_ci> loop) {
    if (!loop) return false;
    m_Inner.push_back(std::move(loop));
    return true;
}

grprTextPrimitive_ci::grprTextPrimitive_ci(std::string text, std::string font, const Vector_c& position, double angle, double height,
                                           double width, bool convert)
    : m_Text(std::move(text)), m_Font(std::move(font)), m_Position(position), m_Angle(angle), m_Height(height), m_Width(width) {
    // Text that is valid UTF-8 already is left alone, even if conversion is asked for; converting
    // it again would spoil its special characters.
    if (convert && !os::IsUtf8(m_Text)) m_Text = os::FromCodePage(m_Text, os::AnsiCodePage());
    if (!qzAssert(!m_Font.empty(), "!m_Font.empty()")) m_Font = "Arial";
}

void grprDrawState_Init(grprDrawState& state, uint8_t colour, int16_t style) {
    // Everything but the colour and the style goes back to its default, so values set before this
    // call are lost.
    state = {};
    state.colour = colour;
    state.style = style;
}

grprChildren_c::grprChildren_c(const grprChildren_c& from) : grprPrimitiveGroup_c(from) {
    // Children are cloned, not shared: changing the copy, by grprPlace for instance, leaves the
    // original as it was.
    for (const auto& child : from.m_Children) m_Children.push_back(child->Clone());
}

// Takes over ownership; the caller must not delete the child. Null is refused with false.
bool grprChildren_c::AddPrimitive(grprPrimitive_c* child) {
    if (child) m_Children.emplace_back(child);
    return child;
}

grprPrimitive_c* grprChildren_c::GetPrimitive(int index) const {
    // An index out of range, negative ones included, gives null. The group keeps ownership of what
    // is answered.
    return index >= 0 && index < GetPrimitiveCount() ? m_Children[index].get() : nullptr;
}

grprGraphicalSegment_ci::grprGraphicalSegment_ci(int pickId, uint8_t colour, int16_t lineType, uint8_t lineWidth,
                                                 const grprDrawState& state, int16_t level, int16_t segmentClass)
    : grprPrimitiveOf_c(colour, lineType, lineWidth, state), m_PickId(pickId), m_Level(level), m_Class(segmentClass) {}

void grprForEach(const grprPrimitive_c& tree,
                 const std::function<void(const grprPrimitive_c&, const grprGraphicalPrimitiveGroup_ci*)>& function) {
    // Leaves that lie in no group are reported with a null group, which the function must expect.
    Walker_c walker(function);
    tree.Accept(walker);
}

geometry::Extrema_c grprGetExtrema(const grprPrimitive_c& tree) {
    Box_c box;
    // The function needs the walker for its origin, and the walker needs the function to be made.
    // The pointer is filled in between, before the walk begins.
    Walker_c* inside = nullptr;
    // A named std::function, not a bare lambda handed to the walker: that would be converted to a
    // temporary, and the reference in Walker_c would outlive it.
    const Walker_c::Function_t add = [&](const grprPrimitive_c& leaf, const grprGraphicalPrimitiveGroup_ci*) {
        // Pictures are placed in coordinates of the sheet already.
        box.origin = dynamic_cast<const grprBitmapPrimitive_ci*>(&leaf) ? Vector_c{} : inside->origin;
        leaf.Accept(box);
    };
    Walker_c walker(add);
    inside = &walker;
    tree.Accept(walker);
    return box.box;
}

void grprPlace(grprPrimitive_c& tree, const Vector_c& origin, double scale, bool withPictures, double angle) {
    // Scale and turn in one. With scale 2, a quarter turn and origin (5, 0), the point (3, 0) goes
    // to (5, 6).
    const double c = scale * std::cos(angle), s = scale * std::sin(angle);
    // Both sums are formed before p is assigned, so y still uses the old x. Height is kept.
    const auto place = [&](Vector_c& p) { p = {origin.x + c * p.x - s * p.y, origin.y + s * p.x + c * p.y, p.z}; };
    if (auto* line = dynamic_cast<grprLineSegmentPrimitive_ci*>(&tree)) {
        place(line->m_Start);
        place(line->m_End);
    } else if (auto* arc = dynamic_cast<grprArcSegmentPrimitive_ci*>(&tree)) {
        // The ends are enough: the arc value is left alone, as turning and even scaling don't
        // change how far an arc sweeps.
        place(arc->m_Start);
        place(arc->m_End);
    } else if (auto* circle = dynamic_cast<grprCirclePrimitive_ci*>(&tree)) {
        place(circle->m_Centre);
        circle->m_Radius *= scale;
    } else if (auto* text = dynamic_cast<grprTextPrimitive_ci*>(&tree)) {
        place(text->m_Position);
        text->m_Height *= scale;
        text->m_Width *= scale;
        // Turning the position alone would leave the text upright at its new place.
        text->m_Angle += angle;
    } else if (auto* symbol = dynamic_cast<grprSymbolPrimitive_ci*>(&tree)) {
        place(symbol->m_Position);
        symbol->m_Values[0] *= scale;
        symbol->m_Values[1] *= scale;
        symbol->m_Values[2] += angle;
    } else if (auto* point = dynamic_cast<grprPointPrimitive_ci*>(&tree)) {
        place(point->m_Position);
    } else if (auto* picture = dynamic_cast<grprBitmapPrimitive_ci*>(&tree)) {
        // Without this wish pictures stay wholly as they are, position included, for they may be
        // in coordinates of the sheet already.
        if (withPictures) {
            place(picture->m_Position);
            picture->m_Width *= scale;
            picture->m_Height *= scale;
        }
    } else if (auto* path = dynamic_cast<grprPathPrimitive_ci*>(&tree)) {
        for (const auto& segment : path->m_Segments) grprPlace(*segment, origin, scale, withPictures, angle);
    } else if (auto* area = dynamic_cast<grprAreaPrimitive_ci*>(&tree)) {
        grprPlace(*area->m_Outer, origin, scale, withPictures, angle);
        for (const auto& loop : area->m_Inner) grprPlace(*loop, origin, scale, withPictures, angle);
    } else if (auto* group = dynamic_cast<grprChildren_c*>(&tree)) {
        // The spacing of hatches belongs to the group and not to a leaf, so it is scaled here;
        // nested groups get their turn in the recursion.
        if (auto* look = dynamic_cast<grprGraphicalPrimitiveGroup_ci*>(group); look && scale != 1) {
            look->m_DrawState.brush.spacing.x *= scale;
            look->m_DrawState.brush.spacing.y *= scale;
        }
        // The children move, but the origin of a view is not touched and is still added to them in
        // a later walk.
        for (const auto& child : group->m_Children) grprPlace(*child, origin, scale, withPictures, angle);
    }
}
