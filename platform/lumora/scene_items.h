#pragma once

// Layers as picking and drawing see them. For the kit's own sources only.

#include <map>
#include <set>
#include <unordered_map>

#include "lumora/octree.h"

namespace lumora {

struct Look_s {
    DxColour_s a{204, 204, 204, 255}, b{0, 0, 0, 255};
    int mode = 1;          // line width in pixels
    uint8_t switches = 0;  // A to H from the lowest bit
    int texture = 0;
    bool isHighlighted = false;  // states from 100 on
};

// The look of each material by style and display state, and the states of objects.
class Looks_c {
public:
    int styleCount = 0, materialCount = 0, stateSetCount = 0;
    std::set<int> styles, materials;
    std::map<int, std::unordered_map<int, int>> stateSets;  // objects that are not normal

    Look_s& Make(int style, int material, int state);              // begins as what was seen before
    const Look_s* Find(int style, int material, int state) const;  // state 0 stands in for one that was never set
    Look_s See(int style, int material, int state) const;          // the same, or a plain one
    int StateOf(int stateSet, int object) const;

private:
    std::map<std::array<int, 3>, Look_s> looks;  // by material, style, state
};

struct Item_s {  // one thing that is drawn and picked
    std::shared_ptr<const Geometry_c> geometry;
    Placement_s place;
    Box_t box;
    int material = 0;
};

struct Pixels_s {  // what symbols need to know of the camera: size and directions of a pixel at a point
    std::function<bool(DxPoint_s at, DxPoint_s* right, DxPoint_s* up)> step;
};

struct LayerIndex_s {
    std::set<int> objects;
    Box_t box;
    bool isBoxOld = false;
};

struct Context_s;

class Layer_c : public IDxLayer {
public:
    Layer_c(Context_s& c, int h, int k) : context(c), handle(h), kind(k) {}
    virtual ~Layer_c() = default;
    int Kind() override { return kind; }

    virtual std::vector<int> Find(const Volume_s&) const = 0;  // objects whose box touches it
    virtual std::vector<int> All() const = 0;
    virtual Item_s Get(int object, const Pixels_s&) const = 0;  // without geometry when it is gone or empty
    virtual std::vector<int> IndexesOf(int object) const = 0;
    virtual std::vector<int> Indexes() const = 0;
    virtual Box_t IndexBox(int index) = 0;
    virtual Look_s LookOf(int object, int style, int stateSet) const = 0;
    virtual int FirstStyle() const { return 1; }

    void Changed(int object = 0);  // geometry: of one object, or something else that concerns all

    Context_s& context;
    const int handle, kind;
    uint64_t lookChanges = 0;  // counts whatever may change how objects look, or whether they are seen
    bool isUploaded = false;   // then the graphics processor learns which objects changed
    std::vector<int> changedObjects;
};

std::unique_ptr<Layer_c> MakeLayer(Context_s&, int handle, int kind);  // null for an unknown kind

}  // namespace lumora
