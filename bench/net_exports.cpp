// What .NET code pays. Creating: at most twice the script command (bench/first_road.cpp). With ten times the parts enumerating takes at
// most twelve times as long, and the edges of a solid are paged without building it again. Reading 1,000 objects of a drawing that is
// closed takes at most three times as long as while it is open.

#include <benchmark/benchmark.h>

#include <memory>

#include "openapi/drawings/drawing_exports.h"
#include "openapi/drawings/graphic_exports.h"
#include "openapi/model/enumeration.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/solid_records.h"
#include "support/system.h"

// The exported functions are called with plain records passed by address, and answers are read
// from those same records. Creating, enumerating, asking for a solid and reading drawing lines are
// timed apart; createBeams serves the first three. A record is used again from call to call, so
// fields that a call may have changed are set anew where they matter. Except in creating, the
// objects are made before the timed loop. The two functions declared here must match their
// definitions.
VG_EXPORT int dotExportCommitChanges(const char* comment);
VG_EXPORT int dotExportGetSolid(dotSolidRecord_s*);

namespace {

int createBeams(int count) {
    dotContour_t points{};
    dotPart_t beam{};
    for (int i = 0; i < count; ++i) {
        points.nPoints = 2;
        // With i = 301 the beam starts at (6000, 1000) and is 4301 long; lengths run from 4000 to
        // 5999.
        points.points.Set(0, {i % 300 * 6000.0, i / 300 * 1000.0, 0});
        points.points.Set(1, {i % 300 * 6000.0 + 4000 + i % 2000, i / 300 * 1000.0, 0});
        beam.head.type = DOT_BEAM;
        dotWrite(beam.profile, "HEA300");
        dotWrite(beam.material, "S235JR");
        dotWrite(beam.name, "BEAM");
        dotExportCreatePart(&points, &beam);
    }
    // One commit covers the whole batch, and its time counts in the creating benchmark.
    dotExportCommitChanges(nullptr);
    return beam.head.object.id;
}

void create(benchmark::State& state) {
    System system;
    system.NewModel();
    for (auto _ : state) createBeams(int(state.range(0)));
}

void enumerate(benchmark::State& state, int kind) {
    System system;
    system.NewModel();
    createBeams(int(state.range(0)));
    auto page = std::make_unique<dotEnumerateObjectsRecord_s>();
    page->kind = kind;
    for (auto _ : state) {
        // Each timed pass must begin again at the first object; the last one has left the start at
        // the end of the model.
        page->start = 0;
        do {
            // The types are written again before each page, because the call gets the whole record
            // and may change it.
            std::fill_n(page->types, 2, 0);
            page->types[0] = DOT_BEAM;
            dotExportEnumerateObjects(page.get());
            // The next page starts after the objects just delivered: with pages of 100 the starts
            // would be 0, 100, 200, until no more are reported.
            page->start += page->count;
        } while (page->hasMore);
    }
}

void edges(benchmark::State& state) {
    System system;
    system.NewModel();
    auto solid = std::make_unique<dotSolidRecord_s>();
    solid->id = createBeams(1);
    solid->type = 2;
    solid->query = 8;
    for (auto _ : state) dotExportGetSolid(solid.get());
}

void readDrawing(benchmark::State& state, bool isOpen) {
    System system;
    system.NewModel();
    dotGrDrawingRecord drawing{};
    // Inserting comes first because the id it leaves in the record is needed to open the drawing
    // and to place the lines in it.
    drawing.query = DOT_GR_INSERT;
    drawing.drawingType = 1;
    dotGrExportDrawingHandler(&drawing);
    dotGrDrawingCommandRecord command{drawing.id, 0, DOT_GR_OPEN_FIRST, 0};
    dotGrExportDrawingHandlerHandler(&command);
    std::vector<dotGrLine_t> lines(1000);
    for (size_t i = 0; i < lines.size(); ++i) {
        lines[i].head.drawing.id = drawing.id;
        lines[i].head.view.id = dotGrSheet;
        lines[i].head.query = DOT_GR_INSERT;
        lines[i].start = {10, double(i), 0};
        lines[i].end = {90, double(i), 0};
        dotGrExportLineHandler(&lines[i]);
        // The record that inserted the line is turned into a question for that line, so the timed
        // loop can send it again unchanged.
        lines[i].head.query = DOT_GR_SELECT;
    }
    command = {2, 0, DOT_GR_CLOSE, 0};
    // The closed case closes the drawing before the timed loop, the open case after it; the
    // reading itself is the same code.
    if (!isOpen) dotGrExportDrawingHandlerHandler(&command);
    for (auto _ : state)
        for (dotGrLine_t& line : lines)
            if (!dotGrExportLineHandler(&line)) state.SkipWithError("a line is gone");
    if (isOpen) dotGrExportDrawingHandlerHandler(&command);
}

void sizes(benchmark::internal::Benchmark* run) { run->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond); }

}  // namespace

// A single iteration is set because each one adds its beams to the same model, and later ones
// would work in a larger model than the first.
BENCHMARK(create)->Apply(sizes)->Iterations(1);
BENCHMARK_CAPTURE(enumerate, all, ENUMERATE_ALL)->Apply(sizes);
BENCHMARK_CAPTURE(enumerate, beams, ENUMERATE_TYPES)->Apply(sizes);
BENCHMARK(edges)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(readDrawing, open, true)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(readDrawing, closed, false)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
