#pragma once

// Numbers of connections and welds, written as a site wants them.

#include <string>

// `format` is an option's text: at most one integer conversion of printf ("%04d"), %% a percent sign. Any other text counts as "%d".
std::string io_inquire_format_number(const std::string& format, int number);

std::string io_inquire_plain_number(double);  // with no more decimals than it has: "12.5"
