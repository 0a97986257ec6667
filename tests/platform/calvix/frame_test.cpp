/*
 * Builds small steel and concrete frames in a model database, has a real engine calculate them,
 * and compares the answers with figures worked out by hand. A typical test creates parts, groups
 * and loads, takes them into the frame with AddObjects or Refresh, sets supports and releases
 * through Change, then calls Calculate and reads single values or whole node and member lists.
 * Some tests stop before the engine and look only at how loads are split onto bars. The tests
 * share one database, one library and the current frame, which a few of them replace halfway.
 * Lengths are in mm and forces in N unless a figure is scaled, and results are only worth reading
 * after a calculation that follows the last change.
 */
#include <cmath>
#include <cstring>
#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>

#include "calvix/analysis.h"
#include "calvix/records.h"
#include "calvix/result_store.h"
#include "corpa/model/analysis_callbacks.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/solid_source.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "platform/indexa/catalog_fixture.h"
#include "support/option_table.h"

using model::store::Db;

namespace {

// GoogleTest makes a new object of this fixture for each test, so the frame pointer starts as null
// and SetUp fills it. The database and the library outlive the object, which is why both ends of a
// test clear them.
struct Frames : DeliveredCatalogs {  // steel frames, calculated by the engine that ships
    // The base class comes first because its catalogs and folders are used below. The adapters are
    // registered and the database is emptied before the library opens its models, so nothing of an
    // earlier test is in reach when the new frame is made.
    void SetUp() override {
        DeliveredCatalogs::SetUp();
        model::objects::UseRules();
        model::objects::GiveSolids();
        geometry::SetCurrent({});
        analysis::ModelAdapter_c::Register(model::Model_i::Get(), model::GetCoCreatorInterface(), &productmodel::Structural());
        analysis::ProfileAdapter_c::Register(catalogs::ProfileCatalogs_i::Get());
        db_set_jobname(model.path().string(), "model");
        Db(1).Clear();
        const std::filesystem::path engines = installation.path() / "analysis/engines";
        std::filesystem::create_directories(engines);
        // The engine is described by a small file in the temporary installation, which names the
        // program to start. It is written, and QZDATADIR is pointed at its folder, before the
        // library opens its models, so whatever is read from there is already in place.
        writeFile(engines / "frame.json", "{\"name\": \"frame\", \"properties\": {\"OneWayMembers\": \"1\"}, \"program\": \"" +
                                              runFolder() + "/bin/girdex-frame\"}");
        setenv("QZDATADIR", installation.path().c_str(), 1);
        library.OpenModels();
        // A new model belongs to the caller until Insert takes it over. After the move only the id
        // that Insert returns leads back to it, so the frame is fetched again through the model
        // set and is borrowed, not owned.
        auto fresh = library.NewModel();
        fresh->SetName("Frame");
        frame = library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(fresh)));
    }
    // Goes back in the opposite order: the models are closed while the database still has its
    // records, then that is emptied, the job name and the variable are taken back, and the base
    // class clears up last.
    void TearDown() override {
        library.CloseModels();
        Db(1).Clear();
        db_set_jobname("", "");
        unsetenv("QZDATADIR");
        DeliveredCatalogs::TearDown();
    }

    // Returns the id of a part in the model, which the frame does not know yet: AddObjects or
    // Refresh has to take it in before Change or GetBars can be asked about it. The order of the
    // two points matters, since supports and releases are set for the start and the end
    // separately.
    int Beam(const Vector_c& a, const Vector_c& b, const std::string& profile = "IPE300") {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        return model::Model_i::Get()->CreateBeam(part, a, b);
    }
    // Writes the group straight into the store and returns its id, which later serves as the load
    // case in Result and GetResults. With the defaults of zero a group has no direction of its own
    // and neither belongs to nor excludes other groups. Two groups with the same number in
    // compatible come together, two with the same number in incompatible exclude each other.
    int Group(const std::string& name, int kind, int direction = 0, int compatible = 0, int incompatible = 0) {
        db_loadgroup_s group;
        group.name = name;
        group.kind = kind;
        group.direction = direction;
        group.compatible = compatible;
        group.incompatible = incompatible;
        return Db(1).Insert(group);
    }
    // A single force in N at a point in mm. It is not tied to a part unless the record's part is
    // set as well, so the frame has to find by position what carries it.
    int Force(int group, const Vector_c& at, const Vector_c& force) {
        db_load_s load;
        load.type = DB_POINT_LOAD;
        load.loadGroup = group;
        load.points = {at};
        load.magnitudes[0] = force;
        return Db(1).Insert(load);
    }
    // Takes the id of the model part, not that of the analysis record, and translates it with
    // FindPart. The part must therefore be in the current frame already, because the record is
    // dereferenced without a test. The change is made on a copy, and the store learns of it only
    // through Update.
    void Change(int part, const std::function<void(db_analysis_part_s&)>& change) {
        db_analysis_part_s record = *Db(1).Get<db_analysis_part_s>(frame->FindPart(part));
        change(record);
        Db(1).Update(record);
    }
    // Run has two answers: its return value and the success flag, and both must be true here. A
    // failing assertion leaves only this helper, not the test that called it, so later
    // expectations then speak about old or absent results. The engine's messages are printed to
    // tell why it gave up.
    void Calculate() {
        bool success = false;
        ASSERT_TRUE(frame->Run(0, success));
        ASSERT_TRUE(success) << readFile(std::filesystem::path(frame->GetFolder()) / "run/messages.txt");
    }
    // Reads one value: the object is a node or a member, and the position runs from 0 at the start
    // of a member to 1 at its end. A positive load case is the id of a group, a negative one the
    // number of a combination, so -1 is combination 1. The transfer is opened and closed around
    // each query, so calls can be mixed freely with calculations.
    double Result(int object, int loadCase, double position, int type) {
        Result_s wanted;
        wanted.object = object;
        wanted.loadCase = loadCase;
        wanted.position = position;
        wanted.valueType = type;
        EXPECT_TRUE(library.OpenTransfer(frame, "", 0, {}));
        EXPECT_EQ(library.QueryResult(wanted), 1);
        library.CloseTransfer();
        return wanted.value;
    }

    TemporaryFolder installation;
    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    analysis::AnalysisModel_i* frame = nullptr;
};

// Young's modulus of steel in N/mm², with which all deflections below are worked out by hand. The
// shear modulus follows from it as e / 2.6, that is with a Poisson's ratio of 0.3.
constexpr double e = 210000;

// Tests that turn, mirror, copy, split or combine parts call this first, because the analysis
// records can follow such operations only when they are told of them. Each method hands its
// arguments on unchanged.
void relayOfParts() {  // what the model library tells of parts reaches the analysis library
    struct Relay_c : model::ModelAnalysisCB_i {
        bool AnalysisOp06(int from, int to) override { return analysis::Analysis_i::Get()->AnalysisOp06(from, to); }
        bool AnalysisOp07(int kept, int gone) override { return analysis::Analysis_i::Get()->AnalysisOp07(kept, gone); }
        void PartTurned(int part, const geoMatrix4x3_t& by, bool back) override { analysis::Analysis_i::Get()->PartTurned(part, by, back); }
        void PartsCopied(std::span<const model::CopiedParts_s> copies) override { analysis::Analysis_i::Get()->PartsCopied(copies); }
    };
    // The library is given a bare pointer, so the object has to live longer than the test that
    // registers it. Being static, it is made once, and further calls register the same one again.
    static Relay_c relay;
    model::ModelAnalysisCB_i::RegisterModelAnalysisCB(&relay);
}

}  // namespace

// Two forces act in different planes so that mixing up the axes shows: 10 kN down at the tip gives
// 10000 · 3000 = 3e7 Nmm at the support, 2 kN across in the middle gives 2000 · 1500 = 3e6 Nmm.
TEST_F(Frames, BendAsTheFormulaOfACantileverSays) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0});
    const int group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({beam, Force(group, {3000, 0, 0}, {0, 0, -10000}), Force(group, {1500, 0, 0}, {0, 2000, 0})}, true));
    // Kind 1 supports the start, and with the support codes left at zero it is clamped. The
    // self-weight is switched off so that only the two forces are in the figures.
    Change(beam, [](db_analysis_part_s& part) {
        part.start.kind = 1;
        part.selfWeight = false;
    });
    Calculate();
    CrossSection_s section;
    ASSERT_TRUE(frame->GetCrossSection("IPE300", section));
    EXPECT_NEAR(section.Iy, 83.56e6, 0.4e6) << "of the tables of the makers";

    // In which direction the profile is strong follows from how it stands.
    AnalysisBar_c bar;
    ASSERT_TRUE(frame->GetBar(frame->GetBars().front(), bar));
    // The test doesn't rely on how the profile is turned when it is created. If it stands upright,
    // the vertical force is measured against Iy and its moment is read as value 5, otherwise
    // against Iz and as value 6. The force across uses the other one of each pair.
    const bool upright = std::abs(bar.c.z) > 0.9;
    const double down = upright ? section.Iy : section.Iz;
    const int tip = frame->GetNodes()[0], other = frame->GetNodes()[1];
    Vector_c p;
    frame->GetNodePosition(tip, p);
    // The order of the two nodes is not taken for granted, so the one with x beyond 1 mm is the
    // tip. With an inertia of 83.56e6 mm⁴ it goes down by 10000 · 3000³ / (3 · 210000 · 83.56e6) =
    // 5.13 mm.
    const double moved = Result(p.x > 1 ? tip : other, group, 0, 13);
    EXPECT_NEAR(moved, -10000 * std::pow(3000, 3) / (3 * e * down), std::abs(moved) * 0.01);

    const int member = frame->GetMembers().front();
    EXPECT_NEAR(std::abs(Result(member, group, 0, upright ? 5 : 6)), 3e7, 1e4) << "at the support";
    // Halfway along, the lever of the tip force is 1500 mm, which leaves half of the moment at the
    // support.
    EXPECT_NEAR(std::abs(Result(member, group, 0.5, upright ? 5 : 6)), 1.5e7, 1e4);
    EXPECT_NEAR(std::abs(Result(member, group, 0, upright ? 6 : 5)), 3e6, 1e4);
    // At 0.8 the section lies at 2400 mm, beyond the force across at 1500 mm, so nothing is left
    // to bend it in that plane.
    EXPECT_NEAR(std::abs(Result(member, group, 0.8, upright ? 6 : 5)), 0, 1) << "behind the force across";
    EXPECT_TRUE(frame->AreResultsUpToDate());
    // A changed profile in the analysis record is enough to make the stored results outdated,
    // without any new calculation.
    Change(beam, [](db_analysis_part_s& part) { part.profile = "IPE330"; });
    EXPECT_FALSE(frame->AreResultsUpToDate());
}

// A cantilever of 6 m, 600 mm high where it is held and 300 mm at its tip, with 10 kN there; the profile lies on its side
TEST_F(Frames, BendAsTheirTaperSaysWhicheverWayTheyWereDrawn) {
    constexpr double length = 6000, flange = 300 * 15, web = 10;
    double sunk = 0, weight = 0;
    constexpr int steps = 600;
    for (int i = 0; i < steps; ++i) {
        // The height grows by 1 mm for each 20 mm from the tip: 300 mm there and 300 + 6000 / 20 =
        // 600 mm at the support. The inner height leaves out two flanges of 15 mm.
        const double fromTip = length * (i + 0.5) / steps, height = 300 + fromTip / 20, inner = height - 30;
        // The web as a plain rectangle, and each flange by its own small inertia plus its area
        // times the square of its distance from the middle.
        const double inertia = web * std::pow(inner, 3) / 12 + 2 * (flange * std::pow((inner + 15) / 2, 2) + 300 * std::pow(15, 3) / 12);
        const double shear = 10000 / (e / 2.6 * web * inner);
        sunk += (10000 * fromTip * fromTip / (e * inertia) + shear) * length / steps;
        // Area times density in kg/mm³ times 9.81 gives N for each mm. On average the section has
        // 2 · 4500 + 10 · 420 = 13200 mm², so over 6 m the sum comes to about 6.1 kN.
        weight += (2 * flange + web * inner) * 7850e-9 * 9.81 * length / steps;
    }
    const int group = Group("Crane", 1004), dead = Group("Dead", 8001);
    // The second pass draws the beam from its tip to its support and swaps the two heights in the
    // profile's name, so the shape in space stays the same. It stands 9 m beside the first one in
    // the same frame, which is why nodes are looked up by place.
    for (const bool isTurned : {false, true}) {
        const double y = isTurned ? 9000 : 0;
        const Vector_c held{0, y, 0}, tip{length, y, 0};
        const int beam = isTurned ? Beam(tip, held, "HI300-600-10-15*300") : Beam(held, tip, "HI600-300-10-15*300");
        // The force acts horizontally because the profile lies on its side, so the tapered height
        // resists movement along y. That is the reason for comparing the second component,
        // moved[1].
        ASSERT_TRUE(frame->AddObjects({beam, Force(group, tip, {0, -10000, 0})}, true));
        Change(beam, [=](db_analysis_part_s& part) { (isTurned ? part.end : part.start).kind = 1; });
        Calculate();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        // Searches whatever the last GetResults put into the list, as it holds that by reference.
        // It expects a node within 1 mm of the point and has no answer for the case that there is
        // none.
        const auto nodeAt = [&](const Vector_c& p) {
            return *std::ranges::find_if(nodes, [&](const NodeResult_s& node) { return geometry::Distance(node.at, p) < 1; });
        };
        ASSERT_TRUE(frame->GetResults(group, nodes, members));
        EXPECT_NEAR(nodeAt(tip).moved[1], -sunk, 0.01 * sunk);
        EXPECT_NEAR(nodeAt(held).reaction[1], 10000, 1);
        // No load was ever put into this group, yet it has results: the self-weight is reckoned in
        // it. The upward reaction must equal the sum of the slices.
        ASSERT_TRUE(frame->GetResults(dead, nodes, members));
        EXPECT_NEAR(nodeAt(held).reaction[2], weight, 0.01 * weight);
    }
}

// A cantilever of 4 m that hangs on a tapered bar, 3 m higher at the wall, with 10 kN at its tip
TEST_F(Frames, HaveNodesAlongAPartOnlyWhereItTapersAndIsStiff) {
    const int cantilever = Beam({0, 0, 0}, {4000, 0, 0}, "PD200*200*5"), hanger = Beam({4000, 0, 0}, {0, 0, 3000}, "PD200*100*5");
    const int group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({cantilever, hanger, Force(group, {4000, 0, 0}, {0, 0, -10000})}, true));
    Change(cantilever, [](db_analysis_part_s& part) { part.start.kind = 1; });
    Change(hanger, [](db_analysis_part_s& part) { part.end.kind = 1; });
    EXPECT_EQ(frame->GetPartMembers(cantilever).size(), 1u) << "the same all along";
    EXPECT_EQ(frame->GetPartMembers(hanger).size(), 8u);
    // As a truss member the bar only passes on axial force, so its changing height no longer needs
    // nodes in between, and the eight members become one.
    Change(hanger, [](db_analysis_part_s& part) { part.analysisType = ANALYSIS_TRUSS; });
    ASSERT_EQ(frame->GetPartMembers(hanger).size(), 1u);
    Calculate();
    EXPECT_NEAR(Result(frame->GetPartMembers(hanger).front(), group, 0.5, analysis::VALUE_AXIAL), 10000.0 * 5 / 3, 200);
}

// The test never gives the columns a support itself: taking them into the frame has put one under
// each foot. Later it takes these away to see how a frame that cannot stand is reported.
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
    // Three bars have six ends, but at each corner the beam and the column share a node, which
    // leaves four.
    EXPECT_EQ(frame->GetNodes().size(), 4u);
    EXPECT_EQ(frame->GetMembers().size(), 3u);
    for (const int part : {left, right, beam}) Change(part, [](db_analysis_part_s& p) { p.selfWeight = false; });
    // Calculates anew at each call, so it can follow any change. The axial force at the foot is
    // negative under pressure, hence the subtraction, and 10 N/mm on 6000 mm must arrive as 60000
    // N.
    const auto onFeet = [&] {
        Calculate();
        double carried = 0;
        for (const int column : {left, right}) carried -= Result(frame->GetPartMembers(column).front(), group, 0, 1);
        return carried;
    };
    EXPECT_NEAR(onFeet(), 60000, 1) << "the feet carry the whole load, as pressure";
    const int member = frame->GetPartMembers(beam).front();
    // Only one plane is loaded, so the greater of the two moments is the one of interest whichever
    // way the profile stands.
    const auto bending = [&](double at) {
        return std::max(std::abs(Result(member, group, at, 5)), std::abs(Result(member, group, at, 6)));
    };
    // The columns hold the beam's ends, so part of the moment sits there. The middle plus the mean
    // of both ends must be the full 10 · 6000² / 8 = 4.5e7 Nmm, however the frame divides it.
    EXPECT_NEAR(bending(0.5) + (bending(0) + bending(1)) / 2, 10 * 6000.0 * 6000 / 8, 1e4) << "w·l²/8 between the ends";
    for (const int keepAxis : {0, 1}) {
        // Both ends are drawn back by 150 mm along the beam, so they no longer lie on the axes of
        // the columns. The load has to arrive in full whether or not the beam insists on its own
        // axis.
        Change(beam, [=](db_analysis_part_s& p) {
            p.keepAxis = keepAxis;
            p.longitudinalOffset[0] = p.longitudinalOffset[1] = -150;
        });
        EXPECT_NEAR(onFeet(), 60000, 1) << "also of a beam that ends beside their axes";
    }

    // Without its supports it falls, and the old results stay.
    for (const int part : {left, right}) Change(part, [](db_analysis_part_s& p) { p.start.kind = p.end.kind = 0; });
    // Preset to true so that the false below must have been written by Run. The call itself still
    // returns true: that the engine ran is one thing, that the frame could be calculated another.
    bool success = true;
    ASSERT_TRUE(frame->Run(0, success));
    EXPECT_FALSE(success);
    EXPECT_NE(readFile(std::filesystem::path(frame->GetFolder()) / "run/messages.txt").find("NODE$"), std::string::npos);
    EXPECT_TRUE(frame->HasResults());
    EXPECT_FALSE(frame->AreResultsUpToDate());
}

// Results lie on the disk, beside the model: whatever happens to that, "up to date" must be true.
TEST_F(Frames, KnowWhetherTheirResultsFitThem) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0}), group = Group("Crane", 1004), load = Force(group, {3000, 0, 0}, {0, 0, -10000});
    ASSERT_TRUE(frame->AddObjects({beam, load}, true));
    Change(beam, [](db_analysis_part_s& part) { part.start.kind = 1; });
    // Changes the part in the model itself, not the analysis record that Change works on. Results
    // have to notice both.
    const auto setProfile = [&](const char* profile) {
        db_part_s part = *Db(1).Get<db_part_s>(beam);
        part.profile = profile;
        Db(1).Update(part);
    };
    // Returns -1 where there is no value, which can't be mistaken for a real utilisation.
    const auto utility = [&] {
        double value = 0;
        return frame->GetResultValue(analysis::VALUE_UTILITY, beam, value) ? value : -1;
    };
    // Committed before the calculation, so the steps contain only changes of the model. Going one
    // step back then takes back the larger profile and nothing else.
    Db(1).Journal().Commit();
    Calculate();
    const double ofSmall = utility();
    setProfile("IPE400");
    Db(1).Journal().Commit();
    EXPECT_FALSE(frame->AreResultsUpToDate());
    Calculate();
    EXPECT_TRUE(frame->AreResultsUpToDate());
    EXPECT_LT(utility(), ofSmall * 0.7);
    Db(1).Journal().Step(0);
    EXPECT_EQ(Db(1).Get<db_part_s>(beam)->profile, "IPE300") << "a calculation is no step to undo";
    EXPECT_FALSE(frame->AreResultsUpToDate()) << "they are those of the larger profile";
    // Forward again the model has the larger profile, for which the last results were made, so
    // they fit once more without a calculation.
    Db(1).Journal().Step(1);
    EXPECT_TRUE(frame->AreResultsUpToDate());

    // Each entry is made, committed, found to spoil the results and then undone, so the entries do
    // not build on one another. The old results must stay readable all the while, only marked as
    // outdated.
    const struct {
        const char* what;
        std::function<void()> change;
    } changes[] = {{"a part that the model of everything has yet to take",
                    [&] {
                        Beam({0, 5000, 0}, {3000, 5000, 0});
                    }},
                   {"a new load",
                    [&] {
                        Force(group, {1000, 0, 0}, {0, 0, -1});
                    }},
                   {"a load that is gone", [&] { Db(1).Erase(load); }},
                   {"another engine",
                    [&] {
                        frame->SetEngine("other");
                        frame->Commit();
                    }},
                   {"frozen results of a model that has changed", [&] {
                        // Freezing the results doesn't make them true: with another profile they
                        // still count as outdated.
                        frame->SetResultsFrozen(true);
                        frame->Commit();
                        setProfile("IPE360");
                    }}};
    for (const auto& [what, change] : changes) {
        change();
        Db(1).Journal().Commit();
        EXPECT_FALSE(frame->AreResultsUpToDate()) << what;
        EXPECT_TRUE(frame->HasResults()) << what;
        Db(1).Journal().Step(0);
        EXPECT_TRUE(frame->AreResultsUpToDate()) << "without " << what;
    }

    EXPECT_TRUE(frame->LoadsStatus().empty());
    db_load_s smaller = *Db(1).Get<db_load_s>(load);
    // Two thousandths of a newton beside 10 kN must still be noticed, so the comparison can't use
    // a tolerance that is relative to the greatest component.
    smaller.magnitudes[0] = {0, 0.002, -10000};  // as small as the figures of surface loads are
    Db(1).Update(smaller);
    EXPECT_EQ(frame->LoadsStatus().size(), 1u);
    // Brings the load back to its old value so that the results fit again for the checks that
    // follow.
    Db(1).Journal().Commit();
    Db(1).Journal().Step(0);

    const double before = utility();
    ASSERT_TRUE(frame->Optimise({}, 0));
    // Compared exactly, as the same stored number has to come back. Any new calculation with
    // another profile would leave a different one.
    EXPECT_EQ(utility(), before) << "what was tried for smaller profiles is no result of the model";
    EXPECT_TRUE(frame->AreResultsUpToDate());
    // The name is a step that can be undone like others, but it has no influence on forces, so the
    // results stay valid before and after the undo.
    ASSERT_TRUE(frame->SetName("Hall") && frame->Commit());
    Db(1).Journal().Commit();
    EXPECT_TRUE(frame->AreResultsUpToDate());
    Db(1).Journal().Step(0);
    EXPECT_EQ(frame->GetName(), "Frame");
    EXPECT_TRUE(frame->AreResultsUpToDate());

    EXPECT_GT(library.DeleteResults(frame->GetId(), 0), 0);
    EXPECT_FALSE(frame->HasResults());
}

// A portal frame, 6 m wide and 4 m high, pushed by 20 kN at its corner; the figures are those of the handbooks
TEST_F(Frames, StandOnTheFeetThatTheirSupportsGiveThem) {
    const int left = Beam({0, 0, 0}, {0, 0, 4000}, "HEA300"), right = Beam({6000, 0, 0}, {6000, 0, 4000}, "HEA300"),
              girder = Beam({0, 0, 4000}, {6000, 0, 4000});
    const int group = Group("Wind", 1013);
    ASSERT_TRUE(frame->AddObjects({left, right, girder, Force(group, {0, 0, 4000}, {20000, 0, 0})}, true));
    for (const int part : {left, right, girder}) Change(part, [](db_analysis_part_s& p) { p.selfWeight = false; });
    const auto inertia = [&](const char* profile, int part) {  // about y, as the profile stands
        AnalysisBar_c bar;
        CrossSection_s section;
        EXPECT_TRUE(frame->GetBar(frame->GetBars(part).front(), bar) && frame->GetCrossSection(profile, section));
        return std::abs(bar.c.y) > 0.9 ? section.Iz : section.Iy;
    };
    // Position 0 is the foot because the columns are drawn upwards. As only the plane of the frame
    // is loaded, the greater of the two moments is the right one.
    const auto foot = [&](int column) {
        const int member = frame->GetPartMembers(column).front();
        return std::max(std::abs(Result(member, group, 0, analysis::VALUE_BENDING_Y)),
                        std::abs(Result(member, group, 0, analysis::VALUE_BENDING_Z)));
    };
    Calculate();
    // Here k compares the stiffness of girder and column: the ratio of their inertias times height
    // over width, 4 / 6. The moment at a clamped foot is H·h/2 · (3k+1) / (6k+1), where H·h/2 is
    // 20000 · 4000 / 2 = 4e7 Nmm.
    const double k = inertia("IPE300", girder) / inertia("HEA300", left) * 4 / 6, clamped = 20000 * 4000 / 2 * (3 * k + 1) / (6 * k + 1);
    EXPECT_NEAR(foot(left), clamped, 0.01 * clamped);

    // In a support code 0 holds a direction and 1 lets it go, first the three movements, then the
    // three rotations. This frees the rotation about y and so makes a hinge in the plane of the
    // frame, while the feet stay put.
    for (const int column : {left, right}) Change(column, [](db_analysis_part_s& p) { p.start.support.code = {0, 0, 0, 0, 1, 0}; });
    Calculate();
    EXPECT_NEAR(foot(left), 0, 1);
    const auto corner = [&] {
        const int member = frame->GetPartMembers(left).front();
        return std::max(std::abs(Result(member, group, 1, analysis::VALUE_BENDING_Y)),
                        std::abs(Result(member, group, 1, analysis::VALUE_BENDING_Z)));
    };
    // With hinged feet each column takes half of the force, and all of its moment appears at the
    // top: 10000 · 4000 = 4e7 Nmm.
    EXPECT_NEAR(corner(), 20000 * 4000 / 2, 0.01 * 4e7);

    // Clamped again, and the girder hangs between hinges: each column is a cantilever with half the force.
    for (const int column : {left, right}) {
        // An empty code sets all six directions back to held. Without it the columns would have
        // hinges at both ends and the frame would fall over.
        Change(column, [](db_analysis_part_s& p) { p.start.support.code = {}; });
        PartConnection_s hinge;
        // Side a is the column and side b the girder, so the pin given for b releases the end of
        // the girder and leaves the column continuous.
        hinge.a = column;
        hinge.b = girder;
        hinge.linkageB = LINKAGE_PIN_2;
        ASSERT_TRUE(frame->SetConnection(hinge));
    }
    Calculate();
    EXPECT_NEAR(corner(), 0, 1);
    EXPECT_NEAR(foot(left), 20000 * 4000 / 2, 0.01 * 4e7);
}

