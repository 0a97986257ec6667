// Reference models in 2-D views: the edges of their bodies and their lines, in their own colours.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/dr_grafo_drawers.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/object_colours.h"
#include "view/selection/object_kinds.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"

using model::ReferenceShape_s;

namespace {

constexpr int hidden = 3;

int nearestColour(const model::ReferenceColour_s& own) {  // the kit has no others
    static constexpr int colours[] = {1, 2, 3, 4, 5, 6, 7, 58, 59, 60, 61, 62, 63, 64, 65, 66, 120};
    const auto distance = [&](int colour) {
        double red = 0, green = 0, blue = 0;
        dxw_getcolor(colour, &red, &green, &blue);
        return std::hypot(red * 255 - own.red, green * 255 - own.green, blue * 255 - own.blue);
    };
    return *std::ranges::min_element(colours, {}, distance);
}

// Edges of a body, as they are displayed. Of those that lie one behind the other, as at the top and the foot of a wall in a plan, one does.
class Edges_c {
public:
    void Add(const std::vector<Vector_c>& points, const std::vector<int>& triangles) {
        sides.clear(), normals.clear();
        for (size_t i = 2; i < triangles.size(); i += 3) {
            const int* corner = &triangles[i - 2];
            const Vector_c &a = points[size_t(corner[0])], &b = points[size_t(corner[1])], &c = points[size_t(corner[2])];
            const Vector_c normal = geometry::Cross(b - a, c - a);
            if (const double area = geometry::Length(normal); area > 1e-9)
                normals.push_back(normal / area);
            else
                continue;
            for (int k = 0; k < 3; ++k) {
                const auto [low, high] = std::minmax(corner[k], corner[(k + 1) % 3]);
                sides.push_back({uint64_t(low) << 32 | uint32_t(high), int(normals.size()) - 1});
            }
        }
        std::ranges::sort(sides, {}, &Side_s::edge);
        for (size_t i = 0, next; i < sides.size(); i = next) {
            for (next = i + 1; next < sides.size() && sides[next].edge == sides[i].edge;) ++next;
            if (next - i != 2 || IsSeen(normals[size_t(sides[i].triangle)], normals[size_t(sides[i + 1].triangle)]))
                AddLine(points[size_t(sides[i].edge >> 32)], points[size_t(uint32_t(sides[i].edge))]);
        }
    }
    void Draw() {
        std::ranges::sort(lines);
        lines.erase(std::unique(lines.begin(), lines.end()), lines.end());
        for (const auto& [x1, y1, x2, y2] : lines) {
            kit_dxg_move_world(double(x1) * step, double(y1) * step);
            kit_dxg_line_world(double(x2) * step, double(y2) * step);
        }
        lines.clear();
    }

private:
    static constexpr double step = 0.01;  // mm
    struct Side_s {
        uint64_t edge;  // both corners
        int triangle;
    };

    static bool IsSeen(const Vector_c& a, const Vector_c& b) {  // a sharp edge, or the outline of a round face
        constexpr double flat = 0.9999, round = 0.94;
        const double cosine = geometry::Dot(a, b);
        return cosine < round || (cosine < flat && (a.z > 0) != (b.z > 0));
    }
    void AddLine(const Vector_c& a, const Vector_c& b) {
        const auto cell = [](double value) { return static_cast<int64_t>(std::llround(value / step)); };
        std::pair from{cell(a.x), cell(a.y)}, to{cell(b.x), cell(b.y)};
        if (from == to) return;  // seen end-on
        if (to < from) std::swap(from, to);
        lines.push_back({from.first, from.second, to.first, to.second});
    }

    std::vector<Side_s> sides;
    std::vector<Vector_c> normals;
    std::vector<std::array<int64_t, 4>> lines;
};

class ReferenceDrawing_c {
public:
    ReferenceDrawing_c() {
        const int world = wrld_get_draw_world();
        geoTransformation_t system;
        double up = 0, down = 0;
        isReady = drGetDisplaySystem(world, system) && applGetViewCamera(world, area.min, area.max) &&
                  applGetViewTransformation(world, plane) && applGetViewRange(world, up, down);
        toDisplay = system.toLocal;
        back = std::min(-down, up), front = std::max(-down, up);
    }
    explicit operator bool() const { return isReady; }

