// An engineer loads the tip of a cantilever, and has the loads combined by the Eurocode. The moments are worked out by hand.

#include <gtest/gtest.h>

#include <set>

#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_groups.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "calvix/records.h"
#include "calvix/result_store.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "support/steps.h"

namespace drive = fenestra::drive;

namespace {

constexpr char table[] = "dia_all_combinations", point[] = "diaLoadMPointLoad", groups[] = "diaLoadMLoadGroups";

// Helpers shared by the tests, which build on one another through the current model. A test clamps
// and analyses a beam by calling Cantilever, drawing its point loads, then calling Analyse, which
// picks up the point loads that exist at that moment. A load drawn later would be missing from the
// analysis model. Combinations are generated after that, and MomentAtStart reads one of them.
class Loads : public Steps {
protected:
    static Ids_t All(int type) { return productmodel::Structural().ObjectIds(type); }

    // Point loads are left out, as the test that compares this count before and after drawing
    // makes line, area and uniform loads.
    static size_t Count() {
        size_t count = 0;
        for (const int type : {DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD}) count += All(type).size();
        return count;
    }

    // Weightless, clamped at its start
    int Cantilever() {
        // The span of 3000 mm gives the lever arm of 3 m in the expected moments. The clamp and
        // the removal of the self weight follow in Analyse. Taking the first part assumes that the
        // model held none before, and at() throws if the beam was not made.
        system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:0:0", "pos#3000:0:0"});
        return All(DB_PART).at(0);
    }
    analysis::AnalysisModel_i* Analyse(int beam) {
        analysis::Analysis_i& library = *analysis::Analysis_i::Get();
        auto fresh = library.NewModel();
        fresh->SetName("Frame");
        // The set takes over the new model and hands back an id, by which the pointer is fetched
        // again. The tests use that pointer without owning it.
        analysis::AnalysisModel_i* const model = library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(fresh)));
        Ids_t objects = All(DB_POINT_LOAD);
        objects.push_back(beam);
        model->AddObjects(objects, true);
        analysisActivateModel(model->GetId());
        db_analysis_part_s part;
        // The analysis model keeps its own record for the beam, so the id of the drawn part has to
        // be translated first. Reading the whole record before changing one field keeps the other
        // fields as they were when it is written back.
        part.id = model->FindPart(beam);
        const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
        EXPECT_TRUE(records->Read(part));
        // With the self weight on, the moment at the clamp would exceed the one worked out from
        // the point loads alone.
        part.selfWeight = false;
        EXPECT_TRUE(records->Update(part));
        models().CommitChanges();
        // The beam is selected first so that the dialog modifies it. One fixed end makes it a
        // cantilever, and without a support it could not carry the loads at all.
        Do({("objects " + std::to_string(beam)).c_str(), "action AnalysisPartProperties",
            "set analysis_part_beam_dialog restraint_combination1 \"Support fixed\"", "push analysis_part_beam_dialog modify",
            "push analysis_part_beam_dialog cancel"});
        return model;
    }
    // Runs the analysis anew on each call, so factors edited since the last call count. Returns
    // the larger size of the two bending moments, without its sign.
    static double MomentAtStart(analysis::AnalysisModel_i& model, int combination) {  // kNm
        bool success = false;
        EXPECT_TRUE(model.Run(0, success) && success);
        Result_s wanted;
        wanted.object = model.GetMembers().at(0);
        // A combination is asked for by its negated id in the field that otherwise names a load
        // case.
        wanted.loadCase = -combination;
        double most = 0;
        // Which of the two axes carries the moment depends on how the section is turned, so both
        // are read and the larger is kept.
        for (const int type : {analysis::VALUE_BENDING_Y, analysis::VALUE_BENDING_Z}) {
            wanted.valueType = type;
            EXPECT_TRUE(analysis::Analysis_i::Get()->OpenTransfer(&model, "", 0, {}));
            EXPECT_EQ(analysis::Analysis_i::Get()->QueryResult(wanted), 1);
            analysis::Analysis_i::Get()->CloseTransfer();
            most = std::max(most, std::abs(wanted.value));
        }
        // From Nmm to kNm: 79.5e6 becomes 79.5.
        return most / 1e6;
    }
};

}  // namespace

