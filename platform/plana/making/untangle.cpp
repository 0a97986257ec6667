/*
 * Settles crossing leader lines by letting two marks exchange their places. The marks are first
 * copied as Led_s records in paper coordinates, each with its line and the rectangle around it;
 * then the pairs are tried one after the other. A swap changes the copies and is written to the
 * drawing at once, so later pairs are judged by the new places. It is made only if both texts are
 * about equally large, the two lines together get no longer and neither new line runs through
 * another text. There is one pass, so a crossing that a later swap brings about may remain.
 */
#include "plana/making/untangle.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

#include "geometry/vector_math.h"
#include "plana/classes.h"
#include "plana/drawings.h"
#include "plana/making/room.h"
#include "plana/making/settings.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// PutAt keeps place, line and reach in step. Whoever sets place alone leaves the other two telling
// of the old place, and the crossing test then works on a line that is not drawn.
struct Led_s {  // a mark with its leader line, on the paper of the view
    int id = 0;
    Vector_c place, tip;
    double width = 0, height = 0;
    Segment_s line{};  // from its place
    Rect_s reach{};    // of the line

    void PutAt(const Vector_c& at) {
        place = at;
        line = LineFrom(at);
        reach = {std::min(line.a.x, line.b.x), std::min(line.a.y, line.b.y), std::max(line.a.x, line.b.x), std::max(line.a.y, line.b.y)};
    }
    // A text 20 wide and 5 high at (0, 0) with its tip at (30, 10) has its middle at (10, 2.5);
    // the tip lies beside it, so the line starts at the right edge, (20, 2.5). With the tip at
    // (12, 10) it lies within half the width of the middle, and the line starts at the top, (10,
    // 5).
    Segment_s LineFrom(const Vector_c& at) const {  // as it will be drawn: not through its own text
        const Vector_c middle = at + Vector_c{width / 2, height / 2, 0}, end{at.x + (tip.x > middle.x ? width : 0), middle.y, 0};
        const bool isUnderIt = std::abs(tip.x - middle.x) < width / 2;
        return {isUnderIt ? Vector_c{middle.x, at.y + (tip.y > middle.y ? height : 0), 0} : end, tip};
    }
    Rect_s TextAt(const Vector_c& at) const { return {at.x, at.y, at.x + width, at.y + height}; }
};

double lengthOf(const Segment_s& line) { return geometry::Distance(line.a, line.b); }

std::vector<Led_s> ledMarks(const std::vector<int>& marks, const ViewMap_c& map) {
    std::vector<Led_s> led;
    for (const int id : marks) {
        const auto* mark = state().current->store.Get<drMark_s>(id);
        if (!mark || mark->fixed || mark->angle != 0 || !mark->merged.empty() || mark->position == mark->beside) continue;
        Led_s one{id, map.ToPaper(mark->position), map.ToPaper(mark->base.point)};
        all().GetFrameSize(*all().GetObjectById(id), mark->set.value.frame_type, one.width, one.height);
        one.PutAt(one.place);
        led.push_back(one);
    }
    return led;
}

std::vector<Rect_s> textsBesideParts(const std::vector<Led_s>& led, const drView_s& view) {
    std::vector<Rect_s> texts;
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world))
        if (!std::ranges::count(led, id, &Led_s::id)) std::ranges::copy(textsOf(id), std::back_inserter(texts));
    return texts;
}

}  // namespace

void untangle(const std::vector<int>& marks, const drView_s& view) {
    const ViewMap_c map(view);
    std::vector<Led_s> led = ledMarks(marks, map);
    std::optional<std::vector<Rect_s>> besideParts;
    constexpr double alike = 1;  // sizes: where one of them has room, so has the other
    const auto canChange = [&](const Led_s& a, const Led_s& b) {
        // The tests run from cheap to dear: rectangles, sizes, crossing, lengths, and last the
        // texts, which are gathered once for all pairs.
        if (!a.reach.Grown(1e-6).Touches(b.reach)) return false;
        if (std::abs(a.width - b.width) > alike || std::abs(a.height - b.height) > alike) return false;
        if (!areCrossing(a.line, b.line)) return false;
        const Segment_s lines[] = {a.LineFrom(b.place), b.LineFrom(a.place)};
        if (lengthOf(lines[0]) + lengthOf(lines[1]) > lengthOf(a.line) + lengthOf(b.line)) return false;
        if (!besideParts) besideParts = textsBesideParts(led, view);
        const auto isCrossed = [&lines](const Rect_s& text) {
            return std::ranges::any_of(lines, [&text](const Segment_s& line) { return text.IsCrossedBy(line.a, line.b); });
        };
        // The texts of a and b don't count here: they change places, and their new lines start at
        // their edges.
        return std::ranges::none_of(*besideParts, isCrossed) && std::ranges::none_of(led, [&](const Led_s& other) {
                   return &other != &a && &other != &b && isCrossed(other.TextAt(other.place));
               });
    };
    for (size_t i = 0; i < led.size(); ++i)
        for (size_t k = i + 1; k < led.size(); ++k) {
            if (!canChange(led[i], led[k])) continue;
            const Vector_c place = led[i].place;
            led[i].PutAt(led[k].place);
            led[k].PutAt(place);
            for (const Led_s* one : {&led[i], &led[k]}) {
                drMark_s mark;
                if (!all().ReadRecord(one->id, mark)) continue;
                mark.position = map.FromPaper(one->place);
                tieMark(mark, mark.base.point);
            }
        }
}

}  // namespace drawings
