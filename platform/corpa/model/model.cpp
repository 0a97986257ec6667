#include "corpa/model/model.h"

namespace model {

Model_i* Model_i::Get() {
    static Model_i model;
    return &model;
}

}  // namespace model
