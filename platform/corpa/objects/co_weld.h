#pragma once

#include <memory>
#include <string>
#include <vector>

#include "corpa/objects/co_object.h"
#include "corpa/records/connectors.h"
#include "voluma/solid.h"

struct WeldCrossSection_s {  // along one path; in the weld's own system
    std::vector<Vector_c> path;
    std::vector<Vector_c> a, b;  // one for each segment of the path: directions in which the two sides of the section lie
    std::vector<Vector_c> points;
};

// One seam of a weld, or something that stands in for it, such as the dialog's fields. Setters answer the seam itself.
class coWeldSeam_i {
public:
    virtual ~coWeldSeam_i() = default;
    virtual int GetIntegerSize() = 0;
    virtual coWeldSeam_i& SetType(int) = 0;
    virtual int GetType() = 0;
    virtual coWeldSeam_i& SetContour(int) = 0;
    virtual int GetContour() = 0;
    virtual coWeldSeam_i& SetFinish(int) = 0;
    virtual int GetFinish() = 0;
    virtual coWeldSeam_i& SetSizePrefix(std::string) = 0;
    virtual std::string GetSizePrefix() = 0;
    virtual coWeldSeam_i& SetSeamValueA(std::string) = 0;  // text of a cross section of the user's own
    virtual std::string GetSeamValueA() = 0;
    virtual coWeldSeam_i& SetSize(double) = 0;
    virtual double GetSize() = 0;
    virtual coWeldSeam_i& SetAngle(double) = 0;
    virtual double GetAngle() = 0;
    virtual coWeldSeam_i& SetLength(double) = 0;
    virtual double GetLength() = 0;
    virtual coWeldSeam_i& SetPitch(double) = 0;
    virtual double GetPitch() = 0;
    virtual coWeldSeam_i& SetRootOpening(double) = 0;
    virtual double GetRootOpening() = 0;
    virtual coWeldSeam_i& SetRootFace(double) = 0;
    virtual double GetRootFace() = 0;
    virtual coWeldSeam_i& SetEffectiveThroat(double) = 0;
    virtual double GetEffectiveThroat() = 0;
    virtual coWeldSeam_i& SetIncrements(int) = 0;
    virtual int GetIncrements() = 0;
    virtual coWeldSeam_i& SetSide(int) = 0;  // 1 above, 2 below the line
    virtual int GetSide() = 0;
    virtual coWeldSeam_i& SetSeamValueB(std::vector<WeldCrossSection_s>) = 0;  // where the seam runs
    virtual std::vector<WeldCrossSection_s> GetSeamValueB() = 0;
    virtual coWeldSeam_i& SetSeamValueC(int) = 0;  // without effect
};

class coWeld_c : public coRecordObject_c<db_weld_s> {
public:
    bool Accept(coVisitor_c&) override;

    int GetIdentifier() const { return GetId(); }
    void SetIdentifier(int id) { SetId(id); }
    std::shared_ptr<coWeldSeam_i> GetSeam(int n) const;  // a copy; 1 above, 2 below, 3 and 4 hold the user's own cross sections. Else null
    bool SetSeam(int n, const std::shared_ptr<coWeldSeam_i>&);
    bool SetFirstConnectedPart(int part);
    int GetFirstConnectedPart() const;
    bool SetSecondConnectedPart(int part);
    int GetSecondConnectedPart() const;
    bool MakePolygonWeld();  // its path becomes its polygon; false without a path
    bool IsPolygonWeld() const;
    std::vector<Vector_c> GetPolygon() const;
    bool SetPolygon(const std::vector<Vector_c>&);
    Vector_c GetDirection() const;
    std::vector<Vector_c> GetCoordinateSystem() const;  // origin, x point, y point, z point; global
    solids::Solid_t GetSolid() const;

    int SetInput(int index, const Ids_t&) override;
    int SetInput(int index, const std::vector<Vector_c>&) override;

protected:
    int InsertRecord() override;

private:
    std::vector<WeldCrossSection_s> path;  // given with a seam: what a polygon weld runs along
};
