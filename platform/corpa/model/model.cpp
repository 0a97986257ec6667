#include "corpa/model/model.h"

#include "corpa/model/events.h"

namespace model {

Model_i* Model_i::Get() {
    static Model_i model;
    static const bool listening = (startListening(), true);
    return listening ? &model : nullptr;
}

}  // namespace model
