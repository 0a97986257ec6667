#pragma once

double dia_text_to_double(const char* text);  // a number, or "=" and a formula; 0 when it is neither
