/*
 * Plays the managed side of the plug-in interface in C++, so that the exported calls can be tried
 * without a real .NET assembly. Each test registers handlers under the names by which the host
 * calls managed methods, then starts something in the host. The host runs the handler, and the
 * handler calls back into the dotExport functions to fetch input or leave results. A guard has to
 * stay in scope until the host call that needs it has returned, and so do the locals its handler
 * captures by reference.
 */
#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "base/plugins/plugin_runs.h"
#include "corpa/model/definitions.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dotnet/hosting.h"
#include "fenestra/commands.h"
#include "openapi/interaction/picked_input.h"
#include "openapi/interaction/picking.h"
#include "openapi/model/component_exports.h"
#include "openapi/model/part_exports.h"
#include "openapi/plugins/design_exports.h"
#include "openapi/plugins/external_design.h"
#include "openapi/plugins/plugin_exports.h"
#include "support/system.h"

VG_EXPORT int dotExportGetCurrentCommand(int32_t*);
VG_EXPORT int dotExportGetIntValue(const char*, int*);
VG_EXPORT int dotExportSetIntValue(const char*, int);
VG_EXPORT int dotExportSetDoubleValue(const char*, double);

namespace {

// The two records live only for the call. Handlers ignore the returned value, so a refused
// announcement shows up only in the log and in the number of plug-ins.
int announce(const char* name, bool isComponent, int secondaries = 0, const char* dialog = "") {
    const plgPluginDescriptor_s descriptor{name, dialog, "test.dll", 1, 0, 0};
    const plgPluginProperties_s properties{isComponent, {secondaries}};
    return dotExportAddPlugin(&descriptor, &properties);
}

}  // namespace

TEST(NetPlugins, AreKnownByTheNamesUnderWhichTheyWereAnnounced) {
    System system;
    // This runs inside InitPluginManager. Of its four announcements the second "Railing" is
    // refused, which is why the log counts 3 plug-ins.
    const dotnet::HandlerGuard manager("RunTestManager", [](const dotnet::Call_s&) {
        announce("Stairs (2+1)", true, 1);
        announce("Railing", true);
        announce("Railing", true);
        announce("Notes", false, 0, "notes(1)");
        return 0;
    });
    ASSERT_TRUE(InitPluginManager("Test", "RunTestManager"));
    const std::string log = system.TakeLog();
    EXPECT_NE(log.find("Plug-in Railing already exists in test.dll"), std::string::npos);
    EXPECT_NE(log.find("Plug-in manager loaded with 3 plug-ins"), std::string::npos);

    // Components get consecutive numbers below -100000 in the order of announcement: if the first
    // were -100005, "Railing" would be -100004. A plug-in that isn't a component has no such
    // number and gives 0.
    const int first = PluginNumberByName("Stairs (2+1)");
    EXPECT_LT(first, -100000);
    EXPECT_EQ(PluginNumberByName("Railing"), first + 1);
    EXPECT_EQ(PluginNumberByName("Notes"), 0);
    // The type follows from the secondaries announced: one secondary gives 1, none gives 2.
    EXPECT_EQ(pluginGetComponentType("Stairs (2+1)"), 1);
    EXPECT_EQ(pluginGetComponentType("Railing"), 2);
    std::string shown, names;
    EXPECT_TRUE(PluginDisplayName("Stairs (2+1)", shown));
    EXPECT_EQ(shown, "Stairs (2+1)");
    // The pages are walked with a shared position, so it has to be reset before the first
    // NextPluginPage. They come sorted by name and not in the order of announcement.
    ResetPluginPages();
    for (plgPluginPage_s page; NextPluginPage(page);) names += page.name + (page.hasNoPages ? "-;" : ";");
    EXPECT_EQ(names, "Notes-;Railing;Stairs (2+1);");
}

