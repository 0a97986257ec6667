/*
 * Keeps the process-wide data about the open model and sends messages to the function set for
 * them, or to the log when there is none. Its long-lived objects are made on first use and never
 * deleted, so they still work while other static data is being destroyed.
 */
#include "corpa/model/state.h"

#include <cstdarg>
#include <cstdio>
#include <vector>

#include "fundora/common.h"
#include "fundora/log.h"

namespace model {

namespace {

std::vector<void (*)()>& resets() {
    static auto& all = *new std::vector<void (*)()>;
    return all;
}

void printTo(const PrintFn_t& function, const char* format, va_list arguments) {
    // Longer messages are cut to 4095 characters.
    char text[4096];
    std::vsnprintf(text, sizeof text, format, arguments);
    if (function)
        function(text);
    else
        logPrintf(1, "%s", text);
}

}  // namespace

State_s& state() {
    static State_s& data = *new State_s;
    return data;
}

std::string metaText(const std::string& key) {
    const store::Value_t value = db().Meta(key, std::string());
    const auto* text = std::get_if<std::string>(&value);
    return text ? *text : std::string();
}

void whenClosed(void (*reset)()) { resets().push_back(reset); }

void resetPerModel() {
    // Runs over a copy, since a reset that uses perModel for a new type adds to the list.
    for (auto* reset : std::vector(resets())) reset();
}

Hooks_s& hooks() {
    static Hooks_s& data = *new Hooks_s;
    return data;
}

void print(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    printTo(hooks().messages, format, arguments);
    va_end(arguments);
}

void printError(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    printTo(hooks().errors, format, arguments);
    va_end(arguments);
}

bool optionIsOn(const std::string& name) { return options::Instance() && options::Instance()->GetBool(name); }

}  // namespace model
