/*
 * Stands in for the option registry with a map of texts that a test fills directly through values.
 * The typed getters go through GetString and convert its text at each call, so a changed entry
 * shows at the next read. Listeners are accepted and dropped.
 */
#pragma once

#include <cstdlib>
#include <map>
#include <string>

#include "fundora/common.h"

// The option registry for tests of a platform library, which run without the system: a table of texts that tells no listener.
struct OptionTable_c : common::Option_i {
    // The transparent comparison lets a string_view be looked up without making a string first.
    std::map<std::string, std::string, std::less<>> values;
    std::string GetString(std::string_view name) override { return values.contains(name) ? values.find(name)->second : ""; }
    // Exactly "TRUE" counts; "true", "1" and a missing name give false.
    bool GetBool(std::string_view name) override { return GetString(name) == "TRUE"; }
    // A missing name or a text without a leading number gives 0; IsIntegerDefined tells a missing
    // name from a stored 0.
    int GetInt(std::string_view name) override { return std::atoi(GetString(name).c_str()); }
    double GetDouble(std::string_view name) override { return std::atof(GetString(name).c_str()); }
    // Looks at the name's presence alone, whatever its text holds.
    bool IsIntegerDefined(std::string_view name) override { return values.contains(name); }
    bool IsDoubleDefined(std::string_view name) override { return values.contains(name); }
    bool IsImperialDate() override { return false; }
    bool IsImperialTime() override { return false; }
    void AddAllOptionsListener(std::function<void(const std::string&, double)>) override {}
    void AddAllOptionsListener(std::function<void(const std::string&, const std::string&)>) override {}
    void AddAllOptionsListener(std::function<void(const std::string&, bool)>) override {}
    void AddAllOptionsListener(std::function<void(const std::string&, int)>) override {}
    void AddListener(const std::string&, std::function<void(double)>) override {}
    void AddListener(const std::string&, std::function<void(const std::string&)>) override {}
    void AddListener(const std::string&, std::function<void(bool)>) override {}
    void AddListener(const std::string&, std::function<void(int)>) override {}
};
