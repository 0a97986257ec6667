// Two offices go on from one model, and each takes in what the other one has done, time and again.

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>
#include <thread>
#include <tuple>

#include "base/model_library.h"
#include "calvix/analysis.h"
#include "calvix/model.h"
#include "corpa/model/model.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fenestra/drive.h"
#include "fundora/text.h"
#include "shell/lifecycle/open_model.h"
#include "shell/startup/appl_script.h"
#include "support/folders.h"
#include "support/system.h"
#include "support/told.h"
#include "view/selection/selection_table.h"

namespace fs = std::filesystem;
namespace drive = fenestra::drive;

namespace {

// Each test makes a model, copies its folder, lets both copies go on by script lines and merges
// one into the other by the import action. A test calls Begin first, then Work for either side,
// then TakeIn, whose return is the list of conflicts. One model is open at a time, so the helpers
// that read the store speak of the one opened last. What one side takes in is read from the
// other's folder, so work counts there once it is saved.
class TwoOffices : public testing::Test {
protected:
    // Makes "ours" from the script and "theirs" as a copy of its folder, so that both start with
    // the same objects. No model is open afterwards: a test that needs ids has to call Open first.
    // An empty script gives two models without beams.
    void Begin(const std::string& script) {
        system.NewModel("ours");
        Play(script);
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
        // Copied after saving and closing, so that the folder holds the finished state. Without
        // the recursive option the files in subfolders, such as those in attributes or logs, would
        // stay behind.
        fs::copy(system / "ours", system / "theirs", fs::copy_options::recursive);
    }
    // Runs the script line by line in the open model and reports a line that is refused without
    // stopping. The word is replaced just before its line runs, so a later line names whatever
    // part is the first by then. An empty script runs nothing, while a blank line within one is
    // passed on and has to be accepted, too.
    static void Play(const std::string& script) {  // FIRST: the first part
        std::istringstream lines(script);
        for (std::string line; std::getline(lines, line);) {
            // The store is asked only when the word is there, so scripts without it run in a model
            // that has no part yet. One occurrence in a line is replaced; 5 is the length of the
            // word.
            if (const size_t at = line.find("FIRST"); at != line.npos) line.replace(at, 5, std::to_string(firstPart()));
            EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
        }
    }
    // Closes what is open without saving it. Whoever has called Play directly has to save the
    // model before he opens the other one, if the change is to last.
    void Open(const std::string& model) {
        system.CloseModel();
        ASSERT_TRUE(cmdOpenModelFromCommandLine((system / model).c_str()));
    }
    // Opens, plays and saves. The arguments are evaluated before the model is opened: a script
    // that contains ids from the store, as those of modifyPart, needs an Open of the same model
    // before the call, or it would get the ids of whichever model was open.
    void Work(const std::string& model, const std::string& script) {
        Open(model);
        Play(script);
        ASSERT_TRUE(system.SaveModel());
    }
    // Answers the list of what both have changed.
    std::string TakeIn(const std::string& model, const std::string& other, bool isIdentical = false) {
        // Merges the folder of the other one into the model, as a user does by the menu, and
        // returns the conflict list, or an empty text when the import has written none. The merged
        // model is left open and saved, so that a test can read it at once and the other one can
        // take it in next.
        Open(model);
        const std::string list = system / model + "/logs/conflicts.log";
        // The list of an earlier import would otherwise be read as that of this one. Removing a
        // file that isn't there is no error.
        fs::remove(list);
        // The question is answered at the first import of each model in a test; insert tells by
        // its second value whether the name is new. GoogleTest makes a new fixture for each test,
        // so the set starts empty.
        if (known.insert(model).second) system.Answer("After an import", 1);
        // For imports that are expected to bring nothing new, which is answered by a message of
        // its own.
        if (isIdentical) system.Answer("Nothing was imported", 1);
        // The folder is given before the action is run, since the action asks for it while it
        // runs.
        drive::AnswerFile("Browse for the model folder", system / other);
        EXPECT_TRUE(drive::RunAction("ImportModelFile"));
        EXPECT_TRUE(system.SaveModel());
        return fs::exists(list) ? readFile(list) : std::string();
    }
    // Each takes what the other one has mailed before he took this.
    template <class Take>
    void Cross(const std::string& mail, Take take) {
        // Both copies are made before either side takes anything in, so each gets the other's
        // state from before this exchange. The folders are named like "first ours". The prefix
        // must be a new one at each call in a test, because copying onto files that exist is an
        // error, and both models have to be saved before.
        for (const char* const model : {"ours", "theirs"}) fs::copy(system / model, system / (mail + model), fs::copy_options::recursive);
        take("ours", mail + "theirs");
        take("theirs", mail + "ours");
    }
    // Puts an entry of its own into a catalog in the folder of theirs: the line of a known entry
    // is doubled and the copy renamed. It starts from the catalog of the run folder each time, so
    // a second call for the same catalog would drop the entry of the first.
    void GiveTheirs(const std::string& catalog, const std::string& like, const std::string& own) {
        std::string text = readFile(runFolder() + "/catalogs/" + catalog);
        // The entry has to begin its line, and the closing quote keeps IPE200 from matching a
        // longer name that starts with it. The position is that of the line break, so the text cut
        // out below starts with one and can be inserted there as a whole line.
        const size_t at = text.find("\n{\"" + like + '"');
        ASSERT_NE(at, text.npos) << like;
        std::string line = text.substr(at, text.find('\n', at + 1) - at);
        // Keeps everything up to the last quote of the searched text and changes the name behind
        // it: profile":"IPE200 with MONO200 becomes profile":"MONO200. All other values of the
        // entry stay those of the known one.
        line.replace(line.find(like), like.size(), like.substr(0, like.rfind('"') + 1) + own);
        std::ofstream(system / ("theirs/" + catalog)) << text.insert(at, line);
    }
    // Needs a model with at least one part, as front() of an empty list is undefined. The tests
    // count on the ids coming in the order in which the parts were drawn.
    static int firstPart() { return model::store::Db().Ids(DB_PART).front(); }
    static std::string FirstPart() {
        // Profile, name, finish and material with a blank between them, so a part without a finish
        // shows two blanks, as in "HEA400 BEAM  S235JR". The two attributes follow only where the
        // part has them, and have to be held as text, since std::get throws for another type.
        const auto& part = *model::store::Db().Get<db_part_s>(firstPart());
        std::string text = part.profile + ' ' + part.name + ' ' + part.finish + ' ' + part.material;
        for (const char* attribute : {"USER_FIELD_1", "comment"})
            if (const auto* value = model::store::Db().Find(firstPart())->Attribute(attribute)) text += ' ' + std::get<std::string>(*value);
        return text;
    }
    // One entry for each phase: its number, @ for the current one or else a blank, the name, the
    // count of parts and a bar. So "2@Stairs 1|" is phase 2, current, named Stairs, with one part.
    // Only parts are counted, no grids or bolts.
    static std::string Phases() {  // with the number of parts in each
        std::string text;
        for (const int number : models().GetPhaseNumbers()) {
            const auto parts = model::store::Db().Ids(DB_PART);
            const auto count = std::ranges::count_if(parts, [&](int id) { return models().GetPhaseOfObject(id) == number; });
            text += std::to_string(number) + (number == models().GetCurrentPhase() ? "@" : " ") + models().GetPhaseName(number) + ' ' +
                    std::to_string(count) + '|';
        }
        return text;
    }
    System system;
    std::set<std::string> known;  // models that have taken something in
};

// An HEA300 along x, 6000 long at a height of 3000, with name and grade set and no finish. The
// text has no line break at its end, nor have those of modify, type, grid and move: whoever adds
// lines has to put one in between. Those of beam and modifyPart end with one.
constexpr const char* oneBeam =
    "action PartProperties\nset part_attrib profile HEA300\nset part_attrib name BEAM\nset part_attrib material S235JR\n"
    "push part_attrib ok\naction CreateBeam\nkeyin 0,0,3000\nkeyin 6000,0,3000\naction Interrupt";
// Changes one field of the first part by its dialog. The values of the part are fetched before the
// field is set, so that the others go back as they were. The text can be made before any model is
// open, since Play puts in the id.
std::string modify(const std::string& field, const std::string& value) {
    return "objects FIRST\naction PartProperties\npush part_attrib get\nset part_attrib " + field + ' ' + value +
           "\npush part_attrib modify\npush part_attrib cancel";
}
// Does the same for the part at this place in the list, counted from 0. The id is looked up when
// the text is made, not when it is played, so the right model has to be open by then; an index
// beyond the parts throws.
std::string modifyPart(size_t index, const std::string& value, const std::string& field = "profile") {  // of the open model
    std::string text = modify(field, value) + '\n';
    return text.replace(text.find("FIRST"), 5, std::to_string(model::store::Db().Ids(DB_PART).at(index)));
}
// Like modify, but for the attributes behind the button for more, which have a dialog and a modify
// button of their own.
std::string type(const std::string& field, const std::string& value) {
    return "objects FIRST\naction PartProperties\npush part_attrib get\npush part_attrib more\nset beam_1 " + field + ' ' + value +
           "\npush beam_1 modify_button\npush part_attrib cancel";
}
// Writes the name into the second row, so it fits a model that has one phase so far. The beam is
// created after the phase has been made current and the dialog confirmed, and so belongs to the
// new phase. A different y keeps the beams of the two offices apart.
std::string newPhase(const std::string& name, int y) {  // the current one, with a beam
    return "action PhaseManager\npush diaPhaseManager butAddPhase\ncell diaPhaseManager tablePhases 2 Name " + name +
           "\nselect diaPhaseManager tablePhases 2\npush diaPhaseManager butSetCurrentPhase\npush diaPhaseManager butOk\n"
           "run acmd_create_part_by_two_points beam pos#0:" +
           std::to_string(y) + ":0;6000:" + std::to_string(y) + ":0";
}

// Changes one field of the grid, which is reached by selecting all. New coordinates raise a
// question, answered ahead of the modify button; the magnetic switch raises none. Values with
// blanks need their own quotes. In x the numbers are distances: "0 6000 7000 3*6000" has its third
// line at 13000, followed by three bays of 6000.
std::string grid(const std::string& field, const std::string& value) {
    return "action UnselectAll\naction SelectAll\naction CreateGrid\npush dia_grid_dialog grid_get\nset dia_grid_dialog " + field + ' ' +
           value + (field == "chkbutMagnetic_1" ? "" : "\nanswer \"New coordinates\" 1") +
           "\npush dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close\naction UnselectAll";
}
// Type and rounded extents of every object that has extents, except assemblies. There are no ids
// or profiles in it, so two models can be compared, and a multiset counts two objects in one place
// twice. Equal results mean equal boxes, not equal properties.
std::multiset<std::string> places() {
    std::multiset<std::string> all;
    for (const int id : model::store::Db().Ids())
        if (geometry::Extrema_c box; model::store::Db().Find(id)->type != DB_ASSEMBLY && models().GetExtrema(id, 0, box))
            all.insert(tools::FormatText("%d: %.0f %.0f %.0f to %.0f %.0f %.0f", model::store::Db().Find(id)->type, box.min.x, box.min.y,
                                         box.min.z, box.max.x, box.max.y, box.max.z));
    return all;
}
// Moves the first part along one axis, such as dx or dz. The dialog is cleared first, so that no
// distance left from another move is added.
std::string move(const std::string& way, int distance) {
    return "objects FIRST\naction MoveTranslate\npush Move dia_move_clear\nset Move " + way + ' ' + std::to_string(distance) +
           "\npush Move dia_move_apply\nclose Move\naction UnselectAll";
}
// Draws a beam between two points, given as x:y:z;x:y:z. The line that creates it names no
// profile, so the properties have to be confirmed before it. With the depth in the middle, half of
// the height lies on either side of the line between the points.
std::string beam(const std::string& profile, const std::string& points) {
    return "action PartProperties\nset part_attrib profile " + profile +
           "\nset part_attrib position_depth Middle\npush part_attrib ok\nrun acmd_create_part_by_two_points beam pos#" + points + '\n';
}

// The joist passes under the girder and touches it: 3180 + 100 for the IPE200 is 3280, and so is
// 3400 - 120 for the IPE240. The joist is drawn first, so FIRST means it in the tests that start
// from here.
const std::string connectedJoist =
    beam("IPE200", "3000:-2000:3180;3000:2000:3180") + beam("IPE240", "0:0:3400;6000:0:3400") +
    "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll";

}  // namespace