// Treats the beam as two springs at its tip, one against bending and one against change of length,
// to which the support adds its own. The four cases differ in how these springs work together.
TEST_F(Frames, RestOnNodesThatAUserSupports) {  // a cantilever of 3 m with 10 kN at its tip, which a support holds in one direction
    const int beam = Beam({0, 0, 0}, {3000, 0, 0}), group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({beam, Force(group, {3000, 0, 0}, {0, 0, -10000})}, true));
    Change(beam, [](db_analysis_part_s& part) {
        part.start.kind = 1;
        part.selfWeight = false;
    });
    AnalysisBar_c bar;
    CrossSection_s section;
    ASSERT_TRUE(frame->GetBar(frame->GetBars().front(), bar) && frame->GetCrossSection("IPE300", section));
    // Force for each mm of movement: 3EI/l³ across the beam and EA/l along it. With an inertia of
    // 83.56e6 mm⁴ the first is about 1950 N/mm.
    const double bends = 3 * e * (std::abs(bar.c.z) > 0.9 ? section.Iy : section.Iz) / std::pow(3000, 3),
                 shortens = e * section.area / 3000;
    coAnalysisNode_c node;
    node.SetPosition({3000, 0, 0});
    node.SetSupported(true);
    const int tip = frame->InsertNode(node);
    const double spring = 500;
    // A frame of the node in three vectors, the first left at zero. The second leans at 45°
    // between x and z, so the first direction of the support is an oblique one; its length of √2
    // is not reduced to 1 here.
    const Vector_c sloping[] = {{}, {1, 0, 1}, {0, 1, 0}};
    // Free in all directions, the tip sinks 10000 / 1950 = 5.13 mm. With a spring of 500 N/mm
    // beside the beam it is 10000 / 2450 = 4.08 mm. In a support code 2 stands for such a spring,
    // whose stiffness is in the second list.
    const struct {
        Restraint_s support;
        bool slopes;
        double moved;
    } cases[] = {{{{1, 1, 1, 1, 1, 1}, {}}, false, -10000 / bends},
                 {{{1, 1, 2, 1, 1, 1}, {0, 0, spring}}, false, -10000 / (bends + spring)},
                 {{{0, 1, 1, 1, 1, 1}, {}}, true, -10000 / (bends + shortens)},  // it may only slide down the slope
                 {{{2, 1, 1, 1, 1, 1}, {spring}}, true, -10000 / (bends + 1 / (2 / spring + 1 / shortens))}};
    for (const auto& [support, slopes, moved] : cases) {
        ASSERT_TRUE(node.SetSupport(support));
        // One node object serves all cases, so a sloping frame from the case before must be
        // removed, or the next support would be taken in the wrong directions.
        node.Record().frame.clear();
        if (slopes) node.SetFrame(sloping);
        ASSERT_TRUE(node.Modify());
        Calculate();
        EXPECT_NEAR(Result(tip, group, 0, 13), moved, std::abs(moved) * 0.01) << support.code[0] << support.code[2] << slopes;
    }
}

// One moment at the first support tells how the two beams are joined, so it is checked after each
// way of saying so: rules by filter, an attribute of the part and a connection set for the pair.
TEST_F(Frames, JoinTheirPartsAsTheUserWants) {
    // One beam after the other, clamped at both far ends; 10 kN where they meet, on the first one
    const int first = Beam({0, 0, 0}, {3000, 0, 0}), second = Beam({3000, 0, 0}, {6000, 0, 0}), group = Group("Crane", 1004);
    db_load_s load;
    load.type = DB_POINT_LOAD;
    load.loadGroup = group;
    load.points = {{3000, 0, 0}};
    load.magnitudes[0] = {0, 0, -10000};
    // Ties the force to the first beam. Both beams end where it acts, so once they are separated
    // only this decides which one carries it.
    load.part = first;
    ASSERT_TRUE(frame->AddObjects({first, second, Db(1).Insert(load)}, true));
    Change(first, [](db_analysis_part_s& p) {
        p.start.kind = 1;
        p.selfWeight = false;
    });
    Change(second, [](db_analysis_part_s& p) {
        p.end.kind = 1;
        p.selfWeight = false;
    });
    // Stands in for the filters of the host program: the name First fits the first beam, and
    // whatever other name is asked fits the second.
    library.Callbacks().passesFilter = [&](const std::string& filter, int part) { return part == (filter == "First" ? first : second); };
    const auto root = [&] {
        Calculate();
        const int member = frame->GetPartMembers(first).front();
        return std::max(std::abs(Result(member, group, 0, 5)), std::abs(Result(member, group, 0, 6))) / 1e6;
    };
    constexpr double joined = 7.5, alone = 30, hinged = 15;  // kNm: Pl/8 of 6 m, Pl of 3 m, two cantilevers that share the load
    EXPECT_NEAR(root(), joined, 0.01);
    frame->SetConnectivityRules({{"First", "Second", CONNECTION_NEVER, 0, 0, 0}});
    // Without a connection the first beam is a cantilever that bears everything: 10 kN · 3 m = 30
    // kNm. The next line asks for the pair in the other order, so the answer must not depend on
    // that.
    EXPECT_NEAR(root(), alone, 0.01);
    EXPECT_TRUE(frame->IsConnectionDisabled(second, first));
    // The second rule names the parts the other way round and still overrules the first. With a
    // hinge each cantilever takes 5 kN on 3 m, 15 kNm.
    frame->SetConnectivityRules(
        {{"First", "Second", CONNECTION_NEVER, 0, 0, 0}, {"Second", "First", CONNECTION_AUTOMATIC, 0, 0, LINKAGE_PIN_1}});
    EXPECT_NEAR(root(), hinged, 0.01) << "the last rule that matches counts";
    frame->SetConnectivityRules({});
    // The attribute of one part now separates the pair, with all rules gone. The connection set
    // below for just these two parts outranks it and joins them again.
    Db(1).SetAttribute(second, "AD_clash_with", "0, -" + std::to_string(first));
    EXPECT_NEAR(root(), alone, 0.01);
    PartConnection_s wanted;
    wanted.a = second;
    wanted.b = first;
    wanted.status = CONNECTION_ALWAYS;
    EXPECT_TRUE(frame->SetConnection(wanted));
    EXPECT_NEAR(root(), joined, 0.01);
    const auto connections = frame->GetConnections(first);
    ASSERT_EQ(connections.size(), 1u);
    // The connection was stored with the second beam as its first side. Asked from the first beam,
    // it has to come back turned round, so that the part in question is side a.
    EXPECT_TRUE(connections[0].other == second && connections[0].isJoined && connections[0].wanted.a == first);
    Change(first, [](db_analysis_part_s& p) {
        // Three cuts by number and one at 500 mm make four, and therefore five members. More nodes
        // on the same beam must not change the moment at its support.
        p.splitCount = 3;
        p.splitDistances = {500};
    });
    EXPECT_EQ(frame->GetPartMembers(first).size(), 5u);
    EXPECT_NEAR(root(), joined, 0.01);
}

// 400 mm between two beams is too much for them to meet; the second one hangs on the first only when their nodes become one.
TEST_F(Frames, BecomeOneWhereNodesAreMergedOrMoved) {
    const int first = Beam({0, 0, 0}, {3000, 0, 0}), second = Beam({3400, 0, 0}, {6000, 0, 0}), group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({first, second, Force(group, {6000, 0, 0}, {0, 0, -10000})}, true));
    Change(first, [](db_analysis_part_s& p) {
        p.start.kind = 1;
        p.selfWeight = false;
    });
    Change(second, [](db_analysis_part_s& p) { p.selfWeight = false; });
    // A second node at a place that has one already is refused. The ids below are then used in the
    // order of creation: nodes[0] ends the first beam, nodes[1] begins the second.
    ASSERT_TRUE(frame->CreateNode({3000, 0, 0}) && frame->CreateNode({3400, 0, 0}));
    EXPECT_FALSE(frame->CreateNode({3400, 0, 0}));
    const Ids_t nodes = Db(1).Ids(DB_ANALYSIS_NODE);
    bool success = true;
    // Before the nodes are one, the second beam hangs on nothing, so the calculation must report
    // failure rather than return figures.
    frame->Run(0, success);
    EXPECT_FALSE(success);
    const auto root = [&] {
        Calculate();
        const int member = frame->GetPartMembers(first).front();
        return std::max(std::abs(Result(member, group, 0, 5)), std::abs(Result(member, group, 0, 6))) / 1e6;
    };
    // The first argument is the node that stays, the list names those that become part of it. An
    // empty list, as further down, separates them again.
    ASSERT_TRUE(frame->SetMergedNodes(nodes[0], {nodes[1]}));
    EXPECT_NEAR(root(), 60, 0.01);
    const int copy = library.GetModelSet()->Copy(frame->GetId());
    ASSERT_TRUE(copy);
    std::set<int> ends;  // of its members
    for (const int member : library.GetModelSet()->Get(copy)->GetMembers())
        if (int a = 0, b = 0; library.GetModelSet()->Get(copy)->GetMemberNodes(member, a, b)) ends.insert({a, b});
    // Two members have four ends. Three different nodes mean that the copy has taken over the
    // merged pair too; had it lost that, there would be four.
    EXPECT_EQ(ends.size(), 3u) << "joined as the original is";
    library.GetModelSet()->Delete(copy);
    ASSERT_TRUE(frame->SetMergedNodes(nodes[0], {}));

    const int bar = frame->GetBars(second).front();
    // A member that keeps its axis may have its end moved along that axis, but not 50 mm across
    // it. The setting is put back before the move itself.
    Change(second, [](db_analysis_part_s& p) { p.keepAxis = 1; });
    EXPECT_FALSE(frame->CanMoveBarEnd(bar, nodes[1], {0, 0, 50}));
    EXPECT_TRUE(frame->CanMoveBarEnd(bar, nodes[1], {-400, 0, 0}));
    Change(second, [](db_analysis_part_s& p) { p.keepAxis = 0; });
    // The node is pushed exactly onto its neighbour, 400 mm back. The moved one survives and the
    // other disappears from the store.
    ASSERT_TRUE(frame->MoveNodes({{nodes[1], {-400, 0, 0}}}));
    EXPECT_EQ(Db(1).Ids(DB_ANALYSIS_NODE), Ids_t{nodes[1]}) << "one takes the place of the other";
    EXPECT_NEAR(root(), 60, 0.01);

    // A link with a hinge at its lower end carries a third beam, which stands on its own foot: no moment reaches it.
    const int third = Beam({6000, 0, -2000}, {6000, 0, -1000}, "HEA300");
    ASSERT_TRUE(frame->AddObjects({third}, true));
    Change(third, [](db_analysis_part_s& p) {
        p.start.kind = 1;
        p.selfWeight = false;
    });
    const int link = frame->CreateNodeLink({6000, 0, 0}, {6000, 0, -1000});
    ASSERT_TRUE(link);
    // CreateNodeLink makes a rigid link, so the hinge is added to its record afterwards. The
    // release is at side b, the lower end, and frees two rotations there.
    db_analysis_nodelink_s released = *Db(1).Get<db_analysis_nodelink_s>(link);
    released.hasReleases = true;
    released.releaseB.code = {0, 0, 0, 0, 1, 1};
    Db(1).Update(released);
    Calculate();
    EXPECT_NEAR(Result(frame->GetPartMembers(third).front(), group, 1, 5), 0, 100);
    EXPECT_NEAR(Result(frame->GetPartMembers(third).front(), group, 1, 6), 0, 100);
    EXPECT_NEAR(Result(frame->GetPartMembers(third).front(), group, 1, 1), -10000, 50) << "nearly all of it";
}

// Exports the frame, reads it back into the same model and then into an empty one. The signed
// moment at the foot, 10 kN · 5 m = 50 kNm, must survive the journey, which covers geometry,
// sections and supports at once.
TEST_F(Frames, GoIntoFilesAndComeBackCarryingTheSame) {
    const int column = Beam({0, 0, 0}, {0, 0, 4000}, "HEA300"), girder = Beam({0, 0, 4000}, {5000, 0, 4000}), group = Group("Crane", 1004);
    const Ids_t loads{Force(group, {5000, 0, 4000}, {0, 0, -10000})};
    ASSERT_TRUE(frame->AddObjects({column, girder, loads[0]}, true));
    for (const int part : {column, girder}) Change(part, [](db_analysis_part_s& p) { p.selfWeight = false; });
    // Works on whatever frame points to at the time, so after the switch below it calculates the
    // imported model. Without any supported node it returns 0, which the comparisons would catch.
    const auto foot = [&] {
        Calculate();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        EXPECT_TRUE(frame->GetResults(group, nodes, members));
        const auto held = std::ranges::find(nodes, true, &NodeResult_s::supported);
        return held == nodes.end() ? 0 : held->reaction[4] / 1e6;
    };
    const double moment = foot();
    EXPECT_NEAR(std::abs(moment), 50, 0.01);
    for (const auto& [format, name] : {std::pair(2, "frame.stp"), {3, "frame.ifc"}}) {
        analysis::AnalysisModel_i* const original = frame;
        const std::string path = (model.path() / name).string();
        ASSERT_TRUE(frame->Export(format, path)) << frame->GetTransferProblem();
        // Reading a file back into the model it came from must recognise its own parts: two are
        // reported, and there are still two members afterwards, not four.
        EXPECT_EQ(frame->Import(format, path, {}), 2);
        EXPECT_EQ(frame->GetMembers().size(), 2u) << "they are found again";
        // The two formats state their lengths in different units, mm in one and m in the other, so
        // a mistake in the scale would show in the import below.
        EXPECT_NE(readFile(path).find(format == 2 ? "SI_UNIT(.MILLI.,.METRE.)" : "LENGTHUNIT.,$,.METRE."), std::string::npos) << name;
        const bool tellsWhatActs = readFile(path).find("'Crane',$,$,.LOAD_CASE.,.VARIABLE_Q.,.LIVE_LOAD_Q.") != std::string::npos;
        // Only one of the formats tells what kind of action a load group is. The other is expected
        // to leave it out.
        EXPECT_EQ(tellsWhatActs, format == 3);

        auto fresh = library.NewModel();
        fresh->SetName(name);
        frame = library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(fresh)));
        EXPECT_EQ(frame->Import(format, path, {}), 2) << frame->GetTransferProblem();
        // Both models live in the same database, so the existing load is simply taken into the new
        // one by its id.
        ASSERT_TRUE(frame->AddObjects(loads, true));
        // GetAnalysisParts returns ids of analysis records, so these are read directly and not
        // through Change, which expects ids of model parts. The self-weight has to be switched off
        // again, as the moment compared is that of the crane load alone.
        for (const int part : frame->GetAnalysisParts()) {
            db_analysis_part_s own = *Db(1).Get<db_analysis_part_s>(part);
            own.selfWeight = false;
            Db(1).Update(own);
        }
        EXPECT_NEAR(foot(), moment, 0.01) << name;
        // The next format must start from the original frame and not from the one just imported.
        frame = original;
    }
}

// A tapered part goes into the file as several members, each with a constant section. The inertias
// are fetched from the text itself, since a reading program would see only those.
TEST_F(Frames, TellOtherProgramsTheSectionsOfTaperedParts) {
    ASSERT_TRUE(frame->AddObjects({Beam({0, 0, 0}, {4000, 0, 0}, "HI800-400-10-14*180")}, true));
    const std::string path = (model.path() / "tapered.ifc").string();
    ASSERT_TRUE(frame->Export(3, path)) << frame->GetTransferProblem();
    const std::string file = readFile(path), inertia = "'MomentOfInertiaY',$,IFCMOMENTOFINERTIAMEASURE(";
    std::vector<double> shown, byHand;
    // Walks through all places where the label occurs and reads the number right behind it. The
    // file is in m⁴, hence the factor of 1e12 to mm⁴.
    for (size_t at = file.find(inertia); at != file.npos; at = file.find(inertia, at + 1))
        shown.push_back(std::atof(file.c_str() + at + inertia.size()) * 1e12);
    const size_t pieces = frame->GetMembers().size();
    for (size_t i = 0; i < pieces; ++i) {
        // Each piece has the height at its own middle. If there were eight, the first would be
        // taken at 800 - 400 · 0.5 / 8 = 775 mm.
        const double height = 800 - 400 * (double(i) + 0.5) / double(pieces);
        // A full rectangle of 180 mm width less the empty space beside the web: 180 - 10 = 170 mm
        // wide, and lower by two flanges of 14 mm.
        byHand.push_back((180 * std::pow(height, 3) - 170 * std::pow(height - 28, 3)) / 12);
    }
    // Stops here when the numbers differ, because the loop below reads both lists with the same
    // index.
    ASSERT_EQ(shown.size(), pieces);
    for (size_t i = 0; i < pieces; ++i) EXPECT_NEAR(shown[i] / byHand[i], 1, 0.002) << i;
    EXPECT_NE(file.find("'YoungModulus',$,IFCMODULUSOFELASTICITYMEASURE(2.1E+11)"), file.npos);
}

// A cantilever whose tip hangs on a rigid arm; a spring holds the arm in a sloping direction.
TEST_F(Frames, TakeTheirLinksAndSlopingSpringsIntoFiles) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0}), group = Group("Crane", 1004), force = Force(group, {3000, 0, 0}, {0, 0, -10000});
    ASSERT_TRUE(frame->AddObjects({beam, force}, true));
    Change(beam, [](db_analysis_part_s& part) {
        part.start.kind = 1;
        part.selfWeight = false;
    });
    const auto root = [&] {
        Calculate();
        const int member = frame->GetMembers().front();
        // The length of both moments together, so it doesn't matter how the axes of the member are
        // turned after the import.
        return std::hypot(Result(member, group, 0, analysis::VALUE_BENDING_Y), Result(member, group, 0, analysis::VALUE_BENDING_Z)) / 1e6;
    };
    EXPECT_NEAR(root(), 30, 0.01);
    coAnalysisNode_c node;
    node.SetPosition({3000, 0, 1000});
    node.SetSupported(true);
    ASSERT_TRUE(node.SetSupport({{2, 1, 1, 1, 1, 1}, {2000}}));
    node.SetFrame({{}, {1, 0, 1}, {0, 1, 0}});
    ASSERT_TRUE(frame->InsertNode(node) && frame->CreateNodeLink({3000, 0, 0}, {3000, 0, 1000}));
    const double held = root();
    // Well under the 30 kNm of the bare cantilever, which proves that spring and arm do take part.
    // Otherwise the comparison at the end would hold even if the file had lost them.
    EXPECT_LT(held, 27);

    const std::string ifc = (model.path() / "frame.ifc").string(), cis = (model.path() / "frame.stp").string();
    ASSERT_TRUE(frame->Export(2, cis));
    // An export that must leave something out still succeeds, but says so in its note. The richer
    // format has to leave the note empty.
    EXPECT_NE(frame->GetTransferNote().find("elastic"), std::string::npos) << "this format has no place for them";
    ASSERT_TRUE(frame->Export(3, ifc));
    EXPECT_EQ(frame->GetTransferNote(), "");
    auto fresh = library.NewModel();
    fresh->SetName("Back");
    frame = library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(fresh)));
    // Two are counted: the beam, and the link that stands for the arm.
    EXPECT_EQ(frame->Import(3, ifc, {}), 2) << frame->GetTransferProblem();
    ASSERT_TRUE(frame->AddObjects({force}, true));
    for (const int part : frame->GetAnalysisParts()) {
        db_analysis_part_s own = *Db(1).Get<db_analysis_part_s>(part);
        own.selfWeight = false;
        Db(1).Update(own);
    }
    EXPECT_NEAR(root(), held, 0.01);
}

// The force has two levers to the foot of the mast: 300 mm aside gives 10000 · 300 = 3e6 Nmm about
// x, and 2000 mm along the arm gives 20e6 Nmm about y. If the arm were drawn onto the mast's axis,
// the first would vanish.
TEST_F(Frames, TakeMembersThatKeepTheirAxesIntoFiles) {  // an arm on the side of a mast, 300 mm from its axis
    const int group = Group("Crane", 1004), mast = Beam({0, 0, 0}, {0, 0, 4000}, "HEB300"), arm = Beam({0, 300, 3000}, {2000, 300, 3000}),
              force = Force(group, {2000, 300, 3000}, {0, 0, -10000});
    ASSERT_TRUE(frame->AddObjects({mast, arm, force}, true));
    Change(mast, [](db_analysis_part_s& p) { p.start.kind = 1; });
    Change(arm, [](db_analysis_part_s& p) { p.keepAxis = 1; });
    const std::string ifc = (model.path() / "frame.ifc").string();
    // The first pass calculates the frame as it was built, the second the same after a trip
    // through a file. Neither supports nor the kept axis are set again then, so they must have
    // come from the file.
    for (const bool isBack : {false, true}) {
        if (isBack) {
            ASSERT_TRUE(frame->Export(3, ifc));
            EXPECT_EQ(frame->GetTransferNote(), "");
            auto fresh = library.NewModel();
            fresh->SetName("Back");
            frame = library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(fresh)));
            ASSERT_EQ(frame->Import(3, ifc, {}), 4) << "two pieces of the mast, the arm, and a link. " << frame->GetTransferProblem();
            ASSERT_TRUE(frame->AddObjects({force}, true));
        }
        Calculate();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        ASSERT_TRUE(frame->GetResults(group, nodes, members));
        const auto foot = std::ranges::find_if(nodes, [](const NodeResult_s& node) { return node.at.z == 0; });
        ASSERT_NE(foot, nodes.end());
        EXPECT_NEAR(foot->reaction[3], 3e6, 1000) << isBack;
        EXPECT_NEAR(std::abs(foot->reaction[4]), 20e6, 1000) << isBack;
    }
}

// Puts a huge value of a foreign kind among the results and expects the summary to ignore it. 1e9
// lies far beyond the 3e7 Nmm that the beam itself has, so it would stand out at once.
TEST_F(Frames, PassOverResultsOfAKindThatOnlyAnotherProgramKnows) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0}), group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({beam, Force(group, {3000, 0, 0}, {0, 0, -10000})}, true));
    Change(beam, [](db_analysis_part_s& part) { part.start.kind = 1; });
    Calculate();
    ASSERT_TRUE(library.OpenTransfer(frame, "", 0, {}));
    EXPECT_EQ(library.InsertResult(1, frame->GetPartMembers(beam).front(), "", group, 0, 0, 0, 0, 0, 1e9), 1);
    library.CloseTransfer();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(group, nodes, members));
    EXPECT_LT(members.at(0).least[5], 1e9);
}

TEST_F(Frames, StandAlsoWhenTheyAreBentFromOnePart) {
    // A quarter of a circle from its foot up to its tip, with 10 kN there
    constexpr double r = 3000, way = 10000 * r * r * r * M_PI / 4;
    db_part_s bent;
    bent.profile = "HEA300";
    bent.material = "S235JR";
    // The curve is given by its start, a point on it and its end. The middle point lies at 45° on
    // a circle of radius r around (r, 0, 0), so the arc leaves its foot vertically.
    const int arc = model::Model_i::Get()->CreateCurvedBeam(bent, {0, 0, 0}, {r - r * std::sqrt(0.5), 0, r * std::sqrt(0.5)}, {r, 0, r});
    int group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({arc, Force(group, {r, 0, r}, {0, 0, -10000})}, true));
    Change(arc, [](db_analysis_part_s& part) {
        part.start.kind = 1;
        part.end.kind = 0;
        part.selfWeight = false;
    });
    Calculate();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(group, nodes, members));
    // An arc is calculated as a chain of straight members. Only its foot may be supported, not the
    // nodes in between.
    EXPECT_EQ(std::ranges::count(nodes, true, &NodeResult_s::supported), 1);
    CrossSection_s section;
    AnalysisBar_c bar;
    ASSERT_TRUE(frame->GetCrossSection("HEA300", section) && frame->GetBar(frame->GetBars(arc).front(), bar));
    const double inertia = std::abs(bar.c.y) > 0.9 ? section.Iz : section.Iy;
    double sunk = 0;
    // Looks for the greatest movement downwards instead of the tip by its place, which is enough
    // because the tip moves most.
    for (const NodeResult_s& node : nodes) sunk = std::max(sunk, -node.moved[2]);
    EXPECT_NEAR(sunk, way / e / inertia, 0.02 * way / e / inertia);
    // The goalposts begin at the same origin, so the arc has to be out of the way first.
    ASSERT_TRUE(frame->RemoveObjects({arc}, true));

    // A goalpost 6 m wide and 4 m high, pushed by 20 kN at its corner, as it stands in either direction
    for (const Vector_c& along : {Vector_c{1, 0, 0}, {0, 1, 0}}) {
        const int post =
            model::Model_i::Get()->CreatePolybeam(bent, {{0, 0, 0}, {0, 0, 4000}, along * 6000 + Vector_c{0, 0, 4000}, along * 6000});
        group = Group("Wind", 1013);
        ASSERT_TRUE(frame->AddObjects({post, Force(group, {0, 0, 4000}, along * 20000)}, true));
        Change(post, [](db_analysis_part_s& part) {
            part.start.kind = part.end.kind = 1;
            part.selfWeight = false;
        });
        Calculate();
        const int foot = frame->GetPartMembers(post).front();
        const double moment =
            std::hypot(Result(foot, group, 0, analysis::VALUE_BENDING_Y), Result(foot, group, 0, analysis::VALUE_BENDING_Z));
        // Girder and posts have the same section, so k is just 4 / 6. That gives 40 · (3 · 4/6 +
        // 1) / (6 · 4/6 + 1) = 40 · 3 / 5 = 24 kNm at the clamped foot.
        EXPECT_NEAR(moment / 1e6, 20.0 * 4 / 2 * (3 * 4.0 / 6 + 1) / (6 * 4.0 / 6 + 1), 0.3) << along.x;
        ASSERT_TRUE(frame->RemoveObjects({post}, true));
    }
}

