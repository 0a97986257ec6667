#pragma once

int analysisResultViewCommand(const char* command);
int analysisResultConfiguration();
int analysisFreezeResults(const char* state);                    // "on", "off"
void analysisExportModel(const char* format, const char* file);  // null: named after the model
