/*
 * Hands out the drawers of 3-D views, with one ready-made drawer behind each Create method. A call
 * binds that drawer to the object and to the factory's current world and returns a pointer to it;
 * Draw then works on what was bound. Nothing is allocated, so the drawers belong to the factory
 * and die with it. The next call of the same method binds the same drawer anew, so an object has
 * to be drawn before another of its kind is asked for.
 */
#pragma once

#include "view/drawers3d/dr_gl_drawers.h"

class drGLDrawerFactory_ci : public drDrawerFactory_c {
public:
    explicit drGLDrawerFactory_ci(int world) : world(world) {}
    // A drawer copies the world when it is bound: one handed out earlier keeps its old world until
    // its Create method is called again. The result is the new world, not the one before.
    int SetWorld(int next) { return world = next; }  // for the drawers that are handed out from now on

    // Bind returns the drawer itself, so binding and handing out are one step. The object is only
    // pointed to and must live until Draw is done.
    drDrawer_c* CreateWeldingDrawer(coCommonObject_c* object) override { return welding.Bind(object, world); }
    drDrawer_c* CreateExternalObjectDrawer(coCommonObject_c* object) override { return externalObject.Bind(object, world); }
    drDrawer_c* CreateReferenceModelObjectDrawer(coCommonObject_c* object) override { return referenceModelObject.Bind(object, world); }
    drDrawer_c* CreateReferenceModelDrawer(coCommonObject_c* object) override { return referenceModel.Bind(object, world); }
    drDrawer_c* CreatePourObjectDrawer(coCommonObject_c* object) override { return pourObject.Bind(object, world); }
    drDrawer_c* CreatePourBreakDrawer(coCommonObject_c* object) override { return pourBreak.Bind(object, world); }
    drDrawer_c* CreateConstructionLineDrawer(coCommonObject_c* object) override { return constructionLine.Bind(object, world); }
    drDrawer_c* CreateConstructionCircleDrawer(coCommonObject_c* object) override { return constructionCircle.Bind(object, world); }
    drDrawer_c* CreateUserComponentDrawer(coCommonObject_c* object) override { return userComponent.Bind(object, world); }
    drDrawer_c* CreateReferenceObjectDrawer(coCommonObject_c* object) override { return referenceObject.Bind(object, world); }
    drDrawer_c* CreateSurfaceDrawer(coCommonObject_c* object) override { return surface.Bind(object, world); }
    drDrawer_c* CreateSketchDrawer(coCommonObject_c* object) override { return sketch.Bind(object, world); }
    drDrawer_c* CreateRebarStrandDrawer(coCommonObject_c* object) override { return rebarStrand.Bind(object, world); }
    drDrawer_c* CreateRebarSpliceDrawer(coCommonObject_c* object) override { return rebarSplice.Bind(object, world); }
    drDrawer_c* CreateRebarMeshDrawer(coCommonObject_c* object) override { return rebarMesh.Bind(object, world); }
    drDrawer_c* CreateRebarDrawer(coCommonObject_c* object) override { return rebar.Bind(object, world); }
    drDrawer_c* CreateRebarGroupDrawer(coCommonObject_c* object) override { return rebarGroup.Bind(object, world); }
    drDrawer_c* CreatePlaneDrawer(coCommonObject_c* object) override { return plane.Bind(object, world); }
    drDrawer_c* CreateLoadDrawer(coCommonObject_c* object) override { return load.Bind(object, world); }
    drDrawer_c* CreateCommonObjectDrawer(coCommonObject_c* object) override { return commonObject.Bind(object, world); }
    drDrawer_c* CreateChamferDrawer(coCommonObject_c* object) override { return chamfer.Bind(object, world); }
    drDrawer_c* CreateAnalysisPartDrawer(coCommonObject_c* object) override { return analysisPart.Bind(object, world); }
    drDrawer_c* CreateAnalysisNodeLinkDrawer(coCommonObject_c* object) override { return analysisNodeLink.Bind(object, world); }
    drDrawer_c* CreateAnalysisNodeDrawer(coCommonObject_c* object) override { return analysisNode.Bind(object, world); }
    drDrawer_c* CreateDistanceDrawer(coCommonObject_c* object) override { return distance.Bind(object, world); }
    drDrawer_c* CreateGridDrawer(coCommonObject_c* object) override { return grid.Bind(object, world); }

private:
    int world;
    drGLWeldingDrawer_ci welding;
    // Its Draw adds nothing and still reports success, so that an external object doesn't count as
    // a failure.
    drGLContainerDrawer_ci externalObject;
    drGLReferenceModelDrawer_ci referenceModel;
    drGLReferenceModelObjectDrawer_ci referenceModelObject;
    drGLPourObjectDrawer_ci pourObject;
    drGLPourBreakDrawer_ci pourBreak;
    drGLConstructionLineDrawer_ci constructionLine;
    drGLConstructionCircleDrawer_ci constructionCircle;
    // These leave the drawing to the object's own Draw. They are separate members of one class so
    // that, for example, a bound plane stays bound while a load is asked for.
    drGLSelfDrawer_ci userComponent, referenceObject, surface, sketch, plane, load, commonObject, chamfer, analysisPart, analysisNodeLink,
        analysisNode;
    drGLRebarStrandDrawer_ci rebarStrand;
    drGLRebarSpliceDrawer_ci rebarSplice;
    drGLRebarMeshDrawer_ci rebarMesh;
    // Both cast their object to coRebar_c, so a group takes the same path as a single bar, and
    // Draw fails for an object that is no coRebar_c.
    drGLRebarDrawer_ci rebar, rebarGroup;
    drGLDistanceDrawer_ci distance;
    drGLGridDrawer_ci grid;
};