// A girder on two columns that stand on hinges, pushed by 10 kN; a brace holds them, whose lower end stops short on its gusset.
TEST_F(Frames, HangTheirBracesOnGussets) {
    const int left = Beam({0, 0, 0}, {0, 0, 3000}, "HEA300"), right = Beam({4000, 0, 0}, {4000, 0, 3000}, "HEA300"),
              girder = Beam({0, 0, 3000}, {4000, 0, 3000}), brace = Beam({320, 0, 240}, {4000, 0, 3000}, "HEA100");
    db_part_s gusset;
    gusset.profile = "PL10";
    gusset.material = "S235JR";
    const int plate = model::Model_i::Get()->CreatePlate(gusset, {{10, 0, 10}, {10, 0, 400}, {400, 0, 400}, {400, 0, 10}});
    const int group = Group("Wind", 1013);
    ASSERT_TRUE(frame->AddObjects({left, right, girder, brace, plate, Force(group, {4000, 0, 3000}, {10000, 0, 0})}, true));
    constexpr std::array<int, 6> hinge{0, 0, 0, 0, 1, 1};
    for (const int column : {left, right}) Change(column, [&](db_analysis_part_s& p) { p.start.support.code = {0, 0, 0, 0, 1, 0}; });
    for (const int bar : {girder, brace})
        Change(bar, [&](db_analysis_part_s& p) { p.start.connection.code = p.end.connection.code = hinge; });
    Calculate();
    // The brace rises 2760 mm over 3680 mm, so it is 4600 mm long and its cosine is 0.8. To hold
    // 10 kN sideways it needs 10000 / 0.8 = 12500 N of tension.
    EXPECT_NEAR(Result(frame->GetPartMembers(brace).front(), group, 0, analysis::VALUE_AXIAL), 12500, 10);
}

// Four columns of 4 m under a floor; 20 kN push one of them
TEST_F(Frames, MoveTogetherUnderARigidDiaphragm) {
    Ids_t parts;
    for (const double x : {0, 6000})
        for (const double y : {0, 5000}) parts.push_back(Beam({x, y, 0}, {x, y, 4000}, "HEA300"));
    db_part_s slab;
    slab.profile = "200";
    slab.material = "C30/37";
    parts.push_back(model::Model_i::Get()->CreatePlate(slab, {{0, 0, 4000}, {6000, 0, 4000}, {6000, 5000, 4000}, {0, 5000, 4000}}));
    const int group = Group("Wind", 1013);
    parts.push_back(Force(group, {0, 0, 4000}, {0, 20000, 0}));
    ASSERT_TRUE(frame->AddObjects(parts, true));
    // Five entries are parts. The sixth is the load, which has no analysis record that Change
    // could find.
    for (size_t i = 0; i < 5; ++i) Change(parts[i], [](db_analysis_part_s& p) { p.selfWeight = false; });
    const auto bending = [&](int column) {
        const int foot = frame->GetPartMembers(column).front();
        return std::hypot(Result(foot, group, 0, analysis::VALUE_BENDING_Y), Result(foot, group, 0, analysis::VALUE_BENDING_Z)) / 1e6;
    };
    Calculate();
    // The pushed column alone is a cantilever: 20 kN · 4 m = 80 kNm. The others feel nothing.
    EXPECT_NEAR(bending(parts[0]), 80, 0.1) << "each column stands alone";
    EXPECT_NEAR(bending(parts[3]), 0, 0.1);

    Change(parts[4], [](db_analysis_part_s& p) { p.analysisType = ANALYSIS_DIAPHRAGM; });
    ASSERT_EQ(frame->GetDiaphragms().size(), 1u);
    Calculate();
    Vector_c ofTop[4];
    for (int i = 0; i < 4; ++i)
        for (const int node : frame->GetPartNodes(parts[i]))
            if (Vector_c p; frame->GetNodePosition(node, p) && p.z > 3000)
                ofTop[i] = {Result(node, group, 0, 11), Result(node, group, 0, 12), 0};
    EXPECT_GT(ofTop[0].y, ofTop[2].y) << "the force acts beside their middle";
    EXPECT_NEAR(ofTop[0].y, ofTop[1].y, 1e-3);
    EXPECT_NEAR(ofTop[0].x, ofTop[2].x, 1e-3);
    // Heads joined by a rigid plate can only shift and turn together. The angle measured along y
    // between two heads must then equal the one measured along x, and heads on a common line move
    // alike in that line's direction.
    EXPECT_NEAR((ofTop[1].x - ofTop[0].x) / 5000, (ofTop[0].y - ofTop[2].y) / 6000, 1e-6) << "it turns as one";
    AnalysisBar_c bar;
    CrossSection_s section;
    ASSERT_TRUE(frame->GetBar(frame->GetBars(parts[0]).front(), bar) && frame->GetCrossSection("HEA300", section));
    const double alone = 20000 * std::pow(4000, 3) / (3 * e * (std::abs(bar.c.y) > 0.9 ? section.Iy : section.Iz));
    // The mean of both sides is the movement of the plate's middle, where the turning has no part.
    // Four equal columns share the push there, so it is a quarter of what one alone would do.
    EXPECT_NEAR((ofTop[0].y + ofTop[2].y) / 2, alone / 4, 0.01 * alone / 4);
}

// A beam of 6 m, hinged where it rests, under 10 kN/m. What lies between merged nodes goes to the pieces beside.
TEST_F(Frames, KeepTheirHingesAndLoadsWhereNodesAreMerged) {
    db_load_s line;
    line.type = DB_LINE_LOAD;
    const int beam = Beam({0, 0, 0}, {6000, 0, 0}), group = line.loadGroup = Group("Floor", 1004);
    line.points = {{0, 0, 0}, {6000, 0, 0}};
    line.magnitudes[0] = line.magnitudes[1] = {0, 0, -10};
    ASSERT_TRUE(frame->AddObjects({beam, Db(1).Insert(line)}, true));
    Change(beam, [](db_analysis_part_s& p) {
        p.selfWeight = false;
        // The supports stay clamped, the hinges are in the connection of the beam to them: codes 4
        // and 5 release the two bending rotations.
        for (db_end_condition_s* end : {&p.start, &p.end}) {
            end->kind = 1;
            end->connection.code[4] = end->connection.code[5] = 1;
        }
    });
    ASSERT_TRUE(frame->CreateNode({0, 0, 0}) && frame->CreateNode({300, 0, 0}) && frame->CreateNode({5800, 0, 0}) &&
                frame->CreateNode({6000, 0, 0}));
    const Ids_t own = Db(1).Ids(DB_ANALYSIS_NODE);
    // Each outer node absorbs its inner neighbour, so the remaining member still runs from 0 to
    // 6000 mm. The ids are used in the order in which the nodes were created.
    ASSERT_TRUE(frame->SetMergedNodes(own[0], {own[1]}) && frame->SetMergedNodes(own[3], {own[2]}));
    Calculate();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(group, nodes, members));
    ASSERT_EQ(members.size(), 1u);
    const auto bent = [&](size_t about) { return std::max(members[0].most[about], -members[0].least[about]); };
    // One of the two moments is nearly zero, so their sum is the one wanted: 10 · 6000² / 8 =
    // 4.5e7 Nmm, the full value of a beam with a hinge at each end.
    EXPECT_NEAR(bent(4) + bent(5), 10 * 6000.0 * 6000 / 8, 1e4);
    for (const NodeResult_s& node : nodes) EXPECT_NEAR(node.reaction[2], node.supported ? 30000 : 0, 1);
}

// Two storeys, of which the lower one is built last, and taken away again
TEST_F(Frames, StandOnWhatIsBelowThemNow) {
    const auto column = [this](const Vector_c& from, const Vector_c& to) { return Beam(from, to, "HEB300"); };
    const int group = Group("Crane", 1004);
    Force(group, {0, 0, 4000}, {0, 0, -10000});
    const int upper = column({0, 0, 0}, {0, 0, 4000});
    // Finds the node that takes up the whole 10 kN and returns its height. If no single node does,
    // 1e9 comes back, which fails the exact comparisons.
    const auto ground = [&] {  // where the force arrives
        frame->Refresh();
        Calculate();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        EXPECT_TRUE(frame->GetResults(group, nodes, members));
        for (const NodeResult_s& node : nodes)
            if (std::abs(node.reaction[2] - 10000) < 1) return node.at.z;
        return 1e9;
    };
    EXPECT_EQ(ground(), 0);
    const int lower = column({0, 0, -3000}, {0, 0, 0});
    // The column above has lost its support as soon as another one stands below it, and gets it
    // back when that one is deleted.
    EXPECT_EQ(ground(), -3000);
    model::Model_i::Get()->DeleteObject(lower);
    EXPECT_EQ(ground(), 0);
    column({0, 0, -200}, {0, 0, 0});  // a shear key
    // The beam crosses the stub at 150 mm depth. Neither it nor the stub may count as something to
    // stand on, so the force must not arrive at the bottom of the stub.
    Beam({-3000, 0, -150}, {3000, 0, -150});
    EXPECT_GT(ground(), -200) << "nothing holds the beam on the ground, either";
    Change(upper, [](db_analysis_part_s& p) {
        p.end.kind = 1;
        p.end.support.code = {1, 1, 1, 1, 1, 1};
    });
    column({0, 0, -3000}, {0, 0, 0});
    EXPECT_EQ(ground(), -3000) << "also where a user has given them supports";
}

// Concrete columns get the same treatment as steel ones: the lower one stands on the ground, the
// upper one on the lower and so without support of its own.
TEST_F(Frames, HaveNoGroundUnderColumnsThatStandOnConcrete) {
    const auto column = [](double from, double to) {
        db_part_s part;
        part.profile = "400*400";
        part.material = "C25/30";
        return model::Model_i::Get()->CreateBeam(part, {0, 0, from}, {0, 0, to});
    };
    const int lower = column(0, 3600), upper = column(3600, 7200);
    ASSERT_TRUE(frame->AddObjects({lower, upper}, true));
    frame->Refresh();
    EXPECT_EQ(Db(1).Get<db_analysis_part_s>(frame->FindPart(lower))->start.kind, 1);
    EXPECT_EQ(Db(1).Get<db_analysis_part_s>(frame->FindPart(upper))->start.kind, 0);
}

// Whether a part is a column decides if it gets ground under it, and that must be judged by where
// it lies now and not when it was added. So parts are laid down, tilted and stood up again, and
// their class and supports are read after each Refresh.
TEST_F(Frames, HaveNoGroundUnderColumnsThatBecameBeams) {
    const int lower = Beam({0, 0, 0}, {0, 0, 4000}, "HEB300"), upper = Beam({0, 0, 4000}, {0, 0, 8000}, "HEB300"),
              mast = Beam({9000, 0, 0}, {9000, 0, 4000}, "HEB300");
    ASSERT_TRUE(frame->AddObjects({lower, upper, mast}, true));
    // Moves the end points in the store directly, without the model's own operations, so nobody is
    // told. Refresh has to find out by comparing the geometry.
    const auto move = [](int part, const Vector_c& from, const Vector_c& to) {
        const db_part_s record = *Db(1).Get<db_part_s>(part);
        for (const auto& [id, at] : {std::pair(record.start, from), std::pair(record.end, to)}) {
            db_point_s point = *Db(1).Get<db_point_s>(id);
            point.p = at;
            ASSERT_TRUE(Db(1).Update(point));
        }
    };
    move(upper, {3000, 0, 4000}, {0, 0, 4000});
    // The mast leans 300 mm over 4000 mm, about 4°, which still leaves it a column with its
    // support at the foot.
    move(mast, {9000, 0, 0}, {9300, 0, 4000});
    frame->Refresh();
    const auto supports = [&](int part) {
        const auto* const of = Db(1).Get<db_analysis_part_s>(frame->FindPart(part));
        return std::pair(of->start.kind, of->end.kind);
    };
    EXPECT_EQ(supports(upper), std::pair(0, 0));
    EXPECT_EQ(supports(mast), std::pair(1, 0)) << "it only leans";
    const auto classOf = [&](int part) { return Db(1).Get<db_analysis_part_s>(frame->FindPart(part))->analysisClass; };
    constexpr int column = 1, beam = 2;
    EXPECT_EQ(classOf(upper), beam);
    EXPECT_EQ(classOf(mast), column);
    // Stood up again with its start on the ground, the former beam must get back both its class
    // and its support there.
    move(upper, {3000, 0, 0}, {3000, 0, 4000});
    frame->Refresh();
    EXPECT_EQ(classOf(upper), column);
    EXPECT_EQ(supports(upper), std::pair(1, 0));

    // Now the turn is made by the model itself, which tells the analysis library through the
    // relay. A quarter turn about y raises the free end from x = 18000 to z = 3000, so the start
    // is the foot.
    relayOfParts();
    const int gate = Beam({15000, 0, 0}, {18000, 0, 0});
    ASSERT_TRUE(frame->AddObjects({gate}, true) &&
                model::Model_i::Get()->RotateMove({gate}, {15000, 0, 0}, {15000, 1000, 0}, -M_PI / 2, 0));
    frame->Refresh();
    EXPECT_EQ(classOf(gate), column);
    EXPECT_EQ(supports(gate), std::pair(1, 0));
}

// An angle gives way to the side of its heel. Its principal moments of inertia are those of the makers' tables.
TEST_F(Frames, BendAnglesAboutTheirOwnAxes) {
    constexpr double length = 2000, force = 1000, most = 280e4, least = 73e4;
    const int beam = Beam({0, 0, 0}, {length, 0, 0}, "L100*100*10"), group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({beam, Force(group, {length, 0, 0}, {0, 0, -force})}, true));
    Change(beam, [](db_analysis_part_s& part) {
        part.start.kind = 1;
        part.selfWeight = false;
    });
    Calculate();
    geometry::Extrema_c box;
    model::store::Value_t centre[2];
    ASSERT_TRUE(model::Model_i::Get()->GetExtrema(beam, 3, box) && model::Model_i::Get()->GetReportValue(beam, "COG_Y", centre[0]) &&
                model::Model_i::Get()->GetReportValue(beam, "COG_Z", centre[1]));
    // The centroid of an angle lies nearer to its heel than the middle of its bounding box.
    // Comparing the two tells on which side the heel is, so the expected direction is right
    // however the profile is placed.
    const double y = (box.min.y + box.max.y) / 2 < std::get<double>(centre[0]) ? -1 : 1,
                 z = (box.min.z + box.max.z) / 2 < std::get<double>(centre[1]) ? -1 : 1;  // from the heel along each leg
    // Each half comes from splitting the force by √2 and projecting the movement back by √2. For
    // the weaker axis that is 8.70 mm, for the stronger 2.27 mm.
    const double along = force * std::pow(length, 3) / (3 * e * least) / 2, across = force * std::pow(length, 3) / (3 * e * most) / 2;
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(group, nodes, members));
    const NodeResult_s tip = std::ranges::max(nodes, {}, [](const NodeResult_s& node) { return node.at.x; });
    // Vertically both shares add up to about 10.97 mm. Sideways they work against each other,
    // which leaves 8.70 - 2.27 = 6.43 mm.
    EXPECT_NEAR(tip.moved[2], -along - across, 0.02 * along);
    EXPECT_NEAR(tip.moved[1], (across - along) * y * z, 0.02 * along);
    ASSERT_EQ(members.size(), 1u);
    // The centroid is 28.2 mm from the outer faces, so this corner lies 100 - 28.2 = 71.8 mm along
    // the leg and 28.2 - 10 = 18.2 mm across it. Turned by 45° that is 37.9 and 63.6 mm from the
    // principal axes.
    constexpr double u = (71.8 - 18.2) / M_SQRT2, v = (71.8 + 18.2) / M_SQRT2;  // the inner corner at the end of the upright leg
    // Both bending stresses add up in this corner, to about 106 N/mm², which is 0.45 of the 235
    // N/mm² the steel bears.
    const double stress = force * length / M_SQRT2 * (u / least + v / most);
    EXPECT_NEAR(members[0].utility, stress / 235, 0.05 * stress / 235) << "the corner is rounded";
}

// The section exists only in this frame and in no catalog, so its weight can only come from the
// values given here. The profile in the analysis record replaces the IPE300 with which the part
// was drawn.
TEST_F(Frames, WeighSectionsThatAProgramMade) {
    vamCrossSection_c box;
    box.name = "BOX 400";
    box.values = {10000, 10000, 5000, 3e8, 2e8, 2e8, 1e6, 1e6, 1.2e6, 1.2e6, 400, 400, 0, 0};
    ASSERT_TRUE(frame->InsertCrossSection(box, 0));
    const int beam = Beam({0, 0, 0}, {3000, 0, 0}), beside = Beam({1500, 150, 0}, {1500, 3000, 0}), group = Group("Dead", 8001);
    ASSERT_TRUE(frame->AddObjects({beam, beside}, true));
    Change(beam, [](db_analysis_part_s& part) {
        part.start.kind = 1;
        part.profile = "BOX 400";
    });
    Change(beside, [](db_analysis_part_s& part) { part.selfWeight = false; });
    Calculate();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(group, nodes, members));
    // Three nodes on the long beam, one of them in its middle, and the far end of the other. That
    // one starts 150 mm beside the axis, and a failed connection would give it a node of its own
    // there.
    EXPECT_EQ(nodes.size(), 4u) << "what begins at its side is joined to it";
    // 10000 mm² over 3000 mm are 3e7 mm³, 235.5 kg or 2310 N. The leftmost node is the clamped end
    // that bears all of it.
    EXPECT_NEAR(std::ranges::min(nodes, {}, [](const NodeResult_s& node) { return node.at.x; }).reaction[2], 10000 * 3000 * 7850e-9 * 9.81,
                1);
}

// Two beams in a row, and 400 mm between them a link that hands on as if the first one went on half as stiff
TEST_F(Frames, YieldWhereTheirLinksAreHalfFixed) {
    const int first = Beam({0, 0, 0}, {3000, 0, 0}), second = Beam({3400, 0, 0}, {6400, 0, 0}), group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({first, second, Force(group, {6400, 0, 0}, {0, 0, -1000})}, true));
    Change(first, [](db_analysis_part_s& p) {
        p.start.kind = 1;
        p.selfWeight = false;
    });
    Change(second, [](db_analysis_part_s& p) { p.selfWeight = false; });
    // CreateNodeLink returns the id only, so the record is copied here to be given its releases
    // later.
    db_analysis_nodelink_s link = *Db(1).Get<db_analysis_nodelink_s>(frame->CreateNodeLink({3000, 0, 0}, {3400, 0, 0}));
    const auto sunk = [&] {
        Calculate();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        EXPECT_TRUE(frame->GetResults(group, nodes, members));
        return -std::ranges::max(nodes, {}, [](const NodeResult_s& node) { return node.at.x; }).moved[2];
    };
    const double rigid = sunk();
    link.hasReleases = true;
    // Three rotations and movements are not simply on or off: code 3 asks for a share of a
    // member's stiffness, and 0.5 is that share. It is given for the vertical direction and the
    // two bending rotations.
    link.releaseA = {{0, 0, 3, 0, 3, 3}, {0, 0, 0.5, 0, 0.5, 0.5}};
    Db(1).Update(link);
    AnalysisBar_c bar;
    CrossSection_s section;
    ASSERT_TRUE(frame->GetBar(frame->GetBars(first).front(), bar) && frame->GetCrossSection("IPE300", section));
    // The force acts 3400 mm beyond the start of the link, so it turns it by 1000 · 3400 / spring,
    // and over the same lever the tip sinks by the square. With an inertia of 83.56e6 mm⁴ the
    // spring is 2.34e10 Nmm and the extra movement about 0.49 mm.
    const double spring = 4 * e * (std::abs(bar.c.z) > 0.9 ? section.Iy : section.Iz) / 3000, turned = 1000 * 3400.0 * 3400 / spring;
    EXPECT_NEAR(sunk() - rigid, turned, 0.01 * turned);
}

// Has the same partial stiffness at the end of a beam instead of in a link. One force in each
// direction checks strong and weak axis in a single calculation.
TEST_F(Frames, YieldWhereTheirEndsAreHalfFixed) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0}), group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({beam, Force(group, {3000, 0, 0}, {0, 1000, -1000})}, true));
    Change(beam, [](db_analysis_part_s& part) {
        part.start.kind = 1;
        part.selfWeight = false;
        part.start.connection = {{0, 0, 0, 0, 3, 3}, {0, 0, 0, 0, 0.5, 0.5}};  // as stiff as the member itself, 4EI/l
    });
    Calculate();
    CrossSection_s section;
    AnalysisBar_c bar;
    ASSERT_TRUE(frame->GetCrossSection("IPE300", section) && frame->GetBar(frame->GetBars().front(), bar));
    const bool upright = std::abs(bar.c.z) > 0.9;
    Vector_c p;
    frame->GetNodePosition(frame->GetNodes()[0], p);
    const int tip = frame->GetNodes()[p.x > 1 ? 0 : 1];
    for (const auto& [direction, inertia] : {std::pair(12, upright ? section.Iz : section.Iy), {13, upright ? section.Iy : section.Iz}}) {
        const double shear = 1000 * 3000 / (e / 2.6 * section.Ay);
        // A clamped cantilever gives 1/3 of Pl³/EI. The spring of 4EI/l turns by Pl²/4EI, which
        // over the length l adds another 1/4, and the shear of the section comes on top.
        const double wanted = 1000 * std::pow(3000, 3) / (e * inertia) * (1 / 3.0 + 1 / 4.0) + shear;
        EXPECT_NEAR(std::abs(Result(tip, group, 0, direction)), wanted, 0.01 * wanted) << direction;
    }
}

