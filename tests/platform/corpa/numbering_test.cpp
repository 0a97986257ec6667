/*
 * Builds small models, has the numberer run over them and reads the marks back from the records.
 * What is built alike must share a mark, what differs must not, and a run without cause must
 * change nothing. All helpers work on the one open model behind Model_i::Get() and store::Db(), so
 * they need an OpenModel that is alive, and ids are of use only as long as it is. Several tests
 * rewrite the stored numbers between two runs, to get a model as it was numbered in the past, and
 * then check which marks survive.
 */
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "corpa/model/callbacks.h"
#include "corpa/model/issued_marks.h"
#include "corpa/model/settled.h"
#include "corpa/records/assembly.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/service_records.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "platform/corpa/open_model.h"
#include "support/option_table.h"
#include "tables/memora.h"
#include "voluma/chords.h"
#include "voluma/query_interface.h"

using namespace model;

namespace {

// All beams get the assembly series A/1, so only profile, ends and part series set them apart.
// Tests that expect certain numbers rely on prefix P, starting at 1.
int beam(const Vector_c& a, const Vector_c& b, const std::string& profile = "HEA300", const std::string& prefix = "P", int start = 1) {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.partNumber = {prefix, start};
    part.assemblyNumber = {"A", 1};
    const int id = Model_i::Get()->CreateBeam(part, a, b);
    EXPECT_GT(id, 0);
    return id;
}

// x and y are directions from the point at, not points themselves. The cut takes three points, so
// both are added to at first.
void cut(int part, const Vector_c& at, const Vector_c& x, const Vector_c& y) {
    const Vector_c p[3] = {at, {at.x + x.x, at.y + x.y, at.z + x.z}, {at.x + y.x, at.y + y.y, at.z + y.z}};
    EXPECT_GT(Model_i::Get()->CreateLineCut(part, p), 0);
}

// Tells a change by the revision of the store, taken before the run and after its commit, so it
// also notices a run that rewrites a record without changing a number. A renumber of 0 is turned
// into 1 here. A test that needs 0, or a run that is to fail, has to call the numberer itself.
bool number(numbering::Settings_s settings = {}) {  // true: something changed
    settings.renumber = settings.renumber ? settings.renumber : 1;
    const uint64_t before = store::Db().Revision();
    const auto numberer = Model_i::Get()->CreateNumberer();
    EXPECT_TRUE(numberer->Run(settings, {}, Model_i::Get()->GetNumberingDatabase()->Lock(), nullptr));
    Model_i::Get()->CommitChanges();
    return store::Db().Revision() != before;
}

int numberOf(int id) { return store::Db().Get<db_part_s>(id)->number.number; }
int assemblyNumberOf(int part) { return store::Db().Get<db_assembly_s>(store::Db().Get<db_part_s>(part)->assembly)->number.number; }
int assemblyOf(int part) { return Model_i::Get()->GetAssemblyOf(part); }

// Also checks that the mark is up to date. The text is asked for only then, so an object that has
// changed since the last run fails the test and gives an empty mark.
std::string markOf(int id) {
    Position_s position;
    EXPECT_TRUE(Model_i::Get()->IsNumbered(id) && Model_i::Get()->GetPosition(id, position)) << id;
    return position.text;
}

// Changes a copy and hands it to Update(), so that the store learns of the change. Nothing is
// committed, which lets some tests roll it back. The id comes back so that calls can be nested in
// the ones that create objects.
template <class R>
int changed(int id, const std::function<void(R&)>& change) {
    R record = *store::Db().Get<R>(id);
    change(record);
    store::Db().Update(record);
    return id;
}

// The same section for all materials, so that concrete, steel and timber blocks differ in nothing
// but the material and the length.
int block(const std::string& material, double length = 6000) {
    db_part_s part;
    part.profile = "400*300";
    part.material = material;
    part.partNumber = {"P", 1};
    part.assemblyNumber = {"A", 1};
    return Model_i::Get()->CreateBeam(part, {0, 0, 0}, {length, 0, 0});
}

int concrete(double length = 6000) { return block("C30/37", length); }
int steel() { return beam({0, 0, 0}, {6000, 0, 0}); }
int stub(double x) { return beam({x, 0, 0}, {x, 500, 0}, "L100*50*8", "E"); }

int skewed(int part, const Vector_c& at, const Vector_c& along) {
    cut(part, at, {0, 1, 0}, along);
    return part;
}

// Returns the assembly of the main part, not the part. Where other is already an assembly, it goes
// in as a whole.
int with(int main, int other) {  // a part, or an assembly as sub-assembly
    unsigned flags = 0;
    EXPECT_EQ(Model_i::Get()->CreateAssemblyAdder()->AddObjects(main, {other}, true, flags), 1);
    return assemblyOf(main);
}

int barIn(int part, double from, double to, int kind = 0, double cover = 0) {
    db_rebar_s bar;
    bar.part = part;
    bar.assembly = assemblyOf(part);
    bar.kind = kind;
    bar.size = "12";
    bar.grade = "A500HW";
    bar.series = {"R", 1};
    bar.endOffset = cover;
    bar.polygons = {{{{from, 0, -100}, {to, 0, -100}}}};
    return store::Db().Insert(bar);
}

int treated(int part, const std::string& material, int treatment = 1) {
    db_surface_s surface;
    surface.part = part;
    surface.kind = 1;
    surface.material = material;
    surface.treatment = treatment;
    EXPECT_GT(store::Db().Insert(surface), 0);
    return part;
}

// The seam has to bring both parts into one assembly, which the check below makes sure of. Tests
// that compare assemblies by their welds would otherwise look at two separate ones.
int weld(int main, int secondary, double size) {
    db_weld_s record;
    record.seams[0].size = size;
    record.shop = record.connectAssemblies = 1;
    const int id = Model_i::Get()->CreateWeld(record, main, secondary);
    EXPECT_EQ(assemblyOf(main), assemblyOf(secondary));
    return id;
}

int drilled(int part, int shop = 0) {
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.standard = "7990";
    bolts.assemblyType = shop;
    EXPECT_GT(Model_i::Get()->CreateBolts(bolts, {part}, {1000, 80, 0}, {1100, 80, 0}), 0);
    return part;
}

// The second point lies 100 away at the angle in degrees and only sets the direction of the
// pattern. For a single round hole this must not matter, for a slot it does.
int bolted(int part, const Vector_c& at, double angle, double slot = 0) {  // one bolt, picked in that direction
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.standard = "7990";
    bolts.slots = slot > 0;
    bolts.slotX = slot;
    const double a = angle * M_PI / 180;
    EXPECT_GT(Model_i::Get()->CreateBolts(bolts, {part}, at, at + Vector_c{100 * std::cos(a), 100 * std::sin(a), 0}), 0);
    return part;
}

using Settings_s = numbering::Settings_s;
using Make_t = std::function<int(bool other)>;

}  // namespace

TEST(Numbering, EqualShapesShareANumberWhereverAndHoweverTheyStand) {
    const OpenModel m;
    const int first = beam({0, 0, 0}, {6000, 0, 0});
    // Moved, drawn from the other end, standing upright and lying at a slant. The last is as long
    // as the others, since 3600 and 4800 are the sides of a right triangle with 6000 as its long
    // side.
    const Ids_t equal = {beam({0, 900, 0}, {6000, 900, 0}), beam({6000, 1800, 0}, {0, 1800, 0}), beam({50, 0, 0}, {50, 0, 6000}),
                         beam({0, 0, 0}, {3600, 4800, 0})};
    const int longer = beam({0, 0, 0}, {6010, 0, 0}), other = beam({0, 0, 0}, {6000, 0, 0}, "HEA200");
    // Skew at one end; the second is the first one turned round, the third its mirror image.
    const int skew = beam({0, 0, 0}, {6000, 0, 0}), turned = beam({6000, 0, 0}, {0, 0, 0}),
              mirrored = beam({0, 0, 0}, {6000, 0, 0}, "L100*50*8");
    // The mirror image is tried on an angle, because an HEA is symmetric and its mirrored cut
    // could be had by turning the beam. This beam and the mirrored one differ only in the way the
    // cut slopes.
    const int hand = beam({0, 0, 0}, {6000, 0, 0}, "L100*50*8");
    cut(skew, {5900, 0, 0}, {0, 0, 1}, {1, -1, 0});
    cut(turned, {100, 0, 0}, {0, 0, 1}, {-1, 1, 0});
    cut(hand, {5900, 0, 0}, {0, 0, 1}, {1, -1, 0});
    cut(mirrored, {5900, 0, 0}, {0, 0, 1}, {-1, -1, 0});

    ASSERT_TRUE(number());
    EXPECT_EQ(numberOf(first), 1);
    for (const int id : equal) {
        EXPECT_EQ(numberOf(id), 1) << id;
        EXPECT_EQ(assemblyNumberOf(id), assemblyNumberOf(first)) << id;
    }
    EXPECT_EQ(numberOf(skew), numberOf(turned));
    const std::set<int> different{numberOf(first), numberOf(longer), numberOf(other), numberOf(skew), numberOf(mirrored), numberOf(hand)};
    EXPECT_EQ(different.size(), 6u);
    EXPECT_TRUE(m->AreNumbered(equal));
}

TEST(Numbering, TheSecondRunTouchesNothingAndAChangeOnlyItsObject) {
    const OpenModel m;
    Ids_t parts;
    // The integer division makes pairs of equal length, 1000, 1000, 1010, 1010 and so on up to
    // 1050. The twelve beams thus take the numbers 1 to 6.
    for (int i = 0; i < 12; ++i) parts.push_back(beam({0, 0, 0}, {1000. + i / 2 * 10, 0, 0}));
    ASSERT_TRUE(number());
    EXPECT_FALSE(number());
    numbering::Settings_s full;
    full.full = true;
    EXPECT_FALSE(number(full)) << "looking at everything finds nothing, either";
    ASSERT_TRUE(saveModel());
    closeModel();
    ASSERT_TRUE(openModel(m.path));
    // Still nothing to do after closing and opening, so what the numberer has to remember must be
    // in the file.
    EXPECT_FALSE(number());

    std::map<int, int> before;
    for (const int id : parts) before[id] = numberOf(id);
    store::Db().SetAttribute(parts[0], "comment", "not compared");
    m->CommitChanges();
    EXPECT_FALSE(number());
    db_part_s changed = *store::Db().Get<db_part_s>(parts[3]);
    changed.profile = "HEA200";
    ASSERT_TRUE(store::Db().Update(changed));
    m->CommitChanges();
    EXPECT_FALSE(m->IsNumbered(parts[3]));
    EXPECT_TRUE(m->IsNumbered(parts[2]));
    ASSERT_TRUE(number());
    for (const int id : parts) EXPECT_EQ(numberOf(id) == before[id], id != parts[3]);
    // Its twin keeps number 2, so the changed beam can't take that along and gets 7.
    EXPECT_EQ(numberOf(parts[3]), 7) << "the next free one";

    const dbv::DatabaseGuard guard("Model");
    // Undoes the run but not the change of the profile before it. The old number is back, the beam
    // is out of date again, and the next run has to come to the same 7.
    ASSERT_EQ(dbv_undo(0), 0);
    EXPECT_EQ(numberOf(parts[3]), before[parts[3]]);
    EXPECT_TRUE(number());
    EXPECT_EQ(numberOf(parts[3]), 7);
}

