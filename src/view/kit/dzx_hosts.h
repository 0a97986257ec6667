#pragma once

// Kit views in windows of the dialog kit: a work area, or a sub-frame of a dialog. The host tells the view its size and hands it the
// window's events, so mouse and keys reach a view as they reach any work area (fenestra/drive.h). It goes with dzx_deleteview.

#include <memory>

#include "view/kit/dzx_types.h"

class CDxViewControlHandlerFenestra;

int dzx_hostviewinframe(int context, int view, const char* workArea);
int dzx_hostviewinsubframe(int context, int view, const char* frame, const char* subFrame);
// Replaces the host of the same frame and that of the same view. A work area has its name as both frame and sub-frame.
int dzx_hostregister(const char* frame, const char* subFrame, int context, int view, std::unique_ptr<CDxViewControlHandlerFenestra>);

int dzx_hostfindview(const char* frame, const char* subFrame, int* context, int* view);  // null: any sub-frame. -1 and zeros: none
int dzx_hostfindviewfailed(const char* frame, const char* subFrame, int* context, int* view);

void dzx_drophost(int context, int view);
void dzx_drophosts();     // at the last stop
void dzx_abandonhosts();  // at the end of the process, when the dialog kit may be gone: its windows are left alone from now on
