#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Description files (.ail): the object tree written down, an object a line, children in braces.
//   class name "label" ATTRIBUTE value … { children }       # comment
// Texts with blanks stand in quotes, with \" \\ \n inside. An attribute is a word of capitals, digits and '_'; further values of a list
// follow it, or repeat it. A single quoted text is name and label. Rows, containers, boards and separators may be nameless: a word of
// capitals after them is an attribute. $parameter stands for the parameter of the running command. A backslash continues the line.

namespace fenestra::ail {

struct Object_s {
    std::string cls, name;
    std::vector<std::pair<std::string, std::string>> attributes;  // a list repeats its name; the label is LABEL
    std::vector<Object_s> children;
    int line = 0;

    const std::string* Find(std::string_view attribute) const;  // the first value, null when there is none
};

constexpr std::string_view parameterMark = "\2";  // what $parameter reads as

// Adds the objects of the text; on an error it adds nothing, answers false and tells "line: what".
bool Parse(std::string_view text, std::vector<Object_s>& objects, std::string& error);

bool IsKnownClass(std::string_view cls);

}  // namespace fenestra::ail
