#pragma once

#include "corpa/objects/co_object.h"
#include "corpa/records/connectors.h"

// The structure code of a bolt group, as models and component attributes store it: bit 0 holes only, 1 and 2 washers under the head and
// under the nut, 3 washer (third), 4 and 5 nuts.
class coBolt_c : public coRecordObject_c<db_bolt_s> {
public:
    bool Accept(coVisitor_c&) override;

    bool SetParts(const Ids_t&);
    Ids_t GetParts() const;
    bool SetPoints(const Vector_c& a, const Vector_c& b);
    bool GetPoints(Vector_c& a, Vector_c& b) const;
    bool SetShape(int code, const std::string& x, const std::string& y);  // 0 listed places 1 array 2 circle; distance lists
    bool SetBoltItems(bool bolt, const int items[5]);  // bolt: there are bolts, not only holes. Items: three washers, two nuts
    bool GetBoltItems(bool& bolt, int items[5]) const;
    bool SetHoles(const int slotted[5]);  // which of the first five parts have slotted holes
    bool GetHoles(int slotted[5]) const;
    bool IsHolesOnly() const;
    bool IsStud() const;

    static int GetBoltStructureFromParameters(int hole, int washer1, int washer2, int washer3, int nut1, int nut2);
    static bool TestStructure(int code, int test);  // test 6: holes only; 1 to 5: that item is there
    static void GetValuesFromBoltStructure(int code, int& hole, int& washer1, int& washer2, int& washer3, int& nut1, int& nut2);
    static int CalculateUnifiedLongHolesValue(int h1, int h2, int h3, int h4, int h5);
    static void GetSeparateLongHoles(int value, int& h1, int& h2, int& h3, int& h4, int& h5);

    int SetInput(int index, const Ids_t&) override;
    int SetInput(int index, const std::vector<Vector_c>&) override;

protected:
    int InsertRecord() override;
    bool ModifyRecord() override;

private:
    bool hasPoints = false;
    Vector_c points[2];
};
