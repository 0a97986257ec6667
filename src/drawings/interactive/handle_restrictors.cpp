/*
 * Keeps a dragged handle on some geometry: a restrictor reads the handle's point, writes an
 * allowed one into the caller's variable and returns that by reference. The line and the arc
 * settle their geometry at construction and need no view. The two for drawing objects keep a
 * reference instead, enter the object's view for the length of a call, search in projected
 * coordinates and turn what they find back.
 */
#include "drawings/interactive/handle_restrictors.h"

#include "fundora/log.h"
#include "geometry/geo_point_in_polygon.h"
#include "geometry/geo_relation.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

using geometry::Length;

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

class ToLine_c final : public gruiHandleRestrictor_c {
public:
    ToLine_c(const Vector_c& a, const Vector_c& b, const Vector_c& c) {
        // Shifts a b by the way from the foot of c to c: a (0,0), b (10,0) and c (3,4) give the
        // foot (3,0), the shift (0,4) and a line from (0,4) to (10,4).
        Vector_c nearest = c;
        geo_closest_point_on_line(c, a, b, nearest);
        first = a + (c - nearest);
        second = b + (c - nearest);
    }
    Vector_c& Restrict(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        point = handle.GetPoint();
        // If no closest point is found, the handle's own point stands.
        if (Vector_c nearest; geo_closest_point_on_line(point, first, second, nearest)) point = nearest;
        return point;
    }

private:
    Vector_c first, second;
};

class ToArc_c final : public gruiHandleRestrictor_c {
public:
    ToArc_c(const Vector_c& centre, double radius) : centre(centre), radius(radius) {}
    Vector_c& Restrict(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        const Vector_c out = handle.GetPoint() - centre;
        const double distance = Length(out);
        // The offset is scaled to the radius: radius 5 and offset (6,8) give (3,4). Within 0.01 of
        // the centre there is no usable direction, so the point stays free.
        return point = distance > 0.01 ? centre + out * (radius / distance) : handle.GetPoint();
    }

private:
    Vector_c centre;
    double radius;
};

class ToModelObject_c final : public gruiHandleRestrictor_c {
public:
    explicit ToModelObject_c(const drObject_c& object) : object(object) {}
    Vector_c& Restrict(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        const drawings::ViewScope scope(object.GetViewId());
        point = plana().ProjectPoint(handle.GetPoint());
        if (const auto* weld = dynamic_cast<const grclaWeldMark_c*>(&object)) {
            std::vector<Vector_c> line = plana().GetWeldLine(weld->GetWeldId());
            for (Vector_c& p : line) {
                p = plana().ProjectPoint(p);
                // Without depth, nearness is judged as it looks in the view.
                p.z = 0;
            }
            // The search reads a copy, since point receives the result; an empty weld line leaves
            // the projected point as it is.
            if (const Vector_c at = point; !line.empty()) geo_closest_point_on_polyline(point, line, at);
        } else if (dynamic_cast<const grclaMark_c*>(&object)) {
            point = plana().NearestPointOnMarked(object.GetId(), point);
        } else if (dynamic_cast<const grclaText_c*>(&object)) {
            if (plana().GetAssociatedObject(object.GetId())) point = plana().NearestPointOnAssociated(object.GetId(), point);
        } else {
            qzAssert(false, "!\"nullptr pointer was not expected\"");
        }
        return point = plana().UnprojectPoint(point);
    }

private:
    const drObject_c& object;
};

class ToRebar_c final : public gruiHandleRestrictor_c {
public:
    // The base point is copied here, so the fallback stays where it was when this was made.
    explicit ToRebar_c(const grclaMark_c& mark) : mark(mark), otherwise(mark.GetBasePoint().point) {}
    Vector_c& Restrict(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        const drawings::ViewScope scope(mark.GetViewId());
        point = plana().ProjectPoint(handle.GetPoint());
        const bool isFound = plana().NearestPointOnRebar(mark.GetId(), mark.GetViewId(), point);
        return point = isFound ? plana().UnprojectPoint(point) : otherwise;
    }

private:
    const grclaMark_c& mark;
    const Vector_c otherwise;
};

}  // namespace

std::unique_ptr<gruiHandleRestrictor_c> grcmdPointToLineRestrictor_ci::Create(const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    return std::make_unique<ToLine_c>(a, b, c);
}
std::unique_ptr<gruiHandleRestrictor_c> grcmdPointToArcRestrictor_ci::Create(const Vector_c& start, const Vector_c&,
                                                                             const Vector_c& centre) {
    // The start alone sets the radius; the end has no say.
    return std::make_unique<ToArc_c>(centre, geometry::Distance(start, centre));
}
std::unique_ptr<gruiHandleRestrictor_c> grcmdPointToModelObjectRestrictor_ci::Create(const drObject_c& object) {
    return std::make_unique<ToModelObject_c>(object);
}
std::unique_ptr<gruiHandleRestrictor_c> grcmdPointToRebarRestrictor_ci::Create(const grclaMark_c* mark) {
    return mark ? std::make_unique<ToRebar_c>(*mark) : nullptr;
}
