#pragma once

// Names of profiles and grades as other offices write them: "HE 200 A", "IPE-300", "L100X10", "QRO 100x5", "S355J2+N", "St 37-2". Each
// answers the name by which our catalogs have it; the text itself when they have exactly that one, or nothing like it.

#include <string>
#include <vector>

std::string qz_catalog_profile(const std::string& name);
std::string qz_catalog_material(const std::string& name);
bool qz_is_catalog_profile(const std::string& name);  // exactly this one, of the listed profiles

// What an import asked for and the catalogs don't have. At its end the user reads the names, each with the number of its parts; the session
// log has all of them.
void qz_count_unknown_names(const std::string& profile, const std::string& material);
void qz_tell_unknown_names(bool isCancelled);  // then nothing was imported: they are only forgotten

// Parts of another model, which come as they are: those whose profile or material this model's catalogs lack.
void qz_tell_names_without_entry(const std::vector<int>& parts);
