/*
 * Calls the functions by which .NET code reaches the model, with plain records as that code passes
 * them, and checks the answer in the returned record, the store or the log. Small helpers fill the
 * records of a part, create it and read it back by id, where 0 means that it was refused. Tests
 * that touch parts open a new model first; those of lists and meshes run without one. What doesn't
 * fit into a record comes in pages, or waits under a client key until it is taken.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <numeric>

#include "corpa/objects/co_part.h"
#include "corpa/store/store.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "openapi/model/core_interface.h"
#include "openapi/model/enumeration.h"
#include "openapi/model/list_handlers.h"
#include "openapi/model/object_services.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/polymesh_transfer.h"
#include "openapi/model/properties_by_name.h"
#include "openapi/model/solid_records.h"
#include "support/system.h"

// As .NET code calls them
VG_EXPORT int dotExportCommitChanges(const char* comment);
VG_EXPORT int dotExportCreateEmptyModel(dotNewModelRecord_s*);
VG_EXPORT int dotExportGetSetModelInfo(dotModelInfoRecord_s*);
VG_EXPORT int dotExportSaveOperation(dotSaveOperationRecord_s*);
VG_EXPORT int dotExportCreateNC(dotNCRecord_s*);
VG_EXPORT int dotExportSaveAsWebModel(dotWebModelRecord_s*);
VG_EXPORT int dotExportGetSolid(dotSolidRecord_s*);
VG_EXPORT int dotExportSetTransformationPlane(dotTransformationPlaneRecord_s*);
// The caller provides the room for four doubles; the last one is the opacity.
VG_EXPORT int dotExportGetColorRepresentationForObject(int32_t* id, double* fourComponents);
VG_EXPORT int dotExportGetAdvancedOption(dotAdvancedOptionRecord_s*);
VG_EXPORT int dotExportSetAdvancedOption(dotAdvancedOptionRecord_s*);

namespace {

// A part travels as two records, its contour and its attributes, and creating, reading and
// modifying all need both. They start out zeroed, so a test sets just what it cares about.
struct Records_s {
    dotContour_t points{};
    dotPart_t part{};
};

// An empty list of points is allowed: the records then have nPoints 0 and the caller fills in the
// contour later, as the test of all kinds does.
Records_s recordsOf(int type, const char* profile, const char* material, std::initializer_list<Vector_c> points) {
    Records_s records;
    records.part.head.type = type;
    dotWrite(records.part.profile, profile);
    dotWrite(records.part.material, material);
    dotWrite(records.part.name, "FROM NET");
    dotWrite(records.part.group, "7");
    records.part.partStartNumber = records.part.assemblyStartNumber = 1;
    records.points.nPoints = dotWritePoints(std::vector(points), records.points.points);
    return records;
}
// The beam is 6000 long along y. Different values of x put several side by side without overlap
// when they are 1000 apart.
Records_s beam(double x = 0) { return recordsOf(DOT_BEAM, "HEA300", "S235JR", {{x, 0, 0}, {x, 6000, 0}}); }

// Takes a copy, because the export writes the new id into the record. The caller's records stay as
// given and can be changed and created again.
int create(Records_s records) { return dotExportCreatePart(&records.points, &records.part) ? records.part.head.object.id : 0; }

// The id is the one input; everything else in the two records is filled by the export. A failed
// call is reported but doesn't stop the test.
Records_s select(int id) {
    Records_s records;
    records.part.head.object.id = id;
    EXPECT_EQ(dotExportSelectPart(&records.points, &records.part), 1);
    return records;
}

// Taken before and after a refused call, equal numbers show that nothing was written to the model.
uint64_t revision() { return model::store::Db(model::store::DB_MODEL).Revision(); }

// Pages as "500 500 200", and the rows.
std::string enumerate(std::unique_ptr<dotEnumerateObjectsRecord_s>& record, std::vector<int>* ids = nullptr) {
    // Begins at 0 and moves the start on by the count of each page until hasMore is off: 1001 rows
    // are asked for at 0, 500 and 1000. A refusal on any page gives "none". Ids are appended, so a
    // caller that uses its vector twice clears it in between.
    std::string pages;
    record->start = 0;
    do {
        if (!dotExportEnumerateObjects(record.get())) return "none";
        pages += (pages.empty() ? "" : " ") + std::to_string(record->count);
        for (int i = 0; ids && i < record->count; ++i) ids->push_back(record->rows[i].id);
        record->start += record->count;
    } while (record->hasMore);
    return pages;
}

}  // namespace

TEST(NetParts, ComeBackAsTheyWereGivenWhateverTheirKind) {
    System system;
    system.NewModel();
    struct Case_s {
        int type, form;
        const char *profile, *material;
        std::vector<Vector_c> points;
        int partCode;
    };
    const std::vector<Vector_c> two{{0, 0, 0}, {0, 0, 3000}}, corners{{0, 0, 0}, {2000, 0, 0}, {2000, 1000, 0}, {0, 1000, 0}};
    // The last number is the part code expected from type, form and material together: form 4
    // gives 10 for the steel profile but 50 for the concrete one.
    const Case_s cases[] = {
        {DOT_BEAM, 0, "HEA300", "S235JR", two, 0},
        {DOT_BEAM, 4, "HEA300", "S235JR", two, 10},
        {DOT_BEAM, 4, "400*400", "C25/30", two, 50},
        {DOT_BEAM, 1, "200*3000", "C25/30", two, 70},
        {DOT_POLYBEAM, 0, "HEA300", "S235JR", corners, 4},
        {DOT_POLYBEAM, 1, "200*3000", "C25/30", corners, 74},
        {DOT_CONTOUR_PLATE, 1, "PL20", "S235JR", corners, 2},
        {DOT_CONTOUR_PLATE, 2, "250", "C25/30", corners, 82},
    };
    for (const Case_s& one : cases) {
        Records_s given = recordsOf(one.type, one.profile, one.material, {});
        given.part.form = one.form;
        // Neither value is zero, so a field that was dropped on the way would show when the part
        // is read back.
        given.part.depth = 1;
        given.part.depthOffset = 12.5;
        given.points.nPoints = dotWritePoints(one.points, given.points.points);
        // Names the case in a failure message, since all of them share the same checks.
        const std::string what = one.profile + std::string(" type ") + std::to_string(one.type) + " form " + std::to_string(one.form);
        const int id = create(given);
        // Stops the test at once, because each check that follows reads the part by this id.
        ASSERT_GT(id, 0) << what;
        EXPECT_EQ(models().GetPartCode(id), one.partCode) << what;
        const Records_s read = select(id);
        EXPECT_EQ(std::pair(read.part.head.type, read.part.form), std::pair(one.type, one.form)) << what;
        EXPECT_EQ(dotRead(read.part.profile), one.profile) << what;
        EXPECT_EQ(dotRead(read.part.name), "FROM NET");
        EXPECT_EQ(std::pair(read.part.depth, read.part.depthOffset), std::pair(1, 12.5)) << what;
        EXPECT_EQ(dotReadPoints(read.points.nPoints, read.points.points), one.points) << what;
    }
}

TEST(NetParts, TheLineOfAnArchedPolybeamFollowsItsArc) {
    System system;
    system.NewModel();
    Records_s arch = recordsOf(DOT_POLYBEAM, "HEA300", "S235JR", {{0, 0, 0}, {6000, 1000, 0}, {12000, 0, 0}});
    // The middle point becomes a point on an arc, so the three given points no longer describe two
    // straight pieces.
    arch.points.chamfer[1] = geometry::CornerArcPoint;
    const auto line = std::make_unique<dotPartLine_t>();
    line->id = create(arch);
    ASSERT_EQ(dotExportGetPartLine(line.get()), 1);
    // An arc needs more points than the three that were given. The check is fatal, as the code
    // below uses the first and the middle point.
    ASSERT_GT(line->count, 8);
    const std::span points(line->points, size_t(line->count));
    // A chord of 12000 with a rise of 1000 has the radius (6000² + 1000²) / (2 · 1000) = 18500, so
    // the centre lies that far below the top of the arc, at y = -17500. Its z is taken from the
    // line itself, so that a shift in height doesn't count as an error.
    const Vector_c centre{6000, 1000 - 18500, points[0].z};
    // Distances are compared with that of the first point and not with 18500, so a line that runs
    // parallel to the given arc passes too.
    for (const Vector_c& p : points) EXPECT_NEAR(geometry::Distance(p, centre), geometry::Distance(points[0], centre), 0.1);
    EXPECT_NEAR(points[points.size() / 2].y - points[0].y, 1000, 10);
}

TEST(NetParts, ABeamIsBentAsItsRadiusTells) {
    System system;
    system.NewModel();
    Records_s rim = recordsOf(DOT_BEAM, "UPN120", "S235JR", {{3000, 0, 0}, {0, 3000, 0}});
    rim.part.radius = 3000;  // a quarter of a ring
    dotPropertyQuery_t length{};
    length.id = create(rim);
    // In this mode the name stands for a value that the model works out, not for one stored by a
    // caller. With type DOT_DOUBLE the answer arrives in doubles[0].
    length.mode = 1;
    length.type = DOT_DOUBLE;
    dotWrite(length.names[0], "LENGTH");
    EXPECT_EQ(select(length.id).part.radius, 3000);
    ASSERT_EQ(dotExportGetProperties(&length), 1);
    // A quarter of a circle with radius 3000 is 3000 · π / 2 = 4712 long, while the straight way
    // between the ends is just 4243.
    EXPECT_NEAR(length.doubles[0], 4712, 100);

    // No circle of radius 1000 passes through both ends: its diameter is 2000, and they are 4243
    // apart.
    rim.part.radius = 1000;
    EXPECT_EQ(create(rim), 0) << "its ends are too far from each other";
}

TEST(NetParts, KeepEachChamferAtItsCornerWhenAPointIsRepeated) {
    System system;
    system.NewModel();
    // Points 1 and 2 are the same. When one of them is dropped, the corner with the chamfer moves
    // from index 3 to index 2, and its chamfer has to move with it.
    Records_s plate =
        recordsOf(DOT_CONTOUR_PLATE, "PL20", "S235JR", {{0, 0, 0}, {2000, 0, 0}, {2000, 0, 0}, {2000, 1000, 0}, {0, 1000, 0}});
    plate.points.chamfer[3] = 1;
    plate.points.x[3] = plate.points.y[3] = 50;
    const Records_s read = select(create(plate));
    ASSERT_EQ(read.points.nPoints, 4);
    EXPECT_EQ(read.points.chamfer[2], 1);
    EXPECT_EQ(read.points.points.Get(2), (Vector_c{2000, 1000, 0}));
}

TEST(NetParts, KeepCornersThatARecordHasNoRoomFor) {
    System system;
    system.NewModel();
    coPart_c plate;
    ASSERT_TRUE(plate.Select(create(recordsOf(DOT_CONTOUR_PLATE, "PL20", "S235JR", {{0, 0, 0}, {2000, 0, 0}, {2000, 1000, 0}}))));
    // The contour is written straight into the part's own record, since a transfer record couldn't
    // carry 120 corners.
    std::vector<db_corner_s>& corners = plate.Record().contour;
    corners.assign(120, {});
    // The corners stand 3 degrees apart on a circle of radius 5000, so no two of them coincide.
    for (int i = 0; i < 120; ++i) corners[i].p = {5000 * std::cos(i * M_PI / 60), 5000 * std::sin(i * M_PI / 60), 0};
    ASSERT_TRUE(plate.Modify());
    Records_s read = select(plate.GetId());
    // The reader gets the first 99 corners and no error. Writing these records back must therefore
    // not be taken as a wish to cut the contour.
    EXPECT_EQ(read.points.nPoints, 99);
    dotWrite(read.part.name, "ROUND");
    EXPECT_EQ(dotExportModifyPart(&read.points, &read.part), 1);
    // The object was filled before the export changed the model, so it's selected again to see the
    // new state.
    ASSERT_TRUE(plate.Select(plate.GetId()));
    EXPECT_EQ(std::pair(plate.Record().name, plate.Record().contour.size()), std::pair(std::string("ROUND"), size_t(120)));
}

TEST(NetParts, AreModifiedUnlessLockedOrGivenWhatNoPartCanHave) {
    System system;
    system.NewModel();
    const int id = create(beam());
    Records_s changed = select(id);
    dotWrite(changed.part.profile, "HEA400");
    // Moves the far end from y = 6000 to y = 8000, which the length confirms below.
    changed.points.points.Set(1, {0, 8000, 0});
    EXPECT_EQ(dotExportModifyPart(&changed.points, &changed.part), 1);
    EXPECT_EQ(dotRead(select(id).part.profile), "HEA400");
    EXPECT_NEAR(models().GetLength(id), 8000, 0.1);

    const uint64_t before = revision();
    // These are two letters O, not zeros, so there's no such profile. Modifying and creating must
    // both refuse it before anything is written.
    dotWrite(changed.part.profile, "HEA4OO");
    EXPECT_EQ(dotExportModifyPart(&changed.points, &changed.part), 0);
    EXPECT_EQ(create(recordsOf(DOT_BEAM, "HEA4OO", "S235JR", {{0, 0, 0}, {0, 6000, 0}})), 0);
    EXPECT_EQ(revision(), before);
    EXPECT_NE(system.TakeLog().find("Unknown profile HEA4OO"), std::string::npos);

    // A known profile is put back, so that the lock is the one reason left for the refusal.
    dotWrite(changed.part.profile, "HEA300");
    dotPropertyEntry_t lock{};
    lock.id = id;
    lock.type = DOT_DOUBLE;
    lock.number = 1;
    dotWrite(lock.name, "OBJECT_LOCKED");
    EXPECT_EQ(dotExportSetProperty(&lock), 1);
    EXPECT_EQ(dotExportModifyPart(&changed.points, &changed.part), 0);
}

TEST(NetParts, LeaveTheModelAloneWhenTheirRecordsAreBroken) {
    System system;
    system.NewModel();
    const uint64_t before = revision();
    // Each case starts from a fresh beam that would be accepted and spoils one thing in it, so the
    // refusal can have no other cause.
    const auto refused = [](auto&& spoil) {
        Records_s records = beam();
        spoil(records);
        return create(records) == 0;
    };
    EXPECT_TRUE(refused([](Records_s& r) { r.points.nPoints = -1; }));
    EXPECT_TRUE(refused([](Records_s& r) { r.points.points.x[1] = std::nan(""); }));
    // Both ends on the same spot leave a beam without length.
    EXPECT_TRUE(refused([](Records_s& r) { r.points.points.Set(1, r.points.points.Get(0)); }));
    EXPECT_TRUE(refused([](Records_s& r) { r.part.head.type = 4; }));
    EXPECT_TRUE(refused([](Records_s& r) { r.part.plane = 2'000'000'000; }));
    // Text without a terminating null must be refused, not read on into the fields behind it.
    EXPECT_TRUE(refused([](Records_s& r) { std::ranges::fill(r.part.profile, 'x'); }));  // without its end
    EXPECT_TRUE(refused([](Records_s& r) { r.part.startOffset.x = INFINITY; }));
    EXPECT_EQ(dotExportCreatePart(nullptr, nullptr), 0);
    EXPECT_EQ(revision(), before);

    Records_s many = beam();
    // Unlike a negative count, one far beyond the room of the record is no reason to refuse: a
    // part is still made.
    many.points.nPoints = 2'000'000'000;
    EXPECT_GT(create(many), 0);
    // Without an open model even a faultless beam gets 0.
    system.CloseModel();
    EXPECT_EQ(create(beam()), 0);
}

TEST(NetCalls, MakeOneStepToUndoOfWhatWasCommittedTogether) {
    System system;
    system.NewModel();
    // The number is compared with the one from before, so the test doesn't depend on the new model
    // being empty.
    const int parts = int(model::store::Db().Count(DB_PART));
    create(beam());
    create(beam(1000));
    EXPECT_EQ(dotExportCommitChanges("two beams"), 1);
    EXPECT_EQ(model::store::Db().Count(DB_PART), parts + 2);
    // A single undo takes back both beams, because they were created before the same commit.
    system.Run("acmd_undo");
    EXPECT_EQ(model::store::Db().Count(DB_PART), parts);
}

TEST(NetCalls, LoseNoWorkWhenTheyOpenAnotherModel) {
    System system;
    system.NewModel("first");
    system.SaveModel();
    dotNewModelRecord_s other{};
    dotWrite(other.folder, system / "");
    dotWrite(other.name, "second");
    // This beam is committed but not saved. Creating the second model has to keep it as autosaved
    // work, while the saved version of the first has no part.
    create(beam());
    dotExportCommitChanges(nullptr);
    ASSERT_EQ(dotExportCreateEmptyModel(&other), 1);
    EXPECT_EQ(model::store::Db().Count(DB_PART), 0u);

    const auto open = std::make_unique<dotSaveOperationRecord_s>();
    open->operation = 1;
    dotWrite(open->folder, system / "first");
    // Takes the earlier messages out of the way, so that what is looked for below comes from the
    // call that follows.
    system.TakeLog();
    // With no answer prepared for the question which version to open, the call refuses instead of
    // choosing one.
    EXPECT_EQ(dotExportSaveOperation(open.get()), 0) << "its next save would delete the autosaved version";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "autosaved version with work that was never saved", system.TakeLog());
    // Answer 2 opens the saved version with 2 - 2 = 0 parts, answer 1 the autosaved one with 2 - 1
    // = 1. The saved one comes first, which shows that opening it doesn't throw the autosaved one
    // away.
    for (const size_t version : {2, 1}) {
        system.Answer("Open model", int(version));
        EXPECT_EQ(dotExportSaveOperation(open.get()), 1);
        EXPECT_EQ(model::store::Db().Count(DB_PART), 2 - version);
        // The name is taken, so nothing is created. The check sits inside the loop to prove the
        // refusal with either version open.
        ASSERT_EQ(dotExportCreateEmptyModel(&other), 0);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "exists already", system.TakeLog());
    }

    dotModelInfoRecord_s first{};
    dotWrite(first.folder, system / "first");
    first.mode = first.autosave = 1;
    ASSERT_EQ(dotExportGetSetModelInfo(&first), 1);
    EXPECT_EQ(dotRead(first.name), "first.db1");
    EXPECT_EQ(model::store::Db().Count(DB_PART), 1u);
}

TEST(NetCalls, WriteNcFilesOfNumberedParts) {
    System system;
    system.NewModel();
    create(beam());
    dotExportCommitChanges(nullptr);
    dotNCRecord_s order{};
    order.listType = -1;
    dotWrite(order.settings, "DSTV files");
    dotWrite(order.folder, system / "nc");
    // Returns the messages of a refused order, or a plain sentence when it was carried out, so a
    // failed comparison says what happened.
    const auto refusal = [&] {
        system.TakeLog();
        return dotExportCreateNC(&order) == 0 ? system.TakeLog() : "It was done";
    };
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "The numbering is not up to date", refusal());
    // Brings the numbering up to date, which clears the first reason for refusal and lets the
    // order get as far as writing files.
    system.Run("acmd_partnumbers_all");
    // A file can't contain a folder, so "file/nc" can't be made and writing below it has to fail
    // with a message.
    writeFile(system / "file", "in place of a folder");
    dotWrite(order.folder, system / "file/nc");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "_1.nc1 can't be written", refusal());
    dotWrite(order.folder, system / "nc");
    EXPECT_EQ(dotExportCreateNC(&order), 1);
    EXPECT_FALSE(std::filesystem::is_empty(system / "nc"));
}

TEST(NetCalls, SaveTheModelForViewers) {
    System system;
    system.NewModel();
    create(beam());
    dotExportCommitChanges(nullptr);
    dotWebModelRecord_s record{};
    EXPECT_EQ(dotExportSaveAsWebModel(&record), 0) << "no file";
    dotWrite(record.file, system / "hall.xml");
    // The pair takes its arguments by reference, so the result field is read after the call has
    // filled it, whatever the order in which the arguments are evaluated.
    EXPECT_EQ(std::pair(dotExportSaveAsWebModel(&record), record.result), std::pair(1, 1));
    EXPECT_NE(readFile(system / "hall.xml").find(model::store::Db().Get<db_part_s>(model::store::Db().Ids(DB_PART)[0])->profile),
              std::string::npos);
}

TEST(NetLists, AreCarriedInPiecesAndForgottenAtTheirEnd) {
    const dotClientId_t client{{4, 7}};
    std::vector<int32_t> numbers(120);
    std::iota(numbers.begin(), numbers.end(), 1);
    // 120 numbers go out in pieces of 50, 50 and 20, at positions 0, 50 and 100. Each piece
    // carries the total and the same client key, which ties them together.
    for (size_t at = 0; at < numbers.size(); at += 50) {
        dotIntList_t chunk{int32_t(at), 120, int32_t(std::min<size_t>(50, numbers.size() - at)), {}, client};
        std::copy_n(numbers.begin() + at, chunk.count, chunk.values);
        ASSERT_EQ(dotExportIntListHandler(&chunk), 1);
    }
    std::vector<int32_t> read;
    dotIntList_t chunk{0, 0, 0, {}, client};
    // The total is 0 until the first piece has arrived, so the condition can be tested only after
    // a call. The import moves the position on itself; without that the loop wouldn't end.
    do {
        ASSERT_EQ(dotImportIntListHandler(&chunk), 1);
        read.insert(read.end(), chunk.values, chunk.values + chunk.count);
    } while (chunk.position < chunk.total);
    EXPECT_EQ(read, numbers);
    // Reading the last piece also drops the list, so nothing stays behind under the key.
    EXPECT_FALSE(dotHasClient(client));

    // What a caller may say wrongly
    for (const int count : {-1, 2'000'000'000}) {
        dotPointList_t points{0, count, count, 0, {}, client};
        EXPECT_EQ(dotExportPointListHandler(&points), 1);
        points.position = -5;
        EXPECT_EQ(dotImportPointListHandler(&points), 1);
        EXPECT_EQ(points.count, count < 0 ? 0 : 50);
    }
    EXPECT_FALSE(dotHasClient(client));

    dotStringList_t text{0, {}, client};
    for (const char* word : {"a", "b", "c"}) {
        dotWrite(text.text, word);
        dotExportStringListHandler(&text);
        // The first word is sent at position 0, which begins a list, and the others at a later
        // position, which adds to it.
        text.position = 1;
    }
    text.position = 0;
    std::string answers;
    // Each call returns how many strings were left, counting the one it hands over: 3, 2, 1, and
    // then 0 for an empty list.
    for (int i = 0; i < 4; ++i) answers += std::to_string(dotImportStringListHandler(&text));
    EXPECT_EQ(answers, "3210");
    EXPECT_FALSE(dotHasClient(client));
}

TEST(NetEnumeration, PagesThroughASetAndBeginsAfreshWithStartZero) {
    System system;
    system.NewModel();
    const int first = create(beam());
    // Together with the first one this makes 1001 beams, one more than two full pages of 500.
    for (int i = 1; i < 1001; ++i) create(beam(i * 1000));
    auto record = std::make_unique<dotEnumerateObjectsRecord_s>();
    record->kind = ENUMERATE_TYPES;
    record->types[0] = DOT_BEAM;
    record->client = {{1, 2}};
    std::vector<int> ids;
    // Leaves a set behind that was read for one page only. The next run under the same client key
    // must begin from the first beam and not go on from there.
    record->start = 0;
    EXPECT_EQ(dotExportEnumerateObjects(record.get()), 1) << "abandoned after its first page";
    // The filter is written again, so that the second run asks the same question whatever the
    // first call left in the record.
    std::ranges::fill(record->types, 0);
    record->types[0] = DOT_BEAM;
    EXPECT_EQ(enumerate(record, &ids), "500 500 1");
    EXPECT_EQ(ids.front(), first);

    record->kind = ENUMERATE_BOX;
    // The box takes in the beams at x = 1000 and 2000. It covers just a piece of their 6000
    // length, so touching the box is enough; those at 0 and 3000 stay outside even with half their
    // width.
    record->min = {900, -100, -100};
    record->max = {2100, 100, 100};
    ids.clear();
    enumerate(record, &ids);
    // A box isn't limited to a type, so the ids are turned into the types of their objects before
    // counting.
    const auto countOf = [&](int type) { return std::ranges::count(ids, type, [](int id) { return models().dbGetObjectType(id); }); };
    EXPECT_EQ(countOf(DB_PART), 2);
    EXPECT_EQ(countOf(DB_POINT), 0) << "the ends of parts are no objects of the user's";

    record->kind = ENUMERATE_CHILDREN;
    record->object.id = first;
    // A beam can't be asked for children, and the whole call is refused; that isn't the same as an
    // empty page, which would read "0".
    EXPECT_EQ(enumerate(record), "none");
    record->kind = 15;
    EXPECT_EQ(enumerate(record), "none");
    record->kind = ENUMERATE_ALL;
    // A negative start counts as a beginning and yields a full first page.
    record->start = -7;
    EXPECT_EQ(dotExportEnumerateObjects(record.get()), 1);
    EXPECT_EQ(record->count, 500);
}

TEST(NetEnumeration, TellsWhatHasChangedAndWhatIsGoneSinceAStamp) {
    System system;
    system.NewModel();
    const int old = create(beam()), gone = create(beam(1000));
    dotExportCommitChanges(nullptr);
    // The stamp is taken after the commit that holds the first two beams, so they count as old and
    // just what follows counts as changed.
    const std::string stamp = EncodeStaticPairGuid(models().GetChangeStamp(), 0);
    const int made = create(beam(2000));
    models().DeleteObject(gone);
    dotExportCommitChanges(nullptr);

    auto record = std::make_unique<dotEnumerateObjectsRecord_s>();
    record->kind = ENUMERATE_CHANGED;
    record->parameter = DOT_BEAM;
    dotWrite(record->stamp, stamp);
    std::vector<int> changed, deleted;
    enumerate(record, &changed);
    // The deleted beam isn't among the changed ones; it shows up only when deletions are asked
    // for.
    EXPECT_EQ(changed, std::vector{made});
    record->kind = ENUMERATE_DELETED;
    enumerate(record, &deleted);
    EXPECT_EQ(deleted, std::vector{gone});
    record->parameter = DOT_CONTOUR_PLATE;
    EXPECT_EQ(enumerate(record), "1") << "what has been deleted may have been one";
    record->parameter = DOT_DETAIL;
    EXPECT_EQ(enumerate(record), "0");
    record->kind = ENUMERATE_CHANGED;
    record->parameter = DOT_BEAM;
    // An empty stamp means since the beginning, so every beam that still exists is reported.
    record->stamp[0] = 0;
    changed.clear();
    enumerate(record, &changed);
    EXPECT_EQ(changed, (std::vector{old, made}));

    // The last group holds both numbers: the second in its first four digits (0002), the first in
    // the other eight (00000001). A digit anywhere in front makes the text no stamp, and it is
    // read as (0, 0).
    EXPECT_EQ(EncodeStaticPairGuid(1, 2), "00000000-0000-0000-0000-000200000001");
    EXPECT_EQ(ModIdsFromStamp("00000000-0000-0000-0000-000200000001"), std::pair(1, 2));
    EXPECT_EQ(ModIdsFromStamp("10000000-0000-0000-0000-000200000001"), std::pair(0, 0));
}

TEST(NetProperties, AreReadByNameAndInPages) {
    System system;
    system.NewModel();
    const int id = create(beam());
    // The type decides which of the three values counts, so the calls below leave the other two at
    // zero or empty. The result of the export is passed on, as it tells more than success.
    const auto set = [&](const std::string& name, int type, int integer, double number, const char* text) {
        dotPropertyEntry_t entry{};
        dotWrite(entry.name, name);
        entry.type = type;
        entry.id = id;
        entry.integer = integer;
        entry.number = number;
        dotWrite(entry.text, text);
        return dotExportSetProperty(&entry);
    };
    for (int i = 0; i < 23; ++i) EXPECT_EQ(set("n" + std::to_string(i), DOT_INTEGER, i, 0, ""), 1);
    set("__hidden", DOT_INTEGER, 1, 0, "");
    EXPECT_EQ(set("a name that is longer than it may be", DOT_DOUBLE, 0, -2.9, ""), 1);
    // The same value a second time gives 2 instead of 1: the property is there and nothing had to
    // change.
    EXPECT_EQ(set("a name that is longer than it may be", DOT_DOUBLE, 0, -2.9, ""), 2);
    EXPECT_EQ(set("x", 5, 0, 0, ""), 0);

    dotPropertyQuery_t query{};
    // This is just the beginning of the long name, yet the property is found, because names are
    // cut to the room they have.
    dotWrite(query.names[0], "a name that is longer");
    dotWrite(query.names[1], "missing");
    query.id = id;
    // A count beyond the room for names does no harm; the two names given are answered as usual.
    query.count = 2'000'000'000;
    EXPECT_EQ(dotExportGetProperties(&query), 1);
    // The stored number is -2.9 and the query asks for an integer, so it is cut towards zero and
    // not rounded to -3.
    EXPECT_EQ(query.integers[0], -2);
    EXPECT_EQ(std::pair(query.found[0], query.found[1]), std::pair(1, 0));

    std::string pages;
    query.mode = 2;
    query.isFirst = 1;
    // isFirst begins the list and must be off for the next pages, or the first ten would come
    // again without end.
    while (dotExportGetProperties(&query)) {
        pages += std::to_string(query.count) + ' ';
        query.isFirst = 0;
    }
    // The pages add up to 23, the number of properties from n0 to n22, so the one that begins with
    // two underscores isn't listed.
    EXPECT_EQ(pages, "10 10 3 ");
    query.isFirst = 1;
    dotExportGetProperties(&query);
    // A list for the beam is under way at this point. Asking with id 0 must fail rather than hand
    // out its pages.
    query.id = 0;
    EXPECT_EQ(dotExportGetProperties(&query), 0) << "not what another caller has left";

    dotPropertyQuery_t report{};
    report.id = id;
    report.mode = 1;
    report.type = DOT_DOUBLE;
    dotWrite(report.names[0], "LENGTH");
    EXPECT_EQ(dotExportGetProperties(&report), 1);
    EXPECT_NEAR(report.doubles[0], 6000, 0.1);
    dotWrite(report.names[0], "NUMBER");
    EXPECT_EQ(std::pair(dotExportGetProperties(&report), report.doubles[0]), std::pair(1, 1.0));
    // A computed value isn't cut to fit as the stored one was: asking for a length as an integer
    // is refused, and the log names its real type.
    report.type = DOT_INTEGER;
    dotWrite(report.names[0], "LENGTH");
    EXPECT_EQ(dotExportGetProperties(&report), 0);
    EXPECT_NE(system.TakeLog().find("\"LENGTH\" is a number (1)"), std::string::npos);
}

TEST(NetSolids, StandInTheWorkPlane) {
    System system;
    system.NewModel();
    // The plate is made before the work plane is set, so its corners are global coordinates.
    const int id = create(recordsOf(DOT_CONTOUR_PLATE, "PL20", "S235JR", {{0, 0, 0}, {2000, 0, 0}, {2000, 1000, 0}, {0, 1000, 0}}));
    // x of the work plane is up, y as it was
    dotTransformationPlaneRecord_s plane{};
    // Local x points along global z and local z along negative global x, with the origin at x =
    // 100. The other matrix is the exact inverse: global x = 0 becomes local z = 100, and x = 2000
    // becomes -1900.
    plane.toGlobal = {{{0, 0, -1}, {0, 1, 0}, {1, 0, 0}}, {100, 0, 0}};
    plane.toLocal = {{{0, 0, 1}, {0, 1, 0}, {-1, 0, 0}}, {0, 0, 100}};
    const geometry::SystemScope kept(geometry::Current());
    ASSERT_EQ(dotExportSetTransformationPlane(&plane), 1);
    // The two matrices no longer undo each other, and such a pair is refused.
    plane.toLocal.r[0][0] = 5;
    EXPECT_EQ(dotExportSetTransformationPlane(&plane), 0);

    auto solid = std::make_unique<dotSolidRecord_s>();
    solid->id = id;
    solid->type = 2;
    solid->query = 5;
    EXPECT_EQ(dotExportGetSolid(solid.get()), 1);
    // The plate reaches from -1900 to 100 in local z, so the upper corner of its box has z = 100.
    EXPECT_NEAR(solid->corner.z, 100, 0.01);
    EXPECT_NEAR(solid->corner.y, 1000, 0.01);
    solid->query = 8;
    // A plate has 12 edges. Starting at number 2 leaves 10 of them.
    solid->firstEdge = 2;
    dotExportGetSolid(solid.get());
    EXPECT_EQ(std::pair(solid->edgeCount, solid->result), std::pair(10, 5));

    Vector_c *vertices = nullptr, *normals = nullptr;
    int32_t *index = nullptr, vertexCount = 0, faceCount = 0, indexCount = 0;
    // The arrays are allocated by the call and belong to the caller, who gives them back with free
    // at the end.
    dotExportGetSolid2(id, 2, 0, 0, 0, 6, &vertices, &vertexCount, &normals, &faceCount, &index, &indexCount);
    // Faces don't share vertices: six faces with four each make 24. The index has two numbers for
    // each face, of which the first tells where its vertices begin.
    ASSERT_EQ(std::tuple(vertexCount, faceCount, indexCount), std::tuple(24, 6, 12));
    for (int face = 0; face < faceCount; ++face) {  // the normal is that of the face's own points
        const Vector_c* p = vertices + index[2 * face];
        const Vector_c a{p[1].x - p[0].x, p[1].y - p[0].y, p[1].z - p[0].z}, n = normals[face];
        // An edge of the face stands at a right angle to its normal, so their product is zero. A
        // normal that belonged to another face would be found out here.
        EXPECT_NEAR(a.x * n.x + a.y * n.y + a.z * n.z, 0, 0.01);
    }
    for (void* memory : std::initializer_list<void*>{vertices, normals, index}) std::free(memory);
}

TEST(NetObjects, AreMovedCopiedSplitAndJoined) {
    System system;
    system.NewModel();
    const int id = create(beam());
    dotManipulation_t work{};
    work.object.id = id;
    work.operation = DOT_COPY;
    // For a copy this is the shift: 3000 up, so the far end (0, 6000, 0) appears at (0, 6000,
    // 3000).
    work.from[0] = {0, 0, 3000};
    EXPECT_EQ(dotExportManipulateObject(&work), 1);
    const int copy = work.result.id;
    EXPECT_EQ(select(copy).points.points.Get(1), (Vector_c{0, 6000, 3000}));

    work.operation = DOT_MOVE_BY_SYSTEMS;  // a quarter turn about z
    // Each system is given by an origin and the directions of its x and y. The origins are cleared
    // because the first still holds the shift of the copy.
    work.from[0] = work.to[0] = {};
    work.from[1] = {1, 0, 0};
    work.from[2] = {0, 1, 0};
    work.to[1] = {0, 1, 0};
    work.to[2] = {-1, 0, 0};
    EXPECT_EQ(dotExportManipulateObject(&work), 1);
    // The new y direction is (-1, 0, 0), so the end at y = 6000 lands at x = -6000.
    EXPECT_NEAR(select(id).points.points.x[1], -6000, 0.01);

    work.object.id = copy;
    work.operation = DOT_SPLIT;
    // Here the same field is the point to cut at. The copy keeps the 2000 up to it, and the result
    // is the new part with the other 4000.
    work.from[0] = {0, 2000, 3000};
    EXPECT_EQ(dotExportManipulateObject(&work), 1);
    EXPECT_NEAR(models().GetLength(copy), 2000, 0.1);
    work.partner = work.result;
    work.operation = DOT_COMBINE_PARTS;
    EXPECT_GT(dotExportManipulateObject(&work), 0);
    EXPECT_NEAR(models().GetLength(copy), 6000, 0.1);
    // The first beam has been turned and doesn't continue the copy, so the two can't be joined.
    work.partner.id = id;
    EXPECT_EQ(dotExportManipulateObject(&work), 0);
    work.operation = 9;
    EXPECT_EQ(dotExportManipulateObject(&work), 0);
}

TEST(NetObjects, ThrowTheirShadowIntoTheWorkPlane) {
    System system;
    system.NewModel();
    // Two plates beside each other, far from the origin
    auto shadow = std::make_unique<dotShadowArea_t>();
    // The plates are 2000 wide and begin 3000 apart, which leaves a gap of 1000. At 5e6 single
    // precision moves in steps of 0.5, so the tolerance of 0.1 below would notice a loss of
    // digits.
    for (const double x : {5e6, 5e6 + 3000})
        shadow->ids[shadow->count++] =
            create(recordsOf(DOT_CONTOUR_PLATE, "PL20", "S235JR", {{x, 0, 0}, {x + 2000, 0, 0}, {x + 2000, 1000, 0}, {x, 1000, 0}}));
    shadow->client = {{9, 9}};
    ASSERT_EQ(dotExportShadowArea(shadow.get()), 1);
    EXPECT_EQ(shadow->polygonCount, 2);
    // Two polygons with one loop each, then four corners for each loop.
    EXPECT_EQ(dotTakeClientInts(shadow->client), (std::vector<int32_t>{1, 1, 4, 4}));
    ASSERT_EQ(dotExportShadowAreaComplement(shadow.get()), 1);
    EXPECT_EQ(shadow->polygonCount, 1);
    double width = 0;
    // Measures from the right edge of the first plate to the rightmost point of the complement, so
    // just the gap is counted: 1000.
    for (const Vector_c& p : dotTakeClientPoints(shadow->client)) width = std::max(width, p.x - 5e6 - 2000);
    EXPECT_NEAR(width, 1000, 0.1);
    // The count is far beyond the ids a record has room for, and the call still succeeds.
    shadow->count = 2'000'000'000;
    EXPECT_EQ(dotExportShadowArea(shadow.get()), 1);
    dotTakeClientInts(shadow->client);
}

TEST(NetMeshes, KeepTheirHolesOnTheWay) {
    // The first loop is the outline of the face and the second a square hole within it.
    const geometry::PolymeshFace_t face{{0, 1, 2, 3}, {{4, 5, 6, 7}}};
    const geometry::Polymesh_c mesh({{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}, {3, 3, 0}, {3, 6, 0}, {6, 6, 0}, {6, 3, 0}}, {face});
    dotPolymeshTransfer_t record{0, 0, 0, {{1, 1}}};
    dotPolymeshesToLists({&mesh}, record);
    EXPECT_EQ(std::tuple(record.nPolymeshes, record.faceCount, record.loopCount), std::tuple(1, 1, 2));
    std::vector<int32_t> ints = dotEnterClient(record.client).ints;
    // One face and 8 vertices, then for the face its 2 loops, their 4 and 4 points, and the vertex
    // numbers of both loops in order.
    EXPECT_EQ(ints, (std::vector<int32_t>{1, 8, 2, 4, 4, 0, 1, 2, 3, 4, 5, 6, 7}));
    // On the way back the two leading counts are left out, so the list begins with the loops of
    // the face. The points still wait under the same key.
    dotPutClientInts(record.client, std::vector(ints.begin() + 2, ints.end()));
    const auto back = dotPolymeshFromLists(record);
    ASSERT_TRUE(back);
    EXPECT_EQ(back->GetVertexCount(), 8u);
    EXPECT_EQ(back->GetInnerLoopCount(0), 1u);
    EXPECT_FALSE(dotHasClient(record.client));
}

TEST(NetColours, AreThoseOfTheViews) {
    System system;
    system.NewModel();
    Records_s green = beam();
    // Replaces the 7 that the helper puts in, as the colour follows from this class: 3 is green.
    dotWrite(green.part.group, "3");
    int32_t id = create(green);
    std::array<double, 4> colour{};
    ASSERT_TRUE(id && dotExportGetColorRepresentationForObject(&id, colour.data()));
    EXPECT_EQ(colour, (std::array<double, 4>{0, 1, 0, 1})) << "by its class, and opaque";
}

TEST(NetOptions, TravelInChunksOfText) {
    System system;
    const std::string text = std::string(85, 'a') + std::string(85, 'b');
    dotAdvancedOptionRecord_s option{};
    dotWrite(option.name, "NET_TEST_OPTION");
    option.type = 2;
    // 170 letters are sent in pieces of 80, 80 and 10. The numbers count from 1, and the minus
    // sign on the third marks it as the last.
    const std::pair<int, std::string> chunks[] = {{1, text.substr(0, 80)}, {2, text.substr(80, 80)}, {-3, text.substr(160)}};
    for (const auto& [number, part] : chunks) {
        option.chunk = number;
        dotWrite(option.text, part);
        dotExportSetAdvancedOption(&option);
    }
    std::string read;
    for (int chunk = 0; chunk < 3; ++chunk) {
        // Reading counts from 0, and the call overwrites the field with whether more text follows:
        // 1, 1, 0. It therefore has to be set anew in each pass.
        option.chunk = chunk;
        EXPECT_EQ(dotExportGetAdvancedOption(&option), 1);
        EXPECT_EQ(option.chunk, chunk < 2);
        read += dotRead(option.text);
    }
    EXPECT_EQ(read, text);
    option.chunk = -9;
    EXPECT_EQ(dotExportGetAdvancedOption(&option), 1);
}

TEST(NetInterfaces, TheLastOneMadeAnswersWhileItLives) {
    System system;
    dotPluginInterface_ci* const first = GetCurrentPluginInterface();
    ASSERT_TRUE(first);
    // The inner one is made second and so becomes the current one.
    auto outer = std::make_unique<dotPluginInterface_ci>(), inner = std::make_unique<dotPluginInterface_ci>();
    // Removing the older one first must not disturb the current one, and later the answer has to
    // fall back to the first interface, not to this one that is gone.
    outer.reset();  // not the top one
    EXPECT_EQ(GetCurrentPluginInterface(), inner.get());
    inner.reset();
    EXPECT_EQ(GetCurrentPluginInterface(), first);
}
