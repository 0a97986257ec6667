#pragma once

int diaShowAboutDialog();                       // the kit's status
int diaShowDeveloperAbout(const char* number);  // of a built-in component, as that tells it; 0

int diaShowSplash();    // for two seconds; 0
void diaSplashTimer();  // closes it then
