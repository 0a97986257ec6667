#pragma once

int kit_memory_inquiry(const char* command);  // a developer's command word: "checking on", "checking off", "reset"
