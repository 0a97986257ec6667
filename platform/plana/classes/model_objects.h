/*
 * Shows parts, bolts, welds, reinforcement and other model objects through one record type,
 * drPart_s, told apart by a kind number. The template writes that number when an object is built,
 * and the classes add access to the fields that matter for them. The model object itself is
 * reached by the identifier in the record.
 */
#pragma once

// Objects of the model as a drawing shows them.

#include "plana/classes/record_object.h"
#include "plana/classes/values.h"
#include "plana/records/objects.h"

class drModelObject_c : public drObject_c {
public:
    int GetModelId() const { return Part().model; }
    // Returns a copy of the whole record; changing it has no effect on the object.
    drPart_s GetPresentation() const { return Part(); }
    std::string GetCustomPresentation() const;
    bool SetCustomPresentation(const std::string&, int follow = 1);

protected:
    using drObject_c::drObject_c;
    drPart_s& Part() { return static_cast<drPart_s&>(*record); }
    const drPart_s& Part() const { return static_cast<const drPart_s&>(*record); }
};

template <class T, int kind>
class drModelObjectOf_c : public drRecordObject_c<T, drPart_s, drModelObject_c> {
protected:
    drModelObjectOf_c() {
        this->Fields().kind = kind;
        // Kind 13 is grclaWeld_c, the one class here whose record gets another type number; the
        // rest keep the type that drPart_s starts with.
        if constexpr (kind == 13) this->Fields().type = 325;
    }
};

class grclaPart_c : public drModelObjectOf_c<grclaPart_c, 2> {
public:
    DR_VALUE(Offset, offset)
};
class grclaBolt_c : public drModelObjectOf_c<grclaBolt_c, 10> {
public:
    DR_VALUE(Colour, line_colour)
};
class grclaSurfacing_c : public drModelObjectOf_c<grclaSurfacing_c, 73> {};
class grclaChamfer_c : public drModelObjectOf_c<grclaChamfer_c, 79> {
public:
    // Colour means a different field from class to class: visible_colour here, line_colour for
    // bolts.
    DR_VALUE(Colour, visible_colour)
    DR_VALUE(LineType, visible_linetype)
};
class grclaPourBreak_c : public drModelObjectOf_c<grclaPourBreak_c, 89> {};
class grclaReferenceModel_c : public drModelObjectOf_c<grclaReferenceModel_c, 48> {};
class grclaJoint_c : public drModelObjectOf_c<grclaJoint_c, 3> {};
class grclaWeld_c : public drModelObjectOf_c<grclaWeld_c, 13> {
public:
    int GetColour() const { return Fields().weld.value.Colour; }
    bool SetColour(int, int follow = 1);
    int GetPresentationType() const { return Fields().weld.value.PresentationType; }
    bool SetPresentationType(int, int follow = 1);
};

class drRebar_c : public drModelObjectOf_c<drRebar_c, 47> {
public:
    int GetKind() const;  // 1 single 2 group 3 mesh 4 strand 5 pull-out
    bool GetGroupPosition(double& t1, double& t2) const;
    bool SetGroupPosition(double t1, double t2);
    // One flag is enough to count as custom, though SetGroupPosition sets both.
    bool IsLocationCustom() const { return Fields().custom1 || Fields().custom2; }
};
