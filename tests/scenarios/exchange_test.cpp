// The demonstration's frame goes to another program, and comes back.

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "base/model_library.h"
#include "calvix/records.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/frames.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

// Runs one script line and reports that line if the command returns false. As this is EXPECT and
// not ASSERT, the test goes on after a failure, so the first failing line in the output is the one
// to look at. The null callback drops what the command prints; tests that need this text, or that
// accept a false result, call vgRunScriptLine themselves.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

// Gives one line of text for each part, without its id, so that a model can be compared with
// another one in which the same parts have other numbers. The list is sorted because an import may
// bring parts in another order than they were drawn.
std::vector<std::string> parts() {  // where the solid of each lies, so that it shows every turn and offset
    std::vector<std::string> found;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part;
        models().ReadObjectRecord(id, DB_PART, part);
        Vector_c p[3];
        models().GetCoordinateSystem(id, p);
        std::string line = part.name + " " + part.profile + " " + part.material + " class " + part.group;
        // The first two points are printed as they are, so the length between them counts. Of the
        // third the direction alone counts, made 1000 long so that two decimals still show a turn
        // of 0.00001. The 1e-4 added below keeps tiny negative values from being printed as -0.00:
        // -0.00001 becomes 0.00009 and prints as 0.00, like a plain zero.
        for (const Vector_c& v : {p[0], p[1], (p[2] - p[0]).GetNormal() * 1000})
            line += tools::FormatText(" (%.2f %.2f %.2f)", v.x + 1e-4, v.y + 1e-4, v.z + 1e-4);
        found.push_back(line);
    }
    std::ranges::sort(found);
    return found;
}

// Draws the demonstration's frame into the model first by replaying a stretch of the example
// script. Some tests go on with this frame, others begin with a NewModel of their own. The values
// of the part dialogs live outside the model, so the fixture copies them before a line is played
// and puts them back at the end.
class Exchange : public testing::Test {
protected:
    Exchange() {
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel("first");
        std::ifstream script(runFolder() + "/examples/frame.txt");
        std::string line;
        // The first loop reads past the beginning of the script and stops with action SelectAll in
        // line. The do loop therefore plays that line before it reads the next, and ends at the
        // line that starts with say Numbered, which is read but not played. Whoever edits the
        // script has to keep both markers, in this order.
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        do play(line);
        while (std::getline(script, line) && !line.starts_with("say Numbered"));
    }
    // Without this, a profile typed in one test would still be in the dialog for the next test of
    // the same process. Values go back by position, so dia_part_dialogs has to give the same
    // dialogs in the same order as in the constructor.
    ~Exchange() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

// The three exports are made from the one frame first, and their texts kept in memory, because the
// second loop leaves that model. It writes each text into the folder of a new, empty model and
// imports it there, so that whatever stands in it afterwards has come from the file.
TEST_F(Exchange, ThereAndBack) {
    struct Format_s {
        const char *exportAction, *exportDialog, *importAction, *importDialog, *fileField;
        std::pair<const char*, const char*> choice;
        std::string newClass = {};  // empty: the file tells it
    };
    const Format_s formats[] = {
        {"ExportParts", "macro_1000007", "ImportParts", "macro_1000008", "file", {"sdnf_version_number", "3.0"}},
        {"ExportAnalysisModel", "macro_1000004", "ImportAnalysisModel", "macro_1000005", "filename", {"version", "3/99"}, "1"},
        {"ExportParts", "macro_1000007", "ImportParts", "macro_1000008", "file", {"type", "XML"}, "0"}};
    const std::string longName = std::string(100, 'f') + ".txt";  // as paths are
    const std::vector<std::string> frame = parts();
    ASSERT_EQ(frame.size(), 13u);
    std::vector<std::string> written;
    for (const Format_s& format : formats) {
        play("action SelectAll");
        play("action acmd_save_model");
        play(std::string("action ") + format.exportAction);
        ASSERT_TRUE(drive::Choose(format.exportDialog, format.choice.first, format.choice.second));
        ASSERT_TRUE(drive::Type(format.exportDialog, format.fileField, longName));
        system.Press(format.exportDialog, "create_button");
        written.push_back(tools::LoadFile(db_get_project_directory_name() + "/" + longName).value_or(""));
        EXPECT_EQ(parts(), frame);
        EXPECT_FALSE(models().HasUnsavedChanges()) << format.choice.second << ": an export is nothing to save";
    }
    // The last step to undo must be one of the drawing and not one of the three exports: 13 parts
    // become 12. If an export were a step of its own, this Undo would take back the export and
    // leave 13.
    play("action Undo");
    EXPECT_EQ(parts().size(), 12u) << "an export is nothing to undo";

    for (size_t i = 0; i < written.size(); ++i) {
        const Format_s& format = formats[i];
        system.NewModel("to" + std::to_string(i));
        ASSERT_TRUE(tools::SaveFile(db_get_project_directory_name() + "/" + longName, written[i]));
        play(std::string("action ") + format.importAction);
        ASSERT_TRUE(drive::Choose(format.importDialog, format.choice.first, format.choice.second));
        ASSERT_TRUE(drive::Type(format.importDialog, format.fileField, longName));
        system.Press(format.importDialog, "create_button");
        // Expected are the lines of the frame, with another class where the file can't tell it. In
        // a line such as BEAM HEA300 S235JR class 3 (0.00 the text between class and the bracket
        // is replaced, so class 3 becomes class 1. Its length is taken from the two positions, as
        // a class may have several digits. The list is sorted again because the new digit may
        // change the order.
        std::vector<std::string> expected = frame;
        if (!format.newClass.empty())
            for (std::string& part : expected)
                part.replace(part.find("class ") + 6, part.find(" (") - part.find("class ") - 6, format.newClass);
        std::ranges::sort(expected);
        EXPECT_EQ(parts(), expected) << format.importAction;
        // For the user the import is to be one step: a single Undo has to empty the model, and a
        // single Redo has to bring back exactly the same lines. No object of type DB_MACRO may
        // stay behind either, although the import runs from a macro dialog.
        EXPECT_TRUE(productmodel::Structural().ObjectIds(DB_MACRO).empty()) << "the import itself leaves nothing";
        play("action Undo");
        EXPECT_EQ(parts().size(), 0u);
        play("action Redo");
        EXPECT_EQ(parts(), expected);
    }
}

// Follows one curved beam with a phase and a numbering of its own through a file into another
// model. Phase 2 has to be made current before CreateBeam, because the record doesn't set a phase.
// The second model has got no phase 2 by hand, so the 2 that is expected there comes from the
// file, while Q50 comes from the dialog.
TEST_F(Exchange, DoesWhatIsTypedInItsDialogs) {
    system.NewModel("phases");
    db_part_s arch;
    arch.profile = "IPE300";
    arch.material = "S235JR";
    arch.name = "ARCH";
    arch.radius = 5000;
    arch.place.depth = 2;  // below its line: the file has the line on its top flange
    play("action PhaseManager");
    play("push diaPhaseManager butAddPhase");
    play("select diaPhaseManager tablePhases 2");
    play("push diaPhaseManager butSetCurrentPhase");
    play("push diaPhaseManager butOk");
    const int id = models().CreateBeam(arch, {0, 0, 3000}, {4000, 0, 3000});
    models().CommitChanges();
    // The radius makes this length worth comparing: an arc of radius 5000 over a chord of 4000 is
    // 2 · 5000 · asin(0.4), about 4115, so a beam that came back straight would miss by some 115
    // mm. std::get throws if the report gives another type than a number.
    const auto lengthOf = [](int part) {
        model::store::Value_t length;
        EXPECT_TRUE(models().GetReportValue(part, "LENGTH", length));
        return std::get<double>(length);
    };
    const double length = lengthOf(id);
    play("action SelectAll");
    play("action ExportParts");
    play("set macro_1000007 file ../arch.dat");
    play("push macro_1000007 create_button");

    system.NewModel("series");
    play("action ImportParts");
    play("set macro_1000008 file ../arch.dat");
    play("set macro_1000008 pos_number_type \"The one below\"");
    play("set macro_1000008 prefix_pos1 Q");
    play("set macro_1000008 startno_pos1 50");
    play("push macro_1000008 create_button");
    const std::vector<int> imported = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(imported.size(), 1u);
    db_part_s part;
    models().ReadObjectRecord(imported[0], DB_PART, part);
    EXPECT_EQ(part.partNumber.prefix + std::to_string(part.partNumber.start), "Q50");
    EXPECT_EQ(part.phase, 2);
    EXPECT_EQ(part.finish, "") << "the painter would take the phase for one";
    EXPECT_NEAR(lengthOf(imported[0]), length, 1);
}

// Runs four exports: the whole model and a single part, each through two export dialogs. Two
// columns and a beam are drawn, so the single part is 1 of 3. The message has to appear exactly
// when the selection isn't SelectAll, which is why two booleans are compared instead of the text
// being asserted.
TEST_F(Exchange, AFileOfWhatHappensToBeSelectedIsToldAsSuch) {
    system.NewModel("frame");
    for (const char* const line : {"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action CreateBeam", "keyin 0,0,3600",
                                   "keyin 6000,0,3600", "action Interrupt"})
        play(line);
    const std::string first = std::to_string(productmodel::Structural().ObjectIds(DB_PART).front());
    for (const std::string& all : {std::string("action SelectAll"), "objects " + first})
        for (const std::array<std::string, 4>& format : {std::array<std::string, 4>{"ExportParts", "macro_1000007", "file", "parts"},
                                                         {"ExportAnalysisModel", "macro_1000004", "filename", "members"}}) {
            const auto& [action, dialog, field, what] = format;
            for (const std::string& line :
                 {all, "action " + action, "set " + dialog + ' ' + field + " ../frame.dat", "push " + dialog + " create_button"})
                play(line);
            const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
            EXPECT_EQ(told.find("Only what is selected is in the file: 1 of 3 " + what) != told.npos, all != "action SelectAll") << told;
        }
}

// A beam with a value of its own everywhere: what a format has no place for is told, and the rest comes back.
TEST_F(Exchange, WhatAFormatLeavesOutIsTold) {
    // kept is the line that the beam gives after its way through the format, told the sentence
    // after the export. They belong together: a value that told names comes back as a default or
    // not at all. HLI drops the prefix PP and keeps the number, so PP21 becomes 21; STAAD loses
    // name, grade and series, which gives noname, S235JR and P1.
    struct Format_s {
        const char *name, *kept, *told;
        bool isOfAnalysis = false;
    };
    const Format_s formats[] = {
        {"SDNF (steel detailing)", "RAFTER IPE240 S355JR PP21 class 7 phase 2",
         "SDNF files have no place for assembly series, finishes and sloping ends."},
        {"XML", "RAFTER IPE240 S355JR PP21 class 0 phase 1", "XML files have no place for assembly series, phases, classes and finishes."},
        {"HLI", "RAFTER IPE240 S355JR 21 class 1 phase 1",
         "HLI files have no place for prefixes, phases, classes, finishes and sloping ends."},
        {"Plain text", "RAFTER IPE240 S355JR PP21 class 1 phase 1",
         "Plain text files have no place for assembly series, phases, classes and finishes."},
        {"DSTV-PSS", "RAFTER IPE240 S355JR M1 class 1 phase 1",
         "DSTV-PSS files have no place for numbering series, phases, classes and finishes.", true},
        {"STAAD", "noname IPE240 S235JR P1 class 1 phase 1",
         "STAAD files have no place for names, grades, numbering series, phases, classes and finishes.", true}};
    const auto nameOf = [](const Format_s& format) { return "\"../" + std::string(format.name) + ".dat\""; };

    system.NewModel("rafter");
    for (const char* line : {"action PhaseManager", "push diaPhaseManager butAddPhase", "select diaPhaseManager tablePhases 2",
                             "push diaPhaseManager butSetCurrentPhase", "push diaPhaseManager butOk", "action PartProperties",
                             "set part_attrib part_number_prefix PP", "set part_attrib part_number_start_no 21",
                             "set part_attrib assembly_number_prefix AA", "set part_attrib name RAFTER", "set part_attrib profile IPE240",
                             "set part_attrib material S355JR", "set part_attrib finish galvanised", "set part_attrib part_group 7",
                             "push part_attrib ok", "run acmd_create_part_by_two_points beam pos#0:0:0;3000:0:0", "action NumberModified"})
        play(line);
    for (const Format_s& format : formats) {
        const std::string dialog = format.isOfAnalysis ? "macro_1000004" : "macro_1000007";
        play("action SelectAll");
        play(format.isOfAnalysis ? "action ExportAnalysisModel" : "action ExportParts");
        play("set " + dialog + " type \"" + format.name + '"');
        play("set " + dialog + (format.isOfAnalysis ? " filename " : " file ") + nameOf(format));
        play("push " + dialog + " create_button");
        // Analysis formats get this sentence after the list of what is left out, the others an
        // empty string. The whole status text is compared, so a change of the wording fails here,
        // too.
        const std::string frame =
            " Supports, releases and loads are to be given in the other program. The IFC file of an analysis model has them.";
        EXPECT_EQ(daf_getstatusbartext("main_frame", "status_text_1"),
                  "Parts exported. " + std::string(format.told) + (format.isOfAnalysis ? frame : ""));
    }
    for (const Format_s& format : formats) {
        system.NewModel("with " + std::string(format.name));
        const std::string dialog = format.isOfAnalysis ? "macro_1000005" : "macro_1000008";
        play(format.isOfAnalysis ? "action ImportAnalysisModel" : "action ImportParts");
        play("set " + dialog + (format.isOfAnalysis ? " stype \"" : " type \"") + format.name + '"');
        play("set " + dialog + (format.isOfAnalysis ? " filename " : " file ") + nameOf(format));
        play("push " + dialog + " create_button");
        const Ids_t imported = productmodel::Structural().ObjectIds(DB_PART);
        ASSERT_EQ(imported.size(), 1u) << format.name;
        const std::string status = daf_getstatusbartext("main_frame", "status_text_1");
        EXPECT_NE(status.find(format.isOfAnalysis ? "Supports, releases and loads stay in the file" : "neither bolts and welds"),
                  status.npos)
            << format.name << ": " << status;
        db_part_s part;
        models().ReadObjectRecord(imported[0], DB_PART, part);
        EXPECT_EQ(part.name + ' ' + part.profile + ' ' + part.material + ' ' + part.partNumber.prefix +
                      std::to_string(part.partNumber.start) + " class " + part.group + " phase " + std::to_string(part.phase),
                  format.kept)
            << format.name;
        // An IPE240 has a section of 3912 mm², so 3000 mm of it are 11 736 000 mm³, of which one
        // per cent may be missing or too much. The volume shows what the line of text can't: that
        // the length and the real section have arrived, and not just the name of the profile.
        EXPECT_NEAR(models().GetMass(imported[0]).volume, 3000 * 3912.0, 0.01 * 3000 * 3912) << format.name;
    }
}

namespace {

struct Shape_s {  // of all parts of a name: some files have a bent one in pieces
    std::string profile, material;
    double volume = 0;
    geometry::Extrema_c box;
    // The drawn shape has to be given as other, because its volume is the divisor. Volumes may
    // differ by less than 0.2 per cent and the six coordinates of the box by less than 25 mm. Both
    // checks are needed: an opening of 100 × 100 in a plate of 600 × 500 leaves the box as it is,
    // but takes 3.3 per cent of the volume.
    bool IsAs(const Shape_s& other) const {
        constexpr double little = 25;  // ends that come back square
        const Vector_c low = box.min - other.box.min, high = box.max - other.box.max;
        return profile == other.profile && material == other.material && std::abs(volume / other.volume - 1) < 0.002 &&
               std::ranges::all_of(std::array{low.x, low.y, low.z, high.x, high.y, high.z}, [](double d) { return std::abs(d) < little; });
    }
};

// Adds up the parts of one name: the first one makes an empty shape in the map, and each adds its
// volume and widens the box. Profile and material are those of the piece read last. A part whose
// record or extent can't be read is skipped, so it would count as gone. Parts that are to be told
// apart need names of their own.
std::map<std::string, Shape_s> shapes() {
    std::map<std::string, Shape_s> found;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part;
        geometry::Extrema_c box;
        if (!models().ReadObjectRecord(id, DB_PART, part) || !models().GetExtrema(id, 0, box)) continue;
        Shape_s& shape = found[part.name];
        shape.profile = part.profile;
        shape.material = part.material;
        shape.volume += models().GetMass(id).volume;
        shape.box.Add(box.min);
        shape.box.Add(box.max);
    }
    return found;
}

}  // namespace

// Draws ten parts, exports them in four formats and imports each file into an empty model. For
// each format the test states which names are missing and which come back otherwise; the remaining
// ones have to be as they were drawn. A format that learns to keep more will therefore fail here
// until its row is changed.
TEST_F(Exchange, EveryKindComesBackOrIsTold) {
    system.NewModel("all kinds");
    // The part drawn last has the highest id. The fittings, cuts and bolts below are given to
    // their part by this number, so each has to follow the part it belongs to before another is
    // drawn.
    const auto newest = [] { return std::to_string(std::ranges::max(productmodel::Structural().ObjectIds(DB_PART))); };
    // Types a name and a profile, applies them and runs the command that draws. Whatever was typed
    // in that dialog before stays in force, so the order of the calls matters: the depth Behind is
    // set for the rafter and back to Middle after it, and the bolt dialog is changed to long holes
    // after the round ones are made.
    const auto make = [&](const std::string& dialog, const char* name, const char* profile, const std::string& command) {
        play("set " + dialog + " name " + name);
        play("set " + dialog + " profile " + profile);
        play("push " + dialog + " apply");
        play("run " + command);
    };
    const std::string beam = "acmd_create_part_by_two_points beam pos#", bent = "acmd_create_polygon_profile \"\" poso#",
                      plate = "acmd_create_polygon_plate \"\" posc#", fitting = "run acmd_create_fitting \"\" obj#";
    for (const char* line : {"action PartProperties", "set part_attrib material S355JR", "set part_attrib position_depth Middle",
                             "action ContourPlateProperties", "action BoltProperties", "set screw_attrib sp_distx 100",
                             "set screw_attrib sp_disty 60", "set screw_attrib sp_dx1 80", "push screw_attrib apply"})
        play(line);
    make("part_attrib", "POST", "HEA240", beam + "0:0:0;0:0:3600");
    make("part_attrib", "LEANING", "SHS100*5", beam + "2000:0:0;2300:100:3600");
    play("set part_attrib position_depth Behind");
    make("part_attrib", "RAFTER", "IPE300", beam + "0:2000:3000;6000:2000:3900");
    play("set part_attrib position_depth Middle");
    play(fitting + newest() + " pos#200:2000:3000;200:3000:3000");  // upright, as on end plates
    play(fitting + newest() + " pos#5800:2000:3000;5800:3000:3000");
    make("part_attrib", "\"CUT OFF\"", "IPE240", beam + "0:4000:3000;3000:4000:3000");
    play("run acmd_create_cut_with_polygon \"\" obj#" + newest() + " posc#2900:3900:3000;3100:3900:3000;3100:4100:3000;2900:4100:3000");
    make("part_attrib", "KINKED", "IPE200", bent + "0:6000:3000;2000:6000:3000;3500:7000:3500");
    // From here on this dialog draws curved beams, so ARCH has to be the last part made with it;
    // the plates that follow use another dialog. Over a chord of 4000 a radius of 5000 gives a
    // rise of about 417, so an arch that came back straight would fail by its box.
    play("set part_attrib radius 5000");
    make("part_attrib", "ARCH", "IPE200", beam + "0:8000:3000;4000:8000:3000");
    make("contour_plate_dialog", "GUSSET", "PL12", plate + "8000:0:0;8400:0:0;8400:300:0;8200:300:0");
    make("contour_plate_dialog", "BOLTED", "PL10", plate + "8000:1000:0;8400:1000:0;8400:1200:0;8000:1200:0");
    play("run acmd_create_bolt \"\" obj#" + newest() + " pos#8000:1100:0;8400:1100:0");
    make("contour_plate_dialog", "SLOTTED", "PL10", plate + "8000:2000:0;8400:2000:0;8400:2200:0;8000:2200:0");
    for (const std::string& line :
         {std::string("set screw_attrib sp_longhole1 1"), std::string("set screw_attrib sp_longholex 30"),
          std::string("push screw_attrib apply"), "run acmd_create_bolt \"\" obj#" + newest() + " pos#8000:2100:0;8400:2100:0"})
        play(line);
    make("contour_plate_dialog", "OPENED", "PL10", plate + "8000:3000:0;8600:3000:0;8600:3500:0;8000:3500:0");
    play("run acmd_create_cut_with_polygon \"\" obj#" + newest() + " posc#8200:3200:0;8300:3200:0;8300:3300:0;8200:3300:0");
    play("action NumberModified");
    const std::map<std::string, Shape_s> all = shapes();
    ASSERT_EQ(all.size(), 10u);

    struct Format_s {
        const char *name, *told;
        // A name in gone has no part after the import, a name in other has one that isn't as
        // drawn. Names in neither set must pass IsAs. With XML the notched beam and the plates
        // with holes are in other, as that file tells neither notches nor bolts.
        std::set<std::string> gone, other;  // that don't come back, or not as they were
    };
    const std::set<std::string> plates{"GUSSET", "BOLTED", "SLOTTED", "OPENED"};
    const Format_s formats[] = {{"SDNF (steel detailing)", "bends, notches, bolts, ", {}, {}},
                                {"XML", "notches, bolts, ", {}, {"CUT OFF", "BOLTED", "SLOTTED", "OPENED"}},
                                {"HLI", "plates, arcs, bends, notches, bolts, ", plates, {}},
                                {"Plain text", "arcs, bends, notches, bolts, ", plates, {}}};
    const auto run = [](const Format_s& format, const char* action, const std::string& dialog) {
        play(action);
        play("set " + dialog + " type \"" + format.name + '"');
        play("set " + dialog + " file \"../" + format.name + ".all\"");
        vgRunScriptLine(("push " + dialog + " create_button").c_str(), nullptr);  // false where it tells of parts that are simpler
    };
    for (const Format_s& format : formats) {
        play("action SelectAll");
        run(format, "action ExportParts", "macro_1000007");
        const std::string status = daf_getstatusbartext("main_frame", "status_text_1");
        EXPECT_NE(status.find(std::string(" files have no place for ") + format.told), status.npos) << format.name << ": " << status;
    }
    for (const Format_s& format : formats) {
        system.NewModel("again with " + std::string(format.name));
        run(format, "action ImportParts", "macro_1000008");
        const std::map<std::string, Shape_s> back = shapes();
        for (const auto& [name, shape] : all) {
            const auto found = back.find(name);
            EXPECT_EQ(found == back.end(), format.gone.contains(name)) << format.name << ' ' << name;
            if (found == back.end()) continue;
            EXPECT_EQ(found->second.IsAs(shape), !format.other.contains(name))
                << format.name << ' ' << name << ' ' << found->second.profile << ' ' << found->second.volume / shape.volume;
        }
    }
}

// Exports three equal columns, changes the first to HEA200 and reads the file again. The columns
// still stand where the file has them, so none is imported and three count as there already, and
// the one with the other profile is named in addition. The map at the end shows that the change
// made here has survived: two HEA400 and one HEA200.
TEST_F(Exchange, ALaterFileBringsOnlyWhatIsNewInIt) {
    system.NewModel("twice");
    for (const char* const line :
         {"action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 12000,0", "key 27", "action SelectAll", "action ExportParts",
          "set macro_1000007 type \"SDNF (steel detailing)\"", "set macro_1000007 file ../twice.dat", "push macro_1000007 create_button"})
        play(line);
    play("objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0)));
    for (const char* const line : {"action ColumnProperties", "set column_attrib profile HEA200", "push column_attrib modify",
                                   "push column_attrib cancel", "action ImportParts", "set macro_1000008 type \"SDNF (steel detailing)\"",
                                   "set macro_1000008 file ../twice.dat", "push macro_1000008 create_button"})
        play(line);
    const std::string status = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_PRED_FORMAT2(testing::IsSubstring,
                        "Parts imported: 0. Equal ones that stood there already, and stay: 3. Of these another profile or material was "
                        "given here than the file has: 1 (COLUMN",
                        status);
    std::map<std::string, int> profiles;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) ++profiles[model::store::Db().Get<db_part_s>(id)->profile];
    EXPECT_EQ(profiles, (std::map<std::string, int>{{"HEA400", 2}, {"HEA200", 1}})) << "the engineer has changed none";
}

// Both sides change something between export and import: the detailer makes a column HEA220, and
// the file gets IPE360 for the girder. The import has to join the two. before holds the two
// columns, then the girder, then the end plates, in the order of drawing; before[0] and before[2]
// rely on that.
TEST_F(Exchange, AFrameThatWasDrawnHereComesBackWithAnotherGirder) {
    for (const std::string format : {"STAAD", "SDNF (steel detailing)"}) {
        system.NewModel("girder " + format.substr(0, 4));
        const bool isAnalysis = format == "STAAD";
        const std::string file = system / "frame.dat";
        const auto run = [&](const std::string& way, const std::string& dialog, const char* type, const char* name) {
            for (const std::string& line : {"action " + way, "set " + dialog + ' ' + type + ' ' + format,
                                            "set " + dialog + ' ' + name + ' ' + file, "push " + dialog + " create_button"})
                play(line);
        };
        for (const char* const line : {"action ColumnProperties",
                                       "set column_attrib profile HEA200",
                                       "set column_attrib top 4000",
                                       "push column_attrib ok",
                                       "action CreateColumn",
                                       "keyin 0,0",
                                       "keyin 6000,0",
                                       "action PartProperties",
                                       "set part_attrib profile IPE300",
                                       "set part_attrib position_depth Behind",
                                       "push part_attrib ok",
                                       "action CreateBeam",
                                       "keyin 0,0,4000",
                                       "keyin 6000,0,4000",
                                       "key 27",
                                       "action SelectAll",
                                       "action AutoConnection",
                                       "push diaAutoConnection connect",
                                       "push diaAutoConnection close",
                                       "action SelectAll"})
            play(line);
        const Ids_t before = productmodel::Structural().ObjectIds(DB_PART);
        isAnalysis ? run("ExportAnalysisModel", "macro_1000004", "type", "filename") : run("ExportParts", "macro_1000007", "type", "file");
        play("objects " + std::to_string(before.at(0)));  // meanwhile the detailer goes on
        for (const char* const line : {"action ColumnProperties", "push column_attrib get", "set column_attrib profile HEA220",
                                       "push column_attrib modify", "push column_attrib cancel"})
            play(line);

        std::string text = tools::LoadFile(file).value_or("");
        ASSERT_NE(text.find("IPE300"), text.npos);
        // Replaces without moving on: the next search starts at the same position, no longer finds
        // the old text there and goes on behind it. This ends because IPE360 doesn't contain
        // IPE300; with a new text that contains the old one the loop wouldn't end. Many tests
        // below use the same loop under the same condition.
        for (size_t at = 0; (at = text.find("IPE300", at)) != text.npos;) text.replace(at, 6, "IPE360");
        ASSERT_TRUE(tools::SaveFile(file, text));
        isAnalysis ? run("ImportAnalysisModel", "macro_1000005", "stype", "filename") : run("ImportParts", "macro_1000008", "type", "file");
        EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART), before) << format;
        const model::store::Store_c& model = model::store::Db();
        EXPECT_EQ(model.Get<db_part_s>(before[0])->profile, "HEA220") << format << ": the detailer's, with the end plate on it";
        EXPECT_EQ(model.Get<db_part_s>(before[2])->profile, "IPE360") << format;
        EXPECT_EQ(model.Referrers(before[2], DB_JOINT).size(), 2u) << format;
        geometry::Extrema_c box;
        models().GetExtrema(before[2], 0, box);
        // The beam was drawn with its depth Behind the line, so its top lies at 4000. The new
        // profile is 60 mm higher and has to grow downwards: the top stays, while the axis goes
        // down by 30.
        EXPECT_NEAR(box.max.z, 4000, 0.1) << format;
    }
}

