/*
 * Wraps the records of grids, grid lines, detail marks and section marks in handles with typed
 * access. Most values go straight to a field; the label and handle positions of a grid line are
 * derived, and grgrGridLinePointsCalculator_c holds them once worked out.
 */
#pragma once

// Grids, section marks, detail marks.

#include <memory>

#include "plana/classes/record_object.h"
#include "plana/classes/values.h"
#include "plana/records/grids.h"

class grclaGrid_c : public drRecordObject_c<grclaGrid_c, drGrid_s> {
public:
    grclaGrid_c() = default;
    drGrid_s GetAttributes() const { return Fields(); }
};

class grclaGridLine_c : public drRecordObject_c<grclaGridLine_c, drGridLine_s> {
public:
    grclaGridLine_c() = default;
    drGridLine_s GetAttributes() const { return Fields(); }
    // Index 0 is the start and 1 the end. StartOffset and EndOffset are the vectors in pulled,
    // measured on paper; the distances in offset and offset2 are read through GetLabelDistance
    // instead.
    DR_VALUE(StartExtension, extension[0])
    DR_VALUE(EndExtension, extension[1])
    DR_VALUE(StartOffset, pulled[0])
    DR_VALUE(EndOffset, pulled[1])
    double GetLabelDistance(int end) const;  // from the line's end, on paper
    bool GetEndPoints(Vector_c& start, Vector_c& end) const;
    std::string GetLabelText() const { return Fields().text; }
};

// A snapshot: the points are worked out once in CreateNewInstance, so a later change to the line
// needs a new instance.
class grgrGridLinePointsCalculator_c {  // in the coordinates of the line's view
public:
    static std::unique_ptr<grgrGridLinePointsCalculator_c> CreateNewInstance(const grclaGridLine_c&);
    Vector_c GetLineStart() const { return start; }
    Vector_c GetLineEnd() const { return end; }
    Vector_c GetStartHandlePoint() const { return startHandle; }
    Vector_c GetEndHandlePoint() const { return endHandle; }
    bool IsOnLine(const Vector_c&, double tolerance) const;  // or beyond its ends

private:
    Vector_c start, end, startHandle, endHandle;
};

class grclaDetailMark_c : public drRecordObject_c<grclaDetailMark_c, drDetailMark_s> {
public:
    grclaDetailMark_c() = default;
    // Changes the number alone and leaves centre and boundary as they are. A rectangle reaching 3
    // and 4 from its centre becomes a circle of radius 5 when 0 is set here.
    DR_VALUE(Shape, shape)  // 0 circle, 1 rectangle, 2 a circle that isn't drawn
    bool SetCircleBoundary(const Vector_c& centre, const Vector_c& point);
    bool SetBoxBoundary(const Vector_c& a, const Vector_c& b);
    Vector_c GetMinimum() const;
    Vector_c GetMaximum() const;
    Vector_c GetCentre() const { return Fields().centre; }
    DR_VALUE(ReferencePoint, label_point)
    DR_VALUE(Text, text)
    DR_VALUE(Colour, SymbolColor)
    DR_VALUE(LineType, LineType)
    drContentItem_c Tag(int i) { return drContentItem_c(&Fields().tags[i < 0 || i > 4 ? 0 : i]); }
    grclaViewLabel_c Label() { return grclaViewLabel_c(Fields().label); }
};

// Tag takes 0 to 4, as in the detail mark; any other index falls back to tag 0, so Tag(7) and
// Tag(-1) give the same item. The item is handed a pointer into this object's record.
class grclaSectionMark_c : public drRecordObject_c<grclaSectionMark_c, drSectionMark_s> {
public:
    grclaSectionMark_c() = default;
    DR_VALUE(SectionStart, start)
    DR_VALUE(SectionEnd, end)
    DR_VALUE(SectionMiddle, middle)
    DR_VALUE(StartExtension, extension[0])
    DR_VALUE(EndExtension, extension[1])
    DR_VALUE(LabelText, label_text)
    drContentItem_c Tag(int i) { return drContentItem_c(&Fields().tags[i < 0 || i > 4 ? 0 : i]); }
    grclaViewLabel_c Label() { return grclaViewLabel_c(Fields().label); }
};
