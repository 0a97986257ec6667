// Two users share a model through a folder. Each has changes of his own; in the end both have all of them, once.

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "base/catalog_library.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "calvix/analysis.h"
#include "components/rpc/rpclib.h"
#include "corpa/history/history.h"
#include "corpa/model/packets.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/records/assembly.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"
#include "dialogs/model/model_list.h"
#include "fenestra/overview.h"
#include "geometry/vector_math.h"
#include "indexa/bolts.h"
#include "indexa/files.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/side_files.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"
#include "sharing/conflict_list.h"
#include "sharing/sharing_catalogs.h"
#include "sharing/sharing_operations.h"
#include "sharing/sharing_state.h"
#include "shell/lifecycle/open_model.h"
#include "shell/startup/appl_script.h"
#include "support/folders.h"
#include "support/model_support.h"
#include "support/system.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

namespace fs = std::filesystem;
namespace drive = fenestra::drive;

namespace {

// Plays two users, eva and udo, who change one model in turn, and checks that parts, marks, bolts,
// settings and files agree afterwards. The helpers turn the model that is open at the moment into
// sets of plain text, or play script lines as a user would. SharedFolder builds the common start:
// Work changes the user by closing and opening, WriteOut puts a packet into the folder, ReadIn
// takes in those of others, and HandOver and Fetch save as well. The MailedCopy tests import a
// copied model folder instead of packets.
std::multiset<std::string> parts() {
    // A multiset, as a part that has come twice has to show; a set would hide it.
    std::multiset<std::string> all;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part)) all.insert(part.name + ' ' + part.profile);
    return all;
}
// Writes the record straight into the model, without a dialog. Only the first part of that name is
// changed, so that of three equal beams one call changes one. An empty name finds beams that
// nobody has named yet, as addBeam leaves them. If no part has the name, nothing fails here: the
// commit follows all the same, and only later checks notice it.
void change(const std::string& from, const std::string& name, const std::string& profile) {
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == from) {
            part.name = name;
            part.profile = profile;
            EXPECT_TRUE(std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Update(part));
            break;
        }
    models().CommitChanges();
}

// The material has to be in the catalog of the open model, as its item is used without a look at
// whether there is one. A property that can't be read fails the test and gives 0.
double densityOf(const char* material) {
    double value = 0;
    EXPECT_TRUE(materials()->GetMaterialItem(material)->GetDoubleProperty("PROFILE_DENSITY", value));
    return value;
}
// First the item gets the value, then the catalog gets the item. If the value is refused, the &&
// leaves the catalog as it is and the expectation fails.
void setDensity(const char* name, double value) {
    const auto material = materials()->GetMaterialItem(name);
    EXPECT_TRUE(material->SetDoubleProperty("PROFILE_DENSITY", value) && materials()->UpdateMaterialItem(*material));
}

// One setting stands for all those that travel beside the parts: the tests give it an odd value
// such as 33 or 44 and look whether the other user has it after reading in. What it does to a
// calculation doesn't matter here.
void setOption(int loops) { optOptions_c::Get().SetInt("QZ_CYCLIC_SOLVER_MAX_LOOPS", loops); }
int option() { return optOptions_c::Get().GetInt("QZ_CYCLIC_SOLVER_MAX_LOOPS"); }

// The limit on file size plays a full disk: a write beyond 4096 bytes fails. The signal has to be
// ignored, or else the first such write would end the program instead of returning an error. Only
// the soft limit is lowered, so that it can be raised to the hard one again. It holds for the
// whole process, hence each call with true needs one with false before anything has to be saved.
void fillDisk(bool isFull) {
    signal(SIGXFSZ, SIG_IGN);
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    limit.rlim_cur = isFull ? 4096 : limit.rlim_max;
    setrlimit(RLIMIT_FSIZE, &limit);
}

// Runs a script line by line in the open model. A line that fails is named in the test's output,
// and the next one is run all the same, so a script may fail in more than one place. A newline at
// the end adds no empty line, as getline gives none after it; scripts can therefore be joined with
// or without one.
void play(const std::string& script) {
    std::istringstream lines(script);
    for (std::string line; std::getline(lines, line);)
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char* t) { fputs(t, stderr); })) << line;
}
// Of several parts with the name it gives the first one in the order of the ids, and 0 if there is
// none. Tests that rename three beams to SAME or BEAM rely on getting just one of them.
int partNamed(const std::string& name) {
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == name) return id;
    return 0;
}
// Looks at the end point of the beam, not at its start, and ignores the height: of two beams above
// each other the first one is found. The coordinates are compared exactly, so a beam that ends at
// 5000.49 is found by that number only. 0 means that there is none, which tests use to see that a
// beam is gone.
int beamTo(double x, double y) {  // between columns
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == "BEAM") {
            const Vector_c end = model::store::Db().Get<db_point_s>(part.end)->p;
            if (end.x == x && end.y == y) return id;
        }
    return 0;
}
// The foot is the start point of the column and has to lie exactly at x and y. The default for y
// is the row in which the two helpers below set their columns. Like beamTo it gives 0 if nothing
// stands there.
int columnAt(double x, double y = 20000) {
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == "COLUMN") {
            const Vector_c foot = model::store::Db().Get<db_point_s>(part.start)->p;
            if (foot.x == x && foot.y == y) return id;
        }
    return 0;
}
// Goes through the part dialog, as a user does, where change() writes the record. Of the fields,
// the profile is the one that is switched on before Modify. The part is left selected, so whoever
// plays a command for a selection afterwards has to select anew.
void giveProfile(int part, const std::string& profile) {
    play("objects " + std::to_string(part) + "\naction PartProperties\npush part_attrib all_values\nset part_attrib profile_enable 1\n" +
         "set part_attrib profile " + profile + "\npush part_attrib modify\npush part_attrib cancel");
}
// Connects everything in the model and numbers it, so marks exist after this. Tests that need
// connections without numbers play the first four actions themselves.
void connectAll() {
    play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified");
}
// Three columns stand at x 0, 6000 and 12000 in the row y 20000. Each pair of points makes one
// beam, and all three start at the middle column at height 3000: they end at 0,20000, at
// 12000,20000 and at 6000,25000. By these ends beamTo tells them apart. Nothing is connected or
// numbered yet.
void makeThreeBeamsAtAColumn() {
    play(
        "action ColumnProperties\nset column_attrib profile HEA220\npush column_attrib ok\naction CreateColumn\nkeyin 0,20000\n"
        "keyin 6000,20000\nkeyin 12000,20000\naction PartProperties\nset part_attrib name BEAM\nset part_attrib profile IPE360\n"
        "push part_attrib ok\naction CreateBeam\nkeyin 6000,20000,3000\nkeyin 0,20000,3000\nkeyin 6000,20000,3000\n"
        "keyin 12000,20000,3000\nkeyin 6000,20000,3000\nkeyin 6000,25000,3000\naction Interrupt");
}
void connectThreeBeamsAtAColumn() {
    makeThreeBeamsAtAColumn();
    connectAll();
}
// Columns stand at x 0, 6000, 12000 and 18000 in the row y 20000; the beams end at 6000, 12000 and
// 18000. An inner column has a beam on either side and an outer one has only one. The frame is
// connected but not numbered, so that a test can choose who numbers first.
void makeFourColumnsInARow() {  // with beams between them
    play(
        "action ColumnProperties\nset column_attrib profile HEA300\nset column_attrib top 3600\npush column_attrib ok\naction "
        "CreateColumn\n"
        "keyin 0,20000\nkeyin 6000,20000\nkeyin 12000,20000\nkeyin 18000,20000\naction PartProperties\nset part_attrib name BEAM\n"
        "set part_attrib profile IPE300\npush part_attrib ok\naction CreateBeam\nkeyin 0,20000,3600\nkeyin 6000,20000,3600\n"
        "keyin 6000,20000,3600\nkeyin 12000,20000,3600\nkeyin 12000,20000,3600\nkeyin 18000,20000,3600\naction Interrupt\n"
        "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll");
}
// The first number of the text is a coordinate and those after it are distances, with 5*6000 for
// five equal ones: "-1000 7000 5*6000" has lines at -1000, 6000, 12000 and so on to 36000. All is
// selected before the dialog opens, and the answer to its question is laid ready before that. The
// lines are made magnetic in the same step as they move, and the steel on them goes along.
void typeIntoGrid(const std::string& field, const std::string& text) {  // that is magnetic from then on
    play(
        "answer \"New coordinates\" 1\naction UnselectAll\naction SelectAll\naction CreateGrid\npush dia_grid_dialog grid_get\n"
        "set dia_grid_dialog chkbutMagnetic_1 1\nset dia_grid_dialog " +
        field + " \"" + text + "\"\npush dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close\naction UnselectAll");
}
// Takes all points of the model, rounded to whole millimetres, and keeps equal ones apart by
// count. So a bay that got wider shows even if only some of the beams have followed it.
std::multiset<long> ends() {  // along x
    std::multiset<long> all;
    for (const int id : model::store::Db().Ids(DB_POINT)) all.insert(std::lround(model::store::Db().Get<db_point_s>(id)->p.x));
    return all;
}
// One line of text for each group, such as "6000 20004 2710: 4 at 220 x 80 through HEA220
// PL10*152": its start point in whole millimetres, the number of bolts, their distances, and the
// profiles of what they go through in the order of the record. A part that no longer exists is
// left out of the line. No ids are in it, so two users' models can be compared.
std::multiset<std::string> drilled() {  // what each group of bolts goes through, and where
    std::multiset<std::string> all;
    for (const int id : model::store::Db().Ids(DB_SCREW)) {
        const auto* bolts = model::store::Db().Get<db_bolt_s>(id);
        const Vector_c at = model::store::Db().Get<db_point_s>(bolts->start)->p;
        std::ostringstream text;
        text << std::lround(at.x) << ' ' << std::lround(at.y) << ' ' << std::lround(at.z) << ": " << bolts->positions.size() << " at "
             << bolts->distX << " x " << bolts->distY << " through";
        for (const int part : bolts->parts)
            if (const auto* one = model::store::Db().Get<db_part_s>(part)) text << ' ' << one->profile;
        all.insert(text.str());
    }
    return all;
}

// The GUID is the key, as by it the tests recognise a part in the models of both users. A part for
// which no position can be got has no entry; asking for it with [] gives an empty text.
std::map<std::string, std::string> marksByGuid() {
    std::map<std::string, std::string> all;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (model::Position_s position; models().GetPosition(id, position)) all[models().GetGuidText(id)] = position.text;
    return all;
}

// Gives the mark of the first part with that name, whether its number still fits or not;
// IsNumbered tells that. If the part has no mark, the text is empty.
std::string markOf(const std::string& name) { return marksByGuid()[models().GetGuidText(partNamed(name))]; }

// Works on what is selected when it is played, so select() or SelectAll has to come first. In
// these tests a piece counts as issued once its NC files are made, just as if its drawing had been
// issued.
const std::string ncFilesOfSelected =
    "action CreateNCFiles\nset diaNCFilesDialog PartsOption 1\npush diaNCFilesDialog create\npush diaNCFilesDialog close";
void select(const std::string& name) { play("objects " + std::to_string(partNamed(name))); }
// The beam runs from x 0 to 5000 at the given y, and everything that is new or changed is numbered
// at once. The order of calls therefore decides who gets the lower number. y is text, as it goes
// into the script as it stands.
void drawNumbered(const std::string& name, const std::string& profile, const std::string& y) {
    play("action PartProperties\nset part_attrib name " + name + "\nset part_attrib profile " + profile +
         "\npush part_attrib ok\naction CreateBeam\nkeyin 0," + y + ",0\nkeyin 5000," + y + ",0\naction Interrupt\naction NumberModified");
}

// Names row 2 of the table, so the model may have had only its first phase before. What is drawn
// afterwards belongs to the new phase.
void addPhase(const std::string& name) {  // the second, and the current one
    play("action PhaseManager\npush diaPhaseManager butAddPhase\ncell diaPhaseManager tablePhases 2 colPhaseName " + name +
         "\nselect diaPhaseManager tablePhases 2\npush diaPhaseManager butSetCurrentPhase\npush diaPhaseManager butOk");
}

class SharedFolder : public testing::Test {  // Eva has shared three beams, Udo has just joined
protected:
    // Eva's model comes first, as there is nothing to join before it is shared. Three beams lie at
    // y 0, 1000 and 2000; they get their names one after another, since each call finds the first
    // that has none. Answers to questions and to file dialogs are laid ready before the command
    // that asks for them. In the end Udo is at work in a saved model, nothing is numbered, and the
    // first packet that anybody writes will be 00001.
    SharedFolder() {
        setenv("USERNAME", "eva", 1);
        for (const char* folder : {"shared", "eva", "udo"}) fs::create_directories(system / folder);
        system.NewModel("eva/hall");
        for (const double y : {0, 1000, 2000}) addBeam(y);
        change("", "ONE", "HEA300");
        change("", "TWO", "HEA300");
        change("", "THREE", "HEA300");
        system.Answer("No sharing service is installed", 1);
        drive::AnswerFile("Folder for shared models", system / "shared");
        system.Run("acmdLaunchModelSharingActions", "start");
        EXPECT_TRUE(shrIsSharedModelWithRuntimeIds()) << system.TakeLog();
        system.Run("acmd_undo");
        EXPECT_EQ(parts().count("THREE HEA300"), 1u) << "nobody may undo what all others get";

        system.CloseModel();
        // The name has to be in the environment before the model is opened or joined, as packets,
        // lists and histories tell who has done what.
        setenv("USERNAME", "udo", 1);
        diaSetModelsFolder(system / "udo");
        drive::AnswerFile("Folder of the shared model", shared);
        system.Run("acmdLaunchModelSharingActions", "join");
        EXPECT_EQ(parts(), (std::multiset<std::string>{"ONE HEA300", "TWO HEA300", "THREE HEA300"})) << system.TakeLog();
        EXPECT_EQ(applGetOpenViewIds().size(), 1u) << "he sees what he has joined";
        system.CloseModel();
        writeFile(system / "udo/hall/qz_user.udo", "");  // he closes the view, which would ask whether to grow
        Work("udo");
    }
    // The environment belongs to the whole process, so the name would otherwise still be set in
    // the next test. The members, and with them the folder of the test, go only after this body.
    ~SharedFolder() override {
        unsetenv("USERNAME");
        rpc_CloseAllConnections();
    }

    // Closes without saving, opens the user's own folder and leaves him at work there. Helpers
    // such as partNamed speak of this model from now on, and ids or pointers that were taken
    // before have to be looked up again. A failing ASSERT leaves only this method, not the test
    // that has called it.
    void Work(const char* user) {  // what the other one has not saved is lost
        system.CloseModel();
        setenv("USERNAME", user, 1);
        ASSERT_TRUE(cmdOpenModelFromCommandLine((system / user + "/hall").c_str()));
    }
    void WriteOut() { system.Run("acmdSynchronizationWriteOutCB"); }
    void ReadIn() { system.Run("acmdSynchronizationReadInCB"); }
    // What is written out goes to the others, and the save keeps his own state of it. Use it, and
    // not WriteOut alone, where the test wants to be sure that everything is in his model file
    // before Work opens another one.
    void HandOver() {
        WriteOut();
        ASSERT_TRUE(system.SaveModel());
    }
    // Saves what has been read in; after a bare ReadIn it would be lost with the next Work, and
    // the packets would be read a second time. It doesn't write anything out, so a mark or a
    // conflict that was settled here reaches the others only by the next HandOver.
    void Fetch(const char* user) {  // what others have handed over
        Work(user);
        ReadIn();
        ASSERT_TRUE(system.SaveModel());
    }
    // Looks for a piece of the message and closes it in either case, so that the next message
    // isn't mistaken for this one. It has to stand right after the command that brings the
    // message, and on failure it adds the log.
    void ExpectTold(const std::string& piece) {
        EXPECT_NE(drive::Text("Message 1 dialog", "message_text").find(piece), std::string::npos) << piece << system.TakeLog();
        system.Press("Message 1 dialog", "warning_ok");
    }

    // Declared before shared, which is built from it: members are made in the order of their
    // declaration, and the constructor already uses both.
    System system;
    const std::string shared = system / "shared/hall";
};

}  // namespace

// Follows one model through the whole round: Udo writes two packets, Eva refuses what she mustn't
// take, reads both, sends hers, and Udo gets it. At each step the parts stand for the model, the
// option for the settings, and the files under attributes for everything that lies beside the
// model.
TEST_F(SharedFolder, BringsTwoUsersTogetherAndLosesNothing) {
    // Udo changes one and adds one, and an option; his first packet is followed by another.
    change("ONE", "UDO", "HEA400");
    addBeam(5000);
    setOption(33);
    // One drawing is named by its full path, the other one by a path from the model folder with a
    // Windows separator: "..\site.dxf" seen from udo/hall is udo/site.dxf. The map pairs the name
    // that goes into the model with the place where the file really lies.
    const std::map<std::string, std::string> drawings{{system / "axes.dxf", system / "axes.dxf"},
                                                      {"..\\site.dxf", system / "udo/site.dxf"}};
    for (const auto& [name, place] : drawings) {
        writeFile(place, "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n11\n9000\n21\n0\n0\nENDSEC\n0\nEOF\n");
        rmReferenceObjectAggregate_c reference;
        ASSERT_TRUE(reference.SetFileName(name) && reference.Insert() && models().CommitChanges());
    }
    // Defines an attribute BAY for beams that only Udo's model knows so far. Whether Eva can type
    // into that field tells later if the definition has come with the packet.
    writeFile(
        system / "udo/hall/objects.inp",
        "beam(0, \"Beam\") { tab_page(\"Site\", \"Site\", 20) { attribute(\"BAY\", \"Bay\", string, \"%s\", no, none, \"0.0\", \"0.0\") "
        "{ value(\"\", 0) } } modify(1) }\n");
    for (const char* file : {"udos.prt", "both.prt"}) writeFile(system / "udo/hall/attributes/" + file, "by Udo");
    WriteOut();
    change("UDO", "UDO2", "HEA400");
    WriteOut();
    EXPECT_TRUE(fs::exists(shared + "/packets/00002")) << system.TakeLog();
    // The third call comes after the second one without a change in between, so it must not leave
    // an empty packet for the others to read.
    WriteOut();
    EXPECT_FALSE(fs::exists(shared + "/packets/00003")) << "nothing has changed";

    // Both drawings are deleted at their places, so that Eva can see them only if the packets have
    // carried the files along.
    for (const auto& [name, place] : drawings) fs::remove(place);

    // Eva has changed another one. What is no next packet, or not whole, changes nothing of hers.
    Work("eva");
    EXPECT_NE(option(), 33);
    change("TWO", "EVA", "IPE300");
    const auto before = parts();
    // Does what reading in does, for one chosen folder: begin, read, then commit with the result,
    // so that a packet which can't be read is given up. True means that it was refused and that
    // neither the parts nor the option have moved. Comparing with 33 works because that is the
    // value in Udo's packet, which Eva doesn't have yet.
    const auto refuses = [&](const std::string& packet) {
        EXPECT_TRUE(shrBeginReadIn(false));
        const bool isRead = shrReadIn(packet).isSuccess;
        shrCommitReadIn(isRead, false);
        return !isRead && parts() == before && option() != 33;
    };
    // The packet is whole but builds on 00001, which she hasn't read.
    EXPECT_TRUE(refuses(shared + "/packets/00002")) << "out of order";
    // Each round starts from a fresh copy of the first packet, so that exactly one file is cut to
    // half its size. The packet in the shared folder stays whole, as it is read in properly later.
    for (const char* file : {"model.db", "optmodel.db", "contents.txt"}) {
        const std::string cut = system / "cut";
        fs::remove_all(cut);
        fs::copy(shared + "/packets/00001", cut, fs::copy_options::recursive);
        fs::resize_file(cut + "/" + file, fs::file_size(cut + "/" + file) / 2);
        EXPECT_TRUE(refuses(cut)) << file;
    }
    // Two packets of Udo are waiting. If she could write now, hers would build on a state that
    // differs from the one the next reader has, so she is told to read first and no third packet
    // appears.
    WriteOut();
    ExpectTold("Read them in first");
    EXPECT_FALSE(fs::exists(shared + "/packets/00003"));

    // A second phase is made current before reading in, as a choice of hers that isn't part of
    // what Udo has sent.
    db_phase_c_tag phase;
    phase.number = 2;
    ASSERT_TRUE(model::store::Db().Insert(phase) && models().CreatePhaseHandler()->SetCurrent(2));
    models().CommitChanges();
    // The dialog is left open across ReadIn with a name typed into it. That the attribute BAY is
    // refused now and accepted afterwards shows that the open dialog has learnt the new definition
    // without losing what was typed.
    drive::RunAction("PartProperties");
    drive::Type("part_attrib", "name", "NEXT");
    system.Press("part_attrib", "more");
    EXPECT_FALSE(drive::Type("beam_1", "BAY", "3"));
    writeFile(system / "eva/hall/attributes/both.prt", "by Eva");
    // Both users have a file both.prt with different content. The answer is given for the question
    // about it, and it keeps hers: the file still holds "by Eva" below, while udos.prt, which she
    // doesn't have, simply arrives.
    system.Answer("both.prt", 1);
    ReadIn();
    EXPECT_EQ(models().GetCurrentPhase(), 2) << "new parts go where she wants them";
    EXPECT_EQ(drive::Text("part_attrib", "name"), "NEXT") << "and are as she wants them";
    EXPECT_TRUE(drive::Type("beam_1", "BAY", "3")) << "an attribute that Udo has defined";
    EXPECT_EQ(readFile(system / "eva/hall/attributes/udos.prt"), "by Udo");
    ASSERT_EQ(models().GetReferenceModels().size(), 2u);
    for (const int id : models().GetReferenceModels()) EXPECT_EQ(model::GetReferencePieceCount(id), 1) << "its file lay on Udo's machine";
    EXPECT_EQ(readFile(system / "eva/hall/attributes/both.prt"), "by Eva");
    // UDO2 and not UDO, as the second packet has renamed the beam again; EVA is her own change,
    // THREE was touched by nobody, and the entry that begins with a blank is the beam without a
    // name that Udo has added.
    const std::multiset<std::string> all{"UDO2 HEA400", "EVA IPE300", "THREE HEA300", " HEA300"};
    EXPECT_EQ(parts(), all) << system.TakeLog();
    EXPECT_EQ(option(), 33);
    ReadIn();
    EXPECT_EQ(parts(), all) << "once is enough";
    HandOver();

    Work("udo");
    ReadIn();
    EXPECT_EQ(parts(), all) << system.TakeLog();
    // Her choice between the two files holds for Udo as well. He isn't asked, but his log has to
    // tell him who has replaced his file.
    EXPECT_EQ(readFile(system / "udo/hall/attributes/both.prt"), "by Eva");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "attributes/both.prt: changed by eva\n",
                        readFile(system / "udo/hall/logs/sharing_changes.log"));
    ASSERT_TRUE(system.SaveModel());

    // Leaving the shared folder must only cut the tie: the parts stay as the last reading has made
    // them.
    system.Answer("Take this model out of sharing", 1);
    system.Run("acmdExcludeFromSharing");
    EXPECT_FALSE(shrIsSharedModelWithRuntimeIds());
    EXPECT_EQ(parts(), all);
}

