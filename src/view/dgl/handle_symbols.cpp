/*
 * Draws and erases the handle symbols of objects in the current 3-D view. Each call that touches
 * the view opens its context itself and refuses object numbers up to 10. Drawing erases the piece
 * first, in both layer types, then adds a single symbol whose file and variant follow from the
 * selection type, colour and selected state.
 */
#include "view/dgl/handle_symbols.h"

#include <algorithm>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/types.h"
#include "geometry/current_system.h"
#include "view/dgl/object_highlight.h"
#include "view/dgl/symbols.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_records.h"
#include "view/scene/scene_tables.h"

namespace {

constexpr int endColour = 6, otherColour = 7;

int layerTypeOf(const dglWorldContext_t& context) { return context.PointType() ? GL_LAYER_VIEW_LIBRARY : GL_LAYER_VIEW_SYMBOLS; }

// Each set has two variants, plain and selected, so the listed numbers are the plain ones and
// isSelected adds 1. An analysis part in otherColour gives set 3: HandleView4 with variant 90, or
// 91 when selected. The model-sized form has three sets, so the same handle falls back to
// HandleModel3 with 88 or 89.
dglSymbol_t handleSymbol(int selectType, int colour, bool isSelected, bool isSizedInModel) {
    static constexpr int viewNumbers[] = {55, 57, 86, 90}, modelNumbers[] = {59, 61, 88};
    int set = (selectType == SEL_ANALYSIS_PART ? 2 : 0) + (colour == otherColour);
    if (isSizedInModel) set = std::min(set, 2);
    const std::string name = (isSizedInModel ? "HandleModel" : "HandleView") + std::to_string(set + 1);
    return {.kind = selectType,
            .variant = (isSizedInModel ? modelNumbers[set] : viewNumbers[set]) + isSelected,
            .file = name + (isSelected ? "_select.dwg" : ".dwg"),
            .scale = optOptions_c::Get().GetDouble("QZ_HANDLE_SCALE")};
}

int erase(int id, int piece, int selectType, int world) {  // in both forms: the view's may have changed since it was drawn
    return glDeleteObjectParts(id, piece, 0, selectType, world, GL_LAYER_VIEW_LIBRARY) +
           glDeleteObjectParts(id, piece, 0, selectType, world, GL_LAYER_VIEW_SYMBOLS);
}

}  // namespace

int dglDrawHandle(int id, int piece, int selectType, bool isSelected, const Vector_c& point, int colour) {
    const dglContext_t context = dglOpenWorldContext(0);
    if (id <= 10 || !context->isFilled || !dglIsObjectShown(id, 0, selectType, context->world)) return 0;
    erase(id, piece, selectType, context->world);
    const int layerType = layerTypeOf(*context);
    const auto object = glNewObject(id, piece, 0, selectType, 0x4000000, context->world, layerType);
    if (!object) return 0;
    // Any other colour leaves the new object without a symbol. Points of reference objects are
    // taken as global already; the rest are converted from the current system.
    if (colour == endColour || colour == otherColour)
        dglAddSymbol(*object, piece, layerType, handleSymbol(selectType, colour, isSelected, context->PointType()),
                     {selectType == SEL_REFERENCE ? point : geometry::ToGlobal(point)});
    return glAddObjectToLayerIndex(*object, context->world);
}

int dglEraseHandle(int id, int piece, int selectType) {
    const dglContext_t context = dglOpenWorldContext(0);
    return id > 10 && piece && context->isFilled ? erase(id, piece, selectType, context->world) : 0;
}

// Corner numbers are one less than handle numbers, hence the + 1. Bolts may have been drawn under
// the group's type, so that is tried second, with the hundreds of selectType kept. The & makes
// both ends be tried even when the first has nothing to erase.
int dglEraseEndHandles(int id, int selectType) {
    const bool isBolt = selectType % 100 == SEL_BOLTS || selectType % 100 == SEL_BOLT;
    const Ids_t corners = isBolt ? Ids_t() : models().GetCornerNumbers(id);
    if (!isBolt && corners.empty()) return 0;
    const int first = isBolt ? models().GetHandleNumber(id, 1) : 1, last = isBolt ? models().GetHandleNumber(id, 2) : corners.back() + 1;
    const int drawnAs = isBolt ? selectType / 100 * 100 + SEL_BOLTS : selectType;
    const auto eraseOne = [=](int piece) { return dglEraseHandle(id, piece, selectType) || dglEraseHandle(id, piece, drawnAs); };
    return eraseOne(first) & eraseOne(last);
}

bool dglIsListedCornerHandle(int id, int handle) {
    const auto part = drReadRecord<db_part_s>(id);
    if (!part) return false;
    const int kind = gdGeometryDataProvider_c(part->type, part->kind).GetData(part->profile).geometry.type;
    return (kind == 1 || kind == 51 || kind == 52) && std::ranges::count(models().GetCornerNumbers(id), handle - 1);
}
