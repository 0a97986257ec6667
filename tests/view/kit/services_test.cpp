/*
 * Runs a runtime's memory inspector, its vectors and strings, and a table service, and judges them
 * mostly by the text they print. The fixture routes the runtime's output into one string that
 * outlives each test, so it is cleared at the start and again before every report. Blocks are told
 * apart by the name and number passed along with each call.
 */
#include <gtest/gtest.h>

#include <array>
#include <cstring>

#include "tables/tabra.h"
#include "view/kit/dx3d_memory.h"
#include "view/kit/dx3d_runtime.h"
#include "view/kit/dx3d_tables.h"

namespace {

std::string printed;

class KitServices : public testing::Test {
protected:
    KitServices() {
        printed.clear();
        runtime.setOutputCallback([](int length, const char* text) { printed.append(text, length); });
    }
    ~KitServices() override {
        runtime.destroyMemInspector(inspector);
        dx3dConfigureRuntime(false, false, &dx3dDefaultMemoryHandler()).setOutputCallback(nullptr);
    }
    std::string report() {
        printed.clear();
        inspector->report();
        return printed;
    }
    // Declared ahead of the inspector, which is made from it while the members are initialised.
    IDxCRT& runtime = dx3dConfigureRuntime(true, false, &dx3dDefaultMemoryHandler());
    IDxRuntimeMemInspector* inspector = runtime.createMemInspector();
};

}  // namespace

TEST_F(KitServices, AnInspectorFollowsEveryBlock) {
    // The total adds up both requests, 512 + 1536 = 2048, so two allocations average 1024, while
    // current and max show 1536.
    void* kept = runtime.realloc(runtime.malloc(512, 1, "a", 1), 1536, 1, "a", 1);
    // Freed under another name than it was allocated with: the mismatch is printed, yet b still
    // drops to 0 in use.
    runtime.free(runtime.malloc(123456, 2, "b", 2), 3, "c", 3);
    EXPECT_EQ(printed, "**Error: runtime collide at malloc/free pair:\n  malloc at b(2);\n  free   at c(3);\n");
    EXPECT_TRUE(
        report().ends_with(",  1.536 Kb 1 a(1)\n"
                           "current  1.536 Kb max  1.536 Kb total  2.048 Kb averagesize  1.024 Kb a(1).\n"
                           "current      0 b  max  123.4 Kb total  123.4 Kb averagesize  123.4 Kb b(2).\n"))
        << printed;
    runtime.free(kept, 1, "a", 4);
    EXPECT_EQ(dx3dFormatByteCount(500), "   500 b ");
}

TEST_F(KitServices, VectorsAndStringsGiveBackWhatTheyTake) {
    struct Planes : IDxAutoVectorCB {
        void construct(void* element) override { std::memset(element, 0, 32); }
        void destruct(void*) override {}
        int assign(void* element, const void* source) override {
            std::memcpy(element, source, 32);
            return 0;
        }
    } planes;
    IDxAutoVector* vector = runtime.createAutoVector(&planes, 32);
    for (double i = 0; i < 33; ++i) vector->pushBack(std::array{i, 0.0, 0.0, 0.0}.data(), "v", 1);
    // 33 elements of 32 bytes need 1056 bytes; the block has room for 64.
    EXPECT_NE(report().find("2.048 Kb 0 v(1)"), std::string::npos) << "the 33rd lies outside";
    EXPECT_TRUE(vector->erase(0));
    // The last element fills the gap; had the rest moved up, 1 would stand here.
    EXPECT_EQ(*static_cast<double*>(vector->at(0)), 32);
    EXPECT_EQ(vector->at(32), nullptr);

    IDxString* text = runtime.createString("ab", -1, "s", 1);
    text->appendInt(-5);
    // The string is its own source here: "ab-5" doubles to 8 bytes.
    text->appendString(text);
    IDxString* copy = text->clone();
    EXPECT_TRUE(copy->equalsBytes(8, "ab-5ab-5") && copy->equals(text));
    copy->release();
    runtime.destroyObject(text);
    EXPECT_EQ(report().find("in use"), std::string::npos);
    runtime.destroyObject(vector);
}

TEST_F(KitServices, TablesThatWereLeftOpenAreReportedAndClosed) {
    IDxTabraDb* tables = dx3dCreateTabraService(true);
    const TableDef_s sizes{5, 5};
    const FieldDef_s fields[] = {{0, 4}, {100, 0}}, unknown[] = {{7, 4}, {100, 0}};
    EXPECT_EQ(tables->createtable(&sizes, unknown, "t", 1), nullptr);
    void* table = tables->createtable(&sizes, fields, "t", 2);
    void* cursor = tables->opencursor_all(table, "t", 3);
    EXPECT_EQ(tables->closecursor(cursor), 0);
    EXPECT_EQ(tables->closecursor(cursor), -932);
    tables->opencursor_all(table, "t", 4);
    printed.clear();
    // The first cursor was closed, so only the second is reported, and before its table.
    dx3dStopTabraService(tables);
    EXPECT_EQ(printed, "**Error: tabra cursor not closed; created at t(4)\r\n**Error: tabra table not closed; created at t(2)\r\n");
}
