#pragma once

// How files call parts, and which class they give them. Some write names in capitals, shorten them or leave signs out.

#include <string>
#include <vector>

struct qzCalled_s {
    std::string name, group;  // group: the class; empty: untold
};

std::string qzCalledWord(const qzCalled_s&);  // one word, to be noted behind others; begins with a sign of its own
bool qzTakeCalledWord(std::vector<std::string>& words, std::vector<qzCalled_s>& known);  // the last one, if it is such a word
bool qzIsCalled(const std::string& name, const std::string& known);                      // each as it is or as it was noted
