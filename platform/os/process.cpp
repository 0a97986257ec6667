/*
 * Finds programs, starts them with posix_spawn and follows them until they end. Start resolves the
 * name through FindProgram, prepares arguments, environment, descriptors and signals, and returns
 * a Process_c that owns the child's id. Wait is where the owner collects the child; IsRunning,
 * Stop and Detach build on it. A child still running when its owner goes away moves to the shared
 * list of detached ids, which the next Start clears of ended ones.
 */
#include "os/process.h"

#include <dirent.h>
#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <thread>

#include "os/environment.h"
#include "os/inside.h"
#include "os/path.h"
#include "os/report.h"
#include "os/text.h"

extern char** environ;

namespace {

// Programs that nobody waits for any more: collected when the next one starts, so that ended ones do not pile up.
std::mutex detachedLock;
std::vector<int> detached;
// waitpid returns 0 only for a child that still runs. An id just collected and one that is no
// longer a child (-1) both leave the list.
void collectDetached() {
    const std::lock_guard guard(detachedLock);
    std::erase_if(detached, [](int id) { return waitpid(id, nullptr, WNOHANG) != 0; });
}

bool isTrusted(const std::string& path) {
    if (!os::IsDistrusted(path)) return true;
    os::Report("Error: a program in the folder of a model is not started: " + path);
    return false;
}

bool isProgram(const std::string& path) {
    struct stat state;
    // The cheap tests come first, so isTrusted, which also reports, is asked only about regular
    // files that can be executed.
    return stat(path.c_str(), &state) == 0 && S_ISREG(state.st_mode) && access(path.c_str(), X_OK) == 0 && isTrusted(path);
}

std::string findAsPath(std::string_view program) {
    const auto found = os::FindPath(program);
    if (!found || !isProgram(*found)) return {};
    std::error_code failed;
    return std::filesystem::absolute(*found, failed).string();  // it may get another current folder
}

std::string findInPath(std::string_view name) {
    const std::string path = os::GetEnv("PATH");
    // The condition is <= so that the last entry is handled too; begin then becomes size + 1 and
    // ends the loop.
    for (size_t begin = 0; begin <= path.size();) {
        const size_t end = std::min(path.find(':', begin), path.size());
        const std::string file = path.substr(begin, end - begin) + "/" + std::string(name);
        // Relative entries of PATH are passed over, because their meaning depends on the current
        // folder.
        if (file.front() == '/' && isProgram(file)) return file;
        begin = end + 1;
    }
    return {};
}

}  // namespace

// Quotes group text and are dropped, even inside a word: a"b c"d gives one argument, ab cd. A pair
// "" gives an empty argument, and \" gives a quote character. Other backslashes stay, as paths
// need them.
std::vector<std::string> os::SplitCommandLine(std::string_view line) {
    std::vector<std::string> arguments;
    bool quoted = false, open = false;
    for (size_t i = 0; i < line.size(); ++i) {
        char c = line[i];
        if (!quoted && (c == ' ' || c == '\t' || c == '\n' || c == '\r')) {
            open = false;
            continue;
        }
        if (!open) arguments.emplace_back();
        open = true;
        if (c == '"') {
            quoted = !quoted;
            continue;
        }
        if (c == '\\' && i + 1 < line.size() && line[i + 1] == '"') c = line[++i];
        arguments.back() += c;
    }
    return arguments;
}

std::string os::FindProgram(std::string_view program) {
    if (program.empty()) return {};
    std::string_view bare = program;
    if (bare.size() > 4 && CompareNoCase(bare.substr(bare.size() - 4), ".exe") == 0) bare.remove_suffix(4);
    // A plain name means an installed program: the current folder may be a model that somebody else sent.
    const bool plain = program.find_first_of("/\\") == std::string_view::npos;
    // The name as written is tried first, then without ".exe", so "tool.exe" can also find "tool".
    for (const auto name : {program, bare})
        if (std::string found = plain ? findInPath(name) : findAsPath(name); !found.empty()) return found;
    return {};
}

