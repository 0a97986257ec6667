// What belongs to a part when it is divided, joined again or copied.
#include <optional>
#include <set>

#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/part_forms.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/schedule.h"
#include "geometry/vector_math.h"
#include "platform/corpa/open_model.h"

using namespace model;

namespace {

int beam(const Vector_c& a, const Vector_c& b, const std::string& profile = "HEA300", const std::string& material = "S235JR") {
    db_part_s part;
    part.profile = profile;
    part.material = material;
    return Model_i::Get()->CreateBeam(part, a, b);
}

// Returns a copy, so the value stays usable when the store changes later. A missing record fails
// the test and gives an empty one instead of a null pointer.
template <class R>
R read(int id) {
    const R* record = store::Db().Get<R>(id);
    EXPECT_TRUE(record) << id;
    return record ? *record : R();
}

template <class R>
int insert(R record) {
    return store::Db().Insert(record);
}

}  // namespace

TEST(Pieces, OfATwinProfileAreTwinProfiles) {
    const OpenModel m;
    // Visits each part and so checks each pair from both sides: the twin's twin must be the part
    // itself, and both must cover the same range in x. The sum of volumes shows whether cutting or
    // joining has lost or doubled material.
    const auto inAll = [&] {  // pairs that lie side by side
        double volume = 0;
        for (const int id : store::Db().Ids(DB_PART)) {
            const int twin = m->GetTwin(id);
            EXPECT_EQ(m->GetTwin(twin), id);
            geometry::Extrema_c one, other;
            EXPECT_TRUE(m->GetExtrema(id, 3, one) && m->GetExtrema(twin, 3, other));
            EXPECT_NEAR(one.min.x, other.min.x, 1e-3);
            EXPECT_NEAR(one.max.x, other.max.x, 1e-3);
            volume += m->GetMass(id).volume;
        }
        return volume;
    };
    for (const TwinArrangement_e arrangement : {TWIN_PARALLEL, TWIN_MIRRORED, TWIN_TURNED}) {
        db_part_s angle;
        angle.profile = "L80*80*8";
        angle.material = "S235JR";
        int second = 0;
        const int first = m->CreateTwinProfile(angle, {0, 0, 0}, {3000, 0, 0}, 10, 0, second);
        db_part_s described;
        TwinSettings_s settings;
        ASSERT_TRUE(first && ReadTwinProfile(first, described, settings));
        // The pair is created first and its arrangement changed afterwards, since the creating
        // call is given none.
        settings.arrangement = arrangement;
        ASSERT_TRUE(WriteTwinProfile(described, settings));
        const double whole = inAll();
        // Closes the creation as a step of its own. The cuts and joins below are committed
        // together later, so that a single step back must lead to exactly this content.
        store::Db().Journal().Commit();
        const std::string before = modelContent();
        // Either twin may be the one that is cut or joined, and the other has to follow: two parts
        // become four and then two again.
        for (const int one : {first, second}) {
            const int made = m->Split(one, {1000, 0, 0});
            ASSERT_TRUE(made);
            EXPECT_EQ(store::Db().Count(DB_PART), 4u);
            EXPECT_NEAR(inAll(), whole, 1e-6 * whole);
            ASSERT_EQ(m->Combine(one, made), one);
            EXPECT_EQ(store::Db().Count(DB_PART), 2u);
            EXPECT_NEAR(inAll(), whole, 1e-6 * whole);
        }
        store::Db().Journal().Commit();
        ASSERT_EQ(store::Db().Journal().Step(0), 0);
        EXPECT_EQ(modelContent(), before) << "undone";
        // The next arrangement needs an empty model, as the counts of 4 and 2 include all parts in
        // it.
        EXPECT_TRUE(m->DeleteObjects({first, second}));
    }
}

TEST(Pieces, StayInTheTasksAndCategoriesOfTheirPart) {
    const OpenModel m;
    const int whole = beam({0, 0, 0}, {5000, 0, 0});
    db_part_s slab;
    slab.profile = "200";
    slab.material = "C30/37";
    const int field = m->CreatePlate(slab, {{0, 0, 0}, {6000, 0, 0}, {6000, 4000, 0}, {0, 4000, 0}}, PLATE_SLAB);
    db_task_s task;
    task.objects = {whole, field};
    db_hierarchic_s category;
    category.type = DB_HIERARCHIC_OBJECT;
    category.objects = {whole, field};
    const int erection = insert(task), floor = insert(category);
    // Compares the order as well as the members, and asks the same of the task and the category.
    const auto expect = [&](const Ids_t& objects) {
        EXPECT_EQ(read<db_task_s>(erection).objects, objects);
        EXPECT_EQ(read<db_hierarchic_s>(floor).objects, objects);
    };
    const int piece = m->Split(whole, {2000, 0, 0});
    expect({whole, field, piece});
    // The first part named survives, here the piece. The whole therefore leaves both lists, and
    // {whole, field, piece} becomes {field, piece}.
    ASSERT_TRUE(m->Combine(piece, whole));
    expect({field, piece});
    // The slab is cut while the argument is being built, so the lists are read only after the cut.
    expect({field, piece, m->SplitByPolygon(field, {{3500, -100, 0}, {3000, 5000, 0}})});
}

