// Foreign models: the first reading, and opening again from the cache (at most a fifth of it).

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "intakor/reference_file.h"
#include "os/environment.h"
#include "support/folders.h"

namespace {

// Writes a small IFC file in which the beams share nothing but the direction #1, along which they
// are extruded.
std::string beams(int count) {  // each with a profile, a placement and a property of its own
    std::string text =
        "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION((''),'2;1');\nFILE_NAME('','',(''),(''),'','','');\nFILE_SCHEMA(('IFC4'));\nENDSEC;"
        "\nDATA;\n"
        "#1=IFCDIRECTION((0.,0.,1.));\n";
    for (int i = 0; i < count; ++i) {
        // Ten numbers are set aside for each beam, of which it uses eight: beam 0 has #10 to #17,
        // beam 1 has #20 to #27. None collides with #1. The beams stand in rows of 100, so beam
        // 250 is at x = 50, y = 2.
        const auto id = [&](int k) { return "#" + std::to_string(10 + 10 * i + k); };
        text += id(0) + "=IFCBEAM('" + std::to_string(i) + "',$,'Beam',$,$," + id(1) + "," + id(4) + ",$,$);\n" + id(1) +
                "=IFCLOCALPLACEMENT($," + id(2) + ");\n" + id(2) + "=IFCAXIS2PLACEMENT3D(" + id(3) + ",$,$);\n" + id(3) +
                "=IFCCARTESIANPOINT((" + std::to_string(i % 100) + ".," + std::to_string(i / 100) + ".,0.));\n" + id(4) +
                "=IFCPRODUCTDEFINITIONSHAPE($,$,(" + id(5) + "));\n" + id(5) + "=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(" + id(6) +
                "));\n" + id(6) + "=IFCEXTRUDEDAREASOLID(" + id(7) + ",$,#1,3.);\n" + id(7) +
                "=IFCISHAPEPROFILEDEF(.AREA.,$,$,0.3,0.29,0.0085,0.014,0.027);\n";
    }
    return text + "ENDSEC;\nEND-ISO-10303-21;\n";
}

void read(benchmark::State& state, bool fromCache) {
    const TemporaryFolder folder;
    // Set before the first Open(), so that the cache starts empty and the user's own is left
    // alone.
    os::SetEnv("XDG_CACHE_HOME", folder / "cache");
    writeFile(folder / "beams.ifc", beams(static_cast<int>(state.range(0))));
    // An untimed opening to fill the cache that the loop then reads.
    if (fromCache) Intakor::ReferenceFile::Open(folder / "beams.ifc");
    Intakor::ImportOptions_s options;
    // Off for the first reading: otherwise its second pass could find what the first had stored.
    options.cache = fromCache;
    for (auto _ : state) benchmark::DoNotOptimize(Intakor::ReferenceFile::Open(folder / "beams.ifc", options));
}
void readFirst(benchmark::State& state) { read(state, false); }
void openCached(benchmark::State& state) { read(state, true); }

}  // namespace

BENCHMARK(readFirst)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(openCached)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
