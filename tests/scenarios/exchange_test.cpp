// The demonstration's frame goes to another program, and comes back.

#include <gtest/gtest.h>

#include <fstream>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/frames.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

std::vector<std::string> parts() {  // where the solid of each lies, so that it shows every turn and offset
    std::vector<std::string> found;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part;
        models().ReadObjectRecord(id, DB_PART, part);
        Vector_c p[3];
        models().GetCoordinateSystem(id, p);
        std::string line = part.name + " " + part.profile + " " + part.material + " class " + part.group;
        for (const Vector_c& v : {p[0], p[1], (p[2] - p[0]).GetNormal() * 1000})
            line += tools::FormatText(" (%.2f %.2f %.2f)", v.x + 1e-4, v.y + 1e-4, v.z + 1e-4);
        found.push_back(line);
    }
    std::ranges::sort(found);
    return found;
}

class Exchange : public testing::Test {
protected:
    Exchange() {
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel("first");
        std::ifstream script(runFolder() + "/examples/frame.txt");
        std::string line;
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        do play(line);
        while (std::getline(script, line) && !line.starts_with("say Numbered"));
    }
    ~Exchange() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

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
        play(std::string("action ") + format.exportAction);
        ASSERT_TRUE(drive::Choose(format.exportDialog, format.choice.first, format.choice.second));
        ASSERT_TRUE(drive::Type(format.exportDialog, format.fileField, longName));
        system.Press(format.exportDialog, "create_button");
        written.push_back(tools::LoadFile(db_get_project_directory_name() + "/" + longName).value_or(""));
        EXPECT_EQ(parts(), frame);
    }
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
        std::vector<std::string> expected = frame;
        if (!format.newClass.empty())
            for (std::string& part : expected)
                part.replace(part.find("class ") + 6, part.find(" (") - part.find("class ") - 6, format.newClass);
        std::ranges::sort(expected);
        EXPECT_EQ(parts(), expected) << format.importAction;
        EXPECT_TRUE(productmodel::Structural().ObjectIds(DB_MACRO).empty()) << "the import itself leaves nothing";
        play("action Undo");
        EXPECT_EQ(parts().size(), 0u);
        play("action Redo");
        EXPECT_EQ(parts(), expected);
    }
}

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
    EXPECT_NEAR(lengthOf(imported[0]), length, 1);
}

// A beam with a value of its own everywhere: what a format has no place for is told, and the rest comes back.
TEST_F(Exchange, WhatAFormatLeavesOutIsTold) {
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
        EXPECT_EQ(daf_getstatusbartext("main_frame", "status_text_1"), "Parts exported. " + std::string(format.told));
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
        db_part_s part;
        models().ReadObjectRecord(imported[0], DB_PART, part);
        EXPECT_EQ(part.name + ' ' + part.profile + ' ' + part.material + ' ' + part.partNumber.prefix +
                      std::to_string(part.partNumber.start) + " class " + part.group + " phase " + std::to_string(part.phase),
                  format.kept)
            << format.name;
        EXPECT_NEAR(models().GetMass(imported[0]).volume, 3000 * 3912.0, 0.01 * 3000 * 3912) << format.name;
    }
}