TEST(Pieces, StayInTheCastUnitOfTheirPart) {
    const OpenModel m;
    const int wall = beam({0, 0, 0}, {0, 0, 3000}, "400*200", "C30/37"), facing = beam({0, 300, 0}, {0, 300, 3000}, "400*80", "C30/37"),
              channel = beam({0, 0, 500}, {0, 0, 2500}, "UPN80"), rib = beam({50, 0, 2000}, {150, 0, 2000}, "PL10*50");
    unsigned flags = 0;
    db_weld_s weld;
    weld.connectAssemblies = 1;
    // Welding the rib to the channel first makes them one assembly, which then enters the unit as
    // a whole. That is why only facing and channel are added and the count is 2.
    ASSERT_TRUE(m->CreateWeld(weld, channel, rib));
    ASSERT_EQ(m->CreateAssemblyAdder()->AddObjects(wall, {facing, channel}, true, flags), 2);
    const int unit = m->GetAssemblyOf(wall);
    EXPECT_EQ(m->GetAssemblyOf(m->Split(facing, {0, 300, 1000})), unit);
    // The channel runs from z 500 to 2500 and the cut is at 1000. The rib sits at 2000, so it must
    // go over to the upper piece, whose assembly must still hang under the same unit.
    const int upper = m->Split(channel, {0, 0, 1000});
    EXPECT_EQ(m->GetMainPart(rib), upper);
    EXPECT_EQ(m->GetAssemblyService()->GetParentAssembly(m->GetAssemblyOf(upper)), unit);
    // The wall is the main part of the unit, unlike the facing, so its new piece is not taken in
    // but starts a unit of its own.
    EXPECT_NE(m->GetAssemblyOf(m->Split(wall, {0, 0, 1000})), unit) << "a wall in two is two units";
}

TEST(Pieces, AreInThePhaseOfTheirPart) {
    const OpenModel m;
    // Works for parts, bars and surfaces alike by cloning the record without knowing its exact
    // type. A record that is no db_object_s would throw at the cast. The id is handed back so that
    // the call can wrap a creation.
    const auto inThirdPhase = [&](int id) {
        const std::shared_ptr<store::Record_s> copy = store::Db().Find(id)->record->Clone();
        dynamic_cast<db_object_s&>(*copy).phase = 3;
        EXPECT_TRUE(store::Db().Update(*copy));
        return id;
    };
    const auto bar = [&](const Vector_c& a, const Vector_c& b) {
        const auto made = std::make_unique<coRebar_c>();
        EXPECT_TRUE(made->SetSize("12") && made->SetGrade("A500HW") && made->SetPolygon(1, {a, b}));
        return inThirdPhase(made->CreateObject());
    };
    db_part_s slab;
    slab.profile = "200";
    slab.material = "C30/37";
    const int whole = inThirdPhase(beam({0, 0, 0}, {5000, 0, 0})), haunch = inThirdPhase(beam({0, 0, 500}, {1000, 0, 500})),
              field = inThirdPhase(m->CreatePlate(slab, {{0, 0, 0}, {6000, 0, 0}, {6000, 4000, 0}, {0, 4000, 0}}, PLATE_SLAB)),
              first = bar({0, 0, 0}, {4000, 0, 0}), second = bar({0, 200, 0}, {4000, 200, 0});
    db_surface_s paint;
    const int painted = inThirdPhase(m->CreateSurface(paint, field, {{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}, {0, 1000, 0}}));
    int group = 0;
    Ids_t bars;
    // The group counts as one reinforcement object. Cutting it at x 2000 makes two, and dissolving
    // one of these into its two bars makes the three expected below.
    ASSERT_TRUE(m->CreateRebarGroup({first, second}, group) && m->SplitRebar(group, {2000, -100, 0}, {2000, 300, 0}));
    // Attaching and exploding brings the haunch back as a part of its own. With whole and field
    // that makes three parts, and the two cuts that follow raise them to five.
    ASSERT_TRUE(m->UngroupRebars(group, bars) && m->AttachToPart(whole, haunch) && m->ExplodePart(whole));
    // The slab is cut between x 3000 and 3500, clear of the surface, which ends at 1000. Its own
    // cut at x 500 makes the two surfaces.
    ASSERT_TRUE(m->Split(whole, {2000, 0, 0}) && m->SplitByPolygon(field, {{3500, -100, 0}, {3000, 5000, 0}}) &&
                m->SplitByPolygon(painted, {{500, -100, 0}, {500, 5000, 0}}));
    for (const auto& [type, count] : {std::pair(DB_PART, 5u), {DB_REBAR, 3u}, {DB_SURFACING, 2u}}) {
        EXPECT_EQ(store::Db().Count(type), count);
        for (const int id : store::Db().Ids(type)) EXPECT_EQ(m->GetPhaseOfObject(id), 3) << TypeName(type) << ' ' << id;
    }
}

