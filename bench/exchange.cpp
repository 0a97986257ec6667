// Exchange files of ten times the parts may cost twelve times as much: writing them at most three times a save of the model, reading them
// twice the creation of its parts (rows "save" and "create all" of tools/bench).

#include <benchmark/benchmark.h>

#include "exchange/exchange_run.h"

namespace {

// Times the export and import of a model in four exchange formats. Each row of the table below
// drives both benchmarks: writing exports a filled model to out.txt, while reading first exports
// one model with the same parameters and then imports that text into a second, new one. main
// registers both for 10,000 and 100,000 parts with a single iteration, so the part count that
// reading checks at its end is that of one import into a fresh model.
struct Format_s {
    const char* name;
    int exporting, importing;
    const char* file;
    Parameters_t parameters;
    const char* importType = "0";
};
const Format_s formats[] = {
    {"SDNF", 1000007, 1000008, "file", {{"type", "4"}, {"sdnf_version_number", "1"}}},
    {"DSTV-PSS", 1000004, 1000005, "filename", {{"type", "0"}, {"version", "4"}, {"element_reference", "1"}, {"import_other_elem", "1"}}},
    {"XML", 1000007, 1000008, "file", {{"type", "7"}}, "5"},
    {"STAAD", 1000004, 1000005, "filename", {{"type", "2"}}, "4"}};

void fill(int count) {
    for (int i = 0; i < count; ++i) {
        db_part_s beam = part(i % 2 ? "IPE400" : "HEA300");
        // Rows of 300 beams, 6000 apart, with the next row 1000 further on: i = 301 starts at x =
        // 6000, y = 1000. Lengths run from 3000 to 4999, so no beam reaches the next one in its
        // row.
        const double x = i % 300 * 6000.0, y = i / 300 * 1000.0;
        models().CreateBeam(beam, {x, y, 0}, {x + 3000 + i % 2000, y, 0});
    }
    models().CommitChanges();
}

void writing(benchmark::State& state, const Format_s& format) {
    System system;
    system.NewModel();
    fill(int(state.range(0)));
    selt_select_all_parts();
    Parameters_t parameters = format.parameters;
    // The formats name their output parameter differently, "file" or "filename", so the key comes
    // from the table.
    parameters.emplace_back(format.file, "out.txt");
    for (auto _ : state) run(format.exporting, parameters);
    if (!tool_exist_file(path("out.txt"))) state.SkipWithError("nothing written");
}

void reading(benchmark::State& state, const Format_s& format) {
    System system;
    system.NewModel("from");
    fill(int(state.range(0)));
    const std::string text = exportAll(format.exporting, format.file, format.parameters);
    system.NewModel("to");
    Parameters_t parameters = format.parameters;
    // Import counts its types differently from export: XML goes out as "7" and comes in as "5".
    // This relies on "type" being the first pair in each parameter list.
    parameters[0].second = format.importType;
    for (auto _ : state) import(format.importing, format.file, text, parameters);
    // Without this check an import that drops parts would show up as a fast one.
    if (productmodel::Structural().ObjectIds(DB_PART).size() != size_t(state.range(0))) state.SkipWithError("parts are missing");
}

}  // namespace

int main(int argc, char** argv) {
    for (const Format_s& format : formats)
        for (const auto& [what, run] : {std::pair("write ", &writing), {"read ", &reading}})
            benchmark::RegisterBenchmark((std::string(what) + format.name).c_str(), run, format)
                ->Arg(10'000)
                ->Arg(100'000)
                ->Iterations(1)
                ->Unit(benchmark::kMillisecond);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