std::optional<os::Process_c> os::Start(std::string_view program, std::vector<std::string> arguments, const StartOptions_s& options) {
    collectDetached();
    std::string file = FindProgram(program);
    if (file.empty()) {
        Report("Error: no such program: " + std::string(program));
        return std::nullopt;
    }

    // These are pointers into file and arguments, so neither may change before posix_spawn. Both
    // lists end with a null pointer, as exec expects.
    std::vector<char*> words = {file.data()};
    for (std::string& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);

    std::vector<std::string> changed;
    // Filled completely before pointers into it are taken below, since a growing vector would move
    // its strings.
    for (const auto& [name, value] : options.environment) changed.push_back(name + "=" + value);
    std::vector<char*> environment;
    for (char** entry = environ; *entry; ++entry) {
        const std::string_view name(*entry, std::min(std::string_view(*entry).find('='), std::string_view(*entry).size()));
        // Entries that options.environment replaces are left out here, so that the child does not
        // see a name twice.
        if (std::ranges::find(options.environment, name, &std::pair<std::string, std::string>::first) == options.environment.end())
            environment.push_back(*entry);
    }
    for (std::string& entry : changed) environment.push_back(entry.data());
    environment.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // The child runs these actions in the order they are added. Output is opened as 1 and copied
    // to 2 before everything from 3 up is closed, and the folder changes last.
    posix_spawn_file_actions_addopen(&actions, 0, "/dev/null", O_RDONLY, 0);
    const std::string output = options.output.empty() ? "" : std::filesystem::absolute(PathForWriting(options.output)).string();
    if (!output.empty()) {
        posix_spawn_file_actions_addopen(&actions, 1, output.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0666);
        posix_spawn_file_actions_adddup2(&actions, 1, 2);
    }
    posix_spawn_file_actions_addclosefrom_np(&actions, 3);
    const std::string folder = options.folder.empty() ? "" : FindPath(options.folder).value_or(options.folder);
    if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // An ignored signal and a blocked one would both be inherited by the new program, so it starts
    // with default actions and an empty mask.
    sigset_t none, standard;
    sigemptyset(&none);
    sigfillset(&standard);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setsigdefault(&attributes, &standard);
    // With POSIX_SPAWN_SETPGROUP and the default group 0, the child leads a group whose number is
    // its own id. Stop relies on that when it signals -id.
    posix_spawnattr_setflags(
        &attributes, static_cast<short>(POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | (options.ownGroup ? POSIX_SPAWN_SETPGROUP : 0)));
    pid_t id = 0;
    // posix_spawn returns the error number itself and does not report through errno.
    const int error = posix_spawn(&id, file.c_str(), &actions, &attributes, words.data(), environment.data());
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    if (error != 0) {
        Report("Error: " + file + " does not start: " + std::generic_category().message(error));
        return std::nullopt;
    }
    return Process_c(id, options.ownGroup);
}

os::Process_c::~Process_c() { Detach(); }
// A code that is set means there is nothing left to wait for, so the destructor of the moved-from
// object returns at once.
os::Process_c::Process_c(Process_c&& other) noexcept : id(other.id), ownGroup(other.ownGroup), code(other.code) { other.code = 0; }
// After the swap, other holds the process that this object had, and other's destructor detaches
// it.
os::Process_c& os::Process_c::operator=(Process_c&& other) noexcept {
    std::swap(id, other.id);
    std::swap(ownGroup, other.ownGroup);
    std::swap(code, other.code);
    return *this;
}

bool os::Process_c::IsRunning() { return !Wait(0); }

// A negative ms blocks until the end, 0 only looks, and a positive one polls with pauses that
// double from 0.2 ms to 10 ms. The code is kept, so later calls return it without waitpid. Death
// by signal 9 gives 128 + 9 = 137.
std::optional<int> os::Process_c::Wait(int ms) {
    using namespace std::chrono;
    const auto end = steady_clock::now() + milliseconds(ms);
    for (auto pause = microseconds(200); !code; pause = std::min(pause * 2, microseconds(10000))) {
        int status = 0;
        const int ended = waitpid(id, &status, ms < 0 ? 0 : WNOHANG);
        if (ended == id)
            code = WIFSIGNALED(status) ? 128 + WTERMSIG(status) : WEXITSTATUS(status);
        else if (ended < 0 && errno != EINTR)
            code = 255;  // collected by somebody else
        else if (ended == 0 && steady_clock::now() >= end)
            return std::nullopt;
        else if (ended == 0)
            std::this_thread::sleep_for(pause);
    }
    return code;
}

bool os::Process_c::Stop(int graceMs) {
    // Collecting first matters: once a child has been collected its id may belong to another
    // process and must not be signalled.
    if (Wait(0)) return true;
    const int target = ownGroup ? -id : id;  // with the programs that it started
    kill(target, SIGTERM);
    if (Wait(graceMs)) return true;
    kill(target, SIGKILL);
    return Wait(5000).has_value();
}

void os::Process_c::Detach() {
    if (Wait(0)) return;
    const std::lock_guard guard(detachedLock);
    detached.push_back(id);
    // Marks the object as finished, so that it no longer touches an id which the list now owns. A
    // later Wait returns 0, whatever the program's real result.
    code = 0;
}

int os::CountProcesses(std::string_view pieceOfPath) {
    const std::string piece = ToLower(NativePath(pieceOfPath));
    if (piece.empty()) return 0;
    int count = 0;
    std::error_code failed;
    for (const auto& entry : std::filesystem::directory_iterator("/proc", failed)) {
        const int id = std::atoi(entry.path().filename().c_str());
        if (id <= 0 || id == getpid()) continue;
        // A link that cannot be read gives "", which does not contain the piece, so that process
        // is not counted.
        const std::string program = std::filesystem::read_symlink(entry.path() / "exe", failed).string();
        count += ToLower(program).find(piece) != std::string::npos;
    }
    return count;
}

bool os::OpenWithDesktop(std::string_view fileOrAddress) {
    const bool display = !GetEnv("DISPLAY").empty() || !GetEnv("WAYLAND_DISPLAY").empty();
    const std::string opener = display ? findInPath("xdg-open") : "";
    std::string target(fileOrAddress);
    // A file named "-x" would be read as an option by the opener; "./-x" is the same file.
    if (target.starts_with('-')) target.insert(0, "./");
    // The Process_c that Start returns is dropped here at once, which detaches it, so the opener
    // runs on without being waited for.
    if (!opener.empty() && !target.empty() && Start(opener, {target})) return true;
    Report("Warning: no desktop to open " + target);
    return false;
}
