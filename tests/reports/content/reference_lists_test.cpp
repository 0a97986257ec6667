// Lists of what other offices have sent.

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "fundora/file.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"
#include "support/ifc_house.h"
#include "support/system.h"

TEST(ReferenceLists, TellWhatTheFilesSay) {
    System system;
    system.NewModel();
    writeFile(system / "house.ifc", ifcHouse);
    rmReferenceObjectAggregate_c house;
    house.SetFileName(system / "house.ifc");
    ASSERT_TRUE(house.Insert());
    EXPECT_EQ(model::SubdivideReference(house.GetId()), 3);
    EXPECT_EQ(model::SubdivideReference(house.GetId()), 0) << "they are there";
    models().CommitChanges();
    tools::SaveFile(qzResolveReportPath("./test.rpt"), R"({"template": 3.0, "rows": [
        {"content": "REFERENCE_MODEL", "lines": ["{NAME} {BOUNDING_BOX_MAX_X:.0}"], "rows": [
          {"content": "REFERENCE_ASSEMBLY", "lines": [" {NAME}"], "rows": [
            {"content": "REFERENCE_OBJECT", "sort": ["NAME"], "lines": ["  {NAME} {EXTERNAL.Material}{EXTERNAL.Ventilation.Pressure_class}"]}]}]}]})");
    EXPECT_TRUE(qzRunReportTemplate("test", "./test.qzr", false, nullptr)) << qzGetReportFailure();
    EXPECT_EQ(tools::LoadFile(qzResolveReportPath("./test.qzr")).value_or(""), "house.ifc 4000\n Building A\n  Duct 7 B\n  Wall 1 Brick\n");

    EXPECT_TRUE(qzRunReportTemplate("reference_list", "./test.qzr", false, nullptr)) << qzGetReportFailure();
    const std::string delivered = tools::LoadFile(qzResolveReportPath("./test.qzr")).value_or("");
    EXPECT_NE(
        delivered.find("Wall 1                                Brick                       4000          200         3000             0\n"),
        delivered.npos)
        << delivered;

    std::string revised = ifcHouse;  // with another wall in the place of this one
    const std::string wall = "IFCWALLSTANDARDCASE('3";
    revised.replace(revised.find(wall), wall.size(), "IFCWALLSTANDARDCASE('2");
    writeFile(system / "house.ifc", revised);
    ASSERT_TRUE(model::LoadReference(house.GetId()));
    EXPECT_TRUE(qzRunReportTemplate("reference_list", "./test.qzr", false, nullptr)) << qzGetReportFailure();
    const std::string now = tools::LoadFile(qzResolveReportPath("./test.qzr")).value_or("");
    EXPECT_NE(now.find("Objects            1"), now.npos) << now << ": the duct";
}
