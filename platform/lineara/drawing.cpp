/*
 * Turns drawing calls into stored primitives, using a pen whose state the calls share. The setters
 * change only the pen, and each primitive takes a copy of its look, so a setter affects only what
 * is drawn afterwards. The drawing functions lay out the points as the record kind demands and
 * pass them to Draw, which answers 1 for unusable numbers. From there a primitive goes into the
 * open segment, in that segment's coordinates, or with none open into the overlay of the current
 * world, in world coordinates.
 */
#include "lineara/drawing.h"

#include "lineara/explode.h"
#include "lineara/primitives.h"
#include "lineara/worlds.h"

namespace lineara {

namespace {

// Covers only the kind and the points. Primitives that differ just in look or text share a hash,
// and equal tells them apart.
size_t hashOf(const Graphics_s& g) {
    size_t hash = size_t(g.records[0].kind);
    for (const Point_s p : g.points) hash = hash * 1000003 ^ std::hash<double>()(p.x) ^ std::hash<double>()(p.y) << 1;
    return hash;
}

bool equal(const Graphics_s& a, const Graphics_s& b) {
    return a.records[0].kind == b.records[0].kind && a.looks == b.looks && a.points == b.points && a.texts == b.texts;
}

void drawOver(dxkworld_s* world, Graphics_s graphics) {
    world->reach = std::max(world->reach, graphics.reach);
    NoteArea(world, graphics.box, true);
    if (graphics.looks[0].inverted) {
        // Taken before the move below, which would leave nothing to hash.
        const size_t hash = hashOf(graphics);
        for (auto [i, end] = world->inverted.equal_range(hash); i != end; ++i)
            if (equal(*i->second, graphics)) {  // drawn twice: gone
                // The list entry goes first, because i still holds its iterator. Erasing from a
                // std::list leaves the other iterators in the map valid.
                world->overlay.erase(i->second);
                world->inverted.erase(i);
                return;
            }
        world->overlay.push_back(std::move(graphics));
        world->inverted.emplace(hash, std::prev(world->overlay.end()));
    } else {
        world->overlay.push_back(std::move(graphics));
    }
}

int moveTo(double x, double y) {
    if (!IsUsable(x) || !IsUsable(y)) return 1;
    Pen().at = {x, y};
    return 0;
}

}  // namespace

Pen_s& Pen() {
    static Pen_s pen;
    return pen;
}

bool IsUsable(double v) { return std::abs(v) <= 1e11; }  // false for not-a-number

// The first places points are positions and get converted; those after them are values such as a
// radius and are stored as given. The conversion overwrites the caller's points. All points are
// tested first, so a refused call stores nothing.
int Draw(Kind_e kind, const Look_s& asked, std::span<Point_s> points, size_t places, const char* text) {
    for (const Point_s p : points)
        if (!IsUsable(p.x) || !IsUsable(p.y)) return 1;
    Look_s look = asked;
    if (look.type != 254) {
        // Leftover soft values would make two otherwise equal looks differ, and an exclusive-or
        // primitive drawn again would not cancel the first.
        look.softType = 0;
        look.softScale = 1;
    }
    look.inverted = Pen().exclusiveOr;
    if (look.inverted) look.colour = look.fillColour = Pen().exclusiveOrColour;

    dxksegment_s* segment = Kit().open;
    if (!segment) {
        look.pickId = 0;
        Graphics_s graphics;
        graphics.Add(kind, look, points, text);
        drawOver(dxw_getcurrentworld(), std::move(graphics));
        return 0;
    }
    // With origin 100, scale 2 and offset 5, a world x of 130 becomes (130 - 100) / 2 - 5 = 10.
    for (size_t i = 0; i < places; ++i) points[i] = segment->group->FromWorld(points[i]) - segment->offset;
    segment->graphics.Add(kind, look, points, text);
    return 0;
}

int Draw(Kind_e kind, const Look_s& look, std::vector<Point_s> points, size_t places, const char* text) {
    return Draw(kind, look, std::span(points), places, text);
}

Point_s GroupScale() { return Kit().open ? Kit().open->group->scale : Point_s{1, 1}; }

std::vector<double> LinePattern(const Look_s& look) {
    static const std::vector<double> patterns[] = {{}, {}, {4, -2}, {8, -3}, {8, -2, 1, -2}, {1, -2}, {2, -1}, {4, -6}};
    if (look.type >= 0 && look.type < int(std::size(patterns))) return patterns[look.type];
    if (look.type != 254) return {};
    const auto found = Kit().softLineTypes.find(look.softType);
    if (found == Kit().softLineTypes.end()) return {};
    // A copy, so that scaling leaves the definition alone: {4, -2} at scale 0.5 gives {2, -1}.
    std::vector<double> pattern = found->second.pattern;
    for (double& piece : pattern) piece *= look.softScale;
    return pattern;
}

}  // namespace lineara

