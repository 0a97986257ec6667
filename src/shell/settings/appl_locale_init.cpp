/*
 * Keeps one locale number for the process and compares the calling thread's locale with it,
 * restoring it and asserting on a difference.
 */
#include "shell/settings/appl_locale_init.h"

#include "fundora/log.h"
#include "os/text.h"

namespace {
int startupLocale = 0;
}

int applGetStartupLocale() { return startupLocale; }
void applSetStartupLocale(int locale) { startupLocale = locale; }

void applCheckThreadLocale() {
    if (os::GetThreadLocale() == startupLocale) return;
    os::SetThreadLocale(startupLocale);
    qzAssert(false, "!\"Incorrect locale\"");
}
