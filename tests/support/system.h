#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "fenestra/drive.h"
#include "support/folders.h"

// A logged-in system in the test's own process, with a home folder and a registry of its own. The first one in a process starts the system;
// further ones find it as their predecessors have left it, but for open dialogs, what was typed into them, and answers.
//
//     TEST(Columns, StandWhereTheyWerePicked) {
//         System system;
//         system.Run("acmd_create_column", "", {"pos#0:0:0"});
//         …
//
// Everything else that a user can do stands in fenestra/drive.h, and nobody waits for a clock.
class System {
public:
    System();
    ~System();  // a test failure when an answer was not asked for
    System(const System&) = delete;
    System& operator=(const System&) = delete;

    std::string operator/(const std::string& name) const { return folder / name; }  // in a folder of this test's own, for models and files
    static const std::string& Home();

    // A callback of the binding table. With picks as scripts write them: obj#12;15  pos#0:0:0;6000:0:0  poso#…  posc#…  world#1
    void Run(const std::string& callback, const std::string& parameter = {}, const std::vector<std::string>& picks = {});
    void Press(std::string_view dialog, std::string_view button);  // a test failure that shows the dialog when a user couldn't
    void Answer(std::string_view piece, int button) { fenestra::drive::Answer(piece, button); }  // to a question to come; see drive.h
    void Pick(double x, double y, double z);                                                     // in the active view

    // Models by name, in the folder of this test. An open one is closed at its end, without saving.
    void NewModel(const std::string& name = "hall", bool beginsWithPlan = true);  // a wire frame, in place of a user's shaded view
    bool OpenModel(const std::string& name = "hall");
    bool SaveModel();
    void CloseModel();
    void OpenView(int view);  // a model view with its window, unless it is open

    std::string TakeLog();  // what was logged since the last call, or since the beginning of the test

private:
    TemporaryFolder folder;
    int output;  // where standard output went before: until the end of the test it is the log
};

void expectSameFile(const std::string& path, const std::string& expected);  // a test failure with the first line that differs
