#pragma once

#include <string>

int DisplayTextFile(const std::string& name, bool scrollToEnd);
