#pragma once

// Geometry of one object. Points in the current coordinate system.

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "geometry/plain.h"
#include "voluma/queries.h"

namespace model {

struct BoltPlace_s {  // one bolt of a group
    Vector_c at, axis, reference;
    double hole = 0, back = 0, slotX = 0, slotY = 0;
    int parts = -1;               // parts that it goes through; -1 unknown, 0: shown red
    double front = 0, cross = 0;  // pick values
    int nuts = -1;
    double length = 0, head = 0;
};

struct HoleEntry_s {  // two for each part of the group, in their order
    Vector_c offset;
    int slotted = 0, mode = 0, oversized = 0;
};

struct Hole_s {
    bool slotted = false, countersunk = false;
    double diameter = 0, countersink[2] = {};
};

struct OutlineRequest_s {
    int id = 0, type = 0;
    Vector_c p[3];
    double measures[3] = {};
    int ends = 0;
    double radius = 0;
    int curve = 0;
};

struct PenLines_s {             // in the segment's own system
    std::vector<int> commands;  // 0 move, -1 next piece, above 0 a line of this type
    std::vector<int> at;        // the point of each command, from 1
    std::vector<Vector_c> points;
};

struct BoltDisplay_s {
    int bolts = 0, holes = 0, shown[4] = {};
};

class ObjectGeometry_i {
public:
    bool GetCoordinateSystem(int id, Vector_c p[3]);                 // origin, x point, plane point
    bool MakeCurrent(int id);                                        // the object's system becomes the current one
    bool GetSegmentSystem(int id, int segment, int, Vector_c p[3]);  // of one leg of a polybeam, from 0

    bool GetPoints(int id, Vector_c p[3]);  // definition points
    Ids_t GetPointIds(int id);
    int GetHandleNumber(int id, int end);  // 1 start, 2 end, corner i → i + 1
    Ids_t GetCornerNumbers(int id);

    std::vector<Vector_c> GetCenterLine(int id, bool cuts = false, bool polyline = true);
    std::vector<Vector_c> GetReferenceLine(int id, bool cuts = false, bool polyline = true);
    std::vector<Vector_c> GetAxisPoints(int id);  // start and end, also of a grid plane
    std::vector<Vector_c> GetVertices(int id);

    std::vector<db_corner_s> GetContour(int id, bool chamfers = true);
    std::vector<Vector_c> GetPolygon(int id, int = 0, int = 0, int = 0, int = 0);  // corners of one face, then of the opposite one
    bool SetCornerChamfer(int id, int corner, const db_corner_s&);                 // corner from 0; the point stays
    int GetCornerCount(int id);
    bool GetCurve(int id, double& radius, int& plane, int& segments);  // false: straight
    int GetMaxSegments() { return 1000; }

    std::vector<BoltPlace_s> GetBoltPositions(int id, std::vector<HoleEntry_s>* holes = nullptr);
    bool GetHole(int bolt, int part, Hole_s&);
    bool AreSlotSizesSwapped(int bolt, int part);

    int GetPartCode(int id);
    bool IsColumn(int id);
    bool IsPolybeam(int id);
    bool IsContourPlate(int id);
    bool IsCurvedBeam(int id);
    bool IsPlate(int id);
    bool IsItem(int id);
    int GetOffsetKind(int id);          // 2: a plate, end offsets do not apply
    int GetPartClassification(int id);  // by material: 1 steel 2 concrete 5 timber

    ProfileOutline_s GetProfileOutline(const std::string& profile);

    PenLines_s GetOutline(const OutlineRequest_s&);
    PenLines_s GetEdgeLines(const OutlineRequest_s&, const BoltDisplay_s* = nullptr);
    void AdjustOutline(const OutlineRequest_s&, PenLines_s&);
    bool DrawExact(int id, bool simple = false);

    double GetLength(int id);
    bool GetMassProperties(int id, solids::Mass_s&);
    bool GetEndAngles(int part, double box[6], double angle[4]);  // web start, web end, flange start, flange end; degrees
    Vector_c ConvertPoint(int id, Vector_c);                      // to where an undeformed drawing shows it
    bool HasOwnTransformation(int id);

    int GetTopInFormFace(int part, Vector_c p[4]);
    bool SetPartTopInFormFace(int part, int face);
    std::vector<std::string> GetConnectedFaces(const std::string& key, int id);
    bool SetConnectedFaces(const std::string& key, int id, const std::vector<std::string>& faces);

    int GetPourAt(int id, Vector_c);  // the pour of an in-situ part at this point
    Ids_t GetPourMembers(int pour);
    void UpdatePours(int pourBreak, const geometry::PolymeshData_s* = nullptr);
};

}  // namespace model

// In-situ parts of one material that touch form one pour.
class cmContinuousMaterialInfo_c {
public:
    explicit cmContinuousMaterialInfo_c(int id) : id(id) {}
    bool IsValid() const;
    solids::Solid_t GetSolid(int accuracy) const;

private:
    int id;
};
