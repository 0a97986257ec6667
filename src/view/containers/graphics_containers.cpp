/*
 * Cuts scenes with movable planes and draws each plane as an outline around its container's box
 * with a handle at its point. Containers and planes live in two maps under number handles, and a
 * plane knows its container by number. A changed plane is drawn anew by redraw, and
 * refreshClipping hands the container's whole set of planes to the attached scenes. A drag begins
 * with dzx_clipplanestartdrag, which records the pointer and the plane; dzx_clipplanedrag then
 * works out the new point from that record and passes it to dzx_clipplaneset, until the drag is
 * ended or the plane deselected or deleted.
 */
#include "view/containers/graphics_containers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <set>

#include "geometry/segments.h"
#include "os/input.h"
#include "view/kit/dzx_cameras.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_interactor.h"
#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_scenes.h"
#include "view/kit/dzx_symbols.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

constexpr int refused = 1, noContainer = 2, noPlane = 3;

// The ray serves to meet planes in space; the pixels are for views in which the ray gives no hold
// on the movement.
struct Pointer_s {
    int window = 0, x = 0, y = 0;
    Vector_c origin, direction;
};

// Stays as it was at the start of the drag. Steps are computed from here and not from the step
// before, so rounding does not add up.
struct Drag_s {
    int plane, interactor;
    Pointer_s start;
    Vector_c hit, point;  // where the plane was taken, and its own point then
};

// A handle of 0 means not made yet, which release relies on when creation stops halfway.
struct Container_s {
    int kit = 0;
    int outlineLayer = 0, style = 0, handleLayer = 0, textures = 0;
    int idle = 0, selected = 0, fill = 0, idleHandle = 0, selectedHandle = 0;  // materials
    Vector_c min{-1, -1, -1}, max{1, 1, 1};
    std::set<std::pair<int, int>> attachments{};  // scene and scene context
    std::optional<Drag_s> drag{};
};

struct Plane_s {
    int container;
    Vector_c point, normal;
    dzxClipPlaneState_e state = DZ_PLANE_IDLE;
    int outline = 0, fill = 0, handle = 0;  // the kit deletes their instances with them
};

// Entries of a map stay in place while others come and go, so pointers from find hold until their
// own entry is erased.
std::map<int, Container_s> containers;
std::map<int, Plane_s> planes;
// Raised before use and never lowered, so 0 is free to mean none and a deleted handle does not
// come back.
int lastContainer = 0, lastPlane = 0;

template <class Value_t>
Value_t* find(std::map<int, Value_t>& map, int id) {
    const auto found = map.find(id);
    return found == map.end() ? nullptr : &found->second;
}

// One sum covers both vectors, as it is not finite when any coordinate is infinite or not a
// number. The normal need not have unit length.
bool isPlane(const Vector_c& point, const Vector_c& normal) {
    return std::isfinite(Length(point) + Length(normal)) && Length(normal) > 1e-8;
}

// Answers two unit vectors in the plane, at right angles to each other. For n = (1, 0, 0) they are
// (0, -1, 0) and (0, 0, 1). For n = (0, 0, 1) the first attempt has no length, and the other
// branch gives (1, 0, 0) and (0, -1, 0).
std::array<Vector_c, 2> axesOf(const Vector_c& n) {
    if (const Vector_c a{n.y, -n.x, 0}; Length(a) > 0.01) return {Normalised(a), Normalised(Cross(a, n))};
    const Vector_c b = Normalised({0, -n.z, n.y});
    return {Normalised(Cross(n, b)), b};
}

// ---- Looks

constexpr int iconSide = 32;
using Texel_t = std::array<unsigned char, 4>;