TEST(NetPlugins, GetTheValuesOfTheirDialogInPages) {
    System system;
    model::PluginArguments_s values;
    // With 23 integers and 10 to a page, the last page is only partly filled, which tests the end
    // of the paging as well as its middle.
    for (int i = 0; i < 23; ++i) values.integers.emplace_back("n" + std::to_string(i), i);
    values.texts.emplace_back("profile", "HEA300");
    // The export writes a C string into this buffer. The std::string keeps its size of 256, so it
    // is compared through c_str() below.
    std::string pages, name(256, 0);
    dotPluginStringAttributes_t texts{};
    const dotnet::HandlerGuard plugin("StartPlugin", [&](const dotnet::Call_s&) {
        dotExportGetPluginName(name.data());
        dotPluginIntAttributes_t page{};
        // Only a call can tell whether there is more, hence the check at the end. The start goes
        // 0, 10, 20, and the third page has 3 values and clears hasMore.
        do {
            dotExportGetPluginIntAttributes(&page);
            pages += std::to_string(page.count) + ' ';
            page.start += page.count;
        } while (page.hasMore);
        dotExportGetPluginStringAttributes(&texts);
        // This 5 is what StartPluginByName returns; the handler's own 0 doesn't replace it.
        dotExportExecutePluginResult(5);
        return 0;
    });
    EXPECT_EQ(StartPluginByName("Stairs", values), 5);
    EXPECT_EQ(pages, "10 10 3 ");
    EXPECT_STREQ(name.c_str(), "Stairs");
    EXPECT_EQ(dotRead(texts.names[0]) + '=' + dotRead(texts.values[0]), "profile=HEA300");
    EXPECT_EQ(RunCurrentPlugin(1, "Another"), 0);
}

TEST(NetPlugins, InsertWhatOneUndoTakesBack) {
    System system;
    system.NewModel();
    const dotnet::HandlerGuard manager("RunTestManager", [](const dotnet::Call_s&) {
        announce("Post", false);
        return 0;
    });
    const dotnet::HandlerGuard start("StartPlugin", [](const dotnet::Call_s&) {
        dotExportExecutePluginResult(1);
        return 0;
    });
    const dotnet::HandlerGuard run("RunPlugin", [](const dotnet::Call_s&) {
        dotPluginInputRecord_s input{};
        // Inputs are counted from 1. Kind 1 is a single point, here the one that the test picks;
        // anything else ends the handler before a part is made.
        input.index = 1;
        if (!dotExportGetInput(&input) || input.kind != 1) return 1;
        dotContour_t points{};
        dotPart_t post{};
        const Vector_c foot = input.points.Get(0);
        points.nPoints = dotWritePoints(std::vector<Vector_c>{foot, {foot.x, foot.y, foot.z + 1100}}, points.points);
        post.head.type = DOT_BEAM;
        dotWrite(post.profile, "HEA100");
        dotWrite(post.material, "S235JR");
        // The result of the creation is passed on as the result of the run, so a part that can't
        // be made counts as a failed run.
        dotExportSetPluginResult(dotExportCreatePart(&points, &post));
        return 0;
    });
    ASSERT_TRUE(InitPluginManager("Test", "RunTestManager"));
    const auto parts = [] { return model::store::Db().Count(DB_PART); };
    // The action's name is "ModelPlugin" followed by the announced name. It only starts the
    // plug-in; the part appears after the pick has supplied the point.
    ASSERT_EQ(das_startaction("ModelPluginPost"), FNK_ERROR_OK);
    system.Pick(6000, 0, 0);
    ASSERT_EQ(parts(), 1u);
    // The plug-in made only the part. Its father is the component that the host put around the
    // run, and that component is what gets moved and undone below.
    const int post = model::store::Db().Ids(DB_PART)[0], component = models().GetFather(post);
    EXPECT_EQ(models().dbGetObjectType(component), DB_MACRO);
    EXPECT_NEAR(models().GetLength(post), 1100, 0.1);

    models().MoveObjects({component}, {0, 500, 0});  // it follows, by another run
    // The commit closes the move as an undo step of its own. The new run replaces the post, so the
    // count stays 1. The first undo takes back the move, the second the whole insertion, component
    // and part together.
    models().CommitChanges();
    EXPECT_EQ(parts(), 1u);
    system.Run("acmd_undo");
    system.Run("acmd_undo");
    EXPECT_EQ(parts(), 0u);
    EXPECT_EQ(model::store::Db().Count(DB_MACRO), 0u);
}

