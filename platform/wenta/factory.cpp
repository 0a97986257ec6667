#include "wenta/factory.h"

#include <string_view>

#include "fundora/pending_call.h"
#include "wenta/value.h"

int TplFactoryCreate(const char* kind, const char*, void** out) {
    *out = nullptr;
    if (std::string_view(kind) == "value") *out = static_cast<Wenta::DtValue*>(new Wenta::Value_c);
    return *out ? 0 : (pendingCall("TplFactoryCreate"), 1);
}

int TplFactoryDelete(const char* kind, void** object) {
    if (object && *object && std::string_view(kind) == "value") delete static_cast<Wenta::Value_c*>(static_cast<Wenta::DtValue*>(*object));
    if (object) *object = nullptr;
    return 0;
}
