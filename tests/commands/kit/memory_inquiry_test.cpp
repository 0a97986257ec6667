/*
 * Creates a pool with a name and checks that the memory inquiry lists it for "allocators" but not
 * for "Allocators", as case matters.
 */
#include <gtest/gtest.h>

#include "base/tools/allocator.h"
#include "support/system.h"

TEST(MemoryInquiry, ReportsPools) {
    System system;
    allocator_t* pool = allocatorCreate(16, 10, false, "pool of the test", 1);
    system.Run("acmd_inq_mem", "Allocators");
    EXPECT_EQ(system.TakeLog().find("pool of the test"), std::string::npos);
    system.Run("acmd_inq_mem", "allocators");
    EXPECT_NE(system.TakeLog().find("pool of the test"), std::string::npos);
    allocatorDestroy(pool);
}
