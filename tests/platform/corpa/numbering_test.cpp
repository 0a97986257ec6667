#include <gtest/gtest.h>

#include <map>
#include <set>

#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "platform/corpa/open_model.h"
#include "tables/memora.h"

using namespace model;

namespace {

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
void cut(int part, const Vector_c& at, const Vector_c& x, const Vector_c& y) {
    const Vector_c p[3] = {at, {at.x + x.x, at.y + x.y, at.z + x.z}, {at.x + y.x, at.y + y.y, at.z + y.z}};
    EXPECT_GT(Model_i::Get()->CreateLineCut(part, p), 0);
}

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

}  // namespace

TEST(Numbering, EqualShapesShareANumberWhereverAndHoweverTheyStand) {
    const OpenModel m;
    const int first = beam({0, 0, 0}, {6000, 0, 0});
    const Ids_t equal = {beam({0, 900, 0}, {6000, 900, 0}), beam({6000, 1800, 0}, {0, 1800, 0}), beam({50, 0, 0}, {50, 0, 6000}),
                         beam({0, 0, 0}, {3600, 4800, 0})};
    const int longer = beam({0, 0, 0}, {6010, 0, 0}), other = beam({0, 0, 0}, {6000, 0, 0}, "HEA200");
    // Skew at one end; the second is the first one turned round, the third its mirror image.
    const int skew = beam({0, 0, 0}, {6000, 0, 0}), turned = beam({6000, 0, 0}, {0, 0, 0}),
              mirrored = beam({0, 0, 0}, {6000, 0, 0}, "L100*50*8");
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
    for (int i = 0; i < 12; ++i) parts.push_back(beam({0, 0, 0}, {1000. + i / 2 * 10, 0, 0}));
    ASSERT_TRUE(number());
    EXPECT_FALSE(number());
    numbering::Settings_s full;
    full.full = true;
    EXPECT_FALSE(number(full)) << "looking at everything finds nothing, either";
    ASSERT_TRUE(saveModel());
    closeModel();
    ASSERT_TRUE(openModel(m.path));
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
    EXPECT_EQ(numberOf(parts[3]), 7) << "the next free one";

    const dbv::DatabaseGuard guard("Model");
    ASSERT_EQ(dbv_undo(0), 0);
    EXPECT_EQ(numberOf(parts[3]), before[parts[3]]);
    EXPECT_TRUE(number());
    EXPECT_EQ(numberOf(parts[3]), 7);
}

TEST(Numbering, OldNumbersAreUsedAgainFromTheLowestOn) {
    const OpenModel m;
    Ids_t parts;
    for (int i = 1; i <= 4; ++i) parts.push_back(beam({0, 0, 0}, {1000. * i, 0, 0}));
    ASSERT_TRUE(number());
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
    EXPECT_EQ(numbers, (std::vector{5, 2, 1, 4, 3, 6})) << "also those that the run itself sets free";
}

TEST(Numbering, NoMarkStandsForTwoShapes) {
    const OpenModel m;
    std::map<std::string, std::set<int>> lengths;  // by mark
    Ids_t parts;
    for (int i = 0; i < 30; ++i) parts.push_back(beam({0, 0, 0}, {1000. + i % 10, 0, 0}, "HEA300", i % 3 ? "P" : "B", i % 2 ? 1 : 5));
    for (int round = 0; round < 4; ++round) {
        number();
        lengths.clear();
        for (const int id : parts) {
            Position_s position;
            ASSERT_TRUE(m->GetPosition(id, position));
            const auto* part = store::Db().Get<db_part_s>(id);
            lengths[position.text].insert(int(store::Db().Get<db_point_s>(part->end)->p.x));
        }
        for (const auto& [mark, all] : lengths) EXPECT_EQ(all.size(), 1u) << mark << " in round " << round;
        for (size_t i = static_cast<size_t>(round); i < parts.size(); i += 4) {  // exchange series and lengths
            const auto* part = store::Db().Get<db_part_s>(parts[i]);
            db_point_s end = *store::Db().Get<db_point_s>(part->end);
            end.p.x += round % 2 ? 1 : -3;
            store::Db().Update(end);
            db_part_s changed = *part;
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
    EXPECT_EQ(m->AssignNumber(settings, 0, "P", 1, 50, Ids_t{a}, true, nullptr), 3) << "number first";
    number();
    EXPECT_EQ(m->AssignNumber(settings, 0, "P", 1, 50, Ids_t{a, other}, true, nullptr), 2) << "different parts";
    EXPECT_EQ(m->AssignNumber(settings, 0, "P", 1, numberOf(other), Ids_t{a}, true, nullptr), 0) << "it stands for another shape";
    ASSERT_EQ(m->AssignNumber(settings, 0, "P", 1, 50, Ids_t{a}, true, nullptr), 1);
    EXPECT_EQ(numberOf(twin), 50);
    EXPECT_FALSE(number());
    const int third = beam({0, 0, 0}, {1000, 0, 0}), next = beam({0, 0, 0}, {3000, 0, 0});
    number();
    EXPECT_EQ(numberOf(third), 50) << "the number stands for the shape";
    EXPECT_EQ(numberOf(next), 51);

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
    byX.renumber = 0;
    const auto numberer = m->CreateNumberer();
    ASSERT_TRUE(numberer->Run(byX, {}, m->GetNumberingDatabase()->Lock(), nullptr));
    EXPECT_EQ(numberOf(small), 1);
    EXPECT_EQ(numberOf(left), 2);
    EXPECT_EQ(numberOf(middle), 3);
    EXPECT_EQ(numberOf(right), 4);
    const auto family = [](int part) {
        const auto* assembly = store::Db().Get<db_assembly_s>(store::Db().Get<db_part_s>(part)->assembly);
        return std::pair(assembly->number.family, assembly->number.familyNumber);
    };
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
    EXPECT_FALSE(numberer->Run(settings, {}, m->GetNumberingDatabase()->Lock(), &cancel));
    EXPECT_EQ(numberer->State(), numbering::CANCELLED);
    EXPECT_FALSE(numberer->Run(settings, {}, nullptr, nullptr));
    EXPECT_EQ(numberer->State(), numbering::LOCKED);
    EXPECT_EQ(modelContent(), before);
    EXPECT_FALSE(m->IsNumbered(part));
}
