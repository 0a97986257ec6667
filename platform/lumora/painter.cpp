/*
 * Draws what a rectangle of a view shows onto a canvas, in five passes: solid, highlighted,
 * transparent, plain for library objects and symbols, and front. Paint sets up the canvas and the
 * volume to search; Draw then goes through the layers twice and sorts what it finds into the
 * passes. Objects become lit faces with edges, or bare lines where they are too thin to be seen.
 * Vertices, corners and lines gather in shared lists, which go to the canvas when they are full,
 * when the texture changes and at the end of a pass, so each pass must flush before the next one
 * begins.
 */
#include "lumora/painter.h"

#include <bit>
#include <cmath>

namespace lumora {

using geometry::Dot;
using geometry::Length;
using geometry::Normalised;

namespace {

constexpr size_t mostVertices = 32768;  // collected before they are drawn
constexpr double smallestSeen = 2;      // pixels, at a level-of-detail scale of 1
constexpr double fullEdges = 6;         // times that: from here on edges have their own colour
constexpr double barsDeeper = 5;        // pixels: lines win over the faces on which they lie, but bars don't lie on them
constexpr double creaseCosine = 0.94;   // faces that meet flatter than this show no edge between them

// The limit is 5.1, so an alpha of 5 is not drawn and one of 6 is.
bool isSeen(DxColour_s c) { return c.alpha >= 0.02 * 255; }
bool isOpaque(DxColour_s c) { return c.alpha >= 254; }
DxPoint_s unpacked(Normal_t n) { return DxPoint_s{double(n[0]), double(n[1]), double(n[2])} * (1.0 / 127); }
DxPoint_s shares(DxColour_s c) { return DxPoint_s{double(c.red), double(c.green), double(c.blue)} * (1.0 / 255); }

class Painter_c {
public:
    Painter_c(Canvas_c& c, const Sight_s& s) : canvas(c), sight(s), projector(s.projector) {}

    void Draw(const Volume_s& seen) {
        std::vector<Thing_s> highlighted, transparent;
        canvas.Begin(Canvas_c::Solid);
        visit(seen, false, [&](Thing_s&& thing) {
            const bool isGlass = isSeen(thing.look.a) && !isOpaque(thing.look.a) && !isThin(thing.item.geometry);
            // A copy, because the thing itself goes on to solid, now or with the highlighted ones.
            // That draws its edges but leaves out faces that are not opaque.
            if (isGlass) transparent.push_back(thing);
            thing.look.isHighlighted ? highlighted.push_back(std::move(thing)) : solid(thing);
        });
        flush();

        canvas.Begin(Canvas_c::Highlighted);
        for (const Thing_s& thing : highlighted) solid(thing);
        flush();
        // solid leaves this at the value of its last object. After a bar, the passes that follow
        // would be pushed back too.
        deeper = 0;

        canvas.Begin(Canvas_c::Transparent);
        // Farthest first: a depth of 30 sorts as -30, before -10. Leaving out the position of the
        // eye shifts all depths alike, and equal ones keep the order of the visit.
        std::ranges::stable_sort(transparent, {}, [this](const Thing_s& t) { return -Dot(t.item.geometry.centre, projector.direction); });
        for (const Thing_s& thing : transparent) litFaces(thing.item.geometry, thing.look.a);
        flush();

        canvas.Begin(Canvas_c::Plain);
        std::vector<Thing_s> front;
        visit(seen, true, [&](Thing_s&& thing) { thing.isInFront ? front.push_back(std::move(thing)) : plain(thing); });
        flush();

        canvas.Begin(Canvas_c::Front);
        for (const Thing_s& thing : front) plain(thing);
        flush();
    }

private:
    struct Thing_s {
        Item_s item;
        Look_s look;
        bool isBar = false;      // in concrete
        bool isInFront = false;  // symbols with a texture or switch C: letters, icons, handles, which often stand inside a body
    };

