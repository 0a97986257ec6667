#pragma once

// Solids by object. The model library describes its objects through one SolidSource_i; a solid is built at the first question and kept
// while nothing that it was made from changes. User-interface thread only.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "voluma/builder.h"
#include "voluma/queries.h"
#include "voluma/solid.h"

namespace solids {

// What a solid is made of ("mode word")
enum SolidMode_e : unsigned {
    ModeBody = 0x1,
    ModeFittings = 0x2,
    ModePlaneCuts = 0x4,
    ModeCutParts = 0x8,  // cut parts, weld cuts, added material
    ModeEdgeChamfers = 0x10,
    ModeUnwrapped = 0x20,  // a tube as the plate that it is made of
    ModeBoltHoles = 0x40,
    ModeClashBolts = 0x80,   // bolts with their clash allowances
    ModeUndeformed = 0x100,  // without warping, cambering, shortening, curving
    ModeAsMade = 0x200,      // without warping and cambering, with cuts and holes where they are made before the part gets these
    ModeCornerChamfers = 0x1000,
    ModeHoleBodies = 0x2000,   // the holes of a bolt group in place of its bolts
    ModeFatherCuts = 0x20000,  // cuts of the father also cut treatments and bars
    ModeRaw = 0x1,
    ModeUsual = 0x2105F,
};

unsigned GetSolidMode();
void SetSolidMode(unsigned);

class SolidMode {  // another mode word for the length of a scope
public:
    explicit SolidMode(unsigned mode) : before(GetSolidMode()) { SetSolidMode(mode); }
    ~SolidMode() { SetSolidMode(before); }
    SolidMode(const SolidMode&) = delete;
    SolidMode& operator=(const SolidMode&) = delete;

private:
    unsigned before;
};

class SolidSource_i {  // the model library
public:
    virtual ~SolidSource_i() = default;
    // The body of an object under a mode word; `madeFrom` takes the identifiers of the other objects that shape it. False: it has none.
    // Cut parts get their own solids by sol_create; a circle of cuts leaves the inner one out.
    virtual bool Describe(int object, unsigned mode, int accuracy, int shape, Body_s&, std::vector<int>& madeFrom) = 0;
    // Changes whenever the object does, or the list of things that shape it (a new cut, a bolt taken away); 0 for an unknown object.
    // Asked at each question for a solid, so it must cost next to nothing.
    virtual uint64_t Modification(int object) = 0;
    virtual int Database() { return 0; }  // number of the current store: identifiers mean something else in another one
};

struct CacheStatistics_s {
    size_t solids = 0, bytes = 0, limit = 0;
    uint64_t hits = 0, built = 0, dropped = 0;
};

struct SolidError_s {
    int object = 0;
    std::string text;
};
const std::vector<SolidError_s>& GetErrors();
void ClearErrors();

struct EdgeGeometry_s {
    Vector_c a, b, leftNormal, rightNormal;
    int type = EdgeSharp;
};

class Query_i {
public:
    Solid_t sol_create(int object, int accuracy = 0);  // under the current mode word and shape; null: unknown, without a body, or failed

    // Global coordinates
    std::vector<Vector_c> sol_face_polygon(const Face_s*);  // the outer loop
    EdgeGeometry_s sol_edge(const Edge_s*);

    void SetSolidSource(SolidSource_i*);  // not owned; null detaches and empties the cache
    void DropSolids();
    CacheStatistics_s Statistics();
    void SetCacheLimit(size_t bytes);  // 256 MB at the start
};

Query_i* GetQueryInterface();  // never null

// Other forms of one part: polybeams and folded plates laid flat, deformed parts straight. While a shape is selected, that part answers for
// it.
int MakeUnfolded(int part, bool neutralAxis = true);  // handle above 0; 0: the part can't be unfolded. neutralAxis: bends keep the length
                                                      // at half the thickness, else the inner one
int MakeUndeformed(int part);
// As ModeAsMade has it. While it is selected, all that lies beside the part goes with it. 0: the part is straight
int MakeAsMade(int part);
geoMatrix4x3_t WayBesideAsMade(int object);  // how it goes with the part; usually it stays
bool SelectShape(int handle);                // 0: as built
int GetSelectedShape();
void ReleaseShape(int handle);

class AsBuilt_c {  // no other shape for the length of a scope
public:
    AsBuilt_c() : before(GetSelectedShape()) { SelectShape(0); }
    ~AsBuilt_c() { SelectShape(before); }
    AsBuilt_c(const AsBuilt_c&) = delete;
    AsBuilt_c& operator=(const AsBuilt_c&) = delete;

private:
    int before;
};

// Faces made by fittings (kind 2) or by cuts (4)
bool ExpandCutFaces(int part, int kind, const std::function<void(const Face_s&)>& visitor);

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>);

}  // namespace solids