TEST_F(Loads, OfACantileverAreCombinedToTheMomentWorkedOutByHand) {
    const int beam = Cantilever();
    // Puts 10 kN downwards on the tip, in the given load group. The dialog takes kN, while the
    // record read back below holds -10000 N.
    const auto load = [&](const char* group) {
        Do({"action PointLoadProperties"});
        EXPECT_TRUE(drive::Choose(point, "optmnu_load_group", group)) << drive::Dump(point);
        EXPECT_TRUE(drive::Type(point, "loadm_Pz_input", "-10"));
        system.Press(point, "apply");
        Do({"action CreatePointLoad", "keyin 3000,0,0"});
    };
    load("Permanent");
    load("Live load");
    const Ids_t loads = All(DB_POINT_LOAD);
    ASSERT_EQ(loads.size(), 2);
    db_load_s first;
    ASSERT_TRUE(models().ReadObjectRecord(loads[0], DB_POINT_LOAD, first));
    EXPECT_EQ(first.magnitudes[0], (Vector_c{0, 0, -10000}));

    analysis::AnalysisModel_i* const model = Analyse(beam);
    Do({"action LoadCombinations"});
    system.Press(table, "generate");
    system.Press("dia_load_combination_generation_ec", "ok");
    const std::string shown = drive::Dump(table);
    EXPECT_NE(shown.find("1.00x1.35"), shown.npos) << shown;
    LoadCombination_c found;
    model->BeginCombinations();
    // Looks for the permanent group at 1.15 beside one other group at 1.5. The second group is
    // copied from the combination itself, so whichever it is will match. A combination with the
    // permanent load alone at 1.35 has one entry and fails on length, and 0.9 G + 1.5 Q fails on
    // the factor.
    for (LoadCombination_c each; model->NextCombination(each);)
        if (each.entries == std::vector<CombinationEntry_s>{{first.loadGroup, 1, 1, 1.15}, {each.entries.back().group, 1, 1, 1.5}})
            found = each;
    model->EndCombinations();
    ASSERT_GT(found.id, 0) << shown;
    EXPECT_EQ(model->GetCombinationCount(), 3) << "1.35 G, 1.15 G + 1.5 Q, 0.9 G + 1.5 Q";
    // 3 m * (11.5 + 15) kN = 79.5 kNm.
    EXPECT_NEAR(MomentAtStart(*model, found.id), 3 * (10 * 1.15 + 10 * 1.5), 0.01);

    // Typed by hand, the cells of another row give the same
    EXPECT_TRUE(drive::EditCell(table, "combinations", 1, "Column_Load1", "1.2"));
    // A cell accepts a product as well as a plain number, here with a capital X: 0.7 * 1.5 = 1.05.
    // The moment becomes 3 * (12 + 10.5) = 67.5 kNm.
    EXPECT_TRUE(drive::EditCell(table, "combinations", 1, "Column_Load2", "0.7X1.5"));
    system.Press(table, "ok");
    EXPECT_NEAR(MomentAtStart(*model, 1), 3 * (10 * 1.2 + 10 * 0.7 * 1.5), 0.01);

    Do({"action LoadCombinations"});
    // Removal shows in the model at once, before the dialog is confirmed, and cancel has to bring
    // the three combinations back.
    system.Press(table, "remove_all");
    EXPECT_EQ(model->GetCombinationCount(), 0);
    system.Press(table, "cancel");
    EXPECT_EQ(model->GetCombinationCount(), 3);
}

