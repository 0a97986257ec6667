/*
 * These tests check how model records are described, stored and read back. The first two send
 * visitors through each record that MakeRecord can build, once RegisterModelRecords has run, and
 * judge the field names and references they meet. The fixture tests write through crud and then
 * look at the same object through Db(), so a difference between what the caller sees and what is
 * stored comes to light. The store is shared by the whole process, which is why the fixture
 * empties it around each test. The last test needs no store and pins the layout and the value
 * rules of the attribute block.
 */
#include <gtest/gtest.h>

#include <set>

#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/records/registry.h"
#include "corpa/records/roles.h"
#include "corpa/records/service_records.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

using namespace model::store;
using productmodel::Structural;

namespace {

class Records : public testing::Test {  // an empty model, and records that go into the store as they are
protected:
    // The record rules and the store both outlive a single test, so each test starts by resetting
    // them. The destructor clears the store again, but leaves the rules at null.
    Records() {
        productmodel::SetRecordRules(nullptr);
        Db().Clear();
    }
    ~Records() override { Db().Clear(); }
    const std::unique_ptr<productmodel::DbStructCrud_i> crud{productmodel::CrudObject_c::CreateDbStructCrud()};
};

}  // namespace

TEST(RecordFields, HaveNamesOfTheirOwn) {
    struct Names_c : FieldVisitor_i {  // the same name twice in one struct: the second value would be lost in the file
        std::set<std::string> names;
        std::string twice;
        void Note(std::string_view name) {
            // Only names at depth 0 are compared, since the elements of a list may well repeat
            // theirs. emplace gives false for a name that is already in the set, and that name is
            // kept for the message.
            if (depth == 0 && !names.emplace(name).second) twice = name;
        }
        int depth = 0;
        void Value(std::string_view name, bool&) override { Note(name); }
        void Value(std::string_view name, int32_t&) override { Note(name); }
        void Value(std::string_view name, uint32_t&) override { Note(name); }
        void Value(std::string_view name, std::string&) override { Note(name); }
        void Value(std::string_view name, Value_t&) override { Note(name); }
        void Numbers(std::string_view name, double*, size_t) override { Note(name); }
        void NumberList(std::string_view name, std::vector<double>&) override { Note(name); }
        void Reference(std::string_view name, int32_t&) override { Note(name); }
        void References(std::string_view name, std::vector<int32_t>&) override { Note(name); }
        void Places(std::string_view name, Vector_c*, size_t, bool) override { Note(name); }
        bool BeginStruct(std::string_view name) override {
            // The struct's own name belongs to the level outside it, so it is noted before depth
            // goes up. The same order holds in BeginList.
            Note(name);
            ++depth;
            return true;
        }
        void EndStruct() override { --depth; }
        size_t BeginList(std::string_view name, size_t size, size_t) override {
            Note(name);
            ++depth;
            return size;
        }
        void EndList() override { --depth; }
    };
    RegisterModelRecords();
    int kinds = 0;
    // Not each number is a type. MakeRecord gives null for the gaps, which are skipped.
    for (int type = 1; type < 300; ++type)
        if (const auto record = MakeRecord(type)) {
            Names_c names;
            record->Visit(names);
            EXPECT_EQ(names.twice, "") << TypeName(type);
            ++kinds;
        }
    // Without this floor the test would also pass if nothing had been registered and the loop had
    // found no record at all.
    EXPECT_GT(kinds, 40);
}

TEST(RecordFields, HaveARoleWhenTheyReferToOthers) {
    // Only references matter here; fields of other kinds go to the defaults of the base.
    struct Roles_c : FieldVisitor_i {
        int type = 0;
        void Reference(std::string_view name, int32_t&) override {
            EXPECT_TRUE(model::HasRole(type, name)) << "what is " << name << " to a " << TypeName(type) << "? Tell it in records/roles.cpp";
        }
        void References(std::string_view name, std::vector<int32_t>&) override {
            // A list has one role, found by its name and not by its elements, so a dummy number is
            // enough to share the check above.
            int32_t any = 0;
            Reference(name, any);
        }
    };
    RegisterModelRecords();
    // Types from DB_VIEW on and the two drawing types are left out, so a reference in them is not
    // asked for a role.
    for (int type = 1; type < DB_VIEW; ++type)
        if (const auto record = MakeRecord(type); record && type != DB_DRAWING && type != DB_DRAWING_LINK) {
            Roles_c roles;
            roles.type = type;
            record->Visit(roles);
        }
}

