/*
 * Puts construction lines and circles, reinforcement and objects that draw themselves into the
 * scene of a world. Each Draw first casts the bound object to the class it needs and gives false
 * when that fails. Construction objects, and meshes in one view mode, go through drawLines, which
 * reuses the lines a view already has and calls back for new ones only when there are none. Other
 * reinforcement goes to the shared compile functions, some of them with a local function that adds
 * the bars and picks their materials. The centre symbol of a circle can also be drawn alone.
 */
#include "view/drawers3d/dr_gl_drawers.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "corpa/objects/co_objects.h"
#include "corpa/objects/co_rebar.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/dgl/object_symbols.h"
#include "view/dgl/reinforcement.h"
#include "view/dgl/symbols.h"
#include "view/dgl/view_colors.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/object_colours.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/scene_tables.h"
#include "view/selection/object_kinds.h"
#include "view/space/view_state.h"

using geometry::Normalised;

namespace {

constexpr glPart_t lines{0, 0, GL_LAYER_VIEW_OBJECTS};

// Lines of one view. They are made, in global coordinates, only when the view has none of the object yet.
template <class Add_t>
bool drawLines(int id, unsigned flags, int world, Add_t addAndGiveMaterial) {
    // Takes the object's graphics for this world, or gives up. The callback runs only if no lines
    // could be taken over, so it must both add the lines and return their material.
    const auto object = glNewObject(id, 0, 0, sel_get_object_select_type(id), flags, world, lines.LayerType);
    if (!object) return false;
    if (!(glTakeOverCompiledParts(*object) & lines.LayerType)) {
        // Holds while the callback runs, since the records give global coordinates whatever system
        // is current.
        const geometry::SystemScope global{geoTransformation_t()};
        glSetPartMaterial(*object, lines, addAndGiveMaterial(*object));
        glAddObjectRow(*object);
    }
    // Needed for lines taken over as well as for new ones; only the object row is left to new
    // ones.
    return glAddObjectToLayerIndex(*object, world);
}

// --- Construction objects

bool isInWorkPlane(const Vector_c& global) {
    geoTransformation_t plane;
    wrld_get_work_plane(plane);
    // Less than half a unit to either side of the plane counts as in it: a local z of 0.4 does,
    // 0.5 does not.
    return std::abs(geometry::TransformPoint(plane.toLocal, global).z) < 0.5;
}

// Groups from 1 up are passed on as they are; 0 and negative ones all become -1.
int constructionMaterial(const glObject_t& object, const db_construction_s& record, bool inWorkPlane) {
    const dglConstructionMaterials_t materials = dglSetConstructionMaterials(object, record.group > 0 ? record.group : -1, lines.LayerType);
    return inWorkPlane ? materials.inWorkPlane : materials.elsewhere;
}

// A closed polyline in the plane of the three points: p[0] is the centre, p[1] lies on the circle,
// and p[2] only gives the plane and the side to which the turn goes. The last point repeats the
// first.
std::vector<Vector_c> pointsOfCircle(const db_construction_s& circle) {
    const auto& [centre, start, third] = circle.p;
    const double radius = geometry::Distance(centre, start), turn = 2 * std::numbers::pi;
    // Written this way round so that a radius that is not a number is refused, too.
    if (!(radius > 0.0001)) return {};
    // The double cross product leaves the part of the third direction that is square to x; scaled
    // to the radius it is the second axis of the circle.
    const Vector_c x = start - centre, y = Normalised(geometry::Cross(geometry::Cross(x, third - centre), x)) * radius;
    // As the count grows with the root of the radius, a chord strays about 1/8 unit from the arc
    // at any size between the limits. Radius 400 gives 2π·20, so 125 segments; radius 100 would
    // give 62 and is raised to 100.
    const int segments = static_cast<int>(std::clamp(turn * std::sqrt(radius), 100.0, 100000.0));
    std::vector<Vector_c> points;
    for (int i = 0; i <= segments; ++i) points.push_back(centre + x * std::cos(turn * i / segments) + y * std::sin(turn * i / segments));
    return points;
}

// --- Reinforcement

int addBars(const std::vector<BarLine_s>& bars, glObject_t& object, int material, int debondedMaterial) {
    // Numbers the bars from 0 in the order of the list. The result is 1 even for an empty list.
    int index = 0;
    for (const BarLine_s& bar : bars) dglAddBarPath(bar, index++, bar.debonded ? debondedMaterial : material, object);
    return 1;
}

// Meshes make no difference between bonded and debonded stretches, hence the same material twice.
int addMeshBars(coRebar_c& mesh, glObject_t& object, int material) { return addBars(mesh.GetBarPolylines(), object, material, material); }

int addStrands(coRebar_c& strands, glObject_t& object, int material) {  // stretches without bond keep only the red of their colour
    const glColour_t own = dglGetPaletteColour(drGetObjectColour(strands.GetId(), strands.GetClass()).colour);
    return addBars(strands.GetBarPolylines(), object, material, dglGetFixedMaterial(object, GL_LAYER_VIEW_REBARS, {own.red, 0, 0}));
}

int addMeshLines(const coRebarMesh_c& mesh, glObject_t& object) {
    for (const std::vector<Vector_c>& outline : mesh.GetOutlines()) glAddPolylineToObject(object, lines, outline, GL_STYLE_SOLID);
    for (const BarLine_s& bar : mesh.GetBarPolylines()) glAddPolylineToObject(object, lines, bar.points, GL_STYLE_SOLID);
    // Starts from the material of the object's colour and, if its colour can be read back, makes
    // one with the flags for concrete and continuous mode from it. Without a layer or a colour the
    // first material stays.
    const int flags = DGL_IN_CONCRETE | (dglGetContinuousMaterialMode() ? DGL_CONTINUOUS : 0);
    GlLayerRow* const layer = glSelectLayerOfType(object, lines.LayerType);
    const int material = dglMaterialFromObjectColour(mesh.GetId(), mesh.GetClass(), 0, false, layer);
    glColour_t colour;
    return layer && glGetMaterialColour(material, *layer, colour) ? dglSetMaterial(layer, 1, colour, 1, 4, flags) : material;
}

}  // namespace

