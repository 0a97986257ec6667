#pragma once

// A number, or "=" and a formula: in millimetres what it asks of the model, mere numbers in the user's unit. Not a number when it can't be
// calculated.
double dia_text_to_double(const char* text);
