#pragma once

// A line that comes into a grid after its views were made has none: a new gable would be missing from the elevations that go out.
void grTellLinesWithoutView();  // where most others of their direction have one
