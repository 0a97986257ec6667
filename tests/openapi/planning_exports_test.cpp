// What .NET code plans with: loads, tasks, trees of places, pours.

#include <gtest/gtest.h>

#include "analysis/loads/current_load_group.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/crud.h"
#include "openapi/model/hierarchy_exports.h"
#include "openapi/model/load_exports.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/pour_exports.h"
#include "openapi/model/solid_records.h"
#include "openapi/model/task_exports.h"
#include "support/system.h"

// Checks exported functions by passing records in and comparing what comes back. Each test builds
// its own System and an empty model, fills a record and calls a create export, which answers 1 on
// success and leaves the new id in head.object.id. That id then drives the later select, modify
// and delete calls, so the steps inside a test depend on their order. Reading mostly goes through
// a second, zeroed record, so that a field left unwritten can't pass for a good one. Some results
// are checked past the exports, through models() and the product model.
VG_EXPORT int dotExportDeleteObject(dotIdentifier_t*);
VG_EXPORT int dotExportGetIntersectionSolid(dotIntersectionSolidRecord_s*);

namespace {

// Makes a beam 6000 long in the x direction and gives its id, or 0 if the export refuses it.
// Different y values keep several beams of one test apart.
int beam(double y = 0) {
    dotContour_t contour{};
    dotPart_t record{};
    record.head.type = DOT_BEAM;
    dotWrite(record.profile, "HEA300");
    dotWrite(record.material, "S235JR");
    contour.nPoints = dotWritePoints(std::vector<Vector_c>{{0, y, 0}, {6000, y, 0}}, contour.points);
    // The id is taken from the record after the call, because the export writes it there.
    return dotExportCreatePart(&contour, &record) ? record.head.object.id : 0;
}

// The load exports take a load and its values as two separate pointers. Keeping both together lets
// create, modify and select run through Do on the same pair, and lets an export change either
// half.
struct Load_s {
    dotLoad_t load{};
    dotLoadValues_t values{};
    int Do(int (*deed)(dotLoad_t*, dotLoadValues_t*)) { return deed(&load, &values); }
};
// Copies only the id and the type into a fresh record, so everything else in the result must come
// from the select itself. The type is needed as well as the id: a wrong one makes the select fail.
Load_s selectLoad(const Load_s& of) {
    Load_s read;
    read.load.head.object.id = of.load.head.object.id;
    read.load.head.type = of.load.head.type;
    EXPECT_EQ(read.Do(dotExportSelectLoad), 1);
    return read;
}

}  // namespace