// Follows one beam through several exchanges. Changes in different fields come together without a
// word, an undone import can be taken in again, and only a field changed on both sides since the
// last exchange is listed.
TEST_F(TwoOffices, ChangeOneBeamEachInAnotherFieldAndBothHold) {
    Begin(oneBeam);
    Work("ours", modify("profile", "HEA400"));
    Work("theirs", type("USER_FIELD_1", "primed"));
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
    EXPECT_EQ(FirstPart(), "HEA400 BEAM  S235JR primed");
    // Takes back what the import has brought, but not the HEA400, which was changed and saved here
    // before it.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(FirstPart(), "HEA400 BEAM  S235JR");
    ASSERT_TRUE(system.SaveModel());
    EXPECT_EQ(TakeIn("ours", "theirs"), "") << "what was undone is nobody's change";
    EXPECT_EQ(FirstPart(), "HEA400 BEAM  S235JR primed");

    Work("theirs", type("comment", "checked"));
    Work("ours", modify("name", "GIRDER"));
    EXPECT_EQ(TakeIn("theirs", "ours"), "");
    EXPECT_EQ(FirstPart(), "HEA400 GIRDER  S235JR primed checked");
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
    EXPECT_EQ(FirstPart(), "HEA400 GIRDER  S235JR primed checked");
    // Both have exchanged everything in the two imports before, so a further one finds nothing to
    // bring.
    EXPECT_EQ(TakeIn("ours", "theirs", true), "") << "nothing new";

    // Both change the profile, HEA500 here and HEA600 there, while the grade is changed here
    // alone. So the list has to name the profile and not the material. Which of the two profiles
    // is kept is left open by the checks.
    Work("ours", modify("profile", "HEA500") + '\n' + modify("material", "S355J2"));
    Work("theirs", modify("profile", "HEA600"));
    const std::string told = TakeIn("ours", "theirs");
    EXPECT_NE(told.find("Profile: HEA"), told.npos) << told;
    EXPECT_EQ(told.find("Material"), told.npos) << told;
    EXPECT_NE(FirstPart().find("GIRDER  S355J2"), std::string::npos) << "only what both have changed is at odds: " << FirstPart();
}

// Who has drawn a beam sends it, and changes it late. A file has no place for all that it is.
TEST_F(TwoOffices, KeepABeamAsItWasDrawnThoughTheOtherHasGotItByAFile) {
    // One text for both ways, as the dialogs for export and import differ only in their names.
    // What is exported is the selection, so the caller selects before it, and nothing is selected
    // afterwards.
    const auto exchange = [this](const std::string& way, const std::string& dialog) {
        return "action " + way + "\nset " + dialog + " type XML\nset " + dialog + " file " + system / "beam.xml" + "\npush " + dialog +
               " create_button\nclose " + dialog + "\naction UnselectAll\n";
    };
    const auto height = [] { return std::lround(models().GetReferenceLine(firstPart()).front().z); };
    Begin("");
    Work("ours", std::string(oneBeam) + "\naction SelectAll");
    // The order matters. The finish is set before the export and still doesn't arrive, as the
    // check of theirs shows by its two blanks. Profile and height are changed after it, so the
    // file has the beam as HEA300 at 3000, while the one here is an HEB300 at 3000 + 200 = 3200.
    Work("ours", modify("finish", "HDG") + "\naction SelectAll\n" + exchange("ExportParts", "macro_1000007") + modify("profile", "HEB300") +
                     '\n' + move("dz", 200));
    ASSERT_EQ(height(), 3200);
    Work("theirs", exchange("ImportParts", "macro_1000008"));
    ASSERT_EQ(FirstPart(), "HEA300 BEAM  S235JR");
    // The beam that theirs got by the file differs in profile, finish and height, but nobody has
    // changed it there. It has to be known as the same one and must not set back the one here.
    EXPECT_EQ(TakeIn("ours", "theirs", true), "");
    EXPECT_EQ(FirstPart(), "HEB300 BEAM HDG S235JR");
    EXPECT_EQ(height(), 3200);

    // Now there are real changes there. The finish is at odds, HDG here and GALV there, and that
    // of theirs is taken; the material was changed there alone and comes without an entry in the
    // list.
    Work("theirs", modify("material", "S355JR") + '\n' + modify("finish", "GALV"));
    const std::string told = TakeIn("ours", "theirs");
    EXPECT_NE(told.find("Finish: HDG"), told.npos) << told;
    EXPECT_EQ(told.find("Material"), told.npos) << told;
    EXPECT_EQ(FirstPart(), "HEB300 BEAM GALV S355JR");
    EXPECT_EQ(TakeIn("theirs", "ours"), "");
    EXPECT_EQ(FirstPart(), "HEB300 BEAM GALV S355JR");
    EXPECT_EQ(height(), 3200);
    // A beam that was not recognised would stand there twice, which the checks of the first part
    // alone wouldn't show.
    EXPECT_EQ(model::store::Db().Ids(DB_PART).size(), 1u);
}

// SDNF has neither GUIDs nor connections: these are plates and cuts to the other one.
TEST_F(TwoOffices, HaveOneFrameThoughTheOtherHasGotItByAFileWithoutGuids) {
    // The name of the format has blanks and brackets, so it goes into the script line in quotes.
    const auto exchange = [this](const std::string& way, const std::string& dialog) {
        return "action " + way + "\nset " + dialog + " type \"SDNF (steel detailing)\"\nset " + dialog + " file " + system / "frame.dat" +
               "\npush " + dialog + " create_button\nclose " + dialog + "\naction UnselectAll\n";
    };
    // Adds the profiles to the extents, so that a part replaced by another one of the same size
    // would show, too. The profile names can be counted in the same set, since no text of places
    // looks like one.
    const auto frame = [] {  // with bolts and cuts
        std::multiset<std::string> all = places();
        for (const int id : model::store::Db().Ids(DB_PART)) all.insert(model::store::Db().Get<db_part_s>(id)->profile);
        return all;
    };
    const std::string columns =
        "action ColumnProperties\nset column_attrib profile HEA200\nset column_attrib top 3600\n"
        "push column_attrib ok\nrun acmd_create_column \"\" pos#0:0:0\nrun acmd_create_column \"\" pos#6000:0:0\n";
    Begin("");
    Work("ours", columns + beam("IPE240", "0:0:3000;6000:0:3000") +
                     "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\n"
                     "action SelectAll\n" +
                     exchange("ExportParts", "macro_1000007"));
    const auto drawn = frame();
    // Two columns, the beam, and two parts made by the connections. They have to be there before
    // the exchange, or the comparison would say nothing about connections.
    ASSERT_EQ(model::store::Db().Ids(DB_PART).size(), 5u);
    Work("theirs", exchange("ImportParts", "macro_1000008"));
    EXPECT_EQ(TakeIn("ours", "theirs", true), "");
    EXPECT_EQ(frame(), drawn);

    // The model has to be open before the next line makes its script. Index 2 is the beam, which
    // comes after the two columns.
    Open("theirs");
    Work("theirs", modifyPart(2, "IPE270"));
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
    // Still five parts with one IPE270: the change has gone to the beam that is here, instead of
    // bringing the imported one as a sixth part.
    EXPECT_EQ(model::store::Db().Ids(DB_PART).size(), 5u);
    EXPECT_EQ(frame().count("IPE270"), 1u);
    const auto changed = frame();
    EXPECT_EQ(TakeIn("theirs", "ours"), "") << "with its bolts";
    EXPECT_EQ(frame(), changed);
}

TEST_F(TwoOffices, HaveABeamOnceThatHasGoneToTheOtherAndBackByFiles) {
    // Here the selection is part of the text, as the tests export whole models.
    const auto exchange = [this](const std::string& way, const std::string& dialog) {
        return "action SelectAll\naction " + way + "\nset " + dialog + " type \"SDNF (steel detailing)\"\nset " + dialog + " file " +
               system / "beams.dat" + "\npush " + dialog + " create_button\nclose " + dialog + "\naction UnselectAll\n";
    };
    Begin("");
    Work("ours", beam("IPE240", "0:0:3000;6000:0:3000") + exchange("ExportParts", "macro_1000007"));
    Work("theirs", exchange("ImportParts", "macro_1000008") + exchange("ExportParts", "macro_1000007"));
    // The office that has drawn the beam reads it back from the file that the other one has
    // written. After that a beam could be there twice by the file or by the merge, and the loop
    // below checks both directions for one.
    Work("ours", exchange("ImportParts", "macro_1000008"));
    for (const auto& [into, from] : {std::pair("ours", "theirs"), {"theirs", "ours"}}) {
        EXPECT_EQ(TakeIn(into, from), "") << into;
        EXPECT_EQ(model::store::Db().Ids(DB_PART).size(), 1u) << into;
    }
}

TEST_F(TwoOffices, HearOfABeamThatTheOtherHasDeletedThoughHeHadGotItByAFile) {
    const auto exchange = [this](const std::string& way, const std::string& dialog) {
        return "action SelectAll\naction " + way + "\nset " + dialog + " type \"SDNF (steel detailing)\"\nset " + dialog + " file " +
               system / "beams.dat" + "\npush " + dialog + " create_button\nclose " + dialog + "\naction UnselectAll\n";
    };
    Begin("");
    Work("ours",
         beam("IPE240", "0:0:3000;6000:0:3000") + beam("IPE270", "0:0:4000;6000:0:4000") + exchange("ExportParts", "macro_1000007"));
    // The file is read and saved in one piece of work and the deletion follows in another one, so
    // the model has been stored with both beams before one goes.
    Work("theirs", exchange("ImportParts", "macro_1000008"));
    Work("theirs", "objects FIRST\naction DeleteSelected");
    // The beam came there by a file and was deleted there, and the import has to ask about the one
    // here. With answer 1 one of the two beams is left, and the log of changes counts and names
    // the deletion.
    system.Answer("deleted from the other model", 1);
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
    EXPECT_EQ(model::store::Db().Ids(DB_PART).size(), 1u);
    const std::string changes = readFile(system / "ours/logs/sharing_changes.log");
    EXPECT_NE(changes.find("deleted: 1"), changes.npos) << changes;
    EXPECT_NE(changes.find("deleted by the import"), changes.npos) << changes;
}

TEST_F(TwoOffices, KeepTheLastOfTwoBeamsInOnePlaceThoughEachHasDeletedThatOfTheOther) {
    Begin(beam("IPE160", "0:5000:0;6000:5000:0"));
    // Rounds the present time up to the next full second and waits for it, so that whatever is
    // changed afterwards has a later date than what was changed before.
    const auto untilNextSecond = [] {  // changes are dated by it
        std::this_thread::sleep_until(std::chrono::ceil<std::chrono::seconds>(std::chrono::system_clock::now()));
    };
    const std::string place = "0:0:3000;6000:0:3000";
    Work("ours", beam("IPE200", place));
    Work("theirs", beam("IPE300", place));
    untilNextSecond();
    TakeIn("ours", "theirs");
    untilNextSecond();
    TakeIn("theirs", "ours");
    const auto withProfile = [](const std::string& profile) {
        Ids_t parts = model::store::Db().Ids(DB_PART);
        std::erase_if(parts, [&profile](int id) { return model::store::Db().Get<db_part_s>(id)->profile != profile; });
        return parts;
    };
    // Each office with the profile that the other one has drawn. After the two imports both models
    // hold both beams, and each office deletes the other's: ours the IPE300, theirs the IPE200.
    const std::pair<std::string, std::string> offices[]{{"ours", "IPE300"}, {"theirs", "IPE200"}};
    for (const auto& [model, other] : offices) {
        untilNextSecond();
        Open(model);
        ASSERT_EQ(withProfile(other).size(), 1u) << model;
        // The id is read from the model opened two lines above, before Work opens it again.
        Work(model, "objects " + std::to_string(withProfile(other).front()) + "\naction DeleteSelected");
    }
    // If both deletions were simply carried over, no beam would be left in that place. Each side
    // has to keep the one that it has drawn itself, leave the other one deleted and have its own
    // selected after the import.
    for (const auto& [model, other] : offices) {
        untilNextSecond();
        system.Answer("deleted from this one", 1);
        TakeIn(model, model == "ours" ? "theirs" : "ours");
        const Ids_t own = withProfile(model == "ours" ? "IPE200" : "IPE300");
        ASSERT_EQ(own.size(), 1u) << model;
        EXPECT_TRUE(withProfile(other).empty()) << model;
        EXPECT_EQ(selt_get_selected_ids(), own) << model;
    }
}

