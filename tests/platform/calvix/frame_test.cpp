#include <cmath>
#include <filesystem>

#include "calvix/analysis.h"
#include "calvix/records.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/solid_source.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "platform/indexa/catalog_fixture.h"

using model::store::Db;

namespace {

struct Frames : DeliveredCatalogs {  // steel frames, calculated by the engine that ships
    void SetUp() override {
        DeliveredCatalogs::SetUp();
        model::objects::UseRules();
        model::objects::GiveSolids();
        geometry::SetCurrent({});
        analysis::ModelAdapter_c::Register(model::Model_i::Get(), model::GetCoCreatorInterface(), &productmodel::Structural());
        analysis::ProfileAdapter_c::Register(catalogs::ProfileCatalogs_i::Get());
        db_set_jobname(model.path().string(), "model");
        Db(1).Clear();
        const std::filesystem::path engines = model.path() / "analysis/engines";
        std::filesystem::create_directories(engines);
        writeFile(engines / "frame.json", "{\"name\": \"frame\", \"program\": \"" + runFolder() + "/bin/girdex-frame\"}");
        library.OpenModels();
        auto fresh = library.NewModel();
        fresh->SetName("Frame");
        frame = library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(fresh)));
    }
    void TearDown() override {
        library.CloseModels();
        Db(1).Clear();
        db_set_jobname("", "");
        DeliveredCatalogs::TearDown();
    }

    int Beam(const Vector_c& a, const Vector_c& b, const std::string& profile = "IPE300") {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        return model::Model_i::Get()->CreateBeam(part, a, b);
    }
    int Group(const std::string& name, int kind, int direction = 0, int compatible = 0, int incompatible = 0) {
        db_loadgroup_s group;
        group.name = name, group.kind = kind, group.direction = direction, group.compatible = compatible, group.incompatible = incompatible;
        return Db(1).Insert(group);
    }
    int Force(int group, const Vector_c& at, const Vector_c& force) {
        db_load_s load;
        load.type = DB_POINT_LOAD;
        load.loadGroup = group;
        load.points = {at};
        load.magnitudes[0] = force;
        return Db(1).Insert(load);
    }
    void Change(int part, const std::function<void(db_analysis_part_s&)>& change) {
        db_analysis_part_s record = *Db(1).Get<db_analysis_part_s>(frame->FindPart(part));
        change(record);
        Db(1).Update(record);
    }
    void Calculate() {
        bool success = false;
        ASSERT_TRUE(frame->Run(0, success));
        ASSERT_TRUE(success) << readFile(std::filesystem::path(frame->GetFolder()) / "run/messages.txt");
    }
    double Result(int object, int loadCase, double position, int type) {
        Result_s wanted;
        wanted.object = object, wanted.loadCase = loadCase, wanted.position = position, wanted.valueType = type;
        EXPECT_TRUE(library.OpenTransfer(frame, "", 0, {}));
        EXPECT_EQ(library.QueryResult(wanted), 1);
        library.CloseTransfer();
        return wanted.value;
    }

    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    analysis::AnalysisModel_i* frame = nullptr;
};

constexpr double e = 210000;

}  // namespace