// A view travels only if its share is set, and the receiver gets it closed. Later changes and the
// deletion travel in the same way, and none of it may count as a conflict.
TEST_F(SharedFolder, BringsNamedViewsThatAreSharedAndLeavesThemOpenWhereTheyAre) {
    const auto views = [] {  // and whether they are shown
        std::map<std::string, bool> all;
        for (const int id : model::store::Db().Ids(DB_VIEW))
            if (const auto* view = model::store::Db().Get<applView_t>(id)) all[view->name] = view->visibility;
        return all;
    };
    // Hides the helper of the same name for parts. It edits a copy of the record and updates the
    // store with that, then stops at the first view of the name. A missing view fails the test, so
    // calling it with an edit that only checks a value also proves that the view is there.
    const auto change = [](const char* name, const std::function<void(applView_t&)>& edit) {
        for (const int id : model::store::Db().Ids(DB_VIEW))
            if (const auto* view = model::store::Db().Get<applView_t>(id); view && view->name == name) {
                applView_t changed = *view;
                edit(changed);
                EXPECT_TRUE(model::store::Db().Update(changed));
                models().CommitChanges();
                return;
            }
        ADD_FAILURE() << "no view " << name;
    };
    // The view number is the negative id, which is known only after the insert; so the record is
    // read back, completed and stored a second time.
    const auto add = [](const char* name, int share) {
        applView_t view;
        view.name = name;
        view.share = share;
        const int id = model::store::Db().Insert(view);
        view = *model::store::Db().Get<applView_t>(id);
        view.view_number = -id;
        EXPECT_TRUE(id && model::store::Db().Update(view));
        models().CommitChanges();
    };
    add("Team", 1);
    add("Mine", 0);
    HandOver();

    Work("eva");
    ReadIn();
    // Team is there but not shown, as the false in the map says. Mine has a share of 0 and stays
    // with Udo.
    ASSERT_TRUE(views().contains("Team") && !views().at("Team")) << system.TakeLog();
    EXPECT_FALSE(views().contains("Mine"));
    change("Team", [](applView_t& view) { view.depth_up = 4321; });
    HandOver();

    Work("udo");
    ReadIn();
    // The edit changes nothing: it only looks whether Eva's depth of 4321 has arrived.
    change("Team", [](applView_t& view) { EXPECT_EQ(view.depth_up, 4321); });
    for (const int id : model::store::Db().Ids(DB_VIEW))
        if (model::store::Db().Get<applView_t>(id)->name == "Team") model::store::Db().Erase(id);
    models().CommitChanges();
    HandOver();

    Work("eva");
    ReadIn();
    EXPECT_FALSE(views().contains("Team")) << "others have deleted it";
    EXPECT_EQ(system.TakeLog().find("conflict"), std::string::npos);
}

// Marks are given by each user alone, so the same number can come up twice. The rule checked first
// is that the mark in the packet holds and the reader's own piece takes the next free number; the
// rule checked after it is that issued drawings outweigh this.
TEST_F(SharedFolder, EachMarkStandsForOnePartWhoeverHasGivenIt) {
    using Marks_t = std::map<std::string, std::string>;
    // Gives the number without its first character, or "-" for a part that isn't numbered or no
    // longer fits its number. The names are the keys, so each part has to have a name of its own.
    const auto marks = [] {
        Marks_t all;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            db_part_s part;
            model::Position_s position;
            models().ReadObjectRecord(id, DB_PART, part);
            all[part.name] = models().IsNumbered(id) && models().GetPosition(id, position) ? position.text.substr(1) : "-";
        }
        return all;
    };
    const auto makeNumbered = [&](const char* name, const char* profile) {
        addBeam(5000);
        change("", name, profile);
        drive::RunAction("NumberModified");
    };
    makeNumbered("UDO", "IPE300");
    WriteOut();

    Work("eva");
    makeNumbered("EVA", "HEB200");
    makeNumbered("ALSO_EVA", "IPE300");
    // Udo's beam is number 4 in his packet, and here EVA has got 4 and ALSO_EVA 5, as nobody knew
    // of the other.
    EXPECT_EQ(marks(), (Marks_t{{"ONE", "1"}, {"TWO", "2"}, {"THREE", "3"}, {"EVA", "4"}, {"ALSO_EVA", "5"}}));
    // Her first new beam is the fourth part of the model, at index 3. Its drawing is named after
    // its mark, W [\4], at a moment when Udo's beam is called 4, too.
    const int drawnPart = productmodel::Structural().ObjectIds(DB_PART).at(3);
    drawings::Drawings_i& drawn = *drawings::Drawings_i::Get();
    vgRunScriptLine(("objects " + std::to_string(drawnPart)).c_str(), nullptr);
    vgRunScriptLine("action CreateSinglePartDrawings", nullptr);
    const int itsDrawing = drawn.GetDrawingOfObject(drawnPart, drawings::KIND_SINGLE_PART);
    ASSERT_EQ(drawn.GetDatabaseNameOfDrawing(itsDrawing), "W [\\4]");
    ReadIn();
    ExpectTold("have got another mark");
    const std::string list = readFile(system / "eva/hall/logs/conflicts.log");
    EXPECT_NE(list.find("4 -> \\6"), std::string::npos) << list;
    // UDO keeps 4, as it was written out first. ALSO_EVA has 5, which nobody disputes, so the next
    // free number for EVA is 6.
    const Marks_t all{{"ONE", "1"}, {"TWO", "2"}, {"THREE", "3"}, {"UDO", "4"}, {"ALSO_EVA", "5"}, {"EVA", "6"}};
    EXPECT_EQ(marks(), all);
    drive::RunAction("NumberModified");
    // The drawing has to follow the beam and not the number: number 4 is Udo's beam from now on.
    // The status tells that the mark on the sheet is no longer that of the beam.
    EXPECT_EQ(drawn.GetDrawingOfObject(drawnPart, drawings::KIND_SINGLE_PART), itsDrawing)
        << "not that of Udo's beam, which is called 4 now";
    EXPECT_TRUE(drawn.GetDrawingStatus(itsDrawing) & drawings::STATUS_MARK_CHANGED);
    WriteOut();

    // Marks on issued drawings are the last to change.
    Work("udo");
    ReadIn();
    EXPECT_EQ(marks(), all) << system.TakeLog();
    makeNumbered("DRAWN", "IPE200");
    ASSERT_TRUE(vgRunScriptLine("action SelectAll", nullptr) && vgRunScriptLine("action CreateSinglePartDrawings", nullptr));
    // DRAWN has got 7 in Udo's model and its drawing is issued, but none of this is written out
    // yet. Eva gives the same 7 to PLAIN and is the first to send it.
    for (const int drawing : drawn.GetAllDrawingIds()) drawn.SetDrawingIssued(drawing, true);
    ASSERT_TRUE(models().CommitChanges() && system.SaveModel());
    Work("eva");
    makeNumbered("PLAIN", "IPE400");
    EXPECT_EQ(marks().at("PLAIN"), "7");
    WriteOut();
    Work("udo");
    ReadIn();
    system.TakeLog();
    // By the first rule 7 would belong to PLAIN, which came in the packet. As the drawing of DRAWN
    // is issued, PLAIN gives way and becomes 8, and Eva has to be told when this comes back to
    // her.
    EXPECT_EQ(marks().at("DRAWN"), "7");
    EXPECT_EQ(marks().at("PLAIN"), "8");
    WriteOut();
    Work("eva");
    ReadIn();
    ExpectTold("have got another mark");
    EXPECT_EQ(marks().at("DRAWN"), "7");
    EXPECT_EQ(marks().at("PLAIN"), "8");
}

// Udo's beam is numbered as HEA240 and then made HEA260 without numbering, so it still carries the
// mark though it no longer fits. He only saves, hence Eva knows nothing of it and gives the same
// mark to a beam of hers.
TEST_F(SharedFolder, APartThatGetsItsShapeBackLeavesItsMarkToWhoHasGotItMeanwhile) {
    addBeam(6000);
    change("", "UDO", "HEA240");
    play("action NumberModified");
    giveProfile(partNamed("UDO"), "HEA260");
    const std::string mark = marksByGuid()[models().GetGuidText(partNamed("UDO"))];
    ASSERT_TRUE(system.SaveModel());
    Work("eva");
    addBeam(5000);
    change("", "EVA", "IPE240");
    play("action NumberModified");
    EXPECT_EQ(marksByGuid()[models().GetGuidText(partNamed("EVA"))], mark);
    WriteOut();
    Work("udo");
    ReadIn();
    giveProfile(partNamed("UDO"), "HEA240");
    // It has its former shape again, but that mark belongs to Eva's beam by now. So it must not
    // count as numbered, and the next numbering has to give it another mark and leave hers alone.
    EXPECT_FALSE(models().IsNumbered(partNamed("UDO")));
    play("action NumberModified");
    EXPECT_EQ(marksByGuid()[models().GetGuidText(partNamed("EVA"))], mark);
    EXPECT_NE(marksByGuid()[models().GetGuidText(partNamed("UDO"))], mark);
}

// Pieces of connections, too: nobody else says that one of two base plates has to be made anew.
TEST_F(SharedFolder, WhoReadsInIsToldOfAllMarksThatMeanSomethingElseNow) {
    // Compares the marks before and after reading in and returns how many parts have got another
    // one. For each of these the list has to hold the old and the new mark with an arrow between
    // them. Parts that are new here have no former mark and are left out.
    const auto readInAndLookAt = [this](const std::string& list) {
        const auto before = marksByGuid();
        ReadIn();
        const std::string told = readFile(system / ("udo/hall/logs/" + list));
        int count = 0;
        for (const auto& [guid, mark] : marksByGuid())
            if (const auto former = before.find(guid); former != before.end() && former->second != mark) {
                ++count;
                EXPECT_PRED_FORMAT2(testing::IsSubstring, former->second + " → " + mark, told);
            }
        system.TakeLog();
        return count;
    };
    for (const char* const name : {"ONE", "TWO", "THREE"}) change(name, "SAME", "HEA300");
    HandOver();
    Work("eva");
    ReadIn();
    drive::RunAction("NumberModified");
    HandOver();
    Work("udo");
    // Eva has numbered three equal beams. Udo hasn't read that, makes one of them HEA320 and
    // numbers for himself, so that all three have other marks after reading in.
    giveProfile(partNamed("SAME"), "HEA320");
    drive::RunAction("NumberModified");
    EXPECT_EQ(readInAndLookAt("conflicts.log"), 3);

    connectThreeBeamsAtAColumn();
    HandOver();
    Work("eva");
    ReadIn();
    // Another column gives the connections at it other plates. Udo has changed nothing since his
    // last packet, so what he is told stands in the list of changes and not in that of conflicts.
    giveProfile(columnAt(6000), "HEA400");
    drive::RunAction("NumberModified");
    HandOver();
    Work("udo");
    EXPECT_GT(readInAndLookAt("sharing_changes.log"), 1) << "the column, and plates at it";
}

// Three equal beams share a mark. Udo gives the first one a new profile and so a new mark, which
// he sends; Eva gives the same new mark to the second one, and changes the material of the first.
// The first beam is therefore changed by both.
TEST_F(SharedFolder, AMarkStaysWithThePartThatWasWrittenOutUnderItThoughBothHaveChangedThat) {
    for (const char* const name : {"ONE", "TWO", "THREE"}) change(name, "SAME", "HEA300");
    play("action NumberModified");
    HandOver();
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    const std::string first = models().GetGuidText(parts[0]), second = models().GetGuidText(parts[1]);
    // Finds the same beam in whichever model is open. It has to exist there, as the result is used
    // at once.
    const auto withGuid = [](const std::string& guid) { return model::store::Db().Find(model::store::Guid_s::Parse(guid))->id; };
    Fetch("eva");
    Work("udo");
    giveProfile(withGuid(first), "IPE220");
    play("action NumberModified");
    const std::string mark = marksByGuid()[first];
    HandOver();

    Work("eva");
    giveProfile(withGuid(second), "IPE240");
    play("action NumberModified");
    // Makes sure that the two really clash: her second beam has got the very mark under which Udo
    // has written out the first one.
    EXPECT_EQ(marksByGuid()[second], mark);
    play("objects " + std::to_string(withGuid(first)) +
         "\naction PartProperties\npush part_attrib all_values\nset part_attrib material_enable 1\nset part_attrib material S355JR\n"
         "push part_attrib modify\npush part_attrib cancel\naction NumberModified");
    ReadIn();
    play("action NumberModified");
    // The mark came with a packet, so it stays with the first beam although she has changed that
    // as well, and her second beam has to take another one.
    EXPECT_EQ(marksByGuid()[first], mark);
    EXPECT_NE(marksByGuid()[second], mark);
}

// The beams are counted 0, 1 and 2, and partOf finds them by GUID in either model. Eva makes beam
// 0 an IPE240 and sends its new mark. Udo gives that same mark to beam 1 as IPE270, a further one
// to beam 2 as IPE240, and makes NC files of all.
TEST_F(SharedFolder, IssuedMarksHoldWhereOthersHaveGivenOneToABeamThatHasAnotherHere) {
    for (const char* const name : {"ONE", "TWO", "THREE"}) change(name, "SAME", "HEA300");
    play("action NumberModified");
    HandOver();
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    std::vector<std::string> guids;
    for (const int part : parts) guids.push_back(models().GetGuidText(part));
    const auto partOf = [&](size_t beam) { return model::store::Db().Find(model::store::Guid_s::Parse(guids[beam]))->id; };
    Fetch("eva");
    giveProfile(partOf(0), "IPE240");
    play("action NumberModified");
    HandOver();
    const std::string ofEva = marksByGuid()[guids[0]];

    Work("udo");
    giveProfile(partOf(1), "IPE270");
    play("action NumberModified");
    giveProfile(partOf(2), "IPE240");
    play(
        "action NumberModified\naction CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\npush "
        "diaNCFilesDialog close");
    auto marks = marksByGuid();
    ASSERT_EQ(marks[guids[1]], ofEva);
    // After reading in, beam 0 is an IPE240 here as well, and so is beam 2, whose mark is issued.
    // So beam 0 has to take the mark of beam 2, and the other two stay as they were. The same
    // table must hold for Eva afterwards.
    marks[guids[0]] = marks[guids[2]];
    ReadIn();
    EXPECT_EQ(marksByGuid(), marks);
    HandOver();
    Fetch("eva");
    EXPECT_EQ(marksByGuid(), marks);
}

TEST_F(SharedFolder, IssuedMarksHoldWhereOthersHaveNumberedTheSameBeamsAtTheSameTime) {
    change("ONE", "ONE", "IPE240");
    change("TWO", "TWO", "IPE270");
    HandOver();
    Fetch("eva");
    // Numbers the chosen beam alone and then the rest, so the chosen one gets the lower number.
    // Eva starts with ONE and Udo with TWO, which swaps the two marks between their models.
    const auto numberFirst = [](const char* name) {
        play("objects " + std::to_string(partNamed(name)) + "\naction NumberSelected\naction UnselectAll\naction NumberModified");
    };
    numberFirst("ONE");
    const auto ofEva = marksByGuid();
    HandOver();

    Work("udo");
    numberFirst("TWO");
    // Only ONE is issued. Its mark has to hold against the one from Eva's packet, and then TWO
    // can't take hers either, as that is the number which ONE keeps.
    play("objects " + std::to_string(partNamed("ONE")));
    play("action CreateNCFiles\nset diaNCFilesDialog PartsOption 1\npush diaNCFilesDialog create\npush diaNCFilesDialog close");
    const auto marks = marksByGuid();
    ASSERT_NE(marks, ofEva);
    ReadIn();
    EXPECT_EQ(marksByGuid(), marks) << "that of TWO, too, which hers would take from ONE";
    HandOver();
    Fetch("eva");
    EXPECT_EQ(marksByGuid(), marks);
    ExpectTold("have got another mark");
}

// Of equal beams that nobody has numbered, each changes another one, and numbers all.
TEST_F(SharedFolder, AssembliesGetOtherMarksWhereOneMarkOfTheirPartsHasMeantTwoThings) {
    // Eva makes the first of the equal beams an IPE270 and Udo the last one, so each has a pair
    // and a single one, but the marks of these mean different beams to them. After reading in, two
    // beams are IPE270 and one is still HEA300.
    for (const char* const name : {"ONE", "TWO", "THREE"}) change(name, "SAME", "HEA300");
    WriteOut();
    Work("eva");
    ReadIn();
    const Ids_t beams = productmodel::Structural().ObjectIds(DB_PART);
    giveProfile(beams.front(), "IPE270");
    play("action NumberModified");
    WriteOut();
    Work("udo");
    giveProfile(productmodel::Structural().ObjectIds(DB_PART).back(), "IPE270");
    play("action NumberModified");
    ReadIn();
    ExpectTold("have got another mark");
    play("action NumberModified");
    // Collects for each assembly mark the profiles that stand behind it. Three beams of two
    // profiles have to give two marks with one profile each; a mark with two profiles would mean
    // different things in the workshop.
    std::map<std::string, std::set<std::string>> profiles;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (model::Position_s position; models().GetPosition(models().GetAssemblyOf(id), position))
            profiles[position.text].insert(model::store::Db().Get<db_part_s>(id)->profile);
    EXPECT_EQ(profiles.size(), 2u);
    for (const auto& [mark, all] : profiles) EXPECT_EQ(all.size(), 1u) << mark << ": " << testing::PrintToString(all);
}

TEST_F(SharedFolder, WhoReadsInIsToldWhatOthersHaveChangedUnderItsMarkAndNumbersAsTheyDo) {
    const auto numberAndWriteOut = [this] {
        play("action NumberModified");
        WriteOut();
        ASSERT_TRUE(system.SaveModel());
    };
    // Writes out before numbering, so the new profile and the fact that it is numbered come in two
    // packets. The reader has to be told of the marks all the same, once and for the whole of what
    // he reads.
    const auto changeAll = [this](const std::string& profile) {
        play(
            "action SelectAll\naction PartProperties\npush part_attrib all_values\nset part_attrib profile_enable 1\n"
            "set part_attrib profile " +
            profile + "\npush part_attrib modify\npush part_attrib cancel");
        WriteOut();
    };
    numberAndWriteOut();
    Work("eva");
    ReadIn();
    changeAll("IPE270");
    numberAndWriteOut();
    Work("udo");
    ReadIn();
    ASSERT_TRUE(system.SaveModel());
    // The profiles have changed from HEA300 to IPE270 and the beams have kept their numbers, so
    // everyone who has sheets of 1, 2 and 3 has to know.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "still called as before: \\1, \\2, \\3",
                        readFile(system / "udo/hall/logs/sharing_changes.log"));

    Work("eva");
    changeAll("IPE300");
    numberAndWriteOut();
    Work("udo");
    // With this one beam is changed by both, and the other two only by Eva. The marks that they
    // keep have to be named in the list of conflicts, as this is the list that comes up.
    giveProfile(partNamed("ONE"), "IPE200");
    ReadIn();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "still called as before: ", readFile(system / "udo/hall/logs/conflicts.log"))
        << "he is shown this list alone, as both have changed one beam";
    ASSERT_TRUE(system.SaveModel());
    Work("eva");
    // From here on a changed part takes a new number. Eva numbers under this rule and sends the
    // result together with the setting.
    play(
        "action NumberingSettings\nset m3_dialog m3_modified_options_om \"Take new number\"\nset m3_dialog m3_tolerance 0.5\npush "
        "m3_dialog m3_ok");
    numberAndWriteOut();
    const auto ofEva = marksByGuid();
    Work("udo");
    ReadIn();
    system.TakeLog();
    play("action NumberModified");
    // His own numbering finds nothing left to do: it mustn't report the old mark again, and all
    // marks stay as she has given them.
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "\\1", system.TakeLog()) << "she has numbered it";
    EXPECT_EQ(marksByGuid(), ofEva);
}

// Three equal beams lie at y 5000, 6000 and 7000. Eva gives the last one another profile and the
// middle one another material. Udo makes the middle one an IPE270 at the same time and issues NC
// files of everything, so the piece in his files isn't the one that both end up with.
TEST_F(SharedFolder, WhoHasMadeNcFilesIsToldThatBothHaveMadeSomethingElseOfTheirPiece) {  // and of its assembly
    play(
        "action PartProperties\nset part_attrib name BEAM\nset part_attrib profile IPE240\npush part_attrib ok\naction CreateBeam\n"
        "keyin 0,5000,0\nkeyin 5000,5000,0\nkeyin 0,6000,0\nkeyin 5000,6000,0\nkeyin 0,7000,0\nkeyin 5000,7000,0\naction Interrupt");
    HandOver();
    Fetch("eva");
    giveProfile(beamTo(5000, 7000), "IPE270");
    play("objects " + std::to_string(beamTo(5000, 6000)) +
         "\naction PartProperties\npush part_attrib all_values\nset part_attrib material_enable 1\nset part_attrib material S275JR\n"
         "push part_attrib modify\npush part_attrib cancel\naction NumberModified");
    HandOver();
    Work("udo");
    giveProfile(beamTo(5000, 6000), "IPE270");
    play(
        "action NumberModified\naction CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\n"
        "push diaNCFilesDialog close");
    ReadIn();
    system.TakeLog();
    play("action NumberModified");
    // Named are the marks under which his files now show something else: that of the part and that
    // of the assembly it makes.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Changed under marks that they keep: A\\2, P\\2", system.TakeLog());
}

// Others have written out their pieces before they issue them, too.
TEST_F(SharedFolder, AnIssuedMarkDoesNotPassToANewPieceOfAnother) {  // though nothing has it any more
    // All three beams have one name and one profile now, so they share a mark and the next numbers
    // are free for the test.
    for (const char* const name : {"TWO", "THREE"}) change(name, "ONE", "HEA300");
    play("action NumberModified");
    HandOver();
    Fetch("eva");
    const std::array ofEva{"EVA", "EVA2", "EVA3", "EVA4"};
    drawNumbered("EVA", "HEA160", "5000");
    drawNumbered("EVA2", "HEA180", "6000");
    drawNumbered("EVA3", "HEA200", "7000");
    drawNumbered("EVA4", "HEA220", "8000");
    HandOver();
    // The beams of Eva were handed over before and are issued only now, in three ways: NC files, a
    // drawing of the part, and drawings of assemblies that are all selected and issued. EVA4 isn't
    // issued. As she only saves afterwards, Udo can't know of it from the packet.
    select("EVA");
    play(ncFilesOfSelected);
    select("EVA2");
    play("action CreateSinglePartDrawings");
    select("EVA3");
    play("action CreateAssemblyDrawings\naction DrawingList\npush Drawing_selection select_all\naction IssueDrawing");
    ASSERT_TRUE(system.SaveModel());

    Work("udo");
    drawNumbered("UDO", "IPE200", "9000");
    drawNumbered("UDO2", "IPE220", "10000");
    drawNumbered("UDO3", "IPE240", "11000");
    drawNumbered("UDO4", "IPE270", "12000");
    // Collects the marks of Udo's four beams before they go. He makes NC files of all, deletes
    // three and turns the fourth into one of the common beams, so that no part of his has these
    // marks while the workshop may have the files.
    std::set<std::string> issued;
    for (const char* const name : {"UDO", "UDO2", "UDO3", "UDO4"}) issued.insert(markOf(name));
    play("action SelectAll\n" + ncFilesOfSelected);
    for (const char* const name : {"UDO", "UDO2", "UDO3"}) {
        select(name);
        play("action DeleteSelected");
    }
    giveProfile(partNamed("UDO4"), "HEA300");
    play("action NumberModified");
    ReadIn();
    // The set is sorted, so its first entry is the lowest of the issued marks; one of Eva's beams
    // has come with it and had to give it up.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Mark: " + *issued.begin() + " -> ", readFile(system / "udo/hall/logs/conflicts.log"));
    std::map<std::string, std::string> marks;
    for (const std::string name : ofEva) {
        marks[name] = markOf(name);
        EXPECT_FALSE(issued.contains(marks[name])) << name;
    }
    // The marks that were given on reading in are final: neither his numbering, nor her reading,
    // nor her numbering may shift them again.
    const auto expectSameMarks = [&](const char* when) {
        for (const std::string name : ofEva) EXPECT_EQ(markOf(name), marks[name]) << name << ' ' << when;
    };
    play("action NumberModified");
    expectSameMarks("numbered by Udo");
    HandOver();
    Fetch("eva");
    ExpectTold("have got another mark");
    expectSameMarks("read in by Eva");
    play("action NumberModified");
    expectSameMarks("numbered by Eva");
}

// EVA is issued by NC files and EVA2 by an issued drawing, each handed over in a packet of its own
// after the beams themselves have gone out. The map holds the script for each.
TEST_F(SharedFolder, WhatIsIssuedAfterItWasWrittenOutKeepsItsMarkForAll) {
    for (const char* const name : {"TWO", "THREE"}) change(name, "ONE", "HEA300");
    play("action NumberModified");
    HandOver();
    Fetch("eva");
    const std::map<std::string, std::string> issue{
        {"EVA", ncFilesOfSelected},
        {"EVA2", "action CreateSinglePartDrawings\naction DrawingList\npush Drawing_selection select_all\naction IssueDrawing"}};
    drawNumbered("EVA", "HEA160", "5000");
    drawNumbered("EVA2", "HEA180", "6000");
    HandOver();
    std::map<std::string, std::string> marks;
    for (const auto& [name, how] : issue) {
        select(name);
        play(how);
        marks[name] = markOf(name);
        HandOver();
    }

    Work("udo");
    drawNumbered("UDO", "IPE200", "9000");
    drawNumbered("UDO2", "IPE220", "10000");
    // Udo hasn't read anything and gives the same two marks to his own beams, of which he makes NC
    // files. So both sides have issued these marks.
    ASSERT_EQ(markOf("UDO"), marks["EVA"]);
    ASSERT_EQ(markOf("UDO2"), marks["EVA2"]);
    play("action SelectAll\n" + ncFilesOfSelected);
    ReadIn();
    // Hers were written out first, and so they stay; his beams take other marks. The same has to
    // hold after Eva has read his answer.
    for (const auto& [name, mark] : marks) EXPECT_EQ(markOf(name), mark) << name;
    HandOver();
    Fetch("eva");
    for (const auto& [name, mark] : marks) EXPECT_EQ(markOf(name), mark) << name << " at Eva's";
    EXPECT_NE(markOf("UDO"), marks["EVA"]);
    play("action SelectAll\n" + ncFilesOfSelected);
    HandOver();
    // Counts the packets in the shared folder. Making the NC files a second time, with the same
    // marks and the same pieces, gives the others nothing new, so the number has to stay.
    const auto packets = [this] { return std::distance(fs::directory_iterator(shared + "/packets"), {}); };
    const auto before = packets();
    play("action SelectAll\n" + ncFilesOfSelected);
    WriteOut();
    EXPECT_EQ(packets(), before) << "all know these files";
}

