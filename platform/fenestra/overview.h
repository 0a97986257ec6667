#pragma once

// For those who have no screen to look at: what is open, what can be chosen, and what a message says. Texts as they are shown.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace fenestra::drive {

struct Named_s {
    std::string name, label;
};
std::vector<Named_s> OpenDialogs();    // with their titles
std::vector<Named_s> OpenWorkAreas();  // with those of their frames
std::vector<Named_s> Actions();
std::vector<std::string> CommandsWithStep(std::string_view callback);  // those that call it with what they have picked

// A notice is a dialog of nothing but texts and buttons, with the bitmap "warning" or "win_message" on a label, or
// "caution": a warning about work that is done.
struct Notice_s {
    bool isWarning = false;
    std::string title, text;
};
std::optional<Notice_s> NoticeIn(std::string_view frame);

// A question that lets the user go on meanwhile: a dialog of texts, switches and buttons, with the bitmap "win_question" on a label.
struct OpenQuestion_s {
    std::string dialog, title, text;
    std::vector<Named_s> buttons;
};
std::optional<OpenQuestion_s> QuestionIn(std::string_view frame);

}  // namespace fenestra::drive
