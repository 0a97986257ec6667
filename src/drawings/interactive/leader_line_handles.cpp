/*
 * Lets marks, texts and weld marks be dragged together with their leader lines. Creating the
 * object copies the records of its lines; UpdateFromHandle then changes these copies and the held
 * object, and Modify writes the copies before the object itself. A drag can insert points into a
 * line, so each line keeps a table that leads from a handle to the point it stands on now.
 */
#include "drawings/interactive/leader_line_handles.h"

#include <algorithm>
#include <vector>

#include "base/options/opt_options.h"
#include "drawings/interactive/drawn_object.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// A line of 3 points has 5 handles, and its table starts as 1 2 3 0 0. Handles 4 and 5 are the
// middles of the two pieces. PointBefore(5) reads numbers[5 - 3 - 1], the entry of handle 2, so it
// finds the right piece even after points have been inserted further forward.
struct Line_s {
    drLeaderLine_s record;
    std::vector<int> numbers;  // by handle, which point it stands on, from 1; 0 still in the middle of a piece
    int count;                 // of its points when the drag began

    // The point in front of the piece whose middle this handle is.
    int PointBefore(int handle) const { return numbers[handle - count - 1]; }
};

// Null for weld marks and other kinds, and then no option is looked up.
const char* optionThatFixes(const drObject_c& object) {
    if (dynamic_cast<const grclaMark_c*>(&object)) return "QZ_CHANGE_DRAGGED_MARKS_TO_FIXED";
    const auto* text = dynamic_cast<const grclaText_c*>(&object);
    return !text ? nullptr : text->IsNote() ? "QZ_CHANGE_DRAGGED_NOTES_TO_FIXED" : "QZ_CHANGE_DRAGGED_TEXTS_TO_FIXED";
}

class Labelled_c final : public gruiObjectOf_ci<grclaHasLeaderLineContainer_c> {
public:
    using gruiObjectOf_ci::gruiObjectOf_ci;

    void Initialise() {
        if (const char* option = optionThatFixes(*object); option && optOptions_c::Get().GetBool(option)) object->SetPlacingFixed(true);
        drLeaderLines_c container = object->GetLeaderLineContainer();
        for (int i = 0; i < container.Count(); ++i) {
            Line_s line{container.Get(i)->Fields(), {}, 0};
            line.count = static_cast<int>(line.record.points.size());
            for (int number = 1; number <= line.count; ++number) line.numbers.push_back(number);
            // n points have n - 1 pieces between them, which makes 2n - 1 handles; the added
            // entries are 0. The max matters for a line without points, where -1 would turn into a
            // huge size.
            line.numbers.resize(std::max(2 * line.count - 1, 0));
            lines.push_back(std::move(line));
        }
    }

    // The result is that of the object alone; those of the line records are not passed on.
    bool Modify() override {
        for (const Line_s& line : lines) plana().WriteRecord(line.record);
        return object->Modify();
    }

    Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        point = {};
        if (IsOf(handle, gruiMoveHandle) || IsOf(handle, gruiTextAloneHandle)) {
            object->GetPosition(point);
            return point;
        }
        if (IsOf(handle, gruiBasePointHandle)) return point = object->GetBasePoint().point;
        // LineOf isn't const because UpdateFromHandle changes the line it gets. Here the line is
        // only read. An unknown handle gives the origin.
        const Line_s* line = const_cast<Labelled_c*>(this)->LineOf(handle);
        if (!line) return point;
        const std::vector<Vector_c>& points = line->record.points;
        if (const int number = line->numbers[handle.GetTag() - 1]) return point = points[number - 1];
        const int before = line->PointBefore(handle.GetTag());
        // The middle is taken between the projected points, which needs the view to be set first.
        // The number in front is counted from 1, so points[before - 1] and points[before] are the
        // two ends of the piece.
        const drawings::ViewScope scope(object->GetViewId());
        return point = plana().UnprojectPoint((plana().ProjectPoint(points[before - 1]) + plana().ProjectPoint(points[before])) / 2);
    }

    bool UpdateFromHandle(const gruiHandlePoint_c& handle) override {
        const Vector_c to = handle.GetPoint();
        if (IsOf(handle, gruiTextAloneHandle)) return MoveText(to);
        // Without lines there are no beginnings to take along, and setting the position is enough.
        if (IsOf(handle, gruiMoveHandle)) return lines.empty() ? object->SetPosition(to) : MoveText(to);
        if (IsOf(handle, gruiBasePointHandle)) return MoveBasePoint(to);
        Line_s* line = LineOf(handle);
        if (!line) return false;
        std::vector<Vector_c>& points = line->record.points;
        int& number = line->numbers[handle.GetTag() - 1];
        if (!number) {
            const int before = line->PointBefore(handle.GetTag());
            // The first pull at a middle makes a real point of it. With 3 points and handle 4,
            // before is 1: the point goes in at index 1, the entries above 1 rise, and the table
            // turns from 1 2 3 0 0 into 1 3 4 2 0. Later moves find 2 there and insert nothing
            // more.
            points.insert(points.begin() + before, to);
            for (int& other : line->numbers) other += other > before;
            number = before + 1;
        }
        points[number - 1] = to;
        // The last point is the one at the base point, so pulling it takes the base point along,
        // and with it other lines that ended there.
        if (number == static_cast<int>(points.size())) MoveBasePoint(to);
        return true;
    }

