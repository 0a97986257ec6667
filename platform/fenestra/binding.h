#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <type_traits>
#include <variant>

// How the kit reaches the system: named callbacks, and the layout of the records that dialogs are bound to.

enum fnk_error : int { FNK_ERROR_OK = 0, FNK_ERROR_REFUSED = 8 };

// --- Callbacks -------------------------------------------------------------------------------------------------------------------

enum da_kind_e { DA_FIELD, DA_ACTION, DA_STATE, DA_EVENT, DA_FORMAT };

// What a callback is called with. The places depend on the kind; those that an event does not fill are 0.
//   DA_FIELD   dialog, field, number (reason, value, row key), parameter text
//   DA_ACTION  frame, entry, check value, parameter text; without one a toggle gives its name, others null
//   DA_STATE   context, data, event, parameter text
//   DA_EVENT   event, parameter text
//   DA_FORMAT  dialog, field, type (1 value to text, 2 text to value, 3 accept a typed text), value, parameter text
struct da_args_t {
    da_kind_e kind;
    std::array<intptr_t, 6> value;
};
using da_handler_t = intptr_t (*)(const da_args_t&);

namespace da_detail {

template <class T>
T argument(const da_args_t& args, size_t place, size_t places) {
    static_assert(std::is_pointer_v<T> || std::is_integral_v<T> || std::is_enum_v<T>, "a callback takes pointers, integers and enums");
    constexpr bool isText = std::is_same_v<T, const char*> || std::is_same_v<T, char*>;
    const bool hasParameter = args.kind == DA_FIELD || args.kind == DA_ACTION || args.kind == DA_STATE;
    if (isText && hasParameter && place == 2) place = 3;
    if (places == 1 && (args.kind == DA_ACTION || (args.kind == DA_STATE && isText))) place = 3;
    if constexpr (std::is_pointer_v<T>)
        return reinterpret_cast<T>(args.value[place]);
    else
        return static_cast<T>(args.value[place]);
}

template <class R, class... A, size_t... I>
intptr_t call(R (*function)(A...), const da_args_t& args, std::index_sequence<I...>) {
    static_assert(sizeof...(A) <= 6, "a callback takes at most 6 parameters");
    if constexpr (std::is_void_v<R>) {
        function(argument<A>(args, I, sizeof...(A))...);
        return 0;
    } else if constexpr (std::is_pointer_v<R>) {
        return reinterpret_cast<intptr_t>(function(argument<A>(args, I, sizeof...(A))...));
    } else {
        return static_cast<intptr_t>(function(argument<A>(args, I, sizeof...(A))...));
    }
}

template <class R, class... A>
intptr_t call(R (*function)(A...), const da_args_t& args) {
    return call(function, args, std::index_sequence_for<A...>());
}

}  // namespace da_detail

// Fits the call to the function's own parameters: { "dia_copy_ok_cb", da_bind<dia_copy_ok_cb> }. A third parameter of type
// const char* gets the parameter text, so (dialog, field, parameter) and (dialog, field, number, parameter) both work. The only
// parameter of an action's callback is the parameter text, and so is the only text of a command's.
template <auto Function>
intptr_t da_bind(const da_args_t& args) {
    return da_detail::call(Function, args);
}

intptr_t da_call(da_handler_t handler, da_kind_e kind, std::initializer_list<intptr_t> values);  // 0 without a handler

struct da_userfunc_entry_t {
    const char* name;  // exact and case-sensitive
    da_handler_t handler;
};
void da_addcallbacks(const da_userfunc_entry_t* rows);  // rows of other libraries and of tests, ended by a null name; the system's rows win
da_handler_t da_findcallback(const char* name);         // null when no table has it

// --- Records of dialogs -----------------------------------------------------------------------------------------------------------

struct da_structsize_t {
    const char* name;
    int32_t size;
};
struct da_field_t {
    const char* name;
    int32_t offset;
    int32_t size;  // of the member; 0 = not told
};
struct da_dialog_t {
    const char* dialog;        // name of the definition
    const da_field_t* fields;  // ended by a null name; columns of its tables count from the start of their row record
};
#define DA_FIELD(record, field, member) \
    { field, int32_t(offsetof(record, member)), int32_t(sizeof(record::member)) }
#define DA_STRUCT(record) \
    { #record, int32_t(sizeof(record)) }

// --- What the system exports for the kit. Each may be missing: the kit does without. -----------------------------------------------

#define DA_EXPORT extern "C" __attribute__((visibility("default")))
DA_EXPORT const da_userfunc_entry_t da_userfunc[];  // each ended by a row with a null name
DA_EXPORT const da_structsize_t da_structsizes[];
DA_EXPORT const da_dialog_t DaDialogs[];
DA_EXPORT const char* const da_aildump;                              // always ""
DA_EXPORT int wrld_screenhandler(const char* workarea, int reason);  // 1 displayed, 2 its area changed, 3 resized, 4 about to be deleted,
                                                                     // 5 repainted, 6 overlay wiped, 9 main frame gone, 10 activated
DA_EXPORT void da_getsplashinfo2();                                  // once, before the first frame
