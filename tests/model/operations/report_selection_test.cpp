/*
 * Checks how lines of a report lead to model objects and places. Rows picked in the list dialog
 * select what their ids and GUIDs name, and two parsing functions are called directly.
 */
#include "reports/content/report_selection.h"

#include <gtest/gtest.h>

#include "base/messages/report_display.h"
#include "support/model_support.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

TEST(ReportLines, SelectTheObjectsThatTheyName) {
    System system;
    system.NewModel();
    const int a = addBeam(0), b = addBeam(1000);
    const std::string id = "Id: 00" + std::to_string(a), guid = "GUID: " + models().GetGuidText(b);
    // An id counts after a known GUID but not before one, and after an unknown GUID nothing is
    // selected. Leading zeros and the case of "Id" don't matter. An id of twenty digits is too
    // large even for 64 bits and selects nothing.
    const std::pair<std::string, std::vector<int>> lines[] = {{"Part " + id + " has no number", {a}},
                                                              {guid + " like " + id, {b, a}},
                                                              {id + " like " + guid, {b}},
                                                              {"GUID: unknown " + id, {}},
                                                              {"ID: 987654 " + id, {a}},
                                                              {"ID: 99999999999999999999", {}},
                                                              {"only " + std::to_string(a) + " id:", {}}};
    std::string report;
    for (const auto& [line, objects] : lines) report += line + "\n";
    writeFile(system / "report.txt", report);
    ASSERT_TRUE(qzShowReportInListDialog((system / "report.txt").c_str()));
    for (int row = 0; const auto& [line, objects] : lines) {
        EXPECT_TRUE(fenestra::drive::SelectRows("qz_report", "list_list", {++row}));
        EXPECT_EQ(selt_get_selected_ids(), objects) << line;
    }
    // The number in brackets becomes the second field, which is 0 without them.
    EXPECT_EQ(qzObjectsOfLine("ID: 12 (3), ID: 7"), (std::vector<qzObjectReference_s>{{12, 3}, {7, 0}}));

    // The third position has only two coordinates, so it is dropped.
    const std::vector<Vector_c> places = qzPositionsOfLine("Position: (-1.5, 2, 3) position: 4,-5,6 Position: 7, 8");
    ASSERT_EQ(places.size(), 2u);
    EXPECT_EQ(places[0].x, -1.5);
    EXPECT_EQ(places[1].y, -5);
}
