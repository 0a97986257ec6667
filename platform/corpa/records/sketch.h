#pragma once

// Cross-section sketches and shapes of items.

#include "corpa/records/object.h"

struct db_sketch_s : ObjectOf<db_sketch_s, DB_SKETCH> {
    std::string name, description;
    int version = 2;                      // format of the sketch
    int order = 0;                        // highest step in use
    std::vector<std::string> dimensions;  // names of the variables that a user of the profile gives
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_sketch_item_s : ObjectOf<db_sketch_item_s, DB_SKETCH_ITEM, DB_SKETCH_LINE> {
    int sketch = 0;  // → sketch
    int kind = 1;  // 1 line 3 parallel 4 perpendicular 5 distance 6 7 horizontal, vertical distance 10 coincident 11 fixed 12 horizontal 13
                   // vertical 14 arc 15 circle 16 17 radial, angle dimension 18 19 position lines 20 chamfer
    int step = 0;
    Ids_t items;               // → items that a constraint or dimension is about
    std::vector<int> handles;  // which end or centre of each of them
    std::vector<Vector_c> points;
    double value = 0;
    std::string name, formula;
    bool visible = true;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_shape_s : ObjectOf<db_shape_s, DB_SHAPE> {  // geometry of items; a part's profile holds its identifier
    std::string name, text1, text2, longText;
    std::array<double, 6> box{};  // min x y z, max x y z
    int word = 0, solid = 0;
    std::vector<Vector_c> vertices;
    std::vector<std::vector<std::vector<int>>> faces;
    std::string shapeGuid;
    void Visit(model::store::FieldVisitor_i&) override;
};
