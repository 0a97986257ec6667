#pragma once

// Layers as picking and drawing see them. For the kit's own sources only.

#include <map>
#include <set>

#include "lumora/camera.h"
#include "lumora/octree.h"
#include "tables/numbered.h"

namespace lumora {

struct Look_s {
    DxColour_s a{204, 204, 204, 255}, b{0, 0, 0, 255};
    int mode = 1;          // line width in pixels
    uint8_t switches = 0;  // A to H from the lowest bit
    int texture = 0;
    bool isHighlighted = false;  // states from 100 on
    friend bool operator==(const Look_s&, const Look_s&) = default;
};

// The look of each material by style and display state, and the states of objects.
class Looks_c {
public:
    int styleCount = 0, materialCount = 0, stateSetCount = 0;
    std::set<int> styles, materials;
    std::set<int> usedMaterials;                       // that some object was given: a change of the others is not seen
    std::map<int, tables::Numbered_c<int>> stateSets;  // objects that are not normal

    Look_s& Make(int style, int material, int state);              // begins as what was seen before
    const Look_s* Find(int style, int material, int state) const;  // state 0 stands in for one that was never set
    Look_s See(int style, int material, int state) const;          // the same, or a plain one
    int StateOf(int stateSet, int object) const;

private:
    std::map<std::array<int, 3>, Look_s> looks;  // by material, style, state
};

struct Item_s {  // one thing that is drawn and picked
    Geometry_s geometry;
    Placement_s place;
    Box_t box;
    int material = 0;
};

using Pixels_s = std::optional<Projector_c>;  // symbols are as large as the camera makes them; without one they have no geometry

// The objects of a layer index, and the box around them. It is kept for groups of them, so that one change measures only its group.
class Members_c {
public:
    void Add(int object);
    void Remove(int object);
    void Moved(int object);
    std::vector<int> All() const;
    Box_t Box(const std::function<Box_t(int object)>& boxOf);

private:
    struct Group_s {
        std::vector<int> objects;
        std::optional<Box_t> box;
    };
    static int groupOf(int object) { return object / 256; }
    std::map<int, Group_s> groups;
    std::optional<Box_t> box;
};

struct Context_s;

class Layer_c : public IDxLayer {
public:
    Layer_c(Context_s& c, int h, int k) : context(c), handle(h), kind(k) {}
    virtual ~Layer_c() = default;
    int Kind() override { return kind; }

    virtual std::vector<int> Find(const Volume_s&, const Pixels_s&) const = 0;  // objects that may touch it
    virtual std::vector<int> All() const = 0;
    virtual Item_s Get(int object, const Pixels_s&) const = 0;  // without geometry when it is gone or empty
    virtual DxSpan<const int> IndexesOf(int object) const = 0;
    virtual std::vector<int> Indexes() const = 0;
    virtual Box_t IndexBox(int index) = 0;
    virtual Look_s LookOf(int object, int style, int stateSet) const = 0;
    virtual int FirstStyle() const { return 1; }

    void Changed();                                 // all of it may look different
    void Changed(const Box_t&, double pixels = 0);  // what lies in the box, or so far around it in the picture

    Context_s& context;
    const int handle, kind;
    const int ownIndex = -handle;  // holds all of a layer that makes no indexes
};

std::unique_ptr<Layer_c> MakeLayer(Context_s&, int handle, int kind);  // null for an unknown kind

}  // namespace lumora
