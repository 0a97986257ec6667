// The host program: loads the system's library, logs in and hands user input to it. Without a screen that input is lines of text; see
// shell/startup/appl_script.h.

#include <dlfcn.h>
#include <strings.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <stdexcept>
#include <string>
#include <vector>

#include "shell/startup/appl_environments.h"
#include "shell/startup/appl_language.h"
#include "shell/startup/appl_login.h"
#include "shell/startup/appl_script.h"
#include "shell/startup/appl_startup.h"

namespace {

const char* const usage = R"(VorskGirdex [--environment NAME] [--role NAME] [--script FILE] [MODEL FOLDER]

Without a screen a script tells what the user does, one operation a line, for instance:
  action FileOpen                          a menu entry or tool button, by the name of its action
  push dia_login login_ok                  a button of a dialog
  run acmd_create_column "" pos#0:0:0      a callback with what was picked
  show main_frame                          what a user would read there
  model                                    what the open model contains
"--script -" reads standard input. Without a script a short demonstration runs.
)";

void* library;
#define IMPORT(name) const auto name = find<decltype(::name)>(#name)
template <class Function>
Function* find(const char* name) {
    if (void* function = dlsym(library, name)) return reinterpret_cast<Function*>(function);
    throw std::runtime_error(dlerror());
}

FILE* console;  // standard output becomes the session log
void print(const char* text) {
    std::fputs(text, console);
    std::fflush(console);
}

struct Options_s {
    std::string environment, role, script;
    bool startedByOtherProgram = false;
    std::vector<char*> arguments;
};
Options_s readOptions(int argc, char** argv) {
    Options_s options;
    for (int i = 1; i < argc; ++i) {
        const std::string word = argv[i];
        std::string* own = word == "--environment" ? &options.environment
                           : word == "--role"      ? &options.role
                           : word == "--script"    ? &options.script
                                                   : nullptr;
        if (!own) {
            options.arguments.push_back(argv[i]);
            options.startedByOtherProgram |= word == "-Embedding";
        } else if (++i < argc) {
            *own = argv[i];
        } else {
            throw std::runtime_error(word + " needs a value");
        }
    }
    return options;
}

// The path that belongs to a name. Without a name, or with an unknown one, the first; "" when there is none.
std::string choose(const char* what, const std::string& name, const tool_strlist_t& names, const tool_strlist_t& paths) {
    for (int i = 0; i < paths.count; ++i)
        if (name.empty() || name == names.items[i]) return paths.items[i];
    std::string message = std::string("There is no ") + what + (name.empty() ? "" : " \"" + name + '"');
    for (int i = 0; i < names.count; ++i) message += (i == 0 ? ", only: " : ", ") + std::string(names.items[i]);
    print((message + ".\n").c_str());
    return paths.count > 0 ? paths.items[0] : "";
}

void login(const Options_s& options) {
    IMPORT(vgGetAvailableEnvironments);
    IMPORT(vgGetAvailableRoles);
    IMPORT(vgFreeStringTable);
    IMPORT(vgDoLogin);
    tool_strlist_t names, paths, roleNames, rolePaths;
    vgGetAvailableEnvironments(&names, &paths, nullptr);
    const std::string environment = choose("environment", options.environment, names, paths);
    vgGetAvailableRoles(environment.c_str(), &roleNames, &rolePaths);
    const std::string role = options.role.empty() ? "" : choose("role", options.role, roleNames, rolePaths);
    for (tool_strlist_t* list : {&names, &paths, &roleNames, &rolePaths}) vgFreeStringTable(list);
    vgDoLogin(environment.c_str(), role.c_str(), nullptr);
}

bool runScript(std::istream& lines) {
    IMPORT(vgRunScriptLine);
    bool isDone = true;
    for (std::string line; std::getline(lines, line);) {
        if (!line.empty() && line[0] != '#') print(("> " + line + '\n').c_str());
        isDone &= vgRunScriptLine(line.c_str(), print) != 0;
    }
    return isDone;
}

bool isOnlyArgument(const Options_s& options, const char* word) {
    return options.arguments.size() == 1 && strcasecmp(options.arguments[0], word) == 0;
}

int run(int argc, char** argv) {
    Options_s options = readOptions(argc, argv);
    if (isOnlyArgument(options, "--help")) return print(usage), 0;
    const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    setenv("QZ_DIR", folder.parent_path().c_str(), 1);
    library = dlopen((folder / "libvorskgirdex_application.so").c_str(), RTLD_NOW);
    if (!library) throw std::runtime_error(dlerror());

    IMPORT(applSetApplicationLanguage);
    IMPORT(application_init);
    IMPORT(vgRunScriptLine);
    IMPORT(vgMainLoop);
    applSetApplicationLanguage("ENGLISH");
    application_init(static_cast<int>(options.arguments.size()), options.arguments.data());
    if (isOnlyArgument(options, "regserver") || isOnlyArgument(options, "unregserver")) return 0;
    if (options.startedByOtherProgram) return vgMainLoop();  // which logs in and is served by the system itself

    login(options);
    bool isDone;
    if (options.script == "-") {
        isDone = runScript(std::cin);
    } else {
        const std::string script = options.script.empty() ? folder.parent_path().string() + "/examples/demonstration.txt" : options.script;
        std::ifstream file(script);
        if (!file) print(("Cannot read " + script + '\n').c_str());
        isDone = file && runScript(file);
    }
    vgRunScriptLine(isDone ? "exit 0" : "exit 1", nullptr);
    return vgMainLoop();
}

}  // namespace

int main(int argc, char** argv) {
    console = fdopen(dup(STDOUT_FILENO), "w");
    std::signal(SIGXFSZ, SIG_IGN);  // a file beyond the user's limit is a save that fails, not the end of the session
    try {
        return run(argc, argv);
    } catch (const std::exception& problem) {
        print((std::string("VorskGirdex: ") + problem.what() + '\n').c_str());
        return 2;
    }
}
