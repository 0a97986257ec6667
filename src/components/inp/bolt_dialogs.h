#pragma once

// The bolt dialog of a component, whose layout the line "screws" of its definition chooses.

bool read_screws_line(int& screwType);  // behind the bracket
