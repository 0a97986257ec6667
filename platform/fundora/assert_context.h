#pragma once

// Tells during what an expectation failed; its answer ends the line of the log. Null: nothing is told.

#include <functional>
#include <string>
#include <string_view>

void mainSetAssertContext(std::function<std::string(std::string_view expectation)>);
