/*
 * Lists parts under other rows, and leads from a part up to its assembly or cast unit.
 */
#pragma once

#include "reports/creators/object_creator.h"

class tplPartCreator_c : public tplObjectCreator_c {
public:
    tplPartCreator_c();
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e) override;
    int GetParentObjectId(const tplRecord_s& record, tplContent_e parent) override { return GetAssemblyOrCastUnitId(record, parent); }
};