// Both have a magnetic grid. Theirs has a higher storey, ours a wider bay since: what comes again is known, and stays where it is.
TEST_F(TwoOffices, TakeNothingInTwice) {
    // A storey at 5000 with a slab, a plate, a beam by three points and a straight one in it, and
    // a column below. The magnetic grid takes them along when its lines move.
    Begin(grid("dia_grid_zcoord", "\"0 5000\"") + '\n' + grid("chkbutMagnetic_1", "1") + '\n' +
          "action CreateConcreteSlab\nkeyin 6000,0,5000\nkeyin 12000,0,5000\nkeyin 12000,6000,5000\nkeyin 6000,6000,5000\n"
          "keyin 6000,0,5000\naction Interrupt\n"
          "action CreateContourPlate\nkeyin 6000,0,5000\nkeyin 12000,0,5000\nkeyin 12000,6000,5000\nkeyin 6000,0,5000\naction Interrupt\n"
          "run acmd_create_part_by_three_points beam pos#6000:0:5000;9000:0:4000;12000:0:5000\n"
          "run acmd_create_part_by_two_points beam pos#6000:6000:5000;12000:6000:5000\n"
          "run acmd_create_column \"\" pos#6000:6000:0");
    Work("theirs", grid("dia_grid_zcoord", "\"0 5400\""));
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
    // Sets the first bay to 9000, after the higher storey has come in. The import that follows is
    // the same as before, and must neither bring the old bay back nor move anything once more.
    Work("ours", grid("dia_grid_xcoord", "\"0 9000 4*6000\""));
    const auto before = places();
    // With fewer than five boxes the comparisons below would say little, even if they held.
    ASSERT_GE(before.size(), 5u);
    EXPECT_EQ(TakeIn("ours", "theirs", true), "");
    EXPECT_EQ(places(), before);
    Work("theirs", "run acmd_create_part_by_two_points beam pos#0:0:0;3000:0:0");
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
    const auto after = places();
    // The third import brings a beam, so the sets are no longer equal. What stood here before has
    // to be among them still.
    for (const std::string& one : before) EXPECT_TRUE(after.contains(one)) << one;
}

// One of them lowers the eaves to just above the beam between the columns, and makes the wall thicker. The second time something has been
// done here, too.
TEST_F(TwoOffices, LeaveInPlaceWhatTheOtherOneHasLeftThere) {
    // FIRST is the wall, as it is drawn before the columns and the beam. The wall is changed ahead
    // of the eaves, and both belong to one saved state.
    const auto change = [](const std::string& wall, const std::string& eaves) {
        return "objects FIRST\naction ConcretePanelProperties\nset diaConcretePanel profile " + wall +
               "\npush diaConcretePanel modify\npush diaConcretePanel cancel\n" + grid("dia_grid_zcoord", "\"0 " + eaves + '"');
    };
    Begin(grid("dia_grid_zcoord", "\"0 7400\"") + '\n' + grid("chkbutMagnetic_1", "1") +
          "\naction ConcretePanelProperties\nset diaConcretePanel profile 7400*200\npush diaConcretePanel ok\n"
          "action CreateConcretePanel\nkeyin 12000,0,0\nkeyin 18000,0,0\nkeyin 18000,0,0\naction Interrupt\n" +
          beam("HEA320", "0:0:0;0:0:7400") + beam("HEA320", "0:6000:0;0:6000:7400") + beam("HEA140", "0:0:6500;0:6000:6500"));
    Work("theirs", change("7400*250", "7000"));
    const auto first = places();
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
    // Nothing was done here since the copy, so the result has to be the same as theirs, box by
    // box.
    EXPECT_EQ(places(), first);

    Work("ours", beam("HEA140", "24000:0:0;24000:6000:0"));
    // The HEA140 lies at 6500 and is 133 high, so its top is at about 6567, and the storey comes
    // down to 6700, just above it. The beam must not be drawn along with the line.
    Work("theirs", change("7000*300", "6700"));
    const auto second = places();
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
    const auto ours = places();
    // Ours has a beam more by now, so theirs has to be contained in it. The algorithm needs sorted
    // ranges, which a multiset gives, and it counts equal boxes as often as they occur.
    EXPECT_TRUE(std::ranges::includes(ours, second)) << testing::PrintToString(ours) << testing::PrintToString(second);
}

// The copy is older than the storey here. It brings one column, and the lines take all back to where it stands.
TEST_F(TwoOffices, AreToldOnlyWhatAnImportHasChanged) {
    const std::string column = "run acmd_create_column \"\" pos#";
    Begin(grid("dia_grid_zcoord", "\"0 3300\"") + '\n' + grid("chkbutMagnetic_1", "1") +
          "\naction ColumnProperties\nset column_attrib top 3300\npush column_attrib ok\n" + column + "0:0:0\n" + column + "6000:0:0\n" +
          beam("IPE200", "0:0:3300;6000:0:3300"));
    // The storey is lowered to 3000 here alone; theirs still has 3300 when it adds its column.
    // After the import all that stood at the new height has to stand there, with the column in
    // addition.
    Work("ours", grid("dia_grid_zcoord", "\"0 3000\""));
    const auto before = places();
    Work("theirs", column + "12000:0:0");
    TakeIn("ours", "theirs");
    const auto after = places();
    EXPECT_TRUE(std::ranges::includes(after, before));
    EXPECT_GT(after.size(), before.size());
    const std::string list = system / "ours/logs/sharing_changes.log";
    // A log that was not written counts as empty. Objects that were moved on the way and came back
    // to their place must not be listed as changed.
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "changed by the import", fs::exists(list) ? readFile(list) : "");
}

// Here a girder ends at the wall, and there that has got thicker.
TEST_F(TwoOffices, HaveTheBasePlateOfAGirderAtTheFaceOfTheWall) {
    // The wall is 200 thick and stands on the line y = 0, so its face is at 100, where the girder
    // of ours starts.
    Begin(
        "action ConcretePanelProperties\nset diaConcretePanel profile 3000*200\npush diaConcretePanel ok\n"
        "action CreateConcretePanel\nkeyin 0,0,0\nkeyin 6000,0,0\nkeyin 6000,0,0\naction Interrupt");
    Work("ours", beam("IPE300", "3000:100:2000;3000:4000:2000") +
                     "action \"Detail 1101\"\npick \"View_01 window_1\" 3000 2000 2000\nkeyin 3000,100,2000\naction Interrupt");
    // The thicker wall of 260 has its face at 130. The plate, which was made at 100, has to follow
    // there in both directions of the exchange.
    Work("theirs",
         "objects FIRST\naction ConcretePanelProperties\npush diaConcretePanel get\nset diaConcretePanel profile 3000*260\n"
         "push diaConcretePanel modify\npush diaConcretePanel cancel");
    for (const auto& [model, other] : {std::pair("ours", "theirs"), {"theirs", "ours"}}) {
        TakeIn(model, other);
        const Ids_t parts = model::store::Db().Ids(DB_PART);
        // The parts made by a connection have a father, while wall and girder have none. So the
        // first one with a father is the plate.
        const auto plate = std::ranges::find_if(parts, [](int id) { return model::store::Db().Find(id)->father != 0; });
        ASSERT_NE(plate, parts.end()) << model;
        geometry::Extrema_c box;
        ASSERT_TRUE(models().GetExtrema(*plate, 0, box));
        EXPECT_NEAR(box.min.y, 130, 1) << model;
    }
}

TEST_F(TwoOffices, KeepTheirChangeThoughTheOtherHasUndoneItsImport) {
    Begin(oneBeam);
    Work("theirs", move("dz", 200));
    const auto theirs = places();
    // The steps of TakeIn are written out here, so that the import is undone before the model is
    // saved. TakeIn would save in between.
    Open("ours");
    system.Answer("After an import", 1);
    drive::AnswerFile("Browse for the model folder", system / "theirs");
    ASSERT_TRUE(drive::RunAction("ImportModelFile"));
    ASSERT_EQ(places(), theirs);
    ASSERT_TRUE(drive::RunAction("Undo"));
    ASSERT_NE(places(), theirs);
    ASSERT_TRUE(system.SaveModel());
    // Ours has the beam at its old height again, but by an undo, not by a change of its own.
    // Theirs must keep the move and be told that there is nothing to import.
    EXPECT_EQ(TakeIn("theirs", "ours", true), "");
    EXPECT_EQ(places(), theirs);
}

TEST_F(TwoOffices, GetFiltersThatOnlyOneHasSaved) {
    Begin(oneBeam);
    // The content of each file is its own path, so that reading it shows where it came from. Own
    // is saved on both sides and Rail in theirs alone.
    for (const char* file : {"ours/attributes/Own.SObjGrp", "theirs/attributes/Own.SObjGrp", "theirs/attributes/Rail.SObjGrp"}) {
        fs::create_directories(fs::path(system / file).parent_path());
        writeFile(system / file, file);
    }
    TakeIn("ours", "theirs");
    EXPECT_EQ(readFile(system / "ours/attributes/Rail.SObjGrp"), "theirs/attributes/Rail.SObjGrp");
    EXPECT_EQ(readFile(system / "ours/attributes/Own.SObjGrp"), "ours/attributes/Own.SObjGrp") << "each keeps its own";
}

// Both have made a phase 2 of their own after the copy. The one that comes in gets a free number,
// and what was once agreed on has to hold for later imports.
TEST_F(TwoOffices, KeepTheNumbersOfTheirPhases) {
    Begin(oneBeam);
    Work("ours", newPhase("Stairs", 3000));
    Work("theirs", newPhase("Tower", 5000));
    const std::string told = TakeIn("ours", "theirs");
    EXPECT_NE(told.find("Phase: 2 -> 3"), told.npos) << told;
    // Phase 1 with the common beam, Stairs as the current one, and Tower moved from 2 to 3.
    const std::string ours = "1 Phase 1 1|2@Stairs 1|3 Tower 1|";
    EXPECT_EQ(Phases(), ours);

    // Answer 2 declines to give Tower the number that it has got in ours. So Tower stays 2 and
    // Stairs comes as 4; the 3, which is Tower in ours, is left out here.
    system.Answer("Tower: 2 -> 3", 2);
    const std::string back = TakeIn("theirs", "ours");
    EXPECT_NE(back.find("Phase: 2 -> 4"), back.npos) << back;
    const std::string theirs = "1 Phase 1 1|2@Tower 1|4 Stairs 1|";
    EXPECT_EQ(Phases(), theirs) << "lists that are out tell 2";
    // Further imports in both directions must find nothing new and leave both numberings as they
    // are, though they differ.
    EXPECT_EQ(TakeIn("ours", "theirs", true), "");
    EXPECT_EQ(Phases(), ours);
    EXPECT_EQ(TakeIn("theirs", "ours", true), "");
    EXPECT_EQ(Phases(), theirs);
}