TEST(Pieces, AreAsWarmAsTheirPart) {
    // The test needs two models one after the other, and an OpenModel can be neither copied nor
    // assigned. The optional allows the first to be closed before the second is opened.
    std::optional<OpenModel> m(std::in_place);
    const auto warm = [](int part, const Vector_c& at, double by) {
        db_load_s load;
        load.type = DB_TEMPERATURE_LOAD;
        load.part = part;
        load.points = {at, at + Vector_c{500, 500, 0}};
        load.temperatures = {by};
        insert(load);
    };
    // A multiset, because two equal loads on one part must count twice.
    const auto warmed = [] {  // parts and by how much
        std::multiset<std::pair<int, double>> all;
        for (const int id : store::Db().Ids(DB_TEMPERATURE_LOAD))
            all.emplace(read<db_load_s>(id).part, read<db_load_s>(id).temperatures[0]);
        return all;
    };
    db_part_s slab;
    slab.profile = "200";
    slab.material = "C30/37";
    const int field = (*m)->CreatePlate(slab, {{0, 0, 0}, {6000, 0, 0}, {6000, 4000, 0}, {0, 4000, 0}}, PLATE_SLAB);
    warm(field, {5000, 0, 0}, 10);
    warm(field, {0, 0, 0}, 20);
    // One load lies at x 5000 and the other at 0, on either side of the cut, yet both pieces must
    // get both. A load follows its part and not the place where it was put.
    const int piece = (*m)->SplitByPolygon(field, {{3500, -100, 0}, {3000, 5000, 0}});
    EXPECT_EQ(warmed(), (std::multiset<std::pair<int, double>>{{field, 10}, {field, 20}, {piece, 10}, {piece, 20}}));
    ASSERT_TRUE((*m)->DeleteObject(piece));  // its temperatures go, too: on their own they would warm the beams beside it
    EXPECT_EQ(warmed(), (std::multiset<std::pair<int, double>>{{field, 10}, {field, 20}}));

    m.reset();
    m.emplace();
    const int first = beam({0, 0, 0}, {1000, 0, 0}), second = beam({1000, 0, 0}, {3000, 0, 0});
    // Each part carries the same load twice. After joining there must be two and not four: equal
    // loads of the two parts become one, while two loads on the same part remain two.
    for (const int part : {first, first, second, second}) warm(part, {}, 10);  // the sun and a machine
    ASSERT_EQ((*m)->Combine(first, second), first);
    EXPECT_EQ(warmed(), (std::multiset<std::pair<int, double>>{{first, 10}, {first, 10}}));
}

