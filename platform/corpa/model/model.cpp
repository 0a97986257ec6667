/*
 * Hands out the one model of the process, starting its listeners and offering sketches on the
 * first call.
 */
#include "corpa/model/model.h"

#include "corpa/model/events.h"
#include "corpa/model/sketch_solver.h"
#include "corpa/objects/rules.h"

namespace model {

Model_i* Model_i::Get() {
    static Model_i model;
    objects::Install();
    static const bool listening = (startListening(), offerSketches(), true);
    return listening ? &model : nullptr;
}

}  // namespace model