TEST_F(Records, SpeakTheCurrentCoordinateSystem) {
    // A local point (x, y, 0) lies at (1000 - y, x, 0) globally. The scope has to stay alive for
    // the whole test, as Insert, Update and Read all convert by the current system.
    const geometry::SystemScope scope(geometry::CoordinateSystem({1000, 0, 0}, {0, 1, 0}, {-1, 0, 0}));  // x runs along the global y
    db_part_s part;
    part.up = {1, 0, 0};
    part.contour = {{{0, 0, 0}}, {{500, 0, 0}}, {{500, 200, 0}}};
    ASSERT_TRUE(crud->Insert(part));
    const db_part_s* stored = Db().Get<db_part_s>(part.id);
    // Local (500, 0, 0) becomes 1000 along the global x from the origin and 500 along the global y
    // from the turned axis.
    EXPECT_EQ(stored->contour[1].p, (Vector_c{1000, 500, 0}));
    // Directions are turned but not shifted: (1, 0, 0) becomes (0, 1, 0), without the 1000 of the
    // origin.
    EXPECT_EQ(stored->up, (Vector_c{0, 1, 0})) << "a direction has no place";
    EXPECT_EQ(part.contour[1].p, (Vector_c{500, 0, 0})) << "the caller's record stays as the caller sees it";

    part.contour[1].p.x = 600;
    ASSERT_TRUE(crud->Update(part));
    db_part_s read;
    read.id = part.id;
    ASSERT_TRUE(crud->Read(read));
    // Update converts to global and Read converts back, so the caller gets 600 on the local x
    // while the store holds (1000, 600, 0).
    EXPECT_EQ(read.contour[1].p, (Vector_c{600, 0, 0}));
    EXPECT_EQ(Db().Get<db_part_s>(part.id)->contour[1].p, (Vector_c{1000, 600, 0}));

    db_grid_s grid;
    ASSERT_TRUE(crud->Insert(grid));
    // A grid whose frame was never set takes over the current system as its frame.
    EXPECT_EQ(Db().Get<db_grid_s>(grid.id)->frame.toGlobal, geometry::Current().toGlobal);
}

TEST_F(Records, AreReadOnlyIntoTheStructThatFits) {
    db_joint_c_tag joint;
    joint.name = "end plate";
    joint.attributes.Set("nb", 4);
    ASSERT_TRUE(crud->Insert(joint));
    db_part_s part;
    part.phase = 3;
    part.id = joint.id;
    // The id belongs to a joint, so it can't be read into a part. The phase of 3 was set
    // beforehand to show that a failed read writes nothing.
    EXPECT_FALSE(crud->Read(part));
    EXPECT_EQ(part.phase, 3) << "untouched";
    const int inside = Db().Insert(part, joint.id);

    // The general record takes an object of another type, and its type field then tells what was
    // found.
    db_object_s any;
    any.id = inside;
    ASSERT_TRUE(crud->Read(any));
    EXPECT_EQ(any.type, DB_PART);
    EXPECT_EQ(any.father, joint.id);
    EXPECT_EQ(any.phase, 3);
    EXPECT_EQ(any.selectType, 104);
    EXPECT_EQ(any.guid, Db().Find(inside)->guid);
    any.id = 999;
    EXPECT_FALSE(crud->Read(any));
}

