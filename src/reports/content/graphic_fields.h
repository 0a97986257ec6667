#pragma once

// Pictures in the rows of a template. A field named "PULLOUT", "CONTENTTYPE" or not at all shows the row's reinforcement, any other name is
// that of a presentation plug-in. A web page gets a PNG file for each; everything else gets the lines themselves.

#include <functional>
#include <string>

#include "wenta/template.h"

class grprPresentationPluginCaller_c;
class tplHandler_c;

void tplDrawGraphicField(tplHandler_c&, Wenta::DtElement&, double scale, const Wenta::DtOrigin_s&);
bool tplPictureFileName(int id, int sub, const std::string& folder, std::string& file);  // of an object, or of one bar of it
std::string tplBigPictureName(const std::string& file);
void SetPresentationPluginCaller(grprPresentationPluginCaller_c*);  // null: no plug-ins

// The largest scale at which a picture fits into a field, from `scale` on; found in ten tries at most, as texts don't grow with it.
struct tplSize_s {
    double width, height;
};
double tplFitPictureScale(double scale, tplSize_s field, const std::function<tplSize_s(double scale)>& measure);
