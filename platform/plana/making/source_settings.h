#pragma once

// For the library's own sources.

struct drDrawing_s;
struct drView_s;

namespace drawings {

// What the drawing is like from which the view was copied: a multidrawing goes on measuring its views as that one does. Its texts are
// shared with the current drawing until they are released. False: it can't be read any more, and `own` stays.
bool takeSettingsOfSource(drDrawing_s& own, const drView_s&);

}  // namespace drawings
