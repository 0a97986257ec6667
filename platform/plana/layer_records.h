/*
 * Rows of the model's store: a layer, and a rule that names its layer by identifier. Visit hands
 * the fields of each to a visitor.
 */
#pragma once

#include <string>

#include "corpa/store/record.h"

struct drLayer_s : model::store::RecordOf<drLayer_s, 225> {
    std::string name;  // unique without regard to case
    int colour = 0, lineType = 0;
    double thickness = 0;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct drLayerRule_s : model::store::RecordOf<drLayerRule_s, 226> {
    int layer = 0;  // → layer
    int parent = -6;
    int objectType = 0;
    std::string filter, name;
    void Visit(model::store::FieldVisitor_i&) override;
};
