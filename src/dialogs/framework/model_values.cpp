/*
 * Collects reset functions in a list that is built on first use, so static initializers elsewhere
 * find it ready.
 */
#include "dialogs/framework/model_values.h"

#include <vector>

namespace {

std::vector<void (*)()>& listeners() {  // filled before main
    static std::vector<void (*)()> all;
    return all;
}

}  // namespace

bool diaForgetWithModel(void (*forget)()) {
    listeners().push_back(forget);
    return true;
}

void diaForgetValuesOfModel() {
    for (const auto forget : listeners()) forget();
}
