#pragma once

// The graphics of templates become primitives of the segment that is open in the drawing library (plana/presentation_model.h).

#include <string>

#include "wenta/template.h"

class tplHandler_c;

Wenta::DtDrawerInterface& GetTemplateDrawer();

// Pictures of a row's object
void tplDrawGraphicField(tplHandler_c&, Wenta::DtElement&, double scale, const Wenta::DtOrigin_s&);
bool tplPictureFileName(int id, const std::string& folder, std::string& file);
