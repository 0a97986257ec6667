#pragma once

// Modules that keep a copy of an option hear of its changes. Once, before any settings are read.
void applRegisterOptionListeners();
