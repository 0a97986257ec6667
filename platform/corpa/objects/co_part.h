#pragma once

#include <string>
#include <vector>

#include "corpa/objects/co_object.h"
#include "corpa/records/part.h"

class coPart_c : public coRecordObject_c<db_part_s> {  // also cut parts, weld cuts and added material
public:
    explicit coPart_c(int type = DB_PART, int kind = 0);
    bool Accept(coVisitor_c&) override;

    bool SetPoints(const Vector_c& a, const Vector_c& b);  // false: closer than 0.1 mm
    bool GetPoints(Vector_c& a, Vector_c& b) const;
    bool SetContour(const std::vector<Vector_c>&);  // chamfers of the corners with the same number stay
    std::vector<db_corner_s> GetContour() const;
    int GetPartCode() const;
    int GetGeometryClass() const;  // 0 beam, 1 curved beam, 2 polybeam, 3 contour plate, 4 twin profile, 5 item
    bool IsConcrete() const;
    std::string GetText() const;  // name and position, for labels

    int SetInput(int index, const std::vector<Vector_c>&) override;
    using coCommonObject_c::SetInput;

protected:
    int InsertRecord() override;
    bool ModifyRecord() override;

private:
    bool hasPoints = false;
    Vector_c points[2];  // set, and not yet stored
};
