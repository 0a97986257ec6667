// Objects tell what they are, and a selection what it weighs.

#include <gtest/gtest.h>

#include <fstream>

#include "base/model_library.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/reference.h"
#include "corpa/store/store.h"
#include "dialogs/parts/part_values.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/operations/inquiry.h"
#include "reports/inquiry/history_section.h"
#include "reports/inquiry/part_report.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// A line that fails marks the test as failed and names itself, but the test goes on.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }
std::string report() { return fenestra::drive::Text("qz_inquire", "inquire_object"); }

std::string valueOf(const std::string& label) {  // of the first line that begins so
    // The newline put in front lets the very first line of the report be found in the same way as
    // the others. Labels match from the start of a line, so "Weight" also finds "Weight [kg]".
    const std::string text = '\n' + report();
    const size_t line = text.find('\n' + label);
    if (line == text.npos) {
        ADD_FAILURE() << "no " << label << " in" << text;
        // A number is returned in place of a missing value, so that callers which pass the result
        // to std::stod get a reported failure and not an exception.
        return "0";
    }
    const size_t value = text.find(": ", line) + 2;
    return text.substr(value, text.find('\n', value) - value);
}

Vector_c centre() {
    Vector_c p;
    EXPECT_EQ(std::sscanf(valueOf("Center of gravity").c_str(), "x = %lf y = %lf z = %lf", &p.x, &p.y, &p.z), 3);
    return p;
}

void selectOnly(int id) {
    selt_unselect_all();
    selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
}

// The outline covers 200000 + 80000 = 280000 mm², the area from which the expected weights,
// volumes and centres below follow. The "%s" in the name shows whether the report prints names as
// plain text or mistakes them for a format.
int makePlate(const char* profile, const char* material) {  // an L: 1000 x 200, and 200 x 400 on its left end
    db_part_s plate;
    plate.profile = profile;
    plate.material = material;
    plate.name = "100%s plate";
    return models().CreatePlate(plate, {{0, 0, 0}, {1000, 0, 0}, {1000, 200, 0}, {200, 200, 0}, {200, 600, 0}, {0, 600, 0}});
}

