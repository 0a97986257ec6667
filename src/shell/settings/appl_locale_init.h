#pragma once

// The thread locale as start-up has chosen it.

int applGetStartupLocale();
void applSetStartupLocale(int locale);
void applCheckThreadLocale();  // puts it back after dialogs that may have changed it
