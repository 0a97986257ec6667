#pragma once

// What passes between the system and the handlers of direct manipulation while an event runs, and what they hear of the mouse.

#include <optional>

#include "corpa/records/object.h"
#include "view/manipulation/notices.h"
#include "view/mouse3d/mouse_manager.h"

struct dmEvents_t {
    std::string command, parameter;  // that begins; empty: none does
    bool isLasting = false;
    std::string picker;
    const dmNumericInput_t* typed = nullptr;
    std::optional<dmPlugin_t> plugin;

    int pickKind = 0;  // of the last pick, which stays
    Ids_t pickedIds;
    std::vector<Vector_c> pickedPoints;  // global

    // Answers
    bool isPluginTaken = false, isMenuTaken = false, isKeyTaken = false, isTypingTaken = false, isTypedTaken = false;
};
dmEvents_t& dmEvents();
bool dmAskHandler(const char* event, bool& answer);  // whether one has set the answer

struct dmMouseEvent_t {  // what a listener of the mouse has been told; empty between events
    std::optional<glPickerData> cursor;
    glPickResults_t found;
    int handle = 0, key = 0, modifiers = 0;
};
struct dmToleration_t {  // of a point that the user picks: a handler may move it
    Vector_c point;      // global
    uint32_t kind = 0;   // bits of HitType_e
    bool isMoved = false;
};
dmMouseEvent_t& dmHandleEvent();
dmMouseEvent_t& dmTolerationEvent();
dmToleration_t& dmPickedToleration();
int& dmHitHandle();  // the answer to a hit test

void dmCreateListeners();    // once, with the program
void dmRequestToleration();  // from now on somebody wants to know what is under the pointer; until then nothing is looked for
