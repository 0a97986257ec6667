#pragma once

int glCreateClipPlaneFromEdit(int view);  // at the plane that the user has pointed at; its identifier, 0 when there are six
bool DeleteSelectedClipPlanes(int view);  // whether there was one
