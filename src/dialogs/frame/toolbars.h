#pragma once

// The toolbars of the main frame. A missing name or object answers false, 0 or nothing, and changes nothing.

#include <span>
#include <string>

const char* diaGetToolbarTitle(const char* toolbar);  // the kit's text, or null
std::string diaFindToolbarByTitle(const std::string& title);
bool diaSetToolbarVisible(const char* toolbar, bool isVisible);
bool diaSetToolbarDoubleClickCallback(const char* toolbar);  // gives it the usual one; false when it has one

struct diaToolbarPosition_t {
    int x = 0, y = 0, row = 0, column = 0, floatingWidth = 0;
    std::string docked, attach;  // as the kit has them; empty: not told
};
bool diaGetToolbarPosition(const char* toolbar, diaToolbarPosition_t&);
bool diaSetToolbarPosition(const char* toolbar, const diaToolbarPosition_t&);

// Toolbars with the titles "Joints 1", "Joints 2" … or "Joints_1" … are pages of one group, whose prefix is "Joints ".
bool diaGetToolbarGroupRange(const std::string& prefix, int current, int& lowest, int& highest);
std::string diaStepToolbarGroup(const char* toolbar, const char* direction);  // the next page, round; "Prev": the one before. Remembered

bool diaAddToolbarOptionButton(const char* toolbar, const char* menu, const char* value);  // false when it is there already
bool diaClearToolbarOptionMenu(const char* toolbar, const char* menu);

// Toggles hold an int32_t, option menus a text.
bool diaGetToolOptionValue(const char* option, void* value);
bool diaSetToolOptionValue(const char* option, const void* value);
bool diaSetToolOptionValues(std::span<const char* const> options, std::span<const void* const> values);

bool diaGetLargeIcons();
bool diaSetLargeIcons(bool areLarge);
