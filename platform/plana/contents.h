#pragma once

// Mark contents with their values. For the library's own sources.

#include <string>
#include <vector>

#include "plana/texts.h"

namespace drawings {

struct ContentSource_s {  // what the elements are about
    int model = 0;        // model object
    int view = 0;         // world
    int drawing = 0;      // drawing that a view came from
    std::string name;     // of a section, a detail
};
std::string valueOf(const drMarkElement_s&, const ContentSource_s&);
std::vector<std::vector<drMarkElement_s>> linesOf(const std::string& content, const ContentSource_s&);  // elements with their values
std::string plainText(int content, const ContentSource_s&);                                             // of the text store, as it reads

}  // namespace drawings
