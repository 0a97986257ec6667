// Leader lines end where the settings of their mark want it, and follow what they point to.

#include "plana/making/marks/marked_point.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <variant>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/clip.h"
#include "plana/making/curve.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/marks/wanted.h"
#include "plana/making/openings.h"
#include "plana/making/settings.h"
#include "plana/making/unfolded.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// The value is the number of the leg as a double, counted from 1: leg i runs from point i - 1 to
// point i of the reference line.
constexpr auto besideLeg = "__beside leg";  // of a mark: to which the user has moved it

// Empty for everything but such walls, which callers take as having no legs to choose from. The
// points are in the system of the view, with z set to 0 so that distances are measured in plan.
std::vector<Vector_c> linesOfWalls(const drMark_s& mark, const drView_s& view) {  // that were drawn in one go, in a plan
    const bool areWalls = state().modelLibrary->IsPolybeam(mark.model) && isConcrete(mark.model) && !isFlat(mark.model);
    if (!isPlan(view) || !isFromAbove(view) || !areWalls || Curve_c(view) || middleOfPiece(mark.model, view)) return {};
    const geometry::SystemScope scope(systemOf(view.system));
    std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(mark.model);
    for (Vector_c& p : line) p.z = 0;
    return line;
}

}  // namespace

// A setting of 0, or one beyond the last value of Along_e, means Anywhere, as does any kind of
// mark without an axis.
Along_e placeAlong(const drMark_s& mark) {
    constexpr int ofPart = 0, ofNeighbour = 3;  // the others have no axis
    const bool hasAxis = mark.kind == ofPart || mark.kind == ofNeighbour;
    const int place = hasAxis ? mark.set.value.place.desired_location : 0;
    return place > 0 && place <= static_cast<int>(Along_e::End) ? static_cast<Along_e>(place) : Along_e::Anywhere;
}

// The first rule that yields a point wins: a place along the axis, the nearest of several bolt
// holes, the leg the user chose, and then the general point of the model object.
std::optional<Vector_c> markedPoint(const drMark_s& mark, const drView_s& view) {
    auto start = featureAt(mark.model, WORK_START, view), end = featureAt(mark.model, WORK_END, view);
    const Along_e place = placeAlong(mark);
    if ((mark.set.value.use_part_end || place != Along_e::Anywhere) && start && end) {
        // Where the view shows just a piece, the axis is cut to the frame, so that the point lies
        // on what can be seen. If only the far end is in the frame, the ends are swapped, and the
        // distance counts from the end that shows.
        if (const auto shown = middleOfPiece(mark.model, view) ? within(frameOf(view), *start, *end) : std::nullopt) {
            const bool isOnlyEndSeen = !isInFrame(*start, view) && isInFrame(*end, view);
            start = isOnlyEndSeen ? shown->second : shown->first;
            end = isOnlyEndSeen ? shown->first : shown->second;
        }
        const Vector_c along{end->x - start->x, end->y - start->y, 0};
        const double length = geometry::Length(along);
        // Five on paper, but at most a quarter of the length. At scale 50 a part of 4000 gives
        // 0.0625, which is 250 from its end; one of 600 would give 0.42 and gets 0.25, which is
        // 150. A length of 0 is turned away by the check below.
        const double inside = std::min(0.25, 5 * view.scale / length);  // just inside the end of the part
        const double at = place == Along_e::Middle ? 0.5 : place == Along_e::End ? 1 - inside : inside;
        if (length > 1) return Vector_c{start->x, start->y, 0} + along * at;
    }
    constexpr int ofBolts = 1;
    const std::vector<Vector_c> holes =
        mark.id && mark.kind == ofBolts && !Curve_c(view) ? holesThere(mark.model, view) : std::vector<Vector_c>();
    if (holes.size() > 1)  // the nearest one: else its leader line would cross the part
        return std::ranges::min(holes, {},
                                [&](const Vector_c& hole) { return std::hypot(hole.x - mark.position.x, hole.y - mark.position.y); });
    const auto stored = mark.id ? state().current->store.Find(mark.id) : nullptr;
    // Small whole numbers are exact as doubles, so they can be compared directly. If the wall no
    // longer has that leg, the loop finds nothing and the general point applies.
    if (const model::store::Value_t* leg = stored ? stored->Attribute(besideLeg) : nullptr; leg && std::holds_alternative<double>(*leg)) {
        const std::vector<Vector_c> line = linesOfWalls(mark, view);
        for (size_t i = 1; i < line.size(); ++i)
            if (double(i) == std::get<double>(*leg)) return middleOfLeg(mark.model, view, line[i - 1], line[i]);
    }
    return markedPoint(mark.model, view);
}

