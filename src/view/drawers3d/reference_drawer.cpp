/*
 * Draws reference models, and single shapes, into 3-D views. A model is one graphics object whose
 * pieces are its parts; drawPiece brings a piece into model coordinates, checks it against the
 * work area, builds its mesh and lines if the view has none yet and sets its material. The model
 * drawer first detaches the whole model, then attaches only the pieces that are to be seen. The
 * drawer for a single object of a model finds that model and has it drawn as a whole.
 */
#include "view/drawers3d/reference_drawer.h"

#include <algorithm>
#include <map>

#include "base/model_library.h"
#include "corpa/objects/co_reference.h"
#include "geometry/vector_math.h"
#include "lumora/layers.h"
#include "view/dgl/view_colors.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/object_colours.h"
#include "view/drawers/visibility_status.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/selection/object_kinds.h"
#include "view/table/view_table.h"

using model::ReferenceShape_s;

namespace {

// Takes the coordinates three at a time; an incomplete last triple is dropped, so 7 numbers give 2
// points. The origin is added before scaling and the placement comes last: 2 with origin 1 and
// scale 0.5 becomes 1500 before it is placed.
std::vector<Vector_c> inModel(const ReferenceShape_s& shape, const std::vector<float>& xyz) {
    std::vector<Vector_c> points;
    for (size_t i = 2; i < xyz.size(); i += 3)
        points.push_back(
            geometry::TransformPoint(shape.place.toGlobal, (Vector_c{xyz[i - 2], xyz[i - 1], xyz[i]} + shape.origin) * shape.scale * 1000));
    return points;
}

int materialOf(const glObject_t& object, int content, const ReferenceShape_s& shape) {
    // A shape without a colour counts as alpha 0 and ends up with opacity 0.
    const model::ReferenceColour_s own = shape.colour.value_or(model::ReferenceColour_s{.alpha = 0});
    const drObjectColour_t look = drGetObjectColour(content, 1);
    glColour_t colour = look.isColourRepresented ? dglGetObjectShade(content, 1) : glColour_t{own.red / 25, own.green / 25, own.blue / 25};
    // Whole-number division turns 0 to 255 into 0 to 10: 255 gives 10, 100 gives 4, and below 25
    // nothing is left. The representation can only lower this.
    colour.opacity = std::min(look.transparency, own.alpha / 25);
    return glGetLayerTypeMaterial(glSelectLayerOfType(object, GL_LAYER_OBJECTS), 0, colour, 1, 2, own.twoSided ? 4 : 2);
}

void addMesh(glObject_t& object, const glPart_t& body, std::span<const Vector_c> points, const ReferenceShape_s& shape) {
    if (points.empty() || shape.triangles.empty()) return;
    std::vector<float> metres;  // from the first point, so that far places keep their digits
    for (const Vector_c& point : points) {
        const Vector_c p = glToKit(point - points[0]);
        metres.insert(metres.end(), {float(p.x), float(p.y), float(p.z)});
    }
    DxMesh_s mesh{};
    mesh.points = metres;
    mesh.triangles = shape.triangles;
    mesh.lines = shape.edges;
    // Puts back what was taken off every point above.
    mesh.origin = glToKit(points[0]);
    glAddCompiledShapeToObject(object, body, mesh);
}

// A piece of the object. False when it lies outside the view's work area.
bool drawPiece(glObject_t& object, int piece, int content, const ReferenceShape_s& shape, const geometry::Extrema_c& area) {
    const std::vector<Vector_c> points = inModel(shape, shape.points), lines = inModel(shape, shape.lines);
    // Points and lines both count, so a piece made of lines alone is placed correctly, too.
    geometry::Extrema_c box;
    for (const auto* some : {&points, &lines})
        for (const Vector_c& point : *some) box.Add(point);
    if (!box.Overlaps(area)) return false;

    const glPart_t part{piece, 1, GL_LAYER_OBJECTS};
    const int material = materialOf(object, content, shape);
    // Built only once for a view, and not at all without a colour. Lines come in pairs, 0-1, 2-3
    // and so on, and their width is scaled like the points; at 0.001 or less they are left out.
    if (!glFindPart(object, part) && shape.colour) {
        addMesh(object, part, points, shape);
        for (size_t i = 1; i < lines.size() && shape.lineWidth > 0.001; i += 2)
            if (glAddLineToObject(object, part, lines[i - 1], lines[i], GL_STYLE_SOLID))
                glAddLodstickLineToObject(object, part, lines[i - 1], lines[i], shape.lineWidth * shape.scale * 1000, material);
    }
    // Also for a part that was there already, so that a new colour shows without building it
    // again.
    glSetPartMaterial(object, part, material);
    return true;
}

// The display state in which a model, or a piece known by itself, is left out.
constexpr int hidden = 3;

bool isWanted(const dglContext_t& context) {
    constexpr unsigned referenceClass = 0x80000;
    return context->viewFlags & referenceClass;
}

}  // namespace

