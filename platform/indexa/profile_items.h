#pragma once

// Single entries of the profile catalog and the records that describe them. An item is a copy: it changes nothing until it is stored.

#include <istream>
#include <memory>
#include <string>
#include <vector>

#include "indexa/catalogs.h"

class pdbMultiCSProfileItem_i;
class pdbProfileItem_c;

enum pdbOwnType_e { pdbUserCrossSection = 998, pdbDefinedProfile = 999 };  // types of profiles beside those of families.inc
enum pdbPropertyKind_e { pdbFlag = -3, pdbInteger = -2, pdbText = -1 /* from 0: the quantity of a number */ };

struct pdbProfileParameter_t {
    std::string name, label, symbol;
    int kind = 0;  // pdbPropertyKind_e or a quantity
    double value = 0;
    std::string text;

    int AsInt() const { return int(value); }
    bool AsFlag() const { return value != 0; }
};

struct pdbProfileValue_t {
    std::string name;
    double value = 0;
};

struct ProfileParameter {  // of a multi-section profile, in the order of the export text
    std::string name, label;
    int f3 = 0, valueType = 1;
    std::string f5, f4;  // f4: the equation or value as a text
    bool visible = true;
    int f7 = 0;
};

struct Variable_s {
    std::string name, label;
    int number = 0, valueType = 1;
    std::string equation, category;
    bool visible = true;
    int owner = 0;  // cross section, 0: the profile
};

struct PropertyDefinition {
    int id = 0, profileType = -1;  // -1: all types
    std::string name, symbol, label;
    int quantityType = 0, orderNumber = 0;
};

struct CrossSectionPoint {  // of a user-defined cross section
    std::string profile;    // name of the cross section
    int number = 0;         // 1…999 outer contour, 1001… first hole, 2001… next
    double x = 0, y = 0;
    int chamfer = 0;  // 0 none, 1 bevel, 2 rounding, 3 arc point
    double chamferX = 0, chamferY = 0;
    friend bool operator==(const CrossSectionPoint&, const CrossSectionPoint&) = default;
};

class pdbUserCrossSection_c {
public:
    const std::vector<CrossSectionPoint>& Points() const { return points; }
    void AddPoint(const CrossSectionPoint& point) { points.push_back(point); }
    void SetName(const std::string& to) { name = to; }
    const std::string& GetName() const { return name; }
    void SetId(int to) { id = to; }
    int GetId() const { return id; }
    bool operator==(const pdbUserCrossSection_c&) const;  // points within 0.005 and equal chamfers; names don't count

private:
    std::string name;
    int id = 0;
    std::vector<CrossSectionPoint> points;
};

class pdbCrossSection_c {  // one cross section of an item
public:
    int type = 0, subType = 0;
    double coordinate = 0;  // 0 start … 1 end of the part
    std::vector<std::pair<std::string, catalogs::Value_t>> values;

    const catalogs::Value_t* Find(const std::string& property) const;
    friend bool operator==(const pdbCrossSection_c&, const pdbCrossSection_c&) = default;
};

class pdbProfileVisitor_i {
public:
    virtual ~pdbProfileVisitor_i() = default;
    virtual void BeginProfileItem(pdbProfileItem_c&) {}
    virtual void EndProfileItem(pdbProfileItem_c&) {}
    virtual void BeginMultiCSProfileItem(pdbMultiCSProfileItem_i&) {}
    virtual void EndMultiCSProfileItem(pdbMultiCSProfileItem_i&) {}
    virtual void BeginCrossSection(pdbCrossSection_c&) {}
    virtual void EndCrossSection(pdbCrossSection_c&) {}
};

class pdbProfileItem_c {  // cross sections are numbered from 1
public:
    virtual ~pdbProfileItem_c() = default;

    bool SetType(int type, int subType);  // of all cross sections; false for an unknown pair
    bool GetType(int crossSection, int& type, int& subType) const;
    void SetName(const std::string& to) { name = to; }
    const std::string& GetName() const { return name; }
    bool SetCoordinate(double place, int crossSection);
    double GetCoordinate(int crossSection) const;
    int GetCrossSectionCount() const { return int(sections.size()); }

