#pragma once

#include "corpa/records/object.h"

struct db_pour_break_s : ObjectOf<db_pour_break_s, DB_POUR_BREAK> {  // a surface that divides cast-in-place concrete
    std::vector<Vector_c> vertices;
    std::vector<std::vector<std::vector<int>>> faces;  // loops of vertex numbers, outer one first
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_pour_s : ObjectOf<db_pour_s, DB_POUR_OBJECT> {
    Ids_t parts;  // → parts whose concrete it holds
    int pourPhase = 0;
    std::string number, kind, material;
    Ids_t breaks;            // → pour breaks that bound it
    std::vector<int> sides;  // on which side of each: 1 where its normal points, -1 behind it. 0: the joint is no larger than its face,
    Vector_c within;         // and the pour is what hangs together with this place
    void Visit(model::store::FieldVisitor_i&) override;
};
