#pragma once

// What .NET code hears of commands and picks, so that it can show handles and take commands over. While an event runs, its handler asks for
// the rest and answers: openapi/interaction/manipulation_exports.h.

#include <span>
#include <string>

#include "geometry/plain.h"

namespace model {
struct PluginArguments_s;
}

enum dmPickKind_e { dmPickedObjects = 1, dmPickedPoints = 3, dmPickedFace = 5, dmPickedLine = 6 };

bool dmNotifyCommandStarted(const char* command, const char* parameter, bool isLasting);  // whether it was taken over
void dmNotifyCommandEnded();                                                              // picks have no command any more
void dmNotifyPickerStarted(const char* input);
void dmNotifyPickerEnded();
int dmNotifyObjectsPicked(int kind, std::span<const int> ids, std::span<const Vector_c> points);
int dmNotifyPointPicked(int kind, int id, const Vector_c& point);
int dmNotifyUndoLastObjectPicked();
int dmNotifyInterrupt();
bool dmNotifyPopupMenuRequested();  // true: a handler has shown a menu of its own

// Views were opened, closed or changed.
int dmNotifyViewOpened();
int dmNotifyViewClosed();
int dmNotifyViewChanged();

struct dmPlugin_t {  // the plug-in that is to take the next command over
    int number = 0;
    std::string name;
    int words[2] = {};
};
void SetDirectManipulationPlugin(const dmPlugin_t&);
bool GetDirectManipulationPlugin(dmPlugin_t&);  // false: none is waiting
void ClearDirectManipulationPlugin();

// A component is about to ask for its input. True: handles take it, and its command has nothing to do.
bool dmHasPlugin(const std::string& component, int number);
bool dmStartPluginWithAttributes(int object, const std::string& name, const model::PluginArguments_s&);

struct dmNumericInput_t {   // coordinates that the user has typed
    double values[3] = {};  // lengths, or a length and two angles
    double angle = 0;       // a single value, read as an angle
    bool isPolar = false;
    int mode = 0;        // 0 along the line, 1 relative, 2 absolute, 3 with a count
    int repeatKind = 0;  // 0 none, 1 a count only, 2 "*" and values, 3 a count and values
    bool isSingle = false;
    int repeatCount = 0;
};
void dmRepeatLastCommandHook();  // a handle that is being edited is done with
// Typed coordinates
bool dmNotifyNumericInputRequested();                        // true: a handle will take them
bool dmNotifyNumericInputComplete(const dmNumericInput_t&);  // true: a handle has taken them
void dmNotifyNumericInputCancelled();
