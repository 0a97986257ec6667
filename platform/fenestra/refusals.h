#pragma once

// For scripts that people write: why an operation of drive.h came to nothing.

#include <string>
#include <string_view>

#include "fenestra/drive.h"
#include "fenestra/overview.h"

namespace fenestra::drive {

enum class Typed_e { Impossible, Refused, Taken };  // Refused: a user could type it, but the field keeps its value
Typed_e TypeInto(std::string_view dialog, std::string_view field, std::string_view text);
bool IsWithinReach(std::string_view dialog, std::string_view field);  // shown, and not greyed

bool IsAttended();  // the event loop runs, and no script: a user may press a button meanwhile

bool IsVerb(std::string_view);                      // one that Run knows
std::string QuestionBefore(const Operation_s&);     // one that the program has asked, and that this operation leaves open; "" for none
std::string WithItsAnswers(const OpenQuestion_s&);  // as lines of a script
std::string FlawOf(const Operation_s&);             // of its words alone: unknown verb, missing argument, no number; "" when it has none
std::string WhyNot(const Operation_s&);             // right after Run has not done it

}  // namespace fenestra::drive
