#pragma once

#include "corpa/records/object.h"

struct db_reference_s : ObjectOf<db_reference_s, DB_FOREIGN_OBJECT> {  // reference model, object or group inside one
    int kind = 2;                                                      // 2 model 3 object inside 4 group
    int model = 0;                                                     // → reference model that holds the object
    int parent = 0;                                                    // → group
    std::string file;                                                  // as typed; "" none
    std::string externalGuid;                                          // of the object inside
    Vector_c p;
    double scale = 1, rotation = 0;
    int display = 1;  // 1 shown 3 hidden
    std::array<std::string, 3> texts;
    std::string layer, revision;
    void Visit(model::store::FieldVisitor_i&) override;
};