    // Always in the same order, so that a part of the picture comes out as it does in the whole.
    template <class Visitor>
    void visit(const Volume_s& seen, bool libraries, Visitor&& visitor) {
        const Pixels_s pixels{projector};
        for (const int handle : sight.scene->layers) {
            Layer_c& layer = *sight.shown->context.layers.Get(handle);
            if ((layer.kind == 2 || layer.kind == 3) != libraries) continue;
            std::vector<int> objects = layer.Find(seen, pixels);
            std::ranges::sort(objects);
            int lastIndex = 0, style = 0, stateSet = 0;
            for (const int object : objects) {
                const int index = sight.shown->VisibleIndex(layer, object);
                if (!index) continue;
                // Neighbours mostly share an index, so style and state set are looked up only when
                // it changes. No visible index is 0, so the first object of a layer always gets
                // its own.
                if (std::exchange(lastIndex, index) != index) {
                    sight.shown->GetStyle(handle, index, &style);
                    sight.shown->GetStateSet(handle, index, &stateSet);
                }
                Thing_s thing{layer.Get(object, pixels), layer.LookOf(object, style, stateSet)};
                thing.isInFront = layer.kind == 3 && (thing.look.texture || thing.look.switches & 4);
                constexpr uint8_t switchG = 64;  // wires of meshes
                // Bars have one colour, kept as that of the faces. Their edges and sticks take it
                // from here.
                if (layer.kind == 5) thing.look.b = thing.look.a;
                thing.isBar = layer.kind == 5 || thing.look.switches & switchG;
                if (thing.item.geometry && seen.Touches(thing.item.box)) visitor(std::move(thing));
            }
        }
    }

    // The size in metres below which nothing is made out, where the object is nearest.
    double grain(const Geometry_s& g) const {
        // The box must lie evenly around the centre. Half of it, measured along the view, leads
        // from the depth of the centre to that of the nearest corner.
        const DxPoint_s half = g.box.max - g.centre, d = projector.direction;
        const double depth = Dot(g.centre - projector.position, d) - Dot(half, {std::abs(d.x), std::abs(d.y), std::abs(d.z)});
        // With pixels of 0.01 m at that depth and a scale of 1 this gives 0.02 m, with a scale of
        // 2 it gives 0.01 m: a larger scale keeps faces longer.
        return projector.Pixel(depth) * smallestSeen / sight.camera.lodScale;
    }
    // Objects without faces are never thin: their lines are drawn as they are.
    bool isThin(const Geometry_s& g) const { return !g.shape->triangles.empty() && g.shape->thickness < grain(g); }

    void solid(const Thing_s& thing) {
        const Geometry_s& g = thing.item.geometry;
        const Look_s& look = thing.look;
        deeper = thing.isBar ? barsDeeper : 0;
        if (isThin(g)) return sticks(g, look);
        if (isOpaque(look.a)) litFaces(g, look.a);
        if (!isSeen(look.b)) return;
        const DxColour_s colour = edgeColour(g, look);
        for (const Line_s& l : g.shape->lines) {
            const DxPoint_s a = g.Point(l.a);
            if (l.GetKind() != Line_s::Crease || isCreaseSeen(l, a)) line(a, g.Point(l.b), colour, look.mode);
        }
    }

    // The edges of a thin object cover its faces. They take on the colour of its stick, so that nothing jumps where one turns into the
    // other.
    DxColour_s edgeColour(const Geometry_s& g, const Look_s& look) const {
        if (g.shape->sticks.empty() || g.shape->thickness >= fullEdges * grain(g)) return look.b;
        // From 0 where the object is as thick as the grain, and so just no longer a stick, to 1 at
        // six times that. At 3.5 times it is 0.5, and a red of 40 in the stick and 200 in the
        // edges gives 120.
        const double share = (g.shape->thickness / grain(g) - 1) / (fullEdges - 1);
        const DxColour_s stick = stickColour(g, look);
        const auto mixed = [share](unsigned char from, unsigned char to) { return (unsigned char)(from + (to - from) * share + 0.5); };
        return {mixed(stick.red, look.b.red), mixed(stick.green, look.b.green), mixed(stick.blue, look.b.blue), look.b.alpha};
    }

    // That of the faces, unless the edges show more: as in wire frames, with hidden lines on black faces, and in most highlights.
    DxColour_s stickColour(const Geometry_s& g, const Look_s& look) const {
        const auto brightness = [](DxColour_s c) { return c.red + c.green + c.blue; };
        const bool hasEdges = isSeen(look.b) && !g.shape->lines.empty();
        if (hasEdges && (!isOpaque(look.a) || brightness(look.b) >= brightness(look.a))) return look.b;
        // Lit on its side that faces the eye.
        const DxPoint_s along = Normalised(g.Point(g.shape->sticks[1].data()) - g.Point(g.shape->sticks[0].data())),
                        eye = -projector.direction;
        // What is left of the direction to the eye after taking away its part along the stick: the
        // normal of the side that is seen. When the stick points within about 6 degrees of the eye
        // too little is left to go by, and the eye direction itself serves.
        const DxPoint_s side = eye - along * Dot(eye, along);
        return lit(look.a, g.centre, Length(side) > 0.1 ? Normalised(side) : eye);
    }

