#pragma once

// Picks in the open drawing that .NET code asks for. It leaves the prompts and the number of positions; the command ailGrPickUserInput
// collects what the user picks and hands it over.

#include <string>

// What the command knows: the dialog kit makes it of zeros, the callbacks of the command fill and free it.
struct UserInputRecord_t {
    int promptCount;
    std::string* prompts;
    int positionCount;
};
using acmd_gr_pick_user_input_context_t = UserInputRecord_t;  // as the description of the command names it
