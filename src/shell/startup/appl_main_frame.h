#pragma once

// The main frame, with what depends on it, and its icon.

int applDisplayMainFrame();  // 1

int applInitAnimationIcon();                                // the pictures of QZ_ANIMATION_ICON_FILE by turns; 0 without a usable one
void applAnimateFrameIcon();                                // idle function: the next one
int applSetFrameIconFromFile(const char* file, int index);  // a picture of an .ico file, from 0; 0 when there is none