TEST_F(TwoOffices, MayAgreeOnTheNumbersOfTheirPhases) {
    Begin(oneBeam);
    Work("ours", newPhase("Stairs", 3000));
    Work("theirs", newPhase("Tower", 5000));
    TakeIn("ours", "theirs");
    // With answer 1 theirs takes over the numbers of ours: Tower goes from 2 to 3 and stays the
    // current phase, so that Stairs can keep 2. Both then differ only in which phase is current.
    system.Answer("Tower: 2 -> 3", 1);
    const std::string back = TakeIn("theirs", "ours");
    EXPECT_NE(back.find("Phase: 2 -> 3"), back.npos) << back;
    EXPECT_EQ(Phases(), "1 Phase 1 1|2 Stairs 1|3@Tower 1|") << "as the first import has numbered them";
    EXPECT_EQ(TakeIn("ours", "theirs", true), "");
    EXPECT_EQ(Phases(), "1 Phase 1 1|2@Stairs 1|3 Tower 1|");
}

TEST_F(TwoOffices, AreToldWhereEachHasPutABeamIntoAnotherPhase) {  // one of them with all that is there, the grid, too
    Begin(oneBeam + std::string("\naction PhaseManager\npush diaPhaseManager butAddPhase\npush diaPhaseManager butAddPhase\n"
                                "push diaPhaseManager butOk"));
    // The text starts with the line that selects, so that it can be used for one beam as well as
    // for all objects. The phase is named by its row in the table.
    const auto put = [](const std::string& objects, int phase) {
        return objects + "\naction PhaseManager\nselect diaPhaseManager tablePhases " + std::to_string(phase) +
               "\npush diaPhaseManager butModifyObjects\npush diaPhaseManager butOk";
    };
    Work("ours", put("action SelectAll", 2));
    Work("theirs", put("objects FIRST", 3));
    const std::string told = TakeIn("ours", "theirs");
    EXPECT_NE(told.find("Phase"), told.npos) << told << Phases();
}

// A line goes out by a metre: one types that into the grid, the other one moves his column there.
TEST_F(TwoOffices, HaveMovedAColumnToTheSamePlace) {
    Begin(grid("chkbutMagnetic_1", "1") + "\nrun acmd_create_part_by_two_points beam pos#12000:0:0;12000:0:3000");
    // The third line goes from 12000 to 6000 + 7000 = 13000 and takes the column along. The other
    // office moves the column by 1000, so both have changed it, but to the same result, which is
    // no conflict.
    Work("ours", grid("dia_grid_xcoord", "\"0 6000 7000 3*6000\""));
    const auto both = places();
    Work("theirs", move("dx", 1000));
    EXPECT_EQ(TakeIn("theirs", "ours"), "");
    EXPECT_EQ(places(), both);
    TakeIn("ours", "theirs", true);
    EXPECT_EQ(places(), both);
}

TEST_F(TwoOffices, HaveNoConflictOverWhatOnlyOneHasChangedSinceTheyLastMet) {
    Begin(grid("chkbutMagnetic_1", "1") + "\nrun acmd_create_part_by_two_points beam pos#12000:0:0;12000:0:3000");
    const auto add = [](int z) { return tools::FormatText("run acmd_create_part_by_two_points beam pos#0:0:%d;0:5000:%d", z, z); };
    // The third line is at 2 * 6500 = 13000 now, so the grid and the column are changed here.
    // Theirs only adds a beam.
    Work("ours", grid("dia_grid_xcoord", "\"0 2*6500 3*6000\""));
    Work("theirs", add(0));
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
    EXPECT_EQ(TakeIn("theirs", "ours"), "");
    // Now theirs changes the grid that ours had changed in the round before. As both have met
    // since, that older change must not count as one against it.
    Work("theirs", grid("dia_grid_zcoord", "\"0 3900 3600\""));
    Work("ours", add(1000));
    EXPECT_EQ(TakeIn("theirs", "ours"), "");
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
}

TEST_F(TwoOffices, GetAConnectionAsTheOtherOneHasItNow) {  // without the plates and cuts that it had before
    // The beam is the first part, and its lower edge is at 3120 - 120 = 3000, on top of both
    // columns. So the change of its profile in theirs makes both connections build anew.
    Begin(beam("IPE240", "0:0:3120;5000:0:3120") + beam("HEA200", "0:0:0;0:0:3000") + beam("HEA200", "5000:0:0;5000:0:3000") +
          "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll");
    Work("theirs", modify("profile", "HEA260"));
    ASSERT_EQ(model::store::Db().Ids(DB_JOINT).size(), 2u);
    const auto theirs = places();
    TakeIn("ours", "theirs");
    // If plates or cuts of the old connection were left beside the new ones, there would be more
    // boxes here than in theirs.
    EXPECT_EQ(places(), theirs);
}

// The joist on the other side of the girder has gone. Both build the connection of the one that is left, and their copies cross.
TEST_F(TwoOffices, HaveOneConnectionInItsPlaceHoweverOftenTheirCopiesCross) {
    Begin(beam("IPE360", "0:6000:5000;6000:6000:5000") + beam("IPE160", "3000:0:5000;3000:6000:5000") +
          beam("IPE160", "3000:6000:5000;3000:12000:5000") +
          "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll");
    // Needed for the id in the next line. Index 1 is the joist on the near side, drawn right after
    // the girder.
    Open("ours");
    Work("ours", "objects " + std::to_string(model::store::Db().Ids(DB_PART).at(1)) + "\naction DeleteSelected");
    ASSERT_EQ(model::store::Db().Ids(DB_SCREW).size(), 1u);
    const auto frame = places();
    // The identities of all that has a father, which is what the connections have made. Boxes
    // alone would not show whether both offices hold the same pieces or equal ones of their own.
    const auto guids = [] {
        std::set<std::string> all;
        for (const int id : model::store::Db().Ids()) {
            const auto& row = *model::store::Db().Find(id);
            if (row.father) all.insert(row.guid.Text());
        }
        return all;
    };
    for (const std::string mail : {"first ", "second ", "third "}) {
        std::vector<std::set<std::string>> pieces;
        Cross(mail, [&](const std::string& model, const std::string& sent) {
            if (mail == "first ") system.Answer("Deleted objects", 1);
            // At the third exchange both have the same already, so that nothing may be imported
            // any more. The boxes have to be right after each of them.
            TakeIn(model, sent, mail == "third ");
            EXPECT_EQ(places(), frame) << mail << model;
            pieces.push_back(guids());
        });
        // In the first exchange both still bring what they have built themselves. From the second
        // one on, the pieces of ours, taken first, and those of theirs have to be the same by
        // identity.
        if (mail != "first ") {
            EXPECT_EQ(pieces[0], pieces[1]) << mail;
        }
    }
}

// They know that from their first exchange, in which each has given its beams the names of the other one.
TEST_F(TwoOffices, ChangeTheSameBeamAfterBothHaveDrawnIt) {
    Begin("");
    // The beams are drawn twice, not copied, so the offices start with objects of their own in
    // equal places. The first exchange brings nothing new, but from then on a change in one model
    // has to find its beam in the other.
    for (const char* const model : {"ours", "theirs"})
        Work(model, beam("IPE240", "0:0:0;5000:0:0") + beam("IPE200", "0:1000:0;5000:1000:0") + beam("IPE160", "0:2000:0;5000:2000:0"));
    Cross("first ", [this](const std::string& model, const std::string& sent) { TakeIn(model, sent, true); });
    Open("ours");
    Work("ours", modifyPart(1, "IPE300"));
    Open("theirs");
    // Theirs raises the first beam by 400 and removes the last one, while ours has changed the
    // profile of the second. No beam is touched by both.
    Work("theirs",
         "objects FIRST\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 400\npush Move dia_move_apply\n"
         "push Move dia_move_ok\nobjects " +
             std::to_string(model::store::Db().Ids(DB_PART).back()) + "\nkey 46");
    Cross("second ", [this](const std::string& model, const std::string& sent) {
        system.Answer("Deleted objects", 1);
        EXPECT_EQ(TakeIn(model, sent), "");
        std::set<std::string> beams;
        for (const int id : model::store::Db().Ids(DB_PART)) {
            const auto& part = *model::store::Db().Get<db_part_s>(id);
            beams.insert(part.profile + ' ' + std::to_string(std::lround(model::store::Db().Get<db_point_s>(part.start)->p.z)));
        }
        // The moved beam, the changed one, and no IPE160. A beam that wasn't recognised would be
        // there in its old state as well.
        EXPECT_EQ(beams, (std::set<std::string>{"IPE240 400", "IPE300 0"})) << model;
    });
}

TEST_F(TwoOffices, HaveTheBeamsOfAnEngineerOnceWhenHisNextFileComes) {
    const auto file = [this](const std::string& action, const std::string& dialog, const std::string& name) {
        return "action UnselectAll\naction SelectAll\naction " + action + "\nset " + dialog + " file " + (system / name) + "\npush " +
               dialog + " create_button\naction UnselectAll";
    };
    Begin("");
    fs::copy(system / "ours", system / "engineer", fs::copy_options::recursive);
    // The first file has two beams. The second is written after the first beam has become an
    // IPE300, so it has one known beam in a new state.
    Work("engineer", beam("IPE240", "0:0:0;5000:0:0") + beam("IPE200", "0:1000:0;5000:1000:0") +
                         file("ExportParts", "macro_1000007", "first.dat") + '\n');
    Work("engineer", modify("profile", "IPE300") + '\n' + file("ExportParts", "macro_1000007", "next.dat"));
    for (const char* const model : {"ours", "theirs"}) Work(model, file("ImportParts", "macro_1000008", "first.dat"));
    // After the merge each office reads the next file. The beam of the engineer has to be found
    // again although it came by a file and then went through a merge: two profiles remain, without
    // the IPE240.
    Cross("mailed ", [&](const std::string& model, const std::string& sent) {
        TakeIn(model, sent, true);
        Play(file("ImportParts", "macro_1000008", "next.dat"));
        std::multiset<std::string> profiles;
        for (const int id : model::store::Db().Ids(DB_PART)) profiles.insert(model::store::Db().Get<db_part_s>(id)->profile);
        EXPECT_EQ(profiles, (std::multiset<std::string>{"IPE200", "IPE300"})) << model;
    });
}

TEST_F(TwoOffices, BuildWhatOneHasMadeOfProfilesGradesAndBoltsOfItsOwn) {
    Begin(connectedJoist);
    // All catalogs are written while no model is open, and stand in the folder of theirs alone.
    // Ours has to get the new entries by the import.
    GiveTheirs("profdb.bin", "profile\":\"IPE200", "MONO200");
    GiveTheirs("matdb.bin", "material\":\"S235JR", "S240");
    GiveTheirs("assdb.db", "assembly\":\"4017-8.8", "OWN-8.8");
    fs::copy(runFolder() + "/catalogs/screwdb.db", system / "theirs/screwdb.db");
    // Returns a copy of the row, so that it can be read after the store has changed.
    const auto bolts = [] { return *model::store::Db().Get<db_bolt_s>(model::store::Db().Ids(DB_SCREW).front()); };
    const auto status = [] { return models().GetJointStatus(model::store::Db().Ids(DB_JOINT).front()); };
    Open("theirs");
    // The joist gets the profile and the grade, the bolts their standard, all from entries that
    // ours doesn't know. The connection has to be built in theirs before, or the comparison of
    // places would prove nothing.
    Work("theirs", modify("profile", "MONO200") + '\n' + modify("material", "S240") + "\nobjects " + std::to_string(bolts().id) +
                       "\naction BoltProperties\npush screw_attrib get\nset screw_attrib sp_standard OWN-8.8\n"
                       "push screw_attrib modify\npush screw_attrib cancel");
    ASSERT_EQ(status(), 0);
    const auto theirs = places();
    TakeIn("ours", "theirs");
    EXPECT_EQ(places(), theirs);
    EXPECT_EQ(status(), 0);
    EXPECT_EQ(FirstPart(), "MONO200 BEAM  S240");
    EXPECT_EQ(bolts().standard, "OWN-8.8");
    // The entries must not come unnoticed: a dialog names them.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Material S240, Bolt standard OWN-8.8", drive::Dump("Taken entries dialog"));
}

