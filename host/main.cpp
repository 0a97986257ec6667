// The host program: loads the system's library, logs in and hands user input to it.

#include <dlfcn.h>

#include <cstdio>
#include <filesystem>

int main(int argc, char** argv) {
    const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    void* library = dlopen((folder / "libvorskgirdex_application.so").c_str(), RTLD_NOW);
    if (!library) {
        std::fprintf(stderr, "%s\n", dlerror());
        return 1;
    }
    const auto initialise = reinterpret_cast<int (*)(int, char**)>(dlsym(library, "application_init"));
    if (!initialise) {
        std::fprintf(stderr, "%s\n", dlerror());
        return 1;
    }
    return initialise(argc, argv) ? 0 : 1;
}