// Exports the frame and imports the file into the same model, where it must change nothing; then
// the file gets a stronger beam and is imported again. The end plates are in the file as parts,
// and have to be known as those that the connections here have made. Otherwise there would be more
// than the five: two columns, a beam and two plates.
TEST_F(Exchange, AConnectedFrameComesBackAsItStands) {
    const auto run = [](const std::string& way, const std::string& dialog, const std::string& format) {
        for (const std::string& line : {std::string("action SelectAll"), "action " + way, "set " + dialog + " type \"" + format + "\"",
                                        "set " + dialog + " file ../back.dat", "push " + dialog + " create_button"})
            play(line);
    };
    for (const std::string format : {"SDNF (steel detailing)", "SDNF (plant design)", "XML"}) {
        // The two kinds of SDNF begin with the same letters, so two letters from the end are added
        // to keep the models apart: ng for steel detailing and gn for plant design. For XML size()
        // - 3 is 0, which adds XM.
        system.NewModel("back " + format.substr(0, 3) + format.substr(format.size() - 3, 2));
        for (const char* const line :
             {"action ColumnProperties", "set column_attrib profile HEA180", "push column_attrib ok", "action CreateColumn", "keyin 0,0",
              "keyin 5000,0", "key 27", "action PartProperties", "set part_attrib profile IPE160", "push part_attrib ok",
              "action CreateBeam", "keyin 0,0,3000", "keyin 5000,0,3000", "key 27", "action SelectAll", "action AutoConnection",
              "push diaAutoConnection connect", "push diaAutoConnection close"})
            play(line);
        const std::vector<std::string> connected = parts();
        ASSERT_EQ(connected.size(), 5u) << "two end plates";
        run("ExportParts", "macro_1000007", format);
        run("ImportParts", "macro_1000008", format);
        EXPECT_EQ(parts(), connected) << format;

        // The engineer wants a stronger beam.
        std::string file = tools::LoadFile("../back.dat").value_or("");
        ASSERT_NE(file.find("IPE160"), file.npos);
        for (size_t at = 0; (at = file.find("IPE160", at)) != file.npos;) file.replace(at, 6, "IPE200");
        ASSERT_TRUE(tools::SaveFile("../back.dat", file));
        run("ImportParts", "macro_1000008", format);
        EXPECT_EQ(parts().size(), 5u) << format;
        const model::store::Store_c& model = model::store::Db();
        for (const int id : model.Ids(DB_PART))
            if (const auto* const part = model.Get<db_part_s>(id); part->profile.starts_with("IPE")) {
                EXPECT_EQ(part->profile, "IPE200") << format;
                EXPECT_EQ(model.Referrers(id, DB_JOINT).size(), 2u) << format;
                // An HEA180 is 171 high, so its flange lies 85.5 from its axis. With an end plate
                // of 10 at both ends the beam is 5000 - 2 · 95.5 = 4809 long; without the cuts of
                // its connections it would measure 5000.
                EXPECT_NEAR(models().GetLength(id), 5000 - 2 * (85.5 + 10), 1) << format << ": its end plates cut it";
            }
    }
}

// A column, two girders and a plate with a hole, from an engineer
struct Revision_s {
    // Each field is a piece of the file's text that a revision may change, so a case names just
    // what differs from these defaults. column turns the section of the column. girder has the two
    // end points and then two lengths by which the ends are cut back. hole is the x of the hole in
    // the plate.
    std::string column = "1 0 0", profile = "HEA300", beams = "IPE450", grade = "S235JR", girder = "0 0 5000 12000 0 5000 0 0",
                hole = "100";
    bool hasSecondGirder = true;
    // Text adds this to the ends of the column and of the second girder. The first girder has its
    // levels in its own string, so a revision that raises everything must change both: level 200
    // goes with a girder at 5200.
    int level = 0;  // of all members
    std::string mark = "M";

    // Writes the head, the members, a plate of 400 × 300 × 10 and its hole. The lines are read by
    // their position, so a new value has to take a place that is already there. The count behind
    // Packet 10 has to agree with the calls of member, which is why hasSecondGirder is asked
    // twice.
    std::string Text() const {
        const auto member = [this](const char* number, const std::string& profile, const std::string& grade, const std::string& line) {
            return std::string(number) + " 5 0 10 \"MEMBER\" \"" + mark + "\" 0\n\"" + profile + "\" \"" + grade + "\" 0.0 0 0\n" + line +
                   "\n0 0\n0 0 0 0 0 0\n0 0 0 0 0 0 0 0 0 0 0 0\n1 \"\" 0 \"\" \"\" \"\" \"\" 0 0\n0 0 0 0 0 0 0 0 0 0 0 0\n"
                   "0 0 0 0 0 0 0\n0 0 0 0 0 0\n";
        };
        std::string text =
            "Packet 00\n\"SDNF Version 3.0\"\n\"I\"\n\"K\"\n\"P\"\n\"1\"\n\"1\" \"1\"\n0 \"I\"\n\"EN\"\n0\nPacket 10\n\"millimeters\" ";
        text += hasSecondGirder ? "3\n" : "2\n";
        const std::string foot = std::to_string(level), head = std::to_string(5000 + level), top = std::to_string(5300 + level);
        text +=
            member("1", profile, "S235JR", column + " 0 0 " + foot + " 0 0 " + top + " 0 0") + member("2", beams, grade, "0 0 1 " + girder);
        if (hasSecondGirder) text += member("3", beams, "S235JR", "0 0 1 0 6000 " + head + " 12000 6000 " + head + " 0 0");
        return text +
               "Packet 20\n\"millimeters\" \"millimeters\" 1\n-1 0 1 6 \"PLATE\" 1\n\"P1\" \"S235JR\" 10.0 5 0.0 0\n"
               "0 0 -5 1\n400 0 -5 1\n400 300 -5 1\n0 300 -5 1\n0 0 -5 0\n\n0 0 5 1\n400 0 5 1\n400 300 5 1\n0 300 5 1\n0 0 5 0\n"
               "1 \"\" 0 \"\" \"\" \"\" \"\" 0 0\n0 0 0\n0 0 0.0 0 0\n0 0 0 0 0 0\n"
               "Packet 22\n\"millimeters\" \"millimeters\" 1\n-2 -1\n2 10.0 -1\n" +
               hole + " 150 -5 11\n" + hole + " 150 5 11\n0 0 0 0\n0 0 0\n";
    }
};

// Writes the revision into the folder of the open model under the same name each time, as when an
// engineer sends his file again. If the file can't be written, ASSERT_TRUE leaves this function
// alone, and the test that called it goes on.
void import(const Revision_s& revision) {
    ASSERT_TRUE(tools::SaveFile("next.sdnf", revision.Text()));
    for (const char* const line : {"action ImportParts", "set macro_1000008 type \"SDNF (steel detailing)\"",
                                   "set macro_1000008 file next.sdnf", "push macro_1000008 create_button"})
        play(line);
}

// Each case is built in two ways that must give the same steel. First the changed revision is
// imported into an empty model, the detailer's change is made and the connections are added. Then
// the first revision is imported, changed here and connected, and the changed one is imported on
// top. Bolts and end plates have to follow, which the comparison of shapes shows.
TEST_F(Exchange, WhatAnEngineerHasChangedChangesWithItsConnections) {
    // The one line that ends with a blank is completed with value, for instance to set part_attrib
    // profile IPE500; the others are played as they stand.
    const auto modify = [](int part, const char* value) {
        play("objects " + std::to_string(part));
        for (const std::string line : {"action PartProperties", "push part_attrib get", "set part_attrib ", "push part_attrib modify",
                                       "push part_attrib cancel", "action Interrupt"})
            play(line.ends_with(' ') ? line + value : line);
    };
    // Describes parts and bolt groups by their boxes in whole millimetres, and parts by profile,
    // grade and volume as well. Ids are left out, because the two models reach the same state by
    // different steps. A multiset keeps equal entries, so a plate that stands twice is noticed.
    const auto shapes = [] {  // bolts, too
        std::multiset<std::string> all;
        for (const int type : {DB_PART, DB_SCREW})
            for (const int id : model::store::Db().Ids(type)) {
                geometry::Extrema_c box;
                models().GetExtrema(id, 0, box);
                const auto* part = model::store::Db().Get<db_part_s>(id);
                const auto& [low, high] = box;
                all.insert(tools::FormatText("%s %s %.1f: %.0f %.0f %.0f, %.0f %.0f %.0f", part ? part->profile.c_str() : "bolts",
                                             part ? part->material.c_str() : "", part ? models().GetMass(id).volume / 1e6 : 0, low.x, low.y,
                                             low.z, high.x, high.y, high.z));
            }
        return all;
    };
    const auto connect = [] {
        for (const char* const line : {"action SelectAll", "action AutoConnection", "push diaAutoConnection connect",
                                       "push diaAutoConnection close", "action UnselectAll"})
            play(line);
    };
    const Revision_s first, raised{.girder = "0 0 5200 12000 0 5200 0 0", .level = 200};
    // outdated is the number of parts that stay selected after the import. It is 1 where the
    // second girder is left out, and 1 where both sides have changed the grade of the first
    // girder, to S355JR there and S275JR here. Where they have changed different values, such as
    // the profile here and the grade there, it is 0 and both changes have to count.
    const struct {
        const char* what;
        Revision_s next;
        int outdated = 0;
        const char* mine = "name GIRDER";  // what the detailer has changed meanwhile
    } cases[] = {{"nothing", {}},
                 {"turned", {.column = "0 1 0"}},
                 {"stronger", {.grade = "S355JR"}},
                 {"raised", {.girder = "0 0 4800 12000 0 4800 0 0"}},
                 {"cut back", {.girder = "0 0 5000 12000 0 5000 0 300"}},
                 {"drilled elsewhere", {.hole = "250"}},
                 {"all raised", raised},
                 {"all raised, and stronger", {.profile = "HEA320", .beams = "IPE500", .girder = raised.girder, .level = 200}},
                 {"left out", {.hasSecondGirder = false}, 1},
                 {"each has changed something", {.grade = "S355JR"}, 0, "profile IPE500"},
                 {"changed by both", {.grade = "S355JR"}, 1, "material S275JR"}};
    for (const auto& [what, next, outdated, mine] : cases) {
        system.NewModel(std::string(what) + " at once");
        import(next);
        // The girder that both have changed is deleted in the second way, and the detailer's grade
        // goes with it, so the expected model is built without his change. For the girder that is
        // left out this makes no difference, as his change there is a name, which shapes doesn't
        // show.
        if (!outdated) modify(productmodel::Structural().ObjectIds(DB_PART).at(1), mine);
        connect();
        ASSERT_EQ(model::store::Db().Count(DB_SCREW), 1u) << "the girder's";
        const auto expected = shapes();

        system.NewModel(what);
        import(first);
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        ASSERT_EQ(parts.size(), 4u);
        EXPECT_EQ(model::store::Db().Get<db_part_s>(parts[0])->assemblyNumber.prefix, "A") << "as of parts that are drawn";
        modify(parts[1], mine);
        connect();
        import(next);
        EXPECT_EQ(selt_count_selected(false), outdated) << what;
        if (outdated) {
            play("action DeleteSelected");
            connect();
        }
        EXPECT_EQ(shapes(), expected) << what;
        import(next);
        EXPECT_EQ(shapes(), expected) << what << ", once more";
    }
    system.NewModel("without a grade");
    import({.grade = ""});
    // The count is 1, because just the first girder takes its grade from the field that is empty
    // here; Text writes S235JR for the column, the second girder and the plate. At the second
    // import the girder stands already, so there is nothing to tell.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "no grade of 1 parts: they are made of S235JR",
                        daf_getstatusbartext("main_frame", "status_text_1"));
    import({.grade = ""});
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "no grade", daf_getstatusbartext("main_frame", "status_text_1")) << "those there stay";
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    modify(parts[1], "material S355JR");
    import({.grade = "", .girder = "0 0 4800 12000 0 4800 0 0"});
    // Two changes meet in one girder: the detailer's grade and the engineer's level. An empty
    // grade in the file is no change, so S355JR has to stay, while the girder goes down to 4800
    // and keeps its id.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART), parts) << "the grade is the detailer's, the place the engineer's";
    EXPECT_EQ(model::store::Db().Get<db_part_s>(parts[1])->material, "S355JR");
    EXPECT_EQ(models().GetReferenceLine(parts[1]).front().z, 4800);
}

// The detailer makes the column 100 longer, deletes the second girder and draws a tube of his own
// in its place. A file that changes the column's profile has to leave these three things alone:
// the tube must neither be taken for the girder nor be selected as missing from the file.
TEST_F(Exchange, WhatTheDetailerHasLengthenedOrDeletedStaysSoWithTheNextFile) {
    const auto standing = [] {
        std::multiset<std::string> all;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (const auto* const part = model::store::Db().Get<db_part_s>(id); !part->profile.starts_with("PL"))
                all.insert(tools::FormatText("%s %.0f", part->profile.c_str(), models().GetLength(id)));
        return all;
    };
    using Parts_t = std::multiset<std::string>;
    system.NewModel("deleted here");
    import({});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    for (const std::string& line :
         {std::string("action ColumnProperties"), std::string("push column_attrib all_values"),
          std::string("set column_attrib top_enable 1"), std::string("set column_attrib top 5400"),
          "objects " + std::to_string(parts.at(0)), std::string("push column_attrib modify"), std::string("push column_attrib cancel"),
          "objects " + std::to_string(parts.at(2)), std::string("action DeleteSelected"), std::string("action PartProperties"),
          std::string("set part_attrib profile SHS100*5"), std::string("push part_attrib ok"), std::string("action CreateBeam"),
          std::string("keyin 0,6000,5000"), std::string("keyin 12000,6000,5000"), std::string("action Interrupt")})
        play(line);
    ASSERT_EQ(standing(), (Parts_t{"HEA300 5400", "IPE450 12000", "SHS100*5 12000"}));

    const Revision_s stronger{.profile = "HEA320"};
    // The second round takes the import back and repeats it. What was deleted here must be known
    // after an Undo as before, so both rounds expect the same steel and no selection.
    for (const char* const again : {"", "action Undo"}) {
        if (*again) play(again);
        import(stronger);
        EXPECT_EQ(standing(), (Parts_t{"HEA320 5400", "IPE450 12000", "SHS100*5 12000"})) << again;
        EXPECT_EQ(selt_count_selected(false), 0) << again;
    }
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Deleted here since the last file, and stay so: 1",
                        daf_getstatusbartext("main_frame", "status_text_1"));
    // When nothing of the file stands any more it comes in whole, with the girder that was deleted
    // and with the column at the 5300 of the file instead of the 5400 typed here.
    for (const char* const line : {"action SelectAll", "action DeleteSelected"}) play(line);
    import(stronger);
    EXPECT_EQ(standing(), (Parts_t{"HEA320 5300", "IPE450 12000", "IPE450 12000"})) << "the whole file, as nothing of it stands";
}

// The file is the model's own export and comes back unchanged, after the end of the brace was
// lifted here by 400, from 5900 to 6300. The import has to see that the change was made on this
// side, or else it would shorten the brace again. Between its end points the brace is now √(5000²
// + 6050²), about 7849 long; its connections take off some of this.
TEST_F(Exchange, AFileThatComesBackAsItWasSentLeavesLongerBracesTheirEnds) {
    system.NewModel("longer brace");
    for (const char* const line :
         {"action ColumnProperties", "set column_attrib profile HEB360", "set column_attrib top 7000", "push column_attrib ok",
          "run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#0:5000:0", "action PartProperties",
          "set part_attrib profile L100*100*10", "set part_attrib position_plane Left", "set part_attrib position_depth Middle",
          "push part_attrib ok", "run acmd_create_part_by_two_points beam pos#0:0:250;0:5000:5900", "action SelectAll",
          "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close", "action SelectAll"})
        play(line);
    const auto exchange = [](const std::string& way, const std::string& dialog) {
        for (const std::string& line : {"action " + way, "set " + dialog + " type \"SDNF (steel detailing)\"",
                                        "set " + dialog + " file ../brace.dat", "push " + dialog + " create_button"})
            play(line);
    };
    exchange("ExportParts", "macro_1000007");
    const int brace = productmodel::Structural().ObjectIds(DB_PART).at(2);
    ASSERT_TRUE(models().MoveSubObject(brace, 2, SEL_PART, {0, 0, 400}));
    models().CommitChanges();
    const double length = models().GetLength(brace);
    ASSERT_GT(length, 7200);
    exchange("ImportParts", "macro_1000008");
    EXPECT_NEAR(models().GetLength(brace), length, 0.1);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Moved or reshaped here since an earlier file, and stay so: 1 (",
                        daf_getstatusbartext("main_frame", "status_text_1"));
}

// The four parts of the file have to be told as three that stay and one that was moved here. The
// moved girder mustn't be counted twice, which is why the two sentences are looked for as one
// text.
TEST_F(Exchange, WhatTheDetailerHasMovedIsNotCalledEqualToTheFile) {
    system.NewModel("moved here");
    import({});
    play("objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(1)));
    for (const char* const line : {"action MoveTranslate", "set Move dz 300", "push Move dia_move_apply", "push Move dia_move_ok"})
        play(line);
    import({});
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "and stay: 3. Moved or reshaped here since an earlier file, and stay so: 1 (",
                        daf_getstatusbartext("main_frame", "status_text_1"));
}

// In these formats a beam is given by its middle. Under the same top the middle of an IPE300 lies
// 70 mm lower than that of an IPE160, half the difference of their heights. After the profile was
// changed here, the file therefore seems to have the beam elsewhere. The import mustn't take this
// for a move, so the reference line has to stay at 3000.
TEST_F(Exchange, ABeamWithAnotherProfileKeepsItsLevelThoughFilesHaveTheMiddlesOfBeams) {
    for (const std::string format : {"HLI", "Plain text"}) {
        system.NewModel("middles " + format);
        const auto exchange = [&format](const std::string& way, const std::string& dialog) {
            for (const std::string& line : {"action " + way, "set " + dialog + " type \"" + format + "\"",
                                            "set " + dialog + " file ../middles.dat", "push " + dialog + " create_button"})
                play(line);
        };
        for (const char* const line :
             {"action PartProperties", "set part_attrib profile IPE160", "push part_attrib ok", "action CreateBeam", "keyin 0,0,3000",
              "keyin 5000,0,3000", "keyin 0,3000,3000", "keyin 5000,3000,3000", "key 27", "action SelectAll"})
            play(line);
        exchange("ExportParts", "macro_1000007");
        exchange("ImportParts", "macro_1000008");
        const int changed = productmodel::Structural().ObjectIds(DB_PART).at(0);
        play("objects " + std::to_string(changed));
        for (const char* const line : {"action PartProperties", "push part_attrib get", "set part_attrib profile IPE300",
                                       "push part_attrib modify", "push part_attrib cancel"})
            play(line);
        std::string file = tools::LoadFile("../middles.dat").value_or("");
        for (size_t at = 0; (at = file.find("S235JR", at)) != file.npos;) file.replace(at, 6, "S355JR");
        ASSERT_TRUE(tools::SaveFile("../middles.dat", file));
        exchange("ImportParts", "macro_1000008");
        EXPECT_EQ(models().GetReferenceLine(changed).front().z, 3000) << format;
        EXPECT_EQ(parts().size(), 2u) << format;
        const auto* const record = model::store::Db().Get<db_part_s>(changed);
        EXPECT_EQ(record->profile + ' ' + record->material, "IPE300 S355JR") << format << ": what both have changed";
    }
}

// Sends an analysis model to a file and lets edited copies of this file come back, one after the
// other, into the same steelwork. The steps build on each other: levels go up and down, the girder
// is moved here, and a member is added by the file and then deleted here. Every answer of the
// engineer is made from sent, the text of the one export.
TEST_F(Exchange, TheSteelworkFollowsAnAnalysisModelThatComesBack) {
    system.NewModel("analysis");
    for (const char* const line : {"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 3000",
                                   "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "action CreateBeam",
                                   "keyin 0,0,3000", "keyin 6000,0,3000", "action Interrupt", "action SelectAll", "action NewAnalysisModel",
                                   "push diaAnalysisModelAttributesNew ok", "expect \"can't hold all\"", "action ADExportCIS2"})
        play(line);
    const int girder = productmodel::Structural().ObjectIds(DB_PART).back();
    const std::string path = "Analysis/Model 1/Model 1.stp", sent = tools::LoadFile(path).value_or("");
    // Starts from sent at each call, so changes don't add up, and an empty list brings the file
    // just as it went out. A text that isn't found fails the assertion, so that no step tests an
    // unchanged file by mistake. The file dialog is answered before the import that asks for the
    // file.
    const auto comesBack = [&](std::initializer_list<std::pair<const char*, const char*>> changes) {
        std::string file = sent;
        for (const auto& [from, to] : changes) {
            size_t at = file.find(from);
            ASSERT_NE(at, file.npos) << from;
            // Goes on behind the new text, unlike the loops that stay in place: SIMPLE(' is
            // replaced with SIMPLE('x, which contains the old text, so a search from the same
            // position would find it again without end.
            for (; at != file.npos; at = file.find(from, at + std::string(to).size())) file.replace(at, std::string(from).size(), to);
        }
        ASSERT_TRUE(tools::SaveFile(path, file));
        play("file \"Import from CIS/2\" \"" + path + '"');
        play("action ADImportCIS2");
    };
    const auto told = [] { return daf_getstatusbartext("main_frame", "status_text_1"); };
    const auto topOf = [](int part) { return models().GetReferenceLine(part).back().z; };
    const auto moveGirder = [&](const std::string& dz) {
        play("objects " + std::to_string(girder));
        for (const std::string& line : {std::string("action MoveTranslate"), "set Move dz " + dz, std::string("push Move dia_move_apply"),
                                        std::string("push Move dia_move_ok")})
            play(line);
    };
    // higher lifts what lies at 3000 to 3200. renamed puts an x in front of the members' names, so
    // the import has to know them by something else.
    const std::pair higher("3000.)", "3200.)"), renamed("SIMPLE('", "SIMPLE('x");

    comesBack({renamed});
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Nothing has changed", told());
    comesBack({higher, renamed});
    for (const int part : productmodel::Structural().ObjectIds(DB_PART)) EXPECT_NEAR(topOf(part), 3200, 0.1);
    comesBack({});
    for (const int part : productmodel::Structural().ObjectIds(DB_PART)) EXPECT_NEAR(topOf(part), 3000, 0.1);

    // Now the girder is lifted by 100 here. The file as sent brings no change, as the engineer has
    // made none since. The file with 3200 has to leave the girder at 3100 and to name it. Another
    // 100 then brings it to the 3200 of the file, so that the next steps start with both sides in
    // agreement.
    moveGirder("100");
    comesBack({});
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Nothing has changed", told()) << "by the engineer";
    comesBack({higher});
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "but they are locked, bent there or here, or moved here since, and stay: 1 (", told());
    EXPECT_NEAR(topOf(girder), 3100, 0.1);
    moveGirder("100");

    // Makes a fourth member from the row of the last one. row is the first character of that line
    // and end its line break, which the copy keeps. #9000 takes the place of the old number, and
    // new is inserted behind the opening quote, so that the member has a name of its own. The rows
    // after it give it two nodes, from x 6000 to 0 at a level of 2500.
    const std::string element = "ELEMENT_CURVE_SIMPLE(";
    const size_t row = sent.rfind('\n', sent.rfind(element)) + 1, end = sent.find('\n', row);
    const std::string id = sent.substr(row, sent.find('=', row) - row);
    std::string beam = "#9000=" + sent.substr(row + id.size() + 1, end - row - id.size());
    beam.insert(beam.find(element) + element.size() + 1, "new");
    beam +=
        "#9001=CARTESIAN_POINT('',(6000.,0.,2500.));\n#9002=NODE('91',#9001,$,#3);\n#9003=ELEMENT_NODE_CONNECTIVITY(91,'Start "
        "Node',#9002,#9000,$,$);\n"
        "#9004=CARTESIAN_POINT('',(0.,0.,2500.));\n#9005=NODE('92',#9004,$,#3);\n"
        "#9006=ELEMENT_NODE_CONNECTIVITY(92,'End Node',#9005,#9000,$,$);\nENDSEC;\nEND-ISO";
    // The text that is replaced is the end of the file, and beam ends with the same words, so the
    // file stays complete. It comes twice: the first time the fourth part is made, the second time
    // that part has to be known, and no fifth may come.
    for (const size_t count : {4u, 4u}) {
        comesBack({higher, {"ENDSEC;\nEND-ISO", beam.c_str()}});
        EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), count);
    }
    const int made = productmodel::Structural().ObjectIds(DB_PART).back();
    EXPECT_NEAR(topOf(made), 2500, 0.1);
    EXPECT_NEAR(models().GetReferenceLine(made).front().x, 6000, 0.1) << "it runs as in the file, not as the girder above it";
    play("objects " + std::to_string(made));
    play("action DeleteSelected");
    comesBack({higher, {"ENDSEC;\nEND-ISO", beam.c_str()}});
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 3u) << "deleted here, and stays so";
}

