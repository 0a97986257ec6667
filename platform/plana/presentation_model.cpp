/*
 * Turns single drawing calls into a tree of primitives: segments hold groups, and a group holds
 * lines, arcs, areas and texts that share one look. A stack of pens, common to the whole process,
 * remembers position, look and font per open segment; drawing calls go to the pen on top, so
 * OpenSegment has to come first. Setters merely note the look, and the next primitive starts a new
 * group if it has changed. GetCreatedSegment drops the collector's pens and hands the tree over.
 */
#include "plana/presentation_model.h"

#include <algorithm>
#include <vector>

namespace {

// Both segment and group point into a tree that the pen doesn't own, so a pen has to be gone
// before its tree is given away or destroyed.
struct Pen_s {  // of one open segment
    const void* collector;
    grprGraphicalSegment_ci* segment;
    struct Look_s {
        int fillColour = 0, fillStyle = 0, colour = 0, lineWidth = 1, lineType = 1;
        friend bool operator==(const Look_s&, const Look_s&) = default;
    } look{}, groupLook{};
    grprGraphicalPrimitiveGroup_ci* group = nullptr;  // that has groupLook
    Vector_c at{};
    std::string font = "romsim";
    double textWidth = 0, textHeight = 2.5;

    // Takes the primitive over. The look is compared here and not in the setters: colour 0, then
    // 3, then 0 again before the next line opens no new group.
    void Add(grprPrimitive_c* primitive) {
        if (!group || groupLook != look) {
            grprDrawState fill;
            grprDrawState_Init(fill, static_cast<uint8_t>(look.fillColour), static_cast<int16_t>(look.fillStyle));
            group = new grprGraphicalPrimitiveGroup_ci(static_cast<uint8_t>(look.colour), static_cast<int16_t>(look.lineType),
                                                       static_cast<uint8_t>(look.lineWidth), fill);
            groupLook = look;
            segment->AddPrimitive(group);
        }
        group->AddPrimitive(primitive);
    }
    // A null or empty name keeps the font set earlier. The font travels in the text primitive
    // itself, so changing it starts no new group.
    void SetFont(const char* name, double width, double height) {
        if (name && *name) font = name;
        textWidth = width;
        textHeight = height;
    }
};
std::vector<Pen_s> pens;  // the innermost last

// Without an open segment the function isn't called at all. Callers therefore create their
// primitives inside it; one made beforehand would have no owner.
template <class Function>
int withPen(Function function) {
    if (!pens.empty()) function(pens.back());
    return 0;
}

// Shared by all collectors, and unlike colours and fonts it outlives the segment in which it was
// set.
std::string& symbolLibrary() {
    static std::string name = "bramix";
    return name;
}

}  // namespace

struct grprPresentationModelHelper_ci::State_s {
    std::unique_ptr<grprGraphicalSegment_ci> created;
};

grprPresentationModelHelper_ci::grprPresentationModelHelper_ci() : state(std::make_unique<State_s>()) {}

grprPresentationModelHelper_ci::~grprPresentationModelHelper_ci() {
    // Pens are picked by collector and not popped, since another collector may have opened its
    // segment on top of these.
    std::erase_if(pens, [this](const Pen_s& pen) { return pen.collector == this; });
}

bool grprPresentationModelHelper_ci::OpenSegment(int pickId, int level, int segmentClass, int type) {
    auto segment = std::make_unique<grprGraphicalSegment_ci>(pickId, uint8_t(0), int16_t(1), uint8_t(1), grprDrawState{}, int16_t(level),
                                                             int16_t(segmentClass));
    segment->m_Extra = type;
    grprGraphicalSegment_ci* opened = segment.get();
    // The parent is the innermost segment of this same collector, even when another collector's
    // pen lies above it. No call closes a single level, so a third OpenSegment nests in the second
    // segment.
    if (const auto outer = std::ranges::find(pens.rbegin(), pens.rend(), static_cast<const void*>(this), &Pen_s::collector);
        outer != pens.rend()) {
        outer->segment->AddPrimitive(segment.release());
        outer->group = nullptr;  // what follows is drawn above it
    } else {
        state->created = std::move(segment);
    }
    // A nested segment inherits nothing: position, look and font start from their defaults.
    pens.push_back({.collector = this, .segment = opened});
    return true;
}

std::unique_ptr<grprGraphicalSegment_ci> grprPresentationModelHelper_ci::GetCreatedSegment() {
    // These pens point into the tree that is about to leave; a later drawing call must not reach
    // it through them.
    std::erase_if(pens, [this](const Pen_s& pen) { return pen.collector == this; });
    return std::move(state->created);
}

int grprPresentationModelHelper_ci::MoveTo(double x, double y) {
    return withPen([=](Pen_s& pen) { pen.at = {x, y, 0}; });
}

