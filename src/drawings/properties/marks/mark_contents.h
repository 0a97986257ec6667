#pragma once

// What marks say: XML texts of at most 4,095 bytes, which the drawing library parses and builds. Dialogs work on their elements.

#include <optional>
#include <string>
#include <vector>

#include "plana/texts.h"

// Some kinds of elements have other numbers in dialogs than in contents. 0: the other side has no such kind.
int gr_library_element_kind(int dialogKind);
int gr_dialog_element_kind(int libraryKind);

using grMarkElements_t = std::vector<drMarkElement_s>;                                    // with the kinds of dialogs
std::optional<grMarkElements_t> gr_mark_content_to_elements(const std::string& content);  // nothing: it can't be read
std::string gr_elements_to_mark_content(grMarkElements_t);                                // "" without elements, and when it gets too long
std::string gr_mark_content_without_block_prefix(const std::string& content);             // as rebar marks come back from drawings

std::string gr_text_to_mark_content(const std::string& text, const std::string& font, int colour, double height);
bool gr_mark_content_to_text(const std::string& content, std::string& text);  // false leaves the text as it was
