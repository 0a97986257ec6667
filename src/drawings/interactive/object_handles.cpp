/*
 * Turns the pulling of handles into changes of drawing objects, with one interactive class for
 * each kind of shape. The shapes built on Placed_c answer in Place where a handle lies and apply
 * its new point in Follow; the handle that moves the whole object is dealt with before either is
 * asked. Points are read from the object anew at each call, so only the rectangle's pulled box and
 * the shifted preview remember anything in between. Lines, arcs and polygons describe curves by
 * the two bulge functions near the end. The Create functions choose the class and hand the object
 * over to it.
 */
#include "drawings/interactive/object_handles.h"

#include <cmath>
#include <numbers>

#include "drawings/interactive/drawn_object.h"
#include "drawings/interactive/pulled_box.h"
#include "fundora/log.h"
#include "geometry/geo_relation.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

using geometry::Dot;

namespace {

// What moves as a whole by gruiMoveHandle.
template <class T>
class Placed_c : public gruiObjectOf_ci<T> {
public:
    explicit Placed_c(std::unique_ptr<T> object, bool isCopy = false) : gruiObjectOf_ci<T>(std::move(object), isCopy) {}
    // Overrides of Follow and Place need no case for gruiMoveHandle, since it is answered here and
    // in GetHandlePosition.
    bool UpdateFromHandle(const gruiHandlePoint_c& handle) override {
        const int code = handle.GetIdentifier();
        return code == gruiMoveHandle ? this->object->SetPosition(handle.GetPoint()) : Follow(code, handle.GetPoint());
    }
    Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        point = {};
        if (handle.GetIdentifier() == gruiMoveHandle)
            this->object->GetPosition(point);
        else
            point = Place(handle.GetIdentifier());
        return point;
    }

protected:
    // Not pure, because Placed_c also serves by itself for objects with no handle but the one that
    // moves them. Any other code asserts and changes nothing.
    virtual bool Follow(int, const Vector_c&) {
        qzAssert(false, "!\"Unknown handle id\"");
        return false;
    }
    virtual Vector_c Place(int) const {
        qzAssert(false, "!\"Unknown handle id\"");
        return Vector_c();
    }
};

// Shows the object once through a preview and then shifts that picture by as much as the object
// has moved since, instead of drawing it again. Handles other than gruiMoveHandle get a default
// point and refuse updates.
class Fixed_c final : public gruiObject_c, public gruiUpdateable_c {
public:
    Fixed_c(std::unique_ptr<grclaPlaceable_c> given, bool isCopy) : object(std::move(given)), preview(isCopy) {
        object->GetPosition(start);
    }
    drObject_c* GetDrawingObject() override { return object.get(); }
    bool Modify() override { return object->Modify(); }

    bool Draw() override {
        if (!isShown) {
            isShown = preview.Show(*object);
            // Taken when the picture is made, as the object may have moved since the constructor
            // read its position. The first Draw thus shifts by nothing. If Show fails, isShown
            // stays false and the next Draw tries again.
            start = Position();
        }
        const drawings::ViewScope scope(object->GetViewId());
        auto& plana = *drawings::Drawings_i::Get();
        // The shift counts from start and not from the last Draw, so rounding does not add up.
        // Drawn at x = 10 and standing at 25 now, the object gives the projection of 25 less that
        // of 10, whatever lay between.
        return preview.Move(plana.ProjectPoint(Position()) - plana.ProjectPoint(start));
    }
    bool Erase() override { return false; }  // the next Draw shifts it
    bool Restore() override {
        preview.Hide();
        // Has to fall together with the preview, or the next Draw would shift a hidden picture
        // instead of showing it again.
        isShown = false;
        return true;
    }

    Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        return point = handle.GetIdentifier() == gruiMoveHandle ? Position() : Vector_c();
    }
    bool UpdateFromHandle(const gruiHandlePoint_c& handle) override {
        return handle.GetIdentifier() == gruiMoveHandle && object->SetPosition(handle.GetPoint());
    }

private:
    Vector_c Position() const {
        Vector_c point;
        object->GetPosition(point);
        return point;
    }

    const std::unique_ptr<grclaPlaceable_c> object;
    drPreview_c preview;
    Vector_c start;  // where it was drawn
    bool isShown = false;
};

std::vector<Vector_c> cornersOf(const drRectangle_c& rectangle) { return rectangle.GetCorners(); }
bool setCorners(drRectangle_c& rectangle, const Vector_c& a, const Vector_c& b) { return rectangle.SetPoints(a, b); }