TEST_F(Frames, BendAsTheFormulaOfACantileverSays) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0});
    const int group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({beam, Force(group, {3000, 0, 0}, {0, 0, -10000}), Force(group, {1500, 0, 0}, {0, 2000, 0})}, true));
    Change(beam, [](db_analysis_part_s& part) { part.start.kind = 1, part.selfWeight = false; });
    Calculate();
    CrossSection_s section;
    ASSERT_TRUE(frame->GetCrossSection("IPE300", section));
    EXPECT_NEAR(section.Iy, 83.56e6, 0.4e6) << "of the tables of the makers";

    // In which direction the profile is strong follows from how it stands.
    AnalysisBar_c bar;
    ASSERT_TRUE(frame->GetBar(frame->GetBars().front(), bar));
    const bool upright = std::abs(bar.c.z) > 0.9;
    const double down = upright ? section.Iy : section.Iz;
    const int tip = frame->GetNodes()[0], other = frame->GetNodes()[1];
    Vector_c p;
    frame->GetNodePosition(tip, p);
    const double moved = Result(p.x > 1 ? tip : other, group, 0, 13);
    EXPECT_NEAR(moved, -10000 * std::pow(3000, 3) / (3 * e * down), std::abs(moved) * 0.01);

    const int member = frame->GetMembers().front();
    EXPECT_NEAR(std::abs(Result(member, group, 0, upright ? 5 : 6)), 3e7, 1e4) << "at the support";
    EXPECT_NEAR(std::abs(Result(member, group, 0.5, upright ? 5 : 6)), 1.5e7, 1e4);
    EXPECT_NEAR(std::abs(Result(member, group, 0, upright ? 6 : 5)), 3e6, 1e4);
    EXPECT_NEAR(std::abs(Result(member, group, 0.8, upright ? 6 : 5)), 0, 1) << "behind the force across";
    EXPECT_TRUE(frame->AreResultsUpToDate());
    Change(beam, [](db_analysis_part_s& part) { part.profile = "IPE330"; });
    EXPECT_FALSE(frame->AreResultsUpToDate());
}

TEST_F(Frames, CarryWhatLiesOnThemAndTellWhenTheyCannot) {
    // Two columns with a beam on them, 6 m wide and 4 m high
    const int left = Beam({0, 0, 0}, {0, 0, 4000}, "HEA300"), right = Beam({6000, 0, 0}, {6000, 0, 4000}, "HEA300"),
              beam = Beam({0, 0, 4000}, {6000, 0, 4000});
    db_load_s line;
    line.type = DB_LINE_LOAD;
    const int group = line.loadGroup = Group("Floor", 1004);
    line.points = {{0, 0, 4000}, {6000, 0, 4000}};
    line.magnitudes[0] = line.magnitudes[1] = {0, 0, -10};  // N/mm
    ASSERT_TRUE(frame->AddObjects({left, right, beam, Db(1).Insert(line)}, true));
    EXPECT_EQ(frame->GetNodes().size(), 4u);
    EXPECT_EQ(frame->GetMembers().size(), 3u);
    for (const int part : {left, right, beam}) Change(part, [](db_analysis_part_s& p) { p.selfWeight = false; });
    Calculate();
    double carried = 0;
    for (const int column : {left, right}) carried -= Result(frame->GetPartMembers(column).front(), group, 0, 1);
    EXPECT_NEAR(carried, 60000, 1) << "the feet carry the whole load, as pressure";
    const int member = frame->GetPartMembers(beam).front();
    const auto bending = [&](double at) {
        return std::max(std::abs(Result(member, group, at, 5)), std::abs(Result(member, group, at, 6)));
    };
    EXPECT_NEAR(bending(0.5) + (bending(0) + bending(1)) / 2, 10 * 6000.0 * 6000 / 8, 1e4) << "w·l²/8 between the ends";

    // Without its supports it falls, and the old results stay.
    for (const int part : {left, right}) Change(part, [](db_analysis_part_s& p) { p.start.kind = p.end.kind = 0; });
    bool success = true;
    ASSERT_TRUE(frame->Run(0, success));
    EXPECT_FALSE(success);
    EXPECT_NE(readFile(std::filesystem::path(frame->GetFolder()) / "run/messages.txt").find("NODE$"), std::string::npos);
    EXPECT_TRUE(frame->HasResults());
    EXPECT_FALSE(frame->AreResultsUpToDate());
}

TEST_F(Frames, KeepTheNumbersOfWhatHasNotMoved) {
    const int column = Beam({0, 0, 0}, {0, 0, 6000}, "HEA300"), low = Beam({0, 0, 3000}, {5000, 0, 3000}),
              high = Beam({0, 0, 6000}, {5000, 0, 6000});
    ASSERT_TRUE(frame->AddObjects({column, low, high}, true));
    EXPECT_EQ(frame->GetPartMembers(column).size(), 2u) << "the lower beam divides it";
    std::map<int, int> before;
    for (const int id : frame->GetMembers()) {
        AnalysisMember_c member;
        frame->GetMember(id, member);
        before[id] = member.label.number;
    }
    model::Model_i::Get()->MoveObjects({low}, {0, 0, -1000});
    AnalysisMember_c member;
    for (const auto& [id, number] : before) {
        ASSERT_TRUE(frame->GetMember(id, member));
        EXPECT_EQ(member.label.number, number);
    }
    EXPECT_NEAR(frame->GetMemberPoints(frame->GetPartMembers(low).front())[0].z, 2000, 1e-6);
}

