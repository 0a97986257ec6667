#pragma once

// Drawings shown inside the 3-D views, as their preview does: let the primitives accept the draw visitor, and later the unplot visitor.
// Segments are known by their address, so they must stay where they are in between.

#include <memory>

#include "plana/presentation.h"

class lumoraPresentationWorld_c {
public:
    static lumoraPresentationWorld_c& Get();

    lumoraPresentationWorld_c(int objectId, int objectType);  // of all that it draws
    ~lumoraPresentationWorld_c();                             // everything must have been unplotted

    grprConstPrimitiveVisitor_c& GetDrawVisitor();
    grprConstPrimitiveVisitor_c& GetUnplotVisitor();

private:
    struct Inside_s;
    std::unique_ptr<Inside_s> inside;
};