TEST(NetPlugins, MayAskForTheirInputThemselves) {
    System system;
    system.NewModel();
    const dotnet::HandlerGuard manager("RunTestManager", [](const dotnet::Call_s&) {
        announce("Pair", false, 0, "Pair");
        return 0;
    });
    // Subtracting 1 turns the export's 1 for success into the 0 that handlers return when all went
    // well.
    const dotnet::HandlerGuard start("StartPlugin", [](const dotnet::Call_s&) { return dotExportExecutePluginResult(1) - 1; });
    // The plug-in supplies its points here, so the test makes no picks. The first call hands over
    // one input of two points, and the call with isEnd closes the list.
    const dotnet::HandlerGuard define("DefinePluginInput", [](const dotnet::Call_s&) {
        dotPluginInputRecord_s input{};
        input.kind = 2;
        input.count = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, {6000, 0, 0}}, input.points);
        EXPECT_EQ(dotExportSetInput(&input), 1);
        input.isEnd = 1;
        dotExportSetInput(&input);
        return 0;
    });
    int points = 0;
    const dotnet::HandlerGuard run("RunPlugin", [&](const dotnet::Call_s&) {
        dotPluginInputRecord_s input{};
        input.index = 1;
        dotExportGetInput(&input);
        points = input.count;
        return dotExportSetPluginResult(1) - 1;
    });
    ASSERT_TRUE(InitPluginManager("Test", "RunTestManager"));
    system.Run("acmd_dotStartPlugin", "Pair");
    EXPECT_EQ(points, 2);
    // The run makes no part, yet its component is stored.
    EXPECT_EQ(model::store::Db().Count(DB_MACRO), 1u);
}

TEST(NetPicks, AreFetchedWhenTheUserIsReady) {
    System system;
    system.NewModel();
    // Static, so that the callback can count without a capture. It is set to 0 by hand because a
    // static keeps its value when the test is repeated in one process.
    static int calls;
    calls = 0;
    auto pick = std::make_unique<dotPickRecord_s>();
    pick->type = 0;
    pick->subKind = 1;
    // With isStart set the call only begins the pick and returns at once. The callback comes after
    // the second point, and the same record with isStart cleared then fetches the points.
    pick->isStart = 1;
    pick->finished = [] { ++calls; };
    ASSERT_EQ(dotExportUIObjectPick(pick.get()), 1);
    EXPECT_EQ(calls, 0);
    system.Pick(0, 0, 0);
    system.Pick(6000, 0, 0);
    EXPECT_EQ(calls, 1);
    pick->isStart = 0;
    EXPECT_EQ(dotExportUIObjectPick(pick.get()), 1);
    ASSERT_EQ(pick->pointCount, 2);
    EXPECT_EQ(pick->points.Get(1), (Vector_c{6000, 0, 0}));

    // A record holds 99 identifiers, so 150 of them come as 99 and 51.
    StorePickedIdentifiers(std::vector<int>(150, 99));
    pick->type = 2;
    std::string pages;
    const auto nextPage = [&] {
        // Both fields are cleared so that what is read comes from this call. The loop ends when
        // the export returns 0, which is the third call here.
        pick->idCount = pick->hasMore = 0;
        return dotExportUIObjectPick(pick.get());
    };
    while (nextPage()) pages += std::to_string(pick->idCount) + ' ';
    EXPECT_EQ(pages, "99 51 ");
    pick->type = 7;
    EXPECT_EQ(dotExportUIObjectPick(pick.get()), 0);
}

