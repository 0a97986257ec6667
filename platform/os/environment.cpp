/*
 * Gives the program its environment variables and standard folders. PrepareEnvironment has to run
 * first, because the folder lookups read what it fills in. Reading, setting and removing a
 * variable share one name lookup, so they agree on which spelling is meant. KnownFolder combines
 * the XDG variables, the home folder and fixed defaults, and creates most of the folders it names.
 */
#include "os/environment.h"

#include <dlfcn.h>
#include <pwd.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

#include <clocale>
#include <cstdlib>
#include <filesystem>

extern char** environ;

namespace {

const char* const product = "vorskgirdex";

std::string variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// The name as it stands in the environment
std::string knownName(std::string_view name) {
    std::string exact(name);
    if (std::getenv(exact.c_str())) return exact;
    // The first entry that differs only in case is taken. The test for '=' keeps "path" from
    // matching "PATHEXT=...", and stays within the entry because that many characters have already
    // matched. With no match the name comes back as given, so SetEnv creates it in that spelling.
    for (char** entry = environ; entry && *entry; ++entry)
        if (strncasecmp(*entry, exact.c_str(), exact.size()) == 0 && (*entry)[exact.size()] == '=')
            return std::string(*entry, exact.size());
    return exact;
}

const passwd* user() { return getpwuid(getuid()); }

std::string loginName() {
    if (const std::string name = variable("USER"); !name.empty()) return name;
    const passwd* entry = user();
    return entry ? entry->pw_name : std::to_string(getuid());
}

std::string home() {
    if (const std::string folder = variable("HOME"); !folder.empty()) return folder;
    const passwd* entry = user();
    return entry ? entry->pw_dir : "/";
}

// An absolute folder from the environment, else the usual one
std::string configured(const char* name, const std::string& usual) {
    const std::string folder = variable(name);
    // A relative value is passed over like a missing one, as its meaning would shift with the
    // working directory.
    return folder.starts_with('/') ? folder : usual;
}

bool isPrivate(const std::string& folder) {
    // lstat looks at the name itself, so a link to a suitable folder doesn't pass. The mask leaves
    // group and others no rights: 0700 passes, 0750 doesn't.
    struct stat state;
    return lstat(folder.c_str(), &state) == 0 && S_ISDIR(state.st_mode) && state.st_uid == getuid() && (state.st_mode & 077) == 0;
}

// A folder that only this user may enter, also when others can write into the one around it
std::string privateFolder(const std::string& around) {
    std::string folder = around + "/" + product + "-" + std::to_string(getuid());
    if (mkdir(folder.c_str(), 0700) == 0 || isPrivate(folder)) return folder;
    folder += ".XXXXXX";  // somebody else took the name
    // mkdtemp replaces the X's in place, so folder then holds the real name.
    return mkdtemp(folder.data()) ? folder : around;
}

std::string temporary() {
    for (const char* name : {"TMP", "TMPDIR", "TEMP"})
        if (std::string folder = variable(name); folder.starts_with('/') && access(folder.c_str(), W_OK) == 0) return folder;
    return "/tmp";
}

std::string made(const std::string& folder) {
    std::error_code failed;
    // The error is dropped: the caller gets the path even when the folder couldn't be made.
    std::filesystem::create_directories(folder, failed);
    return folder;
}

}  // namespace

void os::PrepareEnvironment() {
    std::setlocale(LC_ALL, "C.UTF-8");
    const auto setMissing = [](const char* name, const std::string& value) { setenv(name, value.c_str(), 0); };
    char machine[256] = "";
    gethostname(machine, sizeof machine - 1);
    setMissing("USERNAME", loginName());
    setMissing("COMPUTERNAME", machine);
    setMissing("USERPROFILE", home());
    // Tested beforehand because privateFolder creates a folder, which is needless when TMP is set.
    // TEMP comes after, since it copies the value settled here.
    if (!std::getenv("TMP")) setenv("TMP", privateFolder(configured("TMPDIR", "/tmp")).c_str(), 1);
    setMissing("TEMP", variable("TMP"));
}

std::string os::GetEnv(std::string_view name) { return variable(knownName(name).c_str()); }
void os::SetEnv(std::string_view name, std::string_view value) { setenv(knownName(name).c_str(), std::string(value).c_str(), 1); }
void os::UnsetEnv(std::string_view name) { unsetenv(knownName(name).c_str()); }

std::string os::KnownFolder(Folder_e folder) {
    switch (folder) {
        case Folder_e::Home: return home();
        case Folder_e::Documents: {
            const std::string documents = home() + "/Documents";
            // An existing Documents folder in the home wins over XDG_DOCUMENTS_DIR.
            return access(documents.c_str(), F_OK) == 0 ? documents : made(configured("XDG_DOCUMENTS_DIR", documents));
        }
        case Folder_e::Settings: return made(configured("XDG_CONFIG_HOME", home() + "/.config") + "/" + product);
        case Folder_e::Data: return made(configured("XDG_DATA_HOME", home() + "/.local/share") + "/" + product);
        case Folder_e::Cache: return made(configured("XDG_CACHE_HOME", home() + "/.cache") + "/" + product);
        case Folder_e::Runtime: {
            const std::string runtime = variable("XDG_RUNTIME_DIR");
            if (runtime.starts_with('/') && access(runtime.c_str(), W_OK) == 0) return made(runtime + "/" + product);
            // Being static, it is settled on the first call and then kept, even if privateFolder
            // had to add a random ending.
            static const std::string substitute = privateFolder("/tmp");  // the same for all programs of the user, whatever their TMP
            return substitute;
        }
        case Folder_e::Temporary: return temporary();
        case Folder_e::Common: return std::string("/etc/") + product;
    }
    return {};
}

std::string os::ExecutablePath() {
    std::error_code failed;
    return std::filesystem::read_symlink("/proc/self/exe", failed).string();
}

std::string os::ModulePath(const void* function) {
    Dl_info info;
    if (!dladdr(function, &info) || !info.dli_fname) return {};
    std::error_code failed;
    return std::filesystem::absolute(info.dli_fname, failed).string();
}
