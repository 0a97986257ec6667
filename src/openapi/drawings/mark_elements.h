#pragma once

// What marks, labels of views and tags of dimensions say. .NET code sends and gets it as a list of elements (dotGrMarkElement_t); drawings
// keep it as a text.

#include "openapi/drawings/client_lists.h"

std::vector<dotGrMarkElement_t> dotGrMarkContentToElements(const std::string& content);
std::vector<dotGrMarkElement_t> dotGrMarkContentOf(int object, const std::string& stored);  // with the values that the object shows

// `content` is what was said before: merged marks go on being put together as it says. Name: "DIMENSION" or "albl__Mark__", empty without
// elements. False: it would get too long; nothing is changed.
bool dotGrElementsToMarkContent(const std::vector<dotGrMarkElement_t>&, std::string& content, std::string* name = nullptr);
