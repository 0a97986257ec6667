#pragma once

// JSON that anybody may have written, with comments. What is nested deeper than any of our files is refused like an error of its syntax: to
// copy, compare or write a value takes a call for each level.

#include <nlohmann/json_fwd.hpp>
#include <string_view>

namespace tools {

nlohmann::json ParseJson(std::string_view text);     // throws nlohmann::json::exception
nlohmann::json TryParseJson(std::string_view text);  // is_discarded() when it is none
nlohmann::json ReadJson(std::string_view path);      // as ParseJson, also for a file that can't be read
nlohmann::json TryReadJson(std::string_view path);

}  // namespace tools
