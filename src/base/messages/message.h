#pragma once

// Texts for the user. Code names a text by a message group and an id; the message files of the current language hold it under the key that
// msgBuildKey makes of both. Labels ("albl_…") have keys of their own: see diaGetLabelText.

#include <string>
#include <string_view>

std::string msgBuildKey(std::string_view group, std::string_view id);           // "info", "Phase(s)": info_Phase_gs_h
const char* msgLookupTranslation(std::string_view group, std::string_view id);  // valid for the process; null when there is none
std::string msgGetText(std::string_view group, std::string_view id);            // the key when there is none
std::string msgGetTextOrDefault(std::string_view group, std::string_view id, std::string_view otherwise);

// Puts an argument in place of the next "%s" and moves the position behind it; false when none is left.
bool msgPutArgument(std::string& text, size_t& position, std::string_view argument);

void msgLoadMessageFiles();  // all of QZ_MESSAGES
