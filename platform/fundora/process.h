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
    std::shared_ptr<os::Process_c> process;  // null when the desktop opened a document
};

namespace tools {

// Verb "Open". An executable file is started with its parameters; anything else (document, folder, address) goes to the desktop.
// `expand` replaces %NAME% in file and parameters through `lookup`, or by the environment without one. "x.exe" finds "x".
ShellHandle_t shellexecute(std::string_view verb, std::string_view file, std::string_view parameters = {}, std::string_view folder = {},
                           int showCommand = 1, bool expand = false, std::function<std::string(const std::string&)> lookup = {});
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