// Udo issues his beam and then deletes it, so its mark is free in his model but not in the
// workshop. Eva has issued the same mark for hers and has sent it first, hence her beam keeps it
// and both have to be warned.
TEST_F(SharedFolder, WhoKeepsAMarkThatAnotherHasIssuedForSomethingElseIsTold) {
    for (const char* const name : {"TWO", "THREE"}) change(name, "ONE", "HEA300");
    play("action NumberModified");
    HandOver();
    Fetch("eva");
    drawNumbered("EVA", "HEA160", "5000");
    play("action SelectAll\n" + ncFilesOfSelected);
    HandOver();
    Work("udo");
    drawNumbered("UDO", "IPE200", "7000");
    const std::string mark = markOf("UDO");
    play("action SelectAll\n" + ncFilesOfSelected);
    select("UDO");
    play("action DeleteSelected\naction NumberModified");
    ReadIn();
    ASSERT_EQ(markOf("EVA"), mark);
    const auto told = [this](const std::string& user) { return readFile(system / user + "/hall/logs/sharing_changes.log"); };
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Something else than on issued drawings or in NC files: A\\1, " + mark, told("udo"));
    HandOver();
    Fetch("eva");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Others have issued something else under these marks: A\\1, " + mark, told("eva"));
    // The warning belongs to the reading that has brought it: a further ReadIn and a numbering
    // must not repeat it, so the log is emptied in between.
    ReadIn();
    system.TakeLog();
    play("action NumberModified");
    EXPECT_EQ(system.TakeLog().find("ssued"), std::string::npos) << "once";
}

// Numbers of deleted parts may be used again by this setting. ISSUED has the lower number of the
// two that are free, but its NC files exist; OLD was never issued. Eva learns both from the packet
// and has to skip the first and take the second.
TEST_F(SharedFolder, AnOldNumberIsUsedAgainButForThoseThatAnotherHasIssued) {
    play("action NumberingSettings\nset m3_dialog m3_use_old_numbers 1\npush m3_dialog m3_ok");
    drawNumbered("KEPT", "HEA160", "5000");
    drawNumbered("ISSUED", "HEA180", "6000");
    drawNumbered("OLD", "HEA200", "7000");
    const std::string issued = markOf("ISSUED"), old = markOf("OLD");
    select("ISSUED");
    play(ncFilesOfSelected);
    for (const char* const name : {"ISSUED", "OLD"}) {
        select(name);
        play("action DeleteSelected");
    }
    play("action NumberModified");
    HandOver();
    Fetch("eva");
    drawNumbered("NEW", "IPE200", "8000");
    EXPECT_EQ(markOf("NEW"), old) << "and not " << issued;
}

// All three beams become IPE270 and keep their common mark; the last one is changed once more
// after numbering. That one no longer fits its number, but the other two do, and so the mark has
// to be reported.
TEST_F(SharedFolder, WhoReadsInIsToldWhatHasChangedUnderItsMarkThoughOneOfThoseIsNotNumberedYet) {
    for (const char* const name : {"ONE", "TWO", "THREE"}) change(name, "SAME", "HEA300");
    play("action NumberModified");
    HandOver();
    Fetch("eva");
    for (const int part : productmodel::Structural().ObjectIds(DB_PART)) giveProfile(part, "IPE270");
    play("action NumberModified");
    giveProfile(productmodel::Structural().ObjectIds(DB_PART).back(), "IPE300");
    HandOver();
    Work("udo");
    ReadIn();
    ASSERT_TRUE(system.SaveModel());
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "still called as before: \\1", readFile(system / "udo/hall/logs/sharing_changes.log"));
}

// The beams are named after their profiles. Udo's IPE300 and Eva's HEB200 have both got number 4,
// and hers is drawn under it. After reading in, 4 is the IPE300 and hers is 5.
TEST_F(SharedFolder, ANcFileHoldsWhatItsMarkStandsForThoughAnotherPartWasDrawnUnderIt) {
    const auto add = [](const char* profile) {
        addBeam(5000);
        change("", profile, profile);
        drive::RunAction("NumberModified");
    };
    add("IPE300");
    WriteOut();
    Work("eva");
    add("HEB200");
    play("action SelectAll\naction CreateSinglePartDrawings");
    ReadIn();
    ExpectTold("have got another mark");
    play(
        "action CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\npush diaNCFilesDialog close\n"
        "action UnselectAll");
    // The name of the file comes from the mark and the profile in it from the part. A file _4.nc1
    // with the HEB200 would have been made from the drawing that still bears the old number.
    const auto isOf = [&](const char* file, const char* profile) {
        return readFile(system / "eva/hall/DSTV_Profiles/" + file).find(profile) != std::string::npos;
    };
    EXPECT_TRUE(isOf("_4.nc1", "IPE300")) << system.TakeLog();
    EXPECT_TRUE(isOf("_5.nc1", "HEB200"));
}

// Three cases of the same place: the connection that both make alike, the column POST that both
// set alike, and a column, a load and a weld that differ. The first two have to stand once; the
// others are told as made twice.
TEST_F(SharedFolder, WhatBothHaveMadeAlikeIsLeftOnceAndOtherThingsInOnePlaceAreTold) {
    play(
        "action ColumnProperties\nset column_attrib profile HEA220\npush column_attrib ok\naction CreateColumn\nkeyin 0,20000\n"
        "action PartProperties\nset part_attrib profile IPE360\npush part_attrib ok\naction CreateBeam\nkeyin 0,20000,3000\n"
        "keyin 6000,20000,3000\naction Interrupt");
    WriteOut();
    const char* const connect =
        "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll";
    play(connect);
    // Sets two columns: one at 6000,10000 with the given name, GATE for Udo and PORTAL for Eva,
    // and one named POST at 9000,10000 that is the same for both.
    const auto place = [](const std::string& name) {
        play("action ColumnProperties\nset column_attrib profile HEA300\nset column_attrib name " + name +
             "\npush column_attrib ok\naction CreateColumn\nkeyin 6000,10000\naction ColumnProperties\nset column_attrib name POST\n"
             "push column_attrib ok\naction CreateColumn\nkeyin 9000,10000\naction Interrupt");
    };
    // The load is drawn the same way each time, and the weld joins the same two beams but has the
    // size as its difference, 5 for Udo and 6 for Eva.
    const auto loadAndWeld = [](int size) {
        play(
            "action CreateLineLoad\nkeyin 0,1000,0\nkeyin 3000,1000,0\naction Interrupt\naction WeldProperties\nset welding_attrib "
            "txtFldSize " +
            std::to_string(size) + "\npush welding_attrib ok\nrun acmd_create_welding \"\" obj#" + std::to_string(partNamed("ONE")) +
            " obj#" + std::to_string(partNamed("TWO")));
    };
    place("GATE");
    loadAndWeld(5);
    const auto connected = drilled();
    ASSERT_EQ(connected.size(), 1u);
    // Udo has connected only after writing out and saves that. Eva gets the bare frame, connects
    // it in the same way and sends it, so that her connection meets his own when he reads in:
    // there has to be one joint, one cut and the same bolts as before.
    ASSERT_TRUE(system.SaveModel());
    Work("eva");
    ReadIn();
    play(connect);
    WriteOut();

    Work("udo");
    ReadIn();
    EXPECT_EQ(drilled(), connected) << system.TakeLog();
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_JOINT).size(), 1u);
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_FITTING).size(), 1u);
    WriteOut();
    Work("eva");
    place("PORTAL");
    loadAndWeld(6);
    ReadIn();
    EXPECT_EQ(parts().count("POST HEA300"), 1u);
    ExpectTold("The list tells which");
    const std::string told = readFile(system / "eva/hall/logs/conflicts.log");
    for (const std::string kind : {"Column", "Line load", "Weld"})
        EXPECT_TRUE(std::regex_search(told, std::regex(kind + "[^:]*:? ?[^:]*: you and udo have each made one in this place")))
            << kind << told;
    EXPECT_EQ(drilled(), connected) << system.TakeLog();
}

TEST_F(SharedFolder, WhatBothHaveDrawnInOnePlaceInTheirOwnWaysStaysAndIsTold) {
    // Draws a column, a beam, a footing, a slab and a group of bars at fixed places; the arguments
    // change only profiles, the top of the column and the size of the bars. The view that is
    // picked for the bars is the last one opened, by the plan at the beginning.
    const auto draw = [](const std::string& column, const std::string& top, const std::string& beam, const std::string& footing,
                         const std::string& slab, const std::string& bar) {
        play("plan");
        play("action ColumnProperties\nset column_attrib profile " + column + "\nset column_attrib top " + top +
             "\npush column_attrib ok\naction CreateColumn\nkeyin 0,5000\naction PartProperties\nset part_attrib profile " + beam +
             "\npush part_attrib ok\naction CreateBeam\nkeyin 0,5000,3000\nkeyin 6000,5000,3000\naction PadFootingProperties\n"
             "set diaConcretePadFooting profile " +
             footing + "\npush diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 0,5000\naction ConcreteSlabProperties\n" +
             "set diaConcreteSlab profile " + slab + "\npush diaConcreteSlab ok\naction CreateConcreteSlab\nkeyin 0,5000,0\n" +
             "keyin 6000,5000,0\nkeyin 6000,9000,0\nkeyin 0,9000,0\nkeyin 0,5000,0\naction RebarGroupProperties\n" +
             "set rebar_group txtFldSize " + bar + "\npush rebar_group ok\naction CreateRebarGroup\npick \"" +
             drive::OpenWorkAreas().back().name + "\" 3000 14000 2900\nkeyin 0,14000,2900\nkeyin 6000,14000,2900\n" +
             "keyin 6000,14000,2900\nkeyin 0,14000,2900\nkeyin 0,14200,2900\naction Interrupt");
    };
    // The bars of both need the same concrete around them, so this beam is handed over before the
    // two go separate ways.
    play(
        "action ConcreteBeamProperties\nset diaConcreteBeam profile 300*500\npush diaConcreteBeam ok\naction CreateConcreteBeam\n"
        "keyin 0,14000,3000\nkeyin 6000,14000,3000\naction Interrupt");
    HandOver();
    Fetch("eva");
    Work("udo");
    draw("HEA200", "3600", "SHS100*5", "1200*1200", "200", "12");
    WriteOut();
    Work("eva");
    draw("HEA240", "3700", "SHS120*5", "1500*1500", "250", "16");
    const size_t count = parts().size();
    ReadIn();
    // Of the five things that Udo has drawn four are parts: column, beam, footing and slab. The
    // bars are no part, so they don't add to this number, but they are the fifth place that the
    // list has to name.
    EXPECT_EQ(parts().size(), count + 4);
    ExpectTold("stand twice in one place");
    const std::string told = readFile(system / "eva/hall/logs/conflicts.log");
    for (const std::string piece : {"Profile: HEA240 -> HEA200", "Position: 0 5000 3700 -> 0 5000 3600", "Profile: SHS120*5 -> SHS100*5",
                                    "Profile: 1500*1500 -> 1200*1200", "Profile: 250 -> 200", "Size: 16 -> 12"})
        EXPECT_PRED_FORMAT2(testing::IsSubstring, piece, told);
    const std::regex twice("you and udo have each made one in this place");
    EXPECT_EQ(std::distance(std::sregex_iterator(told.begin(), told.end(), twice), {}), 5) << told;
}

// Only the name of the user changes, the model stays open, so one folder sends the work of two
// people. A part that is new to the reader is told as made by its first author, even if another
// one has changed it since; one that was there before names all who have changed it.
TEST_F(SharedFolder, WhatSeveralHaveWorkedOnIsNewByItsMakerAndChangedByAll) {
    addBeam(5000);
    change("", "NEW", "HEA300");
    change("ONE", "ONE", "HEA400");
    HandOver();
    setenv("USERNAME", "cem", 1);  // at the same desk
    change("NEW", "NEW", "HEB300");
    change("ONE", "GIRDER", "HEA400");
    HandOver();
    Fetch("eva");
    const std::string told = readFile(system / "eva/hall/logs/sharing_changes.log");
    EXPECT_TRUE(std::regex_search(told, std::regex("NEW[^\n]*: new, by udo\n"))) << told;
    EXPECT_TRUE(std::regex_search(told, std::regex("GIRDER[^\n]*: changed by udo, cem\\."))) << told;
}

TEST_F(SharedFolder, WhatOneHasNumberedAgainIsNumberedForAllThoughItKeepsItsMark) {
    // Counts the parts whose number is missing or no longer fits.
    const auto unnumbered = [] {
        return std::ranges::count_if(productmodel::Structural().ObjectIds(DB_PART), [](int id) { return !models().IsNumbered(id); });
    };
    drive::RunAction("NumberModified");
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.standard = "7990";
    const int drilled = productmodel::Structural().ObjectIds(DB_PART).front();
    // The holes come after the numbering, so the first beam no longer fits its mark. In this state
    // it is sent, and Eva sees one part in doubt.
    ASSERT_TRUE(models().CreateBolts(bolts, {drilled}, {100, 0, 0}, {300, 0, 0}) && models().CommitChanges());
    WriteOut();

    Work("eva");
    ReadIn();
    EXPECT_EQ(unnumbered(), 1) << system.TakeLog();
    ASSERT_TRUE(system.SaveModel());

    Work("udo");
    drive::RunAction("NumberModified");
    EXPECT_EQ(unnumbered(), 0);
    WriteOut();

    Work("eva");
    ReadIn();
    // His second numbering has kept the mark, so the mark itself is no news in the packet. Yet the
    // fact that it fits again has to arrive.
    EXPECT_EQ(unnumbered(), 0) << system.TakeLog();
}

// Eva numbers a beam while its end isn't cut, then its connection cuts it again: for Udo it has never changed.
TEST_F(SharedFolder, WhoNumbersAPartInBetweenLearnsThatItsMarkFitsAgain) {
    connectThreeBeamsAtAColumn();
    HandOver();

    Work("eva");
    ReadIn();
    // The beam that ends at 6000,25000 has one cut, where it meets the middle column.
    const int beam = beamTo(6000, 25000);
    const auto cuts = model::store::Db().Referrers(beam, DB_FITTING);
    ASSERT_EQ(cuts.size(), 1u);
    const std::string column = std::to_string(columnAt(6000));
    ASSERT_TRUE(models().DeleteObject(cuts.front()) && models().CommitChanges());  // not by hand, or else it would stay away
    // The beam is numbered without its cut, and then the column is raised by 250, which builds the
    // connection anew and brings the cut back. Now the beam no longer fits the number that she has
    // given in between, though to Udo its shape was the same all along.
    play("action NumberModified\nobjects " + column +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 250\nanswer \"Objects outside work area\" 1\npush Move "
         "dia_move_apply\npush Move dia_move_ok");
    ASSERT_EQ(model::store::Db().Referrers(beam, DB_FITTING).size(), 1u);
    EXPECT_FALSE(models().IsNumbered(beam));
    HandOver();

    Work("udo");
    ReadIn();
    drive::RunAction("NumberModified");
    WriteOut();

    Work("eva");
    ReadIn();
    // Udo has found all numbers in order and has sent that. Nothing may be left in doubt for Eva,
    // although the beam was numbered in another shape in her own model.
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        EXPECT_TRUE(models().IsNumbered(id)) << marksByGuid()[models().GetGuidText(id)] << system.TakeLog();
}

// Eva connects and numbers, so her marks take account of plates and holes. Udo numbers the bare
// frame at the same time. As he has changed nothing else, her state has to win as a whole, and his
// marks must not split or shift those of her plates.
TEST_F(SharedFolder, NewConnectionsStayAsTheyWereMadeWhereSomebodyHasOnlyNumbered) {
    makeThreeBeamsAtAColumn();
    HandOver();

    Work("eva");
    ReadIn();
    connectAll();
    const std::map<std::string, std::string> marks = marksByGuid();
    WriteOut();

    Work("udo");
    drive::RunAction("NumberModified");
    ReadIn();
    EXPECT_EQ(marksByGuid(), marks) << system.TakeLog();
}

TEST_F(SharedFolder, WhoHasConnectedWhatAnotherNumbersNeedNotNumberItAgain) {
    // A girder with the prefix G runs from x 0 to 7600, and a beam with the prefix B leaves it at
    // x 2700. Eva connects the two without numbering and only saves that.
    play(
        "action PartProperties\nset part_attrib profile IPE600\nset part_attrib assembly_number_prefix G\npush part_attrib ok\n"
        "action CreateBeam\nkeyin 0,20000,5200\nkeyin 7600,20000,5200\naction Interrupt\naction PartProperties\n"
        "set part_attrib assembly_number_prefix B\npush part_attrib ok\naction CreateBeam\nkeyin 2700,20000,5200\n"
        "keyin 2700,29000,5200\naction Interrupt");
    HandOver();
    Work("eva");
    ReadIn();
    play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    ASSERT_TRUE(system.SaveModel());
    for (int round = 0; round < 2; ++round) {  // at first without her connections
        Work("udo");
        ReadIn();
        drive::RunAction("NumberModified");
        HandOver();
        Work("eva");
        ReadIn();
        // Her connections go out at the end of the first round. So Udo numbers the bare beams
        // first and the connected ones in the second round, and after that she must have no part
        // and no assembly left whose number doesn't fit.
        if (round == 0) HandOver();
    }
    for (const int type : {DB_PART, DB_ASSEMBLY})
        for (const int id : productmodel::Structural().ObjectIds(type))
            EXPECT_TRUE(models().IsNumbered(id)) << type << " " << marksByGuid()[models().GetGuidText(id)] << system.TakeLog();
}

// One beam is a quarter of a millimetre shorter now, which leaves its mark as it is. Whoever has changed the column sees that, too.
TEST_F(SharedFolder, WhoChangesAColumnSeesTheSameMarksAsTheOthers) {
    // The GUIDs of the parts whose number doesn't fit. Comparing the sets and not their sizes
    // makes sure that both users are in doubt about the same pieces.
    const auto inDoubt = [] {
        std::set<std::string> guids;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (!models().IsNumbered(id)) guids.insert(models().GetGuidText(id));
        return guids;
    };
    connectThreeBeamsAtAColumn();
    HandOver();
    Work("eva");
    ReadIn();
    giveProfile(columnAt(6000), "HEB240");
    WriteOut();
    const auto ofEva = inDoubt();
    EXPECT_FALSE(ofEva.empty());
    Work("udo");
    ReadIn();
    EXPECT_EQ(inDoubt(), ofEva) << system.TakeLog();
}

// Both change a beam, and what one of them did holds. The beams beside it are bolted as beside that one.
TEST_F(SharedFolder, NeighboursOfADisputedBeamKeepTheirBolts) {
    // Each round has Udo make the disputed beam a HEA160 without having read what Eva did. In the
    // first round she has given it another profile, and in the second one she has deleted it.
    connectThreeBeamsAtAColumn();
    WriteOut();
    for (const bool isDeleted : {false, true}) {
        Work("eva");
        ReadIn();
        if (isDeleted)
            play("objects " + std::to_string(beamTo(0, 20000)) + "\nkey 46");
        else
            giveProfile(beamTo(0, 20000), "IPE400");
        WriteOut();
        const std::multiset<std::string> ofEva = drilled();
        EXPECT_GE(ofEva.size(), isDeleted ? 3u : 5u);

        Work("udo");
        giveProfile(beamTo(0, 20000), "HEA160");
        // His profile has given the beams beside it other bolts, too, as they share the column. So
        // there is something to put back when her state of the beam wins.
        EXPECT_NE(drilled(), ofEva);
        ReadIn();
        ExpectTold("changed by you and by another user");
        // Not only the bolts of the disputed beam but all groups have to be as in her model, with
        // places, numbers and profiles.
        EXPECT_EQ(drilled(), ofEva) << "deleted: " << isDeleted;
        WriteOut();
    }
}

TEST_F(SharedFolder, AnIssuedMarkStaysWithANeighbourOfADisputedBeam) {
    connectThreeBeamsAtAColumn();
    WriteOut();
    Work("eva");
    ReadIn();
    // Eva deletes the beam and numbers, which gives the beams next to it their marks without that
    // neighbour. These are the marks that have gone out.
    play("objects " + std::to_string(beamTo(0, 20000)) + "\nkey 46\naction NumberModified");
    WriteOut();
    const auto issued = marksByGuid();

    Work("udo");
    giveProfile(beamTo(0, 20000), "HEA160");  // and its neighbours other plates
    drive::RunAction("NumberModified");
    EXPECT_NE(marksByGuid(), issued);
    ReadIn();
    ExpectTold("have got another mark");
    // After reading in, the connections are those of Eva again, so another numbering has to find
    // her marks and not to give new ones for the plates that Udo had in between.
    drive::RunAction("NumberModified");
    EXPECT_EQ(marksByGuid(), issued) << system.TakeLog();
}

// With the setting for new numbers each change costs a number, so a piece that is built anew while
// reading in could easily get one more. Udo changes the beam to 6000,25000, reads in Eva's other
// beam at the same column, numbers both and sends the result; Eva has to arrive at the same marks
// by reading alone.
TEST_F(SharedFolder, AMarkDoesNotDependOnWhoReadsItIn) {
    connectThreeBeamsAtAColumn();
    const std::string takeNewNumbers =
        "action NumberingSettings\nset m3_dialog m3_modified_options_om \"Take new number\"\npush m3_dialog m3_ok\n";
    WriteOut();
    Work("eva");
    ReadIn();
    play(takeNewNumbers);
    giveProfile(beamTo(0, 20000), "IPE400");
    drive::RunAction("NumberModified");
    WriteOut();

    Work("udo");  // has another beam at the same column
    play(takeNewNumbers);
    giveProfile(beamTo(6000, 25000), "IPE450");
    ReadIn();
    drive::RunAction("NumberModified");
    WriteOut();
    const auto ofUdo = marksByGuid();

    Work("eva");
    ReadIn();
    EXPECT_EQ(marksByGuid(), ofUdo);
}

TEST_F(SharedFolder, NumberingSettingsThatTwoHaveChangedHoldTogether) {
    // Each call opens the dialog, changes one field and closes it with OK, which stores all the
    // fields. So a field that the user hasn't touched is stored with the value that he has at that
    // time.
    const auto set = [](const std::string& field, const std::string& value) {
        play("action NumberingSettings\nset m3_dialog " + field + " \"" + value + "\"\npush m3_dialog m3_ok");
    };
    // Reads in and looks into the dialog for the two settings, one from each user. It cancels, so
    // that looking makes no change of its own.
    const auto expectBoth = [this] {
        ReadIn();
        drive::RunAction("NumberingSettings");
        EXPECT_EQ(drive::Text("m3_dialog", "m3_modified_options_om"), "Take new number");
        EXPECT_EQ(drive::Text("m3_dialog", "m3_tolerance_1"), "5.00");
        system.Press("m3_dialog", "m3_cancel");
    };
    set("m3_modified_options_om", "Take new number");
    ASSERT_TRUE(system.SaveModel());
    Work("eva");
    set("m3_tolerance_1", "5");
    HandOver();
    Work("udo");
    expectBoth();
    HandOver();
    Work("eva");
    expectBoth();

    set("m3_tolerance_1", "7");
    HandOver();
    Work("udo");
    set("m3_tolerance_1", "3");
    // Here both have changed the same field. What the message has to say is announced before the
    // command that reads in. The value of the packet, 7, replaces his 3.
    play("expect \"changed by you and by another user\"\naction FileSynchIn");
    EXPECT_NE(readFile(system / "udo/hall/logs/conflicts.log").find("Tolerance of concrete: 3 -> 7"), std::string::npos);
    system.Press("qz_report", "list_close");
    // The list is closed and called up again, as a user would who looks for it later.
    drive::RunAction("SharingChanges");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Tolerance of concrete: 3 -> 7", drive::Dump("qz_report")) << "what he has lost stays there";
}

