#pragma once

// The dialog that makes grids and changes the selected ones, and the dialog for the planes of single grid lines.
// The members of their records are the keys of their attribute files; each "…Enabled" tells whether Modify applies its value.

#include <span>
#include <vector>

#include "base/attributes/attribute_resources.h"

class coPlane_c;
class grdGrid_c;

// --- Grids

struct dia_grid_dialog_t {
    char xcoord[1024]{}, ycoord[1024]{}, zcoord[1024]{};  // the first coordinate, then distances: "0 4*6000"
    char xtext[1024]{}, ytext[1024]{}, ztext[1024]{};     // labels, between blanks
    double xleft = 2000, xright = 2000, yleft = 2000, yright = 2000, zleft = 2000, zright = 2000;
    double x0 = 0, y0 = 0, z0 = 0;
    char aInFile[81]{}, aOutFile[81]{};
    int XCoordEnabled = 1, YCoordEnabled = 1, ZCoordEnabled = 1;
    int XLabelEnabled = 1, YLabelEnabled = 1, ZLabelEnabled = 1;
    int XLeftBelowEnabled = 1, YLeftBelowEnabled = 1, ZLeftBelowEnabled = 1;
    int XRightAboveEnabled = 1, YRightAboveEnabled = 1, ZRightAboveEnabled = 1;
    int X0Enabled = 1, Y0Enabled = 1, Z0Enabled = 1;
    int MagneticEnabled = 1, Magnetic = 0;
    int ExtForMagAreaEnabled = 1;
    double ExtForMagArea = 0;
    int LockedEnabled = 1, Locked = 0;
    int UserDefinedAttrEnabled = 1;
    int ColorEnabled = 1, Color = 1;
};
dia_grid_dialog_t* diaGetGridDialogRecord();
gr_resource_t diaGridDialogLayout();

std::vector<int> diaGetSelectedGrids();
int diaShowGridDialog();
int diaCloseGridDialog();
bool diaShowGridDialogForObject(int id, int sub);  // with the values of a picked grid; for one of its lines the dialog of the plane
int diaCreateGridFromDialog();                     // in the work plane; does not close the step to undo

// These change the handle, not the model. With `confirm` new coordinates are checked and asked about; false: the user cancelled.
bool diaGridApplyToObject(grdGrid_c&, const dia_grid_dialog_t&, bool confirm);
void diaGridReadFromObject(const grdGrid_c&, dia_grid_dialog_t&);
bool diaGridSetRecordEnables(dia_grid_dialog_t&, int value);  // 0 or 1
bool diaGridIsWithinReach(std::span<const double> lengths);   // where views can still draw it; else the user is told

// --- Grid planes

struct dia_grid_plane_dialog_t {
    char aInFile[81]{}, aOutFile[81]{};
    int LabelEnabled = 1;
    char Label[32]{};
    int DepthInViewPlaneEnabled = 1;
    double DepthInViewPlane = 10000;
    int ColorEnabled = 1, Color = 1;  // only shown
    int LineExtLeftBelowEnabled = 1;
    char LineExtLeftBelow[121] = "2000.0 2000.0";
    int LineExtRightAboveEnabled = 1;
    char LineExtRightAbove[121] = "2000.0 2000.0";
    int MagneticGridPlaneEnable = 1, MagneticGridPlane = 0;
    int ExtForMagneticAreaEnabled = 1;
    double ExtForMagneticArea = 1000;
    int LockedEnabled = 1, Locked = 0;
    int DrwVisibilityEnabled = 1, DrwVisibility = 1;
    int UserDefinedAttrEnabled = 1;
    int AutomaticDimensioningEnabled = 1, AutomaticDimensioning = 1;
};
dia_grid_plane_dialog_t* diaGetGridPlaneDialogRecord();
gr_resource_t diaGridPlaneDialogLayout();
bool diaGridPlaneSetValues(const dia_grid_plane_dialog_t&);        // into the dialog's record
bool diaGetGridPlaneObjectDialogRecord(dia_grid_plane_dialog_t*);  // what was applied last

int diaShowGridPlaneDialog();
bool diaCloseGridPlaneDialog();
bool diaShowGridPlaneDialogForPlane(int plane);

void diaGridPlaneApplyToObject(coPlane_c&, const dia_grid_plane_dialog_t&);
void diaGridPlaneReadFromObject(const coPlane_c&, dia_grid_plane_dialog_t&);