// Takes the extent of however many points the record holds and goes round it from the lowest
// corner: (0,0), (8,0), (8,5), (0,5). Rectangle_c relies on this order, with 0 and 2 opposite each
// other and neighbours side by side.
std::vector<Vector_c> cornersOf(const drForeignGraphic_c& file) {
    geometry::Extrema_c box;
    for (const drVertex_s& v : static_cast<const drGraphic_s&>(file.Record()).points) box.Add(v.point);
    return {box.min, {box.max.x, box.min.y, 0}, box.max, {box.min.x, box.max.y, 0}};
}
// Leaves two opposite corners in the record, in either order, since cornersOf sorts them again.
// The points are written in any case; false tells that the box has no width or no height.
bool setCorners(drForeignGraphic_c& file, const Vector_c& a, const Vector_c& b) {
    static_cast<drGraphic_s&>(file.Record()).points = {{a, 0}, {b, 0}};
    return a.x != b.x && a.y != b.y;
}

template <class T>
class Rectangle_c final : public Placed_c<T> {
public:
    using Placed_c<T>::Placed_c;

private:
    using Placed_c<T>::object;

    // Codes 1 to 4 are the corners, 5 to 8 the middles of the edges that begin at them. Code 8
    // takes corners[3] and, as (8 - 4) % 4 is 0, corners[0], which closes the round.
    Vector_c Place(int code) const override {
        const std::vector<Vector_c> corners = cornersOf(*object);
        if (code < 1 || code > 8) {
            qzAssert(false, "!\"Unknown handle on get position\"");
            return corners[0];
        }
        if (code <= 4) return corners[code - 1];
        const Vector_c middle = (corners[code - 5] + corners[(code - 4) % 4]) / 2;
        return {middle.x, middle.y, 0};
    }
    // A corner takes the two edges beside it along, an edge moves parallel to itself.
    bool Follow(int code, const Vector_c& to) override {
        const std::vector<Vector_c> corners = cornersOf(*object);
        // The box remembers which side is being pulled once the two have passed each other. Pull
        // the right edge of a box from 0 to 10 over to -3: the object answers -3 to 0, but the box
        // still holds 0 and -3, so a further pull to 4 gives 0 to 4. Starting from the sorted
        // corners would give -3 to 4.
        box.Follow(corners[0], corners[2]);
        // These refer into the box, so the cases below change what the next call starts from.
        // After a crossing, low may hold the greater value.
        auto& [low, high] = box;
        switch (code) {
            case 1: low = to; break;
            case 2:
                high.x = to.x;
                low.y = to.y;
                break;
            case 3: high = to; break;
            case 4:
                low.x = to.x;
                high.y = to.y;
                break;
            case 5: low.y = to.y; break;
            case 6: high.x = to.x; break;
            case 7: high.y = to.y; break;
            case 8: low.x = to.x; break;
            default: qzAssert(false, "!\"Unknown handle id\""); return false;
        }
        return setCorners(*object, low, high);
    }
    drPulledBox_s box;
};

class Line_c final : public Placed_c<drLine_c> {
    using Placed_c::Placed_c;

    Vector_c Place(int code) const override {
        Vector_c start, end;
        object->GetPoints(start, end);
        switch (code) {
            case 1: return start;
            case 2: return end;
            case 3: return BulgeMidpoint(start, end, object->GetBulge());
            default: qzAssert(false, "!\"Invalid handle id\""); return Vector_c();
        }
    }
    // Pulling an end hands the other one back as it was read; pulling the middle keeps both ends
    // and changes the bulge alone.
    bool Follow(int code, const Vector_c& to) override {
        Vector_c start, end;
        object->GetPoints(start, end);
        switch (code) {
            case 1: return object->SetPoints(to, end);
            case 2: return object->SetPoints(start, to);
            case 3: return object->SetPointsAndBulge(start, end, BulgeThroughPoint(start, end, to));
            default: qzAssert(false, "!\"Invalid handle id\""); return false;
        }
    }
};

class Arc_c final : public Placed_c<grclaArc_c> {
    using Placed_c::Placed_c;

