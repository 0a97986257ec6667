#pragma once

// Making views from the shared view settings, which are as before afterwards: from the dialog that creates views, of the whole model, and
// of single objects. The dialog of the work plane chooses its plane in the same way.

#include <array>
#include <string>
#include <vector>

#include "dialogs/views/view_settings.h"
#include "geometry/plain.h"

struct dia_workf1_dialog_t {
    int wf1_floor = 0;  // 0 XY, 1 XZ, 2 YZ
    double wf1_coordinate = 0;
    Vector_c plane[3] = {{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}};
};
int diaGetWorkFloorSettings(dia_workf1_dialog_t*);  // 1

void diaDisplayCreateView();
void diaDisplayWorkFloor();
int dia_create_view_create_cb();                                                              // on the plane that the settings name. 0
int diaSetViewPlanePoints(const char* dialog, const Vector_c* points, int first, int count);  // of one of the two; points from 1. 1

// `view` gets the number of the new view, 0 when none was free.
int diaCreateBasicView(int* view);  // 0: the model is empty
int diaCreateWeldCrossSectionView(const Vector_c (&plane)[3], int weld);

struct diaViewSubject_s {                                         // a view that shows just so much
    Vector_c plane[3] = {{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}};  // global
    geometry::Extrema_c extents{};                                // in the system of the plane
    std::vector<std::string> sets{};                              // of view settings; the first that there is
    std::string name{};                                           // without a set
    bool is3d = false, turnsOnce = true, hasExactWelds = false;
    int placement = 1;
    diaObjectViewKind_e kind = diaOrdinaryView;
    bool isComponent = false;  // with more room around it
    bool keepsName = false;    // also with a set

    geoTransformation_t System() const;
};
int diaOpenViewOf(const diaViewSubject_s&);  // its number; 0 when none was free

// For those who make views of their own. Without a loaded set the settings become the built-in ones for views of objects.
void diaPrepareViewSettings(bool attributesLoaded, bool perspective, bool rendered, double depthUp, double depthDown, const char* name,
                            bool extraFlags);
void diaSetViewWorkAreaFromBox(const geometry::Extrema_c& global, bool hasMinimumMargin);
std::array<double, 4> diaSquareBoxWithMargin(const geometry::Extrema_c&);  // x min, y min, x max, y max
