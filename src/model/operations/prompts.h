#pragma once

int ShowPrompt(const char* key);  // of the message group "prompt"
