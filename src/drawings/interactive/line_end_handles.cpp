/*
 * Turns the pull at an end of a section mark or grid line into an extension of that line, measured
 * along it from its end. The section mark works from its projected ends, which a pull doesn't
 * change. The grid line works from a copy of its attributes made at the start of the drag, and can
 * also have its label pulled aside. In both, the same mouse point gives the same result however
 * the mouse got there.
 */
#include "drawings/interactive/line_end_handles.h"

#include <algorithm>

#include "drawings/interactive/drawn_object.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

using geometry::Distance;
using geometry::Dot;
using geometry::Normalised;

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

class SectionMark_c final : public gruiObjectOf_ci<grclaSectionMark_c> {
public:
    using gruiObjectOf_ci::gruiObjectOf_ci;

    Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        const drawings::ViewScope scope(object->GetViewId());
        const Ends_s ends = EndsFor(handle);
        // The handle sits beyond the end by the extension. With the start at (0, 0), the end at
        // (100, 0) and an end extension of 5, it is at (105, 0).
        return point = plana().UnprojectPoint(ends.pulled + Normalised(ends.pulled - ends.other) *
                                                                (ends.isEnd ? object->GetEndExtension() : object->GetStartExtension()));
    }
    bool UpdateFromHandle(const gruiHandlePoint_c& handle) override {
        const drawings::ViewScope scope(object->GetViewId());
        const Ends_s ends = EndsFor(handle);
        // Only the part of the pull along the line counts: for the end at (100, 0), a mouse at
        // (112, 7) gives 12. Inside the line the value is negative.
        const double wanted = Dot(plana().ProjectPoint(handle.GetPoint()) - ends.pulled, Normalised(ends.pulled - ends.other));
        // What is left of the line when this end is pulled in completely. For a length of 100 and
        // an extension of 5 on the other side it is 105, so the extension can't fall below
        // -104.9999 and the ends can't change places.
        const double rest = Distance(ends.pulled, ends.other) + (ends.isEnd ? object->GetStartExtension() : object->GetEndExtension());
        const double extension = std::max(wanted, 0.0001 - rest);  // some of the line stays
        return ends.isEnd ? object->SetEndExtension(extension) : object->SetStartExtension(extension);
    }

private:
    struct Ends_s {  // on paper, in the coordinates of the view
        bool isEnd;
        Vector_c pulled, other;
    };
    // Both callers must have set the view before, since the points are projected here. Any
    // identifier other than gruiMoveHandle counts as the start.
    Ends_s EndsFor(const gruiHandlePoint_c& handle) const {
        const Vector_c start = plana().ProjectPoint(object->GetSectionStart()), end = plana().ProjectPoint(object->GetSectionEnd());
        const bool isEnd = handle.GetIdentifier() == gruiMoveHandle;
        return {isEnd, isEnd ? end : start, isEnd ? start : end};
    }
};

class GridLine_c final : public gruiObjectOf_ci<grclaGridLine_c> {
public:
    // The base class takes the line over first, so the attributes are read through object and not
    // through the emptied parameter.
    explicit GridLine_c(std::unique_ptr<grclaGridLine_c> line) : gruiObjectOf_ci(std::move(line)), before(object->GetAttributes()) {}

    Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        // Calculated anew at each call, because the points follow the extensions and offsets that
        // the object has at that moment.
        const auto points = grgrGridLinePointsCalculator_c::CreateNewInstance(*object);
        switch (handle.GetIdentifier()) {
            case 1: return point = points->GetStartHandlePoint();
            case 2: return point = points->GetEndHandlePoint();
            case 3: return point = points->GetLineStart();
            case 4: return point = points->GetLineEnd();
            default: qzAssert(handle.GetIdentifier() == gruiMoveHandle, "!\"Invalid handle id\""); return point = {};
        }
    }
    // Along the line a handle makes it longer or shorter. Beside it, the label comes along and the line stays as it was.
    bool UpdateFromHandle(const gruiHandlePoint_c& handle) override {
        const int code = handle.GetIdentifier();
        if (code < 1 || code > 4) {
            qzAssert(code == gruiMoveHandle, "!\"Invalid handle id\"");
            return false;
        }
        // Odd handles belong to the start, side 0, even ones to the end, side 1.
        const size_t side = code % 2 == 1 ? 0 : 1;
        const bool isLabel = code<3, wasPulled = geometry::Length(before.pulled[side])> 0;
        const Vector_c kept = isLabel ? Vector_c() : before.pulled[side];
        // Back to the extension from the start of the drag, with the label on the line. The
        // movement below is measured from this state; without the step, each mouse move would add
        // to the one before.
        Place(side, before.extension[side], {});
        Vector_c ends[2], start;
        object->GetEndPoints(ends[0], ends[1]);
        const Vector_c moved = handle.GetPoint() - GetHandlePosition(start, handle);
        constexpr double nearLine = 2;  // on paper
        const drawings::ViewScope scope(object->GetViewId());
        const bool isOnLine = grgrGridLinePointsCalculator_c::CreateNewInstance(*object)->IsOnLine(
            handle.GetPoint(), nearLine * plana().GetDistanceFactor(0, object->GetViewId()));
        // Pulling a line end whose label already stood aside always changes the length and keeps
        // the label's offset, even far from the line.
        if (!isOnLine && !(wasPulled && !isLabel)) {
            Vector_c pulled = moved;
            plana().VectorToView(pulled);
            return Place(side, before.extension[side], pulled);
        }
        // The unit vector points outward from the pulled end. With ends at (0, 0) and (100, 0), an
        // end extension of 10 and a movement of (7, 1), the new extension is 17.
        return Place(side, before.extension[side] + Dot(moved, Normalised(ends[side] - ends[1 - side])), kept);
    }

private:
    bool Place(size_t side, double extension, const Vector_c& pulled) {
        return side == 0 ? object->SetStartExtension(extension) && object->SetStartOffset(pulled)
                         : object->SetEndExtension(extension) && object->SetEndOffset(pulled);
    }
    const drGridLine_s before;
};

}  // namespace

std::unique_ptr<gruiObject_c> gruiSectionMark_ci::Create(std::unique_ptr<grclaSectionMark_c> mark) {
    return mark ? std::make_unique<SectionMark_c>(std::move(mark)) : nullptr;
}

std::unique_ptr<gruiObject_c> gruiGridLine_ci::Create(std::unique_ptr<grclaGridLine_c> line) {
    return line ? std::make_unique<GridLine_c>(std::move(line)) : nullptr;
}
