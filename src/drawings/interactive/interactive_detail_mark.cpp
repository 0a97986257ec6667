/*
 * Shows a detail mark with draggable handles and turns their movement into changes of the mark.
 * The handle codes tie it together: ForEachHandle creates handles by code, GetHandlePosition says
 * where each belongs, and UpdateFromHandle sets the reference point, the circle or a box corner
 * accordingly. Positions are read from the mark on each call, while box keeps the pulled corners
 * between updates.
 */
#include "drawings/interactive/interactive_detail_mark.h"

#include <initializer_list>

#include "base/options/opt_options.h"
#include "drawings/interactive/drawn_object.h"
#include "drawings/interactive/pulled_box.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

enum Handle_e { RADIUS = 2, LOWER_LEFT, LOWER_RIGHT, UPPER_RIGHT, UPPER_LEFT, LABEL };
constexpr int rectangle = 1;

double radiusOption() { return optOptions_c::Get().GetDouble("QZ_DETAIL_BOUNDARY_RADIUS"); }

class DetailMark_c final : public gruiObjectOf_ci<grclaDetailMark_c>, public virtual gruiDetailMark_c {
public:
    using gruiObjectOf_ci::gruiObjectOf_ci;

    bool DrawHandles() override { return ForEachHandle(&gruiHandlePoint_ci::Draw); }
    bool EraseHandles() override { return ForEachHandle(&gruiHandlePoint_ci::Erase); }

    Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        const Vector_c low = object->GetMinimum(), high = object->GetMaximum();
        switch (handle.GetIdentifier()) {
            case LABEL:
            case gruiMoveHandle: return point = object->GetReferencePoint();
            // The handle sits beside the centre along x: centre (10,20) and radius 5 give (15,20).
            case RADIUS: return point = object->GetCentre() + Vector_c{Radius(), 0, 0};
            case LOWER_LEFT: return point = low;
            case LOWER_RIGHT: return point = {high.x, low.y, 0};
            case UPPER_RIGHT: return point = high;
            case UPPER_LEFT: return point = {low.x, high.y, 0};
            default: return point = {};
        }
    }

    bool UpdateFromHandle(const gruiHandlePoint_c& handle) override {
        const Vector_c to = handle.GetPoint();
        box.Follow(object->GetMinimum(), object->GetMaximum());
        // Both names refer into box, so what a corner writes is kept after the call.
        auto& [low, high] = box;
        switch (handle.GetIdentifier()) {
            case LABEL:
            case gruiMoveHandle: return object->SetReferencePoint(to);
            case RADIUS: return object->SetCircleBoundary(object->GetCentre(), to);
            case LOWER_LEFT:
                low.x = to.x;
                low.y = to.y;
                break;
            // The opposite corner stays: with box from (0,0) to (10,8), pulling this one to
            // (12,-1) gives (0,-1) to (12,8).
            case LOWER_RIGHT:
                high.x = to.x;
                low.y = to.y;
                break;
            case UPPER_RIGHT:
                high.x = to.x;
                high.y = to.y;
                break;
            case UPPER_LEFT:
                low.x = to.x;
                high.y = to.y;
                break;
            default: return false;
        }
        return object->SetBoxBoundary(low, high);
    }

private:
    drPulledBox_s box;
    // An option above 1 overrides the mark; otherwise half the width counts, so x from 10 to 30
    // gives 10.
    double Radius() const { return radiusOption() > 1 ? radiusOption() : (object->GetMaximum().x - object->GetMinimum().x) / 2; }

    // Handles are made anew for each call and dropped after it; drawing and erasing match because
    // both use the same codes.
    bool ForEachHandle(bool (gruiHandlePoint_ci::*act)()) {
        const auto on = [&](std::initializer_list<int> handles, int style) {
            for (const int code : handles)
                if (const auto handle = gruiHandlePoint_ci::Create(this, code, 0, object->GetViewId(), nullptr, style)) (*handle.*act)();
        };
        on({LABEL}, 0);
        // The radius handle is offered only while the option does not fix the radius.
        if (object->GetShape() == rectangle)
            on({LOWER_LEFT, LOWER_RIGHT, UPPER_RIGHT, UPPER_LEFT}, 0);
        else if (radiusOption() <= 1)
            on({RADIUS}, 1);
        return true;
    }
};

}  // namespace

std::unique_ptr<gruiDetailMark_c> gruiDetailMark_ci::Create(std::unique_ptr<grclaDetailMark_c> mark) {
    return mark ? std::make_unique<DetailMark_c>(std::move(mark)) : nullptr;
}