// A beam in a portal has end moments that depend on how much its ends can turn. Each setting of
// the connections is compared with a closed formula, starting from 10000 · 6000 / 8 = 7.5e6 Nmm
// for ends that cannot turn at all.
TEST_F(Frames, AreHingedWhereTheirConnectionsAre) {  // a portal, with a force in the middle of its beam
    constexpr double height = 4000, span = 6000, force = 10000, fixed = force * span / 8;
    const int columns[] = {Beam({0, 0, 0}, {0, 0, height}, "HEA300"), Beam({span, 0, 0}, {span, 0, height}, "HEA300")},
              beam = Beam({0, 0, height}, {span, 0, height}), group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({columns[0], columns[1], beam, Force(group, {span / 2, 0, height}, {0, 0, -force})}, true));
    for (const int column : columns)
        Change(column, [](db_analysis_part_s& part) {
            part.start.kind = 1;
            part.selfWeight = false;
        });
    Change(beam, [](db_analysis_part_s& part) { part.selfWeight = false; });
    std::vector<int> joints;
    // The connections are written to the store as records, one for each column with the beam as
    // secondary. Their place is the last point of the column's reference line, its head.
    for (const int column : columns) {
        db_joint_c_tag joint;
        joint.joint_no = 101;
        joint.main = column;
        joint.secondaries = {beam};
        joint.frame[0] = model::Model_i::Get()->GetReferenceLine(column).back();
        joints.push_back(Db(1).Insert(joint));
    }
    // Changes one attribute in both connections, so the frame stays symmetrical and the two end
    // moments remain equal.
    const auto set = [&](const char* name, const model::store::Value_t& value) {
        for (const int id : joints) {
            db_joint_c_tag joint = *Db(1).Get<db_joint_c_tag>(id);
            EXPECT_TRUE(joint.attributes.Set(name, value));
            Db(1).Update(joint);
        }
    };
    const auto stiffnessOf = [&](int part) {  // in the plane of the frame
        CrossSection_s section;
        AnalysisBar_c bar;
        EXPECT_TRUE(frame->GetCrossSection(part == beam ? "IPE300" : "HEA300", section) &&
                    frame->GetBar(frame->GetBars(part).front(), bar));
        return e * (std::abs(bar.c.y) > 0.9 ? section.Iz : section.Iy);
    };
    // Resistance to turning: 2EI/l for a beam whose ends turn symmetrically, 4EI/h for a column
    // clamped at its far end. The spring of the connection is in Nmm for each radian.
    const double ofBeam = 2 * stiffnessOf(beam) / span, ofColumn = 4 * stiffnessOf(columns[0]) / height, spring = 5e9;
    // Takes the start of the first member and the end of the last one on the beam's bar, as the
    // force in the middle may divide it. Both must agree before either is returned.
    const auto atEnds = [&] {
        Calculate();
        AnalysisBar_c bar;
        frame->GetBar(frame->GetBars(beam).front(), bar);
        const int type = std::abs(bar.c.y) > 0.9 ? 6 : 5;
        const double start = Result(frame->GetMembers(frame->GetBars(beam).front()).front(), group, 0, type),
                     end = Result(frame->GetMembers(frame->GetBars(beam).front()).back(), group, 1, type);
        EXPECT_NEAR(start, end, 1e3);
        return std::abs(start);
    };
    for (const char* turn : {"rx_type", "ry_type", "rz_type"}) set(turn, 10);  // the beam is pinned, the column fixed
    // The pins are in the connections already, but the frame does not look at them until
    // SetReleaseByJoint is on, so the corner is still stiff.
    EXPECT_NEAR(atEnds(), fixed / (1 + ofBeam / ofColumn), 0.01 * fixed) << "nobody has asked for the connections";
    int count = 0;
    double moment = 0;
    // FetchResults writes the moment into an attribute of the model part, in Nm, where the
    // calculation has Nmm. Hence the division by 1000.
    EXPECT_TRUE(frame->FetchResults({beam}, false, count) && model::Model_i::Get()->GetAttribute(beam, "AD_end_moment", moment));
    EXPECT_NEAR(moment, fixed / (1 + ofBeam / ofColumn) / 1000, 0.01 * fixed / 1000) << "in Nm";
    EXPECT_TRUE(frame->SetReleaseByJoint(true));
    EXPECT_NEAR(atEnds(), 0, 1e3);

    // The attribute is a text with the stiffness in its second place, in Nm for each radian: 5e9
    // Nmm become 5e6.
    for (const char* turn : {"ry", "rz"}) set((turn + std::string("_spring")).c_str(), "0.0;" + std::to_string(spring / 1000));
    for (const char* turn : {"ry_type", "rz_type"}) set(turn, 12);
    EXPECT_FALSE(frame->AreResultsUpToDate());
    // Column and connection yield one after the other, so their compliances, 1/stiffness, are
    // added. A very stiff spring would lead back to the formula above.
    EXPECT_NEAR(atEnds(), fixed / (1 + ofBeam * (1 / ofColumn + 1 / spring)), 0.01 * fixed);
    set("use_restraints", 0);
    // Switching off the restraints in the connections makes the corner stiff again, although the
    // frame still asks for them.
    EXPECT_NEAR(atEnds(), fixed / (1 + ofBeam / ofColumn), 0.01 * fixed);
}

// Moving one beam shifts the node that divides the column, so members are worked out anew. Their
// ids and the numbers on their labels have to survive that, since drawings and earlier results
// refer to them.
TEST_F(Frames, KeepTheNumbersOfWhatHasNotMoved) {
    const int column = Beam({0, 0, 0}, {0, 0, 6000}, "HEA300"), low = Beam({0, 0, 3000}, {5000, 0, 3000}),
              high = Beam({0, 0, 6000}, {5000, 0, 6000});
    ASSERT_TRUE(frame->AddObjects({column, low, high}, true));
    // The count matters for the test: after the move the column is still cut once, only at 2 m
    // instead of 3 m, so each old member has a successor.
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
    // Makes sure that the beam really went down in the frame. Kept numbers would prove nothing if
    // the move had not arrived.
    EXPECT_NEAR(frame->GetMemberPoints(frame->GetPartMembers(low).front())[0].z, 2000, 1e-6);
}

// The girder is added first and both columns are drawn from top to bottom, so numbering by order
// of creation would begin at the top. With the option the two feet must be 1 and 2.
TEST_F(Frames, NumberTheirNodesFromBelowWhereTheUserWants) {
    // Static, because the library holds on to the pointer after the test. The values are cleared
    // at the end, so later tests find no option set.
    static OptionTable_c options;  // the library keeps it
    options.values["QZ_AD_NODE_NUMBER_BY_Z"] = "TRUE";
    analysis::options::SetInstance(&options);
    ASSERT_TRUE(
        frame->AddObjects({Beam({0, 0, 6000}, {5000, 0, 6000}), Beam({0, 0, 6000}, {0, 0, 0}), Beam({5000, 0, 6000}, {5000, 0, 0})}, true));
    std::map<int, double> heights;
    for (const auto& member : frame->GetMemberDrawing())
        for (int end = 0; end < 2; ++end) heights[member.nodes[end]] = member.points[end].z;
    EXPECT_EQ(heights, (std::map<int, double>{{1, 0}, {2, 0}, {3, 6000}, {4, 6000}}));
    options.values.clear();
}

// A floor panel of 6 by 4 m between two beams, also turned in plan and far from the origin
TEST_F(Frames, CarryPanelsByTheLawOfTheLever) {
    for (const double turn : {0.0, 0.5}) {
        const auto at = [turn](double x, double y) {
            return turn == 0 ? Vector_c{x, y, 0}
                             : Vector_c{1e6 + x * std::cos(turn) - y * std::sin(turn), x * std::sin(turn) + y * std::cos(turn), 7000};
        };
        const int left = Beam(at(0, 0), at(0, 4000)), right = Beam(at(6000, 0), at(6000, 4000));
        const int third = Beam(at(0, 4000), at(6000, 4000)), fourth = Beam(at(0, 0), at(6000, 0));
        const int brace = Beam(at(0, 1900) - Vector_c{0, 0, 3000}, at(6000, 1900), "HEA100");  // up to the edge of the floor
        db_load_s load;
        load.type = DB_UNIFORM_LOAD;
        load.loadGroup = Group("Floor", 1005);
        load.points = {at(0, 0), at(3000, 0), at(3000, 4000), at(0, 4000)};  // on the left half
        // 0.005 N/mm² on 3 by 4 m are 60 kN. Their middle is 1.5 m from the left beam and 4.5 m
        // from the right one, so they divide as 45 to 15.
        load.magnitudes[0] = {0, 0, -0.005};
        load.primaryAxis = at(1, 0) - at(0, 0);
        load.spanning = 1;
        load.reach = {100, 100, 100};
        const int id = Db(1).Insert(load);
        ASSERT_TRUE(frame->AddObjects({left, right, third, fourth, brace, id}, true));
        // Decomposed loads of sort 4 are read with GetBarLoad, in the same way sort 2 with
        // GetNodeLoad and sort 3 with GetTemperatureLoad. The extent of a piece is a share of its
        // bar, so it is multiplied by the length to get N.
        const auto carried = [&](int part) {
            double sum = 0;
            BarLoad_s piece;
            AnalysisBar_c bar;
            for (const int one : frame->GetDecomposedLoads(4))
                if (frame->GetBarLoad(one, piece) && piece.load == id && std::ranges::count(frame->GetBars(part), piece.object))
                    sum -= (piece.forceA.z + piece.forceB.z) / 2 * (piece.b - piece.a) * (part == left || part == right ? 4000 : 6000);
            return sum / 1000;
        };
        EXPECT_NEAR(carried(left), 45, 0.1) << "three quarters of 60 kN";
        EXPECT_NEAR(carried(right), 15, 0.1);
        EXPECT_NEAR(carried(third), 0, 0.1);

        // Db Insert doesn't fill in the id of this local record here, so it is set by hand before
        // Update can find the stored one.
        load.id = id;
        load.spanning = 2;
        load.automaticAxisWeight = false;
        // Spanning both ways with 0.2 along the main axis sends 12 kN that way and 48 kN the
        // other. Of the 12 the left beam gets three quarters, 9, and of the 48 each cross beam
        // half, 24.
        load.axisWeight = 0.2;
        ASSERT_TRUE(Db(1).Update(load));
        EXPECT_NEAR(carried(left), 9, 0.1);
        EXPECT_NEAR(carried(third), 24, 0.1);
        // The filter keeps the named beam out of the load. Its share has to go to the remaining
        // ones, and since the three of them make up 60 kN, nothing is left for the brace either.
        load.filterMode = 1;
        load.filter = "GIRDER";
        db_part_s part = *Db(1).Get<db_part_s>(third);
        part.name = "GIRDER";
        ASSERT_TRUE(Db(1).Update(part) && Db(1).Update(load));
        EXPECT_NEAR(carried(third), 0, 0.1);
        EXPECT_NEAR(carried(left) + carried(right) + carried(fourth), 60, 0.1) << "nothing gets lost";
        // A load tied to one part goes there in full, whatever its filter, spanning or position
        // say.
        load.part = right;
        ASSERT_TRUE(Db(1).Update(load));
        EXPECT_NEAR(carried(right), 60, 0.1) << "attached to it";
    }
}

// The square touches both beams only along two of its edges and has none on the far side, so there
// is no span to share it by. 0.001 N/mm² on 4 m² are 4 kN, and by symmetry each beam gets 2.
TEST_F(Frames, ShareTheCornerThatSticksOutBetweenThem) {  // 2 by 2 m beside two beams that cross there
    const int beams[] = {Beam({-4000, 0, 0}, {2000, 0, 0}), Beam({0, -4000, 0}, {0, 2000, 0})};
    db_load_s load;
    load.type = DB_AREA_LOAD;
    load.loadGroup = Group("Snow", 1012);
    load.points = {{0, 0, 0}, {2000, 0, 0}, {2000, 2000, 0}, {0, 2000, 0}};
    load.magnitudes.fill({0, 0, -0.001});
    load.spanning = 1;
    load.primaryAxis = {1, 0, 0};
    load.reach.fill(500);
    ASSERT_TRUE(frame->AddObjects({beams[0], beams[1], Db(1).Insert(load)}, true));
    for (const int beam : beams) {
        double sum = 0;
        BarLoad_s piece;
        for (const int one : frame->GetDecomposedLoads(4))
            if (frame->GetBarLoad(one, piece) && std::ranges::count(frame->GetBars(beam), piece.object))
                sum += geometry::Length(piece.forceA + piece.forceB) / 2 * (piece.b - piece.a) * 6;
        EXPECT_NEAR(sum, 2, 0.01) << "of 4 kN";
    }
}

// Checks both size and place of the load, as a wrong split could keep the total and still shift
// it. The load grows from 2 to 6 kN/m along its length.
TEST_F(Frames, CarryWholeLinesAlsoWhereTheyReachBeyondABeam) {
    const int beam = Beam({0, 0, 0}, {6000, 0, 0});
    db_load_s load;
    load.type = DB_LINE_LOAD;
    load.loadGroup = Group("Wall", 1002);
    load.magnitudes[0] = {0, 0, -2};
    load.magnitudes[1] = {0, 0, -6};
    const struct {
        int form;
        double from, to, total, middle;  // kN, m
    } cases[] = {{1002, 0, 6000, 24, 3.5}, {1004, 1000, 5000, 16, 3}, {1002, -400, 6400, 27.2, 0}};
    for (const auto& [form, from, to, total, middle] : cases) {
        load.form = form;
        load.points = {{from, 0, 0}, {to, 0, 0}};
        const int id = Db(1).Insert(load);
        ASSERT_TRUE(frame->AddObjects({beam, id}, true));
        double sum = 0, turning = 0;
        BarLoad_s piece;
        for (const int one : frame->GetDecomposedLoads(4)) {
            if (!frame->GetBarLoad(one, piece) || piece.load != id) continue;
            const double a = piece.a * 6, b = piece.b * 6, first = -piece.forceA.z, second = -piece.forceB.z;
            sum += (first + second) / 2 * (b - a);
            // The moment of a trapezoid about the start of the beam. For 2 to 6 kN/m over 6 m it
            // is 6 · (2 · 6 + 6 · 12) / 6 = 84 kNm, and 84 / 24 gives the 3.5 m.
            turning += (b - a) * (first * (2 * a + b) + second * (a + 2 * b)) / 6;
        }
        EXPECT_NEAR(sum, total, 0.01) << form;
        if (middle > 0) {
            EXPECT_NEAR(turning / sum, middle, 0.01) << form;
        }
    }
}

// Two awkward places where load is easily lost: a beam of 200 mm between close columns, and an arm
// that begins at the face of its mast. The sums of the reactions must hold with and without merged
// nodes.
TEST_F(Frames, BringEachForceToTheGround) {
    const int group = Group("Crane", 1004);
    const int left = Beam({0, 0, 0}, {0, 0, 4000}, "HEB300"), right = Beam({300, 0, 0}, {300, 0, 4000}, "HEB300");
    const int between = Beam({50, 0, 4000}, {250, 0, 4000});
    const int mast = Beam({9000, 0, 0}, {9000, 0, 4000}, "HEB300"), arm = Beam({9150, 0, 4000}, {12000, 0, 4000});
    db_load_s wall;
    wall.type = DB_LINE_LOAD;
    wall.loadGroup = group;
    wall.points = {{50, 0, 4000}, {250, 0, 4000}};
    // 20 N/mm on 200 mm are 4 kN, which with the 6 kN of the single force make the 10 kN expected
    // on the columns.
    wall.magnitudes[0] = wall.magnitudes[1] = {0, 0, -20};
    ASSERT_TRUE(frame->AddObjects({left, right, between, mast, arm, Force(group, {150, 0, 4000}, {0, 0, -6000}), Db(1).Insert(wall),
                                   Force(group, {9150, 0, 4000}, {0, 0, -10000})},
                                  true));
    for (const int column : {left, right, mast}) Change(column, [](db_analysis_part_s& p) { p.start.kind = 1; });
    Change(arm, [](db_analysis_part_s& p) { p.keepAxis = 1; });
    for (const bool isMerged : {false, true}) {  // both ends of the short piece, which then has no members
        if (isMerged) {
            ASSERT_TRUE(frame->CreateNode({0, 0, 4000}) && frame->CreateNode({300, 0, 4000}));
            const Ids_t own = Db(1).Ids(DB_ANALYSIS_NODE);
            // Both ends of the short beam fall into one node, so it disappears from the
            // calculation. What lay on it must then go straight to that node.
            ASSERT_TRUE(frame->SetMergedNodes(own[0], {own[1]}));
            ASSERT_TRUE(frame->GetPartMembers(between).empty());
        }
        Calculate();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        ASSERT_TRUE(frame->GetResults(group, nodes, members));
        double onColumns = 0, onMast = 0, turned = 0;
        for (const NodeResult_s& node : nodes)
            if (node.at.x < 1000) {
                onColumns += node.reaction[2];
            } else {
                onMast += node.reaction[2];
                turned += node.reaction[4];
            }
        EXPECT_NEAR(onColumns, 10000, 1) << isMerged;
        EXPECT_NEAR(onMast, 10000, 1);
        // The arm keeps its axis and starts 150 mm from that of the mast, so its 10 kN turn the
        // foot by 1.5e6 Nmm. Drawn to the axis they would turn it by nothing.
        EXPECT_NEAR(std::abs(turned), 10000 * 150.0, 100) << "the arm begins at the mast's flange";
    }
}

// Parts that stand close together tempt a search by distance to join them. Each column must keep
// its own load, and the rail above the girder must hand its load over at its two ends, not where
// the force acts.
TEST_F(Frames, BringTheLoadsOfNeighboursToTheirOwnFeet) {
    const int group = Group("Crane", 1004), girder = Beam({0, 9000, 0}, {6000, 9000, 0}),
              rail = Beam({500, 9000, 200}, {5500, 9000, 200}, "IPE100");
    Ids_t all{girder, rail, Beam({0, 0, 0}, {0, 0, 4000}, "HEB300"), Beam({300, 0, 0}, {300, 0, 2000}, "HEB300"),
              Beam({300, 0, 2000}, {300, 0, 4000}, "HEB300")};
    for (const double x : {0, 300}) all.push_back(Force(group, {x, 0, 4000}, {0, 0, x ? -20000.0 : -10000.0}));
    all.push_back(Force(group, {3000, 9000, 200}, {0, 0, -10000}));
    ASSERT_TRUE(frame->AddObjects(all, true));
    for (const int part : {girder, rail})
        Change(part, [&](db_analysis_part_s& p) {
            for (db_end_condition_s* end : {&p.start, &p.end}) {
                end->kind = part == girder;
                end->connection.code[4] = end->connection.code[5] = 1;
            }
        });
    Calculate();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(group, nodes, members));
    // The key is the exact place of a foot, which works because the coordinates come through
    // unchanged. One column carries 10 and the other 20 kN, the girder's two ends 5 each.
    const std::map<std::pair<double, double>, double> feet{{{0, 0}, 10000}, {{300, 0}, 20000}, {{0, 9000}, 5000}, {{6000, 9000}, 5000}};
    for (const NodeResult_s& node : nodes)
        if (const auto foot = feet.find({node.at.x, node.at.y}); foot != feet.end() && node.at.z == 0) {
            EXPECT_NEAR(node.reaction[2], foot->second, 1) << node.at.x;
        }
    // Picks the most bent member of the girder. Members of other parts count as -1 and can't win,
    // since the range of a moment is not negative.
    const MemberResult_s& middle = *std::ranges::max_element(members, {}, [&](const MemberResult_s& member) {
        return member.part == girder ? std::max(member.most[4] - member.least[4], member.most[5] - member.least[5]) : -1;
    });
    const auto bent = [&](size_t about) { return std::max(middle.most[about], -middle.least[about]); };
    // Each end of the rail presses with 5 kN, 500 mm from a support, which gives a constant 2.5e6
    // Nmm between them. If the force went straight through in the middle, it would be far more.
    EXPECT_NEAR(bent(4) + bent(5), 5000 * 500, 1e4) << "the rail rests on it at both ends";
}

// The upper beam lies 300 mm above the tips of two cantilevers, the depth of one profile, and has
// no support of its own. It stands only if it rests on both of them in spite of the hinges.
TEST_F(Frames, CarryABeamThatLiesOnTheTipsOfOthers) {  // whose ends are hinged, as all are at first
    const auto lay = [](const Vector_c& from, const Vector_c& to) {
        db_part_s upright;
        upright.profile = "IPE300";
        upright.material = "S235JR";
        upright.place.rotation = 1;
        return model::Model_i::Get()->CreateBeam(upright, from, to);
    };
    const int group = Group("Crane", 1004), over = lay({2000, 0, 300}, {2000, 4000, 300});
    const int arms[] = {lay({0, 0, 0}, {2000, 0, 0}), lay({0, 4000, 0}, {2000, 4000, 0})};
    ASSERT_TRUE(frame->AddObjects({over, arms[0], arms[1], Force(group, {2000, 2000, 300}, {0, 0, -20000})}, true));
    for (const int part : {over, arms[0], arms[1]})
        Change(part, [&](db_analysis_part_s& p) {
            // The arms are clamped at their start and released at their end, the beam on top is
            // unsupported and released at both. Each arm then carries 10 kN at 2 m, 2e7 Nmm.
            p.start.kind = part != over;
            p.end.connection.code = {0, 0, 0, 0, 1, 1};
            if (part == over) p.start.connection = p.end.connection;
        });
    Calculate();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(group, nodes, members));
    for (const NodeResult_s& node : nodes)
        if (node.at.x == 0) {
            EXPECT_NEAR(std::abs(node.reaction[4]), 10000 * 2000, 1000);
        }
}

// The beam runs beside the columns, so its load twists them with 10000 · 300 = 3e6 Nmm. Whether
// that lever is kept depends on keepAxis, which goes through its three values here.
TEST_F(Frames, KeepTheLeverOfABeamBesideTheirColumns) {  // 10 kN at each, 300 mm from their axes
    const int group = Group("Crane", 1004), beam = Beam({-150, 300, 3000}, {6150, 300, 3000}, "HEB300");
    const int columns[] = {Beam({0, 0, 0}, {0, 0, 3100}, "HEB300"), Beam({6000, 0, 0}, {6000, 0, 3100}, "HEB300")};
    const int joist = Beam({0, 300, 3000}, {0, 5300, 3000}, "IPE200");  // rests on the beam, not on the column behind that
    ASSERT_TRUE(frame->AddObjects({beam, joist, columns[0], columns[1], Force(group, {3000, 300, 3000}, {0, 0, -20000})}, true));
    for (const int column : columns) Change(column, [](db_analysis_part_s& p) { p.start.kind = 1; });
    Change(joist, [](db_analysis_part_s& p) {
        p.end.kind = 1;
        // The joist's far end needs something to rest on, but is left free along y, so it can't
        // hold the beam sideways and hide the lever.
        p.end.support.code = {0, 1, 0, 0, 1, 1};
        p.start.connection.code = {0, 0, 0, 0, 1, 1};
    });
    constexpr int mayMove = 0, stays = 1, asTheModel = 2;
    for (const int keepAxis : {mayMove, stays, asTheModel}) {
        Change(beam, [keepAxis](db_analysis_part_s& p) {
            p.keepAxis = keepAxis;
            p.start.connection.code = p.end.connection.code = {0, 0, 0, 0, 1, 1};
        });
        Calculate();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        ASSERT_TRUE(frame->GetResults(group, nodes, members));
        for (const NodeResult_s& node : nodes)
            if (node.at.z == 0) {
                // If the beam may be moved onto the columns, the moment is gone, and the frame
                // must own up to that in a warning. In the other two settings both the moment and
                // the silence are expected.
                EXPECT_NEAR(node.reaction[3], keepAxis == mayMove ? 0 : 10000 * 300, 5000) << keepAxis;
                if (keepAxis == asTheModel) {
                    // The beam passes the columns by 150 mm at either end. The connection must be
                    // at the column and not at the tip of the beam, or another moment would appear
                    // about y.
                    EXPECT_NEAR(node.reaction[4], 0, 5000) << "its ends stick out";
                }
            }
        const auto tells = [](const std::string& line) { return line.find("was moved 300 mm aside") != line.npos; };
        EXPECT_EQ(std::ranges::any_of(frame->GetWarnings(), tells), keepAxis == mayMove) << keepAxis;
    }
}

// A post in two pieces starts 1 m above the ground with its support taken away. It can only hang
// on the column 300 mm beside it, whose foot must therefore receive the whole 10 kN.
TEST_F(Frames, HangPostsWithoutFootingOnTheColumnBesideThem) {
    const int group = Group("Crane", 1004), post = Beam({300, 0, 1000}, {300, 0, 3000}, "HEB300");
    ASSERT_TRUE(frame->AddObjects({Beam({0, 0, 0}, {0, 0, 5000}, "HEB300"), post, Beam({300, 0, 3000}, {300, 0, 4500}, "HEB300"),
                                   Force(group, {300, 0, 4500}, {0, 0, -10000})},
                                  true));
    Change(post, [](db_analysis_part_s& p) { p.start.kind = 0; });
    Calculate();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(group, nodes, members));
    const auto foot = std::ranges::find_if(nodes, [](const NodeResult_s& node) { return node.at.x == 0 && node.at.z == 0; });
    ASSERT_NE(foot, nodes.end());
    EXPECT_NEAR(foot->reaction[2], 10000, 1);
}

// The beam is placed by its top, and its axis lies there, out of reach of the columns.
TEST_F(Frames, LieOnTheHeadsOfColumnsThatNothingConnectsThemTo) {
    db_part_s placed;
    placed.profile = "IPE300";
    placed.material = "S235JR";
    placed.place.rotation = 1;
    placed.place.depthOffset = -150;
    const int group = Group("Floor", 1004);
    const int girder = model::Model_i::Get()->CreateBeam(placed, {0, 0, 3000}, {12000, 0, 3000});
    // The forces act right above the columns, so nearly nothing goes to the walls at the ends. A
    // column that was not found would show as a load that travels there.
    ASSERT_TRUE(frame->AddObjects({girder, Beam({4000, 0, 0}, {4000, 0, 2700}, "HEA160"), Beam({6000, 0, 0}, {6000, 0, 2500}, "HEA160"),
                                   Beam({8000, 0, 0}, {8000, 0, 2700}, "HEA160"), Force(group, {4000, 0, 3000}, {0, 0, -20000}),
                                   Force(group, {8000, 0, 3000}, {0, 0, -20000})},
                                  true));
    Change(girder, [](db_analysis_part_s& p) {  // on walls
        p.start.kind = p.end.kind = 1;
        p.start.support.code = p.end.support.code = {0, 0, 0, 0, 1, 1};
    });
    Calculate();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(group, nodes, members));
    for (const auto& [x, expected] : {std::pair(4000.0, 20000.0), {6000.0, 0.0}, {8000.0, 20000.0}}) {
        const auto foot = std::ranges::find_if(nodes, [x](const NodeResult_s& node) { return node.at.x == x && node.at.z == 0; });
        ASSERT_NE(foot, nodes.end());
        EXPECT_NEAR(foot->reaction[2], expected, 200) << x;
    }
}