// The engineer clamps the feet, and makes the joints of the girder rigid.
TEST_F(Exchange, SupportsAndHingesComeBackAsTheEngineerHasThem) {
    for (const std::string format : {"IFC", "CIS2"}) {
        system.NewModel("held " + format);
        for (const char* const line :
             {"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 3000", "push column_attrib ok",
              "action CreateColumn", "keyin 0,0", "keyin 6000,0", "action CreateBeam", "keyin 0,0,3000", "keyin 6000,0,3000",
              "action Interrupt", "action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"})
            play(line);
        // Announces the message with which this export ends, so that play doesn't count it as a
        // failure. The line has to stand directly before the action.
        if (format == "CIS2") play("expect \"can't hold all\"");
        play("action ADExport" + format);
        const std::string path = std::string("Analysis/Model 1/Model 1.") + (format == "IFC" ? "ifc" : "stp");
        std::string file = tools::LoadFile(path).value_or("");
        const auto comesBack = [&] {
            ASSERT_TRUE(tools::SaveFile(path, file));
            play(std::string("file \"Import from ") + (format == "IFC" ? "IFC" : "CIS/2") + "\" \"" + path + '"');
            play("action ADImport" + format);
        };
        // Writes down how the ends of each member are held: six digits for an end, from the
        // support if kind is set and from the connection if not. So a member gives twelve digits
        // and a blank. The string expected at the end has zeros alone, so 0 is the code for held.
        const auto holds = [] {
            std::string text;
            for (const int id : model::store::Db().Ids(DB_ANALYSIS_PART)) {
                const auto& part = *model::store::Db().Get<db_analysis_part_s>(id);
                for (const auto* const end : {&part.start, &part.end})
                    for (const int code : end->kind ? end->support.code : end->connection.code) text += std::to_string(code);
                text += ' ';
            }
            return text;
        };
        const std::string before = holds();
        comesBack();
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "Nothing has changed", daf_getstatusbartext("main_frame", "status_text_1")) << format;
        EXPECT_EQ(holds(), before) << format;

        // The two formats say it the other way round: .T. means held in the one and free in the
        // other. Both marks have three characters, so the replacement doesn't shift the rest of a
        // line.
        const std::string free = format == "IFC" ? ".F." : ".T.", held = format == "IFC" ? ".T." : ".F.";
        std::istringstream lines(file);
        file.clear();
        // Rebuilds the text from the copy in lines, which is why file could be emptied before.
        // Just the rows with end conditions are changed, as these marks also stand in other rows,
        // where they mean something else. The head of the loop appends the line after the body has
        // changed it.
        for (std::string line; std::getline(lines, line); file += line + '\n')
            if (line.find("IFCBOUNDARYNODECONDITION(") != line.npos || line.find("_LOGICAL(") != line.npos)
                for (size_t at = 0; (at = line.find(free, at)) != line.npos;) line.replace(at, 3, held);
        comesBack();
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "Supports and hinges that are as in the file now: 4",
                            daf_getstatusbartext("main_frame", "status_text_1"))
            << format;
        EXPECT_EQ(holds(), "000000000000 000000000000 000000000000 ") << format;
    }
}

TEST_F(Exchange, AGirderThatIsNoLongerStraightInTheFileStaysAndIsNamed) {  // 8 m between its columns, and 4 m beyond them
    // The girder of 12 m goes out in two members that meet over the second column. Lifting its tip
    // by 300, or lowering the point at 8000 by 200, makes a bend there. A straight part can't
    // follow that, so it has to stay with both ends at 4000, and the status has to name it.
    for (const auto& [from, to] : {std::pair("(12000.,0.,4000.)", "(12000.,0.,4300.)"), {"(8000.,0.,4000.)", "(8000.,0.,3800.)"}}) {
        system.NewModel(to);
        for (const char* const line :
             {"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 4000", "push column_attrib ok",
              "action CreateColumn", "keyin 0,0", "keyin 8000,0", "action CreateBeam", "keyin 0,0,4000", "keyin 12000,0,4000",
              "action Interrupt", "action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok",
              "expect \"can't hold all\"", "action ADExportCIS2"})
            play(line);
        const std::string path = "Analysis/Model 1/Model 1.stp";
        std::string file = tools::LoadFile(path).value_or("");
        // Takes the minus sign off zeros written as -0., so that the point in from is found
        // however the export has rounded it.
        for (size_t at = 0; (at = file.find("-0.,", at)) != file.npos;) file.erase(at, 1);
        ASSERT_NE(file.find(from), file.npos) << file;
        for (size_t at = 0; (at = file.find(from, at)) != file.npos;) file.replace(at, std::string(from).size(), to);
        ASSERT_TRUE(tools::SaveFile(path, file));
        play("file \"Import from CIS/2\" \"" + path + '"');
        play("action ADImportCIS2");
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "bent there or here, or moved here since, and stay: 1 (",
                            daf_getstatusbartext("main_frame", "status_text_1"));
        const std::vector<Vector_c> line = models().GetReferenceLine(productmodel::Structural().ObjectIds(DB_PART).back());
        EXPECT_EQ(line.front().z, 4000);
        EXPECT_EQ(line.back().z, 4000);
    }
}

// Two girders of 4 m with a third across their tips, and an area load on them. In the file the
// points with x 4000 go to 4500. After the import the load in the model has to reach to 4500 as
// well, or a strip of 500 at the tips would be without snow; its corner at 0 stays.
TEST_F(Exchange, SnowReachesToTheTipOfACantileverThatTheEngineerHasMadeLonger) {
    for (const char* const beam : {"0:0:4000;4000:0:4000", "0:3000:4000;4000:3000:4000", "4000:0:4000;4000:3000:4000"})
        play(std::string("run acmd_create_part_by_two_points beam pos#") + beam);
    for (const char* const line : {"action CreateAreaLoad", "keyin 0,0,4000", "keyin 4000,0,4000", "keyin 4000,3000,4000", "key 27"})
        play(line);
    for (const char* const line : {"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok",
                                   "expect \"can't hold all\"", "action ADExportCIS2"})
        play(line);
    const std::string path = "Analysis/Model 1/Model 1.stp", from = "(4000.,", to = "(4500.,";
    std::string file = tools::LoadFile(path).value_or("");
    ASSERT_NE(file.find(from), file.npos) << file;
    for (size_t at = 0; (at = file.find(from, at)) != file.npos;) file.replace(at, from.size(), to);
    ASSERT_TRUE(tools::SaveFile(path, file));
    play("file \"Import from CIS/2\" \"" + path + '"');
    play("action ADImportCIS2");
    const int load = productmodel::Structural().ObjectIds(DB_AREA_LOAD).at(0);
    db_load_s now;
    ASSERT_TRUE(models().ReadObjectRecord(load, DB_AREA_LOAD, now));
    EXPECT_EQ(now.points, (std::vector<Vector_c>{{0, 0, 4000}, {4500, 0, 4000}, {4500, 3000, 4000}}));
}

// Three equal beams go to an engineer, who changes them one by one.
class SentBeams : public Exchange {
protected:
    // Six points make three beams of 6 m, at y 0, 3000 and 6000. They go into an analysis model
    // that is exported at once, so sent and beams are filled when a test begins. beams has the
    // order of drawing, and the tests count on the members in the file having the same.
    SentBeams() {
        system.NewModel("sent beams");
        for (const char* const line :
             {"action PartProperties", "set part_attrib profile IPE300", "push part_attrib ok", "action CreateBeam", "keyin 0,0,0",
              "keyin 6000,0,0", "keyin 0,3000,0", "keyin 6000,3000,0", "keyin 0,6000,0", "keyin 6000,6000,0", "action Interrupt",
              "action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"})
            play(line);
        Send();
        beams = productmodel::Structural().ObjectIds(DB_PART);
    }
    // Exports and keeps the text in sent in place of the earlier one, so what With returns
    // afterwards is based on this export. The name says where the file is looked for; it doesn't
    // choose the analysis model. If there is no such file, sent becomes empty.
    void Send(const std::string& model = "Model 1") {
        play("expect \"can't hold all\"");
        play("action ADExportCIS2");
        sent = tools::LoadFile("Analysis/" + model + '/' + model + ".stp").value_or("");
    }
    // Returns a copy of sent in which the members with the given numbers have other sections. The
    // section is the field after ,1,$, in a member's row. This reference is replaced with #9000
    // for member 0, #9001 for member 1 and so on, and rows with these numbers and the new profiles
    // are inserted before the end of the file.
    std::string With(std::map<size_t, std::string> profiles) const {  // of the members in their order
        std::string file = sent, sections;
        size_t at = 0;
        for (size_t member = 0; (at = file.find("ELEMENT_CURVE_SIMPLE(", at)) != file.npos; ++member, ++at) {
            if (!profiles.contains(member)) continue;
            const std::string id = "#900" + std::to_string(member), before = ",1,$,";
            const size_t section = file.find(before, at) + before.size();
            file.replace(section, file.find(',', section) - section, id);
            sections += id + "=SECTION_PROFILE(9,'" + profiles[member] + "',$,$,$,10,.F.);\n";
        }
        return file.insert(file.find("ENDSEC;\nEND-ISO"), sections);
    }
    // Saves the text beside the model folder and gives its path as the answer to the file dialog
    // before the action that opens it. how lets a test come in by another button. name is also the
    // name that a new analysis model gets from its file, as Send("alone") shows.
    static void Import(const std::string& text, const std::string& how = "action ADImportCIS2", const std::string& name = "engineer") {
        ASSERT_TRUE(tools::SaveFile("../" + name + ".stp", text));
        drive::AnswerFile("", "../" + name + ".stp");
        play(how);
    }
    std::vector<std::string> Profiles() const {
        std::vector<std::string> profiles;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            profiles.push_back(model::store::Db().Get<db_part_s>(id)->profile);
        return profiles;
    }
    static std::string Told() { return daf_getstatusbartext("main_frame", "status_text_1"); }

    std::string sent;
    Ids_t beams;
    const std::string takeAll = "push diaAnalysisOptimisation all";
};

// Plays several rounds of profiles that come back. IPE 300 with a blank has to count as IPE300,
// and so as no change. In the third round the file comes as it was first sent; it differs from the
// one before, so IPE400, IPE360 and IPE270 all have to go back to IPE300.
TEST_F(SentBeams, GetOnlyTheProfilesThatTheEngineerHasChanged) {
    using Profiles_t = std::vector<std::string>;
    Import(With({{0, "IPE400"}, {1, "IPE 300"}}));
    play(takeAll);
    EXPECT_EQ(Profiles(), (Profiles_t{"IPE400", "IPE300", "IPE300"}));
    Import(With({{0, "IPE400"}, {1, "IPE360"}, {2, "IPE270"}}));
    play(takeAll);
    EXPECT_EQ(Profiles(), (Profiles_t{"IPE400", "IPE360", "IPE270"}));
    Import(sent);
    play(takeAll);
    EXPECT_EQ(Profiles(), (Profiles_t{"IPE300", "IPE300", "IPE300"})) << "he has thought better of it";

    Send();
    play("objects " + std::to_string(beams[2]));
    for (const char* const line : {"action PartProperties", "push part_attrib get", "set part_attrib profile IPE330",
                                   "push part_attrib modify", "push part_attrib cancel"})
        play(line);
    Import(sent);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Nothing has changed", Told()) << "by the engineer";

    // Puts the first two beams into one design group. The file changes member 0 alone, but a group
    // has one profile, so both become IPE400. The third beam is outside of the group and keeps the
    // IPE330 that it got here.
    play("objects " + std::to_string(beams[0]) + ' ' + std::to_string(beams[1]));
    for (const char* const line : {"action AnalysisPartProperties", "set analysis_part_beam_dialog design_group Girders",
                                   "push analysis_part_beam_dialog modify", "push analysis_part_beam_dialog cancel"})
        play(line);
    Import(With({{0, "IPE400"}}));
    play(takeAll);
    EXPECT_EQ(Profiles(), (Profiles_t{"IPE400", "IPE400", "IPE330"})) << "the user's own group stays one";
}

// Here the file makes a new analysis model instead of updating the one that was sent. Its members
// have to be linked to the beams that stand already, so there are still three parts after each
// import. A text that is no STEP file must fail without leaving a half-made analysis model, which
// the count before and after shows.
TEST_F(SentBeams, StandOnceInANewAnalysisModelOfTheFile) {
    const std::string again = "push diaAnalysisModels Pushbutton_new_import", ok = "push diaAnalysisModelAttributesNew ok";
    play("objects " + std::to_string(beams[0]));
    Import(With({{1, "IPE400"}}), again, "some");
    play(ok);
    EXPECT_EQ(Profiles().size(), 3u);
    play(takeAll);
    EXPECT_EQ(Profiles()[1], "IPE400");

    const size_t models = model::store::Db().Count(DB_ANALYSIS_MODEL);
    Import("Dear Sir,", again, "letter");
    play("expect \"this is no STEP file\"");
    play(ok);
    EXPECT_EQ(model::store::Db().Count(DB_ANALYSIS_MODEL), models) << "nothing is left of it";

    // With nothing selected the new analysis model has members without steel. A changed profile
    // then has no part to go to and must be kept in the member itself. Finding IPE450 in the next
    // export of this model shows that it was.
    play("action UnselectAll");
    Import(sent, again, "alone");
    play(ok);
    Import(With({{0, "IPE450"}}));
    Send("alone");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "'IPE450'", sent) << "members without steel follow their file";
    EXPECT_EQ(Profiles().size(), 3u);
}

// The second beam is deleted here after the file went out. As long as the file has it as it was
// sent, it has to stay away, also when the file comes again. If the engineer gives it another
// profile, the file says something new about it, and the beam returns. Both ways of importing,
// into the analysis model and as parts, have to keep this rule.
TEST_F(SentBeams, StayDeletedUnlessTheEngineerHasChangedThem) {
    play("objects " + std::to_string(beams[1]));
    play("action DeleteSelected");
    for (const char* const again : {"", "and when it comes once more"}) {
        Import(sent);
        EXPECT_EQ(Profiles().size(), 2u) << again;
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "and that stay so: 1", Told()) << again;
    }
    const auto importAsParts = [](const std::string& file) {
        ASSERT_TRUE(tools::SaveFile("../engineer.stp", file));
        for (const char* const line : {"action ImportAnalysisModel", "set macro_1000005 stype \"CIS/2 (analysis model)\"",
                                       "set macro_1000005 filename ../engineer.stp", "push macro_1000005 create_button"})
            play(line);
    };
    importAsParts(sent);
    EXPECT_EQ(Profiles().size(), 2u) << "by the other door";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "and stay so: 1", Told());
    importAsParts(With({{1, "IPE400"}}));
    EXPECT_EQ(Profiles().size(), 3u);
    play("action Undo");
    Import(With({{1, "IPE400"}}));
    EXPECT_EQ(Profiles().size(), 3u);
}

TEST_F(SentBeams, AreNamedWhenTheEngineerHasLeftOneOut) {
    const auto exchange = [](const std::string& way, const std::string& dialog) {
        for (const std::string& line : {"action " + way, "set " + dialog + " type \"Plain text\"", "set " + dialog + " file ../beams.txt",
                                        "push " + dialog + " create_button"})
            play(line);
    };
    for (const char* const line : {"action CreateBeam", "keyin 0,9000,0", "keyin 6000,9000,0", "action Interrupt", "action SelectAll"})
        play(line);
    exchange("ExportParts", "macro_1000007");
    std::string file = tools::LoadFile("../beams.txt").value_or("");
    // Cuts the file off at the front, up to the row of the second beam. The head and the row of
    // the first beam are lost, so this beam is missing from the file though it was sent. The
    // import has to select it and to list it by its id, and to do the same when the file comes
    // once more.
    ASSERT_TRUE(tools::SaveFile("../beams.txt", file.erase(0, file.find(std::to_string(beams[1]) + " IPE"))));
    for (const char* const again : {"", "and when it comes once more"}) {
        exchange("ImportParts", "macro_1000008");
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "no longer: 1. They are selected", Told()) << again;
        EXPECT_EQ(selt_count_selected(false), 1) << again;
        EXPECT_PRED_FORMAT2(testing::IsSubstring, ' ' + std::to_string(beams[0]) + ", IPE300", drive::Dump("import_changes")) << again;
    }
}

// Columns and the beams between them, one over the other, that one of two firms draws. Files go there and back by name.
class TwoFirms : public Exchange {
protected:
    static constexpr char sdnf[] = "SDNF (steel detailing)";
    // Plays the selection and exports it to a file beside the model folders, where the model of
    // the other firm can read it by the same name. which is a whole script line; tests that send a
    // few parts give one that starts with objects.
    static void Send(const std::string& file, const std::string& which = "action SelectAll", const std::string& format = sdnf) {
        play(which);
        run("ExportParts", "macro_1000007", file, format);
    }
    static void Import(const std::string& file, const std::string& format = sdnf) { run("ImportParts", "macro_1000008", file, format); }
    // Draws two columns of 6000 and then the beams between them, at 1200, 2400 and so on. The
    // order matters: in Parts() the columns are 0 and 1 and the first beam is 2, and the tests
    // address them by these numbers. With 0 the beam command is started and interrupted again, so
    // the columns stand alone.
    static void Draw(int beams) {
        for (const char* const line :
             {"action ColumnProperties", "set column_attrib top 6000", "push column_attrib ok", "action CreateColumn", "keyin 0,0",
              "keyin 6000,0", "action PartProperties", "set part_attrib profile IPE240", "push part_attrib ok", "action CreateBeam"})
            play(line);
        for (int i = 1; i <= beams; ++i) {
            play("keyin 0,0," + std::to_string(i * 1200));
            play("keyin 6000,0," + std::to_string(i * 1200));
        }
        play("action Interrupt");
    }
    static void Connect() {
        for (const char* const line :
             {"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"})
            play(line);
    }
    // distances are the spaces between the axes and not their coordinates: 0 6000 6000 puts axes
    // at 0, 6000 and 12000. The answer has to be given before the button that raises the question.
    // Tests change the grid later and expect the steel to go along.
    static void TypeGrid(const std::string& field, const std::string& distances) {
        for (const std::string& line :
             {std::string("action SelectAll"), std::string("action CreateGrid"),
              "set dia_grid_dialog dia_grid_" + field + "coord \"" + distances + '"', std::string("set dia_grid_dialog chkbutMagnetic_1 1"),
              std::string("answer \"New coordinates\" 1"), std::string("push dia_grid_dialog grid_modify"),
              std::string("close dia_grid_dialog"), std::string("action UnselectAll")})
            play(line);
    }
    // Draws five columns at 0 to 24000 and the four beams between them at 3000. In Parts() the
    // columns are 0 to 4 and the beams 5 to 8, so number 6 spans the second bay, from 6000 to
    // 12000, and number 8 the last. The tests that make bays longer use these numbers.
    static void DrawHall() {  // four bays
        TypeGrid("x", "0 6000 6000 6000 6000");
        TypeGrid("z", "0 3000");
        for (const char* const line :
             {"action ColumnProperties", "set column_attrib top 3000", "push column_attrib ok", "action CreateColumn"})
            play(line);
        for (int x = 0; x <= 24000; x += 6000) play("keyin " + std::to_string(x) + ",0");
        for (const char* const line : {"action Interrupt", "action CreateBeam"}) play(line);
        for (int x = 0; x < 24000; x += 6000)
            for (const int end : {x, x + 6000}) play("keyin " + std::to_string(end) + ",0,3000");
        play("action Interrupt");
    }
    static std::vector<std::array<long, 3>> Lines() {  // of all parts, in mm
        std::vector<std::array<long, 3>> all;
        for (const int id : Parts())
            for (const Vector_c& p : models().GetReferenceLine(id)) all.push_back({std::lround(p.x), std::lround(p.y), std::lround(p.z)});
        return all;
    }
    static void Delete(int part) {
        play("objects " + std::to_string(part));
        play("action DeleteSelected");
    }
    // get comes before the new profile, so that the dialog holds the values of this part and
    // modify leaves the rest of it alone. The selection is cleared at the end, because tests count
    // the selected objects after an import and mustn't find this one.
    static void Give(int part, const std::string& profile) {
        play("objects " + std::to_string(part));
        for (const std::string& line :
             {std::string("action PartProperties"), std::string("push part_attrib get"), "set part_attrib profile " + profile,
              std::string("push part_attrib modify"), std::string("push part_attrib cancel"), std::string("action UnselectAll")})
            play(line);
    }
    // Hands a model to somebody else as a copy of its folder. The database has the name of its
    // folder, so it is renamed for the copy. SaveModel has to come before, as just what is on disk
    // is copied. Ids are the same in both models, which the tests use to find a part again.
    static void Mail(const std::string& model, const std::string& copy) {
        std::filesystem::copy("../" + model, "../" + copy, std::filesystem::copy_options::recursive);
        std::filesystem::rename("../" + copy + '/' + model + ".db1", "../" + copy + '/' + copy + ".db1");
    }
    static Ids_t Parts() { return productmodel::Structural().ObjectIds(DB_PART); }
    // Sorts beams and end plates by the top of their box, divided by 1200 and rounded. A beam up
    // to 2400 is in storey 2, and so is a plate that ends at 2410, as 2.008 rounds to 2. Parts of
    // 1000 and higher are left out, which removes the columns. A storey without parts has no
    // entry, so at() throws for it.
    static std::map<int, Ids_t> ByStoreys() {  // the beams, with their plates
        std::map<int, Ids_t> storeys;
        for (const int id : Parts()) {
            geometry::Extrema_c box;
            models().GetExtrema(id, 0, box);
            if (box.max.z - box.min.z < 1000) storeys[int(std::lround(box.max.z / 1200))].push_back(id);
        }
        return storeys;
    }
    static std::string Told() { return daf_getstatusbartext("main_frame", "status_text_1"); }

private:
    static void run(const std::string& way, const std::string& dialog, const std::string& file, const std::string& format) {
        for (const std::string& line : {"action " + way, "set " + dialog + " type \"" + format + "\"",
                                        "set " + dialog + " file ../" + file + ".dat", "push " + dialog + " create_button"})
            play(line);
    }
};

// The engineer sends pieces of his model. Three moved beams in one file have to move ours, and the
// parts that he didn't send mustn't count as left out. A single beam that has moved by 400 may
// just as well be another one: it comes in beside the old one, which is selected. The file with
// everything then settles the matter.
TEST_F(TwoFirms, MayExchangeOnlyWhatHasChanged) {
    system.NewModel("engineer");
    Draw(5);
    Send("all");
    const Ids_t his = Parts();
    // Turns positions in his into a line of ids, moves these parts and sends the same selection.
    // Beams 2, 3 and 4 go from 1200, 2400 and 3600 to 1400, 2600 and 3800, beam 5 from 4800 to
    // 5200.
    const auto change = [&his](std::initializer_list<size_t> some, const std::string& dz, const std::string& file) {
        std::string which = "objects";
        for (const size_t i : some) which += ' ' + std::to_string(his.at(i));
        play(which);
        for (const std::string& line : {std::string("action MoveTranslate"), "set Move dz " + dz, std::string("push Move dia_move_apply"),
                                        std::string("push Move dia_move_ok")})
            play(line);
        Send(file, which);
    };
    change({2, 3, 4}, "200", "three");
    change({5}, "400", "one");
    Send("all of it");
    play("action CreateBeam");
    for (const std::string z : {"1800", "3000", "5600"}) {
        play("keyin 0,0," + z);
        play("keyin 6000,0," + z);
    }
    play("action Interrupt");
    const Ids_t more = Parts();
    Send("more", "objects " + std::to_string(more[7]) + ' ' + std::to_string(more[8]) + ' ' + std::to_string(more[9]));
    system.NewModel("detailer");
    Import("all");
    const Ids_t mine = Parts();
    ASSERT_EQ(mine.size(), 7u);
    Import("three");
    EXPECT_EQ(Parts(), mine);
    EXPECT_NEAR(models().GetReferenceLine(mine[2]).front().z, 1400, 0.1);
    EXPECT_EQ(selt_count_selected(false), 0) << "the others aren't left out";
    Import("one");
    EXPECT_EQ(Parts().size(), 8u) << "that may be another beam";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "that the file has otherwise, or no longer: 1", Told());
    EXPECT_EQ(selt_count_selected(false), 1);
    play("action DeleteSelected");
    Import("all of it");
    EXPECT_EQ(Parts().size(), 7u);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "and stay: 7.", Told());
    Import("more");
    EXPECT_EQ(Parts().size(), 10u) << "between those that stand there";
}

// The engineer deletes the second of four beams and connects the rest, so his file has one beam
// less and six plates more: 6 - 1 + 6 = 11 parts. The new plates and the beams that are shorter
// now mustn't hide the missing one, which the detailer has to get selected.
TEST_F(TwoFirms, AreToldWhatTheOtherHasDeletedThoughHeHasConnectedTheRest) {
    system.NewModel("detailer");
    Draw(4);
    Send("drawn");
    ASSERT_TRUE(system.SaveModel());
    system.NewModel("engineer");
    Import("drawn");
    Delete(Parts().at(3));
    Connect();
    ASSERT_EQ(Parts().size(), 11u) << "with six end plates";
    Send("connected");
    ASSERT_TRUE(system.OpenModel("detailer"));
    Import("connected");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "that the file has otherwise, or no longer: 1", Told());
    EXPECT_EQ(selt_count_selected(false), 1);
}

TEST_F(TwoFirms, AreToldWhatTheOtherHasDeletedOfFew) {
    system.NewModel("detailer");
    Draw(1);
    Send("drawn");
    ASSERT_TRUE(system.SaveModel());
    system.NewModel("engineer");
    Import("drawn");
    Delete(Parts().back());
    Send("columns");
    ASSERT_TRUE(system.OpenModel("detailer"));
    Import("columns");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "that the file has otherwise, or no longer: 1", Told());
    EXPECT_EQ(selt_count_selected(false), 1);
}

// Two columns, four beams and eight end plates make 14. With a beam go its two plates, so 11 stay,
// and the file that still has them must tell of 3. When everything is deleted the rule turns
// round, and the file comes in whole.
TEST_F(TwoFirms, DoNotGetBackWhatTheyHaveSentAndDeleted) {
    system.NewModel("detailer");
    Draw(4);
    Connect();
    Send("drawn");
    ASSERT_EQ(Parts().size(), 14u);
    Delete(Parts().at(3));
    for (const char* const again : {"", "and when it comes once more"}) {
        Import("drawn");
        EXPECT_EQ(Parts().size(), 11u) << again;
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "Deleted here since the last file, and stay so: 3", Told()) << "with its plates" << again;
    }
    for (const char* const line : {"action SelectAll", "action DeleteSelected"}) play(line);
    Import("drawn");
    EXPECT_EQ(Parts().size(), 14u) << "the whole file, as nothing of it stands";
}

// Names and classes are joined separately. Part 2 was renamed by the other alone and follows him.
// Part 3 was renamed on both sides, so OURS stays; its class was typed as 10 here, which it had
// already, so the 7 of the other counts and gives OURS 7. Part 4 was changed here alone and stays
// OURS 3.
TEST_F(TwoFirms, CallPartsAsTheOtherDoesUnlessBothHaveRenamedThem) {
    const auto call = [](int part, const std::string& name, const std::string& group) {
        play("objects " + std::to_string(part));
        for (const std::string& line :
             {std::string("action PartProperties"), std::string("push part_attrib get"), "set part_attrib name " + name,
              "set part_attrib part_group " + group, std::string("push part_attrib modify"), std::string("push part_attrib cancel")})
            play(line);
    };
    system.NewModel("detailer");
    Draw(5);
    const Ids_t mine = Parts();
    Send("drawn");
    call(mine.at(3), "OURS", "10");
    call(mine.at(4), "OURS", "3");
    ASSERT_TRUE(system.SaveModel());
    system.NewModel("engineer");
    Import("drawn");
    const Ids_t his = Parts();
    call(his.at(2), "LINTEL", "7");
    call(his.at(3), "LINTEL", "7");
    Send("renamed");
    ASSERT_TRUE(system.OpenModel("detailer"));
    for (const char* const again : {"", "and when it comes once more"}) {
        Import("renamed");
        std::vector<std::string> called;
        for (const int id : mine) {
            const auto& part = *model::store::Db().Get<db_part_s>(id);
            called.push_back(part.name + ' ' + part.group);
        }
        EXPECT_EQ(called, (std::vector<std::string>{"COLUMN 13", "COLUMN 13", "LINTEL 7", "OURS 7", "OURS 3", "BEAM 10", "BEAM 10"}))
            << again;
        // The conflict is told once. !*again is true for the empty string, that is in the first
        // round; in the second the file says nothing that it hadn't said before.
        EXPECT_EQ(Told().find("both here and by the file, and keep yours: 1 (OURS") != std::string::npos, !*again);
        EXPECT_EQ(Parts(), mine) << again;
    }
}

