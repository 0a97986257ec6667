/*
 * Moves the two ends of a part through the exported calls, in the order select, overwrite points 0
 * and 1, modify, commit; a step that doesn't return 1 fails the test but doesn't stop it.
 */
#pragma once

#include <gtest/gtest.h>

#include "openapi/model/core_interface.h"
#include "openapi/model/part_exports.h"

VG_EXPORT int dotExportCommitChanges(const char* comment);

// As a .NET program changes the ends of a part
inline void SetEndsByProgram(int id, const Vector_c& start, const Vector_c& end) {
    dotContour_t points{};
    dotPart_t part{};
    part.head.object.id = id;
    EXPECT_EQ(dotExportSelectPart(&points, &part), 1);
    points.points.Set(0, start);
    points.points.Set(1, end);
    EXPECT_EQ(dotExportModifyPart(&points, &part), 1);
    EXPECT_EQ(dotExportCommitChanges("ends"), 1);
}