// Combines the beam placed by its top with joints in its length and a corner of two beams. The
// columns end at 2700 mm, but the calculation must have its upper nodes at 3000, on one level.
TEST_F(Frames, LieOnTheirColumnsAlsoWhereTheyAreSplitAndInACorner) {
    const auto lay = [](const Vector_c& from, const Vector_c& to) {
        db_part_s placed;
        placed.profile = "IPE300";
        placed.material = "S235JR";
        placed.place.rotation = 1;
        placed.place.depthOffset = -150;
        return model::Model_i::Get()->CreateBeam(placed, from, to);
    };
    const int group = Group("Floor", 1004);
    ASSERT_TRUE(frame->AddObjects(
        {lay({0, 0, 3000}, {2000, 0, 3000}), lay({2000, 0, 3000}, {3500, 0, 3000}), lay({3500, 0, 3000}, {6000, 0, 3000}),
         lay({6000, -5000, 3000}, {6000, 0, 3000}), Beam({0, 0, 0}, {0, 0, 2700}, "HEA140"), Beam({6000, 0, 0}, {6000, 0, 2700}, "HEA140"),
         Beam({6000, -5000, 0}, {6000, -5000, 2700}, "HEA140"), Force(group, {2000, 0, 3000}, {0, 0, -20000})},
        true));
    Calculate();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(group, nodes, members));
    for (const NodeResult_s& node : nodes)
        if (node.at.z > 0) {
            EXPECT_NEAR(node.at.z, 3000, 1) << "no gable, which would push the columns apart";
        }
}

// The profile lies 200 mm beside the line by which the part was drawn. The setting of the frame
// decides which of the two the member follows, and only the third setting leaves it to each part.
TEST_F(Frames, LieWhereTheirModelWantsTheirAxes) {
    db_part_s part;
    part.profile = "IPE300";
    part.material = "S235JR";
    part.place.depthOffset = 200;
    const int beam = model::Model_i::Get()->CreateBeam(part, {0, 0, 0}, {6000, 0, 0});
    ASSERT_TRUE(frame->AddObjects({beam}, true));
    const auto isBeside = [&] {
        AnalysisBar_c bar;
        EXPECT_TRUE(frame->GetBar(frame->GetBars().front(), bar));
        return std::hypot(bar.a.y, bar.a.z) > 1;
    };
    // The order of these names gives the numbers that the frame expects, so it must not change.
    enum { neutral, reference, ofParts };
    EXPECT_EQ(frame->GetMemberAxisLocation(), ofParts);
    EXPECT_FALSE(isBeside());
    frame->SetMemberAxisLocation(neutral);
    EXPECT_TRUE(isBeside());
    Change(beam, [](db_analysis_part_s& p) { p.memberAxis = 1; });
    // Set for the whole frame, the reference line wins over the wish of the part. Back at the
    // setting of the parts, that wish counts, and the member lies beside the line again.
    frame->SetMemberAxisLocation(reference);
    EXPECT_FALSE(isBeside());
    frame->SetMemberAxisLocation(ofParts);
    EXPECT_TRUE(isBeside());
}

// An angle is held at one end, the other one may slide along it.
TEST_F(Frames, HaveTheirSupportsAndNodesWhereTheyWereWhenPartsAreTurnedAndMirrored) {
    relayOfParts();
    model::Model_i& m = *model::Model_i::Get();
    frame->SetCreationMethod(3);
    db_part_s angle;
    angle.profile = "L80*80*8";
    angle.material = "S235JR";
    const int beam = m.CreateBeam(angle, {0, 0, 0}, {6000, 0, 0}), group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({beam, Force(group, {2000, 0, 0}, {0, 0, -3000})}, true));
    Change(beam, [](db_analysis_part_s& part) {
        part.start.kind = part.end.kind = 1;
        part.selfWeight = false;
        // The far end is free along the beam and in two rotations, which makes the two ends easy
        // to tell apart after each operation.
        part.end.support.code = {1, 0, 0, 0, 1, 1};
        part.splitDistances = {2000};
        part.primaryAxis = {1, 0, 0};
    });
    // Finds out which end lies at the held point and checks that it has the fixed support and the
    // other one the sliding one. It returns whether the held end is the start, so the caller can
    // state if the direction was reversed.
    const auto isHeldAt = [&](const Vector_c& held, const Vector_c& along, int one = 0) {
        const auto part = *Db(1).Get<db_analysis_part_s>(frame->FindPart(one ? one : beam));
        const std::vector<Vector_c> axis = m.GetReferenceLine(one ? one : beam);
        const bool isStart = geometry::Distance(axis.front(), held) < 1;
        const db_end_condition_s &fixed = isStart ? part.start : part.end, &sliding = isStart ? part.end : part.start;
        EXPECT_EQ(fixed.support.code[0], 0);
        EXPECT_EQ(sliding.support.code[0], 1);
        // A support without axes of its own uses those of the model, so x stands in when none are
        // given. Only the line matters and not its sense, hence the absolute values.
        EXPECT_GT(std::abs(geometry::Dot(geometry::Length(sliding.x) > 0 ? sliding.x : Vector_c{1, 0, 0}, along)), 0.999);
        EXPECT_GT(std::abs(geometry::Dot(part.primaryAxis, along)), 0.999);
        // The node lies 2000 mm from the held end. Split distances count from the start, so after
        // a reversal it must read 6000 - 2000 = 4000.
        EXPECT_NEAR(part.splitDistances.at(0), isStart ? 2000 : 4000, 1e-6);
        return isStart;
    };
    EXPECT_TRUE(isHeldAt({0, 0, 0}, {1, 0, 0}));
    ASSERT_FALSE(m.Mirror({beam}, model::MIRROR_MOVE, 0, 0, 0).empty());
    EXPECT_FALSE(isHeldAt({0, 0, 0}, {1, 0, 0})) << "the image of an angle runs the other way";
    ASSERT_TRUE(m.RotateMove({beam}, {0, 0, 0}, {0, 0, 1000}, M_PI / 2, 0));
    // A rotation keeps start and end as they are, so the answer stays false, but the sliding
    // direction and main axis have to turn from x to y.
    EXPECT_FALSE(isHeldAt({0, 0, 0}, {0, 1, 0}));
    frame->SetCreationMethod(1);
    // The copy is looked up in the frame, so the new part must have come in with its records.
    // Mirrored a second time, it runs from the held end again.
    EXPECT_TRUE(isHeldAt({0, 0, 0}, {0, 1, 0}, m.Mirror({beam}, model::MIRROR_COPY, 0, 0, 0).at(0)));
    // Two copies, each a quarter turn further, lie along x and then y. As rotations they keep the
    // order of the ends.
    const Ids_t around = m.RotateCopy({beam}, {0, 0, 0}, {0, 0, 1000}, M_PI / 2, 0, 2);
    EXPECT_FALSE(isHeldAt({0, 0, 0}, {1, 0, 0}, around.at(0)));
    EXPECT_FALSE(isHeldAt({0, 0, 0}, {0, 1, 0}, around.at(1)));
}

// Copies should bring the user's settings with them, but not a support where there is no ground.
// So the same pair is copied once to the side and once on top of itself.
TEST_F(Frames, HaveCopiesThatCarryAsTheirOriginals) {
    relayOfParts();
    model::Model_i& m = *model::Model_i::Get();
    const int column = Beam({0, 0, 0}, {0, 0, 4000}, "HEB300"), beam = Beam({0, 0, 4000}, {6000, 0, 4000});
    frame->Refresh();
    Change(column, [](db_analysis_part_s& part) { part.designGroup = "Columns"; });
    Change(beam, [](db_analysis_part_s& part) { part.start.connection.code = {0, 0, 0, 0, 1, 1}; });
    const auto of = [this](int part) { return *Db(1).Get<db_analysis_part_s>(frame->FindPart(part)); };
    // The ids come back in the order of the originals: the column first and then the beam.
    const Ids_t next = m.CopyObjects({column, beam}, {6000, 0, 0}, 1), above = m.CopyObjects({column, beam}, {0, 0, 4000}, 1);
    frame->Refresh();
    for (const Ids_t& copies : {next, above}) {
        EXPECT_EQ(of(copies.at(0)).designGroup, "Columns");
        // The copied beam begins exactly where its original ends. The hinge at its start must not
        // be lost to the stiff end it meets there, nor spread to its own far end.
        EXPECT_EQ(of(copies.at(1)).start.connection.code[5], 1) << "also where it goes on from its original";
        EXPECT_EQ(of(copies.at(1)).end.connection.code[5], 0);
    }
    EXPECT_EQ(of(next[0]).start.kind, 1);
    EXPECT_EQ(of(above[0]).start.kind, 0) << "it stands on the other one";
    EXPECT_EQ(frame->GetParts().size(), 6u);
}

// A cantilever with a load on all of it, in one piece or in several
TEST_F(Frames, BearTheSameWhenTheirPartsAreDividedAndCombined) {
    relayOfParts();
    model::Model_i& m = *model::Model_i::Get();
    frame->SetCreationMethod(3);
    for (const bool isTurned : {false, true}) {
        const double y = isTurned ? 9000 : 0;
        const Vector_c held{0, y, 0}, tip{3000, y, 0};
        const int beam = isTurned ? Beam(tip, held) : Beam(held, tip);
        db_load_s line;
        line.type = DB_LINE_LOAD;
        line.part = beam;
        const int group = line.loadGroup = Group("Crane", 1004);
        // The line runs 600 mm above the beam, so nearness alone doesn't assign it: it is the tie
        // to the part that has to be handed on to the pieces.
        line.points = {held + Vector_c{0, 0, 600}, tip + Vector_c{0, 0, 600}};
        line.magnitudes[0] = line.magnitudes[1] = {0, 0, -10};
        db_load_s heat;
        heat.type = DB_TEMPERATURE_LOAD;
        heat.part = beam;
        heat.points = {held, tip};
        const int summer = heat.loadGroup = Group("Summer", 1004);
        // 50 degrees lengthen 3 m by 50 · 1.2e-5 · 3000 = 1.8 mm, and the last figure adds 3 mm,
        // 4.8 in all. After the cut the extra length has to be divided, not doubled.
        heat.temperatures = {50, 0, 0, 3};
        ASSERT_TRUE(frame->AddObjects({beam, Db(1).Insert(line), Db(1).Insert(heat)}, true));
        Change(beam, [&](db_analysis_part_s& part) { (isTurned ? part.end : part.start).kind = 1; });
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        // Fills the shared list of nodes as well, with those of the group asked for. The sum of
        // reactions further down relies on that, so it must come before the question about the
        // summer.
        const auto moved = [&](int loadGroup) {
            EXPECT_TRUE(frame->GetResults(loadGroup, nodes, members));
            return std::ranges::min(nodes, {}, [&](const NodeResult_s& node) { return geometry::Distance(node.at, tip); }).moved;
        };
        Calculate();
        const double sunk = moved(group)[2], longer = moved(summer)[0];
        EXPECT_LT(sunk, -0.1);
        EXPECT_NEAR(longer, 50 * 1.2e-5 * 3000 + 3, 0.1);
        const auto expectAsBefore = [&](const char* what) {
            Calculate();
            EXPECT_NEAR(moved(group)[2], sunk, -0.001 * sunk) << what;
            double carried = 0;
            for (const NodeResult_s& node : nodes) carried += node.reaction[2];
            EXPECT_NEAR(carried, 30000, 1) << what;
            EXPECT_NEAR(moved(summer)[0], longer, 0.001 * longer) << what;
        };
        const size_t others = frame->GetParts().size() - 1;
        const int piece = m.Split(beam, {1000, y, 0});
        ASSERT_TRUE(piece);
        EXPECT_EQ(frame->GetParts().size(), others + 2);
        expectAsBefore("in two");
        // The new piece is named first and is the one that stays, so the original id disappears.
        // Loads and support have to follow to the survivor.
        ASSERT_EQ(m.Combine(piece, beam), piece);
        EXPECT_EQ(frame->GetParts().size(), others + 1);
        expectAsBefore("joined again");
    }
}

// Two channels back to back, held at one end, with 10 kN at the other
TEST_F(Frames, TakeTwinProfilesAsOneMemberOfTwiceTheSection) {
    db_part_s channel;
    channel.profile = "UPN200";
    channel.material = "S235JR";
    int second = 0;
    const int first = model::Model_i::Get()->CreateTwinProfile(channel, {0, 0, 0}, {3000, 0, 0}, 10, 0, second);
    const int group = Group("Crane", 1004), dead = Group("Dead", 8001), force = Force(group, {3000, 0, 0}, {0, 0, -10000});
    ASSERT_TRUE(second && frame->AddObjects({first, second, force}, true));
    for (const int part : {first, second}) Change(part, [](db_analysis_part_s& p) { p.start.kind = 1; });
    EXPECT_EQ(frame->GetBars().size(), 2u);
    ASSERT_TRUE(frame->SetTwinProfiles(true));
    ASSERT_EQ(frame->GetBars().size(), 1u);
    // Both parts answer with the same members, so the helpers work with either id.
    EXPECT_EQ(frame->GetPartMembers(second), frame->GetPartMembers(first));
    AnalysisBar_c bar;
    ASSERT_TRUE(frame->GetBar(frame->GetBars().front(), bar));
    EXPECT_EQ(bar.text, "UPN200[TWIN13-10]");
    EXPECT_LT(std::hypot(bar.a.y, bar.a.z), 1) << "it runs between them";

    CrossSection_s one;
    ASSERT_TRUE(frame->GetCrossSection("UPN200", one));
    // Zero leaves the load free, the other two tie it to one of the channels. The deflection must
    // be that of both together in all three cases.
    for (const int attachedTo : {0, first, second}) {
        db_load_s load = *Db(1).Get<db_load_s>(force);
        load.part = attachedTo;
        ASSERT_TRUE(Db(1).Update(load));
        Calculate();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        ASSERT_TRUE(frame->GetResults(group, nodes, members));
        const double inertia = 2 * (std::abs(bar.c.z) > 0.9 ? one.Iy : one.Iz), sunk = 10000 * std::pow(3000, 3) / (3 * e * inertia);
        EXPECT_NEAR(-std::ranges::max(nodes, {}, [](const NodeResult_s& node) { return node.at.x; }).moved[2], sunk, 0.01 * sunk);
        ASSERT_TRUE(frame->GetResults(dead, nodes, members));
        EXPECT_NEAR(std::ranges::min(nodes, {}, [](const NodeResult_s& node) { return node.at.x; }).reaction[2],
                    2 * one.area * 3000 * 7850e-9 * 9.81, 10);
    }

    int count = 0;
    // One bar has to report to two parts: each gets the moment of the whole, 10 kN · 3 m = 30000
    // Nm.
    ASSERT_TRUE(frame->FetchResults({first, second}, true, count));
    EXPECT_EQ(count, 2);
    for (const int part : {first, second}) {
        const auto* moment = Db(1).Find(part)->Attribute("AD_start_moment");
        ASSERT_TRUE(moment) << part;
        EXPECT_NEAR(std::abs(std::get<double>(*moment)), 30000, 1) << "Nm";
    }
    const int summer = Group("Summer", 1014);
    Ids_t warm;
    for (const int part : {first, second}) {
        db_load_s load;
        load.type = DB_TEMPERATURE_LOAD;
        load.loadGroup = summer;
        load.part = part;
        // One channel is warmed by 10 degrees, the other by 30. As one bar they can only take the
        // mean, 20 · 12e-6 · 3000 = 0.72 mm, not the sum.
        load.temperatures = {part == first ? 10.0 : 30.0};
        warm.push_back(Db(1).Insert(load));
    }
    ASSERT_TRUE(frame->AddObjects(warm, true));
    for (const int load : warm) EXPECT_EQ(frame->GetLoadItems(load), (Ids_t{first, second}));
    Calculate();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(frame->GetResults(summer, nodes, members));
    EXPECT_NEAR(std::ranges::max(nodes, {}, [](const NodeResult_s& node) { return node.at.x; }).moved[0], 20 * 12e-6 * 3000, 1e-3);
}

// A line load near two beams could be given to both or to neither. For each arrangement the pieces
// must add up to the full length times 1 N/mm, and the twisting moment to 10 times the length.
TEST_F(Frames, CarryAllOfALineOnce) {
    struct Beam_s {
        Vector_c a, b;
    };
    const struct {
        const char* what;
        Beam_s beams[2], line;
    } cases[] = {
        {"beside each other", {{{0, 0, 0}, {6000, 0, 0}}, {{0, 100, 0}, {6000, 100, 0}}}, {{0, 10, 100}, {6000, 10, 100}}},
        {"lapped purlins", {{{0, 0, 0}, {6600, 0, 0}}, {{5400, 60, 0}, {12000, 60, 0}}}, {{0, 30, 100}, {12000, 30, 100}}},
        {"a short one on a long one", {{{0, 0, 0}, {6000, 0, 0}}, {{2000, 0, 150}, {5000, 0, 150}}}, {{0, 0, 100}, {6000, 0, 100}}},
        {"between them and beyond their ends",
         {{{0, 0, 0}, {6000, 0, 0}}, {{0, 4000, 0}, {6000, 4000, 0}}},
         {{0, 1000, 0}, {8000, 1000, 0}}},
    };
    double y = 0;
    for (const auto& [what, beams, along] : cases) {
        // Each case lies 20 m further along y, so the beams of the earlier ones can't catch its
        // load.
        const Vector_c aside{0, y += 20000, 0};
        const double length = geometry::Distance(along.a, along.b);
        db_load_s line;
        line.type = DB_LINE_LOAD;
        line.loadGroup = Group("Rail", 1005);
        line.points = {along.a + aside, along.b + aside};
        line.magnitudes[0] = line.magnitudes[1] = {0, 0, -1};
        line.moment.x = line.moment2.x = 10;
        const int id = Db(1).Insert(line), one = Beam(beams[0].a + aside, beams[0].b + aside),
                  two = Beam(beams[1].a + aside, beams[1].b + aside);
        ASSERT_TRUE(frame->AddObjects({one, two, id}, true));
        double carried = 0, twisted = 0;
        BarLoad_s piece;
        NodeLoad_s onNode;
        for (const int load : frame->GetDecomposedLoads(4)) {
            AnalysisBar_c bar;
            if (!frame->GetBarLoad(load, piece) || piece.load != id || !frame->GetBar(piece.object, bar)) continue;
            carried -= (piece.forceA.z + piece.forceB.z) / 2 * (piece.b - piece.a) * geometry::Distance(bar.a, bar.b);
            // Forces are given for each mm and are multiplied by their length, while the moment of
            // a piece is taken as it stands. Some of the twist may arrive at nodes, so those are
            // added below.
            twisted += piece.momentA.x;
        }
        for (const int load : frame->GetDecomposedLoads(2))
            if (frame->GetNodeLoad(load, onNode) && onNode.load == id) twisted += onNode.moment.x;
        // In the last case the line goes on for 2 m past both beams, and still all 8 kN must be
        // carried.
        EXPECT_NEAR(carried, length, 0.002 * length) << what;
        EXPECT_NEAR(twisted, 10 * length, 0.01 * length) << what;
    }
}

// A load entered in a turned plane is given in the axes of that plane: its local x is the global
// y, along the beam. The moment about the line must therefore come out about y.
TEST_F(Frames, TwistAboutTheLineOfTheLoadHoweverItsPlaneIsTurned) {
    const int beam = Beam({0, 0, 0}, {0, 6000, 0});
    int id = 0;
    {
        // Holds only until the closing brace, so the load is created in the turned system and the
        // rest of the test works in the global one again. The ids survive in the variable outside.
        const geometry::SystemScope turned(geometry::CoordinateSystem({0, 0, 0}, {0, 1, 0}, {-1, 0, 0}));
        coLoad_c load(DB_LINE_LOAD);
        load.Record().loadGroup = Group("Crane", 1005);
        load.Record().points = {{0, 0, 0}, {6000, 0, 0}};
        load.Record().moment.x = load.Record().moment2.x = 500;  // Nmm/mm
        ASSERT_TRUE(load.Insert());
        id = load.GetId();
    }
    ASSERT_TRUE(frame->AddObjects({beam, id}, true));
    double twisted = 0;
    BarLoad_s onBar;
    NodeLoad_s onNode;
    for (const int one : frame->GetDecomposedLoads(4))
        if (frame->GetBarLoad(one, onBar)) twisted += onBar.momentA.y;
    for (const int one : frame->GetDecomposedLoads(2))
        if (frame->GetNodeLoad(one, onNode)) twisted += onNode.moment.y;
    EXPECT_NEAR(twisted, 500 * 6000, 1);
}

// A slab of 6 by 4 m on the beams around it
TEST_F(Frames, CarryTheWeightOfASlabAndWhatLiesOnIt) {
    const int left = Beam({0, 0, 0}, {0, 4000, 0}), right = Beam({6000, 0, 0}, {6000, 4000, 0}), front = Beam({0, 0, 0}, {6000, 0, 0}),
              back = Beam({0, 4000, 0}, {6000, 4000, 0});
    db_part_s slab;
    slab.profile = "200";
    slab.material = "S235JR";
    const int plate = model::Model_i::Get()->CreatePlate(slab, {{0, 0, 0}, {6000, 0, 0}, {6000, 4000, 0}, {0, 4000, 0}});
    ASSERT_TRUE(plate && frame->AddObjects({left, right, front, back, plate}, true));
    const int people = Group("People", 1005, 3);                          // along z, as the dialogs make them
    const int brace = Beam({0, 1900, -3000}, {6000, 1900, 0}, "HEA100");  // up to the edge of the floor, at 27°
    ASSERT_TRUE(frame->AddObjects({brace}, true));
    for (const int beam : {left, right, front, back, brace}) Change(beam, [](db_analysis_part_s& part) { part.selfWeight = false; });
    const auto carried = [&](int beam, int group) {  // kN
        double sum = 0;
        BarLoad_s load;
        const double length = (beam == left || beam == right ? 4000 : 6000) / 1000.0;
        // Loads are told apart by group. Group 0 collects the weight here, and as the beams have
        // none of their own, it is that of the slab alone.
        for (const int one : frame->GetDecomposedLoads(4))
            if (frame->GetBarLoad(one, load) && load.group == group && std::ranges::count(frame->GetBars(beam), load.object))
                sum -= (load.forceA.z + load.forceB.z) / 2 * (load.b - load.a) * length;
        return sum;
    };
    constexpr int ofItself = 0;
    // The slab is of steel in this test: 4.8 m³ · 7850 · 9.81 are 369.6 kN, half of it on each of
    // the two carrying beams.
    const double weight = 6 * 4 * 0.2 * 7850 * 9.81 / 1000;
    for (const bool isLong : {true, false}) {
        Change(plate, [&](db_analysis_part_s& part) {
            part.loadSpanning = 1;
            part.primaryAxis = isLong ? Vector_c{1, 0, 0} : Vector_c{0, 1, 0};
            // 2000 N/m² are laid on the slab without any load object. On 24 m² that makes 48 kN,
            // 24 for each beam.
            part.loadGeneration = {{people, 2000}};
        });
        for (const int beam : {left, right, front, back}) {
            const bool carries = isLong == (beam == left || beam == right);
            EXPECT_NEAR(carried(beam, ofItself), carries ? weight / 2 : 0, 0.2) << beam;
            EXPECT_NEAR(carried(beam, people), carries ? 24 : 0, 0.1) << beam;
        }
    }
    Ids_t groups;
    vamLoadGroup_c group;
    for (frame->BeginLoadGroups(); frame->NextLoadGroup(group);) groups.push_back(group.id);
    // The group has no load record, only the figure at the slab. It must be listed all the same,
    // and once only.
    EXPECT_EQ(std::ranges::count(groups, people), 1) << "combinations are made of these";

    db_load_s partition;  // 3 m long, from the left beam
    partition.type = DB_LINE_LOAD;
    partition.loadGroup = Group("Partitions", 1005);
    partition.points = {{0, 2000, 0}, {3000, 2000, 0}};
    partition.magnitudes.fill({0, 0, -4});
    partition.spanning = 1;
    partition.primaryAxis = {0, 1, 0};
    ASSERT_TRUE(frame->AddObjects({Db(1).Insert(partition)}, true));
    // 4 kN/m on 3 m are 12 kN with the middle 1.5 m from the left beam, a quarter of the span: 9
    // kN go left and 3 right.
    EXPECT_NEAR(carried(left, partition.loadGroup), 9, 0.1);
    EXPECT_NEAR(carried(right, partition.loadGroup), 3, 0.1);

    Change(plate, [](db_analysis_part_s& part) {
        // With names given at the slab only the parts that bear them may carry. The single beam
        // then takes all 48 kN, and a force put on later follows the same rule.
        part.loadPartNamesOn = true;
        part.loadPartNames = "Front";
    });
    db_part_s named = *Db(1).Get<db_part_s>(front);
    named.name = "Front";
    ASSERT_TRUE(Db(1).Update(named));
    EXPECT_NEAR(carried(front, people), 48, 0.1);
    const int wheel = Force(people, {3000, 3000, 0}, {0, 0, -1000});
    ASSERT_TRUE(frame->AddObjects({wheel}, true));
    EXPECT_EQ(frame->GetLoadItems(wheel), Ids_t{front});
}