TEST_F(TwoOffices, GetAConnectionOnceItsProfileIsInTheCatalog) {
    Begin(connectedJoist);
    GiveTheirs("profdb.bin", "profile\":\"IPE200", "MONO200");
    Work("theirs", modify("profile", "MONO200"));
    const auto theirs = places();
    // Without the file the import finds no entry to take, so the connection can't be built here:
    // its status is 2, where it is 0 for one that stands.
    fs::remove(system / "theirs/profdb.bin");  // their firm keeps its catalogs for itself
    Work("ours", modify("finish", "PAINT"));
    system.Answer("could not be built", 1);
    TakeIn("ours", "theirs");
    const auto status = [] { return models().GetJointStatus(model::store::Db().Ids(DB_JOINT).front()); };
    EXPECT_EQ(status(), 2);
    // Copies the IPE200 in the catalog dialog and names the copy MONO200. Without another import
    // the connection has to be built as soon as the profile is known, and to fill the same places
    // as in theirs.
    Play(
        "action ProfileCatalog\ntree diaModifyProfileDialog treeProfileControl open \"I profiles\"\n"
        "tree diaModifyProfileDialog treeProfileControl open \"I profiles/IPE\"\n"
        "tree diaModifyProfileDialog treeProfileControl select \"I profiles/IPE/IPE200\"\nopenpopup diaModifyProfileDialog "
        "treeProfileControl\npopup \"Copy profile\"\nset diaModifyProfileDialog txtFldProfileName MONO200\n"
        "push diaModifyProfileDialog butUpdate\npush diaModifyProfileDialog ok\npush diaProfileDatabaseSave butYes");
    EXPECT_EQ(status(), 0);
    EXPECT_EQ(places(), theirs);
}

TEST_F(TwoOffices, MakeConnectionsForTheSizesOfTheirOwnProfiles) {
    const std::string joistBetweenBeams = beam("IPE240", "0:0:0;6000:0:0") + beam("IPE240", "0:3000:0;6000:3000:0") +
                                          beam("IPE140", "3000:0:50;3000:3000:50") +
                                          "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\n"
                                          "push diaAutoConnection close\naction UnselectAll";
    Begin("");
    std::string catalog = readFile(runFolder() + "/catalogs/profdb.bin");
    const std::string size = "\"FLANGE_THICKNESS\":";
    // Puts a digit in front of the thickness in the text of the catalog, in the first such value
    // behind IPE240. The file stays readable and the flange gets 10 mm thicker.
    catalog.insert(catalog.find(size, catalog.find("\"IPE240\"")) + size.size(), "1");  // 19.8 mm
    std::ofstream(system / "theirs/profdb.bin") << catalog;
    Work("theirs", joistBetweenBeams);
    const auto theirs = places();
    // The profile is known here by its name, so the sizes of ours hold. The connection is made for
    // the thinner flange, and its notches must not be those of theirs.
    TakeIn("ours", "theirs");
    const auto ours = places();
    EXPECT_NE(ours, theirs) << "their notches are deeper";
    // Draws the same again from nothing, with the catalog of ours, as the measure of what the
    // import should have given.
    Play("action SelectAll\naction DeleteSelected\n" + joistBetweenBeams);
    EXPECT_EQ(ours, places()) << "as if all had been made here";
    // Once its own catalog is gone, theirs has the common sizes as well, and the connections have
    // to follow them on opening.
    fs::remove(system / "theirs/profdb.bin");
    Open("theirs");
    EXPECT_EQ(ours, places()) << "whoever opens the whole model has his own sizes, too";
}

TEST_F(TwoOffices, KeepSteelThatOneHasLockedAfterItsBayGotWider) {
    Begin(beam("HEA300", "0:0:3000;6000:0:3000") + grid("chkbutMagnetic_1", "1"));
    // The bay is widened before the beam is locked. The import has to bring both: the end at 7000
    // instead of 6000, and the lock, which must not keep the beam from getting there.
    Work("theirs", grid("dia_grid_xcoord", "\"0 7000 4*6000\"") + "\nobjects FIRST\naction LockObjects");
    Work("ours", beam("HEA200", "0:5000:3000;0:9000:3000"));
    TakeIn("ours", "theirs");
    EXPECT_EQ(models().GetReferenceLine(firstPart()).back().x, 7000);
    bool isLocked = false;
    EXPECT_TRUE(models().IsObjectLocked(firstPart(), isLocked) && isLocked);
}

TEST_F(TwoOffices, HaveAnAnnexWithItsLinesThoughOnlyOneGridIsMagnetic) {
    const auto bays = [](const std::string& lines) { return grid("dia_grid_xcoord", '"' + lines + '"') + '\n'; };
    // The column stands on the second line, at 15000, before the copies part. The grid isn't
    // magnetic yet.
    Begin(bays("0 15000") +
          "action ColumnProperties\nset column_attrib profile HEA300\npush column_attrib ok\naction CreateColumn\n"
          "keyin 15000,0\naction Interrupt");
    Work("theirs", bays("0 15000 6000") + beam("IPE300", "17000:0:3300;17000:6000:3300") +
                       "action ConcreteSlabProperties\nset diaConcreteSlab position_depth Front\npush diaConcreteSlab ok\n"
                       "action CreateConcreteSlab\nkeyin 15200,0,3300\nkeyin 21000,0,3300\nkeyin 21000,6000,3300\nkeyin 15200,6000,3300\n"
                       "keyin 15200,0,3300\naction Interrupt");
    // The grid is made magnetic first, so that the column goes along when the line is set to
    // 16000.
    Work("ours", grid("chkbutMagnetic_1", "1") + '\n' + bays("0 16000"));
    Open("ours");
    // Runs the import by script lines and takes what the program has told meanwhile, which has to
    // be nothing.
    EXPECT_EQ(Told("answer \"After an import\" 1\nfile Browse " + (system / "theirs") + "\naction ImportModelFile"), "")
        << "all stand to each other as they did";
    std::multiset<int> places;
    for (const int id : model::store::Db().Ids(DB_PART))
        if (geometry::Extrema_c box; models().GetExtrema(id, 0, box)) places.insert(int(std::lround((box.min.x + box.max.x) / 2)));
    // All three are 1000 further than in theirs: the column from 15000 to 16000, the beam from
    // 17000 to 18000, and the slab, whose middle was (15200 + 21000) / 2 = 18100, to 19100.
    EXPECT_EQ(places, (std::multiset<int>{16000, 18000, 19100}));
}

TEST_F(TwoOffices, AreToldOfAttributesThatNoDialogShows) {
    Begin(oneBeam);
    // Declares the attribute in the folder of theirs alone and before the model is opened. So ours
    // gets a value for which it has no field, and has to name it.
    std::ofstream(system / "theirs/objects.inp")
        << R"(beam(0, "Beam") { tab_page("Lot", "Lot", 40) { attribute("KAP_LOT", "Lot", string, "%s", no, none, "0.0", "0.0", 374, 8, 260) { value("", 0) } } })";
    Work("theirs", type("KAP_LOT", "7"));
    TakeIn("ours", "theirs");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "KAP_LOT (1)", drive::Dump("Undeclared attributes dialog"));
}

// Each hangs a joist into some of three equal beams, the other one into two of them, and numbers.
TEST_F(TwoOffices, KeepTheMarksOfTheSameBeamsAndTellThoseOfOthers) {
    const std::string connect =
        "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified\n";
    Begin(beam("IPE240", "0:0:0;5000:0:0") + beam("IPE240", "0:2000:0;5000:2000:0") + beam("IPE240", "0:4000:0;5000:4000:0") +
          "action NumberModified\naction SelectAll\naction CreateAssemblyDrawings\naction CreateSinglePartDrawings");
    // The joist ends at the beam at 4000, which gets a mark of its own by the holes. Theirs hangs
    // its joist between the beams at 2000 and 4000, so both have changed the latter.
    Work("ours", beam("IPE160", "3000:6000:0;3000:4000:0") + connect + "action SelectAll\naction CreateAssemblyDrawings");
    // changes are dated by the second, and two offices hardly change one beam within the same
    std::this_thread::sleep_until(std::chrono::ceil<std::chrono::seconds>(std::chrono::system_clock::now()));
    Work("theirs", "action PartProperties\nset part_attrib assembly_number_prefix J\npush part_attrib ok\n" +
                       beam("IPE160", "1500:2000:0;1500:4000:0") + connect);
    const auto marks = [](double y) {
        std::string text;
        for (const int id : model::store::Db().Ids(DB_PART)) {
            const auto& part = *model::store::Db().Get<db_part_s>(id);
            model::Position_s own, whole;
            // The profile has to be asked for, too, because the joist of theirs starts at y = 2000
            // as well. The coordinates are typed in as whole numbers, so that comparing them
            // exactly is enough.
            if (part.profile == "IPE240" && model::store::Db().Get<db_point_s>(part.start)->p.y == y && models().GetPosition(id, own) &&
                models().GetPosition(part.assembly, whole))
                text = own.text + ' ' + whole.text;
        }
        return text;
    };
    const std::string list = TakeIn("ours", "theirs");
    EXPECT_EQ(marks(4000), "P\\2 A\\2") << list;
    // In theirs P\2 was the mark of the beam at 2000. The first three characters are its part mark
    // here, as long as the number has one digit, and the list has to lead from one to the other.
    EXPECT_NE(list.find("P\\2 -> " + marks(2000).substr(0, 3)), std::string::npos) << list;
    // Empties the log, so that what is read below was told by this numbering and not by the
    // import.
    system.TakeLog();
    Play("action NumberModified");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "J\\1", system.TakeLog()) << "nobody has drawn it yet";
    const std::string ours = marks(0) + marks(2000) + marks(4000);
    ASSERT_TRUE(system.SaveModel());
    TakeIn("theirs", "ours");
    Play("action NumberModified");
    EXPECT_EQ(marks(0) + marks(2000) + marks(4000), ours);
}

// One beam gets another profile there and another grade here. Here the mark that it has there is that of another beam.
TEST_F(TwoOffices, AreToldWhatThePrintsOfTheOtherOneMeanHere) {
    Begin(beam("IPE240", "0:0:0;5000:0:0") + beam("IPE240", "0:2000:0;5000:2000:0") + "action NumberModified");
    Work("theirs", modify("profile", "IPE300") + "\naction NumberModified");
    // Numbers twice: the IPE160 takes P\2 first, so that the changed beam gets P\3. In theirs the
    // same beam is P\2.
    Work("ours",
         beam("IPE160", "0:4000:0;5000:4000:0") + "action NumberModified\n" + modify("material", "S355JR") + "\naction NumberModified");
    const std::string list = TakeIn("ours", "theirs");
    // The list has to read from the prints of theirs to the marks of ours. The other direction
    // would send the reader to a wrong beam.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P\\2 -> P\\3", list);
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "P\\3 -> P\\2", list);
    Play("action NumberModified");
    model::Position_s mark;
    EXPECT_TRUE(models().GetPosition(firstPart(), mark));
    EXPECT_EQ(mark.text, "P\\3");
}

// Sorted as text, so the order is by the characters of y and not by its value; 0, 1000 and 2000
// come out as expected. The height isn't in it, so models moved upwards compare equal. Whether
// there is a mark is not asked.
std::string marks() {  // of each part and its assembly, by where it is
    std::set<std::string> all;
    for (const int id : model::store::Db().Ids(DB_PART)) {
        const auto& part = *model::store::Db().Get<db_part_s>(id);
        model::Position_s own, whole;
        models().GetPosition(id, own);
        models().GetPosition(part.assembly, whole);
        all.insert(tools::FormatText("%.0f %s: %s %s", model::store::Db().Get<db_point_s>(part.start)->p.y, part.profile.c_str(),
                                     own.text.c_str(), whole.text.c_str()));
    }
    std::string text;
    for (const std::string& one : all) text += one + '\n';
    return text;
}