    bool MayShow(const geometry::Extrema_c& box) const {
        if (box.IsEmpty()) return true;  // it has none of its own
        const geometry::Extrema_c inPlane = geometry::TransformBox(plane.toLocal, box);
        return box.Overlaps(area) && inPlane.max.z >= back && inPlane.min.z <= front;
    }

    void Draw(const ReferenceShape_s& shape, int owner) {
        const drObjectColour_t look = drGetObjectColour(owner, 1);
        if (look.transparency == 0) return;
        drSetColour(look.isColourRepresented ? std::max(look.colour, 1) : nearestColour(shape.colour.value_or(model::ReferenceColour_s())));
        Place(shape, shape.points);
        edges.Add(points, shape.triangles);
        edges.Draw();
        Place(shape, shape.lines);
        for (size_t i = 1; i < points.size(); i += 2) {
            if (i < 2 || !(points[i - 1] == points[i - 2])) kit_dxg_move_world(points[i - 1].x, points[i - 1].y);
            kit_dxg_line_world(points[i].x, points[i].y);
        }
    }

private:
    void Place(const ReferenceShape_s& shape, const std::vector<float>& xyz) {
        const geoMatrix4x3_t place = geometry::After(toDisplay, shape.place.toGlobal);
        points.clear();
        for (size_t i = 2; i < xyz.size(); i += 3)
            points.push_back(
                geometry::TransformPoint(place, (Vector_c{xyz[i - 2], xyz[i - 1], xyz[i]} + shape.origin) * (shape.scale * 1000)));
    }

    geoMatrix4x3_t toDisplay;
    geoTransformation_t plane;
    geometry::Extrema_c area;
    double back = 0, front = 0;
    bool isReady = false;
    std::vector<Vector_c> points;
    Edges_c edges;
};

}  // namespace

// Each piece can be picked, and has its own colour and can be hidden where the model knows it by itself.
bool drGRAFOReferenceModelDrawer_ci::Draw() {
    const auto* model = dynamic_cast<const rmReferenceObjectAggregate_c*>(object);
    ReferenceDrawing_c drawing;
    if (!model || !drawing) return false;
    const int id = model->GetId();
    drDeleteObjectSegment(id, 0);
    if (model->GetDisplayState() == hidden) return true;
    std::map<int, int> known;  // by piece
    for (const int content : models().GetReferenceObjects(id))
        if (const int foreign = model::GetForeignObject(content); foreign >= 0) known[foreign] = content;

    const drSegmentScope_c segment(id, 0, sel_get_object_select_type(id));
    kit_ziv_g_setlt(1);
    for (int piece = 1, count = model::GetReferencePieceCount(id); piece <= count; ++piece) {
        if (!drawing.MayShow(model::GetReferenceBox(id, piece))) continue;
        const auto content = known.empty() ? known.end() : known.find(model::GetForeignObject(id, piece));
        const int owner = content == known.end() ? id : content->second;
        if (rmReferenceObjectAggregate_c itself; owner != id && itself.Select(owner) && itself.GetDisplayState() == hidden) continue;
        const auto shape = model::GetReferenceShape(id, piece);
        if (!shape) continue;
        dr_set_segment_pick_id(piece);
        drawing.Draw(*shape, owner);
    }
    return true;
}

bool drGRAFOReferenceModelObjectDrawer_ci::Draw() {  // it is a piece of its model, which draws it
    if (drIsDrawingDatabase()) return true;          // by itself
    const auto* content = dynamic_cast<const rmReferenceObjectAggregate_c*>(object);
    rmReferenceObjectAggregate_c whole;
    if (!content || !content->GetReferenceModel() || !whole.Select(content->GetReferenceModel())) return true;
    drGRAFOReferenceModelDrawer_ci drawer;
    drawer.Bind(&whole);
    return drawer.Draw();
}
