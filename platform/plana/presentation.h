#pragma once

// What a drawing shows: trees of primitives, and the visitors that turn them into graphics. Nothing here draws or needs an open drawing.
//
// Points are millimetres on paper relative to the origin of the view's segment group, y up; angles are radians; texts are UTF-8.
// An arc value is the signed height of an arc over its chord, divided by the chord: 0 straight, 0.5 a half circle, positive
// counter-clockwise from start to end. (The bulge of grclaPolygon_c is minus that.)
// A group owns its children. Whoever draws a tree knows its segments by their address: don't copy or move it before it is erased again.

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "geometry/plain.h"

class grprConstPrimitiveVisitor_c;

class grprPrimitive_c {
public:
    virtual ~grprPrimitive_c() = default;
    virtual bool Accept(grprConstPrimitiveVisitor_c&) const = 0;  // calls the Visit of its own class, returns its answer
    virtual std::unique_ptr<grprPrimitive_c> Clone() const = 0;   // with everything below it
};

class grprPathable_c : public grprPrimitive_c {  // may be a piece of a path
public:
    virtual Vector_c Start() const = 0;
    virtual Vector_c End() const = 0;
    virtual double ArcValue() const { return 0.0; }
};

template <class T, class Base>
class grprPrimitiveOf_c : public Base {  // gives a class its Accept and Clone
public:
    using Base::Base;
    bool Accept(grprConstPrimitiveVisitor_c&) const override;
    std::unique_ptr<grprPrimitive_c> Clone() const override { return std::make_unique<T>(static_cast<const T&>(*this)); }
};

class grprLineSegmentPrimitive_ci : public grprPrimitiveOf_c<grprLineSegmentPrimitive_ci, grprPathable_c> {
public:
    grprLineSegmentPrimitive_ci(const Vector_c& start, const Vector_c& end) : m_Start(start), m_End(end) {}
    Vector_c Start() const override { return m_Start; }
    Vector_c End() const override { return m_End; }

    Vector_c m_Start, m_End;
};

class grprArcSegmentPrimitive_ci : public grprPrimitiveOf_c<grprArcSegmentPrimitive_ci, grprPathable_c> {
public:
    grprArcSegmentPrimitive_ci(const Vector_c& start, const Vector_c& end, double arcValue)
        : m_Start(start), m_End(end), m_ArcValue(arcValue) {}
    Vector_c Start() const override { return m_Start; }
    Vector_c End() const override { return m_End; }
    double ArcValue() const override { return m_ArcValue; }

    Vector_c m_Start, m_End;
    double m_ArcValue;
};

class grprCirclePrimitive_ci : public grprPrimitiveOf_c<grprCirclePrimitive_ci, grprPrimitive_c> {
public:
    grprCirclePrimitive_ci(const Vector_c& centre, double radius) : m_Centre(centre), m_Radius(radius) {}

    Vector_c m_Centre;
    double m_Radius;
};

class grprPathPrimitive_ci : public grprPrimitiveOf_c<grprPathPrimitive_ci, grprPrimitive_c> {  // drawn only with 2 segments or more
public:
    grprPathPrimitive_ci() = default;
    grprPathPrimitive_ci(const grprPathPrimitive_ci&);
    bool Add(grprPathable_c*);  // takes it over; false for null
    bool Add(std::unique_ptr<grprPathable_c> segment) { return Add(segment.release()); }

    std::vector<std::unique_ptr<grprPathable_c>> m_Segments;
};

// Filled or hatched with the state of the group that it stands in. Visitors draw inner loops with straight edges: give the arcs of holes
// as chords of at most 0.05 mm height.
class grprAreaPrimitive_ci : public grprPrimitiveOf_c<grprAreaPrimitive_ci, grprPrimitive_c> {
public:
    explicit grprAreaPrimitive_ci(std::unique_ptr<grprPathPrimitive_ci> outer);  // null: an empty path
    grprAreaPrimitive_ci(const grprAreaPrimitive_ci&);
    bool AddInner(std::unique_ptr<grprPathPrimitive_ci>);  // false for null

    std::unique_ptr<grprPathPrimitive_ci> m_Outer;
    std::vector<std::unique_ptr<grprPathPrimitive_ci>> m_Inner;
};

class grprTextPrimitive_ci : public grprPrimitiveOf_c<grprTextPrimitive_ci, grprPrimitive_c> {  // one line of text
public:
    // Height before width! `position` is the lower left corner. `convert`: bytes that are no UTF-8 are read in the ANSI code page.
    grprTextPrimitive_ci(std::string text, std::string font, const Vector_c& position, double angle, double height, double width,
                         bool convert = false);

    std::string m_Text, m_Font;
    Vector_c m_Position;
    double m_Angle, m_Height, m_Width;
};

