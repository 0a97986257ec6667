#pragma once

// Texts, marks, symbols, weld marks.

#include "plana/classes/placeable.h"

template <class T, class R>
class drLabelled_c : public drRecordObject_c<T, R, grclaHasLeaderLineContainer_c> {
protected:
    using drRecordObject_c<T, R, grclaHasLeaderLineContainer_c>::drRecordObject_c;
    drLabelled_c() = default;
};

// Kinds: 0 between two points, 1 with leader, 2 and 3 along a line, 4, 5 · levels 16 32 64 · revisions 128 without, 256 with leader, 512
// along a line, 1024, 2048 and 4096 with a frame of their own · symbols 8192 to 8194 · notes 10001 without, 10002 with leader, 10003 along
// a line.
class grclaText_c : public drLabelled_c<grclaText_c, drText_s> {
public:
    grclaText_c() = default;
    bool Modify() override;
    std::string GetText() const { return Fields().text; }
    bool SetText(const std::string&);  // refused when longer than 8,191 bytes
    drText_s GetAttributes() const { return Fields(); }
    DR_VALUE(Kind, kind)
    DR_VALUE(ModelObject, model)
    DR_VALUE(AssociatedObject, associated)
    bool SetLevel(double level, double second);
    bool IsNote() const { return Fields().category == 4; }
    bool IsLevelMark() const { return Fields().category == 1; }
    drFont_c GetFont() const { return drFont_c(Fields().font); }
    bool SetFont(const drFont_c&, int follow = 1);
    DR_VALUE(Frame, frame_type)
    DR_VALUE(Arrow, arrow)
    DR_VALUE(Angle, angle)

protected:
    explicit grclaText_c(int category) { Fields().category = category; }
    Place_s Places() override;
};

class grclaRevisionMark_c : public grclaText_c {
public:
    grclaRevisionMark_c() : grclaText_c(2) {}
    bool Accept(grclaObjectVisitor_c& v) override { return v.Visit(this); }
    DR_VALUE(Revision, revision)
};

class grclaTextMark_c : public grclaText_c {  // a note that shows a mark of its object
public:
    grclaTextMark_c() : grclaText_c(4) {}
    bool Accept(grclaObjectVisitor_c& v) override { return v.Visit(this); }
};

class grclaNoteGroup_c : public grclaText_c {
public:
    grclaNoteGroup_c() : grclaText_c(4) {}
    bool Accept(grclaObjectVisitor_c& v) override { return v.Visit(this); }
};

class grclaSymbol_c : public grclaText_c {
public:
    grclaSymbol_c();
    bool Accept(grclaObjectVisitor_c& v) override { return v.Visit(this); }
    DR_VALUE(File, text)
    DR_VALUE(Number, symbol)
    DR_VALUE(Size, height)
    DR_VALUE(Colour, text_colour)
};

class grclaMark_c : public drLabelled_c<grclaMark_c, drMark_s> {
public:
    grclaMark_c() = default;
    bool Modify() override;
    drMark_s GetAttributes() const { return Fields(); }
    std::string GetContent() const;
    bool SetContent(const std::string&, int follow = 1);
    bool PrepareDelete();  // it will not be made again by the next update

protected:
    Place_s Places() override;
};

class grclaWeldMark_c : public drLabelled_c<grclaWeldMark_c, drWeldMark_s> {
public:
    grclaWeldMark_c() = default;
    drWeldMark_s GetAttributes() const { return Fields(); }
    int GetWeldId() const { return Fields().weld; }
    bool SetWeldId(int id) {
        Fields().weld = id;
        return true;
    }

protected:
    Place_s Places() override;
};
