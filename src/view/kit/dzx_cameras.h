#pragma once

// The cameras of a kit window; camera 0 is the main one. DZ_ERROR_NO_WINDOW when there is no such window.
// A failed read of one number gives 0; a failed read of a point or of two values leaves them as they were.

#include "view/kit/dzx_types.h"

using dzxCameraCallback_t = int(int context, int window);

int dzx_windowcreatecamera(int context, int window, int* camera);
int dzx_camerasetviewport(int context, int window, int camera, int x1, int y1, int x2, int y2);  // -80, -80, 80, 80: lower left corner
int dzx_camerasetscene(int context, int window, int camera, int scene, int sceneContext);

// The setters answer DZ_ERROR_INVALID_VALUE for a null direction and for what is no number.
int dzx_camerasetposition(int context, int window, int camera, DxPoint_s);
int dzx_cameragetposition(int context, int window, int camera, DxPoint_s*);
int dzx_camerasetdirection(int context, int window, int camera, DxPoint_s);
int dzx_cameragetdirection(int context, int window, int camera, DxPoint_s*);
int dzx_camerasetup(int context, int window, int camera, DxPoint_s);
int dzx_cameragetup(int context, int window, int camera, DxPoint_s*);

int dzx_camerasetprojection(int context, int window, int camera, int projection);  // 1 perspective, 2 orthogonal
int dzx_cameragetprojection(int context, int window, int camera, int* projection);
int dzx_camerasetfieldofview(int context, int window, int camera, double degrees);  // over the larger side
int dzx_cameragetfieldofview(int context, int window, int camera, double* degrees);
int dzx_camerasetscale(int context, int window, int camera, double metresForPixel);  // orthogonal
int dzx_cameragetscale(int context, int window, int camera, double* metresForPixel);
int dzx_camerasetlodscale(int context, int window, int camera, double scale);  // beyond 0.00001 to 100000: the limit is set, and 1
int dzx_cameragetlodscale(int context, int window, int camera, double* scale);

int dzx_cameragetviewvolume(int context, int window, int camera, double* near, double* far);  // depths of what it shows
int dzx_cameragetpixelsize(int context, int window, int camera, int* width, int* height);
// Pixels from the top left corner of the view. The outputs are 0 after a failure.
int dzx_camerascreentoworld(int context, int window, int camera, double x, double y, DxPoint_s* on, DxPoint_s* direction);
int dzx_cameraworldtoscreen(int context, int window, int camera, DxPoint_s, double* x, double* y, double* depth);

int dzx_camerasetcallback(int context, int window, int camera, dzxCameraCallback_t*);  // after each change; may be null
int dzx_cameragetcallback(int context, int window, int camera, dzxCameraCallback_t**);

// Fog lies between start and end, where 0 is the near and 1 the far side of the sphere. The setters have the window redrawn.
int dzx_camerasetfogmode(int context, int window, int camera, int mode);  // 0 off, 1 whole depth, 2 start to end; others count as 0
int dzx_cameragetfogmode(int context, int window, int camera, int* mode);
int dzx_camerasetfogparameter(int context, int window, int camera, double);
int dzx_cameragetfogparameter(int context, int window, int camera, double*);
int dzx_camerasetfogstart(int context, int window, int camera, double);
int dzx_cameragetfogstart(int context, int window, int camera, double*);
int dzx_camerasetfogend(int context, int window, int camera, double);
int dzx_cameragetfogend(int context, int window, int camera, double*);
int dzx_camerasetspherecentre(int context, int window, int camera, DxPoint_s);
int dzx_cameragetspherecentre(int context, int window, int camera, DxPoint_s*);
int dzx_camerasetsphereradius(int context, int window, int camera, double);
int dzx_cameragetsphereradius(int context, int window, int camera, double*);
