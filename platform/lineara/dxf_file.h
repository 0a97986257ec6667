#pragma once

// A DXF file of release AC1024 in the making: definitions by name, and the entities of each space and block. For the kit's own sources
// only.

#include <array>
#include <map>
#include <string>
#include <vector>

#include "lineara/shape.h"

namespace lineara {

class DxfText_c {  // pairs of code and value
public:
    DxfText_c& operator()(int code, const std::string& value);
    DxfText_c& operator()(int code, const char* value) { return (*this)(code, std::string(value)); }
    DxfText_c& operator()(int code, int value);
    DxfText_c& operator()(int code, double value);
    DxfText_c& operator()(int code, Point_s p) { return (*this)(code, p.x)(code + 10, p.y)(code + 20, 0.0); }
    std::string text;
};

struct DxfStroke_s {  // what all entities have
    std::string layer = "0", lineType = "Continuous";
    int colour = 256;  // 256 by layer, 0 by block
    int weight = -1;   // hundredths of a millimetre; -1 by layer, -2 by block, -3 default
    friend bool operator==(const DxfStroke_s&, const DxfStroke_s&) = default;
};

struct DxfCorner_s {
    Point_s at;
    double bulge = 0;  // of the way to the next corner
};

class DxfFile_c {
public:
    DxfFile_c();

    // Definitions. Names are cleaned of what CAD files forbid, the same way wherever they occur; letters' case does not tell them apart.
    void DefineLayer(const std::string& name, int colour, const std::string& lineType);
    void DefineLineType(const std::string& name, const std::string& description, double length, std::vector<double> elements);
    void DefineStyle(const std::string& name, const std::string& fontFile);
    void DefineImage(const std::string& name, const std::string& file, int width, int height);
    bool HasImage(const std::string& name) const;

    bool AddLayout(const std::string& name, double width, double height);
    bool Activate(const std::string& layout);                                                                     // "": the model
    void AddViewport(Point_s centre, double width, double height, Point_s seen, double seenHeight, double turn);  // of what it shows

    // Entities go to the active space, or to the open block. Those of spaces are turned about a point.
    void Turn(double by, Point_s about) { turn = {by, about}; }
    std::string Block(int key) const;  // its name, "" when there is none
    std::string BeginBlock(int key);
    void EndBlock() { block = nullptr; }
    void Polyline(const DxfStroke_s&, const std::vector<DxfCorner_s>&, bool closed);  // two corners without a bulge: a line
    void Circle(const DxfStroke_s&, Point_s centre, double radius);
    void Point(const DxfStroke_s&, Point_s);
    void Solid(const DxfStroke_s&, const std::array<Point_s, 4>& corners);  // in their order around it
    void Hatch(const DxfStroke_s&, const std::vector<std::vector<Point_s>>& loops);
    void Wipeout(const DxfStroke_s&, std::vector<Point_s> outline);  // hides what was written before
    void Text(const DxfStroke_s&, Point_s, double height, double angle, double stretch, double slant, const std::string& style,
              const std::string& text);
    void Insert(const DxfStroke_s&, const std::string& block, Point_s, double scaleX, double scaleY, double angle);
    void Image(const DxfStroke_s&, const std::string& name, Point_s corner, double width, double height);

    bool Write(const std::string& path);

    double lineTypeScale = 1;
    int units = 4, metric = 1;
    std::string codePage = "ANSI_1252";

private:
    struct Space_s {  // model, layout or block
        std::string name, layout;
        int record = 0, blockBegin = 0, blockEnd = 0, layoutObject = 0, viewport = 0;  // handles
        double width = 0, height = 0;
        int viewports = 1;
        DxfText_c entities;
    };
    struct Definition_s {
        std::string name, text, other;
        int handle = 0, number = 0;
        double length = 0;
        std::vector<double> elements;
    };
    using Definitions_t = std::map<std::string, Definition_s>;

    Definition_s& define(Definitions_t&, const std::string& name);
    int nameOf(Definitions_t&, const std::string& name);
    DxfText_c& begin(const char* kind, const DxfStroke_s&, const char* subclass);
    Space_s& space() { return block ? *block : *active; }
    int newHandle() { return nextHandle++; }
    Space_s newSpace(const std::string& name, const std::string& layout);
    double turnNow() const { return block ? 0 : turn.by; }
    Point_s turned(Point_s) const;

    void header(DxfText_c&);
    void tables(DxfText_c&);
    void blocksOf(DxfText_c&);
    void objects(DxfText_c&);

    int nextHandle = 0x30;
    Definitions_t layers, lineTypes, styles, images;
    std::map<std::string, Space_s> spaces;  // "" is the model; others by the name of the layout
    std::vector<std::string> layouts;       // in their order
    std::map<int, Space_s> blocks;
    Space_s *active, *block = nullptr;
    struct Turn_s {
        double by = 0;
        Point_s about;
    } turn;
    Box_s extents;
    int wipeoutFrames = 0;  // handle of what keeps them from being drawn; 0: there are no wipeouts
};

std::string CleanDxfName(const std::string&);

}  // namespace lineara
