#pragma once

bool adPartApplyDefaults(int analysisPart, bool copyFromDefaults);  // gives a new analysis part its properties