// A bay of 5 by 6 m, 4 m high, with 1 kN/m² on its roof and on one of its walls, which span between two beams and two columns
TEST_F(Frames, RestRoofsAndWallsOnGirdersNotOnWindBracing) {
    const int column = Beam({0, 0, 0}, {0, 0, 4000}, "HEA300"), other = Beam({0, 6000, 0}, {0, 6000, 4000}, "HEA300"),
              girder = Beam({0, 0, 4000}, {0, 6000, 4000}), inRoof = Beam({0, 0, 4000}, {5000, 6000, 4000}, "L80*80*8"),
              inWall = Beam({0, 0, 0}, {0, 6000, 4000}, "L80*80*8");
    Ids_t all{column,
              other,
              girder,
              inRoof,
              inWall,
              Beam({5000, 0, 0}, {5000, 0, 4000}, "HEA300"),
              Beam({5000, 6000, 0}, {5000, 6000, 4000}, "HEA300"),
              Beam({5000, 0, 4000}, {5000, 6000, 4000}),
              Beam({0, 0, 4000}, {5000, 0, 4000}),
              Beam({0, 6000, 4000}, {5000, 6000, 4000})};
    // Adds one area load and also remembers it in the common list, so it is taken into the frame
    // with the parts. Each call has its own group, so the three surfaces can be read separately.
    const auto press = [&](const std::vector<Vector_c>& corners, const Vector_c& axis, const Vector_c& pressure) {
        db_load_s load;
        load.type = DB_AREA_LOAD;
        load.loadGroup = Group("Pressure", 1005);
        load.points = corners;
        load.magnitudes.fill(pressure);
        load.spanning = 1;
        load.primaryAxis = axis;
        load.reach.fill(500);
        all.push_back(Db(1).Insert(load));
        return load.loadGroup;
    };
    const int onRoof = press({{0, 0, 4000}, {5000, 0, 4000}, {5000, 6000, 4000}, {0, 6000, 4000}}, {1, 0, 0}, {0, 0, -0.001}),
              onWall = press({{0, 0, 0}, {0, 6000, 0}, {0, 6000, 4000}, {0, 0, 4000}}, {0, 1, 0}, {0.001, 0, 0}),
              onOther = press({{5000, 0, 0}, {5000, 6000, 0}, {5000, 6000, 4000}, {5000, 0, 4000}}, {0, 1, 0}, {0.001, 0, 0});
    const int chevron = Beam({5000, 0, 0}, {5000, 3000, 4000}, "L80*80*8"), half = Beam({5000, 6000, 0}, {5000, 3000, 4000}, "L80*80*8");
    all.insert(all.end(), {chevron, half});
    ASSERT_TRUE(frame->AddObjects(all, true));
    constexpr std::array<int, 6> hinge{0, 0, 0, 0, 1, 1};
    for (const int bar : {girder, inRoof, inWall, chevron, half})
        Change(bar, [&](db_analysis_part_s& p) { p.start.connection.code = p.end.connection.code = hinge; });
    Calculate();
    const auto bending = [&](int part, int group) {
        const int member = frame->GetPartMembers(part).front();
        return std::hypot(Result(member, group, 0.5, analysis::VALUE_BENDING_Y), Result(member, group, 0.5, analysis::VALUE_BENDING_Z)) /
               1e6;
    };
    // The girder takes half of the 5 m bay, 2.5 kN/m, and between hinges that is 2.5 · 6² / 8 =
    // 11.25 kNm.
    EXPECT_NEAR(bending(girder, onRoof), 2.5 * 6 * 6 / 8, 0.05);
    EXPECT_NEAR(bending(inRoof, onRoof), 0, 0.01);
    EXPECT_NEAR(bending(inWall, onWall), 0, 0.01);
    EXPECT_NEAR(bending(chevron, onOther), 0, 0.01);

    const auto carried = [&](int part, int group) {  // kN
        double sum = 0;
        BarLoad_s load;
        AnalysisBar_c bar;
        for (const int one : frame->GetDecomposedLoads(4))
            if (frame->GetBarLoad(one, load) && load.group == group && std::ranges::count(frame->GetBars(part), load.object) &&
                frame->GetBar(load.object, bar))
                sum += geometry::Length(load.forceA + load.forceB) / 2 * (load.b - load.a) * geometry::Distance(bar.a, bar.b) / 1000;
        return sum;
    };
    for (const int post : {column, other}) EXPECT_NEAR(carried(post, onWall), 12, 0.01);
    // Ends on the middle of the diagonal. A member that others rest on is no bracing any more, so
    // now it has to take part of the roof.
    ASSERT_TRUE(frame->AddObjects({Beam({2500, 3000, 4000}, {5000, 3000, 4000}, "L80*80*8")}, true));
    EXPECT_GT(carried(inRoof, onRoof), 10) << "as a hip, on which others end";
}

// 12 by 12 m on three by three columns: a quarter for the one in the middle, an eighth at the edges, a sixteenth at the corners
TEST_F(Frames, CarryFlatSlabsOnTheirColumns) {
    Ids_t columns, all;
    for (const double x : {0, 6000, 12000})
        for (const double y : {0, 6000, 12000}) columns.push_back(Beam({x, y, 0}, {x, y, 3000}, "HEA300"));
    db_part_s slab;
    slab.profile = "200";
    slab.material = "S235JR";
    // The slab is 200 mm thick around a height of 3100, so it touches the columns at 3000 and the
    // next storey begins at 3200. Parts that meet through the slab have no common point.
    const std::vector<Vector_c> corners{{0, 0, 3100}, {12000, 0, 3100}, {12000, 12000, 3100}, {0, 12000, 3100}};
    const int plate = model::Model_i::Get()->CreatePlate(slab, corners), above = Beam({6000, 6000, 3200}, {6000, 6000, 6200}, "HEA300");
    all = columns;
    all.insert(all.end(), {above, plate});
    ASSERT_TRUE(frame->AddObjects(all, true));
    EXPECT_EQ(Db(1).Get<db_analysis_part_s>(frame->FindPart(columns[4]))->start.kind, 1);
    EXPECT_EQ(Db(1).Get<db_analysis_part_s>(frame->FindPart(above))->start.kind, 0) << "it stands on the column below the slab";
    const int post = Beam({3000, 3000, 3200}, {3000, 3000, 6200}, "HEA300");
    ASSERT_TRUE(frame->AddObjects({post}, true));
    EXPECT_EQ(Db(1).Get<db_analysis_part_s>(frame->FindPart(post))->start.kind, 0) << "a floor is no ground";
    // Taken out again at once, since the post would otherwise bring its own weight and a further
    // support into the later sums.
    ASSERT_TRUE(frame->RemoveObjects({post}, true));
    const int raft =
                  model::Model_i::Get()->CreatePlate(slab, {{20000, 0, -100}, {26000, 0, -100}, {26000, 6000, -100}, {20000, 6000, -100}}),
              onRaft = Beam({23000, 3000, 0}, {23000, 3000, 3000}, "HEA300");
    ASSERT_TRUE(frame->AddObjects({raft, onRaft}, true));
    // This slab lies with its top at zero and nothing under it, so it is a foundation: the column
    // on it does get a support, unlike the post on the floor.
    EXPECT_EQ(Db(1).Get<db_analysis_part_s>(frame->FindPart(onRaft))->start.kind, 1);
    ASSERT_TRUE(frame->RemoveObjects({raft, onRaft}, true));
    const int people = Group("People", 1005, 3);
    for (const int part : all) Change(part, [](db_analysis_part_s& p) { p.selfWeight = false; });
    Change(plate, [&](db_analysis_part_s& part) { part.loadGeneration = {{people, 1000}}; });
    Calculate();
    // The axial force at the foot is negative under pressure, so the sign is changed; the division
    // gives kN. Of the 144 kN a corner takes 9, an edge 18 and the middle 36.
    const auto carried = [&](int column) { return -Result(frame->GetPartMembers(column).front(), people, 0, 1) / 1000; };
    EXPECT_NEAR(carried(columns[0]), 9, 1);
    EXPECT_NEAR(carried(columns[1]), 18, 1);
    EXPECT_NEAR(carried(columns[4]), 36, 1);

    const int edges[] = {Beam({0, 0, 3000}, {12000, 0, 3000}), Beam({12000, 0, 3000}, {12000, 12000, 3000}),
                         Beam({12000, 12000, 3000}, {0, 12000, 3000}), Beam({0, 12000, 3000}, {0, 0, 3000})};
    ASSERT_TRUE(frame->AddObjects({edges[0], edges[1], edges[2], edges[3]}, true));
    Calculate();
    // With beams all round, the middle column keeps only what is nearer to it than to any edge, an
    // area bounded by parabolas: 144 · (5.657 - 5) / 3 = 31.5 kN.
    EXPECT_NEAR(carried(columns[4]), 144 * (4 * std::sqrt(2) - 5) / 3, 1.5) << "of what is nearer to it than to the edges";
}

// 6 by 3 m, between a beam below and one above; a second one stands far away on the ground
TEST_F(Frames, CarryWallsThatStandOnThem) {
    const auto wall = [&](double x) {
        db_part_s part;
        part.profile = "3000*200";
        part.place.rotation = 1;  // upright
        part.kind = 70;
        part.material = "OFFC60";  // a concrete panel, of a grade that the catalog doesn't have
        return model::Model_i::Get()->CreateBeam(part, {x, 0, 0}, {x + 6000, 0, 0});
    };
    const int above = Beam({0, 0, 1650}, {6000, 0, 1650}), below = Beam({0, 0, -1650}, {6000, 0, -1650}), near = wall(0), far = wall(50000);
    ASSERT_TRUE(frame->AddObjects({above, below, near, far}, true));
    for (const int beam : {above, below}) Change(beam, [](db_analysis_part_s& part) { part.selfWeight = false; });
    // Class 3 makes the panel a wall, so it is not calculated as a bar but handed on as a load.
    for (const int part : {near, far}) Change(part, [](db_analysis_part_s& part) { part.analysisClass = 3; });
    double onBelow = 0, all = 0;
    BarLoad_s weight;
    for (const int one : frame->GetDecomposedLoads(4)) {
        if (!frame->GetBarLoad(one, weight)) continue;
        const double carried = -(weight.forceA.z + weight.forceB.z) / 2 * (weight.b - weight.a) * 6;
        all += carried;
        if (std::ranges::count(frame->GetBars(below), weight.object)) onBelow += carried;
    }
    // 3.6 m³ at 2500 kg are 88.3 kN. The grade is unknown to the catalog, so the density has to
    // come from the kind of part.
    EXPECT_NEAR(onBelow, 6 * 3 * 0.2 * 2500 * 9.81 / 1000, 0.5);
    // The distant wall stands on nothing but the ground, so its weight must not turn up on any
    // bar: all that was found belongs to the lower beam.
    EXPECT_NEAR(all, onBelow, 1e-6);
}

// A floor of 18 by 5 m with 1 kN/m²; in its middle bay a wall stands in place of the second girder
TEST_F(Frames, LayFloorsOnTheWallsBesideThem) {
    const double top = 3600;
    const int opposite = Beam({6000, 0, top}, {12000, 0, top});
    const Ids_t edges{Beam({0, 0, top}, {0, 5000, top}), Beam({18000, 0, top}, {18000, 5000, top})};
    db_part_s part;
    part.profile = "3600*250";
    part.material = "C30/37";
    part.place.rotation = 1;  // upright
    const int wall = model::Model_i::Get()->CreateBeam(part, {6000, 5000, top / 2}, {12000, 5000, top / 2});
    // The same record is used again for the floor, which lies flat, and later for the porch.
    part.profile = "180";
    part.place.rotation = 0;
    const int floor = model::Model_i::Get()->CreatePlate(part, {{0, 0, top}, {18000, 0, top}, {18000, 5000, top}, {0, 5000, top}});
    Ids_t all{opposite,
              wall,
              floor,
              edges[0],
              edges[1],
              Beam({0, 0, top}, {6000, 0, top}),
              Beam({12000, 0, top}, {18000, 0, top}),
              Beam({0, 5000, top}, {6000, 5000, top}),
              Beam({12000, 5000, top}, {18000, 5000, top})};
    const int people = Group("People", 1005, 3);
    const auto include = [&](const Ids_t& parts) {
        ASSERT_TRUE(frame->AddObjects(parts, true));
        for (const int id : parts) Change(id, [](db_analysis_part_s& p) { p.selfWeight = false; });
    };
    include(all);
    Change(wall, [](db_analysis_part_s& p) { p.analysisClass = 3; });
    Change(floor, [&](db_analysis_part_s& p) {
        p.loadGeneration = {{people, 1000}};
        p.primaryAxis = {0, 1, 0};
    });
    const auto carried = [&](const Ids_t& parts) {  // kN
        double sum = 0;
        BarLoad_s piece;
        AnalysisBar_c bar;
        for (const int id : parts)
            for (const int one : frame->GetDecomposedLoads(4))
                if (frame->GetBarLoad(one, piece) && std::ranges::count(frame->GetBars(id), piece.object) &&
                    frame->GetBar(piece.object, bar))
                    sum -= (piece.forceA.z + piece.forceB.z) / 2 * (piece.b - piece.a) * geometry::Distance(bar.a, bar.b) / 1000;
        return sum;
    };
    EXPECT_NEAR(carried({opposite}), 15, 1);
    EXPECT_NEAR(carried(edges), 0, 1);
    // 18 · 5 m under 1 kN/m² are 90 kN, of which the bars take 75.
    EXPECT_NEAR(carried(all), 90 - 15, 1) << "the wall takes its half into the ground";
    const Ids_t columns{Beam({6000, 5000, 0}, {6000, 5000, top}, "HEA200"), Beam({12000, 5000, 0}, {12000, 5000, top}, "HEA200")};
    include(columns);
    // Columns now stand at both ends of the wall. They must not draw its load to themselves,
    // because the wall reaches the ground on its own.
    EXPECT_NEAR(carried(columns), 0, 1) << "the wall between them stands on the ground";
    EXPECT_NEAR(carried({opposite}), 15, 1);

    // A porch of 6 by 4 m far from the wall, on a beam and two columns
    const int front = Beam({60000, 0, top}, {66000, 0, top});
    const Ids_t posts{Beam({60000, 4000, 0}, {60000, 4000, top}, "HEA200"), Beam({66000, 4000, 0}, {66000, 4000, top}, "HEA200")};
    const int porch = model::Model_i::Get()->CreatePlate(part, {{60000, 0, top}, {66000, 0, top}, {66000, 4000, top}, {60000, 4000, top}});
    include({front, porch, posts[0], posts[1]});
    Change(porch, [&](db_analysis_part_s& p) { p.loadGeneration = {{people, 1000}}; });
    // Without a wall nearby the porch has only a beam and two columns. Both have to take part, and
    // together they get the whole 24 kN.
    EXPECT_GT(carried(posts), 5);
    EXPECT_NEAR(carried(posts) + carried({front}), 24, 1);
}

// Floors under 1 kN/m², and under 12 kN at (2, 4.5) m, as a wheel or along 1 m. What each member takes is reckoned by hand.
TEST_F(Frames, CarryWhatIsNearestToThemOfAFloor) {
    // Coordinates are in m. Whoever has no figures is expected to carry nothing, which is how the
    // beams beyond a free edge or behind a wall are checked. Walls themselves are skipped, as
    // their load goes to the ground.
    struct Member_s {
        char kind;
        double x1, y1, x2, y2;
        std::array<double, 2> ofFloor = {}, ofWheel = {};  // kN, where it spans along x and along y
    };
    // The wheel of 12 kN at (2, 4.5) splits by the lever: along x, 4/6 of it go west, 8 kN; along
    // y, 4.5/6 go north, 9, and 3 south.
    const Member_s west{'b', 0, 0, 0, 6, {18, 0}, {8, 0}}, south{'b', 0, 0, 6, 0, {0, 18}, {0, 3}}, north{'b', 0, 6, 6, 6, {0, 18}, {0, 9}};
    const struct {
        const char* what;
        double width, depth;
        std::vector<Member_s> members;
    } floors[] = {
        {"four beams", 6, 6, {west, south, north, {'b', 6, 0, 6, 6, {18, 0}, {4, 0}}}},
        {"a free edge, and what belongs to others beyond it",
         6,
         6,
         {{'b', 0, 0, 0, 6},
          {'b', 0, 0, 6, 0, {18, 18}, {3, 3}},
          {'b', 0, 6, 6, 6, {18, 18}, {9, 9}},
          {'w', 8, 0, 8, 6},
          {'b', 12, 0, 12, 6}}},
        {"a wall, and a beam behind it", 6, 6, {west, south, north, {'w', 6, 0, 6, 6}, {'b', 7.5, 0, 7.5, 6}}},
        {"a wall at half of an edge", 6, 6, {west, south, north, {'w', 6, 0, 6, 3}, {'b', 6, 3, 6, 6, {9, 0}, {4, 0}}}},
        {"on over a wall",
         12,
         6,
         {west, {'b', 0, 0, 12, 0, {0, 36}, {0, 3}}, {'b', 0, 6, 12, 6, {0, 36}, {0, 9}}, {'b', 12, 0, 12, 6, {18, 0}}, {'w', 6, 0, 6, 6}}},
        {"around a core",
         12,
         12,
         {{'b', 0, 0, 0, 12, {56, 0}, {6, 0}},
          {'b', 12, 0, 12, 12, {56, 0}},
          {'b', 0, 0, 12, 0, {0, 56}, {0, 7.5}},
          {'b', 0, 12, 12, 12, {0, 56}, {0, 4.5}},
          {'w', 4, 4, 8, 4},
          {'w', 8, 4, 8, 8},
          {'w', 8, 8, 4, 8},
          {'w', 4, 8, 4, 4}}},
        {"on columns",
         6,
         6,
         {{'c', 0, 0, 0, 0, {9, 9}}, {'c', 6, 0, 6, 0, {9, 9}}, {'c', 0, 6, 0, 6, {9, 9}, {12, 12}}, {'c', 6, 6, 6, 6, {9, 9}}}},
        {"on a column and a wall", 6, 6, {{'c', 0, 3, 0, 3, {18, 18}, {12, 12}}, {'w', 6, 0, 6, 6}}},
    };
    const int group = Group("People", 1005, 3);
    constexpr double top = 3600;
    for (const double turn : {0.0, 0.5})
        for (const auto& [what, width, depth, members] : floors) {
            // Turns the plan and changes m to mm, but leaves the height as it is, which is given
            // in mm already.
            const auto at = [turn](double x, double y, double z) {
                return Vector_c{1000 * (x * std::cos(turn) - y * std::sin(turn)), 1000 * (x * std::sin(turn) + y * std::cos(turn)), z};
            };
            db_part_s concrete;
            concrete.material = "C30/37";
            concrete.profile = "180";
            const std::vector<Vector_c> corners{at(0, 0, top), at(width, 0, top), at(width, depth, top), at(0, depth, top)};
            const int floor = model::Model_i::Get()->CreatePlate(concrete, corners);
            concrete.profile = "3600*250";
            concrete.place.rotation = 1;  // upright
            Ids_t parts;
            for (const auto& [kind, x1, y1, x2, y2, ofFloor, ofWheel] : members)
                parts.push_back(kind == 'b'   ? Beam(at(x1, y1, top), at(x2, y2, top))
                                : kind == 'c' ? Beam(at(x1, y1, 0), at(x1, y1, top), "HEA200")
                                              : model::Model_i::Get()->CreateBeam(concrete, at(x1, y1, top / 2), at(x2, y2, top / 2)));
            ASSERT_TRUE(frame->AddObjects(parts, true) && frame->AddObjects({floor}, true));
            for (size_t i = 0; i < parts.size(); ++i)
                Change(parts[i], [&](db_analysis_part_s& p) {
                    p.selfWeight = false;
                    if (members[i].kind == 'w') p.analysisClass = 3;
                });
            const auto carried = [&](int part, int load) {  // kN
                double sum = 0;
                BarLoad_s onBar;
                NodeLoad_s onNode;
                AnalysisBar_c bar;
                for (const int one : frame->GetDecomposedLoads(4))
                    if (frame->GetBarLoad(one, onBar) && onBar.load == load && std::ranges::count(frame->GetBars(part), onBar.object) &&
                        frame->GetBar(onBar.object, bar))
                        sum -= onBar.a == onBar.b
                                   ? onBar.forceA.z
                                   : (onBar.forceA.z + onBar.forceB.z) / 2 * (onBar.b - onBar.a) * geometry::Distance(bar.a, bar.b);
                for (const int one : frame->GetDecomposedLoads(2))
                    if (frame->GetNodeLoad(one, onNode) && onNode.load == load &&
                        std::ranges::count(frame->GetPartNodes(part), onNode.object))
                        sum -= onNode.force.z;
                return sum / 1000;
            };
            for (const size_t along : {0u, 1u}) {
                db_load_s load;
                load.loadGroup = group;
                load.spanning = 1;
                // A millimetre along the plan's own axis, which at() turns with the rest, so it is
                // a direction of length 1.
                load.primaryAxis = along ? at(0, 0.001, 0) : at(0.001, 0, 0);
                Change(floor, [&](db_analysis_part_s& p) {
                    p.selfWeight = false;
                    p.loadGeneration = {{group, 1000}};
                    p.primaryAxis = load.primaryAxis;
                });
                const auto add = [&](int type, const std::vector<Vector_c>& points, double force) {
                    load.type = type;
                    load.points = points;
                    // The same 12 kN in different units: N for the wheel, N/mm on the line of 1 m.
                    // The line has its middle where the wheel stands, so both are held against one
                    // figure.
                    load.magnitudes.fill({0, 0, -force});
                    return Db(1).Insert(load);
                };
                const int area = add(DB_AREA_LOAD, corners, 0.001), wheel = add(DB_POINT_LOAD, {at(2, 4.5, top)}, 12000),
                          line = add(DB_LINE_LOAD, {at(2, 4, top), at(2, 5, top)}, 12);
                ASSERT_TRUE(frame->AddObjects({area, wheel, line}, true));
                for (size_t i = 0; i < parts.size(); ++i) {
                    if (members[i].kind == 'w') continue;
                    const auto where = ::testing::Message()
                                       << what << ", member " << i << (along ? " along y" : " along x") << ", turned by " << turn;
                    // Load id 0 stands for what the floor generates itself, the other is the area
                    // drawn by hand.
                    for (const int load : {0, area}) EXPECT_NEAR(carried(parts[i], load), members[i].ofFloor[along], 1.6) << where;
                    for (const int load : {wheel, line}) EXPECT_NEAR(carried(parts[i], load), members[i].ofWheel[along], 0.1) << where;
                }
                ASSERT_TRUE(frame->RemoveObjects({area, wheel, line}, true));
            }
            // The next plan is built at the same place, so parts and floor have to leave the frame
            // first.
            ASSERT_TRUE(frame->RemoveObjects(parts, true) && frame->RemoveObjects({floor}, true));
        }
}

// A braced frame, 6 m wide and 3 m high, on a basement wall of 3.6 m that stands on the ground
TEST_F(Frames, LeaveWallsThatTheyStandOnToTheGround) {
    db_part_s part;
    part.profile = "3600*200";
    part.material = "C30/37";
    part.place.rotation = 1;  // upright
    const int wall = model::Model_i::Get()->CreateBeam(part, {0, 0, 1800}, {6000, 0, 1800});
    const Ids_t bars{Beam({0, 0, 3600}, {0, 0, 6600}, "HEA200"), Beam({6000, 0, 3600}, {6000, 0, 6600}, "HEA200"),
                     Beam({0, 0, 6600}, {6000, 0, 6600}), Beam({0, 0, 3600}, {6000, 0, 6600}, "L80*80*8")};
    const int dead = Group("Dead", 8001);
    ASSERT_TRUE(frame->AddObjects(bars, true));
    const auto carried = [&] {  // kN
        Calculate();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        EXPECT_TRUE(frame->GetResults(dead, nodes, members));
        double sum = 0;
        for (const NodeResult_s& node : nodes) sum += node.reaction[2] / 1000;
        return sum;
    };
    const double ofSteel = carried();
    // Lengths in m times kg for each m: two columns, the girder and a diagonal of √(6² + 3²) =
    // 6.71 m weigh about 572 kg, or 5.6 kN.
    EXPECT_NEAR(ofSteel, (6 * 42.3 + 6 * 42.2 + 6.71 * 9.66) * 9.81 / 1000, 0.1);
    ASSERT_TRUE(frame->AddObjects({wall}, true));
    Change(wall, [](db_analysis_part_s& p) { p.analysisClass = 3; });
    EXPECT_NEAR(carried(), ofSteel, 0.01);

    const int beside = Beam({-100, 0, 0}, {-100, 0, 3600}, "HEA200");
    ASSERT_TRUE(frame->AddObjects({beside}, true));
    Change(beside, [](db_analysis_part_s& p) { p.selfWeight = false; });
    // A column 100 mm from the end of the wall is only a neighbour. Being near is not enough to
    // make it carry the wall; a weld is.
    EXPECT_NEAR(carried(), ofSteel, 0.01);
    db_weld_s weld;
    ASSERT_TRUE(model::Model_i::Get()->CreateWeld(weld, beside, wall));  // now it holds the wall
    const double density = catalogs::MaterialCatalog_i::Get()->GetDensity("C30/37");
    // With the weld the whole wall of 4.32 m³ hangs on the column, so its full weight appears in
    // the reactions.
    EXPECT_NEAR(carried(), ofSteel + 6 * 3.6 * 0.2 * density * 9.81 / 1000, 0.5);
    const int lintel = Beam({0, 0, 3600}, {6000, 0, 3600});
    ASSERT_TRUE(frame->AddObjects({lintel, Beam({6100, 0, 0}, {6100, 0, 3600}, "HEA200")}, true));
    Change(lintel, [](db_analysis_part_s& p) { p.selfWeight = false; });
    BarLoad_s load;
    for (const int one : frame->GetDecomposedLoads(4))
        EXPECT_FALSE(frame->GetBarLoad(one, load) && std::ranges::count(frame->GetBars(lintel), load.object)) << "the wall is below it";
}

