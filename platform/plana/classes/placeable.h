#pragma once

// Objects that have a place of their own, and leader lines.

#include <memory>
#include <vector>

#include "plana/classes/record_object.h"
#include "plana/classes/values.h"
#include "plana/records/objects.h"

class grclaPlaceable_c : public drObject_c {
public:
    bool SetPosition(const Vector_c&);  // moves the whole object
    bool GetPosition(Vector_c&) const;
    bool IsFixed() const { return *Place().fixed; }
    bool SetPlacingFixed(bool fixed, bool follow = true);

protected:
    using drObject_c::drObject_c;
    struct Place_s {                    // where the record keeps it
        std::vector<Vector_c*> points;  // the position first, then everything that moves along
        bool* fixed;
        drPlacing_s* placing = nullptr;
        grclaBasePoint_c* base = nullptr;
    };
    virtual Place_s Places() = 0;
    Place_s Place() const { return const_cast<grclaPlaceable_c*>(this)->Places(); }
};

class grclaPlaceableAlongGeometry_c : public grclaPlaceable_c {
public:
    Vector_c GetPlacingBasePoint() const { return GetPlacingPoint(0); }
    bool SetPlacingBasePoint(const Vector_c& p) { return SetPlacingPoint(0, p); }
    int GetPlacingKind() const;  // 1 free, 2 at a point, 3 with a leader line, 4 along a line
    bool SetPlacingPoint(const Vector_c& p) { return SetPlacingPoint(0, p); }
    Vector_c GetPlacingPoint(int abc) const;  // 0 base, 1 and 2 the ends of the line
    bool SetPlacingPoint(int abc, const Vector_c&);
    grclaPlacingAttributes_c GetPlacingAttributes() const;
    bool SetPlacingAttributes(const grclaPlacingAttributes_c&);

protected:
    using grclaPlaceable_c::grclaPlaceable_c;

private:
    int preferred = 0;
};

class drLeaderLine_c : public drRecordObject_c<drLeaderLine_c, drLeaderLine_s> {
public:
    drLeaderLine_c() = default;
    std::vector<Vector_c> GetPoints() const { return Fields().points; }
    bool SetPoints(const std::vector<Vector_c>&);
    DR_VALUE(StartPoint, start)  // at the object that owns it
    DR_VALUE(EndPoint, end)      // at what the line points to
    bool IsLocked() const { return Fields().locked; }
};

class drLeaderLines_c {  // the leader lines of one object
public:
    explicit drLeaderLines_c(drObject_c& owner) : owner(owner) {}
    int Count();
    std::unique_ptr<drLeaderLine_c> Get(int index);
    bool Prepare();  // gives an object that has none its first one

private:
    drObject_c& owner;
};

class grclaHasLeaderLineContainer_c : public grclaPlaceableAlongGeometry_c {
public:
    drLeaderLines_c GetLeaderLineContainer() { return drLeaderLines_c(*this); }
    grclaBasePoint_c GetBasePoint() const;
    bool SetBasePoint(const grclaBasePoint_c&);

protected:
    using grclaPlaceableAlongGeometry_c::grclaPlaceableAlongGeometry_c;
};
