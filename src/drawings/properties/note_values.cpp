/*
 * Moves values between associative notes and the mark settings that their dialog uses. Which of
 * the content texts belongs to a note depends on the kind of model object it is attached to,
 * looked up in one table for both directions. Reading fills that one text and the number of its
 * table; writing can first attach the note to the pour or the part at the same place, and then
 * stores the content meant for the new object.
 */
#include "drawings/properties/note_values.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "base/model_library.h"
#include "corpa/objects/geometry.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/record_layouts.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

using Set_t = gr_mark_at_t;
struct Content_s {  // notes of each kind of objects say something else
    int objectKind;
    char (Set_t::*text)[4096];
    int table;
};
// The number in a field's name doesn't follow the table number: rebar has ContentString4 and table
// 2, surfacing ContentString3 and table 3.
constexpr Content_s contents[] = {
    {GR_K_PART, &Set_t::ContentString1, 0},
    {GR_K_BOLT, &Set_t::ContentString2, 1},
    {GR_K_REBAR, &Set_t::ContentString4, 2},
    {GR_K_SURFACING, &Set_t::ContentString3, 3},
    {GR_K_CHAMFER, &Set_t::ChamferContentString, 4},
    {GR_K_POUR, &Set_t::PourContentString, 5},
    {GR_K_POUR_BREAK, &Set_t::PourBreakContentString, 6},
};
const Content_s* contentOf(const drText_s& note) {
    // The kind is asked of the object that the note belongs to at this moment, so the answer can
    // be another one after moveToPour or moveToPart. Null stands for a kind without a row.
    const auto found = std::ranges::find(contents, plana().GetModelObjectKind(note.model), &Content_s::objectKind);
    return found == std::end(contents) ? nullptr : &*found;
}

// In-situ parts and the pour that they belong to lie in one place: a note speaks of the one whose content is chosen.
bool moveToPour(drText_s& note, const Set_t& set) {
    constexpr int pourTable = 5;
    const drawings::ViewScope scope(note.view);  // its points are those of the note
    if (set.CurrentContentTableNumber != pourTable || !cmContinuousMaterialInfo_c(note.model).IsValid()) return false;
    // 0 means that no pour was found at the note's position; the note then stays with its part and
    // gets the part's content.
    const int pour = models().GetPourAt(note.model, note.position);
    if (pour) note.model = pour;
    return pour != 0;
}
bool moveToPart(drText_s& note, const Set_t& set) {
    if (set.CurrentContentTableNumber != 0) return false;
    const drawings::ViewScope scope(note.view);
    const Ids_t parts = models().GetPourMembers(note.model);
    // A pour can have several members. The one wanted is the first whose pour at the position of
    // the note is the note's own; without such a member the note isn't moved.
    const auto here = std::ranges::find_if(parts, [&](int part) { return models().GetPourAt(part, note.position) == note.model; });
    if (here != parts.end()) note.model = *here;
    return here != parts.end();
}

void say(drText_s& note, const char* content) {
    // An empty content leaves the old one in place, so a note can't be emptied this way.
    if (*content && plana().GetStoredText(note.content) != content) note.content = plana().StoreText(note.content, content);
}

}  // namespace

void gr_note_attr_get(gr_mark_at_t& set, const drText_s& note) {
    set.frame_type = note.frame_type;
    set.line_colour = note.line_colour;
    set.text_type = note.kind;
    set.ArrowType = note.arrow.type;
    set.ArrowHeight = note.arrow.height;
    set.ArrowLength = note.arrow.width;
    grSetText(set.aCustomPresentation, plana().GetStoredText(note.presentation));
    gr_placing_from_library(set.txpl, note.placing);
    const Content_s* row = contentOf(note);
    // For other kinds the content texts and the table number of the set stay as they were.
    if (!row) return;
    const std::string content = plana().GetStoredText(note.content);
    // The field has 4096 characters with the closing zero: a content of 4095 still fits, one of
    // 4096 is shown as empty.
    grSetText(set.*row->text, content.size() < sizeof(set.*row->text) ? content : "");  // half of one can't be read
    set.CurrentContentTableNumber = row->table;
}

void gr_note_attr_put(drText_s& note, const gr_mark_at_t& set, bool all) {
    if (all || set.frame_en) note.frame_type = set.frame_type;
    if (all || set.line_colour_en) note.line_colour = set.line_colour;
    if (all || set.ArrowType_en) note.arrow.type = set.ArrowType;
    if (all || set.ArrowHeight_en) note.arrow.height = set.ArrowHeight;
    if (all || set.ArrowLength_en) note.arrow.width = set.ArrowLength;
    // With all the placing is taken over whole, otherwise by its own check boxes, and that only if
    // the placing itself is ticked.
    if (all)
        gr_placing_to_library(set.txpl, note.placing);
    else if (set.place_en)
        gr_placing_modify_library(set.txpl, note.placing);
    if ((all || set.CustomPresentation_en) && plana().GetStoredText(note.presentation) != set.aCustomPresentation)
        note.presentation = plana().StoreText(note.presentation, set.aCustomPresentation);
    if (!all && !set.content_en) return;
    const Content_s* row = contentOf(note);
    if (!row) return;
    // The row was found before the note may move, so objectKind is that of the old object. A
    // successful move changes note.model, and the text has to be the new object's; if the move
    // fails, the last branch writes the one for the old.
    if (row->objectKind == GR_K_PART && moveToPour(note, set))
        say(note, set.PourContentString);
    else if (row->objectKind == GR_K_POUR && moveToPart(note, set))
        say(note, set.ContentString1);
    else
        say(note, set.*row->text);
}
