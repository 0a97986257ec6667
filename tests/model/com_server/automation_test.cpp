/*
 * Calls the program through the interface that it offers to other programs, directly by its method
 * tables and in one test over a socket, and checks what it does, refuses and tells. Object_c
 * creates one client object and returns the values of a call with the status last, 0 for success.
 * Much turns on whose work a step is: beams that a test adds itself count as the user's, those
 * made through an Object_c as the client's. The reason for a refusal is looked up in the log right
 * after the call.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "calvix/analysis.h"
#include "corpa/records/part.h"
#include "corpa/store/authors.h"
#include "fenestra/drive.h"
#include "fenestra/observer.h"
#include "fenestra/services.h"
#include "fundora/directory.h"
#include "model/com_server/analysis_callback.h"
#include "model/com_server/cross_section.h"
#include "scriva/macro.h"
#include "shell/startup/appl_script.h"
#include "support/model_support.h"
#include "support/socket_client.h"
#include "support/system.h"
#include "testing/testing_class.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

// Two of these made from the same class are two clients, each with its own selection and its own
// steps to undo. The destructor destroys the object, so hand it on by reference.
class Object_c {  // as other programs use it
public:
    // type is declared before object and so is set before create is called on it.
    explicit Object_c(cmrClass_s made) : type(std::move(made)), object(type.create()) {}
    ~Object_c() { type.destroy(object); }
    // Looks the method up by name and lays out one value per parameter, in the method's own order.
    // Inputs are in the result too, so positions count them: InsertMember takes 26, and its first
    // answer stands at 26.
    std::vector<cmrValue_t> Call(std::string_view name, std::vector<cmrValue_t> in = {}) {  // all values, then the status
        const auto& methods = type.interfaces.at(0).methods;
        const auto method = std::ranges::find(methods, name, &cmrMethod_s::name);
        if (method == methods.end()) {
            ADD_FAILURE() << name;
            // Nine default values let a test that reads back() or a low position go on after the
            // failure.
            return std::vector<cmrValue_t>(9);
        }
        std::vector<cmrValue_t> values;
        size_t used = 0;
        // An output starts as a placeholder of the kind its parameter declares: an array, a real
        // number for type 2, a text for type 3, otherwise a whole number. Too few inputs make
        // in.at throw.
        for (const cmrParameter_s& parameter : method->parameters) {
            if (!parameter.out)
                values.push_back(in.at(used++));
            else if (parameter.arrayCount)
                values.push_back(std::vector<int32_t>());
            else
                values.push_back(parameter.type == 2 ? cmrValue_t(0.) : parameter.type == 3 ? cmrValue_t(std::string()) : cmrValue_t(0));
        }
        const int status = method->function(object, values);
        values.push_back(status);
        return values;
    }

    cmrClass_s type;
    void* object;
};
using Values_t = std::vector<cmrValue_t>;

}  // namespace

TEST(Automation, TellsOfTheNextProfileOfASeries) {
    System system;
    system.NewModel();
    Object_c section(comMakeCrossSectionClass());
    // With 0.5 the series leads from HEA300 down to HEA280; with 1, further below, it leads back
    // up.
    EXPECT_EQ(section.Call("GetNextSection", {std::string("HEA300"), 0.5}).at(2), cmrValue_t(0));
    EXPECT_EQ(section.Call("GetName").at(0), cmrValue_t(std::string("HEA280")));
    EXPECT_EQ(section.Call("GetType").at(0), cmrValue_t(4));
    const std::pair<const char*, double> sizes[] = {{"GetH", 270}, {"GetB", 280}, {"GetTW", 8}, {"GetTF", 13}, {"GetR1", 24}};
    // The whole answer is compared, so the two values after the size, the status among them, must
    // be 0 as well.
    for (const auto& [name, size] : sizes) EXPECT_EQ(section.Call(name), (Values_t{size, 0, 0})) << name;
    EXPECT_EQ(section.Call("GetCrossSectionProperty", {std::string("EDGE_FOLD")}).back(), cmrValue_t(1));
    section.Call("GetNextSection", {std::string("HEA280"), 1.});
    EXPECT_EQ(section.Call("GetName").at(0), cmrValue_t(std::string("HEA300")));
}

TEST(Automation, HandsMembersToAnImportThatRuns) {
    Values_t member;
    const size_t texts[] = {1, 12, 13, 14, 25}, integers[] = {0, 2};
    // Every argument carries its own position as its value, so a field filled from the wrong
    // argument shows at once: taken.end.x must be 6 because it comes from argument 6.
    for (size_t i = 0; i < 26; ++i)
        member.push_back(std::ranges::count(texts, i)      ? cmrValue_t(std::to_string(i))
                         : std::ranges::count(integers, i) ? cmrValue_t(int32_t(i))
                                                           : cmrValue_t(double(i)));
    Object_c engine(comMakeAnalysisCallbackClass());
    EXPECT_EQ(engine.Call("InsertMember", member).at(26), cmrValue_t(-1));
    ImportedMember_s taken;
    auto& callback = analysis::Analysis_i::Get()->Callbacks().importedMember;
    // The callback refers to the local taken, so it must be cleared before this test ends; the
    // mode is set back as well.
    callback = [&](const ImportedMember_s& given) {
        taken = given;
        return true;
    };
    SetAnalysisCallbackMode(2);
    EXPECT_EQ(engine.Call("InsertMember", member).at(26), cmrValue_t(1));
    SetAnalysisCallbackMode(1);
    callback = nullptr;
    EXPECT_EQ(taken.end.x, 6);
    EXPECT_EQ(taken.orientation.z, 11);
    EXPECT_EQ(taken.profile + ' ' + taken.material + ' ' + taken.cardinalPoint, "12 14 25");
    EXPECT_EQ(taken.endOffset.x, 18);
}

TEST(Automation, DrivesTheModel) {
    System system;
    system.NewModel();
    const int beam = addBeam(0);
    Object_c api(qztMakeTestingClass());
    EXPECT_EQ(api.type.interfaces[0].methods.size(), 45u);
    const cmrValue_t savepoint = api.Call("CreateSavepoint").at(0);
    // The first number is how many copies, then comes the shift in x, y and z, and the number
    // before the array is its length.
    EXPECT_EQ(api.Call("Copy", {1, 0., 500., 0., 1, std::vector<int32_t>{beam}}).back(), cmrValue_t(0));
    EXPECT_EQ(api.Call("SelectAllObjects", {std::string("standard")}).back(), cmrValue_t(0));
    const Values_t selected = api.Call("GetSelectedObjects");
    EXPECT_EQ(int(std::get<std::vector<int32_t>>(selected.at(1)).size()), std::get<int32_t>(selected.at(0)));
    EXPECT_GE(std::get<int32_t>(selected.at(0)), 2);
    EXPECT_EQ(api.Call("RollbackToSavepoint", {savepoint}).back(), cmrValue_t(0));
    // The rollback leaves the savepoint in place, so it can be deleted once; the second deletion
    // finds nothing and gets 1.
    EXPECT_EQ(api.Call("DeleteSavepoint", {savepoint}).back(), cmrValue_t(0));
    EXPECT_EQ(api.Call("DeleteSavepoint", {savepoint}).back(), cmrValue_t(1));
}

TEST(Automation, TellsWhyItRefuses) {
    System system;
    system.NewModel();
    const int beam = addBeam(0);
    Object_c api(qztMakeTestingClass());
    // The reason is a piece of the log message that must come with the refusal. A model with one
    // beam has no object 88888, and a copy count of 0 is less than 1.
    const struct {
        const char* method;
        Values_t arguments;
        std::string reason;
    } refused[] = {
        {"CreateConnection", {std::string("No such"), beam, 1, std::vector<int32_t>{beam}}, "named by its number"},
        {"CreateConnection", {std::string("144"), beam, 1, std::vector<int32_t>{88888}}, "no object 88888"},
        {"SetObjectParameterString", {beam, std::string("USER_FIELD_1"), std::string("H-4711")}, "only connections"},
        {"SetValue", {std::string("any"), 1}, "does nothing"},
        {"Copy", {0, 0., 500., 0., 1, std::vector<int32_t>{beam}}, "less than 1"},
        {"Move", {0., 500., 0., 0, std::vector<int32_t>{}}, "no objects"},
        {"AutoConnect", {1, std::vector<int32_t>{beam}}, "none of these parts"},
        {"RunMacro", {std::string("/no/such.lua")}, "no macro"},
        {"SelectAllObjects", {std::string("none such")}, "no selection filter"},
    };
    for (const auto& [method, arguments, reason] : refused) {
        EXPECT_EQ(api.Call(method, arguments).back(), cmrValue_t(1)) << method;
        EXPECT_NE(system.TakeLog().find(reason), std::string::npos) << method;
    }
}

TEST(Automation, LeavesNoModelInWhichOthersHaveUnsavedWork) {
    System system;
    system.NewModel();
    const std::string model = db_get_project_directory_name();
    const int column = addBeam(0);
    Object_c api(qztMakeTestingClass());
    const auto copy = [&] { return api.Call("Copy", {1, 0., 500., 0., 1, std::vector<int32_t>{column}}).back(); };
    const auto open = [&] { return api.Call("OpenModel", {model}).back(); };
    const auto parts = [] { return model::store::Db().Ids(DB_PART).size(); };
    const cmrValue_t done = 0, refused = 1;

    // Two kinds of unsaved work now lie in the model, the user's column and the client's copy. The
    // column is enough to refuse both opening and leaving.
    EXPECT_EQ(copy(), done);
    EXPECT_EQ(open(), refused) << "its own work came on top of the user's";
    EXPECT_EQ(api.Call("ExitProgram", {0}).back(), refused);
    EXPECT_EQ(parts(), 2u);
    EXPECT_EQ(api.Call("SaveModel", {std::string()}).back(), done);

    EXPECT_EQ(copy(), done);
    // The copy made since the save is the third part. It is the client's own, so opening may drop
    // it and brings back the two that were saved.
    EXPECT_EQ(open(), done) << "a client may give up what it has done itself";
    EXPECT_EQ(parts(), 2u);
    // This beam does not come through api and so counts as the user's, which blocks opening again.
    addBeam(0);
    EXPECT_EQ(open(), refused);
    EXPECT_EQ(parts(), 3u);
}

TEST(Automation, TakesBackOnlyWhatItHasDoneItself) {
    System system;
    system.NewModel();
    const int beam = addBeam(0);
    writeFile(system / "undo.lua", "action('Undo')");
    writeFile(system / "leave.lua", "action('FileNew') push('close_confirm_dialog', 'close_confirm_forget')");
    Object_c api(qztMakeTestingClass()), other(qztMakeTestingClass());
    const cmrValue_t done = 0, refused = 1;
    const auto copy = [&](Object_c& client) { return client.Call("Copy", {1, 0., 500., 0., 1, std::vector<int32_t>{beam}}).back(); };
    const auto parts = [] { return model::store::Db().Ids(DB_PART).size(); };

    ASSERT_EQ(copy(api), done);
    // The last step is api's, so another client of the same class may not undo it.
    EXPECT_EQ(other.Call("Undo").back(), refused);
    EXPECT_EQ(parts(), 2u);
    EXPECT_EQ(api.Call("Undo").back(), done);
    EXPECT_EQ(parts(), 1u);
    const cmrValue_t savepoint = api.Call("CreateSavepoint").at(0);
    // Now the user's beam lies on top of the savepoint, and each of the four ways back below would
    // take it along.
    addBeam(1000);
    for (const auto& [method, arguments] : {std::pair<const char*, Values_t>{"Undo", {}},
                                            {"RollbackToSavepoint", {savepoint}},
                                            {"RunMacro", {system / "undo.lua"}},
                                            {"RunMacro", {system / "leave.lua"}}}) {
        EXPECT_EQ(api.Call(method, arguments).back(), refused) << method;
        EXPECT_NE(system.TakeLog().find("the user"), std::string::npos) << method;
        EXPECT_EQ(parts(), 2u) << method;
    }
    // SetAuthor returns the author before it, who must be put back before the user's own undo
    // below.
    const int user = model::store::SetAuthor(1000);
    EXPECT_FALSE(model::store::MayStep(model::store::Db(), 0, {})) << "as the drawing editor asks before its changes are given up";
    model::store::SetAuthor(user);
    EXPECT_TRUE(drive::RunAction("Undo")) << "the user may take back all";
    EXPECT_EQ(parts(), 1u);

    // One point of the beam is given and the second is awaited. The refused undo must leave this
    // input alone, so that the last point still completes the beam.
    for (const char* line : {"action CreateBeam", "keyin 0,3000"}) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    EXPECT_EQ(api.Call("RunMacro", {system / "undo.lua"}).back(), refused) << "he has begun a beam";
    EXPECT_TRUE(vgRunScriptLine("keyin 6000,3000", nullptr));
    EXPECT_EQ(parts(), 2u);
}

TEST(Automation, LeavesTheModelToAMacroUntilItHasEnded) {
    System system;
    system.NewModel();
    writeFile(system / "slow.lua",
              R"(run("acmd_create_column", "", "pos#0:0:0") wait(5500) run("acmd_create_column", "", "pos#6000:0:0"))");
    Object_c api(qztMakeTestingClass());
    const auto parts = [] { return model::store::Db().Ids(DB_PART).size(); };
    // The savepoint has to come first, since CreateSavepoint is refused while the macro runs.
    const cmrValue_t done = 0, refused = 1, savepoint = api.Call("CreateSavepoint").at(0);

    // The call returns during the wait between the two columns, so just the first one stands.
    EXPECT_EQ(api.Call("RunMacro", {system / "slow.lua"}).back(), done) << "it has begun";
    ASSERT_EQ(parts(), 1u);
    for (const auto& [method, arguments] : {std::pair<const char*, Values_t>{"RollbackToSavepoint", {savepoint}},
                                            {"Undo", {}},
                                            {"CreateSavepoint", {}},
                                            {"SaveModel", {std::string()}},
                                            {"OpenModel", {db_get_project_directory_name()}}}) {
        EXPECT_EQ(api.Call(method, arguments).back(), refused) << method;
        EXPECT_NE(system.TakeLog().find("a macro is running"), std::string::npos) << method;
        EXPECT_EQ(parts(), 1u) << method;
    }
    while (api.Call("MacroIsRunning").at(0) == cmrValue_t(1)) das_processevents(10);
    // The loop above processes events so that the macro can get past its wait and place the second
    // column.
    EXPECT_EQ(parts(), 2u);
    EXPECT_EQ(api.Call("RollbackToSavepoint", {savepoint}).back(), done);
    EXPECT_EQ(parts(), 0u);
}

TEST(Automation, TellsItsClientWhatGoesWrongAndNobodyElse) {
    System system;
    system.NewModel();
    const std::string beam = std::to_string(addBeam(0));
    writeFile(system / "draw.lua", "objects(" + beam + ") action('CreateSinglePartDrawings')");
    // Arguments are JSON here, where an array goes without the length that the direct calls put
    // before it. The order of the rows matters: MacroIsRunning repeats the reason of the macro run
    // just before it. Status 0 can still come with a message, as for the report on parts that are
    // not numbered.
    const struct {
        std::string method, arguments;
        int status;
        const char* told;
    } calls[] = {
        {"CreateReport", R"("part_list",0)", 0, "numbers that are not up to date"},
        {"RunMacro", '"' + system / "draw.lua" + '"', 1, "Numbering not up to date"},
        {"MacroIsRunning", "", 1, "Numbering not up to date"},
        {"CreateCastUnitDrawings", "", 0, "no drawing was made"},
        {"Move", "0,500,0,[" + beam + ",88888]", 1, "no object 88888"},
        {"Move", "0,500,0,[]", 1, "names no objects"},
        {"Copy", "0,0,500,0,[" + beam + "]", 1, "less than 1"},
        {"AutoConnect", '[' + beam + ']', 1, "joined already"},
    };
    // These are static so that the lambdas handed to the script step can reach them without
    // capturing anything.
    static std::string printed;
    static std::function<void()> ask;
    SocketClient client;
    ASSERT_TRUE(client.isConnected);
    const std::string program = client.Result("create", R"({"class":"TestingApiVG210"})");
    for (const auto& [method, arguments, status, told] : calls) {
        std::string answer;
        // Refers to variables of this round and is set anew in the next, so it must run within the
        // round.
        ask = [&] {
            answer = client.Result("call", R"({"object":)" + program + R"(,"method":")" + method + R"(","arguments":[)" + arguments + "]}");
        };
        // The client's call comes while a script step is under way. The step must still succeed,
        // and whatever it prints is gathered in printed, which has to stay empty.
        EXPECT_TRUE(vgRunScriptStep(
            "wait", [] { ask(); }, [](const char* text) { printed += text; }))
            << method << ": a script goes on";
        EXPECT_NE(answer.find(told), std::string::npos) << method << ' ' << answer;
        EXPECT_NE(answer.find("\"status\":" + std::to_string(status)), std::string::npos) << method << ' ' << answer;
    }
    EXPECT_EQ(printed, "");
}

TEST(Automation, HearsOfStepsOfAMacroThatWereRefused) {
    System system;
    system.NewModel();
    // A script can meet a refused step in three ways: assert stops it, an unchecked step is passed
    // over but still gives status 1, and a script that checks the result and exits with 0 gets 0.
    // The text one:3 names the file and its third line, where the step is put in.
    const struct {
        const char* step;
        int status;
        const char* told;
        bool goesOn;
    } macros[] = {
        {"assert(push('part_attrib', 'modify'))", 1, R"(one:3: push("part_attrib", "modify"))", false},
        {"push('part_attrib', 'modify')", 1, R"(one:3: push("part_attrib", "modify"))", true},
        {"if not push('part_attrib', 'modify') then close('part_attrib') exit(0) end", 0, "HEA301", false},
    };
    for (const auto& [step, status, told, goesOn] : macros) {
        const int beam = addBeam(0);
        writeFile(system / "one.lua", "objects(" + std::to_string(beam) + R"() action('PartProperties')
            set('part_attrib', 'profile', 'HEA301')
            )" + step + R"(
            set('part_attrib', 'profile', 'HEA300') set('part_attrib', 'name', 'H-4711')
            push('part_attrib', 'modify') close('part_attrib'))");
        system.TakeLog();
        EXPECT_EQ(Object_c(qztMakeTestingClass()).Call("RunMacro", {system / "one.lua"}).back(), cmrValue_t(status)) << step;
        EXPECT_NE(system.TakeLog().find(told), std::string::npos) << step;
        EXPECT_EQ(model::store::Db().Get<db_part_s>(beam)->name == "H-4711", goesOn) << step;
    }
}

TEST(Automation, TellsAUserWhichStepsOfHisMacroWereRefused) {
    System system;
    system.NewModel();
    writeFile(system / "one.lua", R"(action('ColumnProperties')
        set('column_attrib', 'profile', 'HEA101')
        push('column_attrib', 'modify'))");
    // Run by the user, the macro puts the refused step to him as a question; that no answer is
    // left over proves that it was asked.
    drive::Answer("HEA101", 1);
    EXPECT_EQ(MacroRunAndWait(system / "one.lua"), 0);
    EXPECT_EQ(drive::UnusedAnswers(), 0);
}

TEST(Automation, LeavesAUserAlone) {
    System system;
    system.NewModel();
    const int his = addBeam(0), other = addBeam(0);
    selt_select_object(SELT_ADD, his, 0, sel_get_object_select_type(his));
    writeFile(system / "bad.lua", "objects(" + std::to_string(other) + ")\naction('Nonsense')");
    writeFile(system / "name.lua", "objects(" + std::to_string(other) + R"()
        action('PartProperties') set('part_attrib', 'name', 'H-4711') push('part_attrib', 'modify') close('part_attrib'))");
    // Any question that is put during the calls fails the test; it is answered with 0 so that the
    // run goes on.
    struct Window_c : fenestra::Observer_i {
        Window_c() { Attach(this); }
        ~Window_c() override { Detach(this); }
        std::optional<int> OnQuestion(const fenestra::Question_s& question) override {
            ADD_FAILURE() << question.message;
            return 0;
        }
    } const window;

    Object_c api(qztMakeTestingClass());
    const struct {
        const char* method;
        Values_t arguments;
        int status;
        const char* told;
    } calls[] = {
        {"CreateReport", {std::string("part_list"), 0}, 0, ""},
        {"CreateReportEx", {std::string("no such")}, 0, ""},
        {"ClashCheck", {2, std::vector<int32_t>{his, other}}, 0, ""},
        {"Copy", {1, 0., 500., 0., 1, std::vector<int32_t>{other}}, 0, ""},
        {"RunMacro", {system / "bad.lua"}, 1, "bad:2: action(\"Nonsense\")"},
        {"MacroIsRunning", {}, 1, ""},
        {"RunMacro", {system / "name.lua"}, 0, ""},
        {"MacroIsRunning", {}, 0, ""},
        {"SelectAllObjects", {std::string("standard")}, 0, ""},
    };
    // The calls work on and even select other objects, yet after each the user's selection must be
    // the one beam he chose. An empty text is found in any log, so those rows check just status
    // and selection.
    for (const auto& [method, arguments, status, told] : calls) {
        EXPECT_EQ(api.Call(method, arguments).back(), cmrValue_t(status)) << method << ' ' << system.TakeLog();
        EXPECT_NE(system.TakeLog().find(told), std::string::npos) << method;
        EXPECT_EQ(selt_get_selected_ids(), std::vector{his}) << method;
    }
    // What SelectAllObjects chose belongs to api, while a new client sees the one beam that the
    // user has selected.
    EXPECT_GT(std::get<int32_t>(api.Call("GetSelectedObjects").at(0)), 1) << "what it has selected itself is its own";
    EXPECT_EQ(std::get<int32_t>(Object_c(qztMakeTestingClass()).Call("GetSelectedObjects").at(0)), 1);
    EXPECT_EQ(model::store::Db().Get<db_part_s>(other)->name, "H-4711");
    EXPECT_NE(model::store::Db().Get<db_part_s>(his)->name, "H-4711");
}

TEST(Automation, LeavesTheDialogsOfTheUserToHim) {
    System system;
    system.NewModel();
    const int his = addBeam(0), other = addBeam(0);
    const std::string nameBefore = model::store::Db().Get<db_part_s>(other)->name;
    writeFile(system / "name.lua", "objects(" + std::to_string(other) + R"()
        action('PartProperties') set('part_attrib', 'name', 'H-4712') push('part_attrib', 'modify') close('part_attrib'))");
    writeFile(system / "close.lua", "close('part_attrib')");
    writeFile(system / "half.lua", "action('ColumnProperties') action('Nonsense')");
    selt_select_object(SELT_ADD, his, 0, sel_get_object_select_type(his));
    ASSERT_TRUE(drive::RunAction("PartProperties"));
    ASSERT_TRUE(drive::Type("part_attrib", "name", "half typed"));

    Object_c api(qztMakeTestingClass());
    // One macro would fill in the user's open dialog, the other close it; both are refused, and
    // the typed text remains.
    for (const char* macro : {"name.lua", "close.lua"}) {
        EXPECT_EQ(api.Call("RunMacro", {system / macro}).back(), cmrValue_t(1)) << macro;
        EXPECT_NE(system.TakeLog().find("the user has the dialog"), std::string::npos) << macro;
        EXPECT_EQ(drive::Text("part_attrib", "name"), "half typed") << macro;
    }
    EXPECT_EQ(model::store::Db().Get<db_part_s>(other)->name, nameBefore);
    EXPECT_EQ(api.Call("RunMacro", {system / "half.lua"}).back(), cmrValue_t(1));
    EXPECT_EQ(drive::Dump("column_attrib"), "") << "what a broken macro has opened is closed";

    ASSERT_TRUE(drive::CloseFrame("part_attrib"));
    EXPECT_EQ(api.Call("RunMacro", {system / "name.lua"}).back(), cmrValue_t(0)) << system.TakeLog();
    EXPECT_EQ(model::store::Db().Get<db_part_s>(other)->name, "H-4712");
}

TEST(Automation, WritesNcFiles) {
    System system;
    system.NewModel();
    addBeam(0);
    Object_c api(qztMakeTestingClass());
    // The same call fails before Numbering and succeeds after it, so clients must keep this order.
    EXPECT_EQ(api.Call("CreateNCFiles", {0}).back(), cmrValue_t(1)) << "nothing is numbered";
    EXPECT_EQ(api.Call("Numbering", {1, 0}).back(), cmrValue_t(0));
    EXPECT_EQ(api.Call("CreateNCFiles", {0}).back(), cmrValue_t(0));
    EXPECT_FALSE(std::filesystem::is_empty(db_get_project_directory_name() + "/DSTV_Profiles"));
}
