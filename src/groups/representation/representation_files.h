#pragma once

// Representations as files (".rep"), and the custom colours that the user has chosen last.

#include <span>
#include <string>

#include "groups/representation/representation_rows.h"

class Archive_c;

// Any version. False, with the rows as they were, unless it holds as many whole rows as it says.
bool diaReadRepresentationFile(Archive_c&, diaRepresentationRows_t&);
bool diaWriteRepresentationFile(Archive_c&, std::span<const dia_object_representation_table_t>);

// These tell the user of a file that is damaged, or can't be written.
bool diaLoadRepresentationRows(const std::string& path, diaRepresentationRows_t&);
bool diaStoreRepresentationRows(const std::string& path, std::span<const dia_object_representation_table_t>);

constexpr size_t diaMostCustomColors = 10;
std::span<const int> diaGetUsedCustomColors();  // their codes, the oldest first
void diaRememberCustomColor(int red, int green, int blue);
void diaClearUsedCustomColors();
bool diaReadUsedCustomColors();   // adds those of "used_custom_colors.clr" while there is room
bool diaWriteUsedCustomColors();  // false without colours: the file stays
