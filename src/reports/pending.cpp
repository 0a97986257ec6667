/*
 * Both functions pass their own name to pendingCall; the picture lookup also answers false and
 * leaves its output string alone.
 */
#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "reports/content/template_drawer.h"
#include "reports/creators/creator_factory.h"

void tplDrawGraphicField(tplHandler_c&, Wenta::DtElement&, double, const Wenta::DtOrigin_s&) { pendingCall("tplDrawGraphicField"); }
bool tplPictureFileName(int, const std::string&, std::string&) { return pendingCall("tplPictureFileName"), false; }