// Some formats have no place for notches, so what comes back is poorer than what stands here. The
// move by 200 has to be taken over without that loss: CUT and CLIMBING keep their volume within
// 0.2 per cent while their boxes rise. LOW gets a new profile here and HIGH gets one there, and
// both must have it at the end.
TEST_F(TwoFirms, KeepWhatTheirPartsAreLikeWhenTheOtherMovesThem) {
    const auto called = [](const std::string& name) {
        const Ids_t all = Parts();
        return *std::ranges::find(all, name, [](int id) { return model::store::Db().Get<db_part_s>(id)->name; });
    };
    const auto make = [](const std::string& name, const std::string& profile, const std::string& points) {
        for (const std::string& line :
             {"set part_attrib name " + name, "set part_attrib profile " + profile, std::string("push part_attrib apply"), "run " + points})
            play(line);
        return std::to_string(Parts().back());
    };
    const std::string beam = "acmd_create_part_by_two_points beam pos#", bent = "acmd_create_polygon_profile \"\" poso#",
                      plane = "run acmd_create_plane_cut \"\" obj#", hole = "run acmd_create_cut_with_polygon \"\" obj#";
    for (const std::string format : {sdnf, "XML", "Plain text", "HLI"}) {
        system.NewModel("ours " + format);
        play("action PartProperties");
        const std::string cut = make("CUT", "IPE300", beam + "0:0:2000;6000:0:2000");
        play(plane + cut + " pos#5800:-200:2000;5900:200:2000 pos#6000:0:2000");
        play(hole + cut + " posc#4000:-100:2000;4400:-100:2000;4400:100:2000;4000:100:2000");
        play(plane + make("CLIMBING", "IPE160", bent + "9000:0:1000;9000:4000:1000;12000:6000:2500") +
             " pos#8800:300:1000;9200:400:1000 pos#9000:0:1000");
        make("LOW", "HEA160", beam + "0:3000:3000;6000:3000:3000");
        make("HIGH", "HEA160", beam + "0:3000:3600;6000:3000:3600");
        const std::map<std::string, Shape_s> drawn = shapes();
        const Ids_t mine = Parts();
        Send("sent", "action SelectAll", format);
        Give(called("LOW"), "IPE200");
        ASSERT_TRUE(system.SaveModel());

        system.NewModel("theirs " + format);
        Import("sent", format);
        for (const char* const line :
             {"action SelectAll", "action MoveTranslate", "set Move dz 200", "push Move dia_move_apply", "push Move dia_move_ok"})
            play(line);
        Give(called("HIGH"), "IPE200");
        Send("moved", "action SelectAll", format);

        ASSERT_TRUE(system.OpenModel("ours " + format));
        Import("moved", format);
        EXPECT_EQ(Parts(), mine) << format;
        std::map<std::string, Shape_s> now = shapes();
        for (const char* const name : {"CUT", "CLIMBING"}) {
            EXPECT_NEAR(now[name].volume / drawn.at(name).volume, 1, 0.002) << format << ' ' << name;
            EXPECT_NEAR(now[name].box.min.z - drawn.at(name).box.min.z, 200, 1) << format << ' ' << name;
        }
        // The tops are expected at 3000 + 200 and 3600 + 200. The 25 mm leave room for files that
        // know the middle alone: an HEA160 is 152 high and an IPE200 has 200, so with the same
        // middle the top comes 24 mm higher.
        for (const auto& [name, z] : {std::pair("LOW", 3200), {"HIGH", 3800}}) {
            EXPECT_EQ(now[name].profile, "IPE200") << format << ' ' << name;
            EXPECT_NEAR(now[name].box.max.z, z, 25) << format << ' ' << name;  // some files have its middle alone
        }
    }
}

// Here the beam becomes IPE300 and 1500 longer, there IPE360 and in two formats 200 lower. Two
// profiles for one beam can't be joined, so it stands twice: 2 columns, 3 beams and the other's
// one make 6. Length and level were changed by one side each, so both beams must have them: an end
// at 6000 + 1500 and a top at 3600 - lower.
TEST_F(TwoFirms, KeepTheLengthAndTheLevelOfABeamToWhichBothHaveGivenAnotherProfile) {
    for (const std::string format : {sdnf, "XML", "Plain text", "HLI"}) {
        system.NewModel("ours " + format);
        Draw(3);
        const int beam = Parts().back();
        Send("sent", "action SelectAll", format);
        Give(beam, "IPE300");
        play("objects " + std::to_string(beam));
        for (const char* const line : {"action PartProperties", "push part_attrib get", "set part_attrib dx2 1500",
                                       "push part_attrib modify", "push part_attrib cancel"})
            play(line);
        ASSERT_TRUE(system.SaveModel());
        system.NewModel("theirs " + format);
        Import("sent", format);
        Give(Parts().back(), "IPE360");
        // A file that has the middle alone can't tell a beam that was lowered from one that has
        // got a higher profile, so nothing is lowered for those formats. lower is then 0 and the
        // loop below plays none of its lines.
        const double lower = format == sdnf || format == "XML" ? 200 : 0;
        play("objects " + std::to_string(Parts().back()));
        for (const std::string& line :
             {std::string("action MoveTranslate"), std::string("push Move dia_move_clear"), "set Move dz -" + std::to_string(lower),
              std::string("push Move dia_move_apply"), std::string("push Move dia_move_ok")})
            if (lower > 0) play(line);
        Send("theirs", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel("ours " + format));
        Import("theirs", format);
        ASSERT_EQ(Parts().size(), 6u) << format << ": one of the two is to go";
        for (const int part : {beam, Parts().back()}) {
            geometry::Extrema_c box;
            models().GetExtrema(part, 0, box);
            EXPECT_NEAR(box.max.x, 7500, 1) << format << part;
            EXPECT_NEAR(box.max.z, 3600 - lower, 1) << format << part;
        }
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "Profile: IPE300 -> IPE360", drive::Dump("import_changes")) << format;
    }
}

// Both sides have moved the same end of a beam, by 250 and by 600. Neither can be preferred, so
// the other's beam has to come in beside ours, which is told as one that the file has otherwise
// and still ends at 6250.
TEST_F(TwoFirms, AreToldWhenBothHaveMadeABeamLonger) {
    const auto lengthen = [](int part, const std::string& by) {
        play("objects " + std::to_string(part));
        for (const std::string& line :
             {std::string("action PartProperties"), std::string("push part_attrib get"), "set part_attrib dx2 " + by,
              std::string("push part_attrib modify"), std::string("push part_attrib cancel")})
            play(line);
    };
    for (const std::string format : {sdnf, "XML", "Plain text", "HLI"}) {
        system.NewModel("ours " + format);
        Draw(3);
        const int beam = Parts().back();
        Send("sent", "action SelectAll", format);
        lengthen(beam, "250");
        ASSERT_TRUE(system.SaveModel());
        system.NewModel("theirs " + format);
        Import("sent", format);
        lengthen(Parts().back(), "600");
        Send("longer", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel("ours " + format));
        Import("longer", format);
        EXPECT_EQ(Parts().size(), 6u) << format << ": both are there";
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "that the file has otherwise, or no longer: 1", Told()) << format;
        geometry::Extrema_c box;
        ASSERT_TRUE(models().GetExtrema(beam, 0, box));
        EXPECT_NEAR(box.max.x, 6250, 1) << format << ": as it was made here";
    }
}

TEST_F(TwoFirms, DoNotGetBackTheOnlySlabOfItsThickness) {
    for (const std::string format : {sdnf, "XML"}) {
        system.NewModel("slab " + format);
        Draw(2);
        for (const char* const line : {"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "push diaConcreteSlab ok",
                                       "action CreateConcreteSlab", "keyin 0,9000,3000", "keyin 6000,9000,3000", "keyin 6000,13000,3000",
                                       "keyin 0,13000,3000", "keyin 0,9000,3000", "action Interrupt"})
            play(line);
        ASSERT_EQ(Parts().size(), 5u);
        Send("slab", "action SelectAll", format);
        Delete(Parts().back());
        Import("slab", format);
        EXPECT_EQ(Parts().size(), 4u) << format;
    }
}

// Two files cross: each side exports before it has read the other's. Ours reads theirs and keeps
// its own IPE360, the lifted beam and the new one; theirs then reads the crossing file and after
// it the joined one. Both have to end with the same five beams. A last file sets the first beam
// back to IPE240, which is a new change and has to count.
TEST_F(TwoFirms, KeepTheirOwnChangesWhenFilesCrossInTheMail) {
    // Describes the beams, from number 2 on, by profile and level. rounding is 1 where levels have
    // to be exact. With 400 a level that was taken from the middle still fits: an IPE300 under
    // 1200 has its middle at 1050, and 1050 / 400 = 2.6 rounds to 3, which is 1200 again.
    const auto beams = [](double rounding) {
        std::string text;
        const Ids_t parts = Parts();
        for (size_t i = 2; i < parts.size(); ++i)
            text += tools::FormatText("%s %.0f, ", model::store::Db().Get<db_part_s>(parts[i])->profile.c_str(),
                                      std::round(models().GetReferenceLine(parts[i]).front().z / rounding) * rounding);
        return text;
    };
    for (const std::string format : {sdnf, "XML", "Plain text"}) {
        const auto send = [&format](const std::string& file) { Send(file, "action SelectAll", format); };
        system.NewModel("ours " + format);
        Draw(4);
        const Ids_t mine = Parts();
        send("drawn");
        ASSERT_TRUE(system.SaveModel());
        system.NewModel("theirs " + format);
        Import("drawn", format);
        const Ids_t his = Parts();
        Give(his.at(2), "IPE300");
        send("theirs");
        ASSERT_TRUE(system.SaveModel());

        ASSERT_TRUE(system.OpenModel("ours " + format));
        Give(mine.at(3), "IPE360");
        // Lifts the third beam from 3600 to 4000 and draws a fifth at 5600. The file sent after
        // this hasn't seen theirs and still has the first beam as IPE240; the other side mustn't
        // read that as a wish to undo its IPE300.
        play("objects " + std::to_string(mine.at(4)));
        for (const char* const line : {"action MoveTranslate", "set Move dz 400", "push Move dia_move_apply", "push Move dia_move_ok",
                                       "action CreateBeam", "keyin 0,0,5600", "keyin 6000,0,5600", "action Interrupt"})
            play(line);
        send("ours");
        const std::string both = "IPE300 1200, IPE360 2400, IPE240 4000, IPE240 4800, HEA300 5600, ";
        for (const char* const again : {"", ", and when it comes once more"}) {
            play("action UnselectAll");
            Import("theirs", format);
            EXPECT_EQ(beams(1), both) << format << again;
            EXPECT_EQ(selt_count_selected(false), 0) << format << again;
        }
        send("both");
        ASSERT_TRUE(system.SaveModel());

        ASSERT_TRUE(system.OpenModel("theirs " + format));
        for (const char* const file : {"ours", "both"}) {
            Import(file, format);
            EXPECT_EQ(beams(400), "IPE300 1200, IPE360 2400, IPE240 4000, IPE240 4800, HEA300 5600, ")
                << format << ", theirs after " << file;
        }  // plain text has their middles
        Give(his.at(2), "IPE240");
        send("back");
        ASSERT_TRUE(system.OpenModel("ours " + format));
        Import("back", format);
        EXPECT_EQ(beams(1), "IPE240 1200, IPE360 2400, IPE240 4000, IPE240 4800, HEA300 5600, ")
            << format << ": they have thought better of it";
    }
}

// The other sends two files, one after the other, while we have lifted a beam and sent a file of
// our own. Both of his still have it at 1200, so the lift to 1500 must survive them, while his
// IPE270 is taken over. Our file lacks the beam that he has drawn at y 9000, but we hadn't read of
// it yet, so it mustn't be called left out.
TEST_F(TwoFirms, KeepWhatTheyHaveLiftedAndDrawnWhenTheOtherSendsTwiceMeanwhile) {
    for (const std::string format : {sdnf, "Plain text"}) {
        const auto send = [&format](const std::string& file) { Send(file, "action SelectAll", format); };
        system.NewModel("ours " + format);
        Draw(3);
        const Ids_t mine = Parts();
        send("drawn");
        ASSERT_TRUE(system.SaveModel());
        system.NewModel("theirs " + format);
        Import("drawn", format);
        const Ids_t his = Parts();
        for (const char* const line : {"action CreateBeam", "keyin 0,9000,0", "keyin 6000,9000,0", "action Interrupt"}) play(line);
        Give(his.at(2), "IPE270");
        send("one");
        Give(his.at(3), "IPE300");
        send("next");
        ASSERT_TRUE(system.SaveModel());

        ASSERT_TRUE(system.OpenModel("ours " + format));
        play("objects " + std::to_string(mine.at(2)));
        for (const char* const line : {"action MoveTranslate", "set Move dz 300", "push Move dia_move_apply", "push Move dia_move_ok"})
            play(line);
        send("lifted");
        for (const char* const file : {"one", "next"}) {
            Import(file, format);
            EXPECT_EQ(model::store::Db().Get<db_part_s>(mine.at(2))->profile, "IPE270") << format << ", " << file;
            EXPECT_NEAR(models().GetReferenceLine(mine.at(2)).front().z, 1500, 0.1) << format << ", " << file;
        }
        ASSERT_TRUE(system.OpenModel("theirs " + format));
        play("action UnselectAll");
        Import("lifted", format);
        EXPECT_EQ(selt_count_selected(false), 0) << format << ": their own new beam, which we couldn't know\n" << Told();
    }
}

// Beam 4 was made IPE300 there and IPE360 here, which can't be joined: theirs is put beside ours,
// 6 + 1 = 7, and ours is told for the user to decide. Beam 3 was changed here alone. The file has
// its old profile, and it has to keep the new one without being counted.
TEST_F(TwoFirms, AreAskedWhenFilesCrossInWhichBothHaveChangedTheSame) {
    system.NewModel("ours");
    Draw(4);
    const Ids_t mine = Parts();
    Send("drawn");
    ASSERT_TRUE(system.SaveModel());
    system.NewModel("theirs");
    Import("drawn");
    Give(Parts().at(4), "IPE300");
    Send("theirs");
    ASSERT_TRUE(system.OpenModel("ours"));
    for (const size_t beam : {3u, 4u}) Give(mine.at(beam), "IPE360");
    Send("ours");
    play("action UnselectAll");
    Import("theirs");
    EXPECT_EQ(Parts().size(), 7u) << "theirs beside ours";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "that the file has otherwise, or no longer: 1", Told());
    for (const size_t beam : {3u, 4u}) EXPECT_EQ(model::store::Db().Get<db_part_s>(mine.at(beam))->profile, "IPE360");
}

// The top of the column was set to 5850 here, while the other has moved the whole column down by
// 100, so his top lies at 5900. The two changes meet in the same end. Ours has to stay at 5850 and
// be told, instead of going down to 5750 or taking the 5900.
TEST_F(TwoFirms, KeepTheLengthThatTheyHaveGivenAColumnWhenAFileCrossesInWhichItHasMoved) {
    system.NewModel("ours");
    Draw(3);
    const int column = Parts().at(1);
    Send("drawn");
    ASSERT_TRUE(system.SaveModel());
    system.NewModel("theirs");
    Import("drawn");
    play("objects " + std::to_string(Parts().at(1)));
    for (const char* const line : {"action MoveTranslate", "set Move dx 0", "set Move dy 0", "set Move dz -100", "push Move dia_move_apply",
                                   "push Move dia_move_ok"})
        play(line);
    Send("theirs");
    ASSERT_TRUE(system.OpenModel("ours"));
    play("objects " + std::to_string(column));
    for (const char* const line : {"action ColumnProperties", "push column_attrib all_values", "set column_attrib top 5850",
                                   "push column_attrib modify", "push column_attrib cancel"})
        play(line);
    Send("ours");
    play("action UnselectAll");
    Import("theirs");
    EXPECT_NEAR(models().GetReferenceLine(column).back().z, 5850, 0.1);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "that the file has otherwise, or no longer: 1", Told());
}

TEST_F(TwoFirms, DoNotGetBackWhatTheyHaveDeletedWhenItsEndsAreCutElsewhere) {
    // True if the storeys 1 and 3 are there, each with a beam and two end plates, and no other. A
    // plate of the deleted beam that came back alone would make an entry for storey 2 and so be
    // noticed.
    const auto isWithoutSecond = [] {
        const std::map<int, Ids_t> storeys = ByStoreys();
        return storeys.size() == 2 && storeys.contains(1) && storeys.at(1).size() == 3 && storeys.contains(3) && storeys.at(3).size() == 3;
    };
    for (const std::string format : {sdnf, "XML", "Plain text"}) {
        system.NewModel("ours " + format);
        Draw(3);
        Send("drawn", "action SelectAll", format);
        ASSERT_TRUE(system.SaveModel());
        system.NewModel("theirs " + format);
        Import("drawn", format);
        Connect();
        Send("connected", "action SelectAll", format);
        ASSERT_TRUE(system.SaveModel());

        ASSERT_TRUE(system.OpenModel("ours " + format));
        // Here the beams have no connections yet, while the file has them, with plates and shorter
        // beams. The deleted beam must be known in spite of its other ends, and its two plates,
        // which weren't here before, have to stay away with it.
        Delete(ByStoreys().at(2).at(0));
        Import("connected", format);
        EXPECT_TRUE(isWithoutSecond()) << format << ": sent, and deleted since\n" << Told();

        system.NewModel("third " + format);
        Import("connected", format);
        const Ids_t second = ByStoreys().at(2);
        for (const int part : second) Delete(part);
        ASSERT_TRUE(isWithoutSecond());
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(system.OpenModel("theirs " + format));
        for (const size_t column : {0u, 1u}) Give(Parts().at(column), "HEB400");
        Send("thicker", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel("third " + format));
        Import("thicker", format);
        EXPECT_TRUE(isWithoutSecond()) << format << ": imported, and deleted since\n" << Told();
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "Deleted here since the last file, and stay so: ", Told()) << format;
    }
}

TEST_F(TwoFirms, HaveThePlatesOfConnectionsOnceWhenColumnsGetThicker) {
    // Expected are 6000, less half the height of both columns and two plates of 10: 6000 - 400 -
    // 20 = 5580 with HEB400 and 5780 with HEB200. If the cuts of the file stayed beside those of
    // the connections, the beam couldn't become longer again when the columns get thinner.
    const auto lengthOfBeam = [] {
        model::store::Value_t length;
        EXPECT_TRUE(models().GetReportValue(Parts().at(2), "LENGTH", length));
        return std::get<double>(length);
    };
    for (const std::string format : {sdnf, "XML", "Plain text"}) {
        system.NewModel("ours " + format);
        Draw(1);
        Connect();
        Send("connected", "action SelectAll", format);
        ASSERT_TRUE(system.SaveModel());
        system.NewModel("theirs " + format);
        Import("connected", format);
        Connect();
        for (const char* const profile : {"HEB400", "HEB200"}) {
            for (const size_t column : {0u, 1u}) Give(Parts().at(column), profile);
            EXPECT_NEAR(lengthOfBeam(), 6000 - (profile == std::string("HEB400") ? 400 : 200) - 20, 0.5)
                << format << ": the file's cuts have gone to the connections";
            Send(profile, "action SelectAll", format);
        }
        ASSERT_TRUE(system.OpenModel("ours " + format));
        const Ids_t mine = Parts();
        for (const char* const profile : {"HEB400", "HEB200"}) {
            Import(profile, format);
            EXPECT_EQ(Parts(), mine) << format;
            EXPECT_PRED_FORMAT2(testing::IsSubstring, "with their connections: 2 (", Told()) << format;
            EXPECT_NEAR(lengthOfBeam(), 6000 - (profile == std::string("HEB400") ? 400 : 200) - 20, 0.5) << format;
        }
    }
}

// The plate was made for an HEA180, whose flange lies 85.5 from its axis. With an HEA200 the
// flange lies at 95, so the plate of the file is no longer in front of it. The connection then
// makes a plate of its own close to the old one, and the user has to be told to delete one of
// them.
TEST_F(TwoFirms, AreToldOfAnEndPlateThatWasMadeForAThinnerColumn) {
    system.NewModel("his");
    Draw(0);
    for (const size_t column : {0u, 1u}) Give(Parts().at(column), "HEA180");
    for (const char* const line : {"action PartProperties", "set part_attrib profile L80*80*8", "push part_attrib ok", "action CreateBeam",
                                   "keyin 0,0,2500", "keyin 6000,0,2500", "action Interrupt"})
        play(line);
    Connect();
    Send("connected");
    system.NewModel("mine");
    Import("connected");
    Give(Parts().at(1), "HEA200");
    // This is static because the callback is a lambda without captures, passed as a plain
    // function, which can't reach the local variables of the test. The same holds for the other
    // static texts below; where such a text is used more than once, it has to be cleared in
    // between.
    static std::string told;
    for (const char* const line : {"action SelectAll", "action AutoConnection"}) play(line);
    vgRunScriptLine("push diaAutoConnection connect", [](const char* line) { told += line; });
    play("push diaAutoConnection close");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "stands where its own is, as from a file: delete one of them", told);
}

// He deletes the third girder and lifts the other two by 500. She, in a copy of his model, has
// changed the third and laid a new beam on the first two. That beam has to arrive at 3500, on the
// girders as he has them, and not at the 3000 of the file. The third comes back, since she has
// changed it, and he is told of it.
TEST_F(TwoFirms, HaveNewBeamsOnThoseThatCarryThemAndHearOfWhatComesBack) {
    system.NewModel("his");
    play("action CreateBeam");
    for (const std::string x : {"0", "6000", "12000"})
        for (const char* const y : {",0,3000", ",5000,3000"}) play("keyin " + x + y);
    play("action Interrupt");
    Send("girders");
    ASSERT_TRUE(system.SaveModel());
    Mail("his", "hers");
    const Ids_t girders = Parts();
    Delete(girders.at(2));
    for (const char* const line :
         {"action SelectAll", "action MoveTranslate", "set Move dz 500", "push Move dia_move_apply", "push Move dia_move_ok"})
        play(line);
    ASSERT_TRUE(system.SaveModel());
    ASSERT_TRUE(system.OpenModel("hers"));
    Give(girders.at(2), "HEB200");
    for (const char* const line : {"action CreateBeam", "keyin 0,2500,3000", "keyin 6000,2500,3000", "action Interrupt"}) play(line);
    Send("more");
    play("objects " + std::to_string(girders.at(2)));
    for (const char* const line : {"action PartProperties", "push part_attrib get", "set part_attrib dx2 -300", "push part_attrib modify",
                                   "push part_attrib cancel"})
        play(line);
    Send("shorter");
    ASSERT_TRUE(system.OpenModel("his"));
    Import("shorter");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "here again with the file: 1 (", Told());
    play("action Undo");
    Import("more");
    std::map<int, int> heights;
    for (const int id : Parts()) ++heights[int(std::lround(models().GetReferenceLine(id).front().z))];
    EXPECT_EQ(heights, (std::map<int, int>{{3000, 1}, {3500, 3}})) << Told();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "here again with the file: 1 (", Told());
    EXPECT_EQ(selt_count_selected(false), 1);
}

// The copy was mailed before the beams were lifted and a column made higher, so its file shows the
// old places without anybody having chosen them. Nothing may move here, and the one new beam has
// to come in. A lift of 3000 is tried besides 300, as a beam so far off can hardly be known by its
// place.
TEST_F(TwoFirms, KeepWhatTheyHaveMovedSinceTheyMailedTheModel) {
    using Case_t = std::pair<std::string, int>;
    for (const auto& [format, dz] : {Case_t(sdnf, 300), {"XML", 300}, {"Plain text", 300}, {sdnf, 3000}, {"Plain text", 3000}}) {
        const std::string ours = "ours " + format + std::to_string(dz), copy = "copy " + format + std::to_string(dz);
        system.NewModel(ours);
        Draw(4);
        ASSERT_TRUE(system.SaveModel());
        Mail(ours, copy);
        const Ids_t mine = Parts();
        std::string beams = "objects";
        for (size_t i = 2; i < mine.size(); ++i) beams += ' ' + std::to_string(mine[i]);
        for (const std::string& line :
             {beams, std::string("action MoveTranslate"), "set Move dz " + std::to_string(dz), std::string("push Move dia_move_apply"),
              std::string("push Move dia_move_ok"), "objects " + std::to_string(mine[0]), std::string("action ColumnProperties"),
              std::string("push column_attrib all_values"), std::string("set column_attrib top 6400"),
              std::string("push column_attrib modify"), std::string("push column_attrib cancel"), std::string("action UnselectAll")})
            play(line);
        const auto lines = [&mine] {
            std::vector<std::string> all;
            for (const int id : mine)
                for (const Vector_c& p : models().GetReferenceLine(id)) all.push_back(tools::FormatText("%.0f %.0f %.0f", p.x, p.y, p.z));
            return all;
        };
        const std::vector<std::string> moved = lines();
        ASSERT_EQ(moved.at(1), "0 0 6400");
        ASSERT_EQ(moved.at(4), "0 0 " + std::to_string(1200 + dz));
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(system.OpenModel(copy));
        for (const char* const line : {"action CreateBeam", "keyin 0,9000,0", "keyin 6000,9000,0", "action Interrupt"}) play(line);
        Send("theirs", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel(ours));
        Import("theirs", format);
        EXPECT_EQ(lines(), moved) << format << '\n' << Told();
        EXPECT_EQ(Parts().size(), mine.size() + 1) << format << ": the new beam alone\n" << Told();
    }
}