TEST_F(SharedFolder, TellsWhatOthersHaveSetForTheWholeProject) {
    play(
        "action NumberingSettings\nset m3_dialog m3_tolerance 12\npush m3_dialog m3_ok\naction ProjectProperties\n"
        "set dia_project_dialog Text_324 School\npush dia_project_dialog ok");
    HandOver();
    Work("eva");
    // Typed and cancelled, so it must not count as a change of hers; without it the 12 of Udo
    // would arrive just the same.
    play("action NumberingSettings\nset m3_dialog m3_tolerance 1\npush m3_dialog m3_cancel");
    ReadIn();
    const std::string list = drive::Dump("qz_report");
    for (const char* const piece : {"Tolerance of steel: 1 -> 12", "-> School"}) EXPECT_PRED_FORMAT2(testing::IsSubstring, piece, list);
    EXPECT_EQ(list.find("Tolerance of concrete"), list.npos) << "it is as it was\n" << list;
}

// Eva makes beams of two storeys higher, which gives them other end plates, while Udo raises the upper one.
TEST_F(SharedFolder, PlatesOfTwoSizesHaveTwoMarksThoughOneHasMovedWhatTheOtherHasNumbered) {
    // Three columns of 7500 carry beams at 3600 and 7200 in two bays, which makes four beams. Eva
    // gives those of the first bay, the ones that end at x 6000, a higher profile.
    play(
        "action ColumnProperties\nset column_attrib profile HEB260\nset column_attrib top 7500\npush column_attrib ok\n"
        "action CreateColumn\nkeyin 0,18000\nkeyin 6000,18000\nkeyin 12000,18000\naction PartProperties\nset part_attrib name BEAM\n"
        "set part_attrib profile IPE300\npush part_attrib ok\naction CreateBeam\nkeyin 0,18000,3600\nkeyin 6000,18000,3600\n"
        "keyin 6000,18000,3600\nkeyin 12000,18000,3600\nkeyin 0,18000,7200\nkeyin 6000,18000,7200\nkeyin 6000,18000,7200\n"
        "keyin 12000,18000,7200\naction Interrupt");
    connectAll();
    HandOver();
    Work("eva");
    ReadIn();
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (const auto& part = *model::store::Db().Get<db_part_s>(id); part.name == "BEAM")
            if (std::lround(model::store::Db().Get<db_point_s>(part.end)->p.x) == 6000) giveProfile(id, "IPE330");
    drive::RunAction("NumberModified");
    ASSERT_TRUE(system.SaveModel());

    Work("udo");
    // The distances 3600 and 3900 put the levels at 3600 and 7500, so the two upper beams rise
    // from 7200 to 7500 with their plates.
    typeIntoGrid("dia_grid_zcoord", "0 3600 3900");
    drive::RunAction("NumberModified");
    WriteOut();
    Work("eva");
    ReadIn();
    drive::RunAction("NumberModified");
    // Collects for each mark the profile and the length of the parts that bear it, such as an end
    // plate of one size. The count of raised beams makes sure that Udo's change has really
    // arrived, or else the test would pass without having tried anything.
    std::map<std::string, std::set<std::string>> sizes;
    int raised = 0;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (model::Position_s position; models().GetPosition(id, position) && models().IsNumbered(id)) {
            const auto& part = *model::store::Db().Get<db_part_s>(id);
            const auto at = [](int point) { return model::store::Db().Get<db_point_s>(point)->p; };
            raised += part.name == "BEAM" && std::lround(at(part.start).z) == 7500;
            sizes[position.text].insert(part.profile + " x " +
                                        std::to_string(std::lround(geometry::Distance(at(part.start), at(part.end)))));
        }
    EXPECT_EQ(raised, 2);
    for (const auto& [mark, all] : sizes) EXPECT_EQ(all.size(), 1u) << mark << ": " << testing::PrintToString(all) << system.TakeLog();
}

// The second of two packets can't be read in.
TEST_F(SharedFolder, WhatHasComeKeepsItsMarkThoughLaterWorkCouldNotBeReadIn) {
    // Hides nothing but the place: each beam runs from x 0 to 5000 at y, and is numbered at once.
    // The mark lookup below goes by profile, as these beams have no names of their own to tell
    // them apart.
    const auto draw = [](const std::string& profile, int y) {
        const std::string at = "," + std::to_string(y) + ",0\n";
        play("action PartProperties\nset part_attrib profile " + profile + "\npush part_attrib ok\naction CreateBeam\nkeyin 0" + at +
             "keyin 5000" + at + "action Interrupt\naction NumberModified");
    };
    const auto markOf = [](const std::string& profile) {
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (model::Position_s position; model::store::Db().Get<db_part_s>(id)->profile == profile && models().GetPosition(id, position))
                return position.text;
        return std::string();
    };
    draw("IPE300", 3000);
    const std::string mark = markOf("IPE300");
    WriteOut();
    // A second packet, in which THREE is changed. Eva has changed THREE as well, so her own state
    // would have to be kept in a file before Udo's replaces it.
    change("THREE", "THREE", "IPE400");
    HandOver();
    Work("eva");
    draw("HEB200", 4000);
    EXPECT_EQ(markOf("HEB200"), mark);
    change("THREE", "THREE", "HEB300");
    fs::create_directory(system / "eva/hall/conflict.log");  // where her own state of it would be kept
    // A folder has the name of that file, so it can't be written and the second packet is given
    // up. The first one stays read, with the IPE300 under its mark; her HEB200 had the same mark
    // and has to give way as usual.
    play("expect \"could not be read in\"\naction FileSynchIn\naction NumberModified");
    EXPECT_EQ(markOf("IPE300"), mark) << system.TakeLog();
    EXPECT_NE(markOf("HEB200"), mark);
}

// Udo makes a column heavier, and hasn't numbered it yet. Eva has changed it, too, and back again.
TEST_F(SharedFolder, EqualColumnsKeepTheirMarkBesideOneThatIsToBeNumbered) {
    // Builds two lists of points for three columns at x 20000. substr(6) takes what follows
    // "20000,", so for "20000,5000" it is 5000, the y at which the column is picked for its base
    // plate.
    std::string columns, basePlates;
    for (const std::string at : {"20000,0", "20000,5000", "20000,10000"}) {
        columns += "keyin " + at + "\n";
        basePlates += "pick \"View_01 window_1\" 20130 " + at.substr(6) + " 1000\nkeyin " + at + ",0\n";
    }
    play("view3d 0 90\naction ColumnProperties\nset column_attrib profile HEB260\nset column_attrib top 3600\npush column_attrib ok\n" +
         ("action CreateColumn\n" + columns) + "action Interrupt\naction \"Detail 1101\"\n" + basePlates +
         "action Interrupt\naction NumberModified");
    HandOver();
    Work("eva");
    ReadIn();
    // Forth to HEB300 and back to HEB260, with a numbering after each step. In the end the column
    // is as it was, but its record and its number have been touched twice.
    for (const char* profile : {"HEB300", "HEB260"}) {
        giveProfile(columnAt(20000, 0), profile);
        drive::RunAction("NumberModified");
    }
    WriteOut();

    Work("udo");
    // The assembly marks of the two columns that nobody has changed. Udo's own column is HEB300
    // and not numbered yet, so it is left out here.
    const auto marksOfOthers = [] {
        std::multiset<std::string> marks;
        for (const int id : {columnAt(20000, 5000), columnAt(20000, 10000)})
            if (model::Position_s position; models().GetPosition(models().GetAssemblyOf(id), position)) marks.insert(position.text);
        return marks;
    };
    giveProfile(columnAt(20000, 0), "HEB300");
    const auto before = marksOfOthers();
    EXPECT_EQ(before.size(), 2u);
    ReadIn();
    EXPECT_EQ(marksOfOthers(), before) << system.TakeLog();
}

TEST_F(SharedFolder, AnchorsOfOneReachAsDeepIntoTheFootingsOfTheOther) {
    // Gives the lowest z of the bolts as a positive depth. Each group has to have a box, or the
    // expectation fails.
    const auto depth = [] {
        geometry::Extrema_c box;
        for (const int id : model::store::Db().Ids(DB_SCREW)) EXPECT_TRUE(models().GetExtrema(id, 0, box));
        return -box.min.z;
    };
    const std::string column =
                          "action ColumnProperties\nset column_attrib profile HEB260\nset column_attrib top 3600\n"
                          "push column_attrib ok\naction CreateColumn\nkeyin 20000,0\naction Interrupt\n",
                      basePlate = "action \"Detail 1101\"\npick \"View_01 window_1\" 20130 0 1000\nkeyin 20000,0,0\naction Interrupt\n",
                      footing =
                          "action PadFootingProperties\nset diaConcretePadFooting profile 1800*1800\n"
                          "set diaConcretePadFooting top -50\nset diaConcretePadFooting bottom -650\npush diaConcretePadFooting ok\n"
                          "action CreatePadFooting\nkeyin 20000,0\naction Interrupt\n";
    play("view3d 0 90\n" + column + basePlate);
    const double withoutGrout = depth();
    HandOver();
    Work("eva");
    play(footing);
    ReadIn();
    // The base plate is Udo's and the footing is Eva's, so the anchors can be fitted only where
    // both meet, that is while she reads in. Udo has to get the same depth from her packet, and
    // not a second addition to it.
    EXPECT_NEAR(depth(), withoutGrout + 100, 1) << system.TakeLog();
    WriteOut();
    Work("udo");
    ReadIn();
    EXPECT_NEAR(depth(), withoutGrout + 100, 1) << system.TakeLog();
}

// Udo copies a column with its base plate, Eva changes a beam at it; then he alone numbers.
TEST_F(SharedFolder, WhoNumbersAloneNumbersForAll) {
    // Marks of assemblies by GUID, with "(?)" behind those whose number no longer fits. So the
    // comparison between the users notices a different state as well as a different mark.
    const auto marks = [] {
        std::map<std::string, std::string> all;
        for (const int id : model::store::Db().Ids(DB_ASSEMBLY))
            if (model::Position_s position; models().GetPosition(id, position))
                all[models().GetGuidText(id)] = position.text + (models().IsNumbered(id) ? "" : "(?)");
        return all;
    };
    const std::string connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\n";
    const std::string beam = "action PartProperties\nset part_attrib name BEAM\nset part_attrib profile IPE200\npush part_attrib ok\n";
    play("view3d 0 90");
    // Two rounds in one model, with x 20000 and then 12000, so that the second frame stands clear
    // of the first one. In the first round a tie hangs on the second column, and in the other one
    // that column is 400 higher.
    for (const bool hasTie : {true, false}) {  // at first, where the column is copied without it
        const int x = hasTie ? 20000 : 12000;
        // Puts a point together as script text: with x 20000, at(6000, ",3000") gives
        // "20000,6000,3000" and a newline. A point without a height has an empty rest.
        const auto at = [x](int y, const char* rest) { return std::to_string(x) + "," + std::to_string(y) + rest + "\n"; };
        const auto column = [&](int y, const char* top) {
            return "action ColumnProperties\nset column_attrib assembly_number_prefix C\nset column_attrib profile HEA300\n"
                   "set column_attrib top " +
                   std::string(top) + "\npush column_attrib ok\naction CreateColumn\nkeyin " + at(y, "") + "action Interrupt\n";
        };
        const auto plate = [&](int y) {
            return "pick \"View_01 window_1\" " + std::to_string(x + 145) + " " + std::to_string(y) + " 1000\nkeyin " + at(y, ",0");
        };
        play(column(0, "3600") + column(6000, hasTie ? "3600" : "4000") + beam + "action CreateBeam\nkeyin " + at(0, ",3000") + "keyin " +
             at(6000, ",3000") + (hasTie ? "keyin " + at(6000, ",2000") + "keyin " + std::to_string(x + 2000) + ",6000,2000\n" : "") +
             "action Interrupt\n" + connect + "action \"Detail 1101\"\n" + plate(0) + plate(6000) +
             "action Interrupt\naction NumberModified");
        HandOver();
        Fetch("eva");

        Work("udo");
        if (hasTie) play("objects " + std::to_string(beamTo(x + 2000, 6000)) + "\naction DeleteSelected");
        // The window reaches from 5500 to 6500 along y and catches the second column with what
        // belongs to it. The copy lands 6000 further, at y 12000, and is joined to its original by
        // a new beam.
        play("drag \"View_01 window_1\" " + std::to_string(x - 1000) + " 5500 0 " + std::to_string(x + 1000) +
             " 6500 0\naction CopyTranslate\nset Copy dx 0\nset Copy dy 6000\npush Copy dia_copy_apply\npush Copy dia_copy_ok\n" + beam +
             "action CreateBeam\nkeyin " + at(6000, ",3000") + "keyin " + at(12000, ",3000") + "action Interrupt\n" + connect);
        HandOver();
        Work("eva");
        ReadIn();
        // Without numbering, so only Udo gives numbers to what both have done.
        giveProfile(beamTo(x, 6000), "IPE220");
        HandOver();

        Work("udo");
        ReadIn();
        drive::RunAction("NumberModified");
        const auto ofUdo = marks();
        EXPECT_EQ(std::ranges::count(ofUdo, hasTie ? "C\\2" : "C\\3", &std::pair<const std::string, std::string>::second), 2);
        HandOver();
        system.TakeLog();
        Work("eva");
        ReadIn();
        // After his numbering the marks must be the same with Eva without a numbering of hers, and
        // the same with Udo when her next packet has come back to him.
        EXPECT_EQ(marks(), ofUdo) << "with a tie: " << hasTie << system.TakeLog();
        HandOver();
        Work("udo");
        ReadIn();
        EXPECT_EQ(marks(), ofUdo) << "issued drawings must stay right";
    }
}

// A part that is moved stays as it is: its points are other ones.
TEST_F(SharedFolder, NobodyMovesWhatTheOtherHasDeletedWithoutHearingOfIt) {
    const auto raise = [](const char* name) {
        play("objects " + std::to_string(partNamed(name)) +
             "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 100\npush Move dia_move_apply\npush Move dia_move_ok");
    };
    const auto remove = [](const char* name) { play("objects " + std::to_string(partNamed(name)) + "\nkey 46"); };
    raise("ONE");
    remove("TWO");
    HandOver();

    Work("eva");
    remove("ONE");
    raise("TWO");
    ReadIn();
    ExpectTold("belong to something that one of you has deleted");
    // A deletion holds in both cases, whoever has made it: ONE was deleted by Eva and TWO by Udo,
    // so only THREE is left, and both cases are in the list.
    EXPECT_EQ(parts(), std::multiset<std::string>{"THREE HEA300"});
    const std::string list = readFile(system / "eva/hall/logs/conflicts.log");
    EXPECT_NE(list.find("ONE HEA300, 1-2/A: you have deleted it"), std::string::npos) << list;
    EXPECT_NE(list.find("you have changed it, udo has deleted it"), std::string::npos) << list;
}

// Cuts and bars are made for the part as their maker has it. One moves it, the other one works on it, and makes it larger.
TEST_F(SharedFolder, WhatBelongsToAPartFollowsWhatTheOtherDoesToIt) {
    // With y 9000 the girder runs from x 0 to 6000 at height 3000, and the footing of 1800 by 1800
    // lies around 10000,9000. The bars lie at its bottom from 9100 to 10900 and from 8100 to 9900,
    // which is half its width, 900, to either side.
    const auto draw = [](int y) {
        const std::string at = std::to_string(y), low = std::to_string(y - 900), high = std::to_string(y + 900);
        play("action PartProperties\nset part_attrib name GIRDER\nset part_attrib profile IPE300\npush part_attrib ok\n" +
             ("action CreateBeam\nkeyin 0," + at) + ",3000\nkeyin 6000," + at + ",3000\naction Interrupt\n" +
             "action PadFootingProperties\nset diaConcretePadFooting name PAD\nset diaConcretePadFooting profile 1800*1800\n" +
             "set diaConcretePadFooting top -230\nset diaConcretePadFooting bottom -830\npush diaConcretePadFooting ok\n" +
             "action CreatePadFooting\nkeyin 10000," + at + "\naction Interrupt\naction RebarGroupProperties\n" +
             "set rebar_group txtFldSize 16\nset rebar_group optMnuRebarMethod target\nset rebar_group txtFldTargetSpacing 150\n" +
             "push rebar_group ok\nplan");
        const std::string view = drive::OpenWorkAreas().back().name;
        play("action CreateRebarGroup\npick \"" + view + "\" 10900 " + at + " -500\nkeyin 9100," + low + ",-830\nkeyin 10900," + low +
             ",-830\nkeyin 10900," + low + ",-830\nkeyin 9100," + low + ",-830\nkeyin 9100," + high + ",-830\naction Interrupt");
    };
    const auto move = [](const std::string& girder, const std::string& pad) {
        play("objects " + girder + ' ' + pad +
             "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 1000\npush Move dia_move_apply\npush Move dia_move_ok");
    };
    // Cuts the girder at x 4500 and makes the footing 2400 wide. The place of the cut is taken
    // from the girder as it is in the builder's own model, not yet moved.
    const auto build = [](const std::string& girder, const std::string& pad) {
        const Vector_c at = model::store::Db().Get<db_point_s>(model::store::Db().Get<db_part_s>(std::stoi(girder))->start)->p;
        const std::string y = std::to_string(int(at.y));
        play("run acmd_create_fitting \"\" obj#" + girder + " pos#4500:" + y + ":3000;4500:" + std::to_string(int(at.y) + 500) +
             ":3000\nobjects " + pad + "\naction PadFootingProperties\npush diaConcretePadFooting get\n" +
             "set diaConcretePadFooting profile 2400*2400\npush diaConcretePadFooting modify\npush diaConcretePadFooting cancel");
    };
    int y = 9000;
    // Both orders are tried: whoever comes second reads in on top of his own work. Eva always
    // moves and Udo always builds, whatever the order.
    for (const auto& [first, second] : {std::pair("eva", "udo"), std::pair("udo", "eva")}) {
        Work("udo");
        ReadIn();
        // The girder and the footing of the former round lose their names, so that partNamed finds
        // the new ones. In the first round nothing has these names and nothing happens.
        change("GIRDER", "", "IPE300");
        change("PAD", "", "1800*1800");
        draw(y);
        HandOver();
        Fetch("eva");
        for (const std::string user : {first, second}) {
            Work(user.c_str());
            const std::string girder = std::to_string(partNamed("GIRDER")), pad = std::to_string(partNamed("PAD"));
            user == "eva" ? move(girder, pad) : build(girder, pad);
            if (user == second) ReadIn();
            HandOver();
        }
        for (const char* user : {second, first}) {
            Work(user);
            ReadIn();
            const model::store::Store_c& model = model::store::Db();
            const Ids_t cuts = model.Referrers(partNamed("GIRDER"), DB_FITTING), bars = model.Referrers(partNamed("PAD"), DB_REBAR);
            ASSERT_EQ(cuts.size() + bars.size(), 2u) << system.TakeLog();
            // The cut was made at 4500 and has to go along with the move of 1000, so it lies at
            // 5500. The footing's centre moves from 10000 to 11000 and half its new width is 1200,
            // so the bars begin at 9800 and end 1200 beyond y.
            EXPECT_NEAR(model.Get<db_cut_s>(cuts[0])->p[0].x, 5500, 0.1) << first << " was first, at " << user;
            const auto& polygons = model.Get<db_rebar_s>(bars[0])->polygons;
            EXPECT_NEAR(polygons[0].points.front().x, 11000 - 1200, 0.1) << first << " was first, at " << user;
            EXPECT_NEAR(polygons[1].points.back().y, y + 1200, 0.1) << first << " was first, at " << user;
            ASSERT_TRUE(system.SaveModel());
        }
        y += 4000;
    }
}

// Udo reads in twice without closing the program. The drawing of a mark stays with the beams that keep it.
TEST_F(SharedFolder, ADrawingStaysWithItsMarkThoughItsBeamGetsAnotherOne) {
    Work("eva");
    for (const char* name : {"ONE", "TWO", "THREE"}) change(name, "BEAM", "HEA300");
    play("action NumberModified");
    WriteOut();
    // The names of the packets in the shared folder, taken before and after the second change. The
    // difference has to be one packet, which is then carried aside so that Udo reads only the
    // first one.
    const auto packets = [this] {
        std::set<fs::path> all;
        for (const auto& packet : fs::directory_iterator(shared + "/packets")) all.insert(packet.path());
        return all;
    };
    const std::set<fs::path> before = packets();
    change("BEAM", "BEAM", "IPE300");
    play("action NumberModified");
    HandOver();
    std::set<fs::path> later = packets();
    std::erase_if(later, [&](const fs::path& packet) { return before.contains(packet); });
    ASSERT_EQ(later.size(), 1u);
    const fs::path aside = system / "later";
    fs::rename(*later.begin(), aside);

    Work("udo");
    ReadIn();
    play("action SelectAll\naction CreateSinglePartDrawings");
    const Ids_t drawings = model::store::Db().Ids(DB_DRAWING);
    ASSERT_EQ(drawings.size(), 1u) << system.TakeLog();
    // Looks up each time which beam the drawing belongs to, as this is what reading in may change.
    const auto drawn = [&] { return model::store::Db().Get<db_drawing_c_tag>(drawings[0])->object; };
    const int first = drawn();
    // The later packet comes back to its place while Udo's program is still open. In it the first
    // BEAM is IPE300, the very one from which the common drawing was made.
    fs::rename(aside, *later.begin());
    ReadIn();
    ASSERT_EQ(model::store::Db().Get<db_part_s>(first)->profile, "IPE300");
    // The sheet shows a HEA300 under the mark that the other two beams keep, so the drawing has to
    // pass to one of them and not to go with the beam that has changed.
    EXPECT_EQ(model::store::Db().Get<db_part_s>(drawn())->profile, "HEA300");
}

// Eva has given the second of two beams the mark under which Udo has drawn the first one.
TEST_F(SharedFolder, DrawingsThatAreOrderedAgainGetTheMarksThatTheirBeamsHaveNow) {
    const auto add = [](const std::string& name, const std::string& length) {
        play("action PartProperties\nset part_attrib name " + name + "\npush part_attrib ok\naction CreateBeam\nkeyin 0,9000,0\nkeyin " +
             length + ",9000,0\naction Interrupt");
    };
    // Two beams that differ in length and name. Udo only saves them, so when Eva numbers later
    // they aren't in her model until he has written them out.
    add("FIRST", "3000");
    add("SECOND", "4000");
    ASSERT_TRUE(system.SaveModel());
    Work("eva");
    add("HERS", "5000");
    HandOver();
    Fetch("udo");
    HandOver();
    Fetch("eva");
    play("action NumberModified");
    HandOver();

    Work("udo");
    // Selects both beams by their ids in Udo's model and orders their drawings. The same text is
    // played before and after reading in, which has exchanged the marks.
    const std::string draw =
        "objects " + std::to_string(partNamed("FIRST")) + ' ' + std::to_string(partNamed("SECOND")) + "\naction CreateSinglePartDrawings";
    play("action NumberModified\n" + draw);
    ReadIn();
    play(draw);
    std::set<std::string> titles;
    for (const int id : model::store::Db().Ids(DB_DRAWING)) titles.insert(drawings::Drawings_i::Get()->GetDrawingTitle(id));
    // The titles are compared as a whole set, so a sheet that is left over under an old mark fails
    // as well as one with the wrong name.
    EXPECT_EQ(titles, (std::set<std::string>{"W [P\\2] - FIRST", "W [P\\3] - SECOND"}));
}

TEST_F(SharedFolder, WhoHasChangedAPartIsToldHowItIsNowThoughOthersHaveChangedItTwice) {
    change("ONE", "ONE", "HEB200");
    ASSERT_TRUE(system.SaveModel());
    Work("eva");
    for (const char* profile : {"HEA200", "HEA220"}) {
        change("ONE", "ONE", profile);
        HandOver();
    }
    Work("udo");
    ReadIn();
    ExpectTold("changed by you and by another user");
    // Eva has sent two packets, HEA200 and then HEA220. The list has to lead from his own profile
    // to the one that holds now, without the step in between.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Profile: HEB200 -> HEA220", readFile(system / "udo/hall/logs/conflicts.log"));
}

