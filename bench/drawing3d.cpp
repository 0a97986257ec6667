// What it costs to draw the model into 3-D views, in processor time and without the picture.
//
//     bench_drawing3d [PARTS…]
//
// The exit code is 1 when a target is missed; they are checked with the usual sizes, 1,000, 10,000 and 100,000.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <functional>
#include <vector>

#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "corpa/records/part.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/libio/draw_views.h"
#include "voluma/query_interface.h"

namespace {

// Processor time of the process in seconds; time spent waiting does not count.
double seconds(const std::function<void()>& work) {
    const std::clock_t start = std::clock();
    work();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

// All in seconds; main() prints them as milliseconds. The change is the median for one part, the
// others are totals for the model.
struct Costs_s {
    double solids, firstView, secondView, change;
};

// Takes the four costs from one model in a fixed order, as each leaves something behind for the
// next. count must be at least 1, since the changes below divide by it.
Costs_s measure(int count) {
    System system;
    system.NewModel();
    Ids_t parts;
    for (int i = 0; i < count; ++i) {
        db_part_s part;
        part.profile = i % 2 ? "HEA240" : "IPE400";
        part.group = std::to_string(i % 14);
        const Vector_c start{i % 100 * 8000., i / 100 % 100 * 500., i / 10000 * 3500.};
        parts.push_back(models().CreateBeam(part, start, start + Vector_c{3000. + i % 2000, 0, 0}));
    }
    models().CommitChanges();

    Costs_s costs;
    solids::Query_i& query = *solids::GetQueryInterface();
    // Solids that exist already would make the loop look cheap, so they are dropped before the
    // clock starts.
    query.DropSolids();
    costs.solids = seconds([&] {
        // The mode is an object that lives as long as the loop, so it has to be made before the
        // first solid.
        const solids::SolidMode fast(solids::ModeFittings);
        for (const int part : parts) query.sol_create(part);
    });
    // Dropped again, so that the first view pays for its own solids. Nothing is dropped before the
    // second view, which shows what a view costs when the first has done that work.
    query.DropSolids();
    costs.firstView = seconds([] { openShadedView(); });
    costs.secondView = seconds([] { openShadedView(); });

    std::vector<double> changes;
    // An odd number of runs, so that element 50 of the sorted times is the true median and a few
    // slow ones do not count. The step of 7 spreads the changes: among 1,000 parts it takes 0, 7,
    // 14 up to 700, none twice. Both views are open meanwhile.
    for (int i = 0; i < 101; ++i)
        changes.push_back(seconds([&] {
            models().MoveObjects({parts[i * 7 % count]}, {0, 0, 1});
            models().CommitChanges();
        }));
    std::ranges::sort(changes);
    costs.change = changes[changes.size() / 2];
    return costs;
}

// What a refresh costs when all pieces of a reference model are objects of the model, over what it costs before.
double costOfPieces(int count) {
    System system;
    system.NewModel();
    // The shape, entities 1 to 5, is written once and shared by all columns.
    std::string file =
        "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION((''),'2;1');\nFILE_NAME('','',(''),(''),'','','');\nFILE_SCHEMA(('IFC4'));"
        "\nENDSEC;\nDATA;\n#1=IFCDIRECTION((0.,0.,1.));\n#2=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,0.2,0.3);\n"
        "#3=IFCEXTRUDEDAREASOLID(#2,$,#1,3.);\n#4=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#3));\n"
        "#5=IFCPRODUCTDEFINITIONSHAPE($,$,(#4));\n";
    for (int i = 0; i < count; ++i) {
        // Each column takes four ids from its own ten, beginning at 10 to stay clear of the shape.
        // The third has column 30, placement 31, axes 32 and point 33. The zeros fill the GlobalId
        // to the 22 characters that IFC asks for and keep it unique.
        const int id = 10 + 10 * i;
        file += tools::FormatText("#%d=IFCCOLUMN('%022d',$,'Column',$,$,#%d,#5,$,$);\n#%d=IFCLOCALPLACEMENT($,#%d);\n", id, i, id + 1,
                                  id + 1, id + 2);
        file += tools::FormatText("#%d=IFCAXIS2PLACEMENT3D(#%d,$,$);\n#%d=IFCCARTESIANPOINT((%d.,%d.,0.));\n", id + 2, id + 3, id + 3,
                                  i % 100, i / 100);
    }
    writeFile(system / "columns.ifc", file + "ENDSEC;\nEND-ISO-10303-21;\n");
    rmReferenceObjectAggregate_c columns;
    columns.SetFileName(system / "columns.ifc");
    columns.Insert();
    models().CommitChanges();
    openShadedView();
    const auto refresh = [] { io_refresh_all_views(0); };
    // The first refresh is not timed, so that the figure below it is that of a view already drawn.
    refresh();
    const double whole = seconds(refresh);
    model::SubdivideReference(columns.GetId());
    models().CommitChanges();
    return seconds(refresh) / whole;
}

// A value equal to the limit still holds. The line is printed either way.
bool holds(const char* what, double value, double limit) {
    std::printf("%-56s%8.2f  at most %.2f%s\n", what, value, limit, value <= limit ? "" : "  MISSED");
    return value <= limit;
}

}  // namespace

int main(int argc, char** argv) {
    std::vector<int> sizes;
    // Text that is no number reads as 0 and becomes 1, so measure() never gets an empty model.
    for (int i = 1; i < argc; ++i) sizes.push_back(std::max(std::atoi(argv[i]), 1));
    if (sizes.empty()) sizes = {1'000, 10'000, 100'000};

    std::vector<Costs_s> costs;
    std::printf("%10s%14s%14s%14s%14s\n", "parts", "solids, ms", "first view", "second view", "one change");
    for (const int size : sizes) {
        const Costs_s& c = costs.emplace_back(measure(size));
        std::printf("%10d%14.0f%14.0f%14.0f%14.3f\n", size, c.solids * 1000, c.firstView * 1000, c.secondView * 1000, c.change * 1000);
    }
    // The checks below use costs[0] to costs[2] and mean the usual sizes, so sizes of one's own
    // are only printed.
    if (argc > 1) return 0;

    constexpr double loadingTheKit = 3;  // seconds for 100,000 parts that come as triangles and lines; see bench_graphics3d
    bool isGood = holds("growth of the first view", costs[2].firstView / costs[1].firstView, 12);
    // With &= the later checks run and print even after one has missed; && would stop at the
    // first.
    isGood &= holds("first view over building solids and loading the kit", costs[2].firstView / (costs[2].solids + loadingTheKit), 2);
    isGood &= holds("one change over its cost among 1,000", costs[2].change / costs[0].change, 2);
    isGood &= holds("refresh with 2,000 pieces of a reference model over without", costOfPieces(2000), 10);
    return !isGood;
}