TEST(Copies, OfWhatIsOnAPartBelongToTheOneTheyAreOn) {
    const OpenModel m;
    const int wall = beam({0, 0, 0}, {0, 0, 3000}, "400*200", "C30/37"), next = beam({9000, 0, 0}, {9000, 0, 3000}, "400*200", "C30/37"),
              embed = beam({0, 0, 1000}, {0, 0, 1200}, "PL10*200");
    unsigned flags = 0;
    ASSERT_EQ(m->CreateAssemblyAdder()->AddObjects(wall, {embed}, true, flags), 1);
    // Goes one level up from the part's own assembly. For a part that stands alone the test
    // expects that same assembly back.
    const auto castUnitOf = [&](int part) { return m->GetAssemblyService()->GetParentAssembly(m->GetAssemblyOf(part)); };
    ASSERT_EQ(castUnitOf(embed), m->GetAssemblyOf(wall));

    // Raised by 500, the copy reaches from z 1500 to 1700 and is still within the wall. The copy
    // 20000 away touches no wall and must stand alone.
    EXPECT_EQ(castUnitOf(m->CopyObjects({embed}, {0, 0, 500}, 1).at(0)), m->GetAssemblyOf(wall)) << "in the same wall";
    const int alone = m->CopyObjects({embed}, {0, 20000, 0}, 1).at(0);
    EXPECT_EQ(castUnitOf(alone), m->GetAssemblyOf(alone));
    // Copies come in the order of the ids given, so at(0) is the new wall and at(1) the new embed.
    const Ids_t both = m->CopyObjects({wall, embed}, {0, 30000, 0}, 1);
    EXPECT_EQ(castUnitOf(both.at(1)), m->GetAssemblyOf(both.at(0)));
    EXPECT_EQ(castUnitOf(m->CopyBetween(wall, next, {embed}, true).at(0)), m->GetAssemblyOf(next));
}

TEST(Copies, JoinTheAssemblyThatTheyAreWeldedTo) {
    const OpenModel m;
    for (const bool isRibFirst : {false, true}) {
        // The second pass stands 9000 away, so that its parts do not touch those of the first.
        const double y = isRibFirst ? 9000 : 0;
        const int column = beam({0, y, 0}, {0, y, 3000}), other = beam({9000, y, 0}, {9000, y, 3000}),
                  rib = beam({0, y, 1000}, {0, y, 1200}, "PL10*100"), stub = beam({0, y, 1200}, {0, y, 1300}, "PL10*100");
        const auto weld = [&](int main, int secondary) {
            db_weld_s seam;
            seam.connectAssemblies = 1;
            EXPECT_TRUE(m->CreateWeld(seam, main, secondary));
            return seam.id;
        };
        // Braces are evaluated from left to right, so rib and stub are welded together before the
        // rib meets the column. The column itself is not in the list; only the weld to it is.
        const Ids_t all{rib, stub, weld(rib, stub), isRibFirst ? weld(rib, column) : weld(column, rib)};
        // With the rib named first in the weld, the column need not be the main part. Setting it
        // here gives both passes the same starting point.
        m->GetAssemblyService()->SetMainObject(column);
        const int own = m->GetAssemblyOf(column), next = m->GetAssemblyOf(other);
        // Copies higher up on the same column must join its assembly, and those taken across must
        // join the other column's.
        const Ids_t above = m->CopyObjects(all, {0, 0, 500}, 1), across = m->CopyBetween(column, other, all, true);
        for (const int part : {column, rib, stub, above.at(0), above.at(1)}) EXPECT_EQ(m->GetAssemblyOf(part), own) << part;
        for (const int part : {other, across.at(0), across.at(1)}) EXPECT_EQ(m->GetAssemblyOf(part), next) << part;
    }
}

TEST(Copies, OfWeldsWaitForTheirOwnNumber) {
    const OpenModel m;
    const int column = beam({0, 0, 0}, {0, 0, 3000}), rib = beam({0, 0, 1000}, {0, 0, 1200}, "PL10*100");
    db_weld_s weld;
    weld.number = 7;
    ASSERT_TRUE(m->CreateWeld(weld, column, rib));
    // Only the two parts are named, yet the weld between them must come along; at(0) throws if it
    // does not. Its number 7 must not be carried over.
    const int copied = m->GetWelds(m->CopyObjects({column, rib}, {5000, 0, 0}, 1).at(0)).at(0);
    EXPECT_EQ(read<db_weld_s>(copied).number, 0);
}

TEST(Pieces, KeepWhatLeansAgainstThemWhereItStands) {
    const OpenModel m;
    const auto plate = [&](const std::vector<Vector_c>& corners) {
        db_part_s part;
        part.profile = "PL20";
        return m->CreatePlate(part, corners);
    };
    const int chord = beam({0, 0, 0}, {5000, 0, 0}), floor = plate({{0, 3000, 0}, {5000, 3000, 0}, {5000, 6000, 0}, {0, 6000, 0}});
    for (const bool isPlate : {false, true}) {
        const double y = isPlate ? 4000 : 0;
        const int main = isPlate ? floor : chord;
        // Each brace touches at one side of the cut at x 2500 and leans over to the other. The
        // diagonal touches at 2000 but has its middle at 3400; the other touches at 3000 with its
        // middle at 1600. Going by the middle would give both to the wrong piece.
        const int diagonal = beam({2000, y, 0}, {4800, y, -2000}, "HEA100"), other = beam({3000, y, 0}, {200, y, -2000}, "HEA100");
        db_weld_s weld, second;
        weld.connectAssemblies = second.connectAssemblies = 1;
        ASSERT_TRUE(m->CreateWeld(weld, main, diagonal) && m->CreateWeld(second, main, other));
        const int piece = isPlate ? m->SplitByPolygon(main, {{2500, 2000, 0}, {2500, 7000, 0}}) : m->Split(main, {2500, 0, 0});
        ASSERT_TRUE(piece);
        // Which half keeps the old id is left open. Moment divided by volume gives the centre in
        // x, about 1250 or 3750 for the chord, and so tells which half main is now.
        const bool isFirstAtOrigin = m->GetMass(main).moment.x / m->GetMass(main).volume < 2500;
        EXPECT_EQ(m->GetMainPart(diagonal), isFirstAtOrigin ? main : piece) << isPlate;
        EXPECT_EQ(m->GetMainPart(other), isFirstAtOrigin ? piece : main) << isPlate;
    }
}