// A pair of scissors, blades up. Each half is a tapering blade that runs through the pivot to the loop on the other side.
std::vector<Texel_t> scissors(Texel_t bladeColour, Texel_t loopColour) {
    std::vector<Texel_t> texels(iconSide * iconSide, {254, 254, 254, 0});
    for (const double side : {-1, 1}) {
        const Vector_c tip{16 + 7 * side, 1.5, 0}, heel{16 - 3.5 * side, 20, 0}, loop{16 - 6.5 * side, 25, 0};
        for (size_t i = 0; i < texels.size(); ++i) {
            // The middle of the texel; the division is between whole numbers and gives the row,
            // counted from the side of the tips.
            const Vector_c p{i % iconSide + 0.5, i / iconSide + 0.5, 0};
            const double along = geometry::PlaceOnSegment(p, tip, heel);
            // How far the texel lies within the blade, whose half width grows from 1 at the tip to
            // 2.5 and then stays.
            const double inBlade = std::min(1 + 3.5 * along, 2.5) - Distance(p, tip + (heel - tip) * along);
            // The same for the loop, a ring with radii from 2.2 to 6.2 around its centre.
            const double inLoop = 2 - std::abs(Distance(p, loop) - 4.2);
            const double inside = std::max(inBlade, inLoop);
            // Less than one texel from the edge becomes a dark rim. The second half is painted
            // over the first where they cross.
            if (inside > 0) texels[i] = inside < 1 ? Texel_t{5, 20, 56, 255} : inBlade > inLoop ? bladeColour : loopColour;
        }
    }
    return texels;
}

int handleMaterial(const Container_s& c, const std::vector<Texel_t>& icon) {
    int texture = 0, material = 0;
    dzx_resourcecreatetexture(c.kit, c.textures, 3, iconSide, iconSide, icon.data(), &texture);
    dzx_symbollibrarycreatematerial(c.kit, c.handleLayer, &material);
    dzx_symbolmaterialsetcolour(c.kit, c.handleLayer, material, {1, 1, 1, 1});
    dzx_symbolmaterialsetswitcha(c.kit, c.handleLayer, material, false);
    dzx_symbolmaterialsetswitchd(c.kit, c.handleLayer, material, true);
    dzx_symbolmaterialsettexture(c.kit, c.handleLayer, material, texture);
    return material;
}

// Needs the style to exist, as colour, width and switches are set for it; dzx_containerattach puts
// that style to use in a scene.
int outlineMaterial(const Container_s& c, dzxColour_s colour, int width) {
    int material = 0;
    dzx_layerobjlibcreatematerial(c.kit, c.outlineLayer, &material);
    dzx_layerobjlibmaterialsetcolor(c.kit, c.outlineLayer, c.style, material, 0, colour);
    dzx_layerobjlibmaterialsetmode(c.kit, c.outlineLayer, c.style, material, 0, width);
    for (const auto set : {dzx_layerobjlibmaterialsetswitcha, dzx_layerobjlibmaterialsetswitchc, dzx_layerobjlibmaterialsetswitchd})
        set(c.kit, c.outlineLayer, c.style, material, 0, false);
    return material;
}

void release(const Container_s& c) {  // whatever it has got so far
    // The style goes first, because deleting it takes the handle of its layer.
    if (c.style) dzx_layerobjlibdeletestyle(c.kit, c.outlineLayer, c.style);
    for (const int layer : {c.outlineLayer, c.handleLayer})
        if (layer) dzx_deletelayer(c.kit, layer);
    if (c.textures) dzx_deleteresourcemanager(c.kit, c.textures);
}

// ---- Planes in the kit

void erase(Plane_s& plane) {
    // Throws when the container is gone, so planes have to be deleted before their container.
    const Container_s& c = containers.at(plane.container);
    for (const int object : {plane.outline, plane.fill})
        if (object) dzx_layerobjlibobjectdelete(c.kit, c.outlineLayer, object);
    if (plane.handle) dzx_symbollibrarydeletesymbol(c.kit, c.handleLayer, plane.handle);
    // Back to 0, so that erasing twice does nothing and redraw starts from an empty plane.
    plane.outline = plane.fill = plane.handle = 0;
}

// Projects the eight corners of the box on the two axes of the plane and takes the extent. For a
// box from -1 to 1 and a plane through the origin facing z, that is -1 to 1 both ways before the
// margin. The four corners are answered in order around the rectangle.
std::array<Vector_c, 4> rectangleOf(const Plane_s& plane, const Container_s& c) {  // around the box, relative to the point
    constexpr double margin = 0.1;
    const auto [a, b] = axesOf(plane.normal);
    geometry::Extrema_c bounds;
    for (const double x : {c.min.x, c.max.x})
        for (const double y : {c.min.y, c.max.y})
            for (const double z : {c.min.z, c.max.z}) {
                const Vector_c corner = Vector_c{x, y, z} - plane.point;
                bounds.Add(Vector_c{Dot(corner, a), Dot(corner, b), 0});
            }
    bounds.Grow(margin);
    const Vector_c &low = bounds.min, &high = bounds.max;
    return {a * low.x + b * low.y, a * high.x + b * low.y, a * high.x + b * high.y, a * low.x + b * high.y};
}

