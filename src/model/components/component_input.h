#pragma once

// What the component that the user inserts asks him to pick, one entry after the other. Kinds 1 one point, 2 two, 3 polygon, 4 an object,
// 5 objects, 6 points, 7 8 9 planes, 10 fitting, 11 position point, 12 three points, 13 unreadable, 14 reference point.

#include <string>
#include <vector>

struct macroInputDefEntry_t {
    int kind = 1;
    std::vector<int> values{0};  // object types that fit, at most 16
};

struct macroInputDef_t {
    int identifier = 0;                         // the component's number; -1 plug-in or custom component, 99999999 a load
    std::vector<macroInputDefEntry_t> entries;  // at most 10
};

// The one of the running command. Each of these makes it; false: there is nothing of that name or number, and no command runs any more.
bool macroInputDefFromComponentClass(int number);  // -1: the chosen custom component
bool macroInputDefFromPlugin(const std::string& plugin);
int macroInputDefInitCommonObject(const char* command);  // a load; tells the user when its load group is missing
void macroInputDefDrop();

const macroInputDef_t* macroInputDefCurrent();  // null: no command runs
int macroInputDefCount();
int macroInputDefFirstEntry(std::vector<int>& values);  // the kind; -1 without a command
int macroInputDefNext(std::vector<int>& values);        // the one behind the last that was asked for; 0 at the end