// There one beam gets the profile, and the mark, of another one that changes. Here nothing is numbered meanwhile.
TEST_F(TwoOffices, HaveTheMarksOfTheOneThatHasNumberedAlone) {
    const std::string number = "action NumberModified\n";
    Begin(beam("IPE240", "0:0:0;6000:0:0") + beam("IPE200", "0:1000:0;6000:1000:0") + beam("IPE200", "0:2000:0;6000:2000:0") + number);
    fs::copy(system / "ours", system / "higher", fs::copy_options::recursive);
    // The third model has all beams 300 higher and so has changed the same objects as theirs, but
    // none of its marks.
    Work("higher", "action SelectAll\naction MoveTranslate\nset Move dz 300\npush Move dia_move_apply\npush Move dia_move_ok");
    Open("theirs");
    Play(modify("profile", "IPE200") + '\n' + modifyPart(2, "IPE300") + number);
    const std::string theirs = marks();
    ASSERT_TRUE(system.SaveModel());
    // In both, the marks of theirs have to hold at once, and a numbering afterwards must find
    // nothing to change.
    for (const char* const model : {"ours", "higher"}) {
        EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "at the same time", TakeIn(model, "theirs"));
        EXPECT_EQ(marks(), theirs) << model;
        Play(number);
        EXPECT_EQ(marks(), theirs) << model;
    }
}

TEST_F(TwoOffices, KeepTheMarkOfABeamOnWhichTheOtherHasOnlyWrittenANote) {
    Begin(oneBeam);
    Work("theirs", type("comment", "later"));
    Work("ours", "action NumberModified");
    EXPECT_EQ(TakeIn("ours", "theirs"), "");
    // A note changes nothing about the piece, so the number given here still holds after the note
    // has come in.
    EXPECT_TRUE(models().IsNumbered(firstPart()));
    EXPECT_EQ(FirstPart(), "HEA300 BEAM  S235JR later");
}

TEST_F(TwoOffices, GiveOneMarkToEqualBeamsOfWhichEachHasChangedOne) {
    const std::string number = "action NumberModified\n";
    Begin(beam("IPE240", "0:0:0;6000:0:0") + beam("IPE240", "0:1000:0;6000:1000:0") + beam("IPE240", "0:2000:0;6000:2000:0"));
    for (const auto& [model, index] : {std::pair("ours", 2), {"theirs", 1}}) {
        Open(model);
        // Besides its own change, each office writes the old profile into the beam that the other
        // one changes: for ours, index 2 gets IPE270 and index 1 its IPE240 again. That must not
        // stand against the real change of the other one, nor lead to two marks for equal beams.
        Play(modifyPart(3 - index, "IPE240") + modifyPart(index, "IPE270") + number);
        ASSERT_TRUE(system.SaveModel());
        // changes are dated by the second
        std::this_thread::sleep_until(std::chrono::ceil<std::chrono::seconds>(std::chrono::system_clock::now()));
    }
    TakeIn("ours", "theirs");
    EXPECT_EQ(marks(), "0 IPE240: P\\1 A\\1\n1000 IPE270: P\\2 A\\2\n2000 IPE270: P\\2 A\\2\n");
}

// There a rail has the marks that here a thicker beam has, and two that differ by less than the tolerance.
TEST_F(TwoOffices, HaveTheSameMarksOnceOneOfThemHasPutBothTogether) {
    Begin(beam("IPE200", "0:0:0;6000:0:0") + beam("IPE200", "0:1000:0;6000:1000:0") + "action NumberModified");
    // of two marks the one holds whose object was made first: its time is kept by the second
    std::this_thread::sleep_until(std::chrono::ceil<std::chrono::seconds>(std::chrono::system_clock::now()));
    Work("theirs", beam("UPE100", "0:2000:0;6000:2000:0") + beam("UPE120", "0:3000:0;6000:3000:0") + "action NumberModified");
    // The changed beam takes a mark that theirs has given to a rail. The two IPE160 are 6472 and
    // 6472.5 long, so that they differ by half a millimetre and count as equal.
    Work("ours", modify("profile", "IPE220") + '\n' + beam("IPE160", "0:4000:0;6472:4000:0") + beam("IPE160", "0:5000:0;6472.5:5000:0") +
                     "action NumberModified");
    TakeIn("ours", "theirs");
    Play("action NumberModified");
    const std::string ours = marks();
    ASSERT_TRUE(system.SaveModel());
    TakeIn("theirs", "ours");
    system.TakeLog();
    Play("action NumberModified");
    EXPECT_EQ(marks(), ours);
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Changed under marks", system.TakeLog()) << "each mark has come from there, and was told";
}

// There both columns got longer under their mark, and a third one like them came.
TEST_F(TwoOffices, KeepAMarkThatBothHaveThoughItStandsForAnotherPieceThereNow) {
    const std::string column = "action CreateColumn\nkeyin ", end = "\naction Interrupt\n";
    Begin(column + "0,0\nkeyin 6000,0" + end + "action NumberModified");
    // Both columns get longer and keep their mark, and the third one is drawn with the same top,
    // so it shares it. In ours the mark still stands for the short columns.
    Work("theirs",
         "action ColumnProperties\npush column_attrib all_values\nset column_attrib top_enable 1\nset column_attrib top 4000\n"
         "action SelectAll\npush column_attrib modify\npush column_attrib ok\n" +
             column + "12000,0" + end + "action NumberModified");
    const std::string theirs = marks();
    TakeIn("ours", "theirs");
    system.TakeLog();
    Play("action NumberModified");
    EXPECT_EQ(marks(), theirs);
    // The marks don't change here, but prints that are out show a shorter column. The numbering
    // has to say so.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Changed under marks that they keep: A\\1, P\\1", system.TakeLog());
}

// Both get the same joist and connect it; one of them has hung in another one before, so that their plates have other marks.
TEST_F(TwoOffices, KeepTheirPlatesAndHearOfNewMarksWhereBothHaveConnectedTheSame) {
    const std::string connect =
        "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified\n";
    const std::string joist = beam("IPE200", "3000:0:0;3000:2000:0");
    // The marks of the parts that connections have made, by id. The ids let the same plate be
    // found again after the import.
    const auto plates = [] {
        std::map<int, std::string> marks;
        for (const int id : model::store::Db().Ids(DB_PART))
            if (model::Position_s mark; model::store::Db().Find(id)->father && models().GetPosition(id, mark)) marks[id] = mark.text;
        return marks;
    };
    Begin(beam("IPE240", "0:0:0;6000:0:0") + beam("IPE240", "0:2000:0;6000:2000:0") + "action NumberModified");
    // The connection of the IPE160 is numbered first, so the plates of the common joist get later
    // marks than in ours, where it is alone.
    Work("theirs", beam("IPE160", "1500:0:0;1500:2000:0") + connect + joist + connect);
    Work("ours", joist + connect);
    const std::map<int, std::string> before = plates();
    ASSERT_FALSE(before.empty());
    const std::string list = TakeIn("ours", "theirs");
    std::map<int, std::string> after = plates();
    EXPECT_GT(after.size(), before.size());
    // Each plate of ours either has its mark still or the list leads from the old one to the new
    // one.
    for (const auto& [id, mark] : before)
        EXPECT_TRUE(after[id] == mark || list.find(mark + " -> " + after[id]) != list.npos) << mark << ", " << after[id] << '\n' << list;
}

// Both number the same beams; here one of them has got another grade before.
TEST_F(TwoOffices, AreToldTheMarksOfTheirOwnPrintsAndThoseOfTheOtherOnes) {
    Begin(beam("IPE240", "0:0:0;5000:0:0") + beam("IPE240", "0:2000:0;5000:2000:0") + beam("IPE300", "0:4000:0;5000:4000:0"));
    // The marks by id. Both models are copies in which nothing has been drawn since, so one id
    // means the same beam in either map.
    const auto numbersAfter = [](const std::string& work) {
        Play(work);
        Play("action NumberModified");
        std::map<int, std::string> marks;
        for (const int id : model::store::Db().Ids(DB_PART))
            if (model::Position_s mark; models().GetPosition(id, mark)) marks[id] = mark.text;
        return marks;
    };
    Open("ours");
    const auto ours = numbersAfter(modify("material", "S355JR"));
    ASSERT_TRUE(system.SaveModel());
    std::this_thread::sleep_until(std::chrono::ceil<std::chrono::seconds>(std::chrono::system_clock::now()));
    Open("theirs");
    const auto theirs = numbersAfter("");
    ASSERT_TRUE(system.SaveModel());
    const std::string list = TakeIn("ours", "theirs");
    // Splits the list: up to here it speaks of the prints of ours, behind it of those of theirs.
    // The same old mark may occur in both halves with another meaning, so each is searched by
    // itself.
    const size_t ofTheirs = list.find("than in the other model: ");
    ASSERT_NE(ofTheirs, list.npos) << list;
    // Numbers ours once more without other work and compares with what both had before: a mark is
    // unchanged, or its half of the list names the change.
    for (const auto& [id, mark] : numbersAfter("")) {
        const std::string now = " → " + mark;
        EXPECT_TRUE(ours.at(id) == mark || list.substr(0, ofTheirs).find(ours.at(id) + now) != list.npos) << ours.at(id) << now << list;
        EXPECT_TRUE(theirs.at(id) == mark || list.find(theirs.at(id) + now, ofTheirs) != list.npos) << theirs.at(id) << now << list;
    }
}

TEST_F(TwoOffices, HearOfMarksWithoutADrawingWhereThatOfAnotherPartStillHasTheirName) {
    const std::string number = "action NumberModified\n", draw = "action SelectAll\naction CreateSinglePartDrawings";
    Begin(beam("IPE240", "0:0:0;5000:0:0") + number + draw);
    Work("theirs", beam("IPE160", "0:2000:0;5000:2000:0") + number);
    // Both have given P\2 to a beam of their own, but only ours has drawn it. So the IPE160 that
    // comes in has to give way to P\3.
    Work("ours", beam("IPE200", "0:4000:0;5000:4000:0") + number + draw);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P\\2 -> P\\3", TakeIn("ours", "theirs"));
    system.TakeLog();
    Play(number);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "New marks without a drawing: W [P\\2]", system.TakeLog());
}

TEST_F(TwoOffices, KeepAMarkUnderWhichTheWorkshopHasAnNcFile) {  // though the other one has drawn his beam first
    const std::string number = "action NumberModified\n";
    Begin("");
    Work("theirs", beam("IPE160", "0:0:0;5000:0:0") + number);
    Work("ours", beam("IPE200", "0:2000:0;5000:2000:0") + number +
                     "action CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\npush diaNCFilesDialog close");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P\\1 -> P\\2", TakeIn("ours", "theirs"));
    Play(number);
    std::map<std::string, std::string> marks;
    for (const int id : model::store::Db().Ids(DB_PART)) {
        const auto& part = *model::store::Db().Get<db_part_s>(id);
        // The part and its assembly, as both kinds of marks are expected to stay with the same
        // beam.
        for (const int one : {id, part.assembly})
            if (model::Position_s mark; models().GetPosition(one, mark)) marks[mark.text] = part.profile;
    }
    // The IPE200 keeps both marks, since its NC file is out. The older IPE160 without one gets the
    // next.
    EXPECT_EQ(marks, (std::map<std::string, std::string>{{"P\\1", "IPE200"}, {"P\\2", "IPE160"}, {"A\\1", "IPE200"}, {"A\\2", "IPE160"}}));
}

