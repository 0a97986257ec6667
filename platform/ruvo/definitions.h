#pragma once

// The list of attributes that templates may ask for: data type, quantity and how lists show them.

#include <map>
#include <string>
#include <string_view>

class CtDefinitions {
public:
    // All of these answer other than 0 when known.
    int Load(const char* path);  // in place of what was loaded; lines that make no sense are left out and logged
    // Types "FLOAT", "INTEGER", "CHARACTER". Pointers may be null.
    int GetType(const char* name, std::string* type, std::string* justify, std::string* width, std::string* decimals, std::string* prompt);
    int GetDefinition(const char* name, std::string* unitType, std::string* unit, std::string* type, int* decimals);

private:
    struct Attribute_s {
        std::string type, unitType, unit, decimals, width, justify, prompt;
    };
    bool Read(const std::string& path, int depth);
    const Attribute_s* Find(std::string_view name) const;
    std::map<std::string, Attribute_s, std::less<>> attributes;
    int filesLeft = 1000;  // files may include each other, several times in each
};