TEST(Numbering, WhateverChangesAnObjectHasItLookedAtAgain) {
    const OpenModel m;
    const int girder = drilled(skewed(steel(), {5900, 0, 0}, {1, 0, 1}), 1), plate = stub(1000), below = drilled(stub(2000));
    weld(girder, plate, 5);
    with(girder, assemblyOf(below));
    treated(girder, "Paint");
    db_part_s notch;
    notch.type = DB_ANTIMATERIAL;
    notch.part = girder;
    notch.profile = "100*100";
    for (const double x : {2900, 3000}) {
        db_point_s point;
        point.p = {x, 150, 0};
        (notch.start ? notch.end : notch.start) = store::Db().Insert(point);
    }
    store::Db().Insert(notch);
    number();

    // Changes each record it visits in a way that needs no knowledge of its type: all numbers grow
    // by 7 and all points move by 7 in x. Directions are left as they are.
    struct Nudge_c : store::FieldVisitor_i {
        void Numbers(std::string_view, double* values, size_t count) override {
            for (size_t i = 0; i < count; ++i) values[i] += 7;
        }
        void Places(std::string_view, Vector_c* points, size_t count, bool directions) override {
            for (size_t i = 0; i < count && !directions; ++i) points[i].x += 7;
        }
    } nudge;
    const Basis_s basis = Basis_s::Stored();
    const Ids_t all = store::Db().Ids();
    std::map<int, int> states;
    for (const int id : all) states[id] = stateOf(id, basis);
    std::set<int> felt;  // types of records whose change makes a difference
    // Each record is first changed and then erased, and every other object is asked whether its
    // state differs from before. If it does, the object must not count as settled. The rollback at
    // the end restores the model, so each round starts from the same settled state.
    for (const int id : all)
        for (const bool isDeleted : {false, true}) {
            number();
            ASSERT_TRUE(isSettled(girder, basis));
            const std::shared_ptr<store::Record_s> record = store::Db().Find(id)->record->Clone();
            record->Visit(nudge);
            isDeleted ? store::Db().Erase(id) : store::Db().Update(*record);
            for (const int other : all)
                if (other != id && stateOf(other, basis) != states[other]) {
                    felt.insert(record->type);
                    EXPECT_FALSE(isSettled(other, basis)) << TypeName(record->type) << " " << id << " shapes " << other;
                }
            store::Db().Journal().Rollback();
        }
    // Without this the loop could pass by noticing nothing at all. At least these types must have
    // had an effect on another object.
    for (const int type : {DB_POINT, DB_PART, DB_CUT, DB_SCREW, DB_ANTIMATERIAL, DB_SURFACING}) EXPECT_TRUE(felt.contains(type)) << type;
}

TEST(Numbering, ReinforcedPartsStayWhatTheyAreWhenTheyAreTurned) {
    const OpenModel m;
    db_part_s upright;
    upright.profile = "400*300";
    upright.material = "C30/37";
    upright.partNumber = {"P", 1};
    const int column = m->CreateBeam(upright, {}, {0, 0, 3000});
    db_rebar_s bar;
    bar.part = column;
    bar.assembly = assemblyOf(column);
    bar.size = "12";
    bar.grade = "A500HW";
    bar.series = {"R", 1};
    bar.onPlaneOffsets = {25};
    bar.fromPlaneOffset = 30;
    bar.polygons = {{{{-200, -150, 0}, {-200, -150, 3000}}}};
    const Ids_t both{column, store::Db().Insert(bar)};
    // Both are kept with models. With another state all reinforced parts of the users count as changed; with another key the runs have to
    // learn it once more, under another name, or new parts don't get the marks of equal ones.
    EXPECT_EQ(stateOf(column, Basis_s()), 1548607684);
    EXPECT_EQ(textOfHash(Comparer_c(Settings_s()).PartKey(column)), "6008895c17e80078e6fdee61ae441951");
    EXPECT_EQ(textOfHash(Comparer_c(Settings_s()).PartKey(column, true)), "51072459655b68fa6e5613c1cdc47c91") << "in models of before";

    // A quarter turn and a half turn about the vertical, and one radian about a slanting axis. The
    // column is listed before its bar, so the first id of each result is that of the copied
    // column.
    const Ids_t copies{m->RotateCopy(both, {}, {0, 0, 1}, M_PI / 2, 0, 1).at(0), m->RotateCopy(both, {}, {0, 0, 1}, M_PI, 0, 1).at(0),
                       m->RotateCopy(both, {}, {1, 2, 0}, 1, 0, 1).at(0)};
    number();
    for (const int copy : copies) {
        EXPECT_EQ(store::Db().Referrers(copy, DB_REBAR).size(), 1u);
        EXPECT_EQ(numberOf(copy), numberOf(column));
    }
}

namespace {

using Line_t = std::pair<Vector_c, Vector_c>;

// Each bar is made with any line first and then gets its real one. Rows are either left out or
// given for every bar, as they are read by the same index. The offset of -6 is half the size of
// 12. A row with the spacing 4 places four bars, evenly from its start to its end.
int reinforcedBy(const std::vector<Line_t>& bars, const std::vector<Line_t>& rows = {}) {  // rows: where the bars of each are placed
    const int part = concrete();
    for (size_t i = 0; i < bars.size(); ++i) {
        db_rebar_s bar = *store::Db().Get<db_rebar_s>(barIn(part, 0, 6000));
        bar.polygons = {{{bars[i].first, bars[i].second}}};
        bar.fromPlaneOffset = bar.secondFromPlaneOffset = -6;  // on their points
        if (!rows.empty()) {
            bar.kind = 1;
            bar.spacingType = 2;
            bar.spacings = {4};
            bar.polygons.push_back({{rows[i].first, rows[i].second}});
        }
        store::Db().Update(bar);
    }
    return part;
}

// The number has to be taken in two places, in the series, so that no other shape gets it, and in
// the part itself. One without the other would not be a state that numbering leaves behind.
void giveOwnMark(int part) {  // P2, though it looks as another one does
    for (const int id : store::Db().Ids(DB_NUMBERING_SERIES))
        if (store::Db().Get<db_numbering_s>(id)->prefix == "P")
            changed<db_numbering_s>(id, [](db_numbering_s& series) { series.numbers["of the other"] = 2; });
    changed<db_part_s>(part, [](db_part_s& record) { record.number.number = 2; });
}

// Turning each key back to front keeps the numbers of the series taken, while the keys no longer
// match those that are computed now. The states seen are computed again in the older way, so the
// objects themselves still count as unchanged. The entry in the meta data goes too, and the commit
// makes this the state that the next run finds.
void beOlder() {  // numbered when bars were compared in another way
    for (const int id : store::Db().Ids(DB_NUMBERING_SERIES))
        changed<db_numbering_s>(id, [](db_numbering_s& series) {
            std::map<std::string, int> numbers;
            for (const auto& [key, number] : series.numbers) numbers[std::string(key.rbegin(), key.rend())] = number;
            series.numbers = std::move(numbers);
            for (auto& [object, state] : series.seen) state = stateOf(object, Basis_s::Stored(), STATE_WITHOUT_EXTENTS);
        });
    store::Db().SetMeta("numbered_reinforced", std::nullopt);
    Model_i::Get()->CommitChanges();
}

}  // namespace

TEST(Numbering, CastUnitsAreKnownByTheirBarsHoweverTheseWereDrawn) {
    const Vector_c a{30, -120, -350}, b{5970, -120, -350}, across{0, 240, 0};
    const OpenModel m;
    const int first = reinforcedBy({{a, b}}, {{a, a + across}});
    // Two groups drawn from the other side or the other end, then four single bars at 0, 1/3, 2/3
    // and 1 of the width, the second of them drawn backwards, and last a mirrored copy with its
    // bars.
    const Ids_t equal{
        reinforcedBy({{a + across, b + across}}, {{a + across, a}}),  // from the other side
        reinforcedBy({{b, a}}, {{b, b + across}}),                    // from the other end
        reinforcedBy({{a, b}, {b + across / 3, a + across / 3}, {a + across * (2 / 3.), b + across * (2 / 3.)}, {a + across, b + across}}),
        m->Mirror({first, store::Db().Referrers(first, DB_REBAR).at(0)}, MIRROR_COPY, 0, 2000, 0).at(0)};
    // A narrower row, two bars instead of four and bars shorter by 50. Together with the first
    // unit this makes the four marks expected below.
    const Ids_t others{reinforcedBy({{a, b}}, {{a, a + across * 0.9}}), reinforcedBy({{a, b}, {a + across, b + across}}),
                       reinforcedBy({{a, b - Vector_c{50, 0, 0}}}, {{a, a + across}})};
    number();
    for (const int id : equal) EXPECT_EQ(markOf(id) + markOf(assemblyOf(id)), markOf(first) + markOf(assemblyOf(first))) << id;
    std::set<std::string> marks{markOf(first)}, units{markOf(assemblyOf(first))};
    for (const int id : others) {
        marks.insert(markOf(id));
        units.insert(markOf(assemblyOf(id)));
    }
    EXPECT_EQ(marks.size(), 4u);
    EXPECT_EQ(units.size(), 4u);
}

TEST(Numbering, GroupedCornerBarsKeepTheirMarkAndThatOfTheirUnit) {
    const OpenModel m;
    std::vector<Line_t> corners;
    for (const Vector_c& at : {Vector_c{30, -120, -350}, Vector_c{30, 120, -350}, Vector_c{30, 120, -50}, Vector_c{30, -120, -50}})
        corners.emplace_back(at, at + Vector_c{5900, 0, 0});
    // The same four bars twice. In the second unit they are then made into one group, which must
    // change neither the mark of the bars nor that of the unit.
    const int loose = reinforcedBy(corners), grouped = reinforcedBy(corners);
    int group = 0;
    ASSERT_TRUE(m->CreateRebarGroup(store::Db().Referrers(grouped, DB_REBAR), group));
    number();
    EXPECT_EQ(markOf(group), markOf(store::Db().Referrers(loose, DB_REBAR).at(0)));
    EXPECT_EQ(markOf(assemblyOf(grouped)), markOf(assemblyOf(loose)));

    for (const int id : store::Db().Ids(DB_NUMBERING_SERIES))  // the group had another mark in models of before
        if (store::Db().Get<db_numbering_s>(id)->prefix == "R")
            changed<db_numbering_s>(id, [](db_numbering_s& series) { series.numbers["of the group"] = 2; });
    changed<db_rebar_s>(group, [](db_rebar_s& bars) { bars.number.number = 2; });
    beOlder();
    number();
    EXPECT_EQ(markOf(group), "R/2") << "which stays";
    // This bar is 5900 long like those in the corners. It has to join R/1, the mark of the loose
    // ones, and not R/2, which only the old group holds.
    barIn(loose, 30, 5930);
    const int later = store::Db().Referrers(loose, DB_REBAR).back();
    number();
    EXPECT_EQ(markOf(later), "R/1");
}

TEST(Numbering, ReinforcedPartsOfModelsFromBeforeLendTheirMarksToEqualOnes) {
    const Vector_c a{30, -120, -350}, b{5970, -120, -350}, across{0, 240, 0};
    const OpenModel m;
    const auto make = [&](double width) { return reinforcedBy({{a, b}}, {{a, a + across * width}}); };
    const Ids_t before{make(0.5), make(0.8), make(1)};
    number();
    beOlder();

    const auto marks = [&](const Ids_t& parts) {
        std::string all;
        for (const int id : parts) all += markOf(id) + ' ' + markOf(assemblyOf(id)) + ' ';
        return all;
    };
    const std::string old = marks(before);
    // Recognising the old marks must not write anything, although every stored key has another
    // form than those computed now. Only parts that are added later make the run compare shapes.
    EXPECT_FALSE(number());
    const Ids_t later{make(0.5), make(0.8), make(1)};
    const int other = make(0.3);
    number();
    EXPECT_EQ(marks(before), old);
    EXPECT_EQ(marks(later), old);
    // Works as a plain text search, since the old marks are few and all have one digit.
    EXPECT_EQ(old.find(markOf(other)), std::string::npos);
    Settings_s full;
    full.full = true;
    EXPECT_FALSE(number(full));
}