void redraw(Plane_s& plane) {
    erase(plane);
    const Container_s& c = containers.at(plane.container);
    const auto rectangle = rectangleOf(plane, c);
    const auto place = [&](auto setShapes, std::initializer_list<int> corners, int material) {  // of four shapes
        std::vector<float> points;
        // Floats hold just the offsets from the plane's point, which is set on the instance. At
        // coordinates around a million metres a float moves in steps of 6 centimetres.
        for (const int i : corners) points.insert(points.end(), {float(rectangle[i].x), float(rectangle[i].y), float(rectangle[i].z)});
        int object = 0, instance = 0;
        dzx_layerobjlibobjectcreate(c.kit, c.outlineLayer, &object);
        setShapes(c.kit, c.outlineLayer, object, 4, points.data());
        dzx_layerobjlibobjectsetmaterial(c.kit, c.outlineLayer, object, material);
        dzx_layerobjlibinstancecreate(c.kit, c.outlineLayer, object, &instance);
        dzx_layerobjlibinstancesetposition(c.kit, c.outlineLayer, instance, plane.point);
        return object;
    };
    const bool isIdle = plane.state == DZ_PLANE_IDLE;
    // The pairs 3-2, 2-1, 1-0 and 0-3 are the four sides.
    plane.outline = place(dzx_layerobjlibobjectsetlines, {3, 2, 2, 1, 1, 0, 0, 3}, isIdle ? c.idle : c.selected);
    if (plane.state == DZ_PLANE_DRAGGED)
        plane.fill = place(dzx_layerobjlibobjectsettriangles, {0, 1, 3, 1, 2, 3, 1, 0, 3, 2, 1, 3}, c.fill);

    // Two triangles of three corners, each corner with x, y and then its place in the texture.
    constexpr double quad[] = {-15, -15, 0, 1, 16, -15, 1, 1, 16, 16, 1, 0, -15, -15, 0, 1, 16, 16, 1, 0, -15, 16, 0, 0};
    int instance = 0;
    dzx_symbollibrarycreatesymbol(c.kit, c.handleLayer, &plane.handle);
    dzx_symbolsetmaterial(c.kit, c.handleLayer, plane.handle, isIdle ? c.idleHandle : c.selectedHandle);
    dzx_symboladdtexturedtriangles(c.kit, c.handleLayer, plane.handle, 2, quad);
    dzx_symbollibrarycreateinstance(c.kit, c.handleLayer, plane.handle, &instance);
    dzx_symbolinstancesetposition(c.kit, c.handleLayer, instance, plane.point);
}

void refreshClipping(int container) {
    std::vector<DxPlane_s> kept;
    for (const int id : dzx_containergetplanes(container)) {
        const Vector_c &point = planes.at(id).point, &n = planes.at(id).normal;
        // The signs are turned so that the value is positive on the side the normal points away
        // from. For the point (0, 0, 5) and the normal (0, 0, 1) this gives 0, 0, -1, 5: z = 3
        // yields 2, and z = 7 yields -2.
        kept.push_back({-n.x, -n.y, -n.z, Dot(n, point)});
    }
    const Container_s& c = containers.at(container);
    // Sends the whole list, so a plane just deleted disappears from it, and an empty list goes out
    // when the last one is gone.
    for (const auto& [scene, context] : c.attachments) dzx_scenecontextsetclipplanes(c.kit, scene, context, kept);
}

// Layers belong to a scene and not to its contexts, so attaching and detaching ask here whether
// another context still uses the scene.
bool isInScene(const Container_s& c, int scene) {
    return std::ranges::any_of(c.attachments, [&](const auto& attachment) { return attachment.first == scene; });
}

// ---- The pointer

std::optional<Pointer_s> pointerOf(int kit, int interactor) {
    Pointer_s pointer;
    int width = 0, height = 0;
    // The kit's calls answer 0 when done; without the ray or the pixels there is no pointer at
    // all.
    if (dzx_interactorgetpointerray(kit, interactor, &pointer.window, &pointer.origin, &pointer.direction) ||
        dzx_interactorgetpointer(kit, interactor, &pointer.window, &pointer.x, &pointer.y, &width, &height))
        return std::nullopt;
    return pointer;
}