TEST_F(TwoFirms, KeepWhatTheyHaveSentSinceTheyMailedTheModel) {
    // Plates are written by their name alone, since their places depend on the columns; one that
    // came twice would still make the list longer. The list has the order of Parts(), which the
    // test needs further down to exchange one line.
    const auto all = [] {
        std::vector<std::string> parts;
        for (const int id : Parts()) {
            const db_part_s& part = *model::store::Db().Get<db_part_s>(id);
            if (models().IsPlate(id))
                parts.push_back(part.name);
            else
                parts.push_back(part.name + ' ' + part.profile + tools::FormatText(" %.0f", models().GetReferenceLine(id).front().z));
        }
        return parts;
    };
    for (const std::string format : {sdnf, "XML", "Plain text"}) {
        const std::string ours = "ours " + format, copy = "copy " + format;
        system.NewModel(ours);
        Draw(5);
        Connect();
        Send("drawn", "action SelectAll", format);
        const Ids_t mine = Parts();
        // This change is in the copy, as the model is saved and mailed after it, but not in the
        // file that was sent before. Later the same beam becomes IPE360 here. The file from the
        // copy has IPE270 for it, and that mustn't count as a wish of the other firm.
        Give(mine.at(2), "IPE270");
        ASSERT_TRUE(system.SaveModel());
        Mail(ours, copy);
        Give(mine.at(2), "IPE360");
        Give(mine.at(0), "HEB320");  // with which its connections move
        Delete(mine.at(3));
        play("objects " + std::to_string(mine.at(4)));
        for (const char* const line : {"action MoveTranslate", "set Move dz 150", "push Move dia_move_apply", "push Move dia_move_ok",
                                       "action CreateBeam", "keyin 0,9000,0", "keyin 6000,9000,0", "action Interrupt"})
            play(line);
        Send("ours", "action SelectAll", format);
        std::vector<std::string> both = all();
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(system.OpenModel(copy));
        Give(mine.at(5), "IPE300");
        Send("theirs", "action SelectAll", format);

        ASSERT_TRUE(system.OpenModel(ours));
        const Ids_t parts = Parts();
        // both was written down before the other firm changed anything. Its line for beam 5 is
        // replaced with what the file brings: the beam at 4 · 1200 = 4800 as IPE300. The rest has
        // to stay as it was sent from here.
        both.at(size_t(std::ranges::find(parts, mine.at(5)) - parts.begin())) = "BEAM IPE300 4800";
        for (const char* const again : {"", ", and when it comes once more"}) {
            play("action UnselectAll");
            Import("theirs", format);
            EXPECT_EQ(all(), both) << format << again << '\n' << Told();
            EXPECT_EQ(selt_count_selected(false), 0) << format << again << '\n' << Told();
        }
    }
}

TEST_F(TwoFirms, GoOnWithFilesFromACopyOfTheModel) {
    const auto all = [] {
        std::multiset<std::string> parts;
        for (const int id : Parts()) {
            const db_part_s& part = *model::store::Db().Get<db_part_s>(id);
            parts.insert(tools::FormatText("%s %s %.0f", part.name.c_str(), part.profile.c_str(), models().GetReferenceLine(id).front().z));
        }
        return parts;
    };
    for (const std::string format : {sdnf, "XML", "Plain text"}) {
        const std::string ours = "ours " + format, copy = "copy " + format;
        system.NewModel(ours);
        Draw(4);
        Connect();
        ASSERT_TRUE(system.SaveModel());
        Mail(ours, copy);
        const Ids_t mine = Parts();
        for (const size_t column : {0u, 1u}) Give(mine.at(column), "HEB320");
        Delete(mine.at(3));
        for (const std::string& line :
             {"objects " + std::to_string(mine.at(4)), std::string("action PartProperties"), std::string("push part_attrib get"),
              std::string("set part_attrib name RAIL"), std::string("push part_attrib modify"), std::string("push part_attrib cancel")})
            play(line);
        Send("changed", "action SelectAll", format);
        const std::multiset<std::string> changed = all();
        ASSERT_TRUE(system.OpenModel(copy));
        Import("changed", format);
        EXPECT_EQ(selt_count_selected(false), 1) << format << ": what they have deleted";
        play("action DeleteSelected");
        EXPECT_EQ(all(), changed) << format;
        const auto drawAt = [](const std::string& y) {
            for (const std::string& line : {std::string("action CreateBeam"), "keyin 0," + y + ",0", "keyin 6000," + y + ",0"}) play(line);
            play("action Interrupt");
        };
        drawAt("9000");
        Send("theirs", "action SelectAll", format);

        // The other way round: who has given the copy away gets a file. He has deleted and drawn something meanwhile.
        std::filesystem::remove("../" + ours + "/sent_parts.txt");
        // Opens the model as it was mailed, for the changes made after that were sent but not
        // saved. So the thicker columns, the name RAIL and the deletion of the second beam have to
        // be learnt from the file that comes back. The IPE360, the deletion of the last beam and
        // the new one at 12000 are made now, and have to be kept.
        ASSERT_TRUE(system.OpenModel(ours));
        Give(mine.at(2), "IPE360");
        Delete(mine.at(5));
        drawAt("12000");
        play("action UnselectAll");
        Import("theirs", format);
        EXPECT_EQ(selt_count_selected(false), 1) << format << ": what they have deleted\n" << Told();
        for (const auto& [part, profile] : {std::pair(0, "HEB320"), {1, "HEB320"}, {2, "IPE360"}, {4, "IPE240"}})
            EXPECT_EQ(model::store::Db().Get<db_part_s>(mine.at(size_t(part)))->profile, profile) << format;
        EXPECT_EQ(model::store::Db().Get<db_part_s>(mine.at(4))->name, "RAIL") << format;
        std::map<int, Ids_t> storeys = ByStoreys();
        for (const int storey : {1, 3}) EXPECT_EQ(storeys[storey].size(), 3u) << format << ": a beam with two end plates";
        EXPECT_EQ(storeys[4], Ids_t()) << format << ": deleted here, and so it stays";
        EXPECT_EQ(storeys[0].size(), 2u) << format << ": both have drawn one, with the same number";
    }
}

// Neither side has sent a file before. Two beams got another profile and one was deleted here
// after the copy was made. The file shows the old state of these three and one new beam, so the
// number of parts is the same as at first: one less and one more.
TEST_F(TwoFirms, KeepWhatTheyHaveChangedSinceSomebodyTookACopyThoughTheyNeverSentAFile) {
    for (const std::string format : {sdnf, "XML", "Plain text"}) {
        const std::string ours = "ours " + format, copy = "copy " + format;
        system.NewModel(ours);
        Draw(3);
        ASSERT_TRUE(system.SaveModel());
        Mail(ours, copy);
        const Ids_t mine = Parts();
        for (const size_t beam : {2u, 3u}) Give(mine.at(beam), "IPE300");
        Delete(mine.at(4));
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(system.OpenModel(copy));
        for (const char* const line : {"action CreateBeam", "keyin 0,9000,0", "keyin 6000,9000,0", "action Interrupt"}) play(line);
        Send("theirs", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel(ours));
        Import("theirs", format);
        EXPECT_EQ(Parts().size(), mine.size()) << format << ": one deleted, and one new\n" << Told();
        EXPECT_EQ(model::store::Db().Get<db_part_s>(mine.at(2))->profile, "IPE300") << format;
        EXPECT_EQ(selt_count_selected(false), 0) << format << '\n' << Told();
    }
}

// Some files know no bent parts, others where the middle of a section runs, but not by which edge it was placed.
TEST_F(TwoFirms, KnowBentPartsThatComeBackInPieces) {
    for (const char* const format : {sdnf, "Plain text", "XML", "HLI"}) {
        system.NewModel(std::string("bent ") + format[0]);
        for (const char* const line :
             {"action PartProperties", "set part_attrib profile IPE220", "push part_attrib ok", "action CreatePolybeam", "keyin 0,0,3000",
              "keyin 0,6000,3000", "keyin 3000,9000,3000", "keyin 3000,9000,3000", "action Interrupt", "action CreateCurvedBeam",
              "keyin 9000,0,3000", "keyin 10000,3000,3000", "keyin 9000,6000,3000", "action Interrupt"})
            play(line);
        ASSERT_EQ(Parts().size(), 2u);
        const std::vector<std::string> drawn = parts();
        Send("bent", "action SelectAll", format);
        Import("bent", format);
        EXPECT_EQ(parts(), drawn) << format;
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "and stay: 2.", Told()) << format;

        // The parts are lifted by 200 here, while the file gets another profile for them at the
        // old level. The two changes concern different values, so the parts have to end as IPE240
        // at 3200. Where the file has them in pieces, the loop changes the profile of each piece.
        for (const char* const line :
             {"action SelectAll", "action MoveTranslate", "set Move dz 200", "push Move dia_move_apply", "push Move dia_move_ok"})
            play(line);
        std::string file = tools::LoadFile("../bent.dat").value_or("");
        for (size_t at = 0; (at = file.find("IPE220", at)) != file.npos;) file.replace(at, 6, "IPE240");
        ASSERT_TRUE(tools::SaveFile("../bent.dat", file));
        Import("bent", format);
        ASSERT_EQ(Parts().size(), 2u) << format;
        for (const int id : Parts()) {
            EXPECT_EQ(model::store::Db().Get<db_part_s>(id)->profile, "IPE240") << format << ": by the other firm";
            EXPECT_NEAR(models().GetReferenceLine(id).front().z, 3200, 0.1) << format << ": by this one";
        }
    }
}

// Their middles lie lower with a higher profile: he has had that of the first file.
TEST_F(TwoFirms, KeepTheLevelOfBentPartsThatBothHaveChangedWhenFilesCross) {
    // Our second export crosses with the other's answer, which still has IPE160, lifted by 200.
    // Under a top at 3000 the middle of an IPE160 lies at 2920 and that of an IPE300 at 2850.
    // Measured against the newer middle, the answer at 3120 would look like a lift of 270 instead
    // of 200; the lines have to end at 3200.
    for (const std::string format : {"Plain text", "HLI"}) {
        system.NewModel("ours " + format);
        for (const char* const line : {"action PartProperties", "set part_attrib profile IPE160", "set part_attrib position_depth Behind",
                                       "push part_attrib ok", "action CreatePolybeam", "keyin 0,0,3000", "keyin 0,6000,3000",
                                       "keyin 3000,9000,3000", "keyin 3000,9000,3000", "action Interrupt", "action CreateCurvedBeam",
                                       "keyin 9000,0,3000", "keyin 10000,3000,3000", "keyin 9000,6000,3000", "action Interrupt"})
            play(line);
        Send("bent", "action SelectAll", format);
        for (const int id : Parts()) Give(id, "IPE300");
        Send("crossing", "action SelectAll", format);
        ASSERT_TRUE(system.SaveModel());
        system.NewModel("theirs " + format);
        Import("bent", format);
        for (const char* const line :
             {"action SelectAll", "action MoveTranslate", "set Move dz 200", "push Move dia_move_apply", "push Move dia_move_ok"})
            play(line);
        Send("back", "action SelectAll", format);
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(system.OpenModel("ours " + format));
        Import("back", format);
        ASSERT_EQ(Parts().size(), 2u) << format << Told();
        for (const int id : Parts()) {
            EXPECT_EQ(model::store::Db().Get<db_part_s>(id)->profile, "IPE300") << format;
            EXPECT_NEAR(models().GetReferenceLine(id).front().z, 3200, 0.1) << format;
        }
    }
}

// The file has the larger one first.
TEST_F(TwoFirms, NumberNewPartsAlikeByXml) {
    system.NewModel("ours");
    for (const char* const line : {"action CreateBeam", "keyin 0,0,0", "keyin 4000,0,0", "keyin 0,1000,0", "keyin 4500,1000,0",
                                   "action Interrupt", "action NumberModified"})
        play(line);
    // Maps the x of each beam's end, which is its length as the beams start at 0, to its mark, so
    // that two models can be compared without ids. Beams without a position are left out, so the
    // two entries also show that the numbering has run. If marks followed the order of the file,
    // the two would be exchanged in the other model.
    const auto marks = [] {
        std::map<long, std::string> byLength;
        for (const int id : Parts())
            if (model::Position_s position; models().GetPosition(id, position))
                byLength[std::lround(models().GetReferenceLine(id).back().x)] = position.text;
        return byLength;
    };
    const std::map<long, std::string> ours = marks();
    ASSERT_EQ(ours.size(), 2u);
    Send("beams", "action SelectAll", "XML");
    system.NewModel("theirs");
    Import("beams", "XML");
    play("action NumberModified");
    EXPECT_EQ(marks(), ours);
}

TEST_F(TwoFirms, KeepBentPartsAsTheyHaveMadeThemSince) {
    const auto draw = [this](const std::string& model) {
        system.NewModel(model);
        Draw(3);
        for (const char* const line : {"action CreatePolybeam", "keyin 0,0,3000", "keyin 0,6000,3000", "keyin 3000,9000,3000",
                                       "keyin 3000,9000,3000", "action Interrupt", "action CreateCurvedBeam", "keyin 9000,0,3000",
                                       "keyin 10000,3000,3000", "keyin 9000,6000,3000", "action Interrupt"})
            play(line);
    };
    // Changes the profile of the two bent parts here, numbers 5 and 6 behind two columns and three
    // beams, and expects the old file to change nothing. Then each is deleted in turn and the file
    // read again. Of 7 parts 11 - bent are left, 6 and then 5, and bent - 4 is the number of
    // deleted ones to be told, 1 and then 2.
    const auto checkWith = [](const std::string& way, const auto& import) {
        const Ids_t drawn = Parts();
        play("objects " + std::to_string(drawn[5]) + ' ' + std::to_string(drawn[6]));
        for (const char* const line : {"action PartProperties", "push part_attrib all_values", "set part_attrib profile_enable 1",
                                       "set part_attrib profile IPE300", "push part_attrib modify", "push part_attrib cancel"})
            play(line);
        const std::vector<std::string> mine = parts();
        import();
        EXPECT_EQ(parts(), mine) << way;
        for (const size_t bent : {5u, 6u}) {
            Delete(drawn[bent]);
            import();
            EXPECT_EQ(Parts().size(), 11 - bent) << way;
            EXPECT_PRED_FORMAT2(testing::IsSubstring, "and stay so: " + std::to_string(bent - 4), Told()) << way;
        }
    };
    for (const std::string format : {sdnf, "Plain text", "XML"}) {
        draw("own " + format.substr(0, 4));
        Send("bent", "action SelectAll", format);
        checkWith(format, [&format] { Import("bent", format); });
    }
    // The same checks with analysis files. The export has to come before checkWith, which changes
    // the steel, so that the file has the parts as drawn. The import uses other names than the
    // export: what is CIS2 there is called CIS/2 here, and its file ends with stp.
    for (const std::string format : {"IFC", "CIS2"}) {
        draw("analysed " + format);
        for (const char* const line : {"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok",
                                       "action DisplayAnalysisModelsDialog", "select diaAnalysisModels tableAnalysisModels 1"})
            play(line);
        if (format == "CIS2") play("expect \"can't hold all\"");
        play("action ADExport" + format);
        checkWith(format, [&format] {
            const std::string name = format == "IFC" ? "IFC" : "CIS/2", extension = format == "IFC" ? ".ifc" : ".stp";
            for (const std::string& line :
                 {std::string("action ImportAnalysisModel"), "set macro_1000005 stype \"" + name + " (analysis model)\"",
                  "set macro_1000005 filename \"Analysis/Model 1/Model 1" + extension + '"',
                  std::string("push macro_1000005 create_button")})
                play(line);
        });
    }
}

// Five equal beams lie one above the other in steps of 1000. With the first one gone, the four
// that are left would also fit the file if it were shifted by 1000. This mustn't be taken for a
// building that has moved.
TEST_F(TwoFirms, AreNotAskedAboutAnotherOriginForRowsOfEqualBeams) {
    system.NewModel("rails");
    play("action CreateBeam");
    for (int z = 1000; z <= 5000; z += 1000)
        for (const char* const x : {"0", "6000"}) play("keyin " + std::string(x) + ",0," + std::to_string(z));
    play("action Interrupt");
    Send("rails", "action SelectAll", "Plain text");
    Delete(Parts().front());
    const std::vector<std::string> left = parts();
    Import("rails", "Plain text");
    EXPECT_EQ(parts(), left);

    ASSERT_TRUE(system.SaveModel());  // the first is gone here, and there the last
    const Ids_t mine = Parts();
    system.NewModel("theirs");
    Import("rails", "Plain text");
    // The beams at 2000 to 5000 stand here, those at 1000 to 4000 there. His second beam, the one
    // at 2000, becomes IPE360, and it has to be found by its place: it is our first. Counting
    // beams would have given the profile to ours at 3000.
    Delete(Parts().back());
    Give(Parts().at(1), "IPE360");
    Send("one less", "action SelectAll", "Plain text");
    ASSERT_TRUE(system.OpenModel("rails"));
    Import("one less", "Plain text");
    EXPECT_EQ(Parts(), mine);
    EXPECT_EQ(model::store::Db().Get<db_part_s>(mine.front())->profile, "IPE360");
}

// Gym and hall are two rows of four columns with equal steps in y, 800 apart in x, so the one
// could be read as the other after a move. Four pairs of name and profile are tried, the last with
// both as in the gym. In each case eight columns have to stand at the end.
TEST_F(TwoFirms, AreNotTakenForOneWhenTheirBuildingsStandBesideEachOther) {
    const std::array<std::string, 3> formats{sdnf, "XML", "Plain text"};
    const auto send = [this, &formats](const std::string& model, const std::string& name, const std::string& profile,
                                       const std::string& x) {
        system.NewModel(model);
        for (const std::string& line :
             {std::string("action ColumnProperties"), "set column_attrib name " + name, "set column_attrib profile " + profile,
              std::string("push column_attrib ok"), std::string("action CreateColumn")})
            play(line);
        for (const char* const y : {"0", "4000", "8000", "12000"}) play("keyin " + x + ',' + y);
        play("action Interrupt");
        for (const std::string& format : formats) Send(model + format.substr(0, 3), "action SelectAll", format);
    };
    send("gym", "COLUMN", "HEB240", "0");
    for (const auto& [name, profile] : {std::pair("HALL", "HEB300"), {"HALL", "HEB240"}, {"COLUMN", "HEB300"}, {"COLUMN", "HEB240"}}) {
        const std::string hall = std::string(name) + ' ' + profile;
        send(hall, name, profile, "800");
        for (const std::string& format : formats) {
            system.NewModel("ours " + hall + format.substr(0, 3));
            Import("gym" + format.substr(0, 3), format);
            Import(hall + format.substr(0, 3), format);
            EXPECT_EQ(Parts().size(), 8u) << hall << ", " << format << '\n' << Told();
        }
    }
}

TEST_F(TwoFirms, StayTheSameWhenTheyGoOnInACopyOfTheirModel) {
    const std::array<std::string, 3> formats{sdnf, "XML", "Plain text"};
    system.NewModel("engineer");
    Draw(4);
    for (const std::string& format : formats) Send("first " + format.substr(0, 3), "action SelectAll", format);
    ASSERT_TRUE(system.SaveModel());
    Mail("engineer", "laptop");
    ASSERT_TRUE(system.OpenModel("laptop"));
    for (const char* const line :
         {"action SelectAll", "action MoveTranslate", "set Move dx 0", "set Move dy 300", "set Move dz 0", "push Move dia_move_apply"})
        play(line);
    for (const std::string& format : formats) Send("next " + format.substr(0, 3), "action SelectAll", format);
    for (const std::string& format : formats) {
        system.NewModel("ours " + format);
        Import("first " + format.substr(0, 3), format);
        const Ids_t mine = Parts();
        Import("next " + format.substr(0, 3), format);
        EXPECT_EQ(Parts(), mine) << format << '\n' << Told();
        EXPECT_NEAR(models().GetReferenceLine(mine.front()).front().y, 300, 0.1) << format;
    }
}

// The last file has neither the beam that the surveyor has deleted nor the one that the builder
// has drawn. The first is missing because the surveyor wanted it so; the second he has never had.
// So one part is to be told. The full stop in the expected text keeps a number such as 10 from
// passing.
TEST_F(TwoFirms, EachLeaveOutWhatTheyHaveSentThemselves) {
    system.NewModel("surveyor");
    Draw(4);
    Send("survey");
    const int last = Parts().back();
    ASSERT_TRUE(system.SaveModel());
    system.NewModel("builder");
    Import("survey");
    for (const char* const line : {"action CreateBeam", "keyin 0,5000,0", "keyin 6000,5000,0", "action Interrupt"}) play(line);
    Send("more");
    ASSERT_TRUE(system.OpenModel("surveyor"));
    Delete(last);
    Send("less");
    system.NewModel("ours");
    for (const char* const file : {"survey", "more", "less"}) Import(file);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "that the file has otherwise, or no longer: 1.", Told());
}

// A change of the grid moves steel without anybody selecting it, and has to be kept like a move by
// hand when a file from the older copy comes. The other's new profile for a column must be taken
// over at the same time.
TEST_F(TwoFirms, KeepWhatTheirGridHasTakenAlongSinceTheyMailedTheModel) {
    for (const std::string field : {"x", "z"}) {
        const std::string ours = "ours " + field, copy = "copy " + field;
        system.NewModel(ours);
        TypeGrid("x", "0 6000");
        TypeGrid("z", "0 6000");
        Draw(5);
        const Ids_t mine = Parts();
        ASSERT_TRUE(system.SaveModel());
        Mail(ours, copy);
        TypeGrid(field, "0 6300");
        const auto lines = [&mine] {
            std::vector<std::vector<Vector_c>> all;
            for (const int id : mine) all.push_back(models().GetReferenceLine(id));
            return all;
        };
        const auto wider = lines();
        // The last beam lies at 5 · 1200 = 6000 and ends at x 6000. A wider grid brings its end to
        // 6300 in x or in z, and both are equally far from the origin, so one expression serves
        // for both fields. It makes sure that the steel has followed the grid at all.
        ASSERT_NEAR(geometry::Length(wider.back().back()), std::hypot(6000, 6300), 0.1);
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(system.OpenModel(copy));
        Give(mine.at(0), "HEB320");
        Send("theirs");
        ASSERT_TRUE(system.OpenModel(ours));
        Import("theirs");
        EXPECT_EQ(Parts(), mine) << field;
        EXPECT_EQ(lines(), wider) << field << '\n' << Told();
        EXPECT_EQ(model::store::Db().Get<db_part_s>(mine.at(0))->profile, "HEB320") << field;
    }
}

// The other changes bays and storeys by his grid, so many parts move at once and by different
// amounts. Our copy has to follow part by part, with the same ids. With a bay of 12000 the third
// column goes from 12000 to 18000, where the fourth stood, so the nearest part is the wrong one
// there.
TEST_F(TwoFirms, FollowBaysAndStoreysThatTheOtherHasMadeMuchLongerOrShorter) {
    system.NewModel("theirs");
    DrawHall();
    Connect();
    const Ids_t all = Parts();
    Send("before");
    ASSERT_TRUE(system.SaveModel());
    Mail("theirs", "copy");
    struct Late_s {
        std::string x, z, format;
    };
    for (const auto& [x, z, format] : {Late_s{"0 6000 7500 6000 6000", "0 3000", "XML"}, Late_s{"0 6000 7500 6000 6000", "0 4500", sdnf},
                                       Late_s{"0 6000 12000 6000 6000", "0 3000", "HLI"},  // each stands where another one did
                                       Late_s{"0 8000 4000 6000 7500", "0 4500", "Plain text"}}) {
        SCOPED_TRACE(x + " and " + z + ": " + format);
        ASSERT_TRUE(system.OpenModel("theirs"));
        TypeGrid("x", x);
        if (z != "0 3000") TypeGrid("z", z);
        Give(all.at(6), "IPE360");
        const auto late = Lines();
        Send("late", "action SelectAll", format);
        if (format == sdnf) Send("next");
        ASSERT_TRUE(system.OpenModel("copy"));
        Import("late", format);
        EXPECT_EQ(Parts(), all) << Told();
        EXPECT_EQ(Lines(), late);
        EXPECT_EQ(model::store::Db().Get<db_part_s>(all.at(6))->profile, "IPE360");
        EXPECT_EQ(selt_count_selected(false), 0);
    }
    system.NewModel("from his first file");
    Import("before");
    const size_t count = Parts().size();
    Import("next");
    EXPECT_EQ(Parts().size(), count) << Told();
}

// This time the longer bay is ours: the first has 9000, while the file still has 6000. The parts
// behind it differ by 3000, which must neither raise a question nor move them back, and the
// other's new profile has to arrive. Undo takes it back, so that the second format has to bring it
// again.
TEST_F(TwoFirms, AreNotAskedAboutALongerBayOfTheirOwn) {
    system.NewModel("ours");
    DrawHall();
    const Ids_t all = Parts();
    ASSERT_TRUE(system.SaveModel());
    Mail("ours", "copy");
    ASSERT_TRUE(system.OpenModel("copy"));
    Give(all.at(6), "IPE360");
    for (const std::string format : {sdnf, "XML"}) Send("theirs " + format.substr(0, 3), "action SelectAll", format);
    ASSERT_TRUE(system.OpenModel("ours"));
    TypeGrid("x", "0 9000 6000 6000 6000");
    const auto wider = Lines();
    ASSERT_TRUE(system.SaveModel());
    for (const std::string format : {sdnf, "XML"}) {
        Import("theirs " + format.substr(0, 3), format);
        EXPECT_EQ(Parts(), all) << format << '\n' << Told();
        EXPECT_EQ(Lines(), wider) << format;
        EXPECT_EQ(model::store::Db().Get<db_part_s>(all.at(6))->profile, "IPE360") << format;
        play("action Undo");
    }
}

// The hall has bays that are 800 longer, and it also stands 1300 further in y. The longer bays are
// followed with either answer; about the shift the user is asked. Answer 1 leaves the hall on its
// line, which gives the points in longer, and answer 3 takes it along, which gives those in moved.
TEST_F(TwoFirms, AreAskedWhenAHallWithLongerBaysStandsElsewhere) {
    system.NewModel("theirs");
    DrawHall();
    Send("before");
    TypeGrid("x", "0 6800 6800 6800 6800");
    const auto longer = Lines();
    for (const char* const line : {"action SelectAll", "action MoveTranslate", "set Move dx 0", "set Move dy 1300", "set Move dz 0",
                                   "push Move dia_move_apply", "push Move dia_move_ok"})
        play(line);
    const auto moved = Lines();
    for (const std::string format : {sdnf, "XML"}) Send("late " + format.substr(0, 3), "action SelectAll", format);
    system.NewModel("ours");
    Import("before");
    const Ids_t all = Parts();
    ASSERT_TRUE(system.SaveModel());
    for (const std::string format : {sdnf, "XML"})
        for (const auto& [answer, lines] : {std::pair("1", longer), {"3", moved}}) {
            play(std::string("answer \"has moved by 0, 1300, 0\" ") + answer);
            Import("late " + format.substr(0, 3), format);
            EXPECT_EQ(Parts(), all) << format << answer << '\n' << Told();
            EXPECT_EQ(Lines(), lines) << format << answer;
            play("action Undo");
        }
}

// Sends the last two columns and the beam between them. The first bay has 7500 instead of 6000, so
// these three have moved by 1500 as one, and nothing else in the file shows why. With answer 3
// they follow, and the far end of the beam goes from 24000 to 25500.
TEST_F(TwoFirms, AreAskedWhenTheEndOfAHallComesAloneAndHasMoved) {
    system.NewModel("theirs");
    DrawHall();
    const Ids_t all = Parts();
    ASSERT_TRUE(system.SaveModel());
    Mail("theirs", "copy");
    TypeGrid("x", "0 7500 6000 6000 6000");
    Send("end", "objects " + std::to_string(all.at(3)) + ' ' + std::to_string(all.at(4)) + ' ' + std::to_string(all.at(8)));
    ASSERT_TRUE(system.OpenModel("copy"));
    play("answer \"has moved by 1500, 0, 0\" 3");
    Import("end");
    EXPECT_EQ(Parts(), all) << Told();
    EXPECT_NEAR(models().GetReferenceLine(all.at(8)).at(1).x, 25500, 1);
}

