/*
 * Lets the user pull dimension lines, and for straight dimensions also the ends and the anchor.
 * The public methods change between points of the view and paper inside the view's scope; Place
 * then tells where a handle lies, and Follow turns a pulled point into a distance or a reach. Both
 * work out the line anew from the dimension as it stands, so they agree after each change.
 */
#include "drawings/interactive/dimension_handles.h"

#include <algorithm>

#include "drawings/interactive/drawn_object.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"

using geometry::Dot;

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Enough by itself for the kinds with one handle: Place and Follow ignore the identifier here.
class Dimension_c : public gruiObjectOf_ci<drDimensionBase_c> {
public:
    using gruiObjectOf_ci::gruiObjectOf_ci;

    Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        const drawings::ViewScope scope(object->GetViewId());
        return point = plana().UnprojectPoint(Place(handle.GetIdentifier()));
    }
    bool UpdateFromHandle(const gruiHandlePoint_c& handle) override {
        const drawings::ViewScope scope(object->GetViewId());
        return Follow(handle.GetIdentifier(), plana().ProjectPoint(handle.GetPoint()));
    }
    bool Modify() override { return true; }  // whoever ends the drag moves the line, for all of its set

protected:  // on paper, in the coordinates of the view
    virtual Vector_c Place(int) const { return Line().Place(); }
    virtual bool Follow(int, const Vector_c& to) {
        const drDimensionLine_s line = Line();
        // Just the part of the pull along `out` counts. With the anchor at (0,0) and out (0,1), a
        // pull to (7,12) gives 12. A pull to (7,-3) gives -3 and is raised to the least distance,
        // so the line does not cross to the other side.
        return object->SetDistance(std::max(Dot(to - line.anchor, line.out), drLeastDistance(object->Dimension())));
    }
    drDimensionLine_s Line() const { return drLineOf(object->Dimension()); }
};

class Straight_c final : public Dimension_c {  // the library stores at once how far its ends are pulled
public:
    explicit Straight_c(std::unique_ptr<drDimensionBase_c> dimension) : Dimension_c(std::move(dimension)) {
        // Ends are numbered from 1, the array from 0. The old reaches are noted here because
        // Follow overwrites them in the dimension during the drag.
        for (const int end : {1, 2}) before[end - 1] = Straight() ? Straight()->GetEndReach(end) : 0;
    }
    // Has to be called before Restore if the new reaches are to stay, as Restore puts the old ones
    // back otherwise.
    bool Modify() override { return isKept = true; }
    bool Restore() override {
        for (const int end : {1, 2})
            if (!isKept && Straight()) Straight()->SetEndReach(before[end - 1], end);
        return Dimension_c::Restore();
    }

private:
    double before[2];
    bool isKept = false;

    // Null for a dimension of another class. End uses it untested, so Place and Follow test it
    // first.
    drStraightDimension_c* Straight() const { return dynamic_cast<drStraightDimension_c*>(object.get()); }
    struct End_s {  // of the line, as it is measured, and the way on from there
        Vector_c at, out;
    };
    End_s End(int code) const {
        const drDimension_s& d = object->Dimension();
        Vector_c along = Straight()->GetLineDirection();
        plana().VectorToView(along);
        along = geometry::Normalised(along);
        const drDimensionLine_s line = Line();
        // With fewer than two points there is nothing to measure between: both ends lie at the
        // line's place and point away from each other.
        if (d.points.size() < 2) return {line.Place(), code == 1 ? -along : along};
        // How far along the line the first and last measured points lie from the anchor.
        const double first = Dot(plana().ProjectPoint(d.points.front()) - line.anchor, along),
                     last = Dot(plana().ProjectPoint(d.points.back()) - line.anchor, along);
        // Outward depends on the order of the points. With them at 10 and 40, end 1 points back
        // along the line and end 2 forward; with 40 and 10 it is end 1 that points forward.
        return {line.Place() + along * (code == 1 ? first : last), (code == 1) == (first <= last) ? -along : along};
    }

    Vector_c Place(int code) const override {
        if (code == gruiMoveHandle) return Line().Place();
        if (!qzAssert(code == 1 || code == 2 || code == 10003, "!\"Unknown handle id\"") || !Straight()) return {};
        if (code == 10003) return plana().ProjectPoint(Straight()->GetAnchorPoint());
        const End_s end = End(code);
        // The handle sits at the tip of the pulled end, not at the measured point.
        return end.at + end.out * Straight()->GetEndReach(code);
    }
    bool Follow(int code, const Vector_c& to) override {
        if (code == gruiMoveHandle) return Dimension_c::Follow(code, to);
        if (!qzAssert(code == 1 || code == 2 || code == 10003, "!\"Unknown handle id\"") || !Straight()) return false;
        if (code == 10003) {
            Straight()->SetAnchorPoint(plana().UnprojectPoint(to));
            return false;
        }
        const End_s end = End(code);
        // For an end at 40 that points forward, a pull to 55 gives a reach of 15. One to 30 would
        // give -10 and is held at 0, so an end does not shrink past its measured point.
        return Straight()->SetEndReach(std::max(Dot(to - end.at, end.out), 0.0), code);
    }
};

std::unique_ptr<gruiObject_c> make(std::unique_ptr<drDimensionBase_c> dimension) {
    return dimension ? std::make_unique<Dimension_c>(std::move(dimension)) : nullptr;
}

}  // namespace

std::unique_ptr<gruiObject_c> gruiDimensionBase_ci::Create(std::unique_ptr<drDimensionBase_c> dimension) {
    // A straight dimension needs its own class for the extra handles and for putting its reaches
    // back.
    return dimension ? std::make_unique<Straight_c>(std::move(dimension)) : nullptr;
}

std::unique_ptr<gruiObject_c> gruiAngleDimension_ci::Create(std::unique_ptr<drDimensionBase_c> d) { return make(std::move(d)); }
std::unique_ptr<gruiObject_c> gruiRadiusDimension_ci::Create(std::unique_ptr<drDimensionBase_c> d) { return make(std::move(d)); }
std::unique_ptr<gruiObject_c> gruiCurvedDimensionRadial_ci::Create(std::unique_ptr<drDimensionBase_c> d) { return make(std::move(d)); }
std::unique_ptr<gruiObject_c> gruiCurvedDimensionOrthogonal_ci::Create(std::unique_ptr<drDimensionBase_c> d) { return make(std::move(d)); }