    bool SetProperty(const std::string& property, int crossSection, const catalogs::Value_t&);
    bool SetText(const std::string& property, int crossSection, const std::string&);
    bool SetNumber(const std::string& property, int crossSection, double);
    bool SetInteger(const std::string& property, int crossSection, int);
    bool SetFlag(const std::string& property, int crossSection, bool);
    catalogs::Value_t GetProperty(const std::string& property, int crossSection) const;  // an empty text when it has none
    bool GetPropertyKind(const std::string& property, int crossSection, int& kind) const;
    bool GetParameters(int kind, int crossSection, std::vector<pdbProfileParameter_t>&) const;  // 0 geometry, 1 analysis, 2 user attributes

    bool HasRoomForWalls() const;  // false: they stand in each other, as two flanges of 140 in a height of 260

    virtual bool IsParametricForm() const { return false; }  // multi-section profiles and parametric definitions
    virtual bool IsFixedForm() const { return true; }
    bool BelongsInPacket() const { return changed; }  // added or changed since the delivered catalog
    virtual void Accept(pdbProfileVisitor_i&);

    std::string name;
    std::vector<pdbCrossSection_c> sections;
    bool changed = false;
    std::string unknown;  // entries of the file that this version does not know, kept as they were
    friend bool operator==(const pdbProfileItem_c& a, const pdbProfileItem_c& b) {
        return a.name == b.name && a.sections == b.sections && a.unknown == b.unknown;
    }
};

class pdbMultiCSProfileItem_i {  // a profile of 2 to 10 sketched sections along the part. `dynamic_cast` leads here from its item
public:
    virtual ~pdbMultiCSProfileItem_i() = default;

    virtual bool AddCrossSection(int sketch, int version) = 0;
    virtual bool DeleteCrossSection(int number) = 0;  // not number 1
    virtual std::vector<int> GetCrossSectionNumbers() = 0;
    virtual bool GetCrossSectionName(int number, std::string&) = 0;
    virtual bool GetCrossSectionPlace(int number, double&) = 0;

    virtual std::vector<Variable_s> GetCommonParameters(int crossSection, bool all = true) = 0;
    virtual std::vector<Variable_s> GetOverridingParameters(int crossSection, bool all = true) = 0;
    virtual std::vector<Variable_s> GetUserParameters() = 0;
    virtual bool AddCommonParameter(const ProfileParameter&, int crossSection) = 0;
    virtual bool AddOverridingParameter(const ProfileParameter&, int crossSection) = 0;
    virtual bool AddUserParameter(const ProfileParameter&) = 0;
    virtual bool TakeUserParameter(const std::string& name, ProfileParameter&) = 0;  // removes and hands out
    virtual bool SetUserParameter(const std::string& name, int valueType, const std::string& equation, const std::string& label) = 0;
    virtual bool DeleteUserParameter(int number) = 0;
    virtual bool IsUserParameter(const std::string& name) = 0;
    virtual void GetNextFreeParameter(std::string& name, int& number) = 0;  // P1, P2…

    virtual bool GetValue(const std::string& name, int crossSection, catalogs::Value_t&) = 0;
    virtual bool SetValue(const std::string& name, int crossSection, const catalogs::Value_t&) = 0;
    virtual bool FindVariable(const std::string& name, int crossSection, Variable_s&) = 0;
    virtual bool IsVisible(const std::string& name, bool&) = 0;
    virtual bool SetVisible(const std::string& name, bool) = 0;
    virtual bool Evaluate(const std::string& name, const std::string& equation, double&) = 0;  // false: an unknown name or a loop
};

struct pdbProfileTreeItem_t {  // a profile under a rule
    int id = 0, level = 0;     // level: id of the rule
    bool shown = true;
    std::string name, bitmap;
    std::unique_ptr<pdbProfileTreeItem_t> next;
    ~pdbProfileTreeItem_t();
};

struct pdbProfileTreeRule_t {  // a folder of the profile tree: what it selects, and its folders below
    int id = 0, level = -6;    // level: id of the rule above, -6 at the top
    int insertArgument = 0;
    bool shown = true;
    int materialTypes = -1;
    std::vector<int> profileTypes;  // -1: all
    std::string nameFilter;
    std::vector<std::string> filterParts;
    std::string attributeName, attributeValue;
    int attributeType = 0, attributeCondition = 0;  // 0 none, 1 equals, 2 differs
    std::string name, bitmap;
    std::unique_ptr<pdbProfileTreeItem_t> items;
    std::unique_ptr<pdbProfileTreeRule_t> next, children;

    pdbProfileTreeRule_t() = default;
    ~pdbProfileTreeRule_t();  // long chains are taken apart in a loop
};
