/*
 * Chooses the drawer for an object according to the type of view. For 2-D views it holds one set
 * of drawers and binds the fitting one to each object in turn; for 3-D views it hands out the GL
 * factory after setting its world. Both factories live as long as the program and are shared, so
 * callers don't own what they get, and a drawer serves its object until the same member is bound
 * to the next.
 */
#include "view/drawers/dr_drawer_factory.h"

#include "corpa/objects/co_object.h"
#include "fundora/log.h"
#include "view/drawers/dr_grafo_drawers.h"
#include "view/drawers3d/dr_gl_drawer_factory.h"

namespace {

class drGRAFOSelfDrawer_ci : public drGRAFODrawer_c {  // the model library knows what the object looks like
public:
    // Only the result 1 counts as drawn. Without a bound object the answer is false.
    bool Draw() override { return object && object->Draw() == 1; }
};

class drGRAFORebarDrawer_ci : public drGRAFODrawer_c {  // 2-D views show no reinforcement
public:
    // Reinforcement still gets a real drawer instead of null; it just reports that nothing was
    // drawn.
    bool Draw() override { return false; }
};

// Pour breaks and sketches get null here, so whoever asks for a drawer has to expect that.
class drGRAFODrawerFactory_ci : public drDrawerFactory_c {
public:
    drDrawer_c* CreateWeldingDrawer(coCommonObject_c* object) override { return welding.Bind(object); }
    drDrawer_c* CreateExternalObjectDrawer(coCommonObject_c* object) override { return externalObject.Bind(object); }
    drDrawer_c* CreateReferenceModelObjectDrawer(coCommonObject_c* object) override { return referenceModelObject.Bind(object); }
    drDrawer_c* CreateReferenceModelDrawer(coCommonObject_c* object) override { return referenceModel.Bind(object); }
    drDrawer_c* CreatePourObjectDrawer(coCommonObject_c* object) override { return pourObject.Bind(object); }
    drDrawer_c* CreatePourBreakDrawer(coCommonObject_c*) override { return nullptr; }
    drDrawer_c* CreateConstructionLineDrawer(coCommonObject_c* object) override { return constructionLine.Bind(object); }
    drDrawer_c* CreateConstructionCircleDrawer(coCommonObject_c* object) override { return constructionCircle.Bind(object); }
    drDrawer_c* CreateUserComponentDrawer(coCommonObject_c* object) override { return userComponent.Bind(object); }
    drDrawer_c* CreateReferenceObjectDrawer(coCommonObject_c* object) override { return referenceObject.Bind(object); }
    drDrawer_c* CreateSurfaceDrawer(coCommonObject_c* object) override { return surface.Bind(object); }
    drDrawer_c* CreateSketchDrawer(coCommonObject_c*) override { return nullptr; }
    drDrawer_c* CreateRebarStrandDrawer(coCommonObject_c* object) override { return rebarStrand.Bind(object); }
    drDrawer_c* CreateRebarSpliceDrawer(coCommonObject_c* object) override { return rebarSplice.Bind(object); }
    drDrawer_c* CreateRebarMeshDrawer(coCommonObject_c* object) override { return rebarMesh.Bind(object); }
    drDrawer_c* CreateRebarDrawer(coCommonObject_c* object) override { return rebar.Bind(object); }
    drDrawer_c* CreateRebarGroupDrawer(coCommonObject_c* object) override { return rebarGroup.Bind(object); }
    drDrawer_c* CreatePlaneDrawer(coCommonObject_c* object) override { return plane.Bind(object); }
    drDrawer_c* CreateLoadDrawer(coCommonObject_c* object) override { return load.Bind(object); }
    drDrawer_c* CreateCommonObjectDrawer(coCommonObject_c* object) override { return commonObject.Bind(object); }
    drDrawer_c* CreateChamferDrawer(coCommonObject_c* object) override { return chamfer.Bind(object); }
    drDrawer_c* CreateAnalysisPartDrawer(coCommonObject_c* object) override { return analysisPart.Bind(object); }
    drDrawer_c* CreateAnalysisNodeLinkDrawer(coCommonObject_c* object) override { return analysisNodeLink.Bind(object); }
    drDrawer_c* CreateAnalysisNodeDrawer(coCommonObject_c* object) override { return analysisNode.Bind(object); }
    drDrawer_c* CreateDistanceDrawer(coCommonObject_c* object) override { return distance.Bind(object); }
    drDrawer_c* CreateGridDrawer(coCommonObject_c* object) override { return grid.Bind(object); }

private:
    drGRAFOWeldingDrawer_ci welding;
    // Each kind has a member of its own, so binding a chamfer leaves the drawer of a plane with
    // its object.
    drGRAFOSelfDrawer_ci externalObject, pourObject, userComponent, referenceObject, surface, plane, load, commonObject, chamfer,
        analysisPart, analysisNodeLink, analysisNode;
    drGRAFOReferenceModelDrawer_ci referenceModel;
    drGRAFOReferenceModelObjectDrawer_ci referenceModelObject;
    drGRAFOConstructionLineDrawer_ci constructionLine;
    drGRAFOConstructionCircleDrawer_ci constructionCircle;
    drGRAFORebarDrawer_ci rebarStrand, rebarSplice, rebarMesh, rebar, rebarGroup;
    drGRAFODistanceDrawer_ci distance;
    drGRAFOGridDrawer_ci grid;
};

}  // namespace

drDrawerFactory_c* GetDrawerFactory(int viewType, int world) {
    static drGRAFODrawerFactory_ci flat;
    // Built at the first call, even if that is for a 2-D view, and with the world of that call.
    static drGLDrawerFactory_ci spatial(world);
    if (viewType == DR_VIEW_2D) return &flat;
    if (!qzAssert(viewType == DR_VIEW_3D, "\"Unknown view type\" && 0")) return nullptr;
    // Needed each time, since the constructor saw just the first world: built for world 1 and
    // asked for world 3, the factory would still draw into 1. A pointer handed out earlier is the
    // same factory and changes its world too.
    spatial.SetWorld(world);
    return &spatial;
}

// Clears the caller's pointer and destroys nothing, because the factories are static. A null
// argument is allowed, and the result is true in either case.
bool ReleaseDrawerFactory(drDrawerFactory_c** factory) {
    if (factory) *factory = nullptr;
    return true;
}
