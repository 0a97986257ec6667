#pragma once

// Texts stored once and named by number. Only for the sources of this folder.

#include <string>
#include <vector>

namespace model {

enum TextKind_e { STORED_TEXT = 0, FILTER_RULES = 1, LIST_TEXT = 2 };  // db_text_s::kind

int keepText(int kind, const std::string& text);  // equal texts share a row; 0 for an empty one
std::string textOf(int id);
void dropUnusedTexts();  // of a model that was just loaded: nothing can bring their users back

std::string listKey(const std::string& key);                   // of the meta value that holds a named list
std::vector<std::string> listIn(const std::string& metaText);  // its texts

}  // namespace model