// A column with its base plate, moved off its footing in every way that there is
TEST_F(TwoFirms, AreToldOfAnchorsBesideTheirFootingHoweverTheColumnHasMoved) {
    system.NewModel("ours");
    for (const char* const line :
         {"action PadFootingProperties", "set diaConcretePadFooting profile 1600*1600", "set diaConcretePadFooting top 0",
          "set diaConcretePadFooting bottom -600", "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 0,0", "keyin 6000,0",
          "action Interrupt", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt", "action \"Detail 1101\"",
          "pick \"View_01 window_1\" 0 0 2000", "keyin 0,0,0", "action Interrupt"})
        play(line);
    const int column = Parts().at(2);
    const std::string select = "objects " + std::to_string(column) + ' ' + std::to_string(Parts().at(3));
    ASSERT_EQ(model::store::Db().Get<db_part_s>(column)->name, "COLUMN");
    ASSERT_TRUE(system.SaveModel());
    Mail("ours", "theirs");
    Mail("ours", "untouched");
    ASSERT_TRUE(system.OpenModel("theirs"));
    // A footing of 1600 reaches 800 from its middle. Moving the column by 950 puts its axis 150
    // beyond the edge of the concrete, and its anchors go with it. The same lines are played in
    // the other model, to make the file, and later here by hand.
    const std::vector<std::string> move{
        "objects " + std::to_string(column), "action MoveTranslate", "set Move dx 950", "set Move dy 0", "set Move dz 0",
        "push Move dia_move_apply"};
    for (const std::string& line : move) play(line);
    Send("moved", select);
    ASSERT_TRUE(system.SaveModel());
    ASSERT_TRUE(system.OpenModel("ours"));
    static std::string printed;
    const std::vector<std::string> byDialog{"objects " + std::to_string(column), "action ColumnProperties", "push column_attrib get",
                                            "set column_attrib value_position_horiz 950", "push column_attrib modify"};
    const std::vector<std::string> byFile{"action ImportParts", "set macro_1000008 file ../moved.dat", "push macro_1000008 create_button"};
    // The same move comes in four ways, and each has to end with the same warning. The file is
    // first and last in the list, to show that it warns again after an Undo. printed is emptied in
    // each round, or else the warning of the first would satisfy the others.
    for (const auto& [way, lines] :
         {std::pair("by a file", byFile), {"by hand", move}, {"by its dialog", byDialog}, {"by a file again", byFile}}) {
        printed.clear();
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char* text) { printed += text; })) << line;
        EXPECT_NE(printed.find("need a look since this change: 1. Some anchors stand beside the concrete"), printed.npos) << way << '\n'
                                                                                                                          << printed;
        play("action Undo");
    }
    ASSERT_TRUE(system.OpenModel("untouched"));
    printed.clear();
    play("answer \"can't be opened by several users\" 1");
    drive::AnswerFile("Browse for the model folder", "../theirs");
    EXPECT_TRUE(vgRunScriptLine("action ImportModelFile", [](const char* text) { printed += text; }));
    EXPECT_NE(printed.find("Some anchors stand beside the concrete"), printed.npos) << "by the model of the other firm\n" << printed;
}

// What went with which file isn't known in a copy of the model that was made before: a backup, or as it was mailed.
TEST_F(TwoFirms, KnowTheirFrameAgainInACopyOfAModelThatHoldsMore) {
    system.NewModel("ours");
    Draw(4);
    const Ids_t frame = Parts();
    std::string select = "objects";
    for (const int id : frame) select += ' ' + std::to_string(id);
    play("action CreatePadFooting");
    for (int x = 10000; x < 30000; x += 2000) play("keyin " + std::to_string(x) + ",0");
    play("action Interrupt");
    const size_t all = Parts().size();
    ASSERT_TRUE(system.SaveModel());
    // Two copies are made at different moments: backup before the frame is sent and copy after it.
    // With the model itself that makes three states of knowledge about what was sent, and the loop
    // at the end expects the same result from all three. The ten footings are drawn after select
    // was built, so they are ours alone.
    Mail("ours", "backup");
    Send("sent", select);
    ASSERT_TRUE(system.SaveModel());
    Mail("ours", "copy");

    system.NewModel("theirs");
    Import("sent");
    Give(Parts().at(3), "IPE300");
    for (const char* const by : {"300", "1200"}) {
        play("action SelectAll");
        for (const std::string& line : {std::string("action MoveTranslate"), std::string("set Move dx 0"), std::string("set Move dy ") + by,
                                        std::string("set Move dz 0"), std::string("push Move dia_move_apply")})
            play(line);
        Send(by);
        play("action Undo");
    }
    for (const char* const model : {"ours", "copy", "backup"}) {
        ASSERT_TRUE(system.OpenModel(model));
        Import("300");
        EXPECT_EQ(selt_count_selected(false), 0) << model << ": the footings, which they never had\n" << Told();
        const std::string list = drive::Dump("import_changes");
        // Six parts have moved, and one of them has another profile, too. So the list has one
        // under Position, Profile and five under Position. ofOne < ofAll also fails if the first
        // text is missing, as npos is the largest value.
        const size_t ofOne = list.find("Position, Profile: 1"), ofAll = list.find("Position: 5");
        EXPECT_TRUE(ofOne < ofAll && ofAll != list.npos) << model << '\n' << list;
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "Profile: IPE240 -> IPE300", list) << model;
        play("action Undo");
        play("answer \"has moved by 0, 1200, 0\" 3");
        Import("1200");
        EXPECT_EQ(Parts().size(), all) << model << '\n' << Told();
        EXPECT_NEAR(models().GetReferenceLine(frame.at(5)).front().y, 1200, 1) << model;
    }
}

// An export changes nothing that would have to be saved. What was drawn and not saved is gone, but the other firm has it.
TEST_F(TwoFirms, KnowWhatTheyHaveSentFromAModelThatTheyLeftUnsaved) {
    // Runs once with a model that stays as it was saved and once with a beam drawn after saving.
    // Both send their steel and are then left without being saved. When the model is opened again
    // the extra beam is gone, but the other firm has it, so its file has to bring it back: all +
    // size_t(hasDrawn) parts.
    for (const bool hasDrawn : {false, true}) {
        const std::string ours = hasDrawn ? "drawn" : "untouched", sent = ours + "_sent", moved = ours + "_moved";
        system.NewModel(ours);
        Draw(4);
        const Ids_t frame = Parts();
        for (const char* const line : {"action CreatePadFooting", "keyin 0,0", "keyin 6000,0", "action Interrupt"}) play(line);
        const size_t all = Parts().size();
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(system.OpenModel(ours));
        if (hasDrawn)
            for (const char* const line : {"action CreateBeam", "keyin 0,0,5500", "keyin 6000,0,5500", "action Interrupt"}) play(line);
        std::string steel = "objects";
        for (const int id : Parts())
            if (model::store::Db().Get<db_part_s>(id)->name != "FOOTING") steel += ' ' + std::to_string(id);
        Send(sent, steel);

        system.NewModel(ours + "_theirs");
        Import(sent);
        for (const char* const line :
             {"action SelectAll", "action MoveTranslate", "set Move dx 0", "set Move dy 300", "set Move dz 0", "push Move dia_move_apply"})
            play(line);
        Send(moved);

        ASSERT_TRUE(system.OpenModel(ours));
        ASSERT_EQ(Parts().size(), all);
        Import(moved);
        EXPECT_EQ(Parts().size(), all + size_t(hasDrawn)) << ours << '\n' << Told();
        EXPECT_NEAR(models().GetReferenceLine(frame.at(5)).front().y, 300, 1) << ours;
        EXPECT_EQ(selt_count_selected(false), 0) << ours << ": the footings, which they never had\n" << Told();

        play("action Undo");
        Delete(frame.at(3));
        Import(sent);
        EXPECT_EQ(Parts().size(), all - 1 + size_t(hasDrawn)) << ours << ": deleted here since\n" << Told();
    }
}

// The folder is the newer one, but the database in it is the older. The beam at 5000 was sent and
// isn't in the model, though nobody has deleted it, so it has to come back and mustn't count as
// deleted here. Another model is opened first, so that the database is replaced while it isn't in
// use.
TEST_F(TwoFirms, GetBackWhatABackupOfTheirModelLacks) {
    system.NewModel("ours");
    Draw(1);
    ASSERT_TRUE(system.SaveModel());
    std::filesystem::copy("ours.db1", "../yesterday.db1");
    for (const char* const line : {"action CreateBeam", "keyin 0,0,5000", "keyin 6000,0,5000", "action Interrupt"}) play(line);
    const size_t all = Parts().size();
    Send("sent");
    ASSERT_TRUE(system.SaveModel());
    system.NewModel("theirs");
    std::filesystem::copy("../yesterday.db1", "../ours/ours.db1", std::filesystem::copy_options::overwrite_existing);
    ASSERT_TRUE(system.OpenModel("ours"));
    ASSERT_EQ(Parts().size(), all - 1);
    Import("sent");
    EXPECT_EQ(Parts().size(), all) << Told();
}

// Fewer than three, or some far from each other
TEST_F(TwoFirms, AreAskedWhenBeamsThatTheOtherHasMovedFarComeAlone) {
    for (const std::string format : {sdnf, "XML", "Plain text"}) {
        const std::string ours = "ours " + format, copy = "copy " + format;
        system.NewModel(ours);
        Draw(4);
        const Ids_t all = Parts();
        ASSERT_TRUE(system.SaveModel());
        Mail(ours, copy);
        ASSERT_TRUE(system.OpenModel(copy));
        // Beams 3 and 5 are sent without beam 4 between them, so the file has two parts that have
        // moved by 1500 and none that has stayed. With answer 3 they follow, while beam 4, which
        // isn't in the file, has to stay at y 0.
        const std::string some = "objects " + std::to_string(all.at(3)) + ' ' + std::to_string(all.at(5));
        for (const std::string& line :
             {some, std::string("action MoveTranslate"), std::string("set Move dx 0"), std::string("set Move dy 1500"),
              std::string("set Move dz 0"), std::string("push Move dia_move_apply")})
            play(line);
        Send("some", some, format);
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(system.OpenModel(ours));
        play("answer \"has moved by 0, 1500, 0\" 3");
        Import("some", format);
        EXPECT_EQ(Parts(), all) << format << '\n' << Told();
        EXPECT_NEAR(models().GetReferenceLine(all.at(3)).front().y, 1500, 1) << format;
        EXPECT_NEAR(models().GetReferenceLine(all.at(4)).front().y, 0, 1) << format;

        const auto drawAt = [](const std::string& y) {  // each his own, with the same number
            for (const std::string& line : {std::string("action CreateBeam"), "keyin 0," + y + ",0", "keyin 6000," + y + ",0"}) play(line);
            play("action Interrupt");
            return Parts().back();
        };
        // Both models are opened as they were saved, so the next new beam gets the same number in
        // each, at y 9000 there and at 7000 here. The import mustn't take the one for the other
        // because of the number: there have to be two parts more than before.
        ASSERT_TRUE(system.OpenModel(copy));
        Send("new", "objects " + std::to_string(drawAt("9000")), format);
        ASSERT_TRUE(system.OpenModel(ours));
        drawAt("7000");
        Import("new", format);
        EXPECT_EQ(Parts().size(), all.size() + 2) << format << '\n' << Told();
    }
}

// Here the whole model is sent, and two beams have gone to different places, one by 1500 in y, the
// other by 2000 in x and 3100 in z. The other parts show that the building stands where it did, so
// the test prepares no answer to a question, and both beams have to follow with their ids.
TEST_F(TwoFirms, FollowEachBeamThatTheOtherHasMovedFarInACopyOfTheModel) {
    for (const std::string format : {sdnf, "XML", "Plain text"}) {
        const std::string ours = "ours " + format, copy = "copy " + format;
        system.NewModel(ours);
        Draw(5);
        const Ids_t all = Parts();
        ASSERT_TRUE(system.SaveModel());
        Mail(ours, copy);
        ASSERT_TRUE(system.OpenModel(copy));
        for (const auto& [beam, way] : {std::pair(3, std::array{"0", "1500", "0"}), {4, std::array{"2000", "0", "3100"}}}) {
            play("objects " + std::to_string(all.at(size_t(beam))));
            for (const std::string& line :
                 {std::string("action MoveTranslate"), std::string("set Move dx ") + way[0], std::string("set Move dy ") + way[1],
                  std::string("set Move dz ") + way[2], std::string("push Move dia_move_apply"), std::string("push Move dia_move_ok")})
                play(line);
        }
        const auto moved = Lines();
        Send("moved", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel(ours));
        Import("moved", format);
        EXPECT_EQ(Parts(), all) << format << '\n' << Told();
        EXPECT_EQ(Lines(), moved) << format;
        EXPECT_EQ(selt_count_selected(false), 0) << format;
    }
}

// The partner works from the engineer's first file and changes storeys 1 and 4, while the engineer
// changes storey 2 and knows nothing of it. The beam in storey 4 is deleted here. The two files
// then come in turn, and what one of them still has in its old state mustn't undo what the other
// has changed, nor bring back what was deleted.
TEST_F(TwoFirms, KeepWhatAThirdOneHasChangedWhenTheNextFileOfTheFirstComes) {
    const auto profileAt = [](int storey) {
        const auto storeys = ByStoreys();
        const auto beams = storeys.find(storey);
        return beams == storeys.end() ? "none" : model::store::Db().Get<db_part_s>(beams->second.front())->profile;
    };
    system.NewModel("engineer");
    Draw(4);
    const auto send = [](const std::string& file) {
        for (const std::string format : {sdnf, "XML", "Plain text"}) Send(file + format.substr(0, 3), "action SelectAll", format);
    };
    send("frame ");
    ASSERT_TRUE(system.SaveModel());
    system.NewModel("partner");
    Import("frame SDN");
    for (const int storey : {1, 4}) Give(ByStoreys().at(storey).front(), "IPE330");
    send("partner ");
    ASSERT_TRUE(system.OpenModel("engineer"));
    Give(ByStoreys().at(2).front(), "IPE270");
    send("next frame ");
    for (const auto& [his, format] :
         {std::pair<std::string, std::string>(sdnf, sdnf), {sdnf, "XML"}, {"XML", "XML"}, {"Plain text", "Plain text"}}) {
        const std::string partner = "partner " + format.substr(0, 3);
        system.NewModel("ours with " + his.substr(0, 3) + ' ' + partner);
        Import("frame " + his.substr(0, 3), his);
        Import(partner, format);
        Delete(ByStoreys().at(4).front());
        for (const bool isOfPartner : {false, true, false}) {
            isOfPartner ? Import(partner, format) : Import("next frame " + his.substr(0, 3), his);
            EXPECT_EQ(profileAt(1), "IPE330") << partner << '\n' << Told();
            EXPECT_EQ(profileAt(2), "IPE270") << partner << '\n' << Told();
            EXPECT_EQ(profileAt(4), "none") << partner << '\n' << Told();
        }
    }
}

// The third one has never had what the second one has changed and drawn.
TEST_F(TwoFirms, KeepWhatOneOfThemHasChangedWhenTheFirstFileOfAThirdOneComes) {
    const auto draw = [](const std::string& y) {
        for (const std::string& line : {std::string("action CreateBeam"), "keyin 0," + y + ",0", "keyin 6000," + y + ",0"}) play(line);
        play("action Interrupt");
    };
    // The engineer has changed two beams and drawn one at y 7000. The partner works from the older
    // frame and has drawn one at 9000. In his file the engineer's beams have their old profile,
    // and the one at 7000 is missing. Neither may count: two parts more than at first, IPE300 kept
    // and nothing selected.
    for (const std::string format : {sdnf, "XML", "Plain text"}) {
        const std::string ours = "ours " + format, copy = "copy " + format;
        system.NewModel(ours);
        Draw(3);
        const Ids_t mine = Parts();
        Send("frame", "action SelectAll", format);
        ASSERT_TRUE(system.SaveModel());
        system.NewModel("engineer " + format);
        Import("frame", format);
        for (const size_t beam : {2u, 3u}) Give(Parts().at(beam), "IPE300");
        draw("7000");
        Send("engineer", "action SelectAll", format);
        system.NewModel("partner " + format);
        Import("frame", format);
        draw("9000");
        Send("partner", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel(ours));
        Import("engineer", format);
        ASSERT_TRUE(system.SaveModel());
        Mail(ours, copy);
        for (const std::string& model : {ours, copy}) {
            ASSERT_TRUE(system.OpenModel(model));
            Import("partner", format);
            EXPECT_EQ(Parts().size(), mine.size() + 2) << model << '\n' << Told();
            EXPECT_EQ(model::store::Db().Get<db_part_s>(mine.at(2))->profile, "IPE300") << model;
            EXPECT_EQ(selt_count_selected(false), 0) << model << '\n' << Told();
        }
    }
}

// Both others have had files of theirs here before.
TEST_F(TwoFirms, HaveOnceWhatAThirdOneHasDrawnAndTheOtherHasLowered) {
    const auto drawSlab = [](const std::string& y, const std::string& end) {
        play("action CreateConcreteSlab");
        for (const std::string& corner : {"0," + y, "6000," + y, "6000," + end, "0," + end, "0," + y}) play("keyin " + corner + ",0");
        play("action Interrupt");
    };
    // The dialog is cleared first, since it may still hold distances from its last use; an earlier
    // dx or dy would otherwise be added to the -300.
    const auto lower = [](const Ids_t& some) {
        std::string which = "objects";
        for (const int part : some) which += ' ' + std::to_string(part);
        for (const std::string& line :
             {which, std::string("action MoveTranslate"), std::string("push Move dia_move_clear"), std::string("set Move dz -300"),
              std::string("push Move dia_move_apply"), std::string("push Move dia_move_ok"), std::string("action UnselectAll")})
            play(line);
    };
    // The engineer reads the partner's slab and beam, lowers both by 300 and sends everything. We
    // have read the partner's file ourselves and have the two at their first level. The engineer's
    // file has to lower ours instead of bringing a second pair. The plain text file in between has
    // no slabs, and these mustn't be told as missing.
    for (const std::string format : {sdnf, "XML"}) {
        const std::string ours = "ours " + format, engineer = "engineer " + format, partner = "partner " + format;
        system.NewModel(ours);
        Draw(3);
        drawSlab("2000", "5000");
        ASSERT_TRUE(system.SaveModel());
        for (const std::string& copy : {engineer, partner}) Mail(ours, copy);
        ASSERT_TRUE(system.OpenModel(engineer));
        Send("frame", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel(partner));
        const size_t before = Parts().size();
        drawSlab("6000", "8000");
        for (const char* const line : {"action CreateBeam", "keyin 0,9500,0", "keyin 6000,9500,0", "action Interrupt"}) play(line);
        Send("partner");

        ASSERT_TRUE(system.OpenModel(engineer));
        Import("partner");
        const Ids_t his = Parts();
        ASSERT_EQ(his.size(), before + 2);
        lower({his.end() - 2, his.end()});
        Send("members", "action SelectAll", "Plain text");
        Send("all", "action SelectAll", format);
        const std::vector<std::string> expected = parts();

        ASSERT_TRUE(system.OpenModel(ours));
        Import("frame", format);
        Import("partner");
        for (const char* const line :
             {"action ImportParts", "set macro_1000008 type \"Plain text\"", "set macro_1000008 file ../members.dat",
              "expect \"Plates and slabs were left out\"", "push macro_1000008 create_button"})
            play(line);
        EXPECT_EQ(selt_count_selected(false), 0) << "slabs aren't missing where files have no place for them\n" << Told();
        Import("all", format);
        EXPECT_EQ(parts(), expected) << Told();
        EXPECT_EQ(Told().find("Moved or reshaped here"), std::string::npos) << Told();
    }
}

// The engineer's file is made from the model as it was mailed, with the old thickness. The slab
// got its 350 here after that, so the file is no reason to change it back. The same ids, the 350,
// no selection and no sentence about changes are expected.
TEST_F(TwoFirms, KeepTheThicknessThatTheyHaveGivenASlabWhenTheFirstFileOfTheOtherComes) {
    for (const std::string format : {sdnf, "XML"}) {
        const std::string ours = "ours " + format, engineer = "engineer " + format;
        system.NewModel(ours);
        Draw(3);
        play("action CreateConcreteSlab");
        for (const char* const corner : {"0,2000,0", "6000,2000,0", "6000,5000,0", "0,5000,0", "0,2000,0"})
            play(std::string("keyin ") + corner);
        play("action Interrupt");
        const Ids_t all = Parts();
        ASSERT_TRUE(system.SaveModel());
        Mail(ours, engineer);
        play("objects " + std::to_string(all.back()));
        for (const char* const line : {"action ConcreteSlabProperties", "push diaConcreteSlab get", "set diaConcreteSlab profile 350",
                                       "push diaConcreteSlab modify", "push diaConcreteSlab cancel", "action UnselectAll"})
            play(line);
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(system.OpenModel(engineer));
        Send("engineer", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel(ours));
        Import("engineer", format);
        EXPECT_EQ(Parts(), all) << format << '\n' << Told();
        EXPECT_EQ(model::store::Db().Get<db_part_s>(all.back())->profile, "350") << format;
        EXPECT_EQ(selt_count_selected(false), 0) << format << '\n' << Told();
        EXPECT_EQ(Told().find("Changed to what the file has"), std::string::npos) << format << '\n' << Told();
    }
}

TEST_F(TwoFirms, AreToldWhenAnOldFileOfTheOtherChangesBackWhatALaterOneHasChanged) {
    const std::string older = "This file was imported before";
    for (const std::string format : {sdnf, "XML"}) {
        system.NewModel("engineer " + format);
        Draw(4);
        Send("first", "action SelectAll", format);
        Give(Parts().back(), "IPE300");
        Send("second", "action SelectAll", format);
        system.NewModel("ours " + format);
        // The first file, the second and the second again have to pass without a warning, as none
        // of them goes back. When the first comes once more it would undo the IPE300, so the
        // import has to say that it was here before. The user can then take it back, which the
        // Undo after it tries.
        for (const std::string file : {"first", "second", "second"}) {
            Import(file, format);
            EXPECT_EQ(Told().find(older), std::string::npos) << format << file;
        }
        Send("ours", "action SelectAll", format);
        Import("first", format);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, older, Told()) << format;
        play("action Undo");
        EXPECT_EQ(model::store::Db().Get<db_part_s>(Parts().back())->profile, "IPE300") << format;
    }
}

// The partner draws beams at 3000, 5000 and 7000, the engineer one at 3500, and neither knows of
// the other. The engineer's could be taken for the partner's first, moved by 500, but all four
// have to stand at the end.
TEST_F(TwoFirms, KeepBothBeamsThatTwoOthersHaveDrawnNearEachOtherWithoutKnowing) {
    const auto draw = [](std::initializer_list<const char*> all) {
        play("action CreateBeam");
        for (const std::string y : all)
            for (const char* const x : {"0,", "6000,"}) play("keyin " + (x + y) + ",2000");
        play("action Interrupt");
    };
    for (const bool hasMailedBefore : {false, true}) {
        const std::string ours = hasMailedBefore ? "ours" : "ours at first", engineer = "engineer of " + ours,
                          partner = "partner of " + ours;
        system.NewModel(ours);
        Draw(3);
        const size_t all = Parts().size();
        ASSERT_TRUE(system.SaveModel());
        for (const std::string& copy : {engineer, partner}) Mail(ours, copy);
        ASSERT_TRUE(system.OpenModel(partner));
        draw({"3000", "5000", "7000"});
        Send("partner");
        ASSERT_TRUE(system.OpenModel(engineer));
        Send("frame");
        draw({"3500"});
        Send("engineer");
        ASSERT_TRUE(system.OpenModel(ours));
        if (hasMailedBefore) Import("frame");
        Import("partner");
        Import("engineer");
        EXPECT_EQ(Parts().size(), all + 4) << ours << '\n' << Told();
        // If the engineer has sent a file before, that file shows that he didn't have the
        // partner's beams, so none may be selected. Without it one can't tell whether he has left
        // them out on purpose, and up to three are accepted.
        const int mayBeLeftOut = hasMailedBefore ? 0 : 3;  // he may have had those of the partner
        EXPECT_LE(selt_count_selected(false), mayBeLeftOut) << ours << '\n' << Told();
    }
}

// Here the engineer has read the partner's file and then deleted one of the three beams. The other
// two are in his file, which shows that he knew them, so the missing one has to be told, and it
// alone.
TEST_F(TwoFirms, AreToldWhichBeamOfAThirdOneTheOtherHasDeleted) {
    system.NewModel("ours");
    Draw(3);
    ASSERT_TRUE(system.SaveModel());
    for (const std::string copy : {"engineer", "partner"}) Mail("ours", copy);
    ASSERT_TRUE(system.OpenModel("partner"));
    play("action CreateBeam");
    for (const std::string y : {"3000", "5000", "7000"})
        for (const char* const x : {"0,", "6000,"}) play("keyin " + (x + y) + ",2000");
    play("action Interrupt");
    Send("partner");
    ASSERT_TRUE(system.OpenModel("engineer"));
    Import("partner");
    Delete(Parts().back());
    Send("engineer");
    ASSERT_TRUE(system.OpenModel("ours"));
    Import("partner");
    Import("engineer");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "no longer: 1. They are selected", Told());
}

// One side lowers the slab by 300, the other widens the last bay by 500 and the slab with it. The
// result has to have both changes, whichever side made which. crosses adds an export of ours
// before the other's file is read, so that the two pass each other on the way.
TEST_F(TwoFirms, HaveASlabAtTheLevelOfTheOneAndWithTheBayOfTheOther) {
    const auto lower = [] {  // the slab, drawn last
        play("objects " + std::to_string(Parts().back()));
        for (const char* const line : {"action MoveTranslate", "push Move dia_move_clear", "set Move dz -300", "push Move dia_move_apply",
                                       "push Move dia_move_ok", "action UnselectAll"})
            play(line);
    };
    const auto widen = [] { TypeGrid("x", "0 6000 6000 6000 6500"); };
    struct Case_s {
        std::string format;
        bool isLoweredHere, crosses;
    };
    for (const auto& [format, isLoweredHere, crosses] : {Case_s{sdnf, true, true}, {"XML", true, false}, {"XML", false, false}}) {
        const std::string ours = "ours " + format + std::to_string(isLoweredHere), engineer = "engineer " + ours;
        system.NewModel(ours);
        DrawHall();
        play("action CreateConcreteSlab");
        for (const char* const corner : {"18000,-3000,0", "24000,-3000,0", "24000,0,0", "18000,0,0", "18000,-3000,0"})
            play(std::string("keyin ") + corner);
        play("action Interrupt");
        const size_t all = Parts().size();
        ASSERT_TRUE(system.SaveModel());
        Mail(ours, engineer);
        isLoweredHere ? lower() : widen();
        if (crosses) Send("ours", "action SelectAll", format);
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(system.OpenModel(engineer));
        isLoweredHere ? widen() : lower();
        Send("engineer", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel(ours));
        Import("engineer", format);
        EXPECT_EQ(Parts().size(), all) << ours << '\n' << Told();
        geometry::Extrema_c box;
        models().GetExtrema(Parts().back(), 0, box);
        // The corners at 24000 go with the last axis to 24500. Bottom and top together are twice
        // the level of the middle: the slab is drawn around 0, so lowered by 300 it gives -600,
        // whatever its thickness.
        EXPECT_NEAR(box.max.x, 24500, 1) << ours << '\n' << Told();
        EXPECT_NEAR(box.min.z + box.max.z, -600, 1) << ours << '\n' << Told();
    }
}