TEST(Numbering, RoundPartsAreKnownByWhatCanBeSeenOfThem) {
    const OpenModel m;
    const auto tube = [](double turn) {
        return changed<db_part_s>(beam({0, 0, 0}, {2000, 0, 0}, "CHS114.3*5"), [=](db_part_s& part) { part.place.rotationOffset = turn; });
    };
    // Both ends are cut at a slant, each in a direction given in degrees about the axis. The tube
    // itself can be turned as well, which nobody can see on a round section.
    const auto mitred = [&](double turn, double first, double last) {  // degrees about the axis
        const int part = tube(turn);
        const double a = first * M_PI / 180, b = last * M_PI / 180;
        cut(part, {200, 0, 0}, {0, -std::sin(a), std::cos(a)}, {1, std::cos(a), std::sin(a)});
        cut(part, {1800, 0, 0}, {0, -std::sin(b), std::cos(b)}, {1, -std::cos(b), -std::sin(b)});
        return part;
    };
    const auto pierced = [&](double turn, double aside) {
        db_part_s plate;
        plate.profile = "PL10";
        plate.material = "S235JR";
        plate.partNumber = {"P", 1};
        const int part = m->CreatePlate(plate, {{0, 0, 0}, {500, 0, 0}, {500, 300, 0}, {0, 300, 0}}),
                  post = beam({250, 150 + aside, -500}, {250, 150 + aside, 500}, "CHS114.3*5");
        changed<db_part_s>(post, [=](db_part_s& record) { record.place.rotationOffset = turn; });
        EXPECT_TRUE(m->CutPartWithPart(part, post));
        return part;
    };
    // Only the angle between the two cuts counts: 0 with 50, 20 with 70 and -50 with 0 all give
    // 50. The opposite angle of -50 is the mirror image and has its own mark, and 40 is another
    // shape. In the plate, 30 to either side of the middle is the same by turning the plate, while
    // 33 is not.
    const std::vector<Ids_t> alike{{mitred(0, 0, 0), mitred(33, 0, 0), mitred(0, 50, 50), mitred(7, 180, 180)},
                                   {mitred(0, 0, 50), mitred(33, 20, 70), mitred(0, -50, 0)},
                                   {mitred(0, 0, -50), mitred(12, 50, 0)},
                                   {mitred(0, 0, 40)},
                                   {pierced(0, 30), pierced(24, 30), pierced(5, -30)},
                                   {pierced(24, 33)}};
    number();
    std::set<int> marks;
    for (const Ids_t& parts : alike) {
        for (const int id : parts) EXPECT_EQ(numberOf(id), numberOf(parts[0])) << &parts - &alike[0] << ' ' << id;
        EXPECT_TRUE(marks.insert(numberOf(parts[0])).second);
    }
}

TEST(Numbering, RoundPartsShareAMarkWhateverTheirSizeAndTheAccuracyOfViews) {
    const OpenModel m;
    // The pocket lies at 700 of a length of 2000, so it is not in the middle, and moving it to 800
    // gives a really different tube. Turning it about the axis does not.
    const auto pocketed = [&](double turn, double at = 700) {
        const int part = beam({0, 0, 0}, {2000, 0, 0}, "PD813*10");
        const double a = turn * M_PI / 180;
        EXPECT_TRUE(m->CutPartWithPart(part, beam({at, 0, 0}, {at, 600 * std::cos(a), 600 * std::sin(a)}, "100*100")));
        return part;
    };
    const int first = pocketed(0), other = pocketed(0, 800);
    const Ids_t turned{pocketed(90), pocketed(180), pocketed(270)};
    number();
    for (const int id : turned) EXPECT_EQ(numberOf(id), numberOf(first)) << id;
    EXPECT_NE(numberOf(other), numberOf(first));

    // Solids that were already computed keep their old accuracy, so they are dropped along with
    // each change of the setting.
    const auto see = [](const solids::Chords_s& chords) {
        solids::SetChords(chords);
        solids::GetQueryInterface()->DropSolids();
    };
    see({.tube = 3});
    const int later = pocketed(0);
    number();
    EXPECT_EQ(numberOf(later), numberOf(first));
    numbering::Settings_s full;
    full.full = true;
    EXPECT_FALSE(number(full));
    // The setting is global. The default has to come back, or the tests after this one would run
    // with coarse tubes.
    see({});
}

TEST(Numbering, PlatesWithARoundOpeningAreKnownByTheirShapeNotByHowItWasDrawn) {
    const OpenModel m;
    // The post is turned about its own axis before it cuts. Its outline is then divided at other
    // places, but the opening is the same round one.
    const auto pierced = [&](double turn, const std::vector<Vector_c>& contour, const Vector_c& at) {
        db_part_s plate;
        plate.profile = "PL10";
        plate.material = "S235JR";
        plate.partNumber = {"P", 1};
        const int part = m->CreatePlate(plate, contour), post = beam(at - Vector_c{0, 0, 500}, at + Vector_c{0, 0, 500}, "CHS114.3*5");
        changed<db_part_s>(post, [=](db_part_s& record) { record.place.rotationOffset = turn; });
        EXPECT_TRUE(m->CutPartWithPart(part, post));
        return part;
    };
    // The tread is 100 wide at its narrow end, and the post of 114.3 stands right in the middle of
    // this edge. Both corners are 50 away from its centre and lie inside its radius of 57.15, so
    // they vanish with the cut.
    const std::vector<Vector_c> triangle{{0, 0, 0}, {500, 0, 0}, {0, 300, 0}},
        rectangle{{0, 0, 0}, {500, 0, 0}, {500, 300, 0}, {0, 300, 0}}, tread{{0, -50, 0}, {600, -150, 0}, {600, 150, 0}, {0, 50, 0}};
    const int gusset = pierced(0, triangle, {130, 90, 0}), cutOff = pierced(0, rectangle, {130, 90, 0});
    // The cut runs from the corner at 500, 0 to the one at 0, 300 and so leaves the same triangle
    // that the gusset was drawn as.
    cut(cutOff, {500, 0, 0}, {0, 0, 1}, {500, -300, 0});
    const Ids_t treads{pierced(0, tread, {0, 0, 0}), pierced(7, tread, {0, 0, 0}), pierced(24, tread, {0, 0, 0})};
    number();
    EXPECT_EQ(numberOf(cutOff), numberOf(gusset));
    for (const int id : treads) EXPECT_EQ(numberOf(id), numberOf(treads[0])) << "the post takes their narrow ends away";
}

TEST(Numbering, BoltHolesLookTheSameFromWhereverTheyWerePicked) {
    const OpenModel m;
    const auto plate = [&](const std::vector<Vector_c>& contour, double angle, double aside = 0, double slot = 0) {
        db_part_s record;
        record.profile = "PL10";
        record.material = "S235JR";
        record.partNumber = {"P", 1};
        return bolted(m->CreatePlate(record, contour), {100, 80 + aside, 0}, angle, slot);
    };
    const auto flange = [&](double angle) {  // four bolts around
        const int part = beam({0, 0, 0}, {0, 0, 20}, "D300");
        for (const double turn : {0, 90, 180, 270}) {
            const double a = (angle + turn) * M_PI / 180;
            bolted(part, {100 * std::cos(a), 100 * std::sin(a), 0}, 0);
        }
        return part;
    };
    const std::vector<Vector_c> rectangle{{0, 0, 0}, {500, 0, 0}, {500, 300, 0}, {0, 300, 0}},
        gusset{{0, 0, 0}, {400, 0, 0}, {300, 350, 0}, {0, 200, 0}}, sameGusset{{300, 350, 0}, {0, 200, 0}, {0, 0, 0}, {400, 0, 0}};
    // A round hole is the same from any direction, so only its place counts, and 3 to the side is
    // another plate. A slot has a direction, so 0 and 37 degrees differ. The two gussets have the
    // same corners listed from another start. Four holes in a round flange may be turned together
    // by any angle.
    const std::vector<Ids_t> alike{{plate(rectangle, 0), plate(rectangle, 90), plate(rectangle, 37), plate(rectangle, -5)},
                                   {plate(rectangle, 37, 3)},
                                   {plate(rectangle, 0, 0, 10)},
                                   {plate(rectangle, 37, 0, 10)},
                                   {plate(gusset, 0), plate(sameGusset, 61)},
                                   {flange(0), flange(20), flange(45)}};
    number();
    std::set<int> marks;
    for (const Ids_t& parts : alike) {
        for (const int id : parts) EXPECT_EQ(numberOf(id), numberOf(parts[0])) << &parts - &alike[0] << ' ' << id;
        EXPECT_TRUE(marks.insert(numberOf(parts[0])).second) << &parts - &alike[0];
    }
}

TEST(Numbering, BoltedPartsOfModelsFromBeforeKeepTheirMarks) {
    const OpenModel m;
    const auto bar = [](double angle) { return bolted(beam({0, 0, 0}, {600, 0, 0}, "PL10*200"), {100, 0, 0}, angle); };
    const Ids_t parts{bar(0), bar(33)};
    number();
    giveOwnMark(parts[1]);
    beOlder();
    // Has to come after beOlder(), which removes this entry. It needs a commit of its own for the
    // same reason.
    store::Db().SetMeta("numbered_reinforced", std::string("st0rb2d1a"));
    m->CommitChanges();
    EXPECT_FALSE(number());
    const int later = bar(12);
    number();
    // The two old parts look alike but keep 1 and 2. A new one of the same shape has both to
    // choose from and takes 1.
    EXPECT_EQ((std::vector{numberOf(parts[0]), numberOf(parts[1]), numberOf(later)}), (std::vector{1, 2, 1}));
    EXPECT_EQ(assemblyNumberOf(later), assemblyNumberOf(parts[0]));
}

TEST(Numbering, AssembliesAroundATubeAreKnownByWhatStandsOnItHoweverItIsTurned) {
    const OpenModel m;
    // The rail always points in the direction of 0 degrees, so the angles of the fins count from
    // there. The turn goes to the tube alone and the last argument to the rail alone, and neither
    // may have an effect, as both are round.
    const auto post = [&](double turn, const std::vector<double>& fins, double railTurn = 0) {  // where they stand around it
        const auto turned = [](int part, double by) {
            return changed<db_part_s>(part, [=](db_part_s& record) { record.place.rotationOffset = by; });
        };
        const int tube = turned(beam({0, 0, 0}, {0, 0, 1000}, "CHS114.3*5"), turn);
        for (const double fin : fins) {
            const double a = fin * M_PI / 180;
            const Vector_c way{std::cos(a), std::sin(a), 0};
            with(tube, beam(way * 60 + Vector_c{0, 0, 300}, way * 160 + Vector_c{0, 0, 300}, "L100*50*8", "E"));
        }
        with(tube, turned(beam({60, 0, 900}, {500, 0, 900}, "CHS48.3*4", "R"), railTurn));
        return tube;
    };
    // 90 and -90 are mirror images and so get two marks. In the last group the fins are added in
    // the opposite order, which must not matter.
    const std::vector<Ids_t> alike{{post(0, {90}), post(13, {90}), post(77, {90}, 20)},
                                   {post(0, {100}), post(31, {100}, 5)},
                                   {post(0, {-90})},
                                   {post(0, {30, 200}), post(5, {200, 30}, 50)}};
    number();
    std::set<int> marks;
    for (const Ids_t& posts : alike) {
        for (const int id : posts) EXPECT_EQ(assemblyNumberOf(id), assemblyNumberOf(posts[0])) << &posts - &alike[0] << ' ' << id;
        EXPECT_TRUE(marks.insert(assemblyNumberOf(posts[0])).second) << &posts - &alike[0];
    }
}

TEST(Numbering, ASlotInTheMiddleOfADiscTellsHowItIsTurned) {
    const OpenModel m;
    const auto disc = [](double slot, double fin) {
        const int plate = bolted(beam({0, 0, 0}, {0, 0, 20}, "D300"), {0, 0, 0}, 0, slot);
        const double a = fin * M_PI / 180;
        const Vector_c way{std::cos(a), std::sin(a), 0};
        with(plate, beam(way * 60 + Vector_c{0, 0, 30}, way * 140 + Vector_c{0, 0, 30}, "L100*50*8", "E"));
        return plate;
    };
    // With a round hole nothing on the disc shows a direction, so a fin at 0 and one at 90 degrees
    // make the same assembly. The slot gives the disc a direction, and the fin stands either along
    // it or across.
    const int round = disc(0, 0), turned = disc(0, 90), along = disc(40, 0), across = disc(40, 90);
    number();
    EXPECT_EQ(assemblyNumberOf(round), assemblyNumberOf(turned));
    EXPECT_NE(assemblyNumberOf(along), assemblyNumberOf(across));
}

TEST(Numbering, RoundPartsOfModelsFromBeforeKeepTheirMarks) {
    const OpenModel m;
    const auto tube = [](double turn) {
        const int part = beam({0, 0, 0}, {2000, 0, 0}, "CHS114.3*5");
        cut(part, {1800, 0, 0}, {0, 0, 1}, {1, -1, 0});
        return changed<db_part_s>(part, [=](db_part_s& record) { record.place.rotationOffset = turn; });
    };
    // Both tubes have the same slanted end and differ only in their turn about the axis. They
    // would share a mark if numbered today, but the second one has got its own, and both must
    // stay.
    const Ids_t parts{tube(0), tube(33)};
    number();
    giveOwnMark(parts[1]);
    beOlder();
    EXPECT_FALSE(number());
    const int later = tube(12);
    number();
    EXPECT_EQ((std::vector{numberOf(parts[0]), numberOf(parts[1]), numberOf(later)}), (std::vector{1, 2, 1}));
    EXPECT_EQ(assemblyNumberOf(later), assemblyNumberOf(parts[0]));
}

