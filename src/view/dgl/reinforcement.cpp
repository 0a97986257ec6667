/*
 * Puts reinforcing bars and the sleeves of their splices into the 3-D views. Compiling first tries
 * to take over parts that already exist and only corrects their colour; otherwise the given
 * function draws the bars. The usual one turns each polyline into an axis with spheres at its
 * bends and then renews the markers of the splices, whose sleeves are drawn as bar paths too.
 */
#include "view/dgl/reinforcement.h"

#include <algorithm>

#include "base/model_library.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/splices.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/dgl/view_colors.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/object_colours.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/scene_tables.h"
#include "view/selection/object_kinds.h"

namespace {

constexpr int layerType = GL_LAYER_VIEW_REBARS;

void recolour(const glObject_t& object, int wanted) {
    const GlLayerRow& layer = *glSelectLayerOfType(object, layerType);
    // One row with the wanted material is enough to leave the object as it is. An object without
    // rows counts as not having it.
    const auto isRight = [&](const ObjectRow& row) { return glGetObjectRowMaterial(layer, row) == wanted; };
    if (glColour_t colour; std::ranges::none_of(glListObjectRows(layer, object.Id), isRight) && glGetMaterialColour(wanted, layer, colour))
        glSetObjectColour(object.Id, object.ObjectType, colour);
}

}  // namespace

int dglCompileReinforcement(coRebar_c& bars, int world, dglDrawBars_t draw) {
    const auto object = glNewObject(bars.GetId(), 0, 0, sel_get_object_select_type(bars.GetId()), 3, world, layerType);
    if (!object) return 0;
    const int material = dglGetObjectMaterial(bars.GetId(), bars.GetClass(), glSelectLayerOfType(*object, layerType), false);
    // The answer is the layer type when parts were taken over. When the drawing function gives 0,
    // no row is added, but the object still goes to the index.
    if (glTakeOverCompiledParts(*object) == layerType)
        recolour(*object, material);
    else if (draw(bars, *object, material))
        glAddObjectRow(*object);
    return glAddObjectToLayerIndex(*object, world);
}

int dglDrawBarPolylines(coRebar_c& bars, glObject_t& object, int material) {
    int index = 0;
    for (const BarLine_s& bar : bars.GetBarPolylines(14)) dglAddBarPath(bar, index++, material, object);
    for (const int splice : models().GetRelated(bars.GetId(), DB_REBAR_SPLICE)) dglDrawSpliceMarkers(splice, object.ViewNum);
    // Tells that there were polylines, not that each of them could be added.
    return index > 0;
}

int dglAddBarPath(const BarLine_s& line, int index, int material, glObject_t& object) {
    const std::vector<Vector_c>& points = line.points;
    if (points.size() < 2) return 0;
    glBarRecord_t bar;
    glSetBarAxis(bar, geometry::ToGlobal(points.front()), geometry::ToGlobal(points.back()), line.diameter);
    // There is one bend for each inner point: 5 points need 3 bends, and bends[0] belongs to
    // points[1]. With another count no bend can be assigned, and 0 is used throughout.
    const bool hasBends = line.bends.size() == points.size() - 2;
    for (size_t i = 1; i + 1 < points.size(); ++i) {
        // A point that repeats the one before it gets no sphere, nor does the last inner point
        // when it falls on the end.
        const bool isRepeated = geometry::Distance(points[i], points[i - 1]) < 0.01 ||
                                (i + 2 == points.size() && geometry::Distance(points[i], points.back()) < 0.01);
        if (!isRepeated) glAddBarSphere(bar, hasBends ? line.bends[i - 1] : 0, geometry::ToGlobal(points[i]));
    }
    return glAddReinforcementToObject(object, {0, index, layerType}, bar, material);
}

bool dglIsSpliceRepresented(const db_splice_s& splice) {
    const auto isBarSeen = [](int id) {
        const auto bar = drReadRecord<db_rebar_s>(id);
        // A bar whose record cannot be read counts as seen, so it does not hide the splice.
        return !bar || drIsRepresented(id, bar->group);
    };
    return drIsRepresented(splice.id) && (isBarSeen(splice.first) || isBarSeen(splice.second));
}

// They are pieces of the splice, and so go when it does.
void dglDrawSpliceMarkers(int id, int world) {
    constexpr int coupling = 3;
    // Comes before the tests, so that a splice that is hidden now, or no longer a coupling, loses
    // its old sleeves.
    glDeleteObjectFromWorlds(id, 0, 0, world, layerType);
    // The caller may have the system of the bars current. Adding a path converts from the current
    // system to the global one, which must leave the sleeves where they are.
    const geometry::SystemScope global{geoTransformation_t()};
    const auto splice = drReadRecord<db_splice_s>(id);
    const bool hasSleeves = splice && splice->jointType == coupling && dglIsSpliceRepresented(*splice);
    const auto joint = hasSleeves ? model::objects::JointOfSplice(*splice) : std::nullopt;
    // A joint exists only if the splice was read, so the record may be used from here on.
    const auto object = joint ? glNewObject(id, 0, 0, splice->selectType, 3, world, layerType) : nullptr;
    if (!object) return;
    const int material = dglGetPaletteMaterial(*object, 7, layerType, false);
    int index = 0;
    for (const BarLine_s& sleeve : joint->sleeves) dglAddBarPath(sleeve, ++index, material, *object);
    glAddObjectRow(*object);
    glAddObjectToLayerIndex(*object, world);
}
