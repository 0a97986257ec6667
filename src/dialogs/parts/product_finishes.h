#pragma once

#include <string>
#include <vector>

// The finishes of a type of surface treatment, 1 concrete finish, 2 special mix, 3 tile surface, 4 steel finish: "CF01 - Broom finish".
// They stand in the first product_finishes.dat of the settings' folders. Type 0 becomes 1.
std::vector<std::string> diaGetProductFinishes(int& type);
