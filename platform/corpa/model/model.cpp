#include "corpa/model/model.h"

#include "corpa/model/events.h"
#include "corpa/model/sketch_solver.h"

namespace model {

Model_i* Model_i::Get() {
    static Model_i model;
    static const bool listening = (startListening(), offerSketches(), true);
    return listening ? &model : nullptr;
}

}  // namespace model
