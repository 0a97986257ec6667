#pragma once

// How objects of a properties dialog ("text_dial") find their place: 0 by themselves, 1 where the user picks.
int gratGetPlacingMode(const char* dialog);
