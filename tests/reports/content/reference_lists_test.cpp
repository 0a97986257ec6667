// Lists of what other offices have sent.

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "fundora/file.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"
#include "shell/startup/appl_script.h"
#include "support/ifc_house.h"
#include "support/list_text.h"
#include "support/system.h"

TEST(ReferenceLists, TellWhatTheFilesSay) {
    System system;
    system.NewModel();
    writeFile(system / "house.ifc", ifcHouse);
    rmReferenceObjectAggregate_c house;
    house.SetFileName(system / "house.ifc");
    ASSERT_TRUE(house.Insert());
    // The first call adds one assembly and two objects, which the list below prints as Building A,
    // Duct 7 and Wall 1. A second call on the same reference finds them in place and adds none.
    EXPECT_EQ(model::SubdivideReference(house.GetId()), 3);
    EXPECT_EQ(model::SubdivideReference(house.GetId()), 0) << "they are there";
    models().CommitChanges();
    // The rows nest as the objects do, model over assembly over object, and the sort on NAME puts
    // the duct before the wall. The two EXTERNAL fields stand side by side because here an object
    // has only one of them: a missing attribute prints as nothing, so the wall ends in Brick and
    // the duct in B.
    tools::SaveFile(qzResolveReportPath("./test.rpt"), R"({"template": 3.0, "rows": [
        {"content": "REFERENCE_MODEL", "lines": ["{NAME} {BOUNDING_BOX_MAX_X:.0}"], "rows": [
          {"content": "REFERENCE_ASSEMBLY", "lines": [" {NAME}"], "rows": [
            {"content": "REFERENCE_OBJECT", "sort": ["NAME"], "lines": ["  {NAME} {EXTERNAL.Material}{EXTERNAL.Ventilation.Pressure_class}"]}]}]}]})");
    EXPECT_TRUE(qzRunReportTemplate("test", "./test.qzr", false, nullptr)) << qzGetReportFailure();
    EXPECT_EQ(tools::LoadFile(qzResolveReportPath("./test.qzr")).value_or(""), "house.ifc 4000\n Building A\n  Duct 7 B\n  Wall 1 Brick\n");

    EXPECT_TRUE(qzRunReportTemplate("reference_list", "./test.qzr", false, nullptr)) << qzGetReportFailure();
    const std::string delivered = tools::LoadFile(qzResolveReportPath("./test.qzr")).value_or("");
    EXPECT_NE(squeezed(delivered).find("Wall 1 Brick 4000 200 3000 0\n"), delivered.npos) << delivered;

    std::string revised = ifcHouse;  // with another wall in the place of this one
    const std::string wall = "IFCWALLSTANDARDCASE('3";
    // Only the first match is replaced, which changes the first character of the wall's GlobalId
    // and leaves its shape and name alone. If the text were not found, replace would throw on the
    // position npos.
    revised.replace(revised.find(wall), wall.size(), "IFCWALLSTANDARDCASE('2");
    writeFile(system / "house.ifc", revised);
    ASSERT_TRUE(model::LoadReference(house.GetId()));
    EXPECT_TRUE(qzRunReportTemplate("reference_list", "./test.qzr", false, nullptr)) << qzGetReportFailure();
    const std::string now = tools::LoadFile(qzResolveReportPath("./test.qzr")).value_or("");
    // The new wall has another identity and nothing subdivides the reference again, so only the
    // duct is still found in the file and counted.
    EXPECT_NE(now.find("Objects            1"), now.npos) << now << ": the duct";
}

TEST(ReferenceLists, TellTheSizeOfWhatWasTurnedIntoTheGrid) {  // surveys look north
    System system;
    system.NewModel();
    writeFile(system / "survey.dxf",
              "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n4\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n0\nLINE\n"
              "10\n0\n20\n0\n11\n1000\n21\n1000\n0\nENDSEC\n0\nEOF\n");
    rmReferenceObjectAggregate_c survey;
    survey.SetFileName(system / "survey.dxf");
    ASSERT_TRUE(survey.Insert());
    for (const char* const line : {"action SelectAll", "action MoveRotate", "set Move/rotate rot_angle -45",
                                   "push Move/rotate dia_move_rotate_apply", "push Move/rotate dia_move_rotate_ok"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    // The line is subdivided after the turn. It runs from 0,0 to 1000,1000, so it is 1414 long,
    // and -45 degrees lay it along x: the list gives 1414 by 0 and not 1000 by 1000.
    EXPECT_EQ(model::SubdivideReference(survey.GetId()), 1);
    models().CommitChanges();
    EXPECT_TRUE(qzRunReportTemplate("reference_list", "./test.qzr", false, nullptr)) << qzGetReportFailure();
    const std::string list = squeezed(tools::LoadFile(qzResolveReportPath("./test.qzr")).value_or(""));
    EXPECT_NE(list.find("LINE 1414 0 0 0\n"), list.npos) << list;
}
