// Marks that objects have got or lost since they were numbered last.

#include "plana/digests/answers.h"

#include <algorithm>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <tuple>
#include <vector>

#include "corpa/model/mark_text.h"
#include "plana/arrivals.h"
#include "plana/classes/values.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"

namespace drawings {

namespace {

// Follows which objects changed their number, and answers what that means for marks and drawings.
// The state lies in answers(): oldNumbers and come serve the latest change, while sinceNumbering
// gathers over a longer time and is kept as text in this block of the model. watchNumbers reads
// the block, forgetWhoHasCome writes it and ends the latest change, and forgetOldNumbers empties
// both the block and the numbers. The other functions compare these former numbers with the
// present ones.
constexpr const char* sinceNumberingBlock = "since_numbering";

// Neither numbered anew nor come from a colleague, so the mark it has now is the one it had
// before.
bool hadItsMark(int object) { return !answers().oldNumbers.contains(object) && !answers().come.contains(object); }

}  // namespace

void watchNumbers() {
    std::map<int, db_number_s>& numbers = answers().sinceNumbering;
    std::istringstream stored(model().Extra(sinceNumberingBlock));
    db_number_s number;
    // Each entry is an id, a number and a quoted prefix, such as 17 4 "B". Reading ends at the
    // first entry that doesn't fit, and an empty block leaves the map as it was.
    for (int object = 0; stored >> object >> number.number >> std::quoted(number.prefix);) numbers[object] = number;
}
void forgetOldNumbers() {
    answers().oldNumbers.clear();
    answers().sinceNumbering.clear();
    model().SetExtra(sinceNumberingBlock, {});
}
void NoteArrivals(const std::vector<int>& objects) {
    for (const int id : objects) answers().NoteCome(id, model().Find(id));
}
void forgetWhoHasCome() {
    answers().oldNumbers.clear();  // what has come next time had its mark until then
    answers().come.clear();
    std::ostringstream stored;  // the user may number in another session
    // The quotes let a prefix that is empty or has spaces in it be read back by watchNumbers as
    // one piece.
    for (const auto& [object, number] : answers().sinceNumbering)
        stored << object << ' ' << number.number << ' ' << std::quoted(number.prefix) << '\n';
    model().SetExtra(sinceNumberingBlock, stored.str());
}

// Finds an object that still has the mark which this one lost. If part 12 was P/3 and is now P/7,
// and part 15 stands under P/3 without having been renumbered or come in, the answer is 15. It is
// 0 when the object wasn't renumbered, had no number before or is gone, or when no one kept the
// mark.
int keeperOfMark(int object) {
    const std::map<int, db_number_s>& old = answers().oldNumbers;
    const auto own = old.find(object);
    if (own == old.end() || !own->second.number || !model().Find(object)) return 0;
    const auto equals = positions().find({model().Find(object)->type, own->second.prefix, own->second.number});
    if (equals == positions().end()) return 0;
    const auto keeper = std::ranges::find_if(equals->second, hadItsMark);
    return keeper == equals->second.end() ? 0 : *keeper;
}

// The objects are visited by rising id and try_emplace keeps the first, so of several that had the
// same mark the lowest id stands for it. Those that had no number, or are gone, are left out.
OldMarks_t oldMarks() {
    OldMarks_t marks;
    for (const auto& [object, number] : answers().oldNumbers)
        if (const model::store::Object_s* row = number.number ? model().Find(object) : nullptr)
            marks.try_emplace({row->type, model::markText(row->type == DB_PART ? 0 : 1, number, object)}, object);
    return marks;
}

// One equal that had the mark before is enough to make this false, and so is one that had no
// number until now, as it took the mark from no other. True needs each equal to have come in or to
// have changed from another number.
bool isMarkOfOthers(const db_drawing_c_tag& entry) {
    const int object = objectCalledAs(entry);
    return object && std::ranges::none_of(equalsOf(object), [](int equal) {
               const auto old = answers().oldNumbers.find(equal);
               return hadItsMark(equal) || (old != answers().oldNumbers.end() && !old->second.number);
           });
}

// Works in two passes. The first notes which drawing stood for each mark before the numbering, and
// the names that drawings have now. The second goes through the renumbered objects and keeps the
// new marks whose name isn't among those. If part 12 was P/3 with drawing 40 and is now P/7, the
// mark P/7 is returned with object 12 and pattern 40, unless a drawing has its name already.
std::vector<drNewMark_s> marksWithoutDrawing() {
    const std::map<int, db_number_s>& old = answers().sinceNumbering;
    if (old.empty()) return {};
    using Mark_t = std::tuple<int, std::string, int>;  // a kind of drawings, and a number
    std::map<Mark_t, int> before;                      // drawings by the mark that their object had
    std::set<int> kinds;
    std::set<std::string> names;  // that drawings have, or get when they are updated
    for (const int id : all().GetAllDrawingIds()) {
        const auto& entry = *model().Get<db_drawing_c_tag>(id);
        const int successor = successorOf(entry), object = successor ? successor : entry.object;
        const db_number_s* now = typeDrawnBy(entry.kind) && entry.sheet <= 1 ? numberOf(object) : nullptr;
        if (!now) continue;
        const auto changed = old.find(object);
        // The drawing was made under the former number, so that one is the key where the object
        // has changed.
        const db_number_s& number = changed == old.end() ? *now : changed->second;
        kinds.insert(entry.kind);
        if (number.number) before[{entry.kind, number.prefix, number.number}] = id;
        if (std::string key; grdrDrawingName_c::GetDrawingName(entry.kind, object, entry.sheet, key)) names.insert(key);
    }
    std::map<Mark_t, drNewMark_s> marks;  // without a name: it has its drawing
    for (const auto& [object, was] : old) {
        const db_number_s* now = numberOf(object);
        if (now && now->number == was.number && now->prefix == was.prefix) continue;  // a connection has made it anew, and it is the same
        for (const int kind : now && now->number ? kinds : std::set<int>()) {
            if (typeDrawnBy(kind) != model().Find(object)->type || !all().CanHaveDrawing(kind, object)) continue;
            // Objects that share a new mark share one entry, and the first of them decides about
            // the name.
            const auto [place, isFirst] = marks.try_emplace({kind, now->prefix, now->number}, drNewMark_s{"", kind, object});
            drNewMark_s& mark = place->second;
            if (isFirst && (!grdrDrawingName_c::GetDrawingName(kind, object, 1, mark.name) || names.contains(mark.name))) mark.name.clear();
            // The first object whose former mark had a drawing becomes the example for the new
            // mark, even if another one opened the entry. Later ones leave it alone.
            if (const auto pattern = before.find({kind, was.prefix, was.number}); !mark.pattern && pattern != before.end()) {
                mark.object = object;
                mark.pattern = pattern->second;
            }
        }
    }
    std::vector<drNewMark_s> wanting;
    for (const auto& [number, mark] : marks)
        if (!mark.name.empty()) wanting.push_back(mark);
    return wanting;
}

}  // namespace drawings
