/*
 * Gives dimensions, their sets and the links between them typed classes over plain records. The
 * base classes cast the record they hold to its real type and read or write its fields; the
 * classes derived from them fix the kind and add what only that kind has. Setters change the
 * object's own record, except that SetEndReach also writes to the store when the object has an id.
 */
#pragma once

#include <vector>

#include "plana/classes/record_object.h"
#include "plana/classes/values.h"
#include "plana/records/dimensions.h"

class drDimensionBase_c : public drObject_c {
public:
    drDimension_s GetAttributes() const { return Dimension(); }
    // Identity, points, direction, distance, main type and radial flag stay the object's own, so
    // copied attributes can't turn one kind into another. Prefix, postfix and the other tags do
    // come from the argument.
    bool SetAttributes(const drDimension_s&);  // how it looks, not what it measures
    virtual Vector_c GetReferencePoint() const;
    double GetDistance() const { return Dimension().distance; }
    bool SetDistance(double);
    bool SetKind(int mainType) {
        Dimension().main_type = mainType;
        return true;
    }
    bool SetCreationWord(int word) {
        Dimension().creation = word;
        return true;
    }
    int GetSet() const { return Dimension().set; }

    // 1 prefix 2 postfix 3 left upper 4 left lower 5 middle lower 6 right upper 7 right lower 8 left middle 9 right middle
    drTag_s GetTag(int place) const;
    // Places 1 and 2 are fields of their own; 3 to 9 go through a table, as the record orders them
    // differently: place 4 is tags[2].
    bool SetTag(int place, const drTag_s&);  // false: no such place

    // The cast is unchecked and relies on each derived class being built on drDimension_s.
    drDimension_s& Dimension() { return static_cast<drDimension_s&>(*record); }
    const drDimension_s& Dimension() const { return static_cast<const drDimension_s&>(*record); }

protected:
    using drObject_c::drObject_c;
};

template <class T, int mainType>
class drDimensionOf_c : public drRecordObject_c<T, drDimension_s, drDimensionBase_c> {
protected:
    // Set at construction, so a new object has its kind before anything else is filled in.
    drDimensionOf_c() { this->Fields().main_type = mainType; }
};

class drStraightDimension_c : public drDimensionOf_c<drStraightDimension_c, 1> {
public:
    // The stored direction points from the reference point towards the line; this turns it a
    // quarter clockwise, (0,1) to (1,0).
    Vector_c GetLineDirection() const;
    Vector_c GetStartPoint() const;
    // The last point projected onto the line; without points it is the start point.
    Vector_c GetEndPoint() const;
    Vector_c GetAnchorPoint() const;  // of the line
    // Only the part along the stored direction counts; shifting the point along the line changes
    // nothing.
    bool SetAnchorPoint(const Vector_c&);
    double GetEndReach(int end) const;  // how far the extension line goes beyond; 1 first, 2 last point
    // Refuses negative values, NaN and ends other than 1 and 2; an unchanged value is not written
    // again.
    bool SetEndReach(double, int end);

private:
    // Answers for an object without an id, or where the store has no value for that end.
    double reach[2]{};
};

class drAngleDimension_c : public drDimensionOf_c<drAngleDimension_c, 3> {
public:
    // The radius shares the distance field of the other kinds.
    bool SetRadius(double r) { return SetDistance(r); }
};

class drRadiusDimension_c : public drDimensionOf_c<drRadiusDimension_c, 4> {};

class drCurvedDimensionOrthogonal_c : public drDimensionOf_c<drCurvedDimensionOrthogonal_c, 5> {
public:
};

class drCurvedDimensionRadial_c : public drDimensionOf_c<drCurvedDimensionRadial_c, 5> {
public:
    // Both curved kinds have main type 5; this flag alone tells them apart in the record.
    drCurvedDimensionRadial_c() { Fields().radial = true; }
};

class grclaDimensionSetBase_c : public drObject_c {
public:
    int Count() const { return static_cast<int>(Set().members.size()); }
    std::vector<int> GetDimensions() const { return Set().members; }  // identifiers in order
// The setter assigns, then answers true through the comma operator.
#define DR_SWITCH(Type, Name, member)               \
    Type Get##Name() const { return Set().member; } \
    bool Set##Name(Type value) { return Set().member = value, true; }
    DR_SWITCH(bool, GroupingMark, grouping_mark)
    DR_SWITCH(bool, UpdateGrouping, update_grouping)
    DR_SWITCH(bool, ItemCount, item_count)
    DR_SWITCH(int, SubType, sub_type)
    DR_SWITCH(bool, SetFlag, flag)
#undef DR_SWITCH
    drDimensionSet_s& Set() { return static_cast<drDimensionSet_s&>(*record); }
    const drDimensionSet_s& Set() const { return static_cast<const drDimensionSet_s&>(*record); }

protected:
    using drObject_c::drObject_c;
};

#define DR_SET(Name)                                                                        \
    class Name : public drRecordObject_c<Name, drDimensionSet_s, grclaDimensionSetBase_c> { \
    public:                                                                                 \
        Name() = default;                                                                   \
    };
DR_SET(grclaStraightDimensionSet_c)
DR_SET(grclaCurvedDimensionSetOrthogonal_c)
DR_SET(grclaCurvedDimensionSetRadial_c)
DR_SET(grclaAngleDimensionSet_c)
DR_SET(grclaRadiusDimensionSet_c)
#undef DR_SET

class grclaDimensionLink_c : public drRecordObject_c<grclaDimensionLink_c, drDimensionLink_s> {
public:
    grclaDimensionLink_c() = default;
    DR_VALUE(First, first)
    DR_VALUE(Second, second)
};
