#pragma once

// A surface for drawing geometry of the model into the current 2-D view, with a stack of coordinate systems of its own. A drawer keeps one
// while it draws; at its end the system from before is the current one again. Points are in the current system unless they are called
// global. Points that are carried through a change of system keep their place, as the pen does.

#include <array>
#include <span>
#include <string>
#include <vector>

#include "geometry/plain.h"

class coViewSpace_c {
public:
    using Plane_t = std::array<Vector_c, 3>;  // origin, x point, plane point
    using Carried_t = std::span<Vector_c>;

    coViewSpace_c() = default;
    ~coViewSpace_c() { Reset(); }
    coViewSpace_c(const coViewSpace_c&) = delete;
    coViewSpace_c& operator=(const coViewSpace_c&) = delete;

    // As in view/drawers/dr_segment.h
    int CreateSegment(int object, int piece, int segmentClass);
    int CreateObjectSegment(int object, int segmentClass) { return CreateSegment(object, 0, segmentClass); }
    int CloseSegment();
    int DeleteSegment(int object, int piece);

    // False, and nothing pushed, when the three points lie within a degree of one line.
    bool PushCoordinateSystem(const Vector_c& origin, const Vector_c& x, const Vector_c& y, Carried_t = {});
    bool PushCoordinateSystemGlobal(const Vector_c& origin, const Vector_c& x, const Vector_c& y, Carried_t = {});
    bool PushCoordinateSystemRecord(const Plane_t& p, Carried_t points = {}) {
        return PushCoordinateSystemGlobal(p[0], p[1], p[2], points);
    }
    bool PushCoordinateSystemLocalRecord(const Plane_t& p, Carried_t points = {}) { return PushCoordinateSystem(p[0], p[1], p[2], points); }
    void PushGlobalCoordinateSystem(Carried_t = {});
    void PushViewCoordinateSystem(Carried_t = {});  // in which the view is displayed
    void PopCoordinateSystem();
    void Reset();  // pops all

    bool GetViewDirection(Vector_c&) const;  // towards the viewer; false, and (0, 0, 1), without a view
    Vector_c GetPenPosition() const;

    void SetColor(int);
    void SetLineType(int);
    void SetLineWidth(double);
    void SetFill(int colour, int style);
    void SetTextAttributes(const std::string& font, int colour, double height);

    int MoveTo(const Vector_c&);
    int LineTo(const Vector_c&);
    void FillPolygon(std::span<const Vector_c>, std::span<const double> arcs = {});  // the arc of the edge that ends at each corner

    // The tolerances are those of chords. Modes: 0 its outline, 1 filled, others both.
    void DrawEllipse(const Vector_c& centre, const Vector_c& axis1, const Vector_c& axis2, int mode, double tolerance);
    // From p0 towards p1, bending towards p2; see geo_corner_arc_points.
    void DrawArc(const Vector_c& p0, const Vector_c& p1, const Vector_c& p2, double angle, double radius, double tolerance);
    void DrawWideArc(const Vector_c& p0, const Vector_c& p1, const Vector_c& p2, double width, double angle, double radius,
                     double tolerance);

    // False when the normal gives the head no side. The first has four wings, as long as this part of the arrow.
    bool DrawArrow(const Vector_c& from, const Vector_c& to, const Vector_c& normal, double headRatio, bool hasDoubleHead);
    bool DrawArrowLine(const Vector_c& tip, const Vector_c& end, const Vector_c& normal, double headSize);
    // Closed. A quadrangle may stand for a load on its last side: arrows then point at that from the others.
    void DrawPolygon(std::span<const Vector_c>, const Vector_c& direction, bool withArrows, double arrowSize);

    // At a point as the view displays it. The size is in the model, or else in millimetres on the screen. False: there is no such symbol.
    bool DrawSymbol(const std::string& searchPath, const std::string& library, int number, const Vector_c&, double size, double angle,
                    bool isSizeInModel);

    // In either type of view, a piece for each point. Colour 0: by the type of the object and the place in the row.
    int DrawHandles(int object, int firstPiece, int selectType, std::span<const Vector_c>, int colour);
    int EraseHandles(int object, int firstPiece, int selectType, int count);

private:
    void Push(const geoTransformation_t&, Carried_t);

    std::vector<geoTransformation_t> saved;  // what was current before each push
    Vector_c globalPen = PenAtStart();
    static Vector_c PenAtStart();
};
