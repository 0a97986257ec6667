#pragma once

// In the status line. 1
int ShowPrompt(const char* key);                    // of the message group "prompt"
int ShowLabelPrompt(const char* label);             // in the user's language
void cmdShowMainObjectPrompt(const char* key);      // for components: a part, a component or an area
void cmdShowSecondaryPartsPrompt(const char* key);  // and how many are still to be picked
void cmdShowPickPlanePrompt();
