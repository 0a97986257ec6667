/*
 * Every line of every grid is checked against the views that have a name, to see whether one of
 * them has the line in its plane. The count is kept for each grid and each axis apart. Where more
 * lines of a direction have such a view than lack one, those that lack one go into a single
 * message and the log.
 */
#include "drawings/production/lines_without_view.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "corpa/objects/grid_lines.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"

namespace {

bool liesIn(const applView_t& view, const GridLine_s& line) {
    constexpr double same = 1;
    const geoMatrix4x3_t& plane = view.view_system.toLocal;
    const Vector_c a = geometry::TransformPoint(plane, line.a), b = geometry::TransformPoint(plane, line.b),
                   up = geometry::TransformDirection(plane, {0, 0, 1});
    // After the transformation z is the distance from the view plane. The last test keeps upright
    // planes only: in a plan at the height of the line both ends pass, but up.z is 1 or -1.
    return std::abs(a.z) < same && std::abs(b.z) < same && std::abs(up.z) < 0.01;
}

}  // namespace

void grTellLinesWithoutView() {
    // Current until the function returns, so that lines and views are compared in one system.
    const geometry::SystemScope global{geoTransformation_t()};
    std::vector<applView_t> views = applReadAllViewRows();
    std::erase_if(views, [](const applView_t& view) { return !applViewHasName(view); });
    std::vector<std::string> names;
    for (const std::vector<GridLine_s>& lines : model::objects::AllGrids())
        for (const int axis : {0, 1}) {
            std::vector<std::string> without;
            std::ptrdiff_t with = 0;
            for (const GridLine_s& line : lines) {
                if (line.axis != axis) continue;
                if (std::ranges::any_of(views, [&line](const applView_t& view) { return liesIn(view, line); }))
                    ++with;
                else
                    without.push_back(line.label);
            }
            // With 5 lines in views and 1 without, that one is named; with 3 and 3 none is.
            if (with > std::ssize(without)) names.insert(names.end(), without.begin(), without.end());
        }
    if (names.empty()) return;
    const std::string text = msgShortList(names);
    logPrintf(2, "Lines of the grid without an elevation: %s\n", text.c_str());
    msgShowInfoText("drawing", "lines_without_view", text);
}
