#pragma once

// The pictures of hosted views, for whoever shows them on a screen or writes them to a file. Pixels are made only when asked for.
// dzx_hostfindview finds the view of a work area.

#include <functional>

#include "view/kit/dzx_types.h"

// Rows of red, green, blue from the top, without padding. Give the size of the view's window. Fails without OpenGL, and for sides
// outside 1 to 16,384. Cheap while only highlights, guide lines or the rubber band have changed since the last time.
int dzx_viewgetpicture(int context, int view, int width, int height, unsigned char* rgb);

// Called once when a view no longer shows what dzx_viewgetpicture gave last, in the midst of the change: note it and ask later.
// It may be set before the kit is started, and outlasts its stops.
void dzx_setpicturelistener(std::function<void(int context, int view)>);

void dzx_attachpicturelistener();  // at the first start
