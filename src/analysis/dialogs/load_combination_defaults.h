/*
 * Declares the lookup of default factors for a design code.
 */
#pragma once

#include <string>
#include <vector>

bool lcGetDesignCodeDefaults(const std::string& code, std::vector<double>& factors);
