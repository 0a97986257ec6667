// What it costs to open the model browser, to follow a selection there, and to open a row; in processor time.
//
//     bench_model_browser [PARTS PARTS]
//
// The exit code is 1 when a target is missed. The second size is ten times the first: usually 10,000 and 100,000.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <functional>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/records/part.h"
#include "fenestra/lists.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// Four actions are timed at two model sizes, and each passes or fails by how much its time grows.
// The steps in measure depend on their order: the browser that the first step leaves open is the
// one in which selections are followed, and the rows found there are the ones opened next. It is
// then closed, and the assembly browser is timed by itself.
double seconds(const std::function<void()>& work) {
    const std::clock_t start = std::clock();
    work();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

// The work runs five times, so it must be repeatable: opening a dialog first closes the old one,
// and following selections first clears the rows.
double leastSeconds(const std::function<void()>& work) {  // of some: the other programs on the machine take turns in its caches
    double least = 1e9;
    for (int i = 0; i < 5; ++i) least = std::min(least, seconds(work));
    return least;
}

struct Costs_s {
    double model, assemblies, follow, open;
};

Costs_s measure(int count) {
    constexpr const char *browser = "diaModelBrowser", *tree = "model_tree";
    constexpr int steps = 200;
    System system;
    system.NewModel();
    db_part_s part;
    part.profile = "IPE400";
    part.material = "S235JR";
    Ids_t beams;
    for (int i = 0; i < count; ++i) {
        const double x = i % 300 * 1000.0, y = i / 300 * 1000.0;
        beams.push_back(models().CreateBeam(part, {x, y, 0}, {x, y, 3000}));
    }
    models().CommitChanges();
    Costs_s costs{};
    const auto show = [&](const char* action, const char* dialog) {
        // Closing is part of the timed work; without it, later runs would find the dialog already
        // open. The last run leaves it open.
        return leastSeconds([=] {
            fenestra::drive::CloseFrame(dialog);
            fenestra::drive::RunAction(action);
        });
    };
    costs.model = show("ModelBrowser", browser);
    Ids_t rows;
    costs.follow = leastSeconds([&] {
        rows.clear();
        for (int i = 0; i < steps; ++i) {
            // The steps are spread evenly over the model: among 10,000 beams step 3 takes beam
            // 150, the next one beam 200.
            const int id = beams[size_t(i) * beams.size() / steps];
            // Clearing first leaves one object selected, and the browser's row is read only after
            // the listeners have been told. The scope makes the browser the current dialog for
            // that reading.
            selt_unselect_all();
            selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
            sel_notify_listeners();
            const diaCurrentDialogScope_c current{browser};
            int row = 0;
            dad_treegetrowselected(tree, nullptr, &row, nullptr, nullptr);
            rows.push_back(row);
        }
    });
    // This is timed once, not five times, since a second pass would meet rows that the first has
    // opened.
    costs.open = seconds([&] {
        for (const int row : rows) fenestra::drive::OpenTreeRow(browser, tree, row, true);
    });
    fenestra::drive::CloseFrame(browser);
    costs.assemblies = show("AssemblyBrowser", "diaAssemblyBrowser");
    return costs;
}

bool told(const char* what, double one, double other, double atMost) {
    // From 20 ms to 210 ms is a growth of 10.5, which passes a limit of 12 but not one of 2.
    const double growth = other / one;
    std::printf("%-24s %10.2f %10.2f %8.1f, at most %.0f\n", what, one * 1000, other * 1000, growth, atMost);
    return growth <= atMost;
}

}  // namespace

int main(int count, char** arguments) {
    // Both sizes must be given; a single argument is ignored and the defaults stand.
    const int first = count > 2 ? std::atoi(arguments[1]) : 10'000, second = count > 2 ? std::atoi(arguments[2]) : 100'000;
    const Costs_s one = measure(first), other = measure(second);
    std::printf("ms, parts: %25d %10d   growth\n", first, second);
    bool isFine = told("open the model browser", one.model, other.model, 12);
    // With &= the call is made even after a miss, so every row is printed; && would stop at the
    // first.
    isFine &= told("open the assemblies", one.assemblies, other.assemblies, 12);
    isFine &= told("follow 200 selections", one.follow, other.follow, 2);
    isFine &= told("open 200 rows", one.open, other.open, 2);
    return isFine ? 0 : 1;
}