TEST_F(Loads, OfOneKindLeadTogether) {  // two floors of offices under snow
    // The added group is addressed as row 5, which depends on how many groups a new model starts
    // with.
    Do({"action LoadGroups", "push diaLoadMLoadGroups add_group",
        "cell diaLoadMLoadGroups diaLoadMGroupTable 5 GroupTypeCol \"Live load B: offices\"",
        "cell diaLoadMLoadGroups diaLoadMGroupTable 5 GroupNameCol \"Upper floor\"", "push diaLoadMLoadGroups ok", "action Options",
        "select dia_option_settings listCategory 6", "set dia_option_settings CombinationFactorClassB0 0.55",
        "push dia_option_settings ok"});
    const int beam = Cantilever();
    for (const char* line : {"set diaLoadMPointLoad optmnu_load_group \"Live load\"",
                             "set diaLoadMPointLoad optmnu_load_group \"Upper floor\"", "set diaLoadMPointLoad optmnu_load_group Snow"})
        Do({"action PointLoadProperties", line, "push diaLoadMPointLoad ok", "action CreatePointLoad", "keyin 3000,0,0", "key 27"});
    analysis::AnalysisModel_i* const model = Analyse(beam);
    Do({"action LoadCombinations"});
    system.Press(table, "generate");
    system.Press("dia_load_combination_generation_ec", "ok");
    // Sorting the products makes the order of the entries irrelevant, and the set folds
    // combinations with equal factors into one.
    std::set<std::vector<double>> factors;  // of those that count all three
    model->BeginCombinations();
    for (LoadCombination_c each; model->NextCombination(each);) {
        std::vector<double> products;
        for (const CombinationEntry_s& entry : each.entries) products.push_back(entry.Product());
        std::ranges::sort(products);
        if (products.size() == 3) factors.insert(products);
    }
    model->EndCombinations();
    // With snow leading, both floors are reduced to 0.55 * 1.5 = 0.825. With the floors leading,
    // both stand at 1.5 and snow falls to 0.75. If one floor led without the other, a third set of
    // 0.75, 0.825 and 1.5 would appear.
    EXPECT_EQ(factors, (std::set<std::vector<double>>{{0.55 * 1.5, 0.55 * 1.5, 1.5}, {0.5 * 1.5, 1.5, 1.5}})) << drive::Dump(table);
}

TEST_F(Loads, OfACranePushToOneSideOrToTheOther) {  // always with its weight
    const int beam = Cantilever();
    // All three groups share the compatible number 3, which ties them together, while the 4 shared
    // by Left and Right keeps those two apart. Weight has 0 there and so excludes neither.
    for (const std::string name : {"Weight", "Left", "Right"}) {
        const std::string cell = "cell diaLoadMLoadGroups diaLoadMGroupTable " + name;
        // The new row is found by the name "Group 1" and renamed at once, after which the
        // remaining cells are reached by the new name.
        Do({"action LoadGroups", "push diaLoadMLoadGroups add_group", "cell diaLoadMLoadGroups diaLoadMGroupTable \"Group 1\" Name " + name,
            cell + " Type \"Variable load 1\"", cell + " Compatible 3", cell + " Incompatible " + (name == "Weight" ? "0" : "4"),
            "push diaLoadMLoadGroups ok", "action PointLoadProperties", "set diaLoadMPointLoad optmnu_load_group " + name,
            "push diaLoadMPointLoad ok", "action CreatePointLoad", "keyin 3000,0,0", "key 27"});
    }
    analysis::AnalysisModel_i* const model = Analyse(beam);
    Do({"action LoadCombinations"});
    system.Press(table, "generate");
    system.Press("dia_load_combination_generation_ec", "ok");
    // The last three ids are taken as Weight, Left and Right, which relies on the ids being listed
    // in order of creation.
    const Ids_t all = All(DB_LOADGROUP), crane(all.end() - 3, all.end());
    std::set<Ids_t> made;
    model->BeginCombinations();
    for (LoadCombination_c each; model->NextCombination(each);) {
        Ids_t together;
        for (const CombinationEntry_s& entry : each.entries) together.push_back(entry.group);
        made.insert(together);
    }
    model->EndCombinations();
    EXPECT_EQ(made, (std::set<Ids_t>{{crane[0], crane[1]}, {crane[0], crane[2]}})) << drive::Dump(table);
}

