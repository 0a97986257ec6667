#pragma once

#include <string>

struct db_load_s;

std::string mopNameOfLoad(const db_load_s&);  // "line load (Wind)"