// The values of the part dialogs outlive a test, so they are copied before the new model is made
// and put back in the destructor. Without that, what one test applies would leak into those after
// it.
class Inquiry : public testing::Test {
protected:
    Inquiry() {
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
    }
    ~Inquiry() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

TEST_F(Inquiry, GirderCentreOfGravityAndSizeOfTheDemonstration) {
    std::ifstream script(runFolder() + "/examples/frame.txt");
    std::string line;
    // Skips the script up to "action SelectAll" without playing anything. That line is still in
    // the variable when the loop ends, and the do loop below plays it first, then goes on until
    // the line that begins with "say Numbered".
    while (std::getline(script, line) && line != "action SelectAll") {
    }
    do play(line);
    while (std::getline(script, line) && !line.starts_with("say Numbered"));
    play("action NumberModified");

    int girder = 0;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (model::store::Db().Get<db_part_s>(id)->profile == "IPE400") girder = id;
    selectOnly(girder);
    play("action InquireObject");
    EXPECT_EQ(valueOf("Profile"), "IPE400");
    EXPECT_EQ(valueOf("Material"), "S355JR");
    EXPECT_EQ(valueOf("Length [mm]"), "7200");
    // 66.3 kg per metre over 7.2 m gives 477.4 kg.
    EXPECT_NEAR(std::stod(valueOf("Weight [kg]")), 66.3 * 7.2, 0.1);
    EXPECT_TRUE(valueOf("Part position").ends_with(std::to_string(model::store::Db().Get<db_part_s>(girder)->number.number)));
    EXPECT_EQ(valueOf("GUID"), models().GetGuidText(girder));
    EXPECT_EQ(fenestra::drive::Text("qz_inquire", "qz_inq_id"), std::to_string(girder));

    play("action InquireAssembly");
    EXPECT_TRUE(report().starts_with("Assembly\n")) << report();
    EXPECT_EQ(valueOf("Main part"), "IPE400");

    play("action SelectAll");
    play("action InquireCenterOfGravity");
    // The girders are 7200 long, so 3600 is the middle of the frame in x.
    EXPECT_NEAR(centre().x, 3600, 0.1);
    EXPECT_NEAR(centre().y, 6000, 0.1);
    EXPECT_NEAR(std::stod(valueOf("Total weight [kg]")), 3271.6, 0.1) << "the total of the part list";

    play("action NewAnalysisModel");
    system.Press("diaAnalysisModelAttributesNew", "ok");
    play("action InquireModelSize");
    EXPECT_EQ(valueOf("Parts"), "13");
    EXPECT_EQ(valueOf("Analysis models"), "1");
    system.Press("qz_inquire", "close");
    // A closed dialog has nothing to dump, so the empty text proves that the button closed it.
    EXPECT_EQ(fenestra::drive::Dump("qz_inquire"), "");
}

TEST_F(Inquiry, AnLShapedPlateAndItsAttributes) {
    const int plate = makePlate("PL10", "S355JR");
    selectOnly(plate);
    play("action InquireCenterOfGravity");
    // The area of each rectangle weighs its own centre: 1000 x 200 at (500, 100) and 200 x 400 at
    // (100, 400). That gives x = 385.7 and y = 185.7.
    EXPECT_NEAR(centre().x, (200000 * 500 + 80000 * 100) / 280000.0, 0.1);
    EXPECT_NEAR(centre().y, (200000 * 100 + 80000 * 400) / 280000.0, 0.1);
    // 0.28 m² times 0.01 m times 7850 kg/m³ is 21.98 kg.
    EXPECT_NEAR(std::stod(valueOf("Total net weight")), 0.28 * 0.01 * 7850, 0.1);

    // These two attributes are stored like the notes but must stay out of the report.
    for (const char* hidden : {"gr_xaxes_reversed", "get_menu"}) models().SetAttribute(plate, hidden, 1);
    // 500 notes make the report long enough to show whether its end gets cut off, and their values
    // hold format signs that must come out unchanged.
    for (int i = 0; i < 500; ++i) models().SetAttribute(plate, "note" + std::to_string(i), std::string("50%d %s"));
    play("action InquireObject");
    EXPECT_EQ(valueOf("Name"), "100%s plate");
    EXPECT_EQ(valueOf("note499"), "50%d %s");
    EXPECT_EQ(report().find("gr_xaxes_reversed"), std::string::npos);
    EXPECT_EQ(report().find("get_menu"), std::string::npos);
    EXPECT_EQ(valueOf("GUID"), models().GetGuidText(plate)) << "a long report keeps its end";

    // A thickness of 200 and a concrete grade turn the same outline into a cast unit. Its volume
    // is 0.28 m² times 0.2 m, which is 0.056 m³.
    const int slab = makePlate("200", "C30/37");
    InquireObject(models().GetAssemblyOf(slab), 0);
    EXPECT_TRUE(report().starts_with("Cast unit\n")) << report();
    EXPECT_EQ(valueOf("Volume"), "0.056");
}

TEST_F(Inquiry, BadInputGivesWhatIsKnownAndALogLine) {
    const int plate = makePlate("PL10", "S355JR");
    // An inquiry must not overwrite or remove a file of this name that the user keeps in the
    // project folder.
    const std::string usersFile = db_get_project_directory_name() + "/TempReport.qzr";
    std::ofstream(usersFile) << "mine";
    InquireObject(plate, 0);
    EXPECT_EQ(tools::LoadFile(usersFile), "mine");

    // The record is copied, changed and written back through Update, so that the store holds a
    // part whose profile is unknown. The report must still name that profile, and the log must
    // complain of it.
    db_part_s part = *model::store::Db().Get<db_part_s>(plate);
    part.profile = "NOSUCH";
    model::store::Db().Update(part);
    InquireObject(plate, 0);
    EXPECT_TRUE(valueOf("Profile").starts_with("NOSUCH"));
    EXPECT_NE(system.TakeLog().find("NOSUCH of part"), std::string::npos);

    // The template breaks off in the middle of its rows. The unnamed stream closes at the end of
    // the statement, so the file is complete on disk before the inquiry runs. What follows must
    // still give the GUID, though no longer the profile.
    std::ofstream(db_get_project_directory_name() + "/VG_Report_Inquire_Part.rpt") << "{ \"template\": 3.0, \"rows\": [";
    InquireObject(plate, 0);
    EXPECT_EQ(report().find("NOSUCH"), std::string::npos);
    EXPECT_EQ(valueOf("GUID"), models().GetGuidText(plate));
    EXPECT_NE(system.TakeLog().find("VG_Report_Inquire_Part"), std::string::npos);

    // No object has this id. The inquiry returns 0 and leaves the report empty, so the text of the
    // previous object doesn't linger.
    EXPECT_EQ(InquireObject(plate + 1000, 0), 0);
    EXPECT_EQ(report(), "");
    EXPECT_NE(system.TakeLog().find("has no object"), std::string::npos);
}

TEST_F(Inquiry, AWeldCutTellsItsPlaceQuantitiesAndProfile) {
    db_part_s cut = *model::store::Db().Get<db_part_s>(makePlate("PL10", "S355JR"));
    // The weld cut reuses the plate's record and refers to the plate as its part. Its own id is
    // set to 0 so that Insert adds a new object. As the shape is the same, so are centre and
    // weight: 385.7 and 22 kg.
    cut.part = cut.id;
    cut.id = 0;
    cut.assembly = 0;
    cut.type = DB_WELD_CUT;
    ASSERT_TRUE(InquireObject(model::store::Db().Insert(cut), 0));
    EXPECT_TRUE(report().starts_with("Weld cut\n")) << report();
    EXPECT_NEAR(centre().x, 385.7, 0.1);
    EXPECT_NEAR(std::stod(valueOf("Weight")), 22, 0.1);

    const io_inquire_lines_t dimensions = io_inquire_profile_lines("IPE400", IO_LABEL_WIDTH, true);
    ASSERT_FALSE(dimensions.empty());
    EXPECT_EQ(dimensions.back(), "Height (h) [mm]               : 400");
    EXPECT_TRUE(io_inquire_profile_lines("NOSUCH", IO_LABEL_WIDTH, true).empty());
}

TEST_F(Inquiry, PlanStatusAndHistoryEntries) {
    EXPECT_EQ(io_inquire_plan_status_lines(0x300), (io_inquire_lines_t{"Status:", "  Ignored"}));
    EXPECT_EQ(io_inquire_plan_status_lines(0x12),
              (io_inquire_lines_t{"Status:", "  Compared to previous plan:  Modified", "  Compared to model:  New"}));
    // The first 26 characters are left out of the comparison. An entry of kind 7 shows "?" in the
    // column of kinds. With true as the last argument that column is missing, and " ## " parts the
    // two texts when both are there.
    EXPECT_EQ(io_inquire_format_history_entry({7, 1000000000, "ann", "", "B"}, false).substr(26), "?          ann B");
    EXPECT_EQ(io_inquire_format_history_entry({2, 1000000000, "ann", "moved", "B"}, true).substr(26), "ann moved ## B");
}

TEST_F(Inquiry, LengthsHaveTheirUnitAndOtherNumbersNone) {
    const int plate = makePlate("PL10", "S355JR");
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.distX = "100";
    bolts.up = {0, 0, 1};
    bolts.slotX = 25.4;
    InquireObject(models().CreateBolts(bolts, {plate}, {50, 50, 0}, {250, 50, 0}), 0);
    EXPECT_EQ(valueOf("Long hole [mm]"), "25.4 0");

    db_macro_c_tag post;
    post.name = "Post";
    ASSERT_TRUE(model::store::Db().Insert(post));
    // Describes one parameter of the component and then stores its value as an attribute of the
    // same name. The post has to be inserted first, because both steps need its id.
    const auto give = [&](const char* name, const char* label, int type, double value, bool isShown) {
        db_parameter_s parameter;
        parameter.name = name;
        parameter.label = label;
        parameter.valueType = type;
        parameter.visibility = isShown;
        EXPECT_TRUE(model::store::Db().Insert(parameter, post.id));
        models().SetAttribute(post.id, name, value);
    };
    constexpr int length = 1, number = 3;
    // A length gets "[mm]" and two decimals, a plain number neither. The parameter that isn't
    // shown must be absent from the report, though it has a value.
    give("H", "Height", length, 3000, true);
    give("Slope", "Slope in degrees", number, 45.5, true);
    give("Inner", "", number, 7, false);
    InquireObject(post.id, 0);
    EXPECT_EQ(valueOf("Height (H) [mm]"), "3000.00");
    EXPECT_EQ(valueOf("Slope in degrees (Slope)"), "45.5");
    EXPECT_EQ(report().find("Inner"), std::string::npos);

    db_reference_s site;
    site.file = "site.ifc";
    // A scale this small shows whether the report keeps enough decimals: rounded to two it would
    // read as zero.
    site.scale = 0.001;
    site.p = {1000, 0, 0};
    ASSERT_TRUE(model::store::Db().Insert(site));
    InquireObject(site.id, 0);
    EXPECT_EQ(valueOf("File name"), "site.ifc");
    EXPECT_EQ(valueOf("Scale"), "0.001");
    EXPECT_NE(valueOf("Origin [mm]").find("1000"), std::string::npos);
}
