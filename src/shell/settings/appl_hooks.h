#pragma once

void applInstallModelHooks();  // handlers for what the model and drawing libraries report, once a process