// A single shape is always piece 1 and takes its colour from its own identifier. Outside the work
// area, or without a camera, the result is false.
bool dglDrawReferenceShape(int id, int selectType, const ReferenceShape_s& shape, int world) {
    geometry::Extrema_c area;
    const auto object = glNewObject(id, 0, 0, selectType, 3, world, GL_LAYER_OBJECTS);
    if (!object || !applGetViewCamera(world, area.min, area.max)) return false;
    glTakeOverCompiledParts(*object);
    if (!drawPiece(*object, 1, id, shape, area)) return false;
    glAddObjectRow(*object);
    return glAddObjectToLayerIndex(*object, world);
}

// The pieces are parts of one graphics object. Those that the model knows by themselves have their own colour, and can be hidden.
bool drGLReferenceModelDrawer_ci::Draw() {
    const auto* model = dynamic_cast<const rmReferenceObjectAggregate_c*>(object);
    const dglContext_t context = dglOpenWorldContext(world);
    geometry::Extrema_c area;
    if (!model) return true;
    const int id = model->GetId(), selectType = sel_get_object_select_type(id);
    // Comes before the tests below, so that a model that is hidden or no longer wanted disappears
    // from the view. They return true, as showing nothing is then right.
    glDetachObject(id, 0, selectType, context->world);
    if (model->GetDisplayState() == hidden || !isWanted(context) || !applGetViewCamera(context->world, area.min, area.max)) return true;
    // Leads from the foreign identifier to the object that the model has for it; negative
    // identifiers are passed over.
    std::map<int, int> known;  // by piece
    for (const int content : models().GetReferenceObjects(id))
        if (const int foreign = model::GetForeignObject(content); foreign >= 0) known[foreign] = content;

    const auto graphics = glNewObject(id, 0, 0, selectType, 3, context->world, GL_LAYER_OBJECTS);
    if (!graphics) return false;
    glTakeOverCompiledParts(*graphics);
    std::vector<int> shown;
    // Pieces count from 1, since 0 stands for the whole object in the visibility status.
    for (int piece = 1, count = model::GetReferencePieceCount(id); piece <= count; ++piece) {
        if (drVisibilityStatusIsHidden(context->world, id, piece)) continue;
        // If no piece is known by itself, the foreign identifier need not be looked up.
        const auto content = known.empty() ? known.end() : known.find(model::GetForeignObject(id, piece));
        const int owner = content == known.end() ? id : content->second;
        // Only a piece with an object of its own is asked for its display state. If that object
        // can't be selected, the piece is drawn.
        if (rmReferenceObjectAggregate_c itself; owner != id && itself.Select(owner) && itself.GetDisplayState() == hidden) continue;
        if (const auto shape = model::GetReferenceShape(id, piece); shape && drawPiece(*graphics, piece, owner, *shape, area))
            shown.push_back(piece);
    }
    glAddObjectRow(*graphics);
    // Part by part and not the object as a whole: it may still hold compiled pieces that are
    // hidden now, and those must stay out of the index.
    for (const int piece : shown) glAttachObjectPart(*graphics, context->world, {piece, 1, GL_LAYER_OBJECTS});
    return true;
}

bool drGLReferenceModelObjectDrawer_ci::Draw() {  // it is a piece of its model, which draws it
    // While the whole database is drawn the model gets its own turn, and drawing it for each of
    // its objects would repeat the work.
    if (drIsDrawingDatabase()) return true;       // by itself
    const auto* content = dynamic_cast<const rmReferenceObjectAggregate_c*>(object);
    if (!content || !content->GetReferenceModel()) return true;
    rmReferenceObjectAggregate_c whole;
    if (!whole.Select(content->GetReferenceModel())) return true;
    // A drawer of its own, bound to the local object for this call only; the whole model is
    // redrawn, with all the tests for its other pieces.
    drGLReferenceModelDrawer_ci drawer;
    drawer.Bind(&whole, world);
    return drawer.Draw();
}
