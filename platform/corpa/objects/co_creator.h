#pragma once

// Gives component objects by class, by type, by name, or for a stored object. Every handle belongs to the caller; null means none.

#include <memory>
#include <string>
#include <vector>

#include "corpa/objects/co_bolt.h"
#include "corpa/objects/co_component.h"
#include "corpa/objects/co_object.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/co_part.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/co_reference.h"
#include "corpa/objects/co_weld.h"

namespace model {

class ModelCoCreator_i {
public:
    coCommonObject_c* CreateTypeServer(const std::string& className);  // an empty handle, to ask what objects of the class have
    grdGrid_c* OpenGrid(int id);
    grdGrid_c* CreateGrid();
    coDistance_c* OpenDistance(int id);
    coPlane_c* OpenPlane(int id);
    coRebarGroup_c* CreateRebarGroup(int kind);  // 1, 4, 5
    coRebar_c* OpenRebar(int id);
    coCommonObject_c* CreateFromObject(int id);                    // of the right class, already selected
    coCommonObject_c* CreateByName(const std::string& className);  // any class name that GetClassName answers
    coPourObject_c* OpenPourObject(int id);

    std::shared_ptr<coWeld_c> CreateWeld();

    // Another library's class for a type code, such as analysis parts.
    using Factory_t = coCommonObject_c* (*)();
    void RegisterClass(int type, Factory_t);
};

ModelCoCreator_i* GetCoCreatorInterface();  // never null

}  // namespace model