TEST(Numbering, TheToleranceJoinsLengthsThatASawCannotTellApartAndNeverTwoDrills) {
    const OpenModel m;
    const auto drilledBy = [](std::vector<double> drills, double length = 300, double slot = 0) {
        // One hole for each drill, at 100, 200 and so on from the start. Bolt size and position
        // stay the same, so the parts differ only in what the arguments say.
        const int part = beam({0, 0, 0}, {length, 0, 0}, "PL20*100");
        for (size_t i = 0; i < drills.size(); ++i) {
            db_bolt_s bolt;
            bolt.size = 20;
            bolt.hole = drills[i];
            bolt.slots = slot > 0;
            bolt.slotX = slot;
            bolt.standard = "7990";
            bolt.positions = {{0, 0, 0}};
            EXPECT_GT(Model_i::Get()->CreateBolts(bolt, {part}, {100.0 + 100 * i, 0, 0}, {280, 0, 0}), 0);
        }
        return part;
    };
    // 300 and 300.3 share a mark, 301 gets its own. Drills of 21 and 22 and slots of 11 and 12
    // stay apart, although they differ by no more than the lengths do. In the last two the holes
    // lie at 100 and 200 of 350, so turning one round does not give the other.
    const Ids_t parts{drilledBy({21}),          drilledBy({21}, 300.3),   drilledBy({21}, 301),     drilledBy({22}),
                      drilledBy({21}, 300, 11), drilledBy({21}, 300, 12), drilledBy({21, 22}, 350), drilledBy({22, 21}, 350)};
    const auto numbers = [&] {
        std::vector<int> all;
        std::ranges::transform(parts, std::back_inserter(all), numberOf);
        return all;
    };
    number();
    EXPECT_EQ(numbers(), (std::vector{1, 1, 2, 3, 4, 5, 6, 7}));

    // The part with the larger drill shares number 1 again. It must leave that mark to the others
    // and gets 8, while everything else stays.
    changed<db_part_s>(parts[3], [](db_part_s& part) { part.number.number = 1; });  // as programs of before numbered them
    beOlder();
    number();
    EXPECT_EQ(numbers(), (std::vector{1, 1, 2, 8, 4, 5, 6, 7})) << "all others keep their marks";
}

TEST(Numbering, StrandsThatSharedAMarkWithLongerOnesLeaveTheirUnitsAsTheyWere) {
    const OpenModel m;
    Ids_t units, strands;
    for (const double length : {4000., 5000., 4000.}) {
        const int part = concrete(length);
        // The first polygon is the section in which the strand lies, and the second gives its
        // length. The concrete around it is made just as long.
        strands.push_back(changed<db_rebar_s>(barIn(part, 0, 200, 3), [=](db_rebar_s& strand) {
            strand.polygons.push_back({{{0, 0, 0}, {0, length, 0}}});
        }));
        units.push_back(with(part, stub(1000)));
    }
    number();
    // Strands of 4000 and 5000 now share R/1. The run has to part them without giving the cast
    // units new marks, as these were told apart by their length all along.
    changed<db_rebar_s>(strands[1], [](db_rebar_s& strand) { strand.number.number = 1; });
    beOlder();
    const std::string before = markOf(units[0]) + markOf(units[1]) + markOf(units[2]);
    number();
    EXPECT_EQ(markOf(strands[0]) + markOf(strands[2]), "R/1R/1");
    EXPECT_NE(markOf(strands[1]), "R/1");
    EXPECT_EQ(markOf(units[0]) + markOf(units[1]) + markOf(units[2]), before);
    EXPECT_FALSE(number());
    // Only the second polygon changes, from 4000 to 4500, and that has to be enough to make the
    // strand out of date.
    changed<db_rebar_s>(strands[0], [](db_rebar_s& strand) { strand.polygons[1].points[1].y = 4500; });
    EXPECT_FALSE(m->IsNumbered(strands[0]));
}

TEST(Numbering, MeshesWithOtherOpeningsPartWhereTheySharedAMark) {
    const OpenModel m;
    Ids_t meshes, units, openings;
    for (const double at : {1010., 2010., 1010., 4990., 0.}) {  // the fourth is the first one turned round
        const int wall = concrete(), cutter = beam({at, -500, -110}, {at, 500, -110}, "100*100");
        // For 0 the cut is not made at all, since the left side is already false, so this wall has
        // no opening. The cutter is deleted in any case and only the opening stays.
        EXPECT_EQ(at > 0 && m->CutPartWithPart(wall, cutter, DB_ANTIMATERIAL), at > 0);
        EXPECT_TRUE(m->DeleteObject(cutter));
        // The mesh takes over the openings of its wall by cutByFatherCuts. Its own polygons and
        // spacings are the same in all five walls, so any difference in marks comes from the wall.
        // The fourth opening at 4990 is as far from the end as 1010 is from the start.
        meshes.push_back(changed<db_rebar_s>(barIn(wall, 0, 6000, 7), [](db_rebar_s& mesh) {
            mesh.polygons = {{{{0, 0, 0}, {6000, 0, 0}, {6000, 0, -200}, {0, 0, -200}}}, {{{0, 0, 0}, {6000, 0, 0}}}};
            mesh.spacings = mesh.crossSpacings = {25};
            mesh.cutByFatherCuts = 1;
        }));
        units.push_back(assemblyOf(wall));
        if (at == 2010) openings = store::Db().Referrers(wall, DB_ANTIMATERIAL);
    }
    const auto marks = [&] {
        std::string all;
        for (const int mesh : meshes) all += markOf(mesh) + ' ';
        return all;
    };
    number();
    EXPECT_EQ(marks(), "R/1 R/2 R/1 R/1 R/3 ");

    // All five meshes share one mark, though their openings differ. Afterwards the three with the
    // same opening keep it, and the other two get marks of their own, while the walls keep theirs.
    for (const int mesh : meshes) changed<db_rebar_s>(mesh, [](db_rebar_s& one) { one.number.number = 1; });
    beOlder();
    const std::string before = markOf(units[0]) + markOf(units[1]) + markOf(units[4]);
    number();
    EXPECT_EQ(markOf(meshes[0]) + markOf(meshes[2]) + markOf(meshes[3]), "R/1R/1R/1");
    EXPECT_EQ((std::set{markOf(meshes[0]), markOf(meshes[1]), markOf(meshes[4])}).size(), 3u);
    EXPECT_EQ(markOf(units[0]) + markOf(units[1]) + markOf(units[4]), before);
    EXPECT_FALSE(number());

    ASSERT_EQ(openings.size(), 1u);
    ASSERT_TRUE(m->IsNumbered(meshes[1]));
    // Neither the mesh nor its wall is written here, only the opening goes. The mesh has to notice
    // this through the wall.
    ASSERT_TRUE(m->DeleteObject(openings[0]));
    EXPECT_FALSE(m->IsNumbered(meshes[1])) << "its opening is gone";
}

TEST(Numbering, BarsOfAGroupAreOutOfDateWhenASectionBetweenItsEndsIsMovedOrTurned) {
    const OpenModel m;
    const int ridge = changed<db_rebar_s>(barIn(concrete(), 0, 2000, 1), [](db_rebar_s& group) {
        group.form = 2;
        group.spacingType = 2;
        group.spacings = {5};
        group.polygons.push_back({{{0, 500, -100}, {2500, 500, -100}}});
        group.polygons.push_back({{{0, 1000, -100}, {2000, 1000, -100}}});
    });
    number();
    const auto isOutOfDateAfter = [&](const std::function<void(db_rebar_s&)>& change) {
        // Nothing is committed, so the rollback brings back the group as it was numbered and the
        // checks below don't depend on each other.
        changed(ridge, change);
        const bool is = !m->IsNumbered(ridge);
        store::Db().Journal().Rollback();
        return is;
    };
    EXPECT_TRUE(isOutOfDateAfter([](db_rebar_s& group) {
        for (Vector_c& p : group.polygons[1].points) p.y += 200;
    }));
    EXPECT_TRUE(isOutOfDateAfter([](db_rebar_s& group) { group.polygons[1].points[1] = {1500, 2500, -100}; })) << "turned";
    EXPECT_TRUE(isOutOfDateAfter([](db_rebar_s& group) { group.form = 3; })) << "round instead of a ridge";
    // All sections move together, so the bars keep their shape and the group has to stay up to
    // date. Moving only the middle one, as above, changes the bars.
    EXPECT_FALSE(isOutOfDateAfter([](db_rebar_s& group) {
        for (db_polygon_s& section : group.polygons)
            for (Vector_c& p : section.points) p.y += 200;
    }));
}

TEST(Numbering, OldNumbersAreUsedAgainFromTheLowestOn) {
    const OpenModel m;
    Ids_t parts;
    for (int i = 1; i <= 4; ++i) parts.push_back(beam({0, 0, 0}, {1000. * i, 0, 0}));
    ASSERT_TRUE(number());
    NoteNcFilesOf({parts[2]});
    for (const int id : {parts[0], parts[2]}) {
        db_part_s changed = *store::Db().Get<db_part_s>(id);
        changed.profile = "HEA200";
        ASSERT_TRUE(store::Db().Update(changed));
    }
    for (int i = 5; i <= 6; ++i) parts.push_back(beam({0, 0, 0}, {1000. * i, 0, 0}));
    numbering::Settings_s settings;
    settings.useOldNumbers = 1;
    ASSERT_TRUE(number(settings));
    std::vector<int> numbers;
    for (const int id : parts) numbers.push_back(numberOf(id));
    // The beam of 1000 gives up 1 and takes 5. The beam of 3000 can then have this 1, but its own
    // old 3 stays blocked by the NC file, so the two new beams get 6 and 7.
    EXPECT_EQ(numbers, (std::vector{5, 2, 1, 4, 6, 7})) << "also those that the run itself sets free, but for one that has an NC file";
}

TEST(Numbering, NoMarkStandsForTwoShapes) {
    const OpenModel m;
    std::map<std::string, std::set<int>> lengths;  // by mark
    Ids_t parts;
    // Ten lengths one millimetre apart are spread over two prefixes and two start numbers, so the
    // series P/1 and P/5 run into each other's numbers, as do B/1 and B/5.
    for (int i = 0; i < 30; ++i) parts.push_back(beam({0, 0, 0}, {1000. + i % 10, 0, 0}, "HEA300", i % 3 ? "P" : "B", i % 2 ? 1 : 5));
    for (int round = 0; round < 4; ++round) {
        numbering::Settings_s settings;
        settings.useOldNumbers = round % 2;
        number(settings);
        lengths.clear();
        for (const int id : parts) {
            Position_s position;
            ASSERT_TRUE(m->GetPosition(id, position));
            const auto* part = store::Db().Get<db_part_s>(id);
            // The beams start at 0 and run along x, so the end point alone gives the length.
            lengths[position.text].insert(int(store::Db().Get<db_point_s>(part->end)->p.x));
        }
        for (const auto& [mark, all] : lengths) EXPECT_EQ(all.size(), 1u) << mark << " in round " << round;
        for (size_t i = static_cast<size_t>(round); i < parts.size(); i += 4) {  // exchange series and lengths
            const auto* part = store::Db().Get<db_part_s>(parts[i]);
            db_point_s end = *store::Db().Get<db_point_s>(part->end);
            end.p.x += round % 2 ? 1 : -3;
            store::Db().Update(end);
            db_part_s changed = *part;
            // In even rounds the part and the assembly swap the first letter of their prefixes. In
            // odd rounds the letter is swapped with itself, so only the length changes then.
            std::swap(changed.partNumber.prefix[0], round % 2 ? changed.partNumber.prefix[0] : changed.assemblyNumber.prefix[0]);
            store::Db().Update(changed);
        }
        m->CommitChanges();
    }
}

