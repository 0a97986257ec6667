#pragma once

// Creating objects from a record that a dialog filled. Each operation places the record, inserts it and answers the new identifier.
// 0 means refused, with nothing stored: unknown or unfit profile, points closer than 0.1 mm, fewer than 3 points or a contour that
// crosses itself, a reference to a missing part.

#include <string>
#include <vector>

#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "geometry/plain.h"

namespace model {

enum PlateKind_e { PLATE_FOLDED = 0, PLATE_CONTOUR = 1, PLATE_SLAB = 3 };

class ObjectCreation_i {
public:
    int CreatePoint(const Vector_c&, int kind = 1);
    int StorePoint(const Vector_c&, int kind = 3);  // a definition point, never drawn, whatever kind is passed

    int CreateBeam(db_part_s&, const Vector_c& a, const Vector_c& b);
    int CreateColumn(db_part_s&, const Vector_c& point, const Vector_c& direction, double bottom, double top);
    int CreateCurvedBeam(db_part_s&, const Vector_c& a, const Vector_c& b, const Vector_c& c);
    bool MakeCurve(db_part_s&, const Vector_c& a, const Vector_c& b,
                   const Vector_c& c);  // radius and plane; false: the points lie on a line
    int CreateCrossSectionBeam(db_part_s&, const Vector_c& point, const Vector_c& direction);
    int CreateTwinProfile(db_part_s&, const Vector_c& a, const Vector_c& b, double dx, double dy, int& second);
    int CreatePolybeam(db_part_s&, const std::vector<Vector_c>&);
    int CreatePlate(db_part_s&, const std::vector<Vector_c>&, int kind = PLATE_CONTOUR);
    bool CheckContour(const std::vector<Vector_c>&, bool& clockwise);  // false: crosses itself or has no area

    int CreateSurface(db_surface_s&, int part, const std::vector<Vector_c>& points);
    int CreateFitting(int part, const Vector_c p[3]);
    int CreateLineCut(int part, const Vector_c p[3]);
    int CreatePolygonCut(db_part_s&, int part, const std::vector<Vector_c>&, int flag = 0, double thickness = 0);
    int CutPartWithPart(int part, int cutter, int type = DB_ANTIMATERIAL);  // the cutter becomes a 11, 38 or 39 and a copy of it stays
    int CreateWeldCut(int part, int cutter);  // weld preparation; the cutter was made for it and does not stay
    int CreateFittings(const Ids_t& parts);   // cuts the parts against the first one; how many were made

    // Without parts in the record and in the list, the bolts find them along their axis and take them in the order met.
    // Bolts in a pattern (shape 0 listed, 1 array, 2 circle) and back to texts; `offset`: how far that pattern has to be moved.
    std::vector<Vector_c> MakeBoltPositions(const std::string& x, const std::string& y, int shape);
    void DescribeBoltPositions(const std::vector<Vector_c>&, std::string& x, std::string& y, int& shape, double offset[2]);

    int CreateBolts(db_bolt_s&, const Ids_t& parts, const Vector_c& a, const Vector_c& b);
    bool SetBoltParts(int id, const Ids_t& parts);
    bool RemoveBolt(int id, int n);  // n from 1; the last one deletes the group
    bool MoveBolt(int id, int n, const Vector_c& by);
    bool IsWholeGroup(int id, int n);  // n stands for the group, not for one of its bolts

    int CreateWeld(db_weld_s&, int main, int secondary);
    int CreatePolygonWeld(db_weld_s&, int main, int secondary, const std::vector<Vector_c>&);
    bool LinkWeld(int logical, int id);
    bool UnlinkWeld(int logical, int id);
    bool IsLogicalWeld(int id);
    bool IsPartOfLogicalWeld(int id);
    std::string MakeCustomCrossSectionText(const std::vector<Vector_c>&);

    int CreateConstructionLine(db_construction_s&);
    int CreateConstructionCircle(db_construction_s&);

    // Drawn points; the answer is how many.
    int CreateArcPoints(const Vector_c& centre, const Vector_c& start, double degrees);
    int CreateDividingPoints(const Vector_c& a, const Vector_c& b, int count);
    int CreateExtensionPoint(const Vector_c& a, const Vector_c& b, double distance);  // beyond b
    int CreateParallelPoints(const Vector_c& a, const Vector_c& b, double distance);  // to the left of a→b
    int CreateProjectionPoint(const Vector_c& a, const Vector_c& b, const Vector_c& p);
    int CreateTangentPoint(const Vector_c& centre, const Vector_c& on, const Vector_c& from, const Vector_c& side);
    int CreateLineIntersection(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& d);
    int CreateCircleIntersections(const Vector_c& centre, const Vector_c& on, const Vector_c& a, const Vector_c& b);
    int CreatePlaneIntersection(const Vector_c p[3], const Vector_c& a, const Vector_c& b);
    int CreatePartIntersections(int part, const Vector_c& a, const Vector_c& b);
    int CreateBoltPoints(int bolt);

    double GetAngle(const Vector_c& vertex, const Vector_c& a, const Vector_c& b);  // 0 to 360 degrees in the current XY plane
    bool GetMeasure(const std::string& kind, const Vector_c& a, const Vector_c& b, double& x, double& y, double& total);

    int i3d_part_plane_intersect(Vector_c outline[10], int& count, int part, const Vector_c&, const Vector_c&, const Vector_c&);
    int mnc_check_screw_edge_distances(int bolt, double minimum, double& edge, double& end, int& part);  // 1 = kept
    int jts_find_diagon(int&, int&, int&);  // puts the diagonal of three parts first; 0: none is one

    bool AttachRebar(int host, int bar);
    bool DetachRebar(int bar);
    bool CreateRebarGroup(const Ids_t&, int& group);
    bool UngroupRebars(int id, Ids_t&);
    int SplitRebar(int id, const Vector_c& a, const Vector_c& b);  // the second piece
    int CombineRebars(int a, int b);
    bool SetAdaptivity(int id, int mode);  // 0 off 1 relative 2 fixed
    bool SetAdaptivityToDefault(int id);
};

}  // namespace model