    bool isCreaseSeen(const Line_s& l, DxPoint_s at) const {
        const DxPoint_s one = unpacked(l.normal1), other = unpacked(l.normal2), eye = towardsEye(at);
        // Faces that meet at more than about 20 degrees always show their edge. Flatter ones show
        // it only as an outline, where one face is turned to the eye and the other away.
        return Dot(one, other) < creaseCosine || (Dot(one, eye) > 0) != (Dot(other, eye) > 0);
    }

    void sticks(const Geometry_s& g, const Look_s& look) {
        const bool hasFaces = isSeen(look.a), hasEdges = isSeen(look.b) && !g.shape->lines.empty();
        if (!hasFaces && !hasEdges) return;
        const DxColour_s colour = stickColour(g, look);
        const int width = hasEdges ? look.mode : 1;
        const double pixel = projector.Pixel(Dot(g.centre - projector.position, projector.direction));
        const DxPoint_s first = g.Point(g.shape->sticks[0].data()), last = g.Point(g.shape->sticks[1].data());
        // The cross product with a unit vector is the length of the stick as seen across the view.
        // Below a pixel a line would have next to no length in the picture.
        const bool isEndOn = g.shape->sticks.size() == 2 && Length(geometry::Cross(last - first, Normalised(towardsEye(g.centre)))) < pixel;
        if (isEndOn || Length(g.box.max - g.box.min) < grain(g)) {  // a dot
            // 0.6 to each side makes the dot 1.2 times as long as it is wide.
            const DxPoint_s half = projector.right * (pixel * width * 0.6);
            return line(g.centre - half, g.centre + half, colour, width);
        }
        for (size_t i = 1; i < g.shape->sticks.size(); i += 2)
            line(g.Point(g.shape->sticks[i - 1].data()), g.Point(g.shape->sticks[i].data()), colour, width);
    }

    void litFaces(const Geometry_s& g, DxColour_s colour) {
        const auto first = uint32_t(vertices.size());
        for (const Vertex_s& v : g.shape->vertices) {
            // Vertices are floats relative to the centre; the sum is made in doubles.
            const DxPoint_s p = g.centre + DxPoint_s{v.x, v.y, v.z};
            vertices.push_back(vertex(p, lit(colour, p, unpacked(v.normal))));
        }
        addCorners(g, first);
    }

    void plain(const Thing_s& thing) {  // library objects and symbols
        const Item_s& item = thing.item;
        const Look_s& look = thing.look;
        const Geometry_s& g = item.geometry;
        if (!isSeen(look.a)) return;
        auto& textures = sight.shown->context.textures;
        const auto found = g.shape->uv.empty() ? textures.end() : textures.find(look.texture);
        // All collected faces go out with one texture, so those of the old one must be drawn
        // before it changes. An object without faces leaves the texture alone, which spares a
        // flush.
        if (Texture_s* wanted = found == textures.end() ? nullptr : &found->second; wanted != texture && !g.shape->triangles.empty()) {
            flushFaces();
            texture = wanted;
        }
        // Taken after the flush above, which empties the list and would make an earlier number
        // wrong.
        const auto first = uint32_t(vertices.size());
        for (size_t i = 0; i < g.shape->vertices.size(); ++i) {
            const Vertex_s& v = g.shape->vertices[i];
            vertices.push_back(vertex(item.place(g.centre + DxPoint_s{v.x, v.y, v.z}), look.a));
            if (!g.shape->uv.empty()) {
                vertices.back().u = g.shape->uv[2 * i];
                vertices.back().v = g.shape->uv[2 * i + 1];
            }
        }
        addCorners(g, first);
        for (const Line_s& l : g.shape->lines) line(item.place(g.Point(l.a)), item.place(g.Point(l.b)), look.a, look.mode);
    }

    // Not of unit length in perspective. Callers use its sign or normalise it.
    DxPoint_s towardsEye(DxPoint_s at) const { return projector.isPerspective ? projector.position - at : -projector.direction; }

    DxColour_s lit(DxColour_s c, DxPoint_s at, DxPoint_s normal) const {
        if (Dot(normal, towardsEye(at)) < 0) normal = -normal;  // seen from behind
        DxPoint_s shine = shares(sight.shown->ambient);
        for (const auto& [handle, light] : sight.shown->lights) {
            // Both kinds give a way that leads from the surface to the light, and distance does
            // not weaken it. A light exactly at the point has a facing of 0 and drops out before
            // the division by its length.
            const DxPoint_s way = light.kind == 1 ? light.position - at : light.direction;
            if (const double facing = Dot(normal, way); facing > 0) shine += shares(light.colour) * (facing / Length(way));
        }
        // Several lights may add up to more than 1: a value of 200 becomes 100 at a share of 0.5,
        // and stays 200 at 1.5.
        const auto part = [](unsigned char value, double share) { return (unsigned char)(value * std::min(share, 1.0) + 0.5); };
        return {part(c.red, shine.x), part(c.green, shine.y), part(c.blue, shine.z), c.alpha};
    }