    // The codes put the end before the middle, unlike GetArcPoints, which gives start, middle,
    // end.
    Vector_c Place(int code) const override {
        Vector_c start, middle, end;
        object->GetArcPoints(start, middle, end);
        switch (code) {
            case 1: return start;
            case 2: return end;
            case 3: return middle;
            default: qzAssert(false, "!\"Unknown handle id\""); return Vector_c();
        }
    }
    bool Follow(int code, const Vector_c& to) override {
        Vector_c start, middle, end;
        object->GetArcPoints(start, middle, end);
        if (code == 3) return object->SetArcPoints(start, end, BulgeThroughPoint(start, end, to));
        if (!qzAssert(code == 1 || code == 2, "!\"Unknown handle id\"")) return false;
        (code == 1 ? start : end) = to;
        // BulgeOnCircle still reads the old centre and sense from the object, so it has to run
        // before SetArcPoints changes them. start and end already hold the pulled point.
        return object->SetArcPoints(start, end, BulgeOnCircle(start, end));
    }
    // The way round the same circle, in the same sense.
    double BulgeOnCircle(const Vector_c& start, const Vector_c& end) const {
        Vector_c first, middle, last;
        object->GetArcPoints(first, middle, last);
        // Its sign keeps the sense of the arc: negative is counter-clockwise, positive clockwise.
        // With 0 there is no sense to keep, and the result stays straight.
        const double before = BulgeThroughPoint(first, last, middle);
        if (before == 0) return 0;
        // Only the directions from the centre enter the angle, so the pulled end need not lie on
        // the circle.
        const Vector_c centre = object->GetCoordinateSystem().origin, a = start - centre, b = end - centre;
        constexpr double turn = 2 * std::numbers::pi;
        double sweep = std::atan2(geometry::Cross(a, b).z, Dot(a, b));  // counter-clockwise arcs bulge to the right
        // atan2 gives the shorter way, between -pi and pi, and a full turn corrects it where that
        // runs against the old sense. From (1,0) to (0,1) round the origin it gives pi/2, which a
        // counter-clockwise arc keeps; a clockwise one gets pi/2 - 2 pi = -3 pi/2.
        if (before < 0 && sweep < 0) sweep += turn;
        if (before > 0 && sweep > 0) sweep -= turn;
        // The height over half the chord is tan(sweep / 4), hence the division by 2 for the height
        // over the whole chord. The counter-clockwise quarter above gives about -0.207, the
        // clockwise way round about 1.207.
        return -std::tan(sweep / 4) / 2;
    }
};

class Circle_c final : public Placed_c<grclaCircle_c> {
    using Placed_c::Placed_c;

    Vector_c Place(int code) const override {
        if (!qzAssert(code == 1 || code == 2, "!\"Unknown handle id\"")) return {};
        // However the radius was pulled, its handle comes back straight to the right of the
        // centre, because only the distance is kept.
        return object->GetCentre() + Vector_c{code == 2 ? object->GetRadius() : 0, 0, 0};
    }
    bool Follow(int code, const Vector_c& to) override {
        if (!qzAssert(code == 1 || code == 2, "!\"Unknown handle id\"")) return false;
        return code == 1 ? object->SetCentre(to) : object->SetRadius(geometry::Distance(object->GetCentre(), to));
    }
};

// --- Polygons, polylines and clouds

bool read(const drPolygon_c& object, grclaPolygon_c& polygon, double& bulge) { return object.GetPolygon(polygon, bulge); }
bool read(const drPolyline_c& object, grclaPolygon_c& polygon, double& bulge) { return object.GetPolylinePolygon(polygon, bulge); }
bool read(const grclaCloud_c& object, grclaPolygon_c& polygon, double& bulge) { return object.GetCloudPolygon(polygon, bulge); }
// The overloads of read and write give three classes with differently named methods one form for
// Polygon_c. The bulge travels from read to write because a cloud wants it back; the other two
// ignore it.
bool write(drPolygon_c& object, const grclaPolygon_c& polygon, double) { return object.SetPolygon(polygon); }
bool write(drPolyline_c& object, const grclaPolygon_c& polygon, double) { return object.SetPolylinePolygon(polygon); }
bool write(grclaCloud_c& object, const grclaPolygon_c& polygon, double bulge) { return object.SetCloudPolygon(polygon, bulge); }

template <class T>
class Polygon_c final : public Placed_c<T> {
public:
    using Placed_c<T>::Placed_c;

private:
    struct Edge_s {
        int index;
        Vector_c start, end;
    };
    // With 4 points, code 5 is edge 0 and code 8 is edge 3, whose end wraps round to point 0. For
    // codes 1 to 4 the index is negative, by which Follow tells points from edges; start and end
    // are not used then.
    static Edge_s EdgeOf(const grclaPolygon_c& polygon, int code) {
        Edge_s edge{code - 1 - polygon.GetCount(), {}, {}};
        polygon.GetPointAt(edge.index, edge.start);
        polygon.GetPointAt((edge.index + 1) % polygon.GetCount(), edge.end);
        return edge;
    }

