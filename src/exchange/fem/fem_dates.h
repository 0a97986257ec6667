#pragma once

#include <string>

// Now, for the heads of files: "05.03.2024" and "09:07:03", or as QZ_IMPERIAL_DATE and QZ_IMPERIAL_TIME want them.
std::string fem_date_text();
std::string fem_time_text();
