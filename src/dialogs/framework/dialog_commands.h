#pragma once

// Events of the kit as commands to the dialog that they belong to, with the kit's answer: 0 when the dialog took it, else 8.
//     DA_CALLBACK_AS(diaFilterProfileItemsBCB, diaSends<"FILTER_PROFILE_ITEMS">);

#include <algorithm>
#include <cstddef>

int diaSend(const char* dialog, const char* command);
int diaSendValue(const char* dialog, const char* command, const char* value);  // refused without a value
int diaSendData(const char* dialog, const char* command, void* data);
int diaSendFromMenu(const char* parameter, const char* command);  // "DialogName = diaModifyMaterialDialog"
int diaSendAndClose(const char* dialog, const char* command);     // closes it when it took the command

template <size_t Size>
struct diaCommandText_s {
    constexpr diaCommandText_s(const char (&from)[Size]) { std::copy_n(from, Size, text); }
    char text[Size];
};

template <diaCommandText_s command>
int diaSends(const char* dialog) {
    return diaSend(dialog, command.text);
}
template <diaCommandText_s command>
int diaSendsField(const char* dialog, const char* field) {  // its name
    return diaSendValue(dialog, command.text, field);
}
template <diaCommandText_s command>
int diaSendsFromMenu(const char* parameter) {
    return diaSendFromMenu(parameter, command.text);
}
template <diaCommandText_s command>
int diaSendsAndCloses(const char* dialog) {
    return diaSendAndClose(dialog, command.text);
}
