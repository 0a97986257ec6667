// Numbering a new model from the menu: parts of 2,000 different shapes, a quarter of them cut at one end. The time must grow with the
// number of parts.

#include <chrono>
#include <cstdio>
#include <set>
#include <string>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "support/system.h"

using namespace model;

namespace {

// For each of three sizes a new model is built and numbered three times: with all parts new, with
// nothing changed, and with one part added. Numbering goes through the command, as a user would
// start it. The first run alone is judged, against 5 seconds at whatever size, and the count of
// distinct numbers is printed beside it to show how the parts were grouped.
constexpr int shapes = 2000;

template <class Function>
double seconds(Function function) {
    const auto start = std::chrono::steady_clock::now();
    function();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void build(int count) {
    for (int i = 0; i < count; ++i) {
        // As 7 and 2000 share no factor, every 2000 parts in a row take each shape once, in the
        // order 0, 7, 14, so that neighbours differ.
        const int shape = i * 7 % shapes;
        db_part_s part;
        part.profile = shape % 2 ? "HEA300" : "IPE400";
        part.material = "S355J2";
        part.partNumber = {"P", 1};
        part.assemblyNumber = {"A", 1};
        // Shapes 6 and 7 are both 3006 long and differ in profile: 1000 lengths with two profiles
        // each make the 2000 shapes.
        const Vector_c at{i % 100 * 500., i / 100 * 500., 0}, end{at.x + 3000 + 2 * (shape / 2), at.y, 0};
        // Every third part is drawn from its far end. As 2000 is not a multiple of 3, equal shapes
        // occur in both directions.
        const int id = Model_i::Get()->CreateBeam(part, i % 3 ? at : end, i % 3 ? end : at);
        if (shape % 4) continue;
        // The three points span an upright plane, 100 before the end and at 45 degrees to the beam
        // in plan.
        const Vector_c skew[3] = {{end.x - 100, at.y, 0}, {end.x - 100, at.y, 1}, {end.x - 99, at.y - 1, 0}};
        Model_i::Get()->CreateLineCut(id, skew);
    }
    Model_i::Get()->CommitChanges();
}

}  // namespace

int main() {
    System system;
    std::fprintf(stderr, "%10s %12s %12s %12s %12s\n", "parts", "create s", "first s", "again s", "one more s");
    for (const int count : {25'000, 50'000, 100'000}) {
        system.NewModel("hall" + std::to_string(count));
        const auto number = [&] { system.Run("acmd_partnumbers_all"); };
        const double created = seconds([&] { build(count); });
        // The order counts: the second run finds the numbers that the first has given.
        const double first = seconds(number), again = seconds(number);
        std::set<int> numbers;
        for (const int id : store::Db().Ids(DB_PART)) numbers.insert(store::Db().Get<db_part_s>(id)->number.number);
        // The added part has shape 0, which the model already holds, and lies where the first part
        // does.
        build(1);
        const double one = seconds(number);
        std::fprintf(stderr, "%10d %12.2f %12.2f %12.2f %12.2f  %s, %zu numbers\n", count, created, first, again, one,
                     first <= 5 ? "good" : "SLOW", numbers.size());
        system.CloseModel();
    }
}
