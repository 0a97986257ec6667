/*
 * Tells which marks have changed between a former state of the numbers and the present one.
 * NumbersOfAll takes the former state, and OtherMarks compares it with what the objects carry now,
 * gathered by former number. A list can be laid aside for the open model with NoteOtherMarks and
 * fetched once with TakeOtherMarks.
 */
#include "corpa/model/other_marks.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "corpa/model/mark_text.h"
#include "corpa/model/number_run.h"
#include "corpa/model/state.h"
#include "fundora/text_order.h"

namespace model {

namespace {
struct Noted_s {
    std::vector<std::string> marks;
};
}  // namespace

Numbers_t NumbersOfAll() {
    Numbers_t numbers;
    for (const int kind : {PARTS, ASSEMBLIES, BARS})
        for (const int id : objectsOfKind(kind)) numbers.emplace(id, *positionOf(id));
    return numbers;
}

std::vector<std::string> OtherMarks(const Numbers_t& before) {
    struct Former_s {
        std::string mark;
        std::map<std::string, int> now;  // how many have each
        int left = 0;                    // that keep it
    };
    std::map<std::tuple<int, std::string, int>, Former_s> all;
    // Without a number the mark is "-", so that one that has lost its number is told as "A/1 → -".
    const auto textOf = [](int id, const db_number_s& number) {
        return number.number ? markText(numberingKindOf(id), number, id) : std::string("-");
    };
    for (const auto& [id, number] : before) {
        // Objects that are gone, or that had no number, have no former mark to tell of.
        if (!positionOf(id) || !number.number) continue;
        const std::string mark = textOf(id, number), now = textOf(id, *positionOf(id));
        if (mark == now) continue;
        Former_s& former = all[{numberingKindOf(id), number.prefix, number.number}];
        former.mark = mark;
        ++former.now[now];
    }
    for (const int kind : {PARTS, ASSEMBLIES, BARS})
        for (const int id : all.empty() ? Ids_t() : objectsOfKind(kind)) {
            const db_number_s& number = *positionOf(id);
            const auto former = all.find({kind, number.prefix, number.number});
            if (former == all.end()) continue;
            const auto known = before.find(id);
            // An object that is missing in the former state counts as having kept its number; one
            // that has come to this number from another doesn't count.
            former->second.left += known == before.end() || textOf(id, known->second) == textOf(id, number);
        }
    std::vector<std::string> marks;
    for (const auto& [number, former] : all) {
        int count = former.left;
        for (const auto& [now, carriers] : former.now) count += carriers;
        // If 2 of 5 became A/3 and 3 stay, this gives "A/1 → A/3 (2 of 5)". If none stays, the
        // counts are left out.
        for (const auto& [now, carriers] : former.now)
            marks.push_back(former.mark + " → " + now +
                            (former.left ? " (" + std::to_string(carriers) + " of " + std::to_string(count) + ")" : std::string()));
    }
    std::ranges::sort(marks, tools::NaturalOrder_s());
    marks.erase(std::ranges::unique(marks).begin(), marks.end());  // parts and assemblies without prefixes
    return marks;
}

std::vector<std::string> OtherMarksOfAll(Numbers_t before) {
    for (const int kind : {PARTS, ASSEMBLIES, BARS})
        for (const int id : objectsOfKind(kind)) before.try_emplace(id);
    return OtherMarks(before);
}

void NoteOtherMarks(std::vector<std::string> marks) { perModel<Noted_s>().marks = std::move(marks); }
// Leaves an empty list behind, so that a second call answers nothing.
std::vector<std::string> TakeOtherMarks() { return std::exchange(perModel<Noted_s>().marks, {}); }

}  // namespace model
