#pragma once

// Commands that ask for the settings of the user and the firm: units, default names and materials, the project. Texts are cut to their
// arrays.

#include <span>

#include "component_client/command_records.h"

// Units
void ucmd_set_imperial_unit_used(bool isImperial);  // listens to QZ_IMPERIAL_INPUT
int ucmd_imperial_unit_used();
int ucmdIsImperialDate();
int ucmdIsImperialTime();
// A length in feet and inches, padded to the width, where those are used: 1. Else by the format, which takes just one number: its length.
int ucmd_convert_metric_value_to_imperial(std::span<char> out, const char* format, double value, int width);
int ucmdFormatParametricProfileNameToImperial(int denominator, std::span<char> profile);  // 0: it stays as it is
int ucmdConvertInputParamProfFromCurrentUnits(const char* profile, std::span<char> out);

// The model and its options
int ucmdGetEnvironmentVariable(const char* option, std::span<char> out);  // 0: empty
int ucmd_get_database_directory(std::span<char> folder, std::span<char> name);
int ucmd_get_project_attributes(component::qz_project_t& out);
int ucmdGetDrawingIdByName(const char* name);

// What components take where their own values are unset
int ucmd_get_plate_name(std::span<char> out);
int ucmd_get_folded_plate_name(std::span<char> out);
int ucmd_get_jointbolt_standard(std::span<char> out);
int ucmd_get_joint_material(std::span<char> out);
int ucmd_get_joint_pos4_parameter(std::span<char> out);
int ucmd_get_joint_default_pos_numbers_and_material(std::span<char> weldedToMain, std::span<char> weldedToSecondary,
                                                    std::span<char> loosePart, std::span<char> looseAssembly, std::span<char> material);

// Flat bars
int ucmd_check_flat_length_also();
int ucmd_get_use_flat_designation();
int ucmd_get_flat_name(std::span<char> out);
int ucmd_plate_is_flat_bar(const char* profile, double& thickness, double& width);
