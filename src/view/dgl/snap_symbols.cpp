#include "view/dgl/snap_symbols.h"

#include <optional>

#include "view/dgl/symbols.h"
#include "view/scene/scene_tables.h"
#include "view/selection/snap_records.h"

namespace {

constexpr int markerId = -3, markerType = 150, layerType = GL_LAYER_VIEW_SYMBOLS;
constexpr unsigned greyed = 0x40000;
constexpr double small = 3, large = 5;  // points of reference lines have the large one

struct Kind_s {
    unsigned bit;
    const char *name, *nameInComponent;
    int number, greyNumber;  // number: of the small one; then the large one, then both inside a component
};
constexpr Kind_s kinds[] = {{GR_HIT_END, "end", "end_joint", 20, 45},
                            {GR_HIT_CENTER, "center", "center", 24, 46},
                            {GR_HIT_MIDDLE, "mid", "mid_joint", 28, 47},
                            {GR_HIT_INTERSECTION, "intersection", "intersection_joint", 32, 48},
                            {GR_HIT_PERPENDICULAR, "perpendicular", "perpendicular_joint", 36, 49},
                            {GR_HIT_NEAR, "near", "near_joint", 40, 50}};

dglSymbol_t marker(const std::string& name, int number, double size) { return {markerType, number, "hittype_" + name + ".dwg", size}; }

std::optional<dglSymbol_t> markerFor(unsigned hit) {
    const auto free = hit & GR_HIT_FREE ? std::optional(marker("free", 44, large)) : std::nullopt;
    for (const Kind_s& kind : kinds) {
        if (!(hit & kind.bit)) continue;
        const bool isPlain = hit & (GR_HIT_OBJECT | GR_HIT_BASE), isLarge = hit & GR_HIT_REFERENCE;
        if (!isPlain && !(hit & GR_HIT_COMPONENT)) return free;
        dglSymbol_t symbol =
            marker(isPlain ? kind.name : kind.nameInComponent, kind.number + 2 * !isPlain + isLarge, isLarge ? large : small);
        if (hit & greyed && !isLarge) symbol.variant = kind.greyNumber, symbol.colour = {0.7f, 0.7f, 0.7f, 0.7f}, symbol.isUnlit = true;
        return symbol;
    }
    return hit & GR_HIT_EXTENSION ? marker("extension", 65, small) : free;
}

}  // namespace

int dglDrawSnapSymbol(int hit, const Vector_c& point, const Vector_c* reference, int world) {
    const auto object = glNewObject(markerId, 0, 0, markerType, 0x8000, world, layerType);
    if (!object) return 0;
    if (!glTakeOverCompiledParts(*object)) {
        int number = 0;
        const auto place = [&](const std::optional<dglSymbol_t>& symbol, const Vector_c& at) {
            if (symbol) dglAddSymbol(*object, number, layerType, *symbol, {at});
            ++number;
        };
        if (hit & GR_HIT_POINT)
            for (const unsigned kind : {GR_HIT_END, GR_HIT_INTERSECTION}) place(markerFor((hit & 0x300F) | kind), point);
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
