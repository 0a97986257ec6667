/*
 * Moves or copies texts and marks together with the points that place them. Carried_c notes at
 * construction where everything was; each pull of the handle sets the object's position and gives
 * Carry the whole shift on paper since then. One derived class shifts all placing points and the
 * leader lines that are not locked, the other slides a level mark along its level.
 */
#include "drawings/interactive/base_point_handles.h"

#include <vector>

#include "drawings/interactive/drawn_object.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// The shift is added on paper and the result taken back into the view. UpdateFromHandle opens the
// scope of the view in which this is called.
Vector_c shiftInView(const Vector_c& p, const Vector_c& by) { return plana().UnprojectPoint(plana().ProjectPoint(p) + by); }

template <class T>
class Carried_c : public gruiObjectOf_ci<T> {  // points are placed anew from where they were, so that a way back is exact
public:
    Carried_c(std::unique_ptr<T> object, bool isCopy) : gruiObjectOf_ci<T>(std::move(object), isCopy) {
        this->object->GetPosition(start);
        for (int i = 0; i < 3; ++i) placing[i] = this->object->GetPlacingPoint(i);
    }

    Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        point = {};
        if (qzAssert(handle.GetIdentifier() == gruiMoveHandle, "!\"Unknown handle on get position\"")) this->object->GetPosition(point);
        return point;
    }
    bool UpdateFromHandle(const gruiHandlePoint_c& handle) override {
        if (!qzAssert(handle.GetIdentifier() == gruiMoveHandle, "!\"Unknown handle on update\"")) return false;
        const drawings::ViewScope scope(this->object->GetViewId());
        const Vector_c to = handle.GetPoint();
        // The shift is counted from the start, not from the last pull: after pulls to 5 and then 8
        // it is 8. If the position is refused, the placing points stay where they were.
        return this->object->SetPosition(to) && Carry(plana().ProjectPoint(to) - plana().ProjectPoint(start));
    }

protected:
    virtual bool Carry(const Vector_c& by) = 0;  // on paper

    Vector_c start, placing[3];
};

class WithBasePoints_c final : public Carried_c<grclaHasLeaderLineContainer_c> {
public:
    WithBasePoints_c(std::unique_ptr<grclaHasLeaderLineContainer_c> given, bool isCopy) : Carried_c(std::move(given), isCopy) {
        drLeaderLines_c container = object->GetLeaderLineContainer();
        for (int i = 0; i < container.Count(); ++i) stored.push_back(container.Get(i)->Fields());
        // `stored` stays as it was read and is what shifts are added to; `lines` is what is shown.
        lines = stored;
    }

private:
    // The preview draws these, so the leader lines follow the drag while those in the container
    // are left alone.
    std::vector<drLeaderLine_s> LeaderLines() const override { return lines; }

    bool Carry(const Vector_c& by) override {
        for (int i = 0; i < 3; ++i) object->SetPlacingPoint(i, shiftInView(placing[i], by));
        for (size_t i = 0; i < lines.size(); ++i) {
            // A locked line keeps the points it was read with.
            if (stored[i].locked) continue;
            // Both lists have the same number of points, since `lines` began as a copy and its
            // points are just overwritten.
            for (size_t k = 0; k < lines[i].points.size(); ++k) lines[i].points[k] = shiftInView(stored[i].points[k], by);
            lines[i].start.point = shiftInView(stored[i].start.point, by);
            lines[i].end.point = shiftInView(stored[i].end.point, by);
        }
        return true;
    }

    std::vector<drLeaderLine_s> stored, lines;
};

class LevelMark_c final : public Carried_c<grclaText_c> {
public:
    LevelMark_c(std::unique_ptr<grclaText_c> mark, bool isCopy) : Carried_c(std::move(mark), isCopy), isCopy(isCopy) {}

private:
    bool Carry(const Vector_c& by) override {
        // A move drops the vertical part of the shift, a copy keeps it: (30,12) becomes (30,0) for
        // a move and stays (30,12) for a copy.
        const Vector_c at = shiftInView(placing[0], {by.x, isCopy ? by.y : 0, 0});
        double level = 0, second = 0;
        // If no level can be found at the new place, the copy keeps the level it had and is still
        // placed.
        if (isCopy && plana().GetLevelValues(at, object->GetModelObject(), object->GetViewId(), level, second))
            object->SetLevel(level, second);  // a copy tells the level of its own place
        return object->SetPlacingBasePoint(at);
    }

    const bool isCopy;
};

}  // namespace

std::unique_ptr<gruiObject_c> gruiDefaultObjectWithBasePoints_ci::Create(std::unique_ptr<grclaHasLeaderLineContainer_c> object,
                                                                         bool isCopy) {
    return object ? std::make_unique<WithBasePoints_c>(std::move(object), isCopy) : nullptr;
}
std::unique_ptr<gruiObject_c> gruiLevelMarkWithBasePoints_ci::Create(std::unique_ptr<grclaText_c> text, bool isCopy) {
    return text && text->IsLevelMark() ? std::make_unique<LevelMark_c>(std::move(text), isCopy) : nullptr;
}
