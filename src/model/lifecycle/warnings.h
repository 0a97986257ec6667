#pragma once

// Warnings and questions of the model commands, over the main frame; they wait for the user. Titles and buttons are label keys.

#include <string>
#include <string_view>

std::string cmdModelExistsText(std::string_view name);
void cmdShowWarning(const char* title, const std::string& message);
int cmdAskWarning(const char* title, const std::string& message, const char* button1, const char* button2 = nullptr,
                  const char* button3 = nullptr);  // the pressed button from 1; 0 closed