TEST_F(Frames, CombineTheirLoadsAsCountedByHand) {
    const auto group = [&](const char* name, int kind, int direction = 0, int compatible = 0, int incompatible = 0) {
        const int id = Group(name, kind, direction, compatible, incompatible);
        frame->AddObjects({Force(id, {0, 0, 0}, {0, 0, -1})}, false);
        return id;
    };
    const int dead = group("Dead", 1002), finish = group("Finish", 1021), office = group("Office", 1005), snow = group("Snow", 1012),
              wind = group("Wind", 1013, 4);
    const std::vector<vamCombinationFactor_t> factors{{1002, 1.15, 0, 0.9, 1, 1, {1, 1, 1}},
                                                      {1021, 1.15, 0, 0, 1, 0, {1, 1, 1}},
                                                      {1005, 1.5, 0, 0, 1, 0, {0.7, 0.5, 0.3}},
                                                      {1012, 1.5, 0, 0, 1, 0, {0.6, 0.2, 0}},
                                                      {1013, 1.5, 0, 0, 1, 0, {0.6, 0.5, 0}}};
    vamCombinationGenerationParameters_t parameters;
    parameters.kind = COMBINATION_ULS, parameters.formula = 1;
    ASSERT_TRUE(frame->GenerateCombinations(parameters, factors, 10));
    EXPECT_EQ(frame->GetCombinationCount(), 12) << "three leaders, wind both ways, permanent loads high and low";
    LoadCombination_c first;
    ASSERT_TRUE(frame->GetCombination(11, first));
    EXPECT_EQ(first.name, "ULS1");
    double a = 0, b = 0, c = 0;
    ASSERT_TRUE(first.GetFactors(office, a, b, c));
    EXPECT_DOUBLE_EQ(a, 1.5);
    ASSERT_TRUE(first.GetFactors(snow, a, b, c));
    EXPECT_DOUBLE_EQ(a, 0.9);
    ASSERT_TRUE(first.GetFactors(dead, a, b, c));
    EXPECT_DOUBLE_EQ(a, 1.15);
    ASSERT_TRUE(frame->GenerateCombinations(parameters, factors, 22));
    EXPECT_EQ(frame->GetCombinationCount(), 12) << "equal ones are not made again";

    parameters.kind = COMBINATION_SLS_QP;
    ASSERT_TRUE(frame->GenerateCombinations(parameters, factors, 22));
    EXPECT_EQ(frame->GetCombinationCount(), 13) << "without wind and snow both ways are one";
    parameters.kind = COMBINATION_LG;
    ASSERT_TRUE(frame->GenerateCombinations(parameters, factors, 23));
    EXPECT_EQ(frame->GetCombinationCount(), 18);

    // Snow and wind that never act together: with the office load three ways, snow alone one, wind two; each twice
    for (const int id : {snow, wind}) {
        db_loadgroup_s record = *Db(1).Get<db_loadgroup_s>(id);
        record.incompatible = 7;
        Db(1).Update(record);
    }
    const std::string file = (model.path() / "combinations.lco").string();
    ASSERT_TRUE(frame->SaveCombinations(file));
    for (int id = 1; id < 40; ++id) frame->DeleteCombination(id);
    parameters.kind = COMBINATION_ULS;
    ASSERT_TRUE(frame->GenerateCombinations(parameters, factors, 0));
    EXPECT_EQ(frame->GetCombinationCount(), 12);
    ASSERT_TRUE(frame->LoadCombinations(file));
    EXPECT_EQ(frame->GetCombinationCount(), 18);
    EXPECT_TRUE(frame->HasEqualCombination(first));
    (void)finish;
}