// Our beam reaches from -1500 to 7500 on the line on which one of theirs runs from 0 to 6000, so
// the new one lies within it and has to be told and selected. Their second beam crosses ours at
// 3000 without lying in it, which is why the count is 1 and not 2.
TEST_F(TwoFirms, AreToldOfNewBeamsThatStandInLongerOnes) {
    const auto draw = [](const char* from, const char* to) {
        for (const char* const line : {"action CreateBeam", from, to, "action Interrupt"}) play(line);
    };
    system.NewModel("theirs");
    draw("keyin 0,0,3600", "keyin 6000,0,3600");
    draw("keyin 3000,-3000,3600", "keyin 3000,3000,3600");
    const std::array<std::string, 4> formats{sdnf, "XML", "Plain text", "HLI"};
    for (const std::string& format : formats) Send("beams " + format.substr(0, 3), "action SelectAll", format);
    for (const std::string& format : formats) {
        system.NewModel("ours " + format.substr(0, 3));
        draw("keyin -1500,0,3600", "keyin 7500,0,3600");
        Import("beams " + format.substr(0, 3), format);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "New ones that stand in earlier ones: 1 ", Told()) << format;
        EXPECT_EQ(selt_count_selected(false), 1) << format;
    }
}

// Both have put a beam on the same line between the same columns, IPE300 here and IPE330 there,
// without having seen the other's. The file brings theirs, and ours has to be told and selected.
// The count of 1 also says that the end plates of ours aren't selected beside it.
TEST_F(TwoFirms, AreToldOfTheirOwnBeamWhereTheOtherHasAHigherOne) {
    const auto drawBeam = [](const std::string& profile) {
        for (const std::string& line : {std::string("action PartProperties"), "set part_attrib profile " + profile,
                                        std::string("push part_attrib ok"), std::string("action CreateBeam"), std::string("keyin 0,0,3600"),
                                        std::string("keyin 6000,0,3600"), std::string("action Interrupt")})
            play(line);
        Connect();
    };
    const std::array<std::string, 4> formats{sdnf, "XML", "Plain text", "HLI"};
    system.NewModel("theirs");
    Draw(0);
    Send("columns");
    drawBeam("IPE330");
    for (size_t i = 0; i < formats.size(); ++i) Send("with beam" + std::to_string(i), "action SelectAll", formats[i]);
    for (size_t i = 0; i < formats.size(); ++i) {
        system.NewModel("ours" + std::to_string(i));
        Import("columns");
        drawBeam("IPE300");
        Import("with beam" + std::to_string(i), formats[i]);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "that the file has otherwise, or no longer: 1.", Told()) << formats[i];
        EXPECT_EQ(selt_count_selected(false), 1) << formats[i];
    }
}

// The same model is written in three formats, of which we read one and then another. The second
// tells the same parts in other words, and they have to be known all the same. The beam lifted
// here by 200 in between must stay lifted, and nothing may be selected.
TEST_F(TwoFirms, KnowTheirPartsInAnotherFormatThanLastTime) {
    const std::array<std::string, 3> formats{sdnf, "XML", "Plain text"};
    system.NewModel("theirs");
    Draw(3);
    Connect();
    for (size_t i = 0; i < formats.size(); ++i) Send("as" + std::to_string(i), "action SelectAll", formats[i]);
    for (const auto& [first, next] : {std::pair(0, 2), {2, 0}, {1, 2}, {2, 1}}) {
        system.NewModel("from " + std::to_string(first) + " to " + std::to_string(next));
        Import("as" + std::to_string(first), formats[size_t(first)]);
        play("objects " + std::to_string(ByStoreys().at(2).front()));
        for (const char* const line :
             {"action MoveTranslate", "set Move dz 200", "push Move dia_move_apply", "push Move dia_move_ok", "action UnselectAll"})
            play(line);
        const std::vector<std::string> mine = parts();
        Import("as" + std::to_string(next), formats[size_t(next)]);
        EXPECT_EQ(parts(), mine) << formats[size_t(first)] << ", then " << formats[size_t(next)] << ": " << Told();
        EXPECT_EQ(selt_count_selected(false), 0);
    }
}

// Plain text has the axes alone, so levels have to be kept from what stands here. The file gets a
// thicker wall and another column, while the tie is lifted by 200 in the model. The wall has to
// stay at 0 and the column at -170, where they were drawn, and the tie at 3200.
TEST_F(TwoFirms, KeepLevelsAndEndsThoughPlainTextHasAxesAlone) {
    constexpr char text[] = "Plain text";
    system.NewModel("axes");
    for (const char* const line : {"action ConcretePanelProperties",
                                   "set diaConcretePanel profile 3000*250",
                                   "push diaConcretePanel ok",
                                   "action CreateConcretePanel",
                                   "keyin 0,9000",
                                   "keyin 12000,9000",
                                   "keyin 12000,9000",
                                   "action Interrupt",
                                   "action ColumnProperties",
                                   "set column_attrib profile HEA240",
                                   "set column_attrib bottom -170",
                                   "push column_attrib ok",
                                   "action CreateColumn",
                                   "keyin 0,0",
                                   "action Interrupt",
                                   "action \"Detail 1101\"",
                                   "pick \"View_01 window_1\" 100 0 2000",
                                   "keyin 0,0,-170",
                                   "action Interrupt",
                                   "action PartProperties",
                                   "set part_attrib profile IPE160",
                                   "push part_attrib ok",
                                   "action CreateBeam",
                                   "keyin 3000,0,3000",
                                   "keyin 3000,5000,3000",
                                   "action Interrupt"})
        play(line);
    const Ids_t drawn = Parts();
    Send("axes", "action SelectAll", text);
    const int wall = drawn.at(0), column = drawn.at(1), tie = drawn.back();
    play("objects " + std::to_string(tie));
    for (const char* const line : {"action MoveTranslate", "set Move dz 200", "push Move dia_move_apply", "push Move dia_move_ok"})
        play(line);
    std::string file = tools::LoadFile("../axes.dat").value_or("");
    for (const auto& [profile, other] : {std::pair("3000*250", "3000*300"), {"HEA240", "HEB240"}})
        file.replace(file.find(profile), std::strlen(profile), other);
    ASSERT_TRUE(tools::SaveFile("../axes.dat", file));
    Import("axes", text);
    EXPECT_EQ(Parts(), drawn);
    const auto has = [](int id, const std::string& profile, double z) {
        EXPECT_EQ(model::store::Db().Get<db_part_s>(id)->profile, profile);
        EXPECT_NEAR(models().GetReferenceLine(id).front().z, z, 0.1) << profile;
    };
    has(wall, "3000*300", 0);
    has(column, "HEB240", -170);
    has(tie, "IPE160", 3200);
}

// Thicker columns cut the rafter further in. On a slope of 600 in 6000 an end that lies 30 mm
// further in also lies 3 mm higher, so the file has other end points for a rafter that nobody has
// moved. Its reference line has to stay from 5000 to 5600. The second file does lift it by 200,
// and then the line must follow.
TEST_F(TwoFirms, KeepSlopingRaftersThatOnlyEndElsewhereAtThickerColumns) {
    for (const std::string format : {"Plain text", "HLI"}) {
        system.NewModel("ours " + format);
        Draw(0);
        for (const char* const line : {"action CreateBeam", "keyin 0,0,5000", "keyin 6000,0,5600", "action Interrupt"}) play(line);
        Connect();
        const Ids_t mine = Parts();
        Send("drawn", "action SelectAll", format);
        ASSERT_TRUE(system.SaveModel());
        system.NewModel("theirs " + format);
        Import("drawn", format);
        Connect();
        for (const size_t column : {0u, 1u}) Give(Parts().at(column), "HEB450");
        Send("thicker", "action SelectAll", format);
        play("objects " + std::to_string(Parts().at(2)));
        for (const char* const line : {"action MoveTranslate", "set Move dx 0", "set Move dy 0", "set Move dz 200",
                                       "push Move dia_move_apply", "push Move dia_move_ok"})
            play(line);
        Send("higher", "action SelectAll", format);
        ASSERT_TRUE(system.OpenModel("ours " + format));
        const auto rafter = [&mine] {
            std::string text;
            for (const Vector_c& p : models().GetReferenceLine(mine.at(2))) text += tools::FormatText("%.1f %.1f %.1f, ", p.x, p.y, p.z);
            return text;
        };
        Import("thicker", format);
        EXPECT_EQ(model::store::Db().Get<db_part_s>(mine.at(0))->profile, "HEB450") << format;
        EXPECT_EQ(rafter(), "0.0 0.0 5000.0, 6000.0 0.0 5600.0, ") << format;
        Import("higher", format);
        EXPECT_EQ(rafter(), "0.0 0.0 5200.0, 6000.0 0.0 5800.0, ") << format;
    }
}

TEST_F(TwoFirms, GetANewCurvedBeamBesideTheirOwn) {
    const auto draw = [](const std::string& name, const std::array<std::string, 3>& y) {
        for (const std::string& line :
             {std::string("action PartProperties"), "set part_attrib name " + name, std::string("push part_attrib ok"),
              std::string("action CreateCurvedBeam"), "keyin 5000," + y[0] + ",1000", "keyin 6000," + y[1] + ",1000",
              "keyin 5000," + y[2] + ",1000", std::string("action Interrupt")})
            play(line);
    };
    system.NewModel("theirs");
    draw("ARCH", {"0", "2000", "4000"});
    Send("arch", "action SelectAll", "XML");
    draw("ADDED", {"610", "2610", "4610"});
    Send("added", "objects " + std::to_string(Parts().back()), "XML");
    system.NewModel("ours");
    Import("arch", "XML");
    Import("added", "XML");
    EXPECT_EQ(Parts().size(), 2u) << Told();
}

TEST_F(TwoFirms, GetTheColumnUnderABeamAsHighAsTheOtherHasMadeIt) {  // it ends below a plate, not at the beam's axis
    for (const std::string format : {"Plain text", "HLI"}) {
        system.NewModel("ours " + format);
        for (const char* const line : {"action ColumnProperties", "set column_attrib profile SHS100*5", "set column_attrib top 3600",
                                       "push column_attrib ok", "action CreateColumn", "keyin 4000,0", "action PartProperties",
                                       "set part_attrib profile IPE200", "set part_attrib position_depth Front", "push part_attrib ok",
                                       "action CreateBeam", "keyin 0,0,3600", "keyin 4000,0,3600", "action Interrupt"})
            play(line);
        Connect();
        const int column = Parts().front();
        Send("drawn", "action SelectAll", format);
        ASSERT_TRUE(system.SaveModel());
        system.NewModel("theirs " + format);
        Import("drawn", format);
        const std::string his = "objects " + std::to_string(Parts().front());
        // Makes two files, named after the height that they give the column: 4190 with the column
        // alone and 3440 with all parts. Ours is opened anew before each is read, so the second
        // doesn't build on the first.
        for (const auto& [top, which] : {std::pair<std::string, std::string>("4190", his), {"3440", "action SelectAll"}}) {
            for (const std::string& line :
                 {his, std::string("action ColumnProperties"), std::string("push column_attrib all_values"), "set column_attrib top " + top,
                  std::string("push column_attrib modify"), std::string("push column_attrib cancel")})
                play(line);
            Send(top, which, format);
        }
        for (const int top : {4190, 3440}) {
            ASSERT_TRUE(system.OpenModel("ours " + format));
            Import(std::to_string(top), format);
            EXPECT_NEAR(models().GetReferenceLine(column).back().z, top + 10, 10) << format << '\n' << Told();
        }
    }
}

// Tries the border between parts that were deleted here and a file that counts as new. One of the
// two parts in two still stands, so the other stays away, which leaves 5. After three more
// deletions two of the six in all still stand, and none may return. Of two nothing is left then,
// so it comes in whole: 2 + 2 = 4.
TEST_F(TwoFirms, DoNotGetBackWhatTheyHaveDeletedOfFewParts) {
    system.NewModel("detailer");
    Draw(4);
    const Ids_t drawn = Parts();
    Send("all");
    Send("two", "objects " + std::to_string(drawn[2]) + ' ' + std::to_string(drawn[3]));
    Delete(drawn[3]);
    Import("two");
    EXPECT_EQ(Parts().size(), 5u);
    for (const size_t more : {0u, 1u, 2u}) Delete(drawn[more]);
    Import("all");
    EXPECT_EQ(Parts().size(), 2u) << "most of the file is gone";
    Import("two");
    EXPECT_EQ(Parts().size(), 4u) << "the whole file, as nothing of it stands";
}

// Two storeys of columns, girders with joists on their thirds, and a tube as brace, in the pieces that a calculation needs
TEST_F(Exchange, PartsThatComeBackInPiecesAreKnown) {
    // Draws a row of objects with one profile. The points are separated by blanks, and each
    // becomes a keyin. A beam takes two of them, so the point where two girders meet is given
    // twice. Columns get a top of 8000, through both storeys.
    const auto drawn = [](const std::string& kind, const std::string& profile, const std::string& points) {
        const std::string dialog = kind == "Column" ? "column_attrib" : "part_attrib";
        play("action " + std::string(kind == "Column" ? "Column" : "Part") + "Properties");
        play("set " + dialog + " profile " + profile);
        if (kind == "Column") play("set " + dialog + " top 8000");
        play("push " + dialog + " ok");
        play("action Create" + kind);
        std::istringstream words(points);
        for (std::string point; words >> point;) play("keyin " + point);
        play("action Interrupt");
    };
    const auto import = [](const std::string& format, const std::string& file, const std::string& isCombined) {
        for (const std::string& line : {std::string("action ImportAnalysisModel"), "set macro_1000005 stype \"" + format + "\"",
                                        "set macro_1000005 filename \"" + file + "\"", "set macro_1000005 combine_members " + isCombined,
                                        std::string("push macro_1000005 create_button")})
            play(line);
    };
    const std::string ifc = "IFC (analysis model)", cis2 = "CIS/2 (analysis model)";
    // Each file is read back with combine_members off and on, and both must leave the frame as it
    // is, though its members are in pieces. Then a girder is deleted and has to stay away. After
    // that the file changes IPE400 to IPE450, which is new and brings the girder back, so four
    // IPE450 are expected.
    for (const std::string& format : {std::string("STAAD"), std::string("DSTV-PSS"), cis2, ifc}) {
        system.NewModel("pieces " + format.substr(0, 3));
        drawn("Column", "HEA200", "0,0 6000,0 12000,0");
        drawn("Beam", "IPE400", "0,0,4000 6000,0,4000 6000,0,4000 12000,0,4000 0,0,8000 6000,0,8000 6000,0,8000 12000,0,8000");
        drawn("Beam", "IPE300", "2000,0,4000 2000,5000,4000 4000,0,4000 4000,5000,4000 8000,0,8000 8000,5000,8000");
        drawn("Beam", "CHS168.3*5", "0,0,0 6000,0,4000");
        const std::vector<std::string> frame = parts();
        std::string file = "../pieces.dat";
        play("action SelectAll");
        if (format == ifc || format == cis2) {
            for (const char* const line : {"action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok", "action ADExportIFC",
                                           "expect \"can't hold all\"", "action ADExportCIS2"})
                play(line);
            ASSERT_TRUE(tools::SaveFile(
                file, tools::LoadFile(format == ifc ? "Analysis/Model 1/Model 1.ifc" : "Analysis/Model 1/Model 1.stp").value_or("")));
        } else {
            for (const std::string& line : {std::string("action ExportAnalysisModel"), "set macro_1000004 type " + format,
                                            "set macro_1000004 filename " + file, std::string("push macro_1000004 create_button")})
                play(line);
        }
        for (const char* const isCombined : {"No", "Yes"}) {
            import(format, file, isCombined);
            EXPECT_EQ(parts(), frame) << format << isCombined;
        }
        play("objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(3)));
        play("action DeleteSelected");
        import(format, file, "No");
        EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), frame.size() - 1) << format << ": a girder was deleted";
        std::string text = tools::LoadFile(file).value_or("");
        for (size_t at = 0; (at = text.find("IPE400", at)) != text.npos;) text.replace(at, 6, "IPE450");
        ASSERT_TRUE(tools::SaveFile(file, text));
        import(format, file, "No");
        std::map<std::string, int> profiles;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) ++profiles[model::store::Db().Get<db_part_s>(id)->profile];
        EXPECT_EQ(profiles, (std::map<std::string, int>{{"HEA200", 3}, {"IPE450", 4}, {"IPE300", 3}, {"CHS168.3*5", 1}})) << format;
        geometry::Extrema_c box;
        models().GetExtrema(productmodel::Structural().ObjectIds(DB_PART).at(3), 0, box);
        EXPECT_NEAR(box.max.z, 4000, 0.5) << format << ": the top of the girder";
    }
    // This model has none of the parts, so the pieces have to be joined from the file alone.
    // Expected are whole parts: three beams of 5000, four girders of 6000, three columns of 8000
    // and the tube, √(6000² + 4000²) = 7211. Pieces that stayed apart would add shorter ones.
    system.NewModel("first of it");  // which says where members are hinged
    import(ifc, "../pieces.dat", "Yes");
    std::multiset<int> lengths;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) lengths.insert(int(std::lround(models().GetLength(id))));
    EXPECT_EQ(lengths, (std::multiset<int>{5000, 5000, 5000, 6000, 6000, 6000, 6000, 7211, 8000, 8000, 8000}));
}

TEST_F(Exchange, AColumnInPiecesStaysOneWhenItRisesByMoreThanItsHead) {
    system.NewModel("head");
    // The text completes the coordinates: 2 0 5 0; 3 0 5.25 0 is a column up to 5 m with a head of
    // 0.25 m on it. In the second file both joints rise by 0.3 m, so the new head begins above the
    // old top. There must still be one column, now 5550 long. The expected length is read from
    // behind the last blank.
    for (const std::string eaves : {"5 0; 3 0 5.25", "5.3 0; 3 0 5.55"}) {
        ASSERT_TRUE(tools::SaveFile("../head.std", "STAAD SPACE\nUNIT METER KN\nJOINT COORDINATES\n1 0 0 0; 2 0 " + eaves +
                                                       " 0\nMEMBER INCIDENCES\n1 1 2; 2 2 3\nMEMBER PROPERTY EUROPEAN\n"
                                                       "1 2 TABLE ST HE300A\nFINISH\n"));
        for (const char* const line :
             {"action ImportAnalysisModel", "set macro_1000005 stype STAAD", "set macro_1000005 filename ../head.std",
              "set macro_1000005 combine_members Yes", "push macro_1000005 create_button"})
            play(line);
        const Ids_t columns = productmodel::Structural().ObjectIds(DB_PART);
        ASSERT_EQ(columns.size(), 1u) << eaves;
        EXPECT_NEAR(models().GetLength(columns[0]), 1000 * std::stod(eaves.substr(eaves.rfind(' '))), 0.5);
    }
}

TEST_F(Exchange, AFrameThatWasDrawnHereComesBackHigher) {
    system.NewModel("higher");
    for (const char* const line : {"action ColumnProperties", "set column_attrib top 4000", "push column_attrib ok", "action CreateColumn",
                                   "keyin 0,0", "keyin 6000,0", "action CreateBeam", "keyin 0,0,4000", "keyin 6000,0,4000",
                                   "action Interrupt", "action SelectAll", "action ExportAnalysisModel", "set macro_1000004 type STAAD",
                                   "set macro_1000004 filename ../higher.std", "push macro_1000004 create_button"})
        play(line);
    std::string file = tools::LoadFile("../higher.std").value_or("");
    // The blank before the number and the decimal after it keep the loop from changing digits
    // inside of other numbers. The assertion keeps the test from going on with an unchanged file
    // if the export should write levels in another way.
    ASSERT_NE(file.find(" 4000.0"), file.npos);
    for (size_t at = 0; (at = file.find(" 4000.0", at)) != file.npos;) file.replace(at, 7, " 4200.0");
    ASSERT_TRUE(tools::SaveFile("../higher.std", file));
    for (const char* const line : {"action ImportAnalysisModel", "set macro_1000005 stype STAAD",
                                   "set macro_1000005 filename ../higher.std", "push macro_1000005 create_button"})
        play(line);
    const Ids_t frame = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(frame.size(), 3u);
    for (const int part : frame) EXPECT_NEAR(models().GetReferenceLine(part).back().z, 4200, 0.1);
}

// Both columns get 1500 higher at once, from 4000 to 5500, in a model that knows them from the
// first file alone. Their feet are the points that stay, and by these they have to be known: the
// ids remain and the lengths become 5500.
TEST_F(Exchange, AColumnOnItsFootStaysTheSameHoweverMuchHigherItGets) {
    system.NewModel("tower");
    const auto run = [](const std::string& way, const std::string& dialog) {
        for (const std::string& line :
             {std::string("action SelectAll"), "action " + way, "set " + dialog + " type \"SDNF (steel detailing)\"",
              "set " + dialog + " file ../tower.sdnf", "push " + dialog + " create_button"})
            play(line);
    };
    for (const char* const line : {"action ColumnProperties", "set column_attrib top 4000", "push column_attrib ok", "action CreateColumn",
                                   "keyin 0,0", "keyin 6000,0", "action Interrupt"})
        play(line);
    run("ExportParts", "macro_1000007");
    system.NewModel("tower here");
    run("ImportParts", "macro_1000008");
    const Ids_t columns = productmodel::Structural().ObjectIds(DB_PART);
    std::string file = tools::LoadFile("../tower.sdnf").value_or("");
    ASSERT_NE(file.find(" 4000.0"), file.npos);
    for (size_t at = 0; (at = file.find(" 4000.0", at)) != file.npos;) file.replace(at, 7, " 5500.0");
    ASSERT_TRUE(tools::SaveFile("../tower.sdnf", file));
    run("ImportParts", "macro_1000008");
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART), columns);
    for (const int id : columns) EXPECT_NEAR(models().GetLength(id), 5500, 0.5);
}

// import({}) brings a column, two girders and a plate. The file for the calculation has members
// alone, so the plate isn't in it. Reading it back must neither add a part nor select the plate as
// missing: four parts and an empty selection.
TEST_F(Exchange, AFileOfMembersLeavesNoPlatesOut) {
    system.NewModel("plates");
    import({});
    for (const char* const line :
         {"action SelectAll", "action ExportAnalysisModel", "set macro_1000004 type STAAD", "set macro_1000004 filename ../members.std",
          "push macro_1000004 create_button", "action UnselectAll", "action ImportAnalysisModel", "set macro_1000005 stype STAAD",
          "set macro_1000005 filename ../members.std", "push macro_1000005 create_button"})
        play(line);
    EXPECT_EQ(parts().size(), 4u);
    EXPECT_EQ(selt_count_selected(false), 0);
}

TEST_F(Exchange, NewPartsOfALaterFileHaveTheSeriesOfTheFirst) {
    system.NewModel("series");
    const auto seriesOfLast = [] {
        const auto& series = model::store::Db().Get<db_part_s>(productmodel::Structural().ObjectIds(DB_PART).back())->partNumber;
        return series.prefix + std::to_string(series.start);
    };
    // In the first pair of files the series M is typed once, and the girder that the second file
    // adds has to get M1 like the parts before it, though nothing is typed or told then. In the
    // other pair the mark P\4 of the second file gives the prefix P and the number 4, and goes
    // before what the earlier parts have.
    const auto importAs = [](const Revision_s& revision, const std::string& prefix) {
        ASSERT_TRUE(tools::SaveFile("../engineer.dat", revision.Text()));
        for (const std::string& line :
             {std::string("action ImportParts"), std::string("set macro_1000008 type \"SDNF (steel detailing)\""),
              std::string("set macro_1000008 file ../engineer.dat"), "set macro_1000008 prefix_pos1 \"" + prefix + "\"",
              std::string("push macro_1000008 create_button")})
            play(line);
    };
    importAs({.hasSecondGirder = false}, "M");
    importAs({.mark = ""}, "");
    EXPECT_EQ(seriesOfLast(), "M1");
    system.NewModel("marks");
    importAs({.hasSecondGirder = false}, "");
    importAs({.mark = "P\\4"}, "");
    EXPECT_EQ(seriesOfLast(), "P4") << "the file tells one";
}

TEST_F(Exchange, AColumnThatTheNextFileTakesOffItsFootingIsNamed) {
    system.NewModel("footings");
    const auto exchange = [](const std::string& way, const std::string& dialog, const std::string& file) {
        for (const std::string& line : {"action " + way, "set " + dialog + " type \"SDNF (steel detailing)\"",
                                        "set " + dialog + " file ../" + file + ".dat", "push " + dialog + " create_button"})
            play(line);
    };
    for (const std::string x : {"6000", "6200", "6600"}) {
        for (const std::string& line : {std::string("action CreateColumn"), std::string("keyin 0,0"), "keyin " + x + ",0",
                                        std::string("action Interrupt"), std::string("action SelectAll")})
            play(line);
        exchange("ExportParts", "macro_1000007", x);
        for (const char* const line : {"action SelectAll", "action DeleteSelected"}) play(line);
    }
    exchange("ImportParts", "macro_1000008", "6000");
    for (const char* const line :
         {"action PadFootingProperties", "set diaConcretePadFooting profile 700*700", "set diaConcretePadFooting top -40",
          "set diaConcretePadFooting bottom -640", "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 0,0", "keyin 6000,0",
          "action Interrupt"})
        play(line);
    const auto told = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    // The footing at 6000 is 700 wide and reaches to 6350. A column at 6200 still stands on it,
    // one at 6600 stands 250 beside it. So these words are expected after the last file alone, and
    // for one column.
    const std::string words = "Nothing holds these any more where they end: 1. COLUMN";
    exchange("ImportParts", "macro_1000008", "6200");
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, words, told()) << "it still stands on it";
    exchange("ImportParts", "macro_1000008", "6600");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, words, told());
}

