#include "view/drawers3d/reference_drawer.h"

#include <algorithm>

#include "corpa/objects/co_reference.h"
#include "geometry/vector_math.h"
#include "lumora/layers.h"
#include "view/dgl/view_colors.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/object_colours.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/selection/object_kinds.h"
#include "view/table/view_table.h"

using model::ReferenceShape_s;

namespace {

constexpr glPart_t body{1, 1, GL_LAYER_OBJECTS};

std::vector<Vector_c> inModel(const ReferenceShape_s& shape, const std::vector<float>& xyz) {
    std::vector<Vector_c> points;
    for (size_t i = 2; i < xyz.size(); i += 3)
        points.push_back(
            geometry::TransformPoint(shape.place.toGlobal, (Vector_c{xyz[i - 2], xyz[i - 1], xyz[i]} + shape.origin) * shape.scale * 1000));
    return points;
}

int materialOf(const glObject_t& object, const ReferenceShape_s& shape) {
    const model::ReferenceColour_s own = shape.colour.value_or(model::ReferenceColour_s{.alpha = 0});
    const drObjectColour_t look = drGetObjectColour(object.Id, 1);
    glColour_t colour =
        look.isColourRepresented ? dglGetObjectShade(object.Id, 1) : glColour_t{own.red / 25, own.green / 25, own.blue / 25};
    colour.opacity = std::min(look.transparency, own.alpha / 25);
    return glGetLayerTypeMaterial(glSelectLayerOfType(object, body.LayerType), 0, colour, 1, 2, own.twoSided ? 4 : 2);
}

void addMesh(glObject_t& object, std::span<const Vector_c> points, const std::vector<int>& triangles) {
    if (points.empty() || triangles.empty()) return;
    std::vector<float> metres;  // from the first point, so that far places keep their digits
    for (const Vector_c& point : points) {
        const Vector_c p = glToKit(point - points[0]);
        metres.insert(metres.end(), {float(p.x), float(p.y), float(p.z)});
    }
    DxMesh_s mesh{};
    mesh.points = metres, mesh.triangles = triangles, mesh.origin = glToKit(points[0]);
    glAddCompiledShapeToObject(object, body, mesh);
}

}  // namespace

bool dglDrawReferenceShape(int id, int selectType, const ReferenceShape_s& shape, int world) {
    const std::vector<Vector_c> points = inModel(shape, shape.points), lines = inModel(shape, shape.lines);
    geometry::Extrema_c box, area;
    for (const auto* some : {&points, &lines})
        for (const Vector_c& point : *some) box.Add(point);
    if (!applGetViewCamera(world, area.min, area.max) || !box.Overlaps(area)) return false;

    const auto object = glNewObject(id, 0, 0, selectType, 3, world, body.LayerType);
    if (!object) return false;
    const int material = materialOf(*object, shape);
    if (glTakeOverCompiledParts(*object) != body.LayerType && shape.colour) {
        addMesh(*object, points, shape.triangles);
        for (size_t i = 1; i < lines.size() && shape.lineWidth > 0.001; i += 2)
            if (glAddLineToObject(*object, body, lines[i - 1], lines[i], GL_STYLE_SOLID))
                glAddLodstickLineToObject(*object, body, lines[i - 1], lines[i], shape.lineWidth * shape.scale * 1000, material);
        glAddObjectRow(*object);
    }
    glSetPartMaterial(*object, body, material);
    return glAddObjectToLayerIndex(*object, world);
}

bool drGLReferenceModelObjectDrawer_ci::Draw() {
    constexpr int hidden = 3;
    constexpr unsigned referenceClass = 0x80000;
    const auto* content = dynamic_cast<const rmReferenceObjectAggregate_c*>(object);
    const dglContext_t context = dglOpenWorldContext(world);
    if (!content || content->GetDisplayState() == hidden || !(context->viewFlags & referenceClass)) return true;
    const int id = content->GetId();
    const auto shape = model::GetReferenceShape(id);
    return shape && dglDrawReferenceShape(id, sel_get_object_select_type(id), *shape, context->world);
}
