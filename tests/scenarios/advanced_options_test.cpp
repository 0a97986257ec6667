/*
 * Sets advanced options and checks that what the program answers changes with them: backups,
 * numbers, solids, menus and an open drawing. The tests build a few beams in a model, ask once
 * under the usual setting, or know what it would give, and ask again under the new one. Most
 * options are set straight in the option store, which all tests share, while one goes through the
 * dialog. The last test runs a table of options and puts each back after its case.
 */
#include <functional>

#include "base/options/opt_options.h"
#include "commands/model/model_view.h"
#include "corpa/records/connectors.h"
#include "drawings/editor/drawing_session.h"
#include "fabrication/mis/mis_run.h"
#include "fabrication/nc/nc_header.h"
#include "fabrication/nc/nc_run.h"
#include "fenestra/drive.h"
#include "fenestra/menus.h"
#include "fundora/conversion.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "model/lifecycle/model_state.h"
#include "plana/drawings.h"
#include "reports/content/objects/tpl_object.h"
#include "shell/startup/appl_script.h"
#include "voluma/query_interface.h"

// Options of the advanced options dialog: what is asked changes with the option, and only then.

namespace {

class AdvancedOptions : public ModelView {
protected:
    // Numbers start at 28 for parts and at 3 for assemblies, which is where P\28 and A\3 in the
    // expected texts come from.
    static int Beam(const std::string& profile, const std::string& material, double y, double warping = 0) {
        db_part_s part;
        part.profile = profile;
        part.material = material;
        part.warping2 = warping;
        part.partNumber = {"P", 28};
        part.assemblyNumber = {"A", 3};
        return library().CreateBeam(part, {0, y, 0}, {6000, y, 0});
    }
    static std::string Report(int id, const std::string& field) {
        model::store::Value_t value;
        library().GetReportValue(id, field, value);
        // Reals are printed with %g, so that 75.0 reads 75. A value that is neither real nor text
        // gives a question mark.
        if (const auto* real = std::get_if<double>(&value)) return tools::FormatText("%g", *real);
        return std::holds_alternative<std::string>(value) ? std::get<std::string>(value) : "?";
    }
};

}  // namespace

TEST_F(AdvancedOptions, KeepTheBackupsOfAllSaves) {
    const auto backups = [&] { return tool_get_files_from_dir(system / "hall", "*.db1*.bak").size(); };
    // The order matters, as the files of the first round stay. Without the option three saves
    // leave one backup; with it three more join that one, which makes 4.
    for (const bool on : {false, true}) {
        optOptions_c::Get().SetBool("QZ_STORE_MULTIPLE_BAK_FILES", on);
        for (int save = 0; save < 3; ++save) {
            Beam("HEA300", "S235JR", 0);
            library().CommitChanges();
            ASSERT_TRUE(system.SaveModel());
        }
        EXPECT_EQ(backups(), on ? 4u : 1u);
    }
}

TEST_F(AdvancedOptions, NumberPartsWithoutRegardToPrefixes) {
    optOptions_c::Get().SetBool("QZ_UNIQUE_NUMBERS", true);
    Beam("HEA300", "S235JR", 0);
    // Both beams start at 28 and get different prefixes below. Numbered prefix by prefix, this one
    // would be Q\28; with the option the 28 is taken by the other beam and it becomes 29.
    db_part_s other = *model::store::Db().Get<db_part_s>(Beam("HEB200", "S235JR", 3000));
    other.partNumber.prefix = "Q";
    ASSERT_TRUE(model::store::Db().Update(other));
    library().CommitChanges();
    system.Run("acmd_partnumbers_all");
    EXPECT_EQ(Report(other.id, "PART_POS"), "Q\\29");
}

TEST_F(AdvancedOptions, MakeCurvesAsFineAsAsked) {
    const int tube = Beam("CHS219.1*8", "S235JR", 0);
    // The solid is asked for anew at each call and no solids are dropped in between, so a new
    // tolerance has to take effect by itself.
    const auto vertices = [tube] { return solids::GetQueryInterface()->sol_create(tube)->vertices.size(); };
    const size_t usual = vertices();
    optOptions_c::Get().SetDouble("QZ_CHORD_TOLERANCE_FOR_TUBE_SEGMENTS", 0.2);
    EXPECT_GT(vertices(), usual);
    // A tolerance of 1 gives the usual count again, so it stands for the default here.
    optOptions_c::Get().SetDouble("QZ_CHORD_TOLERANCE_FOR_TUBE_SEGMENTS", 1);
    EXPECT_EQ(vertices(), usual);
}

