#pragma once

#include <functional>
#include <string>
#include <vector>

// A dialog that lists names, one of them marked. It doesn't wait: the user's choice comes later. 1 shown
int diaShowChoiceList(const char* titleKey, const std::vector<std::string>& names, const std::string& marked,
                      std::function<void(const std::string&)> onChoice);