    Paint_s vertex(DxPoint_s p, DxColour_s colour) const {
        // Relative to the eye before it is cut down to floats, so that large model coordinates
        // don't cost precision.
        DxPoint_s seen = projector.Turned(p - projector.position);
        if (deeper > 0 && seen.z > 0) {
            // In perspective the point moves along its ray, so it stays at the same place in the
            // picture: at a depth of 10 with pixels of 0.01 m, by is 0.05 and the factor 1.005. In
            // a parallel view a change of depth alone does that.
            const double by = deeper * projector.Pixel(seen.z);
            if (projector.isPerspective)
                seen = seen * (1 + by / seen.z);
            else
                seen.z += by;
        }
        return {float(seen.x), float(seen.y), float(seen.z), colour};
    }

    void addCorners(const Geometry_s& g, uint32_t first) {
        for (const uint32_t corner : g.shape->triangles) corners.push_back(first + corner);
        // Only after a whole object, as its corners count on its vertices being in the same list.
        // A list may therefore grow beyond the limit by one object.
        if (vertices.size() >= mostVertices) flushFaces();
    }

    void line(DxPoint_s a, DxPoint_s b, DxColour_s colour, int width) {
        // The width must be a power of two up to 8: its trailing zero bits are the number of the
        // list, 3 for 8. flush turns that back into the width.
        std::vector<Paint_s>& ends = lines[std::countr_zero(unsigned(width))];
        ends.push_back(vertex(a, colour));
        ends.push_back(vertex(b, colour));
        if (ends.size() >= mostVertices) flush();
    }

    void flushFaces() {
        canvas.Triangles(vertices, corners, texture);
        vertices.clear();
        corners.clear();
    }

    void flush() {
        // Faces first: whatever fills up, the faces of an object reach the canvas no later than
        // its lines.
        flushFaces();
        for (int i = 0; i < 4; ++i) {
            canvas.Lines(lines[i], 1 << i);
            lines[i].clear();
        }
    }

    Canvas_c& canvas;
    const Sight_s& sight;
    const Projector_c& projector;
    std::vector<Paint_s> vertices, lines[4];  // lines by width: 1, 2, 4 and 8
    std::vector<uint32_t> corners;
    // Null until plain sets it, so the lit faces of the earlier passes go out without one.
    Texture_s* texture = nullptr;
    double deeper = 0;  // pixels
};

Fog_s fogOf(const Sight_s& sight, DxColour_s ground) {
    const Camera_s& c = sight.camera;
    if (c.fogMode != 2) return {sight.depths.first, sight.depths.second, c.fogMode ? 0.7 : 0, ground};
    // Start and end are shares of the way through the sphere. With its centre at a depth of 50 and
    // a radius of 20 the near side is at 30, and a start of 0.25 lies at 40.
    const double nearSide = Dot(c.sphereCentre - c.position, sight.projector.direction) - c.sphereRadius;
    return {nearSide + 2 * c.sphereRadius * c.fogStart, nearSide + 2 * c.sphereRadius * c.fogEnd, 0.2, ground};  // a haze: colours stay
}

}  // namespace

void Paint(Canvas_c& canvas, const Sight_s& sight, const DxRectangle_s& rectangle, DxColour_s ground) {
    const std::vector<DxPlane_s>& cut = sight.shown->clipPlanes;
    canvas.Limit(rectangle);
    canvas.Look(sight.projector, sight.depths.first, sight.depths.second, cut, fogOf(sight, ground));
    // Wider by the widest stroke, so that an object just outside the rectangle whose lines reach
    // into it is found as well.
    Volume_s seen = sight.projector.Widened(sight.projector.VolumeOf(rectangle), widestStroke);
    for (const DxPlane_s& q : cut)  // a millimetre wider, so that the frame which is drawn in a plane is always found
        seen.planes.push_back({q.a, q.b, q.c, q.d + 0.001 * Length({q.a, q.b, q.c})});
    // The widened planes only choose what is visited; the canvas was given the exact ones.
    Painter_c(canvas, sight).Draw(seen);
}

}  // namespace lumora
