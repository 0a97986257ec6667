#pragma once

// Message dialogs: errors, warnings and notes that stay open until the user closes them. None of them waits. A message in a frame that is
// already open replaces its text. Groups and ids as in message.h.

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

enum msgKind_e {  // other numbers are warnings
    msgError = 1,
    msgMessage = 2,  // doesn't ring
    msgWarning = 3,
    msgCaution = 4  // looks like a warning, but tells of work that is done: scripts and macros go on
};

bool msgShowDialogText(const std::string& frame, const std::string& text, int kind);  // a frame named "…NoOK…" has no button

void msgShowMessageDialog(std::string_view group, std::string_view id);  // a warning
void msgShowWarningDialog(const std::string& frame, std::string_view group, std::string_view id);
void msgShowInfoDialog(const std::string& frame, std::string_view group, std::string_view id);
void msgShowMessageListDialog(std::string_view group, std::span<const std::string> ids);  // a line for each

// Arguments take the places of "%s" in the text, or stand behind it.
void msgShowMessageDialogWithArgument(const std::string& frame, std::string_view group, std::string_view id, std::string_view argument,
                                      int kind);
void msgShowMessage1Dialog(std::string_view group, std::string_view id, std::string_view argument, int kind);
void msgShowMessage2Dialog(std::string_view group, std::string_view id, std::string_view argument1, std::string_view argument2, int kind);

// The texts of all ids, one behind the other; without a group the ids are the texts. Targets: "main_message_text" and "main_error_text" are
// the parts of the status line, others frames of a dialog. 0.
int gr_display_the_warning(const char* target, const char* group, int idCount, const char* const* ids, int argumentCount,
                           const char* const* arguments, int kind);

// A label with its variables, "%PROGRAM_NAME% - %MODEL_NAME%", replaced by what lookup answers.
std::string msgExpandLabel(const char* labelKey, const std::function<std::optional<std::string>(const std::string& name)>& lookup = {});

// A fatal fault of a database ends the program after a last dialog. While one of these lives, the dialog names the file being loaded.
class msgDatabaseFatalError_c {
public:
    explicit msgDatabaseFatalError_c(std::string_view path);
    ~msgDatabaseFatalError_c();
    msgDatabaseFatalError_c(const msgDatabaseFatalError_c&) = delete;
    msgDatabaseFatalError_c& operator=(const msgDatabaseFatalError_c&) = delete;
};
void msgRegisterAssertExitCallback();  // at login, when texts are there
