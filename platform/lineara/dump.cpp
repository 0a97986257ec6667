/*
 * Renders a world as plain text, so that two drawings can be compared line by line. Dump walks the
 * groups, sorts each group's segments by layer and order, and lets describe write a line for each
 * record, then does the same for the overlay. A record holds only indexes, so describe needs the
 * Graphics_s that owns it to find look, points and text.
 */
#include <cstdio>

#include "lineara/content.h"
#include "lineara/fonts.h"
#include "lineara/presenter.h"

namespace lineara {

namespace {

std::string number(double v) {
    char text[32];
    std::snprintf(text, sizeof text, "%.7g", v == 0 ? 0 : v);  // no -0
    return text;
}

std::string pair(Point_s p) { return number(p.x) + "," + number(p.y); }

std::string describe(const Graphics_s& g, const Record_s& r) {
    static const char* const names[] = {"lines", "arc",        "circle",        "point",  "fill",  "arcfill",
                                        "text",  "systemtext", "attributetext", "symbol", "bitmap"};
    const Look_s& look = g.looks[r.look];
    const std::span<const Point_s> p = g.PointsOf(r);
    std::string text = names[int(r.kind)];
    const bool isText = r.kind == Kind_e::StrokeText || r.kind == Kind_e::SystemText || r.kind == Kind_e::AttributeText;
    if (r.text >= 0) text += " \"" + g.texts[r.text] + "\"";
    // The last point of a text carries the font number in x, which is why the loop below stops one
    // point earlier for texts.
    if (isText) text += " " + FontAt(int(p.back().x)).Name();
    for (size_t i = 0; i < p.size() - isText; ++i)
        text += " " + (r.kind == Kind_e::Symbol && i == 1 ? p[1].y == 1 ? "pixels" : "units" : pair(p[i]));
    const bool isFill = r.kind == Kind_e::Fill || r.kind == Kind_e::ArcFill;
    text += " colour " + std::to_string(isFill ? look.fillColour : look.colour);
    if (isFill) text += " style " + std::to_string(look.fillStyle);
    if (look.width != 1) text += " width " + std::to_string(look.width);
    // Type 254 stands for a soft line type, whose own number is in softType.
    if (look.type > 1) text += " type " + std::to_string(look.type == 254 ? look.softType : look.type);
    if (look.from > 0 || look.upTo < Box_s::big) text += " range " + pair({look.from, look.upTo});
    if (look.pickId) text += " id " + std::to_string(look.pickId);
    return text + "\n";
}

}  // namespace

std::string Dump(dxkworld_s* world) {
    if (!IsLive(world)) return "";
    std::string text;
    for (const auto& group : world->groups) {
        // The first group gets no line while its origin is zero, so its segments then open the
        // text.
        if (group != world->groups.front() || group->origin != Point_s{})
            text += "group " + pair(group->origin) + (group->visible ? "\n" : " hidden\n");
        std::vector<const dxksegment_s*> segments;
        for (const auto& segment : group->segments) segments.push_back(segment.get());
        // Same order as in drawing: by layer, and by order within a layer.
        std::ranges::sort(segments, {}, [](const dxksegment_s* s) { return std::pair(s->layer, s->order); });
        for (const dxksegment_s* s : segments) {
            text += "segment layer " + std::to_string(s->layer) + " class " + std::to_string(s->segmentClass) + " id " +
                    std::to_string(s->pickId);
            if (s->offset != Point_s{}) text += " moved " + pair(s->offset);
            text += std::string(s->visible ? "" : " hidden") + (s->highlight == 1 ? "" : " highlighted") + "\n";
            for (const Record_s& record : s->graphics.records) text += "  " + describe(s->graphics, record);
        }
    }
    if (!world->overlay.empty()) text += "overlay\n";
    // Of each overlay entry the first record is described.
    for (const Graphics_s& graphics : world->overlay) text += "  " + describe(graphics, graphics.records[0]);
    return text;
}

}  // namespace lineara