// Only a result of exactly 1 counts as drawn.
bool drGLSelfDrawer_ci::Draw() { return object && object->Draw(world) == 1; }

bool drGLConstructionLineDrawer_ci::Draw() {
    const auto* line = dynamic_cast<const coConstructionLine_c*>(object);
    return line && drawLines(line->GetId(), 0x4000, world, [&](glObject_t& graphics) {
               const db_construction_s& record = line->Record();
               // Lengthens the line at both ends: from 0 to 1000 with an extension of 200 it runs
               // from -200 to 1200.
               const Vector_c beyond = Normalised(record.p[1] - record.p[0]) * record.extension;
               const Vector_c start = record.p[0] - beyond, end = record.p[1] + beyond;
               glAddLineToObject(graphics, lines, start, end, GL_STYLE_DASHED);
               // The height above the plane changes evenly along a line, so if both ends are in
               // the plane, all of it is.
               return constructionMaterial(graphics, record, isInWorkPlane(start) && isInWorkPlane(end));
           });
}

// Reads the record by its identifier, so no bound drawer is needed. A mode other than 0 gives the
// marked symbol.
bool dglDrawCircleCentre(int id, int mode, int world) {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto circle = drReadRecord<db_construction_s>(id);
    if (!circle) return false;
    const dglContext_t context = dglOpenWorldContext(world);
    const bool isSizedInModel = context->PointType(), inPlane = isInWorkPlane(circle->p[1]);
    const int layerType = isSizedInModel ? GL_LAYER_VIEW_LIBRARY : GL_LAYER_VIEW_SYMBOLS;
    // The symbol lives in one of two layers, depending on the point type. It is taken out of the
    // other one first, or a changed point type would leave both to be seen.
    glDeleteObjectFromWorlds(id, 0, circle->selectType, world, isSizedInModel ? GL_LAYER_VIEW_SYMBOLS : GL_LAYER_VIEW_LIBRARY);

    const auto object = glNewObject(id, 0, 0, circle->selectType, context->objectFlags, world, layerType);
    if (!object) return false;
    glTakeOverCompiledParts(*object);
    if (!glFindPart(*object, {0, 0, layerType})) {  // handles, its other pieces there, don't count
        static constexpr const char* files[] = {"point1.dwg", "point2.dwg", "point1_model.dwg", "point2_model.dwg"};
        // For a symbol sized in the model and off the work plane this is 2 + 1 = 3:
        // point2_model.dwg, variant 18, or 17 when marked.
        const int look = 2 * isSizedInModel + !inPlane;
        dglSymbol_t symbol{.kind = circle->selectType, .variant = 12 + 2 * look, .file = files[look], .scale = context->scale / 100};
        if (mode) {
            --symbol.variant;  // the odd numbers are the marked ones
            symbol.highlight = mode;
        }
        dglAddSymbol(*object, 0, layerType, symbol, {circle->p[0]});
        glAddObjectRow(*object);
    }
    return glAddObjectToLayerIndex(*object, world);
}

bool drGLConstructionCircleDrawer_ci::Draw() {
    const auto* circle = dynamic_cast<const coConstructionCircle_c*>(object);
    if (!circle) return false;
    const bool isDrawn = drawLines(circle->GetId(), dglOpenWorldContext(world)->objectFlags, world, [&](glObject_t& graphics) {
        const db_construction_s& record = circle->Record();
        glAddPolylineToObject(graphics, lines, pointsOfCircle(record), GL_STYLE_SOLID);
        return constructionMaterial(graphics, record, isInWorkPlane(record.p[1]));
    });
    // The symbol comes first in the condition so that it is drawn even when the circle was. Either
    // of the two is enough for success.
    return dglDrawCircleCentre(circle->GetId(), 0, world) || isDrawn;
}

bool drGLRebarDrawer_ci::Draw() {
    auto* bars = dynamic_cast<coRebar_c*>(object);
    return bars && dglCompileReinforcement(*bars, world, dglDrawBarPolylines) == 1;
}

bool drGLRebarStrandDrawer_ci::Draw() {
    auto* strands = dynamic_cast<coRebarStrand_c*>(object);
    return strands && dglCompileReinforcement(*strands, world, addStrands) == 1;
}

bool drGLRebarMeshDrawer_ci::Draw() {
    auto* mesh = dynamic_cast<coRebarMesh_c*>(object);
    if (!mesh) return false;
    // In this mode the mesh is plain lines, outlines included; in the others its bars are compiled
    // like other reinforcement.
    if (wrld_view_mode_bits2425() != 1) return dglCompileReinforcement(*mesh, world, addMeshBars) == 1;
    return drawLines(mesh->GetId(), 0x1000000, world, [&](glObject_t& graphics) { return addMeshLines(*mesh, graphics); });
}

bool drGLRebarSpliceDrawer_ci::Draw() {
    auto* splice = dynamic_cast<coRebarSplice_c*>(object);
    return splice && dglCompileRebarSplice(*splice, world, 0) == 1;
}