using namespace lineara;

int dxg_move(double x, double y) { return moveTo(x, y); }

int dxg_line(double x, double y) {
    Point_s line[] = {Pen().at, {x, y}};  // most of all that is drawn: no vector for it
    const int refused = Draw(Kind_e::Lines, Pen().look, std::span(line), 2);
    // Takes x and y again because Draw may have converted line[1] to group units. After a refusal
    // the pen stays where it was.
    return refused ? refused : moveTo(x, y);
}

int dxg_arc(double x, double y, double arc) {
    if (std::abs(arc) <= straight) return dxg_line(x, y);
    const int refused = Draw(Kind_e::Arc, Pen().look, {Pen().at, {x, y}, {arc, 0}}, 2);
    return refused ? refused : moveTo(x, y);
}

int dxg_point() { return Draw(Kind_e::Point, Pen().look, {Pen().at}, 1); }
// Draw converts only the centre, so the radius is divided here, by the x scale alone: 10 at scale
// 2 is stored as 5.
int dxg_circle(double radius) { return Draw(Kind_e::Circle, Pen().look, {Pen().at, {std::abs(radius / GroupScale().x), 0}}, 1); }
int ziv_g_circ(double radius) { return dxg_circle(radius); }

int dxg_fill(int count, double* x, double* y, double* arc) {
    if (count < 3) return 0;
    std::vector<Point_s> points;
    points.reserve(size_t(count) * 2);
    for (int i = 0; i < count; ++i) points.push_back({x[i], y[i]});
    const bool hasArcs = arc && std::any_of(arc, arc + count, [](double a) { return std::abs(a) > straight; });
    if (hasArcs)
        for (int i = 0; i < count; ++i) points.push_back({arc[i], 0});
    // Passing count as places keeps the arc values out of the conversion: four corners with arcs
    // make eight points, of which four are converted.
    return Draw(hasArcs ? Kind_e::ArcFill : Kind_e::Fill, Pen().look, std::move(points), count);
}

int dxg_setcolor(int colour) {
    Pen().look.colour = colour;
    return 0;
}

int dxg_setlinewidth(int width) {
    Pen().look.width = std::max(width, 1);
    return 0;
}

int dxg_setlinetype(int type) {
    Pen().look.type = type;
    return 0;
}

int ziv_g_setlt(int type) { return dxg_setlinetype(type); }

int dxg_setfill(int colour, int style) {
    Pen().look.fillColour = colour;
    Pen().look.fillStyle = style;
    return 0;
}

int ziv_g_setfill(int colour, int style) { return dxg_setfill(colour, style); }

int dxg_setsoftlinetype(int type, double scale, int, double) {
    Pen().look.softType = type;
    Pen().look.softScale = scale > 0 ? scale : 1;
    return 0;
}

// Looks keep only the number, so redefining it also changes what LinePattern answers for
// primitives already drawn. A count of 0 is accepted and means continuous.
int dxg_definesoftlinetype(int type, const char* name, int count, const double* pattern) {
    if (count < 0 || (count > 0 && !pattern) || !std::all_of(pattern, pattern + count, IsUsable)) return 1;
    Kit().softLineTypes[type] = {name ? name : "", {pattern, pattern + count}};
    return 0;
}

int dxg_setvisiblerange(double upTo, double from) {
    // A negative or not-a-number limit lifts the restriction at both ends; an upTo of 0 does not.
    const bool always = upTo < 0 || std::isnan(upTo) || std::isnan(from);
    Pen().look.upTo = always ? std::numeric_limits<double>::max() : upTo;
    Pen().look.from = always ? 0 : from;
    return 0;
}

int ziv_w_setdispf(int function) {
    Pen().exclusiveOr = function == 2;
    return 0;
}

int ziv_g_setxorcol(int colour) {
    Pen().exclusiveOrColour = colour;
    return 0;
}

int dxg_bitmap(double x, double y, int, double width, double height, char* name) {
    if (!name) return 1;
    const dxkgroup_s* group = dxw_getcurrentsegmentgroup();
    // Position and size come in group units. Draw expects a world position but leaves the size
    // alone, so without an open segment it is scaled here: width 10 at scale 2 becomes 20.
    const Point_s size = Kit().open ? Point_s{width, height} : Point_s{width * group->scale.x, height * group->scale.y};
    return Draw(Kind_e::Bitmap, Pen().look, {group->ToWorld(Point_s{x, y}), size}, 1, name);
}
