// The host program: loads the system's library, logs in and hands user input to it. Without a screen that input is lines of text; see
// shell/startup/appl_script.h.

#include <dlfcn.h>
#include <strings.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <optional>
#include <sstream>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "screen.h"
#include "shell/startup/appl_environments.h"
#include "shell/startup/appl_language.h"
#include "shell/startup/appl_login.h"
#include "shell/startup/appl_login_dialog.h"
#include "shell/startup/appl_script.h"
#include "shell/startup/appl_startup.h"

namespace {

// Printed when "--help" is the only argument, before application_init is called; what
// vgPrintScriptHelp tells follows it.
const char* const usage =
    R"(VorskGirdex [--environment NAME] [--role NAME] [MODEL FOLDER] [SCRIPT | --trace SCRIPT] [--pictures FOLDER [--dialog NAME]…]

Without a screen a script tells what the user does, one operation a line. "…" keeps words together, # begins a remark.
The first line that cannot be done, or at which the program tells an error or a warning, ends the script, with exit code 1 and without
saving. --trace goes on after it, and shows each line with what session log and status bar tell. The script "-" is standard input.
A model folder alone is opened, and its content told. Without arguments a demonstration runs.
Scripts work in millimetres, whatever was chosen under Tools > Environment and role: "--environment imperial" takes feet and inches
in dialogs and typed positions; picks and pictures stay in millimetres.
Where there is a display and no script, the program opens its window instead. --pictures saves what would be on the screen after the script.
)";

// Set once by run. IMPORT looks each function up here, so none may be used before that. The
// declaration in a header gives the type, and a name that the library lacks throws, which main
// turns into exit code 2.
void* library;
#define IMPORT(name) const auto name = find<decltype(::name)>(#name)
template <class Function>
Function* find(const char* name) {
    if (void* function = dlsym(library, name)) return reinterpret_cast<Function*>(function);
    throw std::runtime_error(dlerror());
}

FILE* console;  // standard output becomes the session log
void print(const char* text) {
    std::string shown = text;  // a name in a model must not command the terminal
    // Taken as unsigned, bytes from 128 up, of which UTF-8 letters consist, are not below ' ' and
    // stay as they are. An escape (27) becomes '?'.
    std::ranges::replace_if(
        shown, [](unsigned char c) { return (c < ' ' && c != '\n' && c != '\t') || c == 127; }, '?');
    std::fputs(shown.c_str(), console);
    std::fflush(console);
}

struct Options_s {
    std::string environment, role, script;
    std::string pictures;
    std::vector<std::string> dialogs;
    std::function<void()> savePictures;  // once, of what is open then
    bool isTraced = false, hasModel = false, startedByOtherProgram = false;
    std::vector<char*> arguments;                                         // for the library
    std::filesystem::path startFolder = std::filesystem::current_path();  // an open model makes its own the current one
};

// Words that go on to the library. "-" alone is excepted, as it names standard input as the
// script; "." is caught here, before readOptions could take it for a model folder.
bool isWordOfLibrary(const std::string& word) {
    const auto is = [&](const char* known) { return strcasecmp(word.c_str(), known) == 0; };
    return (word.starts_with('-') && word != "-") || word.find("/app:") != word.npos || word == "." || is("NO_JOINTS") || is("regserver") ||
           is("unregserver");
}

// The tests go in order and the first that fits takes the word: options of the host, words of the
// library, models, and last the script. Without --trace, "hall.txt" is thus the script if it
// exists, and an error if not.
Options_s readOptions(int argc, char** argv) {
    Options_s options;
    for (int i = 1; i < argc; ++i) {
        const std::string word = argv[i];
        // Points to where the next argument belongs. Each --dialog adds an entry to the list, so
        // it can be repeated; of the other options the last value counts.
        std::string* own = word == "--environment" ? &options.environment
                           : word == "--role"      ? &options.role
                           : word == "--trace"     ? &options.script
                           : word == "--pictures"  ? &options.pictures
                           : word == "--dialog"    ? &options.dialogs.emplace_back()
                                                   : nullptr;
        if (own) {
            if (++i == argc) throw std::runtime_error(word + " needs a value");
            *own = argv[i];
            options.isTraced |= own == &options.script;
            // This runs after each option that takes a value, but an empty path is no folder, so
            // it can only throw once a script was given.
            if (std::filesystem::is_directory(options.script))
                throw std::runtime_error("--trace needs a script: " + options.script + " is a folder");
        } else if (isWordOfLibrary(word)) {
            options.arguments.push_back(argv[i]);
            options.startedByOtherProgram |= word == "-Embedding";
            // Words that begin with -I, -i or -m take the next argument along, so that in "-i
            // list.txt" the second word is not read as a script.
            if (word.size() > 1 && word[0] == '-' && std::strchr("Iim", word[1]) && i + 1 < argc) options.arguments.push_back(argv[++i]);
        } else if (options.isTraced || std::filesystem::is_directory(word) || word.ends_with(".db1")) {
            options.arguments.push_back(argv[i]);
            options.hasModel = true;
        } else if (word != "-" && !std::filesystem::exists(word)) {
            throw std::runtime_error("there is no script or model folder \"" + word + '"');
        } else if (!options.script.empty()) {
            throw std::runtime_error("one script at a time");
        } else {
            options.script = word;
        }
    }
    return options;
}