int grprPresentationModelHelper_ci::LineTo(double x, double y) {
    return withPen([=](Pen_s& pen) {
        pen.Add(new grprLineSegmentPrimitive_ci(pen.at, {x, y, 0}));
        pen.at = {x, y, 0};
    });
}

int grprPresentationModelHelper_ci::ArcTo(double x, double y, double arcValue) {
    if (arcValue == 0) return LineTo(x, y);
    return withPen([=](Pen_s& pen) {
        pen.Add(new grprArcSegmentPrimitive_ci(pen.at, {x, y, 0}, arcValue));
        pen.at = {x, y, 0};
    });
}

int grprPresentationModelHelper_ci::Circle(double radius) {
    return withPen([=](Pen_s& pen) { pen.Add(new grprCirclePrimitive_ci(pen.at, radius)); });
}

int grprPresentationModelHelper_ci::Fill(int count, const double* x, const double* y, const double* arcValues) {
    return withPen([=](Pen_s& pen) {
        const bool closed = count > 1 && x[0] == x[count - 1] && y[0] == y[count - 1];  // the caller repeats the first corner
        const int edges = closed ? count - 1 : count;
        if (edges < 2) return;
        auto outline = std::make_unique<grprPathPrimitive_ci>();
        for (int i = 0; i < edges; ++i) {
            // Five points with the first repeated give 4 edges, the last from point 3 to point 4.
            // Four points left open also give 4, and there the modulo leads the last edge from
            // point 3 back to point 0.
            const int next = (i + 1) % count;
            const Vector_c from{x[i], y[i], 0}, to{x[next], y[next], 0};
            if (const double arc = arcValues ? arcValues[next] : 0; arc != 0)  // as in the kit: of the edge that ends there
                outline->Add(new grprArcSegmentPrimitive_ci(from, to, arc));
            else
                outline->Add(new grprLineSegmentPrimitive_ci(from, to));
        }
        pen.Add(new grprAreaPrimitive_ci(std::move(outline)));
    });
}

int grprPresentationModelHelper_ci::SetFill(int colour, int style) {
    return withPen([=](Pen_s& pen) {
        pen.look.fillColour = colour;
        pen.look.fillStyle = style;
    });
}

int grprPresentationModelHelper_ci::SetColor(int colour) {
    return withPen([=](Pen_s& pen) { pen.look.colour = colour; });
}

int grprPresentationModelHelper_ci::SetLineWidth(int width) {
    return withPen([=](Pen_s& pen) { pen.look.lineWidth = width; });
}

int grprPresentationModelHelper_ci::SetLineType(int type) {
    return withPen([=](Pen_s& pen) { pen.look.lineType = type; });
}

int grprPresentationModelHelper_ci::SetGText(const char* font, int colour, int, int, double w, double h, double) {
    return withPen([=](Pen_s& pen) {
        // Colour 0 means "leave it" here, whereas SetColor(0) really sets 0.
        if (colour) pen.look.colour = colour;
        pen.SetFont(font, w, h);
    });
}

int grprPresentationModelHelper_ci::SetText(const char* font, double w, double h, int colour, int) {
    return SetGText(font, colour, 0, 0, w, h, 0);
}

int grprPresentationModelHelper_ci::Text(double x, double y, double angle, const char* text) {
    return withPen([=](Pen_s& pen) {
        if (text && *text) pen.Add(new grprTextPrimitive_ci(text, pen.font, {x, y, 0}, angle, pen.textHeight, pen.textWidth, true));
    });
}

int grprPresentationModelHelper_ci::Bitmap(double x, double y, int, double w, double h, const char* file) {
    return withPen([=](Pen_s& pen) {
        if (file && *file) pen.Add(new grprBitmapPrimitive_ci({x, y, 0}, w, h, file));
    });
}

int grprPresentationModelHelper_ci::Symbol(int number, double x, double y, int, double v1, double v2, double v3, double v4) {
    return withPen([=](Pen_s& pen) { pen.Add(new grprSymbolPrimitive_ci(symbolLibrary(), number, {x, y, 0}, v1, v2, v3, v4)); });
}

int grprPresentationModelHelper_ci::AddGroup(grprPrimitiveGroup_c* group) {
    // Owned from the start, so that the group is deleted when no segment is open and the function
    // below never runs.
    std::unique_ptr<grprPrimitiveGroup_c> owned(group);
    return withPen([&](Pen_s& pen) {
        if (!owned) return;
        pen.segment->AddPrimitive(owned.release());
        // The group went straight under the segment; what follows needs a new group to lie above
        // it, even with an unchanged look.
        pen.group = nullptr;
    });
}

int grprPresentationModelHelper_ci::SetSymbolLibrary(const std::string& name) {
    if (!name.empty()) symbolLibrary() = name;
    return 0;
}
