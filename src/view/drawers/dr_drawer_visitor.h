#pragma once

// An object that accepts this visitor is drawn by the factory's drawer of its kind. Without a factory, or such a drawer: false.

#include "corpa/objects/co_visitor.h"
#include "view/drawers/dr_drawer_factory.h"

class drDrawerVisitor_c : public coVisitor_c {
public:
    virtual void SetFactory(drDrawerFactory_c*) = 0;  // borrowed
};

drDrawerVisitor_c* CreateDrawerVisitor();
bool DeleteDrawerVisitor(drDrawerVisitor_c** visitor);  // null afterwards. True