// Each material has its own list of code parameters. Doubling the strength in one list must halve
// the utilisation there and leave the other material alone.
TEST_F(Frames, AreAsStrongAsTheCodeOfTheirMaterialSays) {
    const int steel = Beam({0, 0, 0}, {3000, 0, 0}), concrete = Beam({0, 9000, 0}, {3000, 9000, 0}, "300*300"),
              group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects(
        {steel, concrete, Force(group, {3000, 0, 0}, {0, 0, -10000}), Force(group, {3000, 9000, 0}, {0, 0, -10000})}, true));
    for (const int part : {steel, concrete}) Change(part, [](db_analysis_part_s& p) { p.start.kind = 1; });
    Change(concrete, [](db_analysis_part_s& part) { part.material = "C30/37"; });
    const auto utility = [&](int part) {
        double value = 0;
        EXPECT_TRUE(frame->GetResultValue(analysis::VALUE_UTILITY, part, value));
        return value;
    };
    Calculate();
    const double ofSteel = utility(steel), ofConcrete = utility(concrete);
    // 470e6 is in Pa and is twice the 235 N/mm² of the steel. The list with number 2 below belongs
    // to concrete, where 60e6 is twice the 30 N/mm² of C30.
    ASSERT_TRUE(frame->ChangeParameter(1, {1, "", "", 0, 470e6}));
    Calculate();
    EXPECT_NEAR(utility(steel), ofSteel / 2, 1e-3 * ofSteel);
    EXPECT_NEAR(utility(concrete), ofConcrete, 1e-3 * ofConcrete);
    ASSERT_TRUE(frame->ChangeParameter(2, {1, "", "", 0, 60e6}));
    Calculate();
    EXPECT_NEAR(utility(concrete), ofConcrete / 2, 1e-3 * ofConcrete);
}

// A column of two pieces, whose top stands 4 m above the only beam, and a mast: on 6 m HEA200 has a slenderness of 1.282
// and keeps 0.396 of 1265 kN.
TEST_F(Frames, BuckleBetweenThePlacesThatHoldThem) {
    const int lower = Beam({0, 0, 0}, {0, 0, 4000}, "HEA200"), upper = Beam({0, 0, 4000}, {0, 0, 10000}, "HEA200"),
              beam = Beam({0, 0, 6000}, {5000, 0, 6000}), far = Beam({5000, 0, 0}, {5000, 0, 6000}, "HEA200"),
              mast = Beam({0, 9000, 0}, {0, 9000, 3000}, "HEA200"), angle = Beam({0, 20000, 0}, {4000, 20000, 0}, "L100*100*10"),
              brace = Beam({5000, 0, 0}, {0, 0, 6000}, "HEA100"), group = Group("Crane", 1004);
    ASSERT_TRUE(frame->AddObjects({lower, upper, beam, far, mast, angle, brace, Force(group, {0, 9000, 3000}, {0, 0, -300000})}, true));
    for (const int part : {lower, far, mast})
        Change(part, [](db_analysis_part_s& p) {
            p.start.kind = 1;
            p.selfWeight = false;
        });
    Change(upper, [](db_analysis_part_s& p) { p.start.kind = 0; });
    Change(angle, [](db_analysis_part_s& p) {
        p.start.kind = p.end.kind = 1;
        p.designValues[3] = 2.5;
    });
    // A length that the user enters replaces the one that would be found, but only in its own
    // plane: the other one stays at 2 · 6 = 12 m.
    Change(far, [](db_analysis_part_s& p) { p.designValues[2] = 4.5; });
    Calculate();
    const auto input = nlohmann::json::parse(readFile(std::filesystem::path(frame->GetFolder()) / "run/input.json"));
    // Nothing holds the columns across the plane in which the beam lies: y here, and z of these profiles.
    const std::pair<int, std::array<double, 2>> parts[] = {{lower, {6, 20}},
                                                           {upper, {8, 20}},
                                                           {beam, {5, 5}},
                                                           {far, {4.5, 12}},
                                                           {mast, {6, 6}},
                                                           {angle, {4, 4}},
                                                           {brace, {std::sqrt(61.0), std::sqrt(61.0)}}};
    // A part can belong to several struts, one above the other. The last one is taken, which for
    // the upper piece is the free top.
    const auto strutOf = [&](int part) {  // the last one
        nlohmann::json last;
        for (const auto& strut : input["struts"])
            if (frame->GetMemberPart(strut["members"][0]) == part) last = strut;
        return last;
    };
    for (const auto& [part, lengths] : parts)
        for (size_t i = 0; i < 2; ++i) EXPECT_NEAR(strutOf(part)["length"][i], lengths[i], 1e-6) << part - lower << ' ' << i;
    EXPECT_NEAR(strutOf(angle)["inertia"][0], 73.0e-8, 1e-8) << "about its weakest axis";
    double utility = 0;
    ASSERT_TRUE(frame->GetResultValue(analysis::VALUE_UTILITY, mast, utility));
    // Free at its top, the mast of 3 m buckles on 6 m. It bears 0.396 · 1265 = 501 kN, and 300 kN
    // use 0.6 of that.
    EXPECT_NEAR(utility, 300.0 / 501, 0.004);
}

// A truss whose lower chord nothing holds sideways in its middle. EN 1993-1-1, BB.1.3: posts and diagonals buckle on their own length.
TEST_F(Frames, HoldThePostsOfTheirTrusses) {
    const int lower = Beam({0, 0, 0}, {8000, 0, 0}, "IPE160"), upper = Beam({0, 0, 2000}, {8000, 0, 2000}),
              post = Beam({4000, 0, 0}, {4000, 0, 2000}, "HEA100"), purlin = Beam({4000, 0, 2000}, {4000, 5000, 2000}),
              ends[] = {Beam({0, 0, 0}, {0, 0, 2000}), Beam({8000, 0, 0}, {8000, 0, 2000})};
    ASSERT_TRUE(frame->AddObjects(
        {lower, upper, post, purlin, ends[0], ends[1], Force(Group("Snow", 1012), {4000, 0, 2000}, {0, 0, -1000})}, true));
    Change(purlin, [](db_analysis_part_s& p) { p.end.kind = 1; });
    for (const int part : ends) Change(part, [](db_analysis_part_s& p) { p.start.kind = 1; });
    const auto lengthsOf = [&](bool isHinged) {
        Change(post, [isHinged](db_analysis_part_s& p) {
            for (db_end_condition_s* end : {&p.start, &p.end}) end->connection.code[4] = end->connection.code[5] = isHinged;
        });
        Calculate();
        const auto input = nlohmann::json::parse(readFile(std::filesystem::path(frame->GetFolder()) / "run/input.json"));
        for (const auto& strut : input["struts"])
            if (frame->GetMemberPart(strut["members"][0]) == post) return strut["length"].get<std::multiset<double>>();
        return std::multiset<double>();
    };
    EXPECT_EQ(lengthsOf(true), (std::multiset{2.0, 2.0}));
    // Stiffly joined to the upper chord, the post is a cantilever of 2 m across the plane and
    // counts double, 4 m. In the plane both chords hold it.
    EXPECT_EQ(lengthsOf(false), (std::multiset{2.0, 4.0})) << "clamped into the upper chord, it may stand out below it";
}

// A post between two columns, all tied together at 3 m by hinged beams: columns that are much stiffer hold it there, others go with it.
TEST_F(Frames, HoldPostsByStifferColumns) {
    Ids_t all, posts;
    for (const auto& [profile, y] : {std::pair("HEA200", 0.0), {"HEA300", 50000.0}}) {
        const int post = Beam({5000, y, 0}, {5000, y, 8000}, "HEA100"), left = Beam({0, y, 0}, {0, y, 8000}, profile),
                  right = Beam({10000, y, 0}, {10000, y, 8000}, profile), tie = Beam({0, y, 3000}, {10000, y, 3000}, "IPE100"),
                  girder = Beam({0, y, 8000}, {10000, y, 8000}, "IPE300");
        posts.push_back(post);
        all.insert(all.end(), {post, left, right, tie, girder});
    }
    all.push_back(Force(Group("Live", 1005), {5000, 0, 8000}, {0, 0, -1000}));
    ASSERT_TRUE(frame->AddObjects(all, true));
    // The last entry is the load and is left out. Each group has five parts, of which the first
    // three stand upright and get a foot, while tie and girder get hinges.
    for (size_t i = 0; i + 1 < all.size(); ++i)
        Change(all[i], [isUpright = i % 5 < 3](db_analysis_part_s& p) {
            if (isUpright) p.start.kind = 1;
            for (db_end_condition_s* end : {&p.start, &p.end})
                if (!isUpright) end->connection.code[4] = end->connection.code[5] = 1;
        });
    Calculate();
    const auto input = nlohmann::json::parse(readFile(std::filesystem::path(frame->GetFolder()) / "run/input.json"));
    const auto upperLengthOf = [&](int post) {
        double last = 0;
        for (const auto& strut : input["struts"])
            if (frame->GetMemberPart(strut["members"][0]) == post) last = strut["length"][0];
        return last;
    };
    // With columns that yield, the post buckles over its full 8 m. With stiff ones the tie at 3 m
    // holds it, and 5 m remain above.
    EXPECT_NEAR(upperLengthOf(posts[0]), 8, 1e-6);
    EXPECT_NEAR(upperLengthOf(posts[1]), 5, 1e-6);
}

// A deck hangs on an arch of 28 m, and on none of these rods can the arch lean.
TEST_F(Frames, HoldNoArchByTheHangersOfItsDeck) {
    // The radius follows from span and rise: (14000² + 3800²) / (2 · 3800) = 27690 mm. Half the
    // opening angle is then 0.530, and the arc measures 2 · 27.69 · 0.530 = 29.356 m.
    constexpr double span = 28000, rise = 3800, radius = (span * span / 4 + rise * rise) / 2 / rise;
    db_part_s tube;
    tube.profile = "CHS219.1*10";
    tube.material = "S235JR";
    const int arch = model::Model_i::Get()->CreateCurvedBeam(tube, {0, 0, 0}, {span / 2, 0, rise}, {span, 0, 0}),
              deck = Beam({0, 0, 0}, {span, 0, 0}, "HEB200");
    Ids_t all{arch, deck};
    for (double x = 3500; x < span; x += 3500)
        all.push_back(Beam({x, 0, 0}, {x, 0, std::sqrt(radius * radius - std::pow(x - span / 2, 2)) - radius + rise}, "CHS48.3*5"));
    ASSERT_TRUE(frame->AddObjects(all, true));
    for (const int part : {arch, deck}) Change(part, [](db_analysis_part_s& p) { p.start.kind = p.end.kind = 1; });
    Calculate();
    const auto input = nlohmann::json::parse(readFile(std::filesystem::path(frame->GetFolder()) / "run/input.json"));
    int struts = 0;
    for (const auto& strut : input["struts"]) {
        if (frame->GetMemberPart(strut["members"][0]) != arch) continue;
        ++struts;
        for (const double length : strut["length"]) EXPECT_NEAR(length, 29.356, 0.01);
    }
    // Without this the test would pass even if the arch had no strut at all, as the loop would
    // then have checked nothing.
    EXPECT_GT(struts, 0);
}

// Rods across a portal whose columns stand on hinges; and a concrete beam of 300 by 500 mm, 6 m, with 20 kN/m and 30 mm of cover
TEST_F(Frames, LeaveRodsSlackAndReinforceConcrete) {
    const int left = Beam({0, 0, 0}, {0, 0, 3000}, "HEA200"), right = Beam({4000, 0, 0}, {4000, 0, 3000}, "HEA200"),
              girder = Beam({0, 0, 3000}, {4000, 0, 3000}), rising = Beam({0, 0, 0}, {4000, 0, 3000}, "D20"),
              falling = Beam({0, 0, 3000}, {4000, 0, 0}, "D20"), wind = Group("Wind", 1013), concrete = Beam({0, 9000, 0}, {6000, 9000, 0});
    db_load_s line;
    line.type = DB_LINE_LOAD;
    line.loadGroup = wind;
    line.points = {{0, 9000, 0}, {6000, 9000, 0}};
    line.magnitudes[0] = line.magnitudes[1] = {0, 0, -20};
    // The helper makes beams of steel, so the part is given its concrete section, grade and cover
    // before it enters the frame.
    db_part_s part = *Db(1).Get<db_part_s>(concrete);
    part.profile = "300*500";
    part.material = "C25/30";
    part.cover.fill(30);
    Db(1).Update(part);
    ASSERT_TRUE(frame->AddObjects(
        {left, right, girder, rising, falling, concrete, Force(wind, {0, 0, 3000}, {20000, 0, 0}), Db(1).Insert(line)}, true));
    ASSERT_TRUE(frame->SetDesignFactors(2, {{1, "", "", 3, 1.5}, {2, "", "", 3, 1.15}}));
    for (const int id : frame->GetParts()) Change(id, [](db_analysis_part_s& p) { p.selfWeight = false; });
    for (const int column : {left, right})
        Change(column, [](db_analysis_part_s& p) {
            p.start.kind = 1;
            p.start.support.code = {0, 0, 0, 0, 1, 0};
            p.end.connection.code[4] = p.end.connection.code[5] = 1;
        });
    for (const int rod : {rising, falling}) Change(rod, [](db_analysis_part_s& p) { p.analysisType = ANALYSIS_TENSION; });
    Change(concrete, [](db_analysis_part_s& p) {
        p.start.kind = p.end.kind = 1;
        p.start.support.code = {0, 0, 0, 0, 1, 1};
        p.end.support.code = {1, 0, 0, 0, 1, 1};
    });
    Calculate();
    const auto axial = [&](int rod) { return Result(frame->GetPartMembers(rod).front(), wind, 0.5, analysis::VALUE_AXIAL); };
    // The rod rises 3 m over 4 m and has a cosine of 0.8, so 20 kN need 25 kN of tension. The
    // other diagonal would have to be pressed and drops out.
    EXPECT_NEAR(axial(rising), 25000, 250);
    EXPECT_NEAR(axial(falling), 0, 50);
    for (const int brace : {rising, falling}) Change(brace, [](db_analysis_part_s& p) { p.analysisType = ANALYSIS_TRUSS; });
    Calculate();
    EXPECT_NEAR(axial(rising) - axial(falling), 25000, 250);
    // As truss members both work, one pulled and one pressed by half. Their crossing must not
    // create a node, which would join them.
    EXPECT_NEAR(axial(rising), 12500, 500) << "both share it, though they meet where they cross";
    double area = 0;
    // A part of steel has no such value, and the question has to be answered with false rather
    // than with zero.
    EXPECT_FALSE(frame->GetResultValue(analysis::VALUE_REINFORCEMENT, girder, area));
    ASSERT_TRUE(frame->GetResultValue(analysis::VALUE_REINFORCEMENT, concrete, area));
    // 20 kN/m on 6 m give 20 · 6² / 8 = 90 kNm. The result is the total of the section, twice the
    // figure for the lower face.
    EXPECT_NEAR(area, 966, 5) << "90 kNm on a lever of 430 mm: 483 mm² at the lower face";
}

// A sloping rod calculated as a beam bends under its weight. As a tension or truss member it
// can't, so its weight must go to its ends and only the part along the axis appears in it.
TEST_F(Frames, HangTheWeightOfRodsOnTheirEnds) {
    const int rod = Beam({0, 0, 0}, {8000, 0, 6000}, "D24"), permanent = Group("Permanent", 1002);
    ASSERT_TRUE(frame->AddObjects({rod}, true));
    Change(rod, [](db_analysis_part_s& p) { p.start.kind = p.end.kind = 1; });
    const auto result = [&](double place, int value) {
        Calculate();
        return Result(frame->GetPartMembers(rod).front(), permanent, place, value);
    };
    // Length times area times density: 10 m of a round bar of 24 mm weigh about 348 N. The rod
    // rises 6 m on 8 m, so 0.8 of that acts across it and 0.6 along it.
    const double weight = 10000 * std::numbers::pi * 12 * 12 * 7850e-9 * 9.81;
    const auto bent = [&] { return std::hypot(result(0.5, analysis::VALUE_BENDING_Y), result(0.5, analysis::VALUE_BENDING_Z)); };
    // Both ends are clamped, hence a 24th of load times length in the middle, about 1.16e5 Nmm.
    EXPECT_NEAR(bent(), 0.8 * weight * 10000 / 24, 1000) << "a beam";
    for (const int type : {ANALYSIS_TENSION, ANALYSIS_TRUSS}) {
        Change(rod, [type](db_analysis_part_s& p) { p.analysisType = type; });
        EXPECT_NEAR(bent(), 0, 0.1);
        // The lower end is position 0, so going up the tension grows by the weight hanging below:
        // 0.6 · 348 = 209 N.
        EXPECT_NEAR(result(1, analysis::VALUE_AXIAL) - result(0, analysis::VALUE_AXIAL), 0.6 * weight, 1) << "along it, it hangs";
    }
}

// 599 cuts at every 50 mm give 600 members on one bar. Ids and starting points are put into sets,
// where two of the same would make the count fall short.
TEST_F(Frames, KeepTheirMembersApartHoweverManyThereAre) {
    const int beam = Beam({0, 0, 0}, {30000, 0, 0});
    ASSERT_TRUE(frame->AddObjects({beam}, true));
    Change(beam, [](db_analysis_part_s& p) {
        for (int i = 1; i < 600; ++i) p.splitDistances.push_back(i * 50);
    });
    const Ids_t members = frame->GetMembers();
    EXPECT_EQ(std::set<int>(members.begin(), members.end()).size(), 600u);
    std::set<double> starts;
    for (const int member : members) starts.insert(frame->GetMemberPoints(member).front().x);
    EXPECT_EQ(starts.size(), 600u);
    EXPECT_EQ(frame->GetBars().size(), 1u);
}

// Optimise tells its proposals through a message callback and doesn't change the model. The test
// puts the proposal in by hand and calculates again, then the next lighter one, to see that it was
// the best choice.
TEST_F(Frames, GetProfilesThatCarryAndHearWhenNoneDoes) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0}), group = Group("Crane", 1004), load = Force(group, {3000, 0, 0}, {0, 0, -10000});
    ASSERT_TRUE(frame->AddObjects({beam, load}, true));
    Change(beam, [](db_analysis_part_s& part) { part.start.kind = 1; });
    std::string proposed;
    library.Callbacks().engineMessage = [&](int code, int, const char* text) {
        // Code -10001 brings a proposal, other messages are ignored. The callback returns 1 for
        // each.
        if (code == -10001) proposed = text;
        return 1;
    };
    ASSERT_TRUE(frame->Optimise({}, 0));
    EXPECT_NE(proposed, "IPE300");
    Change(beam, [&](db_analysis_part_s& part) { part.profile = proposed; });
    Calculate();
    double utility = 0;
    ASSERT_TRUE(frame->GetResultValue(analysis::VALUE_UTILITY, beam, utility));
    EXPECT_TRUE(utility > 0.4 && utility <= 1) << proposed << ' ' << utility;
    // The second argument asks for the lighter neighbour. It must be overloaded, otherwise the
    // proposal would have been heavier than needed.
    Change(beam, [&](db_analysis_part_s& part) { part.profile = library.GetNextSection(proposed, true); });
    Calculate();
    ASSERT_TRUE(frame->GetResultValue(analysis::VALUE_UTILITY, beam, utility));
    EXPECT_GT(utility, 1) << "a lighter one than " << proposed << " carries it, too";

    db_load_s heavy = *Db(1).Get<db_load_s>(load);
    // No section bears 10000 kN at this lever. The call still succeeds, and the part's message is
    // FAILED instead of a name.
    heavy.magnitudes[0].z = -1e7;
    Db(1).Update(heavy);
    ASSERT_TRUE(frame->Optimise({}, 0));
    EXPECT_EQ(proposed, "FAILED");
    // The callback refers to a local variable of this test, so it has to go before that does.
    library.Callbacks().engineMessage = {};
}

// In a frame each new profile shifts forces to other parts, so proposals made one by one need not
// fit together. All of them are put in at once and must hold, and asking again must not change
// them.
TEST_F(Frames, GetProfilesThatCarryTogether) {  // alike where their design group is, and none other once they have them
    const int group = Group("Crane", 1004), left = Beam({0, 0, 0}, {0, 0, 4000}), right = Beam({6000, 0, 0}, {6000, 0, 4000}),
              girder = Beam({0, 0, 4000}, {6000, 0, 4000}, "HEA200");
    // The load stands nearer to the left column, so the two are not stressed alike. As a group
    // they must get the same profile nevertheless.
    ASSERT_TRUE(frame->AddObjects({left, right, girder, Force(group, {1500, 0, 4000}, {10000, 0, -80000})}, true));
    for (const int column : {left, right}) Change(column, [](db_analysis_part_s& part) { part.start.kind = 1; });
    std::map<int, std::string> proposed;
    library.Callbacks().engineMessage = [&](int code, int part, const char* text) {
        if (code == -10001) proposed[part] = text;
        return 1;
    };
    ASSERT_TRUE(frame->Optimise({}, 0, true));
    EXPECT_EQ(proposed[left], proposed[right]);
    for (const auto& [part, profile] : proposed) Change(part, [&](db_analysis_part_s& p) { p.profile = profile; });
    Calculate();
    for (const auto& [part, profile] : proposed) {
        double utility = 0;
        ASSERT_TRUE(frame->GetResultValue(analysis::VALUE_UTILITY, part, utility));
        EXPECT_TRUE(utility > 0.3 && utility <= 1) << profile << ' ' << utility;
    }
    const std::map<int, std::string> before = proposed;
    ASSERT_TRUE(frame->Optimise({}, 0, true));
    // Starting from its own proposals, the search has to arrive at the same ones. It would
    // otherwise go back and forth between neighbours.
    EXPECT_EQ(proposed, before);
    library.Callbacks().engineMessage = {};
}

// Beams at 0, 4 and 10 m, and what lies between them
TEST_F(Frames, CarryWhatRestsBetweenTheBeams) {
    const int beams[] = {Beam({0, 0, 0}, {0, 8000, 0}), Beam({4000, 0, 0}, {4000, 8000, 0}), Beam({10000, 0, 0}, {10000, 8000, 0})};
    const int group = Group("Machine", 1005);
    db_load_s wall;  // 1 kN/m across all three, at a quarter of their length
    wall.type = DB_LINE_LOAD;
    wall.loadGroup = group;
    wall.points = {{0, 2000, 0}, {10000, 2000, 0}};
    wall.magnitudes[0] = wall.magnitudes[1] = {0, 0, -1};
    const int line = Db(1).Insert(wall), wheel = Force(group, {5000, 6000, 0}, {0, 0, -6000}),
              astray = Force(group, {15000, 2000, 0}, {0, 0, -1});
    ASSERT_TRUE(frame->AddObjects({beams[0], beams[1], beams[2], line, wheel, astray}, true));
    const auto carried = [&](int part, int load) {  // kN, and where along the beam
        double sum = 0, turned = 0;
        BarLoad_s piece;
        for (const int one : frame->GetDecomposedLoads(4)) {
            if (!frame->GetBarLoad(one, piece) || piece.load != load || !std::ranges::count(frame->GetBars(part), piece.object)) continue;
            const double a = piece.a * 8, b = piece.b * 8, first = -piece.forceA.z, second = -piece.forceB.z;
            // Pieces with an extent are in kN/m times m, single forces in N, hence the division by
            // 1000. The moment about the beam's start, divided by the sum, gives the place.
            sum += b > a ? (first + second) / 2 * (b - a) : first / 1000;
            turned += b > a ? (b - a) * (first * (2 * a + b) + second * (a + 2 * b)) / 6 : first / 1000 * a;
        }
        return std::pair(sum, sum > 0 ? turned / sum : 0);
    };
    // Of the 4 m field each neighbour gets 2 kN, of the 6 m field 3. The beam in the middle gets
    // both, 5.
    const double shares[] = {2, 5, 3};
    for (int i = 0; i < 3; ++i) {
        EXPECT_NEAR(carried(beams[i], line).first, shares[i], 0.15) << i;
        EXPECT_NEAR(carried(beams[i], line).second, 2, 0.001) << i;
    }
    // The wheel is 1 m from the beam at 4 and 5 m from the one at 10, so 5/6 of 6 kN go to the
    // nearer.
    EXPECT_NEAR(carried(beams[1], wheel).first, 5, 1e-6);
    EXPECT_NEAR(carried(beams[2], wheel).first, 1, 1e-6);
    EXPECT_NEAR(carried(beams[2], wheel).second, 6, 1e-6);
    EXPECT_TRUE(frame->GetLoadItems(astray).empty()) << "no beam on its other side";
}

