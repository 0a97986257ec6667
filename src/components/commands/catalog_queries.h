#pragma once

// Commands that ask the catalogs of profiles, materials, bolts and bars, and add profiles. What is not found leaves the outputs alone.

#include <span>

#include "component_client/command_records.h"

// Profiles
int ucmdGetProfileData(const char* profile, component::qz_profile_data_t& out);
int ucmdGetProfileCrossSectionLocations(const char* profile, int& count, std::span<double> out);  // from 0 to 1 along the part
// Outline 0 is the outer one, the others are holes.
int ucmdGetProfileCrossSectionPoints(const char* profile, double place, int accuracy, double length, int outline, int& outlines, int& count,
                                     std::span<component::qz_section_point_t> out);
int ucmd_get_profile_property_double(const char* profile, const char* property, double& value);
int ucmd_get_profile_property_int(const char* profile, const char* property, int& value);
int ucmd_get_profile_property_string(const char* profile, const char* property, std::span<char> out);  // in the user's language
int ucmdIsSketchedOrParametricProfileWithoutCaching(const char* profile);
void ucmd_normprof(std::span<char> profile, int& zero);
int ucmdEncodeProfileName(const char* profile, std::span<char> encoded);  // names need no encoding
int ucmd_insert_profile(const component::qz_new_profiles_t& sent);        // all or none
int ucmd_insert_crossec(const char* name, const component::qz_points_t& outline);
int ucmd_save_profile_database(int, int kind);

// Materials
int ucmd_get_material_property_double(const char* material, const char* property, double& value);
int ucmd_get_material_property_int(const char* material, const char* property, int& value);
int ucmd_get_material_property_string(const char* material, const char* property, std::span<char> out);

// Bolts
int ucmd_get_screw_ass_by_ass_standard(const char* standard, component::qz_screw_assembly_t& out);
int ucmd_get_screw_item_from_screwdb(component::qz_screw_item_t& out, double size, const char* standard,
                                     double length);  // the shortest long enough
int ucmd_get_screw_type(int id);                      // of a bolt group's screws; 0 unknown

// Studs. What they give is the first one of the catalog.
int ucmdCheckIsStudStandard(const char* standard);
int ucmdGetJointStudStandard(std::span<char> out, int kind);
int ucmdGetJointStudSize(const char* standard, double& size);
int ucmdGetJointStudLength(const char* standard, double size, double& length);

// Reinforcing bars
int ucmdGetRebarDbData(component::qz_rebar_entry_t& entry);                     // completes the one that its key names
int ucmdGetAllRebarDbData(const int& index, component::qz_rebar_entry_t& out);  // from 0, until it answers 0
