/*
 * Puts texts into views and draws the length dimension of a part. A dimension is a figure of three
 * lines in the library layer and a text in the containers layer, both filed under the part and
 * dglDimensionSubId. Showing one measures the part in its own system and hands global points to
 * drawDimension; hiding one deletes from both layers. Text markers belong to no model object, and
 * a shared counter tells them apart.
 */
#include "view/dgl/dimensions.h"

#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "corpa/objects/co_part.h"
#include "corpa/objects/place.h"
#include "corpa/records/types.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/dgl/figures.h"
#include "view/dgl/world_contexts.h"
#include "view/scene/scene_tables.h"

// Which objects show a dimension is told by the scene tables alone, so it is right after a view has been drawn anew.

namespace {

constexpr int textMarkerType = 91;
constexpr int lengthQuantity = 10;

int nextMarkerId = 1;

bool isPart(int flag, int selectType) { return !flag && (selectType == SEL_PART || selectType == SEL_PART_INSIDE); }

bool drawDimension(int id, int selectType, int world, double length, const std::array<Vector_c, 4>& line) {
    const auto object =
        glNewObject(id, dglDimensionSubId, 1, selectType, dglTemporaryFlags, world, GL_LAYER_VIEW_LIBRARY | GL_LAYER_VIEW_CONTAINERS);
    // Gets its value while the lines are being added, so the text, which uses it, has to come
    // after them.
    dglFloatColour_t ink;
    return object && dglAddLineFigure(*object, dglSegmentsOf(line), dglSetDimensionColours(*object, ink)) &&
           dglAddText(*object, dglDimensionSubId, untFormatUnitValue(lengthQuantity, length, 1).substr(0, 87), (line[1] + line[2]) / 2, ink,
                      0, GL_LAYER_VIEW_CONTAINERS);
}

bool isStraightBeam(int id) {
    coPart_c part;
    return part.Select(id) && (part.GetGeometryClass() == 0 || part.GetGeometryClass() == 4);
}

}  // namespace

int dglAddText(glObject_t& object, int subId, const std::string& text, const Vector_c& at, const dglFloatColour_t& colour, int sizeStep,
               int layerType) {
    return glAddTextObject(object, subId, layerType, text, at, 0, 0, dglGetDefaultFontSize() + sizeStep, colour);
}

// The number set is the next one handed out: after dglSetTextMarkerId(7) the calls return 7, then
// 8.
int dglNextTextMarkerId() { return nextMarkerId++; }
void dglSetTextMarkerId(int id) { nextMarkerId = id; }

bool dglDrawTextMarker(const Vector_c& local, int colour, const std::string& text) {
    constexpr int layer = GL_LAYER_VIEW_CONTAINERS, size = 12;
    const int world = dglOpenWorldContext(0)->world;
    if (!glSelectWindowRow(world)) return false;
    // The number is taken only once the window row is selected, so a call that fails there uses
    // none up. If compiled parts are taken over, the text isn't added again.
    const auto object = glNewObject(dglNoObject, dglNextTextMarkerId(), 0, textMarkerType, dglTemporaryFlags, world, layer);
    return object && (glTakeOverCompiledParts(*object) || glAddTextObject(*object, object->SubId, layer, text, geometry::ToGlobal(local), 0,
                                                                          0, size, dglGetTextColour(colour)));
}

bool dglDrawDimension(int id, int world, double length, const Vector_c& a, const Vector_c& b, const Vector_c& a2, const Vector_c& b2) {
    // The points are put in drawing order here: the line goes out from a, along, and back to b, so
    // the text lands midway between a2 and b2.
    return glSelectWindowRow(world) && drawDimension(id, SEL_PART, world, length, {a, a2, b2, b});
}

void dglShowSelectionDimension(int id, int flag, int selectType, int world) {
    if (!isPart(flag, selectType) || !glIsObjectShown(id, 0, 0, selectType, world)) return;
    // A dimension that is already there stays as it is. To renew one after the part has changed,
    // hide it first.
    if (GlLayerRow* layer = glSelectLayerRow(GL_LAYER_VIEW_LIBRARY, world); layer && glSelectObjectRow(*layer, id, dglDimensionSubId, 1))
        return;
    geoTransformation_t own;
    if (!isStraightBeam(id) || !model::objects::FrameOf(id, own)) return;
    const bool isRotated = dglOpenWorldContext(world)->projection;

    // The box is measured along the part's own axes, so its x extent is the length. ToGlobal below
    // also relies on this scope.
    const geometry::SystemScope system(own);
    geometry::Extrema_c box;
    for (const Vector_c& vertex : models().GetVertices(id)) box.Add(vertex);
    if (box.IsEmpty()) return;
    // A length of 240 gives an offset of 80, and one of 1500 gives 300.
    const double length = box.max.x - box.min.x, offset = length >= 300 ? 300 : length / 3;
    const Vector_c a = box.max, b{box.min.x, a.y, a.z};
    // b differs from box.min in y and z only, so the second direction is square to the length and
    // points from the box's low edge to its high edge, where the dimension starts. With a
    // projection set, the part's own z is used instead.
    const Vector_c aside = (isRotated ? Vector_c{0, 0, 1} : geometry::Normalised(b - box.min)) * offset;
    using geometry::ToGlobal;
    drawDimension(id, selectType, world, length, {ToGlobal(a), ToGlobal(a + aside), ToGlobal(b + aside), ToGlobal(b)});
}

void dglHideSelectionDimension(int id, int flag, int selectType, int world) {
    if (!isPart(flag, selectType)) return;
    // The lines are piece 1 and the text is piece 0, each in its own layer, so both deletions are
    // needed. Where nothing was drawn they do nothing.
    if (GlLayerRow* lines = glSelectLayerRow(GL_LAYER_VIEW_LIBRARY, world)) dglDeleteFigure(*lines, id, dglDimensionSubId, 1);
    if (GlLayerRow* texts = glSelectLayerRow(GL_LAYER_VIEW_CONTAINERS, world)) dglDeleteFigure(*texts, id, dglDimensionSubId, 0);
}