class grprSymbolPrimitive_ci : public grprPrimitiveOf_c<grprSymbolPrimitive_ci, grprPrimitive_c> {
public:
    grprSymbolPrimitive_ci(std::string library, int number, const Vector_c& position, double v1, double v2, double v3, double v4)
        : m_Library(std::move(library)), m_Number(number), m_Position(position), m_Values{v1, v2, v3, v4} {}

    std::string m_Library;
    int m_Number;
    Vector_c m_Position;
    double m_Values[4];  // height, width, angle, and a value that is handed through to the kit
};

class grprPointPrimitive_ci : public grprPrimitiveOf_c<grprPointPrimitive_ci, grprPrimitive_c> {
public:
    explicit grprPointPrimitive_ci(const Vector_c& position) : m_Position(position) {}

    Vector_c m_Position;
};

class grprBitmapPrimitive_ci : public grprPrimitiveOf_c<grprBitmapPrimitive_ci, grprPrimitive_c> {
public:
    grprBitmapPrimitive_ci(const Vector_c& position, double width, double height, std::string file)
        : m_Position(position), m_Width(width), m_Height(height), m_File(std::move(file)) {}

    Vector_c m_Position;  // lower left corner, in coordinates of the sheet
    double m_Width, m_Height;
    std::string m_File;
};

// Groups ------------------------------------------------------------------------------------------------------------------------------

struct grprHatchFamily_s {       // parallel lines; lengths before the scale of the brush
    double angle = 0;            // radians
    double x0 = 0, y0 = 0;       // a point of the first line
    double dx = 0, dy = 0;       // from line to line, along and across it
    std::vector<double> dashes;  // > 0 dash, < 0 gap, 0 dot; none: continuous
    friend bool operator==(const grprHatchFamily_s&, const grprHatchFamily_s&) = default;
};

struct grprBrush_c {  // a hatch; without families a plain fill
    std::vector<grprHatchFamily_s> families;
    uint8_t background = 0;  // 0 none, else the area is filled with this colour first
    double originX = 0, originY = 0;
    double angle = 0;           // degrees
    Vector_c spacing{1, 1, 0};  // scale in x and y; a length up to 0.05 draws no lines
    void Clear() { families.clear(); }
    friend bool operator==(const grprBrush_c&, const grprBrush_c&) = default;
};

struct grprDrawState {
    grprBrush_c brush;
    uint8_t colour = 0;  // of the fill
    uint8_t flag = 0;
    int16_t style = 0;  // 0 none, 1 solid, from 2 patterns of the kit
    friend bool operator==(const grprDrawState&, const grprDrawState&) = default;
};
void grprDrawState_Init(grprDrawState&, uint8_t colour = 0, int16_t style = 0);

class grprPrimitiveGroup_c : public grprPrimitive_c {  // children in drawing order
public:
    virtual bool AddPrimitive(grprPrimitive_c*) = 0;             // takes it over; false for null
    virtual grprPrimitive_c* GetPrimitive(int index) const = 0;  // null when out of range
    virtual int GetPrimitiveCount() const = 0;
    virtual int GetId() const = 0;  // pick identifier, or the world of a view

    bool Add(grprPrimitive_c* child) { return AddPrimitive(child); }
    bool Add(std::unique_ptr<grprPrimitive_c> child) { return AddPrimitive(child.release()); }
    grprPrimitive_c* GetChild(int index) const { return GetPrimitive(index); }
    int GetChildCount() const { return GetPrimitiveCount(); }
};

class grprChildren_c : public grprPrimitiveGroup_c {  // what the groups have in common
public:
    grprChildren_c() = default;
    grprChildren_c(const grprChildren_c&);
    bool AddPrimitive(grprPrimitive_c*) override;
    grprPrimitive_c* GetPrimitive(int index) const override;
    int GetPrimitiveCount() const override { return static_cast<int>(m_Children.size()); }
    int GetId() const override { return 0; }

    std::vector<std::unique_ptr<grprPrimitive_c>> m_Children;
};

// Line types: 1 solid, 2 dashed to 7 are built in; from 8 on identifiers of expLineTypeCollection_c. Colours are indexes of the kit.
class grprGraphicalPrimitiveGroup_ci : public grprPrimitiveOf_c<grprGraphicalPrimitiveGroup_ci, grprChildren_c> {
public:
    grprGraphicalPrimitiveGroup_ci() = default;
    grprGraphicalPrimitiveGroup_ci(uint8_t lineColour, int16_t lineType, uint8_t lineWidth, const grprDrawState& state)
        : m_DrawState(state), m_LineColour(lineColour), m_LineType(lineType), m_LineWidth(lineWidth) {}

    grprDrawState m_DrawState;
    uint8_t m_LineColour = 0;
    int16_t m_LineType = 1;
    uint8_t m_LineWidth = 1;
    int m_Extra = 0;
};

