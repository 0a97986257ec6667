#pragma once

// Input of drawing plug-ins that a program gives in the place of the user: it sends the picks with the request to insert a plug-in, and the
// picker answers the plug-in from them. Two clients take part: the one that inserts, and the plug-in that asks.

#include <deque>
#include <memory>

#include "openapi/drawings/drawing_picker.h"

struct dotGrPickerInput_t {
    enum Code_e { POINT = 1, TWO_POINTS, THREE_POINTS, POINTS, OBJECT, OBJECT_AND_POINT, NOTHING = 15 };  // the last: the user gives up
    int code = NOTHING;
    int world = 0;
    std::vector<Vector_c> points;
    Ids_t objects;
};

struct dotGrPluginInput_c {
    std::deque<dotGrPickerInput_t> inputs;
    bool hasFailed = false;                  // the plug-in has asked for something else
    bool TakeNextInput(dotGrPickerRecord&);  // into the current lists of the client. False: it does not fit, and is lost
};

void dotGrBeginPluginInput(const dotClientId_t& inserting, std::shared_ptr<dotGrPluginInput_c>);
bool dotGrRegisterPluginClient(const dotClientId_t& plugin);  // it asks for the input that was sent last; false: the user gives it
bool dotGrEndPluginInput(const dotClientId_t& plugin);        // false: something did not fit, or was left over
