#pragma once

#include <string>

// Templates inside drawings and marks: made once by name, measured and drawn as often as wanted, then deleted. 1 done; of an unknown name
// 0.

int CreateDrawingTemplate(const std::string& name, int drawing);  // of which it tells; -1: the current one, not stored yet
int DeleteDrawingTemplate(const std::string& name);
int GetDrawingTemplateRowCount(const std::string& name);
bool MeasureDrawingTemplate(const std::string& name, double& width, double& height, double scale, int run);
bool DrawDrawingTemplate(const std::string& name, const char* world, double x, double y, double scale, int run, bool flag);

int CreateMarkTemplate(const std::string& name, int run);
int DeleteMarkTemplate(const std::string& name);
bool DrawMarkTemplate(const std::string& name, int object, double a, double x, double y, double b, bool flag);

bool FormatTemplateValue(double value, std::string& text, const std::string& quantity, const std::string& unit, int decimals,
                         const std::string& accuracy);