TEST(NetLoads, OfAllKindsComeBackAsTheyWereGiven) {
    System system;
    system.NewModel();
    dotLoadGroup_t group{};
    dotWrite(group.name, "SNOW");
    group.kind = 1;
    group.direction = 3;
    group.colour = 4;
    group.compatible = 2;
    ASSERT_EQ(dotExportCreateLoadGroup(&group), 1);
    const int girder = beam();
    const std::vector<Vector_c> polygon{{0, 0, 0}, {6000, 0, 0}, {6000, 4000, 0}, {0, 4000, 0}};
    // Each pair is a load type with the number of points given for it, which is also the number a
    // select must report. The first entry spells out std::pair so that the type of the braced list
    // can be deduced.
    for (const auto& [type, points] :
         {std::pair(DOT_POINT_LOAD, 1), {DOT_LINE_LOAD, 2}, {DOT_AREA_LOAD, 3}, {DOT_UNIFORM_LOAD, 4}, {DOT_TEMPERATURE_LOAD, 2}}) {
        Load_s given;
        dotLoad_t& load = given.load;
        dotLoadValues_t& values = given.values;
        load.head.type = type;
        load.attachedTo.id = girder;
        load.reach = {10, 20, 30};
        load.spanning = 1;
        load.primaryAxis = {0, 1, 0};
        dotWrite(load.filter, "BEAM");
        // Takes the leading corners of the polygon: 2 points give the edge from (0, 0, 0) to
        // (6000, 0, 0), 4 the whole rectangle.
        values.nPoints = dotWritePoints(std::span(polygon).first(points), values.points);
        values.magnitudes[0] = {0, 0, -5000};
        values.magnitudes[1] = {0, 0, -3000};
        values.magnitudes[2] = {0, 0, -3000};
        values.moment = {1, 2, 3};
        values.temperatures[1] = 25;
        values.form = 1002;
        values.distances[1] = 400;
        values.torsions[1] = 6;
        ASSERT_EQ(given.Do(dotExportCreateLoad), 1) << type;
        // Creating a uniform load changes the caller's own record: 4 points go in and the count
        // stands at 5 afterwards. A select still reports 4, also after the modify further down,
        // which sends the record with its changed count.
        if (type == DOT_UNIFORM_LOAD) {
            EXPECT_EQ(values.nPoints, 5);
        }

        Load_s read = selectLoad(given);
        EXPECT_EQ(read.values.nPoints, points);
        // Attachment and group were left at zero when the load was created. They come back as 4001
        // and as the current load group, so zero is replaced by a default for both.
        EXPECT_EQ(std::tuple(read.load.attachedTo.id, read.load.attachment, read.load.group.id, read.load.reach, dotRead(read.load.filter)),
                  std::tuple(girder, 4001, diaGetCurrentLoadGroup(), load.reach, "BEAM"));
        if (type == DOT_TEMPERATURE_LOAD) {
            EXPECT_EQ(read.values.temperatures[1], 25);
        }
        if (type != DOT_TEMPERATURE_LOAD) {
            EXPECT_EQ(read.values.magnitudes[0], values.magnitudes[0]);
        }
        if (type == DOT_POINT_LOAD) {
            EXPECT_EQ(read.values.moment, values.moment);
        }
        // Only the magnitudes 0 to 2 were filled in. The one at index 3 went in as zero and must
        // come back as (0, 0, -5000).
        if (type == DOT_AREA_LOAD) {
            EXPECT_EQ(read.values.magnitudes[3], (Vector_c{0, 0, -5000}));
        }
        if (type == DOT_LINE_LOAD) {
            EXPECT_EQ(std::tuple(read.values.magnitudes[1], read.values.distances[1], read.values.torsions[1], read.values.form),
                      std::tuple(values.magnitudes[1], 400, 6, 1002));
        }

        // Moves the load from the current group into SNOW and shifts its first point from x = 0 to
        // 100. The move also matters after the loop, where deleting SNOW must take these loads
        // with it.
        given.load.group.id = group.head.object.id;
        values.points.x[0] = 100;
        ASSERT_EQ(given.Do(dotExportModifyLoad), 1) << type;
        read = selectLoad(given);
        EXPECT_EQ(std::tuple(read.load.group.id, read.values.nPoints, read.values.points.x[0]),
                  std::tuple(group.head.object.id, points, 100));
        // A type that is no load must be refused although the id is valid. The refusal also writes
        // the message looked for after the loop. Nothing has to be put back, since each pass
        // starts with a new record.
        given.load.head.type = DOT_GRID;
        EXPECT_EQ(given.Do(dotExportSelectLoad), 0);
    }
    EXPECT_NE(system.TakeLog().find("Erroneous Type for the Load"), std::string::npos);
    dotLoadGroup_t back{};
    back.head.object.id = group.head.object.id;
    ASSERT_EQ(dotExportSelectLoadGroup(&back), 1);
    EXPECT_EQ(std::tuple(dotRead(back.name), back.kind, back.direction, back.colour, back.compatible), std::tuple("SNOW", 1, 3, 4, 2));
    EXPECT_EQ(dotExportDeleteObject(&back.head.object), 1);
    // All five loads were moved into this group, so none may be listed for it once it is gone. The
    // check after it looks at the stored objects and shows that the point load is deleted, not
    // merely detached.
    EXPECT_TRUE(models().GetLoadsOfGroup(back.head.object.id).empty());
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_POINT_LOAD).size(), 0u) << "its loads go, too";
}