// The engineer has taken another origin, or the building stands twice.
TEST_F(Exchange, AFrameThatHasMovedAsAWholeStaysOrComesTwice) {
    for (const char* const line :
         {"action SelectAll", "action ExportParts", "set macro_1000007 file ../moved.dat", "push macro_1000007 create_button"})
        play(line);
    // origin_x shifts what the file has, so one file can stand for a building in different places
    // without being edited.
    const auto import = [](const char* x) {
        for (const std::string& line : {std::string("action ImportParts"), std::string("set macro_1000008 file ../moved.dat"),
                                        std::string("set macro_1000008 origin_x ") + x, std::string("push macro_1000008 create_button")})
            play(line);
    };
    const std::vector<std::string> drawn = parts();
    // The answers are numbers: with 1 the parts stay where they are, with 3 those that stand here
    // go along, and with 2 the file's parts come in addition. So there are 13 parts after the
    // first two and 26 after the last. The way back by -5500 has to lead to exactly the list from
    // before.
    play("answer \"moved by 5500, 0, 0\" 1");
    import("5500");
    EXPECT_EQ(parts(), drawn) << "where it was drawn, too";
    system.NewModel("there");
    import("0");
    const std::vector<std::string> once = parts();
    ASSERT_EQ(once.size(), 13u);
    play("answer \"moved by 5500, 0, 0\" 1");
    import("5500");
    EXPECT_EQ(parts(), once);
    play("answer \"moved by 5500, 0, 0\" 3");
    import("5500");
    EXPECT_EQ(parts().size(), once.size());
    EXPECT_NE(parts(), once) << "it has gone there";
    play("answer \"moved by -5500, 0, 0\" 3");
    import("0");
    EXPECT_EQ(parts(), once);
    play("answer \"moved by 5500, 0, 0\" 2");
    import("5500");
    EXPECT_EQ(parts().size(), 2 * once.size());
}

TEST_F(Exchange, ConcretePartsComeBackAsSuch) {
    struct Part_s {
        const char *dialog, *profile;
        std::string command;
    };
    const std::string beam = "run acmd_create_part_by_two_points concrete_beam pos#";
    const Part_s made[] = {{"diaConcreteBeam", "600*300", beam + "0:0:3000;6000:0:3000"},
                           {"diaConcreteColumn", "400*400", "run acmd_create_column concrete_column pos#0:5000:0"},
                           {"diaConcreteSlab", "200", "run acmd_create_polygon_plate concrete_slab posc#0:2000:0;2000:2000:0;2000:3000:0"}};
    system.NewModel("concrete");
    for (const char* action : {"action ConcreteBeamProperties", "action ConcreteColumnProperties", "action ConcreteSlabProperties"})
        play(action);
    for (const auto& [dialog, profile, command] : made) {
        play("set " + std::string(dialog) + " profile " + profile);
        play("push " + std::string(dialog) + " ok");
        play(command);
    }
    const char* const formats[] = {"SDNF (steel detailing)", "XML"};
    for (const std::string format : formats) {
        play("action SelectAll");
        play("action ExportParts");
        play("set macro_1000007 type \"" + format + '"');
        play("set macro_1000007 file \"../" + format + ".concrete\"");
        play("push macro_1000007 create_button");
    }
    for (const std::string format : formats) {
        system.NewModel("concrete of " + format);
        play("action ImportParts");
        play("set macro_1000008 type \"" + format + '"');
        play("set macro_1000008 file \"../" + format + ".concrete\"");
        play("push macro_1000008 create_button");
        // What a part is shows in the dialog that opens for it. The three dialogs are asked for
        // their contents, and one that isn't open gives none. An open one is cancelled at once, or
        // it would still be there when the next part is asked. A slab that came back as a steel
        // plate would be missing from opened.
        std::set<std::string> opened, expected;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            play("objects " + std::to_string(id));
            play("action acmd_display_selected_object_dialog");
            for (const Part_s& part : made) {
                if (drive::Dump(part.dialog).empty()) continue;
                opened.insert(part.dialog + (' ' + drive::Text(part.dialog, "profile")));
                play("push " + std::string(part.dialog) + " cancel");
            }
        }
        for (const Part_s& part : made) expected.insert(part.dialog + (' ' + std::string(part.profile)));
        EXPECT_EQ(opened, expected) << format;
    }
}

TEST(AnalysisFiles, OfFramesHaveNoPlatesOfConnectionsHoweverTheyWereSelected) {
    System system;
    system.NewModel();
    for (const char* line : {"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action CreateBeam", "keyin 0,0,3600", "keyin 6000,0,3600",
                             "action Interrupt", "action SelectAll", "action AutoConnection", "push diaAutoConnection connect",
                             "push diaAutoConnection close"})
        play(line);
    ASSERT_GT(productmodel::Structural().ObjectIds(DB_PART).size(), 3u);
    // Counts the lines between the two headings that begin with a digit, one for each member. Two
    // columns and a beam give 3, and an end plate written as a member would add one. The headings
    // have to match whole lines of the file.
    const auto membersOf = [&] {
        play("action ExportAnalysisModel");
        play("set macro_1000004 type STAAD");
        play("set macro_1000004 filename " + (system / "frame.std"));
        play("push macro_1000004 create_button");
        const std::vector<std::string> lines = tool_read_lines(system / "frame.std");
        return std::count_if(std::ranges::find(lines, "MEMBER INCIDENCE"), std::ranges::find(lines, "MEMBER PROPERTIES EUROPEAN"),
                             [](const std::string& line) { return !line.empty() && std::isdigit(line[0]); });
    };
    play("action SelectAll");
    EXPECT_EQ(membersOf(), 3);
    for (const char* line : {"action PhaseManager", "select diaPhaseManager tablePhases 1", "push diaPhaseManager butSelectObjects",
                             "push diaPhaseManager butOk"})
        play(line);
    EXPECT_EQ(membersOf(), 3);
}

TEST(AnalysisFiles, ColumnsThatComeInPiecesAreNamed) {
    System system;
    system.NewModel("there");
    const std::string file = system / "frame.std";
    for (const char* line : {"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action CreateBeam", "keyin 0,0,2000", "keyin 6000,0,2000",
                             "action Interrupt", "action SelectAll", "action ExportAnalysisModel", "set macro_1000004 type STAAD"})
        play(line);
    play("set macro_1000004 filename " + file);
    play("push macro_1000004 create_button");
    system.NewModel("here");
    play("action ImportAnalysisModel");
    play("set macro_1000005 stype STAAD");
    play("set macro_1000005 filename " + file);
    play("push macro_1000005 create_button");
    // The beam at 2000 meets both columns between their ends, so they are written in two pieces
    // each. The import isn't told to join them here and makes 2 · 2 + 1 = 5 parts, and the status
    // names the 2 columns that this concerns.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 5u);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "as a beam meets them in between: 2.", daf_getstatusbartext("main_frame", "status_text_1"));
}

TEST(AnalysisFiles, ColumnsThatComeBackInPiecesWithHingesBetweenThemStandOnce) {
    System system;
    const auto exchange = [&system](const std::string& name) {  // with an analysis model of its own
        for (const char* const line :
             {"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok", "action DisplayAnalysisModelsDialog",
              "select diaAnalysisModels tableAnalysisModels 1", "action ADExportIFC"})
            play(line);
        ASSERT_TRUE(tools::SaveFile("../" + name + ".ifc", tools::LoadFile("Analysis/Model 1/Model 1.ifc").value_or("")));
        ASSERT_TRUE(system.SaveModel());
    };
    const auto import = [](const std::string& name) {
        for (const std::string& line :
             {std::string("action ImportAnalysisModel"), std::string("set macro_1000005 stype \"IFC (analysis model)\""),
              "set macro_1000005 filename ../" + name + ".ifc", std::string("push macro_1000005 create_button")})
            play(line);
    };
    system.NewModel("ours");
    for (const char* const line : {"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action CreateBeam", "keyin 0,0,3600",
                                   "keyin 6000,0,3600", "keyin 0,0,2000", "keyin 6000,0,2000", "action Interrupt"})
        play(line);
    const std::vector<std::string> mine = parts();
    exchange("ours");
    system.NewModel("engineer");
    import("ours");
    // Two columns in two pieces each and two beams are 6 parts in the engineer's model. When his
    // file comes back, each pair of pieces has to be known as the one column that went out, so
    // that ours stays as it was drawn.
    ASSERT_EQ(parts().size(), 6u) << "his columns are in two pieces";
    exchange("his");
    ASSERT_TRUE(system.OpenModel("ours"));
    import("his");
    EXPECT_EQ(parts(), mine);
}

TEST(SystemLines, ThatBringPostsBesideThemTellOfIt) {
    System system;
    system.NewModel();
    const std::string file = system / "axes.dxf";
    // Writes a small drawing and imports it. Four numbers become one LINE with y 0 at both ends.
    // The text is put together with blanks, which are turned into line breaks at the end, because
    // DXF has each code and each value on a line of its own. The stream is a temporary, so the
    // file is closed before the import begins.
    const auto toldOf = [&](const std::string& lines) {  // x1 z1 x2 z2 of each
        std::string text = "0 SECTION 2 ENTITIES ";
        std::istringstream numbers(lines);
        for (std::string x1, z1, x2, z2; numbers >> x1 >> z1 >> x2 >> z2;)
            text += "0 LINE 10 " + x1 + " 20 0 30 " + z1 + " 11 " + x2 + " 21 0 31 " + z2 + ' ';
        text += "0 ENDSEC 0 EOF ";
        std::ranges::replace(text, ' ', '\n');
        std::ofstream(file) << text;
        for (const std::string& line :
             {std::string("action ImportDWG"), "set dia_import_dwg file_name " + file, std::string("set dia_import_dwg create_parts 1"),
              std::string("set dia_import_dwg beam_profile HEA200"), std::string("push dia_import_dwg import"),
              std::string("push dia_import_dwg close")})
            play(line);
        return std::string(daf_getstatusbartext("main_frame", "status_text_1"));
    };
    // The beam alone gives no remark; with the two posts at x 0 and 4000 the message has to count
    // 2. Once the parts, and later the dialog, have the depth Middle, there is nothing to tell any
    // more.
    const std::string beam = "0 3000 4000 3000 ", posts = "0 0 0 3000 4000 0 4000 3000 ";
    EXPECT_EQ(toldOf(beam), "The drawing was imported. ");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "position of the beam properties: 2.", toldOf(beam + posts));
    for (const char* line : {"action SelectAll", "action PartProperties", "push part_attrib get", "set part_attrib position_depth Middle",
                             "push part_attrib modify", "push part_attrib cancel"})
        play(line);
    EXPECT_EQ(toldOf(beam + posts).find("position of the beam"), std::string::npos) << "they stand on them now, and stay";
    play("action PartProperties");
    play("set part_attrib position_depth Middle");
    play("push part_attrib ok");
    EXPECT_EQ(toldOf("9000 0 9000 3000").find("position of the beam"), std::string::npos);
}

TEST(AnalysisFiles, BringGirdersThatGoDownToTheLevelAsDrawnOnes) {
    System system;
    const std::string file = system / "girders.std";
    // In this file y points upwards, so 3000 is the level. The three girders run in different
    // directions, the last one back towards x 0. With the depth Behind an IPE300 has to hang below
    // its line whichever way it runs, from 2700 to 3000.
    std::ofstream(file) << "STAAD SPACE\nUNIT MMS KN\nJOINT COORDINATES\n1 0 3000 0; 2 6000 3000 0; 3 6000 3000 -5000; 4 0 3000 -5000;\n"
                           "MEMBER INCIDENCES\n1 1 2; 2 2 3; 3 3 4;\nMEMBER PROPERTY EUROPEAN\n1 2 3 TABLE ST IPE300\nFINISH\n";
    system.NewModel();
    for (const std::string& line :
         {std::string("action ImportAnalysisModel"), std::string("set macro_1000005 stype STAAD"), "set macro_1000005 filename " + file,
          std::string("push macro_1000005 create_button"), std::string("action SelectAll"), std::string("action PartProperties"),
          std::string("push part_attrib get"), std::string("set part_attrib position_depth Behind"), std::string("push part_attrib modify"),
          std::string("push part_attrib cancel")})
        play(line);
    const Ids_t girders = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(girders.size(), 3u);
    for (const int id : girders) {
        geometry::Extrema_c box;
        models().GetExtrema(id, 0, box);
        EXPECT_NEAR(box.min.z, 2700, 0.1);
        EXPECT_NEAR(box.max.z, 3000, 0.1);
    }
}

TEST(AnalysisFiles, HaveTwinsWithTheirBacksToEachOther) {
    System system;
    const std::string file = system / "twins.std";
    const struct {
        const char* section;
        double back;  // from the line to the centre of gravity: half the gap, and that of one section from its back
    } cases[] = {{"D UPN160", 5 + 18.4}, {"LD L100X50X8", 5 + 11.3}};
    for (const auto& [section, back] : cases) {
        system.NewModel(std::string(section).substr(0, 2));
        std::ofstream(file) << "STAAD SPACE\nUNIT MMS KN\nJOINT COORDINATES\n1 0 3000 0; 2 6000 3000 0;\nMEMBER INCIDENCES\n1 1 2;\n"
                               "MEMBER PROPERTY EUROPEAN\n1 TABLE "
                            << section << " SP 10\nFINISH\n";
        for (const std::string& line : {std::string("action ImportAnalysisModel"), std::string("set macro_1000005 stype STAAD"),
                                        "set macro_1000005 filename " + file, std::string("push macro_1000005 create_button")})
            play(line);
        const Ids_t twins = productmodel::Structural().ObjectIds(DB_PART);
        ASSERT_EQ(twins.size(), 2u);
        // The moment divided by the volume is the distance of the centre of gravity from the line
        // at y 0. The twins lie on both sides of it, hence the absolute value. For two UPN160 it
        // is 5 + 18.4 = 23.4; with their open sides to each other it would be 5 + 65 - 18.4 =
        // 51.6.
        for (const int id : twins) {
            const solids::Mass_s mass = models().GetMass(id);
            EXPECT_NEAR(std::abs(mass.moment.y / mass.volume), back, 1) << section;
        }
    }
}

TEST(AnalysisFiles, TurnTheLegsOfAnglesUpright) {
    System system;
    const std::string file = system / "angles.std";
    std::ofstream(file) << "STAAD SPACE\nUNIT MMS KN\nJOINT COORDINATES\n1 0 3000 0; 2 6000 3000 0; 3 0 3000 -5000; 4 6000 3000 -5000;\n"
                           "MEMBER INCIDENCES\n1 1 2; 2 3 4;\nMEMBER PROPERTY EUROPEAN\n1 2 TABLE ST L100X50X8\nCONSTANTS\n"
                           "BETA ANGLE MEMB 1\nBETA RANGLE MEMB 2\nFINISH\n";
    system.NewModel();
    for (const std::string& line : {std::string("action ImportAnalysisModel"), std::string("set macro_1000005 stype STAAD"),
                                    "set macro_1000005 filename " + file, std::string("push macro_1000005 create_button")})
        play(line);
    // The centre of gravity of an angle lies towards its longer leg, so its distance from the
    // middle of the box tells by its sign on which side that leg stands. The two commands have to
    // give opposite sides. The last check, more than 5 mm, rules out that both numbers are just
    // near 0.
    std::vector<double> sides;  // on which the upright leg stands
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        geometry::Extrema_c box;
        models().GetExtrema(id, 0, box);
        EXPECT_NEAR(box.max.z - box.min.z, 100, 0.1);
        EXPECT_NEAR(box.max.y - box.min.y, 50, 0.1);
        const solids::Mass_s mass = models().GetMass(id);
        sides.push_back(mass.moment.y / mass.volume - (box.min.y + box.max.y) / 2);
    }
    ASSERT_EQ(sides.size(), 2u);
    EXPECT_NEAR(sides[0], -sides[1], 0.1);
    EXPECT_GT(std::abs(sides[0]), 5);
}

TEST(FilesOfOthers, AreNotTakenForWholeWhenTheyAreCutOffBetweenTwoRecords) {
    System system;
    // rest is the text at which the cut is made. The records before it are whole, so a reader
    // meets no broken line and has to notice by something else, such as an end mark that is
    // missing, that there was more.
    const struct {
        const char *format, *text, *rest;  // from where on it is missing
    } cases[] = {
        {"STAAD",
         "STAAD SPACE\nUNIT MMS KN\nJOINT COORDINATES\n1 0 0 0; 2 0 3000 0;\nMEMBER INCIDENCES\n1 1 2;\nMEMBER PROPERTY EUROPEAN\n"
         "1 TABLE ST HE300A\nCONSTANTS\nDENSITY STEEL ALL\nBETA 30 ALL\nFINISH\n",
         "BETA"},
        {"SACS",
         "OPTIONS      MN\nGRUP CHA UPN200\nJOINT 1       1.0    2.0    3.0\nJOINT 2       1.0    5.0    3.0\n"
         "JOINT 3       1.0    9.0    3.0\nMEMBER 1   2    CHA\nMEMBER 2   3    CHA\nEND\n",
         "MEMBER 2"},
        {"KNOTEN",
         "KNOTEN;\nK1 0 0 0\nK2 0 0 3000\nK3 4000 0 3000\nQUERSCHNITTE;\n1 UPN200 U200 x y\nELEMENTE;\n"
         "1 a S235JR b 1 2 3 1 0 0 M x 0 0\n2 a S235JR b 2 3 1 1 0 0 V x 20 10\nENDE;\n",
         "2 a"},
        {"Column data",
         "UNIT MM\n-\nCOLUMN DATA\n-\nBEAM DATA\n-\nHBRA DATA\n-\nVBRA DATA\n1 1 x HG-UPN200 x 0 y x 0 x E1 N2 U0 x E1 N5000 U3\n"
         "2 1 x HG-UPN200 x 0 y x 0 x E1 N2 U0 x E1 N6000 U3\n-\n",
         "2 1 x"},
        {"HLI", "'HLI_START'\n'x'\n{'mm' 'deg'};\n'BEAM_PROFILE'\n1\n1\n'b'\n1\n0 0 0\n0 3000 0\n'UPN200'\n0\n2\nS235JR\n{};\n'HLI_END';\n",
         "'HLI_END'"},
        {"SDNF (steel detailing)",
         "#STARTTABLE PACKET\n#10 1\n#60 1\n#ENDTABLE\nPacket 00\n\"SDNF Version 2.0\"\n\"\"\n\"\"\n\"\"\n\"\" \"\"\n0 \"\"\n\"\"\n0\n"
         "Packet 10\n\"millimeters\" 1\n1 5 1 1 \"BEAM\" \"\" 1\n\"IPE240\" \"S235JR\" 0 0 0\n0 0 1 0 0 0 4000 0 0 0 0\n0 0\n0 0 0 0 0 0\n"
         "0 0 0 0 0 0 0 0 0 0 0 0\nPacket 60\n\"millimeters\" 1\n2 5 1 1 \"BEAM\" \"\" 1\n\"IPE240\" \"S235JR\" 0 0 0\n"
         "5000 0 0 0 -90 0 0 -1\n0 0 1 6000 0 0 5000 1000 0 0 0\n0 0\n0 0 0 0 0 0\n0 0 0 0 0 0 0 0 0 0 0 0\n",
         "Packet 60"}};
    for (const auto& [format, text, rest] : cases) {
        const bool isOfParts = std::string_view("Column data HLI SDNF (steel detailing)").find(format) != std::string_view::npos;
        const std::string dialog = isOfParts ? "macro_1000008" : "macro_1000005", file = system / "file";
        // Imports the text into a new model, named after its length so that the whole and the cut
        // file get one each, and returns what was printed. The last line is run without play, as a
        // message may make it false. Parts have to come in both cases: a file that is cut off is
        // read as far as it goes.
        const auto import = [&](const std::string& content) {
            system.NewModel(std::to_string(content.size()));
            EXPECT_TRUE(tools::SaveFile(file, content));
            play(isOfParts ? "action ImportParts" : "action ImportAnalysisModel");
            if (isOfParts) play("set " + dialog + " sdnf_version_number 2.0");
            play("set " + dialog + (isOfParts ? " type \"" : " stype \"") + format + '"');
            play("set " + dialog + (isOfParts ? " file " : " filename ") + file);
            static std::string told;
            told.clear();
            vgRunScriptLine(("push " + dialog + " create_button").c_str(), [](const char* line) { told += line; });
            EXPECT_FALSE(productmodel::Structural().ObjectIds(DB_PART).empty()) << format << told;
            return told;
        };
        const std::string whole = text;
        EXPECT_EQ(import(whole).find("Undo takes"), std::string::npos) << format;
        EXPECT_NE(import(whole.substr(0, whole.find(rest))).find("Undo takes"), std::string::npos) << format;
    }
}

// Columns of which two stand askew, and beams between them: one that joins them at an angle, a flat arc, and one in the webs of two others
struct ConnectedOfAnother_s {
    System system;
    std::string file = system / "his.sdnf";

    // Leaves the file of a connected frame ready for the test. Five beams are drawn: three of
    // HEA300, a curved one, and an IPE240 between the webs of two others. The end plates of their
    // connections go into the file as parts like any other.
    ConnectedOfAnother_s() {
        system.NewModel("his");
        Play({"action ColumnProperties",
              "set column_attrib profile HEA400",
              "push column_attrib ok",
              "action CreateColumn",
              "keyin 0,0",
              "keyin 4000,700",
              "keyin 0,5000",
              "keyin 4000,5000",
              "action Interrupt",
              "action PartProperties",
              "set part_attrib profile HEA300",
              "push part_attrib ok",
              "action CreateBeam",
              "keyin 0,0,3000",
              "keyin 4000,700,3000",
              "keyin 0,0,3000",
              "keyin 0,5000,3000",
              "keyin 4000,700,3000",
              "keyin 4000,5000,3000",
              "action Interrupt",
              "action CreateCurvedBeam",
              "keyin 0,5000,3000",
              "keyin 2000,5120,3000",
              "keyin 4000,5000,3000",
              "action Interrupt",
              "action PartProperties",
              "set part_attrib profile IPE240",
              "push part_attrib ok",
              "action CreateBeam",
              "keyin 0,2500,3000",
              "keyin 4000,2500,3000",
              "action Interrupt"});
        Connect();
        Play({"action SelectAll", "action ExportParts", "set macro_1000007 type \"SDNF (steel detailing)\"",
              "set macro_1000007 file " + file, "push macro_1000007 create_button"});
    }
    static void Play(const std::vector<std::string>& lines) { std::ranges::for_each(lines, play); }
    static void Connect() {
        Play({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    }
    void Import(const std::string& model) {
        system.NewModel(model);
        Play({"action ImportParts", "set macro_1000008 type \"SDNF (steel detailing)\"", "set macro_1000008 file " + file,
              "push macro_1000008 create_button"});
    }
    static std::multiset<std::string> Steel() {  // and how long each is between its cuts
        std::multiset<std::string> steel;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            const db_part_s& part = *model::store::Db().Get<db_part_s>(id);
            steel.insert(tools::FormatText("%s %s %.0f", part.profile.c_str(), part.material.c_str(), models().GetLength(id)));
        }
        return steel;
    }
    // Counts plates that belong to no connection: their profile starts with PL and they have no
    // father. After an import these are the plates of the file; once connections have taken them
    // for their own, it has to be 0.
    static size_t Loose() {
        return size_t(std::ranges::count_if(productmodel::Structural().ObjectIds(DB_PART), [](int id) {
            return model::store::Db().Get<db_part_s>(id)->profile.starts_with("PL") && !model::store::Db().Find(id)->father;
        }));
    }
};

TEST(FilesOfOthers, BringEndPlatesThatConnectionsTakeForTheirOwn) {
    ConnectedOfAnother_s his;
    const std::multiset<std::string> steel = his.Steel();
    ASSERT_EQ(steel.size(), 4u + 5u + 10u) << "two plates for each beam";
    his.Import("here");
    EXPECT_EQ(his.Steel(), steel) << "the beams end where his plates begin, however askew";
    EXPECT_EQ(his.Loose(), 10u);
    his.Connect();
    EXPECT_EQ(his.Steel(), steel);
    EXPECT_EQ(his.Loose(), 0u);

    std::string text = tools::LoadFile(his.file).value_or("");
    const std::string plate = "\"PL10*298\" \"S235JR\"";
    ASSERT_NE(text.find(plate), text.npos);
    // Two variants of his plates, both in S355JR. A thicker one of the same width is taken by the
    // connections. One that is 350 wide instead of 298 isn't: it stays loose, a message tells of
    // it, and there are more parts than before. In both cases his plates keep their profile and
    // grade.
    for (const auto& [profile, isTaken] : {std::pair("PL15*298", true), {"PL10*350", false}}) {
        std::string other = text;
        for (size_t at = 0; (at = other.find(plate, at)) != other.npos;)
            other.replace(at, plate.size(), '"' + std::string(profile) + "\" \"S355JR\"");
        ASSERT_TRUE(tools::SaveFile(his.file, other));
        his.Import(profile);
        static std::string told;
        told.clear();
        for (const char* const line : {"action SelectAll", "action AutoConnection"}) play(line);
        vgRunScriptLine("push diaAutoConnection connect", [](const char* line) { told += line; });
        play("push diaAutoConnection close");
        EXPECT_EQ(his.Loose() == 0, isTaken) << profile;
        EXPECT_EQ(told.find("A plate that is no part of it") == told.npos, isTaken) << told;
        EXPECT_EQ(his.Steel().size() == steel.size(), isTaken) << profile;
        const auto isOfHis = [&](const std::string& one) { return one.starts_with(std::string(profile) + " S355JR"); };
        EXPECT_TRUE(std::ranges::any_of(his.Steel(), isOfHis)) << "they stay as he has ordered them";
        if (isTaken) continue;
        std::string loose;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (model::store::Db().Get<db_part_s>(id)->profile == profile) loose += " " + std::to_string(id);
        his.Play({"objects" + loose, "action DeleteSelected"});
        for (const int id : model::store::Db().Ids(DB_JOINT)) EXPECT_EQ(models().GetJointStatus(id), 0) << "it warns no more";
    }
}

TEST(AnalysisFiles, NameMembersThatEndBesideOthersButNoStructureThatStandsByItself) {
    System system;
    system.NewModel();
    // Exports the whole model and returns the status. The first four columns form two frames 12 m
    // apart, and nothing may be told of that gap. Then a post with its top at 3800 comes under a
    // beam whose line runs at 4000. It ends 200 below this line and meets no member, so it has to
    // be named with its id.
    const auto told = [&] {
        for (const std::string& line :
             {std::string("action SelectAll"), std::string("action ExportAnalysisModel"), std::string("set macro_1000004 type STAAD"),
              "set macro_1000004 filename " + (system / "frame.std"), std::string("push macro_1000004 create_button")})
            play(line);
        return std::string(daf_getstatusbartext("main_frame", "status_text_1"));
    };
    for (const char* line : {"action ColumnProperties", "set column_attrib top 4000", "push column_attrib ok", "action CreateColumn",
                             "keyin 0,0", "keyin 6000,0", "keyin 18000,0", "keyin 24000,0", "action CreateBeam", "keyin 0,0,4000",
                             "keyin 6000,0,4000", "keyin 18000,0,4000", "keyin 24000,0,4000", "action Interrupt"})
        play(line);
    EXPECT_EQ(told().find("meet none"), std::string::npos);
    for (const char* line : {"action ColumnProperties", "set column_attrib top 3800", "push column_attrib ok", "action CreateColumn",
                             "keyin 3000,0", "action Interrupt"})
        play(line);
    const std::string post = std::to_string(productmodel::Structural().ObjectIds(DB_PART).back());
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "beside those: 1 (COLUMN " + post + ").", told());
}