TEST(NetDesign, ReadsAndWritesTheComponentWhileItsMethodRuns) {
    System system;
    system.NewModel();
    // The creation writes the new id into the record, and 0 stands for a failure.
    const auto bar = [](const char* profile, const Vector_c& a, const Vector_c& b) {
        dotContour_t points{};
        dotPart_t part{};
        points.nPoints = dotWritePoints(std::vector{a, b}, points.points);
        part.head.type = DOT_BEAM;
        dotWrite(part.profile, profile);
        dotWrite(part.material, "S235JR");
        return dotExportCreatePart(&points, &part) ? part.head.object.id : 0;
    };
    const int column = bar("HEA240", {0, 0, 0}, {0, 0, 4000}), beam = bar("IPE400", {0, 0, 3000}, {6000, 0, 3000});
    models().SetAttribute(beam, "shear1", 75000.0);
    auto joint = std::make_unique<dotComponentRecord_s>();
    joint->head.type = DOT_CONNECTION;
    joint->number = 101;
    joint->main = column;
    joint->secondaryCount = 1;
    joint->secondaries[0] = beam;
    joint->upType = 99;
    ASSERT_EQ(dotExportCreateComponent(joint.get()), 1);
    const int id = joint->head.object.id;

    // Captured by reference, so each later assignment to error changes what the next run of the
    // handler reports.
    int error = 2, command = 0, missing = 0;
    dotJointStructure_t structure{};
    dotSecondaryFramingCondition_t secondary{};
    const dotnet::HandlerGuard design("TestDesign", [&](const dotnet::Call_s&) {
        dotExportGetCurrentCommand(&command);
        // An unknown name gives the smallest int, which a caller can tell from a real 0.
        dotExportGetIntValue("no such value", &missing);
        dotExportGetJointStructure(&structure);
        dotExportGetJointSecondaryFramingCondition(0, &secondary);
        dotExportSetIntValue("error", error);
        dotExportSetDoubleValue("tpl1", 22);
        dotExportCommitExcelChanges();
        return 0;
    });
    // With false the program runs only if the component asks for it, so command stays 0. With true
    // it runs in any case.
    EXPECT_EQ(RunComponentExternalDesign(id, "Test", "TestDesign", false), 0) << "nobody has asked for it";
    EXPECT_EQ(command, 0);
    EXPECT_EQ(RunComponentExternalDesign(id, "Test", "TestDesign", true), 2);
    EXPECT_EQ(std::tuple(command, missing, structure.primary, structure.secondaries[0], structure.number),
              std::tuple(1, -2147483647 - 1, column, beam, 101));
    EXPECT_EQ(std::tuple(secondary.part, dotRead(secondary.profile), secondary.end, secondary.shear), std::tuple(beam, "IPE400", 1, 75000));
    EXPECT_GT(secondary.framing, 0);
    // The handler wrote 22 during the design, and it is still on the component after the run has
    // ended.
    dotComponentAttribute_s thickness{"tpl1", 1, 0, 0, ""};
    int32_t component = id;
    EXPECT_EQ(dotExportGetComponentAttribute(&component, &thickness), 1);
    EXPECT_EQ(thickness.number, 22);
    // The reported error isn't passed on unchanged when it is large: 7 comes back as 3, whereas 2
    // came back as 2.
    error = 7;
    EXPECT_EQ(RunComponentExternalDesign(id, "Test", "TestDesign", true), 3);
    EXPECT_EQ(dotExportGetJointStructure(&structure), 0) << "nothing is designed now";

    error = 1;
    // The option names assembly and method, separated by a space. It lives in options shared by
    // the whole process, so it is cleared at the end of the part that needs it.
    optOptions_c::Get().SetString("QZ_DOT_EXCEL_PLUGIN", "Test TestDesign");
    const auto hasPlate = [](const char* profile) {
        return std::ranges::any_of(model::store::Db().Ids(DB_PART),
                                   [profile](int part) { return model::store::Db().Get<db_part_s>(part)->profile.starts_with(profile); });
    };
    // The thickness is set to 15 before each build, so a plate of 22 can come only from the
    // handler.
    const auto buildWith = [&](int isDesigned) {
        models().ApplyAttributes(id, {{"tpl1", "", 1, 15.0}, {"use_externaldesign", "", 0, isDesigned}});
        models().RunComponent(id);
    };
    buildWith(0);
    EXPECT_TRUE(hasPlate("PL15"));
    buildWith(1);
    EXPECT_TRUE(hasPlate("PL22")) << "it is built as its program wants it";
    // An error of 4 reported during a build ends up as status 2 on the joint.
    error = 4;
    buildWith(1);
    EXPECT_EQ(models().GetJointStatus(id), 2);
    optOptions_c::Get().SetString("QZ_DOT_EXCEL_PLUGIN", "");

    // The beam holds a text under this name. Writing a number to it leaves the text as it was,
    // while a name without a value takes the 7.
    models().SetAttribute(beam, "comment", std::string("painted"));
    const dotnet::HandlerGuard ofBeam("TestBeam", [](const dotnet::Call_s&) {
        dotExportSetIntValue("comment", 7);
        dotExportSetIntValue("no dialog's", 7);
        return dotExportCommitExcelChanges();
    });
    EXPECT_EQ(RunObjectExternalDesign(beam, "Test", "TestBeam", true), 1);
    std::string comment;
    int other = 0;
    EXPECT_TRUE(models().GetAttribute(beam, "comment", comment) && models().GetAttribute(beam, "no dialog's", other));
    EXPECT_EQ(std::pair(comment, other), std::pair(std::string("painted"), 7)) << "a number would take the place of the text";
}
