#pragma once

#include "fenestra/binding.h"

// Callbacks: the functions that the dialog kit finds by the names in its description files (menus, fields of dialogs, states of commands).
// The module that owns one defines a function with just the parameters that it needs (binding.h tells what each kind of callback gets) and
// binds it in the same source, outside any namespace:
//
//     int dia_copy_ok_cb(const char* dialog) { ... }
//     DA_CALLBACK(dia_copy_ok_cb);
//
// Menu entries that only pass a call on: menu/menu_callback.h.

#define DA_CALLBACK(name) DA_CALLBACK_AS(name, name)

// For names that share one function.
#define DA_CALLBACK_AS(name, ...)                                                             \
    intptr_t da_callback_##name(const da_args_t& args) { return da_bind<__VA_ARGS__>(args); } \
    static const daBinding_c da_binding_##name(#name, da_callback_##name)

struct daBinding_c {
    daBinding_c(const char* name, da_handler_t handler) {
        const da_userfunc_entry_t rows[] = {{name, handler}, {nullptr, nullptr}};
        da_addcallbacks(rows);
    }
};
