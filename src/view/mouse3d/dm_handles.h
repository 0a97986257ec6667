#pragma once

// The handles that plug-ins place in 3-D views for direct manipulation. Each window has a group of them; a handle has a copy in each
// group that it was made for. Who drags them is a listener of the mouse manager.

#include <cstdint>
#include <span>

#include "geometry/plain.h"

struct GlWindowRow;

constexpr int GL_DEFAULT_HANDLE_BITMAP = 1;

// Each pixel is 0xBBGGRRAA, from the top row on. Its identifier, which lasts until the last 3-D window is closed; 0: too few pixels.
int glCreateDMHandleBitmap(int width, int height, std::span<const uint32_t> pixels);

int glCreateDMHandle(int view, const Vector_c& local, int bitmap);  // view below 1: all that are open. Its identifier; 0: failed
bool glDeleteDMHandle(int handle);                                  // these two: also true for one that is shown nowhere
bool glSetDMHandleLocation(int handle, const Vector_c& local);
bool glGetDMHandleLocation(int handle, Vector_c& global);
inline bool glIsValidDMGrabbedHandle(int handle) { return handle != 0; }

bool glAttachHandleGroup(const GlWindowRow&);  // with the window
bool glDetachHandleGroup(const GlWindowRow&);  // before its scene goes