// Udo has numbered a beam that Eva has deleted meanwhile, while she has given its mark to another one.
TEST_F(SharedFolder, TellsMarksOfDeletedBeamsThatStandForOthersNow) {
    for (const char* name : {"ONE", "TWO", "THREE"}) change(name, "BEAM", "HEA300");
    play("action NumberModified");
    HandOver();
    Fetch("eva");
    // Deletes the first BEAM and then makes the next one a HEA200, which gets number 2. Udo, who
    // knows nothing of this, makes the first one an IPE300 and also gives it number 2.
    play("objects " + std::to_string(partNamed("BEAM")) + "\naction DeleteSelected");
    change("BEAM", "BEAM", "HEA200");
    play("action NumberModified");
    HandOver();
    Work("udo");
    change("BEAM", "BEAM", "IPE300");
    play("action NumberModified");
    ReadIn();
    ExpectTold("changed by you and by another user");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "still called as before: \\2", readFile(system / "udo/hall/logs/conflicts.log"));
}

// Udo's two beams have got other marks, as Eva has numbered hers at the same time; then he makes them equal.
TEST_F(SharedFolder, SheetsShowThePieceOfTheirMarkWhenTwoDrawnBeamsBecomeEqual) {
    // Draws two upright members at x 0 and 9000 with the same name and different profiles, then
    // numbers them. Apply is pushed before each, as the dialog stays open for both.
    const auto addTwo = [](const std::string& name, const std::string& y, const char* first, const char* second) {
        std::string script = "action PartProperties\nset part_attrib name " + name + '\n';
        for (const std::string from : {"0", "9000"})
            script += std::string("set part_attrib profile ") + (from == "0" ? first : second) +
                      "\npush part_attrib apply\naction CreateBeam\nkeyin " + from + ',' + y + ",0\nkeyin " + from + ',' + y +
                      ",3000\naction Interrupt\n";
        play(script + "push part_attrib ok\naction NumberModified");
    };
    addTwo("HIS", "9000", "HEA160", "HEA180");
    play("action SelectAll\naction CreateSinglePartDrawings");
    ASSERT_TRUE(system.SaveModel());
    Work("eva");
    addTwo("HERS", "12000", "IPE270", "IPE240");
    HandOver();
    Fetch("udo");
    // Which of the two is found depends on the order of the ids, so its profile is looked up and
    // changed to the other one. Then both are equal, whichever it was.
    const int second = partNamed("HIS");
    giveProfile(second, model::store::Db().Get<db_part_s>(second)->profile == "HEA160" ? "HEA180" : "HEA160");
    play("action NumberModified\naction DrawingList\npush Drawing_selection select_all\naction UpdateDrawing");
    std::map<std::string, std::string> sheets;
    for (const int id : model::store::Db().Ids(DB_DRAWING)) {
        // Each sheet has to be filed under the mark that the beam it shows has now. Two equal
        // beams share one mark, so only one sheet with the name HIS may be left.
        const auto& drawing = *model::store::Db().Get<db_drawing_c_tag>(id);
        model::Position_s mark;
        ASSERT_TRUE(models().GetPosition(drawing.object, mark));
        EXPECT_EQ(drawing.key, "W [" + mark.text + ']') << system.TakeLog();
        sheets[drawing.key] = drawing.name;
    }
    EXPECT_EQ(std::ranges::count(sheets, "HIS", [](const auto& sheet) { return sheet.second; }), 1);
}

TEST_F(SharedFolder, WhoNumbersInALaterSessionIsToldWhichMarksOfOthersHaveNoDrawing) {
    makeThreeBeamsAtAColumn();
    play("action NumberModified");
    HandOver();
    Work("eva");
    ReadIn();
    play("action SelectAll\naction CreateSinglePartDrawings");
    ASSERT_TRUE(system.SaveModel());

    Work("udo");
    // Changes only the first of the beams, so the mark that it had stays in use by others and its
    // drawing isn't free. Together with the unnamed beam there is more than one new mark for which
    // Eva has no sheet.
    change("BEAM", "BEAM", "IPE300");  // another one keeps their mark
    addBeam(3000);
    play("action NumberModified");
    HandOver();
    Fetch("eva");
    // Opens the model again after Fetch has saved it. What she still has to be told must come from
    // the saved model, and not from the memory of the session that has read it in.
    Work("eva");
    system.TakeLog();
    play("action NumberModified");
    const std::string log = system.TakeLog();
    EXPECT_NE(log.find("New marks without a drawing: W [\\4], W [P\\4]"), std::string::npos) << log;
}

// Eva chooses other bolts, Udo another column: their connections are built anew with both.
TEST_F(SharedFolder, WhatOneChangesOnConnectionsStaysWhenTheOtherChangesTheirParts) {
    connectThreeBeamsAtAColumn();
    // The set of all bolt sizes in the model: one entry means that all groups have the chosen
    // size.
    const auto boltSizes = [] {
        std::set<double> sizes;
        for (const int id : model::store::Db().Ids(DB_SCREW)) sizes.insert(model::store::Db().Get<db_bolt_s>(id)->size);
        return sizes;
    };
    const auto chooseBolts = [](int size) {
        std::string all = "objects";
        for (const int id : model::store::Db().Ids(DB_SCREW)) all += ' ' + std::to_string(id);
        play(all + "\naction BoltProperties\npush screw_attrib all_values\nset screw_attrib sp_size " + std::to_string(size) +
             "\npush screw_attrib modify\npush screw_attrib cancel");
    };
    HandOver();
    int size = 24;
    double column = 6000;
    // Tries both orders. The second round takes other values, size 16 and the column at 12000, so
    // that what the first round has left can't pass for its result.
    for (const auto& [first, second] : {std::pair("eva", "udo"), std::pair("udo", "eva")}) {
        const auto work = [&](const std::string& user) {
            Work(user.c_str());
            if (user == "eva")
                chooseBolts(size);
            else
                giveProfile(columnAt(column), "HEA300");
        };
        for (const char* user : {first, second}) Fetch(user);
        work(first);
        HandOver();
        work(second);
        system.TakeLog();
        ReadIn();
        EXPECT_EQ(system.TakeLog().find("changed by you and by another user"), std::string::npos) << "nothing is lost";
        // The reader's connections are built anew for the other column while the size stays. It
        // mustn't fall back to that of the connection's settings, nor be told as a conflict, as
        // the two have changed different things.
        EXPECT_EQ(boltSizes(), std::set<double>{double(size)}) << first << " was first";
        HandOver();
        size = 16;
        column = 12000;
    }
}

TEST_F(SharedFolder, WhatOneHasDeletedStaysDeletedThoughOthersHaveSentSeveralChangesAroundIt) {
    makeFourColumnsInARow();
    HandOver();
    Fetch("eva");
    // Eva deletes the beams that end at 12000 and 18000 and keeps the first one. She only saves,
    // so Udo goes on with all three.
    for (const double x : {12000, 18000}) play("objects " + std::to_string(beamTo(x, 20000)) + "\naction DeleteSelected");
    ASSERT_TRUE(system.SaveModel());
    Work("udo");
    // Udo's work goes out in several packets that Eva reads in one go: other plates on the
    // connections, one of the beams deleted, a numbering, and a new phase. Each of the first three
    // touches what hangs on the beams that she has deleted.
    play(
        "action SelectAll\naction ComponentCatalog\nactivate ElementCatalogDialog tableElements 2\npush joint_101 on_off_button\n"
        "set joint_101 tpl1_en 1\nset joint_101 tpl1 15\npush joint_101 modify_button\n"
        "push joint_101 CANCEL_button");
    WriteOut();
    play("objects " + std::to_string(beamTo(18000, 20000)) + "\naction DeleteSelected");
    WriteOut();
    play("action NumberModified");
    WriteOut();
    addPhase("Roof");
    HandOver();

    Work("eva");
    ReadIn();
    const std::string list = drive::Dump("qz_report");
    for (const char* piece : {"It stays deleted", "Phase 2: new, by udo"}) EXPECT_PRED_FORMAT2(testing::IsSubstring, piece, list);
    const std::multiset<std::string> left = parts();
    EXPECT_EQ(left.count("BEAM IPE300"), 1u);
    // One beam is left with a plate at either end, and both have the thickness of 15 that Udo has
    // set. Plates of the deleted beams must not come back with his change.
    EXPECT_EQ(left.count("END PLATE PL15*155"), 2u);
    HandOver();
    Fetch("udo");
    EXPECT_EQ(parts(), left);
}

TEST_F(SharedFolder, AMarkInNcFilesOfSeveralStandsForOneColumn) {
    makeFourColumnsInARow();
    HandOver();
    Fetch("eva");
    // Numbers first, so that the files bear marks that fit, and makes them for everything.
    const std::string writeNcFiles =
        "action NumberModified\naction SelectAll\naction CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\n"
        "push diaNCFilesDialog close";
    Work("udo");
    play(writeNcFiles);
    const std::string column = models().GetGuidText(columnAt(0)), beam = models().GetGuidText(beamTo(6000, 20000));
    auto ofUdo = marksByGuid();
    HandOver();

    Work("eva");
    play(
        "answer \"Objects outside\" 1\naction PartProperties\nset part_attrib profile IPE200\npush part_attrib ok\naction "
        "CreateBeam\nkeyin 12000,20000,2000\n"
        "keyin 18000,20000,2000\naction Interrupt");
    connectAll();
    play(writeNcFiles);
    auto ofEva = marksByGuid();
    // The clash is laid out on purpose: the first column has the same mark with both, while the
    // beam has different ones, as her further beam and its plates have taken numbers, too.
    ASSERT_EQ(ofEva[column], ofUdo[column]);
    ASSERT_NE(ofEva[beam], ofUdo[beam]);
    ReadIn();
    const std::string list = drive::Dump("qz_report");
    // The marks have the form "P\" and a number, so substr(2) leaves the number. The files of both
    // exist, and Udo's were written out first, so the beam takes his.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Mark: P\\" + ofEva[beam].substr(2) + " -> P\\" + ofUdo[beam].substr(2), list);
    play(writeNcFiles);
    auto now = marksByGuid();
    EXPECT_EQ(now[column], ofUdo[column]);
    EXPECT_EQ(now[beam], ofUdo[beam]);
    // Her additional beam has given the last column more holes. It was equal to the first one in
    // Udo's files and must not share its mark now.
    EXPECT_NE(now[models().GetGuidText(columnAt(18000))], ofUdo[column]) << "it has more holes";
}

TEST_F(SharedFolder, TellsOthersWhatSomebodyHasChangedOnAConnection) {
    connectThreeBeamsAtAColumn();
    HandOver();
    Fetch("eva");
    Work("udo");
    const Ids_t bolts = model::store::Db().Ids(DB_SCREW);
    // Two connections are touched in different ways: one group of bolts gets size 24, and another
    // group is deleted.
    play("objects " + std::to_string(bolts.front()) +
         "\naction BoltProperties\npush screw_attrib get\nset screw_attrib sp_size 24\npush screw_attrib modify\n"
         "push screw_attrib cancel\nobjects " +
         std::to_string(bolts.back()) + "\naction DeleteSelected");
    HandOver();
    Work("eva");
    ReadIn();
    const std::string told = readFile(system / "eva/hall/logs/sharing_changes.log");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Size: 20 -> 24\n", told);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Parts\n", told) << "of the connection that has lost its bolts";
    // Five lines in all. The plates and cuts that are built again along with the bolts must not be
    // listed, as nobody has changed them by hand.
    EXPECT_EQ(std::ranges::count(told, '\n'), 5) << "and nothing that goes along: " << told;
}

// One deletes a beam, and its connection goes with it. The other has taken that one apart: its plate and bolts are his own.
TEST_F(SharedFolder, WhoTakesAConnectionApartKeepsItsPiecesThoughTheOtherDeletesItsBeam) {
    connectThreeBeamsAtAColumn();
    HandOver();
    // A connection refers to the beam and to the column, so the one between them is found among
    // those that refer to both. A beam has further connections at its other end, and these stay
    // whole.
    const auto takeApart = [](int beam, int column) {
        for (const int id : model::store::Db().Referrers(beam, DB_JOINT))
            if (std::ranges::count(model::store::Db().Referrers(column, DB_JOINT), id))
                play("objects " + std::to_string(id) + "\naction ExplodeComponent");
    };
    // One round of the test: which end of the matter comes first, the beam by its end, the column
    // whose connection is taken apart, and the group of bolts that has to survive, in the form
    // that drilled() gives.
    struct Case_s {
        bool isDeletedFirst;
        double x, y, column;
        std::string bolts;
        size_t groups;  // that are left
    };
    for (const Case_s& c : {Case_s{true, 6000, 25000, 6000, "6000 20004 2710: 4 at 220 x 80 through HEA220 PL10*152", 5},
                            Case_s{false, 0, 20000, 0, "105 20000 2710: 4 at 220 x 90 through HEA220 PL10*170", 4}}) {
        // Brings both users to the same state before each round, as the second one builds on what
        // the first has left.
        for (const char* user : {"eva", "udo"}) Fetch(user);
        const auto work = [&](const char* user, bool deletes) {
            Work(user);
            if (deletes)
                play("objects " + std::to_string(beamTo(c.x, c.y)) + "\nkey 46");
            else
                takeApart(beamTo(c.x, c.y), columnAt(c.column));
        };
        work("eva", c.isDeletedFirst);
        HandOver();
        work("udo", !c.isDeletedFirst);
        ASSERT_TRUE(system.SaveModel());
        for (const char* user : {"udo", "eva"}) {
            Work(user);
            ReadIn();
            // The beam is gone for both, but the bolts and the plate that were taken out of the
            // connection stand on their own now, so they are no longer deleted with it. The total
            // makes sure that nothing else has come or gone.
            EXPECT_EQ(drilled().count(c.bolts), 1u) << user << ", " << c.bolts;
            EXPECT_EQ(drilled().size(), c.groups) << user << ", " << c.bolts;
            EXPECT_EQ(beamTo(c.x, c.y), 0);
            HandOver();
        }
    }
}

// Beams between columns that stand hundredths of a millimetre off: whoever numbers which of them first.
TEST_F(SharedFolder, EqualBeamsHaveOneMarkThoughOneOfThemHasOnlyGotItsHoles) {
    const auto makeBeam = [](int y) {
        const std::string at = "," + std::to_string(y) + "\n";
        play("action PartProperties\nset part_attrib profile IPE240\npush part_attrib ok\naction CreateBeam\nkeyin 0" + at + "keyin 5000" +
             at + "action Interrupt\naction NumberModified");
    };
    // Bolts go through the beam from x 1000 to 1300, at the same place along the beam whatever its
    // y is. Two beams from makeBeam that are drilled by this are equal pieces.
    const auto drill = [](double y) {
        db_bolt_s bolts;
        bolts.size = 20;
        bolts.standard = "7990";
        ASSERT_TRUE(models().CreateBolts(bolts, {beamTo(5000, int(y))}, {1000, y, 0}, {1300, y, 0}) && models().CommitChanges());
        drive::RunAction("NumberModified");
    };
    makeBeam(3000);
    HandOver();
    Work("eva");
    ReadIn();
    drill(3000);
    // Eva has drilled and numbered the first beam but only saved it. Udo has it without holes,
    // makes a second one, drills that and sends it; so the same shape is numbered by each for
    // another beam.
    ASSERT_TRUE(system.SaveModel());

    Work("udo");
    makeBeam(4000);
    drill(4000);
    WriteOut();
    Work("eva");
    ReadIn();
    drive::RunAction("NumberModified");
    const auto marks = marksByGuid();
    EXPECT_EQ(marks.at(models().GetGuidText(beamTo(5000, 3000))), marks.at(models().GetGuidText(beamTo(5000, 4000)))) << system.TakeLog();
}

TEST_F(SharedFolder, WhatDiffersByHundredthsHasOneMarkForAll) {
    // The length goes into the script with six decimals, so beamTo finds the end by the same
    // number again.
    const auto makeBeam = [](double length, int y) {
        play(
            "action PartProperties\nset part_attrib name BEAM\nset part_attrib profile IPE240\npush part_attrib ok\naction "
            "CreateBeam\nkeyin 0," +
            std::to_string(y) + "\nkeyin " + std::to_string(length) + "," + std::to_string(y) +
            "\naction Interrupt\naction NumberModified");
    };
    WriteOut();
    // 5000.49 and 5000.51 differ by two hundredths, but rounded to whole millimetres they would be
    // 5000 and 5001. A comparison that rounds each length on its own would give them two marks.
    makeBeam(5000.49, 3000);
    HandOver();

    Work("eva");  // numbers hers at the same time
    makeBeam(5000.51, 4000);
    system.TakeLog();
    ReadIn();
    EXPECT_EQ(system.TakeLog().find("have got another mark"), std::string::npos);
    const auto ofEva = marksByGuid();
    // A set of the two marks has one entry only if they are equal. That nobody was told of another
    // mark shows that her beam has had the right one from the beginning.
    EXPECT_EQ(std::set<std::string>(
                  {ofEva.at(models().GetGuidText(beamTo(5000.49, 3000))), ofEva.at(models().GetGuidText(beamTo(5000.51, 4000)))})
                  .size(),
              1u);
    HandOver();

    Work("udo");
    ReadIn();
    EXPECT_EQ(marksByGuid(), ofEva) << system.TakeLog();
    drive::RunAction("NumberModified");
    EXPECT_EQ(marksByGuid(), ofEva);
}

TEST_F(SharedFolder, TellsOthersWhatHasChangedInTheCatalogsWithoutAPart) {
    // The beam lies along x with its web flat, so the height of the profile shows along y. It
    // comes from the catalog and not from the record of the part, which doesn't change here.
    const auto height = [] {
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(productmodel::Structural().ObjectIds(DB_PART).front(), 0, box));
        return std::lround(box.max.y - box.min.y);  // it lies on its side
    };
    EXPECT_EQ(height(), 290);
    for (const char* line :
         {"action ProfileCatalog", "tree diaModifyProfileDialog treeProfileControl open \"I profiles\"",
          "tree diaModifyProfileDialog treeProfileControl open \"I profiles/HEA\"",
          "tree diaModifyProfileDialog treeProfileControl select \"I profiles/HEA/HEA300\"",
          "cell diaModifyProfileDialog tableGeometricalProperties 1 colGeometryValue 500", "push diaModifyProfileDialog butUpdate",
          "push diaModifyProfileDialog ok", "push diaProfileDatabaseSave butYes"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    EXPECT_EQ(height(), 500);
    WriteOut();
    WriteOut();
    // No part has been changed, only the catalog, and that has gone out as the first packet. The
    // second call finds nothing new.
    EXPECT_FALSE(fs::exists(shared + "/packets/00002")) << "once is enough";
    Work("eva");
    ReadIn();
    EXPECT_EQ(height(), 500) << system.TakeLog();
    // The list has to name the value by its change and the parts that use the profile. The text is
    // cut off after the T, as the order of TWO and THREE isn't of interest.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Profile HEA300: changed by udo\n    h: 290 -> 500\n    Parts: ONE, T",
                        readFile(system / "eva/hall/logs/sharing_changes.log"));
    WriteOut();
    EXPECT_FALSE(fs::exists(shared + "/packets/00002")) << "it is no change of hers";
}

TEST_F(SharedFolder, WhatTheFirmAddsToItsCatalogsLaterReachesSharedModels) {
    // The catalogs of the firm lie in a copy, so that the entries added here don't get into those
    // of the installation.
    const fs::path firm = system / "firm";
    fs::copy(runFolder() + "/catalogs", firm, fs::copy_options::recursive);
    // Puts the entry with a comma behind the first line of the file, so it becomes the first of
    // the list and those after it stay as they are.
    const auto add = [&](const char* file, const std::string& entry) {
        std::string text = readFile(firm / file);
        text.insert(text.find('\n') + 1, entry + ",\n");
        writeFile(firm / file, text);
    };
    add("profdb.bin",
        R"({"profile":"FIRM500","type":1,"subtype":1001,"values":{"HEIGHT":500,"WIDTH":200,"WEB_THICKNESS":8,"FLANGE_THICKNESS":14}})");
    add("matdb.bin", R"({"material":"FIRM460","type":1,"values":{"FY":460,"PLATE_DENSITY":7850,"PROFILE_DENSITY":7850}})");
    add("assdb.db", R"({"assembly":"FIRM-12.9","screw":"4014","nut1":"4032","grade":"12.9","short_name":"FIRM"})");
    add("rebar_database.inp",
        R"({"grade":"B500B","size":"15","usage":1,"diameter":15,"actual":17,"weight":1.39,"area":176.7,"radius":60,"hooks":[[90,60,150],[135,60,90],[180,60,90]]})");
    const std::string usual = optOptions_c::Get().GetString("QZ_PROFDB");
    // One answer for each of the four catalogs, in the order profile, material, bolts and bars, so
    // that a failure shows which of them has not been read.
    const auto isKnown = [] {
        catalogs::Assembly_s bolts;
        return std::vector<bool>{profiles()->IsLibraryProfile("FIRM500"), materials()->MaterialExists("FIRM460"),
                                 catalogs::BoltCatalog_i::Get()->GetAssembly(bolts, "FIRM-12.9", false) == 1,
                                 !model::catalogs::ContentOfRebar("15", "B500B").empty()};
    };
    // The model was made before the firm had these entries, and it has been saved like that.
    ASSERT_TRUE(system.SaveModel());
    EXPECT_EQ(isKnown(), std::vector<bool>(4, false));
    // The / with an empty name adds a separator to the end of the path. The option works when the
    // model is opened next, by Work.
    optOptions_c::Get().SetString("QZ_PROFDB", (firm / "").c_str());
    Work("udo");
    EXPECT_EQ(isKnown(), std::vector<bool>(4, true)) << system.TakeLog();
    change("ONE", "ONE", "FIRM500");
    HandOver();
    // A profile that is deleted in this model has to stay away, even though the catalogs of the
    // firm, which are read again on opening, still have it.
    ASSERT_TRUE(profiles()->DeleteProfile("HEA1000") && shrSaveCatalogsIntoModel());
    Work("udo");
    EXPECT_FALSE(profiles()->IsLibraryProfile("HEA1000")) << "deleted in this model";

    optOptions_c::Get().SetString("QZ_PROFDB", usual.c_str());  // Eva works elsewhere
    Work("eva");
    ReadIn();
    EXPECT_TRUE(profiles()->IsLibraryProfile("FIRM500")) << "it came with the part";
}

TEST_F(SharedFolder, ReadsInWithoutLosingWhatHasChangedInTheCatalogs) {
    const std::string packets = shared + "/packets/0000";
    Work("eva");
    // Her beam uses S235JR, so its packet may carry that material along with its old density. This
    // must not undo the change that Udo has made to it meanwhile.
    change("ONE", "EVA", "HEA300");  // of the same material
    WriteOut();
    ASSERT_TRUE(fs::exists(packets + "1")) << system.TakeLog();

    Work("udo");
    setDensity("S235JR", 7000);
    ReadIn();
    EXPECT_EQ(densityOf("S235JR"), 7000) << "it was Udo who has changed it";
    WriteOut();
    Work("eva");
    ReadIn();
    EXPECT_EQ(densityOf("S235JR"), 7000) << system.TakeLog();

    // Both change it: whoever reads in first keeps his own, is told, and sends it.
    setDensity("S235JR", 7100);
    WriteOut();
    ASSERT_TRUE(fs::exists(packets + "3")) << system.TakeLog();
    Work("udo");
    setDensity("S235JR", 7200);
    // The question about the material is answered in favour of his own value. It differs from the
    // one that has come, so it goes out with his next packet and then holds for Eva, too.
    system.Answer("S235JR", 1);
    ReadIn();
    EXPECT_EQ(densityOf("S235JR"), 7200);
    WriteOut();
    Work("eva");
    fs::remove(system / "eva/hall/ModelSharing/entries.txt");  // as models that were shared by an earlier release
    ReadIn();
    EXPECT_EQ(densityOf("S235JR"), 7200) << system.TakeLog();
    WriteOut();
    // She has written packets 1 and 3 and Udo 2 and 4. A fifth one would mean that values which
    // have come from him are taken for hers.
    EXPECT_FALSE(fs::exists(packets + "5")) << "nothing is hers";
}

TEST_F(SharedFolder, ANewGradeReachesTheOthersBeforeSomebodyUsesIt) {
    play(
        "action MaterialCatalog\ntree diaModifyMaterialDialog treeMaterialControl select Concrete/C30/37\naction MaterialCopy\n"
        "set diaModifyMaterialDialog textName LC25/28\nset diaModifyMaterialDialog textProfileDensity 1800\n"
        "push diaModifyMaterialDialog butUpdate\npush diaModifyMaterialDialog butOk\npush diaMaterialDatabaseSave butSave");
    // The new grade is used by no part, so it can't travel as something that a part needs; it has
    // to go out as a change of the catalog itself.
    WriteOut();
    WriteOut();
    EXPECT_FALSE(fs::exists(shared + "/packets/00002")) << "once is enough";
    Work("eva");
    ReadIn();
    EXPECT_EQ(densityOf("LC25/28"), 1800) << system.TakeLog();
}

