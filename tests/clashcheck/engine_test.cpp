/*
 * Runs the clash engine on boxes whose overlap is known in advance and compares its messages with
 * what geometry says they must be. Meshes go into a ClashCheckInputWriter, which run() hands over
 * to a Run_c; the callbacks of that object fill an Outcome_s owned by the caller, and the tests
 * look only at this outcome. Further tests cover which pairs are compared, cancelling, and reading
 * a result file that is still growing. The random generators have fixed seeds, so that a failing
 * position comes back on the next run.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <map>
#include <random>
#include <set>

#include "clashcheck/clash_worker.h"
#include "clashcheck/exchange_files.h"
#include "fenestra/services.h"
#include "geometry/vector_math.h"
#include "os/environment.h"
#include "support/folders.h"

namespace {

using GeometryObjectLib::CGeometryContainer;

// The axes of a turned system and its origin. A point is carried over as a sum of its coordinates
// along the axes, so distances stay true only while x, y and z are perpendicular unit vectors.
struct Turn_s {
    Vector_c x, y, z, origin;
    Vector_c operator()(const Vector_c& p) const { return x * p.x + y * p.y + z * p.z + origin; }
};

// Normally distributed components favour no direction. The cross product makes z perpendicular to
// x, and z cross x completes a right-handed system, so a box is turned but never mirrored and its
// faces keep pointing outwards.
Turn_s randomTurn(std::mt19937& random, const Vector_c& origin) {
    std::normal_distribution<double> any;
    const Vector_c x = geometry::Normalised({any(random), any(random), any(random)}),
                   z = geometry::Normalised(geometry::Cross(x, {any(random), any(random), any(random)}));
    return {x, geometry::Cross(z, x), z, origin};
}

CGeometryContainer box(const Turn_s& turn, const Vector_c& min, const Vector_c& max) {  // millimetres to metres
    CGeometryContainer container;
    // The bits of a corner's number choose its coordinates: 1 for max.x, 2 for max.y, 4 for max.z.
    // Corner 5 is thus max.x, min.y, max.z. Each loop runs so that its normal points out of the
    // box: 0, 2, 3, 1 goes first along y, then along x, which gives minus z for the bottom.
    constexpr int faces[6][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
    for (const auto& face : faces) {
        auto& loop = container.AddFace();
        for (const int i : face) loop.AddVertex(turn({i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z}) * 0.001);
        loop.Close(false);
    }
    return container;
}

// Collects what a run reports. The outcome is held by reference and must outlive the run, and it
// can be read without touching this object again.
class Run_c : public IClashCheckProgress {
public:
    struct Outcome_s {
        std::map<std::pair<int, int>, ClashCheckMessage> found;
        int finished = 0;
        bool isCancelled = false, hasFailed = false;
    };
    explicit Run_c(Outcome_s& outcome, bool isInProcess = false) : IClashCheckProgress(isInProcess), outcome(outcome) {}
    void OnProgress(int, int) override {}
    void OnMessage(const ClashCheckMessage& message) override {
        // The key is sorted, so a pair is found whichever object the engine names first, and a
        // pair told in both orders counts as a repetition. The message itself keeps the engine's
        // order, which the check for Inside needs.
        EXPECT_TRUE(outcome.found.emplace(std::minmax(message.first, message.second), message).second) << "told twice";
    }
    void OnFinished(bool isCancelled) override {
        // Counted rather than set, so that a second end of the same run shows up as 2.
        ++outcome.finished;
        outcome.isCancelled = isCancelled;
        outcome.hasFailed = !isCancelled && HasFailed();
    }

private:
    Outcome_s& outcome;
};

const std::string engine = runFolder() + "/bin/referenceplugins";

std::set<std::string> exchangeFiles() {
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(os::KnownFolder(os::Folder_e::Temporary)))
        if (const std::string name = entry.path().filename(); name.starts_with("CC")) names.insert(name);
    return names;
}

// Waits until the run has ended, 60 seconds at the longest. The counter is a plain int, so the
// loop relies on the callbacks coming on this thread while events are processed.
Run_c::Outcome_s run(std::unique_ptr<ClashCheckInputWriter> input, bool isInProcess = false) {
    Run_c::Outcome_s outcome;
    auto* run = new Run_c(outcome, isInProcess);
    EXPECT_TRUE(run->SetEngineFolder(engine));
    EXPECT_TRUE(run->Start(std::move(input)));
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!outcome.finished && std::chrono::steady_clock::now() < end) das_processevents(20);
    EXPECT_EQ(outcome.finished, 1);
    EXPECT_FALSE(outcome.isCancelled || outcome.hasFailed);
    return outcome;
}

}  // namespace

TEST(ClashEngine, FindsHowDeepTurnedBoxesGoIntoEachOther) {
    using enum ClashCheckMessage::Kind_e;
    struct Case_s {
        const char* name;
        Vector_c min, max;  // beside a box of 300 x 200 x 100 from the origin
        int kind;
        double depth = 0;
    };
    // The depth is the smallest overlap along the three axes. Over the corner these are 300 - 260
    // = 40, 200 - 150 = 50 and 100 - 70 = 30, hence 30. Boxes that merely touch, or overlap by 1
    // mm, must give no message.
    const Case_s cases[] = {{"apart", {310, 0, 0}, {400, 100, 100}, None},
                            {"end on end", {300, 0, 0}, {900, 200, 100}, None},
                            {"side by side", {0, 200, 0}, {300, 400, 100}, None},
                            {"1 mm, which is allowed", {299, 0, 0}, {900, 200, 100}, None},
                            {"3 mm", {297, 20, 20}, {900, 150, 80}, Clash, 3},
                            {"of the same section, 3 mm", {297, 0, 0}, {900, 200, 100}, Clash, 3},
                            {"over a corner", {260, 150, 70}, {500, 500, 500}, Clash, 30},
                            {"inside", {10, 10, 10}, {50, 50, 50}, Inside},
                            {"around", {-10, -10, -10}, {350, 250, 150}, Inside},
                            {"the same", {0, 0, 0}, {300, 200, 100}, ExactMatch},
                            {"through its middle", {140, -50, -50}, {160, 250, 150}, CutThrough},
                            {"a bar through it", {140, 90, -50}, {160, 110, 150}, CutThrough}};
    std::mt19937 random(7);
    auto input = std::make_unique<ClashCheckInputWriter>();
    constexpr int turns = 5;
    int id = 0;
    for (int turn = 0; turn < turns; ++turn)
        for (const Case_s& c : cases) {
            // Neighbours stand 2000 mm apart while no box reaches further than about 927 mm from
            // its origin, so only the two boxes of one case can meet. Each turn moves 1 km further
            // out, and the depth must still be right to 0.05 mm at 4 km.
            const Turn_s place = randomTurn(random, {2000.0 * ++id, 1e6 * turn, 0});
            input->AddMesh(id, 3, box(place, {0, 0, 0}, {300, 200, 100}));
            input->AddMesh(1000 + id, 3, box(place, c.min, c.max));
        }
    const auto outcome = run(std::move(input));
    id = 0;
    for (int turn = 0; turn < turns; ++turn)
        for (const Case_s& c : cases) {
            // Counts in the same order as the loop that wrote the meshes; both must change
            // together, or results are compared with the wrong case.
            ++id;
            const auto found = outcome.found.find({id, 1000 + id});
            if (found == outcome.found.end()) {
                EXPECT_EQ(c.kind, None) << c.name;
                continue;
            }
            const ClashCheckMessage& message = found->second;
            EXPECT_EQ(message.kind, c.kind) << c.name;
            if (c.kind == Clash) {
                EXPECT_NEAR(message.value * 1000, c.depth, 0.05) << c.name;
            }
            if (c.kind == Inside) {
                EXPECT_EQ(message.second, c.min.x > 0 ? 1000 + id : id) << c.name << ": the inner one comes last";
            }
        }
    // Eight of the twelve cases give a message, so five turns give 40. This also catches messages
    // between boxes of different cases, which the loop above never looks up.
    EXPECT_EQ(outcome.found.size(), turns * 8u);
}

TEST(ClashEngine, FollowsTheRulesAndTellsWhatItCannotTest) {
    std::mt19937 random(1);
    const Turn_s place = randomTurn(random, {});
    const auto input = [&] {
        auto writer = std::make_unique<ClashCheckInputWriter>();
        // In the common turned system the boxes span 10 to 110, 20 to 120, 30 to 130 and -40 to 60
        // along x, so every two of them overlap. Pairs that are not expected below, such as 1 and
        // 2, are left out because of their groups and not because of their distance.
        for (const auto& [id, group] : {std::pair(1, 0), {2, 0}, {3, 2}, {-4, 70}})
            writer->AddMesh(id, group, box(place, {10.0 * id, 0, 0}, {100 + 10.0 * id, 100, 100.0 + id}));
        writer->AddPair(0, 0);
        writer->AddPair(2, 0);
        writer->AddSolid(5, 0, {}, {2, {'x', 'y'}});
        return writer;
    };
    // The input is moved into the run, so each way of running gets a newly written one. Both must
    // give the same pairs.
    for (const bool isInProcess : {false, true}) {
        const auto outcome = run(input(), isInProcess);
        std::set<std::pair<int, int>> pairs;
        for (const auto& [pair, message] : outcome.found) pairs.insert(pair);
        // The damaged solid is reported once with 0 as its partner, which sorts to the front.
        EXPECT_EQ(pairs, (std::set<std::pair<int, int>>{{-4, 1}, {-4, 2}, {-4, 3}, {0, 5}})) << isInProcess;
        EXPECT_EQ(outcome.found.at({0, 5}).text, "its description is damaged");
    }
}

TEST(ClashEngine, StopsWithoutATrace) {
    const TemporaryFolder own;  // others work in the common one at the same time
    const char* const common = getenv("TMPDIR");
    // Copied, because setenv may invalidate the text that getenv returned. Later the pointer only
    // tells whether the variable was set at all, so that it is removed again if it was not.
    const std::string was = common ? common : "";
    setenv("TMPDIR", own.path().c_str(), 1);
    std::mt19937 random(3);
    auto input = std::make_unique<ClashCheckInputWriter>();
    // With origins 1 mm apart, 400 boxes make up to 79800 pairs, so there is plenty left to do
    // when the run is cancelled.
    for (int id = 1; id <= 400; ++id) input->AddMesh(id, 3, box(randomTurn(random, {double(id), 0, 0}), {0, 0, 0}, {300, 200, 100}));
    Run_c::Outcome_s outcome;
    auto* run = new Run_c(outcome);
    ASSERT_TRUE(run->SetEngineFolder(engine));
    ASSERT_TRUE(run->Start(std::move(input)));
    const auto begin = std::chrono::steady_clock::now();
    run->Cancel();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(9)) << "it ends by itself";
    // No events are processed after Cancel, so it has to report the end before it returns.
    EXPECT_TRUE(outcome.finished == 1 && outcome.isCancelled);
    EXPECT_EQ(exchangeFiles(), std::set<std::string>());
    common ? setenv("TMPDIR", was.c_str(), 1) : unsetenv("TMPDIR");
}

TEST(ClashExchange, WaitsForTheRestOfARecord) {
    TemporaryFolder folder;
    const std::string path = folder / "out";
    std::string records;
    // Appends the bare bytes of each value without gaps. The type of a literal therefore decides
    // the layout: 3u takes four bytes, 0.5 eight.
    const auto add = [&](const auto&... values) { (records.append(reinterpret_cast<const char*>(&values), sizeof(values)), ...); };
    add(0u, 3u, 10u);
    add(5u, 77, 2000u);
    records.append(2000, 'r');
    add(0u);
    add(3u, 8, 9, 0.5, 1u, std::array<double, 6>{1, 2, 3, 4, 5, 6}, std::array<double, 6>{1, 2, 3, 4, 5, 7});
    ClashCheckResultReader reader(path);
    std::vector<ClashCheckMessage> messages;
    // The file grows by 97 bytes at a time, so records are cut at odd places. The same reader goes
    // on each time, and false from Next means only that no further message is complete yet. The
    // records take 2148 bytes and the last step reaches 2134, so the final message needs the full
    // write below.
    for (size_t size = 0; size <= records.size(); size += 97) {
        writeFile(path, records.substr(0, size));
        for (ClashCheckMessage message; reader.Next(message);) messages.push_back(message);
    }
    writeFile(path, records);
    for (ClashCheckMessage message; reader.Next(message);) messages.push_back(message);
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_EQ(reader.Done(), 3u);
    // The text is cut to 1023 characters, yet the other 977 must be skipped for the next record to
    // be read correctly.
    EXPECT_EQ(messages[0].text, std::string(1023, 'r'));
    EXPECT_EQ(messages[1].second, 9);
    ASSERT_EQ(messages[1].items.size(), 1u);
    EXPECT_EQ(messages[1].whole[5], 7);
}