Vector_c hitOf(const Pointer_s& pointer, const Plane_s& plane) {  // seen edge-on, it is hit where the ray passes its point
    const Vector_c toPoint = plane.point - pointer.origin, n = Normalised(plane.normal), &d = pointer.direction;
    // With the ray from (0, 0, 10) down z and a plane at z = 2, the distance is -8 / -1 = 8. When
    // the ray runs along the plane that division would blow up, so the nearest place to the
    // plane's point is taken.
    return pointer.origin + d * (std::abs(Dot(d, n)) > 1e-6 ? Dot(toPoint, n) / Dot(d, n) : Dot(toPoint, d));
}

Vector_c draggedPoint(const Plane_s& plane, const Drag_s& drag, const Pointer_s& now) {
    constexpr int shiftKey = 16;
    const Vector_c n = Normalised(plane.normal), &d = now.direction, w = now.origin - drag.hit;
    const double cosine = Dot(d, n);
    // Where the view gives no hold, right and up is forwards.
    const double step = Length(w - d * Dot(w, d)) * ((now.x - drag.start.x) - (now.y - drag.start.y));
    // With shift the point goes where the ray meets the plane, so the handle slides within it.
    // Within about 3 degrees of edge-on that meeting place would run far away, and the point moves
    // along the normal instead.
    if (os::GetKeyState(shiftKey)) return std::abs(cosine) < 0.05 ? drag.hit + n * step : hitOf(now, plane);
    // Finds the place on the normal through the hit that is nearest to the ray. With the hit at
    // the origin, n along z and a ray from (10, 0, 3) along -x, it is 3 forwards. Looking along
    // the normal the divisor nears 0, hence the limit of 0.999. The shift is added to the old
    // point, not the hit, so the plane does not jump when it is taken.
    return drag.point + n * (std::abs(cosine) > 0.999 ? step : (Dot(n, w) - cosine * Dot(d, w)) / (1 - cosine * cosine));
}

// Turns a size on the screen into metres at the given place, so that markers look equally large
// near and far. When the camera gives no answer it is 1.
double markerLength(int kit, int window, const Vector_c& at) {  // 20 pixels across and down
    double x = 0, y = 0, depth = 0;
    Vector_c origin, direction;
    if (dzx_cameraworldtoscreen(kit, window, 0, at, &x, &y, &depth) ||
        dzx_camerascreentoworld(kit, window, 0, x + 20, y + 20, &origin, &direction))
        return 1;
    // Goes as far along the shifted ray as the place is from its origin, and measures the gap
    // between the two.
    return Distance(origin + direction * Distance(at, origin), at);
}

}  // namespace

// ---- Containers

int dzx_containercreate(int glWorld, const dzxContainerLooks_s& looks) {
    // Drawn at the first call and shared by later containers; each container makes its own
    // textures from them.
    static const auto idleIcon = scissors({126, 151, 211, 255}, {191, 206, 239, 255});
    static const auto selectedIcon = scissors({232, 235, 252, 255}, {232, 235, 252, 255});
    Container_s c{glWorld};
    // Stops at the first failure, which leaves the later handles at 0, so release frees what was
    // made.
    if (dzx_createobjlibrarylayer(glWorld, &c.outlineLayer) || dzx_layerobjlibcreatestyle(glWorld, c.outlineLayer, &c.style) ||
        dzx_createsymbollibrarylayer(glWorld, &c.handleLayer) || dzx_createresourcemanager(glWorld, 1, &c.textures)) {
        release(c);
        return 0;
    }
    dzx_symbollibrarysetscale(glWorld, c.handleLayer, 0.1);
    c.idle = outlineMaterial(c, looks.idle, looks.idleWidth);
    c.selected = outlineMaterial(c, looks.selected, looks.selectedWidth);
    c.fill = outlineMaterial(c, looks.fill, 1);
    c.idleHandle = handleMaterial(c, idleIcon);
    c.selectedHandle = handleMaterial(c, selectedIcon);
    containers[++lastContainer] = c;
    return lastContainer;
}

int dzx_containerdelete(int container) {
    const Container_s* c = find(containers, container);
    if (!c) return noContainer;
    // Loops over a copy, since detaching erases from the set. Detaching comes first so that
    // deleting the planes has no scenes left to refresh.
    for (const auto& [scene, context] : std::set(c->attachments)) dzx_containerdetach(container, scene, context);
    for (const int plane : dzx_containergetplanes(container)) dzx_clipplanedelete(plane);
    // Uses the entry in the map, so it has to come before the entry is erased.
    release(*c);
    containers.erase(container);
    return 0;
}

