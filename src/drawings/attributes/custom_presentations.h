#pragma once

// A plug-in can draw parts, marks, texts … in its own way. The dialogs of what it knows offer its presentations, and their set keeps the
// chosen one; without a plug-in they don't mention them.

class grprPresentationPluginCaller_c;

void SetOptionMenuPresentations(grprPresentationPluginCaller_c*);  // null: there is none
grprPresentationPluginCaller_c* GetOptionMenuPresentations();

void grOfferCustomPresentations(const char* dialog);     // once it is displayed
void grDescribeCustomPresentations(const char* dialog);  // once its fields have got other values