TEST_F(SharedFolder, UsingAMaterialTakesBackNothingThatAnotherHasChangedInIt) {
    // Draws a beam of S355JR, by which the material gets into the packet along with the part.
    const auto use = [] {
        db_part_s beam;
        beam.profile = "HEA300";
        beam.material = "S355JR";
        EXPECT_TRUE(models().CreateBeam(beam, {0, 9000, 0}, {6000, 9000, 0}) && models().CommitChanges());
    };
    Work("eva");
    setDensity("S355JR", 7000);
    ASSERT_TRUE(shrSaveCatalogsIntoModel());
    use();
    WriteOut();
    Work("udo");
    // Udo uses the same material with the density that it had before. His packet carries it as
    // well, so neither his reading nor hers afterwards may bring the old value back over 7000.
    use();
    ReadIn();
    EXPECT_EQ(densityOf("S355JR"), 7000) << system.TakeLog();
    WriteOut();
    Work("eva");
    ReadIn();
    EXPECT_EQ(densityOf("S355JR"), 7000) << system.TakeLog();
}

TEST_F(SharedFolder, AMaterialOfTheOtherUnitsIsNoChange) {
    // A profile and a material that come from catalogs in other units. Their values are converted
    // on the way, and a rounding in that mustn't look to Eva like a change that she has to send.
    db_part_s beam;
    beam.profile = "W10X49";
    beam.material = "A992";
    ASSERT_TRUE(models().CreateBeam(beam, {0, 9000, 0}, {6000, 9000, 0}) && models().CommitChanges());
    WriteOut();
    ASSERT_TRUE(fs::exists(shared + "/packets/00001")) << system.TakeLog();
    Work("eva");
    ReadIn();
    EXPECT_EQ(parts().size(), 4u) << system.TakeLog();
    WriteOut();
    EXPECT_FALSE(fs::exists(shared + "/packets/00002")) << "she has changed nothing";
}

TEST_F(SharedFolder, BringsTheDialogsOfComponentsWithThem) {
    // The place of a component's dialog in the model folder of the given user. The tests write
    // there directly, as if he had edited the file.
    const auto dialogOf = [&](const char* user, const char* name = "Bracket") {
        return system / user + "/hall/CustomComponentDialogFiles/" + name + ".inp";
    };
    const auto instance = [] { return models().GetInstances("Bracket", 0).at(0); };
    const auto write = [&](const char* user, const char* field) {
        writeFile(dialogOf(user),
                  "page(\"VorskGirdex\",\"\")\n{\n macro(1, \"Bracket\")\n {\n tab_page(\"\", \" Parameters 1 \", 1)\n {\n" +
                      std::string("parameter(\"Field\", \"") + field + "\", distance, number, 1)\n}\n}\n}");
    };
    ASSERT_TRUE(models().DefineCustomPart("Bracket", "", {productmodel::Structural().ObjectIds(DB_PART).front()}, {{0, 0, 0}}, true));
    write("udo", "P1");
    WriteOut();
    Work("eva");
    ReadIn();
    EXPECT_NE(readFile(dialogOf("eva")).find("P1"), std::string::npos) << system.TakeLog();
    WriteOut();
    EXPECT_FALSE(fs::exists(shared + "/packets/00002")) << "nothing is hers";

    // The file follows the definition: that of a component which has not changed may be an old one.
    write("eva", "P3");
    WriteOut();
    Work("udo");
    ReadIn();
    EXPECT_NE(readFile(dialogOf("udo")).find("P1"), std::string::npos) << system.TakeLog();
    // Storing the definition again makes the component itself new, and with it the changed dialog
    // is taken over by Eva.
    ASSERT_TRUE(models().StoreDefinition(instance(), "Bracket", {}) && models().CommitChanges());
    write("udo", "P2");
    WriteOut();
    Work("eva");
    ReadIn();
    EXPECT_NE(readFile(dialogOf("eva")).find("P2"), std::string::npos) << system.TakeLog();

    // Two of one name: hers goes by another one, with her dialog and what she has saved of it.
    const auto settingsOf = [&](const char* user, const char* name) { return system / user + "/hall/attributes/standard.p_" + name; };
    // Defines a component Clip of the given parts and writes its dialog and its saved settings,
    // both with the name of the user in them. Udo's has one member and Eva's two, so they are
    // different things under one name.
    const auto defineClip = [&](const char* user, const Ids_t& members) {
        ASSERT_TRUE(models().DefineCustomPart("Clip", "", members, {{0, 0, 0}}, true) && models().CommitChanges());
        writeFile(dialogOf(user, "Clip"), std::string("// by ") + user);
        writeFile(settingsOf(user, "Clip"), std::string("Clip_attributes.Field \"") + user + "\"\n");
    };
    WriteOut();
    Work("udo");
    ReadIn();
    defineClip("udo", {addBeam(7000)});
    WriteOut();
    Work("eva");
    defineClip("eva", {addBeam(7000), addBeam(8000)});
    ReadIn();
    EXPECT_EQ(readFile(dialogOf("eva", "Clip")), "// by udo") << system.TakeLog();
    // Hers has given up the name, and both of her files have followed it to Clip_2; the files
    // under the old name are those of Udo.
    EXPECT_EQ(readFile(dialogOf("eva", "Clip_2")), "// by eva");
    EXPECT_NE(readFile(settingsOf("eva", "Clip")).find("udo"), std::string::npos) << system.TakeLog();
    EXPECT_NE(readFile(settingsOf("eva", "Clip_2")).find("eva"), std::string::npos);
}

TEST_F(SharedFolder, AnalysesOfOneNameKeepTheirResults) {
    analysis::ModelSet_i& all = *analysis::Analysis_i::Get()->GetModelSet();
    // Makes an analysis model that is called Model 1 for either user. The folder for the results
    // is asked for only after the insert, by the id that it has given.
    const auto add = [&](const char* results) {
        auto fresh = analysis::Analysis_i::Get()->NewModel();
        EXPECT_TRUE(fresh->SetName("Model 1"));
        const int id = all.Insert(std::move(fresh));
        models().CommitChanges();
        ASSERT_TRUE(id);
        writeFile(all.Get(id)->GetFolder() + "/results", results);
    };
    // Reads the results of each analysis by its name; an empty text means that there are none in
    // this user's folder.
    const auto told = [&] {
        std::map<std::string, std::string> results;
        for (const int id : all.GetIds()) {
            const std::string file = all.Get(id)->GetFolder() + "/results";
            results[all.Get(id)->GetName()] = fs::exists(file) ? readFile(file) : "";
        }
        return results;
    };
    add("by Udo");
    WriteOut();
    Work("eva");
    add("by Eva");
    ReadIn();
    // The model that has come keeps the name and hers gets the (2), and her results have moved
    // along with it. The results themselves aren't sent, so each user has only those of his own
    // calculation.
    EXPECT_EQ(told(), (std::map<std::string, std::string>{{"Model 1", ""}, {"Model 1 (2)", "by Eva"}})) << system.TakeLog();
    WriteOut();
    Work("udo");
    ReadIn();
    EXPECT_EQ(told(), (std::map<std::string, std::string>{{"Model 1", "by Udo"}, {"Model 1 (2)", ""}})) << system.TakeLog();
}

TEST_F(SharedFolder, WhatWasSentIsKnownAfterwardsThoughTheModelWasSavedOnlyOnce) {
    const fs::path model = system / "udo/hall/hall.db1", before = system / "before";
    ASSERT_TRUE(system.SaveModel());
    fs::copy_file(model, before);
    // Writing out saves the model as well. The state that the user himself saved last has to be
    // found in the backup, and not the one that the program has saved for the packet.
    change("ONE", "BY_UDO", "HEA300");
    WriteOut();
    EXPECT_EQ(readFile(model.string() + ".bak"), readFile(before)) << "the backup is what the user saved last";
    EXPECT_FALSE(models().HasUnsavedChanges());

    // Both go on from there, each with another property of one beam.
    Work("eva");
    ReadIn();
    change("BY_UDO", "BY_EVA", "HEA300");
    WriteOut();
    Work("udo");
    EXPECT_FALSE(models().HasUnsavedChanges());
    change("BY_UDO", "BY_UDO", "IPE300");
    ReadIn();
    // One has changed the name and the other one the profile, so both values hold and no list of
    // conflicts is written. This works only if Udo's model knows the state that both have started
    // from, which is the one he has sent.
    EXPECT_EQ(parts(), (std::multiset<std::string>{"BY_EVA IPE300", "TWO HEA300", "THREE HEA300"})) << system.TakeLog();
    EXPECT_FALSE(fs::exists(system / "udo/hall/logs/conflicts.log"));

    // A model that others join by is offered as it is after its last packet.
    WriteOut();
    system.Run("acmdCreateBaselineCB");
    // Three packets are there by now. Whoever joins with this model has to go on with the fourth
    // one, so its state must be that after the third.
    EXPECT_EQ(model::BaselineOf(shared + "/model/hall.db1"), model::StateOfPacket(shared + "/packets/00003").after) << system.TakeLog();
}

// Writes a packet to a folder of its own instead of the shared one, which leaves the model as if
// the program had ended in the middle. After that the model is opened as it was last saved.
TEST_F(SharedFolder, AWriteOutThatWasKilledGoesOutAgainAfterOneThatWasSent) {
    change("ONE", "BY_UDO", "HEA400");
    setOption(22);
    WriteOut();
    for (const bool areSettingsSaved : {false, true}) {
        const std::string text = areSettingsSaved ? "killed late" : "killed early";
        const int loops = areSettingsSaved ? 44 : 33;
        writeFile(system / "udo/hall/attributes/udos.prt", text);
        setOption(loops);
        ASSERT_TRUE(shrWriteOut(system / "unsent", shrWritePacket).isSuccess) << system.TakeLog();
        // The late case has already saved the settings beside the model, with the option in them;
        // in the early case they are lost, and the option is set again below.
        ASSERT_TRUE(!areSettingsSaved || cmdSaveSideFiles(true));
        Work("udo");  // its model file hasn't been replaced yet
        if (!areSettingsSaved) setOption(loops);
        WriteOut();
        Work("eva");
        ReadIn();
        EXPECT_EQ(readFile(system / "eva/hall/attributes/udos.prt"), text) << system.TakeLog();
        EXPECT_EQ(option(), loops);
        ASSERT_TRUE(system.SaveModel());
        Work("udo");
    }
}

// Two packets wait for Eva. She reads both, and then only the files beside the model are saved, so
// her settings claim a state that the model's file doesn't have.
TEST_F(SharedFolder, ReadsInAgainWhatOnlyTheSettingsHaveKept) {
    const fs::path model = system / "eva/hall/hall.db1";
    for (const int loops : {22, 33}) {
        change("ONE", "ONE", loops == 22 ? "HEA400" : "IPE300");
        setOption(loops);
        WriteOut();
    }
    Work("eva");
    const std::string before = readFile(model);
    ReadIn();
    ASSERT_TRUE(cmdSaveSideFiles(true));
    Work("eva");  // the save was killed before it replaced the model's file
    ASSERT_EQ(readFile(model), before);
    // The packets are read in a second time, as the parts haven't arrived. The option has come
    // with both readings and must neither be asked about nor count as her own change.
    ReadIn();
    EXPECT_EQ(parts(), (std::multiset<std::string>{"ONE IPE300", "TWO HEA300", "THREE HEA300"})) << system.TakeLog();
    EXPECT_EQ(option(), 33);
    setOption(44);
    WriteOut();
    Work("udo");
    ReadIn();
    EXPECT_EQ(option(), 44) << system.TakeLog();
}

TEST_F(SharedFolder, MishapsLoseNothing) {
    const std::string packet = shared + "/packets/00001", next = shared + "/packets/00002";
    Work("eva");
    change("ONE", "BY_EVA", "HEA400");
    setOption(33);
    WriteOut();
    ASSERT_TRUE(fs::exists(packet)) << system.TakeLog();

    Work("udo");
    change("ONE", "BY_UDO", "IPE300");
    change("TWO", "BY_UDO_TOO", "IPE300");
    setOption(44);
    ASSERT_TRUE(system.SaveModel());
    const std::multiset<std::string> ofUdo = parts();
    // Takes the shared folder away as a whole, as if the server were down. Both commands are
    // answered with the second choice and must leave the parts alone.
    fs::rename(shared, shared + ".away");
    for (const char* command : {"acmdSynchronizationReadInCB", "acmdSynchronizationWriteOutCB"}) {
        system.Answer("can't be reached", 2);
        system.Run(command);
    }
    EXPECT_EQ(parts(), ofUdo);
    fs::rename(shared + ".away", shared);

    // Eva's packet has not wholly arrived. It is no reason to go on without it.
    for (const char* file : {"contents.txt", "model.db"}) {
        fs::remove(packet + "/" + file);
        ReadIn();
        ExpectTold("not wholly there yet");
        WriteOut();
        ExpectTold("Read them in first");
        EXPECT_EQ(parts(), ofUdo) << file;
        EXPECT_FALSE(fs::exists(next)) << file;
    }
    Work("eva");
    // Eva still has what she has sent, so her program can complete the packet in the shared
    // folder.
    ReadIn();  // puts it right

    Work("udo");
    system.Answer("You and another user have changed these settings", 1);
    ReadIn();
    ExpectTold("changed by you and by another user");
    // ONE was changed by both, and the state of the packet holds; TWO was changed only by Udo and
    // stays his. For the option he was asked, and his 44 holds.
    const std::multiset<std::string> both{"BY_EVA HEA400", "BY_UDO_TOO IPE300", "THREE HEA300"};
    EXPECT_EQ(parts(), both) << system.TakeLog();
    EXPECT_EQ(option(), 44);
    EXPECT_NE(readFile(system / "udo/hall/conflict.log").find("BY_UDO"), std::string::npos);
    const std::string list = readFile(system / "udo/hall/logs/conflicts.log");
    EXPECT_NE(list.find("Profile: IPE300 -> HEA400"), std::string::npos) << list;
    EXPECT_EQ(std::ranges::count(list, '\n'), 3) << "the part, its name and its profile:\n" << list;
    EXPECT_TRUE(std::regex_search(list, std::regex("id: \\d+, [^:]*A[^:]*: you"))) << "where it is in the grid:\n" << list;
    ASSERT_TRUE(system.SaveModel());
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part;
        // The history of each changed part has to end with the one whose state it has: Eva for the
        // beam that came from her, and Udo for his own. THREE was changed by nobody and is left
        // out.
        libhistory::HistoryData_c history(models().GetGuidText(id));
        ASSERT_TRUE(models().ReadObjectRecord(id, DB_PART, part) && libhistory::HistoryManager_c::GetInstance()->Load(history));
        if (part.name == "THREE") continue;
        EXPECT_EQ(history[history.GetItemCount() - 1].user, part.name == "BY_EVA" ? "eva" : "udo") << part.name;
    }

    // The limit works only during this one call. No half packet may be left in the shared folder,
    // and the next call writes what the first one couldn't.
    fillDisk(true);
    WriteOut();
    fillDisk(false);
    ExpectTold("will be written out next time");
    EXPECT_FALSE(fs::exists(next));
    WriteOut();
    EXPECT_TRUE(fs::exists(next)) << system.TakeLog();

    Work("eva");
    ReadIn();
    EXPECT_EQ(parts(), both);
    // She has read in but not saved. The same packets have to be offered again the next time, with
    // the same result.
    system.CloseModel();  // without saving
    Work("eva");
    ReadIn();
    EXPECT_EQ(parts(), both) << system.TakeLog();
    EXPECT_EQ(option(), 44);
}

TEST_F(SharedFolder, AMarkStaysWhereOthersDeleteBoltsThatMissedThePart) {
    const Ids_t beams = productmodel::Structural().ObjectIds(DB_PART);
    // The beams lie at y 0 and 1000 and the bolts run along y 500, so they refer to both beams but
    // make no hole in either. Deleting them changes no shape, and both beams have to stay numbered
    // for Udo.
    play("run acmd_create_screw \"\" obj#" + std::to_string(beams[0]) + ";" + std::to_string(beams[1]) +
         " pos#100:500:0;800:500:0\naction NumberModified");
    WriteOut();
    Work("eva");
    ReadIn();
    ASSERT_EQ(drilled().size(), 1u) << system.TakeLog();
    ASSERT_TRUE(models().DeleteObject(model::store::Db().Ids(DB_SCREW).front()) && models().CommitChanges());
    WriteOut();
    Work("udo");
    ReadIn();
    EXPECT_TRUE(drilled().empty()) << system.TakeLog();
    for (const int beam : {beams[0], beams[1]}) EXPECT_TRUE(models().IsNumbered(beam)) << beam;
}

TEST_F(SharedFolder, RestoredFromABackupItGetsAgainWhatItLacks) {
    const std::string backup = system / "backup";
    // Puts the shared folder back to its state before the first packet of this test, while the
    // models of the users have gone on.
    const auto restore = [&] {
        fs::remove_all(shared);
        fs::copy(backup, shared, fs::copy_options::recursive);
    };
    fs::copy(shared, backup, fs::copy_options::recursive);
    change("TWO", "BY_UDO", "IPE300");
    setOption(33);
    writeFile(system / "udo/hall/attributes/udos.prt", "by Udo");
    WriteOut();
    const int third = productmodel::Structural().ObjectIds(DB_PART).back();
    play("objects " + std::to_string(third) + "\nkey 46");
    WriteOut();
    const std::multiset<std::string> ofUdo = parts();
    ASSERT_EQ(ofUdo, (std::multiset<std::string>{"ONE HEA300", "BY_UDO IPE300"}));

    restore();  // nobody has written out since
    // Udo's model knows two packets that the folder lacks, and no other has taken their numbers,
    // so they can simply be put back.
    ReadIn();
    EXPECT_TRUE(fs::exists(shared + "/packets/00001") && fs::exists(shared + "/packets/00002")) << system.TakeLog();

    restore();
    Work("eva");
    change("ONE", "BY_EVA", "HEA400");
    addBeam(7000);
    // This time Eva has written hers into the restored folder before Udo comes back, so the number
    // of his first packet is taken by another one. He has to read that in before his own work can
    // follow it.
    WriteOut();
    Work("udo");
    WriteOut();
    ExpectTold("Read them in first");
    ReadIn();
    // ONE comes from her, TWO from his lost packet, and the beam without a name is the one she has
    // added. THREE was deleted in the second lost packet and must be gone for both.
    const std::multiset<std::string> both{"BY_EVA HEA400", "BY_UDO IPE300", " HEA300"};
    EXPECT_EQ(parts(), both) << system.TakeLog();
    WriteOut();
    Work("eva");
    ReadIn();
    EXPECT_EQ(parts(), both) << system.TakeLog();
    EXPECT_EQ(option(), 33);
    EXPECT_EQ(readFile(system / "eva/hall/attributes/udos.prt"), "by Udo");
}

TEST_F(SharedFolder, GoesOnWhereItHasMoved) {
    const std::string moved = system / "server2/hall", other = system / "server2/other";
    // A folder with packets in it looks like a shared model but has nothing of this one. It has to
    // be refused, and nothing may be written into it.
    fs::create_directories(other + "/packets");
    fs::rename(shared, moved);
    change("ONE", "BY_UDO", "HEA300");
    // Answers the question for the missing folder and the choice of the new one, then writes out.
    const auto writeOutTo = [&](const std::string& folder) {
        system.Answer("can't be reached", 1);
        drive::AnswerFile("Folder of the shared model", folder);
        WriteOut();
    };
    writeOutTo(other);
    ExpectTold("isn't the folder of the open model");
    EXPECT_TRUE(fs::is_empty(other + "/packets"));
    writeOutTo(moved);
    EXPECT_TRUE(fs::exists(moved + "/packets/00001")) << system.TakeLog();
    change("TWO", "BY_UDO_TOO", "HEA300");
    const std::string backup = system / "server3/hall";
    fs::create_directories(system / "server3");
    fs::copy(moved, backup, fs::copy_options::recursive);
    // The copy on the third server was made before this packet, so it has only the first one.
    WriteOut();
    EXPECT_TRUE(fs::exists(moved + "/packets/00002")) << "it is asked once: " << system.TakeLog();
    fs::remove_all(moved);
    // Udo has nothing new to send, but the folder that he chooses lacks the packet he has written
    // before. It gets this one from his model.
    writeOutTo(backup);
    EXPECT_TRUE(fs::exists(backup + "/packets/00002")) << "it gets what it lacks: " << system.TakeLog();
}

TEST_F(SharedFolder, StaysSharedWhenItCannotBeExcluded) {
    change("ONE", "BY_UDO", "IPE300");
    const auto ofUdo = parts();
    const auto fill = [] { fillDisk(true); };
    // Called by the store when it does its work, so the disk fills up in the middle of the command
    // and not before it. The lambda captures nothing and turns into the same plain function both
    // times, by which it can be taken off again.
    storeRegisterCallback(fill);  // the first save has taken the last of the disk
    system.Answer("Take this model out of sharing", 1);
    system.Run("acmdExcludeFromSharing");
    storeUnregisterCallback(fill);
    fillDisk(false);
    system.TakeLog();
    // Half excluded would be the worst: the model has to count as shared still, with all its
    // parts, and the next packet has to go out as usual.
    EXPECT_TRUE(shrIsSharedModelWithRuntimeIds());
    EXPECT_EQ(parts(), ofUdo);
    WriteOut();
    EXPECT_TRUE(fs::exists(shared + "/packets/00001")) << system.TakeLog();
}

// Both beams lie far beyond the box of Eva's view. The box is checked before, so that the growth
// which is expected afterwards must come from reading in and from her answer.
TEST_F(SharedFolder, AsksToShowWhatOthersHaveBuiltOutsideTheWorkArea) {
    addBeam(300000);
    addBeam(301000);
    WriteOut();
    Work("eva");
    applView_t view;
    ASSERT_TRUE(wrld_get_view_record(applGetCurrentView(), view));
    ASSERT_LT(view.box_max.y, 300000);
    system.Answer("outside the work area", 1);
    ReadIn();
    ASSERT_TRUE(wrld_get_view_record(applGetCurrentView(), view));
    EXPECT_GT(view.box_max.y, 301000) << system.TakeLog();
}

