#pragma once

#include <string>

int DisplayTextFile(const std::string& name, bool scrollToEnd);
int DisplayClashHistory();  // QZ_CLASH_CHECK_HISTORY
