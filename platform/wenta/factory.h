#pragma once

// Objects of the template engine. Kinds: "manager" (variant "fullbitmapcontrol"), "output", "value".

#include <memory>

#include "wenta/manager.h"
#include "wenta/output.h"

int TplFactoryCreate(const char* kind, const char* variant, void** out);  // 0 made; 1 unknown kind, and *out is null
int TplFactoryDelete(const char* kind, void** object);  // deletes and clears. Kind "bitmaps" with null forgets all pictures

namespace Wenta {

template <class T>
constexpr const char* dtKind = nullptr;
template <>
inline constexpr const char* dtKind<DtManager> = "manager";
template <>
inline constexpr const char* dtKind<DtOutput> = "output";
template <>
inline constexpr const char* dtKind<DtValue> = "value";

struct TplDeleter {
    template <class T>
    void operator()(T* object) const {
        void* pointer = object;
        TplFactoryDelete(dtKind<T>, &pointer);
    }
};

template <class T>
std::unique_ptr<T, TplDeleter> TplMake(const char* variant = "") {
    void* object = nullptr;
    TplFactoryCreate(dtKind<T>, variant, &object);
    return std::unique_ptr<T, TplDeleter>(static_cast<T*>(object));
}

}  // namespace Wenta