TEST_F(Records, LockedObjectsStayAsTheyAre) {
    db_part_s part;
    ASSERT_TRUE(crud->Insert(part));
    // The lock is an ordinary attribute, set in the store itself; it is crud that refuses to
    // change or delete the object.
    Db().SetAttribute(part.id, "OBJECT_LOCKED", 1);
    part.name = "other";
    EXPECT_FALSE(crud->Update(part));
    EXPECT_FALSE(crud->Delete(part));
    // TakeRefused hands over the list and empties it. Two refusals of one object give one id, and
    // the check at the end finds nothing left.
    EXPECT_EQ(productmodel::TakeRefused(), Ids_t{part.id}) << "once, however often it was tried";
    Db().SetAttribute(part.id, "OBJECT_LOCKED", 0);
    EXPECT_TRUE(crud->Update(part));
    EXPECT_TRUE(productmodel::TakeRefused().empty());
}

TEST_F(Records, ListsSurviveChangesWhileTheyAreWalked) {
    db_assembly_s assembly;
    Db().Insert(assembly);
    db_phase_c_tag phase;
    Db().Insert(phase);
    db_point_s point;
    point.kind = 3;
    Db().Insert(point);
    Ids_t parts;
    for (int i = 0; i < 4; ++i) {
        db_part_s part;
        // The first two parts belong to the assembly and the others to none; the list must show
        // both sorts.
        part.assembly = i < 2 ? assembly.id : 0;
        parts.push_back(Db().Insert(part));
    }
    EXPECT_EQ(Structural().ObjectIds(), (Ids_t{assembly.id, parts[0], parts[1], parts[2], parts[3]}))
        << "no phase, and no point that only defines something";

    Ids_t seen;
    // The walk covers the parts that were there when it began. parts[1] is erased in the first
    // round, before its turn, and must be skipped. Each round also inserts a part, so a walk that
    // took up new ones would not come to an end.
    for (const db_part_s& part : Structural().Each<db_part_s>()) {
        seen.push_back(part.id);
        Db().Erase(parts[1]);
        db_part_s another;
        Db().Insert(another);
    }
    EXPECT_EQ(seen, (Ids_t{parts[0], parts[2], parts[3]}));
}

TEST(AttributeBlock, KnowsTheClassicPositions) {
    // Ends of the block, and the first field behind texts that are no multiple of eight long.
    EXPECT_EQ(AttributeBlock_c::Names().size(), 1038u);
    EXPECT_EQ(AttributeBlock_c::PositionOf("cut"), 608);
    EXPECT_EQ(AttributeBlock_c::PositionOf("lbd10") + 80, 13924);
    EXPECT_EQ(AttributeBlock_c::PositionOf("w1_size") % 8, 0);
    // An unknown name gives -1, so a caller has to test the result before using it as an offset.
    EXPECT_EQ(AttributeBlock_c::PositionOf("nonsense"), -1);

    AttributeBlock_c block;
    // A field that was never set holds a special value for its type, so that unset can be told
    // from a real zero.
    EXPECT_EQ(block.Get("nb"), Value_t(AttributeBlock_c::UnsetInteger));
    EXPECT_EQ(block.Get("el"), Value_t(AttributeBlock_c::UnsetDouble));
    EXPECT_TRUE(block.Set("el", 12)) << "a whole number is a length, too";
    EXPECT_EQ(block.Get("el"), Value_t(12.0));
    // Text is not converted to a number. A failed Set returns false and leaves the 12.0 in place.
    EXPECT_FALSE(block.Set("el", "long"));
    EXPECT_FALSE(block.Set("nonsense", 1));
    // In UTF-8 the last letter takes two bytes, which makes 20 bytes in all. Keeping only the
    // first of the two would leave invalid text, so the whole letter goes and 18 bytes remain.
    EXPECT_TRUE(block.Set("pos", std::string(18, 'x') + "ä"));
    EXPECT_EQ(block.Get("pos"), Value_t(std::string(18, 'x'))) << "cut to its capacity, between characters";
    // Writing the unset value or an empty text clears a field again. Empty() then holds, which
    // also shows that the refused calls left nothing behind.
    EXPECT_TRUE(block.Set("el", AttributeBlock_c::UnsetDouble));
    EXPECT_TRUE(block.Set("pos", ""));
    EXPECT_TRUE(block.Empty());
}