TEST_F(SharedFolder, WhatOneHasLockedStaysThoughAnotherHadChangedOrDeletedIt) {
    const auto listOf = [this](const char* user) { return readFile(system / user + "/hall/logs/conflicts.log"); };
    // The lock goes out before Eva starts her changes, and she hasn't read it when she makes them.
    // So she works on two beams that are no longer hers to change.
    play("objects " + std::to_string(partNamed("ONE")) + ' ' + std::to_string(partNamed("TWO")) + "\naction LockObjects");
    HandOver();

    Work("eva");
    giveProfile(partNamed("ONE"), "HEB500");
    play("objects " + std::to_string(partNamed("ONE")) +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 500\npush Move dia_move_apply\npush Move dia_move_ok");
    play("objects " + std::to_string(partNamed("TWO")) + "\naction DeleteSelected");
    giveProfile(partNamed("THREE"), "HEB300");
    ReadIn();
    ExpectTold("The list tells");
    // ONE has its profile back and TWO is there again although she has deleted it. THREE was not
    // locked, so her HEB300 stays.
    const std::multiset<std::string> all{"ONE HEA300", "TWO HEA300", "THREE HEB300"};
    EXPECT_EQ(parts(), all) << system.TakeLog();
    const auto* const locked = model::store::Db().Get<db_part_s>(partNamed("ONE"));
    // The move has changed only the points of the beam, not its record, and these have to go back
    // as well.
    EXPECT_EQ(model::store::Db().Get<db_point_s>(locked->start)->p.z, 0);
    bool isLocked = false;
    EXPECT_TRUE(models().IsObjectLocked(partNamed("TWO"), isLocked) && isLocked);
    EXPECT_TRUE(std::regex_search(listOf("eva"), std::regex("udo had locked it(.|\\n)*HEB500 -> HEA300"))) << listOf("eva");
    HandOver();

    // What was there before the lock came holds, and who has locked it is told.
    change("THREE", "THREE", "IPE300");
    HandOver();
    Work("udo");
    play("objects " + std::to_string(partNamed("THREE")) + "\naction LockObjects");
    // This time the change was written out before he has locked the beam, so it holds, and the
    // lock keeps nothing back that was there already.
    ReadIn();
    EXPECT_EQ(parts(), (std::multiset<std::string>{"ONE HEA300", "TWO HEA300", "THREE IPE300"})) << system.TakeLog();
    EXPECT_NE(listOf("udo").find("eva had changed it before your lock"), std::string::npos) << listOf("udo");
}

TEST_F(SharedFolder, ABeamThatGoesBackToALockedColumnKeepsTheBoltsAtItsOtherEnd) {
    // Two beams run from the column at 6000,10000 to the corner at 6000,15000 and on to the column
    // at 12000,15000. They are joined to the columns and to each other, which gives three groups
    // of bolts.
    play(
        "action ColumnProperties\nset column_attrib profile HEA400\nset column_attrib top 3600\npush column_attrib ok\n"
        "action CreateColumn\nkeyin 12000,15000\nkeyin 6000,10000\naction PartProperties\nset part_attrib name BEAM\n"
        "set part_attrib profile IPE360\npush part_attrib ok\naction CreateBeam\nkeyin 6000,10000,3600\nkeyin 6000,15000,3600\n"
        "keyin 6000,15000,3600\nkeyin 12000,15000,3600\naction Interrupt");
    connectAll();
    HandOver();
    const std::multiset<std::string> bolts = drilled();
    ASSERT_EQ(bolts.size(), 3u);
    Work("eva");
    ReadIn();
    for (const int id : model::store::Db().Ids(DB_PART))
        if (model::store::Db().Get<db_part_s>(id)->profile == "HEA400") play("objects " + std::to_string(id) + "\naction LockObjects");
    HandOver();

    Work("udo");
    // The lines were at 6000 and 12000 and are now at 6000 and 13200, so the far column and the
    // end of the beam move by 1200. In Eva's packet that column is locked, hence both have to come
    // back when he reads it in.
    typeIntoGrid("dia_grid_xcoord", "0 6000 7200 3*6000");
    EXPECT_NE(drilled(), bolts);
    ReadIn();
    EXPECT_EQ(drilled(), bolts) << system.TakeLog();
}

// One moves a beam off its columns, the other one gives one of these another profile: whoever was first, it is as one user gets it.
TEST_F(SharedFolder, AJointThatCanNoLongerBeMadeHasThePiecesOfOneOfThem) {
    play(
        "action PartProperties\nset part_attrib profile HEA200\nset part_attrib name POST\nset part_attrib position_depth Middle\n"
        "push part_attrib ok\nrun acmd_create_part_by_two_points beam pos#0:9000:0;0:9000:3000\n"
        "run acmd_create_part_by_two_points beam pos#5000:9000:0;5000:9000:3000\naction PartProperties\nset part_attrib profile IPE240\n"
        "set part_attrib name BEAM\npush part_attrib ok\nrun acmd_create_part_by_two_points beam pos#0:9000:3120;5000:9000:3120\n"
        "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    HandOver();
    // Closes the model before copying, so that the three folders hold a finished state. Each round
    // starts from this copy, as otherwise the second order would find what the first has left.
    system.CloseModel();
    const fs::path begin = system / "begin";
    fs::create_directory(begin);
    for (const char* folder : {"shared", "eva", "udo"}) fs::copy(system / folder, begin / folder, fs::copy_options::recursive);
    const auto move = [] {
        play("objects " + std::to_string(partNamed("BEAM")) +
             "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 300\nexpect \"could not be built\"\npush Move dia_move_apply\n"
             "push Move dia_move_ok");
    };
    const auto change = [] { giveProfile(partNamed("POST"), "HEA220"); };
    // Gathers everything that a connection makes: bolts and parts as text, and cuts and welds by
    // the number of their type. Pieces that are missing or left twice change the multiset.
    const auto made = [] {
        std::multiset<std::string> all = drilled();
        for (const int id : model::store::Db().Ids())
            if (const int type = model::store::Db().Find(id)->type; type == DB_FITTING || type == DB_CUT || type == DB_WELDING)
                all.insert(std::to_string(type));
        all.merge(parts());
        return all;
    };
    for (const bool isMoverFirst : {false, true}) {
        for (const char* folder : {"shared", "eva", "udo"}) {
            fs::remove_all(system / folder);
            fs::copy(begin / folder, system / folder, fs::copy_options::recursive);
        }
        Work("eva");
        ReadIn();
        isMoverFirst ? move() : change();
        // Eva hands over the first step and then does the second one herself, too. Her model then
        // shows what one user gets who does both in this order, and Udo, who does the second step
        // without knowing the first, has to arrive at the same by reading in.
        HandOver();
        isMoverFirst ? change() : move();
        const std::multiset<std::string> ofOne = made();
        Work("udo");
        isMoverFirst ? change() : move();
        play(std::string(isMoverFirst ? "expect \"could not be built\"\n" : "") + "action FileSynchIn");
        EXPECT_EQ(made(), ofOne) << isMoverFirst;
    }
}

// Though changes that come after them can't be read in.
TEST_F(SharedFolder, WhoReadsInIsToldOfConnectionsThatCanNoLongerBeMade) {
    play(
        "action ColumnProperties\nset column_attrib profile HEA240\nset column_attrib top 3600\npush column_attrib ok\n"
        "action CreateColumn\nkeyin 0,9000\naction PartProperties\nset part_attrib name BEAM\nset part_attrib profile IPE300\n"
        "push part_attrib ok\naction CreateBeam\nkeyin 0,9000,3000\nkeyin 5000,9000,3000\naction Interrupt\naction SelectAll\n"
        "action AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    WriteOut();
    // The beam goes up from 3000 to 4500, above the column's top of 3600, so the connection can't
    // be made there. Udo hears of it at once and sends it nevertheless.
    play("objects " + std::to_string(partNamed("BEAM")) +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 1500\nexpect \"could not be built\"\npush Move dia_move_apply\n"
         "push Move dia_move_ok");
    HandOver();
    // A copy of Eva's folder from before she has read anything, so that the same packets can be
    // read a second time under worse conditions.
    const fs::path before = system / "before";
    fs::copy(system / "eva", before, fs::copy_options::recursive);
    Work("eva");
    play("expect \"COLUMN, P(?) BEAM, 1/\"\naction FileSynchIn");

    Work("udo");
    change("THREE", "THREE", "IPE300");
    HandOver();
    system.CloseModel();
    fs::remove_all(system / "eva");
    fs::rename(before, system / "eva");
    Work("eva");
    change("THREE", "THREE", "HEB300");
    fs::create_directory(system / "eva/hall/conflict.log");  // where her own state of it would be kept
    // The packet with the change of THREE can't be read in, as her own state of it can't be kept.
    // What she has to know about the connection comes from the packet before that and must not get
    // lost with it.
    play("expect \"COLUMN, P(?) BEAM, 1/\"\nexpect \"could not be read in\"\naction FileSynchIn");
    EXPECT_EQ(parts().count("THREE HEB300"), 1u) << system.TakeLog();
}

TEST_F(SharedFolder, WhoReadsInSeesWhatOthersHaveDoneAndMayTakeBackHisOwnWork) {
    change("ONE", "ONE", "IPE300");
    play("objects " + std::to_string(partNamed("TWO")) + "\naction DeleteSelected");
    addBeam(5000);
    HandOver();

    Work("eva");
    play("objects " + std::to_string(partNamed("THREE")) + "\naction DeleteSelected");
    // She has two parts left. Udo's new beam makes three and his deletion of TWO makes two again,
    // so the equal number doesn't mean that nothing has happened; the list has to tell.
    const size_t before = parts().size();
    ReadIn();
    ASSERT_EQ(parts().size(), before) << "one has come, and one has gone";
    const std::string list = drive::Dump("qz_report");
    for (const char* piece : {"new, by udo", "changed by udo", "HEA300 -> IPE300", "deleted by udo"})
        EXPECT_NE(list.find(piece), std::string::npos) << piece << '\n' << list;
    system.Press("qz_report", "list_close");
    EXPECT_TRUE(drive::RunAction("SharingChanges"));
    EXPECT_EQ(drive::Dump("qz_report"), list);
    system.Press("qz_report", "list_close");

    // Undo passes over what was read in and takes back her own deletion: THREE is there again,
    // while the IPE300 that Udo has given to ONE stays.
    system.Run("acmd_undo");
    EXPECT_EQ(parts().count("THREE HEA300"), 1u) << system.TakeLog();
    EXPECT_EQ(parts().count("ONE IPE300"), 1u);
    HandOver();
    Work("udo");
    ReadIn();
    EXPECT_EQ(parts(), (std::multiset<std::string>{"ONE IPE300", "THREE HEA300", " HEA300"}));
}

TEST_F(SharedFolder, WhoChangesAGridAndReadsInSeveralPacketsIsToldWhatOthersHaveDone) {
    play("action NumberModified");
    HandOver();
    Fetch("eva");
    Work("udo");
    typeIntoGrid("dia_grid_xcoord", "-1000 7000 5*6000");
    WriteOut();
    play("objects " + std::to_string(partNamed("THREE")) + "\naction DeleteSelected");
    WriteOut();
    change("ONE", "TWO", "HEA300");
    play("action NumberModified");
    HandOver();

    Work("eva");
    // She changes the levels and he the lines along x, so one grid has changes of both in
    // different fields. The dialog is then left open to see whether it follows what is read in.
    typeIntoGrid("dia_grid_zcoord", "0 4000 3600");
    play("action CreateGrid");
    ReadIn();
    EXPECT_EQ(drive::Text("dia_grid_dialog", "dia_grid_xcoord"), "-1000 7000 5*6000") << "or Modify would take that back";
    const std::string list = drive::Dump("qz_report");
    for (const char* piece : {"X: 0 5*6000 -> -1000 7000 5*6000", "Beam (/3), 1-2/A: deleted by udo", "Mark: \\2 -> \\1"})
        EXPECT_NE(list.find(piece), std::string::npos) << piece << '\n' << list;
    EXPECT_EQ(list.find("Z: "), std::string::npos) << "that is her own work" << list;
    std::string lines;
    const auto grids = model::objects::AllGrids();
    for (const GridLine_s& line : grids.at(0))
        if (line.axis != 1) lines += std::to_string(std::lround(line.coordinate)) + ' ';
    // First the lines along x as Udo has them: from -1000 by 7000 to 6000 and then in steps of
    // 6000. After these come her levels 0, 4000 and 4000 + 3600 = 7600. The axis in between is
    // left out.
    EXPECT_EQ(lines, "-1000 6000 12000 18000 24000 30000 36000 0 4000 7600 ");
}

TEST_F(SharedFolder, SteelThatIsLockedAfterItsBayGotWiderStaysThere) {
    giveProfile(partNamed("ONE"), "HEB300");
    HandOver();

    Work("eva");
    const std::multiset<long> before = ends();
    // The second line moves from 6000 to 7000, and the ends of the beams on it go along. Eva locks
    // everything only after that.
    typeIntoGrid("dia_grid_xcoord", "0 7000 4*6000");
    const std::multiset<long> wider = ends();
    ASSERT_NE(wider, before);
    const Ids_t steel = model::store::Db().Ids(DB_PART);
    std::string all = "objects";
    for (const int id : steel) all += ' ' + std::to_string(id);
    play(all + "\naction LockObjects");
    ReadIn();
    // Udo's packet still has the old places and no lock. The lock is hers and newer than her move,
    // so it must not take the points back to where the packet has them.
    EXPECT_EQ(ends(), wider) << system.TakeLog();
    bool isLocked = false;
    EXPECT_TRUE(models().IsObjectLocked(steel.back(), isLocked) && isLocked);
}

TEST_F(SharedFolder, SteelStaysWithABayThatGotWiderWhenAnotherOneDeletesTheGrid) {
    // Udo deletes the grid on whose lines the beams end, and Eva makes a bay of it wider. The
    // lines may go, but the beams have already moved with them and have to stay where they are, as
    // nobody has moved them back.
    play("answer \"Delete\" 1\nobjects " + std::to_string(model::store::Db().Ids(DB_RASTER).front()) + "\naction DeleteSelected");
    HandOver();

    Work("eva");
    const std::multiset<long> before = ends();
    play(
        "answer \"New coordinates\" 1\naction SelectAll\naction CreateGrid\npush dia_grid_dialog grid_get\n"
        "set dia_grid_dialog chkbutMagnetic_1 1\nset dia_grid_dialog dia_grid_xcoord \"0 7000 4*6000\"\n"
        "push dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close\naction UnselectAll");
    const std::multiset<long> wider = ends();
    ASSERT_NE(wider, before);
    ReadIn();
    EXPECT_EQ(ends(), wider) << system.TakeLog();
}

TEST_F(SharedFolder, TheCurrentPhaseStaysCurrentUnderItsNewNumber) {
    addPhase("Roof");
    WriteOut();
    // Udo has two phases by now, 2 and 3, and Eva has a phase 2 of her own. When his arrive, hers
    // has to move to the next free number, which is 4.
    play("action PhaseManager\npush diaPhaseManager butAddPhase\npush diaPhaseManager butOk");
    HandOver();
    Work("eva");
    addPhase("Canopy");
    ReadIn();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Phase 4: it has got another number", drive::Dump("qz_report"));
    // The current phase is asked for by its name: if only the number had been kept, new parts
    // would go into Udo's Roof from now on.
    EXPECT_EQ(models().GetPhaseName(models().GetCurrentPhase()), "Canopy") << system.TakeLog();
    EXPECT_EQ(models().GetPhaseName(2), "Roof");
}

TEST_F(SharedFolder, SteelOfAPhaseThatGetsAnotherNumberGoesAlongWithBaysOfOthers) {
    addPhase("Roof");
    typeIntoGrid("dia_grid_xcoord", "0 7000 4*6000");
    HandOver();
    Work("eva");
    addPhase("Canopy");
    // The beam runs from 6000 to 12000, where the lines are in her model. In Udo's they are at
    // 7000 and 13000.
    play(
        "answer \"Objects outside work area\" 1\naction PartProperties\nset part_attrib name RAIL\npush part_attrib ok\n"
        "action CreateBeam\nkeyin 6000,18000,3600\nkeyin 12000,18000,3600\naction Interrupt");
    ReadIn();
    const auto& rail = *model::store::Db().Get<db_part_s>(partNamed("RAIL"));
    // Two things have to happen to a part that Udo has never seen: it follows its phase to the new
    // number, and both ends follow the lines by 1000.
    EXPECT_EQ(models().GetPhaseName(rail.phase), "Canopy") << system.TakeLog();
    EXPECT_EQ(model::store::Db().Get<db_point_s>(rail.start)->p.x, 7000);
    EXPECT_EQ(model::store::Db().Get<db_point_s>(rail.end)->p.x, 13000);

    HandOver();
    Work("udo");
    ReadIn();
    const auto& there = *model::store::Db().Get<db_part_s>(partNamed("RAIL"));
    EXPECT_EQ(models().GetPhaseName(there.phase), "Canopy") << system.TakeLog();
    EXPECT_EQ(model::store::Db().Get<db_point_s>(there.end)->p.x, 13000);
}

// A partner works in a copy. Whoever of the office imports it, the others know what is the partner's work.
TEST_F(SharedFolder, WhatAPartnerHasChangedIsNoConflictForWhoeverImportsItNext) {
    const std::string partner = system / "partner/hall";
    fs::create_directories(system / "partner");
    fs::copy(system / "udo/hall", partner, fs::copy_options::recursive);
    const auto changeThere = [&](const char* profile) {
        system.CloseModel();
        ASSERT_TRUE(cmdOpenModelFromCommandLine(partner.c_str()));
        change("ONE", "ONE", profile);
        ASSERT_TRUE(system.SaveModel());
    };
    // Imports the partner's folder into the model of the given user and sends the result. The list
    // of an earlier round is deleted first, so if there is one afterwards, this import has made
    // it.
    const auto import = [&](const char* user) {
        Work(user);
        const std::string conflicts = system / user + "/hall/logs/conflicts.log";
        fs::remove(conflicts);
        drive::AnswerFile("Browse for the model folder", partner);
        EXPECT_TRUE(drive::RunAction("ImportModelFile"));
        EXPECT_FALSE(fs::exists(conflicts)) << user << readFile(conflicts);
        WriteOut();
        EXPECT_TRUE(system.SaveModel());
    };
    // Eva and Udo import in turn. The second importer has never seen the partner's model, but has
    // got the first change from the packets, so the next one has to count as the partner's own and
    // not as a contradiction.
    const std::pair<const char*, const char*> rounds[] = {{"eva", "HEA200"}, {"udo", "HEA220"}, {"eva", "HEA240"}};
    for (const auto& [user, profile] : rounds) {
        changeThere(profile);
        import(user);
        EXPECT_EQ(parts().count(std::string("ONE ") + profile), 1u) << system.TakeLog();
        // Fetches for the other one. This compares pointers and not texts; it works because user
        // is a copy of the pointer in this same array.
        Fetch(user == rounds[1].first ? "eva" : "udo");
    }
    system.CloseModel();
    ASSERT_TRUE(cmdOpenModelFromCommandLine(partner.c_str()));
    models().DeleteObject(partNamed("ONE"));
    models().CommitChanges();
    ASSERT_TRUE(system.SaveModel());
    // The question has to name the beam as it is here after the last import, with its place,
    // before it is deleted.
    system.Answer("HEA240, 1-2/A. Delete them here, too", 1);
    import("udo");
}

TEST(ListOfConflicts, HasLengthsInTheUnitsOfTheUser) {
    System system;
    model::Conflict_s conflict;
    // One field is a length and the other one a plain number. Only the first may change with the
    // unit: 3600 becomes 3.6 m, or 141.7 inches, which is 11 feet and 9 3/4 inches to the nearest
    // fraction. The group stays 3 -> 12 in each case.
    conflict.fields = {{"length", "3600", "4000"}, {"group", "3", "12"}};
    for (const auto& [unit, wanted] :
         {std::pair(1000, ": 3600 -> 4000\n"), {1002, ": 3.6 m -> 4 m\n"}, {1005, ": 11'-9 3/4\" -> 13'-1 1/2\"\n"}}) {
        untGetUnitSettings().OnUnitOption("QZ_UNIT_INPUT_LENGTH", unit);
        const std::string list = shrDescribeConflicts({conflict});
        EXPECT_NE(list.find(wanted), list.npos) << list;
        EXPECT_NE(list.find(": 3 -> 12\n"), list.npos) << list;
    }
    // The setting holds for the whole program and would otherwise be in force in the tests that
    // follow.
    untGetUnitSettings().OnUnitOption("QZ_UNIT_INPUT_LENGTH", 1000);
}

namespace {

// An office mails a copy of its model, works on, and imports the copy later.
struct Offices_s {
    // The answer to the question after an import is laid ready here for the tests that import once
    // or more often. Nothing is shared: there is one model, named office, and later its copy.
    Offices_s() {
        system.NewModel("office");
        system.Answer("After an import", 1);
    }
    // The option for locking is set by one of the tests and would outlast it, as options belong to
    // the program and not to the model.
    ~Offices_s() {
        optOptions_c::Get().SetBool("QZ_MODEL_IMPORT_LOCK_OBJECTS", false);
        rpc_CloseAllConnections();
    }
    // Saves and closes before copying, so the copy is complete and both start from the same state.
    // Afterwards the copy is the open model, and changes go into that one until GoTo changes over.
    bool Mail() {  // and opens the copy
        if (!Close()) return false;
        fs::copy(office, mailed, fs::copy_options::recursive);
        return cmdOpenModelFromCommandLine(mailed.c_str());
    }
    // Unlike Work it saves what it leaves. If that fails, the other model isn't opened.
    bool GoTo(const std::string& model) { return Close() && cmdOpenModelFromCommandLine(model.c_str()); }
    // Always brings the mailed copy into the model that is open. To go the other way a test has to
    // lay the answer for the folder itself.
    bool Import() const {
        drive::AnswerFile("Browse for the model folder", mailed);
        return drive::RunAction("ImportModelFile");
    }
    bool Close() {
        const bool isSaved = system.SaveModel();
        system.CloseModel();
        return isSaved;
    }

    System system;
    const std::string office = system / "office", mailed = system / "mailed";
};

}  // namespace

// One gives the column another profile, the other one raises the beam at it in a copy. What it brings may be imported again.
TEST(MailedCopy, AConnectionThatBothHaveChangedFitsAfterEachImport) {
    Offices_s offices;
    play(
        "action ColumnProperties\nset column_attrib profile HEA200\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\n"
        "action PartProperties\nset part_attrib name BEAM\nset part_attrib profile IPE300\npush part_attrib ok\naction CreateBeam\n"
        "keyin 0,0,3000\nkeyin 5000,0,3000\naction Interrupt\naction SelectAll\naction AutoConnection\n"
        "push diaAutoConnection connect\npush diaAutoConnection close");
    ASSERT_TRUE(offices.Mail());
    play("objects " + std::to_string(beamTo(5000, 0)) +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 100\npush Move dia_move_apply\npush Move dia_move_ok");

    ASSERT_TRUE(offices.GoTo(offices.office));
    giveProfile(partNamed("COLUMN"), "HEA160");
    // Imports the same copy twice. The second time brings nothing new, so it must find the result
    // in place and not raise or cut the beam again.
    for (int import = 1; import <= 2; ++import) {
        ASSERT_TRUE(offices.Import());
        const Ids_t fittings = model::store::Db().Ids(DB_FITTING);
        ASSERT_EQ(fittings.size(), 1u);
        const Vector_c& end = model::store::Db().Get<db_cut_s>(fittings.front())->p[0];
        // A HEA160 is 152 deep, so its face is 76 from the axis, and the plate takes another 10.
        // This is the column of the office; the height of the cut comes from the beam that the
        // copy has raised.
        EXPECT_NEAR(end.x, 76 + 10, 0.1) << "behind the plate, import " << import;
        EXPECT_NEAR(end.z, 2790, 0.1) << offices.system.TakeLog();
    }
}

// The copy deletes one of two beams at a column, and the office makes it deeper. Both beams hang on their bolts until somebody deletes one.
TEST(MailedCopy, ABeamThatOneDeletesAndTheOtherChangesStaysConnected) {
    Offices_s offices;
    play(
        "action ColumnProperties\nset column_attrib profile HEA240\npush column_attrib ok\naction CreateColumn\nkeyin 5000,0\n"
        "action PartProperties\nset part_attrib profile IPE300\npush part_attrib ok\naction CreateBeam\n"
        "keyin 0,0,3000\nkeyin 5000,0,3000\nkeyin 5000,0,3000\nkeyin 10000,0,3000\naction Interrupt\naction SelectAll\n"
        "action AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    ASSERT_EQ(model::store::Db().Ids(DB_SCREW).size(), 2u);
    ASSERT_TRUE(offices.Mail());
    play("objects " + std::to_string(beamTo(10000, 0)) + "\naction DeleteSelected");

    ASSERT_TRUE(offices.GoTo(offices.office));
    giveProfile(beamTo(10000, 0), "IPE360");
    enum { Yes = 1, No = 2 };
    // First the deletion is declined and then, with the next import, accepted. After the first
    // answer both beams need their bolts and cuts; after the second only the beam that nobody has
    // deleted still has them.
    for (const auto& [answer, beams] : {std::pair(No, 2u), {Yes, 1u}}) {
        offices.system.Answer("(changed here since)", answer);
        ASSERT_TRUE(offices.Import());
        EXPECT_EQ(model::store::Db().Ids(DB_SCREW).size(), beams) << offices.system.TakeLog();
        EXPECT_EQ(model::store::Db().Ids(DB_FITTING).size(), beams);
    }
}

// The customer has told both offices of the same bay.
TEST(MailedCopy, WhatBothHaveDrawnAlikeStandsOnce) {
    Offices_s offices;
    play(
        "action ColumnProperties\nset column_attrib top 3600\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\n"
        "action ConcreteSlabProperties\nset diaConcreteSlab position_depth Behind\npush diaConcreteSlab ok\naction CreateConcreteSlab\n"
        "keyin 0,10000,0\nkeyin 6000,10000,0\nkeyin 6000,16000,0\nkeyin 0,16000,0\nkeyin 0,10000,0\naction Interrupt");
    ASSERT_TRUE(offices.Mail());
    // Draws the same in either office: a second column, a beam between the two, bars in the slab,
    // and the connections of everything.
    const auto drawBay = [] {
        play(
            "action CreateColumn\nkeyin 6000,0\naction CreateBeam\nkeyin 0,0,3400\nkeyin 6000,0,3400\naction Interrupt\nplan\n"
            "action RebarGroupProperties\nset rebar_group optMnuRebarMethod target\nset rebar_group txtFldTargetSpacing 200\n"
            "push rebar_group ok\naction CreateRebarGroup");
        const std::string view = drive::OpenWorkAreas().back().name;
        play("pick \"" + view + "\" 3000 10000 -100\nkeyin 0,10000,-200\nkeyin 6000,10000,-200\nkeyin 6000,10000,-200\n" +
             "keyin 0,10000,-200\nkeyin 0,16000,-200\naction Interrupt");
        connectAll();
    };
    drawBay();
    const auto count = [] {
        const model::store::Store_c& model = model::store::Db();
        std::vector<size_t> counts;
        for (const int type : {DB_PART, DB_ASSEMBLY, DB_SCREW, DB_WELDING, DB_FITTING, DB_REBAR, DB_JOINT})
            counts.push_back(model.Ids(type).size());
        return counts;
    };
    const std::vector<size_t> once = count();
    // Six parts are two columns, the slab, the beam and its two end plates. The plates belong to
    // the assembly of the beam, so there are four assemblies; each end has one group of bolts, one
    // weld, one cut and one joint, and there is one group of bars.
    EXPECT_EQ(once, (std::vector<size_t>{6, 4, 2, 2, 2, 1, 2})) << offices.system.TakeLog();

    ASSERT_TRUE(offices.GoTo(offices.office));
    drawBay();
    for (int import = 1; import <= 2; ++import) {
        ASSERT_TRUE(offices.Import());
        EXPECT_EQ(count(), once) << "import " << import << offices.system.TakeLog();
    }
}

namespace {

// Each beam lies at 1000 times the number of parts before it, so no two of one model are in the
// same place: the first at y 0, the next at 1000. They are numbered together in the end.
void drawAndNumber(const std::vector<const char*>& profiles) {
    for (const char* profile : profiles) {
        const std::string y = std::to_string(1000 * model::store::Db().Count(DB_PART));
        play(std::string("action PartProperties\nset part_attrib profile ") + profile + "\npush part_attrib ok\naction CreateBeam\n" +
             "keyin 0," + y + ",0\nkeyin 6000," + y + ",0\naction Interrupt");
    }
    drive::RunAction("NumberModified");
}

// Texts such as "HEA300 P\1". As a set they tell what a mark stands for, however many beams have
// it; two profiles under one mark give two entries with the same end.
std::set<std::string> marks() {
    std::set<std::string> all;
    for (const int id : model::store::Db().Ids(DB_PART)) {
        model::Position_s position;
        EXPECT_TRUE(models().GetPosition(id, position));
        all.insert(model::store::Db().Get<db_part_s>(id)->profile + ' ' + position.text);
    }
    return all;
}

}  // namespace

// Both have numbered when they mail their models to each other.
TEST(MailedCopy, EachMarkStandsForTheSameInBothOffices) {
    Offices_s offices;
    drawAndNumber({"HEA300"});
    ASSERT_TRUE(offices.Mail());
    drawAndNumber({"IPE240", "IPE270"});
    std::set<std::string> before = marks();
    ASSERT_TRUE(offices.GoTo(offices.office));
    drawAndNumber({"IPE220", "IPE270", "IPE300"});
    // Puts the pairs of both offices together. The offices have given the same marks to different
    // profiles, so more than one of these pairs can't survive.
    before.merge(marks());
    ASSERT_TRUE(offices.system.SaveModel());
    // Sent before the import, as both mail at the same time: the other office gets a model that
    // knows nothing of its own numbers, and still has to arrive at the same marks.
    fs::copy(offices.office, offices.system / "sent", fs::copy_options::recursive);
    ASSERT_TRUE(offices.Import());
    drive::RunAction("NumberModified");
    const std::set<std::string> ofOffice = marks();
    // HEA300, IPE220, IPE240, IPE270 and IPE300 are five profiles, and IPE270 was drawn by both.
    EXPECT_EQ(ofOffice.size(), 5u) << "one mark for each";

    ASSERT_TRUE(offices.GoTo(offices.mailed));
    offices.system.Answer("After an import", 1);
    drive::AnswerFile("Browse for the model folder", offices.system / "sent");
    ASSERT_TRUE(drive::RunAction("ImportModelFile"));
    drive::RunAction("NumberModified");
    EXPECT_EQ(marks(), ofOffice) << offices.system.TakeLog();

    const std::string list = readFile(offices.mailed + "/logs/conflicts.log");
    size_t given = 0;
    for (const std::string& old : before) {  // NC files of either office may have it
        if (ofOffice.contains(old)) continue;
        const size_t mark = old.find(' ') + 1;
        // The set is sorted, so lower_bound finds the first entry that begins with the same
        // profile and a blank. With the old pair "IPE240 P\2", for example, what follows the blank
        // there is its mark now.
        const std::string now = ofOffice.lower_bound(old.substr(0, mark))->substr(mark);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "Mark: " + old.substr(mark) + " -> " + now, list);
        ++given;
    }
    EXPECT_GT(given, 0u);
}

TEST(MailedCopy, ItsMarksAreReadAtOnceWhereNothingHereContradicts) {
    Offices_s offices;
    drawAndNumber({"HEA300"});
    ASSERT_TRUE(offices.Mail());
    drawAndNumber({"IPE240"});
    const std::set<std::string> there = marks();
    ASSERT_TRUE(offices.system.SaveModel());
    ASSERT_TRUE(offices.GoTo(offices.office));
    ASSERT_TRUE(offices.Import());
    // Asked right after the import, without a numbering: the office has no new numbers of its own,
    // so those of the copy can be taken as they are.
    EXPECT_EQ(marks(), there) << "nobody has numbered here";
}

// One has deleted a beam that the workshop may have by its mark, while the other one gave that mark to something else.
TEST(MailedCopy, MarksOfWhatWasDeletedInEitherOfficeMeanNothingElse) {
    Offices_s offices;
    drawAndNumber({"HEA300"});
    ASSERT_TRUE(offices.Mail());
    drawAndNumber({"IPE240"});
    // The beam is gone, but its mark was given, and a piece may have been made by it. The office
    // gives the same mark to an IPE270 without knowing that.
    play("objects " + std::to_string(model::store::Db().Ids(DB_PART).back()) + "\naction DeleteSelected");
    ASSERT_TRUE(offices.GoTo(offices.office));
    drawAndNumber({"IPE270"});
    ASSERT_TRUE(offices.system.SaveModel());
    fs::copy(offices.office, offices.system / "sent", fs::copy_options::recursive);
    ASSERT_TRUE(offices.Import());
    drawAndNumber({"IPE240"});
    // The mark of the deleted beam goes back to a piece that is equal to it, and the IPE270 takes
    // the next number. The other office, which imports the state from before this, has to end up
    // with the same three pairs.
    const std::set<std::string> expected{"HEA300 P\\1", "IPE240 P\\2", "IPE270 P\\3"};
    EXPECT_EQ(marks(), expected);

    ASSERT_TRUE(offices.GoTo(offices.mailed));
    offices.system.Answer("After an import", 1);
    drive::AnswerFile("Browse for the model folder", offices.system / "sent");
    ASSERT_TRUE(drive::RunAction("ImportModelFile"));
    drawAndNumber({"IPE240"});
    EXPECT_EQ(marks(), expected) << offices.system.TakeLog();
}

// A beam has kept its mark with another profile, and one that is as it was got the next.
TEST(MailedCopy, WhatHasChangedUnderItsMarkKeepsThatInBothOffices) {
    Offices_s offices;
    drawAndNumber({"HEA300"});
    ASSERT_TRUE(offices.Mail());
    giveProfile(model::store::Db().Ids(DB_PART).front(), "IPE240");
    drawAndNumber({"HEA300"});
    // The mark went along with the changed beam, so the later HEA300 couldn't have it. In the
    // office the mark still means a HEA300, but the copy has gone on from there, and so its pairs
    // hold.
    const std::set<std::string> expected{"IPE240 P\\1", "HEA300 P\\2"};
    ASSERT_EQ(marks(), expected);
    ASSERT_TRUE(offices.GoTo(offices.office));
    ASSERT_TRUE(offices.Import());
    drive::RunAction("NumberModified");
    EXPECT_EQ(marks(), expected);
}

TEST(MailedCopy, WhoChoosesTheModelOfAnotherBuildingIsAsked) {
    Offices_s offices;
    addBeam(0);
    ASSERT_TRUE(offices.Close());
    offices.system.NewModel("mailed");
    addBeam(1000);
    ASSERT_TRUE(offices.GoTo(offices.office));
    // The second model has the same folder name but was begun on its own. The second choice
    // declines the import, and the one beam of the office stays alone.
    offices.system.Answer("is no copy", 2);
    ASSERT_TRUE(offices.Import());
    EXPECT_EQ(model::store::Db().Count(DB_PART), 1u);
}

// The office has chosen to keep a second one in the same place.
TEST(MailedCopy, AConnectionMadeTwiceHereAndOnceThereStandsTwice) {
    Offices_s offices;
    play(
        "action CreateColumn\nkeyin 0,0\naction Interrupt\naction PartProperties\nset part_attrib name BEAM\npush part_attrib ok\n"
        "action CreateBeam\nkeyin 0,0,3000\nkeyin 6000,0,3000\naction Interrupt");
    ASSERT_TRUE(offices.Mail());
    const std::string connect = "callback acmd_set_current_joint_type 144\nrun acmd_create_joint \"\" obj#" +
                                std::to_string(partNamed("COLUMN")) + " obj#" + std::to_string(partNamed("BEAM"));
    play(connect);
    ASSERT_TRUE(offices.GoTo(offices.office));
    play(connect);
    // The program asks before it makes a second connection between the same two parts; this is the
    // answer that makes it.
    offices.system.Answer("Create", 1);
    play(connect);
    for (int import = 1; import <= 2; ++import) {
        ASSERT_TRUE(offices.Import());
        // The one from the copy corresponds to the first of the two here. It must neither be added
        // as a third one nor make the second one go away.
        EXPECT_EQ(model::store::Db().Count(DB_JOINT), 2u) << "import " << import << offices.system.TakeLog();
    }
}

// The office makes a column higher, and the copy moves it. Point by point it would come back askew.
TEST(MailedCopy, AColumnThatOneMovesAndTheOtherMakesHigherStandsUpright) {
    Offices_s offices;
    play(
        "action ColumnProperties\nset column_attrib profile HEA200\nset column_attrib bottom 0\nset column_attrib top 4000\n"
        "push column_attrib ok\naction CreateColumn\nkeyin 0,0");
    ASSERT_TRUE(offices.Mail());
    play("objects " + std::to_string(partNamed("COLUMN")) +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 1000\npush Move dia_move_apply\npush Move dia_move_ok");

    ASSERT_TRUE(offices.GoTo(offices.office));
    const std::string column = std::to_string(partNamed("COLUMN"));
    play("objects " + column + "\naction ColumnProperties\npush column_attrib all_values\nset column_attrib top 4600\n" +
         "push column_attrib modify\npush column_attrib cancel");
    ASSERT_TRUE(offices.Import());
    const model::store::Store_c& model = model::store::Db();
    const auto* part = model.Get<db_part_s>(std::stoi(column));
    // The copy has moved both ends by 1000 along x, and the office has raised only the top from
    // 4000 to 4600. So both ends have to be at x 1000, and the heights have to be those of the
    // office.
    for (const auto& [point, z] : {std::pair(part->start, 0.0), {part->end, 4600.0}}) {
        EXPECT_NEAR(model.Get<db_point_s>(point)->p.x, 1000, 0.1);
        EXPECT_NEAR(model.Get<db_point_s>(point)->p.z, z, 0.1);
    }
}

// The copy raises the level, and its wall with it; the office does nothing, or makes a bay wider.
TEST(MailedCopy, AWallIsAsHighAsItsStorey) {
    // The second round adds a change of the office to the same grid, so that lines from both have
    // to be joined: the level from the copy and the bay from here.
    for (const std::string bay : {"", "set dia_grid_dialog dia_grid_xcoord \"0 7000 4*6000\"\n"}) {
        SCOPED_TRACE(bay);
        Offices_s offices;
        const auto changeGrid = [&](const std::string& lines) {
            play("answer \"New coordinates\" 1\naction SelectAll\naction CreateGrid\npush dia_grid_dialog grid_get\n" + lines +
                 "push dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close\naction Interrupt");
        };
        play(
            "action ConcretePanelProperties\nset diaConcretePanel profile 3600*250\npush diaConcretePanel ok\n"
            "action CreateConcretePanel\nkeyin 0,0,0\nkeyin 6000,0,0\nkeyin 6000,0,0\naction Interrupt");
        changeGrid("set dia_grid_dialog dia_grid_zcoord \"0 3600\"\nset dia_grid_dialog chkbutMagnetic_1 1\n");
        ASSERT_TRUE(offices.Mail());
        changeGrid("set dia_grid_dialog dia_grid_zcoord \"0 4000\"\n");

        ASSERT_TRUE(offices.GoTo(offices.office));
        if (!bay.empty()) changeGrid(bay);
        ASSERT_TRUE(offices.Import());
        const model::store::Store_c& model = model::store::Db();
        const auto& wall = *model.Get<db_part_s>(model.Ids(DB_PART).front());
        // The height is a part of the wall's profile and not a point, so it has to go from 3600 to
        // 4000 with the level. Its length follows the bay, from 6000 to 7000, where the office has
        // made that wider.
        EXPECT_EQ(wall.profile, "4000*250");
        EXPECT_NEAR(model.Get<db_point_s>(wall.end)->p.x, bay.empty() ? 6000 : 7000, 0.1);
    }
}

// One office makes the bay wider, the second one takes that in, and the third one, which has raised the level, has it from there.
TEST(MailedCopy, AnArchKeepsItsRiseThoughItComesByAnotherOffice) {
    Offices_s offices;
    const auto changeGrid = [&](const std::string& field, const std::string& text) {
        play("answer \"New coordinates\" 1\naction SelectAll\naction CreateGrid\npush dia_grid_dialog grid_get\nset dia_grid_dialog " +
             field + " \"" + text + "\"\nset dia_grid_dialog chkbutMagnetic_1 1\npush dia_grid_dialog grid_modify\n" +
             "push dia_grid_dialog grid_close\naction Interrupt");
    };
    changeGrid("dia_grid_xcoord", "0 12000");
    changeGrid("dia_grid_zcoord", "0 4500");
    play("answer \"Objects outside\" 1\naction CreateCurvedBeam\nkeyin 0,0,4500\nkeyin 6000,0,6000\nkeyin 12000,0,4500\naction Interrupt");
    ASSERT_TRUE(offices.system.SaveModel());
    // The third office gets its folder before anything is changed, so it shares its beginning with
    // the other two.
    fs::copy(offices.office, offices.system / "third", fs::copy_options::recursive);
    ASSERT_TRUE(offices.Mail());
    changeGrid("dia_grid_xcoord", "0 12500");
    ASSERT_TRUE(offices.GoTo(offices.office));
    ASSERT_TRUE(offices.Import());

    ASSERT_TRUE(offices.GoTo(offices.system / "third"));
    changeGrid("dia_grid_zcoord", "0 4800");
    offices.system.Answer("After an import", 1);
    drive::AnswerFile("Browse for the model folder", offices.office);
    ASSERT_TRUE(drive::RunAction("ImportModelFile"));
    const model::store::Store_c& model = model::store::Db();
    const auto& arch = *model.Get<db_part_s>(model.Ids(DB_PART).front());
    // The rise is 6000 - 4500 = 1500 and half the new span is 6250, so the radius is (6250² +
    // 1500²) / (2 · 1500), about 13771. With the old span it was 12750. Both ends have to be at
    // 4800, the level of the third office.
    EXPECT_NEAR(arch.radius, (6250 * 6250 + 1500 * 1500) / 3000.0, 1) << offices.system.TakeLog();
    for (const int end : {arch.start, arch.end}) EXPECT_NEAR(model.Get<db_point_s>(end)->p.z, 4800, 0.1);
}

// Both offices go on with a phase 2 and a lot 1 of their own. Imported more than once, they stay apart.
TEST(MailedCopy, PhasesAndLotsOfTwoOfficesStayApart) {
    Offices_s offices;
    addBeam(0);
    addBeam(1000);
    ASSERT_TRUE(offices.Mail());
    // Makes a phase 2 with one name, which becomes current, and a lot 1 with another, puts one of
    // the two old beams into the lot, and adds a beam that belongs to the new phase. The numbers
    // are the same in both offices, and only the names differ.
    const auto goOn = [&](const std::string& phase, const std::string& lot, double y, size_t loaded) {
        const std::string part = std::to_string(model::store::Db().Ids(DB_PART).at(loaded));
        play("action PhaseManager\npush diaPhaseManager butAddPhase\ncell diaPhaseManager tablePhases 2 colPhaseName " + phase +
             "\nselect diaPhaseManager tablePhases 2\npush diaPhaseManager butSetCurrentPhase\npush diaPhaseManager butOk\naction Lots\n"
             "set lot_attrib lot_number 1\nset lot_attrib lot_name " +
             lot + "\nset lot_attrib lot_max_weight 9000\npush lot_attrib insert\npush lot_attrib fill\nobjects " + part +
             "\nselect lotting lot_list 1\npush lotting apply\npush lotting ok");
        addBeam(y);
        EXPECT_TRUE(offices.system.SaveModel());
    };
    goOn("Tower", "Ship", 5000, 1);
    ASSERT_TRUE(offices.GoTo(offices.office));
    goOn("Stairs", "Lorry", 7000, 0);

    // Describes each beam by its y, the name of its phase and that of its lot, if it is in one.
    // Names and not numbers are compared, as the numbers of one office have to change.
    const auto groups = [] {  // where each beam is
        std::multiset<std::string> all;
        const model::store::Store_c& model = model::store::Db();
        for (const int id : model.Ids(DB_PART)) {
            const auto& part = *model.Get<db_part_s>(id);
            std::string lot;
            for (const int one : model.Ids(DB_LOT))
                if (const auto& record = *model.Get<db_lot_c_tag>(one); record.number == models().GetLotNumberOfObject(id))
                    lot = ", " + record.name;
            all.insert(std::to_string(std::lround(model.Get<db_point_s>(part.start)->p.y)) + ' ' +
                       models().GetPhaseName(models().GetPhaseOfObject(id)) + lot);
        }
        return all;
    };
    // The first two beams are in the common phase but in different lots, and each new beam is in
    // the phase of its own office. Three phases and two lots are left however often the copy is
    // imported.
    const std::multiset<std::string> apart{"0 Phase 1, Lorry", "1000 Phase 1, Ship", "5000 Tower", "7000 Stairs"};
    for (int import = 1; import <= 2; ++import) {
        ASSERT_TRUE(offices.Import());
        EXPECT_EQ(groups(), apart) << "import " << import << '\n' << offices.system.TakeLog();
        EXPECT_EQ(model::store::Db().Ids(DB_PHASE).size(), 3u);
        EXPECT_EQ(model::store::Db().Ids(DB_LOT).size(), 2u);
    }
}

TEST(MailedCopy, LeavesWhatIsLockedHereAsItIs) {
    Offices_s offices;
    play(
        "action PartProperties\nset part_attrib profile HEA300\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,0\nkeyin 6000,0,0\n"
        "keyin 0,3000,0\nkeyin 6000,3000,0\naction Interrupt");
    ASSERT_TRUE(offices.Mail());
    const Ids_t beams = model::store::Db().Ids(DB_PART);
    // The copy changes both beams, bolts them and adds a third one. The office locks only the
    // first, so one import has something that must stay out and something that must come.
    for (const int beam : beams) giveProfile(beam, "HEA400");
    play(
        "plan\naction CreateBolts\npick \"View_01 window_1\" 3000 0 0\npick \"View_01 window_1\" 0 0 0 2\nkeyin 1000,80\nkeyin 1300,80\n"
        "pick \"View_01 window_1\" 3000 3000 0\npick \"View_01 window_1\" 0 0 0 2\nkeyin 1000,3080\nkeyin 1300,3080\naction Interrupt");
    EXPECT_EQ(model::store::Db().Ids(DB_SCREW).size(), 2u) << offices.system.TakeLog();
    addBeam(9000);
    change("", "NEW", "HEA300");

    ASSERT_TRUE(offices.GoTo(offices.office));
    play("objects " + std::to_string(beams.front()) + "\naction LockObjects");
    optOptions_c::Get().SetBool("QZ_MODEL_IMPORT_LOCK_OBJECTS", true);
    ASSERT_TRUE(offices.Import());
    const model::store::Store_c& model = model::store::Db();
    EXPECT_EQ(model.Get<db_part_s>(beams.front())->profile, "HEA300") << offices.system.TakeLog();
    EXPECT_EQ(model.Get<db_part_s>(beams.back())->profile, "HEA400");
    // The bolts at the locked beam would drill it, so they don't come either; only the group at
    // the other beam does.
    ASSERT_EQ(model.Ids(DB_SCREW).size(), 1u);
    EXPECT_EQ(model.Get<db_bolt_s>(model.Ids(DB_SCREW).front())->parts.front(), beams.back());
    EXPECT_NE(readFile(offices.office + "/logs/conflicts.log").find("locked here"), std::string::npos);

    // What has come is locked, as others answer for it. Their next state of it comes all the same.
    ASSERT_TRUE(offices.GoTo(offices.mailed));
    change("NEW", "NEW", "IPE300");

    ASSERT_TRUE(offices.GoTo(offices.office));
    bool isLocked = false;
    EXPECT_TRUE(models().IsObjectLocked(partNamed("NEW"), isLocked) && isLocked);
    ASSERT_TRUE(offices.Import());
    // The lock on this beam was set by the import itself. It keeps the office from changing what
    // others answer for, but not the next import from bringing their newer state.
    EXPECT_EQ(parts().count("NEW IPE300"), 1u) << offices.system.TakeLog();
}

// SDNF has neither GUIDs nor connections: these are plates and cuts to the other one, who has put a beam on it since.
TEST_F(SharedFolder, HasAFrameOnceThatOneHasDrawnAndTheOtherHasGotByAFile) {
    // Two columns and a beam between them, connected: with the two end plates these are five parts
    // and two groups of bolts.
    const auto draw = [](int y) {
        const std::string text = std::to_string(y);
        play("action ColumnProperties\nset column_attrib profile HEA200\nset column_attrib top 3600\npush column_attrib ok\n" +
             ("action CreateColumn\nkeyin 0," + text + "\nkeyin 6000," + text) + "\naction PartProperties\nset part_attrib name BEAM\n" +
             ("set part_attrib profile IPE240\npush part_attrib ok\naction CreateBeam\nkeyin 0," + text + ",3000\nkeyin 6000," + text) +
             ",3000\naction Interrupt\naction SelectAll\naction AutoConnection\npush diaAutoConnection connect\n"
             "push diaAutoConnection close");
    };
    // Writes or reads the same file, depending on the command and its dialog. The file lies beside
    // both models, so it reaches the other user without a packet.
    const auto exchange = [this](const std::string& way, const std::string& dialog) {
        play("action " + way + "\nset " + dialog + " type \"SDNF (steel detailing)\"\nset " + dialog + " file " + system / "frame.dat" +
             "\npush " + dialog + " create_button\nclose " + dialog + "\naction UnselectAll");
    };
    constexpr size_t before = 3, frame = 5;
    draw(9000);
    exchange("ExportParts", "macro_1000007");
    HandOver();
    Work("eva");
    exchange("ImportParts", "macro_1000008");
    ASSERT_EQ(parts().size(), before + frame);
    play("action CreateBeam\nkeyin 3000,9000,3000\nkeyin 3000,12000,3000\naction Interrupt");
    // Eva has the frame from the file, as plain parts under other GUIDs, and now gets it once more
    // by the packet. It has to stand once: three beams from the beginning, five parts of the
    // frame, and the beam that she has added.
    ReadIn();
    EXPECT_EQ(parts().size(), before + frame + 1) << system.TakeLog();
    EXPECT_EQ(drilled().size(), 2u);

    draw(15000);  // and now who has got it writes out first
    // Taken from Eva, who has drawn the second frame herself. It has to come out the same for both
    // after Udo, who has it only from the file, has written it out before her.
    const std::multiset<std::string> drawn = parts(), bolts = drilled();
    exchange("ExportParts", "macro_1000007");
    ASSERT_TRUE(system.SaveModel());
    Work("udo");
    exchange("ImportParts", "macro_1000008");
    HandOver();
    Fetch("eva");
    EXPECT_EQ(parts(), drawn) << system.TakeLog();
    EXPECT_EQ(drilled(), bolts);
    HandOver();
    Fetch("udo");
    EXPECT_EQ(parts(), drawn) << system.TakeLog();
    EXPECT_EQ(drilled(), bolts);
}
