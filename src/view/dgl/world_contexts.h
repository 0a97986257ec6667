#pragma once

// Display contexts: what a drawer of 3-D views has to know of the view that it draws into. Changing one changes this drawing alone.

#include <memory>

#include "geometry/plain.h"

enum dglForm_e : unsigned {  // how a view shows objects: bits of its flags_c
    DGL_FAST_PARTS = 0x1,
    DGL_EXACT_PARTS = 0x2,
    DGL_EXACT_BOLTS = 0x8,
    DGL_EXACT_HOLES = 0x20,
    DGL_EXACT_WELDS = 0x100,
    DGL_PARTS_AS_LINES = 0x200,
    DGL_PARTS_MARKED_BY_LINE = 0x8000000,  // for one drawing: the reference line beside what is shown already
    DGL_SHOWS_POURS = 0x10000000,
};

struct dglWorldContext_t {
    int isFilled = 0;  // 0: the view has no settings
    int world = 0;
    unsigned viewFlags = 0;              // kinds of objects that are shown, also inside components
    int visibility = 0, projection = 0;  // projection: not 0 in a rotated view
    unsigned display[6]{};               // shown, shown in components, representations, texts; then joint text and point type
    double scale = 0;                    // of symbols and texts
    int switches[2] = {1, 1};
    int isPlain = 0;  // 1 unless bit 0 of the representations is set
    int objectFlags = 0;
    unsigned labels = 0, firstLine = 0, secondLine = 0;  // not 0: parts have them
    int filteredOut = 0, hiddenByRepresentation = 0;     // counted by whoever draws the whole model
    int solidMode = 0;
    bool drawChamfers = false;

    unsigned Forms() const { return display[2]; }      // dglForm_e
    unsigned PointType() const { return display[5]; }  // not 0: symbols of points have their size in the model
};

// World 0 is the current one. full 0: parts in their simplest form. Every context is given back.
dglWorldContext_t* dglGetWorldContext(int world, int full);
int dglFreeWorldContext(dglWorldContext_t** context);  // null afterwards

struct dglContextDeleter_t {
    void operator()(dglWorldContext_t* context) const { dglFreeWorldContext(&context); }
};
using dglContext_t = std::unique_ptr<dglWorldContext_t, dglContextDeleter_t>;
inline dglContext_t dglOpenWorldContext(int world) { return dglContext_t(dglGetWorldContext(world, 1)); }  // gives itself back

// Between 1 and 0 all drawers of a view share one context, for work on many objects. The value before.
int dglSetStaticWorldContexts(int on);

int dglGetDefaultFontSize();
double dglGetWorkAreaExtension();                             // what may lie outside a work area and is still drawn
bool dglIsPointInWorkArea(int world, const Vector_c* point);  // global
bool dglIsLocalOriginInWorkArea(int world);
bool dglIsOriginInWorkArea(int world);
