/*
 * Puts the supports, lines, crosses and texts of an analysis model into the view as markers, and
 * takes markers out again by searching the object rows. A support kind becomes a symbol file with
 * a number, which go to the marker drawing together with the caller's counter. Removal doesn't
 * need that counter, as it goes by id and type.
 */
#include "view/dgl/analysis_markers.h"

#include <algorithm>

#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "view/dgl/temporary_graphics.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/scene_tables.h"

namespace {

// Kind -1 means no symbol, told by an empty file and number -1; other kinds that end up here trip
// the assertion.
dglSymbolName_t none(int kind) {
    qzAssert(kind == -1, "false");
    return dglSymbolName_t{"", -1};
}

void place(const dglSymbolName_t& symbol, const Vector_c& at, int& counter) {
    dglDrawMarkerSymbol(at, symbol.file, symbol.number, counter);
}

}  // namespace

dglSymbolName_t dglBarSupportSymbol(int kind) {
    static constexpr const char* files[] = {"", "element_support_trans_fixed.dwg", "element_support_other.dwg"};
    return kind >= 0 && kind <= 2 ? dglSymbolName_t{files[kind], 81 + kind} : none(kind);
}

dglSymbolName_t dglNodeSupportSymbol(int kind) {
    static constexpr const char* files[] = {"", "node_support_fixed.dwg", "node_support_trans_fixed.dwg", "node_support_other.dwg"};
    // Kinds start at 1 here: kind 2 takes files[1] and number 78.
    return kind >= 1 && kind <= 4 ? dglSymbolName_t{files[kind - 1], 76 + kind} : none(kind);
}

int dglDrawBarSupports(const Vector_c& start, const Vector_c& end, int startKind, int endKind, int& counter) {
    // A third of the length but at most 200: on a bar of 450 the symbols stand 150 from the ends,
    // on one of 900 they stand 200.
    const Vector_c inward = geometry::Normalised(end - start) * std::min(geometry::Distance(start, end) / 3, 200.0);
    place(dglBarSupportSymbol(startKind), start + inward, counter);
    place(dglBarSupportSymbol(endKind), end - inward, counter);
    return 1;
}

int dglDrawNodeSupport(const Vector_c& at, int kind, int& counter) {
    place(dglNodeSupportSymbol(kind), at, counter);
    return 1;
}

int dglDrawAnalysisLine(const Vector_c& start, const Vector_c& end, int colour, double width, int& counter) {
    return dglDrawMarkerLine(start, end, colour, width, counter);
}

int dglDrawAnalysisCross(const Vector_c& centre, double size, int& counter) { return dglDrawMarkerCross(centre, size, counter); }

int dglDrawAnalysisText(const std::string& text, const Vector_c& at, int colour, int& counter) {
    return dglDrawMarkerText(text, at, colour, counter);
}

int dglRemoveAnalysisMarkers() {
    constexpr int markerType = 888, lineType = 87;
    constexpr int allViews = 0;  // they were drawn in the view that was the current one then
    // Id and type must both match, so rows of other types under these ids stay.
    for (GlLayerRow* layer : glListLayersOfView(allViews))
        for (const int id : {-3, 10000000})
            for (const ObjectRow& row : glListObjectRows(*layer, id))
                if (row.ObjectType == markerType || row.ObjectType == lineType) glDeleteGlObjectRow(*layer, row);
    return 1;
}