// The path that belongs to a name, or to a piece of it that no other one has. Without a name, or with an unknown one, the first; "" when
// there is none.
std::string choose(const char* what, const std::string& name, const tool_strlist_t& names, const tool_strlist_t& paths) {
    // An exact name wins before pieces are compared: "Steel" finds itself although "Steel old"
    // contains it too.
    for (int i = 0; i < paths.count; ++i)
        if (name.empty() || name == names.items[i]) return paths.items[i];
    int found = 0;
    std::string path;
    for (int i = 0; i < paths.count; ++i)
        if (strcasestr(names.items[i], name.c_str())) {
            path = paths.items[i];
            ++found;
        }
    // Several hits decide as little as none. Among "imperial" and "metric", "IMP" fits one and
    // gives its path; "i" fits both, so the names are listed and the first path is used.
    if (found == 1) return path;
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
    // Roles are asked for by the path of the environment, so that has to be chosen first.
    vgGetAvailableRoles(environment.c_str(), &roleNames, &rolePaths);
    // Without a wish the role stays empty; choose would take the first one instead.
    const std::string role = options.role.empty() ? "" : choose("role", options.role, roleNames, rolePaths);
    // choose has returned copies, so the lists can go before the login.
    for (tool_strlist_t* list : {&names, &paths, &roleNames, &rolePaths}) vgFreeStringTable(list);
    vgDoLogin(environment.c_str(), role.c_str(), nullptr);
}

// Plays a script with one line read ahead, so that RunPreparations can look at a line and leave it
// to RunRest. The stream and savePictures are held by reference and must outlive the object.
class Script_c {
public:
    Script_c(std::istream& lines, std::string name, const Options_s& options)
        : lines(lines), name(std::move(name)), isTraced(options.isTraced), savePictures(options.savePictures) {
        Read();
    }

    void RunPreparations() {  // the answers at its head
        IMPORT(vgIsScriptPreparation);
        while (GoesOn() && vgIsScriptPreparation(line.c_str())) RunLine();
    }
    void RunRest() {
        IMPORT(vgRunScriptLine);
        IMPORT(vgEndScript);
        if (isTraced) vgRunScriptLine("log on", nullptr);
        while (GoesOn()) {
            if (line == "action ExitProgram") savePictures();  // it closes the views
            RunLine();
        }
        // The end can still fail a script that went well so far; its place is then the script's
        // name without a line number.
        if (isAllDone) Tell(vgEndScript(Keep), name);
    }
    void Tell(bool isDone, const std::string& place) {
        // The place goes before the last "Could not be done", as in "hall.txt:12: Could not be
        // done", so that messages collected earlier stay in front of it.
        if (!isDone) told.insert(told.rfind("Could not be done"), place + ": ");
        // A failure sticks: later lines of a traced script can't make this true again, and the
        // exit code stays 1.
        isAllDone &= isDone;
        print(std::exchange(told, {}).c_str());
    }
    static void Keep(const char* text) { told += text; }
    bool isAllDone = true;

private:
    bool GoesOn() const { return hasLine && (isAllDone || isTraced); }
    void Read() {
        hasLine = static_cast<bool>(std::getline(lines, line));
        ++number;
    }
    void RunLine() {
        IMPORT(vgAwaitScriptWork);
        IMPORT(vgRunScriptLine);
        // Made before Read moves the number on to the next line.
        const std::string place = name + ':' + std::to_string(number);
        const bool isReady = vgAwaitScriptWork(line.c_str(), Keep);
        // Told by itself, so that what came in while waiting stands above the echo of this line.
        Tell(isReady, place);
        if (isTraced && !line.empty() && line[0] != '#') print(("> " + line + '\n').c_str());
        // When the waiting failed, the line is still tried under --trace, but not otherwise.
        if (isReady || isTraced) Tell(vgRunScriptLine(line.c_str(), Keep), place);
        // After a failure without --trace nothing more is read, so a script typed at standard
        // input does not wait for another line.
        if (isAllDone || isTraced) Read();
    }

    // Static, because Keep is handed out as a plain function that knows no object. Scripts would
    // share this text, so only one may run at a time.
    static inline std::string told;
    std::istream& lines;
    const std::string name;
    const bool isTraced;
    const std::function<void()>& savePictures;
    std::string line;
    bool hasLine = false;
    int number = 0;
};

bool loginAndPlay(const Options_s& options, std::istream& lines, const std::string& name) {
    IMPORT(vgRunScriptStep);
    // Without a model the login comes before the first line is read. With one, the login opens the
    // model, so the answers at the script's head have to be given first.
    if (!options.hasModel) login(options);
    Script_c script(lines, name, options);
    if (options.hasModel) {  // which the login opens
        // The lambda below captures nothing and reaches the options through this variable.
        static const Options_s* current;
        current = &options;
        script.RunPreparations();
        script.Tell(vgRunScriptStep(
                        "open the model", [] { login(*current); }, Script_c::Keep),
                    "VorskGirdex");
    }
    script.RunRest();
    return script.isAllDone;
}

