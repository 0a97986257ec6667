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

class ObjectEnumerator_c {  // all objects of a type (0 any) by ascending identifier; a snapshot, deleted ones are skipped
public:
    explicit ObjectEnumerator_c(int type = 0) : type(type) {}
    bool Begin();
    bool Next(coCommonObject_c*& object);  // a new handle that the caller deletes; false at the end
    void End() { ids.clear(); }

private:
    int type;
    Ids_t ids;
    size_t next = 0;
};

class ModelCoCreator_i {
public:
    coCommonObject_c* CreateTypeServer(const std::string& className);  // an empty handle, to ask what objects of the class have
    grdGrid_c* OpenGrid(int id);
    grdGrid_c* CreateGrid();
    coCommonObject_c* CreateAnalysisNode();
    coCommonObject_c* CreateAnalysisNodeLink();
    coConstructionCircle_c* CreateConstructionCircle();
    coConstructionLine_c* CreateConstructionLine();
    coDistance_c* OpenDistance(int id);
    coCommonObject_c* CreateByTypeId(int type);  // 1001: load groups; else the class of a type code
    coPlane_c* OpenPlane(int id);
    coRebarGroup_c* CreateRebarGroup(int kind);  // 1, 4, 5
    coRebarMesh_c* CreateRebarMesh(int kind);    // 0, 6, 7, 8
    coRebarSplice_c* CreateRebarSplice();
    coRebar_c* OpenRebar(int id);
    coRebar_c* CreateSingleRebar(int kind = 0);
    coCommonObject_c* CreateFromObject(int id);                    // of the right class, already selected
    coCommonObject_c* CreateByName(const std::string& className);  // any class name that GetClassName answers
    void DeleteObject(coCommonObject_c*);
    coPourObject_c* OpenPourObject(int id);
    coPourBreak_c* CreatePourBreak();

    std::shared_ptr<coWeld_c> CreateWeld();
    std::shared_ptr<coTask_c> CreateTask();

    // Another library's class for a type code, such as analysis parts.
    using Factory_t = coCommonObject_c* (*)();
    void RegisterClass(int type, Factory_t);
};

ModelCoCreator_i* GetCoCreatorInterface();  // never null

}  // namespace model
