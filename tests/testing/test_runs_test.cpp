/*
 * Plays a test driver's session through QzTestingApi and the qzt functions: connecting parts,
 * checking clashes, numbering, drawing, reporting and logging. Each test starts from the same
 * column and two beams, acts through the interface, and then checks the result in the model
 * library, the store or the written files. The results checked from api are 0 for done and 1 for
 * refused, whereas qztWriteModelDump returns 1 for success, so the two must not be mixed up.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "components/played_application.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "drawings/production/drawing_list.h"
#include "support/component_length.h"
#include "support/system.h"
#include "testing/component_tests.h"
#include "testing/drawing_runs.h"
#include "testing/model_dump.h"
#include "testing/object_search.h"
#include "testing/session_logs.h"
#include "testing/testing_api.h"
#include "view/selection/selection_table.h"

// What a test driver does with a column and two beams that are connected to it.

namespace {

// The members are built in the order they are declared, so the system exists before api, and the
// model is opened before the parts are made.
class TestRuns : public testing::Test {
protected:
    TestRuns() {
        system.NewModel();
        column = Member("HEA240", {0, 0, 0}, {0, 0, 4000}, {0, 1, 0});
        // Both beams start on the column's axis at a height of 3000 and run in opposite
        // directions, so they are alike and meet in one place.
        beams = {Member("IPE400", {0, 0, 3000}, {5000, 0, 3000}, {0, -1, 0}), Member("IPE400", {0, 0, 3000}, {-5000, 0, 3000}, {0, 1, 0})};
    }
    ~TestRuns() override { rpc_CloseAllConnections(); }

    // side becomes the part's up vector and so sets how the profile is turned about its axis.
    static int Member(const char* profile, Vector_c a, Vector_c b, Vector_c side) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.name = "MEMBER";
        part.up = side;
        const int id = models().CreateBeam(part, a, b);
        models().CommitChanges();
        return id;
    }
    // Connects one beam to the column. When it is refused, the failure shows the log, and the
    // returned identifier stays 0 unless the call has set it.
    int Connect(const char* name, int beam) {
        int component = 0;
        EXPECT_EQ(api.CreateConnection(name, column, 1, &beam, &component), 0) << name << system.TakeLog();
        return component;
    }
    // An unknown key gives -7, so it can be told from a known key whose value is 0.
    int Value(const char* key) {
        int value = -7, isKnown = 0;
        api.GetValue(key, &value, &isKnown);
        return isKnown ? value : -7;
    }

    System system;
    QzTestingApi api;
    int column;
    std::vector<int> beams;
};

size_t listed() {
    gr_drawing_list_t drawings;
    return static_cast<size_t>(gr_get_all_drawings(drawings));
}

size_t count(int type) { return productmodel::Structural().ObjectIds(type).size(); }

}  // namespace

TEST_F(TestRuns, GiveACustomDetailAValueThatItHadFromItsDefinition) {
    const int arm = Member("PL10*100", {0, 150, 2000}, {400, 150, 2000}, {0, 0, 1});
    // The arm is selected while the component is defined, and is later found among its children.
    selt_select_object(SELT_ADD, arm, 0, SEL_PART);
    db_joint_c_tag definition;
    definition.name = "Arm";
    const int first = models().DefineComponent(definition, column, {}, {{0, 0, 2000}});
    selt_unselect_all();
    // Binds the name Reach to the arm's length of 400, which becomes the value the definition
    // supplies.
    addLength(first, "Reach", arm, 400, {1, 0, 0});
    ASSERT_TRUE(models().StoreDefinition(first, "Arm", {}));
    models().CommitChanges();
    // Replaces the defined 400 by 300 on this one component, and the arm must really become 300
    // long. The misspelt name below is refused.
    EXPECT_EQ(api.SetObjectParameterDouble(first, "Reach", 300), 0) << system.TakeLog();
    EXPECT_NEAR(models().GetLength(models().GetChildren(first, DB_PART).at(0)), 300, 0.01);
    EXPECT_EQ(api.SetObjectParameterDouble(first, "Reech", 300), 1);
}

TEST_F(TestRuns, ConnectPartsAndChangeTheConnection) {
    // The name works with and without the leading "c": both joints are listed as 101 further down.
    const int first = Connect("c101", beams[0]), second = Connect("101", beams[1]);
    EXPECT_NE(first, second);
    ASSERT_EQ(count(DB_JOINT), 2u);
    // None of these attempts may leave a joint behind, which is why the count is still 2 after
    // them: an unknown number, an unknown custom name, a null name, and a connection that exists
    // already.
    int none = 0;
    EXPECT_EQ(api.CreateConnection("c999", column, 1, beams.data(), &none), 1) << "there is no such component";
    EXPECT_EQ(api.CreateConnection("m1000123", column, 1, beams.data(), &none), 1);
    EXPECT_EQ(api.CreateConnection(nullptr, column, 1, beams.data(), &none), 1);
    EXPECT_EQ(api.CreateConnection("101", column, 1, beams.data(), &none), 1) << "it is there already";
    EXPECT_EQ(count(DB_JOINT), 2u);

    const int joint = productmodel::Structural().ObjectIds(DB_JOINT).front();
    int state = 0, children = 0, *ids = nullptr, type = 0;
    EXPECT_EQ(api.GetConnectionStatus(joint, &state), 0);
    EXPECT_EQ(state, 1);
    // The column is a part and not a connection, so its status is refused.
    EXPECT_EQ(api.GetConnectionStatus(column, &state), 1);
    EXPECT_EQ(api.GetConnectionChildren(joint, &children, &ids), 0);
    EXPECT_EQ(children, static_cast<int>(models().GetChildren(joint).size()));
    // The list is allocated by the call and belongs to the caller.
    std::free(ids);
    EXPECT_EQ(api.GetObjectType(column, &type), 0);
    EXPECT_EQ(type, 2);
    EXPECT_EQ(api.GetObjectType(5, &type), 1);

    // The new value has to reach the plates: a child of the joint must then have 25 in its
    // profile.
    EXPECT_EQ(api.SetObjectParameterDouble(joint, "tpl1", 25), 0);
    std::string plates;
    for (const int id : models().GetChildren(joint))
        if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part)) plates += part.profile + ' ';
    EXPECT_NE(plates.find("25"), plates.npos) << plates;
    // The type has to fit the parameter, so the same value as text is refused. The column is
    // refused next because it isn't a joint.
    EXPECT_EQ(api.SetObjectParameterString(joint, "tpl1", "25"), 1) << "it is a number";
    EXPECT_EQ(api.SetObjectParameterInt(column, "tpl1", 1), 1);
    EXPECT_EQ(api.SetJointParameterDefault(joint, "tpl1"), 0);

    EXPECT_EQ(qztTouchObjects(0, false, false, false, false), 0);
    EXPECT_EQ(count(DB_JOINT), 2u);
    qztWriteModelInfo((system / "info").c_str());
    // The first 18 characters are exactly "JOINT_LIST 101,101", the numbers of both joints.
    EXPECT_EQ(readFile(system / "info").substr(0, 18), "JOINT_LIST 101,101");
    EXPECT_EQ(qztMinimizeModelComponents(1, "joint", 101), 0);
    // Of the two joints with number 101 only the first one is left.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_JOINT), Ids_t{joint});
}

TEST_F(TestRuns, ConnectAutomaticallyAndCheckForClashes) {
    // A copy, so that beams itself still holds only the beams.
    std::vector<int> all = beams;
    all.push_back(column);
    EXPECT_EQ(api.AutoConnect(3, all.data()), 0);
    EXPECT_EQ(count(DB_JOINT), 1u) << "of both beams, which meet in one place";
    // A second run finds nothing left to connect and answers 1, which is no error of the model.
    EXPECT_EQ(api.AutoConnect(3, all.data()), 1) << "they are connected";

    int state = 0;
    EXPECT_EQ(api.ClashCheck(3, all.data(), &state), 0);
    EXPECT_EQ(state, 1);
    ASSERT_EQ(qztWriteModelDump("no_clashes", (system / "clashes").c_str()), 1);
    EXPECT_EQ(readFile(system / "clashes.tfr"), "0\n") << "the connections have cut the beams";
    // A bar across the column, 1000 below the axes of the beams, so that it runs into the column
    // alone and the count goes from 0 to 1.
    Member("D20", {0, -2000, 2000}, {0, 2000, 2000}, {0, 0, 1});
    // Selects again, so that the new bar is included before the dump is written.
    EXPECT_EQ(api.SelectAllObjects("standard"), 0);
    ASSERT_EQ(qztWriteModelDump("no_clashes", (system / "clashes").c_str()), 1);
    EXPECT_EQ(readFile(system / "clashes.tfr"), "1\n");
}

TEST_F(TestRuns, NumberSelectAndFindParts) {
    EXPECT_EQ(Value("OBJECTS_SELECTED_ALL"), 0);
    EXPECT_EQ(Value("NoSuchKey"), -7);
    EXPECT_EQ(Value("DB_PROBLEMS_TOTAL"), 0);
    // Each of the three parts has an assembly of its own, which makes 3 + 3 = 6.
    EXPECT_EQ(qztCountNotNumberedObjects(), 6) << "three parts and their assemblies";
    EXPECT_EQ(api.Numbering(1, 0), 0);
    EXPECT_EQ(qztCountNotNumberedObjects(), 0);

    model::Position_s mark;
    // The beams are alike, so numbering gives them one mark, and a search for the mark of the
    // first has to find and select both.
    ASSERT_TRUE(models().GetPosition(beams[0], mark));
    // Cleared before the search, so that what is selected afterwards comes from the search alone.
    selt_unselect_all();
    EXPECT_EQ(qztFindObjectsByPartPosition(mark.text), 2);
    EXPECT_EQ(selt_get_selected_ids(), beams);
    EXPECT_EQ(qztFindObjectsByPartPosition("X99"), 0);
    selt_unselect_all();
    EXPECT_EQ(qztSelectObjectByGuid(models().GetGuidText(column)), 1);
    EXPECT_EQ(selt_get_selected_ids(), Ids_t{column});

    EXPECT_EQ(api.SelectAllObjects("standard"), 0);
    // Only a lower bound, the three parts, because the filter may let other objects in too.
    EXPECT_GE(Value("OBJECTS_SELECTED_MAIN"), 3);
    EXPECT_EQ(api.Undo(), 0);
}

TEST_F(TestRuns, MakeDrawingsAndReports) {
    // Parts are numbered before their drawings are made.
    ASSERT_EQ(api.Numbering(1, 0), 0);
    int isDone = 0;
    EXPECT_EQ(api.SelectAllObjects("standard"), 0);
    EXPECT_EQ(api.CreateSinglePartDrawings(&isDone), 0);
    EXPECT_EQ(isDone, 1);
    EXPECT_EQ(api.CreateGADrawings(&isDone), 0);
    EXPECT_EQ(isDone, 1);
    const size_t drawings = listed();
    // At least one for the column, one for the two equal beams, and a general arrangement: 3.
    EXPECT_GE(drawings, 3u);

    // Empties the log, so that the lines found below come from opening and saving the drawings.
    system.TakeLog();
    EXPECT_EQ(qztOpenAndSaveAllDrawingsWithRefreshAssociativity(), 1);
    EXPECT_EQ(qztOpenAndSaveAllDrawingsNoPresentation(), 1);
    const std::string log = system.TakeLog();
    EXPECT_NE(log.find("Begin open drawing \"W ["), log.npos) << log;
    EXPECT_NE(log.find("Open And Save All Drawings No Presentation completed at: "), log.npos);
    EXPECT_EQ(qztUpdateAllDrawings(), 1);

    EXPECT_EQ(api.ExportAllDrawings("standard", 1, &isDone), 0);
    EXPECT_EQ(isDone, 1);
    size_t files = 0;
    // Adds 1 for each .dxf file at any depth below the model's folder, which has NewModel's
    // default name. The sum must equal the number of drawings, one file for each.
    for (const auto& file : std::filesystem::recursive_directory_iterator(system / "hall")) files += file.path().extension() == ".dxf";
    EXPECT_EQ(files, drawings);

    EXPECT_EQ(api.CreateReport("part_list", 0), 0);
    EXPECT_NE(readFile(system / "hall/part_list.qzr").find("IPE400"), std::string::npos);
    EXPECT_EQ(api.CreateReport("no_such_report", 0), 1);
    EXPECT_EQ(qztDeleteAllDrawings(), 1);
    EXPECT_EQ(listed(), 0u);
}

TEST_F(TestRuns, KeepTheirPartOfTheLog) {
    qztMarkSessionLog("log");
    int isKnown = 0;
    // The percent sign in the text must not upset the entry, which may not be taken for a format.
    // isKnown tells whether the command exists.
    api.ExtendedCommand("LOG_ENTRY", "100 % done\n", &isKnown);
    EXPECT_EQ(isKnown, 1);
    api.ExtendedCommand("NO_SUCH_COMMAND", "", &isKnown);
    EXPECT_EQ(isKnown, 0);

    const char* option = "QZ_PART_NUMBER_SEPARATOR";
    // Registers a listener for one option by name. The change that follows must reach it, and its
    // last value is then read back.
    qztTarvoExtendedCommand("SET_STRING_OPTION_LISTENER_TEST", &option, 1);
    optOptions_c::Get().SetString(option, "-");
    EXPECT_EQ(qztGetOptionListenerValues().text, "-");
    // Options belong to the process and System doesn't reset them, so a changed one would reach
    // later tests.
    optOptions_c::Get().ResetToDefault(option);
}