// One segment of the kit: what is picked, moved and deleted as a whole. Inside another segment a class from 0 on takes over the pick
// identifier and class of the outer one; a negative class keeps its own identifier, with the positive class.
class grprGraphicalSegment_ci : public grprPrimitiveOf_c<grprGraphicalSegment_ci, grprGraphicalPrimitiveGroup_ci> {
public:
    grprGraphicalSegment_ci() = default;
    grprGraphicalSegment_ci(int pickId, uint8_t colour, int16_t lineType, uint8_t lineWidth, const grprDrawState&, int16_t level = 0,
                            int16_t segmentClass = 0);
    int GetId() const override { return m_PickId; }

    int m_PickId = 0;
    int16_t m_Level = 0;  // among hits the higher one wins
    int16_t m_Class = 0;  // type code of the object
};

struct geoFrame4 {  // a coordinate system by four points
    Vector_c origin, xPoint{1, 0, 0}, yPoint{0, 1, 0}, zPoint{0, 0, 1};
    friend bool operator==(const geoFrame4&, const geoFrame4&) = default;
};

class grprView_ci : public grprPrimitiveOf_c<grprView_ci, grprChildren_c> {  // see "plana/drawer.h"
public:
    grprView_ci(int world, const Vector_c& origin, const geoFrame4& system, double inverseScale)
        : m_Origin(origin), m_World(world), m_System(system), m_InverseScale(inverseScale) {}
    int GetId() const override { return m_World; }

    void SetOrigin(const Vector_c& origin) { m_Origin = origin; }
    void SetId(int id) { m_World = id; }
    void SetScale(double inverseScale) { m_InverseScale = inverseScale; }

    bool m_Flag = false;
    Vector_c m_Origin;
    int m_World;
    geoFrame4 m_System;
    double m_InverseScale;
    std::vector<double> m_SplitX, m_SplitY;  // places of the gaps in a shortened view, ascending
    double m_Shift = 0;                      // width of a gap on paper
};

// Visitors ----------------------------------------------------------------------------------------------------------------------------

class grprConstPrimitiveVisitor_c {  // each answers whether it was drawn
public:
    virtual ~grprConstPrimitiveVisitor_c() = default;
    virtual bool Visit(const grprPrimitive_c&) { return false; }  // a kind that nobody knows
    virtual bool Visit(const grprLineSegmentPrimitive_ci&) = 0;
    virtual bool Visit(const grprArcSegmentPrimitive_ci&) = 0;
    virtual bool Visit(const grprCirclePrimitive_ci&) = 0;
    virtual bool Visit(const grprPathPrimitive_ci&) = 0;
    virtual bool Visit(const grprAreaPrimitive_ci&) = 0;
    virtual bool Visit(const grprGraphicalSegment_ci&) = 0;
    virtual bool Visit(const grprTextPrimitive_ci&) = 0;
    virtual bool Visit(const grprSymbolPrimitive_ci&) = 0;
    virtual bool Visit(const grprGraphicalPrimitiveGroup_ci&) = 0;
    virtual bool Visit(const grprPointPrimitive_ci&) = 0;
    virtual bool Visit(const grprBitmapPrimitive_ci&) = 0;
    virtual bool Visit(const grprView_ci&) { return false; }
};

template <class T, class Base>
bool grprPrimitiveOf_c<T, Base>::Accept(grprConstPrimitiveVisitor_c& visitor) const {
    return visitor.Visit(static_cast<const T&>(*this));
}

class grprVisitorAdapter_c : public grprConstPrimitiveVisitor_c {  // for visitors to which only some kinds matter; children are not visited
public:
    bool Visit(const grprPrimitive_c&) override { return true; }
    bool Visit(const grprLineSegmentPrimitive_ci&) override { return true; }
    bool Visit(const grprArcSegmentPrimitive_ci&) override { return true; }
    bool Visit(const grprCirclePrimitive_ci&) override { return true; }
    bool Visit(const grprPathPrimitive_ci&) override { return true; }
    bool Visit(const grprAreaPrimitive_ci&) override { return true; }
    bool Visit(const grprGraphicalSegment_ci&) override { return true; }
    bool Visit(const grprTextPrimitive_ci&) override { return true; }
    bool Visit(const grprSymbolPrimitive_ci&) override { return true; }
    bool Visit(const grprGraphicalPrimitiveGroup_ci&) override { return true; }
    bool Visit(const grprPointPrimitive_ci&) override { return true; }
    bool Visit(const grprBitmapPrimitive_ci&) override { return true; }
    bool Visit(const grprView_ci&) override { return true; }
};

// Everything that is no group, in drawing order, with the group that sets its colours; null outside of one.
void grprForEach(const grprPrimitive_c&, const std::function<void(const grprPrimitive_c&, const grprGraphicalPrimitiveGroup_ci* state)>&);

// The true box: arcs, radii, text and symbol rectangles included. Of a view it is in the coordinates of the sheet.
geometry::Extrema_c grprGetExtrema(const grprPrimitive_c&);
