#pragma once

// What drawings name and can't be found, as when an office hands on only some of its files. The drawing gets the usual one.

#include <string>

std::string grMissingLayout();  // that of the open drawing, or of the one that is being made. "": it is there, or it has none
void grNoteMissingViewSettings(const std::string& file);
void grNoteMissingLayout();

// While it lives, the notes of all drawings are collected; then the user reads them in one message. Without it they count for nothing.
class grMissingSettingsScope_c {
public:
    grMissingSettingsScope_c();
    ~grMissingSettingsScope_c();
    grMissingSettingsScope_c(const grMissingSettingsScope_c&) = delete;
    grMissingSettingsScope_c& operator=(const grMissingSettingsScope_c&) = delete;
};
