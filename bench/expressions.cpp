// What a formula costs once it is parsed.

#include <benchmark/benchmark.h>

#include "base/expressions/equation.h"

namespace {

// Times Evaluate on an equation that is parsed once, before the loop. The equation gets its width
// from this callback, which returns true for an unknown name too and reports that case through the
// code. As 300 exceeds 200, the first branch runs: 2 * 260 / 0.866, about 600.4.
bool variable(toolTypedValue_c* result, const DString_c& name, intptr_t, int* code, DString_c*) {
    if (name == "width") {
        *result = 300.0;
        return true;
    }
    *code = EQ_ERROR_UNKNOWN_VARIABLE;
    return true;
}

void formula(benchmark::State& state) {
    eqFunctionStore_ci functions;
    eqConstantStore_ci constants;
    // Declared before the equation, together with both stores, so that they are destroyed after
    // it.
    eqEquationInfo_ci info(nullptr, variable, &functions, &constants);
    const auto equation = eqParse("if width > 200 then 2 * (width - 40) / cos(PI / 6) else width endif", &info);
    toolTypedValue_c result;
    for (auto _ : state) equation->Evaluate(&result);
}
BENCHMARK(formula);

}  // namespace

BENCHMARK_MAIN();
