#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// Everything a user can do, one function each: for tests, macros and screen presenters. Each answers false, and does nothing, when
// a user could not do it: unknown, hidden, greyed, dialog not displayed. Callbacks run before it returns.
// Names are those of the tree; items, columns and menu entries also go by their shown texts.

namespace fenestra::drive {

// --- Dialogs -------------------------------------------------------------------------------------
// In scripts: push, set, tab, close, select, activate, cell, header, tree.

bool PressButton(std::string_view dialog, std::string_view button);
bool SetCheck(std::string_view dialog, std::string_view field, bool on);
bool Type(std::string_view dialog, std::string_view field, std::string_view text);
bool Choose(std::string_view dialog, std::string_view optionmenu, std::string_view item);  // label, label key or value
bool SelectRows(std::string_view dialog, std::string_view field, std::vector<int> positions,
                int keys = 0);                                                    // lists and tables, from 1; keys 4 Shift, 8 Ctrl
bool ActivateRow(std::string_view dialog, std::string_view field, int position);  // double click or Enter
bool EditCell(std::string_view dialog, std::string_view table, int position, std::string_view column, std::string_view text);
bool PressHeader(std::string_view dialog, std::string_view table, std::string_view column);
bool SelectTreeRow(std::string_view dialog, std::string_view tree, int row);
bool OpenTreeRow(std::string_view dialog, std::string_view tree, int row, bool open);
bool CheckTreeRow(std::string_view dialog, std::string_view tree, int row, bool on);
bool EditTreeRow(std::string_view dialog, std::string_view tree, int row, std::string_view text);
bool DragScale(std::string_view dialog, std::string_view scale, int position);
bool ShowTab(std::string_view dialog, std::string_view tabbeditem);
bool CloseFrame(std::string_view frame);  // the close box

// --- Menus and toolbars --------------------------------------------------------------------------
// In scripts: action, menu, openpopup, popup, option.

bool RunAction(std::string_view action);
bool PressToolButton(std::string_view toolbar, std::string_view button);
bool DoubleClickToolButton(std::string_view toolbar, std::string_view button);
bool SetToolOption(std::string_view frame, std::string_view option, std::string_view value);  // toggles "1" and "0"
bool ChooseMenu(std::string_view menu, std::string_view path);                                // "Edit/Copy"
std::vector<std::string> OpenPopup(std::string_view dialogOrWorkarea,
                                   std::string_view field);  // the names of its entries; empty = no popup
bool ChoosePopup(std::string_view item);                     // of the popup opened last

// --- Mouse and keys ------------------------------------------------------------------------------
// In scripts: pick, drag, key.

struct PointerInput_s {
    enum Kind_e { Move, Press, Release, Wheel, Leave } kind = Move;
    int x = 0, y = 0;  // pixels in the work area, from its top left corner
    int button = 0;    // 1 left, 2 middle, 3 right
    int keys = 0;      // 4 Shift, 8 Ctrl
    int delta = 0;     // wheel
};
bool Click(std::string_view workarea, double x, double y, int button = 1, int keys = 0);  // 2-D, world units
bool DoubleClick(std::string_view workarea, double x, double y, int button = 1, int keys = 0);
bool Drag(std::string_view workarea, double x0, double y0, double x1, double y1, int button = 1, int keys = 0);
bool Pick(std::string_view workarea, double x, double y, double z, int button = 1,
          int keys = 0);  // an exact model point in a 3-D view; 2-D: Click
bool Pointer(std::string_view workarea, const PointerInput_s& input);
bool Key(int virtualKey, bool down);      // also feeds os::SetKeyState
void HoldKey(int virtualKey, bool down);  // does only that

// --- Answers to questions to come: matched by a piece of the title or message, each used once ----
// In scripts: answer, file. They are given before the step that asks.

void Answer(std::string_view piece, int button);            // 0 = closed
void AnswerFile(std::string_view piece, std::string path);  // "" = cancelled
void AnswerColour(std::string_view piece, int red, int green, int blue);
void AnswerFont(std::string_view piece, std::string face, int weight = 400, bool italic = false);
void AnswerPrinter(std::string_view piece, std::string printer);
int UnusedAnswers();  // a test ends with 0; forgets them

// --- Time ----------------------------------------------------------------------------------------
// In scripts: wait.

class Hurry {  // while one lives nobody waits for a clock: no pause between idle calls, no double clicks by speed
public:
    Hurry();
    ~Hurry();
    Hurry(const Hurry&) = delete;
    Hurry& operator=(const Hurry&) = delete;
};
void Idle(int calls);                   // makes exactly so many idle calls
void Post(std::function<void()> call);  // for the next turn of the event loop; from any thread

// --- What a user would read ----------------------------------------------------------------------
// In scripts: value, show.

std::string Text(std::string_view dialog, std::string_view field);
std::string Dump(std::string_view frame);  // stable text for tests; "" when it is not displayed

// --- The same operations as data: recorded macros, log -------------------------------------------
// The verbs and their arguments: the table in operations.cpp.

using Value_t = std::variant<bool, int64_t, double, std::string>;
struct Operation_s {
    std::string verb;
    std::vector<Value_t> arguments;
};
Operation_s WithRowsByText(Operation_s);    // where a text tells a row: its number changes with what comes before it
enum class Run_e { Failed, Done, NotYet };  // NotYet: dialog not open, command still busy
Run_e Run(const Operation_s& operation, Value_t* result);

}  // namespace fenestra::drive
