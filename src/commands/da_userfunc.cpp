// The table through which the dialog kit enters the system.

#include "base/kit/callback.h"
#include "fenestra/builtin.h"
#include "scriva/macro.h"

namespace {
int DoNothing() { return 0; }
}  // namespace

// The same list is included twice with other macros: this time only CALLBACK yields something, a
// declaration of each entry function.
#define CALLBACK(name) intptr_t da_callback_##name(const da_args_t&);
#define KIT_CALLBACK(name)
#define MACRO_CALLBACK(name)
#define NO_CALLBACK(name)
#include "commands/da_userfunc.inc"
#undef CALLBACK
#undef KIT_CALLBACK
#undef MACRO_CALLBACK
#undef NO_CALLBACK

#define CALLBACK(name) {#name, da_callback_##name},
#define KIT_CALLBACK(name) {#name, da_bind<name>},
#define MACRO_CALLBACK(name) {#name, da_bind<name>},
// Such a name stays known to the kit, but calling it only returns 0.
#define NO_CALLBACK(name) {#name, da_bind<DoNothing>},
const da_userfunc_entry_t da_userfunc[] = {
#include "commands/da_userfunc.inc"
    {nullptr, nullptr},
};
