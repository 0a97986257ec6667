/*
 * Fills in the behaviour of texts, symbols and marks: their setters, what happens just before and
 * after a write, and which fields count as their place. A mark's content lives in the drawing's
 * text store, and the wording last shown is kept in the record to detect changes.
 */
#include "plana/classes/texts.h"

#include "plana/making/settings.h"
#include "plana/state.h"

using drawings::all;

bool grclaText_c::SetText(const std::string& text) {
    // Counted in bytes: 8191 pass, 8192 are refused and the old text stays.
    if (text.size() > 8191) return false;
    Fields().text = text;
    return true;
}

bool grclaText_c::Modify() {
    Fields().content_source = 0;
    return drObject_c::Modify();
}

bool grclaText_c::SetLevel(double level, double second) {
    Fields().level = level;
    Fields().level2 = second;
    Fields().has_level = true;
    return true;
}

bool grclaText_c::SetFont(const drFont_c& font, int) {
    Fields().font = font.Record();
    Fields().height = font.GetHeight();
    Fields().text_colour = font.GetColour();
    return true;
}

grclaPlaceable_c::Place_s grclaText_c::Places() {
    drText_s& t = Fields();
    // The three placing points move along with the text. There is no base, so the base point is
    // taken from first.
    return {{&t.position, &t.first, &t.second, &t.third}, &t.fixed, &t.placing, nullptr};
}

grclaSymbol_c::grclaSymbol_c() : grclaText_c(3) {
    Fields().text = "bramix";
    Fields().kind = 8192;
}

// Marks -------------------------------------------------------------------------------------------------------------------------------

bool grclaMark_c::Modify() {
    drMark_s before;
    // The stored record must be read before the write below, after which the old use_part_end is
    // gone.
    const bool isTiedAnew = all().ReadRecord(GetId(), before) && before.set.value.use_part_end != Fields().set.value.use_part_end;
    if (Fields().shown.empty()) Fields().shown = drawings::markText(Fields());  // the next update looks whether it has changed
    if (!drLabelled_c::Modify()) return false;
    if (isTiedAnew) {
        drawings::tieMark(GetId());
        // tieMark gets only the identifier, so the copy held here is read again to match the
        // drawing.
        all().ReadRecord(GetId(), Fields());
    }
    return true;
}

std::string grclaMark_c::GetContent() const { return all().GetStoredText(Fields().content); }
bool grclaMark_c::SetContent(const std::string& content, int follow) {
    Fields().content = all().StoreText(Fields().content, content);
    // Emptied so that the next Modify fills it from the new content.
    Fields().shown.clear();  // what it says now is no change of the model
    if (follow) Fields().set.follow = false;
    return true;
}

bool grclaMark_c::PrepareDelete() {
    Fields().hidden |= DR_HIDDEN_IN_VIEW;
    return true;
}

grclaPlaceable_c::Place_s grclaMark_c::Places() {
    // Only the position moves; the base stays at what the mark points to.
    return {{&Fields().position}, &Fields().fixed, &Fields().set.value.placing, &Fields().base};
}

grclaPlaceable_c::Place_s grclaWeldMark_c::Places() { return {{&Fields().position}, &Fields().fixed, &Fields().placing, &Fields().base}; }
