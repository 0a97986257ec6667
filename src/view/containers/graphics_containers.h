#pragma once

// The container of a 3-D view: its clip planes, drawn as rectangles over a box and with a handle to drag them by. A plane cuts away the
// side that its normal points to. Metres. Answers are 0 when done, 1 when refused or without such a container, 3 without such a plane.

#include <vector>

#include "view/kit/dzx_types.h"

struct dzxContainerLooks_s {
    dzxColour_s idle{0.6f, 0.6f, 0.8f, 1}, selected{0.8f, 0.8f, 1, 1}, fill{0.4f, 0.4f, 1, 0.2f};  // filled while it is dragged
    int idleWidth = 1, selectedWidth = 4;
};

int dzx_containercreate(int glWorld, const dzxContainerLooks_s& = {});  // the container; 0: none
int dzx_containersetbox(int container, DxPoint_s min, DxPoint_s max);
int dzx_containerdelete(int container);  // these three: 2 without such a container
int dzx_containerattach(int container, int scene, int sceneContext);
int dzx_containerdetach(int container, int scene, int sceneContext);

// ---- Planes. With more than six in a container, the clipping stays as it was

enum dzxClipPlaneState_e { DZ_PLANE_IDLE, DZ_PLANE_SELECTED, DZ_PLANE_DRAGGED };

int dzx_clipplanecreate(int container, DxPoint_s point, DxPoint_s normal);  // the plane; 0: none, as for a null normal
int dzx_clipplanedelete(int plane);
int dzx_clipplaneset(int plane, DxPoint_s point, DxPoint_s normal);
int dzx_clipplaneget(int plane, DxPoint_s* point, DxPoint_s* normal);
dzxClipPlaneState_e dzx_clipplanegetstate(int plane);  // idle without such a plane
std::vector<int> dzx_containergetplanes(int container);

// The plane whose handle is nearest to a pixel of a kit window; 0, at a distance of 1e10: none.
int dzx_containernearestplane(int container, int glWindow, double x, double y, double* pixels);

// ---- Dragging with the pointer of an interactor: along the normal, or with Shift in the plane. One drag at a time in a container

int dzx_clipplanestartdrag(int plane, int interactor);
int dzx_clipplanedrag(int plane);     // refused while the pointer is over another window than at the start
int dzx_clipplaneenddrag(int plane);  // it is then selected
int dzx_clipplanedeselect(int plane);

// Guide lines of an interactor: a small square with its normal, and a cross under the pointer.
int dzx_containerdrawdragmarker(int container, int interactor, DxPoint_s point, DxPoint_s normal);
int dzx_containerdrawpointmarker(int container, int interactor);
