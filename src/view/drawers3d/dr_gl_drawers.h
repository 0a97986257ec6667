#pragma once

// Drawers of 3-D views: they put what an object looks like into the scene of a world.

#include "view/drawers/dr_drawer_factory.h"

class drGLDrawer_c : public drDrawer_c {
public:
    drDrawer_c* Bind(coCommonObject_c* next, int into) {
        object = next;
        world = into;
        return this;
    }

protected:
    coCommonObject_c* object = nullptr;
    int world = 0;
};

class drGLSelfDrawer_ci : public drGLDrawer_c {  // the model library knows what the object looks like
public:
    bool Draw() override;
};

class drGLContainerDrawer_ci : public drGLDrawer_c {  // external objects are seen through what they hold
public:
    bool Draw() override { return true; }
};

class drGLWeldingDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLReferenceModelDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLReferenceModelObjectDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLPourObjectDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLPourBreakDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLConstructionLineDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLConstructionCircleDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLRebarStrandDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLRebarSpliceDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLRebarMeshDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLRebarDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLDistanceDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

class drGLGridDrawer_ci : public drGLDrawer_c {
public:
    bool Draw() override;
};

bool dglDrawCircleCentre(int circle, int mode, int world);  // its symbol alone; modes: view/dgl/object_highlight.h