TEST_F(Loads, ThatActThereAlreadyAreToldWhicheverWayTheyWereDrawn) {
    // Each case draws a load through points, then the same outline through again. For the first
    // area load the fourth corner follows from the three given: 0 + 7000 - 8000 = -1000 and 0 +
    // 9000 - 1000 = 8000, which is the second point of the other drawing. Where the values differ
    // between ends or corners, starting from the opposite side swaps them, so that load is a
    // different one. Earlier loads stay in the model, so the unequal cases lie at heights of their
    // own.
    const struct {
        const char *action, *dialog;
        std::vector<const char*> values, points, again;
        bool isTold;
    } cases[] = {{"LineLoad", "diaLoadMLineLoad", {"loadm_pz1_input -8"}, {"0,0,0", "6000,0,0"}, {"6000,0,0", "0,0,0"}, true},
                 {"LineLoad",
                  "diaLoadMLineLoad",
                  {"LoadFormOptionmenu Trapezoid", "loadm_pz2_input -4"},
                  {"0,0,1", "6000,0,1"},
                  {"6000,0,1", "0,0,1"},
                  false},
                 {"AreaLoad",
                  "diaLoadMAreaLoad",
                  {"loadm_pz1_input -5", "loadm_pz2_input -5", "loadm_pz3_input -5", "loadm_pz4_input -5"},
                  {"0,0,0", "8000,1000,0", "7000,9000,0"},
                  {"7000,9000,0", "-1000,8000,0", "0,0,0"},
                  true},
                 {"AreaLoad",
                  "diaLoadMAreaLoad",
                  {"loadm_pz1_input -9", "loadm_pz3_input -5"},
                  {"0,0,50", "8000,0,50", "8000,9000,50"},
                  {"8000,9000,50", "0,9000,50", "0,0,50"},
                  false},
                 {"UniformLoad",
                  "diaLoadMDistributedLoad",
                  {"loadm_pz1_input -5"},
                  {"0,0,0", "8000,0,0", "9000,4000,0", "8000,8000,0", "0,0,0"},
                  {"8000,8000,0", "9000,4000,0", "8000,0,0", "0,0,0", "8000,8000,0"},
                  true}};
    for (const auto& [action, dialog, values, points, again, isTold] : cases) {
        const std::string name = action;
        Do({("action " + name + "Properties").c_str()});
        for (const char* value : values) Do({("set " + std::string(dialog) + ' ' + value).c_str()});
        Do({("push " + std::string(dialog) + " ok").c_str()});
        const auto draw = [&](const std::vector<const char*>& way) {
            Do({("action Create" + name).c_str()});
            for (const char* p : way) Do({("keyin " + std::string(p)).c_str()});
            Do({"action Interrupt"});
        };
        draw(points);
        constexpr int deleteIt = 2;
        // Queued after the first drawing, so that it meets the question raised by the second. If
        // the question comes, the answer is used up and the count stays the same. If not, one load
        // is added and the answer is left over.
        drive::Answer("Similar objects stand already", deleteIt);
        const size_t before = Count();
        draw(again);
        EXPECT_EQ(Count(), isTold ? before : before + 1) << name << ' ' << values[0];
        EXPECT_EQ(drive::UnusedAnswers(), isTold ? 0 : 1) << name << ' ' << values[0];
    }
}

TEST_F(Loads, AreUniformUntilAnotherCornerIsTyped) {
    // Types into the dialog and reads all four corners back. The calls build on one another, each
    // starting from the values the last one left.
    const auto expectCorners = [](std::initializer_list<const char*> typed, const char* values) {
        Do({"action AreaLoadProperties"});
        for (const char* value : typed) Do({("set diaLoadMAreaLoad loadm_pz" + std::string(value)).c_str()});
        std::string shown;
        for (const char* corner : {"1", "2", "3", "4"})
            shown += drive::Text("diaLoadMAreaLoad", ("loadm_pz" + std::string(corner) + "_input").c_str()) + ' ';
        EXPECT_EQ(shown, values);
    };
    expectCorners({"1_input 0", "2_input 0", "3_input 0", "4_input 0"}, "0.00 0.00 0.00 0.00 ");
    expectCorners({"1_input -5"}, "-5.00 -5.00 -5.00 -5.00 ");
    // Corner 4 completes the plane through the other three: -5 + -3 - -5 = -3.
    expectCorners({"3_input -3"}, "-5.00 -5.00 -3.00 -3.00 ");
    // The corners now differ, so corner 2 no longer follows corner 1, and corner 4 becomes -6 + -3
    // - -5 = -4.
    expectCorners({"1_input -6"}, "-6.00 -5.00 -3.00 -4.00 ");
}
