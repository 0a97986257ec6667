#include "drawings/interactive/interactive_view.h"

#include <utility>
#include <vector>

#include "drawings/interactive/handle_point.h"
#include "geometry/vector_math.h"
#include "lineara/primitives.h"
#include "lineara/segments.h"
#include "lineara/worlds.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

constexpr int frameSegment = 1;

// Its picture follows the mouse by the origin of its group, and the pictures of the views that hang on it with it; nothing is drawn anew.
class View_c final : public virtual gruiView_c, public virtual gruiUpdateable_c {
public:
    explicit View_c(std::unique_ptr<grclaView_c> given) : view(std::move(given)), start(view->GetOrigin()), origin(start) {}

    drObject_c* GetDrawingObject() override { return view.get(); }
    bool Draw() override { return Place(origin - start), true; }
    bool Erase() override { return true; }
    bool Restore() override { return Place({}), true; }
    bool Modify() override {
        view->SetOrigin(origin);
        return view->Modify();
    }

    bool DrawHandles() override {
        const drawings::ViewScope scope(view->GetWorld());
        const drFrame_s frame = plana().GetViewFrame(view->GetId());
        const Vector_c& corner = frame.origin;
        plana().BeginTemporaryGraphics(1000);
        if (!plana().OpenSegment(view->GetId(), frameSegment)) return true;
        dxs_setsegmentdetectability(dxw_getcurrentsegment(), 0);  // a pick means the view
        plana().SetPen(166, 1, 2);
        dxg_move(corner.x, corner.y);
        dxg_line(corner.x, corner.y + frame.height);
        dxg_line(corner.x + frame.width, corner.y + frame.height);
        dxg_line(corner.x + frame.width, corner.y);
        dxg_line(corner.x, corner.y);
        plana().CloseSegment();
        return true;
    }
    bool EraseHandles() override { return plana().DeleteSegment(view->GetId(), frameSegment), true; }

    bool UpdateFromHandle(const gruiHandlePoint_c& handle) override {
        if (handle.GetIdentifier() != gruiMoveHandle) return false;
        return origin = handle.GetPoint(), true;
    }
    Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        return point = handle.GetIdentifier() == gruiMoveHandle ? origin : Vector_c();
    }

private:
    void Place(const Vector_c& by) const {
        std::vector<int> moved{view->GetId()};
        for (size_t i = 0; i < moved.size(); ++i) {
            const auto stored = plana().GetViewObject(moved[i], 0);
            if (!stored) continue;
            const drawings::ViewScope scope(stored->GetWorld());
            const Vector_c at = stored->GetOrigin() + by;
            if (scope) dxw_setsegmentgroup_origin(dxw_getcurrentsegmentgroup(), at.x, at.y);
            for (const int child : plana().GetChildViews(moved[i])) moved.push_back(child);
        }
    }

    const std::unique_ptr<grclaView_c> view;
    const Vector_c start;
    Vector_c origin;  // on the sheet
};

}  // namespace

std::unique_ptr<gruiView_c> gruiView_ci::Create(std::unique_ptr<grclaView_c> view) {
    return view ? std::make_unique<View_c>(std::move(view)) : nullptr;
}
