#pragma once

#include <algorithm>
#include <string_view>
#include <type_traits>

#include "base/kit/callback.h"
#include "corpa/model/model.h"

// Entries of menus and toolbars that do no more than to call an operation of another folder:
//
//     MENU_CALLS(acmd_display_copy_dialog, diaShowCopyDialog);                         // answers 0
//     MENU_ANSWERS(acmdDisplayNewModelDialog, diaShowNewModelDialog);                  // answers what the operation answers
//     MENU_CHANGES(acmd_move_view, applMoveView);                                      // completes the change, unless the answer is 0
//     MENU_CALLS(acmdDisplayItemDialog, dia_display_object_dialog, menu::Text_s("diaBrepPart"));
//
// The operation gets the parameter of the entry when it takes a text and more than the values given here, and then these.

namespace menu {

template <size_t Size>
struct Text_s {
    constexpr explicit Text_s(const char (&from)[Size]) { std::copy_n(from, Size, text); }
    constexpr operator const char*() const { return text; }
    char text[Size];
};

template <auto Operation, auto... Values>
auto call(const char* parameter) {
    if constexpr (std::is_invocable_v<decltype(Operation), const char*, decltype(Values)...>)
        return Operation(parameter, Values...);
    else
        return Operation(Values...);
}

template <auto... Call>
int run(const char* parameter) {
    call<Call...>(parameter);
    return 0;
}

template <auto... Call>
int change(const char* parameter) {
    if (call<Call...>(parameter)) model::Model_i::Get()->CommitChanges();
    return 0;
}

inline bool contains(const char* parameter, std::string_view word) {
    return parameter && std::string_view(parameter).find(word) != std::string_view::npos;
}

}  // namespace menu

#define MENU_BIND(name, function, ...) DA_CALLBACK_AS(name, function<__VA_ARGS__>)
#define MENU_CALLS(name, ...) MENU_BIND(name, menu::run, __VA_ARGS__)
#define MENU_ANSWERS(name, ...) MENU_BIND(name, menu::call, __VA_ARGS__)
#define MENU_CHANGES(name, ...) MENU_BIND(name, menu::change, __VA_ARGS__)