void pointToNearestWall(int id) {
    drMark_s mark;
    const drView_s* view = all().ReadRecord(id, mark) ? state().current->View(mark.view) : nullptr;
    const std::vector<Vector_c> line = view ? linesOfWalls(mark, *view) : std::vector<Vector_c>();
    size_t nearest = 0;
    double least = 0;
    for (size_t i = 1; i < line.size(); ++i) {
        const Vector_c run = line[i] - line[i - 1];
        const double square = geometry::Dot(run, run);
        // A leg of almost no length is skipped, as the next line divides by its square.
        if (square < 1) continue;
        // The foot of the perpendicular is kept on the leg. For a leg from (0, 0) to (4000, 0) and
        // a mark at (5000, 300), 1.25 becomes 1, and the distance is taken from the end: about
        // 1044.
        const double along = std::clamp(geometry::Dot(mark.position - line[i - 1], run) / square, 0.0, 1.0);
        const double away = geometry::Distance(line[i - 1] + run * along, mark.position);
        // Zero means that no leg has been found yet. Of two legs equally near, the earlier one
        // stays.
        if (nearest && away >= least) continue;
        least = away;
        nearest = i;
    }
    if (!nearest) return;
    // The leg has to be stored before tieMark, because markedPoint reads it from the store.
    state().current->store.SetAttribute(id, besideLeg, double(nearest));
    tieMark(id);
}

// Stores the new point and takes along the leader lines: each begins at the position of the mark,
// and its tip moves only where it is known what it points to.
void tieMark(drMark_s& mark, const Vector_c& to) {
    DrawingDb_c& db = *state().current;
    mark.base.point = to;
    db.store.Update(mark);
    const drView_s* view = state().current->View(mark.view);
    const std::vector<int> lines = db.store.Referrers(mark.id, GR_O_LEADERLINE);
    for (size_t i = 0; i < lines.size(); ++i) {
        drLeaderLine_s line;
        if (!all().ReadRecord(lines[i], line) || line.points.empty()) continue;
        std::optional<Vector_c> tip = to;
        if (i > 0 && !mark.merged.empty()) {  // it points to another one of those that the mark stands for
            drMark_s other = mark;
            if (lines.size() == mark.merged.size() + 1) other.model = mark.merged[i - 1];
            tip = view && other.model != mark.model ? markedPoint(other, *view) : std::nullopt;
        }
        line.points.front() = line.start.point = mark.position;
        if (tip) {
            line.points.back() = *tip;
            line.end = {*tip, 0};
        }
        db.store.Update(line);
    }
    // Sent once all lines are stored, so the rebuild finds them in their new places.
    all().PostEvent(GR_E_REBUILD, 0, mark.id, mark.view, GR_O_MARK);
}

void tieMark(int id) {
    drMark_s mark;
    const drView_s* view = all().ReadRecord(id, mark) ? state().current->View(mark.view) : nullptr;
    const auto now = view ? markedPoint(mark, *view) : std::nullopt;
    // A point that has not moved causes no writing and no rebuild.
    if (now && geometry::Distance(*now, mark.base.point) > 1e-6) tieMark(mark, *now);
}

// The ends are held twice, in points and in start and end; both have to be set alike, as tieMark
// also does when it moves them.
void addLeader(int owner, const Vector_c& from, const Vector_c& to) {
    drLeaderLine_s line;
    line.owner = owner;
    line.points = {from, to};
    line.start = {from, 0};
    line.end = {to, 0};
    state().current->Insert(line);
}

}  // namespace drawings
