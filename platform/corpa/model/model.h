#pragma once

// The open model: model::Model_i::Get()->SaveModel(…).

#include "corpa/model/model_services.h"
#include "corpa/objects/model_objects.h"

namespace model {

class Model_i : public ModelObjects_i, public ModelServices_i {
public:
    static Model_i* Get();  // never null

private:
    Model_i() = default;
};

}  // namespace model
