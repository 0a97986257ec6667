#pragma once

// The icon of the main frame: that of the resource library, or pictures that take turns.

int applSetFrameIconFromModule();                           // 0 when the library has none
int applSetFrameIconFromFile(const char* file, int index);  // a picture of an .ico file, from 0, or any picture; 0 when there is none

int applInitAnimationIcon();  // the pictures of QZ_ANIMATION_ICON_FILE by turns; 0 without a usable one
void applAnimateFrameIcon();  // idle function: the next one