TEST_F(TwoOffices, LeaveAMarkOfIssuedFilesToThePieceThatHasItThere) {  // which both have changed; here another one had that mark, too
    const std::string number = "action NumberModified\n",
                      issue = number +
                              "action CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\n"
                              "push diaNCFilesDialog close";
    Begin(beam("IPE200", "0:0:0;5000:0:0") + beam("IPE200", "0:1000:0;5000:1000:0") + beam("IPE200", "0:2000:0;5000:2000:0") + issue);
    Open("theirs");
    Play(modifyPart(2, "IPE240") + '\n' + issue);
    ASSERT_TRUE(system.SaveModel());
    Open("ours");
    // The first and the third beam get P\2 here, without files. In theirs P\2 is the third beam
    // alone, as an IPE240 with an NC file.
    for (const size_t index : {0u, 2u}) Play(modifyPart(index, "S355JR", "material"));
    Play(number);
    ASSERT_TRUE(system.SaveModel());
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P\\2 -> P\\3", TakeIn("ours", "theirs"));
    system.TakeLog();
    Play(number);
    // The third beam keeps P\2 with both changes in it, profile and grade. The first one has to
    // leave the mark and gets P\3. The piece behind P\2 is no longer the one in the file, which
    // the numbering tells.
    const std::string merged = "0 IPE200: P\\3 A\\3\n1000 IPE200: P\\1 A\\1\n2000 IPE240: P\\2 A\\2\n";
    EXPECT_EQ(marks(), merged);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Changed under marks that they keep: A\\2, P\\2", system.TakeLog());
    ASSERT_TRUE(system.SaveModel());
    TakeIn("ours", "theirs", true);
    Play(number);
    EXPECT_EQ(marks(), merged) << "after the same import once more";
}

// Its mark would stand for two pieces in two workshops. Each office has changed what the other one has numbered, too.
TEST_F(TwoOffices, GiveANewMarkWhereBothHaveIssuedOneForDifferentBeams) {
    const std::string issue =
        "\naction NumberModified\naction CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\n"
        "push diaNCFilesDialog close";
    Begin(beam("HEB180", "0:0:0;5000:0:0") + beam("HEB180", "0:1000:0;5000:1000:0") + beam("IPE200", "0:2000:0;5000:2000:0") +
          beam("IPE200", "0:3000:0;5000:3000:0") + issue);
    Open("theirs");
    for (const size_t index : {0u, 1u}) Play(modifyPart(index, "HEB200"));
    Play(modifyPart(3, "S355JR", "material") + issue);  // P\3
    ASSERT_TRUE(system.SaveModel());
    Open("ours");
    Play(modifyPart(1, "S355JR", "material") + issue);  // P\3, too
    Play(modifyPart(2, "IPE220"));                      // not numbered yet, and the other beam of its mark has left that there
    ASSERT_TRUE(system.SaveModel());
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P\\3 -> P\\4", TakeIn("ours", "theirs"));
    system.TakeLog();
    Play("action NumberModified");
    // Left of the sign is what the files that are out show under P\3, one piece from each office;
    // right of it is what has the mark now: the HEB200 with the grade of ours.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P\\3 (HEB180 S355JR 5000, IPE200 S355JR 5000 ≠ HEB200 S355JR 5000)", system.TakeLog());
    // The beam of theirs that had P\3 has gone to P\4. The IPE220, which neither has numbered as
    // it is, gets P\5 instead of the mark that it had as an IPE200.
    EXPECT_EQ(marks(), "0 HEB200: P\\1 A\\1\n1000 HEB200: P\\3 A\\3\n2000 IPE220: P\\5 A\\5\n3000 IPE200: P\\4 A\\4\n");
}

TEST_F(TwoOffices, GiveTwoMarksToAssembliesWhoseBeamsGetTwo) {  // the other one has changed those that both have, under their mark
    const std::string number = "action NumberModified\n";
    Begin(beam("IPE240", "0:0:0;5000:0:0") + beam("IPE240", "0:1000:0;5000:1000:0"));
    Open("theirs");
    for (const size_t index : {0u, 1u}) Play(modifyPart(index, "IPE270"));
    Play(number);
    ASSERT_TRUE(system.SaveModel());
    // The new beam is equal to the two old ones here and shares P\1 with them. When those come as
    // IPE270 under the same mark, it has to part from them, by its assembly as well.
    Work("ours", beam("IPE240", "0:2000:0;5000:2000:0") + number);
    TakeIn("ours", "theirs");
    Play(number);
    EXPECT_EQ(marks(), "0 IPE270: P\\1 A\\1\n1000 IPE270: P\\1 A\\1\n2000 IPE240: P\\2 A\\2\n");
}

TEST_F(TwoOffices, AreToldWhichOfTheirMarksTheOtherHasIssuedForSomethingElse) {  // once
    const std::string issue =
        "action NumberModified\naction CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\n"
        "push diaNCFilesDialog close";
    Begin(beam("IPE200", "0:0:0;5000:0:0") + beam("IPE200", "0:1000:0;5000:1000:0") + "action NumberModified");
    Work("theirs", issue);
    Open("ours");
    for (const size_t index : {0u, 1u}) Play(modifyPart(index, "IPE240"));
    Play(issue);
    ASSERT_TRUE(system.SaveModel());
    // The file of theirs shows an IPE200 under P\1, that of ours an IPE240. The marks stay as they
    // are in ours, so the difference has to be told.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "NC files: A\\1, P\\1 (IPE200 S235JR 5000 ≠ IPE240 S235JR 5000)", TakeIn("ours", "theirs"));
    EXPECT_EQ(marks(), "0 IPE240: P\\1 A\\1\n1000 IPE240: P\\1 A\\1\n");
    EXPECT_EQ(TakeIn("ours", "theirs", true), "");
    // The beams change again under their mark, and the numbering names both pieces that are out,
    // not just that of ours.
    for (const size_t index : {0u, 1u}) Play(modifyPart(index, "IPE270"));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "(IPE240 S235JR 5000, IPE200 S235JR 5000 ≠ IPE270 S235JR 5000)",
                        Told("action NumberModified"));
}

TEST_F(TwoOffices, KeepAMarkOnIssuedDrawingsThoughAnEarlierOneShowsTheBeamOfTheOther) {  // under the mark that it had then
    const std::string number = "action NumberModified\n", issue =
                                                              "action DrawingList\npush Drawing_selection select_all\n"
                                                              "action IssueDrawing\nclose Drawing_selection";
    // All three beams are P\1 on the overview drawing that is issued here, so it is in both
    // copies. The beam that theirs changes later is on it, but not under P\2.
    Begin(beam("IPE160", "0:0:0;5000:0:0") + beam("IPE160", "0:2000:0;5000:2000:0") + beam("IPE160", "0:4000:0;5000:4000:0") + number +
          "action GridViews\npush dia_grid_views_dialog grid_views_create\npush dia_grid_views_dialog grid_views_cancel\n"
          "close \"Modelling named views\"\naction CreateGADrawing\nselect \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"\n"
          "push \"Create GA-drawing\" create\npush \"Create GA-drawing\" close\n" +
          issue);
    Open("theirs");
    Play(modifyPart(1, "IPE200") + '\n' + number);
    ASSERT_TRUE(system.SaveModel());
    Open("ours");
    // P\2 is the third beam here, on an issued drawing. In theirs it is the second one, without
    // any. So the one of theirs gets P\3.
    Play(modifyPart(2, "IPE240") + '\n' + number + "action CreateSinglePartDrawings\n" + issue);
    ASSERT_TRUE(system.SaveModel());
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P\\2 -> P\\3", TakeIn("ours", "theirs"));
    model::Position_s mark;
    EXPECT_TRUE(models().GetPosition(model::store::Db().Ids(DB_PART)[2], mark) && mark.text == "P\\2") << mark.text;
}

TEST_F(TwoOffices, GiveOneMarkToBeamsThatComeWithTwoAndAreMadeAlikeHere) {
    const std::string number = "action NumberModified\n";
    Begin("");
    Work("theirs", beam("IPE240", "0:0:0;5000:0:0") + beam("IPE300", "0:2000:0;5000:2000:0") + number);
    TakeIn("ours", "theirs");
    // Both beams become IPE270 after they have come in with two marks. Equal pieces must end with
    // one, though neither of the marks was given here.
    Play(
        "action SelectAll\naction PartProperties\npush part_attrib all_values\nset part_attrib profile_enable 1\n"
        "set part_attrib profile IPE270\npush part_attrib modify\npush part_attrib cancel\n" +
        number);
    std::set<std::string> marks;
    for (const int id : model::store::Db().Ids(DB_PART))
        if (model::Position_s mark; models().GetPosition(id, mark)) marks.insert(mark.text);
    EXPECT_EQ(marks.size(), 1u);
}

// From a model that is no copy: P\2 was another beam here, which is gone, but perhaps on prints.
TEST_F(TwoOffices, GetNoMarkBackForSomethingElse) {
    const std::string number = "action NumberModified\n";
    // The models are made one by one instead of by Begin, so they have no common origin. Each has
    // to be saved and the first closed before the next one is made.
    system.NewModel("theirs");
    Play(beam("HEA200", "0:9000:0;6000:9000:0") + beam("HEA160", "0:12000:0;6000:12000:0") + number);
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    system.NewModel("ours");
    // Numbers, deletes the IPE300 and numbers again, so that its mark P\1 has been used here but
    // belongs to no part.
    Play(beam("IPE300", "0:0:0;6000:0:0") + beam("IPE200", "0:3000:0;6000:3000:0") + number + "objects FIRST\naction DeleteSelected\n" +
         number);
    ASSERT_TRUE(system.SaveModel());
    system.Answer("is no copy", 1);
    TakeIn("ours", "theirs");
    EXPECT_EQ(model::store::Db().Ids(DB_RASTER).size(), 1u) << "both began with the same grid";
    system.TakeLog();
    Play(number);
    std::map<std::string, std::string> marks;
    for (const int id : model::store::Db().Ids(DB_PART))
        if (model::Position_s mark; models().GetPosition(id, mark)) marks[model::store::Db().Get<db_part_s>(id)->profile] = mark.text;
    // The beams that come in get 3 and 4. P\1 stays out of use although it is free, as prints may
    // show the IPE300 under it.
    EXPECT_EQ(marks, (std::map<std::string, std::string>{{"IPE200", "P\\2"}, {"HEA160", "P\\3"}, {"HEA200", "P\\4"}}));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P\\1 ", system.TakeLog());
}

TEST_F(TwoOffices, GiveAPieceThatOneHasChangedItsNewMarkThoughTheOldOneIsIssued) {
    const std::string number = "action NumberModified\n";
    // The setting is made before the copy, so both offices number a changed piece anew. P\1 is
    // issued as well, but that must not hold the IPE240 to its old mark: it has P\2 in both.
    Begin("action NumberingSettings\nset m3_dialog m3_modified_options_om \"Take new number\"\npush m3_dialog m3_ok\n" +
          beam("IPE200", "0:0:0;5000:0:0") + number +
          "action CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\npush diaNCFilesDialog close");
    Work("theirs", modify("profile", "IPE240") + '\n' + number);
    TakeIn("ours", "theirs");
    Play(number);
    model::Position_s mark;
    EXPECT_TRUE(models().GetPosition(firstPart(), mark));
    EXPECT_EQ(mark.text, "P\\2");
}

// Theirs come from here. Then both number anew, each in another order, and mail their copies before either has read the other one.
TEST_F(TwoOffices, HaveTheSameMarksAfterTheirCopiesHaveCrossed) {
    // Numbers everything from the beginning, sorted by y in the given direction, so that the two
    // offices give the same beams opposite marks.
    const auto numberAnew = [this](const std::string& model, const std::string& order) {
        Work(model, "action NumberingSettings\nset m3_dialog m3_renumber_all 1\nset m3_dialog m3_SortBy1 Y\nset m3_dialog radiobox_11900 " +
                        order + "\npush m3_dialog m3_ok\nanswer \"Renumber all\" 1\naction NumberModified");
    };
    Begin("");
    Work("ours", beam("IPE240", "0:0:0;5000:0:0") + beam("IPE200", "0:1000:0;5000:1000:0") + beam("IPE160", "0:2000:0;5000:2000:0") +
                     "action PadFootingProperties\nset diaConcretePadFooting profile 1500*1500\npush diaConcretePadFooting ok\n"
                     "action CreatePadFooting\nkeyin 0,5000\naction Interrupt\naction NumberModified");
    TakeIn("theirs", "ours");
    numberAnew("ours", "albl_Descending");
    numberAnew("theirs", "albl_Ascending");
    std::vector<std::string> all;
    for (const std::string mail : {"first ", "second "})
        Cross(mail, [&](const std::string& model, const std::string& sent) {
            // Each takes in, numbers and saves. Without the save the second exchange would copy
            // the state from before the numbering.
            TakeIn(model, sent);
            Play("action NumberModified");
            EXPECT_TRUE(system.SaveModel());
            all.push_back(marks());
        });
    // Two offices in two rounds give four texts, and all have to be equal. So they agree after the
    // first crossing, and the second one doesn't swap the marks again.
    EXPECT_EQ(all, std::vector<std::string>(4, all.front()));
}