bool loginAndPlay(const Options_s& options, const std::string& demonstration) {
    if (options.script == "-") return loginAndPlay(options, std::cin, "input");
    // A model without a script gets these two lines as its script.
    if (std::istringstream tell("model\ndiscard"); options.script.empty() && options.hasModel)
        return loginAndPlay(options, tell, "VorskGirdex");
    const std::string script = options.script.empty() ? demonstration : options.script;
    // A relative path counts from where the program was started. An absolute one, like that of the
    // demonstration, replaces startFolder when the two are joined.
    std::ifstream file(options.startFolder / script);
    if (!file) print(("Cannot read " + script + '\n').c_str());
    // A file that can't be read ends here without a login, and run makes exit code 1 of it.
    return file && loginAndPlay(options, file, script);
}

bool isOnlyArgument(const Options_s& options, const char* word) {
    return options.arguments.size() == 1 && strcasecmp(options.arguments[0], word) == 0;
}

int run(int argc, char** argv) {
    Options_s options = readOptions(argc, argv);
    const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    // Set before the library is loaded, so that code which runs during loading finds it too. A
    // value from outside is overwritten.
    setenv("QZ_DIR", folder.parent_path().c_str(), 1);
    library = dlopen((folder / "libvorskgirdex_application.so").c_str(), RTLD_NOW);
    if (!library) throw std::runtime_error(dlerror());
    IMPORT(vgPrintScriptHelp);
    if (isOnlyArgument(options, "--help")) {
        print(usage);
        vgPrintScriptHelp(print);
        return 0;
    }

    IMPORT(applUseChosenLanguage);
    IMPORT(application_init);
    IMPORT(vgRunScriptLine);
    IMPORT(vgMainLoop);
    applUseChosenLanguage();
    // These are only the words meant for the library, without the program's name in front.
    application_init(static_cast<int>(options.arguments.size()), options.arguments.data());
    if (isOnlyArgument(options, "regserver") || isOnlyArgument(options, "unregserver")) return 0;
    Screen_c screen(folder / "libvorskgirdex_application.so", print);
    // A window is tried only if neither script nor pictures are asked for. If it can't be opened,
    // the program goes on below as without a screen.
    const bool hasWindows = options.script.empty() && options.pictures.empty() && screen.Open();
    if (hasWindows && !options.startedByOtherProgram) {
        IMPORT(vgLoginAsLastTime);
        options.environment.empty() && options.role.empty() ? void(vgLoginAsLastTime()) : login(options);
        return vgMainLoop();
    }
    if (options.startedByOtherProgram) return vgMainLoop();  // which logs in and is served by the system itself

    // Empty until the pictures are tried, then their result. Without a folder it is true from the
    // start, so nothing is saved and the exit code does not suffer.
    std::optional<bool> isPictured;
    if (options.pictures.empty()) isPictured = true;
    options.savePictures = [&] {
        if (!isPictured) isPictured = screen.SavePictures(options.startFolder / options.pictures, options.dialogs);
    };
    const bool isDone = loginAndPlay(options, folder.parent_path() / "examples/hall.txt");
    // For scripts that end without "action ExitProgram"; after that line it does nothing. Either
    // way isPictured has a value when it is read below.
    options.savePictures();
    vgRunScriptLine(isDone && *isPictured ? "exit 0" : "exit 1", nullptr);
    return vgMainLoop();
}

// Whoever takes more than the machine has is ended by the system, and the user's work with it. A little less is refused, and the library
// tells of that.
void limitMemory() {
    const rlim_t memory = static_cast<rlim_t>(sysconf(_SC_PHYS_PAGES)) * static_cast<rlim_t>(sysconf(_SC_PAGESIZE));
    rlimit limit{};
    if (getrlimit(RLIMIT_DATA, &limit) != 0) return;
    // With 16 GiB of memory this gives 14 GiB. A lower limit that is already set stays, and
    // "unlimited" is the greatest value, so it gives way. The hard limit is left alone.
    limit.rlim_cur = std::min(limit.rlim_cur, memory / 8 * 7);
    setrlimit(RLIMIT_DATA, &limit);
}

}  // namespace

int main(int argc, char** argv) {
    limitMemory();
    // Duplicated before run loads the library, so that print still reaches the original output
    // once standard output has become the log.
    console = fdopen(dup(STDOUT_FILENO), "w");
    std::signal(SIGXFSZ, SIG_IGN);  // a file beyond the user's limit is a save that fails, not the end of the session
    try {
        return run(argc, argv);
    } catch (const std::exception& problem) {
        print((std::string("VorskGirdex: ") + problem.what() + '\n').c_str());
        // Differs from the 1 of a script that failed: here the program itself could not go on.
        return 2;
    }
}
