#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Description files (.ail): the object tree written down, an object a line, children in braces.
//   class name "label" ATTRIBUTE value … { children }       # comment
// Texts with blanks stand in quotes, with \" \\ \n inside. An attribute is a word of capitals, digits and '_'; further values of a list
// follow it, or repeat it. A single quoted text is name and label. Rows, containers, boards and separators may be nameless: a word of
// capitals after them is an attribute. $parameter stands for the parameter of the running command. A backslash continues the line.
//
// What repeats is defined once, at the top level of a file and before its first use:
//   define length name label enable=$(name)_enable {          # parameters; a default may be made of earlier ones
//     row { checkbutton $enable; text $name $label TYPE double }   # $name, or $(name) inside a word; in quotes too
//   }
//   use length dx "albl_Offset"                               # stands for the objects of the definition
//   use length Shortening "albl_Shortening" enable=shortening_enable
//   include shared.ail                                        # the definitions of a file, named from this file's folder
// Parameters without a default are given in order, those with one by name. An attribute or label whose value comes out empty is left
// out. `use name … { objects }` puts the objects where the definition says $children. A definition may use earlier ones; a
// parameter of its own that is called "parameter" hides that of the command.

namespace fenestra::ail {

struct Object_s {
    std::string cls, name;
    std::vector<std::pair<std::string, std::string>> attributes;  // a list repeats its name; the label is LABEL
    std::vector<Object_s> children;
    int line = 0;

    const std::string* Find(std::string_view attribute) const;  // the first value, null when there is none
};

constexpr std::string_view parameterMark = "\2";  // what $parameter reads as

using Include_t = std::function<std::optional<std::string>(const std::string& name)>;  // the text of an included file

// Adds the objects of the text; on an error it adds nothing, answers false and tells "line: what".
bool Parse(std::string_view text, std::vector<Object_s>& objects, std::string& error, const Include_t& include = {});

bool IsKnownClass(std::string_view cls);

}  // namespace fenestra::ail
