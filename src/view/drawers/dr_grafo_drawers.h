/*
 * Gives each drawer of 2-D views the object it works on through a shared base, so that one drawer
 * can be bound to object after object and drawn each time.
 */
#pragma once

// Drawers of 2-D views. They draw into the world that is being drawn (view/space/view_state.h).

#include "view/drawers/dr_drawer_factory.h"

class drGRAFODrawer_c : public drDrawer_c {
public:
    // Replaces the object of the last binding and returns the drawer itself, so that a factory can
    // bind and hand it out in one expression. The object is not owned.
    drDrawer_c* Bind(coCommonObject_c* next) {
        object = next;
        return this;
    }

protected:
    coCommonObject_c* object = nullptr;
};

class drGRAFOWeldingDrawer_ci : public drGRAFODrawer_c {
public:
    bool Draw() override;
};

class drGRAFOConstructionLineDrawer_ci : public drGRAFODrawer_c {
public:
    bool Draw() override;
};

class drGRAFOConstructionCircleDrawer_ci : public drGRAFODrawer_c {
public:
    bool Draw() override;
};

class drGRAFODistanceDrawer_ci : public drGRAFODrawer_c {
public:
    bool Draw() override;
};

class drGRAFOGridDrawer_ci : public drGRAFODrawer_c {
public:
    bool Draw() override;
};

class drGRAFOReferenceModelDrawer_ci : public drGRAFODrawer_c {
public:
    bool Draw() override;
};

class drGRAFOReferenceModelObjectDrawer_ci : public drGRAFODrawer_c {
public:
    bool Draw() override;
};
