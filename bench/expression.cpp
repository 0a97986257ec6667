// A filter and a formula, evaluated for one object after the other, beside the same written in C++.

#include "expression/expression.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

// Compares expressions that are parsed once and then evaluated repeatedly with the same arithmetic
// in C++. The evaluator asks a Part_c for what it does not know itself: plain names go to Get,
// functions such as fContPro to Call. formulaInCpp fetches its values through the same Get, so the
// cost of looking up names by string is in both formula rows.
struct Part_c : expression::Names_i {
    std::optional<expression::Value_t> Get(const std::string& name) override {
        // An unknown name gives an empty optional, which is how the evaluator learns that the
        // object has no such value.
        return name == "width" ? width : name == "height" ? height : std::optional<expression::Value_t>();
    }
    std::optional<expression::Value_t> Call(const std::string& function, std::span<const expression::Value_t> arguments) override {
        if (function != "fContPro") return {};
        // Needs a second argument that holds a string, the property. Properties other than proNAME
        // are answered with the type, as a double like the numbers from Get.
        const std::string& property = std::get<std::string>(arguments[1]);
        if (property == "proNAME") return name;
        return static_cast<double>(type);
    }
    double width = 300, height = 12.5;
    int type = 2;
    std::string name = "COLUMN";
};

void filter(benchmark::State& state) {
    // The type 2 makes the first comparison true, so the branch with the two name patterns is the
    // one evaluated.
    const auto parsed = expression::Expression_c::Parse(
        R"( if ((fContPro("co_part","proOBJECT_TYPE")==2||fContPro("co_part","proOBJECT_TYPE")==73)) then ()"
        R"((match(fContPro("co_part","proNAME"),"BEAM")==1||match(fContPro("co_part","proNAME"),"COL*")==1)) else (1) endif )");
    Part_c part;
    for (auto _ : state) benchmark::DoNotOptimize(parsed->Evaluate(&part));
}

void formula(benchmark::State& state) {
    const auto parsed = expression::Expression_c::Parse("(width + 2 * height) * cos(PI / 6) - max(width, height) / 2");
    Part_c part;
    for (auto _ : state) benchmark::DoNotOptimize(parsed->Evaluate(&part));
}

void formulaInCpp(benchmark::State& state) {
    Part_c part;
    for (auto _ : state) {
        const double width = std::get<double>(*part.Get("width")), height = std::get<double>(*part.Get("height"));
        // With width 300 and height 12.5 this is 325 * 0.866 - 150, about 131.46.
        benchmark::DoNotOptimize((width + 2 * height) * std::cos(M_PI / 6) - std::max(width, height) / 2);
    }
}

}  // namespace

BENCHMARK(filter);
BENCHMARK(formula);
BENCHMARK(formulaInCpp);
BENCHMARK_MAIN();
