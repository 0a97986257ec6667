#pragma once

// Where this layer tells of problems, such as a damaged settings file. Lines go to standard error until the program's log takes them.

#include <functional>
#include <string_view>

namespace os {

void Report(std::string_view line);                            // without a line end
void SetReporter(std::function<void(std::string_view line)>);  // an empty one: standard error again

}  // namespace os
