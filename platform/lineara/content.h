#pragma once

// What the kit keeps. For its own sources only; callers use the headers that lineara.h lists.

#include <cstdint>
#include <limits>
#include <list>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "lineara/segment_index.h"
#include "lineara/shape.h"

struct pxlmapset_s;

namespace lineara {

struct Look_s {  // how a primitive is drawn, and what it answers when picked
    int colour = 1, width = 1, type = 0;
    int softType = 0;  // while type is 254
    double softScale = 1;
    int fillColour = 1, fillStyle = 1;
    double from = 0, upTo = std::numeric_limits<double>::max();  // visible range
    int pickId = 0;
    bool inverted = false;  // drawn in exclusive-or mode
    friend bool operator==(const Look_s&, const Look_s&) = default;
};

// Points of a record by kind:
enum class Kind_e : uint8_t {
    Lines,          // the corners
    Arc,            // start, end, (arc value, 0)
    Circle,         // centre, (radius, 0)
    Point,          //
    Fill,           // the corners
    ArcFill,        // the corners, then for each (arc value of the edge that ends there, 0)
    StrokeText,     // position, (angle, height), (horizontal scale, slant), (font, 0)
    SystemText,     // the same
    AttributeText,  // position, (angle, pixels), (font, 0)
    Symbol,         // position, (definition, mode), (width, height), (angle, slant)
    Bitmap,         // lower left corner, (width, height)
};

struct Record_s {
    Kind_e kind;
    uint32_t look;          // which of the looks
    uint32_t first, count;  // of the points
    int32_t text;           // which of the texts, -1 none
};

struct Graphics_s {  // primitives in the coordinates of a group, or of the world in an overlay
    std::vector<Look_s> looks;
    std::vector<Record_s> records;
    std::vector<Point_s> points;
    std::vector<std::string> texts;
    Box_s box;         // without line widths and without what is sized in pixels
    double reach = 0;  // how many pixels beyond the box it may be seen

    void Add(Kind_e, const Look_s&, std::span<const Point_s>, const char* text = nullptr);
    std::span<const Point_s> PointsOf(const Record_s& r) const { return {points.data() + r.first, r.count}; }
    const char* TextOf(const Record_s& r) const { return r.text < 0 ? "" : texts[r.text].c_str(); }
};

}  // namespace lineara

struct dxksegment_s {
    dxkgroup_s* group;
    int layer, segmentClass, pickId;
    uint64_t order;  // of creation
    size_t place;    // in the group's list
    bool visible = true, detectable = true;
    int highlight = 1;  // 1 none, 2 half-tone, else highlighted
    int highlightWidth = 3;
    lineara::Point_s offset;  // in units of the group
    lineara::Graphics_s graphics;

    lineara::Box_s Box() const { return graphics.box.Moved(offset.x, offset.y); }  // in units of the group
};

struct dxkgroup_s {
    dxkworld_s* world;
    lineara::Point_s origin, scale{1, 1};
    bool visible = true, pickable = true;
    std::vector<std::unique_ptr<dxksegment_s>> segments;
    lineara::SegmentIndex_c index;

    lineara::Point_s ToWorld(lineara::Point_s p) const { return {p.x * scale.x + origin.x, p.y * scale.y + origin.y}; }
    lineara::Point_s FromWorld(lineara::Point_s p) const { return {(p.x - origin.x) / scale.x, (p.y - origin.y) / scale.y}; }
    lineara::Box_s ToWorld(const lineara::Box_s&) const;
    lineara::Box_s FromWorld(const lineara::Box_s&) const;
};

struct dxkworld_s {
    std::string name;
    int background = 0;
    int segmentBufferSize = 500000;
    std::vector<std::unique_ptr<dxkgroup_s>> groups;  // the first one is nameless and stays
    dxkgroup_s* currentGroup = nullptr;
    std::list<lineara::Graphics_s> overlay;                                              // one primitive each
    std::unordered_multimap<size_t, std::list<lineara::Graphics_s>::iterator> inverted;  // the exclusive-or ones, by hash
    std::vector<dxkwindow_s*> windows;
    double reach = 2;            // the largest one of all graphics
    std::vector<int> penWidths;  // by colour: its windows show the lines as wide as in print; empty: as on the screen
};

struct dxkwindow_s {
    dxkworld_s* world;
    std::string workarea;
    int width = 1, height = 1;
    lineara::Box_s area{0, 0, 1, 1}, original{0, 0, 1, 1};
    std::vector<lineara::Box_s> dirty;
    pxlmapset_s* maps = nullptr;
    lineara::Point_s mapScale{1, 1};

    double UnitsPerPixel() const;  // the mean of both directions
    double VisibleRange() const;   // per cent of the original width
};

namespace lineara {

class Handles_c {  // what is alive
public:
    void insert(const void* handle) { numbers[handle] = ++given; }
    void erase(const void* handle) { numbers.erase(handle); }
    uint64_t NumberOf(const void* handle) const {
        const auto found = numbers.find(handle);
        return found == numbers.end() ? 0 : found->second;
    }

private:
    std::unordered_map<const void*, uint64_t> numbers;
    uint64_t given = 0;
};

struct Kit_s {
    std::vector<std::unique_ptr<dxkworld_s>> worlds;
    std::vector<std::unique_ptr<dxkwindow_s>> windows;
    std::vector<std::unique_ptr<pxlmapset_s>> mapSets;
    Handles_c handles;
    dxkworld_s* current = nullptr;
    dxksegment_s* open = nullptr;
    uint64_t created = 0;  // segments so far

    struct Colour_s {
        double red, green, blue;
    } colours[256];
    struct SoftLineType_s {
        std::string name;
        std::vector<double> pattern;
    };
    std::unordered_map<int, SoftLineType_s> softLineTypes;

    Kit_s();
};
Kit_s& Kit();

template <class Handle>
bool IsLive(const Handle* handle) {
    return handle && Kit().handles.NumberOf(handle);
}

// Notes a changed area in all windows of the world. Plain overlay graphics there vanish, unless the change is in the overlay itself.
void NoteArea(dxkworld_s*, const Box_s&, bool overlay = false);
void NoteSegment(const dxksegment_s*);
Box_s WorldBox(const dxksegment_s*);  // empty without graphics

// The dashes of a look in millimetres: positive line, negative gap, 0 dot. Empty: continuous.
std::vector<double> LinePattern(const Look_s&);

}  // namespace lineara
