#pragma once

// For the length of a scope: other settings for new drawings, another selection. What the user has stays as it is.

#include <memory>
#include <string>
#include <vector>

#include "plana/selection.h"

using grSettingName_t = std::string;                            // of a saved file; empty: what was applied last
bool grIsSetting(const char* dialog, const std::string& name);  // "standard" is always one
class grSettingScope_c {                                        // with its filters and object-level settings
public:
    grSettingScope_c(const char* dialog, const grSettingName_t&);  // of a drawing's properties: "wdraw_dial"
    ~grSettingScope_c();
    grSettingScope_c(const grSettingScope_c&) = delete;
    grSettingScope_c& operator=(const grSettingScope_c&) = delete;

private:
    struct Kept_s;
    std::unique_ptr<Kept_s> kept;
};

class grSelectionScope_c {
public:
    grSelectionScope_c();
    ~grSelectionScope_c();
    grSelectionScope_c(const grSelectionScope_c&) = delete;
    grSelectionScope_c& operator=(const grSelectionScope_c&) = delete;

private:
    drSelection_t before;
};
