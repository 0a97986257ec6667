#pragma once

// A drawer draws one model object into one view. Each type of view has a factory that hands out the drawer for each kind of object.

class coCommonObject_c;

enum drViewType_e { DR_VIEW_2D = 0, DR_VIEW_3D = 1 };

class drDrawer_c {
public:
    virtual bool Draw() = 0;  // true: drawn, or there is nothing to draw
    virtual ~drDrawer_c() = default;
};

// The drawers belong to the factory, which has one of each kind: it is good until the next of that kind is asked for, so a drawer never
// asks for one of its own kind. Null: the type of view does not show the kind. The object is borrowed, and may be null.
class drDrawerFactory_c {
public:
    virtual drDrawer_c* CreateWeldingDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateExternalObjectDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateReferenceModelObjectDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateReferenceModelDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreatePourObjectDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreatePourBreakDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateConstructionLineDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateConstructionCircleDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateUserComponentDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateReferenceObjectDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateSurfaceDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateSketchDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateRebarStrandDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateRebarSpliceDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateRebarMeshDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateRebarDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateRebarGroupDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreatePlaneDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateLoadDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateCommonObjectDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateChamferDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateAnalysisPartDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateAnalysisNodeLinkDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateAnalysisNodeDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateReservedDrawer(coCommonObject_c*) { return nullptr; }
    virtual drDrawer_c* CreateDistanceDrawer(coCommonObject_c*) = 0;
    virtual drDrawer_c* CreateGridDrawer(coCommonObject_c*) = 0;
    virtual ~drDrawerFactory_c() = default;
};

// One for each type of view, for the life of the process; that of 3-D views draws into the world that was named last. Null for other types.
drDrawerFactory_c* GetDrawerFactory(int viewType, int world);
bool ReleaseDrawerFactory(drDrawerFactory_c** factory);  // only forgets it. True
