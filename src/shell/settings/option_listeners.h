#pragma once

// Modules that keep a copy of an option hear of its changes. Once, before any settings are read.
void applRegisterOptionListeners();

// After the user has changed some: the open drawing follows, and views do where parts got other shapes.
void applShowChangedOptions();
