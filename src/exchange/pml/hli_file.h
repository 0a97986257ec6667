#pragma once

#include <string>

#include "exchange/detailing/member_line.h"

// Straight members, a record of lines each, in millimetres and degrees. A semicolon ends a record.
constexpr char hliHeader[] = "'HLI_START'\n'Bramix'\n{'mm' 'deg'};\n", hliEnd[] = "'HLI_END';\n";

std::string hli_member_record(const db_part_s&, const pmlLine_s&, const std::string& profile, const std::string& material);