TEST(Numbering, NumbersThatTheUserGivesHold) {
    const OpenModel m;
    const int a = beam({0, 0, 0}, {1000, 0, 0}), twin = beam({0, 0, 0}, {1000, 0, 0}), other = beam({0, 0, 0}, {2000, 0, 0});
    const numbering::Settings_s settings;
    // The answers of AssignNumber that occur here are 3 when the part has no number yet, 2 when
    // the parts given are not alike, 0 when the number belongs to another shape and 1 when it was
    // done.
    EXPECT_EQ(m->AssignNumber(settings, 0, "P", 1, 50, Ids_t{a}, true, nullptr), 3) << "number first";
    number();
    EXPECT_EQ(m->AssignNumber(settings, 0, "P", 1, 50, Ids_t{a, other}, true, nullptr), 2) << "different parts";
    EXPECT_EQ(m->AssignNumber(settings, 0, "P", 1, numberOf(other), Ids_t{a}, true, nullptr), 0) << "it stands for another shape";
    ASSERT_EQ(m->AssignNumber(settings, 0, "P", 1, 50, Ids_t{a}, true, nullptr), 1);
    // The twin was not named in the call. It follows because the flag before the last argument is
    // set.
    EXPECT_EQ(numberOf(twin), 50);
    EXPECT_FALSE(number());
    const int third = beam({0, 0, 0}, {1000, 0, 0}), next = beam({0, 0, 0}, {3000, 0, 0});
    number();
    EXPECT_EQ(numberOf(third), 50) << "the number stands for the shape";
    EXPECT_EQ(numberOf(next), 51);

    // After clearing, the three parts have to find a common number again. The beam of 3000 was not
    // cleared and has to stay at 51.
    ASSERT_TRUE(m->ClearNumbers(Ids_t{a, twin, third}));
    EXPECT_EQ(numberOf(a), 0);
    EXPECT_FALSE(m->IsNumbered(a));
    number();
    EXPECT_EQ(numberOf(a), numberOf(twin));
    EXPECT_EQ(numberOf(next), 51);

    numComparisonResult_s result;
    numbering::Settings_s compare;
    ASSERT_TRUE(m->CompareObjects(compare, Ids_t{a, other}, result));
    EXPECT_EQ(result.flags, 0x4u);
    ASSERT_TRUE(m->CompareObjects(compare, Ids_t{a, twin}, result));
    EXPECT_EQ(result.flags, 0u);
}

TEST(Numbering, ANumberThatTheUserGivesStandsForOneShape) {
    const numbering::Settings_s settings;
    numbering::Settings_s full;
    full.full = true;
    // Once only for the parts named and once for all of their kind.
    for (const bool all : {false, true}) {
        const OpenModel m;
        const int a = beam({0, 0, 0}, {1000, 0, 0}), gone = beam({0, 0, 0}, {2000, 0, 0});
        number();
        const int first = numberOf(a), free = numberOf(gone);
        ASSERT_TRUE(m->DeleteObject(gone));
        ASSERT_EQ(m->AssignNumber(settings, 0, "P", 1, free, Ids_t{a}, all, nullptr), 1);
        const int again = beam({0, 0, 0}, {2000, 0, 0});
        number();
        // The number was free when the user gave it, but the deleted beam had it before. A new
        // beam of that old shape must not get it back, as it now stands for the beam of 1000.
        EXPECT_NE(numberOf(again), free) << all;
        ASSERT_EQ(m->AssignNumber(settings, 0, "P", 1, first, Ids_t{a}, all, nullptr), 1);
        const int twin = beam({0, 0, 0}, {1000, 0, 0});
        number();
        EXPECT_EQ(numberOf(twin), first) << "its old number is its own";
    }
    const OpenModel m;  // a prefix of its own
    const int a = beam({0, 0, 0}, {1000, 0, 0}), b = beam({0, 0, 0}, {2000, 0, 0});
    number();
    const auto mark = [](int id) { return store::Db().Get<db_part_s>(id)->number; };
    // The same number as that of the other beam, but under the prefix X. The number alone is thus
    // no longer enough to tell what it stands for, and a new beam like the first one must not end
    // up with the mark of the second.
    ASSERT_EQ(m->AssignNumber(settings, 2, "X", 1, numberOf(b), Ids_t{a}, true, nullptr), 1);
    const int like = beam({0, 0, 0}, {1000, 0, 0});
    number();
    EXPECT_NE(markOf(like), markOf(b));
    number(full);
    EXPECT_EQ(mark(a).prefix, "X");
    EXPECT_EQ(mark(a).number, numberOf(b));
    numbering::Settings_s others;
    others.profileName = 0;
    number(others);
    EXPECT_NE(markOf(a), markOf(b));
}

TEST(Numbering, MarksThatUsersGaveHoldUnderOtherSettingsWhileTheyStandForOneShape) {
    const OpenModel m;
    const auto named = [](const std::string& name, double length) {
        return changed<db_part_s>(beam({0, 0, 0}, {length, 0, 0}), [&](db_part_s& part) { part.name = name; });
    };
    numbering::Settings_s settings;
    settings.profileName = 0;
    // While names are not compared, post and rail of 2000 are the same part and can be given one
    // mark. Once names count, X7 still stands for one shape and holds, but X8 stands for two and
    // can't be kept by both.
    const Ids_t alike{named("POST", 1000), named("POST", 1000)}, unlike{named("POST", 2000), named("RAIL", 2000)};
    number(settings);
    ASSERT_EQ(m->AssignNumber(settings, 2, "X", 1, 7, alike, true, nullptr), 1);
    ASSERT_EQ(m->AssignNumber(settings, 2, "X", 1, 8, unlike, true, nullptr), 1);
    settings.profileName = 1;
    number(settings);
    const auto prefixOf = [](int id) { return store::Db().Get<db_part_s>(id)->number.prefix; };
    for (const int id : alike) EXPECT_EQ(prefixOf(id) + std::to_string(numberOf(id)), "X7");
    EXPECT_NE(markOf(unlike[0]), markOf(unlike[1]));
    EXPECT_FALSE(number(settings));
}

TEST(Numbering, FollowsTheChosenOrderAndFamilies) {
    const OpenModel m;
    const int right = beam({9000, 0, 0}, {9000, 1000, 0}), middle = beam({5000, 0, 0}, {5000, 2000, 0});
    const int left = beam({100, 0, 0}, {100, 3000, 0}), small = beam({0, 0, 0}, {0, 1000, 0}, "HEA200");
    numbering::Settings_s byX;
    byX.sortKeys[0] = 1;
    std::vector<Series_s> series;
    unsigned flags = 0;
    number();
    ASSERT_TRUE(m->GetSeries(series));
    ASSERT_EQ(series.size(), 1u);
    series[0].flags = 1;  // members of a family have the same profile
    ASSERT_EQ(m->StoreSeries(series, nullptr, false, flags), 1);
    byX.full = true;
    number(byX);
    m->ClearNumbers(Ids_t{right, middle, left, small});
    byX.full = false;
    // The numberer is called directly, because number() would turn this 0 into 1.
    byX.renumber = 0;
    const auto numberer = m->CreateNumberer();
    ASSERT_TRUE(numberer->Run(byX, {}, m->GetNumberingDatabase()->Lock(), nullptr));
    // The beams start at x = 0, 100, 5000 and 9000 and get 1 to 4 in this order, although they
    // were made in another one.
    EXPECT_EQ(numberOf(small), 1);
    EXPECT_EQ(numberOf(left), 2);
    EXPECT_EQ(numberOf(middle), 3);
    EXPECT_EQ(numberOf(right), 4);
    const auto family = [](int part) {
        const auto* assembly = store::Db().Get<db_assembly_s>(store::Db().Get<db_part_s>(part)->assembly);
        return std::pair(assembly->number.family, assembly->number.familyNumber);
    };
    // Beams of one profile and different lengths share a family and differ in the number within
    // it. The beam with the other profile gets a family of its own.
    EXPECT_EQ(family(left).first, family(right).first);
    EXPECT_NE(family(left).second, family(right).second);
    EXPECT_NE(family(left).first, family(small).first);
}