TEST_F(TwoOffices, KeepAMarkThatOneOfThemHasGivenByHand) {
    const std::string number = "action NumberModified\n";
    Begin(beam("IPE200", "0:0:0;5000:0:0") + beam("IPE240", "0:2000:0;5000:2000:0") + number);
    // The mark 50 is given to the part; its assembly keeps A\1. It has to arrive in theirs, and to
    // survive there and here the numbering that follows.
    Work("ours",
         "objects FIRST\naction AssignPositionNumber\nset assign_part_number Position 50\npush assign_part_number AssignPB\n"
         "close assign_part_number\n" +
             number);
    for (const auto& [model, other] : {std::pair("theirs", "ours"), {"ours", "theirs"}}) {
        TakeIn(model, other);
        Play(number);
        ASSERT_TRUE(system.SaveModel());
        EXPECT_EQ(marks(), "0 IPE200: P\\50 A\\1\n2000 IPE240: P\\2 A\\2\n") << model;
    }
}

// Both have changed the joists, and so the holes of the girder that has its mark since.
TEST_F(TwoOffices, AgreeOnTheMarkOfAGirderThatEachHasNumberedAnew) {
    const auto take = [this](const std::string& model, const std::string& sent) {
        TakeIn(model, sent);
        Play("action NumberModified");
        EXPECT_TRUE(system.SaveModel());
    };
    Begin(beam("IPE360", "0:6000:5000;6000:6000:5000") + beam("IPE160", "2000:0:5000;2000:6000:5000") +
          beam("IPE160", "4000:0:5000;4000:6000:5000") +
          "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll");
    Open("ours");
    // Changes one joist without numbering, while theirs only numbers. So the girder has a mark
    // there that doesn't fit the holes it has here.
    Work("ours", modifyPart(1, "IPE200"));
    Work("theirs", "action NumberModified");
    Cross("first ", take);
    Open("ours");
    Work("ours", modifyPart(1, "IPE300"));
    Open("theirs");
    // Each has now changed another joist, so that the girder has different holes in the two models
    // until both have both changes. Two exchanges follow for that.
    Work("theirs", modifyPart(2, "IPE300") + "\naction NumberModified");
    Cross("second ", take);
    Cross("third ", take);
    // After Cross the model open is theirs, as it takes last.
    const std::string theirs = marks();
    Open("ours");
    EXPECT_EQ(marks(), theirs);
}

TEST_F(TwoOffices, GiveANewMarkToWhatNeitherOfThemHasNumberedAsItIsNow) {
    const std::string number = "action NumberModified\n";
    Begin("action NumberingSettings\nset m3_dialog m3_modified_options_om \"Take new number\"\npush m3_dialog m3_ok\n" +
          beam("IPE200", "0:0:0;5000:0:0") + beam("IPE200", "0:2000:0;5000:2000:0") + number);
    // Ours gives the first beam P\2 for the other grade and issues it as an IPE200. Theirs makes
    // both beams IPE240, which get a new mark there as well.
    Work("ours", modify("material", "S355JR") + '\n' + number +
                     "action CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\npush diaNCFilesDialog close");
    Work("theirs",
         "action SelectAll\naction PartProperties\npush part_attrib all_values\nset part_attrib profile_enable 1\n"
         "set part_attrib profile IPE240\npush part_attrib modify\npush part_attrib cancel\n" +
             number);
    TakeIn("ours", "theirs");
    Play(number);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "IPE240 ", FirstPart());
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "S355JR", FirstPart());
    model::Position_s mark;
    EXPECT_TRUE(models().GetPosition(firstPart(), mark));
    // The beam now has the profile of theirs and the grade of ours, a piece that neither had. P\2
    // would lead the workshop to the file of the IPE200.
    EXPECT_NE(mark.text, "P\\2") << "its NC file is of an IPE200";
}

TEST_F(TwoOffices, HaveTheSameBeamAfterBothHaveChangedItWithinOneSecond) {
    Begin(oneBeam);
    for (const auto& [model, profile] : {std::pair("ours", "HEA400"), {"theirs", "HEA600"}}) {
        Open(model);
        Play(modify("profile", profile));
        // Gives both changes the same date, so that the later one can't decide. The choice then
        // has to come out alike whichever side makes it.
        model::store::Db().SetHeader(firstPart(), {.modified = 2'000'000'000});
        ASSERT_TRUE(system.SaveModel());
    }
    // A copy of ours from before its import. Theirs takes in this one, for otherwise it would read
    // the result that ours has reached already.
    fs::copy(system / "ours", system / "sent", fs::copy_options::recursive);
    TakeIn("ours", "theirs");
    const std::string ours = FirstPart();
    TakeIn("theirs", "sent");
    EXPECT_EQ(FirstPart(), ours) << "whoever takes in what the other one has sent";
}

// He has deleted what he doesn't need, and one louvre because it is wrong.
TEST_F(TwoOffices, SeeWhatTheOtherHasDeletedBeforeTheyDecide) {
    std::string script;
    // Eight beams, 1000 apart; the one at y = 0 is the louvre and the other seven are rails. The
    // names let the question group what it is about to delete.
    for (int y = 0; y < 8; ++y) {
        const std::string at = std::to_string(1000 * y);
        script += "action PartProperties\nset part_attrib name " + std::string(y ? "RAIL" : "LOUVRE") + "\npush part_attrib ok\n" +
                  "run acmd_create_part_by_two_points beam pos#0:" + at + ":0;5000:" + at + ":0\n";
    }
    Begin(script);
    std::string parts = "objects";
    Open("theirs");
    for (const int id : model::store::Db().Ids(DB_PART)) parts += ' ' + std::to_string(id);
    Work("theirs", parts + "\naction DeleteSelected");
    constexpr int no = 2;
    // The text has to count the names with the rare one first. With the answer no, all eight stay
    // and are selected, so that the user can look at them.
    system.Answer("1 LOUVRE, 7 RAIL. Delete them here, too", no);
    TakeIn("ours", "theirs", true);
    EXPECT_EQ(selt_get_selected_ids().size(), 8u);
}

// One deletes a beam in which the other has cut a hole since.
TEST_F(TwoOffices, SeeThatAPartWhichOneHasDeletedHasGotSomethingFromTheOther) {
    Begin(oneBeam);
    // The hole is made by a command with points, and the beam itself is not edited. It has to
    // count as a change of the beam all the same.
    const std::string hole =
        "run acmd_create_cut_with_polygon \"\" obj#FIRST posc#2000:-100:2900;2400:-100:2900;2400:100:2900;2000:100:2900";
    Work("theirs", hole);
    Work("ours", "objects FIRST\naction DeleteSelected");
    for (const auto& [model, other, told] :
         {std::tuple("theirs", "ours", "changed here since"), {"ours", "theirs", "changed there since"}}) {
        // The same case seen from both sides: theirs has the hole and hears of the deletion, ours
        // has deleted and hears of the hole. Answer 2 keeps the beam in theirs, so it is still
        // there when ours takes in.
        system.Answer(told, 2);
        TakeIn(model, other, model == std::string("theirs"));
        // An answer left over would mean that no question with this text has come up.
        EXPECT_EQ(drive::UnusedAnswers(), 0) << told;
    }
}

TEST_F(TwoOffices, AreToldWhereTheOtherHasLeftTwoBeamsInOnePlace) {
    Begin(oneBeam);
    // One HEA280 lies where the common HEA300 does, the other one 800 beside it. Only the first
    // may be told, and only at the first import.
    Work("theirs", beam("HEA280", "0:0:3000;6000:0:3000") + beam("HEA280", "0:800:3000;6000:800:3000"));
    const std::string list = TakeIn("ours", "theirs");
    const size_t told = list.find("another one stands in the same place");
    ASSERT_NE(told, list.npos) << list;
    EXPECT_EQ(list.find("another one", told + 1), list.npos) << list;
    EXPECT_EQ(TakeIn("ours", "theirs", true), "") << "once";
}

TEST_F(TwoOffices, AreToldThePhasesOfTheSameBeamAsSuch) {
    Begin(oneBeam);
    Work("theirs", newPhase("Theirs", 4000));
    // The same beam as that of theirs, but drawn here and in phase 1. The two are taken as one, so
    // the list has to speak of the phase and not of two objects in one place.
    Work("ours", "run acmd_create_part_by_two_points beam pos#0:4000:0;6000:4000:0");
    const std::string list = TakeIn("ours", "theirs");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Phase: 1 -> 2", list);
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Position", list);
}

TEST_F(TwoOffices, AreToldOfRunningNumbersThatBothHaveGiven) {
    Begin("action CreateColumn\nkeyin 0,0\nkeyin 6000,0\naction Interrupt");
    // Picks the column at this x and gives it a running number. Each office numbers another
    // column, and both counters begin at 1, so SEQ 1 is there twice after the merge.
    const auto number = [](int x) {
        return "action Sequencer\nset \"Sequencer attributes\" attribute_name SEQ\npick \"View_01 window_1\" " + std::to_string(x) +
               " 0 0\npush \"Sequencer attributes\" ok\naction Interrupt";
    };
    Work("ours", number(0));
    Work("theirs", number(6000));
    TakeIn("ours", "theirs");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "SEQ 1", drive::Dump("Numbers given twice dialog"));
}

TEST_F(TwoOffices, AreToldWhatEndsInTheAirWithoutWhatTheOtherHasDeleted) {
    Begin(std::string(oneBeam) + "\nrun acmd_create_part_by_two_points beam pos#0:5000:3000;6000:5000:3000");
    // The joist runs from the first beam to the second one. Theirs deletes the first, and with
    // answer 1 it goes here, too, so one end of the joist has nothing to rest on.
    Work("ours",
         "action PartProperties\nset part_attrib name JOIST\npush part_attrib ok\naction CreateBeam\nkeyin 3000,0,3000\n"
         "keyin 3000,5000,3000\naction Interrupt");
    Work("theirs", "objects FIRST\naction DeleteSelected");
    system.Answer("Delete them here, too", 1);
    system.TakeLog();
    TakeIn("ours", "theirs");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Nothing holds these any more where they end: 1. JOIST", system.TakeLog());
}

// One deletes a beam, the other one changes it and keeps it: in the calculation, too.
TEST_F(TwoOffices, KeepWhatTheyKeepInItsAnalysisModel) {
    Begin(std::string(oneBeam) + "\naction CreateBeam\nkeyin 0,3000,3000\nkeyin 6000,3000,3000\naction Interrupt\naction SelectAll\n" +
          "action NewAnalysisModel\npush diaAnalysisModelAttributesNew ok\naction UnselectAll");
    Work("theirs", "objects FIRST\naction DeleteSelected");
    Work("ours", modify("profile", "HEA400"));
    // Counts the parts in the first analysis model. The beam has to be kept there as well as in
    // the store, so both counts are checked.
    const auto calculated = [] {
        analysis::ModelSet_i& all = *analysis::Analysis_i::Get()->GetModelSet();
        return all.Get(all.GetIds().front())->GetParts().size();
    };
    const std::pair<const char*, const char*> ways[] = {{"ours", "theirs"}, {"theirs", "ours"}};
    constexpr int no = 2;
    for (const auto& [model, other] : ways) {
        // Ours is asked whether to delete as well, theirs whether to delete what comes back
        // changed; both say no. The comparison is of pointers, not texts, and holds because model
        // refers to the element of the array itself.
        system.Answer(model == ways[0].first ? "Delete them here, too" : "Delete them again", no);
        TakeIn(model, other);
        EXPECT_EQ(model::store::Db().Ids(DB_PART).size(), 2u) << model;
        EXPECT_EQ(calculated(), 2u) << model;
    }
}
