/*
 * Checks the text dumps of a model that are used to compare models, and the savepoints and
 * searches that go with them. The tests build beams through the model library, write a dump into
 * the test's folder, and compare its text or its part lines. Together they ask that a dump rounds
 * positions, doesn't depend on the order of creation, returns to the same text after a rollback,
 * and is refused for unknown kinds or places.
 */
#include "testing/model_dump.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "support/system.h"
#include "testing/component_tests.h"
#include "testing/object_operations.h"
#include "testing/object_search.h"
#include "testing/savepoints.h"
#include "view/selection/selection_table.h"

namespace {

using Lines_t = std::vector<std::string>;

// Commits at once, so the beam is in the model before the next dump, and returns its identifier.
int beam(const Vector_c& a, const Vector_c& b, const char* profile = "HEA300") {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.name = "BEAM";
    part.place.rotation = 1;
    const int id = models().CreateBeam(part, a, b);
    models().CommitChanges();
    return id;
}

class ModelDump : public testing::Test {
protected:
    ModelDump() { system.NewModel(); }

    // The writer adds ".tfr" to the path it is given, so the file is read back under the longer
    // name.
    std::string Dump(const char* kind) {
        EXPECT_EQ(qztWriteModelDump(kind, (system / "dump").c_str()), 1) << kind;
        return readFile(system / "dump.tfr");
    }
    Lines_t PartLines(const char* kind) {  // without identifiers
        std::istringstream text(Dump(kind));
        Lines_t lines;
        // Cuts each line at "Type:", which drops the identifier in front of it; lines of other
        // objects are left out.
        for (std::string line; std::getline(text, line);)
            if (line.find("Type:PART") != line.npos) lines.push_back(line.substr(line.find("Type:")));
        return lines;
    }

    System system;
};

}  // namespace

TEST_F(ModelDump, TellsWhereAPartLiesAndHowItLooks) {
    const int id = beam({1004, -6, 3600}, {7004, -6, 3600});
    // The first format writes the bare identifier, objectpos_v2 fills it up to six columns.
    const std::string name = std::to_string(id), padded = name + std::string(6 - name.size(), ' ');
    // Positions come in steps of ten: x 1004 becomes 1000 and y -6 becomes -10 here, while the
    // second format below makes that same y 0.
    const std::string first = Dump("objectpos");
    EXPECT_NE(first.find("Id:" + name + " Type:PART Subtype:0 InJointId:0\nId:" + name + " Origin:(1000,-10,3600) Dir:(6000,0,0) Up:"),
              first.npos)
        << first;
    const std::string second = Dump("objectpos_v2");  // what is little above the middle goes down
    EXPECT_NE(second.find("Id:" + padded + " Type:PART Subtype:0 InJointId:0      Origin:(1000,0,3600) Dir:(6000,0,0) Up:"), second.npos)
        << second;

    // A HEA300 is 290 high and 300 wide; its section has 12 corners, besides those of the fillets.
    const std::string solid = Dump("solids_v4");
    // The middle of the axis is at x = (1004 + 7004) / 2 = 4004, written as 4000.
    EXPECT_NE(solid.find("GEC:(4000,"), solid.npos) << solid;
    EXPECT_NE(solid.find(" LES:(6000,"), solid.npos) << solid;
    EXPECT_NE(Dump("modelsize").find("\n 2. PART                   1\n"), std::string::npos) << Dump("modelsize");
}

TEST_F(ModelDump, ListsTheSameModelAlikeWhoeverMadeItInWhateverOrder) {
    std::vector<std::pair<Vector_c, Vector_c>> axes;
    // i % 4 and i % 3 repeat together only after 12, so each beam has its own pair of x and z.
    // Beam 5 starts at (1000, 15, 1000).
    for (int i = 0; i < 12; ++i)  // some as far from the origin as others, some nearly in one place
        axes.push_back({{1000.0 * (i % 4), 3.0 * i, 500.0 * (i % 3)}, {1000.0 * (i % 4), 3.0 * i + 4000, 500.0 * (i % 3)}});
    for (const auto& [a, b] : axes) beam(a, b);
    const Lines_t positions = PartLines("objectpos_v4"), solids = PartLines("solids_v3");
    // Guards the comparisons at the end, which two empty lists would pass as well.
    ASSERT_EQ(positions.size(), 12u);
    system.CloseModel();

    system.NewModel("other");
    // It lies far above the others and has to come last in the dump, because withoutLast removes
    // the last line to leave only the twelve.
    beam({0, 0, 9000}, {0, 0, 9500});  // another identifier for all that follow
    std::ranges::reverse(axes);
    // Reversed and then rotated by five, the beams are made in the order 6 down to 0, then 11 down
    // to 7.
    std::rotate(axes.begin(), axes.begin() + 5, axes.end());
    for (const auto& [a, b] : axes) beam(a, b);
    const auto withoutLast = [](Lines_t lines) {
        lines.pop_back();
        return lines;
    };
    EXPECT_EQ(withoutLast(PartLines("objectpos_v4")), positions);
    EXPECT_EQ(withoutLast(PartLines("solids_v3")), solids);
}

