#pragma once

// Commands that make, change and read reinforcement.

#include "component_client/rebar_records.h"

class ucmdRebar_ci {
public:
    // The identifier field of the record after the call: the new object's, or as it was sent when the record is refused.
    static int CreateSingleRebar(component::ucmdSingleRebar_t&);
    static int CreateRebarGroup(component::ucmdRebarGroup_t&);
    static int CreateCurvedRebarGroup(component::ucmdRebarGroup_t&);
    static int CreateCircularRebarGroup(component::ucmdRebarGroup_t&);
    static int CreateRebarMesh(component::ucmdRebarMesh_t&);
    static int CreateStrandGroup(component::ucmdStrandGroup_t&);

    // A record without size or grade deletes the object.
    static int ModifySingleRebar(const component::ucmdSingleRebar_t&);
    static int ModifyRebarGroup(const component::ucmdRebarGroup_t&);
    static int ModifyCurvedRebarGroup(const component::ucmdRebarGroup_t&);
    static int ModifyCircularRebarGroup(const component::ucmdRebarGroup_t&);
    static int ModifyRebarMesh(const component::ucmdRebarMesh_t&);
    static int ModifyStrandGroup(const component::ucmdStrandGroup_t&);

    static int SelectSingleRebar(component::ucmdSingleRebar_t&);
    static int SelectRebarGroup(component::ucmdRebarGroup_t&);
    static int SelectCurvedRebarGroup(component::ucmdRebarGroup_t&);
    static int SelectCircularRebarGroup(component::ucmdRebarGroup_t&);
    static int SelectRebarMesh(component::ucmdRebarMesh_t&);
    static int SelectStrandGroup(component::ucmdStrandGroup_t&);
};

int ucmdGetRebarGeometry(int id, int index, component::ucmdRebarGeometry_t& out);  // bars count from 0
