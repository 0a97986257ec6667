/*
 * Names sections and details by a number or a letter, and carries changed settings over to the
 * detail marks and view labels that are already there. passOnToDetails compares the settings
 * before and now field by field; take and changed overwrite just the fields that differ, so what
 * somebody gave a single mark stays unless that very setting has changed. Each record is altered
 * as a copy and then written back to the store.
 */
#include "plana/making/details.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <string>

#include "plana/classes/detail_shape.h"
#include "plana/making/making.h"
#include "plana/state.h"

namespace drawings {

std::string nameOfCut(const std::string& first, int group) {
    // Groups count from 1: "7" with group 3 gives 7 + 3 - 1 = 9. A text that doesn't begin with a
    // number above 0 goes on to the letters.
    if (int number = 0; std::from_chars(first.data(), first.data() + first.size(), number).ec == std::errc() && number > 0)
        return std::to_string(number + group - 1);
    // "C" or "c" gives 2, so group 1 asks for the text of 3. An empty text counts as "A", and
    // other signs are held within the 26 letters.
    const int letter = first.empty() ? 0 : std::toupper(static_cast<unsigned char>(first[0])) - 'A';
    return all().GetCutGroupText(group + std::clamp(letter, 0, 25));
}

namespace {

template <class Own, class Value>
void take(Own& own, const Value& before, const Value& now) {
    if (!(before == now)) own = now;
}

void take(std::array<drContent_s, 5>& own, const std::array<drContent_s, 5>& before, const std::array<drContent_s, 5>& now) {
    for (size_t i = 0; i < own.size(); ++i) {
        if (before[i] == now[i]) continue;
        // The text goes into the entry of this label, whose id is put back after the other fields
        // are copied. Otherwise the label would point to the text of the settings.
        const int text = all().StoreText(own[i].content, all().GetStoredText(now[i].content));
        own[i] = now[i];
        own[i].content = text;
    }
}

drLabel_s changed(drLabel_s label, const drLabel_s& before, const drLabel_s& now) {
    take(label.tags, before.tags, now.tags);
    take(label.symbol_index, before.symbol_index, now.symbol_index);
    take(label.symbol_size, before.symbol_size, now.symbol_size);
    take(label.symbol_x, before.symbol_x, now.symbol_x);
    take(label.symbol_y, before.symbol_y, now.symbol_y);
    take(label.symbol_colour, before.symbol_colour, now.symbol_colour);
    take(label.position, before.position, now.position);
    take(label.horizontal_position, before.horizontal_position, now.horizontal_position);
    take(label.custom_length, before.custom_length, now.custom_length);
    take(label.line_length_type, before.line_length_type, now.line_length_type);
    return label;
}

}  // namespace

void passOnToDetails(const drDetailSet_s& before, const drDetailSet_s& now) {
    if (before == now) return;
    DrawingDb_c& db = *state().current;
    for (const int id : all().GetObjectIds(GR_O_DETAIL_MARK)) {
        drDetailMark_s mark;
        if (!all().ReadRecord(id, mark)) continue;
        if (before.SymbolShape != now.SymbolShape) drReshape(mark, now.SymbolShape);
        take(mark.SymbolColor, before.SymbolColor, now.SymbolColor);
        take(mark.LineType, before.LineType, now.LineType);
        take(mark.DetailMarkSymbolColor, before.DetailMarkSymbolColor, now.DetailMarkSymbolColor);
        take(mark.DetailMarkSymbolIndex, before.DetailMarkSymbolIndex, now.DetailMarkSymbolIndex);
        take(mark.tags, before.tags, now.tags);
        if (before.DetailMarkSymbolSize != now.DetailMarkSymbolSize) drSetLabelHeight(mark, now.DetailMarkSymbolSize);
        db.store.Update(mark);
    }
    for (const int id : all().GetViews())
        if (const drView_s* found = db.ViewById(id); found && found->placement & DR_VIEW_DETAIL) {
            drView_s view = *found;
            view.label = changed(view.label, before.label, now.label);
            db.store.Update(view);
        }
}

}  // namespace drawings