// Goes through the life of a savepoint: changes after it show up in the dump, a rollback undoes
// them, and deleting it clears the variable. The whole text is compared, identifiers included, so
// the rollback must bring back the same objects and not just equal ones.
TEST_F(ModelDump, NamesWhatHasChangedAndIsTheSameAgainAfterARollback) {
    const int still = beam({0, 0, 0}, {6000, 0, 0}), moved = beam({0, 2000, 0}, {6000, 2000, 0});
    const std::string before = Dump("objectpos_v4"), solidsBefore = Dump("solids_v4");
    int savepoint = qztCreateSavepoint();
    ASSERT_GT(savepoint, 0);

    EXPECT_EQ(qztMove({0, 0, 1000}, std::vector{moved}), 1);
    // Two copies of one beam make four parts in all, counted below. An empty list copies nothing
    // and gives 0.
    EXPECT_EQ(qztCopy(2, {0, 500, 0}, std::vector{still}), 1);
    EXPECT_EQ(qztCopy(2, {0, 500, 0}, {}), 0) << "there was nothing to copy";
    EXPECT_EQ(PartLines("objectpos_v4").size(), 4u);

    std::istringstream lines(Dump("objectpos_v4"));  // as a comparison shows them
    std::string difference;
    // Marks the lines of the moved beam with ">" and the rest with "<"; only the marked ones
    // should give identifiers. The blank after the number keeps 12 from matching 123.
    for (std::string line; std::getline(lines, line);)
        difference += (line.starts_with("Id:" + std::to_string(moved) + ' ') ? "> " : "< ") + line + '\n';
    const std::vector<int> found = qztCollectObjectIds(difference);
    EXPECT_TRUE(std::ranges::count(found, moved)) << difference;
    EXPECT_FALSE(std::ranges::count(found, still));
    EXPECT_EQ(qztFindObjectsByPhrase("type:part").size(), 4u);
    EXPECT_TRUE(qztFindObjectsByPhrase("42").empty()) << "an identifier";

    EXPECT_EQ(qztRollbackToSavepoint(savepoint), 1);
    EXPECT_EQ(Dump("objectpos_v4"), before);
    EXPECT_EQ(Dump("solids_v4"), solidsBefore);
    // Takes the address because success sets the variable to 0, and a second call on that 0 is
    // refused.
    EXPECT_EQ(qztDeleteSavepoint(&savepoint), 1);
    EXPECT_EQ(savepoint, 0);
    EXPECT_EQ(qztDeleteSavepoint(&savepoint), 0);

    savepoint = qztCreateSavepoint();
    system.CloseModel();
    system.NewModel("next");
    // The number was valid in the closed model, but must not roll back the new one.
    EXPECT_EQ(qztRollbackToSavepoint(savepoint), 0) << "of another model";
}

TEST_F(ModelDump, RefusesWhatItCannotWrite) {
    beam({0, 0, 0}, {6000, 0, 0});
    // Empties the log, so that the search below sees only what the refused calls write.
    system.TakeLog();
    // Kinds are matched with their case: the capital letter makes this one unknown. The next calls
    // fail on a missing folder, a null kind and an empty name.
    EXPECT_EQ(qztWriteModelDump("Objectpos", (system / "dump").c_str()), 0);
    EXPECT_EQ(qztWriteModelDump("objectpos", (system / "missing/dump").c_str()), 0);
    EXPECT_EQ(qztWriteModelDump(nullptr, "dump"), 0);
    EXPECT_EQ(qztExportModelState(""), 0);
    const std::string log = system.TakeLog();
    EXPECT_NE(log.find("Objectpos not written as"), log.npos);
    EXPECT_EQ(log.find("written ok"), log.npos);
    // Each of these kinds must write a file even though the model holds a single beam and has
    // nothing for many of them to list.
    for (const char* kind : {"objectpos_v3", "solids", "solids_v2", "weld_solids", "modelsize_v2", "modelsize_v3", "selected_objects",
                             "db_problems", "db_problems_v2", "db_problems_qzlib", "no_clashes", "screws", "screws_v2", "rebars", "welds",
                             "modeltype", "option_listener", "environment", "qz_environment"})
        EXPECT_EQ(qztWriteModelDump(kind, (system / kind).c_str()), 1) << kind;
    EXPECT_EQ(readFile(system / "db_problems.tfr"), "0\n");
    EXPECT_EQ(readFile(system / "modeltype.tfr"), "Single-user model\n");
}
