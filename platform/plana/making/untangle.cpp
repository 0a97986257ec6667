#include "plana/making/untangle.h"

#include <algorithm>
#include <cmath>

#include "geometry/vector_math.h"
#include "plana/classes.h"
#include "plana/drawings.h"
#include "plana/making/room.h"
#include "plana/making/settings.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

struct Led_s {  // a mark with its leader line, on the paper of the view
    int id = 0;
    Vector_c place, tip;
    double width = 0, height = 0;

    Segment_s LineFrom(const Vector_c& at) const { return {{at.x + (tip.x > at.x + width / 2 ? width : 0), at.y + height / 2, 0}, tip}; }
    Rect_s TextAt(const Vector_c& at) const { return {at.x, at.y, at.x + width, at.y + height}; }
};

double side(const Segment_s& line, const Vector_c& p) { return geometry::Cross(line.b - line.a, p - line.a).z; }
bool areCrossing(const Segment_s& a, const Segment_s& b) { return side(a, b.a) * side(a, b.b) < 0 && side(b, a.a) * side(b, a.b) < 0; }
double lengthOf(const Segment_s& line) { return geometry::Distance(line.a, line.b); }

std::vector<Led_s> ledMarks(const std::vector<int>& marks, const ViewMap_c& map) {
    std::vector<Led_s> led;
    for (const int id : marks) {
        const auto* mark = state().current->store.Get<drMark_s>(id);
        if (!mark || mark->fixed || mark->angle != 0 || !mark->merged.empty() || mark->position == mark->beside) continue;
        Led_s one{id, map.ToPaper(mark->position), map.ToPaper(mark->base.point)};
        all().GetFrameSize(*all().GetObjectById(id), mark->set.value.frame_type, one.width, one.height);
        led.push_back(one);
    }
    return led;
}

}  // namespace

void untangle(const std::vector<int>& marks, const drView_s& view) {
    const ViewMap_c map(view);
    std::vector<Led_s> led = ledMarks(marks, map);
    constexpr double alike = 1;  // sizes: where one of them has room, so has the other
    const auto canChange = [&](const Led_s& a, const Led_s& b) {
        if (std::abs(a.width - b.width) > alike || std::abs(a.height - b.height) > alike) return false;
        if (!areCrossing(a.LineFrom(a.place), b.LineFrom(b.place))) return false;
        const Segment_s lines[] = {a.LineFrom(b.place), b.LineFrom(a.place)};
        if (lengthOf(lines[0]) + lengthOf(lines[1]) > lengthOf(a.LineFrom(a.place)) + lengthOf(b.LineFrom(b.place))) return false;
        return std::ranges::none_of(led, [&](const Led_s& other) {
            return &other != &a && &other != &b &&
                   std::ranges::any_of(lines, [&](const Segment_s& line) { return other.TextAt(other.place).IsCrossedBy(line.a, line.b); });
        });
    };
    for (size_t i = 0; i < led.size(); ++i)
        for (size_t k = i + 1; k < led.size(); ++k) {
            if (!canChange(led[i], led[k])) continue;
            std::swap(led[i].place, led[k].place);
            for (const Led_s* one : {&led[i], &led[k]}) {
                drMark_s mark;
                if (!all().ReadRecord(one->id, mark)) continue;
                mark.position = map.FromPaper(one->place);
                tieMark(mark, mark.base.point);
            }
        }
}

}  // namespace drawings