// Parts that the user has joined by hand for the analysis, or keeps apart
TEST(Copies, TakeAlongNoPieceOfAConnectionThatGetsNone) {
    const OpenModel m;
    const int stiffener = beam({0, 0, 900}, {0, 0, 1100});  // older than the connection that it has come to
    const int post = beam({0, 0, 0}, {0, 0, 3000}), girder = beam({0, 0, 1000}, {4000, 0, 1000});
    db_joint_c_tag joint;
    joint.main = post;
    joint.secondaries = {girder};
    // The row goes straight into the store, so the connection is there without being inserted as a
    // component.
    const int connection = insert(joint);
    ASSERT_TRUE(store::Db().SetHeader(stiffener, {.father = connection}));
    // The girder is not among the objects copied, so the connection lacks its secondary and gets
    // no copy. Its place in the result stays, holding 0.
    const Ids_t copies = m->CopyObjects({post, connection}, {0, 90000, 0}, 1);
    ASSERT_EQ(copies.size(), 2u);
    EXPECT_TRUE(copies[0]);
    EXPECT_FALSE(copies[1]);
    // Three parts and the copy of the post. A fifth would be the stiffener, taken along although
    // its connection was not.
    EXPECT_EQ(store::Db().Count(DB_PART), 4u);
}

TEST(Copies, AreJoinedToTheCopiesOfTheirPartners) {
    const OpenModel m;
    const int post = beam({0, 0, 0}, {0, 0, 3000}), girder = beam({500, 0, 3000}, {6000, 0, 3000}),
              brace = beam({6000, 0, 0}, {6500, 0, 3000});
    const auto list = [&](int part) {
        std::string text;
        m->GetAttribute(part, "AD_clash_with", text);
        return text;
    };
    const auto number = [](int id) { return std::to_string(id); };
    int isExclusive = 0;
    // A plain id joins a part, and one with a minus keeps it apart. With post 5 and brace 7 the
    // list reads "5 -7".
    ASSERT_TRUE(m->SetAttribute(girder, "AD_clash_with", number(post) + " -" + number(brace)) &&
                m->SetAttribute(girder, "AD_excl_clash_with", 1));
    // All three are copied together, so the list must name the new post and the new brace instead
    // of the old ones.
    const Ids_t frame = m->CopyObjects({post, girder, brace}, {0, 6000, 0}, 1);
    EXPECT_EQ(list(frame[1]), number(frame[0]) + " -" + number(frame[2]));
    EXPECT_TRUE(m->GetAttribute(frame[1], "AD_excl_clash_with", isExclusive));
    // Without copies of its partners the list has nobody left to name, so both the list and the
    // exclusive flag must go.
    const int alone = m->CopyObjects({girder}, {0, 6000, 0}, 1).at(0);
    EXPECT_EQ(list(alone), "");
    EXPECT_FALSE(m->GetAttribute(alone, "AD_excl_clash_with", isExclusive)) << "nothing would hold it";

    // The cut at x 3000 leaves the post at the girder's near end and the brace at the far end, so
    // each entry goes with its own half. The girder also gets the piece as a partner, which keeps
    // the halves joined.
    const int piece = m->Split(girder, {3000, 0, 3000});
    EXPECT_EQ(list(girder), number(post) + " " + number(piece));
    EXPECT_EQ(list(piece), "-" + number(brace));
    // Joining must give the first list again, without an entry for the piece that is gone.
    ASSERT_EQ(m->Combine(girder, piece), girder);
    EXPECT_EQ(list(girder), number(post) + " -" + number(brace));
}