// Through the dialog, which also tells the value that the environment gives
TEST_F(AdvancedOptions, AreFollowedByTheOpenDrawing) {
    Beam("CHS219.1*8", "S235JR", 0);
    library().CommitChanges();
    const auto play = [](const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; };
    const auto picture = [&] {
        play("picture " + (system / "open.png"));
        return readFile(system / "open.png");
    };
    // The parts are numbered before their drawings are made, and the drawing is open before the
    // options dialog comes up. The last line selects the found option, whose description is read
    // next.
    for (const char* line :
         {"action SelectAll", "action NumberModified", "action CreateSinglePartDrawings", "action DrawingList",
          "activate Drawing_selection dia_draw_select_list 1", "action AdvancedOptions",
          "set diaEnvironmentVariableDialog AllCategoriesCheckButton 1", "set diaEnvironmentVariableDialog FindString QZ_CENTER_LINE_TYPE",
          "push diaEnvironmentVariableDialog find", "select diaEnvironmentVariableDialog tblEnvironmentVariables 1"})
        play(line);
    const std::string before = picture(), text = fenestra::drive::Text("diaEnvironmentVariableDialog", "txtDescription");
    EXPECT_NE(text.find("Default: 0."), text.npos) << text;
    // The drawing is not opened again between the two pictures, so a difference shows that it
    // followed the option while open.
    play("cell diaEnvironmentVariableDialog tblEnvironmentVariables 1 colValue 6");
    play("push diaEnvironmentVariableDialog apply");
    // EXPECT_NE would print both PNG files when it fails.
    EXPECT_TRUE(picture() != before);
    play("close diaEnvironmentVariableDialog");
    gr_close_drawing_and_editor();
}