int dzx_containersetbox(int container, DxPoint_s min, DxPoint_s max) {
    Container_s* c = find(containers, container);
    // The distance is not finite when a coordinate is bad. The corners may come in either order,
    // because rectangleOf tries all combinations.
    if (!c || !std::isfinite(Distance(min, max))) return refused;
    c->min = min;
    c->max = max;
    // The box shapes the outlines and not the clipping, so the scenes need no refresh.
    for (const int plane : dzx_containergetplanes(container)) redraw(planes.at(plane));
    return 0;
}

int dzx_containerattach(int container, int scene, int sceneContext) {
    Container_s* c = find(containers, container);
    if (!c) return noContainer;
    // Asked before the new pair goes into the set; afterwards the scene would seem to have its
    // layers already.
    if (!isInScene(*c, scene))
        for (const int layer : {c->outlineLayer, c->handleLayer}) dzg_sceneattachlayer(c->kit, scene, layer);
    c->attachments.insert({scene, sceneContext});
    dzx_scenecontextsetlayerstyle(c->kit, scene, sceneContext, c->outlineLayer, c->style);
    refreshClipping(container);
    return 0;
}

int dzx_containerdetach(int container, int scene, int sceneContext) {
    Container_s* c = find(containers, container);
    if (!c || !c->attachments.erase({scene, sceneContext})) return noContainer;
    dzx_scenecontextsetclipplanes(c->kit, scene, sceneContext, {});
    // Asked after the pair is erased, so the layers leave with the last context of the scene.
    if (!isInScene(*c, scene))
        for (const int layer : {c->outlineLayer, c->handleLayer}) dzg_scenedetachlayer(c->kit, scene, layer);
    return 0;
}

// ---- Planes

int dzx_clipplanecreate(int container, DxPoint_s point, DxPoint_s normal) {
    if (!containers.contains(container) || !isPlane(point, normal)) return 0;
    planes.emplace(++lastPlane, Plane_s{container, point, normal});
    // The plane has to be in the map first, as this call looks it up to draw it and to clip the
    // scenes.
    dzx_clipplaneset(lastPlane, point, normal);
    return lastPlane;
}

int dzx_clipplanedelete(int plane) {
    // Taken out of the map first, so that refreshClipping no longer finds it, while the node keeps
    // it alive for erase.
    const auto gone = planes.extract(plane);
    if (!gone) return noPlane;
    erase(gone.mapped());
    // A drag left behind would make dzx_clipplanestartdrag refuse the container's other planes.
    if (auto& drag = containers.at(gone.mapped().container).drag; drag && drag->plane == plane) drag.reset();
    refreshClipping(gone.mapped().container);
    return 0;
}

int dzx_clipplaneset(int plane, DxPoint_s point, DxPoint_s normal) {
    Plane_s* found = find(planes, plane);
    if (!found) return noPlane;
    if (!isPlane(point, normal)) return refused;
    found->point = point;
    found->normal = normal;
    redraw(*found);
    refreshClipping(found->container);
    return 0;
}

int dzx_clipplaneget(int plane, DxPoint_s* point, DxPoint_s* normal) {
    const Plane_s* found = find(planes, plane);
    // Without such a plane the two outputs are left untouched.
    if (!found) return noPlane;
    *point = found->point;
    *normal = found->normal;
    return 0;
}

dzxClipPlaneState_e dzx_clipplanegetstate(int plane) { return planes.contains(plane) ? planes.at(plane).state : DZ_PLANE_IDLE; }

// A copy of the handles in order of creation, so callers may delete planes while they go through
// it.
std::vector<int> dzx_containergetplanes(int container) {
    std::vector<int> own;
    for (const auto& [id, plane] : planes)
        if (plane.container == container) own.push_back(id);
    return own;
}

int dzx_containernearestplane(int container, int glWindow, double x, double y, double* pixels) {
    int nearest = 0;
    *pixels = 1e10;
    // An unknown container has no planes, so the loop is not entered and the answer is 0 with 1e10
    // pixels.
    for (const int plane : dzx_containergetplanes(container)) {
        double handleX = 0, handleY = 0, depth = 0;
        if (dzx_cameraworldtoscreen(containers.at(container).kit, glWindow, 0, planes.at(plane).point, &handleX, &handleY, &depth))
            continue;
        // At equal distances the plane created first wins.
        if (const double distance = std::hypot(handleX - x, handleY - y); distance < *pixels) {
            *pixels = distance;
            nearest = plane;
        }
    }
    return nearest;
}

