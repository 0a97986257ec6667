#pragma once

// What .NET code hears of commands and picks, so that it can show handles and take commands over.

#include <span>
#include <string>

#include "geometry/plain.h"

enum dmPickKind_e { dmPickedObjects = 1, dmPickedPoints = 3 };

bool dmNotifyCommandStarted(const char* command, const char* parameter, bool isLasting);  // whether it was taken over
void dmNotifyPickerStarted(const char* input);
void dmNotifyPickerEnded();
int dmNotifyObjectsPicked(int kind, std::span<const int> ids, std::span<const Vector_c> points);
int dmNotifyPointPicked(int kind, int id, const Vector_c& point);
int dmNotifyUndoLastObjectPicked();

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
