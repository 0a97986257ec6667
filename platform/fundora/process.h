#pragma once

// Starting programs and opening documents, never through a shell; keys that are held down; mail.

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace os {
class Process_c;
}

struct ShellHandle_t {
    bool started = false;
    std::shared_ptr<os::Process_c> process;
};

namespace tools {

// A document, folder or address is shown by the desktop's program for it, whatever it may pretend to be: it never runs itself.
bool OpenDocument(std::string_view fileOrAddress);

// A program of the installation, or one that the user's settings name; "x.exe" finds "x".
// What lies in the open model's folder doesn't run: it may come from a stranger.
ShellHandle_t StartProgram(std::string_view program, std::string_view parameters = {}, std::string_view folder = {});

// %NAME% by its value, from the environment without a lookup; what has none stays
std::string ExpandVariables(std::string_view text, const std::function<std::string(const std::string&)>& lookup = {});
bool is_valid_shell(const ShellHandle_t&);  // started
bool kill_process(ShellHandle_t&);          // asks it to end, then ends it
ShellHandle_t start_panora_process(std::string_view program, std::string_view commandLine);
bool LaunchAppAndWait(std::string_view commandLine, std::string_view unused = {}, bool hidden = false,
                      int* exitCode = nullptr);  // ended with 0

bool getasynckeystate(int virtualKey, int mask = 0x8000);  // 16 Shift, 17 Ctrl, 18 Alt, 1 2 4 mouse buttons, 33 34 page keys
bool IsRemoteSession();                                    // false

// False when no mail program took it: the mail then lies beside the session log, as an .eml file.
bool MailTo(std::string_view subject, std::string_view body, std::string_view attachment, std::string_view recipient);

}  // namespace tools
