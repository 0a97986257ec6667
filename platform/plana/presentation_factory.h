#pragma once

// The trees of drawing objects: one segment each (a view: its frame and label), with the object's identifier and type code.

#include <functional>
#include <memory>

#include "plana/presentation.h"

class drObject_c;

class grprGraphicalPresentationFactory_ci {
public:
    // As the object would be drawn now, with unsaved changes, also before it is inserted. Null: nothing to show.
    static std::unique_ptr<grprPrimitiveGroup_c> CreatePresentation(const drObject_c&);
    static std::unique_ptr<grprPrimitiveGroup_c> CreateHandles(const drObject_c&);  // a symbol at each; null: it has none

    using Builder_t = std::function<std::unique_ptr<grprPrimitiveGroup_c>(const drObject_c&)>;
    static void Register(int type, Builder_t);
};