private:
    std::vector<drLeaderLine_s> LeaderLines() const override {
        std::vector<drLeaderLine_s> records;
        for (const Line_s& line : lines) records.push_back(line.record);
        return records;
    }

    // A selected base point comes with the identifier of its row and the code in the tag, so the
    // tag has to be looked at first.
    static bool IsOf(const gruiHandlePoint_c& handle, int code) {  // with a tag, the identifier is that of a leader line
        return (handle.GetTag() ? handle.GetTag() : handle.GetIdentifier()) == code;
    }

    Line_s* LineOf(const gruiHandlePoint_c& handle) {
        const auto line = std::ranges::find(lines, handle.GetIdentifier(), [](const Line_s& l) { return l.record.id; });
        // The order counts: the line is looked into only once the search has found one. Tags run
        // from 1 to the size of the table.
        const bool isKnown = line != lines.end() && handle.GetTag() > 0 && handle.GetTag() <= static_cast<int>(line->numbers.size());
        return qzAssert(isKnown, "!\"Leaderline handle index out of range\"") ? &*line : nullptr;
    }

    // What the text points to, and the line along which it stands, stay.
    bool MoveText(const Vector_c& to) {
        // Read before the position changes and put back after it. If the position is refused, the
        // leader lines stay untouched as well.
        const Vector_c placing[] = {object->GetPlacingPoint(0), object->GetPlacingPoint(1), object->GetPlacingPoint(2)};
        if (!object->SetPosition(to)) return false;
        for (int i = 0; i < 3; ++i) object->SetPlacingPoint(i, placing[i]);
        for (Line_s& line : lines)
            if (!line.record.points.empty()) line.record.points.front() = line.record.start.point = to;
        return true;
    }

    bool MoveBasePoint(const Vector_c& to) {
        grclaBasePoint_c base = object->GetBasePoint();
        // The old place is needed to tell which lines end at the base point. With the base at
        // (100, 50), a line ending there follows, while one ending at (120, 50) keeps its end.
        const Vector_c before = base.point;
        base.point = to;
        for (Line_s& line : lines)
            if (!line.record.points.empty() && geometry::Distance(line.record.points.back(), before) < 0.01)
                line.record.points.back() = line.record.end.point = to;
        return object->SetBasePoint(base) && TellLevel(to);
    }

    // True also when there is nothing to tell: for other objects, for texts that are no level
    // marks, and where no level values are found. False comes only from SetLevel.
    bool TellLevel(const Vector_c& at) {  // of a level mark
        auto* text = dynamic_cast<grclaText_c*>(object.get());
        double level = 0, second = 0;
        return !text || !text->IsLevelMark() || !plana().GetLevelValues(at, 0, text->GetViewId(), level, second) ||
               text->SetLevel(level, second);
    }

    std::vector<Line_s> lines;
};

}  // namespace

// Leaves out Initialise, so no option is applied and no line records are read. The object then has
// no lines to move or to write.
std::unique_ptr<gruiObject_c> gruiHasLeaderLineContainer_ci::CreateUninitialised(std::unique_ptr<grclaHasLeaderLineContainer_c> object) {
    return object ? std::make_unique<Labelled_c>(std::move(object)) : nullptr;
}

std::unique_ptr<gruiObject_c> gruiHasLeaderLineContainer_ci::Create(std::unique_ptr<grclaHasLeaderLineContainer_c> object) {
    if (!object) return nullptr;
    auto labelled = std::make_unique<Labelled_c>(std::move(object));
    labelled->Initialise();
    return labelled;
}
