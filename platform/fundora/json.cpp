/*
 * Parses JSON text, comments included, from memory or from a file. All four functions end in
 * ParseJson, which throws; the Try pair turns that exception into a discarded value.
 */
#include "fundora/json.h"

#include <nlohmann/json.hpp>

#include "fundora/file.h"

using nlohmann::json;

namespace tools {

json ParseJson(std::string_view text) {
    constexpr int deepest = 100;
    const json::parser_callback_t checkDepth = [](int depth, json::parse_event_t, json&) {
        // The outermost bracket reports depth 0, so 101 may be open at once and the next one
        // throws.
        if (depth > deepest) throw json::parse_error::create(101, 0, "it is nested too deep", nullptr);
        return true;
    };
    constexpr bool throws = true, withComments = true;
    return json::parse(text, checkDepth, throws, withComments);
}

json TryParseJson(std::string_view text) {
    try {
        return ParseJson(text);
    } catch (const json::exception&) {  // of its syntax, or a number beyond all numbers
        return json::value_t::discarded;
    }
}

json ReadJson(std::string_view path) { return ParseJson(LoadFile(path).value_or("")); }
json TryReadJson(std::string_view path) { return TryParseJson(LoadFile(path).value_or("")); }

}  // namespace tools