    Vector_c Place(int code) const override {
        grclaPolygon_c polygon;
        double bulge = 0;
        Vector_c point;
        // Points are tried first, and a code that GetPointAt does not accept is taken for an edge.
        // If the object can't be read, the default point is returned.
        if (!read(*this->object, polygon, bulge) || polygon.GetPointAt(code - 1, point)) return point;
        const Edge_s edge = EdgeOf(polygon, code);
        polygon.GetBulgeAt(edge.index, bulge);
        return BulgeMidpoint(edge.start, edge.end, bulge);
    }
    bool Follow(int code, const Vector_c& to) override {
        grclaPolygon_c polygon;
        double bulge = 0;
        if (!read(*this->object, polygon, bulge)) return false;
        const Edge_s edge = EdgeOf(polygon, code);
        // The change goes into the local polygon, and the object is written only if the polygon
        // accepted it.
        const bool isDone =
            edge.index < 0 ? polygon.SetPointAt(code - 1, to) : polygon.SetBulgeAt(edge.index, BulgeThroughPoint(edge.start, edge.end, to));
        return isDone && write(*this->object, polygon, bulge);
    }
};

template <class Interactive, class T>
std::unique_ptr<gruiObject_c> make(std::unique_ptr<T> object) {
    return object ? std::make_unique<Interactive>(std::move(object)) : nullptr;
}

}  // namespace

// From (0,0) to (10,0), a point at (3,2) lies 2 above a chord of 10, which gives 0.2. Where along
// the chord it lies is lost: BulgeMidpoint answers (5,2). Ends that coincide give 0, as there is
// no chord to divide by.
double BulgeThroughPoint(const Vector_c& a, const Vector_c& b, const Vector_c& p) {
    const double length = geometry::Distance(a, b);
    if (length == 0) return 0;
    Vector_c foot = p;
    geo_closest_point_on_line(p, a, b, foot);
    const double bulge = geometry::Distance(p, foot) / length;
    // The distance has no sign, so the cross product finds the side. For the point above it is 10
    // * -2 - 0 * 7 = -20, which means left, and the bulge stays positive.
    return geometry::Cross(b - a, b - p).z > 0 ? -bulge : bulge;
}

Vector_c BulgeMidpoint(const Vector_c& a, const Vector_c& b, double bulge) {
    const Vector_c chord = b - a;
    // (-y, x) is the chord turned a quarter to the left at full length, so multiplying it by
    // height over chord yields the height itself.
    return a + chord / 2 + Vector_c{-chord.y, chord.x, 0} * bulge;
}

std::unique_ptr<gruiObject_c> gruiDefaultObject_ci::Create(std::unique_ptr<grclaPlaceable_c> object, bool isCopy) {
    return object ? std::make_unique<Placed_c<grclaPlaceable_c>>(std::move(object), isCopy) : nullptr;
}

std::unique_ptr<gruiObject_c> gruiRectangle_ci::Create(std::unique_ptr<drRectangle_c> object) {
    return make<Rectangle_c<drRectangle_c>>(std::move(object));
}

std::unique_ptr<gruiObject_c> gruiFileFrame_ci::Create(std::unique_ptr<drForeignGraphic_c> object) {
    return make<Rectangle_c<drForeignGraphic_c>>(std::move(object));
}

std::unique_ptr<gruiObject_c> gruiLine_ci::Create(std::unique_ptr<drLine_c> object) { return make<Line_c>(std::move(object)); }
std::unique_ptr<gruiObject_c> gruiArc_ci::Create(std::unique_ptr<grclaArc_c> object) { return make<Arc_c>(std::move(object)); }
std::unique_ptr<gruiObject_c> gruiCircle_ci::Create(std::unique_ptr<grclaCircle_c> object) { return make<Circle_c>(std::move(object)); }

std::unique_ptr<gruiObject_c> gruiPolygon_ci::Create(std::unique_ptr<drPolygon_c> object) {
    return make<Polygon_c<drPolygon_c>>(std::move(object));
}

std::unique_ptr<gruiObject_c> gruiPolyline_ci::Create(std::unique_ptr<drPolyline_c> object) {
    return make<Polygon_c<drPolyline_c>>(std::move(object));
}

std::unique_ptr<gruiObject_c> gruiCloud_ci::Create(std::unique_ptr<grclaCloud_c> object) {
    return make<Polygon_c<grclaCloud_c>>(std::move(object));
}

std::unique_ptr<gruiObject_c> gruiDefaultFixedObject_ci::Create(std::unique_ptr<grclaPlaceable_c> object, bool isCopy) {
    return object ? std::make_unique<Fixed_c>(std::move(object), isCopy) : nullptr;
}
