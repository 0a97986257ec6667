#pragma once

// What the view commands of menus and toolbars do. The active view is the one whose window is active. Where nothing else is said, not 0
// means that something was done; the caller then completes the change of the model.

#include "geometry/plain.h"

// The active view
int applRotateView(const char* steps);  // "Z5", "X-5"; moves it where rotation is switched off, and in drawings
int applMoveView(const char* steps);    // "Z12" to the right, "X12" down
int applAdjustViewFieldOfView(const char* degrees);
int applToggleViewPerspective();
int applRedrawView();
int applUpdateView();
int applFitWorkArea();
int applFitWorkAreaByParts();
int applCreateClipPlane(const char* parameter);

// All views
int applRedrawAllViewsCmd();  // 0 when done
int applUpdateAllViews();
int applFitWorkAreaAll();
int applFitWorkAreaByPartsAll();
int applCloseAllViews();

// The selected ones
int applRedrawSelectedObjects();
int applDeleteSelectedViews();

// New views. Planes of a part: "front", "top", "back", "bottom".
int applCreateViewToWorkplane();
int applChangeWorkPlaneOnPartPlane(int part, const char* plane);
int applCreateViewOnPartPlane(int part, const char* plane);
int applCreatePartBasicView(int part);
int applCreatePartBasicViews(int part);
int applCreatePartUndeformedView(int part);
int applCreatePartUnfoldedView(int part);
int applCreateJointBasicView(int component);
int applCreateJoint4Views(int component);
int applCreateJointImaginaryView(int component);
int applCreateUndeformedViewByThreePoints(const char* parameter, const Vector_c (&points)[3]);
int applCreateViewBySelectedObjectsExtrema();
int applCreateViewOnSelectedPartPlane(const char* plane);
int applCreateSelectedPartBasicView();
int applCreateSelectedPartBasicViews();
int applCreateSelectedPartUndeformedView();
int applCreateSelectedJointBasicView();
int applCreateSelectedJoint4Views();
int applCreateSelectedAssemblyBasicView();
int applCreateSelectedAssemblyBasicViews();
int applCreateSelectedAssemblyUndeformedView();
int applCreateViewOnSelectedAssemblyPlane(const char* plane);

// What a view draws
int applDrawHiddenLines(int view);  // of the selected objects
int applDrawSolid(int view);
int applDrawSolidsExact(int view, int selectedOnly);  // view 0: the active one
int applSetWorkAreaByTwoPoints(const Vector_c&, const Vector_c&, int view);
int applSetCurrentViewProperty(const char* representation);

// Switches, read from their menu entries
int applToggleViewRotation();
int applToggleDoubleBuffering();
int applToggleBell();

int applPrintUnfoldingData(int part);
int applRereadDirectInputConfig();
