#pragma once

// Optional libraries, loaded at run time by file name. One record for each name counts its loads.

#include <map>
#include <string>

class dllLoader_c {
public:
    virtual bool Load(const char* file, bool keep) = 0;                         // keep: it stays loaded until the loader ends
    virtual void* GetProcAddress(const char* file, const char* procedure) = 0;  // null unless this loader has loaded the library
    virtual bool Free(const char* file) = 0;                                    // false for an unknown name
    virtual ~dllLoader_c() = default;
};

class dllLoader_ci : public dllLoader_c {
public:
    dllLoader_ci() = default;
    dllLoader_ci(const dllLoader_ci&) = delete;
    dllLoader_ci& operator=(const dllLoader_ci&) = delete;
    ~dllLoader_ci() override;  // unloads everything

    bool Load(const char* file, bool keep) override;
    void* GetProcAddress(const char* file, const char* procedure) override;
    bool Free(const char* file) override;

private:
    struct Entry_s {
        void* module;
        int count;
        bool keep;
    };
    std::map<std::string, Entry_s> libraries;
};

// The loader of the process; its libraries are kept.
dllLoader_c* dllLoaderGetInstance();
bool dllLoaderLoad(const char* file);
void* dllLoaderGetProcAddress(const char* file, const char* procedure);
bool dllLoaderFree(const char* file);
int dllLoaderDestroy();