// ---- Dragging

int dzx_clipplanestartdrag(int plane, int interactor) {
    Plane_s* found = find(planes, plane);
    if (!found) return noPlane;
    Container_s& c = containers.at(found->container);
    const auto pointer = pointerOf(c.kit, interactor);
    // One drag per container at a time; a second one is refused, also for the same plane.
    if (c.drag || !pointer) return refused;
    c.drag = Drag_s{plane, interactor, *pointer, hitOf(*pointer, *found), found->point};
    // Set before redraw, which adds the fill in this state. The point has not moved, so the
    // clipping stays as it is.
    found->state = DZ_PLANE_DRAGGED;
    redraw(*found);
    return 0;
}

int dzx_clipplanedrag(int plane) {
    const Plane_s* found = find(planes, plane);
    if (!found) return noPlane;
    const Container_s& c = containers.at(found->container);
    if (!c.drag || c.drag->plane != plane) return refused;
    const auto pointer = pointerOf(c.kit, c.drag->interactor);
    // A ray from another window belongs to another view and cannot be compared with the start.
    if (!pointer || pointer->window != c.drag->start.window) return refused;
    return dzx_clipplaneset(plane, draggedPoint(*found, *c.drag, *pointer), found->normal);
}

int dzx_clipplaneenddrag(int plane) {
    Plane_s* found = find(planes, plane);
    if (!found) return noPlane;
    if (found->state != DZ_PLANE_DRAGGED) return refused;
    // Makes the container free for the next drag. The plane stays where it was last put and
    // remains selected.
    containers.at(found->container).drag.reset();
    found->state = DZ_PLANE_SELECTED;
    redraw(*found);
    return 0;
}

int dzx_clipplanedeselect(int plane) {
    Plane_s* found = find(planes, plane);
    if (!found) return noPlane;
    if (found->state == DZ_PLANE_IDLE) return 0;
    // Deselecting in the middle of a drag ends it too, without going back to the starting point.
    if (found->state == DZ_PLANE_DRAGGED) containers.at(found->container).drag.reset();
    found->state = DZ_PLANE_IDLE;
    redraw(*found);
    return 0;
}

// ---- Markers

int dzx_containerdrawdragmarker(int container, int interactor, DxPoint_s point, DxPoint_s normal) {
    const Container_s* c = find(containers, container);
    if (!c || !isPlane(point, normal)) return refused;
    const auto pointer = pointerOf(c->kit, interactor);
    const double size = pointer ? markerLength(c->kit, pointer->window, point) : 1;
    const auto [a, b] = axesOf(normal);
    // The corners of a square in order around the point, each side twice the size long.
    const Vector_c p[] = {point - (a + b) * size, point + (a - b) * size, point + (a + b) * size, point - (a - b) * size};
    // Four sides, two diagonals and a line along the normal that shows which way it points.
    const dzxSegment_s lines[] = {
        {p[0], p[1]}, {p[1], p[2]}, {p[2], p[3]}, {p[3], p[0]}, {p[3], p[1]}, {p[0], p[2]}, {point, point + normal * (2 * size)}};
    return dzx_interactorsetguidelines(c->kit, interactor, lines) ? refused : 0;
}

int dzx_containerdrawpointmarker(int container, int interactor) {
    const Container_s* c = find(containers, container);
    if (!c) return refused;
    std::vector<dzxSegment_s> lines;
    // Without a pointer the list stays empty and is still handed over.
    if (const auto pointer = pointerOf(c->kit, interactor)) {
        const double size = markerLength(c->kit, pointer->window, pointer->origin);
        // Placed a little way along the ray, so that the cross lies in front of the viewer under
        // the pointer.
        const Vector_c centre = pointer->origin + pointer->direction * (4 * size);
        for (const Vector_c& arm : {Vector_c{size, 0, 0}, Vector_c{0, size, 0}, Vector_c{0, 0, size}})
            lines.push_back({centre - arm, centre + arm});
    }
    return dzx_interactorsetguidelines(c->kit, interactor, lines) ? refused : 0;
}
