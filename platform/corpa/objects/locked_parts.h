#pragma once

// A locked part refuses changes. So do the objects that shape it: cuts, bolts with their holes, components. Each refusal is told as one
// of the part. What a component does while it runs is not asked about, only what has come of it.

#include <vector>

#include "corpa/records/object.h"
#include "voluma/solid.h"

namespace model::objects {

bool IsLocked(int id);

// Would a locked part get another shape by this change, or a locked assembly other parts? Null stands for an object that is not there yet,
// or no longer.
bool RefuseReshaping(const store::Record_s* before, const store::Record_s* after);
bool RefuseReshaping(int object);        // when it goes elsewhere
bool RefuseShape(int part, int by);      // when the part gets a copy of the object
bool IsShapedBy(int part, int object);   // locked or not
bool RefuseCutting(int part);            // a component that runs may cut what it joins
bool RefuseErasing(const Ids_t& going);  // together; also when one of them is locked itself

// Both ends of an object. False: there are no such points, or a locked part would get another shape.
bool PlaceEnds(int object, int start, int end, const Vector_c (&at)[2]);

class LockedParts_c {  // those that a component joins or has made, and their assemblies, as they are before it runs
public:
    explicit LockedParts_c(int component);
    bool RefuseReshaping() const;  // have parts another shape since, or assemblies other parts?

private:
    struct Part_s {
        int id;
        solids::Solid_t body;
    };
    struct Assembly_s {
        int id;
        Ids_t parts;
    };
    std::vector<Part_s> parts;
    std::vector<Assembly_s> assemblies;
};

}  // namespace model::objects
