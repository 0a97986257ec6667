#pragma once

// Descriptions of components. Those of numbered ones stand in ComponentsDescriptions.csv among the attribute files, a line each: number,
// comma, text; a text with commas or quotes in double quotes, line feeds as "\n". Custom components have theirs in the model.

#include <map>
#include <string>

class dccDescriptions_c {
public:
    void Read();         // what was set since the beginning stays
    bool Write() const;  // false: it could not be written
    bool Parse(const std::string& text);
    std::string Text() const;

    std::string Get(int number, const std::string& name) const;              // a numbered component without a description has its name
    bool Set(int number, const std::string& name, const std::string& text);  // false: it was not stored

private:
    std::map<int, std::string> texts;
};
