#pragma once

// What all model objects have in common, and the small structs that several records share.
// Lengths in millimetres. "→ x" marks a reference field: the identifier of another record, 0 none.

#include <string>
#include <vector>

#include "corpa/records/types.h"
#include "corpa/store/guid.h"
#include "corpa/store/record.h"
#include "geometry/plain.h"

using Ids_t = std::vector<int>;  // database identifiers; below 11: no object

struct db_object_s : model::store::Record_s {  // as it stands: reads the common part of any object (type 0)
    // Filled when read, ignored when written
    int father = 0, modification = 0, selectType = 0;
    unsigned flags = 0;
    model::store::Guid_s guid;  // reads as a text, too

    // Stored
    int assembly = 0;  // → assembly
    int phase = 1, lot = 0;
    std::string
        label;  // given to the objects that a command creates next; of variables, distances and sketch items the text that users see

    std::shared_ptr<Record_s> Clone() const override { return std::make_shared<db_object_s>(*this); }
    void Visit(model::store::FieldVisitor_i&) override;
    const Record_s& Blank() const override;
    bool Assign(const Record_s& from) override;  // takes the common part of any object
    std::span<const int32_t> Types() const override { return {}; }
    size_t Size() const override { return sizeof *this; }
};

template <class T, int32_t Type, int32_t... More>
using ObjectOf = model::store::RecordOf<T, Type, db_object_s, More...>;

struct db_series_s {  // numbering series
    std::string prefix;
    int start = 1;
    void Visit(model::store::FieldVisitor_i&);
};

struct db_number_s {  // given by numbering; number 0: not numbered
    std::string prefix;
    int number = 0, family = 0, familyNumber = 0;
    void Visit(model::store::FieldVisitor_i&);
};

struct db_place_s {  // position of a profile around its axis, by the codes of the part dialogs
    int plane = 0, rotation = 0, depth = 0;
    double planeOffset = 0, rotationOffset = 0, depthOffset = 0;
    std::array<double, 3> d1{}, d2{};  // dx1 dy1 dz1, dx2 dy2 dz2
    void Visit(model::store::FieldVisitor_i&);
};

struct db_corner_s {
    Vector_c p;
    int chamfer = 0;  // 0 none 1 line 2 rounding 3 arc 4 arc point 5 square 6 square parallel 7 line and arc
    int edge = 0;
    double x = 0, y = 0, dz1 = 0, dz2 = 0;
    void Visit(model::store::FieldVisitor_i&);
};
