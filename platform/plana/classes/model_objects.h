#pragma once

// Objects of the model as a drawing shows them.

#include "plana/classes/record_object.h"
#include "plana/classes/values.h"
#include "plana/records/objects.h"

class drModelObjectHatch_c {  // a hatch, on which the object's own record stays untouched until it is set
public:
    drModelObjectHatch_c() = default;
    explicit drModelObjectHatch_c(const drHatch_s& hatch) : hatch(hatch) {}
    const drHatch_s& Record() const { return hatch; }
#define DR_HATCH(Type, Name, member)                \
    Type Get##Name() const { return hatch.member; } \
    void Set##Name(const Type& value) { hatch.member = value; }
    DR_HATCH(std::string, Name, hatch_name)
    DR_HATCH(int, Color, hatch_color)
    DR_HATCH(int, BackgroundColor, HatchBackgroundColor)
    DR_HATCH(double, Angle, hatch_angle)
    DR_HATCH(int, FactorType, hatch_factor_type)
    DR_HATCH(int, AutomaticScaling, HatchAutomaticOrCustom)
    DR_HATCH(double, ScaleX, hatch_scale_x)
    DR_HATCH(double, ScaleY, hatch_scale_y)
#undef DR_HATCH

private:
    drHatch_s hatch;
};

class drModelObject_c : public drObject_c {
public:
    int GetModelId() const { return Part().model; }
    drPart_s GetPresentation() const { return Part(); }
    bool SetPresentation(const drPart_s&);  // how it looks, not what it is and where
    bool SetHatch(const drModelObjectHatch_c&, int follow = 1);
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
        if constexpr (kind == 13) this->Fields().type = 325;
    }
};

class grclaPart_c : public drModelObjectOf_c<grclaPart_c, 2> {
public:
    DR_VALUE(DrawAs, draw_as)
    DR_VALUE(DrawHidden, draw_hidden)
    DR_VALUE(DrawOwn, draw_own)
    DR_VALUE(VisibleColour, visible_colour)
    DR_VALUE(HiddenColour, hidden_colour)
    DR_VALUE(ReferenceColour, reference_colour)
    DR_VALUE(VisibleLineType, visible_linetype)
    DR_VALUE(HiddenLineType, hidden_linetype)
    DR_VALUE(ReferenceLineType, reference_linetype)
    DR_VALUE(Offset, offset)
    DR_VALUE(Switches, switches)
};
class grclaBolt_c : public drModelObjectOf_c<grclaBolt_c, 10> {
public:
    DR_VALUE(DrawAs, draw_as)
    DR_VALUE(HoleSymbol, sym_hole)
    DR_VALUE(AxisSymbol, sym_axis)
    DR_VALUE(Colour, line_colour)
};
class grclaSurfacing_c : public drModelObjectOf_c<grclaSurfacing_c, 73> {
public:
    DR_VALUE(DrawAs, draw_as)
    DR_VALUE(VisibleColour, visible_colour)
    DR_VALUE(HiddenColour, hidden_colour)
    DR_VALUE(VisibleLineType, visible_linetype)
    DR_VALUE(HiddenLineType, hidden_linetype)
    DR_VALUE(Switches, switches)
};
class grclaChamfer_c : public drModelObjectOf_c<grclaChamfer_c, 79> {
public:
    DR_VALUE(Colour, visible_colour)
    DR_VALUE(LineType, visible_linetype)
};
class grclaPourBreak_c : public drModelObjectOf_c<grclaPourBreak_c, 89> {
public:
    DR_VALUE(HiddenLines, draw_hidden)
    DR_VALUE(VisibleColour, visible_colour)
    DR_VALUE(HiddenColour, hidden_colour)
    DR_VALUE(VisibleLineType, visible_linetype)
    DR_VALUE(HiddenLineType, hidden_linetype)
};
class grclaReferenceModel_c : public drModelObjectOf_c<grclaReferenceModel_c, 48> {
public:
    DR_VALUE(DrawAs, draw_as)
    DR_VALUE(HiddenLines, draw_hidden)
    DR_VALUE(VisibleColour, visible_colour)
    DR_VALUE(HiddenColour, hidden_colour)
    DR_VALUE(VisibleLineType, visible_linetype)
    DR_VALUE(HiddenLineType, hidden_linetype)
};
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
    using drModelObject_c::GetPresentation;
    using drModelObject_c::SetPresentation;
    bool GetPresentation(drBars_s&, drMesh_s&) const;
    bool SetPresentation(const drBars_s&, const drMesh_s&, int follow = 1);
    bool GetGroupPosition(double& t1, double& t2) const;
    bool SetGroupPosition(double t1, double t2);
    bool IsLocationCustom() const { return Fields().custom1 || Fields().custom2; }
};