TEST(NetTasks, HaveObjectsWorkTypesAndAnOrder) {
    System system;
    system.NewModel();
    dotTaskWorktype_t workType{};
    dotWrite(workType.name, "Erection");
    ASSERT_EQ(dotExportCreateTaskWorktype(&workType), 1);
    // Tasks made here differ only in their name. The work type has to exist already, as its id is
    // written into each of them.
    const auto create = [&](const std::string& name) {
        dotTask_t task{};
        dotWrite(task.name, name);
        dotWrite(task.contractor, "Own");
        // Comes back as 0, while the 1 in isLocal comes back as 1, so this value is not simply
        // handed through.
        task.isCritical = 2;
        task.isLocal = 1;
        task.completeness = 40;
        task.plannedStart = 1'700'000'000;
        task.plannedWork = 12.5;
        task.workType = workType.head.object.id;
        EXPECT_EQ(dotExportCreateTask(&task), 1);
        return task.head.object.id;
    };
    // One character more than a name keeps: of the 255 given, 254 are read back, and the create
    // still succeeds.
    const int first = create(std::string(255, 'x')), second = create("Second");
    const auto select = [](int id) {
        dotTask_t task{};
        task.head.object.id = id;
        EXPECT_EQ(dotExportSelectTask(&task), 1);
        return task;
    };
    dotTask_t task = select(first);
    EXPECT_EQ(std::tuple(dotRead(task.name).size(), task.isCritical, task.isLocal, task.completeness, task.plannedStart, task.plannedWork),
              std::tuple(254u, 0, 1, 40, 1'700'000'000, 12.5));
    EXPECT_EQ(task.workType, workType.head.object.id);
    // A zero in a modify clears the work type; it doesn't mean that the old one stays.
    task.workType = 0;
    EXPECT_EQ(dotExportModifyTask(&task), 1);
    EXPECT_EQ(select(first).workType, 0);

    // make_unique zeroes the record, so operation starts at 0, which attaches. Operation 1
    // detaches: with count 1 only objects[0] goes and the second beam remains. Operation 2 is
    // refused.
    auto objects = std::make_unique<dotTaskObjectAttach_t>();
    objects->head.object.id = first;
    objects->count = 2;
    objects->objects[0] = beam();
    objects->objects[1] = beam(3000);
    EXPECT_EQ(dotExportTaskObjectAttach(objects.get()), 1);
    objects->operation = 1;
    objects->count = 1;
    EXPECT_EQ(dotExportTaskObjectAttach(objects.get()), 1);
    EXPECT_EQ(models().CreateTaskService()->ObjectsOf(first), Ids_t{objects->objects[1]});
    objects->operation = 2;
    EXPECT_EQ(dotExportTaskObjectAttach(objects.get()), 0);

    dotTaskDependency_t order{};
    order.first = first;
    order.second = second;
    order.kind = 1;
    order.lag = 3;
    order.isLocal = 1;
    ASSERT_EQ(dotExportCreateTaskDependency(&order), 1);
    dotTaskDependency_t back{};
    back.head.object.id = order.head.object.id;
    ASSERT_EQ(dotExportSelectTaskDependency(&back), 1);
    EXPECT_EQ(std::tuple(back.first, back.second, back.kind, back.lag, back.isLocal), std::tuple(first, second, 1, 3, 1));
    // With first before second already stored, the reverse as a second dependency would close a
    // circle, so the create fails. The modify passes, because the record still carries the id of
    // the stored dependency: its direction is replaced, and only one link remains.
    std::swap(order.first, order.second);
    EXPECT_EQ(dotExportCreateTaskDependency(&order), 0) << "they would wait for each other";
    EXPECT_EQ(dotExportModifyTaskDependency(&order), 1) << "turned round";
}

TEST(NetHierarchies, AreTreesOfNodesWithObjects) {
    System system;
    system.NewModel();
    // The operation stays 0 in the zeroed record, and this makes the export create a definition.
    auto definition = std::make_unique<dotHierarchicDefinition_t>();
    dotWrite(definition->name, "FLOOR");
    dotWrite(definition->text, "one");
    dotWrite(definition->text2, "two");
    definition->kind = 2;
    definition->flag = 9;
    ASSERT_EQ(dotExportHierarchicDefinition(definition.get()), 1);
    const int floor = definition->head.object.id;
    auto read = std::make_unique<dotHierarchicDefinition_t>();
    read->operation = DOT_HIERARCHIC_SELECT;
    read->head.object.id = floor;
    ASSERT_EQ(dotExportHierarchicDefinition(read.get()), 1);
    // The flag went in as 9 and comes back as 1, so only whether it is set survives.
    EXPECT_EQ(std::tuple(dotRead(read->name), dotRead(read->text), dotRead(read->text2), read->kind, read->flag, read->count),
              std::tuple("FLOOR", "one", "two", 2, 1, 0));
    // No object of this model has been given this id by the test, and a father that can't be found
    // must make the call fail.
    definition->father = 12345;
    EXPECT_EQ(dotExportHierarchicDefinition(definition.get()), 0);

    coHierarchicObject_c many;  // with more objects than a record has room for
    ASSERT_TRUE(many.Select(floor));
    for (int i = 0; i < 2050; ++i) many.Record().objects.push_back(models().StorePoint({0, 0, double(i)}));
    ASSERT_TRUE(many.Modify());
    // The select succeeds although the record can't hold all 2050 objects. Sending that same
    // shortened record back as a modify must not cut the stored list down to the part that fitted.
    ASSERT_EQ(dotExportHierarchicDefinition(read.get()), 1);
    read->operation = DOT_HIERARCHIC_MODIFY;
    EXPECT_EQ(dotExportHierarchicDefinition(read.get()), 1);
    ASSERT_TRUE(many.Select(floor));
    EXPECT_EQ(many.Record().objects.size(), 2050u);

    const int a = beam(), b = beam(3000), c = beam(6000);
    // Returns the whole record rather than the id, so that a caller can go on to modify the node
    // with it. The children must fit into the fixed array, as the copy doesn't check.
    const auto create = [&](const char* name, int father, const Ids_t& children) {
        auto node = std::make_unique<dotHierarchicObject_t>();
        dotWrite(node->name, name);
        node->definition = floor;
        node->father = father;
        node->count = int(children.size());
        std::ranges::copy(children, node->children);
        EXPECT_EQ(dotExportHierarchicObject(node.get()), 1);
        return node;
    };
    const auto house = create("House", 0, {b, c});
    const int houseId = house->head.object.id, cellar = create("Cellar", houseId, {})->head.object.id;
    const auto childrenOf = [&](int id) {
        auto node = std::make_unique<dotHierarchicObject_t>();
        node->operation = DOT_HIERARCHIC_SELECT;
        node->head.object.id = id;
        EXPECT_EQ(dotExportHierarchicObject(node.get()), 1);
        return Ids_t(node->children, node->children + node->count);
    };
    // The cellar was never listed as a child; naming the house as its father is enough to add it.
    EXPECT_EQ(childrenOf(houseId), (Ids_t{b, c, cellar}));
    // A modify replaces the list of children, but the order sent is not the order kept. From b, c,
    // cellar and the new a, b, cellar comes b, a, cellar: b keeps its place, c goes, a follows b,
    // and the child node stays last.
    house->operation = DOT_HIERARCHIC_MODIFY;
    house->count = 3;
    house->children[0] = a;
    house->children[1] = b;
    house->children[2] = cellar;
    EXPECT_EQ(dotExportHierarchicObject(house.get()), 1);
    EXPECT_EQ(childrenOf(houseId), (Ids_t{b, a, cellar}));

    // Operation 0 adds children. The cellar is already below the house, so taking the house as its
    // child would close a circle.
    auto children = std::make_unique<dotHierarchicChildren_t>();
    children->head.object.id = cellar;
    children->count = 1;
    children->children[0] = houseId;
    EXPECT_EQ(dotExportHierarchicObjectChildrenOperation(children.get()), 0) << "the house stands on it";
    children->head.object.id = houseId;
    children->children[0] = a;
    // Operation 3 takes the listed children out and leaves the others in their order.
    children->operation = 3;
    EXPECT_EQ(dotExportHierarchicObjectChildrenOperation(children.get()), 1);
    EXPECT_EQ(childrenOf(houseId), (Ids_t{b, cellar}));
    // A beam can be a child but has no children itself, so its id is refused here.
    children->head.object.id = a;
    EXPECT_EQ(dotExportHierarchicObjectChildrenOperation(children.get()), 0);

    // The record still holds the children of the house when the cellar is read into it. The count
    // must drop to 0, or they would seem to belong to the cellar.
    house->operation = DOT_HIERARCHIC_SELECT;  // the same record for one node after the other
    ASSERT_EQ(dotExportHierarchicObject(house.get()), 1);
    house->head.object.id = cellar;
    ASSERT_EQ(dotExportHierarchicObject(house.get()), 1);
    EXPECT_EQ(house->count, 0);
    house->operation = DOT_HIERARCHIC_MODIFY;
    // The record now describes the cellar, so this names the node as its own father.
    house->father = cellar;
    EXPECT_EQ(dotExportHierarchicObject(house.get()), 0) << "it can't stand on itself";
}

TEST(NetPours, AreDividedByBreaks) {
    System system;
    system.NewModel();
    dotContour_t contour{};
    dotPart_t slab{};
    slab.head.type = DOT_CONTOUR_PLATE;
    slab.castUnitType = 1;
    // Set on the slab and expected again as the phase of the pour made from it.
    slab.pourPhase = 4;
    dotWrite(slab.profile, "200");
    dotWrite(slab.material, "C25/30");
    contour.nPoints = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, {4000, 0, 0}, {4000, 4000, 0}, {0, 4000, 0}}, contour.points);
    ASSERT_EQ(dotExportCreatePart(&contour, &slab), 1);
    dotPourBreak_t pourBreak{};
    pourBreak.surface = {1, 1, 1, {{8, 8}}};
    // Writes the break's surface as a 1, the number of indices, the indices, and the four points
    // they refer to; the loop 0, 1, 2, 3 gives 1, 4, 0, 1, 2, 3. The points span a rectangle at
    // the given x from y = -100 to 4100, beyond the slab's 0 to 4000 on both sides, so it cuts
    // right across.
    const auto give = [&](double x, const std::vector<int32_t>& loop) {
        std::vector<int32_t> ints{1, int32_t(loop.size())};
        ints.insert(ints.end(), loop.begin(), loop.end());
        dotPutClientInts(pourBreak.surface.client, ints);
        dotPutClientPoints(pourBreak.surface.client, {{x, -100, -500}, {x, 4100, -500}, {x, 4100, 500}, {x, -100, 500}});
    };
    // In this order the edges 0 to 2 and 1 to 3 are the diagonals of the rectangle.
    give(2000, {0, 2, 1, 3});
    EXPECT_EQ(dotExportCreatePourBreak(&pourBreak), 0) << "its edges cross";
    give(2000, {0, 1, 2, 3});
    ASSERT_EQ(dotExportCreatePourBreak(&pourBreak), 1);
    geometry::Extrema_c box;
    // At x = 2000 the break halves the slab, which reaches from 0 to 4000, so two pours are
    // related to it.
    const Ids_t pours = models().GetRelated(pourBreak.head.object.id, DB_POUR_OBJECT);
    ASSERT_EQ(pours.size(), 2u);
    dotPourObject_t pour{};
    pour.head.object.id = pours[0];
    EXPECT_EQ(dotExportSelectPourObject(&pour), 1);
    EXPECT_EQ(pour.phase, 4);
    dotIntersectionSolidRecord_s section{};  // of pours it tells whether more follows, not how many there are
    section.id = pours[0];
    section.mode = 2;
    section.type = 3;
    section.third = 1;
    section.points[0] = {0, 0, -50};
    section.points[1] = {1000, 0, -50};
    section.points[2] = {0, 1000, -50};
    // Lifts the three points that span the section plane to the middle height of the pour, so that
    // the plane surely passes through it.
    for (Vector_c& point : section.points) point.z = models().GetExtrema(pours[0], 0, box) ? (box.min.z + box.max.z) / 2 : 0;
    // The pair's constructor takes section.count by reference, so it is read after the call has
    // filled it in. A copy taken beside the call could still hold the old value.
    EXPECT_EQ(std::pair(dotExportGetIntersectionSolid(&section), section.count), std::pair(1, 3)) << "from its second point on";

    // At x = 9000 the surface lies clear of the slab. The modify still succeeds and the break can
    // still be selected, but it no longer has any pours.
    give(9000, {0, 1, 2, 3});
    EXPECT_EQ(dotExportModifyPourBreak(&pourBreak), 1);
    EXPECT_TRUE(models().GetRelated(pourBreak.head.object.id, DB_POUR_OBJECT).empty());
    ASSERT_EQ(dotExportSelectPourBreak(&pourBreak), 1);
    const std::vector<Vector_c> vertices = dotTakeClientPoints(pourBreak.surface.client);
    ASSERT_EQ(vertices.size(), 4u);
    EXPECT_EQ(vertices[0].x, 9000);
}
