#pragma once

// The memory handlers behind the rendering kit's runtime service. A block goes back with the kind that it was asked with.

#include <cstddef>

struct IMemoryHandler {
    virtual ~IMemoryHandler() = default;
    virtual void reset() = 0;         // forgets all blocks
    virtual void destroyHeaps() = 0;  // frees them
    virtual void* crt_malloc(size_t size, int kind, const char* file, int line) = 0;
    virtual void* crt_remalloc(void* block, size_t size, int kind, const char* file, int line) = 0;  // null: the block stays
    virtual void crt_free(void* block, int kind, const char* file, int line) = 0;
    virtual void* crt_mallocSecondary(size_t size, int kind, const char* file, int line) = 0;
    virtual void crt_freeSecondary(void* block, int kind, const char* file, int line) = 0;
};

IMemoryHandler& dx3dDefaultMemoryHandler();  // that of the process

// Chooses the handler with a private heap for each kind, for the next first start of the kit. Always 0: there is no other to choose.
int dx3dUseWin32Heap();
IMemoryHandler* dx3dChosenMemoryHandler();  // null when none was chosen
