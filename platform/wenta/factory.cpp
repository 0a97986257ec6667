/*
 * Makes and deletes engine objects by the name of their kind, handing them over as untyped
 * pointers; the same kind must come back for deletion.
 */
#include "wenta/factory.h"

#include <string_view>

#include "wenta/engine.h"
#include "wenta/value.h"

using namespace Wenta;

int TplFactoryCreate(const char* kind, const char*, void** out) {
    const std::string_view wanted = kind ? kind : "";
    *out = wanted == "value"     ? static_cast<DtValue*>(new Value_c)
           : wanted == "manager" ? static_cast<void*>(MakeManager())
           : wanted == "output"  ? static_cast<void*>(MakeOutput())
                                 : nullptr;
    return *out ? 0 : 1;
}

int TplFactoryDelete(const char* kind, void** object) {
    const std::string_view of = kind ? kind : "";
    if (object && *object) {
        // The void pointer was made from a DtValue pointer, so it goes back to that type before
        // the step down to Value_c.
        if (of == "value") delete static_cast<Value_c*>(static_cast<DtValue*>(*object));
        if (of == "manager") DeleteManager(static_cast<DtManager*>(*object));
        if (of == "output") DeleteOutput(static_cast<DtOutput*>(*object));
        *object = nullptr;
    }
    return 0;  // "bitmaps": pictures are read by who draws them
}
