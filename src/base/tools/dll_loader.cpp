/*
 * Loads libraries by name, counts the loads and finds functions in them. The free functions share
 * one loader, made at first use, and load with keep set, so their libraries stay until
 * dllLoaderDestroy.
 */
#include "base/tools/dll_loader.h"

#include "os/library.h"

namespace {

dllLoader_c* instance = nullptr;  // not ended by itself: libraries may be in use up to the very end

}  // namespace

dllLoader_ci::~dllLoader_ci() {
    for (const auto& [file, entry] : libraries) os::FreeModule(entry.module);
    // Lets dllLoaderGetInstance make a new loader after the shared one has ended; the end of
    // another loader changes nothing here.
    if (instance == this) instance = nullptr;
}

bool dllLoader_ci::Load(const char* file, bool keep) {
    if (!file) return false;
    if (const auto known = libraries.find(file); known != libraries.end()) {
        ++known->second.count;
        return true;
    }
    void* const module = os::LoadModule(file);
    // A failed load leaves no record, so the next call tries again.
    if (module) libraries[file] = {module, 1, keep};
    return module != nullptr;
}

void* dllLoader_ci::GetProcAddress(const char* file, const char* procedure) {
    const auto known = file && procedure ? libraries.find(file) : libraries.end();
    return known == libraries.end() ? nullptr : os::FindFunction(known->second.module, procedure);
}

bool dllLoader_ci::Free(const char* file) {
    const auto known = file ? libraries.find(file) : libraries.end();
    if (known == libraries.end()) return false;
    Entry_s& entry = known->second;
    // Two loads need two calls of Free. A kept library stays in the map even at count 0, and
    // GetProcAddress still finds its functions.
    if (--entry.count < 1 && !entry.keep) {
        os::FreeModule(entry.module);
        libraries.erase(known);
    }
    return true;
}

dllLoader_c* dllLoaderGetInstance() {
    if (!instance) instance = new dllLoader_ci;
    return instance;
}

bool dllLoaderLoad(const char* file) { return dllLoaderGetInstance()->Load(file, true); }
void* dllLoaderGetProcAddress(const char* file, const char* procedure) { return dllLoaderGetInstance()->GetProcAddress(file, procedure); }
bool dllLoaderFree(const char* file) { return dllLoaderGetInstance()->Free(file); }

int dllLoaderDestroy() {
    delete instance;
    return 1;
}
