#include "plana/classes/texts.h"

#include "plana/making/settings.h"
#include "plana/state.h"

using drawings::all;

bool grclaText_c::SetText(const std::string& text) {
    if (text.size() > 8191) return false;
    Fields().text = text;
    return true;
}

bool grclaText_c::Modify() {
    Fields().content_source = 0;
    return drObject_c::Modify();
}

bool grclaText_c::SetAttributes(const drText_s& from) {
    drText_s changed = from;
    const drText_s& own = Fields();
    changed.state = own.state, changed.id = own.id, changed.view = own.view;
    changed.position = own.position, changed.first = own.first, changed.second = own.second, changed.third = own.third;
    changed.associated = own.associated, changed.model = own.model, changed.text = own.text;
    Fields() = changed;
    return true;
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
    return {{&t.position, &t.first, &t.second, &t.third}, &t.fixed, &t.placing, nullptr};
}

grclaSymbol_c::grclaSymbol_c() : grclaText_c(3) {
    Fields().text = "bramix";
    Fields().kind = 8192;
}

// Marks -------------------------------------------------------------------------------------------------------------------------------

bool grclaMark_c::Modify() {
    drMark_s before;
    const bool isTiedAnew = all().ReadRecord(GetId(), before) && before.set.value.use_part_end != Fields().set.value.use_part_end;
    if (!drLabelled_c::Modify()) return false;
    if (isTiedAnew) drawings::tieMark(GetId()), all().ReadRecord(GetId(), Fields());
    return true;
}

bool grclaMark_c::SetAttributes(const drMark_s& from) {
    Fields().set = from.set;
    Fields().content = from.content;
    Fields().angle = from.angle;
    return true;
}

std::string grclaMark_c::GetContent() const { return all().GetStoredText(Fields().content); }
bool grclaMark_c::SetContent(const std::string& content, int follow) {
    Fields().content = all().StoreText(Fields().content, content);
    Fields().shown.clear();  // what it says now is no change of the model
    if (follow) Fields().set.follow = false;
    return true;
}

bool grclaMark_c::PrepareDelete() {
    Fields().hidden |= DR_HIDDEN_IN_VIEW;
    return true;
}

drFont_c grclaMark_c::GetFont() const {
    const drMarkSet_s& set = Fields().set;
    return drFont_c(drFont_s{set.FontName, set.text_colour, set.height});
}
bool grclaMark_c::SetFont(const drFont_c& font, int follow) {
    drMarkSet_s& set = Fields().set.value;
    const drFont_s record = font.Record();
    set.FontName = record.FontName, set.text_colour = record.text_colour, set.height = record.height;
    if (follow) Fields().set.follow = false;
    return true;
}
bool grclaMark_c::SetFrame(const drFrameSet_s& frame, int follow) {
    drMarkSet_s& set = Fields().set.value;
    set.frame_type = frame.frame_type, set.line_colour = frame.line_colour;
    if (follow) Fields().set.follow = false;
    return true;
}

grclaPlaceable_c::Place_s grclaMark_c::Places() {
    return {{&Fields().position}, &Fields().fixed, &Fields().set.value.placing, &Fields().base};
}

bool grclaWeldMark_c::SetAttributes(const drWeldMark_s& from) {
    if (Fields().weld) return false;  // those follow the weld of the model
    drWeldMark_s changed = from;
    const drWeldMark_s& own = Fields();
    changed.state = own.state, changed.id = own.id, changed.view = own.view, changed.position = own.position, changed.base = own.base;
    Fields() = changed;
    return true;
}

grclaPlaceable_c::Place_s grclaWeldMark_c::Places() { return {{&Fields().position}, &Fields().fixed, &Fields().placing, &Fields().base}; }
