#pragma once

#include <string>

bool kit_dxg_setsymbollibrary(const std::string& name);  // of the next symbols, also those that the drawing library collects
void kit_unset_symbol_libraries();                       // forgets all but "bramix"; the next use reads them again
