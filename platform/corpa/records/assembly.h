#pragma once

#include "corpa/records/object.h"

struct db_assembly_s : ObjectOf<db_assembly_s, DB_ASSEMBLY> {  // its members are the objects with assembly == id
    int kind = 0;                                              // 0 precast 1 in situ 2 steel
    int mainObject = 0;                                        // → part
    int parent = 0;                                            // → assembly above
    std::string name;
    db_series_s series;
    db_number_s number;
    void Visit(model::store::FieldVisitor_i&) override;
};
