/*
 * Shows how a point has snapped by placing symbols in a 3-D view, and removes them again. The bits
 * of the hit are turned into a file, a number, a size and sometimes a colour; the symbols then
 * become numbered parts of one marker object with a fixed identifier, by which they are also
 * cleared.
 */
#include "view/dgl/snap_symbols.h"

#include <optional>

#include "view/dgl/symbols.h"
#include "view/scene/scene_tables.h"
#include "view/snapping/snap_kinds.h"

namespace {

constexpr int markerId = -3, markerType = 150, layerType = GL_LAYER_VIEW_SYMBOLS;
constexpr double small = 3, large = 5;  // points of reference lines have the large one

dglSymbol_t marker(const std::string& name, int number, double size) { return {markerType, number, "hittype_" + name + ".dwg", size}; }

std::optional<dglSymbol_t> markerFor(unsigned hit) {
    const auto free = hit & GR_HIT_FREE ? std::optional(marker("free", 44, large)) : std::nullopt;
    // The order of the table decides: the first kind that is hit and has a name settles the sign,
    // even if others are hit too.
    for (const snapKind_t& kind : snapKinds) {
        const snapMarker_t& own = kind.marker;
        if (!(hit & kind.bit) || !own.name) continue;
        const bool isPlain = hit & (GR_HIT_OBJECT | GR_HIT_BASE), isLarge = hit & GR_HIT_REFERENCE;
        if (!isPlain && !(hit & GR_HIT_COMPONENT)) return free;
        // A kind takes up to four numbers in a row. From 10 on: 10 is small, 11 large, 12 small in
        // a component, 13 large in a component.
        dglSymbol_t symbol = marker(isPlain ? own.name : own.inComponent, own.number + 2 * !isPlain + isLarge, isLarge ? large : small);
        if (hit & GR_HIT_CLIPPED && !isLarge) {
            symbol.variant = own.clippedNumber;
            symbol.colour = {0.7f, 0.7f, 0.7f, 0.7f};
            symbol.isUnlit = true;
        }
        return symbol;
    }
    return hit & GR_HIT_EXTENSION ? marker("extension", 65, small) : free;
}

}  // namespace

int dglDrawSnapSymbol(int hit, const Vector_c& point, const Vector_c* reference, int world) {
    const auto object = glNewObject(markerId, 0, 0, markerType, 0x8000, world, layerType);
    if (!object) return 0;
    // Parts that are taken over stay as they are; hit, point and reference are not looked at then.
    if (!glTakeOverCompiledParts(*object)) {
        int number = 0;
        const auto place = [&](const std::optional<dglSymbol_t>& symbol, const Vector_c& at) {
            if (symbol) dglAddSymbol(*object, number, layerType, *symbol, {at});
            // Counts on even when there is no symbol, so the numbers depend only on the branch
            // taken below.
            ++number;
        };
        // A point shows the signs of an end and of an intersection, one over the other, as parts 0
        // and 1; the reference is then part 2. Other hits use 0, and 1 for the reference. Clearing
        // must cover all three.
        if (hit & GR_HIT_POINT)
            for (const unsigned kind : {GR_HIT_END, GR_HIT_INTERSECTION})
                place(markerFor((hit & (snapSources | snapOwners)) | kind), point);
        else
            place(markerFor(hit), point);
        if (reference) place(marker("intersection_joint", 66, large), *reference);
    }
    return glAddObjectToLayerIndex(*object, world);
}

int dglClearSnapSymbol(int world) {
    int count = 0;
    for (const int number : {0, 1, 2}) count += glDeleteObjectParts(markerId, number, 0, markerType, world, layerType);
    return count;
}