// The weight belongs to the dead load group, and through it gets the factors of a combination. The
// group has to be offered even though nothing else is in it, or the weight would be left out of
// all combinations.
TEST_F(Frames, FactorTheirWeightWithTheDeadLoads) {
    const int beam = Beam({0, 0, 0}, {4000, 0, 0});
    const int live = Group("Live", 8002), dead = Group("Dead", 8001);  // without a load of its own
    ASSERT_TRUE(frame->AddObjects({beam, Force(live, {4000, 0, 0}, {0, 0, -1})}, true));
    Change(beam, [](db_analysis_part_s& part) { part.start.kind = 1; });
    Ids_t combined;
    frame->BeginLoadGroups();
    for (vamLoadGroup_c group; frame->NextLoadGroup(group);) combined.push_back(group.id);
    EXPECT_EQ(combined, (Ids_t{live, dead})) << "so that combinations reach the weight";
    LoadCombination_c combination;
    combination.kind = COMBINATION_ULS;
    combination.name = "G";
    // The three factors are multiplied: 1.1 · 1 · 1.35 = 1.485 times the weight.
    combination.SetFactors(dead, 1.1, 1, 1.35);
    ASSERT_TRUE(frame->InsertCombination(combination, 1));
    Calculate();
    CrossSection_s section;
    ASSERT_TRUE(frame->GetCrossSection("IPE300", section));
    const double load = section.area * 7850e-9 * 9.81;
    const int member = frame->GetMembers().front();
    ASSERT_EQ(frame->GetUncombinedGroups().size(), 1u);
    EXPECT_EQ(frame->GetUncombinedGroups()[0].name, "Live");
    const auto moment = [&](int loadCase) {
        return std::hypot(Result(member, loadCase, 0, analysis::VALUE_BENDING_Y), Result(member, loadCase, 0, analysis::VALUE_BENDING_Z));
    };
    // The combination with number 1 is read as load case -1. A cantilever under its own weight has
    // q·l²/2 at its support.
    EXPECT_NEAR(moment(-1), 1.1 * 1.35 * load * 4000 * 4000 / 2, 3e-3 * moment(-1)) << "areas of two tables";
    EXPECT_NEAR(moment(live), 4000, 1);

    const double before = moment(-1);
    // A second group of the same kind, now with a load in it, must not attract the weight.
    // Combinations made earlier would silently lose it.
    ASSERT_TRUE(frame->AddObjects({Force(Group("Finishes", 8001), {4000, 0, 0}, {0, 0, -1})}, true));
    Calculate();
    EXPECT_NEAR(moment(-1), before, 1) << "the weight stays where the combination counts it";
}

// The load is given by two points that are the ends of one beam. The next beam and the column each
// share one of these points, but not both, so they must stay cold.
TEST_F(Frames, WarmOnlyTheBeamThatWasPicked) {
    const int picked = Beam({0, 0, 3000}, {6000, 0, 3000}), next = Beam({6000, 0, 3000}, {12000, 0, 3000});
    const int column = Beam({0, 0, 0}, {0, 0, 3000});
    db_load_s load;
    load.type = DB_TEMPERATURE_LOAD;
    load.loadGroup = Group("Summer", 1014);
    load.points = {{0, 0, 3000}, {6000, 0, 3000}};
    load.temperatures = {0, 0, 0, 3};  // 3 mm longer
    ASSERT_TRUE(frame->AddObjects({picked, next, column, Db(1).Insert(load)}, true));
    const Ids_t warm = frame->GetDecomposedLoads(3);
    ASSERT_EQ(warm.size(), 1);
    TemperatureLoad_s found;
    ASSERT_TRUE(frame->GetTemperatureLoad(warm[0], found));
    EXPECT_EQ(Ids_t{found.object}, frame->GetBars(picked));
    // 3 mm spread over 6 m are 0.5 mm for each metre.
    EXPECT_DOUBLE_EQ(found.strain, 0.5) << "mm for each metre";
}

// Written by hand from the codes; a letter is a load group. IBC reaches its 1.2 by 1.34 × 0.9.
// 10 kN in the first third of a beam, and 20 kN up in its last quarter: none of it at an even place
TEST_F(Frames, KeepHundredsOfCombinationsInLittleRoom) {
    constexpr double length = 6000;
    const int beam = Beam({0, 0, 0}, {length, 0, 0}), down = Group("Snow", 1012), up = Group("Wind", 1013);
    ASSERT_TRUE(frame->AddObjects({beam, Force(down, {2000, 0, 0}, {0, 0, -10000}), Force(up, {4500, 0, 0}, {0, 0, 20000})}, true));
    Change(beam, [](db_analysis_part_s& part) {
        part.selfWeight = false;
        for (db_end_condition_s* end : {&part.start, &part.end}) {
            end->kind = 1;
            end->support.code = {0, 0, 0, 0, 1, 1};
        }
    });
    const auto sizeWith = [&](int count) {
        // Goes on after those that exist, so the second call adds only the numbers 3 to 400. The
        // factor of the wind is a hundredth of the number, which makes each one different.
        for (int number = frame->GetCombinationCount() + 1; number <= count; ++number) {
            LoadCombination_c combination;
            combination.kind = COMBINATION_ULS;
            combination.name = "ULS" + std::to_string(number);
            combination.SetFactors(down, 1, 1, 1.5);
            combination.SetFactors(up, 1, 1, number / 100.0);
            EXPECT_TRUE(frame->InsertCombination(combination, number));
        }
        Calculate();
        uintmax_t size = 0;
        for (const auto& file : std::filesystem::recursive_directory_iterator(frame->GetFolder()))
            if (file.is_regular_file()) size += file.file_size();
        return static_cast<double>(size);
    };
    const double few = sizeWith(2);
    EXPECT_LT(sizeWith(400) - few, 400 * 600) << "bytes for each";

    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    // Combination 150 has 1.5 on both groups: 15 kN down at 2 m and 30 kN up at 4.5 m.
    ASSERT_TRUE(frame->GetResults(-150, nodes, members));
    ASSERT_EQ(members.size(), 1u);
    const auto moment = [](double at) {  // 15 kN at 2 m and -30 kN at 4.5 m, in Nmm
        // The support at the start carries 10000 - 7500 = 2500 N. The moment is 5e6 Nmm at 2 m and
        // 1000 · (2500 · 4.5 - 15000 · 2.5) = -26.25e6 at 4.5 m, with the peaks right under the
        // forces.
        const double reaction = 15000 * 4.0 / 6 - 30000 * 1.5 / 6;
        return 1000 * (reaction * at - (at > 2 ? 15000 * (at - 2) : 0) + (at > 4.5 ? 30000 * (at - 4.5) : 0));
    };
    const auto least = members[0].least[5], most = members[0].most[5];  // it lies on its side
    // The sign of the moment depends on how the member's axes are turned, so sizes are compared:
    // the smaller extreme belongs to 2 m, the greater one to 4.5 m.
    EXPECT_NEAR(std::min(std::abs(least), most), moment(2), 10);
    EXPECT_NEAR(std::max(std::abs(least), most), -moment(4.5), 10);
    CrossSection_s section;
    ASSERT_TRUE(frame->GetCrossSection("IPE300", section));
    EXPECT_NEAR(members[0].utility, -moment(4.5) / section.Wz / 235, 0.01);
    EXPECT_LT(std::abs(members[0].moved[0]) + std::abs(members[0].moved[1]), 1e-6);
    EXPECT_GT(members[0].moved[2], 1) << "between its nodes, which stay";
    for (const NodeResult_s& node : nodes)
        EXPECT_NEAR(node.reaction[2], node.at.x < 1 ? 15000 * 4.0 / 6 - 30000 * 1.5 / 6 : 15000 * 2.0 / 6 - 30000 * 4.5 / 6, 0.01);
    int points = 0;
    ASSERT_TRUE(frame->ShowMemberGraph(-150, beam, 2, points));
    EXPECT_NEAR(std::ranges::min(frame->GetLastGraph().values), least, 1);
    double utility = 0;
    ASSERT_TRUE(frame->GetResultValue(analysis::VALUE_UTILITY, beam, utility));
    // The value of the part is taken over all combinations. Number 400 lifts with a factor of 4,
    // so it must exceed number 150.
    EXPECT_GT(utility, members[0].utility) << "the greatest of all";
}

// Each case names its groups by a letter, generates the combinations by one code, and writes each
// as a text such as "1.15G 1.5Q". The whole collection is compared, so a missing one, a surplus
// one and a wrong factor all show.
TEST_F(Frames, CombineTheirLoadsAsTheCodesSay) {
    using Factors_t = std::vector<vamCombinationFactor_t>;
    struct Given_s {
        char name;
        int type, direction = 0, compatible = 0, incompatible = 0;
    };
    const Factors_t eurocode{{1002, 1.15, 0, 0.9, 1, 1, {1, 1, 1}},  {1005, 1.5, 0, 0, 1, 0, {0.7, 0.5, 0.3}},
                             {1013, 1.5, 0, 0, 1, 0, {0.6, 0.5, 0}}, {1018, 1, 0, 0, 0, 0, {}},
                             {1021, 1.15, 0, 0, 1, 0, {1, 1, 1}},    {1025, 1.35, 0, 0.9, 1, 1, {1, 1, 1}},
                             {1015, 1.15, 0, 0.9, 1, 1, {1, 1, 1}}};
    const Factors_t british{{5000, 1.4, 0, 0, 1, 0, {1, 1, 1}},
                            {2002, 1.4, 1.2, 1, 1, 0, {1, 1, 1}},
                            {2003, 1.6, 1.4, 1.2, 1, 0, {1, 1, 1}},
                            {2004, 1.4, 0, 1.2, 1, 0, {1, 1, 1}},
                            {2006, 1.6, 1.4, 1.2, 1, 0, {1, 1, 1}}};
    // Each row begins with the type of group it is for, and the list in braces holds further
    // factors. Products of the two appear in the expected texts: 0.9 · 1.34 = 1.206 for D, 0.2 ·
    // 3.5 = 0.7 and 0.2 · 2.5 = 0.5 for S.
    const Factors_t ibc{
        {5000, 1, 0, 1, 1, 1, {1, 1}},        {9001, 1.4, 0, 0.9, 1, 0, {1.34, 1, 1}},  {9002, 1.6, 0, 0.5, 1, 0, {2, 1, 1}},
        {9004, 1.6, 0, 0.8, 1, 0, {1, 1, 1}}, {9005, 1.6, 0, 0.2, 1, 0, {3.5, 2.5, 1}}, {9011, 1, 0, 0, 1, 1, {1, 1, 1}}};
    const Factors_t cm66{{6001, 1.34, 0, 1, 1, 0, {1, 1, 1, 1}},
                         {6002, 1.5, 0, 1, 1, 0, {1.42, 1.34, 1, 1}},
                         {6004, 1.5, 0, 1, 1, 0, {1.75, 1.42, 1.34, 1}},
                         {6005, 1, 0, 0.5, 1, 0.5, {1.67, 1.5, 1.42, 0.67}}};
    const Factors_t aisc{{5000, 1.4, 0, 0, 1, 1, {1, 1, 1}},   {5001, 1, 0, 0, 1, 0, {1, 1, 1}},     {3002, 1.2, 0, 0.9, 1, 0, {1, 1, 1}},
                         {3003, 1.6, 0, 0.5, 1, 0, {1, 1, 1}}, {3005, 1.3, 0, 0.8, 1, 0, {1, 1, 1}}, {3006, 1.6, 0, 0.5, 1, 0, {1, 1, 1}}};
    const Factors_t ubc{{8001, 1.4, 0, 0.9, 1, 0, {1.34, 1, 1}}, {8002, 1.6, 0, 0.5, 1, 0, {2, 1, 1}}, {8010, 1.1, 0, 1, 1, 1, {1, 1, 1}}};
    const Factors_t aci{{9101, 1.4, 0, 0.9, 1, 1, {1.34, 1, 1}},
                        {9102, 1.6, 0, 0.5, 1, 1, {2, 1, 1}},
                        {9104, 1.6, 0, 0.8, 1, 1, {1.625, 1, 1}},
                        {9105, 1.4, 0, 1, 1, 1, {1, 1, 1}}};
    const Factors_t bael91{
        {7001, 1.35, 0, 0, 1, 0, {1, 1, 1}}, {7002, 1.5, 0, 1, 1, 0.77, {1, 1, 1}}, {7005, 1.5, 0, 0.5, 1, 0.385, {2, 1.5, 0.5}}};
    const struct {
        const Factors_t& factors;
        int kind, formula;
        std::vector<Given_s> groups;
        std::set<std::string> expected;
    } cases[] = {
        {eurocode,
         COMBINATION_ULS,
         3,
         {{'G', 1002}, {'Q', 1005}, {'W', 1013}},
         {"1.35G", "1.15G 1.5Q", "0.9G 1.5Q", "1.15G 1.5W", "0.9G 1.5W", "1.15G 1.5Q 0.9W", "0.9G 1.5Q 0.9W", "1.15G 1.05Q 1.5W",
          "0.9G 1.05Q 1.5W"}},
        {eurocode, COMBINATION_ULS, 1, {{'G', 1002}, {'Q', 1005}}, {"1.35G", "1.35G 1.5Q", "0.9G 1.5Q"}},
        {eurocode, COMBINATION_ULS, 2, {{'G', 1002}, {'Q', 1005}}, {"1.35G", "1.35G 1.05Q", "1.15G 1.5Q", "0.9G 1.5Q"}},
        {eurocode, COMBINATION_ULS, 3, {{'G', 1002}, {'S', 1021}}, {"1.35G 1.15S", "1.35G"}},
        {eurocode, COMBINATION_SLS_QP, 3, {{'G', 1002}, {'Q', 1005}, {'W', 1013}}, {"1G", "1G 0.3Q"}},
        {eurocode,
         COMBINATION_ACC,
         3,
         {{'G', 1002}, {'Q', 1005}, {'W', 1013}, {'A', 1018}},
         {"1G 1A", "1G 0.5Q 1A", "1G 0.5W 1A", "1G 0.3Q 0.5W 1A"}},
        {british,
         COMBINATION_ULS,
         3,
         {{'D', 2002}, {'I', 2003}, {'W', 2004}},
         {"1.4D", "1.4D 1.6I", "1D 1.6I", "1.4D 1.4W", "1D 1.4W", "1.2D 1.2I 1.2W", "1D 1.2I 1.2W"}},
        {british,
         COMBINATION_ULS,
         3,
         {{'D', 2002}, {'C', 2006}, {'W', 2004}},
         {"1.4D", "1.4D 1.6C", "1D 1.6C", "1.4D 1.4W", "1D 1.4W", "1.2D 1.2C 1.2W", "1D 1.2C 1.2W"}},
        {ibc,
         COMBINATION_LFPS + 2,
         3,
         {{'D', 9001}, {'L', 9002}, {'S', 9005}, {'W', 9004}},
         {"1.4D", "1.206D 1.6L", "1.206D 1.6L 0.5S", "1.206D 1.6S", "1.206D 0.5L 1.6S", "1.206D 1.6S 0.8W", "1.206D 1.6W",
          "1.206D 0.5L 1.6W", "1.206D 0.5S 1.6W", "1.206D 0.5L 0.5S 1.6W", "0.9D 1.6W"}},
        {ibc,
         COMBINATION_LFPS + 1,
         3,
         {{'D', 9001}, {'L', 9002}, {'S', 9005}, {'E', 9011}},
         {"1.4D", "1.206D 1.6L", "1.206D 1.6L 0.5S", "1.206D 1.6S", "1.206D 1L 1.6S", "1.206D 1E", "1.206D 1L 1E", "1.206D 0.7S 1E",
          "1.206D 1L 0.7S 1E", "0.9D 1E"}},
        {cm66,
         COMBINATION_ULS_NL,
         3,
         {{'G', 6001}, {'Q', 6002}, {'N', 6005}},
         {"1.34G", "1.34G 1.5Q", "1G 1.5Q", "1.34G 1.5N", "1G 1.5N", "1.34G 1.42Q 1.42N", "1G 1.42Q 1.42N"}},
        {aisc,
         COMBINATION_ULS,
         3,
         {{'D', 3002}, {'L', 3003}, {'W', 3005}},
         {"1.4D", "1.2D 1.6L", "1.2D 1.3W", "1.2D 0.5L 1.3W", "0.9D 1.3W"}},
        {aisc, COMBINATION_ULS, 3, {{'D', 3002}, {'S', 3006}, {'E', 3008}}, {"1.4D", "1.2D 1.6S", "1.2D 1E", "1.2D 0.5S 1E", "0.9D 1E"}},
        {ubc,
         COMBINATION_LFPSS + 6,
         3,
         {{'D', 8001}, {'L', 8002}, {'E', 8010}},
         {"1.4D", "1.206D 1.6L", "1.3266D 1.1E", "1.3266D 0.55L 1.1E", "0.99D 1.1E"}},
        {aci,
         COMBINATION_ACITBL1 + 7,
         3,
         {{'D', 9101}, {'L', 9102}, {'W', 9104}},
         {"1.4D", "1.206D 1.6L", "1.206D 1.3W", "1.206D 0.5L 1.3W", "0.9D 1.3W"}},
        {aci, COMBINATION_ACITBL1 + 7, 3, {{'D', 9101}, {'E', 9105}}, {"1.4D", "1.206D 1.4E", "0.9D 1.4E"}},
        {bael91,
         COMBINATION_ULS_UL,
         3,
         {{'G', 7001}, {'Q', 7002}, {'N', 7005}},
         {"1.35G", "1.35G 1.5Q", "1G 1.5Q", "1.35G 1.5N", "1G 1.5N", "1.35G 1.5Q 1N", "1G 1.5Q 1N", "1.35G 1Q 1.5N", "1G 1Q 1.5N"}},
        // Frames that lean to one side or to the other, by the factors of what leans
        {eurocode,
         COMBINATION_ULS,
         3,
         {{'G', 1002}, {'I', 1015, 1}, {'J', 1015, 4}, {'Q', 1005}},
         {"1.35G", "1.35G 1.35I", "0.9G 0.9I", "1.35G 1.35J", "0.9G 0.9J", "1.15G 1.5Q", "0.9G 1.5Q", "1.15G 1.15I 1.5Q", "0.9G 0.9I 1.5Q",
          "1.15G 1.15J 1.5Q", "0.9G 0.9J 1.5Q"}},
        // Wind from two sides; loads that exclude each other; loads that only come together
        {eurocode, COMBINATION_SLS_RC, 3, {{'W', 1013, 1}, {'V', 1013, 4}}, {"1W", "1V"}},
        {eurocode, COMBINATION_SLS_RC, 3, {{'Q', 1005, 3, 0, 7}, {'W', 1013, 1, 0, 7}}, {"1Q", "1W"}},
        {eurocode, COMBINATION_SLS_RC, 3, {{'Q', 1005, 3, 5}, {'R', 1005, 3, 5}}, {"1Q 1R"}},
        // Cranes that push to one side or to the other; two winds, each on walls and roof
        {eurocode, COMBINATION_SLS_RC, 3, {{'V', 1005, 3, 3}, {'L', 1005, 3, 3, 4}, {'R', 1005, 3, 3, 4}}, {"1V 1L", "1V 1R"}},
        {eurocode,
         COMBINATION_SLS_RC,
         3,
         {{'V', 1005, 3, 3}, {'L', 1013, 1, 3, 4}, {'R', 1013, 4, 3, 4}},
         {"1V 0.6L", "0.7V 1L", "1V 0.6R", "0.7V 1R"}},
        {eurocode,
         COMBINATION_SLS_RC,
         3,
         {{'A', 1013, 1, 1, 9}, {'B', 1013, 1, 1, 9}, {'C', 1013, 2, 2, 9}, {'D', 1013, 2, 2, 9}},
         {"1A 1B", "1C 1D"}},
        {cm66, COMBINATION_ULS_EL, 3, {{'G', 6001}, {'Q', 6002}, {'W', 6004}}, {"1G 1.75W", "1G 1Q 1.75W"}},
    };
    for (const auto& [factors, kind, formula, groups, expected] : cases) {
        // Group letters come back in many cases, so the store is emptied and a new model made for
        // each, and frame is pointed at it. Each group gets a load of 1 N, as the generator works
        // with the groups that the frame has loads of.
        Db(1).Clear();
        auto fresh = library.NewModel();
        fresh->SetName("Combined");
        frame = library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(fresh)));
        for (const auto& [name, type, direction, compatible, incompatible] : groups)
            frame->AddObjects({Force(Group({name}, type, direction, compatible, incompatible), {0, 0, 0}, {0, 0, -1})}, false);
        vamCombinationGenerationParameters_t parameters;
        parameters.kind = kind;
        parameters.formula = formula;
        // The second call, with a higher last number, must find all combinations in place and add
        // none.
        for (const int lastId : {0, 100}) ASSERT_TRUE(frame->GenerateCombinations(parameters, factors, lastId));
        // A set would hide doubles, so a multiset collects the texts, while the expected ones are
        // unique.
        std::multiset<std::string> made;  // those of the second call are there already
        frame->BeginCombinations();
        for (LoadCombination_c combination; frame->NextCombination(combination);) {
            std::string text;
            for (const CombinationEntry_s& e : combination.entries) {
                char term[40];
                // The product of all factors is rounded to four places, since 0.9 · 1.34 would
                // otherwise carry the noise of floating point. The size of the buffer limits what
                // is written.
                std::snprintf(term, sizeof term, "%s%g%s", text.empty() ? "" : " ", std::round(e.Product() * 1e4) / 1e4,
                              Db(1).Get<db_loadgroup_s>(e.group)->name.c_str());
                text += term;
            }
            made.insert(text);
        }
        EXPECT_EQ(made, std::multiset<std::string>(expected.begin(), expected.end())) << CombinationKindText(kind) << ' ' << formula;
    }
}

// What can't be read or made in full must leave the existing combinations untouched. Damaged
// files, and a request that explodes in number, are tried against a frame with one combination.
TEST_F(Frames, KeepTheirCombinationsWhenAFileOrACodeAsksTooMuch) {
    const int dead = Group("Dead", 1002);
    frame->AddObjects({Force(dead, {0, 0, 0}, {0, 0, -1})}, false);
    LoadCombination_c own;
    own.kind = COMBINATION_ULS;
    own.name = "Own";
    own.SetFactors(dead, 1, 1, 1.2);
    ASSERT_TRUE(frame->InsertCombination(own, 7));
    const std::string file = (model.path() / "combinations.lco").string();
    ASSERT_TRUE(frame->SaveCombinations(file));
    const std::string saved = readFile(file);
    // Three kinds of damage: a group that doesn't exist, a text in place of a number and a kind
    // out of range. Each starts from the intact text, so they don't pile up.
    for (const auto& [from, to] :
         {std::pair("\"Dead\"", "\"Gone\""), std::pair("1.2", "\"x\""), std::pair("\"kind\": 2", "\"kind\": 99")}) {
        std::string damaged = saved;
        ASSERT_NE(damaged.find(from), damaged.npos) << from;
        writeFile(file, damaged.replace(damaged.find(from), std::strlen(from), to));
        EXPECT_FALSE(frame->LoadCombinations(file)) << to;
        EXPECT_EQ(frame->GetCombinationCount(), 1);
    }
    std::vector<vamCombinationFactor_t> factors{{1002, 1.15, 0, 0.9, 1, 1, {1, 1, 1}}, {1013, 1.5, 0, 0, 1, 0, {0.6, 0.5, 0}}};
    // Fourteen groups that may act in any selection already give 2^14 = 16384 subsets, before the
    // variants of each. The generator has to refuse rather than deliver a part of them.
    for (int i = 0; i < 14; ++i) frame->AddObjects({Force(Group("Wind " + std::to_string(i), 1013), {0, 0, 0}, {1, 0, 0})}, false);
    vamCombinationGenerationParameters_t parameters;
    parameters.kind = COMBINATION_ULS;
    EXPECT_FALSE(frame->GenerateCombinations(parameters, factors, 7));
    EXPECT_EQ(frame->GetCombinationCount(), 1);

    // The intact file must load after all the failures and bring back the deleted combination as
    // it was.
    writeFile(file, saved);
    frame->DeleteCombination(7);
    ASSERT_TRUE(frame->LoadCombinations(file));
    EXPECT_TRUE(frame->HasEqualCombination(own));

    db_load_combination_s old;  // as models of before hold them: one factor
    old.analysisModel = frame->GetId();
    old.number = 8;
    old.kind = COMBINATION_ULS;
    old.name = "Old";
    old.entries = {{dead, -1.5, 0, 0}};
    Db(1).Insert(old);
    ASSERT_TRUE(frame->GetCombination(8, own));
    // An old entry has one signed factor and zeros for the others. Read again, the size goes to
    // the last factor, 1.5, the sign to the middle one as -1, and the first becomes 1, so the
    // product is still -1.5.
    EXPECT_EQ(own.entries, (std::vector<CombinationEntry_s>{{dead, 1, -1, 1.5}}));
}

// A beam end at a column head gets a support of its own. If it had a hinge there, nothing changes
// for the column; without one the moment now goes into the support, which the user should hear of.
TEST_F(Frames, TellOfBeamsThatAreSupportedWhereTheyHadAHinge) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 3000}, {4000, 0, 3000});
    ASSERT_TRUE(frame->AddObjects({post, beam}, true));
    Change(post, [](db_analysis_part_s& p) { p.start.kind = 1; });
    for (const int kind : {0, 1}) {
        Change(beam, [kind](db_analysis_part_s& p) {
            p.start.kind = kind;
            // Hinge and support exclude each other in this loop: kind 0 has the two rotations
            // released, kind 1 has them fixed. The warning may only come for the second.
            p.start.connection.code = {0, 0, 0, 0, kind ? 0 : 1, kind ? 0 : 1};
            p.end.kind = 1;
        });
        Calculate();
        const auto tells = [](const std::string& line) { return line.find("have no hinge there to the columns") != line.npos; };
        EXPECT_EQ(std::ranges::any_of(frame->GetWarnings(), tells), kind == 1);
    }
}
