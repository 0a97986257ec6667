/*
 * Composes the size text for marks of bolts, holes and slots. boltSize first decides what the mark
 * stands for in the given view, then takes the text that an option sets for that case, with its
 * properties filled in. Without such a text it builds one from slot and hole sizes, or from the
 * bolt's inch size or diameter.
 */
#include "plana/bolt_sizes.h"

#include <algorithm>

#include "corpa/objects/bolts.h"
#include "corpa/records/connectors.h"
#include "plana/making/shapes.h"
#include "plana/mark_words.h"
#include "plana/state.h"

namespace drawings {

namespace {

// The order is that of the first index of `texts` in textFor.
enum Mark_e { OF_BOLTS, OF_HOLES, OF_SLOTS };

// The parts decide whether holes count as slotted and how much they are widened, so the same group
// can read differently from view to view.
std::vector<int> markedParts(const db_bolt_s& bolts, const drView_s* view) { return view ? partsIn(*view) : bolts.parts; }

// Where a view shows the part without its bolts, the mark tells what is drilled.
Mark_e whatIsMarked(const db_bolt_s& bolts, const drView_s* view) {
    constexpr int onlyHoles = 1;
    // Without a view the group counts as bolts unless its structure has the holes-only bit; with
    // one, the bolts must also have a drawing object there.
    if (!(bolts.structure & onlyHoles) && (!view || all().GetDrawingObjectOf(bolts.id, view->world))) return OF_BOLTS;
    return isSlottedIn(bolts, markedParts(bolts, view)) ? OF_SLOTS : OF_HOLES;
}

std::string textFor(const db_bolt_s& bolts, const drView_s* view) {
    static constexpr const char* texts[][3][2] = {
        // of all; of those that are assembled on site; of those in the workshop. The second of each: in general arrangement drawings
        {{"QZ_BOLT_MARK_STRING_FOR_SIZE", "QZ_BOLT_MARK_STRING_FOR_SIZE_IN_GA"},
         {"QZ_SITE_BOLT_MARK_STRING_FOR_SIZE", "QZ_SITE_BOLT_MARK_STRING_FOR_SIZE_IN_GA"},
         {"QZ_SHOP_BOLT_MARK_STRING_FOR_SIZE", "QZ_SHOP_BOLT_MARK_STRING_FOR_SIZE_IN_GA"}},
        {{"QZ_HOLE_MARK_STRING_FOR_SIZE", "QZ_HOLE_MARK_STRING_FOR_SIZE_IN_GA"},
         {"QZ_SITE_HOLE_MARK_STRING_FOR_SIZE", "QZ_SITE_HOLE_MARK_STRING_FOR_SIZE_IN_GA"},
         {"QZ_SHOP_HOLE_MARK_STRING_FOR_SIZE", "QZ_SHOP_HOLE_MARK_STRING_FOR_SIZE_IN_GA"}},
        {{"QZ_LONGHOLE_MARK_STRING_FOR_SIZE", "QZ_LONGHOLE_MARK_STRING_FOR_SIZE_IN_GA"},
         {"QZ_SITE_LONGHOLE_MARK_STRING_FOR_SIZE", "QZ_SITE_LONGHOLE_MARK_STRING_FOR_SIZE_IN_GA"},
         {"QZ_SHOP_LONGHOLE_MARK_STRING_FOR_SIZE", "QZ_SHOP_LONGHOLE_MARK_STRING_FOR_SIZE_IN_GA"}}};
    const auto& own = texts[whatIsMarked(bolts, view)];
    // A view without a part of its own selects the general arrangement column; no view at all
    // selects the other one.
    const bool isPlan = view && !view->part_id;
    const std::string ofPlace = option(own[bolts.assemblyType ? 2 : 1][isPlan]);
    // The site or workshop text wins; the general one serves only where that is empty.
    return ofPlace.empty() ? option(own[0][isPlan]) : ofPlace;
}

// Between percent signs stand names of properties, as in names of plot files.
std::string filledIn(const std::string& pattern, int object) {
    std::string text, value;
    // "M%BOLT_DIAMETER%x" splits into "M", "BOLT_DIAMETER" and "x", and only the middle piece has
    // a percent sign on both sides. The loop runs up to and including the size, so a pattern
    // ending in a percent sign closes with an empty piece.
    for (size_t at = 0; at <= pattern.size();) {
        const size_t end = std::min(pattern.find('%', at), pattern.size());
        const std::string piece = pattern.substr(at, end - at);
        const bool isBetween = at > 0 && end < pattern.size();
        // A piece that is no known property stays as plain text, but its percent signs are gone.
        // Text between two properties is looked up as well.
        text += isBetween && all().GetReportProperty(piece, object, value) ? value : piece;
        at = end + 1;
    }
    return text;
}

}  // namespace

std::string slotSize(const db_bolt_s& bolts, double hole) {
    // Whichever of the two slot values is larger becomes the length: hole 18 with slots 0 and 22
    // gives 40 by 18.
    const auto [width, length] = std::minmax(bolts.slotX, bolts.slotY);
    return "Ø" + lengthText(hole + length) + "x" + lengthText(hole + width);
}

std::string boltSize(int id, int world) {
    const auto* bolts = model().Get<db_bolt_s>(id);
    const drView_s* view = state().current ? state().current->View(world) : nullptr;
    const std::string own = bolts ? textFor(*bolts, view) : std::string();
    if (!own.empty()) return filledIn(own, id);
    // An id that is no bolt group leaves `bolts` null and counts as OF_BOLTS, which keeps it out
    // of the two branches below that dereference the pointer.
    const Mark_e marked = bolts ? whatIsMarked(*bolts, view) : OF_BOLTS;
    if (marked == OF_SLOTS) return slotSize(*bolts, bolts->hole);
    if (marked == OF_HOLES) return "Ø" + lengthText(bolts->hole + widenedIn(*bolts, markedParts(*bolts, view)));
    if (const std::string inches = bolts ? model::objects::InchSizeOf(bolts->size) : std::string(); !inches.empty()) return inches;
    std::string diameter;
    const bool isKnown = all().GetReportProperty("BOLT_DIAMETER", id, diameter) && !diameter.empty();
    // A diameter of "20" becomes "M20" unless the option sets another prefix; an unknown one gives
    // an empty text.
    return isKnown ? option("QZ_BOLT_MARK_DIAMETER_PREFIX", "M") + diameter : std::string();
}

}  // namespace drawings
