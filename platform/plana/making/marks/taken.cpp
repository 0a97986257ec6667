// Texts and symbols that marks and dimensions keep clear of, as the settings of the drawing protect them.

#include "plana/making/marks/places.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <vector>

#include "plana/firm_options.h"
#include "plana/making/making.h"
#include "plana/presentation_factory.h"
#include "plana/state.h"
#include "plana/trees/signs.h"
#include "plana/view_map.h"

namespace drawings {

// Collects the rectangles on paper that are already occupied. takenIn goes through the kinds of
// objects in a world, asks Protection_c which of them the settings protect from the given part of
// a mark or dimension, and takes their rectangles from textsOf. That one gets them through
// eachPiece, which opens the graphical presentation of an object, and rectOf, which drops the z of
// a box.
Rect_s rectOf(const geometry::Extrema_c& box) { return {box.min.x, box.min.y, box.max.x, box.max.y}; }

Rect_s inside(const drView_s& view) {
    const drBox_s paper = ViewMap_c(view).PaperBox();
    return Rect_s{paper.min.x, paper.min.y, paper.max.x, paper.max.y}.Grown(100);
}

void eachPiece(int id, const std::function<void(const grprPrimitive_c&)>& take) {
    // An object that does not exist or has no presentation hands over no piece, so textsOf answers
    // an empty list for it.
    const auto object = all().GetObjectById(id);
    if (const auto tree = object ? grprGraphicalPresentationFactory_ci::CreatePresentation(*object) : nullptr)
        grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) { take(piece); });
}

std::vector<Rect_s> textsOf(int id) {
    std::vector<Rect_s> texts;
    eachPiece(id, [&](const grprPrimitive_c& piece) {
        // Other pieces, such as lines, are passed over: a dimension takes up the place of its
        // figures, not that of its lines.
        if (dynamic_cast<const grprTextPrimitive_ci*>(&piece) || dynamic_cast<const grprSymbolPrimitive_ci*>(&piece))
            texts.push_back(rectOf(grprGetExtrema(piece)).Grown(0.5));
    });
    return texts;
}

Protection_c::Protection_c() {
    const DrawingDb_c* db = state().current;
    if (const auto* d = db ? db->store.Get<drDrawing_s>(db->PropertiesId()) : nullptr) switches = d->protection;
    // With no drawing open the switches keep their initial values. Here all means that not one
    // switch is set, and KeepsDimensionsOffParts then answers false.
    all = std::ranges::count(switches, 0) == std::ssize(switches);
}

bool Protection_c::KeepsDimensionsOffParts() const {
    return !all && (Holds(DR_PROTECT_PARTS, DR_COVER_DIMENSION_END) || Holds(DR_PROTECT_PARTS, DR_COVER_DIMENSION_LINE) ||
                    Holds(DR_PROTECT_PARTS, DR_COVER_DIMENSION_TEXT));
}

bool Protection_c::HoldsTexts(int type, drCover_e from) const {
    switch (type) {
        case GR_O_DIMENSION: return Holds(DR_PROTECT_DIMENSION_TEXTS, from);
        case GR_O_WELD: return Holds(DR_PROTECT_WELD_TEXTS, from);
        case GR_O_SECTION_MARK: return Holds(DR_PROTECT_SECTION_TEXTS, from);
        // Free texts, grid lines, detail marks and marks of objects share this switch.
        default: return Holds(DR_PROTECT_TEXTS, from);
    }
}

std::vector<Rect_s> takenIn(int world, int except, drCover_e from, bool withMarks, bool withDimensions) {
    std::vector<Rect_s> taken;
    const Protection_c protection;
    std::vector<int> types{GR_O_TEXT, GR_O_DIMENSION, GR_O_GRID_LINE, GR_O_SECTION_MARK, GR_O_DETAIL_MARK};
    if (withMarks) types.insert(types.end(), {GR_O_MARK, GR_O_WELD});
    if (!withDimensions) std::erase(types, GR_O_DIMENSION);
    if (from == DR_COVER_DIMENSION_LINE || from == DR_COVER_DIMENSION_END) std::erase(types, GR_O_SECTION_MARK);  // these make way
    const bool areSymbolsFree = !isTurnedOn("QZ_PROTECT_SYMBOLS");
    const auto isInWay = [&](int id) {
        // Null for what is no text, and for everything when symbols are protected too; then only
        // the object named by except is passed over.
        const auto* text = areSymbolsFree ? state().current->store.Get<drText_s>(id) : nullptr;
        return id != except && (!text || text->category != GR_T_SYMBOL);
    };
    for (const int type : types)
        for (const int id : protection.HoldsTexts(type, from) ? all().GetObjectIds(type, world) : Ids_t())
            if (isInWay(id)) std::ranges::copy(textsOf(id), std::back_inserter(taken));
    // Signs are added whatever the switches and the two flags say; a world without a view has
    // none.
    if (const drView_s* view = state().current->View(world)) std::ranges::copy(signsIn(*view), std::back_inserter(taken));
    return taken;
}

}  // namespace drawings