TEST(Numbering, StopsWithoutATraceWhenCancelled) {
    struct Feedback_c : numbering::NumbererFeedback_i {
        void Message(const std::string&) override {}
        bool IsCancelled() override { return true; }
    } cancel;
    const OpenModel m;
    const int part = beam({0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    const std::string before = modelContent();
    numbering::Settings_s settings;
    const auto numberer = m->CreateNumberer();
    // The feedback says cancelled at the first question. The run has to leave the model exactly as
    // it was, and so has the next one, which gets no lock and ends as LOCKED.
    EXPECT_FALSE(numberer->Run(settings, {}, m->GetNumberingDatabase()->Lock(), &cancel));
    EXPECT_EQ(numberer->State(), numbering::CANCELLED);
    EXPECT_FALSE(numberer->Run(settings, {}, nullptr, nullptr));
    EXPECT_EQ(numberer->State(), numbering::LOCKED);
    EXPECT_EQ(modelContent(), before);
    EXPECT_FALSE(m->IsNumbered(part));
}

TEST(Numbering, EachSettingTellsObjectsApartOnlyWhileItIsOn) {
    // A tolerance counts as on when it is narrow. The pairs below differ by 2 or 4, which is more
    // than 1.01 and less than 20.01.
    const auto tolerance = [](double Settings_s::*which) { return [=](Settings_s& s, bool on) { s.*which = on ? 1.01 : 20.01; }; };
    const auto check = [](int which) { return [=](Settings_s& s, bool on) { s.checks[which] = on; }; };
    const auto reinforced = [](int part, double from) {
        barIn(part, from, from + 2000);
        return part;
    };
    const struct {
        const char* name;
        std::function<void(Settings_s&, bool on)> set;
        Make_t make;
    } cases[] = {
        {"holes", [](Settings_s& s, bool on) { s.holes = on; }, [](bool other) { return other ? drilled(steel()) : steel(); }},
        {"name", [](Settings_s& s, bool on) { s.profileName = on; },
         [](bool other) { return changed<db_part_s>(steel(), [=](db_part_s& part) { part.name = other ? "BEAM" : "GIRDER"; }); }},
        {"beam orientation", [](Settings_s& s, bool on) { s.beamOrientation = on; },
         [](bool other) {
             // Both beams lie at the same place with the same skew cut at 5500. As the second is
             // drawn from the other end, the cut is near its start instead of its end, and only
             // the orientation tells them apart.
             return skewed(other ? beam({6000, 0, 0}, {0, 0, 0}) : steel(), {5500, 0, 0}, {1, 0, 1});
         }},
        {"column orientation", [](Settings_s& s, bool on) { s.columnOrientation = on; },
         [](bool other) {
             return skewed(other ? beam({0, 0, 6000}, {0, 0, 0}) : beam({0, 0, 0}, {0, 0, 6000}), {0, 0, 5500}, {-1, 0, 1});
         }},
        {"reinforcement of a part", check(0), [&](bool other) { return other ? reinforced(concrete(), 500) : concrete(); }},
        {"reinforcement of a cast unit", check(0),
         [&](bool other) { return assemblyOf(other ? reinforced(concrete(), 500) : concrete()); }},
        {"bars at the skew end or at the other", check(0),
         [&](bool other) {
             // The bar lies between 1000 and 3000 in both. The blocks are alike when one is turned
             // round, but the bar is then near the skew end in one of them and away from it in the
             // other.
             return reinforced(other ? skewed(concrete(), {5500, 0, 0}, {-1, 0, -1}) : skewed(concrete(), {500, 0, 0}, {-1, 0, 1}), 1000);
         }},
        {"embedded assembly", check(1),
         [](bool other) { return other ? with(concrete(), assemblyOf(stub(1000))) : assemblyOf(concrete()); }},
        {"embedded part", check(1), [](bool other) { return with(concrete(), stub(other ? 1000 : 1500)); }},
        {"surface treatment", check(2), [](bool other) { return other ? treated(concrete(), "paint") : concrete(); }},
        {"material of a treatment", check(2), [](bool other) { return treated(concrete(), other ? "paint" : "tar"); }},
        {"welds", [](Settings_s& s, bool on) { s.check4 = on; },
         [](bool other) {
             const int main = steel();
             weld(main, stub(1000), other ? 5 : 8);
             return assemblyOf(main);
         }},
        {"steel", tolerance(&Settings_s::tolerance), [](bool other) { return block("S235JR", other ? 6000 : 6004); }},
        {"places of steel", tolerance(&Settings_s::tolerance), [](bool other) { return with(steel(), stub(other ? 1005 : 1007)); }},
        {"concrete", tolerance(&Settings_s::tolerance1), [](bool other) { return concrete(other ? 6000 : 6004); }},
        {"bars", tolerance(&Settings_s::tolerance2), [](bool other) { return barIn(concrete(), 0, other ? 2000 : 2004); }},
        {"places of bars", tolerance(&Settings_s::tolerance2), [&](bool other) { return reinforced(concrete(), other ? 500 : 502); }},
        {"timber", tolerance(&Settings_s::tolerance3), [](bool other) { return block("C24", other ? 6000 : 6004); }},
        {"places of embedded objects", tolerance(&Settings_s::tolerance3),
         [](bool other) { return with(concrete(), assemblyOf(stub(other ? 1005 : 1007))); }},
        {"user attribute", [](Settings_s& s, bool on) { s.freeAttributes.assign(on, {"FIRE"}); },
         [](bool other) {
             const int part = steel();
             store::Db().SetAttribute(part, "FIRE", other ? "R30" : "R90");
             return part;
         }},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        const OpenModel m;
        const int a = one.make(false), twin = one.make(false), b = one.make(true);
        Settings_s settings;
        // Off, on and off again in the same model. The marks have to part and to join again just
        // because of the setting, and the first object keeps its mark all the time.
        for (const bool on : {false, true, false}) {  // nothing changes but the setting
            one.set(settings, on);
            const std::string before = m->IsNumbered(a) ? markOf(a) : "";
            number(settings);
            EXPECT_EQ(markOf(a) != markOf(b), on);
            EXPECT_EQ(markOf(a), markOf(twin));
            EXPECT_TRUE(before.empty() || markOf(a) == before) << "marks on drawings and steel stay where they can";
            EXPECT_FALSE(number(settings));
        }
    }
}

// A grid of cells would part what lies on either side of a line.
TEST(Numbering, WhatDiffersByLessThanTheToleranceHasOneMark) {
    // Lengths lie close to 1009.5, so -0.01 and 0.01 give 1009.49 and 1009.51. Rounded to whole
    // millimetres these would be 1009 and 1010, although they differ by only 0.02.
    const auto near = [](double length) { return 1009.5 + length; };
    const std::pair<const char*, std::function<int(double more)>> cases[] = {
        {"beam",
         [&](double more) {
             return beam({0, 0, 0}, {near(more), 0, 0});
         }},
        {"drilled beam, drawn from either end",
         [&](double more) {
             const int part = more > 0 ? beam({near(more), 0, 0}, {0, 0, 0}) : beam({0, 0, 0}, {near(more), 0, 0});
             db_bolt_s bolts;
             bolts.size = 20;
             bolts.standard = "7990";
             bolts.distX = "33.3 71.7";
             EXPECT_GT(Model_i::Get()->CreateBolts(bolts, {part}, {near(more) - 200.17, 80, 0}, {near(more) - 100.17, 80, 0}), 0);
             return part;
         }},
        {"concrete with a bar",
         [&](double more) {
             const int part = concrete(near(more));
             barIn(part, 50, near(more) - 50);
             return part;
         }},
        {"bar", [&](double more) { return barIn(concrete(), 0, near(more)); }},
        {"place in an assembly",
         [&](double more) {
             return assemblyOf(
                 skewed(store::Db().Get<db_assembly_s>(with(steel(), stub(near(more))))->mainObject, {5500, 0, 0}, {1, 0, 1}));
         }},
    };
    for (const auto& [name, make] : cases)
        for (const double first : {-0.01, 0.01}) {  // whichever comes first
            SCOPED_TRACE(name);
            const OpenModel m;
            const int a = make(first);
            number();
            const std::string mark = markOf(a);
            // The twin is 0.02 away and the two others are 1.2 away on either side. Depending on
            // the round, the longer or the shorter of the pair comes first, and the result must
            // not depend on that.
            const int b = make(-first), far = make(first + 1.2), farther = make(first - 1.2);
            number();
            EXPECT_EQ(markOf(a), mark);
            EXPECT_EQ(markOf(b), mark);
            EXPECT_NE(markOf(far), mark);
            EXPECT_NE(markOf(farther), mark);
            Settings_s all;
            all.full = true;
            EXPECT_FALSE(number(all)) << "nothing changes by itself";
            // The part that the mark was first given to goes away. The one that only came close to
            // it has to keep the mark, even in a full run.
            store::Db().Erase(a);
            Model_i::Get()->CommitChanges();
            number(all);
            EXPECT_EQ(markOf(b), mark);
        }
}

TEST(Numbering, NoTwoPartsOfAMarkDifferByMoreThanTheTolerance) {
    const OpenModel m;
    std::vector<int> parts;
    // Numbered one by one, so each beam meets the marks given so far. 1001.4 is only 0.6 from
    // 1000.8 but 1.2 from 1000.2, which has the same mark, so it can't join them. 999.7 is close
    // to 1000.2 but 1.1 from 1000.8 and can't join, either.
    for (const double length : {1000.2, 1000.8, 1001.4, 999.7, 1002.1, 1000.5}) {
        parts.push_back(beam({0, 0, 0}, {length, 0, 0}));
        number();
    }
    const auto lengthOf = [](int id) {
        const auto* part = store::Db().Get<db_part_s>(id);
        return geometry::Distance(store::Db().Get<db_point_s>(part->start)->p, store::Db().Get<db_point_s>(part->end)->p);
    };
    // Every pair is compared, not just neighbours, as a chain of small steps could otherwise add
    // up to more than the tolerance.
    for (const int a : parts)
        for (const int b : parts) EXPECT_TRUE(markOf(a) != markOf(b) || std::abs(lengthOf(a) - lengthOf(b)) < 1);
    EXPECT_EQ(markOf(parts[0]), markOf(parts[1]));
    EXPECT_EQ(markOf(parts[0]), markOf(parts[5]));
}

TEST(Numbering, WhatIsBuiltDifferentlyDiffersUnderAnySettings) {
    const std::pair<const char*, Make_t> cases[] = {
        {"place of a sub-assembly", [](bool other) { return with(steel(), assemblyOf(stub(other ? 1000 : 1500))); }},
        {"content of a sub-assembly", [](bool other) { return with(steel(), with(stub(1000), stub(other ? 1200 : 1300))); }},
        {"a long brace, slightly turned",
         [](bool other) {
             // The ends differ by 8 over a length of 6000, which is a very small angle. It has to
             // be noticed by how far the end is off.
             return with(steel(), beam({0, 0, 0}, {other ? 4. : -4., 6000, 0}, "40*20"));
         }},
        {"shop bolts on a single part", [](bool other) { return assemblyOf(drilled(steel(), other)); }},
        {"cover of a bar", [](bool other) { return barIn(concrete(), 0, 2000, 0, other ? 25 : 50); }},
        {"length of a mesh",
         [](bool other) {
             return changed<db_rebar_s>(barIn(concrete(), 0, 2000, 6), [=](db_rebar_s& mesh) {
                 mesh.polygons.push_back(mesh.polygons[0]);
                 mesh.spacings = mesh.crossSpacings = {150};
                 mesh.length = other ? 5000 : 4000;
                 mesh.width = 2000;
             });
         }},
        {"cover of a tapered group",
         [](bool other) {
             return changed<db_rebar_s>(barIn(concrete(), 0, 2000, 1), [=](db_rebar_s& group) {
                 group.form = 1;
                 group.spacingType = 2;
                 group.spacings = {5};
                 group.polygons.push_back({{{0, 1000, -100}, {1000, 1000, -100}}});
                 group.fromPlaneOffset = other ? 300 : 30;
             });
         }},
        {"length of a strand",
         [](bool other) {
             return changed<db_rebar_s>(barIn(concrete(), 0, 200, 3), [=](db_rebar_s& strand) {
                 strand.polygons.push_back({{{0, 0, 0}, {0, other ? 5000. : 4000., 0}}});
             });
         }},
    };
    for (const auto& [name, make] : cases) {
        const OpenModel m;
        const int a = make(false), twin = make(false), b = make(true);
        Settings_s lenient;
        // Everything that can be ignored is ignored. What still gets another mark does so by the
        // way it is built and not by a setting.
        lenient.holes = lenient.checks[0] = lenient.checks[1] = lenient.checks[2] = 0;
        number(lenient);
        EXPECT_EQ(markOf(a), markOf(twin)) << name;
        EXPECT_NE(markOf(a), markOf(b)) << name;
    }
}

TEST(Numbering, PlatesUnderCountersunkHeadsHaveAMarkOfTheirOwn) {
    OpenModel model;
    const auto plate = [&](double z, const char* profile = "PL15") {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.partNumber = {"P", 1};
        part.place.depth = 1;
        return model->CreatePlate(part, {{0, 0, z}, {300, 0, z}, {300, 100, z}, {0, 100, z}});
    };
    const auto screwed = [&](const Ids_t& parts, const char* standard, double z) {
        db_bolt_s bolts;
        bolts.standard = standard;
        bolts.size = 12;
        bolts.hole = 13;
        bolts.structure = 0x16;
        bolts.shape = 1;
        bolts.distX = "200";
        EXPECT_TRUE(model->CreateBolts(bolts, parts, {50, 50, z}, {250, 50, z}));
        return bolts.id;
    };
    // The first three make one stack: 15 thick from 0, 20 thick from 15 and again 15 thick from
    // 35. The other two plates stand alone, one for each kind of bolt later on.
    const int lower = plate(0), web = plate(15, "PL20"), upper = plate(35), other = plate(1000), sunk = plate(2000);
    screwed({lower, web, upper}, "7990", 0);
    screwed({other}, "7990", 1000);
    const int screws = screwed({sunk}, "7990", 2000);
    number();
    EXPECT_EQ(numberOf(lower), numberOf(upper));
    EXPECT_EQ(numberOf(lower), numberOf(sunk));
    const int own = beam({0, 3000, 0}, {3000, 3000, 0});
    number();
    ASSERT_EQ(model->AssignNumber({}, 2, "X", 1, 7, Ids_t{own}, true, nullptr), 1);

    // Turns two of the three bolt groups into countersunk ones, the one through the stack and the
    // one through the last plate. The bolts of the plate at 1000 stay as they are and serve for
    // comparison.
    for (const int id : store::Db().Ids(DB_SCREW))
        if (const auto* bolts = store::Db().Get<db_bolt_s>(id); bolts->parts.size() == 3 || id == screws)
            changed<db_bolt_s>(id, [](db_bolt_s& record) { record.standard = "10642-8.8"; });
    number();
    EXPECT_EQ(numberOf(lower), numberOf(other)) << "under the nuts nothing has changed";
    // Both plates of the stack have the same holes, but only the upper one lies under the heads.
    EXPECT_NE(numberOf(lower), numberOf(upper));
    EXPECT_EQ(numberOf(upper), numberOf(sunk)) << "equal ones still share a mark, wherever the plane of their bolts lies";
    EXPECT_EQ(markOf(own), "X/7") << "the first countersunk bolt changes no other mark";
    EXPECT_FALSE(number()) << "a second run changes nothing";

    // With the two upper plates gone, the lowest is the only one left under the heads. No bolt
    // record is edited here, yet its mark has to follow.
    ASSERT_TRUE(model->MoveObjects({upper, web}, {0, 0, 5000}));
    number();
    EXPECT_EQ(numberOf(lower), numberOf(sunk)) << "the heads lie on it now";
}

TEST(Numbering, AssembliesFollowTheirWeldsAndSubAssemblies) {
    const OpenModel m;
    Ids_t units, welds, stubs;
    // Each unit is concrete with a sub-assembly inside, which is itself two plates joined by a
    // weld. Changes at the innermost level have to reach the mark of the whole unit.
    for (int i = 0; i < 3; ++i) {
        const int plate = stub(1000);
        stubs.push_back(stub(1200));
        welds.push_back(weld(plate, stubs.back(), 5));
        units.push_back(with(concrete(), assemblyOf(plate)));
    }
    const auto thicken = [&] { changed<db_weld_s>(welds[1], [](db_weld_s& one) { ++one.seams[0].size; }); };
    Settings_s settings;
    number(settings);
    thicken();
    EXPECT_TRUE(m->IsNumbered(units[1])) << "welds are not compared";

    settings.check4 = settings.objectsGiven = true;
    settings.renumber = 1;
    // Only the first unit is chosen, but the welds count from now on for all. The second unit,
    // whose weld is 6 instead of 5, has to leave the common mark, and the third has to stay in it.
    ASSERT_TRUE(
        m->CreateNumberer()->Run(settings, m->ChooseForNumbering(Ids_t{units[0]}, false), m->GetNumberingDatabase()->Lock(), nullptr));
    EXPECT_NE(markOf(units[1]), markOf(units[0])) << "other settings hold also for what was not chosen";
    EXPECT_EQ(markOf(units[2]), markOf(units[0]));
    thicken();
    EXPECT_FALSE(m->IsNumbered(units[1]));

    changed<db_part_s>(stubs[2], [](db_part_s& part) { part.material = "S355JR"; });
    EXPECT_FALSE(m->IsNumbered(units[2]));
    settings.objectsGiven = false;
    number(settings);
    EXPECT_NE(markOf(units[2]), markOf(units[0]));
}

TEST(Numbering, EmbedsWithOtherStudsGetOtherMarks) {
    const OpenModel m;
    Ids_t embeds;
    // The second differs in the distance of the studs, the third in their length, and the fourth
    // is like the first. Each plate lies 1000 further on, so that they don't touch.
    for (const auto& [spacing, length] : {std::pair(200.0, 75.0), {100.0, 75.0}, {200.0, 150.0}, {200.0, 75.0}}) {
        const double y = 1000.0 * static_cast<double>(embeds.size());
        const int plate = beam({0, y, 0}, {300, y, 0}, "PL20*300");
        db_bolt_s studs;
        studs.standard = "13918-SD1";
        studs.size = 19;
        studs.length = length;
        studs.assemblyType = 1;
        studs.positions = {{0, 0, 0}, {spacing, 0, 0}};
        ASSERT_TRUE(m->CreateBolts(studs, {plate}, {50, y, 10}, {250, y, 10}));
        embeds.push_back(assemblyOf(plate));
    }
    number();
    EXPECT_NE(markOf(embeds[0]), markOf(embeds[1])) << "other places";
    EXPECT_NE(markOf(embeds[0]), markOf(embeds[2])) << "another length";
    EXPECT_EQ(markOf(embeds[0]), markOf(embeds[3]));
    const auto marks = [&] { return markOf(embeds[0]) + ' ' + markOf(embeds[1]) + ' ' + markOf(embeds[2]) + ' ' + markOf(embeds[3]); };
    const std::string given = marks();
    ASSERT_NE(stateOf(embeds[0], Basis_s::Stored(), STATE_WITHOUT_EXTENTS), stateOf(embeds[0])) << "models of before don't know studs";
    beOlder();
    // beOlder() has stored the states in the way that leaves studs out, and against these the
    // embed has to count as numbered. The marks must stay, although they are computed with the
    // studs now.
    EXPECT_TRUE(m->IsNumbered(embeds[0]));
    number();
    EXPECT_EQ(marks(), given);
    changed<db_bolt_s>(store::Db().Referrers(store::Db().Get<db_assembly_s>(embeds[3])->mainObject, DB_SCREW).front(),
                       [](db_bolt_s& studs) { studs.positions[1].x = 150; });
    EXPECT_FALSE(m->IsNumbered(embeds[3]));
}

TEST(Numbering, NewAndModifiedPartsGetTheirNumbersAsChosen) {
    const struct {
        int compareNew, compareModified, keepModified;
        // The first two beams have 1, the third 2 and the fourth 3 before the changes. In the
        // first case the third becomes like the twins and takes 1, and the fourth keeps 3. In the
        // second the new beam is not compared and gets 4. In the third the modified ones get 4 and
        // 5. In the last they keep 2 and 3. In both of these the new beam joins the third, not the
        // twins.
        std::vector<int> numbers;  // of the two twins, the one made like them, the one made unlike all, the new twin
    } cases[] = {{1, 1, 1, {1, 1, 1, 3, 1}}, {0, 1, 1, {1, 1, 1, 3, 4}}, {1, 0, 0, {1, 1, 4, 5, 4}}, {1, 0, 1, {1, 1, 2, 3, 2}}};
    for (const auto& one : cases) {
        const OpenModel m;
        Ids_t parts{steel(), steel(), beam({0, 0, 0}, {6000, 0, 0}, "HEA200"), beam({0, 0, 0}, {6000, 0, 0}, "HEA240")};
        number();
        changed<db_part_s>(parts[2], [](db_part_s& part) { part.profile = "HEA300"; });
        changed<db_part_s>(parts[3], [](db_part_s& part) { part.profile = "HEA400"; });
        parts.push_back(steel());
        Settings_s settings;
        settings.compareNew = one.compareNew;
        settings.compareModified = one.compareModified;
        settings.keepModified = one.keepModified;
        settings.full = true;  // which makes no part a modified one
        number(settings);
        // Replaces the ids by the numbers in place, so parts can't be used to reach the objects
        // any more.
        std::ranges::transform(parts, parts.begin(), numberOf);
        EXPECT_EQ(parts, one.numbers);
    }
}

TEST(Numbering, AMarkStaysWithThoseThatAllChangeAlike) {
    const struct {
        std::vector<const char*> profiles;  // of three equal beams afterwards
        // If all three change to the same profile, they take the 1 along. If one stays as it was,
        // the 1 stays with it and the other two share 3. If they change in different ways, nobody
        // keeps the 1, as it could stand for only one of the two shapes.
        std::vector<int> numbers;
    } cases[] = {{{"HEA200", "HEA200", "HEA200"}, {1, 1, 1}},
                 {{"HEA300", "HEA200", "HEA200"}, {1, 3, 3}},
                 {{"HEA200", "HEA200", "HEA240"}, {3, 3, 4}}};
    for (const auto& [profiles, numbers] : cases) {
        const OpenModel m;
        const Ids_t beams{steel(), steel(), steel()}, single{beam({0, 0, 0}, {2000, 0, 0})};
        number();
        for (size_t i = 0; i < 3; ++i) changed<db_part_s>(beams[i], [&](db_part_s& part) { part.profile = profiles[i]; });
        changed<db_part_s>(single[0], [&](db_part_s& part) { part.profile = "HEA200"; });
        Settings_s settings;
        settings.keepModified = 1;
        number(settings);
        std::vector<int> parts, assemblies;
        for (const int id : beams) {
            parts.push_back(numberOf(id));
            assemblies.push_back(assemblyNumberOf(id));
        }
        EXPECT_EQ(parts, numbers) << profiles[0];
        EXPECT_EQ(assemblies, numbers) << profiles[0];
        EXPECT_EQ(numberOf(single[0]), 2);
    }
}

TEST(Numbering, AMarkOfADeletedAssemblyGoesOnlyToItsLike) {
    for (const bool isAnotherByThen : {false, true}) {
        const OpenModel m;
        // The part number 1 belongs to both beams, while the assemblies differ by the stub and get
        // 1 and 2.
        const int braced = with(steel(), stub(0)), single = steel();
        number();
        ASSERT_EQ(assemblyNumberOf(single), 2);
        ASSERT_TRUE(m->DeleteObject(single));
        Settings_s settings;
        settings.keepModified = 1;
        const int main = m->GetMainPart(braced);
        if (isAnotherByThen) changed<db_part_s>(main, [](db_part_s& part) { part.profile = "HEA200"; });
        number(settings);
        ASSERT_EQ(numberOf(main), 1) << "the mark has gone over to the other profile";
        const int later = beam({0, 0, 0}, {6000, 0, 0}, isAnotherByThen ? "HEA200" : "HEA300");
        number(settings);
        EXPECT_EQ(numberOf(later), 1);
        // The assembly mark 2 stood for a single HEA300. A new one of this kind may have it again.
        // If the new beam is an HEA200, it shares the part mark, which has moved to that profile,
        // but its assembly must get 3.
        EXPECT_EQ(assemblyNumberOf(later), isAnotherByThen ? 3 : 2);
    }
}

TEST(Numbering, FamiliesAreToldApartByWhatIsTickedOnly) {
    const std::pair<unsigned, std::function<void(int part)>> cases[] = {
        {2, [](int part) { with(part, concrete(500)); }},
        {256, [](int part) { treated(part, "", 3); }},
        {512, [](int part) { treated(part, "", 2); }},
        {1024, [](int part) { barIn(part, 0, 2000); }},
        {2048, [](int part) { barIn(part, 0, 2000, 7); }},
        {4096, [](int part) { barIn(part, 0, 2000, 3); }},
        {8192, [](int part) { with(part, assemblyOf(stub(1000))); }},
    };
    const OpenModel m;
    const int plain = concrete();
    Ids_t others;
    // One unit for each bit, with just the one thing added that this bit is about. All stay in the
    // same model while the flags change.
    for (const auto& [bit, add] : cases) {
        others.push_back(concrete());
        add(others.back());
    }
    const auto family = [](int part) { return store::Db().Get<db_assembly_s>(assemblyOf(part))->number.family; };
    for (const auto& [ticked, unused] : cases) {
        unsigned flags = 0;
        ASSERT_EQ(m->StoreSeries({{"A/1", 1 | ticked}}, nullptr, false, flags), 1);
        number();
        // For each setting of the series, only the unit whose addition is ticked may leave the
        // family of the plain one.
        for (size_t i = 0; i < others.size(); ++i)
            EXPECT_EQ(family(others[i]) != family(plain), cases[i].first == ticked) << cases[i].first << " under " << ticked;
    }
}

TEST(Numbering, PartsOfTheFirmKeepTheMarksOfTheirModel) {
    OptionTable_c options;
    model::options::SetInstance(&options);
    options.values["QZ_PART_NUMBER_SEPARATOR"] = "/";
    const Vector_c a{0, 0, 0}, b{6000, 0, 0}, c{5000, 0, 0};
    const OpenModel firm("firm");
    // In the model of the firm these two get S/1 and S/2. Only the second one has an equal in the
    // other model.
    beam(a, b, "HEA200", "S", 1);
    beam(a, b, "HEA300", "S", 1);
    number();
    ASSERT_TRUE(saveModel());
    closeModel();

    const OpenModel hall("hall");
    const int other = beam(a, c, "HEA300", "S", 2), known = beam(a, b, "HEA300", "P", 1), unknown = beam(a, c, "HEA200", "P", 1);
    const auto marks = [&] { return markOf(other) + " " + markOf(known) + " " + markOf(unknown); };
    number();
    EXPECT_EQ(marks(), "S/2 P/1 P/2");
    numbering::Settings_s settings;
    settings.useStandardParts = true;
    number(settings);
    EXPECT_EQ(marks(), "S/2 P/1 P/2") << "no model was named";
    options.values["QZ_STD_PART_MODEL"] = firm.folder;
    number(settings);
    // The equal beam takes S/2 from the firm. The part that had S/2 here is shorter and must move
    // on to S/3, although its own series gave it that mark.
    EXPECT_EQ(marks(), "S/3 S/2 P/2") << "the mark of a standard part stands for nothing else";
    EXPECT_FALSE(number(settings));
    number();
    // Without the standard parts the beam goes back to its own series. It gets P/3 there, and S/3
    // stays with the other.
    EXPECT_EQ(marks(), "S/3 P/3 P/2");

    options.values["QZ_STD_PART_MODEL"] = "missing";
    const auto numberer = Model_i::Get()->CreateNumberer();
    EXPECT_FALSE(numberer->Run(settings, {}, Model_i::Get()->GetNumberingDatabase()->Lock(), nullptr));
    EXPECT_EQ(numberer->State(), numbering::READ_ERROR);
    // The options are a local variable, so the pointer to them must not outlive the test.
    model::options::SetInstance(nullptr);
}

TEST(Numbering, ReinforcedPartsOfTheFirmKeepTheMarksOfAModelOfBefore) {
    OptionTable_c options;
    model::options::SetInstance(&options);
    const Vector_c a{30, -120, -350}, b{5970, -120, -350}, c{5000, -120, -350};
    const OpenModel firm("firm");
    const int standard = changed<db_part_s>(reinforcedBy({{a, b}}), [](db_part_s& part) { part.partNumber.prefix = "S"; });
    number();
    for (const int id : store::Db().Ids(DB_NUMBERING_SERIES))
        if (store::Db().Get<db_numbering_s>(id)->prefix == "S")
            changed<db_numbering_s>(id, [&](db_numbering_s& series) {
                // Stores the mark under the older form of the key, as a model of before would have
                // it. The run in the other model has to find the part under this form, too.
                series.numbers = {{textOfHash(Comparer_c(Settings_s()).PartKey(standard, true)), 1}};
            });
    firm->CommitChanges();
    ASSERT_TRUE(saveModel());
    closeModel();

    const OpenModel hall("hall");
    const int same = reinforcedBy({{a, b}}), other = reinforcedBy({{a, c}});
    options.values["QZ_STD_PART_MODEL"] = firm.folder;
    numbering::Settings_s settings;
    settings.useStandardParts = true;
    // A full run must come to the same result as one that looks at changes only.
    for (const bool isFull : {false, true}) {
        settings.full = isFull;
        number(settings);
        EXPECT_EQ(store::Db().Get<db_part_s>(same)->number.prefix, "S");
        EXPECT_EQ(store::Db().Get<db_part_s>(other)->number.prefix, "P");
    }
    model::options::SetInstance(nullptr);
}

TEST(Numbering, TheApplicationHearsWhenAnOutdatedPositionIsRead) {
    // Static, because it stays registered after the test has ended.
    static struct Application_s : ModelCB_i {
        bool isTold = false;
        int SetNumberingNotUpToDate() override { return isTold = true; }
    } application;
    const OpenModel m;
    ModelCB_i::RegisterModelCB(&application);
    const int part = steel();
    const auto warns = [&](const char* name) {
        application.isTold = false;
        Value_t value;
        EXPECT_TRUE(m->GetReportValue(part, name, value));
        return application.isTold;
    };
    EXPECT_TRUE(warns("PART_POS"));
    number();
    EXPECT_FALSE(warns("PART_POS"));
    changed<db_part_s>(part, [](db_part_s& one) { one.profile = "HEA200"; });
    EXPECT_TRUE(warns("PART_POS"));
    // The part is still out of date here, but the profile doesn't depend on numbers, so reading it
    // must not warn.
    EXPECT_FALSE(warns("PROFILE"));
}

TEST(Numbering, PartsWhoseProfileHasChangedAreModified) {
    const OpenModel m;
    auto& profiles = *::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    ASSERT_TRUE(profiles.CopyProfileItem("HEA300", "OWN300"));
    const Ids_t own = {beam({0, 0, 0}, {6000, 0, 0}, "OWN300"), beam({0, 900, 0}, {6000, 900, 0}, "OWN300")};
    // One beam is cut by another with the profile in question. The cutter is deleted, so
    // afterwards only the cut in the beam still uses this profile.
    const int other = steel(), coped = beam({0, 2700, 0}, {6000, 2700, 0}), cutter = beam({3000, 2000, 0}, {3000, 3000, 0}, "OWN300");
    ASSERT_TRUE(m->CutPartWithPart(coped, cutter, DB_ANTIMATERIAL) && m->DeleteObject(cutter));
    ASSERT_TRUE(number());
    const int before = numberOf(own[0]), ofOther = numberOf(other), ofCoped = numberOf(coped);

    // The name stays and the section behind it changes, so no part record is touched. The solids
    // computed with the old section have to be dropped by hand.
    ASSERT_TRUE(profiles.DeleteProfile("OWN300") && profiles.CopyProfileItem("HEA400", "OWN300"));
    m->DropSolids();
    const int later = beam({0, 1800, 0}, {6000, 1800, 0}, "OWN300");
    ASSERT_TRUE(number());
    EXPECT_NE(numberOf(later), before) << "which the workshop has made";
    for (const int id : own) EXPECT_EQ(numberOf(id), numberOf(later));
    EXPECT_EQ(numberOf(other), ofOther);
    EXPECT_NE(numberOf(coped), ofCoped) << "its cut is larger now";

    store::Journal_c& journal = store::Db().Journal();
    changed<db_part_s>(later, [](db_part_s& one) { one.name = "COLUMN"; });
    m->CommitChanges();
    ASSERT_EQ(journal.Step(0), 0);
    {
        // The entry is removed without the journal noticing, because a logged change would be a
        // new step in itself and spoil the check of what can be redone.
        const store::UnloggedScope_c apart(journal);
        store::Db().SetMeta("numbered_sections", std::nullopt);  // as in a model of an older version
    }
    EXPECT_FALSE(number());
    EXPECT_TRUE(journal.CanStep(1)) << "a run that changes nothing leaves what can be redone";
}

// Leaves one entry in the series and gives its number to all parts, whatever they look like.
// beOlder() comes last, as it also rewrites this key and commits.
static void beLikeBefore(const Ids_t& parts) {  // when all had one mark
    for (const int id : parts) changed<db_part_s>(id, [](db_part_s& part) { part.number.number = 1; });
    for (const int id : store::Db().Ids(DB_NUMBERING_SERIES))
        if (store::Db().Get<db_numbering_s>(id)->prefix == "P")
            changed<db_numbering_s>(id, [](db_numbering_s& series) { series.numbers = {{"of both", 1}}; });
    beOlder();
}

TEST(Numbering, BeamsHaveMarksByTheirCamber) {
    const auto girder = [](double camber) {
        db_part_s part;
        part.profile = "IPE600";
        part.material = "S235JR";
        part.partNumber = {"P", 1};
        part.assemblyNumber = {"A", 1};
        part.cambering = camber;
        return Model_i::Get()->CreateBeam(part, {0, 0, 0}, {16000, 0, 0});
    };
    // The straight girder keeps the old mark 1 wherever it stands in the list, and the cambered
    // ones get new marks in their order. Where all have the same camber, nothing has to be parted
    // and 1 stays.
    for (const auto& [cambers, marks] : std::vector<std::pair<std::vector<double>, std::vector<int>>>{
             {{60, 0, 60, 30}, {2, 1, 2, 3}}, {{0, 60, 60, 30}, {1, 2, 2, 3}}, {{60, 60}, {1, 1}}}) {
        const OpenModel m;
        Ids_t girders;
        for (const double camber : cambers) girders.push_back(girder(camber));
        number();
        beLikeBefore(girders);
        number();
        std::vector<int> given;
        for (const int id : girders) given.push_back(numberOf(id));
        EXPECT_EQ(given, marks) << "marks of before stay with what has none";
        EXPECT_FALSE(number());
    }
}

TEST(Numbering, SheetsHaveMarksByTheirThickness) {
    OptionTable_c options;
    // With one decimal in the names, 1.25 and 1.3 may read alike, so the names can't be relied on
    // to tell the sheets apart.
    options.values["QZ_MAX_DECIMALS_IN_PROFILE_NAME"] = options.values["QZ_MAX_DECIMALS_IN_IMPERIAL_PROFILE_NAME"] = "1";
    numbering::Settings_s usual;
    // The thicknesses differ by 0.05, far less than this tolerance, and must be kept apart all the
    // same.
    usual.tolerance = 1;
    const auto sheet = [](const char* profile) { return beam({0, 0, 0}, {6000, 0, 0}, profile); };
    {
        const OpenModel m;
        ::catalogs::options::SetInstance(&options);
        const Ids_t parts{sheet("PL1.3*200"), sheet("PL1.25*200"), sheet("PL1.25*200"), sheet("PL1.254*200.04")};
        const auto numbers = [&] { return std::vector{numberOf(parts[0]), numberOf(parts[1]), numberOf(parts[2]), numberOf(parts[3])}; };
        number(usual);
        EXPECT_EQ(numbers(), (std::vector{1, 2, 2, 2}));
        beLikeBefore(parts);
        number(usual);
        EXPECT_EQ(numbers(), (std::vector{1, 2, 2, 2}));
        EXPECT_FALSE(number(usual));
    }
    {
        const OpenModel m;
        ::catalogs::options::SetInstance(&options);
        const int first = sheet("PL1.25*200");
        number(usual);
        beLikeBefore({first});
        const int other = sheet("PL1.3*200"), same = sheet("PL1.25*200");
        number(usual);
        // The old mark belongs to the sheet of 1.25. The thicker one comes later and must not get
        // it, even though sheets like both once shared it.
        EXPECT_EQ((std::vector{numberOf(first), numberOf(other), numberOf(same)}), (std::vector{1, 2, 1})) << "marks of before stay";
    }
    ::catalogs::options::SetInstance(nullptr);
}

TEST(Numbering, MarksWithoutASeparatorReadDifferentlyToo) {
    OptionTable_c options;
    model::options::SetInstance(&options);
    const OpenModel m;
    Ids_t parts;
    for (int i = 0; i < 12; ++i) parts.push_back(beam({0, 0, 0}, {1000. + i, 0, 0}, "HEA300", "P"));
    number();
    for (int i = 0; i < 3; ++i) parts.push_back(beam({0, 0, 0}, {2000. + i, 0, 0}, "HEA300", "P1"));
    number();
    // Without a separator, P1 with the number 1 reads like P with the number 11. The first series
    // has used P1 to P12, so the three new beams get the numbers 3 to 5, which read P13 to P15.
    EXPECT_EQ(markOf(parts.back()), "P15") << "P11 and P12 are taken";
    parts.push_back(beam({0, 0, 0}, {3000, 0, 0}, "HEA300", "P"));
    number();
    // For the same reason 13 to 15 are taken for P, although no part of that series has them.
    EXPECT_EQ(markOf(parts.back()), "P16");

    ASSERT_EQ(markOf(parts[11]), "P12");
    ASSERT_TRUE(Model_i::Get()->DeleteObject(parts[11]));
    const int other = beam({0, 0, 0}, {4000, 0, 0}, "HEA300", "P1");
    numbering::Settings_s settings;
    settings.useOldNumbers = 1;
    number(settings);
    EXPECT_EQ(markOf(other), "P12") << "nobody has it";
    // As long as the beam that was deleted, which had P12. This text now belongs to a part of the
    // other series, so the beam can't have it back.
    const int again = beam({0, 0, 0}, {1011, 0, 0}, "HEA300", "P");
    number();
    EXPECT_EQ(markOf(again), "P17") << "its former mark is taken";
    model::options::SetInstance(nullptr);
}

TEST(Numbering, LockedPartsKeepTheirMarks) {
    const OpenModel m;
    const int first = beam({0, 0, 0}, {6000, 0, 0}), locked = beam({0, 0, 0}, {5000, 0, 0}), second = beam({0, 0, 0}, {4000, 0, 0});
    number();
    ASSERT_EQ(std::tuple(numberOf(locked), assemblyNumberOf(locked)), std::tuple(2, 2));
    ASSERT_TRUE(m->LockObject(locked) && m->DeleteObject(first));
    const int third = beam({0, 0, 0}, {7000, 0, 0}), like = beam({0, 0, 0}, {5000, 0, 0});

    // Empties the list of refused objects, so that the check below sees only those of this run.
    productmodel::TakeRefused();
    numbering::Settings_s anew;
    const auto numberer = m->CreateNumberer();
    ASSERT_TRUE(numberer->Run(anew, {}, m->GetNumberingDatabase()->Lock(), nullptr));
    m->CommitChanges();
    // The run starts from the beginning: the beam that had 3 moves up to 1, which the deleted one
    // has left. The locked one keeps 2, and since its mark stands for its shape, the equal beam
    // made later gets 2 as well.
    for (const auto& [part, expected] : {std::pair(second, 1), {locked, 2}, {third, 3}, {like, 2}}) {
        EXPECT_EQ(numberOf(part), expected) << part;
        EXPECT_EQ(assemblyNumberOf(part), expected) << part;
    }
    EXPECT_EQ(productmodel::TakeRefused(), Ids_t{locked});
    EXPECT_FALSE(number()) << "they are up to date";

    EXPECT_FALSE(m->AssignNumber(anew, 0, "P", 1, 9, Ids_t{locked}, false, nullptr));
    EXPECT_TRUE(m->ClearNumbers(Ids_t{locked, assemblyOf(locked), second}));
    // Clearing reports success although the locked part and its assembly keep their numbers. Only
    // the unlocked part is reset to 0.
    EXPECT_EQ(std::tuple(numberOf(locked), assemblyNumberOf(locked), numberOf(second)), std::tuple(2, 2, 0));
    EXPECT_EQ(productmodel::TakeRefused(), Ids_t{locked});
}
