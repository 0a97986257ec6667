#pragma once

// Reinforcement: single bars, groups, meshes, strands, splices. Component commands, exports and dialogs all use these setters; each
// answers false for a value that the kind does not take.

#include <string>
#include <vector>

#include "corpa/objects/co_object.h"
#include "corpa/records/rebar.h"

enum RebarKind_e {
    REBAR_SINGLE = 0,
    REBAR_GROUP = 1,
    REBAR_STRAND = 3,
    REBAR_CURVE = 4,
    REBAR_CIRCLE = 5,
    REBAR_MESH_RECTANGLE = 6,
    REBAR_MESH_POLYGON = 7,
    REBAR_MESH_BENT = 8,
};

struct BarLine_s {
    std::vector<Vector_c> points;
    double diameter = 0;
    std::vector<double> bends;  // inner radius at each inner point
    bool debonded = false;      // stretch of a strand without bond: a line of its own
};

class coRebar_c : public coRecordObject_c<db_rebar_s> {
public:
    explicit coRebar_c(int kind = REBAR_SINGLE);
    bool Accept(coVisitor_c&) override;
    int GetKind() const;

    bool SetFather(int part);
    int GetFather() const;
    bool SetName(const std::string&);
    std::string GetName() const;
    bool SetSize(const std::string&);
    std::string GetSize() const;
    bool SetGrade(const std::string&);
    std::string GetGrade() const;
    bool SetSeries(const std::string& prefix, int start);
    bool GetSeries(std::string& prefix, int& start) const;
    bool SetClass(int);
    int GetClass() const;
    bool SetStartHook(const db_hook_s&);
    db_hook_s GetStartHook() const;
    bool SetEndHook(const db_hook_s&);
    db_hook_s GetEndHook() const;
    bool SetBendingRadii(const std::vector<double>&);
    std::vector<double> GetBendingRadii() const;
    bool SetOnPlaneOffsets(const std::vector<double>&);
    std::vector<double> GetOnPlaneOffsets() const;
    bool SetFromPlaneOffset(double);
    double GetFromPlaneOffset() const;
    bool SetSecondFromPlaneOffset(double);  // groups and bent meshes
    double GetSecondFromPlaneOffset() const;
    bool SetStartOffsetType(int);
    int GetStartOffsetType() const;
    bool SetStartOffset(double);
    double GetStartOffset() const;
    bool SetEndOffsetType(int);
    int GetEndOffsetType() const;
    bool SetEndOffset(double);
    double GetEndOffset() const;
    bool SetCreationMethod(int);

    bool SetPolygonCount(int);
    int GetPolygonCount() const;
    bool SetPolygon(int i, const std::vector<Vector_c>&);  // i from 1; a group of one polygon has the line of its places as number 2
    std::vector<Vector_c> GetPolygon(int i) const;
    bool GetDistribution(Vector_c& a, Vector_c& b) const;
    std::vector<Vector_c> GetPolygonPoints() const;

    std::vector<BarLine_s> GetBarPolylines(int = 31) const;  // the one query for the geometry of bars

    void CoverFromPicks();  // covers count into the part, on whichever side of the picked points it lies
    int SetInput(int index, const Ids_t&) override;
    int SetInput(int index, const std::vector<Vector_c>&) override;
};

class coRebarGroup_c : public coRebar_c {
public:
    explicit coRebarGroup_c(int kind = REBAR_GROUP) : coRebar_c(kind) {}
    bool Accept(coVisitor_c&) override;

    bool SetForm(int);  // 0 normal 1 tapered 2 ridge 3 curved taper 4 n sections 5 spiral
    int GetForm() const;
    bool SetSpacingType(int);  // 1 list 2 number of bars 3 target 4 5 6 7 exact: rest at start, end, halved, in the middle
    int GetSpacingType() const;
    bool SetSpacings(const std::vector<double>&);
    std::vector<double> GetSpacings() const;
    double GetTargetSpacing() const;
    bool SetBarCount(int);
    int GetBarCount() const;
    bool SetExcludeType(int);  // 1 none 2 first 3 last 4 both
    int GetExcludeType() const;
};

class coRebarMesh_c : public coRebar_c {
public:
    explicit coRebarMesh_c(int kind = REBAR_MESH_POLYGON) : coRebar_c(kind ? kind : REBAR_MESH_POLYGON) {}
    bool Accept(coVisitor_c&) override;

    int GetMeshType() const;                   // 1 rectangle 2 polygon 3 bent
    static int MeshTypeOfForm(int menuValue);  // of the form menu: 0 → 2, 1 → 1, 2 → 3, else 0
    bool SetSpacingType(int);                  // 0 same distance for all, 1 target, 8 list
    int GetSpacingType() const;
    bool SetSpacings(const std::vector<double>&, int direction);  // 1 longitudinal 2 cross
    std::vector<double> GetSpacings(int direction) const;
    bool SetOverhangs(double longitudinalLeft, double longitudinalRight, double crossLeft, double crossRight);
    bool GetOverhangs(double& longitudinalLeft, double& longitudinalRight, double& crossLeft, double& crossRight) const;
    bool SetSizeTexts(const std::string& longitudinal, const std::string& cross);
    bool GetSizeTexts(std::string& longitudinal, std::string& cross) const;
    bool SetLengths(double longitudinal, double cross);
    bool GetLengths(double& longitudinal, double& cross) const;
    bool SetCatalogName(const std::string&);
    std::string GetCatalogName() const;
    bool SetCrossBarLocation(int);
    int GetCrossBarLocation() const;
    bool SetCutByFatherCuts(int);
    int GetCutByFatherCuts() const;

    std::vector<std::vector<Vector_c>> GetOutlines() const;

    using coRebar_c::SetInput;
    int SetInput(int index, const std::vector<Vector_c>&) override;  // a rectangle lies left of two points, flat in the current system
};

class coRebarStrand_c : public coRebar_c {
public:
    coRebarStrand_c() : coRebar_c(REBAR_STRAND) {}
    bool Accept(coVisitor_c&) override;

    bool SetTension(double);
    double GetTension() const;
    bool SetUnbonding(const std::vector<db_unbonding_s>&);
    std::vector<db_unbonding_s> GetUnbonding() const;
};

class coRebarSplice_c : public coRecordObject_c<db_splice_s> {
public:
    bool Accept(coVisitor_c&) override;
    bool SetJointType(int);
    int GetJointType() const;
    bool SetLapLength(double);
    double GetLapLength() const;
    bool SetOffset(double);
    double GetOffset() const;
    bool SetBarPositions(int);
    int GetBarPositions() const;

    int SetInput(int index, const Ids_t&) override;
    using coCommonObject_c::SetInput;
};