TEST_F(AdvancedOptions, DoWhatTheyAreCalledAfter) {
    // The twin has the same profile, material and prefix as beam and so shares its position. The
    // one called drilled gets holes below, which keeps it out of that count.
    const int beam = Beam("HEA300", "S235JR", 0), twin = Beam("HEA300", "S235JR", 6000), block = Beam("400*300", "C30/37", 12000);
    const int drilled = Beam("HEA300", "S235JR", 9000), warped = Beam("PL10*200", "S235JR", 3000, 60);
    // 12.7 by 203.2 mm is exactly 1/2 by 8 inches.
    const int plate = Beam("PL12.7*203.2", "S235JR", 15000);
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.hole = 22;
    bolts.extraLength = 60;
    const int bolt = library().CreateBolts(bolts, {drilled}, {1000, 9080, 0}, {1100, 9080, 0});
    ASSERT_TRUE(beam && twin && block && warped && bolt);
    library().CommitChanges();
    // The positions that the cases ask for exist only after this run.
    system.Run("acmd_partnumbers_all");

    // Gives a function and not a text, because the same question is put before and after the
    // option is set. Id and field are captured by value.
    const auto ask = [](int id, const char* field) { return [=] { return Report(id, field); }; };
    const auto isOffered = [](const char* action) {
        return [=] {
            // The menu states are refreshed first, since an option set just before would otherwise
            // not show in them.
            cmdUpdateMenuStates(1);
            return std::string(dam_isactionenabled(action) ? "offered" : "not offered");
        };
    };
    const auto quantity = [&] {
        const int written[] = {beam};
        return std::to_string(NcPartQuantity(beam, {NcCurrentRun(), "", Report(beam, "PART_POS"), written, true}));
    };
    // Solids made under the former setting are dropped first. The plate is twisted by 60: in steps
    // of 20 that makes 4 sections of 4 corners, 16 vertices, while the usual 52 are 13 sections in
    // steps of 5.
    const auto vertices = [&] {
        solids::GetQueryInterface()->DropSolids();
        return std::to_string(solids::GetQueryInterface()->sol_create(warped)->vertices.size());
    };
    const auto listedProfile = [&] {
        // The units hold for the whole program, so they are set back before the name is returned;
        // later cases would read other texts otherwise.
        conversion::set_units(4);
        const std::string name = tplTypedValueToString(*tplAskContent("PART", plate, "PROFILE"));
        conversion::set_units(1);
        return name;
    };
    const int unit = library().GetAssemblyOf(block), assembly = library().GetAssemblyOf(beam);
    // A %s writes the number in letters, so 28 becomes AB and 3 becomes C. Formats with two
    // conversions, with %n or with none leave the plain number. The concrete unit keeps A\4 under
    // the assembly format and follows only that of cast units.
    const struct {
        const char *option, *value;
        std::function<std::string()> answer;
        // Both texts are worked out while the table is built, before any case sets its option.
        // That is how the usual list path can be asked from the program itself.
        std::string usual, changed;
    } cases[] = {
        {"QZ_PART_POSITION_NUMBER_FORMAT_STRING", "%04d", ask(beam, "PART_POS"), "P\\28", "P\\0028"},
        {"QZ_PART_POSITION_NUMBER_FORMAT_STRING", "no. %s", ask(beam, "PART_POS"), "P\\28", "P\\no. AB"},
        {"QZ_PART_POSITION_NUMBER_FORMAT_STRING", "%d of %d", ask(beam, "PART_POS"), "P\\28", "P\\28"},
        {"QZ_PART_POSITION_NUMBER_FORMAT_STRING", "%n", ask(beam, "PART_POS"), "P\\28", "P\\28"},
        {"QZ_PART_POSITION_NUMBER_FORMAT_STRING", "all", ask(beam, "PART_POS"), "P\\28", "P\\28"},
        {"QZ_ASSEMBLY_POSITION_NUMBER_FORMAT_STRING", "%s", ask(assembly, "ASSEMBLY_POS"), "A\\3", "A\\C"},
        {"QZ_ASSEMBLY_POSITION_NUMBER_FORMAT_STRING", "%s", ask(unit, "ASSEMBLY_POS"), "A\\4", "A\\4"},
        {"QZ_CAST_UNIT_POSITION_NUMBER_FORMAT_STRING", "%02d", ask(unit, "ASSEMBLY_POS"), "A\\4", "A\\04"},
        {"QZ_ASSEMBLY_POSITION_CODE_3D", "TRUE", ask(assembly, "ASSEMBLY_POSITION_CODE"), "1-2/A", "1-2/A/+0"},
        {"QZR_SHOW_INCH_MARK_IN_PROFILE_NAMES", "FALSE", listedProfile, "PL1/2\"*8\"", "PL1/2X8"},
        {"QZ_BOLT_LENGTH_EPSILON", "20", ask(bolt, "BOLT_LENGTH"), "75", "55"},
        {"QZ_WARP_MAX_ANGLE_BETWEEN_CS", "20", vertices, "52", "16"},
        {"QZ_USE_ASSEMBLY_NUMBER_FOR", "NC", quantity, "2", "1"},
        {"QZ_MIS_FILE_DIRECTORY", "/lists", [] { return MisListPath("a").substr(0, 7); }, MisListPath("").substr(0, 7), "/lists/"},
        {"QZ_FLAT_PREFIX", "FLT", [] { return drawings::Drawings_i::Get()->GetFlatName(); }, "FL", "FLT"},
        {"QZ_DISABLE_REBAR_MODELING", "TRUE", isOffered("CreateRebarGroup"), "offered", "not offered"},
        {"QZ_DISABLE_ANALYSIS_AND_DESIGN", "TRUE", isOffered("NewAnalysisModel"), "offered", "not offered"},
    };
    optOptions_c& options = optOptions_c::Get();
    // The values are texts, so the type of the option picks the setter. Any text but TRUE switches
    // a bool off, and stoi and stod throw on a text without a number.
    const auto set = [&](const char* option, const std::string& value) {
        switch (*options.GetOptionType(option)) {
            case optBool: options.SetBool(option, value == "TRUE"); break;
            case optInt: options.SetInt(option, std::stoi(value)); break;
            case optDouble: options.SetDouble(option, std::stod(value)); break;
            case optString: options.SetString(option, value);
        }
    };
    for (const auto& [option, value, answer, usual, changed] : cases) {
        SCOPED_TRACE(std::string(option) + "=" + value);
        // Several rows share an option. Each has to find the usual value again, so the former one
        // is kept here and set back at the end.
        const std::string before = options.GetString(option);
        EXPECT_EQ(answer(), usual);
        set(option, value);
        EXPECT_EQ(answer(), changed);
        set(option, before);
    }
}
